/*
 * Keeps the properties of a page as entries sorted by id, and lets a page inherit from the one it
 * is an instance of. A read climbs from the page towards the top of the chain and takes the
 * nearest info or value; overriding a value first makes a local copy, which then hides the
 * inherited one. Pages of a chain draw ids from one shared counter, so an id means the same
 * property in them and a new entry can go at the end. Name and parent indexes are built on demand,
 * and code that adds, removes, renames or moves entries has to update or drop them.
 */
#include "fbxsdk/objects/fbxpropertypage.h"

#include <strings.h>

#include <algorithm>
#include <cstring>
#include <string>
#include <unordered_map>
#include <unordered_set>

namespace fbxsdk {

namespace {

// Pages with more entries than this are searched by name through an index.
constexpr std::size_t kIndexedSize = 16;

// Two names are equal when their interned records have the same address, so neither the comparison
// nor the hash reads the text.
struct NameKey {
    int mParentId;
    const void* mName;
    bool operator==(const NameKey&) const = default;
};

struct NameKeyHash {
    std::size_t operator()(const NameKey& key) const {
        return std::hash<const void*>()(key.mName) ^ (static_cast<std::size_t>(key.mParentId) * 0x9E3779B1u);
    }
};

constexpr auto kById = [](const FbxPropertyEntry& entry, int id) { return entry.mId < id; };

// The smaller of two ids, where -1 means none.
int FirstOf(int a, int b) {
    // With a -1 among them, the larger is the one that exists: FirstOf(-1, 7) gives 7, and -1
    // twice stays -1.
    if (a < 0 || b < 0) return std::max(a, b);
    return std::min(a, b);
}

}  // namespace

// One for a page and all pages below it.
struct FbxPropertyPage::IdGenerator : FbxHeapObject {
    // Starts at one for the page that made the generator. Pages below add theirs, and the last
    // page to go deletes it, whichever that is.
    int mRefCount = 1;
    // Only counts up, so the id of a removed property isn't handed out again.
    int mNextId = 0;
};

// Made by GetExtras on first use. An empty mNames or mParents means "not built yet", not "nothing
// to find", so clearing either is enough to have it rebuilt.
struct FbxPropertyPage::Extras : FbxHeapObject {
    struct Declared {
        const void* mTable;
        std::vector<int> mIds;
    };

