// Bind poses against the skins that they are for.
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxusernotification.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

// Puts a space after each name, so an empty list gives an empty string and the order of the nodes
// counts in comparisons.
std::string Names(const FbxArray<FbxNode*>& nodes) {
    std::string names;
    for (const FbxNode* node : nodes)
        names += std::string(node->GetName()) + " ";
    return names;
}

// A body whose skin hangs on two joints, the second below the first, which is below a plain node.
class FbxPoseValidateTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        mBody = NewNode("Body", mScene->GetRootNode());
        mRig = NewNode("Rig", mScene->GetRootNode());
        mHips = NewNode("Hips", mRig);
        mKnee = NewNode("Knee", mHips);
        mBody->LclTranslation.Set(FbxDouble3(5, 0, 0));
        mHips->LclRotation.Set(FbxDouble3(0, 0, 90));
        // Leaves a shear in what is below it.
        mRig->LclScaling.Set(FbxDouble3(1, 3, 1));
        mKnee->LclRotation.Set(FbxDouble3(0, 30, 40));
        FbxMesh* mesh = FbxMesh::Create(mScene, "Mesh");
        mBody->SetNodeAttribute(mesh);
        mSkin = FbxSkin::Create(mScene, "Skin");
        mesh->AddDeformer(mSkin);
        // Clusters record global transforms at the moment they are made, so every local transform
        // above has to be set before this.
        AddCluster(mHips);
        AddCluster(mKnee);
    }
    static FbxMatrix Global(FbxNode* node) { return node->EvaluateGlobalTransform(); }
    // Stores where the body and the link stand now as the bind state, which later poses are
    // checked against.
    void AddCluster(FbxNode* link) {
        FbxCluster* cluster = FbxCluster::Create(mScene, "Cluster");
        cluster->SetLink(link);
        cluster->SetTransformMatrix(Global(mBody));
        cluster->SetTransformLinkMatrix(Global(link));
        mSkin->AddCluster(cluster);
    }
    // Takes the current global matrices, so the pose agrees with the clusters only while no node
    // has moved since. The order of the list gives the indices.
    FbxPose* NewBindPose(std::initializer_list<FbxNode*> nodes) {
        FbxPose* pose = FbxPose::Create(mScene, "Pose");
        pose->SetIsBindPose(true);
        for (FbxNode* node : nodes)
            pose->Add(node, Global(node));
        return pose;
    }
    // The lists of the verbose check, one behind the other.
    std::string FindProblems(const FbxPose* pose, double tolerance = 1e-6) {
        FbxArray<FbxNode*> nodes[4];
        // The plain check must agree with the verbose one. The four lists are joined by "| ", so a
        // valid pose reads "| | | " and a name's position tells which list it was in.
        const bool isValid = pose->IsValidBindPoseVerbose(mScene->GetRootNode(), nodes[0], nodes[1], nodes[2],
                                                          nodes[3], tolerance, &mStatus);
        EXPECT_EQ(isValid, pose->IsValidBindPose(mScene->GetRootNode(), tolerance));
        const std::string found =
            Names(nodes[0]) + "| " + Names(nodes[1]) + "| " + Names(nodes[2]) + "| " + Names(nodes[3]);
        EXPECT_EQ(isValid, found == "| | | ") << found;
        return found;
    }

    FbxNode* mBody = nullptr;
    FbxNode* mRig = nullptr;
    FbxNode* mHips = nullptr;
    FbxNode* mKnee = nullptr;
    FbxSkin* mSkin = nullptr;
    // Holds the result of the latest verbose check, so a test reads it before it calls
    // FindProblems again.
    FbxStatus mStatus;
};

