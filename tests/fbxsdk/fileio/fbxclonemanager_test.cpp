/*
 * Checks what cloning copies, what it leaves shared and where the copies end up, for whole scenes,
 * for single nodes with their joints, materials and animation, and for sets filled by hand. The
 * tests build a small scene, clone through FbxCloneManager or an object's own Clone, and then
 * follow connections from the copy and count what the original still has. A clone set passed to
 * several calls remembers which clone belongs to which original, so later calls reuse and move
 * earlier clones. The last test covers the search for dependents by depth.
 */
#include "fbxsdk/fileio/fbxclonemanager.h"

#include "fbxsdk/document/fbxdisplaylayer.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxlibrary.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxselectionnode.h"
#include "fbxsdk/fileio/fbxdependencieshelper.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxconstraintposition.h"
#include "fbxsdk/shading/fbximplementation.h"
#include "tests/support/characterscene.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {

namespace {

using FbxCloneManagerTest = SceneTest;

TEST_F(FbxCloneManagerTest, AClonedSceneLivesOnItsOwn) {
    FillCharacterScene(mScene, "textures");
    FbxCharacter* character = FbxCharacter::Create(mScene, "Hero");
    FbxNode* hips = mScene->GetRootNode()->FindChild("Hips");
    FbxCharacterLink link;
    link.mNode = hips;
    character->SetCharacterLink(FbxCharacter::eHips, link);
    hips->AddChild(NewNode("Fbx_Own"));
    // The new scene has a root node and global settings of its own, so these can't simply be added
    // as copies: name and time mode have to be carried over. The equal member count below rules
    // out a second pair.
    mScene->GetRootNode()->SetName("World");
    mScene->GetGlobalSettings()->SetTimeMode(FbxTime::eFrames60);
    const std::string before = DescribeCharacter(mScene);
    const int members = mScene->GetSrcObjectCount();

    auto* clone = static_cast<FbxScene*>(mScene->Clone());
    ASSERT_TRUE(clone);
    EXPECT_EQ(DescribeCharacter(clone), before);
    EXPECT_EQ(clone->GetSrcObjectCount(), members);
    EXPECT_STREQ(clone->GetRootNode()->GetName(), "World");
    EXPECT_EQ(clone->GetGlobalSettings()->GetTimeMode(), FbxTime::eFrames60);
    FbxCharacterLink cloned;
    ASSERT_EQ(clone->GetSrcObjectCount<FbxCharacter>(), 1);
    EXPECT_TRUE(clone->GetSrcObject<FbxCharacter>()->GetCharacterLink(FbxCharacter::eHips, &cloned));
    // The character's link has to lead to the Hips of the clone, not back to those of the
    // original.
    EXPECT_EQ(cloned.mNode, clone->GetRootNode()->FindChild("Hips"));
    EXPECT_EQ(DescribeCharacter(mScene), before);
    EXPECT_EQ(mScene->GetSrcObjectCount(), members);
    // With the original gone, whatever the clone still shared with it would be lost from its
    // description.
    mScene->Destroy();
    EXPECT_EQ(DescribeCharacter(clone), before);
}

TEST_F(FbxCloneManagerTest, TheNodesOfDocumentsInsideStayThere) {
    FbxScene* inner = NewScene("Inner");
    mScene->AddMember(inner);
    FbxNode::Create(inner, "Prop");
    FbxNode::Create(FbxDocument::Create(mScene, "Parts"), "Part");
    auto* clone = static_cast<FbxScene*>(mScene->Clone());
    // The outer clone has its root alone, and the inner one has its root and Prop. A node drawn up
    // from an inner document would raise the first count.
    EXPECT_EQ(clone->GetNodeCount(), 1);
    ASSERT_EQ(clone->GetMemberCount<FbxScene>(), 1);
    EXPECT_EQ(clone->GetMember<FbxScene>()->GetNodeCount(), 2);
    // A scene is a document too, so the criterion has to be strict to pass over Inner and find
    // Parts.
    FbxObject* parts = clone->GetMember(FbxCriteria::ObjectTypeStrict(FbxDocument::ClassId), 0);
    ASSERT_NE(parts, nullptr);
    ASSERT_EQ(parts->GetSrcObjectCount<FbxNode>(), 1);
    EXPECT_EQ(parts->GetSrcObject<FbxNode>()->GetDocument(), parts);
}

TEST_F(FbxCloneManagerTest, ScenesThatHoldEachOtherAreClonedOnce) {
    FbxScene *left = NewScene("Left"), *right = NewScene("Right"), *shared = NewScene("Shared");
    mScene->AddMember(left);
    mScene->AddMember(right);
    left->AddMember(shared);
    shared->ConnectDstObject(right);
    // Closes a circle: the scene holds Left and Right, both hold Shared, and Shared holds the
    // scene. Cloning has to remember what it has already met, or it would go round without end.
    shared->AddMember(mScene);

    auto* clone = static_cast<FbxScene*>(mScene->Clone());
    ASSERT_EQ(clone->GetMemberCount<FbxScene>(), 2);
    auto *leftClone = clone->GetMember<FbxScene>(0), *rightClone = clone->GetMember<FbxScene>(1);
    EXPECT_STREQ(leftClone->GetName(), "Left");
    auto* sharedClone = leftClone->GetMember<FbxScene>();
    ASSERT_NE(sharedClone, nullptr);
    EXPECT_NE(sharedClone, shared);
    // Right's clone gets the very Shared that Left's has, and through it the circle leads back to
    // the clone and not to the original.
    EXPECT_EQ(rightClone->GetMember<FbxScene>(), sharedClone);
    EXPECT_EQ(sharedClone->GetMember<FbxScene>(), clone);
    // The next clone is another one.
    EXPECT_NE(mScene->Clone(), clone);
}

TEST_F(FbxCloneManagerTest, ABodyIsClonedWithItsJointsAndItsAnimation) {
    FillCharacterScene(mScene, "textures");
    FbxNode* body = mScene->GetRootNode()->FindChild("Body");
    auto* clone = static_cast<FbxNode*>(FbxCloneManager::Clone(body));
    ASSERT_NE(clone, body);
    FbxMesh* mesh = clone->GetMesh();
    ASSERT_TRUE(mesh && mesh != body->GetMesh());
    ASSERT_EQ(mesh->GetDeformerCount(FbxDeformer::eSkin), 1);
    // The joint isn't below the body; it is reached through the link of a skin cluster. The copy
    // has to bend with a copy of Spine, or moving the original would move both.
    const FbxNode* joint =
        static_cast<FbxSkin*>(mesh->GetDeformer(0, FbxDeformer::eSkin))->GetCluster(1)->GetLink();
    EXPECT_STREQ(joint->GetName(), "Spine");
    EXPECT_NE(joint, mScene->GetRootNode()->FindChild("Spine"));
    EXPECT_EQ(clone->GetMaterialCount(), 2);
    EXPECT_NE(clone->GetMaterial(0), body->GetMaterial(0));
    // The mesh lists materials besides the node, and both lists have to name the same copies.
    EXPECT_EQ(mesh->GetElementMaterial()->GetDirectArray().GetAt(1), clone->GetMaterial(1));
    EXPECT_EQ(FbxCloneManager::Clone(nullptr), nullptr);
}

TEST_F(FbxCloneManagerTest, BelowANodeHangsTheCopyAlone) {
    FillCharacterScene(mScene, "textures");
    FbxNode *square = NewNode("square", mScene->GetRootNode()),
            *body = mScene->GetRootNode()->FindChild("Body");
    // Gives the body a parent other than the root, so a copy that also kept its old parent would
    // show up with two.
    square->AddChild(body);
    // The joints that come along must not hang on the street: it has the copy as its one source,
    // and the copy has the street as its one parent node.
    const auto expectAlone = [&](const FbxObject* copy, const FbxNode* street) {
        ASSERT_TRUE(copy && copy != body);
        EXPECT_EQ(street->GetSrcObjectCount(), 1);
        EXPECT_EQ(copy->GetDstObjectCount<FbxNode>(), 1);
        EXPECT_TRUE(street->IsConnectedSrcObject(copy));
    };
    // The same has to hold within the original's scene and in another one, where the joints must
    // belong to the scene of the street.
    for (FbxScene* scene : {mScene, NewScene("other")}) {
        const auto newStreet = [scene] { return FbxNode::Create(scene, "street"); };
        FbxNode* street = newStreet();
        expectAlone(FbxCloneManager::Clone(body, street), street);
        EXPECT_EQ(street->GetChild(0)->GetMaterialCount(), 2);
        EXPECT_EQ(street->GetChild(0)->GetMesh()->GetClusters().at(1)->GetLink()->GetDocument(), scene);
        street = newStreet();
        expectAlone(FbxLibrary::Create(mManager, "")->CloneAsset(body, street), street);
        street = newStreet();
        // Here the mesh itself is the copy and hangs on the street as its attribute; its skin has
        // to reach the same scene.
        expectAlone(body->GetMesh()->Clone(FbxObject::eDeepClone, street), street);
        EXPECT_EQ(street->GetMesh()->GetDeformer(0)->GetDocument(), scene);
    }
}

TEST_F(FbxCloneManagerTest, JointsAndAnimationFollowABodyBelowANode) {
    FillCharacterScene(mScene, "textures");
    FbxNode *root = mScene->GetRootNode(), *hips = root->FindChild("Hips");
    NewNode("square", root)->AddChild(hips);
    // The street is in no scene yet, so the animation has none to go to. It has to follow when the
    // street is added to one at the end.
    FbxNode* street = FbxNode::Create(mManager, "street");
    FbxCloneManager::CloneSet set;
    FbxCloneManager::Clone(root->FindChild("Body"), &set, street);
    // The skin has brought them along.
    const FbxObject* joints = FbxCloneManager::Clone(hips, &set, street);
    // The second call finds the hips in the set and puts that clone below the street instead of
    // making another. The two children are the body and the hips.
    ASSERT_EQ(street->GetChildCount(), 2);
    EXPECT_EQ(street->GetChild(1), joints);
    EXPECT_EQ(joints->GetDstObjectCount<FbxNode>(), 1);
    FbxScene* scene = NewScene("other");
    scene->GetRootNode()->AddChild(street);
    EXPECT_EQ(scene->GetSrcObjectCount<FbxAnimStack>(), mScene->GetSrcObjectCount<FbxAnimStack>());
}

TEST_F(FbxCloneManagerTest, ClonesOfSeveralCallsHangBelowTheirParentsCloneAndOnce) {
    FillCharacterScene(mScene, "textures");
    FbxNode *root = mScene->GetRootNode(), *body = root->FindChild("Body"), *hips = root->FindChild("Hips"),
            *rig = NewNode("rig", root), *eye = NewNode("eye", rig);
    rig->AddChild(hips);
    FbxCloneManager::CloneSet set;
    // Brings the joints, which stand beside the originals until the rig comes.
    FbxCloneManager::Clone(body, &set, root);
    // These are eye, hips and the clone of hips.
    EXPECT_EQ(rig->GetChildCount(), 3);
    const auto* rigClone = static_cast<FbxNode*>(FbxCloneManager::Clone(rig, &set, root));
    // The rig's clone has taken over the clone of hips, which leaves the original rig with eye and
    // hips again.
    EXPECT_EQ(rig->GetChildCount(), 2);
    ASSERT_EQ(rigClone->GetChildCount(), 2);
    EXPECT_EQ(rigClone->GetChild(1), FbxFindClone(set, hips));

    FbxCloneManager::CloneSet besides;
    // A new set knows nothing of the clones above. The body's clone goes below the rig and the
    // joints' clone beside the original, so 2 children become 4, and asking for the hips again
    // adds none.
    FbxCloneManager::Clone(body, &besides, rig);
    EXPECT_EQ(FbxCloneManager::Clone(hips, &besides, rig)->GetDstObjectCount<FbxNode>(), 1);
    EXPECT_EQ(rig->GetChildCount(), 4);

    // A character brings the rig as well.
    FbxCharacter* character = FbxCharacter::Create(mScene, "Hero");
    FbxCharacterLink link;
    link.mNode = rig;
    character->SetCharacterLink(FbxCharacter::eReference, link);
    link.mNode = body;
    character->SetCharacterLink(FbxCharacter::eHips, link);
    FbxCloneManager::CloneSet all;
    FbxCloneManager::Clone(eye, &all, rig);
    // The clone of eye is the fifth child. Cloning the body then brings the character and with it
    // the rig, whose clone takes eye's clone over, so 4 are left.
    EXPECT_EQ(rig->GetChildCount(), 5);
    FbxCloneManager::Clone(body, &all, root);
    EXPECT_EQ(rig->GetChildCount(), 4);

    // The same before they are in a scene.
    FbxNode *top = FbxNode::Create(mManager, "top"), *arm = FbxNode::Create(mManager, "arm"),
            *hand = FbxNode::Create(mManager, "hand");
    top->AddChild(arm);
    arm->AddChild(hand);
    FbxCloneManager::CloneSet loose;
    // The hand's clone is a second child of the arm until the arm is cloned too and takes it over.
    FbxCloneManager::Clone(hand, &loose, arm);
    FbxCloneManager::Clone(arm, &loose, top);
    EXPECT_EQ(arm->GetChildCount(), 1);
}

TEST_F(FbxCloneManagerTest, ClonesOfClonesStayInTheTree) {
    FbxNode *root = mScene->GetRootNode(), *fence = NewNode("fence", root), *post = NewNode("post", fence);
    FbxCloneManager::CloneSet set;
    FbxObject* fenceClone = FbxCloneManager::Clone(fence, &set, root);
    // The original is itself a clone here, and its copy goes below the fence's clone. The later
    // clone of post has the same set but must not pull this one over.
    const FbxObject* second = FbxCloneManager::Clone(FbxFindClone(set, post), &set, fenceClone);
    // Has nothing to do with it.
    FbxCloneManager::Clone(post, &set, fence);
    EXPECT_EQ(second->GetDstObject<FbxNode>(), fenceClone);

    FbxCloneManager::CloneSet row;
    // Third is a copy of the first copy of post, and both hang below the fence. Cloning the fence
    // fetches the clone of its own post; the copy of the copy stays where it was put.
    const FbxObject* third = FbxCloneManager::Clone(FbxCloneManager::Clone(post, &row, fence), &row, fence);
    FbxCloneManager::Clone(fence, &row, root);
    EXPECT_EQ(third->GetDstObject<FbxNode>(), fence);
}

TEST_F(FbxCloneManagerTest, WhoeverSharesItsLooksKeepsThem) {
    FbxNode *left = NewNode("left", mScene->GetRootNode()), *right = NewNode("right", mScene->GetRootNode());
    FbxMesh* mesh = FbxMesh::Create(mScene, "shoe");
    FbxSurfacePhong *leather = FbxSurfacePhong::Create(mScene, "leather"),
                    *sole = FbxSurfacePhong::Create(mScene, "sole");
    for (FbxNode* node : {left, right}) {
        node->SetNodeAttribute(mesh);
        node->AddMaterial(leather);
    }
    FbxTexture* dirt = FbxFileTexture::Create(mScene, "dirt");
    leather->Diffuse.ConnectSrcObject(dirt);
    sole->Diffuse.ConnectSrcObject(dirt);
    // The copy gets a mesh of its own, but the connections others have to the originals must not
    // be repeated: right would end up with two attributes or materials, and sole with two
    // textures.
    auto* clone = static_cast<FbxNode*>(FbxCloneManager::Clone(left, mScene));
    EXPECT_NE(clone->GetMesh(), mesh);
    EXPECT_EQ(clone->GetMaterialCount(), 1);
    EXPECT_EQ(right->GetNodeAttributeCount(), 1);
    EXPECT_EQ(right->GetMaterialCount(), 1);
    EXPECT_EQ(sole->Diffuse.GetSrcObjectCount(), 1);
}

TEST_F(FbxCloneManagerTest, ShadersGoAlongToOtherScenes) {
    FbxNode* node = NewNode("node");
    FbxImplementation* shader = FbxImplementation::Create(mScene, "shader");
    shader->AddNewTable("root", "shader");
    // The first name is created first, so GetSrcObject below finds "used". The other material is
    // tied to the node only through the shader they share.
    for (const char* name : {"used", "other"})
        FbxSurfacePhong::Create(mScene, name)->AddImplementation(shader);
    node->AddMaterial(mScene->GetSrcObject<FbxSurfacePhong>());
    const auto shaderOfClone = [&](FbxScene* scene) {
        auto* clone = static_cast<FbxNode*>(FbxCloneManager::Clone(node, scene));
        return clone->GetMaterial(0)->GetImplementation(0);
    };
    // Within one scene the copy keeps the same shader. In another scene it needs a copy, complete
    // with its table.
    EXPECT_EQ(shaderOfClone(mScene), shader);
    FbxScene* scene = NewScene("other");
    const FbxImplementation* clone = shaderOfClone(scene);
    ASSERT_TRUE(clone && clone != shader);
    EXPECT_EQ(clone->GetTableCount(), 1);
    // A count of 2 would mean that the way back from the shader to its users had brought "other"
    // along.
    EXPECT_EQ(scene->GetSrcObjectCount<FbxSurfacePhong>(), 1);
}

TEST_F(FbxCloneManagerTest, PolygonsShowTheMaterialsOfTheClonesNode) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "flag");
    FbxLayerElementMaterial* element = mesh->CreateElementMaterial();
    element->SetMappingMode(FbxLayerElement::eByPolygon);
    for (const int index : {1, 0, 1})
        element->GetIndexArray().Add(index);
    FbxNode *first = NewNode("first", mScene->GetRootNode()),
            *second = NewNode("second", mScene->GetRootNode());
    for (FbxNode* node : {first, second})
        node->SetNodeAttribute(mesh);
    for (const char* name : {"red", "blue"})
        first->AddMaterial(FbxSurfacePhong::Create(mScene, name));

    auto* bare = static_cast<FbxNode*>(FbxCloneManager::Clone(second, mScene));
    auto* clone = static_cast<FbxNode*>(FbxCloneManager::Clone(first, mScene));
    // Red leaves, blue moves from 1 to 0, and green takes 1. The indices 1, 0, 1 stay as they are,
    // so the first and third polygon turn from blue to green and the second from red to blue.
    clone->RemoveMaterial(clone->GetMaterial(0));
    clone->AddMaterial(FbxSurfacePhong::Create(mScene, "green"));
    mScene->ConnectMaterials();
    // The second node shared the mesh but had no materials, and ConnectMaterials must not give its
    // clone those of the first.
    EXPECT_EQ(bare->GetMaterialCount(), 0);
    ASSERT_EQ(clone->GetMaterialCount(), 2);
    EXPECT_STREQ(clone->GetMaterial(1)->GetName(), "green");
    const std::span<const int> indices = clone->GetMesh()->GetElementMaterial()->GetIndexArray().Values();
    EXPECT_EQ(std::vector<int>(indices.begin(), indices.end()), (std::vector<int>{1, 0, 1}));
}

