/*
 * Builds small node trees and checks what FbxNode promises about defaults, cloning, child order,
 * searches, evaluation, poses and attributes. Tests get a new scene from SceneTest, make nodes
 * with NewNode, change them step by step and check the state in between, so later expectations
 * depend on the statements before them. ChildNames turns a node's children into a list, which
 * compares order and number at once. The attribute tests start from one node and three skeletons
 * that exist in the scene but are not attached yet.
 */
#include "fbxsdk/nodes/fbxnode.h"

#include <string>
#include <vector>

#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxpropertypage.h"
#include "tests/support/scenetest.h"

using namespace fbxsdk;

namespace {

std::vector<std::string> ChildNames(const FbxNode& node) {
    std::vector<std::string> names;
    for (int i = 0; i < node.GetChildCount(); ++i)
        names.push_back(node.GetChild(i)->GetName());
    return names;
}

using Names = std::vector<std::string>;

class FbxNodeTest : public SceneTest {};

TEST_F(FbxNodeTest, StartsWithItsDefaults) {
    FbxNode* node = NewNode("node");
    EXPECT_EQ(node->GetParent(), nullptr);
    EXPECT_EQ(node->GetChildCount(), 0);
    EXPECT_EQ(node->GetNodeAttributeCount(), 0);
    EXPECT_EQ(node->Visibility.Get(), 1.0);
    EXPECT_TRUE(node->Show.Get());
    // -1 means that no attribute is the default, which fits the count of 0; the type name falls
    // back to Null for the same reason.
    EXPECT_EQ(node->DefaultAttributeIndex.Get(), -1);
    EXPECT_EQ(node->LclScaling.Get(), FbxDouble3(1.0, 1.0, 1.0));
    EXPECT_EQ(node->AxisLen.Get(), 10.0);
    EXPECT_EQ(node->GetShadingMode(), 3);
    EXPECT_EQ(node->mCullingType, FbxNode::eCullingOff);
    EXPECT_STREQ(node->GetTypeName(), "Null");
    ASSERT_EQ(node->GetTypeFlags().GetCount(), 1);
    EXPECT_STREQ(node->GetTypeFlags().GetStringAt(0), "Null");
}

// What a node doesn't set itself must not reach a file as its own value.
TEST_F(FbxNodeTest, LaterNodesInheritTheClassDefaults) {
    FbxNode* first = NewNode("first");
    FbxNode* second = NewNode("second");
    // Pins the number of properties, so one added to the class has to be counted here.
    EXPECT_EQ(second->GetFlatPropertyCount(), 71);
    int own = 0;
    for (FbxProperty p = second->RootProperty.GetFirstDescendent(); p.IsValid();
         p = second->RootProperty.GetNextDescendent(p)) {
        own += p.GetValueInheritType() == FbxPropertyFlags::eOverride;
    }
    EXPECT_EQ(own, 0);
    EXPECT_EQ(second->RotationOrder.GetEnumCount(), 7);
    EXPECT_STREQ(second->RotationOrder.GetEnumValue(6), "Spheric XYZ");
    EXPECT_TRUE(second->LclRotation.GetFlag(FbxPropertyFlags::eAnimatable));
    EXPECT_FALSE(second->AxisLen.GetFlag(FbxPropertyFlags::eAnimatable));
    EXPECT_EQ(second->RootProperty.GetFirstDescendent().GetName(), "QuaternionInterpolate");
    first->AxisLen = 5.0;
    EXPECT_EQ(second->AxisLen.Get(), 10.0);
}

// A copy of an unchanged value must not become a value of the clone's own.
TEST_F(FbxNodeTest, ReferenceClonesFollowTheirOriginal) {
    FbxNode* node = NewNode("node");
    FbxSkeleton* skeleton = FbxSkeleton::Create(mScene, "skeleton");
    skeleton->SetSkeletonType(FbxSkeleton::eLimbNode);
    skeleton->Size = 5.0;
    auto* nodeClone = static_cast<FbxNode*>(node->Clone(FbxObject::eReferenceClone, mScene));
    auto* skeletonClone = static_cast<FbxSkeleton*>(skeleton->Clone(FbxObject::eReferenceClone, mScene));
    EXPECT_EQ(skeletonClone->GetSkeletonType(), FbxSkeleton::eLimbNode);
    // Changed after cloning: the clones have no values of their own here and must read the new
    // ones through their originals.
    node->Visibility = 0.0;
    node->LclTranslation = FbxDouble3(1.0, 2.0, 3.0);
    skeleton->Size = 6.0;
    EXPECT_FALSE(nodeClone->GetVisibility());
    EXPECT_EQ(nodeClone->LclTranslation.Get(), FbxDouble3(1.0, 2.0, 3.0));
    EXPECT_EQ(skeletonClone->Size.Get(), 6.0);
}

TEST_F(FbxNodeTest, AddChildMovesTheNodeToTheEnd) {
    FbxNode* a = NewNode("a");
    FbxNode* b = NewNode("b");
    FbxNode* child = NewNode("child", a);
    NewNode("other", a);
    EXPECT_EQ(ChildNames(*a), (Names{"child", "other"}));
    // A child added again is moved behind the others rather than entered twice; the same call on
    // another parent takes it away from the former one.
    EXPECT_TRUE(a->AddChild(child));
    EXPECT_EQ(ChildNames(*a), (Names{"other", "child"}));
    NewNode("first", b);
    EXPECT_TRUE(b->AddChild(child));
    EXPECT_EQ(ChildNames(*a), (Names{"other"}));
    EXPECT_EQ(ChildNames(*b), (Names{"first", "child"}));
    EXPECT_EQ(child->GetParent(), b);
    EXPECT_EQ(b->GetChild(2), nullptr);
    EXPECT_EQ(b->GetChild(-1), nullptr);

    // Returns the node it was given although nothing was removed, so the return value doesn't tell
    // whether it was a child.
    EXPECT_EQ(a->RemoveChild(child), child);
    EXPECT_EQ(child->GetParent(), b) << "a node that is no child stays where it is";
    b->RemoveChild(child);
    EXPECT_EQ(child->GetParent(), nullptr);
}

TEST_F(FbxNodeTest, AddChildRefusesACircle) {
    FbxNode* top = NewNode("top");
    FbxNode* middle = NewNode("middle", top);
    FbxNode* bottom = NewNode("bottom", middle);
    EXPECT_FALSE(bottom->AddChild(top));
    EXPECT_FALSE(middle->AddChild(middle));
    EXPECT_FALSE(middle->AddChild(nullptr));
    EXPECT_EQ(middle->GetParent(), top);
    EXPECT_EQ(bottom->GetChildCount(), 0);
}

TEST_F(FbxNodeTest, WalksEndOnACircleMadeByAFile) {
    FbxNode* a = NewNode("a");
    FbxNode* b = NewNode("b", a);
    FbxNode* c = NewNode("c", b);
    // Connecting directly goes past the check in AddChild and closes the ring a, b, c, a.
    c->ConnectSrcObject(a);
    // b and c are counted, and the walk stops on coming back to a, its start. From b, by contrast,
    // a is found as a descendant.
    EXPECT_EQ(a->GetChildCount(true), 2);
    EXPECT_EQ(a->FindChild("missing"), nullptr);
    EXPECT_EQ(b->FindChild("a"), a);
    FbxNode* outside = NewNode("outside");
    NewNode("leaf", outside);
    // The check for a circle has to end too, though going up from c never reaches a top.
    EXPECT_TRUE(c->AddChild(outside));
    SetPivotStateRecursive(a, FbxNode::eSourcePivot, FbxNode::eEnabled);
    FbxNode::EPivotState state;
    c->GetPivotState(FbxNode::eSourcePivot, state);
    EXPECT_EQ(state, FbxNode::eEnabled);
}

TEST_F(FbxNodeTest, LongChainsDoNotExhaustTheStack) {
    FbxNode* top = NewNode("top");
    FbxNode* last = top;
    // A walk that called itself once per level would need 20000 nested calls here. The last node
    // gets a name of its own so that the search has to go all the way down.
    for (int i = 0; i < 20000; ++i)
        last = NewNode("link", last);
    last->SetName("last");
    EXPECT_EQ(top->GetChildCount(true), 20000);
    EXPECT_EQ(top->FindChild("last"), last);
}

TEST_F(FbxNodeTest, FindChildSearchesEachSubtreeBeforeTheNextChild) {
    FbxNode* root = NewNode("root");
    FbxNode* first = NewNode("first", root);
    // deep is two levels down but lies under the first child, so it comes before direct in a
    // depth-first search. Without recursion, direct is the sole match.
    FbxNode* deep = NewNode("twin", first);
    FbxNode* direct = NewNode("twin", root);
    EXPECT_EQ(root->FindChild("twin"), deep);
    EXPECT_EQ(root->FindChild("twin", false), direct);
    EXPECT_EQ(root->FindChild("Twin"), nullptr);
    // Renaming changes the current name but not the initial one, and the third argument of
    // FindChild selects the initial one.
    direct->SetName("renamed");
    EXPECT_EQ(root->FindChild("twin", false), nullptr);
    EXPECT_EQ(root->FindChild("twin", false, true), direct);
    EXPECT_EQ(root->GetChildCount(true), 3);
    EXPECT_EQ(root->GetChildCount(), 2);
}

TEST_F(FbxNodeTest, KeepsTheNamesOfChildrenToCome) {
    FbxNode* node = NewNode("node");
    // Stored names don't create children. With two of them, index 2 is the first invalid one and
    // throws instead of returning null.
    node->AddChildName("one");
    node->AddChildName("two");
    EXPECT_EQ(node->GetChildNameCount(), 2);
    EXPECT_STREQ(node->GetChildName(1), "two");
    EXPECT_THROW(node->GetChildName(2), std::runtime_error);
}

TEST_F(FbxNodeTest, EvaluationFollowsAChangedProperty) {
    FbxNode* outside = FbxNode::Create(mManager, "outside every scene");
    for (FbxNode* node : {NewNode("in the scene"), outside}) {
        // The first evaluation gives the evaluator a result to cache; the second must notice the
        // change and not repeat 0. This has to work without a scene too.
        EXPECT_EQ(node->EvaluateLocalTranslation()[0], 0.0);
        node->LclTranslation = FbxDouble3(5.0, 0.0, 0.0);
        EXPECT_EQ(node->EvaluateLocalTranslation()[0], 5.0) << node->GetName();
    }
}

TEST_F(FbxNodeTest, DestroyedNodesLeaveTheirPoses) {
    FbxNode* node = NewNode("node");
    FbxNode* other = NewNode("other");
    FbxPose* inScene = FbxPose::Create(mScene, "in scene");
    // A pose outside the scene can't be found by going through the scene's objects, yet it must
    // lose its entry too. The remaining entry moves up to index 0.
    FbxPose* outside = FbxPose::Create(mManager, "outside every scene");
    for (FbxPose* pose : {inScene, outside}) {
        pose->Add(node, FbxMatrix());
        pose->Add(other, FbxMatrix());
    }
    node->Destroy();
    for (FbxPose* pose : {inScene, outside}) {
        ASSERT_EQ(pose->GetCount(), 1) << pose->GetName();
        EXPECT_EQ(pose->GetNode(0), other);
    }
}

// ---- Attributes

class FbxNodeAttributesTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        mNode = NewNode("node");
        mA = FbxSkeleton::Create(mScene, "a");
        mB = FbxSkeleton::Create(mScene, "b");
        mC = FbxSkeleton::Create(mScene, "c");
    }

    FbxNode* mNode = nullptr;
    FbxSkeleton* mA = nullptr;
    FbxSkeleton* mB = nullptr;
    FbxSkeleton* mC = nullptr;
};

