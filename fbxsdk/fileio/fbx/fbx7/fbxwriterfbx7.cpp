// The writer as the exporter sees it: creating and closing the file, and the frame around a write.
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7.h"

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbxfilework.h"
#include "fbxsdk/fileio/fbxioevents.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/fileio/fbxprogress.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

// These two belong together: GetFbxVersion falls back to the first, and GetRulesVersion then
// answers with the second. A newer version has to change both.
constexpr int kNewestFbxVersion = 7700;
constexpr int kNewestExportVersion = 202000;

}  // namespace

// -- State --

FbxWriterFbx7_Impl::FbxWriterFbx7_Impl(FbxManager& manager, FbxExporter& exporter, FbxWriterFbx7& writer,
                                       FbxStatus& status)
    : FbxWriterFbxBase(exporter.GetIOSettings()), mManager(manager), mStatus(status), mWriter(writer) {}

FbxWriterFbx7_Impl::~FbxWriterFbx7_Impl() = default;

// The address serves as the id, so it is unique only among objects that exist at the same time and
// differs from one run to the next. No object may be destroyed and another made in its place
// between the writing of a record and of the links to it. The root node of the scene is always 0.
std::int64_t FbxWriterFbx7_Impl::GetObjectId(const FbxObject* object) const {
    if (mScene && object == mScene->GetRootNode()) return 0;
    return static_cast<std::int64_t>(reinterpret_cast<std::intptr_t>(object));
}

int FbxWriterFbx7_Impl::GetExportVersion() const {
    return FbxFileVersionStrToInt(mWriter.mFileExportVersion);
}

int FbxWriterFbx7_Impl::GetFbxVersion() const {
    switch (const int version = GetExportVersion()) {
        case 201100:
        case 201200:
        case 201300:
        case 201400:
            // 201100 gives 7100 and 201400 gives 7400.
            return 7000 + version % 1000;
        case 201600:
        case 201800:
            return 7500;
        default:
            return kNewestFbxVersion;
    }
}

// Export versions without a case in GetFbxVersion get the newest file version, so they must follow
// the newest rules too: 201900 would give a 7700 file and the rules of 202000. 201200 stays
// 201200.
int FbxWriterFbx7_Impl::GetRulesVersion() const {
    return GetFbxVersion() == kNewestFbxVersion ? kNewestExportVersion : GetExportVersion();
}

void FbxWriterFbx7_Impl::StepProgress(const FbxObject* object) {
    // While the progress is paused, mCancelled keeps the value of the last step.
    if (!mProgress || mProgressPaused) return;
    mProgress->Update(1.0f, object->GetName());
    mCancelled = mProgress->IsCanceled();
}

void FbxWriterFbx7_Impl::WriteSectionComments(const char* title) {
    mContainer->WriteComments("");
    mContainer->WriteComments(title);
    mContainer->WriteComments("------------------------------------------------------------------");
    mContainer->WriteComments("");
}

// -- Creating and closing --

FbxWriterFbx7::FbxWriterFbx7(FbxManager& manager, FbxExporter& exporter, int pluginId, FbxStatus& status)
    : FbxWriterFbx(manager, exporter, pluginId, status),
      mImpl(std::make_unique<FbxWriterFbx7_Impl>(manager, exporter, *this, status)) {}

FbxWriterFbx7::FbxWriterFbx7(FbxManager& manager, FbxExporter& exporter, EExportMode mode, int pluginId,
                             FbxStatus& status)
    : FbxWriterFbx7(manager, exporter, pluginId, status) {
    SetExportMode(mode);
}

// Has to be defined here, where FbxWriterFbx7_Impl is a complete type; the header only declares
// it, and the unique_ptr needs the whole class to delete it.
FbxWriterFbx7::~FbxWriterFbx7() = default;

template <class Create>
bool FbxWriterFbx7::CreateProject(Create create) {
    return RunFileWork(mStatus, FbxStatus::eUnknownError, [&] {
        // The settings were first taken when the writer was constructed. Taking them again lets
        // the file follow ones that were set since.
        mImpl->mIOSettings = GetIOSettings();
        // Must come before the version is asked for below. It is stored in the member, so that the
        // later write goes by the same version as the file that is created here.
        if (mImpl->GetExportVersion() < 0) mFileExportVersion = "FBX202000";
        const int version = mImpl->GetFbxVersion();
        // Records have 64-bit offsets from file version 7500 on and 32-bit ones before, so a 7400
        // file gets the smaller form.
        FbxIO& container = MakeContainer(version >= 7500 ? FbxIO::e64Bit : FbxIO::e32Bit);
        container.Fbx7Support(true);
        // Every mode but eASCII is binary, so eENCRYPTED sets both flags.
        return create(container, version, mExportMode != eASCII, mExportMode == eENCRYPTED);
    });
}

