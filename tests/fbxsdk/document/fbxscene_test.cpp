/*
 * Follows a scene through its life: what it holds at the start, what Clear resets, what ends along
 * with it, and what outlives it. The scene can end through Destroy, ForceKill or its manager, and
 * several tests link objects in awkward ways first to see that the end is still reached. Weak
 * pointers are taken beforehand, because a plain pointer can't be asked whether its object is
 * gone. Other tests cover what copies share with their source, the choice of the current animation
 * stack, poses, and the repair of inherit types.
 */
#include "fbxsdk/document/fbxscene.h"

#include <random>

#include "fbxsdk/animation/fbxanimevalclassic.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

TEST_F(SceneTest, StartsWithThreeMembers) {
    ASSERT_EQ(mScene->GetMemberCount(), 3);
    EXPECT_EQ(mScene->GetMember(0), mScene->GetRootNode());
    EXPECT_EQ(mScene->GetMember(1), mScene->GetGlobalSettings());
    EXPECT_EQ(mScene->GetMember(2), mScene->GetAnimationEvaluator());
    EXPECT_STREQ(mScene->GetRootNode()->GetName(), "RootNode");
    EXPECT_STREQ(mScene->GetAnimationEvaluator()->GetName(), "FbxSdkSceneEvaluator");
    EXPECT_EQ(mScene->GetCurrentAnimationStack(), nullptr);
    EXPECT_EQ(mScene->GetNodeCount(), 1);
    EXPECT_EQ(mScene->GetNode(1), nullptr);
    EXPECT_EQ(mScene->GetPoseCount(), 0);
    EXPECT_EQ(mScene->FindNodeByName("RootNode"), mScene->GetRootNode());
    EXPECT_EQ(mScene->FindNodeByName("rootnode"), nullptr);
}

TEST_F(SceneTest, ChoosesTheCurrentStackByNameAmongSeveral) {
    // The name is set before such a stack exists. The first look finds only A and falls back to
    // it.
    mScene->ActiveAnimStackName.Set("B");
    FbxAnimStack* a = FbxAnimStack::Create(mScene, "A");
    EXPECT_EQ(mScene->GetCurrentAnimationStack(), a);
    FbxAnimStack* b = FbxAnimStack::Create(mScene, "B");
    FbxAnimStack* c = FbxAnimStack::Create(mScene, "C");
    // The first answer is kept.
    EXPECT_EQ(mScene->GetCurrentAnimationStack(), a);
    // Setting null drops the kept answer, so the next look goes by the name again and finds B.
    mScene->SetCurrentAnimationStack(nullptr);
    EXPECT_EQ(mScene->GetCurrentAnimationStack(), b);
    mScene->ActiveAnimStackName.Set("C");
    // A new name alone doesn't replace the answer that was kept.
    EXPECT_EQ(mScene->GetCurrentAnimationStack(), b);
    // The end of the current stack drops the answer as well, and now the name C counts.
    b->Destroy();
    EXPECT_EQ(mScene->GetCurrentAnimationStack(), c);
    mScene->SetCurrentAnimationStack(nullptr);
    // Letter case matters, so this matches no stack, and the first one in the scene is taken.
    mScene->ActiveAnimStackName.Set("c");
    EXPECT_EQ(mScene->GetCurrentAnimationStack(), a);
    // A stack that left the scene first must not stay behind as the current one.
    mScene->RemoveMember(a);
    a->Destroy();
    // The name still matches nothing, and C is the only stack left.
    EXPECT_EQ(mScene->GetCurrentAnimationStack(), c);
}

