// Polygons, the elements of layer 0 by corner, creases and holes.
#include "fbxsdk/geometry/fbxmesh.h"

#include <limits>
#include <stdexcept>

#include "tests/fbxsdk/geometry/meshtest.h"

namespace fbxsdk {
namespace {

class FbxMeshTest : public MeshTest {};

TEST_F(FbxMeshTest, KeepsPolygonsOneAfterTheOther) {
    // Sizes 3, 4 and 3 make a wrong start offset show up. Corner 99 lies beyond the five control
    // points, and the mesh keeps it as given.
    FbxMesh* mesh = NewMesh(5, {{0, 1, 2}, {0, 2, 3, 4}, {4, 3, 99}});
    EXPECT_EQ(PolygonsOf(mesh), (Polygons{{0, 1, 2}, {0, 2, 3, 4}, {4, 3, 99}}));
    // Polygon 2 starts behind the 3 + 4 corners of the two before it.
    EXPECT_EQ(mesh->GetPolygonVertexIndex(2), 7);
    EXPECT_EQ(mesh->GetPolygonVertexCount(), 10);
    EXPECT_FALSE(mesh->IsTriangleMesh());
    // A polygon or a position just outside its range gives -1 instead of throwing.
    for (const auto& [polygon, position] : {std::pair(-1, 0), {3, 0}, {0, -1}, {0, 3}})
        EXPECT_EQ(mesh->GetPolygonVertex(polygon, position), -1);
    EXPECT_EQ(mesh->GetPolygonSize(3), -1);
    EXPECT_EQ(mesh->GetPolygonGroup(3), -1);
    // The two ends differ: one past the last polygon gives -1, but a negative index throws.
    EXPECT_THROW(mesh->GetPolygonGroup(-1), std::runtime_error);
    FbxMesh* empty = FbxMesh::Create(mManager, "");
    // A corner needs a polygon begun before it. The call throws and, as the count below shows,
    // leaves no corner behind.
    EXPECT_THROW(empty->AddPolygon(0), std::runtime_error);
    EXPECT_EQ(empty->GetPolygonVertexCount(), 0);

    FbxMesh::ControlPointToVerticesMap map;
    mesh->ComputeControlPointToVerticesMap(map);
    EXPECT_EQ(map.GetCount(), 5);
    // The lists hold places in the run of all corners, here 0 1 2, 0 2 3 4, 4 3 99. Control point
    // 2 stands at places 2 and 4.
    EXPECT_EQ(ToVector(*map[2]), (std::vector<int>{2, 4}));
    // Place 9 holds the 99, which is counted with the last control point, next to the real uses at
    // 6 and 7.
    EXPECT_EQ(ToVector(*map[4]), (std::vector<int>{6, 7, 9}));
    EXPECT_EQ(map[5], nullptr);
}

// The quick way has to leave what the calls for single corners leave.
TEST_F(FbxMeshTest, TakesWholeListsOfCorners) {
    constexpr int kLowest = std::numeric_limits<int>::min();
    // A complemented index closes its polygon, so ~3 alone is a polygon of one corner. The lowest
    // int is the complement of the highest, which has to come out unharmed. The list stops at 5
    // without such a mark, and its end closes the last polygon.
    const int corners[] = {0, 1, ~2, ~3, 2, 1, 0, kLowest, 4, 5};
    FbxMesh* mesh = NewMesh(6, {{5, 4, 3}});
    // Called while the mesh has one polygon, so there is an entry for that one before the list
    // arrives.
    mesh->InitMaterialIndices(Element::eByPolygon);
    mesh->AddPolygons(corners, 10);
    EXPECT_EQ(PolygonsOf(mesh),
              (Polygons{{5, 4, 3}, {0, 1, 2}, {3}, {2, 1, 0, std::numeric_limits<int>::max()}, {4, 5}}));
    // Polygon 4 starts at 3 + 3 + 1 + 4 = 11.
    EXPECT_EQ(mesh->GetPolygonVertexIndex(4), 11);
    // The first polygon has the 0 from the setup; the four from the list carry no material and get
    // -1 each, which keeps one entry per polygon.
    EXPECT_EQ(ToVector(mesh->GetLayer(0)->GetMaterials()->GetIndexArray()),
              (std::vector<int>{0, -1, -1, -1, -1}));
    mesh->AddPolygons(corners, 0);
    EXPECT_EQ(mesh->GetPolygonCount(), 5);
}

TEST_F(FbxMeshTest, RecordsMaterialsTexturesAndUVsWhereThereIsRoom) {
    FbxMesh* mesh = NewMesh(4, {});
    // The element comes into being here, but without a mapping by polygon the 5 finds no place in
    // it.
    mesh->BeginPolygon(5);
    FbxLayerElementMaterial* materials = mesh->GetLayer(0)->GetMaterials();
    ASSERT_TRUE(materials);
    EXPECT_EQ(ToVector(materials->GetIndexArray()), std::vector<int>());
    // The UV index 7 is dropped in the same way, as no UV indices have been set up yet.
    mesh->AddPolygon(0, 7);
    EXPECT_EQ(mesh->GetTextureUVIndex(0, 0), -1);
    mesh->InitMaterialIndices(Element::eByPolygon);
    mesh->InitTextureIndices(Element::eByPolygon, Element::eTextureBump);
    mesh->InitTextureUVIndices(Element::eByPolygonVertex);
    // The array is indexed by element type, so only the bump channel gets a texture other than 0.
    int textures[31] = {};
    textures[Element::eTextureBump] = 3;
    mesh->BeginPolygonExt(2, textures);
    mesh->BeginPolygon(-1);
    mesh->AddPolygon(1, 9);
    // Polygon 0 got its 0 when the indices were set up, the next two what they were begun with.
    // Here -1 is stored like any other index, whereas the texture indices below gain nothing from
    // a polygon begun without a texture.
    EXPECT_EQ(ToVector(materials->GetIndexArray()), (std::vector<int>{0, 2, -1}));
    FbxLayerElementArrayTemplate<int>* indices;
    ASSERT_TRUE(mesh->GetTextureIndices(&indices, Element::eTextureBump));
    EXPECT_EQ(ToVector(*indices), (std::vector<int>{0, 3}));
    EXPECT_EQ(mesh->GetTextureUVIndex(2, 0), 9);
    mesh->SetTextureUVIndex(0, 0, 4, Element::eTextureDiffuse);
    EXPECT_EQ(mesh->GetTextureUVIndex(0, 0), 4);

    // This makes room for two UVs, so the one added next gets index 2. The bump UVs share a layer
    // with the diffuse ones, hence one UV layer with two channels.
    mesh->InitTextureUV(2, Element::eTextureBump);
    EXPECT_EQ(mesh->AddTextureUV(FbxVector2(1, 2), Element::eTextureBump), 2);
    EXPECT_EQ(mesh->GetTextureUVCount(Element::eTextureBump), 3);
    EXPECT_EQ(mesh->GetUVLayerCount(), 1);
    EXPECT_EQ(ToVector(mesh->GetAllChannelUV(0)),
              (std::vector<Element::EType>{Element::eTextureDiffuse, Element::eTextureBump}));
    // A type that is no texture channel has no place.
    mesh->InitTextureUV(2, Element::eNormal);
    EXPECT_EQ(mesh->GetElementNormalCount(), 0);
}

TEST_F(FbxMeshTest, FindsACornersValueInAnyMapping) {
    FbxMesh* mesh = NewMesh(4, {{0, 1, 2}, {2, 1, 3}});
    std::vector<FbxVector4> values;
    // Each value carries its own index in x, so a result tells which entry was read.
    for (int i = 0; i < 6; ++i)
        values.emplace_back(i, 0, 0);
    auto* normals = AddElement<FbxLayerElementNormal>(mesh, 0, Element::eNormal, Element::eNone, values);
    const auto valueAt = [&](int polygon, int position) {
        // The -1 stays when nothing is found, which lets the check below compare the returned flag
        // with the value.
        FbxVector4 value(-1, 0, 0);
        const bool isMapped =
            mesh->GetPolygonVertexLayerElementValue(normals, polygon, position, value, false);
        EXPECT_EQ(isMapped, value[0] >= 0);
        return value[0];
    };
    // Corner 2 of polygon 1 is control point 3, corner 3 + 2 = 5 of the mesh and part of polygon
    // 1, so each mapping that finds a value finds a different one.
    const std::pair<Element::EMappingMode, double> cases[] = {{Element::eNone, -1},
                                                              {Element::eByControlPoint, 3},
                                                              {Element::eByPolygonVertex, 5},
                                                              {Element::eByPolygon, 1},
                                                              {Element::eAllSame, -1}};
    for (const auto& [mapping, expected] : cases) {
        normals->SetMappingMode(mapping);
        EXPECT_EQ(valueAt(1, 2), expected) << mapping;
    }
    normals->SetReferenceMode(Element::eIndexToDirect);
    normals->SetMappingMode(Element::eByPolygonVertex);
    // Three indices serve six corners: one good, one -1 and one beyond the six values. Corner 0 of
    // polygon 1 is the fourth corner and finds no index at all.
    for (const int index : {4, -1, 99})
        normals->GetIndexArray().Add(index);
    EXPECT_EQ(valueAt(0, 0), 4);
    EXPECT_EQ(valueAt(0, 1), -1);
    EXPECT_EQ(valueAt(0, 2), -1);
    EXPECT_EQ(valueAt(1, 0), -1);
    FbxVector4 value;
    // With true as the last argument an index of -1 counts as success, but one beyond the values
    // still fails.
    EXPECT_TRUE(mesh->GetPolygonVertexLayerElementValue(normals, 0, 1, value, true));
    EXPECT_FALSE(mesh->GetPolygonVertexLayerElementValue(normals, 0, 2, value, true));
}

TEST_F(FbxMeshTest, CreasesAndHolesNeedTheirMapping) {
    FbxMesh* mesh = NewMesh(4, {{0, 1, 2, 3}});
    mesh->BuildMeshEdgeArray();
    // Having edges is not enough; there must be a crease element to hold the value.
    EXPECT_FALSE(mesh->SetEdgeCreaseInfo(2, 0.5));
    // The quad has four edges but the element only three values, so edge 3 is real and yet has no
    // entry. The element sits on layer 1 and still has to be found.
    auto* creases =
        AddElement<FbxLayerElementCrease>(mesh, 1, Element::eEdgeCrease, Element::eByEdge, {0, 0, 0});
    EXPECT_TRUE(mesh->SetEdgeCreaseInfo(2, 0.5));
    EXPECT_EQ(mesh->GetEdgeCreaseInfo(2), 0.5);
    // An edge without a value, and no edge.
    EXPECT_FALSE(mesh->SetEdgeCreaseInfo(3, 0.5));
    EXPECT_EQ(mesh->GetEdgeCreaseInfo(4), 0.0);
    // The stored values are left alone; by polygon they no longer belong to edges, so reading
    // falls back to 0.
    creases->SetMappingMode(Element::eByPolygon);
    EXPECT_EQ(mesh->GetEdgeCreaseInfo(2), 0.0);

    AddElement<FbxLayerElementHole>(mesh, 0, Element::eHole, Element::eByPolygon, {false});
    FbxArray<bool> holes;
    // An empty array throws, while one longer than the single polygon is accepted below.
    EXPECT_THROW(mesh->SetPolyHoleInfoArray(&holes), std::runtime_error);
    holes.Add(true);
    holes.Add(false);
    EXPECT_TRUE(mesh->SetPolyHoleInfoArray(&holes));
    EXPECT_TRUE(mesh->GetPolyHoleInfo(0));
    EXPECT_FALSE(mesh->GetPolyHoleInfo(-1));
}

TEST_F(FbxMeshTest, CopiesEverythingAndResetsToNothing) {
    FbxMesh* mesh = NewCube();
    mesh->BuildMeshEdgeArray();
    mesh->SetMeshPreviewDivisionLevels(-3);
    mesh->SetMeshRenderDivisionLevels(5);
    mesh->SetPreserveBorders(true);
    FbxMesh* copy = FbxMesh::Create(mManager, "copy");
    copy->Copy(*mesh);
    EXPECT_EQ(PolygonsOf(copy), PolygonsOf(mesh));
    EXPECT_EQ(EdgesOf(copy), EdgesOf(mesh));
    EXPECT_EQ(copy->GetControlPointsCount(), 8);
    // The negative level set on the source arrives as 0; the 5 passes unchanged.
    EXPECT_EQ(copy->GetMeshPreviewDivisionLevels(), 0);
    EXPECT_EQ(copy->GetMeshRenderDivisionLevels(), 5);
    EXPECT_TRUE(copy->GetPreserveBorders());
    copy->Reset();
    // None of these counts should be negative, so a sum of 0 means that each is 0.
    EXPECT_EQ(copy->GetPolygonCount() + copy->GetMeshEdgeCount() + copy->GetControlPointsCount() +
                  copy->GetLayerCount(),
              0);
    EXPECT_EQ(copy->GetMeshRenderDivisionLevels(), 0);
}

}  // namespace
}  // namespace fbxsdk