TEST_F(FbxCloneManagerTest, MaterialsThatAMeshListsGoToAnotherSceneWithIt) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "flag");
    // Red is only in the mesh's list and not on the node, so looking at the node's materials alone
    // would leave it behind. ConnectMaterials then puts what the list names on the clone's node,
    // and that has to be a copy in the new scene.
    mesh->CreateElementMaterial()->GetDirectArray().Add(FbxSurfacePhong::Create(mScene, "red"));
    FbxNode* node = NewNode("node");
    node->SetNodeAttribute(mesh);
    FbxScene* other = NewScene();
    auto* clone = static_cast<FbxNode*>(FbxCloneManager::Clone(node, other));
    other->ConnectMaterials();
    ASSERT_EQ(clone->GetMaterialCount(), 1);
    EXPECT_EQ(clone->GetMaterial(0)->GetDocument(), other);
}

TEST_F(FbxCloneManagerTest, ABareNodesCloneGetsWhatTheMeshListsThoughTheFirstNodeHasMore) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "flag");
    FbxLayerElementMaterial* element = mesh->CreateElementMaterial();
    FbxSurfaceMaterial* red = FbxSurfacePhong::Create(mScene, "red");
    element->GetDirectArray().Add(red);
    FbxNode *first = NewNode("first"), *bare = NewNode("bare");
    for (FbxNode* node : {first, bare})
        node->SetNodeAttribute(mesh);
    first->AddMaterial(red);
    EXPECT_EQ(element->GetDirectArray().GetCount(), 1);
    // Green is added to the first node alone. The clone of the bare node has to get the one
    // material the mesh lists, not the two of its neighbour.
    first->AddMaterial(FbxSurfacePhong::Create(mScene, "green"));
    auto* clone = static_cast<FbxNode*>(FbxCloneManager::Clone(bare, mScene));
    mScene->ConnectMaterials();
    ASSERT_EQ(clone->GetMaterialCount(), 1);
    EXPECT_STREQ(clone->GetMaterial(0)->GetName(), "red");
}

