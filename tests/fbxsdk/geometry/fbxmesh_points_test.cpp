// What changes a mesh that is there: removing polygons, splitting and merging points.
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "tests/fbxsdk/geometry/meshtest.h"

namespace fbxsdk {
namespace {

class FbxMeshPointsTest : public MeshTest {
protected:
    // Each value is its own index, so a test can tell which old entries are left after a change.
    static std::vector<int> Numbers(int count) {
        std::vector<int> numbers;
        for (int i = 0; i < count; ++i)
            numbers.push_back(i);
        return numbers;
    }
};

TEST_F(FbxMeshPointsTest, ARemovedPolygonTakesItsDataAlong) {
    FbxMesh* mesh = NewMesh(5, {{0, 1, 2}, {2, 1, 3}, {3, 1, 4}});
    mesh->BuildMeshEdgeArray();
    ASSERT_EQ(EdgesOf(mesh), (std::vector<int>{0, 1, 2, 4, 5, 7, 8}));
    const auto add = [&](Element::EType type, Element::EMappingMode mapping, int count) {
        return AddElement<FbxLayerElementPolygonGroup>(mesh, 1, type, mapping, Numbers(count));
    };
    auto* byPolygon = add(Element::ePolygonGroup, Element::eByPolygon, 3);
    auto* byEdge =
        AddElement<FbxLayerElementSmoothing>(mesh, 1, Element::eSmoothing, Element::eByEdge, Numbers(7));
    auto* holes =
        AddElement<FbxLayerElementHole>(mesh, 0, Element::eHole, Element::eByPolygon, {false, true, false});
    std::vector<FbxVector2> corners;
    for (int i = 0; i < 9; ++i)
        corners.emplace_back(i, 0);
    auto* byCorner =
        AddElement<FbxLayerElementUV>(mesh, 0, Element::eTextureBump, Element::eByPolygonVertex, corners);
    auto* byPoint = AddElement<FbxLayerElementCrease>(mesh, 0, Element::eVertexCrease,
                                                      Element::eByControlPoint, {0, 1, 2, 3, 4});

    EXPECT_EQ(mesh->RemovePolygon(3), -1);
    EXPECT_EQ(mesh->RemovePolygon(1), 1);
    EXPECT_EQ(PolygonsOf(mesh), (Polygons{{0, 1, 2}, {3, 1, 4}}));
    // Corners 6 to 8 become 3 to 5, and each element loses what its mapping counts: one polygon,
    // one edge, three corners, but no point.
    EXPECT_EQ(mesh->GetPolygonVertexIndex(1), 3);
    // The edge from 1 to 3 starts at the other polygon now; that from 3 to 2 is gone.
    EXPECT_EQ(EdgesOf(mesh), (std::vector<int>{0, 1, 2, 3, 4, 5}));
    EXPECT_EQ(ToVector(byPolygon->GetDirectArray()), (std::vector<int>{0, 2}));
    // Edge 4, from 3 to 2, is the only one whose value goes. Edge 3 keeps its value though its
    // corner is gone, because the last polygon has a side between 1 and 3 too.
    EXPECT_EQ(ToVector(byEdge->GetDirectArray()), (std::vector<int>{0, 1, 2, 3, 5, 6}));
    EXPECT_EQ(ToVector(holes->GetDirectArray()), (std::vector<bool>{false, false}));
    EXPECT_EQ(byCorner->GetDirectArray().GetCount(), 6);
    EXPECT_EQ(byCorner->GetDirectArray().GetAt(3), FbxVector2(6, 0));
    EXPECT_EQ(byPoint->GetDirectArray().GetCount(), 5);

    mesh->RemovePolygon(0);
    mesh->RemovePolygon(0);
    // Counts aren't negative, so a sum of 0 means that all three are empty.
    EXPECT_EQ(mesh->GetPolygonVertexCount() + mesh->GetMeshEdgeCount() + holes->GetDirectArray().GetCount(),
              0);
}

TEST_F(FbxMeshPointsTest, FindsAndRemovesBadPolygons) {
    // Bad are polygons with fewer than three corners, with a point twice or with a negative point.
    // 99 is more than the nine points allow, but the last polygon doesn't count as bad for that
    // and stays.
    FbxMesh* mesh = NewMesh(9, {{0, 1, 2}, {3, 4}, {5, 6, 5}, {7, 8, -1}, {0, 2, 99}});
    mesh->BuildMeshEdgeArray();
    FbxArray<int> bad;
    EXPECT_TRUE(mesh->GetBadPolyIndices(bad, false));
    EXPECT_EQ(ToVector(bad), (std::vector<int>{1, 2, 3}));
    EXPECT_TRUE(mesh->CheckSamePointTwice());
    EXPECT_EQ(mesh->RemoveBadPolygons(), 3);
    EXPECT_EQ(PolygonsOf(mesh), (Polygons{{0, 1, 2}, {0, 2, 99}}));
    // Corner 3 runs from 0 to 2, the same pair as corner 2, and so has no edge of its own.
    EXPECT_EQ(EdgesOf(mesh), (std::vector<int>{0, 1, 2, 4, 5}));
    EXPECT_FALSE(mesh->CheckSamePointTwice());
    EXPECT_EQ(mesh->RemoveBadPolygons(), 0);
}

TEST_F(FbxMeshPointsTest, SplitPointsMergeBack) {
    FbxMesh* cube = NewCube();
    cube->BuildMeshEdgeArray();
    cube->GenerateNormals();
    auto* uvs =
        AddElement<FbxLayerElementUV>(cube, 0, Element::eTextureDiffuse, Element::eByPolygonVertex, {});
    uvs->SetReferenceMode(Element::eIndexToDirect);
    for (int i = 0; i < 24; ++i) {
        uvs->GetDirectArray().Add(FbxVector2(i, 0));
        // The indices run backwards, so corner i has the UV (23 - i, 0), and reading the direct
        // array without them would be noticed.
        uvs->GetIndexArray().Add(23 - i);
    }
    auto* creases = AddElement<FbxLayerElementCrease>(cube, 1, Element::eVertexCrease,
                                                      Element::eByControlPoint, {0, 1, 2, 3, 4, 5, 6, 7});
    auto* edgeCreases = AddElement<FbxLayerElementCrease>(cube, 1, Element::eEdgeCrease, Element::eByEdge,
                                                          {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11});
    AddElement<FbxLayerElementSmoothing>(cube, 1, Element::eSmoothing, Element::eByEdge, Numbers(12));
    const Polygons before = PolygonsOf(cube);
    const std::vector<int> edgesBefore = EdgesOf(cube);
    const std::vector<int> sidesBefore = EdgesOfSides(cube);
    // The normal, UV and position of each corner are read in a way that doesn't depend on the
    // mapping. Splitting and merging may renumber points and move values, but this list must stay
    // the same.
    const auto cornerValues = [&] {
        std::vector<double> values;
        for (int polygon = 0; polygon < 6; ++polygon) {
            for (int position = 0; position < 4; ++position) {
                FbxVector4 normal;
                FbxVector2 uv;
                EXPECT_TRUE(cube->GetPolygonVertexNormal(polygon, position, normal));
                EXPECT_TRUE(cube->GetPolygonVertexLayerElementValue(uvs, polygon, position, uv, false));
                const FbxVector4 point = cube->GetControlPointAt(cube->GetPolygonVertex(polygon, position));
                values.insert(values.end(),
                              {normal[0], normal[1], normal[2], uv[0], point[0], point[1], point[2]});
            }
        }
        return values;
    };
    const std::vector<double> valuesBefore = cornerValues();

    ASSERT_TRUE(cube->SplitPoints());
    EXPECT_EQ(cube->GetControlPointsCount(), 24);
    // The first corner on a point keeps its number, and later ones get new numbers from 8 on. The
    // first two sides use up the eight points, so the third consists of copies only.
    EXPECT_EQ(PolygonsOf(cube)[0], (std::vector<int>{0, 3, 2, 1}));
    EXPECT_EQ(PolygonsOf(cube)[2], (std::vector<int>{8, 9, 10, 11}));
    EXPECT_EQ(cube->GetElementNormal()->GetMappingMode(), Element::eByControlPoint);
    EXPECT_EQ(cornerValues(), valuesBefore);
    // Each copy has what the original had.
    ASSERT_EQ(creases->GetDirectArray().GetCount(), 24);
    EXPECT_EQ(creases->GetDirectArray().GetAt(10), 5);
    // No two sides share their points any longer, so each of the 24 has its own edge, with the
    // crease of the edge that it came from.
    EXPECT_EQ(cube->GetMeshEdgeCount(), 24);
    const std::vector<int> sides = EdgesOfSides(cube);
    for (std::size_t i = 0; i < 24; ++i)
        EXPECT_EQ(edgeCreases->GetDirectArray().GetAt(sides[i]), sidesBefore[i]);
    EXPECT_EQ(cube->GetElementSmoothingCount(), 0);

    FbxArray<int> mergeList;
    // Merging has to undo the split down to the numbers of points and edges. The creases by point
    // were given their own index as value, so a wrong order would show.
    ASSERT_TRUE(cube->BuildMergeList(mergeList));
    cube->MergePointsForPolygonVerteNormals(mergeList);
    EXPECT_EQ(cube->GetControlPointsCount(), 8);
    EXPECT_EQ(PolygonsOf(cube), before);
    EXPECT_EQ(EdgesOf(cube), edgesBefore);
    EXPECT_EQ(cornerValues(), valuesBefore);
    EXPECT_EQ(ToVector(creases->GetDirectArray()), (std::vector<double>{0, 1, 2, 3, 4, 5, 6, 7}));
    EXPECT_EQ(edgeCreases->GetDirectArray().GetCount(), 12);
}

TEST_F(FbxMeshPointsTest, WhatIsNewAtTheEndHasValuesToo) {
    // A point without a corner, and a side without an edge.
    FbxMesh* mesh = NewMesh(4, {{0, 1, 2}});
    mesh->SetMeshEdgeCount(2);
    // The side from point 2 to point 0 has no edge. The split gives it one as the third, and a new
    // edge starts with the crease 0.
    mesh->GetMeshEdges()[1] = 1;
    auto* creases =
        AddElement<FbxLayerElementCrease>(mesh, 0, Element::eEdgeCrease, Element::eByEdge, {0.5, 0.5});
    const std::vector<FbxVector4> up(3, FbxVector4(0, 0, 1));
    auto* normals =
        AddElement<FbxLayerElementNormal>(mesh, 0, Element::eNormal, Element::eByPolygonVertex, up);
    ASSERT_TRUE(mesh->SplitPoints());
    EXPECT_EQ(normals->GetMappingMode(), Element::eByControlPoint);
    // Point 3 has no corner to take a normal from but still needs an entry once the normals go by
    // control point, so there are four for three corners.
    EXPECT_EQ(normals->GetDirectArray().GetCount(), 4);
    EXPECT_EQ(ToVector(creases->GetDirectArray()), (std::vector<double>{0.5, 0.5, 0}));
}

// A file holds only what is comparable to the mesh.
TEST_F(FbxMeshPointsTest, ShapesAreMappedLikeTheMesh) {
    FbxMesh* cube = NewCube();
    cube->GenerateNormals();
    std::vector<FbxVector2> uvs;
    for (int corner = 0; corner < 24; ++corner)
        uvs.emplace_back(corner, 1);
    AddElement<FbxLayerElementUV>(cube, 0, Element::eTextureDiffuse, Element::eByPolygonVertex, uvs);
    FbxBlendShape* blendShape = FbxBlendShape::Create(mManager, "blend");
    FbxBlendShapeChannel* channel = FbxBlendShapeChannel::Create(mManager, "channel");
    FbxShape* shape = FbxShape::Create(mManager, "shape");
    shape->InitControlPoints(8);
    shape->CopyLayers(cube);
    blendShape->AddBlendShapeChannel(channel);
    channel->AddTargetShape(shape);
    // The shape hangs on the mesh through deformer, channel and target shape, and this is how a
    // change of the mesh gets to it.
    cube->AddDeformer(blendShape);
    // The shape's layers start as copies of the mesh's own, and after each change their mapping
    // and values must still be the same.
    const auto expectSame = [&](Element::EMappingMode mapping) {
        const FbxLayer& ofMesh = *cube->GetLayer(0);
        const FbxLayer& ofShape = *shape->GetLayer(0);
        EXPECT_EQ(ofMesh.GetNormals()->GetMappingMode(), mapping);
        EXPECT_EQ(ofShape.GetNormals()->GetMappingMode(), mapping);
        EXPECT_EQ(ofShape.GetUVs()->GetMappingMode(), mapping);
        EXPECT_TRUE(ofShape.GetNormals()->GetDirectArray().IsEqual(ofMesh.GetNormals()->GetDirectArray()));
        EXPECT_TRUE(ofShape.GetUVs()->GetDirectArray().IsEqual(ofMesh.GetUVs()->GetDirectArray()));
    };
    ASSERT_TRUE(cube->SplitPoints());
    expectSame(Element::eByControlPoint);
    FbxArray<int> mergeList;
    ASSERT_TRUE(cube->BuildMergeList(mergeList));
    cube->MergePointsForPolygonVerteNormals(mergeList);
    expectSame(Element::eByPolygonVertex);
    cube->RemovePolygon(0);
    expectSame(Element::eByPolygonVertex);
}

// Skins and shapes go by the numbers of points.
TEST_F(FbxMeshPointsTest, DeformersFollowThePoints) {
    FbxMesh* cube = NewCube();
    cube->GenerateNormals();
    FbxSkin* skin = FbxSkin::Create(mManager, "skin");
    FbxCluster* cluster = FbxCluster::Create(mManager, "cluster");
    skin->AddCluster(cluster);
    cube->AddDeformer(skin);
    // Each point of the cube is in three sides, so the split turns the first two weights into six.
    // Point 99 isn't there, and its weight is dropped.
    const std::pair<int, double> weights[] = {{7, 0.25}, {3, 0.5}, {99, 1.0}};
    for (const auto& [point, weight] : weights)
        cluster->AddControlPointIndex(point, weight);
    FbxBlendShape* blendShape = FbxBlendShape::Create(mManager, "blend");
    FbxBlendShapeChannel* channel = FbxBlendShapeChannel::Create(mManager, "channel");
    FbxShape* shape = FbxShape::Create(mManager, "shape");
    shape->InitControlPoints(8);
    // x holds the old number of the point, which tells later where a copy came from.
    for (int i = 0; i < 8; ++i)
        shape->SetControlPointAt(FbxVector4(i, 0, 0), i);
    shape->AddControlPointIndex(3);
    blendShape->AddBlendShapeChannel(channel);
    channel->AddTargetShape(shape);
    cube->AddDeformer(blendShape);

    ASSERT_TRUE(cube->SplitPoints());
    // Points are looked up by position since splitting and merging change their numbers.
    const auto weightsAt = [&](double x, double y, double z) {
        std::vector<double> found;
        for (int i = 0; i < cluster->GetControlPointIndicesCount(); ++i) {
            const int point = cluster->GetControlPointIndices()[i];
            if (cube->GetControlPointAt(point) == FbxVector4(x, y, z))
                found.push_back(cluster->GetControlPointWeights()[i]);
        }
        return found;
    };
    EXPECT_EQ(weightsAt(0, 1, 0), std::vector<double>(3, 0.5));
    EXPECT_EQ(weightsAt(0, 1, 1), std::vector<double>(3, 0.25));
    EXPECT_EQ(cluster->GetControlPointIndicesCount(), 6);
    EXPECT_EQ(shape->GetControlPointsCount(), 24);
    EXPECT_EQ(shape->GetControlPointIndicesCount(), 3);
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(shape->GetControlPointAt(shape->GetControlPointIndices()[i])[0], 3);

    // Point 0 merges into another one: the numbers above fall.
    FbxArray<int> mergeList;
    cube->BuildMergeList(mergeList);
    cube->MergePointsForPolygonVerteNormals(mergeList);
    // Three copies of a weight merge to a single entry that keeps 0.5; adding them up would give
    // 1.5.
    EXPECT_EQ(cluster->GetControlPointIndicesCount(), 2);
    EXPECT_EQ(weightsAt(0, 1, 0), std::vector<double>{0.5});
    mergeList.Clear();
    // Entry i names the point that i goes to, and a point that stays names itself. With 0 gone,
    // point 3 becomes 2, and the weight and the shape's index have to follow.
    for (const int target : {1, 1, 2, 3, 4, 5, 6, 7})
        mergeList.Add(target);
    cube->MergePointsForPolygonVerteNormals(mergeList);
    EXPECT_EQ(weightsAt(0, 1, 0), std::vector<double>{0.5});
    EXPECT_EQ(shape->GetControlPointsCount(), 7);
    EXPECT_EQ(shape->GetControlPointAt(shape->GetControlPointIndices()[0])[0], 3);
}

TEST_F(FbxMeshPointsTest, NothingChangesWhereNothingCanBeSplitOrMerged) {
    for (const int bad : {-1, 3}) {
        // The first polygon could be split, but one corner outside 0 to 2 in the second stops the
        // whole call, so no point is added halfway.
        FbxMesh* mesh = NewMesh(3, {{0, 1, 2}, {0, 1, bad}});
        EXPECT_FALSE(mesh->SplitPoints());
        EXPECT_EQ(mesh->GetControlPointsCount(), 3);
    }
    EXPECT_FALSE(NewMesh(3, {})->SplitPoints());

    FbxMesh* mesh = NewMesh({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{2, 1, 0}});
    mesh->GenerateNormals(true, true);
    FbxArray<int> mergeList;
    EXPECT_FALSE(mesh->BuildMergeList(mergeList));
    // The three points lie apart, so there is nothing to merge, and the normals must not be turned
    // into ones for each corner.
    mesh->MergePointsForPolygonVerteNormals(mergeList);
    EXPECT_EQ(mesh->GetElementNormal()->GetMappingMode(), Element::eByControlPoint);
    // Lists that send points to no point, or to one that goes itself.
    for (const auto& list : {std::vector<int>{0, 0, 1}, {0, 1, 7}, {0, 1, -1}, {0, 0}}) {
        mergeList.Clear();
        for (const int entry : list)
            mergeList.Add(entry);
        // {0, 0, 1} sends 2 to 1, which goes to 0 itself, and {0, 0} is too short for three
        // points. One bad entry stops everything, even a good one such as that from 1 to 0.
        mesh->MergePointsForPolygonVerteNormals(mergeList);
        EXPECT_EQ(mesh->GetControlPointsCount(), 3);
    }
}

TEST_F(FbxMeshPointsTest, PointsMergeIntoTheLatestNearOne) {
    const double step = 0.00007;
    // Points 0 to 2 lie 0.00007 apart, so 2 is nearest to 1. Since 1 goes to 0, the list has to
    // say 0 for 2 as well, or it would send 2 to a point that goes itself. Points 3 and 4 are
    // 0.0002 apart, which is too far to merge.
    std::vector<FbxVector4> points{{0, 0, 0}, {step, 0, 0}, {2 * step, 0, 0}, {0.0002, 1, 0}, {0, 1, 0}};
    // Enough to fill cells of the search; the last one lies near the first.
    for (int i = 1; i < 40; ++i)
        points.emplace_back(i, i, i);
    // Its negative x and y put it on the other side of zero from points 1 and 2, and it must still
    // be found as near to point 0.
    points.emplace_back(-0.00002, -0.00002, 0);
    FbxArray<int> mergeList;
    EXPECT_TRUE(NewMesh(points, {})->BuildMergeList(mergeList));
    const std::vector<int> list = ToVector(mergeList);
    EXPECT_EQ(std::vector<int>(list.begin(), list.begin() + 5), (std::vector<int>{0, 0, 0, 3, 4}));
    EXPECT_EQ(list.back(), 0);
    // Entry 20 is the point (16, 16, 16), far from the others, and names itself.
    EXPECT_EQ(list[20], 20);
}

}  // namespace
}  // namespace fbxsdk