TEST_F(SceneTest, ClearLeavesAnEmptyScene) {
    FbxNode* root = mScene->GetRootNode();
    FbxAnimEvaluator* evaluator = mScene->GetAnimationEvaluator();
    for (int i = 0; i < 10; ++i) {
        FbxNode* node = FbxNode::Create(mScene, "node");
        root->AddChild(node);
        node->SetNodeAttribute(FbxSkeleton::Create(mScene, "bone"));
    }
    mScene->CreateAnimStack("Walk");
    FbxTakeInfo take;
    take.mName = "Walk";
    mScene->SetTakeInfo(take);
    mScene->ActiveAnimStackName.Set("Walk");
    mScene->GetGlobalSettings()->SetSystemUnit(FbxSystemUnit::m);
    mScene->GetGlobalLightSettings().SetFogDensity(1.0);
    mScene->AddTakeTimeWarpSet("Walk");
    // Makes Walk the current stack, so that the scene holds a pointer which Clear has to drop.
    mScene->GetCurrentAnimationStack();

    mScene->Clear();
    ASSERT_EQ(mScene->GetMemberCount(), 3);
    EXPECT_EQ(mScene->GetMember(0), root);
    // The root node and the evaluator are the same objects as before, but the evaluator now comes
    // ahead of the settings. In a new scene it is the last of the three.
    EXPECT_EQ(mScene->GetMember(1), evaluator);
    EXPECT_EQ(mScene->GetMember(2), mScene->GetGlobalSettings());
    EXPECT_EQ(mScene->GetRootNode(), root);
    EXPECT_EQ(root->GetChildCount(), 0);
    EXPECT_FALSE(root->IsBeingDestroyed());
    EXPECT_EQ(mScene->GetGlobalSettings()->GetSystemUnit(), FbxSystemUnit::cm);
    EXPECT_EQ(mScene->GetGlobalLightSettings().GetFogDensity(), 0.002);
    EXPECT_STREQ(mScene->ActiveAnimStackName.Get(), "");
    EXPECT_EQ(mScene->GetCurrentAnimationStack(), nullptr);
    EXPECT_EQ(mScene->GetTakeInfo("Walk"), nullptr);
    EXPECT_EQ(mScene->GetTakeTimeWarpSet("Walk"), nullptr);
    EXPECT_EQ(mScene->GetDocumentInfo(), nullptr);
    // A cleared scene has to take new objects and be cleared again with the same result.
    FbxNode::Create(mScene, "again");
    mScene->Clear();
    EXPECT_EQ(mScene->GetMemberCount(), 3);
}

TEST_F(SceneTest, ClearLeavesNoValuesBehind) {
    FbxNode* root = mScene->GetRootNode();
    // Read before the initial name changes, as Clear must give back this name and not "Shot".
    const FbxString name = mScene->GetName();
    root->LclTranslation = FbxDouble3(5, 0, 0);
    root->LclScaling = FbxDouble3(2, 2, 2);
    root->SetRotationPivot(FbxNode::eSourcePivot, FbxVector4(1, 2, 3));
    root->SetPreRotation(FbxNode::eSourcePivot, FbxVector4(0, 0, 90));
    root->SetRotationActive(true);
    // Locked after the value was set. Clear has to remove both the value and the lock.
    root->LclTranslation.ModifyFlag(FbxPropertyFlags::eLockedAll, true);
    mScene->SetInitialName("Shot");
    // The root node and the scene outlive Clear, so properties added to them and their selection
    // don't vanish with the object and must be reset one by one.
    for (FbxObject* object : {static_cast<FbxObject*>(root), static_cast<FbxObject*>(mScene)}) {
        FbxProperty::Create(object, FbxIntDT, "Take").Set(3);
        object->SetSelected(true);
    }

    mScene->Clear();
    // An identity matrix shows at once that translation, scaling, pivot and pre-rotation have no
    // effect any more.
    EXPECT_EQ(root->EvaluateGlobalTransform(), FbxAMatrix());
    EXPECT_EQ(root->GetRotationPivot(FbxNode::eSourcePivot), FbxVector4(0, 0, 0));
    EXPECT_FALSE(root->GetRotationActive());
    EXPECT_FALSE(root->RootProperty.Find("Take").IsValid());
    EXPECT_FALSE(mScene->RootProperty.Find("Take").IsValid());
    EXPECT_FALSE(root->LclTranslation.GetFlag(FbxPropertyFlags::eLockedAll));
    EXPECT_FALSE(root->GetSelected());
    EXPECT_FALSE(mScene->GetSelected());
    EXPECT_STREQ(mScene->GetName(), name);
}

TEST_F(SceneTest, ClearLeavesTheRootNodeToWhoeverHoldsIt) {
    FbxCollection* outside = FbxCollection::Create(mManager, "outside");
    // If Clear replaced the root node or cut all its connections, the outside collection would
    // lose its member.
    outside->AddMember(mScene->GetRootNode());
    mScene->Clear();
    EXPECT_TRUE(outside->IsMember(mScene->GetRootNode()));
    EXPECT_EQ(mScene->GetRootNode()->GetScene(), mScene);
}

