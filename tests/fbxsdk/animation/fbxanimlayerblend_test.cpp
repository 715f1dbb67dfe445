// How the layers of a stack combine, and what the evaluator remembers of them.
#include <cmath>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "tests/fbxsdk/animation/transforms.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

// ---- Layers

class FbxAnimLayersTest : public SceneTest {
protected:
    // Layers are added in array order, so mLayers[0] is the base layer and mLayers[1] lies above
    // it. The stack is made current because the evaluations below read the scene's current stack.
    void SetUp() override {
        SceneTest::SetUp();
        mNode = NewNode("node");
        mStack = FbxAnimStack::Create(mScene, "stack");
        for (FbxAnimLayer*& layer : mLayers) {
            layer = FbxAnimLayer::Create(mScene, "layer");
            mStack->AddMember(layer);
        }
        mScene->SetCurrentAnimationStack(mStack);
    }

    // Animates the property on a layer with the same values at every time.
    void Animate(FbxProperty& property, int layer, const FbxVector4& values) {
        // The curve node is made on the first call and found again on later ones, which thus
        // change the values within a test. No keys are needed: a channel without a curve counts
        // with its static value.
        FbxAnimCurveNode* curveNode = property.GetCurveNode(mLayers[layer], true);
        for (int i = 0; i < curveNode->GetChannelsCount(); ++i)
            curveNode->GetChannel(i).Set(values[i]);
    }

    FbxNode* mNode = nullptr;
    FbxAnimStack* mStack = nullptr;
    FbxAnimLayer* mLayers[2] = {};
};

// With x at 1 on the base and 10 above, additive gives 1 + 10 * 0.5 = 6 at half weight, override
// 10 * 0.5 = 5 without the base, and passthrough 1 * 0.5 + 10 * 0.5 = 5.5. The unknown mode 7
// leaves the base's 1.
TEST_F(FbxAnimLayersTest, TranslationsBlendByMode) {
    Animate(mNode->LclTranslation, 0, FbxVector4(1.0, 2.0, 3.0));
    Animate(mNode->LclTranslation, 1, FbxVector4(10.0, 20.0, 30.0));
    struct Case {
        int mode;
        double weight, x;
    };
    FbxTime time(0);
    for (const Case& c : {Case{0, 100.0, 11.0}, Case{0, 50.0, 6.0}, Case{1, 50.0, 5.0}, Case{2, 50.0, 5.5},
                          Case{7, 50.0, 1.0}}) {
        mLayers[1]->BlendMode = static_cast<FbxAnimLayer::EBlendMode>(c.mode);
        mLayers[1]->Weight = c.weight;
        // Every case gets a time of its own, so none can be answered with a result kept from the
        // one before.
        time += FbxTime(1);
        EXPECT_NEAR(mNode->EvaluateLocalTranslation(time)[0], c.x, 1e-12) << c.mode << " " << c.weight;
    }
    mLayers[1]->BlendMode = FbxAnimLayer::eBlendAdditive;
    mLayers[1]->Weight = 100.0;
    mLayers[1]->SetBlendModeBypass(eFbxDouble3, true);
    EXPECT_EQ(mNode->EvaluateLocalTranslation(kNow)[0], 10.0);
    mLayers[1]->Mute = true;
    EXPECT_EQ(mNode->EvaluateLocalTranslation(kLater)[0], 1.0);
    EXPECT_EQ(mNode->EvaluateLocalTranslation()[0], 0.0) << "the static pose";
}

// The upper layer doesn't take the base's place when the base is empty or muted: its weight of 50
// still halves the 10 to 5 in both cases.
TEST_F(FbxAnimLayersTest, NoOtherLayerCountsInFullForTheBaseLayer) {
    mLayers[1]->Weight = 50.0;
    Animate(mNode->LclTranslation, 1, FbxVector4(10.0, 0.0, 0.0));
    EXPECT_EQ(mNode->EvaluateLocalTranslation(kNow)[0], 5.0) << "an empty base layer";
    Animate(mNode->LclTranslation, 0, FbxVector4(1.0, 0.0, 0.0));
    EXPECT_EQ(mNode->EvaluateLocalTranslation(kNow)[0], 6.0);
    mLayers[0]->Mute = true;
    EXPECT_EQ(mNode->EvaluateLocalTranslation(kNow)[0], 5.0);
}

TEST_F(FbxAnimLayersTest, ALayerMayAnimateItsOwnWeight) {
    Animate(mNode->LclTranslation, 0, FbxVector4(1.0, 0.0, 0.0));
    Animate(mNode->LclTranslation, 1, FbxVector4(10.0, 0.0, 0.0));
    // The weight's curve node sits on the very layer that it fades. Its 20 percent replaces the
    // static 100, which gives 1 + 10 * 0.2 = 3.
    Animate(mLayers[1]->Weight, 1, FbxVector4(20.0, 0.0, 0.0));
    EXPECT_NEAR(mNode->EvaluateLocalTranslation(kNow)[0], 3.0, 1e-12);
}