TEST_F(FbxPoseValidateTest, HoldsLinksAndAllAboveThem) {
    EXPECT_EQ(FindProblems(NewBindPose({mBody, mRig, mHips, mKnee})), "| | | ");
    EXPECT_FALSE(mStatus.Error());
    EXPECT_EQ(FindProblems(NewBindPose({mBody, mRig, mHips})), "| Knee | | ");
    EXPECT_STREQ(mStatus.GetErrorString(), "Not all the deformers are stored in this BindPose");
    // Hips shows up twice: as a missing parent of Knee, which is in the pose, and as a missing
    // link of a cluster.
    EXPECT_EQ(FindProblems(NewBindPose({mBody, mRig, mKnee})), "Hips | Hips | | ");
    // Neither link is in the pose, so both are in the second list, and Rig is in the third as a
    // node above them. The first list stays empty because nothing is missing above Body.
    EXPECT_EQ(FindProblems(NewBindPose({mBody})), "| Hips Knee | Rig | ");
    EXPECT_STREQ(mStatus.GetErrorString(), "Not all the deformers are stored in this BindPose");
}

TEST_F(FbxPoseValidateTest, AgreesWithTheClusters) {
    FbxPose* pose = NewBindPose({mBody, mRig, mHips, mKnee});
    // Index 3 is Knee, the last node given to NewBindPose.
    FbxMatrix moved = pose->GetMatrix(3);
    // Shifts the translation by 0.01, which is beyond the tolerance of 1e-6 but within 0.1, so
    // only the first of the two checks complains.
    moved.Set(3, 0, moved.Get(3, 0) + 0.01);
    pose->SetMatrix(3, moved);
    EXPECT_EQ(FindProblems(pose), "| | | Knee ");
    EXPECT_STREQ(mStatus.GetErrorString(), "The relative matrices do not match");
    EXPECT_EQ(FindProblems(pose, 0.1), "| | | ");
}

TEST_F(FbxPoseValidateTest, TellsTheUser) {
    FbxUserNotification notification;
    FbxPose* pose = NewBindPose({mBody, mRig, mHips});
    EXPECT_FALSE(pose->IsValidBindPoseVerbose(mScene->GetRootNode(), &notification, 0.1, &mStatus));
    // The details name the node that is missing, Knee, which is the link of the second cluster.
    ASSERT_EQ(notification.GetEntries().size(), 1u);
    EXPECT_EQ(notification.GetEntries()[0].mId, 3);
    EXPECT_EQ(notification.GetEntries()[0].mDetails, std::vector<FbxString>{"Knee"});
    // A null root is refused as an invalid parameter, yet it still adds an entry for the user.
    EXPECT_FALSE(pose->IsValidBindPoseVerbose(nullptr, &notification, 0.1, &mStatus));
    EXPECT_EQ(mStatus.GetCode(), FbxStatus::eInvalidParameter);
    pose->SetIsBindPose(false);
    EXPECT_FALSE(pose->IsValidBindPoseVerbose(mScene->GetRootNode(), &notification, 0.1, &mStatus));
    EXPECT_STREQ(mStatus.GetErrorString(), "Invalid bind pose object");
    // One entry from each of the three failing calls: the missing joint, the null root and the
    // pose that is no bind pose.
    EXPECT_EQ(notification.GetEntries().size(), 3u);
}

TEST_F(FbxPoseValidateTest, MissingPosesAreMadeFromTheClusters) {
    NewNode("Empty", mScene->GetRootNode());
    // Moves the body after the clusters recorded it at x = 5. The new pose must hold the body at
    // 100 and still agree with the clusters, which compare relative matrices, so the joints have
    // to be stored 95 further along x than where they stand.
    mBody->LclTranslation.Set(FbxDouble3(100, 0, 0));
    mManager->CreateMissingBindPoses(mScene);
    ASSERT_EQ(mManager->GetBindPoseCount(mScene), 1);
    const FbxPose* pose = mScene->GetPose(0);
    ASSERT_EQ(pose->GetCount(), 3);
    EXPECT_EQ(pose->GetNode(0), mBody);
    EXPECT_EQ(pose->GetMatrix(0), Global(mBody)) << "where it stands now";
    EXPECT_EQ(FindProblems(pose, 1e-6), "| | | ") << "the joints moved along";
    // One is enough.
    mManager->CreateMissingBindPoses(mScene);
    EXPECT_EQ(mManager->GetBindPoseCount(mScene), 1);
}

}  // namespace
}  // namespace fbxsdk
