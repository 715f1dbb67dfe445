/*
 * Checks how a skin keeps its geometry, its clusters and its own list of weighted control points,
 * and then how a single cluster keeps its links, matrices and settings. The tests start from one
 * skin that SetUp attaches to a mesh and fills with two clusters, each linked to a node. They then
 * change, copy, clone or destroy one of these objects and look at what the scene or the other
 * object holds. The cluster tests borrow the skin's first cluster, so no cluster has to be built
 * there.
 */
#include "fbxsdk/rigging/fbxskin.h"

#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

class FbxSkinTest : public SceneTest {
protected:
    // A skin of the mesh "Body" with the clusters "Hip" and "Knee" on nodes of those names.
    void SetUp() override {
        SceneTest::SetUp();
        mMesh = FbxMesh::Create(mScene, "Body");
        mSkin = FbxSkin::Create(mScene, "Skin");
        mSkin->SetGeometry(mMesh);
        for (const char* name : {"Hip", "Knee"}) {
            FbxCluster* cluster = FbxCluster::Create(mScene, name);
            cluster->SetLink(NewNode(name));
            // The length of the name serves as the index: "Hip" affects control point 3 and "Knee"
            // point 4. CopiesItsClusters relies on that 4.
            cluster->AddControlPointIndex(int(std::strlen(name)), 0.5);
            mSkin->AddCluster(cluster);
        }
    }

    static std::vector<std::string> ClusterNames(const FbxSkin& skin) {
        std::vector<std::string> names;
        for (int i = 0; i < skin.GetClusterCount(); ++i)
            names.push_back(skin.GetCluster(i)->GetName());
        return names;
    }

    // In the order of the AddCluster calls, since ClusterNames reads the clusters by position.
    const std::vector<std::string> kNames{"Hip", "Knee"};
    FbxMesh* mMesh = nullptr;
    FbxSkin* mSkin = nullptr;
};

TEST_F(FbxSkinTest, KeepsAnIndexAndAWeightForEachControlPoint) {
    // The skin's own list is separate from those of its clusters, which already hold a point each.
    // An empty list has no array at all.
    EXPECT_EQ(mSkin->GetControlPointIndices(), nullptr);
    // A negative index is refused, so only two of the three calls count. The weights are clamped
    // to the range from 0 to 1: 1.7 becomes 1.0 and -2.0 becomes 0.0.
    mSkin->AddControlPointIndex(-1, 0.5);
    mSkin->AddControlPointIndex(3, 1.7);
    mSkin->AddControlPointIndex(4, -2.0);
    ASSERT_EQ(mSkin->GetControlPointIndicesCount(), 2);
    EXPECT_EQ(mSkin->GetControlPointBlendWeights()[0], 1.0);
    EXPECT_EQ(mSkin->GetControlPointBlendWeights()[1], 0.0);

    // Shrinking to one entry drops index 4. Growing again must clear the new places, or the 4
    // would reappear in the second one.
    mSkin->SetControlPointIWCount(1);
    mSkin->SetControlPointIWCount(3);
    EXPECT_EQ(mSkin->GetControlPointIndices()[0], 3);
    EXPECT_EQ(mSkin->GetControlPointIndices()[1], 0) << "what the list had before came back";
    // A negative count is ignored and leaves the three entries, while zero is valid and empties
    // the list.
    mSkin->SetControlPointIWCount(-1);
    EXPECT_EQ(mSkin->GetControlPointIndicesCount(), 3);
    mSkin->SetControlPointIWCount(0);
    EXPECT_EQ(mSkin->GetControlPointBlendWeights(), nullptr);
}

TEST_F(FbxSkinTest, BelongsToOneGeometryAndItsDocument) {
    // Created in the manager, so this skin is in no scene until SetGeometry brings it into that of
    // the mesh.
    FbxSkin* skin = FbxSkin::Create(mManager, "Loose");
    FbxMesh* other = FbxMesh::Create(mScene, "Other");
    EXPECT_TRUE(skin->SetGeometry(mMesh));
    // The second geometry replaces the first instead of joining it, which the count of
    // destinations confirms.
    EXPECT_TRUE(skin->SetGeometry(other));
    EXPECT_EQ(skin->GetGeometry(), other);
    EXPECT_EQ(skin->GetDstObjectCount<FbxGeometry>(), 1);
    EXPECT_EQ(skin->GetScene(), mScene) << "it would miss in the file";
    EXPECT_TRUE(skin->SetGeometry(nullptr));
    EXPECT_EQ(skin->GetGeometry(), nullptr);
    EXPECT_EQ(skin->RemoveCluster(mSkin->GetCluster(0)), nullptr) << "that one is another skin's";
}

TEST_F(FbxSkinTest, EndsWithItsGeometryAndTakesItsClustersAlong) {
    mMesh->Destroy();
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxSkin>(), 0);
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxCluster>(), 0);
    // The nodes outlive the clusters that link to them: the root and the two joints remain.
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxNode>(), 3);
}

TEST_F(FbxSkinTest, CopiesItsClusters) {
    mSkin->SetSkinningType(FbxSkin::eBlend);
    FbxSkin* copy = FbxSkin::Create(mManager, "");
    copy->Copy(*mSkin);
    EXPECT_EQ(ClusterNames(*copy), kNames);
    EXPECT_EQ(copy->GetSkinningType(), FbxSkin::eBlend);
    // The copy owns new clusters, but these link to the same nodes as the originals.
    FbxCluster* knee = copy->GetCluster(1);
    EXPECT_NE(knee, mSkin->GetCluster(1));
    EXPECT_EQ(knee->GetLink(), mSkin->GetCluster(1)->GetLink());
    ASSERT_EQ(knee->GetControlPointIndicesCount(), 1);
    EXPECT_EQ(knee->GetControlPointIndices()[0], 4);
}

