// Keeps the data in layers in step with points, corners, polygons and edges that come, go and move.
#pragma once

#include <vector>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/geometry/fbxgeometrybase.h"
#include "fbxsdk/geometry/fbxremovedruns.h"

namespace fbxsdk {

// Rearranges an array: entry i becomes the one that was at sources[i]; -1 for a new one, which is zero. An
// array that ended before its components stays too short.
void FbxGatherEntries(FbxLayerElementArray& array, const std::vector<int>& sources);
// The same for everything in the layers that is mapped so; what is new is visible. `count`: only for arrays
// with so many entries, unless it is -1.
void FbxGatherLayers(FbxLayerContainer& container, FbxLayerElement::EMappingMode mapping,
                     const std::vector<int>& sources, int count = -1);
// Removes what belongs to some of `components` components that are mapped so.
void FbxRemoveFromLayers(FbxLayerContainer& container, FbxLayerElement::EMappingMode mapping,
                         const FbxRemovedRuns& removed, int components);
// Rearranges control points and what belongs to them.
void FbxGatherPoints(FbxGeometryBase& geometry, const std::vector<int>& sources);
// Gives each corner values of its own where control points have them: normals, tangents, binormals, colours
// and UVs, which change along seams. `corners` has the control point of each.
void FbxSpreadToCorners(FbxLayerContainer& container, const std::vector<int>& corners);

// Where a transform of the points takes them, or the directions that stand on them.
class FbxPointMove {
public:
    // For points.
    explicit FbxPointMove(const FbxAMatrix& transform) : mMatrix(transform) {}
    // For normals, which stay at right angles to the surface, or for tangents and binormals, which stay in
    // it. None of them changes its length.
    FbxPointMove(const FbxAMatrix& transform, FbxLayerElement::EType type);

    bool IsIdentity(double threshold) const { return mMatrix.IsIdentity(threshold); }
    // The fourth component stays.
    FbxVector4 operator()(const FbxVector4& value) const;

private:
    FbxAMatrix mMatrix;
    bool mRestoresLength = false;
};

}  // namespace fbxsdk
