// Says that a part of the scene comes from another file: which file, under which name space and node, and its
// state. The file itself is never loaded.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxSceneReference : public FbxObject {
    FBX_OBJECT(FbxSceneReference, FbxObject);

public:
    FbxPropertyT<FbxString> ReferenceFilePath;
    FbxPropertyT<FbxString> ReferenceNameSpace;
    FbxPropertyT<FbxString> ReferenceNodeName;
    FbxPropertyT<int> ReferenceDepth;
    FbxPropertyT<bool> IsLoaded;
    FbxPropertyT<bool> IsLocked;
    FbxPropertyT<bool> IsOriginalProxy;
    FbxPropertyT<bool> IsActiveProxy;
    FbxPropertyT<FbxString> ProxyManagerName;
    FbxPropertyT<FbxString> ProxyTag;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