TEST_F(FbxNodeAttributesTest, AddMakesTheFirstOneDefault) {
    EXPECT_EQ(mNode->GetNodeAttribute(), nullptr);
    EXPECT_TRUE(mNode->AddNodeAttribute(mA));
    EXPECT_TRUE(mNode->AddNodeAttribute(mB));
    EXPECT_FALSE(mNode->AddNodeAttribute(mB));
    EXPECT_FALSE(mNode->AddNodeAttribute(nullptr));
    EXPECT_EQ(mNode->GetNodeAttribute(), mA);
    EXPECT_EQ(mNode->GetSkeleton(), mA);
    EXPECT_EQ(mNode->GetNodeAttributeCount(), 2);
    EXPECT_EQ(mNode->GetNodeAttributeIndex(mB), 1);
}

TEST_F(FbxNodeAttributesTest, ErrorsArriveInTheStatus) {
    FbxStatus status;
    EXPECT_EQ(mNode->GetNodeAttributeIndex(nullptr, &status), -1);
    EXPECT_EQ(status.GetCode(), FbxStatus::eInvalidParameter);
    EXPECT_EQ(mNode->GetNodeAttributeIndex(mA, &status), -1);
    EXPECT_STREQ(status.GetErrorString(), "Cannot find node attribute");
    EXPECT_FALSE(mNode->SetDefaultNodeAttributeIndex(0, &status));
    EXPECT_EQ(status.GetCode(), FbxStatus::eIndexOutOfRange);
    mNode->AddNodeAttribute(mA);
    // Reuses the status that still holds the last error; a success has to clear it.
    EXPECT_TRUE(mNode->SetDefaultNodeAttributeIndex(0, &status));
    EXPECT_FALSE(status.Error());
}

