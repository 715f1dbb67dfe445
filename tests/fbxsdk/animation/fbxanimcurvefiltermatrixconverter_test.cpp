/*
 * Runs the matrix converter on the translation, rotation and scaling curve nodes of a fresh node
 * and compares the transforms from before and after. Animate() builds the three nodes, Prepare()
 * sets the sampling, and a test then sets source or destination matrices and calls Apply().
 * Apply() rewrites the curve nodes in place, so a test that needs the old values builds a second,
 * equal animation or reads them beforehand. Results are read back by evaluating the nodes at a
 * time, and refusals by the text in mStatus.
 */
#include "fbxsdk/animation/fbxanimcurvefiltermatrixconverter.h"

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "tests/fbxsdk/animation/curvefiltertest.h"
#include "tests/fbxsdk/animation/transforms.h"

namespace fbxsdk {
namespace {

using Converter = FbxAnimCurveFilterMatrixConverter;

class FbxAnimCurveFilterMatrixConverterTest : public CurveFilterTest {
protected:
    // The curve nodes of a new node's translation, rotation and scaling, with keys for those that are given.
    struct Animation {
        FbxAnimCurveNode* mNodes[3];

        FbxVector4 At(int part, FbxTime time) const {
            double values[3];
            mNodes[part]->Evaluate(values, time);
            return FbxVector4(values[0], values[1], values[2]);
        }
        // Looks at the X channel alone; a channel without a curve counts as 0 keys.
        int KeyCount(int part) const {
            const FbxAnimCurve* curve = mNodes[part]->GetCurve(0);
            return curve ? curve->KeyGetCount() : 0;
        }
    };
    // One key a second.
    Animation Animate(const std::vector<FbxVector4>& translation, const std::vector<FbxVector4>& rotation,
                      const std::vector<FbxVector4>& scaling) {
        FbxNode* node = FbxNode::Create(mScene, "bone");
        FbxProperty* properties[3] = {&node->LclTranslation, &node->LclRotation, &node->LclScaling};
        const std::vector<FbxVector4>* keys[3] = {&translation, &rotation, &scaling};
        Animation animation;
        for (int part = 0; part < 3; ++part) {
            animation.mNodes[part] = FbxAnimCurveNode::CreateTypedCurveNode(*properties[part], mScene);
            // An empty list leaves the channels without curves; the node then still evaluates to
            // the plain channel values, which are 0 for translation and rotation and 1 for
            // scaling.
            for (int axis = 0; axis < 3 && !keys[part]->empty(); ++axis) {
                std::vector<float> values;
                for (const FbxVector4& key : *keys[part])
                    values.push_back(static_cast<float>(key[axis]));
                animation.mNodes[part]->ConnectToChannel(NewCurve(values), axis);
            }
        }
        return animation;
    }
    // Without an argument the scaling ends different along each axis, so a result that mixes up
    // axes shows. Tests whose matrices turn the axes pass an even scaling instead.
    Animation Animate(const FbxVector4& scaling = {2, 3, 0.5}) {
        return Animate({{1, 2, 3}, {4, 6, -3}}, {{0, 0, 0}, {40, -30, 110}}, {{1, 1, 1}, scaling});
    }

    static void Prepare(Converter& converter) {
        // A step is needed before Apply(): a converter without one refuses with "Bad period". At
        // this step one second gives 31 samples, both ends included.
        converter.SetResamplingPeriod(Seconds(1.0 / 30));
        // With the reducer off, the key count of a result is the number of samples, also where a
        // curve stays constant.
        converter.SetApplyConstantKeyReducer(false);
    }
    static FbxAMatrix Shift(double x, double y, double z) {
        FbxAMatrix matrix;
        matrix.SetTOnly(FbxVector4(x, y, z));
        return matrix;
    }
    static void ExpectNear(const FbxVector4& actual, const FbxVector4& expected, double tolerance = 1e-4) {
        for (int axis = 0; axis < 3; ++axis)
            EXPECT_NEAR(actual[axis], expected[axis], tolerance) << "axis " << axis;
    }
    // Also of the rotation, whose angles may differ.
    static void ExpectSameAt(const Animation& actual, const Animation& expected, FbxTime time) {
        ExpectNear(actual.At(0, time), expected.At(0, time));
        ExpectNear(actual.At(2, time), expected.At(2, time));
        // Two sets of angles can mean one orientation, such as (0, 0, 0) and (180, 180, 180), so
        // the rows of the rotation matrices are compared and not the angles.
        FbxAMatrix actualTurn, expectedTurn;
        actualTurn.SetROnly(actual.At(1, time));
        expectedTurn.SetROnly(expected.At(1, time));
        for (int row = 0; row < 3; ++row)
            ExpectNear(actualTurn.GetRow(row), expectedTurn.GetRow(row));
    }

