/*
 * Runs the key filters on small curve nodes and checks the keys that they leave behind. Filters
 * change a node in place, so each test builds its own nodes and reads the curves back afterwards.
 * A refusal shows as a false return, in some tests together with the text of the filter's status.
 * The last test picks the filter through a global option instead.
 */
#include "fbxsdk/curves/kfcurvefilter.h"

#include "fbxsdk/curves/kfcurvetangent.h"
#include "tests/fbxsdk/curves/curvenodefixture.h"

namespace fbxsdk {
namespace {

using Floats = std::vector<float>;

class CurveFilterTest : public CurveNodeTest {
protected:
    static KFCurve& Curve(KFCurveNode& node, int channel) { return *node.Get(channel)->FCurveGet(); }
    static NodePtr Rotation(float from, float to) {
        NodePtr node = Make("R", KFCL_EULER_XYZ, 3);
        KeyRotation(*node, kKeyLinear, FbxVector4(from, 0, 0), FbxVector4(to, 0, 0));
        return node;
    }
};

TEST_F(CurveFilterTest, CommonKeyTimesKeepTheCurves) {
    const NodePtr node = Make("T", KFCL_ADD, 2);
    for (const double time : {0.0, 4.0, 10.0})
        AddKey(Curve(*node, 0), time, static_cast<float>(time * time), kKeyLinear);
    AddKey(Curve(*node, 1), 5, 3, kKeyLinear);
    const float before = Curve(*node, 0).Evaluate(At(5));
    KFCurveFilterKeySync filter;
    // Channel 0 gives 16 + 84 / 6 = 30 at time 5, which its new key has to keep. The start at 4
    // stops the key at 0 from being copied to channel 1.
    filter.SetStartTime(At(4));
    EXPECT_TRUE(filter.NeedApply(node.get(), false));
    EXPECT_TRUE(filter.Apply(node.get(), false));
    EXPECT_EQ(Times(Curve(*node, 0)), (std::vector<double>{0, 4, 5, 10}));
    EXPECT_EQ(Times(Curve(*node, 1)), (std::vector<double>{4, 5, 10}));
    EXPECT_NEAR(Curve(*node, 0).KeyGetValue(2), before, 1e-4);
    // Without the start time this run also covers the key at 0, after which the channels agree and
    // nothing is left to do.
    filter.Reset();
    EXPECT_TRUE(filter.Apply(node.get(), false));
    EXPECT_FALSE(filter.NeedApply(node.get(), false));
    EXPECT_FALSE(filter.Apply(&Curve(*node, 0)));
    EXPECT_STREQ(filter.GetStatus().GetErrorString(), "No keys were changed by filter");
}

TEST_F(CurveFilterTest, UnrollTakesTheNearestAngles) {
    // The first key is itself brought near zero: 350 becomes -10, and 340 then becomes -20, the
    // equal angle closest to -10. In the first case -170 + 360 = 190 is only 20 away from 170.
    const struct {
        float mFrom, mTo;
        Floats mExpected;
    } cases[] = {{170, -170, {170, 190}}, {350, 340, {-10, -20}}, {10, 20, {10, 20}}};
    for (const auto& [from, to, expected] : cases) {
        const NodePtr node = Rotation(from, to);
        KFCurveFilterUnroll filter;
        EXPECT_TRUE(filter.Apply(node.get(), true));
        ASSERT_EQ(Curve(*node, 0).KeyGetCount(), 2);
        for (int key = 0; key < 2; ++key)
            EXPECT_NEAR(Curve(*node, 0).KeyGetValue(key), expected[static_cast<std::size_t>(key)], 1e-4);
    }
    // A rotation without all three curves is refused.
    const NodePtr node = Rotation(0, 10);
    node->Get(1)->FCurveReplace(nullptr);
    KFCurveFilterUnroll filter;
    EXPECT_FALSE(filter.Apply(node.get(), true));
    EXPECT_STREQ(filter.GetStatus().GetErrorString(), "Works only on rotation CurveNodes");
    EXPECT_FALSE(KFCurveFilterGimbleKiller().Apply(node.get(), true));
}

TEST_F(CurveFilterTest, GimbalKillerShortensTheSteps) {
    const NodePtr node = Rotation(0, 90);
    AddKey(Curve(*node, 0), -1, -5, kKeyLinear);
    KFCurveFilterGimbleKiller filter;
    filter.SetStartTime(At(0));
    EXPECT_TRUE(filter.Apply(node.get(), true));
    const KFCurve& x = Curve(*node, 0);
    EXPECT_EQ(x.KeyGetValue(0), -5) << "a key before the range stays";
    ASSERT_GT(x.KeyGetCount(), 10);
    // Starts at 2 because the step from -5 to 0 begins before the range. With steps below 8.67, 90
    // degrees take at least 11 of them.
    for (int key = 2; key < x.KeyGetCount(); ++key)
        EXPECT_LT(x.KeyGetValue(key) - x.KeyGetValue(key - 1), 8.67f);
    EXPECT_NEAR(x.KeyGetValue(x.KeyGetCount() - 1), 90, 1e-4);
}

TEST_F(CurveFilterTest, TheOptionNamesTheRotationFilter) {
    // The option is global and outlasts the test, so its old value is put back at the end.
    const int option = KFCURVE_GetRotationFilterToApply();
    const NodePtr node = Rotation(170, -170);
    KFCURVE_SetRotationFilterToApply(3);
    KFCURVE_ApplyRotationFilter(node.get(), kFbxTimeMinusInfinite, kFbxTimeInfinite);
    EXPECT_EQ(Values(Curve(*node, 0)), (Floats{170, -170}));
    KFCURVE_SetRotationFilterToApply(2);
    KFCURVE_ApplyRotationFilter(node.get(), kFbxTimeMinusInfinite, kFbxTimeInfinite);
    EXPECT_NEAR(Curve(*node, 0).KeyGetValue(1), 190, 1e-4);
    KFCURVE_SetRotationFilterToApply(option);
}

}  // namespace
}  // namespace fbxsdk
