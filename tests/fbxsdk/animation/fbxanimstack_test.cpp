// Stacks, the merging of their layers, and the animation utilities.
#include "fbxsdk/animation/fbxanimstack.h"

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimevalclassic.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxsystemunit.h"
#include "tests/support/managertest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {
namespace {

using Def = FbxAnimCurveDef;

// The time goes in twice, once for the key's place and once into the key itself, and the two must
// agree.
void AddKey(FbxAnimCurve* curve, double seconds, float value) {
    curve->KeyAdd(Seconds(seconds), FbxAnimCurveKey(Seconds(seconds), value));
}

// One stack with a base layer, and a node below the root. The stack isn't made current here: tests
// that evaluate through the node do that themselves, and some make another stack current on
// purpose.
class FbxAnimStackTest : public ManagerTest {
protected:
    void SetUp() override {
        ManagerTest::SetUp();
        mScene = NewScene();
        mStack = FbxAnimStack::Create(mScene, "take");
        mBase = AddLayer("base");
        mNode = FbxNode::Create(mScene, "bone");
        mScene->GetRootNode()->AddChild(mNode);
    }

    // The order of the calls is the order of the layers. The base layer is added first, and
    // BakeLayers merges the later ones into it.
    FbxAnimLayer* AddLayer(const char* name) {
        FbxAnimLayer* layer = FbxAnimLayer::Create(mScene, name);
        mStack->AddMember(layer);
        return layer;
    }
    // Gets the curve of a channel and makes the curve node and the curve if they are missing; a
    // second call returns the same curve. The curve node's name is read back because it differs by
    // property, T or S for instance. Weight and visibility have a single value and no channel X,
    // so their callers pass null.
    FbxAnimCurve* CurveOf(FbxProperty& property, FbxAnimLayer* layer, const char* channel = "X") {
        FbxAnimCurveNode* node = property.GetCurveNode(layer, true);
        return property.GetCurve(layer, node->GetName(), channel, true);
    }

