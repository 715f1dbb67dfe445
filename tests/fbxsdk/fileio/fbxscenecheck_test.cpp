/*
 * Damages a sound scene in one way at a time and runs FbxSceneCheckUtility over it. The fixture
 * builds the scene and keeps pointers to the parts that get damaged. A table gives for each damage
 * the check that has to find it, the result, whether the status gets a code, and the exact detail
 * texts. The loop rebuilds the scene for each row, so that no damage carries over, and then runs
 * the remaining checks, which have to stay quiet. Cycles among nodes, a null scene and absent
 * settings are tested outside the table.
 */
#include "fbxsdk/fileio/fbxscenecheck.h"

#include <functional>
#include <string>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/support/scenetest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;

// Two triangles on a square with an element of every kind, a skin and a material, one geometry of each other
// kind, and animation: nothing is wrong with them.
class FbxSceneCheckTest : public SceneTest {
protected:
    // The base class comes first, since the parts below are made in mScene. The counts given to
    // Fill follow from the mesh: 4 control points, 6 polygon vertices for two triangles, 5 edges
    // for four sides and a diagonal, and 2 polygons. A change to the mesh has to change them too,
    // or the scene is no longer sound.
    void SetUp() override {
        SceneTest::SetUp();
        mMesh = Add<FbxMesh>("square");
        mMesh->InitControlPoints(4);
        // Gives the corners 0, 1, 2 and then 0, 2, 3, two triangles that share the edge from 0 to
        // 2.
        for (const int third : {2, 3}) {
            mMesh->BeginPolygon();
            for (const int corner : {0, third - 1, third})
                mMesh->AddPolygon(corner);
        }
        // The elements mapped by edge need this array: without it the mesh has no edges for their
        // 5 values to belong to.
        mMesh->BuildMeshEdgeArray();
        Fill(mMesh->CreateElementNormal(), Element::eByControlPoint, 4);
        Fill(mMesh->CreateElementTangent(), Element::eByPolygonVertex, 6);
        Fill(mMesh->CreateElementBinormal(), Element::eByPolygonVertex, 6);
        Fill(mMesh->CreateElementVertexColor(), Element::eAllSame, 1);
        Fill(mMesh->CreateElementVisibility(), Element::eByEdge, 5);
        Fill(mMesh->CreateElementSmoothing(), Element::eByEdge, 5);
        Fill(mMesh->CreateElementVertexCrease(), Element::eByControlPoint, 4);
        Fill(mMesh->CreateElementEdgeCrease(), Element::eByEdge, 5);
        Fill(mMesh->CreateElementHole(), Element::eByPolygon, 2);
        Fill(mMesh->CreateElementPolygonGroup(), Element::eByPolygon, 2);
        // A corner without a value is sound.
        Refer(mMesh->CreateElementUV("map"), Element::eByPolygonVertex, {0, 1, 2, 0, 2, -1});
        Refer(mMesh->CreateElementMaterial(), Element::eAllSame, {0});
        mMesh->GetNode()->AddMaterial(FbxSurfacePhong::Create(mScene, "skin"));
        FbxSkin* skin = FbxSkin::Create(mScene, "");
        mCluster = FbxCluster::Create(mScene, "");
        mCluster->SetLink(mMesh->GetNode());
        mCluster->AddControlPointIndex(3, 1);
        skin->AddCluster(mCluster);
        mMesh->AddDeformer(skin);

        mNurbs = Add<FbxNurbs>("nurbs");
        mNurbs->SetOrder(4, 4);
        mNurbs->InitControlPoints(4, FbxNurbs::eOpen, 4, FbxNurbs::eOpen);
        mSurface = Add<FbxNurbsSurface>("surface");
        mSurface->SetOrder(2, 2);
        mSurface->InitControlPoints(2, FbxNurbsSurface::eOpen, 2, FbxNurbsSurface::eOpen);
        // The integer division gives the knots 0, 0, 1, 1, as many as points and order together (2
        // + 2) and never falling.
        for (int i = 0; i < 4; ++i)
            mSurface->GetUKnotVector()[i] = mSurface->GetVKnotVector()[i] = i / 2;
        mCurve = Add<FbxNurbsCurve>("curve");
        mCurve->SetOrder(4);
        mCurve->InitControlPoints(4, FbxNurbsCurve::eOpen);
        Add<FbxPatch>("patch")->InitControlPoints(4, FbxPatch::eBezier, 4, FbxPatch::eBezier);

        mStack = FbxAnimStack::Create(mScene, "take");
        FbxAnimLayer* layer = FbxAnimLayer::Create(mScene, "base");
        mStack->AddMember(layer);
        for (FbxAnimCurve*& curve : mCurves) {
            // The address tells the first array element from the second, so mCurves[0] drives X
            // and mCurves[1] drives Y of the same translation.
            curve =
                mMesh->GetNode()->LclTranslation.GetCurve(layer, "T", &curve == mCurves ? "X" : "Y", true);
            for (const int second : {0, 10, 20})
                AddKey(curve, second);
        }
    }

