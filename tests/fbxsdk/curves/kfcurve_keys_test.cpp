/*
 * Checks how a KFCurve holds its keys: their order and indices, the records that equal keys share,
 * the events a change sends, and the memory taken and given back. Tests put keys in with AddKey()
 * or the curve's own calls and read back indices, times, values and slopes. Indices shift with
 * insertions and removals, so the order of calls inside a test matters. Listen() has to come
 * before the changes whose events a test counts.
 */
#include <cstdlib>
#include <new>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "tests/fbxsdk/curves/curvefixture.h"

namespace fbxsdk {
namespace {

class CurveKeysTest : public CurveTest {
protected:
    // Counts the calls, and keeps the last event.
    void Listen() {
        mCurve.CallbackRegister(
            [](KFCurve*, KFCurveEvent* event, void* test) {
                auto* self = static_cast<CurveKeysTest*>(test);
                // The event is copied, because the test reads it after the callback has returned,
                // when the pointer need no longer be valid.
                self->mEvent = *event;
                ++self->mCalls;
            },
            this);
    }

    KFCurve mCurve;
    KFCurveEvent mEvent;
    int mCalls = 0;
};

TEST_F(CurveKeysTest, AddKeepsTheOrderAndReplacesAtTheSameTime) {
    EXPECT_EQ(AddKey(mCurve, 3, 30), 0);
    EXPECT_EQ(AddKey(mCurve, 1, 10), 0);
    EXPECT_EQ(AddKey(mCurve, 2, 20), 1);
    EXPECT_EQ(AddKey(mCurve, 2, 25, kKeyLinear), 1);
    EXPECT_EQ(Times(mCurve), (std::vector<double>{1, 2, 3}));
    EXPECT_EQ(Values(mCurve), (std::vector<float>{10, 25, 30}));
    EXPECT_EQ(mCurve.KeyGetInterpolation(1), kKeyLinear);
}

// How many more allocations the handler below grants. It is global because the handler is a lambda
// without captures.
int gAllocationsLeft = 0;

TEST_F(CurveKeysTest, AKeyThatMemoryRanOutForIsNotThere) {
    FbxSetMallocHandler(
        [](std::size_t size) { return gAllocationsLeft-- > 0 ? std::malloc(size) : nullptr; });
    // Runs on every way out, also when ASSERT_EQ returns early, so that later tests don't meet a
    // handler that refuses memory.
    const FbxScopeGuard restore([] { FbxSetMallocHandler(nullptr); });
    for (int allocations = 0; allocations < 5; ++allocations) {
        gAllocationsLeft = allocations;
        int added = mCurve.KeyGetCount();
        const auto addKeys = [&] {
            // The loop ends through the exception alone. added is raised after AddKey() has
            // returned, so at the throw it equals the number of keys really stored.
            for (;; ++added)
                AddKey(mCurve, added, 0);
        };
        EXPECT_THROW(addKeys(), std::bad_alloc);
        ASSERT_EQ(mCurve.KeyGetCount(), added);
    }
}

// One tick before a far key, where the fractional index can no longer tell the two apart.
TEST_F(CurveKeysTest, AddTellsNeighbouringTicksApart) {
    for (int i = 0; i < 300; ++i) {
        AddKey(mCurve, i, static_cast<float>(i));
    }
    // The far key gets index 300, behind the keys 0 to 299. The key one tick earlier must take 300
    // and push it to 301; a search that rounded up to the far key would replace it and leave 301
    // keys.
    const FbxTime far = At(1e9);
    mCurve.KeyAdd(far, MakeKey(0, 1));
    EXPECT_EQ(mCurve.KeyAdd(far - FbxTime(1), MakeKey(0, 2)), 300);
    EXPECT_EQ(mCurve.KeyGetCount(), 302);
}

// As when keys are added to a reduced curve, whose keys have slopes of their own.
TEST_F(CurveKeysTest, AddByTimeLeavesTheNextTangentAlone) {
    for (const double seconds : {0.0, 2.0, 4.0}) {
        const int index = AddKey(mCurve, seconds, 0, kKeyCubic | kKeyUser | kKeyBreak);
        mCurve.KeySetLeftDerivative(index, 5.0f);
    }
    // Between two keys, and there again.
    for (int time = 0; time < 2; ++time) {
        // The first round inserts a key at index 1, the second replaces it, so index + 1 is the
        // key at second 2 both times. Its left slope lies in the record of the key before it,
        // which is a new one, so the 5 has to be carried over.
        const int index = mCurve.KeyAdd(At(1));
        EXPECT_EQ(mCurve.KeyGetLeftDerivative(index + 1), 5.0f);
        EXPECT_FLOAT_EQ(mCurve.KeyGetLeftDerivative(index), mCurve.KeyGetRightDerivative(index));
    }
    // Over a key with slopes, which finds its own again when it gets user tangents.
    mCurve.KeyAdd(At(2));
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(3), 5.0f);
    mCurve.KeySetFlags(2, kKeyTangentModeMask, kKeyUser);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(2), 5.0f);
}