bool FbxWriterFbx7::FileCreate(const char* fileName) {
    return CreateProject([&](FbxIO& container, int version, bool binary, bool encrypted) {
        const FbxString path = FbxPathUtils::Bind(FbxGetCurrentWorkPath(), fileName);
        return container.ProjectCreateEmpty(path, this, version, binary, encrypted);
    });
}

bool FbxWriterFbx7::FileCreate(FbxStream* stream, void* streamData) {
    return CreateProject([&](FbxIO& container, int version, bool binary, bool encrypted) {
        return container.ProjectCreateEmpty(stream, streamData, this, version, binary, encrypted);
    });
}

void FbxWriterFbx7::GetWriteOptions() {
    FbxIOSettings* settings = GetIOSettings();
    if (!settings) return;
    settings->SetBoolProp("Export|AdvOptGrp|Fbx|EMBEDDED", true);
    settings->SetBoolProp("Export|AdvOptGrp|Fbx|COLLAPSE EXTERNALS", true);
    settings->SetBoolProp("Export|AdvOptGrp|Fbx|Compress_Arrays", true);
    FbxProperty skipped = settings->GetProperty("Export|AdvOptGrp|Fbx|Embedded_Skipped_Properties");
    if (!skipped.IsValid()) return;
    // Old entries go first, so that a second call doesn't add to the list. The new ones are named
    // "#0", "#1" and "#2".
    skipped.DestroyChildren();
    int index = 0;
    for (const char* name : {"thumbnail", "DescAbsoluteURL", "DescRelativeURL"}) {
        FbxProperty::Create(skipped, FbxStringDT, FbxString("#") + index++).Set(name);
    }
}

void FbxWriterFbx7::SetProgressHandler(FbxProgress* progress) {
    mImpl->mProgress = progress;
}

void FbxWriterFbx7::SetEmbeddedFileCallback(FbxEmbeddedFileCallback* callback) {
    // The callback isn't kept for later: without a container of its own the writer drops it, so it
    // has to be set once there is one.
    if (mOwnContainer) mOwnContainer->SetEmbeddedFileCallback(callback);
}

// -- Writing --

bool FbxWriterFbx7::Write(FbxDocument* document) {
    if (!document) {
        mStatus.SetCode(FbxStatus::eUnknownError, "Invalid document handle");
        return false;
    }
    // An error left in the status, such as one from creating the file, ends the write before any
    // scene is changed.
    if (mStatus.Error()) return false;
    return RunFileWork(mStatus, FbxStatus::eUnknownError, [&] {
        const FbxNumericLocale locale;
        // The guards run in the reverse order of their declaration, also when something throws:
        // first the plugins end, then the scenes are restored, then the end of the export is
        // announced, and last the document is forgotten. Listeners to the last event thus see the
        // scenes as they were before.
        const FbxScopeGuard forgetDocument([&] { mImpl->SetDocument(nullptr); });
        mImpl->SetDocument(document);
        const FbxScopeGuard announceEnd([&] { mManager.EmitPluginsEvent(FbxEventPostExport(document)); });
        mManager.EmitPluginsEvent(FbxEventPreExport(document));
        std::vector<FbxScene*> scenes;
        for (FbxDocument* member : GetDocumentHierarchy(document)) {
            if (member->Is<FbxScene>()) scenes.push_back(static_cast<FbxScene*>(member));
        }
        // Stands before the loop that changes the scenes, so that a failure halfway still restores
        // those already changed. PostprocessScene must therefore cope with a scene that
        // PreprocessScene hasn't reached.
        const FbxScopeGuard restoreScenes([&] {
            for (FbxScene* scene : scenes)
                PostprocessScene(*scene);
        });
        for (FbxScene* scene : scenes)
            PreprocessScene(*scene);
        FbxScene* scene = mImpl->mScene;
        if (!scene) return Write(document, nullptr);

        // Set up before PluginsWriteBegin, so that the plugins are told of the end even if their
        // beginning throws.
        const FbxScopeGuard endPlugins([&] { PluginsWriteEnd(*scene); });
        PluginsWriteBegin(*scene);
        return Write(document, nullptr);
    });
}

}  // namespace fbxsdk
