// Keys, ranges and borrowed links of whole trees of legacy curve nodes.
#include "fbxsdk/curves/kfcurvenode.h"
#include "tests/fbxsdk/curves/curvenodefixture.h"

namespace fbxsdk {
namespace {

using Floats = std::vector<float>;

class CurveNodeEditTest : public CurveNodeTest {
protected:
    static KFCurve& Curve(KFCurveNode& node, int channel) { return *node.Get(channel)->FCurveGet(); }
};

TEST_F(CurveNodeEditTest, KeysAtOneTime) {
    const NodePtr node = Make("T", KFCL_ADD, 3);
    double values[] = {1, 2, 3};
    EXPECT_EQ(node->KeyAdd(At(1), values), values + 3);
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(Values(Curve(*node, i)), Floats{static_cast<float>(i + 1)});
        EXPECT_EQ(Curve(*node, i).KeyGetFlags(0), kKeyDefaultFlags);
    }
    // The answer is 2 when each channel matches, 1 when only some do and 0 when none does. With 2
    // and 3 as last arguments the same keys give 1, so more than the time is compared.
    EXPECT_EQ(node->IsKey(At(1)), 2);
    EXPECT_EQ(node->IsKey(At(1), nullptr, nullptr, 0.0, 2, 3), 1);
    AddKey(Curve(*node, 0), 2, 0);
    EXPECT_EQ(node->IsKey(At(2)), 1);
    EXPECT_EQ(node->IsKey(At(1.95)), 0);
    // The key at 2 is 0.05 away, within the tolerance of 0.1, but only channel 0 has it.
    EXPECT_EQ(node->IsKey(At(1.95), nullptr, nullptr, 0.1), 1);
    // A node without channels counts as a full match, as no channel lacks a key.
    EXPECT_EQ(Make("empty")->IsKey(At(0)), 2);

