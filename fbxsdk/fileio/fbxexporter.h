// Writes a document to a file or to a caller's stream: picks the writer, lets it create the file and write,
// on the caller's thread or on one worker thread. While a non-blocking export runs, only `IsExporting` and
// `GetProgress` may be called.
#pragma once

#include <memory>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/container/fbxiofileheaderinfo.h"
#include "fbxsdk/fileio/fbxembeddedfilecallback.h"
#include "fbxsdk/fileio/fbxiobase.h"
#include "fbxsdk/fileio/fbxscenerenamer.h"
#include "fbxsdk/fileio/fbxwriter.h"

namespace fbxsdk {

class FbxExporter : public FbxIOBase {
    FBX_OBJECT(FbxExporter, FbxIOBase);

    // Names the target; a negative format is found from the file name or the stream, and writes binary. For
    // text pass the manager's GetIOPluginRegistry()->FindWriterIDByDescription("FBX ascii (*.fbx)"): the
    // option "AsciiFbx" changes nothing. A name without ".fbx" gets it. Without settings the exporter has its
    // own, not the manager's.
    bool Initialize(const char* fileName, int fileFormat = -1, FbxIOSettings* ioSettings = nullptr) override;
    virtual bool Initialize(FbxStream* stream, void* streamData = nullptr, int fileFormat = -1,
                            FbxIOSettings* ioSettings = nullptr);
    // The file-version string to write under, such as "FBX201400": one of GetCurrentWritableVersions. Any
    // other writes version 7.7. It outlives `Initialize`. Older files hold less: "FBX201600" and those before
    // it have no sounds; "FBX201100" turns area lights into point lights, has no lines, procedural textures
    // or barn doors of lights, no alphas of texture layers, no names of blend shapes and their channels, and
    // of each channel the target with the largest full weight alone; its skins with dual quaternions become
    // linear.
    bool SetFileExportVersion(FbxString version,
                              FbxSceneRenamer::ERenamingMode renamingMode = FbxSceneRenamer::eNone);

    // Pictures and sounds go into the file when the option "Export|AdvOptGrp|Fbx|EMBEDDED" is set; those
    // above 2 GB stay links. Whatever files the scene names are taken, wherever they are on this machine: for
    // a stranger's scene check the names first, or embed by a callback (SetEmbeddedFileWriteCallback after
    // `Initialize`, which forgets an earlier one).
    bool Export(FbxDocument* document, bool nonBlocking = false);
    // True while a non-blocking export runs; afterwards, once, hands out its result.
    bool IsExporting(bool& exportResult);

    bool GetExportOptions();
    // Pose scenes that stand inside an open container.
    bool GetExportOptions(FbxIO* container);
    bool Export(FbxDocument* document, FbxIO* container);

    // The version strings that the chosen writer takes, ending in null.
    const char* const* GetCurrentWritableVersions();
    // Ignored unless width, height and mode are all given. No file keeps it.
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

protected:
    void Construct(const FbxObject* from) override;
    void Destruct(bool recursive) override;

private:
    bool FileCreate();
    void Reset();
    bool EnsureWriter();
    bool ExportProcess(FbxDocument* document);

    std::unique_ptr<FbxWriter> mWriter;
    FbxStream* mStream = nullptr;
    void* mStreamData = nullptr;
    FbxString mFileExportVersion;
    FbxSceneRenamer::ERenamingMode mRenamingMode = FbxSceneRenamer::eNone;
    FbxIOFileHeaderInfo mHeaderInfo;
    FbxWeakPtr<FbxEmbeddedFileCallback> mEmbeddedFileWriteCallback;
};

}  // namespace fbxsdk
