// Names one property by its page and its id in that page, and resolves every read through the page's
// instance-of chain. It owns nothing: copying or dropping a handle never touches the page. A handle without a
// page, or with an id that no page of the chain holds, answers every question with null, 0, "" or false.
// Trivially copyable. One thread at a time.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxconnection.h"
#include "fbxsdk/objects/fbxpropertyflags.h"

namespace fbxsdk {

class FbxConnectionPointFilter;

// Packed: an object holds up to some hundred of them as members.
#pragma pack(push, 4)
class FbxPropertyHandle {
public:
    static constexpr int kRootId = 0;
    static constexpr int kNoId = -1;

    constexpr FbxPropertyHandle() = default;
    constexpr FbxPropertyHandle(FbxPropertyPage* page, int id) : mPage(page), mId(id) {}

    // New pages; each returns the handle of the root. Destroy on the root frees the page.
    static FbxPropertyHandle Create();
    // A page that reads everything it doesn't hold itself from the other handle's page.
    static FbxPropertyHandle Create(const FbxPropertyHandle& instanceOf);
    static FbxPropertyHandle Create(const char* name, EFbxType type);
    // A root of that data type, with the type's own children below it.
    static FbxPropertyHandle Create(const char* name, const FbxPropertyHandle& typeInfo);

    bool Valid() const { return mPage != nullptr && mId != kNoId; }
    bool Is(const FbxPropertyHandle& other) const { return *this == other; }
    friend constexpr bool operator==(const FbxPropertyHandle& a, const FbxPropertyHandle& b) {
        return a.mPage == b.mPage && a.mId == b.mId;
    }
    friend constexpr bool operator!=(const FbxPropertyHandle& a, const FbxPropertyHandle& b) {
        return !(a == b);
    }
    friend bool operator<(const FbxPropertyHandle& a, const FbxPropertyHandle& b);
    friend bool operator>(const FbxPropertyHandle& a, const FbxPropertyHandle& b) { return b < a; }

    FbxPropertyPage* GetPage() const { return mPage; }
    int GetId() const { return mId; }

    // ---- The tree. Children and descendants come in the order of their creation.
    // A new child of that data type, with the type's own children below it.
    FbxPropertyHandle Add(const char* name, const FbxPropertyHandle& typeInfo) const;
    // Removes the property, or with the root the whole page. Children stay. False for a property that only
    // the class or a referenced object holds.
    bool Destroy();
    bool SetParent(const FbxPropertyHandle& parent);  // false: properties are never moved
    FbxPropertyHandle GetParent() const;
    FbxPropertyHandle GetChild() const;
    FbxPropertyHandle GetSibling() const;
    FbxPropertyHandle GetFirstDescendent() const;
    FbxPropertyHandle GetNextDescendent(const FbxPropertyHandle& after) const;
    bool IsChildOf(const FbxPropertyHandle& parent) const;
    bool IsDescendentOf(const FbxPropertyHandle& ancestor) const;
    // The direct child of that name (and of that data type).
    FbxPropertyHandle Find(const char* name, bool caseSensitive) const;
    FbxPropertyHandle Find(const char* name, const FbxPropertyHandle& typeInfo, bool caseSensitive) const;
    // The descendant on a path of names, joined by any of the separator characters.
    FbxPropertyHandle Find(const char* name, const char* separators, bool caseSensitive) const;
    FbxPropertyHandle Find(const char* name, const char* separators, const FbxPropertyHandle& typeInfo,
                           bool caseSensitive) const;
    // Between the two, a lookup by name is exact-case whatever was asked. They don't nest.
    void BeginCreateOrFindProperty() const;
    void EndCreateOrFindProperty() const;

    // ---- The description, which all objects of a class share
    const char* GetName() const;
    // False, and no change, for a property that only the class or a referenced object holds.
    bool SetName(const char* name) const;
    const char* GetLabel() const;
    bool SetLabel(const char* label) const;
    EFbxType GetType() const;
    // The root of the data type's page.
    FbxPropertyHandle GetTypeInfo() const;
    int GetUserTag() const;
    bool SetUserTag(int tag) const;
    void* GetUserData() const;
    bool SetUserData(const void* data) const;

