/*
 * Exports a small scene through FbxExporter and judges the outcome by the returned result, the
 * status and, where a file or stream was written, by its text or by importing it again. Initialize
 * picks the target and format, GetExportOptions can create the writer early, and Export does the
 * writing. ScriptedWriter joins the manager's registry as one more format, so that a write or a
 * close can fail on demand. The fixture gives each test one exporter, and several tests run it
 * repeatedly to see what carries over.
 */
#include "fbxsdk/fileio/fbxexporter.h"

#include <filesystem>
#include <stdexcept>
#include <thread>

#include "fbxsdk/base/fbxtimecode.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/support/memorystream.h"

namespace fbxsdk {
namespace {

// A file format whose writer fails where a test wants it to.
class ScriptedWriter : public FbxWriter {
public:
    // The exporter gets the writer through the registry, so a test never holds the object and
    // steers it through these static switches.
    static inline bool sWrites = true;
    static inline bool sCloses = true;

    using FbxWriter::FbxWriter;
    // Resets both switches first, since statics keep what an earlier test left in them. A test has
    // to register before it changes one.
    static int Register(FbxManager& manager) {
        sWrites = sCloses = true;
        int id = -1;
        int count = 0;
        manager.GetIOPluginRegistry()->RegisterWriter(Create, Info, id, count);
        return id;
    }

    using FbxWriter::FileCreate;
    // Only the overload for a path is replaced; the one for a stream stays inherited, which is why
    // an export into a stream fails with this writer.
    bool FileCreate(const char*) override { return mIsOpen = true; }
    bool FileClose() override {
        mIsOpen = false;
        // The message reaches the test because Create hands the writer the exporter's own status.
        if (!sCloses) mStatus.SetCode(FbxStatus::eUnknownError, "Disk is full");
        return sCloses;
    }
    bool IsFileOpen() override { return mIsOpen; }
    void GetWriteOptions() override {}
    bool Write(FbxDocument*) override { return sWrites; }
    bool PreprocessScene(FbxScene&) override { return true; }
    bool PostprocessScene(FbxScene&) override { return true; }

private:
    static FbxWriter* Create(FbxManager& manager, FbxExporter& exporter, int, int pluginId) {
        return new ScriptedWriter(manager, pluginId, exporter.GetStatus());
    }
    static void* Info(EInfoRequest request, int) {
        static const char* texts[] = {"script", nullptr};
        return request == eInfoExtension || request == eInfoDescriptions ? texts : nullptr;
    }

    bool mIsOpen = false;
};

class FbxExporterTest : public Fbx7FileTest {
protected:
    void SetUp() override {
        Fbx7FileTest::SetUp();
        mExporter = FbxExporter::Create(mManager, "");
        mScene->GetRootNode()->AddChild(FbxNode::Create(mScene, "Hips"));
    }

    void ExpectStatus(FbxStatus::EStatusCode code, const char* message) {
        EXPECT_EQ(mExporter->GetStatus().GetCode(), code);
        EXPECT_STREQ(mExporter->GetStatus().GetErrorString(), message);
    }
    // Whether the file, or the stream, holds the scene.
    template <class Source>
    bool HoldsTheScene(Source source) {
        // Reads into a new scene, because mScene already has the "Hips" node and would prove
        // nothing.
        FbxScene* scene = NewScene("Back");
        FbxImporter* importer = FbxImporter::Create(mManager, "");
        const bool isRead = importer->Initialize(source) && importer->Import(scene);
        EXPECT_TRUE(isRead) << importer->GetStatus().GetErrorString();
        importer->Destroy();
        const bool isWhole = isRead && scene->FindNodeByName("Hips");
        scene->Destroy();
        return isWhole;
    }