    // The first id of each name among its siblings; empty until it is needed.
    FbxHeapHashMap<NameKey, int, NameKeyHash> mNames;
    // Set when two siblings share a name. The index knows only the first of them, so RemoveLocal
    // can't just erase the key then: the second would no longer be found.
    bool mNamesRepeat = false;
    // The properties that had an entry below them at any time; empty until it is needed.
    std::unordered_set<int> mParents;
    // Lists of property ids by table, dropped by RemoveLocal when a described property goes, since
    // a list could still name it.
    std::vector<Declared> mDeclared;
    std::vector<std::pair<const void*, std::unique_ptr<FbxPropertyPage>>> mPatterns;
};

// The type page's root decides, whatever mType says; only an info without a type page answers from
// its own field.
EFbxType FbxPropertyInfo::GetType() const {
    if (!mTypePage) return mType;
    const FbxPropertyInfo* root = mTypePage->GetInfo(0);
    return root ? root->GetType() : eFbxUndefined;
}

// A page without a parent gets a root, which takes id 0 because the new counter starts there. An
// instance starts with no entries at all and reads even its root from above.
FbxPropertyPage::FbxPropertyPage(FbxPropertyPage* instanceOf) : mInstanceOf(instanceOf) {
    if (!instanceOf) {
        mIds = new IdGenerator;
        Add(-1, new FbxPropertyInfo(FbxStringSymbol(""), eFbxUndefined, nullptr),
            FbxPropertyValue::Create(nullptr, eFbxUndefined), false);
        return;
    }
    // Knowing its own slot lets the destructor unlink the page without a search.
    mInstanceSlot = instanceOf->mInstances.Add(this);
    mIds = instanceOf->mIds;
    ++mIds->mRefCount;
}

FbxPropertyPage::FbxPropertyPage(const char* name, EFbxType type) : mIds(new IdGenerator) {
    Add(-1, new FbxPropertyInfo(FbxStringSymbol(name), type, nullptr),
        FbxPropertyValue::Create(nullptr, type), false);
}

FbxPropertyPage::FbxPropertyPage(const char* name, FbxPropertyPage* typePage) : mIds(new IdGenerator) {
    Add(-1, name, typePage);
}

FbxPropertyPage::~FbxPropertyPage() {
    // Instances copy what they inherit while the entries here still exist, so this has to come
    // before anything is released.
    for (FbxPropertyPage* instance : mInstances)
        instance->Freeze();
    mRootConnect.mConnectionPoint.WipeConnectionList();
    for (FbxPropertyEntry& entry : mEntries)
        ReleaseItems(entry);
    // Fills the gap with the last instance: with A, B, C in the list and A going, C moves to slot
    // 0 and must be told so. A frozen page skips this, having no parent any more.
    if (mInstanceOf) {
        FbxArray<FbxPropertyPage*>& siblings = mInstanceOf->mInstances;
        FbxPropertyPage* last = siblings.RemoveLast();
        if (last != this) {
            siblings[mInstanceSlot] = last;
            last->mInstanceSlot = mInstanceSlot;
        }
    }
    if (--mIds->mRefCount == 0) delete mIds;
}

// Takes everything that is inherited into this page, which then stands alone.
void FbxPropertyPage::Freeze() {
    // Starts at the root, then visits each higher id that some page of the chain holds, until -1.
    // The parent link must last until the loop ends, as the reads below climb it.
    for (int id = 0; id >= 0; id = GetMinimumPropertyIdAndEntry(id, nullptr)) {
        if (!ChangePropertyEntryState(id, FbxPropertyFlags::eOverride)) continue;
        // Read through the chain before being stored with the full mask, so that the page keeps
        // the flags it showed so far.
        const int flags = GetFlags(id);
        ChangePropertyItemState(id, FbxPropertyFlags::eOverride);
        FbxPropertyEntry& local = *FindLocal(id);
        local.mFlags.SetFlags(FbxPropertyFlags::eAllFlags, flags);
        // Shared as before, with its label, limits and enumeration texts.
        if (!local.mInfo && (local.mInfo = GetInfo(id))) local.mInfo->IncRef();
    }
    // The index leaves out entries without an info, and many of those have just received one.
    if (mExtras) mExtras->mNames.clear();
    mInstanceOf = nullptr;
}

// ---- Entries

FbxPropertyEntry* FbxPropertyPage::FindLocal(int id) const {
    if (id < 0) return nullptr;
    auto* entries = const_cast<FbxPropertyEntry*>(mEntries.data());
    const std::size_t count = mEntries.size();
    // The defaults of a class have every id from 0 on.
    if (static_cast<std::size_t>(id) < count && entries[id].mId == id) return &entries[id];
    // Needed where ids have gaps: a page holding only 3 and 40 has 40 at position 1, which the
    // direct access above can't find.
    FbxPropertyEntry* found = std::lower_bound(entries, entries + count, id, kById);
    return found != entries + count && found->mId == id ? found : nullptr;
}

// The nearest entry may hold no info or value, only flags or connections. For those items use
// GetInfo or GetValueHolder, which climb past such entries. The holder is left unset when nothing
// is found.
FbxPropertyEntry* FbxPropertyPage::FindEntry(int id, const FbxPropertyPage** holder) const {
    for (const FbxPropertyPage* page = this; page; page = page->mInstanceOf) {
        if (FbxPropertyEntry* entry = page->FindLocal(id)) {
            if (holder) *holder = page;
            return entry;
        }
    }
    return nullptr;
}

// An insertion shifts the entries behind it, so pointers and references into this page's entries
// don't outlive a call that creates one.
FbxPropertyEntry& FbxPropertyPage::GetOrCreateLocal(int id, int parentId) {
    const auto place = std::lower_bound(mEntries.begin(), mEntries.end(), id, kById);
    if (place != mEntries.end() && place->mId == id) return *place;
    CountNested(parentId);
    return *mEntries.insert(place, FbxPropertyEntry{id, parentId});
}

void FbxPropertyPage::ReleaseItems(FbxPropertyEntry& entry) {
    // The connections first: whoever is at their other ends may still ask what this property is.
    delete entry.mConnect;
    if (entry.mValue) entry.mValue->DecRef();
    if (entry.mInfo) entry.mInfo->DecRef();
    // Cleared so that releasing the same entry again does nothing.
    entry.mConnect = nullptr;
    entry.mValue = nullptr;
    entry.mInfo = nullptr;
}

void FbxPropertyPage::RemoveLocal(int id) {
    FbxPropertyEntry* entry = FindLocal(id);
    if (!entry) return;
    Touch();
    if (entry->mInfo && mExtras) {
        if (mExtras->mNamesRepeat) {
            mExtras->mNames.clear();
        } else {
            // Has to run before ReleaseItems, which may free the info that the key is read from.
            mExtras->mNames.erase({entry->mParentId, entry->mInfo->mName.GetRecord()});
        }
        mExtras->mDeclared.clear();
    }
    // Undoes CountNested. The parent stays in mParents, which costs at most a needless scan.
    if (entry->mParentId > 0) --mNestedCount;
    ReleaseItems(*entry);
    mEntries.erase(entry);
}

// An entry with no items and no flag bits of its own adds nothing to what is inherited, so it can
// go.
void FbxPropertyPage::RemoveIfEmpty(int id) {
    const FbxPropertyEntry* entry = FindLocal(id);
    if (entry && !entry->mInfo && !entry->mValue && !entry->mConnect && !entry->mFlags.GetMask())
        RemoveLocal(id);
}

int FbxPropertyPage::Add(int parentId, FbxPropertyInfo* info, FbxPropertyValue* value, bool recursive) {
    Touch();
    // Higher than any id this page holds, because the whole chain shares the counter; appending
    // therefore keeps the entries sorted.
    const int id = mIds->mNextId++;
    FbxPropertyEntry entry{id, parentId, info, value};
    info->IncRef();
    value->IncRef();
    // A new property has nothing above it to inherit flags from, so it owns every bit from the
    // start.
    entry.mFlags.SetMask(FbxPropertyFlags::eAllFlags);
    mEntries.push_back(entry);
    CountNested(parentId);
    // Only an index that is already built is kept up to date. try_emplace leaves the earlier
    // sibling in place, so a name goes on meaning its first property.
    if (mExtras && !mExtras->mNames.empty() &&
        !mExtras->mNames.try_emplace({parentId, info->mName.GetRecord()}, id).second)
        mExtras->mNamesRepeat = true;
    if (recursive && info->mTypePage) AddChildrenOfType(id, *info->mTypePage);
    return id;
}

int FbxPropertyPage::Add(int parentId, const char* name, FbxPropertyPage* typePage) {
    // The info gets no type of its own, since GetType asks the type page, but the value must be
    // created with the real one.
    const FbxPropertyInfo* type = typePage ? typePage->GetInfo(0) : nullptr;
    return Add(parentId, new FbxPropertyInfo(FbxStringSymbol(name), eFbxUndefined, typePage),
               FbxPropertyValue::Create(nullptr, type ? type->GetType() : eFbxUndefined), true);
}

void FbxPropertyPage::AddChildrenOfType(int id, const FbxPropertyPage& typePage) {
    // A type that contains itself would otherwise be copied without end.
    const int end = &typePage == this ? id : typePage.GetPropertyEntryCount();
    // Steps by id rather than by iterator, because Add may grow the very entries being walked when
    // a page serves as its own type. The limit is then the new property's id, which keeps out the
    // copies made here.
    for (int child = typePage.GetNextChild(0, 0); child >= 0 && child < end;
         child = typePage.GetNextChild(0, child)) {
        const FbxPropertyInfo* info = typePage.GetInfo(child);
        const FbxPropertyValue* value = typePage.GetValue(child);
        if (info)
            Add(id, info->Clone(),
                value ? value->Clone() : FbxPropertyValue::Create(nullptr, info->GetType()),
                info->mTypePage != &typePage);
    }
}

// Copies the pattern's properties as children of the root, sharing infos but cloning values. Their
// ids are consecutive: with the counter at 12, three properties become 12, 13 and 14, and 12 is
// returned.
int FbxPropertyPage::AddLike(const FbxPropertyPage& pattern) {
    const int first = mIds->mNextId;
    mEntries.reserve(mEntries.size() + pattern.mEntries.size());
    for (const FbxPropertyEntry& entry : pattern.mEntries) {
        if (entry.mId > 0) Add(0, entry.mInfo, entry.mValue->Clone(), false);
    }
    return first;
}

// True only for a property that began in this page: not the root, and not one that the chain above
// also knows.
bool FbxPropertyPage::CanRemove(int id) const {
    return id > 0 && FindLocal(id) && !(mInstanceOf && mInstanceOf->Exists(id));
}

bool FbxPropertyPage::Remove(int id) {
    if (!CanRemove(id)) return false;
    RemoveEverywhere(id);
    return true;
}

bool FbxPropertyPage::Rename(int id, const char* name) {
    if (!CanRemove(id)) return false;
    Touch();
    // The index keys on the old name's record, so it is dropped below.
    FindLocal(id)->mInfo->mName = FbxStringSymbol(name);
    if (mExtras) mExtras->mNames.clear();
    return true;
}

// Instances may hold their own value, flags or connections under this id, and without the info
// these would belong to a property that has no name or type. The walk goes on below instances that
// hold nothing.
void FbxPropertyPage::RemoveEverywhere(int id) {
    RemoveLocal(id);
    for (FbxPropertyPage* instance : mInstances)
        instance->RemoveEverywhere(id);
}

// ---- The tree

int FbxPropertyPage::GetParentId(int id) const {
    // Any entry will do, since local entries are created with the parent id of the one they
    // override.
    const FbxPropertyEntry* entry = FindEntry(id);
    return entry ? entry->mParentId : -1;
}

// The smallest id above the given one in the whole chain, the root excluded. If the page holds 3
// and 9 and its parent 5, then 3 is followed by 5. When several pages hold the id, the entry
// returned is the one farthest up.
int FbxPropertyPage::GetMinimumPropertyIdAndEntry(int id, const FbxPropertyEntry** entry) const {
    const int after = std::max(id, 0);
    int found = -1;
    for (const FbxPropertyPage* page = this; page; page = page->mInstanceOf) {
        const auto next = std::lower_bound(page->mEntries.begin(), page->mEntries.end(), after + 1, kById);
        if (next == page->mEntries.end() || (found >= 0 && next->mId > found)) continue;
        found = next->mId;
        if (entry) *entry = &*next;
    }
    return found;
}

// Children of the root aren't counted, so a count of zero tells MayHoldChildren that the page has
// nothing below any other property.
void FbxPropertyPage::CountNested(int parentId) {
    if (parentId <= 0) return;
    ++mNestedCount;
    if (mExtras && !mExtras->mParents.empty()) mExtras->mParents.insert(parentId);
}

// False is certain, true only a maybe: small pages aren't examined, and a parent stays in the set
// after its children are gone.
bool FbxPropertyPage::MayHoldChildren(int id) const {
    if (id <= 0) return true;
    if (mNestedCount == 0) return false;
    if (mEntries.size() <= kIndexedSize) return true;
    std::unordered_set<int>& parents = GetExtras().mParents;
    if (parents.empty()) {
        // Kept only when complete: memory can run out on the way.
        std::unordered_set<int> all;
        for (const FbxPropertyEntry& entry : mEntries)
            all.insert(entry.mParentId);
        parents = std::move(all);
    }
    return parents.contains(id);
}

// Takes the lowest matching id above afterId from all pages. As ids rise with creation, repeated
// calls yield children in that order, inherited and local ones mixed.
int FbxPropertyPage::GetNextChild(int parentId, int afterId) const {
    int found = -1;
    for (const FbxPropertyPage* page = this; page; page = page->mInstanceOf) {
        if (!page->MayHoldChildren(parentId)) continue;
        auto next = std::lower_bound(page->mEntries.begin(), page->mEntries.end(), afterId + 1, kById);
        while (next != page->mEntries.end() && next->mParentId != parentId)
            ++next;
        if (next != page->mEntries.end()) found = FirstOf(found, next->mId);
    }
    return found;
}

// One more than the highest id, not the number of properties: ids 0, 1 and 5 give 6.
int FbxPropertyPage::GetPropertyEntryCount() const {
    int count = 0;
    for (const FbxPropertyPage* page = this; page; page = page->mInstanceOf) {
        if (!page->mEntries.empty()) count = std::max(count, page->mEntries.back().mId + 1);
    }
    return count;
}

int FbxPropertyPage::Find(int parentId, const char* name, const FbxPropertyPage* typePage, bool caseSensitive,
                          const char* separators) const {
    if (!name) return -1;
    // With "|" as separator, "a|b|c" descends to a, then b, and leaves c for the last lookup, the
    // only one that checks the type. If b isn't found, "b|c" is tried as one name below a.
    while (separators) {
        const std::size_t length = std::strcspn(name, separators);
        if (!name[length]) break;
        const int child = FastFind(parentId, std::string(name, length).c_str(), nullptr, caseSensitive);
        // The rest may be one name that holds a separator.
        if (child < 0) break;
        parentId = child;
        name += length + 1;
    }
    return FastFind(parentId, name, typePage, caseSensitive);
}

int FbxPropertyPage::FastFind(int parentId, const char* name, const FbxPropertyPage* typePage,
                              bool caseSensitive) const {
    if (parentId < 0 || !name) return -1;
    caseSensitive = caseSensitive || mBatch;
    const FbxStringSymbol symbol = FbxStringSymbol::Find(name);
    // No property anywhere has a name that isn't interned.
    if (caseSensitive && symbol.IsEmpty()) return -1;
    // Pages don't hide each other's names: the lowest id in the chain wins, so an older inherited
    // property comes before a newer local one of the same name.
    int found = -1;
    for (const FbxPropertyPage* page = this; page; page = page->mInstanceOf)
        found = FirstOf(found, page->FindByName(parentId, name, symbol, typePage, caseSensitive));
    return found;
}

int FbxPropertyPage::FindByName(int parentId, const char* name, FbxStringSymbol symbol,
                                const FbxPropertyPage* typePage, bool caseSensitive) const {
    if (caseSensitive && mEntries.size() > kIndexedSize) {
        const int id = FindIndexed(parentId, symbol);
        // The index gives only the first sibling of that name. If its type doesn't match, a later
        // one's may, so the scan below decides; a missing name is final.
        if (id < 0 || !typePage || FindLocal(id)->mInfo->mTypePage == typePage) return id;
    }
    for (const FbxPropertyEntry& entry : mEntries) {
        // Entries without an info only override something; the name is matched in the page that
        // holds the info.
        if (entry.mParentId != parentId || !entry.mInfo) continue;
        if (typePage && entry.mInfo->mTypePage != typePage) continue;
        const FbxStringSymbol& entryName = entry.mInfo->mName;
        if (caseSensitive ? entryName == symbol : strcasecmp(entryName.Buffer(), name) == 0) return entry.mId;
    }
    return -1;
}

int FbxPropertyPage::FindIndexed(int parentId, FbxStringSymbol name) const {
    Extras& extras = GetExtras();
    if (extras.mNames.empty()) {
        // Kept only when complete: memory can run out on the way.
        decltype(extras.mNames) names;
        extras.mNamesRepeat = false;
        // Runs in id order, so the first of several equal names is the one that is kept.
        for (const FbxPropertyEntry& entry : mEntries) {
            if (entry.mInfo &&
                !names.try_emplace({entry.mParentId, entry.mInfo->mName.GetRecord()}, entry.mId).second)
                extras.mNamesRepeat = true;
        }
        extras.mNames = std::move(names);
    }
    const auto found = extras.mNames.find({parentId, name.GetRecord()});
    return found == extras.mNames.end() ? -1 : found->second;
}

FbxPropertyPage::Extras& FbxPropertyPage::GetExtras() const {
    if (!mExtras) mExtras = std::make_unique<Extras>();
    return *mExtras;
}

// ---- Items

FbxPropertyInfo* FbxPropertyPage::GetInfo(int id) const {
    for (const FbxPropertyPage* page = this; page; page = page->mInstanceOf) {
        const FbxPropertyEntry* entry = page->FindLocal(id);
        if (entry && entry->mInfo) return entry->mInfo;
    }
    return nullptr;
}

// An entry without a value, such as one made for a connection, doesn't end the search.
const FbxPropertyPage* FbxPropertyPage::GetValueHolder(int id) const {
    for (const FbxPropertyPage* page = this; page; page = page->mInstanceOf) {
        const FbxPropertyEntry* entry = page->FindLocal(id);
        if (entry && entry->mValue) return page;
    }
    return nullptr;
}

FbxPropertyValue* FbxPropertyPage::GetValue(int id) const {
    const FbxPropertyPage* holder = GetValueHolder(id);
    return holder ? holder->FindLocal(id)->mValue : nullptr;
}

FbxPropertyValue* FbxPropertyPage::GetFirstPropertyItem(int id) const {
    FbxPropertyValue* first = nullptr;
    // Doesn't stop at the first hit: each value farther up replaces the last, which leaves the
    // class default rather than the current value.
    for (const FbxPropertyPage* page = this; page; page = page->mInstanceOf) {
        const FbxPropertyEntry* entry = page->FindLocal(id);
        if (entry && entry->mValue) first = entry->mValue;
    }
    return first;
}

const char* FbxPropertyPage::GetName(int id) const {
    const FbxPropertyInfo* info = GetInfo(id);
    return info ? info->mName.Buffer() : "";
}

// ---- Inheritance

bool FbxPropertyPage::ChangePropertyEntryState(int id, EInheritType state) {
    // Any state but override drops the whole local entry, connections included. To give up only
    // the value, use ChangePropertyItemState.
    if (state != FbxPropertyFlags::eOverride) {
        RemoveLocal(id);
        return false;
    }
    const FbxPropertyEntry* entry = FindEntry(id);
    if (entry) GetOrCreateLocal(id, entry->mParentId);
    return entry != nullptr;
}

bool FbxPropertyPage::ChangePropertyItemState(int id, EInheritType state) {
    Touch();
    const FbxPropertyEntry* inherited = nullptr;
    // Starts above this page, to learn what would remain without the local value.
    for (const FbxPropertyPage* page = mInstanceOf; page && !inherited; page = page->mInstanceOf) {
        const FbxPropertyEntry* entry = page->FindLocal(id);
        if (entry && entry->mValue) inherited = entry;
    }
    FbxPropertyEntry* local = FindLocal(id);
    if (state == FbxPropertyFlags::eOverride) {
        if (local && local->mValue) return true;
        if (!inherited) return false;
        // Cloned, so that a later change here doesn't reach the page it came from.
        FbxPropertyValue* copy = inherited->mValue->Clone();
        copy->IncRef();
        GetOrCreateLocal(id, inherited->mParentId).mValue = copy;
        return true;
    }
    // Inheriting is refused when nothing above has a value, since the property would be left
    // without any.
    if (!local || !local->mValue || (state == FbxPropertyFlags::eInherit && !inherited)) return false;
    local->mValue->DecRef();
    local->mValue = nullptr;
    // May erase the entry, so local must not be used after this.
    RemoveIfEmpty(id);
    return true;
}

// ---- The first object of a class

bool FbxPropertyPage::PushPropertiesToParentInstance() {
    // Ids stay valid because both pages use the same counter, and reads through this page now find
    // the moved items one step up. Only connections remain here.
    if (!mInstanceOf) return false;
    FbxPropertyPage& parent = *mInstanceOf;
    parent.Touch();
    FbxShiftVector<FbxPropertyEntry> kept;
    for (FbxPropertyEntry& entry : mEntries) {
        // Connections stay where they are.
        if (entry.mConnect) kept.push_back({entry.mId, entry.mParentId, nullptr, nullptr, entry.mConnect});
        if (!entry.mInfo && !entry.mValue && !entry.mFlags.GetMask()) continue;
        FbxPropertyEntry& target = parent.GetOrCreateLocal(entry.mId, entry.mParentId);
        if (entry.mInfo) {
            // The parent gives up its own reference before taking over this page's; the count of
            // the moved info doesn't change.
            if (target.mInfo) target.mInfo->DecRef();
            target.mInfo = std::exchange(entry.mInfo, nullptr);
        }
        if (entry.mValue) {
            if (target.mValue) target.mValue->DecRef();
            target.mValue = std::exchange(entry.mValue, nullptr);
        }
        // Copies just the bits this entry sets itself; the parent's other bits stay.
        target.mFlags.SetFlags(entry.mFlags.GetMask(), entry.mFlags.GetFlags());
    }
    mEntries = std::move(kept);
    // Counted afresh, as entries that held no connection are gone.
    mNestedCount = static_cast<int>(std::count_if(mEntries.begin(), mEntries.end(),
                                                  [](const auto& entry) { return entry.mParentId > 0; }));
    // Infos and entries have changed pages, so the indexes of both are out of date. The declared
    // lists stay, since no id has changed.
    for (Extras* extras : {mExtras.get(), parent.mExtras.get()}) {
        if (!extras) continue;
        extras->mNames.clear();
        extras->mParents.clear();
    }
    return true;
}

// The span points into the page's own list: it ends when the list is replaced or a described
// property is removed. An empty one also stands for a table that isn't recorded.
std::span<const int> FbxPropertyPage::GetDeclaredIds(const void* table) const {
    for (const FbxPropertyPage* page = this; page; page = page->mInstanceOf) {
        if (!page->mExtras) continue;
        for (const Extras::Declared& declared : page->mExtras->mDeclared) {
            if (declared.mTable == table) return declared.mIds;
        }
    }
    return {};
}

void FbxPropertyPage::SetDeclaredIds(const void* table, std::vector<int> ids) {
    // Stored one page up if there is one, so that the other instances of that page find the list
    // too.
    const FbxPropertyPage& defaults = mInstanceOf ? *mInstanceOf : *this;
    std::vector<Extras::Declared>& all = defaults.GetExtras().mDeclared;
    std::erase_if(all, [table](const Extras::Declared& declared) { return declared.mTable == table; });
    all.push_back({table, std::move(ids)});
}

// The page keeps ownership, so the pointer lasts no longer than the page that holds it.
const FbxPropertyPage* FbxPropertyPage::GetPattern(const void* table) const {
    for (const FbxPropertyPage* page = this; page; page = page->mInstanceOf) {
        if (!page->mExtras) continue;
        for (const auto& [key, pattern] : page->mExtras->mPatterns) {
            if (key == table) return pattern.get();
        }
    }
    return nullptr;
}

void FbxPropertyPage::SetPattern(const void* table, std::unique_ptr<FbxPropertyPage> pattern) {
    const FbxPropertyPage& defaults = mInstanceOf ? *mInstanceOf : *this;
    // Adds without looking for an earlier pattern of the table; GetPattern would go on returning
    // the first.
    defaults.GetExtras().mPatterns.emplace_back(table, std::move(pattern));
}

}  // namespace fbxsdk
