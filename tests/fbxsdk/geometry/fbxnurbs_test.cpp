// NURBS surfaces of both classes, and curves.
#include <cmath>
#include <limits>
#include <numbers>
#include <numeric>

#include "fbxsdk/fileio/fbxscenecheck.h"
#include "fbxsdk/geometry/fbxline.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

class NurbsTest : public ManagerTest {
protected:
    template <class Geometry>
    Geometry* New() {
        return Geometry::Create(mManager, "nurbs");
    }
    // Copies without a bounds check: the target must have room for the whole list. An empty list
    // leaves the knots as they are.
    static void SetKnots(double* to, std::initializer_list<double> knots) {
        std::copy(knots.begin(), knots.end(), to);
    }
};

TEST_F(NurbsTest, KnotsFollowOrderFormAndPoints) {
    auto* surface = New<FbxNurbsSurface>();
    EXPECT_EQ(surface->GetUKnotVector(), nullptr);
    EXPECT_EQ(surface->GetUSpanCount(), -1);
    EXPECT_EQ(surface->GetSurfaceMode(), 4);
    surface->SetOrder(4, 3);
    // An open direction has points + order knots, 4 + 4 = 8. A periodic one has order - 1 more, 5
    // + 3 + 2 = 10. Spans are knots - 2 * order + 1, so 8 - 8 + 1 = 1 and 10 - 6 + 1 = 5.
    surface->InitControlPoints(4, FbxNurbsSurface::eOpen, 5, FbxNurbsSurface::ePeriodic);
    EXPECT_EQ(surface->GetControlPointsCount(), 20);
    EXPECT_EQ(surface->GetUKnotCount(), 8);
    EXPECT_EQ(surface->GetVKnotCount(), 10);
    EXPECT_EQ(surface->GetUSpanCount(), 1);
    EXPECT_EQ(surface->GetVSpanCount(), 5);

    // The vector keeps up when the order changes afterwards.
    surface->GetUKnotVector()[7] = 3.0;
    // Now 4 + 10 = 14 knots are needed. The old ones keep their values and the new ones up to
    // index 13 are 0. The pointer is fetched again because the vector may have moved.
    surface->SetOrder(10, 3);
    const double* knots = surface->GetUKnotVector();
    EXPECT_EQ(knots[7], 3.0);
    EXPECT_EQ(knots[13], 0.0);
    // This would take 2000000004 knots. The vector is null instead, so callers have to test it,
    // and the scene check refuses the surface.
    surface->SetOrder(2000000000, 3);
    EXPECT_EQ(surface->GetUKnotVector(), nullptr);
    EXPECT_FALSE(FbxSceneCheckUtility::ValidateObjectData(surface));
}

TEST_F(NurbsTest, AGridThatCantBeHasNoPoints) {
    // 65536 * 65536 is 2^32, which wraps to 0 in 32 bits, and -3 * -4 is a positive 12, so looking
    // at the product alone would not do. Both counts are cleared along with the points.
    for (const auto& [u, v] : {std::pair(65536, 65536), std::pair(0, 5), std::pair(-3, -4)}) {
        auto* nurbs = New<FbxNurbs>();
        nurbs->InitControlPoints(u, FbxNurbs::eOpen, v, FbxNurbs::eOpen);
        EXPECT_EQ(nurbs->GetControlPointsCount(), 0);
        EXPECT_EQ(nurbs->GetUCount(), 0);
        EXPECT_EQ(nurbs->GetVCount(), 0);
    }
}

TEST_F(NurbsTest, CopiesKnotsAndMultiplicities) {
    auto* nurbs = New<FbxNurbs>();
    nurbs->SetOrder(2, 2);
    // The closed direction has 2 + 2 + 1 = 5 knots, so index 4 below is the last one and shows
    // that the copy reaches the end.
    nurbs->InitControlPoints(3, FbxNurbs::eOpen, 2, FbxNurbs::eClosed);
    EXPECT_EQ(nurbs->GetUMultiplicityVector()[2], 1);
    nurbs->GetVMultiplicityVector()[1] = 4;
    nurbs->GetVKnotVector()[4] = 7.0;
    auto* copy = New<FbxNurbs>();
    copy->Copy(*nurbs);
    EXPECT_EQ(copy->GetVMultiplicityVector()[1], 4);
    EXPECT_EQ(copy->GetVKnotVector()[4], 7.0);
    EXPECT_EQ(copy->GetControlPointsCount(), 6);
}