TEST_F(SceneTest, ClearSurvivesObjectsThatHoldEachOther) {
    FbxNode* root = mScene->GetRootNode();
    FbxNode* a = FbxNode::Create(mScene, "a");
    FbxNode* b = FbxNode::Create(mScene, "b");
    // As a file may link them: a circle, and the root node below one of its own members.
    a->ConnectSrcObject(b);
    b->ConnectSrcObject(a);
    // This puts the root node below b, which Clear destroys. The root node must neither end with b
    // nor keep it as its parent.
    b->ConnectSrcObject(root);
    b->ConnectSrcObject(mScene->GetAnimationEvaluator());
    mScene->FixInheritType(root);
    mScene->Clear();
    EXPECT_EQ(mScene->GetRootNode(), root);
    EXPECT_EQ(root->GetParent(), nullptr);
    EXPECT_EQ(mScene->GetMemberCount(), 3);
}

// Files may link any two objects: whatever web they make, the scene must come to its end.
TEST_F(SceneTest, EndsWhateverItsObjectsHold) {
    // The fixed seed gives the same webs in each run, so a failing round can be repeated.
    std::mt19937 random(1);
    // A plain remainder, because the results of std::uniform_int_distribution may differ between
    // standard libraries.
    const auto upTo = [&](std::size_t count) { return std::size_t(random() % count); };
    const char* const classes[] = {"FbxNode",          "FbxSkeleton",  "FbxCamera",    "FbxCameraSwitcher",
                                   "FbxCollection",    "FbxDocument",  "FbxScene",     "FbxPose",
                                   "FbxSelectionNode", "FbxAnimStack", "FbxAnimLayer", "FbxSelectionSet",
                                   "FbxVideo",         "FbxContainer", "FbxThumbnail", "FbxAnimEvalClassic"};
    for (int round = 0; round < 60; ++round) {
        FbxScene* scene = NewScene("web");
        std::vector<FbxObject*> objects{scene, scene->GetRootNode(), scene->GetAnimationEvaluator()};
        for (int i = 0; i < 20; ++i) {
            // About a third of the objects get no container. The others go into an object made
            // earlier, which may itself be a scene inside the scene.
            FbxObject* container = upTo(3) == 0 ? nullptr : objects[upTo(objects.size())];
            objects.push_back(mManager->CreateNewObjectFromClassId(
                FbxManager::FindClass(classes[upTo(std::size(classes))]), "", container));
        }
        for (int i = 0; i < 30; ++i) {
            // Source and destination are drawn independently, so an object can be linked to
            // itself, and the same link can be asked for twice.
            FbxObject* source = objects[upTo(objects.size())];
            FbxObject* destination = objects[upTo(objects.size())];
            FbxProperty property = destination->RootProperty;
            // In about a third of the cases the link goes to a property below the root property,
            // if there is one.
            if (upTo(3) == 0 && property.GetFirstDescendent().IsValid())
                property = property.GetFirstDescendent();
            property.ConnectSrcObject(source);
            // A pose gets the node as an entry too, besides the plain connection.
            if (destination->Is<FbxPose>() && source->Is<FbxNode>()) {
                static_cast<FbxPose*>(destination)->Add(static_cast<FbxNode*>(source), FbxMatrix());
            }
        }
        const FbxWeakPtr<FbxScene> weak = scene;
        // The five ways to end take turns, so sixty rounds try each of them twelve times.
        switch (round % 5) {
            case 0:
                scene->Destroy();
                break;
            case 1:
                scene->Destroy(true);
                break;
            case 2:
                scene->ForceKill();
                break;
            case 3:
                scene->Clear();
                EXPECT_EQ(scene->GetRootNode()->GetChildCount(), 0);
                break;
            default:
                mManager->Clear();
        }
        // Clear is the one way that leaves the scene itself alive.
        EXPECT_EQ(weak.Get() != nullptr, round % 5 == 3) << round;
    }
}

// Notes what its end costs others.
class EndWitness : public FbxObject {
    FBX_OBJECT(EndWitness, FbxObject);

