/*
 * Covers the way from a property to its animation: a curve node connected to the property and to a
 * layer, curves on the channels of that node, and an evaluator that turns them into a value. Each
 * test starts with a node, a stack and a layer but no curve nodes. Most of the checks concern when
 * something is made, and that a lookup or a refused request leaves the scene as it was.
 */
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

class FbxPropertyAnimTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        mNode = NewNode("node");
        mStack = FbxAnimStack::Create(mScene, "Take");
        // This is the first layer of the first stack, so lookups that name no layer or no stack
        // end here.
        mLayer = FbxAnimLayer::Create(mStack, "Base");
    }

    FbxNode* mNode = nullptr;
    FbxAnimStack* mStack = nullptr;
    FbxAnimLayer* mLayer = nullptr;
};

TEST_F(FbxPropertyAnimTest, CurveNodesAreMadeOnDemand) {
    FbxProperty& property = mNode->LclTranslation;
    // Without the second argument the lookup only searches.
    EXPECT_EQ(property.GetCurveNode(mLayer), nullptr);
    FbxAnimCurveNode* curveNode = property.GetCurveNode(mLayer, true);
    ASSERT_NE(curveNode, nullptr);
    EXPECT_TRUE(property.GetFlag(FbxPropertyFlags::eAnimated));
    // A new curve node has two connections, one to the property it animates and one to the layer
    // it belongs to. Both are needed to find it by property and layer.
    EXPECT_TRUE(property.IsConnectedSrcObject(curveNode));
    EXPECT_TRUE(mLayer->RootProperty.IsConnectedSrcObject(curveNode));
    // The first layer of the current, the given or the first stack.
    EXPECT_EQ(property.GetCurveNode(), curveNode);
    EXPECT_EQ(property.GetCurveNode(mStack), curveNode);
    // The cast chooses the overload for stacks, as a bare nullptr would fit the one for layers as
    // well.
    EXPECT_EQ(property.GetCurveNode(static_cast<FbxAnimStack*>(nullptr)), curveNode);
    // Without keys it isn't animated yet.
    EXPECT_FALSE(property.IsAnimated());
}

TEST_F(FbxPropertyAnimTest, NothingIsMadeWhereNothingCanBeAnimated) {
    // RotationActive can't be animated, so even a request to create gives null, and the layer's
    // missing sources show that no stray curve node was left.
    EXPECT_EQ(mNode->RotationActive.GetCurveNode(mLayer, true), nullptr);
    EXPECT_EQ(mLayer->RootProperty.GetSrcObjectCount(), 0);
    EXPECT_EQ(mNode->LclTranslation.GetCurveNode(static_cast<FbxAnimLayer*>(nullptr), true), nullptr);
    // A node made in the manager has no scene, and so no current stack in which a curve node could
    // be made.
    FbxNode* outside = FbxNode::Create(mManager, "outside");
    EXPECT_EQ(outside->LclTranslation.GetCurveNode(true), nullptr);
    EXPECT_EQ(FbxProperty().GetCurveNode(mLayer, true), nullptr);
    EXPECT_EQ(FbxProperty().GetAnimationEvaluator(), nullptr);
}

TEST_F(FbxPropertyAnimTest, CurvesAreFoundByChannel) {
    FbxProperty& property = mNode->LclTranslation;
    // The curve node answers to the name of its property here; the tests below reach it as "T".
    const FbxString name = property.GetName();
    EXPECT_EQ(property.GetCurve(mLayer, name, "X", false), nullptr);
    FbxAnimCurve* curve = property.GetCurve(mLayer, name, "X", true);
    ASSERT_NE(curve, nullptr);
    EXPECT_EQ(property.GetCurve(mLayer, name, "X", false), curve);
    // Neither an unknown channel nor an empty name is replaced by a guess, even when creating is
    // allowed.
    EXPECT_EQ(property.GetCurve(mLayer, name, "Q", true), nullptr);
    EXPECT_EQ(property.GetCurve(mLayer, "", "X", true), nullptr);

    curve->KeySetValue(curve->KeyAdd(FbxTime()), 5.0f);
    EXPECT_TRUE(property.IsAnimated());
    EXPECT_TRUE(property.IsAnimated(mLayer));
    EXPECT_EQ(mNode->LclTranslation.EvaluateValue(FbxTime())[0], 5.0);
    // A curve with a single key has that key's value at other times too, so 5 is expected away
    // from time zero as well.
    EXPECT_EQ(property.EvaluateValue<FbxDouble3>(FbxTime(7), true)[0], 5.0);
}