// It has no tangent of its own to keep behind a key with an auto one.
TEST_F(CurveKeysTest, AddByTimeLeavesNoKinkBeforeAStraightKey) {
    for (const std::uint32_t kind : {kKeyLinear, kKeyConstant}) {
        mCurve.KeyClear();
        AddKey(mCurve, 0, 0, kCubicUser);
        AddKey(mCurve, 1, 10, kind);
        // The new key has the value 9 at 0.5 and the next one 10 at 1, which gives the slope (10 -
        // 9) / 0.5 = 2.
        mCurve.KeySetValue(mCurve.KeyAdd(At(0.5)), 9);
        EXPECT_FLOAT_EQ(mCurve.KeyGetLeftDerivative(2), 2);
    }
}

// What a removed key leaves behind is harmless as a slope, too.
TEST_F(CurveKeysTest, AnAutoKeyCanBecomeAUserOneWhereAKeyWent) {
    AddKey(mCurve, 0, 0);
    AddKey(mCurve, 1, 5, kCubicTCB);
    AddKey(mCurve, 2, 10, kKeyLinear);
    AddKey(mCurve, 3, 0, kKeyLinear);
    mCurve.KeyRemove(1);
    mCurve.KeySetFlags(0, kKeyTangentMask, kKeyUser);
    EXPECT_FLOAT_EQ(mCurve.Evaluate(At(1)), 5);
}

// The key before it holds the left side of a removed key, which is nothing to the next one that is added.
TEST_F(CurveKeysTest, AKeyBehindARemovedOneArrivesOnItsOwn) {
    for (int i = 0; i < 3; ++i)
        AddKey(mCurve, i, static_cast<float>(i), kCubicUserBreak, 1, 400);
    const KFCurveKey last = mCurve.KeyGet(2);
    mCurve.KeyRemove(2);
    EXPECT_FLOAT_EQ(mCurve.KeyGetLeftDerivative(mCurve.KeyAdd(At(2))), 0.0f);
    // But it is still there when that same key comes back.
    mCurve.KeyRemove(2);
    // Key 1 now holds 300 for its follower. Adding the saved key and removing it again must not
    // wipe that out, so the second return finds 300.
    mCurve.KeySet(1, MakeKey(1, 1, kCubicUserBreak, 1, 300));
    mCurve.KeyRemove(mCurve.KeyAdd(last.mTime, last));
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(mCurve.KeyAdd(last.mTime, last)), 300.0f);
    // Another last key describes the one that follows, also one that is shared.
    mCurve.KeyRemove(2);
    mCurve.KeyAppend(At(2), &mCurve, 1);
    const int next = mCurve.KeyAdd(At(3));
    mCurve.KeySet(next, MakeKey(3, 2, kCubicUserBreak));
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(next), 300.0f);
}

