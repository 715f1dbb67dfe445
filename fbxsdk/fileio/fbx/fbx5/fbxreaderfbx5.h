// Reads FBX files of a version below 6 into a scene. An importer creates it for such a file; for the scene of
// a character pose it reads inside the container of the file around it.
#pragma once

#include <memory>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/fbxreader.h"

namespace fbxsdk {

class FbxReaderFbx5_Impl;

class FbxReaderFbx5 : public FbxReader {
public:
    FbxReaderFbx5(FbxManager& manager, FbxImporter& importer, int pluginId, FbxStatus& status);
    ~FbxReaderFbx5() override;

    void GetVersion(int& major, int& minor, int& revision) override;
    bool FileOpen(const char* fileName) override;
    bool FileOpen(FbxStream* stream, void* streamData) override;
    bool FileOpen(FbxFile* file) override;
    bool FileClose() override;
    bool IsFileOpen() override;
    bool GetReadOptions(bool parseFileAsNeeded = true) override;
    // Only into a scene.
    bool Read(FbxDocument* document) override;
    // Still the reader's.
    FbxDocumentInfo* GetSceneInfo() override;
    FbxArray<FbxTakeInfo*>* GetTakeInfo() override;
    void SetEmbeddingExtractionFolder(const char* folder) override;
    void SetEmbeddedFileCallback(FbxEmbeddedFileCallback* callback) override;
    bool SupportsStreams() const override;

    // 0 ASCII, 1 binary, 2 encrypted.
    int GetImportMode() const;
    // The same on the caller's container, or on the opened file when there is none.
    virtual bool GetReadOptions(FbxIO* container, bool parseFileAsNeeded = true);
    virtual bool Read(FbxScene& scene, FbxIO* container);

private:
    template <class Open>
    bool OpenProject(Open open);

    std::unique_ptr<FbxReaderFbx5_Impl> mImpl;
};

}  // namespace fbxsdk
