// The inside of a manager, for its own sources.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/base/fbxheapcontainers.h"
#include "fbxsdk/base/fbxxrefmanager.h"
#include "fbxsdk/document/fbxlibrary.h"
#include "fbxsdk/fileio/fbxiopluginregistry.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/objects/fbxclassid.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxmessage.h"
#include "fbxsdk/objects/fbxplugin.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

// Objects in the order of their registration. An object knows its place, so that removing it is cheap: the
// place stays empty until enough of them have gathered.
class FbxManager::ObjectList {
public:
    void Add(FbxObject* object);
    void Remove(FbxObject* object);
    // Gives up the empty places.
    void Compact();
    // Gives them up when half of all places are empty.
    void CompactWhenSparse();
    // Gives them up and, if there were any, puts the rest in the order of their addresses.
    void CompactByAddress();

    // The first object, null when none is left.
    FbxObject* First();
    // The number of places and what is in one: null when it is empty.
    int GetCount() const { return int(mPlaces.size()); }
    FbxObject* Get(int index) const { return mPlaces[std::size_t(index)]; }

private:
    void Renumber();

    FbxHeapVector<FbxObject*> mPlaces;
    std::size_t mEmpty = 0;
    // No object stands before this place.
    std::size_t mFirst = 0;
};

struct FbxManager::State {
    ObjectList mObjects;
    ObjectList mDocuments;
    int mDestroyingScene = 0;

    std::set<FbxClassId, FbxClassIdCompareTypeName> mFileTypeClasses;
    FbxXRefManager mXRefManager;
    FbxWeakPtr<FbxLibrary> mRootLibrary;
    FbxWeakPtr<FbxLibrary> mSystemLibraries;
    FbxWeakPtr<FbxLibrary> mUserLibraries;
    FbxWeakPtr<FbxIOSettings> mIOSettings;
    FbxWeakPtr<FbxAnimEvaluator> mDefaultEvaluator;
    std::vector<FbxSceneReference*> mReferences;

    std::unique_ptr<FbxIOPluginRegistry> mIOPluginRegistry;
    FbxUserNotification* mUserNotification = nullptr;
    std::unique_ptr<FbxMessageEmitter> mMessageEmitter;
    std::vector<FbxLocalizationManager*> mLocalizations;
    std::vector<std::unique_ptr<FbxLoadingStrategy>> mLoadingStrategies;
};

namespace FbxManager_internal {
// All living managers: the first one brings the process-wide registries to life, the last one ends them.
std::vector<FbxManager*>& Managers();
}  // namespace FbxManager_internal

}  // namespace fbxsdk
