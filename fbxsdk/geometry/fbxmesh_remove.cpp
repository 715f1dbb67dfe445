// Removes polygons and edges from a mesh, and finds the polygons that are none.
#include <algorithm>
#include <unordered_map>
#include <vector>

#include "fbxsdk/geometry/fbxlayerdata.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/rigging/fbxshape.h"

namespace fbxsdk {

using Element = FbxLayerElement;

// ---- Removing edges and polygons

void FbxMesh::RemoveEdges(const std::vector<bool>& isRemoved) {
    std::vector<int> kept;
    for (int edge = 0; edge < GetMeshEdgeCount(); ++edge) {
        if (isRemoved[std::size_t(edge)]) continue;
        mEdges[int(kept.size())] = mEdges[edge];
        kept.push_back(edge);
    }
    if (int(kept.size()) == GetMeshEdgeCount()) return;
    mEdges.Resize(int(kept.size()));
    FbxGatherLayers(*this, Element::eByEdge, kept);
}

void FbxMesh::MoveEdgesOff(const std::vector<bool>& isRemoved) {
    const auto isOnRemoved = [&](int corner) {
        const int polygon = PolygonOf(corner);
        return polygon >= 0 && isRemoved[std::size_t(polygon)];
    };
    const auto pairOf = [this](int side) { return SideAt(side); };
    FbxSideTable wanted;
    wanted.Init(GetMeshEdgeCount(), GetControlPointsCount());
    for (const int corner : mEdges) {
        if (isOnRemoved(corner)) wanted.FindOrAdd(SideAt(corner), corner, pairOf);
    }
    // For the wanted sides, by the corner that stands for them, the first one that stays.
    std::unordered_map<int, int> found;
    for (int polygon = 0; polygon < GetPolygonCount(); ++polygon) {
        if (isRemoved[std::size_t(polygon)]) continue;
        for (int position = 0; position < mPolygons[polygon].mSize; ++position) {
            const int corner = mPolygons[polygon].mIndex + position;
            const int side = wanted.Find(SideAt(corner), pairOf);
            if (side >= 0) found.try_emplace(side, corner);
        }
    }
    std::vector<bool> isLost(static_cast<std::size_t>(GetMeshEdgeCount()));
    for (int edge = 0; edge < GetMeshEdgeCount(); ++edge) {
        if (!isOnRemoved(mEdges[edge])) continue;
        const auto side = found.find(wanted.Find(SideAt(mEdges[edge]), pairOf));
        if (side == found.end()) {
            isLost[std::size_t(edge)] = true;
        } else {
            mEdges[edge] = side->second;
        }
    }
    RemoveEdges(isLost);
}

void FbxMesh::RemovePolygons(const std::vector<bool>& isRemoved) {
    EndAddMeshEdgeIndex();
    EndGetMeshEdgeVertices();
    for (int layer = 0; layer < GetLayerCount(); ++layer) {
        ConvertDirectToIndexToDirect(layer);
    }
    MoveEdgesOff(isRemoved);

    std::vector<int> keptPolygons, keptCorners;
    std::vector<int> newCorners(std::size_t(GetPolygonVertexCount()), -1);
    const auto keepCorner = [&](int corner) {
        newCorners[std::size_t(corner)] = int(keptCorners.size());
        keptCorners.push_back(corner);
    };
    for (int corner = 0; corner < mPolygons[0].mIndex; ++corner) {
        keepCorner(corner);
    }
    for (int i = 0; i < GetPolygonCount(); ++i) {
        if (isRemoved[std::size_t(i)]) continue;
        PolygonDef polygon = mPolygons[i];
        const int first = polygon.mIndex;
        polygon.mIndex = int(keptCorners.size());
        mPolygons[int(keptPolygons.size())] = polygon;
        keptPolygons.push_back(i);
        for (int position = 0; position < polygon.mSize; ++position) {
            keepCorner(first + position);
        }
    }
    const auto gather = [&](FbxLayerContainer& layers) {
        FbxGatherLayers(layers, Element::eByPolygon, keptPolygons);
        FbxGatherLayers(layers, Element::eByPolygonVertex, keptCorners);
    };
    gather(*this);
    for (FbxShape* shape : GetDistinctShapes()) {
        gather(*shape);
    }
    mPolygons.Resize(int(keptPolygons.size()));
    for (std::size_t i = 0; i < keptCorners.size(); ++i) {
        mPolygonVertices[int(i)] = mPolygonVertices[keptCorners[i]];
    }
    mPolygonVertices.Resize(int(keptCorners.size()));
    for (int& corner : mEdges) {
        if (corner >= 0 && std::size_t(corner) < newCorners.size()) corner = newCorners[std::size_t(corner)];
    }
}

int FbxMesh::RemovePolygon(int polygon) {
    if (polygon < 0 || polygon >= GetPolygonCount()) return -1;
    std::vector<bool> isRemoved(static_cast<std::size_t>(GetPolygonCount()));
    isRemoved[std::size_t(polygon)] = true;
    RemovePolygons(isRemoved);
    return polygon;
}

template <class Kind>
void FbxMesh::RemovePolygonFrom(Kind* element, int polygon, int firstPolygonVertex) {
    if (!element || GetPolygonSize(polygon) < 0) return;
    const bool isByPolygon = element->GetMappingMode() == Element::eByPolygon;
    if (!isByPolygon && element->GetMappingMode() != Element::eByPolygonVertex) return;
    const int first = isByPolygon ? polygon : firstPolygonVertex;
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
        if (found.mSize < 3) {
            polygons.Add(polygon);
            continue;
        }
        const int* first = mPolygonVertices.GetArray() + found.mIndex;
        corners.assign(first, first + found.mSize);
        std::sort(corners.begin(), corners.end());
        const bool isBad = std::binary_search(corners.begin(), corners.end(), -1) ||
                           std::adjacent_find(corners.begin(), corners.end()) != corners.end();
        if (!isBad) continue;
        if (checkOnly) return true;
        polygons.Add(polygon);
    }
    return polygons.GetCount() > 0;
}

bool FbxMesh::CheckSamePointTwice() const {
    FbxArray<int> polygons;
    return GetBadPolyIndices(polygons, true);
}

int FbxMesh::RemoveBadPolygons() {
    FbxArray<int> polygons;
    if (!GetBadPolyIndices(polygons, false)) return 0;
    std::vector<bool> isRemoved(static_cast<std::size_t>(GetPolygonCount()));
    for (const int polygon : polygons) {
        isRemoved[std::size_t(polygon)] = true;
    }
    RemovePolygons(isRemoved);
    return polygons.GetCount();
}

}  // namespace fbxsdk
