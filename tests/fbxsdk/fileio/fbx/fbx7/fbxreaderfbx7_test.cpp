// Opening files, and what the reader tells before it reads them into a document.
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7.h"

#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/fileio/container/fbxiofileheaderinfo.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/fileio/fbxprogress.h"
#include "fbxsdk/fileio/fbxstatistics.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"

namespace fbxsdk {
namespace {

// Drives the reader directly, without a whole import, to see what it reports at each stage. Open()
// writes a text to a file and opens it; flags given there decide whether statistics or global
// settings are gathered at once. GetReadOptions(true) then fetches the scene information, the
// takes and the options, and Read() fills a scene. The reader leaves part of its results in the
// importer's settings, header and status, so tests look there too. One reader serves several files
// in a row, and nothing of an earlier file may show through.
class FbxReaderFbx7Test : public ManagerTest {
protected:
    void SetUp() override {
        ManagerTest::SetUp();
        mImporter = FbxImporter::Create(mManager, "");
        mImporter->SetIOSettings(FbxIOSettings::Create(mManager, ""));
        // The importer has its settings by now, and the reader is given the importer's own status,
        // which is why errors can be read from the importer later.
        mReader = std::make_unique<FbxReaderFbx7>(*mManager, *mImporter, 0, mImporter->GetStatus());
    }
    void TearDown() override {
        // The reader was built on the manager and the importer, so it goes first, while both still
        // exist.
        mReader.reset();
        ManagerTest::TearDown();
    }

    bool Open(const std::string& text, int flags = 0) {
        // Each call overwrites the same file and opens it with the same reader, whether or not
        // that was closed before. The flags are an int so that 0 can stand for none.
        return mReader->FileOpen(mFolder.Write("file.fbx", text).c_str(),
                                 static_cast<FbxReader::EFileOpenSpecialFlags>(flags));
    }
    FbxString Option(const char* name) {
        // The "?" comes back when the option doesn't exist, which tells a missing option from an
        // empty one.
        return mImporter->GetIOSettings()->GetStringProp(FbxString("Import|AdvOptGrp|FileFormat|Fbx|") + name,
                                                         "?");
    }

