// The passes between the layers of geometries and the nodes that use them.
#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

using Element = FbxLayerElement;
using Indices = std::vector<int>;

// Every test starts with one mesh that has one empty layer and no node. The tests choose the order
// in which they fill elements and add nodes, as the passes treat materials stored before a node
// uses the mesh differently from those that a node already has.
class SceneLayersTest : public SceneTest {
protected:
    // The base class has to run first, since the mesh is created in its mScene.
    void SetUp() override {
        SceneTest::SetUp();
        mMesh = FbxMesh::Create(mScene, "mesh");
        mLayer = mMesh->GetLayer(mMesh->CreateLayer());
    }
    // Each call puts the same mesh under one more node, so two calls give two nodes that share the
    // layers and their indices.
    FbxNode* NewUser(const char* name) {
        FbxNode* node = NewNode(name, mScene->GetRootNode());
        node->SetNodeAttribute(mMesh);
        return node;
    }
    // The element is made with the mesh as its owner, but no layer shows it until the test hands
    // it to SetMaterials or SetTextures.
    template <class T>
    T* NewElement(Element::EReferenceMode mode, const Indices& indices) {
        T* element = T::Create(mMesh, "");
        element->SetReferenceMode(mode);
        for (const int index : indices)
            element->GetIndexArray().Add(index);
        return element;
    }
    // Copies the indices into a vector, so that they can be compared with a plain list.
    template <class T>
    static Indices IndicesOf(const T* element) {
        const std::span<const int> indices = element->GetIndexArray().Values();
        return {indices.begin(), indices.end()};
    }

    FbxMesh* mMesh = nullptr;
    FbxLayer* mLayer = nullptr;
};

// The materials are stored while no node uses the mesh, so they have to wait in the element until
// ConnectMaterials finds the nodes.
TEST_F(SceneLayersTest, ConnectsStoredMaterialsToEveryNode) {
    FbxSurfaceMaterial *a = FbxSurfacePhong::Create(mScene, "a"), *b = FbxSurfacePhong::Create(mScene, "b");
    FbxSurfaceMaterial* gone = FbxSurfacePhong::Create(mScene, "gone");
    // In direct mode with stored materials, polygon i uses entry i. The three nines are leftovers
    // that the pass must replace, not follow.
    auto* element = NewElement<FbxLayerElementMaterial>(Element::eDirect, {9, 9, 9});
    for (FbxSurfaceMaterial* material : {a, gone, b})
        element->GetDirectArray().Add(material);
    mLayer->SetMaterials(element);
    // This leaves a gap in the middle of the stored list. The nodes get a and b at places 0 and 1,
    // so entries 0, 1 and 2 become 0, -1 and 1.
    gone->Destroy();
    FbxNode *first = NewUser("first"), *second = NewUser("second");
    mScene->ConnectMaterials();
    for (const FbxNode* node : {first, second})
        EXPECT_EQ(node->GetSrcObjects<FbxSurfaceMaterial>(), (std::vector<FbxSurfaceMaterial*>{a, b}));
    EXPECT_EQ(element->GetReferenceMode(), Element::eIndexToDirect);
    EXPECT_EQ(IndicesOf(element), (Indices{0, -1, 1}));
}

