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
    const std::vector<FbxNurbsCurve*> curves = GetSrcObjects<FbxNurbsCurve>();
    std::for_each(curves.rbegin(), curves.rend(), [](FbxNurbsCurve* curve) { curve->Destroy(); });
}

void FbxBoundary::CopyCurves(const FbxBoundary& source) {
    for (const FbxNurbsCurve* curve : source.GetSrcObjects<FbxNurbsCurve>()) {
        FbxObject* copy = curve->Clone(eDeepClone);
        if (copy && copy->Is<FbxNurbsCurve>()) ConnectSrcObject(copy);
    }
}

void FbxBoundary::Reset() {
    OuterBoundary.Set(false);
}

FbxObject& FbxBoundary::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    ClearCurves();
    return FbxGeometry::Copy(other);
}

// ---- The loop in the plane

namespace {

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

bool AreParallel(const FbxVector4& a, const FbxVector4& b) {
    return b == a || -b == a;
}

constexpr double kEpsilon = std::numeric_limits<double>::epsilon();

bool IsBetween(double value, double a, double b) {
    return std::min(a, b) <= value && value <= std::max(a, b);
}

}  // namespace

bool FbxBoundary::IsCounterClockwise() const {
    const std::vector<FbxVector4> points = PointsOf(*this);
    if (!GetCurve(0) || GetCurve(0)->GetControlPointsCount() == 0) return false;
    const std::size_t count = points.size();
    const std::size_t rightmost =
        std::max_element(points.begin(), points.end(),
                         [](const FbxVector4& a, const FbxVector4& b) { return a[0] < b[0]; }) -
        points.begin();
    const double x = points[rightmost][0];
    // The nearest points on both sides that lie further left.
    std::size_t before = (rightmost + count - 1) % count;
    std::size_t behind = (rightmost + 1) % count;
    for (std::size_t i = 0; i < count && points[before][0] == x; ++i) {
        before = (before + count - 1) % count;
    }
    for (std::size_t i = 0; i < count && points[behind][0] == x; ++i) {
        behind = (behind + 1) % count;
    }
    if (points[before][0] == x && points[behind][0] == x) return false;
    const FbxVector4 toBefore = points[before] - points[rightmost];
    const FbxVector4 toBehind = points[behind] - points[rightmost];
    return toBefore[0] * toBehind[1] - toBefore[1] * toBehind[0] <= 0.0;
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
    if (AreParallel(DirectionOf(start1, end1), DirectionOf(start2, end2))) return false;
    const bool isVertical1 = std::fabs(end1[0] - start1[0]) <= kEpsilon;
    const bool isVertical2 = std::fabs(end2[0] - start2[0]) <= kEpsilon;
    const auto slopeOf = [](const FbxVector4& start, const FbxVector4& end) {
        return (end[1] - start[1]) / (end[0] - start[0]);
    };
    double x = 0.0;
    double y = 0.0;
    if (isVertical1) {
        const double slope = slopeOf(start2, end2);
        x = end1[0];
        y = slope * x + (start2[1] - start2[0] * slope);
    } else {
        const double slope = slopeOf(start1, end1);
        const double height = start1[1] - start1[0] * slope;
        x = end2[0];
        if (!isVertical2) {
            const double slope2 = slopeOf(start2, end2);
            x = (start2[1] - start2[0] * slope2 - height) / (slope - slope2);
        }
        y = slope * x + height;
    }
    return IsBetween(x, start1[0], end1[0]) && IsBetween(x, start2[0], end2[0]) &&
           IsBetween(y, start1[1], end1[1]) && IsBetween(y, start2[1], end2[1]);
}

bool FbxBoundary::IsPointInControlHull(const FbxVector4& point) const {
    // Whether a ray that goes straight up from the point passes between the ends, of which it can hit one.
    const auto crosses = [&](const FbxVector4& a, const FbxVector4& b) {
        if ((a[0] > point[0]) == (b[0] > point[0])) return false;
        return a[1] + (point[0] - a[0]) / (b[0] - a[0]) * (b[1] - a[1]) > point[1];
    };
    bool isInside = false;
    for (const FbxNurbsCurve* curve : GetSrcObjects<FbxNurbsCurve>()) {
        const int count = curve->GetControlPointsCount();
        const FbxVector4* points = curve->GetControlPoints();
        for (int i = 1; i < count; ++i) {
            if (crosses(points[i - 1], points[i])) isInside = !isInside;
        }
        const bool isLoop =
            curve->GetType() == FbxNurbsCurve::eClosed || curve->GetType() == FbxNurbsCurve::ePeriodic;
        if (isLoop && count > 1 && crosses(points[count - 1], points[0])) isInside = !isInside;
    }
    return isInside;
}

FbxVector4 FbxBoundary::ComputePointInBoundary() const {
    const std::vector<FbxNurbsCurve*> curves = GetSrcObjects<FbxNurbsCurve>();
    if (curves.empty()) return FbxVector4(0, 0, 0, 0);
    const int lastCount = curves.back()->GetControlPointsCount();
    if (curves.front()->GetControlPointsCount() < 2 || lastCount < 2) return FbxVector4(0, 0, 0, 0);
    const FbxVector4* first = curves.front()->GetControlPoints();
    const FbxVector4* last = curves.back()->GetControlPoints() + lastCount - 1;
    const FbxVector4 ahead = DirectionOf(first[0], first[1]);
    const FbxVector4 back = DirectionOf(last[0], last[-1]);
    FbxVector4 inward = DirectionOf(FbxVector4(0, 0, 0), (ahead + back) / 2.0);
    if (AreParallel(ahead, back)) {
        const bool isUpright = std::fabs(ahead[0]) <= kEpsilon;
        inward = isUpright ? FbxVector4(1, 0, 0) : FbxVector4(-ahead[1], ahead[0], inward[2]);
    }
    const FbxVector4 candidate = first[0] + inward * 0.01;
    return IsPointInControlHull(candidate) ? candidate : first[0] - inward * 0.01;
}

}  // namespace fbxsdk