TEST_F(FbxCloneManagerTest, TargetsAreClonedOnce) {
    // What is left of a face whose mesh was deleted. Clones are made from the oldest object on.
    FbxShape* smile = FbxShape::Create(mScene, "smile");
    FbxBlendShapeChannel *left = FbxBlendShapeChannel::Create(mScene, "left"),
                         *right = FbxBlendShapeChannel::Create(mScene, "right");
    // Made after the channels, while smile is older than both, so one target is cloned before its
    // users and the other after them. Each has two users, and a copy for each use would give 4
    // shapes instead of 2.
    FbxShape* pout = FbxShape::Create(mScene, "pout");
    for (FbxBlendShapeChannel* channel : {left, right}) {
        channel->AddTargetShape(smile, 40);
        channel->AddTargetShape(pout, 100);
    }
    auto* clone = static_cast<FbxScene*>(mScene->Clone());
    ASSERT_EQ(clone->GetSrcObjectCount<FbxShape>(), 2);
    ASSERT_EQ(clone->GetSrcObjectCount<FbxBlendShapeChannel>(), 2);
    for (FbxBlendShapeChannel* channel : clone->GetSrcObjects<FbxBlendShapeChannel>()) {
        ASSERT_EQ(channel->GetTargetShapeCount(), 2);
        EXPECT_STREQ(channel->GetTargetShape(0)->GetName(), "smile");
        EXPECT_STREQ(channel->GetTargetShape(1)->GetName(), "pout");
        EXPECT_EQ(channel->GetFullWeight(0), 40);
        EXPECT_EQ(channel->GetFullWeight(1), 100);
    }
}