    FbxScene* mScene = nullptr;
    FbxAnimStack* mStack = nullptr;
    FbxAnimLayer* mBase = nullptr;
    FbxNode* mNode = nullptr;
};

// Reset copies the description and both spans from the take info. Without one it goes back to an
// empty description and default spans, so it also clears an earlier take.
TEST_F(FbxAnimStackTest, ResetTakesTheTakeInfoOver) {
    EXPECT_EQ(mStack->GetLocalTimeSpan(), FbxTimeSpan());
    FbxTakeInfo info;
    info.mDescription = "walk";
    info.mLocalTimeSpan = FbxTimeSpan(Seconds(1), Seconds(3));
    info.mReferenceTimeSpan = FbxTimeSpan(Seconds(0), Seconds(4));
    mStack->Reset(&info);
    EXPECT_STREQ(mStack->Description.Get(), "walk");
    EXPECT_EQ(mStack->GetLocalTimeSpan(), info.mLocalTimeSpan);
    EXPECT_EQ(mStack->GetReferenceTimeSpan(), info.mReferenceTimeSpan);
    mStack->Reset();
    EXPECT_STREQ(mStack->Description.Get(), "");
    EXPECT_EQ(mStack->GetReferenceTimeSpan(), FbxTimeSpan());
}

TEST_F(FbxAnimStackTest, LeavesItsSceneWithoutACurrentStack) {
    mScene->SetCurrentAnimationStack(mStack);
    mStack->Destroy();
    EXPECT_EQ(mScene->GetCurrentAnimationStack(), nullptr);
}

TEST_F(FbxAnimStackTest, TakesItsAnimationAlong) {
    // Also when the scene has another stack that comes first.
    FbxAnimStack* second = FbxAnimStack::Create(mScene, "second");
    FbxAnimLayer* layer = FbxAnimLayer::Create(mScene, "layer");
    second->AddMember(layer);
    AddKey(CurveOf(mNode->LclTranslation, layer), 0, 7);
    mScene->SetCurrentAnimationStack(second);
    EXPECT_EQ(mNode->EvaluateLocalTranslation(Seconds(0))[0], 7.0);
    // The fixture's stack is still in the scene, but its base layer has no animation for the node.
    // The value falls back to the static 0, and the 7 evaluated for the same time just before must
    // not come back.
    second->Destroy();
    EXPECT_EQ(mNode->EvaluateLocalTranslation(Seconds(0))[0], 0.0);
}

// A layer created with the stack as its container is already a member. AddMember still reports
// success but adds no second entry.
TEST_F(FbxAnimStackTest, ALayerThatIsAddedTwiceCountsOnce) {
    FbxAnimStack* stack = FbxAnimStack::Create(mScene, "stack");
    FbxAnimLayer* layer = FbxAnimLayer::Create(stack, "layer");
    EXPECT_TRUE(stack->AddMember(layer));
    EXPECT_EQ(stack->GetMemberCount(), 1);
}

TEST_F(FbxAnimStackTest, BakesLayersIntoTheFirst) {
    FbxAnimEvaluator* evaluator = mScene->GetAnimationEvaluator();
    FbxAnimCurve* base = CurveOf(mNode->LclTranslation, mBase);
    AddKey(base, 0, 1);
    AddKey(base, 1, 3);
    FbxAnimCurve* untouched = CurveOf(mNode->LclScaling, mBase);
    AddKey(untouched, 0, 5);
    // With a single layer there is nothing to merge, so baking reports false.
    EXPECT_FALSE(mStack->BakeLayers(evaluator, Seconds(0), Seconds(1), Seconds(0.5)));
    FbxAnimLayer* second = AddLayer("second");
    AddKey(CurveOf(mNode->LclTranslation, second), 0, 10);
    // A period of zero would not advance and is refused. So are a null evaluator, the manager's
    // default one and that of another scene. The member count afterwards shows that a refused bake
    // leaves the layers in place.
    EXPECT_FALSE(mStack->BakeLayers(evaluator, Seconds(0), Seconds(1), Seconds(0)));
    for (FbxAnimEvaluator* stranger :
         {static_cast<FbxAnimEvaluator*>(nullptr), mManager->GetDefaultAnimationEvaluator(),
          NewScene()->GetAnimationEvaluator()})
        EXPECT_FALSE(mStack->BakeLayers(stranger, Seconds(0), Seconds(1), Seconds(0.5)));
    EXPECT_EQ(mStack->GetMemberCount<FbxAnimLayer>(), 2);

    // The expected values come from the live blend before baking, with the stack current: 1 + 10 =
    // 11 at the start. Then another stack becomes current, so that baking has to sample mStack and
    // put the current stack back.
    mScene->SetCurrentAnimationStack(mStack);
    std::vector<double> expected;
    for (double time : {0.0, 0.5, 1.0}) {
        expected.push_back(mNode->EvaluateLocalTranslation(Seconds(time))[0]);
    }
    EXPECT_DOUBLE_EQ(expected[0], 11.0);
    FbxAnimStack* current = FbxAnimStack::Create(mScene, "current");
    mScene->SetCurrentAnimationStack(current);
    ASSERT_TRUE(mStack->BakeLayers(evaluator, Seconds(0), Seconds(1), Seconds(0.5)));
    EXPECT_EQ(mScene->GetCurrentAnimationStack(), current);
    EXPECT_EQ(mStack->GetMemberCount<FbxAnimLayer>(), 1);
    // A step of 0.5 from 0 to 1 gives three keys, at 0, 0.5 and 1. The scaling, which only the
    // base layer animates, isn't sampled and keeps the same curve object.
    const FbxAnimCurve* baked = mNode->LclTranslation.GetCurve(mBase, "T", "X", false);
    ASSERT_NE(baked, nullptr);
    ASSERT_EQ(baked->KeyGetCount(), 3);
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(baked->KeyGetTime(i), Seconds(i * 0.5));
        EXPECT_FLOAT_EQ(baked->KeyGetValue(i), float(expected[std::size_t(i)]));
    }
    EXPECT_EQ(mNode->LclScaling.GetCurve(mBase, "S", "X", false), untouched);
    EXPECT_EQ(mStack->GetLocalTimeSpan(), FbxTimeSpan(Seconds(0), Seconds(1)));
}

// It isn't told of what changes in the scene.
TEST_F(FbxAnimStackTest, BakesWithASecondEvaluator) {
    AddKey(CurveOf(mNode->LclTranslation, mBase), 0, 1);
    AddKey(CurveOf(mNode->LclTranslation, AddLayer("second")), 0, 10);
    mScene->SetCurrentAnimationStack(FbxAnimStack::Create(mScene, "current"));
    auto* evaluator = FbxAnimEvalClassic::Create(mScene, "");
    // Lets the second evaluator work out 0 for this node and time from the empty current stack.
    // Baking must not reuse that: the blend of mStack at the same time is 1 + 10 = 11.
    EXPECT_EQ(evaluator->GetNodeLocalTranslation(mNode, Seconds(0))[0], 0);
    ASSERT_TRUE(mStack->BakeLayers(evaluator, Seconds(0), Seconds(1), Seconds(0.5)));
    EXPECT_EQ(mNode->LclTranslation.GetCurve(mBase, "T", "X", false)->KeyGetValue(0), 11);
}

