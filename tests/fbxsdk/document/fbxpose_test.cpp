/*
 * Checks how a pose pairs nodes with matrices and stays in step with the connections on its Nodes
 * property. The tests fill poses through Add, then change the pose, its connections or the nodes,
 * and look at what the others report. Items are reached by index, so order matters: a removal
 * moves later items down, and a new node goes to the end. The last two tests search the other way,
 * from a name to a node and from a node to its poses.
 */
#include "fbxsdk/document/fbxpose.h"

#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

class PoseTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        for (const char* name : {"a", "b", "c"}) {
            mNodes.push_back(NewNode(name));
        }
        // Row 3 holds the translation, so this matrix differs from the default FbxMatrix() that
        // the tests use as the conflicting value.
        mMoved.SetRow(3, FbxVector4(1.0, 2.0, 3.0, 1.0));
    }
    FbxPose* NewPose(const char* name) {
        FbxPose* pose = FbxPose::Create(mScene, name);
        // Adds a, b and c in this order, and the tests rely on their indices being 0, 1 and 2.
        for (FbxNode* node : mNodes) {
            pose->Add(node, mMoved);
        }
        return pose;
    }

    std::vector<FbxNode*> mNodes;
    FbxMatrix mMoved;
};

TEST_F(PoseTest, HoldsANodeOnce) {
    FbxPose* pose = NewPose("pose");
    EXPECT_STREQ(pose->GetTypeName(), "RestPose");
    EXPECT_EQ(pose->Add(nullptr, FbxMatrix()), -1);
    // Adding a node again returns its existing index and ignores the new matrix. With the last
    // argument false the matrix is compared as well: an equal one gives 1, a different one -1.
    EXPECT_EQ(pose->Add(mNodes[1], FbxMatrix()), 1);
    EXPECT_EQ(pose->GetMatrix(1), mMoved);
    EXPECT_EQ(pose->Add(mNodes[1], mMoved, false, false), 1);
    EXPECT_EQ(pose->Add(mNodes[1], FbxMatrix(), false, false), -1);
    EXPECT_EQ(pose->GetCount(), 3);
}

TEST_F(PoseTest, ANodeIsBoundOneWayOnly) {
    FbxPose* bound = FbxPose::Create(mScene, "bound");
    FbxPose* rest = FbxPose::Create(mScene, "rest");
    FbxPose* pose = FbxPose::Create(mManager, "pose");
    bound->SetIsBindPose(true);
    pose->SetIsBindPose(true);
    bound->Add(mNodes[0], mMoved);
    rest->Add(mNodes[1], mMoved);
    // The other bind pose holds node 0 with mMoved, so only that matrix is accepted for it. Node 1
    // sits in a rest pose, which puts no limit on the matrix here.
    EXPECT_EQ(pose->Add(mNodes[0], FbxMatrix(), false, false), -1);
    EXPECT_EQ(pose->Add(mNodes[0], mMoved, false, false), 0);
    EXPECT_EQ(pose->Add(mNodes[1], FbxMatrix(), false, false), 1);
    EXPECT_EQ(mManager->GetBindPoseCount(mScene), 1);
    // The other pose counts also for a node that this one has already.
    bound->SetMatrix(0, FbxMatrix());
    EXPECT_EQ(pose->Add(mNodes[0], mMoved, false, false), -1);
}

TEST_F(PoseTest, AnswersABadIndexHarmlessly) {
    FbxPose* pose = NewPose("pose");
    // Three items have the indices 0 to 2, so these are the nearest bad ones on either side.
    for (int index : {-1, 3}) {
        EXPECT_EQ(pose->GetNode(index), nullptr);
        EXPECT_EQ(pose->GetMatrix(index), FbxMatrix());
        EXPECT_FALSE(pose->SetMatrix(index, mMoved));
        EXPECT_FALSE(pose->IsLocalMatrix(index));
        EXPECT_STREQ(pose->GetNodeName(index).GetCurrentName(), "");
        pose->Remove(index);
    }
    EXPECT_EQ(pose->GetCount(), 3);
}

TEST_F(PoseTest, RemovalKeepsItemsAndConnectionsInStep) {
    FbxPose* pose = NewPose("pose");
    // Node c moves from index 2 to 1 in both the items and the connections, and b comes back at
    // the end as 2.
    pose->Remove(1);
    EXPECT_EQ(pose->GetNode(1), mNodes[2]);
    EXPECT_EQ(pose->Find(mNodes[2]), 1);
    EXPECT_EQ(pose->Find(mNodes[1]), -1);
    ASSERT_EQ(pose->Nodes.GetSrcObjectCount(), 2);
    EXPECT_EQ(pose->Nodes.GetSrcObject(1), mNodes[2]);
    EXPECT_EQ(pose->Add(mNodes[1], mMoved), 2);
}

