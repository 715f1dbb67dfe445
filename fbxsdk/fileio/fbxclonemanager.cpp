/*
 * Copies objects with what they depend on and connects the copies as the originals are. The work
 * centres on a CloneSet, which maps originals to clones and marks what is done: the set is filled
 * first, then members without a clone get one, and then connections are made, since these need the
 * clones at both ends. A caller may reuse a set over several calls; clones in it are kept, and new
 * ones are joined to them. The manager's mIsSameScene stays true once it was found so, and it
 * decides whether animation clips and shaders come along.
 */
#include "fbxsdk/fileio/fbxclonemanager.h"

#include <algorithm>
#include <unordered_set>
#include <utility>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxselectionnode.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/fileio/fbxdependencieshelper.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/shading/fbxbindingtablebase.h"
#include "fbxsdk/shading/fbximplementation.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

namespace {

using CloneSet = FbxCloneManager::CloneSet;

const FbxCloneSetElement* Find(const CloneSet& set, const FbxObject* object) {
    const auto* record = set.Find(const_cast<FbxObject*>(object));
    return record ? &record->GetValue() : nullptr;
}

// Leaves an existing entry untouched, as it may hold the clone and the marks of an earlier call.
// Null is ignored, so callers can pass on what a lookup gave them.
void InsertMissing(CloneSet& set, FbxObject* object, const FbxCloneSetElement& element) {
    if (object && !set.Find(object)) set.Insert(object, element);
}

// A layer that fades would act in full without them.
void InsertWeightKeys(CloneSet& set, const FbxAnimLayer& layer, const FbxCloneSetElement& element) {
    for (FbxAnimCurveNode* weight : layer.Weight.GetSrcObjects<FbxAnimCurveNode>()) {
        InsertMissing(set, weight, element);
        FbxArray<FbxAnimCurve*> curves;
        weight->AppendCurvesTo(curves);
        for (FbxAnimCurve* curve : curves)
            InsertMissing(set, curve, element);
    }
}

// Whether the object is a source of a T for which `holds` is true.
template <class T, class Predicate>
bool HasDestination(const FbxObject& object, Predicate holds) {
    for (int i = 0, count = object.GetDstObjectCount<T>(); i < count; ++i)
        if (holds(object.GetDstObject<T>(i))) return true;
    return false;
}

// A snapshot of the keys, which lets callers add to the set or remove from it while they go
// through the list.
std::vector<FbxObject*> ObjectsOf(const CloneSet& set) {
    std::vector<FbxObject*> objects;
    for (const auto* record = set.Begin(); record; record = record->Successor())
        objects.push_back(record->GetKey());
    return objects;
}

}  // namespace

// ---- What goes together

bool FbxCloneManager::CheckIfCloneOnSameScene(const FbxObject* object, FbxObject* container) const {
    // Remembers its answer in the manager: once true, it stays true for later objects, whatever
    // their scene. No container means the same scene. A container that is a document must hold the
    // object itself; for any other container, the object must belong to that container's document.
    if (!object || mIsSameScene) return true;
    const auto isIn = [&](const FbxObject* document) {
        return container->Is<FbxDocument>() ? container == document : container->GetDocument() == document;
    };
    return mIsSameScene = !container || HasDestination<FbxDocument>(*object, isIn);
}