TEST_F(NurbsTest, FindsBadKnots) {
    // The second case repeats 0 five times, more than the order of 4 allows. The third steps back
    // from 2 to 1.
    struct {
        std::initializer_list<double> mKnots;
        bool mIsValid;
    } cases[] = {{{0, 0, 0, 0, 1, 1, 1, 1}, true},
                 {{0, 0, 0, 0, 0, 1, 1, 1, 1}, false},
                 {{0, 0, 0, 2, 1, 3, 3, 3}, false}};
    for (const auto& c : cases) {
        auto* surface = New<FbxNurbsSurface>();
        surface->SetOrder(4, 2);
        // An open vector has points + order knots, so the list's length less 4 gives the points
        // that make it fit exactly.
        surface->InitControlPoints(int(c.mKnots.size()) - 4, FbxNurbsSurface::eOpen, 2,
                                   FbxNurbsSurface::eOpen);
        SetKnots(surface->GetUKnotVector(), c.mKnots);
        // V is valid in all cases, which leaves U to decide the result.
        SetKnots(surface->GetVKnotVector(), {0, 0, 1, 1});
        EXPECT_EQ(surface->IsValidKnots(), c.mIsValid);
        EXPECT_EQ(FbxSceneCheckUtility::ValidateObjectData(surface), c.mIsValid);
    }
}

TEST_F(NurbsTest, ACopyGetsTheCurvesWithTheirShape) {
    auto* surface = New<FbxNurbsSurface>();
    FbxNode* node = FbxNode::Create(mManager, "curve");
    node->SetNodeAttribute(New<FbxNurbsCurve>());
    EXPECT_TRUE(surface->AddCurveOnSurface(node));
    // Adding the same curve again succeeds but doesn't list it twice.
    EXPECT_TRUE(surface->AddCurveOnSurface(node));
    EXPECT_EQ(surface->GetCurveOnSurfaceCount(), 1);
    auto* copy = New<FbxNurbsSurface>();
    // The copy starts with a curve of its own, which must be gone afterwards rather than stay
    // beside the new one.
    copy->AddCurveOnSurface(FbxNode::Create(mManager, "former"));
    copy->Copy(*surface);
    ASSERT_EQ(copy->GetCurveOnSurfaceCount(), 1);
    // The copy gets a node of its own, and that node must bring its curve attribute along; a bare
    // node would have no shape.
    EXPECT_NE(copy->GetCurveOnSurface(0), node);
    EXPECT_NE(copy->GetCurveOnSurface(0)->GetNurbsCurve(), nullptr);
}

TEST_F(NurbsTest, LeavesTheCurvesOfACloneSetToTheSet) {
    auto* surface = New<FbxNurbsSurface>();
    FbxNode* inSet = FbxNode::Create(mManager, "in the set");
    surface->AddCurveOnSurface(inSet);
    surface->AddCurveOnSurface(FbxNode::Create(mManager, "alone"));
    FbxCloneSet set;
    // Membership in the set is what counts: the surface's clone gets no curve for this node, and
    // only the other one is cloned with it.
    set.Insert(inSet, FbxCloneSetElement());
    const auto* clone = static_cast<FbxNurbsSurface*>(surface->Clone(FbxObject::eDeepClone, nullptr, &set));
    ASSERT_EQ(clone->GetCurveOnSurfaceCount(), 1);
    EXPECT_STREQ(clone->GetCurveOnSurface(0)->GetName(), "alone");
}

