/*
 * Exercises curve nodes in two halves: first the tree itself, with its children, layers, shared
 * time warps, clones, locks and callbacks, then the values that come out of it. A test builds a
 * node with Make, fills its channels with constants through SetValues or with keys through AddKey
 * and KeyRotation, and reads them back with Evaluate. Nodes that stand alone sit in a NodePtr,
 * while children, layers and warps are handled as plain pointers because the node they are put
 * into looks after them.
 */
#include "fbxsdk/curves/kfcurvenode.h"

#include <limits>
#include <memory>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxrotationorder.h"
#include "fbxsdk/curves/kdatatype.h"
#include "tests/fbxsdk/curves/curvenodefixture.h"

namespace fbxsdk {
namespace {

using Doubles = std::vector<double>;

// --- Structure ---

TEST_F(CurveNodeTest, NewNode) {
    const NodePtr node = Make("R", KFCL_EULER_XYZ);
    EXPECT_EQ(node->GetCount(), 0);
    // A common node starts with its own name as its time warp name, while a time warp node starts
    // with an empty one.
    EXPECT_STREQ(node->GetTimeWarpName(), "R");
    EXPECT_STREQ(node->GetTypeName(), "Lcl Rotation");
    EXPECT_TRUE(node->IsExpended() && node->IsMultiLayer());
    const NodePtr warp(KFCurveNodeCreate("W", KDataTypeTimeWarp::DataType));
    EXPECT_STREQ(warp->GetTimeWarpName(), "");
    // A type name that nobody knows still gives a node, and its type name reads as an empty
    // string, not as null.
    const NodePtr unknown(KFCurveNodeCreate("U", "V", "no such type"));
    EXPECT_STREQ(unknown->GetTypeName(), "");
}

// A child has one owner, whoever adds or ends it.
TEST_F(CurveNodeTest, ChildrenChangeOwners) {
    const NodePtr first = Make("A", KFCL_NONE, 3), second = Make("B");
    KFCurveNode* y = first->Get(1);
    // Adding a child that already has a parent moves it: first drops from 3 children to 2 before
    // anything is deleted.
    second->Add(y);
    EXPECT_EQ(first->GetCount(), 2);
    EXPECT_EQ(y->GetParent(), second.get());
    first->SortedAdd(y);
    EXPECT_EQ(second->GetCount(), 0);
    EXPECT_EQ(first->Find(y), 1);
    // The call goes to a node that is no longer the parent. The child is still removed from its
    // real owner, so first falls from 3 children back to 2.
    second->Delete(y);
    EXPECT_EQ(first->GetCount(), 2);

    const NodePtr container = Make("C");
    // A container only refers to its children. The parent stays as it was, and clearing the
    // container leaves the child alive in first.
    container->SetContainerType(KFCurveNode::kContainer);
    container->Add(first->Get(0));
    EXPECT_EQ(first->Get(0)->GetParent(), first.get());
    container->Clear();
    EXPECT_EQ(first->GetCount(), 2);
    // Index 2 is one past the end of two children. Remove throws for it, whereas Get answers a bad
    // index with null.
    EXPECT_THROW(first->Remove(2), std::runtime_error);
    EXPECT_EQ(first->Get(-1), nullptr);
}

TEST_F(CurveNodeTest, SortedAddIgnoresTheCase) {
    const NodePtr node = Make("N");
    for (const char* name : {"C", "A", "b", "a"}) {
        // Among names that differ only in case the newcomer goes in front: C, then AC, then AbC,
        // then aAbC.
        node->SortedAdd(KFCurveNodeCreate(name, nullptr));
    }
    std::string names;
    for (int i = 0; i < 4; ++i) {
        names += node->Get(i)->GetName();
    }
    EXPECT_EQ(names, "aAbC");
}

TEST_F(CurveNodeTest, Searching) {
    const NodePtr node = Make("Model");
    KFCurveNode* group = node->FindOrCreate("Transform", false);
    KFCurveNode* translation = KFCurveNodeCreate("Translation", KDataTypeLclTranslation::DataType);
    group->Add(translation);
    // The single letter is matched with its case, so "t" finds nothing, while whole names are
    // found in any case. The group called Transform is passed over although it also begins with a
    // T.
    EXPECT_EQ(node->FindRecursive("T"), translation);
    EXPECT_EQ(node->FindRecursive("t"), nullptr);
    EXPECT_EQ(node->FindRecursive("TRANSLATION"), translation);
    EXPECT_EQ(node->Find("transform"), 0);
    EXPECT_TRUE(node->IsChild(translation, true));
    // Without the second argument only direct children count, and the translation lies one level
    // deeper, inside the group.
    EXPECT_FALSE(node->IsChild(translation));
    for (const char* name : {"Rotation", "Scaling"}) {
        group->Add(KFCurveNodeCreate(
            name, *name == 'R' ? KDataTypeLclRotation::DataType : KDataTypeLclScaling::DataType));
    }
    KFCurve* curves[3][3];
    // The three transform nodes exist by now but have no channels, so the call fails. It succeeds
    // once each has its X, Y and Z.
    EXPECT_FALSE(node->GetTransformCurves(curves[0], curves[1], curves[2]));
    for (int i = 0; i < 3; ++i) {
        for (const char* axis : {"X", "Y", "Z"}) {
            group->Get(i)->FindOrCreate(axis);
        }
    }
    EXPECT_TRUE(node->GetTransformCurves(curves[0], curves[1], curves[2]));
    // The first index follows translation, rotation and scaling, the second the axis, so [2][1] is
    // the Y curve of the scaling.
    EXPECT_EQ(curves[2][1], group->Get(2)->Get(1)->FCurveGet());
}

TEST_F(CurveNodeTest, QuaternionsHaveAFourthChannel) {
    const NodePtr node = Make("R", KFCL_EULER_XYZ, 3);
    // Switching to quaternions adds a fourth channel with a curve of its own, and switching back
    // takes it away. The neutral value is then 0, 0, 0, 1, the quaternion that does not turn.
    node->SetLayerType(KFCL_QUAT);
    ASSERT_EQ(node->GetCount(), 4);
    EXPECT_NE(node->Get(3)->FCurveGet(), nullptr);
    double zero[4];
    node->GetZeroValues(zero);
    EXPECT_EQ(Doubles(zero, zero + 4), (Doubles{0, 0, 0, 1}));
    node->SetLayerType(KFCL_EULER_XYZ);
    EXPECT_EQ(node->GetCount(), 3);
    const NodePtr pair = Make("P", KFCL_NONE, 2);
    // Two channels are no rotation, so the node keeps them and gets no extra one.
    pair->SetLayerType(KFCL_QUAT);
    EXPECT_EQ(pair->GetCount(), 2);
}

TEST_F(CurveNodeTest, TimeWarpsAreSharedAndCounted) {
    NodePtr first = Make("A"), second = Make("B");
    KFCurveNode* warp = KFCurveNodeCreate("W", KDataTypeTimeWarp::DataType);
    warp->ReferenceAdd();  // as a reader's map does while it knows the warp by number
    first->TimeWarpSet(warp);
    second->TimeWarpSet(warp);
    second->TimeWarpSet(warp);
    // One reference is the test's own and one comes from each node. Setting the same warp twice on
    // second must not count twice, or the warp would outlive its users.
    EXPECT_EQ(warp->GetReferenceCount(), 3);
    first.reset();
    second->TimeWarpSet(nullptr);
    // Destroying first and setting null on second each give back one reference, which leaves the
    // one taken by hand for the last line to release.
    EXPECT_EQ(warp->GetReferenceCount(), 1);
    warp->ReferenceRelease();
}

TEST_F(CurveNodeTest, Layers) {
    const NodePtr node = Make("S", KFCL_MULT, 3);
    // The ids come out of order and 2 comes twice, yet the chain ends up sorted with one layer for
    // each id. Id 0 is the node itself.
    for (int id : {3, 1, 2, 2}) {
        node->CreateLayerAt(id);
    }
    EXPECT_EQ(LayerIds(*node), (std::vector{0, 1, 2, 3}));
    // A new layer of a multiplying node starts at 1, so that it changes nothing until somebody
    // sets it.
    EXPECT_EQ(node->LayerGet(2)->Get(1)->FCurveGet()->GetValue(), 1);
    EXPECT_EQ(node->LayerGet(2)->Get(1)->ObjectLayerGet(), node->Get(1));
    EXPECT_EQ(node->GetLayerNode(2)->GetLayerID(), 2);
    EXPECT_EQ(node->GetPreviousLayer(2)->GetLayerID(), 1);

    const NodePtr other = Make("S", KFCL_MULT, 3);
    other->CreateLayerAt(2);
    other->CreateLayerAt(5);
    other->LayerGet(5)->Get(0)->FCurveGet()->SetValue(55);
    // The copy takes over the other node's set of layers as well as their values: 1 and 3
    // disappear, 2 stays and 5 arrives with its 55.
    node->LayerCopyFromRecursive(other.get());
    EXPECT_EQ(LayerIds(*node), (std::vector{0, 2, 5}));
    EXPECT_EQ(node->LayerGet(5)->Get(0)->FCurveGet()->GetValue(), 55);

    // The removed layer is handed back to the caller, so a NodePtr has to take it.
    const NodePtr removed(node->RemoveLayer(2, false));
    EXPECT_EQ(LayerIds(*node), (std::vector{0, 5}));
    // With layers switched off the chain keeps what it has, but asking for layer 5 gives the node
    // itself and creating layer 7 adds nothing.
    node->SetMultiLayer(false);
    EXPECT_EQ(node->GetLayerNode(5), node.get());
    node->CreateLayerAt(7);
    EXPECT_EQ(LayerIds(*node), (std::vector{0, 5}));
}

TEST_F(CurveNodeTest, LongLayerChainsEnd) {
    const NodePtr node = Make("N");
    KFCurveNode* last = node.get();
    // There is nothing to expect here, as the check is the end of the scope. Tearing down 99,999
    // linked layers with one nested call for each could exhaust the stack. Starting from the last
    // layer each time also keeps the building quick.
    for (int id = 1; id < 100000; ++id) {
        last = last->LayerCreate(id);
    }
}

TEST_F(CurveNodeTest, ClonesAreTheirOwn) {
    const NodePtr node = Make("R", KFCL_EULER_XYZ, 3);
    AddKey(*node->Get(0)->FCurveGet(), 0, 5);
    node->SetRotationOrder(FbxEuler::eEulerZYX);
    const NodePtr clone(node->Clone());
    EXPECT_EQ(clone->Get(0)->FCurveGet()->KeyGetValue(0), 5);
    EXPECT_EQ(clone->GetRotationOrder(), FbxEuler::eEulerZYX);
    // A plain clone has its own time warp name, so the change does not reach the original.
    clone->SetTimeWarpName("other");
    EXPECT_STREQ(node->GetTimeWarpName(), "R");
    // Cloning with true shares that state instead: a name set through the copy shows in the
    // original, and the copy remembers its template.
    const NodePtr shaped(node->Clone(true));
    shaped->SetTimeWarpName("shared");
    EXPECT_STREQ(node->GetTimeWarpName(), "shared");
    EXPECT_EQ(shaped->TemplateGet(), node.get());

    int curves, keys, fewest, most;
    // Three curves hold one key between them, so the fewest is 0 and the most is 1.
    node->KeyGetCount(curves, keys, fewest, most);
    EXPECT_EQ((std::vector{curves, keys, fewest, most}), (std::vector{3, 1, 0, 1}));
    Make("E")->KeyGetCount(curves, keys, fewest, most);
    // Without any curve the minimum never gets lowered from its starting value. Callers have to
    // look at the number of curves before they use it.
    EXPECT_EQ(fewest, std::numeric_limits<int>::max());
}

TEST_F(CurveNodeTest, UserLocksProtectTheExtrapolation) {
    const NodePtr node = Make("N", KFCL_NONE, 1);
    KFCurveNode* x = node->Get(0);
    // The node has no curve of its own, only its channel has one, so there is nothing to set and
    // the call fails even without a lock.
    EXPECT_FALSE(node->SetPreExtrapolation(3, false));
    node->UserLockAdd();
    node->UserLockAdd();
    // Locks are counted. After two adds and one remove the channel is still locked through its
    // parent, so a call that respects locks fails and one that passes false gets through.
    node->UserLockRemove();
    EXPECT_FALSE(x->SetPostExtrapolation(3, true));
    EXPECT_TRUE(x->SetPostExtrapolation(3, false));
    node->UserLockRemove();
    EXPECT_TRUE(x->SetPostExtrapolationCount(2, true));
    EXPECT_EQ(x->FCurveGet()->GetPostExtrapolation(), 3u);
}

TEST_F(CurveNodeTest, Callbacks) {
    const NodePtr node = Make("N");
    std::vector<int> seen;
    // Each event adds two numbers to the list, its type and how many changes it stands for.
    const KFCurveNodeCallback record = [](KFCurveNode*, KFCurveNodeEvent* event, void* list) {
        auto* types = static_cast<std::vector<int>*>(list);
        types->push_back(event->mType);
        types->push_back(event->mEventCount);
    };
    node->SetVisibility(true);  // nobody listens
    node->CallbackRegister(record, &seen);
    node->SetVisibility(true);
    // While callbacks are disabled the changes are gathered. Enabling them again delivers the
    // three as a single event, the pair 20 and 3 behind the pair 1 and 1 from the visibility.
    node->CallbackEnable(false);
    node->FCurveSet(KFCurveCreate());
    node->FCurveReplace(KFCurveCreate());
    node->LayerCreate(1);
    node->CallbackEnable(true);
    EXPECT_EQ(seen, (std::vector{1, 1, 20, 3}));
    EXPECT_EQ(node->GetNodeUpdateId(), 4);
    // A callback may take itself off.
    node->CallbackRegister(
        [](KFCurveNode* self, KFCurveNodeEvent*, void*) {
            const auto noop = [](KFCurveNode*, KFCurveNodeEvent*, void*) {};
            self->CallbackUnregister(noop, nullptr);
        },
        nullptr);
    node->CallbackUnregister(record, &seen);
    node->SetVisibility(false);
    EXPECT_EQ(seen.size(), 4u);
}

TEST_F(CurveNodeTest, VisibilityOfOneChild) {
    const NodePtr node = Make("N", KFCL_NONE, 3);
    node->SetVisibility(true, true);
    EXPECT_TRUE(node->Get(1)->IsEditable());
    // The last argument picks one child by index. The node and the other children keep their
    // visibility, and index 9, which no child has, must do no harm.
    node->SetVisibility(false, false, false, 1);
    EXPECT_FALSE(node->Get(1)->GetVisibility());
    EXPECT_TRUE(node->GetVisibility() && node->Get(0)->GetVisibility());
    node->SetVisibility(false, false, false, 9);
}

// --- Evaluation ---

TEST_F(CurveNodeTest, LayersCombineByType) {
    const struct {
        // Without a type the layers add up just as with KFCL_ADD. Multiplying gives 1 * 10, 2 * 20
        // and 3 * 30.
        int mType;
        Doubles mResult;
    } cases[] = {{KFCL_NONE, {11, 22, 33}}, {KFCL_ADD, {11, 22, 33}}, {KFCL_MULT, {10, 40, 90}}};
    for (const auto& c : cases) {
        const NodePtr node = Make("N", c.mType, 3);
        SetValues(*node, {1, 2, 3});
        SetValues(*node->LayerCreate(1), {10, 20, 30});
        EXPECT_EQ(Evaluate(*node, 0), c.mResult);
        double values[3];
        // The return value points behind the last value written. For layer 3, which does not
        // exist, it equals the start of the buffer, meaning that nothing was written.
        EXPECT_EQ(node->EvaluateSpecificLayer(values, At(0), 1), values + 3);
        EXPECT_EQ(values[2], 30);
        EXPECT_EQ(node->EvaluateSpecificLayer(values, At(0), 3), values);
    }
}

// The number of channels is a file's choice.
TEST_F(CurveNodeTest, ManyChannels) {
    const NodePtr node = Make("N", KFCL_ADD, 10);
    KFCurveNode* layer = node->LayerCreate(1);
    SetValues(*node, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9});
    SetValues(*layer, {10, 10, 10, 10, 10, 10, 10, 10, 10, 10});
    const Doubles expected = {10, 11, 12, 13, 14, 15, 16, 17, 18, 19};
    // Ten channels are more than a rotation or a quaternion needs, so buffers of a fixed small
    // size would overflow. The first cached call fills the cache and the second reads from it, and
    // both must agree.
    EXPECT_EQ(Evaluate(*node, 0, true), expected);
    EXPECT_EQ(Evaluate(*node, 0, true), expected);
}

TEST_F(CurveNodeTest, RotationLayersComposeAsMatrices) {
    const NodePtr node = Make("R", KFCL_EULER_XYZ, 3);
    KFCurveNode* layer = node->LayerCreate(1);
    SetValues(*node, {10, 20, 30});
    SetValues(*layer, {40, -50, 60});
    FbxAMatrix first, second;
    first.SetR(FbxVector4(10, 20, 30));
    second.SetR(FbxVector4(40, -50, 60));
    // The base stands on the left of the product. Adding the angles would give 50 for X, which is
    // not what two turns in a row amount to.
    const FbxVector4 expected = (first * second).GetR();
    const Doubles values = Evaluate(*node, 0);
    for (int i = 0; i < 3; ++i) {
        EXPECT_NEAR(values[static_cast<std::size_t>(i)], expected[i], 1e-6);
    }
}

TEST_F(CurveNodeTest, QuaternionNodesGiveAngles) {
    const NodePtr node = Make("Q", KFCL_EULER_XYZ, 3);
    node->SetLayerType(KFCL_QUAT);
    KFCurveNode* layer = node->LayerCreate(1);
    // The fourth channel of a new quaternion layer starts at 1, which makes the layer an identity
    // that leaves the base as it is.
    EXPECT_EQ(layer->Get(3)->FCurveGet()->GetValue(), 1);
    const float half = std::sqrt(0.5f);
    // The sine and cosine of half the angle are both about 0.7071, so half the angle is 45 degrees
    // and the turn about Z is 90. The node has four channels but evaluates to three angles.
    SetValues(*node, {0, 0, half, half});
    const Doubles values = Evaluate(*node, 0);
    ASSERT_EQ(values.size(), 3u);
    EXPECT_NEAR(values[2], 90, 1e-4);
}

TEST_F(CurveNodeTest, TimeWarpReplacesTheTime) {
    const NodePtr node = Make("N", KFCL_NONE, 1);
    KFCurve* curve = node->Get(0)->FCurveGet();
    AddKey(*curve, 0, 0, kKeyLinear);
    AddKey(*curve, 2, 20, kKeyLinear);
    KFCurveNode* warp = KFCurveNodeCreate("W", KDataTypeTimeWarp::DataType);
    warp->CreateFCurve();
    // The warp is constant, so every time is read as 1 s. The curve gives 10 there, while the
    // unwarped 1.5 s would give 15.
    warp->FCurveGet()->SetValue(1);
    node->TimeWarpSet(warp);
    EXPECT_EQ(Evaluate(*node, 1.5), Doubles{10});
}

TEST_F(CurveNodeTest, CacheAnswersUntilCleared) {
    const NodePtr node = Make("N", KFCL_NONE, 3);
    SetValues(*node, {1, 2, 3});
    EXPECT_EQ(Evaluate(*node, 1, true), (Doubles{1, 2, 3}));
    EXPECT_TRUE(node->IsCandidate());
    // The cache does not notice new values: the same time still answers 1, 2, 3 when asked through
    // it. It has to be cleared after an edit.
    SetValues(*node, {4, 5, 6});
    EXPECT_EQ(Evaluate(*node, 1, true), (Doubles{1, 2, 3}));
    EXPECT_EQ(Evaluate(*node, 1), (Doubles{4, 5, 6}));
    node->CandidateClear(0, true);
    EXPECT_EQ(Evaluate(*node, 1, true), (Doubles{4, 5, 6}));
}

// Each mode goes through the keys, and half way between two turns about one axis lies the middle one.
TEST_F(CurveNodeTest, QuaternionInterpolation) {
    for (int mode = eQuatInterpOff; mode <= eQuatInterpSquad; ++mode) {
        for (std::uint32_t flags : {kKeyLinear, kCubicAuto, kCubicTCB}) {
            const NodePtr node = Make("R", KFCL_EULER_XYZ, 3);
            KeyRotation(*node, flags, FbxVector4(0, 0, 0), FbxVector4(0, 0, 90));
            node->SetUseQuaternion(static_cast<unsigned short>(mode));
            EXPECT_NEAR(Evaluate(*node, 0.5)[2], 45, 1e-3) << mode << ' ' << flags;
            // On a key and after the last one the result has to be exact, with no rounding from a
            // trip through quaternions. The two checks close to the keys then catch a jump between
            // a key and its segment.
            EXPECT_EQ(Evaluate(*node, 1)[2], 90) << mode << ' ' << flags;
            EXPECT_EQ(Evaluate(*node, 7)[2], 90) << mode << ' ' << flags;
            EXPECT_NEAR(Evaluate(*node, 1e-4)[2], 0, 0.1) << mode << ' ' << flags;
            EXPECT_NEAR(Evaluate(*node, 0.9999)[2], 90, 0.1) << mode << ' ' << flags;
        }
    }
}

// The slerp takes the one axis between the two rotations, whatever the Euler angles do.
TEST_F(CurveNodeTest, SlerpAboutAnyAxis) {
    const FbxVector4 from(30, 40, -50), to(-100, 60, 20);
    for (int order = FbxEuler::eEulerXYZ; order <= FbxEuler::eEulerZYX; ++order) {
        const NodePtr node = Make("R", KFCL_EULER_XYZ, 3);
        KeyRotation(*node, kKeyLinear, from, to);
        node->SetUseQuaternion(eQuatInterpAuto);
        node->SetRotationOrder(static_cast<FbxEuler::EOrder>(order));
        FbxAMatrix first, second, middle;
        const FbxRotationOrder rotationOrder(order);
        rotationOrder.V2M(first, from);
        rotationOrder.V2M(second, to);
        // A quarter of the way is used because weights swapped between the two ends would go
        // unnoticed in the middle.
        const Doubles values = Evaluate(*node, 0.25);
        rotationOrder.V2M(middle, FbxVector4(values[0], values[1], values[2]));
        // Different angles can describe the same rotation, so the matrices are compared and not
        // the angles.
        EXPECT_EQ(middle.Compare(first.Slerp(second, 0.25), 1e-5), 0) << order;
    }
}

TEST_F(CurveNodeTest, ConstantKeysHoldTheRotation) {
    for (const auto& [flags, expected] :
         {std::pair{kKeyConstant, 0.0}, {kKeyConstant | kKeyConstantNext, 90.0}}) {
        const NodePtr node = Make("R", KFCL_EULER_XYZ, 3);
        KeyRotation(*node, flags, FbxVector4(0, 0, 0), FbxVector4(0, 0, 90));
        for (int mode : {eQuatInterpClassic, eQuatInterpSquad}) {
            node->SetUseQuaternion(static_cast<unsigned short>(mode));
            // At 0.7 s a plain constant key still holds the 0 it started with, while the "next"
            // kind already shows the 90 of the following key.
            EXPECT_NEAR(Evaluate(*node, 0.7)[2], expected, 1e-6) << mode;
        }
    }
}

// A channel without a curve can't be interpolated, and must not be reached for.
TEST_F(CurveNodeTest, MissingChannelsFallBack) {
    const NodePtr node = Make("R", KFCL_EULER_XYZ, 3);
    KeyRotation(*node, kKeyLinear, FbxVector4(0, 0, 0), FbxVector4(0, 0, 90));
    node->SetUseQuaternion(eQuatInterpClassic);
    node->Get(1)->FCurveReplace(nullptr);
    // Only X and Z are left to write, and each is interpolated by itself: 0 and halfway to 90.
    EXPECT_EQ(Evaluate(*node, 0.5), (Doubles{0, 45}));
    FbxQuaternion p[4];
    node->GetQuaternionInterpolationBezierPoints(At(0.5), p[0], p[1], p[2], p[3]);
    EXPECT_EQ(p[0], FbxQuaternion());
}

TEST_F(CurveNodeTest, BezierPointsEndAtTheKeys) {
    const NodePtr node = Make("R", KFCL_EULER_XYZ, 3);
    const FbxVector4 from(10, 20, 30), to(50, -10, 70);
    KeyRotation(*node, kCubicAuto, from, to);
    node->SetUseQuaternion(eQuatInterpClassic);
    FbxQuaternion p[4];
    node->GetQuaternionInterpolationBezierPoints(At(0.5), p[0], p[1], p[2], p[3]);
    for (const auto& [point, angles] : {std::pair{p[0], from}, {p[3], to}}) {
        FbxAMatrix matrix;
        matrix.SetR(angles);
        // A quaternion and its negative are the same rotation, so the product may be 1 or -1. Only
        // the outer two control points lie on keys.
        EXPECT_NEAR(std::abs(matrix.GetQ().DotProduct(point)), 1, 1e-6);
    }
}

}  // namespace
}  // namespace fbxsdk