// Puts into the set what the object needs, but not the object itself. For a curve node that goes
// to another scene, the layer and the stack come along too, with the stack's other layers and the
// keys of their weights. Within the same scene the curve node comes without them unless they are
// dependents themselves.
void FbxCloneManager::AddDependents(CloneSet& set, const FbxObject* object, const CloneSetElement& element,
                                    const FbxCriteria& criteria, int depth) const {
    FbxDependenciesHelper::ObjectSet found;
    FbxDependenciesHelper().AddDependents(found, object, criteria, depth);
    std::unordered_set<const FbxAnimStack*> stacks;
    for (const auto* record = found.Begin(); record; record = record->Successor()) {
        FbxObject* dependent = record->GetValue();
        if (dependent->Is<FbxAnimCurveNode>() && !mIsSameScene) {
            FbxAnimLayer* layer = dependent->GetDstObject<FbxAnimLayer>();
            InsertMissing(set, layer, element);
            FbxAnimStack* stack = layer ? layer->GetDstObject<FbxAnimStack>() : nullptr;
            // Once for all curve nodes of a clip.
            if (stack && stacks.insert(stack).second) {
                InsertMissing(set, stack, element);
                // Their order counts, whichever of them the next object needs.
                for (FbxAnimLayer* other : stack->GetSrcObjects<FbxAnimLayer>()) {
                    InsertMissing(set, other, element);
                    InsertWeightKeys(set, *other, element);
                }
            }
        }
        InsertMissing(set, dependent, element);
    }
}

// Finds characters that use the object through one of their properties, which a search for the
// object's own dependents doesn't look for. They are just reported, each behind its input object
// and without duplicates; CompleteSet adds them to the set.
void FbxCloneManager::LookForIndirectDependent(const FbxObject* object, const CloneSet& set,
                                               FbxArray<FbxObject*>& found) const {
    if (!object) return;
    const auto add = [&](FbxObject* dependent) {
        if (dependent && !Find(set, dependent) && found.Find(dependent) < 0) found.Add(dependent);
    };
    for (int i = 0, count = object->RootProperty.GetDstPropertyCount(); i < count; ++i) {
        FbxObject* owner = object->RootProperty.GetDstProperty(i).GetFbxObject();
        if (!owner || !owner->Is<FbxCharacter>() || Find(set, owner) || found.Find(owner) >= 0) continue;
        add(static_cast<FbxCharacter*>(owner)->GetInputObject());
        add(owner);
    }
}

// True for parts that hang on a geometry, which are not cloned in their own right. A cluster
// counts through its deformer, a shape through a channel whose blend shape is on a geometry. The
// same blend shape channel without a geometry is an ordinary object and gets cloned.
bool FbxCloneManager::NeedToBeExcluded(const FbxObject* object) const {
    if (!object) return false;
    const auto isOnGeometry = [](const FbxObject* channel) {
        const FbxBlendShape* shapes = channel->GetDstObject<FbxBlendShape>();
        return shapes && shapes->GetDstObjectCount<FbxGeometry>() > 0;
    };
    if (object->Is<FbxShape>()) return HasDestination<FbxBlendShapeChannel>(*object, isOnGeometry);
    return (object->Is<FbxBlendShapeChannel>() && isOnGeometry(object)) ||
           (object->Is<FbxDeformer>() && object->GetDstObjectCount<FbxGeometry>() > 0) ||
           (object->Is<FbxCluster>() && object->GetDstObjectCount<FbxDeformer>() > 0);
}

void FbxCloneManager::AddWithDependents(CloneSet& set, FbxObject* object,
                                        const CloneSetElement& element) const {
    AddDependents(set, object, element, FbxCriteria::ObjectType(FbxObject::ClassId), sMaximumCloneDepth);
    InsertMissing(set, object, element);
}

// The parts of geometries are dropped at the end, because adding the indirect objects with their
// dependents can bring in more of them. A part that already has a clone stays, so that connections
// can still find that clone.
void FbxCloneManager::CompleteSet(CloneSet& set, const FbxArray<FbxObject*>& indirect,
                                  const CloneSetElement& element) const {
    for (FbxObject* dependent : indirect)
        AddWithDependents(set, dependent, element);
    for (FbxObject* member : ObjectsOf(set))
        if (NeedToBeExcluded(member) && !FbxFindClone(set, member)) set.Remove(member);
}

// Adds the members' shaders with their binding tables and what these need. A shader that is in the
// set already is skipped together with its tables. The members come from a snapshot, so objects
// added here aren't searched for shaders of their own.
void FbxCloneManager::AddShaders(CloneSet& set, const CloneSetElement& element) const {
    for (const FbxObject* member : ObjectsOf(set)) {
        for (int i = 0, count = member ? member->GetImplementationCount() : 0; i < count; ++i) {
            FbxImplementation* shader = member->GetImplementation(i);
            if (set.Find(shader)) continue;
            set.Insert(shader, element);
            for (FbxBindingTableBase* part : shader->GetSrcObjects<FbxBindingTableBase>())
                AddWithDependents(set, part, element);
        }
    }
}

