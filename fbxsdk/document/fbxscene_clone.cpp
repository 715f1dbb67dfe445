// A whole scene once more.
#include <unordered_map>

#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/base/fbximmortal.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/fbxclonemanager.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

// What the outermost Clone has made of the scenes inside: several may share one, and they may hold each
// other.
FbxImmortal<std::unordered_map<const FbxScene*, FbxWeakPtr<FbxObject>>> gSceneClones;

}  // namespace

FbxObject* FbxScene::Clone(ECloneType, FbxObject* container, void* givenSet) const {
    if (const auto made = gSceneClones->find(this); made != gSceneClones->end() && made->second) {
        // The other way round, it would leave where it is.
        if (container) made->second->ConnectDstObject(container);
        return made->second;
    }
    const FbxScopeGuard forget([isOutermost = gSceneClones->empty()] {
        if (isOutermost) gSceneClones->clear();
    });
    const FbxObject* owner = container ? container : this;
    FbxObject* object = owner->GetFbxManager()->CreateNewObjectFromClassId(GetClassId(), GetName());
    if (!object) return nullptr;
    (*gSceneClones)[this] = object;
    FbxScene& clone = static_cast<FbxScene&>(*object);
    clone.Copy(*this);

    using Manager = FbxCloneManager;
    const Manager manager;
    const Manager::CloneSetElement element(Manager::sConnectToClone, 0, eDeepClone);
    Manager::CloneSet set;
    // The new scene has itself and a root node already.
    const auto addWithClone = [&set](const FbxObject* original, FbxObject* itsClone,
                                     Manager::CloneSetElement known) {
        known.mObjectClone = itsClone;
        set.Insert(const_cast<FbxObject*>(original), known);
    };
    addWithClone(this, &clone, Manager::CloneSetElement(0, 0, eDeepClone));
    if (mRootNode) {
        clone.mRootNode->Copy(*mRootNode);
        addWithClone(mRootNode, clone.mRootNode, element);
    }
    FbxArray<FbxObject*> indirect;
    for (FbxObject* member : GetSrcObjects<FbxObject>()) {
        // These it has, too.
        if (member->Is<FbxGlobalSettings>() || member->Is<FbxAnimEvaluator>()) continue;
        if (!set.Find(member)) manager.AddWithDependents(set, member, element);
        if (!manager.NeedToBeExcluded(member)) manager.LookForIndirectDependent(member, set, indirect);
    }
    manager.CompleteSet(set, indirect, element);

    if (!manager.Clone(set, &clone)) {
        clone.Destroy();
        return nullptr;
    }
    // The members of an inner document have joined its clone and belong there alone.
    for (const auto* record = set.Begin(); record; record = record->Successor()) {
        FbxDocument* document = record->GetKey()->GetDocument();
        if (document && document != this && set.Find(document))
            clone.RemoveMember(record->GetValue().mObjectClone);
    }
    if (container) container->ConnectSrcObject(&clone);
    if (auto* wanted = static_cast<Manager::CloneSet*>(givenSet)) {
        for (const auto* record = set.Begin(); record; record = record->Successor())
            if (!wanted->Find(record->GetKey())) wanted->Insert(record->GetKey(), record->GetValue());
    }
    return &clone;
}

}  // namespace fbxsdk
