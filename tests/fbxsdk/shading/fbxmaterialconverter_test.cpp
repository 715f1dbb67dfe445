/*
 * Converts scenes whose meshes assign textures to polygons through layers, and checks that the
 * textures end up on the materials instead. A test builds triangles, gives them material and
 * texture indices, hangs the mesh on one or more nodes and calls Convert. Each different
 * combination of material and texture then has a material of its own, the polygons point to it,
 * and the texture layers are gone. Shown turns the result back into text for comparison. Convert
 * may destroy the materials it replaces, so tests fetch them from the node again afterwards.
 */
#include "fbxsdk/shading/fbxmaterialconverter.h"

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbximplementation.h"
#include "fbxsdk/shading/fbxlayeredtexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

using Element = FbxLayerElement;
using Indices = std::vector<int>;

class MaterialConverterTest : public SceneTest {
protected:
    // All triangles use the same three control points, as only their number matters here. Layer 0
    // must exist before SetMaterials, which puts its element there.
    FbxNode* NewMeshNode(const char* name, int polygonCount,
                         const std::vector<FbxSurfaceMaterial*>& materials) {
        FbxMesh* mesh = FbxMesh::Create(mScene, name);
        mesh->InitControlPoints(3);
        for (int i = 0; i < polygonCount; ++i) {
            mesh->BeginPolygon();
            for (int corner = 0; corner < 3; ++corner)
                mesh->AddPolygon(corner);
            mesh->EndPolygon();
        }
        mesh->CreateLayer();
        return NewNodeOf(name, mesh, materials);
    }
    // Separate from NewMeshNode so that several nodes can share one mesh.
    FbxNode* NewNodeOf(const char* name, FbxMesh* mesh, const std::vector<FbxSurfaceMaterial*>& materials) {
        FbxNode* node = NewNode(name, mScene->GetRootNode());
        node->SetNodeAttribute(mesh);
        for (FbxSurfaceMaterial* material : materials)
            node->AddMaterial(material);
        return node;
    }

    // A single index applies to the whole mesh, while a longer list needs one for each polygon. An
    // index of -1 means that the polygon has nothing.
    template <class T>
    static T* Fill(T* element, const Indices& indices) {
        element->SetMappingMode(indices.size() == 1 ? Element::eAllSame : Element::eByPolygon);
        element->SetReferenceMode(Element::eIndexToDirect);
        for (const int index : indices)
            element->GetIndexArray().Add(index);
        return element;
    }
    // Only indices are set here. They count into the material list of the node, so a shared mesh
    // can show other materials on each of its nodes.
    static void SetMaterials(FbxNode* node, const Indices& indices) {
        FbxMesh* mesh = node->GetMesh();
        mesh->GetLayer(0)->SetMaterials(Fill(FbxLayerElementMaterial::Create(mesh, ""), indices));
    }
    static FbxLayerElementTexture* SetTextures(FbxNode* node, int layer, Element::EType channel,
                                               const std::vector<FbxTexture*>& textures,
                                               const Indices& indices) {
        FbxMesh* mesh = node->GetMesh();
        // Layers are numbered without gaps, so the ones below the wanted layer are created as
        // well.
        while (mesh->GetLayerCount() <= layer)
            mesh->CreateLayer();
        FbxLayerElementTexture* element = Fill(FbxLayerElementTexture::Create(mesh, ""), indices);
        for (FbxTexture* texture : textures)
            element->GetDirectArray().Add(texture);
        mesh->GetLayer(layer)->SetTextures(channel, element);
        // Returned so that a test can still change the blend mode or the mapping.
        return element;
    }

    FbxSurfaceMaterial* NewMaterial(const char* name) { return FbxSurfacePhong::Create(mScene, name); }
    FbxTexture* NewTexture(const char* name) { return FbxFileTexture::Create(mScene, name); }
    // A new one each; returns the first.
    FbxTexture* SetTextureForEachPolygon(FbxNode* node) {
        std::vector<FbxTexture*> textures;
        Indices indices;
        for (int i = 0; i < node->GetMesh()->GetPolygonCount(); ++i) {
            // All have the same name, so tests tell them apart by pointer or only count what comes
            // of them.
            textures.push_back(NewTexture("S"));
            indices.push_back(i);
        }
        SetTextures(node, 0, Element::eTextureDiffuse, textures, indices);
        return textures.front();
    }
    bool Convert() { return FbxMaterialConverter().ConnectTexturesToMaterials(*mScene); }

