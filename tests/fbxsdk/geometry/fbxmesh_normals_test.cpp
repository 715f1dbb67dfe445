// Normals and tangents.
#include <cmath>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/geometry/fbxcornernormals.h"
#include "tests/fbxsdk/geometry/meshtest.h"

namespace fbxsdk {
namespace {

class FbxMeshNormalsTest : public MeshTest {
protected:
    // These are the stored values, one for each entry of the element's mapping; CornerNormals has
    // one for each polygon corner whatever the mapping is.
    static std::vector<FbxVector4> NormalsOf(FbxMesh* mesh) {
        return ToVector(mesh->GetElementNormal()->GetDirectArray());
    }
    static std::vector<FbxVector4> CornerNormals(FbxMesh* mesh) {
        FbxArray<FbxVector4> normals;
        EXPECT_TRUE(mesh->GetPolygonVertexNormals(normals));
        return ToVector(normals);
    }
    static void ExpectAll(const std::vector<FbxVector4>& actual, std::size_t count,
                          const FbxVector4& expected) {
        ASSERT_EQ(actual.size(), count);
        for (const FbxVector4& normal : actual)
            ExpectNear(normal, expected);
    }
};

TEST_F(FbxMeshNormalsTest, PointToTheSideThatTheWindingSays) {
    FbxMesh* mesh = NewMesh({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, {{0, 1, 2, 3}});
    ASSERT_TRUE(mesh->GenerateNormals());
    ExpectAll(CornerNormals(mesh), 4, {0, 0, 1, 1});
    // With false as the first argument the normals that are there stay, so asking for clockwise
    // changes nothing until the next call overwrites them.
    ASSERT_TRUE(mesh->GenerateNormals(false, true, true));
    ExpectAll(CornerNormals(mesh), 4, {0, 0, 1, 1});
    ASSERT_TRUE(mesh->GenerateNormals(true, true, true));
    ExpectAll(CornerNormals(mesh), 4, {0, 0, -1, 1});
    EXPECT_FALSE(mesh->CheckIfVertexNormalsCCW());
    EXPECT_FALSE(NewMesh(4, {})->GenerateNormals());
}

TEST_F(FbxMeshNormalsTest, CornersAreHardUnlessSmoothingSaysOtherwise) {
    const double third = 1 / std::sqrt(3.0);
    FbxMesh* cube = NewCube();
    ASSERT_TRUE(cube->GenerateNormals(true, true));
    ASSERT_EQ(NormalsOf(cube).size(), 8U);
    // Three sides meet at point 0, facing -x, -y and -z. Their mean is brought to length 1, which
    // makes each part -1 / sqrt(3).
    ExpectNear(NormalsOf(cube)[0], {-third, -third, -third, 1});
    EXPECT_TRUE(cube->CheckIfVertexNormalsCCW());

    // The corners of the first side are those of its four points, once smoothing reaches them.
    const auto cornersOfFirst = [&] {
        EXPECT_TRUE(cube->GenerateNormals(true));
        const std::vector<FbxVector4> normals = CornerNormals(cube);
        EXPECT_EQ(normals.size(), 24U);
        std::vector<bool> smooth;
        // At a hard corner z is -1, from the normal of this side alone; at a smooth one it is
        // -third, from the mean of the three sides at the point.
        for (int i = 0; i < 4; ++i)
            smooth.push_back(std::abs(normals[std::size_t(i)][2] + third) < 1e-9);
        return smooth;
    };
    using Flags = std::vector<bool>;
    EXPECT_EQ(cornersOfFirst(), Flags({false, false, false, false}));
    // Only the last polygon is smooth, so the first stays hard until an index sends it to entry 5.
    auto* smoothing = AddElement<FbxLayerElementSmoothing>(cube, 0, Element::eSmoothing, Element::eByPolygon,
                                                           {0, 0, 0, 0, 0, 1});
    EXPECT_EQ(cornersOfFirst(), Flags({false, false, false, false}));
    smoothing->SetReferenceMode(Element::eIndexToDirect);
    smoothing->GetIndexArray().Add(5);
    EXPECT_EQ(cornersOfFirst(), Flags({true, true, true, true}));

    // By edge, in the order of the stored edges: the second one is the side from the third corner on.
    smoothing->SetReferenceMode(Element::eDirect);
    smoothing->SetMappingMode(Element::eByEdge);
    // No edges are stored yet, so the value of edge 1 reaches no side and the corners stay hard.
    smoothing->GetDirectArray().SetAt(1, 1);
    EXPECT_EQ(cornersOfFirst(), Flags({false, false, false, false}));
    cube->SetMeshEdgeCount(2);
    cube->GetMeshEdges()[1] = 2;
    // A smooth side makes both its corners smooth, here 2 and 3. They take the mean of all three
    // sides at the point, not just of the two that meet at the edge, which would give a z of about
    // -0.71.
    EXPECT_EQ(cornersOfFirst(), Flags({false, false, true, true}));
}

// An L-shaped floor has a corner that points inwards, and one on a straight edge.
TEST_F(FbxMeshNormalsTest, ABentFloorLooksUpEverywhere) {
    const std::vector<FbxVector4> points{{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {2, 1, 0},
                                         {1, 1, 0}, {1, 2, 0}, {0, 2, 0}};
    // At point 4 the cross product of the two sides next to it points down, and at point 1 it is
    // zero. The direction therefore has to come from the polygon as a whole, not from the single
    // corner.
    const Polygons polygon{{0, 1, 2, 3, 4, 5, 6}};
    for (const bool byControlPoint : {false, true}) {
        for (const bool clockwise : {false, true}) {
            FbxMesh* mesh = NewMesh(points, polygon);
            ASSERT_TRUE(mesh->GenerateNormals(true, byControlPoint, clockwise));
            ExpectAll(CornerNormals(mesh), 7, {0, 0, clockwise ? -1.0 : 1.0, 1});
        }
    }
    // Three points in a line span no area, and point 3 has no polygon: both give a zero normal,
    // and the call still succeeds.
    FbxMesh* line = NewMesh({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {9, 9, 9}}, {{0, 1, 2}});
    ASSERT_TRUE(line->GenerateNormals(true, true));
    ExpectAll(NormalsOf(line), 4, {0, 0, 0, 1});
}

// As many corners as points doesn't mean that they are the same.
TEST_F(FbxMeshNormalsTest, EachCornerGetsItsOwnNormal) {
    // Points 4 and 5 are unused, which makes six points for six corners. Corners 1 and 4 both lie
    // on point 0 but face z and x, so one normal for each point couldn't hold them.
    FbxMesh* mesh =
        NewMesh({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {5, 5, 5}, {6, 6, 6}}, {{2, 0, 1}, {3, 0, 2}});
    ASSERT_TRUE(mesh->GenerateNormals(true));
    EXPECT_EQ(mesh->GetElementNormal()->GetMappingMode(), Element::eByPolygonVertex);
    ExpectNear(CornerNormals(mesh)[1], {0, 0, 1, 1});
    ExpectNear(CornerNormals(mesh)[4], {1, 0, 0, 1});
    FbxMesh* same = NewMesh({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{0, 1, 2}});
    ASSERT_TRUE(same->GenerateNormals(true));
    EXPECT_EQ(same->GetElementNormal()->GetMappingMode(), Element::eByControlPoint);
}

TEST_F(FbxMeshNormalsTest, ABadCornerLeavesTheOldNormals) {
    // -1 lies before the first point and 3 after the last. The single old normal has to be there
    // afterwards, so a failing call must not clear or replace the element.
    for (const int bad : {-1, 3}) {
        FbxMesh* mesh = NewMesh(3, {{0, 1, bad}});
        AddElement<FbxLayerElementNormal>(mesh, 0, Element::eNormal, Element::eByControlPoint, {{7, 7, 7}});
        for (const bool byControlPoint : {false, true})
            EXPECT_FALSE(mesh->GenerateNormals(true, byControlPoint));
        EXPECT_EQ(NormalsOf(mesh).size(), 1U);
        EXPECT_FALSE(mesh->CheckIfVertexNormalsCCW());
    }
}

TEST_F(FbxMeshNormalsTest, ConformsWhereTheReferenceHasEqualNormals) {
    // Many corners on one point, as a file can have them: pairs of equal normals among others.
    Polygons polygons;
    for (int i = 0; i < 20; ++i)
        polygons.push_back({0, 1, 2});
    const auto newFan = [&](auto normalOf) {
        FbxMesh* mesh = NewMesh(3, polygons);
        std::vector<FbxVector4> normals;
        // Corner 3 * i is the one on point 0 in polygon i and takes the given normal; the other
        // corners get values that differ from each other.
        for (int i = 0; i < 60; ++i)
            normals.push_back(i % 3 == 0 ? normalOf(i / 3) : FbxVector4(i, 0, 0));
        AddElement<FbxLayerElementNormal>(mesh, 0, Element::eNormal, Element::eByPolygonVertex, normals);
        return mesh;
    };
    // Two pairs are equal, one of them across the border between two cells of the search.
    FbxMesh* reference = newFan([](int i) {
        if (i == 4 || i == 19) return FbxVector4(0.5, 0.5, 0.5);
        if (i == 7) return FbxVector4(-1.0e-7, 0, 1);
        if (i == 18) return FbxVector4(1.0e-7, 0, 1);
        // Apart from the first, these share one direction and differ in length, which doesn't
        // count as equal: corners 0 and 51 keep their normals.
        return FbxVector4(i, i, 0);
    });
    FbxMesh* mesh = newFan([](int i) { return i < 10 ? FbxVector4(1, 0, 0) : FbxVector4(0, 1, 0); });
    ASSERT_TRUE(mesh->ConformNormalsTo(reference));
    const std::vector<FbxVector4> normals = NormalsOf(mesh);
    const double half = std::sqrt(0.5);
    // Each pair has one corner from the first ten polygons and one from the last ten, so (1, 0, 0)
    // and (0, 1, 0) are averaged to (half, half, 0).
    for (const int conformed : {4, 19, 7, 18})
        ExpectNear(normals[std::size_t(conformed) * 3], {half, half, 0, 1});
    ExpectNear(normals[0], {1, 0, 0, 1});
    ExpectNear(normals[51], {0, 1, 0, 1});

    // The lambda refers to polygons, so this changes the next fan but not the mesh that is there.
    // The counts are the same, but the corners lie on other points, and such a reference is
    // refused.
    polygons.back() = {1, 2, 0};
    EXPECT_FALSE(mesh->ConformNormalsTo(newFan([](int) { return FbxVector4(); })));
    EXPECT_FALSE(mesh->ConformNormalsTo(nullptr));
}

TEST_F(FbxMeshNormalsTest, SomeCornersGetTheNormalsThatAllWouldGet) {
    // A fold between two slopes, a corner that points inwards, a smooth polygon and one in a line.
    FbxMesh* mesh =
        NewMesh({{0, 0, 0}, {1, 0, 1}, {2, 0, 0}, {0, 1, 0}, {1, 1, 1}, {2, 1, 0}, {0.6, 0.5, 0.6}},
                {{0, 1, 4, 3}, {1, 2, 5, 4}, {1, 4, 6}, {0, 6, 3, 4, 1}, {4, 5, 5}});
    AddElement<FbxLayerElementSmoothing>(mesh, 0, Element::eSmoothing, Element::eByPolygon, {0, 1, 0, 0, 0});
    ASSERT_TRUE(mesh->GenerateNormals(true));
    // Corners 2 and 7 lie on point 4 in the first two polygons. Equal normals there mean that the
    // corners belong together, so both ways below have to average them after the move.
    mesh->GetElementNormal()->GetDirectArray().SetAt(2, FbxVector4(0, 0, 1));
    mesh->GetElementNormal()->GetDirectArray().SetAt(7, FbxVector4(0, 0, 1));
    FbxCornerNormals some(*mesh, mesh->GetElementNormal()->GetDirectArray().Values());

    // The expected normals come from the long way: all are made anew and then conformed to the old
    // ones. The short way keeps the polygons and old normals of mesh and takes only the positions
    // from moved.
    FbxMesh* moved = static_cast<FbxMesh*>(mesh->Clone());
    moved->GetControlPoints()[4] = FbxVector4(1, 1, 3);
    ASSERT_TRUE(moved->GenerateNormals(true));
    ASSERT_TRUE(moved->ConformNormalsTo(mesh));
    ASSERT_TRUE(some.HasNormals());
    some.SetPoints(moved->GetControlPoints());
    for (int point = 0; point < mesh->GetControlPointsCount(); ++point) {
        const std::span<const FbxVector4> normals = some.Generate(point);
        for (std::size_t i = 0; i < normals.size(); ++i)
            ExpectNear(normals[i], NormalsOf(moved)[std::size_t(some.GetCorners(point)[i])]);
    }
}

TEST_F(FbxMeshNormalsTest, PointsAroundAMovedOneGetTheNormalsThatAllWouldGet) {
    // The moved point turns its polygons round, also at corners that don't lie beside it. The last point's
    // corners lie on a line.
    FbxMesh* mesh =
        NewMesh({{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {2, 1, 0}, {0, 4, 0}, {9, 0, 0}, {9, 9, 0}, {2, 0, 0}},
                {{0, 1, 2, 3, 4}, {1, 5, 6}, {0, 7, 1, 2}});
    ASSERT_TRUE(mesh->GenerateNormals(true, true));
    std::vector<FbxVector4> normals = NormalsOf(mesh);
    FbxCornerNormals some(*mesh, {});
    mesh->GetControlPoints()[2] = FbxVector4(-8, -8, 1);
    some.SetPoints(mesh->GetControlPoints());
    // Point 2 is in polygons 0 and 2, whose points are all but 5 and 6. These two keep their old
    // normals and still have to match at the end.
    std::vector<int> around;
    some.VisitAround(2, [&](int point) { around.push_back(point); });
    // The object remembers the polygons that it has visited, so a second call for the same point
    // has nothing left to report.
    some.VisitAround(2, [&](int) { ADD_FAILURE() << "a polygon is visited once"; });
    for (const int point : around)
        normals[std::size_t(point)] = some.GenerateForPoint(point);
    ASSERT_TRUE(mesh->GenerateNormals(true, true));
    for (std::size_t point = 0; point < normals.size(); ++point)
        EXPECT_EQ(normals[point], NormalsOf(mesh)[point]) << point;
}

// ---- Tangents

class FbxMeshTangentsTest : public MeshTest {
protected:
    static FbxLayerElementUV* AddUVs(FbxMesh* mesh, const std::vector<FbxVector2>& uvs) {
        FbxLayerElementUV* element = mesh->CreateElementUV("map");
        element->SetMappingMode(Element::eByControlPoint);
        for (const FbxVector2& uv : uvs)
            element->GetDirectArray().Add(uv);
        return element;
    }
    static std::vector<FbxVector4> TangentsOf(FbxMesh* mesh) {
        return ToVector(mesh->GetElementTangent()->GetDirectArray());
    }
};

TEST_F(FbxMeshTangentsTest, FollowTheUVs) {
    const std::vector<FbxVector4> points{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};
    for (const double mirror : {1.0, -1.0}) {
        for (const Polygons& polygons : {Polygons{{0, 1, 2, 3}}, Polygons{{0, 1, 2}, {0, 2, 3}}}) {
            FbxMesh* mesh = NewMesh(points, polygons);
            mesh->GenerateNormals();
            AddUVs(mesh, {{0, 0}, {mirror, 0}, {mirror, 1}, {0, 1}});
            EXPECT_FALSE(mesh->GenerateTangentsData("other"));
            ASSERT_TRUE(mesh->GenerateTangentsData("map"));
            // Mirrored, u falls along x, so the tangent turns to -x and its fourth part to -1. The
            // cross product of normal and tangent, times that part, is +y both ways, which is the
            // binormal.
            for (const FbxVector4& tangent : TangentsOf(mesh))
                ExpectNear(tangent, {mirror, 0, 0, mirror});
            for (const FbxVector4& binormal : ToVector(mesh->GetElementBinormal()->GetDirectArray()))
                ExpectNear(binormal, {0, 1, 0, 1});
        }
    }
}

// Points on a straight side, and a hole that a cut joins to the outline, leave triangles without an area.
TEST_F(FbxMeshTangentsTest, EveryCornerOfAPolygonHasOne) {
    std::vector<FbxVector4> points{{0, 0, 0}, {3, 0, 0}, {6, 0, 0}, {6, 6, 0}, {0, 6, 0},
                                   {2, 2, 0}, {2, 4, 0}, {4, 4, 0}, {4, 2, 0}};
    std::vector<FbxVector2> uvs;
    // The UVs are taken before the points are turned, so u runs along the turned x axis, and that
    // is the tangent expected at every corner.
    for (const FbxVector4& point : points)
        uvs.emplace_back(point[0], point[1]);
    // Turned, they are straight but for rounding.
    const FbxAMatrix turn = FbxAMatrix::FromAngles(FbxVector4(0, 0, 33));
    for (FbxVector4& point : points)
        point = turn.MultT(point);
    // The outline goes from 0 to 4 and back to 0, a cut leads to 5, and the hole goes over 6, 7
    // and 8 back to 5: eleven corners from nine points, with 1 in the middle of a straight side.
    FbxMesh* mesh = NewMesh(points, {{0, 1, 2, 3, 4, 0, 5, 6, 7, 8, 5}});
    mesh->GenerateNormals();
    AddUVs(mesh, uvs);
    ASSERT_TRUE(mesh->GenerateTangentsData("map"));
    ASSERT_EQ(TangentsOf(mesh).size(), 11U);
    for (const FbxVector4& tangent : TangentsOf(mesh))
        ExpectNear(tangent, turn.MultT(FbxVector4(1, 0, 0)));
}

// UVs in other units than the points: the area that they span decides, not its ratio to the points.
TEST_F(FbxMeshTangentsTest, LargeUVsHaveTangentsToo) {
    const double length = std::sqrt(1.09);
    for (const double scale : {1.0, 1e-6, 1e6}) {
        FbxMesh* mesh = NewMesh({{0, 0, 0}, {1, 0, 0.3}, {0, 1, 0}}, {{0, 1, 2}});
        mesh->GenerateNormals();
        AddUVs(mesh, {{0, 0}, {scale, 0}, {0, scale}});
        ASSERT_TRUE(mesh->GenerateTangentsDataForAllUVSets());
        // u grows along the side from point 0 to point 1, (1, 0, 0.3), whose length is sqrt(1.09);
        // the scale of the UVs must not show in the result.
        ExpectNear(TangentsOf(mesh)[0], {1 / length, 0, 0.3 / length, 1});
    }
    FbxMesh* flat = NewMesh({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{0, 1, 2}});
    flat->GenerateNormals();
    // Equal UVs span no area and give no direction: the tangent is zero with 1 as its fourth part,
    // and the call still succeeds.
    AddUVs(flat, {{2, 2}, {2, 2}, {2, 2}});
    ASSERT_TRUE(flat->GenerateTangentsData(0));
    ExpectNear(TangentsOf(flat)[0], {0, 0, 0, 1});
}

TEST_F(FbxMeshTangentsTest, CornersShareOneWhereNormalAndUVAreTheSame) {
    // A strip that is bent by a quarter along the side from 1 to 2, with smooth normals there.
    const auto newStrip = [this](double secondDirection) {
        FbxMesh* mesh = NewMesh({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {1, 0, -1}, {1, 1, -1}},
                                {{0, 1, 2, 3}, {1, 4, 5, 2}});
        mesh->GenerateNormals(true, true);
        // In the second polygon u goes on from 1 to 2, or back to 0 for -1. Its tangent then
        // points the other way, and a mean of the two at the shared side would cancel out.
        AddUVs(mesh, {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {1 + secondDirection, 0}, {1 + secondDirection, 1}});
        return mesh;
    };
    const double half = std::sqrt(0.5);
    FbxMesh* mesh = newStrip(1);
    ASSERT_TRUE(mesh->GenerateTangentsData(0));
    ExpectNear(TangentsOf(mesh)[1], {half, 0, -half, 1});
    ExpectNear(TangentsOf(mesh)[4], {half, 0, -half, 1});
    // Mirrored UVs stay apart unless told otherwise.
    mesh = newStrip(-1);
    ASSERT_TRUE(mesh->GenerateTangentsData(0));
    ExpectNear(TangentsOf(mesh)[1], {half, 0, -half, 1});
    ExpectNear(TangentsOf(mesh)[4], {-half, 0, half, -1});
    // With false the tangents that are there stay; only the next call makes new ones, and then
    // both corners share one in spite of the mirroring.
    ASSERT_TRUE(mesh->GenerateTangentsData(0, false, true));
    EXPECT_EQ(TangentsOf(mesh)[1][3], 1);
    ASSERT_TRUE(mesh->GenerateTangentsData(0, true, true));
    EXPECT_EQ(TangentsOf(mesh)[1], TangentsOf(mesh)[4]);
}

TEST_F(FbxMeshTangentsTest, ListsTheUVsOfAllCorners) {
    FbxMesh* mesh = NewMesh(3, {{0, 1, 2}});
    FbxLayerElementUV* uvs = AddUVs(mesh, {{1, 2}, {3, 4}});
    FbxArray<FbxVector2> values;
    FbxArray<int> unmapped;
    EXPECT_FALSE(mesh->GetPolygonVertexUVs("map", values, &unmapped));
    EXPECT_EQ(values.GetCount(), 0);
    uvs->SetReferenceMode(Element::eIndexToDirect);
    for (const int index : {1, -1, 0})
        uvs->GetIndexArray().Add(index);
    // An index of -1 is no failure: the corner gets (0, 0) and its number goes into the second
    // list.
    ASSERT_TRUE(mesh->GetPolygonVertexUVs("map", values, &unmapped));
    EXPECT_EQ(ToVector(values), (std::vector<FbxVector2>{{3, 4}, {0, 0}, {1, 2}}));
    EXPECT_EQ(ToVector(unmapped), std::vector<int>{1});
    EXPECT_FALSE(mesh->GetPolygonVertexUVs("other", values));
}

}  // namespace
}  // namespace fbxsdk