TEST_F(PoseTest, ADyingNodeLeavesItsPoses) {
    FbxPose* inScene = NewPose("in the scene");
    FbxPose* alone = NewPose("alone");
    // This pose is no longer in the scene's list but must lose the dying node all the same, so the
    // clean-up can't depend on that list.
    mScene->RemovePose(alone);
    mNodes[0]->Destroy();
    for (const FbxPose* pose : {inScene, alone}) {
        ASSERT_EQ(pose->GetCount(), 2);
        EXPECT_EQ(pose->GetNode(0), mNodes[1]);
        EXPECT_EQ(pose->Nodes.GetSrcObjectCount(), 2);
    }
}

TEST_F(PoseTest, ACopyFollowsItsConnections) {
    FbxPose* pose = NewPose("pose");
    pose->Add(FbxNode::Create(mScene, "local"), mMoved, true);
    FbxPose* copy = FbxPose::Create(mScene, "copy");
    copy->Copy(*pose);
    EXPECT_FALSE(copy->IsLocalMatrix(2));
    EXPECT_TRUE(copy->IsLocalMatrix(3));
    copy->Remove(3);
    pose->Remove(3);
    pose->SetIsBindPose(true);
    // The target already has three items and still has three afterwards, so Copy replaces and
    // doesn't append.
    copy->Copy(*pose);
    // What the clone of a scene does before anybody uses the pose.
    FbxNode* clone = FbxNode::Create(mScene, "clone");
    // Only the connections change here, without Add or Remove. The clone takes the last place, so
    // item 2 must report it together with the matrix that came from c.
    copy->Nodes.DisconnectSrcObject(mNodes[2]);
    copy->Nodes.ConnectSrcObject(clone);
    EXPECT_TRUE(copy->IsBindPose());
    ASSERT_EQ(copy->GetCount(), 3);
    EXPECT_EQ(copy->GetNode(0), mNodes[0]);
    EXPECT_EQ(copy->GetNode(2), clone);
    EXPECT_EQ(copy->Find(clone), 2);
    EXPECT_EQ(copy->GetMatrix(2), mMoved);
    EXPECT_EQ(copy->Add(FbxNode::Create(mScene, "d"), mMoved), 3);
    EXPECT_EQ(copy->GetNode(1), mNodes[1]);
}

TEST_F(PoseTest, FindsNodesByName) {
    FbxPose* pose = NewPose("pose");
    mNodes[2]->SetName("Model::renamed");
    // This handler has the initial name "c" and the current name "renamed", which matches node c
    // on either count.
    FbxNameHandler name("c");
    name.SetCurrentName("renamed");
    EXPECT_EQ(pose->Find(name, FbxPose::eInitialName), 2);
    EXPECT_EQ(pose->Find(name, FbxPose::eCurrentName), 2);
    // Only the current name is compared, and that is "renamed" by now. The default search in the
    // next check also finds the initial name, without its "Model::" prefix.
    EXPECT_EQ(pose->Find(FbxNameHandler("Model::c"), FbxPose::eCurrentName), -1);
    EXPECT_EQ(pose->Find(FbxNameHandler("Model::c")), 2);
    EXPECT_EQ(pose->Find(name, 0), -1);
    EXPECT_STREQ(pose->GetNodeName(2).GetInitialName(), "c");
}

TEST_F(PoseTest, FindsThePosesOfANode) {
    FbxPose* rest = NewPose("rest");
    FbxPose* bound = NewPose("bound");
    bound->SetIsBindPose(true);
    FbxArray<FbxPose*> poses;
    FbxArray<int> indices;
    // Each call appends to the arrays and doesn't clear them, so the three calls together give 2 +
    // 1 + 1 = 4 entries.
    EXPECT_TRUE(FbxPose::GetPosesContaining(*mManager, mNodes[1], poses, indices));
    EXPECT_TRUE(FbxPose::GetRestPoseContaining(mScene, mNodes[2], poses, indices));
    EXPECT_TRUE(FbxPose::GetBindPoseContaining(mScene, mNodes[0], poses, indices));
    FbxPose* const expectedPoses[] = {rest, bound, rest, bound};
    const int expectedIndices[] = {1, 1, 2, 0};
    ASSERT_EQ(poses.GetCount(), 4);
    for (int i = 0; i < 4; ++i) {
        EXPECT_EQ(poses[i], expectedPoses[i]);
        EXPECT_EQ(indices[i], expectedIndices[i]);
    }
    // A null scene and a node that is in no pose both give false.
    EXPECT_FALSE(FbxPose::GetPosesContaining(static_cast<FbxScene*>(nullptr), mNodes[0], poses, indices));
    EXPECT_FALSE(FbxPose::GetPosesContaining(mScene, mScene->GetRootNode(), poses, indices));
}

}  // namespace
}  // namespace fbxsdk