TEST_F(FbxCloneManagerTest, ADuplicatedClipMovesFacesAsWell) {
    FillCharacterScene(mScene, "textures");
    auto* copy =
        static_cast<FbxAnimStack*>(FbxCloneManager::Clone(mScene->GetCurrentAnimationStack(), mScene));
    // From here on the copy is evaluated, so the 50 percent at one second have to come from its
    // own curves.
    mScene->SetCurrentAnimationStack(copy);
    const FbxBlendShapeChannel* smile = mScene->GetSrcObject<FbxBlendShapeChannel>();
    EXPECT_EQ(smile->DeformPercent.FbxProperty::EvaluateValue<double>(Seconds(1)), 50.0);
    EXPECT_EQ(smile->DeformPercent.GetSrcObjectCount(), 3);
    // Parts of a mesh aren't cloned without it, nor their animation.
    FbxBlendShape* shapes = mScene->GetSrcObject<FbxBlendShape>();
    // The call hands back the original itself, and the count of 3 that the copied clip has led to
    // must not grow.
    EXPECT_EQ(FbxCloneManager::Clone(shapes, mScene), shapes);
    EXPECT_EQ(smile->DeformPercent.GetSrcObjectCount(), 3);
}

TEST_F(FbxCloneManagerTest, PosesKeepTheMatrixOfEachNode) {
    FbxNode *hips = NewNode("hips", mScene->GetRootNode()), *head = NewNode("head", hips);
    FbxPose* pose = FbxPose::Create(mScene, "pose");
    pose->Add(hips, FbxMatrix());
    // Cloned before head is added: were the copy entered in the pose, it would take index 1, and
    // head would come after it.
    FbxCloneManager::Clone(hips, mScene);
    pose->Add(head, FbxMatrix());
    const auto* clone = static_cast<FbxScene*>(mScene->Clone());
    EXPECT_STREQ(clone->GetPose(0)->GetNode(1)->GetName(), "head");
}

