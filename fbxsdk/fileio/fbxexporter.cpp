/*
 * Writes a document to a file or stream through a writer that the plugin registry creates for the
 * chosen format. Initialize only records the target; Export then creates the file, writes, closes
 * and drops the writer, either on the calling thread or on a worker. Both ways share the writer,
 * status and progress, so whatever replaces these waits for the worker first. A second path writes
 * a document into a container that is already open, with a local FBX 5 writer instead of the
 * shared one.
 */
#include "fbxsdk/fileio/fbxexporter.h"

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxstream.h"
#include "fbxsdk/base/fbxtimecode.h"
#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5.h"
#include "fbxsdk/fileio/fbxembeddedfilecallback.h"
#include "fbxsdk/fileio/fbxiopluginregistry.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

void FbxExporter::Construct(const FbxObject* from) {
    FbxIOBase::Construct(from);
    Reset();
}

void FbxExporter::Destruct(bool recursive) {
    // The worker uses this object's members, so it has to finish before the base class takes the
    // object down.
    Reset();
    FbxIOBase::Destruct(recursive);
    // A caller may have chosen another meaning of times for this export.
    FbxTCSetDefinition(127);
}

void FbxExporter::Reset() {
    // Must come first: a running export still uses the writer and the stream that are dropped
    // below.
    mWorker.Wait();
    mWriter.reset();
    mStatus.Clear();
    mHeaderInfo.mDefaultRenderResolution.Reset();
    // Both Initialize functions come through here, so a callback or a render resolution has to be
    // set after them. The export version and renaming mode aren't touched and carry over.
    mEmbeddedFileWriteCallback = nullptr;
    mStream = nullptr;
    mStreamData = nullptr;
}

bool FbxExporter::Initialize(const char* fileName, int fileFormat, FbxIOSettings* ioSettings) {
    Reset();
    SetOrCreateIOSettings(ioSettings, false);
    // A negative format asks for detection from the file name; zero and above are taken as given.
    mFileFormat = fileFormat < 0 ? DetectWriterFileFormat(fileName) : fileFormat;
    return FbxIOBase::Initialize(fileName, mFileFormat, ioSettings);
}

bool FbxExporter::Initialize(FbxStream* stream, void* streamData, int fileFormat, FbxIOSettings* ioSettings) {
    Reset();
    SetOrCreateIOSettings(ioSettings, false);
    mFileFormat = stream && fileFormat < 0 ? stream->GetWriterID() : fileFormat;
    mStream = stream;
    mStreamData = streamData;
    // Nothing is opened yet. Whether the format's writer can use a stream shows only in
    // FileCreate.
    return true;
}

bool FbxExporter::SetFileExportVersion(FbxString version, FbxSceneRenamer::ERenamingMode renamingMode) {
    mFileExportVersion = version;
    mRenamingMode = renamingMode;
    // A writer exists here already if GetExportOptions made one; a later one receives both values
    // during the export.
    if (mWriter) {
        mWriter->SetRenamingMode(renamingMode);
        mWriter->SetFileExportVersion(version);
    }
    return true;
}

// -- Exporting --

bool FbxExporter::Export(FbxDocument* document, bool nonBlocking) {
    // An earlier export in the background must end before its progress and writer are used again.
    mWorker.Wait();
    mProgress.Reset();
    if (!nonBlocking) return ExportProcess(document);
    // The document is captured as a plain pointer, so the caller must keep it alive until the
    // worker is done; IsExporting gives the result.
    return StartWorker([this, document] { return ExportProcess(document); });
}

bool FbxExporter::IsExporting(bool& exportResult) {
    return mWorker.IsRunning(exportResult);
}

bool FbxExporter::EnsureWriter() {
    // A writer left by GetExportOptions is used again, so the export runs with the same one.
    if (!mWriter) {
        const FbxIOPluginRegistry& registry = *GetFbxManager()->GetIOPluginRegistry();
        mWriter.reset(registry.CreateWriter(*GetFbxManager(), *this, mFileFormat));
    }
    // The caller may have given others since, or ended them.
    if (mWriter) mWriter->SetIOSettings(mIOSettings);
    return mWriter != nullptr;
}

