// The process-wide storage behind all keyed curves: the pool of key attribute records, the queue of key
// blocks kept in reserve, and the count of key storage in use. KFCurve::AllocateGlobals makes them with the
// first manager and FreeGlobals frees them with the last. Nothing locks them: one thread at a time works with
// curves.
#pragma once

#include <cstdint>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/curves/kfcurve.h"

namespace fbxsdk {

// Hands out key attribute records, and owns the default one that any key of any curve may refer to.
class KFCurveKeyAttrManager {
public:
    KFCurveKeyAttrManager() = default;
    KFCurveKeyAttrManager(const KFCurveKeyAttrManager&) = delete;
    KFCurveKeyAttrManager& operator=(const KFCurveKeyAttrManager&) = delete;

    KPriFCurveKeyAttr* Allocate();  // zeroed, reference count 0
    void Free(KPriFCurveKeyAttr* attr);
    KPriFCurveKeyAttr* GetDefault() { return &mDefault; }
    int GetCount() const { return mCount; }  // records handed out and not given back

private:
    KPriFCurveKeyAttr mDefault{KFCurveKeyContent::Default(), 1};
    int mCount = 0;
};

// A block in reserve, in whose first bytes it lies.
struct KMyBuffer {
    KMyBuffer* mNext;
};

// Serves zeroed blocks of one size and keeps a few in reserve. Taking a block back allocates nothing.
class KMemoryBlockQueue {
public:
    KMemoryBlockQueue(int blockSize, int listThreshold);  // the size has room for a pointer
    ~KMemoryBlockQueue();
    KMemoryBlockQueue(const KMemoryBlockQueue&) = delete;
    KMemoryBlockQueue& operator=(const KMemoryBlockQueue&) = delete;

    int GetBlockSize() const { return mBlockSize; }
    void SetListThreshold(int threshold);  // how many blocks are kept in reserve
    int ValidateListThreshold();           // fills the reserve; returns its size
    void* GetRecycleMemoryBlock();
    void RecycleMemoryBlock(void* block);  // never null
    void FreeAllMemoryList();              // frees the reserve; blocks in use stay

private:
    void* Get();  // out of the reserve, which isn't empty
    void Put(void* block);
    void* NewBlock();
    void FreeBlock(void* block);

    KMyBuffer* mFreeList = nullptr;  // zeroed but for the links
    int mListThreshold;
    int mBlockSize;
    int mReserveCount = 0;
};

void KFCURVE_SetFCurveRecordMemoryBlockCount(int count);
int KFCURVE_GetFCurveMemoryBlockSize();
void KFCURVE_ClearMemoryBlockQueue();
// Bytes of key storage allocated and not yet freed.
std::uint32_t GetRecordingMemory();
// Zeroed storage: from the queue when the size is its block size, else from the allocator.
void* WatchMalloc(unsigned int size);
void WatchFree(void* block, unsigned int size);

void SetFlag(int& flags, int bits, bool on);
bool GetFlag(int flags, int bits);  // true when all the bits are set

// Stores a weight (data index 2 or 3) into the four data words of a key. A weight too small to be stored well
// is made up for in the slope of its side.
void TangentWeightAndAdjustTangent(EKFCurveDataIndex index, float weight, float* data);

}  // namespace fbxsdk
