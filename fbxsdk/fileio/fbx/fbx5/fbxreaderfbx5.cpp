// The reader as the importer sees it: opening and closing files, and the frame around a read.
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5.h"

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbxfilework.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiosettings.h"

namespace fbxsdk {

FbxReaderFbx5_Impl::FbxReaderFbx5_Impl(FbxManager& manager, FbxImporter& importer, FbxReaderFbx5& reader,
                                       FbxStatus& status)
    : FbxReaderFbxBase(manager, importer, reader, status) {
    mNodeNames.SetCaseSensitive(true);
}

FbxReaderFbx5_Impl::~FbxReaderFbx5_Impl() = default;

// -- Opening and closing --

FbxReaderFbx5::FbxReaderFbx5(FbxManager& manager, FbxImporter& importer, int pluginId, FbxStatus& status)
    : FbxReader(manager, pluginId, status),
      mImpl(std::make_unique<FbxReaderFbx5_Impl>(manager, importer, *this, status)) {
    SetIOSettings(importer.GetIOSettings());
}

FbxReaderFbx5::~FbxReaderFbx5() {
    if (IsFileOpen()) FileClose();
}

template <class Open>
bool FbxReaderFbx5::OpenProject(Open open) {
    return RunFileWork(mStatus, FbxStatus::eInvalidFile, [&] {
        FbxReaderFbx5_Impl& impl = *mImpl;
        mDefaultRenderResolution.Reset();
        impl.mOwnContainer = std::make_unique<FbxIO>(FbxIO::e32Bit, mStatus);
        const FbxIOSettings* settings = GetIOSettings();
        impl.mOwnContainer->CacheSize(settings ? settings->GetIntProp("Import|AdvOptGrp|Cache|CacheSize", 8)
                                               : 8);
        impl.mContainer = impl.mOwnContainer.get();
        FbxIOFileHeaderInfo* headerInfo = impl.mImporter.GetFileHeaderInfo();
        if (!open(*impl.mOwnContainer, headerInfo)) return false;

        const FbxIODefaultRenderResolution& resolution = headerInfo->mDefaultRenderResolution;
        if (resolution.mResolutionW != 0.0 && resolution.mResolutionH != 0.0 &&
            !resolution.mResolutionMode.IsEmpty())
            SetDefaultRenderResolution(resolution.mCameraName, resolution.mResolutionMode,
                                       resolution.mResolutionW, resolution.mResolutionH);
        return true;
    });
}

bool FbxReaderFbx5::FileOpen(const char* fileName) {
    const FbxString path = FbxPathUtils::Bind(FbxGetCurrentWorkPath(), fileName);
    return OpenProject([&](FbxIO& container, FbxIOFileHeaderInfo* headerInfo) {
        return container.ProjectOpen(path, this, false, false, headerInfo);
    });
}

bool FbxReaderFbx5::FileOpen(FbxStream* stream, void* streamData) {
    return OpenProject([&](FbxIO& container, FbxIOFileHeaderInfo* headerInfo) {
        return container.ProjectOpen(stream, streamData, this, false, false, headerInfo);
    });
}

bool FbxReaderFbx5::FileOpen(FbxFile* file) {
    return OpenProject([&](FbxIO& container, FbxIOFileHeaderInfo* headerInfo) {
        return container.ProjectOpen(file, this, false, false, headerInfo);
    });
}

bool FbxReaderFbx5::FileClose() {
    if (!IsFileOpen()) {
        mStatus.SetCode(FbxStatus::eUnknownError);
        return false;
    }
    const bool isClosed = mImpl->mOwnContainer->ProjectClose();
    mImpl->mOwnContainer.reset();
    mImpl->mContainer = nullptr;
    return isClosed;
}

bool FbxReaderFbx5::IsFileOpen() {
    return mImpl->mOwnContainer != nullptr;
}

bool FbxReaderFbx5::SupportsStreams() const {
    return true;
}

// -- What the file says --

int FbxReaderFbx5::GetImportMode() const {
    const FbxIO* container = mImpl->mContainer;
    if (!container || !container->IsBinary()) return 0;
    return container->IsEncrypted() ? 2 : 1;
}

void FbxReaderFbx5::GetVersion(int& major, int& minor, int& revision) {
    const int version = mImpl->mContainer ? mImpl->mContainer->ProjectGetSectionVersion(0) : 0;
    FbxIO::ProjectConvertVersionNumber(version, major, minor, revision);
}

FbxDocumentInfo* FbxReaderFbx5::GetSceneInfo() {
    return mImpl->mSceneInfoCopy;
}

FbxArray<FbxTakeInfo*>* FbxReaderFbx5::GetTakeInfo() {
    return &mImpl->mTakeInfos;
}

void FbxReaderFbx5::SetEmbeddingExtractionFolder(const char* folder) {
    if (mImpl->mContainer) mImpl->mContainer->SetEmbeddingExtractionFolder(folder);
}

void FbxReaderFbx5::SetEmbeddedFileCallback(FbxEmbeddedFileCallback* callback) {
    if (mImpl->mContainer) mImpl->mContainer->SetEmbeddedFileCallback(callback);
}

bool FbxReaderFbx5::GetReadOptions(bool parseFileAsNeeded) {
    return GetReadOptions(nullptr, parseFileAsNeeded);
}

bool FbxReaderFbx5::GetReadOptions(FbxIO* container, bool parseFileAsNeeded) {
    return RunFileWork(mStatus, FbxStatus::eInvalidFile, [&] {
        FbxReaderFbx5_Impl& impl = *mImpl;
        const FbxScopeGuard restoreContainer([&] { impl.mContainer = impl.mOwnContainer.get(); });
        if (container) impl.mContainer = container;
        if (!impl.mContainer) {
            mStatus.SetCode(FbxStatus::eUnknownError, "File not opened");
            return false;
        }
        if (impl.mContainer->ProjectGetCurrentSection() != -1) {
            if (parseFileAsNeeded) impl.ReadOptionsInMainSection();
            return parseFileAsNeeded;
        }
        int section = 0;
        if (impl.ReadOptionsInExtensionSection(section)) return true;
        if (!parseFileAsNeeded || !impl.mContainer->ProjectOpenMainSection()) return false;
        impl.SetIsBeforeVersion6WithMainSection();
        impl.ReadOptionsInMainSection();
        impl.mContainer->ProjectCloseSection();
        impl.WriteOptionsInExtensionSection(false);
        return true;
    });
}

// -- The read --

bool FbxReaderFbx5::Read(FbxDocument* document) {
    if (!document || !document->Is<FbxScene>()) {
        mStatus.SetCode(FbxStatus::eUnknownError,
                        document ? "Document not supported" : "Invalid document handle");
        return false;
    }
    return RunFileWork(mStatus, FbxStatus::eInvalidFile, [&] {
        const FbxNumericLocale locale;
        return Read(static_cast<FbxScene&>(*document), nullptr);
    });
}

bool FbxReaderFbx5::Read(FbxScene& scene, FbxIO* container) {
    FbxReaderFbx5_Impl& impl = *mImpl;
    const FbxScopeGuard restoreContainer([&] {
        impl.mContainer = impl.mOwnContainer.get();
        impl.ForgetObjects();
    });
    if (container) impl.mContainer = container;
    // Around a document inside another one the section is open already, and its layout known.
    const bool opensSection = impl.mContainer && impl.mContainer->ProjectGetCurrentSection() == -1;
    const bool isOpen = impl.OpenForRead(!container);
    if (isOpen && opensSection) impl.SetIsBeforeVersion6WithMainSection();

    // What the scene held goes even when there is nothing to put in its place.
    scene.Clear();
    impl.mScene = &scene;
    if (!isOpen || !impl.ReadSections(scene)) return false;
    impl.FixScene(scene);
    // A section may have met damaged data and gone on.
    return impl.GetOption("RelaxedFbxCheck", false) || !impl.IsFileDamaged();
}

}  // namespace fbxsdk