    // Static, because the objects are gone by the time the test reads the sums. The test sets both
    // back to 0 for each round.
    static inline int gClonesLeft;
    static inline int gMembersLeft;

protected:
    void Destruct(bool recursive) override {
        // Both values have to be read before the base class takes the object apart. The first adds
        // the clones that still refer to this object, the second adds 1 if it is still in a scene.
        gClonesLeft += GetReferencedByCount();
        gMembersLeft += GetScene() != nullptr;
        FbxObject::Destruct(recursive);
    }
};

// A clone that outlives its original takes over all its values, and a member that dies in the middle of a
// long list moves half of it.
TEST_F(SceneTest, EndsClonesFirstAndOffTheMemberList) {
    // The class has to be registered before the first Create, which needs its ClassId.
    EndWitness::ClassId =
        mManager->Internal_RegisterFbxClass("EndWitness", FbxObject::ClassId, &EndWitness::Allocate);
    for (const bool clear : {false, true}) {
        FbxScene* scene = NewScene("scene");
        EndWitness::gClonesLeft = EndWitness::gMembersLeft = 0;
        const FbxWeakPtr<FbxObject> original = EndWitness::Create(scene, "original");
        // If the original ended before its three clones, it would still count them and the sum
        // would be 3 instead of 0.
        for (int i = 0; i < 3; ++i)
            original->Clone(FbxObject::eReferenceClone, scene);
        ASSERT_EQ(original->GetReferencedByCount(), 3);
        if (clear)
            scene->Clear();
        else
            scene->Destroy();
        EXPECT_EQ(original.Get(), nullptr);
        EXPECT_EQ(EndWitness::gClonesLeft, 0) << clear;
        EXPECT_EQ(EndWitness::gMembersLeft, 0) << clear;
    }
}

TEST_F(SceneTest, ForgetsAnEvaluatorThatEnds) {
    mScene->GetAnimationEvaluator()->Destroy();
    // The scene must notice the end of its evaluator and return null instead of the old pointer.
    // Clear then makes a new one with the usual name.
    EXPECT_EQ(mScene->GetAnimationEvaluator(), nullptr);
    mScene->Clear();
    ASSERT_NE(mScene->GetAnimationEvaluator(), nullptr);
    EXPECT_STREQ(mScene->GetAnimationEvaluator()->GetName(), "FbxSdkSceneEvaluator");
}

TEST_F(SceneTest, GetsANewRootNodeWhenItIsCleared) {
    // The root node is an FbxNode as well, so it goes with the rest.
    mManager->RemoveObjectsOfType(FbxNode::ClassId);
    EXPECT_EQ(mScene->GetRootNode(), nullptr);
    // The root node is null here, and the call must cope with that.
    mScene->FixInheritType(mScene->GetRootNode());
    mScene->Clear();
    EXPECT_EQ(mScene->GetMemberCount(), 3);
    ASSERT_NE(mScene->GetRootNode(), nullptr);
    EXPECT_TRUE(mScene->IsMember(mScene->GetRootNode()));
}

TEST_F(SceneTest, EndsTheThumbnailThatNobodyElseHolds) {
    FbxThumbnail* shared = FbxThumbnail::Create(mManager, "shared");
    FbxThumbnail* lone = FbxThumbnail::Create(mManager, "lone");
    const FbxWeakPtr<FbxThumbnail> weakShared = shared;
    const FbxWeakPtr<FbxThumbnail> weakLone = lone;
    FbxScene* other = NewScene("other");
    FbxScene* third = NewScene("third");
    // Two scenes hold the shared thumbnail and one holds the lone one. Both belong to the manager,
    // so no scene has them as members.
    other->GetDocumentInfo()->SetSceneThumbnail(shared);
    mScene->GetDocumentInfo()->SetSceneThumbnail(shared);
    third->GetDocumentInfo()->SetSceneThumbnail(lone);
    other->Destroy();
    third->Destroy();
    // The scene of this test still holds the shared thumbnail, so the end of the other scene must
    // leave it alone.
    EXPECT_EQ(weakShared.Get(), shared);
    EXPECT_EQ(weakLone.Get(), nullptr);
    EXPECT_EQ(mScene->GetDocumentInfo()->GetSceneThumbnail(), shared);
    // An import clears the scene first: the pictures of all files would pile up.
    mScene->Clear();
    // Clear drops the document info and with it the last hold on the picture.
    EXPECT_EQ(weakShared.Get(), nullptr);
}