TEST_F(FbxPropertyAnimTest, WrongNamesOfCurvesLeaveNothingBehind) {
    FbxProperty& property = mNode->LclTranslation;
    // The first pair fails on the name of the curve node, the second only on the channel. By then
    // a curve node may have been made for the request, so it has to be taken back and the animated
    // flag with it.
    for (const auto& [name, channel] : {std::pair("Position", "X"), std::pair("T", "Q")}) {
        EXPECT_EQ(property.GetCurve(mLayer, name, channel, true), nullptr);
        EXPECT_EQ(property.GetCurveNode(mLayer), nullptr) << name << channel;
        EXPECT_FALSE(property.GetFlag(FbxPropertyFlags::eAnimated));
    }
    // A curve node that was there stays.
    FbxAnimCurveNode* curveNode = property.GetCurveNode(mLayer, true);
    EXPECT_EQ(property.GetCurve(mLayer, "T", "Q", true), nullptr);
    EXPECT_EQ(property.GetCurveNode(mLayer), curveNode);
    // The failed request may undo only what it made itself, so the flag stays with the older curve
    // node.
    EXPECT_TRUE(property.GetFlag(FbxPropertyFlags::eAnimated));
}

TEST_F(FbxPropertyAnimTest, ASetValueReachesTheChannelsWithoutKeys) {
    const FbxTime start;
    // Puts one key of 7 on X, which leaves Y and Z as the channels without keys.
    const auto animateX = [&](FbxAnimLayer* layer) {
        FbxAnimCurve* curve = mNode->LclTranslation.GetCurve(layer, "T", "X", true);
        curve->KeySetValue(curve->KeyAdd(start), 7.0f);
        return curve;
    };
    FbxAnimCurve* curve = animateX(mLayer);
    FbxAnimLayer* otherLayer = NewLayer("Other");
    animateX(otherLayer);
    // Another node has the same animation.
    FbxNode* twin = NewNode("twin");
    // Both nodes now share one curve node, so a value set on one could leak into the other.
    twin->LclTranslation.ConnectSrcObject(mNode->LclTranslation.GetCurveNode(mLayer));

    mNode->LclTranslation = FbxDouble3(1, 5, 0);
    // X has a key and stays 7, while Y takes the 5 that was set. The twin keeps 0 for Y although
    // it began with the same curve node.
    EXPECT_EQ(mNode->LclTranslation.EvaluateValue(start, true), FbxDouble3(7, 5, 0));
    EXPECT_EQ(twin->LclTranslation.EvaluateValue(start, true), FbxDouble3(7, 0, 0));
    // The set value goes to the first layer only; the channels of the other layer are left alone.
    EXPECT_EQ(mNode->LclTranslation.GetCurveNode(otherLayer)->GetChannel("Y").Get<double>(), 0.0);
    // The value that the class has, which the property needn't store.
    mNode->LclTranslation = FbxDouble3(0, 0, 0);
    // Y has to fall from 5 back to 0. It would stay at 5 if setting the default skipped the
    // channels.
    EXPECT_EQ(mNode->LclTranslation.EvaluateValue(start, true), FbxDouble3(7, 0, 0));

    // Looked up afresh: after the sets above the node need not use the same curve node as its twin
    // any more, so the curve from before may not be the node's.
    curve = mNode->LclTranslation.GetCurve(mLayer, "T", "X", false);
    curve->KeyClear();
    mNode->LclTranslation = FbxDouble3(1, 2, 3);
    // With its key gone X follows the set value again and gives 1 rather than 7.
    EXPECT_EQ(mNode->LclTranslation.EvaluateValue(start, true), FbxDouble3(1, 2, 3));
}

// The current clip is the first one only as long as nobody has asked for it.
TEST_F(FbxPropertyAnimTest, AValueThatIsNotAnimatedLeavesTheCurrentClipOpen) {
    // The property gets a source that is no curve node, so having a source must not be taken for
    // being animated.
    mNode->LclTranslation.ConnectSrcObject(NewNode("reference"));
    // If this set asked for the current stack, the choice would be settled on "Take" and the name
    // given below would come too late.
    mNode->LclTranslation = FbxDouble3(1, 2, 3);
    FbxAnimStack* second = FbxAnimStack::Create(mScene, "Second");
    mScene->ActiveAnimStackName = FbxString("Second");
    EXPECT_EQ(mScene->GetCurrentAnimationStack(), second);
}

TEST_F(FbxPropertyAnimTest, ObjectsOutsideScenesHaveTheManagersEvaluator) {
    FbxNode* outside = FbxNode::Create(mManager, "outside");
    outside->LclTranslation = FbxDouble3(1, 2, 3);
    // Without a scene to supply an evaluator the manager's default one is used, and with no
    // animation it gives the value as set.
    EXPECT_EQ(outside->LclTranslation.GetAnimationEvaluator(), mManager->GetDefaultAnimationEvaluator());
    EXPECT_EQ(outside->LclTranslation.EvaluateValue(FbxTime()), FbxDouble3(1, 2, 3));
}

}  // namespace
}  // namespace fbxsdk
