/*
 * Calls the plain C functions of the interface and then looks through the SDK classes at what they
 * left in the scene. The functions share a state: the selected node, the current stack with its
 * layer, the frame rate and the last error. The order of calls therefore matters, and keys go to
 * the stack that was added last. Many tests key a clip, clean it by reduction or unrolling and key
 * it again, as an editor would. They compare key values, slopes, values between keys, or
 * orientations where different angles mean the same pose.
 */
#include <cmath>
#include <cstdint>
#include <limits>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvefilterunroll.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "tests/interface/scenetest.h"
#include "tests/support/seconds.h"
#include "tests/support/tempfolder.h"

using namespace fbxsdk;

namespace {

// Starts with the node Hips selected and the stack Walk current, which the key functions need. The
// helpers read the scene directly, so a fault in the interface's own getters can't hide one in its
// setters.
class Animation : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        ASSERT_TRUE(AddChildNode("Hips", true));
        ASSERT_TRUE(AddAnimationStack("Walk"));
    }

    // Stacks are counted in the order of their making, so the newest has the highest index. Once
    // Walk is removed, index 0 means the stack after it.
    FbxAnimLayer* Layer(int stack = 0) const {
        return Scene()->GetSrcObject<FbxAnimStack>(stack)->GetMember<FbxAnimLayer>(0);
    }
    // Looks without creating: a channel that was never keyed gives null, which Values turns into
    // an empty list.
    FbxAnimCurve* Curve(FbxProperty& property, const char* channel, int stack = 0) const {
        return property.GetCurve(Layer(stack), property.GetName(), channel, false);
    }
    static std::vector<float> Values(FbxAnimCurve* curve) {
        std::vector<float> values;
        for (int i = 0; curve && i < curve->KeyGetCount(); ++i)
            values.push_back(curve->KeyGetValue(i));
        return values;
    }
    // Gives the X rotation curve of the hips these keys, one a second.
    FbxAnimCurve* SetRotationX(const std::vector<float>& values) {
        FbxNode* hips = Node("Hips");
        FbxAnimCurve* curve = hips->LclRotation.GetCurve(Layer(), hips->LclRotation.GetName(), "X", true);
        for (std::size_t i = 0; i < values.size(); ++i)
            curve->KeySetValue(curve->KeyAdd(Seconds(static_cast<double>(i))), values[i]);
        return curve;
    }
};

TEST_F(Animation, ListsStacksInTheOrderOfTheirMaking) {
    ASSERT_TRUE(AddAnimationStack("Run"));
    int count = 0;
    ASSERT_TRUE(GetNumAnimationStacks(&count));
    EXPECT_EQ(count, 2);
    char name[5];
    // A capacity of 4 holds "Run" and its terminator. "Walk" needs 5 and is refused below instead
    // of being cut.
    ASSERT_TRUE(GetAnimationStackName(1, name, 4));
    EXPECT_STREQ(name, "Run");
    EXPECT_FALSE(GetAnimationStackName(0, name, 4));
    EXPECT_EQ(LastError(), "Animation stack name exceeds capacity.");
    EXPECT_FALSE(GetAnimationStackName(2, name, 5));
    EXPECT_FALSE(GetAnimationStackName(-1, name, 5));
    EXPECT_EQ(LastError(), "Index is out of range.");
}

TEST_F(Animation, KeysStayOnTheirOwnStack) {
    ASSERT_TRUE(AddScaleKeyToSelectedNode(1, 0.0, 2, 2, 2));
    ASSERT_TRUE(AddAnimationStack("Run"));
    ASSERT_TRUE(AddScaleKeyToSelectedNode(1, 0.0, 3, 3, 3));
    FbxNode* hips = Node("Hips");
    EXPECT_EQ(Values(Curve(hips->LclScaling, "X", 0)), std::vector<float>{2});
    EXPECT_EQ(Values(Curve(hips->LclScaling, "X", 1)), std::vector<float>{3});
}

