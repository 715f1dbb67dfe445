/*
 * Unrolls the three curves of an Euler rotation on copies whose keys are in step, and writes the
 * result back within the filter's start and stop. The node overloads first inspect the node, which
 * stores its layer type in the filter; Apply also takes the rotation order from it. The overload
 * on three curves reads both from the filter, so when called directly it works with what was set
 * or inspected before.
 */
#include "fbxsdk/animation/fbxanimcurvefilterunroll.h"

#include <algorithm>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/curves/kfcurverotation.h"
#include "fbxsdk/curves/kfcurvetangent.h"

namespace fbxsdk {

namespace {

// The first curve of each channel that has one, at most three; returns how many there are.
int FirstCurvesOf(FbxAnimCurveNode& curveNode, FbxAnimCurve* (&curves)[3]) {
    int count = 0;
    for (int channel = 0, channels = curveNode.GetChannelsCount(); channel < channels; ++channel) {
        FbxAnimCurve* curve = curveNode.GetCurve(channel);
        if (!curve) continue;
        // Counting goes on past the three slots, so a node with four curves yields 4 and is
        // refused instead of losing one. With fewer than three, the remaining slots stay unset and
        // must not be read.
        if (count < 3) curves[count] = curve;
        ++count;
    }
    return count;
}

}  // namespace

FbxAnimCurveFilterUnroll::FbxAnimCurveFilterUnroll()
    : mQualityTolerance(KFCURVE_GetRotationFilterUnrollQuality()),
      mTestForPath(KFCURVE_GetRotationFilterUnrollTestForPath()) {}

// The new filter reads the quality and the path test from the KFCURVE settings as they are now,
// not as they were when this one was made.
void FbxAnimCurveFilterUnroll::Reset() {
    *this = FbxAnimCurveFilterUnroll();
}

// ---- On a curve node

bool FbxAnimCurveFilterUnroll::InspectNode(FbxAnimCurveNode& curveNode, bool takeOrder, FbxStatus* status) {
    if (status) status->Clear();
    if (!curveNode.IsAnimated()) {
        return Fail(status, "At least one of the 3 channels should have one or more animation keys");
    }
    // Held just long enough to read the layer type, and released below before the type is judged,
    // so both outcomes give it back.
    KFCurveNode* image = curveNode.GetKFCurveNode();
    if (!image) return false;
    mLayerType = image->GetLayerType();
    // An order set on the filter wins over the node's. NeedApply passes false here and so leaves
    // the order untouched.
    if (takeOrder && !mRotationOrderSet) mRotationOrder = curveNode.RotationOrderOfNode();
    curveNode.ReleaseKFCurveNode();
    return mLayerType == KFCL_EULER_XYZ || Fail(status, "Not an Euler rotation node");
}

bool FbxAnimCurveFilterUnroll::NeedApply(FbxAnimCurveNode& curveNode, FbxStatus* status) {
    if (!InspectNode(curveNode, false, status)) return false;
    FbxAnimCurve* curves[3];
    return FirstCurvesOf(curveNode, curves) == 3 || Fail(status, "Number of animation curves is not 3");
}

bool FbxAnimCurveFilterUnroll::Apply(FbxAnimCurveNode& curveNode, FbxStatus* status) {
    if (!InspectNode(curveNode, true, status)) return false;
    FbxAnimCurve* curves[3];
    if (FirstCurvesOf(curveNode, curves) != 3) return Fail(status, "Number of animation curves is not 3");
    return Apply(curves, 3);
}

// ---- On three curves

bool FbxAnimCurveFilterUnroll::NeedApply(FbxAnimCurve** /*curves*/, int count, FbxStatus* status) {
    // Only the count decides here. Null curves, a lack of keys or keys out of step come to light
    // in Apply.
    if (status) status->Clear();
    if (count == 3) return true;
    if (status) status->SetCode(FbxStatus::eUnknownError);
    return false;
}

bool FbxAnimCurveFilterUnroll::Apply(FbxAnimCurve** curves, int count, FbxStatus* status) {
    if (status) status->Clear();
    if (count != 3) return Fail(status, "Number of animation curves is not 3");
    KFCurve* targets[3];
    int keys = 0;
    for (int axis = 0; axis < 3; ++axis) {
        if (!curves[axis]) return Fail(status, "Not enough animation curves found");
        targets[axis] = curves[axis]->GetKFCurve();
        keys += targets[axis]->KeyGetCount();
    }
    // One curve with keys is enough to get past this; whether the three fit together is for the
    // next step to find out.
    if (keys == 0) return Fail(status, "No keys");

    KFCurve copies[3];
    KFCurve* const sources[] = {&copies[0], &copies[1], &copies[2]};
    // From here on one key index stands for the same moment on all three axes, which is why the
    // times below are read from the first copy alone.
    if (!KFCURVE_CopyInStep(targets, sources)) return Fail(status, "Keys are not synchronized");
    // The range is cut to the span of the keys before the search. KeyFind gives a fractional
    // index: with keys at 0, 1 and 2 seconds, a start at 1.5 gives 1.5, and the cast makes it key
    // 1.
    const FbxTime first = std::max(mStart, copies[0].KeyGetTime(0));
    const FbxTime last = std::min(mStop, copies[0].KeyGetTime(copies[0].KeyGetCount() - 1));
    const int firstKey = static_cast<int>(copies[0].KeyFind(first));
    const int lastKey = static_cast<int>(copies[0].KeyFind(last));
    const KFCurveUnrolling unrolling{FbxRotationOrder(mRotationOrder), mTestForPath, mQualityTolerance,
                                     mForceAutoTangents, mLayerType == KFCL_EULER_XYZ};
    // Leaving here drops the copies and still counts as success. A range that begins and ends at
    // the same key is never written back.
    if (!unrolling.Apply(sources, mStart, firstKey, lastKey) || firstKey == lastKey) return true;
    unrolling.WriteBack(targets, sources, mStart, mStop);
    // Done last, since it takes the extrapolation from the curves that were just written.
    for (int axis = 0; axis < 3; ++axis)
        curves[axis]->TakeExtrapolation(*targets[axis]);
    return true;
}

}  // namespace fbxsdk