TEST_F(FbxAnimStackTest, BakesWhatTheLayersShowWithTheirMuteAndWeight) {
    FbxProperty visibility = mNode->Visibility;
    FbxAnimLayer* second = AddLayer("second");
    // Both layers animate translation, visibility and their own weight. With the base muted, the
    // translation comes to 8 * 0.25 = 2. The scaling is on the base alone, but the mute affects
    // it, so the bake has to account for it as well.
    for (FbxAnimLayer* layer : {mBase, second}) {
        AddKey(CurveOf(mNode->LclTranslation, layer), 0, 8);
        AddKey(CurveOf(visibility, layer, nullptr), 0, 1);
        AddKey(CurveOf(layer->Weight, layer, nullptr), 0, 25);
    }
    AddKey(CurveOf(mNode->LclScaling, mBase), 0, 5);
    mBase->Mute = true;
    mScene->SetCurrentAnimationStack(mStack);
    // Reads between the samples at 0 and 0.5, so the interpolation of the baked keys is checked as
    // well.
    const auto show = [this] {
        return FbxVector4(mNode->EvaluateLocalTranslation(Seconds(0.3))[0],
                          mNode->Visibility.EvaluateValue(Seconds(0.3)),
                          mNode->EvaluateLocalScaling(Seconds(0.3))[0]);
    };
    const FbxVector4 before = show();
    ASSERT_TRUE(mStack->BakeLayers(mScene->GetAnimationEvaluator(), Seconds(0), Seconds(1), Seconds(0.5)));
    EXPECT_EQ(show().Compare(before, 1e-6), 0);
    // Nothing is left that animates no property.
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxAnimCurveNode>(), 3);
    // Three curves each for translation and scaling, and one for visibility. The curve nodes of
    // the two weights and those of the second layer are gone.
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxAnimCurve>(), 7);

    // A weight without keys, which holds back what no other layer animates.
    mBase->Weight = 50.0;
    // The new layer animates the translation alone. Visibility and scaling still depend on the
    // base's weight, so baking has to include that weight for them although no other layer
    // animates them.
    AddKey(CurveOf(mNode->LclTranslation, AddLayer("third")), 0, 8);
    const FbxVector4 halved = show();
    ASSERT_TRUE(mStack->BakeLayers(mScene->GetAnimationEvaluator(), Seconds(0), Seconds(1), Seconds(0.5)));
    EXPECT_EQ(show().Compare(halved, 1e-6), 0);
}

// Also between the samples: layers that turn as a whole give angles up to 180 degrees.
TEST_F(FbxAnimStackTest, BakesASpinInOneDirection) {
    FbxAnimCurve* spin = CurveOf(mNode->LclRotation, mBase, "Z");
    AddKey(spin, 0, 0);
    // Two turns in two seconds, about 18 degrees for a step of 0.05. Angles folded into -180 to
    // 180 would jump from one end to the other, and the curve between two such keys would spin
    // backwards. Every second time in sample lies between two baked keys and would show it.
    AddKey(spin, 2, 720);
    AddKey(CurveOf(mNode->LclRotation, AddLayer("tilt"), "X"), 0, 20);
    mScene->SetCurrentAnimationStack(mStack);
    const auto sample = [this] {
        std::vector<FbxAMatrix> turns;
        for (int i = 0; i <= 80; ++i)
            turns.push_back(mNode->EvaluateGlobalTransform(Seconds(i / 40.0)));
        return turns;
    };
    const std::vector<FbxAMatrix> before = sample();
    ASSERT_TRUE(mStack->BakeLayers(mScene->GetAnimationEvaluator(), Seconds(0), Seconds(2), Seconds(0.05)));
    const std::vector<FbxAMatrix> after = sample();
    for (std::size_t i = 0; i < before.size(); ++i) {
        for (int row = 0; row < 3; ++row)
            EXPECT_EQ(after[i].GetRow(row).Compare(before[i].GetRow(row), 0.01), 0) << i << " row " << row;
    }
}