    // What each polygon shows: "material:texture", with "-" for nothing.
    static std::vector<std::string> Shown(const FbxNode* node) {
        const FbxMesh* mesh = static_cast<const FbxMesh*>(node->GetNodeAttribute());
        const FbxLayerElementMaterial* element = mesh->GetLayer(0)->GetMaterials();
        std::vector<std::string> shown;
        for (const int index : element->GetIndexArray().Values()) {
            // A negative index must not reach GetMaterial. Such a polygon is shown as "-:-".
            const FbxSurfaceMaterial* material = index < 0 ? nullptr : node->GetMaterial(index);
            const FbxObject* texture =
                material ? material->RootProperty.Find("DiffuseColor").GetSrcObject<FbxTexture>() : nullptr;
            shown.push_back((material ? std::string(material->GetName()) : "-") + ":" +
                            (texture ? texture->GetName() : "-"));
        }
        return shown;
    }
};

TEST_F(MaterialConverterTest, GivesEachCombinationAMaterial) {
    // In the second case the pairs are A:T, A:S, A:- and A:T again, so four polygons need three
    // materials. In the fourth, A is used by no polygon and is dropped, while B splits into two.
    // In the fifth, a polygon without a material stays without one although it has a texture.
    const struct {
        const char* name;
        Indices materials, textures;
        std::vector<std::string> shown;
        int materialCount;
    } kCases[] = {
        {"each its own", {0, 1, 0}, {0, 1, 0}, {"A:S", "B:T", "A:S"}, 2},
        {"one material, several textures", {0}, {1, 0, -1, 1}, {"A:T", "A:S", "A:-", "A:T"}, 3},
        {"one texture", {1, 0}, {0}, {"B:S", "A:S"}, 2},
        {"an unused material", {1, 1}, {0, 1}, {"B:S", "B:T"}, 2},
        {"no material", {-1, 0}, {0, 0}, {"-:-", "A:S"}, 1},
        {"too few textures", {0, 0}, {0}, {"A:S", "A:S"}, 1},
    };
    for (const auto& test : kCases) {
        SCOPED_TRACE(test.name);
        // The longer list sets the number of polygons, because a list of one covers them all.
        const int polygonCount = static_cast<int>(std::max(test.materials.size(), test.textures.size()));
        FbxNode* node = NewMeshNode(test.name, polygonCount, {NewMaterial("A"), NewMaterial("B")});
        SetMaterials(node, test.materials);
        SetTextures(node, 0, Element::eTextureDiffuse, {NewTexture("S"), NewTexture("T")}, test.textures);
        // Whoever has looked at the element's materials sees the new ones, too.
        const auto& materials = node->GetMesh()->GetLayer(0)->GetMaterials()->GetDirectArray();
        // The reference is used again after Convert, so the conversion has to refill this array in
        // place. Replacing the element would leave the reference dangling.
        EXPECT_EQ(materials.GetCount(), 2);
        EXPECT_TRUE(Convert());
        EXPECT_EQ(Shown(node), test.shown);
        EXPECT_EQ(node->GetMaterialCount(), test.materialCount);
        EXPECT_EQ(materials.GetCount(), test.materialCount);
        EXPECT_EQ(node->GetMesh()->GetLayerCount(Element::eTextureDiffuse), 0);
        // All cases share one scene. Without this, the next Convert would go through the mesh of
        // this case again.
        node->GetMesh()->Destroy();
        node->Destroy();
    }
}

