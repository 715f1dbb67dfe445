// A stack of memory blocks that several threads may push to and pop from. It owns no block.
#pragma once

#include "fbxsdk/base/fbxspinlock.h"

namespace fbxsdk {

class FbxSyncStack {
public:
    // Any block of at least the size of a pointer can be pushed.
    struct Item {
        Item* mNext;
    };

    void Push(Item* item);
    // The item pushed last, or null.
    Item* Pop();

private:
    FbxSpinLock mLock;
    Item* mHead = nullptr;
};

}  // namespace fbxsdk
