/*
 * Builds objects around a tree of properties and keeps their names, copies, documents, user
 * pointers and bulk content in order. Creation goes through the manager to FinishAllocation and
 * Construct, which hang the new tree on the class's defaults or, for a reference clone, on the
 * original's tree. Belonging to a document is nothing but a connection of the root property:
 * GetDocument searches the destinations, and ConnectNotify calls SetDocument so that whatever
 * hangs on a newcomer follows it. The id counter and the queue of objects to be placed are shared
 * by all objects.
 */
#include "fbxsdk/objects/fbxobject.h"

#include <cstring>
#include <limits>
#include <unordered_set>
#include <vector>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbximmortal.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/document/fbxlibrary.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/objects/fbxbarevalues.h"
#include "fbxsdk/objects/fbxconnectevent.h"
#include "fbxsdk/objects/fbxloadedcontent.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxmessage.h"
#include "fbxsdk/objects/fbxperipheral.h"
#include "fbxsdk/objects/fbxpropertypage.h"
#include "fbxsdk/objects/fbxpropertywalk.h"
#include "fbxsdk/rigging/fbxconstraint.h"

namespace fbxsdk {

// One entry of the mUserData array. The array grows by FbxRealloc, which moves raw bytes, so the
// members have to stay trivially copyable.
struct FbxObject::UserData {
    std::uint64_t mId;
    void* mPointer;
};

namespace {

// Only the constructor advances this, so an id isn't given again after its object is gone.
std::uint64_t gNextUniqueId = 0;

// Copies values below `from` to the properties of the same names below `to`, which are made when missing.
// References stay behind with all that lies below them.
void CopyProperties(const FbxProperty& from, const FbxProperty& to) {
    // One depth of the walk: the next property to copy, and the copy's parent on the target side.
    // The stack stands in for recursion, so a deep tree doesn't use up the call stack.
    struct Level {
        FbxProperty mNext;
        FbxProperty mParent;
    };
    std::vector<Level> levels{{from.GetChild(), to}};
    while (!levels.empty()) {
        // A copy, not a reference: the push_back below may move the vector's elements.
        const Level level = levels.back();
        if (!level.mNext.IsValid()) {
            levels.pop_back();
            continue;
        }
        // Step to the sibling before anything is pushed or skipped; otherwise the walk would come
        // back to the same property forever.
        levels.back().mNext = level.mNext.GetSibling();
        if (level.mNext.GetHandle().GetType() == eFbxReference) continue;
        FbxProperty copy = FbxProperty::CreateFrom(level.mParent, level.mNext);
        copy.CopyValue(level.mNext);
        levels.push_back({level.mNext.GetChild(), copy});
    }
}

}  // namespace

// ---- Weak pointers

FbxWeakRecord* FbxAcquireWeakRecord(const FbxObject* object) {
    if (!object) return nullptr;
    if (!object->mWeakRecord)
        object->mWeakRecord = ::new (FbxAllocateBlock(sizeof(FbxWeakRecord))) FbxWeakRecord{1, true};
    // The first use makes the record with a count of 1 for the object itself, so the first weak
    // pointer brings it to 2. The record can therefore outlive the object, and the last one to let
    // go frees it.
    ++object->mWeakRecord->users;
    return object->mWeakRecord;
}

void FbxReleaseWeakRecord(FbxWeakRecord* record) {
    if (record && --record->users == 0) FbxReleaseBlock(record, sizeof(FbxWeakRecord));
}

// ---- Creation

FbxObject::FbxObject(FbxManager& manager, const char* name)
    : mName(name), mManager(&manager), mUniqueId(gNextUniqueId++) {}

FbxObject::~FbxObject() {
    if (!mWeakRecord) return;
    // Weak pointers that are left read this from the record, which stays until they release it.
    // The object gives up only its own share.
    mWeakRecord->alive = false;
    FbxReleaseWeakRecord(mWeakRecord);
}

void* FbxObject::operator new(std::size_t size) {
    return FbxAllocateBlock(size);
}

void FbxObject::operator delete(void* block, std::size_t size) {
    // The destructor is virtual, so a delete through FbxObject passes the size of the actual
    // class, the same one that operator new was given.
    FbxReleaseBlock(block, size);
}

FbxObject* FbxObject::CreateOfClass(const FbxClassId& classId, FbxManager* manager, const char* name) {
    return manager ? manager->CreateNewObjectFromClassId(classId, name) : nullptr;
}

FbxObject* FbxObject::CreateOfClass(const FbxClassId& classId, FbxObject* container, const char* name) {
    if (!container || !container->GetFbxManager()) return nullptr;
    return container->GetFbxManager()->CreateNewObjectFromClassId(classId, name, container);
}

FbxObject* FbxObject::FinishAllocation(FbxObject* object, const FbxObject* from) {
    // Construct is virtual and so can't run from the constructor, where the call would not reach
    // the overrides of derived classes. Here the whole object exists.
    try {
        object->Construct(from);
    } catch (...) {
        // With the first object of a class go defaults that aren't complete.
        object->Destroy();
        throw;
    }
    // Set last, so that properties start to notify the object only when all of its class's
    // construction is done.
    object->SetObjectFlags(eConstructed, true);
    return object;
}

void FbxObject::Construct(const FbxObject* from) {
    const FbxClassId classId = GetClassId();
    // A reference into the class: the assignment further down stores the new default root there
    // for all later objects.
    FbxPropertyHandle& classRoot = *classId.GetRootClassDefaultPropertyHandle();
    classId.ClassInstanceIncRef();

    bool isFirst = false;
    // The new object's class must be that of `from` or derive from it. With any other original the
    // object is built from its class's defaults, as if there were none.
    const bool isClone = from && classId.Is(from->GetClassId());
    // Its properties tell nobody before it is constructed itself, and it has nothing that is out of memory.
    if (isClone) mFlags = (from->mFlags & ~eConstructed) | eContentLoaded;
    // Every read goes through all that a clone refers to. A file can make a chain of any length: beyond this
    // one, a clone has values of its own.
    constexpr int kMaxReferenceDepth = 16;
    // An original at depth 15 can still be referred to; with one at depth 16 the clone starts from
    // the class defaults, and the last line of this method copies the values.
    const bool refers = isClone && from->RootProperty.GetHandle().GetReferenceDepth() < kMaxReferenceDepth;
    if (refers) {
        RootProperty = FbxProperty(FbxPropertyHandle::Create(from->RootProperty.GetHandle()));
    } else {
        // Only an object that finds no default root in its class counts as the first. A reference
        // clone doesn't come here and leaves the class as it is.
        isFirst = !classRoot.Valid();
        if (isFirst) classRoot = FbxPropertyHandle::Create(classId.GetName(), eFbxUndefined);
        RootProperty = FbxProperty(FbxPropertyHandle::Create(classRoot));
    }

    const FbxPropertyHandle& root = RootProperty.GetHandle();
    // The way back from a property to its object. FirstDestination reads it as an FbxObject
    // pointer, so exactly that type has to go in, not one to a derived class.
    root.SetPageDataPtr(this);
    root.BeginCreateOrFindProperty();
    ConstructProperties(isFirst);
    root.EndCreateOrFindProperty();
    // What the first object has just declared moves up to the class root, where the objects after
    // it find it as their defaults.
    if (isFirst) root.PushPropertiesToParentInstance();
    if (isClone && !refers) CopyPropertiesFrom(*from);
}

void FbxObject::ConstructProperties(bool) {}

// ---- Identity, flags and names

std::uint64_t FbxObject::GetNextUniqueID() {
    // Only a look at the counter: asking reserves nothing, and two calls in a row give the same
    // number.
    return gNextUniqueId;
}

void FbxObject::SetRuntimeClassId(const FbxClassId& classId) {
    // Compared before the assignment, as GetRuntimeClassId reads the field that changes. An unset
    // field counts as the static class, so setting that one on a new object clears no cache.
    const bool isSame = GetRuntimeClassId() == classId;
    mRuntimeClassId = classId;
    // Filtered lists at the other ends have sorted the object by its former class.
    if (!isSame) RootProperty.GetHandle().ClearConnectCacheOfOtherEnds();
}

int FbxObject::SetObjectFlags(EObjectFlag flags, bool on) {
    const int previous = mFlags;
    // A new object has 0x24 (eSavable and eContentLoaded); turning eConstructed on makes it 0x25
    // and returns 0x24.
    mFlags = on ? mFlags | flags : mFlags & ~flags;
    return previous;
}

void FbxObject::SetName(const char* name) {
    // A text of its own, because the pointer from GetName leads into the buffers that the next
    // line changes.
    const FbxString former = GetName();
    mName.SetCurrentName(name);
    TellConstraintsOfNewName(former);
}

void FbxObject::SetInitialName(const char* name) {
    const FbxString former = GetName();
    mName.SetInitialName(name);
    TellConstraintsOfNewName(former);
}

void FbxObject::TellConstraintsOfNewName(const FbxString& former) {
    // Setting the name that the object already has leaves the constraints alone.
    if (former == GetName()) return;
    for (int i = 0, count = RootProperty.GetDstPropertyCount(); i < count; ++i) {
        const FbxProperty user = RootProperty.GetDstProperty(i);
        FbxObject* owner = user.GetFbxObject();
        if (owner && owner->Is<FbxConstraint>())
            static_cast<FbxConstraint*>(owner)->FollowSourceName(user, *this, former);
    }
}

FbxString FbxObject::GetNameSpacePrefix() const {
    return GetRuntimeClassId().GetObjectTypePrefix();
}

FbxString FbxObject::GetNameWithNameSpacePrefix() const {
    return GetNameSpacePrefix() + GetName();
}

FbxString FbxObject::StripPrefix(const char* name) {
    const char* separator = name ? std::strstr(name, "::") : nullptr;
    // Unlike RemovePrefix, this cuts at the first separator: "a::b::c" gives "b::c" here and "c"
    // there.
    return separator ? separator + 2 : name;
}

FbxString FbxObject::RemovePrefix(const char* name) {
    const char* separator = name ? std::strrchr(name, ':') : nullptr;
    return separator ? separator + 1 : name;
}

const char* FbxObject::GetTypeName() const {
    // Files store a class that has no names there like the one it derives from.
    FbxClassId classId = GetRuntimeClassId();
    // Either of the two names ends the climb, so the result is empty for a class that has a type
    // name but no subtype name.
    while (!*classId.GetFbxFileTypeName() && !*classId.GetFbxFileSubTypeName() &&
           classId.GetParent().IsValid())
        classId = classId.GetParent();
    return classId.GetFbxFileSubTypeName();
}

FbxStringList FbxObject::GetTypeFlags() const {
    return {};
}

// ---- Properties

FbxProperty FbxObject::GetClassRootProperty() const {
    const FbxPropertyHandle* root = GetClassId().GetRootClassDefaultPropertyHandle();
    return root ? FbxProperty(*root) : FbxProperty();
}

void FbxObject::SetClassRootProperty(const FbxProperty& property) {
    if (FbxPropertyHandle* root = GetClassId().GetRootClassDefaultPropertyHandle())
        *root = property.GetHandle();
}

void FbxObject::ResetProperties() {
    // Properties that the class doesn't know, such as those added to this object alone, keep their
    // values.
    CopyProperties(GetClassRootProperty(), RootProperty);
}

void FbxObject::CopyPropertiesFrom(const FbxObject& other) {
    CopyProperties(other.RootProperty, RootProperty);
}

int FbxObject::GetFlatPropertyCount() const {
    int count = 0;
    for ([[maybe_unused]] const FbxProperty property : FbxPropertiesBelow(RootProperty))
        ++count;
    return count;
}

void FbxObject::WipeAllConnections() {
    RootProperty.GetHandle().WipeAllConnections();
}

bool FbxObject::PropertyNotify(EPropertyNotifyType type, FbxProperty& property) {
    // The event is made only when somebody listens, as this runs for every value that is set. The
    // base class refuses no request.
    if (type == ePropertySet && HasListeners()) Emit(FbxObjectPropertyChanged(property));
    return true;
}

// ---- Copies

bool FbxObject::Copyable(const FbxObject& other) const {
    // The static classes have to be the same; run-time classes may differ.
    return this != &other && GetClassId() == other.GetClassId();
}

FbxObject& FbxObject::Copy(const FbxObject& other) {
    // An object of another class, or the object itself, changes nothing and gives no sign of it.
    // The name handler is taken over whole, with namespace and parent name.
    if (Copyable(other)) {
        const FbxBareValues values;
        const FbxString former = GetName();
        mName = other.mName;
        TellConstraintsOfNewName(former);
        CopyPropertiesFrom(other);
    }
    return *this;
}

FbxObject* FbxObject::Clone(ECloneType type, FbxObject* container, void*) const {
    FbxManager* manager = container ? container->GetFbxManager() : mManager;
    if (!manager || (type != eDeepClone && type != eReferenceClone)) return nullptr;
    // Only a reference clone passes this object on to Construct, which then hangs the clone's
    // properties on those here. A deep clone starts from the class defaults and gets its values
    // from Copy below.
    FbxObject* clone = manager->CreateNewObjectFromClassId(GetClassId(), GetName(), container,
                                                           type == eReferenceClone ? this : nullptr);
    if (!clone) return nullptr;
    clone->SetRuntimeClassId(GetRuntimeClassId());
    // Only what is in memory can be copied.
    const auto content = FbxBorrowContent(const_cast<FbxObject&>(*this));
    clone->Copy(*this);
    return clone;
}

int FbxObject::Compare(FbxObject*) {
    return 0;
}

// Compares static class, number of properties and values. Names and connections don't count, so
// two objects with different names can be equal.
bool FbxObject::operator==(const FbxObject& other) const {
    if (this == &other) return true;
    if (GetClassId() != other.GetClassId() || GetFlatPropertyCount() != other.GetFlatPropertyCount())
        return false;
    FbxProperty theirs = other.RootProperty.GetFirstDescendent();
    for (FbxProperty mine = RootProperty.GetFirstDescendent(); mine.IsValid();
         mine = RootProperty.GetNextDescendent(mine)) {
        // References and compounds have no value to compare.
        const EFbxType type = mine.GetHandle().GetType();
        if (type != eFbxReference && type != eFbxUndefined) {
            // The second walk goes along with the first. When both trees have the same order, the
            // twin is where it stands; only a property out of step costs a search by name and
            // type.
            const bool inStep =
                theirs.IsValid() && std::strcmp(mine.GetNameAsCStr(), theirs.GetNameAsCStr()) == 0;
            const FbxProperty twin =
                inStep ? theirs : other.RootProperty.Find(mine.GetNameAsCStr(), mine.GetPropertyDataType());
            if (!twin.IsValid() || !mine.CompareValue(twin)) return false;
        }
        // Has to advance for references and compounds as well, or everything after them would be
        // out of step.
        if (theirs.IsValid()) theirs = other.RootProperty.GetNextDescendent(theirs);
    }
    return true;
}

// ---- References

bool FbxObject::IsAReferenceTo() const {
    return RootProperty.GetHandle().IsAReferenceTo();
}

FbxObject* FbxObject::GetReferenceTo() const {
    return static_cast<FbxObject*>(RootProperty.GetHandle().GetReferenceTo());
}

bool FbxObject::IsReferencedBy() const {
    return RootProperty.GetHandle().IsReferencedBy();
}

int FbxObject::GetReferencedByCount() const {
    return RootProperty.GetHandle().GetReferencedByCount();
}

FbxObject* FbxObject::GetReferencedBy(int index) const {
    return static_cast<FbxObject*>(RootProperty.GetHandle().GetReferencedBy(index));
}

// ---- Documents

namespace {

// The same as GetDstObject: each link and each record asks for its objects' documents.
template <class T>
T* FirstDestination(const FbxObject& object) {
    // An object without a property page has no connections, and so no document or scene.
    const FbxPropertyPage* page = object.RootProperty.GetHandle().GetPage();
    if (!page) return nullptr;
    const FbxConnectionPoint::ConnectionList& connections =
        page->GetConnect(FbxPropertyHandle::kRootId)->mConnectionPoint.GetConnections();
    const int count = connections.GetDstCount();
    // A long list keeps the answer.
    if (count > 16) return object.GetDstObject<T>();
    for (int i = 0; i < count; ++i) {
        const auto* end = static_cast<const FbxPropertyConnect*>(connections.GetDst(i)->GetUserData());
        // Only a link to the other object's root makes it a destination object; one that ends at
        // some other property is passed over.
        if (end->mId != FbxPropertyHandle::kRootId) continue;
        auto* other = static_cast<FbxObject*>(end->mPage->GetDataPtr());
        if (other && other->IsRuntime(T::ClassId)) return static_cast<T*>(other);
    }
    return nullptr;
}

}  // namespace

FbxDocument* FbxObject::GetDocument() const {
    return FirstDestination<FbxDocument>(*this);
}

FbxScene* FbxObject::GetScene() const {
    return FirstDestination<FbxScene>(*this);
}

FbxLibrary* FbxObject::GetParentLibrary() const {
    return GetDstObject<FbxLibrary>();
}

FbxDocument* FbxObject::GetRootDocument() const {
    FbxDocument* outermost = GetDocument();
    if (!outermost)
        return Is<FbxDocument>() ? static_cast<FbxDocument*>(const_cast<FbxObject*>(this)) : nullptr;
    // A file can make documents contain each other.
    std::unordered_set<const FbxDocument*> seen{outermost};
    // Climbs until a document has none around it or comes up again. With A in B and B in A, an
    // object in A gets B: the next step leads to A, which has been seen.
    for (FbxDocument* next = outermost->GetDocument(); next && seen.insert(next).second;
         next = next->GetDocument()) {
        outermost = next;
    }
    return outermost;
}

namespace {

// Dependents that the outermost SetDocument still has to place, the next one last. Each is handled before
// those that were found earlier, as if the calls were nested, however deep the chain.
struct DocumentPlacement {
    struct Waiting {
        FbxObject* mObject;
        FbxDocument* mDocument;
    };

