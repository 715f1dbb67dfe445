// Normals: generated from polygons and smoothing, made equal to those of another mesh, and read by corner.
#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxpolygonnormals.h"

namespace fbxsdk {

namespace {

// Whether smoothing is on for a polygon or an edge.
bool IsSmooth(const FbxLayerElementSmoothing& smoothing, int component) {
    const std::span<const int> values = smoothing.GetDirectArray().Values();
    // Indices lead from the component to its value: with indices 2, 0, component 1 reads value 0.
    // Whatever can't be found counts as not smooth, including the -1 of a side without an edge.
    if (smoothing.GetReferenceMode() != FbxLayerElement::eDirect) {
        const std::span<const int> indices = smoothing.GetIndexArray().Values();
        if (component < 0 || std::size_t(component) >= indices.size()) return false;
        component = indices[std::size_t(component)];
    }
    return component >= 0 && std::size_t(component) < values.size() && values[std::size_t(component)] > 0;
}

}  // namespace

// ---- Corners and their normals

bool FbxMesh::HasOnlyValidCorners() const {
    // VisitCornerNormals reads control points without checking, so the methods that use it ask
    // this first. An empty mesh passes.
    const int points = GetControlPointsCount();
    const auto isValid = [points](int point) { return point >= 0 && point < points; };
    return std::all_of(mPolygonVertices.begin(), mPolygonVertices.end(), isValid);
}

template <class Visit>
void FbxMesh::VisitCornerNormals(bool clockwise, const Visit& visit) const {
    const FbxVector4* points = GetControlPoints();
    for (const PolygonDef& polygon : mPolygons) {
        const std::span<const int> corners(mPolygonVertices.GetArray() + polygon.mIndex,
                                           std::size_t(polygon.mSize));
        // The direction of the whole polygon is worked out once and handed to every corner, for
        // the visitors that need it where a corner gives no direction of its own.
        FbxVector4 whole = FbxPolygonNormal(points, corners);
        if (clockwise) whole = -whole;
        for (std::size_t i = 0; i < corners.size(); ++i) {
            // The visitor gets the corner's number in the mesh, not in its polygon: corner 2 of a
            // polygon that starts at 8 arrives as 10.
            visit(polygon.mIndex + int(i), FbxCornerNormal(points, corners, i, whole, clockwise), whole);
        }
    }
}

void FbxMesh::ComputeNormalsPerCtrlPoint(FbxArray<VertexNormalInfo>& normals, bool clockwise) {
    normals.Clear();
    // Bad corners leave the list empty, which callers must tell from one entry for each control
    // point.
    if (!HasOnlyValidCorners()) return;
    normals.Resize(GetControlPointsCount());
    const int* corners = mPolygonVertices.GetArray();
    VertexNormalInfo* infos = normals.GetArray();
    VisitCornerNormals(clockwise, [&](int corner, const FbxVector4& normal, const FbxVector4&) {
        // The sums keep their length; AverageNormals makes unit vectors of them at the end.
        infos[corners[corner]].mSum += normal;
        ++infos[corners[corner]].mCount;
    });
    // Where all corners of a point lie on straight lines, the polygons know the direction.
    std::vector<bool> isOpen;
    for (const VertexNormalInfo& info : normals) {
        // Points that no polygon uses have a count of 0 and stay out, so their sum remains zero.
        isOpen.push_back(info.mCount > 0 && FbxIsZeroVector(info.mSum));
    }
    // The second walk over all polygons is needed only if some point is still without a direction.
    if (std::find(isOpen.begin(), isOpen.end(), true) == isOpen.end()) return;
    VisitCornerNormals(clockwise, [&](int corner, const FbxVector4&, const FbxVector4& whole) {
        if (isOpen[std::size_t(corners[corner])]) infos[corners[corner]].mSum += whole;
    });
}

void FbxMesh::ComputeNormalsPerPolygonVertex(FbxArray<VertexNormalInfo>& normals, bool clockwise) {
    normals.Clear();
    if (!HasOnlyValidCorners()) return;
    normals.Resize(GetPolygonVertexCount());
    VisitCornerNormals(clockwise, [&](int corner, const FbxVector4& normal, const FbxVector4& whole) {
        // Nothing is shared between polygons here, so each count is 1. A corner on a straight line
        // takes the direction of its polygon.
        normals[corner] = {FbxUnitNormal(FbxIsZeroVector(normal) ? whole : normal), 1};
    });
}

std::vector<FbxVector4> FbxMesh::AverageNormals(bool clockwise) {
    FbxArray<VertexNormalInfo> infos;
    // The result has one normal for each control point, in their order, or none at all if a corner
    // is invalid.
    ComputeNormalsPerCtrlPoint(infos, clockwise);
    std::vector<FbxVector4> normals;
    normals.reserve(std::size_t(infos.GetCount()));
    for (const VertexNormalInfo& info : infos) {
        normals.push_back(FbxUnitNormal(info.mSum));
    }
    return normals;
}

// ---- Generating normals

std::vector<bool> FbxMesh::SmoothCorners() {
    std::vector<bool> isSmooth(static_cast<std::size_t>(GetPolygonVertexCount()));
    for (int i = 0; i < GetElementSmoothingCount(); ++i) {
        const FbxLayerElementSmoothing& smoothing = *GetElementSmoothing(i);
        // In a mesh without edges the lookup would return numbers of sides, which must not be used
        // to read values by edge.
        const bool isByEdge =
            smoothing.GetMappingMode() == FbxLayerElement::eByEdge && GetMeshEdgeCount() > 0;
        if (!isByEdge && smoothing.GetMappingMode() != FbxLayerElement::eByPolygon) continue;
        // Begin and End don't nest, so a lookup that was already open has to stay open for whoever
        // opened it.
        const bool isLookupMine = isByEdge && !mAddingEdges;
        if (isLookupMine) BeginGetMeshEdgeIndexForPolygon();
        for (int polygon = 0; polygon < GetPolygonCount(); ++polygon) {
            const PolygonDef& corners = mPolygons[polygon];
            for (int position = 0; position < corners.mSize; ++position) {
                const int component = isByEdge ? GetMeshEdgeIndexForPolygon(polygon, position) : polygon;
                if (!IsSmooth(smoothing, component)) continue;
                // Both ends of the side.
                isSmooth[std::size_t(corners.mIndex + position)] = true;
                // The remainder closes the polygon: from position 3 of a quad, (3 + 1) % 4 leads
                // back to 0. A corner is smooth if either of its sides is, in any of the smoothing
                // elements.
                isSmooth[std::size_t(corners.mIndex + (position + 1) % corners.mSize)] = true;
            }
        }
        if (isLookupMine) EndGetMeshEdgeIndexForPolygon();
    }
    return isSmooth;
}

void FbxMesh::MapByCorner(FbxLayerElement& element) const {
    const int corners = GetPolygonVertexCount();
    if (corners == 0) return;
    // If corner i uses control point i throughout, values in corner order are in point order too,
    // and the simpler mapping fits. Corners 0, 1, 2 on three points qualify; 0, 2, 1 don't.
    bool isByPoint = corners == GetControlPointsCount();
    for (int corner = 0; corner < corners && isByPoint; ++corner) {
        isByPoint = mPolygonVertices[corner] == corner;
    }
    element.SetMappingMode(isByPoint ? FbxLayerElement::eByControlPoint : FbxLayerElement::eByPolygonVertex);
}

void FbxMesh::GenerateNormalsByCtrlPoint(bool clockwise) {
    if (!HasOnlyValidCorners()) return;
    const std::vector<FbxVector4> normals = AverageNormals(clockwise);
    InitNormals(0);
    // These are in control point order. Corners were checked before InitNormals, so a mesh with
    // invalid ones keeps the normals it had.
    GetLayer(0)->GetNormals()->GetDirectArray().SetValues(normals);
}

bool FbxMesh::GenerateNormals(bool overwrite, bool byControlPoint, bool clockwise) {
    if (!GetLayer(0)) return false;
    // Existing normals count as success, whatever their mapping or direction.
    if (GetLayer(0)->GetNormals() && !overwrite) return true;
    if (!HasOnlyValidCorners()) return false;
    if (byControlPoint) {
        GenerateNormalsByCtrlPoint(clockwise);
        return true;
    }
    // Both stay empty without smoothing elements, and every corner then gets the normal of its own
    // polygon.
    std::vector<bool> isSmooth;
    std::vector<FbxVector4> averages;
    if (GetElementSmoothingCount() > 0) {
        isSmooth = SmoothCorners();
        // The average takes in all polygons at a point, not only those joined by smooth sides.
        averages = AverageNormals(clockwise);
    }
    const int corners = GetPolygonVertexCount();
    InitNormals(corners);
    // Must come before the allocation, as an empty result there is taken for a failure.
    if (corners == 0) return true;
    FbxLayerElementNormal& normals = *GetLayer(0)->GetNormals();
    MapByCorner(normals);
    const std::span<FbxVector4> values = normals.GetDirectArray().Allocate(corners);
    if (values.empty()) return false;
    // Corners of no polygon.
    std::fill_n(values.begin(), GetPolygonCount() > 0 ? mPolygons[0].mIndex : corners, kFbxNoNormal);
    VisitCornerNormals(clockwise, [&](int corner, const FbxVector4& normal, const FbxVector4& whole) {
        // A smooth corner takes the average of its control point, so smooth corners at one point
        // agree; a hard one keeps its own direction, or that of its polygon if it lies on a
        // straight line.
        const bool isAverage = !isSmooth.empty() && isSmooth[std::size_t(corner)];
        values[std::size_t(corner)] = isAverage ? averages[std::size_t(mPolygonVertices[corner])]
                                                : FbxUnitNormal(FbxIsZeroVector(normal) ? whole : normal);
    });
    return true;
}

// ---- The normals of another mesh

bool FbxMesh::HasSamePolygons(const FbxMesh& mesh) const {
    const auto isEqual = [](const PolygonDef& a, const PolygonDef& b) {
        return a.mIndex == b.mIndex && a.mSize == b.mSize;
    };
    // Positions of control points aren't compared, only their count. Equal corners and polygons
    // make a corner number mean the same in both meshes.
    return GetControlPointsCount() == mesh.GetControlPointsCount() &&
           mPolygonVertices == mesh.mPolygonVertices &&
           std::equal(mPolygons.begin(), mPolygons.end(), mesh.mPolygons.begin(), mesh.mPolygons.end(),
                      isEqual);
}

namespace {

bool HaveSameForm(const FbxLayerElementNormal& a, const FbxLayerElementNormal& b) {
    const bool isIndexed = a.GetReferenceMode() != FbxLayerElement::eDirect;
    // Equal sizes let a position found in one element be used in the other. The indices themselves
    // may differ.
    return a.GetMappingMode() == b.GetMappingMode() && a.GetReferenceMode() == b.GetReferenceMode() &&
           a.GetDirectArray().Values().size() == b.GetDirectArray().Values().size() &&
           (!isIndexed || a.GetIndexArray().Values().size() == b.GetIndexArray().Values().size());
}

}  // namespace

// Keeps the positions whose normal is near that of another entry in the list. For normals A, B, A
// the pass from the front marks the last and the pass from the back the first, so both A stay and
// B goes. A single pass would miss one end of each group.
void FbxKeepSharedNormals(std::vector<int>& positions, std::span<const FbxVector4> normals,
                          FbxNearPoints<4>& before) {
    std::vector<bool> isShared(positions.size());
    const auto normalOf = [&](std::size_t i) -> const FbxVector4& {
        return normals[std::size_t(positions[i])];
    };
    // Each looks at those before it, first from the front and then from the back.
    for (const bool fromBack : {false, true}) {
        const auto nth = [&](std::size_t i) { return fromBack ? positions.size() - 1 - i : i; };
        // The numbers that come back as "other" count the entries of the current pass, so each
        // pass must start empty; nth turns them into places in the list.
        before.Clear();
        for (std::size_t i = 0; i < positions.size(); ++i) {
            const FbxVector4& normal = normalOf(nth(i));
            const auto isEqual = [&](int other) {
                return before.AreNear(normalOf(nth(std::size_t(other))), normal);
            };
            if (before.Add(normal, 0, isEqual) >= 0) isShared[nth(i)] = true;
        }
    }
    std::size_t kept = 0;
    for (std::size_t i = 0; i < positions.size(); ++i) {
        // Compacts in place: the write position never overtakes the read position, and the order
        // is kept.
        if (isShared[i]) positions[kept++] = positions[i];
    }
    positions.resize(kept);
}

namespace {

// Gives the corners of a point one normal where the reference has equal ones.
void ConformPoint(FbxLayerElementNormal& element, const FbxArray<int>& corners,
                  std::span<const FbxVector4> reference, FbxNearPoints<4>& workspace) {
    std::vector<int> positions;
    const std::span<const int> indices = element.GetIndexArray().Values();
    for (const int corner : corners) {
        int position = corner;
        if (element.GetReferenceMode() != FbxLayerElement::eDirect) {
            // A corner beyond the index array gets -1 and drops out below.
            position = std::size_t(corner) < indices.size() ? indices[std::size_t(corner)] : -1;
        }
        if (position >= 0 && std::size_t(position) < reference.size()) positions.push_back(position);
    }
    FbxKeepSharedNormals(positions, reference, workspace);
    // Repeats go only after the search for shared normals. Two corners with the same position
    // count as sharing: of 4, 7, 4 the position 4 is kept even if 7 differs, and enters the mean
    // once.
    std::sort(positions.begin(), positions.end());
    positions.erase(std::unique(positions.begin(), positions.end()), positions.end());
    if (positions.empty()) return;
    // The reference only decides which positions belong together; the mean is taken from this
    // mesh's own normals.
    const FbxVector4 mean = FbxMeanNormal(element.GetDirectArray().Values(), positions);
    for (const int position : positions) {
        element.GetDirectArray().SetAt(position, mean);
    }
}

}  // namespace

bool FbxMesh::ConformNormalsTo(const FbxMesh* mesh) {
    if (!mesh || !HasSamePolygons(*mesh)) return false;
    const int elements = GetElementNormalCount();
    if (elements != mesh->GetElementNormalCount()) return false;
    // All elements are compared before the first is changed, so a mismatch leaves the normals
    // untouched.
    for (int i = 0; i < elements; ++i) {
        if (!HaveSameForm(*GetElementNormal(i), *mesh->GetElementNormal(i))) return false;
    }
    ControlPointToVerticesMap corners;
    ComputeControlPointToVerticesMap(corners);
    // One workspace serves all points, as each pass of FbxKeepSharedNormals empties it.
    FbxNearPoints<4> workspace(kFbxEqualNormals);
    for (int i = 0; i < elements; ++i) {
        const std::span<const FbxVector4> reference = mesh->GetElementNormal(i)->GetDirectArray().Values();
        for (int point = 0; point < corners.GetCount(); ++point) {
            // A pair is conformed by nobody else.
            if (corners[point]->GetCount() >= 3) {
                ConformPoint(*GetElementNormal(i), *corners[point], reference, workspace);
            }
        }
    }
    return corners.Valid();
}

// ---- Reading

bool FbxMesh::CheckIfVertexNormalsCCW() {
    // The length of the difference; between unit vectors it allows about 0.6 degrees.
    constexpr double kSame = 0.01;
    const FbxLayerElementNormal* element = GetLayer(0) ? GetLayer(0)->GetNormals() : nullptr;
    if (!element || !HasOnlyValidCorners()) return false;
    const std::span<const FbxVector4> values = element->GetDirectArray().Values();
    const std::span<const int> indices = element->GetIndexArray().Values();
    const bool isIndexed = element->GetReferenceMode() != FbxLayerElement::eDirect;
    const std::vector<FbxVector4> expected = AverageNormals(false);
    // Expected normals are numbered by control point, so the indices have to be as many.
    if (isIndexed && indices.size() != expected.size()) return false;
    for (std::size_t point = 0; point < expected.size(); ++point) {
        // A negative index turns into a huge unsigned number and fails the range check below.
        const std::size_t position = isIndexed ? std::size_t(indices[point]) : point;
        // One matching point is enough for true; false means that none matched.
        if (position < values.size() && (values[position] - expected[point]).Length() < kSame) return true;
    }
    return false;
}

bool FbxMesh::GetPolygonVertexNormal(int polygon, int position, FbxVector4& normal) const {
    // Only the first normal element is read. A corner with index -1 counts as a failure, because
    // unmapped corners aren't allowed here.
    return GetPolygonVertexLayerElementValue(GetElementNormal(0), polygon, position, normal, false);
}

bool FbxMesh::GetPolygonVertexNormals(FbxArray<FbxVector4>& normals) const {
    normals.Clear();
    normals.Resize(GetPolygonVertexCount());
    int corner = 0;
    for (int polygon = 0; polygon < GetPolygonCount(); ++polygon) {
        for (int position = 0; position < mPolygons[polygon].mSize; ++position) {
            if (GetPolygonVertexNormal(polygon, position, normals[corner++])) continue;
            // One corner without a normal empties the whole list, so a caller never gets a partly
            // filled one. A mesh without polygons succeeds.
            normals.Clear();
            return false;
        }
    }
    return true;
}

}  // namespace fbxsdk
