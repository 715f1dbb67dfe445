/*
 * Keeps a skin's links as connections and its blend weights in a list of its own. Cluster calls go
 * straight to the sources, so a cluster's index is its place among them. As several geometries can
 * be connected, the number of points is taken from the largest, and WithoutGonePoints trims a copy
 * of a weight list by it. Copy brings the clusters along itself, but not while cloning, when Clone
 * sees to them.
 */
#include "fbxsdk/rigging/fbxskin.h"

#include <algorithm>

#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/objects/fbxloadedcontent.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxpartsofdeformer.h"

namespace fbxsdk {

bool FbxSkin::SetGeometry(FbxGeometry* geometry) {
    return FbxReplaceOwner(*this, geometry);
}

FbxGeometry* FbxSkin::GetGeometry() const {
    return GetDstObject<FbxGeometry>();
}

int FbxSkin::GetMostControlPoints(const FbxGeometry* except) const {
    int most = 0;
    for (int i = 0; i < GetDstObjectCount<FbxGeometry>(); ++i) {
        auto* geometry = GetDstObject<FbxGeometry>(i);
        if (geometry == except) continue;
        // Held for one round: the geometry's content has to be there while its points are counted.
        const auto content = FbxBorrowContent(*geometry);
        most = std::max(most, geometry->GetControlPointsCount());
    }
    return most;
}

FbxControlPointWeights FbxSkin::WithoutGonePoints(const FbxControlPointWeights& weights) const {
    FbxControlPointWeights rest = weights;
    // The largest geometry sets the limit, 12 for geometries of 8 and 12 points. Without an old
    // count the geometries aren't visited at all.
    const int end = weights.mOldCount > 0 ? GetMostControlPoints() : 0;
    if (end > 0) rest.RemoveGonePoints(end);
    return rest;
}

bool FbxSkin::AddCluster(FbxCluster* cluster) {
    return ConnectSrcObject(cluster);
}

FbxCluster* FbxSkin::RemoveCluster(FbxCluster* cluster) {
    return FbxRemovePart(*this, cluster);
}

int FbxSkin::GetClusterCount() const {
    return GetSrcObjectCount<FbxCluster>();
}

FbxCluster* FbxSkin::GetCluster(int index) const {
    return GetSrcObject<FbxCluster>(index);
}

void FbxSkin::AddControlPointIndex(int index, double blendWeight) {
    mBlend.Add(index, std::clamp(blendWeight, 0.0, 1.0));
}

FbxObject& FbxSkin::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxDeformer::Copy(other);
    const auto& skin = static_cast<const FbxSkin&>(other);
    mDeformAccuracy = skin.mDeformAccuracy;
    mSkinningType = skin.mSkinningType;
    mBlend = skin.mBlend;
    // Clone handles the clusters through FbxCloneWithParts; copying them here as well would double
    // them.
    if (GetObjectFlags(eCloneCopy)) return *this;
    for (const FbxCluster* cluster : skin.GetSrcObjects<FbxCluster>()) {
        FbxCloneWithoutParts(*cluster, this);
    }
    return *this;
}

FbxObject* FbxSkin::Clone(ECloneType type, FbxObject* container, void* set) const {
    if (!FbxClonesParts(type, set)) return FbxDeformer::Clone(type, container, set);
    return FbxCloneWithParts<FbxCluster>(*this, container, set, type);
}

void FbxSkin::Compact() {
    mBlend.Compact();
    FbxDeformer::Compact();
}

FbxStringList FbxSkin::GetTypeFlags() const {
    return {"Deformer"};
}

}  // namespace fbxsdk
