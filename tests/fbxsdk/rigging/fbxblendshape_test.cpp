/*
 * Checks that a blend shape channel keeps its targets and their full weights in step while targets
 * are added, removed, destroyed, moved, copied and reset. Each test starts from one mesh with a
 * blend shape, whose only channel has two targets, all made in one scene that can later tell which
 * objects still live. Weights are read back by index, in the order in which the targets were added
 * and not sorted by size. Copies and clones are compared with the fixture's channel, so that
 * channel must still be as SetUp left it.
 */
#include "fbxsdk/rigging/fbxblendshape.h"

#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

class FbxBlendShapeTest : public SceneTest {
protected:
    // The channel "Smile" with the targets "Half" at 50 and "Full" at 100.
    void SetUp() override {
        SceneTest::SetUp();
        mMesh = FbxMesh::Create(mScene, "Face");
        mBlendShape = FbxBlendShape::Create(mScene, "Expressions");
        mBlendShape->SetGeometry(mMesh);
        mChannel = FbxBlendShapeChannel::Create(mScene, "Smile");
        mBlendShape->AddBlendShapeChannel(mChannel);
        mChannel->DeformPercent.Set(30.0);
        mHalf = AddTarget("Half", 50.0);
        mFull = AddTarget("Full", 100.0);
    }

    // The weight is also the x of the shape's only control point, so targets differ in their
    // geometry: "Half" gets (50, 0, 0) and "Full" (100, 0, 0). A fatal assertion can't be used in
    // a function that returns a value, so a refused target is reported and the shape comes back
    // all the same.
    FbxShape* AddTarget(const char* name, double fullWeight) {
        FbxShape* shape = FbxShape::Create(mScene, name);
        shape->SetControlPointAt(FbxVector4(fullWeight, 0, 0), 0);
        shape->AddControlPointIndex(0);
        EXPECT_TRUE(mChannel->AddTargetShape(shape, fullWeight));
        return shape;
    }

    void ExpectCopyOfChannel(const FbxBlendShapeChannel& copy) const {
        EXPECT_EQ(copy.DeformPercent.Get(), 30.0);
        // Both counts are fatal, as the loop below indexes the copy with them. ASSERT leaves only
        // this helper, so the calling test goes on.
        ASSERT_EQ(copy.GetTargetShapeCount(), 2);
        ASSERT_EQ(copy.GetFullWeightsCount(), 2);
        for (int i = 0; i < 2; ++i) {
            const FbxShape* original = mChannel->GetTargetShape(i);
            const FbxShape* shape = copy.GetTargetShape(i);
            // A copy that shared its shapes with the source would pass the comparisons that
            // follow.
            EXPECT_NE(shape, original);
            EXPECT_STREQ(shape->GetName(), original->GetName());
            EXPECT_EQ(shape->GetControlPointAt(0), original->GetControlPointAt(0));
            EXPECT_EQ(shape->GetControlPointIndicesCount(), 1);
            EXPECT_EQ(copy.GetFullWeight(i), mChannel->GetFullWeight(i));
        }
        EXPECT_EQ(mChannel->GetTargetShapeCount(), 2) << "the copy changed its source";
    }

    FbxMesh* mMesh = nullptr;
    FbxBlendShape* mBlendShape = nullptr;
    FbxBlendShapeChannel* mChannel = nullptr;
    FbxShape* mHalf = nullptr;
    FbxShape* mFull = nullptr;
};

TEST_F(FbxBlendShapeTest, AFullWeightBelongsToItsTarget) {
    FbxShape* between = AddTarget("Between", 75.0);
    // The weights 50, 100, 75 become 100, 75, and "Between" moves from index 2 to 1.
    EXPECT_EQ(mChannel->RemoveTargetShape(mHalf), mHalf);
    EXPECT_EQ(mChannel->GetTargetShapeIndex(between), 1);
    EXPECT_EQ(mChannel->GetFullWeight(0), 100.0);
    EXPECT_EQ(mChannel->GetFullWeight(1), 75.0);
    EXPECT_EQ(mChannel->GetTargetShapeIndex(mHalf), -1);
    EXPECT_THROW(mChannel->RemoveTargetShape(mHalf), std::runtime_error);
}

TEST_F(FbxBlendShapeTest, AFullWeightGoesWithItsTarget) {
    FbxShape* between = AddTarget("Between", 75.0);
    AddTarget("Last", 120.0);
    // Destroying a target must take its weight along as removing does: 50, 100, 75, 120 becomes
    // 100, 75, 120.
    mHalf->Destroy();
    EXPECT_EQ(mChannel->GetFullWeight(0), 100.0);
    FbxBlendShapeChannel* other = FbxBlendShapeChannel::Create(mScene, "Other");
    // A shape has one channel, so joining another one leaves the first, and the 75 goes from the
    // middle of the list.
    EXPECT_TRUE(between->SetBlendShapeChannel(other));
    ASSERT_EQ(mChannel->GetTargetShapeCount(), 2);
    EXPECT_EQ(mChannel->GetFullWeight(1), 120.0);
    EXPECT_EQ(mChannel->GetFullWeightsCount(), 2);
}

