// Gives every corner of a mesh a control point of its own, and merges control points that lie together.
#include <algorithm>
#include <cstddef>
#include <numeric>
#include <vector>

#include "fbxsdk/geometry/fbxlayerdata.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnearpoints.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;

// Points that are nearer to each other merge.
constexpr double kMergeDistance = 0.0001;

}  // namespace

// ---- Deformers

namespace {

// For every old point the new ones that came from it.
using NewPoints = std::vector<std::vector<int>>;

double* WeightsOf(FbxCluster& cluster) {
    return cluster.GetControlPointWeights();
}
double* WeightsOf(FbxSkin& skin) {
    return skin.GetControlPointBlendWeights();
}

// Calls add(new point, entry) for the entries of a list of old points; copies of points come last.
template <class Add>
void RenumberPoints(const std::vector<int>& points, const NewPoints& newPoints, const Add& add) {
    // The first pass hands out the first new point of an old one, the second pass the rest. With
    // points {5, 7}, newPoints[5] = {5, 9} and newPoints[7] = {7}, add gets (5, 0), then (7, 1),
    // then (9, 0).
    for (const bool isCopy : {false, true}) {
        for (std::size_t entry = 0; entry < points.size(); ++entry) {
            const auto point = static_cast<std::size_t>(points[entry]);
            // An entry that names no old point is dropped. An old point without new ones drops out
            // too, because the loop below then has nothing to add.
            if (points[entry] < 0 || point >= newPoints.size()) continue;
            for (std::size_t i = 0; i < newPoints[point].size(); ++i) {
                if ((i > 0) == isCopy) add(newPoints[point][i], entry);
            }
        }
    }
}

// Works for a list that has control point indices and a WeightsOf overload. A copy of a point gets
// the full weight of the point it came from.
template <class Weighted>
void RenumberWeights(Weighted& list, const NewPoints& newPoints) {
    const int count = list.GetControlPointIndicesCount();
    // Indices and weights are copied before the count goes to 0, because the list is refilled
    // while the old entries are still being read. There must be as many weights as indices.
    const std::vector<int> points(list.GetControlPointIndices(), list.GetControlPointIndices() + count);
    const std::vector<double> weights(WeightsOf(list), WeightsOf(list) + count);
    list.SetControlPointIWCount(0);
    RenumberPoints(points, newPoints,
                   [&](int point, std::size_t entry) { list.AddControlPointIndex(point, weights[entry]); });
}

void GatherShape(FbxShape& shape, const std::vector<int>& sources, const NewPoints& newPoints) {
    // One that was made for other points says nothing about these.
    if (shape.GetControlPointsCount() != static_cast<int>(newPoints.size())) return;
    // The old indices are copied before Reset, since the shape's list is built again from them
    // below.
    const std::vector<int> points(shape.GetControlPointIndices(),
                                  shape.GetControlPointIndices() + shape.GetControlPointIndicesCount());
    FbxGatherPoints(shape, sources);
    shape.Reset();
    RenumberPoints(points, newPoints, [&](int point, std::size_t) { shape.AddControlPointIndex(point); });
}

// Does for skins and shapes what FbxGatherPoints does for the geometry, which had `before` points.
void GatherDeformers(const FbxGeometry& geometry, const std::vector<int>& sources, int before) {
    // Turns sources around: it leads from new points to old ones, this from old to new. With
    // before = 3 and sources {0, 1, 2, 1} the result is {{0}, {1, 3}, {2}}. The lists are
    // ascending, so after a split the old number comes first and the copies follow.
    NewPoints newPoints(static_cast<std::size_t>(before));
    for (std::size_t i = 0; i < sources.size(); ++i) {
        newPoints[std::size_t(sources[i])].push_back(static_cast<int>(i));
    }
    for (FbxSkin* skin : geometry.GetSrcObjects<FbxSkin>()) {
        // A skin has blend weights with point indices of its own, apart from those of its
        // clusters, so both kinds of list are renumbered.
        RenumberWeights(*skin, newPoints);
        for (FbxCluster* cluster : skin->GetSrcObjects<FbxCluster>()) {
            RenumberWeights(*cluster, newPoints);
        }
    }
    for (FbxShape* shape : geometry.GetDistinctShapes()) {
        GatherShape(*shape, sources, newPoints);
    }
}

}  // namespace

