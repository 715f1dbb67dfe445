/*
 * Opens and closes an FBX file for the importer and answers questions about it before the read.
 * The three ways to open differ just in the call on the container; each hands it as a function to
 * TryToOpen, which runs the version's OpenProject and makes sure that a failure leaves an error.
 * State lies in mSections: mOwnContainer is the opened file, and mContainer is what is being read,
 * which can be a caller's for the time of one call. An open file is needed for closing, for the
 * read options without a caller's container, and before the extraction folder or callback is set.
 */
#include "fbxsdk/fileio/fbx/fbxreaderfbx.h"

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/fileio/fbxfilework.h"
#include "fbxsdk/fileio/fbximporter.h"

namespace fbxsdk {

FbxReaderFbx::FbxReaderFbx(FbxManager& manager, FbxImporter& importer, int pluginId, FbxStatus& status,
                           std::unique_ptr<FbxReaderFbxBase> sections)
    : FbxReader(manager, pluginId, status), mSections(std::move(sections)) {
    SetIOSettings(importer.GetIOSettings());
}

// Defined here because the header merely declares FbxReaderFbxBase, and the unique_ptr needs the
// whole class to delete it.
FbxReaderFbx::~FbxReaderFbx() = default;

// -- Opening and closing --

bool FbxReaderFbx::TryToOpen(const Open& open) {
    return RunFileWork(mStatus, FbxStatus::eInvalidFile, [&] {
        // An error that the opening has set is more exact than the general one below, so that one
        // is used just when there is none.
        if (OpenProject(open)) return true;
        // The container says nothing when the version doesn't fit the width of its record headers.
        if (!mStatus.Error())
            mStatus.SetCode(FbxStatus::eInvalidFile, "File is corrupted %s",
                            mSections->mContainer->GetFilename());
        return false;
    });
}

bool FbxReaderFbx::FileOpen(const char* fileName) {
    const FbxString path = FbxPathUtils::Bind(FbxGetCurrentWorkPath(), fileName);
    return TryToOpen([&](FbxIO& container, FbxIOFileHeaderInfo* headerInfo) {
        return container.ProjectOpen(path, this, false, false, headerInfo);
    });
}

bool FbxReaderFbx::FileOpen(FbxStream* stream, void* streamData) {
    return TryToOpen([&](FbxIO& container, FbxIOFileHeaderInfo* headerInfo) {
        return container.ProjectOpen(stream, streamData, this, false, false, headerInfo);
    });
}

bool FbxReaderFbx::FileOpen(FbxFile* file) {
    return TryToOpen([&](FbxIO& container, FbxIOFileHeaderInfo* headerInfo) {
        return container.ProjectOpen(file, this, false, false, headerInfo);
    });
}

void FbxReaderFbx::TakeDefaultRenderResolution() {
    // Cleared first, so that the values of an earlier file don't stay when this one has none.
    // Width, height and mode are all needed: 1920 by 0 leaves it cleared. The camera name may be
    // empty.
    mDefaultRenderResolution.Reset();
    const FbxIODefaultRenderResolution& said =
        mSections->mImporter.GetFileHeaderInfo()->mDefaultRenderResolution;
    if (said.mResolutionW != 0.0 && said.mResolutionH != 0.0 && !said.mResolutionMode.IsEmpty())
        SetDefaultRenderResolution(said.mCameraName, said.mResolutionMode, said.mResolutionW,
                                   said.mResolutionH);
}

bool FbxReaderFbx::FileClose() {
    if (!IsFileOpen()) {
        mStatus.SetCode(FbxStatus::eUnknownError, "File not opened");
        return false;
    }
    // The result is kept because the container is destroyed next. The plain pointer to it has to
    // go as well, since other methods take null as the sign that no file is open.
    const bool isClosed = mSections->mOwnContainer->ProjectClose();
    mSections->mOwnContainer.reset();
    mSections->mContainer = nullptr;
    return isClosed;
}

bool FbxReaderFbx::IsFileOpen() {
    return mSections->mOwnContainer != nullptr;
}

bool FbxReaderFbx::SupportsStreams() const {
    return true;
}

bool FbxReaderFbx::HasKeptDocument() const {
    // Follows the last OpenForRead: true before the first one, and after one that failed early or
    // met a wrong password.
    return !mSections->mHasOpened;
}

// -- What the file says --

int FbxReaderFbx::GetImportMode() const {
    const FbxIO* container = mSections->mContainer;
    // The answer 0 stands for an ASCII file and also for no open file.
    if (!container || !container->IsBinary()) return 0;
    return container->IsEncrypted() ? 2 : 1;
}

void FbxReaderFbx::GetVersion(int& major, int& minor, int& revision) {
    const int version = mSections->mContainer ? mSections->mContainer->ProjectGetSectionVersion(0) : 0;
    FbxIO::ProjectConvertVersionNumber(version, major, minor, revision);
}

bool FbxReaderFbx::GetReadOptions(bool parseFileAsNeeded) {
    return GetReadOptions(nullptr, parseFileAsNeeded);
}

bool FbxReaderFbx::GetReadOptions(FbxIO* container, bool parseFileAsNeeded) {
    return RunFileWork(mStatus, FbxStatus::eInvalidFile, [&] {
        // Set up before the switch, so that the reader's own container comes back on each way out,
        // exceptions included. A caller's container may not outlive this call.
        const FbxScopeGuard restoreContainer([&] { mSections->mContainer = mSections->mOwnContainer.get(); });
        if (container) mSections->mContainer = container;
        // Taken anew, as the settings can have been replaced since the sections were made.
        mSections->mIOSettings = GetIOSettings();
        if (mSections->mContainer) return ReadOptions(parseFileAsNeeded);
        mStatus.SetCode(FbxStatus::eUnknownError, "File not opened");
        return false;
    });
}

FbxDocumentInfo* FbxReaderFbx::GetSceneInfo() {
    return mSections->mSceneInfoCopy;
}

FbxArray<FbxTakeInfo*>* FbxReaderFbx::GetTakeInfo() {
    return &mSections->mTakeInfos;
}

// -- For the read --

void FbxReaderFbx::SetProgressHandler(FbxProgress* progress) {
    mSections->mProgress = progress;
}

void FbxReaderFbx::SetEmbeddingExtractionFolder(const char* folder) {
    // Without an open file the folder is dropped and not remembered, so it has to be set after
    // opening.
    if (mSections->mContainer) mSections->mContainer->SetEmbeddingExtractionFolder(folder);
}

void FbxReaderFbx::SetEmbeddedFileCallback(FbxEmbeddedFileCallback* callback) {
    if (mSections->mContainer) mSections->mContainer->SetEmbeddedFileCallback(callback);
}

}  // namespace fbxsdk
