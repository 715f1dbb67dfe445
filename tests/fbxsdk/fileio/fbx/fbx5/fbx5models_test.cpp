// Whole models from the FBX 5 writer to the importer. What the records themselves have to look like is tested
// beside each writer and reader.
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxlayeredtexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5filetest.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;

// Sends models through the FBX 5 writer and back through the importer and checks that they still
// mean the same. SetUp makes a node with a small mesh, the tests hang materials, textures,
// deformers or a surface on it, and Reload does the round trip. Besides giving back the copy,
// Reload checks that writing leaves the source scene alone and that the copy writes the very same
// records. The parameter is the writer's mode, ASCII or binary, and Save passes it on.
class Fbx5ModelsTest : public Fbx5FileTest, public testing::WithParamInterface<FbxWriterFbx5::EExportMode> {
protected:
    void SetUp() override {
        // Has to come first, because the scene is used on the next line.
        Fbx5FileTest::SetUp();
        mBody = NewNode("Body", mScene->GetRootNode());
        mMesh = FbxMesh::Create(mScene, "");
        mBody->SetNodeAttribute(mMesh);
        mMesh->InitControlPoints(4);
        // The points are the corners of a unit square: 0 at (0,0), 1 at (1,0), 2 at (0,1) and 3 at
        // (1,1).
        for (int i = 0; i < 4; ++i)
            mMesh->SetControlPointAt(FbxVector4(i % 2, i / 2, 0), i);
        // A complement ends a polygon, so these are two triangles, 0,1,2 and 1,3,2, with a shared
        // edge.
        constexpr int kCorners[] = {0, 1, ~2, 1, 3, ~2};
        mMesh->AddPolygons(kCorners, 6);
    }

    FbxFileTexture* NewTexture(const char* name) {
        FbxFileTexture* texture = FbxFileTexture::Create(mScene, name);
        // The file holds the texture's own name instead of a picture. A test can then read the
        // file behind a reloaded texture and see that it is the right one.
        texture->SetFileName(mFolder.Write(std::string(name) + ".png", name).c_str());
        return texture;
    }
    // Adds to whichever node mBody points to at the moment, and a test may point it to another
    // one. Without a texture the material has its colour alone.
    FbxSurfaceMaterial* AddMaterial(const char* name, const FbxDouble3& color, FbxTexture* texture) {
        FbxSurfacePhong* material = FbxSurfacePhong::Create(mScene, name);
        material->Diffuse.Set(color);
        if (texture) material->Diffuse.ConnectSrcObject(texture);
        mBody->AddMaterial(material);
        return material;
    }

    // The scene after a way through a file. Writing leaves it as it was.
    FbxScene* Reload() {
        // A newer ASCII file of the scene serves as a full description of it, taken before and
        // after the old writer has run. Any change that the writer makes and doesn't take back
        // shows as a difference.
        const std::string before = Saved(mScene, kAsciiFbx, "");
        Save(mScene);
        EXPECT_EQ(Saved(mScene, kAsciiFbx, ""), before);
        // Saved again because the comparison above has written a file since, and Reloaded has to
        // find the old format.
        const std::string records = Save(mScene);
        FbxScene* copy = Reloaded();
        // The records of the copy must match to the last byte, so whatever the importer loses or
        // adds is found even where a test doesn't look for it.
        EXPECT_EQ(Save(copy), records);
        return copy;
    }
    std::string Save(FbxScene* scene) { return SavedOld(scene, GetParam()); }
    FbxMesh* ReloadMesh() {
        FbxNode* body = Reload()->GetRootNode()->FindChild("Body");
        // Null when the node is gone or has something other than a mesh, so callers assert first.
        return body ? body->GetMesh() : nullptr;
    }

    // The node that AddMaterial works on; the scene owns it, as it does the mesh.
    FbxNode* mBody = nullptr;
    FbxMesh* mMesh = nullptr;
};

INSTANTIATE_TEST_SUITE_P(Encodings, Fbx5ModelsTest,
                         testing::Values(FbxWriterFbx5::eASCII, FbxWriterFbx5::eBINARY));