    bool mRunning = false;
    std::vector<Waiting> mWaiting;
};
FbxImmortal<DocumentPlacement> gPlacement;

// Takes only sources that are linked by their root and have no document yet. One that is linked in
// several places is found several times; SetDocument drops the repeats when it takes them from the
// queue.
void CollectHomelessSources(const FbxProperty& property, std::vector<FbxObject*>& found) {
    for (int i = 0, count = property.GetSrcCount(); i < count; ++i) {
        const FbxProperty end = property.GetSrc(i);
        FbxObject* source = end.IsRoot() ? end.GetFbxObject() : nullptr;
        if (source && !source->GetDocument()) found.push_back(source);
    }
}

}  // namespace

void FbxObject::SetDocument(FbxDocument* document) {
    FbxDocument* current = GetDocument();
    if (!document) {
        // Only this object's own link is cut; its sources aren't visited.
        if (current) RootProperty.DisconnectDstObject(current);
        return;
    }
    if (current && current != document) return;
    // A link to a document makes ConnectNotify call SetDocument, so this method can be entered
    // again from here. The inner call then finds current equal to document and goes on to the
    // sources.
    if (!current && !RootProperty.ConnectDstObject(document)) return;

    std::vector<FbxObject*> sources;
    CollectHomelessSources(RootProperty, sources);
    std::vector<FbxPropertyHandle> connected;
    RootProperty.GetHandle().GetConnected(connected);
    for (const FbxPropertyHandle& property : connected) {
        CollectHomelessSources(FbxProperty(property), sources);
    }

    std::vector<DocumentPlacement::Waiting>& waiting = gPlacement->mWaiting;
    // Pushed backwards, so that the first source is taken first. With sources A and B, where A has
    // a source C, the order is A, C, B.
    for (auto source = sources.rbegin(); source != sources.rend(); ++source) {
        waiting.push_back({*source, document});
    }
    // An inner call only adds to the queue; the loop of the outermost one does the work.
    if (gPlacement->mRunning) return;
    gPlacement->mRunning = true;
    // Runs on an exception too. A flag that stayed on would make every later call queue its
    // sources and place none.
    const FbxScopeGuard stop([&] {
        gPlacement->mRunning = false;
        waiting.clear();
    });
    while (!waiting.empty()) {
        // Copied and removed first, because the call below pushes onto the same vector.
        const DocumentPlacement::Waiting next = waiting.back();
        waiting.pop_back();
        // Asked again, since the object may have got a document after it was queued, by another
        // path or as a repeat.
        if (!next.mObject->GetDocument()) next.mObject->SetDocument(next.mDocument);
    }
}

bool FbxObject::ConnectNotify(const FbxConnectEvent& event) {
    const FbxProperty& destination = event.GetDst();
    // A property brings its textures and keys along, but not what it refers to.
    const bool isPart =
        destination.IsRoot() || (destination.GetHandle().GetType() != eFbxReference && !Is<FbxDocument>());
    // Acts only once the link exists and only when this object's root is its source; requests and
    // disconnections pass with a yes.
    const bool concernsMe = event.GetType() == FbxConnectEvent::eConnected &&
                            event.GetDirection() == FbxConnectEvent::eConnectSrc &&
                            event.GetSrc() == RootProperty && isPart;
    FbxObject* other = concernsMe ? destination.GetFbxObject() : nullptr;
    if (!other) return true;
    // A link to the document itself goes on even if GetDocument already answers that document, as
    // it can once the link is made. Without that case the newcomer's sources would stay behind.
    FbxDocument* document =
        other->Is<FbxDocument>() ? static_cast<FbxDocument*>(other) : other->GetDocument();
    // Whoever joins a document brings its sources. One that has been there has them there as well: looking
    // through all of them at each link would take a hub with many links in both directions forever.
    if (document && (document == other || document != GetDocument())) SetDocument(document);
    return true;
}

// ---- The caller's own pointers

void FbxObject::SetUserDataPtr(std::uint64_t id, void* data) {
    // A known id gets the new pointer in place. Null is stored like any other pointer and doesn't
    // remove the entry.
    for (int i = 0; i < mUserDataCount; ++i) {
        if (mUserData[i].mId != id) continue;
        mUserData[i].mPointer = data;
        return;
    }
    if (mUserDataCount == std::numeric_limits<int>::max()) return;
    const std::size_t size = FbxAllocSize(std::size_t(mUserDataCount) + 1, sizeof(UserData));
    mUserData = static_cast<UserData*>(FbxRealloc(mUserData, size));
    mUserData[mUserDataCount++] = {id, data};
}

void* FbxObject::GetUserDataPtr(std::uint64_t id) const {
    for (int i = 0; i < mUserDataCount; ++i) {
        if (mUserData[i].mId == id) return mUserData[i].mPointer;
    }
    // The same answer as for an id that was stored with null.
    return nullptr;
}

// ---- Content, texts and messages

FbxPeripheral* FbxObject::GetPeripheral() {
    // An object outside any document has no peripheral, which makes ContentLoad and ContentUnload
    // answer 0.
    FbxDocument* document = GetDocument();
    return document ? document->GetPeripheral() : nullptr;
}

bool FbxObject::ContentWriteTo(FbxStream&) const {
    return false;
}

bool FbxObject::ContentReadFrom(FbxStream&) {
    return false;
}

int FbxObject::ContentLoad() {
    FbxPeripheral* peripheral = GetPeripheral();
    if (!peripheral) return 0;
    // Remembered for the result: 1 when the content was fetched now, 2 when it was there already,
    // 0 on failure. Both successes add a lock that a ContentUnload has to take back.
    const bool wasLoaded = ContentIsLoaded();
    if (!wasLoaded && !peripheral->LoadContentOf(this)) return 0;
    SetObjectFlags(eContentLoaded, true);
    ContentIncrementLockCount();
    return wasLoaded ? 2 : 1;
}

int FbxObject::ContentUnload() {
    FbxPeripheral* peripheral = GetPeripheral();
    if (!peripheral) return 0;
    if (!ContentIsLoaded()) return 2;
    // The count starts at 1. After one ContentLoad on a new object it is 2, so the first
    // ContentUnload lowers it to 1 and answers 0, and the second one really unloads.
    if (ContentDecrementLockCount() > 0) return 0;
    // Memory is cleared only after the peripheral has taken the content. If it refuses, the
    // content stays with a count of 0, and the next call tries again.
    if (!peripheral->UnloadContentOf(this)) return 0;
    ContentClear();
    SetObjectFlags(eContentLoaded, false);
    return 1;
}

int FbxObject::ContentDecrementLockCount() {
    // Stops at 0, so surplus calls don't eat up locks that are taken later.
    return mContentLockCount > 0 ? --mContentLockCount : mContentLockCount;
}

const char* FbxObject::Localize(const char* id, const char* defaultText) const {
    if (mManager) return mManager->Localize(id, defaultText);
    return defaultText ? defaultText : id;
}

FbxString FbxObject::GetUrl() const {
    return RootProperty.Find("Url").Get<FbxString>();
}

bool FbxObject::SetUrl(const char* url) {
    FbxProperty property = RootProperty.Find("Url");
    // The base class doesn't add a missing "Url" property; it reports false.
    if (!property.IsValid()) return false;
    property.Set(url);
    return true;
}

// The message is gone after this call on either path: FbxMessageEmitter deletes it after the
// round, and without a manager it is deleted here unheard.
void FbxObject::EmitMessage(FbxMessage* message) const {
    if (mManager)
        mManager->GetMessageEmitter().Emit(message);
    else
        delete message;
}

}  // namespace fbxsdk