TEST_F(FbxNodeAttributesTest, SetReplacesAllAndGivesTheDefaultOneBack) {
    mNode->AddNodeAttribute(mA);
    mNode->AddNodeAttribute(mB);
    const int objects = mScene->GetSrcObjectCount<FbxSkeleton>();
    // The former default is handed back detached and alive, while the other attribute is destroyed
    // because no node uses it.
    EXPECT_EQ(mNode->SetNodeAttribute(mC), mA);
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxSkeleton>(), objects - 1) << "b is gone, a lives";
    EXPECT_EQ(mNode->GetNodeAttributeCount(), 1);
    EXPECT_EQ(mNode->GetNodeAttribute(), mC);
    EXPECT_EQ(mA->GetNodeCount(), 0);
}

TEST_F(FbxNodeAttributesTest, SetSparesWhatAnotherNodeUses) {
    FbxNode* other = NewNode("other");
    mNode->AddNodeAttribute(mA);
    mNode->AddNodeAttribute(mB);
    other->AddNodeAttribute(mB);
    mNode->SetNodeAttribute(mC);
    EXPECT_EQ(other->GetSkeleton(), mB);
    EXPECT_EQ(mB->GetNodeCount(), 1);
}

TEST_F(FbxNodeAttributesTest, SetOfAnAttachedOneOnlyMakesItDefault) {
    mNode->AddNodeAttribute(mA);
    mNode->AddNodeAttribute(mB);
    // Null here means that nothing was replaced: b was attached already, so a stays as well and
    // merely the index changes.
    EXPECT_EQ(mNode->SetNodeAttribute(mB), nullptr);
    EXPECT_EQ(mNode->GetNodeAttributeCount(), 2);
    EXPECT_EQ(mNode->GetDefaultNodeAttributeIndex(), 1);
    EXPECT_EQ(mNode->SetNodeAttribute(nullptr), mB);
    EXPECT_EQ(mNode->GetNodeAttributeCount(), 0);
    // The index is left at 1 although the list is empty, so GetNodeAttribute has to cope with an
    // index beyond the count.
    EXPECT_EQ(mNode->GetDefaultNodeAttributeIndex(), 1);
    EXPECT_EQ(mNode->GetNodeAttribute(), nullptr);
}