TEST_F(SceneTest, SharesItsThumbnailWithItsCopies) {
    FbxThumbnail* thumbnail = FbxThumbnail::Create(mManager, "");
    mScene->GetDocumentInfo()->SetSceneThumbnail(thumbnail);
    const auto* copy = static_cast<FbxScene*>(mScene->Clone(FbxObject::eDeepClone, nullptr, nullptr));
    mScene->Destroy();
    // The copy points to the same thumbnail and not to one of its own, so it must survive the
    // scene it was copied from.
    EXPECT_EQ(copy->GetDocumentInfo()->GetSceneThumbnail(), thumbnail);
}

TEST_F(SceneTest, SharesTimeWarpSetsWithItsCopies) {
    FbxMultiMap* warps = mScene->AddTakeTimeWarpSet("Take");
    EXPECT_NE(mScene->AddTakeTimeWarpSet("take"), warps) << "names of takes differ by letter case";
    // Asking again for the same name returns the set that is there, so nothing added to it gets
    // lost.
    EXPECT_EQ(mScene->AddTakeTimeWarpSet("Take"), warps);
    warps->Add(7, 99);
    FbxScene* copy = NewScene("copy");
    copy->AddTakeTimeWarpSet("old");
    copy->Copy(*mScene);
    EXPECT_EQ(copy->GetTakeTimeWarpSet("Take"), warps);
    // Copying replaces the sets of the target. The one named "old" isn't merged with those that
    // come in.
    EXPECT_EQ(copy->GetTakeTimeWarpSet("old"), nullptr);
    mScene->Destroy();
    // The set is still readable after the end of the scene that made it, because the copy holds it
    // too.
    EXPECT_EQ(copy->GetTakeTimeWarpSet("Take")->Get(7), 99u);
    copy->Copy(*NewScene("empty"));
    EXPECT_EQ(copy->GetTakeTimeWarpSet("Take"), nullptr);
}

TEST_F(SceneTest, TakesOverSettingsButNotNodes) {
    mScene->GetGlobalSettings()->SetSystemUnit(FbxSystemUnit::m);
    mScene->GetGlobalLightSettings().SetShadowIntensity(12.0);
    mScene->GetGlobalCameraSettings().SetDefaultCamera("Producer Top");
    // The last argument is the scene whose values the new one starts with. Its nodes don't come
    // along: the new scene has its own root node.
    auto* scene = static_cast<FbxScene*>(
        mManager->CreateNewObjectFromClassId(FbxScene::ClassId, "second", nullptr, mScene));
    EXPECT_EQ(scene->GetGlobalSettings()->GetSystemUnit(), FbxSystemUnit::m);
    EXPECT_EQ(scene->GetGlobalLightSettings().GetShadowIntensity(), 12.0);
    EXPECT_STREQ(scene->GetGlobalCameraSettings().GetDefaultCamera(), "Producer Top");
    EXPECT_NE(scene->GetRootNode(), mScene->GetRootNode());
    EXPECT_EQ(scene->GetRootNode()->GetScene(), scene);
}

TEST_F(SceneTest, ForceKillCutsWhatSurvives) {
    FbxCollection* outside = FbxCollection::Create(mManager, "outside");
    FbxNode* node = FbxNode::Create(mScene, "node");
    FbxObject* shared = FbxObject::Create(mManager, "shared");
    FbxObject* owned = FbxObject::Create(mManager, "owned");
    const FbxWeakPtr<FbxObject> weakNode = node;
    const FbxWeakPtr<FbxObject> weakOwned = owned;
    outside->AddMember(node);
    outside->AddMember(shared);
    node->RootProperty.ConnectSrcObject(shared);
    node->LclTranslation.ConnectSrcObject(owned);
    // Connecting put both into the scene; take the shared one out again.
    mScene->RemoveMember(shared);
    FbxPose* pose = FbxPose::Create(mManager, "outside pose");
    pose->Add(node, FbxMatrix());
    // The pose is to survive too, while it still has an entry for a node that dies.
    mScene->RemoveMember(pose);

    mScene->ForceKill();
    // ForceKill must not leave the wipe mode on, since it is a static state and would affect what
    // is destroyed later.
    EXPECT_FALSE(FbxObject::GetWipeMode());
    EXPECT_EQ(weakNode.Get(), nullptr);
    EXPECT_EQ(weakOwned.Get(), nullptr);
    ASSERT_EQ(outside->GetMemberCount(), 1);
    EXPECT_EQ(outside->GetMember(0), shared);
    // The link from the dead node is cut, and the one from the outside collection remains.
    EXPECT_EQ(shared->RootProperty.GetDstCount(), 1);
    // The entry must read as null and not lead to the node that is gone.
    EXPECT_EQ(pose->GetNode(0), nullptr);
}