// The angles that continue a spin may lie beyond them.
TEST_F(FbxAnimStackTest, BakesASpinWithinItsLimits) {
    FbxAnimCurve* spin = CurveOf(mNode->LclRotation, mBase);
    AddKey(spin, 0, 0);
    // At 1 s the X angle of 240 degrees comes out of the blend as about -120, within the limit of
    // 180. A baked key that continues the spin at 240 would be cut to 180 if the limit still
    // applied to it.
    AddKey(spin, 1, 240);
    AddKey(CurveOf(mNode->LclRotation, AddLayer("tilt"), "Y"), 0, 20);
    mNode->GetRotationLimits().SetActive(true);
    mNode->GetRotationLimits().SetMaxXActive(true);
    mNode->GetRotationLimits().SetMax({180, 0, 0});
    mNode->UpdatePropertiesFromPivotsAndLimits();
    mScene->SetCurrentAnimationStack(mStack);
    const FbxAMatrix before = mNode->EvaluateGlobalTransform(Seconds(1));
    ASSERT_TRUE(mStack->BakeLayers(mScene->GetAnimationEvaluator(), Seconds(0), Seconds(1), Seconds(0.25)));
    const FbxAMatrix after = mNode->EvaluateGlobalTransform(Seconds(1));
    for (int row = 0; row < 3; ++row)
        EXPECT_EQ(after.GetRow(row).Compare(before.GetRow(row), 1e-4), 0) << row;
}

TEST_F(FbxAnimStackTest, BakesACurveNodeOfTwoLayersOnce) {
    AddKey(CurveOf(mNode->LclTranslation, mBase), 0, 1);
    // The same curve node now belongs to both layers, so baking meets it twice. Clearing the
    // second layer must not take the base's result away with it.
    AddLayer("second")->ConnectSrcObject(mNode->LclTranslation.GetCurveNode(mBase));
    mScene->SetCurrentAnimationStack(mStack);
    ASSERT_TRUE(mStack->BakeLayers(mScene->GetAnimationEvaluator(), Seconds(0), Seconds(1), Seconds(0.5)));
    EXPECT_NE(mNode->LclTranslation.GetCurveNode(mBase), nullptr);
}

// Here on the first layer alone: what isn't baked keeps the keys that it shares with what is.
TEST_F(FbxAnimStackTest, BakesACurveNodeOfSeveralPropertiesForEach) {
    FbxNode* others[] = {FbxNode::Create(mScene, "first"), FbxNode::Create(mScene, "second")};
    AddKey(CurveOf(mNode->LclTranslation, mBase), 0, 1);
    for (FbxNode* other : others)
        other->LclTranslation.ConnectSrcObject(mNode->LclTranslation.GetCurveNode(mBase));
    FbxAnimLayer* second = AddLayer("second");
    AddKey(CurveOf(mNode->LclTranslation, second), 0, 10);
    // mNode and others[0] now blend two layers, 1 + 10 = 11. others[1] shares only the base's
    // curve node and must stay at 1; baked keys written into the shared node would raise it to 11
    // as well.
    others[0]->LclTranslation.ConnectSrcObject(mNode->LclTranslation.GetCurveNode(second));
    mScene->SetCurrentAnimationStack(mStack);
    ASSERT_TRUE(mStack->BakeLayers(mScene->GetAnimationEvaluator(), Seconds(0), Seconds(1), Seconds(0.5)));
    EXPECT_EQ(mNode->EvaluateLocalTranslation(Seconds(0))[0], 11);
    EXPECT_EQ(others[0]->EvaluateLocalTranslation(Seconds(0))[0], 11);
    EXPECT_EQ(others[1]->EvaluateLocalTranslation(Seconds(0))[0], 1);
}

// Uses the stack fixture as it is, under a name of its own for the utilities' tests.
class FbxAnimUtilitiesTest : public FbxAnimStackTest {};

// A curve without keys doesn't count as animation, although the curve node and the curve are
// there. A channel that doesn't exist and a null property name are simply answered with false.
TEST_F(FbxAnimUtilitiesTest, KnowsWhatIsKeyed) {
    FbxAnimCurve* curve = CurveOf(mNode->LclTranslation, mBase, "Y");
    EXPECT_FALSE(FbxAnimUtilities::IsAnimated(mNode));
    AddKey(curve, 0, 1);
    EXPECT_TRUE(FbxAnimUtilities::IsAnimated(mNode));
    EXPECT_TRUE(FbxAnimUtilities::IsChannelAnimated(mNode, "Lcl Translation", "Y"));
    EXPECT_FALSE(FbxAnimUtilities::IsChannelAnimated(mNode, "Lcl Translation", "X"));
    EXPECT_FALSE(FbxAnimUtilities::IsChannelAnimated(mNode, "Lcl Translation", "W"));
    EXPECT_FALSE(FbxAnimUtilities::IsChannelAnimated(mNode, "Lcl Rotation", "Y"));
    EXPECT_FALSE(FbxAnimUtilities::IsChannelAnimated(mNode, nullptr, "Y"));
}

