/*
 * Holds weak pointers to the meshes of the levels, entry 0 being the base and entry mLevelCount -
 * 1 the finest. InitSubdivLevel sizes the list and so comes before the setters. A separate pointer
 * to the finest mesh decides which one is current.
 */
#include "fbxsdk/geometry/fbxsubdiv.h"

#include <stdexcept>

namespace fbxsdk {

namespace {

template <class Meshes>
auto& At(Meshes& meshes, int level) {
    // The sign is tested before the cast, which would turn -1 into a huge index. A count of 0
    // arrives here as level -1 and throws.
    if (level < 0 || std::size_t(level) >= meshes.size()) throw std::runtime_error("Index is out of range!");
    return meshes[level];
}

}  // namespace

FbxMesh* FbxSubDiv::InitSubdivLevel(int levelCount, EScheme scheme, ETesselationPattern pattern) {
    mLevelCount = levelCount;
    mScheme = scheme;
    mPattern = pattern;
    if (levelCount >= 0) mMeshes.resize(std::size_t(levelCount));
    return mFinestMesh = At(mMeshes, levelCount - 1);
}

void FbxSubDiv::SetSubdivLevelMesh(int level, FbxMesh* mesh) {
    if (level >= mLevelCount) return;
    if (level >= 0 && std::size_t(level) < mMeshes.size()) mMeshes[level] = mesh;
    mCurrentLevel = level;
}

FbxMesh* FbxSubDiv::GetMesh(int level) const {
    return level > 0 && std::size_t(level) < mMeshes.size() ? mMeshes[level].Get() : nullptr;
}

bool FbxSubDiv::SetBaseMesh(FbxMesh* mesh) {
    At(mMeshes, 0) = mesh;
    return true;
}

bool FbxSubDiv::SetFinestMesh(FbxMesh* mesh) {
    mFinestMesh = At(mMeshes, mLevelCount - 1) = mesh;
    return true;
}

FbxMesh* FbxSubDiv::GetBaseMesh() const {
    return mMeshes.empty() ? nullptr : mMeshes.front().Get();
}

FbxMesh* FbxSubDiv::GetFinestMesh() const {
    return mMeshes.empty() ? nullptr : At(mMeshes, mLevelCount - 1).Get();
}

FbxMesh* FbxSubDiv::GetCurrentMesh() const {
    // mFinestMesh only decides; the mesh comes from the list. Once the finest mesh has ended, the
    // weak pointer is null and the base takes over. A mesh stored through SetSubdivLevelMesh
    // doesn't set it.
    return mFinestMesh ? GetFinestMesh() : GetBaseMesh();
}

}  // namespace fbxsdk