TEST_P(Fbx5ModelsTest, PolygonsKeepTheirMaterialsWithTextures) {
    AddMaterial("Skin", FbxDouble3(1, 0.5, 0.25), NewTexture("Face"));
    AddMaterial("Cloth", FbxDouble3(0, 0, 1), NewTexture("Shirt"));
    FbxLayerElementMaterial* materials = mMesh->CreateElementMaterial();
    materials->SetMappingMode(Element::eByPolygon);
    materials->SetReferenceMode(Element::eIndexToDirect);
    // Polygon 0 uses the second material and polygon 1 the first. In plain order, a reader that
    // ignored the indices would pass as well.
    materials->GetIndexArray().Add(1);
    materials->GetIndexArray().Add(0);
    FbxLayerElementUV* uvs = mMesh->CreateElementUV("Map");
    uvs->SetMappingMode(Element::eByPolygonVertex);
    uvs->SetReferenceMode(Element::eIndexToDirect);
    for (int i = 0; i < 4; ++i)
        uvs->GetDirectArray().Add(FbxVector2(i % 2, i / 2));
    // One entry for each of the six corners, naming the same numbers as the triangles do, so each
    // point has its own position as its UV.
    for (const int index : {0, 1, 2, 1, 3, 2})
        uvs->GetIndexArray().Add(index);

    FbxMesh* mesh = ReloadMesh();
    ASSERT_TRUE(mesh);
    for (const auto& [polygon, name, texture] :
         {std::tuple(0, "Cloth", "Shirt"), std::tuple(1, "Skin", "Face")}) {
        // Looks up the material by the index that came back, since its number may have changed
        // while the polygon's material has not.
        const int index = mesh->GetElementMaterial()->GetIndexArray().GetAt(polygon);
        const FbxSurfaceMaterial* material = mesh->GetNode()->GetMaterial(index);
        ASSERT_TRUE(material);
        EXPECT_STREQ(material->GetName(), name);
        const auto* picture = material->RootProperty.Find("DiffuseColor").GetSrcObject<FbxFileTexture>();
        ASSERT_TRUE(picture);
        EXPECT_STREQ(picture->GetName(), texture);
        EXPECT_EQ(TempFolder::Read(picture->GetFileName()), texture);
    }
    FbxVector2 uv;
    bool unmapped = false;
    // Corner 1 of polygon 1 is entry 3 + 1 = 4 of the indices; that is 3, whose pair is (3 % 2, 3
    // / 2) = (1, 1).
    ASSERT_TRUE(mesh->GetPolygonVertexUV(1, 1, mesh->GetElementUV()->GetName(), uv, unmapped));
    EXPECT_EQ(uv, FbxVector2(1, 1));
}

// Nodes that share a mesh have materials of their own.
TEST_P(Fbx5ModelsTest, EachNodeKeepsItsMaterials) {
    AddMaterial("Skin", FbxDouble3(1, 0.5, 0.25), NewTexture("Face"));
    // From here on AddMaterial works on the second node, which has the same mesh but a different
    // material and no texture.
    mBody = NewNode("Twin", mScene->GetRootNode());
    mBody->SetNodeAttribute(mMesh);
    AddMaterial("Steel", FbxDouble3(0.5, 0.5, 0.5), nullptr);
    FbxScene* copy = Reload();
    for (const auto& [node, material] : {std::pair("Body", "Skin"), std::pair("Twin", "Steel")}) {
        const FbxNode* copied = copy->GetRootNode()->FindChild(node);
        ASSERT_TRUE(copied);
        // Exactly one each: materials gathered by mesh instead of by node would give both nodes
        // two.
        ASSERT_EQ(copied->GetMaterialCount(), 1);
        EXPECT_STREQ(copied->GetMaterial(0)->GetName(), material);
    }
}