// A key behind the first block must not depend on memory for the keys that are there.
TEST_F(CurveKeysTest, AppendingLeavesTheFirstBlockInPlace) {
    const KFCurveKeyRecord* first = nullptr;
    for (int i = 0; i < 2 * KFCurve::kKeysPerBlock; ++i) {
        AddKey(mCurve, i, static_cast<float>(i));
        // The address is taken half a block in. Up to that point the test allows the first block
        // to move.
        if (i == KFCurve::kKeysPerBlock / 2) first = &mCurve.KeyRecord(0);
    }
    EXPECT_EQ(&mCurve.KeyRecord(0), first);
}

TEST_F(CurveKeysTest, KeysMoveAcrossBlocks) {
    for (int i = 0; i < 130; ++i) {
        AddKey(mCurve, i, static_cast<float>(i));
    }
    EXPECT_TRUE(mCurve.KeyRemove(0));
    AddKey(mCurve, 40.5, 40.5f);
    // By now 40.5 sits at index 40, between 40 at index 39 and 41 at index 41. Deleting the
    // indices 1 to 44, both included, takes 44 of the 130 keys: the seconds 2 to 44 and 40.5.
    // Second 1 stays in front, and index i then holds second 44 + i.
    mCurve.Delete(1, 44);
    ASSERT_EQ(mCurve.KeyGetCount(), 86);
    EXPECT_TRUE(mCurve.CheckCurve());
    EXPECT_EQ(mCurve.KeyGetValue(0), 1);
    for (int i = 1; i < mCurve.KeyGetCount(); ++i) {
        ASSERT_EQ(mCurve.KeyGetValue(i), 44 + i);
        ASSERT_EQ(mCurve.KeyGetTime(i), At(44 + i));
    }
    EXPECT_FALSE(mCurve.KeyRemove(-1));
    EXPECT_FALSE(mCurve.KeyRemove(86));
}

TEST_F(CurveKeysTest, FindGivesFractionalIndices) {
    EXPECT_EQ(mCurve.KeyFind(At(0)), -1);
    AddKey(mCurve, 0, 0);
    AddKey(mCurve, 1, 0);
    AddKey(mCurve, 3, 0);
    // The hint must not change the result, even when it is no valid index. Second 1.5 is a quarter
    // of the way from key 1 at 1 to key 2 at 3, hence 1.25; outside the keys half an index is
    // taken off or added.
    for (int hint : {-5, 0, 1, 2, 99}) {
        for (const auto& [seconds, index] : {std::pair{-1.0, -0.5},
                                             {0.0, 0.0},
                                             {0.5, 0.5},
                                             {1.0, 1.0},
                                             {1.5, 1.25},
                                             {3.0, 2.0},
                                             {4.0, 2.5}}) {
            int last = hint;
            EXPECT_EQ(mCurve.KeyFind(At(seconds), &last), index) << seconds << " from " << hint;
        }
    }
}

TEST_F(CurveKeysTest, SetRefusesToBreakTheOrder) {
    for (int i = 0; i < 3; ++i) {
        AddKey(mCurve, i, 0);
    }
    // A key may not take the time of a neighbour, nor that of the last key when index 3, the
    // count, appends.
    EXPECT_FALSE(mCurve.KeySet(1, MakeKey(0, 5)));
    EXPECT_FALSE(mCurve.KeySet(1, MakeKey(2, 5)));
    EXPECT_FALSE(mCurve.KeySet(3, MakeKey(2, 5)));
    EXPECT_EQ(Values(mCurve), (std::vector<float>{0, 0, 0}));
    EXPECT_TRUE(mCurve.KeySet(1, MakeKey(1.5, 5)));
    EXPECT_TRUE(mCurve.KeySet(3, MakeKey(4, 6)));
    EXPECT_EQ(Times(mCurve), (std::vector<double>{0, 1.5, 2, 4}));
}