TEST_F(FbxCloneManagerTest, WhoeverRefersToTheOriginalMeansItAlone) {
    FbxNode *group = NewNode("group", mScene->GetRootNode()), *hand = NewNode("hand", group),
            *eye = NewNode("eye", group);
    eye->SetTarget(hand);
    auto* constraint = FbxConstraintPosition::Create(mScene, "constraint");
    constraint->AddConstraintSource(hand);
    FbxDisplayLayer* layer = FbxDisplayLayer::Create(mScene, "layer");
    layer->AddMember(hand);
    FbxSelectionNode* selection = FbxSelectionNode::Create(mScene, "selection");
    selection->SetSelectionObject(hand);

    // The copy joins what merely groups the hand, its parent and the display layer. The
    // constraint, the eye's target and the selection mean this one hand, so they keep a single
    // source.
    const FbxObject* clone = FbxCloneManager::Clone(hand, mScene);
    ASSERT_NE(clone, hand);
    EXPECT_TRUE(group->IsConnectedSrcObject(clone));
    EXPECT_TRUE(layer->IsMember(clone));
    EXPECT_EQ(constraint->GetConstraintSourceCount(), 1);
    EXPECT_EQ(eye->LookAtProperty.GetSrcObjectCount(), 1);
    EXPECT_EQ(selection->GetSrcObjectCount(), 1);

    FbxScene* other = NewScene("other");
    const FbxObject* guest = FbxCloneManager::Clone(hand, other);
    // The one destination is the new scene. A connection to the old group or layer would tie the
    // two scenes together.
    EXPECT_EQ(guest->GetDstObjectCount(), 1);
    EXPECT_EQ(guest->GetDocument(), other);
}

