// Finds the class of an object record whose type or sub-type no reader knows.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxclassid.h"

namespace fbxsdk {

// The name that a new class for a type and sub-type gets.
FbxString GetRuntimeClassName(const char* typeName, const char* subTypeName);

// The class registered for the type and sub-type; else the one named like the sub-type, or like the type;
// else a new class for the pair, made of `base`, whose objects `creator` allocates. Invalid only when a new
// class can't be registered.
FbxClassId FindOrRegisterRuntimeClass(const char* typeName, const char* subTypeName, FbxManager& manager,
                                      const FbxClassId& base, FbxObjectCreator creator);

// The same with T as the base of a new class. The pointer only selects T.
template <class T>
FbxClassId CheckRuntimeClass(const T*, const char* typeName, const char* subTypeName, FbxManager& manager) {
    return FindOrRegisterRuntimeClass(typeName, subTypeName, manager, T::ClassId, &T::Allocate);
}

}  // namespace fbxsdk