    // The name goes to the node, under the root. The details show it, as in Mesh(square).
    template <class Geometry>
    Geometry* Add(const char* name) {
        Geometry* geometry = Geometry::Create(mScene, "");
        NewNode(name, mScene->GetRootNode())->SetNodeAttribute(geometry);
        return geometry;
    }
    template <class Kind>
    static void Fill(Kind* element, Element::EMappingMode mapping, int count) {
        element->SetMappingMode(mapping);
        element->SetReferenceMode(Element::eDirect);
        element->GetDirectArray().SetCount(count);
    }
    template <class Kind>
    static void Refer(Kind* element, Element::EMappingMode mapping, const std::vector<int>& indices) {
        element->SetMappingMode(mapping);
        element->SetReferenceMode(Element::eIndexToDirect);
        for (const int index : indices)
            element->GetIndexArray().Add(index);
    }
    static void AddKey(FbxAnimCurve* curve, int second) {
        const FbxTime time = Seconds(second);
        curve->KeySet(curve->KeyAdd(time), time, 0, FbxAnimCurveDef::eInterpolationCubic,
                      FbxAnimCurveDef::eTangentAuto);
    }

    // Returns the texts of the details.
    std::vector<std::string> Check(int mode, bool expected, FbxStatus& status) {
        FbxArray<FbxString*> details;
        EXPECT_EQ(FbxSceneCheckUtility(mScene, &status, &details)
                      .Validate(static_cast<FbxSceneCheckUtility::ECheckMode>(mode)),
                  expected);
        std::vector<std::string> texts;
        // The strings belong to the caller, so each is copied into texts before it is deleted.
        for (FbxString* detail : details) {
            texts.push_back(detail->Buffer());
            FbxDelete(detail);
        }
        return texts;
    }

    FbxMesh* mMesh = nullptr;
    FbxCluster* mCluster = nullptr;
    FbxNurbs* mNurbs = nullptr;
    FbxNurbsSurface* mSurface = nullptr;
    FbxNurbsCurve* mCurve = nullptr;
    FbxAnimStack* mStack = nullptr;
    FbxAnimCurve* mCurves[2] = {};
};

// Each check is one bit, so sums select several and 15 is all four. Check takes an int because
// such a sum need not be an enumerator.
constexpr int kAll = 15, kCycles = 1, kLayers = 2, kKeys = 4, kGeometry = 8;

