/*
 * Checks where the evaluator moves a mesh point under skins and blend shapes, using one point so
 * that the results can be worked out by hand. Init() ties the evaluator to a node and its mesh,
 * then the shape deformation runs first and the skin deformation works on its result. A skin gives
 * points in global space, while a mesh without one keeps them in its own space. The expected
 * values depend on the joints being bound at the transforms they have when AddJoint() is called.
 */
#include "fbxsdk/rigging/fbxdeformationsevaluator.h"

#include <cmath>

#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

class FbxDeformationsEvaluatorTest : public SceneTest {
protected:
    // A mesh of one point at (1, 0, 0), on a node at (0, 5, 0).
    void SetUp() override {
        SceneTest::SetUp();
        // Init() fails in a scene without an animation layer, so each test needs this one.
        FbxAnimStack::Create(mScene, "Take")->AddMember(FbxAnimLayer::Create(mScene, "Layer"));
        mNode = NewNode("Body", mScene->GetRootNode());
        mNode->LclTranslation.Set(FbxDouble3(0, 5, 0));
        mMesh = FbxMesh::Create(mScene, "Body");
        mMesh->SetControlPointAt(FbxVector4(1, 0, 0), 0);
        mNode->AddNodeAttribute(mMesh);
    }

    // Binds the point to a joint at the origin.
    FbxNode* AddJoint(FbxSkin& skin, const char* name, double weight, FbxCluster::ELinkMode mode) {
        FbxNode* joint = NewNode(name, mScene->GetRootNode());
        FbxCluster* cluster = FbxCluster::Create(mScene, name);
        cluster->SetLink(joint);
        cluster->SetLinkMode(mode);
        // Both bind matrices are taken from the current transforms, so a joint that isn't moved
        // afterwards leaves the point where it is. Tests have to pose the joint after this call,
        // or bind it again.
        cluster->SetTransformMatrix(mNode->EvaluateGlobalTransform());
        cluster->SetTransformLinkMatrix(joint->EvaluateGlobalTransform());
        cluster->AddControlPointIndex(0, weight);
        // Files may name points that aren't there.
        cluster->AddControlPointIndex(7, weight);
        skin.AddCluster(cluster);
        return joint;
    }

    FbxSkin& AddSkin() {
        FbxSkin* skin = FbxSkin::Create(mScene, "Skin");
        skin->SetGeometry(mMesh);
        return *skin;
    }

    // Takes the undeformed point and a new evaluator each time, so a test can change the scene and
    // call it again. The results of both steps are ignored because a mesh may lack a skin or a
    // blend shape, and the point then passes that step unchanged.
    FbxVector4 Deformed() {
        FbxVector4 point = mMesh->GetControlPointAt(0);
        FbxDeformationsEvaluator evaluator;
        EXPECT_TRUE(evaluator.Init(mNode, mMesh));
        evaluator.ComputeShapeDeformation(&point, FbxTime());
        evaluator.ComputeSkinDeformation(&point, FbxTime());
        return point;
    }

    FbxNode* mNode = nullptr;
    FbxMesh* mMesh = nullptr;
};

TEST_F(FbxDeformationsEvaluatorTest, NeedsAMeshOfANodeInAnAnimatedScene) {
    FbxDeformationsEvaluator evaluator;
    // The mesh exists but isn't an attribute of this node, which is enough for Init() to refuse
    // it.
    EXPECT_FALSE(evaluator.Init(NewNode("Other"), mMesh));
    EXPECT_FALSE(evaluator.Init(nullptr, mMesh));
    EXPECT_TRUE(evaluator.Init(mNode, mMesh));
    FbxVector4 point;
    EXPECT_FALSE(evaluator.ComputeSkinDeformation(&point, FbxTime())) << "there is no skin";
    mScene->GetSrcObject<FbxAnimLayer>()->Destroy();
    EXPECT_FALSE(evaluator.Init(mNode, mMesh));
}

TEST_F(FbxDeformationsEvaluatorTest, ASkinLeavesPointsInGlobalSpace) {
    FbxNode* joint = AddJoint(AddSkin(), "Joint", 1.0, FbxCluster::eUnspecified);
    // The point (1, 0, 0) is raised by the node's (0, 5, 0).
    EXPECT_EQ(Deformed(), FbxVector4(1, 5, 0));
    joint->LclRotation.Set(FbxDouble3(0, 0, 90));
    // A turn of 90 degrees about Z takes (x, y) to (-y, x), so (1, 5) becomes (-5, 1).
    EXPECT_EQ(Deformed(), FbxVector4(-5, 1, 0));
    // The node's place at binding time is kept in the cluster, so moving the node later changes
    // nothing.
    mNode->LclTranslation.Set(FbxDouble3(0, 0, 0));
    EXPECT_EQ(Deformed(), FbxVector4(-5, 1, 0)) << "only the joint moves the point";
}

