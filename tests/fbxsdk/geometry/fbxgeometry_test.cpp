/*
 * Tests FbxGeometry and what hangs on it: deformers, the pivot, blend shape targets, the weights
 * of shapes and the indices that skins hold. GeometryTest offers one bare geometry;
 * GeometryShapeTest adds a skin and a blend shape whose second channel has a target. Many effects
 * show on other objects than the one called: applying the pivot or changing the number of points
 * reaches the shapes, and skins drop entries when points are added again rather than when they go.
 * The last tests look at a geometry from its node and its scene.
 */
#include "fbxsdk/geometry/fbxgeometry.h"

#include <cmath>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxline.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxperipheral.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

class GeometryTest : public ManagerTest {
protected:
    void SetUp() override {
        ManagerTest::SetUp();
        mGeometry = FbxGeometry::Create(mManager, "geometry");
    }

    FbxGeometry* mGeometry = nullptr;
};

TEST_F(GeometryTest, KeepsDeformersInOrder) {
    FbxDeformer* first = FbxDeformer::Create(mManager, "first");
    FbxDeformer* second = FbxDeformer::Create(mManager, "second");
    // A null deformer is refused with -1, and adding one that is there already, as below, gives
    // back its old index without a second entry.
    EXPECT_EQ(mGeometry->AddDeformer(nullptr), -1);
    EXPECT_EQ(mGeometry->AddDeformer(first), 0);
    EXPECT_EQ(mGeometry->AddDeformer(second), 1);
    EXPECT_EQ(mGeometry->AddDeformer(first), 0);
    FbxStatus status;
    EXPECT_EQ(mGeometry->RemoveDeformer(5, &status), nullptr);
    EXPECT_EQ(status.GetCode(), FbxStatus::eIndexOutOfRange);
    EXPECT_EQ(mGeometry->GetDeformer(0, FbxDeformer::eSkin, &status), nullptr);
    EXPECT_STREQ(status.GetErrorString(), "Cannot retrieve deformer");
    // Removing hands the deformer back, closes the gap, so that second moves from 1 to 0, and
    // clears the error of the call before.
    EXPECT_EQ(mGeometry->RemoveDeformer(0, &status), first);
    EXPECT_EQ(status.GetCode(), FbxStatus::eOk);
    EXPECT_EQ(mGeometry->GetDeformer(0), second);
    EXPECT_EQ(mGeometry->GetDeformerCount(FbxDeformer::eUnknown), 1);
}

TEST_F(GeometryTest, CopiesAndClonesGetDeformersOfTheirOwn) {
    mGeometry->AddDeformer(FbxDeformer::Create(mManager, "a"));
    mGeometry->AddDeformer(FbxDeformer::Create(mManager, "b"));
    FbxGeometry* copy = FbxGeometry::Create(mManager, "copy");
    // The weak pointer turns null when the deformer is destroyed, which Copy has to do with what
    // the target held before.
    FbxWeakPtr<FbxDeformer> former = FbxDeformer::Create(mManager, "former");
    copy->AddDeformer(former);
    copy->Copy(*mGeometry);
    EXPECT_EQ(former.Get(), nullptr);
    auto* clone = static_cast<FbxGeometry*>(mGeometry->Clone());
    for (const FbxGeometry* geometry : {copy, clone}) {
        ASSERT_EQ(geometry->GetDeformerCount(), 2);
        EXPECT_STREQ(geometry->GetDeformer(1)->GetName(), "b");
        EXPECT_NE(geometry->GetDeformer(1), mGeometry->GetDeformer(1));
    }
}

TEST_F(GeometryTest, ClonesHaveTheContentThatIsOutOfMemory) {
    FbxScene* scene = FbxScene::Create(mManager, "scene");
    FbxMesh* mesh = FbxMesh::Create(scene, "mesh");
    mesh->InitControlPoints(3);
    scene->SetPeripheral(TMPFILE_PERIPHERAL);
    ASSERT_EQ(mesh->ContentUnload(), 1);
    // Clone has to get at the 3 points although the content was moved out to a temporary file, and
    // the source still has to be unloaded when it is done.
    EXPECT_EQ(static_cast<FbxMesh*>(mesh->Clone())->GetControlPointsCount(), 3);
    EXPECT_FALSE(mesh->ContentIsLoaded());
}

