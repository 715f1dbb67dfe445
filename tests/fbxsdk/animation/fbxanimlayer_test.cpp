// Layers, their curve nodes and the curves on the channels.
#include "fbxsdk/animation/fbxanimlayer.h"

#include <cmath>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/support/managertest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {
namespace {

// Checks animation layers, the curve nodes they hold for animated properties, and the curves on
// the channels of those nodes. Each test starts from a fresh scene with one stack, one layer in it
// and one node. The first tests work on the layer itself; the fixture further down adds a curve
// node for a translation and goes on to channels, evaluation, interpolation and lookups. The stack
// isn't made current here, so a test that evaluates through the node has to do that first.
class FbxAnimLayerTest : public ManagerTest {
protected:
    void SetUp() override {
        ManagerTest::SetUp();
        mScene = NewScene();
        mStack = FbxAnimStack::Create(mScene, "take");
        mLayer = FbxAnimLayer::Create(mScene, "base");
        mStack->AddMember(mLayer);
        mNode = FbxNode::Create(mScene, "bone");
    }

    FbxScene* mScene = nullptr;
    FbxAnimStack* mStack = nullptr;
    FbxAnimLayer* mLayer = nullptr;
    FbxNode* mNode = nullptr;
};

// Weight, color, blend mode and bypass are moved off their defaults first, so a Reset that skipped
// one of them would show.
TEST_F(FbxAnimLayerTest, ResetGivesTheDefaults) {
    EXPECT_EQ(mLayer->Weight.Get(), 100.0);
    mLayer->Weight.Set(5);
    mLayer->Color.Set(FbxDouble3(1, 1, 1));
    mLayer->BlendMode.Set(FbxAnimLayer::eBlendOverride);
    mLayer->SetBlendModeBypass(eFbxInt, true);
    mLayer->Reset();
    EXPECT_EQ(mLayer->Weight.Get(), 100.0);
    EXPECT_EQ(mLayer->Color.Get(), FbxDouble3(0.8, 0.8, 0.8));
    EXPECT_EQ(mLayer->BlendMode.Get(), FbxAnimLayer::eBlendAdditive);
    EXPECT_FALSE(mLayer->GetBlendModeBypass(eFbxInt));
}

// The bypass is a mask with one bit for a value type, at the position of the type's number. Type
// 14 alone gives 1u << 14, and the number 25, past the known types, leaves the mask as it was.
TEST_F(FbxAnimLayerTest, BypassesByValueType) {
    const auto isBypassed = [&](int type) { return mLayer->GetBlendModeBypass(static_cast<EFbxType>(type)); };
    mLayer->SetBlendModeBypass(eFbxDouble3, true);
    EXPECT_TRUE(isBypassed(14));
    EXPECT_FALSE(isBypassed(13));
    mLayer->SetBlendModeBypass(static_cast<EFbxType>(25), true);
    EXPECT_EQ(mLayer->BlendModeBypass.Get(), 1u << 14);
    // The type count stands for the whole set: bits 1 to 23 go on at once, and off again below.
    // The loop runs from -1 to 25 to ask for numbers outside that range too, among them 0.
    mLayer->SetBlendModeBypass(eFbxTypeCount, true);
    for (int type = -1; type < 26; ++type) {
        EXPECT_EQ(isBypassed(type), type >= 1 && type <= 23) << type;
    }
    mLayer->SetBlendModeBypass(eFbxTypeCount, false);
    EXPECT_EQ(mLayer->BlendModeBypass.Get(), 0u);
}

// CreateCurveNode ties the new node to both sides: it becomes a member of the layer and a source
// of the property, which is then flagged as animated. The channels take the property's value at
// creation, so the rotation has to be set first; channel 1 then holds 20.
TEST_F(FbxAnimLayerTest, MakesAPropertyAnimated) {
    mNode->LclRotation.Set(FbxDouble3(10, 20, 30));
    FbxAnimCurveNode* node = mLayer->CreateCurveNode(mNode->LclRotation);
    ASSERT_NE(node, nullptr);
    EXPECT_STREQ(node->GetName(), "R");
    EXPECT_TRUE(mLayer->IsMember(node));
    EXPECT_TRUE(mNode->LclRotation.IsConnectedSrcObject(node));
    EXPECT_TRUE(mNode->LclRotation.GetFlag(FbxPropertyFlags::eAnimated));
    EXPECT_EQ(node->GetChannelsCount(), 3);
    EXPECT_EQ(node->GetChannel(1).Get<double>(), 20.0);
    EXPECT_EQ(mNode->LclRotation.GetCurveNode(mLayer), node);

    // This property was not marked as animatable, so the layer refuses it with null. A layer made
    // in the manager instead of a scene refuses even an animatable property.
    FbxProperty fixed = FbxProperty::Create(mNode, FbxDoubleDT, "fixed");
    EXPECT_EQ(mLayer->CreateCurveNode(fixed), nullptr);
    FbxAnimLayer* outside = FbxAnimLayer::Create(mManager, "outside");
    EXPECT_EQ(outside->CreateCurveNode(mNode->LclRotation), nullptr);
}

// mChannels serves both as the property's name and as the expected channel names.
// CreateTypedCurveNode needs neither a layer nor the animatable mark, so bare properties will do
// here.
TEST_F(FbxAnimLayerTest, ChannelsAreNamedByTheValueType) {
    const struct {
        const FbxDataType& mDataType;
        const char* mChannels;
    } cases[] = {{FbxDouble2DT, "XY"},
                 {FbxColor3DT, "XYZ"},
                 {FbxColor4DT, "XYZW"},
                 {FbxDouble4x4DT, "0123456789ABCDEF"}};
    for (const auto& test : cases) {
        FbxProperty property = FbxProperty::Create(mNode, test.mDataType, test.mChannels);
        const FbxAnimCurveNode* node = FbxAnimCurveNode::CreateTypedCurveNode(property, mScene);
        FbxString names;
        for (int i = 0; i < node->GetChannelsCount(); ++i) {
            names += node->GetChannelName(i);
        }
        EXPECT_STREQ(names, test.mChannels);
    }
    FbxProperty visible = FbxProperty::Create(mNode, FbxBoolDT, "visible");
    visible.Set(true);
    const FbxAnimCurveNode* node = FbxAnimCurveNode::CreateTypedCurveNode(visible, mScene);
    EXPECT_STREQ(node->GetName(), "visible");
    EXPECT_STREQ(node->GetChannelName(0), "visible");
    EXPECT_EQ(node->GetChannel(0).GetPropertyDataType(), FbxBoolDT);
    EXPECT_TRUE(node->GetChannel(0).Get<bool>());
}

class FbxAnimCurveNodeTest : public FbxAnimLayerTest {
protected:
    void SetUp() override {
        FbxAnimLayerTest::SetUp();
        mNode->LclTranslation.Set(FbxDouble3(1, 2, 3));
        mCurveNode = mLayer->CreateCurveNode(mNode->LclTranslation);
        ASSERT_NE(mCurveNode, nullptr);
    }