TEST_F(FbxDeformationsEvaluatorTest, WeightsAreSharesUnlessTheModeSaysOtherwise) {
    FbxSkin& skin = AddSkin();
    FbxNode* joint = AddJoint(skin, "Joint", 0.5, FbxCluster::eUnspecified);
    joint->LclTranslation.Set(FbxDouble3(0, 0, 4));
    // The weight of 0.5 is the only one and is divided by the sum of 0.5, so the joint's move of 4
    // counts in full.
    EXPECT_EQ(Deformed(), FbxVector4(1, 5, 4));
    skin.GetCluster(0)->SetLinkMode(FbxCluster::eTotal1);
    // In this mode the weight is taken as it is: 0.5 * 4 = 2, and the other half of the point
    // doesn't move.
    EXPECT_EQ(Deformed(), FbxVector4(1, 5, 2)) << "the rest stays with the mesh";
}

TEST_F(FbxDeformationsEvaluatorTest, AJointThatWasBoundFlatLeavesThePointsInPlace) {
    FbxSkin& skin = AddSkin();
    FbxNode* joint = AddJoint(skin, "Joint", 1.0, FbxCluster::eUnspecified);
    joint->LclTranslation.Set(FbxDouble3(3, 0, 0));
    // A scale of 0 on Y gives a bind matrix that can't be inverted. The point then has to stay at
    // (1, 5, 0), free of infinite or undefined values.
    joint->LclScaling.Set(FbxDouble3(1, 0, 1));
    skin.GetCluster(0)->SetTransformLinkMatrix(joint->EvaluateGlobalTransform());
    EXPECT_EQ(Deformed(), FbxVector4(1, 5, 0));
}

TEST_F(FbxDeformationsEvaluatorTest, DualQuaternionsKeepTheDistance) {
    mNode->LclTranslation.Set(FbxDouble3(0, 0, 0));
    FbxSkin& skin = AddSkin();
    AddJoint(skin, "Still", 0.5, FbxCluster::eUnspecified);
    AddJoint(skin, "Turned", 0.5, FbxCluster::eUnspecified)->LclRotation.Set(FbxDouble3(0, 0, 90));
    // The linear mean of (1, 0) and (0, 1) lies about 0.71 from the joint, although the point
    // started at a distance of 1.
    EXPECT_EQ(Deformed(), FbxVector4(0.5, 0.5, 0));
    skin.SetSkinningType(FbxSkin::eDualQuaternion);
    // Dual quaternions blend the turns instead, to 45 degrees, so both coordinates are the root of
    // 0.5 and the distance stays 1.
    const double half = std::sqrt(0.5);
    EXPECT_EQ(Deformed(), FbxVector4(half, half, 0));
    skin.SetSkinningType(FbxSkin::eBlend);
    // The blend weight of 0.5 puts the point midway between the linear result, 0.5, and the dual
    // quaternion one, about 0.707.
    skin.AddControlPointIndex(0, 0.5);
    EXPECT_EQ(Deformed(), FbxVector4((half + 0.5) / 2, (half + 0.5) / 2, 0));
}

TEST_F(FbxDeformationsEvaluatorTest, AChannelPassesItsTargets) {
    FbxBlendShape* blendShape = FbxBlendShape::Create(mScene, "");
    blendShape->SetGeometry(mMesh);
    FbxBlendShapeChannel* channel = FbxBlendShapeChannel::Create(mScene, "");
    blendShape->AddBlendShapeChannel(channel);
    // The targets are added out of order, so the channel can't rely on the order of the calls.
    // Each height is both the percentage of full effect and the Y of the shape, so the expected Y
    // equals the percentage.
    for (const double height : {100.0, 50.0, -100.0}) {
        FbxShape* shape = FbxShape::Create(mScene, "");
        // Half way it stands aside.
        shape->SetControlPointAt(FbxVector4(height == 50.0 ? 3 : 1, height, 0), 0);
        channel->AddTargetShape(shape, height);
    }
    // Between two targets the point moves in a straight line. At 25 it is half way from the mesh
    // (1, 0) to the target (3, 50), which gives (2, 25), and at 75 half way from there to (1,
    // 100), which gives (2, 75). Negative values go towards the target at -100.
    const struct {
        double mPercent;
        FbxVector4 mPoint;
    } kCases[] = {{-100, {1, -100, 0}}, {-25, {1, -25, 0}}, {0, {1, 0, 0}},    {25, {2, 25, 0}},
                  {50, {3, 50, 0}},     {75, {2, 75, 0}},   {100, {1, 100, 0}}};
    for (const auto& row : kCases) {
        channel->DeformPercent.Set(row.mPercent);
        EXPECT_EQ(Deformed(), row.mPoint) << row.mPercent;
    }
}

}  // namespace
}  // namespace fbxsdk