// Whichever layer a polygon has its texture from.
TEST_F(MaterialConverterTest, EqualCombinationsOfDifferentLayersAreOne) {
    FbxNode* node = NewMeshNode("body", 4, {NewMaterial("A")});
    SetMaterials(node, {0});
    const std::vector<FbxTexture*> textures{NewTexture("S"), NewTexture("T"), NewTexture("U")};
    // Polygons 0 and 1 have their textures from this layer and polygons 2 and 3 from the next.
    // Polygon 2 gets S there, just as polygon 0 does here, so the four polygons need only three
    // materials.
    SetTextures(node, 0, Element::eTextureDiffuse, textures, {0, 1, -1, -1});
    SetTextures(node, 1, Element::eTextureDiffuse, textures, {-1, -1, 0, 2});
    EXPECT_TRUE(Convert());
    EXPECT_EQ(Shown(node), (std::vector<std::string>{"A:S", "A:T", "A:S", "A:U"}));
    EXPECT_EQ(node->GetMaterialCount(), 3);
}

// Places in the nodes' lists take little: the nodes share the new materials, too.
TEST_F(MaterialConverterTest, ManyNodesCanShareAMeshWithManyTextures) {
    // 200 nodes with 200 textures each make 40,000 places in the material lists. One material per
    // place would be far too many, so the scene must end up with 200 in all.
    constexpr int kCount = 200;
    FbxSurfaceMaterial* material = NewMaterial("A");
    FbxNode* node = NewMeshNode("tree", kCount, {material});
    SetMaterials(node, {0});
    SetTextureForEachPolygon(node);
    for (int i = 1; i < kCount; ++i)
        NewNodeOf("tree", node->GetMesh(), {material});
    EXPECT_TRUE(Convert());
    EXPECT_EQ(node->GetMaterialCount(), kCount);
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxSurfaceMaterial>(), kCount);
}

TEST_F(MaterialConverterTest, StacksTheTexturesOfLayers) {
    FbxTexture *low = NewTexture("low"), *high = NewTexture("high"), *top = NewTexture("top");
    FbxNode* node = NewMeshNode("body", 1, {NewMaterial("A")});
    SetMaterials(node, {0});
    // The blend modes of layers are translated to those of layered textures: eAdd becomes
    // eAdditive, and eMaxBlend comes out as eNormal.
    SetTextures(node, 0, Element::eTextureDiffuse, {low}, {0})->SetBlendMode(FbxLayerElementTexture::eAdd);
    SetTextures(node, 1, Element::eTextureDiffuse, {high}, {0})
        ->SetBlendMode(FbxLayerElementTexture::eMaxBlend);
    // A second mesh whose lowest texture is layered already. That one has other users.
    FbxLayeredTexture* old = FbxLayeredTexture::Create(mScene, "old");
    old->ConnectSrcObject(low);
    old->ConnectSrcObject(high);
    old->SetTextureBlendMode(1, FbxLayeredTexture::eScreen);
    FbxNode* other = NewMeshNode("other", 1, {NewMaterial("B")});
    SetMaterials(other, {0});
    SetTextures(other, 0, Element::eTextureDiffuse, {old}, {0});
    SetTextures(other, 1, Element::eTextureDiffuse, {top}, {0});
    EXPECT_TRUE(Convert());

    const auto stacked = [](const FbxNode* node) {
        return node->GetMaterial(0)->RootProperty.Find("DiffuseColor").GetSrcObject<FbxLayeredTexture>();
    };
    const FbxLayeredTexture* layered = stacked(node);
    ASSERT_TRUE(layered);
    EXPECT_STREQ(layered->GetName(), "NewLayeredTexture0");
    // The order is that of the layers, from the lowest up, and blending depends on it.
    EXPECT_EQ(layered->GetSrcObjects<FbxTexture>(), (std::vector<FbxTexture*>{low, high}));
    FbxLayeredTexture::EBlendMode mode;
    EXPECT_TRUE(layered->GetTextureBlendMode(0, mode) && mode == FbxLayeredTexture::eAdditive);
    EXPECT_TRUE(layered->GetTextureBlendMode(1, mode) && mode == FbxLayeredTexture::eNormal);

    ASSERT_TRUE(stacked(other));
    // The inputs of the old layered texture are taken over one by one with their blend modes, and
    // the upper layer follows, so no layered texture is nested in another.
    EXPECT_EQ(stacked(other)->GetSrcObjects<FbxTexture>(), (std::vector<FbxTexture*>{low, high, top}));
    EXPECT_TRUE(stacked(other)->GetTextureBlendMode(1, mode) && mode == FbxLayeredTexture::eScreen);
    // Had "top" been added to the old texture itself, its other users would show it too, and this
    // count would be 3.
    EXPECT_EQ(old->GetSrcObjectCount<FbxTexture>(), 2);
}

