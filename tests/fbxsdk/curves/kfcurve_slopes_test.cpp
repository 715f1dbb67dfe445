/*
 * Checks the slopes, weights and velocities that a KFCurve reports for its keys, and the
 * conversions between slopes and auto or TCB values. A key's record holds its own right side and
 * the left side of the next key, so setting the left of key 1 changes the record of key 0. The
 * curve tests add a few keys, alter some and compare the result with numbers worked out by hand or
 * sampled before. CurveTangentTest calls the conversion functions without a curve.
 */
#include "fbxsdk/curves/kfcurvetangent.h"
#include "tests/fbxsdk/curves/curvefixture.h"

namespace fbxsdk {
namespace {

class CurveSlopesTest : public CurveTest {
protected:
    KFCurve mCurve;
};

TEST_F(CurveSlopesTest, LinearAndConstantKeys) {
    AddKey(mCurve, 0, 0, kKeyLinear);
    AddKey(mCurve, 1, 10, kKeyLinear);
    for (int i : {0, 1}) {
        EXPECT_EQ(mCurve.KeyGetLeftDerivative(i), 10);
        EXPECT_EQ(mCurve.KeyGetRightDerivative(i), 10);
    }
    EXPECT_EQ(mCurve.KeyGetLeftAuto(1), 100);
    mCurve.KeySetFlags(0, kKeyInterpolationMask, kKeyConstant);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), 0);
    EXPECT_EQ(mCurve.KeyGetLeftAuto(1), 0);
}

// Uneven spacing tells the three kinds of auto tangent apart.
TEST_F(CurveSlopesTest, AutoKeys) {
    // The secants beside key 1 are 1 / 1 = 1 and 9 / 3 = 3. Their mean is 2, and the slope across
    // both is 10 / 4 = 2.5. The progressive clamp takes the least of 2.5 and three times each
    // secant, and the auto value 50 changes nothing there.
    const struct {
        std::uint32_t mFlags;
        float mAuto;
        float mRight;
        float mLeft;
    } cases[] = {
        {kKeyCubic | kKeyAuto, 0, 2, 2},                              // the mean of 1 and 3
        {kKeyCubic | kKeyAuto | kKeyTimeIndependent, 0, 2.5, 2.5},    // across both neighbours
        {kKeyCubic | kKeyAuto | kKeyTimeIndependent, 100, 3, 1},      // each side's own
        {kKeyCubic | kKeyAuto | kKeyClampProgressive, 50, 2.5, 2.5},  // the gentlest of 2.5, 3 and 9
    };
    for (const auto& c : cases) {
        mCurve.KeyClear();
        // The auto value for the left side of key 1 goes into key 0 as its second data value, the
        // one for the right side into key 1 itself.
        AddKey(mCurve, 0, 0, c.mFlags, 0, c.mAuto);
        AddKey(mCurve, 1, 1, c.mFlags, c.mAuto, 0);
        AddKey(mCurve, 4, 10, c.mFlags);
        EXPECT_FLOAT_EQ(mCurve.KeyGetRightDerivative(1), c.mRight) << c.mFlags;
        EXPECT_FLOAT_EQ(mCurve.KeyGetLeftDerivative(1), c.mLeft) << c.mFlags;
    }
}

TEST_F(CurveSlopesTest, ClampedAutoKeysAreFlatBesideAnEqualValue) {
    constexpr std::uint32_t kClamped = kKeyCubic | kKeyAuto | kKeyClamp;
    AddKey(mCurve, 0, 5, kClamped);
    AddKey(mCurve, 1, 5.00005f, kClamped);
    AddKey(mCurve, 2, 9, kClamped);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), 0);
    EXPECT_EQ(mCurve.KeyGetRightDerivative(1), 0);
    // 5.00005 counts as equal to 5, which flattens both sides of an unbroken key. Once broken,
    // each side looks at its own neighbour, so the right one rises towards 9 until that key is set
    // to 5 too.
    mCurve.KeySetFlags(1, kKeyBreak, kKeyBreak);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), 0);
    EXPECT_GT(mCurve.KeyGetRightDerivative(1), 1);
    mCurve.KeySetValue(2, 5);
    EXPECT_EQ(mCurve.KeyGetRightDerivative(1), 0);
}