TEST_P(Fbx5ModelsTest, LayeredTexturesKeepTheirLayers) {
    FbxLayeredTexture* layered = FbxLayeredTexture::Create(mScene, "");
    // The order of connection is the order of the layers, and the blend modes below go by the same
    // numbers.
    for (const char* name : {"Face", "Dirt", "Scar"})
        layered->ConnectSrcObject(NewTexture(name));
    layered->SetTextureBlendMode(1, FbxLayeredTexture::eModulate);
    layered->SetTextureBlendMode(2, FbxLayeredTexture::eAdditive);
    AddMaterial("Skin", FbxDouble3(1, 1, 1), layered);
    FbxLayerElementMaterial* materials = mMesh->CreateElementMaterial();
    materials->SetMappingMode(Element::eAllSame);
    materials->SetReferenceMode(Element::eIndexToDirect);
    materials->GetIndexArray().Add(0);

    FbxMesh* mesh = ReloadMesh();
    ASSERT_TRUE(mesh);
    const auto* copied =
        mesh->GetNode()->GetMaterial(0)->RootProperty.Find("DiffuseColor").GetSrcObject<FbxLayeredTexture>();
    ASSERT_TRUE(copied);
    ASSERT_EQ(copied->GetSrcObjectCount<FbxTexture>(), 3);
    EXPECT_STREQ(copied->GetSrcObject<FbxTexture>(1)->GetName(), "Dirt");
    // Starts with a mode that neither check expects, so a call that leaves it alone can't pass.
    FbxLayeredTexture::EBlendMode mode = FbxLayeredTexture::eNormal;
    copied->GetTextureBlendMode(1, mode);
    EXPECT_EQ(mode, FbxLayeredTexture::eModulate);
    copied->GetTextureBlendMode(2, mode);
    EXPECT_EQ(mode, FbxLayeredTexture::eAdditive);
}

TEST_P(Fbx5ModelsTest, SkinsAndShapesMoveTheSamePoints) {
    FbxNode* joint = NewNode("Joint", mScene->GetRootNode());
    joint->SetNodeAttribute(FbxNull::Create(mScene, ""));
    FbxSkin* skin = FbxSkin::Create(mScene, "");
    mMesh->AddDeformer(skin);
    FbxCluster* cluster = FbxCluster::Create(mScene, "");
    skin->AddCluster(cluster);
    cluster->SetLink(joint);
    cluster->SetAssociateModel(mBody);
    // A single point with a weight that isn't 1, so that neither the index nor the weight can come
    // back right by default.
    cluster->AddControlPointIndex(3, 0.75);
    FbxMatrix link, place;
    // The link has a shear and a translation, and the mesh's matrix a translation along another
    // axis. Exchanged matrices or a wrong order in the product would therefore show.
    link.Set(0, 1, 0.5);
    link.Set(3, 0, 2);
    place.Set(3, 1, 4);
    cluster->SetTransformLinkMatrix(link);
    cluster->SetTransformMatrix(place);
    cluster->SetTransformParentMatrix(place);
    FbxLayerElementNormal* normals = mMesh->CreateElementNormal();
    normals->SetMappingMode(Element::eByControlPoint);
    for (int i = 0; i < 4; ++i)
        normals->GetDirectArray().Add(FbxVector4(0, 0, 1));
    FbxBlendShape* blendShape = FbxBlendShape::Create(mScene, "");
    mMesh->AddDeformer(blendShape);
    FbxBlendShapeChannel* channel = FbxBlendShapeChannel::Create(mScene, "");
    blendShape->AddBlendShapeChannel(channel);
    // On the way to the other one, for which these files have no place.
    FbxShape* half = FbxShape::Create(mScene, "Half");
    // It is reached at 50 percent, while the other shape gets no number and is the full target.
    channel->AddTargetShape(half, 50);
    half->InitControlPoints(4);
    FbxShape* shape = FbxShape::Create(mScene, "Smile");
    channel->AddTargetShape(shape);
    channel->DeformPercent.Set(40);
    shape->InitControlPoints(4);
    // Only point 2 differs from the mesh: the comparison gives 1 for it, which lifts (0,1,0) to
    // (0,1,1).
    for (int i = 0; i < 4; ++i)
        shape->SetControlPointAt(mMesh->GetControlPointAt(i) + FbxVector4(0, 0, i == 2), i);
    // Fills the normals from the mesh, so that entry 2 exists when the next line replaces it.
    shape->InitNormals(mMesh);
    shape->GetElementNormal()->GetDirectArray().SetAt(2, FbxVector4(0, 1, 0));

    FbxMesh* mesh = ReloadMesh();
    ASSERT_TRUE(mesh && mesh->GetDeformer(0, FbxDeformer::eSkin) &&
                mesh->GetDeformer(0, FbxDeformer::eBlendShape));
    const FbxCluster* copied = static_cast<FbxSkin*>(mesh->GetDeformer(0, FbxDeformer::eSkin))->GetCluster(0);
    ASSERT_TRUE(copied && copied->GetLink());
    EXPECT_STREQ(copied->GetLink()->GetName(), "Joint");
    // The associated model has to be the copied node and not one of the source scene, so it is
    // compared with the owner of the copied mesh.
    EXPECT_EQ(copied->GetAssociateModel(), mesh->GetNode());
    EXPECT_EQ(copied->GetControlPointIndices()[0], 3);
    EXPECT_EQ(copied->GetControlPointWeights()[0], 0.75);
    FbxMatrix matrix;
    EXPECT_EQ(copied->GetTransformLinkMatrix(matrix), link);
    EXPECT_EQ(copied->GetTransformMatrix(matrix), place);
    EXPECT_EQ(copied->GetTransformParentMatrix(matrix), place);
    // First blend shape, first channel, first shape. In the source that was "Half"; after the trip
    // it is "Smile".
    const FbxShape* smile = mesh->GetShape(0, 0, 0);
    ASSERT_TRUE(smile);
    EXPECT_STREQ(smile->GetName(), "Smile");
    EXPECT_EQ(smile->GetBlendShapeChannel()->DeformPercent.Get(), 40);
    EXPECT_EQ(smile->GetControlPointAt(2), FbxVector4(0, 1, 1));
    // The changed normal comes back, and so does its unchanged neighbour, for which the mesh's own
    // serves.
    EXPECT_EQ(smile->GetElementNormal()->GetDirectArray().GetAt(2), FbxVector4(0, 1, 0));
    EXPECT_EQ(smile->GetElementNormal()->GetDirectArray().GetAt(3), FbxVector4(0, 0, 1));
}

