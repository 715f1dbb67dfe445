/*
 * Checks what else ends when an object is destroyed in a scene. The common rule is that a thing
 * goes with its last user: shared materials, meshes, curves and layers stay as long as something
 * that survives still needs them, and what another document lends is left alone. The tests build a
 * small net of connections, destroy one end and count what the scene still holds, where 0 means
 * that nothing was left behind.
 */
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxaudiolayer.h"
#include "fbxsdk/document/fbxcontainer.h"
#include "fbxsdk/document/fbxdisplaylayer.h"
#include "fbxsdk/document/fbxlibrary.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/support/characterscene.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

class FbxDestructionTest : public SceneTest {
protected:
    // What the scene holds beyond an empty one.
    int CountObjects() const { return mScene->GetSrcObjectCount() - 3; }
};

TEST_F(FbxDestructionTest, ADeletedBodyTakesOnlyWhatNobodyElseUses) {
    FillCharacterScene(mScene, "textures");
    mScene->ConnectVideos();
    FbxNode* body = mScene->GetRootNode()->FindChild("Body");
    auto* skin = static_cast<FbxSurfacePhong*>(body->GetMaterial(0));
    // The hand becomes a second user of the skin, which has to happen before the body is
    // destroyed. It is the reason why this one material, its texture and the video behind it
    // outlive the body.
    NewNode("Hand", mScene->GetRootNode())->AddMaterial(skin);
    body->Destroy(true);
    EXPECT_NE(mScene->FindNodeByName("Spine"), nullptr);
    EXPECT_EQ(mScene->GetSrcObjects<FbxSurfaceMaterial>(), std::vector<FbxSurfaceMaterial*>{skin});
    EXPECT_NE(skin->Diffuse.GetSrcObject<FbxTexture>(), nullptr);
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxTexture>(), 1);
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxVideo>(), 1);
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxShape>(), 0);
    // One for each clip is left, that of the spine.
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxAnimCurveNode>(), 2);
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxAnimCurve>(), 2);
    // With the hand gone the skin has no user left, so what it kept alive must end too.
    for (const char* name : {"Hand", "Hips"})
        mScene->FindNodeByName(name)->Destroy(true);
    // The first stack is asked for in both rounds, as the one before it has just left the list.
    for (int clip = 0; clip < 2; ++clip)
        mScene->GetSrcObject<FbxAnimStack>()->Destroy();
    EXPECT_EQ(CountObjects(), 0);
}

// Even a recursive Destroy stops at the members of a display layer, because the layer groups nodes
// without owning them.
TEST_F(FbxDestructionTest, ASetLeavesItsMembersInTheScene) {
    FbxNode* node = NewNode("node", mScene->GetRootNode());
    FbxDisplayLayer* layer = FbxDisplayLayer::Create(mScene, "layer");
    layer->AddMember(node);
    layer->Destroy(true);
    EXPECT_EQ(mScene->FindNodeByName("node"), node);
}

TEST_F(FbxDestructionTest, WhatAnotherDocumentLendsStays) {
    // A call adds two objects to the lender, a material and a texture. In the scene it adds a
    // wall, a container that also holds the material, and a material of the scene's own.
    const auto useMaterialOf = [&](FbxDocument* lender) {
        FbxNode* node = NewNode("wall", mScene->GetRootNode());
        FbxSurfacePhong* material = FbxSurfacePhong::Create(lender, "brick");
        FbxFileTexture* texture = FbxFileTexture::Create(lender, "brick");
        material->Diffuse.ConnectSrcObject(texture);
        node->AddMaterial(material);
        FbxContainer::Create(mScene, "asset")->ConnectSrcObject(material);
        // One of the scene's own with a borrowed texture.
        FbxSurfacePhong* own = FbxSurfacePhong::Create(mScene, "own");
        own->Diffuse.ConnectSrcObject(texture);
        node->AddMaterial(own);
        return node;
    };
    // The casts give the list one element type. A library and a second scene are tried because
    // both can lend.
    for (FbxDocument* lender : {static_cast<FbxDocument*>(mManager->GetUserLibraries()),
                                static_cast<FbxDocument*>(NewScene("other"))}) {
        const int before = lender->GetSrcObjectCount();
        useMaterialOf(lender)->Destroy(true);
        // The wall is gone, but the two lent objects are still with their lender. A second wall
        // and the clearing of the whole scene make it four.
        EXPECT_EQ(lender->GetSrcObjectCount(), before + 2);
        useMaterialOf(lender);
        mScene->Clear();
        EXPECT_EQ(lender->GetSrcObjectCount(), before + 4);
        EXPECT_EQ(CountObjects(), 0);
    }
    // What a node leaves behind when it is taken out of its scene isn't lent.
    FbxNode* node = NewNode("floor");
    node->AddMaterial(FbxSurfacePhong::Create(mScene, "wood"));
    // From here on the node and its material no longer share a document. Comparing documents alone
    // would take the wood for a loan and leave it in the scene.
    mScene->RemoveNode(node);
    node->Destroy(true);
    EXPECT_EQ(CountObjects(), 0);
}