TEST_F(FbxNodeAttributesTest, RemovalKeepsTheDefaultWhereItCan) {
    struct Case {
        int defaultIndex, removed, expected;
    };
    // With a, b, c attached: removing the default at 0 makes its successor the default, still
    // index 0; removing it at 2 falls back to 1; removing 1 behind the default changes nothing;
    // removing 0 before a default of 2 gives 1, which is still c.
    for (const Case& c : {Case{0, 0, 0}, Case{2, 2, 1}, Case{0, 1, 0}, Case{2, 0, 1}}) {
        for (FbxSkeleton* s : {mA, mB, mC})
            mNode->AddNodeAttribute(s);
        mNode->SetDefaultNodeAttributeIndex(c.defaultIndex);
        EXPECT_NE(mNode->RemoveNodeAttributeByIndex(c.removed), nullptr);
        EXPECT_EQ(mNode->GetDefaultNodeAttributeIndex(), c.expected) << c.defaultIndex << " " << c.removed;
        for (FbxSkeleton* s : {mA, mB, mC})
            mNode->RemoveNodeAttribute(s);
    }
    EXPECT_EQ(mNode->RemoveNodeAttribute(mA), nullptr);
}

TEST_F(FbxNodeAttributesTest, TheDefaultOneStaysWhenAnotherIsDestroyed) {
    for (FbxSkeleton* s : {mA, mB, mC})
        mNode->AddNodeAttribute(s);
    mNode->SetDefaultNodeAttributeIndex(1);
    mC->Destroy();
    EXPECT_EQ(mNode->GetNodeAttribute(), mB);
    // With c gone already, b moves from index 1 to 0 here, so the index has to follow the
    // attribute.
    mA->Destroy();
    EXPECT_EQ(mNode->GetNodeAttribute(), mB);

    FbxSkeleton* last = FbxSkeleton::Create(mScene, "last");
    mNode->AddNodeAttribute(last);
    mNode->SetNodeAttribute(last);
    last->Destroy();
    EXPECT_EQ(mNode->GetNodeAttribute(), mB);
}

