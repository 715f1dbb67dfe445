// An object without settings of its own: it holds whatever properties it is given.
#pragma once

#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class FbxObjectMetaData : public FbxObject {
    FBX_OBJECT(FbxObjectMetaData, FbxObject);
};

}  // namespace fbxsdk