TEST_F(Animation, RemovingAStackTakesItsCurvesAndTheCurrentLayer) {
    ASSERT_TRUE(AddScaleKeyToSelectedNode(1, 0.0, 2, 2, 2));
    // The visibility has a single value and so no channel name. Its curve joins the three of the
    // scaling, which makes four.
    Node("Hips")->Visibility.GetCurve(Layer(), "Visibility", nullptr, true)->KeyAdd(Seconds(0));
    EXPECT_EQ(Scene()->GetSrcObjectCount<FbxAnimCurve>(), 4);
    bool removed = true;
    // The call succeeds though no stack has this name in lower case. The return value tells
    // whether the call worked, the flag whether a stack went.
    ASSERT_TRUE(RemoveAnimationStack(&removed, "walk"));
    EXPECT_FALSE(removed);
    ASSERT_TRUE(RemoveAnimationStack(&removed, "Walk"));
    EXPECT_TRUE(removed);
    EXPECT_EQ(Scene()->GetSrcObjectCount<FbxAnimCurve>(), 0);
    // The current stack and layer went with Walk, and the interface must notice that instead of
    // using what was destroyed.
    EXPECT_FALSE(AddScaleKeyToSelectedNode(1, 0.0, 2, 2, 2));
    EXPECT_EQ(LastError(), "Animation layer is null.");
    EXPECT_FALSE(SetCurrentAnimationStackStopFrame(1));
    EXPECT_EQ(LastError(), "There is no current animation stack.");
}

TEST_F(Animation, RemovingAStackLeavesTheCurvesThatAnotherOneUses) {
    ASSERT_TRUE(AddScaleKeyToSelectedNode(1, 0.0, 2, 2, 2));
    ASSERT_TRUE(AddAnimationStack("Run"));
    FbxNode* hips = Node("Hips");
    FbxAnimCurveNode* run = hips->LclScaling.GetCurveNode(Layer(1), true);
    // Hangs Walk's X curve on the curve node of Run as well, so that it has two users when Walk
    // goes.
    ASSERT_TRUE(run->ConnectToChannel(Curve(hips->LclScaling, "X", 0), "X"));
    bool removed = false;
    ASSERT_TRUE(RemoveAnimationStack(&removed, "Walk"));
    // Run has moved to index 0. Walk's Y and Z curves are gone, and the shared one keeps its key.
    EXPECT_EQ(Values(Curve(hips->LclScaling, "X")), std::vector<float>{2});
    EXPECT_EQ(Scene()->GetSrcObjectCount<FbxAnimCurve>(), 1);
}

TEST_F(Animation, AStackEndsAtItsStopFrame) {
    ASSERT_TRUE(SetGlobalFramerate(7));
    ASSERT_TRUE(SetCurrentAnimationStackStopFrame(60));
    const FbxTimeSpan span = Scene()->GetSrcObject<FbxAnimStack>()->GetLocalTimeSpan();
    EXPECT_EQ(span.GetStart().Get(), 0);
    // A second has 141120000 ticks, so this is second 2: frame 60 is counted at 30 frames a second
    // here, not at 7.
    EXPECT_EQ(span.GetStop().Get(), 282240000);
}

// The process keeps a custom rate, too, which is that of another file.
TEST_F(Animation, FramesAreThoseOfTheScene) {
    FbxGlobalSettings& settings = *Scene()->GetGlobalSettings();
    settings.SetTimeMode(FbxTime::eCustom);
    for (const int rate : {8, 15, 25}) {
        settings.SetCustomFrameRate(rate);
        int read = 0;
        ASSERT_TRUE(GetGlobalFramerate(&read));
        EXPECT_EQ(read, rate);
        // Twice the rate is second 2 whatever the rate is, as frame 16 at 8 or frame 50 at 25. A
        // rate taken from anywhere but the scene would miss it.
        ASSERT_TRUE(SetCurrentAnimationStackStopFrame(2 * rate));
        EXPECT_EQ(Scene()->GetSrcObject<FbxAnimStack>()->GetLocalTimeSpan().GetStop().Get(), 282240000);
    }
}

TEST_F(Animation, KeysAreSortedAndReplaced) {
    ASSERT_TRUE(AddPositionKeyToSelectedNode(0, 2.0, 1, 5, 6, 1));
    ASSERT_TRUE(AddPositionKeyToSelectedNode(1, 1.0, 2, 5, 6, 1));
    ASSERT_TRUE(AddPositionKeyToSelectedNode(-1, 2.0, 3, 5, 6, 2));
    FbxAnimCurve* x = Curve(Node("Hips")->LclTranslation, "X");
    // X is mirrored and divided by the scale in the last argument: 2 / 1 becomes -2 and 3 / 2
    // becomes -1.5. The third call hits the time of the first and replaces its value and
    // interpolation, while the key of second 1 sorts in front.
    EXPECT_EQ(Values(x), (std::vector<float>{-2, -1.5f}));
    EXPECT_EQ(x->KeyGetTime(1).Get(), 2 * 141120000LL);
    EXPECT_EQ(x->KeyGetInterpolation(0), FbxAnimCurveDef::eInterpolationLinear);
    EXPECT_EQ(x->KeyGetInterpolation(1), FbxAnimCurveDef::eInterpolationConstant);
}