TEST_F(FbxCloneManagerTest, WhoeverRefersToTheRootNodeGetsThatOfItsScene) {
    FbxNode *root = mScene->GetRootNode(), *hips = NewNode("hips", root);
    // A second child of the root, which would raise the node count below if the root were cloned
    // with its children.
    NewNode("stays", root);
    hips->SetTarget(root);
    FbxProperty speed = FbxProperty::Create(root, FbxDoubleDT, "Speed");
    speed.Set(5.0);
    // The Speed of hips reads that of the root. In another scene it has to read from the root
    // there, which must then give 5 as well.
    FbxProperty::Create(hips, FbxDoubleDT, "Speed").ConnectSrcProperty(speed);
    FbxCharacter* character = FbxCharacter::Create(mScene, "character");
    FbxCharacterLink link;
    link.mNode = hips;
    character->SetCharacterLink(FbxCharacter::eHips, link);
    link.mNode = root;
    character->SetCharacterLink(FbxCharacter::eReference, link);
    FbxControlSetLink control;
    control.mNode = root;
    character->GetControlSet().SetControlSetLink(FbxCharacter::eReference, control);

    for (FbxScene* scene : {mScene, NewScene("other")}) {
        const int nodes = scene->GetSrcObjectCount<FbxNode>();
        const auto* clone = static_cast<FbxNode*>(FbxCloneManager::Clone(hips, scene));
        EXPECT_EQ(clone->GetTarget(), scene->GetRootNode());
        EXPECT_EQ(clone->RootProperty.Find("Speed").GetSrcProperty().Get<double>(), 5);
        // Only hips is new: wherever the original refers to its root, the copy refers to the root
        // that the scene already has.
        EXPECT_EQ(scene->GetSrcObjectCount<FbxNode>(), nodes + 1);
        // The newest character stands last. In the first round the original is in the same scene
        // and comes before it.
        auto* itsCharacter = scene->GetSrcObject<FbxCharacter>(scene->GetSrcObjectCount<FbxCharacter>() - 1);
        ASSERT_TRUE(itsCharacter && itsCharacter != character);
        EXPECT_TRUE(itsCharacter->GetCharacterLink(FbxCharacter::eReference, &link));
        EXPECT_EQ(link.mNode, scene->GetRootNode());
        EXPECT_TRUE(itsCharacter->GetControlSet().GetControlSetLink(FbxCharacter::eReference, &control));
        EXPECT_EQ(control.mNode, scene->GetRootNode());
    }
    // Without a scene to go to, there is no other root to take, so the copy keeps the original one
    // as its target.
    EXPECT_EQ(static_cast<FbxNode*>(FbxCloneManager::Clone(hips))->GetTarget(), root);
}

