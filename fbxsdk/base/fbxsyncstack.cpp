/*
 * Links the blocks through their own first bytes, so no memory is allocated; one lock guards the
 * head.
 */
#include "fbxsdk/base/fbxsyncstack.h"

#include <mutex>

namespace fbxsdk {

void FbxSyncStack::Push(Item* item) {
    const std::lock_guard guard(mLock);
    item->mNext = mHead;
    mHead = item;
}

FbxSyncStack::Item* FbxSyncStack::Pop() {
    const std::lock_guard guard(mLock);
    Item* item = mHead;
    if (item) mHead = item->mNext;
    return item;
}

}  // namespace fbxsdk
