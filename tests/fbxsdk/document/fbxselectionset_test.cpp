/*
 * Tests how selection sets, selection nodes and selected objects hang together. The fixture builds
 * a set with one selection node that points at one object, and the tests then change a link of
 * that chain or query the set through it. Vertex, edge and polygon indices are stored on the
 * selection node; the set finds them by node or by object and puts them into the caller's array.
 */
#include "fbxsdk/document/fbxselectionset.h"

#include "fbxsdk/document/fbxselectionnode.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

class SelectionSetTest : public ManagerTest {
protected:
    void SetUp() override {
        // The base class goes first, since everything below is created from its mManager.
        ManagerTest::SetUp();
        mSet = FbxSelectionSet::Create(mManager, "set");
        mNode = FbxSelectionNode::Create(mManager, "selection");
        mObject = FbxNode::Create(mManager, "object");
        mNode->SetSelectionObject(mObject);
        mSet->AddMember(mNode);
    }

    FbxSelectionSet* mSet = nullptr;
    FbxSelectionNode* mNode = nullptr;
    FbxNode* mObject = nullptr;
};

TEST_F(SelectionSetTest, PointsAtOneObject) {
    FbxNode* other = FbxNode::Create(mManager, "other");
    mNode->SetSelectionObject(other);
    EXPECT_EQ(mNode->GetSelectionObject(), other);
    // The new object takes the place of the old one; a second connection would leave two sources.
    EXPECT_EQ(mNode->GetSrcObjectCount(), 1);
    // Replacing the object is no reason to leave the set.
    EXPECT_TRUE(mSet->IsMember(mNode));
    EXPECT_FALSE(FbxSelectionNode::Create(mManager, "")->IsValid());
}

TEST_F(SelectionSetTest, AClonedNodeSelectsTheSameParts) {
    mNode->mIsTheNodeInSet = true;
    mNode->mVertexIndexArray.Add(1);
    mNode->mEdgeIndexArray.Add(2);
    mNode->mPolygonIndexArray.Add(3);
    const auto* clone = static_cast<FbxSelectionNode*>(mNode->Clone());
    EXPECT_TRUE(clone->mIsTheNodeInSet);
    // Each value is one more than the index of its array: vertices at 0 hold 1, edges at 1 hold 2,
    // polygons at 2 hold 3. Arrays that were swapped in the clone would show.
    for (int type = 0; type < FbxSelectionNode::eSelectTypeCount; ++type) {
        ASSERT_EQ(clone->mSubTypeSelectArray[type]->GetCount(), 1);
        EXPECT_EQ((*clone->mSubTypeSelectArray[type])[0], type + 1);
    }
}

TEST_F(SelectionSetTest, ANodeWithoutObjectLeavesItsSet) {
    // Disconnecting an object that was not connected fails, and must not be taken for the loss of
    // the selected object.
    EXPECT_FALSE(FbxNode::Create(mManager, "stranger")->DisconnectDstObject(mNode));
    EXPECT_TRUE(mSet->IsMember(mNode));
    // The end of the object cuts its connection to the node, which becomes invalid and has to
    // leave the set by itself.
    mObject->Destroy();
    EXPECT_FALSE(mNode->IsValid());
    EXPECT_FALSE(mSet->IsMember(mNode));
}

TEST_F(SelectionSetTest, TellsNodesFromObjects) {
    FbxNode* direct = FbxNode::Create(mManager, "direct");
    mSet->AddMember(direct);
    FbxArray<FbxSelectionNode*> nodes;
    FbxArray<FbxObject*> objects;
    // Members that are selection nodes go to the first array and the rest to the second. mObject
    // is in neither, as it is reached through mNode and is no member itself.
    mSet->GetSelectionNodesAndDirectObjects(nodes, objects);
    ASSERT_EQ(nodes.GetCount(), 1);
    EXPECT_EQ(nodes[0], mNode);
    ASSERT_EQ(objects.GetCount(), 1);
    EXPECT_EQ(objects[0], direct);
}

TEST_F(SelectionSetTest, EachSetHasItsOwnPartsOfAnObject) {
    FbxSelectionSet* other = FbxSelectionSet::Create(mManager, "other");
    FbxSelectionNode* node = FbxSelectionNode::Create(mManager, "");
    node->SetSelectionObject(mObject);
    other->AddMember(node);
    mNode->mVertexIndexArray.Add(1);
    // One object now has two selection nodes with different indices, so a lookup has to prefer the
    // node that is in the set being asked.
    node->mVertexIndexArray.Add(2);
    FbxArray<int> indices;
    mSet->GetVertexSelection(mObject, indices);
    EXPECT_EQ(indices[0], 1);
    other->GetVertexSelection(mObject, indices);
    EXPECT_EQ(indices[0], 2);
    // A set that has nothing of the object answers as before.
    FbxSelectionSet::Create(mManager, "third")->GetVertexSelection(mObject, indices);
    // The array held 2 before this call, so the 1 was newly written: without a node of its own,
    // the set answers from mNode, the object's first selection node.
    EXPECT_EQ(indices[0], 1);
}

TEST_F(SelectionSetTest, FindsTheComponentsThroughNodeOrObject) {
    mNode->mVertexIndexArray.Add(1);
    mNode->mEdgeIndexArray.Add(2);
    mNode->mPolygonIndexArray.Add(3);
    FbxArray<int> indices;
    // The selection node itself works as the key here, and the selected object in the two queries
    // below. Each query replaces what the array held, or the first element would stay 1.
    mSet->GetVertexSelection(mNode, indices);
    EXPECT_EQ(indices[0], 1);
    mSet->GetEdgeSelection(mObject, indices);
    EXPECT_EQ(indices[0], 2);
    mSet->GetFaceSelection(mObject, indices);
    EXPECT_EQ(indices[0], 3);
    // An object without any selection node leaves the array untouched, so the 3 of the query
    // before is still there.
    mSet->GetFaceSelection(FbxNode::Create(mManager, "not selected"), indices);
    ASSERT_EQ(indices.GetCount(), 1);
    EXPECT_EQ(indices[0], 3);
}

}  // namespace
}  // namespace fbxsdk