// ---- Cloning

namespace {

// Whether an earlier call has put the clone somewhere. A node that came along with another one is where the
// original is, or nowhere, unless its parent was cloned, too.
bool HasPlace(const FbxObject* clone, const FbxObject& original) {
    // Anything but a node has a place as soon as it has a clone. A node needs a parent other than
    // its original's: a clone that hangs beside its original under P doesn't count as placed,
    // while one under the clone of P does.
    if (!clone || !clone->Is<FbxNode>()) return clone;
    const FbxNode* parent = clone->GetDstObject<FbxNode>();
    return parent && parent != original.GetDstObject<FbxNode>();
}

// Takes the clones that an earlier call has put beside their originals off the nodes that are cloned with the
// object now: there they would be cloned like any other child, while they belong below the clones of these
// nodes.
void TakeClonesOff(const CloneSet& set, const FbxObject& object) {
    // Say N hangs below P and an earlier call put the clone N' there too. When P is cloned now, N'
    // is taken off P first. CloneSources later meets N among P's children, finds N' in the set and
    // hangs it below P'. Left in place, N' would be cloned as a further child. The places are
    // gathered before anything is disconnected, so the parent indices stay valid during the
    // search.
    std::vector<std::pair<FbxNode*, const CloneSet::RecordType*>> places;
    FbxDependenciesHelper::ObjectSet needed;
    for (const auto* record = set.Begin(); record; record = record->Successor()) {
        FbxObject* clone = record->GetValue().mObjectClone;
        if (!clone || !clone->Is<FbxNode>()) continue;
        for (int i = 0, count = clone->GetDstObjectCount<FbxNode>(); i < count; ++i) {
            FbxNode* parent = clone->GetDstObject<FbxNode>(i);
            // A root node isn't cloned.
            if (FbxCloneManager::FindRootFor(*clone, parent) || Find(set, parent) ||
                !record->GetKey()->IsConnectedDstObject(parent))
                continue;
            places.emplace_back(parent, record);
            // What only the clone needs isn't cloned.
            needed.Insert(clone);
        }
    }
    if (places.empty()) return;
    FbxDependenciesHelper().AddDependents(needed, &object, FbxCriteria::ObjectType(FbxObject::ClassId),
                                          FbxCloneManager::sMaximumCloneDepth);
    // The clones were in the set of needed objects just for the search. They come out again so
    // that the test below doesn't take one for a parent that is about to be cloned.
    for (const auto& [parent, record] : places)
        needed.Remove(record->GetValue().mObjectClone);
    for (const auto& [parent, record] : places) {
        // A clone's own clone stays when that one has gone, or it would hang nowhere.
        if ((parent == &object || needed.Find(parent)) && record->GetKey()->IsConnectedDstObject(parent))
            parent->DisconnectSrcObject(record->GetValue().mObjectClone);
    }
}

// Gives the container the clones that nobody uses, such as stacks and characters: without a document, they
// would stay behind once it joins one.
void TakeAlong(const CloneSet& set, FbxObject& container) {
    for (const FbxObject* object : ObjectsOf(set)) {
        FbxObject* clone = FbxFindClone(set, object);
        if (clone && clone->RootProperty.GetDstCount() == 0) container.ConnectSrcObject(clone);
    }
}

}  // namespace

// The set lasts for this call alone, so calling twice copies shared dependents twice. The overload
// with a set avoids that.
FbxObject* FbxCloneManager::Clone(const FbxObject* object, FbxObject* container) {
    return Clone(object, nullptr, container);
}

