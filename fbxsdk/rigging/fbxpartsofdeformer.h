// What the deformers and their parts share: changing the one object that they
// belong to. For sources only.
#pragma once

#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

// Makes the object a source of `owner` in place of its first owner of that
// class; null only takes it off.
template <class Owner>
bool FbxReplaceOwner(FbxObject& object, Owner* owner) {
    Owner* current = object.GetDstObject<Owner>();
    if (current == owner) return true;
    if (current) object.DisconnectDstObject(current);
    // From the owner's side, so that the object gets into the owner's document.
    return !owner || owner->ConnectSrcObject(&object);
}

// The part when it was one, else null.
template <class Part>
Part* FbxRemovePart(FbxObject& owner, Part* part) {
    return owner.DisconnectSrcObject(part) ? part : nullptr;
}

}  // namespace fbxsdk
