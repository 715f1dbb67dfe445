// Gives every corner of a mesh a control point of its own, and merges control points that lie together.
#include <algorithm>
#include <cstddef>
#include <numeric>
#include <span>
#include <vector>

#include "fbxsdk/geometry/fbxlayerdata.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnearpoints.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;

// Points that are nearer to each other merge.
constexpr double kMergeDistance = 0.0001;

}  // namespace

// ---- Splitting

void FbxMesh::SplitEdges() {
    // An edge that several sides share stays with the first; the others get copies.
    std::vector<int> sources(static_cast<std::size_t>(GetMeshEdgeCount()));
    std::iota(sources.begin(), sources.end(), 0);
    std::vector<bool> startsEdge(static_cast<std::size_t>(GetPolygonVertexCount()));
    for (const int corner : mEdges) {
        if (NextCorner(corner) >= 0) startsEdge[std::size_t(corner)] = true;
    }
    BeginGetMeshEdgeIndexForPolygon();
    std::vector<int> added;
    for (int polygon = 0; polygon < GetPolygonCount(); ++polygon) {
        for (int position = 0; position < mPolygons[polygon].mSize; ++position) {
            const int corner = mPolygons[polygon].mIndex + position;
            if (startsEdge[std::size_t(corner)]) continue;
            added.push_back(corner);
            sources.push_back(GetMeshEdgeIndexForPolygon(polygon, position));
        }
    }
    EndGetMeshEdgeIndexForPolygon();
    const int before = GetMeshEdgeCount();
    mEdges.Resize(static_cast<int>(sources.size()));
    std::copy(added.begin(), added.end(), mEdges.begin() + before);
    FbxGatherLayers(*this, Element::eByEdge, sources);
    // Smoothing says nothing about corners that share no points.
    if (FbxLayer* layer = GetLayer(0, Element::eSmoothing)) {
        layer->GetSmoothing()->Destroy();
        layer->SetSmoothing(nullptr);
    }
}

void FbxMesh::SplitUVs(FbxLayerElementUV& target, const std::vector<int>& cornerPoints, int points) {
    const FbxLayerElementUV* diffuse = GetLayer(0)->GetUVs();
    std::vector<FbxVector2> values(static_cast<std::size_t>(points));
    for (int polygon = 0; polygon < GetPolygonCount(); ++polygon) {
        for (int position = 0; position < mPolygons[polygon].mSize; ++position) {
            const int corner = mPolygons[polygon].mIndex + position;
            FbxVector2& value = values[std::size_t(cornerPoints[std::size_t(corner)])];
            GetPolygonVertexLayerElementValue(diffuse, polygon, position, value, true);
        }
    }
    target.Clear();
    target.SetMappingMode(Element::eByControlPoint);
    target.SetReferenceMode(Element::eDirect);
    const std::span<FbxVector2> to = target.GetDirectArray().Allocate(points);
    std::copy_n(values.begin(), to.size(), to.begin());
}

bool FbxMesh::SplitPoints(Element::EType channel) {
    const int before = GetControlPointsCount();
    if (!GetLayer(0) || before == 0 || !HasOnlyValidCorners()) return false;
    EndGetMeshEdgeVertices();
    EndAddMeshEdgeIndex();

    // The first corner at a point keeps it, every other one gets a copy.
    std::vector<int> sources(static_cast<std::size_t>(before));
    std::iota(sources.begin(), sources.end(), 0);
    std::vector<int> cornerPoints, pointCorners(static_cast<std::size_t>(before), -1);
    for (int corner = 0; corner < GetPolygonVertexCount(); ++corner) {
        const int point = mPolygonVertices[corner];
        if (pointCorners[std::size_t(point)] < 0) {
            pointCorners[std::size_t(point)] = corner;
            cornerPoints.push_back(point);
            continue;
        }
        cornerPoints.push_back(static_cast<int>(sources.size()));
        sources.push_back(point);
        pointCorners.push_back(corner);
    }

    if (GetMeshEdgeCount() > 0) SplitEdges();
    FbxGatherPoints(*this, sources);
    FbxLayer& layer = *GetLayer(0);
    FbxLayerElementUV* uvs = layer.GetUVs(channel);
    if (uvs && layer.GetUVs()) SplitUVs(*uvs, cornerPoints, static_cast<int>(sources.size()));
    FbxLayerElementNormal* normals = layer.GetNormals();
    if (normals && normals->GetMappingMode() == Element::eByPolygonVertex) {
        if (normals->GetReferenceMode() == Element::eDirect) {
            FbxGatherEntries(normals->GetDirectArray(), pointCorners);
        } else {
            FbxGatherEntries(normals->GetIndexArray(), pointCorners);
        }
        normals->SetMappingMode(Element::eByControlPoint);
    }
    std::copy(cornerPoints.begin(), cornerPoints.end(), mPolygonVertices.begin());
    return true;
}

// ---- Merging

bool FbxMesh::BuildMergeList(FbxArray<int>& mergeList, bool /*exportAsMerge*/) {
    const int count = GetControlPointsCount();
    const FbxVector4* points = GetControlPoints();
    mergeList.Resize(count);
    FbxNearPoints<3> before(kMergeDistance);
    bool isAnyNear = false;
    for (int point = 0; point < count; ++point) {
        const auto isNear = [&](int other) { return points[other].Distance(points[point]) < kMergeDistance; };
        const int latest = before.Add(points[point], 0, isNear);
        mergeList[point] = latest < 0 ? point : mergeList[latest];
        isAnyNear |= latest >= 0;
    }
    return isAnyNear;
}

void FbxMesh::MergePointsForPolygonVerteNormals(FbxArray<int>& mergeList) {
    const int before = GetControlPointsCount();
    if (mergeList.GetCount() != before || !HasOnlyValidCorners()) return;
    // Where each point goes. Only points that stay can take others in.
    std::vector<int> kept, newPoints;
    for (int point = 0; point < before; ++point) {
        const int target = mergeList[point];
        if (target < 0 || target >= before || mergeList[target] != target) return;
        newPoints.push_back(static_cast<int>(kept.size()));
        if (target == point) kept.push_back(point);
    }
    if (static_cast<int>(kept.size()) == before) return;
    EndGetMeshEdgeVertices();
    EndAddMeshEdgeIndex();

    FbxSpreadToCorners(*this, {mPolygonVertices.begin(), mPolygonVertices.end()});
    FbxGatherPoints(*this, kept);
    for (int& point : mPolygonVertices) {
        point = newPoints[std::size_t(mergeList[point])];
    }
    // Of the edges that join the same points now, the first one stays.
    BeginAddMeshEdgeIndex();
    std::vector<bool> isDouble;
    for (int edge = 0; edge < GetMeshEdgeCount(); ++edge) {
        const int corner = mEdges[edge];
        const bool isSide = NextCorner(corner) >= 0;
        isDouble.push_back(isSide && mSideEdges[std::size_t(FirstSide(corner))] != edge);
    }
    EndAddMeshEdgeIndex();
    RemoveEdges(isDouble);
}

}  // namespace fbxsdk