TEST_F(NurbsTest, LooksAtWeights) {
    auto* curve = New<FbxNurbsCurve>();
    EXPECT_FALSE(curve->IsRational());
    // A weight off by 0.0000005 still counts as 1, while 0.00001 below is too much. NaN counts as
    // rational too, although comparisons with it are false, so the direction of the test matters.
    curve->SetControlPointAt(FbxVector4(0, 0, 0, 1.0000005), 0);
    EXPECT_FALSE(curve->IsRational());
    for (const double weight : {1.00001, std::numeric_limits<double>::quiet_NaN()}) {
        curve->SetControlPointAt(FbxVector4(0, 0, 0, weight), 0);
        EXPECT_TRUE(curve->IsRational());
    }
}

// ---- Curves

class NurbsCurveTest : public NurbsTest {
protected:
    // A curve through points of weight 1 along x.
    FbxNurbsCurve* Curve(int order, int points, std::initializer_list<double> knots,
                         FbxNurbsCurve::EType form = FbxNurbsCurve::eOpen) {
        // Order, count and form come first because they fix the length of the knot vector. The
        // vector can be null for an order or count that makes no curve, hence the test before the
        // knots are copied.
        auto* curve = New<FbxNurbsCurve>();
        curve->SetOrder(order);
        curve->InitControlPoints(points, form);
        for (int i = 0; i < points; ++i) {
            curve->SetControlPointAt(FbxVector4(i, 0, 0, 1), i);
        }
        if (double* vector = curve->GetKnotVector()) SetKnots(vector, knots);
        return curve;
    }
};

TEST_F(NurbsCurveTest, CountsKnotsAndSpans) {
    // Six points of order 4 need 10 knots when open, 1 more when closed and order - 1 = 3 more
    // when periodic. Each extra knot adds a span.
    struct {
        FbxNurbsCurve::EType mForm;
        int mKnots;
        int mSpans;
    } cases[] = {
        {FbxNurbsCurve::eOpen, 10, 3}, {FbxNurbsCurve::eClosed, 11, 4}, {FbxNurbsCurve::ePeriodic, 13, 6}};
    for (const auto& c : cases) {
        const auto* curve = Curve(4, 6, {}, c.mForm);
        EXPECT_EQ(curve->GetKnotCount(), c.mKnots);
        EXPECT_EQ(curve->GetSpanCount(), c.mSpans);
    }
    EXPECT_EQ(New<FbxNurbsCurve>()->GetKnotCount(), -1);
}

TEST_F(NurbsCurveTest, KnowsClampedAndBezierKnots) {
    // Clamped means order times the same knot at both ends, so three zeros at the start fail for
    // order 4. Bezier also asks for each inner knot order - 1 = 3 times: the single 1 in the first
    // case is too few, the three in the last join two segments.
    struct {
        int mPoints;
        std::initializer_list<double> mKnots;
        bool mIsClamped;
        bool mIsBezier;
    } cases[] = {{5, {0, 0, 0, 0, 1, 2, 2, 2, 2}, true, false},
                 {3, {0, 0, 0, 1, 1, 1, 1}, false, false},
                 {7, {0, 0, 0, 0, 1, 1, 1, 2, 2, 2, 2}, true, true}};
    for (const auto& c : cases) {
        const auto* curve = Curve(4, c.mPoints, c.mKnots);
        EXPECT_EQ(curve->FullMultiplicity(), c.mIsClamped);
        EXPECT_EQ(curve->IsBezier(), c.mIsBezier);
    }
    EXPECT_FALSE(New<FbxNurbsCurve>()->IsBezier());
    EXPECT_FALSE(New<FbxNurbsCurve>()->FullMultiplicity());
}

TEST_F(NurbsCurveTest, SamplesEverySpan) {
    const auto* curve = Curve(4, 4, {0, 0, 0, 0, 1, 1, 1, 1});
    FbxArray<FbxVector4> points;
    // One span in 4 steps gives 4 + 1 samples, since the end point is included.
    ASSERT_EQ(curve->TessellateCurve(points, 4), 5);
    // With evenly spaced points a cubic Bezier curve runs along them evenly.
    for (int i = 0; i < 5; ++i) {
        EXPECT_NEAR(points[i][0], 3.0 * i / 4, 1e-12);
        EXPECT_EQ(points[i][3], 1.0);
    }
    const FbxLine* line = curve->TessellateCurve(4);
    ASSERT_NE(line, nullptr);
    // The line lists all five points in order and has a single end, at the last index.
    EXPECT_EQ(line->GetPointIndexAt(4), 4);
    EXPECT_EQ(line->GetEndPointAt(0), 4);
}