// Multiplied scalings work on sizes, so -2 and 3 give 6. The weight is an exponent there: 2 *
// 3^0.5 at half weight. Added scalings keep the sign, and the weight is a factor: -2 + 3 * 0.5 =
// -0.5.
TEST_F(FbxAnimLayersTest, ScalingsMultiplyOrAdd) {
    Animate(mNode->LclScaling, 0, FbxVector4(2.0, -2.0, 1.0));
    Animate(mNode->LclScaling, 1, FbxVector4(3.0, 3.0, 1.0));
    ExpectNear(mNode->EvaluateLocalScaling(kNow), FbxVector4(6.0, 6.0, 1.0));
    mLayers[1]->Weight = 50.0;
    EXPECT_NEAR(mNode->EvaluateLocalScaling(kLater)[0], 2.0 * std::sqrt(3.0), 1e-12);
    mLayers[1]->ScaleAccumulationMode = FbxAnimLayer::eScaleAdditive;
    ExpectNear(mNode->EvaluateLocalScaling(kNow), FbxVector4(3.5, -0.5, 1.5));
}

// A layer below that moves the node but doesn't scale it must not make it vanish.
TEST_F(FbxAnimLayersTest, ScalingsMayBeginOnALaterLayer) {
    Animate(mNode->LclTranslation, 0, FbxVector4(1.0, 2.0, 3.0));
    // The base has no curve node for the scaling, so this one must stand as it is in either mode,
    // neither multiplied by zero nor added to the static scaling.
    Animate(mNode->LclScaling, 1, FbxVector4(3.0, 2.0, 1.0));
    ExpectNear(mNode->EvaluateLocalScaling(kNow), FbxVector4(3.0, 2.0, 1.0));
    mLayers[1]->ScaleAccumulationMode = FbxAnimLayer::eScaleAdditive;
    ExpectNear(mNode->EvaluateLocalScaling(kLater), FbxVector4(3.0, 2.0, 1.0));
}

TEST_F(FbxAnimLayersTest, RotationsComposeByLayerOrAddByChannel) {
    Animate(mNode->LclRotation, 0, FbxVector4(90.0, 0.0, 0.0));
    Animate(mNode->LclRotation, 1, FbxVector4(0.0, 90.0, 0.0));
    ExpectNear(mNode->EvaluateGlobalTransform(kNow), Rotation(90.0, 0.0, 0.0) * Rotation(0.0, 90.0, 0.0));
    // Under another order each angle must still turn about its own axis, whether the node uses it or not.
    mNode->SetRotationOrder(FbxNode::eSourcePivot, FbxEuler::eEulerZXY);
    ExpectNear(mNode->EvaluateGlobalTransform(kLater), Rotation(90.0, 0.0, 0.0) * Rotation(0.0, 90.0, 0.0));
    mNode->SetRotationActive(true);
    ExpectNear(mNode->EvaluateGlobalTransform(kNow), Rotation(90.0, 0.0, 0.0) * Rotation(0.0, 90.0, 0.0));
    // By channel the angles simply add up to (90, 90, 0); by layer, as above, whole rotations are
    // multiplied, with the base on the left.
    mLayers[1]->RotationAccumulationMode = FbxAnimLayer::eRotationByChannel;
    ExpectNear(mNode->EvaluateLocalRotation(kLater), FbxVector4(90.0, 90.0, 0.0));
}

// Over a base of zero the three modes agree: half of -170 is -85, not the 95 that the way round by
// 190 would give. Reset makes the evaluator work out each round anew, since the time stays the
// same.
TEST_F(FbxAnimLayersTest, HalfARotationGoesTheShorterWay) {
    mLayers[1]->Weight = 50.0;
    Animate(mNode->LclRotation, 0, FbxVector4());
    for (const double angle : {-170.0, -130.0, 130.0, 170.0}) {
        Animate(mNode->LclRotation, 1, FbxVector4(0.0, 0.0, angle));
        for (const auto mode : {FbxAnimLayer::eBlendAdditive, FbxAnimLayer::eBlendOverride,
                                FbxAnimLayer::eBlendOverridePassthrough}) {
            mLayers[1]->BlendMode = mode;
            mScene->GetAnimationEvaluator()->Reset();
            ExpectNear(mNode->EvaluateLocalRotation(kNow), FbxVector4(0.0, 0.0, angle / 2.0));
        }
    }
    // These two have quaternions of opposite signs.
    Animate(mNode->LclRotation, 0, FbxVector4(-89.999, 0.0, -90.0));
    // Mode and weight are still those of the loop's last round, passthrough at 50, so the result
    // is the middle of the two. Mixing the quaternions without turning one sign round would nearly
    // cancel them.
    Animate(mNode->LclRotation, 1, FbxVector4(-90.001, 0.0, -90.0));
    mScene->GetAnimationEvaluator()->Reset();
    ExpectNear(mNode->EvaluateLocalRotation(kNow), FbxVector4(-90.0, 0.0, -90.0));
}

