/*
 * Edits a KFCurve by deleting, moving, scaling, inserting, copying and replacing keys, and
 * compares what is left with the curve before the edit. A key also holds the slope with which the
 * curve arrives at the next key, so an edit that changes a key's neighbour has to hand that slope
 * on; many expected numbers follow from this. The candidate tests first set or evaluate a
 * candidate value at a time, then turn it into a key with CandidateKey. Where the shape must
 * survive, the curve is sampled before and after the edit.
 */
#include <cmath>
#include <cstdio>
#include <functional>
#include <iterator>
#include <memory>
#include <random>
#include <string>

#include "fbxsdk/base/fbxalloc.h"
#include "tests/fbxsdk/curves/curvefixture.h"

namespace fbxsdk {
namespace {

class CurveEditTest : public CurveTest {
protected:
    // Key i gets the value i, the right slope i + 1 and, for the key after it, the left slope i +
    // 11. Key i therefore reads a left slope of i + 10, for example 20 on key 10, and the number
    // tells which key a slope came from.
    void Fill(int count, std::uint32_t flags = kCubicUserBreak) {
        for (int i = 0; i < count; ++i) {
            AddKey(mCurve, i, static_cast<float>(i), flags, static_cast<float>(i + 1),
                   static_cast<float>(i + 11));
        }
    }
    KFCurve mCurve;
};

TEST_F(CurveEditTest, DeleteKeepsTheNextLeftTangent) {
    Fill(100);
    // Both end indices are included, so 50 keys go and the former key 60 becomes key 10. Its left
    // slope was held by the deleted key 59, as 59 + 11 = 70, and must pass to key 9.
    EXPECT_TRUE(mCurve.Delete(10, 59));
    EXPECT_EQ(mCurve.KeyGetCount(), 50);
    EXPECT_TRUE(mCurve.CheckCurve());
    EXPECT_EQ(mCurve.KeyGetValue(10), 60);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(10), 70);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(9), 19);
}

TEST_F(CurveEditTest, DeleteByTime) {
    const struct {
        double mStart, mStop;
        bool mInclusive;
        std::vector<double> mLeft;
    } cases[] = {
        {1, 3, false, {0, 1, 3, 4}},
        {1, 3, true, {0, 4}},
        {0.5, 1.5, false, {0, 2, 3, 4}},
        {1.2, 1.8, true, {0, 1, 2, 3, 4}},
        {5, 9, true, {0, 1, 2, 3, 4}},
        {2, 2, false, {0, 1, 2, 3, 4}},
        {-1, 9, false, {}},
    };
    // An exclusive range spares keys exactly on its ends, so 1 to 3 removes only the key at 2. The
    // last case has to stay last, because the checks after the loop need a curve without keys.
    for (const auto& c : cases) {
        mCurve.KeyClear();
        Fill(5);
        EXPECT_TRUE(mCurve.Delete(At(c.mStart), At(c.mStop), c.mInclusive));
        EXPECT_EQ(Times(mCurve), c.mLeft) << c.mStart << ' ' << c.mStop;
    }
    EXPECT_EQ(mCurve.GetValue(), 0);
    // False comes from the curve being empty; a range that merely misses the keys, such as 5 to 9
    // above, returns true.
    EXPECT_FALSE(mCurve.Delete(At(0), At(1)));
}

