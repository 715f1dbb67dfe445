/*
 * Tests moving scenes between axis systems and units, either by a conversion node under the root
 * or by changing children directly. The main tests grow a random scene, evaluate the global
 * transforms of its nodes, multiply them by a conversion worked out in plain matrices, and compare
 * the result with what the library makes of the scene. The expected places therefore have to be
 * evaluated before the scene is converted. The other tests build small scenes by hand for limits,
 * shared curves, nodes that must stay, and unusable units or axes.
 */
#include "fbxsdk/fileio/fbxrootnodeutility.h"

#include <cmath>
#include <functional>
#include <limits>
#include <random>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/document/fbxaxissystem.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "tests/support/scenetest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {

namespace {

// Gives the 6 * 4 * 2 = 48 combinations of up axis, front axis and handedness, a minus sign
// standing for the opposite direction. The list is built on the first call and does not change
// afterwards, so references into it stay valid.
const std::vector<FbxAxisSystem>& AllAxisSystems() {
    static const std::vector<FbxAxisSystem> systems = [] {
        std::vector<FbxAxisSystem> all;
        for (const int up : {1, 2, 3, -1, -2, -3})
            for (const int front : {1, 2, -1, -2})
                for (const int hand : {0, 1})
                    all.emplace_back(static_cast<FbxAxisSystem::EUpVector>(up),
                                     static_cast<FbxAxisSystem::EFrontVector>(front),
                                     static_cast<FbxAxisSystem::ECoordSystem>(hand));
        return all;
    }();
    return systems;
}

class FbxRootNodeUtilityTest : public SceneTest {
protected:
    using Random = std::mt19937;
    // Places of all nodes in the static pose and at some times.
    using Places = std::vector<FbxAMatrix>;

    double Number(double from, double to) { return std::uniform_real_distribution<>(from, to)(mRandom); }
    bool Chance(double share) { return Number(0, 1) < share; }
    FbxDouble3 Vector(double size) { return {Number(-size, size), Number(-size, size), Number(-size, size)}; }

    // Leaves out a channel one time in five, so that curves on just some axes occur too. Keys lie
    // at seconds 0 to 3, and about half get a user tangent with a slope of its own, which a
    // conversion has to turn and scale along with the values.
    void AddKeys(FbxPropertyT<FbxDouble3>& property, FbxAnimLayer* layer, double size) {
        for (const char* channel : {"X", "Y", "Z"}) {
            if (Chance(0.2)) continue;
            FbxAnimCurve* curve = property.GetCurve(layer, property.GetName(), channel, true);
            for (int second = 0; second < 4; ++second) {
                const int key = curve->KeyAdd(Seconds(second));
                curve->KeySetValue(key, static_cast<float>(Number(-size, size)));
                if (Chance(0.5)) continue;
                curve->KeySetTangentMode(key, FbxAnimCurveDef::eTangentUser);
                curve->KeySetLeftDerivative(key, static_cast<float>(Number(-size, size)));
            }
        }
    }