TEST_F(SceneLayersTest, ConnectsStoredMaterialsThatTheFirstNodeHas) {
    FbxSurfaceMaterial *a = FbxSurfacePhong::Create(mScene, "a"), *b = FbxSurfacePhong::Create(mScene, "b");
    auto* element = NewElement<FbxLayerElementMaterial>(Element::eIndexToDirect, {1, 0});
    mLayer->SetMaterials(element);
    for (FbxSurfaceMaterial* material : {a, b})
        element->GetDirectArray().Add(material);
    FbxNode* nodes[] = {NewUser("first"), NewUser("second"), NewUser("third")};
    // The first node already has a and b when the pass runs. They must not be connected again, so
    // it ends with three materials and not five.
    FbxSurfaceMaterial* ofFirst[] = {a, b, FbxSurfacePhong::Create(mScene, "c")};
    for (FbxSurfaceMaterial* material : ofFirst)
        nodes[0]->AddMaterial(material);
    mScene->ConnectMaterials();
    EXPECT_EQ(nodes[0]->GetMaterialCount(), 3);
    for (const FbxNode* node : {nodes[1], nodes[2]})
        EXPECT_EQ(node->GetSrcObjects<FbxSurfaceMaterial>(), (std::vector<FbxSurfaceMaterial*>{a, b}));
    // Both a and b stand at places 0 and 1 in all three nodes, so the shared indices need no
    // change.
    EXPECT_EQ(IndicesOf(element), (Indices{1, 0}));
    // From here on each node has its own.
    nodes[0]->AddMaterial(FbxSurfacePhong::Create(mScene, "d"));
    // The stored list was handed out by the first pass. A second one must not bring c or d to the
    // other nodes.
    mScene->ConnectMaterials();
    EXPECT_EQ(nodes[1]->GetMaterialCount(), 2);
}

TEST_F(SceneLayersTest, TheOtherNodesGetWhatWasStoredThoughTheFirstHasMore) {
    FbxSurfaceMaterial *a = FbxSurfacePhong::Create(mScene, "a"), *b = FbxSurfacePhong::Create(mScene, "b");
    FbxSurfaceMaterial* c = FbxSurfacePhong::Create(mScene, "c");
    using Materials = std::vector<FbxSurfaceMaterial*>;
    auto* element = NewElement<FbxLayerElementMaterial>(Element::eIndexToDirect, {1, 0});
    mLayer->SetMaterials(element);
    element->GetDirectArray().SetValues(Materials{a, b});
    FbxNode *first = NewUser("first"), *bare = NewUser("bare"), *other = NewUser("other");
    first->AddMaterial(a);
    first->AddMaterial(b);
    // Once a node uses the mesh, the array shows the materials of the first node: two here, and
    // three as soon as c is added. What was stored is still a and b.
    EXPECT_EQ(element->GetDirectArray().GetCount(), 2);
    first->AddMaterial(c);
    EXPECT_EQ(element->GetDirectArray().GetCount(), 3);
    // A node with a material of its own gets nothing from the stored list, unlike the bare one.
    other->AddMaterial(c);
    mScene->ConnectMaterials();
    EXPECT_EQ(first->GetSrcObjects<FbxSurfaceMaterial>(), (Materials{a, b, c}));
    EXPECT_EQ(bare->GetSrcObjects<FbxSurfaceMaterial>(), (Materials{a, b}));
    EXPECT_EQ(other->GetSrcObjects<FbxSurfaceMaterial>(), Materials{c});
    EXPECT_EQ(IndicesOf(element), (Indices{1, 0}));
    // Once.
    bare->RemoveAllMaterials();
    // The stored list is used up, so a node that was emptied on purpose stays empty.
    mScene->ConnectMaterials();
    EXPECT_EQ(bare->GetMaterialCount(), 0);
}

// Such an element sees none of the mesh's nodes.
TEST_F(SceneLayersTest, AnElementOfAnotherOwnerLeadsToTheNodesMaterials) {
    FbxSurfaceMaterial *a = FbxSurfacePhong::Create(mScene, "a"), *b = FbxSurfacePhong::Create(mScene, "b");
    FbxNode* node = NewUser("node");
    // The element has no owner in the first round and a mesh that no node uses in the second.
    for (FbxMesh* owner : {static_cast<FbxMesh*>(nullptr), FbxMesh::Create(mScene, "other")}) {
        // The node still has a and b from the round before, which would hide a pass that connects
        // nothing.
        node->RemoveAllMaterials();
        auto* element = FbxLayerElementMaterial::Create(owner, "");
        element->SetReferenceMode(Element::eIndexToDirect);
        mLayer->SetMaterials(element);
        mMesh->AM(a, 0, nullptr, true);
        mMesh->AM(b, 0, nullptr, true);
        element->GetIndexArray().SetValues(Indices{0, 1, 0});
        // The second pass must find nothing left to do: no material connected twice, and no index
        // moved again.
        for (int saves = 0; saves < 2; ++saves) {
            mScene->ConnectMaterials();
            EXPECT_EQ(node->GetSrcObjects<FbxSurfaceMaterial>(), (std::vector<FbxSurfaceMaterial*>{a, b}));
            EXPECT_EQ(IndicesOf(element), (Indices{0, 1, 0}));
        }
        EXPECT_EQ(element->GetOwner(), owner);
        // The layer lets go of the element before it ends, so that no pointer to it stays behind.
        mLayer->SetMaterials(nullptr);
        element->Destroy();
    }
}