TEST_F(NurbsCurveTest, BeginsAndEndsWhereItsKnotsSay) {
    FbxArray<FbxVector4> points;
    // The range runs from -1 to 1; sampling from 0 would begin in the middle of the curve.
    ASSERT_EQ(Curve(4, 4, {-1, -1, -1, -1, 1, 1, 1, 1})->TessellateCurve(points, 2), 3);
    EXPECT_EQ(points[0], FbxVector4(0, 0, 0));
    // Evenly spaced knots leave the outermost points aside, whatever the first one is.
    for (const double first : {-3.0, 0.0, 7.0}) {
        auto* curve = Curve(4, 5, {});
        // With order 4 the curve runs from knot 3 to knot 5. These two spans give 2 * 2 + 1 = 5
        // samples with x from 1 to 3. Shifting all knots by the same amount must change nothing.
        std::iota(curve->GetKnotVector(), curve->GetKnotVector() + 9, first);
        points.Clear();
        ASSERT_EQ(curve->TessellateCurve(points, 2), 5) << first;
        for (int i = 0; i < 5; ++i)
            EXPECT_NEAR(points[i][0], 1.0 + i / 2.0, 1e-12) << first;
    }
}

// The knots at the ends may come more often than the curve needs, or less often.
TEST_F(NurbsCurveTest, SamplesACircleFromEndToEnd) {
    const double half = std::sqrt(0.5);
    // Points are stored multiplied by their weight. The corner (1, 1) of the square around the
    // circle has weight sqrt(0.5) and so appears here as (half, half).
    const double x[] = {1, half, 0, -half, -1, -half, 0, half};
    const double y[] = {0, half, 1, half, 0, -half, -1, -half};
    // All four run from 0 to 4, a quarter circle per span. The second has only two knots at 0
    // instead of three. The closed and periodic forms store 8 points and take the first ones again
    // to get round.
    const struct {
        FbxNurbsCurve::EType mForm;
        int mPoints;
        std::initializer_list<double> mKnots;
    } cases[] = {{FbxNurbsCurve::eOpen, 9, {0, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 4}},
                 {FbxNurbsCurve::eOpen, 9, {-1, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 5}},
                 {FbxNurbsCurve::eClosed, 8, {-1, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 5}},
                 {FbxNurbsCurve::ePeriodic, 8, {-1, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 5, 5}}};
    for (const auto& [form, count, knots] : cases) {
        auto* curve = Curve(3, count, knots, form);
        // The modulo gives the open forms their ninth point, a repeat of the first.
        for (int i = 0; i < count; ++i)
            curve->SetControlPointAt(FbxVector4(x[i % 8], y[i % 8], 0, i % 2 ? half : 1), i);
        FbxArray<FbxVector4> points;
        // Four quarters in 2 steps each give 9 samples. The repeated knots enclose no length and
        // add none.
        ASSERT_EQ(curve->TessellateCurve(points, 2), 9) << form;
        for (int i = 0; i < 9; ++i) {
            // The middle of a quarter's span falls on the middle of its arc, so sample i lies at i
            // * 45 degrees.
            EXPECT_NEAR(points[i][0], std::cos(i * std::numbers::pi / 4), 1e-12) << form << " " << i;
            EXPECT_NEAR(points[i][1], std::sin(i * std::numbers::pi / 4), 1e-12) << form << " " << i;
        }
    }
}