// ---- Splitting

void FbxMesh::SplitEdges() {
    // An edge that several sides share stays with the first; the others get copies.
    std::vector<int> sources(static_cast<std::size_t>(GetMeshEdgeCount()));
    // Edges that exist keep their numbers; added ones go behind them. Take the triangles (0, 1, 2)
    // and (2, 1, 3) with mEdges {0, 1, 2, 4, 5}. Corner 3 starts no edge, and its side belongs to
    // edge 1, so sources becomes {0, 1, 2, 3, 4, 1} and mEdges {0, 1, 2, 4, 5, 3}.
    std::iota(sources.begin(), sources.end(), 0);
    std::vector<bool> startsEdge(static_cast<std::size_t>(GetPolygonVertexCount()));
    for (const int corner : mEdges) {
        // An edge is stored as the corner where its side starts. One whose corner has no next
        // corner is no side of a polygon and marks nothing.
        if (NextCorner(corner) >= 0) startsEdge[std::size_t(corner)] = true;
    }
    BeginGetMeshEdgeIndexForPolygon();
    std::vector<int> added;
    for (int polygon = 0; polygon < GetPolygonCount(); ++polygon) {
        for (int position = 0; position < mPolygons[polygon].mSize; ++position) {
            const int corner = mPolygons[polygon].mIndex + position;
            if (startsEdge[std::size_t(corner)]) continue;
            added.push_back(corner);
            // The lookup goes by the points of the side, so mPolygonVertices must still hold the
            // shared points here. That is why SplitPoints renumbers the corners last.
            sources.push_back(GetMeshEdgeIndexForPolygon(polygon, position));
        }
    }
    EndGetMeshEdgeIndexForPolygon();
    const int before = GetMeshEdgeCount();
    mEdges.Resize(static_cast<int>(sources.size()));
    // added and the tail of sources were filled in step, so the edge at before + k takes its layer
    // entries from sources[before + k].
    std::copy(added.begin(), added.end(), mEdges.begin() + before);
    FbxGatherLayers(*this, Element::eByEdge, sources);
    // Smoothing says nothing about corners that share no points.
    if (FbxLayer* layer = GetLayer(0, Element::eSmoothing)) {
        layer->GetSmoothing()->Destroy();
        layer->SetSmoothing(nullptr);
    }
}

// cornerPoints gives the new point of a corner. No two corners share one after the split, so a
// single value per point is enough and nothing is overwritten.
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
    // target may be the very element the values were read from, so it is cleared only after all of
    // them are in `values`.
    target.Clear();
    target.SetMappingMode(Element::eByControlPoint);
    target.SetReferenceMode(Element::eDirect);
    target.GetDirectArray().SetValues(values);
}

namespace {

// Gives the control points what their corners have.
template <class Kind>
void MoveToPoints(Kind* element, const std::vector<int>& pointCorners) {
    // pointCorners holds one corner per new point, or -1 for a point that no corner uses. With
    // direct values those are rearranged; otherwise just the indices are, and the values they lead
    // to stay where they are.
    if (!element || element->GetMappingMode() != Element::eByPolygonVertex) return;
    if (element->GetReferenceMode() == Element::eDirect) {
        FbxGatherEntries(element->GetDirectArray(), pointCorners);
    } else {
        FbxGatherEntries(element->GetIndexArray(), pointCorners);
    }
    element->SetMappingMode(Element::eByControlPoint);
}

}  // namespace