TEST_F(FbxSceneCheckTest, NamesEveryFaultOfItsScene) {
    struct Case {
        int mMode;  // the check that has to find it
        bool mPasses;
        // Kept apart from mPasses because the two don't go together: an empty layer fails without
        // a code, and an invalid mapping mode of the hole element passes with one. A cluster that
        // names point 4 of four points fails with neither code nor detail.
        bool mSetsCode;
        // Runs after the scene is rebuilt. The lambdas capture the fixture and not its pointers,
        // which each SetUp replaces.
        std::function<void()> mDamage;
        std::vector<std::string> mDetails;
    };
    // With 2 in front the knots run 2, 0, 1, 1 and no longer rise.
    const auto setKnots = [this](double first) { mSurface->GetUKnotVector()[0] = first; };
    const Case cases[] = {
        {kAll, true, false, [] {}, {}},
        // Layers
        {kLayers,
         false,
         false,
         [this] { mStack->AddMember(FbxAnimLayer::Create(mScene, "more")); },
         {"Empty AnimLayer 1 on AnimStack(0) [take]"}},
        {kLayers,
         false,
         true,
         [this] { mScene->GetGlobalSettings()->SetTimeMode(static_cast<FbxTime::EMode>(19)); },
         {"GlobalSettings: Invalid TimeMode value(19)"}},
        // Keys
        {kKeys,
         false,
         true,
         [this] {
             // Moves the last key from 20 seconds to 0, so the times run 0, 10, 0. Each curve gets
             // a detail of its own.
             for (FbxAnimCurve* curve : mCurves)
                 curve->KeySetTime(2, FbxTime(0));
         },
         {"AnimationCurve(0): Time value of key is not incremental",
          "AnimationCurve(1): Time value of key is not incremental"}},
        {kKeys,
         false,
         true,
         [this] {
             // Both keys end up at 5 seconds, so no time lies between the first and the last.
             // Curve 0 keeps its keys and isn't named.
             mCurves[1]->KeyClear();
             AddKey(mCurves[1], 5);
             AddKey(mCurves[1], 6);
             mCurves[1]->KeySetTime(1, mCurves[1]->KeyGetTime(0));
         },
         {"AnimationCurve(1): Duration is zero"}},
        // Meshes
        {kGeometry,
         false,
         true,
         [this] { mMesh->GetPolygonVertices()[1] = mMesh->GetPolygonVertices()[2] = 4; },
         {"Mesh(square) [PolygonVertices]: Invalid index"}},
        {kGeometry, false, false, [this] { mCluster->AddControlPointIndex(4, 1); }, {}},
        // Files don't get the weight of a point that is gone.
        {kGeometry,
         true,
         false,
         [this] {
             // Point 4 exists while the cluster takes it and is gone afterwards. That passes,
             // though the same index fails above, where the mesh never had a fifth point.
             mMesh->SetControlPointCount(5);
             mCluster->AddControlPointIndex(4, 1);
             mMesh->SetControlPointCount(4);
         },
         {}},
        {kGeometry,
         false,
         true,
         [this] {
             // The percent sign has to come out as it stands, which shows that names aren't used
             // as a format. A name of the mesh's own also takes the place of the node's.
             mMesh->SetName("own %s");
             mMesh->GetElementNormal()->GetDirectArray().SetCount(3);
         },
         {"Mesh(own %s) [LayerElementNormal(0)]: Reference mode eDirect but normals DirectArray.Count (3) < "
          "expected count (4)"}},
        {kGeometry, true, false, [this] { mMesh->GetElementNormal()->GetDirectArray().Clear(); }, {}},
        {kGeometry,
         false,
         true,
         [this] {
             NewNode("second")->SetNodeAttribute(mMesh);
             mMesh->GetElementUV()->GetIndexArray().SetAt(0, 6);
         },
         {"Mesh(square (2) references) [LayerElementUV(0)]: Invalid index"}},
        {kGeometry,
         false,
         true,
         [this] { mMesh->GetElementSmoothing()->SetReferenceMode(Element::eIndexToDirect); },
         {"Mesh(square) [LayerElementSmoothing(0)]: Reference mode is not eDirect"}},
        {kGeometry,
         false,
         true,
         [this] { mMesh->GetElementMaterial()->SetReferenceMode(Element::eDirect); },
         {"Mesh(square) [LayerElementMaterial(0)]: Reference mode is not eIndexToDirect"}},
        {kGeometry,
         false,
         true,
         [this] { mMesh->GetElementMaterial()->GetIndexArray().SetAt(0, 1); },
         {"Mesh(square) [LayerElementMaterial(0)]: Invalid index"}},
        {kGeometry,
         false,
         true,
         [this] { mMesh->GetElementPolygonGroup()->GetDirectArray().SetCount(1); },
         {"Mesh(square) [LayerElementPolygonGroup(0)]: Reference mode eDirect but polygongroup "
          "DirectArray.Count (1) < expected count (2)"}},
        {kGeometry,
         true,
         true,
         [this] { mMesh->GetElementHole()->SetMappingMode(static_cast<Element::EMappingMode>(7)); },
         {"Mesh(square) [LayerElementHole(0)]: Invalid mapping mode(7)"}},
        // Surfaces and curves
        {kGeometry,
         false,
         true,
         [this] { mNurbs->SetSurfaceMode(static_cast<FbxGeometry::ESurfaceMode>(-1)); },
         {"Nurbs(nurbs) Invalid surface mode(-1)"}},
        {kGeometry,
         false,
         true,
         [setKnots] { setKnots(2); },
         {"NurbsSurface(surface)  contains unexpected data values"}},
        {kGeometry,
         false,
         true,
         [this] { mCurve->SetOrder(7); },
         {"NurbsCurve(curve)  contains unexpected data values"}},
    };
    for (const Case& damage : cases) {
        // GoogleTest calls SetUp just once per test, so the loop does it by hand. TearDown comes
        // first to end the scene that stands, and the last one is left to GoogleTest.
        TearDown();
        SetUp();
        damage.mDamage();
        SCOPED_TRACE(damage.mDetails.empty() ? "" : damage.mDetails[0]);
        FbxStatus status;
        EXPECT_EQ(Check(damage.mMode, damage.mPasses, status), damage.mDetails);
        EXPECT_EQ(status.GetCode(), damage.mSetsCode ? FbxStatus::eMalformedScene : FbxStatus::eOk);
        // The other checks don't look there; two of them share the time settings.
        const int others = kAll & ~damage.mMode & ~(damage.mMode == kLayers ? kKeys : 0);
        // The mask is 0 for kAll, 9 for kLayers, 11 for kKeys and 7 for kGeometry.
        FbxStatus none;
        EXPECT_TRUE(Check(others, true, none).empty());
    }
}