TEST_F(NurbsCurveTest, HasNoSamplesWithoutAUsableCurve) {
    FbxArray<FbxVector4> points;
    // No points, an order of 1, and an order of 6 with only 4 points each give 0 samples.
    EXPECT_EQ(New<FbxNurbsCurve>()->TessellateCurve(points, 3), 0);
    EXPECT_EQ(Curve(1, 4, {0, 1, 2, 3, 4})->TessellateCurve(points, 3), 0);
    EXPECT_EQ(Curve(6, 4, {0, 1, 2, 3, 4})->TessellateCurve(points, 3), 0);
    // With all weights 0 there is nothing to divide by, so even good knots yield no line.
    auto* weightless = Curve(4, 4, {0, 0, 0, 0, 1, 1, 1, 1});
    for (int i = 0; i < 4; ++i) {
        weightless->SetControlPointAt(FbxVector4(i, 0, 0, 0), i);
    }
    EXPECT_EQ(weightless->TessellateCurve(4), nullptr);
}

TEST_F(NurbsCurveTest, ClosedCurvesUseTheirPointsAgain) {
    for (const auto form : {FbxNurbsCurve::eClosed, FbxNurbsCurve::ePeriodic}) {
        auto* curve = Curve(3, 5, {}, form);
        double* knots = curve->GetKnotVector();
        // The forms have 5 + 3 + 1 = 9 and 5 + 3 + 2 = 10 knots, which call for 6 and 7 points.
        // Only 5 are stored, so the indices have to wrap round.
        for (int i = 0; i < curve->GetKnotCount(); ++i) {
            knots[i] = i;
        }
        FbxArray<FbxVector4> points;
        EXPECT_GT(curve->TessellateCurve(points, 2), 0);
    }
}

TEST_F(NurbsCurveTest, FindsSpans) {
    const double knots[] = {0, 0, 0, 1, 2, 3, 3, 3};
    const FbxNurbsCurveEvaluator evaluator;
    // The arguments are the last point's index, the degree, the parameter and the knots. 2.5 lies
    // between knots[4] = 2 and knots[5] = 3, so the span is 4.
    EXPECT_EQ(evaluator.FindSpan(4, 2, 2.5, knots), 4);
    EXPECT_EQ(evaluator.FindSpan(4, 2, 0.5, knots), 2);
    // The end of the range belongs to the last span that has a length, not to the empty ones
    // between the equal knots behind it.
    EXPECT_EQ(evaluator.FindSpan(4, 2, 3.0, knots), 4);
}

// They are stored multiplied by it.
TEST_F(NurbsTest, APivotMovesPointsByTheirWeight) {
    auto* curve = New<FbxNurbsCurve>();
    curve->SetOrder(2);
    curve->InitControlPoints(2, FbxNurbsCurve::eOpen);
    curve->SetControlPointAt(FbxVector4(2, 0, 0, 2), 0);
    curve->SetControlPointAt(FbxVector4(1, 0, 0, 1), 1);
    FbxBlendShape* shapes = FbxBlendShape::Create(mManager, "");
    shapes->AddBlendShapeChannel(FbxBlendShapeChannel::Create(mManager, ""));
    // The channel and its blend shape must be in place first, as AddShape finds them by index.
    curve->AddDeformer(shapes);
    FbxShape* shape = FbxShape::Create(mManager, "");
    shape->InitControlPoints(2);
    curve->AddShape(0, 0, shape);
    curve->SetPivot(FbxAMatrix(FbxVector4(0, 3, 0), FbxVector4(), FbxVector4(1, 1, 1)));
    curve->ApplyPivot();
    // The move by 3 is multiplied by the weight 2, giving 6, so that the real point moves by 3.
    // The weight itself stays.
    EXPECT_EQ(curve->GetControlPointAt(0), FbxVector4(2, 6, 0));
    EXPECT_EQ(curve->GetControlPointAt(0)[3], 2.0);
    EXPECT_EQ(curve->GetControlPointAt(1), FbxVector4(1, 3, 0));
    // The shape's point goes by the weight of the curve's point with the same index, so it moves
    // by 6 as well.
    EXPECT_EQ(shape->GetControlPointAt(0), FbxVector4(0, 6, 0));
}

}  // namespace
}  // namespace fbxsdk
