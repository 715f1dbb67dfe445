// What the schemes that encode object names for older file layouts have in common.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class FbxRenamingStrategyUtils {
public:
    // The name behind its class prefix ("Model::Cube" gives "Cube"), or all of it when there is none.
    static FbxString NoPrefixName(const char* name) { return FbxObject::StripPrefix(name); }
    static FbxString NoPrefixName(const FbxString& name) { return FbxObject::StripPrefix(name.Buffer()); }
};

}  // namespace fbxsdk