// Fills the set, makes the clones and connects them. Null comes back for a null object alone;
// after a failure the original is returned, so a caller learns whether there is a copy by
// comparing the result with what it passed in. Clones made before the failure remain in the set.
FbxObject* FbxCloneManager::Clone(const FbxObject* object, CloneSet* givenSet, FbxObject* container) {
    if (!object) return nullptr;
    FbxObject* original = const_cast<FbxObject*>(object);
    const FbxCloneManager manager;
    manager.CheckIfCloneOnSameScene(object, container);
    CloneSet ownSet;
    CloneSet& set = givenSet ? *givenSet : ownSet;
    // Clones are connected to the clones of their sources, and to the users of the original that
    // are outside the set.
    const CloneSetElement element(sConnectToClone, sConnectToOriginal, FbxObject::eDeepClone);
    // What is cloned into another scene leaves this one's clones here.
    const bool staysHere =
        manager.mIsSameScene || FbxFindPlaceOfParts(*object, container) == object->GetDocument();
    // Must come before the dependents are gathered, or the clones that hang below the object would
    // be gathered as its children.
    if (staysHere) TakeClonesOff(set, *object);
    manager.AddWithDependents(set, original, element);
    FbxArray<FbxObject*> indirect;
    for (FbxObject* member : ObjectsOf(set))
        if (!manager.NeedToBeExcluded(member)) manager.LookForIndirectDependent(member, set, indirect);
    // The same goes for the indirect objects, whose dependents CompleteSet gathers next.
    for (const FbxObject* dependent : indirect)
        if (staysHere) TakeClonesOff(set, *dependent);
    manager.CompleteSet(set, indirect, element);
    // Copies in the same scene share them.
    if (!manager.mIsSameScene) manager.AddShaders(set, element);
    FbxObject* clone = manager.CloneWithOthers(set, object, container) ? FbxFindClone(set, object) : nullptr;
    return clone ? clone : original;
}

// Connects what there is even if some clone couldn't be made, and reports the failure afterwards.
// The order in the return matters: with isMade first, a failure would skip the connections.
bool FbxCloneManager::Clone(CloneSet& set, FbxObject* container) const {
    const bool isMade = MakeClones(set, container);
    return ConnectClones(set) && isMade;
}

// The clones of parts may belong somewhere other than the container. If so, just the clone of the
// requested object is connected to the container, and the others go to the place found for them.
// When both places are the same, or an earlier call has placed the clone, the plain Clone does it
// all.
bool FbxCloneManager::CloneWithOthers(CloneSet& set, const FbxObject* object, FbxObject* container) const {
    FbxObject* place = FbxFindPlaceOfParts(*object, container);
    if (place == container || HasPlace(FbxFindClone(set, object), *object)) return Clone(set, place);
    const bool isMade = MakeClones(set, place);
    FbxObject* clone = FbxFindClone(set, object);
    // As a dependent of another object it may hang there already.
    if (clone && !container->IsConnectedSrcObject(clone)) container->ConnectSrcObject(clone);
    const bool isDone = ConnectClones(set) && isMade;
    // Without a place the clones were made with no container, so those without a user are handed
    // over now.
    if (!place) TakeAlong(set, *container);
    if (!clone || !clone->Is<FbxNode>()) return isDone;
    // The original's parent has got it as well.
    for (int i = clone->GetDstObjectCount<FbxNode>() - 1; i >= 0; --i) {
        // For N below P, cloned into the node Q, ConnectClones also puts N' below P as a user of
        // the original. This takes it off P again and leaves it below Q. The loop runs backwards
        // because a disconnected parent shortens the list.
        FbxNode* parent = clone->GetDstObject<FbxNode>(i);
        if (parent != container) parent->DisconnectSrcObject(clone);
    }
    return isDone;
}

