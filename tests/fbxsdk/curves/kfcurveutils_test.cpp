/*
 * Covers the helpers that compare, resample, merge and convert whole curves, and those that work
 * on a node tree or look up time warps by number. The fixture keeps a source and a target curve,
 * which many tests fill with evenly spaced keys and pass through one helper. Key times are
 * compared where the result is known exactly, and curves are evaluated at many points where only
 * the shape matters. Much of the effort goes into the seams of a merge, where the slopes of one
 * curve meet keys of the other.
 */
#include "fbxsdk/curves/kfcurveutils.h"

#include "fbxsdk/base/fbxmultimap.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/curves/kfcurvefilter.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/curves/kfcurvetangent.h"
#include "tests/fbxsdk/curves/curvefixture.h"

namespace fbxsdk {
namespace {

class CurveUtilsTest : public CurveTest {
protected:
    // The keys are one second apart and rise by 10, so a linear fill has the value 10 * (t -
    // first) between its keys. The slopes 1 and 2 matter only for flags that use them.
    void Fill(KFCurve& curve, std::uint32_t flags, double first, int count) {
        for (int i = 0; i < count; ++i) {
            AddKey(curve, first + i, static_cast<float>(10 * i), flags, 1, 2);
        }
    }
    void Resample(double start, double stop, double period, bool keyAtStop) {
        FbxTime from = At(start), to = At(stop), step = At(period);
        KFCurveUtils::Resample(mSource, mTarget, from, to, step, keyAtStop);
    }
    KFCurve mSource;
    KFCurve mTarget;
};

TEST_F(CurveUtilsTest, Compare) {
    Fill(mSource, kCubicUser, 0, 3);
    mTarget.CopyFrom(mSource);
    EXPECT_TRUE(KFCurveUtils::CompareCurve(&mSource, &mTarget));
    // A differing tangent weight alone does not make two curves unequal, but a slope that goes
    // from 1 to 1.5 does.
    mTarget.KeySetRightTangeantWeight(1, 0.7f);
    EXPECT_TRUE(KFCurveUtils::CompareCurve(&mSource, &mTarget));
    mTarget.KeySetData(1, 0, 1.5f);
    EXPECT_FALSE(KFCurveUtils::CompareCurve(&mSource, &mTarget));
}

TEST_F(CurveUtilsTest, WhatTheKeysHaveInCommon) {
    unsigned int bits;
    FbxStatus status;
    // A failure is reported twice, in the status passed in and in the error kept for
    // GetLastErrorID. That one lasts between calls: it reads 0 after this failure and 1 after the
    // success below.
    EXPECT_FALSE(KFCurveUtils::GetGlobalInterpolation(bits, mSource, &status));
    EXPECT_STREQ(status.GetErrorString(), "No keys");
    EXPECT_EQ(KFCurveUtils::GetLastErrorID(), 0);
    AddKey(mSource, 0, 0, kKeyConstant);
    AddKey(mSource, 1, 0, kKeyLinear);
    AddKey(mSource, 2, 0, kCubicAuto | kKeyBreak);
    EXPECT_TRUE(KFCurveUtils::GetGlobalInterpolation(bits, mSource));
    // The interpolation bits of all the keys are joined: constant, linear and cubic give three
    // bits. The tangent flags of the last key are left out.
    EXPECT_EQ(bits, 0xEu);
    EXPECT_EQ(KFCurveUtils::GetLastErrorID(), 1);
    int counters[KFCurveUtils::eCountCount];
    KFCurveUtils::GetInterpolationAndTangeantCount(mSource, counters);
    // The cubic key with a broken auto tangent is counted once, at index 3, and not also at index
    // 2.
    EXPECT_EQ(std::vector<int>(counters, counters + 7), (std::vector{1, 1, 0, 1, 0, 0, 0}));
}

TEST_F(CurveUtilsTest, ResampleIntoAnother) {
    Fill(mSource, kKeyLinear, 0, 2);
    Resample(0, 1, 0.3, true);
    // The samples fall on 0, 0.3, 0.6 and 0.9 s, and the key at the stop makes the fifth. Without
    // it four remain, which also shows that a second call replaces the old keys.
    EXPECT_EQ(mTarget.KeyGetCount(), 5);
    EXPECT_NEAR(mTarget.KeyGetTime(3).GetSecondDouble(), 0.9, 1e-6);
    EXPECT_EQ(mTarget.KeyGetTime(4), At(1));
    EXPECT_NEAR(mTarget.KeyGetValue(1), 3, 1e-5);
    EXPECT_EQ(mTarget.KeyGetInterpolation(1), kKeyLinear);
    Resample(0, 1, 0.3, false);
    EXPECT_EQ(mTarget.KeyGetCount(), 4);
    // A span or a period that leads nowhere, or to more keys than memory holds, changes nothing.
    Resample(0, 1, 0, true);
    Resample(1, 0, 0.3, true);
    // This would take 1e15 keys, so the refusal has to come before any memory is asked for. The
    // target still has the four keys from above at the end.
    Resample(0, 1e9, 1e-6, true);
    FbxTime start = kFbxTimeMinusInfinite, stop = kFbxTimeInfinite, period = At(1);
    KFCurveUtils::Resample(mSource, mTarget, start, stop, period, kKeyCubic, kKeyAuto, true);
    EXPECT_EQ(mTarget.KeyGetCount(), 4);
}

TEST_F(CurveUtilsTest, ResampleKeepsUserSlopes) {
    AddKey(mSource, 0, 0, kCubicUserBreak, 6, -3);
    AddKey(mSource, 1, 0, kCubicUser, 5, 5);
    AddKey(mSource, 2, 4, kCubicAuto);
    Resample(0, 2, 0.25, true);
    // Only the inner keys are compared. Key 4 lies at 1 s, where the source arrives with a slope
    // of -3 and leaves with 5, so the check on its left side is kept loose.
    for (int i = 1; i < 8; ++i) {
        const FbxTime time = mTarget.KeyGetTime(i);
        EXPECT_NEAR(mTarget.KeyGetRightDerivative(i), mSource.EvaluateRightDerivative(time), 1e-4) << i;
        EXPECT_NEAR(mTarget.KeyGetLeftDerivative(i), mSource.EvaluateLeftDerivative(time), i == 4 ? 10 : 1e-4)
            << i;
    }
}

TEST_F(CurveUtilsTest, ResampleInPlace) {
    Fill(mSource, kKeyLinear, 0, 4);
    KFCurveUtils::Resample(mSource, At(0.5), At(1.25), At(2.5), true);
    // New keys fall on multiples of the period, 1.5, 2 and 2.5 s, and not on the start plus a
    // period. Keys outside the range stay, and a straight line keeps its values.
    EXPECT_EQ(Times(mSource), (std::vector<double>{0, 1, 1.5, 2, 2.5, 3}));
    EXPECT_EQ(mSource.Evaluate(At(1.5)), 15);
    EXPECT_EQ(mSource.Evaluate(At(2)), 20);
}

TEST_F(CurveUtilsTest, Merge) {
    KFCurve base, insert;
    Fill(base, kCubicUser, 0, 5);
    AddKey(insert, 1.5, 100, kKeyLinear);
    AddKey(insert, 2.5, 200, kKeyLinear);
    // These slopes belong to the base at the two seams. The merged curve must arrive at the first
    // inserted key and leave the last one with them, or the base would bend beside the inserted
    // range.
    const float leaving = base.EvaluateRightDerivative(At(1.5));
    const float arriving = base.EvaluateLeftDerivative(At(2.5));
    KFCurveUtils::Merge(base, insert, mTarget);
    // The inserted keys replace what the base has between 1.5 and 2.5 s, so only its key at 2 s
    // goes.
    EXPECT_EQ(Times(mTarget), (std::vector<double>{0, 1, 1.5, 2.5, 3, 4}));
    EXPECT_EQ(mTarget.KeyGetLeftDerivative(2), leaving);
    EXPECT_EQ(mTarget.KeyGetRightDerivative(3), arriving);
    EXPECT_EQ(mTarget.KeyGetLeftDerivative(4), 2);

    AddKey(insert, -1, 0);
    AddKey(insert, 9, 0);
    // The result may be the base itself. The inserted keys now reach from -1 to 9 s and so replace
    // each key of the base.
    KFCurveUtils::Merge(base, insert, base);
    EXPECT_EQ(Times(base), Times(insert));

    KFCurve later;
    Fill(later, kKeyLinear, 20, 2);
    KFCurveUtils::Merge(base, later, mTarget);
    // When the inserted keys lie after the base, nothing is dropped and they are simply appended.
    EXPECT_EQ(Times(mTarget), (std::vector<double>{-1, 1.5, 2.5, 9, 20, 21}));
}

// Before an auto key a slope is stored as an auto value.
TEST_F(CurveUtilsTest, MergeArrivesAtAutoKeys) {
    KFCurve base, insert;
    Fill(base, kCubicUser, 0, 5);
    AddKey(insert, 1.5, 100, kKeyCubic | kKeyAuto);
    AddKey(insert, 2.5, 200, kKeyCubic | kKeyAuto);
    KFCurveUtils::Merge(base, insert, mTarget);
    // Going through the auto value and back costs a little precision, so the slope is compared
    // with a tolerance and not for equality.
    EXPECT_NEAR(mTarget.KeyGetLeftDerivative(2), base.EvaluateRightDerivative(At(1.5)), 1e-3);
}

// Beside the inserted keys the base looks as it did, whatever kind of key meets the seams.
TEST_F(CurveUtilsTest, MergeKeepsTheRestOfTheBase) {
    constexpr std::uint32_t kKinds[] = {kKeyLinear,      kKeyConstant, kCubicAuto,
                                        kCubicUserBreak, kCubicTCB,    kCubicAuto | kKeyClampProgressive};
    for (std::uint32_t before : kKinds) {
        for (std::uint32_t after : kKinds) {
            // With 0 the seams lie on keys of the base, with 0.5 and 0.25 between them. The last
            // one also gives the base weighted tangents, through the condition of the loop further
            // down.
            for (double offset : {0.0, 0.5, 0.25}) {
                KFCurve base;
                for (int i = 0; i < 6; ++i) {
                    // The values 0, 1, 4, 0, 4 and 10 go up and down, so a wrong slope at a seam
                    // shows. The kind changes between the third and the fourth key, so that each
                    // seam meets its own kind.
                    AddKey(base, i, static_cast<float>(i % 3 * i), i < 3 ? before : after, 2, -1);
                }
                for (int i = 0; i < 6 && offset == 0.25; ++i) {
                    base.KeySetRightTangeantWeight(i, 0.6f);
                    base.KeySetLeftTangeantWeight(i, 0.15f);
                }
                FbxTime start = At(2 - offset), stop = At(3 + offset), period = At(0.125);
                KFCurve samples;
                KFCurveUtils::Resample(base, samples, start, stop, period, kKeyCubic, kKeyAuto, true);
                KFCurveUtils::Merge(base, samples, mTarget);
                for (double seconds = 0; seconds < 5; seconds += 0.0625) {
                    // Inside the range, ends included, the samples only approximate the base and
                    // are not judged. All the times are sums of powers of two, so these
                    // comparisons are exact.
                    if (seconds >= 2 - offset && seconds <= 3 + offset) continue;
                    EXPECT_NEAR(mTarget.Evaluate(At(seconds)), base.Evaluate(At(seconds)), 1e-3)
                        << before << ' ' << after << ' ' << offset << " at " << seconds;
                }
            }
        }
    }
}

TEST_F(CurveUtilsTest, MergeKeepsABaseThatLiesBesideTheRange) {
    for (std::uint32_t kind : {kKeyLinear, kCubicAuto, kCubicUserBreak, kCubicTCB}) {
        // The range lies wholly before or wholly after the base, whose keys go from 0 to 3 s.
        for (double offset : {-4.0, 4.0}) {
            KFCurve base, samples;
            for (int i = 0; i < 4; ++i)
                AddKey(base, i, static_cast<float>(i * i), kind, 0.5f, 0.5f);
            FbxTime start = At(offset), stop = At(offset + 2), period = At(0.125);
            KFCurveUtils::Resample(base, samples, start, stop, period, kKeyCubic, kKeyAuto, true);
            KFCurveUtils::Merge(base, samples, mTarget);
            // No time is skipped here: the samples repeat the value the base holds beyond its
            // ends, so the two curves must agree throughout.
            for (double seconds = -4; seconds < 6; seconds += 0.0625)
                EXPECT_NEAR(mTarget.Evaluate(At(seconds)), base.Evaluate(At(seconds)), 1e-3)
                    << kind << ' ' << offset << " at " << seconds;
        }
    }
}

// Both curves keep their shape where only one of them has keys, also when the inserted ones have weights or
// end with a straight key.
TEST_F(CurveUtilsTest, MergeKeepsBothShapes) {
    for (std::uint32_t kind : {kKeyLinear, kKeyConstant, kCubicAuto, kCubicUserBreak}) {
        // The inserted keys start among those of the base, after them all or before them all.
        for (double start : {0.5, 6.0, -6.0}) {
            KFCurve base, insert;
            Fill(base, kCubicAuto, 0, 5);
            for (int i = 0; i < 3; ++i) {
                const double seconds = start + i;
                // The outer two keys lie on the base, so the curves meet without a step. The
                // middle one, at 7, gives the insert a shape of its own.
                AddKey(insert, seconds, i == 1 ? 7.0f : base.Evaluate(At(seconds)), kind, 2, -1);
                insert.KeySetFlags(i, kKeyWeightedMask, kKeyWeightedMask);
                insert.KeyAttrEdit(i).SetPacked(eKFCurveRightWeight, 9000);
            }
            KFCurveUtils::Merge(base, insert, mTarget);
            for (double seconds = -6; seconds < 8; seconds += 0.0625) {
                // Between its first and last key the insert decides, ends included, and the base
                // decides everywhere else.
                const KFCurve& expected = seconds >= start && seconds <= start + 2 ? insert : base;
                EXPECT_NEAR(mTarget.Evaluate(At(seconds)), expected.Evaluate(At(seconds)), 1e-3)
                    << kind << ' ' << start << " at " << seconds;
            }
        }
    }
}

TEST_F(CurveUtilsTest, Convert) {
    AddKey(mSource, 0, 0, kKeyLinear);
    AddKey(mSource, 1, 10, kKeyCubic | kKeyAuto);
    AddKey(mSource, 2, 0, kCubicUser, 1, 2);
    AddKey(mSource, 3, 5, kCubicUser);
    KFCurveUtils::ConvertCurve(mSource, mTarget, kKeyCubic, kKeyUser, At(0.25));
    // Only the linear first segment is sampled, every 0.25 s. The cubic segments keep their keys
    // and take over the slopes they had.
    EXPECT_EQ(Times(mTarget), (std::vector<double>{0, 0.25, 0.5, 0.75, 1, 2, 3}));
    EXPECT_EQ(mTarget.KeyGetFlags(4), kCubicUser);
    EXPECT_EQ(mTarget.KeyGetRightDerivative(4), mSource.KeyGetRightDerivative(1));
    EXPECT_EQ(mTarget.KeyGetLeftDerivative(5), mSource.KeyGetLeftDerivative(2));
    // The target is emptied first, so that the refused period of zero is seen to add nothing.
    mTarget.KeyClear();
    KFCurveUtils::ConvertCurve(mSource, mTarget, kKeyCubic, kKeyUser, At(0));
    EXPECT_EQ(mTarget.KeyGetCount(), 0);
}

TEST_F(CurveUtilsTest, Offsets) {
    Fill(mSource, kKeyLinear, 1, 2);
    FbxTime early = At(0.5), late = At(3), inside = At(1.5);
    // The offset is what has to be added to reach the keys: 0.5 + 0.5 is the first one at 1 s, and
    // 3 - 1 the last one at 2 s. A time between them needs no shift.
    EXPECT_EQ(KFCurveUtils::FindTimeOffsetBefore(mSource, early), At(0.5));
    EXPECT_EQ(KFCurveUtils::FindTimeOffsetAfter(mSource, late), At(-1));
    EXPECT_EQ(KFCurveUtils::FindTimeOffsetBefore(mSource, inside), At(0));
    EXPECT_EQ(KFCurveUtils::FindTimeOffsetAfter(mSource, inside), At(0));
}

// --- Trees ---

TEST_F(CurveUtilsTest, InterpolationOfATree) {
    KFCurveNode node("N", "N", nullptr, KFCL_NONE, 0);
    // Without a single key the answer is no, although no key disagrees either.
    EXPECT_FALSE(KFCURVE_IsAllSameInterpolation(&node, kKeyConstant));
    KFCurve* x = node.FindOrCreate("X")->FCurveGet();
    KFCurve* y = node.FindOrCreate("Y")->FCurveGet();
    AddKey(*x, 0, 0, kKeyConstant);
    AddKey(*y, 0, 0, kKeyConstant);
    EXPECT_TRUE(KFCURVE_IsAllSameInterpolation(&node, kKeyConstant));
    AddKey(*node.LayerCreate(1)->Get(0)->FCurveGet(), 0, 0, kKeyLinear);
    // The linear key sits in layer 1. With false the layers are left out and the answer stays yes,
    // with true it becomes no.
    EXPECT_TRUE(KFCURVE_IsAllSameInterpolation(&node, kKeyConstant, false));
    EXPECT_FALSE(KFCURVE_IsAllSameInterpolation(&node, kKeyConstant, true));
    KFCurveUtils::ConvertCurveInterpolationRecursive(kKeyCubic, kKeyAuto, node);
    EXPECT_EQ(x->KeyGetFlags(0), kCubicAuto);
}

TEST_F(CurveUtilsTest, TimeWarpsByNickNumber) {
    KFCurveNode warp("W", "", nullptr, KFCL_NONE, 0);
    int nick = 0;
    // As long as no set is installed both lookups fail quietly, with a null and a false.
    EXPECT_EQ(KFCurve_FindTWFromNickNumber(3), nullptr);
    EXPECT_FALSE(KFCurve_FindNickNumberFromTW(nick, &warp));
    FbxMultiMap set(4);
    // The map stores plain 64-bit numbers, so the address of the node goes in as one.
    set.Add(3, reinterpret_cast<std::uint64_t>(&warp));
    KFCurve_SetTWSet(&set);
    EXPECT_EQ(KFCurve_FindTWFromNickNumber(3), &warp);
    EXPECT_EQ(KFCurve_FindTWFromNickNumber(4), nullptr);
    EXPECT_TRUE(KFCurve_FindNickNumberFromTW(nick, &warp));
    EXPECT_EQ(nick, 3);
    // The set is a local variable, so it has to be taken out of the global place before it goes
    // out of scope.
    KFCurve_SetTWSet(nullptr);
}

// A file may hold its keys in any order.
TEST_F(CurveUtilsTest, KeysAreSortedBeforeARangeIsTaken) {
    const auto fill = [](KFCurve& curve) {
        curve.KeyClear();
        for (int i = 0; i < 8; ++i)
            curve.KeyAppendFast(At(i), static_cast<float>(i));
        // The times become 0, 5, 2, 7, 4, 1, 6, 3. As 5 and 8 share no divisor, each second from 0
        // to 7 comes up once, only out of order. The curve is filled again before each operation,
        // because the one before may have left it sorted.
        for (int i = 0; i < 8; ++i)
            curve.KeySetTime(i, At(i * 5 % 8));
    };
    KFCurve insert;
    AddKey(insert, 2.5, 50);
    AddKey(insert, 4.5, 60);
    const std::vector<double> expected{0, 1, 2, 2.5, 4.5, 5, 6, 7};
    KFCurve curve, result;
    fill(curve);
    KFCurveUtils::Merge(curve, insert, result);
    EXPECT_EQ(Times(result), expected);
    fill(curve);
    KFCurveUtils::Merge(insert, curve, result);
    // The other way round the eight keys are the inserted ones. They span 0 to 7 s and so replace
    // both keys of the short curve.
    EXPECT_EQ(result.KeyGetCount(), 8);
    fill(curve);
    curve.Replace(&insert, At(2.5), At(4.5), true);
    EXPECT_EQ(Times(curve), expected);
    fill(curve);
    curve.CandidateSet(At(3.5), 9);
    EXPECT_TRUE(curve.CandidateKey());
    EXPECT_EQ(Times(curve), (std::vector<double>{0, 1, 2, 3, 3.5, 4, 5, 6, 7}));
    fill(curve);
    // Both ends belong to the range, so the keys at 2, 3 and 4 s go.
    EXPECT_TRUE(curve.Delete(At(2), At(4), true));
    EXPECT_EQ(Times(curve), (std::vector<double>{0, 1, 5, 6, 7}));
}

}  // namespace
}  // namespace fbxsdk
