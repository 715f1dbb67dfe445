// The base of the curve filters, and the filters that rewrite values and times: resample, scale, scale
// compensation, time shift.
#include "fbxsdk/animation/fbxanimcurvefilter.h"

#include <cmath>
#include <functional>

#include "fbxsdk/animation/fbxanimcurvefilterresample.h"
#include "fbxsdk/animation/fbxanimcurvefilterscale.h"
#include "fbxsdk/animation/fbxanimcurvefilterscalecompensate.h"
#include "fbxsdk/animation/fbxanimcurvefiltertss.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "tests/fbxsdk/animation/curvefiltertest.h"

namespace fbxsdk {
namespace {

// Counts what reaches it, and refuses everything.
class CountingFilter : public FbxAnimCurveFilter {
public:
    using FbxAnimCurveFilter::Apply;
    // The overloads for stacks, nodes and curve nodes end up here once for each curve, so the
    // count tells how many they reached. Returning false shows that they carry on after a refusal
    // and still report true.
    bool Apply(FbxAnimCurve&, FbxStatus*) override {
        ++mCount;
        return false;
    }
    int mCount = 0;
};

class FbxAnimCurveFilterTest : public CurveFilterTest {};

TEST_F(FbxAnimCurveFilterTest, ReachesEveryCurveOfItsTarget) {
    FbxAnimStack* stack = FbxAnimStack::Create(mScene, "take");
    CountingFilter filter;
    // A stack without layers has nothing to filter, and that counts as success.
    EXPECT_TRUE(filter.Apply(stack));
    FbxAnimLayer* layer = FbxAnimLayer::Create(mScene, "base");
    stack->AddMember(layer);
    FbxNode* bone = FbxNode::Create(mScene, "bone");
    FbxNode* other = FbxNode::Create(mScene, "other");
    FbxAnimCurveNode* node = bone->LclTranslation.GetCurveNode(layer, true);
    // A curve node without curves is a failure, unlike the empty stack above.
    EXPECT_FALSE(filter.Apply(*node));
    for (const char* channel : {"X", "Y"})
        bone->LclTranslation.GetCurve(layer, "Lcl Translation", channel, true)->KeyAdd(Seconds(0));
    // This curve gets no key, yet it is counted when the whole stack is filtered.
    other->LclScaling.GetCurve(layer, "Lcl Scaling", "Z", true);
    EXPECT_EQ(filter.mCount, 0);
    EXPECT_TRUE(filter.Apply(*node));
    // The counts add up over the calls: 2 for the translation node with its X and Y curves, 2 more
    // for the bone, then 3 for the stack, which also holds the scaling curve of the other node.
    EXPECT_EQ(filter.mCount, 2);
    EXPECT_TRUE(filter.Apply(bone, stack));
    EXPECT_EQ(filter.mCount, 4);
    EXPECT_TRUE(filter.Apply(stack));
    EXPECT_EQ(filter.mCount, 7);
    EXPECT_TRUE(filter.NeedApply(stack));
    // The cast picks the overload, as a bare nullptr would fit more than one pointer type.
    EXPECT_FALSE(filter.Apply(static_cast<FbxAnimStack*>(nullptr)));
    EXPECT_FALSE(filter.Apply(bone, nullptr));
}

// An even scaling needs but one curve.
TEST_F(FbxAnimCurveFilterTest, FiltersACurveThatChannelsShareOnce) {
    FbxAnimStack* stack = FbxAnimStack::Create(mScene, "take");
    FbxAnimLayer* layer = FbxAnimLayer::Create(mScene, "base");
    stack->AddMember(layer);
    FbxNode* bone = FbxNode::Create(mScene, "bone");
    FbxAnimCurveNode* node = bone->LclScaling.GetCurveNode(layer, true);
    FbxAnimCurve* curve = NewCurve({1, 2});
    // All three channels lead to the same curve, so a filter that went channel by channel would
    // change it three times.
    for (int axis = 0; axis < 3; ++axis)
        node->ConnectToChannel(curve, axis);

    FbxAnimCurveFilterTSS shift;
    shift.SetShift(Seconds(5));
    EXPECT_TRUE(shift.Apply(stack));
    FbxAnimCurveFilterScale scale;
    scale.SetScale(10);
    EXPECT_TRUE(scale.Apply(*node));
    // Once each: the keys move from 0 and 1 s to 5 and 6 s, and the values grow from 1 and 2 to 10
    // and 20. Three passes would give 15 and 16 s, and 1000 and 2000.
    EXPECT_EQ(KeysOf(curve), (std::vector<Key>{{5, 10}, {6, 20}}));
}

TEST_F(FbxAnimCurveFilterTest, KeyRangeCoversTheTimeRange) {
    FbxAnimCurve* curve = NewCurve({0, 1, 2});
    CountingFilter filter;
    EXPECT_EQ(filter.GetStartKey(*curve), 0);
    EXPECT_EQ(filter.GetStopKey(*curve), 2);
    filter.SetStartTime(Seconds(1.5));
    filter.SetStopTime(Seconds(1.5));
    // The range is widened to whole keys: the start takes the last key at or before 1.5 s, the
    // stop the first key at or after it.
    EXPECT_EQ(filter.GetStartKey(*curve), 1);
    EXPECT_EQ(filter.GetStopKey(*curve), 2);
    curve->KeyClear();
    // An empty curve has no key to name, so both ends are -1.
    EXPECT_EQ(filter.GetStartKey(*curve), -1);
    EXPECT_EQ(filter.GetStopKey(*curve), -1);
}

TEST_F(FbxAnimCurveFilterTest, ContinuousOffsetTurnsOrFlipsTheRotation) {
    FbxRotationOrder order;
    FbxVector4 offset;
    // False means that whole turns are enough: 10 + 360 reaches 370.
    EXPECT_FALSE(
        FbxAnimCurveFilter::GetContinuousOffset(order, offset, FbxVector4(10, 0, 0), FbxVector4(370, 0, 0)));
    EXPECT_EQ(offset, FbxVector4(360, 0, 0));
    // True means that the triple is flipped: the outer axes gain 180 and the middle one becomes
    // 180 minus its value. From (10, 0, 0) this gives (190, 180, 180), only 10 degrees from the
    // reference in z.
    EXPECT_TRUE(FbxAnimCurveFilter::GetContinuousOffset(order, offset, FbxVector4(10, 0, 0),
                                                        FbxVector4(190, 180, 190)));
    EXPECT_EQ(offset, FbxVector4(180, 180, 180));
}

// The flipped triple mirrors the axis in the middle of the order, whichever that is.
TEST_F(FbxAnimCurveFilterTest, ContinuousOffsetKeepsTheOrientationInEveryOrder) {
    const FbxVector4 value(10, 20, 30);
    for (int index = 0; index < FbxEuler::AxisTableSize; ++index) {
        FbxRotationOrder order(index);
        const int middle = FbxEuler::AxisTable[index][1];
        FbxVector4 reference(190, 200, 210);
        // The reference is the exact flip of the value. With y in the middle it is (190, 160,
        // 210), so the flipped triple must win in each order.
        reference[middle] = 180 - value[middle];
        FbxVector4 offset;
        ASSERT_TRUE(FbxAnimCurveFilter::GetContinuousOffset(order, offset, value, reference));
        FbxVector4 result = offset + value;
        // The middle axis is mirrored, so its value is subtracted from the offset: 180 - 20 = 160.
        // Adding it, as on the line above, would give another orientation.
        result[middle] = offset[middle] - value[middle];
        FbxAMatrix before, after;
        order.V2M(before, value);
        order.V2M(after, result);
        // The angles differ before and after, so the rotation parts of the matrices are compared
        // instead.
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column)
                EXPECT_NEAR(before[row][column], after[row][column], 1e-9) << "order " << index;
    }
}

TEST_F(FbxAnimCurveFilterTest, ResampleKeysEveryPeriodInItsRange) {
    FbxAnimCurveFilterResample filter;
    filter.SetPeriodTime(Seconds(0.25));
    FbxAnimCurve* curve = NewCurve({0, 8});
    ASSERT_TRUE(filter.Apply(*curve));
    // The line from 0 to 8 is sampled at each quarter second, 2 apart, with a key on both ends.
    // The new keys are cubic although the source was linear.
    EXPECT_EQ(KeysOf(curve), (std::vector<Key>{{0, 0}, {0.25, 2}, {0.5, 4}, {0.75, 6}, {1, 8}}));
    EXPECT_EQ(curve->KeyGetInterpolation(1), Def::eInterpolationCubic);

    filter.SetIntelligentMode(true);
    filter.SetPeriodTime(Seconds(0.5));
    filter.SetKeysOnFrame(true);
    filter.SetStartTime(Seconds(0.7));
    filter.SetStopTime(Seconds(2));
    curve = NewCurve({0, 8, 16, 24});
    ASSERT_TRUE(filter.Apply(*curve));
    // Sampling starts at 1 s, the first multiple of 0.5 s from 0.7 s on, and ends at 2 s. The keys
    // at 0 and 3 s lie outside the range and stay; the new key at 1.5 s is linear like its source.
    EXPECT_EQ(KeysOf(curve), (std::vector<Key>{{0, 0}, {1, 8}, {1.5, 12}, {2, 16}, {3, 24}}));
    EXPECT_EQ(curve->KeyGetInterpolation(2), Def::eInterpolationLinear);
}

// Also where a clip begins within the first frame, or before 0.
TEST_F(FbxAnimCurveFilterTest, ResamplesOnFramesWhereverTheClipBegins) {
    FbxAnimCurveFilterResample filter;
    filter.SetPeriodTime(Seconds(0.5));
    filter.SetKeysOnFrame(true);
    for (const double start : {0.25, -0.25, -1.25}) {
        FbxAnimCurve* curve = NewCurve({{start, 0}, {2, 8}});
        ASSERT_TRUE(filter.Apply(*curve));
        // Keeps the loop below from passing on a curve with hardly any keys.
        ASSERT_GT(curve->KeyGetCount(), 4);
        // Key 0 is left out, as none of the starts lies on a frame. The remainder is 0 for
        // multiples on either side of 0, so negative times can be checked the same way.
        for (int key = 1; key < curve->KeyGetCount(); ++key)
            EXPECT_EQ(curve->KeyGetTime(key).Get() % Seconds(0.5).Get(), 0) << start << " key " << key;
    }
}

TEST_F(FbxAnimCurveFilterTest, ResampleRefusesWhatCannotBeSampled) {
    FbxAnimCurveFilterResample filter;
    FbxStatus status;
    // The vector is spelled out because empty braces would fit both overloads of NewCurve.
    EXPECT_FALSE(filter.Apply(*NewCurve(std::vector<float>{}), &status));
    EXPECT_STREQ(status.GetErrorString(), "Bad interval");
    filter.SetPeriodTime(FbxTime(0));
    EXPECT_FALSE(filter.Apply(*NewCurve({0, 1}), &status));
    EXPECT_STREQ(status.GetErrorString(), "Bad period");
    // A period of one time unit would need an enormous number of keys for four seconds. The filter
    // refuses and leaves the five keys as they are.
    filter.SetPeriodTime(FbxTime(1));
    FbxAnimCurve* curve = NewCurve({0, 1, 2, 3, 4});
    EXPECT_FALSE(filter.Apply(*curve, &status));
    EXPECT_EQ(curve->KeyGetCount(), 5);
}

TEST_F(FbxAnimCurveFilterTest, AScaledCurveKeepsItsShape) {
    for (const float factor : {-1.0f, -0.5f, 3.0f}) {
        FbxAnimCurveFilterScale filter;
        filter.SetScale(factor);
        FbxAnimCurve* curve = NewCurve({{0, 1}, {1, 2}, {3, 3}, {4, 9}}, Def::eInterpolationCubic);
        curve->KeySetTangentMode(2, Def::eTangentUser);
        curve->KeySetRightDerivative(2, 5);
        // Ends the cubic segment before it with a slope of its own.
        curve->KeySetInterpolation(3, Def::eInterpolationLinear);
        curve->KeySetLeftDerivative(3, 7);
        const std::vector<double> times{0, 0.5, 1, 1.7, 2.5, 3, 3.5, 4};
        std::vector<float> before;
        for (const double time : times)
            before.push_back(curve->Evaluate(Seconds(time)));
        ASSERT_TRUE(filter.Apply(*curve));
        EXPECT_EQ(ValuesOf(curve), (std::vector<float>{factor, 2 * factor, 3 * factor, 9 * factor}));
        // Times between the keys matter most here: if only the values were scaled and the slopes
        // forgotten, the curve would still be right on its keys.
        for (std::size_t i = 0; i < times.size(); ++i)
            EXPECT_NEAR(curve->Evaluate(Seconds(times[i])), factor * before[i], 1e-5) << times[i];
    }
}

// A key that comes between others gives those beside it auto values beyond 500, so that the curve stays.
TEST_F(FbxAnimCurveFilterTest, ACurveWithInsertedKeysKeepsItsShapeWhenScaled) {
    // Each case scales a curve in its own way; mValues and mTimes are the factors it applies,
    // which the comparison takes out again.
    const struct {
        const char* mName;
        double mValues, mTimes;
        std::function<void(FbxAnimCurve&)> mScale;
    } cases[] = {
        {"values and tangents", 0.01, 1, [](FbxAnimCurve& curve) { curve.KeyScaleValueAndTangent(0.01f); }},
        {"to a large unit", 1e-5, 1, [](FbxAnimCurve& curve) { curve.KeyScaleValueAndTangent(1e-5f); }},
        {"mirrored", -1, 1,
         [](FbxAnimCurve& curve) {
             FbxAnimCurveFilterScale filter;
             filter.SetScale(-1);
             filter.Apply(curve);
         }},
        {"slower", 1, 4,
         [](FbxAnimCurve& curve) {
             FbxAnimCurveFilterTSS filter;
             filter.SetScale(4);
             filter.Apply(curve);
         }},
    };
    for (const auto& test : cases) {
        for (const auto mode : {Def::eTangentAuto, Def::eTangentUser}) {
            FbxAnimCurve* curve = NewCurve({0, 60, 100, 20}, Def::eInterpolationCubic);
            curve->KeySetTangentMode(0, mode);
            // The inserted keys shift the indices: the key at 1 s is now number 2, which the lines
            // below use.
            for (const double time : {0.5, 2.5})
                curve->KeyInsert(Seconds(time));
            curve->KeySetLeftDerivative(2, 900);
            // Makes sure that the case is really met, so that a change in how keys are inserted
            // can't turn the test into one of ordinary slopes.
            ASSERT_GT(std::abs(curve->KeyGetLeftAuto(2)), 500);
            std::vector<float> before;
            for (int i = 0; i <= 30; ++i)
                before.push_back(curve->Evaluate(Seconds(i * 0.1)));
            test.mScale(*curve);
            // The time is stretched and the value divided back, so one tolerance in the original
            // units serves all cases, even a scale of 1e-5.
            for (int i = 0; i <= 30; ++i)
                EXPECT_NEAR(curve->Evaluate(Seconds(i * 0.1 * test.mTimes)) / test.mValues,
                            before[std::size_t(i)], 0.01)
                    << test.mName << ' ' << mode << " at " << i * 0.1;
            // The shape must not be kept by turning the auto tangent into a user one.
            EXPECT_EQ(curve->KeyGetTangentMode(2), Def::eTangentAuto) << test.mName;
        }
    }
}

TEST_F(FbxAnimCurveFilterTest, AKeyThatIsntANumberLeavesItsNeighboursWhole) {
    FbxAnimCurve* curve = NewCurve({0, 60, 100, 20}, Def::eInterpolationCubic);
    curve->KeySetLeftDerivative(2, 900);
    curve->KeySetValue(1, NAN);
    curve->KeyScaleValueAndTangent(0.01f);
    // Puts in what 60 would have become at 0.01. If scaling had let the NaN into the data of key
    // 2, the segment between the two would still not be finite.
    curve->KeySetValue(1, 0.6f);
    EXPECT_TRUE(std::isfinite(curve->Evaluate(Seconds(1.5))));
}

// Also where its ends have slopes that depend on keys outside it.
TEST_F(FbxAnimCurveFilterTest, AScaledRangeCanBeScaledBack) {
    FbxAnimCurve* curve = NewCurve({0, 60, 100, 20, 70, 30}, Def::eInterpolationCubic);
    // Keys 1 and 4 are the ends of the range; keys 0 and 5 beside them are not scaled.
    for (const int key : {1, 2, 4}) {
        curve->KeySetLeftDerivative(key, 900);
        curve->KeySetRightDerivative(key, 900);
    }
    std::vector<float> before;
    for (int i = 0; i <= 50; ++i)
        before.push_back(curve->Evaluate(Seconds(i * 0.1)));
    FbxAnimCurveFilterScale filter;
    filter.SetStartTime(Seconds(1));
    filter.SetStopTime(Seconds(4));
    filter.SetScale(0.01);
    ASSERT_TRUE(filter.Apply(*curve));
    // Inside the range the slope follows the values: 900 * 0.01 = 9.
    EXPECT_NEAR(curve->KeyGetLeftDerivative(2), 9, 0.001);
    // Undoes the first scaling, as 0.01 * 100 = 1, so the whole curve must match again, including
    // the segments that lead into and out of the range.
    filter.SetScale(100);
    ASSERT_TRUE(filter.Apply(*curve));
    for (int i = 0; i <= 50; ++i)
        EXPECT_NEAR(curve->Evaluate(Seconds(i * 0.1)), before[std::size_t(i)], 0.01) << i * 0.1;
}

// The last key of the range describes how the next one is reached.
TEST_F(FbxAnimCurveFilterTest, ScalingARangeLeavesTheKeyBehindItAlone) {
    FbxAnimCurve* curve = NewCurve({1, 2, 3}, Def::eInterpolationCubic);
    for (const int key : {1, 2}) {
        curve->KeySetTangentMode(key, Def::eTangentUser);
        curve->KeySetLeftDerivative(key, 5);
    }
    FbxAnimCurveFilterScale filter;
    filter.SetScale(2);
    filter.SetStopTime(Seconds(1));
    ASSERT_TRUE(filter.Apply(*curve));
    // Keys 0 and 1 are in the range. The left slope of key 1 doubles with its value; that of key 2
    // is stored in key 1 but belongs to an unscaled key, so it stays 5.
    EXPECT_EQ(curve->KeyGetLeftDerivative(1), 10);
    EXPECT_EQ(curve->KeyGetLeftDerivative(2), 5);
}

TEST_F(FbxAnimCurveFilterTest, ScalingToNothingIsRefusedAndChangesNothing) {
    FbxAnimCurveFilterScale filter;
    filter.SetScale(0);
    FbxStatus status;
    FbxAnimCurve* curve = NewCurve({1, 2});
    EXPECT_FALSE(filter.Apply(*curve, &status));
    EXPECT_STREQ(status.GetErrorString(), "FilterScale, No key were changed by filter");
    FbxNode* bone = FbxNode::Create(mScene, "bone");
    bone->LclTranslation.Set(FbxDouble3(1, 2, 3));
    FbxAnimCurveNode* node = FbxAnimCurveNode::CreateTypedCurveNode(bone->LclTranslation, mScene);
    // Only channel 1 has a curve; the others hold plain values, such as the 3 in channel 2.
    node->ConnectToChannel(curve, 1);
    EXPECT_FALSE(filter.Apply(*node, &status));
    EXPECT_STREQ(status.GetErrorString(), "FilterScale, No key were changed by filter");
    // The refusal comes before the plain values are touched, so channel 2 is still 3.
    EXPECT_EQ(node->GetChannel(2).Get<double>(), 3.0);
    filter.SetScale(2);
    EXPECT_TRUE(filter.Apply(*node));
    // Channels without a curve are scaled too, from 3 to 6.
    EXPECT_EQ(node->GetChannel(2).Get<double>(), 6.0);
    EXPECT_EQ(ValuesOf(curve), (std::vector<float>{2, 4}));
}

TEST_F(FbxAnimCurveFilterTest, ScaleCompensationDividesSampleBySample) {
    FbxIOSettings* settings = FbxIOSettings::Create(mManager, "IOSRoot");
    FbxAnimCurveFilterScaleCompensate filter;
    FbxAnimCurve* curves[] = {NewCurve({4, 4}), NewCurve({{0, 0}, {1, 1}, {2, 2}})};
    ASSERT_TRUE(filter.Apply(curves, 2, *settings));
    // The result covers the longer of the two curves: 2 s at 30 samples a second, with both ends,
    // makes 61 keys.
    EXPECT_EQ(curves[0]->KeyGetCount(), 61);
    // The scaling is 0 here, and a divisor of 1e-6 takes its place: 4 / 1e-6 = 4e6.
    EXPECT_NEAR(curves[0]->KeyGetValue(0), 4e6f, 1);
    // Key 15 is at 0.5 s, where the scaling is 0.5, so 4 / 0.5 = 8. At key 60 the first curve
    // still holds its last value, and 4 / 2 = 2.
    EXPECT_NEAR(curves[0]->KeyGetValue(15), 8, 1e-4);
    EXPECT_NEAR(curves[0]->KeyGetValue(60), 2, 1e-4);

    FbxStatus status;
    EXPECT_FALSE(filter.Apply(curves, 1, *settings, &status));
    EXPECT_STREQ(status.GetErrorString(), "This filter only works on 2 curves");
    FbxAnimCurve* half[] = {NewCurve({4, 4}), nullptr};
    EXPECT_FALSE(filter.Apply(half, 2, *settings));
    // Two curves without keys give no time span to sample.
    FbxAnimCurve* empty[] = {NewCurve(std::vector<float>{}), NewCurve(std::vector<float>{})};
    EXPECT_FALSE(filter.Apply(empty, 2, *settings));

    // A scaling that a single key holds counts for a curve without keys, too.
    FbxAnimCurve* held[] = {NewCurve(std::vector<float>{}), NewCurve(std::vector<float>{4})};
    held[0]->SetValue(2);
    ASSERT_TRUE(filter.Apply(held, 2, *settings));
    // The value 2 set on the curve without keys is divided by the 4 of the single key.
    EXPECT_EQ(held[0]->Evaluate(Seconds(3)), 0.5f);
}

TEST_F(FbxAnimCurveFilterTest, AStretchedCurveKeepsItsShape) {
    FbxAnimCurve* curve = NewCurve({{0, 1}, {1, 2}, {3, 3}, {4, 9}}, Def::eInterpolationCubic);
    for (const int key : {1, 2}) {
        curve->KeySetTangentMode(key, Def::eTangentUser);
        // A slope is value per second, so stretching time by 2 has to halve it, from 5 to 2.5, for
        // the shape to stay.
        curve->KeySetLeftDerivative(key, 5);
    }
    std::vector<float> before;
    for (int i = 0; i < 40; ++i)
        before.push_back(curve->Evaluate(Seconds(i * 0.1)));
    FbxAnimCurveFilterTSS filter;
    filter.SetScale(2);
    ASSERT_TRUE(filter.Apply(*curve));
    for (int i = 0; i < 40; ++i)
        EXPECT_NEAR(curve->Evaluate(Seconds(i * 0.2)), before[std::size_t(i)], 1e-4) << i;
}

TEST_F(FbxAnimCurveFilterTest, TimesAreShiftedAndThenStretched) {
    FbxAnimCurveFilterTSS filter;
    FbxStatus status;
    FbxAnimCurve* curve = NewCurve({5, 6});
    // A new filter neither shifts nor stretches, so it reports that nothing changed.
    EXPECT_FALSE(filter.Apply(*curve, &status));
    EXPECT_STREQ(status.GetErrorString(), "No key were changed by filter");
    filter.SetShift(Seconds(1));
    filter.SetScale(2);
    EXPECT_TRUE(filter.Apply(*curve, &status));
    // The shift comes first: (0 + 1) * 2 = 2 and (1 + 1) * 2 = 4. The other order would give 1 and
    // 3.
    EXPECT_EQ(KeysOf(curve), (std::vector<Key>{{2, 5}, {4, 6}}));
    // A scale that would fold time back is left out.
    filter.SetScale(-1);
    EXPECT_TRUE(filter.Apply(*curve));
    // The shift of 1 s still applies, so 2 and 4 become 3 and 5.
    EXPECT_EQ(KeysOf(curve), (std::vector<Key>{{3, 5}, {5, 6}}));
}

}  // namespace
}  // namespace fbxsdk