TEST_F(GeometryTest, DeformersEndWithIt) {
    FbxWeakPtr<FbxDeformer> deformer = FbxDeformer::Create(mManager, "d");
    mGeometry->AddDeformer(deformer);
    mGeometry->Destroy();
    EXPECT_EQ(deformer.Get(), nullptr);
}

TEST_F(GeometryTest, ThePivotIsAppliedOnce) {
    const FbxVector4 x(1, 0, 0, -1);
    mGeometry->SetControlPointAt(FbxVector4(1, 0, 0, 5), 0);
    auto* shared = mGeometry->CreateElementNormal();
    shared->GetDirectArray().Add(x);
    // Two layers share one normal element. It has to be turned once; twice would give (-1, 0, 0).
    mGeometry->GetLayer(mGeometry->CreateLayer())->SetNormals(shared);
    mGeometry->InitTangents(0, 1);
    mGeometry->GetElementTangent()->GetDirectArray().SetAt(0, x);

    // A quarter turn about z, then a step along x.
    mGeometry->SetPivot(FbxAMatrix(FbxVector4(10, 0, 0), FbxVector4(0, 0, 90), FbxVector4(2, 2, 2)));
    mGeometry->ApplyPivot();
    // The first call sets the pivot back to identity, so the second changes nothing.
    mGeometry->ApplyPivot();
    // (1, 0, 0) is scaled to (2, 0, 0), turned to (0, 2, 0) and moved by 10 along x. The
    // directions below aren't moved and keep their length.
    EXPECT_EQ(mGeometry->GetControlPointAt(0), FbxVector4(10, 2, 0));
    // The fourth component is checked by itself: the comparison above holds although its right
    // side has 1 there.
    EXPECT_EQ(mGeometry->GetControlPointAt(0)[3], 5.0);
    EXPECT_EQ(shared->GetDirectArray().GetAt(0), FbxVector4(0, 1, 0));
    EXPECT_EQ(mGeometry->GetElementTangent()->GetDirectArray().GetAt(0), FbxVector4(0, 1, 0));
    EXPECT_EQ(mGeometry->GetElementTangent()->GetDirectArray().GetAt(0)[3], -1.0);
    FbxAMatrix pivot;
    EXPECT_TRUE(mGeometry->GetPivot(pivot).IsIdentity());
}

TEST_F(GeometryTest, AMirroringPivotMirrorsTheNormals) {
    mGeometry->InitControlPoints(2);
    mGeometry->InitNormals();
    FbxLayerElementNormal& normals = *mGeometry->GetElementNormal();
    normals.GetDirectArray().SetAt(0, FbxVector4(1, 0, 0));
    normals.GetDirectArray().SetAt(1, FbxVector4(0, 1, 0));
    // Scaling x by -1 has to flip the first normal and leave the second. A matrix of cofactors,
    // not divided by its determinant of -1, would do the opposite: (1, 0, 0) would stay and (0, 1,
    // 0) would turn over.
    mGeometry->SetPivot(FbxAMatrix(FbxVector4(), FbxVector4(), FbxVector4(-1, 1, 1)));
    mGeometry->ApplyPivot();
    EXPECT_EQ(normals.GetDirectArray().GetAt(0), FbxVector4(-1, 0, 0));
    EXPECT_EQ(normals.GetDirectArray().GetAt(1), FbxVector4(0, 1, 0));
}

