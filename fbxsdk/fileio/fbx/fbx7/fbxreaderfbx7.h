// Reads FBX files of version 7.x into a document. An importer creates it, asks what the file's header says,
// and lets it fill the document.
#pragma once

#include <memory>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/fbxreader.h"

namespace fbxsdk {

class FbxReaderFbx7_Impl;

class FbxReaderFbx7 : public FbxReader {
public:
    FbxReaderFbx7(FbxManager& manager, FbxImporter& importer, int pluginId, FbxStatus& status);
    ~FbxReaderFbx7() override;

    void GetVersion(int& major, int& minor, int& revision) override;
    bool FileOpen(const char* fileName) override;
    bool FileOpen(FbxStream* stream, void* streamData) override;
    bool FileOpen(const char* fileName, EFileOpenSpecialFlags flags) override;
    bool FileOpen(FbxFile* file) override;
    bool FileClose() override;
    bool IsFileOpen() override;
    bool GetReadOptions(bool parseFileAsNeeded = true) override;
    bool Read(FbxDocument* document) override;
    void PluginReadParameters(FbxObject& parameters) override;
    bool GetAxisInfo(FbxAxisSystem* axisSystem, FbxSystemUnit* systemUnit) override;
    bool GetStatistics(FbxStatistics* statistics) override;
    bool GetFrameRate(FbxTime::EMode& mode) override;
    FbxDocumentInfo* GetSceneInfo() override;
    FbxArray<FbxTakeInfo*>* GetTakeInfo() override;
    void SetProgressHandler(FbxProgress* progress) override;
    void SetEmbeddingExtractionFolder(const char* folder) override;
    void SetEmbeddedFileCallback(FbxEmbeddedFileCallback* callback) override;
    bool SupportsStreams() const override;

    // 0 ASCII, 1 binary, 2 encrypted.
    int GetImportMode() const;
    // The same on the caller's container, or on the opened file when there is none.
    virtual bool GetReadOptions(FbxIO* container, bool parseFileAsNeeded = true);
    virtual bool Read(FbxDocument* document, FbxIO* container);

protected:
    // For files of another version whose sections `impl` reads.
    FbxReaderFbx7(FbxManager& manager, FbxImporter& importer, int pluginId, FbxStatus& status,
                  std::unique_ptr<FbxReaderFbx7_Impl> impl);

private:
    template <class Open>
    bool OpenProject(Open open);

    std::unique_ptr<FbxReaderFbx7_Impl> mImpl;
};

}  // namespace fbxsdk
