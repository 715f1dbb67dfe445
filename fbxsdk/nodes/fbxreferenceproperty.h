// Properties that hold an object: the object is the first source of the property.
#pragma once

#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

// Makes the object (null: nothing) the only source of the property and marks its value as set. False when the
// owner refuses the change or the connection fails.
bool FbxSetReferencedObject(FbxProperty& property, FbxObject* object);

// The first source of the property, or null when it isn't a T.
template <class T>
T* FbxGetReferencedObject(const FbxProperty& property) {
    FbxProperty(property).NotifyGet();
    FbxObject* object = property.GetSrcObject(0);
    return object && object->Is<T>() ? static_cast<T*>(object) : nullptr;
}

}  // namespace fbxsdk