// Appending by index needs room also when resizing is refused.
TEST_F(CurveKeysTest, AppendingWorksOnALockedCurve) {
    mCurve.SetLockedByLayer(true);
    for (int i = 0; i < 100; ++i) {
        ASSERT_TRUE(mCurve.KeySet(i, MakeKey(i, static_cast<float>(i))));
    }
    // Index 1500 lies far behind the 100 keys, so the gap is filled with keys that have the
    // default flags.
    mCurve.KeyAttrSet(1500, KFCurveKeyContent{kKeyLinear, {}});
    EXPECT_EQ(mCurve.KeyGetCount(), 1501);
    EXPECT_EQ(mCurve.KeyGetFlags(700), kKeyDefaultFlags);
}

TEST_F(CurveKeysTest, AppendFastAcceptsEqualTimesOnly) {
    EXPECT_EQ(mCurve.KeyAppendFast(At(1), 1), 0);
    EXPECT_EQ(mCurve.KeyAppendFast(At(0.5), 1), -1);
    EXPECT_EQ(mCurve.KeyAppendFast(At(1), 2), 1);
    // Nothing divides by the empty interval.
    EXPECT_EQ(mCurve.KeyGetRightDerivative(0), 0);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), 0);
    EXPECT_EQ(mCurve.Evaluate(At(0)), 1);
    EXPECT_EQ(mCurve.Evaluate(At(2)), 2);
}

TEST_F(CurveKeysTest, RemovingTheOnlyKeyKeepsItsValue) {
    AddKey(mCurve, 1, 7);
    EXPECT_TRUE(mCurve.KeyRemove(0));
    EXPECT_EQ(mCurve.KeyGetCount(), 0);
    EXPECT_EQ(mCurve.GetValue(), 7);
}

// The left tangent of a key is stored with the key before it.
TEST_F(CurveKeysTest, RemoveAndMoveKeepLeftTangents) {
    AddKey(mCurve, 0, 0, kCubicUserBreak, 1, 11);
    AddKey(mCurve, 1, 5, kCubicUserBreak, 2, 22);
    AddKey(mCurve, 2, 0, kCubicUserBreak, 3, 33);
    AddKey(mCurve, 3, 5, kCubicUserBreak, 4, 44);
    // The left slopes of keys 1 to 3 are 11, 22 and 33, each in the record of the key before.
    // Moving key 1 behind key 2 gives all three another predecessor, so the slopes, and this
    // weight, have to change records to stay with their keys.
    mCurve.KeySetLeftTangeantWeight(2, 0.5f);
    EXPECT_EQ(mCurve.KeyMove(1, At(2.5)), 2);
    EXPECT_EQ(Times(mCurve), (std::vector<double>{0, 2, 2.5, 3}));
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), 22);
    EXPECT_NEAR(mCurve.KeyGetLeftTangeantWeight(1), 0.5, 1e-3);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(2), 11);
    EXPECT_EQ(mCurve.KeyGetRightDerivative(2), 2);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(3), 33);
    EXPECT_FALSE(mCurve.KeyIsLeftTangeantWeighted(3));
    EXPECT_EQ(mCurve.KeyMove(2, At(1)), 1);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), 11);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(2), 22);
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(3), 33);
    EXPECT_TRUE(mCurve.KeyRemove(1));
    EXPECT_EQ(mCurve.KeyGetLeftDerivative(1), 22);
}

TEST_F(CurveKeysTest, MoveStepsPastAKeyInTheWay) {
    // The second target is the time of key 1 itself. The moved key doesn't replace it but lands
    // 1411 ticks later.
    for (double target : {1.000001, 1.0}) {
        mCurve.KeyClear();
        for (int i = 0; i < 3; ++i) {
            AddKey(mCurve, i, static_cast<float>(i));
        }
        EXPECT_EQ(mCurve.KeyMove(0, At(target)), 1);
        EXPECT_EQ(Values(mCurve), (std::vector<float>{1, 0, 2}));
        EXPECT_EQ(mCurve.KeyGetTime(1), target == 1.0 ? At(1) + FbxTime(1411) : At(target));
    }
}

