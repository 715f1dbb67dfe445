/*
 * Pairs the start and end of a plug-in and keeps its link with a container the same on both sides:
 * a listed plug-in points back at its container, and whichever is destroyed first clears the
 * other's link.
 */
#include "fbxsdk/objects/fbxplugin.h"

#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

FbxPlugin::FbxPlugin(const FbxPluginDef& definition, void* module)
    : mDefinition(definition), mModule(module) {}

FbxPlugin::~FbxPlugin() {
    if (mContainer) mContainer->Unregister(*this);
}

bool FbxPlugin::Initialize(const FbxPluginData& data) {
    if (mInitialized) return true;
    mData = data;
    // A start that failed leaves its settings for the next try.
    if (!mSettings) mSettings = FbxObject::Create(data.mManager, "PluginSettings");
    // Data and settings are in place by now, so the override can read both.
    mInitialized = SpecificInitialize();
    return mInitialized;
}

bool FbxPlugin::Terminate() {
    if (!mInitialized) return false;
    const bool ended = SpecificTerminate();
    if (mSettings) mSettings->Destroy();
    mInitialized = false;
    return ended;
}

FbxPluginContainer::~FbxPluginContainer() {
    for (FbxPlugin* plugin : mPlugins) {
        plugin->mContainer = nullptr;
    }
}

void FbxPluginContainer::Register(FbxPlugin& plugin) {
    // Registering again with the same container moves the plug-in to the end.
    if (plugin.mContainer) plugin.mContainer->Unregister(plugin);
    mPlugins.push_back(&plugin);
    plugin.mContainer = this;
}

void FbxPluginContainer::Unregister(FbxPlugin& plugin) {
    if (plugin.mContainer != this) return;
    std::erase(mPlugins, &plugin);
    plugin.mContainer = nullptr;
}

}  // namespace fbxsdk
