/*
 * Key storage comes from WatchMalloc and goes back through WatchFree. Both compare the size with
 * the queue's block size: a match passes through the queue's reserve, other sizes go straight to
 * the allocator. The two paths share one byte count, in which blocks lying in reserve are
 * included. Attribute records bypass all this and are counted by number, not by bytes.
 * AllocateGlobals has to run before the KFCURVE_ functions here, which go straight to the queue.
 */
#include "fbxsdk/curves/kfcurveglobals.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <utility>

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {

KFCurveKeyAttrManager* KFCurve::smGlobalKeyAttrMemoryPool = nullptr;
KMemoryBlockQueue* KFCurve::smGlobalKeyBufferQueue = nullptr;
std::uint32_t KFCurve::smGlobalRecordingMemory = 0;

void KFCurve::AllocateGlobals() {
    if (!smGlobalKeyAttrMemoryPool) smGlobalKeyAttrMemoryPool = FbxNew<KFCurveKeyAttrManager>();
    // Must come before the queue is made: its constructor already allocates a reserve block and
    // adds it to this count.
    smGlobalRecordingMemory = 0;
    if (!smGlobalKeyBufferQueue) smGlobalKeyBufferQueue = FbxNew<KMemoryBlockQueue>(kBlockSize, 1);
}

void KFCurve::FreeGlobals() {
    FbxDelete(std::exchange(smGlobalKeyAttrMemoryPool, nullptr));
    // The pointer is null before the destructor runs, so from then on IsQueued sends every size to
    // the allocator.
    FbxDelete(std::exchange(smGlobalKeyBufferQueue, nullptr));
    smGlobalRecordingMemory = 0;
}

KFCurve* KFCurveCreate() {
    return FbxNew<KFCurve>();
}

KPriFCurveKeyAttr* KFCurveKeyAttrManager::Allocate() {
    void* block = FbxAllocateBlock(sizeof(KPriFCurveKeyAttr));
    ++mCount;
    return ::new (block) KPriFCurveKeyAttr();
}

// Takes only records from Allocate; the default one is a member of the manager, not a block of its
// own.
void KFCurveKeyAttrManager::Free(KPriFCurveKeyAttr* attr) {
    --mCount;
    FbxReleaseBlock(attr, sizeof(KPriFCurveKeyAttr));
}

KMemoryBlockQueue::KMemoryBlockQueue(int blockSize, int listThreshold)
    : mListThreshold(listThreshold), mBlockSize(blockSize) {
    ValidateListThreshold();
}

KMemoryBlockQueue::~KMemoryBlockQueue() {
    FreeAllMemoryList();
}

void* KMemoryBlockQueue::Get() {
    // Reads the head's link, so the reserve must not be empty.
    KMyBuffer* block = std::exchange(mFreeList, mFreeList->mNext);
    // The link was the only part not zero, so the block is now wholly zeroed again.
    block->mNext = nullptr;
    --mReserveCount;
    return block;
}

// The block must already be zeroed, because Get clears nothing but the link.
void KMemoryBlockQueue::Put(void* block) {
    mFreeList = ::new (block) KMyBuffer{mFreeList};
    ++mReserveCount;
}

void* KMemoryBlockQueue::NewBlock() {
    const auto size = static_cast<std::size_t>(mBlockSize);
    void* block = FbxAllocateBlock(size);
    KFCurve::smGlobalRecordingMemory += static_cast<std::uint32_t>(mBlockSize);
    return std::memset(block, 0, size);
}

void KMemoryBlockQueue::FreeBlock(void* block) {
    KFCurve::smGlobalRecordingMemory -= static_cast<std::uint32_t>(mBlockSize);
    FbxReleaseBlock(block, static_cast<std::size_t>(mBlockSize));
}

int KMemoryBlockQueue::ValidateListThreshold() {
    while (mReserveCount < mListThreshold)
        Put(NewBlock());
    return mReserveCount;
}

void KMemoryBlockQueue::SetListThreshold(int threshold) {
    mListThreshold = threshold;
    // At most one of the two steps has work: going from 3 to 1 frees two blocks here, going from 1
    // to 3 adds two below. The list test ends the loop for a negative threshold.
    while (mFreeList && mReserveCount > mListThreshold)
        FreeBlock(Get());
    ValidateListThreshold();
}

void* KMemoryBlockQueue::GetRecycleMemoryBlock() {
    return mFreeList ? Get() : NewBlock();
}

void KMemoryBlockQueue::RecycleMemoryBlock(void* block) {
    // With a threshold of 1 and an empty reserve, the first block given back is kept and the
    // second is freed.
    if (mReserveCount >= mListThreshold) {
        FreeBlock(block);
        return;
    }
    std::memset(block, 0, static_cast<std::size_t>(mBlockSize));
    Put(block);
}

// The threshold stays, so blocks given back later fill the reserve again.
void KMemoryBlockQueue::FreeAllMemoryList() {
    while (mFreeList)
        FreeBlock(Get());
}

void KFCURVE_SetFCurveRecordMemoryBlockCount(int count) {
    KFCurve::smGlobalKeyBufferQueue->SetListThreshold(count);
}
int KFCURVE_GetFCurveMemoryBlockSize() {
    return KFCurve::smGlobalKeyBufferQueue->GetBlockSize();
}
void KFCURVE_ClearMemoryBlockQueue() {
    KFCurve::smGlobalKeyBufferQueue->FreeAllMemoryList();
}
std::uint32_t GetRecordingMemory() {
    return KFCurve::smGlobalRecordingMemory;
}

// Without the queue (a curve that outlives the last manager) every block goes to the allocator.
static bool IsQueued(unsigned int size) {
    const KMemoryBlockQueue* queue = KFCurve::smGlobalKeyBufferQueue;
    return queue && size == static_cast<unsigned int>(queue->GetBlockSize());
}

void* WatchMalloc(unsigned int size) {
    if (IsQueued(size)) return KFCurve::smGlobalKeyBufferQueue->GetRecycleMemoryBlock();
    void* block = FbxAllocateBlock(size);
    KFCurve::smGlobalRecordingMemory += size;
    return std::memset(block, 0, size);
}

// The size must be the one passed to WatchMalloc: it selects the path and is what leaves the
// count.
void WatchFree(void* block, unsigned int size) {
    if (IsQueued(size)) {
        KFCurve::smGlobalKeyBufferQueue->RecycleMemoryBlock(block);
        return;
    }
    if (!block) return;
    KFCurve::smGlobalRecordingMemory -= size;
    FbxReleaseBlock(block, size);
}

void SetFlag(int& flags, int bits, bool on) {
    flags = on ? flags | bits : flags & ~bits;
}
bool GetFlag(int flags, int bits) {
    // A partial match fails: flags 0x2000 tested for 0x6000 give false.
    return (flags & bits) == bits;
}

void TangentWeightAndAdjustTangent(EKFCurveDataIndex index, float weight, float* data) {
    if (index != eKFCurveRightWeight && index != eKFCurveNextLeftWeight) return;
    const float limited = std::isnan(weight) ? 1.0f / kKeyWeightUnit : std::min(weight, 0.99f);
    const float units = limited * kKeyWeightUnit;
    // Truncates to whole units but never to 0; the cap of 0.99 gives 9899, which fits 16 bits.
    const std::int16_t stored = units < 1.0f ? std::int16_t{1} : static_cast<std::int16_t>(units);
    // Below about 100 units truncation costs too much precision, so the slope is scaled to keep
    // slope times weight. Weight 0.00015 is 1.49985 units, stored as 1; a slope of 2 becomes
    // 2.9997, and both products are 0.0003.
    if (limited < 0.010001f) {
        float& slope = data[index - eKFCurveRightWeight];
        slope = static_cast<float>(double{limited} * slope * 9999.0 / stored);
    }
    // Copies two bytes into one half of data word 2, leaving the other side's weight as it was.
    std::memcpy(reinterpret_cast<char*>(data + 2) + (index - eKFCurveRightWeight) * sizeof stored, &stored,
                sizeof stored);
}

}  // namespace fbxsdk
