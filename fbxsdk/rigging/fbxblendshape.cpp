/*
 * Connects a blend shape to its geometry and its channels without a list of its own: counts,
 * indices and order are read from the object connections at the moment of the call. Copying and
 * cloning both have to bring the channels along, and the eCloneCopy flag tells Copy which of the
 * two is under way.
 */
#include "fbxsdk/rigging/fbxblendshape.h"

#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxpartsofdeformer.h"

namespace fbxsdk {

bool FbxBlendShape::SetGeometry(FbxGeometry* geometry) {
    return FbxReplaceOwner(*this, geometry);
}

FbxGeometry* FbxBlendShape::GetGeometry() const {
    return GetDstObject<FbxGeometry>();
}

bool FbxBlendShape::AddBlendShapeChannel(FbxBlendShapeChannel* channel) {
    return ConnectSrcObject(channel);
}

FbxBlendShapeChannel* FbxBlendShape::RemoveBlendShapeChannel(FbxBlendShapeChannel* channel) {
    return FbxRemovePart(*this, channel);
}

int FbxBlendShape::GetBlendShapeChannelCount() const {
    return GetSrcObjectCount<FbxBlendShapeChannel>();
}

FbxBlendShapeChannel* FbxBlendShape::GetBlendShapeChannel(int index) const {
    return GetSrcObject<FbxBlendShapeChannel>(index);
}

void FbxBlendShape::Reset() {
    for (FbxBlendShapeChannel* channel : GetSrcObjects<FbxBlendShapeChannel>()) {
        DisconnectSrcObject(channel);
    }
}

FbxObject& FbxBlendShape::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    // Old channels go first; otherwise the copies would be added behind them, 2 old and 3 new
    // making 5.
    Reset();
    FbxDeformer::Copy(other);
    // With this flag set, the channels are left to the cloning code, so that they don't arrive
    // twice.
    if (GetObjectFlags(eCloneCopy)) return *this;
    for (const FbxBlendShapeChannel* channel : other.GetSrcObjects<FbxBlendShapeChannel>()) {
        // A fresh channel for each source one: connecting the original instead would have both
        // blend shapes share it.
        auto* copy = FbxBlendShapeChannel::Create(GetFbxManager(), "");
        copy->Copy(*channel);
        AddBlendShapeChannel(copy);
    }
    return *this;
}

FbxObject* FbxBlendShape::Clone(ECloneType type, FbxObject* container, void* set) const {
    if (!FbxClonesParts(type, set)) return FbxDeformer::Clone(type, container, set);
    return FbxCloneWithParts<FbxBlendShapeChannel>(*this, container, set, type);
}

FbxStringList FbxBlendShape::GetTypeFlags() const {
    return {"Deformer"};
}

}  // namespace fbxsdk
