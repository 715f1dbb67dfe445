/*
 * Checks how nodes are placed in the world from their local values, pivots, limits, targets and
 * animation, and how quaternions are blended. Most tests set local values on a parent and its
 * child and compare the evaluated matrices with ones worked out by hand. The evaluator remembers
 * its answers, so several tests ask, edit and ask again, or ask at a second time to get an answer
 * that isn't remembered yet. In matrix products the factor on the right acts first.
 */
#include "fbxsdk/animation/fbxanimevaluator.h"

#include <cmath>
#include <functional>
#include <iterator>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimevalclassic.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "tests/fbxsdk/animation/transforms.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

FbxAMatrix Scaling(double x, double y, double z) {
    return FbxAMatrix(FbxVector4(), FbxVector4(), FbxVector4(x, y, z));
}

// ---- Nodes without animation

class FbxAnimEvaluatorTest : public SceneTest {
protected:
    // The base class has to run first, because the nodes are created in the scene that it sets up.
    void SetUp() override {
        SceneTest::SetUp();
        mParent = NewNode("parent");
        mChild = NewNode("child", mParent);
    }

    FbxNode* mParent = nullptr;
    FbxNode* mChild = nullptr;
};

TEST_F(FbxAnimEvaluatorTest, GlobalTransformsRunDownTheHierarchy) {
    mParent->LclTranslation = FbxDouble3(10.0, 0.0, 0.0);
    mParent->LclRotation = FbxDouble3(0.0, 0.0, 90.0);
    mParent->LclScaling = FbxDouble3(2.0, 2.0, 2.0);
    mChild->LclTranslation = FbxDouble3(1.0, 0.0, 0.0);
    mChild->LclRotation = FbxDouble3(10.0, 20.0, 30.0);
    // The child's place (1, 0, 0) is doubled by the parent's scaling, turned by 90 degrees about Z
    // to (0, 2, 0) and then moved by 10 along X. The local matrix below must show nothing of this.
    ExpectNear(mChild->EvaluateGlobalTransform(kNow).GetT(), FbxVector4(10.0, 2.0, 0.0));
    ExpectNear(mChild->EvaluateGlobalTransform(kNow).GetS(), FbxVector4(2.0, 2.0, 2.0));
    ExpectNear(
        mChild->EvaluateLocalTransform(kNow),
        FbxAMatrix(FbxVector4(1.0, 0.0, 0.0), FbxVector4(10.0, 20.0, 30.0), FbxVector4(1.0, 1.0, 1.0)));
    ExpectNear(mChild->EvaluateLocalRotation(kNow), FbxVector4(10.0, 20.0, 30.0));
}

TEST_F(FbxAnimEvaluatorTest, RotationOrderCountsOnlyWhileLimitsAreActive) {
    mParent->LclRotation = FbxDouble3(10.0, 20.0, 30.0);
    mParent->SetRotationOrder(FbxNode::eSourcePivot, FbxEuler::eEulerZYX);
    mParent->SetPreRotation(FbxNode::eSourcePivot, FbxVector4(0.0, 90.0, 0.0));
    // The order ZYX and the pre-rotation are set already, but rotation isn't active yet, so the
    // angles count as plain XYZ and the pre-rotation is ignored.
    ExpectNear(mParent->EvaluateGlobalTransform(kNow), Rotation(10.0, 20.0, 30.0));
    mParent->SetRotationActive(true);
    // ZYX turns about Z first, which therefore stands on the right. The pre-rotation is applied
    // after all three and stands in front of them.
    const FbxAMatrix zyx = Rotation(10.0, 0.0, 0.0) * Rotation(0.0, 20.0, 0.0) * Rotation(0.0, 0.0, 30.0);
    ExpectNear(mParent->EvaluateGlobalTransform(kNow), Rotation(0.0, 90.0, 0.0) * zyx);
}

