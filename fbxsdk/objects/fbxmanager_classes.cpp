// The class registry. Classes are process-wide; every manager has an index of its own to find them by file
// type.
#include <algorithm>
#include <vector>

#include "fbxsdk/base/fbximmortal.h"
#include "fbxsdk/fileio/fbx/fbxruntimeclass.h"
#include "fbxsdk/objects/fbxmanagerstate.h"

namespace fbxsdk {

namespace FbxManager_internal {
using ClassIdSet = std::set<FbxClassId, FbxClassIdCompareName>;
// Ordered by name, with one class for each name. Lookup by name, counting and iteration see only
// this set; the homonyms are reached just for unregistering and release.
static FbxImmortal<ClassIdSet> smClassIdSet;
// Classes that were registered under a name that was taken.
static FbxImmortal<std::vector<FbxClassId>> smHomonyms;
}  // namespace FbxManager_internal

using FbxManager_internal::Managers;
using FbxManager_internal::smClassIdSet;
using FbxManager_internal::smHomonyms;

FbxClassId FbxManager::Internal_RegisterFbxClass(const char* name, const FbxClassId& parent,
                                                 FbxObjectCreator creator, const char* fileTypeName,
                                                 const char* fileSubTypeName) {
    // The class is made even when its name is taken, and the id returned is the new one, not that
    // of the class holding the name.
    const FbxClassId classId(name, parent, creator, fileTypeName, fileSubTypeName);
    if (!smClassIdSet->insert(classId).second) smHomonyms->push_back(classId);
    if (!fileTypeName) return classId;
    // Only this manager's index changes. Managers created later copy the index of the oldest
    // living one, so others that already exist don't find the class by file type.
    auto& classes = mState->mFileTypeClasses;
    const auto former = classes.find(classId);
    // When a file with such objects came first, its reader made a class up for them, which gives way now.
    if (former != classes.end() &&
        former->GetName() == GetRuntimeClassName(fileTypeName, classId.GetFbxFileSubTypeName()))
        classes.erase(former);
    // Does nothing when another class still holds the pair of file type names.
    classes.insert(classId);
    return classId;
}

bool FbxManager::Internal_RegisterFbxClass(const FbxClassId& classId) {
    if (!classId.IsValid()) return false;
    // A taken name leaves the set as it was, and the result is true all the same: it tells that
    // the id is valid, not that it was added. No file type index is touched.
    smClassIdSet->insert(classId);
    return true;
}

FbxClassId FbxManager::Internal_OverrideFbxClass(const FbxClassId& classId, FbxObjectCreator creator) {
    FbxClassId id = classId;
    id.Override(creator);
    return id;
}

void FbxManager::Internal_UnregisterFbxClass(const FbxClassId& classId) {
    if (!classId.IsValid()) return;
    // Only direct children are gathered; the recursion reaches the deeper ones, so the most
    // derived classes go first. They are copied out because each nested call erases from the
    // containers being walked.
    std::vector<FbxClassId> derived;
    const auto collect = [&](const FbxClassId& other) {
        if (other.GetParent() == classId) derived.push_back(other);
    };
    std::for_each(smClassIdSet->begin(), smClassIdSet->end(), collect);
    std::for_each(smHomonyms->begin(), smHomonyms->end(), collect);
    for (const FbxClassId& other : derived) {
        Internal_UnregisterFbxClass(other);
    }

    // The class is shared by the process, so objects of every manager have to go before it does.
    // Weak pointers skip those that end together with an earlier one.
    for (FbxManager* manager : Managers()) {
        std::vector<FbxWeakPtr<FbxObject>> objects;
        for (const ObjectList* list : {&manager->mState->mDocuments, &manager->mState->mObjects}) {
            for (int i = 0; i < list->GetCount(); ++i) {
                FbxObject* object = list->Get(i);
                if (object && (object->IsRuntime(classId) || object->GetClassId().Is(classId)))
                    objects.emplace_back(object);
            }
        }
        for (FbxObject* object : objects) {
            if (object) object->Destroy();
        }
        // The search compares file type names, so it may hit a different class with the same pair.
        // The test for equality keeps that one in the index.
        const auto indexed = manager->mState->mFileTypeClasses.find(classId);
        if (indexed != manager->mState->mFileTypeClasses.end() && *indexed == classId)
            manager->mState->mFileTypeClasses.erase(indexed);
    }
    // The name may belong to another class, in which case this one was kept among the homonyms.
    const auto named = smClassIdSet->find(classId);
    if (named != smClassIdSet->end() && *named == classId)
        smClassIdSet->erase(named);
    else
        std::erase(*smHomonyms, classId);
    ForgetClass(classId);
    FbxClassId(classId).Destroy();
}

// Destroys no objects and leaves the managers' indexes alone, so the objects have to be gone by
// then. The containers are cleared only after their loops, and nothing may search them in between.
void FbxManager::ReleaseAllClasses() {
    for (FbxClassId classId : *smHomonyms) {
        classId.Destroy();
    }
    smHomonyms->clear();
    for (FbxClassId classId : *smClassIdSet) {
        classId.Destroy();
    }
    smClassIdSet->clear();
}

FbxClassId FbxManager::FindClass(const char* name) {
    const auto found = smClassIdSet->find(name ? name : "");
    return found == smClassIdSet->end() ? FbxClassId() : *found;
}

FbxClassId FbxManager::FindFbxFileClass(const char* fileTypeName, const char* fileSubTypeName) const {
    const FbxFileTypeKey key(fileTypeName ? fileTypeName : "", fileSubTypeName ? fileSubTypeName : "");
    const auto found = mState->mFileTypeClasses.find(key);
    return found == mState->mFileTypeClasses.end() ? FbxClassId() : *found;
}

int FbxManager::GetFbxClassCount() {
    return int(smClassIdSet->size());
}

// To visit all named classes, start with the null id and pass each result back in until the null
// id returns. A class whose name isn't in the set ends the walk as well.
FbxClassId FbxManager::GetNextFbxClass(const FbxClassId& classId) {
    auto next = smClassIdSet->begin();
    if (classId.IsValid()) {
        next = smClassIdSet->find(classId);
        if (next != smClassIdSet->end()) ++next;
    }
    return next == smClassIdSet->end() ? FbxClassId() : *next;
}

FbxObject* FbxManager::CreateNewObjectFromClassId(const FbxClassId& classId, const char* name,
                                                  FbxObject* container, const FbxObject* from) {
    FbxObject* object = classId.Create(*this, name, from);
    if (!object) return nullptr;
    // A copy takes the runtime class of its model, which may differ from the class asked for.
    object->SetRuntimeClassId(from ? from->GetRuntimeClassId() : classId);
    if (container) container->ConnectSrcObject(object);
    // Harmless if the object was registered on the way here, as one with a place is skipped.
    RegisterObject(object);
    return object;
}

}  // namespace fbxsdk
