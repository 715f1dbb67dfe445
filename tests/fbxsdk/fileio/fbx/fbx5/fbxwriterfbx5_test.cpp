/*
 * Checks the FBX 5 writer as a whole, from creating a file to closing it. The fixture owns a
 * writer with its exporter, settings and status, and writes into a temporary folder. Text files
 * are read back as strings, while binary ones are opened again with FbxIO to look at their summary
 * and password. Further tests cover what the writer does to the scene meanwhile, what happens to
 * an older file when writing fails, and exporting into a container that somebody else has opened.
 */
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5.h"

#include <cctype>
#include <memory>
#include <sstream>
#include <string>

#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "tests/support/scenetest.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

class FbxWriterFbx5Test : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        mSettings = FbxIOSettings::Create(mManager, "IOSRoot");
        mExporter = FbxExporter::Create(mManager, "");
        mExporter->SetIOSettings(mSettings);
        mWriter = std::make_unique<FbxWriterFbx5>(*mManager, *mExporter, 0, mStatus);
    }
    void TearDown() override {
        // The writer was made with the manager and the exporter, so it goes before the base class
        // takes the scene down.
        mWriter.reset();
        SceneTest::TearDown();
    }

    std::string Path() const { return mFolder / "old.fbx"; }
    // Creates, writes and closes in this order and stops at the first step that fails. ASSERT_TRUE
    // leaves only this function, so a caller goes on after a failure.
    void Write(FbxWriterFbx5::EExportMode mode) {
        mWriter->SetExportMode(mode);
        ASSERT_TRUE(mWriter->FileCreate(Path().c_str()) && mWriter->Write(mScene) && mWriter->FileClose())
            << mStatus.GetErrorString();
    }
    std::string WriteText() {
        Write(FbxWriterFbx5::eASCII);
        return TempFolder::Read(Path());
    }
    // The names of the records at the top of a text, one behind the other.
    static std::string TopLevel(const std::string& text) {
        std::istringstream lines(text);
        std::string names;
        for (std::string line; std::getline(lines, line);) {
            // Nested records are indented and blocks end in a brace, so only lines that begin with
            // a letter are taken. The cast is needed because isalpha() is undefined for negative
            // values.
            if (!line.empty() && std::isalpha(static_cast<unsigned char>(line[0])))
                names += line.substr(0, line.find(':')) + " ";
        }
        return names;
    }

    TempFolder mFolder;
    FbxStatus mStatus;
    FbxIOSettings* mSettings = nullptr;
    FbxExporter* mExporter = nullptr;
    std::unique_ptr<FbxWriterFbx5> mWriter;
};

TEST_F(FbxWriterFbx5Test, PutsTheSectionsInTheirOrder) {
    FbxNode* hips = NewNode("Hips", mScene->GetRootNode());
    NewNode("Spine", hips);
    NewNode("Floor", mScene->GetRootNode());
    mScene->CreateCharacter("Hero");
    const std::string text = WriteText();
    EXPECT_EQ(
        TopLevel(text),
        "FBXHeaderExtension Media Model Model Model Takes GoboManager CHARACTER SceneGenericPersistence "
        "Constraints AmbientRenderSettings FogOptions RendererSetting Settings ");
    EXPECT_NE(text.find("Children: \"Model::Spine\""), std::string::npos) << text;
    // Each node stands before its children, and these before the next one.
    EXPECT_LT(text.find("Model: \"Model::Hips\""), text.find("Model: \"Model::Spine\""));
    EXPECT_LT(text.find("Model: \"Model::Spine\""), text.find("Model: \"Model::Floor\""));

    // Without these options the media, takes, gobos, characters, constraints and global settings
    // disappear. The models and the SceneGenericPersistence record stay.
    for (const char* option : {"Texture", "Animation", "Gobo", "Character", "Global_Settings"})
        mSettings->SetBoolProp(FbxString("Export|AdvOptGrp|Fbx|") + option, false);
    EXPECT_EQ(TopLevel(WriteText()), "FBXHeaderExtension Model Model Model SceneGenericPersistence ");
}