TEST_F(FbxCloneManagerTest, NodesThatAreClonedOneAfterTheOtherKeepTheirClip) {
    FbxNode *door = NewNode("door", mScene->GetRootNode()), *lamp = NewNode("lamp", mScene->GetRootNode());
    FbxAnimStack* clip = FbxAnimStack::Create(mScene, "clip");
    for (const char* name : {"base", "fix"})
        clip->AddMember(FbxAnimLayer::Create(mScene, name));
    // The door moves on the second layer alone and is cloned first. Were only the layer it uses
    // brought along then, "fix" would end up before "base".
    door->LclTranslation.GetCurve(clip->GetMember<FbxAnimLayer>(1), "T", "X", true)->KeyAdd(Seconds(0));
    lamp->LclTranslation.GetCurve(clip->GetMember<FbxAnimLayer>(0), "T", "X", true)->KeyAdd(Seconds(0));

    FbxScene* other = NewScene("other");
    // One set for both calls lets the lamp find the clip that came with the door; otherwise there
    // could be two stacks.
    FbxCloneSet set;
    for (FbxNode* node : {door, lamp})
        FbxCloneManager::Clone(node, &set, other);
    ASSERT_EQ(other->GetMemberCount<FbxAnimStack>(), 1);
    const auto* clone = other->GetMember<FbxAnimStack>();
    ASSERT_EQ(clone->GetMemberCount<FbxAnimLayer>(), 2);
    EXPECT_STREQ(clone->GetMember<FbxAnimLayer>(0)->GetName(), "base");
    EXPECT_TRUE(other->FindNodeByName("lamp")->LclTranslation.IsAnimated(clone->GetMember<FbxAnimLayer>(0)));
    EXPECT_TRUE(other->FindNodeByName("door")->LclTranslation.IsAnimated(clone->GetMember<FbxAnimLayer>(1)));
}

TEST_F(FbxCloneManagerTest, ALayerThatFadesInDoesSoInAnotherScene) {
    FbxAnimLayer *base = NewLayer("clip"), *upper = FbxAnimLayer::Create(mScene, "upper");
    base->GetDstObject<FbxAnimStack>()->AddMember(upper);
    FbxNode* door = NewNode("door");
    FbxAnimCurve *height = door->LclTranslation.GetCurve(upper, "T", "Y", true),
                 *weight = upper->Weight.GetCurve(upper, "Weight", "Weight", true);
    height->KeySet(0, FbxTime(0), 10);
    // The weight goes from 0 at time 0 to 100 at time 1000. The height is 10 throughout, so at 500
    // the layer counts half and gives 5. The weight's curve hangs on the layer and not on the
    // door, and still has to come along.
    for (int key = 0; key < 2; ++key)
        weight->KeySet(key, FbxTime(key * 1000), float(key * 100), FbxAnimCurveDef::eInterpolationLinear);
    const auto* clone = static_cast<FbxNode*>(FbxCloneManager::Clone(door, NewScene("other")));
    for (const auto& [time, expected] : {std::pair(0, 0.0), {500, 5.0}, {1000, 10.0}})
        EXPECT_EQ(clone->LclTranslation.EvaluateValue(FbxTime(time))[1], expected);
}

TEST_F(FbxCloneManagerTest, AGuestBelongsToTheManagerOfItsScene) {
    FillCharacterScene(mScene, "textures");
    FbxManager* manager = FbxManager::Create();
    FbxScene* other = FbxScene::Create(manager, "other");
    auto* body =
        static_cast<FbxNode*>(FbxCloneManager::Clone(mScene->GetRootNode()->FindChild("Body"), other));
    // Counted before the first manager is destroyed: a copy that belonged to it would vanish from
    // the other scene along with it.
    const int members = other->GetSrcObjectCount();
    mManager->Destroy();
    // The manager is gone, so the pointer must not be left for the cleanup after the test.
    mManager = nullptr;
    EXPECT_EQ(other->GetSrcObjectCount(), members);
    EXPECT_EQ(body->GetMesh()->GetShapeCount(), 1);
    manager->Destroy();
}