    TempFolder mFolder;
    FbxImporter* mImporter = nullptr;
    std::unique_ptr<FbxReaderFbx7> mReader;
};

TEST_F(FbxReaderFbx7Test, OpensNarrowAndWideFilesAndClosesOnce) {
    // The four files are opened one after another without closing, so opening must let go of the
    // file before.
    for (const int version : {7100, 7400, 7500, 7700}) {
        ASSERT_TRUE(Open(MakeFbx7Text(version, ""))) << version;
        int major, minor, revision;
        mReader->GetVersion(major, minor, revision);
        // Version 7400, for example, comes back as 7, 4 and 0, and 7 * 1000 + 4 * 100 + 0 restores
        // it.
        EXPECT_EQ(major * 1000 + minor * 100 + revision, version);
        EXPECT_EQ(mReader->GetImportMode(), 0);
    }
    EXPECT_TRUE(mReader->FileClose());
    // Closing a second time is reported as an error and leaves its text in the importer's status.
    EXPECT_FALSE(mReader->FileClose());
    EXPECT_STREQ(mImporter->GetStatus().GetErrorString(), "File not opened");
    EXPECT_FALSE(mReader->GetReadOptions(true));
    EXPECT_FALSE(mReader->FileOpen((mFolder / "missing.fbx").c_str()));
}

TEST_F(FbxReaderFbx7Test, ReadsAgainAfterACancelledRead) {
    ASSERT_TRUE(Open(MakeFbx7Text(7700,
                                  "Definitions: {\n\tObjectType: \"Model\" {\n\t}\n}\nObjects: {\n"
                                  "\tModel: 1, \"Model::A\", \"Null\" {\n\t}\n"
                                  "\tModel: 2, \"Model::B\", \"Null\" {\n\t}\n}\n")));
    FbxScene* scene = NewScene();
    FbxProgress progress;
    // Cancelled before the read starts. The reader notices after the first object, so the scene
    // has its root node and A.
    progress.Cancel();
    mReader->SetProgressHandler(&progress);
    EXPECT_FALSE(mReader->Read(scene));
    EXPECT_EQ(scene->GetNodeCount(), 2) << "the scene keeps what was read";
    // Without the reset the second read would find the progress still cancelled. The file stays
    // open in between.
    progress.Reset();
    progress.SetTotal(2.0f);
    EXPECT_TRUE(mReader->Read(scene));
    // The root node, A and B. The A of the cancelled read isn't there twice, which would make
    // four.
    EXPECT_EQ(scene->GetNodeCount(), 3);
    FbxString last;
    EXPECT_EQ(progress.GetProgress(&last), 100.0f);
    EXPECT_STREQ(last, "B");
}

TEST_F(FbxReaderFbx7Test, CountsTheObjectsWhenAsked) {
    // There are no objects in the file, so the 3 can come from nowhere but the Count in its
    // definitions.
    const std::string text =
        MakeFbx7Text(7700, "Definitions: {\n\tObjectType: \"Model\" {\n\t\tCount: 3\n\t}\n}\n");
    ASSERT_TRUE(Open(text));
    FbxStatistics statistics;
    // Opened without the flag, the reader has no statistics to give.
    EXPECT_FALSE(mReader->GetStatistics(&statistics));
    // Opened twice so that counts left from the first time would show as a second item or as 6
    // instead of 3.
    for (int i = 0; i < 2; ++i)
        ASSERT_TRUE(Open(text, FbxReader::eParseForStatistics));
    ASSERT_TRUE(mReader->GetStatistics(&statistics));
    EXPECT_EQ(statistics.GetNbItems(), 1);
    FbxString name;
    int count = 0;
    ASSERT_TRUE(statistics.GetItemPair(0, name, count));
    EXPECT_STREQ(name, "Model");
    EXPECT_EQ(count, 3);
}

TEST_F(FbxReaderFbx7Test, TellsWhatTheHeaderSays) {
    std::string text = MakeFbx7Text(7700, "");
    // The records go in right before the version, which puts them inside the header section; the
    // tab is part of the text searched for.
    text.insert(text.find("\tFBXVersion"),
                "\tCurrentCameraResolution: {\n\t\tCameraName: \"Top\"\n\t\tCameraResolutionW: 640\n\t}\n"
                "\tCreator: \"Someone\"\n\tSceneInfo: {\n\t\tType: \"UserData\"\n"
                "\t\tThumbnail: {\n\t\t\tSize: 64\n\t\t}\n"
                "\t\tMetaData: {\n\t\t\tAuthor: \"Somebody\"\n\t\t}\n\t}\n");
    ASSERT_TRUE(Open(text));
    // Opening alone fills the header information in the importer.
    const FbxIOFileHeaderInfo* header = mImporter->GetFileHeaderInfo();
    EXPECT_EQ(header->mFileVersion, 7700);
    EXPECT_STREQ(header->mCreator, "Someone");
    EXPECT_STREQ(header->mDefaultRenderResolution.mCameraName, "Top");
    EXPECT_EQ(header->mDefaultRenderResolution.mResolutionW, 640.0);
    // The scene information lies in the same header but isn't there until the read options are
    // asked for.
    EXPECT_FALSE(mReader->GetSceneInfo());
    ASSERT_TRUE(mReader->GetReadOptions(true));
    ASSERT_TRUE(mReader->GetSceneInfo());
    EXPECT_STREQ(mReader->GetSceneInfo()->mAuthor, "Somebody");
    EXPECT_TRUE(mReader->GetSceneInfo()->GetSceneThumbnail());
}

TEST_F(FbxReaderFbx7Test, ReadsTheSettingsOfTheSceneWhenAsked) {
    const std::string settings =
        "GlobalSettings: {\n\tProperties70: {\n\t\tP: \"TimeMode\", \"enum\", \"\", \"\",11\n\t}\n}\n";
    FbxTime::EMode mode;
    ASSERT_TRUE(Open(MakeFbx7Text(7400, settings)));
    // Without the flag the settings aren't looked at while opening, and mode stays unset.
    EXPECT_FALSE(mReader->GetFrameRate(mode));
    ASSERT_TRUE(Open(MakeFbx7Text(7400, settings), FbxReader::eParseForGlobalSettings));
    EXPECT_TRUE(mReader->GetFrameRate(mode));
    EXPECT_EQ(mode, FbxTime::eFrames24);
    // The oldest files of this layout keep them among the objects.
    ASSERT_TRUE(
        Open(MakeFbx7Text(7000, "Objects: {\n" + settings + "}\n"), FbxReader::eParseForGlobalSettings));
    EXPECT_TRUE(mReader->GetFrameRate(mode));
}

TEST_F(FbxReaderFbx7Test, ListsTheTakes) {
    // The last brace closes the "Takes" section, which each use opens itself to put its own
    // "Current" record first.
    const std::string takes =
        "\tTake: \"A\" {\n\t\tLocalTime: 0,46186158000\n\t\tComments: \"first\"\n\t}\n\tTake: \"B\" "
        "{\n\t}\n}\n";
    ASSERT_TRUE(Open(MakeFbx7Text(7700, "Takes: {\n\tCurrent: \"B\"\n" + takes)));
    // The takes haven't been parsed yet, and false doesn't allow parsing them now, so there is
    // nothing to return.
    EXPECT_FALSE(mReader->GetReadOptions(false));
    ASSERT_TRUE(mReader->GetReadOptions(true));
    const FbxArray<FbxTakeInfo*>& infos = *mReader->GetTakeInfo();
    ASSERT_EQ(infos.GetCount(), 2);
    EXPECT_STREQ(infos[0]->mName, "A");
    EXPECT_STREQ(infos[0]->mImportName, "A");
    EXPECT_STREQ(infos[0]->mDescription, "first");
    // 46186158000 time units are one second.
    EXPECT_EQ(infos[0]->mLocalTimeSpan.GetStop().GetSecondDouble(), 1.0);
    EXPECT_STREQ(Option("Current_Take_Name"), "B");

    // No take is called "Gone", so the first one, A, becomes the current take.
    ASSERT_TRUE(Open(MakeFbx7Text(7700, "Takes: {\n\tCurrent: \"Gone\"\n" + takes)));
    ASSERT_TRUE(mReader->GetReadOptions(true));
    EXPECT_EQ(mReader->GetTakeInfo()->GetCount(), 2);
    EXPECT_STREQ(Option("Current_Take_Name"), "A");
    ASSERT_TRUE(Open(MakeFbx7Text(7700, "")));
    ASSERT_TRUE(mReader->GetReadOptions(true));
    EXPECT_EQ(mReader->GetTakeInfo()->GetCount(), 0);
    // Empty, not the "A" that the file before left in the same settings: a file without takes has
    // to clear the option.
    EXPECT_STREQ(Option("Current_Take_Name"), "");
}

// A take may lie in a file of its own beside the document; a name that leads elsewhere isn't followed.
TEST_F(FbxReaderFbx7Test, ReadsTakeFilesOnlyInTheFolderOfTheDocument) {
    const TempFolder elsewhere;
    // The description in the take file differs from the one in the document, so the result shows
    // which of them was read.
    const std::string take = MakeFbx7Text(6100, "Comments: \"from the take file\"\n");
    mFolder.Write("A.tak", take);
    // The link itself lies beside the document, but its target doesn't. Comparing the folder in
    // the written name wouldn't be enough to notice.
    std::filesystem::create_symlink(elsewhere.Write("Outside.tak", take), mFolder / "Link.tak");
    // Only the first name leads to a file in the document's folder. The others are a missing file,
    // a full path, a way up through the parent folder, the link, and the folder itself. In those
    // cases the read still succeeds and keeps the document's own description.
    struct {
        std::string mFileName;
        const char* mDescription;
    } const cases[] = {{"A.tak", "from the take file"},
                       {"Missing.tak", "from the document"},
                       {elsewhere / "Outside.tak", "from the document"},
                       {"../" + std::filesystem::path(elsewhere.Path()).filename().string() + "/Outside.tak",
                        "from the document"},
                       {"Link.tak", "from the document"},
                       {".", "from the document"}};
    for (const auto& [fileName, description] : cases) {
        ASSERT_TRUE(Open(MakeFbx7Text(7400, "Takes: {\n\tTake: \"A\" {\n\t\tFileName: \"" + fileName +
                                                "\"\n\t\tComments: \"from the document\"\n\t}\n}\n")));
        ASSERT_TRUE(mReader->GetReadOptions(true));
        EXPECT_STREQ((*mReader->GetTakeInfo())[0]->mDescription, description) << fileName;
    }
}

TEST_F(FbxReaderFbx7Test, KnowsItsOwnTemplatesByTheirLastName) {
    for (const auto& [name, isTemplate] :
         {std::pair("Model::~fbxexport~", true), std::pair("Model::~fbxexport~2", false)}) {
        // The settings outlast each opening, so the option is set back; otherwise the true of the
        // first name could pass for a result of the second.
        mImporter->GetIOSettings()->SetBoolProp("Import|AdvOptGrp|FileFormat|Fbx|Template", false);
        // The name has to end with the closing "~": one more character, as in "~fbxexport~2",
        // makes it an ordinary model.
        ASSERT_TRUE(Open(MakeFbx7Text(7700, std::string("Model: \"") + name + "\" {\n}\n")));
        ASSERT_TRUE(mReader->GetReadOptions(true));
        EXPECT_EQ(mImporter->GetIOSettings()->GetBoolProp("Import|AdvOptGrp|FileFormat|Fbx|Template", false),
                  isTemplate)
            << name;
    }
}

}  // namespace
}  // namespace fbxsdk