TEST_F(CurveEditTest, MovingSelectedKeysPastOthers) {
    for (double delta : {-1.0, 1.0}) {
        mCurve.KeyClear();
        for (double seconds : {0.0, 1.0, 1.5, 2.0, 4.0}) {
            AddKey(mCurve, seconds, static_cast<float>(seconds), kCubicUserBreak, 1,
                   static_cast<float>(seconds + 10));
        }
        mCurve.KeySetFlags(2, kKeySelected, kKeySelected);
        // Only the key at 1.5 is selected. It lands at 0.5 or 2.5, in either case on the other
        // side of a neighbour, so the keys have to be put in order again, and 100 is added to its
        // value.
        mCurve.KeyMoveOf(true, At(delta), 100);
        const std::vector<double> expected =
            delta < 0 ? std::vector<double>{0, 0.5, 1, 2, 4} : std::vector<double>{0, 1, 2, 2.5, 4};
        EXPECT_EQ(Times(mCurve), expected);
        const int moved = delta < 0 ? 1 : 3;
        EXPECT_EQ(mCurve.KeyGetValue(moved), 101.5f);
        // Each key keeps the slope that it had on its left.
        EXPECT_EQ(mCurve.KeyGetLeftDerivative(moved), 11);
        // The left slopes have to change holders when the order changes. After the move to 0.5,
        // the key at 0 must hold 11 for the moved key, the moved key 10 for the key at 1, and the
        // key at 1 must hold 11.5 for the key at 2.
        EXPECT_EQ(mCurve.KeyGetLeftDerivative(delta < 0 ? 2 : 1), 10);
        EXPECT_EQ(mCurve.KeyGetLeftDerivative(delta < 0 ? 3 : 2), 11.5);
        EXPECT_EQ(mCurve.KeyGetLeftDerivative(4), 12);
    }
    // With false the selection is ignored, so the unselected first key moves from 0 to 1 and its
    // value rises by 1.
    mCurve.KeyMoveOf(false, At(1), 1);
    EXPECT_EQ(mCurve.KeyGetTime(0), At(1));
    EXPECT_EQ(mCurve.KeyGetValue(0), 1);
}

TEST_F(CurveEditTest, Scaling) {
    mCurve.SetValue(2);
    // Without keys, scaling works on the curve's own value, but not when it is limited to selected
    // keys.
    mCurve.KeyScaleValue(true, 2);
    EXPECT_EQ(mCurve.GetValue(), 2);
    mCurve.KeyScaleValue(false, 2);
    EXPECT_EQ(mCurve.GetValue(), 4);

    AddKey(mCurve, 0, 1, kCubicUser, 3, 5);
    AddKey(mCurve, 1, 2, kCubicAuto, 7, 9);
    AddKey(mCurve, 2, 3, kCubicUser, 11, 13);
    AddKey(mCurve, 3, 4, kCubicAuto, 15, 17);
    const float before = mCurve.Evaluate(At(0.5));
    mCurve.KeyScaleValueAndTangeant(false, 2);
    EXPECT_FLOAT_EQ(mCurve.Evaluate(At(0.5)), 2 * before);
    // Auto values, on whichever key they are held, follow the values by themselves.
    const float expected[4][3] = {{2, 6, 5}, {4, 7, 18}, {6, 22, 13}, {8, 15, 17}};
    // Key 0 doubles its right slope from 3 to 6 but leaves the 5 it holds for key 1, which is
    // auto. Key 1 keeps its own 7 and doubles the 9 it holds for key 2, a user key, to 18.
    for (int i = 0; i < 4; ++i) {
        const KFCurveKey key = mCurve.KeyGet(i);
        EXPECT_EQ(key.mValue, expected[i][0]);
        EXPECT_EQ(key.GetFloat(0), expected[i][1]) << i;
        EXPECT_EQ(key.GetFloat(1), expected[i][2]) << i;
    }
    // No key is selected, so the slope stays at 6.
    mCurve.KeyScaleTangeant(true, 5);
    EXPECT_EQ(mCurve.KeyGet(0).GetFloat(0), 6);
}

TEST_F(CurveEditTest, InsertMergesOrAppends) {
    KFCurve source;
    AddKey(source, 0, 100, kCubicUserBreak, 1, 2);
    AddKey(source, 1, 101, kCubicUserBreak, 3, 4);
    for (bool locked : {false, true}) {
        mCurve.KeyClear();
        mCurve.SetLockedByLayer(locked);
        Fill(3);
        // The source is shifted so that its first key falls on the given time, here to 5 and 6.
        // The last argument becomes the left slope of that first key, which no source key holds.
        mCurve.Insert(&source, At(5), 42);
        EXPECT_EQ(Times(mCurve), (std::vector<double>{0, 1, 2, 5, 6}));
        // The same pointer, not just equal contents: inserted keys share the attributes of the
        // source.
        EXPECT_EQ(mCurve.KeyGetAttr(4), source.KeyGetAttr(1));
        EXPECT_EQ(mCurve.KeyGetLeftDerivative(3), 42);

        // The source lands on 1 and 2, where keys already exist; these are overwritten and the
        // count stays at five.
        mCurve.Insert(&source, At(1), 43);
        EXPECT_EQ(Values(mCurve), (std::vector<float>{0, 100, 101, 100, 101}));
        // The source lands on 0.5 and 1.5, so its keys interleave with the existing ones. The key
        // at 1 keeps its left slope of 43 although a new key now stands before it, and the key at
        // 1.5 brings along the 2 held by the first source key.
        mCurve.Insert(&source, At(0.5), 44);
        EXPECT_EQ(Times(mCurve), (std::vector<double>{0, 0.5, 1, 1.5, 2, 5, 6}));
        EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), 44);
        EXPECT_EQ(mCurve.KeyGetLeftDerivative(2), 43);
        EXPECT_EQ(mCurve.KeyGetLeftDerivative(3), 2);
    }
}