    FbxStatus mStatus;
};

// A quarter turn about (1, 0, 0) takes the origin to (1, -1, 0); doubled in size from there, it is another
// (1, 0, 0) away.
TEST_F(FbxAnimCurveFilterMatrixConverterTest, PivotsMoveIntoTheTranslation) {
    // Before the turn, doubling about (0, 1, 0) takes the origin to (0, -1, 0), and the quarter
    // turn makes (1, 0, 0) of that. This is the second part of the expected X of 2.
    Animation animation = Animate({}, {{0, 0, 0}, {0, 0, 90}}, {{1, 1, 1}, {2, 2, 2}});
    Converter converter;
    Prepare(converter);
    // With pivots the translation depends on the rotation and scaling at each moment, so two keys
    // can't hold it. Apply() has to switch this back on by itself, as the getter shows afterwards.
    converter.SetResampleTranslation(false);
    converter.SetSourceMatrix(Converter::eRotationPivot, Shift(1, 0, 0));
    converter.SetSourceMatrix(Converter::eScalingPivot, Shift(0, 1, 0));
    ASSERT_TRUE(converter.Apply(animation.mNodes, &mStatus));
    EXPECT_TRUE(converter.GetResampleTranslation());
    EXPECT_EQ(animation.KeyCount(0), 31);
    // The last sample must fall exactly on the last key's time. The Z channel has such a key too,
    // although no translation keys were given and its value stays 0.
    EXPECT_EQ(animation.mNodes[0]->GetCurve(2)->KeyGetTime(30), Seconds(1));
    ExpectNear(animation.At(0, Seconds(0)), FbxVector4(0, 0, 0));
    ExpectNear(animation.At(0, Seconds(1)), FbxVector4(2, -1, 0));
    ExpectNear(animation.At(1, Seconds(1)), FbxVector4(0, 0, 90));
    ExpectNear(animation.At(2, Seconds(1)), FbxVector4(2, 2, 2));
    EXPECT_STREQ(animation.mNodes[1]->GetCurve(0)->GetName(), "");
}

// Whatever the destination's matrices, they give back the transform that the source's gave.
TEST_F(FbxAnimCurveFilterMatrixConverterTest, ADestinationCellGivesTheSameTransforms) {
    FbxAMatrix outermost = Rotation(5, 60, -20);
    outermost.SetTOnly(FbxVector4(3, 2, 1));
    // The place in this array is the matrix index that indexOf() casts to, so the entries must
    // stay in the order of EMatrixIndex.
    const FbxAMatrix matrices[Converter::eMatrixCount] = {
        outermost,           Rotation(10, 0, 30),  Shift(1, 0, 2),
        Rotation(0, 45, 10), Rotation(20, 0, -10), Rotation(0, 30, 0),
        Shift(0, 1, 1),      Rotation(0, 0, 15),   Shift(0, 2, 0),
        Rotation(0, 0, 0),   Rotation(0, 0, 0),    Shift(4, 0, 1),
        Shift(0, 3, 0)};
    const auto indexOf = [](int i) { return static_cast<Converter::EMatrixIndex>(i); };
    for (const bool isOffsetOnly : {false, true}) {
        // The matrices turn the scaling's axes: only one that is the same along all of them has an answer.
        Animation there = Animate({2, 2, 2});
        // The reference: its curves take in the pre-rotation and need no further matrices. The
        // other animation goes to the destination matrices and back, and must end up the same.
        Animation direct = Animate({2, 2, 2});
        Converter converter;
        Prepare(converter);
        converter.SetSourceMatrix(Converter::ePreRotation, Rotation(0, 90, 0));
        ASSERT_TRUE(converter.Apply(direct.mNodes, &mStatus));
        // The second round sets just the matrices from eOffset on and leaves the earlier ones at
        // their defaults. The source's pre-rotation is still set from the conversion above.
        for (int i = isOffsetOnly ? int{Converter::eOffset} : 0; i < Converter::eMatrixCount; ++i)
            converter.SetDestMatrix(indexOf(i), matrices[i]);
        ASSERT_TRUE(converter.Apply(there.mNodes, &mStatus));
        // Takes away the pre-rotation and the destination matrices; otherwise the way back would
        // convert into the same cell again. The sampling period isn't set again, and Apply() still
        // finds a usable one.
        converter.Reset();
        converter.SetApplyConstantKeyReducer(false);
        for (int i = isOffsetOnly ? int{Converter::eOffset} : 0; i < Converter::eMatrixCount; ++i)
            converter.SetSourceMatrix(indexOf(i), matrices[i]);
        ASSERT_TRUE(converter.Apply(there.mNodes, &mStatus));
        for (const double second : {0.0, 0.5, 1.0})
            ExpectSameAt(there, direct, Seconds(second));
    }
}

TEST_F(FbxAnimCurveFilterMatrixConverterTest, AnotherRotationOrderKeepsEachOrientation) {
    Animation animation = Animate();
    Animation before = Animate();
    Converter converter;
    Prepare(converter);
    converter.SetDestRotateOrder(FbxEuler::eEulerZYX);
    ASSERT_TRUE(converter.Apply(animation.mNodes, &mStatus));
    // These times are the samples themselves. Between them the new angles are interpolated in
    // another order, so the orientation there may differ a little.
    for (int frame = 0; frame <= 30; ++frame) {
        const FbxTime time = Seconds(frame / 30.0);
        FbxAMatrix expected = Rotation(0, 0, 0), actual = Rotation(0, 0, 0);
        FbxRotationOrder(FbxEuler::eEulerXYZ).V2M(expected, before.At(1, time));
        FbxRotationOrder(FbxEuler::eEulerZYX).V2M(actual, animation.At(1, time));
        for (int row = 0; row < 3; ++row)
            ExpectNear(actual.GetRow(row), expected.GetRow(row));
        ExpectNear(animation.At(0, time), before.At(0, time));
        ExpectNear(animation.At(2, time), before.At(2, time));
    }
}

TEST_F(FbxAnimCurveFilterMatrixConverterTest, WithoutKeysOnlyTheValuesChange) {
    Animation animation = Animate({}, {}, {});
    animation.mNodes[1]->GetChannel(2).Set(90.0);
    animation.mNodes[2]->GetChannel(1).Set(0.0);
    const int members = mScene->GetSrcObjectCount();
    Converter converter;
    Prepare(converter);
    // Source and destination are alike here and there are no curves, so nothing is left to change,
    // and that counts as a failure.
    EXPECT_FALSE(converter.Apply(animation.mNodes, &mStatus));
    EXPECT_STREQ(mStatus.GetErrorString(), "No key were changed by filter");
    converter.SetSourceMatrix(Converter::eRotationPivot, Shift(1, 0, 0));
    ASSERT_TRUE(converter.Apply(animation.mNodes, &mStatus));
    // The pivot at (1, 0, 0) puts the origin at (-1, 0, 0) from it; 90 degrees about Z make that
    // (0, -1, 0), and adding the pivot gives (1, -1, 0).
    ExpectNear(animation.At(0, Seconds(0)), FbxVector4(1, -1, 0));
    // The scaling of 0 along Y must survive, although a matrix with such an axis can't be
    // inverted.
    ExpectNear(animation.At(2, Seconds(0)), FbxVector4(1, 0, 1));
    EXPECT_EQ(mScene->GetSrcObjectCount(), members);
}

// A bad step or far too many samples must change nothing, and end.
TEST_F(FbxAnimCurveFilterMatrixConverterTest, RefusesWhatItCannotSample) {
    Animation animation = Animate();
    Converter converter;
    converter.SetForceApply(true);
    EXPECT_FALSE(converter.Apply(animation.mNodes, &mStatus));
    EXPECT_STREQ(mStatus.GetErrorString(), "Bad period");
    Prepare(converter);
    // At 30 samples a second, 1e9 seconds would take 3e10 keys on every curve. Moving the last key
    // of one curve is enough to stretch the range for all nine.
    for (const FbxTime last : {Seconds(1e9), kFbxTimeInfinite}) {
        FbxAnimCurve* curve = animation.mNodes[0]->GetCurve(0);
        curve->KeySetTime(1, last);
        EXPECT_FALSE(converter.Apply(animation.mNodes, &mStatus));
        EXPECT_STREQ(mStatus.GetErrorString(), "Bad time interval range");
        EXPECT_EQ(curve->KeyGetCount(), 2);
    }
    converter.SetStopTime(Seconds(-1));
    EXPECT_FALSE(converter.Apply(animation.mNodes, &mStatus));
    EXPECT_STREQ(mStatus.GetErrorString(), "Invalid time interval definition.");
    // The stop time from above is still set, yet the number of curves is what gets reported.
    EXPECT_FALSE(converter.Apply(*animation.mNodes[0], &mStatus));
    EXPECT_STREQ(mStatus.GetErrorString(), "9 curves required");
    FbxAnimCurveNode* incomplete[3] = {animation.mNodes[0], nullptr, animation.mNodes[2]};
    EXPECT_FALSE(converter.Apply(incomplete, &mStatus));
}

// The first sample lies at or before the first key, also when that one is earlier than 0.
TEST_F(FbxAnimCurveFilterMatrixConverterTest, StartsBeforeAFirstKeyAtANegativeTime) {
    Animation animation = Animate();
    // The nine curves are counted through as node i / 3 and axis i % 3. Each loses its second key,
    // and the one that is left moves to before 0.
    for (int i = 0; i < 9; ++i)
        animation.mNodes[i / 3]->GetCurve(i % 3)->KeyRemove(1);
    for (int i = 0; i < 9; ++i)
        animation.mNodes[i / 3]->GetCurve(i % 3)->KeySetTime(0, Seconds(-0.51));
    // At -0.51 s the keys lie 15.3 periods before 0. Cutting that to whole periods towards 0 would
    // start at -0.5 s, behind them.
    Converter converter;
    Prepare(converter);
    converter.SetSourceMatrix(Converter::eOutermost, Shift(0, 0, 7));
    ASSERT_TRUE(converter.Apply(animation.mNodes, &mStatus)) << mStatus.GetErrorString();
    ExpectNear(animation.At(0, Seconds(0)), FbxVector4(1, 2, 10));
}

// Each conversion looks at its own node only, also when the one before has ended.
TEST_F(FbxAnimCurveFilterMatrixConverterTest, RotationByQuaternionsIsSampledAsItRuns) {
    Converter converter;
    Prepare(converter);
    // No matrices differ, so without force there would be no reason to convert.
    converter.SetForceApply(true);
    Animation animation = Animate();
    animation.mNodes[1]->SetQuaternionInterpolation(2);
    const FbxVector4 between = animation.At(1, Seconds(0.5));
    // Plain angles would be halfway at (20, -15, 55). The distance proves that the quaternion
    // interpolation takes effect, without which the test would show nothing.
    EXPECT_GT(between.Distance(FbxVector4(20, -15, 55)), 1.0);
    ASSERT_TRUE(converter.Apply(animation.mNodes, &mStatus));
    // Switched off, so that the value read is the sampled key itself: 0.5 s is sample 15.
    animation.mNodes[1]->SetQuaternionInterpolation(0);
    ExpectNear(animation.At(1, Seconds(0.5)), between);
    // The same converter goes on with other nodes after this one is gone, so it must not hold on
    // to it or to its interpolation.
    animation.mNodes[1]->Destroy();

    animation = Animate();
    ASSERT_TRUE(converter.Apply(animation.mNodes, &mStatus));
    ExpectNear(animation.At(1, Seconds(0.5)), FbxVector4(20, -15, 55));
}

}  // namespace
}  // namespace fbxsdk
