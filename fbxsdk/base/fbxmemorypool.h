// Recycles blocks of one size. The pool owns the blocks on its free list only: a block handed out and never
// released isn't tracked. Used by one thread at a time unless made concurrent.
#pragma once

#include <cstddef>
#include <cstdint>

#include "fbxsdk/base/fbxsyncstack.h"

namespace fbxsdk {

class FbxMemoryPool {
public:
    // A pool that isn't resizable makes no more than blockCount blocks in all.
    FbxMemoryPool(std::size_t blockSize, std::int64_t blockCount = 0, bool resizable = true,
                  bool concurrent = true);
    FbxMemoryPool(const FbxMemoryPool&) = delete;
    FbxMemoryPool& operator=(const FbxMemoryPool&) = delete;
    ~FbxMemoryPool() { Reset(); }

    // The block released last, or a new one; null when a fixed pool is used up.
    void* Allocate();
    void Release(void* block);
    // Takes a block off the free list without counting it; null when the list is empty.
    void* Pop();
    // Frees every block on the free list.
    void Reset();
    std::int64_t GetFreeCount() const { return mFreeCount; }

private:
    // Returns the new count.
    std::int64_t Add(std::int64_t& count, std::int64_t change);

    std::int64_t mCapacity;
    std::int64_t mFreeCount = 0;
    // Blocks made and not freed; only a fixed pool looks at it.
    std::int64_t mMadeCount = 0;
    FbxSyncStack mSyncStack;
    FbxSyncStack::Item* mFreeList = nullptr;
    std::size_t mBlockSize;
    bool mConcurrent;
};

}  // namespace fbxsdk
