// The normals that control points give a polygon and its corners. They are as long as the areas that they
// stand on until FbxUnitNormal brings them to length 1.
#pragma once

#include <span>
#include <vector>

#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/geometry/fbxnearpoints.h"

namespace fbxsdk {

inline constexpr FbxVector4 kFbxNoNormal(0.0, 0.0, 0.0, 1.0);

inline bool FbxIsZeroVector(const FbxVector4& vector) {
    return vector[0] == 0.0 && vector[1] == 0.0 && vector[2] == 0.0;
}

// Length 1, or kFbxNoNormal.
inline FbxVector4 FbxUnitNormal(FbxVector4 direction) {
    direction.Normalize();
    direction[3] = 1.0;
    return direction;
}

// Of the polygon whose corners have these control points.
inline FbxVector4 FbxPolygonNormal(const FbxVector4* points, std::span<const int> corners) {
    FbxVector4 normal(0.0, 0.0, 0.0, 0.0);
    for (std::size_t i = 1; i + 1 < corners.size(); ++i) {
        const FbxVector4& origin = points[corners[0]];
        normal += (points[corners[i]] - origin).CrossProduct(points[corners[i + 1]] - origin);
    }
    return normal;
}

// Of one corner: zero when its sides lie in a line. `whole`: the polygon's, turned round when clockwise.
inline FbxVector4 FbxCornerNormal(const FbxVector4* points, std::span<const int> corners,
                                  std::size_t position, const FbxVector4& whole, bool clockwise = false) {
    // The sine of an angle that is none.
    constexpr double kStraight = 1e-6;
    const std::size_t last = corners.size() - 1;
    const FbxVector4& point = points[corners[position]];
    const FbxVector4 next = points[corners[position == last ? 0 : position + 1]] - point;
    const FbxVector4 previous = points[corners[position == 0 ? last : position - 1]] - point;
    const FbxVector4 normal = clockwise ? previous.CrossProduct(next) : next.CrossProduct(previous);
    const double longest = next.DotProduct(next) * previous.DotProduct(previous);
    if (!(normal.DotProduct(normal) > kStraight * kStraight * longest)) return kFbxNoNormal;
    // At a corner that points inwards.
    return normal.DotProduct(whole) < 0.0 ? -normal : normal;
}

// The mean direction of some of the normals.
inline FbxVector4 FbxMeanNormal(std::span<const FbxVector4> normals, std::span<const int> positions) {
    FbxVector4 sum(0.0, 0.0, 0.0, 0.0);
    for (const int position : positions) {
        sum += normals[std::size_t(position)];
    }
    sum /= double(positions.size());
    sum.Normalize();
    return sum;
}

// Components of equal normals differ by no more.
inline constexpr double kFbxEqualNormals = 1e-6;
// Drops the positions whose normal equals that of no other position in the list.
void FbxKeepSharedNormals(std::vector<int>& positions, std::span<const FbxVector4> normals,
                          FbxNearPoints<4>& workspace);

}  // namespace fbxsdk
