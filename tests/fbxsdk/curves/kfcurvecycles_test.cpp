/*
 * Turns cycles of extrapolation into real keys and compares the result with a curve that still
 * extrapolates. The first test keys a copy and leaves the source alone, so the source is the
 * reference at each sampled time. The second keys a curve in place and bounds only the number of
 * keys.
 */
#include "fbxsdk/curves/kfcurvecycles.h"

#include "tests/fbxsdk/curves/curvefixture.h"

namespace fbxsdk {
namespace {

constexpr std::uint32_t kUnlimited = 0xFFFFFFFF;

using CurveCyclesTest = CurveTest;

// Every kind of segment, mirrored ones included, and a jump from the last value to the first.
TEST_F(CurveCyclesTest, KeysPlayWhatTheCurveDid) {
    for (const std::uint32_t type : {KFCurve::eExtrapolationRepetition, KFCurve::eExtrapolationMirror,
                                     KFCurve::eExtrapolationKeepSlope, KFCurve::eExtrapolationRelative}) {
        for (const std::uint32_t count : {1u, 2u, kUnlimited}) {
            KFCurve curve;
            AddKey(curve, 0, 1);
            AddKey(curve, 0.3, 4, kCubicUserBreak | kKeyWeightedMask, 5, -3);
            AddKey(curve, 0.5, 0, kKeyLinear);
            AddKey(curve, 0.7, 2, kKeyConstant);
            AddKey(curve, 0.8, -2, kKeyConstant | kKeyConstantNext);
            AddKey(curve, 0.9, 3, kCubicTCB);
            AddKey(curve, 1, 5);
            curve.SetPostExtrapolation(type);
            curve.SetPostExtrapolationCount(count);
            curve.SetPreExtrapolation(type);
            curve.SetPreExtrapolationCount(count);
            KFCurve keyed;
            keyed.CopyFrom(curve);
            KFCURVE_KeyCycles(keyed, At(-1.5), At(3.2));
            // A count of 1 obliges the keys to reach only from -1 to 2, a count of 2 from -1.5 to
            // 3. Unlimited cycles are bounded by the asked range, and the double factors keep that
            // count from wrapping.
            EXPECT_LE(keyed.KeyGetTime(0), std::max(At(-1.5), At(-1.0 * count)));
            EXPECT_GE(keyed.KeyGetTime(keyed.KeyGetCount() - 1), std::min(At(3.2), At(1.0 + count)));
            for (double time = -1.5; time <= 3.2; time += 0.05)
                EXPECT_NEAR(keyed.Evaluate(At(time)), curve.Evaluate(At(time)), 1e-3)
                    << type << " x" << count << " at " << time;
        }
    }
}

TEST_F(CurveCyclesTest, ACycleOfATickDoesNotFillTheMemory) {
    KFCurve curve;
    curve.KeyAppendFast(FbxTime(0), 0);
    curve.KeyAppendFast(FbxTime(1), 1);
    curve.SetPostExtrapolation(KFCurve::eExtrapolationRepetition);
    curve.SetPostExtrapolationCount(kUnlimited);
    // One cycle lasts a single tick here, so keying up to infinity has to stop at a limit of its
    // own.
    KFCURVE_KeyCycles(curve, At(0), kFbxTimeInfinite);
    EXPECT_LT(curve.KeyGetCount(), 20000);
}

}  // namespace
}  // namespace fbxsdk
