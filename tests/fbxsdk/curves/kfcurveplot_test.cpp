/*
 * Checks how the layers of a node are turned into keys at sampled times. Full plots come first,
 * with combined values, continuous angles, time warps and the solving for one layer, followed by
 * sparse smart plots and the merging of constant keys. A test builds a layered node, plots it and
 * then reads the keys or evaluates the outcome. Where no output node is passed, the plot writes
 * into the source node itself.
 */
#include "fbxsdk/curves/kfcurveplot.h"

#include <cmath>

#include "fbxsdk/curves/kfcurvesmartplot.h"
#include "tests/fbxsdk/curves/curvenodefixture.h"

namespace fbxsdk {
namespace {

using Floats = std::vector<float>;

class CurvePlotTest : public CurveNodeTest {
protected:
    // The channel must exist and have a curve, as neither pointer is checked.
    static KFCurve& Curve(KFCurveNode& node, int channel) { return *node.Get(channel)->FCurveGet(); }
    // Plots into layer 0 of the node itself, starting at 0 s and replacing the keys that were
    // there.
    static void Plot(KFCurveNode& node, double stop = 2, double period = 1) {
        KFCurve_PlotInLayers(&node, nullptr, 0, eKFCurvePlotReplaceCurves, At(0), At(stop), At(period));
    }
};

TEST_F(CurvePlotTest, LayersBecomeKeys) {
    const struct {
        int mType;
        float mBase, mLayer, mSum;
    } cases[] = {{KFCL_ADD, 2, 3, 5}, {KFCL_MULT, 2, 4, 8}};
    for (const auto& [type, base, layer, sum] : cases) {
        const NodePtr node = Make("S", type);
        node->CreateFCurve();
        node->FCurveGet()->SetValue(base);
        node->LayerCreate(1)->FCurveGet()->SetValue(layer);
        // The two calls that must be refused run before the good one, so a key left by either of
        // them would show.
        KFCurve_PlotInLayers(node.get(), nullptr, 0, eKFCurvePlotReplaceCurves, At(0), At(2), At(0));
        KFCurve_PlotInLayers(node.get(), nullptr, 0, eKFCurvePlotReplaceCurves, kFbxTimeMinusInfinite, At(2),
                             At(1));
        EXPECT_EQ(node->KeyGetCount(), 0) << "no period, or no start";
        Plot(*node);
        // Sampling goes one period past the stop, so a stop of 2 s gives a fourth key at 3 s. Each
        // key holds the combination of both layers, 2 + 3 or 2 * 4.
        EXPECT_EQ(Times(*node->FCurveGet()), (std::vector<double>{0, 1, 2, 3}));
        EXPECT_EQ(Values(*node->FCurveGet()), (Floats{sum, sum, sum, sum}));
    }
}

// The sum goes on from 179 to 181 degrees, whatever the order of the axes.
TEST_F(CurvePlotTest, PlottedRotationsAreContinuous) {
    const NodePtr node = Make("R", KFCL_EULER_XYZ, 3);
    node->SetRotationOrder(FbxEuler::eEulerZYX);
    KeyRotation(*node, kKeyLinear, FbxVector4(90, 0, 0), FbxVector4(92, 0, 0));
    SetValues(*node->LayerCreate(1), {89, 0, 0});
    // The stop lies inside the first period, which leaves keys at 0 s and 1 s. They hold 90 + 89
    // and 92 + 89; brought back into the range up to 180, the second would jump to -179.
    Plot(*node, 0.5);
    EXPECT_NEAR(Curve(*node, 0).KeyGetValue(0), 179, 1e-3);
    EXPECT_NEAR(Curve(*node, 0).KeyGetValue(1), 181, 1e-3);
}

TEST_F(CurvePlotTest, SamplesThroughTheTimeWarp) {
    const NodePtr node = Make("T", KFCL_ADD, 1);
    AddKey(Curve(*node, 0), 0, 0, kKeyLinear);
    AddKey(Curve(*node, 0), 1, 10, kKeyLinear);
    KFCurveNode* warp = KFCurveNodeCreate("warp", KDataTypeTimeWarp::DataType);
    warp->CreateFCurve();
    warp->FCurveGet()->SetValue(0.5f);
    node->TimeWarpSet(warp);
    Plot(*node, 1);
    // The warp sends each sample to 0.5 s, where the base is 5. Sampling the plain times would
    // start with 0.
    EXPECT_EQ(Values(Curve(*node, 0)), (Floats{5, 5, 5}));
}

// What the solver finds for the middle layer gives the wanted rotation together with the others.
TEST_F(CurvePlotTest, SolvesForTheLayerBetweenOthers) {
    const NodePtr node = Make("R", KFCL_EULER_XYZ, 3), wanted = Make("R", KFCL_EULER_XYZ, 3);
    SetValues(*node, {10, 20, 30});
    node->CreateLayerAt(1);
    node->CreateLayerAt(2);
    SetValues(*node->LayerGet(2), {-40, 15, 5});
    SetValues(*wanted, {25, -35, 45});
    // Layer 1 is the one to be filled, and the last argument holds the rotation that the whole
    // stack should reach. The base and layer 2 stay as they are.
    KFCurve_PlotInLayers(node.get(), nullptr, 1, eKFCurvePlotReplaceCurves, At(0), At(1), At(1), nullptr,
                         wanted.get());
    const std::vector<double> values = Evaluate(*node, 0);
    EXPECT_NEAR(values[0], 25, 1e-3);
    EXPECT_NEAR(values[1], -35, 1e-3);
    EXPECT_NEAR(values[2], 45, 1e-3);

    const NodePtr scale = Make("S", KFCL_MULT, 3);
    const double zero[] = {0, 2, 4};
    double inverse[3];
    InverseValuesAlongLayerType(scale.get(), inverse, zero);
    // The inverse of a factor is its reciprocal, 1/2 and 1/4 here. Zero has none, so it gives the
    // neutral 1 and no division takes place.
    EXPECT_EQ(std::vector<double>(inverse, inverse + 3), (std::vector<double>{1, 0.5, 0.25}));
}

// --- Smart plotting ---

TEST_F(CurvePlotTest, NextKeyOverAllLayers) {
    KFCurve first, second;
    AddKey(first, 1, 0);
    AddKey(first, 2, 0);
    AddKey(second, 2, 0);
    // The outer list runs over the layers, the next over the three channels, and the inner one
    // holds the curves of that channel. Here channel 0 has keys in the base and channel 2 in the
    // layer.
    std::vector<std::vector<KFCurveSmartMergeInfos>> layers = {{{&first}, {}, {}}, {{}, {}, {&second}}};
    FbxArray<int> channels;
    // The search looks strictly after the given time. Both curves have a key at 2 s, so channels 0
    // and 2 are reported, and from 2 s on there is nothing left but infinity.
    EXPECT_EQ(GetNextSmartPlotTime(At(1), layers, &channels), At(2));
    ASSERT_EQ(channels.GetCount(), 2);
    EXPECT_EQ(channels[1], 2);
    EXPECT_EQ(GetNextSmartPlotTime(At(2), layers, &channels), kFbxTimeInfinite);
}

// The sparse keys follow the sum of the layers, with far fewer keys than a full plot.
TEST_F(CurvePlotTest, SmartKeysFollowTheLayers) {
    const NodePtr node = Make("T", KFCL_ADD, 1);
    AddKey(Curve(*node, 0), 0, 0, kKeyLinear);
    AddKey(Curve(*node, 0), 2, 6, kKeyLinear);
    KFCurve& layer = Curve(*node->LayerCreate(1), 0);
    AddKey(layer, 0, 0, kKeyLinear);
    AddKey(layer, 1, 9, kKeyLinear);
    AddKey(layer, 2, 0, kKeyLinear);
    KSmartPlotOptions options;
    options.mSmartPlot = true;
    const NodePtr output = Make("T", KFCL_ADD, 1);
    KFCurve_PlotInLayers(node.get(), nullptr, 0, 0, At(0), At(2), At(1.0 / 30), output.get(), nullptr, true,
                         &options);
    const KFCurve& result = Curve(*output, 0);
    // A full plot of 2 s at 30 samples a second would need some sixty keys.
    EXPECT_LT(result.KeyGetCount(), 10);
    // The base climbs by 3 a second and the layer rises to 9 at 1 s and falls again, so the sum
    // peaks at 12. The times lie on the keys as well as between them.
    for (const double time : {0.0, 0.3, 0.9, 1.0, 1.4, 2.0})
        EXPECT_NEAR(result.Evaluate(At(time)), 3 * time + 9 * (1 - std::abs(time - 1)), 0.3) << time;
}

// A turn about X below a quarter turn about Z is one about Y, which has no keys of its own.
TEST_F(CurvePlotTest, SmartKeysFollowRotationsOnAllAxes) {
    const NodePtr node = Make("R", KFCL_EULER_XYZ, 3), output = Make("R", KFCL_EULER_XYZ, 3);
    AddKey(Curve(*node, 0), 0, 0, kKeyLinear);
    AddKey(Curve(*node, 0), 2, 60, kKeyLinear);
    SetValues(*node->LayerCreate(1), {0, 0, 90});
    KSmartPlotOptions options;
    options.mSmartPlot = true;
    KFCurve_PlotInLayers(node.get(), nullptr, 0, 0, At(0), At(2), At(1.0 / 30), output.get(), nullptr, true,
                         &options);
    // X turns by 30 degrees a second, so Y has to reach 0, 30 and 60. Only the size is compared,
    // not the direction.
    for (const int time : {0, 1, 2})
        EXPECT_NEAR(std::abs(Curve(*output, 1).Evaluate(At(time))), 30 * time, 0.3) << time;
}

TEST_F(CurvePlotTest, ConstantKeysMergeIntoConstantKeys) {
    const auto merge = [](std::uint32_t flags, bool keyLayer) {
        const NodePtr node = Make("T", KFCL_ADD, 1), result = Make("T", KFCL_ADD, 1);
        AddKey(Curve(*node, 0), 0, 1, kKeyConstant);
        AddKey(Curve(*node, 0), 1, 2, flags);
        AddKey(Curve(*node, 0), 2, 5, kKeyConstant);
        KFCurve& layer = Curve(*node->LayerCreate(1), 0);
        AddKey(layer, 0, 10, kKeyConstant);
        if (keyLayer) AddKey(layer, 1, 20, kKeyConstant);
        // The range ends before the key at 2 s. When both layers have keys at 1 s the sums are 1 +
        // 10 and 2 + 20.
        KFCURVE_ConstantCurveMerge(result.get(), node.get(), At(0), At(1.5));
        return Values(Curve(*result, 0));
    };
    EXPECT_EQ(merge(kKeyConstant, true), (Floats{11, 22}));
    // The segment after 1 s already has the next key's value.
    EXPECT_EQ(merge(kKeyConstant | kKeyConstantNext, false), (Floats{11, 12, 15}));
}

}  // namespace
}  // namespace fbxsdk
