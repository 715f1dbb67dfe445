// UVs by corner, and the tangents and binormals that follow from them.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <numeric>
#include <span>
#include <utility>
#include <vector>

#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnearpoints.h"

namespace fbxsdk {

namespace {

constexpr double kEqualNormals = 1e-6;
// The sine of the angle between the UV sides of a triangle without an area.
constexpr double kFlat = 1e-6;

double Length(double u, double v) {
    return std::sqrt(u * u + v * v);
}

// Twice the area that three UVs span.
double AreaOf(const FbxVector2* uvs) {
    // The sign tells which way the UVs turn: (0, 0), (1, 0), (0, 1) gives 1, and with the last two
    // swapped it gives -1, as for mirrored UVs.
    return (uvs[1][0] - uvs[0][0]) * (uvs[2][1] - uvs[0][1]) -
           (uvs[1][1] - uvs[0][1]) * (uvs[2][0] - uvs[0][0]);
}

bool IsFlat(const FbxVector2* uvs) {
    const double side1 = Length(uvs[1][0] - uvs[0][0], uvs[1][1] - uvs[0][1]);
    const double side2 = Length(uvs[2][0] - uvs[0][0], uvs[2][1] - uvs[0][1]);
    // The area is the product of the sides and the sine of their angle, so the test doesn't depend
    // on the scale of the UVs. Sides of 2 and 3 at a right angle compare 6 with 0.000006. Written
    // with a negation so that a side of length zero, where 0 > 0 fails, and a NaN count as flat
    // too.
    return !(std::abs(AreaOf(uvs)) > kFlat * side1 * side2);
}

}  // namespace

// All arrays hold three entries, one per corner. The tangent follows the direction in which U
// grows, made perpendicular to the normal of the corner; the binormal comes from normal and
// tangent, and its sign from the direction of V.
void ComputeTangentsForTriangle(FbxVector4* tangents, FbxVector4* binormals, const FbxVector4* points,
                                const FbxVector4* normals, const FbxVector2* uvs) {
    const double u1 = uvs[1][0] - uvs[0][0], v1 = uvs[1][1] - uvs[0][1];
    const double u2 = uvs[2][0] - uvs[0][0], v2 = uvs[2][1] - uvs[0][1];
    const double area = AreaOf(uvs);
    const bool isFlat = IsFlat(uvs);
    // How much each coordinate changes with U and with V.
    FbxVector4 byU(0.0, 0.0, 0.0, 0.0), byV(0.0, 0.0, 0.0, 0.0);
    for (int i = 0; i < 3; ++i) {
        const double side1 = points[1][i] - points[0][i];
        const double side2 = points[2][i] - points[0][i];
        // Normal of the plane through the three (coordinate, U, V) triples; the slopes of that
        // plane are the changes wanted. For UVs (0, 0), (1, 0), (0, 1) and x values 0, 2, 0 it is
        // (1, -2, 0), so x changes by 2 with U and by 0 with V.
        FbxVector4 plane(area, v1 * side2 - side1 * v2, side1 * u2 - u1 * side2);
        // The area is the divisor below and is close to zero here, so the plane is scaled to
        // length one and 1 takes the place of the divisor.
        if (isFlat) {
            plane.Normalize();
            plane[0] = 1.0;
        }
        byU[i] = -plane[1] / plane[0];
        byV[i] = -plane[2] / plane[0];
    }
    double handedness = 0.0;
    for (int i = 0; i < 3; ++i) {
        // Takes away the part of byU that runs along the normal.
        tangents[i] = byU - normals[i] * normals[i].DotProduct(byU);
        tangents[i].Normalize();
        // Summed over the three corners, so the whole triangle gets one sign even if its normals
        // differ. A sum of zero counts as positive.
        handedness += tangents[i].CrossProduct(byV).DotProduct(normals[i]);
    }
    const double sign = handedness >= 0.0 ? 1.0 : -1.0;
    for (int i = 0; i < 3; ++i) {
        tangents[i][3] = sign;
        // Needs the finished tangent. The sign turns the binormal around where the UVs are
        // mirrored.
        binormals[i] = normals[i].CrossProduct(tangents[i]);
        binormals[i].Normalize();
        binormals[i] *= sign;
        // Set last, because the multiplication by the sign comes before it and the fourth value
        // has to end up as 1.
        binormals[i][3] = 1.0;
    }
}

// ---- Reading UVs

bool FbxMesh::GetPolygonVertexUV(int polygon, int position, const char* uvSetName, FbxVector2& uv,
                                 bool& unmapped) const {
    const FbxLayerElementUV* uvs = GetElementUV(uvSetName);
    int index;
    // On this return uv is left as it was, and so is unmapped.
    if (!uvs || !GetPolygonVertexLayerElementIndex(uvs, polygon, position, index)) return false;
    // An index of -1 marks a corner without a UV. That is no failure by itself: the value is still
    // asked for.
    unmapped = index == -1;
    return GetPolygonVertexLayerElementValue(uvs, polygon, position, uv, true);
}

bool FbxMesh::GetPolygonVertexUVs(const char* uvSetName, FbxArray<FbxVector2>& uvs,
                                  FbxArray<int>* unmapped) const {
    uvs.Clear();
    uvs.Resize(GetPolygonVertexCount());
    if (unmapped) unmapped->Clear();
    const FbxLayerElementUV* element = GetElementUV(uvSetName);
    int corner = 0;
    for (int polygon = 0; polygon < GetPolygonCount(); ++polygon) {
        // corner runs on over all polygons, so uvs is filled in the order of the polygons and
        // their positions.
        for (int position = 0; position < mPolygons[polygon].mSize; ++position, ++corner) {
            int index;
            if (!GetPolygonVertexLayerElementIndex(element, polygon, position, index) ||
                !GetPolygonVertexLayerElementValue(element, polygon, position, uvs[corner], true)) {
                // One corner that can't be read empties the whole result. The list of unmapped
                // corners keeps what it had by then.
                uvs.Clear();
                return false;
            }
            if (index == -1 && unmapped) unmapped->Add(corner);
        }
    }
    // A mesh without polygons ends here too, with an empty list, whether the set exists or not.
    return true;
}

// ---- Generating tangents

void FbxMesh::ComputeTangents(const FbxLayerElementUV& uvSet, std::span<FbxVector4> tangents,
                              std::span<FbxVector4> binormals) const {
    const FbxLayerElementNormal* normalElement = GetElementNormal(0);
    for (int polygon = 0; polygon < GetPolygonCount(); ++polygon) {
        const int first = mPolygons[polygon].mIndex;
        FbxVector4 points[3], normals[3], newTangents[3], newBinormals[3];
        FbxVector2 uvs[3];
        // Normal and UV are set to a start value first, because the arrays are used again for the
        // next triangle and the results of the reads aren't checked.
        const auto load = [&](int slot, int position) {
            points[slot] = GetControlPointAt(mPolygonVertices[first + position]);
            normals[slot].Set(0.0, 0.0, 0.0);
            uvs[slot] = FbxVector2();
            GetPolygonVertexLayerElementValue(normalElement, polygon, position, normals[slot], false);
            GetPolygonVertexLayerElementValue(&uvSet, polygon, position, uvs[slot], true);
        };
        // Triangle `third` joins corner 0 with the corners third - 1 and third, so a quad has the
        // triangles (0, 1, 2) and (0, 2, 3).
        const auto loadTriangle = [&](int third) {
            load(0, 0);
            load(1, third - 1);
            load(2, third);
        };
        // A fan of triangles. Each corner gets what the first one that has it says.
        int firstWhole = 0;
        bool isAnyFlat = false;
        for (int third = 2; third < mPolygons[polygon].mSize; ++third) {
            loadTriangle(third);
            if (IsFlat(uvs)) {
                isAnyFlat = true;
            } else if (firstWhole == 0) {
                firstWhole = third;
            }
            ComputeTangentsForTriangle(newTangents, newBinormals, points, normals, uvs);
            // The first triangle fills the corners 0, 1 and 2, a later one just its own last
            // corner. For third = 3 only slot 2 runs, and the corner is first + 3 - 2 + 2 = first
            // + 3.
            for (int slot = third == 2 ? 0 : 2; slot < 3; ++slot) {
                const int corner = first + third - 2 + slot;
                if (!IsControlPoint(mPolygonVertices[corner])) continue;
                tangents[std::size_t(corner)] = newTangents[slot];
                binormals[std::size_t(corner)] = newBinormals[slot];
            }
        }
        // On a straight side that triangle is flat and says nothing: the corner goes by one that isn't.
        for (int position = 0; position < mPolygons[polygon].mSize && isAnyFlat && firstWhole > 0;
             ++position) {
            // Loads the triangle the corner got its tangent from: number 2 for positions 0 to 2,
            // otherwise the one with the number of the position.
            loadTriangle(std::max(position, 2));
            const std::size_t corner = std::size_t(first + position);
            if (!IsFlat(uvs) || !IsControlPoint(mPolygonVertices[int(corner)])) continue;
            // The normal of the corner itself, which sits in slot 0, 1 or 2 for those positions
            // and in slot 2 for later ones. It is copied because the next load overwrites the
            // slots.
            const FbxVector4 normal = normals[std::min(position, 2)];
            loadTriangle(firstWhole);
            // With the same normal in all slots, the result in slot 0 fits this corner, though the
            // triangle may not contain it.
            std::fill_n(normals, 3, normal);
            ComputeTangentsForTriangle(newTangents, newBinormals, points, normals, uvs);
            tangents[corner] = newTangents[0];
            binormals[corner] = newBinormals[0];
        }
    }
}

namespace {

// One corner of a control point, with what decides whether it shares its tangent with others there.
struct PerVtxData {
    // Index of the corner in the tangents and binormals, not in the list of its point.
    int mPolygonVertex = 0;
    int mUVIndex = 0;
    // Set by GroupCorners; ShareDirections uses it as an index into its sums.
    int mMergeGroup = 0;
    FbxVector4 mNormal;
};

// Numbers the groups of corners that agree: each joins the latest one before it. Returns how many there are.
int GroupCorners(std::vector<PerVtxData>& corners, std::span<const FbxVector4> tangents,
                 bool ignoreHandedness, FbxNearPoints<4>& workspace) {
    int groups = 0;
    // Every corner is added in turn after this, so the numbers that Add returns are also indices
    // into corners.
    workspace.Clear();
    for (PerVtxData& corner : corners) {
        const double hand = ignoreHandedness ? 0.0 : tangents[std::size_t(corner.mPolygonVertex)][3];
        const auto agrees = [&](int index) {
            const PerVtxData& other = corners[std::size_t(index)];
            return other.mUVIndex == corner.mUVIndex && workspace.AreNear(other.mNormal, corner.mNormal) &&
                   (ignoreHandedness || tangents[std::size_t(other.mPolygonVertex)][3] == hand);
        };
        // Corners with different keys can't agree, so the key narrows the search. UV index 3 gives
        // 6, or 7 with a negative hand. The index is widened to 64 bits before doubling, so that
        // even -1, which turns into the largest 32-bit number, doesn't overflow.
        const std::uint64_t key = std::uint64_t(std::uint32_t(corner.mUVIndex)) * 2 + (hand < 0.0);
        const int latest = workspace.Add(corner.mNormal, key, agrees);
        // Joining the group of the latest match lets groups grow in chains: the first and last
        // normal of a group may be further apart than the limit.
        corner.mMergeGroup = latest < 0 ? groups++ : corners[std::size_t(latest)].mMergeGroup;
    }
    return groups;
}

// Gives all corners of a group the direction of their sum.
void ShareDirections(const std::vector<PerVtxData>& corners, int groups, std::span<FbxVector4> directions) {
    std::vector<FbxVector4> sums(std::size_t(groups), FbxVector4(0.0, 0.0, 0.0, 0.0));
    for (const PerVtxData& corner : corners) {
        sums[std::size_t(corner.mMergeGroup)] += directions[std::size_t(corner.mPolygonVertex)];
    }
    for (FbxVector4& sum : sums) {
        sum.Normalize();
        // The fourth value is the sum of the signs, brought back to 1 or -1. Signs can differ
        // within a group when handedness is ignored; then the majority decides, and a tie gives 1.
        sum[3] = sum[3] >= 0.0 ? 1.0 : -1.0;
    }
    // A second loop, because a direction may be replaced only after it has gone into its sum.
    for (const PerVtxData& corner : corners) {
        directions[std::size_t(corner.mPolygonVertex)] = sums[std::size_t(corner.mMergeGroup)];
    }
}

}  // namespace

void FbxMesh::MergeTangents(const FbxLayerElementUV& uvSet, bool ignoreHandedness,
                            std::span<FbxVector4> tangents, std::span<FbxVector4> binormals) const {
    // The corners with a tangent, by control point.
    std::vector<int> starts(std::size_t(GetControlPointsCount()) + 1);
    // Used for counting and for filling, so both see the same corners in the same order. Polygons
    // with fewer than three corners are left out, as they have no tangents.
    const auto visit = [&](const auto& use) {
        for (int polygon = 0; polygon < GetPolygonCount(); ++polygon) {
            for (int position = 0; position < mPolygons[polygon].mSize && mPolygons[polygon].mSize >= 3;
                 ++position) {
                const int point = mPolygonVertices[mPolygons[polygon].mIndex + position];
                if (IsControlPoint(point)) use(std::size_t(point), polygon, position);
            }
        }
    };
    // Counts go one place up, so that after the running sum the corners of a point lie from
    // starts[point] up to starts[point + 1]. Corners at the points {0, 1, 2, 2, 1, 3} give starts
    // {0, 1, 3, 5, 6}: point 1 has the places 1 and 2.
    visit([&](std::size_t point, int, int) { ++starts[point + 1]; });
    std::partial_sum(starts.begin(), starts.end(), starts.begin());
    std::vector<std::pair<int, int>> corners(std::size_t(starts.back()));
    // The next free place of each point. It is a copy, since starts is still needed below to find
    // the ranges.
    std::vector<int> ends(starts.begin(), starts.end() - 1);
    visit([&](std::size_t point, int polygon, int position) {
        corners[std::size_t(ends[point]++)] = {polygon, position};
    });

    std::vector<PerVtxData> ofPoint;
    FbxNearPoints<4> workspace(kEqualNormals);
    for (std::size_t point = 0; point + 1 < starts.size(); ++point) {
        ofPoint.clear();
        for (int i = starts[point]; i < starts[point + 1]; ++i) {
            const auto [polygon, position] = corners[std::size_t(i)];
            PerVtxData& corner = ofPoint.emplace_back();
            corner.mPolygonVertex = mPolygons[polygon].mIndex + position;
            corner.mNormal.Set(0.0, 0.0, 0.0);
            GetPolygonVertexLayerElementIndex(&uvSet, polygon, position, corner.mUVIndex);
            GetPolygonVertexLayerElementValue(GetElementNormal(0), polygon, position, corner.mNormal, false);
        }
        // The groups depend on the signs in the tangents, so they are formed before the tangents
        // change. The binormals use the same groups.
        const int groups = GroupCorners(ofPoint, tangents, ignoreHandedness, workspace);
        ShareDirections(ofPoint, groups, tangents);
        ShareDirections(ofPoint, groups, binormals);
    }
}

bool FbxMesh::GenerateTangentsData(FbxLayerElementUV* uvs, int layer, bool overwrite, bool ignoreHandedness) {
    if (!uvs || !GetLayer(0) || !GetLayer(0)->GetNormals()) return false;
    // Without overwrite, tangents on layer 0 count as done, and nothing is calculated.
    if (!overwrite && GetLayer(0)->GetTangents()) return true;
    const auto isNegative = [](int point) { return point < 0; };
    if (std::any_of(mPolygonVertices.begin(), mPolygonVertices.end(), isNegative)) return false;
    // If there is no such layer, the result goes to a new one, whose number replaces the one
    // passed in.
    if (!GetLayer(layer)) layer = CreateLayer();
    const int corners = GetPolygonVertexCount();
    InitTangents(corners, layer, uvs->GetName());
    InitBinormals(corners, layer, uvs->GetName());
    // The elements exist by now, but there is nothing to put into them.
    if (corners == 0) return true;
    FbxLayerElementTangent& tangentElement = *GetLayer(layer)->GetTangents();
    FbxLayerElementBinormal& binormalElement = *GetLayer(layer)->GetBinormals();
    MapByCorner(tangentElement);
    MapByCorner(binormalElement);
    const std::span<FbxVector4> tangents = tangentElement.GetDirectArray().Allocate(corners);
    const std::span<FbxVector4> binormals = binormalElement.GetDirectArray().Allocate(corners);
    if (tangents.empty() || binormals.empty()) return false;
    // Corners that get no tangent, such as those of polygons with fewer than three corners, keep
    // these zeros.
    std::fill(tangents.begin(), tangents.end(), FbxVector4(0.0, 0.0, 0.0, 0.0));
    std::fill(binormals.begin(), binormals.end(), FbxVector4(0.0, 0.0, 0.0, 0.0));
    ComputeTangents(*uvs, tangents, binormals);
    // Works on the tangents of the single corners, so it has to follow ComputeTangents.
    MergeTangents(*uvs, ignoreHandedness, tangents, binormals);
    return true;
}

bool FbxMesh::GenerateTangentsData(const char* uvSetName, bool overwrite, bool ignoreHandedness) {
    for (int layer = 0; layer < GetLayerCount(); ++layer) {
        for (const FbxLayerElement::EType channel : GetLayer(layer)->GetUVSetChannels()) {
            FbxLayerElementUV* uvs = GetLayer(layer)->GetUVs(channel);
            // The first set with this name wins, in the order of layers and channels. Without a
            // name nothing matches and the result is false.
            if (uvSetName && std::strcmp(uvs->GetName(), uvSetName) == 0) {
                return GenerateTangentsData(uvs, layer, overwrite, ignoreHandedness);
            }
        }
    }
    return false;
}

bool FbxMesh::GenerateTangentsData(int uvSetLayer, bool overwrite, bool ignoreHandedness) {
    FbxLayer* layer = GetLayer(uvSetLayer);
    // A layer without UVs passes on null, which the call refuses.
    return layer && GenerateTangentsData(layer->GetUVs(), uvSetLayer, overwrite, ignoreHandedness);
}

bool FbxMesh::GenerateTangentsDataForAllUVSets(bool overwrite, bool ignoreHandedness) {
    // Stays true for a mesh that has layers but no UV sets, and is false for one without layers.
    bool isDone = GetLayerCount() > 0;
    for (int layer = 0; layer < GetLayerCount(); ++layer) {
        for (const FbxLayerElement::EType channel : GetLayer(layer)->GetUVSetChannels()) {
            isDone =
                GenerateTangentsData(GetLayer(layer)->GetUVs(channel), layer, overwrite, ignoreHandedness);
            if (!isDone) break;
        }
    }
    return isDone;
}

}  // namespace fbxsdk
