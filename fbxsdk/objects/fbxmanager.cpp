/*
 * Brings managers up and down and keeps the lists of objects they own. The constructor sets up the
 * process-wide registries when no other manager lives, then the manager's own state and libraries;
 * the destructor takes them apart and ends the registries with the last manager. Objects and
 * documents sit in two lists where a removal leaves null behind, until a compaction closes the
 * gaps and renumbers the rest. A registered object carries its place number, which ties
 * registration, removal and compaction together. While the destroying flag is up, UnregisterObject
 * leaves compaction to the call that lowers it.
 */
#include "fbxsdk/objects/fbxmanager.h"

#include <libxml/parser.h>

#include <algorithm>
#include <functional>

#include "cache/alembic/fbxalembicinterface.h"
#include "fbxsdk/base/fbximmortal.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxscenereference.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbxioworker.h"
#include "fbxsdk/objects/fbxcriteria.h"
#include "fbxsdk/objects/fbxmanagerstate.h"
#include "fbxsdk/objects/fbxperipheral.h"
#include "fbxsdk/objects/fbxstringsymbol.h"
#include "fbxsdk/objects/fbxusernotification.h"

namespace fbxsdk {

std::vector<FbxManager*>& FbxManager_internal::Managers() {
    static FbxImmortal<std::vector<FbxManager*>> managers;
    return *managers;
}

using FbxManager_internal::Managers;

// ---- Life cycle

FbxManager* FbxManager::Create() {
    return new FbxManager;
}

void FbxManager::Destroy() {
    delete this;
}

void* FbxManager::operator new(std::size_t size) {
    return FbxMalloc(size);
}

void FbxManager::operator delete(void* block) {
    FbxFree(block);
}

FbxManager::FbxManager() {
    // Read before this manager joins the list at the end, so an empty list means that no other one
    // is alive.
    const bool isFirst = Managers().empty();
    if (isFirst) {
        FbxGetGlobalTimeModeObject();
        KFCurve::AllocateGlobals();
        FbxStringSymbol::AllocateGlobalStringSymbolMap();
        AllocateGlobalPeripherals();
        smDefaultManager = this;
    }
    // Must exist before ClassInit, because registering a class writes to the file type index in
    // the state.
    mState = std::make_unique<State>();
    mState->mIOPluginRegistry = std::make_unique<FbxIOPluginRegistry>();
    if (isFirst) {
        ClassInit();
        DataTypeInit();
    } else {
        // The classes are there already, but each manager finds them by file type through an index of its
        // own.
        mState->mFileTypeClasses = Managers().front()->mState->mFileTypeClasses;
    }

    // Needs the registered classes, so it comes after the branch above. The system flag set below
    // is what makes Clear spare the three libraries.
    mState->mRootLibrary = FbxLibrary::Create(this, "Fbx Libraries");
    FbxLibrary* root = mState->mRootLibrary;
    mState->mSystemLibraries = FbxLibrary::Create(root, "Fbx System Libraries");
    mState->mUserLibraries = FbxLibrary::Create(root, "Fbx User   Libraries");
    for (FbxLibrary* library : {root, GetSystemLibraries(), GetUserLibraries()}) {
        library->SetObjectFlags(FbxObject::eSystemObject, true);
    }
    Managers().push_back(this);
    // Objects that end ask for it, also when memory has run out.
    FbxCriteria::IsProperty();
}

FbxManager::~FbxManager() {
    FbxIOWorker::WaitForAll(this);
    // This manager is still in the list here, so a size of 1 means that it is alone.
    const bool isLast = Managers().size() == 1;
    UnloadPlugins();
    // The three pointers are read before the first Destroy, and the root, under which the other
    // two were created, goes last.
    for (FbxLibrary* library : {GetUserLibraries(), GetSystemLibraries(), GetRootLibrary()}) {
        if (library) library->Destroy();
    }
    // Nobody asks for places in the lists any more: they needn't be closed up after each object.
    IncreaseDestroyingSceneFlag();
    DestroyRegistered(mState->mDocuments);
    DestroyRegistered(mState->mObjects);
    FbxUserNotification::Destroy(this);
    // Data types and classes end while the state is still there, since unregistering a class walks
    // the state of every listed manager.
    if (isLast) {
        DataTypeRelease();
        ClassRelease();
    }
    mState.reset();
    // No other manager takes the role over. With A, then B created and A destroyed, this stays
    // null, even when C is created while B lives; only a manager that finds the list empty becomes
    // the default.
    if (smDefaultManager == this) smDefaultManager = nullptr;
    if (isLast) {
        FbxStringSymbol::FreeGlobalStringSymbolMap();
        KFCurve::FreeGlobals();
        FreeGlobalPeripherals();
        FbxCriteria::FreeGlobalCache();
    }
    std::erase(Managers(), this);
}

void FbxManager::DestroyRegistered(ObjectList& objects) {
    // Asks for the first object anew each time instead of walking the list, so objects that vanish
    // or get registered during a Destroy are handled too.
    while (FbxObject* object = objects.First()) {
        // Out of the list whatever happens, so that this ends.
        objects.Remove(object);
        object->Destroy();
    }
    objects.Compact();
}

void FbxManager::Clear() {
    if (FbxAnimEvaluator* evaluator = FindDefaultAnimationEvaluator()) evaluator->Reset();

    // System objects are taken out of the lists because DestroyRegistered empties them completely.
    // The pointers are weak: a kept object that ends along with another one turns null, and
    // RegisterObject ignores null.
    std::vector<FbxWeakPtr<FbxObject>> kept;
    for (ObjectList* list : {&mState->mDocuments, &mState->mObjects}) {
        // Going backwards reverses the order of what is kept: A, B, C in a list come back as C, B,
        // A.
        for (int i = list->GetCount() - 1; i >= 0; --i) {
            FbxObject* object = list->Get(i);
            if (!object || !object->GetObjectFlags(FbxObject::eSystemObject)) continue;
            kept.emplace_back(object);
            list->Remove(object);
        }
    }
    DestroyRegistered(mState->mDocuments);
    DestroyRegistered(mState->mObjects);
    for (FbxObject* object : kept) {
        RegisterObject(object);
    }
}

const char* FbxManager::GetVersion(bool full) {
    return full ? "2020.0.1 Release (a950256aa)" : "2020.0.1";
}

void FbxManager::GetFileFormatVersion(int& major, int& minor, int& revision) {
    constexpr int kNewestVersion = 7700;
    FbxIO::ProjectConvertVersionNumber(kNewestVersion, major, minor, revision);
}

void Close3rdPartyLibraries() {
    AlembicInterface::CloseLibrary();
    xmlCleanupParser();
}

// ---- Objects and documents

void FbxManager::ObjectList::Add(FbxObject* object) {
    // The place number equals the index in mPlaces for as long as the object is registered; -1
    // means that it isn't.
    object->mManagerSlot = int(mPlaces.size());
    mPlaces.push_back(object);
}

void FbxManager::ObjectList::Remove(FbxObject* object) {
    // An unregistered object's -1 becomes the largest size_t and fails the range test. Another
    // manager's object may have a number that is in range here, hence the comparison of the
    // pointer as well.
    const auto place = std::size_t(object->mManagerSlot);
    // Not registered, or with another manager.
    if (place >= mPlaces.size() || mPlaces[place] != object) return;
    object->mManagerSlot = -1;
    mPlaces[place] = nullptr;
    ++mEmpty;
}

// Every place must be filled, as each one is dereferenced; callers erase the null places first.
void FbxManager::ObjectList::Renumber() {
    mEmpty = 0;
    mFirst = 0;
    for (std::size_t i = 0; i < mPlaces.size(); ++i) {
        mPlaces[i]->mManagerSlot = int(i);
    }
}

void FbxManager::ObjectList::Compact() {
    if (mEmpty == 0) return;
    std::erase(mPlaces, nullptr);
    Renumber();
}

void FbxManager::ObjectList::CompactWhenSparse() {
    // Takes more than half: of 10 places, the sixth empty one triggers the pass. Each pass over
    // the list is thus paid for by many cheap removals.
    if (mEmpty > mPlaces.size() / 2) Compact();
}

void FbxManager::ObjectList::CompactByAddress() {
    if (mEmpty == 0) return;
    std::erase(mPlaces, nullptr);
    // std::less orders unrelated pointers consistently, which a plain < doesn't promise.
    std::sort(mPlaces.begin(), mPlaces.end(), std::less<FbxObject*>());
    Renumber();
}

FbxObject* FbxManager::ObjectList::First() {
    // The cursor only moves forward between compactions, so draining a list costs one pass in
    // total. New objects are appended, never placed before it.
    while (mFirst < mPlaces.size() && !mPlaces[mFirst]) {
        ++mFirst;
    }
    return mFirst < mPlaces.size() ? mPlaces[mFirst] : nullptr;
}

FbxManager::ObjectList& FbxManager::ListOf(const FbxObject& object) const {
    return object.Is<FbxDocument>() ? mState->mDocuments : mState->mObjects;
}

void FbxManager::RegisterObject(FbxObject* object) {
    // An object that already has a place, here or with another manager, is left alone, so
    // registering twice does no harm.
    if (object && object->mManagerSlot < 0) ListOf(*object).Add(object);
}

void FbxManager::UnregisterObject(FbxObject* object) {
    if (!object) return;
    ObjectList& list = ListOf(*object);
    list.Remove(object);
    if (mState->mDestroyingScene == 0) {
        // Documents are compacted at once because callers reach them by index and count; the
        // larger list of objects can wait. While the flag is up, GetDocumentCount includes empty
        // places and GetDocument may return null for them.
        if (&list == &mState->mDocuments)
            list.Compact();
        else
            list.CompactWhenSparse();
    }
    if (!mState->mReferences.empty() && object->Is<FbxSceneReference>())
        std::erase(mState->mReferences, object);
}

void FbxManager::RegisterObjects(const FbxArray<FbxObject*>& objects) {
    for (FbxObject* object : objects) {
        RegisterObject(object);
    }
}

void FbxManager::UnregisterObjects(const FbxArray<FbxObject*>& objects) {
    for (FbxObject* object : objects) {
        UnregisterObject(object);
    }
}

int FbxManager::GetDocumentCount() const {
    return mState->mDocuments.GetCount();
}

FbxDocument* FbxManager::GetDocument(int index) const {
    if (index < 0 || index >= GetDocumentCount()) return nullptr;
    return static_cast<FbxDocument*>(mState->mDocuments.Get(index));
}

void FbxManager::RemoveObjectsOfType(const FbxClassId& classId) {
    // Destroying one may be the end of others.
    std::vector<FbxWeakPtr<FbxObject>> found;
    // Collected first and destroyed afterwards, since objects that go may cause the list to be
    // compacted and shift the indices.
    for (int i = 0; i < mState->mObjects.GetCount(); ++i) {
        FbxObject* object = mState->mObjects.Get(i);
        if (object && object->GetClassId().Is(classId)) found.emplace_back(object);
    }
    for (FbxObject* object : found) {
        if (object) object->Destroy();
    }
}

void FbxManager::IncreaseDestroyingSceneFlag() {
    ++mState->mDestroyingScene;
}

void FbxManager::DecreaseDestroyingSceneFlag() {
    // A call without a matching increase does nothing. With nested increases, each decrease
    // compacts the lists, not just the outermost one.
    if (mState->mDestroyingScene <= 0) return;
    mState->mDocuments.CompactByAddress();
    mState->mObjects.CompactByAddress();
    --mState->mDestroyingScene;
}

// ---- References to scenes in other files

int FbxManager::AddReference(FbxSceneReference* reference) {
    if (!reference) return -1;
    reference->SetObjectFlags(FbxObject::eSystemObject, true);
    mState->mReferences.push_back(reference);
    // The index holds until an earlier reference goes: after removing index 0, the reference at 2
    // is found at 1. Adding the same one twice makes two entries.
    return int(mState->mReferences.size()) - 1;
}

// Takes out the first entry only and leaves the system flag set, so Clear still spares the object.
// ClearReference does the opposite: it drops the flag and leaves the entry.
bool FbxManager::RemoveReference(FbxSceneReference* reference) {
    const auto found = std::find(mState->mReferences.begin(), mState->mReferences.end(), reference);
    if (found == mState->mReferences.end()) return false;
    mState->mReferences.erase(found);
    return true;
}

bool FbxManager::ClearReference(FbxSceneReference* reference) {
    if (!reference) return false;
    reference->SetObjectFlags(FbxObject::eSystemObject, false);
    return true;
}

int FbxManager::GetReferenceCount() const {
    return int(mState->mReferences.size());
}

FbxSceneReference* FbxManager::GetReference(int index) const {
    // Unlike GetDocument, a bad index throws here instead of giving null.
    if (index < 0 || index >= GetReferenceCount()) throw std::runtime_error("Index is out of range!");
    return mState->mReferences[std::size_t(index)];
}

}  // namespace fbxsdk
