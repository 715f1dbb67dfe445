/*
 * Manages the curves of a loop and answers geometric questions from their control points, without
 * evaluating the curves. Each question fetches the connected curves anew, so the order of the
 * connections is the order along the loop and nothing cached can go stale. ComputePointInBoundary
 * steps away from the loop's first corner and lets IsPointInControlHull choose the side.
 */
#include "fbxsdk/geometry/fbxboundary.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxBoundary::ConstructProperties(bool forceSet) {
    FbxGeometry::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxBoundary::OuterBoundary>, sOuterFlag, &FbxBoolDT, false}};
    FbxDeclareProperties(*this, forceSet, kRows);
}

// ---- Curves

bool FbxBoundary::AddCurve(FbxNurbsCurve* curve) {
    return ConnectSrcObject(curve);
}

int FbxBoundary::GetCurveCount() const {
    return GetSrcObjectCount<FbxNurbsCurve>();
}

FbxNurbsCurve* FbxBoundary::GetCurve(int index) {
    return GetSrcObject<FbxNurbsCurve>(index);
}

const FbxNurbsCurve* FbxBoundary::GetCurve(int index) const {
    return GetSrcObject<FbxNurbsCurve>(index);
}

void FbxBoundary::ClearCurves() {
    // The list is a copy, so destroying curves can't disturb the walk over it. They go from last
    // to first.
    const std::vector<FbxNurbsCurve*> curves = GetSrcObjects<FbxNurbsCurve>();
    std::for_each(curves.rbegin(), curves.rend(), [](FbxNurbsCurve* curve) { curve->Destroy(); });
}

void FbxBoundary::CopyCurves(const FbxBoundary& source) {
    for (const FbxNurbsCurve* curve : source.GetSrcObjects<FbxNurbsCurve>()) {
        FbxObject* copy = curve->Clone(eDeepClone);
        // A clone that failed or isn't a curve is left out, so this boundary can end up with fewer
        // curves than the source.
        if (copy && copy->Is<FbxNurbsCurve>()) ConnectSrcObject(copy);
    }
}

void FbxBoundary::Reset() {
    // Resets the flag alone; the curves stay connected.
    OuterBoundary.Set(false);
}

FbxObject& FbxBoundary::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    // The old curves go only once the other object is known to be copyable; a refused copy leaves
    // this boundary as it was.
    ClearCurves();
    return FbxGeometry::Copy(other);
}

// ---- The loop in the plane

namespace {

// Joins the control points in loop order. Where two curves meet, the shared point appears twice,
// which adds nothing to the area in IsCounterClockwise.
std::vector<FbxVector4> PointsOf(const FbxBoundary& boundary) {
    std::vector<FbxVector4> points;
    for (const FbxNurbsCurve* curve : boundary.GetSrcObjects<FbxNurbsCurve>()) {
        const FbxVector4* first = curve->GetControlPoints();
        points.insert(points.end(), first, first + curve->GetControlPointsCount());
    }
    return points;
}

FbxVector4 DirectionOf(const FbxVector4& from, const FbxVector4& to) {
    FbxVector4 direction = to - from;
    direction.Normalize();
    return direction;
}

// Expects unit vectors, as DirectionOf makes them. Opposite directions count as parallel too.
bool AreParallel(const FbxVector4& a, const FbxVector4& b) {
    return b == a || -b == a;
}

constexpr double kEpsilon = std::numeric_limits<double>::epsilon();

// So much of their length may lie between segments that touch.
constexpr double kRounding = 1e-12;

// In the plane.
double Cross(const FbxVector4& a, const FbxVector4& b) {
    return a[0] * b[1] - a[1] * b[0];
}

}  // namespace

bool FbxBoundary::IsCounterClockwise() const {
    const std::vector<FbxVector4> points = PointsOf(*this);
    // Twice the area within, negative for a loop that runs clockwise.
    double area = 0.0;
    // Adds up a fan of triangles around the first point. For the square (0,0), (1,0), (1,1), (0,1)
    // the two cross products are 1 and 1, so the sum is 2, twice the area. With fewer than three
    // points it stays 0 and the answer is false.
    for (std::size_t i = 2; i < points.size(); ++i)
        area += Cross(points[i - 1] - points[0], points[i] - points[0]);
    return area > 0.0;
}

bool FbxBoundary::IsValid(bool mustClosed) const {
    const std::vector<FbxNurbsCurve*> curves = GetSrcObjects<FbxNurbsCurve>();
    if (curves.empty()) return false;
    for (const FbxNurbsCurve* curve : curves) {
        if (curve->GetDimension() != 2) return false;
        const bool isOpen =
            curve->GetType() != FbxNurbsCurve::eClosed && curve->GetType() != FbxNurbsCurve::ePeriodic;
        // One curve is a loop by itself; several make one together.
        if (isOpen == (curves.size() == 1)) return false;
    }
    if (curves.size() == 1 || !mustClosed) return true;
    for (std::size_t i = 0; i < curves.size(); ++i) {
        const FbxNurbsCurve& curve = *curves[i];
        // The remainder leads from the last curve back to the first, so the closing joint is
        // checked as well.
        const FbxNurbsCurve& next = *curves[(i + 1) % curves.size()];
        // Only such curves reach their last and first point.
        if (!curve.FullMultiplicity() || !next.FullMultiplicity()) continue;
        const FbxVector4 end = curve.GetControlPointAt(std::max(0, curve.GetControlPointsCount() - 1));
        if (end != next.GetControlPointAt(0)) return false;
    }
    return true;
}