TEST_F(FbxAnimEvaluatorTest, InheritTypesPlaceTheParentsScaling) {
    mParent->LclScaling = FbxDouble3(1.0, 2.0, 3.0);
    mChild->LclRotation = FbxDouble3(0.0, 0.0, 90.0);
    mChild->LclScaling = FbxDouble3(5.0, 1.0, 1.0);
    const FbxAMatrix turn = Rotation(0.0, 0.0, 90.0);
    const FbxAMatrix parent = Scaling(1.0, 2.0, 3.0);
    const FbxAMatrix child = Scaling(5.0, 1.0, 1.0);
    // The child's X axis shows the difference. Type 0 scales before turning: 5 along X, then
    // turned to (0, 5, 0). Type 1 scales by the parent after the turn, where the axis lies along
    // Y, which gives (0, 10, 0). Type 2 leaves out the parent's scaling, which shows on the Y
    // axis: it has length 1 instead of 2.
    const FbxAMatrix expected[] = {turn * parent * child, parent * turn * child, turn * child};
    for (int type = 0; type < 3; ++type) {
        mChild->SetTransformationInheritType(static_cast<FbxTransform::EInheritType>(type));
        ExpectNear(mChild->EvaluateGlobalTransform(kNow), expected[type]);
    }
}

TEST_F(FbxAnimEvaluatorTest, LimitsClampWhatIsEvaluated) {
    mParent->GetScalingLimits().SetActive(true);
    // The limits must be active as a whole and for the single axis as well. Only X has an active
    // minimum, so Y and Z keep 0.5 although the minimum set for them is 1.
    mParent->GetScalingLimits().SetMinActive(true, false, false);
    mParent->GetScalingLimits().SetMin(FbxDouble3(1.0, 1.0, 1.0));
    mParent->LclScaling = FbxDouble3(0.5, 0.5, 0.5);
    ExpectNear(mParent->EvaluateLocalScaling(kNow), FbxVector4(1.0, 0.5, 0.5));
}

TEST_F(FbxAnimEvaluatorTest, TheOtherPivotSetLeavesNoTrace) {
    mParent->LclRotation = FbxDouble3(0.0, 0.0, 90.0);
    mParent->SetRotationPivot(FbxNode::eDestinationPivot, FbxVector4(1.0, 0.0, 0.0));
    // Turned by 90 degrees about the point (1, 0, 0), the origin goes to (1, -1, 0). The pivot
    // belongs to the destination set and must not remain in the node's transform, or the next
    // question about the source set would be answered with it.
    ExpectNear(mParent->EvaluateGlobalTransform(kNow, FbxNode::eDestinationPivot).GetT(),
               FbxVector4(1.0, -1.0, 0.0));
    EXPECT_FALSE(mParent->GetTransform().HasRPivot());
    // Asked at another time, so that the answer is worked out anew and not taken from memory.
    ExpectNear(mParent->EvaluateGlobalTransform(kLater).GetT(), FbxVector4(0.0, 0.0, 0.0));
}