bool FbxExporter::FileCreate() {
    if (!mStream && mFileName.IsEmpty()) return false;
    if (!EnsureWriter()) return false;
    if (mStream && !mWriter->SupportsStreams()) return false;
    // A writer made just now doesn't know the version yet, and it needs it before the file is
    // created.
    mWriter->SetFileExportVersion(mFileExportVersion);
    return mStream ? mWriter->FileCreate(mStream, mStreamData) : mWriter->FileCreate(mFileName);
}

bool FbxExporter::ExportProcess(FbxDocument* document) {
    // Creating the file first would cost the user an older one of its name.
    if (!document) {
        mStatus.SetCode(FbxStatus::eUnknownError, "Invalid document handle");
        return false;
    }
    if (!FileCreate()) {
        // Dropped so that the next attempt starts with a new writer.
        mWriter.reset();
        mStatus.SetCode(FbxStatus::eUnknownError, "File not created");
        return false;
    }
    mWriter->SetProgressHandler(&mProgress);
    mWriter->SetEmbeddedFileCallback(mEmbeddedFileWriteCallback);
    mWriter->SetRenamingMode(mRenamingMode);
    // This changes the caller's document, and does so before Write so that the writer sees the new
    // URLs.
    if (FbxDocumentInfo* info = document->GetDocumentInfo()) {
        const FbxString url = FbxPathUtils::Clean(GetFileName());
        info->SrcDocumentUrl.Set(url);
        info->DocumentUrl.Set(url);
    }
    const bool isWritten = mWriter->Write(document);
    // A full disk may show only when the last bytes go out.
    const bool isClosed = mWriter->FileClose();
    mWriter.reset();
    // A cancellation that comes too late to stop Write leaves the status alone.
    if (!isWritten && mProgress.IsCanceled()) mStatus.SetCode(FbxStatus::eUnknownError, "Export cancelled");
    mProgress.Complete("");
    return isWritten && isClosed;
}

bool FbxExporter::GetExportOptions() {
    if (!EnsureWriter()) {
        mStatus.SetCode(FbxStatus::eUnknownError, "File not created");
        return false;
    }
    // The writer stays in mWriter afterwards, ready for the next export.
    mWriter->GetWriteOptions();
    return true;
}

// -- Pose scenes inside an open container --

bool FbxExporter::GetExportOptions(FbxIO* container) {
    if (!container) mStatus.SetCode(FbxStatus::eUnknownError, "File not created");
    return container != nullptr;
}

bool FbxExporter::Export(FbxDocument* document, FbxIO* container) {
    if (!GetExportOptions(container)) return false;
    // What went wrong before must not stop the writer now, unless it went wrong with this container.
    if (&container->GetStatus() != &mStatus) mStatus.Clear();
    // It reports into this exporter's status and leaves mWriter alone.
    FbxWriterFbx5 writer(*GetFbxManager(), *this, mFileFormat, mStatus);
    if (InNestedDocument(*container, [&] { return writer.Write(document, container); })) return true;
    mStatus.SetCode(FbxStatus::eUnknownError, "Out of disk space");
    return false;
}

// -- Settings --

const char* const* FbxExporter::GetCurrentWritableVersions() {
    return GetFbxManager()->GetIOPluginRegistry()->GetWritableVersions(mFileFormat);
}

void FbxExporter::SetDefaultRenderResolution(FbxString cameraName, FbxString resolutionMode, double width,
                                             double height) {
    // Unusable values leave the earlier setting in place: 1920 by 0 is ignored, while an empty
    // camera name is accepted.
    if (width <= 0.0 || height <= 0.0 || resolutionMode.IsEmpty()) return;
    mHeaderInfo.mDefaultRenderResolution = {true, cameraName, resolutionMode, width, height};
}

FbxIOFileHeaderInfo* FbxExporter::GetFileHeaderInfo() {
    // Points into the exporter, so it is valid only as long as the exporter lives.
    return &mHeaderInfo;
}

bool FbxExporter::IsFBX() const {
    return GetFbxManager()->GetIOPluginRegistry()->WriterIsFBX(mFileFormat);
}

void FbxExporter::TCSetDefinition(int definition) {
    // The definition isn't stored in the exporter; it holds until Destruct sets it again.
    FbxTCSetDefinition(definition);
}

}  // namespace fbxsdk