TEST_F(FbxCloneManagerTest, PoliciesSayWhatACloneIsConnectedTo) {
    using Manager = FbxCloneManager;
    FbxObject *owner = FbxObject::Create(mScene, "owner"), *inside = FbxObject::Create(mScene, "inside"),
              *outside = FbxObject::Create(mScene, "outside"), *user = FbxObject::Create(mScene, "user");
    FbxProperty link = FbxProperty::Create(owner->RootProperty, FbxReferenceDT, "link");
    link.ConnectSrcObject(inside);
    link.ConnectSrcObject(outside);
    user->ConnectSrcObject(owner);
    struct Case {
        int mSources, mDestinations;
        std::vector<std::string> mExpected;
        bool mIsUsed;
    };
    // For sources, sConnectToClone keeps the copy of inside and drops outside, which has none;
    // sConnectToOriginal keeps both originals; 3 takes the clone where there is one and the
    // original elsewhere; 0 connects nothing. A destination policy of 1 also hangs the copy on
    // user, which isn't in the set.
    for (const Case& policy : {Case{Manager::sConnectToClone, 0, {"inside clone"}, false},
                               Case{Manager::sConnectToOriginal, 0, {"inside", "outside"}, false},
                               Case{3, 1, {"inside clone", "outside"}, true}, Case{0, 0, {}, false}}) {
        Manager::CloneSet set;
        set.Insert(inside, Manager::CloneSetElement(0, 0, FbxObject::eDeepClone));
        set.Insert(owner,
                   Manager::CloneSetElement(policy.mSources, policy.mDestinations, FbxObject::eDeepClone));
        ASSERT_TRUE(Manager().Clone(set, nullptr));
        const FbxObject* clone = set.Find(owner)->GetValue().mObjectClone;
        const FbxProperty cloned = clone->RootProperty.Find("link");
        std::vector<std::string> names;
        // The copy may lack the property altogether when nothing is connected, so its validity is
        // asked first.
        for (int i = 0; cloned.IsValid() && i < cloned.GetSrcObjectCount(); ++i) {
            const FbxObject* source = cloned.GetSrcObject(i);
            const bool isClone = source == set.Find(inside)->GetValue().mObjectClone.Get();
            names.push_back(source->GetName() + std::string(isClone ? " clone" : ""));
        }
        EXPECT_EQ(names, policy.mExpected);
        EXPECT_EQ(user->IsConnectedSrcObject(clone), policy.mIsUsed);
        // Once is enough.
        EXPECT_TRUE(Manager().Clone(set, nullptr));
        // The second run meets clones that are already connected and must not connect them again.
        EXPECT_EQ(cloned.IsValid() ? cloned.GetSrcObjectCount() : 0, int(policy.mExpected.size()));
    }
}

TEST_F(FbxCloneManagerTest, PassesOverPropertiesThatHaveLostTheirPlace) {
    FbxNode* original = NewNode("original");
    FbxProperty group = FbxProperty::Create(original, FbxCompoundDT, "Group");
    FbxObject* user = original->Clone(FbxObject::eReferenceClone, mScene);
    FbxProperty::Create(user->RootProperty.Find("Group"), FbxDoubleDT, "Own");
    // The user has its Group from the original. With that one destroyed, Own has nothing left to
    // hang below, and cloning has to go on without it.
    group.Destroy();
    using Manager = FbxCloneManager;
    Manager::CloneSet set;
    set.Insert(user, Manager::CloneSetElement(Manager::sConnectToClone, 0, FbxObject::eDeepClone));
    EXPECT_TRUE(Manager().Clone(set, nullptr));
}

TEST_F(FbxCloneManagerTest, DependentsAreFoundDownToTheDepth) {
    FbxObject* chain[4];
    for (int i = 0; i < 4; ++i) {
        chain[i] = FbxObject::Create(mManager, "");
        if (i > 0) chain[i - 1]->ConnectSrcObject(chain[i]);
    }
    // Closes the chain to a circle, so with enough depth the start itself is found as the fourth
    // object. A depth of 1 finds one object and 2 finds two, while 256 finds none, just as 0 does.
    chain[3]->ConnectSrcObject(chain[0]);
    const FbxCriteria all = FbxCriteria::ObjectType(FbxObject::ClassId);
    for (const auto& [depth, count] : {std::pair(0, 0), {1, 1}, {2, 2}, {255, 4}, {256, 0}}) {
        FbxDependenciesHelper::ObjectSet found;
        EXPECT_EQ(FbxDependenciesHelper().AddDependents(found, chain[0], all, depth), count) << depth;
    }
}

}  // namespace

}  // namespace fbxsdk
