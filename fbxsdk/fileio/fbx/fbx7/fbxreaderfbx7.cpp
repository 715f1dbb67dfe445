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

// Passes over a null pointer and leaves null behind, so an owner can call it again, as Reset() and
// then the destructor of the header info do.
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

// Id 0 stands for the root node once there is a scene. Without a scene it is looked up like other
// ids, and an id that isn't in the map gives null.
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

// The earlier info is destroyed first, since the assignment would drop the last hold on it here.
// The result is true even when ReadDocumentInfo() gives null, so users of mSceneInfo have to test
// it.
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
    : FbxReaderFbx(manager, importer, pluginId, status, std::move(impl)) {}

FbxReaderFbx7_Impl& FbxReaderFbx7::GetImpl() const {
    // Both constructors hand an FbxReaderFbx7_Impl to the base class, which is what makes this
    // downcast valid. A derived reader must pass one as well.
    return static_cast<FbxReaderFbx7_Impl&>(*mSections);
}

// The setting belongs to the container, so it is made anew for each one; OpenProject() may need
// two for a single file.
void FbxReaderFbx7_Impl::MakeContainer(bool wideHeaders) {
    FbxReaderFbxBase::MakeContainer(wideHeaders);
    mContainer->Fbx7Support(true);
}

// Tries the file with wide record headers and, if that fails, closes it and tries once more with a
// new container for narrow ones. The header info lives only for this call, so what is needed later
// moves to the impl or is copied to the importer.
bool FbxReaderFbx7::OpenProject(const Open& open) {
    FbxReaderFbx7_Impl& impl = GetImpl();
    FbxReaderFbx7_Impl::Fbx7FileHeaderInfo headerInfo(impl);
    impl.MakeContainer(true);
    if (!open(*impl.mOwnContainer, &headerInfo)) {
        // Files before version 7500 have narrow record headers.
        FileClose();
        impl.MakeContainer(false);
        if (!open(*impl.mOwnContainer, &headerInfo)) return false;
    }
    // The swap hands the new scene info to the impl and that of an earlier opening to the local
    // header info, whose destructor destroys it. A plain assignment would leave two owners of one
    // object.
    std::swap(headerInfo.mSceneInfo, impl.mHeaderSceneInfo);
    if (impl.mParseGlobalSettings) impl.ReadGlobalSettings(impl.mOpenTimeGlobalSettings, true);
    if (impl.mParseStatistics) impl.ReadDefinitionSectionForStats();

    // Field by field, because the scene info stays with the impl and must not get a second owner.
    if (FbxIOFileHeaderInfo* target = impl.mImporter.GetFileHeaderInfo()) {
        target->mDefaultRenderResolution = headerInfo.mDefaultRenderResolution;
        target->mCreationTimeStampPresent = headerInfo.mCreationTimeStampPresent;
        target->mCreationTimeStamp = headerInfo.mCreationTimeStamp;
        target->mCreator = headerInfo.mCreator;
        target->mFileVersion = headerInfo.mFileVersion;
    }
    return true;
}

// OpenProject() tests both members, so they have to be set before the file is opened.
bool FbxReaderFbx7::FileOpen(const char* fileName, EFileOpenSpecialFlags flags) {
    GetImpl().mParseGlobalSettings = flags & eParseForGlobalSettings;
    GetImpl().mParseStatistics = flags & eParseForStatistics;
    return FileOpen(fileName);
}

// -- What the file says --

bool FbxReaderFbx7::GetAxisInfo(FbxAxisSystem* axisSystem, FbxSystemUnit* systemUnit) {
    // These settings exist from the constructor on, so true doesn't mean that they came from the
    // file: OpenProject() fills them only under eParseForGlobalSettings. On false, the caller's
    // objects stay as they were.
    const FbxGlobalSettings* settings = GetImpl().mOpenTimeGlobalSettings;
    if (!axisSystem || !systemUnit || !settings) return false;
    *axisSystem = settings->GetAxisSystem();
    *systemUnit = settings->GetSystemUnit();
    return true;
}

bool FbxReaderFbx7::GetFrameRate(FbxTime::EMode& mode) {
    // The getter of the settings puts another mode in the place of the default one.
    mode = GetImpl().mOpenTimeGlobalSettings ? GetImpl().mOpenTimeGlobalSettings->TimeMode.Get()
                                             : FbxTime::eDefaultMode;
    // The mode is set in either case; false tells the caller that it is just the default one.
    return mode != FbxTime::eDefaultMode;
}

bool FbxReaderFbx7::GetStatistics(FbxStatistics* statistics) {
    if (!statistics) return false;
    // Without statistics the caller's object is reset, so it can't keep numbers from another file.
    if (!GetImpl().mStatistics) {
        statistics->Reset();
        return false;
    }
    *statistics = *GetImpl().mStatistics;
    return true;
}

// -- Read options --

bool FbxReaderFbx7::ReadOptions(bool parseFileAsNeeded) {
    // Looks for the options in the cheapest place first: the summary in the extension section,
    // then, if the caller allows parsing, the main section. The summary is tried only while no
    // section is open, which the container reports as -1.
    FbxReaderFbx7_Impl& impl = GetImpl();
    int section = 0;
    if (impl.MayHaveSummary() && impl.mContainer->ProjectGetCurrentSection() == -1 &&
        impl.ReadOptionsInExtensionSection(section))
        return true;
    if (impl.mHeaderSceneInfo) {
        // Done before parsing is ruled out, so the copy is there even when the result is false.
        // Destroying the last copy keeps repeated calls from piling them up.
        DestroyOwned(impl.mSceneInfoCopy);
        impl.mSceneInfoCopy = FbxDocumentInfo::Create(&mManager, "");
        impl.mSceneInfoCopy->Copy(*impl.mHeaderSceneInfo);
        impl.mSceneInfoCopy->SetSceneThumbnail(impl.mHeaderSceneInfo->GetSceneThumbnail());
    }
    if (!parseFileAsNeeded) return false;
    // A section that is already open belongs to the caller and stays open. One that is opened
    // below is closed again here.
    if (impl.mContainer->ProjectGetCurrentSection() != -1) {
        impl.ReadOptionsInMainSection();
        return true;
    }
    if (!impl.mContainer->ProjectOpenMainSection()) return false;
    impl.ReadOptionsInMainSection();
    impl.mContainer->ProjectCloseSection();
    // Comes after the main section is closed, and puts the options where the first step of this
    // method looks for them.
    if (impl.MayHaveSummary()) impl.WriteOptionsInExtensionSection(false);
    return true;
}

}  // namespace fbxsdk
