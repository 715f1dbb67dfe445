// Whether a NURBS from a file can be worked with.
#include "fbxsdk/fileio/fbxscenecheck.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"

namespace fbxsdk {

namespace {

// Orders that are in use.
bool IsValidOrder(std::int64_t order) {
    return order >= 1 && order <= 6;
}

bool IsValidGrid(const FbxNurbsGrid& grid) {
    // The product is taken in 64 bits: 50,000 by 50,000 is 2,500,000,000, more than a 32-bit int
    // can hold. Control points beyond what the grid needs are accepted, too few are not.
    return IsValidOrder(grid.GetUOrder()) && IsValidOrder(grid.GetVOrder()) && grid.GetUKnotVector() &&
           grid.GetVKnotVector() &&
           std::int64_t(grid.GetUCount()) * grid.GetVCount() <= grid.GetControlPointsCount();
}

}  // namespace

bool FbxSceneCheckUtility::ValidateObjectData(const FbxNurbs* nurbs) {
    return nurbs && IsValidGrid(*nurbs);
}

bool FbxSceneCheckUtility::ValidateObjectData(const FbxNurbsSurface* surface) {
    // The knots come last, so they are looked at only when both knot vectors are known to be
    // there.
    return surface && IsValidGrid(*surface) && surface->IsValidKnots();
}

bool FbxSceneCheckUtility::ValidateObjectData(const FbxNurbsCurve* curve) {
    return curve && IsValidOrder(curve->GetOrder()) && curve->GetKnotCount() >= 0;
}

}  // namespace fbxsdk
