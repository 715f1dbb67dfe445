/*
 * Exercises FbxLimitsUtilities on small scenes. Settings go in through the utility and are read
 * back both from it and from the FbxNode, which shows that the values lie in the node. The bone
 * test hangs children with telling offsets under a node and asks for its end point. The last two
 * tests let UpdateAutomatic work out a rotation frame from such offsets; the frame lands in the
 * node's pre- and post-rotation, so the node has to be evaluated once before the update and once
 * after it.
 */
#include "fbxsdk/fileio/fbxlimitsutilities.h"

#include <random>

#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxmarker.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {

namespace {

constexpr FbxNode::EPivotSet kSet = FbxNode::eSourcePivot;

class FbxLimitsUtilitiesTest : public SceneTest {
protected:
    using Limits = FbxLimitsUtilities;

    FbxNode* NewNodeAt(const FbxDouble3& place, FbxNode* parent) {
        FbxNode* node = NewNode("", parent);
        node->LclTranslation.Set(place);
        return node;
    }
};

TEST_F(FbxLimitsUtilitiesTest, KeepsItsValuesInTheNode) {
    FbxNode* node = NewNode("node", mScene->GetRootNode());
    Limits limits(node);
    // A fresh node starts with automatic on and no limit enabled. Enabling is tried while
    // automatic is still on, and automatic goes off last, so it is off for the three types after
    // the loop.
    for (const Limits::EType type : {Limits::eTranslation, Limits::eRotation, Limits::eScaling}) {
        EXPECT_TRUE(limits.GetAuto(type) && !limits.GetEnable(type));
        limits.SetEnable(type, true);
        EXPECT_TRUE(limits.GetEnable(type));
        limits.SetEnable(type, false);
        EXPECT_FALSE(limits.GetEnable(type));
        limits.SetAuto(type, false);
        EXPECT_FALSE(limits.GetAuto(type));
    }
    // Rotation is not automatic at this point; turning that on again must leave the flag as it is.
    EXPECT_TRUE(node->GetUseRotationSpaceForLimitOnly(kSet));
    limits.SetAuto(Limits::eRotation, true);
    EXPECT_TRUE(node->GetUseRotationSpaceForLimitOnly(kSet));
    // One single limit is enough to count, and stays alone.
    node->GetTranslationLimits().SetMinYActive(true);
    limits.SetEnable(Limits::eTranslation, true);
    EXPECT_FALSE(node->GetTranslationLimits().GetMinXActive());

    // The default of a translation goes into min and max alike, whereas that of a rotation becomes
    // the pre-rotation.
    limits.SetDefault(Limits::eTranslation, FbxVector4(1, 2, 3));
    EXPECT_EQ(limits.GetMin(Limits::eTranslation), FbxVector4(1, 2, 3));
    EXPECT_EQ(FbxVector4(node->GetTranslationLimits().GetMax()), FbxVector4(1, 2, 3));
    limits.SetDefault(Limits::eRotation, FbxVector4(4, 5, 6));
    EXPECT_EQ(node->GetPreRotation(kSet), FbxVector4(4, 5, 6));
    limits.SetRotationType(Limits::eSpheric);
    EXPECT_EQ(limits.GetRotationType(), Limits::eSpheric);
    EXPECT_EQ(limits.GetRotationClampType(), 1);

    // A type outside the three known ones must change nothing: writes are dropped, and reads give
    // automatic on, not enabled, and a vector with 0 as its fourth component.
    const Limits::EType unknown = static_cast<Limits::EType>(3);
    limits.SetMin(unknown, FbxVector4(1, 1, 1));
    limits.SetAuto(unknown, false);
    EXPECT_TRUE(limits.GetAuto(unknown) && !limits.GetEnable(unknown));
    EXPECT_EQ(limits.GetMax(unknown)[3], 0.0);
}

TEST_F(FbxLimitsUtilitiesTest, FindsTheEndOfABone) {
    FbxNode* node = NewNode("node", mScene->GetRootNode());
    Limits limits(node);
    EXPECT_EQ(limits.GetEndPointTranslation(node)[3], 1.0);
    FbxMesh* mesh = FbxMesh::Create(mScene, "");
    mesh->InitControlPoints(2);
    // The points lie 3 and about 2.24 from the origin, and the farther one is the end.
    mesh->SetControlPointAt(FbxVector4(0, -3, 0), 0);
    mesh->SetControlPointAt(FbxVector4(1, 2, 0), 1);
    node->SetNodeAttribute(mesh);
    EXPECT_EQ(limits.GetEndPointTranslation(node), FbxVector4(0, -3, 0));

    // Offsets of 9, 2, 3 and 4 along x tell the children apart: a bare one, a marker, a root bone
    // and a limb bone. The x of an answer names the child that was picked.
    NewNodeAt({9, 0, 0}, node);
    NewNodeAt({2, 0, 0}, node)->SetNodeAttribute(FbxMarker::Create(mScene, ""));
    for (const double length : {3, 4}) {
        FbxSkeleton* bone = FbxSkeleton::Create(mScene, "");
        bone->SetSkeletonType(length == 3 ? FbxSkeleton::eRoot : FbxSkeleton::eLimbNode);
        NewNodeAt({length, 0, 0}, node)->SetNodeAttribute(bone);
    }
    // The mesh is still attached, but with children there its points no longer decide.
    EXPECT_EQ(limits.GetEndPointTranslation(node)[0], 9);
    // Now the node's own attribute steers the choice: a marker takes the marker child at 2, a root
    // bone the root at 3, an effector the limb at 4.
    node->SetNodeAttribute(FbxMarker::Create(mScene, ""));
    EXPECT_EQ(limits.GetEndPointTranslation(node)[0], 2);
    FbxSkeleton* bone = FbxSkeleton::Create(mScene, "");
    node->SetNodeAttribute(bone);
    for (const auto& [type, length] : {std::pair(FbxSkeleton::eRoot, 3), {FbxSkeleton::eEffector, 4}}) {
        bone->SetSkeletonType(type);
        EXPECT_EQ(limits.GetEndPointTranslation(node)[0], length);
    }
}

// The frame that is found takes over the node's rotation.
TEST_F(FbxLimitsUtilitiesTest, LeavesTheNodeWhereItStands) {
    std::mt19937 random(3);
    const auto vector = [&random](double from, double to) {
        std::uniform_real_distribution<> number(from, to);
        return FbxDouble3(number(random), number(random), number(random));
    };
    for (int round = 0; round < 200; ++round) {
        FbxNode* parent = NewNodeAt(vector(-5, 5), mScene->GetRootNode());
        parent->LclRotation.Set(vector(-180, 180));
        parent->LclScaling.Set(vector(0.2, 4));
        FbxNode* node = NewNodeAt(vector(-5, 5), parent);
        // Every third bone runs along the line from its parent, or back against it.
        if (round % 3 == 0) {
            parent->LclScaling.Set(FbxDouble3(1, 1, 1));
            // Round 0 puts the node at -2 and its child 3 the other way, so the bone points back
            // at the parent; in round 3 both run along +x. Parallel directions have a zero cross
            // product, which gives no axis to turn about.
            node->LclTranslation.Set(FbxDouble3(round % 2 ? 2 : -2, 0, 0));
            NewNodeAt({3, 0, 0}, node);
        } else {
            node->LclRotation.Set(vector(-180, 180));
            // Round 1 gets a child straight back along x, round 4 one anywhere, and round 2 none.
            if (round % 3 == 1) NewNodeAt(round % 2 ? FbxDouble3(-3, 0, 0) : vector(-5, 5), node);
        }
        const FbxAMatrix before = node->EvaluateGlobalTransform();
        Limits limits(node);
        limits.UpdateAutomatic(node);
        EXPECT_EQ(limits.GetMin(Limits::eTranslation), FbxVector4(node->LclTranslation.Get()));
        EXPECT_EQ(limits.GetMax(Limits::eScaling), FbxVector4(1, 1, 1));
        // With the local rotation at zero, the node is turned by its pre- and post-rotation, which
        // count only while rotation is active.
        node->LclRotation.Set(FbxDouble3(0, 0, 0));
        node->SetRotationActive(true);
        const FbxAMatrix after =
            node->EvaluateGlobalTransform(FbxTime(FbxTime::kInfinite), kSet, false, true);
        ASSERT_EQ(after.Compare(before, 1e-9), 0) << "round " << round;
        mScene->Clear();
    }
}

TEST_F(FbxLimitsUtilitiesTest, KeepsNumbersWhereAScaleIsZero) {
    FbxNode* parent = NewNodeAt({1, 2, 3}, mScene->GetRootNode());
    // Node and child are offset along x alone, so a parent scale of 0 on x folds both onto the
    // parent's place. Dividing by the length of such a bone would give NaN or infinity.
    parent->LclScaling.Set(FbxDouble3(0, 1, 1));
    FbxNode* node = NewNodeAt({-1, 0, 0}, parent);
    NewNodeAt({-2, 0, 0}, node);
    Limits(node).UpdateAutomatic(node);
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(std::isfinite(node->GetPreRotation(kSet)[i]) &&
                    std::isfinite(node->GetPostRotation(kSet)[i]));
}

}  // namespace

}  // namespace fbxsdk
