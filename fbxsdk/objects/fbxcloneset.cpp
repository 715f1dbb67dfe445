/*
 * Makes clones of single objects and keeps the record of which clone belongs to which original. An
 * owner is cloned without its parts first; then the place for the parts is found, and each part is
 * cloned, connected and recorded in the set. Later lookups return the recorded clone, so a part
 * shared by two owners is cloned once.
 */
#include "fbxsdk/objects/fbxcloneset.h"

#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxloadedcontent.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

FbxObject* FbxCloneWithoutParts(const FbxObject& original, FbxObject* container, FbxObject::ECloneType type) {
    // The container's manager comes first, so a clone can be made in another manager than its
    // original's.
    FbxManager* manager = (container ? *container : original).GetFbxManager();
    if (!manager) return nullptr;
    FbxObject* clone =
        manager->CreateNewObjectFromClassId(original.GetClassId(), original.GetName(), container,
                                            type == FbxObject::eReferenceClone ? &original : nullptr);
    if (!clone) return nullptr;
    clone->SetRuntimeClassId(original.GetRuntimeClassId());
    // Only what is in memory can be copied.
    const auto content = FbxBorrowContent(const_cast<FbxObject&>(original));
    clone->SetObjectFlags(FbxObject::eCloneCopy, true);
    clone->Copy(original);
    clone->SetObjectFlags(FbxObject::eCloneCopy, false);
    return clone;
}

FbxObject* FbxFindPlaceOfParts(const FbxObject& original, FbxObject* container) {
    // Only a node needs the detour to its document; another container, or null, is returned as it
    // is.
    if (!container || !container->Is<FbxNode>()) return container;
    FbxDocument* document = container->GetDocument();
    // Without a document, only the container leads to another manager.
    return document || container->GetFbxManager() == original.GetFbxManager() ? document : container;
}

void FbxRecordClone(void* set, const FbxObject& owner, FbxObject& part, FbxObject* clone) {
    if (!set) return;
    FbxCloneSet& clones = *static_cast<FbxCloneSet*>(set);
    if (auto* entry = clones.Find(&part)) {
        if (!entry->GetValue().mObjectClone) entry->GetValue().mObjectClone = clone;
        return;
    }
    const auto* ownersEntry = clones.Find(const_cast<FbxObject*>(&owner));
    // These values stand when the owner has no entry: clones as sources, and connections to the
    // original's destinations outside the set.
    FbxCloneSetElement element(FbxCloneSetElement::eConnectToClone, FbxCloneSetElement::eConnectToOriginal,
                               FbxObject::eDeepClone);
    if (ownersEntry) {
        element.mSrcPolicy = ownersEntry->GetValue().mSrcPolicy;
        element.mExternalDstPolicy = ownersEntry->GetValue().mExternalDstPolicy;
    }
    element.mObjectClone = clone;
    clones.Insert(&part, element);
}

FbxObject* FbxFindClone(const FbxCloneSet& set, const FbxObject* object) {
    // The cast only serves the key type of the map; the object isn't changed.
    const auto* entry = set.Find(const_cast<FbxObject*>(object));
    return entry ? entry->GetValue().mObjectClone.Get() : nullptr;
}

}  // namespace fbxsdk
