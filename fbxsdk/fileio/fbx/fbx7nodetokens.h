// What stands for the settings of a node, and for the kinds of its attributes, in FBX files.
#pragma once

#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/nodes/fbxmarker.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"

namespace fbxsdk {

// The version of a "Model" record. Older ones may hold inherit types that have to be mended.
inline constexpr int kFbx7NodeVersion = 232;

// Mode 0 has no record.
inline constexpr Fbx7Token kFbx7ShadingModes[] = {
    {FbxNode::eShadingW, "W"}, {FbxNode::eShadingF, "F"}, {FbxNode::eShadingY, "Y"},
    {FbxNode::eShadingT, "T"}, {FbxNode::eShadingU, "U"},
};

inline constexpr Fbx7Token kFbx7CullingTypes[] = {
    {FbxNode::eCullingOff, "CullingOff"},
    {FbxNode::eCullingOnCCW, "CullingOnCCW"},
    {FbxNode::eCullingOnCW, "CullingOnCW"},
};

// The sub-types of a marker's or a joint's attribute.
inline constexpr Fbx7Token kMarkerTypes[] = {
    {FbxMarker::ePlain, "Marker"},
    {FbxMarker::eOptical, "OpticalMarker"},
    {FbxMarker::eFKEffector, "FKEffector"},
    {FbxMarker::eIKEffector, "IKEffector"},
};
inline constexpr Fbx7Token kSkeletonTypes[] = {
    {FbxSkeleton::eRoot, "Root"},
    {FbxSkeleton::eLimb, "Limb"},
    {FbxSkeleton::eLimbNode, "LimbNode"},
    {FbxSkeleton::eEffector, "Effector"},
};

// What kinds of thing an attribute is.
inline void WriteTypeFlags(FbxIO& container, const FbxStringList& flags) {
    container.FieldWriteBegin("TypeFlags");
    for (int i = 0; i < flags.GetCount(); ++i)
        container.FieldWriteS(flags.GetStringAt(i));
    container.FieldWriteEnd();
}

}  // namespace fbxsdk
