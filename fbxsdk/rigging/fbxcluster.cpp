/*
 * Ties a set of points to the node that moves them, with the matrices that describe the binding.
 * The link is a connected source node and the associate model hangs on a reference property; the
 * name of each is remembered beside it. Matrices are stored in full, but read back as translation,
 * rotation and scaling only. Copy clears everything with Reset before it rebuilds the connections,
 * because setting a link adds a node and doesn't remove an earlier one.
 */
#include "fbxsdk/rigging/fbxcluster.h"

#include <algorithm>
#include <cmath>

#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

constexpr double kRounding = 1e-12;

// Translation, rotation and scaling of the matrix, without its shear.
FbxAMatrix& ReadBack(const FbxMatrix& stored, FbxAMatrix& matrix) {
    // The matrix is taken apart and put together again from the three parts, which is how shear
    // drops out. The result goes into the caller's matrix, and the stored one stays as it is.
    const FbxAMatrix affine(stored);
    matrix.SetTRS(affine.GetT(), affine.GetR(), affine.GetS());
    return matrix;
}

}  // namespace

void FbxCluster::ConstructProperties(bool forceSet) {
    FbxSubDeformer::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxCluster::SrcModelReference>, "SrcModelReference", &FbxReferenceObjectDT}};
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxCluster::Reset() {
    // A node that was added behind the link would be the link from now on.
    RootProperty.DisconnectAllSrcObject(FbxCriteria::ObjectType(FbxNode::ClassId));
    SrcModelReference.DisconnectAllSrc();
    mLinkName.Clear();
    mAssociateModelName.Clear();
    mLinkMode = eAdditive;
    mUserDataId.Clear();
    mUserData.Clear();
    mPoints = {};
    mTransform = mTransformLink = mTransformAssociateModel = mTransformParent = FbxMatrix();
    // Tells a parent matrix that was never set from one that was set to the identity.
    mIsTransformParentSet = false;
}

void FbxCluster::SetLink(FbxNode* node) {
    // Null changes nothing, so a link can't be removed this way; Reset does that.
    if (!node) return;
    mLinkName = node->GetName();
    ConnectSrcObject(node);
}

FbxNode* FbxCluster::GetLink() const {
    // The first node among the sources counts, so the order of connecting decides which one is the
    // link.
    return GetSrcObject<FbxNode>();
}

void FbxCluster::SetAssociateModel(FbxNode* node) {
    // Unlike with SetLink, null is taken here: it clears the reference, and the name with it.
    SrcModelReference.Set(node);
    mAssociateModelName = node ? node->GetName() : "";
}

FbxNode* FbxCluster::GetAssociateModel() const {
    FbxObject* model = SrcModelReference.GetSrcObject();
    return model && model->Is<FbxNode>() ? static_cast<FbxNode*>(model) : nullptr;
}

void FbxCluster::SetUserData(const char* id, const char* data) {
    mUserDataId = id;
    mUserData = data;
}

const char* FbxCluster::GetUserData(const char* id) const {
    // One id and its data are kept at a time. The id is compared without regard to case, and
    // another id gives an empty string, not null.
    return mUserDataId.CompareNoCase(id) == 0 ? GetUserData() : "";
}

FbxAMatrix& FbxCluster::GetTransformMatrix(FbxAMatrix& matrix) const {
    return ReadBack(mTransform, matrix);
}

FbxAMatrix& FbxCluster::GetTransformLinkMatrix(FbxAMatrix& matrix) const {
    return ReadBack(mTransformLink, matrix);
}

// Tells whether the link's matrix squeezes space flat along some direction, so that it can't be
// inverted.
bool FbxCluster::IsLinkFlat() const {
    FbxMatrix factors = mTransformLink;
    // The translation is taken out first, since a joint far from the origin would otherwise bring
    // large numbers into the decomposition.
    factors.SetRow(3, FbxVector4(0.0, 0.0, 0.0, mTransformLink[3][3]));
    FbxVector4 permutation;
    if (factors.LUDecomposition(permutation) == 0.0) return true;
    // Rounding leaves a little of nothing. A small joint is small along all axes.
    const auto [least, most] =
        std::minmax({std::abs(factors[0][0]), std::abs(factors[1][1]), std::abs(factors[2][2])});
    // The pivots on the diagonal are measured against each other, not against a fixed size. Three
    // of 0.001 have the ratio 1 and aren't flat, while 1, 1 and 1e-13 fall below the limit and
    // are.
    return least <= kRounding * most;
}

FbxAMatrix& FbxCluster::GetTransformAssociateModelMatrix(FbxAMatrix& matrix) const {
    return ReadBack(mTransformAssociateModel, matrix);
}

void FbxCluster::SetTransformParentMatrix(const FbxMatrix& matrix) {
    mTransformParent = matrix;
    mIsTransformParentSet = true;
}

FbxAMatrix& FbxCluster::GetTransformParentMatrix(FbxAMatrix& matrix) const {
    return ReadBack(mTransformParent, matrix);
}

FbxObject& FbxCluster::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    Reset();
    FbxSubDeformer::Copy(other);
    const auto& cluster = static_cast<const FbxCluster&>(other);
    // The same node is connected, not a clone. If the source has no link, the name stays empty as
    // Reset left it.
    SetLink(cluster.GetLink());
    SetAssociateModel(cluster.GetAssociateModel());
    mLinkMode = cluster.mLinkMode;
    mUserDataId = cluster.mUserDataId;
    mUserData = cluster.mUserData;
    mPoints = cluster.mPoints;
    mTransform = cluster.mTransform;
    mTransformLink = cluster.mTransformLink;
    mTransformAssociateModel = cluster.mTransformAssociateModel;
    mTransformParent = cluster.mTransformParent;
    mIsTransformParentSet = cluster.mIsTransformParentSet;
    return *this;
}

FbxStringList FbxCluster::GetTypeFlags() const {
    return {"SubDeformer"};
}

}  // namespace fbxsdk