TEST_F(FbxSkinTest, ADeepCloneTellsTheCloneSetAboutItsClusters) {
    FbxCloneSet set;
    FbxObject* clone = mSkin->Clone(FbxObject::eDeepClone, mScene, &set);
    ASSERT_TRUE(clone);
    const auto& skin = static_cast<const FbxSkin&>(*clone);
    EXPECT_EQ(ClusterNames(skin), kNames);
    for (int i = 0; i < 2; ++i) {
        // The set is keyed by the source object. Without these entries, whoever connects the
        // clones later could not tell which cluster replaced which.
        const auto* entry = set.Find(mSkin->GetCluster(i));
        ASSERT_TRUE(entry);
        EXPECT_EQ(entry->GetValue().mObjectClone.Get(), skin.GetCluster(i));
        EXPECT_EQ(entry->GetValue().mSrcPolicy, FbxCloneSetElement::eConnectToClone);
    }
}

// ---- Clusters

TEST_F(FbxSkinTest, AJointIsFlatDespiteRoundingButNotForItsSize) {
    FbxCluster& cluster = *mSkin->GetCluster(0);
    const FbxVector4 place(0, 150, 30), turn(10, 20, 30);
    // The product of two rotated matrices leaves tiny remainders where the scale of 0 should give
    // exact zeros, so flatness has to allow for rounding. The next matrix is tiny in all
    // directions alike and is not flat, which a fixed threshold would get wrong.
    cluster.SetTransformLinkMatrix(FbxAMatrix(place, turn, FbxVector4(100, 0, 100)) *
                                   FbxAMatrix(place, turn, FbxVector4(1, 1, 1)));
    EXPECT_TRUE(cluster.IsLinkFlat());
    cluster.SetTransformLinkMatrix(FbxAMatrix(place, turn, FbxVector4(1e-6, 1e-6, 1e-6)));
    EXPECT_FALSE(cluster.IsLinkFlat());
}

TEST_F(FbxSkinTest, AClusterKeepsShearForThoseWhoAskForAllValues) {
    FbxMatrix sheared;
    // One value beside the diagonal of an identity matrix gives a shear, which translation,
    // rotation and scale can't express.
    sheared.Set(1, 0, 0.5);
    FbxCluster& cluster = *mSkin->GetCluster(0);
    cluster.SetTransformLinkMatrix(sheared);
    FbxMatrix whole;
    EXPECT_EQ(cluster.GetTransformLinkMatrix(whole), sheared);
    FbxAMatrix parts;
    cluster.GetTransformLinkMatrix(parts);
    const FbxVector4 s = parts.GetS();
    // Rebuilding the matrix from its parts must give the same one, so the FbxAMatrix overload has
    // returned a matrix without shear.
    FbxAMatrix expected(parts.GetT(), parts.GetR(), s);
    EXPECT_EQ(parts, expected);
    EXPECT_NE(FbxMatrix(parts), sheared);

    // Without shear nothing is lost, even though the scale differs between the axes.
    const FbxAMatrix moved(FbxVector4(1, 2, 3), FbxVector4(10, 20, 30), FbxVector4(1, 2, 1));
    cluster.SetTransformMatrix(moved);
    EXPECT_EQ(cluster.GetTransformMatrix(parts), moved);
}

TEST_F(FbxSkinTest, AClusterCopiesEverythingAndResetsIt) {
    FbxCluster& source = *mSkin->GetCluster(0);
    FbxNode* model = NewNode("Model");
    source.SetAssociateModel(model);
    source.SetLinkMode(FbxCluster::eTotal1);
    source.SetUserData("Id", "text");
    // An identity matrix counts as well: setting it is what marks the parent transform as present,
    // not its values.
    source.SetTransformParentMatrix(FbxMatrix());
    const FbxAMatrix associate(FbxVector4(1, 2, 3), FbxVector4(), FbxVector4(1, 1, 1));
    source.SetTransformAssociateModelMatrix(associate);
    FbxCluster* copy = FbxCluster::Create(mManager, "");
    copy->Copy(source);
    EXPECT_EQ(copy->GetLink(), source.GetLink());
    EXPECT_EQ(copy->GetAssociateModel(), model);
    FbxAMatrix copied;
    EXPECT_EQ(copy->GetTransformAssociateModelMatrix(copied), associate);
    EXPECT_EQ(copy->GetLinkMode(), FbxCluster::eTotal1);
    // The ID is compared without regard to case, and another ID gives an empty string, not null.
    EXPECT_STREQ(copy->GetUserData("iD"), "text");
    EXPECT_STREQ(copy->GetUserData("other"), "");
    EXPECT_TRUE(copy->IsTransformParentSet());
    // SetLink doesn't replace a link that is there, whereas Copy does, as the copy of the other
    // cluster shows.
    copy->SetLink(model);
    EXPECT_EQ(copy->GetLink(), source.GetLink()) << "the first one stays";
    const FbxCluster& other = *mSkin->GetCluster(1);
    copy->Copy(other);
    EXPECT_EQ(copy->GetLink(), other.GetLink());

    source.Reset();
    EXPECT_EQ(source.GetLink(), nullptr);
    EXPECT_EQ(source.GetAssociateModel(), nullptr);
    EXPECT_EQ(source.GetLinkMode(), FbxCluster::eAdditive);
    EXPECT_EQ(source.GetControlPointWeights(), nullptr);
    EXPECT_FALSE(source.IsTransformParentSet());
}

}  // namespace
}  // namespace fbxsdk