    // Between keys nothing is removed, and a pending candidate stays.
    Curve(*node, 1).CandidateSet(At(5), 9);
    EXPECT_FALSE(node->DeleteKey(At(1.5)));
    EXPECT_TRUE(Curve(*node, 1).IsCandidate());
    const bool onlyFirst[] = {true, false, false};
    // Removing a key also ends pending candidates, even on channel 1, which the mask leaves out.
    EXPECT_TRUE(node->DeleteKey(At(2), onlyFirst));
    EXPECT_FALSE(Curve(*node, 1).IsCandidate());
    EXPECT_TRUE(node->DeleteKey(At(1)));
    EXPECT_EQ(node->KeyGetCount(), 0);
}

TEST_F(CurveNodeEditTest, KeyTimes) {
    const NodePtr node = Make("T", KFCL_ADD, 2);
    FbxTime start = At(0), stop = At(10);
    EXPECT_FALSE(node->GetAnimationInterval(start, stop));
    EXPECT_EQ(node->GetFirstKeyTime(), kFbxTimeMinusInfinite);
    EXPECT_EQ(node->GetLastKeyTime(), kFbxTimeInfinite);

    AddKey(Curve(*node, 0), 2, 0);
    AddKey(Curve(*node, 1), 4, 0);
    AddKey(*node->LayerCreate(1)->Get(1)->FCurveGet(), 12, 0);
    // Widens the interval passed in, 0 to 10: the key at 2 leaves the start alone, and the layer's
    // key at 12 moves the stop. GetTimeSpan takes its start from the keys instead, which gives 2.
    EXPECT_TRUE(node->GetAnimationInterval(start, stop));
    EXPECT_EQ(start, At(0));
    EXPECT_EQ(stop, At(12));
    node->GetTimeSpan(start, stop);
    EXPECT_EQ(start, At(2));
    EXPECT_EQ(node->GetLastKeyTime(), At(4));
    EXPECT_EQ(node->GetLastKeyTime(nullptr, true), At(12));
    EXPECT_EQ(node->GetPrevKeyTime(At(2)), At(2)) << "none before";
    EXPECT_EQ(node->GetPrevKeyTime(At(20)), At(4));
    EXPECT_EQ(node->GetNextKeyTime(At(2)), At(4));
    EXPECT_EQ(node->GetNextKeyTime(At(4)), At(4)) << "none after";
    EXPECT_EQ(node->GetNextKeyTime(At(4), nullptr, true), At(12));
}

TEST_F(CurveNodeEditTest, CopiesRangesWithLayers) {
    const NodePtr node = Make("T", KFCL_ADD, 1);
    for (int i = 0; i < 4; ++i)
        AddKey(Curve(*node, 0), i, static_cast<float>(i));
    AddKey(*node->LayerCreate(3)->Get(0)->FCurveGet(), 9, 9);
    // The range limits only the keys of the base. Layer 3 comes along with its key at 9, which
    // lies outside the range.
    const NodePtr copy(node->Copy(At(1), At(2)));
    EXPECT_EQ(Values(Curve(*copy, 0)), (Floats{1, 2}));
    ASSERT_EQ(LayerIds(*copy), (std::vector<int>{0, 3}));
    EXPECT_EQ(Values(*copy->LayerGet()->Get(0)->FCurveGet()), Floats{9});
    // The last argument shifts the pasted keys by 5, so those at 1 and 2 land on 6 and 7, and the
    // node's own keys at 1 and 2 remain.
    node->Replace(copy.get(), At(1), At(2), false, true, At(5));
    EXPECT_EQ(Times(Curve(*node, 0)), (std::vector<double>{0, 1, 2, 3, 6, 7}));
    node->Delete(At(0.5), At(6.5));
    EXPECT_EQ(Times(Curve(*node, 0)), (std::vector<double>{0, 7}));
}

// A rotation put behind other keys goes on turning from there, in every rotation order.
TEST_F(CurveNodeEditTest, ReplacedRotationStaysContinuous) {
    for (const FbxEuler::EOrder order : {FbxEuler::eEulerXYZ, FbxEuler::eEulerZXY}) {
        const NodePtr node = Make("R", KFCL_EULER_XYZ, 3), source = Make("R", KFCL_EULER_XYZ, 3);
        node->SetRotationOrder(order);
        KeyRotation(*node, kKeyLinear, FbxVector4(350, 0, 0), FbxVector4(350, 0, 0));
        KeyRotation(*source, kKeyLinear, FbxVector4(0, 0, 0), FbxVector4(20, 0, 0));
        // The node stands at 350 where the source begins with 0, and the nearest equal angle is
        // 360. Both pasted keys get that offset, so 20 becomes 380.
        node->Replace(source.get(), At(0), At(1), false, true, At(1));
        EXPECT_EQ(Values(Curve(*node, 0)), (Floats{350, 360, 380}));
    }
    const NodePtr node = Make("R", KFCL_EULER_XYZ, 3);
    FbxVector4 offset;
    // The offset is filled in although the call returns false: 370 - 10 = 360.
    EXPECT_FALSE(node->GetContinuousOffset(offset, FbxVector4(10, 0, 0), FbxVector4(370, 0, 0)));
    EXPECT_EQ(offset, FbxVector4(360, 0, 0));
    double values[] = {179, 0, 0, -179, 0, 0};
    node->KeyAppend(At(0), values, true);
    // Appending with true continues from the key before: -179 + 360 = 181, only 2 away from 179.
    node->KeyAppend(At(1), values + 3, true);
    EXPECT_NEAR(Curve(*node, 0).KeyGetValue(1), 181, 1e-4);
}

// A node outlives those that it refers to.
TEST_F(CurveNodeEditTest, LinksEndWithTheirNode) {
    const NodePtr node = Make("R", KFCL_EULER_XYZ, 3);
    node->CreateLayerAt(1);
    KFCurveNode* child = node->LayerGet(1)->Get(0);
    ASSERT_EQ(child->ObjectLayerGet(), node->Get(0));
    // The layer's channel refers to the same channel of the base. Once that one is deleted the
    // link falls back to the channel itself, and the call that follows has to work without the old
    // target.
    node->Delete(0);
    EXPECT_EQ(child->ObjectLayerGet(), child);
    child->SetUseQuaternion(1);

    NodePtr other = Make("other");
    const NodePtr shaped(KFCurveNodeCreate(other.get()));
    node->DataNodeSet(other.get());
    shaped->DataNodeSet(other.get());
    // Both nodes still refer to this one as it goes. The template link becomes null, the data
    // links turn back to their own nodes, and the name taken from it stays.
    other.reset();
    EXPECT_EQ(shaped->TemplateGet(), nullptr);
    EXPECT_EQ(shaped->DataNodeGet(), shaped.get());
    EXPECT_EQ(node->DataNodeGet(), node.get());
    EXPECT_STREQ(shaped->GetName(), "other");
}

}  // namespace
}  // namespace fbxsdk
