// Pivot conversion: whatever moves from pivots into curves, values and points, nothing in the scene may move.
#include <cmath>
#include <limits>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvefilterconstantkeyreducer.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxmeshbounds.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxperipheral.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "tests/support/scenetest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {
namespace {

// Tests here build two nested limbs with meshes, animate them, record AllPoints, convert the
// pivots and compare with ExpectSame. A node added to mLimbs is measured too, but its default
// attribute must be a mesh, because AllPoints casts it unchecked.
class FbxNodePivotsTest : public SceneTest {
protected:
    static constexpr FbxNode::EPivotSet kSet = FbxNode::eSourcePivot;

    void SetUp() override {
        SceneTest::SetUp();
        mStack = NewStack("first");
        mRoot = NewNode("root");
        // The first pass hangs upper under mRoot, the second hangs lower under upper, so a wrong
        // shift of mLimbs[0] also shows in mLimbs[1].
        for (const char* name : {"upper", "lower"})
            NewLimb(name, mLimbs.empty() ? mRoot : mLimbs.back());
    }

    FbxAnimStack* NewStack(const char* name) {
        FbxAnimStack* stack = FbxAnimStack::Create(mScene, name);
        stack->AddMember(FbxAnimLayer::Create(mScene, "base"));
        return stack;
    }

