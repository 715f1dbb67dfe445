#include "fbxsdk/animation/fbxanimcurvefilterunroll.h"

#include <algorithm>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvefilterkeysync.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/curves/kfcurverotation.h"
#include "fbxsdk/curves/kfcurvetangent.h"

namespace fbxsdk {

using Def = FbxAnimCurveDef;

namespace {

// The first curve of each channel that has one, at most three; returns how many there are.
int FirstCurvesOf(FbxAnimCurveNode& curveNode, FbxAnimCurve* (&curves)[3]) {
    int count = 0;
    for (int channel = 0, channels = curveNode.GetChannelsCount(); channel < channels; ++channel) {
        FbxAnimCurve* curve = curveNode.GetCurve(channel);
        if (!curve) continue;
        if (count < 3) curves[count] = curve;
        ++count;
    }
    return count;
}

FbxVector4 KeyValues(FbxAnimCurve* const* curves, int key) {
    return FbxVector4(curves[0]->KeyGetValue(key), curves[1]->KeyGetValue(key), curves[2]->KeyGetValue(key));
}

// Levels a key with a user tangent, whose slopes mean nothing any more once the key is flipped.
void ForceAutoTangent(FbxAnimCurve& curve, int key) {
    if (curve.KeyGetInterpolation(key) != Def::eInterpolationCubic) return;
    if ((curve.KeyGetTangentMode(key) & ~Def::eTangentBreak) != Def::eTangentUser) return;
    curve.KeySetTangentMode(key,
                            static_cast<Def::ETangentMode>(Def::eTangentAuto | Def::eTangentClampProgressive |
                                                           Def::eTangentTimeIndependent));
    curve.KeySetLeftDerivative(key, 0.0f);
    curve.KeySetRightDerivative(key, 0.0f);
    curve.KeySetLeftTangentWeight(key, Def::sDEFAULT_WEIGHT, true);
    curve.KeySetRightTangentWeight(key, Def::sDEFAULT_WEIGHT, true);
}

}  // namespace

FbxAnimCurveFilterUnroll::FbxAnimCurveFilterUnroll()
    : mQualityTolerance(KFCURVE_GetRotationFilterUnrollQuality()),
      mTestForPath(KFCURVE_GetRotationFilterUnrollTestForPath()) {}

void FbxAnimCurveFilterUnroll::Reset() {
    *this = FbxAnimCurveFilterUnroll();
}

// ---- On a curve node

bool FbxAnimCurveFilterUnroll::InspectNode(FbxAnimCurveNode& curveNode, bool takeOrder, FbxStatus* status) {
    if (status) status->Clear();
    if (!curveNode.IsAnimated()) {
        return Fail(status, "At least one of the 3 channels should have one or more animation keys");
    }
    KFCurveNode* image = curveNode.GetKFCurveNode();
    if (!image) return false;
    mLayerType = image->GetLayerType();
    if (takeOrder && !mRotationOrderSet) mRotationOrder = image->GetRotationOrder();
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
    if (status) status->Clear();
    if (count == 3) return true;
    if (status) status->SetCode(FbxStatus::eUnknownError);
    return false;
}

bool FbxAnimCurveFilterUnroll::Apply(FbxAnimCurve** curves, int count, FbxStatus* status) {
    if (status) status->Clear();
    if (count != 3) return Fail(status, "Number of animation curves is not 3");
    FbxTime firstTime = kFbxTimeInfinite;
    FbxTime lastTime = kFbxTimeMinusInfinite;
    for (int axis = 0; axis < 3; ++axis) {
        if (!curves[axis]) return Fail(status, "Not enough animation curves found");
        const int keys = curves[axis]->KeyGetCount();
        if (keys == 0) continue;
        firstTime = std::min(firstTime, curves[axis]->KeyGetTime(0));
        lastTime = std::max(lastTime, curves[axis]->KeyGetTime(keys - 1));
    }
    if (firstTime > lastTime) return Fail(status, "No keys");

    const WorkingCurve owned[3] = {CopyOf(*curves[0], "tmp0"), CopyOf(*curves[1], "tmp1"),
                                   CopyOf(*curves[2], "tmp2")};
    FbxAnimCurve* copies[3] = {owned[0].get(), owned[1].get(), owned[2].get()};
    if (!copies[0] || !copies[1] || !copies[2]) return false;
    // Over all times, so that a key index means the same time on each copy also behind a part of the keys.
    FbxAnimCurveFilterKeySync sync;
    if (sync.NeedApply(copies, 3)) sync.Apply(copies, 3);

    const int firstKey = static_cast<int>(copies[0]->KeyFind(std::max(mStart, firstTime)));
    const int lastKey = static_cast<int>(copies[0]->KeyFind(std::min(mStop, lastTime)));
    UnrollKeys(copies, firstKey, lastKey);
    if (firstKey < lastKey) WriteBack(curves, copies);
    return true;
}

void FbxAnimCurveFilterUnroll::UnrollKeys(FbxAnimCurve* const* copies, int firstKey, int lastKey) {
    const FbxRotationOrder order(mRotationOrder);
    FbxVector4 reference = firstKey > 0 ? KeyValues(copies, firstKey) : FbxVector4(0, 0, 0);
    for (int axis = 0; axis < 3; ++axis)
        copies[axis]->KeyModifyBegin();
    for (int key = firstKey; key <= lastKey; ++key) {
        FbxVector4 nearest;
        const bool isFlipped = order.V2VRef(nearest, KeyValues(copies, key), reference);
        for (int axis = 0; axis < 3; ++axis) {
            copies[axis]->KeySetValue(key, static_cast<float>(nearest[axis]));
            if (isFlipped && mForceAutoTangents) ForceAutoTangent(*copies[axis], key);
        }
        if (!mTestForPath || InterpolationQualityFactor(reference, nearest) >= mQualityTolerance) {
            reference = nearest;
        }
    }
    for (int axis = 0; axis < 3; ++axis)
        copies[axis]->KeyModifyEnd();
}

void FbxAnimCurveFilterUnroll::WriteBack(FbxAnimCurve** curves, FbxAnimCurve** copies) {
    FbxTime start = mStart, stop = mStop;
    KFCURVE_TrimToKeys(*copies[0]->GetKFCurve(), start, stop);
    if (mLayerType != KFCL_EULER_XYZ) {
        for (int axis = 0; axis < 3; ++axis) {
            curves[axis]->GetKFCurve()->Replace(copies[axis]->GetKFCurve(), start, stop, false, true);
        }
        return;
    }
    KFCurve* targets[3];
    KFCurve* sources[3];
    for (int axis = 0; axis < 3; ++axis) {
        targets[axis] = curves[axis]->GetKFCurve();
        sources[axis] = copies[axis]->GetKFCurve();
    }
    KFCURVE_ReplaceRotation(mRotationOrder, targets, sources, start, stop);
}

}  // namespace fbxsdk