bool FbxBoundary::LineSegmentIntersect(const FbxVector4& start1, const FbxVector4& end1,
                                       const FbxVector4& start2, const FbxVector4& end2) const {
    // Must come before the divisions below, since the cross product of parallel ways is zero.
    if (AreParallel(DirectionOf(start1, end1), DirectionOf(start2, end2))) return false;
    // Where the lines cross, from 0 at a start to 1 at an end.
    const FbxVector4 way1 = end1 - start1, way2 = end2 - start2;
    const double cross = Cross(way1, way2);
    const auto isWithin = [](double place) { return place >= -kRounding && place <= 1.0 + kRounding; };
    // Crossing start1 + s * way1 = start2 + t * way2 with way2 leaves s alone, and with way1
    // leaves t. For (0,0)-(2,2) and (0,2)-(2,0), cross is -8 and both numerators are -4, so both
    // places are 0.5 and the segments meet at (1,1).
    return isWithin(Cross(start2 - start1, way2) / cross) && isWithin(Cross(start2 - start1, way1) / cross);
}

bool FbxBoundary::IsPointInControlHull(const FbxVector4& point) const {
    // Whether a ray that goes straight up from the point passes between the ends, of which it can hit one.
    const auto crosses = [&](const FbxVector4& a, const FbxVector4& b) {
        // An end exactly at the point's x counts as not beyond it, so a corner between two
        // segments isn't hit twice. Upright segments are dropped here too, which keeps the
        // division below from having a zero divisor.
        if ((a[0] > point[0]) == (b[0] > point[0])) return false;
        return a[1] + (point[0] - a[0]) / (b[0] - a[0]) * (b[1] - a[1]) > point[1];
    };
    // An odd number of crossings means inside. The flag runs on across the curves, so several open
    // curves count together as one polygon.
    bool isInside = false;
    for (const FbxNurbsCurve* curve : GetSrcObjects<FbxNurbsCurve>()) {
        const int count = curve->GetControlPointsCount();
        const FbxVector4* points = curve->GetControlPoints();
        for (int i = 1; i < count; ++i) {
            if (crosses(points[i - 1], points[i])) isInside = !isInside;
        }
        const bool isLoop =
            curve->GetType() == FbxNurbsCurve::eClosed || curve->GetType() == FbxNurbsCurve::ePeriodic;
        // Closed and periodic curves get the segment from their last point to their first. Open
        // curves get none and rely on the next curve starting where they end.
        if (isLoop && count > 1 && crosses(points[count - 1], points[0])) isInside = !isInside;
    }
    return isInside;
}

FbxVector4 FbxBoundary::ComputePointInBoundary() const {
    const std::vector<FbxNurbsCurve*> curves = GetSrcObjects<FbxNurbsCurve>();
    if (curves.empty()) return FbxVector4(0, 0, 0, 0);
    const int lastCount = curves.back()->GetControlPointsCount();
    // Two points are needed at both ends of the loop: first[1] gives the way ahead, and last[-1]
    // may be read for the way back.
    if (curves.front()->GetControlPointsCount() < 2 || lastCount < 2) return FbxVector4(0, 0, 0, 0);
    const FbxVector4* first = curves.front()->GetControlPoints();
    const FbxVector4* last = curves.back()->GetControlPoints() + lastCount - 1;
    const FbxVector4 ahead = DirectionOf(first[0], first[1]);
    // A closed curve doesn't come back to its first point.
    const FbxVector4 back = DirectionOf(first[0], *last == *first ? last[-1] : *last);
    // Halfway between both directions. With ahead (1,0) and back (0,1) this is about (0.707,
    // 0.707), and the candidate lies about (0.007, 0.007) from the corner.
    FbxVector4 inward = DirectionOf(FbxVector4(0, 0, 0), (ahead + back) / 2.0);
    // On a straight line the halfway direction is zero or runs along the line itself, so a
    // perpendicular one takes its place.
    if (AreParallel(ahead, back)) {
        const bool isUpright = std::fabs(ahead[0]) <= kEpsilon;
        inward = isUpright ? FbxVector4(1, 0, 0) : FbxVector4(-ahead[1], ahead[0], inward[2]);
    }
    const FbxVector4 candidate = first[0] + inward * 0.01;
    // At a corner that bends into the region, the halfway direction leads out of it, and the
    // opposite step is the one that leads in.
    return IsPointInControlHull(candidate) ? candidate : first[0] - inward * 0.01;
}

}  // namespace fbxsdk