TEST_F(FbxWriterFbx5Test, GivesNodesNamesOfTheirOwnForTheFileOnly) {
    FbxNode* left = NewNode("Left", mScene->GetRootNode());
    FbxNode* right = NewNode("Right", mScene->GetRootNode());
    // Names need to be unique only below one parent in the scene, but records of this file refer
    // to each other by name.
    FbxNode* hands[] = {NewNode("Hand", left), NewNode("Hand", right)};
    FbxNode* bone = NewNode("Bone(1)", right);
    bone->SetNameSpace("rig");
    const std::string text = WriteText();
    // The first hand keeps its name, the second gets an ending, and so does the bone with brackets
    // in its name. The lists of children must use the same new names as the records, or the links
    // would break.
    for (const char* record : {"Children: \"Model::Hand\"", "Model: \"Model::Hand_ncl1_1\"",
                               "Children: \"Model::Hand_ncl1_1\", \"Model::Bone(1)_ncl1_0\""})
        EXPECT_NE(text.find(record), std::string::npos) << record;
    // The new names hold only while writing. Afterwards the scene has its own names and the
    // namespace back.
    EXPECT_STREQ(hands[1]->GetName(), "Hand");
    EXPECT_STREQ(bone->GetName(), "Bone(1)");
    EXPECT_EQ(bone->GetNameSpaceOnly(), "rig");
}

TEST_F(FbxWriterFbx5Test, TurnsPivotsIntoRotationsForTheOldestVersion) {
    FbxNode* knee = NewNode("Knee", mScene->GetRootNode());
    knee->SetRotationActive(true);
    knee->SetPreRotation(FbxNode::eSourcePivot, FbxVector4(0, 0, 90));
    knee->SetRotationPivot(FbxNode::eSourcePivot, FbxVector4(5, 0, 0));
    knee->LclRotation.Set(FbxDouble3(30, 0, 0));
    const FbxAMatrix before = knee->EvaluateGlobalTransform();
    WriteText();
    // For the default version the node stays as it was.
    EXPECT_EQ(knee->LclRotation.Get(), FbxDouble3(30, 0, 0));

    mWriter->SetFileExportVersion("FBX53_MB55");
    WriteText();
    // For the oldest version the node itself is changed and stays so after writing: the
    // pre-rotation is gone, but the node must still stand in the same place.
    EXPECT_EQ(knee->GetPreRotation(FbxNode::eSourcePivot)[2], 0.0);
    const FbxAMatrix after = knee->EvaluateGlobalTransform();
    // Runs through the matrix row by row: 13 is row 3, column 1.
    for (int i = 0; i < 16; ++i)
        EXPECT_NEAR(after.Get(i / 4, i % 4), before.Get(i / 4, i % 4), 1e-9);
}

TEST_F(FbxWriterFbx5Test, EndsBinaryFilesWithASummary) {
    NewNode("Spine", NewNode("Hips", mScene->GetRootNode()));
    mScene->CreateCharacter("Hero");
    mScene->CreateAnimStack("Walk");
    mScene->CreateAnimStack("Run");
    for (const char* name : {"Walk", "Run"}) {
        FbxTakeInfo take;
        take.mName = name;
        take.mDescription = "slow";
        // Only the first take is selected, so the second must be missing from the summary.
        take.mSelect = FbxString(name) == "Walk";
        mScene->SetTakeInfo(take);
    }
    Write(FbxWriterFbx5::eBINARY);

    FbxIO io(FbxIO::e32Bit, mStatus);
    ASSERT_TRUE(io.ProjectOpen(Path().c_str(), nullptr, false, false));
    ASSERT_TRUE(io.ProjectOpenExtensionSection(0));
    // Filled inside the blocks but checked behind them: a missing block leaves them empty and the
    // checks fail.
    int counts = 0;
    std::string takes;
    InBlock(io, "Summary", [&] {
        EXPECT_EQ(io.FieldReadI("Version"), 101);
        InBlock(io, "ContentCount",
                [&] { counts = 10 * io.FieldReadI("Model") + io.FieldReadI("Character"); });
        InBlock(io, "Takes", [&] {
            InRecords(io, "Take", [&] {
                takes += io.FieldReadS();
                InBlock(io, [&] { takes += io.FieldReadS("Comments"); });
            });
        });
    });
    // Two models and one character make 10 * 2 + 1.
    EXPECT_EQ(counts, 21);
    EXPECT_EQ(takes, "Walkslow");
}

