// A subdivision surface: a mesh for each level, from the base to the finest. It only points at the meshes;
// one that ends reads as null. One thread at a time.
#pragma once

#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

class FbxSubDiv : public FbxGeometry {
    FBX_OBJECT(FbxSubDiv, FbxGeometry);

public:
    // Codes that are stored and returned unchanged.
    enum EScheme : int {};
    enum ETesselationPattern : int {};
    enum EDisplaySmoothness : int {};

    // Makes room for the meshes of that many levels. Raises std::runtime_error for a count below 1.
    FbxMesh* InitSubdivLevel(int levelCount, EScheme scheme = EScheme{0},
                             ETesselationPattern pattern = ETesselationPattern{3});
    int GetLevelCount() const { return mLevelCount; }
    // Also makes it the current level. A level beyond the count changes nothing.
    void SetSubdivLevelMesh(int level, FbxMesh* mesh);
    // Null for level 0, too.
    FbxMesh* GetMesh(int level) const;

    // These raise std::runtime_error while there is no level for the mesh.
    bool SetBaseMesh(FbxMesh* mesh);
    bool SetFinestMesh(FbxMesh* mesh);
    FbxMesh* GetBaseMesh() const;
    FbxMesh* GetFinestMesh() const;
    // The finest mesh once it was set, else the base.
    FbxMesh* GetCurrentMesh() const;

    void SetCurrentLevel(int level) { mCurrentLevel = level; }
    int GetCurrentLevel() const { return mCurrentLevel; }
    void SetSubdivScheme(EScheme scheme) { mScheme = scheme; }
    EScheme GetSubdivScheme() const { return mScheme; }
    void SetTessPattern(ETesselationPattern pattern) { mPattern = pattern; }
    ETesselationPattern GetTessPattern() const { return mPattern; }
    void SetDisplaySmoothness(EDisplaySmoothness smoothness) { mSmoothness = smoothness; }
    EDisplaySmoothness GetDisplaySmoothness() const { return mSmoothness; }

    EType GetAttributeType() const override { return eSubDiv; }

private:
    FbxHeapVector<FbxWeakPtr<FbxMesh>> mMeshes;
    FbxWeakPtr<FbxMesh> mFinestMesh;
    int mCurrentLevel = -1;
    int mLevelCount = 0;
    EScheme mScheme{0};
    ETesselationPattern mPattern{3};
    EDisplaySmoothness mSmoothness{3};
};

}  // namespace fbxsdk