TEST_F(GeometryTest, DirectionsFollowAStretchedSurface) {
    // A slope down along x, twice as long as a unit vector.
    const FbxVector4 normal(1.2, 0, 1.6), tangent(0.8, 0, -0.6, -1), binormal(0, 1, 0);
    mGeometry->InitControlPoints(1);
    mGeometry->InitNormals();
    mGeometry->InitTangents(0);
    mGeometry->InitBinormals(0);
    mGeometry->GetElementNormal()->GetDirectArray().SetAt(0, normal);
    mGeometry->GetElementTangent()->GetDirectArray().SetAt(0, tangent);
    mGeometry->GetElementBinormal()->GetDirectArray().SetAt(0, binormal);
    // Each call works on what the last one left. The second starts from (0, 1.414, 1.414) and
    // scales z by 0, which can't be inverted, so the normal is only turned, to (-1.414, 0, 1.414).
    const auto applied = [&](const FbxVector4& scaling) {
        mGeometry->SetPivot(FbxAMatrix(FbxVector4(5, 0, 0), FbxVector4(0, 0, 90), scaling));
        mGeometry->ApplyPivot();
        return mGeometry->GetElementNormal()->GetDirectArray().GetAt(0);
    };
    // Now it goes down along y, as steep as it is long.
    EXPECT_EQ(applied(FbxVector4(0.75, 3, 1)), FbxVector4(0, std::sqrt(2), std::sqrt(2)));
    // Directions in the surface are multiplied by the scaling, while the normal is divided by it,
    // which keeps them at right angles. The normal goes by (1.6, 0, 1.6) and the tangent by (0.6,
    // 0, -0.6); then both are turned and brought back to their lengths, 2 and 1. The binormal,
    // stretched to 3, returns to 1 too.
    const FbxVector4 turned = mGeometry->GetElementTangent()->GetDirectArray().GetAt(0);
    EXPECT_EQ(turned, FbxVector4(0, std::sqrt(0.5), -std::sqrt(0.5)));
    EXPECT_EQ(turned[3], -1.0);
    EXPECT_EQ(mGeometry->GetElementBinormal()->GetDirectArray().GetAt(0), FbxVector4(-1, 0, 0));
    // What is flat has no slope to follow.
    EXPECT_EQ(applied(FbxVector4(1, 1, 0)), FbxVector4(-std::sqrt(2), 0, std::sqrt(2)));
}

class GeometryShapeTest : public GeometryTest {
protected:
    // A skin, then a blend shape with two channels, the second of which has a target.
    void SetUp() override {
        GeometryTest::SetUp();
        mGeometry->InitControlPoints(1);
        // The skin comes first so that the blend shape's place among blend shapes, 0, differs from
        // its place among all deformers, 1.
        mGeometry->AddDeformer(FbxSkin::Create(mManager, "skin"));
        mBlendShape = FbxBlendShape::Create(mManager, "shapes");
        mGeometry->AddDeformer(mBlendShape);
        for (const char* name : {"smile", "frown"}) {
            mBlendShape->AddBlendShapeChannel(FbxBlendShapeChannel::Create(mManager, name));
        }
        mShape = FbxShape::Create(mManager, "target");
        mShape->InitControlPoints(1);
        EXPECT_TRUE(mGeometry->AddShape(0, 1, mShape));
    }

    FbxBlendShape* mBlendShape = nullptr;
    FbxShape* mShape = nullptr;
};

TEST_F(GeometryShapeTest, FindsShapesByTheirPlace) {
    FbxStatus status;
    EXPECT_EQ(mGeometry->GetDeformer(0, FbxDeformer::eBlendShape), mBlendShape);
    EXPECT_EQ(mGeometry->GetShape(0, 1, 0, &status), mShape);
    EXPECT_EQ(status.GetCode(), FbxStatus::eOk);
    EXPECT_EQ(mGeometry->GetShapeCount(), 1);
    EXPECT_EQ(mGeometry->GetShapeCount(0, 0), 0);
    // A channel without targets counts 0, but a channel that doesn't exist gives -1 and an error.
    EXPECT_EQ(mGeometry->GetShapeCount(0, 2, &status), -1);
    EXPECT_EQ(status.GetCode(), FbxStatus::eIndexOutOfRange);
    EXPECT_EQ(mGeometry->GetShape(0, 1, 1, &status), nullptr);
    EXPECT_EQ(status.GetCode(), FbxStatus::eIndexOutOfRange);
    EXPECT_FALSE(mGeometry->AddShape(0, 0, nullptr, 100, &status));
    EXPECT_EQ(status.GetCode(), FbxStatus::eInvalidParameter);
    mGeometry->ClearShape();
    EXPECT_EQ(mGeometry->GetShapeCount(), 0);
    EXPECT_EQ(mGeometry->GetDeformerCount(), 1);
}

TEST_F(GeometryShapeTest, ChannelsHaveAWeightAndACurve) {
    mGeometry->SetDefaultShape(0, 1, 40);
    mGeometry->SetDefaultShape(1, 1, 70);
    EXPECT_EQ(mGeometry->GetDefaultShape(0, 1), 40);
    EXPECT_EQ(mGeometry->GetDefaultShape(1, 1), 0);
    FbxStatus status;
    // Without a layer no curve can be made, even when asked for. With one, the curve exists only
    // after a call with true.
    EXPECT_EQ(mGeometry->GetShapeChannel(0, 1, nullptr, true, &status), nullptr);
    EXPECT_EQ(status.GetCode(), FbxStatus::eUnknownError);
    FbxAnimLayer* layer = FbxAnimLayer::Create(NewScene(), "layer");
    EXPECT_EQ(mGeometry->GetShapeChannel(0, 1, layer), nullptr);
    FbxAnimCurve* curve = mGeometry->GetShapeChannel(0, 1, layer, true);
    ASSERT_NE(curve, nullptr);
    EXPECT_EQ(mGeometry->GetShapeChannel(0, 1, layer), curve);
}

