#include "fbxsdk/base/fbxmemorypool.h"

#include <algorithm>
#include <limits>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxatomop.h"

namespace fbxsdk {

FbxMemoryPool::FbxMemoryPool(std::size_t blockSize, std::int64_t blockCount, bool resizable, bool concurrent)
    : mCapacity(resizable ? std::numeric_limits<std::int64_t>::max() : blockCount),
      // A free block holds the address of the next one.
      mBlockSize(std::max(blockSize, sizeof(FbxSyncStack::Item))),
      mConcurrent(concurrent) {
    if (blockSize == 0) return;
    for (std::int64_t i = 0; i < blockCount; ++i) {
        Release(FbxMalloc(mBlockSize));
        Add(mMadeCount, 1);
    }
}

void* FbxMemoryPool::Allocate() {
    if (void* block = Pop()) {
        Add(mFreeCount, -1);
        return block;
    }
    if (Add(mMadeCount, 1) > mCapacity) {
        Add(mMadeCount, -1);
        return nullptr;
    }
    return FbxMalloc(mBlockSize);
}

void FbxMemoryPool::Release(void* block) {
    if (!block) return;
    auto* item = static_cast<FbxSyncStack::Item*>(block);
    if (mConcurrent) {
        mSyncStack.Push(item);
    } else {
        item->mNext = mFreeList;
        mFreeList = item;
    }
    Add(mFreeCount, 1);
}

void* FbxMemoryPool::Pop() {
    if (mConcurrent) return mSyncStack.Pop();
    FbxSyncStack::Item* item = mFreeList;
    if (item) mFreeList = item->mNext;
    return item;
}

void FbxMemoryPool::Reset() {
    while (void* block = Pop()) {
        Add(mFreeCount, -1);
        Add(mMadeCount, -1);
        FbxFree(block);
    }
}

std::int64_t FbxMemoryPool::Add(std::int64_t& count, std::int64_t change) {
    return mConcurrent ? FbxAtomOp::AddAndFetch(&count, change) : count += change;
}

}  // namespace fbxsdk