TEST_F(MaterialConverterTest, ServesAllNodesOfASharedMesh) {
    FbxNode* first = NewMeshNode("first", 2, {NewMaterial("A")});
    // The two nodes have lists of different length, yet the one index array of the mesh must suit
    // both after the conversion.
    FbxNode* second = NewNodeOf("second", first->GetMesh(), {NewMaterial("B"), NewMaterial("unused")});
    SetMaterials(first, {0});
    SetTextures(first, 0, Element::eTextureDiffuse, {NewTexture("S"), NewTexture("T")}, {0, 1});
    EXPECT_TRUE(Convert());
    EXPECT_EQ(Shown(first), (std::vector<std::string>{"A:S", "A:T"}));
    EXPECT_EQ(Shown(second), (std::vector<std::string>{"B:S", "B:T"}));
    // A and B each with S and with T make four. The unused material is gone, and so are the
    // originals.
    EXPECT_EQ(mScene->GetMaterialCount(), 4);
}

TEST_F(MaterialConverterTest, MakesMaterialsWhereThereAreNone) {
    FbxNode* node = NewMeshNode("body", 1, {});
    FbxTexture* texture = NewTexture("S");
    // The texture also hangs on the node itself. That connection has to go once the material has
    // the texture.
    node->ConnectSrcObject(texture);
    SetTextures(node, 0, Element::eTextureBump, {texture}, {0});
    FbxLayerElementUV* uvs = FbxLayerElementUV::Create(node->GetMesh(), "");
    // The UV set sits in the bump channel of the layer and has no name. The conversion names it
    // "UVSet0", so that the texture can refer to it, and moves it to the default channel.
    node->GetMesh()->GetLayer(0)->SetUVs(uvs, Element::eTextureBump);
    EXPECT_TRUE(Convert());
    ASSERT_EQ(mScene->GetMaterialCount(), 1);
    ASSERT_EQ(node->GetMaterialCount(), 1);
    // The new material is named after the node with "Mat" added.
    EXPECT_STREQ(node->GetMaterial(0)->GetName(), "bodyMat");
    EXPECT_EQ(node->GetMaterial(0)->RootProperty.Find("Bump").GetSrcObject(), texture);
    EXPECT_EQ(node->GetSrcObjectCount<FbxTexture>(), 0);
    EXPECT_EQ(texture->UVSet.Get(), "UVSet0");
    EXPECT_EQ(node->GetMesh()->GetLayer(0)->GetUVs(), uvs);
    EXPECT_FALSE(node->GetMesh()->GetLayer(0)->GetUVs(Element::eTextureBump));
}