// Every edit that moves a node, found by what it leaves stale: the answers after it must be those of an
// evaluator that remembers nothing.
TEST_F(FbxAnimEvaluatorTest, AnEditReachesWhatDependsOnIt) {
    constexpr FbxNode::EPivotSet kSet = FbxNode::eSourcePivot;
    FbxNode* leaf = NewNode("leaf", mChild);
    FbxNode* other = NewNode("other");
    FbxNode* looking = NewNode("looking");
    // These nodes depend on others without being below them. One looks at the leaf with a node for
    // its up direction, one hangs below the looking node, and one looks without an up node, so
    // that the axes of the scene matter to it.
    looking->SetTarget(leaf);
    looking->SetTargetUp(other);
    FbxNode* below = NewNode("below", looking);
    FbxNode* levelled = NewNode("levelled");
    levelled->SetTarget(leaf);
    // A reference clone takes its values from the node it was made from, so edits of the parent
    // have to reach it as well.
    FbxNode* clone = static_cast<FbxNode*>(mParent->Clone(FbxObject::eReferenceClone, mScene));
    FbxNode* const nodes[] = {mParent, mChild, leaf, other, looking, below, levelled, clone};
    const FbxVector4 places[] = {{1.0, 2.0, 3.0}, {4.0, -1.0, 2.0}, {3.0, 5.0, 1.0}, {-2.0, 8.0, 1.0},
                                 {7.0, 1.0, 9.0}, {1.0, 1.0, 1.0},  {2.0, 0.0, 6.0}};
    // There is one place fewer than there are nodes: the clone comes last and gets none of its
    // own.
    for (std::size_t i = 0; i < std::size(places); ++i)
        nodes[i]->LclTranslation = places[i].GetXYZ();

    FbxAnimLayer* base = NewLayer("clip");
    FbxAnimStack* stack = mScene->GetCurrentAnimationStack();
    FbxAnimLayer* layer = FbxAnimLayer::Create(mScene, "layer");
    stack->AddMember(layer);
    FbxAnimCurveNode* curveNode = mParent->LclRotation.GetCurveNode(layer, true);
    FbxAnimCurve* curve = curveNode->CreateCurve("R", 0);
    curve->KeyAdd(FbxTime(0));
    curve->KeySetValue(0, 10.0f);
    FbxAnimStack* emptyStack = FbxAnimStack::Create(mScene, "empty");

    // The edits build on each other and run in this order. "layer in" puts back what "layer out"
    // removed, the limits are switched off after they were set, and the parent is destroyed last
    // because the edits before it still use it.
    const struct {
        const char* mWhat;
        std::function<void()> mEdit;
    } edits[] = {
        {"property", [&] { mParent->LclTranslation = FbxDouble3(5.0, 0.0, 0.0); }},
        {"scaling", [&] { mParent->LclScaling = FbxDouble3(1.0, 2.0, 3.0); }},
        {"pre-rotation",
         [&] {
             mParent->SetRotationActive(true);
             mParent->SetPreRotation(kSet, FbxVector4(0.0, 30.0, 0.0));
         }},
        {"pivot", [&] { mParent->SetRotationPivot(kSet, FbxVector4(0.0, 2.0, 0.0)); }},
        {"transform", [&] { mParent->GetTransform().SetROffset(FbxVector4(3.0, 0.0, 0.0)); }},
        {"limit",
         [&] {
             mChild->TranslationActive = true;
             mChild->GetTranslationLimits().SetMinXActive(true);
             // Evaluating in the middle of the edit makes the evaluator remember an answer with
             // the active limit. The new minimum must then make that answer stale by itself, and
             // not by grace of the changes before it.
             mChild->EvaluateGlobalTransform(kNow);
             mChild->GetTranslationLimits().SetMin(FbxDouble3(9.0, 0.0, 0.0));
         }},
        {"no limits", [&] { mChild->GetTranslationLimits().SetActive(false); }},
        // While nothing else that the looking node depends on stands below it.
        {"up target", [&] { other->LclTranslation = FbxDouble3(-5.0, 1.0, 7.0); }},
        {"parent", [&] { other->AddChild(leaf); }},
        {"no up target", [&] { looking->SetTargetUp(nullptr); }},
        {"target", [&] { looking->SetTarget(mParent); }},
        {"rotation after the target", [&] { looking->SetPostTargetRotation(FbxVector4(0.0, 20.0, 0.0)); }},
        {"axes", [&] { mScene->GetGlobalSettings()->SetAxisSystem(FbxAxisSystem::ModelerZUp); }},
        {"key", [&] { curve->KeySetValue(0, 20.0f); }},
        {"key in full", [&] { curve->KeySet(0, FbxTime(0), 30.0f); }},
        {"key in full again", [&] { curve->KeySet(0, FbxTime(0), 40.0f); }},
        {"key replaced", [&] { curve->KeyAdd(FbxTime(0), FbxAnimCurveKey(FbxTime(0), 50.0f)); }},
        {"key replaced again", [&] { curve->KeyAdd(FbxTime(0), FbxAnimCurveKey(FbxTime(0), 60.0f)); }},
        {"channel", [&] { curveNode->GetChannel(1).Set(15.0); }},
        {"weight", [&] { layer->Weight = 50.0; }},
        {"animated weight", [&] { layer->Weight.GetCurveNode(layer, true)->GetChannel(0).Set(25.0); }},
        {"mute", [&] { layer->Mute = true; }},
        {"not mute", [&] { layer->Mute = false; }},
        {"layer out", [&] { stack->RemoveMember(layer); }},
        {"layer in", [&] { stack->AddMember(layer); }},
        {"other stack", [&] { mScene->SetCurrentAnimationStack(emptyStack); }},
        {"stack", [&] { mScene->SetCurrentAnimationStack(stack); }},
        {"curve node on another layer",
         [&] {
             // The curve node stays connected to its property and only changes layers. The layer
             // it leaves has a weight below 100 and the base layer has its own, so the result
             // differs.
             layer->RemoveMember(curveNode);
             base->AddMember(curveNode);
         }},
        {"no curve", [&] { curve->Destroy(); }},
        {"no curve node", [&] { curveNode->Destroy(); }},
        {"no parent", [&] { mParent->Destroy(); }},
    };
    // The answers are copied, as the evaluator overwrites the matrices it has returned. The parent
    // is left out because the last edit destroys it. Its pointer is only compared from then on,
    // not followed.
    const auto evaluate = [&](bool applyTarget) {
        std::vector<FbxAMatrix> answers;
        for (FbxNode* node : nodes) {
            if (node != mParent) answers.push_back(node->EvaluateGlobalTransform(kNow, kSet, applyTarget));
        }
        return answers;
    };
    for (const auto& edit : edits) {
        SCOPED_TRACE(edit.mWhat);
        const std::vector<FbxAMatrix> before = evaluate(true);
        // The result isn't needed. This makes the evaluator remember the answers without targets
        // too, so that the edit has both kinds to make stale.
        evaluate(false);
        edit.mEdit();
        const std::vector<FbxAMatrix> after[] = {evaluate(false), evaluate(true)};
        // Guards the test itself: an edit that moved nothing would pass even if the evaluator
        // never noticed it.
        EXPECT_TRUE(after[1] != before) << "the edit moves nothing";
        // After the reset nothing is remembered, so the next answers are computed from scratch and
        // serve as the truth. The flag doubles as an index, false being the first entry of after.
        mScene->GetAnimationEvaluator()->Reset();
        for (const bool applyTarget : {false, true}) {
            const std::vector<FbxAMatrix> fresh = evaluate(applyTarget);
            for (std::size_t i = 0; i < fresh.size(); ++i)
                ExpectNear(after[applyTarget][i], fresh[i]);
        }
    }
}

