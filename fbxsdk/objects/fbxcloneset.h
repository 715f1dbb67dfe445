// What is cloned together, and the clones that have come of it: what the `set` of FbxObject::Clone points to.
// Classes whose objects consist of several (a geometry with its deformers, a skin with its clusters) clone
// their parts with the functions here. The set owns no object. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxmap.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

struct FbxCloneSetElement {
    enum EConnect : int { eConnectToOriginal = 1, eConnectToClone = 2 };

    // Makes a reference clone unless told otherwise.
    explicit FbxCloneSetElement(int srcPolicy = 0, int externalDstPolicy = 0,
                                FbxObject::ECloneType type = FbxObject::eReferenceClone)
        : mType(type), mSrcPolicy(srcPolicy), mExternalDstPolicy(externalDstPolicy) {}

    FbxObject::ECloneType mType;
    // Which sources the clone gets: the original's own, their clones.
    int mSrcPolicy;
    // Whether the clone is connected to the original's destinations outside the set, but for those that show
    // the original: a node with its mesh, a mesh's material, a material's texture.
    int mExternalDstPolicy;
    FbxWeakPtr<FbxObject> mObjectClone;
    bool mLayerElementProcessed = false;
    bool mConnectionsProcessed = false;
};

// The older object first, so that each run makes the clones in the same order.
struct FbxOlderObject {
    int operator()(const FbxObject* a, const FbxObject* b) const {
        const std::uint64_t idA = a ? a->GetUniqueID() : 0;
        const std::uint64_t idB = b ? b->GetUniqueID() : 0;
        return idA < idB ? -1 : idA > idB;
    }
};

using FbxCloneSet = FbxMap<FbxObject*, FbxCloneSetElement, FbxOlderObject>;

// A clone of the object alone: Copy runs under eCloneCopy and brings no parts. Null when the class makes
// no objects.
FbxObject* FbxCloneWithoutParts(const FbxObject& original, FbxObject* container,
                                FbxObject::ECloneType type = FbxObject::eDeepClone);

// Enters the clone of an object that its owner has cloned itself, under the owner's policies. An entry that
// is there keeps its policies, and its clone when it has one. Nothing happens without a set.
void FbxRecordClone(void* set, const FbxObject& owner, FbxObject& part, FbxObject* clone);
// The clone that the set holds of the object; null without one.
FbxObject* FbxFindClone(const FbxCloneSet& set, const FbxObject* object);

// Where the parts of a clone go that is made in the container. On a node hangs the clone alone, and the
// node's document holds the parts.
FbxObject* FbxFindPlaceOfParts(const FbxObject& original, FbxObject* container);

// Whether an object clones its parts itself. Those of a reference clone can follow clones only with a set.
inline bool FbxClonesParts(FbxObject::ECloneType type, const void* set) {
    return type == FbxObject::eDeepClone || (type == FbxObject::eReferenceClone && set);
}

// Gives the other object a clone of each of the owner's sources of class Part, in their order: as the part's
// entry in the set says, else a deep one. A part that was cloned for the set already, by itself or with
// another owner, isn't cloned again.
template <class Part>
void FbxCloneParts(const FbxObject& owner, FbxObject& to, FbxObject* container, void* set) {
    FbxObject* place = FbxFindPlaceOfParts(owner, container);
    for (Part* part : owner.GetSrcObjects<Part>()) {
        const auto* entry = set ? static_cast<const FbxCloneSet*>(set)->Find(part) : nullptr;
        FbxObject* clone = entry ? entry->GetValue().mObjectClone.Get() : nullptr;
        if (!clone) clone = part->Clone(entry ? entry->GetValue().mType : FbxObject::eDeepClone, place, set);
        if (!clone || !clone->Is<Part>()) continue;
        to.ConnectSrcObject(clone);
        FbxRecordClone(set, owner, *part, clone);
    }
}

// A clone of the object with clones of its parts.
template <class Part>
FbxObject* FbxCloneWithParts(const FbxObject& original, FbxObject* container, void* set,
                             FbxObject::ECloneType type) {
    FbxObject* clone = FbxCloneWithoutParts(original, container, type);
    if (clone) FbxCloneParts<Part>(original, *clone, container, set);
    return clone;
}

}  // namespace fbxsdk
