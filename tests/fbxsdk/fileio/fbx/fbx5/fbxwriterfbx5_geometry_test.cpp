/*
 * Checks the text written for meshes, NURBS and patches, with their materials, UVs, normals,
 * textures, skin clusters and shapes. The fixture puts each geometry on a body node, because the
 * writer needs both: material assignments refer to the node's materials. Most cases start from a
 * small square, add layer elements or deformers with indirect, missing or empty data, and look for
 * the resulting records. Deformers are written ahead of the geometry, so their cases compare the
 * text before GeometryVersion.
 */
#include "fbxsdk/geometry/fbxgeometry.h"

#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5writertest.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;

class FbxWriterFbx5GeometryTest : public Fbx5WriterTest {
protected:
    // Replaces the body node on every call. Write a geometry before making the next one, or it
    // will be paired with the wrong node.
    template <class T>
    T* NewGeometry() {
        T* geometry = T::Create(mScene, "");
        mBody = NewNode("Body", mScene->GetRootNode());
        mBody->SetNodeAttribute(geometry);
        return geometry;
    }
    // A square of two triangles.
    FbxMesh* NewSquare() {
        auto* mesh = NewGeometry<FbxMesh>();
        mesh->InitControlPoints(4);
        for (int i = 0; i < 4; ++i)
            mesh->SetControlPointAt(FbxVector4(i % 2, i / 2, 0), i);
        // The complement marks the last corner of a polygon: ~2 is -3, so the list holds the
        // triangles 0,1,2 and 1,3,2. The written PolygonVertexIndex uses the same coding.
        constexpr int kCorners[] = {0, 1, ~2, 1, 3, ~2};
        mesh->AddPolygons(kCorners, 6);
        return mesh;
    }
    // Pairs the mesh with the current body node, so it must be the geometry made last.
    std::string WriteMesh(FbxMesh& mesh) {
        return WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteMesh(mesh, *mBody); });
    }

    FbxNode* mBody = nullptr;
};

TEST_F(FbxWriterFbx5GeometryTest, WritesAMeshAsSingleValues) {
    FbxMesh* mesh = NewSquare();
    // Both polygons are in group 4, and the expected text has no PolygonGroup record. Groups that
    // differ are listed, as the next case shows.
    mesh->SetPolygonGroup(0, 4);
    mesh->SetPolygonGroup(1, 4);
    EXPECT_EQ(WriteMesh(*mesh),
              "GeometryVersion:123\n"
              "Vertices:0,0,0,1,0,0,0,1,0,1,1,0\n"
              "MaterialAssignation:\"AllSame\"\n"
              "Materials:0\n"
              "PolygonVertexIndex:0,1,-3,1,3,-3\n"
              "GeometryUVInfo:{\n"
              "Version:240\n"
              "MappingInformationType:\"NoMappingInformation\"\n"
              "}\n");
    // A mesh that has lost its data writes nothing at all, not a block with empty lists.
    mesh->Reset();
    EXPECT_EQ(WriteMesh(*mesh), "");
}

TEST_F(FbxWriterFbx5GeometryTest, LeavesOutTheDataOfAPolygonWithoutCorners) {
    auto* mesh = NewGeometry<FbxMesh>();
    mesh->InitControlPoints(4);
    // The middle polygon has no corners. The end of a polygon is marked on its last corner, so
    // this one can't appear in the index list, and a leftover material or group of it would shift
    // the data of the polygon after it.
    for (const auto& corners : {std::vector{0, 1, 2}, {}, {1, 3, 2}}) {
        mesh->BeginPolygon();
        for (const int corner : corners)
            mesh->AddPolygon(corner);
        mesh->EndPolygon();
    }
    // Distinct groups show which entry was dropped. Removing the last one instead of the middle
    // one would also give materials 0,1, but groups 0,1 rather than 0,2.
    for (const int group : {0, 1, 2})
        mesh->SetPolygonGroup(group, group);
    FbxLayerElementMaterial* materials = mesh->CreateElementMaterial();
    materials->SetMappingMode(Element::eByPolygon);
    materials->SetReferenceMode(Element::eIndexToDirect);
    for (const int index : {0, 1, 1}) {
        // Gives the node three materials, so each index used is a valid one.
        mBody->AddMaterial(FbxSurfacePhong::Create(mScene, ""));
        materials->GetIndexArray().Add(index);
    }
    const std::string text = WriteMesh(*mesh);
    EXPECT_NE(text.find("Materials:0,1\nPolygonVertexIndex:0,1,-3,1,3,-3\nPolygonGroup:0,2\n"),
              std::string::npos)
        << text;
}