// The split returns an error code: 1 for an empty list of definitions, 0 for success. The list
// holds pointers, so the definitions have to stay alive during the call.
TEST_F(FbxAnimUtilitiesTest, SplitsAStackByTime) {
    FbxAnimCurve* curve = CurveOf(mNode->LclTranslation, mBase);
    for (int i = 0; i < 4; ++i) {
        AddKey(curve, i, float(i));
    }
    FbxAnimUtilities::FbxAnimSplitDef first{"first", Seconds(0), Seconds(1)},
        second{"second", Seconds(2), Seconds(3)};
    FbxArray<FbxAnimUtilities::FbxAnimSplitDef*> definitions;
    FbxArray<FbxAnimStack*> stacks;
    EXPECT_EQ(FbxAnimUtilities::SplitAnimationIntoMultipleStacks(mScene, definitions, mStack, stacks), 1);
    definitions.Add(&first);
    definitions.Add(&second);
    EXPECT_EQ(FbxAnimUtilities::SplitAnimationIntoMultipleStacks(mScene, definitions, mStack, stacks), 0);
    ASSERT_EQ(stacks.GetCount(), 2);
    EXPECT_EQ(stacks[1]->GetLocalTimeSpan(), FbxTimeSpan(Seconds(2), Seconds(3)));
    // The new stack has a layer of the same name, and its keys keep their times: the first one
    // stays at 2 s and isn't moved to 0. The source keeps its four keys.
    FbxAnimLayer* layer = stacks[1]->GetMember<FbxAnimLayer>();
    ASSERT_NE(layer, nullptr);
    EXPECT_STREQ(layer->GetName(), "base");
    const FbxAnimCurve* copy = mNode->LclTranslation.GetCurve(layer, "T", "X", false);
    ASSERT_NE(copy, nullptr);
    ASSERT_EQ(copy->KeyGetCount(), 2);
    EXPECT_EQ(copy->KeyGetTime(0), Seconds(2));
    EXPECT_EQ(copy->KeyGetValue(1), 3.0f);
    EXPECT_EQ(curve->KeyGetCount(), 4);
}

// Whether there are keys at the ends of a range, between them or far away.
TEST_F(FbxAnimUtilitiesTest, SplitStacksMoveAsTheWholeDid) {
    FbxAnimCurve* curve = CurveOf(mNode->LclTranslation, mBase);
    // Keys lie two seconds apart: user slopes from 0 to 6 s, automatic ones from 8 to 14 s, TCB
    // keys at 16 and 18 s.
    for (int i = 0; i < 4; ++i)
        curve->KeySet(i, Seconds(2 * i), float(i * i), Def::eInterpolationCubic, Def::eTangentUser, 3, 3);
    // These take their slopes from the keys around them.
    for (int i = 4; i < 8; ++i)
        curve->KeySet(i, Seconds(2 * i), float(i % 2), Def::eInterpolationCubic, Def::eTangentAuto);
    curve->KeySetTCB(8, Seconds(16), 4);
    curve->KeySetTCB(9, Seconds(18), 16);
    // The ranges hold no key (0.5 to 1.5), two keys inside (at 2 and 4 s), two at the ends whose
    // slopes depend on neighbours outside (10 and 12 s), a change from automatic to TCB keys, and
    // a stretch that runs past the last key at 18 s.
    for (const auto& [start, stop] : {std::pair(0.5, 1.5), std::pair(1.0, 5.0), std::pair(10.0, 12.0),
                                      std::pair(14.0, 17.0), std::pair(17.0, 19.0)}) {
        FbxAnimUtilities::FbxAnimSplitDef part{"part", Seconds(start), Seconds(stop)};
        FbxArray<FbxAnimUtilities::FbxAnimSplitDef*> definitions;
        definitions.Add(&part);
        FbxArray<FbxAnimStack*> stacks;
        ASSERT_EQ(FbxAnimUtilities::SplitAnimationIntoMultipleStacks(mScene, definitions, mStack, stacks), 0);
        // CurveOf would make an empty curve if the split had left none, hence the check of the key
        // count.
        FbxAnimCurve* copy = CurveOf(mNode->LclTranslation, stacks[0]->GetMember<FbxAnimLayer>());
        EXPECT_GT(copy->KeyGetCount(), 0);
        // 0.125 has an exact binary value, so the sum reaches stop exactly and the end of the
        // range is tested too.
        for (double time = start; time <= stop; time += 0.125)
            EXPECT_NEAR(copy->Evaluate(Seconds(time)), curve->Evaluate(Seconds(time)), 1e-4) << time;
    }
}