TEST_F(FbxAnimEvaluatorTest, AnswersStayReadable) {
    // Held as references on purpose. Edits and a change of the current stack leave the matrices as
    // they were, until the next evaluation writes new values into the same place. Evaluating the
    // child also renews the parent, so both then show 1.
    const FbxAMatrix& parent = mParent->EvaluateGlobalTransform(kNow);
    const FbxAMatrix& child = mChild->EvaluateGlobalTransform(kNow);
    mParent->LclTranslation = FbxDouble3(1.0, 0.0, 0.0);
    mScene->SetCurrentAnimationStack(FbxAnimStack::Create(mScene, "clip"));
    EXPECT_EQ(parent.GetT()[0], 0.0);
    EXPECT_EQ(&mChild->EvaluateGlobalTransform(kNow), &child);
    EXPECT_EQ(parent.GetT()[0], 1.0);
    EXPECT_EQ(child.GetT()[0], 1.0);
}

// Answers for the source pivots, for the destination pivots and with targets applied are different
// answers for the same node and time. The child's offset of 7 in the destination set tells the
// first two apart.
TEST_F(FbxAnimEvaluatorTest, AnswersForDifferentQuestionsAreKeptApart) {
    constexpr FbxNode::EPivotSet kSets[] = {FbxNode::eSourcePivot, FbxNode::eDestinationPivot};
    FbxNode* target = NewNode("target", mChild);
    target->LclTranslation = FbxDouble3(0.0, 0.0, 5.0);
    mParent->SetTarget(mChild);
    mChild->LclTranslation = FbxDouble3(0.0, 0.0, 2.0);
    mChild->SetRotationOffset(kSets[1], FbxVector4(7.0, 0.0, 0.0));
    // A node that looks at something below the parent must not leave the parent as if it had no target.
    FbxNode* looking = NewNode("looking");
    looking->SetTarget(target);
    looking->EvaluateGlobalTransform(kNow, kSets[0], true);
    // The second round gets remembered answers, which must not have been mixed up by the first.
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(mChild->EvaluateGlobalTransform(kNow, kSets[0]).GetT()[0], 0.0);
        EXPECT_EQ(mChild->EvaluateGlobalTransform(kNow, kSets[1]).GetT()[0], 7.0);
        ExpectNear(mParent->EvaluateGlobalTransform(kNow, kSets[0], true).GetRow(0),
                   FbxVector4(0.0, 0.0, 1.0));
    }
}

