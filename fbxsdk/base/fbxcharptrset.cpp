/*
 * Keeps texts and their references in one array that is put in order only when needed. Add appends
 * and notes whether the order still holds; lookups by key or index first call Sort, which merges
 * the entries behind mSortedCount into the sorted front. Key copies are freed in RemoveFromIndex
 * and Clear. An index holds only until entries are added, removed or reordered.
 */
#include "fbxsdk/base/fbxcharptrset.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include <strings.h>

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {

FbxCharPtrSet::FbxCharPtrSet(int blockSize) : mBlockSize(std::max(blockSize, 1)) {}

const char* FbxCharPtrSet::Add(const char* key, std::uint64_t reference) {
    // A set without blocks counts as full too. The block count then runs 1, 2, 4, 7, so blocks of
    // 20 give room for 20, 40, 80 and 140 entries.
    if (mCount == mBlockSize * mBlockCount) {
        const int blockCount = mBlockCount + mBlockCount / 2 + 1;
        const std::size_t capacity = std::size_t(mBlockSize) * std::size_t(blockCount);
        mEntries = static_cast<Entry*>(FbxRealloc(mEntries, FbxAllocSize(capacity, sizeof(Entry))));
        mBlockCount = blockCount;
    }
    char* copy = FbxStrDup(key ? key : "");
    mEntries[mCount] = {copy, reference};
    // A key not below its predecessor extends the sorted part, provided nothing waits unsorted, so
    // adding in key order needs no sort later.
    const bool isInOrder =
        mSortedCount == mCount && (mCount == 0 || Compare(mEntries[mCount - 1].mKey, copy) <= 0);
    ++mCount;
    if (isInOrder) mSortedCount = mCount;
    return copy;
}

std::uint64_t FbxCharPtrSet::Get(const char* key, int* index) {
    Sort();
    const Entry* entry = FindEqual(key);
    if (index) *index = entry ? int(entry - mEntries) : -1;
    return entry ? entry->mReference : 0;
}

bool FbxCharPtrSet::Remove(const char* key) {
    int index = -1;
    if (Get(key, &index) == 0) return false;
    RemoveFromIndex(index);
    return true;
}

void FbxCharPtrSet::RemoveFromIndex(int index) {
    if (index < 0 || index >= mCount) return;
    // The index is a place in key order, so waiting entries must be sorted in before it is used.
    // With everything sorted, mSortedCount may simply follow mCount below.
    Sort();
    FbxFree(mEntries[index].mKey);
    std::copy(mEntries + index + 1, mEntries + mCount, mEntries + index);
    mSortedCount = --mCount;
}

void FbxCharPtrSet::Clear() {
    for (int i = 0; i < mCount; ++i) {
        FbxFree(mEntries[i].mKey);
    }
    FbxFree(mEntries);
    mEntries = nullptr;
    mCount = mSortedCount = mBlockCount = 0;
}

std::uint64_t FbxCharPtrSet::GetFromIndex(int index, const char** key) {
    if (index < 0 || index >= mCount) return 0;
    Sort();
    if (key) *key = mEntries[index].mKey;
    return mEntries[index].mReference;
}

std::uint64_t& FbxCharPtrSet::operator[](int index) {
    if (index < 0 || index >= mCount) throw std::runtime_error("Index is out of range!");
    Sort();
    return mEntries[index].mReference;
}

void FbxCharPtrSet::Sort() {
    if (mSortedCount == mCount) return;
    const auto isBelow = [this](const Entry& a, const Entry& b) { return Compare(a.mKey, b.mKey) < 0; };
    Entry* added = mEntries + mSortedCount;
    Entry* end = mEntries + mCount;
    // One new entry needs only a search and a shift: b added to a, c, c goes to index 1 and both c
    // move up. Either branch puts new entries behind equal older ones.
    if (end - added == 1) {
        std::rotate(std::upper_bound(mEntries, added, *added, isBelow), added, end);
    } else {
        std::stable_sort(added, end, isBelow);
        std::inplace_merge(mEntries, added, end, isBelow);
    }
    mSortedCount = mCount;
}

FbxCharPtrSet::Entry* FbxCharPtrSet::FindEqual(const char* key) const {
    if (!key) return nullptr;
    Entry* end = mEntries + mSortedCount;
    Entry* entry = std::lower_bound(mEntries, end, key, [this](const Entry& entry, const char* wanted) {
        return Compare(entry.mKey, wanted) < 0;
    });
    return entry != end && Compare(entry->mKey, key) == 0 ? entry : nullptr;
}

void FbxCharPtrSet::SetCaseSensitive(bool caseSensitive) {
    // The two comparisons order keys differently: "B" stands before "a" by strcmp but behind it by
    // strcasecmp, so the whole array has to be sorted again.
    if (caseSensitive != mIsCaseSensitive) SetChanged();
    mIsCaseSensitive = caseSensitive;
}

int FbxCharPtrSet::Compare(const char* a, const char* b) const {
    return mIsCaseSensitive ? std::strcmp(a, b) : strcasecmp(a, b);
}

}  // namespace fbxsdk