    // A forest with every kind of transform, the scalings even.
    void Grow(int count) {
        // Clearing the scene destroys its nodes, so the pointers to them have to go as well.
        mScene->Clear();
        mNodes.clear();
        FbxAnimStack* stack = FbxAnimStack::Create(mScene, "take");
        FbxAnimLayer* layers[2];
        for (FbxAnimLayer*& layer : layers)
            stack->AddMember(layer = FbxAnimLayer::Create(mScene, ""));
        mScene->SetCurrentAnimationStack(stack);
        for (int i = 0; i < count; ++i) {
            // The first two nodes hang under the root, later ones under a node made before them.
            // The list is thus not empty when its size is used as divisor.
            FbxNode* parent = i < 2 ? mScene->GetRootNode() : mNodes[mRandom() % mNodes.size()];
            FbxNode* node = NewNode("", parent);
            constexpr FbxNode::EPivotSet kSet = FbxNode::eSourcePivot;
            node->LclTranslation.Set(Vector(10));
            node->LclRotation.Set(Vector(180));
            // One number serves the three axes: uneven scaling above a turned child would shear
            // it, which translation, rotation and scaling cannot express.
            const double scaling = Number(0.3, 3);
            node->LclScaling.Set(FbxDouble3(scaling, scaling, scaling));
            node->SetTransformationInheritType(static_cast<FbxTransform::EInheritType>(mRandom() % 3));
            if (Chance(0.5)) {
                node->SetRotationOffset(kSet, Vector(5));
                node->SetRotationPivot(kSet, Vector(5));
                node->SetScalingOffset(kSet, Vector(5));
                node->SetScalingPivot(kSet, Vector(5));
            }
            if (Chance(0.5)) {
                // Pre-rotation, post-rotation and order take effect only while rotation is active.
                node->SetRotationActive(true);
                node->SetPreRotation(kSet, Vector(180));
                node->SetPostRotation(kSet, Vector(180));
                node->SetRotationOrder(kSet, static_cast<FbxEuler::EOrder>(mRandom() % 6));
            }
            if (Chance(0.3)) {
                FbxLimits& limits = node->GetTranslationLimits();
                limits.SetActive(true);
                // Sides are switched on one by one, so a limit can be open at one end. Each min
                // lies below its max, and translations of up to 10 either way often run into them.
                limits.SetMinActive(Chance(0.5), Chance(0.5), Chance(0.5));
                limits.SetMaxActive(Chance(0.5), Chance(0.5), Chance(0.5));
                limits.SetMin(FbxDouble3(-3, -2, -1));
                limits.SetMax(FbxDouble3(1, 2, 3));
            }
            for (FbxAnimLayer* layer : layers) {
                if (Chance(0.4)) AddKeys(node->LclTranslation, layer, 10);
                if (Chance(0.4)) AddKeys(node->LclRotation, layer, 90);
            }
            // Has to follow the setters, as it carries the pivots and limits over into the node's
            // properties.
            node->UpdatePropertiesFromPivotsAndLimits();
            mNodes.push_back(node);
        }
    }

    // Places are grouped by time and follow mNodes within a time: with 7 nodes, place 9 is the
    // third node at second 0. The times 0.7 and 2.4 fall between keys, where tangents shape the
    // curve.
    Places Evaluate() {
        Places places;
        mScene->GetAnimationEvaluator()->Reset();
        for (const FbxTime& time : {FbxTime(FbxTime::kInfinite), Seconds(0), Seconds(0.7), Seconds(2.4)})
            for (FbxNode* node : mNodes)
                places.push_back(node->EvaluateGlobalTransform(time));
        return places;
    }

    // Differences are measured against the largest number in the expected matrix: beside a
    // translation of 1000, an entry may be off by 0.01. The 1 in the corner of an affine matrix
    // keeps the bound at 1e-5 or more. The expected list must be at least as long as the actual
    // one.
    static void ExpectSame(const Places& actual, const Places& expected, const char* what) {
        for (std::size_t i = 0; i < actual.size(); ++i) {
            double largest = 0, difference = 0;
            for (int row = 0; row < 4; ++row) {
                for (int column = 0; column < 4; ++column) {
                    largest = std::max(largest, std::abs(expected[i].Get(row, column)));
                    difference = std::max(
                        difference, std::abs(actual[i].Get(row, column) - expected[i].Get(row, column)));
                }
            }
            ASSERT_LE(difference, 1e-5 * largest) << what << ", place " << i;
        }
    }

    // How the systems and units are told in matrices, on a way of its own.
    static FbxAMatrix Conversion(const FbxAxisSystem& from, const FbxAxisSystem& to, double factor) {
        FbxAMatrix source, target;
        from.GetMatrix(source);
        to.GetMatrix(target);
        // Transposing a matrix of axes inverts it, so the source axes are undone before the
        // target's are applied. Equal systems give the identity.
        FbxAMatrix result = target * source.Transpose();
        // The factor goes into the 3 by 3 part alone, as scaling the 1 in the corner too would
        // cancel it. From inches to centimetres, a point 1 from the origin ends up 2.54 from it.
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column)
                result[row][column] *= factor;
        return result;
    }