TEST_F(CurveSlopesTest, TCBKeys) {
    AddKey(mCurve, 0, 0, kCubicTCB);
    AddKey(mCurve, 1, 1, kCubicTCB, 0.5f, 0.25f);
    AddKey(mCurve, 3, 5, kCubicTCB);
    mCurve.KeySetData(1, eKFCurveTCBBias, 0.5f);
    // Secants 1 and 2, tension 0.5, continuity 0.25, bias 0.5.
    EXPECT_FLOAT_EQ(mCurve.KeyGetRightDerivative(1), (0.5f * 0.75f * 2 + 1.5f * 1.25f * 1) * 0.25f);
    // Here 0.5 and 1.5 are one minus and plus the bias, 1.25 and 0.75 one plus and minus the
    // continuity, and 0.25 is half of one minus the tension: (1.25 + 1.125) * 0.25 = 0.59375. The
    // right side swaps the continuity factors.
    EXPECT_FLOAT_EQ(mCurve.KeyGetLeftDerivative(1), (0.5f * 1.25f * 2 + 1.5f * 0.75f * 1) * 0.25f);
    EXPECT_FLOAT_EQ(mCurve.KeyGetRightDerivative(0), 1);
    EXPECT_FLOAT_EQ(mCurve.KeyGetLeftDerivative(2), 2);
    // The switch is global, so it has to be set back before the test ends. While it is on, both
    // sides of key 1 have the same slope.
    KFCURVE_SetTCB4051EvalMode(true);
    EXPECT_FLOAT_EQ(mCurve.KeyGetLeftDerivative(1), mCurve.KeyGetRightDerivative(1));
    EXPECT_FLOAT_EQ(mCurve.KeyGetLeftDerivative(2), 2);
    KFCURVE_SetTCB4051EvalMode(false);
}

TEST_F(CurveSlopesTest, UnbrokenUserTangentStaysOneLine) {
    for (int i = 0; i < 3; ++i) {
        AddKey(mCurve, i, 0, kCubicUser, 2, 2);
    }
    mCurve.KeyMultDerivative(1, 3);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), 6);
    EXPECT_EQ(mCurve.KeyGetRightDerivative(1), 6);
    EXPECT_EQ(mCurve.KeyGetRightDerivative(0), 2);
}

// The mean of the two secants isn't the slope across both, for which the auto value 0 stands.
TEST_F(CurveSlopesTest, TimeIndependentKeysTakeTheMeanSlope) {
    AddKey(mCurve, 0, 0);
    AddKey(mCurve, 1, 1);
    AddKey(mCurve, 4, 10);
    ASSERT_FLOAT_EQ(mCurve.KeyGetRightDerivative(1), 2.5f);
    // The secants are 1 and 3. Their mean 2 needs an auto value other than 0, since 0 gives 10 / 4
    // = 2.5.
    mCurve.KeySetRightDerivative(1, 2);
    mCurve.KeySetLeftDerivative(1, 2);
    EXPECT_NEAR(mCurve.KeyGetRightDerivative(1), 2, 1e-3);
    EXPECT_NEAR(mCurve.KeyGetLeftDerivative(1), 2, 1e-3);
    mCurve.KeySetRightDerivative(1, 2.5f);
    EXPECT_FLOAT_EQ(mCurve.KeyGetRightDerivative(1), 2.5f);
}

// What a slope is stored as depends on both keys; reading it back gives the same slope on every pair.
TEST_F(CurveSlopesTest, SlopesSurviveOnMixedKeys) {
    for (std::uint32_t previous : {kCubicAuto, kCubicUser}) {
        for (std::uint32_t flags : {kCubicAuto, kCubicUser, kCubicUserBreak}) {
            mCurve.KeyClear();
            AddKey(mCurve, 0, 0, previous);
            AddKey(mCurve, 1, 3, flags);
            AddKey(mCurve, 3, 4, kCubicUser);
            // These calls set one side each, also on a key that isn't broken, so 1.5 and 2.25 can
            // stand side by side.
            mCurve.KeySetLeftDerivative(1, 1.5f);
            mCurve.KeySetRightDerivative(1, 2.25f);
            EXPECT_NEAR(mCurve.KeyGetLeftDerivative(1), 1.5, 1e-4) << previous << ' ' << flags;
            EXPECT_NEAR(mCurve.KeyGetRightDerivative(1), 2.25, 1e-4) << previous << ' ' << flags;
        }
    }
}

TEST_F(CurveSlopesTest, ChangingTheInterpolationKeepsTheSlopes) {
    AddKey(mCurve, 0, 0, kKeyLinear | kKeyUser | kKeyWeightedMask, 5, 6);
    AddKey(mCurve, 1, 10, kCubicUserBreak);
    AddKey(mCurve, 2, 0, kKeyLinear);
    // The stored slopes 5 and 6 don't show on a linear segment that rises by 10, so 10 is what
    // both ends must have afterwards. The weighted flags go, and the weight becomes 3333, one
    // third.
    mCurve.KeyTangeantSetInterpolation(false, kKeyCubic);
    const KFCurveKey key = mCurve.KeyGet(0);
    EXPECT_EQ(key.mFlags, kCubicUser);
    EXPECT_EQ(key.GetPacked(eKFCurveRightWeight), 3333);
    EXPECT_EQ(mCurve.KeyGetRightDerivative(0), 10);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), 10);

    mCurve.KeySetFlags(1, kKeyInterpolationMask, kKeyConstant);
    mCurve.KeyTangeantSetMode(false, kKeyAuto);
    EXPECT_EQ(mCurve.KeyGetFlags(0), kCubicAuto);
    EXPECT_EQ(mCurve.KeyGetFlags(1), kKeyConstant | kKeyConstantNext);
}