// One key is straight, one stepped, the others are smooth.
TEST_F(Animation, TheOrderOfAddingKeysDoesNotMatter) {
    constexpr int kInterpolation[] = {TARNWELD_LINEAR,   TARNWELD_CUBIC, TARNWELD_CUBIC,
                                      TARNWELD_CONSTANT, TARNWELD_CUBIC, TARNWELD_CUBIC};
    constexpr float kValue[] = {0, 1, 10, 0, 5, -3};
    std::vector<float> expected;
    // In order, mixed, and backwards with key 2 set twice. Each order gets a stack of its own,
    // named 12, 23 and 43 after its second and third keys.
    for (const auto& order : {std::vector{0, 1, 2, 3, 4, 5}, {0, 2, 3, 1, 5, 4}, {5, 4, 3, 2, 1, 0, 2}}) {
        ASSERT_TRUE(AddAnimationStack(std::to_string(order[1] * 10 + order[2]).c_str()));
        for (const int key : order)
            ASSERT_TRUE(AddPositionKeyToSelectedNode(kInterpolation[key], key, kValue[key], 0, 0, 1));
        FbxAnimCurve* curve =
            Curve(Node("Hips")->LclTranslation, "X", Scene()->GetSrcObjectCount<FbxAnimStack>() - 1);
        std::vector<float> values;
        // Samples lie between the keys, from 0.25 to 4.75. On the keys the values would agree even
        // if the slopes around them depended on the order.
        for (double seconds = 0.25; seconds < 5; seconds += 0.5)
            values.push_back(curve->Evaluate(Seconds(seconds)));
        if (expected.empty()) expected = values;
        EXPECT_EQ(values, expected);
    }
}

// Reduced keys have slopes of their own, which the key before holds.
TEST_F(Animation, AKeyOverAReducedOneIsSmooth) {
    FbxAnimCurve* curve = SetRotationX({0, 0, 500, 600, 600});
    ASSERT_TRUE(ReduceRotationKeysOnSelectedNode(false, 0.01f, 1));
    ASSERT_TRUE(AddRotationKeyToSelectedNode(TARNWELD_CUBIC, 2, 0, 0, 0, 1));
    // Equal slopes on both sides mean that the curve has no corner here. Index 2 is the key at
    // second 2 as long as the reduction keeps the two before it.
    EXPECT_NEAR(curve->KeyGetLeftDerivative(2), curve->KeyGetRightDerivative(2), 1e-4);
}

// The motion goes on behind a cleaned clip, but neither past the next pose nor back from it.
TEST_F(Animation, AKeyBehindACleanedClipIsReachedSmoothly) {
    // The clip rises by 2 a second up to 4 at second 2, and the pose follows at second 3. The
    // expected slope is the clip's own 2, but at most three times the rise to the pose and never
    // negative: 9 leaves it at 2, 4.5 holds it to 3 * 0.5 = 1.5, and 4 and 1 give 0.
    const struct {
        int mInterpolation;
        float mPose, mSlope;
    } cases[] = {{TARNWELD_CUBIC, 9, 2},
                 {TARNWELD_LINEAR, 9, 2},
                 {TARNWELD_CUBIC, 4.5f, 1.5f},
                 {TARNWELD_CUBIC, 4, 0},
                 {TARNWELD_CUBIC, 1, 0}};
    for (const auto& test : cases) {
        ASSERT_TRUE(AddAnimationStack("Clip"));
        for (int i = 0; i < 3; ++i)
            ASSERT_TRUE(AddPositionKeyToSelectedNode(TARNWELD_CUBIC, i, 0, static_cast<float>(2 * i), 0, 1));
        ASSERT_TRUE(ReducePositionKeysOnSelectedNode(false, 0.01f, 1));
        // A pose that is dragged is keyed again and again.
        for (const float pose : {20.0f, test.mPose})
            ASSERT_TRUE(AddPositionKeyToSelectedNode(test.mInterpolation, 3, 0, pose, 0, 1));
        int clips = 0;
        ASSERT_TRUE(GetNumAnimationStacks(&clips));
        // The loop adds a stack of the same name each time, so the curve is taken from the newest
        // one by index.
        FbxAnimCurve* curve = Curve(Node("Hips")->LclTranslation, "Y", clips - 1);
        // The key at second 1 is gone, as it lay on the line from 0 to 4. The pose of 20 has left
        // no key behind.
        EXPECT_EQ(Values(curve), (std::vector<float>{0, 4, test.mPose}));
        EXPECT_NEAR(curve->KeyGetLeftDerivative(1), 2, 1e-4);
        EXPECT_NEAR(curve->KeyGetRightDerivative(1), test.mSlope, 1e-4) << test.mPose;
        // The pose is reached with the slope of the straight way from 4, since a second lies
        // between them.
        EXPECT_NEAR(curve->KeyGetLeftDerivative(2), test.mPose - 4, 1e-4) << test.mPose;
        // Also when another pose already stands behind it.
        ASSERT_TRUE(AddPositionKeyToSelectedNode(TARNWELD_CUBIC, 4, 0, 0, 0, 1));
        // The pose goes back to 4.5, and the slope must be 1.5 again whatever the case had before.
        ASSERT_TRUE(AddPositionKeyToSelectedNode(TARNWELD_CUBIC, 3, 0, 4.5f, 0, 1));
        EXPECT_NEAR(curve->KeyGetRightDerivative(1), 1.5, 1e-4) << test.mPose;
    }
}