TEST_F(FbxAnimEvaluatorTest, ANodeKeepsItsOwnPlaceBelowAHiddenOne) {
    mParent->LclTranslation = FbxDouble3(10.0, 0.0, 0.0);
    // A scaling of zero can't be undone, so the child's local matrix can't be found by dividing
    // its global one by the parent's. It has to come from the child's own values.
    mParent->LclScaling = FbxDouble3(0.0, 0.0, 0.0);
    mChild->LclTranslation = FbxDouble3(1.0, 2.0, 3.0);
    mChild->LclRotation = FbxDouble3(10.0, 20.0, 30.0);
    mChild->LclScaling = FbxDouble3(1.0, 2.0, 3.0);
    ExpectNear(
        mChild->EvaluateLocalTransform(kNow),
        FbxAMatrix(FbxVector4(1.0, 2.0, 3.0), FbxVector4(10.0, 20.0, 30.0), FbxVector4(1.0, 2.0, 3.0)));
}

TEST_F(FbxAnimEvaluatorTest, NodesOutsideScenesShareTheDefaultEvaluator) {
    // Created in the manager and not in a scene, so there is no scene whose evaluator it could
    // use.
    FbxNode* loose = FbxNode::Create(mManager, "loose");
    loose->LclTranslation = FbxDouble3(1.0, 2.0, 3.0);
    EXPECT_EQ(loose->GetAnimationEvaluator(), mManager->GetDefaultAnimationEvaluator());
    EXPECT_NE(mParent->GetAnimationEvaluator(), loose->GetAnimationEvaluator());
    ExpectNear(loose->EvaluateGlobalTransform(kNow).GetT(), FbxVector4(1.0, 2.0, 3.0));
    // Without an evaluator of its own the scene falls back on the shared default one, and its
    // nodes still evaluate.
    mScene->SetAnimationEvaluator(nullptr);
    EXPECT_EQ(mParent->GetAnimationEvaluator(), loose->GetAnimationEvaluator());
    mParent->LclTranslation = FbxDouble3(4.0, 5.0, 6.0);
    EXPECT_EQ(mParent->LclTranslation.EvaluateValue(kNow), FbxDouble3(4.0, 5.0, 6.0));
}

TEST_F(FbxAnimEvaluatorTest, LongChainsAndCirclesEnd) {
    FbxNode* last = mChild;
    // Deep enough to exhaust the stack if each level of the hierarchy cost a nested call. The
    // steps of 1 add up exactly in a double, so the sum is compared without a tolerance.
    for (int i = 0; i < 20000; ++i) {
        last = NewNode("link", last);
        last->LclTranslation = FbxDouble3(1.0, 0.0, 0.0);
    }
    EXPECT_EQ(last->EvaluateGlobalTransform(kNow).GetT()[0], 20000.0);
    // This makes the topmost parent a child of the last link and closes a circle. No result is
    // expected from it, the evaluation just has to come back.
    last->ConnectSrcObject(mParent);
    last->EvaluateGlobalTransform(kLater);
}

TEST_F(FbxAnimEvaluatorTest, LooksAtItsTarget) {
    FbxNode* target = NewNode("target");
    target->LclTranslation = FbxDouble3(0.0, 0.0, 5.0);
    mChild->SetTarget(target);
    // Targets are ignored unless they are asked for, so the child stands unturned here.
    ExpectNear(mChild->EvaluateGlobalTransform(kNow), FbxAMatrix());
    const FbxAMatrix& turned = mChild->EvaluateGlobalTransform(kNow, FbxNode::eSourcePivot, true, true);
    // The X axis points at the target, Y stays upright, and Z follows as their cross product: (0,
    // 0, 1) x (0, 1, 0) is (-1, 0, 0).
    ExpectNear(turned.GetRow(0), FbxVector4(0.0, 0.0, 1.0));
    ExpectNear(turned.GetRow(1), FbxVector4(0.0, 1.0, 0.0));
    ExpectNear(turned.GetRow(2), FbxVector4(-1.0, 0.0, 0.0));
    // Straight above, where the usual up direction is of no use.
    target->LclTranslation = FbxDouble3(0.0, 5.0, 0.0);
    // X and the up direction are parallel now and span no plane. The Z axis of the world takes the
    // place of the up direction.
    const FbxAMatrix& up = mChild->EvaluateGlobalTransform(kLater, FbxNode::eSourcePivot, true);
    ExpectNear(up.GetRow(0), FbxVector4(0.0, 1.0, 0.0));
    ExpectNear(up.GetRow(1), FbxVector4(0.0, 0.0, 1.0));
}

