// Runs single record writers of FBX 5 files.
#pragma once

#include <memory>
#include <string>

#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5_impl.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "tests/support/recordtest.h"

namespace fbxsdk {

class Fbx5WriterTest : public RecordTest {
protected:
    Fbx5WriterTest() : RecordTest(5800) {}

    void SetUp() override {
        RecordTest::SetUp();
        mExporter = FbxExporter::Create(mManager, "");
        mSettings = FbxIOSettings::Create(mManager, "IOSRoot");
        mExporter->SetIOSettings(mSettings);
        // The writer is given references to the manager, the exporter and mStatus, so the exporter
        // has to exist before it and already has its settings.
        mWriterImpl = std::make_unique<FbxWriterFbx5_Impl>(*mManager, *mExporter, mStatus);
    }
    void TearDown() override {
        // Destroyed ahead of the base fixture's teardown, because it was built on references to
        // mManager and mExporter.
        mWriterImpl.reset();
        RecordTest::TearDown();
    }

    template <class Action>
    std::string WriteText(Action write) {
        return RecordTest::WriteText(*mWriterImpl, write);
    }

    // Create() leaves both objects with the manager, so this fixture deletes neither.
    FbxExporter* mExporter = nullptr;
    FbxIOSettings* mSettings = nullptr;
    std::unique_ptr<FbxWriterFbx5_Impl> mWriterImpl;
};

}  // namespace fbxsdk