// Each point or corner gets its own value, whatever the scene stores, and the scene stays as it is.
TEST_F(FbxWriterFbx5GeometryTest, WritesValuesThroughTheirIndices) {
    FbxMesh* mesh = NewSquare();
    FbxLayerElementNormal* normals = mesh->CreateElementNormal();
    normals->SetMappingMode(Element::eByControlPoint);
    normals->SetReferenceMode(Element::eIndexToDirect);
    normals->GetDirectArray().Add(FbxVector4(0, 0, 1));
    normals->GetDirectArray().Add(FbxVector4(0, 1, 0));
    FbxLayerElementUV* uvs = mesh->CreateElementUV("Map");
    uvs->SetMappingMode(Element::eByControlPoint);
    uvs->SetReferenceMode(Element::eIndexToDirect);
    uvs->GetDirectArray().Add(FbxVector2(0.25, 0.5));
    uvs->GetDirectArray().Add(FbxVector2(1, 0));
    // Index 1 selects the second value, so the points get the normals (0,1,0), (0,0,1), (0,1,0),
    // (0,0,1). The UVs alternate likewise, starting with 1,0. Writing the two stored values as
    // they are would give lists too short for four points.
    for (const int index : {1, 0, 1, 0}) {
        normals->GetIndexArray().Add(index);
        uvs->GetIndexArray().Add(index);
    }
    const std::string text = WriteMesh(*mesh);
    EXPECT_NE(text.find("Normals:0,1,0,0,0,1,0,1,0,0,0,1\n"), std::string::npos) << text;
    EXPECT_NE(text.find("MappingInformationType:\"ByVertice\"\nTextureUV:1,0,0.25,0.5,1,0,0.25,0.5\n"),
              std::string::npos)
        << text;
    // Writing must not convert the element in place; the scene may still be used or saved again
    // afterwards.
    EXPECT_EQ(uvs->GetMappingMode(), Element::eByControlPoint);
}

TEST_F(FbxWriterFbx5GeometryTest, GivesEachCornerAUVThatIsThere) {
    FbxMesh* mesh = NewSquare();
    FbxLayerElementUV* uvs = mesh->CreateElementUV("Map");
    uvs->SetMappingMode(Element::eByPolygonVertex);
    uvs->SetReferenceMode(Element::eIndexToDirect);
    uvs->GetDirectArray().Add(FbxVector2(0, 1));
    uvs->GetDirectArray().Add(FbxVector2(1, 0));
    // The mesh has six corners and two UVs, so valid indices are 0 and 1. Here -1 and 2 are out of
    // range and the last two corners have no index. Those four get 0, which turns 1,-1,2,1 into
    // 1,0,0,1,0,0.
    for (const int index : {1, -1, 2, 1})
        uvs->GetIndexArray().Add(index);
    const std::string text = WriteMesh(*mesh);
    EXPECT_NE(text.find("TextureUV:0,1,1,0\nTextureUVVerticeIndex:1,0,0,1,0,0\n"), std::string::npos) << text;
}