TEST_F(FbxAnimEvaluatorTest, LooksAtItsTargetInAMirroredWorld) {
    FbxNode* target = NewNode("target");
    target->LclTranslation = FbxDouble3(0.0, 0.0, 5.0);
    mChild->SetTarget(target);
    // Each scaling has one or three negative factors, so the determinant is negative every time. X
    // must still point at the target and not away from it, and Y must stay upright. What is
    // mirrored is thus left to the third axis.
    for (const FbxDouble3& scaling : {FbxDouble3(-2.0, -2.0, -2.0), FbxDouble3(-2.0, 2.0, 2.0),
                                      FbxDouble3(2.0, -2.0, 2.0), FbxDouble3(2.0, 2.0, -2.0)}) {
        mParent->LclScaling = scaling;
        const FbxAMatrix& turned = mChild->EvaluateGlobalTransform(kNow, FbxNode::eSourcePivot, true, true);
        ExpectNear(turned.GetRow(0), FbxVector4(0.0, 0.0, 2.0));
        ExpectNear(turned.GetRow(1), FbxVector4(0.0, 2.0, 0.0));
        EXPECT_LT(turned.Determinant(), 0.0);
    }
}

TEST_F(FbxAnimEvaluatorTest, KeepsItsSizeWhereverTheTargetsStand) {
    FbxNode* target = NewNode("target");
    FbxNode* above = NewNode("above");
    // The rotation makes it visible that the node keeps its own orientation when the target gives
    // no direction.
    mChild->LclRotation = FbxDouble3(10.0, 20.0, 30.0);
    mChild->SetTarget(target);
    // In the same place, which is no direction.
    ExpectNear(mChild->EvaluateGlobalTransform(kNow, FbxNode::eSourcePivot, true),
               Rotation(10.0, 20.0, 30.0));
    // Both in one line with the node.
    mChild->SetTargetUp(above);
    for (const FbxDouble3& place : {FbxDouble3(5.0, 0.0, 0.0), FbxDouble3(0.0, 0.0, 5.0)}) {
        target->LclTranslation = place;
        above->LclTranslation = place;
        // With target and up node in one line the cross product is zero. Used as it is, it would
        // flatten an axis, so the size is checked along with the direction, which falls back to
        // the usual up.
        const FbxAMatrix& turned = mChild->EvaluateGlobalTransform(kNow, FbxNode::eSourcePivot, true, true);
        ExpectNear(turned.GetRow(1), FbxVector4(0.0, 1.0, 0.0));
        ExpectNear(turned.GetS(), FbxVector4(1.0, 1.0, 1.0));
    }
}

TEST_F(FbxAnimEvaluatorTest, ATargetBelowTheNodeEvaluatesRightAfterwards) {
    mParent->LclTranslation = FbxDouble3(1.0, 0.0, 0.0);
    mChild->LclTranslation = FbxDouble3(0.0, 0.0, 5.0);
    mParent->SetTarget(mChild);
    // To look at its own child the parent needs the child's place, which depends on the parent in
    // turn. That inner question must use the parent as it stands without a target. If the turned
    // parent were remembered instead, the child would end up at (-4, 0, 0) and not at (1, 0, 5).
    mParent->EvaluateGlobalTransform(kNow, FbxNode::eSourcePivot, true);
    mParent->EvaluateGlobalTransform(kNow, FbxNode::eSourcePivot, false, true);
    ExpectNear(mChild->EvaluateGlobalTransform(kNow).GetT(), FbxVector4(1.0, 0.0, 5.0));
}

