/*
 * Keeps equal-sized elements in one growable heap block and uses lock counters to turn overlapping
 * accesses into a failure status. The storage class works on bytes and blocks and relies on its
 * caller for valid indices; the array class checks type, index and locks, then calls down to it. A
 * typical operation calls Ready, whose hook may change the count, then tests its arguments, then
 * reads after MayRead or changes elements inside Write. GetLocked hands out the elements
 * themselves or a converted copy, and a buffer taken with a lock blocks Write until Release.
 */
#include "fbxsdk/geometry/fbxlayerelementarray.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <new>
#include <utility>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/objects/fbxtypecopy.h"

namespace fbxsdk {

// ---- Storage

namespace {

// No value type is larger.
constexpr std::size_t kLargestElement = sizeof(FbxDouble4x4);

// Rounds up without adding to the count first, so a count near the int limit can't overflow: 9
// elements in blocks of 4 give 2 + 1 = 3. The minimum of 1 means that an array sized to 0 still
// has storage and a first address that isn't null.
int BlocksFor(int count, int blockSize) {
    return std::max(1, count / blockSize + (count % blockSize != 0));
}

}  // namespace

// Count and capacity lie in the freed block, so both read as 0 afterwards. The element size stays,
// and the array can be filled again.
template <int BlockSize>
void LayerArrayBase<BlockSize>::Clear() {
    FbxFree(mHeader);
    mHeader = nullptr;
}

// The storage is unchanged when this raises.
template <int BlockSize>
void LayerArrayBase<BlockSize>::Reallocate(int blocks) {
    const std::size_t size = FbxAllocSize(std::size_t(blocks) * BlockSize, mElementSize) + sizeof(Header);
    if (mHeader) {
        // Bytes gained by growing are undefined here. Fit clears those it exposes, and InsertAt
        // overwrites the one slot it adds.
        mHeader = static_cast<Header*>(FbxRealloc(mHeader, size));
    } else {
        // Fresh memory of the system is zero without being touched.
        mHeader = static_cast<Header*>(FbxCalloc(size, 1));
    }
    mHeader->mCapacity = blocks;
}

// Gives the array that count; elements from `kept` on are zero.
template <int BlockSize>
void LayerArrayBase<BlockSize>::Fit(int kept, int count, int blocks) {
    // Must be noted before Reallocate, which leaves a header in any case. Fresh storage is zero
    // already; in older storage the slots can hold former elements even if no block is added.
    // Going from 4 elements to 2 and back to 4 clears slots 2 and 3.
    const bool isNew = !mHeader;
    if (blocks != GetCapacity()) Reallocate(blocks);
    if (!isNew && count > kept) std::memset(At(kept), 0, std::size_t(count - kept) * mElementSize);
    mHeader->mCount = count;
}

template <int BlockSize>
void LayerArrayBase<BlockSize>::SetCount(int count) {
    if (count > GetCount()) {
        const int capacity = GetCapacity();
        // With 16 elements in 4 full blocks, a count of 17 needs 5 blocks, but half the capacity
        // on top makes it 6, room for 24. With a capacity of 0 or 1 the half is 0 and the count
        // alone decides.
        int blocks = std::max(capacity, BlocksFor(count, BlockSize));
        // Meshes are built polygon by polygon: whoever grows in small steps gets some room at each.
        if (blocks > capacity) blocks = std::max(blocks, capacity + capacity / 2);
        Fit(GetCount(), count, blocks);
    } else if (mHeader) {
        mHeader->mCount = count;
    }
}

template <int BlockSize>
void LayerArrayBase<BlockSize>::Resize(int count) {
    // When the count falls, kept equals count, so Fit clears nothing and just cuts off the surplus
    // blocks.
    Fit(std::min(GetCount(), count), count, BlocksFor(count, BlockSize));
}

// Old bytes stay where the number of blocks already fits and are lost where it doesn't, so the new
// values must not come from this array's own storage.
template <int BlockSize>
void LayerArrayBase<BlockSize>::Allocate(int count) {
    const int blocks = BlocksFor(count, BlockSize);
    if (blocks != GetCapacity()) {
        // The old elements needn't be moved.
        Clear();
        // Clear has already set the header to null, so if this raises, the array is left empty and
        // doesn't point at freed memory. Unlike with Reallocate, the old elements are gone by
        // then.
        const std::size_t size = FbxAllocSize(std::size_t(blocks) * BlockSize, mElementSize) + sizeof(Header);
        mHeader = static_cast<Header*>(FbxMalloc(size));
        mHeader->mCapacity = blocks;
    }
    mHeader->mCount = count;
}

template <int BlockSize>
bool LayerArrayBase<BlockSize>::Share(std::span<const std::byte> values, FbxSharedPages& pages) {
    const int count = int(values.size() / mElementSize);
    const int blocks = BlocksFor(count, BlockSize);
    const std::size_t size = FbxAllocSize(std::size_t(blocks) * BlockSize, mElementSize) + sizeof(Header);
    // The old storage is freed only after the copy exists, so a refusal changes nothing and the
    // values may even lie in this array. The block comes with room for the header in front, and it
    // must be one that FbxFree and FbxRealloc accept, since Clear and Reallocate treat it like any
    // other.
    void* block = pages.Copy(values, sizeof(Header), size);
    if (!block) return false;
    Clear();
    mHeader = static_cast<Header*>(block);
    *mHeader = {count, blocks};
    return true;
}

template <int BlockSize>
void LayerArrayBase<BlockSize>::InsertAt(int index, const void* element) {
    // The element may lie among those that are about to move.
    std::byte copy[kLargestElement];
    std::memcpy(copy, element, mElementSize);
    const int count = GetCount();
    if (count == std::numeric_limits<int>::max()) throw std::bad_alloc();
    // Dividing the count avoids overflow in capacity times block size. With 2 blocks, a count of 7
    // gives 1 and still fits, while 8 gives 2 and doubles the storage to 4 blocks. An array
    // without storage starts with one block.
    if (count / BlockSize >= GetCapacity()) Reallocate(std::max(1, GetCapacity() * 2));
    // For an index equal to the count this moves nothing, which makes the insertion an append.
    std::memmove(At(index + 1), At(index), std::size_t(count - index) * mElementSize);
    std::memcpy(At(index), copy, mElementSize);
    mHeader->mCount = count + 1;
}

// Needs an index below the count. Removing index 1 of 4 moves two elements down; the capacity
// stays, and the last slot keeps stale bytes until something overwrites or clears it.
template <int BlockSize>
void LayerArrayBase<BlockSize>::RemoveAt(int index) {
    std::memmove(At(index), At(index + 1), std::size_t(GetCount() - index - 1) * mElementSize);
    --mHeader->mCount;
}

// The member functions are defined in this source file, so other sources can link only against the
// block size instantiated here.
template class LayerArrayBase<LayerArrayBaseSize>;

// ---- Identity

FbxLayerElementArray::FbxLayerElementArray(EFbxType type)
    : mDataType(type), mImplementation(FbxNew<LayerElementArrayImp>(type)), mStride(FbxTypeSizeOf(type)) {}

// Converted copies that were never released belong to the array and end with it, so a caller's
// pointer from GetLocked must not outlive it.
FbxLayerElementArray::~FbxLayerElementArray() {
    FbxDelete(mImplementation);
    for (const Converted& copy : mConverted) {
        FbxFree(copy.mData);
    }
}

// Pointers into the former storage end here. The argument must have been a LayerElementArrayImp
// pointer before it became void, because the cast back adjusts nothing for a derived class.
void FbxLayerElementArray::SetImplementation(void* implementation) {
    FbxDelete(mImplementation);
    mImplementation = static_cast<LayerElementArrayImp*>(implementation);
}

bool FbxLayerElementArray::IsInUse() const {
    return mDirectAccess || IsLocked();
}

bool FbxLayerElementArray::IsEqual(const FbxLayerElementArray& other) const {
    const auto* a = mImplementation;
    const auto* b = other.mImplementation;
    // Two arrays without an implementation are equal; one with and one without are not.
    if (!a || !b) return a == b;
    // An array without storage differs from an empty one that has a block, so Clear and
    // SetCount(0) can leave unequal arrays. No hook runs here: the elements are compared as they
    // are stored.
    if (a->HasStorage() != b->HasStorage() || a->GetCount() != b->GetCount() ||
        a->GetElementSize() != b->GetElementSize())
        return false;
    // Compares bytes, not values: 0.0 and -0.0 count as different.
    return a->GetCount() == 0 ||
           std::memcmp(a->At(0), b->At(0), std::size_t(a->GetCount()) * a->GetElementSize()) == 0;
}

// ---- How operations take their locks

// Leaves the status; always false.
bool FbxLayerElementArray::Fail(EStatus status) const {
    mStatus = status;
    return false;
}

// An undefined type passes unchecked, and the caller then answers for a buffer of the element
// size. A match leaves the status alone.
bool FbxLayerElementArray::TypeMatches(EFbxType type) const {
    return type == eFbxUndefined || type == mDataType || Fail(eWrongType);
}

// Brings the storage up to date, which can change the number of elements: it comes before every look at that
// number. An open access keeps the elements as they are. False without an implementation.
bool FbxLayerElementArray::Ready() const {
    if (!mImplementation) return Fail(eBadArgument);
    if (!IsLocked()) mImplementation->LockPostProcess();
    return true;
}

// A write lock shuts out reads by its own holder too; under it, elements are reached through
// GetReferenceTo. Read locks don't matter here.
bool FbxLayerElementArray::MayRead() const {
    if (mWriteLocked) return Fail(eReadRefused);
    if (mLockMode & eWriteLock) return Fail(eBufferOut);
    mStatus = eSuccess;
    return true;
}

// Works under a write lock, which ends with the work.
template <class Work>
bool FbxLayerElementArray::Write(Work&& work) {
    // Leaves the status as it is, so callers set eWriteRefused beforehand and that value survives
    // this refusal. A write lock already held by the caller doesn't refuse the work, but it is
    // over afterwards.
    if (mReadLocks > 0) return false;
    if (mLockMode != 0) return Fail(eBufferOut);
    mWriteLocked = true;
    mStatus = eSuccess;
    // Ends the lock even when the work raises for lack of memory; the hook below is skipped then.
    FbxScopeGuard unlock([this] { mWriteLocked = false; });
    work(*mImplementation);
    mImplementation->UnlockPostProcess();
    return true;
}

// ---- Locks

int FbxLayerElementArray::ReadLock() const {
    // The counter refuses to go past the int limit, as 0 would then no longer be the only sign of
    // refusal.
    if (mWriteLocked || mReadLocks == std::numeric_limits<int>::max()) return 0;
    if (mLockMode & eWriteLock) return Fail(eBufferOut);
    if (!Ready()) return 0;
    return ++mReadLocks;
}

int FbxLayerElementArray::ReadUnlock() const {
    if (mWriteLocked) return -1;
    if (mLockMode & eWriteLock) {
        mStatus = eBufferOut;
        return -1;
    }
    return mReadLocks < 1 ? -1 : --mReadLocks;
}

// The write lock is a flag, not a counter: taking it twice succeeds, and a single unlock ends it.
bool FbxLayerElementArray::ReadWriteLock() const {
    if (mReadLocks > 0) return false;
    if (mLockMode != 0) return Fail(eBufferOut);
    if (!Ready()) return false;
    return mWriteLocked = true;
}

bool FbxLayerElementArray::WriteLock() const {
    if (!ReadWriteLock()) return false;
    // Read before Clear, which loses it. Resize then starts from fresh zeroed storage, which is
    // how all elements become zero.
    const int count = mImplementation->GetCount();
    if (!mImplementation->HasStorage()) return true;
    mImplementation->Clear();
    // Without memory there is no lock either.
    mWriteLocked = false;
    mImplementation->Resize(count);
    return mWriteLocked = true;
}

void FbxLayerElementArray::ReadWriteUnlock() const {
    // While a buffer of GetLocked is out, only Release may end the lock. It sets mLockMode to 0
    // before it calls this.
    if (mLockMode != 0) {
        mStatus = eBufferOut;
    } else if (mImplementation) {
        mImplementation->UnlockPostProcess();
        mWriteLocked = false;
    }
}

void FbxLayerElementArray::WriteUnlock() const {
    ReadWriteUnlock();
}

// ---- The whole contents

int FbxLayerElementArray::GetCount() const {
    // Without an implementation the count is 0; -1 is kept for refused reads.
    if (!Ready()) return 0;
    return MayRead() ? mImplementation->GetCount() : -1;
}

void FbxLayerElementArray::Clear() {
    if (!Ready()) return;
    // Stands only if read locks make Write refuse. Otherwise Write replaces it with eSuccess or
    // eBufferOut. The other writing operations use the same pattern.
    mStatus = eWriteRefused;
    Write([](LayerElementArrayImp& elements) { elements.Clear(); });
}

void FbxLayerElementArray::SetCount(int count) {
    if (!Ready()) return;
    mStatus = eWriteRefused;
    Write([&](LayerElementArrayImp& elements) { elements.SetCount(std::max(count, 0)); });
}

bool FbxLayerElementArray::Resize(int count) {
    if (!Ready()) return false;
    mStatus = eWriteRefused;
    return Write([&](LayerElementArrayImp& elements) { elements.Resize(std::max(count, 0)); });
}

void FbxLayerElementArray::AddMultiple(int count) {
    if (count <= 0 || !Ready()) return;
    // Compares by subtraction because the sum itself could overflow: with 2147483000 elements
    // there is room for 647 more, so adding 1000 raises.
    if (count > std::numeric_limits<int>::max() - mImplementation->GetCount()) throw std::bad_alloc();
    SetCount(mImplementation->GetCount() + count);
}

void* FbxLayerElementArray::GetDataPtr() {
    if (!Ready()) return nullptr;
    // Nothing resets this flag, since the array can't tell when the caller is done with the
    // pointer.
    mDirectAccess = true;
    return mImplementation->At(0);
}

const void* FbxLayerElementArray::Stored() const {
    return Ready() ? mImplementation->At(0) : nullptr;
}

int FbxLayerElementArray::StoredCount() const {
    return Ready() ? mImplementation->GetCount() : 0;
}

void* FbxLayerElementArray::AllocateElements(int count) {
    if (!Ready() || count < 0) return nullptr;
    mStatus = eWriteRefused;
    const bool done = Write([&](LayerElementArrayImp& elements) {
        // Somebody may follow a pointer before the caller has stored it.
        mDataType == eFbxReference ? elements.Resize(count) : elements.Allocate(count);
    });
    // Even a count of 0 leaves one block, so null here means refusal and not an empty array.
    return done ? mImplementation->At(0) : nullptr;
}

void* FbxLayerElementArray::ShareElements(std::span<const std::byte> values, FbxSharedPages& pages) {
    if (!Ready()) return nullptr;
    bool done = false;
    // Write returns true once the work has run, even if Share got no memory, so the result of
    // Share is carried out separately. On null, Take falls back to Allocate.
    Write([&](LayerElementArrayImp& elements) { done = elements.Share(values, pages); });
    return done ? mImplementation->At(0) : nullptr;
}

void FbxLayerElementArray::Assign(const FbxLayerElementArray& other) {
    // Comes first because it runs the other array's hook, which can change both its storage and
    // the count read below.
    const void* from = other.Stored();
    if (this == &other || !Ready() || !other.mImplementation) return;
    // Only sizes are compared, so elements of another type with the same size are taken over byte
    // for byte.
    if (mImplementation->GetElementSize() != other.mImplementation->GetElementSize()) return;
    const int count = other.mImplementation->GetCount();
    Write([&](LayerElementArrayImp& elements) {
        // The source may have no storage to copy from; this keeps the target's own block.
        if (count == 0) return elements.SetCount(0);
        elements.Allocate(count);
        std::memcpy(elements.At(0), from, std::size_t(count) * elements.GetElementSize());
    });
    mStatus = eSuccess;
}

// ---- Buffers for the whole contents

void* FbxLayerElementArray::GetLocked(ELockMode mode, EFbxType type) {
    // Read accesses can nest, so a failed one must put back the mode of the access that is still
    // open.
    const int formerMode = mLockMode;
    const bool reads = mode == eReadLock;
    const bool writes = (mode & eWriteLock) != 0;
    if (reads) {
        if (mWriteLocked) return Fail(eLockRefused), nullptr;
        if (ReadLock() == 0) return nullptr;
    } else if (mode == eReadWriteLock) {
        if (!ReadWriteLock()) return nullptr;
    } else if (writes) {
        if (mReadLocks > 0) return Fail(eLockRefused), nullptr;
        if (!WriteLock()) return nullptr;
    } else if (!Ready()) {
        return nullptr;
    }
    if (mode != 0) mLockMode = mode;

    void* data = nullptr;
    if (type == mDataType || (type == eFbxUndefined && mDataType == eFbxReference)) {
        data = mImplementation->At(0);
    } else {
        // Sets the stride to the size of the requested type, so that GetStride fits the buffer
        // handed out; Release sets it back.
        ConvertDataType(type, &data, &mStride);
    }
    if (data) return data;
    // Goes before the unlock, which refuses as long as a mode is set. Missing storage and a failed
    // conversion both end here and give back the lock taken above.
    mLockMode = formerMode;
    if (reads) --mReadLocks;
    if (writes) ReadWriteUnlock();
    return nullptr;
}

bool FbxLayerElementArray::ConvertDataType(EFbxType type, void** data, std::size_t* elementSize) {
    if (!data || !elementSize || !mImplementation) return Fail(eBadArgument);
    *data = nullptr;
    const std::size_t size = FbxTypeSizeOf(type);
    const int count = mImplementation->GetCount();
    *elementSize = size;
    if (size == 0 || !mImplementation->HasStorage()) return false;

    // At least one byte is requested, so the copy of an empty array is a real pointer that
    // GetLocked doesn't take for a failure and Release can find.
    Converted copy{FbxMalloc(std::max<std::size_t>(1, FbxAllocSize(std::size_t(count), size))), type, count};
    FbxScopeGuard release([&] { FbxFree(copy.mData); });
    for (int i = 0; i < count; ++i) {
        std::byte* to = static_cast<std::byte*>(copy.mData) + std::size_t(i) * size;
        if (!FbxTypeCopy(to, type, mImplementation->At(i), mDataType)) return false;
    }
    // Recorded before it is handed out: if this raises, the guard still frees the copy. The
    // exchange below then takes the pointer away from the guard.
    mConverted.push_back(copy);
    *data = std::exchange(copy.mData, nullptr);
    return true;
}

// What stays of the elements after a failure is zero.
void FbxLayerElementArray::ConvertBack(const Converted& copy) {
    const int count = std::min(mImplementation->GetCount(), copy.mCount);
    const std::size_t size = FbxTypeSizeOf(copy.mType);
    bool converted = true;
    // Works only after Release has dropped the mode and the lock, or Write would refuse. The hook
    // at the end of Write is the one that sees the converted values.
    Write([&](LayerElementArrayImp& elements) {
        elements.Clear();
        elements.Resize(count);
        for (int i = 0; i < count && converted; ++i) {
            const std::byte* from = static_cast<const std::byte*>(copy.mData) + std::size_t(i) * size;
            converted = FbxTypeCopy(elements.At(i), mDataType, from, copy.mType);
        }
    });
    // Set after Write, which has put eSuccess there.
    if (!converted) mStatus = eNotConverted;
}

void FbxLayerElementArray::Release(void** data, EFbxType) {
    if (!mImplementation) return;
    // Kept in a local because the member is cleared below, while the read bit and the conversion
    // back still depend on it.
    const int mode = mLockMode;
    if (mode & eWriteLock) {
        mLockMode = 0;
        ReadWriteUnlock();
    }
    if (mode & eReadLock) {
        // eReadWriteLock contains the read bit but took no read lock, and ReadUnlock may have
        // taken one away already, hence the check. With two read accesses open, the first Release
        // leaves one lock and the mode in place.
        if (mReadLocks > 0) --mReadLocks;
        if (mReadLocks == 0) mLockMode &= ~eReadLock;
    }
    // The access has ended by now, even if the caller passes no pointer.
    if (!data || !*data) return;

    const auto copy = std::find_if(mConverted.begin(), mConverted.end(),
                                   [&](const Converted& candidate) { return candidate.mData == *data; });
    if (copy != mConverted.end()) {
        // Copied because erasing invalidates the iterator. The guard frees the buffer even if
        // converting back raises.
        const Converted released = *copy;
        mConverted.erase(copy);
        FbxScopeGuard release([&] { FbxFree(released.mData); });
        *data = nullptr;
        mStride = FbxTypeSizeOf(mDataType);
        if (mode & eWriteLock) ConvertBack(released);
    } else if (*data == mImplementation->At(0)) {
        *data = nullptr;
        mStride = FbxTypeSizeOf(mDataType);
    } else {
        mStatus = eUnknownBuffer;
    }
}

// ---- Single elements

int FbxLayerElementArray::Add(const void* item, EFbxType type) {
    return Ready() ? InsertAt(mImplementation->GetCount(), item, type) : -1;
}

int FbxLayerElementArray::InsertAt(int index, const void* item, EFbxType type) {
    if (!TypeMatches(type) || !Ready()) return -1;
    // The count itself is a valid index here, unlike in Reaches, and means appending.
    if (!item || index < 0 || index > mImplementation->GetCount()) return Fail(eBadArgument), -1;
    mStatus = eWriteRefused;
    return Write([&](LayerElementArrayImp& elements) { elements.InsertAt(index, item); }) ? index : -1;
}

// Whether an operation may go on with an element and the caller's buffer.
bool FbxLayerElementArray::Reaches(int index, const void* buffer, EFbxType type) const {
    if (!TypeMatches(type) || !Ready()) return false;
    return (buffer && index >= 0 && index < mImplementation->GetCount()) || Fail(eBadArgument);
}

void FbxLayerElementArray::SetAt(int index, const void* item, EFbxType type) {
    if (!Reaches(index, item, type)) return;
    mStatus = eWriteRefused;
    Write([&](LayerElementArrayImp& elements) {
        // The item may be the very element it replaces or overlap it, which memcpy wouldn't allow.
        std::memmove(elements.At(index), item, elements.GetElementSize());
    });
}

void FbxLayerElementArray::SetLast(const void* item, EFbxType type) {
    // In an empty array the index becomes -1, which Reaches turns into eBadArgument.
    if (Ready()) SetAt(mImplementation->GetCount() - 1, item, type);
}

void FbxLayerElementArray::RemoveAt(int index, void** item, EFbxType type) {
    if (!Reaches(index, item ? *item : nullptr, type)) return;
    mStatus = eWriteRefused;
    Write([&](LayerElementArrayImp& elements) {
        // The value must be copied out first, as the removal moves the next elements over it.
        std::memcpy(*item, elements.At(index), elements.GetElementSize());
        elements.RemoveAt(index);
    });
}

void FbxLayerElementArray::RemoveLast(void** item, EFbxType type) {
    if (Ready()) RemoveAt(mImplementation->GetCount() - 1, item, type);
}

bool FbxLayerElementArray::RemoveIt(void** item, EFbxType type) {
    if (!TypeMatches(type) || !Ready()) return false;
    if (!item || !*item) return Fail(eBadArgument);
    mStatus = eWriteRefused;
    // Removes the first match only. Without one, the status stays eWriteRefused, just as when the
    // write is refused.
    const int index = Search(0, mImplementation->GetCount(), 1, *item);
    return index >= 0 && Write([&](LayerElementArrayImp& elements) { elements.RemoveAt(index); });
}

bool FbxLayerElementArray::GetAt(int index, void** item, EFbxType) const {
    if (!Ready()) return false;
    if (!item || !*item) return Fail(eBadArgument);
    const std::size_t size = mImplementation->GetElementSize();
    if (index < 0 || index >= mImplementation->GetCount()) {
        // Happens before the lock is looked at, so a bad index clears the buffer even under a
        // write lock. A refused read leaves the buffer untouched.
        std::memset(*item, 0, size);
        return Fail(eBadArgument);
    }
    if (!MayRead()) return false;
    std::memcpy(*item, mImplementation->At(index), size);
    return true;
}

bool FbxLayerElementArray::GetFirst(void** item, EFbxType type) const {
    return GetAt(0, item, type);
}

bool FbxLayerElementArray::GetLast(void** item, EFbxType type) const {
    return Ready() && GetAt(mImplementation->GetCount() - 1, item, type);
}

// The first element of these bytes from `from` on, up to `end`, which isn't looked at.
int FbxLayerElementArray::Search(int from, int end, int step, const void* item) const {
    const std::size_t size = mImplementation->GetElementSize();
    // The loop stops only on exactly meeting the end, so the step must lead there. FindBefore from
    // 3 looks at 2, 1, 0 and stops at -1; from 0 it starts at the end and looks at nothing.
    for (int i = from; i != end; i += step) {
        if (std::memcmp(mImplementation->At(i), item, size) == 0) return i;
    }
    return -1;
}

int FbxLayerElementArray::Find(const void* item, EFbxType type) const {
    // Starting after -1 makes the search begin at element 0, and is valid for an empty array too.
    return FindAfter(-1, item, type);
}

int FbxLayerElementArray::FindAfter(int start, const void* item, EFbxType) const {
    if (!Ready()) return -1;
    const int count = mImplementation->GetCount();
    if (!item || start < -1 || start >= count) return Fail(eBadArgument), -1;
    if (!MayRead()) return -1;
    const int index = Search(start + 1, count, 1, item);
    if (index < 0) mStatus = eReadRefused;
    return index;
}

int FbxLayerElementArray::FindBefore(int start, const void* item, EFbxType) const {
    if (!Ready()) return -1;
    if (!item || start < 0 || start >= mImplementation->GetCount()) return Fail(eBadArgument), -1;
    if (!MayRead()) return -1;
    const int index = Search(start - 1, -1, -1, item);
    if (index < 0) mStatus = eReadRefused;
    return index;
}

void* FbxLayerElementArray::GetReference(int index, EFbxType type) {
    // There is no caller's buffer, so the array itself stands in as a pointer that isn't null.
    if (!Reaches(index, this, type)) return nullptr;
    // The empty write checks the locks and runs the hook, which can change the count, so the index
    // is tested again. No lock is held once the pointer is returned.
    return Write([](LayerElementArrayImp&) {}) && index < mImplementation->GetCount()
               ? mImplementation->At(index)
               : nullptr;
}

bool FbxLayerElementArray::GetReferenceTo(int index, void** item, EFbxType type) {
    if (!item || !mImplementation) return Fail(eBadArgument);
    *item = nullptr;
    if (!TypeMatches(type)) return false;
    // Doesn't call Ready: the hook wouldn't run under the required lock anyway. A missing lock and
    // a bad index give the same status.
    if (!mWriteLocked || index < 0 || index >= mImplementation->GetCount()) return Fail(eWriteRefused);
    *item = mImplementation->At(index);
    mStatus = eSuccess;
    return true;
}

}  // namespace fbxsdk
