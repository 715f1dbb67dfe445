/*
 * Checks the constraint classes on what they share and on what sets them apart: properties and
 * their order, defaults, sources with weights, and the offsets of a parent constraint. Sources are
 * connected objects, while weights and offsets are in properties of the constraint named after the
 * source, such as "Hand.Weight". That naming is the state most at risk: two sources may share a
 * name and so a property, and a rename has to carry weight, offsets and curve along. The tests
 * therefore look properties up by name as well as through the methods.
 */
#include "fbxsdk/rigging/fbxconstraint.h"

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/rigging/fbxconstraintaim.h"
#include "fbxsdk/rigging/fbxconstraintcustom.h"
#include "fbxsdk/rigging/fbxconstraintparent.h"
#include "fbxsdk/rigging/fbxconstraintposition.h"
#include "fbxsdk/rigging/fbxconstraintrotation.h"
#include "fbxsdk/rigging/fbxconstraintscale.h"
#include "fbxsdk/rigging/fbxconstraintsinglechainik.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

class FbxConstraintTest : public ManagerTest {
protected:
    FbxNode* Node(const char* name) { return FbxNode::Create(mManager, name); }
};

// Joins the names of the object's top-level properties in sibling order, with a ";" after each.
// Comparing the whole string catches a missing or extra property as well as a changed order.
FbxString PropertyNames(const FbxObject& object) {
    FbxString names;
    for (FbxProperty p = object.RootProperty.GetChild(); p.IsValid(); p = p.GetSibling()) {
        names += p.GetName() + ";";
    }
    return names;
}

TEST_F(FbxConstraintTest, EachKindIsFoundByItsFileNamesAndListsItsPropertiesInOrder) {
    struct {
        const char* mSubType;
        FbxConstraint::EType mType;
        // Holds just what a kind adds. The test puts "Active;Lock;Weight;" in front, so the shared
        // properties have to come before the kind's own. An empty string means that the kind adds
        // nothing.
        const char* mProperties;
    } const kKinds[] = {
        {"Constraint", FbxConstraint::eUnknown, ""},
        {"Position From Positions", FbxConstraint::ePosition,
         "Constrained Object;Source;AffectX;AffectY;AffectZ;Translation;"},
        {"Rotation From Rotations", FbxConstraint::eRotation,
         "Constrained Object;Source;AffectX;AffectY;AffectZ;Rotation;"},
        {"Scale From Scales", FbxConstraint::eScale,
         "Constrained Object;Source;AffectX;AffectY;AffectZ;Scaling;"},
        {"Parent-Child", FbxConstraint::eParent,
         "Constrained object (Child);Source (Parent);AffectTranslationX;AffectTranslationY;"
         "AffectTranslationZ;AffectRotationX;AffectRotationY;AffectRotationZ;AffectScalingX;AffectScalingY;"
         "AffectScalingZ;"},
        {"Single Chain IK", FbxConstraint::eSingleChainIK,
         "First Joint;End Joint;Effector;Pole Vector Object;SolverType;PoleVectorType;EvaluateTSAnim;"
         "PoleVector;Twist;"},
        {"Aim", FbxConstraint::eAim,
         "Constrained Object;Aim At Object;World Up Object;WorldUpType;RotationOffset;WorldUpVector;UpVector;"
         "AimVector;AffectX;AffectY;AffectZ;"},
        {"Custom", FbxConstraint::eCustom, ""},
    };
    for (const auto& kind : kKinds) {
        SCOPED_TRACE(kind.mSubType);
        // The lookup takes the type and subtype names used in files, so a changed spelling in the
        // table would find another class or none.
        const FbxClassId classId = mManager->FindFbxFileClass("Constraint", kind.mSubType);
        // The second object of a class gets its properties another way than the first.
        for (int round = 0; round < 2; ++round) {
            FbxObject* object = mManager->CreateNewObjectFromClassId(classId, "C");
            ASSERT_TRUE(object && object->Is<FbxConstraint>());
            const auto& constraint = static_cast<const FbxConstraint&>(*object);
            EXPECT_EQ(kind.mType, constraint.GetConstraintType());
            EXPECT_EQ(FbxString("Active;Lock;Weight;") + kind.mProperties, PropertyNames(*object));
            EXPECT_TRUE(constraint.Active.Get() && !constraint.Lock.Get());
            EXPECT_EQ(100.0, constraint.Weight.Get());
            EXPECT_EQ(nullptr, constraint.GetConstrainedObject());
            EXPECT_EQ(0, constraint.GetConstraintSourceCount());
        }
    }
}

