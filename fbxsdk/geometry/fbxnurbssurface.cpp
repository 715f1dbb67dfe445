/*
 * Checks a surface's knots and weights, manages the curves that lie on it and copies both surface
 * and curves. Curves aren't stored in a member: they are the nodes connected to the surface as
 * sources, so adding, counting and copying all work on connections. Copying gives the surface
 * curve nodes of its own, and cloning within a set afterwards removes those copies whose originals
 * the set holds.
 */
#include "fbxsdk/geometry/fbxnurbssurface.h"

#include <algorithm>
#include <cmath>

#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxcloneset.h"

namespace fbxsdk {

namespace {

// A window of as many knots as the order has to rise, and can't be all one knot with the next one.
bool AreValid(const double* knots, std::int64_t count, std::int64_t order) {
    if (!knots) return false;
    // There is no window of order + 1 knots to test, so nothing can be refused.
    if (count <= order) return true;
    if (order <= 0) return false;
    for (std::int64_t i = 0; i < count - order; ++i) {
        std::int64_t run = 1;
        for (std::int64_t j = i + 1; j <= i + order && j < count; ++j) {
            const double rise = knots[j] - knots[i];
            if (rise < 0) return false;
            // Counts the knots that practically equal the first of the window. With order 4, four
            // zeros in a row pass and a fifth one makes the run 5, which is refused.
            if (rise < 1e-6) ++run;
        }
        if (run > order) return false;
    }
    return true;
}

}  // namespace

// Weights within a millionth of 1 count as 1; a geometry without points has none that differ.
bool FbxHasWeights(const FbxGeometryBase& geometry) {
    const FbxVector4* points = geometry.GetControlPoints();
    // The comparison also finds a weight that is no number.
    return std::any_of(points, points + geometry.GetControlPointsCount(),
                       [](const FbxVector4& point) { return !(std::fabs(point[3] - 1.0) <= 1e-6); });
}

// ---- Curves on the surface

bool FbxNurbsSurface::AddCurveOnSurface(FbxNode* curve) {
    // A curve that is already connected counts as added and isn't connected twice; null gives
    // false.
    return curve && (IsConnectedSrcObject(curve) || ConnectSrcObject(curve));
}

bool FbxNurbsSurface::RemoveCurveOnSurface(FbxNode* curve) {
    return DisconnectSrcObject(curve);
}

int FbxNurbsSurface::GetCurveOnSurfaceCount() const {
    // Any node among the sources counts as a curve, and the indices of GetCurveOnSurface run over
    // the same nodes.
    return GetSrcObjectCount<FbxNode>();
}

FbxNode* FbxNurbsSurface::GetCurveOnSurface(int index) {
    return GetSrcObject<FbxNode>(index);
}

const FbxNode* FbxNurbsSurface::GetCurveOnSurface(int index) const {
    return GetSrcObject<FbxNode>(index);
}

// ---- Queries

bool FbxNurbsSurface::IsRational() const {
    return FbxHasWeights(*this);
}

bool FbxNurbsSurface::IsValidKnots() const {
    const double* u = GetUKnotVector();
    const double* v = GetVKnotVector();
    return u && v && AreValid(u, GetUKnotCount(), GetUOrder()) && AreValid(v, GetVKnotCount(), GetVOrder());
}

// ---- The object

namespace {

// A curve's node with its curve. What holds a surface comes without it: that may be the one being copied.
FbxNode* CopyCurve(FbxNode& curve) {
    for (int i = 0, count = curve.GetNodeAttributeCount(); i < count; ++i) {
        const FbxNodeAttribute::EType type = curve.GetNodeAttributeByIndex(i)->GetAttributeType();
        // One surface among the attributes is enough for the whole node to come without them.
        // Cloning that surface could copy its curves again and so return here without end.
        if (type == FbxNodeAttribute::eNurbsSurface || type == FbxNodeAttribute::eTrimNurbsSurface)
            return static_cast<FbxNode*>(curve.Clone(FbxObject::eDeepClone));
    }
    return curve.DeepCloneWithNodeAttributes();
}

}  // namespace

void FbxNurbsSurface::Reset() {
    FbxNurbsGrid::Reset();
    mFlipNormals = false;
}

FbxObject& FbxNurbsSurface::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    const auto& source = static_cast<const FbxNurbsSurface&>(other);
    CopyGrid(source);
    mFlipNormals = source.mFlipNormals;
    // The former curves are only disconnected, not destroyed. This has to come before the copies
    // are added, or they would be removed as well.
    for (FbxNode* curve : GetSrcObjects<FbxNode>()) {
        DisconnectSrcObject(curve);
    }
    for (FbxNode* curve : source.GetSrcObjects<FbxNode>()) {
        // Each curve is copied so that the two surfaces don't share a node; should a copy be null,
        // AddCurveOnSurface ignores it.
        AddCurveOnSurface(CopyCurve(*curve));
    }
    return FbxNurbsGrid::Copy(other);
}

FbxObject* FbxNurbsSurface::Clone(ECloneType type, FbxObject* container, void* set) const {
    FbxObject* clone = FbxNurbsGrid::Clone(type, container, set);
    // Without a set there is nothing to compare with, and the clone keeps all its curves.
    if (!clone || !set) return clone;
    // Originals and copies are paired by position, which relies on Copy connecting them in the
    // source's order. Both lists are taken before the loop, so that destroying a copy doesn't
    // shift the positions of the rest.
    const std::vector<FbxNode*> curves = GetSrcObjects<FbxNode>();
    const std::vector<FbxNode*> copies = clone->GetSrcObjects<FbxNode>();
    for (std::size_t i = 0; i < std::min(curves.size(), copies.size()); ++i) {
        if (static_cast<const FbxCloneSet*>(set)->Find(curves[i])) copies[i]->Destroy();
    }
    return clone;
}

}  // namespace fbxsdk
