// The storage of a tree of properties: of one object, of the defaults of one class, or of a data type. A page
// made as an instance of another one reads from there whatever it doesn't hold itself, item by item, so that
// an object of a class with a hundred properties stores only what it changed or connected.
//
// Ids are issued in the order of creation, unique across a page and all its instances; 0 is the root. A page
// owns its entries; names, descriptions and values are shared by reference count. The owner of the page (the
// object) frees it through FbxPropertyHandle::Destroy. One thread at a time.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxshiftvector.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxconnectionpoint.h"
#include "fbxsdk/objects/fbxenumlist.h"
#include "fbxsdk/objects/fbxpropertyflags.h"
#include "fbxsdk/objects/fbxpropertyvalue.h"
#include "fbxsdk/objects/fbxstringsymbol.h"

namespace fbxsdk {

// What a property is. All instances of a page share it, so a change through one of them reaches all.
class FbxPropertyInfo : public FbxHeapObject {
public:
    enum EValueIndex : int {
        eValueMin = 0,
        eValueSoftMin = 1,
        eValueMax = 2,
        eValueSoftMax = 3,
        eValueCount
    };

    FbxPropertyInfo(FbxStringSymbol name, EFbxType type, FbxPropertyPage* typePage)
        : mName(name), mTypePage(typePage), mType(type) {}
    FbxPropertyInfo(const FbxPropertyInfo&) = delete;
    FbxPropertyInfo& operator=(const FbxPropertyInfo&) = delete;

    // A new one with the name and the type only.
    FbxPropertyInfo* Clone() const { return new FbxPropertyInfo(mName, mType, mTypePage); }
    // That of the type page's root, or its own without a type page.
    EFbxType GetType() const;
    void IncRef() { ++mRefCount; }
    void DecRef() {
        if (--mRefCount <= 0) delete this;
    }

    FbxStringSymbol mName;
    FbxStringSymbol mLabel;
    FbxPropertyPage* mTypePage;
    void* mUserData = nullptr;
    std::unique_ptr<FbxEnumList> mEnumList;
    std::unique_ptr<FbxPropertyValue> mLimits[eValueCount];  // of the property's own type
    EFbxType mType;
    int mUserTag = 0;

private:
    int mRefCount = 0;
};

// The connections of one property of one page.
class FbxPropertyConnect : public FbxHeapObject {
public:
    FbxPropertyConnect(FbxPropertyPage* page, int id) : mPage(page), mId(id), mConnectionPoint(this) {
        mConnectionPoint.SetFlag(FbxConnectionPoint::eLeavesHoles, true);
    }

    // First, next to the point's own reference to this: whoever walks a long list reads just these.
    FbxPropertyPage* mPage;
    int mId;
    FbxConnectionPoint mConnectionPoint;
};

// What a page holds for one id; a null item is read from the page above. The connections of the root, which
// every object has, lie in the page itself.
struct FbxPropertyEntry {
    int mId;
    int mParentId;
    FbxPropertyInfo* mInfo = nullptr;
    FbxPropertyValue* mValue = nullptr;
    FbxPropertyConnect* mConnect = nullptr;
    FbxPropertyFlags mFlags = {};
};

class FbxPropertyPage : public FbxHeapObject {
public:
    using EInheritType = FbxPropertyFlags::EInheritType;
    using EValueIndex = FbxPropertyInfo::EValueIndex;

    // With a page: an instance of it. Without: a page with an untyped root without name.
    explicit FbxPropertyPage(FbxPropertyPage* instanceOf = nullptr);
    FbxPropertyPage(const char* name, EFbxType type);
    FbxPropertyPage(const char* name, FbxPropertyPage* typePage);
    // The instances keep what they read until now as their own.
    ~FbxPropertyPage();
    FbxPropertyPage(const FbxPropertyPage&) = delete;
    FbxPropertyPage& operator=(const FbxPropertyPage&) = delete;

    // ---- The tree
    // The new property's id. It gets copies of the type's own children.
    int Add(int parentId, const char* name, FbxPropertyPage* typePage);
    // Adds properties like all of the other page's, with the same descriptions; the id of the first, which
    // the others follow.
    int AddLike(const FbxPropertyPage& pattern);
    // Whether this page alone holds the property, so that it can be removed here.
    bool CanRemove(int id) const;
    bool Remove(int id);
    // Only where it could be removed.
    bool Rename(int id, const char* name);
    bool Exists(int id) const { return FindEntry(id) != nullptr; }
    int GetParentId(int id) const;  // -1 for the root and for an unknown id
    // The next id above the given one in the page and its chain, or -1; `entry` tells who describes it.
    int GetMinimumPropertyIdAndEntry(int id, const FbxPropertyEntry** entry) const;
    // The next child of the parent above the given id, or -1.
    int GetNextChild(int parentId, int afterId) const;
    // One more than the largest id.
    int GetPropertyEntryCount() const;
    // A descendant by path, or with null separators a child by name; -1 when there is none.
    int Find(int parentId, const char* name, const FbxPropertyPage* typePage, bool caseSensitive,
             const char* separators) const;
    int FastFind(int parentId, const char* name, const FbxPropertyPage* typePage, bool caseSensitive) const;
    void BeginCreateOrFindProperty() { mBatch = true; }
    void EndCreateOrFindProperty() { mBatch = false; }