// Meshes come with elements in their first layer that nobody filled.
TEST_F(FbxWriterFbx5GeometryTest, PassesOverEmptyElements) {
    FbxMesh* mesh = NewSquare();
    // These three elements stay empty and are made before the filled ones below, so a writer that
    // took the first element of each kind would find no data.
    mesh->CreateElementMaterial();
    mesh->CreateElementVertexColor();
    mesh->CreateElementNormal();
    for (const char* name : {"Red", "Blue"})
        mBody->AddMaterial(FbxSurfacePhong::Create(mScene, name));
    FbxLayerElementMaterial* materials = mesh->CreateElementMaterial();
    materials->SetMappingMode(Element::eByPolygon);
    materials->SetReferenceMode(Element::eIndexToDirect);
    materials->GetIndexArray().Add(1);
    materials->GetIndexArray().Add(0);
    FbxLayerElementVertexColor* colors = mesh->CreateElementVertexColor();
    colors->SetMappingMode(Element::eByControlPoint);
    // The reds are 0, 1, 2 and 3, and the expected text has 0, 1, 1, 1: values above 1 come out as
    // 1.
    for (int i = 0; i < 4; ++i)
        colors->GetDirectArray().Add(FbxColor(i, 0, 0, 1));
    FbxLayerElementNormal* normals = mesh->CreateElementNormal();
    normals->SetMappingMode(Element::eByControlPoint);
    for (int i = 0; i < 4; ++i)
        normals->GetDirectArray().Add(FbxVector4(0, 0, 1));
    // Guards the setup: if the filled materials were in layer 0 themselves, the checks below would
    // pass without any empty element being skipped.
    ASSERT_NE(mesh->GetLayer(0)->GetMaterials(), materials);
    const std::string text = WriteMesh(*mesh);
    EXPECT_NE(text.find("MaterialAssignation:\"ByPolygon\"\nMaterials:1,0\n"), std::string::npos) << text;
    EXPECT_NE(text.find("Colors:0,0,0,1,1,0,0,1,1,0,0,1,1,0,0,1\n"), std::string::npos) << text;
    EXPECT_NE(text.find("Normals:0,0,1,0,0,1,0,0,1,0,0,1\n"), std::string::npos) << text;
}

// A layer of textures has one set of UVs.
TEST_F(FbxWriterFbx5GeometryTest, GivesTexturesWithOtherUVsALayerOfTheirOwn) {
    FbxMesh* mesh = NewSquare();
    FbxLayerElementMaterial* materials = mesh->CreateElementMaterial();
    materials->SetMappingMode(Element::eByPolygon);
    materials->SetReferenceMode(Element::eIndexToDirect);
    for (const char* name : {"Face", "Hand"}) {
        FbxLayerElementUV* uvs = mesh->CreateElementUV(name);
        uvs->SetMappingMode(Element::eByControlPoint);
        // Uses the character code of the first letter as V, so the sets can be told apart in the
        // text: 70 for the F of Face and 72 for the H of Hand.
        for (int i = 0; i < 4; ++i)
            uvs->GetDirectArray().Add(FbxVector2(i, *name));
        // Reads the count before the material is added, so polygon 0 gets material 0 and polygon 1
        // gets material 1.
        materials->GetIndexArray().Add(mBody->GetMaterialCount());
        FbxSurfacePhong* material = FbxSurfacePhong::Create(mScene, name);
        mBody->AddMaterial(material);
        FbxFileTexture* texture = FbxFileTexture::Create(mScene, name);
        // Ties the texture to the UV element of the same name; this is what makes the two textures
        // need different UVs.
        texture->UVSet.Set(name);
        material->Diffuse.ConnectSrcObject(texture);
    }
    const std::string text = WriteMesh(*mesh);
    // Hand covers polygon 1 only, so polygon 0 has -1 here. The Face layer below is the reverse,
    // 0,-1, and each layer carries the UVs of its own texture.
    EXPECT_NE(text.find("TextureMode:6\nTextureIdCount:2\nTextureId:-1,1\nUVMode:3\nUVCount:4\n"
                        "UV:0,72,1,72,2,72,3,72\n"),
              std::string::npos)
        << text;
    EXPECT_NE(text.find("TextureMode:\"ByPolygon\"\nTextureId:0,-1\n"), std::string::npos) << text;
    EXPECT_NE(text.find("TextureUV:0,70,1,70,2,70,3,70\n"), std::string::npos) << text;
}

