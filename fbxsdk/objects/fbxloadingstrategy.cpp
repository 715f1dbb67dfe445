/*
 * Loads one module or those of a folder, lets each register its plugins here, then initializes the
 * plugins. Unloading goes the other way: plugins end first, then the modules are freed.
 */
#include <strings.h>

#include "fbxsdk/base/fbxfolder.h"
#include "fbxsdk/base/fbxmodule.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/objects/fbxplugin.h"

namespace fbxsdk {

FbxLoadingStrategy::FbxLoadingStrategy(const char* path, const char* extension)
    : mPath(path), mExtension(extension) {}

FbxLoadingStrategy::~FbxLoadingStrategy() {
    Unload();
}

bool FbxLoadingStrategy::LoadModule(const char* fileName) {
    void* module = FbxModuleLoad(fileName);
    if (!module) return false;
    const auto registerPlugins =
        reinterpret_cast<RegisterFunction>(FbxModuleGetProc(module, "RegisterFbxPlugins"));
    // A module without the entry point is no plugin module and isn't kept.
    if (!registerPlugins) {
        FbxModuleFree(module);
        return false;
    }
    mModules.push_back(module);
    registerPlugins(*this, module);
    return true;
}

bool FbxLoadingStrategy::Load(FbxManager& manager) {
    // Without an extension the path names a single module, not a folder.
    if (mExtension.IsEmpty()) {
        LoadModule(mPath.Buffer());
    } else {
        FbxFolder folder;
        for (bool more = folder.Open(mPath.Buffer()); more; more = folder.Next()) {
            if (strcasecmp(folder.GetEntryExtension(), mExtension.Buffer()) == 0)
                LoadModule(FbxPathUtils::Bind(mPath.Buffer(), folder.GetEntryName()).Buffer());
        }
    }
    const FbxPluginData data{this, &manager, this};
    // Goes through a copy, so that an Initialize that changes the plugin list can't upset the
    // loop.
    for (FbxPlugin* plugin : std::vector<FbxPlugin*>(GetPlugins())) {
        plugin->Initialize(data);
    }
    return !mModules.empty();
}

void FbxLoadingStrategy::Unload() {
    while (!GetPlugins().empty()) {
        FbxPlugin* plugin = GetPlugins().back();
        // Taking the plugin off the list is what lets the loop advance.
        Unregister(*plugin);
        plugin->Terminate();
        plugin->Destroy();
    }
    // Only now, because the plugins' code, Terminate included, may lie in these modules.
    for (void* module : mModules) {
        FbxModuleFree(module);
    }
    mModules.clear();
}

}  // namespace fbxsdk
