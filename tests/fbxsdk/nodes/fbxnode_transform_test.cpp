/*
 * Checks that a node's pivots, limits, rotation order and quaternion mode agree wherever they are
 * held: in the pivot records of two sets, in the public properties, and in the FbxTransform that
 * evaluation uses. Each test gets a fresh node, changes one of these sides and reads another.
 * Pivot setters reach the properties through UpdatePropertiesFromPivotsAndLimits, while assigning
 * a property updates pivots and limits at once. UpdatePivotsAndLimitsFromProperties goes the same
 * way in bulk and can discard pivots that the properties do not know.
 */
#include <algorithm>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "tests/support/scenetest.h"

using namespace fbxsdk;

namespace {

// Called set zero in the test names. Its pivot setters write through to the node's transform,
// whereas values in kOther stay in their record until PivotSetToMBTransform copies them over.
constexpr FbxNode::EPivotSet kSource = FbxNode::eSourcePivot;
constexpr FbxNode::EPivotSet kOther = FbxNode::eDestinationPivot;

// FbxVector4's own comparison ignores w.
void ExpectSame(const FbxVector4& actual, const FbxVector4& expected) {
    // Compares exactly, which suits values that are stored and read back rather than computed. The
    // fourth component matters because an unset pivot reads back with w = 1.
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(actual[i], expected[i]) << "component " << i;
}

class FbxNodeTransformTest : public SceneTest {
protected:
    // The base fixture has to be set up first, because NewNode is inherited from it.
    void SetUp() override {
        SceneTest::SetUp();
        mNode = NewNode("node");
    }

