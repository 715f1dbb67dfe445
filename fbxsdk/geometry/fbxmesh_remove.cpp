// Removes polygons and edges from a mesh, and finds the polygons that are none.
#include <algorithm>
#include <bitset>
#include <unordered_map>
#include <vector>

#include "fbxsdk/geometry/fbxlayerdata.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxremovedruns.h"
#include "fbxsdk/rigging/fbxshape.h"

namespace fbxsdk {

using Element = FbxLayerElement;

// ---- Removing edges and polygons

void FbxMesh::RemoveEdges(const FbxRemovedRuns& edges) {
    if (edges.IsEmpty()) return;
    // The layers need the count from before the removal, and GetMeshEdgeCount changes with the
    // Resize below.
    const int count = GetMeshEdgeCount();
    mEdges.Resize(edges.Close(mEdges.GetArray(), sizeof(int), count));
    FbxRemoveFromLayers(*this, Element::eByEdge, edges, count);
}

// An edge is stored as one corner. If that corner goes, the edge moves to another side between the
// same points that stays, or is lost if there is none. With triangles (0, 1, 2) and (2, 1, 3),
// removing the first moves the edge at corner 1 to corner 3. Corners keep their old numbers here,
// so this runs before polygons and corners close up.
void FbxMesh::MoveEdgesOff(const FbxRemovedRuns& corners) {
    std::vector<int> moving;
    // The loop takes references because the number of the edge is worked out from the address of
    // its entry.
    for (const int& corner : mEdges) {
        if (corners.Holds(corner)) moving.push_back(int(&corner - mEdges.begin()));
    }
    if (moving.empty()) return;
    const auto pairOf = [this](int side) { return SideAt(side); };
    FbxSideTable wanted;
    wanted.Init(int(moving.size()), GetControlPointsCount());
    // Tells most other sides by one of their points.
    std::bitset<4096> wantedPoints;
    // Points 904 and 5000 share a bit, so a set bit may be a false hit that costs one lookup, but
    // a clear bit is certain. The unsigned cast keeps a negative point inside the range.
    const auto bitOf = [&](int point) { return std::size_t(unsigned(point)) % wantedPoints.size(); };
    std::size_t wantedCount = 0;
    for (const int edge : moving) {
        const int corner = mEdges[edge];
        const FbxPointPair side = SideAt(corner);
        // FindOrAdd gives back the corner that already stands for these points, so a second edge
        // between them from another corner isn't counted again.
        if (wanted.FindOrAdd(side, corner, pairOf) == corner) ++wantedCount;
        wantedPoints.set(bitOf(side.mLow));
        wantedPoints.set(bitOf(side.mHigh));
    }
    // For the wanted sides, by the corner that stands for them, the first one that stays.
    std::unordered_map<int, int> found;
    const int* points = mPolygonVertices.GetArray();
    for (const PolygonDef& polygon : mPolygons) {
        const int last = polygon.mIndex + polygon.mSize - 1;
        for (int corner = polygon.mIndex; corner <= last; ++corner) {
            // Testing one end is enough, since both points of a wanted side have their bits set.
            if (!wantedPoints[bitOf(points[corner])]) continue;
            const int next = corner == last ? polygon.mIndex : corner + 1;
            const int side = wanted.Find({points[corner], points[next]}, pairOf);
            // try_emplace leaves an earlier find in place, so the lowest-placed polygon that stays
            // wins.
            if (side >= 0 && !corners.Holds(corner)) found.try_emplace(side, corner);
        }
        if (found.size() == wantedCount) break;
    }
    FbxRemovedRuns lost;
    for (const int edge : moving) {
        const auto side = found.find(wanted.Find(SideAt(mEdges[edge]), pairOf));
        if (side == found.end()) {
            lost.Add(edge, 1);
        } else {
            mEdges[edge] = side->second;
        }
    }
    RemoveEdges(lost);
}

void FbxMesh::RemovePolygons(const FbxRemovedRuns& polygons) {
    EndAddMeshEdgeIndex();
    EndGetMeshEdgeVertices();
    for (int layer = 0; layer < GetLayerCount(); ++layer) {
        ConvertDirectToIndexToDirect(layer);
    }
    FbxRemovedRuns corners;
    polygons.ForEach([&](int first, int end) {
        const PolygonDef& last = mPolygons[end - 1];
        // Relies on neighbouring polygons having neighbouring corners, so a run of polygons is one
        // run of corners. If polygons 1 and 2 start at 3 and 7 with sizes 4 and 3, the run starts
        // at 3 and is 7 + 3 - 3 = 7 long.
        corners.Add(mPolygons[first].mIndex, last.mIndex + last.mSize - mPolygons[first].mIndex);
    });
    MoveEdgesOff(corners);

    // Both counts are taken before anything shrinks; the layers and arrays below are closed up by
    // the old sizes.
    const int polygonCount = GetPolygonCount();
    const int cornerCount = GetPolygonVertexCount();
    const auto removeFrom = [&](FbxLayerContainer& layers) {
        FbxRemoveFromLayers(layers, Element::eByPolygon, polygons, polygonCount);
        FbxRemoveFromLayers(layers, Element::eByPolygonVertex, corners, cornerCount);
    };
    removeFrom(*this);
    for (FbxShape* shape : GetDistinctShapes()) {
        removeFrom(*shape);
    }
    mPolygons.Resize(polygons.Close(mPolygons.GetArray(), sizeof(PolygonDef), polygonCount));
    // Polygons before the first removed one keep their start. Later ones move down by the corners
    // removed before them: with corners 3 to 9 gone, a start of 10 becomes 3.
    for (int i = polygons.GetFirst(); i < GetPolygonCount(); ++i) {
        mPolygons[i].mIndex = corners.Renumber(mPolygons[i].mIndex);
    }
    mPolygonVertices.Resize(corners.Close(mPolygonVertices.GetArray(), sizeof(int), cornerCount));
    for (int& corner : mEdges) {
        // MoveEdgesOff has left no edge on a removed corner, so the corners met here all have a
        // new number. Values beyond the old corner count name no corner and stay as they are.
        if (corner < cornerCount) corner = corners.Renumber(corner);
    }
}

int FbxMesh::RemovePolygon(int polygon) {
    if (polygon < 0 || polygon >= GetPolygonCount()) return -1;
    FbxRemovedRuns removed;
    removed.Add(polygon, 1);
    RemovePolygons(removed);
    return polygon;
}

template <class Kind>
void FbxMesh::RemovePolygonFrom(Kind* element, int polygon, int firstPolygonVertex) {
    // The size is read from the mesh, so the polygon must still be in it when its layer entries
    // are removed.
    if (!element || GetPolygonSize(polygon) < 0) return;
    const bool isByPolygon = element->GetMappingMode() == Element::eByPolygon;
    if (!isByPolygon && element->GetMappingMode() != Element::eByPolygonVertex) return;
    const int first = isByPolygon ? polygon : firstPolygonVertex;
    // Entries behind a removed one move up, so the same position is removed again and again. With
    // firstPolygonVertex 4 and three corners, the old entries 4, 5 and 6 go.
    for (int i = isByPolygon ? 1 : GetPolygonSize(polygon); i > 0; --i) {
        if (element->GetReferenceMode() == Element::eDirect) {
            element->GetDirectArray().RemoveAt(first);
        } else {
            element->GetIndexArray().RemoveAt(first);
        }
    }
}

void FbxMesh::RemoveTextureIndex(FbxLayerElementTexture* textures, int polygon, int firstPolygonVertex) {
    RemovePolygonFrom(textures, polygon, firstPolygonVertex);
}

void FbxMesh::RemoveUVIndex(FbxLayerElementUV* uvs, int polygon, int firstPolygonVertex) {
    RemovePolygonFrom(uvs, polygon, firstPolygonVertex);
}

// ---- Bad polygons

bool FbxMesh::GetBadPolyIndices(FbxArray<int>& polygons, bool checkOnly) const {
    std::vector<int> corners;
    for (int polygon = 0; polygon < GetPolygonCount(); ++polygon) {
        const PolygonDef& found = mPolygons[polygon];
        // Polygons that are too small are listed even with checkOnly, and the search goes on after
        // them.
        if (found.mSize < 3) {
            polygons.Add(polygon);
            continue;
        }
        const int* first = mPolygonVertices.GetArray() + found.mIndex;
        corners.assign(first, first + found.mSize);
        // Sorting brings equal points together wherever they were in the polygon: {4, 7, 4}
        // becomes {4, 4, 7}. It works on a copy, so the mesh keeps its order.
        std::sort(corners.begin(), corners.end());
        const bool isBad = std::binary_search(corners.begin(), corners.end(), -1) ||
                           std::adjacent_find(corners.begin(), corners.end()) != corners.end();
        if (!isBad) continue;
        if (checkOnly) return true;
        polygons.Add(polygon);
    }
    // The list isn't cleared at the start, so it must come in empty for this result to be about
    // the mesh.
    return polygons.GetCount() > 0;
}

bool FbxMesh::CheckSamePointTwice() const {
    FbxArray<int> polygons;
    // Also true if a polygon has fewer than three corners or a corner of -1.
    return GetBadPolyIndices(polygons, true);
}

int FbxMesh::RemoveBadPolygons() {
    FbxArray<int> polygons;
    if (!GetBadPolyIndices(polygons, false)) return 0;
    FbxRemovedRuns removed;
    // All bad polygons are removed in one go, so the numbers found above stay valid until then.
    for (const int polygon : polygons) {
        removed.Add(polygon, 1);
    }
    RemovePolygons(removed);
    return polygons.GetCount();
}

}  // namespace fbxsdk
