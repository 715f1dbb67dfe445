/*
 * Contrasts the plain collection, which takes the same object repeatedly, with the display layer,
 * which refuses an object that already sits in a display layer. Both hold members without owning
 * them, so taking one out leaves the object alive. The objects belong to the manager that the
 * fixture provides.
 */
#include "fbxsdk/document/fbxcollection.h"

#include "fbxsdk/document/fbxdisplaylayer.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

using CollectionTest = ManagerTest;

TEST_F(CollectionTest, KeepsMembersInOrderAndLetsThemRepeat) {
    FbxCollection* collection = FbxCollection::Create(mManager, "set");
    FbxNode* a = FbxNode::Create(mManager, "a");
    FbxNode* b = FbxNode::Create(mManager, "b");
    EXPECT_FALSE(collection->AddMember(nullptr));
    EXPECT_FALSE(collection->RemoveMember(a));
    EXPECT_TRUE(collection->AddMember(a));
    EXPECT_TRUE(collection->AddMember(b));
    // The repeated object gets a place of its own, so the members are a, b, a and the count is 3,
    // not 2.
    EXPECT_TRUE(collection->AddMember(a));
    ASSERT_EQ(collection->GetMemberCount(), 3);
    EXPECT_EQ(collection->GetMember(0), a);
    EXPECT_EQ(collection->GetMember<FbxNode>(1), b);
    EXPECT_EQ(collection->GetMember(2), a);
    // An index equal to the count gives null instead of failing.
    EXPECT_EQ(collection->GetMember(3), nullptr);
    EXPECT_EQ(collection->GetMemberCount<FbxDisplayLayer>(), 0);

    collection->SetSelectedAll(true);
    EXPECT_TRUE(a->GetSelected() && b->GetSelected());
    EXPECT_TRUE(collection->Clear());
    EXPECT_EQ(collection->GetMemberCount(), 0);
    EXPECT_FALSE(collection->IsMember(a));
    // Clear() only lets the members go. The node is still there and can be read.
    EXPECT_STREQ(a->GetName(), "a");
    // Clearing a collection that is already empty counts as success.
    EXPECT_TRUE(collection->Clear());
}

TEST_F(CollectionTest, PutsAnObjectIntoOneDisplayLayerOnly) {
    FbxDisplayLayer* layer = FbxDisplayLayer::Create(mManager, "layer");
    FbxDisplayLayer* other = FbxDisplayLayer::Create(mManager, "other");
    FbxCollection* plain = FbxCollection::Create(mManager, "plain");
    FbxNode* node = FbxNode::Create(mManager, "node");
    EXPECT_TRUE(layer->AddMember(node));
    EXPECT_FALSE(layer->AddMember(node));
    // The refusal reaches across layers: the node must leave the first one before this one accepts
    // it, as happens further down.
    EXPECT_FALSE(other->AddMember(node));
    EXPECT_FALSE(other->AddMember(nullptr));
    // Only display layers exclude each other. A plain collection takes the node although a layer
    // holds it.
    EXPECT_TRUE(plain->AddMember(node));
    EXPECT_EQ(layer->GetMemberCount(), 1);
    EXPECT_TRUE(layer->RemoveMember(node));
    EXPECT_TRUE(other->AddMember(node));

    EXPECT_EQ(layer->Color.Get(), FbxDouble3(0.8, 0.8, 0.8));
    EXPECT_TRUE(layer->Show.Get());
    EXPECT_FALSE(layer->Freeze.Get());
    EXPECT_FALSE(layer->LODBox.Get());
}

}  // namespace
}  // namespace fbxsdk