TEST_F(FbxSceneCheckTest, FindsNodesAboveThemselvesButNotThoseWithTwoParents) {
    FbxNode *top = NewNode("top", mScene->GetRootNode()), *left = NewNode("left", top),
            *right = NewNode("right", top), *shared = NewNode("shared", left);
    // A second parent makes a diamond, which has no way back up and passes.
    right->ConnectSrcObject(shared);
    FbxStatus status;
    EXPECT_TRUE(Check(kAll, true, status).empty());
    // Puts top below shared, which closes the loop top, left, shared, top.
    shared->ConnectSrcObject(top);
    EXPECT_TRUE(Check(kCycles, false, status).empty());
    EXPECT_EQ(status.GetCode(), FbxStatus::eMalformedScene);
    EXPECT_STREQ(status.GetErrorString(), "Cycle(s) detected in the scene graph");
    shared->DisconnectSrcObject(top);
    // Without a scene there is nothing to find, so all checks pass, even with no status given.
    EXPECT_TRUE(FbxSceneCheckUtility(nullptr).Validate(static_cast<FbxSceneCheckUtility::ECheckMode>(kAll)));
}

TEST_F(FbxSceneCheckTest, SettingsThatAreMissingAreNoFault) {
    // The curve check reads the time settings as well, so it has to cope when there are none.
    mScene->GetGlobalSettings()->Destroy();
    EXPECT_TRUE(FbxSceneCheckUtility(mScene).Validate(FbxSceneCheckUtility::eCurveDataCheck));
}

}  // namespace

}  // namespace fbxsdk
