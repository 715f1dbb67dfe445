// The image of a curve node in the legacy curve-node classes.
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/curves/kdatatype.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

// Null both for a channel without a connected curve and for a curve that has no KFCurve, so
// callers treat the two alike.
KFCurve* FbxAnimCurveNode::KeyedCurveOf(const FbxProperty& channel) const {
    FbxAnimCurve* curve = channel.GetSrcObject<FbxAnimCurve>();
    return curve ? curve->GetKFCurve() : nullptr;
}

// An image of one channel carries the curve on the root node itself; with more channels each has a
// child node. The choice rests on the size of mOwnedKFCurves, the channel count when the image was
// built, not on the present count.
KFCurveNode* FbxAnimCurveNode::ImageOfChannel(int index) const {
    if (!mKFCurveNode) return nullptr;
    return mOwnedKFCurves.size() == 1 ? mKFCurveNode : mKFCurveNode->Get(index);
}

KFCurveNode* FbxAnimCurveNode::GetKFCurveNode(bool existingOnly) {
    if (!mKFCurveNode && !existingOnly) {
        KDataType* dataType = KDataTypeNumber::DataType;
        if (mLayerType == eTranslation) dataType = KDataTypeTranslation::DataType;
        if (mLayerType == eRotation || mLayerType == eQuaternion) dataType = KDataTypeLclRotation::DataType;
        if (mLayerType == eScaling) dataType = KDataTypeScaling::DataType;
        mKFCurveNode = KFCurveNodeCreate(GetName(), dataType, mLayerType);
        if (mLayerType == eRotation || mLayerType == eQuaternion) {
            mKFCurveNode->SetUseQuaternion(mQuaternionInterpolation);
        }
    }
    // An image that exists already is emptied and refilled, so the caller keeps getting the same
    // root node, now with the present curves.
    ResetKFCurveNode();
    if (!mKFCurveNode) return nullptr;

    const int count = GetChannelsCount();
    mOwnedKFCurves.assign(std::size_t(count), false);
    int index = 0;
    for (FbxProperty channel = mChannels.GetChild(); channel.IsValid(); channel = channel.GetSibling()) {
        KFCurve* curve = KeyedCurveOf(channel);
        if (!curve) {
            curve = KFCurveCreate();
            // Marks a curve made here for a channel without one. ResetKFCurveNode leaves such a
            // curve on its node, while it detaches those that belong to the channels.
            mOwnedKFCurves[std::size_t(index)] = true;
        }
        // An equal value is no change for those who read the curve.
        if (const float value = channel.Get<float>(); value != curve->GetValue()) curve->SetValue(value);
        KFCurveNode* node = mKFCurveNode;
        if (count > 1) {
            node = KFCurveNodeCreate(channel.GetName(), KDataTypeNumber::DataType);
            mKFCurveNode->Add(node);
        }
        node->FCurveSet(curve);
        ++index;
    }
    mIsImageStale = false;
    return mKFCurveNode;
}

FbxEuler::EOrder FbxAnimCurveNode::RotationOrderOfNode() const {
    const FbxProperty property = RootProperty.GetDstProperty();
    const FbxObject* owner = property.GetFbxObject();
    if (!owner || !owner->Is<FbxNode>()) return FbxEuler::eEulerXYZ;
    const FbxTransform& transform = static_cast<const FbxNode*>(owner)->GetTransform();
    return static_cast<FbxEuler::EOrder>(transform.GetAppliedRotationOrder());
}

void FbxAnimCurveNode::ResetKFCurveNode() {
    if (!mKFCurveNode) return;
    for (std::size_t i = 0; i < mOwnedKFCurves.size(); ++i) {
        KFCurveNode* node = ImageOfChannel(int(i));
        if (!node) continue;
        // A curve made here may since have been taken up by the channel's FbxAnimCurve. It then
        // counts as borrowed, whatever its flag says, and has to come off before Clear.
        const bool isBorrowed = !mOwnedKFCurves[i] || node->FCurveGet() == KeyedCurveOf(GetChannel(int(i)));
        if (isBorrowed) node->FCurveSet(nullptr);
    }
    // Must follow the loop, since ImageOfChannel reads the size of this vector to tell one channel
    // from several.
    mOwnedKFCurves.clear();
    mKFCurveNode->TimeWarpSet(nullptr);
    mKFCurveNode->Clear();
}

void FbxAnimCurveNode::ReleaseKFCurveNode() {
    // Takes borrowed curves off first, so that destroying the node cannot reach them.
    ResetKFCurveNode();
    if (mKFCurveNode) mKFCurveNode->Destroy();
    mKFCurveNode = nullptr;
}

void FbxAnimCurveNode::ReleaseOwnershipOfKFCurve(int index) {
    // With the flag down, the next reset detaches the curve instead of leaving it on its node. An
    // index outside the image is ignored.
    if (index >= 0 && std::size_t(index) < mOwnedKFCurves.size()) mOwnedKFCurves[std::size_t(index)] = false;
}

void FbxAnimCurveNode::SyncChannelsWithKFCurve() {
    std::size_t index = 0;
    for (FbxProperty channel = mChannels.GetChild(); channel.IsValid(); channel = channel.GetSibling()) {
        const KFCurve* curve = KeyedCurveOf(channel);
        // Without a keyed curve the value comes from the one made for the image. The bound covers
        // channels added since the image was built, which keep their value.
        if (!curve && index < mOwnedKFCurves.size() && mOwnedKFCurves[index]) {
            const KFCurveNode* node = ImageOfChannel(int(index));
            curve = node ? node->FCurveGet() : nullptr;
        }
        if (curve) channel.Set(curve->GetValue());
        ++index;
    }
}

void FbxAnimCurveNode::SyncKFCurveValue(FbxAnimCurve* curve, double value) {
    KFCurve* keyed = curve ? curve->GetKFCurve() : nullptr;
    if (keyed) keyed->SetValue(static_cast<float>(value));
}

}  // namespace fbxsdk
