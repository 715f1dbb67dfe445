/*
 * Leads the wider targets down to a filter's work on a single curve. The stack, object and node
 * forms collect curves into an array and pass it to the array form, which calls the virtual
 * single-curve form for them; a subclass has to supply only that one for Apply(). NeedApply() runs
 * along the same path. The rest serves subclasses: turning the time range into key indices, making
 * working copies, testing for quaternion interpolation and reporting errors.
 */
#include "fbxsdk/animation/fbxanimcurvefilter.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/curves/kfcurverotation.h"
#include "fbxsdk/document/fbxscene.h"

namespace fbxsdk {

// ---- From the wider targets to arrays of curves

bool FbxAnimCurveFilter::NeedApply(FbxAnimStack* stack, FbxStatus* status) {
    if (!stack) return false;
    FbxArray<FbxAnimCurve*> curves;
    FbxAnimCurveNode::GetAllAnimCurves(stack, curves);
    // A stack without curves still gets true, as the array form answers the same for a count of
    // zero.
    return NeedApply(curves.GetArray(), curves.GetCount(), status);
}

bool FbxAnimCurveFilter::NeedApply(FbxObject* object, FbxAnimStack* stack, FbxStatus* status) {
    if (!object || !stack) return false;
    FbxArray<FbxAnimCurve*> curves;
    FbxAnimCurveNode::GetAllAnimCurves(object, stack, curves);
    return NeedApply(curves.GetArray(), curves.GetCount(), status);
}

bool FbxAnimCurveFilter::NeedApply(FbxAnimCurveNode& curveNode, FbxStatus* status) {
    if (!curveNode.IsAnimated()) return false;
    FbxArray<FbxAnimCurve*> curves;
    curveNode.AppendCurvesTo(curves);
    return NeedApply(curves.GetArray(), curves.GetCount(), status);
}

bool FbxAnimCurveFilter::NeedApply(FbxAnimCurve** curves, int count, FbxStatus* status) {
    for (int i = 0; i < count; ++i) {
        // Runs for what it may leave in the status; its answer isn't used. Entries must not be
        // null, since they are dereferenced.
        NeedApply(*curves[i], status);
    }
    return true;
}

bool FbxAnimCurveFilter::NeedApply(FbxAnimCurve& /*curve*/, FbxStatus* /*status*/) {
    return true;
}

bool FbxAnimCurveFilter::Apply(FbxAnimStack* stack, FbxStatus* status) {
    if (!stack) return false;
    FbxArray<FbxAnimCurve*> curves;
    FbxAnimCurveNode::GetAllAnimCurves(stack, curves);
    return Apply(curves.GetArray(), curves.GetCount(), status);
}

bool FbxAnimCurveFilter::Apply(FbxObject* object, FbxAnimStack* stack, FbxStatus* status) {
    if (!object || !stack) return false;
    FbxArray<FbxAnimCurve*> curves;
    FbxAnimCurveNode::GetAllAnimCurves(object, stack, curves);
    return Apply(curves.GetArray(), curves.GetCount(), status);
}

bool FbxAnimCurveFilter::Apply(FbxAnimCurveNode& curveNode, FbxStatus* status) {
    if (!curveNode.IsAnimated()) return false;
    FbxArray<FbxAnimCurve*> curves;
    curveNode.AppendCurvesTo(curves);
    return Apply(curves.GetArray(), curves.GetCount(), status);
}

bool FbxAnimCurveFilter::Apply(FbxAnimCurve** curves, int count, FbxStatus* status) {
    // Channels may share a curve, which would be moved or scaled again for each.
    std::unordered_set<FbxAnimCurve*> done;
    for (int i = 0; i < count; ++i) {
        // The insertion answers false for a curve seen before: with A, B, A the filter runs on A
        // once.
        if (done.insert(curves[i]).second) Apply(*curves[i], status);
    }
    return true;
}

// Covers the time range alone; a subclass with parameters of its own has to reset those too.
void FbxAnimCurveFilter::Reset() {
    mStart = kFbxTimeMinusInfinite;
    mStop = kFbxTimeInfinite;
}

// ---- What the filters share

int FbxAnimCurveFilter::GetStartKey(FbxAnimCurve& curve) const {
    if (curve.KeyGetCount() == 0) return -1;
    // KeyFind() gives a fractional index, rounded down so that the key before the start counts:
    // 2.4 becomes 2. The time is first raised to that of the first key, since mStart may be minus
    // infinity.
    const double index = curve.KeyFind(std::max(mStart, curve.KeyGetTime(0)));
    return std::max(static_cast<int>(std::floor(index)), 0);
}

int FbxAnimCurveFilter::GetStopKey(FbxAnimCurve& curve) const {
    const int last = curve.KeyGetCount() - 1;
    if (last < 0) return -1;
    // The mirror of GetStartKey(): rounded up, so that 4.3 becomes 5, the key after the stop, but
    // never beyond the last key.
    const double index = curve.KeyFind(std::min(mStop, curve.KeyGetTime(last)));
    return std::min(static_cast<int>(std::ceil(index)), last);
}

bool FbxAnimCurveFilter::GetContinuousOffset(FbxRotationOrder& order, FbxVector4& offset,
                                             const FbxVector4& value, const FbxVector4& reference) {
    return KFCURVE_GetContinuousOffset(order, offset, value, reference);
}

void FbxAnimCurveFilter::GetKFCurvesFromAnimCurve(FbxAnimCurve** curves, int count, KFCurve** result,
                                                  int& resultCount) {
    if (!curves || !result) return;
    resultCount = 0;
    for (int i = 0; i < count; ++i) {
        // Null entries are skipped and the others close up, so an index in result may differ from
        // the one in curves. The result array needs room for up to count pointers.
        if (curves[i]) result[resultCount++] = curves[i]->GetKFCurve();
    }
}

bool FbxAnimCurveFilter::IsByQuaternions(const FbxAnimCurve& curve) {
    // One such node is enough, even if the curve also drives others. The type is tested before the
    // cast because the property may belong to another kind of object.
    for (int i = 0, count = curve.RootProperty.GetDstPropertyCount(); i < count; ++i) {
        const FbxObject* owner = curve.RootProperty.GetDstProperty(i).GetFbxObject();
        if (owner && owner->Is<FbxAnimCurveNode>() &&
            static_cast<const FbxAnimCurveNode*>(owner)->GetQuaternionInterpolation() != eQuatInterpOff)
            return true;
    }
    return false;
}

bool FbxAnimCurveFilter::Fail(FbxStatus* status, const char* message) {
    // The message goes in as an argument, so that a percent sign in it isn't read as a format.
    if (status) status->SetCode(FbxStatus::eUnknownError, "%s", message);
    return false;
}

FbxAnimCurveFilter::WorkingCurve FbxAnimCurveFilter::CopyOf(FbxAnimCurve& curve, const char* name,
                                                            bool withKeys) {
    // A curve without a scene gets its copy from the manager instead. The caller owns the copy
    // through WorkingCurve, which destroys it at the end of its scope.
    FbxScene* scene = curve.GetScene();
    WorkingCurve copy(scene ? FbxAnimCurve::Create(scene, name)
                            : FbxAnimCurve::Create(curve.GetFbxManager(), name));
    if (copy) copy->CopyFrom(curve, withKeys);
    return copy;
}

void FbxAnimCurveFilter::DestroyCurve::operator()(FbxAnimCurve* curve) const {
    curve->Destroy();
}

}  // namespace fbxsdk
