/*
 * Puts elements into layers and checks what the layers, their container and the elements then
 * report. Each test starts with a container of three empty layers; elements are created in a
 * container, set into a slot for their type or texture channel, and looked up again. Much of it is
 * about lifetime: one element can sit in several layers, even of different containers, and the
 * tests clear layers, destroy elements, change owners and copy containers to see which slots still
 * show it. The last tests add materials and textures through the container itself.
 */
#include "fbxsdk/geometry/fbxlayer.h"

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/support/managertest.h"
#include "tests/support/memorystream.h"

namespace fbxsdk {
namespace {

using Element = FbxLayerElement;

class LayerTest : public ManagerTest {
protected:
    void SetUp() override {
        ManagerTest::SetUp();
        mContainer = FbxLayerContainer::Create(mManager, "container");
        for (int i = 0; i < 3; ++i) {
            mContainer->CreateLayer();
        }
    }
    FbxLayer& Layer(int index) { return *mContainer->GetLayer(index); }

    FbxLayerContainer* mContainer = nullptr;
};

TEST_F(LayerTest, CountsLayersByTheirElements) {
    Layer(0).CreateLayerElementOfType(Element::eNormal);
    Layer(2).CreateLayerElementOfType(Element::eNormal);
    Layer(1).CreateLayerElementOfType(Element::eTextureDiffuse, true);
    EXPECT_EQ(mContainer->GetLayer(-1), nullptr);
    EXPECT_EQ(mContainer->GetLayer(3), nullptr);
    // Two counts run side by side here. Normals are in layers 0 and 2, so number 1 among the
    // layers with normals is layer 2, and layer 2 in turn has typed index 1. Layer 1 has none and
    // gives -1.
    EXPECT_EQ(mContainer->GetLayerIndex(1, Element::eNormal), 2);
    EXPECT_EQ(mContainer->GetLayerIndex(2, Element::eNormal), -1);
    EXPECT_EQ(mContainer->GetLayerTypedIndex(2, Element::eNormal), 1);
    EXPECT_EQ(mContainer->GetLayerTypedIndex(1, Element::eNormal), -1);
    EXPECT_EQ(mContainer->GetLayerCount(Element::eNormal, true), 0);
    // The flag asks for a channel's UVs instead of its textures. Layer 1 got diffuse UVs, so it
    // counts with true and not with false.
    EXPECT_EQ(mContainer->GetLayerCount(Element::eTextureDiffuse, true), 1);
    EXPECT_EQ(mContainer->GetLayerCount(Element::eTextureDiffuse, false), 0);
    // Diffuse UVs also answer to eUV, which is why layer 1 is found under this type.
    EXPECT_EQ(mContainer->GetLayerIndex(0, Element::eUV, true), 1);
}

TEST_F(LayerTest, TheDiffuseUVsFillTwoSlots) {
    auto* uvs = FbxLayerElementUV::Create(mContainer, "");
    Layer(0).SetUVs(uvs, Element::eTextureBump);
    EXPECT_EQ(Layer(0).GetLayerElementOfType(Element::eUV), nullptr);
    Layer(0).SetUVs(uvs);
    EXPECT_EQ(Layer(0).GetLayerElementOfType(Element::eUV), uvs);
    // One element in the bump and diffuse channels counts as two sets; its extra place under eUV
    // isn't counted as a third.
    EXPECT_EQ(Layer(0).GetUVSetCount(), 2);
    // No slot still shows it once it has ended.
    Layer(0).Clear();
    for (int type = Element::eNormal; type <= Element::eTextureVectorDisplacement; ++type) {
        EXPECT_EQ(Layer(0).GetLayerElementOfType(Element::EType(type), true), nullptr);
    }
}

TEST_F(LayerTest, MakesAnElementForEveryTypeButUserData) {
    // The loop runs one value past either end of the types: 0 comes before the first, and the last
    // value lies behind eTextureVectorDisplacement.
    for (int type = 0; type <= Element::eTextureVectorDisplacement + 1; ++type) {
        const bool isMade =
            type != 0 && type != Element::eUserData && type <= Element::eTextureVectorDisplacement;
        for (const bool isUV : {false, true}) {
            const FbxLayerElement* made = Layer(0).CreateLayerElementOfType(Element::EType(type), isUV);
            EXPECT_EQ(made != nullptr, isMade) << type;
            EXPECT_EQ(Layer(0).GetLayerElementOfType(Element::EType(type), isUV), made) << type;
        }
    }
}

TEST_F(LayerTest, AnElementThatEndsLeavesAllLayers) {
    auto* normals = FbxLayerElementNormal::Create(mContainer, "");
    Layer(0).SetNormals(normals);
    Layer(2).SetNormals(normals);
    Layer(0).Clear();
    // Clearing layer 0 ends the normals, and an element that ends is taken out of layer 2 as well,
    // which would otherwise point at freed memory.
    EXPECT_EQ(Layer(2).GetNormals(), nullptr);

    auto* textures = FbxLayerElementTexture::Create(mContainer, "");
    Layer(0).SetTextures(Element::eTextureBump, textures);
    Layer(1).SetTextures(Element::eTextureBump, textures);
    EXPECT_EQ(*textures->GetDataType(), FbxMaterialBumpDT);
    textures->Destroy();
    // Textures are counted by the layers they are in. With two places, the first Destroy takes one
    // away and leaves the element usable; the second ends it and empties both slots.
    EXPECT_EQ(Layer(1).GetTextures(Element::eTextureBump), textures);
    textures->Destroy();
    EXPECT_EQ(Layer(0).GetTextures(Element::eTextureBump), nullptr);
    EXPECT_EQ(Layer(1).GetTextures(Element::eTextureBump), nullptr);
}

TEST_F(LayerTest, AnElementThatOutlivesItsLayersHasNoOwner) {
    auto* textures = FbxLayerElementTexture::Create(mContainer, "");
    // One in several layers ends with them, or the leak check complains.
    auto* ended = FbxLayerElementTexture::Create(mContainer, "");
    for (const int layer : {0, 1}) {
        Layer(layer).SetTextures(Element::eTextureBump, textures);
        Layer(layer).SetTextures(Element::eTextureDiffuse, ended);
    }
    FbxLayerContainer* other = FbxLayerContainer::Create(mManager, "other");
    FbxLayer& user = *other->GetLayer(other->CreateLayer());
    user.SetTextures(Element::eTextureBump, textures);
    // Of the three layers that hold textures, two go here, so the element lives on in the other
    // container. The one called ended had just these two and goes with them.
    mContainer->ClearLayers();
    EXPECT_EQ(mContainer->GetLayerCount(), 0);
    user.SetTextures(Element::eTextureBump, nullptr);
    EXPECT_EQ(textures->GetOwner(), nullptr);
    // Leaving its last layer took away the owner but didn't destroy the element, so it has to be
    // ended by hand.
    textures->Destroy();
}

TEST_F(LayerTest, AnElementThatMovesLeavesItsFormerLayers) {
    FbxLayerContainer* other = FbxLayerContainer::Create(mManager, "other");
    FbxLayer& target = other->FirstLayer();
    auto* uvs = FbxLayerElementUV::Create(mContainer, "");
    Layer(0).SetUVs(uvs);
    uvs->SetOwner(other);
    target.SetUVs(uvs);
    // One that still counted its former place wouldn't end with the other container.
    auto* textures = FbxLayerElementTexture::Create(mContainer, "");
    Layer(1).SetTextures(Element::eTextureBump, textures);
    textures->SetOwner(other);
    target.SetTextures(Element::eTextureBump, textures);
    auto* materials = FbxLayerElementMaterial::Create(mContainer, "");
    Layer(0).SetMaterials(materials);
    materials->SetInstance(1);
    EXPECT_EQ(Layer(0).GetMaterials(), materials);
    // A node that uses a second container with these materials doesn't take them from the first.
    target.SetMaterials(materials);
    FbxNode::Create(mManager, "node")->SetNodeAttribute(other);
    EXPECT_EQ(materials->GetOwner(), other);
    EXPECT_EQ(Layer(0).GetMaterials(), materials);
    // The materials belong to the other container by now while layer 0 still shows them, so they
    // are taken out before that container ends.
    Layer(0).SetMaterials(nullptr);

    other->Destroy();
    // Both elements ended with the container they moved to, and the layers of the first one keep
    // no pointer to them.
    EXPECT_EQ(Layer(0).GetUVs(), nullptr);
    EXPECT_EQ(Layer(1).GetTextures(Element::eTextureBump), nullptr);
}

TEST_F(LayerTest, ACopyHasElementsOfItsOwn) {
    auto* textures = FbxLayerElementTexture::Create(mContainer, "skin");
    textures->SetAlpha(0.25);
    Layer(1).SetTextures(Element::eTextureSpecular, textures);
    auto* uvs = static_cast<FbxLayerElementUV*>(Layer(1).CreateLayerElementOfType(Element::eUV));
    uvs->GetDirectArray().Add(FbxVector2(1, 2));
    uvs->SetName("map");
    FbxArray<FbxDataType> types;
    FbxArray<const char*> names;
    types.Add(FbxIntDT);
    names.Add("number");
    Layer(1).SetUserData(FbxLayerElementUserData::Create(mContainer, "own", 3, types, names));

    auto* copy = FbxLayerContainer::Create(mManager, "copy");
    copy->Copy(*mContainer);
    // The original ends before anything is checked, so whatever the copy still shared with it
    // would be gone.
    mContainer->Destroy();
    ASSERT_EQ(copy->GetLayerCount(), 3);
    const FbxLayer& layer = *copy->GetLayer(1);
    EXPECT_EQ(layer.GetTextures(Element::eTextureSpecular)->GetAlpha(), 0.25);
    EXPECT_STREQ(layer.GetUVs()->GetName(), "map");
    EXPECT_EQ(layer.GetLayerElementOfType(Element::eUV), layer.GetUVs());
    EXPECT_EQ(layer.GetUVs()->GetDirectArray().GetAt(0)[1], 2.0);
    EXPECT_EQ(layer.GetUserData()->GetId(), 3);
    EXPECT_STREQ(layer.GetUserData()->GetName(), "own");
    EXPECT_EQ(layer.GetUVs()->GetOwner(), copy);
}

TEST_F(LayerTest, ContentGoesThroughAStream) {
    auto* uvs = static_cast<FbxLayerElementUV*>(Layer(0).CreateLayerElementOfType(Element::eUV));
    uvs->GetDirectArray().Add(FbxVector2(3, 4));
    MemoryStream stream;
    stream.Open(nullptr);
    ASSERT_TRUE(Layer(0).ContentWriteTo(stream));
    // 47 records, two of which hold the same element.
    EXPECT_EQ(stream.mBytes.size(), 47u * 5 + 2 * (4 + 16 + 4 + 12));
    stream.SetPosition(0);
    ASSERT_TRUE(Layer(1).ContentReadFrom(stream));
    EXPECT_EQ(Layer(1).GetUVs()->GetDirectArray().GetAt(0)[0], 3.0);
    EXPECT_EQ(Layer(1).GetUVSetCount(), 1);
}

TEST_F(LayerTest, DirectMaterialsGetIndices) {
    auto* materials = FbxLayerElementMaterial::Create(mContainer, "");
    Layer(1).SetMaterials(materials);
    for (int i = 0; i < 3; ++i) {
        materials->GetDirectArray().Add(FbxSurfacePhong::Create(mManager, "m"));
    }
    // Layer 0 has no materials to convert. Layer 1 succeeds once and then refuses, as its element
    // is no longer direct. The new indices name each material by its own place: 0, 1, 2.
    EXPECT_FALSE(mContainer->ConvertDirectToIndexToDirect(0));
    EXPECT_TRUE(mContainer->ConvertDirectToIndexToDirect(1));
    EXPECT_FALSE(mContainer->ConvertDirectToIndexToDirect(1));
    EXPECT_EQ(materials->GetIndexArray().GetCount(), 3);
    EXPECT_EQ(materials->GetIndexArray().GetAt(2), 2);
}

TEST_F(LayerTest, MaterialsCanBeAddedToTheLayer) {
    auto* scene = NewScene();
    mContainer->SetDocument(scene);
    FbxSurfaceMaterial* first = FbxSurfacePhong::Create(mManager, "first");
    FbxSurfaceMaterial* second = FbxSurfacePhong::Create(mManager, "second");
    EXPECT_EQ(mContainer->AM(first, 0, nullptr, true), 0);
    EXPECT_EQ(mContainer->AM(first, 0, nullptr, true), -1);
    FbxLayerElementMaterial* materials = Layer(0).GetMaterials();
    // Set by hand so that eByPolygon below has to be a change: with a second material in the list,
    // one for the whole geometry no longer fits.
    materials->SetMappingMode(Element::eAllSame);
    EXPECT_EQ(mContainer->AM(second, 0, nullptr, true), 1);
    EXPECT_EQ(materials->GetMappingMode(), Element::eByPolygon);
    EXPECT_EQ(mContainer->GMC(0), 0);
    EXPECT_EQ(mContainer->AM(first, 0), -1);

    // Once a node uses the container, it is asked.
    FbxNode* node = FbxNode::Create(mManager, "node");
    // The node starts without materials, so places begin at 0 again: the second material had place
    // 1 in the layer's list and has place 0 in the node's.
    node->SetNodeAttribute(mContainer);
    EXPECT_EQ(mContainer->AM(second, 0), 0);
    EXPECT_EQ(mContainer->GMI("second", 0), 0);
    EXPECT_EQ(mContainer->GM(0, 0), second);
}

TEST_F(LayerTest, TexturesAreFoundThroughTheirChannel) {
    constexpr auto kBump = FbxLayerElement::eTextureBump;
    FbxFileTexture *first = FbxFileTexture::Create(mManager, "first"),
                   *second = FbxFileTexture::Create(mManager, "second");
    EXPECT_EQ(mContainer->AT(first, 1, kBump), 0);
    EXPECT_EQ(mContainer->AT(second, 1, kBump), 1);
    EXPECT_EQ(mContainer->AT(first, 1, kBump), 0);
    // There is no layer 9, and eNormal is no texture channel. The count is taken beforehand to
    // show that the refused call leaves no new layers behind.
    const int layers = mContainer->GetLayerCount();
    EXPECT_EQ(mContainer->AT(first, 9, FbxLayerElement::eNormal), -1);
    EXPECT_EQ(mContainer->GetLayerCount(), layers);
    EXPECT_EQ(mContainer->GTC(1, kBump), 2);
    EXPECT_EQ(mContainer->GTC(0, kBump), 0);
    EXPECT_EQ(mContainer->GT(1, 1, kBump), second);
    EXPECT_EQ(mContainer->GT(2, 1, kBump), nullptr);
    EXPECT_EQ(mContainer->GTI("second", 1, kBump), 1);
    // One that is gone leaves its entry, but is in nobody's way.
    first->Destroy();
    EXPECT_EQ(mContainer->GT(0, 1, kBump), nullptr);
    EXPECT_EQ(mContainer->GTI("first", 1, kBump), -1);
    FbxScene* scene = NewScene();
    mContainer->SetDocument(scene);
    EXPECT_EQ(second->GetDocument(), scene);
}

TEST_F(LayerTest, StaysInItsDocument) {
    FbxScene* first = NewScene();
    FbxScene* second = NewScene();
    mContainer->SetDocument(first);
    // The second call has no effect, as the container already has a document.
    mContainer->SetDocument(second);
    EXPECT_EQ(mContainer->GetDocument(), first);
}

}  // namespace
}  // namespace fbxsdk
