// Names for files of version 5 and 6, which find objects by their names: encoding makes those of a scene's
// objects unique, decoding gives names that were read their form in a scene.
//
// One strategy serves one pass over one scene: it remembers the names that it gave. It owns no object; one
// that goes in the meantime is passed over when the names are restored. One thread at a time.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxnamehandler.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

class FbxRenamingStrategyBase {
public:
    // The symbol stands between a namespace and the rest of a name.
    explicit FbxRenamingStrategyBase(char nameSpaceSymbol = ':') : mNameSpaceSymbol(nameSpaceSymbol) {}
    virtual ~FbxRenamingStrategyBase() = default;
    FbxRenamingStrategyBase(const FbxRenamingStrategyBase&) = delete;
    FbxRenamingStrategyBase& operator=(const FbxRenamingStrategyBase&) = delete;

    // Rename the objects of a scene; true when any name changed. Decoding leaves no namespaces.
    virtual bool DecodeScene(FbxScene* scene);
    virtual bool EncodeScene(FbxScene* scene) = 0;
    // True when the name changed.
    virtual bool DecodeString(FbxNameHandler& name);
    virtual bool EncodeString(FbxNameHandler& name, bool keepReservedName) = 0;
    // Forgets the names given so far, and those that RestoreNames would give back.
    virtual void CleanUp();

    // Gives back the names and namespaces that the objects had before EncodeScene.
    void RestoreNames();

protected:
    bool EncodeObjects(FbxScene* scene, bool withShapes);
    // Gives the name a mark when it was given before or needs one, and the namespace that it starts with.
    bool EncodeUnique(FbxNameHandler& name, bool needsMark);

private:
    struct FormerName {
        FbxWeakPtr<FbxObject> mObject;
        FbxString mName;
        FbxString mNameSpace;
    };

    char mNameSpaceSymbol;
    // Every name met or given, with the number of its last duplicate.
    std::unordered_map<std::string, int> mNames;
    std::vector<FormerName> mFormerNames;
};

class FbxRenamingStrategyFbx5 : public FbxRenamingStrategyBase {
public:
    bool EncodeScene(FbxScene* scene) override;
    // Also marks names that decoding would shorten ("Bone(1)"), so that they come back whole.
    bool EncodeString(FbxNameHandler& name, bool keepReservedName = false) override;
};

class FbxRenamingStrategyFbx6 : public FbxRenamingStrategyBase {
public:
    // Leaves shapes alone.
    bool EncodeScene(FbxScene* scene) override;
    // "Scene" is reserved, in any letter case: it always gets a mark, unless it may be kept.
    bool EncodeString(FbxNameHandler& name, bool keepReservedName = false) override;
};

}  // namespace fbxsdk
