/*
 * Checks how a trimmed surface groups its boundaries into regions and how a boundary answers
 * questions about its loop. TrimTest builds the parts from the bottom up: a curve, a boundary
 * around it, and a surface that gets boundaries by AddBoundary or by plain connection followed by
 * RebuildRegions. The surface tests follow regions through adding, clearing and copying, and
 * points through to the surface being trimmed. The other tests use boundaries alone.
 */
#include "fbxsdk/geometry/fbxtrimnurbssurface.h"

#include <stdexcept>

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/geometry/fbxboundary.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

using Points = std::initializer_list<FbxVector4>;

class TrimTest : public ManagerTest {
protected:
    // Order 2 makes straight pieces between the control points, so a loop has just the corners it
    // was given. InitControlPoints has to come before the copy, which writes into the array it
    // makes.
    FbxNurbsCurve* Curve(Points points, FbxNurbsCurve::EType form, int order = 2) {
        auto* curve = FbxNurbsCurve::Create(mManager, "curve");
        curve->SetOrder(order);
        curve->SetDimension(2);
        curve->InitControlPoints(int(points.size()), form);
        std::copy(points.begin(), points.end(), curve->GetControlPoints());
        return curve;
    }
    FbxBoundary* Boundary(Points points = {}, FbxNurbsCurve::EType form = FbxNurbsCurve::eClosed) {
        auto* boundary = FbxBoundary::Create(mManager, "boundary");
        if (points.size() > 0) boundary->AddCurve(Curve(points, form));
        return boundary;
    }
    FbxTrimNurbsSurface* Surface() { return FbxTrimNurbsSurface::Create(mManager, "trimmed"); }

    // Counter-clockwise, with the first corner not repeated, since the closed form joins the last
    // one to it.
    static constexpr Points kSquare = {FbxVector4(0, 0, 0), FbxVector4(1, 0, 0), FbxVector4(1, 1, 0),
                                       FbxVector4(0, 1, 0)};
};

TEST_F(TrimTest, BoundariesMakeRegions) {
    auto* surface = Surface();
    EXPECT_EQ(surface->GetBoundaryCount(0), -1);
    EXPECT_EQ(surface->GetBoundary(0, 0), nullptr);
    EXPECT_TRUE(surface->IsValid(true));
    FbxBoundary* boundaries[5];
    for (int i = 0; i < 5; ++i) {
        // The first region needs no such call. This one splits the five boundaries into 0 to 2 and
        // 3 to 4, and the first of each region becomes its outer boundary.
        if (i == 3) surface->BeginTrimRegion();
        boundaries[i] = Boundary();
        EXPECT_TRUE(surface->AddBoundary(boundaries[i]));
        EXPECT_EQ(boundaries[i]->OuterBoundary.Get(), i == 0 || i == 3);
    }
    EXPECT_FALSE(surface->AddBoundary(nullptr));
    EXPECT_EQ(surface->GetTrimRegionCount(), 2);
    EXPECT_EQ(surface->GetBoundaryCount(0), 3);
    EXPECT_EQ(surface->GetBoundaryCount(1), 2);
    EXPECT_EQ(surface->GetBoundary(1, 1), boundaries[4]);
    surface->ClearBoundaries();
    EXPECT_EQ(surface->GetTrimRegionCount(), 0);
    EXPECT_EQ(surface->GetSrcObjectCount<FbxBoundary>(), 0);
}

TEST_F(TrimTest, RegionsComeBackFromTheFlags) {
    auto* surface = Surface();
    for (const bool isOuter : {false, false, true, false}) {
        FbxBoundary* boundary = Boundary();
        boundary->OuterBoundary.Set(isOuter);
        surface->ConnectSrcObject(boundary);
    }
    // The flags false, false, true, false give two regions of two: the third boundary opens one by
    // its flag, the first because none stands before it, and it is then marked as outer.
    surface->RebuildRegions();
    EXPECT_EQ(surface->GetTrimRegionCount(), 2);
    EXPECT_EQ(surface->GetBoundaryCount(0), 2);
    EXPECT_EQ(surface->GetBoundaryCount(1), 2);
    EXPECT_TRUE(surface->GetBoundary(0, 0)->OuterBoundary.Get());
}

TEST_F(TrimTest, CopyingBoundariesDoesntDoubleTheRegions) {
    auto* surface = Surface();
    surface->AddBoundary(Boundary(kSquare));
    surface->AddBoundary(Boundary(kSquare));
    auto* copy = Surface();
    copy->Copy(*surface);
    EXPECT_EQ(copy->GetTrimRegionCount(), 1);
    // Copy brings the count of regions but not the boundaries, so the region is there and its slot
    // stays empty until CopyBoundaries fills it.
    EXPECT_EQ(copy->GetBoundary(0, 0), nullptr);
    copy->CopyBoundaries(*surface);
    EXPECT_EQ(copy->GetTrimRegionCount(), 1);
    EXPECT_EQ(copy->GetBoundaryCount(0), 2);
    EXPECT_EQ(copy->GetBoundary(1, 0)->GetCurveCount(), 1);
}

