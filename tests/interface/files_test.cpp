// Import and export through the C interface.
#include <fstream>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "tests/interface/scenetest.h"
#include "tests/support/tempfolder.h"

using namespace fbxsdk;

namespace {

class Files : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        ASSERT_TRUE(SetGlobalFramerate(8));
        ASSERT_TRUE(AddChildNode("Hips", true));
        ASSERT_TRUE(SetSelectedNodePosition(1, 2, 3, 0));
        ASSERT_TRUE(AddChildNode("Spine", true));
        ASSERT_TRUE(AddAnimationStack("Walk"));
        ASSERT_TRUE(SetCurrentAnimationStackStopFrame(48));
        for (int second = 0; second < 3; ++second)
            ASSERT_TRUE(AddScaleKeyToSelectedNode(TARNWELD_LINEAR, second, static_cast<float>(second), 1, 1));
    }
    std::string Path(const char* name = "walk.fbx") const { return mFolder / name; }
    static char FirstByte(const std::string& path) {
        return static_cast<char>(std::ifstream(path, std::ios::binary).get());
    }

    TempFolder mFolder;
};

TEST_F(Files, ARigWithItsAnimationSurvivesEveryFormOfFile) {
    for (const bool binary : {true, false}) {
        for (const int version : {-1, 6, 9, 13, 14}) {
            SCOPED_TRACE(testing::Message() << (binary ? "binary" : "ASCII") << " version " << version);
            ASSERT_TRUE(ExportToFile(Path().c_str(), binary, version)) << LastError();
            EXPECT_EQ(FirstByte(Path()) == ';', !binary);
            DestroyFbxSdk();
            ASSERT_TRUE(InitializeFbxSdk());
            ASSERT_TRUE(ImportFromFile(Path().c_str())) << LastError();

            bool found = false;
            ASSERT_TRUE(SelectNodeByPath("Hips/Spine", &found));
            ASSERT_TRUE(found);
            EXPECT_EQ(Node("Hips")->LclTranslation.Get(), FbxDouble3(-1, 2, 3));
            EXPECT_NE(Node("Spine")->GetSkeleton(), nullptr);
            EXPECT_EQ(Scene()->GetGlobalSettings()->GetTimeMode(), FbxTime::eFrames24);
            FbxAnimStack* stack = Scene()->GetSrcObject<FbxAnimStack>();
            ASSERT_NE(stack, nullptr);
            EXPECT_STREQ(stack->GetName(), "Walk");
            EXPECT_EQ(stack->GetLocalTimeSpan().GetStop().GetSecondDouble(), 2);
            FbxProperty& scaling = Node("Spine")->LclScaling;
            FbxAnimCurve* curve =
                scaling.GetCurve(stack->GetMember<FbxAnimLayer>(0), scaling.GetName(), "X", false);
            ASSERT_NE(curve, nullptr);
            ASSERT_EQ(curve->KeyGetCount(), 3);
            EXPECT_EQ(curve->KeyGetValue(2), 2);
            EXPECT_EQ(curve->KeyGetTime(2).GetSecondDouble(), 2);
            EXPECT_EQ(curve->KeyGetInterpolation(1), FbxAnimCurveDef::eInterpolationLinear);
        }
    }
}

// An import replaces the content of the scene, and with it what the interface worked on.
TEST_F(Files, AfterAnImportTheRootIsSelectedAndNoStackTakesKeys) {
    ASSERT_TRUE(ExportToFile(Path().c_str(), true, 13));
    ASSERT_TRUE(ImportFromFile(Path().c_str()));
    EXPECT_FALSE(SelectParentNode());
    EXPECT_EQ(LastError(), "Current node has no parent.");
    EXPECT_FALSE(AddScaleKeyToSelectedNode(0, 0.0, 1, 1, 1));
    EXPECT_EQ(LastError(), "Animation layer is null.");
    EXPECT_FALSE(SetCurrentAnimationStackStopFrame(1));
    EXPECT_EQ(LastError(), "There is no current animation stack.");
    int children = 0;
    ASSERT_TRUE(GetNumChildNodes(&children));
    EXPECT_EQ(children, 1);
}

TEST_F(Files, AFailedImportLeavesTheInterfaceUsable) {
    EXPECT_FALSE(ImportFromFile(Path("missing.fbx").c_str()));
    EXPECT_FALSE(LastError().empty());
    char name[8];
    ASSERT_TRUE(GetNameOfSelectedNode(name, sizeof name));
    EXPECT_STREQ(name, "Spine");

    ASSERT_TRUE(ExportToFile(Path().c_str(), true, 13));
    const auto size = std::filesystem::file_size(Path());
    for (const auto part : {size / 4, size / 2, size - 200}) {
        SCOPED_TRACE(part);
        const std::string cut = Path("cut.fbx");
        std::filesystem::copy_file(Path(), cut, std::filesystem::copy_options::overwrite_existing);
        std::filesystem::resize_file(cut, part);
        ImportFromFile(cut.c_str());
        ASSERT_TRUE(AddChildNode("Arm", true)) << LastError();
        ASSERT_TRUE(AddAnimationStack("Wave"));
        ASSERT_TRUE(AddScaleKeyToSelectedNode(0, 0.0, 1, 1, 1)) << LastError();
    }
}

TEST_F(Files, OnlyPlainFbxNamesTakeTheHostsChoice) {
    // By its extension alone the file gets the first writer, which is binary.
    ASSERT_TRUE(ExportToFile(Path("walk.Fbx").c_str(), false, 13)) << LastError();
    EXPECT_NE(FirstByte(Path("walk.Fbx")), ';');
    ASSERT_TRUE(ExportToFile(Path("walk.FBX").c_str(), false, 13)) << LastError();
    EXPECT_EQ(FirstByte(Path("walk.FBX")), ';');
    EXPECT_FALSE(ExportToFile((mFolder / "nowhere/walk.fbx").c_str(), true, 13));
    EXPECT_FALSE(LastError().empty());
    EXPECT_FALSE(std::filesystem::exists(mFolder / "nowhere"));
}

}  // namespace
