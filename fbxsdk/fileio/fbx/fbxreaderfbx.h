// The readers of FBX files as the importer sees them, as far as they are the same for all versions: opening
// and closing, and what a file says before it is read. A version's reader hands in what reads the sections.
#pragma once

#include <functional>
#include <memory>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/fbxreader.h"

namespace fbxsdk {

class FbxReaderFbxBase;

class FbxReaderFbx : public FbxReader {
public:
    ~FbxReaderFbx() override;

    void GetVersion(int& major, int& minor, int& revision) override;
    bool FileOpen(const char* fileName) override;
    bool FileOpen(FbxStream* stream, void* streamData) override;
    bool FileOpen(FbxFile* file) override;
    bool FileClose() override;
    bool IsFileOpen() override;
    bool GetReadOptions(bool parseFileAsNeeded = true) override;
    // Still the reader's.
    FbxDocumentInfo* GetSceneInfo() override;
    FbxArray<FbxTakeInfo*>* GetTakeInfo() override;
    void SetProgressHandler(FbxProgress* progress) override;
    void SetEmbeddingExtractionFolder(const char* folder) override;
    void SetEmbeddedFileCallback(FbxEmbeddedFileCallback* callback) override;
    bool SupportsStreams() const override;
    bool HasKeptDocument() const override;

    // 0 ASCII, 1 binary, 2 encrypted.
    int GetImportMode() const;
    // The same on the caller's container, or on the opened file when there is none.
    virtual bool GetReadOptions(FbxIO* container, bool parseFileAsNeeded = true);

protected:
    FbxReaderFbx(FbxManager& manager, FbxImporter& importer, int pluginId, FbxStatus& status,
                 std::unique_ptr<FbxReaderFbxBase> sections);

    // Makes the container and lets `open` open the file in it. What it throws is a failure.
    using Open = std::function<bool(FbxIO& container, FbxIOFileHeaderInfo* headerInfo)>;
    virtual bool OpenProject(const Open& open) = 0;
    // The same as GetReadOptions, on the container that is being read.
    virtual bool ReadOptions(bool parseFileAsNeeded) = 0;
    // Before version 7 the reader itself answers with what the importer's header says.
    void TakeDefaultRenderResolution();

    std::unique_ptr<FbxReaderFbxBase> mSections;

private:
    bool TryToOpen(const Open& open);
};

}  // namespace fbxsdk