// Gives a clone to each member that lacks one and goes on after a failure, so one object that
// can't be copied doesn't hold up the rest. Clones from earlier calls are kept as they are.
bool FbxCloneManager::MakeClones(CloneSet& set, FbxObject* container) const {
    bool isDone = true;
    for (FbxObject* object : ObjectsOf(set)) {
        CheckIfCloneOnSameScene(object, container);
        if (!object || FbxFindClone(set, object)) continue;
        // The object's own Clone gets the set as well and may add to it, which is why the record
        // is looked up anew for storing the result.
        FbxObject* clone = object->Clone(Find(set, object)->mType, container, &set);
        // Parts may have come into the set meanwhile.
        set.Find(object)->GetValue().mObjectClone = clone;
        isDone = isDone && clone;
    }
    return isDone;
}

// Runs in passes over all members: connections first, then layer elements, then the links from new
// sources to clones of earlier calls. Each pass goes through to the end after a failure, and the
// result tells whether all succeeded.
bool FbxCloneManager::ConnectClones(CloneSet& set) const {
    bool isDone = true;
    std::vector<FbxObject*> objects = ObjectsOf(set);
    // A character copies the content of its control set's plug when they are connected.
    const auto rank = [](const FbxObject* object) {
        return object->Is<FbxControlSetPlug>() ? 0 : object->Is<FbxCharacter>() ? 1 : 2;
    };
    // Plugs come first, then characters, then the rest. The sort is stable, so within a rank the
    // order of the set is kept.
    std::stable_sort(objects.begin(), objects.end(),
                     [&](const FbxObject* a, const FbxObject* b) { return rank(a) < rank(b); });
    AddedObjects added;
    // Has to be noted before the next loop, since CloneConnections sets the mark that is read
    // here.
    for (const FbxObject* object : objects)
        if (!Find(set, object)->mConnectionsProcessed) added.insert(object);
    for (FbxObject* object : objects)
        if (!CloneConnections(*set.Find(object), set)) isDone = false;
    // What a geometry shows depends on its nodes.
    for (FbxObject* object : objects)
        if (!ReAssignLayerElements(*set.Find(object), set)) isDone = false;
    // If all members are new, there are no earlier clones to complete.
    if (added.size() == objects.size()) return isDone;
    // What an earlier call has cloned lacks these sources.
    for (const FbxObject* object : objects)
        if (added.contains(object) && !ConnectToEarlierClones(*object, added, set)) isDone = false;
    return isDone;
}

// ---- References inside geometries

namespace {

// What has no clone stays as it was copied. In place: a write to an array of materials would reorder the
// node's.
template <class T>
void PutClones(FbxLayerElementTemplate<T*>* element, const CloneSet& set) {
    if (!element) return;
    auto& array = element->GetDirectArray();
    T** entries = static_cast<T**>(array.GetDataPtr());
    for (int i = 0, count = array.StoredCount(); i < count; ++i) {
        // Checked for life before the lookup, as an entry may point to an object that has been
        // destroyed. A clone of another class is passed over because the cast below relies on T.
        FbxObject* clone = T::IsAlive(entries[i]) ? FbxFindClone(set, entries[i]) : nullptr;
        if (clone && clone->template Is<T>()) entries[i] = static_cast<T*>(clone);
    }
}

}  // namespace

// Swaps the materials and textures that a clone's layers copied from the original for their
// clones. Needs the connections to be made already, as it asks the clone for its node. The mark
// makes a second call do nothing; objects without layers count as done.
bool FbxCloneManager::ReAssignLayerElements(CloneSet::RecordType& entry, const CloneSet& set) const {
    CloneSetElement& element = entry.GetValue();
    FbxObject* clone = element.mObjectClone;
    if (!entry.GetKey() || !clone) return false;
    if (element.mLayerElementProcessed || !clone->Is<FbxLayerContainer>()) return true;
    element.mLayerElementProcessed = true;
    FbxLayerContainer& layers = static_cast<FbxLayerContainer&>(*clone);
    for (int i = 0; i < layers.GetLayerCount(); ++i) {
        FbxLayer& layer = *layers.GetLayer(i);
        // A view of a node's materials becomes one of those of the clone's node.
        const FbxLayer* original = static_cast<FbxLayerContainer*>(entry.GetKey())->GetLayer(i);
        const FbxLayerElementMaterial* shown = original ? original->GetMaterials() : nullptr;
        // An original with no stored materials shows those of its node. The list copied into the
        // clone is then cleared, so that it follows the clone's node instead of holding on to the
        // original's materials. A clone without a node keeps its copy.
        if (layers.GetNode() && shown && shown->GetStored().empty() && layer.GetMaterials())
            layer.GetMaterials()->GetDirectArray().Clear();
        PutClones<FbxSurfaceMaterial>(layer.GetMaterials(), set);
        for (int channel = 0; channel < FbxLayerElement::sChannelCount; ++channel)
            PutClones<FbxTexture>(
                layer.GetTextures(FbxLayerElement::EType(FbxLayerElement::eTextureDiffuse + channel)), set);
    }
    return true;
}

