/*
 * Computes normals for a mesh's polygon corners, grouped by the control point they share. The
 * constructor builds the lookup tables once: corner to polygon, point to corners, and which
 * corners share a normal. SetPoints then supplies positions and must come before any normal is
 * asked for; it can be called again for moved points, as the tables depend on the topology and the
 * given normals only. Generate also needs the constructor to have been given normals of its own,
 * because it reads the table of shared corners.
 */
#include "fbxsdk/geometry/fbxcornernormals.h"

#include <algorithm>

#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxpolygonnormals.h"

namespace fbxsdk {

FbxCornerNormals::FbxCornerNormals(FbxMesh& mesh, std::span<const FbxVector4> own)
    : mVertices(mesh.GetPolygonVertices(), std::size_t(mesh.GetPolygonVertexCount())) {
    FindPolygons(mesh);
    FindCorners(mesh.GetControlPointsCount());
    // One vertex that names no control point rules out normals for the whole mesh, and the tables
    // below stay empty.
    if (!mHasNormals) return;
    mPolygonNormals.resize(std::size_t(mesh.GetPolygonCount()));
    if (own.empty()) return;
    FindShared(own);
    if (mesh.GetElementSmoothingCount() > 0) mIsSmooth = mesh.SmoothCorners();
}

void FbxCornerNormals::FindPolygons(const FbxMesh& mesh) {
    // Corners that no polygon covers keep -1, which the normal lookups answer with kFbxNoNormal.
    mPolygons.assign(mVertices.size(), -1);
    int end = 0;
    for (int polygon = 0; polygon < mesh.GetPolygonCount(); ++polygon) {
        const int first = mesh.GetPolygonVertexIndex(polygon);
        end = first + mesh.GetPolygonSize(polygon);
        mPolygonStarts.push_back(first);
        std::fill(mPolygons.begin() + first, mPolygons.begin() + end, polygon);
    }
    // One more entry marks the end, so that the last polygon has an upper bound like the others.
    mPolygonStarts.push_back(end);
}

void FbxCornerNormals::FindCorners(int pointCount) {
    const auto isPoint = [&](int point) { return point >= 0 && point < pointCount; };
    mHasNormals = std::all_of(mVertices.begin(), mVertices.end(), isPoint);
    // A counting sort. Counts go one slot late, so that the running sum turns them into starts.
    // Vertices 0, 1, 2, 0, 2, 3 over four points give starts 0, 2, 3, 5, 6 and corners 0, 3, 1, 2,
    // 4, 5: point 2 owns places 3 and 4, which hold corners 2 and 4.
    mCornerStarts.assign(std::size_t(pointCount) + 1, 0);
    for (const int point : mVertices) {
        if (isPoint(point)) ++mCornerStarts[std::size_t(point) + 1];
    }
    for (std::size_t point = 1; point < mCornerStarts.size(); ++point) {
        mCornerStarts[point] += mCornerStarts[point - 1];
    }
    mCorners.resize(mVertices.size());
    std::vector<int> ends(mCornerStarts.begin(), mCornerStarts.end() - 1);
    for (std::size_t corner = 0; corner < mVertices.size(); ++corner) {
        if (!isPoint(mVertices[corner])) continue;
        mCorners[std::size_t(ends[std::size_t(mVertices[corner])]++)] = int(corner);
    }
}

void FbxCornerNormals::FindShared(std::span<const FbxVector4> own) {
    mIsShared.resize(mCorners.size());
    FbxNearPoints<4> workspace(kFbxEqualNormals);
    std::vector<int> shared;
    for (std::size_t point = 0; point + 1 < mCornerStarts.size(); ++point) {
        const std::span<const int> corners = GetCorners(int(point));
        // A pair is conformed by nobody else.
        if (corners.size() < 3) continue;
        shared.assign(corners.begin(), corners.end());
        FbxKeepSharedNormals(shared, own, workspace);
        auto place = std::size_t(mCornerStarts[point]);
        for (const int corner : shared) {
            // Moves forward only, so the kept corners must be a subset of the point's corners in
            // unchanged order; otherwise the search would run past them.
            while (mCorners[place] != corner) {
                ++place;
            }
            mIsShared[place] = true;
        }
    }
}

void FbxCornerNormals::SetPoints(const FbxVector4* points) {
    mPoints = points;
    // New positions make every stored polygon normal stale; each is computed again when first
    // asked for.
    mIsKnown.assign(mPolygonNormals.size(), false);
}

const FbxVector4& FbxCornerNormals::GetPolygonNormal(int polygon) {
    if (polygon < 0) return kFbxNoNormal;
    FbxVector4& normal = mPolygonNormals[std::size_t(polygon)];
    if (!mIsKnown[std::size_t(polygon)]) normal = FbxPolygonNormal(mPoints, GetVertices(polygon));
    mIsKnown[std::size_t(polygon)] = true;
    return normal;
}

FbxVector4 FbxCornerNormals::GetCornerNormal(int corner) {
    const int polygon = mPolygons[std::size_t(corner)];
    if (polygon < 0) return kFbxNoNormal;
    // Turns the mesh-wide corner index into a position within its polygon.
    const std::size_t position = std::size_t(corner - mPolygonStarts[std::size_t(polygon)]);
    return FbxCornerNormal(mPoints, GetVertices(polygon), position, GetPolygonNormal(polygon));
}

// Where all corners lie on straight lines, the polygons know the direction.
FbxVector4 FbxCornerNormals::GetAverage(FbxVector4 sum, std::span<const int> corners) {
    if (!FbxIsZeroVector(sum)) return FbxUnitNormal(sum);
    for (const int corner : corners) {
        sum += GetPolygonNormal(mPolygons[std::size_t(corner)]);
    }
    return FbxUnitNormal(sum);
}

// Averages over all corners of the point, without regard to smoothing or shared normals.
FbxVector4 FbxCornerNormals::GenerateForPoint(int point) {
    const std::span<const int> corners = GetCorners(point);
    FbxVector4 sum(0.0, 0.0, 0.0, 0.0);
    for (const int corner : corners) {
        sum += GetCornerNormal(corner);
    }
    return GetAverage(sum, corners);
}

// The result refers to mNormals and lasts until the next call, which overwrites it.
std::span<const FbxVector4> FbxCornerNormals::Generate(int point) {
    const std::span<const int> corners = GetCorners(point);
    mNormals.clear();
    FbxVector4 sum(0.0, 0.0, 0.0, 0.0);
    for (const int corner : corners) {
        mNormals.push_back(GetCornerNormal(corner));
        sum += mNormals.back();
    }
    // Without smoothing data no corner takes the average, so it isn't computed.
    const FbxVector4 average = mIsSmooth.empty() ? kFbxNoNormal : GetAverage(sum, corners);
    mShared.clear();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        FbxVector4& normal = mNormals[i];
        if (!mIsSmooth.empty() && mIsSmooth[std::size_t(corners[i])]) {
            normal = average;
        } else {
            const int polygon = mPolygons[std::size_t(corners[i])];
            // A corner without a direction of its own falls back on its polygon's normal.
            normal = FbxUnitNormal(FbxIsZeroVector(normal) ? GetPolygonNormal(polygon) : normal);
        }
        // mIsShared runs parallel to mCorners, hence the point's start plus i; mShared holds
        // positions in mNormals, not corner numbers.
        if (mIsShared[std::size_t(mCornerStarts[std::size_t(point)]) + i]) mShared.push_back(int(i));
    }
    if (mShared.empty()) return mNormals;
    // Taken after smoothing and before any shared normal is replaced, so each enters the mean with
    // its own value.
    const FbxVector4 mean = FbxMeanNormal(mNormals, mShared);
    for (const int i : mShared) {
        mNormals[std::size_t(i)] = mean;
    }
    return mNormals;
}

}  // namespace fbxsdk