TEST_F(Animation, AKeyOverTheEndOfACleanedClipLeavesTheOthersAlone) {
    const float positions[] = {0, 2, 2, 2};
    for (int i = 0; i < 4; ++i)
        ASSERT_TRUE(AddPositionKeyToSelectedNode(TARNWELD_LINEAR, i, 0, positions[i], 0, 1));
    ASSERT_TRUE(ReducePositionKeysOnSelectedNode(false, 0.01f, 1));
    ASSERT_TRUE(AddPositionKeyToSelectedNode(TARNWELD_CUBIC, 3, 0, 5, 0, 1));
    FbxAnimCurve* curve = Curve(Node("Hips")->LclTranslation, "Y");
    EXPECT_EQ(Values(curve), (std::vector<float>{0, 2, 5}));
    // The key at second 2 was reduced away, so the rest from second 1 to 3 depends on its two
    // ends. Lifting the far end to 5 must not tilt the key at second 1, or the curve would dip or
    // rise ahead of it.
    EXPECT_EQ(curve->KeyGetRightDerivative(1), 0);
}

// The cleaned clip has no key beside it.
TEST_F(Animation, AStraightKeyInACleanedClipIsReachedInMotion) {
    for (int i = 0; i < 5; ++i)
        ASSERT_TRUE(AddPositionKeyToSelectedNode(TARNWELD_LINEAR, i, 0, static_cast<float>(2 * i), 0, 1));
    ASSERT_TRUE(ReducePositionKeysOnSelectedNode(false, 0.01f, 1));
    ASSERT_TRUE(AddPositionKeyToSelectedNode(TARNWELD_LINEAR, 3, 0, 6, 0, 1));
    // The curve climbs by 2 a second, so second 2 must still show 4. A new key with a flat slope
    // on its left would bend the way to it.
    EXPECT_NEAR(Curve(Node("Hips")->LclTranslation, "Y")->Evaluate(Seconds(2)), 4, 1e-4);
}

// The clip's first key sets out in motion, which must not reach back to the pose.
TEST_F(Animation, APoseInFrontOfACleanedClipIsKeptUntilTheClipBegins) {
    for (int i = 1; i < 4; ++i)
        ASSERT_TRUE(AddPositionKeyToSelectedNode(TARNWELD_LINEAR, i, 0, static_cast<float>(2 * i), 0, 1));
    ASSERT_TRUE(ReducePositionKeysOnSelectedNode(false, 0.01f, 1));
    // The pose is keyed twice with different interpolations, and the later key must not keep
    // anything of the straight one at 7.
    ASSERT_TRUE(AddPositionKeyToSelectedNode(TARNWELD_LINEAR, 0, 0, 7, 0, 1));
    ASSERT_TRUE(AddPositionKeyToSelectedNode(TARNWELD_CUBIC, 0, 0, 2, 0, 1));
    FbxAnimCurve* curve = Curve(Node("Hips")->LclTranslation, "Y");
    // Both the pose and the clip's first key stand at 2, so the curve between them must be flat.
    // If the clip's slope of 2 reached back, it would sag to 1.75 halfway.
    EXPECT_NEAR(curve->Evaluate(Seconds(0.5)), 2, 1e-4);
    EXPECT_NEAR(curve->Evaluate(Seconds(1.5)), 3, 1e-4);
}