// Old files hold a weight under the shape's name, or under one made from it or from its number.
TEST_F(GeometryTest, CollectsTheWeightsOfOldFiles) {
    // Blanks at the end are dropped, a suffix that is there isn't doubled, and numbers count from
    // 0 but are written from 1, so 11 gives 12.
    EXPECT_STREQ(FbxGeometry::CreateShapeChannelName("Smile  "), "Smile (Shape)");
    EXPECT_STREQ(FbxGeometry::CreateShapeChannelName("Smile (Shape)"), "Smile (Shape)");
    EXPECT_STREQ(FbxGeometry::CreateShapeChannelName(11), "Shape 12 (Shape)");
    EXPECT_STREQ(FbxGeometry::CreateShapeChannelName(-1), "");

    FbxScene* scene = NewScene();
    FbxAnimLayer* layer = FbxAnimLayer::Create(scene, "layer");
    const auto addWeight = [&](FbxObject* owner, const char* name, const FbxDataType& type) {
        FbxProperty weight = FbxProperty::Create(owner, type, name);
        weight.ModifyFlag(FbxPropertyFlags::eAnimatable, true);
        return weight.GetCurveNode(layer, true);
    };
    struct Case {
        FbxGeometry* mGeometry;
        const char* mOldName;
        const FbxDataType& mOldType;
        // Whether the curve goes over to the weight named after the shape and the old curve node
        // ends.
        bool mMoves;
    };
    // The first two rows use the shape's name and its number. The last differs from the first just
    // in being a mesh, whose old weight stays.
    const Case cases[] = {{FbxLine::Create(scene, ""), "Smile (Shape)", FbxDoubleDT, true},
                          {FbxLine::Create(scene, ""), "Shape 01 (Shape)", FbxDoubleDT, true},
                          // What has other channels keeps its keys.
                          {FbxLine::Create(scene, ""), "Smile (Shape)", FbxDouble3DT, false},
                          {FbxMesh::Create(scene, ""), "Smile (Shape)", FbxDoubleDT, false}};
    for (const Case& c : cases) {
        FbxNode::Create(scene, "")->AddNodeAttribute(c.mGeometry);
        auto* blendShape = FbxBlendShape::Create(scene, "");
        c.mGeometry->AddDeformer(blendShape);
        blendShape->AddBlendShapeChannel(FbxBlendShapeChannel::Create(scene, ""));
        ASSERT_TRUE(c.mGeometry->AddShape(0, 0, FbxShape::Create(scene, "Smile")));
        FbxAnimCurveNode* to = addWeight(c.mGeometry, "Smile", FbxDoubleDT);
        FbxWeakPtr<FbxAnimCurveNode> from = addWeight(c.mGeometry, c.mOldName, c.mOldType);
        FbxAnimCurve* curve = from->CreateCurve(from->GetName());
        c.mGeometry->CleanShapeChannels(layer);
        EXPECT_EQ(to->GetCurve(0), c.mMoves ? curve : nullptr) << c.mOldName;
        EXPECT_EQ(from.Get() == nullptr, c.mMoves) << c.mOldName;
    }
}

TEST_F(GeometryTest, MakesAWeightOfAShapesNameOnce) {
    EXPECT_TRUE(mGeometry->CreateShapeChannelProperties("Smile"));
    FbxProperty weight = mGeometry->RootProperty.Find("Smile");
    EXPECT_TRUE(FbxGeometry::IsShapeWeight(weight));
    EXPECT_TRUE(weight.GetFlag(FbxPropertyFlags::eAnimatable));
    EXPECT_EQ(weight.Get<double>(), 0.0);
    // A value other than the default shows that the second call finds the weight and leaves it
    // alone.
    weight.Set(30.0);
    EXPECT_TRUE(mGeometry->CreateShapeChannelProperties("Smile"));
    EXPECT_EQ(mGeometry->RootProperty.Find("Smile").Get<double>(), 30.0);
}

