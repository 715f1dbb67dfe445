// Runs single record writers and readers of FBX 7 files, each on a small file of its own.
#pragma once

#include <memory>
#include <string>

#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/support/scenetest.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {

class Fbx7RecordTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        mExporter = FbxExporter::Create(mManager, "");
        mWriter = std::make_unique<FbxWriterFbx7>(*mManager, *mExporter, 0, mStatus);
        mWriterImpl = std::make_unique<FbxWriterFbx7_Impl>(*mManager, *mExporter, *mWriter, mStatus);
        mImporter = FbxImporter::Create(mManager, "");
        mReader = std::make_unique<FbxReaderFbx7>(*mManager, *mImporter, 0, mStatus);
        mReaderImpl = std::make_unique<FbxReaderFbx7_Impl>(*mManager, *mImporter, *mReader, mStatus);
    }
    void TearDown() override {
        mReaderImpl.reset();
        mWriterImpl.reset();
        mReader.reset();
        mWriter.reset();
        SceneTest::TearDown();
    }

    // The path of a file with what the action writes at its top level.
    template <class Action>
    std::string WriteFile(bool binary, Action write) {
        const std::string path = mFolder / "written.fbx";
        FbxIO io(FbxIO::e64Bit, mStatus);
        io.Fbx7Support(true);
        EXPECT_TRUE(io.ProjectCreate(path.c_str(), nullptr, binary, false));
        mWriterImpl->mContainer = &io;
        write(*mWriterImpl);
        mWriterImpl->mContainer = nullptr;
        EXPECT_TRUE(io.ProjectClose()) << mStatus.GetErrorString();
        return path;
    }
    // The same as text, without comments, line indents and blanks behind colons and commas.
    template <class Action>
    std::string WriteText(Action write) {
        const std::string file = TempFolder::Read(WriteFile(false, write));
        std::string text;
        bool isHeader = true;
        for (std::size_t begin = 0; begin < file.size();) {
            const std::size_t end = std::min(file.find('\n', begin), file.size());
            std::string line = file.substr(begin, end - begin);
            begin = end + 1;
            if (isHeader) {
                isHeader = line != "}";
                continue;
            }
            line.erase(0, line.find_first_not_of('\t'));
            if (line.empty() || line[0] == ';') continue;
            for (const char* blank : {":  ", ": ", ", "}) {
                for (std::size_t at; (at = line.find(blank)) != std::string::npos;)
                    line.erase(at + 1, std::strlen(blank) - 1);
            }
            text += line + "\n";
        }
        return text;
    }

    template <class Action>
    void ReadFile(const std::string& path, Action read) {
        FbxIO io(FbxIO::e64Bit, mStatus);
        io.Fbx7Support(true);
        ASSERT_TRUE(io.ProjectOpen(path.c_str(), nullptr)) << mStatus.GetErrorString();
        mReaderImpl->mContainer = &io;
        read(*mReaderImpl);
        mReaderImpl->mContainer = nullptr;
        io.ProjectClose();
    }
    template <class Action>
    void ReadText(const std::string& records, Action read) {
        ReadFile(mFolder.Write("given.fbx", MakeFbx7Text(7700, records)), read);
    }

    TempFolder mFolder;
    FbxStatus mStatus;
    FbxExporter* mExporter = nullptr;
    FbxImporter* mImporter = nullptr;
    std::unique_ptr<FbxWriterFbx7> mWriter;
    std::unique_ptr<FbxWriterFbx7_Impl> mWriterImpl;
    std::unique_ptr<FbxReaderFbx7> mReader;
    std::unique_ptr<FbxReaderFbx7_Impl> mReaderImpl;
};

}  // namespace fbxsdk