// The node gets the lists of both layers one after the other, a to d. The indices of the second
// layer move up by the two materials of the first: 1 and 0 become 3 and 2.
TEST_F(SceneLayersTest, EachLayerKeepsTheMaterialsThatItStored) {
    FbxNode* node = NewUser("node");
    std::vector<FbxLayerElementMaterial*> elements;
    for (FbxLayer* layer : {mLayer, mMesh->GetLayer(mMesh->CreateLayer())}) {
        elements.push_back(NewElement<FbxLayerElementMaterial>(Element::eIndexToDirect, {1, 0}));
        layer->SetMaterials(elements.back());
    }
    std::vector<FbxSurfaceMaterial*> materials;
    for (const char* name : {"a", "b", "c", "d"})
        materials.push_back(FbxSurfacePhong::Create(mScene, name));
    // Layer 0 stores a and b, and layer 1 stores c and d.
    for (std::size_t i : {0, 1})
        elements[i]->GetDirectArray().SetValues(std::span(materials).subspan(2 * i, 2));
    mScene->ConnectMaterials();
    EXPECT_EQ(node->GetSrcObjects<FbxSurfaceMaterial>(), materials);
    EXPECT_EQ(IndicesOf(elements[0]), (Indices{1, 0}));
    EXPECT_EQ(IndicesOf(elements[1]), (Indices{3, 2}));
}

TEST_F(SceneLayersTest, IndicesWaitForTheMaterialsThatAnotherLayerStored) {
    std::vector<FbxLayerElementMaterial*> elements;
    for (FbxLayer* layer : {mLayer, mMesh->GetLayer(mMesh->CreateLayer())}) {
        elements.push_back(NewElement<FbxLayerElementMaterial>(Element::eIndexToDirect, {1, 0}));
        layer->SetMaterials(elements.back());
    }
    // Only the first layer stores materials. The indices of the second are valid just because of
    // them: checked against the node before a and b arrive, they would be out of range and end as
    // -1.
    for (const char* name : {"a", "b"})
        elements[0]->GetDirectArray().Add(FbxSurfacePhong::Create(mScene, name));
    NewUser("node");
    mScene->ConnectMaterials();
    for (const FbxLayerElementMaterial* element : elements)
        EXPECT_EQ(IndicesOf(element), (Indices{1, 0}));
}

// The node gets a, b and c once each, so the stored places 0, 1, 2 and 3 lead to 0, 1, 0 and 2.
TEST_F(SceneLayersTest, AMaterialListedTwiceKeepsItsPolygons) {
    FbxSurfaceMaterial *a = FbxSurfacePhong::Create(mScene, "a"), *b = FbxSurfacePhong::Create(mScene, "b");
    FbxSurfaceMaterial* c = FbxSurfacePhong::Create(mScene, "c");
    FbxNode* node = NewUser("node");
    // Direct mode takes the places in order, which gives 0, 1, 0, 2. The indices 3, 2, 1, 0 go
    // through the same table and give 2, 0, 1, 0, while 7 lies past the end and becomes -1.
    for (const auto& [mode, indices] : {std::pair(Element::eDirect, Indices{}),
                                        std::pair(Element::eIndexToDirect, Indices{3, 2, 1, 0, 7})}) {
        auto* element = NewElement<FbxLayerElementMaterial>(mode, indices);
        node->RemoveAllMaterials();
        mLayer->SetMaterials(element);
        for (FbxSurfaceMaterial* material : {a, b, a, c})
            element->GetDirectArray().Add(material);
        mScene->ConnectMaterials();
        EXPECT_EQ(node->GetSrcObjects<FbxSurfaceMaterial>(), (std::vector<FbxSurfaceMaterial*>{a, b, c}));
        EXPECT_EQ(IndicesOf(element),
                  mode == Element::eDirect ? (Indices{0, 1, 0, 2}) : (Indices{2, 0, 1, 0, -1}));
        // Place 2 held the second a before the pass. Now the array shows the list of the node,
        // where c stands there.
        EXPECT_EQ(element->GetDirectArray().GetAt(2), c);
    }
}