    // ---- Items, resolved through the chain; null when nobody holds one
    FbxPropertyInfo* GetInfo(int id) const;
    FbxPropertyValue* GetValue(int id) const;
    const char* GetName(int id) const;
    // The page that holds the value, or null.
    const FbxPropertyPage* GetValueHolder(int id) const;
    // The value of the topmost page that holds one: the class default.
    FbxPropertyValue* GetFirstPropertyItem(int id) const;

    // ---- Inheritance. The states work on this page only; override copies what is inherited.
    bool ChangePropertyEntryState(int id, EInheritType state);
    // For the value.
    bool ChangePropertyItemState(int id, EInheritType state);

    // ---- Values, limits and flags
    // With the check, false for a value equal to the inherited one, which isn't stored. The text of one of
    // its items sets an enumeration to that one.
    bool Set(int id, const void* value, EFbxType type, bool checkValueEquality);
    // Whether setting the value would leave the property as it is.
    bool Holds(int id, const void* value, EFbxType type) const;
    bool SetMinMax(int id, EValueIndex index, const void* value, EFbxType type);
    int GetFlags(int id) const;
    bool ModifyFlags(int id, int flags, bool value, bool checkEquality = true);
    EInheritType GetFlagsInheritType(int flags, bool checkReferences, int id) const;
    bool SetFlagsInheritType(EInheritType state, int flags, int id);

    // ---- Connections: this page's own, never inherited
    // The record of the property, made on first use; null for an unknown id.
    FbxPropertyConnect* GetOrCreateConnect(int id);
    FbxPropertyConnect* GetConnect(int id) const;
    bool ConnectSrc(int dstId, FbxPropertyPage* srcPage, int srcId, FbxConnection::EType type);
    bool DisconnectSrc(int dstId, FbxPropertyPage* srcPage, int srcId);
    bool IsConnectedSrc(int dstId, const FbxPropertyPage* srcPage, int srcId) const;
    // Adds those that have a record, in order, without the root.
    void GetConnected(std::vector<FbxPropertyHandle>& found);
    // The next id above the given one that has a record, or -1.
    int GetNextConnected(int id) const;

    // Adds those whose value or flags this page sets itself, in order, without the root.
    void GetOverridden(std::vector<FbxPropertyHandle>& found);
    // Whether one of them is marked at its id.
    bool OverridesAnyOf(const std::vector<bool>& marked) const;
    // Another number after each change of a value or of the tree in this page, and different in each page.
    std::uint64_t GetStamp() const { return mStamp; }

    // ---- The first object of a class
    // Moves everything but connections up into the page that this one is an instance of.
    bool PushPropertiesToParentInstance();
    // The ids that a class's table of properties got when its first object declared them, kept with the class
    // defaults; empty when the table is unknown or a default property was removed since.
    std::span<const int> GetDeclaredIds(const void* table) const;
    void SetDeclaredIds(const void* table, std::vector<int> ids);
    // A page like which each object of the class gets properties of its own, kept with the class defaults;
    // null when the table is unknown.
    const FbxPropertyPage* GetPattern(const void* table) const;
    void SetPattern(const void* table, std::unique_ptr<FbxPropertyPage> pattern);

    void SetDataPtr(void* data) { mData = data; }
    void* GetDataPtr() const { return mData; }
    FbxPropertyPage* GetInstanceOf() const { return mInstanceOf; }
    const FbxArray<FbxPropertyPage*>& GetInstances() const { return mInstances; }

private:
    struct IdGenerator;
    struct Extras;

    // This page's own entry.
    FbxPropertyEntry* FindLocal(int id) const;
    // The nearest entry, whatever it holds.
    FbxPropertyEntry* FindEntry(int id, const FbxPropertyPage** holder = nullptr) const;
    FbxPropertyEntry& GetOrCreateLocal(int id, int parentId);
    int FindByName(int parentId, const char* name, FbxStringSymbol symbol, const FbxPropertyPage* typePage,
                   bool caseSensitive) const;
    // Finds a name in this page alone; an index serves large pages.
    int FindIndexed(int parentId, FbxStringSymbol name) const;
    // Whether an entry of this page may lie below the property; an index serves large pages.
    bool MayHoldChildren(int id) const;
    // To be called for each new entry.
    void CountNested(int parentId);
    Extras& GetExtras() const;
    int Add(int parentId, FbxPropertyInfo* info, FbxPropertyValue* value, bool recursive);
    void AddChildrenOfType(int id, const FbxPropertyPage& typePage);
    void RemoveIfEmpty(int id);
    void RemoveLocal(int id);
    // Here and in all instances: what they had changed about a property is nothing without it.
    void RemoveEverywhere(int id);
    void ReleaseItems(FbxPropertyEntry& entry);
    // Writes what the property would make of the value into one of the property's type.
    bool Convert(int id, const void* value, EFbxType type, FbxPropertyValue& converted) const;
    void Freeze();
    void Touch() { mStamp = ++gLastStamp; }

    static inline std::uint64_t gLastStamp = 0;

    // First, next to the data pointer: whoever walks connected objects reads just these.
    FbxPropertyConnect mRootConnect{this, 0};
    void* mData = nullptr;
    FbxPropertyPage* mInstanceOf = nullptr;
    std::uint64_t mStamp = ++gLastStamp;
    FbxShiftVector<FbxPropertyEntry> mEntries;  // by id
    FbxArray<FbxPropertyPage*> mInstances;
    IdGenerator* mIds = nullptr;
    mutable std::unique_ptr<Extras> mExtras;
    int mInstanceSlot = -1;
    int mNestedCount = 0;  // entries below another one than the root
    bool mBatch = false;
};

}  // namespace fbxsdk