// The way back has to undo the parent, the pivot, the pre-rotation and the rotation order. It does
// so for each inherit type, since these differ in where the parent's scaling of (2, 4, 3) goes.
TEST_F(FbxAnimEvaluatorTest, LocalValuesComeBackFromAGlobalMatrix) {
    mParent->LclTranslation = FbxDouble3(1.0, 2.0, 3.0);
    mParent->LclRotation = FbxDouble3(0.0, 45.0, 0.0);
    mChild->SetRotationActive(true);
    mChild->SetRotationOrder(FbxNode::eSourcePivot, FbxEuler::eEulerYXZ);
    mChild->SetPreRotation(FbxNode::eSourcePivot, FbxVector4(0.0, 0.0, 90.0));
    mChild->SetRotationPivot(FbxNode::eSourcePivot, FbxVector4(0.0, 4.0, 0.0));
    mChild->LclTranslation = FbxDouble3(5.0, 6.0, 7.0);
    mChild->LclRotation = FbxDouble3(10.0, 20.0, 30.0);
    mChild->LclScaling = FbxDouble3(1.0, 2.0, 3.0);
    mParent->LclScaling = FbxDouble3(2.0, 4.0, 3.0);
    for (int type = 0; type < 3; ++type) {
        SCOPED_TRACE(type);
        mChild->SetTransformationInheritType(static_cast<FbxTransform::EInheritType>(type));
        // Copied, because the evaluations that follow may write into the matrix that was returned.
        const FbxAMatrix global = mChild->EvaluateGlobalTransform(kNow);
        FbxVector4 t, r, s;
        mChild->GetAnimationEvaluator()->ComputeLocalTRSFromGlobal(t, r, s, mChild, global, kNow);
        ExpectNear(t, FbxVector4(5.0, 6.0, 7.0), "translation");
        ExpectNear(r, FbxVector4(10.0, 20.0, 30.0), "rotation");
        ExpectNear(s, FbxVector4(1.0, 2.0, 3.0), "scaling");
    }
}

// ---- Quaternions

TEST(FbxAnimEvalQuaternionTest, WeightScalesTheAngle) {
    // The components are x, y, z and w, with the sine and cosine of half the angle. A turn of 1
    // radian weighted by 0.5 becomes one of 0.5 radians, so 0.5 turns into 0.25 inside the
    // functions.
    double half[4] = {std::sin(0.5), 0.0, 0.0, std::cos(0.5)};
    QWeight(half, 0.5);
    EXPECT_NEAR(half[0], std::sin(0.25), 1e-15);
    EXPECT_NEAR(half[3], std::cos(0.25), 1e-15);
    // The identity has no axis and the sine of its angle is zero, so a weight must leave it as it
    // is and not divide by that sine.
    double identity[4] = {0.0, 0.0, 0.0, 1.0};
    QWeight(identity, 7.0);
    EXPECT_EQ(identity[3], 1.0);
}

TEST(FbxAnimEvalQuaternionTest, SlerpTakesTheShorterWay) {
    struct Case {
        double from[4], to[4], weight, expected[4];
    };
    // In the first case the product of the two is -0.8, so the long way round would be taken. The
    // end is negated instead, and a weight of 1 gives the same rotation with opposite signs. The
    // last case goes half the way to a half turn about Z, which is a quarter turn with the sine
    // and cosine of 45 degrees.
    const Case cases[] = {
        {{0.0, 0.0, 0.0, 1.0}, {0.0, 0.0, 0.6, -0.8}, 1.0, {0.0, 0.0, -0.6, 0.8}},
        {{0.0, 0.0, 0.0, 1.0}, {0.0, 0.0, 0.0, -1.0}, 0.3, {0.0, 0.0, 0.0, -1.0}},
        {{0.0, 0.0, 0.6, 0.8}, {0.0, 0.0, -0.6, -0.8}, 0.0, {0.0, 0.0, 0.6, 0.6}},
        {{0.0, 0.0, 0.0, 1.0}, {0.0, 0.0, 1.0, 0.0}, 0.5, {0.0, 0.0, std::sqrt(0.5), std::sqrt(0.5)}},
    };
    for (const Case& c : cases) {
        double result[4];
        QSlerp(result, c.from, c.to, c.weight);
        for (int i = 0; i < 4; ++i)
            EXPECT_NEAR(result[i], c.expected[i], 1e-12) << c.weight << " component " << i;
    }
}

}  // namespace
}  // namespace fbxsdk
