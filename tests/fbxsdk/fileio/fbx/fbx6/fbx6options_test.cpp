// What surrounds the objects of an FBX 6 file: its summary, and takes in files of their own.
#include <filesystem>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxfile.h"
#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/fileio/fbx/fbx6/fbxreaderfbx6.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {
namespace {

// Runs a reader for FBX 6 directly, through an importer of its own, so that a test can ask for a
// file's summary without reading the scene. GetOptions opens, asks, copies the take names into
// mTakes and closes; each call replaces the names of the one before.
class Fbx6OptionsTest : public Fbx7FileTest {
protected:
    // Opens the file with `open` and asks for what it says before a read.
    template <class Open>
    bool GetOptions(bool parseFile, Open open) {
        FbxImporter* importer = FbxImporter::Create(mManager, "");
        importer->SetIOSettings(mSettings);
        FbxReaderFbx6 reader(*mManager, *importer, 0, importer->GetStatus());
        EXPECT_TRUE(open(reader)) << importer->GetStatus().GetErrorString();
        // False means that the summary was not found. With parseFile false the reader makes do
        // with a stored summary; with true it may look through the document for one.
        const bool isFound = reader.GetReadOptions(parseFile);
        mTakes.clear();
        for (const FbxTakeInfo* take : *reader.GetTakeInfo())
            mTakes.push_back(take->mName.Buffer());
        EXPECT_TRUE(reader.FileClose());
        return isFound;
    }

    std::vector<std::string> mTakes;
};

TEST_F(Fbx6OptionsTest, AppendASummaryOnlyToFilesOpenedForUpdate) {
    // The stored scene is kept without its signature, which has to come first for the bytes to be
    // a file.
    std::string bytes(kSignature);
    bytes += TempFolder::Read(TARNWELD_SOURCE_DIR "/fuzz/corpus/scenes/older-character-binary");
    const std::string path = mFolder.Write("character.fbx", bytes);
    const auto openPath = [&](FbxReaderFbx6& reader) { return reader.FileOpen(path.c_str()); };
    EXPECT_FALSE(GetOptions(false, openPath));
    EXPECT_TRUE(GetOptions(true, openPath));
    const std::vector<std::string> takes = mTakes;
    EXPECT_FALSE(takes.empty());
    // Looking through the document found the takes, but a file opened by its path must keep its
    // bytes as they were.
    EXPECT_EQ(TempFolder::Read(path), bytes);

    FbxFile file;
    ASSERT_TRUE(file.Open(path.c_str(), FbxFile::eWriteUpdate));
    file.Write(bytes.data(), bytes.size());
    // The reader takes over the file at its current position, so that goes back to the start after
    // the writing.
    file.Seek(0);
    EXPECT_TRUE(GetOptions(true, [&](FbxReaderFbx6& reader) { return reader.FileOpen(&file); }));
    // Closed before the size is read, so that what was appended has reached the disk.
    file.Close();
    EXPECT_GT(TempFolder::Read(path).size(), bytes.size());

    // The next reader need not look into the document, which is still there.
    mSettings->SetStringProp("Import|AdvOptGrp|FileFormat|Fbx|Current_Take_Name", "");
    // The setting was overwritten just above, so finding the first take in it below shows that
    // this call filled it from the summary.
    EXPECT_TRUE(GetOptions(false, openPath));
    EXPECT_EQ(mTakes, takes);
    EXPECT_EQ(mSettings->GetStringProp("Import|AdvOptGrp|FileFormat|Fbx|Current_Take_Name", ""),
              FbxString(takes[0].c_str()));
    // The appended summary must not get in the way of a full read of the same file.
    const Result result = Import(mScene, path);
    ASSERT_TRUE(result) << result;
    EXPECT_TRUE(mScene->GetRootNode()->FindChild("Hips"));
}

TEST_F(Fbx6OptionsTest, SayTheDefaultRenderResolution) {
    const std::string path = mFolder.Write(
        "file.fbx",
        "; FBX 6.1.0 project file\nFBXHeaderExtension: {\nFBXHeaderVersion: 1003\nFBXVersion: 6100\n"
        "CurrentCameraResolution: {\nCameraName: \"Side\"\nCameraResolutionMode: \"Fixed Resolution\"\n"
        "CameraResolutionW: 640\nCameraResolutionH: 480\n}\n}\n");
    FbxString camera, mode;
    double width = 0.0, height = 0.0;
    // The resolution is asked for inside the callback, after a successful opening and before
    // GetReadOptions. Whether takes are found does not matter here, so the result is dropped.
    GetOptions(true, [&](FbxReaderFbx6& reader) {
        return reader.FileOpen(path.c_str()) &&
               reader.GetDefaultRenderResolution(camera, mode, width, height);
    });
    EXPECT_EQ(camera, "Side");
    EXPECT_EQ(mode, "Fixed Resolution");
    // Compares the ratio, 640 / 480, and leaves the scale of the two numbers open.
    EXPECT_EQ(width / height, 640.0 / 480.0);
}

// Another file is opened only beside the document or below it; else the document's keys count.
TEST_F(Fbx6OptionsTest, TakesMayStandInTheirOwnFiles) {
    // The body of a take with one key at time 0, whose value tells where it came from: 7 is
    // written to the separate files, 3 into the document.
    const auto animation = [](int key) {
        return "LocalTime: 0,46186158000\nModel: \"Model::A\" { Version: 1.1\nChannel: \"Visibility\" { "
               "Default: 1\n"
               "KeyVer: 4005\nKeyCount: 1\nKey: 0," +
               std::to_string(key) + ",L\n} }\n";
    };
    const TempFolder elsewhere;
    const std::string take = MakeFbx7Text(6100, animation(7));
    mFolder.Write("Walk.tak", take);
    // The link lies beside the document but leads out of its folder, so a check of the name alone
    // would let it through.
    std::filesystem::create_symlink(elsewhere.Write("Outside.tak", take), mFolder / "Link.tak");
    for (const auto& [name, key] : {std::pair(std::string("Walk.tak"), 7),
                                    {"Missing.tak", 3},
                                    {elsewhere / "Outside.tak", 3},
                                    {"Link.tak", 3},
                                    {"text.fbx", 3}}) {
        const Result result = ImportText(mScene, 6100,
                                         "Objects: { Model: \"Model::A\", \"Null\" { Version: 232 } }\n"
                                         "Connections: { Connect: \"OO\", \"Model::A\", \"Model::Scene\" }\n"
                                         "Takes: { Current: \"Walk\"\nTake: \"Walk\" { FileName: \"" +
                                             name + "\"\n" + animation(3) + "} }\n");
        ASSERT_TRUE(result) << result;
        // One curve, not two: the keys of the separate file replace those of the document and are
        // not added to them.
        ASSERT_EQ(mScene->GetSrcObjectCount<FbxAnimCurve>(), 1) << name;
        EXPECT_EQ(mScene->GetSrcObject<FbxAnimCurve>(0)->KeyGetValue(0), key) << name;
    }
}

}  // namespace
}  // namespace fbxsdk
