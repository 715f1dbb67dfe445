// What the property pages do with a stored value whose type is known by its EFbxType code alone. The code of
// a C++ type and the size of its values are in fbxtypeof.h.
#pragma once

#include "fbxsdk/objects/fbxtypeof.h"

namespace fbxsdk {

// A new default value on the heap; null for a type without storage.
void* FbxTypeAllocate(EFbxType type);
// Destroys and frees such a value, which may be null; false for a type without storage.
bool FbxTypeDeallocate(EFbxType type, void* value);
// True when two values are equal by their type's rule; references never are.
bool FbxTypeCompare(const void* a, const void* b, EFbxType type);

// The same three services on a place that somebody else provides (FbxTypeSizeOf bytes, aligned for a double),
// for values kept inline. All give false for a type without storage.
bool FbxTypeConstruct(EFbxType type, void* place);
bool FbxTypeDestruct(EFbxType type, void* value);
// Assigns the source to the destination, both of the type.
bool FbxTypeAssign(EFbxType type, void* destination, const void* source);

}  // namespace fbxsdk