// A surface can ask for exchanged directions in files.
TEST_P(Fbx5ModelsTest, SurfacesAreWrittenAsTheyWantToBe) {
    // Takes the place of the mesh that SetUp gave to the node.
    FbxNurbs* nurbs = FbxNurbs::Create(mScene, "");
    mBody->SetNodeAttribute(nurbs);
    AddMaterial("Skin", FbxDouble3(1, 0.5, 0.25), nullptr);
    nurbs->SetOrder(2, 3);
    // Two points along U and three along V, with orders that differ as well, so an exchange can be
    // seen in both numbers.
    nurbs->InitControlPoints(2, FbxNurbs::eOpen, 3, FbxNurbs::eOpen);
    for (int i = 0; i < 6; ++i)
        nurbs->SetControlPointAt(FbxVector4(i % 2, i / 2, 0, 2), i);
    // Gives the U knots a value by which they can be told from those along V.
    std::fill_n(nurbs->GetUKnotVector(), nurbs->GetUKnotCount(), 0.5);
    // Asks the writer to exchange U and V in the file. Reload still checks that the surface in the
    // scene stays as it is.
    nurbs->SetApplyFlipUV(true);

    FbxNode* body = Reload()->GetRootNode()->FindChild("Body");
    ASSERT_TRUE(body && body->GetNurbs());
    EXPECT_EQ(body->GetMaterialCount(), 1);
    const FbxNurbs& copied = *body->GetNurbs();
    // What was V is U now, with three points and order 3, and the knots of 0.5 have moved to V.
    EXPECT_EQ(copied.GetUCount(), 3);
    EXPECT_EQ(copied.GetUOrder(), 3u);
    EXPECT_EQ(copied.GetVKnotVector()[0], 0.5);
    // Points are numbered along U first. The second one along the new U is the second along the
    // old V, number 0 + 1 * 2 = 2, which lies at (2 % 2, 2 / 2) = (0, 1).
    EXPECT_EQ(copied.GetControlPointAt(1), FbxVector4(0, 1, 0));
    EXPECT_EQ(copied.GetControlPointAt(1)[3], 2);
}

}  // namespace

}  // namespace fbxsdk
