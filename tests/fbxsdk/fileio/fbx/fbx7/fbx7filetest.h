// What the tests of FBX 7 files share: a manager with options, exports and imports through the exporter and
// the importer, and documents put together by hand.
#pragma once

#include <algorithm>
#include <string>

#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiopluginregistry.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "tests/support/fbx7text.h"
#include "tests/support/recorddump.h"
#include "tests/support/scenetest.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {

// Export looks the writer up by this exact text, so the format comes from the description and not
// from the path: text.fbx and saved.fbx look the same whichever writer made them.
inline constexpr char kBinaryFbx[] = "FBX binary (*.fbx)";
inline constexpr char kAsciiFbx[] = "FBX ascii (*.fbx)";
inline constexpr char kEncryptedFbx[] = "FBX encrypted (*.fbx)";

// The tests go through whole files in a temporary folder. Export and Import are the base; the
// other helpers build on them and hand data on through two fixed names, text.fbx and saved.fbx, so
// a later call overwrites what an earlier one left.
class Fbx7FileTest : public SceneTest {
protected:
    // How an export or import ended.
    struct Result {
        bool mIsDone;
        FbxStatus::EStatusCode mCode;
        std::string mMessage;

        explicit operator bool() const { return mIsDone; }
        friend std::ostream& operator<<(std::ostream& stream, const Result& result) {
            return stream << result.mIsDone << ", " << result.mCode << " \"" << result.mMessage << "\"";
        }
    };

    void SetUp() override {
        SceneTest::SetUp();
        mSettings = FbxIOSettings::Create(mManager, "IOSRoot");
    }

    Result Export(FbxDocument* document, const std::string& path, const char* format = kBinaryFbx,
                  const char* version = "") {
        FbxExporter* exporter = FbxExporter::Create(mManager, "");
        const int id = mManager->GetIOPluginRegistry()->FindWriterIDByDescription(format);
        exporter->SetFileExportVersion(version);
        // The && keeps Export from running on an exporter that failed to initialize. The whole
        // argument is worked out before Finish starts, so the status Finish reads is that of the
        // last step that ran.
        return Finish(exporter,
                      exporter->Initialize(path.c_str(), id, mSettings) && exporter->Export(document));
    }
    // The ASCII form of the document.
    std::string ExportText(FbxDocument* document, const char* version = "") {
        const Result result = Export(document, mFolder / "text.fbx", kAsciiFbx, version);
        // A failure is noted but doesn't stop the test, so the caller still gets whatever text the
        // file holds.
        EXPECT_TRUE(result) << result;
        return TempFolder::Read(mFolder / "text.fbx");
    }
    Result Import(FbxDocument* document, const std::string& path) {
        FbxImporter* importer = FbxImporter::Create(mManager, "");
        // The format -1 leaves it to the importer to detect what kind of file this is, so one call
        // serves binary, ASCII and encrypted files.
        return Finish(importer,
                      importer->Initialize(path.c_str(), -1, mSettings) && importer->Import(document));
    }
    Result ImportText(FbxDocument* document, int version, const std::string& records) {
        return Import(document, mFolder.Write("text.fbx", MakeFbx7Text(version, records)));
    }

    // Exports to a file of its own, which Reloaded imports; returns the file's records.
    std::string Saved(FbxScene* scene, const char* format, const char* version) {
        const std::string path = mFolder / "saved.fbx";
        const Result saved = Export(scene, path, format, version);
        EXPECT_TRUE(saved) << saved;
        return RecordDump::File(path);
    }
    FbxScene* Reloaded() {
        FbxScene* scene = NewScene();
        const Result loaded = Import(scene, mFolder / "saved.fbx");
        EXPECT_TRUE(loaded) << loaded;
        return scene;
    }
    // Whoever loads this scene's file and saves it again gets the same records from then on.
    void ExpectSameAfterLoads(const char* format, const char* version) {
        // Names format and version in any failure below, since callers may run this for several of
        // them.
        SCOPED_TRACE(std::string(format) + " " + version);
        // The first save may still differ from later ones, as loading can settle the form of the
        // data, so it isn't compared.
        Saved(mScene, format, version);
        // Reloaded is an argument, so it has read the previous saved.fbx before Saved overwrites
        // that file.
        const std::string second = Saved(Reloaded(), format, version);
        const std::string third = Saved(Reloaded(), format, version);
        // The third file has been compared but not loaded yet; this checks that it loads too.
        Reloaded();
        ExpectSameRecords(second, third);
    }
    // Shows no more than where they part.
    static void ExpectSameRecords(const std::string& before, const std::string& after) {
        // Two dumps that both came out empty would otherwise count as equal.
        ASSERT_FALSE(before.empty());
        // With both ends given, a text that is just longer is a difference too: "abc" and "abcd"
        // part at 3, where the first has ended and the second hasn't.
        const auto difference = std::mismatch(before.begin(), before.end(), after.begin(), after.end());
        if (difference.first == before.end() && difference.second == after.end()) return;
        const std::size_t at = std::size_t(difference.first - before.begin());
        // Shows up to 300 characters before the difference and 600 in all: at 1000 it prints 700
        // to 1299, at 120 it starts at 0. Both texts are equal up to that place, so the start lies
        // within both.
        ADD_FAILURE() << before.substr(at > 300 ? at - 300 : 0, 600) << "\nbecame\n"
                      << after.substr(at > 300 ? at - 300 : 0, 600);
    }

    TempFolder mFolder;
    FbxIOSettings* mSettings = nullptr;

private:
    static Result Finish(FbxIOBase* io, bool isDone) {
        // The code and the message have to be copied before Destroy, because the status belongs to
        // the object.
        const Result result{isDone, io->GetStatus().GetCode(), io->GetStatus().GetErrorString()};
        io->Destroy();
        return result;
    }
};

}  // namespace fbxsdk