    // Puts a further curve on the channel at every call, with two keys whose values equal their
    // times in seconds: Curve(0, 0, 4) runs from 0 at 0 s to 4 at 4 s. A test can thus read the
    // expected value off the time.
    FbxAnimCurve* Curve(int channel, double from, double to, FbxAnimCurveNode* node = nullptr) {
        if (!node) node = mCurveNode;
        FbxAnimCurve* curve = node->CreateCurve(node->GetName(), channel);
        curve->KeyAdd(Seconds(from), FbxAnimCurveKey(Seconds(from), float(from)));
        curve->KeyAdd(Seconds(to), FbxAnimCurveKey(Seconds(to), float(to)));
        return curve;
    }

    FbxAnimCurveNode* mCurveNode = nullptr;
};

// Names are matched with their case. An empty or null name gives index 0, but the lookups of the
// channel itself differ: null gives the first channel, an empty name an invalid property.
TEST_F(FbxAnimCurveNodeTest, FindsChannels) {
    const std::pair<const char*, int> indices[] = {{"Y", 1}, {"W", -1}, {"y", -1}, {"", 0}, {nullptr, 0}};
    for (const auto& [name, index] : indices) {
        EXPECT_EQ(mCurveNode->GetChannelIndex(name), index);
    }
    EXPECT_EQ(mCurveNode->GetChannel(nullptr), mCurveNode->GetChannel(0));
    EXPECT_FALSE(mCurveNode->GetChannel("").IsValid());
    EXPECT_FALSE(mCurveNode->GetChannel(3).IsValid());
    EXPECT_FALSE(mCurveNode->GetChannel(-1).IsValid());
    EXPECT_STREQ(mCurveNode->GetChannelName(9), "");
}

// A curve without keys evaluates to its own static value, which CreateCurve takes from the
// channel, here the 2 of Y. An unknown channel, an unknown curve node name and an empty name give
// null.
TEST_F(FbxAnimCurveNodeTest, CurvesStartFromTheStaticValue) {
    FbxAnimCurve* curve = mCurveNode->CreateCurve("T", "Y");
    ASSERT_NE(curve, nullptr);
    EXPECT_EQ(curve->GetKFCurve()->GetValue(), 2.0f);
    EXPECT_EQ(curve->Evaluate(Seconds(1)), 2.0f);
    EXPECT_EQ(mCurveNode->GetCurve(1), curve);
    EXPECT_EQ(mCurveNode->GetCurve(1, 0, "Lcl Translation"), curve);
    EXPECT_EQ(mCurveNode->GetCurveCount(0), 0);
    EXPECT_EQ(mCurveNode->CreateCurve("T", "W"), nullptr);
    EXPECT_EQ(mCurveNode->CreateCurve("nobody", "X"), nullptr);
    EXPECT_EQ(mCurveNode->CreateCurve("", 0), nullptr);
    // The curve speaks for its channel.
    curve->SetValue(7);
    EXPECT_EQ(mCurveNode->GetChannel(1).Get<double>(), 7.0);
}

// New curves go to the end of the channel's list, so a comes before b; the true passed for the
// third puts it before both. Since a and b have equal keys, only the pointers tell them apart.
TEST_F(FbxAnimCurveNodeTest, ConnectsInFront) {
    FbxAnimCurve* a = Curve(0, 0, 1);
    FbxAnimCurve* b = Curve(0, 0, 1);
    FbxAnimCurve* first = FbxAnimCurve::Create(mScene, "");
    EXPECT_TRUE(mCurveNode->ConnectToChannel(first, "X", true));
    for (int i = 0; i < 3; ++i) {
        FbxAnimCurve* order[] = {first, a, b};
        EXPECT_EQ(mCurveNode->GetCurve(0, i), order[i]);
    }
    EXPECT_TRUE(mCurveNode->DisconnectFromChannel(a, 0));
    EXPECT_EQ(mCurveNode->GetCurveCount(0), 2);
    EXPECT_FALSE(mCurveNode->ConnectToChannel(nullptr, 0));
    EXPECT_FALSE(mCurveNode->ConnectToChannel(a, 9));
}

TEST_F(FbxAnimCurveNodeTest, EvaluatesCurvesAndStaticValues) {
    Curve(0, 0, 4);
    // The nines mark what has not been written. A count of 2 doesn't fit the three channels and is
    // refused; with 3, X comes from its curve at 4 s, Y is the static 2, and the fourth entry
    // keeps its 9.
    double values[4] = {9, 9, 9, 9};
    EXPECT_FALSE(FbxAnimCurveNode::EvaluateChannels(mCurveNode, values, 2, Seconds(4)));
    EXPECT_TRUE(FbxAnimCurveNode::EvaluateChannels(mCurveNode, values, 3, Seconds(4)));
    EXPECT_EQ(values[0], 4.0);
    EXPECT_EQ(values[1], 2.0);
    EXPECT_EQ(values[3], 9.0);
    // A channel that came later has its place too.
    FbxProperty extra = FbxProperty::Create(mCurveNode->GetChannel(0).GetParent(), FbxDoubleDT, "extra");
    extra.Set(5.0);
    // This form takes no count and writes a value for every channel, now four, so the array must
    // have room for them. ResetChannels then drops the added channel.
    mCurveNode->Evaluate(values, Seconds(0));
    EXPECT_EQ(values[3], 5.0);
    mCurveNode->ResetChannels();
    EXPECT_EQ(mCurveNode->GetChannelsCount(), 3);
}

// Connections read from a file can close to a circle.
TEST_F(FbxAnimCurveNodeTest, WalksTheNodesBelowOnce) {
    FbxAnimCurveNode* group = FbxAnimCurveNode::Create(mScene, "group");
    FbxAnimCurveNode* other = mLayer->CreateCurveNode(mNode->LclScaling);
    group->ConnectSrcObject(mCurveNode);
    group->ConnectSrcObject(other);
    // Closes the circle: group leads to other, and other back to group. The calls below must still
    // come to an end, also the search for a name that no node has, which can't stop early.
    other->ConnectSrcObject(group);
    EXPECT_TRUE(group->IsComposite());
    EXPECT_FALSE(group->IsAnimated(true));
    Curve(0, 1, 2);
    Curve(1, 3, 5, other);
    EXPECT_TRUE(group->IsAnimated(true));
    EXPECT_FALSE(group->IsAnimated(false));
    EXPECT_EQ(group->Find("Lcl Scaling"), other);
    EXPECT_EQ(group->Find("nobody"), nullptr);
    // The span passed in lies inside the result, so both ends have to move: the start comes from
    // the key at 1 s on mCurveNode, the stop from the one at 5 s on other.
    FbxTimeSpan span(Seconds(2), Seconds(2));
    EXPECT_TRUE(group->GetAnimationInterval(span));
    EXPECT_EQ(span, FbxTimeSpan(Seconds(1), Seconds(5)));
}

// The image has one child for each channel. For a keyed channel it hands out the curve's own
// KFCurve, so both see the same keys; Y, which has no curve, gets one with the static 2. An edit
// there reaches the channel through SyncChannelsWithKFCurve.
TEST_F(FbxAnimCurveNodeTest, TheLegacyImageBorrowsTheKeyedCurves) {
    FbxAnimCurve* curve = Curve(0, 0, 4);
    KFCurveNode* image = mCurveNode->GetKFCurveNode();
    ASSERT_EQ(image->GetCount(), 3);
    EXPECT_EQ(image->GetLayerType(), 1);
    EXPECT_EQ(image->Get(0)->FCurveGet(), curve->GetKFCurve());
    EXPECT_EQ(image->Get(1)->FCurveGet()->GetValue(), 2.0f);
    image->Get(1)->FCurveGet()->SetValue(8);
    mCurveNode->SyncChannelsWithKFCurve();
    EXPECT_EQ(mCurveNode->GetChannel(1).Get<double>(), 8.0);
    EXPECT_EQ(mCurveNode->GetKFCurveNode(), image);
    // Releasing drops the image but not what it borrowed: the curve still gives 4 at 4 s. With
    // true, GetKFCurveNode reports a missing image as null instead of building one.
    mCurveNode->ReleaseKFCurveNode();
    EXPECT_EQ(mCurveNode->GetKFCurveNode(true), nullptr);
    EXPECT_EQ(curve->Evaluate(Seconds(4)), 4.0f);

    // The image outlives a curve that it borrowed from.
    mCurveNode->GetKFCurveNode();
    curve->Destroy();
    mCurveNode->SyncChannelsWithKFCurve();
    EXPECT_EQ(mCurveNode->GetKFCurveNode()->GetCount(), 3);
}

// Evaluation must not hold on to old keys. The time asked for lies on the second keys, so Z is 0,
// then 90 after the edit, and 0 again, the channel's static value, once its curve is destroyed.
TEST_F(FbxAnimCurveNodeTest, QuaternionInterpolationSeesEditedKeys) {
    FbxAnimCurveNode* rotation = mLayer->CreateCurveNode(mNode->LclRotation);
    FbxAnimCurve* curves[3];
    for (int i = 0; i < 3; ++i) {
        curves[i] = rotation->CreateCurve("R", i);
        curves[i]->KeyAdd(Seconds(0));
        curves[i]->KeyAdd(Seconds(1));
    }
    EXPECT_FALSE(rotation->SetQuaternionInterpolation(5));
    EXPECT_TRUE(rotation->SetQuaternionInterpolation(2));
    double values[3] = {9, 9, 9};
    rotation->Evaluate(values, Seconds(1));
    EXPECT_NEAR(values[2], 0.0, 1e-4);
    curves[2]->KeySetValue(1, 90);
    rotation->Evaluate(values, Seconds(1));
    EXPECT_NEAR(values[2], 90.0, 1e-4);
    curves[2]->Destroy();
    EXPECT_TRUE(rotation->SetQuaternionInterpolation(3));
    rotation->Evaluate(values, Seconds(1));
    EXPECT_NEAR(values[2], 0.0, 1e-4);
}

// A duplicated rig moves between its keys as the original does.
TEST_F(FbxAnimCurveNodeTest, ClonesInterpolateByQuaternions) {
    FbxAnimCurveNode* rotation = mLayer->CreateCurveNode(mNode->LclRotation);
    // The helper makes values equal to seconds, so the second key starts at 90 s with the value
    // 90. KeySetTime moves it to 1 s, which gives 0 to 90 degrees within one second.
    for (int i = 0; i < 3; ++i)
        Curve(i, 0, 90, rotation)->KeySetTime(1, Seconds(1));
    rotation->SetQuaternionInterpolation(eQuatInterpAuto);
    // Cloned after the mode is set, then given the same curves. Taken one by one, equal curves
    // would give three equal angles half way. By quaternions, (90, 90, 90) in XYZ order is a
    // quarter turn about Y, whose half is (0, 45, 0), so a lost mode would show.
    auto* clone = static_cast<FbxAnimCurveNode*>(rotation->Clone(FbxObject::eDeepClone, mScene));
    for (int i = 0; i < 3; ++i)
        clone->ConnectToChannel(rotation->GetCurve(i), i);
    double values[3], cloned[3];
    rotation->Evaluate(values, Seconds(0.5));
    clone->Evaluate(cloned, Seconds(0.5));
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(cloned[i], values[i], 1e-4);
}

// As after a load, where only a clip's first layer hears of the mode.
TEST_F(FbxAnimCurveNodeTest, NewRotationsInterpolateAsTheirNodeDoes) {
    mNode->QuaternionInterpolate = eQuatInterpAuto;
    FbxNode* other = FbxNode::Create(mScene, "other");
    FbxAnimLayer* second = FbxAnimLayer::Create(mScene, "second");
    mStack->AddMember(second);
    FbxAnimCurveNode* rotation = mLayer->CreateCurveNode(mNode->LclRotation);
    EXPECT_EQ(rotation->GetQuaternionInterpolation(), eQuatInterpAuto);
    EXPECT_EQ(second->CreateCurveNode(mNode->LclRotation)->GetQuaternionInterpolation(), eQuatInterpOff);
    EXPECT_EQ(mLayer->CreateCurveNode(other->LclRotation)->GetQuaternionInterpolation(), eQuatInterpOff);
    // Both rotations now share one curve node. MakeOwn returns one that keeps the shared node's
    // mode, although quaternion interpolation is off for other itself.
    other->LclRotation.ConnectSrcObject(rotation);
    EXPECT_EQ(rotation->MakeOwn(other->LclRotation).GetQuaternionInterpolation(), eQuatInterpAuto);
}

// Half way between two rotations lies the middle one, in whatever order the node takes its angles.
TEST_F(FbxAnimCurveNodeTest, QuaternionInterpolationTurnsInTheNodesOrder) {
    const double angles[2][3] = {{10, 20, 30}, {80, -40, 120}};
    FbxAnimCurveNode* rotation = mLayer->CreateCurveNode(mNode->LclRotation);
    for (int i = 0; i < 3; ++i) {
        FbxAnimCurve* curve = rotation->CreateCurve("R", i);
        for (int key : {0, 1})
            curve->KeySetValue(curve->KeyAdd(Seconds(key)), static_cast<float>(angles[key][i]));
    }
    rotation->SetQuaternionInterpolation(eQuatInterpAuto);
    // Without the current stack the node would not move, and without active rotation its order
    // would not count, so the loop would test one order six times.
    mScene->SetCurrentAnimationStack(mStack);
    mNode->SetRotationActive(true);
    for (int order = FbxEuler::eEulerXYZ; order <= FbxEuler::eEulerZYX; ++order) {
        mNode->SetRotationOrder(FbxNode::eSourcePivot, static_cast<FbxEuler::EOrder>(order));
        const FbxAMatrix from = mNode->EvaluateGlobalTransform(Seconds(0));
        const FbxAMatrix to = mNode->EvaluateGlobalTransform(Seconds(1));
        const FbxQuaternion half = mNode->EvaluateGlobalTransform(Seconds(0.5)).GetQ();
        // A quaternion and its negative are the same rotation, so the sign of the dot product is
        // dropped; a size of 1 means that both agree.
        EXPECT_NEAR(std::abs(half.DotProduct(from.Slerp(to, 0.5).GetQ())), 1.0, 1e-6) << order;
    }
}

// Curves come in the order of the curve nodes and, within one, of the channels: X, Z, then the
// other node's scaling. A call replaces what the array held, so three entries become one, and a
// null stack leaves none.
TEST_F(FbxAnimCurveNodeTest, ListsCurvesOfAStackAndOfAnObject) {
    FbxAnimCurve* x = Curve(0, 0, 1);
    FbxAnimCurve* z = Curve(2, 0, 1);
    FbxNode* other = FbxNode::Create(mScene, "other");
    FbxAnimCurve* scale = Curve(1, 0, 1, mLayer->CreateCurveNode(other->LclScaling));
    FbxArray<FbxAnimCurve*> curves;
    FbxAnimCurveNode::GetAllAnimCurves(mStack, curves);
    ASSERT_EQ(curves.GetCount(), 3);
    EXPECT_EQ(curves[0], x);
    EXPECT_EQ(curves[1], z);
    EXPECT_EQ(curves[2], scale);
    FbxAnimCurveNode::GetAllAnimCurves(other, mStack, curves);
    ASSERT_EQ(curves.GetCount(), 1);
    EXPECT_EQ(curves[0], scale);
    FbxAnimCurveNode::GetAllAnimCurves(nullptr, curves);
    EXPECT_EQ(curves.GetCount(), 0);
}

// A second stack must get keys of its own, and a dead or removed curve node none.
TEST_F(FbxAnimCurveNodeTest, PropertiesKeepTheirCurveNodesApartByLayer) {
    FbxAnimLayer* second = FbxAnimLayer::Create(mScene, "second");
    EXPECT_EQ(mNode->LclTranslation.GetCurveNode(mLayer), mCurveNode);
    EXPECT_EQ(mNode->LclTranslation.GetCurveNode(second), nullptr);
    FbxAnimCurveNode* other = mNode->LclTranslation.GetCurveNode(second, true);
    EXPECT_NE(other, mCurveNode);
    EXPECT_EQ(mNode->LclTranslation.GetCurveNode(second, true), other);
    mLayer->RemoveMember(mCurveNode);
    EXPECT_EQ(mNode->LclTranslation.GetCurveNode(mLayer), nullptr);
    other->Destroy();
    EXPECT_EQ(mNode->LclTranslation.GetCurveNode(second), nullptr);
}

}  // namespace
}  // namespace fbxsdk