TEST_F(SceneLayersTest, FilledIndicesCountWithoutAReferenceMode) {
    FbxNode* node = NewUser("node");
    for (const char* name : {"a", "b", "c"})
        node->AddMaterial(FbxSurfacePhong::Create(mScene, name));
    // The mode says direct, but nothing is stored in the element, so the filled indices are taken
    // as places in the node's list. Only the mode is put right.
    auto* element = NewElement<FbxLayerElementMaterial>(Element::eDirect, {1, 1, 2});
    mLayer->SetMaterials(element);
    mScene->ConnectMaterials();
    EXPECT_EQ(element->GetReferenceMode(), Element::eIndexToDirect);
    EXPECT_EQ(IndicesOf(element), (Indices{1, 1, 2}));
}

// The array keeps showing what the node had when somebody looked at it.
TEST_F(SceneLayersTest, AMaterialAddedAfterALookKeepsItsPolygons) {
    FbxSurfaceMaterial *a = FbxSurfacePhong::Create(mScene, "a"), *b = FbxSurfacePhong::Create(mScene, "b");
    FbxNode* node = NewUser("node");
    node->AddMaterial(a);
    auto* element = NewElement<FbxLayerElementMaterial>(Element::eIndexToDirect, {0, 1, 2});
    mLayer->SetMaterials(element);
    // This look happens while the node has one material. Indices 1 and 2 must not be judged by
    // that count, as the node has three when the pass runs.
    EXPECT_EQ(element->GetDirectArray().GetCount(), 1);
    node->AddMaterial(b);
    // The node itself lists a twice. Such a list isn't merged, so index 2 stays 2 and doesn't
    // become 0.
    node->AddMaterial(a);
    mScene->ConnectMaterials();
    EXPECT_EQ(IndicesOf(element), (Indices{0, 1, 2}));
    EXPECT_EQ(node->GetSrcObjects<FbxSurfaceMaterial>(), (std::vector<FbxSurfaceMaterial*>{a, b, a}));
}

TEST_F(SceneLayersTest, PutsAReferenceInThePlaceOfEachAssetMaterial) {
    const FbxString id = FbxString(kAssetPrefix.data(), kAssetPrefix.size()) + "AssetReferenceID";
    FbxNode *first = NewUser("first"), *second = NewUser("second");
    for (const char* name : {"a", "b"}) {
        FbxSurfaceMaterial* material = FbxSurfacePhong::Create(mScene, name);
        // The property with this id is what marks a and b as asset materials. The red one below
        // goes without it and stays a material.
        FbxProperty::Create(material, FbxStringDT, id).Set(FbxString("id of ") + name);
        first->AddMaterial(material);
        second->AddMaterial(material);
    }
    first->AddMaterial(FbxSurfacePhong::Create(mScene, "red"));
    auto* element = NewElement<FbxLayerElementMaterial>(Element::eIndexToDirect, {0, 1, 2, 2});
    mLayer->SetMaterials(element);
    // This element has no owner, yet its layer belongs to the mesh, so its index has to follow the
    // change too.
    auto* loose = FbxLayerElementMaterial::Create(nullptr, "");
    loose->SetReferenceMode(Element::eIndexToDirect);
    loose->GetIndexArray().Add(2);
    mMesh->GetLayer(mMesh->CreateLayer())->SetMaterials(loose);
    mScene->ConnectMaterials();
    EXPECT_EQ(mScene->GetMaterialCount(), 1);
    // With a and b replaced, red moves from place 2 to place 0. Polygons that used a or b have no
    // material left and get -1.
    EXPECT_EQ(IndicesOf(element), (Indices{-1, -1, 0, 0}));
    EXPECT_EQ(IndicesOf(loose), Indices{0});
    loose->SetOwner(mMesh);
    for (const char* name : {"a", "b"}) {
        const FbxObject* reference = first->RootProperty.FindSrcObject(name);
        ASSERT_TRUE(reference);
        EXPECT_EQ(reference->RootProperty.Find(id).Get<FbxString>(), FbxString("id of ") + name);
        // Both nodes used the same material, so they must share one reference instead of getting
        // one each.
        EXPECT_EQ(second->RootProperty.FindSrcObject(name), reference);
    }
}