// While group is being destroyed, its children still use the mesh and the material. Users that are
// about to end themselves must not count, or both would be left over.
TEST_F(FbxDestructionTest, NodesThatEndTogetherDontKeepWhatTheyShare) {
    FbxNode* group = NewNode("group", mScene->GetRootNode());
    FbxMesh* mesh = FbxMesh::Create(mScene, "chair");
    FbxSurfacePhong* wood = FbxSurfacePhong::Create(mScene, "wood");
    for (FbxNode* node : {group, NewNode("left", group), NewNode("right", group)}) {
        node->SetNodeAttribute(mesh);
        node->AddMaterial(wood);
    }
    group->Destroy(true);
    EXPECT_EQ(CountObjects(), 0);
}

TEST_F(FbxDestructionTest, KeysEndWithWhatTheyMove) {
    FbxAnimLayer* layer = NewLayer("Walk");
    FbxNode *left = NewNode("left"), *right = NewNode("right");
    AddKeys(left->LclTranslation.GetCurve(layer, "T", "X", true), 1);
    // Both nodes are now moved by the same curve node, so neither may take it along while the
    // other lives.
    right->LclTranslation.ConnectSrcObject(left->LclTranslation.GetCurveNode(layer));
    FbxProperty blink = FbxProperty::Create(right, FbxDoubleDT, "blink");
    // The flag comes first, since a property made by hand has to be animatable before a curve can
    // be created for it.
    blink.ModifyFlag(FbxPropertyFlags::eAnimatable, true);
    AddKeys(blink.GetCurve(layer, "blink", "blink", true), 1);
    // The curve of blink has no other user and goes with the property: 2 curves become 1.
    blink.Destroy();
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxAnimCurve>(), 1);
    left->Destroy();
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxAnimCurve>(), 1);
    // The last user of the shared curve node ends, so the node and its curve end too.
    right->Destroy();
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxAnimCurveNode>() + mScene->GetSrcObjectCount<FbxAnimCurve>(), 0);
}

TEST_F(FbxDestructionTest, AClipEndsWithAnimationThatNoOtherClipUses) {
    FbxAnimStack *walk = FbxAnimStack::Create(mScene, "Walk"), *run = FbxAnimStack::Create(mScene, "Run");
    FbxAnimLayer* shared = FbxAnimLayer::Create(mScene, "shared");
    FbxAudioLayer* steps = FbxAudioLayer::Create(mScene, "steps");
    steps->AddMember(FbxAudio::Create(mScene, "step"));
    for (FbxAnimStack* stack : {walk, run}) {
        stack->AddMember(shared);
        stack->AddMember(steps);
        // As damaged files do.
        stack->ConnectSrcObject(mScene->GetRootNode());
    }
    AddKeys(mScene->GetRootNode()->LclTranslation.GetCurve(shared, "T", "X", true), 1);
    const int before = mScene->GetSrcObjectCount();
    EXPECT_TRUE(mScene->RemoveAnimStack("Walk"));
    // The stack itself is all that leaves, since Run still uses both layers.
    EXPECT_EQ(mScene->GetSrcObjectCount(), before - 1);
    EXPECT_TRUE(mScene->RemoveAnimStack("Run"));
    // The layers, the audio and the keys end with the second stack. The root node was connected to
    // both stacks as well and must be spared, or the scene would lose its root.
    EXPECT_EQ(CountObjects(), 0);
    EXPECT_NE(mScene->GetRootNode(), nullptr);
}

}  // namespace
}  // namespace fbxsdk
