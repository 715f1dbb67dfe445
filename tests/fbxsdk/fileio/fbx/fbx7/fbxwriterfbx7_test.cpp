// The layout of FBX 7 files from the top, and what a failed write leaves behind.
#include <clocale>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/base/fbxstream.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7.h"
#include "fbxsdk/fileio/fbxprogress.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"

namespace fbxsdk {
namespace {

class FbxWriterFbx7Test : public Fbx7FileTest {
protected:
    // The text between the first `begin` and the next `end`.
    static std::string Between(const std::string& text, const std::string& begin, const std::string& end) {
        // The result includes the begin text but not the end text. Without the first it is empty;
        // without the second it runs to the end of the whole text, because substr cuts the huge
        // length down.
        const std::size_t first = text.find(begin);
        if (first == std::string::npos) return {};
        return text.substr(first, text.find(end, first + begin.size()) - first);
    }
    // The names of the top-level records of an ASCII file.
    static std::string TopLevel(const std::string& text) {
        std::string names;
        // Needs a text that ends with a line break: the last find then hits the final character
        // and the loop stops at the size.
        for (std::size_t line = 0; line < text.size(); line = text.find('\n', line) + 1) {
            const std::size_t colon = text.find(':', line);
            // Top-level records start with a letter in the first column, while nested ones start
            // with a tab, comments with a semicolon and closing lines with a brace.
            if (std::isalpha(static_cast<unsigned char>(text[line])))
                names += (names.empty() ? "" : " ") + text.substr(line, colon - line);
        }
        return names;
    }
    void SetOption(const char* name, bool value) {
        mSettings->SetBoolProp(FbxString("Export|AdvOptGrp|Fbx|") + name, value);
    }
};

TEST_F(FbxWriterFbx7Test, SectionsStandInTheirOrder) {
    mScene->GetDocumentInfo()->mTitle = "Rig";
    const std::string text = ExportText(mScene);
    EXPECT_TRUE(text.starts_with("; FBX 7.7.0 project file\n")) << text.substr(0, 100);
    EXPECT_EQ(TopLevel(text),
              "FBXHeaderExtension GlobalSettings Documents References Definitions Objects Connections Takes");
    EXPECT_NE(text.find("\n; Documents Description\n;----"), std::string::npos);
    EXPECT_NE(text.find("\n;Takes section\n;----"), std::string::npos);
    // Stops at the first brace that stands exactly one tab deep, so the deeper end of MetaData
    // doesn't cut it short.
    const std::string info = Between(text, "\tSceneInfo: \"SceneInfo::GlobalInfo\", \"UserData\" {", "\n\t}");
    EXPECT_NE(info.find("\t\tType: \"UserData\"\n\t\tVersion: 100\n"), std::string::npos) << info;
    EXPECT_NE(info.find("\t\tMetaData:  {\n\t\t\tVersion: 100\n\t\t\tTitle: \"Rig\"\n\t\t\tSubject: \"\"\n"),
              std::string::npos)
        << info;
    EXPECT_NE(text.find("\n\t\tRootNode: 0\n"), std::string::npos);

    SetOption("Animation", false);
    EXPECT_EQ(TopLevel(ExportText(mScene)),
              "FBXHeaderExtension GlobalSettings Documents References Definitions Objects Connections");
    // Takes is still missing because the option stays off. GlobalSettings goes as well, since this
    // is a plain document and not a scene.
    EXPECT_EQ(TopLevel(ExportText(FbxDocument::Create(mManager, "Plain"))),
              "FBXHeaderExtension Documents References Definitions Objects Connections");
}

TEST_F(FbxWriterFbx7Test, FileVersionFollowsTheVersionString) {
    struct {
        const char* mString;
        int mVersion;
    } const cases[] = {{"FBX201100", 7100}, {"FBX201200", 7200}, {"FBX201300", 7300}, {"FBX201400", 7400},
                       {"FBX201600", 7500}, {"FBX201800", 7500}, {"FBX201900", 7700}, {"FBX202000", 7700},
                       {"FBX200900", 7700}, {"nonsense", 7700},  {"", 7700}};
    // A string the writer doesn't know, such as "nonsense" or FBX200900, gives the newest file
    // version. The newer header version and TCDefinition come with 7700 alone.
    for (const auto& [string, version] : cases) {
        const std::string text = ExportText(mScene, string);
        const bool isNewest = version == 7700;
        EXPECT_NE(text.find("FBXVersion: " + std::to_string(version) + "\n"), std::string::npos) << string;
        EXPECT_NE(text.find(isNewest ? "FBXHeaderVersion: 1004" : "FBXHeaderVersion: 1003"),
                  std::string::npos);
        EXPECT_EQ(text.find("TCDefinition") != std::string::npos, isNewest) << string;
        // Bytes 23 to 26 of a binary file.
        ASSERT_TRUE(Export(mScene, mFolder / "binary.fbx", kBinaryFbx, string));
        const std::string bytes = TempFolder::Read(mFolder / "binary.fbx");
        // The low byte comes first: 7700 is stored as 20 and 30, for 20 + 256 * 30. The casts
        // matter from 128 on: in 7400 the low byte is 232, which a signed char would read as -24.
        EXPECT_EQ(static_cast<unsigned char>(bytes[23]) + 256 * static_cast<unsigned char>(bytes[24]),
                  version);
    }
}

TEST_F(FbxWriterFbx7Test, WithoutModelsTheNodesStayPlain) {
    NewNode("Joint", mScene->GetRootNode())->SetNodeAttribute(FbxSkeleton::Create(mScene, "Joint"));
    // Turning models off drops the skeleton attribute, but the nodes themselves are still written.
    SetOption("Model", false);
    const std::string text = ExportText(mScene);
    EXPECT_EQ(text.find("\tNodeAttribute: "), std::string::npos);
    EXPECT_NE(text.find("\tModel: "), std::string::npos);
}

TEST_F(FbxWriterFbx7Test, CompressesLongArraysUnlessToldOtherwise) {
    FbxAnimCurve* curve = FbxAnimCurve::Create(mScene, "");
    for (int i = 0; i < 2000; ++i)
        curve->KeyAdd(FbxTime(i));
    const auto getSize = [this] {
        EXPECT_TRUE(Export(mScene, mFolder / "curve.fbx"));
        return std::filesystem::file_size(mFolder / "curve.fbx");
    };
    const auto compressed = getSize();
    SetOption("Compress_Arrays", false);
    // The second size is taken with the option off. The key times alone are then 2000 * 8 = 16000
    // bytes, and evenly spaced times shrink to little, so a margin of 10000 is well within reach.
    EXPECT_GT(getSize(), compressed + 10000);
}

TEST_F(FbxWriterFbx7Test, ChildDocumentsAreDescribedOnceWithTheirOwnInfo) {
    FbxDocument* child = FbxDocument::Create(mScene, "Child");
    child->GetDocumentInfo()->mTitle = "Inner";
    FbxDocument* grandchild = FbxDocument::Create(child, "Grandchild");
    // The grandchild now hangs on the scene as well as on the child. The expected count of 3 is
    // the scene, the child and the grandchild once; following both ways to it would give 4.
    mScene->ConnectSrcObject(grandchild);
    const std::string text = ExportText(mScene);
    const std::string documents = Between(text, "\nDocuments:", "\n}");
    EXPECT_NE(documents.find("\tCount: 3\n"), std::string::npos) << documents;
    EXPECT_NE(documents.find("\"Child\", \"Document\" {"), std::string::npos) << documents;
    EXPECT_NE(documents.find("\t\t\t\tTitle: \"Inner\""), std::string::npos) << documents;
}

TEST_F(FbxWriterFbx7Test, PasswordProtectsBinaryFiles) {
    const std::string path = mFolder / "secret.fbx";
    SetOption("Password_Enable", true);
    mSettings->SetStringProp("Export|AdvOptGrp|Fbx|Password", "open sesame");
    ASSERT_TRUE(Export(mScene, path));
    EXPECT_EQ(TempFolder::Read(path).find("open sesame"), std::string::npos);
    // With this node the scene differs from the file, so the count of 2 afterwards, the root and
    // "Old", shows that the refused import didn't clear it.
    NewNode("Old", mScene->GetRootNode());
    const Result refused = Import(mScene, path);
    EXPECT_FALSE(refused);
    EXPECT_EQ(refused.mCode, FbxStatus::eInvalidPassword);
    EXPECT_EQ(refused.mMessage, "Wrong password");
    EXPECT_EQ(mScene->GetNodeCount(), 2) << "the open scene stays";
    // Reading has a password option of its own. The one set for the export doesn't count here,
    // which is why the first import was refused.
    mSettings->SetStringProp("Import|AdvOptGrp|FileFormat|Fbx|Password", "open sesame");
    EXPECT_TRUE(Import(mScene, path));
}

// A caller's stream that takes so many bytes and then refuses more, or throws.
class FailingStream : public FbxStream {
public:
    FailingStream(std::int64_t capacity, bool throws) : mCapacity(capacity), mThrows(throws) {}

