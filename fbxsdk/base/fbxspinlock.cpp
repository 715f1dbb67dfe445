/*
 * A thread that finds the lock's word already set tries again after FbxSleep; the one that reads 0
 * while setting it owns it.
 */
#include "fbxsdk/base/fbxspinlock.h"

#include <unistd.h>

#include "fbxsdk/base/fbxatomop.h"

namespace fbxsdk {

void FbxSleep(int count) {
    usleep(useconds_t(count) * 100);
}

std::int64_t FbxGetHighResCounter() {
    return 0;
}
std::int64_t FbxGetHighResFrequency() {
    return 0;
}

void FbxSpinLock::Acquire() {
    while (FbxAtomOp::TestAndSet(&mSpinLock) != 0)
        FbxSleep(0);
}
void FbxSpinLock::Release() {
    FbxAtomOp::FetchAndSwap(&mSpinLock, 0);
}

}  // namespace fbxsdk
