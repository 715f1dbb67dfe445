/*
 * Checks that joints which ignore the local scaling of their parent can be turned into ones that
 * inherit it without changing their global size. UpdateScaleCompensate does this by dividing the
 * parent's scaling out of the joint's own values and curves. The tests build a small chain of
 * nodes, run the pass, and compare either the global transforms from before and after or the curve
 * that the pass wrote. The last test covers SyncShowPropertyForInstance, which brings the
 * visibility of nodes with a shared attribute into line.
 */
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "tests/support/scenetest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {

namespace {

using FbxSceneScalingTest = SceneTest;

TEST_F(FbxSceneScalingTest, JointsKeepTheirSizeWhenTheyInheritTheScalingAboveThem) {
    FbxIOSettings* settings = FbxIOSettings::Create(mManager, "");
    FbxAnimStack* stack = FbxAnimStack::Create(mScene, "");
    FbxAnimLayer* layer = FbxAnimLayer::Create(mScene, "");
    FbxAnimStack::Create(mScene, "without layers");
    stack->AddMember(layer);
    // Below the top: a node that stays, joints with keys above, below and at both places, and one without.
    const bool hasKeys[] = {false, true, true, false, false};
    FbxNode *parent = NewNode("top", mScene->GetRootNode()), *top = parent;
    std::vector<FbxNode*> joints;
    // Declared outside both loops, so that the Z axis of the third joint can still reach the curve
    // made for its Y axis.
    FbxAnimCurve* curve = nullptr;
    for (const bool isKeyed : hasKeys) {
        FbxNode* joint = NewNode("", parent);
        joint->SetTransformationInheritType(FbxTransform::eInheritWithoutParentLocalScale);
        joint->LclTranslation.Set(FbxDouble3(1, 2, 3));
        joint->LclScaling.Set(FbxDouble3(2, 0.5, 4));
        for (const char* axis : {"X", "Y", "Z"}) {
            if (!isKeyed) break;
            // The lower joint has one curve for its last two axes.
            if (joints.size() == 2 && *axis == 'Z') {
                joint->LclScaling.GetCurveNode(layer)->ConnectToChannel(curve, axis);
                break;
            }
            curve = joint->LclScaling.GetCurve(layer, "S", axis, true);
            for (const int second : {0, 1, 2})
                curve->KeySetValue(curve->KeyAdd(Seconds(second)), 2.0f + float(second));
            // A slope this steep bends the curve far off the straight line between the values 2
            // and 3. The sample at 0.4 seconds shows whether the pass keeps such shapes, not just
            // the keys.
            curve->KeySetTangentMode(0, FbxAnimCurveDef::eTangentUser);
            curve->KeySetRightDerivative(0, 10.0f);
        }
        // The last one has a curve, but no keys.
        if (joints.size() == 4) joint->LclScaling.GetCurve(layer, "S", "X", true);
        joints.push_back(parent = joint);
    }
    // Returns five sizes for each of five times, so entry 12 is the third joint at 0.4 seconds.
    // Infinite time stands for the values without animation. The last argument forces a new
    // evaluation, as a cached result would hide the change.
    const auto measure = [&] {
        std::vector<FbxVector4> sizes;
        for (const FbxTime& time :
             {FbxTime(FbxTime::kInfinite), Seconds(0), Seconds(0.4), Seconds(1), Seconds(2)})
            for (FbxNode* joint : joints)
                sizes.push_back(
                    joint->EvaluateGlobalTransform(time, FbxNode::eSourcePivot, false, true).GetS());
        return sizes;
    };
    // Has to come before the pass, which changes the scalings in place.
    const std::vector<FbxVector4> before = measure();
    mScene->UpdateScaleCompensate(top, *settings);
    const std::vector<FbxVector4> after = measure();
    // Keys that are nearly constant are reduced on the way.
    for (std::size_t i = 0; i < before.size(); ++i)
        EXPECT_EQ(after[i].Compare(before[i], 0.05), 0) << i << ": " << after[i][0] << " was " << before[i][0]
                                                        << ", " << after[i][1] << " " << before[i][1];
    FbxTransform::EInheritType type;
    joints[4]->GetTransformationInheritType(type);
    // Equal sizes alone would also result from a pass that does nothing. The changed type shows
    // that the joints were converted.
    EXPECT_EQ(type, FbxTransform::eInheritRotatedSpace);
}

TEST_F(FbxSceneScalingTest, ScalingPivotsStayInPlace) {
    constexpr FbxNode::EPivotSet kSet = FbxNode::eSourcePivot;
    FbxNode* parent = NewNode("parent", NewNode("top", mScene->GetRootNode()));
    // The scaling is the same on all axes, so it can be divided out exactly even though the joint
    // is rotated.
    parent->LclScaling = FbxDouble3(2, 2, 2);
    FbxNode* joint = NewNode("joint", parent);
    joint->SetTransformationInheritType(FbxTransform::eInheritWithoutParentLocalScale);
    joint->LclRotation = FbxDouble3(10, 20, 30);
    joint->LclScaling = FbxDouble3(3, 1, 0.5);
    joint->SetScalingPivot(kSet, FbxVector4(1, 2, 3));
    joint->SetScalingOffset(kSet, FbxVector4(0, 5, 0));
    // The whole matrix is compared, as a pivot or offset that no longer fits the new scaling would
    // move the joint and leave its size alone.
    const FbxAMatrix before = joint->EvaluateGlobalTransform();
    mScene->UpdateScaleCompensate(parent, *FbxIOSettings::Create(mManager, ""));
    EXPECT_EQ(joint->EvaluateGlobalTransform().Compare(before, 1e-9), 0);
}

TEST_F(FbxSceneScalingTest, SmallScalingsArentTakenForConstant) {
    FbxAnimLayer* layer = NewLayer("clip");
    FbxNode* parent = NewNode("parent", NewNode("top", mScene->GetRootNode()));
    FbxNode* joint = NewNode("joint", parent);
    joint->SetTransformationInheritType(FbxTransform::eInheritWithoutParentLocalScale);
    // With values this small, the new curve changes by less than 0.007 in all. A fixed tolerance
    // could take that for constant and drop the keys.
    joint->LclScaling.Set(FbxDouble3(0.01, 0.01, 0.01));
    FbxAnimCurve* above = parent->LclScaling.GetCurve(layer, "S", "X", true);
    for (const int second : {0, 1})
        above->KeySetValue(above->KeyAdd(Seconds(second)), 1.0f + 2.0f * float(second));
    mScene->UpdateScaleCompensate(parent, *FbxIOSettings::Create(mManager, ""));
    // The joint had no curve, and false asks for an existing one, so what comes back was made by
    // the pass.
    const FbxAnimCurve* curve = joint->LclScaling.GetCurve(layer, "S", "X", false);
    ASSERT_TRUE(curve);
    EXPECT_NEAR(curve->Evaluate(Seconds(0)), 0.01, 1e-6);
    // The parent is at 2 halfway between 1 and 3, and 0.01 / 2 is 0.005. The wider tolerance
    // allows for a curve that only comes close to the quotient between its keys.
    EXPECT_NEAR(curve->Evaluate(Seconds(0.5)), 0.005, 1e-4);
    EXPECT_NEAR(curve->Evaluate(Seconds(1)), 0.01 / 3, 1e-6);
}

TEST_F(FbxSceneScalingTest, NodesOfOneAttributeAreShownTogether) {
    FbxNode *first = NewNode("first"), *second = NewNode("second"), *other = NewNode("other");
    FbxSkeleton* shared = FbxSkeleton::Create(mScene, "");
    first->SetNodeAttribute(shared);
    second->SetNodeAttribute(shared);
    other->SetNodeAttribute(FbxSkeleton::Create(mScene, ""));
    // One hidden node is enough to hide the others that share its skeleton, even one that was
    // created earlier. The node with its own skeleton stays visible.
    second->Show.Set(false);
    mScene->SyncShowPropertyForInstance();
    EXPECT_FALSE(first->Show.Get());
    EXPECT_TRUE(other->Show.Get());
}

}  // namespace

}  // namespace fbxsdk