    EState GetState() override { return mIsOpen ? eOpen : eClosed; }
    bool Open(void*) override { return mIsOpen = true; }
    bool Close() override {
        mIsOpen = false;
        return true;
    }
    bool Flush() override { return true; }
    // The position moves on even when the bytes are refused, and mSize keeps the furthest point
    // reached. With a capacity of 10, a write of 4 bytes at position 8 ends at 12 and is refused
    // whole. The position counts, not the total, so going back to fill in an earlier spot still
    // works.
    std::size_t Write(const void*, std::size_t size) override {
        mPosition += static_cast<std::int64_t>(size);
        mSize = std::max(mSize, mPosition);
        if (mPosition <= mCapacity) return size;
        if (mThrows) throw std::bad_alloc();
        return 0;
    }
    std::size_t Read(void*, std::size_t) const override { return 0; }
    int GetReaderID() const override { return -1; }
    int GetWriterID() const override { return 0; }
    void Seek(const std::int64_t& offset, const FbxFile::ESeekPos&) override { mPosition = offset; }
    std::int64_t GetPosition() const override { return mPosition; }
    void SetPosition(std::int64_t position) override { mPosition = position; }
    int GetError() const override { return 0; }
    void ClearError() override {}

    std::int64_t mSize = 0;

private:
    std::int64_t mPosition = 0;
    std::int64_t mCapacity;
    bool mThrows;
    bool mIsOpen = false;
};

// Wherever the target stops taking bytes, even in the last ones of the file, the export says so, and the
// scene and the process are as they were before.
TEST_F(FbxWriterFbx7Test, FailsWhenTheTargetFails) {
    // Numbers look the same as under "C", but the name differs, so a writer that switches to "C"
    // and doesn't switch back is noticed. The machine has to have this locale.
    std::setlocale(LC_NUMERIC, "C.utf8");
    mScene->CreateAnimStack("Take");
    const int members = mScene->GetMemberCount();
    const auto write = [&](FailingStream& stream) {
        FbxExporter* exporter = FbxExporter::Create(mManager, "");
        EXPECT_TRUE(exporter->Initialize(&stream, nullptr, 0, mSettings));
        const bool isWritten = exporter->Export(mScene);
        // Exactly one of the two has to hold: the export succeeded or the status has an error.
        EXPECT_NE(exporter->GetStatus().Error(), isWritten);
        exporter->Destroy();
        EXPECT_STREQ(std::setlocale(LC_NUMERIC, nullptr), "C.utf8");
        EXPECT_EQ(mScene->GetMemberCount(), members);
        return isWritten;
    };
    // This run can't fill up and so measures the file: its mSize gives the capacities below.
    FailingStream whole(std::numeric_limits<std::int64_t>::max(), false);
    ASSERT_TRUE(write(whole));
    for (const bool throws : {false, true}) {
        // Nothing fits, half fits, or all but the last byte does: for a file of 1000 bytes that is
        // 0, 500 and 999. The last case fails only in the final bytes, when nearly all the work is
        // done.
        for (const std::int64_t capacity : {std::int64_t(0), whole.mSize / 2, whole.mSize - 1}) {
            FailingStream stream(capacity, throws);
            EXPECT_FALSE(write(stream)) << capacity << " of " << whole.mSize << " bytes";
        }
    }
    // The locale belongs to the whole process and would otherwise reach the tests that run after
    // this one.
    std::setlocale(LC_NUMERIC, "C");
}

TEST_F(FbxWriterFbx7Test, CancelledExportLeavesTheOlderFile) {
    const std::string path = mFolder.Write("scene.fbx", "older");
    for (int i = 0; i < 10; ++i)
        NewNode("Node", mScene->GetRootNode());
    FbxExporter* exporter = FbxExporter::Create(mManager, "");
    // Returning false asks for a stop, so the export is broken off once it reports 50 percent or
    // more.
    exporter->SetProgressCallback([](void*, float percentage, const char*) { return percentage < 50.0f; });
    ASSERT_TRUE(exporter->Initialize(path.c_str(), -1, mSettings));
    EXPECT_FALSE(exporter->Export(mScene));
    EXPECT_STREQ(exporter->GetStatus().GetErrorString(), "Export cancelled");
    exporter->Destroy();
    EXPECT_EQ(TempFolder::Read(path), "older");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(mFolder.Path()), {}), 1)
        << "nothing else is left";
}