TEST_F(FbxWriterFbx5GeometryTest, WritesClustersWithTheirLink) {
    FbxMesh* mesh = NewSquare();
    FbxSkin* skin = FbxSkin::Create(mScene, "");
    mesh->AddDeformer(skin);
    FbxCluster* cluster = FbxCluster::Create(mScene, "");
    skin->AddCluster(cluster);
    // Has no link, and the expected text has no block for it.
    skin->AddCluster(FbxCluster::Create(mScene, "Nobody's"));
    cluster->SetLink(NewNode("Joint"));
    cluster->SetLinkMode(FbxCluster::eTotal1);
    cluster->AddControlPointIndex(2, 0.5);
    FbxMatrix link;
    // Sets row 0, column 1, so the matrix is not the identity and can be recognized as the second
    // number of TransformLink.
    link.Set(0, 1, 0.5);
    cluster->SetTransformLinkMatrix(link);
    // Both matrices are the same, yet Transform is expected as the identity: it is written
    // relative to the link, not as stored.
    cluster->SetTransformMatrix(link);
    const std::string text = WriteMesh(*mesh);
    EXPECT_EQ(text.substr(0, text.find("GeometryVersion")),
              "Link:\"Joint\" {\n"
              "Mode:\"Total1\"\n"
              "UserData:\"\",\"\"\n"
              "Indexes:2\n"
              "Weights:0.5\n"
              "Transform:1,0,0,0,0,1,0,0,0,0,1,0,0,0,0,1\n"
              "TransformLink:1,0.5,0,0,0,1,0,0,0,0,1,0,0,0,0,1\n"
              "}\n");
}

TEST_F(FbxWriterFbx5GeometryTest, WritesWhatShapesChange) {
    FbxMesh* mesh = NewSquare();
    FbxBlendShape* blendShape = FbxBlendShape::Create(mScene, "");
    mesh->AddDeformer(blendShape);
    for (const char* name : {"Smile", "Still"}) {
        FbxBlendShapeChannel* channel = FbxBlendShapeChannel::Create(mScene, "");
        blendShape->AddBlendShapeChannel(channel);
        FbxShape* shape = FbxShape::Create(mScene, name);
        channel->AddTargetShape(shape);
        shape->InitControlPoints(4);
        for (int i = 0; i < 4; ++i)
            shape->SetControlPointAt(mesh->GetControlPointAt(i), i);
    }
    // Only Smile differs from the mesh, in point 3, which moves from (1,1,0) to (1,1,2). The text
    // holds the difference 0,0,2 and not the position. Still has no difference and is expected
    // with a single zero entry for point 0 instead of empty lists.
    blendShape->GetBlendShapeChannel(0)->GetTargetShape(0)->SetControlPointAt(FbxVector4(1, 1, 2), 3);
    const std::string text = WriteMesh(*mesh);
    EXPECT_EQ(text.substr(0, text.find("GeometryVersion")),
              "Shape:\"Smile\" {\nIndexes:3\nVertices:0,0,2\nNormals:0,0,0\n}\n"
              "Shape:\"Still\" {\nIndexes:0\nVertices:0,0,0\nNormals:0,0,0\n}\n");
}