    FbxNode* mNode = nullptr;
};

// Only x, y and z decide whether a value is a default. An offset of (0, 0, 0, 5) therefore creates
// no record, its w is lost, and reading falls back to (0, 0, 0, 1).
TEST_F(FbxNodeTransformTest, DefaultValuesNeedNoRecord) {
    mNode->SetRotationOffset(kOther, FbxVector4(0.0, 0.0, 0.0, 5.0));
    mNode->SetRotationOrder(kOther, FbxEuler::eEulerXYZ);
    mNode->SetGeometricScaling(kSource, FbxVector4(1.0, 1.0, 1.0, 0.0));
    EXPECT_FALSE(mNode->GetPivots().HasRecord(kOther));
    EXPECT_FALSE(mNode->GetPivots().HasRecord(kSource));
    ExpectSame(mNode->GetRotationOffset(kOther), FbxVector4(0.0, 0.0, 0.0, 1.0));
    ExpectSame(mNode->GetGeometricScaling(kSource), FbxVector4(1.0, 1.0, 1.0, 1.0));

    // The pivot is no default, so the set now has a record. From here on even an all-zero offset
    // is stored whole, and its w of 7 comes back.
    mNode->SetRotationPivot(kOther, FbxVector4(1.0, 2.0, 3.0));
    mNode->SetRotationOffset(kOther, FbxVector4(0.0, 0.0, 0.0, 7.0));
    ExpectSame(mNode->GetRotationOffset(kOther), FbxVector4(0.0, 0.0, 0.0, 7.0));
    mNode->Reset();
    ExpectSame(mNode->GetRotationPivot(kOther), FbxVector4(0.0, 0.0, 0.0, 1.0));
    // Asks IsDefault rather than HasRecord, so Reset may either drop the record or fill it with
    // defaults.
    EXPECT_TRUE(mNode->GetPivots().IsDefault(kOther));
}

// The reference to the transform is taken once and stays valid throughout, so every check sees the
// object that the node itself updates.
TEST_F(FbxNodeTransformTest, OnlySetZeroReachesTheTransform) {
    FbxTransform& transform = mNode->GetTransform();
    mNode->SetRotationPivot(kOther, FbxVector4(1.0, 0.0, 0.0));
    mNode->SetPreRotation(kOther, FbxVector4(90.0, 0.0, 0.0));
    mNode->SetRotationOrder(kOther, FbxEuler::eEulerZYX);
    EXPECT_FALSE(transform.HasRPivot());
    EXPECT_FALSE(transform.HasPreRM());
    EXPECT_EQ(transform.GetRotationOrder().GetOrder(), FbxEuler::eEulerXYZ);

    mNode->PivotSetToMBTransform(kOther);
    EXPECT_TRUE(transform.HasRPivot());
    EXPECT_TRUE(transform.HasPreRM());
    EXPECT_EQ(transform.GetRotationOrder().GetOrder(), FbxEuler::eEulerZYX);
    // The copy replaces the transform's state instead of adding to it: the source set holds no
    // rotation pivot, so the one taken from kOther has to vanish.
    mNode->PivotSetToMBTransform(kSource);
    EXPECT_FALSE(transform.HasRPivot());

    mNode->SetRotationPivot(kSource, FbxVector4(1.0, 0.0, 0.0));
    EXPECT_TRUE(transform.HasRPivot());
    // A zero pivot must clear the flag again, otherwise the transform would go on reporting a
    // pivot that has no effect.
    mNode->SetRotationPivot(kSource, FbxVector4(0.0, 0.0, 0.0));
    EXPECT_FALSE(transform.HasRPivot());
}

// For the source set the mode lives in the QuaternionInterpolate property, for the other set in
// its own record. Writing either one must leave the other alone, which the last line confirms for
// kOther.
TEST_F(FbxNodeTransformTest, TheQuaternionModeOfSetZeroIsAProperty) {
    mNode->SetQuaternionInterpolation(kOther, eQuatInterpSlerp);
    EXPECT_EQ(mNode->QuaternionInterpolate.Get(), eQuatInterpOff);
    mNode->SetQuaternionInterpolation(kSource, eQuatInterpSquad);
    EXPECT_EQ(mNode->QuaternionInterpolate.Get(), eQuatInterpSquad);
    EXPECT_EQ(mNode->GetQuaternionInterpolation(kOther), eQuatInterpSlerp);
}

// Trips through a file: the writer fills the properties from the pivots, the reader goes the other way.
TEST_F(FbxNodeTransformTest, PivotsAndLimitsSurviveTheWayThroughTheProperties) {
    mNode->SetPreRotation(kSource, FbxVector4(10.0, 20.0, 30.0));
    mNode->SetScalingPivot(kSource, FbxVector4(1.0, 2.0, 3.0));
    mNode->SetRotationOrder(kSource, FbxEuler::eEulerYXZ);
    mNode->SetUseRotationSpaceForLimitOnly(kSource, true);
    mNode->SetRotationActive(true);
    // Only the y minimum is switched on and only y has a value other than zero, so a mix-up of
    // axes would show in the checks below.
    mNode->GetTranslationLimits().SetMinActive(false, true, false);
    mNode->GetTranslationLimits().SetMin(FbxDouble3(0.0, -4.0, 0.0));
    mNode->UpdatePropertiesFromPivotsAndLimits();
    EXPECT_EQ(mNode->PreRotation.Get(), FbxDouble3(10.0, 20.0, 30.0));
    EXPECT_TRUE(mNode->TranslationMinY.Get());

    // No file is written here: copying the properties to a second node plays that part, and the
    // update call then rebuilds pivots and limits from them.
    FbxNode* read = NewNode("read");
    read->CopyPropertiesFrom(*mNode);
    // This pivot is set before reading and has no counterpart in the properties read. Reading
    // clears the other set too, so it must be back at its default afterwards.
    read->SetRotationPivot(kOther, FbxVector4(1.0, 1.0, 1.0));
    read->UpdatePivotsAndLimitsFromProperties();
    ExpectSame(read->GetPreRotation(kSource), FbxVector4(10.0, 20.0, 30.0));
    ExpectSame(read->GetScalingPivot(kSource), FbxVector4(1.0, 2.0, 3.0));
    ExpectSame(read->GetRotationPivot(kOther), FbxVector4(0.0, 0.0, 0.0, 1.0));
    FbxEuler::EOrder order;
    read->GetRotationOrder(kSource, order);
    EXPECT_EQ(order, FbxEuler::eEulerYXZ);
    EXPECT_TRUE(read->GetUseRotationSpaceForLimitOnly(kSource));
    EXPECT_TRUE(read->GetRotationLimits().GetActive());
    EXPECT_FALSE(read->GetTranslationLimits().GetMinXActive());
    EXPECT_TRUE(read->GetTranslationLimits().GetMinYActive());
    EXPECT_EQ(read->GetTranslationLimits().GetMin()[1], -4.0);
}

// Filling the properties before a save must not turn defaults into explicit values. Every property
// of an untouched node still has to inherit its value from its class.
TEST_F(FbxNodeTransformTest, SavingAFreshNodeChangesNothing) {
    mNode->UpdatePropertiesFromPivotsAndLimits();
    for (FbxProperty p = mNode->RootProperty.GetFirstDescendent(); p.IsValid();
         p = mNode->RootProperty.GetNextDescendent(p)) {
        EXPECT_EQ(p.GetValueInheritType(), FbxPropertyFlags::eInherit) << p.GetNameAsCStr();
    }
}

TEST_F(FbxNodeTransformTest, WhatACallerSetsReachesPivotsAndLimits) {
    // Pairs a property, as a pointer to member, with the pivot vector it must feed, so that one
    // loop can cover them all.
    struct PivotValue {
        FbxPropertyT<FbxDouble3> FbxNode::*mProperty;
        FbxNode::Pivot::EVector mVector;
    };
    using Pivot = FbxNode::Pivot;
    const FbxDouble3 value(1.0, 2.0, 3.0);
    // Fetches the vector anew on each call, so it shows the state after the latest assignment.
    const auto held = [&](Pivot::EVector vector) {
        return mNode->GetPivots().Get(kSource).Get(vector).GetXYZ();
    };
    for (const auto& [property, vector] :
         {PivotValue{&FbxNode::RotationOffset, Pivot::eRotationOffset},
          PivotValue{&FbxNode::RotationPivot, Pivot::eRotationPivot},
          PivotValue{&FbxNode::PreRotation, Pivot::ePreRotation},
          PivotValue{&FbxNode::PostRotation, Pivot::ePostRotation},
          PivotValue{&FbxNode::ScalingOffset, Pivot::eScalingOffset},
          PivotValue{&FbxNode::ScalingPivot, Pivot::eScalingPivot},
          PivotValue{&FbxNode::GeometricTranslation, Pivot::eGeometricTranslation},
          PivotValue{&FbxNode::GeometricRotation, Pivot::eGeometricRotation},
          PivotValue{&FbxNode::GeometricScaling, Pivot::eGeometricScaling}}) {
        // All pairs write the same (1, 2, 3), yet a wrong pairing is caught: the expected vector
        // would still hold its default when it is checked right after the assignment.
        mNode->*property = value;
        EXPECT_EQ(held(vector), value) << (mNode->*property).GetNameAsCStr();
    }
    mNode->RotationOrder = FbxEuler::eEulerZYX;
    mNode->RotationActive = true;
    mNode->TranslationMaxY = true;
    mNode->TranslationMax = value;
    mNode->ScalingMaxX = true;
    EXPECT_EQ(mNode->GetTransform().GetAppliedRotationOrder(), FbxEuler::eEulerZYX);
    EXPECT_TRUE(mNode->GetTranslationLimits().GetMaxYActive());
    EXPECT_FALSE(mNode->GetTranslationLimits().GetMaxXActive());
    EXPECT_EQ(mNode->GetTranslationLimits().GetMax(), value);
    // Switching on ScalingMaxX only activates the limit; its value stays at the default of (1, 1,
    // 1).
    EXPECT_EQ(mNode->GetScalingLimits().GetMax(), FbxDouble3(1.0, 1.0, 1.0));
    // Flags count through three kinds, two sides and three axes. Flag 10, for example, gives 10 /
    // 6 = 1 for Rotation, 10 / 3 % 2 = 1 for Max and 10 % 3 = 1 for Y, so RotationMaxY. Each pass
    // takes a new node, so no earlier flag lingers.
    for (int flag = 0; flag < 18; ++flag) {
        FbxNode* node = NewNode("limited");
        const char* const kinds[] = {"Translation", "Rotation", "Scaling"};
        const FbxString name = FbxString(kinds[flag / 6]) + (flag / 3 % 2 ? "Max" : "Min") + "XYZ"[flag % 3];
        node->RootProperty.Find(name).Set(true);
        // Filled completely by the loop below, six entries per kind with minimum before maximum,
        // which is the same order in which flag counts.
        bool on[18], *next = on;
        for (const FbxLimits* limits :
             {&node->GetTranslationLimits(), &node->GetRotationLimits(), &node->GetScalingLimits()}) {
            limits->GetMinActive(next[0], next[1], next[2]);
            limits->GetMaxActive(next[3], next[4], next[5]);
            next += 6;
        }
        // By now next points past the last entry. If nothing was switched on, the search yields
        // 18, which equals no flag.
        EXPECT_EQ(std::find(on, next, true) - on, flag) << name;
    }

    // Only what was set: the property of the pivot still says (1, 2, 3).
    mNode->SetRotationPivot(kSource, FbxVector4(5.0, 0.0, 0.0));
    // Assigning one property may update only its own vector. If it read all properties again, the
    // rotation pivot would jump from (5, 0, 0) back to (1, 2, 3).
    mNode->PreRotation = FbxDouble3();
    EXPECT_EQ(held(Pivot::eRotationPivot), FbxDouble3(5.0, 0.0, 0.0));
    // Returning a property to its inherited value counts as a change as well, so the pivot follows
    // it to zero.
    mNode->RotationPivot.SetValueInheritType(FbxPropertyFlags::eInherit);
    EXPECT_EQ(held(Pivot::eRotationPivot), FbxDouble3());
    mNode->ResetProperties();
    EXPECT_EQ(held(Pivot::eGeometricScaling), FbxDouble3(1.0, 1.0, 1.0));
    EXPECT_FALSE(mNode->GetRotationLimits().GetActive());
}

// As long as all properties are at their defaults there is nothing to read, and pivots set
// directly survive. A single changed property, here the rotation order, makes the update rebuild
// everything, and the pivot missing from the properties is lost.
TEST_F(FbxNodeTransformTest, DefaultPropertiesLeaveThePivotsAlone) {
    mNode->SetRotationPivot(kSource, FbxVector4(1.0, 2.0, 3.0));
    mNode->UpdatePivotsAndLimitsFromProperties();
    ExpectSame(mNode->GetRotationPivot(kSource), FbxVector4(1.0, 2.0, 3.0));
    mNode->RotationOrder = FbxEuler::eEulerXZY;
    mNode->UpdatePivotsAndLimitsFromProperties();
    ExpectSame(mNode->GetRotationPivot(kSource), FbxVector4(0.0, 0.0, 0.0, 1.0));
}

TEST_F(FbxNodeTransformTest, ResettingLimitsLeavesThePivots) {
    mNode->RotationPivot = FbxDouble3(1.0, 2.0, 3.0);
    // Property and pivot differ on purpose: a reset that reloaded the pivots from the properties
    // would bring back (1, 2, 3).
    mNode->SetRotationPivot(kSource, FbxVector4(5.0, 0.0, 0.0));
    mNode->TranslationActive = true;
    mNode->TranslationMinZ = true;
    mNode->TranslationMin = FbxDouble3(0.0, 0.0, 4.0);
    FbxNode::ResetLimitsRecursive(mNode);
    EXPECT_EQ(mNode->GetRotationPivot(kSource).GetXYZ(), FbxDouble3(5.0, 0.0, 0.0));
    EXPECT_EQ(mNode->GetTranslationLimits(), FbxLimits());
    EXPECT_FALSE(mNode->TranslationMinZ.Get());
    // Scaling limits go back to ones, not to zeros.
    EXPECT_EQ(mNode->ScalingMin.Get(), FbxDouble3(1.0, 1.0, 1.0));
}

TEST_F(FbxNodeTransformTest, ReadingHandsTheModeToTheRotationCurves) {
    FbxAnimLayer* layer = NewLayer("stack");
    // Passing true asks for the curve node to be created, since a new node has none for this
    // layer.
    FbxAnimCurveNode* rotation = mNode->LclRotation.GetCurveNode(layer, true);
    ASSERT_NE(rotation, nullptr);
    mNode->QuaternionInterpolate = eQuatInterpSlerp;
    mNode->UpdatePivotsAndLimitsFromProperties();
    EXPECT_EQ(rotation->GetQuaternionInterpolation(), eQuatInterpSlerp);
    // The setter changes the mode on the node; the call after it hands the mode on to the curve
    // nodes without reading pivots and limits again.
    mNode->SetQuaternionInterpolation(kSource, eQuatInterpOff);
    mNode->UpdateRotationCurvesInterpolation();
    EXPECT_EQ(rotation->GetQuaternionInterpolation(), eQuatInterpOff);
}

// The property and the active flag of the rotation limits are separate. SetRotationActiveProperty
// touches only the property, so the next update from the limits overwrites it with false.
// SetRotationActive reaches the limits and therefore lasts.
TEST_F(FbxNodeTransformTest, RotationActiveHasTwoFaces) {
    mNode->SetRotationActiveProperty(true);
    EXPECT_TRUE(mNode->GetRotationActive());
    EXPECT_FALSE(mNode->GetRotationLimits().GetActive());
    mNode->UpdatePropertiesFromPivotsAndLimits();
    EXPECT_FALSE(mNode->GetRotationActive());
    mNode->SetRotationActive(true);
    EXPECT_TRUE(mNode->GetRotationLimits().GetActive());
}

TEST_F(FbxNodeTransformTest, HintsOfInverseKinematicsAreProperties) {
    mNode->SetRotationStiffness(FbxVector4(1.0, 2.0, 3.0, 9.0));
    mNode->SetPreferedAngle(FbxVector4(4.0, 5.0, 6.0));
    EXPECT_EQ(mNode->RotationStiffnessY.Get(), 2.0);
    EXPECT_EQ(mNode->PreferedAngleZ.Get(), 6.0);
    // Only three components are stored, so the 9 is dropped and w reads as 0, unlike the pivots,
    // where it defaults to 1.
    ExpectSame(mNode->GetRotationStiffness(), FbxVector4(1.0, 2.0, 3.0, 0.0));
}

// A clone must evaluate and save like its original.
TEST_F(FbxNodeTransformTest, CopyTakesTheTransformOver) {
    // The two sets get different orders, so a clone that mixed them up or copied just one would be
    // noticed.
    mNode->SetRotationOrder(kSource, FbxEuler::eEulerZXY);
    mNode->SetRotationOrder(kOther, FbxEuler::eEulerZYX);
    mNode->SetPostRotation(kSource, FbxVector4(0.0, 0.0, 45.0));
    mNode->SetUseRotationSpaceForLimitOnly(kSource, true);
    mNode->SetRotationActive(true);
    mNode->Visibility = 0.5;
    mNode->SetShadingMode(FbxNode::eShadingW);
    FbxNode* clone = static_cast<FbxNode*>(mNode->Clone());
    EXPECT_EQ(clone->GetShadingMode(), FbxNode::eShadingW);
    // Refills the clone's properties from its own pivots and limits, so the checks below would
    // fail if only the properties had been copied.
    clone->UpdatePropertiesFromPivotsAndLimits();
    EXPECT_EQ(clone->RotationOrder.Get(), FbxEuler::eEulerZXY);
    EXPECT_TRUE(clone->RotationSpaceForLimitOnly.Get());
    EXPECT_TRUE(clone->RotationActive.Get());
    EXPECT_EQ(clone->PostRotation.Get(), FbxDouble3(0.0, 0.0, 45.0));
    FbxEuler::EOrder order;
    clone->GetRotationOrder(kOther, order);
    EXPECT_EQ(order, FbxEuler::eEulerZYX);
    EXPECT_EQ(clone->GetTransform().GetRotationOrder().GetOrder(), FbxEuler::eEulerZXY);
}

// Pivot and offset of scaling are set one after the other, and after each step the neighbour must
// be unchanged, both in the record and in the flags of the transform.
TEST_F(FbxNodeTransformTest, EveryPivotHasItsOwnPlace) {
    FbxTransform& transform = mNode->GetTransform();
    mNode->SetScalingPivot(kSource, FbxVector4(1.0, 2.0, 3.0));
    ExpectSame(mNode->GetScalingPivot(kSource), FbxVector4(1.0, 2.0, 3.0));
    ExpectSame(mNode->GetScalingOffset(kSource), FbxVector4(0.0, 0.0, 0.0, 1.0));
    EXPECT_TRUE(transform.HasSPivot());
    EXPECT_FALSE(transform.HasSOffset());
    mNode->SetScalingOffset(kSource, FbxVector4(4.0, 5.0, 6.0));
    ExpectSame(mNode->GetScalingPivot(kSource), FbxVector4(1.0, 2.0, 3.0));
    EXPECT_TRUE(transform.HasSOffset());
}

TEST_F(FbxNodeTransformTest, SwitchingRotationOffReachesTheTransform) {
    mNode->SetPreRotation(kSource, FbxVector4(0.0, 0.0, 90.0));
    // On comes before off, so the second pass tests a real change rather than the initial state.
    // The pre-rotation counts only while rotation is active: 90 degrees about z first, then 0.
    for (const bool isActive : {true, false}) {
        mNode->SetRotationActive(isActive);
        EXPECT_EQ(mNode->GetTransform().GetRotationLimits().GetActive(), isActive);
        // The bool becomes a raw time of 1 or 0, so the passes evaluate at different times and a
        // result kept for one cannot answer the other.
        EXPECT_NEAR(mNode->EvaluateLocalTransform(FbxTime(isActive)).GetR()[2], isActive ? 90.0 : 0.0, 1e-6);
    }
}

}  // namespace