TEST_F(CurveEditTest, CopiesShareAttributes) {
    Fill(60);
    mCurve.SetValue(3);
    mCurve.SetPostExtrapolation(KFCurve::eExtrapolationMirror);
    // The copy belongs to the caller, and the deleter frees it.
    const std::unique_ptr<KFCurve, FbxDeleter<KFCurve>> copy(mCurve.Copy());
    EXPECT_EQ(Values(*copy), Values(mCurve));
    EXPECT_EQ(copy->KeyGetAttr(50), mCurve.KeyGetAttr(50));
    EXPECT_EQ(copy->GetPostExtrapolation(), KFCurve::eExtrapolationMirror);
    copy->KeySetValue(0, 9);
    // Attributes are shared until one side writes. The copy has to get its own before the slope
    // changes, or the original would lose its 1.
    copy->KeySetRightDerivative(0, 9);
    EXPECT_EQ(mCurve.KeyGetRightDerivative(0), 1);
    // Copying a curve onto itself must not clear the keys before they are read.
    copy->CopyFrom(*copy);
    EXPECT_EQ(copy->KeyGetCount(), 60);

    const std::unique_ptr<KFCurve, FbxDeleter<KFCurve>> part(mCurve.Copy(At(1.5), At(4)));
    EXPECT_EQ(Times(*part), (std::vector<double>{2, 3, 4}));
    EXPECT_EQ(part->GetValue(), 3);
    // A range without keys still gives a curve, which carries the default value of 3.
    const std::unique_ptr<KFCurve, FbxDeleter<KFCurve>> none(mCurve.Copy(At(-5), At(-4)));
    EXPECT_EQ(none->KeyGetCount(), 0);
    EXPECT_EQ(none->GetValue(), 3);
}

TEST_F(CurveEditTest, ExternalKeysGetPooledAttributes) {
    KPriFCurveKeyAttr standard{KFCurveKeyContent::Default(), 0};
    KPriFCurveKeyAttr linear{{kKeyLinear, {}}, 0}, sameLinear = linear;
    // Each record holds a time, an attribute owned by the test and a value. The array has the size
    // of a whole block, but only its first four keys are asked for below.
    KFCurveKeyRecord block[KFCurve::kKeysPerBlock] = {
        {At(0), &standard, 1}, {At(1), &linear, 2}, {At(2), &sameLinear, 3}, {At(3), &linear, 4}};
    void* blocks[] = {block};
    mCurve.CopyExternalPriKeyAndAttr(blocks, 4);
    EXPECT_EQ(Values(mCurve), (std::vector<float>{1, 2, 3, 4}));
    EXPECT_EQ(mCurve.KeyGetAttr(0), KFCurve::smGlobalKeyAttrMemoryPool->GetDefault());
    EXPECT_EQ(mCurve.KeyGetAttr(1), mCurve.KeyGetAttr(3));
    EXPECT_NE(mCurve.KeyGetAttr(1), &linear);
    // Keys 1, 2 and 3 share one pooled attribute. The pool goes by content, since sameLinear
    // equals linear but lives at another address.
    EXPECT_EQ(mCurve.KeyGetAttr(1)->mRefCount, 3u);
}

TEST_F(CurveEditTest, ExtractKeysIndex) {
    Fill(10);
    FbxArray<int> indices;
    // The index range is cut to the existing keys, and both limits 2 and 4 are included. The
    // result is not the number of matches: it is 10 here with three indices found, and 5 for the
    // empty range from 5 to 4.
    EXPECT_EQ(mCurve.ExtractKeysIndex(indices, -3, 99, 2, 4), 10);
    EXPECT_EQ(std::vector<int>(indices.begin(), indices.end()), (std::vector{2, 3, 4}));
    EXPECT_EQ(mCurve.ExtractKeysIndex(indices, 5, 4, 0, 9), 5);
}

