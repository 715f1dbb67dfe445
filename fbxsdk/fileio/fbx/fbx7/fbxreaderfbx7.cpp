// The reader as the importer sees it: opening and closing files, and what their headers say.
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7.h"

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxaxissystem.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbxfilework.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/fileio/fbxprogress.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxsystemunit.h"

namespace fbxsdk {

namespace {

template <class T>
void DestroyOwned(FbxWeakPtr<T>& object) {
    if (object) object->Destroy();
    object = nullptr;
}

}  // namespace

// -- State --

FbxReaderFbx7_Impl::FbxReaderFbx7_Impl(FbxManager& manager, FbxImporter& importer, FbxReaderFbx7& reader,
                                       FbxStatus& status)
    : FbxReaderFbxBase(manager, importer, reader, status),
      mOpenTimeGlobalSettings(FbxGlobalSettings::Create(&manager, "TempGlobalSettings")) {}

FbxReaderFbx7_Impl::~FbxReaderFbx7_Impl() {
    DestroyOwned(mOpenTimeGlobalSettings);
    mTemplates.Clear();
    DestroyOwned(mHeaderSceneInfo);
}

FbxObject* FbxReaderFbx7_Impl::FindObject(std::int64_t id) const {
    if (id == 0 && mScene) return mScene->GetRootNode();
    const auto found = mIdToObject.find(id);
    return found == mIdToObject.end() ? nullptr : found->second;
}

// -- Header --

FbxReaderFbx7_Impl::Fbx7FileHeaderInfo::~Fbx7FileHeaderInfo() {
    DestroyOwned(mSceneInfo);
}

void FbxReaderFbx7_Impl::Fbx7FileHeaderInfo::Reset() {
    FbxIOFileHeaderInfo::Reset();
    DestroyOwned(mSceneInfo);
}

bool FbxReaderFbx7_Impl::Fbx7FileHeaderInfo::ReadExtendedHeaderInformation(FbxIO*) {
    DestroyOwned(mSceneInfo);
    mSceneInfo = mReader.ReadDocumentInfo();
    return true;
}

// -- Opening and closing --

FbxReaderFbx7::FbxReaderFbx7(FbxManager& manager, FbxImporter& importer, int pluginId, FbxStatus& status)
    : FbxReaderFbx7(manager, importer, pluginId, status,
                    std::make_unique<FbxReaderFbx7_Impl>(manager, importer, *this, status)) {}

FbxReaderFbx7::FbxReaderFbx7(FbxManager& manager, FbxImporter& importer, int pluginId, FbxStatus& status,
                             std::unique_ptr<FbxReaderFbx7_Impl> impl)
    : FbxReader(manager, pluginId, status), mImpl(std::move(impl)) {
    SetIOSettings(importer.GetIOSettings());
}

FbxReaderFbx7::~FbxReaderFbx7() {
    if (IsFileOpen()) FileClose();
}

void FbxReaderFbx7_Impl::MakeContainer(bool wideHeaders) {
    mOwnContainer = std::make_unique<FbxIO>(wideHeaders ? FbxIO::e64Bit : FbxIO::e32Bit, mStatus);
    mOwnContainer->CacheSize(mIOSettings ? mIOSettings->GetIntProp("Import|AdvOptGrp|Cache|CacheSize", 8)
                                         : 8);
    mOwnContainer->Fbx7Support(true);
    mContainer = mOwnContainer.get();
}

template <class Open>
bool FbxReaderFbx7::OpenProject(Open open) {
    return RunFileWork(mStatus, FbxStatus::eInvalidFile, [&] {
        FbxReaderFbx7_Impl& impl = *mImpl;
        FbxReaderFbx7_Impl::Fbx7FileHeaderInfo headerInfo(impl);
        impl.MakeContainer(true);
        if (!open(*impl.mOwnContainer, &headerInfo)) {
            // Files before version 7500 have narrow record headers.
            FileClose();
            impl.MakeContainer(false);
            if (!open(*impl.mOwnContainer, &headerInfo)) return false;
        }
        std::swap(headerInfo.mSceneInfo, impl.mHeaderSceneInfo);
        if (impl.mParseGlobalSettings) impl.ReadGlobalSettings(impl.mOpenTimeGlobalSettings, true);
        if (impl.mParseStatistics) impl.ReadDefinitionSectionForStats();

        if (FbxIOFileHeaderInfo* target = impl.mImporter.GetFileHeaderInfo()) {
            target->mDefaultRenderResolution = headerInfo.mDefaultRenderResolution;
            target->mCreationTimeStampPresent = headerInfo.mCreationTimeStampPresent;
            target->mCreationTimeStamp = headerInfo.mCreationTimeStamp;
            target->mCreator = headerInfo.mCreator;
            target->mFileVersion = headerInfo.mFileVersion;
        }
        return true;
    });
}

bool FbxReaderFbx7::FileOpen(const char* fileName) {
    const FbxString path = FbxPathUtils::Bind(FbxGetCurrentWorkPath(), fileName);
    return OpenProject([&](FbxIO& container, FbxIOFileHeaderInfo* headerInfo) {
        return container.ProjectOpen(path, this, false, false, headerInfo);
    });
}

bool FbxReaderFbx7::FileOpen(FbxStream* stream, void* streamData) {
    return OpenProject([&](FbxIO& container, FbxIOFileHeaderInfo* headerInfo) {
        return container.ProjectOpen(stream, streamData, this, false, false, headerInfo);
    });
}

bool FbxReaderFbx7::FileOpen(FbxFile* file) {
    return OpenProject([&](FbxIO& container, FbxIOFileHeaderInfo* headerInfo) {
        return container.ProjectOpen(file, this, false, false, headerInfo);
    });
}

bool FbxReaderFbx7::FileOpen(const char* fileName, EFileOpenSpecialFlags flags) {
    mImpl->mParseGlobalSettings = flags & eParseForGlobalSettings;
    mImpl->mParseStatistics = flags & eParseForStatistics;
    return FileOpen(fileName);
}

bool FbxReaderFbx7::FileClose() {
    if (!IsFileOpen()) {
        mStatus.SetCode(FbxStatus::eUnknownError, "File not opened");
        return false;
    }
    const bool isClosed = mImpl->mOwnContainer->ProjectClose();
    mImpl->mOwnContainer.reset();
    mImpl->mContainer = nullptr;
    return isClosed;
}

bool FbxReaderFbx7::IsFileOpen() {
    return mImpl->mOwnContainer != nullptr;
}

bool FbxReaderFbx7::SupportsStreams() const {
    return true;
}

// -- What the file says --

int FbxReaderFbx7::GetImportMode() const {
    const FbxIO* container = mImpl->mContainer;
    if (!container || !container->IsBinary()) return 0;
    return container->IsEncrypted() ? 2 : 1;
}

void FbxReaderFbx7::GetVersion(int& major, int& minor, int& revision) {
    const int version = mImpl->mContainer ? mImpl->mContainer->ProjectGetSectionVersion(0) : 0;
    FbxIO::ProjectConvertVersionNumber(version, major, minor, revision);
}

bool FbxReaderFbx7::GetAxisInfo(FbxAxisSystem* axisSystem, FbxSystemUnit* systemUnit) {
    const FbxGlobalSettings* settings = mImpl->mOpenTimeGlobalSettings;
    if (!axisSystem || !systemUnit || !settings) return false;
    *axisSystem = settings->GetAxisSystem();
    *systemUnit = settings->GetSystemUnit();
    return true;
}

bool FbxReaderFbx7::GetFrameRate(FbxTime::EMode& mode) {
    // The getter of the settings puts another mode in the place of the default one.
    mode = mImpl->mOpenTimeGlobalSettings ? mImpl->mOpenTimeGlobalSettings->TimeMode.Get()
                                          : FbxTime::eDefaultMode;
    return mode != FbxTime::eDefaultMode;
}

bool FbxReaderFbx7::GetStatistics(FbxStatistics* statistics) {
    if (!statistics) return false;
    if (!mImpl->mStatistics) {
        statistics->Reset();
        return false;
    }
    *statistics = *mImpl->mStatistics;
    return true;
}

FbxDocumentInfo* FbxReaderFbx7::GetSceneInfo() {
    return mImpl->mSceneInfoCopy;
}

FbxArray<FbxTakeInfo*>* FbxReaderFbx7::GetTakeInfo() {
    return &mImpl->mTakeInfos;
}

void FbxReaderFbx7::SetProgressHandler(FbxProgress* progress) {
    mImpl->mProgress = progress;
}

void FbxReaderFbx7::SetEmbeddingExtractionFolder(const char* folder) {
    if (mImpl->mContainer) mImpl->mContainer->SetEmbeddingExtractionFolder(folder);
}

void FbxReaderFbx7::SetEmbeddedFileCallback(FbxEmbeddedFileCallback* callback) {
    if (mImpl->mContainer) mImpl->mContainer->SetEmbeddedFileCallback(callback);
}

// -- Read options --

bool FbxReaderFbx7::GetReadOptions(bool parseFileAsNeeded) {
    return GetReadOptions(nullptr, parseFileAsNeeded);
}

bool FbxReaderFbx7::GetReadOptions(FbxIO* container, bool parseFileAsNeeded) {
    return RunFileWork(mStatus, FbxStatus::eInvalidFile, [&] {
        FbxReaderFbx7_Impl& impl = *mImpl;
        const FbxScopeGuard restoreContainer([&] { impl.mContainer = impl.mOwnContainer.get(); });
        if (container) impl.mContainer = container;
        if (!impl.mContainer) {
            mStatus.SetCode(FbxStatus::eUnknownError, "File not opened");
            return false;
        }
        int section = 0;
        if (impl.MayHaveSummary() && impl.mContainer->ProjectGetCurrentSection() == -1 &&
            impl.ReadOptionsInExtensionSection(section))
            return true;
        if (impl.mHeaderSceneInfo) {
            DestroyOwned(impl.mSceneInfoCopy);
            impl.mSceneInfoCopy = FbxDocumentInfo::Create(&mManager, "");
            impl.mSceneInfoCopy->Copy(*impl.mHeaderSceneInfo);
            impl.mSceneInfoCopy->SetSceneThumbnail(impl.mHeaderSceneInfo->GetSceneThumbnail());
        }
        if (!parseFileAsNeeded) return false;
        if (impl.mContainer->ProjectGetCurrentSection() != -1) {
            impl.ReadOptionsInMainSection();
            return true;
        }
        if (!impl.mContainer->ProjectOpenMainSection()) return false;
        impl.ReadOptionsInMainSection();
        impl.mContainer->ProjectCloseSection();
        if (impl.MayHaveSummary()) impl.WriteOptionsInExtensionSection(false);
        return true;
    });
}

}  // namespace fbxsdk
