// Extensions of the library: a plug-in binds handlers to the events of the container that holds it, and lives
// between Initialize and Terminate. A container doesn't own its plug-ins.
#pragma once

#include <memory>
#include <vector>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxemitter.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

struct FbxPluginDef {
    FbxString mName;
    FbxString mVersion;
};

// What a plug-in is given when it starts.
struct FbxPluginData {
    FbxEmitter* mQueryEmitter = nullptr;
    FbxManager* mManager = nullptr;
    FbxPluginContainer* mPluginContainer = nullptr;
};

class FbxPlugin : public FbxListener {
public:
    // `module` is the handle of the module that provides the plug-in.
    FbxPlugin(const FbxPluginDef& definition, void* module);
    // Leaves the container.
    virtual ~FbxPlugin();

    // Starts the plug-in; true also when it had started before.
    bool Initialize(const FbxPluginData& data);
    // Ends what Initialize started; false when there is nothing to end.
    bool Terminate();

    const FbxPluginDef& GetDefinition() const { return mDefinition; }
    void* GetModuleHdl() const { return mModule; }
    const FbxPluginData& GetData() const { return mData; }
    // The plug-in's own options, an object that lives while it is initialised.
    FbxObject* GetPluginSettings() const { return mSettings; }

    // Called around writing and reading a scene, for data that the plug-in keeps in files.
    virtual void WriteBegin(FbxScene&) {}
    virtual void WriteParameters(FbxObject&) {}
    virtual void WriteEnd(FbxScene&) {}
    virtual void ReadBegin(FbxScene&) {}
    virtual void ReadParameters(FbxObject&) {}
    virtual void ReadEnd(FbxScene&) {}
    // Frees the plug-in, by whatever means its module made it.
    virtual void Destroy() = 0;

protected:
    virtual bool SpecificInitialize() = 0;
    virtual bool SpecificTerminate() = 0;

private:
    friend class FbxPluginContainer;

    FbxPluginContainer* mContainer = nullptr;
    bool mInitialized = false;
    FbxPluginData mData;
    FbxPluginDef mDefinition;
    void* mModule;
    FbxWeakPtr<FbxObject> mSettings;
};

class FbxPluginContainer : public FbxEmitter {
public:
    FbxPluginContainer() = default;
    // Lets the plug-ins go without destroying them.
    ~FbxPluginContainer();

    void Register(FbxPlugin& plugin);
    void Unregister(FbxPlugin& plugin);
    // In the order of registration.
    const std::vector<FbxPlugin*>& GetPlugins() const { return mPlugins; }

private:
    std::vector<FbxPlugin*> mPlugins;
};

// Loads plug-ins from modules: a module exports the C function "RegisterFbxPlugins", which registers its
// plug-ins with the given container.
class FbxLoadingStrategy : public FbxPluginContainer {
public:
    using RegisterFunction = void (*)(FbxPluginContainer& container, void* module);

    // One module, or with an extension all modules of a folder that have it.
    explicit FbxLoadingStrategy(const char* path, const char* extension = nullptr);
    ~FbxLoadingStrategy();

    // False when no module could be loaded.
    bool Load(FbxManager& manager);
    // Ends and destroys the plug-ins, then unloads the modules.
    void Unload();

private:
    bool LoadModule(const char* fileName);

    FbxString mPath;
    FbxString mExtension;
    std::vector<void*> mModules;
};

}  // namespace fbxsdk