// Without a curve node the static 7 stands. Once a layer has one, blending starts from zero and
// not from the 7, which gives half of (1, 2, 3). An infinite time asks for the static value again.
TEST_F(FbxAnimLayersTest, PropertiesBlendEveryLayerFromZero) {
    mNode->LclTranslation = FbxDouble3(7.0, 7.0, 7.0);
    EXPECT_EQ(mNode->LclTranslation.EvaluateValue(kNow), FbxDouble3(7.0, 7.0, 7.0));
    Animate(mNode->LclTranslation, 0, FbxVector4(1.0, 2.0, 3.0));
    mLayers[0]->Weight = 50.0;
    EXPECT_EQ(mNode->LclTranslation.EvaluateValue(kLater), FbxDouble3(0.5, 1.0, 1.5));
    EXPECT_EQ(mNode->LclTranslation.EvaluateValue(FbxTime(FbxTime::kInfinite)), FbxDouble3(7.0, 7.0, 7.0));
}

TEST_F(FbxAnimLayersTest, CurveNodesAreFoundByLayerAndForgottenWithIt) {
    FbxProperty& property = mNode->LclTranslation;
    EXPECT_EQ(property.GetCurveNode(mLayers[0]), nullptr);
    FbxAnimCurveNode* first = property.GetCurveNode(mLayers[0], true);
    ASSERT_NE(first, nullptr);
    EXPECT_EQ(property.GetCurveNode(mLayers[0]), first);
    EXPECT_EQ(property.GetCurveNode(mLayers[1]), nullptr);
    first->Destroy();
    EXPECT_EQ(property.GetCurveNode(mLayers[0]), nullptr);
}

TEST_F(FbxAnimLayersTest, TimesAreClampedToTheCurrentStack) {
    FbxAnimEvaluator* evaluator = mScene->GetAnimationEvaluator();
    mStack->SetLocalTimeSpan(FbxTimeSpan(FbxTime(100), FbxTime(200)));
    EXPECT_EQ(evaluator->ValidateTime(FbxTime(50)), FbxTime(100));
    EXPECT_EQ(evaluator->ValidateTime(FbxTime(150)), FbxTime(150));
    EXPECT_EQ(evaluator->ValidateTime(FbxTime(300)), FbxTime(200));
}

TEST_F(FbxAnimLayersTest, TheIntervalCoversTheSubtreeInOneLayer) {
    FbxTimeSpan span;
    EXPECT_FALSE(mNode->GetAnimationInterval(span));
    Animate(mNode->LclTranslation, 0, FbxVector4());
    // A curve node without keys is no animation. The span is then left reversed, from plus to
    // minus infinity, so that it holds no time.
    EXPECT_FALSE(mNode->GetAnimationInterval(span)) << "no keys";
    EXPECT_EQ(span.GetStart(), FbxTime(FbxTime::kInfinite));
    EXPECT_EQ(span.GetStop(), FbxTime(FbxTime::kMinusInfinite));
    FbxNode* child = NewNode("child", mNode);
    const auto addKeys = [](FbxProperty& property, FbxAnimLayer* layer, int start, int stop) {
        FbxAnimCurveNode* curveNode = property.GetCurveNode(layer, true);
        FbxAnimCurve* curve = curveNode->CreateCurve(curveNode->GetName());
        curve->KeyAdd(FbxTime(start));
        curve->KeyAdd(FbxTime(stop));
    };
    // On the base layer, node and child together span 100 to 500. Without a layer argument the
    // keys from 900 to 950 are left out; index 1 picks them, and index 2 is past the last layer
    // and fails.
    addKeys(mNode->LclRotation, mLayers[0], 300, 500);
    addKeys(child->LclRotation, mLayers[0], 100, 400);
    addKeys(child->LclRotation, mLayers[1], 900, 950);
    EXPECT_TRUE(mNode->GetAnimationInterval(span));
    EXPECT_EQ(span.GetStart(), FbxTime(100));
    EXPECT_EQ(span.GetStop(), FbxTime(500));
    EXPECT_TRUE(mNode->GetAnimationInterval(span, mStack, 1));
    EXPECT_EQ(span.GetStart(), FbxTime(900));
    EXPECT_FALSE(mNode->GetAnimationInterval(span, mStack, 2));
}

}  // namespace
}  // namespace fbxsdk
