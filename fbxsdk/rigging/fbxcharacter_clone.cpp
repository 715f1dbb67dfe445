// Copies and clones of characters and of their poses.
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/fbxclonemanager.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"

namespace fbxsdk {

namespace {

// The object's entry in the set; null without one.
FbxCloneSetElement* FindEntry(void* set, const FbxObject* object) {
    // A null set counts as one without entries, so callers hand their own set argument on
    // unchecked. The const_cast is there because Find takes a pointer to a non-const object; the
    // object serves only as the key.
    auto* entry = set ? static_cast<FbxCloneSet*>(set)->Find(const_cast<FbxObject*>(object)) : nullptr;
    return entry ? &entry->GetValue() : nullptr;
}

// The clone that the set holds of the object already, when it is of class T.
template <class T>
T* FindClone(void* set, const FbxObject* object) {
    // Three cases give null: the object has no entry, its entry holds no clone yet, or the clone
    // is of another class. Callers that must tell the first two apart ask FindEntry themselves, as
    // MapNode does.
    const FbxCloneSetElement* entry = FindEntry(set, object);
    FbxObject* clone = entry ? entry->mObjectClone.Get() : nullptr;
    return clone && clone->Is<T>() ? static_cast<T*>(clone) : nullptr;
}

// What stands for the node beside the character's clone: its own clone, which only the nodes in the set have.
FbxNode* MapNode(const FbxNode* node, const FbxObject& character, FbxObject* container, void* set) {
    if (!node) return nullptr;
    // Asked first, so that a node used by several controls gets one clone, whichever control comes
    // first.
    if (FbxNode* known = FindClone<FbxNode>(set, node)) return known;
    const FbxCloneSetElement* entry = FindEntry(set, node);
    // A node outside the set is not cloned. What FindRootFor returns stands in for it, and where
    // that is null the control stays without a node.
    if (!entry) return FbxCloneManager::FindRootFor(character, node);
    FbxObject* clone = node->Clone(entry->mType, FbxFindPlaceOfParts(*node, container), set);
    // The check comes before the clone is recorded, so a failed or unfitting clone leaves the
    // entry as it was.
    if (!clone || !clone->Is<FbxNode>()) return nullptr;
    // Cloning may have moved the entries.
    if (FbxCloneSetElement* place = FindEntry(set, node)) place->mObjectClone = clone;
    return static_cast<FbxNode*>(clone);
}

// Visits each link and each effector that there is in the control set.
template <class VisitLink, class VisitEffector>
void VisitControls(const FbxControlSet& controls, VisitLink visitLink, VisitEffector visitEffector) {
    // The visitors get a local value, fresh for each id, so they may change it freely without
    // touching the visited set. CloneControls relies on this when it exchanges the node.
    for (int i = 0; i < FbxCharacter::eNodeIdCount; ++i) {
        const auto id = static_cast<FbxCharacter::ENodeId>(i);
        FbxControlSetLink link;
        if (controls.GetControlSetLink(id, &link)) visitLink(id, link);
    }
    for (int i = 0; i < FbxEffector::eNodeIdCount; ++i) {
        const auto id = static_cast<FbxEffector::ENodeId>(i);
        FbxEffector effector;
        if (controls.GetEffector(id, &effector)) visitEffector(id, effector);
    }
}

// Fills the second control set from the first, with each node replaced by what map returns for it.
// The same node may come up as a link, an effector and an auxiliary effector, so map has to return
// the same clone each time; both callers look into a clone set first for that reason.
template <class Map>
void CloneControls(const FbxControlSet& from, FbxControlSet& to, Map map) {
    VisitControls(
        from,
        [&](FbxCharacter::ENodeId id, FbxControlSetLink& link) {
            link.mNode = map(link.mNode);
            to.SetControlSetLink(id, link);
        },
        [&](FbxEffector::ENodeId id, FbxEffector& effector) {
            effector.mNode = map(effector.mNode);
            to.SetEffector(id, effector);
        });
    // Auxiliary effectors have a getter of their own, so they are asked for under each effector
    // id, also where VisitControls found no main effector.
    for (int id = 0; id < FbxEffector::eNodeIdCount; ++id) {
        for (int i = FbxEffector::eFirstSet; i <= FbxEffector::eLastSet; ++i) {
            const auto effector = static_cast<FbxEffector::ENodeId>(id);
            const auto auxSet = static_cast<FbxEffector::ESetId>(i);
            FbxNode* node = nullptr;
            if (from.GetEffectorAux(effector, &node, auxSet)) to.SetEffectorAux(effector, map(node), auxSet);
        }
    }
}

}  // namespace

FbxObject& FbxCharacter::Copy(const FbxObject& other) {
    // A refused source leaves this character as it was, since the check comes before the first
    // change.
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    const auto& source = static_cast<const FbxCharacter&>(other);
    mVersion = source.mVersion;
    for (const auto& [id, link] : source.mLinks) {
        FbxCharacterLink copy;
        if (!source.GetCharacterLink(static_cast<ENodeId>(id), &copy)) continue;
        // Offsets, limits and the template name are taken over, but not the binding: a copied
        // character doesn't lay hold of the nodes that the source drives.
        copy.mNode = nullptr;
        SetCharacterLink(static_cast<ENodeId>(id), copy);
    }
    const FbxControlSet& controls = source.mControlSet;
    mControlSet.SetType(controls.GetType());
    mControlSet.SetUseAxis(controls.GetUseAxis());
    mControlSet.SetLockTransform(controls.GetLockTransform());
    mControlSet.SetLock3DPick(controls.GetLock3DPick());
    VisitControls(
        controls,
        [this](ENodeId id, const FbxControlSetLink& link) {
            // Only the template name survives here, for the same reason as with the links above.
            mControlSet.SetControlSetLink(id, {nullptr, link.mTemplateName});
        },
        // One without a node has nothing to take over.
        [this](FbxEffector::ENodeId id, const FbxEffector&) { mControlSet.SetEffector(id, {}); });
    return *this;
}

// The clone's own links get their nodes from whoever connects the clones.
FbxObject* FbxCharacter::Clone(ECloneType type, FbxObject* container, void* set) const {
    if (type != eDeepClone) return FbxObject::Clone(type, container, set);
    // A character that was cloned earlier in this run is returned again, so that one original
    // doesn't end up with two clones.
    if (FbxCharacter* known = FindClone<FbxCharacter>(set, this)) return known;
    FbxObject* object = FbxObject::Clone(type, container, set);
    if (!object) return nullptr;
    // Recorded before the controls are mapped. MapNode clones further nodes with the same set, and
    // if that leads back to this character, the check at the top finds this clone instead of
    // making another.
    if (FbxCloneSetElement* entry = FindEntry(set, this)) entry->mObjectClone = object;
    FbxControlSet& controls = static_cast<FbxCharacter*>(object)->mControlSet;
    if (set) {
        CloneControls(mControlSet, controls,
                      [&](const FbxNode* node) { return MapNode(node, *object, container, set); });
        return object;
    }
    // Alone, the character brings clones of its controls along, and they are connected to one another.
    FbxCloneSet clones;
    // The local set starts with the character and its finished clone, so whatever is cloned with
    // this set finds the pair already in place.
    FbxCloneSetElement own(0, 0, type);
    own.mObjectClone = object;
    clones.Insert(const_cast<FbxCharacter*>(this), own);
    CloneControls(mControlSet, controls, [&](const FbxNode* node) -> FbxNode* {
        // The order matters: a clone made for an earlier control comes first, then a root that
        // stands in for the node, and only then is a new clone made.
        if (FbxNode* known = FindClone<FbxNode>(&clones, node)) return known;
        if (FbxNode* root = FbxCloneManager::FindRootFor(*object, node)) return root;
        FbxObject* clone = FbxCloneManager::Clone(node, &clones, FbxFindPlaceOfParts(*this, container));
        // If the manager hands back the node itself, the control gets null, so the clone's
        // controls aren't tied to the original's node.
        return clone == node ? nullptr : static_cast<FbxNode*>(clone);
    });
    return object;
}

FbxObject* FbxCharacterPose::Clone(ECloneType type, FbxObject* container, void* set) const {
    if (type != eDeepClone) return FbxObject::Clone(type, container, set);
    if (FbxCharacterPose* known = FindClone<FbxCharacterPose>(set, this)) return known;
    FbxObject* object = FbxObject::Clone(type, container, set);
    if (!object) return nullptr;
    // As with a character, the entry gets the clone before any further cloning starts.
    if (FbxCloneSetElement* entry = FindEntry(set, this)) entry->mObjectClone = object;
    // This calls the overload that takes a scene. Its defaults make a deep clone with neither
    // container nor set, which keeps the private scene apart from the clones of the surrounding
    // document. If this pose has no scene, null is passed and the clone has none either.
    static_cast<FbxCharacterPose*>(object)->Clone(GetPoseScene());
    return object;
}

}  // namespace fbxsdk