    // A node that uses everything a pivot set has, with a mesh.
    void NewLimb(const char* name, FbxNode* parent) {
        // The local scaling is uniform, so the turned limb below gets no shear; tests about uneven
        // scaling set their own.
        FbxNode* node = NewNode(name, parent);
        node->LclTranslation.Set({10, 2, 1});
        node->LclRotation.Set({20, 30, -10});
        node->LclScaling.Set({1.5, 1.5, 1.5});
        node->SetRotationOffset(kSet, {1, 2, 3});
        node->SetRotationPivot(kSet, {0, 4, 1});
        node->SetScalingOffset(kSet, {0, 1, 0});
        node->SetScalingPivot(kSet, {2, 0, 0});
        node->SetPreRotation(kSet, {90, 0, 45});
        node->SetPostRotation(kSet, {0, 10, 20});
        node->SetRotationOrder(kSet, FbxEuler::eEulerZXY);
        // Pre- and post-rotation and the rotation order count only while this is on.
        node->SetRotationActive(true);
        node->SetGeometricTranslation(kSet, {0, 0, 5});
        node->SetGeometricRotation(kSet, {0, 0, 30});
        node->SetGeometricScaling(kSet, {1, 2, 1});
        FbxMesh* mesh = FbxMesh::Create(mScene, name);
        // The origin and a unit point on each axis fix an affine matrix completely, so if these
        // four stay, whatever the mesh could contain stays.
        const FbxVector4 points[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
        for (int i = 0; i < 4; ++i)
            mesh->SetControlPointAt(points[i], i);
        // A pivot of the mesh itself, apart from the node's geometric offset; both may move into
        // the control points, neither may get lost.
        FbxAMatrix pivot;
        pivot.SetTRS({1, 1, 1}, {0, 45, 0}, {1, 1, 1});
        mesh->SetPivot(pivot);
        node->SetNodeAttribute(mesh);
        mLimbs.push_back(node);
    }

    // Makes a new curve per axis with keys at 0 s and 1 s. Keys hold floats, so values are rounded
    // here.
    void Animate(FbxProperty& property, const FbxVector4& from, const FbxVector4& to, FbxAnimStack* stack) {
        FbxAnimCurveNode* curveNode = property.GetCurveNode(stack, true);
        for (int axis = 0; axis < 3; ++axis) {
            FbxAnimCurve* curve = curveNode->CreateCurve(curveNode->GetName(), axis);
            curve->KeySet(0, Seconds(0), static_cast<float>(from[axis]));
            curve->KeySet(1, Seconds(1), static_cast<float>(to[axis]));
        }
    }

    // Where every point of every mesh stands, in the static pose and at some frames of all stacks.
    std::vector<FbxVector4> AllPoints() {
        // Ordered by stack, time, limb and control point; ExpectSame reports an index into this.
        // With two limbs a time takes 8 points, so index 13 = 8 + 4 + 1 is the second time, -1 s,
        // of the first stack, the second limb and its point 1.
        std::vector<FbxVector4> points;
        for (int stack = 0; stack < mScene->GetSrcObjectCount<FbxAnimStack>(); ++stack) {
            // The evaluation plays the current stack, and the last one stays current after the
            // return.
            mScene->SetCurrentAnimationStack(mScene->GetSrcObject<FbxAnimStack>(stack));
            // Infinite time asks for the static values. -1 s lies before the usual first key at 0
            // s, and 7/30 s falls exactly on sample 7 of a conversion at 30.
            for (const FbxTime time :
                 {FbxTime(FbxTime::kInfinite), Seconds(-1), Seconds(0), Seconds(7 / 30.0), Seconds(1)}) {
                for (FbxNode* node : mLimbs) {
                    FbxAMatrix geometric, pivot;
                    geometric.SetTRS(node->GetGeometricTranslation(kSet), node->GetGeometricRotation(kSet),
                                     node->GetGeometricScaling(kSet));
                    const auto& mesh = *static_cast<FbxMesh*>(node->GetNodeAttribute());
                    // The factors act on a point from right to left. The last argument forces an
                    // evaluation, so that nothing cached before a conversion is returned after it.
                    const FbxAMatrix matrix = node->EvaluateGlobalTransform(time, kSet, false, true) *
                                              geometric * mesh.GetPivot(pivot);
                    for (int i = 0; i < mesh.GetControlPointsCount(); ++i)
                        points.push_back(matrix.MultT(mesh.GetControlPoints()[i]));
                }
            }
        }
        return points;
    }
    static void ExpectSame(const std::vector<FbxVector4>& actual, const std::vector<FbxVector4>& expected) {
        // Ends this function before expected is read past its end; the calling test goes on.
        ASSERT_EQ(actual.size(), expected.size());
        for (std::size_t i = 0; i < actual.size(); ++i)
            EXPECT_LT(actual[i].Distance(expected[i]), 0.001) << "point " << i;
    }

    FbxAnimStack* mStack = nullptr;
    FbxNode* mRoot = nullptr;
    std::vector<FbxNode*> mLimbs;
};

// Whether rotation pivots go into the curves, and whether limits are reset.
class FbxNodePivotResetTest : public FbxNodePivotsTest,
                              public ::testing::WithParamInterface<std::pair<bool, bool>> {};

TEST_P(FbxNodePivotResetTest, NothingMovesWhenPivotsAreBakedIn) {
    const auto [noCentring, resetLimits] = GetParam();
    FbxAnimStack* other = NewStack("second");
    Animate(mLimbs[0]->LclRotation, {0, 0, 0}, {60, -40, 170}, mStack);
    Animate(mLimbs[1]->LclTranslation, {5, 5, 5}, {-5, 0, 5}, mStack);
    Animate(mLimbs[1]->LclScaling, {1, 1, 1}, {3, 3, 3}, other);
    // Limits hold for what is animated, and no longer for what comes out.
    FbxNode* limited = mLimbs[1];
    // X runs from 5 to -5 and stops at -2; the Y angle rests at 30 and stops at 15. So both limits
    // shape the recorded points.
    limited->GetTranslationLimits().SetActive(true);
    limited->GetTranslationLimits().SetMinXActive(true);
    limited->GetTranslationLimits().SetMin({-2, 0, 0});
    limited->GetRotationLimits().SetMaxYActive(true);
    limited->GetRotationLimits().SetMax({0, 15, 0});
    limited->UpdatePropertiesFromPivotsAndLimits();
    const std::vector<FbxVector4> before = AllPoints();
    ASSERT_TRUE(mRoot->ResetPivotSetAndConvertAnimation(30, false, noCentring, resetLimits));
    ExpectSame(AllPoints(), before);
    for (const FbxNode* node : mLimbs) {
        EXPECT_EQ(node->GetRotationPivot(kSet), FbxVector4(0, 0, 0));
        EXPECT_EQ(node->GetPreRotation(kSet), FbxVector4(0, 0, 0));
        EXPECT_EQ(node->GetGeometricScaling(kSet), FbxVector4(1, 1, 1));
    }
}

INSTANTIATE_TEST_SUITE_P(All, FbxNodePivotResetTest,
                         ::testing::Values(std::pair(true, false), std::pair(true, true),
                                           std::pair(false, false), std::pair(false, true)));

// Joints mostly don't inherit their parent's scaling: it moves their pivot, but not their mesh.
TEST_F(FbxNodePivotsTest, NothingMovesWithoutTheParentsScaling) {
    mLimbs[1]->SetTransformationInheritType(FbxTransform::eInheritWithoutParentLocalScale);
    Animate(mLimbs[1]->LclRotation, {0, 0, 0}, {60, -40, 170}, mStack);
    const std::vector<FbxVector4> before = AllPoints();
    // With the third argument false, rotation pivots stay out of the curves; the node's centre
    // moves to the pivot and its mesh has to make up for that.
    ASSERT_TRUE(mRoot->ResetPivotSetAndConvertAnimation(30, false, false, false));
    ExpectSame(AllPoints(), before);
}

// Scaled along axes of its own, the mesh turns another way than its pivot does.
TEST_F(FbxNodePivotsTest, NothingMovesBelowAnUnevenScaling) {
    // The limbs are turned below this, which shears their space, so a shift has to go through the
    // whole matrix and not just a rotation and three factors.
    mRoot->LclScaling.Set({1, 3, 1});
    for (FbxNode* node : mLimbs)
        node->SetTransformationInheritType(FbxTransform::eInheritParentSpace);
    const std::vector<FbxVector4> before = AllPoints();
    ASSERT_TRUE(mLimbs[0]->ResetPivotSetAndConvertAnimation(30, false, false, false));
    ExpectSame(AllPoints(), before);
}

TEST_F(FbxNodePivotsTest, NothingMovesBelowLimitsThatScaleUnevenly) {
    // LclScaling of mRoot stays at 1, and the minimum lifts Y to 3. The factors are (1, 3, 1) as
    // in the test before, but LclScaling alone doesn't show it.
    mRoot->ScalingMin = FbxDouble3(0, 3, 0);
    mRoot->ScalingMinY = true;
    mRoot->ScalingActive = true;
    for (FbxNode* node : mLimbs)
        node->SetTransformationInheritType(FbxTransform::eInheritParentSpace);
    const std::vector<FbxVector4> before = AllPoints();
    mRoot->SetRotationPivotAsCenterRecursive();
    ExpectSame(AllPoints(), before);
}

TEST_F(FbxNodePivotsTest, NodesGoOnLookingTheSameWay) {
    FbxNode* looking = NewNode("looking", mRoot);
    looking->LclTranslation = FbxDouble3(-9, 4, 2);
    looking->SetRotationPivot(kSet, {3, 0, 0});
    looking->SetTarget(mLimbs[0]);
    looking->SetTargetUp(mLimbs[1]);
    const FbxTime now(0);
    // The third argument applies the target, so the matrix holds the direction towards mLimbs[0]
    // and not just the node's own angles.
    const FbxAMatrix before = looking->EvaluateGlobalTransform(now, kSet, true);
    mRoot->SetRotationPivotAsCenterRecursive();
    EXPECT_EQ(looking->EvaluateGlobalTransform(now, kSet, true).Compare(before, 1e-9), 0);
}

// What a skin remembers of the joint's and the mesh's place has to move with them.
TEST_F(FbxNodePivotsTest, SkinsStayWhenRotationPivotsMove) {
    FbxNode* joint = NewNode("joint", mRoot);
    joint->SetNodeAttribute(FbxSkeleton::Create(mScene, "joint"));
    joint->SetRotationPivot(kSet, {0, 3, 0});
    auto* mesh = static_cast<FbxMesh*>(mLimbs[0]->GetNodeAttribute());
    mesh->SetPivot(FbxAMatrix());
    FbxSkin* skin = FbxSkin::Create(mScene, "skin");
    FbxCluster* cluster = FbxCluster::Create(mScene, "cluster");
    cluster->SetLink(joint);
    // The cluster deforms by how the joint has moved against these two matrices. If a conversion
    // shifts either node, its matrix has to shift too, or the skin jumps even at rest. They are
    // taken after the joint's pivot is set, as they hold the place of that moment.
    cluster->SetTransformMatrix(mLimbs[0]->EvaluateGlobalTransform());
    cluster->SetTransformLinkMatrix(joint->EvaluateGlobalTransform());
    for (int i = 0; i < 4; ++i)
        cluster->AddControlPointIndex(i, 1.0);
    skin->AddCluster(cluster);
    mesh->AddDeformer(skin);
    FbxPose* pose = FbxPose::Create(mScene, "pose");
    pose->SetIsBindPose(true);
    pose->Add(joint, FbxMatrix(joint->EvaluateGlobalTransform()));
    Animate(joint->LclRotation, {0, 0, 0}, {0, 0, 90}, mStack);
    mScene->SetCurrentAnimationStack(mStack);

    const auto skinned = [&] {
        std::vector<FbxVector4> all;
        for (const double second : {0.0, 0.5, 1.0}) {
            // Filled anew at each time, because the deformation overwrites the array and a
            // conversion may have changed the mesh's points.
            FbxArray<FbxVector4> points;
            for (int i = 0; i < 4; ++i)
                points.Add(mesh->GetControlPointAt(i));
            FbxComputeMeshDeformation(points, mLimbs[0], mesh, Seconds(second));
            all.insert(all.end(), points.begin(), points.end());
        }
        return all;
    };
    const std::vector<FbxVector4> before = skinned();
    mRoot->SetRotationPivotAsCenterRecursive();
    EXPECT_EQ(joint->GetRotationPivot(kSet), FbxVector4(0, 0, 0));
    ExpectSame(skinned(), before);
    // At 0 s the joint's angles are 0, as when the pose was filled. The pivot lies along Y, so the
    // shift shows in row 3, column 1, the Y of the translation.
    const FbxAMatrix now = joint->EvaluateGlobalTransform(FbxTime(0), kSet, false, true);
    EXPECT_NEAR(pose->GetMatrix(0)[3][1], now[3][1], 1e-9);

    // A skin can't follow several nodes.
    FbxNode* twin = NewNode("twin", mRoot);
    twin->SetNodeAttribute(mesh);
    twin->SetRotationPivot(kSet, {0, 2, 0});
    const std::vector<FbxVector4> shared = skinned();
    mRoot->SetRotationPivotAsCenterRecursive();
    ExpectSame(skinned(), shared);
}

// A shift alone needs no samples: keys stay where they are.
TEST_F(FbxNodePivotsTest, OffsetsOnlyShiftTheKeys) {
    FbxNode* node = NewNode("plain");
    node->SetRotationOffset(kSet, {1, 2, 3});
    // Sets that are not enabled are passed over, and the offset would stay in the set.
    node->SetPivotState(kSet, FbxNode::eEnabled);
    Animate(node->LclTranslation, {0, 0, 0}, {10, 0, 0}, mStack);
    ASSERT_TRUE(node->ConvertPivotAnimationRecursive(nullptr, FbxNode::eDestinationPivot, 30));
    const FbxAnimCurve* curve = node->LclTranslation.GetCurveNode(mStack)->GetCurve(0);
    // Sampling one second at 30 would give 31 keys; two mean that the old ones were shifted. X
    // goes from 10 to 11 at the last key, the static value from 0 to (1, 2, 3).
    ASSERT_EQ(curve->KeyGetCount(), 2);
    EXPECT_EQ(curve->KeyGetValue(1), 11);
    EXPECT_EQ(node->LclTranslation.Get(), FbxDouble3(1, 2, 3));
}

// Its curves play values of their own.
TEST_F(FbxNodePivotsTest, ATranslationWithoutKeysTakesTheOffset) {
    FbxNode* node = NewNode("plain");
    node->SetRotationOffset(kSet, {1, 2, 3});
    // X and Z stand still, so the reducer below leaves their curves without keys. X still plays 5,
    // though the static value is 0.
    Animate(node->LclTranslation, {5, 0, 0}, {5, 10, 0}, mStack);
    FbxAnimCurveFilterConstantKeyReducer().Apply(mStack);
    EXPECT_EQ(node->LclTranslation.GetCurveNode(mStack)->GetCurve(0)->KeyGetCount(), 0);
    const FbxAMatrix before = node->EvaluateGlobalTransform(Seconds(1));
    // (5, 10, 0) from the curves plus the offset (1, 2, 3). An X of 1 would mean that the keyless
    // curve was ignored.
    EXPECT_EQ(before.GetT(), FbxVector4(6, 12, 3));
    ASSERT_TRUE(node->ResetPivotSetAndConvertAnimation(30, false, true));
    EXPECT_EQ(node->EvaluateGlobalTransform(Seconds(1)), before);
}

// Its hub moves from now on.
TEST_F(FbxNodePivotsTest, AWheelGoesOnTurningAboutItsHub) {
    using Curve = FbxAnimCurve;
    // Between them the pairs use constant, repeated, relative and mirrored extrapolation, so the
    // places before 0 s and after 1 s have to come out right as well.
    for (const auto& [before, behind] : {std::pair(Curve::eConstant, Curve::eRepetition),
                                         {Curve::eRelative, Curve::eRelative},
                                         {Curve::eMirrorRepetition, Curve::eConstant}}) {
        FbxNode* wheel = NewNode("wheel");
        // The origin circles this hub: at an angle a it stands at (3 sin a, 3 - 3 cos a, 0), so
        // after half a turn at y = 6. Without the pivot, translation curves have to carry the
        // circle.
        wheel->SetRotationPivot(kSet, {0, 3, 0});
        Animate(wheel->LclRotation, {0, 0, 0}, {0, 0, 360}, mStack);
        for (int axis = 0; axis < 3; ++axis) {
            Curve* curve = wheel->LclRotation.GetCurveNode(mStack)->GetCurve(axis);
            curve->SetPreExtrapolation(before);
            curve->SetPreExtrapolationCount(10);
            curve->SetPostExtrapolation(behind);
            curve->SetPostExtrapolationCount(10);
        }
        const auto places = [wheel] {
            std::vector<FbxVector4> places;
            for (const double second : {-1.5, -0.2, 0.5, 1.2, 3.5})
                places.push_back(wheel->EvaluateGlobalTransform(Seconds(second)).GetT());
            return places;
        };
        const std::vector<FbxVector4> former = places();
        ASSERT_TRUE(wheel->ResetPivotSetAndConvertAnimation(30, true, true));
        ExpectSame(places(), former);
    }
}

TEST_F(FbxNodePivotsTest, ASharedMeshIsConvertedOnce) {
    FbxNode* twin = NewNode("twin", mRoot);
    for (const auto set : {FbxNode::eSourcePivot})
        twin->SetGeometricTranslation(set, {0, 0, 5});
    // Now both nodes have the same geometric offset, (0, 0, 5), ask for the same move of the
    // points and can go on sharing the mesh.
    mLimbs[0]->SetGeometricRotation(kSet, {0, 0, 0});
    mLimbs[0]->SetGeometricScaling(kSet, {1, 1, 1});
    auto* mesh = static_cast<FbxMesh*>(mLimbs[0]->GetNodeAttribute());
    mesh->SetPivot(FbxAMatrix());
    twin->AddNodeAttribute(mesh);
    ASSERT_TRUE(mRoot->ResetPivotSetAndConvertAnimation());
    // Point 0 starts at the origin. Moved once for the mesh it ends at z = 5; moved once per node
    // it would end at 10.
    EXPECT_EQ(mesh->GetControlPointAt(0), FbxVector4(0, 0, 5));
}

// Nodes that show a mesh in different places can't go on sharing it.
TEST_F(FbxNodePivotsTest, ASharedMeshStaysWhereEachNodeShowsIt) {
    auto* mesh = static_cast<FbxMesh*>(mLimbs[0]->GetNodeAttribute());
    mesh->SetPivot(FbxAMatrix());
    FbxBlendShape* shapes = FbxBlendShape::Create(mScene, "shapes");
    FbxBlendShapeChannel* channel = FbxBlendShapeChannel::Create(mScene, "channel");
    shapes->AddBlendShapeChannel(channel);
    mesh->AddDeformer(shapes);
    FbxSkin* skin = FbxSkin::Create(mScene, "skin");
    FbxCluster* cluster = FbxCluster::Create(mScene, "cluster");
    cluster->SetLink(mRoot);
    skin->AddCluster(cluster);
    mesh->AddDeformer(skin);
    FbxAnimCurveNode* weight = channel->DeformPercent.GetCurveNode(mStack, true);
    // twin is converted along with mRoot, outside is not. Neither has a geometric offset, while
    // mLimbs[0] has one, so moving the shared points would displace these two.
    FbxNode *twin = NewNode("twin", mRoot), *outside = NewNode("outside");
    for (FbxNode* node : {twin, outside}) {
        node->SetNodeAttribute(mesh);
        mLimbs.push_back(node);
    }
    const std::vector<FbxVector4> before = AllPoints();
    ASSERT_TRUE(mRoot->ResetPivotSetAndConvertAnimation());
    ExpectSame(AllPoints(), before);
    EXPECT_EQ(outside->GetNodeAttribute(), mesh);
    EXPECT_EQ(twin->GetNodeAttribute(), mesh);
    auto* own = static_cast<FbxMesh*>(mLimbs[0]->GetNodeAttribute());
    ASSERT_EQ(own->GetDeformerCount(), 2);
    ASSERT_EQ(own->GetClusters().size(), 1U);
    // The copied mesh needs clusters of its own, since a cluster stores the matrices of one
    // binding, but the joint remains the same.
    EXPECT_NE(own->GetClusters()[0], cluster);
    EXPECT_EQ(own->GetClusters()[0]->GetLink(), mRoot);
    auto* ownChannel = own->GetDeformer(0)->GetSrcObject<FbxBlendShapeChannel>();
    ASSERT_TRUE(ownChannel);
    EXPECT_EQ(ownChannel->DeformPercent.GetCurveNode(mStack), weight);
}

TEST_F(FbxNodePivotsTest, ANodeThatLeftTheSceneIsConvertedWithItsParent) {
    ASSERT_TRUE(mScene->RemoveNode(mLimbs[0]));
    EXPECT_TRUE(mRoot->ResetPivotSetAndConvertAnimation());
}

TEST_F(FbxNodePivotsTest, AllLayersCount) {
    FbxAnimLayer* layer = FbxAnimLayer::Create(mScene, "upper");
    mStack->AddMember(layer);
    Animate(mLimbs[0]->LclRotation, {0, 0, 0}, {60, -40, 80}, mStack);
    Animate(mLimbs[1]->LclTranslation, {5, 5, 5}, {-5, 0, 5}, mStack);
    for (FbxNode* limb : mLimbs) {
        // These keys, 30 degrees per second, make X -10.5 at -0.35 s and 30 at 1 s. At 30 samples
        // a second -0.35 s is position -10.5, halfway between two samples.
        FbxAnimCurve* curve = limb->LclRotation.GetCurve(layer, "R", "X", true);
        // The first one before 0, and between two samples.
        for (const double second : {-0.35, 1.0})
            curve->KeySetValue(curve->KeyAdd(Seconds(second)), 30.0f * float(second));
    }
    const std::vector<FbxVector4> before = AllPoints();
    ASSERT_TRUE(mRoot->ResetPivotSetAndConvertAnimation());
    ExpectSame(AllPoints(), before);
    EXPECT_EQ(mStack->GetMemberCount<FbxAnimLayer>(), 2);
}

// What limits allowed is written before they go, also where no pivot takes part.
TEST_F(FbxNodePivotsTest, NothingMovesWhenLimitsGo) {
    for (const bool hasPreRotation : {false, true}) {
        FbxNode* node = NewNode("limited", mRoot);
        node->LclTranslation.Set({10, 0, 0});
        node->TranslationMax.Set({3, 0, 0});
        node->TranslationMaxX.Set(true);
        node->TranslationActive.Set(true);
        if (hasPreRotation) {
            node->RotationActive.Set(true);
            node->PreRotation.Set({0, 90, 0});
        }
        node->UpdatePivotsAndLimitsFromProperties();
        Animate(node->LclTranslation, {0, 0, 0}, {10, 0, 0}, mStack);
        ASSERT_TRUE(node->ResetPivotSetAndConvertAnimation(30, false, true, !hasPreRotation));
        // Both the static X and the last key are 10, capped at 3. A limit dropped without writing
        // this out would let the 10 show.
        EXPECT_EQ(node->EvaluateLocalTranslation(FbxTime(FbxTime::kInfinite))[0], 3.0);
        EXPECT_NEAR(node->EvaluateLocalTranslation(Seconds(1))[0], 3.0, 1e-6);
    }
}

// Also after the next save. The angles that come out may lie beyond the limits that the former ones kept to.
TEST_F(FbxNodePivotsTest, LimitsDontComeBack) {
    FbxNode* node = NewNode("limited", mRoot);
    node->SetRotationPivot(kSet, {1, 2, 3});
    // A turn of 120 about Y can also come out as the angles (180, 60, 180). A minimum of 95 still
    // in force would lift that 60 to 95 and turn the node.
    node->LclRotation = FbxDouble3(0, 120, 0);
    node->RotationMin = FbxDouble3(0, 95, 0);
    node->RotationMinY = true;
    node->RotationActive = true;
    const FbxAMatrix before = node->EvaluateGlobalTransform();
    ASSERT_TRUE(node->ResetPivotSetAndConvertAnimation());
    node->UpdatePropertiesFromPivotsAndLimits(true);
    EXPECT_EQ(node->EvaluateGlobalTransform().Compare(before, 1e-9), 0);
    EXPECT_FALSE(node->RotationActive.Get());
}

// The conversion passes over them, but not the evaluation.
TEST_F(FbxNodePivotsTest, DisabledSetsKeepTheirRotationSpace) {
    FbxNode* node = NewNode("joint", mRoot);
    node->SetPreRotation(kSet, {0, 0, 90});
    node->SetRotationActive(true);
    node->SetQuaternionInterpolation(kSet, eQuatInterpSlerp);
    const FbxAMatrix before = node->EvaluateGlobalTransform();
    ASSERT_TRUE(node->ConvertPivotAnimationRecursive(nullptr, kSet, 30));
    EXPECT_EQ(node->EvaluateGlobalTransform().Compare(before, 1e-9), 0);
}

// Children may take the parent's scaling out again, and what is hidden stays hidden.
TEST_F(FbxNodePivotsTest, ScalingsStayOnTheirAxes) {
    // A matrix doesn't tell which axis was mirrored: (-1, 1, 1) equals (-1, -1, -1) with a half
    // turn about X. On the node both look alike, but a child that leaves the scaling out would see
    // the half turn.
    const FbxDouble3 scalings[] = {{-1, 1, 1}, {2, -1, -3}, {0, 1, 1}, {0, 0, 0}};
    std::vector<FbxNode*> scaled;
    for (const FbxDouble3& scaling : scalings) {
        NewLimb("scaled", mRoot);
        scaled.push_back(mLimbs.back());
        scaled.back()->LclScaling = scaling;
        Animate(scaled.back()->LclRotation, {0, 10, 20}, {60, -30, 50}, mStack);
        // A factor of 0 can't be divided out again, so no child is tried below it.
        if (scaling[0] == 0) continue;
        NewLimb("below", scaled.back());
        mLimbs.back()->SetTransformationInheritType(FbxTransform::eInheritWithoutParentLocalScale);
    }
    const std::vector<FbxVector4> before = AllPoints();
    ASSERT_TRUE(mRoot->ResetPivotSetAndConvertAnimation());
    ExpectSame(AllPoints(), before);
    for (std::size_t i = 0; i < scaled.size(); ++i)
        EXPECT_EQ(FbxVector4(scaled[i]->LclScaling.Get()).Compare(scalings[i], 1e-9), 0) << i;
}

TEST_F(FbxNodePivotsTest, PointsMoveOutOfMemory) {
    auto* mesh = static_cast<FbxMesh*>(mLimbs[0]->GetNodeAttribute());
    FbxBlendShape* shapes = FbxBlendShape::Create(mScene, "shapes");
    shapes->AddBlendShapeChannel(FbxBlendShapeChannel::Create(mScene, "channel"));
    mesh->AddDeformer(shapes);
    FbxShape* shape = FbxShape::Create(mScene, "shape");
    shape->InitControlPoints(4);
    ASSERT_TRUE(mesh->AddShape(0, 0, shape));
    const std::vector<FbxVector4> before = AllPoints();
    TempFilePeripheral peripheral;
    mScene->SetPeripheral(&peripheral);
    ASSERT_EQ(mesh->ContentUnload(), 1);
    ASSERT_EQ(shape->ContentUnload(), 1);
    ASSERT_TRUE(mRoot->ResetPivotSetAndConvertAnimation());
    // The points have to be loaded to be moved; afterwards the mesh is unloaded again, as it was
    // found.
    EXPECT_FALSE(mesh->ContentIsLoaded());
    // Both are loaded before the peripheral is detached, because the moved points are kept there.
    // It is detached because it is a local object that ends before the scene does.
    mesh->ContentLoad();
    shape->ContentLoad();
    mScene->SetPeripheral(nullptr);
    ExpectSame(AllPoints(), before);
    // The shape's points were left unset and, like the mesh's point 0, start at the origin; they
    // agree here if the shape made the same move.
    EXPECT_EQ(shape->GetControlPointAt(1), mesh->GetControlPointAt(0));
}

// They run by the key times of X alone.
TEST_F(FbxNodePivotsTest, RotationsByQuaternionsRunAsBefore) {
    mLimbs[0]->SetQuaternionInterpolation(kSet, eQuatInterpSlerp);
    Animate(mLimbs[0]->LclRotation, {0, 10, 20}, {60, -30, 50}, mStack);
    // X ends at 0.2 s, Y and Z at 1 s. At 7/30 s, which AllPoints looks at, the turn is complete
    // if X sets the times, but still under way if Y and Z follow their own keys.
    mLimbs[0]->LclRotation.GetCurveNode(mStack)->GetCurve(0)->KeySetTime(1, Seconds(0.2));
    mLimbs[0]->UpdateRotationCurvesInterpolation();
    const std::vector<FbxVector4> before = AllPoints();
    ASSERT_TRUE(mRoot->ResetPivotSetAndConvertAnimation());
    ExpectSame(AllPoints(), before);
}

// Their keys count together.
TEST_F(FbxNodePivotsTest, RotationsByQuaternionsKeepTheirKeys) {
    FbxNode* node = NewNode("joint", mRoot);
    node->SetRotationPivot(kSet, {1, 2, 3});
    node->SetQuaternionInterpolation(FbxNode::eDestinationPivot, eQuatInterpSlerp);
    for (const auto set : {kSet, FbxNode::eDestinationPivot})
        node->SetPivotState(set, FbxNode::eEnabled);
    Animate(node->LclRotation, {0, 0, 0}, {0, 0, 90}, mStack);
    ASSERT_TRUE(node->ConvertPivotAnimationRecursive(nullptr, FbxNode::eDestinationPivot, 30, true));
    const FbxAnimCurve* x = node->LclRotation.GetCurveNode(mStack)->GetCurve(0);
    ASSERT_TRUE(x);
    // One second at 30 gives samples 0 to 30, so 31 keys. X stays at 0 and could do without them,
    // but must keep the same key times as the turning Z.
    EXPECT_EQ(x->KeyGetCount(), 31);
}

TEST_F(FbxNodePivotsTest, RotationsThatTurnByAnglesFromNowOnAreReduced) {
    FbxNode* node = NewNode("joint", mRoot);
    node->SetRotationPivot(kSet, {1, 2, 3});
    node->QuaternionInterpolate = eQuatInterpAuto;
    Animate(node->LclRotation, {0, 0, 0}, {0, 0, 90}, mStack);
    ASSERT_TRUE(node->ResetPivotSetAndConvertAnimation(30, true));
    const FbxAnimCurve* x = node->LclRotation.GetCurveNode(mStack)->GetCurve(0);
    EXPECT_TRUE(!x || x->KeyGetCount() < 3);
}

TEST_F(FbxNodePivotsTest, ASecondConversionLeavesRotationsThatTurnByAngles) {
    FbxNode* node = NewNode("joint", mRoot);
    node->QuaternionInterpolate = eQuatInterpSlerp;
    node->GetRotationLimits().SetActive(true);
    node->GetRotationLimits().SetMaxActive(true, false, false);
    Animate(node->LclRotation, {-90, 40, 20}, {90, -50, 70}, mStack);
    const auto convert = [&] {
        return node->ConvertPivotAnimationRecursive(nullptr, FbxNode::eDestinationPivot, 30, true);
    };
    ASSERT_TRUE(convert());
    // The first conversion's outcome is the reference, not the original. Row 1 is the node's Y
    // axis, which shows a turn about X; row 0 wouldn't, as X turns first and leaves its own axis
    // alone.
    const FbxVector4 before = node->EvaluateGlobalTransform(Seconds(0.8)).GetRow(1);
    ASSERT_TRUE(convert());
    EXPECT_LT(node->EvaluateGlobalTransform(Seconds(0.8)).GetRow(1).Distance(before), 0.01);
}

// Its last keys are as good as equal.
TEST_F(FbxNodePivotsTest, KeyReductionKeepsTheEndOfASlowMovement) {
    FbxNode* node = mLimbs[0];
    Animate(node->LclScaling, {0.01, 0.01, 0.01}, {0.0033, 0.0033, 0.0033}, mStack);
    ASSERT_TRUE(mRoot->ResetPivotSetAndConvertAnimation(30, true));
    FbxAnimCurveNode* scaling = node->LclScaling.GetCurveNode(mStack);
    ASSERT_TRUE(scaling && scaling->GetCurve(0));
    // The whole change is below 0.007, so a reducer with a coarse fixed tolerance would stop at an
    // earlier, larger value.
    EXPECT_NEAR(scaling->GetCurve(0)->Evaluate(Seconds(1)), 0.0033, 1e-6);
    // What stands still needs no keys.
    EXPECT_EQ(node->LclRotation.GetCurveNode(mStack)->GetCurve(0), nullptr);
}

// There 8 mm are a small number, and so is the whole size of what was modelled in centimetres.
TEST_F(FbxNodePivotsTest, KeyReductionKeepsWhatMovesInMetres) {
    FbxNode* hips = NewNode("hips", mRoot);
    hips->SetPreRotation(kSet, {90, 0, 45});
    hips->SetRotationActive(true);
    Animate(hips->LclTranslation, {0, 1, 0}, {0, 1, 0}, mStack);
    Animate(hips->LclScaling, {0.01, 0.01, 0.01}, {0.01, 0.01, 0.01}, mStack);
    // Changes Y (curve 1) halfway between equal ends. KeyAdd sorts the key in and returns the
    // index that KeySet needs.
    const auto setMiddle = [&](FbxProperty& property, float value) {
        FbxAnimCurve* curve = property.GetCurveNode(mStack)->GetCurve(1);
        curve->KeySet(curve->KeyAdd(Seconds(0.5)), Seconds(0.5), value);
    };
    setMiddle(hips->LclTranslation, 1.008f);
    setMiddle(hips->LclScaling, 0.004f);
    ASSERT_TRUE(mRoot->ResetPivotSetAndConvertAnimation(30, true));
    const FbxAMatrix middle = hips->EvaluateGlobalTransform(Seconds(0.5));
    EXPECT_NEAR(middle.GetT()[1], 1.008, 1e-4);
    EXPECT_NEAR(middle.GetS()[1], 0.004, 1e-4);
}

// The keys of one limb may drive the other as well, or several of its own angles.
TEST_F(FbxNodePivotsTest, SharedKeysAreConvertedForEach) {
    Animate(mLimbs[0]->LclRotation, {0, 10, 20}, {60, -30, 50}, mStack);
    FbxAnimCurveNode* rotation = mLimbs[0]->LclRotation.GetCurveNode(mStack);
    mLimbs[1]->LclRotation.ConnectSrcObject(rotation);
    mLimbs[0]->LclRotation.ModifyFlag(FbxPropertyFlags::eAnimatable, false);
    FbxAnimCurveNode* translation = mLimbs[1]->LclTranslation.GetCurveNode(mStack, true);
    // The X rotation curve also drives three translation channels, from 0 to 60, and needs another
    // result for each use.
    for (int axis = 0; axis < 3; ++axis)
        translation->ConnectToChannel(rotation->GetCurve(0), axis);
    const std::vector<FbxVector4> before = AllPoints();
    ASSERT_TRUE(mRoot->ResetPivotSetAndConvertAnimation());
    ExpectSame(AllPoints(), before);
}

// What can't be converted stays as it is, pivots included.
TEST_F(FbxNodePivotsTest, RefusesBeforeAnythingChanges) {
    Animate(mLimbs[0]->LclRotation, {0, 0, 0}, {60, 0, 0}, mStack);
    const std::vector<FbxVector4> before = AllPoints();
    const auto expectRefused = [&](double rate) {
        EXPECT_FALSE(mRoot->ResetPivotSetAndConvertAnimation(rate, false, false, true));
        EXPECT_EQ(mLimbs[0]->GetRotationPivot(kSet), FbxVector4(0, 4, 1));
    };
    // 1e12 would mean that many samples for one second of keys. NaN fails every comparison, so
    // testing for rate <= 0 doesn't catch it.
    for (const double rate : {0.0, -30.0, 1e12, std::numeric_limits<double>::quiet_NaN()})
        expectRefused(rate);
    ExpectSame(AllPoints(), before);
    // Too long for an ordinary rate: 1e9 s at 30 are 3e10 samples. It comes after the comparison,
    // as it changes the animation itself.
    mLimbs[0]->LclRotation.GetCurveNode(mStack)->GetCurve(0)->KeySetTime(1, Seconds(1e9));
    expectRefused(30);
    // Made by the manager, so it belongs to no scene whose stacks could be converted.
    FbxNode* alone = FbxNode::Create(mManager, "alone");
    EXPECT_FALSE(alone->ResetPivotSetAndConvertAnimation());
    alone->Destroy();
}

}  // namespace
}  // namespace fbxsdk