// Around a write: each stack is converted, then each is given its names back.
TEST_F(GeometryTest, ShapesHaveOtherNamesInOlderFiles) {
    FbxScene* scene = NewScene();
    std::vector<FbxAnimLayer*> layers;
    for (const char* name : {"Walk", "Run"}) {
        layers.push_back(FbxAnimLayer::Create(scene, ""));
        FbxAnimStack::Create(scene, name)->ConnectSrcObject(layers.back());
    }
    const struct {
        FbxGeometry* mGeometry;
        const char* mNameInFile;
        const char* mChannelName;
    } cases[] = {{FbxLine::Create(scene, ""), "Shape 02", "Shape 02 (Shape)"},
                 {FbxMesh::Create(scene, ""), "Smile", "Smile (Shape)"}};
    for (const auto& c : cases) {
        FbxGeometry& geometry = *c.mGeometry;
        auto* blendShape = FbxBlendShape::Create(scene, "");
        geometry.AddDeformer(blendShape);
        for (int i = 0; i < 3; ++i)
            blendShape->AddBlendShapeChannel(FbxBlendShapeChannel::Create(scene, ""));
        // Smile is in the middle channel, so its number is 02. Still is the target of both others,
        // and its name has to survive being visited twice.
        auto* smile = FbxShape::Create(scene, "Smile");
        auto* still = FbxShape::Create(scene, "Still");
        geometry.AddShape(0, 0, still);
        geometry.AddShape(0, 1, smile);
        geometry.AddShape(0, 2, still);
        geometry.GetShapeChannel(0, 1, layers[1], true);
        FbxAnimCurveNode* curveNode =
            smile->GetBlendShapeChannel()->DeformPercent.GetCurveNode(layers[1], false);

        geometry.ConvertShapeNamesToV5Format("Walk");
        EXPECT_STREQ(smile->GetName(), "Smile") << "no node has the geometry";
        FbxNode::Create(scene, "")->AddNodeAttribute(&geometry);
        geometry.ConvertShapeNamesToV5Format("");
        EXPECT_STREQ(smile->GetName(), "Smile");

        // The second stack meets names that the first has changed already. The name to go back to
        // must stay the one from before the first, or the line's shape would end up as Shape 02.
        for (const char* stack : {"Walk", "Run"})
            geometry.ConvertShapeNamesToV5Format(stack);
        EXPECT_STREQ(smile->GetName(), c.mNameInFile);
        EXPECT_STREQ(curveNode->GetName(), "Smile");
        for (const char* stack : {"Walk", "Run"})
            geometry.RevertShapeNamesToV6Format(stack);
        EXPECT_STREQ(smile->GetName(), "Smile");
        EXPECT_STREQ(still->GetName(), "Still");
        EXPECT_STREQ(curveNode->GetName(), c.mChannelName);

        // With 1 only the shape of channel 1 is renamed. Once the stored names are cleared, going
        // back finds nothing to restore and the name in the file stays.
        geometry.ConvertShapeNamesToV5Format("Walk", 1);
        EXPECT_STREQ(still->GetName(), "Still");
        geometry.ClearTemporaryShapeNames();
        geometry.RevertShapeNamesToV6Format("Walk", 1);
        EXPECT_STREQ(smile->GetName(), c.mNameInFile) << "the old name is forgotten";
    }
}

TEST_F(GeometryShapeTest, ThePivotMovesShapes) {
    mGeometry->SetPivot(FbxAMatrix(FbxVector4(1, 0, 0), FbxVector4(), FbxVector4(1, 1, 1)));
    // Two points against the geometry's one: a shape of another size isn't moved.
    auto* other = FbxShape::Create(mManager, "other size");
    other->InitControlPoints(2);
    mGeometry->AddShape(0, 0, other);
    // A target of two channels moves once.
    mGeometry->AddShape(0, 0, mShape);
    mGeometry->ApplyPivot();
    EXPECT_EQ(mShape->GetControlPointAt(0), FbxVector4(1, 0, 0));
    EXPECT_EQ(other->GetControlPointAt(0), FbxVector4(0, 0, 0));
}