// --- Candidates ---

TEST_F(CurveEditTest, CandidateCachesOneValue) {
    Fill(3, kKeyLinear);
    EXPECT_EQ(mCurve.CandidateEvaluate(At(0.5)), 0.5);
    mCurve.CandidateSet(At(0.5), 7);
    EXPECT_EQ(mCurve.CandidateEvaluate(At(0.5)), 7);
    // Changing a key drops the candidate, as it may no longer fit the curve. The segment still
    // starts at a linear key, so the evaluated value is 0.5 again.
    mCurve.KeySet(1, MakeKey(1, 1, kKeyConstant));
    EXPECT_FALSE(mCurve.IsCandidate());
    EXPECT_EQ(mCurve.CandidateEvaluate(At(0.5)), 0.5);
}

TEST_F(CurveEditTest, CandidateBecomesAKey) {
    // Without a candidate there is nothing to turn into a key.
    EXPECT_FALSE(mCurve.CandidateKey());
    mCurve.CandidateSet(At(1), 5);
    EXPECT_TRUE(mCurve.CandidateKey(nullptr, kKeyCubic, kKeyAuto));
    EXPECT_EQ(mCurve.KeyGetFlags(0), 0x2108u);
    EXPECT_EQ(mCurve.KeyGetValue(0), 5);

    // On a key, within the tolerance.
    AddKey(mCurve, 2, 0);
    mCurve.CandidateSet(At(1.1), 6);
    // The key at 1 lies within 0.2 of the candidate, so it is moved to 1.1 and takes the value 6
    // instead of getting a neighbour. Its flags stay as they were, although linear is asked for.
    EXPECT_TRUE(mCurve.CandidateKey(nullptr, kKeyLinear, 0, 0, false, kFbxTimeInfinite, 0.2));
    EXPECT_EQ(Values(mCurve), (std::vector<float>{6, 0}));
    EXPECT_EQ(mCurve.KeyGetTime(0), At(1.1));
    EXPECT_EQ(mCurve.KeyGetFlags(0), 0x2108u);
    mCurve.CandidateSet(At(2), 8);
    // Insert mode refuses a time that already has a key, and leaves that key's value alone.
    EXPECT_FALSE(mCurve.CandidateKey(nullptr, kKeyCubic, kKeyAuto, KFCurve::eContinuityInsert));
    EXPECT_EQ(mCurve.KeyGetValue(1), 0);

    mCurve.CandidateSet(At(1.5), 8);
    EXPECT_TRUE(mCurve.CandidateKey(nullptr, kKeyCubic, kKeyUser, KFCurve::eContinuityFlat));
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), 0);
    EXPECT_EQ(mCurve.KeyGetRightDerivative(1), 0);
}

// Rekeying a key must not flatten the one after it.
TEST_F(CurveEditTest, RekeyingKeepsTheNextLeftTangent) {
    Fill(3, kCubicUser);
    // Key 1 holds this slope for key 2, so writing new attributes to key 1 could overwrite it.
    const float left = mCurve.KeyGetLeftDerivative(2);
    mCurve.CandidateSet(At(1), 9);
    EXPECT_TRUE(mCurve.CandidateKey(nullptr, kKeyCubic, kKeyUser));
    EXPECT_EQ(mCurve.KeyGetValue(1), 9);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(2), left);
}