TEST_F(FbxAnimUtilitiesTest, SplitStacksMoveAsTheWholeDidInOtherUnits) {
    FbxAnimCurve* curve = CurveOf(mNode->LclTranslation, mBase);
    AddKey(curve, 0, 0);
    AddKey(curve, 1, 60);
    AddKey(curve, 2, 100);
    AddKey(curve, 3, 20);
    FbxAnimUtilities::FbxAnimSplitDef part{"part", Seconds(0.5), Seconds(1.5)};
    FbxArray<FbxAnimUtilities::FbxAnimSplitDef*> definitions;
    definitions.Add(&part);
    FbxArray<FbxAnimStack*> stacks;
    ASSERT_EQ(FbxAnimUtilities::SplitAnimationIntoMultipleStacks(mScene, definitions, mStack, stacks), 0);
    const FbxAnimCurve* copy = CurveOf(mNode->LclTranslation, stacks[0]->GetMember<FbxAnimLayer>());
    // Turns centimetres into metres, 60 into 0.6. The split comes first, so the copy in the other
    // stack has to be converted along with the original, slopes included, or the two would part
    // between keys.
    FbxSystemUnit::m.ConvertChildren(mScene->GetRootNode(), FbxSystemUnit::cm);
    EXPECT_NEAR(curve->Evaluate(Seconds(1)), 0.6, 1e-6);
    for (double time = 0.5; time <= 1.5; time += 0.125)
        EXPECT_NEAR(copy->Evaluate(Seconds(time)), curve->Evaluate(Seconds(time)), 1e-6) << time;
}

// Whether all angles have keys where X has them, or not.
TEST_F(FbxAnimUtilitiesTest, SplitStacksTurnByQuaternionsAsTheWholeDid) {
    // Set before the curves exist, because a curve node takes the mode over when it is created. X
    // swings between -30 and 80, Z climbs by 70 a second and Y has no keys. The range begins and
    // ends between keys.
    mNode->QuaternionInterpolate = eQuatInterpAuto;
    for (int i = 0; i < 4; ++i) {
        AddKey(CurveOf(mNode->LclRotation, mBase), i, i % 2 ? 80.0f : -30.0f);
        AddKey(CurveOf(mNode->LclRotation, mBase, "Z"), i, 70.0f * float(i));
    }
    FbxAnimUtilities::FbxAnimSplitDef part{"part", Seconds(0.5), Seconds(2.75)};
    FbxArray<FbxAnimUtilities::FbxAnimSplitDef*> definitions;
    definitions.Add(&part);
    FbxArray<FbxAnimStack*> stacks;
    ASSERT_EQ(FbxAnimUtilities::SplitAnimationIntoMultipleStacks(mScene, definitions, mStack, stacks), 0);
    for (double time = 0.5; time <= 2.75; time += 0.125) {
        mScene->SetCurrentAnimationStack(mStack);
        const FbxAMatrix whole = mNode->EvaluateLocalTransform(Seconds(time));
        mScene->SetCurrentAnimationStack(stacks[0]);
        EXPECT_EQ(mNode->EvaluateLocalTransform(Seconds(time)).Compare(whole, 1e-5), 0) << time;
    }
}

