/*
 * Checks which channels a plain, Lambert and Phong material declare and with what defaults, how
 * parameters pass through colours and numbers, how a material's life is tracked, and how materials
 * hang on nodes. The first three tests make their materials in the manager. The last one makes
 * them in the scene, as it goes on to count and find them there after the node has let them go.
 */
#include "fbxsdk/shading/fbxsurfacematerial.h"

#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

using SurfaceMaterialTest = SceneTest;

TEST_F(SurfaceMaterialTest, EachModelDeclaresItsChannels) {
    FbxSurfaceMaterial* plain = FbxSurfaceMaterial::Create(mManager, "plain");
    EXPECT_STREQ(plain->ShadingModel.Get(), "Unknown");
    EXPECT_FALSE(plain->MultiLayer.Get());
    // Without a lighting model there is no diffuse channel, and the lookup answers with an invalid
    // property.
    EXPECT_FALSE(plain->RootProperty.Find(FbxSurfaceMaterial::sDiffuse).IsValid());

    FbxSurfaceLambert* lambert = FbxSurfaceLambert::Create(mManager, "lambert");
    EXPECT_STREQ(lambert->ShadingModel.Get(), "Lambert");
    EXPECT_EQ(lambert->Ambient.Get(), FbxDouble3(0.2, 0.2, 0.2));
    EXPECT_EQ(lambert->Diffuse.Get(), FbxDouble3(0.8, 0.8, 0.8));
    EXPECT_EQ(lambert->TransparencyFactor.Get(), 0.0);
    EXPECT_EQ(lambert->VectorDisplacementFactor.Get(), 1.0);
    EXPECT_EQ(lambert->Bump, lambert->RootProperty.Find("Bump"));
    EXPECT_FALSE(lambert->RootProperty.Find(FbxSurfaceMaterial::sShininess).IsValid());

    FbxSurfacePhong* phong = FbxSurfacePhong::Create(mManager, "phong");
    EXPECT_STREQ(phong->ShadingModel.Get(), "Phong");
    EXPECT_EQ(phong->Shininess.Get(), 20.0);
    EXPECT_EQ(phong->Diffuse.Get(), FbxDouble3(0.8, 0.8, 0.8));
    // The model's name counts as a default and not as a change, although it differs from the
    // "Unknown" of a plain material.
    EXPECT_FALSE(phong->ShadingModel.Modified());
    EXPECT_STREQ(phong->GetNameWithNameSpacePrefix(), "Material::phong");
}

TEST_F(SurfaceMaterialTest, ParametersConvertToThePropertysType) {
    FbxSurfacePhong* phong = FbxSurfacePhong::Create(mManager, "phong");
    EXPECT_TRUE(phong->SetColorParameter(phong->Diffuse, FbxColor(0.1, 0.2, 0.3)));
    // The alpha starts at 0.5 because the property has three parts: reading it must fill red,
    // green and blue and leave the alpha as it was.
    FbxColor color(0.0, 0.0, 0.0, 0.5);
    EXPECT_TRUE(phong->GetColorParameter(phong->Diffuse, color));
    EXPECT_EQ(color, FbxColor(0.1, 0.2, 0.3, 0.5));
    double value = 0.0;
    EXPECT_TRUE(phong->GetDoubleParameter(phong->Shininess, value));
    EXPECT_EQ(value, 20.0);
}

TEST_F(SurfaceMaterialTest, KnowsWhichMaterialsLive) {
    FbxSurfaceMaterial* material = FbxSurfacePhong::Create(mManager, "phong");
    // The bare address is kept since the object may not be touched after Destroy; IsAlive has to
    // answer from the address alone.
    const void* address = material;
    EXPECT_TRUE(FbxSurfaceMaterial::IsAlive(address));
    material->Destroy();
    EXPECT_FALSE(FbxSurfaceMaterial::IsAlive(address));
    EXPECT_FALSE(FbxSurfaceMaterial::IsAlive(nullptr));
}

TEST_F(SurfaceMaterialTest, HangsOnNodesInOrder) {
    FbxNode* node = NewNode("body", mScene->GetRootNode());
    FbxSurfaceMaterial* skin = FbxSurfacePhong::Create(mScene, "skin");
    FbxSurfaceMaterial* cloth = FbxSurfaceLambert::Create(mScene, "cloth");
    EXPECT_EQ(node->AddMaterial(skin), 0);
    EXPECT_EQ(node->AddMaterial(cloth), 1);
    EXPECT_EQ(node->GetMaterialIndex("cloth"), 1);
    // Names are matched with their case, and a miss gives -1.
    EXPECT_EQ(node->GetMaterialIndex("Cloth"), -1);
    EXPECT_EQ(node->GetMaterial(2), nullptr);
    EXPECT_TRUE(node->RemoveMaterial(skin));
    EXPECT_FALSE(node->RemoveMaterial(skin));
    // With skin gone from slot 0, cloth moves down from slot 1.
    EXPECT_EQ(node->GetMaterial(0), cloth);
    node->RemoveAllMaterials();
    EXPECT_EQ(node->GetMaterialCount(), 0);

    // Taking materials off a node doesn't destroy them, so the scene still has both, in the order
    // of their making.
    EXPECT_EQ(mScene->GetMaterialCount(), 2);
    EXPECT_EQ(mScene->GetMaterial("cloth"), cloth);
    FbxArray<FbxSurfaceMaterial*> materials;
    mScene->FillMaterialArray(materials);
    ASSERT_EQ(materials.GetCount(), 2);
    EXPECT_EQ(materials[0], skin);
}

}  // namespace
}  // namespace fbxsdk