TEST_F(CurveEditTest, InsertModeKeepsTheShape) {
    const std::uint32_t kinds[] = {kKeyCubic | kKeyAuto, kCubicUser, kCubicUserBreak,
                                   kKeyCubic | kKeyAuto | kKeyBreak};
    for (std::uint32_t kind : kinds) {
        for (std::uint32_t newMode : {kKeyAuto, kKeyUser}) {
            for (bool weighted : {false, true}) {
                mCurve.KeyClear();
                AddKey(mCurve, 0, 0, kind);
                AddKey(mCurve, 1, 4, kind);
                AddKey(mCurve, 3, -2, kind);
                AddKey(mCurve, 4, 1, kind);
                for (int i = 0; i < 4; ++i) {
                    mCurve.KeySetRightDerivative(i, 3.0f - static_cast<float>(i));
                    // An unbroken key has one slope for both sides, so the left gets the same
                    // number as the right; only broken kinds get a separate -1.
                    mCurve.KeySetLeftDerivative(i, kind & kKeyBreak ? -1.0f : 3.0f - static_cast<float>(i));
                }
                if (weighted) {
                    mCurve.KeySetRightTangeantWeight(1, 0.6f);
                    mCurve.KeySetLeftTangeantWeight(2, 0.2f);
                }
                std::vector<float> before;
                // Eighths are exact in binary, so the loop reaches 4 itself and takes 33 samples.
                for (double t = 0; t <= 4; t += 0.125) {
                    before.push_back(mCurve.Evaluate(At(t)));
                }
                // Evaluating makes the curve's own value at 1.8 the candidate, so the new key lies
                // on the curve and only its slopes could bend it.
                mCurve.CandidateEvaluate(At(1.8));
                EXPECT_TRUE(mCurve.CandidateKey(nullptr, kKeyCubic, static_cast<int>(newMode),
                                                KFCurve::eContinuityInsert));
                ASSERT_EQ(mCurve.KeyGetCount(), 5);
                for (std::size_t i = 0; i < before.size(); ++i) {
                    EXPECT_NEAR(mCurve.Evaluate(At(0.125 * static_cast<double>(i))), before[i],
                                weighted ? 5e-3 : 2e-3)
                        << kind << ' ' << newMode << ' ' << weighted << " at " << i;
                }
            }
        }
    }
}

// Any kinds of keys side by side; the new one comes between two of them, or outside.
TEST_F(CurveEditTest, InsertModeKeepsTheShapeAmongAllKinds) {
    constexpr std::uint32_t kAuto = kKeyCubic | kKeyAuto;
    const std::uint32_t kinds[] = {kKeyConstant,      kKeyConstant | kKeyConstantNext,
                                   kKeyLinear,        kAuto,
                                   kCubicAuto,        kAuto | kKeyBreak,
                                   kAuto | kKeyClamp, kCubicAuto | kKeyClampProgressive,
                                   kCubicUser,        kCubicUserBreak,
                                   kCubicTCB};
    // A fixed seed repeats the same raw numbers on each run, so a failing round can be found
    // again.
    std::mt19937 random(3);
    std::uniform_real_distribution<float> upTo1(0.0f, 1.0f);
    for (int round = 0; round < 2000; ++round) {
        mCurve.KeyClear();
        for (int i = 0; i < 6; ++i) {
            const std::uint32_t kind = kinds[random() % std::size(kinds)];
            // Every other value repeats: that is where clamped keys are level.
            const float value = i > 0 && random() % 2 ? mCurve.KeyGetValue(i - 1) : 50.0f * upTo1(random);
            // The times lie between i and i + 0.5, which keeps the keys in order and about half a
            // second or more apart.
            AddKey(mCurve, i + 0.5 * upTo1(random), value, kind, upTo1(random), upTo1(random));
            mCurve.KeySetLeftDerivative(i, 20.0f * upTo1(random));
        }
        // The place runs from -1 to 7 while the keys lie between 0 and 5.5, so some new keys come
        // before the first or after the last.
        const double place = -1.0 + 8.0 * upTo1(random);
        // The whole part of the found position names the key to the left; a place before the first
        // key is raised to key 0. The new key takes over that key's interpolation and tangent
        // mode.
        const int left = std::max(static_cast<int>(mCurve.KeyFind(At(place))), 0);
        const auto value = [&](int step) { return mCurve.Evaluate(At(-2.0 + step / 16.0)); };
        std::vector<float> before;
        for (int step = 0; step < 160; ++step)
            before.push_back(value(step));
        // The description has to be built now, since the insertion changes the keys that a failure
        // message should show.
        std::string keys;
        for (int i = 0; i < 6; ++i) {
            char key[64];
            std::snprintf(key, sizeof key, "%x(%.2f, %.2f) ", mCurve.KeyGetFlags(i),
                          mCurve.KeyGetTime(i).GetSecondDouble(), mCurve.KeyGetValue(i));
            keys += key;
        }
        mCurve.CandidateEvaluate(At(place));
        ASSERT_TRUE(mCurve.CandidateKey(nullptr, static_cast<int>(mCurve.KeyGetInterpolation(left)),
                                        static_cast<int>(mCurve.KeyGetTangeantMode(left)),
                                        KFCurve::eContinuityInsert));
        for (int step = 0; step < 160; ++step)
            ASSERT_NEAR(value(step), before[step], 5e-3) << keys << place << " at " << -2.0 + step / 16.0;
    }
}