// Behind a straight or stepped segment a key's tangent shows on one side only, and stays there.
TEST_F(CurveSlopesTest, ChangingTheInterpolationKeepsTheCurveBehind) {
    for (const std::uint32_t before : {kKeyLinear | kKeyUser, kKeyConstant | kKeyUser}) {
        mCurve.KeyClear();
        AddKey(mCurve, 0, 0, before | kKeySelected);
        // The slope -4 shows on the right alone while the segment before is straight or stepped.
        // When that turns cubic, the left side takes over -4 and the right must not move.
        AddKey(mCurve, 1, 10, kCubicUser, -4);
        AddKey(mCurve, 2, 0, kCubicUser);
        mCurve.KeyTangeantSetInterpolation(true, kKeyCubic);
        EXPECT_EQ(mCurve.KeyGetRightDerivative(1), -4);
        EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), -4);
    }
}

TEST_F(CurveSlopesTest, WeightsAndVelocities) {
    for (int i = 0; i < 3; ++i) {
        AddKey(mCurve, i, 0, kCubicUser);
    }
    EXPECT_EQ(mCurve.KeyGetRightTangeantWeight(1), 1.0f / 3.0f);
    // Weights are kept in units of 1 / 9999 and cut, not rounded: 0.5 gives 4999.5 and so 4999.
    // 0.995 and 0.00005 are out of range and end at the limits, 9899 and 1.
    for (const auto& [weight, units] :
         {std::pair{0.995f, 9899}, {0.00005f, 1}, {0.5f, 4999}, {0.3333f, 3332}}) {
        mCurve.KeySetRightTangeantWeight(1, weight);
        mCurve.KeySetLeftTangeantWeight(1, weight);
        EXPECT_EQ(mCurve.KeyGetAttr(1)->GetPacked(eKFCurveRightWeight), units);
        EXPECT_EQ(mCurve.KeyGetAttr(0)->GetPacked(eKFCurveNextLeftWeight), units);
    }
    EXPECT_TRUE(mCurve.KeyIsLeftTangeantWeighted(1));
    EXPECT_FALSE(mCurve.KeyIsRightTangeantWeighted(0));
    mCurve.KeySetRightTangeantVelocity(1, -1e9f);
    EXPECT_EQ(mCurve.KeyGetAttr(1)->GetPacked(eKFCurveRightVelocity), -32767);
    EXPECT_EQ(mCurve.KeyGetAttr(1)->GetPacked(eKFCurveNextLeftVelocity), 0);
    // The last key shows no right side, but keeps it for the key that follows.
    mCurve.KeySetRightTangeantWeight(2, 0.5f);
    EXPECT_FALSE(mCurve.KeyIsRightTangeantWeighted(2));
    AddKey(mCurve, 3, 0);
    EXPECT_TRUE(mCurve.KeyIsRightTangeantWeighted(2));
}

// The bias of a TCB key lies where others have their weights.
TEST_F(CurveSlopesTest, TCBKeysHaveNoWeights) {
    AddKey(mCurve, 0, 0, kCubicTCB | kKeyWeightedMask);
    AddKey(mCurve, 1, 1, kCubicUser);
    mCurve.KeySetData(0, eKFCurveTCBBias, 0.5f);
    mCurve.KeySetRightTangeantWeight(0, 0.9f);
    // Key 1 is a user key, but its left weight belongs in the record of the TCB key before it, so
    // this call has no effect either.
    mCurve.KeySetLeftTangeantWeight(1, 0.9f);
    EXPECT_EQ(mCurve.KeyGetAttr(0)->GetFloat(eKFCurveTCBBias), 0.5f);
    EXPECT_EQ(mCurve.KeyGetLeftTangeantWeight(1), kKeyUnweighted);
}

// A curve that becomes one of user tangents still looks the same.
TEST_F(CurveSlopesTest, UserTangentsTakeOverTheShape) {
    const std::uint32_t kinds[] = {kKeyLinear,           kCubicAuto, kCubicUser,
                                   kKeyCubic | kKeyAuto, kKeyLinear, kCubicUserBreak};
    for (int i = 0; i < 6; ++i) {
        AddKey(mCurve, i * i, static_cast<float>(i % 2 * 7 + i), kinds[i], kinds[i] & kKeyUser ? 2.0f : 0.0f,
               i == 1 ? 2.0f : 0.0f);
    }
    std::vector<float> before;
    for (double seconds = 0; seconds < 25; seconds += 0.25) {
        before.push_back(mCurve.Evaluate(At(seconds)));
    }
    // The tangents have to be broken, because a straight segment beside a curved one makes a kink
    // that a common slope would smooth out.
    mCurve.KeyTangeantSetMode(false, kKeyUser | kKeyBreak);
    mCurve.KeyTangeantSetInterpolation(false, kKeyCubic);
    for (std::size_t i = 0; i < before.size(); ++i) {
        EXPECT_NEAR(mCurve.Evaluate(At(0.25 * static_cast<double>(i))), before[i], 1e-3) << i;
    }
}

