/*
 * Checks how FbxMesh stores, finds, adds, removes and renumbers edges. An edge is kept as the
 * number of the corner where its side starts, counted through the polygons, and it ends at the
 * next corner of that polygon, wrapping to the first. EdgesOf gives these stored numbers, while
 * EdgesOfSides asks for the edge of each side in corner order, -1 meaning none. Layer elements
 * mapped by edge have to follow when edges get other numbers.
 */
#include "tests/fbxsdk/geometry/meshtest.h"

namespace fbxsdk {
namespace {

class FbxMeshEdgesTest : public MeshTest {
protected:
    // Two triangles that share the side from 1 to 2.
    FbxMesh* NewPair() { return NewMesh(4, {{0, 1, 2}, {2, 1, 3}}); }
};

TEST_F(FbxMeshEdgesTest, OneEdgeForEveryPairOfPoints) {
    const struct {
        Polygons mPolygons;
        std::vector<int> mEdges;
    } cases[] = {
        {{{0, 1, 2, 3}}, {0, 1, 2, 3}},      {{{0, 1, 2}, {2, 1, 3}}, {0, 1, 2, 4, 5}}, {{{0, 1}}, {0}},
        {{{0, 0, 1}, {2, 0, 0}}, {0, 1, 3}}, {{{}, {0, 1, 2}, {}}, {0, 1, 2}},          {{}, {}},
    };
    // In the fourth case a side from point 0 to itself counts as an edge as well: corners 0, 1 and
    // 3 start 0-0, 0-1 and 2-0, and the other three repeat these pairs.
    for (const auto& test : cases) {
        FbxMesh* mesh = NewMesh(4, test.mPolygons);
        mesh->BuildMeshEdgeArray();
        EXPECT_EQ(EdgesOf(mesh), test.mEdges);
        FbxArray<int> table;
        int count = 0;
        mesh->FillMeshEdgeTable(table, &count, FillEdgeArray);
        EXPECT_EQ(std::vector<int>(table.begin(), table.end()), test.mEdges);
        EXPECT_EQ(count, table.GetCount());
    }
    // More sides than the table of them is made for at first.
    Polygons apart;
    for (int i = 0; i < 400; ++i)
        apart.push_back({3 * i, 3 * i + 1, 3 * i + 2});
    FbxMesh* mesh = NewMesh(1200, apart);
    mesh->BuildMeshEdgeArray();
    EXPECT_EQ(mesh->GetMeshEdgeCount(), 1200);
}

TEST_F(FbxMeshEdgesTest, AnswersForPointsAndEdges) {
    FbxMesh* mesh = NewPair();
    mesh->BuildMeshEdgeArray();
    for (const bool withLookups : {false, true}) {
        if (withLookups) {
            mesh->BeginGetMeshEdgeVertices();
            mesh->BeginAddMeshEdgeIndex();
        }
        int start, end;
        mesh->GetMeshEdgeVertices(2, start, end);
        EXPECT_EQ(std::pair(start, end), std::pair(2, 0));
        mesh->GetMeshEdgeVertices(5, start, end);
        EXPECT_EQ(std::pair(start, end), std::pair(-1, -1));
        bool reversed = false;
        EXPECT_EQ(mesh->GetMeshEdgeIndex(2, 1, reversed), 1);
        EXPECT_TRUE(reversed);
        // The last argument limits the search to that many edges from the start. Edge 1 is found
        // with 2 but not with 1, and 6 is more than the five edges there are, which gives -1 too.
        EXPECT_EQ(mesh->GetMeshEdgeIndex(1, 2, reversed, 2), 1);
        EXPECT_FALSE(reversed);
        for (const int limit : {0, 1, 6})
            EXPECT_EQ(mesh->GetMeshEdgeIndex(1, 2, reversed, limit), -1) << limit;
        EXPECT_EQ(mesh->GetMeshEdgeIndex(0, 3, reversed), -1);
        EXPECT_EQ(mesh->GetMeshEdgeIndex(0, 4, reversed), -1);
    }
}

// A file lists its edges in any order, some of them twice or not at all: what is stored for an edge has to
// reach the sides that it joins.
TEST_F(FbxMeshEdgesTest, SidesHaveTheNumbersOfTheStoredEdges) {
    FbxMesh* mesh = NewPair();
    mesh->BeginGetMeshEdgeIndexForPolygon();
    EXPECT_EQ(EdgesOfSides(mesh), (std::vector<int>{0, 1, 2, 1, 3, 4}));
    mesh->EndGetMeshEdgeIndexForPolygon();
    EXPECT_EQ(EdgesOfSides(mesh), std::vector<int>(6, -1));

    // Edges 1 and 2 join the same points from both directions, and the lower number wins for both
    // sides. 99 and -7 are no corners, so edges 3 and 5 reach no side, and sides 0 and 4 have no
    // edge.
    const int stored[] = {5, 3, 1, 99, 2, -7};
    mesh->SetMeshEdgeCount(6);
    std::copy_n(stored, 6, mesh->GetMeshEdges());
    const std::vector<int> expected{-1, 1, 4, 1, -1, 0};
    EXPECT_EQ(EdgesOfSides(mesh), expected);
    mesh->BeginGetMeshEdgeIndexForPolygon();
    EXPECT_EQ(EdgesOfSides(mesh), expected);
}

TEST_F(FbxMeshEdgesTest, EdgesCanBeAddedOneByOne) {
    for (const bool inMode : {false, true}) {
        FbxMesh* mesh = NewPair();
        if (inMode) mesh->BeginGetMeshEdgeIndexForPolygon();
        // The corner stored is 1, the first side between these points, although corner 3 is the
        // one that runs from 2 to 1. With true, a pair that already has an edge is refused.
        EXPECT_EQ(mesh->AddMeshEdgeIndex(2, 1, true), 0);
        EXPECT_EQ(mesh->AddMeshEdgeIndex(1, 2, true), -1);
        EXPECT_EQ(mesh->AddMeshEdgeIndex(0, 3, true), -1);
        EXPECT_EQ(mesh->AddMeshEdgeIndexForPolygon(1, 1), 1);
        EXPECT_EQ(mesh->AddMeshEdgeIndexForPolygon(1, 3), -1);
        EXPECT_EQ(mesh->AddMeshEdgeIndex(1, 2, false), 2);
        EXPECT_EQ(EdgesOf(mesh), (std::vector<int>{1, 4, 1}));

        // Points 1 and 3 already belong to edge 1, which gives -2, while 0 means success. The form
        // with three numbers takes a polygon and a position instead and returns a bool.
        EXPECT_EQ(mesh->SetMeshEdgeIndex(0, 1, 3, true), -2);
        EXPECT_EQ(mesh->SetMeshEdgeIndex(0, 0, 1, true), 0);
        // The second edge between these points is the first one now.
        EXPECT_EQ(mesh->GetMeshEdgeIndexForPolygon(0, 1), 2);
        EXPECT_FALSE(mesh->SetMeshEdgeIndex(2, 0, 0));
        EXPECT_TRUE(mesh->SetMeshEdgeIndex(2, 1, 2));
        EXPECT_EQ(EdgesOf(mesh), (std::vector<int>{0, 4, 5}));
        EXPECT_EQ(EdgesOfSides(mesh), (std::vector<int>{0, -1, -1, -1, 1, 2}));
    }
}

TEST_F(FbxMeshEdgesTest, RemovedEdgesTakeTheirDataAlong) {
    FbxMesh* mesh = NewPair();
    mesh->BuildMeshEdgeArray();
    const std::vector<int> values{10, 11, 12, 13, 14};
    auto* smoothing =
        AddElement<FbxLayerElementSmoothing>(mesh, 0, Element::eSmoothing, Element::eByEdge, values);
    auto* creases =
        AddElement<FbxLayerElementCrease>(mesh, 1, Element::eEdgeCrease, Element::eByEdge, {0, 1, 2, 3, 4});
    // The same element lies on both layers but must lose its values once. A second pass for 1 and
    // 3 would take 12 as well.
    mesh->GetLayer(1)->SetSmoothing(smoothing);
    FbxArray<int> edges;
    EXPECT_EQ(mesh->RemoveDuplicatedEdges(edges), 0);
    edges.Add(1);
    edges.Add(3);
    EXPECT_EQ(mesh->RemoveDuplicatedEdges(edges), 2);
    EXPECT_EQ(EdgesOf(mesh), (std::vector<int>{0, 2, 5}));
    EXPECT_EQ(ToVector(smoothing->GetDirectArray()), (std::vector<int>{10, 12, 14}));
    EXPECT_EQ(ToVector(creases->GetDirectArray()), (std::vector<double>{0, 2, 4}));
    // Edge 3 is gone by now, so the whole list is refused and edge 1 stays too.
    EXPECT_EQ(mesh->RemoveDuplicatedEdges(edges), -1);
    EXPECT_EQ(mesh->GetMeshEdgeCount(), 3);
}

TEST_F(FbxMeshEdgesTest, NewNumbersKeepTheDataOfEdges) {
    const struct {
        std::vector<int> mStored;
        std::vector<int> mSmoothing;
    } cases[] = {
        // One starts at the other polygon's side, and one is missing.
        {{5, 3, 2, 4}, {0, 11, 12, 13, 10}},
        // What these belong to isn't known: no edge, and one that is there twice.
        {{5, 3, 2, 99}, {10, 11, 12, 13}},
        {{5, 3, 2, 1}, {10, 11, 12, 13}},
    };
    for (const auto& test : cases) {
        FbxMesh* mesh = NewPair();
        mesh->SetMeshEdgeCount(4);
        std::copy(test.mStored.begin(), test.mStored.end(), mesh->GetMeshEdges());
        auto* smoothing = AddElement<FbxLayerElementSmoothing>(mesh, 0, Element::eSmoothing, Element::eByEdge,
                                                               {10, 11, 12, 13});
        auto* visible = AddElement<FbxLayerElementVisibility>(mesh, 0, Element::eVisibility, Element::eByEdge,
                                                              {false, false, true, false});
        auto* tooShort =
            AddElement<FbxLayerElementCrease>(mesh, 0, Element::eEdgeCrease, Element::eByEdge, {1, 2, 3});
        // Old edges are found through their points: corner 1 takes 11 from edge 1, which was
        // stored at corner 3 on the other side. Corner 0 had no edge and gets a default, 0 for
        // smoothing and true for visibility.
        mesh->BuildMeshEdgeArray();
        EXPECT_EQ(EdgesOf(mesh), (std::vector<int>{0, 1, 2, 4, 5}));
        EXPECT_EQ(ToVector(smoothing->GetDirectArray()), test.mSmoothing);
        EXPECT_EQ(visible->GetDirectArray().GetAt(0), test.mSmoothing.size() == 5);
        EXPECT_EQ(ToVector(tooShort->GetDirectArray()), (std::vector<double>{1, 2, 3}));
    }
}

TEST_F(FbxMeshEdgesTest, MapsBetweenEdgesAndPolygons) {
    using Lists = std::vector<std::vector<int>>;
    const auto listsOf = [](const FbxMesh::ComponentMap& map) {
        Lists lists;
        // The list is added in the head of the inner loop, so a component without data still gets
        // an empty one.
        for (int i = 0; i < map.GetComponentCount(); ++i)
            for (int j = (lists.emplace_back(), 0); j < map.GetDataCount(i); ++j)
                lists.back().push_back(map.GetData(i, j));
        return lists;
    };
    FbxMesh* mesh = NewPair();
    mesh->BuildMeshEdgeArray();
    FbxMesh::ComponentMap polygonsOfEdges, edgesOfPolygons;
    mesh->ComputeComponentMaps(polygonsOfEdges, edgesOfPolygons);
    EXPECT_EQ(listsOf(polygonsOfEdges), (Lists{{0}, {0, 1}, {0}, {1}, {1}}));
    EXPECT_EQ(listsOf(edgesOfPolygons), (Lists{{0, 1, 2}, {1, 3, 4}}));

    // Edges in both directions are more than the polygons have sides; the list of each stays its own.
    const int stored[] = {0, 0, 1, 3, 2, 99, 5};
    mesh->SetMeshEdgeCount(7);
    std::copy_n(stored, 7, mesh->GetMeshEdges());
    mesh->BeginAddMeshEdgeIndex();
    mesh->ComputeComponentMaps(polygonsOfEdges, edgesOfPolygons);
    // Edge 1 repeats corner 0 and gets no polygon, while edges 2 and 3, which store the shared
    // side once from each triangle, both get both. Polygon 0 would have the four edges 0, 2, 3 and
    // 4, but its list ends after three, the number of its sides.
    EXPECT_EQ(listsOf(polygonsOfEdges), (Lists{{0}, {}, {0, 1}, {0, 1}, {0}, {}, {1}}));
    EXPECT_EQ(listsOf(edgesOfPolygons), (Lists{{0, 2, 3}, {2, 3, 6}}));
}

}  // namespace
}  // namespace fbxsdk