// The key after an inserted one may be straight, or have a tangent of another kind.
TEST_F(CurveEditTest, InsertModeKeepsTheArrival) {
    for (std::uint32_t next : {kKeyLinear, kCubicTCB}) {
        for (std::uint32_t newMode : {kKeyAuto, kKeyUser}) {
            mCurve.KeyClear();
            AddKey(mCurve, 0, 0, kCubicUser, 3);
            AddKey(mCurve, 2, 5, next, 0.3f, 0.2f);
            AddKey(mCurve, 3, 1, kCubicAuto);
            if (next == kCubicTCB) mCurve.KeySetLeftTangeantWeight(1, 0.6f);
            // The sample at 1.5 lies between the new key at 0.7 and the key at 2, the part that
            // depends on how the curve arrives at the latter.
            const float before = mCurve.Evaluate(At(1.5));
            mCurve.CandidateEvaluate(At(0.7));
            mCurve.CandidateKey(nullptr, kKeyCubic, static_cast<int>(newMode), KFCurve::eContinuityInsert);
            EXPECT_NEAR(mCurve.Evaluate(At(1.5)), before, 2e-3) << next << ' ' << newMode;
        }
    }
}

// A stepped key hides how an unbroken tangent arrives. Without it the tangent is still one line, and the
// curve after it as before.
TEST_F(CurveEditTest, TangentsBehindAStepSurvive) {
    KFCurve source;
    AddKey(source, 1, 7, kCubicUser);
    // The edits take the stepped key at 1 away, move it past others, replace it, or put a new key
    // behind it. In each case the key at 2 gets another key before it, which must then hold its
    // left slope.
    const std::function<void()> edits[] = {
        [&] { mCurve.KeyRemove(1); },
        [&] { mCurve.KeyMove(1, At(4.5)); },
        [&] { mCurve.Delete(At(0.5), At(1.5)); },
        [&] { mCurve.Replace(&source, At(0.5), At(1.5)); },
        [&] {
            mCurve.CandidateSet(At(1.5), 3);
            mCurve.CandidateKey(nullptr, kKeyCubic, kKeyUser);
        },
    };
    for (const auto& edit : edits) {
        mCurve.KeyClear();
        for (int i = 0; i < 6; ++i) {
            AddKey(mCurve, i, static_cast<float>(i % 2), i == 1 ? kKeyConstant : kCubicUser, 4, 4);
        }
        const float after = mCurve.Evaluate(At(2.25));
        edit();
        // The edits leave the key at 2 at different indices, so it is looked up by its time.
        const int index = static_cast<int>(mCurve.KeyFind(At(2)));
        EXPECT_EQ(mCurve.Evaluate(At(2.25)), after) << &edit - edits;
        EXPECT_EQ(mCurve.KeyGetLeftDerivative(index), 4) << &edit - edits;
    }
}

TEST_F(CurveEditTest, KeyInsertOnALine) {
    Fill(3, kKeyLinear);
    EXPECT_EQ(mCurve.KeyInsert(At(0.5)), 1);
    EXPECT_EQ(mCurve.KeyGetInterpolation(1), kKeyLinear);
    EXPECT_EQ(mCurve.KeyGetValue(1), 0.5f);
    // A key already stands at 1, so its index is returned and nothing is added.
    EXPECT_EQ(mCurve.KeyInsert(At(1)), 2);
    // Beyond the last key the new one does not become linear like its neighbour, but gets the
    // flags seen on the cubic auto key above.
    EXPECT_EQ(mCurve.KeyInsert(At(9)), 4);
    EXPECT_EQ(mCurve.KeyGetFlags(4), 0x2108u);
    EXPECT_EQ(mCurve.KeyInsert(At(-1)), 0);
    EXPECT_EQ(mCurve.KeyGetCount(), 6);
}