TEST_F(GeometryShapeTest, PointsComeAndGoInShapesToo) {
    auto* other = FbxShape::Create(mManager, "other size");
    // Five points don't match the geometry's one, so this shape is left alone throughout.
    other->InitControlPoints(5);
    mGeometry->AddShape(0, 0, other);
    mShape->SetControlPointAt(FbxVector4(0, 9, 0), 0);
    // Setting point 2 grows the geometry from 1 point to 3, and the shape with it. The new point
    // of the shape starts at the geometry's position, while point 0 keeps the shape's own.
    mGeometry->SetControlPointAt(FbxVector4(1, 2, 3), 2);
    ASSERT_EQ(mShape->GetControlPointsCount(), 3);
    EXPECT_EQ(mShape->GetControlPointAt(0), FbxVector4(0, 9, 0));
    EXPECT_EQ(mShape->GetControlPointAt(2), FbxVector4(1, 2, 3));
    for (const int moved : {2, 0, 1})
        mShape->AddControlPointIndex(moved);
    // Drops index 2 from the list 2, 0, 1, so 0 and 1 are left in their order.
    mGeometry->SetControlPointCount(2);
    EXPECT_EQ(mShape->GetControlPointsCount(), 2);
    ASSERT_EQ(mShape->GetControlPointIndicesCount(), 2);
    EXPECT_EQ(mShape->GetControlPointIndices()[1], 1);
    // New geometry, which the shapes weren't made for.
    mGeometry->InitControlPoints(4);
    EXPECT_EQ(mShape->GetControlPointsCount(), 2);
    EXPECT_EQ(other->GetControlPointsCount(), 5);
}

TEST_F(GeometryShapeTest, SkinsLosePointsThatAreGoneWhenOthersCome) {
    mGeometry->SetControlPointCount(5);
    auto* skin = static_cast<FbxSkin*>(mGeometry->GetDeformer(0));
    FbxCluster* cluster = FbxCluster::Create(mManager, "bone");
    skin->AddCluster(cluster);
    // Weights are made from the point number, so an index that parts from its weight shows: point
    // 3 has 0.3 in the skin and 0.6 in the cluster.
    const auto add = [&](int point) {
        skin->AddControlPointIndex(point, point / 10.0);
        cluster->AddControlPointIndex(point, point / 5.0);
    };
    const auto expect = [&](const std::vector<int>& points, const char* when) {
        SCOPED_TRACE(when);
        ASSERT_EQ(cluster->GetControlPointIndicesCount(), int(points.size()));
        ASSERT_EQ(skin->GetControlPointIndicesCount(), int(points.size()));
        for (std::size_t i = 0; i < points.size(); ++i) {
            EXPECT_EQ(cluster->GetControlPointIndices()[i], points[i]);
            EXPECT_EQ(cluster->GetControlPointWeights()[i], points[i] / 5.0);
            EXPECT_EQ(skin->GetControlPointIndices()[i], points[i]);
            EXPECT_EQ(skin->GetControlPointBlendWeights()[i], points[i] / 10.0);
        }
    };
    for (const int point : {4, 0, 3, 2})
        add(point);
    // The twin uses the same skin and has points 0 to 2, which keeps an entry for one of these
    // alive when the first geometry loses it.
    auto* twin = FbxMesh::Create(mManager, "twin");
    twin->InitControlPoints(3);
    twin->AddDeformer(skin);
    mGeometry->SetControlPointCount(1);
    expect({4, 0, 3, 2}, "programs renumber them afterwards");
    // The lists are then 4, 0, 3, 2, 3. Growing to 4 points drops 4 and the 3 from before the cut;
    // the 3 added after it is meant for the new point.
    add(3);
    mGeometry->SetControlPointAt(FbxVector4(), 3);
    expect({0, 2, 3}, "the twin still has point 2, and the new point 3 its weight");
    mGeometry->SetControlPointCount(1);
    // The count is 3 already, so the lists don't change, but setting it marks them as rewritten by
    // the program. Entry 3 then outlives the cut and the growth.
    skin->SetControlPointIWCount(3);
    cluster->SetControlPointIWCount(3);
    mGeometry->SetControlPointCount(2);
    expect({0, 2, 3}, "renumbered");
    mGeometry->SetControlPointCount(5);
    mGeometry->SetControlPointCount(4);
    // Point 3 becomes 4 after the cut. When the cut was made no entry pointed past the end, so the
    // growth to 5 must not take this one for a leftover.
    ++skin->GetControlPointIndices()[2];
    ++cluster->GetControlPointIndices()[2];
    mGeometry->SetControlPointCount(5);
    ASSERT_EQ(skin->GetControlPointIndicesCount(), 3)
        << "none was gone, and a new point came before the last";
    ASSERT_EQ(cluster->GetControlPointIndicesCount(), 3);
    --skin->GetControlPointIndices()[2];
    --cluster->GetControlPointIndices()[2];
    add(4);
    // The lists are 0, 2, 3, 4 here. Filling points 0 to 3 again drops nothing, not even 4; that
    // entry goes when a fifth point comes, which isn't the one that had the weight.
    mGeometry->SetControlPointCount(4);
    mGeometry->SetControlPointCount(0);
    for (int i = 0; i < 4; ++i)
        mGeometry->SetControlPointAt(FbxVector4(), i);
    expect({0, 2, 3, 4}, "the same points, made anew");
    mGeometry->SetControlPointAt(FbxVector4(), 4);
    expect({0, 2, 3}, "another point");
}

