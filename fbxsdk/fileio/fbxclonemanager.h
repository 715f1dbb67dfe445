// Clones objects together, so that the clones are connected to one another as the originals are. What belongs
// to an object as a part (a skin to its geometry) is cloned by that object. A manager serves one operation;
// the set belongs to the caller, the clones to their container. One thread at a time.
#pragma once

#include <unordered_set>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/objects/fbxcriteria.h"

namespace fbxsdk {

class FbxCloneManager {
public:
    static constexpr int sMaximumCloneDepth = 255;
    static constexpr int sConnectToOriginal = FbxCloneSetElement::eConnectToOriginal;
    static constexpr int sConnectToClone = FbxCloneSetElement::eConnectToClone;

    using CloneSetElement = FbxCloneSetElement;
    using CloneSet = FbxCloneSet;

    virtual ~FbxCloneManager() = default;

    // A deep clone of the object with all that it depends on, and with the characters that use any of it.
    // Returns the object itself when that fails. Give the scene, or a node in it, as the container, or a
    // copied character stays outside of it. Each call makes materials of its own, and in another scene an
    // animated node brings a stack, even when one of that name is there: clones made with one set share them.
    // What is above a node stays behind, so that the joints of a skin may come without a parent: clone their
    // topmost node as well. What is to hang elsewhere than below its parent's clone takes a set of its own.
    // Constraints and poses stay behind, too: in a new scene FbxManager::CreateMissingBindPoses binds skins
    // again.
    static FbxObject* Clone(const FbxObject* object, FbxObject* container = nullptr);
    static FbxObject* Clone(const FbxObject* object, CloneSet* set, FbxObject* container);

    // Makes the clones that the set lacks, then connects them. False when one of them failed; the others are
    // there all the same. Many objects are copied fastest by entering all of them in one set and cloning it
    // once.
    virtual bool Clone(CloneSet& set, FbxObject* container) const;
    // The same for the sake of one object of the set: in a node hangs its clone alone, and the others go into
    // the node's document.
    bool CloneWithOthers(CloneSet& set, const FbxObject* object, FbxObject* container) const;
    // Enters what the object depends on, each with a copy of the element. Animation that goes to another
    // scene takes its layers and stacks along.
    virtual void AddDependents(CloneSet& set, const FbxObject* object, const CloneSetElement& element,
                               const FbxCriteria& criteria, int depth) const;
    // Appends the characters that the object is linked to, behind their input objects.
    virtual void LookForIndirectDependent(const FbxObject* object, const CloneSet& set,
                                          FbxArray<FbxObject*>& found) const;
    // Whether the object is a part, which its owner clones.
    virtual bool NeedToBeExcluded(const FbxObject* object) const;

    // Enters the object and all that it depends on.
    void AddWithDependents(CloneSet& set, FbxObject* object, const CloneSetElement& element) const;
    // The last step before cloning: enters what LookForIndirectDependent found, and takes out the parts that
    // have no clone yet.
    void CompleteSet(CloneSet& set, const FbxArray<FbxObject*>& indirect,
                     const CloneSetElement& element) const;

    // Whether the clones go where the originals are; once it was so, it stays.
    bool CheckIfCloneOnSameScene(const FbxObject* object, FbxObject* container) const;
    // Puts clones into the place of the materials and textures that a cloned geometry refers to.
    bool ReAssignLayerElements(CloneSet::RecordType& entry, const CloneSet& set) const;
    // What the clone refers to in place of another scene's root node: that of its own scene, when it is in
    // one. Null for any other source.
    static FbxNode* FindRootFor(const FbxObject& clone, const FbxObject* source);
    // Connects one clone as its entry says.
    bool CloneConnections(CloneSet::RecordType& entry, const CloneSet& set) const;

private:
    using AddedObjects = std::unordered_set<const FbxObject*>;

    // The two steps of Clone.
    bool MakeClones(CloneSet& set, FbxObject* container) const;
    bool ConnectClones(CloneSet& set) const;
    // Enters the shaders of what is in the set, without the other objects that they shade.
    void AddShaders(CloneSet& set, const CloneSetElement& element) const;
    // Connects the clone to those of the original's users that were in the set before the added objects.
    bool ConnectToEarlierClones(const FbxObject& original, const AddedObjects& added,
                                const CloneSet& set) const;
    bool CloneSources(const FbxProperty& original, FbxProperty& clone, int policy, const CloneSet& set) const;
    void CloneExternalDestinations(const FbxProperty& original, FbxProperty& clone,
                                   const CloneSet& set) const;

    mutable bool mIsSameScene = false;
};

}  // namespace fbxsdk