// ---- Connections

namespace {

bool HasLooks(const FbxObject& object) {
    return object.Is<FbxNodeAttribute>() || object.Is<FbxSurfaceMaterial>() || object.Is<FbxTexture>();
}

// Whether the user shows the object. Others that share it go on without the clone, or they would have both.
bool IsShownBy(const FbxObject& user, const FbxObject& object) {
    // A node that shows a material is such a user: a clone of the material alone isn't put on that
    // node beside the original.
    return (HasLooks(object) || object.Is<FbxVideo>()) && (user.Is<FbxNode>() || HasLooks(user));
}

// The property in the same place, which copies lack when it is a reference, and the root node of another
// scene when it was added.
FbxProperty FindTwin(FbxObject& clone, const FbxProperty& original) {
    if (original.IsRoot()) return clone.RootProperty;
    // Below a property that the object took from another one, which has it no more.
    if (!original.IsValid()) return {};
    const FbxProperty twin = clone.RootProperty.FindHierarchical(original.GetHierarchicalName());
    if (twin.IsValid()) return twin;
    // Missing levels are made from the top down. If the clone has neither a group nor the property
    // in it, the call for the property first makes the group through this recursion and then
    // itself, with its value. The root property ends the climb.
    const FbxProperty parent = FindTwin(clone, original.GetParent());
    if (!parent.IsValid()) return {};
    FbxProperty made = FbxProperty::CreateFrom(parent, original);
    made.CopyValue(original);
    return made;
}

void CopyFlags(const FbxProperty& from, FbxProperty& to) {
    constexpr int kFlags =
        FbxPropertyFlags::eStatic | FbxPropertyFlags::eAnimatable | FbxPropertyFlags::eAnimated |
        FbxPropertyFlags::eImported | FbxPropertyFlags::eUserDefined | FbxPropertyFlags::eHidden |
        FbxPropertyFlags::eNotSavable | FbxPropertyFlags::eLockedAll | FbxPropertyFlags::eMutedAll;
    // The exclusive or leaves just the listed flags that differ; those set in the source are
    // switched on, the others off. With source 0110 and target 0011 the difference is 0101: 0100
    // goes on, 0001 goes off, and the target ends as 0110. Flags outside the list stay as the
    // clone has them.
    const int changed = (from.GetFlags() ^ to.GetFlags()) & kFlags;
    if (changed & from.GetFlags()) to.ModifyFlag(changed & from.GetFlags(), true);
    if (changed & ~from.GetFlags()) to.ModifyFlag(changed & ~from.GetFlags(), false);
}

}  // namespace

// Walks the original's root property and all its descendants and repeats their connections on the
// clone's matching properties. The mark is set before the work, so a later call with the same set
// leaves the clone alone, even after a partial failure. With neither policy set there is nothing
// to do, and the entry stays unmarked.
bool FbxCloneManager::CloneConnections(CloneSet::RecordType& entry, const CloneSet& set) const {
    CloneSetElement& element = entry.GetValue();
    const FbxObject* original = entry.GetKey();
    FbxObject* clone = element.mObjectClone;
    if (!original || !clone) return false;
    if (element.mConnectionsProcessed || (!element.mSrcPolicy && !element.mExternalDstPolicy)) return true;
    element.mConnectionsProcessed = true;
    bool isDone = true;
    for (FbxProperty property = original->RootProperty; property.IsValid();
         property = original->RootProperty.GetNextDescendent(property)) {
        FbxProperty twin = FindTwin(*clone, property);
        // A property without a counterpart is skipped and doesn't count as a failure.
        if (!twin.IsValid()) continue;
        if (!CloneSources(property, twin, element.mSrcPolicy, set)) isDone = false;
        if (element.mExternalDstPolicy & sConnectToOriginal) CloneExternalDestinations(property, twin, set);
        if (!property.IsRoot()) CopyFlags(property, twin);
    }
    return isDone;
}

