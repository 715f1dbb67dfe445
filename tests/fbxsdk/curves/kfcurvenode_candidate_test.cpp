// Candidates of legacy curve nodes with layers.
#include "fbxsdk/curves/kfcurvenode.h"
#include "tests/fbxsdk/curves/curvenodefixture.h"

namespace fbxsdk {
namespace {

using Floats = std::vector<float>;
using Doubles = std::vector<double>;

class CurveCandidateTest : public CurveNodeTest {
protected:
    static KFCurve& Curve(KFCurveNode& node, int channel) { return *node.Get(channel)->FCurveGet(); }
    // The second set of values goes on a layer with id 1, the id that the tests pass to the
    // candidate calls.
    static NodePtr Layered(int type, std::vector<float> base, std::vector<float> layer) {
        NodePtr node = Make("N", type, 3);
        SetValues(*node, std::move(base));
        SetValues(*node->LayerCreate(1), std::move(layer));
        return node;
    }
};

TEST_F(CurveCandidateTest, TheLayerMakesUpForTheOthers) {
    // The layer gets what the base leaves of the total: 5 - 1 = 4 when adding, 4 / 2 = 2 when
    // multiplying. The layer's present values, such as 10, 20 and 30, play no part. Over a base of
    // 0 the total of 4 is passed on undivided.
    const struct {
        int mType;
        Floats mBase, mLayer;
        Doubles mTotal, mExpected;
    } cases[] = {
        {KFCL_ADD, {1, 2, 3}, {10, 20, 30}, {5, 5, 5}, {4, 3, 2}},
        {KFCL_MULT, {2, 2, 2}, {1, 1, 1}, {4, 6, 8}, {2, 3, 4}},
        {KFCL_MULT, {0, 2, 2}, {1, 1, 1}, {4, 6, 8}, {4, 3, 4}},  // nothing makes up for a scale of 0
    };
    for (const auto& [type, base, layer, total, expected] : cases) {
        const NodePtr node = Layered(type, base, layer);
        Doubles values(3);
        node->ComputeCandidateForLayer(values.data(), total.data(), At(0), 1);
        EXPECT_EQ(values, expected);
    }
    // As a candidate: the layer is found first, and a layer consumes nothing.
    const NodePtr node = Layered(KFCL_ADD, {1, 2, 3}, {10, 20, 30});
    double total[] = {5, 5, 5};
    // The returned pointer tells how many values were used: none when called on the layer itself,
    // three when called on the base node.
    EXPECT_EQ(node->LayerGet(1)->CandidateSet(At(1), total, 1), total);
    EXPECT_EQ(node->CandidateSet(At(1), total, 1), total + 3);
    EXPECT_EQ(Evaluate(*node, 1), (Doubles{5, 5, 5}));
    // The layer holds its own share of 4, 3 and 2, not the total. The fourth slot stays 0, since
    // only one value per channel is written.
    Doubles values(4);
    FbxTime time;
    EXPECT_NE(node->CandidateGetSpecificLayer(values.data(), time, 1), nullptr);
    EXPECT_EQ(values, (Doubles{4, 3, 2, 0}));
    EXPECT_EQ(time, At(1));
}

TEST_F(CurveCandidateTest, MissingLayerIsNeutral) {
    const NodePtr node = Make("S", KFCL_MULT, 3);
    Doubles values(3);
    FbxTime time;
    // The values are filled in even when the return is null, here with 1 because that changes
    // nothing in a product.
    EXPECT_EQ(node->CandidateGetSpecificLayer(values.data(), time, 4), nullptr);
    EXPECT_EQ(values, (Doubles{1, 1, 1}));
}

TEST_F(CurveCandidateTest, KeysGiveTheTotalThroughAllLayers) {
    for (const int type : {KFCL_ADD, KFCL_EULER_XYZ, KFCL_QUAT}) {
        const NodePtr node = Make("N", type, type == KFCL_QUAT ? 4 : 3);
        // The quaternion node has four channels and a base of unit length, 0.36 + 0.64 = 1. Its
        // total is still given as three values, so the pointer moves by 3 for each type.
        SetValues(*node, type == KFCL_QUAT ? Floats{0, 0, 0.6f, 0.8f} : Floats{10, 20, 30});
        node->CreateLayerAt(1);
        double total[] = {25, -35, 45};
        EXPECT_EQ(node->CandidateSet(At(1), total, 1), total + 3);
        // The candidate belongs to layer 1, so its keys go there and the base stays without any,
        // while both together must still give the total.
        EXPECT_TRUE(node->CandidateKey(nullptr, 1));
        EXPECT_FALSE(node->IsCandidate());
        EXPECT_EQ(Times(Curve(*node->LayerGet(1), 0)), Doubles{1});
        EXPECT_EQ(node->KeyGetCount(), 0) << "the base layer";
        const Doubles values = Evaluate(*node, 1);
        for (std::size_t i = 0; i < 3; ++i)
            EXPECT_NEAR(values[i], total[i], 1e-3) << type;
    }
    // Neither a time nor a candidate: no key.
    const NodePtr node = Make("T", KFCL_ADD, 3);
    EXPECT_TRUE(node->CandidateKey());
    EXPECT_EQ(node->KeyGetCount(), 0);
    const bool onlySecond[] = {false, true, false};
    // A time passed in lets the call set a key without a candidate, here on the second channel
    // alone.
    node->CandidateKey(nullptr, 0, onlySecond, false, kKeyLinear, 0, 0, true, At(3));
    EXPECT_EQ(Times(Curve(*node, 1)), Doubles{3});
    EXPECT_EQ(node->KeyGetCount(), 1);
}

TEST_F(CurveCandidateTest, StatesComeBack) {
    const NodePtr node = Layered(KFCL_ADD, {1, 2, 3}, {0, 0, 0});
    double values[] = {7, 8, 9};
    node->CandidateSetSpecificLayer(At(2), values, 1);
    KFCurveNodeCandidateState state;
    // The state has to be taken before the clearing. Restoring it brings back the base values and
    // the candidate with its time, and drops layer 5, which was created later.
    node->GetCandidateState(state);
    node->CandidateClear(0, true);
    SetValues(*node, {0, 0, 0});
    node->CreateLayerAt(5);
    node->SetCandidateState(state, true);
    EXPECT_EQ(LayerIds(*node), (std::vector<int>{0, 1}));
    EXPECT_EQ(Curve(*node, 2).GetValue(), 3);
    EXPECT_EQ(Curve(*node->LayerGet(1), 0).CandidateGetTime(), At(2));
    EXPECT_EQ(Curve(*node->LayerGet(1), 0).CandidateGet(), 7);
}

}  // namespace
}  // namespace fbxsdk
