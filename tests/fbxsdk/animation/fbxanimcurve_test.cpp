/*
 * Checks an animation curve through its public calls: how keys are added, set by index, changed,
 * copied, stored and read back. The fixture gives each test a new empty curve owned by the
 * manager, and the test fills it first. Where the public getters would hide the stored form, the
 * tests look at the KFCurve below for flags and packed weights. Several expectations rest on one
 * layout rule: a key holds its own right slope and weight together with the left ones of the key
 * after it.
 */
#include "fbxsdk/animation/fbxanimcurve.h"

#include <string_view>

#include "fbxsdk/animation/fbxanimcurvekfcurve.h"
#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "tests/support/managertest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {
namespace {

using Def = FbxAnimCurveDef;

class FbxAnimCurveTest : public ManagerTest {
protected:
    void SetUp() override {
        ManagerTest::SetUp();
        mCurve = FbxAnimCurve::Create(mManager, "curve");
        // A fatal failure in SetUp keeps the test body from running, so the tests use mCurve
        // without checking it again.
        ASSERT_NE(mCurve, nullptr);
    }

    FbxAnimCurve* mCurve = nullptr;
};

TEST_F(FbxAnimCurveTest, IsAKeyedCurveHoweverItIsMade) {
    EXPECT_EQ(mCurve->GetClassId(), FbxAnimCurveKFCurve::ClassId);
    const FbxClassId byFileName = mManager->FindFbxFileClass("AnimationCurve", "");
    ASSERT_TRUE(byFileName.IsValid());
    FbxObject* object = mManager->CreateNewObjectFromClassId(byFileName, "read");
    ASSERT_NE(object, nullptr);
    // The object was made from a file class name, not through FbxAnimCurve::Create; a KFCurve
    // behind it shows that both ways lead to a keyed curve.
    EXPECT_NE(static_cast<FbxAnimCurve*>(object)->GetKFCurve(), nullptr);
    FbxScene* scene = NewScene();
    EXPECT_TRUE(scene->IsMember(FbxAnimCurve::Create(scene, "")));
    FbxTimeSpan span;
    // Without keys there is no interval to report, so the call returns false.
    EXPECT_FALSE(mCurve->GetTimeInterval(span));
    EXPECT_EQ(mCurve->GetPreExtrapolation(), FbxAnimCurveBase::eConstant);
}

TEST_F(FbxAnimCurveTest, ANewKeyIsCubicWithAnAutoTangent) {
    mCurve->KeyAdd(Seconds(2));
    // KeyAdd returns the index in time order. The key at 1 s goes before the one at 2 s and gets
    // 0; adding 2 s again finds the existing key, now at 1, so the count stays 2.
    EXPECT_EQ(mCurve->KeyAdd(Seconds(1)), 0);
    EXPECT_EQ(mCurve->KeyAdd(Seconds(2)), 1);
    EXPECT_EQ(mCurve->KeyGetCount(), 2);
    EXPECT_EQ(mCurve->KeyGetValue(0), 0.0f);
    EXPECT_EQ(mCurve->KeyGetInterpolation(0), Def::eInterpolationCubic);
    EXPECT_EQ(mCurve->KeyGetTangentMode(0, true), 0x2100);
    // Weights are stored as whole parts of 9999. The default third fits without loss, as 3 * 3333
    // = 9999.
    EXPECT_FLOAT_EQ(mCurve->KeyGetRightTangentWeight(0), 3333 / 9999.0f);
    // A key made constant keeps its tangent bits, one of which now means the next value.
    mCurve->KeySetInterpolation(0, Def::eInterpolationConstant);
    EXPECT_EQ(mCurve->GetKFCurve()->KeyGetFlags(0), 0x2102u);
    EXPECT_EQ(mCurve->KeyGetConstantMode(0), Def::eConstantNext);
}

TEST_F(FbxAnimCurveTest, KeySetPacksWeightsAndAppends) {
    const auto set = [&](float weight0, float weight1) {
        // The first call appends key 0 to the empty curve and the second overwrites it, which is
        // why the count is still 1 afterwards.
        mCurve->KeySet(0, Seconds(0), 5, Def::eInterpolationCubic, Def::eTangentUser, 1, 2, Def::eWeightedAll,
                       weight0, weight1);
        const KPriFCurveKeyAttr* attr = mCurve->GetKFCurve()->KeyGetAttr(0);
        return std::pair<int, int>(attr->GetPacked(eKFCurveRightWeight),
                                   attr->GetPacked(eKFCurveNextLeftWeight));
    };
    // Weights are limited before they are packed: 0.995 would give 9949 but stops at 9899, which
    // is 0.99 of 9999, and 0.00005 is raised to 1 instead of becoming 0.
    EXPECT_EQ(set(0.995f, 0.00005f), (std::pair<int, int>(9899, 1)));
    // The fraction is cut off, not rounded: 0.5 * 9999 = 4999.5 becomes 4999.
    EXPECT_EQ(set(0.5f, 0.5f), (std::pair<int, int>(4999, 4999)));
    EXPECT_EQ(mCurve->KeyGetCount(), 1);
    mCurve->KeySetTCB(1, Seconds(1), 7, 0.1f, 0.2f, 0.3f);
    EXPECT_EQ(mCurve->KeyGetCount(), 2);
    EXPECT_FLOAT_EQ(mCurve->KeyGet(1).GetDataFloat(Def::eTCBBias), 0.3f);
    // An index equal to the count appends, as with KeySetTCB above; 5 lies beyond the count of 2
    // and -1 below it, so neither call adds a key.
    mCurve->KeySet(5, Seconds(2), 1);
    mCurve->KeySet(-1, Seconds(2), 1);
    EXPECT_EQ(mCurve->KeyGetCount(), 2);
}

TEST_F(FbxAnimCurveTest, KeysThatShareAttributesChangeAlone) {
    for (int i = 0; i < 40; ++i) {
        mCurve->KeyAdd(Seconds(i));
    }
    // The keys start out alike. Changing two neighbours in different ways shows a change that
    // leaks to any other key, including the one next door.
    mCurve->KeySetBreak(7, true);
    mCurve->KeySetTangentMode(8, Def::eTangentUser);
    for (int i = 0; i < 40; ++i) {
        EXPECT_EQ(mCurve->KeyGetBreak(i), i == 7);
        EXPECT_EQ(mCurve->KeyGetTangentMode(i) == Def::eTangentUser, i == 8);
    }
}

// Key after key, each with both slopes: a key's left side lies in the key before it.
TEST_F(FbxAnimCurveTest, ACurveIsBuiltWithSlopesInOneGo) {
    constexpr auto kBroken = static_cast<Def::ETangentMode>(Def::eTangentUser | Def::eTangentBreak);
    FbxAnimCurve* bySetters = FbxAnimCurve::Create(mManager, "");
    for (int i = 0; i < 4; ++i) {
        const auto slope = static_cast<float>(i);
        int index = mCurve->KeyAdd(Seconds(i));
        // KeySet takes the left slope of the key that follows, before that key exists. For i = 1
        // it stores 20 + 1 + 1 = 22, the same left slope that the setters give key 2 in their next
        // round.
        mCurve->KeySet(index, Seconds(i), slope * slope, Def::eInterpolationCubic, kBroken, 10 + slope,
                       20 + slope + 1, Def::eWeightedAll, 0.25f, 0.5f);
        index = bySetters->KeyAdd(Seconds(i));
        bySetters->KeySetValue(index, slope * slope);
        bySetters->KeySetTangentMode(index, kBroken);
        bySetters->KeySetLeftDerivative(index, 20 + slope);
        bySetters->KeySetRightDerivative(index, 10 + slope);
        bySetters->KeySetLeftTangentWeight(index, 0.5f);
        bySetters->KeySetRightTangentWeight(index, 0.25f);
    }
    for (const FbxAnimCurve* curve : {mCurve, bySetters}) {
        // Stops before the last key, which has no follower to hold a left side for. Key 0 has no
        // key before it, so its left side isn't checked either.
        for (int i = 0; i < 3; ++i) {
            EXPECT_EQ(curve->KeyGetRightDerivative(i), 10.0f + static_cast<float>(i));
            // The tolerance allows for packing: 0.25 becomes 2499 / 9999, about 0.000075 too low.
            EXPECT_NEAR(curve->KeyGetRightTangentWeight(i), 0.25, 1e-4);
            EXPECT_EQ(curve->KeyGetLeftDerivative(i + 1), 21.0f + static_cast<float>(i));
            EXPECT_NEAR(curve->KeyGetLeftTangentWeight(i + 1), 0.5, 1e-4);
        }
    }
}

TEST_F(FbxAnimCurveTest, MultipliesUserSlopesOnly) {
    for (int i = 0; i < 3; ++i) {
        mCurve->KeySet(i, Seconds(i), 0, Def::eInterpolationCubic, Def::eTangentUser, 1, 2);
    }
    mCurve->KeySetInterpolation(2, Def::eInterpolationLinear);
    // Multiplies both slopes that key 0 holds: its right one from 1 to 3, and the left one of key
    // 1 from 2 to 6.
    mCurve->KeyMultTangent(0, 3);
    mCurve->KeyMultTangent(1, 1);
    mCurve->KeyMultTangent(2, 3);
    EXPECT_EQ(mCurve->KeyGetRightDerivative(0), 3.0f);
    EXPECT_EQ(mCurve->KeyGetLeftDerivative(1), 6.0f);
    EXPECT_EQ(mCurve->KeyGetRightDerivative(1), 1.0f);
    // Key 2 is linear, so its stored slope must still be 1. It is read from the key's data, not as
    // a derivative of the curve.
    EXPECT_EQ(mCurve->KeyGet(2).GetDataFloat(Def::eRightSlope), 1.0f);
}

TEST_F(FbxAnimCurveTest, BadIndicesAreHarmless) {
    mCurve->KeyAdd(Seconds(0));
    // One index below the range, one just past the single key and one far out. Getters answer with
    // an infinite time or the values of a new key, and setters change nothing.
    for (int index : {-1, 1, 100000}) {
        EXPECT_EQ(mCurve->KeyGetTime(index), FbxTime(FbxTime::kInfinite));
        EXPECT_EQ(mCurve->KeyGetValue(index), 0.0f);
        EXPECT_EQ(mCurve->KeyGetInterpolation(index), Def::eInterpolationCubic);
        EXPECT_EQ(mCurve->KeyGetTangentMode(index), Def::eTangentAuto);
        EXPECT_FLOAT_EQ(mCurve->KeyGetLeftDerivativeInfo(index).mWeight, 1 / 3.0f);
        mCurve->KeySetValue(index, 9);
        mCurve->KeySetRightDerivative(index, 9);
        mCurve->KeyMultTangent(index, 9);
        EXPECT_FALSE(mCurve->KeyRemove(index));
        // A range with one bad end removes nothing, not even the valid key 0.
        EXPECT_FALSE(mCurve->KeyRemove(0, index));
        EXPECT_EQ(mCurve->KeyGet(index).GetValue(), 0.0f);
    }
    EXPECT_EQ(mCurve->KeyGetCount(), 1);
}

TEST_F(FbxAnimCurveTest, CopiesKeysAndExtrapolation) {
    mCurve->KeyAdd(Seconds(0), FbxAnimCurveKey(Seconds(0), 1));
    mCurve->KeyAdd(Seconds(1), FbxAnimCurveKey(Seconds(1), 2));
    mCurve->SetPostExtrapolation(FbxAnimCurveBase::eRepetition);
    mCurve->SetPostExtrapolationCount(3);
    FbxAnimCurve* copy = FbxAnimCurve::Create(mManager, "");
    copy->Copy(*mCurve);
    EXPECT_EQ(copy->KeyGetCount(), 2);
    EXPECT_EQ(copy->GetPostExtrapolationCount(), 3u);
    // The keys span one second, so 1.5 s lies halfway through the first repetition and must equal
    // 0.5 s.
    EXPECT_FLOAT_EQ(copy->Evaluate(Seconds(1.5)), mCurve->Evaluate(Seconds(0.5)));
    // Even with false as the second argument the extrapolation is taken over: the empty curve's
    // constant replaces the repetition.
    copy->CopyFrom(*FbxAnimCurve::Create(mManager, ""), false);
    EXPECT_EQ(copy->GetPostExtrapolation(), FbxAnimCurveBase::eConstant);
}

TEST_F(FbxAnimCurveTest, StoresKeysAndExtrapolation) {
    mCurve->KeyAdd(Seconds(0), FbxAnimCurveKey(Seconds(0), 1));
    mCurve->KeyAdd(Seconds(1), FbxAnimCurveKey(Seconds(1), 2));
    mCurve->SetPreExtrapolation(FbxAnimCurveBase::eMirrorRepetition);
    mCurve->SetPostExtrapolation(FbxAnimCurveBase::eRepetition);
    mCurve->SetPostExtrapolationCount(3);
    for (bool legacy : {false, true}) {
        void* buffer = nullptr;
        std::size_t size = 0;
        FbxStatus status;
        FbxIO writer(FbxIO::e64Bit, status);
        writer.Fbx7Support(true);
        ASSERT_TRUE(writer.ProjectCreate(FbxMalloc(1024), 1024, nullptr, false, false));
        EXPECT_TRUE(mCurve->Store(&writer, legacy));
        // ProjectClose hands back the buffer and its size. These, not the block passed to
        // ProjectCreate, are what is read and freed from here on.
        ASSERT_TRUE(writer.ProjectClose(&buffer, &size));
        const std::string_view text(static_cast<const char*>(buffer), size);
        EXPECT_NE(text.find(legacy ? "KeyVer: 4007" : "KeyVer: 4009"), std::string_view::npos);

        FbxIO reader(FbxIO::e64Bit, status);
        reader.Fbx7Support(true);
        ASSERT_TRUE(reader.ProjectOpen(buffer, static_cast<unsigned int>(size), nullptr));
        FbxAnimCurve* read = FbxAnimCurve::Create(mManager, "");
        EXPECT_TRUE(read->Retrieve(&reader));
        // The reader works on the buffer, so it is closed before the memory is freed.
        reader.ProjectClose();
        FbxFree(buffer);
        EXPECT_EQ(read->KeyGetCount(), 2);
        EXPECT_EQ(read->KeyGetTime(1), Seconds(1));
        EXPECT_EQ(read->GetPreExtrapolation(), FbxAnimCurveBase::eMirrorRepetition);
        EXPECT_EQ(read->GetPostExtrapolation(), FbxAnimCurveBase::eRepetition);
        EXPECT_EQ(read->GetPostExtrapolationCount(), 3u);
    }
}

TEST_F(FbxAnimCurveTest, AKeyOfItsOwnHoldsEverything) {
    FbxAnimCurveKey key(Seconds(1), 2);
    EXPECT_EQ(key.GetTangentMode(true), 0x2100);
    key.SetDataFloat(Def::eRightWeight, 0.5f);
    // The second argument is a mask: of eWeightedAll only the right bit is taken over, so
    // eWeightedRight is read back.
    key.SetTangentWeightMode(Def::eWeightedAll, Def::eWeightedRight);
    // Copied before the key is turned into a TCB key; the copy must keep its time of 1 s and its
    // packed weight, so the two can't share data.
    FbxAnimCurveKey copy(key);
    key.SetTCB(Seconds(3), 4, 0.1f, 0.2f, 0.3f);
    EXPECT_EQ(copy.GetTime(), Seconds(1));
    EXPECT_FLOAT_EQ(copy.GetDataFloat(Def::eRightWeight), 4999 / 9999.0f);
    EXPECT_EQ(copy.GetTangentWeightMode(), Def::eWeightedRight);
    key.SetDataFloat(Def::eTCBBias, 0.7f);
    EXPECT_EQ(key.GetDataFloat(Def::eTCBBias), 0.7f);
    EXPECT_EQ(key.GetDataFloat(Def::eNextLeftVelocity), 0.0f);
    key.SetInterpolation(Def::eInterpolationLinear);
    copy = key;
    EXPECT_EQ(copy.GetInterpolation(), Def::eInterpolationLinear);
    EXPECT_EQ(copy.GetTime(), Seconds(3));
}

}  // namespace
}  // namespace fbxsdk