TEST_F(FbxWriterFbx7Test, WritesAgainAfterACancelledWrite) {
    FbxExporter* exporter = FbxExporter::Create(mManager, "");
    FbxWriterFbx7 writer(*mManager, *exporter, 0, exporter->GetStatus());
    FbxProgress progress;
    progress.Cancel();
    // One writer does both rounds: the first is cancelled and fails, the second has no handler and
    // succeeds. A failure left in the status would stop the second Write, as the next test shows.
    for (FbxProgress* handler : {&progress, static_cast<FbxProgress*>(nullptr)}) {
        ASSERT_TRUE(writer.FileCreate((mFolder / "scene.fbx").c_str()));
        writer.SetProgressHandler(handler);
        NewNode("Node", mScene->GetRootNode());
        EXPECT_EQ(writer.Write(mScene), !handler);
        EXPECT_TRUE(writer.FileClose());
    }
    EXPECT_TRUE(Import(mScene, mFolder / "scene.fbx"));
    EXPECT_EQ(mScene->GetNodeCount(), 3);
}

TEST_F(FbxWriterFbx7Test, NeedsADocumentAndAFile) {
    FbxExporter* exporter = FbxExporter::Create(mManager, "");
    FbxStatus& status = exporter->GetStatus();
    FbxWriterFbx7 writer(*mManager, *exporter, 0, status);
    EXPECT_FALSE(writer.Write(nullptr));
    EXPECT_STREQ(status.GetErrorString(), "Invalid document handle");
    // The failure of the first call is still in the status and stops this one, though the document
    // is good. Only after Clear does Write get as far as asking for the file.
    EXPECT_FALSE(writer.Write(mScene)) << "the status holds a failure";
    status.Clear();
    EXPECT_FALSE(writer.Write(mScene));
    EXPECT_STREQ(status.GetErrorString(), "File not created");
    EXPECT_FALSE(writer.FileClose());
    EXPECT_STREQ(status.GetErrorString(), "File not opened");
}

}  // namespace
}  // namespace fbxsdk
