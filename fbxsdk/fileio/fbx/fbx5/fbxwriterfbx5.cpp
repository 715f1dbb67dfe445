// The writer as the exporter sees it: creating and closing a file of its own, and the frame around a write.
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5.h"

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxrenamingstrategy.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5_impl.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbxfilework.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/geometry/fbxgeometryconverter.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

constexpr int kFileVersion = 5800;
// Asks for a scene without the pivots and surfaces that it didn't know.
constexpr char kOldestExportVersion[] = "FBX53_MB55";
constexpr double kResamplingRate = 30.0;

}  // namespace

FbxWriterFbx5_Impl::FbxWriterFbx5_Impl(FbxManager& manager, FbxExporter& exporter, FbxStatus& status)
    : FbxWriterFbxBase(exporter.GetIOSettings()), mManager(manager), mExporter(exporter), mStatus(status) {}

FbxWriterFbx5_Impl::~FbxWriterFbx5_Impl() = default;

// -- Creating and closing --

FbxWriterFbx5::FbxWriterFbx5(FbxManager& manager, FbxExporter& exporter, int pluginId, FbxStatus& status)
    : FbxWriterFbx(manager, exporter, pluginId, status),
      mImpl(std::make_unique<FbxWriterFbx5_Impl>(manager, exporter, status)) {}

// Defined here, where FbxWriterFbx5_Impl is a complete type. The header only declares it, and the
// unique_ptr couldn't delete it there.
FbxWriterFbx5::~FbxWriterFbx5() = default;

// Shared by both FileCreate overloads: it prepares the container and the exporter's header, and
// the callable opens the path or the stream.
template <class Create>
bool FbxWriterFbx5::CreateProject(Create create) {
    return RunFileWork(mStatus, FbxStatus::eUnknownError, [&] {
        FbxIO& container = MakeContainer(FbxIO::e32Bit);
        container.SetIsBeforeVersion6(true);
        FbxIOFileHeaderInfo* headerInfo = mImpl->mExporter.GetFileHeaderInfo();
        // The header must be filled in before create runs, as it is handed on to ProjectCreate.
        headerInfo->mFileVersion = kFileVersion;
        headerInfo->mCreationTimeStampPresent = false;
        // Everything but eASCII is binary, so eENCRYPTED sets both flags.
        return create(container, mExportMode != eASCII, mExportMode == eENCRYPTED, headerInfo);
    });
}

bool FbxWriterFbx5::FileCreate(const char* fileName) {
    return CreateProject([&](FbxIO& container, bool binary, bool encrypted, FbxIOFileHeaderInfo* headerInfo) {
        // Joins the name with the current work path before the container sees it.
        const FbxString path = FbxPathUtils::Bind(FbxGetCurrentWorkPath(), fileName);
        return container.ProjectCreate(path, this, binary, encrypted, headerInfo);
    });
}

bool FbxWriterFbx5::FileCreate(FbxStream* stream, void* streamData) {
    return CreateProject([&](FbxIO& container, bool binary, bool encrypted, FbxIOFileHeaderInfo* headerInfo) {
        return container.ProjectCreate(stream, streamData, this, binary, encrypted, headerInfo);
    });
}

void FbxWriterFbx5::GetWriteOptions() {}

// -- Writing --

bool FbxWriterFbx5::Write(FbxDocument* document) {
    if (!document || !document->Is<FbxScene>()) {
        mStatus.SetCode(FbxStatus::eUnknownError,
                        document ? "Document not supported" : "Invalid document handle");
        return false;
    }
    return RunFileWork(mStatus, FbxStatus::eUnknownError, [&] {
        const FbxNumericLocale locale;
        FbxScene& scene = static_cast<FbxScene&>(*document);
        // Set up before the scene is touched, so that PostprocessScene runs however the lambda is
        // left.
        const FbxScopeGuard endScene([&] { PostprocessScene(scene); });
        PreprocessScene(scene);
        // A null container selects the one that FileCreate made.
        return Write(document, nullptr);
    });
}

// Both ways of writing end here. Names are encoded only while the sections and the end of the file
// are written, and every way out restores them and lets go of the container.
bool FbxWriterFbx5::Write(FbxDocument* document, FbxIO* container) {
    if (!document || !document->Is<FbxScene>()) return false;
    FbxWriterFbx5_Impl& impl = *mImpl;
    // The caller's container may not outlive this call, so the pointer is cleared on each return,
    // the failing one included.
    const FbxScopeGuard forgetContainer([&] { impl.mContainer = nullptr; });
    impl.mContainer = container ? container : mOwnContainer.get();
    if (!impl.mContainer) {
        mStatus.SetCode(FbxStatus::eUnknownError, "File not created");
        return false;
    }
    FbxScene& scene = static_cast<FbxScene&>(*document);
    // In these files objects find each other by their names.
    FbxRenamingStrategyFbx5 names;
    // Declared before the names are encoded, so that they also come back when writing is left
    // early. Guards run in reverse order: names first, then the container.
    const FbxScopeGuard restoreNames([&] { names.RestoreNames(); });
    names.EncodeScene(&scene);

    const bool isWritten = impl.WriteSections(scene);
    // The caller finishes its own container, so neither FinishFile nor mIsComplete is touched for
    // it.
    if (container) return isWritten;
    // FinishFile stands on the left of && so that it runs even after a section has failed. The
    // result is true only if both succeeded.
    mIsComplete = impl.FinishFile(scene) && isWritten;
    return mIsComplete;
}

bool FbxWriterFbx5::PreprocessScene(FbxScene& scene) {
    // Only this exact version string changes the scene; with any other the function has no effect.
    if (mFileExportVersion != kOldestExportVersion) return false;
    FbxNode* root = scene.GetRootNode();
    // Must come before the pivots are converted, as that step rewrites the animation.
    mImpl->ForceKFCurveNodesOnTRS(*root);
    // Pivots go into keys and points, where they don't count twice.
    constexpr bool kKeyReduce = true, kNoCentring = true, kResetLimits = false;
    root->ResetPivotSetAndConvertAnimation(kResamplingRate, kKeyReduce, kNoCentring, kResetLimits);
    FbxGeometryConverter converter(&mManager);
    // Goes over a list collected beforehand, so replacing attributes during the loop doesn't
    // disturb it.
    for (FbxNode* node : scene.GetSrcObjects<FbxNode>())
        converter.ConvertNurbsSurfaceToNurbsInPlace(node);
    return false;
}

bool FbxWriterFbx5::PostprocessScene(FbxScene&) {
    // Undoes nothing: it only tells whether the version was the one for which PreprocessScene
    // converts the scene.
    return mFileExportVersion == kOldestExportVersion;
}

}  // namespace fbxsdk
