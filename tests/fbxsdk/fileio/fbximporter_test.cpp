/*
 * Exercises FbxImporter from opening a source to the finished import. The sources are FBX files
 * that the fixture exports itself, hand-written text files, file objects in memory, a caller's
 * stream, and a scripted reader whose answers come from a ReaderScript. A test typically calls
 * Initialize, which settles on a reader, then Import, which fills mScene, and looks at the
 * importer's status in between. The importer carries state from call to call, so many tests use
 * one object repeatedly to see what is kept and what is replaced. Later tests run Import on a
 * second thread and poll it, or follow which FbxIOSettings object is used and who owns it.
 */
#include "fbxsdk/fileio/fbximporter.h"

#include <sys/stat.h>

#include <chrono>
#include <cstdlib>
#include <new>
#include <thread>
#include <utility>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/container/fbxmemoryfile.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/fbxsdk/fileio/scriptedreader.h"
#include "tests/support/memorystream.h"

namespace fbxsdk {
namespace {

class FbxImporterTest : public Fbx7FileTest {
protected:
    void SetUp() override {
        // The base class goes first, because Create needs mManager.
        Fbx7FileTest::SetUp();
        mImporter = FbxImporter::Create(mManager, "");
    }

    // A file with a node and an animation, whose records have narrow or wide headers.
    std::string WriteScene(const char* version = "FBX202000") {
        FbxScene* scene = NewScene();
        scene->GetRootNode()->AddChild(FbxNode::Create(scene, "Hips"));
        scene->CreateAnimStack("Walk");
        scene->GetDocumentInfo()->mTitle = "Rig";
        FbxThumbnail* picture = FbxThumbnail::Create(mManager, "");
        picture->SetSize(FbxThumbnail::e64x64);
        scene->GetDocumentInfo()->SetSceneThumbnail(picture);
        // Each call writes to the same path, so a later scene replaces an earlier one.
        // SaysWhyItCannotOpen depends on the fixed name to make a missing file appear.
        const std::string path = mFolder / "scene.fbx";
        const Result result = Export(scene, path, kBinaryFbx, version);
        // A fatal ASSERT can't be used here, as it needs a function that returns void.
        EXPECT_TRUE(result) << result;
        // With the source scene gone, a node that a test finds in mScene can only have come from
        // the file.
        scene->Destroy();
        return path;
    }
    void ExpectStatus(FbxStatus::EStatusCode code, const char* message) {
        EXPECT_EQ(mImporter->GetStatus().GetCode(), code);
        EXPECT_STREQ(mImporter->GetStatus().GetErrorString(), message);
    }
    // Works only for sources that contain the node Hips, as those of WriteScene do.
    void ExpectImports() {
        EXPECT_TRUE(mImporter->Import(mScene)) << mImporter->GetStatus().GetErrorString();
        EXPECT_TRUE(mScene->FindNodeByName("Hips"));
    }