TEST_F(FbxConstraintTest, DefaultsThatDifferBetweenKinds) {
    const auto* aim = FbxConstraintAim::Create(mManager, "");
    EXPECT_EQ(4, aim->WorldUpType.Get());
    EXPECT_EQ(FbxDouble3(1, 0, 0), aim->AimVector.Get());
    EXPECT_EQ(FbxDouble3(0, 1, 0), aim->UpVector.Get());
    EXPECT_EQ(FbxDouble3(0, 1, 0), aim->WorldUpVector.Get());
    EXPECT_EQ(FbxDouble3(0, 0, 0), FbxConstraintScale::Create(mManager, "")->Scaling.Get());
    const auto* parent = FbxConstraintParent::Create(mManager, "");
    // Translation and rotation are affected from the start, but scaling has to be switched on.
    EXPECT_TRUE(parent->AffectTranslationX.Get() && parent->AffectRotationZ.Get());
    EXPECT_FALSE(parent->AffectScalingX.Get());
}

TEST_F(FbxConstraintTest, ASourceAddedAgainStaysOneSourceWithTheNewWeight) {
    auto* constraint = FbxConstraintPosition::Create(mManager, "");
    FbxNode* left = Node("Left");
    FbxNode* right = Node("Right");
    constraint->AddConstraintSource(left, 30.0);
    constraint->AddConstraintSource(right, 100.0);
    // Adding the left node again replaces its weight of 30 by 70 and leaves it at index 0. The
    // null added next is ignored, so the count stays at 2.
    constraint->AddConstraintSource(left, 70.0);
    constraint->AddConstraintSource(nullptr, 1.0);
    ASSERT_EQ(2, constraint->GetConstraintSourceCount());
    EXPECT_EQ(left, constraint->GetConstraintSource(0));
    EXPECT_EQ(right, constraint->GetConstraintSource(1));
    EXPECT_EQ(nullptr, constraint->GetConstraintSource(2));
    EXPECT_EQ(70.0, constraint->GetSourceWeight(left));
    // A node that was never added has no weight stored here and reads as the default of 100, as
    // does null.
    EXPECT_EQ(100.0, constraint->GetSourceWeight(Node("Stranger")));
    EXPECT_EQ(100.0, constraint->GetSourceWeight(nullptr));

    EXPECT_TRUE(constraint->RemoveConstraintSource(left));
    EXPECT_FALSE(constraint->RemoveConstraintSource(nullptr));
    EXPECT_EQ(1, constraint->GetConstraintSourceCount());
    // Removing a source disconnects it but leaves its weight behind: this reads the stored 70, not
    // the default of 100 that a stranger gets.
    EXPECT_EQ(70.0, constraint->GetSourceWeight(left));
}

TEST_F(FbxConstraintTest, AReferenceHoldsOneObject) {
    auto* constraint = FbxConstraintAim::Create(mManager, "");
    FbxNode* head = Node("Head");
    constraint->SetConstrainedObject(Node("Eye"));
    constraint->SetConstrainedObject(head);
    EXPECT_EQ(1, constraint->ConstrainedObject.GetSrcObjectCount());
    EXPECT_EQ(head, constraint->GetConstrainedObject());
    // Setting another object replaces the one before, so null is the way to empty the reference.
    constraint->SetConstrainedObject(nullptr);
    EXPECT_EQ(nullptr, constraint->GetConstrainedObject());
}

TEST_F(FbxConstraintTest, AParentHasOffsetsOfItsOwn) {
    auto* constraint = FbxConstraintParent::Create(mManager, "");
    FbxNode* hand = Node("Hand");
    // An offset can be set only for a node that is already a source, so this fails until the hand
    // is added.
    EXPECT_FALSE(constraint->SetRotationOffset(hand, FbxVector4(1, 2, 3)));
    constraint->AddConstraintSource(hand, 50.0);
    // The fourth component isn't kept: (1, 2, 3, 4) is read back as (1, 2, 3, 1).
    EXPECT_TRUE(constraint->SetTranslationOffset(hand, FbxVector4(1, 2, 3, 4)));
    EXPECT_TRUE(constraint->SetRotationOffset(hand, FbxVector4(10, 20, 30)));
    EXPECT_EQ(FbxVector4(1, 2, 3, 1), constraint->GetTranslationOffset(hand));
    EXPECT_EQ(FbxVector4(10, 20, 30, 1), constraint->GetRotationOffset(hand));
    // The rotation offset is stored in a property of the translation type. Code that looks for it
    // by a rotation type would miss it.
    EXPECT_EQ(FbxTranslationDT, constraint->RootProperty.Find("Hand.Offset R").GetPropertyDataType());

    // Adding a source again starts it afresh: both offsets go back to zero, the same values that a
    // node without offsets reads.
    constraint->AddConstraintSource(hand, 60.0);
    EXPECT_EQ(FbxVector4(0, 0, 0, 1), constraint->GetTranslationOffset(hand));
    EXPECT_EQ(FbxVector4(0, 0, 0, 1), constraint->GetRotationOffset(hand));
    EXPECT_EQ(FbxVector4(0, 0, 0, 1), constraint->GetRotationOffset(Node("Stranger")));
}

