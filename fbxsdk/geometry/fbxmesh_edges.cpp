// The edges of a mesh: the array of their starts, the questions about sides and edges, and the maps between
// edges and polygons.
#include <algorithm>
#include <vector>

#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/geometry/fbxlayerdata.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxremovedruns.h"

namespace fbxsdk {

// ---- Sides of polygons

int FbxMesh::NextCorner(int polygonVertex) const {
    // BeginGetMeshEdgeVertices fills this table: a polygon's last corner holds its first one, the
    // others hold -1. With a polygon of corners 4 to 7, entry 7 is 4, so corner 7 leads to 4 and
    // corner 5 to 6.
    if (!mWrapCorners.empty()) {
        // Corners in front of the first polygon belong to none. The range also keeps the table
        // index below valid.
        const bool isInPolygon =
            polygonVertex >= mPolygons[0].mIndex && polygonVertex < GetPolygonVertexCount();
        if (!isInPolygon) return -1;
        const int first = mWrapCorners[static_cast<std::size_t>(polygonVertex)];
        return first >= 0 ? first : polygonVertex + 1;
    }
    // With no table open, the polygon has to be looked up for each call, which is what the table
    // saves.
    const int polygon = PolygonOf(polygonVertex);
    if (polygon < 0) return -1;
    const PolygonDef& found = mPolygons.GetArray()[polygon];
    return polygonVertex + 1 < found.mIndex + found.mSize ? polygonVertex + 1 : found.mIndex;
}

// The corner must belong to a polygon, since the -1 of NextCorner would be used as an index here.
// The pair compares equal in both directions.
FbxPointPair FbxMesh::SideAt(int polygonVertex) const {
    const int* points = mPolygonVertices.GetArray();
    return {points[polygonVertex], points[NextCorner(polygonVertex)]};
}

// The visitor gets each corner with the first corner whose side joins the same two points, so
// equal arguments mean a new pair. For triangles 0 1 2 and 2 1 3, corner 3 (points 2 and 1) comes
// with first side 1 (points 1 and 2).
template <class Visit>
void FbxMesh::VisitSides(FbxSideTable& sides, const Visit& visit) const {
    sides.Init(GetPolygonVertexCount(), GetControlPointsCount());
    const int* points = mPolygonVertices.GetArray();
    const auto pairOf = [this](int side) { return SideAt(side); };
    for (const PolygonDef& polygon : mPolygons) {
        // An empty polygon gets a last corner before its first, so the loop skips it.
        const int last = polygon.mIndex + polygon.mSize - 1;
        for (int corner = polygon.mIndex; corner <= last; ++corner) {
            const int next = corner == last ? polygon.mIndex : corner + 1;
            visit(corner, sides.FindOrAdd({points[corner], points[next]}, corner, pairOf));
        }
    }
}

// A side that repeats an earlier one stores -2 minus that side; a first side stores its edge, or
// -1 for none. If side 3 repeats side 1, its entry is -3 and -2 + 3 gives 1 again.
int FbxMesh::FirstSide(int polygonVertex) const {
    const int entry = mSideEdges[static_cast<std::size_t>(polygonVertex)];
    return entry < -1 ? -2 - entry : polygonVertex;
}

int FbxMesh::FindSide(int a, int b) const {
    const FbxPointPair pair(a, b);
    // Both ways return the first side of the pair in polygon order. Callers rely on that when they
    // use the result as an index into mSideEdges without asking FirstSide.
    if (mAddingEdges) {
        return mSides.Find(pair, [this](int side) { return SideAt(side); });
    }
    const int* points = mPolygonVertices.GetArray();
    for (const PolygonDef& polygon : mPolygons) {
        const int last = polygon.mIndex + polygon.mSize - 1;
        for (int corner = polygon.mIndex; corner <= last; ++corner) {
            const int next = corner == last ? polygon.mIndex : corner + 1;
            if (FbxPointPair(points[corner], points[next]) == pair) return corner;
        }
    }
    return -1;
}

// ---- The edge array

void FbxMesh::SetMeshEdgeCount(int count) {
    mEdges.Resize(count);
}

// Writes through this pointer change starts without updating mSideEdges, so they belong outside an
// open lookup.
int* FbxMesh::GetMeshEdges() const {
    return const_cast<int*>(mEdges.GetArray());
}

// The collector is called once for each distinct pair of points, with the first corner that has
// it. The value is handed through untouched; its meaning is up to the collector.
void FbxMesh::FillMeshEdgeTable(FbxArray<int>& table, int* value, EdgeCollector collector) {
    FbxSideTable sides;
    VisitSides(sides, [&](int corner, int first) {
        if (corner == first) collector(table, corner, value);
    });
}

void FbxMesh::BuildMeshEdgeArray() {
    // The former starts are copied before the array is emptied, because they tell which layer
    // values belong to which new edge.
    const std::vector<int> before(mEdges.begin(), mEdges.end());
    mEdges.Clear();
    std::vector<int> firstSides(static_cast<std::size_t>(GetPolygonVertexCount()));
    FbxSideTable sides;
    VisitSides(sides, [&](int corner, int first) {
        if (corner == first) mEdges.Add(corner);
        firstSides[std::size_t(corner)] = first;
    });
    if (before.empty()) return;

    // What layers hold for an edge stays with it, unless the former edges don't say which one that is.
    std::vector<int> formerEdges(firstSides.size(), -1);
    for (const int& corner : before) {
        // Returning here, or at a second former edge for the same side, leaves the new edges in
        // place and the layers as they were.
        if (NextCorner(corner) < 0) return;
        int& former = formerEdges[std::size_t(firstSides[std::size_t(corner)])];
        if (former >= 0) return;
        // The loop variable refers into the copy, so its distance from the data is the number of
        // the former edge.
        former = static_cast<int>(&corner - before.data());
    }
    // New starts are first sides, so they index formerEdges directly; -1 marks an edge that is
    // new. In the two triangles above, former starts 3 and 0 and new starts 0, 1, 2, 4, 5 give the
    // sources 1, 0, -1, -1, -1.
    std::vector<int> sources;
    for (const int corner : mEdges) {
        sources.push_back(formerEdges[std::size_t(corner)]);
    }
    FbxGatherLayers(*this, FbxLayerElement::eByEdge, sources, static_cast<int>(before.size()));
}

void FillEdgeArray(FbxArray<int>& table, int polygonVertex, int* value) {
    table.Add(polygonVertex);
    *value = table.GetCount();
}

// The value is the next slot to write and must be set by the caller beforehand, whereas
// FillEdgeArray overwrites it with the count so far.
void FillV2Edge(FbxArray<int>& table, int polygonVertex, int* value) {
    table.SetAt(polygonVertex, *value);
    ++*value;
}

// ---- Questions

void FbxMesh::GetMeshEdgeVertices(int edge, int& start, int& end) const {
    // Set first, so that each early return leaves both ends at -1.
    start = end = -1;
    if (edge < 0 || edge >= GetMeshEdgeCount()) return;
    const int corner = mEdges[edge];
    const int next = NextCorner(corner);
    if (next < 0) return;
    start = mPolygonVertices[corner];
    end = mPolygonVertices[next];
}

int FbxMesh::GetMeshEdgeIndex(int a, int b, bool& reversed, int limit) {
    // A limit restricts the search to the edges below it, and -1 stands for all. A limit above the
    // edge count finds nothing.
    const int count = limit == -1 ? GetMeshEdgeCount() : limit;
    if (!IsControlPoint(a) || !IsControlPoint(b) || count > GetMeshEdgeCount()) return -1;
    int edge = 0;
    // The open lookup only moves the start of the search to the lowest edge of the pair; the loop
    // still applies the limit and sets the direction. In a mesh without edges the count is 0, so a
    // mere side number is not returned as an edge.
    if (mAddingEdges) {
        const int side = FindSide(a, b);
        edge = side < 0 ? -1 : mSideEdges[static_cast<std::size_t>(side)];
        if (edge < 0) return -1;
    }
    const int* points = mPolygonVertices.GetArray();
    for (; edge < count; ++edge) {
        const int corner = mEdges[edge];
        if (corner < 0 || corner >= GetPolygonVertexCount()) continue;
        // Comparing one end first avoids asking for the next corner, which may need a search for
        // the polygon.
        if (points[corner] != a && points[corner] != b) continue;
        const int next = NextCorner(corner);
        if (next < 0 || FbxPointPair(points[corner], points[next]) != FbxPointPair(a, b)) continue;
        // Written only on success. An edge from point 2 to point 5 is reversed for the question
        // (5, 2).
        reversed = points[corner] != a;
        return edge;
    }
    return -1;
}

int FbxMesh::GetMeshEdgeIndexForPolygon(int polygon, int position) {
    if (!HasCorner(polygon, position)) return -1;
    const int corner = mPolygons[polygon].mIndex + position;
    const FbxPointPair side = SideAt(corner);
    if (!mAddingEdges) {
        bool reversed;
        return GetMeshEdgeIndex(side.mLow, side.mHigh, reversed);
    }
    // GetMeshEdgeIndex refuses such points too, so the answer doesn't depend on whether the lookup
    // is open.
    if (!IsControlPoint(side.mLow) || !IsControlPoint(side.mHigh)) return -1;
    return mSideEdges[static_cast<std::size_t>(FirstSide(corner))];
}

void FbxMesh::BeginGetMeshEdgeVertices() {
    if (!mWrapCorners.empty() || GetPolygonCount() == 0) return;
    mWrapCorners.assign(static_cast<std::size_t>(GetPolygonVertexCount()), -1);
    for (const PolygonDef& polygon : mPolygons) {
        // An empty polygon has no last corner; its entry would overwrite that of the polygon
        // before it.
        if (polygon.mSize <= 0) continue;
        mWrapCorners[static_cast<std::size_t>(polygon.mIndex + polygon.mSize - 1)] = polygon.mIndex;
    }
}

void FbxMesh::EndGetMeshEdgeVertices() {
    mWrapCorners = {};
}

// ---- The lookup of sides

void FbxMesh::BeginAddMeshEdgeIndex() {
    // Calls don't nest: a second one does nothing, and a single End closes the lookup for
    // everybody.
    if (mAddingEdges) return;
    mSideEdges.assign(static_cast<std::size_t>(GetPolygonVertexCount()), -1);
    VisitSides(mSides, [this](int corner, int first) {
        // The offset of 2 keeps first side 0, stored as -2, apart from the -1 for no edge.
        if (corner != first) mSideEdges[static_cast<std::size_t>(corner)] = -2 - first;
    });
    mAddingEdges = true;
    // Going backwards lets the lowest edge of a pair be written last: of edges 2 and 5 on one
    // side, 2 stays. GetMeshEdgeIndex needs this, as it only walks upwards from the entry.
    for (int edge = GetMeshEdgeCount() - 1; edge >= 0; --edge) {
        if (NextCorner(mEdges[edge]) >= 0)
            mSideEdges[static_cast<std::size_t>(FirstSide(mEdges[edge]))] = edge;
    }
}

void FbxMesh::EndAddMeshEdgeIndex() {
    mSides.Clear();
    mSideEdges = {};
    mAddingEdges = mNumbersSides = false;
}

void FbxMesh::BeginGetMeshEdgeIndexForPolygon() {
    BeginAddMeshEdgeIndex();
    // A mesh without edges gets numbers for its distinct sides instead, in the same order in which
    // BuildMeshEdgeArray would create edges.
    if (GetMeshEdgeCount() > 0 || mNumbersSides) return;
    mNumbersSides = true;
    int number = 0;
    for (const PolygonDef& polygon : mPolygons) {
        for (int corner = polygon.mIndex; corner < polygon.mIndex + polygon.mSize; ++corner) {
            int& entry = mSideEdges[static_cast<std::size_t>(corner)];
            if (entry == -1) entry = number++;
        }
    }
}

void FbxMesh::EndGetMeshEdgeIndexForPolygon() {
    EndAddMeshEdgeIndex();
}

// ---- Edges one by one

void FbxMesh::SetEdgeStart(int edge, int polygonVertex) {
    // The former start leads to the side whose entry may have to move on.
    const int before = mEdges[edge];
    mEdges[edge] = polygonVertex;
    if (!mAddingEdges) return;
    if (NextCorner(before) >= 0) {
        // The next edge between the same points takes the place of this one.
        const int side = FirstSide(before);
        int& first = mSideEdges[static_cast<std::size_t>(side)];
        if (first == edge) {
            const int count = GetMeshEdgeCount();
            // The entry was the lowest edge of its side, so only this edge and later ones can
            // match. The new start is already stored, so this edge stays only if its pair is
            // unchanged. With edges 1 and 4 on a side, moving 1 away leaves 4.
            while (first < count && (NextCorner(mEdges[first]) < 0 || FirstSide(mEdges[first]) != side)) {
                ++first;
            }
            if (first == count) first = -1;
        }
    }
    int& first = mSideEdges[static_cast<std::size_t>(FirstSide(polygonVertex))];
    // Keeps the entry at the lowest edge of the side.
    if (first < 0 || first > edge) first = edge;
}

int FbxMesh::SetMeshEdgeIndex(int edge, int a, int b, bool checkForDuplicates, int limit) {
    if (!IsControlPoint(a) || !IsControlPoint(b) || edge < 0 || edge >= GetMeshEdgeCount()) return -1;
    bool reversed;
    // -2 means that the pair already has an edge within the limit, while -1 stands for bad
    // arguments or points that no polygon side joins.
    if (checkForDuplicates && GetMeshEdgeIndex(a, b, reversed, limit) >= 0) return -2;
    const int side = FindSide(a, b);
    if (side < 0) return -1;
    SetEdgeStart(edge, side);
    return edge;
}

bool FbxMesh::SetMeshEdgeIndex(int edge, int polygon, int position) {
    if (edge < 0 || edge >= GetMeshEdgeCount() || !HasCorner(polygon, position)) return false;
    const int corner = mPolygons[polygon].mIndex + position;
    const FbxPointPair side = SideAt(corner);
    bool reversed;
    if (GetMeshEdgeIndex(side.mLow, side.mHigh, reversed) >= 0) return false;
    // The edge starts at the given corner and so runs in this polygon's direction; the overload
    // with two points takes the first side of the pair, whatever the order of its arguments.
    SetEdgeStart(edge, corner);
    return true;
}

int FbxMesh::AddMeshEdgeIndex(int a, int b, bool checkForDuplicates) {
    if (!IsControlPoint(a) || !IsControlPoint(b)) return -1;
    bool reversed;
    if (checkForDuplicates && GetMeshEdgeIndex(a, b, reversed) >= 0) return -1;
    const int side = FindSide(a, b);
    if (side < 0) return -1;
    if (mNumbersSides) {
        // From here on the numbers are those of real edges.
        EndAddMeshEdgeIndex();
        BeginAddMeshEdgeIndex();
    }
    const int edge = mEdges.Add(side);
    if (mAddingEdges) {
        int& first = mSideEdges[static_cast<std::size_t>(side)];
        // The new edge has the highest number, so an entry that exists already stays the lowest.
        if (first < 0) first = edge;
    }
    return edge;
}

int FbxMesh::AddMeshEdgeIndexForPolygon(int polygon, int position) {
    if (!HasCorner(polygon, position)) return -1;
    const FbxPointPair side = SideAt(mPolygons[polygon].mIndex + position);
    return AddMeshEdgeIndex(side.mLow, side.mHigh, true);
}

// The caller decides which edges go; nothing here compares their points. A missing layer 0 or one
// bad number gives -1 before anything is changed.
int FbxMesh::RemoveDuplicatedEdges(const FbxArray<int>& edges) {
    if (edges.GetCount() == 0) return 0;
    const auto isBad = [this](int edge) { return edge < 0 || edge >= GetMeshEdgeCount(); };
    if (!GetLayer(0) || std::any_of(edges.begin(), edges.end(), isBad)) return -1;
    // The flags sort the list and merge repeats: 7, 2, 2 reaches the runs as 2, then 7.
    std::vector<bool> isRemoved(static_cast<std::size_t>(GetMeshEdgeCount()));
    for (const int edge : edges) {
        isRemoved[static_cast<std::size_t>(edge)] = true;
    }
    FbxRemovedRuns removed;
    for (int edge = 0; edge < GetMeshEdgeCount(); ++edge) {
        if (isRemoved[static_cast<std::size_t>(edge)]) removed.Add(edge, 1);
    }
    RemoveEdges(removed);
    return edges.GetCount();
}

// ---- Edges and polygons

void FbxMesh::ComputeComponentMaps(ComponentMap& edgeToPolygons, ComponentMap& polygonToEdges) {
    BeginAddMeshEdgeIndex();
    const FbxScopeGuard close([this] { EndAddMeshEdgeIndex(); });
    const auto corners = static_cast<std::size_t>(GetPolygonVertexCount());
    const int* points = mPolygonVertices.GetArray();

    // The sides of the same two points, each with the next one.
    std::vector<int> nextSame(corners, -1);
    // Each side is inserted right behind its first side, so going backwards leaves the chain
    // ascending: sides 1, 3 and 8 end up as 1, 3, 8, -1.
    for (int corner = GetPolygonVertexCount() - 1; corner >= 0; --corner) {
        const int first = FirstSide(corner);
        if (first == corner) continue;
        nextSame[std::size_t(corner)] = nextSame[std::size_t(first)];
        nextSame[std::size_t(first)] = corner;
    }

    // The next free slot of each polygon. Polygons of 3 and 4 sides get the range starts 0, 3, 7.
    std::vector<int> ends;
    polygonToEdges = {};
    polygonToEdges.mEntries.Resize(GetPolygonVertexCount());
    polygonToEdges.mRangeStarts.Add(0);
    for (const PolygonDef& polygon : mPolygons) {
        ends.push_back(polygonToEdges.mRangeStarts.GetLast());
        polygonToEdges.mRangeStarts.Add(ends.back() + polygon.mSize);
    }

    // Which directions of a pair of points an edge has used up already.
    std::vector<char> usedDirections(corners);
    edgeToPolygons = {};
    edgeToPolygons.mRangeStarts.Add(0);
    for (int edge = 0; edge < GetMeshEdgeCount(); ++edge) {
        const int start = mEdges[edge];
        const bool isEdge = NextCorner(start) >= 0 && IsControlPoint(points[start]);
        int side = isEdge ? FirstSide(start) : -1;
        if (isEdge) {
            char& used = usedDirections[std::size_t(side)];
            // Bit 1 is the direction of the first side, bit 2 the opposite one. For edges 2-5, 5-2
            // and 2-5 again, the third finds its bit set and gets no polygons.
            const char direction = points[start] == points[side] ? 1 : 2;
            if (used & direction) side = -1;
            used = static_cast<char>(used | direction);
        }
        for (; side >= 0; side = nextSame[std::size_t(side)]) {
            const int polygon = PolygonOf(side);
            edgeToPolygons.mEntries.Add(polygon);
            // Edges in both directions can be more than the polygon has sides.
            int& end = ends[std::size_t(polygon)];
            if (end < polygonToEdges.mRangeStarts[polygon + 1]) polygonToEdges.mEntries[end++] = edge;
        }
        // Added for edges without polygons as well, so that edge e always has its range between
        // starts e and e + 1.
        edgeToPolygons.mRangeStarts.Add(edgeToPolygons.mEntries.GetCount());
    }
}

}  // namespace fbxsdk