TEST_F(FbxNodeAttributesTest, TargetsMustBeNodes) {
    FbxNode* target = NewNode("target");
    mNode->SetTarget(target);
    mNode->SetTargetUp(mNode);
    EXPECT_EQ(mNode->GetTarget(), target);
    EXPECT_EQ(mNode->GetTargetUp(), mNode);
    mNode->SetTarget(nullptr);
    EXPECT_EQ(mNode->GetTarget(), nullptr);
    // Sets the property past SetTarget to an object that is no node; GetTarget must give null
    // rather than treat it as one.
    mNode->LookAtProperty.Set(mA);
    EXPECT_EQ(mNode->GetTarget(), nullptr);
}

TEST_F(FbxNodeAttributesTest, DeepCloneBringsItsOwnAttributesAndTargets) {
    FbxNode* target = NewNode("target");
    mNode->AddNodeAttribute(mA);
    mA->SetSkeletonType(FbxSkeleton::eLimbNode);
    mNode->SetTarget(target);
    mNode->LclTranslation = FbxDouble3(1.0, 2.0, 3.0);
    FbxNode* clone = mNode->DeepCloneWithNodeAttributes();
    ASSERT_NE(clone, nullptr);
    EXPECT_STREQ(clone->GetName(), "node");
    EXPECT_EQ(clone->LclTranslation.Get(), FbxDouble3(1.0, 2.0, 3.0));
    ASSERT_NE(clone->GetSkeleton(), nullptr);
    // Attribute and target are copied as well: the clone must not share either, though the
    // skeleton's type comes along.
    EXPECT_NE(clone->GetSkeleton(), mA);
    EXPECT_EQ(clone->GetSkeleton()->GetSkeletonType(), FbxSkeleton::eLimbNode);
    ASSERT_NE(clone->GetTarget(), nullptr);
    EXPECT_NE(clone->GetTarget(), target);
}

// Among many children by an index, which renaming, moving, coming and leaving must not mislead.
TEST_F(FbxNodeTest, FindsTheFirstChildOfANameAmongMany) {
    FbxNode* parent = NewNode("parent");
    std::vector<FbxNode*> children;
    // i / 2 gives the names child0 to child19 twice each, so child5 is held by children 10 and 11.
    for (int i = 0; i < 40; ++i)
        children.push_back(NewNode(("child" + std::to_string(i / 2)).c_str(), parent));
    EXPECT_EQ(parent->FindChild("child5", false), children[10]);
    // children[3] was the second child1. It now comes first among three named child5, and
    // children[2] must still be found as child1.
    children[3]->SetName("child5");
    EXPECT_EQ(parent->FindChild("child5", false), children[3]);
    EXPECT_EQ(parent->FindChild("child1", false), children[2]);
    parent->RemoveChild(children[3]);
    EXPECT_EQ(parent->FindChild("child5", false), children[10]);
    children[10]->Destroy();
    EXPECT_EQ(parent->FindChild("child5", false), children[11]);
    // Changes the name through the handler and not through SetName, so the index gets no call from
    // SetName to learn of it.
    children[0]->GetNameHandler() = FbxNameHandler("child5");
    EXPECT_EQ(parent->FindChild("child5", false), children[0]);
    EXPECT_EQ(parent->FindChild("Child5", false), nullptr);
    FbxNode* last = NewNode("last", parent);
    EXPECT_EQ(parent->FindChild("last", false), last);
    NewNode("last", parent);
    EXPECT_EQ(parent->FindChild("last", false), last);
    const auto pointOf = [](const FbxNode& node) -> FbxConnectionPoint& {
        return node.RootProperty.GetHandle().GetPage()->GetConnect(0)->mConnectionPoint;
    };
    FbxNode* front = NewNode("last");
    // Inserts at position 0, whereas AddChild appends. An index that assumes newcomers come last
    // would still answer with last.
    pointOf(*parent).ConnectSrcAt(0, &pointOf(*front));
    EXPECT_EQ(parent->FindChild("last", false), front);
    parent->RemoveChild(front);
    // A removal followed by an addition leaves the number of children as before, so a changed
    // count alone wouldn't show that the index is stale.
    NewNode("next", parent);
    EXPECT_EQ(parent->FindChild("last", false), last);
}

}  // namespace