TEST_F(CurveEditTest, KeyInsertDividesWeightedSegments) {
    for (const std::uint32_t next : {kCubicUser, kCubicUserBreak, kKeyLinear}) {
        mCurve.KeyClear();
        // The -4 held for the next key equals that key's own right slope, so the data also suits
        // an unbroken key.
        AddKey(mCurve, 0, 0, kCubicUser, 3, -4);
        AddKey(mCurve, 2, 5, next, -4);
        AddKey(mCurve, 3, 1, kCubicUser);
        mCurve.KeySetRightTangeantWeight(0, 0.8f);
        mCurve.KeySetLeftTangeantWeight(1, 0.2f);
        std::vector<float> before;
        for (int step = 0; step <= 24; ++step)
            before.push_back(mCurve.Evaluate(At(step / 8.0)));
        // The new key splits a segment with weights of 0.8 and 0.2. Both parts need slopes and
        // weights of their own to trace the old shape, which the samples on either side of 0.7
        // confirm.
        EXPECT_EQ(mCurve.KeyInsert(At(0.7)), 1);
        for (int step = 0; step <= 24; ++step)
            EXPECT_NEAR(mCurve.Evaluate(At(step / 8.0)), before[static_cast<std::size_t>(step)], 1e-3)
                << next << " at " << step / 8.0;
    }
}

// An end key goes on as it arrived when it gets a neighbour.
TEST_F(CurveEditTest, CandidatesBeyondTheEnds) {
    AddKey(mCurve, 0, 0, kCubicUser, 1, 2);
    AddKey(mCurve, 1, 1, kCubicUser);
    mCurve.CandidateSet(At(2), 0);
    mCurve.CandidateKey();
    // The key at 1 arrived with a slope of 2, held by key 0. As the last key it needed no slope of
    // its own to leave with, so it now takes the same 2.
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), 2);
    EXPECT_EQ(mCurve.KeyGetRightDerivative(1), 2);
    mCurve.CandidateSet(At(-1), 0);
    mCurve.CandidateKey();
    // The former first key is now key 1. Its right slope of 1 is carried over to its new left
    // side.
    EXPECT_EQ(mCurve.KeyGetRightDerivative(1), 1);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), 1);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(2), 2);
}

// --- Range replacement ---

TEST_F(CurveEditTest, ReplaceTakesTheSourcesKeys) {
    Fill(5);
    KFCurve source;
    for (double seconds : {0.0, 1.0, 1.5, 2.0, 9.0}) {
        AddKey(source, seconds, 50, kCubicUserBreak);
    }
    // Only the source keys at 1, 1.5 and 2 lie in the range, both ends included. They take the
    // place of the curve's keys at 1 and 2.
    mCurve.Replace(&source, At(1), At(2));
    EXPECT_EQ(Times(mCurve), (std::vector<double>{0, 1, 1.5, 2, 3, 4}));
    EXPECT_EQ(mCurve.KeyGetValue(2), 50);
    EXPECT_EQ(mCurve.KeyGetAttr(2), source.KeyGetAttr(2));
    // The curve arrives and leaves as before.
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), 11);
    // The key at 2 has the source's value but leaves with the curve's old slope of 2 + 1 = 3, so
    // the part behind the range keeps its shape.
    EXPECT_EQ(mCurve.KeyGetRightDerivative(3), 3);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(4), 13);

    // Without limits the range follows the source's keys, which the last argument shifts by one
    // second to 1, 2, 2.5, 3 and 10. The key at 0 lies before them and stays, while those at 1.5
    // and 4 go.
    mCurve.Replace(&source, kFbxTimeMinusInfinite, kFbxTimeInfinite, false, true, At(1));
    EXPECT_EQ(Times(mCurve), (std::vector<double>{0, 1, 2, 2.5, 3, 10}));
}

TEST_F(CurveEditTest, ReplaceKeepsTheShapeBeforeTheRange) {
    Fill(4);
    mCurve.KeySetLeftTangeantWeight(3, 0.9f);
    KFCurve source;
    // The source is a copy of the curve itself, so the part before the range can be compared
    // exactly.
    source.CopyFrom(mCurve);
    const float before = mCurve.Evaluate(At(0.5));
    mCurve.Replace(&source, At(1), At(2));
    EXPECT_EQ(mCurve.Evaluate(At(0.5)), before);
}