    FbxImporter* mImporter = nullptr;
};

TEST_F(FbxImporterTest, ChoosesTheReaderByTheExtension) {
    // The same bytes are stored under several names, so that only the name can make a difference.
    const std::string bytes = TempFolder::Read(WriteScene());
    for (const char* name : {"plain", "loud.FBX", "odd.txt"}) {
        ASSERT_TRUE(mImporter->Initialize(mFolder.Write(name, bytes).c_str())) << name;
        EXPECT_TRUE(mImporter->IsFBX());
        // A missing or unknown extension still opens as FBX by content, but only the FBX extension
        // counts as native, in whatever case it is written.
        EXPECT_EQ(mImporter->IsNativeExtension(), std::string(name) == "loud.FBX");
    }
    // Its own reader gets the file, though it could be read as FBX.
    EXPECT_FALSE(mImporter->Initialize(mFolder.Write("other.obj", bytes).c_str()));
    // The failed call still records the format that it settled on.
    EXPECT_EQ(mImporter->GetFileFormat(), 2);
    ExpectStatus(FbxStatus::eUnknownError, "Unexpected file type");
}

// Looking for the right width of the headers leaves no failure behind.
TEST_F(FbxImporterTest, KnowsWhatTheHeaderSays) {
    for (const char* version : {"FBX201400", "FBX202000"}) {
        SCOPED_TRACE(version);
        // With -1 the importer has to find the reader itself.
        ASSERT_TRUE(mImporter->Initialize(WriteScene(version).c_str(), -1, mSettings));
        ExpectStatus(FbxStatus::eOk, "");
        int major = 0, minor = 0, revision = 0;
        mImporter->GetFileVersion(major, minor, revision);
        EXPECT_EQ(major, 7);
        // The two versions are stored as 7400 and 7700, hence the minor numbers 4 and 7.
        EXPECT_EQ(minor, std::string(version) == "FBX201400" ? 4 : 7);
        FbxStatistics statistics;
        EXPECT_TRUE(mImporter->GetStatistics(&statistics));
        EXPECT_GT(statistics.GetNbItems(), 0);
        EXPECT_FALSE(mImporter->GetStatistics(nullptr));
        FbxAxisSystem axes;
        EXPECT_FALSE(mImporter->GetAxisInfo(&axes, nullptr));
        ExpectImports();
        ExpectStatus(FbxStatus::eOk, "");
    }
}

TEST_F(FbxImporterTest, SaysWhyItCannotOpen) {
    // The casts choose the overload, since a bare nullptr would fit more than one.
    for (const bool opens :
         {mImporter->Initialize(""), mImporter->Initialize(static_cast<const char*>(nullptr)),
          mImporter->Initialize(static_cast<FbxFile*>(nullptr)),
          mImporter->Initialize(static_cast<FbxStream*>(nullptr))}) {
        EXPECT_FALSE(opens);
        ExpectStatus(FbxStatus::eUnknownError, "Uninitialized filename");
    }
    const std::string path = mFolder / "scene.fbx";
    // The name is kept although nothing can be opened yet. That lets the Import further down
    // succeed without another Initialize, once WriteScene has made the file.
    EXPECT_FALSE(mImporter->Initialize(path.c_str()));
    ExpectStatus(FbxStatus::eUnknownError, "Unexpected file type");
    EXPECT_FALSE(mImporter->Import(mScene));
    EXPECT_EQ(mImporter->GetAnimStackCount(), 0);
    // Importing opens the file when it is there at last.
    WriteScene();
    ExpectImports();
    ExpectStatus(FbxStatus::eOk, "");
}

TEST_F(FbxImporterTest, RefusesNewerFilesAndNamesAncientOnesAlike) {
    ReaderScript script;
    const int fbxId = ScriptedReader::Register(*mManager, script, true);
    script.mMajor = 8;
    EXPECT_FALSE(mImporter->Initialize("new.script", fbxId));
    ExpectStatus(FbxStatus::eUnsupportedFileVersion, "FBX File version 8 is not supported in this product");
    script.mMajor = 3;
    EXPECT_TRUE(mImporter->Initialize("old.script", fbxId));
    int major = 0, minor = 9, revision = 9;
    mImporter->GetFileVersion(major, minor, revision);
    // The three parts are checked as one number: 5, 0 and 0 give 500. Minor and revision start at
    // 9, so a call that left them alone would give 599.
    EXPECT_EQ(major * 100 + minor * 10 + revision, 500);
    script.mOpens = false;
    EXPECT_FALSE(mImporter->Initialize("old.script", fbxId));
    ExpectStatus(FbxStatus::eInvalidFile, "Not in the mood");
    // A failed open also drops the version found by the one before it, so major goes from 5 back
    // to 0.
    mImporter->GetFileVersion(major, minor, revision);
    EXPECT_EQ(major, 0);
}

// Counts destructor runs outside the objects, because it is read when they no longer exist.
int gEndedFiles = 0;
class NotedFile : public FbxReadOnlyMemoryFile {
public:
    // Only a pointer and a size are handed on here. Both strings passed in are locals of the test
    // and live until its end.
    explicit NotedFile(const std::string& bytes) {
        Open(static_cast<const void*>(bytes.data()), bytes.size());
    }
    ~NotedFile() override { ++gEndedFiles; }
};

TEST_F(FbxImporterTest, OwnsTheFileObjectItReads) {
    const std::string bytes = TempFolder::Read(WriteScene("FBX201400"));
    gEndedFiles = 0;
    auto* file = new NotedFile(bytes);
    ASSERT_TRUE(mImporter->Initialize(file, 7));
    // The 7 passed along doesn't end up as the format; the content leads to 0, the native FBX
    // reader.
    EXPECT_EQ(mImporter->GetFileFormat(), 0);
    ExpectImports();
    // The importer is given the very object that it already owns. Releasing the old file before
    // taking the new one would leave it with a dead pointer, which is why the count must still be
    // 0 afterwards.
    ASSERT_TRUE(mImporter->Initialize(mImporter->GetFile())) << "the same file again";
    EXPECT_EQ(mImporter->GetFile(), file);
    EXPECT_EQ(gEndedFiles, 0);
    ExpectImports();
    const std::string none = "no scene";
    EXPECT_FALSE(mImporter->Initialize(new NotedFile(none)));
    ExpectStatus(FbxStatus::eUnknownError, "Unexpected file type");
    // One is the first file, which was replaced, and the other is the refused one: ownership
    // passes to the importer even when Initialize fails.
    EXPECT_EQ(gEndedFiles, 2);
    mImporter->Destroy();
    // Neither file is released a second time.
    EXPECT_EQ(gEndedFiles, 2);
}

TEST_F(FbxImporterTest, ReadsACallersStream) {
    ReaderScript script;
    const int scriptId = ScriptedReader::Register(*mManager, script);
    for (const char* version : {"FBX201400", "FBX202000"}) {
        // The stream is a local variable, so its lifetime stays with the caller, unlike that of
        // the file objects above.
        MemoryStream stream(TempFolder::Read(WriteScene(version)));
        int data = 0;
        ASSERT_TRUE(mImporter->Initialize(&stream, &data)) << mImporter->GetStatus().GetErrorString();
        EXPECT_EQ(mImporter->GetStream(), &stream);
        EXPECT_EQ(stream.mStreamData, &data);
        ExpectImports();
        // The stream now names the scripted reader, which can't read from streams. The refusal
        // must also leave the stream closed.
        stream.mReaderId = scriptId;
        EXPECT_FALSE(mImporter->Initialize(&stream));
        EXPECT_EQ(stream.GetState(), FbxStream::eClosed);
        ExpectStatus(FbxStatus::eUnknownError, "Reader doesn't support streams");
    }
}

TEST_F(FbxImporterTest, AsksForTheOptionsOnce) {
    ReaderScript script;
    const int id = ScriptedReader::Register(*mManager, script);
    FbxTakeInfo walk;
    walk.mName = "Walk";
    script.mTakeInfos.Add(&walk);
    script.mSceneInfo = FbxDocumentInfo::Create(mManager, "");
    script.mSceneInfo->mTitle = "Rig";
    // The reader lists only the take Walk. The active name still comes out as Run, so it is taken
    // from the settings and not checked against the list.
    mSettings->SetStringProp("Import|AdvOptGrp|FileFormat|Fbx|Current_Take_Name", "Run");
    ASSERT_TRUE(mImporter->Initialize("a.script", id, mSettings));
    EXPECT_EQ(mImporter->GetAnimStackCount(), 1);
    EXPECT_EQ(mImporter->GetTakeInfo(-1), nullptr);
    EXPECT_EQ(mImporter->GetTakeInfo(1), nullptr);
    ASSERT_TRUE(mImporter->GetTakeInfo(0));
    EXPECT_NE(mImporter->GetTakeInfo(0), &walk) << "a copy, which outlives the reader's";
    EXPECT_STREQ(mImporter->GetTakeInfo(0)->mName, "Walk");
    EXPECT_STREQ(mImporter->GetActiveAnimStackName(), "Run");
    ASSERT_TRUE(mImporter->GetSceneInfo());
    EXPECT_STREQ(mImporter->GetSceneInfo()->mTitle, "Rig");
    // All the getters above are served by a single request to the reader.
    EXPECT_EQ(script.mOptionCalls, 1);

    ASSERT_TRUE(mImporter->Initialize("b.script", id, mSettings));
    // Changing the flag after Initialize is early enough, because opening doesn't ask for the
    // options; the first getter does. The count of 0 also shows that the answer for the first file
    // was not kept.
    script.mHasOptions = false;
    EXPECT_EQ(mImporter->GetAnimStackCount(), 0);
    ExpectStatus(FbxStatus::eUnknownError, "Unknown error");
    EXPECT_STREQ(mImporter->GetActiveAnimStackName(), "");
    EXPECT_EQ(mImporter->GetSceneInfo(), nullptr);
    // Cleared so that the next check can tell that a request which may not parse the file fails
    // without setting a status.
    mImporter->GetStatus().Clear();
    EXPECT_FALSE(mImporter->GetImportOptions(FbxImporter::eDoNotParseFile));
    ExpectStatus(FbxStatus::eOk, "");
}

TEST_F(FbxImporterTest, LeavesTheChoiceOfTakesToTheCaller) {
    ReaderScript script;
    const int id = ScriptedReader::Register(*mManager, script, true);
    FbxTakeInfo walk, run;
    script.mTakeInfos.Add(&walk);
    script.mTakeInfos.Add(&run);
    // The lambda looks at the reader's own records, while the test changes the importer's copies.
    // The read therefore succeeds only if Import carries the changes back to the reader
    // beforehand.
    script.mRead = [&](FbxDocument*) { return !walk.mSelect && run.mImportOffset == FbxTime(5); };
    ASSERT_TRUE(mImporter->Initialize("a.script", id, mSettings));
    FbxTakeInfo* chosen = mImporter->GetTakeInfo(0);
    ASSERT_TRUE(chosen);
    chosen->mSelect = false;
    mImporter->GetTakeInfo(1)->mImportOffset = FbxTime(5);
    EXPECT_TRUE(mImporter->Import(mScene));
    // Importing keeps the same copy, so a pointer that the caller got earlier stays usable.
    EXPECT_EQ(mImporter->GetTakeInfo(0), chosen);
}

TEST_F(FbxImporterTest, ListsTheStacksOfAFile) {
    ASSERT_TRUE(mImporter->Initialize(WriteScene().c_str(), -1, mSettings));
    ASSERT_EQ(mImporter->GetAnimStackCount(), 1);
    EXPECT_STREQ(mImporter->GetTakeInfo(0)->mName, "Walk");
    ASSERT_TRUE(mImporter->GetSceneInfo());
    EXPECT_STREQ(mImporter->GetSceneInfo()->mTitle, "Rig");
    // The options have already been read from this file, and that must not keep the import from
    // finding everything.
    ExpectImports();
}

TEST_F(FbxImporterTest, TellsTheDocumentWhereItCameFrom) {
    ReaderScript script;
    const int id = ScriptedReader::Register(*mManager, script, true);
    script.mSceneInfo = FbxDocumentInfo::Create(mManager, "");
    script.mSceneInfo->mTitle = "Rig";
    script.mSceneInfo->DocumentEmbeddedUrl.Set("theirs");
    FbxDocumentInfo* info = mScene->GetDocumentInfo();
    // The test goes on using this pointer after both imports, so it also relies on the scene
    // keeping its info object while the title is filled in.
    if (!info) mScene->SetDocumentInfo(info = FbxDocumentInfo::Create(mManager, ""));
    info->DocumentEmbeddedUrl.Set("ours");
    ASSERT_TRUE(mImporter->Initialize("some//folder/../a.script", id));
    EXPECT_TRUE(mImporter->Import(mScene));
    EXPECT_STREQ(info->mTitle, "Rig");
    EXPECT_STREQ(info->DocumentEmbeddedUrl.Get(), "ours");
    // The path is tidied before it is stored: the double slash becomes one, and "folder/.."
    // cancels out.
    EXPECT_STREQ(info->SrcDocumentUrl.Get(), "some/a.script");

    // Also when nothing could be read, and the reader's options are no condition.
    script.mHasOptions = false;
    script.mRead = [](FbxDocument*) { return false; };
    ASSERT_TRUE(mImporter->Initialize("b.script", id));
    EXPECT_FALSE(mImporter->Import(mScene));
    EXPECT_STREQ(info->SrcDocumentUrl.Get(), "b.script");
    EXPECT_FALSE(mImporter->Import(nullptr));
}

TEST_F(FbxImporterTest, CanTryAgainAfterAFailure) {
    mSettings->SetBoolProp("Export|AdvOptGrp|Fbx|Password_Enable", true);
    mSettings->SetStringProp("Export|AdvOptGrp|Fbx|Password", "sesame");
    // Opening succeeds without the password; only Import asks for it. The passwords for writing
    // and reading are separate options, and just the first is set so far.
    ASSERT_TRUE(mImporter->Initialize(WriteScene().c_str(), -1, mSettings));
    EXPECT_FALSE(mImporter->Import(mScene));
    ExpectStatus(FbxStatus::eInvalidPassword, "Wrong password");
    mSettings->SetStringProp("Import|AdvOptGrp|FileFormat|Fbx|Password", "sesame");
    // No new Initialize is needed: the importer reads the same file again with the password now in
    // its settings.
    ExpectImports();
    ExpectStatus(FbxStatus::eOk, "");
    EXPECT_TRUE(mScene->GetDocumentInfo()->GetSceneThumbnail());
}

// The next save would destroy the work in it.
TEST_F(FbxImporterTest, LeavesTheSceneAloneWhenAFileIsRefused) {
    NewNode("Work", mScene->GetRootNode());
    mScene->SetDocumentInfo(FbxDocumentInfo::Create(mManager, ""));
    mScene->GetDocumentInfo()->SrcDocumentUrl.Set("work.fbx");
    // Checks that a failed import leaves the node and the source URL as they were. As a lambda
    // without a result, it may use ASSERT_TRUE.
    const auto expectRefused = [&](const std::string& path, const char* what) {
        EXPECT_FALSE(Import(mScene, path)) << what;
        EXPECT_TRUE(mScene->FindNodeByName("Work")) << what;
        ASSERT_TRUE(mScene->GetDocumentInfo()) << what;
        EXPECT_STREQ(mScene->GetDocumentInfo()->SrcDocumentUrl.Get(), "work.fbx") << what;
    };
    FbxScene* other = NewScene();
    for (const char* version : {"FBX201400", "FBX202000", "FBX60_MB60", "FBX200508_MB70"}) {
        for (const char* format : {kBinaryFbx, kAsciiFbx}) {
            ASSERT_TRUE(Export(other, mFolder / "other.fbx", format, version));
            const std::string bytes = TempFolder::Read(mFolder / "other.fbx");
            // A text file is cut just before its last closing brace, so that a block stays open. A
            // binary one loses its last 300 bytes: 5000 would become 4700.
            const std::size_t end = format == kAsciiFbx ? bytes.rfind('}') : bytes.size() - 300;
            expectRefused(mFolder.Write("cut.fbx", bytes.substr(0, end)), version);
        }
    }
    // Set only after the loop, so the cut files are refused for their missing end and not for a
    // password.
    mSettings->SetBoolProp("Export|AdvOptGrp|Fbx|Password_Enable", true);
    mSettings->SetStringProp("Export|AdvOptGrp|Fbx|Password", "sesame");
    expectRefused(WriteScene(), "password");
}

TEST_F(FbxImporterTest, TellsOfDamageAndKeepsTheRest) {
    // Vertices announces 9 numbers but lists 8, which is the only damage. The connection hangs
    // model 1 below the root, 0, so Hips can be found even though the geometry is broken.
    const std::string records =
        "Objects: {\nGeometry: 2, \"Geometry::\", \"Mesh\" {\nVertices: *9 {\na: 0,0,0,1,0,0,0,1\n}\n"
        "PolygonVertexIndex: *3 {\na: 0,1,-3\n}\n}\nModel: 1, \"Model::Hips\", \"Null\" {\n}\n}\n"
        "Connections: {\nC: \"OO\",1,0\n}\n";
    const std::string path = mFolder.Write("damaged.fbx", MakeFbx7Text(7400, records));
    ASSERT_TRUE(mImporter->Initialize(path.c_str(), -1, mSettings));
    EXPECT_FALSE(mImporter->Import(mScene));
    ExpectStatus(FbxStatus::eInvalidFile, "File is corrupted damaged.fbx");
    EXPECT_TRUE(mScene->FindNodeByName("Hips"));
    // The same damage no longer makes Import fail under this option.
    mSettings->SetBoolProp("Import|AdvOptGrp|FileFormat|Fbx|RelaxedFbxCheck", true);
    ExpectImports();
}

TEST_F(FbxImporterTest, SaysThatAVersionIsDamaged) {
    // "FBXVersionI" has eleven characters, a name and its type letter, so offset 12 is the second
    // byte of the little-endian number behind it. 7700 is 30 * 256 + 20; with that byte zeroed it
    // reads 20.
    std::string bytes = TempFolder::Read(WriteScene());
    // The records' headers stay those of version 7700.
    bytes[bytes.find("FBXVersionI") + 12] = 0;
    const std::string path = mFolder.Write("damaged.fbx", bytes);
    EXPECT_FALSE(mImporter->Initialize(path.c_str(), -1, mSettings));
    ExpectStatus(FbxStatus::eInvalidFile, "File is corrupted damaged.fbx");
}

// The read clears the scene in which they lie.
TEST_F(FbxImporterTest, OutlivesTheSceneThatItIsIn) {
    const std::string path = WriteScene();
    FbxIOSettings* settings = FbxIOSettings::Create(mScene, "IOSRoot");
    // Importer and settings now both belong to the scene that Import is about to clear. The second
    // import clears it again when it is full.
    mImporter = FbxImporter::Create(mScene, "");
    ASSERT_TRUE(mImporter->Initialize(path.c_str(), -1, settings));
    ExpectImports();
    ExpectImports();
    EXPECT_EQ(mImporter->GetIOSettings(), settings);
    EXPECT_EQ(settings->GetDocument(), mScene);
    const FbxWeakPtr<FbxImporter> importer = mImporter;
    mScene->Destroy();
    EXPECT_FALSE(importer);
}

TEST_F(FbxImporterTest, SaysThatItWasCancelledAndLeavesNothingBehind) {
    // The file lists two documents, so an abandoned import could leave one behind in the manager.
    // The count before and after shows whether it did.
    const int documentCount = mManager->GetDocumentCount();
    const std::string records =
        "Documents: {\nCount: 2\nDocument: 1, \"\", \"Scene\" {\nRootNode: 0\n}\n"
        "Document: 2, \"Inner\", \"Scene\" {\nRootNode: 3\n}\n}\n"
        "Definitions: {\nObjectType: \"Model\" {\nCount: 2\n}\n}\n"
        "Objects: {\nModel: 4, \"Model::A\", \"Null\" {\n}\nModel: 5, \"Model::B\", \"Null\" {\n}\n}\n";
    ASSERT_TRUE(mImporter->Initialize(mFolder.Write("a.fbx", MakeFbx7Text(7400, records)).c_str()));
    // Returning false from the callback asks for the import to stop.
    mImporter->SetProgressCallback([](void*, float, const char*) { return false; });
    EXPECT_FALSE(mImporter->Import(mScene));
    ExpectStatus(FbxStatus::eUnknownError, "Import cancelled");
    EXPECT_EQ(mManager->GetDocumentCount(), documentCount);
}

// Nobody may ever write into it.
TEST_F(FbxImporterTest, OpensNoPipe) {
    const std::string path = mFolder / "pipe.fbx";
    ASSERT_EQ(mkfifo(path.c_str(), 0600), 0);
    // Opening a pipe for reading normally waits for a writer, so an importer that did so would
    // hang here instead of failing the test.
    EXPECT_FALSE(mImporter->Initialize(path.c_str()));
}

TEST_F(FbxImporterTest, ReadsTheWholeFileAfterMemoryRanOut) {
    // Static, because the lambda below uses it without a capture, which a plain function pointer
    // requires.
    static int left;
    const std::string path = WriteScene();
    ASSERT_TRUE(mImporter->Initialize(path.c_str()));
    ExpectImports();
    bool isRead = false;
    // Each round allows 97 more allocations than the last: none at first, then 97, then 194.
    // Import thus breaks off at ever later points until it gets through.
    for (int count = 0; !isRead; count += 97) {
        left = count;
        FbxSetMallocHandler([](std::size_t size) { return left-- > 0 ? std::malloc(size) : nullptr; });
        isRead = mImporter->Import(mScene);
        // The failing handler must be gone before ExpectImports, which needs a complete read.
        FbxSetMallocHandler(nullptr);
        ExpectImports();
        // A stack left over from the broken read would make this 2.
        EXPECT_EQ(mScene->GetSrcObjectCount<FbxAnimStack>(), 1) << count;
    }
}

// -- On a thread of its own --

class FbxImporterThreadTest : public FbxImporterTest {
protected:
    // Polls until the thread is done. IsImporting delivers the result in the call that first
    // returns false, so a second Wait for the same import would return false whatever the outcome.
    bool Wait() {
        bool result = false;
        while (mImporter->IsImporting(result)) {
            EXPECT_LE(mImporter->GetProgress(), 100.0f);
            std::this_thread::yield();
        }
        return result;
    }
};

TEST_F(FbxImporterThreadTest, HandsOutItsResultOnce) {
    ASSERT_TRUE(mImporter->Initialize(WriteScene().c_str(), -1, mSettings));
    ASSERT_TRUE(mImporter->Import(mScene, true));
    EXPECT_TRUE(Wait());
    EXPECT_TRUE(mScene->FindNodeByName("Hips"));
    EXPECT_EQ(mImporter->GetProgress(), 100.0f);
    // Starts as true so that a write of false would be noticed.
    bool untouched = true;
    EXPECT_FALSE(mImporter->IsImporting(untouched));
    EXPECT_TRUE(untouched);
}

TEST_F(FbxImporterThreadTest, ReportsWhatWentWrong) {
    // The file is opened on the thread.
    EXPECT_FALSE(mImporter->Initialize((mFolder / "none.fbx").c_str()));
    // Import answers only for the start of the thread, so it returns true although Initialize
    // failed. The failure shows up in Wait and the status.
    ASSERT_TRUE(mImporter->Import(mScene, true));
    EXPECT_FALSE(Wait());
    ExpectStatus(FbxStatus::eUnknownError, "Unexpected file type");

    ReaderScript script;
    // The exception is thrown on the import thread and has to be turned into a status there, since
    // one that leaves a thread's function ends the process. The return type is spelled out because
    // a lambda that only throws would be deduced as void.
    script.mRead = [](FbxDocument*) -> bool { throw std::bad_alloc(); };
    ASSERT_TRUE(mImporter->Initialize("a.script", ScriptedReader::Register(*mManager, script)));
    ASSERT_TRUE(mImporter->Import(mScene, true));
    EXPECT_FALSE(Wait());
    EXPECT_EQ(mImporter->GetStatus().GetCode(), FbxStatus::eInsufficientMemory);
}

TEST_F(FbxImporterThreadTest, IsWaitedForAtTheEnd) {
    ReaderScript script;
    bool isRead = false;
    script.mRead = [&isRead](FbxDocument*) {
        // The pause makes it likely that Destroy is called in the middle of the read. If Destroy
        // didn't wait, the thread would go on to write to a local variable that may be gone.
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        return isRead = true;
    };
    ASSERT_TRUE(mImporter->Initialize("a.script", ScriptedReader::Register(*mManager, script)));
    ASSERT_TRUE(mImporter->Import(mScene, true));
    mImporter->Destroy();
    EXPECT_TRUE(isRead);
}

// A user closes the application during a load.
TEST_F(FbxImporterThreadTest, IsWaitedForBeforeTheManagerEnds) {
    ASSERT_TRUE(mImporter->Initialize(WriteScene().c_str(), -1, mSettings));
    ASSERT_TRUE(mImporter->Import(mScene, true));
    // The member is set to null before the manager is destroyed, so the fixture keeps no pointer
    // to it.
    std::exchange(mManager, nullptr)->Destroy();
}

// -- Options --

// Those that the open reader began with may be gone.
TEST_F(FbxImporterTest, ReadsByTheSettingsOfTheMoment) {
    const std::string path = WriteScene();
    FbxIOSettings* others = FbxIOSettings::Create(mManager, "Others");
    others->SetBoolProp("Import|AdvOptGrp|FileFormat|Fbx|Animation", false);
    ASSERT_TRUE(mImporter->Initialize(path.c_str()));
    // The file was opened without these settings, yet the import must go by them. It also writes
    // the current take's name into them, as the next check shows.
    mImporter->SetIOSettings(others);
    ExpectImports();
    EXPECT_STREQ(others->GetStringProp("Import|AdvOptGrp|FileFormat|Fbx|Current_Take_Name", ""), "Walk");
    // The importer was last told to use this object, so the next import has to cope with its
    // absence.
    others->Destroy();
    ExpectImports();
    EXPECT_EQ(mImporter->GetAnimStackCount(), 1);
}

TEST_F(FbxImporterTest, OwnsOnlyTheSettingsItMade) {
    const std::string path = WriteScene();
    ASSERT_TRUE(mImporter->Initialize(path.c_str()));
    // A weak pointer, so that the test can see when the importer deletes the settings it made.
    const FbxWeakPtr<FbxIOSettings> own = mImporter->GetIOSettings();
    ASSERT_TRUE(own);
    EXPECT_STREQ(own->GetName(), "IOSRoot");
    ASSERT_TRUE(mImporter->Initialize(path.c_str()));
    EXPECT_EQ(mImporter->GetIOSettings(), own.Get()) << "kept for the next file";
    // Being handed its own settings must not make the importer delete them.
    mImporter->SetIOSettings(own);
    EXPECT_TRUE(own);
    const FbxWeakPtr<FbxIOSettings> given = mSettings;
    // Replacing the importer's own settings deletes them, while the caller's survive both being
    // replaced by null and the importer's end.
    mImporter->SetIOSettings(given);
    EXPECT_FALSE(own);
    mImporter->SetIOSettings(nullptr);
    EXPECT_EQ(mImporter->GetIOSettings(), nullptr);
    ASSERT_TRUE(mImporter->Initialize(path.c_str(), -1, given));
    mImporter->Destroy();
    EXPECT_TRUE(given);
}

TEST_F(FbxImporterTest, ReadsPoseScenesOnlyFromAnOpenFile) {
    EXPECT_FALSE(mImporter->Import(mScene, static_cast<FbxIO*>(nullptr)));
    ExpectStatus(FbxStatus::eUnknownError, "File not created");
    FbxStatus status;
    // Constructed but with no file opened in it, the other case besides the null pointer.
    FbxIO container(FbxIO::e64Bit, status);
    EXPECT_FALSE(mImporter->GetImportOptions(&container));
    ExpectStatus(FbxStatus::eUnknownError, "Unknown error");
}

}  // namespace
}  // namespace fbxsdk