bool FbxMesh::SplitPoints(Element::EType channel) {
    const int before = GetControlPointsCount();
    // Nothing has changed yet when this returns false. Valid corners are needed because the loop
    // below uses them as indices without a check.
    if (!GetLayer(0) || before == 0 || !HasOnlyValidCorners()) return false;
    // What was set up for edge lookups belongs to the old points and edges, so it is ended before
    // either changes.
    EndGetMeshEdgeVertices();
    EndAddMeshEdgeIndex();

    // The first corner at a point keeps it, every other one gets a copy.
    std::vector<int> sources(static_cast<std::size_t>(before));
    std::iota(sources.begin(), sources.end(), 0);
    std::vector<int> cornerPoints, pointCorners(static_cast<std::size_t>(before), -1);
    // With four points and corners {0, 1, 2, 2, 1, 3}, corners 3 and 4 meet points that are taken
    // and get the copies 4 and 5. That gives cornerPoints {0, 1, 2, 4, 5, 3}, sources {0, 1, 2, 3,
    // 2, 1} and pointCorners {0, 1, 2, 5, 3, 4}.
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
    // The deformers still name old points, so they need the count from before the points were
    // gathered.
    GatherDeformers(*this, sources, before);
    FbxLayer& layer = *GetLayer(0);
    FbxLayerElementUV* uvs = layer.GetUVs(channel);
    if (uvs && layer.GetUVs()) SplitUVs(*uvs, cornerPoints, static_cast<int>(sources.size()));
    MoveToPoints(layer.GetNormals(), pointCorners);
    // Shapes are compared with the mesh value by value.
    for (FbxShape* shape : GetDistinctShapes()) {
        FbxLayer* shapeLayer = shape->GetLayer(0);
        if (!shapeLayer) continue;
        MoveToPoints(shapeLayer->GetNormals(), pointCorners);
        // The UVs of a shape follow only if the set that was split is the one that GetUVs()
        // returns by default.
        if (uvs && uvs == layer.GetUVs()) MoveToPoints(shapeLayer->GetUVs(), pointCorners);
    }
    // This has to come last: the steps above find edges and layer values through the old point
    // numbers.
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
        // mergeList[latest] is already a point that stays, so chains end at their first point. For
        // points at 0, 0.00008 and 0.00016 along a line the list is {0, 0, 0}, although the outer
        // two are further apart than kMergeDistance.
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
        // A list with a target out of range, or one that goes elsewhere itself, is refused before
        // anything changes. Lists from BuildMergeList pass this test.
        if (target < 0 || target >= before || mergeList[target] != target) return;
        // For a point that goes, this number has no meaning and isn't read, as corners are looked
        // up through mergeList first. With mergeList {0, 1, 0, 3}, kept is {0, 1, 3} and newPoints
        // {0, 1, 2, 2}; a corner at point 2 goes to 0, one at point 3 goes to 2.
        newPoints.push_back(static_cast<int>(kept.size()));
        if (target == point) kept.push_back(point);
    }
    if (static_cast<int>(kept.size()) == before) return;
    EndGetMeshEdgeVertices();
    EndAddMeshEdgeIndex();

    // These are the old point numbers. The spreading needs them, and it must come before the
    // points are gathered, while the data of the points that go can still be reached.
    const std::vector<int> corners(mPolygonVertices.begin(), mPolygonVertices.end());
    FbxSpreadToCorners(*this, corners);
    for (FbxShape* shape : GetDistinctShapes()) {
        if (shape->GetControlPointsCount() == before) FbxSpreadToCorners(*shape, corners);
    }
    FbxGatherPoints(*this, kept);
    // Only kept points are sources, so deformer entries of the others are dropped and the points
    // that stay keep their own weights.
    GatherDeformers(*this, kept, before);
    for (int& point : mPolygonVertices) {
        point = newPoints[std::size_t(mergeList[point])];
    }
    // Of the edges that join the same points now, the first one stays.
    BeginAddMeshEdgeIndex();
    FbxRemovedRuns doubles;
    for (int edge = 0; edge < GetMeshEdgeCount(); ++edge) {
        const int corner = mEdges[edge];
        const bool isSide = NextCorner(corner) >= 0;
        if (isSide && mSideEdges[std::size_t(FirstSide(corner))] != edge) doubles.Add(edge, 1);
    }
    // The lookup holds edge numbers, which shift once edges are removed, so it ends first.
    EndAddMeshEdgeIndex();
    RemoveEdges(doubles);
}

}  // namespace fbxsdk