    // The fixture is made anew for each test, so a test draws the same numbers whether it runs
    // alone or after others.
    Random mRandom{7};
    std::vector<FbxNode*> mNodes;
};

TEST_F(FbxRootNodeUtilityTest, ConvertsWholeScenesAndLeavesNothingBehind) {
    const FbxSystemUnit units[] = {FbxSystemUnit::cm, FbxSystemUnit::Inch, FbxSystemUnit::m};
    int round = 0;
    for (const FbxAxisSystem& from : AllAxisSystems()) {
        for (int i = 0; i < 2; ++i) {
            const FbxAxisSystem& to = AllAxisSystems()[mRandom() % AllAxisSystems().size()];
            // Nine rounds go through the nine pairs of units: round 5 converts from units[2],
            // metres, to units[1], inches. The trace below shows the number already counted up,
            // here 6.
            const FbxSystemUnit &fromUnit = units[round % 3], &toUnit = units[round / 3 % 3];
            SCOPED_TRACE(++round);
            Grow(7);
            FbxGlobalSettings& settings = *mScene->GetGlobalSettings();
            settings.SetAxisSystem(from);
            settings.SetSystemUnit(fromUnit);
            Places expected = Evaluate();
            const FbxAMatrix conversion = Conversion(from, to, fromUnit.GetConversionFactorTo(toUnit));
            for (FbxAMatrix& place : expected)
                place = conversion * place;

            ASSERT_TRUE(FbxRootNodeUtility::InsertFbxRoot(mScene, to, toUnit));
            EXPECT_TRUE(settings.GetAxisSystem() == to && settings.GetSystemUnit() == toUnit);
            ExpectSame(Evaluate(), expected, "inserted");
            // Nothing but the node itself tells what it stands for.
            settings.SetAxisSystem(FbxAxisSystem::DirectX);
            // Removal hands the conversion on to the children, so the places must equal those with
            // the node still there.
            ASSERT_TRUE(FbxRootNodeUtility::RemoveAllFbxRoots(mScene));
            EXPECT_EQ(mScene->GetRootNode()->FindChild("Fbx_Root"), nullptr);
            ExpectSame(Evaluate(), expected, "removed");
            // A failed ASSERT in ExpectSame leaves just that function; this check ends the rounds
            // at the first bad one.
            if (HasFatalFailure()) return;
        }
    }
}

// Among them nodes that leave out their parent's scaling.
TEST_F(FbxRootNodeUtilityTest, ConvertsTheChildrenOfTheRootNode) {
    for (const FbxAxisSystem& from : AllAxisSystems()) {
        const FbxAxisSystem& to = AllAxisSystems()[mRandom() % AllAxisSystems().size()];
        Grow(7);
        Places expected = Evaluate();
        // The factor 0.01 leads from centimetres to metres. It is the same along the three axes,
        // so it makes no difference that axes and unit are converted in separate calls below.
        for (FbxAMatrix& place : expected)
            place = Conversion(from, to, 0.01) * place;
        to.ConvertChildren(mScene->GetRootNode(), from);
        FbxSystemUnit::m.ConvertChildren(mScene->GetRootNode(), FbxSystemUnit::cm);
        ExpectSame(Evaluate(), expected, "converted");
        if (HasFatalFailure()) return;
    }
}