// Turns the joint about the axis that is applied last, and past 0, where a key alone gets other angles.
void KeyTurn(int second, int drag = 0) {
    // Half the angle in radians, as a quaternion needs it: 20 degrees at second 0, none at second
    // 5 and -20 at second 10. A drag of 360 gives the same pose again, but with the signs of the
    // quaternion turned round.
    const double half = (20 - 4 * second + drag) * M_PI / 360;
    ASSERT_TRUE(AddRotationKeyToSelectedNode(TARNWELD_LINEAR, second, 0, 0, float(std::sin(half)),
                                             float(std::cos(half))));
}

TEST_F(Animation, ARotationKeyedInOrBehindACleanedClipGoesOnWithIt) {
    for (const bool isUnrolled : {true, false}) {
        for (const bool constantKeysOnly : {true, false}) {
            ASSERT_TRUE(AddAnimationStack("Clip"));
            for (int i = 0; i <= 10; ++i)
                KeyTurn(i);
            ASSERT_TRUE(!isUnrolled || ApplyRotationUnrollFilterOnSelectedNode());
            ASSERT_TRUE(ReduceRotationKeysOnSelectedNode(constantKeysOnly, 0.01f, 1));
            int clips = 0;
            ASSERT_TRUE(GetNumAnimationStacks(&clips));
            FbxAnimCurve* x = Curve(Node("Hips")->LclRotation, "X", clips - 1);
            FbxAnimCurve* z = Curve(Node("Hips")->LclRotation, "Z", clips - 1);
            // Without the filter, the cleaned curve may show other angles for the same pose, so
            // the test takes what it shows at second 6 and expects the new key to land there, not
            // on a fixed number.
            const float jumped = x->Evaluate(Seconds(6));
            KeyTurn(6);
            EXPECT_NEAR(x->Evaluate(Seconds(6)), jumped, 1e-3) << isUnrolled << constantKeysOnly;
            if (!isUnrolled) continue;
            // One key inside the clip, one on its last key and one two seconds behind it.
            for (const int second : {8, 10, 12}) {
                // A pose that is dragged once round must not wind the joint up.
                for (int drag = 0; drag <= 360; drag += 60)
                    KeyTurn(second, drag);
                EXPECT_NEAR(x->Evaluate(Seconds(second)), 0, 1e-3) << second << constantKeysOnly;
                // Z is mirrored, so second 8 expects 4 * 8 - 20 = 12 degrees. A joint wound up by
                // the drag would stand at 372.
                EXPECT_NEAR(z->Evaluate(Seconds(second)), 4 * second - 20, 1e-3) << second;
            }
        }
    }
}

// As for a loop: no key shows the cleaning any more.
TEST_F(Animation, ACleanedRotationIsKnownWhenBothItsEndsWereKeyedAgain) {
    for (int i = 0; i <= 10; ++i)
        KeyTurn(i);
    ASSERT_TRUE(ApplyRotationUnrollFilterOnSelectedNode());
    ASSERT_TRUE(ReduceRotationKeysOnSelectedNode(false, 0.01f, 1));
    // The order matters: both ends are replaced first, so when second 8 is keyed between them, no
    // key from the reduction is left to go by.
    for (const int second : {0, 10, 8})
        KeyTurn(second);
    EXPECT_NEAR(Curve(Node("Hips")->LclRotation, "X")->Evaluate(Seconds(8)), 0, 1e-3);
}

TEST_F(Animation, PositionKeysLeaveOutTheScalingPivot) {
    Node("Hips")->SetScalingPivot(FbxNode::eSourcePivot, FbxVector4(1, 0, 0));
    ASSERT_TRUE(AddPositionKeyToSelectedNode(0, 0.0, 2, 0, 0, 1));
    // Mirroring turns 2 into -2, and the pivot's 1 is taken off that.
    EXPECT_EQ(Values(Curve(Node("Hips")->LclTranslation, "X")), std::vector<float>{-3});
}

TEST_F(Animation, RotationKeysLeaveOutWhatPreRotationAdds) {
    FbxNode* hips = Node("Hips");
    hips->SetPreRotation(FbxNode::eSourcePivot, FbxVector4(0, 0, 90));
    ASSERT_TRUE(AddRotationKeyToSelectedNode(0, 0.0, 0, 0, 0, 1));
    // The pre-rotation doesn't count until the rotation is switched active, so the same key is set
    // again after that.
    EXPECT_NEAR(Curve(hips->LclRotation, "Z")->KeyGetValue(0), 0, 1e-4);
    hips->SetRotationActive(true);
    ASSERT_TRUE(AddRotationKeyToSelectedNode(0, 0.0, 0, 0, 0, 1));
    // Undoing the pre-rotation takes -90 about Z, and X 180, Y 180, Z 90 is the same orientation
    // in XYZ order. X may come out as 180 or -180, hence the absolute value below.
    EXPECT_NEAR(Curve(hips->LclRotation, "Z")->KeyGetValue(0), 90, 1e-4);
    EXPECT_NEAR(std::abs(Curve(hips->LclRotation, "X")->KeyGetValue(0)), 180, 1e-4);
}