TEST_F(SceneTest, ForceKillEndsTheScenesInside) {
    FbxScene* inner = NewScene("inner");
    const FbxWeakPtr<FbxScene> weakInner = inner;
    const FbxWeakPtr<FbxNode> weakRoot = inner->GetRootNode();
    inner->SetDocument(mScene);
    // Counted after the inner scene was put into the outer one, so the difference of 2 is exactly
    // these two scenes.
    const int documentCount = mManager->GetDocumentCount();
    mScene->ForceKill();
    EXPECT_EQ(weakInner.Get(), nullptr);
    EXPECT_EQ(weakRoot.Get(), nullptr);
    EXPECT_EQ(mManager->GetDocumentCount(), documentCount - 2);
}

TEST_F(SceneTest, KnowsTheClassOfEachAttributeType) {
    EXPECT_EQ(FbxScene::ConvertAttributeTypeToClassID(3), FbxSkeleton::ClassId);
    EXPECT_STREQ(FbxScene::ConvertAttributeTypeToClassID(12).GetName(), "FbxMarker");
    EXPECT_STREQ(FbxScene::ConvertAttributeTypeToClassID(21).GetName(), "FbxLine");
    // The valid types run from 0 to 21. Numbers beside that range give the base class of all
    // attributes, not an invalid class.
    for (int type = 0; type < 22; ++type) {
        EXPECT_TRUE(FbxScene::ConvertAttributeTypeToClassID(type).Is(FbxNodeAttribute::ClassId)) << type;
    }
    EXPECT_EQ(FbxScene::ConvertAttributeTypeToClassID(22), FbxNodeAttribute::ClassId);
    EXPECT_EQ(FbxScene::ConvertAttributeTypeToClassID(-1), FbxNodeAttribute::ClassId);
}

TEST_F(SceneTest, RemovesPosesByIndex) {
    FbxPose::Create(mScene, "first");
    FbxPose* second = FbxPose::Create(mScene, "second");
    EXPECT_FALSE(mScene->RemovePose(5));
    EXPECT_TRUE(mScene->RemovePose(0));
    FbxArray<FbxPose*> poses;
    // These two entries show that the array is emptied before it is filled. Otherwise it would end
    // up with three.
    poses.Add(nullptr);
    poses.Add(nullptr);
    mScene->FillPoseArray(poses);
    ASSERT_EQ(poses.GetCount(), 1);
    EXPECT_EQ(poses[0], second);
}

TEST_F(SceneTest, MendsTheInheritTypesOfOldSkeletons) {
    constexpr auto kOld = FbxTransform::eInheritWithoutParentLocalScale;
    const auto newBone = [this](FbxNode* parent, bool marked) {
        FbxNode* node = FbxNode::Create(mScene, "bone");
        node->SetNodeAttribute(FbxSkeleton::Create(mScene, ""));
        node->SetTransformationInheritType(kOld);
        // The mark decides whether FixInheritType may touch the bone at all.
        node->mNeedsInheritTypeFix = marked;
        parent->AddChild(node);
        return node;
    };
    const auto typeOf = [](FbxNode* node) {
        FbxTransform::EInheritType type;
        node->GetTransformationInheritType(type);
        return type;
    };
    FbxNode* group = FbxNode::Create(mScene, "group");
    mScene->GetRootNode()->AddChild(group);
    // The two marked bones differ in their parent: the first hangs below a plain group, the second
    // below another bone. Only the first gets a new type, and the unmarked bone keeps its old one
    // although it hangs below the group as well.
    FbxNode* first = newBone(group, true);
    FbxNode* second = newBone(first, true);
    FbxNode* unmarked = newBone(group, false);
    mScene->FixInheritType(mScene->GetRootNode());
    EXPECT_EQ(typeOf(first), FbxTransform::eInheritRotatedSpace);
    EXPECT_EQ(typeOf(second), kOld);
    EXPECT_EQ(typeOf(unmarked), kOld);
}

}  // namespace
}  // namespace fbxsdk
