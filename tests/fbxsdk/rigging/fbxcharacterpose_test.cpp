/*
 * Checks that a character pose keeps its skeleton and character in a scene of its own, and that
 * pose and scene can end in either order. The fixture creates a pose through the test scene, and
 * the tests reach the inner scene with GetPoseScene(). Nodes are created in that inner scene and
 * linked to the inner character, after which the pose can answer queries for offsets and
 * positions. Weak pointers show whether an inner scene has ended.
 */
#include "fbxsdk/rigging/fbxcharacterpose.h"

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

class FbxCharacterPoseTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        EXPECT_EQ(0, mScene->CreateCharacterPose("Stance"));
        mPose = mScene->GetCharacterPose(0);
    }

    FbxCharacterPose* mPose = nullptr;
};

TEST_F(FbxCharacterPoseTest, APoseIsReadFromItsOwnScene) {
    ASSERT_TRUE(mPose->GetPoseScene());
    EXPECT_EQ(1, mPose->GetPoseScene()->GetCharacterCount());
    EXPECT_STREQ("PoseCharacter", mPose->GetCharacter()->GetName());
    FbxAMatrix matrix;
    EXPECT_FALSE(mPose->GetOffset(FbxCharacter::eHips, matrix));

    FbxNode* hips = FbxNode::Create(mPose->GetPoseScene(), "Hips");
    mPose->GetRootNode()->AddChild(hips);
    hips->LclTranslation.Set(FbxDouble3(0, 90, 0));
    FbxCharacterLink link;
    // A template name without a node is enough for GetOffset(), since the offset is stored in the
    // link itself. A position needs mNode, so GetLocalPosition() fails until the link is set again
    // with the hips.
    link.mTemplateName = "Template";
    link.mTranslationOffset = FbxVector4(1, 2, 3);
    mPose->GetCharacter()->SetCharacterLink(FbxCharacter::eHips, link);
    ASSERT_TRUE(mPose->GetOffset(FbxCharacter::eHips, matrix));
    EXPECT_EQ(FbxVector4(1, 2, 3), matrix.GetT());
    FbxVector4 t, r, s;
    EXPECT_FALSE(mPose->GetLocalPosition(FbxCharacter::eHips, t, r, s));
    link.mNode = hips;
    mPose->GetCharacter()->SetCharacterLink(FbxCharacter::eHips, link);
    ASSERT_TRUE(mPose->GetLocalPosition(FbxCharacter::eHips, t, r, s));
    EXPECT_EQ(90.0, t[1]);
    EXPECT_TRUE(mPose->GetGlobalPosition(FbxCharacter::eHips, matrix));

    mPose->Reset();
    // The node left is the root: Reset() drops the added hips and the character's link together.
    EXPECT_EQ(1, mPose->GetPoseScene()->GetNodeCount());
    EXPECT_FALSE(mPose->GetOffset(FbxCharacter::eHips, matrix));
}

// The pose's scene is a document of the manager like any other: whoever ends first, nothing is left behind.
TEST_F(FbxCharacterPoseTest, ItsSceneEndsOnce) {
    const FbxWeakPtr<FbxScene> scene = mPose->GetPoseScene();
    mPose->Destroy();
    EXPECT_FALSE(scene);

    mScene->CreateCharacterPose("Second");
    FbxCharacterPose* second = mScene->GetCharacterPose(0);
    second->GetPoseScene()->Destroy();
    EXPECT_EQ(nullptr, second->GetPoseScene());
    EXPECT_EQ(nullptr, second->GetRootNode());
    EXPECT_EQ(nullptr, second->GetCharacter());
    // Nothing is expected here but that Reset() copes with a pose whose scene has gone.
    second->Reset();

    mScene->CreateCharacterPose("Third");
    // The second pose outlives its scene and keeps index 0, so the third one is at index 1.
    const FbxWeakPtr<FbxScene> third = mScene->GetCharacterPose(1)->GetPoseScene();
    mScene->ForceKill();
    EXPECT_FALSE(third);
    // ForceKill() has ended the scene, so the fixture mustn't be torn down with the old pointer.
    mScene = nullptr;
}

TEST_F(FbxCharacterPoseTest, OnlyACloneHasASceneOfItsOwn) {
    auto* copy = FbxCharacterPose::Create(mScene, "Copy");
    copy->Copy(*mPose);
    EXPECT_EQ(nullptr, copy->GetPoseScene());
    auto* clone = static_cast<FbxCharacterPose*>(mPose->Clone(FbxObject::eDeepClone, mScene));
    ASSERT_TRUE(clone && clone->GetPoseScene());
    EXPECT_NE(mPose->GetPoseScene(), clone->GetPoseScene());
    // The scene to clone may be the one that it replaces.
    clone->Clone(clone->GetPoseScene());
    EXPECT_TRUE(clone->GetPoseScene());
    // Cloning from null drops the scene the pose had, so it ends up like a pose filled by Copy().
    clone->Clone(nullptr);
    EXPECT_EQ(nullptr, clone->GetPoseScene());
}

}  // namespace
}  // namespace fbxsdk