TEST_F(SceneLayersTest, MovesTexturesBetweenNodeAndLayer) {
    FbxTexture *a = FbxFileTexture::Create(mScene, "a"), *b = FbxFileTexture::Create(mScene, "b");
    FbxNode* node = NewUser("node");
    node->ConnectSrcObject(a);
    node->ConnectSrcObject(b);
    // These indices count the textures of the node, where a is 0 and b is 1. The values 7 and -3
    // fit nothing there.
    auto* indexed = NewElement<FbxLayerElementTexture>(Element::eIndex, {1, 0, 1, 7, -3});
    auto* direct = NewElement<FbxLayerElementTexture>(Element::eDirect, {});
    mLayer->SetTextures(Element::eTextureDiffuse, indexed);
    mLayer->SetTextures(Element::eTextureBump, direct);
    mScene->BuildTextureLayersDirectArray();
    // The direct array is filled in the order of first use, so b comes first and 1, 0, 1 turns
    // into 0, 1, 0.
    EXPECT_EQ(IndicesOf(indexed), (Indices{0, 1, 0, -1, -1}));
    EXPECT_EQ(indexed->GetDirectArray().GetAt(0), b);
    EXPECT_EQ(direct->GetDirectArray().GetCount(), 0);

    // Now the way back: the element still holds a, and ConnectTextures links it to the node again
    // from there.
    node->DisconnectSrcObject(a);
    mScene->ConnectTextures();
    EXPECT_TRUE(node->IsConnectedSrcObject(a));
}

TEST_F(SceneLayersTest, ChecksMaterialIndicesAgainstTheNode) {
    FbxNode* node = NewUser("node");
    node->AddMaterial(FbxSurfacePhong::Create(mScene, "a"));
    node->AddMaterial(FbxSurfacePhong::Create(mScene, "b"));
    // The node has two materials, so 1 and 0 are kept, while 7 and -3 become -1.
    auto* element = NewElement<FbxLayerElementMaterial>(Element::eIndex, {1, 0, 7, -3});
    mLayer->SetMaterials(element);
    mScene->ReindexMaterialConnections();
    EXPECT_EQ(element->GetReferenceMode(), Element::eIndexToDirect);
    EXPECT_EQ(IndicesOf(element), (Indices{1, 0, -1, -1}));
}

// No node uses the mesh here, so there is no material list to check the indices against. They must
// stay as they are instead of turning into -1, and the layer must keep both elements.
TEST_F(SceneLayersTest, KeepsTheElementsOfUnusedGeometries) {
    auto* materials = NewElement<FbxLayerElementMaterial>(Element::eIndexToDirect, {1, 0});
    auto* textures = NewElement<FbxLayerElementTexture>(Element::eDirect, {});
    mLayer->SetMaterials(materials);
    mLayer->SetTextures(Element::eTextureBump, textures);
    mScene->ConnectMaterials();
    mScene->ConnectTextures();
    EXPECT_EQ(mLayer->GetMaterials(), materials);
    EXPECT_EQ(IndicesOf(materials), (Indices{1, 0}));
    EXPECT_EQ(mLayer->GetTextures(Element::eTextureBump), textures);
}

}  // namespace
}  // namespace fbxsdk
