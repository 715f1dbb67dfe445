/*
 * Checks the converter that exchanges U and V of a NURBS surface and the conversion of surfaces
 * into the older FbxNurbs form, directly and through the scene. The fixture builds a small surface
 * whose two directions differ in every respect, so that an exchange shows in counts, knots, points
 * and the curve on the surface. From there the tests follow what hangs on the surface: deformers,
 * shapes, animation curves and the nodes that share it. Member counts and weak pointers tell
 * whether temporary copies and replaced objects are really gone.
 */
#include "fbxsdk/geometry/fbxgeometryconverter.h"

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

class GeometryConverterTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        mSurface = FbxNurbsSurface::Create(mScene, "surface");
        mSurface->SetOrder(2, 1);
        // The order, the types and the point counts determine how many knots there are, so they
        // are set before the knot vectors are filled. Points lie row by row along U, which puts
        // the point at (u, v) at index v * 3 + u.
        mSurface->InitControlPoints(3, FbxNurbsSurface::eOpen, 2, FbxNurbsSurface::eClosed);
        for (int i = 0; i < 6; ++i) {
            // Each x equals the point's index, so a moved point can be recognized by its value.
            mSurface->SetControlPointAt(FbxVector4(i, 0, 0, 2), i);
        }
        for (int i = 0; i < mSurface->GetUKnotCount(); ++i) {
            mSurface->GetUKnotVector()[i] = i;
        }
        // The knots of V step by ten and those of U by one, which tells the two vectors apart
        // after an exchange.
        for (int i = 0; i < mSurface->GetVKnotCount(); ++i) {
            mSurface->GetVKnotVector()[i] = 10 * i;
        }
        FbxNode* curve = NewNode("curve");
        auto* shape = FbxNurbsCurve::Create(mScene, "curve");
        shape->SetDimension(2);
        // This point lies in the surface's parameter space, so exchanging U and V has to exchange
        // its coordinates as well.
        shape->SetControlPointAt(FbxVector4(1, 2, 0), 0);
        curve->SetNodeAttribute(shape);
        mSurface->AddCurveOnSurface(curve);
        mNode = NewNode("node", mScene->GetRootNode());
        mNode->SetNodeAttribute(mSurface);
    }

    FbxNurbsSurface* mSurface = nullptr;
    FbxNode* mNode = nullptr;
};

TEST_F(GeometryConverterTest, ExchangesEverythingOfUAndV) {
    const FbxGeometryConverter converter(mManager);
    const int members = mScene->GetMemberCount();
    {
        // The copy is owned by the returned pointer and ends with this block. The member count
        // below therefore sees the scene after the copy and its curve are destroyed.
        const auto copy = converter.CopyFlipped(mSurface, true, false);
        ASSERT_NE(copy, nullptr);
        EXPECT_EQ(copy->GetUCount(), 2);
        EXPECT_EQ(copy->GetVCount(), 3);
        EXPECT_EQ(copy->GetUOrder(), 1u);
        EXPECT_EQ(copy->GetUType(), FbxNurbsSurface::eClosed);
        EXPECT_EQ(copy->GetUKnotVector()[1], 10.0);
        // The copy has two points along U, and its point (u, v) comes from (v, u) of the source.
        // Index 1 is (1, 0), taken from (0, 1) at 1 * 3 + 0 = 3, and index 2 is (0, 1), taken from
        // (1, 0) at index 1.
        const double expected[] = {0, 3, 1, 4, 2, 5};
        for (int i = 0; i < 6; ++i) {
            EXPECT_EQ(copy->GetControlPointAt(i)[0], expected[i]);
        }
        EXPECT_EQ(copy->GetCurveOnSurface(0)->GetNurbsCurve()->GetControlPointAt(0), FbxVector4(2, 1, 0));
        // The copy has a curve of its own, so the exchange must not reach the source's curve.
        EXPECT_EQ(mSurface->GetCurveOnSurface(0)->GetNurbsCurve()->GetControlPointAt(0), FbxVector4(1, 2, 0));
    }
    // A save leaves nothing behind.
    EXPECT_EQ(mScene->GetMemberCount(), members);
    EXPECT_EQ(mNode->GetNodeAttributeCount(), 1);

    // With both switches off nothing is exchanged, and the result is still the surface on the
    // node.
    const FbxNurbsSurface* kept = converter.FlipNurbsSurface(mSurface, false, false);
    EXPECT_EQ(kept->GetNode(), mNode);
    EXPECT_EQ(kept->GetUCount(), 3);
}

