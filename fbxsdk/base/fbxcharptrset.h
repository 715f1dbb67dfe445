// A sorted array of texts, each with a 64-bit reference, grown by whole blocks, half as many again. The set
// owns copies of its keys, which may repeat. Case is ignored unless SetCaseSensitive says otherwise. A
// reference of 0 stands for a missing entry. One thread at a time, also for lookups, which may sort first.
#pragma once

#include <cstdint>

namespace fbxsdk {

class FbxCharPtrSet {
public:
    struct Entry {
        char* mKey;
        std::uint64_t mReference;
    };

    // Entries per block, at least 1.
    explicit FbxCharPtrSet(int blockSize = 20);
    FbxCharPtrSet(const FbxCharPtrSet&) = delete;
    FbxCharPtrSet& operator=(const FbxCharPtrSet&) = delete;
    ~FbxCharPtrSet() { Clear(); }

    // Returns the set's own copy of the key.
    const char* Add(const char* key, std::uint64_t reference);
    // The reference of an entry with that key, and its index; 0 and -1 when there is none.
    std::uint64_t Get(const char* key, int* index = nullptr);
    // Removes one entry with that key; false when there is none or its reference is 0.
    bool Remove(const char* key);
    // Removes the entry at index; ignored outside the set.
    void RemoveFromIndex(int index);
    void Clear();

    // The reference at index in key order, and its key; 0 outside the set.
    std::uint64_t GetFromIndex(int index, const char** key = nullptr);
    // Raises std::runtime_error outside the set.
    std::uint64_t& operator[](int index);
    int GetCount() const { return mCount; }

    void Sort();
    // An entry with that key, or null; the entries must be sorted since the last change.
    Entry* FindEqual(const char* key) const;

    // Both sort again before the next lookup.
    void SetCaseSensitive(bool caseSensitive);
    void SetChanged() { mSortedCount = 0; }

private:
    int Compare(const char* a, const char* b) const;

    Entry* mEntries = nullptr;
    int mCount = 0;
    int mBlockCount = 0;
    int mBlockSize;
    // New entries stand unsorted behind these until the next lookup.
    int mSortedCount = 0;
    bool mIsCaseSensitive = false;
};

}  // namespace fbxsdk