TEST_F(Animation, RefusesTimesAndValuesThatNoFileHolds) {
    const float infinity = std::numeric_limits<float>::infinity();
    const double nan = std::numeric_limits<double>::quiet_NaN();
    // Times are kept as 64-bit ticks, which end at about 9.22e18. 6.6e10 seconds would be 9.31e18
    // ticks, while the 6.5e10 at the end of this test make 9.17e18 and fit.
    for (const double seconds : {nan, double(infinity), -double(infinity), 6.6e10, -1e300}) {
        EXPECT_FALSE(AddPositionKeyToSelectedNode(0, seconds, 1, 2, 3, 1));
        EXPECT_FALSE(AddRotationKeyToSelectedNode(0, seconds, 0, 0, 0, 1));
        EXPECT_FALSE(AddScaleKeyToSelectedNode(0, seconds, 1, 1, 1));
        EXPECT_EQ(LastError(), "Time is out of range.") << seconds;
    }
    const float badNumber = static_cast<float>(nan);
    EXPECT_FALSE(AddPositionKeyToSelectedNode(0, 0, 1, 2, badNumber, 1));
    // The numbers are finite, but dividing by this tiny scale gives about 1e40, more than a float
    // holds. The check must therefore look at the result.
    EXPECT_FALSE(AddPositionKeyToSelectedNode(0, 0, 1, 2, 3, 1e-40f));
    EXPECT_FALSE(AddRotationKeyToSelectedNode(0, 0, badNumber, 0, 0, 1));
    EXPECT_FALSE(AddScaleKeyToSelectedNode(0, 0, 1, infinity, 1));
    EXPECT_EQ(LastError(), "Value is not finite.");
    // A refused key must not leave empty curves, so times and values are checked before curves are
    // made.
    EXPECT_EQ(Scene()->GetSrcObjectCount<FbxAnimCurve>(), 0);
    ASSERT_TRUE(AddPositionKeyToSelectedNode(0, 6.5e10, 1, 2, 3, 1));
}

// A curve as a damaged file gives it: further between its keys than a time reaches.
TEST_F(Animation, ReductionStaysOnTheCurve) {
    FbxNode* hips = Node("Hips");
    FbxAnimCurve* curve = hips->LclTranslation.GetCurve(Layer(), hips->LclTranslation.GetName(), "X", true);
    for (const std::int64_t ticks : {std::numeric_limits<std::int64_t>::min(), std::int64_t{1} << 62})
        curve->KeySetValue(curve->KeyAdd(FbxTime(ticks)), 1.0f);
    // The keys are three times 2^62 ticks apart, which overflows a 64-bit difference. Time 0 lies
    // two of those three parts behind the first key, so the place is about 0.667.
    const double place = curve->KeyFind(FbxTime(0));
    EXPECT_GT(place, 0.6);
    EXPECT_LT(place, 0.7);
    EXPECT_TRUE(ReducePositionKeysOnSelectedNode(false, 0.01f, 1));
    EXPECT_LE(curve->KeyGetCount(), 2);
}

