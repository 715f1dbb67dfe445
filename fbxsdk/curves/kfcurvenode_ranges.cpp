// Copies of time ranges of legacy curve nodes, and their replacement.
#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxrotationorder.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/curves/kfcurverotation.h"

namespace fbxsdk {

bool KFCurveNode::HasChannels(int count) const {
    for (int i = 0; i < count; ++i) {
        if (!Get(i) || !Get(i)->mCurve) return false;
    }
    return true;
}

// --- Copies ---

void KFCurveNode::CopyFrom(KFCurveNode* source, bool moveCurves) {
    SingleLayerCopyFrom(source, moveCurves);
    LayerCopyFromRecursive(source, moveCurves);
}

void KFCurveNode::CopyLayersTo(KFCurveNode& copy) {
    if (!mLayer) return;
    copy.SetMultiLayer(true);
    copy.LayerCopyFromRecursive(this);
    if (copy.mLayer) copy.mLayer->mFlags = mLayer->mFlags;
}

KFCurveNode* KFCurveNode::SingleLayerCopy(FbxTime start, FbxTime stop) {
    KFCurveNode* copy = FbxNew<KFCurveNode>(GetName(), GetTimeWarpName(), GetDataType(), KFCL_NONE, mLayerId);
    copy->CopyCandidate(*this);
    copy->mRotationOrder = mRotationOrder;
    if (mCurve) copy->FCurveSet(mCurve->Copy(start, stop));
    for (int i = 0; i < GetCount(); ++i) {
        copy->Add(Get(i)->Copy(start, stop));
    }
    // After the children: a quaternion would add a fourth one of its own.
    copy->mLayerType = mLayerType;
    return copy;
}

KFCurveNode* KFCurveNode::Copy(FbxTime start, FbxTime stop) {
    KFCurveNode* copy = SingleLayerCopy(start, stop);
    CopyLayersTo(*copy);
    return copy;
}

void KFCurveNode::Delete(FbxTime start, FbxTime stop) {
    if (mCurve) mCurve->Delete(start, stop, false);
    for (int i = 0; i < GetCount(); ++i) {
        Get(i)->Delete(start, stop);
    }
}

// --- Replacement ---

void KFCurveNode::Replace(KFCurveNode* source, FbxTime start, FbxTime stop, bool useGivenSpan,
                          bool keyEndsWhenEmpty, FbxTime offset) {
    if (mLayerType == KFCL_EULER_XYZ && HasChannels(3) && source->HasChannels(3)) {
        KFCurve* const curves[] = {Get(0)->mCurve, Get(1)->mCurve, Get(2)->mCurve};
        KFCurve* const sources[] = {source->Get(0)->mCurve, source->Get(1)->mCurve, source->Get(2)->mCurve};
        KFCURVE_ReplaceRotation(mRotationOrder, curves, sources, start, stop, useGivenSpan, keyEndsWhenEmpty,
                                offset);
        return;
    }
    if (mLayerType == KFCL_QUAT && HasChannels(4) && source->HasChannels(4)) {
        const auto lengthAt = [=, this](FbxTime time) {
            if (time != kFbxTimeMinusInfinite && time != kFbxTimeInfinite) time += offset;
            FbxQuaternion q;
            for (int i = 0; i < 4; ++i) {
                q[i] = Get(i)->mCurve->Evaluate(time);
            }
            return q.Length();
        };
        ReplaceForQuaternion(source, start, stop, lengthAt(start), lengthAt(stop), useGivenSpan,
                             keyEndsWhenEmpty, offset);
        return;
    }
    if (mCurve && source->mCurve) {
        mCurve->Replace(source->mCurve, start, stop, useGivenSpan, keyEndsWhenEmpty, offset);
    }
    for (int i = 0; GetCount() == source->GetCount() && i < GetCount(); ++i) {
        Get(i)->Replace(source->Get(i), start, stop, useGivenSpan, keyEndsWhenEmpty, offset);
    }
}

void KFCurveNode::ReplaceForQuaternion(KFCurveNode* source, FbxTime start, FbxTime stop, double scaleStart,
                                       double scaleStop, bool useGivenSpan, bool keyEndsWhenEmpty,
                                       FbxTime offset) {
    if (!HasChannels(4) || !source->HasChannels(4)) return;
    for (int i = 0; i < 4; ++i) {
        Get(i)->mCurve->ReplaceForQuaternion(source->Get(i)->mCurve, start, stop,
                                             static_cast<float>(scaleStart), static_cast<float>(scaleStop),
                                             useGivenSpan, keyEndsWhenEmpty, offset);
    }
}

// --- Continuity of rotations ---

bool KFCurveNode::GetContinuousOffset(FbxVector4& offset, const FbxVector4& rotation,
                                      const FbxVector4& reference) const {
    return KFCURVE_GetContinuousOffset(mRotationOrder, offset, rotation, reference);
}

void KFCurveNode::GetContinuousRotation(FbxVector4& result, const FbxVector4& rotation, FbxTime time) {
    if (mCurve || GetCount() != 3 || !HasChannels(3)) return;
    const FbxTime before = GetPrevKeyTime(time);
    KFCurve* const curves[] = {Get(0)->mCurve, Get(1)->mCurve, Get(2)->mCurve};
    const FbxVector4 angles = rotation;  // which may be the result
    FbxRotationOrder(mRotationOrder).V2VRef(result, angles, KFCURVE_EvaluateRotation(curves, before));
}

}  // namespace fbxsdk
