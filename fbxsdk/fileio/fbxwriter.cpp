/*
 * Gives format writers their shared defaults and the calls to plug-ins around a write. Streams,
 * progress, embedded files and plug-in parameters are refused or ignored here until a format
 * overrides them. The three plug-in calls walk the manager's list in the same order: begin, then
 * the parameter records, then end. The settings are kept as a plain pointer that this class never
 * deletes.
 */
#include "fbxsdk/fileio/fbxwriter.h"

#include <vector>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbxiopluginregistry.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxplugin.h"

namespace fbxsdk {

FbxWriter::FbxWriter(FbxManager& manager, int pluginId, FbxStatus& status)
    : mStatus(status), mManager(manager), mPluginId(pluginId) {}

FbxWriter::~FbxWriter() = default;

bool FbxWriter::FileCreate(FbxStream*, void*) {
    return false;
}

void FbxWriter::PluginWriteParameters(FbxObject&) {}

FbxNode* FbxWriter::FindRootNode(FbxScene& scene) {
    FbxNode* node = scene.GetRootNode();
    std::unordered_set<FbxNode*> seen;
    // Goes down while there is exactly one child and stops at the first selected node. The root
    // itself is never the answer, and a chain without a selected node gives null. The set ends the
    // walk should a node turn up twice.
    while (node && node->GetChildCount() == 1 && seen.insert(node).second) {
        node = node->GetChild(0);
        if (node->GetSelected()) return node;
    }
    return nullptr;
}

bool FbxWriter::CheckSpaceInNodeNameRecursive(FbxNode* node, FbxString& message) {
    bool isClean = true;
    FbxWalkNodes(node, [&](const FbxNode& next) {
        // A blank in first place gives index 0, so the test must be >= 0.
        if (FbxString(next.GetName()).FindOneOf(" \t\n") >= 0) {
            message += FbxString("\n    ") + next.GetName();
            isClean = false;
        }
        return true;
    });
    return isClean;
}

FbxIOSettings* FbxWriter::GetIOSettings() {
    return mIOSettings;
}

void FbxWriter::SetIOSettings(FbxIOSettings* ioSettings) {
    mIOSettings = ioSettings;
}

void FbxWriter::SetProgressHandler(FbxProgress*) {}

void FbxWriter::SetEmbeddedFileCallback(FbxEmbeddedFileCallback*) {}

bool FbxWriter::SupportsStreams() const {
    return false;
}

bool FbxWriter::IsGenuine() {
    return mManager.GetIOPluginRegistry()->WriterIsGenuine(mPluginId);
}

bool FbxWriter::SetFileExportVersion(FbxString version) {
    mFileExportVersion = version;
    return true;
}

void FbxWriter::PluginsWriteBegin(FbxScene& scene) {
    for (FbxPlugin* plugin : mManager.GetPlugins())
        plugin->WriteBegin(scene);
}

void FbxWriter::PluginsWrite(FbxIO& container, bool writeObjectId) {
    // Their addresses are their ids, so that none may go before all are written.
    std::vector<FbxObject*> written;
    for (FbxPlugin* plugin : mManager.GetPlugins()) {
        const FbxPluginDef& definition = plugin->GetDefinition();
        FbxObject* parameters = FbxObject::Create(&mManager, definition.mName + " Parameters");
        written.push_back(parameters);
        // The plug-in fills the object first; the format's PluginWriteParameters then puts its
        // content into the record's block, which gets nothing from the base version.
        plugin->WriteParameters(*parameters);
        container.FieldWriteBegin("PluginParameters");
        // The id goes before name and version, so a record's fields shift by one depending on this
        // flag.
        if (writeObjectId)
            container.FieldWriteLL(static_cast<std::int64_t>(reinterpret_cast<std::uintptr_t>(parameters)));
        container.FieldWriteS(definition.mName);
        container.FieldWriteS(definition.mVersion);
        WriteBlock(container, [&] { PluginWriteParameters(*parameters); });
        container.FieldWriteEnd();
    }
    for (FbxObject* parameters : written)
        parameters->Destroy();
}

void FbxWriter::PluginsWriteEnd(FbxScene& scene) {
    for (FbxPlugin* plugin : mManager.GetPlugins())
        plugin->WriteEnd(scene);
}

}  // namespace fbxsdk