// The conversion nodes that hold more than a conversion, and those whose children can't take it.
TEST_F(FbxRootNodeUtilityTest, RemovesOnlyWhatIsNothingButAConversion) {
    struct Case {
        const char* mWhat;
        bool mIsRemoved;
        std::function<void(FbxNode*, FbxNode*)> mChange;  // of the node and its child
    };
    // Returns the last of the new layers, so with a count of 2 the caller's curve lies above
    // another layer.
    const auto layers = [this](int count) {
        FbxAnimStack* stack = FbxAnimStack::Create(mScene, "");
        FbxAnimLayer* layer = nullptr;
        for (int i = 0; i < count; ++i)
            stack->AddMember(layer = FbxAnimLayer::Create(mScene, ""));
        return layer;
    };
    constexpr FbxNode::EPivotSet kSet = FbxNode::eSourcePivot;
    // Neighbouring cases mark the border: a null may go with the node, a joint may not. Scaling on
    // two layers bars the removal when it is on the child itself, but not on a grandchild, unless
    // that one leaves out its parent's scaling.
    const Case cases[] = {
        {"as it was inserted", true, [](FbxNode*, FbxNode*) {}},
        {"with a null", true,
         [this](FbxNode* node, auto) { node->SetNodeAttribute(FbxNull::Create(mScene, "")); }},
        {"over one that leaves out its scaling", true,
         [](auto, FbxNode* child) {
             child->SetTransformationInheritType(FbxTransform::eInheritWithoutParentLocalScale);
         }},
        {"scaled 0", true, [](FbxNode* node, auto) { node->LclScaling.Set(FbxDouble3(0, 1, 1)); }},
        {"a joint", false,
         [this](FbxNode* node, auto) { node->SetNodeAttribute(FbxSkeleton::Create(mScene, "")); }},
        {"moved", false, [](FbxNode* node, auto) { node->LclTranslation.Set(FbxDouble3(0, 0, 1)); }},
        {"turned at will", false, [](FbxNode* node, auto) { node->LclRotation.Set(FbxDouble3(-90, 0, 1)); }},
        {"scaled unevenly", false, [](FbxNode* node, auto) { node->LclScaling.Set(FbxDouble3(2, 2, 3)); }},
        {"with keys", false,
         [&](FbxNode* node, auto) { node->LclRotation.GetCurve(layers(1), "R", "X", true); }},
        {"over keys in another order", false,
         [&](auto, FbxNode* child) {
             child->SetRotationOrder(kSet, FbxEuler::eEulerZYX);
             child->LclRotation.GetCurve(layers(1), "R", "X", true);
         }},
        {"over a frame for limits only", false,
         [](auto, FbxNode* child) {
             child->SetRotationActive(true);
             child->SetUseRotationSpaceForLimitOnly(kSet, true);
         }},
        {"over layers of scaling", false,
         [&](auto, FbxNode* child) { child->LclScaling.GetCurve(layers(2), "S", "X", true); }},
        {"over layers of scaling further down", true,
         [&](auto, FbxNode* child) {
             // The grandchild joins mNodes so that its places are compared as well.
             mNodes.push_back(NewNode("", child));
             mNodes.back()->LclScaling.GetCurve(layers(2), "S", "X", true);
         }},
        {"over layers of scaling that leave out what is above", false,
         [&](auto, FbxNode* child) {
             mNodes.push_back(NewNode("", child));
             mNodes.back()->SetTransformationInheritType(FbxTransform::eInheritWithoutParentLocalScale);
             mNodes.back()->LclScaling.GetCurve(layers(2), "S", "X", true);
         }},
        {"over layers of keys that also scale", false,
         [&](auto, FbxNode* child) {
             // One curve node now drives both translation and scaling, so converting its keys for
             // one would spoil the other.
             child->LclScaling.ConnectSrcObject(child->LclTranslation.GetCurveNode(layers(2), true));
         }},
    };
    for (const Case& change : cases) {
        SCOPED_TRACE(change.mWhat);
        mScene->Clear();
        // Having Fbx_Root in the middle of its name is enough for a node to be considered.
        FbxNode *root = mScene->GetRootNode(), *node = NewNode("my_Fbx_Root_ctrl", root);
        mNodes = {NewNode("A", node), NewNode("B", node), NewNode("C", node)};
        // This far from a right angle still passes as a conversion, unlike the 1 degree about z in
        // a case above.
        node->LclRotation.Set(FbxDouble3(-90.00001, 0, 0));
        node->LclScaling.Set(FbxDouble3(2, 2, 2));
        mNodes[0]->LclTranslation.Set(FbxDouble3(1, 2, 3));
        change.mChange(node, mNodes[0]);
        const Places expected = Evaluate();
        // The answer is true whether or not the node was removed.
        EXPECT_TRUE(FbxRootNodeUtility::RemoveAllFbxRoots(mScene));
        if (change.mWhat != std::string("scaled 0")) ExpectSame(Evaluate(), expected, "removed");
        std::string names;
        // Removal brings the children to the root in reverse, so A, B and C read CBA. A node that
        // stays is the root's single child.
        for (int i = 0; i < root->GetChildCount(); ++i)
            names += root->GetChild(i)->GetName();
        EXPECT_EQ(names, change.mIsRemoved ? "CBA" : "my_Fbx_Root_ctrl");
    }
    EXPECT_FALSE(FbxRootNodeUtility::RemoveAllFbxRoots(nullptr));
    EXPECT_FALSE(FbxRootNodeUtility::InsertFbxRoot(nullptr, FbxAxisSystem(), FbxSystemUnit()));
}