TEST_F(FbxConstraintTest, WeightsFollowTheNamesOfTheirSources) {
    FbxScene* scene = NewScene();
    FbxAnimLayer* layer = FbxAnimLayer::Create(scene, "");
    auto* constraint = FbxConstraintParent::Create(scene, "");
    // With equal names both nodes lead to the same weight and offset properties, the "Hand" ones.
    // The rename below has to split what they share.
    FbxNode *left = FbxNode::Create(scene, "Hand"), *right = FbxNode::Create(scene, "Hand");
    constraint->AddConstraintSource(left, 20.0);
    constraint->AddConstraintSource(right, 20.0);
    constraint->SetTranslationOffset(left, FbxVector4(1, 2, 3));
    constraint->SetRotationOffset(left, FbxVector4(10, 20, 30));
    // Finds the weight by the source's present name on each call, so it can be used before and
    // after a rename. The last argument asks for a curve to be created if there is none, and a key
    // count of 0 would then show that the animation was lost.
    const auto curveOf = [&](const FbxNode* source) {
        FbxProperty weight = constraint->RootProperty.Find(GetWeightPropertyName(source));
        return weight.GetCurve(layer, weight.GetNameAsCStr(), weight.GetNameAsCStr(), true);
    };
    curveOf(left)->KeyAdd(FbxTime(0));
    // The other one still needs what they shared.
    left->SetName("Left");
    // Written after the split, so that a property still shared would show: the right node has to
    // read 20 at the end, not 80.
    FbxProperty(constraint->RootProperty.Find("Left.Weight")).Set(80.0);
    // The key was added once, to the shared curve. After the split each source has to have it, on
    // a curve of its own.
    EXPECT_EQ(curveOf(left)->KeyGetCount(), 1);
    EXPECT_EQ(curveOf(right)->KeyGetCount(), 1);
    EXPECT_NE(curveOf(left), curveOf(right));

    // No other source uses "Left" now, so this rename moves the property instead of copying it.
    // The same curve object has to turn up under the new name, and "Left.Weight" has to be gone.
    const FbxAnimCurve* curve = curveOf(left);
    left->SetName("Hero_Left");
    // Goes through the other way to name an object, which has to carry the weight along just like
    // SetName().
    right->SetInitialName("Hero_Right");
    EXPECT_EQ(constraint->GetSourceWeight(left), 80.0);
    EXPECT_EQ(constraint->GetSourceWeight(right), 20.0);
    EXPECT_EQ(constraint->GetTranslationOffset(left), FbxVector4(1, 2, 3));
    EXPECT_EQ(constraint->GetRotationOffset(left), FbxVector4(10, 20, 30));
    EXPECT_EQ(curveOf(left), curve);
    EXPECT_FALSE(constraint->RootProperty.Find("Left.Weight").IsValid());
}

TEST_F(FbxConstraintTest, PoleVectorObjectsAreNoConstraintSources) {
    auto* chain = FbxConstraintSingleChainIK::Create(mManager, "");
    FbxNode* pole = Node("Pole");
    chain->AddPoleVectorObject(pole, 25.0);
    // Pole vector objects have a list and weights of their own. Counting them among the sources
    // would mix them up with the effectors of the chain.
    EXPECT_EQ(0, chain->GetConstraintSourceCount());
    EXPECT_EQ(1, chain->GetConstraintPoleVectorCount());
    EXPECT_EQ(pole, chain->GetPoleVectorObject(0));
    EXPECT_EQ(25.0, chain->GetPoleVectorObjectWeight(pole));
}

}  // namespace
}  // namespace fbxsdk