// Without keys of X they do in every mode.
TEST_F(FbxAnimUtilitiesTest, SplitStacksTurnByAnglesAsTheWholeDid) {
    mNode->QuaternionInterpolate = eQuatInterpClassic;
    FbxAnimCurve* curve = CurveOf(mNode->LclRotation, mBase, "Z");
    for (int i = 0; i < 4; ++i)
        AddKey(curve, i, i % 2 ? 80.0f : -30.0f);
    FbxAnimUtilities::FbxAnimSplitDef part{"part", Seconds(0.5), Seconds(2.75)};
    FbxArray<FbxAnimUtilities::FbxAnimSplitDef*> definitions;
    definitions.Add(&part);
    FbxArray<FbxAnimStack*> stacks;
    ASSERT_EQ(FbxAnimUtilities::SplitAnimationIntoMultipleStacks(mScene, definitions, mStack, stacks), 0);
    const FbxAnimCurve* copy = CurveOf(mNode->LclRotation, stacks[0]->GetMember<FbxAnimLayer>(), "Z");
    for (double time = 0.5; time <= 2.75; time += 0.125)
        EXPECT_NEAR(copy->Evaluate(Seconds(time)), curve->Evaluate(Seconds(time)), 1e-4) << time;
}

TEST_F(FbxAnimUtilitiesTest, SplitStacksFadeTheirOwnLayers) {
    FbxAnimLayer* second = AddLayer("second");
    AddKey(CurveOf(mNode->LclTranslation, second), 0, 10);
    // The second layer fades in from 0 to 100 within 4 s, so its constant 10 shows as 2.5 at 1 s
    // and as 5 at 2 s.
    AddKey(CurveOf(second->Weight, second, nullptr), 0, 0);
    AddKey(CurveOf(second->Weight, second, nullptr), 4, 100);
    FbxAnimUtilities::FbxAnimSplitDef part{"part", Seconds(1), Seconds(3)};
    FbxArray<FbxAnimUtilities::FbxAnimSplitDef*> definitions;
    definitions.Add(&part);
    FbxArray<FbxAnimStack*> stacks;
    ASSERT_EQ(FbxAnimUtilities::SplitAnimationIntoMultipleStacks(mScene, definitions, mStack, stacks), 0);
    // The copied layer needs a fade of its own. A second curve node here would mean that the copy
    // had been attached to the original layer's weight.
    EXPECT_EQ(second->Weight.GetSrcObjectCount<FbxAnimCurveNode>(), 1);
    mScene->SetCurrentAnimationStack(stacks[0]);
    EXPECT_NEAR(mNode->EvaluateLocalTranslation(Seconds(1))[0], 2.5, 1e-5);
    EXPECT_NEAR(mNode->EvaluateLocalTranslation(Seconds(2))[0], 5, 1e-5);
}

// Ranges that hold all keys, end behind them, or begin there.
TEST_F(FbxAnimUtilitiesTest, SplitStacksRepeatAsTheWholeDid) {
    FbxAnimCurve* curve = CurveOf(mNode->LclTranslation, mBase);
    AddKey(curve, 0, 0);
    AddKey(curve, 0.5, 7);
    AddKey(curve, 1, 10);
    // From 1 s on the curve repeats its first second, so 2.5 s gives 7 as 0.5 s does. The range
    // from 2 to 3 contains no key of the source, and the split still has to reproduce that motion.
    curve->SetPostExtrapolation(FbxAnimCurveBase::eRepetition);
    curve->SetPostExtrapolationCount(0xFFFFFFFF);
    for (const auto& [start, stop] : {std::pair(0.0, 3.0), std::pair(0.25, 2.5), std::pair(2.0, 3.0)}) {
        FbxAnimUtilities::FbxAnimSplitDef part{"part", Seconds(start), Seconds(stop)};
        FbxArray<FbxAnimUtilities::FbxAnimSplitDef*> definitions;
        definitions.Add(&part);
        FbxArray<FbxAnimStack*> stacks;
        ASSERT_EQ(FbxAnimUtilities::SplitAnimationIntoMultipleStacks(mScene, definitions, mStack, stacks), 0);
        const FbxAnimCurve* copy = CurveOf(mNode->LclTranslation, stacks[0]->GetMember<FbxAnimLayer>());
        for (double time = start; time <= stop; time += 0.125)
            EXPECT_NEAR(copy->Evaluate(Seconds(time)), curve->Evaluate(Seconds(time)), 1e-4)
                << start << " at " << time;
    }
}

// Sharing from a source without curves leaves the target without a curve node. Later the target's
// Z returns the very same curve object, so an edit of its keys shows on both properties.
TEST_F(FbxAnimUtilitiesTest, SharesCurves) {
    FbxNode* other = FbxNode::Create(mScene, "other");
    FbxAnimUtilities::ShareAnimCurves(other->LclTranslation, mNode->LclTranslation, mScene);
    EXPECT_EQ(other->LclTranslation.GetCurveNode(mBase), nullptr);
    FbxAnimCurve* curve = CurveOf(mNode->LclTranslation, mBase, "Z");
    FbxAnimUtilities::ShareAnimCurves(other->LclTranslation, mNode->LclTranslation, mScene);
    EXPECT_EQ(other->LclTranslation.GetCurve(mBase, "T", "Z", false), curve);
}