TEST_F(FbxRootNodeUtilityTest, TurnsLimitsWithTheirAxesAndLeavesSharedCurvesAlone) {
    FbxNode *parent = NewNode("parent", mScene->GetRootNode()), *node = NewNode("node", parent);
    FbxLimits& limits = node->GetTranslationLimits();
    limits.SetMinActive(false, true, false);
    limits.SetMin(FbxDouble3(1, 2, 3));
    limits.SetMax(FbxDouble3(4, 5, 6));
    FbxAnimLayer* layer = NewLayer("");
    FbxAnimCurve* curve = node->LclTranslation.GetCurve(layer, "T", "Y", true);
    curve->KeySetValue(curve->KeyAdd(Seconds(0)), 7);
    FbxNode* other = NewNode("other", mScene->GetRootNode());
    FbxAnimUtilities::ShareAnimCurves(other->LclTranslation, node->LclTranslation, mScene);

    // (x, y, z) becomes (x, z, -y), in tenths.
    FbxAxisSystem::ModelerYUp.ConvertChildren(parent, FbxAxisSystem::ModelerZUp);
    FbxSystemUnit::cm.ConvertChildren(parent, FbxSystemUnit::mm);
    bool x, y, z;
    node->GetTranslationLimits().GetMaxActive(x, y, z);
    // The one active limit, y >= 2, becomes z <= -0.2, since the change of sign turns a lower
    // bound into an upper one. Min and max trade places on that axis too: y from 2 to 5 ends as z
    // from -0.5 to -0.2.
    EXPECT_TRUE(!x && !y && z);
    EXPECT_FALSE(node->GetTranslationLimits().GetMinZActive());
    EXPECT_EQ(FbxVector4(node->GetTranslationLimits().GetMin()), FbxVector4(0.1, 0.3, -0.5));
    EXPECT_EQ(FbxVector4(node->GetTranslationLimits().GetMax()), FbxVector4(0.4, 0.6, -0.2));
    // The other node keeps the shared curve with its 7. The converted node has a curve of its own
    // on z, at 7 * -0.1 = -0.7, and none on y, as z had none to hand over.
    EXPECT_EQ(other->LclTranslation.GetCurve(layer, "T", "Y", false), curve);
    EXPECT_EQ(curve->KeyGetValue(0), 7);
    EXPECT_EQ(node->LclTranslation.GetCurve(layer, "T", "Y", false), nullptr);
    EXPECT_FLOAT_EQ(node->LclTranslation.GetCurve(layer, "T", "Z", false)->KeyGetValue(0), -0.7f);

    FbxSystemUnit::AdjustLimits(node, 10);
    EXPECT_EQ(FbxVector4(node->GetTranslationLimits().GetMax()), FbxVector4(4, 6, -2));
}

