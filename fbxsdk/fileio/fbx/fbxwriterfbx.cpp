#include "fbxsdk/fileio/fbx/fbxwriterfbx.h"

#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbxiosettings.h"

namespace fbxsdk {

FbxWriterFbx::FbxWriterFbx(FbxManager& manager, FbxExporter& exporter, int pluginId, FbxStatus& status)
    : FbxWriter(manager, pluginId, status) {
    SetIOSettings(exporter.GetIOSettings());
}

FbxWriterFbx::~FbxWriterFbx() {
    // The container closes the file at its own end, whatever that runs into.
    if (mOwnContainer && !mIsComplete) mOwnContainer->ProjectDiscard();
}

FbxIO& FbxWriterFbx::MakeContainer(FbxIO::BinaryType type) {
    if (!mOwnContainer) {
        mOwnContainer = std::make_unique<FbxIO>(type, mStatus);
        const FbxIOSettings* settings = GetIOSettings();
        mOwnContainer->CacheSize(settings ? settings->GetIntProp("Export|AdvOptGrp|Cache|CacheSize", 8) : 8);
    }
    mIsComplete = false;
    return *mOwnContainer;
}

bool FbxWriterFbx::FileClose() {
    if (!mOwnContainer) {
        mStatus.SetCode(FbxStatus::eUnknownError, "File not opened");
        return false;
    }
    // Only a whole document may take the place of an older file.
    if (!mIsComplete) mOwnContainer->ProjectDiscard();
    const bool isClosed = mOwnContainer->ProjectClose();
    mOwnContainer.reset();
    return isClosed;
}

bool FbxWriterFbx::IsFileOpen() {
    return mOwnContainer != nullptr;
}

bool FbxWriterFbx::SupportsStreams() const {
    return true;
}

}  // namespace fbxsdk