TEST_F(TrimTest, ThePointsAreThoseOfTheSurface) {
    auto* trimmed = Surface();
    FbxStatus status;
    EXPECT_EQ(trimmed->GetControlPoints(&status), nullptr);
    EXPECT_EQ(status.GetCode(), FbxStatus::eUnknownError);
    auto* surface = FbxNurbsSurface::Create(mManager, "surface");
    trimmed->SetNurbsSurface(FbxNurbsSurface::Create(mManager, "former"));
    trimmed->SetNurbsSurface(surface);
    // Setting point 1 makes room for two points, and it lands in the surface that replaced the
    // former one.
    trimmed->SetControlPointAt(FbxVector4(1, 2, 3), 1);
    EXPECT_EQ(trimmed->GetControlPointsCount(), 2);
    EXPECT_EQ(surface->GetControlPointAt(1), FbxVector4(1, 2, 3));
    EXPECT_EQ(trimmed->GetNurbsSurface(), surface);
    trimmed->ComputeBBox();
    EXPECT_EQ(trimmed->BBoxMax.Get(), FbxDouble3(1, 2, 3));
}

TEST_F(TrimTest, KnowsWhichWayALoopTurns) {
    EXPECT_TRUE(Boundary(kSquare)->IsCounterClockwise());
    EXPECT_FALSE(
        Boundary({FbxVector4(0, 1, 0), FbxVector4(1, 1, 0), FbxVector4(1, 0, 0), FbxVector4(0, 0, 0)})
            ->IsCounterClockwise());
    EXPECT_FALSE(Boundary({FbxVector4(2, 1, 0), FbxVector4(2, 2, 0)})->IsCounterClockwise());
    EXPECT_FALSE(Boundary()->IsCounterClockwise());
    // With two points furthest to the right.
    EXPECT_TRUE(Boundary({{3, 4, 0}, {-2, -1, 0}, {3, -1, 0}})->IsCounterClockwise());
    // The same corners in reverse. The cross products of neighbouring corners add up to 5 + 5 + 15
    // = 25 in the order above, positive for counter-clockwise, and to -25 here.
    EXPECT_FALSE(Boundary({{3, -1, 0}, {-2, -1, 0}, {3, 4, 0}})->IsCounterClockwise());
}

TEST_F(TrimTest, KnowsWhatLiesInside) {
    const Points diamond = {FbxVector4(0, -1, 0), FbxVector4(1, 0, 0), FbxVector4(0, 1, 0),
                            FbxVector4(-1, 0, 0)};
    // The last diamond case lies within the bounding box but outside the shape, as 0.9 + 0.9
    // exceeds 1, so a test against the box would not do.
    struct {
        Points mPoints;
        FbxVector4 mPoint;
        bool mIsInside;
    } cases[] = {{kSquare, {0.5, 0.5, 0}, true}, {kSquare, {1.5, 0.5, 0}, false},
                 {kSquare, {0.5, -1, 0}, false}, {diamond, {0, 0, 0}, true},
                 {diamond, {0, 2, 0}, false},    {diamond, {0, -2, 0}, false},
                 {diamond, {0.9, 0.9, 0}, false}};
    for (const auto& c : cases) {
        EXPECT_EQ(Boundary(c.mPoints)->IsPointInControlHull(c.mPoint), c.mIsInside)
            << c.mPoint[0] << " " << c.mPoint[1];
    }
    const Points triangle = {FbxVector4(0, 0, 0), FbxVector4(4, 0, 0), FbxVector4(4, 4, 0)};
    for (const Points& loop : {kSquare, triangle}) {
        auto* boundary = Boundary(loop);
        EXPECT_TRUE(boundary->IsPointInControlHull(boundary->ComputePointInBoundary()));
    }
    EXPECT_EQ(Boundary()->ComputePointInBoundary()[3], 0.0);
}

TEST_F(TrimTest, SegmentsMeetUnlessTheyAreParallel) {
    const auto* boundary = Boundary();
    const FbxVector4 a(0, 0, 0), b(2, 0, 0), c(1, -1, 0), d(1, 1, 0), e(2, 2, 0);
    EXPECT_TRUE(boundary->LineSegmentIntersect(a, b, c, d));
    EXPECT_TRUE(boundary->LineSegmentIntersect(c, d, a, b));
    EXPECT_TRUE(boundary->LineSegmentIntersect(a, b, a, e));
    EXPECT_TRUE(boundary->LineSegmentIntersect(a, {1, 0.7, 0}, {0, 0.09, 0}, {1, 0.09, 0}));
    // These two lines cross at the origin, which is on a-b but one length of d-e before d, so the
    // segments miss each other.
    EXPECT_FALSE(boundary->LineSegmentIntersect(a, b, d, e));
    // On one line and overlapping, yet parallel, which counts as not meeting.
    EXPECT_FALSE(boundary->LineSegmentIntersect(a, b, a, FbxVector4(1, 0, 0)));
}

TEST_F(TrimTest, ALoopIsOneClosedCurveOrSeveralOpenOnes) {
    EXPECT_TRUE(Boundary(kSquare)->IsValid(true));
    EXPECT_FALSE(Boundary(kSquare, FbxNurbsCurve::eOpen)->IsValid(true));
    const auto clamped = [&](Points points) {
        FbxNurbsCurve* curve = Curve(points, FbxNurbsCurve::eOpen);
        // Two points of order 2 take four knots. Raising the last two to 1 gives the curve a span
        // to run through.
        curve->GetKnotVector()[2] = curve->GetKnotVector()[3] = 1.0;
        return curve;
    };
    const FbxVector4 a(0, 0, 0), b(1, 0, 0), c(0, 1, 0);
    for (const bool meets : {true, false}) {
        auto* boundary = Boundary();
        boundary->AddCurve(clamped({a, b}));
        boundary->AddCurve(clamped({b, meets ? a : c}));
        EXPECT_TRUE(boundary->IsValid(false));
        // The gap between c and a matters only to the call with true.
        EXPECT_EQ(boundary->IsValid(true), meets);
    }
}

}  // namespace
}  // namespace fbxsdk