TEST_F(GeometryTest, SkinsKeepThePointsOfAnotherGeometryOutOfMemory) {
    FbxScene* scene = FbxScene::Create(mManager, "scene");
    FbxSkin* skin = FbxSkin::Create(scene, "");
    skin->AddControlPointIndex(2, 1.0);
    FbxMesh* meshes[] = {FbxMesh::Create(scene, ""), FbxMesh::Create(scene, "")};
    for (FbxMesh* mesh : meshes) {
        mesh->InitControlPoints(3);
        mesh->AddDeformer(skin);
    }
    scene->SetPeripheral(TMPFILE_PERIPHERAL);
    ASSERT_EQ(meshes[1]->ContentUnload(), 1);
    // Point 2 goes from the first mesh, but the second still has 3 points. That has to be
    // respected without loading its content, as the last line checks.
    meshes[0]->SetControlPointCount(1);
    meshes[0]->SetControlPointCount(2);
    EXPECT_EQ(skin->GetControlPointIndicesCount(), 1);
    EXPECT_FALSE(meshes[1]->ContentIsLoaded());
}

TEST_F(GeometryTest, ANodeFindsItBehindOtherAttributes) {
    FbxNode* node = FbxNode::Create(mManager, "node");
    node->SetNodeAttribute(FbxSkeleton::Create(mManager, "bone"));
    auto* line = FbxLine::Create(mManager, "line");
    auto* mesh = FbxMesh::Create(mManager, "mesh");
    node->AddNodeAttribute(line);
    node->AddNodeAttribute(mesh);
    // GetGeometry looks at the default attribute alone, here the skeleton, while GetMesh and
    // GetLine find their type among the other attributes.
    EXPECT_EQ(node->GetGeometry(), nullptr);
    EXPECT_EQ(node->GetMesh(), mesh);
    EXPECT_EQ(node->GetLine(), line);
    EXPECT_EQ(node->GetNurbs(), nullptr);
    node->SetDefaultNodeAttributeIndex(1);
    EXPECT_EQ(node->GetGeometry(), line);
    EXPECT_EQ(node->GetMesh(), mesh);
}

TEST_F(GeometryTest, TheSceneMakesNormalsByControlPoint) {
    FbxScene* scene = NewScene();
    FbxNode* node = FbxNode::Create(scene, "node");
    auto* mesh = FbxMesh::Create(scene, "mesh");
    node->SetNodeAttribute(mesh);
    mesh->InitControlPoints(4);
    mesh->SetControlPointAt(FbxVector4(1, 0, 0), 1);
    mesh->SetControlPointAt(FbxVector4(0, 1, 0), 2);
    mesh->BeginPolygon();
    for (int i = 0; i < 3; ++i) {
        mesh->AddPolygon(i);
    }
    mesh->InitNormals(3);
    scene->ConvertMeshNormals();
    const auto* normals = mesh->GetElementNormal();
    EXPECT_EQ(normals->GetMappingMode(), FbxLayerElement::eByControlPoint);
    // The triangle runs from the origin to x to y, so its normal is x cross y, which is z.
    EXPECT_EQ(normals->GetDirectArray().GetAt(1), FbxVector4(0, 0, 1));
}

TEST_F(GeometryTest, TheScenesViewHoldsGeometryOnly) {
    FbxScene* scene = NewScene();
    EXPECT_EQ(scene->GetGeometryCount(), 0);
    EXPECT_TRUE(scene->AddGeometry(mGeometry));
    EXPECT_EQ(scene->GetGeometry(0), mGeometry);
    EXPECT_TRUE(scene->RemoveGeometry(mGeometry));
    EXPECT_EQ(scene->GetGeometry(0), nullptr);
}

}  // namespace
}  // namespace fbxsdk
