// A sorted array of pairs of a 64-bit key and a 64-bit item, grown by fixed blocks; keys may repeat.
// An item of 0 stands for a missing one. One thread at a time.
#pragma once

#include <cstdint>

namespace fbxsdk {

class FbxMultiMap {
public:
    struct Pair {
        std::uint64_t mKey;
        std::uint64_t mItem;
    };

    // Pairs per block, at least 1.
    explicit FbxMultiMap(int blockSize = 1);
    FbxMultiMap(const FbxMultiMap& other);
    FbxMultiMap& operator=(const FbxMultiMap& other);
    ~FbxMultiMap() { Clear(); }

    void Clear();
    bool Add(std::uint64_t key, std::uint64_t item);
    // The item of a pair with that key, and its index; 0 and -1 when there is none.
    std::uint64_t Get(std::uint64_t key, int* index = nullptr) const;
    // Replaces the item of a pair with that key; false when there is none.
    bool SetItem(std::uint64_t key, std::uint64_t item);
    // Removes one pair with that key; false when there is none or its item is 0.
    bool Remove(std::uint64_t key);
    // False outside the map.
    bool RemoveFromIndex(int index);
    // Removes every pair with that item; false when there is none.
    bool RemoveItem(std::uint64_t item);
    // The item at index in key order, and its key; 0 outside the map.
    std::uint64_t GetFromIndex(int index, std::uint64_t* key = nullptr) const;
    int GetCount() const { return mCount; }
    int GetCapacity() const { return mBlockSize * mBlockCount; }

    // Exchanges keys and items, and sorts by the new keys.
    void Swap();
    // A pair with that key, or null.
    Pair* FindEqual(std::uint64_t key) const;
    // The pairs always stand in order; this puts them there after a change through FindEqual.
    void Sort();

private:
    Pair* LowerBound(std::uint64_t key) const;

    Pair* mPairs = nullptr;
    int mCount = 0;
    int mBlockCount = 0;
    int mBlockSize;
};

}  // namespace fbxsdk