// Imported nodes have an order, pre- and post-rotation that the scene passes over while they are switched
// off.
TEST_F(Animation, RotationsComeBackWhateverIsSwitchedOff) {
    FbxNode* hips = Node("Hips");
    const float half = std::sqrt(0.5f);
    // Each has length 1, so its product with an equal rotation is 1.
    const float quaternions[][4] = {{half, 0, half, 0}, {0.5f, 0.5f, -0.5f, 0.5f}, {0, 0.6f, 0, 0.8f}};
    // The absolute value is taken because a quaternion and its negative are the same rotation. 1
    // means that the node is turned as the host asked.
    const auto sameness = [&](const float(&q)[4]) {
        const FbxQuaternion turned =
            hips->EvaluateLocalTransform(FbxTime(0), FbxNode::eSourcePivot, false, true).GetQ();
        // The host's system is mirrored along X.
        return std::abs(turned[0] * q[0] - turned[1] * q[1] - turned[2] * q[2] + turned[3] * q[3]);
    };
    for (const bool isActive : {false, true}) {
        for (const bool forLimitsOnly : {false, true}) {
            hips->SetRotationActive(isActive);
            hips->SetUseRotationSpaceForLimitOnly(FbxNode::eSourcePivot, forLimitsOnly);
            hips->SetRotationOrder(FbxNode::eSourcePivot, FbxEuler::eEulerZXY);
            const bool isApplied = isActive && !forLimitsOnly;
            hips->SetPreRotation(FbxNode::eSourcePivot, FbxVector4());
            for (const auto& q : quaternions) {
                ASSERT_TRUE(SetSelectedNodeRotation(q[0], q[1], q[2], q[3]));
                EXPECT_NEAR(sameness(q), 1.0, 1e-5) << isActive << forLimitsOnly;
            }
            // While it is switched off, a pre-rotation must change nothing, neither in the keys
            // nor in what the scene shows.
            if (!isApplied) hips->SetPreRotation(FbxNode::eSourcePivot, FbxVector4(30, 40, 50));
            for (const auto& q : quaternions) {
                ASSERT_TRUE(AddRotationKeyToSelectedNode(0, 0.0, q[0], q[1], q[2], q[3]));
                // The unrolling may choose other angles, but the orientation has to stay.
                ASSERT_TRUE(ApplyRotationUnrollFilterOnSelectedNode());
                EXPECT_NEAR(sameness(q), 1.0, 1e-5) << isActive << forLimitsOnly;
            }
            bool removed = false;
            // A key left at second 0 would cover the rotation that the next round sets directly on
            // the node, so the stack is replaced.
            ASSERT_TRUE(RemoveAnimationStack(&removed, "Walk") && AddAnimationStack("Walk"));
        }
    }
}

TEST_F(Animation, EulerContinuityTakesOutWholeTurns) {
    FbxAnimCurve* curve = SetRotationX({350, 10, 370, -20});
    ASSERT_TRUE(EnsureEulerContinuityOnSelectedNode());
    // Each key moves by whole turns to be nearest to the one before it: 10 becomes 370 after 350,
    // and -20 becomes 340 after 370.
    EXPECT_EQ(Values(curve), (std::vector<float>{350, 370, 370, 340}));
    // The helper adds to the same curve, so the old keys have to go first.
    curve->KeyClear();
    SetRotationX({0, 190, 10, 180, 0});
    ASSERT_TRUE(EnsureEulerContinuityOnSelectedNode());
    // A step of exactly 180 up is turned, too: 190 becomes -170, then 10 would be 180 above that
    // and becomes -350. 180 becomes -180, and the last 0 becomes -360 for the same reason.
    EXPECT_EQ(Values(curve), (std::vector<float>{0, -170, -350, -180, -360}));
}

// Files list no take for a clip of that name.
TEST_F(Animation, AClipCalledDefaultCanBeUnrolledAfterALoad) {
    ASSERT_TRUE(AddAnimationStack("Default"));
    fbxsdk::TempFolder folder;
    const std::string path = folder / "clip.fbx";
    // These are half angles: the joint stands at 170 and then at -170 degrees, 20 apart by the
    // short way.
    for (const auto& [second, half] : {std::pair(0, 85), std::pair(1, -85)}) {
        const double angle = half * 3.14159265358979 / 180;
        ASSERT_TRUE(AddRotationKeyToSelectedNode(TARNWELD_LINEAR, second, float(std::sin(angle)), 0, 0,
                                                 float(std::cos(angle))));
    }
    bool removed = false;
    // With Walk gone, Default is the one stack in the file and the one that Layer finds at index 0
    // after the load.
    ASSERT_TRUE(RemoveAnimationStack(&removed, "Walk"));
    ASSERT_TRUE(ExportToFile(path.c_str(), true, 13) && ImportFromFile(path.c_str()));
    FbxNode* hips = Node("Hips");
    ASSERT_TRUE(FbxAnimCurveFilterUnroll().Apply(*hips->LclRotation.GetCurveNode(Layer())));
    // -170 plus a whole turn: the filter goes on from 170 across 180 and not back through 0.
    EXPECT_NEAR(Curve(hips->LclRotation, "X")->KeyGetValue(1), 190, 1e-3);
}