TEST_F(GeometryConverterTest, DeformersFollowTheirPoints) {
    // An empty skin comes first, so the one under test has index 1 and a converter that handles
    // only the first skin would fail.
    mSurface->AddDeformer(FbxSkin::Create(mScene, "first"));
    auto* skin = FbxSkin::Create(mScene, "skin");
    auto* cluster = FbxCluster::Create(mScene, "cluster");
    skin->AddCluster(cluster);
    mSurface->AddDeformer(skin);
    for (int i = 0; i < 7; ++i) {
        cluster->AddControlPointIndex(i, 1.0);  // the last one names no point
    }
    // The skin has a list of point indices besides those of its clusters, and it needs the same
    // renumbering.
    skin->AddControlPointIndex(1, 0.5);
    auto* blendShape = FbxBlendShape::Create(mScene, "shapes");
    auto* channel = FbxBlendShapeChannel::Create(mScene, "channel");
    blendShape->AddBlendShapeChannel(channel);
    mSurface->AddDeformer(blendShape);
    auto* shape = FbxShape::Create(mScene, "shape");
    shape->InitControlPoints(6);
    for (int i = 0; i < 6; ++i) {
        // Each shape point is ten times the surface point of the same index, which lets the loop
        // below check that both were reordered alike.
        shape->SetControlPointAt(FbxVector4(10 * i, 0, 0), i);
    }
    shape->AddControlPointIndex(1);
    mSurface->AddShape(0, 0, shape);

    auto copy = FbxGeometryConverter(mManager).CopyFlipped(mSurface, true, true);
    auto* skinCopy = static_cast<FbxSkin*>(copy->GetDeformer(1, FbxDeformer::eSkin));
    const auto* clusterCopy = skinCopy->GetCluster(0);
    // An old index i moves to (i % 3) * 2 + i / 3: 1 becomes 2, 3 becomes 1 and 5 stays 5. Index 6
    // is outside the six points and is passed on unchanged.
    const int expected[] = {0, 2, 4, 1, 3, 5, 6};
    for (int i = 0; i < 7; ++i) {
        EXPECT_EQ(clusterCopy->GetControlPointIndices()[i], expected[i]);
        EXPECT_EQ(cluster->GetControlPointIndices()[i], i);
    }
    EXPECT_EQ(skinCopy->GetControlPointIndices()[0], 2);
    EXPECT_EQ(copy->GetShape(0, 0, 0)->GetControlPointIndices()[0], 2);
    for (int i = 0; i < 6; ++i) {
        EXPECT_EQ(copy->GetShape(0, 0, 0)->GetControlPointAt(i)[0], 10 * copy->GetControlPointAt(i)[0]);
    }
    // Saves would pile them up.
    const FbxWeakPtr<FbxShape> shapeCopy = copy->GetShape(0, 0, 0);
    // The weak pointers have to be taken while the copy lives. They turn null once it is released,
    // which shows that its shape and channel went with it while the source keeps its own.
    const FbxWeakPtr<FbxBlendShapeChannel> channelCopy = shapeCopy->GetBlendShapeChannel();
    copy.reset();
    EXPECT_EQ(shapeCopy.Get(), nullptr);
    EXPECT_EQ(channelCopy.Get(), nullptr);
    EXPECT_EQ(mSurface->GetShape(0, 0, 0), shape);
}

TEST_F(GeometryConverterTest, PutsTheOlderFormInPlaceOfASurface) {
    FbxNode* other = NewNode("other", mScene->GetRootNode());
    auto* second = FbxNurbsCurve::Create(mScene, "second");
    // The surface now belongs to two nodes, and this one has a second attribute. The replacement
    // must be one object shared by both nodes, in the surface's former place, with the curve kept
    // after it.
    other->SetNodeAttribute(mSurface);
    other->AddNodeAttribute(second);
    mSurface->SetFlipNormals(true);
    // The conversion destroys the surface, so mSurface dangles afterwards and only the weak
    // pointer may be asked.
    FbxWeakPtr<FbxNurbsSurface> former = mSurface;
    mScene->ConvertNurbsSurfaceToNurbs();
    EXPECT_EQ(former.Get(), nullptr);
    const FbxNurbs* nurbs = mNode->GetNurbs();
    ASSERT_NE(nurbs, nullptr);
    EXPECT_EQ(other->GetNodeAttribute(), nurbs);
    EXPECT_EQ(other->GetNurbsCurve(), second);
    // U keeps its three points and its knots although the normals are flipped, so no exchange
    // takes place here.
    EXPECT_EQ(nurbs->GetUCount(), 3);
    EXPECT_EQ(nurbs->GetUKnotVector()[2], 2.0);
    EXPECT_EQ(nurbs->GetControlPointAt(5)[0], 5.0);
    // The fixture gives this point a weight of 2. The older form is expected to have 1, with x
    // unchanged.
    EXPECT_EQ(nurbs->GetControlPointAt(5)[3], 1.0);
}

