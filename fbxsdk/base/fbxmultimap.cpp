#include "fbxsdk/base/fbxmultimap.h"

#include <algorithm>

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {
namespace {

bool IsKeyBelow(const FbxMultiMap::Pair& a, const FbxMultiMap::Pair& b) {
    return a.mKey < b.mKey;
}

}  // namespace

FbxMultiMap::FbxMultiMap(int blockSize) : mBlockSize(std::max(blockSize, 1)) {}

FbxMultiMap::FbxMultiMap(const FbxMultiMap& other) : mBlockSize(other.mBlockSize) {
    *this = other;
}

FbxMultiMap& FbxMultiMap::operator=(const FbxMultiMap& other) {
    if (this == &other) return *this;
    Clear();
    mBlockSize = other.mBlockSize;
    if (other.mCount == 0) return *this;
    mPairs = static_cast<Pair*>(FbxMalloc(FbxAllocSize(std::size_t(other.GetCapacity()), sizeof(Pair))));
    mBlockCount = other.mBlockCount;
    mCount = other.mCount;
    std::copy_n(other.mPairs, mCount, mPairs);
    return *this;
}

void FbxMultiMap::Clear() {
    FbxFree(mPairs);
    mPairs = nullptr;
    mCount = mBlockCount = 0;
}

bool FbxMultiMap::Add(std::uint64_t key, std::uint64_t item) {
    if (mCount == GetCapacity()) {
        const std::size_t capacity = std::size_t(mBlockSize) * std::size_t(mBlockCount + 1);
        mPairs = static_cast<Pair*>(FbxRealloc(mPairs, FbxAllocSize(capacity, sizeof(Pair))));
        ++mBlockCount;
    }
    Pair* place = LowerBound(key);
    std::copy_backward(place, mPairs + mCount, mPairs + mCount + 1);
    *place = {key, item};
    ++mCount;
    return true;
}

std::uint64_t FbxMultiMap::Get(std::uint64_t key, int* index) const {
    const Pair* pair = FindEqual(key);
    if (index) *index = pair ? int(pair - mPairs) : -1;
    return pair ? pair->mItem : 0;
}

bool FbxMultiMap::SetItem(std::uint64_t key, std::uint64_t item) {
    Pair* pair = FindEqual(key);
    if (pair) pair->mItem = item;
    return pair != nullptr;
}

bool FbxMultiMap::Remove(std::uint64_t key) {
    int index = -1;
    return Get(key, &index) != 0 && RemoveFromIndex(index);
}

bool FbxMultiMap::RemoveFromIndex(int index) {
    if (index < 0 || index >= mCount) return false;
    std::copy(mPairs + index + 1, mPairs + mCount, mPairs + index);
    --mCount;
    return true;
}

bool FbxMultiMap::RemoveItem(std::uint64_t item) {
    const Pair* end =
        std::remove_if(mPairs, mPairs + mCount, [item](const Pair& pair) { return pair.mItem == item; });
    const int count = mCount;
    mCount = int(end - mPairs);
    return mCount < count;
}

std::uint64_t FbxMultiMap::GetFromIndex(int index, std::uint64_t* key) const {
    if (index < 0 || index >= mCount) return 0;
    if (key) *key = mPairs[index].mKey;
    return mPairs[index].mItem;
}

void FbxMultiMap::Sort() {
    std::stable_sort(mPairs, mPairs + mCount, IsKeyBelow);
}

void FbxMultiMap::Swap() {
    for (int i = 0; i < mCount; ++i) {
        std::swap(mPairs[i].mKey, mPairs[i].mItem);
    }
    Sort();
}

FbxMultiMap::Pair* FbxMultiMap::FindEqual(std::uint64_t key) const {
    Pair* pair = LowerBound(key);
    return pair != mPairs + mCount && pair->mKey == key ? pair : nullptr;
}

FbxMultiMap::Pair* FbxMultiMap::LowerBound(std::uint64_t key) const {
    return std::lower_bound(mPairs, mPairs + mCount, Pair{key, 0}, IsKeyBelow);
}

}  // namespace fbxsdk