// Suppose an earlier call cloned A without its source B, and this one adds B. A is marked as
// processed, so its sources aren't visited again. This starts from B instead, finds A among its
// users and connects B' to A'.
bool FbxCloneManager::ConnectToEarlierClones(const FbxObject& original, const AddedObjects& added,
                                             const CloneSet& set) const {
    FbxObject* clone = FbxFindClone(set, &original);
    if (!clone || NeedToBeExcluded(&original)) return true;
    bool isDone = true;
    for (FbxProperty property = original.RootProperty; property.IsValid();
         property = original.RootProperty.GetNextDescendent(property)) {
        for (int i = 0, count = property.GetDstCount(); i < count; ++i) {
            const FbxProperty user = property.GetDst(i);
            const FbxObject* owner = user.GetFbxObject();
            // Users that are new themselves have already fetched their sources in CloneSources.
            const CloneSetElement* element = added.contains(owner) ? nullptr : Find(set, owner);
            if (!element || !element->mObjectClone || !(element->mSrcPolicy & sConnectToClone)) continue;
            FbxProperty usersTwin = FindTwin(*element->mObjectClone, user);
            const FbxProperty twin = FindTwin(*clone, property);
            if (usersTwin.IsValid() && twin.IsValid() && !usersTwin.IsConnectedSrc(twin) &&
                !usersTwin.ConnectSrc(twin, twin.IsRoot() ? FbxConnection::eNone : FbxConnection::eDefault))
                isDone = false;
        }
    }
    return isDone;
}

// Root nodes aren't cloned, so the root of the clone's scene stands in for that of the source. A
// clone outside any scene gets the source's own root. Null means that the source is no root node.
FbxNode* FbxCloneManager::FindRootFor(const FbxObject& clone, const FbxObject* source) {
    const FbxScene* sourceScene = source ? source->GetScene() : nullptr;
    if (!sourceScene || source != sourceScene->GetRootNode()) return nullptr;
    const FbxScene* scene = clone.GetScene();
    return (scene ? scene : sourceScene)->GetRootNode();
}