TEST_F(FbxBlendShapeTest, ATargetWithoutFullWeightHasAHundred) {
    FbxShape* plain = FbxShape::Create(mScene, "Plain");
    // Connecting from the shape's side stores no weight: there are three targets but two weights,
    // and index 2 answers with the default of 100.
    EXPECT_TRUE(plain->SetBlendShapeChannel(mChannel));
    EXPECT_EQ(mChannel->GetFullWeightsCount(), 2);
    EXPECT_EQ(mChannel->GetFullWeight(2), 100.0);
    // The gap has to be filled with 100 before 20 is stored, which makes four weights for four
    // targets.
    AddTarget("Last", 20.0);
    EXPECT_EQ(mChannel->GetFullWeight(2), 100.0);
    EXPECT_EQ(mChannel->GetFullWeight(3), 20.0) << "the weight went to the target before";
    // A refused target must not leave its weight behind, or later weights would shift.
    EXPECT_FALSE(mChannel->AddTargetShape(nullptr, 5.0));
    EXPECT_EQ(mChannel->GetFullWeightsCount(), 4);
}

TEST_F(FbxBlendShapeTest, AShapeFindsItsBase) {
    EXPECT_EQ(mFull->GetBaseGeometry(), mMesh);
    FbxBlendShapeChannel* other = FbxBlendShapeChannel::Create(mScene, "Other");
    // The base is found by way of the channel and its blend shape. "Other" belongs to no blend
    // shape, so the way ends there.
    EXPECT_TRUE(mFull->SetBlendShapeChannel(other));
    EXPECT_EQ(mChannel->GetTargetShapeCount(), 1);
    EXPECT_EQ(mFull->GetBaseGeometry(), nullptr);
}

TEST_F(FbxBlendShapeTest, OnlyExtendedShapesAreAbsolute) {
    // The mode is remembered but has no effect while the shape is in legacy style, as a new one
    // is.
    mFull->SetAbsoluteMode(true);
    EXPECT_FALSE(mFull->IsAbsoluteMode());
    mFull->SetLegacyStyle(false);
    EXPECT_TRUE(mFull->IsAbsoluteMode());
}

TEST_F(FbxBlendShapeTest, CopiesAndClonesBringChannelsAndTargets) {
    FbxBlendShape* copy = FbxBlendShape::Create(mManager, "");
    copy->Copy(*mBlendShape);
    ASSERT_EQ(copy->GetBlendShapeChannelCount(), 1);
    ExpectCopyOfChannel(*copy->GetBlendShapeChannel(0));

    FbxCloneSet set;
    FbxObject* clone = mBlendShape->Clone(FbxObject::eDeepClone, mScene, &set);
    ASSERT_TRUE(clone);
    FbxBlendShapeChannel* channel = static_cast<FbxBlendShape*>(clone)->GetBlendShapeChannel(0);
    ASSERT_TRUE(channel);
    ExpectCopyOfChannel(*channel);
    // Find must succeed before its result is dereferenced below.
    for (FbxObject* original : {static_cast<FbxObject*>(mChannel), static_cast<FbxObject*>(mFull)})
        ASSERT_TRUE(set.Find(original)) << original->GetName();
    EXPECT_EQ(set.Find(mFull)->GetValue().mObjectClone.Get(), channel->GetTargetShape(1));
}

TEST_F(FbxBlendShapeTest, ResetTakesPartsOffWithoutEndingThem) {
    // The blend shape goes first, so the channel is seen to keep its scene and its targets until
    // its own Reset.
    mBlendShape->Reset();
    EXPECT_EQ(mBlendShape->GetBlendShapeChannelCount(), 0);
    EXPECT_EQ(mChannel->GetScene(), mScene);
    mChannel->Reset();
    EXPECT_EQ(mChannel->GetTargetShapeCount(), 0);
    EXPECT_EQ(mChannel->GetTargetShapeFullWeights(), nullptr);
    EXPECT_EQ(mChannel->DeformPercent.Get(), 0.0);
    EXPECT_EQ(mFull->GetScene(), mScene);
}

TEST_F(FbxBlendShapeTest, ChannelsAndShapesOutliveTheGeometry) {
    // The blend shape ends with its mesh, but its channel and both shapes stay in the scene.
    mMesh->Destroy();
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxBlendShape>(), 0);
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxBlendShapeChannel>(), 1);
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxShape>(), 2);
}

}  // namespace
}  // namespace fbxsdk
