// The normals that some control points, or their corners, get: those of FbxMesh::GenerateNormals, by corner
// made equal where the mesh's own are, as by ConformNormalsTo. For meshes that differ in their points alone,
// like the shapes of one mesh: what doesn't depend on the points is worked out once. The mesh's polygons must
// stay as they are. One thread at a time.
#pragma once

#include <span>
#include <vector>

#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxCornerNormals {
public:
    // `own`: the mesh's normals, one for each corner; empty when only those of points are asked for.
    FbxCornerNormals(FbxMesh& mesh, std::span<const FbxVector4> own);

    // The control point's corners, in increasing order.
    std::span<const int> GetCorners(int point) const { return Part(mCorners, mCornerStarts, point); }
    // Calls visit(control point) for those before and behind the point's corners in their polygons.
    template <class Visit>
    void VisitBeside(int point, const Visit& visit) const {
        for (const int corner : GetCorners(point)) {
            const int polygon = mPolygons[std::size_t(corner)];
            if (polygon < 0) continue;
            const std::span<const int> vertices = GetVertices(polygon);
            const int position = corner - mPolygonStarts[std::size_t(polygon)];
            visit(position == 0 ? vertices.back() : vertices[std::size_t(position) - 1]);
            visit(position + 1 == int(vertices.size()) ? vertices[0] : vertices[std::size_t(position) + 1]);
        }
    }

    // Calls visit(control point) for all in the point's polygons, but for polygons that were visited since
    // SetPoints.
    template <class Visit>
    void VisitAround(int point, const Visit& visit) {
        for (const int corner : GetCorners(point)) {
            const int polygon = mPolygons[std::size_t(corner)];
            if (polygon < 0 || mIsKnown[std::size_t(polygon)]) continue;
            GetPolygonNormal(polygon);
            for (const int vertex : GetVertices(polygon))
                visit(vertex);
        }
    }

    // Whether every corner names a control point: else there are no normals.
    bool HasNormals() const { return mHasNormals; }
    // From here on the mesh's control points lie there.
    void SetPoints(const FbxVector4* points);
    // The normals of the point's corners, in the order of GetCorners. They are good until the next call.
    std::span<const FbxVector4> Generate(int point);
    // The one normal of the point itself.
    FbxVector4 GenerateForPoint(int point);

private:
    static std::span<const int> Part(std::span<const int> all, const std::vector<int>& starts, int part) {
        const int* start = &starts[std::size_t(part)];
        return all.subspan(std::size_t(start[0]), std::size_t(start[1] - start[0]));
    }
    std::span<const int> GetVertices(int polygon) const { return Part(mVertices, mPolygonStarts, polygon); }

    void FindPolygons(const FbxMesh& mesh);
    void FindCorners(int pointCount);
    void FindShared(std::span<const FbxVector4> own);
    // As long as the area; worked out once for the points at hand.
    const FbxVector4& GetPolygonNormal(int polygon);
    // The one that its polygon gives it.
    FbxVector4 GetCornerNormal(int corner);
    // Of the corners of one point; `sum`: that of their normals.
    FbxVector4 GetAverage(FbxVector4 sum, std::span<const int> corners);

    // The control points of all corners, and the polygon of each, -1 for none.
    std::span<const int> mVertices;
    std::vector<int> mPolygonStarts;
    std::vector<int> mPolygons;
    // By control point.
    std::vector<int> mCorners;
    std::vector<int> mCornerStarts;
    bool mHasNormals = false;
    // By corner; empty when none is smooth.
    std::vector<bool> mIsSmooth;
    // By place in mCorners: whether the mesh's own normal equals that of another corner there.
    std::vector<bool> mIsShared;

    const FbxVector4* mPoints = nullptr;
    std::vector<FbxVector4> mPolygonNormals;
    std::vector<bool> mIsKnown;
    // What Generate gave last, and which of these get one normal.
    std::vector<FbxVector4> mNormals;
    std::vector<int> mShared;
};

}  // namespace fbxsdk