    // The texts of an enumeration. A text that is there already is refused, except by a string list.
    int GetEnumCount() const;
    const char* GetEnumValue(int index) const;
    int AddEnumValue(const char* text) const;  // the new index, or -1
    // In place of all texts there are, without those that repeat an earlier one of an enumeration.
    bool SetEnumValues(std::span<const std::string> texts) const;
    // Those of a property of the same type, in place of its own.
    void CopyEnumValues(const FbxPropertyHandle& source) const;
    bool InsertEnumValue(int index, const char* text) const;
    bool SetEnumValue(int index, const char* text) const;
    bool RemoveEnumValue(int index) const;

    bool HasMin() const;
    bool HasSoftMin() const;
    bool HasMax() const;
    bool HasSoftMax() const;
    bool GetMin(void* value, EFbxType type) const;
    bool GetSoftMin(void* value, EFbxType type) const;
    bool GetMax(void* value, EFbxType type) const;
    bool GetSoftMax(void* value, EFbxType type) const;
    bool SetMin(const void* value, EFbxType type) const;
    bool SetSoftMin(const void* value, EFbxType type) const;
    bool SetMax(const void* value, EFbxType type) const;
    bool SetSoftMax(const void* value, EFbxType type) const;

    // ---- Flags, inherited bit by bit
    int GetFlags() const;
    bool ModifyFlags(int flags, bool value) const;
    FbxPropertyFlags::EInheritType GetFlagsInheritType(int flags, bool checkReferences = false) const;
    bool SetFlagsInheritType(int flags, FbxPropertyFlags::EInheritType state) const;

    // ---- The value, inherited until it is set
    bool Get(void* value, EFbxType type) const;
    // With the check, a value equal to the inherited one isn't stored: false when nothing changed.
    bool Set(const void* value, EFbxType type, bool checkEquality) const;
    // Whether setting the value would leave the property as it is.
    bool Holds(const void* value, EFbxType type) const;
    FbxPropertyFlags::EInheritType GetValueInheritType(bool checkReferences = false) const;
    bool SetValueInheritType(FbxPropertyFlags::EInheritType state) const;
    // The class default.
    bool GetDefaultValue(void* value, EFbxType type) const;

    // ---- Connections, which are never inherited. Nobody is told: objects connect through FbxProperty.
    bool ConnectSrc(const FbxPropertyHandle& source, FbxConnection::EType type) const;
    bool ConnectDst(const FbxPropertyHandle& destination, FbxConnection::EType type) const;
    bool DisconnectSrc(const FbxPropertyHandle& source) const;
    bool DisconnectDst(const FbxPropertyHandle& destination) const;
    bool IsConnectedSrc(const FbxPropertyHandle& source) const;
    bool IsConnectedDst(const FbxPropertyHandle& destination) const;
    // The other ends that the filter accepts (null: all), in connection order.
    int GetSrcCount(FbxConnectionPointFilter* filter = nullptr) const;
    int GetDstCount(FbxConnectionPointFilter* filter = nullptr) const;
    FbxPropertyHandle GetSrc(FbxConnectionPointFilter* filter, int index) const;
    FbxPropertyHandle GetDst(FbxConnectionPointFilter* filter, int index) const;
    // Appends all sources that the filter accepts, in one walk.
    void GetSources(FbxConnectionPointFilter* filter, std::vector<FbxPropertyHandle>& found) const;
    // Grows with every connection that comes, goes or moves here.
    std::uint32_t GetConnectChangeCount() const;
    // Forgets the filtered lists; they are made again when needed. To be called when an object's run-time
    // class changes while it has connections: the other ends have sorted it by its former class.
    void ClearConnectCache() const;
    void ClearConnectCacheOfOtherEnds() const;
    // Drops all connections of the property without telling anybody.
    void WipeAllConnections() const;
    // Appends the properties of the page, without the root, that have ever been connected, in id order.
    void GetConnected(std::vector<FbxPropertyHandle>& found) const;

    // Appends the properties of the page, without the root, whose value or flags it sets itself, in id order.
    void GetOverridden(std::vector<FbxPropertyHandle>& found) const;

    // ---- The page
    void SetPageDataPtr(void* data) const;
    void* GetPageDataPtr() const;
    // Moves what the first object of a class declared up into the class's page. False unless on a root.
    bool PushPropertiesToParentInstance() const;
    // References: pages of objects that read another object's values.
    bool IsAReferenceTo() const;
    void* GetReferenceTo() const;
    // How many pages a read may have to look at.
    int GetReferenceDepth() const;
    bool IsReferencedBy() const;
    int GetReferencedByCount() const;
    void* GetReferencedBy(int index) const;

private:
    FbxPropertyPage* mPage = nullptr;
    int mId = kNoId;
};
#pragma pack(pop)

}  // namespace fbxsdk