// A texture names one UV set.
TEST_F(MaterialConverterTest, CopiesTexturesForFurtherUVSets) {
    FbxTexture *brick = NewTexture("brick"), *dirt = NewTexture("dirt");
    FbxVideo* video = FbxVideo::Create(mScene, "clip");
    brick->ConnectSrcObject(video);
    // Nodes whose mesh has these UV sets with these textures.
    const auto newWall = [&](const std::vector<std::pair<const char*, FbxTexture*>>& layers) {
        FbxNode* node = NewMeshNode("wall", 1, {});
        // The counter is the number of the layer. It is raised only in the last statement of the
        // body, after both calls have used it.
        for (int i = 0; const auto& [set, texture] : layers) {
            SetTextures(node, i, Element::eTextureDiffuse, {texture}, {0});
            node->GetMesh()->GetLayer(i++)->SetUVs(FbxLayerElementUV::Create(node->GetMesh(), set));
        }
        return node;
    };
    // Only for walls with two layers, whose material has a layered texture. The result lists its
    // inputs from the lowest up.
    const auto inputsOf = [](const FbxNode* node) {
        return node->GetMaterial(0)
            ->RootProperty.Find("DiffuseColor")
            .GetSrcObject<FbxTexture>()
            ->GetSrcObjects<FbxTexture>();
    };
    // A mesh with a single UV set leaves no doubt about which one is meant. This wall and the last
    // therefore neither claim the texture for their own set nor need a copy: brick ends up with
    // "map1".
    newWall({{"before", brick}});
    const FbxNode* first = newWall({{"map1", brick}, {"map2", dirt}});
    const FbxNode* second = newWall({{"map1", dirt}, {"map2", brick}});
    const FbxNode* third = newWall({{"map1", dirt}, {"map2", brick}});
    newWall({{"after", brick}});
    EXPECT_TRUE(Convert());

    EXPECT_EQ(inputsOf(first), (std::vector<FbxTexture*>{brick, dirt}));
    EXPECT_EQ(brick->UVSet.Get(), "map1");
    EXPECT_EQ(dirt->UVSet.Get(), "map2");
    // The second wall uses both textures with the opposite sets. The originals already name the
    // sets of the first wall, so changing them would break that one.
    const std::vector<FbxTexture*> copies = inputsOf(second);
    ASSERT_EQ(copies.size(), 2u);
    EXPECT_EQ(copies[0]->UVSet.Get(), "map1");
    EXPECT_EQ(copies[1]->UVSet.Get(), "map2");
    // The copy needs the same video, or it would have no image.
    EXPECT_EQ(copies[1]->GetSrcObject<FbxVideo>(), video);
    // The third wall asks for the same textures and sets as the second, so it shares the copies.
    // Hence four file textures in all: two originals and two copies.
    EXPECT_EQ(inputsOf(third), copies);
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxFileTexture>(), 4);
}

TEST_F(MaterialConverterTest, KeepsWhatHangsOnAMaterial) {
    FbxAnimLayer* layer = NewLayer("take");
    FbxSurfaceMaterial* material = NewMaterial("A");
    FbxProperty colour = material->RootProperty.Find("DiffuseColor");
    // The animation belongs to a property of the material, so it would vanish with the old
    // material if the conversion didn't carry it over.
    FbxAnimCurve* curve = colour.GetCurveNode(layer, true)->CreateCurve("DiffuseColor");
    ASSERT_TRUE(curve);
    curve->KeyModifyBegin();
    curve->KeySet(curve->KeyAdd(FbxTime(0)), FbxTime(0), 0.25f);
    curve->KeyModifyEnd();
    FbxTexture* specular = NewTexture("specular");
    material->RootProperty.Find("SpecularColor").ConnectSrcObject(specular);
    FbxImplementation* implementation = FbxImplementation::Create(mScene, "shader");
    material->AddImplementation(implementation);
    FbxNode* node = NewMeshNode("body", 1, {material});
    SetMaterials(node, {0});
    SetTextures(node, 0, Element::eTextureDiffuse, {NewTexture("S")}, {0});
    EXPECT_TRUE(Convert());

    // The old material has been replaced and destroyed. Its pointer must not be followed any more,
    // so the question goes to a static function.
    EXPECT_FALSE(FbxSurfaceMaterial::IsAlive(material));
    FbxSurfaceMaterial* now = node->GetMaterial(0);
    ASSERT_TRUE(now);
    FbxAnimCurveNode* curves = now->RootProperty.Find("DiffuseColor").GetCurveNode(layer);
    ASSERT_TRUE(curves);
    FbxAnimCurve* kept = curves->GetCurve(0);
    ASSERT_TRUE(kept);
    EXPECT_EQ(kept->KeyGetCount(), 1);
    // Exactly one curve node in the scene means that nothing was left behind by the old material.
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxAnimCurveNode>(), 1);
    EXPECT_EQ(now->RootProperty.Find("SpecularColor").GetSrcObject(), specular);
    EXPECT_EQ(now->GetImplementation(0), implementation);
}

