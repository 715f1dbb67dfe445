// The way between curve nodes and the legacy nodes of old files.
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/base/fbxmultimap.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "tests/support/scenetest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {
namespace {

using Utilities = FbxAnimUtilities;
using CurveNode = Utilities::CurveNodeIntfce;
using Curve = Utilities::CurveIntfce;

// SetUp leaves a translation curve node of three channels, with a curve on channel 0 that holds
// one key of value 4 at second 0.
class LegacyBridgeTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        mStack = FbxAnimStack::Create(mScene, "Walk");
        mLayer = FbxAnimLayer::Create(mScene, "Layer0");
        mStack->AddMember(mLayer);
        FbxNode* node = FbxNode::Create(mScene, "Node");
        // The node is new and has no animation on this layer yet, so true asks for the curve node
        // to be created; the next line depends on it.
        mCurveNode = node->LclTranslation.GetCurveNode(mLayer, true);
        mCurve = mCurveNode->CreateCurve(mCurveNode->GetName(), 0);
        mCurve->KeySetValue(mCurve->KeyAdd(Seconds(0)), 4);
    }

    FbxAnimStack* mStack = nullptr;
    FbxAnimLayer* mLayer = nullptr;
    FbxAnimCurve* mCurve = nullptr;
    FbxAnimCurveNode* mCurveNode = nullptr;
};

TEST_F(LegacyBridgeTest, NothingStandsForNothing) {
    CurveNode none;
    EXPECT_EQ(none.GetCount(), 0);
    EXPECT_EQ(none.GetCurveHandle(), nullptr);
    EXPECT_EQ(none.GetLayer(1).GetHandle(), nullptr);
    EXPECT_EQ(none.GetTimeWarp().FindRecursive("X").GetHandle(), nullptr);
    Utilities::RestrieveCurveNode(none, nullptr);
    Utilities::DestroyCurveNode(none);
    const Curve noCurve(static_cast<FbxAnimCurve*>(nullptr));
    EXPECT_EQ(noCurve.KeyGetCount(), 0);
    EXPECT_EQ(noCurve.GetPreExtrapolation(), 1u);
    EXPECT_EQ(Utilities::MergeLayerAndTimeWarp(none, 1000), 0);
}

TEST_F(LegacyBridgeTest, AnImageSharesTheKeys) {
    const CurveNode image = Utilities::GrabCurveNode(mCurveNode);
    ASSERT_EQ(image.GetCount(), 3);
    // Channel 0 gives the same handle as a wrapper built straight from mCurve, so both reach one
    // set of keys instead of a copy. Valid channels are 0 to 2, and an index on either side yields
    // null.
    EXPECT_EQ(image.GetCurveHandle(0), Curve(mCurve).GetCurveHandle());
    EXPECT_EQ(image.GetCurveHandle(-1), nullptr);
    EXPECT_EQ(image.GetCurveHandle(3), nullptr);
    EXPECT_EQ(image.FindRecursive("X").GetHandle(), image.GetHandle(0));
    Utilities::ReleaseCurveNode(mCurveNode);
    EXPECT_EQ(mCurve->KeyGetValue(0), 4);
}

TEST_F(LegacyBridgeTest, TimeWarpsFollowTheTakesNumbers) {
    FbxAnimCurve* timeWarp = FbxAnimCurve::Create(mScene, "");
    timeWarp->KeyAdd(Seconds(1));
    CurveNode node = Utilities::CreateTimeWarpNode(timeWarp, "Slower");
    EXPECT_STREQ(node.GetTimeWarpName(), "Slower");
    FbxMultiMap nodes;
    nodes.Add(7, reinterpret_cast<std::uint64_t>(node.GetHandle()));

    CurveNode image = Utilities::GrabCurveNode(mCurveNode);
    mCurveNode->ConnectSrcObject(timeWarp);
    Utilities::ConnectTimeWarp(mCurveNode, image, nodes);
    // No take set gives timeWarp a number yet, so the entry under 7 can't be reached from the
    // curve and the image stays without a time warp.
    EXPECT_EQ(image.GetTimeWarp().GetHandle(), nullptr);
    // The set must carry the name of the stack from SetUp. Now the curve leads to 7, and 7 leads
    // through nodes to the legacy node.
    mScene->AddTakeTimeWarpSet("Walk")->Add(7, reinterpret_cast<std::uint64_t>(timeWarp));
    Utilities::ConnectTimeWarp(mCurveNode, image, nodes);
    EXPECT_EQ(image.GetTimeWarp().GetHandle(), node.GetHandle());

    // The image refers to node, so it is released first; the curve outlives both with its key.
    Utilities::ReleaseCurveNode(mCurveNode);
    Utilities::DestroyCurveNode(node);
    EXPECT_EQ(timeWarp->KeyGetCount(), 1);
}

}  // namespace
}  // namespace fbxsdk
