// An ordered list of named entries, each a string with a 64-bit reference that the list's user gives a
// meaning. The list owns its items. Its text form joins the strings with "~". Indices outside the list raise
// the errors of FbxArray, except where a function says otherwise.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <initializer_list>

#include <strings.h>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {

struct FbxStringListItem {
    FbxStringListItem() = default;
    FbxStringListItem(const char* text, std::uint64_t reference) : mString(text), mReference(reference) {}

    FbxString mString;
    std::uint64_t mReference = 0;
};

// Whatever adds a text goes through InsertAt, and whatever removes through RemoveAt or Clear, so a derived
// list sees it. Items that the caller has made (AddItem, InsertItemAt) go past it.
template <typename Item>
class FbxStringListT {
public:
    FbxStringListT() = default;
    FbxStringListT(const FbxStringListT&) = delete;
    FbxStringListT& operator=(const FbxStringListT&) = delete;
    virtual ~FbxStringListT() { FreeItems(); }

    // False for an index at or beyond the end.
    virtual bool SetStringAt(int index, const char* text) {
        if (index >= GetCount()) return false;
        mList[index]->mString = text;
        return true;
    }
    // Inserts before index (beyond the end: appends) and returns the position; -1 for a negative index.
    virtual int InsertAt(int index, const char* text, std::uint64_t reference = 0) {
        if (index < 0) return -1;
        Item* item = FbxNew<Item>(text, reference);
        try {
            return mList.InsertAt(index, item);
        } catch (...) {
            FbxDelete(item);
            throw;
        }
    }
    virtual void RemoveAt(int index) { FbxDelete(mList.RemoveAt(index)); }
    virtual void Clear() { FreeItems(); }
    // Appends the text form to text.
    virtual void GetText(FbxString& text) const {
        for (int i = 0, count = GetCount(); i < count; ++i) {
            if (i > 0) text += '~';
            text += mList[i]->mString;
        }
    }
    // Rebuilds the list from its text form and returns the last index. A trailing "~" adds no entry.
    virtual int SetText(const char* text) {
        // A copy: the text may be one of this list's own strings.
        const FbxString copy(text);
        Clear();
        int last = 0;
        const char* piece = copy;
        while (const char* end = std::strchr(piece, '~')) {
            last = Add(FbxString(piece, std::size_t(end - piece)));
            piece = end + 1;
        }
        return *piece ? Add(piece) : last;
    }

    // Appends and returns the index.
    int Add(const char* text, std::uint64_t reference = 0) { return InsertAt(GetCount(), text, reference); }
    // These take over an item made with FbxNew.
    int AddItem(Item* item) { return mList.Add(item); }
    int InsertItemAt(int index, Item* item) { return mList.InsertAt(index, item); }

    void RemoveLast() { RemoveAt(GetCount() - 1); }
    // False when there is no such entry.
    bool Remove(Item* item) { return RemoveFound(FindItem(item)); }
    bool RemoveIt(Item* item) { return Remove(item); }
    bool Remove(const char* text) { return RemoveFound(FindIndex(text)); }

    int GetCount() const { return mList.GetCount(); }
    Item* operator[](int index) const { return mList[index]; }
    Item* GetItemAt(int index) const { return mList[index]; }
    // Null for an index at or beyond the end.
    const char* GetStringAt(int index) const {
        return index < GetCount() ? mList[index]->mString.Buffer() : nullptr;
    }
    std::uint64_t GetReferenceAt(int index) const { return mList[index]->mReference; }
    void SetReferenceAt(int index, std::uint64_t reference) { mList[index]->mReference = reference; }

    // Indices, -1 when nothing is found. Texts compare byte by byte.
    int Find(Item* item) const { return mList.Find(item); }
    int FindItem(Item* item) const { return mList.Find(item); }
    int FindIndex(std::uint64_t reference) const {
        for (int i = 0, count = GetCount(); i < count; ++i) {
            if (mList[i]->mReference == reference) return i;
        }
        return -1;
    }
    int FindIndex(const char* text) const {
        for (int i = 0, count = GetCount(); i < count; ++i) {
            if (mList[i]->mString == text) return i;
        }
        return -1;
    }
    // 0 when there is no such text.
    std::uint64_t FindReference(const char* text) const {
        const int index = FindIndex(text);
        return index < 0 ? 0 : mList[index]->mReference;
    }

    // Sorts without regard to case.
    void Sort() { mList.Sort(Compare<strcasecmp>); }
    // Binary searches in a list sorted in the same sense: the place of the match, or null.
    Item** FindEqual(const char* text) { return Search(text, Compare<strcasecmp>); }
    Item** FindCaseSensitive(const char* text) { return Search(text, Compare<std::strcmp>); }

protected:
    FbxArray<Item*> mList;

private:
    template <int (*CompareText)(const char*, const char*)>
    static int Compare(const void* a, const void* b) {
        return CompareText((*static_cast<Item* const*>(a))->mString,
                           (*static_cast<Item* const*>(b))->mString);
    }
    Item** Search(const char* text, int (*compare)(const void*, const void*)) {
        if (GetCount() == 0) return nullptr;
        Item wanted(text, 0);
        const Item* key = &wanted;
        return static_cast<Item**>(
            std::bsearch(&key, mList.GetArray(), std::size_t(GetCount()), sizeof(Item*), compare));
    }
    bool RemoveFound(int index) {
        if (index < 0) return false;
        RemoveAt(index);
        return true;
    }
    void FreeItems() {
        for (Item* item : mList) {
            FbxDelete(item);
        }
        mList.Clear();
    }
};

class FbxStringList : public FbxStringListT<FbxStringListItem> {
public:
    FbxStringList() = default;
    FbxStringList(std::initializer_list<const char*> texts) {
        for (const char* text : texts) {
            Add(text);
        }
    }
    FbxStringList(const FbxStringList& other) { CopyFrom(other); }
    FbxStringList& operator=(const FbxStringList& other) {
        CopyFrom(other);
        return *this;
    }
    // Replaces this list by copies of the other's entries.
    void CopyFrom(const FbxStringList& other) {
        if (this == &other) return;
        Clear();
        for (int i = 0, count = other.GetCount(); i < count; ++i) {
            InsertAt(i, other.GetStringAt(i), other.GetReferenceAt(i));
        }
    }
};

}  // namespace fbxsdk
