/*
 * Checks the filter that unrolls Euler angles: it shifts keys by whole turns, or replaces them by
 * their flipped equivalent, until each lies near the one before, without changing an orientation.
 * Most tests build three curves, as a node from NewRotation() or as a plain array, set a range or
 * tangent option and call Apply(). The filter edits the keys in place, so values, samples or
 * matrices to compare with are taken first. Beyond the angles, the tests look at what must stay:
 * the way between keys, tangents, repetition and everything outside the range.
 */
#include "fbxsdk/animation/fbxanimcurvefilterunroll.h"

#include <cmath>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "tests/fbxsdk/animation/curvefiltertest.h"

namespace fbxsdk {
namespace {

class FbxAnimCurveFilterUnrollTest : public CurveFilterTest {
protected:
    // A rotation curve node with these keys, one a second.
    FbxAnimCurveNode* NewRotation(const std::vector<FbxVector4>& angles,
                                  Def::EInterpolationType interpolation = Def::eInterpolationLinear) {
        FbxNode* bone = FbxNode::Create(mScene, "bone");
        // The bone's property gives the curve node its rotation type. A test that needs the filter
        // to find the bone connects the two itself.
        FbxAnimCurveNode* node = FbxAnimCurveNode::CreateTypedCurveNode(bone->LclRotation, mScene);
        for (int axis = 0; axis < 3; ++axis) {
            std::vector<float> values;
            for (const FbxVector4& angle : angles)
                values.push_back(static_cast<float>(angle[axis]));
            node->ConnectToChannel(NewCurve(values, interpolation), axis);
        }
        return node;
    }
    static std::vector<FbxVector4> AnglesOf(FbxAnimCurveNode* node) {
        std::vector<FbxVector4> angles;
        // Counts the keys of the first curve and reads the others by the same index, so all three
        // need keys at the same times.
        for (int i = 0; i < node->GetCurve(0)->KeyGetCount(); ++i) {
            FbxVector4 angle;
            for (int axis = 0; axis < 3; ++axis)
                angle[axis] = node->GetCurve(axis)->KeyGetValue(i);
            angles.push_back(angle);
        }
        return angles;
    }
};

// In the first case -170 becomes 190, 20 away from 170, and -10 becomes 350 as it follows 190. In
// the last, (10, 170, 10) flips to (190, 10, 190): 180 is added to the outer angles and the middle
// one is taken from 180. That is at most 20 away from (170, 0, 170) on any axis, instead of 160 or
// more.
TEST_F(FbxAnimCurveFilterUnrollTest, EachKeyGoesNextToTheOneBefore) {
    // Without a range the first key is brought near 0 as well: 350 becomes -10, and 5 can then
    // stay. A single key has nothing to follow and remains 350.
    const struct {
        std::vector<FbxVector4> mAngles;
        std::vector<FbxVector4> mExpected;
    } cases[] = {
        {{{0, 0, 0}, {170, 0, 0}, {-170, 0, 0}, {-10, 0, 0}},
         {{0, 0, 0}, {170, 0, 0}, {190, 0, 0}, {350, 0, 0}}},
        {{{350, 0, 0}, {5, 0, 0}}, {{-10, 0, 0}, {5, 0, 0}}},
        {{{350, 0, 0}}, {{350, 0, 0}}},
        // The flipped equivalent only where it is nearer.
        {{{10, 170, 10}, {10, 170, 10}}, {{10, 170, 10}, {10, 170, 10}}},
        {{{0, 0, 0}, {80, 0, 80}, {170, 0, 170}, {10, 170, 10}},
         {{0, 0, 0}, {80, 0, 80}, {170, 0, 170}, {190, 10, 190}}},
    };
    for (const auto& test : cases) {
        FbxAnimCurveNode* node = NewRotation(test.mAngles);
        // Counted so that objects the filter may create for its work don't remain in the scene.
        const int members = mScene->GetSrcObjectCount();
        FbxAnimCurveFilterUnroll filter;
        ASSERT_TRUE(filter.Apply(*node));
        const std::vector<FbxVector4> angles = AnglesOf(node);
        ASSERT_EQ(angles.size(), test.mExpected.size());
        for (std::size_t i = 0; i < angles.size(); ++i)
            for (int axis = 0; axis < 3; ++axis)
                EXPECT_NEAR(angles[i][axis], test.mExpected[i][axis], 1e-4) << i << " " << axis;
        EXPECT_EQ(mScene->GetSrcObjectCount(), members);
    }
}

// A finite range must change neither the orientation nor the way between the keys, in any order, also when
// the curves have different keys before it.
TEST_F(FbxAnimCurveFilterUnrollTest, ARangeKeepsEveryOrientation) {
    std::vector<FbxVector4> angles;
    for (int i = 0; i < 14; ++i) {
        // Turns on by 50 degrees a key, wrapped to -180 up to 180: key 4 would be 200 and is -160.
        const double turn = std::fmod(i * 50.0 + 180, 360) - 180;
        // Every third key is written in its flipped form, which is the same orientation as (turn,
        // 30, 20). The filter thus has both wraps and flips to undo.
        angles.push_back(i % 3 == 1 ? FbxVector4(turn + 180, 180 - 30, 20 + 180) : FbxVector4(turn, 30, 20));
    }
    for (int index = 0; index < FbxEuler::AxisTableSize; ++index) {
        const int(&axes)[3] = FbxEuler::AxisTable[index];
        std::vector<FbxVector4> permuted;
        for (const FbxVector4& angle : angles) {
            FbxVector4& target = permuted.emplace_back();
            for (int i = 0; i < 3; ++i)
                target[axes[i]] = angle[i];
        }
        FbxAnimCurveNode* node = NewRotation(permuted);
        // From here on the first curve's indices are one behind the others, before the range
        // begins at second 4. Keys must be matched by time, not by index, and this test evaluates
        // by time for the same reason.
        node->GetCurve(0)->KeyRemove(1);
        const FbxRotationOrder order(index);
        const auto orientation = [&](int second) {
            FbxVector4 angle;
            for (int axis = 0; axis < 3; ++axis)
                angle[axis] = node->GetCurve(axis)->Evaluate(Seconds(second));
            FbxAMatrix matrix;
            order.V2M(matrix, angle);
            return matrix;
        };
        std::vector<FbxAMatrix> before;
        for (int i = 0; i < 14; ++i)
            before.push_back(orientation(i));
        FbxAnimCurveFilterUnroll filter;
        filter.SetRotationOrder(static_cast<FbxEuler::EOrder>(index));
        filter.SetStartTime(Seconds(4));
        filter.SetStopTime(Seconds(9));
        ASSERT_TRUE(filter.Apply(*node));
        // All seconds count, also those outside the range: changed keys must not disturb the ones
        // before second 4 or after second 9.
        for (int i = 0; i < 14; ++i) {
            const FbxAMatrix after = orientation(i);
            for (int row = 0; row < 3; ++row)
                for (int column = 0; column < 3; ++column)
                    EXPECT_NEAR(after[row][column], before[i][row][column], 1e-4)
                        << "order " << index << " key " << i;
        }
        // Second 5 is the first with its predecessor in the range too. Unfiltered, seconds 6 and 7
        // have outer angles of -60 and 170, 230 apart. The limit is half a turn and a degree for
        // rounding.
        for (int i = 5; i <= 9; ++i)
            for (int axis = 0; axis < 3; ++axis)
                EXPECT_LE(std::abs(node->GetCurve(axis)->Evaluate(Seconds(i)) -
                                   node->GetCurve(axis)->Evaluate(Seconds(i - 1))),
                          181)
                    << "order " << index << " key " << i;
    }
}

TEST_F(FbxAnimCurveFilterUnrollTest, FlippedKeysCanGetAutoTangents) {
    const std::vector<FbxVector4> angles{{0, 0, 0}, {90, 80, 90}, {10, 80, 10}, {10, 80, 10}};
    for (const bool force : {false, true}) {
        FbxAnimCurveNode* node = NewRotation(angles, Def::eInterpolationCubic);
        for (int key = 0; key < 4; ++key)
            node->GetCurve(1)->KeySetTangentMode(key, Def::eTangentUser);
        // Makes key 2 (260, 100, 260), whose flipped form is (80, 80, 80). That is 10 away from
        // the outer angles of (90, 80, 90) instead of 170, so the filter flips it.
        node->GetCurve(1)->KeySetValue(2, 100);
        node->GetCurve(0)->KeySetValue(2, 260);
        node->GetCurve(2)->KeySetValue(2, 260);
        FbxAnimCurveFilterUnroll filter;
        filter.SetForceAutoTangents(force);
        ASSERT_TRUE(filter.Apply(*node));
        EXPECT_NEAR(node->GetCurve(1)->KeyGetValue(2), 80, 1e-3);
        // The mode changes just where a key was flipped and auto tangents are asked for. Key 1
        // isn't flipped and reads the same in both runs.
        EXPECT_EQ(node->GetCurve(1)->KeyGetTangentMode(2, true), force ? 0x6100 : 0x400);
        EXPECT_EQ(node->GetCurve(1)->KeyGetTangentMode(1, true), 0x400);
    }
}

TEST_F(FbxAnimCurveFilterUnrollTest, RefusesWhatIsNoRotationOfThreeCurves) {
    FbxAnimCurveFilterUnroll filter;
    FbxStatus status;
    FbxNode* bone = FbxNode::Create(mScene, "bone");
    FbxAnimCurveNode* node = FbxAnimCurveNode::CreateTypedCurveNode(bone->LclTranslation, mScene);
    // The missing keys are reported before the wrong type. Only once a curve is connected does the
    // check get as far as the kind of node.
    EXPECT_FALSE(filter.Apply(*node, &status));
    EXPECT_STREQ(status.GetErrorString(),
                 "At least one of the 3 channels should have one or more animation keys");
    node->ConnectToChannel(NewCurve({1, 2}), 0);
    EXPECT_FALSE(filter.NeedApply(*node, &status));
    EXPECT_STREQ(status.GetErrorString(), "Not an Euler rotation node");
    node = NewRotation({{1, 2, 3}});
    // One key is enough for a yes here, although Apply() leaves a lone key as it is.
    EXPECT_TRUE(filter.NeedApply(*node, &status));
    node->DisconnectFromChannel(node->GetCurve(1), 1);
    EXPECT_FALSE(filter.Apply(*node, &status));
    EXPECT_STREQ(status.GetErrorString(), "Number of animation curves is not 3");
    // The count is right but the pointers are null, which is told apart from curves that exist and
    // have no keys.
    FbxAnimCurve* curves[3] = {};
    EXPECT_FALSE(filter.Apply(curves, 3, &status));
    EXPECT_STREQ(status.GetErrorString(), "Not enough animation curves found");
    for (FbxAnimCurve*& curve : curves)
        curve = NewCurve(std::vector<float>{});
    EXPECT_FALSE(filter.Apply(curves, 3, &status));
    EXPECT_STREQ(status.GetErrorString(), "No keys");
    EXPECT_FALSE(filter.NeedApply(curves, 2, &status));
    EXPECT_FALSE(filter.Apply(*curves[0]));
}

// As a damaged file may have it: the other curves can't get a key there.
TEST_F(FbxAnimCurveFilterUnrollTest, AKeyAtTheEndOfTimeIsRefused) {
    FbxAnimCurve* curves[] = {NewCurve({0, 170}), NewCurve({0, 0}), NewCurve({0, 0})};
    // This curve goes on repeating past its last key, while another has a key at infinite time.
    // Carrying the repeats on to there would not end, so the refusal must come first.
    curves[0]->SetPostExtrapolation(FbxAnimCurveBase::eRepetition);
    curves[0]->SetPostExtrapolationCount(0xFFFFFFFF);
    curves[1]->KeySet(2, FbxTime(FbxTime::kInfinite), 10);
    FbxAnimCurveFilterUnroll filter;
    filter.SetForceAutoTangents(true);
    EXPECT_FALSE(filter.Apply(curves, 3));
    // A refused Apply() must not leave keys behind that it added on the way.
    EXPECT_EQ(ValuesOf(curves[0]), (std::vector<float>{0, 170}));
}

TEST_F(FbxAnimCurveFilterUnrollTest, AnEmptyCurveReceivesTheOthersKeys) {
    FbxAnimCurve* curves[] = {NewCurve({0, 170, -170}), NewCurve(std::vector<float>{}), NewCurve({0, 0, 0})};
    FbxAnimCurveFilterUnroll filter;
    ASSERT_TRUE(filter.Apply(curves, 3));
    // The key of -170 goes to 190, and the empty curve has a key of value 0 for each of the three
    // times.
    EXPECT_EQ(ValuesOf(curves[0]), (std::vector<float>{0, 170, 190}));
    EXPECT_EQ(ValuesOf(curves[1]), (std::vector<float>{0, 0, 0}));
}

// A flipped key's own slopes mean nothing any more, on either side.
TEST_F(FbxAnimCurveFilterUnrollTest, AFlippedKeyBecomesLevelOnBothSides) {
    FbxAnimCurveNode* node =
        NewRotation({{0, 0, 0}, {90, 80, 90}, {10, 80, 10}, {10, 80, 10}}, Def::eInterpolationCubic);
    FbxAnimCurve* middle = node->GetCurve(1);
    for (int key = 0; key < 4; ++key) {
        // Broken user tangents can have different slopes on the two sides, so 30 and 40 show which
        // side was reset.
        middle->KeySetTangentMode(key,
                                  static_cast<Def::ETangentMode>(Def::eTangentUser | Def::eTangentBreak));
        middle->KeySetLeftDerivative(key, 30);
        middle->KeySetRightDerivative(key, 40);
    }
    // As (260, 100, 260) the key flips to (80, 80, 80). The middle angle is then 80 at its
    // neighbours too, so an automatic tangent is level there.
    middle->KeySetValue(2, 100);
    node->GetCurve(0)->KeySetValue(2, 260);
    node->GetCurve(2)->KeySetValue(2, 260);
    FbxAnimCurveFilterUnroll filter;
    filter.SetForceAutoTangents(true);
    ASSERT_TRUE(filter.Apply(*node));
    EXPECT_NEAR(middle->KeyGetLeftDerivative(2), 0, 1e-4);
    EXPECT_NEAR(middle->KeyGetRightDerivative(2), 0, 1e-4);
    // Key 1 isn't flipped and keeps its own slope, even on the side towards the flipped key.
    EXPECT_NEAR(middle->KeyGetRightDerivative(1), 40, 1e-4);
}

// What a clamped tangent hides beside its neighbours shows as soon as it is a plain one.
TEST_F(FbxAnimCurveFilterUnrollTest, AFlippedKeyForgetsItsSlopes) {
    FbxAnimCurveNode* node =
        NewRotation({{0, 0, 0}, {90, 80, 90}, {260, 110, 260}, {10, 40, 10}}, Def::eInterpolationCubic);
    FbxAnimCurve* middle = node->GetCurve(1);
    // Key 2 flips from (260, 110, 260) to (80, 70, 80), close to (90, 80, 90). Its middle angle
    // now lies between 80 and 40, not level with its neighbours.
    middle->KeySetTangentMode(2, static_cast<Def::ETangentMode>(Def::eTangentUser | Def::eTangentBreak));
    middle->KeySetLeftDerivative(2, 30);
    middle->KeySetRightDerivative(2, 40);
    FbxAnimCurveFilterUnroll filter;
    filter.SetForceAutoTangents(true);
    ASSERT_TRUE(filter.Apply(*node));
    // Were the old slopes merely covered by the forced mode, 30 and 40 would come back with this
    // change.
    middle->KeySetTangentMode(2, Def::eTangentAuto);
    EXPECT_NEAR(middle->KeyGetLeftDerivative(2), 0, 1e-4);
    EXPECT_NEAR(middle->KeyGetRightDerivative(2), 0, 1e-4);
}

// Without being told, in the order of the node that the curves turn.
TEST_F(FbxAnimCurveFilterUnrollTest, ACurveNodeIsUnrolledInTheOrderOfItsNode) {
    FbxAnimCurveNode* node = NewRotation({{0, 10, 0}, {100, 120, 80}, {170, 170, -170}, {-170, 20, -100}});
    FbxNode* bone = mScene->FindNodeByName("bone");
    ASSERT_TRUE(bone->LclRotation.ConnectSrcObject(node));
    // A node's rotation order takes effect only while its rotation is active.
    bone->SetRotationActive(true);
    for (int index = 0; index < FbxEuler::AxisTableSize; ++index) {
        bone->SetRotationOrder(FbxNode::eSourcePivot, static_cast<FbxEuler::EOrder>(index));
        // Read anew in each round, since the filter has already changed the keys for the order
        // before. The filter is not given an order; it has to find the bone's.
        const std::vector<FbxVector4> before = AnglesOf(node);
        ASSERT_TRUE(FbxAnimCurveFilterUnroll().Apply(*node));
        const std::vector<FbxVector4> after = AnglesOf(node);
        for (std::size_t key = 0; key < before.size(); ++key) {
            FbxAMatrix expected, actual;
            FbxRotationOrder(index).V2M(expected, before[key]);
            FbxRotationOrder(index).V2M(actual, after[key]);
            for (int row = 0; row < 3; ++row)
                for (int column = 0; column < 3; ++column)
                    EXPECT_NEAR(actual[row][column], expected[row][column], 1e-5) << index << " key " << key;
        }
    }
}

// Begun behind the first key, the first one in the range stays, whatever is before it.
TEST_F(FbxAnimCurveFilterUnrollTest, ARangeBeginsWithItsOwnKey) {
    FbxAnimCurveNode* node = NewRotation({{0, 0, 0}, {200, 0, 0}, {-170, 0, 0}, {-160, 0, 0}});
    FbxAnimCurveFilterUnroll filter;
    FbxAnimCurve* curves[] = {node->GetCurve(0), node->GetCurve(1), node->GetCurve(2)};
    // The key at second 1 stays at 200, although -160 would be nearer to the 0 before it. The next
    // ones follow it: -170 becomes 190 and -160 becomes 200.
    filter.SetStartTime(Seconds(1));
    ASSERT_TRUE(filter.Apply(curves, 3));
    EXPECT_EQ(ValuesOf(curves[0]), (std::vector<float>{0, 200, 190, 200}));
}

TEST_F(FbxAnimCurveFilterUnrollTest, AFirstKeyBeforeTheRangeLeadsOn) {
    FbxAnimCurveNode* node = NewRotation({{350, 0, 0}, {355, 0, 0}, {5, 0, 0}});
    FbxAnimCurveFilterUnroll filter;
    FbxAnimCurve* curves[] = {node->GetCurve(0), node->GetCurve(1), node->GetCurve(2)};
    // The key at 0 lies outside and stays at 350, where a run without a range would make it -10.
    // 355 is already near it, and 5 becomes 365.
    filter.SetStartTime(Seconds(0.5));
    ASSERT_TRUE(filter.Apply(curves, 3));
    EXPECT_EQ(ValuesOf(curves[0]), (std::vector<float>{350, 355, 365}));
}

// One angle has no key where the others have the next one, another ends and needn't turn back.
TEST_F(FbxAnimCurveFilterUnrollTest, ARangeLeavesTheNextKeyAlone) {
    FbxAnimCurve* curves[] = {NewCurve(std::vector<Key>{{0, 0}, {1, 350}, {2, 10}, {4, 20}}),
                              NewCurve({0, 0, 0, 0, 0}), NewCurve({0, 350, 10})};
    FbxAnimCurveFilterUnroll filter;
    filter.SetStartTime(Seconds(1));
    filter.SetStopTime(Seconds(2));
    ASSERT_TRUE(filter.Apply(curves, 3));
    // The first curve had no key at second 3 and passed through 15 there, halfway from 10 to 20.
    // With 370 at second 2 it would come down from far above, so a key of 15 is added to hold the
    // old value.
    EXPECT_EQ(ValuesOf(curves[0]), (std::vector<float>{0, 350, 370, 15, 20}));
    // Nothing follows the last key at second 2, so no key is needed to lead back.
    EXPECT_EQ(ValuesOf(curves[2]), (std::vector<float>{0, 350, 370}));
}

// The axes have keys at different times, and one repeats itself.
TEST_F(FbxAnimCurveFilterUnrollTest, NothingChangesWhereNothingJumps) {
    FbxAnimCurveNode* node =
        NewRotation({{0, 5, 0}, {30, 0, 9}, {-20, 7, 0}, {10, 0, 3}}, Def::eInterpolationCubic);
    for (int axis = 0; axis < 3; ++axis) {
        FbxAnimCurve* curve = node->GetCurve(axis);
        // X loses its key at second 1, Y at second 2 and Z at second 3, so no two curves share all
        // their times.
        curve->KeyRemove(axis + 1);
        curve->KeySetTangentMode(1, Def::eTangentUser);
        curve->KeySetLeftDerivative(1, 40);
    }
    node->GetCurve(2)->SetPostExtrapolation(FbxAnimCurveBase::eRepetition);
    node->GetCurve(2)->SetPostExtrapolationCount(1);
    const auto sample = [node] {
        std::vector<float> values;
        // Five seconds reach past the last keys and into the repetition; the samples take the
        // three curves in turn.
        for (int i = 0; i < 150; ++i)
            values.push_back(node->GetCurve(i % 3)->Evaluate(Seconds(i / 30.0)));
        return values;
    };
    const std::vector<float> before = sample();
    ASSERT_TRUE(FbxAnimCurveFilterUnroll().Apply(*node));
    // Compared exactly: where no angle jumps, the filter must not even rewrite a curve with
    // rounded values or add a key.
    EXPECT_EQ(sample(), before);
    for (int axis = 0; axis < 3; ++axis)
        EXPECT_EQ(node->GetCurve(axis)->KeyGetCount(), 3);
}

// A range that begins and ends between keys, and an angle that jumps in it.
TEST_F(FbxAnimCurveFilterUnrollTest, WhatNeedsNoUnrollingKeepsItsShape) {
    FbxAnimCurveNode* node = NewRotation(
        {{0, 5, 0}, {30, 0, 9}, {-20, 367, 0}, {10, 0, 3}, {0, 20, 0}, {15, 0, 1}}, Def::eInterpolationCubic);
    const auto sample = [node] {
        std::vector<float> values;
        // Takes just the first and third curve. The middle one has the jump to 367 at second 2 and
        // is meant to change.
        for (int i = 0; i < 150; ++i)
            values.push_back(node->GetCurve(i % 2 * 2)->Evaluate(Seconds(i / 30.0)));
        return values;
    };
    const std::vector<float> before = sample();
    FbxAnimCurveFilterUnroll filter;
    // Neither end of the range falls on a key, so keys set at the borders would show as a changed
    // shape.
    filter.SetStartTime(Seconds(1.3));
    filter.SetStopTime(Seconds(3.6));
    ASSERT_TRUE(filter.Apply(*node));
    const std::vector<float> after = sample();
    for (std::size_t i = 0; i < before.size(); ++i)
        EXPECT_NEAR(after[i], before[i], 1e-4) << i;
}

TEST_F(FbxAnimCurveFilterUnrollTest, AnAngleThatEndsBeforeTheRangeKeepsItsShape) {
    constexpr auto kCubic = Def::eInterpolationCubic;
    FbxAnimCurve* curves[] = {NewCurve({0, 10, 20, 30, 40}, kCubic), NewCurve({0, 0, 0, 360, 360}, kCubic),
                              NewCurve({0, 60}, kCubic)};
    FbxAnimCurveFilterUnroll filter;
    filter.SetStartTime(Seconds(2));
    filter.SetStopTime(Seconds(3));
    ASSERT_TRUE(filter.Apply(curves, 3));
    // The third curve ends at second 1, before the range. Keys added to it later could alter the
    // slope at its last key, and then the middle would move from 30, or the curve would leave 60
    // behind its end.
    EXPECT_NEAR(curves[2]->Evaluate(Seconds(0.5)), 30, 1e-3);
    EXPECT_NEAR(curves[2]->Evaluate(Seconds(1.5)), 60, 1e-3);
}

// One angle goes round every second while the others have keys for longer, or also earlier.
TEST_F(FbxAnimCurveFilterUnrollTest, ARepeatedAngleGoesOnRepeating) {
    for (const int first : {0, 1}) {
        FbxAnimCurveNode* node =
            NewRotation({{0, 0, 0}, {90, 170, 0}, {0, -170, 0}, {0, -150, 0}, {0, -140, 0}});
        FbxAnimCurve* turning = node->GetCurve(0);
        // Two keys remain, one second apart: 0 and 90 at seconds 0 and 1, or 90 and 0 at seconds 1
        // and 2 once the first is removed too. In the second case the other curves begin earlier.
        ASSERT_TRUE(turning->KeyRemove(first + 2, 4));
        if (first > 0) turning->KeyRemove(0);
        turning->SetPostExtrapolation(FbxAnimCurveBase::eRepetition);
        turning->SetPostExtrapolationCount(0xFFFFFFFF);
        std::vector<float> before;
        // The samples lie an eighth of a second off the quarters, so none hits the jump at a whole
        // second. They run to 8.875 s, well past the other curves' last key at second 4.
        for (int i = 0; i < 36; ++i)
            before.push_back(turning->Evaluate(Seconds(0.125 + i * 0.25)));
        ASSERT_TRUE(FbxAnimCurveFilterUnroll().Apply(*node));
        // Shows that the filter did its work: -170 became 190 after 170, and -150 became 210.
        EXPECT_NEAR(node->GetCurve(1)->Evaluate(Seconds(3)), 210, 1e-4);
        for (int i = 0; i < 36; ++i)
            EXPECT_NEAR(turning->Evaluate(Seconds(0.125 + i * 0.25)), before[i], 1e-3) << first << ' ' << i;
    }
}

}  // namespace
}  // namespace fbxsdk
