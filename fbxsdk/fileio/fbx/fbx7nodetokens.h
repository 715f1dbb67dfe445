// What stands for the settings of a node in FBX 7 files.
#pragma once

#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/nodes/fbxnode.h"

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

}  // namespace fbxsdk
