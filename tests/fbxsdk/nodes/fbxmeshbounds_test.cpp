/*
 * Checks the bounding boxes and ray hits worked out for the meshes of a node, at rest or under a
 * skin or blend shape, and the box of a whole scene. SetUp moves the node by 10 in x and its
 * geometry by 1 in z, so an undeformed triangle starts at (10, 0, 1), an offset that runs through
 * the expected numbers. AddTriangle hangs a mesh on that node, and AddSkin ties it to a joint,
 * which it then follows instead of the node.
 */
#include "fbxsdk/nodes/fbxmeshbounds.h"

#include <limits>

#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/objects/fbxperipheral.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

class FbxMeshBoundsTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        FbxAnimStack* stack = FbxAnimStack::Create(mScene, "take");
        stack->AddMember(FbxAnimLayer::Create(mScene, "base"));
        mScene->SetCurrentAnimationStack(stack);
        mNode = NewNode("node");
        mNode->LclTranslation.Set({10, 0, 0});
        mNode->SetGeometricTranslation(FbxNode::eSourcePivot, {0, 0, 1});
    }

    // A triangle in the plane z = 0 that looks to +z.
    FbxMesh* AddTriangle(double size) {
        FbxMesh* mesh = FbxMesh::Create(mScene, "mesh");
        mesh->SetControlPointAt({0, 0, 0}, 0);
        mesh->SetControlPointAt({size, 0, 0}, 1);
        mesh->SetControlPointAt({0, size, 0}, 2);
        mesh->BeginPolygon();
        for (int i = 0; i < 3; ++i)
            mesh->AddPolygon(i);
        mNode->AddNodeAttribute(mesh);
        return mesh;
    }
    // The centre is expected halfway between the corners. A failed ASSERT_TRUE leaves just this
    // helper, and the calling test goes on.
    void ExpectBox(const FbxVector4& min, const FbxVector4& max, FbxTime time = FbxTime(0)) {
        FbxVector4 low, high, center;
        ASSERT_TRUE(mNode->EvaluateGlobalBoundingBoxMinMaxCenter(low, high, center, time));
        for (int i = 0; i < 3; ++i) {
            EXPECT_NEAR(low[i], min[i], 1e-9) << "axis " << i;
            EXPECT_NEAR(high[i], max[i], 1e-9) << "axis " << i;
            EXPECT_NEAR(center[i], (min[i] + max[i]) / 2, 1e-9) << "axis " << i;
        }
    }
    void AddSkin(FbxMesh* mesh, FbxNode* joint) {
        FbxSkin* skin = FbxSkin::Create(mScene, "skin");
        FbxCluster* cluster = FbxCluster::Create(mScene, "cluster");
        cluster->SetLink(joint);
        for (int i = 0; i < mesh->GetControlPointsCount(); ++i)
            cluster->AddControlPointIndex(i, 1.0);
        skin->AddCluster(cluster);
        mesh->AddDeformer(skin);
    }

    FbxNode* mNode = nullptr;
};

TEST_F(FbxMeshBoundsTest, WithoutMeshesThereIsNoBox) {
    FbxVector4 min, max, center(1, 1, 1), point;
    EXPECT_FALSE(mNode->EvaluateGlobalBoundingBoxMinMaxCenter(min, max, center));
    EXPECT_EQ(center[0], 0);
    // The empty box keeps a start value that a first point would undercut.
    EXPECT_EQ(min[0], std::numeric_limits<double>::max());
    EXPECT_FALSE(mNode->EvaluateRayIntersectionPoint(point, {0, 0, 9}, {0, 0, -1}));
}

// Each mesh of a node stands where its own deformers put it.
TEST_F(FbxMeshBoundsTest, TheBoxHoldsEachMeshWhereItStands) {
    FbxMesh* skinned = AddTriangle(1);
    ExpectBox({10, 0, 1}, {11, 1, 1});
    FbxNode* joint = NewNode("joint");
    joint->LclTranslation.Set({-5, 0, 0});
    AddSkin(skinned, joint);
    AddTriangle(2);
    FbxVector4 low, high;
    EXPECT_EQ(FbxComputeBBoxFromDeformedMesh(low, high, FbxTime(0), mNode, skinned), 1);
    // Joins the skinned box with the second triangle, which spans (10, 0, 1) to (12, 2, 1). The
    // check after it makes sure that the skinned mesh did go with its joint, to the left of x = 0.
    ExpectBox(FbxVector4(low[0], 0, std::min(low[2], 1.0)), {12, 2, std::max(high[2], 1.0)});
    EXPECT_LT(high[0], 0);
    // The static pose is not deformed.
    ExpectBox({10, 0, 1}, {12, 2, 1}, FbxTime(FbxTime::kInfinite));
}

TEST_F(FbxMeshBoundsTest, SkinnedMeshesOutOfMemoryStillHaveTheirBox) {
    AddSkin(AddTriangle(1), NewNode("joint"));
    FbxVector4 min, max, center;
    // Asking once before the unload has the box of the first mesh worked out while its points are
    // still there.
    ASSERT_TRUE(mNode->EvaluateGlobalBoundingBoxMinMaxCenter(min, max, center, FbxTime(0)));
    // Nobody has asked for the box of this one.
    AddSkin(AddTriangle(2), NewNode("joint"));
    mScene->SetPeripheral(TMPFILE_PERIPHERAL);
    for (FbxMesh* mesh : mNode->GetSrcObjects<FbxMesh>())
        ASSERT_EQ(mesh->ContentUnload(), 1);
    // With the points unloaded the boxes are those of the undeformed meshes at the node, up to 10
    // + 2 = 12, and not at the joints.
    ExpectBox({10, 0, 1}, {12, 2, 1});
}