TEST_F(FbxAnimUtilitiesTest, ComparesWhatCounts) {
    FbxAnimCurve* a = FbxAnimCurve::Create(mScene, "");
    FbxAnimCurve* b = FbxAnimCurve::Create(mScene, "");
    for (FbxAnimCurve* curve : {a, b}) {
        curve->KeySet(0, Seconds(0), 1, Def::eInterpolationLinear);
        curve->KeySetTCB(1, Seconds(1), 2, 0.5f);
    }
    EXPECT_TRUE(FbxAnimUtilities::CompareCurves(a, b));
    // The first key is linear, where the tangent mode has no influence, so the curves still count
    // as equal. The tension of the TCB key does count: 0.5 against 0.6 is a difference.
    a->KeySetTangentMode(0, Def::eTangentUser);
    EXPECT_TRUE(FbxAnimUtilities::CompareCurves(a, b));
    a->KeySetTCB(1, Seconds(1), 2, 0.6f);
    EXPECT_FALSE(FbxAnimUtilities::CompareCurves(a, b));
    EXPECT_FALSE(FbxAnimUtilities::CompareCurves(a, nullptr));
}

TEST_F(FbxAnimUtilitiesTest, ResamplesIntoAnotherCurve) {
    FbxAnimCurve* source = FbxAnimCurve::Create(mScene, "");
    FbxAnimCurve* target = FbxAnimCurve::Create(mScene, "");
    source->KeySet(0, Seconds(0), 0, Def::eInterpolationLinear);
    source->KeySet(1, Seconds(1), 10, Def::eInterpolationLinear);
    // A period of 0.3 gives keys at 0, 0.3, 0.6 and 0.9. A stop at 0.9 already has its key, so
    // asking for one adds none; a stop at 1 gets a fifth. Keys from an earlier call are replaced,
    // or the counts would grow.
    const auto count = [&](double stop, bool addStopKey) {
        FbxAnimUtilities::Resample(*source, *target, Seconds(0), Seconds(stop), Seconds(0.3), addStopKey);
        return target->KeyGetCount();
    };
    EXPECT_EQ(count(1, false), 4);
    EXPECT_EQ(count(0.9, true), 4);
    EXPECT_EQ(count(1, true), 5);
    EXPECT_EQ(target->KeyGetTime(4), Seconds(1));
    EXPECT_NEAR(target->KeyGetValue(1), 3.0f, 1e-5);
    EXPECT_EQ(target->KeyGetInterpolation(1), Def::eInterpolationLinear);
    FbxAnimUtilities::Resample(*source, *target, Seconds(0), Seconds(1), Seconds(0.5),
                               Def::eInterpolationConstant, Def::eTangentAuto);
    EXPECT_EQ(target->KeyGetCount(), 3);
    EXPECT_EQ(target->KeyGetInterpolation(2), Def::eInterpolationConstant);
    // A stop before the start changes nothing: the three keys of the call before are still there.
    FbxAnimUtilities::Resample(*source, *target, Seconds(1), Seconds(0), Seconds(0.5));
    EXPECT_EQ(target->KeyGetCount(), 3);
}

TEST_F(FbxAnimUtilitiesTest, ResamplesInPlace) {
    // Infinite ends are cut to the range of the keys. The samples lie on whole multiples of the
    // period, rounded up from the first key: 1.5 gives 2, and -1.5 gives -1. From 2 to 5 that
    // makes 4 keys, from -1 to 5 it makes 7.
    const FbxTime first(FbxTime::kMinusInfinite), last(FbxTime::kInfinite);
    for (const auto& [start, expected] : {std::pair(1.5, 2.0), std::pair(0.5, 1.0), std::pair(-1.5, -1.0)}) {
        FbxAnimCurve* curve = FbxAnimCurve::Create(mScene, "");
        AddKey(curve, start, 0);
        AddKey(curve, 5, 1);
        FbxAnimUtilities::Resample(*curve, first, last, Seconds(1), true);
        EXPECT_EQ(curve->KeyGetTime(0), Seconds(expected));
        EXPECT_EQ(curve->KeyGetCount(), int(5 - expected) + 1);
    }
}

}  // namespace
}  // namespace fbxsdk
