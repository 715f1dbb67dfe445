// The filters that add and remove keys: both reducers and the key synchronizer.
#include <algorithm>
#include <cmath>
#include <string>

#include "fbxsdk/animation/fbxanimcurvefilterconstantkeyreducer.h"
#include "fbxsdk/animation/fbxanimcurvefilterkeyreducer.h"
#include "fbxsdk/animation/fbxanimcurvefilterkeysync.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "tests/fbxsdk/animation/curvefiltertest.h"

namespace fbxsdk {
namespace {

// The tests write curves as bare values, one key a second from 0, or as pairs of second and value.
// So {0, 0, 0, 1, 1, 1} changes between the seconds 2 and 3, and expected keys read the same way,
// {3, 1} being the value 1 at 3 s.
class FbxAnimCurveReduceTest : public CurveFilterTest {
protected:
    // A rotation or translation curve node with the curve on its first channel.
    FbxAnimCurveNode* NewNode(FbxProperty& property, FbxAnimCurve* curve) {
        // The property decides the type of the node, and by that the filters can tell a rotation
        // from a translation. A test needing more channels connects the rest itself, from 1 on.
        FbxAnimCurveNode* node = FbxAnimCurveNode::CreateTypedCurveNode(property, mScene);
        node->ConnectToChannel(curve, 0);
        return node;
    }
};

// A key may go when the curve is level around it, but two keys stay on each side of a change. In
// "two plateaus" the change lies between the keys 5 and 6, so 4, 5, 6 and 7 stay, and the ends 0
// and 12 stay by the setting. Without that setting "step" loses its first and last key too.
TEST_F(FbxAnimCurveReduceTest, ConstantKeysGoExceptAroundAChange) {
    const auto cubic = Def::eInterpolationCubic;
    const auto linear = Def::eInterpolationLinear;
    const std::vector<float> step{0, 0, 0, 1, 1, 1};
    const std::vector<float> level{3, 3, 3, 3, 3};
    const struct {
        const char* mName;
        std::vector<float> mValues;
        Def::EInterpolationType mInterpolation;
        bool mKeepEnds;
        bool mKeepOne;
        std::vector<Key> mExpected;
    } cases[] = {
        {"step", step, linear, false, false, {{1, 0}, {2, 0}, {3, 1}, {4, 1}}},
        {"step, ends kept", step, linear, true, false, {{0, 0}, {1, 0}, {2, 0}, {3, 1}, {4, 1}, {5, 1}}},
        {"level, ends kept", level, cubic, true, false, {{0, 3}, {4, 3}}},
        {"level", level, cubic, false, false, {}},
        {"level, one kept", level, cubic, false, true, {{0, 3}}},
        {"one key, ends kept", {1}, cubic, true, false, {{0, 1}}},
        {"two keys, ends kept", {1, 1}, cubic, true, false, {{0, 1}, {1, 1}}},
        {"two plateaus",
         {1, 1, 1, 1, 1, 1, 9, 9, 9, 9, 9, 9, 9},
         linear,
         true,
         false,
         {{0, 1}, {4, 1}, {5, 1}, {6, 9}, {7, 9}, {12, 9}}},
    };
    for (const auto& test : cases) {
        // Each case gets its own filter, so no setting is carried over from the case before.
        FbxAnimCurveFilterConstantKeyReducer filter;
        filter.SetKeepFirstAndLastKeys(test.mKeepEnds);
        filter.SetKeepOneKey(test.mKeepOne);
        FbxAnimCurve* curve = NewCurve(test.mValues, test.mInterpolation);
        // Success doesn't mean that keys were removed: "step, ends kept" and the cases of one and
        // two keys come back unchanged, and Apply still returns true.
        EXPECT_TRUE(filter.Apply(*curve));
        EXPECT_EQ(KeysOf(curve), test.mExpected) << test.mName;
    }
    // With the default settings neither the ends nor one last key are kept, so a level curve ends
    // up empty. It must then still answer with its level, 3, or clearing it would change the
    // motion.
    FbxAnimCurveFilterConstantKeyReducer filter;
    FbxAnimCurve* cleared = NewCurve(level);
    EXPECT_TRUE(filter.Apply(*cleared));
    EXPECT_EQ(cleared->Evaluate(Seconds(1)), 3) << "without keys too";
    FbxStatus status;
    // A curve that has no keys from the start is a failure, unlike one that loses them in the
    // filter.
    EXPECT_FALSE(filter.Apply(*NewCurve(std::vector<float>{}), &status));
    EXPECT_STREQ(status.GetErrorString(), "No key to be filtered");
}

// What isn't in the filter's range keeps its shape, and a curve that repeats keeps its length.
TEST_F(FbxAnimCurveReduceTest, ConstantKeysThatShapeTheRestStay) {
    // Three levels: 2 for the keys 0 to 5, 7 for 6 to 10, and 0 for the key 11.
    const std::vector<float> values{2, 2, 2, 2, 2, 2, 7, 7, 7, 7, 7, 0};
    // The counts follow from two keys staying beside each change. From 0 to 5 the keys 0 to 3 go.
    // From 7 to 10 only the key 8 goes, as 7 is near the change before it and 9 and 10 are near
    // the one after. Over the whole curve both sets go, which makes 5. With repetition it is one
    // less, since the first key marks where the repeated stretch begins.
    const struct {
        double mStart, mStop;
        FbxAnimCurve::EExtrapolationType mAfter;
        std::size_t mRemoved;
    } cases[] = {
        {0, 5, FbxAnimCurve::eConstant, 4},    {7, 10, FbxAnimCurve::eConstant, 1},
        {20, 30, FbxAnimCurve::eConstant, 0},  {0, 11, FbxAnimCurve::eConstant, 5},
        {0, 11, FbxAnimCurve::eRepetition, 4},
    };
    for (const auto& test : cases) {
        // The filter works in place, so an untouched twin with the same extrapolation serves as
        // the reference.
        FbxAnimCurve* before = NewCurve(values);
        before->SetPostExtrapolation(test.mAfter);
        before->SetPostExtrapolationCount(3);
        FbxAnimCurve* curve = NewCurve(values);
        curve->CopyFrom(*before);
        FbxAnimCurveFilterConstantKeyReducer filter;
        filter.SetStartTime(Seconds(test.mStart));
        filter.SetStopTime(Seconds(test.mStop));
        EXPECT_TRUE(filter.Apply(*curve));
        EXPECT_EQ(values.size() - curve->KeyGetCount(), test.mRemoved) << test.mStart;
        // The samples begin before the first key and go on far behind the last one, at 11 s, so
        // that they also compare the extrapolation, and quarter seconds show a changed shape
        // between the keys.
        for (double second = -3; second < 40; second += 0.25)
            EXPECT_NEAR(curve->Evaluate(Seconds(second)), before->Evaluate(Seconds(second)), 1e-4)
                << test.mStart << " at " << second;
    }
}

// All values are 2, yet the key with a user tangent counts like a change, because such a tangent
// could bend the curve. The mode alone is enough, no slope is set here. Key 5 keeps two neighbours
// on each side, so 3 to 7 stay and the other six go.
TEST_F(FbxAnimCurveReduceTest, KeysNearAUserTangentStay) {
    FbxAnimCurve* curve = NewCurve(std::vector<float>(11, 2), Def::eInterpolationCubic);
    curve->KeySetTangentMode(5, Def::eTangentUser);
    FbxAnimCurveFilterConstantKeyReducer filter;
    ASSERT_TRUE(filter.Apply(*curve));
    EXPECT_EQ(KeysOf(curve), (std::vector<Key>{{3, 2}, {4, 2}, {5, 2}, {6, 2}, {7, 2}}));
}

// The same swing of 0.0001 is motion for a translation but noise for a rotation, whose tolerance
// is 0.009. The filter picks the tolerance from the node it is given, so one filter can serve both
// in turn.
TEST_F(FbxAnimCurveReduceTest, ACurveNodeIsReducedByWhatItAnimates) {
    const std::vector<float> values{0, 0.0001f, 0, 0.0001f, 0};
    FbxNode* bone = FbxNode::Create(mScene, "bone");
    FbxAnimCurve* translation = NewCurve(values);
    FbxAnimCurve* rotation = NewCurve(values);
    FbxAnimCurveFilterConstantKeyReducer filter;
    EXPECT_TRUE(filter.Apply(*NewNode(bone->LclTranslation, translation)));
    EXPECT_EQ(translation->KeyGetCount(), 5);
    EXPECT_TRUE(filter.Apply(*NewNode(bone->LclRotation, rotation)));
    EXPECT_EQ(rotation->KeyGetCount(), 0);
    // The tolerance that was picked stays readable in the filter. It is compared as a widened
    // float, because the double 0.009 is a slightly different number and the comparison is exact.
    EXPECT_EQ(filter.GetValueTolerance(), double{0.009f});

    // A rotation with stepped keys is refused, and so is one that is interpolated by quaternions.
    // Both calls return false although the values are the ones that were reduced above.
    FbxAnimCurve* stepped = NewCurve(values, Def::eInterpolationConstant);
    EXPECT_FALSE(filter.Apply(*NewNode(bone->LclRotation, stepped)));
    FbxAnimCurveNode* node = NewNode(bone->LclRotation, NewCurve(values));
    node->SetQuaternionInterpolation(eQuatInterpSlerp);
    EXPECT_FALSE(filter.Apply(*node));
}

// Files hold the values of the channels where a curve has no keys.
TEST_F(FbxAnimCurveReduceTest, AllChannelsOfAReducedCurveGetItsValue) {
    FbxNode* bone = FbxNode::Create(mScene, "bone");
    FbxAnimCurve* curve = NewCurve({2, 2, 2});
    FbxAnimCurveNode* node = NewNode(bone->LclScaling, curve);
    // NewNode has already connected channel 0, so this adds Y and Z. One curve now drives three
    // channels, and after it has lost its keys each of them must hold the 2, not just the first.
    for (int axis = 1; axis < 3; ++axis)
        node->ConnectToChannel(curve, axis);
    ASSERT_TRUE(FbxAnimCurveFilterConstantKeyReducer().Apply(*node));
    EXPECT_EQ(curve->KeyGetCount(), 0);
    for (int axis = 0; axis < 3; ++axis)
        EXPECT_EQ(node->GetChannel(axis).Get<double>(), 2) << axis;
}

// They run by the key times of X, whatever moves.
TEST_F(FbxAnimCurveReduceTest, RotationsByQuaternionsKeepTheirKeys) {
    FbxNode* bone = FbxNode::Create(mScene, "bone");
    // X is level and would lose its keys if it stood alone. Y has a key time that X lacks, 0.5 s,
    // which would show up in X if the curves were synchronized. The fourth curve equals X but
    // isn't connected to the node, and so shows that the filters do work on ordinary curves in the
    // same call.
    FbxAnimCurve* curves[] = {NewCurve(std::vector<float>(5, 0)), NewCurve({{0, 0}, {0.5, 3}, {4, 0}}),
                              NewCurve({0, 90, 0, 90, 0}), NewCurve(std::vector<float>(5, 0))};
    FbxAnimCurveNode* node = NewNode(bone->LclRotation, curves[0]);
    node->ConnectToChannel(curves[1], 1);
    node->ConnectToChannel(curves[2], 2);
    node->SetQuaternionInterpolation(eQuatInterpAuto);
    FbxAnimCurveFilterConstantKeyReducer constantKeys;
    FbxAnimCurveFilterKeyReducer keys;
    // Synchronizing is switched on to prove that it leaves the curves of the quaternion rotation
    // alone: X must stay at 5 keys and Y at 3.
    keys.SetKeySync(true);
    for (FbxAnimCurveFilter* filter : std::initializer_list<FbxAnimCurveFilter*>{&constantKeys, &keys}) {
        EXPECT_TRUE(filter->Apply(*curves[0]));
        EXPECT_TRUE(filter->Apply(curves, 4));
        EXPECT_EQ(curves[0]->KeyGetCount(), 5);
        EXPECT_EQ(curves[1]->KeyGetCount(), 3);
        EXPECT_LT(curves[3]->KeyGetCount(), 5);
        // The first filter has reduced this curve, so the second one gets a fresh one. The others
        // needn't be replaced, as they must come out unchanged.
        curves[3] = NewCurve(std::vector<float>(5, 0));
    }
}

TEST_F(FbxAnimCurveReduceTest, TakesItsThresholdsFromTheOptions) {
    FbxIOSettings* settings = FbxIOSettings::Create(mManager, "IOSRoot");
    // The tree of options has to be filled before one of them can be set by its path.
    mManager->FillCommonIOSettings(*settings, false);
    settings->SetDoubleProp(
        "Export|IncludeGrp|Animation|CurveFilter|CurveFilterApplyCstKeyRed|"
        "CurveFilterCstKeyRedTPrec",
        0.5);
    FbxAnimCurveFilterConstantKeyReducer filter;
    // The threshold of 0.5 for translations is above the swing of 0.4, so all four keys go. With
    // the filter's own tolerance they would stay, as even a swing of 0.0001 did above. Read with
    // false instead of true, the same options make the filter keep one key.
    filter.SetModes(true, *settings);
    FbxAnimCurve* curve = NewCurve({0, 0.4f, 0, 0.4f});
    FbxNode* bone = FbxNode::Create(mScene, "bone");
    EXPECT_TRUE(filter.Apply(*NewNode(bone->LclTranslation, curve)));
    EXPECT_EQ(curve->KeyGetCount(), 0);
    filter.SetModes(false, *settings);
    EXPECT_TRUE(filter.GetKeepOneKey());
}

TEST_F(FbxAnimCurveReduceTest, AReducedCurvePassesEveryOldKeyWithinThePrecision) {
    std::vector<float> wave;
    // The spike of 30 on the key 200 lifts it to about 2.8 between neighbours near -25 and -29. A
    // reducer that fits the smooth wave and overlooks single keys would miss it by far more than
    // any of the precisions.
    for (int i = 0; i < 300; ++i)
        wave.push_back(static_cast<float>(50 * std::sin(i * 0.05) + (i == 200 ? 30 : 0)));
    for (const double precision : {5.0, 0.5, 0.01}) {
        FbxAnimCurve* curve = NewCurve(wave, Def::eInterpolationCubic);
        FbxAnimCurveFilterKeyReducer filter;
        filter.SetPrecision(precision);
        ASSERT_TRUE(filter.Apply(*curve));
        EXPECT_LT(curve->KeyGetCount(), precision < 0.1 ? 150 : 40);
        // Each old key time is checked, whether its key is still there or not. The extra 0.1
        // percent leaves room for the rounding of float values.
        for (int i = 0; i < 300; ++i)
            ASSERT_NEAR(curve->Evaluate(Seconds(i)), wave[i], precision * 1.001) << i;
    }
    // One curve for each of the three precisions: the filter must not leave helper curves behind
    // in the scene.
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxAnimCurve>(), 3);
}

// However far apart the keys are: the same motion, which rests from 1.4 s to 6.4 s, is keyed in several ways.
TEST_F(FbxAnimCurveReduceTest, AReducedCurveStaysOnItsWayBetweenTheOldKeys) {
    const auto frames = [](int from, int to) {
        std::vector<double> seconds;
        for (int frame = from; frame <= to; ++frame)
            seconds.push_back(frame / 30.0);
        return seconds;
    };
    const auto newMotion = [&](const std::vector<double>& seconds) {
        FbxAnimCurve* curve = FbxAnimCurve::Create(mScene, "");
        for (const double second : seconds) {
            // The phase of the sine stops at 1.4 during the rest and then goes on 5 seconds late,
            // so 7.0 s shows what 2.0 s would without the rest. At 6.4 s both arguments of max are
            // 1.4, and the motion resumes without a jump.
            const double moving = second < 1.4 ? second : std::max(second - 5, 1.4);
            curve->KeySet(curve->KeyGetCount(), Seconds(second),
                          static_cast<float>(100 * std::sin(5.5 * moving)), Def::eInterpolationLinear);
        }
        return curve;
    };
    // The frames 42 and 192 are the 1.4 s and 6.4 s where the rest begins and ends. The first list
    // has no key between them, so a single interval of 5 seconds lies among intervals of a
    // thirtieth.
    std::vector<double> resting = frames(0, 42), twice = frames(0, 252);
    for (const double second : frames(192, 252))
        resting.push_back(second);
    // Rounded to float, the time 20/30 becomes a little larger, about 0.66666669. The copy
    // therefore belongs right behind the frame 20, and the list stays in ascending order, which
    // the appending in newMotion relies on.
    twice.insert(twice.begin() + 21, static_cast<float>(twice[20]));
    const struct {
        const char* mName;
        const std::vector<double>& mSeconds;
    } cases[] = {{"keyed where it moves", resting}, {"a frame twice, once in single precision", twice}};
    const FbxAnimCurve* motion = newMotion(frames(0, 252));
    for (const auto& test : cases) {
        FbxAnimCurve* curve = newMotion(test.mSeconds);
        FbxAnimCurveFilterKeyReducer filter;
        filter.SetPrecision(0.1);
        ASSERT_TRUE(filter.Apply(*curve));
        float worst = 0;
        // Ten samples a frame up to the last key at 8.4 s. Looking at the key times alone would
        // miss a curve that swings out during the rest.
        for (int i = 0; i <= 2520; ++i) {
            const FbxTime time = Seconds(i / 300.0);
            worst = std::max(worst, std::abs(curve->Evaluate(time) - motion->Evaluate(time)));
        }
        EXPECT_LT(worst, 0.11f) << test.mName;
    }
}

// The curve climbs 10 units in one second, so both slopes are 10. The first key stores them both,
// its own right slope and the left slope of the key after it, and becomes cubic to use them. The
// values themselves don't change.
TEST_F(FbxAnimCurveReduceTest, TheFirstReducedKeyCarriesTheSlopesOfTheRange) {
    FbxAnimCurve* curve = NewCurve({0, 10});
    FbxAnimCurveFilterKeyReducer filter;
    ASSERT_TRUE(filter.Apply(*curve));
    EXPECT_EQ(ValuesOf(curve), (std::vector<float>{0, 10}));
    EXPECT_EQ(curve->KeyGetInterpolation(0), Def::eInterpolationCubic);
    EXPECT_EQ(curve->KeyGetTangentMode(0), Def::eTangentUser);
    EXPECT_EQ(curve->KeyGetTangentMode(1), Def::eTangentUser | Def::eTangentBreak);
    EXPECT_EQ(curve->KeyGet(0).GetDataFloat(Def::eRightSlope), 10);
    EXPECT_EQ(curve->KeyGet(0).GetDataFloat(Def::eNextLeftSlope), 10);
}

// Whatever comes behind it, and in other units; also where only the first keys were reduced.
TEST_F(FbxAnimCurveReduceTest, AReducedCurveKeepsItsEnd) {
    // With 49 the whole curve is in the range. With 17 the reduced part ends at a key that has
    // untouched ones behind it.
    for (const int last : {49, 17}) {
        FbxAnimCurve* curve = FbxAnimCurve::Create(mScene, "");
        for (int i = 0; i < 50; ++i)
            curve->KeySet(i, Seconds(i / 30.0), static_cast<float>(40 * std::sin(i * 0.2)));
        FbxAnimCurveFilterKeyReducer filter;
        filter.SetPrecision(0.5);
        filter.SetStopTime(Seconds(last / 30.0));
        ASSERT_TRUE(filter.Apply(*curve));
        // The tolerance grows with the size of the wave: a precision of 0.5 on a height of 40 is
        // 0.0125 of it, and 0.013 adds a little slack.
        const auto expectWave = [&](double size) {
            for (int i = 0; i < 50; ++i)
                EXPECT_NEAR(curve->Evaluate(Seconds(i / 30.0)), size * std::sin(i * 0.2), size * 0.013)
                    << last << " at " << i;
        };
        // Values and slopes must shrink together. If the slopes kept their old size, the curve
        // would overshoot between the remaining keys.
        curve->KeyScaleValueAndTangent(0.01f);
        expectWave(0.4);
        // The new key at 2 s lies behind the old end, so the former last key gets a segment after
        // it. That must not alter the segments before it.
        curve->KeySetValue(curve->KeyAdd(Seconds(2)), 0.3f);
        expectWave(0.4);
    }
}

// A pose is held until the next one, or shown from the one before it on. Only keys in the middle of one go.
TEST_F(FbxAnimCurveReduceTest, StepsStaySteps) {
    for (const Def::EConstantMode mode : {Def::eConstantStandard, Def::eConstantNext}) {
        for (const double start : {0.0, 1.0}) {
            FbxAnimCurve* curve = NewCurve({0, 10, 10, 10, 0, 7, 7, 7}, Def::eInterpolationConstant);
            curve->KeySetInterpolation(5, Def::eInterpolationCubic);
            // The cubic key 5 is skipped, since a constant mode means nothing for it. It also puts
            // a smooth segment in the middle of the steps.
            for (int key = 0; key < 8; ++key)
                if (key != 5) curve->KeySetConstantMode(key, mode);
            std::vector<float> before;
            for (int i = 0; i < 30; ++i)
                before.push_back(curve->Evaluate(Seconds(i * 0.25)));
            FbxAnimCurveFilterKeyReducer filter;
            filter.SetPrecision(0.01);
            filter.SetStartTime(Seconds(start));
            ASSERT_TRUE(filter.Apply(*curve));
            EXPECT_LT(curve->KeyGetCount(), 8);
            for (int i = 0; i < 30; ++i)
                EXPECT_NEAR(curve->Evaluate(Seconds(i * 0.25)), before[i], 1e-4)
                    << mode << " at " << i * 0.25;
        }
    }
}

TEST_F(FbxAnimCurveReduceTest, OnlyTheRangeIsReduced) {
    FbxAnimCurve* curve = NewCurve({0, 5, 1, 1, 1, 1, 1, 7, 0});
    FbxAnimCurveFilterKeyReducer filter;
    FbxStatus status;
    // The five keys from 2 to 6 are level, so the three inner ones go. The keys at the borders
    // stay even so, because they join the range to the untouched keys outside.
    filter.SetStartTime(Seconds(2));
    filter.SetStopTime(Seconds(6));
    ASSERT_TRUE(filter.Apply(*curve));
    EXPECT_EQ(KeysOf(curve), (std::vector<Key>{{0, 0}, {1, 5}, {2, 1}, {6, 1}, {7, 7}, {8, 0}}));
    // Start and stop are now equal, which leaves no span to reduce. The curve of one key below
    // gets another message although the span is still empty, so its key count is what decides
    // there.
    filter.SetStopTime(Seconds(2));
    EXPECT_FALSE(filter.Apply(*curve, &status));
    EXPECT_STREQ(status.GetErrorString(), "Invalid Time Span. No key were changed by filter");
    EXPECT_FALSE(filter.Apply(*NewCurve(std::vector<float>{1}), &status));
    EXPECT_STREQ(status.GetErrorString(), "No key were changed by filter");
}

// Also between the keys, in the last interval, and in those beside the range: steep slopes, of thousands of
// units a second, are common there.
TEST_F(FbxAnimCurveReduceTest, AReducedCurveHasNoNewPeaks) {
    for (const auto interpolation :
         {Def::eInterpolationLinear, Def::eInterpolationCubic, Def::eInterpolationConstant}) {
        for (const bool isPart : {false, true}) {
            // Straight or smooth in the range, and of each kind after it.
            FbxAnimCurve* curve = FbxAnimCurve::Create(mScene, "");
            for (int i = 0; i < 30; ++i) {
                // A ramp of one unit a frame with peaks on the key 20, where the partial range
                // stops, and on the last key. From 19 to 100 within a thirtieth of a second the
                // slope is 2430 units a second, and a fit that carries it into a neighbouring
                // interval overshoots widely.
                const float value = i == 20 || i == 29 ? 100.0f : static_cast<float>(i);
                curve->KeySet(i, Seconds(i / 30.0), value, i < 20 ? Def::eInterpolationCubic : interpolation);
            }
            // Constant keys are tried only behind a partial range, as the shape that follows it.
            if (!isPart && interpolation == Def::eInterpolationConstant) continue;
            FbxAnimCurve* original = FbxAnimCurve::Create(mScene, "");
            original->CopyFrom(*curve);
            FbxAnimCurveFilterKeyReducer filter;
            filter.SetPrecision(0.5);
            if (isPart) {
                filter.SetStartTime(Seconds(5 / 30.0));
                filter.SetStopTime(Seconds(20 / 30.0));
            }
            ASSERT_TRUE(filter.Apply(*curve));
            EXPECT_LT(curve->KeyGetCount(), 30);
            for (int i = 0; i < 290; ++i) {
                // Ten samples a frame, up to frame 28.9, so the steep last interval is included.
                const FbxTime time = Seconds(i / 300.0);
                EXPECT_NEAR(curve->Evaluate(time), original->Evaluate(time), 0.6)
                    << interpolation << ' ' << isPart << " frame " << i / 10.0;
            }
        }
    }
}

TEST_F(FbxAnimCurveReduceTest, SynchronizedCurvesShareTheKeysInTheRange) {
    FbxAnimCurveFilterKeySync filter;
    FbxStatus status;
    // The key times together are 0, 0.5 and 1. A curve gets the missing ones with the value it has
    // there: the first is halfway at 5, the second holds its last value 6 at 1 s, and the empty
    // one gets three keys as well.
    FbxAnimCurve* curves[] = {NewCurve({{0, 0}, {1, 10}}), NewCurve({{0, 4}, {0.5, 6}}),
                              NewCurve(std::vector<Key>{})};
    curves[2]->SetValue(3);
    EXPECT_TRUE(filter.NeedApply(curves, 3, &status));
    EXPECT_STREQ(status.GetErrorString(), "Key count is different in the Curves to be filtered");
    ASSERT_TRUE(filter.Apply(curves, 3));
    EXPECT_EQ(KeysOf(curves[0]), (std::vector<Key>{{0, 0}, {0.5, 5}, {1, 10}}));
    EXPECT_EQ(KeysOf(curves[1]), (std::vector<Key>{{0, 4}, {0.5, 6}, {1, 6}}));
    EXPECT_EQ(curves[2]->KeyGetCount(), 3);
    EXPECT_FALSE(filter.NeedApply(curves, 3));
    // A single curve has nothing to be matched with, which counts as a failure and not as a
    // success without changes.
    EXPECT_FALSE(filter.Apply(curves, 1, &status));
    EXPECT_STREQ(status.GetErrorString(), "No key were changed by filter");

    FbxAnimCurve* range[] = {NewCurve({0, 1, 2, 3}), NewCurve(std::vector<Key>{{0.25, 5}})};
    // Times outside the range are not passed on: the first curve gets no key at 0.25, and the
    // second none at 0 or 3. Those keys stay where they are, though.
    filter.SetStartTime(Seconds(0.5));
    filter.SetStopTime(Seconds(2));
    ASSERT_TRUE(filter.Apply(range, 2));
    EXPECT_EQ(KeysOf(range[0]), (std::vector<Key>{{0, 0}, {1, 1}, {2, 2}, {3, 3}}));
    EXPECT_EQ(KeysOf(range[1]), (std::vector<Key>{{0.25, 5}, {1, 5}, {2, 5}}));
}

TEST_F(FbxAnimCurveReduceTest, KeysOneTickApartAreSynchronizedToo) {
    FbxAnimCurveFilterKeySync filter;
    FbxAnimCurve* curves[] = {NewCurve(std::vector<Key>{}), NewCurve(std::vector<Key>{{0, 1}})};
    // These times are in ticks, the smallest unit of FbxTime. Times compared with a tolerance
    // would fall together, but 0, 10, 11 and 12 must give four keys in each curve.
    for (int tick : {10, 11, 12})
        curves[0]->KeyAdd(FbxTime(tick));
    ASSERT_TRUE(filter.Apply(curves, 2));
    EXPECT_EQ(curves[0]->KeyGetCount(), 4);
    EXPECT_EQ(curves[1]->KeyGetCount(), 4);
}

TEST_F(FbxAnimCurveReduceTest, ReducedCurvesCanBeBroughtIntoStep) {
    FbxAnimCurveFilterKeyReducer filter;
    filter.SetKeySync(true);
    // The peaks lie at 2 s and at 4 s, so curves reduced on their own would keep different keys.
    // The synchronizer run afterwards must find nothing left to do.
    FbxAnimCurve* curves[] = {NewCurve({0, 0, 50, 0, 0, 0, 0}), NewCurve({0, 0, 0, 0, 50, 0, 0})};
    ASSERT_TRUE(filter.Apply(curves, 2));
    EXPECT_FALSE(FbxAnimCurveFilterKeySync().NeedApply(curves, 2));
    EXPECT_FALSE(filter.Apply(curves, 0));
}

// Also where the curve's own keys are over.
TEST_F(FbxAnimCurveReduceTest, SynchronizedCurvesKeepTheirShape) {
    std::vector<Key> wave;
    for (int i = 0; i < 12; ++i)
        wave.push_back({i * 0.7, 50 * std::sin(static_cast<float>(i))});
    // The twelve keys at steps of 0.7 and the six of the other curve share no time, hence the 18.
    // The other curve starts before the wave and ends behind it, so keys are added on both sides
    // of the wave too.
    FbxAnimCurve* curves[] = {NewCurve(wave, Def::eInterpolationCubic),
                              NewCurve({{-2, 1}, {0.3, 5}, {1, 9}, {4.4, 1}, {9.5, 2}, {11, 3}})};
    const auto value = [&](int step) { return curves[0]->Evaluate(Seconds(-3 + step * 0.05)); };
    std::vector<float> before;
    for (int step = 0; step < 300; ++step)
        before.push_back(value(step));
    FbxAnimCurveFilterKeySync filter;
    ASSERT_TRUE(filter.Apply(curves, 2));
    EXPECT_EQ(curves[0]->KeyGetCount(), 18);
    for (int step = 0; step < 300; ++step)
        ASSERT_NEAR(value(step), before[step], 2e-3) << step;
}

// A curve that repeats itself would repeat another stretch with a key before or behind its own.
TEST_F(FbxAnimCurveReduceTest, SynchronizedCurvesGoOnRepeating) {
    FbxAnimCurve* curves[] = {NewCurve({0, 10}), NewCurve({{-2, 0}, {0.5, 1}, {5, 2}})};
    curves[0]->SetPostExtrapolation(FbxAnimCurveBase::eRepetition);
    // The largest unsigned count stands for a repetition that goes on practically without end.
    curves[0]->SetPostExtrapolationCount(0xFFFFFFFF);
    ASSERT_TRUE(FbxAnimCurveFilterKeySync().Apply(curves, 2));
    // Of the foreign times only 0.5 lies within the curve's own second. A key at 5 would stretch
    // the repeated part to five seconds. As it is, 7.25 s is a quarter into a cycle, where the
    // ramp is at 2.5. The other curve doesn't repeat and takes over both times, which makes 5
    // keys.
    EXPECT_EQ(KeysOf(curves[0]), (std::vector<Key>{{0, 0}, {0.5, 5}, {1, 10}}));
    EXPECT_EQ(curves[1]->KeyGetCount(), 5);
    EXPECT_NEAR(curves[0]->Evaluate(Seconds(7.25)), 2.5, 1e-4);
}

}  // namespace
}  // namespace fbxsdk
