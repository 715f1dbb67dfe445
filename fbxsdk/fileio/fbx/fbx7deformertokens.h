// What stands for the settings of skins and clusters in FBX files; the value 0 has no record. Letter case
// doesn't count when they are read.
#pragma once

#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxskin.h"

namespace fbxsdk {

inline constexpr Fbx7Token kFbx7SkinningTypes[] = {
    {FbxSkin::eLinear, "Linear"},
    {FbxSkin::eDualQuaternion, "DualQuaternion"},
    {FbxSkin::eBlend, "Blend"},
};

inline constexpr Fbx7Token kFbx7LinkModes[] = {
    {FbxCluster::eAdditive, "Additive"},
    {FbxCluster::eTotal1, "Total1"},
};

}  // namespace fbxsdk
