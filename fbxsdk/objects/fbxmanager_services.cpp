// What other parts reach through the manager: settings, libraries, the default evaluator, messages, texts and
// plug-ins.
#include <algorithm>
#include <cstring>

#include "fbxsdk/animation/fbxanimevalclassic.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/objects/fbxlocalizationmanager.h"
#include "fbxsdk/objects/fbxmanagerstate.h"
#include "fbxsdk/objects/fbxusernotification.h"

namespace fbxsdk {

FbxIOSettings* FbxManager::GetIOSettings() const {
    // Held by a weak pointer, so this turns null again once the settings are destroyed.
    return mState->mIOSettings;
}

void FbxManager::SetIOSettings(FbxIOSettings* settings) {
    mState->mIOSettings = settings;
    // The flag makes Clear spare the settings. Those set before keep their flag, so they outlive a
    // Clear too, until they or the manager are destroyed.
    if (settings) settings->SetObjectFlags(FbxObject::eSystemObject, true);
}

FbxIOPluginRegistry* FbxManager::GetIOPluginRegistry() const {
    return mState->mIOPluginRegistry.get();
}

FbxXRefManager& FbxManager::GetXRefManager() {
    return mState->mXRefManager;
}

FbxLibrary* FbxManager::GetRootLibrary() const {
    // The libraries are held weakly as well: null after somebody destroyed this one.
    return mState->mRootLibrary;
}

FbxLibrary* FbxManager::GetSystemLibraries() const {
    return mState->mSystemLibraries;
}

FbxLibrary* FbxManager::GetUserLibraries() const {
    return mState->mUserLibraries;
}

FbxAnimEvaluator* FbxManager::FindDefaultAnimationEvaluator() const {
    return mState->mDefaultEvaluator;
}

FbxAnimEvaluator* FbxManager::GetDefaultAnimationEvaluator() {
    // Also true when the former evaluator was destroyed, in which case a new one is made. Clear
    // doesn't destroy it, thanks to the flag, but resets it.
    if (!mState->mDefaultEvaluator) {
        mState->mDefaultEvaluator = FbxAnimEvalClassic::Create(this, "FbxSdkDefaultEvaluator");
        if (mState->mDefaultEvaluator)
            mState->mDefaultEvaluator->SetObjectFlags(FbxObject::eSystemObject, true);
    }
    return mState->mDefaultEvaluator;
}

int FbxManager::GetBindPoseCount(FbxScene* scene) const {
    int bindPoseCount = 0;
    // A null scene fails the loop's condition at once and gives 0.
    for (int i = 0; scene && i < scene->GetPoseCount(); ++i) {
        if (scene->GetPose(i)->IsBindPose()) ++bindPoseCount;
    }
    return bindPoseCount;
}

// ---- Messages and texts

FbxUserNotification* FbxManager::GetUserNotification() const {
    return mState->mUserNotification;
}

void FbxManager::SetUserNotification(FbxUserNotification* notification) {
    mState->mUserNotification = notification;
}

FbxMessageEmitter& FbxManager::GetMessageEmitter() {
    if (!mState->mMessageEmitter) mState->mMessageEmitter = std::make_unique<FbxMessageEmitter>();
    return *mState->mMessageEmitter;
}

bool FbxManager::SetMessageEmitter(FbxMessageEmitter* emitter) {
    // Resetting the owner to the emitter it already holds would delete that emitter. When null is
    // passed and none exists yet, this returns false too, and GetMessageEmitter creates one when
    // needed.
    if (emitter == mState->mMessageEmitter.get()) return false;
    std::vector<FbxMessageListener*> listeners;
    // Copied before the reset below deletes the old emitter and its list.
    if (mState->mMessageEmitter) listeners = mState->mMessageEmitter->GetListeners();
    mState->mMessageEmitter.reset(emitter ? emitter : new FbxMessageEmitter);
    for (FbxMessageListener* listener : listeners) {
        mState->mMessageEmitter->AddListener(listener);
    }
    // The notification has to be given the new emitter, as the old one no longer exists.
    if (mState->mUserNotification)
        mState->mUserNotification->SetLogMessageEmitter(mState->mMessageEmitter.get());
    return true;
}

void FbxManager::AddLocalization(FbxLocalizationManager* localization) {
    // Only the pointer is kept, so a localization must be removed before it ends. Adding it twice
    // takes two removals.
    if (localization) mState->mLocalizations.push_back(localization);
}

void FbxManager::RemoveLocalization(FbxLocalizationManager* localization) {
    std::vector<FbxLocalizationManager*>& all = mState->mLocalizations;
    const auto found = std::find(all.begin(), all.end(), localization);
    if (found != all.end()) all.erase(found);
}

bool FbxManager::SetLocale(const char* locale) {
    bool done = !mState->mLocalizations.empty();
    for (FbxLocalizationManager* localization : mState->mLocalizations) {
        // The loop goes on after a refusal, so the localizations that can switch do so even when
        // the result is false.
        if (!localization->SwitchToLocale(locale)) done = false;
    }
    return done;
}

const char* FbxManager::Localize(const char* id, const char* defaultText) const {
    // The one added first wins when several know the id. Those without a current localization are
    // passed over.
    for (const FbxLocalizationManager* localization : mState->mLocalizations) {
        const FbxLocalization* texts = localization->GetCurrentLocalization();
        if (texts && texts->HasMessage(id)) return texts->GetMessage(id);
    }
    return defaultText ? defaultText : id;
}

FbxString FbxManager::PrefixName(const char* prefix, const char* name) {
    const FbxString bare = FbxObject::StripPrefix(name);
    // An empty name stays empty instead of becoming a bare prefix. With the prefix "Model::", the
    // name "Geometry::Cube" gives "Model::Cube".
    return bare.IsEmpty() ? bare : FbxString(prefix) + bare;
}

// ---- Plug-ins

bool FbxManager::LoadPluginsDirectory(const char* folder, const char* extension) {
    // The strategy is stored before it loads and stays when loading fails, so UnloadPlugins covers
    // it either way.
    mState->mLoadingStrategies.push_back(
        std::make_unique<FbxLoadingStrategy>(folder, extension ? extension : "dylib"));
    return mState->mLoadingStrategies.back()->Load(*this);
}

bool FbxManager::LoadPlugin(const char* fileName) {
    mState->mLoadingStrategies.push_back(std::make_unique<FbxLoadingStrategy>(fileName));
    return mState->mLoadingStrategies.back()->Load(*this);
}

void FbxManager::UnloadPlugins() {
    // All are unloaded before the first one is deleted, so every strategy still exists while
    // plug-ins shut down.
    for (const auto& strategy : mState->mLoadingStrategies) {
        strategy->Unload();
    }
    mState->mLoadingStrategies.clear();
}

FbxArray<FbxPlugin*> FbxManager::GetPlugins() const {
    FbxArray<FbxPlugin*> plugins;
    for (const auto& strategy : mState->mLoadingStrategies) {
        for (FbxPlugin* plugin : strategy->GetPlugins()) {
            plugins.Add(plugin);
        }
    }
    return plugins;
}

int FbxManager::GetPluginCount() const {
    // Builds the whole array on each call; better not used as the condition of a loop.
    return GetPlugins().GetCount();
}

FbxPlugin* FbxManager::FindPlugin(const char* name, const char* version) const {
    for (FbxPlugin* plugin : GetPlugins()) {
        const FbxPluginDef& definition = plugin->GetDefinition();
        // Name and version must both match; among equals, the plug-in loaded first is returned.
        if (definition.mName == name && definition.mVersion == version) return plugin;
    }
    return nullptr;
}

bool FbxManager::EmitPluginsEvent(const FbxEventBase& event) {
    // A plug-in may load others when it hears of the event.
    for (std::size_t i = 0; i < mState->mLoadingStrategies.size(); ++i) {
        // Loading may move the vector's elements, which would break iterators, but the strategies
        // themselves stay where they are on the heap. As the size is read anew each time,
        // strategies added meanwhile get the event too.
        mState->mLoadingStrategies[i]->Emit(event);
    }
    // True even when there are no plug-ins to hear the event.
    return true;
}

}  // namespace fbxsdk