TEST_F(CurveSlopesTest, BezierHandles) {
    AddKey(mCurve, 0, 1, kCubicUserBreak, 3, 6);
    AddKey(mCurve, 2, 5, kCubicUserBreak);
    // Handles lie a third of the way into the interval of 2 seconds: 1 + 3 * 2 / 3 = 3 after key 0
    // and 5 - 6 * 2 / 3 = 1 before key 1. Backwards, the handle at 5 gives (5 - 1) / (2 / 3) = 6.
    EXPECT_FLOAT_EQ(mCurve.KeyGetRightBezierTangeant(0), 3);
    EXPECT_FLOAT_EQ(mCurve.KeyGetLeftBezierTangeant(1), 1);
    mCurve.KeySetRightBezierTangeant(0, 5);
    mCurve.KeySetLeftBezierTangeant(1, 3);
    EXPECT_FLOAT_EQ(mCurve.KeyGetRightDerivative(0), 6);
    EXPECT_FLOAT_EQ(mCurve.KeyGetLeftDerivative(1), 3);
}

TEST(CurveTangentTest, AutoValuesAndSlopesAreInverse) {
    double left = 1, right = 3;
    for (const auto& [value, expected] : {std::pair{0.0, 2.0}, {100.0, 3.0}, {-100.0, 1.0}, {600.0, 48.0}}) {
        // The conversions can write to the variables they are given, so value is handed over as a
        // copy.
        double slope, a = value, back;
        KFCURVE_ComputeRightBezierFromAuto(slope, a, left, right);
        EXPECT_NEAR(slope, expected, 1e-9);
        KFCURVE_ComputeRightAutoFromBezier(back, slope, left, right);
        EXPECT_NEAR(back, value, 1e-6);
    }
    for (double toLeft : {1.0, 5.0}) {
        for (double value : {-700.0, -499.0, 20.0, 499.0, 700.0}) {
            double slope, a = value, back;
            KFCURVE_ComputeLeftBezierFromAuto(slope, a, toLeft, right);
            KFCURVE_ComputeLeftAutoFromBezier(back, slope, toLeft, right);
            EXPECT_NEAR(back, value, 1e-6) << toLeft;
            KFCURVE_ComputeRightBezierFromAuto(slope, a, toLeft, right);
            KFCURVE_ComputeRightAutoFromBezier(back, slope, toLeft, right);
            EXPECT_NEAR(back, value, 1e-6) << toLeft;
        }
    }
    // A slope this close to 0 is taken as 0 and written back as such. With the secants 1 and 3,
    // -100 stands for the slope 1 and -200 for 0.
    double slope = 1e-6, value;
    KFCURVE_ComputeRightAutoFromBezier(value, slope, left, right);
    EXPECT_EQ(slope, 0);
    EXPECT_NEAR(value, -200, 1e-9);
}

TEST_F(CurveSlopesTest, TCBValuesReproduceSlopes) {
    AddKey(mCurve, 0, 0, kCubicTCB);
    AddKey(mCurve, 1, 1, kCubicTCB);
    AddKey(mCurve, 2, 4, kCubicTCB);
    double tension = 0, continuity, bias;
    KFCURVE_ComputeTCBFromBezierForKey(tension, continuity, bias, 1.5, 2.5, &mCurve, 1);
    mCurve.KeySetData(1, eKFCurveTCBTension, static_cast<float>(tension));
    mCurve.KeySetData(1, eKFCurveTCBContinuity, static_cast<float>(continuity));
    mCurve.KeySetData(1, eKFCurveTCBBias, static_cast<float>(bias));
    EXPECT_NEAR(mCurve.KeyGetLeftDerivative(1), 1.5, 1e-5);
    EXPECT_NEAR(mCurve.KeyGetRightDerivative(1), 2.5, 1e-5);
    // Flat neighbours leave no slope to scale.
    mCurve.KeyMoveValueTo(false, 1);
    // With the keys at one value both secants are 0, so no tension can produce the slope 1, and 0
    // is returned for it.
    KFCURVE_ComputeTCBFromBezierForKey(tension, continuity, bias, 0, 1, &mCurve, 1);
    EXPECT_EQ(tension, 0);
}

}  // namespace
}  // namespace fbxsdk
