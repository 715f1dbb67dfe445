// Runs single record writers and readers of FBX 7 files, each on a small file of its own.
#pragma once

#include <memory>
#include <string>

#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/support/recordtest.h"

namespace fbxsdk {

// Keeps one FBX 7 writer and one reader ready for each test, along with the exporter and importer
// they are built on. SetUp makes each outer object before the Impl that takes it by reference, and
// all four share the base's manager and status. The templates put mWriterImpl or mReaderImpl in
// front of the caller's arguments and leave the files to RecordTest, so a test only passes a
// callback.
class Fbx7RecordTest : public RecordTest {
protected:
    Fbx7RecordTest() : RecordTest(7700) {}

    void SetUp() override {
        RecordTest::SetUp();
        mExporter = FbxExporter::Create(mManager, "");
        mWriter = std::make_unique<FbxWriterFbx7>(*mManager, *mExporter, 0, mStatus);
        mWriterImpl = std::make_unique<FbxWriterFbx7_Impl>(*mManager, *mExporter, *mWriter, mStatus);
        mImporter = FbxImporter::Create(mManager, "");
        mReader = std::make_unique<FbxReaderFbx7>(*mManager, *mImporter, 0, mStatus);
        mReaderImpl = std::make_unique<FbxReaderFbx7_Impl>(*mManager, *mImporter, *mReader, mStatus);
    }
    // The Impl objects were built from *mReader and *mWriter, so they go first. All four go before
    // the base's TearDown, as they were also given the manager.
    void TearDown() override {
        mReaderImpl.reset();
        mWriterImpl.reset();
        mReader.reset();
        mWriter.reset();
        RecordTest::TearDown();
    }

    template <class Action>
    std::string WriteFile(bool binary, Action write) {
        return RecordTest::WriteFile(*mWriterImpl, binary, write);
    }
    template <class Action>
    std::string WriteText(Action write) {
        return RecordTest::WriteText(*mWriterImpl, write);
    }
    template <class Action>
    void ReadFile(const std::string& path, Action read) {
        RecordTest::ReadFile(*mReaderImpl, path, read);
    }
    template <class Action>
    void ReadText(const std::string& records, Action read) {
        RecordTest::ReadText(*mReaderImpl, records, read);
    }

    // Plain pointers, since the manager that created these two owns them.
    FbxExporter* mExporter = nullptr;
    FbxImporter* mImporter = nullptr;
    std::unique_ptr<FbxWriterFbx7> mWriter;
    std::unique_ptr<FbxWriterFbx7_Impl> mWriterImpl;
    std::unique_ptr<FbxReaderFbx7> mReader;
    std::unique_ptr<FbxReaderFbx7_Impl> mReaderImpl;
};

}  // namespace fbxsdk