// The keys turn by 40 degrees each about one axis, under an order where unrolling as XYZ would break them.
TEST_F(Animation, UnrollKeepsTheOrientationOfEveryKey) {
    FbxNode* hips = Node("Hips");
    hips->SetRotationActive(true);
    hips->SetRotationOrder(FbxNode::eSourcePivot, FbxEuler::eEulerZXY);
    const auto orientation = [&](int second) {
        return hips->EvaluateLocalTransform(Seconds(second), FbxNode::eSourcePivot, false, true).GetQ();
    };
    std::vector<FbxQuaternion> before;
    for (int i = 0; i < 12; ++i) {
        const double half = i * 20.0 * M_PI / 180;
        // The axis is (1, 1, 1), so its three parts are equal, and the root of 3 brings it to
        // length 1.
        const float s = static_cast<float>(std::sin(half) / std::sqrt(3.0));
        ASSERT_TRUE(AddRotationKeyToSelectedNode(1, i, s, s, s, static_cast<float>(std::cos(half))));
    }
    // The orientations are read once the keys are set and before the filter runs, so the
    // comparison shows the filter's effect alone.
    for (int i = 0; i < 12; ++i)
        before.push_back(orientation(i));
    ASSERT_TRUE(ApplyRotationUnrollFilterOnSelectedNode());
    for (int i = 0; i < 12; ++i) {
        const FbxQuaternion after = orientation(i);
        double sameness = 0.0;
        for (int part = 0; part < 4; ++part)
            sameness += after[part] * before[i][part];
        EXPECT_NEAR(std::abs(sameness), 1.0, 1e-5) << "key " << i;
    }
}

TEST_F(Animation, ReductionDividesItsToleranceByTheScale) {
    // A quarter of a degree is half the angle, so the joint bends by 0.5 degrees. At this size the
    // sine is practically the angle itself.
    const float half = static_cast<float>(0.25 * M_PI / 180);
    for (int i = 0; i < 3; ++i) {
        // Position, rotation and scale get the same bump of 0.5 in the middle key, so one pair of
        // tolerances serves for the three.
        const float bend = i == 1 ? 0.5f : 0.0f;
        ASSERT_TRUE(AddPositionKeyToSelectedNode(1, i, 0, bend, 0, 1));
        ASSERT_TRUE(AddRotationKeyToSelectedNode(1, i, i == 1 ? half : 0, 0, 0, 1));
        ASSERT_TRUE(AddScaleKeyToSelectedNode(1, i, 1, 1 + bend, 1));
    }
    FbxNode* hips = Node("Hips");
    const struct {
        bool (*reduce)(bool, float, float);
        FbxAnimCurve* curve;
    } rows[] = {{ReducePositionKeysOnSelectedNode, Curve(hips->LclTranslation, "Y")},
                {ReduceRotationKeysOnSelectedNode, Curve(hips->LclRotation, "X")},
                {ReduceScaleKeysOnSelectedNode, Curve(hips->LclScaling, "Y")}};
    for (const auto& [reduce, curve] : rows) {
        // 1 / 10 is 0.1, less than the bump of 0.5, so the middle key stays. With scale 1 the
        // tolerance is 1 and the key goes.
        ASSERT_TRUE(reduce(false, 1, 10));
        EXPECT_EQ(curve->KeyGetCount(), 3);
        ASSERT_TRUE(reduce(false, 1, 1));
        EXPECT_EQ(curve->KeyGetCount(), 2);
    }
}

TEST_F(Animation, ReductionStopsAtACurveItCannotReduce) {
    // A node without curves has nothing to reduce, and that is no failure.
    EXPECT_TRUE(ReducePositionKeysOnSelectedNode(false, 0.01f, 1));
    for (int i = 0; i < 10; ++i)
        ASSERT_TRUE(AddScaleKeyToSelectedNode(1, i, i, 1, 1));
    ASSERT_TRUE(ReduceScaleKeysOnSelectedNode(true, 0.01f, 0));
    FbxNode* hips = Node("Hips");
    // Reduction of constant keys leaves the ramp from 0 to 9 alone and takes the level Y down to
    // its two ends.
    EXPECT_EQ(Curve(hips->LclScaling, "X")->KeyGetCount(), 10);
    EXPECT_EQ(Curve(hips->LclScaling, "Y")->KeyGetCount(), 2);
    ASSERT_TRUE(ReduceScaleKeysOnSelectedNode(false, 0.01f, 0));
    EXPECT_LT(Curve(hips->LclScaling, "X")->KeyGetCount(), 10);
    // Taking the first key away leaves Z with too few keys to reduce. Unlike a missing curve, that
    // must be reported.
    Curve(hips->LclScaling, "Z")->KeyRemove(0, 0);
    EXPECT_FALSE(ReduceScaleKeysOnSelectedNode(false, 0.01f, 0));
    EXPECT_EQ(LastError(), "Key reduction failed");
}

}  // namespace