TEST_F(FbxRootNodeUtilityTest, ConvertsNodesThatShareTheirCurveNodeOnce) {
    FbxNode* conversion = NewNode("Fbx_Root", mScene->GetRootNode());
    conversion->LclScaling.Set(FbxDouble3(2, 2, 2));
    FbxNode *first = NewNode("first", conversion), *second = NewNode("second", conversion);
    FbxAnimLayer* layer = NewLayer("");
    FbxAnimCurve* curve = first->LclTranslation.GetCurve(layer, "T", "X", true);
    curve->KeySetValue(curve->KeyAdd(Seconds(0)), 5);
    // Both nodes now hang on one curve node. Converting it once for each of them would give 5 * 2
    // * 2 = 20 instead of 10.
    second->LclTranslation.ConnectSrcObject(first->LclTranslation.GetCurveNode(layer));

    EXPECT_TRUE(FbxRootNodeUtility::RemoveAllFbxRoots(mScene));
    for (FbxNode* node : {first, second})
        EXPECT_FLOAT_EQ(node->LclTranslation.GetCurve(layer, "T", "X", false)->KeyGetValue(0), 10);
}

TEST_F(FbxRootNodeUtilityTest, DoesNotMoveASceneByUnitsWithoutLengthOrAxesNamedTwice) {
    FbxNode *node = NewNode("Fbx_Root", mScene->GetRootNode()), *child = NewNode("child", node);
    child->LclTranslation.Set(FbxDouble3(1, 2, 3));
    mNodes = {node, child};
    const Places expected = Evaluate();
    FbxGlobalSettings& settings = *mScene->GetGlobalSettings();
    // A factor made from any of these would be zero, negative, infinite or NaN and ruin the
    // places. The scene's setting still has to take the new unit.
    for (const double bad : {0.0, -1.0, std::numeric_limits<double>::infinity(), std::nan("")}) {
        settings.SetSystemUnit(FbxSystemUnit(bad));
        FbxSystemUnit::m.ConvertScene(mScene, node);
        EXPECT_TRUE(settings.GetSystemUnit() == FbxSystemUnit::m);
        // The bad unit is tried first as the source and then as the target.
        FbxSystemUnit::m.ConvertChildren(node, FbxSystemUnit(bad));
        FbxSystemUnit(bad).ConvertChildren(node, FbxSystemUnit::m);
    }
    // Up and front now name the same axis, which leaves no full set of axes to turn from.
    settings.RootProperty.Find("FrontAxis").Set(settings.RootProperty.Find("UpAxis").Get<int>());
    FbxAxisSystem::ModelerZUp.ConvertScene(mScene, node);
    EXPECT_TRUE(settings.GetAxisSystem() == FbxAxisSystem::ModelerZUp);
    ExpectSame(Evaluate(), expected, "moved");
    // Only a conversion node converts a scene.
    FbxAxisSystem::ModelerYUp.ConvertScene(mScene, child);
    FbxSystemUnit::cm.ConvertScene(mScene, nullptr);
    EXPECT_TRUE(settings.GetAxisSystem() == FbxAxisSystem::ModelerZUp);
    EXPECT_TRUE(settings.GetSystemUnit() == FbxSystemUnit::m);
    // Nor one whose axes and unit nobody knows.
    settings.Destroy();
    // The settings object is gone, so the reference to it must not be used from here on. The two
    // conversions after this merely have to return.
    EXPECT_FALSE(FbxRootNodeUtility::InsertFbxRoot(mScene, FbxAxisSystem::ModelerYUp, FbxSystemUnit::cm, {}));
    FbxAxisSystem::ModelerYUp.ConvertScene(mScene, node);
    FbxSystemUnit::cm.ConvertScene(mScene, node);
}

}  // namespace

}  // namespace fbxsdk