// So many that looking through all of them for each would never end.
TEST_F(MaterialConverterTest, TakesTheTexturesOutOfManyLayers) {
    FbxNode* node = NewMeshNode("body", 1, {NewMaterial("A")});
    SetMaterials(node, {0});
    FbxTexture* texture = NewTexture("S");
    // Only layer 7 has a texture for the polygon, while all the others say -1. If each layer were
    // searched for among all of them, this would take 50,000 * 50,000 = 2.5 billion steps.
    for (int i = 0; i < 50'000; ++i)
        SetTextures(node, i, Element::eTextureDiffuse, {texture}, {i == 7 ? 0 : -1});
    EXPECT_TRUE(Convert());
    EXPECT_EQ(Shown(node), std::vector<std::string>{"A:S"});
    EXPECT_EQ(node->GetMesh()->GetLayerCount(Element::eTextureDiffuse), 0);
}

// Each polygon with a texture of its own below those of all other layers.
TEST_F(MaterialConverterTest, LimitsWhatManyLayersAndPolygonsAskFor) {
    constexpr int kCount = 600;
    FbxNode* node = NewMeshNode("body", kCount, {NewMaterial("A")});
    SetMaterials(node, {0});
    // Stacking everything in full would take 600 layered textures with 600 inputs each, or 360,000
    // connections.
    FbxTexture* first = SetTextureForEachPolygon(node);
    for (int i = 1; i < kCount; ++i)
        SetTextures(node, i, Element::eTextureDiffuse, {first}, {0});
    EXPECT_TRUE(Convert());
    // The converter has to stop making new stacks before half of the polygons have one.
    EXPECT_LT(mScene->GetSrcObjectCount<FbxLayeredTexture>(), kCount / 2);
    // The last polygon falls back to the very first layered texture, so it still shows one instead
    // of nothing.
    EXPECT_EQ(Shown(node).back(), "A:NewLayeredTexture0");
}

TEST_F(MaterialConverterTest, LeavesOutTexturesWithOtherMappings) {
    FbxTexture *brick = NewTexture("brick"), *bump = NewTexture("bump");
    FbxNode* node = NewMeshNode("wall", 2, {NewMaterial("A")});
    node->ConnectSrcObject(brick);
    node->ConnectSrcObject(bump);
    SetMaterials(node, {0});
    SetTextures(node, 0, Element::eTextureDiffuse, {brick}, {0, -1});
    // Without a mapping, the bump element says nothing about which polygon has which texture, so
    // it is not converted.
    SetTextures(node, 0, Element::eTextureBump, {brick, bump}, {0, 1})->SetMappingMode(Element::eNone);
    EXPECT_TRUE(Convert());
    EXPECT_EQ(Shown(node), (std::vector<std::string>{"A:brick", "A:-"}));
    // The brick texture leaves the node because the diffuse channel has put it on a material. The
    // bump texture went nowhere, so removing it here would lose it.
    EXPECT_EQ(node->GetSrcObjects<FbxTexture>(), std::vector<FbxTexture*>{bump});
}

TEST_F(MaterialConverterTest, LeavesMeshesWithOtherMappingsAlone) {
    FbxSurfaceMaterial* material = NewMaterial("A");
    FbxNode* node = NewMeshNode("body", 2, {material});
    // The second polygon asks for material 7, but the node has only one. The mesh can't be
    // converted, so Convert reports failure and must leave both its material and its texture layer
    // as they were.
    SetMaterials(node, {0, 7});
    SetTextures(node, 0, Element::eTextureDiffuse, {NewTexture("S")}, {0});
    EXPECT_FALSE(Convert());
    EXPECT_EQ(node->GetMaterial(0), material);
    EXPECT_EQ(node->GetMesh()->GetLayerCount(Element::eTextureDiffuse), 1);
}

}  // namespace
}  // namespace fbxsdk
