/*
 * Checks which repeated names FbxNodeFinderDuplicateName reports for nodes, materials, textures,
 * videos and generic nodes. Apply walks from the node it is given downwards and gathers what it
 * meets in the finder's arrays, while the states decide which kinds of name are compared. The
 * first holder of a name counts as its owner and later ones as duplicates. A finder is reset here
 * before it goes over the same nodes again.
 */
#include "fbxsdk/fileio/fbxnodefinder.h"

#include <gtest/gtest.h>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {

namespace {

using Finder = FbxNodeFinderDuplicateName;

class FbxNodeFinderTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        mRoot = NewNode("Top");
    }

    // A node whose mesh has the material and a texture.
    FbxNode* NewShadedNode(const char* name, FbxSurfaceMaterial* material, FbxTexture* texture) {
        FbxNode* node = NewNode(name, mRoot);
        auto* mesh = FbxMesh::Create(mScene, "");
        node->SetNodeAttribute(mesh);
        FbxLayer* layer = mesh->GetLayer(mesh->CreateLayer());
        layer->SetMaterials(FbxLayerElementMaterial::Create(mesh, ""));
        layer->GetMaterials()->SetReferenceMode(FbxLayerElement::eIndexToDirect);
        // The material is connected to the node, whereas the texture goes into the direct array of
        // the mesh's diffuse element, so the finder has to look in both places.
        node->AddMaterial(material);
        auto* textures = FbxLayerElementTexture::Create(mesh, "");
        textures->SetReferenceMode(FbxLayerElement::eIndexToDirect);
        textures->GetDirectArray().Add(texture);
        layer->SetTextures(FbxLayerElement::eTextureDiffuse, textures);
        return node;
    }

    FbxNode* mRoot = nullptr;
};

template <class T>
std::vector<T*> ToVector(const FbxArray<T*>& array) {
    // The test macros can compare and print a std::vector as a whole, order included.
    std::vector<T*> result;
    for (int i = 0; i < array.GetCount(); ++i)
        result.push_back(array[i]);
    return result;
}

TEST_F(FbxNodeFinderTest, FindsLaterNodesOfAName) {
    FbxNode* left = NewNode("Left", mRoot);
    FbxNode* first = NewNode("Arm", left);
    FbxNode* second = NewNode("Arm", mRoot);
    // Case matters: this one is not a duplicate of Arm.
    NewNode("arm", mRoot);
    Finder finder(nullptr);
    EXPECT_EQ(ToVector(finder.Apply(*mRoot)), std::vector{second});
    EXPECT_EQ(ToVector(finder.GetDuplicateNodeArray()), std::vector{second});
    // Top, Left, two Arms and arm make five; the array holds what was visited, not just the
    // duplicates.
    EXPECT_EQ(finder.GetNodeArray().GetCount(), 5);

    finder.Reset();
    EXPECT_EQ(finder.GetNodeArray().GetCount(), 0);
    // With node names switched off nothing is compared, but the walk still gathers the nodes.
    finder.SetState(Finder::eNodeName, false);
    EXPECT_EQ(finder.Apply(*mRoot).GetCount(), 0);
    EXPECT_EQ(finder.GetNodeArray().GetCount(), 5);

    FbxScene* other = NewScene();
    other->GetRootNode()->AddChild(FbxNode::Create(other, "Arm"));
    // There is a single Arm below left. It counts as repeated because the scene handed to the
    // finder already has that name.
    Finder withScene(other);
    EXPECT_EQ(ToVector(withScene.Apply(*left)), std::vector{first});
}

TEST_F(FbxNodeFinderTest, FindsNamesOfWhatNodesAreMadeOf) {
    auto* skin = FbxSurfacePhong::Create(mScene, "Skin");
    auto* otherSkin = FbxSurfacePhong::Create(mScene, "Skin");
    auto* freckles = FbxFileTexture::Create(mScene, "Freckles");
    auto* spots = FbxFileTexture::Create(mScene, "Spots");
    // Each texture gets a video of its own, and both videos are called Film.
    for (FbxTexture* texture : {freckles, spots})
        texture->ConnectSrcObject(FbxVideo::Create(mScene, "Film"));
    NewShadedNode("A", skin, freckles);
    // What is shared repeats nothing.
    NewShadedNode("B", skin, freckles);
    NewShadedNode("C", skin, spots);
    FbxNode* last = NewShadedNode("D", otherSkin, spots);
    Finder finder(nullptr);
    for (const auto state : {Finder::eMaterialName, Finder::eTextureName, Finder::eVideoName})
        finder.SetState(state, true);
    // D brings the second Skin. C is the first to bring the second Film, yet it is not returned;
    // that video shows up in the array of duplicate videos alone.
    EXPECT_EQ(ToVector(finder.Apply(*mRoot)), std::vector{last});
    EXPECT_EQ(ToVector(finder.GetDuplicateMaterialArray()), (std::vector<FbxSurfaceMaterial*>{otherSkin}));
    EXPECT_EQ(finder.GetTextureArray().GetCount(), 2);
    EXPECT_EQ(finder.GetDuplicateTextureArray().GetCount(), 0);
    EXPECT_EQ(ToVector(finder.GetDuplicateVideoArray()), std::vector{spots->GetSrcObject<FbxVideo>()});
}

TEST_F(FbxNodeFinderTest, KnowsTheNamesOfGenericNodes) {
    auto* inScene = FbxGenericNode::Create(mScene, "Rail");
    // Made in the manager and not in the scene, so the finder learns of it through its array.
    auto* added = FbxGenericNode::Create(mManager, "Switch");
    Finder finder(mScene);
    EXPECT_FALSE(finder.CheckGenericNodeName("Switch"));
    finder.GetGenericNodeArray().Add(added);
    EXPECT_TRUE(finder.CheckGenericNodeName("Rail"));
    EXPECT_TRUE(finder.CheckGenericNodeName("Switch"));
    // Each check that succeeded left its node here, in the order of the calls.
    EXPECT_EQ(ToVector(finder.GetDuplicateGenericNodeArray()), (std::vector{inScene, added}));
    finder.SetState(Finder::eGenericNodeName, false);
    EXPECT_FALSE(finder.CheckGenericNodeName("Rail"));
}

}  // namespace

}  // namespace fbxsdk