TEST_F(CurveKeysTest, BracketMergesEvents) {
    Listen();
    AddKey(mCurve, 0, 0);
    EXPECT_EQ(mCalls, 2);
    mCalls = 0;
    {
        // Events are gathered until the outer bracket closes: two for each of ten keys make 20 in
        // one call, spanning keys 1 to 10. The inner bracket ends first and sends nothing.
        KFCurveModify outer(mCurve);
        for (int i = 1; i <= 10; ++i) {
            AddKey(mCurve, i, 0);
        }
        KFCurveModify inner(mCurve);
    }
    EXPECT_EQ(mCalls, 1);
    EXPECT_EQ(mEvent.mType, 0xE810);
    EXPECT_EQ(mEvent.mEventCount, 20);
    EXPECT_EQ(mEvent.mFirstKey, 1);
    EXPECT_EQ(mEvent.mLastKey, 10);

    const int update = mCurve.GetUpdateId();
    const int values = mCurve.GetValuesUpdateId();
    // The value goes from 0 to 99 while flags and data stay the same, and the update id doesn't
    // count that.
    AddKey(mCurve, 3, 99);  // the same content
    EXPECT_EQ(mCurve.GetUpdateId(), update);
    EXPECT_EQ(mCurve.KeyGetValue(3), 99);
    mCurve.KeySelectAll();
    EXPECT_EQ(mCurve.GetUpdateId(), update + 0x10000);
    EXPECT_EQ(mCurve.GetValuesUpdateId(), values);
    EXPECT_EQ(mCurve.KeyGetSelectionCount(), 11);
    mCurve.KeyUnselectAll();
    EXPECT_EQ(mCurve.KeyGetSelectionCount(), 0);
}

TEST_F(CurveKeysTest, EqualKeysShareOneRecordUntilOneChanges) {
    mCurve.KeyModifyBegin();
    for (int i = 0; i < 50; ++i) {
        AddKey(mCurve, i, 0, kKeyLinear);
    }
    // Inside the bracket equal keys still have records of their own; they are merged by the time
    // KeyModifyEnd() returns.
    EXPECT_NE(mCurve.KeyGetAttr(3), mCurve.KeyGetAttr(4));
    mCurve.KeyModifyEnd();
    EXPECT_EQ(mCurve.KeyGetAttr(0), mCurve.KeyGetAttr(49));
    EXPECT_EQ(mCurve.KeyGetAttr(0)->mRefCount, 50u);
    // The change must not reach the 49 keys that share the record, so key 20 gets one of its own.
    mCurve.KeySetFlags(20, kKeyInterpolationMask, kKeyConstant);
    EXPECT_NE(mCurve.KeyGetAttr(0), mCurve.KeyGetAttr(20));
    EXPECT_EQ(mCurve.KeyGetAttr(0)->mRefCount, 49u);
    EXPECT_EQ(mCurve.KeyGetInterpolation(19), kKeyLinear);

    KFCurve other;
    other.KeySet(0, &mCurve, 0);
    EXPECT_EQ(other.KeyGetAttr(0), mCurve.KeyGetAttr(0));
}

TEST_F(CurveKeysTest, StorageIsGivenBack) {
    const std::uint32_t before = GetRecordingMemory();
    mCurve.InitBuffers(5000, false);
    AddKey(mCurve, 0, 0);
    // Room was made for 5000 keys and one is used, so shrinking may keep 2 KB at most.
    mCurve.KeyShrink();
    EXPECT_TRUE(mCurve.CheckCurve());
    EXPECT_LE(GetRecordingMemory(), before + 2 * 1024);
    mCurve.InitBuffers(0, true);
    mCurve.KeyShrink();
    EXPECT_EQ(GetRecordingMemory(), before);
    // 1,344 keys fill their slots of the table exactly.
    mCurve.InitBuffers(10000, false);
    for (int i = 0; i < 1344; ++i) {
        mCurve.KeyAppendFast(At(i), 0);
    }
    mCurve.KeyShrink();
    EXPECT_TRUE(mCurve.CheckCurve());
    EXPECT_EQ(mCurve.KeyGetTime(1343), At(1343));
}

}  // namespace
}  // namespace fbxsdk