    FbxExporter* mExporter = nullptr;
};

TEST_F(FbxExporterTest, ChoosesTheWriterByTheExtension) {
    // Names without a known extension fall back to format 0, as "a.txt" and "a" show.
    const struct {
        const char* name;
        int format;
    } cases[] = {{"a.obj", 7}, {"a.txt", 0}, {"a", 0}, {"a.FBX", 0}, {"a.dae", 8}};
    for (const auto& [name, format] : cases) {
        EXPECT_TRUE(mExporter->Initialize(name)) << name;
        EXPECT_EQ(mExporter->GetFileFormat(), format) << name;
        EXPECT_EQ(mExporter->IsFBX(), format == 0) << name;
    }
    // A format given outright wins over the extension, which alone would give 7 here.
    EXPECT_TRUE(mExporter->Initialize("a.obj", 1));
    EXPECT_EQ(mExporter->GetFileFormat(), 1);
    EXPECT_STREQ(mExporter->GetCurrentWritableVersions()[0], "FBX202000");
}

TEST_F(FbxExporterTest, WritesTheVersionAskedForBefore) {
    const std::string path = mFolder / "scene.fbx";
    // Set before Initialize on purpose: the version must survive it. FBX201400 then shows up in
    // the file as 7.4.0.
    mExporter->SetFileExportVersion("FBX201400");
    ASSERT_TRUE(mExporter->Initialize(path.c_str(), 1, mSettings));
    ASSERT_TRUE(mExporter->GetExportOptions());
    ASSERT_TRUE(mExporter->Export(mScene));
    EXPECT_TRUE(TempFolder::Read(path).starts_with("; FBX 7.4.0 project file"));
    EXPECT_STREQ(mScene->GetDocumentInfo()->DocumentUrl.Get(), path.c_str());
    // It reaches a writer that exists already.
    ASSERT_TRUE(mExporter->GetExportOptions());
    mExporter->SetFileExportVersion("FBX201200");
    ASSERT_TRUE(mExporter->Export(mScene));
    EXPECT_TRUE(TempFolder::Read(path).starts_with("; FBX 7.2.0 project file"));
}

// Those that the writer began with may be gone.
TEST_F(FbxExporterTest, WritesByTheSettingsOfTheMoment) {
    const std::string path = mFolder / "scene.fbx";
    ASSERT_TRUE(mExporter->Initialize(path.c_str(), 1));
    ASSERT_TRUE(mExporter->GetExportOptions());
    // The writer exists by now and began without these settings, so the missing Takes section
    // proves that Export goes by the exporter's current ones.
    mSettings->SetBoolProp("Export|AdvOptGrp|Fbx|Animation", false);
    mExporter->SetIOSettings(mSettings);
    ASSERT_TRUE(mExporter->Export(mScene));
    EXPECT_EQ(TempFolder::Read(path).find("\nTakes:"), std::string::npos);
    ASSERT_TRUE(mExporter->GetExportOptions());
    // Ends the settings between making the writer and using it. Takes is back in the file
    // afterwards, so the switched-off Animation went with them.
    mSettings->Destroy();
    ASSERT_TRUE(mExporter->Export(mScene));
    EXPECT_NE(TempFolder::Read(path).find("\nTakes:"), std::string::npos);
}

// A failure leaves nothing behind that would spoil the next export.
TEST_F(FbxExporterTest, CanTryAgainAfterAFailure) {
    EXPECT_FALSE(mExporter->Export(mScene));
    ExpectStatus(FbxStatus::eUnknownError, "File not created");
    // The folder "later" does not exist yet. Initialize accepts the path all the same, and the
    // failure comes only when Export tries to create the file.
    const std::string path = mFolder / "later/scene.fbx";
    ASSERT_TRUE(mExporter->Initialize(path.c_str(), -1, mSettings));
    ExpectStatus(FbxStatus::eOk, "");
    EXPECT_FALSE(mExporter->Export(mScene));
    ExpectStatus(FbxStatus::eUnknownError, "File not created");
    std::filesystem::create_directory(mFolder / "later");
    EXPECT_TRUE(mExporter->Export(mScene));
    ExpectStatus(FbxStatus::eOk, "");
    EXPECT_TRUE(HoldsTheScene(path.c_str()));

    EXPECT_FALSE(mExporter->Export(nullptr));
    ExpectStatus(FbxStatus::eUnknownError, "Invalid document handle");
    EXPECT_TRUE(HoldsTheScene(path.c_str())) << "without a document the file stays";
    // Initialize succeeds even for a format that has no writer, so its result alone does not tell
    // whether an export can work.
    ASSERT_TRUE(mExporter->Initialize((mFolder / "scene.obj").c_str()));
    EXPECT_FALSE(mExporter->Export(mScene)) << "no writer for it";
    EXPECT_FALSE(mExporter->GetExportOptions());
    ExpectStatus(FbxStatus::eUnknownError, "File not created");
}

TEST_F(FbxExporterTest, FailsWhenTheLastBytesDo) {
    ASSERT_TRUE(mExporter->Initialize("a.script", ScriptedWriter::Register(*mManager)));
    EXPECT_TRUE(mExporter->Export(mScene));
    // Write still succeeds here, so the false result can come only from closing.
    ScriptedWriter::sCloses = false;
    EXPECT_FALSE(mExporter->Export(mScene));
    ExpectStatus(FbxStatus::eUnknownError, "Disk is full");
    ScriptedWriter::sCloses = true;
    ScriptedWriter::sWrites = false;
    EXPECT_FALSE(mExporter->Export(mScene));
}

TEST_F(FbxExporterTest, WritesIntoACallersStream) {
    for (const int format : {0, 1, 2}) {
        SCOPED_TRACE(format);
        MemoryStream stream;
        // The format argument below is -1, so the stream's own writer id decides.
        stream.mWriterId = format;
        int data = 0;
        ASSERT_TRUE(mExporter->Initialize(&stream, &data, -1, mSettings));
        EXPECT_EQ(mExporter->GetFileFormat(), format);
        ASSERT_TRUE(mExporter->Export(mScene)) << mExporter->GetStatus().GetErrorString();
        EXPECT_EQ(stream.mStreamData, &data);
        EXPECT_EQ(stream.GetState(), FbxStream::eClosed);
        EXPECT_TRUE(HoldsTheScene(&stream));
    }
    MemoryStream stream;
    stream.mWriterId = ScriptedWriter::Register(*mManager);
    ASSERT_TRUE(mExporter->Initialize(&stream));
    EXPECT_FALSE(mExporter->Export(mScene)) << "a writer for files only";
    ExpectStatus(FbxStatus::eUnknownError, "File not created");
    // Format 0 worked in the loop above, so the refusal by the stream is what makes this export
    // fail.
    stream.mWriterId = 0;
    stream.mRefuses = true;
    ASSERT_TRUE(mExporter->Initialize(&stream));
    EXPECT_FALSE(mExporter->Export(mScene));
}

TEST_F(FbxExporterTest, EndsAfterACallersStreamThrew) {
    class LostStream : public MemoryStream {
        bool Flush() override { throw std::runtime_error("Connection lost"); }
    } stream;
    // The exporter still uses this stream during its Destroy, which therefore has to run while the
    // local stream exists.
    ASSERT_TRUE(mExporter->Initialize(&stream, nullptr, -1, mSettings));
    EXPECT_THROW(mExporter->Export(mScene), std::runtime_error);
    // What is left of the file is closed here, which throws again.
    mExporter->Destroy();
}

TEST_F(FbxExporterTest, WritesOnAThreadOfItsOwn) {
    bool result = true;
    EXPECT_FALSE(mExporter->IsExporting(result));
    const std::string path = mFolder / "scene.fbx";
    for (const bool isPossible : {true, false}) {
        // The empty name makes the second round fail. Export still returns true there, as it only
        // reports that the thread started; the failure arrives through IsExporting.
        ASSERT_TRUE(mExporter->Initialize(isPossible ? path.c_str() : "", -1, mSettings));
        ASSERT_TRUE(mExporter->Export(mScene, true));
        while (mExporter->IsExporting(result)) {
            EXPECT_LE(mExporter->GetProgress(), 100.0f);
            std::this_thread::yield();
        }
        EXPECT_EQ(result, isPossible);
        // Starts as the opposite of the result just received. If IsExporting wrote that result a
        // second time, the value would flip; it stays, so a finished export reports once.
        bool untouched = !isPossible;
        EXPECT_FALSE(mExporter->IsExporting(untouched));
        EXPECT_EQ(untouched, !isPossible);
    }
    EXPECT_TRUE(HoldsTheScene(path.c_str()));
    // Its end waits for the thread.
    ASSERT_TRUE(mExporter->Initialize(path.c_str(), 1, mSettings));
    ASSERT_TRUE(mExporter->Export(mScene, true));
    mExporter->Destroy();
    EXPECT_TRUE(TempFolder::Read(path).starts_with("; FBX"));
    EXPECT_TRUE(HoldsTheScene(path.c_str()));
}

TEST_F(FbxExporterTest, TakesAWholeRenderResolutionOnly) {
    const FbxIODefaultRenderResolution& resolution = mExporter->GetFileHeaderInfo()->mDefaultRenderResolution;
    // Each of these three calls lacks one part, the width, the height or the name, and leaves
    // mIsOK false.
    mExporter->SetDefaultRenderResolution("Camera", "HD", 0.0, 720.0);
    mExporter->SetDefaultRenderResolution("Camera", "HD", 1280.0, 0.0);
    mExporter->SetDefaultRenderResolution("Camera", "", 1280.0, 720.0);
    EXPECT_FALSE(resolution.mIsOK);
    mExporter->SetDefaultRenderResolution("Camera", "HD", 1280.0, 720.0);
    EXPECT_TRUE(resolution.mIsOK);
    EXPECT_EQ(resolution.mResolutionW, 1280.0);
}

TEST_F(FbxExporterTest, GivesTheMeaningOfTimesBack) {
    mExporter->TCSetDefinition(0);
    // Read through a free function: the definition lives outside the exporter, so a value left
    // behind would outlast it.
    EXPECT_EQ(FbxTCGetDefinition(), 0);
    mExporter->Destroy();
    EXPECT_EQ(FbxTCGetDefinition(), 127);
}

TEST_F(FbxExporterTest, HasNoWriterForPoseScenes) {
    // The typed null selects the overload for a container, not the one whose second argument is
    // the thread flag.
    EXPECT_FALSE(mExporter->Export(mScene, static_cast<FbxIO*>(nullptr)));
    ExpectStatus(FbxStatus::eUnknownError, "File not created");
    FbxStatus status;
    FbxIO container(FbxIO::e64Bit, status);
    EXPECT_TRUE(mExporter->GetExportOptions(&container));
    EXPECT_FALSE(mExporter->Export(mScene, &container));
    ExpectStatus(FbxStatus::eUnknownError, "Out of disk space");
}

}  // namespace
}  // namespace fbxsdk