TEST_F(FbxWriterFbx5GeometryTest, KeepsNormalsOnAStretchedSurface) {
    FbxMesh* mesh = NewSquare();
    FbxBlendShape* blendShape = FbxBlendShape::Create(mScene, "");
    mesh->AddDeformer(blendShape);
    FbxBlendShapeChannel* channel = FbxBlendShapeChannel::Create(mScene, "");
    blendShape->AddBlendShapeChannel(channel);
    FbxShape* shape = FbxShape::Create(mScene, "Bend");
    channel->AddTargetShape(shape);
    shape->InitControlPoints(4);
    // The casts give the list one element type, as a mesh and a shape pointer have no common type
    // to deduce.
    for (FbxGeometryBase* geometry :
         {static_cast<FbxGeometryBase*>(mesh), static_cast<FbxGeometryBase*>(shape)})
        geometry->InitNormals();
    // Only the normals of point 3 are set; the others are expected as zeros, so bringing normals
    // to unit length must leave a zero vector as it is.
    mesh->GetElementNormal()->GetDirectArray().SetAt(3, FbxVector4(0, 0, 1));
    shape->GetElementNormal()->GetDirectArray().SetAt(3, FbxVector4(0.8, 0, 0.6));
    // Squeezes Z to 0.5625, and normals scale by the inverse. The shape's (0.8, 0, 0.6) becomes
    // (0.8, 0, 1.0667), of length 1.3333, and thus (0.6, 0, 0.8). Less the mesh's normal, which
    // stays (0,0,1), that leaves 0.6,0,-0.2. The shape's points were never placed, so points 1 to
    // 3 differ from the mesh and three normals are listed.
    mesh->SetPivot(FbxAMatrix(FbxVector4(), FbxVector4(), FbxVector4(1, 1, 0.5625)));
    const std::string text = WriteMesh(*mesh);
    // The bend is flatter now.
    EXPECT_NE(text.find("\nNormals:0,0,0,0,0,0,0.6,0,-0.2\n"), std::string::npos) << text;
    EXPECT_NE(text.find("\nNormals:0,0,0,0,0,0,0,0,0,0,0,1\n"), std::string::npos) << text;
}

TEST_F(FbxWriterFbx5GeometryTest, WritesSurfaces) {
    auto* nurbs = NewGeometry<FbxNurbs>();
    nurbs->SetOrder(2, 2);
    nurbs->SetStep(3, 4);
    nurbs->InitControlPoints(2, FbxNurbs::eOpen, 2, FbxNurbs::eOpen);
    for (int i = 0; i < 4; ++i)
        nurbs->SetControlPointAt(FbxVector4(i % 2, i / 2, 0, 1), i);
    // The steps 3 and 4 appear twice, in SurfaceDisplay and in Step. Points have four numbers, the
    // weight last. Each knot vector has four entries, two points plus an order of 2, and they are
    // zeros as no case sets them.
    EXPECT_EQ(WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteNurb(*nurbs, *mBody); }),
              "Type:\"Nurb\"\nNurbVersion:100\nSurfaceDisplay:4,3,4\nNurbOrder:2,2\nDimensions:2,2\n"
              "Step:3,4\nForm:\"Open\",\"Open\"\nPoints:0,0,0,1,1,0,0,1,0,1,0,1,1,1,0,1\n"
              "MultiplicityU:1,1\nMultiplicityV:1,1\nKnotVectorU:0,0,0,0\nKnotVectorV:0,0,0,0\n"
              "Materials:0\n");
    // Moves the body to a new node, which is why the NURBS is written first.
    auto* patch = NewGeometry<FbxPatch>();
    patch->InitControlPoints(1, FbxPatch::eBSpline, 2, FbxPatch::eLinear);
    patch->SetClosed(true, false);
    // One by two points give two positions, of three numbers each and without a weight, unlike the
    // NURBS. Closing the first direction only is expected as 1,0.
    EXPECT_EQ(WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WritePatch(*patch, *mBody); }),
              "Type:\"Patch\"\nPatchVersion:100\nSurfaceDisplay:4,0,0\nPatchType:\"BSpline\",\"Linear\"\n"
              "Dimensions:1,2\nStep:0,0\nClosed:1,0\nUCapped:0,0\nVCapped:0,0\nPoints:0,0,0,0,0,0\n"
              "Materials:0\n");
}

}  // namespace

}  // namespace fbxsdk