TEST_F(FbxWriterFbx5Test, ProtectsFilesByAPassword) {
    NewNode("Hips", mScene->GetRootNode());
    mSettings->SetStringProp("Export|AdvOptGrp|Fbx|Password", "secret");
    for (const bool isEnabled : {true, false}) {
        // The password stays in the settings in both rounds. The switch alone decides whether the
        // file is protected.
        mSettings->SetBoolProp("Export|AdvOptGrp|Fbx|Password_Enable", isEnabled);
        Write(FbxWriterFbx5::eBINARY);
        FbxIO io(FbxIO::e32Bit, mStatus);
        ASSERT_TRUE(io.ProjectOpen(Path().c_str(), nullptr));
        EXPECT_EQ(io.IsPasswordProtected(), isEnabled);
        EXPECT_TRUE(!isEnabled || (!io.CheckPassword("guess") && io.CheckPassword("secret")));
    }
}

TEST_F(FbxWriterFbx5Test, LeavesAnOlderFileAloneWithoutAWholeNewOne) {
    EXPECT_FALSE(mWriter->FileClose());
    EXPECT_STREQ(mStatus.GetErrorString(), "File not opened");
    EXPECT_FALSE(mWriter->Write(mScene));
    EXPECT_STREQ(mStatus.GetErrorString(), "File not created");
    mStatus.Clear();

    // The older file must survive FileCreate() and a closing without content, so a new file may
    // take its place only after it has been written whole.
    mFolder.Write("old.fbx", "precious");
    ASSERT_TRUE(mWriter->FileCreate(Path().c_str()));
    EXPECT_FALSE(mWriter->Write(nullptr));
    EXPECT_STREQ(mStatus.GetErrorString(), "Invalid document handle");
    // A plain document is refused with a message of its own, as the writer needs a scene.
    EXPECT_FALSE(mWriter->Write(FbxDocument::Create(mManager, "")));
    EXPECT_STREQ(mStatus.GetErrorString(), "Document not supported");
    mWriter->FileClose();
    EXPECT_EQ(TempFolder::Read(Path()), "precious");
}

TEST_F(FbxWriterFbx5Test, HandsTheContainerOfAnotherWriterBack) {
    NewNode("Hips", mScene->GetRootNode());
    FbxStatus outer;
    FbxIO io(FbxIO::e32Bit, outer);
    ASSERT_TRUE(io.ProjectCreate(Path().c_str(), nullptr, false, false));
    io.SetIsBeforeVersion6(true);
    // Without a container there is nowhere to write, since the exporter was given no file.
    EXPECT_FALSE(mExporter->Export(mScene, nullptr));
    EXPECT_STREQ(mExporter->GetStatus().GetErrorString(), "File not created");
    WriteBlock(io, "PoseScene", [&] { EXPECT_TRUE(mExporter->Export(mScene, &io)); });
    EXPECT_FALSE(mWriter->IsFileOpen());
    // What goes wrong there shows on its side alone.
    outer.SetCode(FbxStatus::eUnknownError, "disk full");
    EXPECT_FALSE(mExporter->Export(mScene, &io));
    // The exporter reports the trouble in its own words and leaves the status of the container's
    // owner untouched.
    EXPECT_STREQ(mExporter->GetStatus().GetErrorString(), "Out of disk space");
    EXPECT_STREQ(outer.GetErrorString(), "disk full");
}

}  // namespace
}  // namespace fbxsdk
