/*
 * Supplies what the formats share in reading: default answers for questions a format need not
 * support, the opening of a file object, and the calls to extension plug-ins. A file object is
 * opened by its path if that exists on disk, otherwise from a temporary copy, and both ways end in
 * the format's own FileOpen by name. The copy has to outlast that call, since the format may go on
 * reading from it; it is deleted before another copy is made, or with the reader. PluginsReadBegin
 * and PluginsReadEnd enclose a read, and PluginsRead serves one plug-in in between.
 */
#include "fbxsdk/fileio/fbxreader.h"

#include <string>
#include <unordered_set>
#include <vector>

#include "fbxsdk/base/fbxfile.h"
#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/fileio/fbxiopluginregistry.h"
#include "fbxsdk/fileio/fbxnodefinder.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxplugin.h"
#include "fbxsdk/objects/fbxusernotification.h"

namespace fbxsdk {

FbxReader::FbxReader(FbxManager& manager, int pluginId, FbxStatus& status)
    : mStatus(status), mManager(manager), mPluginId(pluginId) {}

FbxReader::~FbxReader() {
    // The derived reader's destructor has already run, so a file it closes there no longer holds
    // the copy open.
    DeleteTemporaryCopy();
}

void FbxReader::DeleteTemporaryCopy() {
    if (!mTemporaryCopy.IsEmpty()) FbxFileUtils::Delete(mTemporaryCopy);
    mTemporaryCopy.Clear();
}

void FbxReader::GetVersion(int& major, int& minor, int& revision) {
    major = minor = revision = 0;
}

bool FbxReader::FileOpen(FbxStream*, void*) {
    return false;
}

bool FbxReader::HasKeptDocument() const {
    return false;
}

void FbxReader::PluginReadParameters(FbxObject&) {}

// Drops the flags: a format that can't parse ahead still opens the file.
bool FbxReader::FileOpen(const char* fileName, EFileOpenSpecialFlags) {
    return FileOpen(fileName);
}

bool FbxReader::GetAxisInfo(FbxAxisSystem*, FbxSystemUnit*) {
    return false;
}

bool FbxReader::GetStatistics(FbxStatistics*) {
    return false;
}

bool FbxReader::GetFrameRate(FbxTime::EMode& mode) {
    // Set in spite of the answer false, so that the caller's variable holds a defined mode either
    // way.
    mode = FbxTime::eDefaultMode;
    return false;
}

FbxDocumentInfo* FbxReader::GetSceneInfo() {
    return nullptr;
}

FbxArray<FbxTakeInfo*>* FbxReader::GetTakeInfo() {
    return nullptr;
}

bool FbxReader::GetDefaultRenderResolution(FbxString& cameraName, FbxString& resolutionMode, double& width,
                                           double& height) {
    // Until a resolution has been set, the four outputs keep what the caller put in.
    if (!mDefaultRenderResolution.mIsOK) return false;
    cameraName = mDefaultRenderResolution.mCameraName;
    resolutionMode = mDefaultRenderResolution.mResolutionMode;
    width = mDefaultRenderResolution.mResolutionW;
    height = mDefaultRenderResolution.mResolutionH;
    return true;
}

void FbxReader::SetDefaultRenderResolution(const char* cameraName, const char* resolutionMode, double width,
                                           double height) {
    if (!mDefaultRenderResolution.mIsOK) {
        mDefaultRenderResolution = {true, cameraName, resolutionMode, width, height};
    }
}

FbxIOSettings* FbxReader::GetIOSettings() {
    return mIOSettings;
}

void FbxReader::SetIOSettings(FbxIOSettings* ioSettings) {
    mIOSettings = ioSettings;
}

void FbxReader::SetProgressHandler(FbxProgress*) {}

void FbxReader::SetEmbeddingExtractionFolder(const char*) {}

void FbxReader::SetEmbeddedFileCallback(FbxEmbeddedFileCallback*) {}

bool FbxReader::SupportsStreams() const {
    return false;
}

namespace {

// Rewinds first, so that the copy is whole wherever the source stood; the source's old position is
// lost. 70000 bytes go over as 32768, 32768 and 4464, then a read of 0 ends the loop. A short
// write gives false.
bool CopyWhole(FbxFile& source, FbxFile& target) {
    std::vector<char> buffer(32768);
    source.Seek(0);
    while (const std::size_t size = source.Read(buffer.data(), buffer.size())) {
        if (target.Write(buffer.data(), size) != size) return false;
    }
    return true;
}

}  // namespace

bool FbxReader::FileOpen(FbxFile* file) {
    if (!file) return false;
    if (FbxFileUtils::Exist(file->GetFilePathName()))
        return FileOpen(FbxString(file->GetFilePathName()).Buffer());
    // Has to come before the name is overwritten, or an earlier copy would stay on disk with
    // nobody to delete it.
    DeleteTemporaryCopy();
    mTemporaryCopy = FbxPathUtils::GenerateFileName(nullptr, "kfbxreader");
    FbxFile copy;
    if (mTemporaryCopy.IsEmpty() || !copy.Open(mTemporaryCopy, FbxFile::eCreateWriteOnly, true)) return false;
    const bool isComplete = CopyWhole(*file, copy);
    // Close stands first so that it runs even after a failed copy, and so that buffered data is on
    // disk before the format opens the file by name. On failure the name is kept, and the
    // destructor deletes the partial copy.
    return copy.Close() && isComplete && FileOpen(mTemporaryCopy.Buffer());
}

bool FbxReader::CheckDuplicateNodeNames(FbxNode* root, FbxString& message) {
    if (!root) return true;
    FbxNodeFinderDuplicateName finder(nullptr);
    FbxWalkNodes(root, [&](FbxNode& node) {
        finder.CheckNodeName(node);
        return true;
    });
    std::unordered_set<std::string> names;
    for (const FbxNode* node : finder.GetDuplicateNodeArray()) {
        // The set lets a name into the message once, however many nodes share it: three nodes
        // called "Arm" add one line.
        if (names.insert(node->GetName()).second) message += FbxString("\n    ") + node->GetName();
    }
    return names.empty();
}

bool FbxReader::IsGenuine() {
    return mManager.GetIOPluginRegistry()->ReaderIsGenuine(mPluginId);
}

void FbxReader::PluginsReadBegin(FbxScene& scene) {
    for (FbxPlugin* plugin : mManager.GetPlugins())
        plugin->ReadBegin(scene);
}

bool FbxReader::PluginsRead(const char* name, const char* version) {
    if (FbxPlugin* plugin = mManager.FindPlugin(name, version)) {
        // The object only carries the parameters from the reader to the plug-in. It is destroyed
        // right after, so the plug-in must not keep a pointer to it.
        FbxObject* parameters = FbxObject::Create(&mManager, FbxString(name) + " Parameters");
        PluginReadParameters(*parameters);
        plugin->ReadParameters(*parameters);
        parameters->Destroy();
        return true;
    }
    // Ties the detail below to its entry; both calls need the same number.
    constexpr int kMissingPlugin = 7;
    FbxUserNotification* notification = mManager.GetUserNotification();
    if (!notification) return false;
    notification->AddEntry(kMissingPlugin, "Missing FBX Plug-in Extension",
                           "An FBX extension plug-in used during the import process is missing.", 2);
    notification->AddDetail(
        kMissingPlugin,
        FbxString("The FBX plug-in cannot locate FBX plug-in extension ") + name + " version " + version +
            " that is associated with this file. The import process will continue without it, "
            "which may cause unexpected results.");
    return false;
}

void FbxReader::PluginsReadEnd(FbxScene& scene) {
    for (FbxPlugin* plugin : mManager.GetPlugins())
        plugin->ReadEnd(scene);
}

}  // namespace fbxsdk
