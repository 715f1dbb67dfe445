// Writes a document to a file or to a caller's stream: picks the writer, lets it create the file and write,
// on the caller's thread or on one worker thread. While a non-blocking export runs, only `IsExporting` and
// `GetProgress` may be called.
#pragma once

#include <atomic>
#include <memory>

#include "fbxsdk/base/fbxthread.h"
#include "fbxsdk/fileio/container/fbxiofileheaderinfo.h"
#include "fbxsdk/fileio/fbxiobase.h"
#include "fbxsdk/fileio/fbxprogress.h"
#include "fbxsdk/fileio/fbxscenerenamer.h"
#include "fbxsdk/fileio/fbxwriter.h"

namespace fbxsdk {

class FbxEmbeddedFileCallback;

class FbxExporter : public FbxIOBase {
    FBX_OBJECT(FbxExporter, FbxIOBase);

    // Names the target; a negative format is found from the file name or the stream.
    bool Initialize(const char* fileName, int fileFormat = -1, FbxIOSettings* ioSettings = nullptr) override;
    virtual bool Initialize(FbxStream* stream, void* streamData = nullptr, int fileFormat = -1,
                            FbxIOSettings* ioSettings = nullptr);
    // The file-version string to write under; it outlives `Initialize`.
    bool SetFileExportVersion(FbxString version,
                              FbxSceneRenamer::ERenamingMode renamingMode = FbxSceneRenamer::eNone);

    bool Export(FbxDocument* document, bool nonBlocking = false);
    // True while a non-blocking export runs; afterwards, once, hands out its result.
    bool IsExporting(bool& exportResult);
    float GetProgress(FbxString* status = nullptr);
    void SetProgressCallback(FbxProgressCallback callback, void* arguments = nullptr);

    bool GetExportOptions();
    // Pose scenes that stand inside an open container.
    bool GetExportOptions(FbxIO* container);
    bool Export(FbxDocument* document, FbxIO* container);

    // The version strings that the chosen writer takes, ending in null.
    const char* const* GetCurrentWritableVersions();
    // Ignored unless width, height and mode are all given.
    void SetDefaultRenderResolution(FbxString cameraName, FbxString resolutionMode, double width,
                                    double height);
    FbxIOFileHeaderInfo* GetFileHeaderInfo();
    bool IsFBX() const;
    // The process-wide meaning of stored times.
    void TCSetDefinition(int definition);

    void SetEmbeddedFileWriteCallback(FbxEmbeddedFileCallback* callback) {
        mEmbeddedFileWriteCallback = callback;
    }
    FbxEmbeddedFileCallback* GetEmbeddedFileWriteCallback() const { return mEmbeddedFileWriteCallback; }
    void SetIOSettings(FbxIOSettings* ioSettings);
    FbxIOSettings* GetIOSettings() const { return mIOSettings; }
    int GetFileFormat() const { return mFileFormat; }

protected:
    void Construct(const FbxObject* from) override;
    void Destruct(bool recursive) override;
    // Adopts the caller's settings; without any, the exporter makes its own unless null is allowed.
    virtual void SetOrCreateIOSettings(FbxIOSettings* ioSettings, bool allowNull);

private:
    struct Worker {
        FbxExporter* mExporter;
        FbxDocument* mDocument;
    };

    bool FileCreate();
    void FileClose();
    void ReapWorker();
    void Reset();
    bool EnsureWriter();
    bool ExportProcess(FbxDocument* document);
    static void ExportThread(void* worker);

    int mFileFormat = -1;
    std::unique_ptr<FbxWriter> mWriter;
    std::unique_ptr<FbxThread> mThread;
    std::unique_ptr<Worker> mWorker;
    bool mExportResult = false;
    std::atomic<bool> mExporting = false;
    FbxProgress mProgress;
    FbxStream* mStream = nullptr;
    void* mStreamData = nullptr;
    FbxString mFileExportVersion;
    FbxSceneRenamer::ERenamingMode mRenamingMode = FbxSceneRenamer::eNone;
    FbxIOFileHeaderInfo mHeaderInfo;
    FbxIOSettings* mIOSettings = nullptr;
    bool mOwnsIOSettings = false;
    FbxEmbeddedFileCallback* mEmbeddedFileWriteCallback = nullptr;
};

}  // namespace fbxsdk
