// A scene item without a class of its own: a plain object, no node attribute. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class FbxGenericNode : public FbxObject {
    FBX_OBJECT(FbxGenericNode, FbxObject);

public:
    FbxStringList GetTypeFlags() const override { return {"GenericNode"}; }
};

}  // namespace fbxsdk