TEST_F(GeometryConverterTest, TheOlderFormKeepsTheWeightsOfShapes) {
    auto* blendShape = FbxBlendShape::Create(mScene, "shapes");
    mSurface->AddDeformer(blendShape);
    for (const char* name : {"still", "moving"}) {
        blendShape->AddBlendShapeChannel(FbxBlendShapeChannel::Create(mScene, name));
    }
    auto* stack = FbxAnimStack::Create(mScene, "stack");
    auto* layer = FbxAnimLayer::Create(mScene, "layer");
    stack->ConnectSrcObject(layer);
    // The two channels cover both ways to hold a weight: "still" has a plain value and "moving"
    // has a curve on a layer.
    mSurface->SetDefaultShape(0, 0, 30);
    FbxAnimCurve* curve = mSurface->GetShapeChannel(0, 1, layer, true);
    ASSERT_NE(curve, nullptr);
    curve->KeyModifyBegin();
    curve->KeySetValue(curve->KeyAdd(FbxTime(0)), 60);
    curve->KeyModifyEnd();
    mSurface->AddShape(0, 1, FbxShape::Create(mScene, "shape"));
    // Counted after everything is attached, so the total can only match if each new object stands
    // in for one that was destroyed.
    const int members = mScene->GetMemberCount();

    EXPECT_TRUE(FbxGeometryConverter(mManager).ConvertNurbsSurfaceToNurbsInPlace(mNode));
    FbxNurbs* nurbs = mNode->GetNurbs();
    ASSERT_NE(nurbs, nullptr);
    EXPECT_EQ(nurbs->GetDefaultShape(0, 0), 30);
    // The lookup uses the same layer as before and doesn't ask for a curve to be created, so
    // finding one means it was carried over.
    FbxAnimCurve* copy = nurbs->GetShapeChannel(0, 1, layer);
    ASSERT_NE(copy, nullptr);
    ASSERT_EQ(copy->KeyGetCount(), 1);
    EXPECT_EQ(copy->KeyGetValue(0), 60);
    EXPECT_EQ(mScene->GetMemberCount(), members) << "the surface's channels, shapes and curves went with it";
}

TEST_F(GeometryConverterTest, LeavesASurfaceThatCantBeFlipped) {
    const FbxGeometryConverter converter(mManager);
    // The knots now begin 9, 1, 2 and are no longer ascending. Both calls must refuse such a
    // surface, and the node has to keep it.
    mSurface->GetUKnotVector()[0] = 9.0;
    EXPECT_EQ(converter.CopyFlipped(mSurface, true, true), nullptr);
    EXPECT_FALSE(converter.ConvertNurbsSurfaceToNurbsInPlace(mNode));
    EXPECT_EQ(mNode->GetNurbsSurface(), mSurface);
    // The root node carries no surface, which counts as failure too.
    EXPECT_FALSE(converter.ConvertNurbsSurfaceToNurbsInPlace(mScene->GetRootNode()));
}

// As a damaged file may have it.
TEST_F(GeometryConverterTest, CopiesASurfaceWhoseOwnNodeIsAmongItsCurves) {
    // The surface is now reachable from itself through its node. Copying each curve node along
    // with its attribute would lead back to the surface and never end.
    mSurface->AddCurveOnSurface(mNode);
    auto* copy = static_cast<FbxNurbsSurface*>(mSurface->Clone());
    ASSERT_EQ(copy->GetCurveOnSurfaceCount(), 2);
    EXPECT_TRUE(copy->GetCurveOnSurface(0)->GetNurbsCurve());
    // The copied node takes the second place but carries no attribute, which is where the cycle is
    // cut.
    EXPECT_EQ(copy->GetCurveOnSurface(1)->GetNodeAttributeCount(), 0);
    EXPECT_TRUE(FbxGeometryConverter(mManager).ConvertNurbsSurfaceToNurbs(mSurface));
}

TEST_F(GeometryConverterTest, TheSceneCountsAndDropsCurves) {
    EXPECT_EQ(mScene->GetCurveOnSurfaceCount(), 1);
    // The node is fetched beforehand because it outlives the conversion and loses only its
    // attribute. The surface's node must not be touched.
    FbxNode* curve = mSurface->GetCurveOnSurface(0);
    mScene->ConvertNurbsCurvesToNulls();
    EXPECT_EQ(curve->GetNodeAttribute(), nullptr);
    EXPECT_EQ(mNode->GetNodeAttribute(), mSurface);
}

}  // namespace
}  // namespace fbxsdk
