/*
 * Tests what FbxReader does for its subclasses, through a scripted reader that notes in a
 * ReaderScript which path it was asked to open. A file object on disk is opened by its path, while
 * a file in memory is first written to a temporary copy that goes when the reader does. The other
 * tests cover helpers for repeated node names, the render resolution, the origin of a format and
 * missing plug-ins. The script belongs to the fixture, so it can still be read after a reader has
 * gone.
 */
#include "fbxsdk/fileio/fbxreader.h"

#include <filesystem>

#include "fbxsdk/fileio/container/fbxmemoryfile.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxusernotification.h"
#include "tests/fbxsdk/fileio/scriptedreader.h"
#include "tests/support/managertest.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

class FbxReaderTest : public ManagerTest {
protected:
    // The braces build the reader in place at the caller, without a copy or move.
    ScriptedReader NewReader(int pluginId = 0) { return {*mManager, pluginId, mStatus, mScript}; }

    FbxStatus mStatus;
    ReaderScript mScript;
};

TEST_F(FbxReaderTest, OpensAFileObjectWhereItLies) {
    const TempFolder folder;
    const std::string path = folder.Write("a.script", "bytes");
    ScriptedReader reader = NewReader();
    FbxFile file;
    ASSERT_TRUE(file.Open(path.c_str(), FbxFile::eRead));
    EXPECT_TRUE(reader.FileOpen(&file));
    EXPECT_EQ(mScript.mOpened, path);
    EXPECT_TRUE(file.IsOpen()) << "it stays its owner's";
    // The cast picks the overload for file objects, as a bare nullptr names no type.
    EXPECT_FALSE(reader.FileOpen(static_cast<FbxFile*>(nullptr)));
}

TEST_F(FbxReaderTest, OpensAFileInMemoryThroughACopyThatGoes) {
    const std::string bytes(100000, 'x');
    FbxReadOnlyMemoryFile file;
    ASSERT_TRUE(file.Open(static_cast<const void*>(bytes.data()), bytes.size()));
    // The copy has to hold the bytes from the very start, wherever the file's position stands.
    file.Seek(7);
    std::string first, second;
    {
        // The reader dies at the end of this block. It opens the file twice, so it has two copies
        // to answer for, and both must be gone afterwards.
        ScriptedReader reader = NewReader();
        ASSERT_TRUE(reader.FileOpen(&file));
        first = mScript.mOpened;
        EXPECT_NE(first.find("kfbxreader"), std::string::npos);
        EXPECT_EQ(TempFolder::Read(first), bytes);
        ASSERT_TRUE(reader.FileOpen(&file));
        second = mScript.mOpened;
        EXPECT_EQ(TempFolder::Read(second), bytes);
    }
    EXPECT_FALSE(std::filesystem::exists(first));
    EXPECT_FALSE(std::filesystem::exists(second));
}

TEST_F(FbxReaderTest, ListsNamesThatSeveralNodesHave) {
    FbxNode* root = FbxNode::Create(mManager, "Root");
    for (const char* name : {"Arm", "Leg", "Arm", "Hand", "Leg", "Arm"})
        root->AddChild(FbxNode::Create(mManager, name));
    ScriptedReader reader = NewReader();
    FbxString message("Names:");
    // The first child has nothing below it, so no name repeats and the message stays untouched.
    EXPECT_TRUE(reader.CheckDuplicateNodeNames(root->GetChild(0), message));
    EXPECT_STREQ(message, "Names:");
    // Arm comes three times and Leg twice, yet each gets one line; Hand comes once and gets none.
    // Text already in the message is kept.
    EXPECT_FALSE(reader.CheckDuplicateNodeNames(root, message));
    EXPECT_STREQ(message, "Names:\n    Arm\n    Leg");
}

TEST_F(FbxReaderTest, KeepsTheFirstRenderResolution) {
    ScriptedReader reader = NewReader();
    FbxString camera, mode;
    double width = 0, height = 0;
    EXPECT_FALSE(reader.GetDefaultRenderResolution(camera, mode, width, height));
    reader.SetDefaultRenderResolution("Front", "VGA", 640, 480);
    reader.SetDefaultRenderResolution("Back", "HD", 1280, 720);
    ASSERT_TRUE(reader.GetDefaultRenderResolution(camera, mode, width, height));
    EXPECT_STREQ(camera, "Front");
    EXPECT_STREQ(mode, "VGA");
    // One comparison covers both numbers: 640 * 1000 + 480 = 640480, where the second call's
    // values would give 1280720.
    EXPECT_EQ(width * 1000 + height, 640480);
}

TEST_F(FbxReaderTest, KnowsWhetherTheLibraryBroughtItsFormat) {
    EXPECT_TRUE(NewReader(0).IsGenuine());
    EXPECT_FALSE(NewReader(ScriptedReader::Register(*mManager, mScript)).IsGenuine());
    EXPECT_FALSE(NewReader(-1).IsGenuine());
}

TEST_F(FbxReaderTest, NotesAMissingPlugin) {
    ScriptedReader reader = NewReader();
    // With no notification set, the call has to get by without one. The single entry counted below
    // comes from the second call.
    reader.PluginsRead("Cloth", "2.1");
    auto* notification = new FbxUserNotification;
    mManager->SetUserNotification(notification);
    reader.PluginsRead("Cloth", "2.1");
    ASSERT_EQ(notification->GetEntries().size(), 1u);
    const FbxUserNotification::Entry& entry = notification->GetEntries().front();
    EXPECT_EQ(entry.mId, 7);
    EXPECT_EQ(entry.mClass, 2);
    EXPECT_STREQ(entry.mTitle, "Missing FBX Plug-in Extension");
    ASSERT_EQ(entry.mDetails.size(), 1u);
    EXPECT_STREQ(
        entry.mDetails[0],
        "The FBX plug-in cannot locate FBX plug-in extension Cloth version 2.1 that is associated with "
        "this file. The import process will continue without it, which may cause unexpected results.");
}

}  // namespace
}  // namespace fbxsdk