TEST_F(FbxMeshBoundsTest, ShapesMoveTheMeshBesideItsNode) {
    FbxMesh* mesh = AddTriangle(1);
    FbxBlendShape* blendShape = FbxBlendShape::Create(mScene, "blend");
    FbxBlendShapeChannel* channel = FbxBlendShapeChannel::Create(mScene, "channel");
    FbxShape* shape = FbxShape::Create(mScene, "shape");
    shape->InitControlPoints(3);
    for (int i = 0; i < 3; ++i)
        shape->SetControlPointAt(mesh->GetControlPointAt(i) + FbxVector4(0, 0, 4, 0), i);
    channel->AddTargetShape(shape);
    // Half of the shape's lift of 4 adds 2 to the 1 of the node's geometry, so the triangle stands
    // at z = 3.
    channel->DeformPercent.Set(50.0);
    blendShape->AddBlendShapeChannel(channel);
    mesh->AddDeformer(blendShape);
    ExpectBox({10, 0, 3}, {11, 1, 3});
    FbxVector4 point;
    ASSERT_TRUE(mNode->EvaluateRayIntersectionPoint(point, {10.2, 0.2, 9}, {0, 0, -2}, false, FbxTime(0)));
    EXPECT_NEAR(point[2], 3, 1e-9);
}

TEST_F(FbxMeshBoundsTest, TheScenesBoxHoldsTheNodesThatAreShown) {
    FbxVector4 min, max, center(7, 7, 7);
    EXPECT_FALSE(mScene->ComputeBoundingBoxMinMaxCenter(min, max, center, true));
    // Without a box the scene leaves the centre as it was, whereas a node sets it to zero.
    EXPECT_EQ(center[0], 7);
    AddTriangle(1);
    FbxNode* twin = NewNode("twin");
    twin->LclTranslation.Set({-5, 0, 0});
    twin->AddNodeAttribute(mNode->GetNodeAttribute());
    ASSERT_TRUE(mScene->ComputeBoundingBoxMinMaxCenter(min, max, center));
    // The twin shares the mesh and spans -5 to -4, the node 10 to 11, so the centre is (-5 + 11) /
    // 2 = 3. A hidden node does not count, which brings min back to 10 below.
    EXPECT_EQ(min[0], -5);
    EXPECT_EQ(max[0], 11);
    EXPECT_EQ(center[0], 3);
    twin->Show.Set(false);
    ASSERT_TRUE(mScene->ComputeBoundingBoxMinMaxCenter(min, max, center));
    EXPECT_EQ(min[0], 10);
}

TEST_F(FbxMeshBoundsTest, RaysMeetTheNearestTriangle) {
    AddTriangle(1);
    FbxMesh* bad = AddTriangle(1);
    bad->BeginPolygon();
    // Corner 99 names no point of the mesh, so this polygon has to be passed over while the good
    // one still counts.
    for (const int corner : {0, 1, 99})
        bad->AddPolygon(corner);
    // The misses differ in their reason: a back side with culling, a ray pointing away, a start in
    // the plane itself, a place beyond the slanted side (0.9 + 0.9 > 1), a parallel ray, and one
    // that ignores the node's offset of 10.
    const struct {
        FbxVector4 mOrigin, mDirection;
        bool mCull;
        double mZ;  // 0 for a miss
    } cases[] = {
        {{10.2, 0.2, 5}, {0, 0, -1}, true, 1},  {{10.2, 0.2, 5}, {0, 0, -9}, false, 1},
        {{10.2, 0.2, -5}, {0, 0, 1}, false, 1}, {{10.2, 0.2, -5}, {0, 0, 1}, true, 0},
        {{10.2, 0.2, 5}, {0, 0, 1}, false, 0},  {{10.2, 0.2, 1}, {0, 0, -1}, false, 0},
        {{10.9, 0.9, 5}, {0, 0, -1}, false, 0}, {{10.2, 0.2, 5}, {1, 0, 0}, false, 0},
        {{0.2, 0.2, 5}, {0, 0, -1}, false, 0},
    };
    for (const auto& test : cases) {
        FbxVector4 point;
        const bool isHit =
            mNode->EvaluateRayIntersectionPoint(point, test.mOrigin, test.mDirection, test.mCull);
        EXPECT_EQ(isHit, test.mZ > 0) << test.mOrigin[0] << " " << test.mDirection[2];
        if (isHit) {
            EXPECT_NEAR(point[2], test.mZ, 1e-9);
        }
    }
}

// A finger in a scene in metres.
TEST_F(FbxMeshBoundsTest, RaysMeetSmallTriangles) {
    // Sides of 0.0005 give a cross product of just 2.5e-7, which a fixed threshold could take for
    // a triangle without area. Measured from its corner, 0.0001 + 0.0001 is within 0.0005, and
    // 0.0004 + 0.0004 is not.
    AddTriangle(0.0005);
    const FbxVector4 above(10.0001, 0.0001, 5), beside(10.0004, 0.0004, 5);
    for (const bool cull : {false, true}) {
        FbxVector4 point;
        EXPECT_TRUE(mNode->EvaluateRayIntersectionPoint(point, above, {0, 0, -1}, cull));
        EXPECT_NEAR(point[2], 1, 1e-9);
        EXPECT_FALSE(mNode->EvaluateRayIntersectionPoint(point, beside, {0, 0, -1}, cull));
        EXPECT_FALSE(mNode->EvaluateRayIntersectionPoint(point, {9, 0.0001, 1}, {1, 0, 0}, cull));
    }
}

}  // namespace
}  // namespace fbxsdk