TEST_F(CurveEditTest, ReplaceByNothingHoldsTheDefault) {
    KFCurve source;
    source.SetValue(70);
    for (bool hasKeysElsewhere : {false, true}) {
        mCurve.KeyClear();
        Fill(5, kKeyLinear);
        if (hasKeysElsewhere) {
            AddKey(source, 0, 1);
            AddKey(source, 9, 1);
        }
        mCurve.Replace(&source, At(1.25), At(2.75));
        // The key at 2 goes and two keys are added at each edge, which makes 5 - 1 + 4 = 8. At an
        // edge one key holds the curve's old value and the other 70, so the curve jumps there
        // instead of sloping into the range.
        ASSERT_EQ(mCurve.KeyGetCount(), 8);
        for (double seconds : {1.25, 1.7, 2.75}) {
            EXPECT_EQ(mCurve.Evaluate(At(seconds)), 70);
        }
        EXPECT_NEAR(mCurve.KeyGetValue(2), 1.25, 1e-5);
        EXPECT_NEAR(mCurve.KeyGetValue(5), 2.75, 1e-5);
    }
    KFCurve empty;
    mCurve.KeyClear();
    Fill(5);
    // Without edge keys the range is only emptied, so the keys at 1 and 2 go and nothing takes
    // their place.
    mCurve.Replace(&empty, At(1), At(2), false, false);
    EXPECT_EQ(Times(mCurve), (std::vector<double>{0, 3, 4}));
    mCurve.Replace(&empty);
    EXPECT_EQ(mCurve.Evaluate(At(2)), 0);
}

TEST_F(CurveEditTest, ReplaceForEulerXYZ) {
    KFCurve source;
    AddKey(source, 1, 30, kCubicUserBreak, 3, 4);
    AddKey(source, 2, 40, kCubicUserBreak, 5, 6);
    Fill(5);
    // The first offset goes to the source's keys, 30 + 360 = 390, and the second to the keys
    // behind the range, 3 + 720 = 723. The key before the range keeps its value.
    mCurve.ReplaceForEulerXYZ(&source, At(1), At(2), 360, 720, false, false);
    EXPECT_EQ(Values(mCurve), (std::vector<float>{0, 390, 400, 723, 724}));

    mCurve.KeyClear();
    Fill(5);
    // With both flags set the values are subtracted from the offsets, 180 - 30 = 150 and 180 - 3 =
    // 177. The slopes have to change sign with them, including those held for a following key,
    // such as -14 on the last one.
    mCurve.ReplaceForEulerXYZ(&source, At(1), At(2), 180, 180, true, true);
    EXPECT_EQ(Values(mCurve), (std::vector<float>{0, 150, 140, 177, 176}));
    EXPECT_EQ(mCurve.KeyGetRightDerivative(1), -3);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(2), -4);
    EXPECT_EQ(mCurve.KeyGetRightDerivative(2), -3);
    EXPECT_EQ(mCurve.KeyGetRightDerivative(3), -4);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(4), -14);

    // An auto tangent keeps its slopes, however far the keys behind the range move.
    source.KeyClear();
    AddKey(source, 2, 40);
    mCurve.KeyClear();
    Fill(5);
    // The range is the single moment 2. Its auto key would lean towards the neighbour that moves
    // to 723, so the slopes 12 and 3 of the old curve have to be kept.
    mCurve.ReplaceForEulerXYZ(&source, At(2), At(2), 0, 720, false, false);
    EXPECT_NEAR(mCurve.KeyGetLeftDerivative(2), 12, 1e-4);
    EXPECT_NEAR(mCurve.KeyGetRightDerivative(2), 3, 1e-4);
}

TEST_F(CurveEditTest, ReplaceForQuaternionBlendsTheScale) {
    KFCurve source;
    for (int i = 1; i < 4; ++i) {
        AddKey(source, i, 8);
    }
    Fill(5);
    // The scale runs evenly from 1 at the start to 2 at the end, so the source's 8 becomes 8, 12
    // and 16.
    mCurve.ReplaceForQuaternion(&source, At(1), At(3), 1, 2);
    // A key exactly at the start stays, and takes the source's value.
    EXPECT_EQ(Values(mCurve), (std::vector<float>{0, 8, 12, 16, 4}));
    // A range without length has nothing to blend over, and the starting scale counts: 8 * 3 = 24.
    mCurve.ReplaceForQuaternion(&source, At(2), At(2), 3, 9);
    EXPECT_EQ(mCurve.KeyGetValue(2), 24);
}

}  // namespace
}  // namespace fbxsdk
