/*
 * Evaluates curves inside, between and beyond their keys and compares the results with values
 * worked out by hand or from the Bezier formula. Most curves have only two keys, so the expected
 * numbers can be followed directly. The later tests look for peaks, number the keys of the
 * extrapolated cycles and recognise evenly spaced keys. Slopes are given as in the editing tests:
 * a key carries its own right slope and the left slope of the next key.
 */
#include <limits>

#include "tests/fbxsdk/curves/curvefixture.h"

namespace fbxsdk {
namespace {

// The largest count is still a number of cycles. A relative curve that rises by 1 each time ends
// at 4294967295 + 1 = 4294967296, as the case at 5e9 expects.
constexpr std::uint32_t kUnlimited = std::numeric_limits<std::uint32_t>::max();

class CurveEvalTest : public CurveTest {
protected:
    void Line(float rise) {
        AddKey(mCurve, 0, 0, kKeyLinear);
        AddKey(mCurve, 1, rise, kKeyLinear);
    }
    KFCurve mCurve;
};

TEST_F(CurveEvalTest, FewKeys) {
    mCurve.SetValue(4);
    EXPECT_EQ(mCurve.Evaluate(At(1)), 4);
    AddKey(mCurve, 0, 7);
    // A single key has no length to repeat, so its value holds at every time tried here and its
    // slope is 0, whatever the extrapolation.
    mCurve.SetPostExtrapolation(KFCurve::eExtrapolationRelative);
    mCurve.SetPostExtrapolationCount(kUnlimited);
    EXPECT_EQ(mCurve.Evaluate(At(100)), 7);
    EXPECT_EQ(mCurve.Evaluate(kFbxTimeMinusInfinite), 7);
    EXPECT_EQ(mCurve.EvaluateLeftDerivative(At(0)), 0);
}

TEST_F(CurveEvalTest, Extrapolation) {
    Line(1);
    // The count is the number of extra curve lengths, and afterwards the last value holds. Keeping
    // the slope with a count of 2 rises until 3 and stays there; mirroring twice goes down to 0
    // and back up to 1, which is the value at 3.5.
    const struct {
        std::uint32_t mType;
        std::uint32_t mCount;
        double mTime;
        float mValue;
    } cases[] = {
        {KFCurve::eExtrapolationConstant, 0, 1.25, 1},
        {KFCurve::eExtrapolationRepetition, 0, 1.25, 1},
        {KFCurve::eExtrapolationRepetition, 1, 1.25, 0.25},
        {KFCurve::eExtrapolationRepetition, 1, 2.5, 1},
        {KFCurve::eExtrapolationRepetition, kUnlimited, 1e6 + 0.25, 0.25},
        {KFCurve::eExtrapolationMirror, 2, 1.25, 0.75},
        {KFCurve::eExtrapolationMirror, 2, 2.25, 0.25},
        {KFCurve::eExtrapolationMirror, 2, 3.5, 1},
        {KFCurve::eExtrapolationKeepSlope, 2, 2, 2},
        {KFCurve::eExtrapolationKeepSlope, 2, 3, 3},
        {KFCurve::eExtrapolationKeepSlope, 2, 6, 3},
        {KFCurve::eExtrapolationKeepSlope, kUnlimited, 1000, 1000},
        {KFCurve::eExtrapolationRelative, 3, 1.5, 1.5},
        {KFCurve::eExtrapolationRelative, 3, 2, 2},
        {KFCurve::eExtrapolationRelative, 3, 3.5, 3.5},
        {KFCurve::eExtrapolationRelative, 3, 9, 4},
        // More cycles than the count can name: the highest one, not the rest of a division.
        {KFCurve::eExtrapolationRelative, kUnlimited, 5e9, 4294967296.0f},
        {0, 0, 1.25, 1},  // an unknown letter in a file without repetitions
        {0, 5, 1.25, 0},
    };
    for (const auto& c : cases) {
        mCurve.SetPostExtrapolation(c.mType);
        mCurve.SetPostExtrapolationCount(c.mCount);
        mCurve.SetPreExtrapolation(c.mType);
        mCurve.SetPreExtrapolationCount(c.mCount);
        EXPECT_FLOAT_EQ(mCurve.Evaluate(At(c.mTime)), c.mValue) << c.mType << ' ' << c.mTime;
        // The curve is a line, so the other side is its image.
        const float image = c.mType == 0 && c.mCount ? 0 : 1 - c.mValue;
        // The line from (0, 0) to (1, 1) is symmetric about its middle, so time 1 - t must give 1
        // - value. Repetition gives 0.25 at 1.25 and thus 0.75 at -0.25. Type 0 with a count gives
        // 0 on both sides and is the exception.
        EXPECT_NEAR(mCurve.Evaluate(At(1 - c.mTime)), image, 1e-6) << c.mType << ' ' << 1 - c.mTime;
    }
    // No time and no count overflows.
    for (std::uint32_t type = 0; type < 6; ++type) {
        mCurve.SetPostExtrapolation(type);
        mCurve.SetPreExtrapolation(type);
        for (std::uint32_t count : {1u, 0x80000000u, kUnlimited}) {
            mCurve.SetPostExtrapolationCount(count);
            mCurve.SetPreExtrapolationCount(count);
            mCurve.Evaluate(kFbxTimeInfinite);
            mCurve.Evaluate(kFbxTimeMinusInfinite);
            // The lowest 64-bit number has no positive counterpart, so negating it or subtracting
            // from it would overflow.
            mCurve.Evaluate(FbxTime(std::numeric_limits<std::int64_t>::min()));
        }
    }
}

TEST_F(CurveEvalTest, ConstantSegments) {
    AddKey(mCurve, 0, 1, kKeyConstant);
    AddKey(mCurve, 1, 2, kKeyConstant | kKeyConstantNext);
    AddKey(mCurve, 2, 3);
    EXPECT_EQ(mCurve.Evaluate(At(0.9)), 1);
    EXPECT_EQ(mCurve.Evaluate(At(1)), 2);
    // The second key shows its own value only at its exact time; right after it the next key's
    // value already holds.
    EXPECT_EQ(mCurve.Evaluate(At(1.1)), 3);
    EXPECT_EQ(mCurve.EvaluateLeftDerivative(At(0.5)), 0);
}

TEST_F(CurveEvalTest, IndicesOutsideTheKeysGiveZero) {
    Line(5);
    const double nan = std::numeric_limits<double>::quiet_NaN();
    // Truncation would turn -0.5 into index 0, and NaN fails every ordered comparison. The huge
    // values and NaN do not fit an integer at all, so the range has to be checked before any
    // conversion.
    for (double index : {-0.5, 1.5, -1e300, 1e300, nan}) {
        EXPECT_EQ(mCurve.EvaluateIndex(index), 0) << index;
    }
    EXPECT_EQ(mCurve.EvaluateIndex(0.5), 2.5);
}

// A cubic through known slopes: 3u(1-u)^2 * p1 + 3u^2(1-u) * p2 + u^3 * y1.
TEST_F(CurveEvalTest, CubicSegments) {
    AddKey(mCurve, 0, 0, kCubicUserBreak, 6, -3);
    AddKey(mCurve, 1, 0, kCubicUserBreak);
    // The inner control values lie a third of the segment away along the slopes: 0 + 6 / 3 = 2 and
    // 0 + 3 / 3 = 1. The end value is 0, so its term drops out.
    const auto value = [](double u) { return 3 * u * (1 - u) * (1 - u) * 2 + 3 * u * u * (1 - u) * 1; };
    for (bool weighted : {false, true}) {
        // Switching the weights on without setting any must leave the curve as it was, so both
        // rounds use the same formula.
        mCurve.KeySetFlags(0, kKeyWeightedMask, weighted ? kKeyWeightedMask : 0);
        for (double u = 0.05; u < 1; u += 0.1) {
            EXPECT_NEAR(mCurve.Evaluate(At(u)), value(u), 1e-5) << u;
            EXPECT_NEAR(mCurve.EvaluateLeftDerivative(At(u)), (value(u + 1e-4) - value(u - 1e-4)) / 2e-4,
                        1e-3);
        }
        // At a key each side gives its own slope; before the first and after the last key the
        // curve is level by default.
        EXPECT_EQ(mCurve.EvaluateLeftDerivative(At(1)), -3);
        EXPECT_EQ(mCurve.EvaluateRightDerivative(At(0)), 6);
        EXPECT_EQ(mCurve.EvaluateRightDerivative(At(-1)), 0);
        EXPECT_EQ(mCurve.EvaluateLeftDerivative(At(2)), 0);
    }
}

// A weighted segment passes through the points of its two-dimensional Bezier, however long its tangents.
TEST_F(CurveEvalTest, WeightedSegmentsWarpTime) {
    AddKey(mCurve, 0, 0, kCubicUserBreak, 2, 0);
    AddKey(mCurve, 2, 6, kCubicUserBreak);
    for (const auto& [rightWeight, leftWeight] :
         {std::pair{0.8f, 0.1f}, {0.99f, 0.0001f}, {0.0001f, 0.99f}, {0.99f, 0.99f}}) {
        mCurve.KeySetRightTangeantWeight(0, rightWeight);
        mCurve.KeySetLeftTangeantWeight(1, leftWeight);
        // The weights are read back, so the expected points rest on what the curve holds, even if
        // it differs a little from what was set.
        const double right = mCurve.KeyGetRightTangeantWeight(0);
        const double left = mCurve.KeyGetLeftTangeantWeight(1);
        for (double m = 0.1; m < 1; m += 0.2) {
            const double a = 3 * m * (1 - m) * (1 - m), b = 3 * m * m * (1 - m), c = m * m * m;
            const double u = a * right + b * (1 - left) + c;
            // The right tangent reaches over right * 2 seconds with a slope of 2, which puts its
            // control value at right * 4. The other tangent is level, so its control value is the
            // end value of 6.
            EXPECT_NEAR(mCurve.Evaluate(At(2 * u)), a * right * 4 + b * 6 + c * 6, 1e-3)
                << m << ' ' << rightWeight << ' ' << leftWeight;
        }
    }
}

TEST_F(CurveEvalTest, Peaks) {
    AddKey(mCurve, 0, 0, kCubicUserBreak, 3, 3);
    AddKey(mCurve, 1, 2, kCubicUserBreak);
    FbxTime first, second;
    // With slopes of 3 at both ends and a rise of 2, the slope never reaches 0, so there is no
    // peak and the time stays 0.
    EXPECT_EQ(mCurve.FindPeaks(0, first, second), 0);
    EXPECT_EQ(first, FbxTime(0));
    mCurve.KeySetValue(1, 0);
    mCurve.KeySetRightDerivative(0, 6);
    mCurve.KeySetLeftDerivative(1, -3);
    // The slope is 0 where 3u^2 - 6u + 2 = 0. The root 1 - 1/sqrt(3) = 0.4226 lies in the segment,
    // the other, 1.577, does not and must not be counted.
    EXPECT_EQ(mCurve.FindPeaks(0, first, second), 1);
    EXPECT_NEAR(first.GetSecondDouble(), 0.4226, 1e-4);
    mCurve.KeySetLeftDerivative(1, 6);
    float high, low;
    // Equal slopes at both ends and equal values make the curve point-symmetric about its middle,
    // so the two peaks are opposite.
    EXPECT_EQ(mCurve.FindPeaks(0, high, low), 2);
    EXPECT_FLOAT_EQ(high, -low);
    EXPECT_GT(high, 0);
    // A parabola, as of a ball in the air: its slope has one root, also when rounding leaves a trace of
    // another.
    for (float rise : {6.0f, 6.1f, 3.3f}) {
        mCurve.KeySetValue(0, rise);
        mCurve.KeySetValue(1, rise);
        mCurve.KeySetRightDerivative(0, rise);
        mCurve.KeySetLeftDerivative(1, -rise);
        // Opposite slopes and equal end values cancel the squared term and leave 1 - 2u, so the
        // peak is at 0.5. Solving it as a full quadratic would divide by nearly nothing.
        EXPECT_EQ(mCurve.FindPeaks(0, first, second), 1);
        EXPECT_NEAR(first.GetSecondDouble(), 0.5, 1e-6) << rise;
    }
}

TEST_F(CurveEvalTest, ExtendedIndices) {
    for (int i = 0; i < 3; ++i) {
        AddKey(mCurve, i, 0);
    }
    mCurve.SetPreExtrapolation(KFCurve::eExtrapolationMirror);
    mCurve.SetPreExtrapolationCount(2);
    mCurve.SetPostExtrapolation(KFCurve::eExtrapolationRepetition);
    mCurve.SetPostExtrapolationCount(1);
    const int count = mCurve.KeyGetCountAll();
    // Each extra cycle shares an end key with its neighbour and adds only two: 2 * 2 before, 3
    // keys of the curve and 1 * 2 behind make 9.
    ASSERT_EQ(count, 9);
    std::vector<int> keys, segments;
    // The loop goes one index too far on both sides to cover the segment numbers 0 and 4, which
    // mark indices outside; 1, 2 and 3 are before, on and behind the curve.
    for (int i = -1; i <= count; ++i) {
        int segment;
        keys.push_back(mCurve.MapIndexAll(i, segment));
        segments.push_back(segment);
    }
    EXPECT_EQ(keys, (std::vector{0, 0, 1, 2, 1, 0, 1, 2, 1, 0, 2}));
    EXPECT_EQ(segments, (std::vector{0, 1, 1, 1, 1, 2, 2, 2, 3, 3, 4}));
}

TEST_F(CurveEvalTest, PlottedDataIsRecognised) {
    FbxTime average, minimum, maximum;
    for (double seconds : {0.0, 1.0, 3.0}) {
        AddKey(mCurve, seconds, 0);
    }
    // The gaps are 1 and 2 seconds, which gives the average of 1.5.
    mCurve.KeyGetPeriods(average, minimum, maximum);
    EXPECT_EQ(average, At(1.5));
    EXPECT_EQ(minimum, At(1));
    EXPECT_EQ(maximum, At(2));
    EXPECT_EQ(mCurve.GuessWasData(), 1);

    mCurve.KeyClear();
    for (int i = 0; i < 5; ++i) {
        // Equal gaps are what raises the guess from 1 to 2 and gives a period to report.
        mCurve.KeyAppendFast(FbxTime(4704000) * i, 0);
    }
    FbxTime first, period;
    EXPECT_EQ(mCurve.GuessWasData(&first, &period), 2);
    EXPECT_EQ(period, FbxTime(4704000));
    EXPECT_TRUE(mCurve.NormalsSeemsToComeFromAPlot());
    // One linear key among the others is enough to bring the guess to 0, even though the spacing
    // is still even.
    mCurve.KeySetFlags(3, kKeyInterpolationMask, kKeyLinear);
    EXPECT_EQ(mCurve.GuessWasData(), 0);
}

}  // namespace
}  // namespace fbxsdk