// Connects the clone's property to the counterparts of the original's sources, objects first and
// then properties. A source without a counterpart is connected itself if the policy includes the
// originals, or if the copy had brought it along.
bool FbxCloneManager::CloneSources(const FbxProperty& original, FbxProperty& clone, int policy,
                                   const CloneSet& set) const {
    bool isDone = true;
    const auto findClone = [&](const FbxObject* source) -> FbxObject* {
        if (!(policy & sConnectToClone)) return nullptr;
        const CloneSetElement* element = Find(set, source);
        if (!element) return FindRootFor(*clone.GetFbxObject(), source);
        // A member of the set without a clone is a failure, while a source outside the set is just
        // left to the policy.
        if (!element->mObjectClone) isDone = false;
        return element->mObjectClone;
    };
    std::vector<FbxObject*> sources = original.GetSrcObjects(FbxCriteria::ObjectType(FbxObject::ClassId));
    std::erase_if(sources, [this](const FbxObject* source) { return NeedToBeExcluded(source); });
    // Some copies bring the original's sources along, which would come first.
    std::vector<bool> wasBrought(sources.size());
    // All sources that the copy brought are taken off and put back in the original's order. With
    // sources A and B, both brought, and a clone for A alone, the result is A', B; if B had stayed
    // connected, it would come before A'.
    for (std::size_t i = 0; i < sources.size(); ++i)
        wasBrought[i] = clone.DisconnectSrcObject(sources[i]);
    // Sources that the clone has beyond the original's, or that were connected to it before, are
    // noted so that they aren't connected twice.
    const std::vector<FbxObject*> own = clone.GetSrcObjects(FbxCriteria::ObjectType(FbxObject::ClassId));
    for (std::size_t i = 0; i < sources.size(); ++i) {
        FbxObject* source = findClone(sources[i]);
        if (!source && ((policy & sConnectToOriginal) || wasBrought[i])) source = sources[i];
        if (source && std::find(own.begin(), own.end(), source) == own.end() &&
            !clone.ConnectSrcObject(source))
            isDone = false;
    }
    for (int i = 0, count = original.GetSrcPropertyCount(); i < count; ++i) {
        FbxProperty source = original.GetSrcProperty(i);
        FbxObject* owner = source.GetFbxObject();
        FbxObject* ownersClone = findClone(owner);
        // A property is replaced by the same property of its owner's clone, not by the clone
        // itself.
        if (ownersClone) {
            source = FindTwin(*ownersClone, source);
        } else if (!(policy & sConnectToOriginal)) {
            continue;
        }
        if (source.IsValid() && !clone.IsConnectedSrcProperty(source) && !clone.ConnectSrcProperty(source))
            isDone = false;
    }
    return isDone;
}

// Connects the clone to users of the original that aren't cloned with it, so that a duplicated
// object serves them too. Users in the set are skipped because their own clones fetch this one as
// a source.
void FbxCloneManager::CloneExternalDestinations(const FbxProperty& original, FbxProperty& clone,
                                                const CloneSet& set) const {
    if (original.GetDstCount() == 0) return;
    // The clone finds its own place in the scene.
    const FbxScene* scene = original.GetDstObject<FbxScene>();
    const FbxObject* rootNode = scene ? scene->GetRootNode() : nullptr;
    const FbxObject& object = *original.GetFbxObject();
    // A clone without a document of its own counts as in the original's.
    const FbxDocument* ownDocument = clone.GetFbxObject()->GetDocument();
    const FbxDocument* document = ownDocument ? ownDocument : object.GetDocument();
    // Keeps the clone from being tied to users outside its document. The document itself is not
    // elsewhere. If neither the clone nor the original has a document, a user that has one counts
    // as elsewhere.
    const auto isElsewhere = [&](const FbxObject& user) {
        if (&user == document) return false;
        return document ? !user.IsConnectedDstObject(document) : user.GetDocument() != nullptr;
    };
    for (int i = 0, count = original.GetDstObjectCount(); i < count; ++i) {
        FbxObject* destination = original.GetDstObject(i);
        if (!destination || destination == rootNode || destination->Is<FbxScene>() ||
            destination->Is<FbxSelectionNode>() || isElsewhere(*destination) || Find(set, destination) ||
            NeedToBeExcluded(destination) || IsShownBy(*destination, object) ||
            destination->RootProperty.IsConnectedSrc(clone))
            continue;
        clone.ConnectDstObject(destination);
    }
    // A clip that is duplicated without the meshes moves their faces as well.
    const bool isInClip =
        object.Is<FbxAnimCurveNode>() && FbxFindClone(set, object.GetDstObject<FbxAnimLayer>());
    for (int i = 0, count = original.GetDstPropertyCount(); i < count; ++i) {
        FbxProperty destination = original.GetDstProperty(i);
        const FbxObject* owner = destination.GetFbxObject();
        // What refers to the original (a constraint, a character, a pose) means that one alone.
        if (!owner || destination.GetHandle().GetType() == eFbxReference || isElsewhere(*owner) ||
            Find(set, owner) || (!isInClip && NeedToBeExcluded(owner)) || IsShownBy(*owner, object) ||
            destination.IsConnectedSrc(clone))
            continue;
        clone.ConnectDstProperty(destination);
    }
}

}  // namespace fbxsdk
