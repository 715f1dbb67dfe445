/*
 * Keeps two lists in step by index: the target shapes, held as source connections, and their full
 * weights, held in mFullWeights. AddTargetShape pads and sets the weights, ConnectNotify removes
 * one when its shape is disconnected, and GetFullWeight covers a list that is shorter than the
 * targets. Code that connects or disconnects shapes here has to account for both lists.
 */
#include "fbxsdk/rigging/fbxblendshapechannel.h"

#include <algorithm>
#include <stdexcept>

#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/objects/fbxconnectevent.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxfindsource.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxcontrolpointweights.h"
#include "fbxsdk/rigging/fbxpartsofdeformer.h"
#include "fbxsdk/rigging/fbxshape.h"

namespace fbxsdk {

void FbxBlendShapeChannel::ConstructProperties(bool forceSet) {
    FbxSubDeformer::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {{FbxMember<&FbxBlendShapeChannel::DeformPercent>,
                                                "DeformPercent", &FbxDoubleDT, 0.0,
                                                FbxPropertyFlags::eAnimatable}};
    FbxDeclareProperties(*this, forceSet, kRows);
}

bool FbxBlendShapeChannel::SetBlendShapeDeformer(FbxBlendShape* blendShape) {
    return FbxReplaceOwner(*this, blendShape);
}

FbxBlendShape* FbxBlendShapeChannel::GetBlendShapeDeformer() const {
    return GetDstObject<FbxBlendShape>();
}

bool FbxBlendShapeChannel::AddTargetShape(FbxShape* shape, double fullWeight) {
    if (!ConnectSrcObject(shape)) return false;
    // Shapes that came by a plain connection have no weight yet.
    const int last = GetTargetShapeCount() - 1;
    // Sources keep their order, so the new shape is the last one. With two shapes connected
    // plainly and a third added at 50, last is 2, the list is padded to 100, 100, 100 and its end
    // becomes 50.
    while (mFullWeights.GetCount() <= last) {
        mFullWeights.Add(kDefaultFullWeight);
    }
    mFullWeights[last] = fullWeight;
    return true;
}

FbxShape* FbxBlendShapeChannel::RemoveTargetShape(FbxShape* shape) {
    if (GetTargetShapeIndex(shape) < 0) throw std::runtime_error("Index is out of range!");
    return FbxRemovePart(*this, shape);
}

// However a target leaves, its weight goes with it: else those behind it would take their neighbours'.
bool FbxBlendShapeChannel::ConnectNotify(const FbxConnectEvent& event) {
    const FbxObject* shape = event.GetSrc().GetFbxObject();
    if (event.GetType() == FbxConnectEvent::eDisconnect && event.GetDst() == RootProperty &&
        event.GetSrc().IsRoot() && shape && shape->Is<FbxShape>() && !IsBeingDestroyed()) {
        // The position is looked up among the sources, so the event has to come while the shape is
        // still connected. From weights 30, 60, 100 the second shape takes its 60 along, leaving
        // 30, 100; a shape past the end of the list has no weight to remove.
        const int index = FbxFindSource<FbxShape>(*this, *shape);
        if (index >= 0 && index < mFullWeights.GetCount()) mFullWeights.RemoveAt(index);
    }
    return FbxSubDeformer::ConnectNotify(event);
}

int FbxBlendShapeChannel::GetTargetShapeCount() const {
    return GetSrcObjectCount<FbxShape>();
}

FbxShape* FbxBlendShapeChannel::GetTargetShape(int index) const {
    return GetSrcObject<FbxShape>(index);
}

int FbxBlendShapeChannel::GetTargetShapeIndex(const FbxShape* shape) const {
    const std::vector<FbxShape*> shapes = GetSrcObjects<FbxShape>();
    const auto last = std::find(shapes.rbegin(), shapes.rend(), shape);
    // For three shapes with a match at the end, rend - last is 3, which gives 2; without a match
    // it is 0, which gives -1.
    return int(shapes.rend() - last) - 1;
}

void FbxBlendShapeChannel::SetFullWeightsCount(int count) {
    FbxResizeExactly(mFullWeights, count);
}

double FbxBlendShapeChannel::GetFullWeight(int index) const {
    return index >= 0 && index < mFullWeights.GetCount() ? mFullWeights[index] : kDefaultFullWeight;
}

void FbxBlendShapeChannel::Reset() {
    DeformPercent.Set(0.0);
    for (FbxShape* shape : GetSrcObjects<FbxShape>()) {
        DisconnectSrcObject(shape);
    }
    // Disconnecting takes the targets' weights along through ConnectNotify; this drops any that
    // were set beyond them.
    mFullWeights.Clear();
}

FbxObject& FbxBlendShapeChannel::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    Reset();
    FbxSubDeformer::Copy(other);
    const auto& channel = static_cast<const FbxBlendShapeChannel&>(other);
    // Has to follow the Reset, whose disconnects would eat into the new list. ConnectNotify adds
    // no weight on a connection, so the weights of the targets connected below come from here.
    mFullWeights = channel.mFullWeights;
    if (GetObjectFlags(eCloneCopy)) return *this;
    for (const FbxShape* shape : channel.GetSrcObjects<FbxShape>()) {
        // A shape's plain Copy would hang itself into the other channel.
        FbxCloneWithoutParts(*shape, this);
    }
    return *this;
}

FbxObject* FbxBlendShapeChannel::Clone(ECloneType type, FbxObject* container, void* set) const {
    if (!FbxClonesParts(type, set)) return FbxSubDeformer::Clone(type, container, set);
    // Brings the full weights; the shapes then only need their connections.
    return FbxCloneWithParts<FbxShape>(*this, container, set, type);
}

FbxStringList FbxBlendShapeChannel::GetTypeFlags() const {
    return {"SubDeformer"};
}

}  // namespace fbxsdk
