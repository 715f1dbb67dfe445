// What a class id points to. Only the class registry, FbxClassId and FbxCriteria look inside.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/objects/fbxclassid.h"
#include "fbxsdk/objects/fbxcriteria.h"
#include "fbxsdk/objects/fbxpropertyhandle.h"

namespace fbxsdk {

struct FbxClassIdInfo {
    FbxString mName;
    FbxClassIdInfo* mParent = nullptr;
    FbxObjectCreator mCreator = nullptr;
    FbxString mFbxFileTypeName;
    FbxString mFbxFileSubTypeName;
    FbxString mObjectTypePrefix;
    // The root of the class defaults, built by the first object of the class and freed with the last.
    FbxPropertyHandle mClassRootProperty;
    unsigned mInstanceCount = 0;
    // The question for objects of the class, which every typed walk over connections asks; made on first use.
    mutable FbxCriteria mObjectType;
};

}  // namespace fbxsdk
