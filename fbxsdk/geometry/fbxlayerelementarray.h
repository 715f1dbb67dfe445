// The growable arrays in which layer elements keep their values and their indices.
//
// An array holds elements of one value type, which is fixed when it is made; FbxLayerElementArrayTemplate<T>
// is its typed view. It owns its storage through an implementation, whose hooks run when a lock is taken and
// when a write lock ends: the material element's array shows the materials of a node that way.
//
// Locks are no thread locks: they are counters that make overlapping accesses fail with a status. Every
// operation takes the lock that it needs and gives it back. One thread at a time.
//
// Whoever handles all values at once takes Values() or Allocate(), which cost one check and no lock; the
// operations on single elements cost a lock each.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxheapcontainers.h"
#include "fbxsdk/base/fbxvector2.h"
#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxcolor.h"
#include "fbxsdk/objects/fbxtypeof.h"

namespace fbxsdk {

// The number of elements in a block, the unit in which storage grows.
inline constexpr int LayerArrayBaseSize = 4;

// Elements of one size, end to end in one heap block behind their count and capacity; null without storage.
template <int BlockSize>
class LayerArrayBase {
public:
    explicit LayerArrayBase(std::size_t elementSize)
        : mElementSize(static_cast<std::uint32_t>(elementSize)) {}
    LayerArrayBase(const LayerArrayBase&) = delete;
    LayerArrayBase& operator=(const LayerArrayBase&) = delete;
    ~LayerArrayBase() { Clear(); }

    bool HasStorage() const { return mHeader != nullptr; }
    std::size_t GetElementSize() const { return mElementSize; }
    int GetCount() const { return mHeader ? mHeader->mCount : 0; }
    // The element's bytes; not checked. Null for the first element without storage.
    std::byte* At(int index) const {
        return mHeader ? reinterpret_cast<std::byte*>(mHeader + 1) + std::size_t(index) * mElementSize
                       : nullptr;
    }

    void Clear();
    // Grows the storage when it has to, and never shrinks it; new elements are zero.
    void SetCount(int count);
    // Brings the storage to just the blocks that the elements need; new elements are zero.
    void Resize(int count);
    // The same, with undefined elements.
    void Allocate(int count);
    // Takes over the values, in memory that the array shares with others. False, with nothing changed, where
    // that can't be had.
    bool Share(std::span<const std::byte> values, FbxSharedPages& pages);
    void InsertAt(int index, const void* element);
    void RemoveAt(int index);

private:
    struct Header {
        std::int32_t mCount;
        std::int32_t mCapacity;  // in blocks
    };

    int GetCapacity() const { return mHeader ? mHeader->mCapacity : 0; }
    void Reallocate(int blocks);
    void Fit(int kept, int count, int blocks);

    Header* mHeader = nullptr;
    std::uint32_t mElementSize;
};

// The storage of a layer element array, and what happens around its locks.
class LayerElementArrayImp : public LayerArrayBase<LayerArrayBaseSize> {
public:
    explicit LayerElementArrayImp(EFbxType type) : LayerArrayBase(FbxTypeSizeOf(type)) {}
    virtual ~LayerElementArrayImp() = default;

    // Before the end of a write lock.
    virtual void UnlockPostProcess() {}
    // After a lock was granted, before it counts.
    virtual void LockPostProcess() {}
};

class FbxLayerElementArray {
public:
    // Bits of the access that GetLocked gives.
    enum ELockMode : int { eReadLock = 1, eWriteLock = 2, eReadWriteLock = 3 };
    // What the last operation left.
    enum EStatus : int {
        eSuccess = 0,
        eWrongType = 1,
        eNotConverted = 2,
        eBadArgument = 3,
        eLockRefused = 4,
        eWriteRefused = 5,
        eReadRefused = 6,  // also a search without a match
        eUnknownBuffer = 7,
        eBufferOut = 8  // a buffer of GetLocked wasn't released yet
    };

    explicit FbxLayerElementArray(EFbxType type);
    virtual ~FbxLayerElementArray();
    FbxLayerElementArray(const FbxLayerElementArray&) = delete;
    FbxLayerElementArray& operator=(const FbxLayerElementArray&) = delete;

    EFbxType GetDataType() const { return mDataType; }
    EStatus GetStatus() const { return mStatus; }
    // Takes over a LayerElementArrayImp that FbxNew made.
    void SetImplementation(void* implementation);
    bool IsInUse() const;
    // Equal counts, element sizes and bytes.
    bool IsEqual(const FbxLayerElementArray& other) const;
    // Whether an access is open: a lock, or a buffer of GetLocked.
    bool IsLocked() const { return mReadLocks > 0 || mWriteLocked || mLockMode != 0; }

    // ---- Locks
    // The number of read locks after the call; 0 when refused.
    int ReadLock() const;
    // The number of read locks that stay; -1 when there was none.
    int ReadUnlock() const;
    // Keeps the elements.
    bool ReadWriteLock() const;
    void ReadWriteUnlock() const;
    // Keeps the count; all elements become zero.
    bool WriteLock() const;
    void WriteUnlock() const;

    // ---- The whole contents
    // -1 while the array is write-locked.
    int GetCount() const;
    void Clear();
    // New elements are zero. SetCount keeps the storage when the count falls; Resize brings it to the size.
    void SetCount(int count);
    bool Resize(int count);
    void AddMultiple(int count);
    // The elements where they lie, for an access that lasts until Release; null when refused, or without
    // storage. For another type it is a converted copy, which Release converts back after a write access.
    virtual void* GetLocked(ELockMode mode, EFbxType type);
    // Ends the access and sets the caller's pointer to null.
    virtual void Release(void** data, EFbxType type);
    virtual std::size_t GetStride() const { return mStride; }
    // A copy of all elements in another type. It belongs to the array until Release.
    virtual bool ConvertDataType(EFbxType type, void** data, std::size_t* elementSize);
    // The elements without a lock; IsInUse stays true from here on.
    void* GetDataPtr();

    // ---- Single elements, copied byte for byte from and to the caller's buffer. Type 0 isn't checked.
    int Add(const void* item, EFbxType type);
    // The index, or -1.
    int InsertAt(int index, const void* item, EFbxType type);
    void SetAt(int index, const void* item, EFbxType type);
    void SetLast(const void* item, EFbxType type);
    void RemoveAt(int index, void** item, EFbxType type);
    void RemoveLast(void** item, EFbxType type);
    bool RemoveIt(void** item, EFbxType type);
    // An index beyond the elements fills the buffer with zero.
    bool GetAt(int index, void** item, EFbxType type) const;
    bool GetFirst(void** item, EFbxType type) const;
    bool GetLast(void** item, EFbxType type) const;
    // The first element of these bytes; after `start`; the last one before it. -1 without a match.
    int Find(const void* item, EFbxType type) const;
    int FindAfter(int start, const void* item, EFbxType type) const;
    int FindBefore(int start, const void* item, EFbxType type) const;
    // The element where it lies; null when refused. The second form needs a write lock held by the caller.
    void* GetReference(int index, EFbxType type);
    bool GetReferenceTo(int index, void** item, EFbxType type);

    // ---- For writers, copies and walks over everything: whatever locks somebody holds
    // The elements, up to date; null without storage.
    const void* Stored() const;
    int StoredCount() const;
    // Replaces the target's elements by copies of these; without any, and with a status, when they aren't of
    // type T.
    template <class T>
    void CopyTo(FbxArray<T>& target) const {
        target.Clear();
        if (mDataType != FbxTypeOf<T>()) {
            Fail(eWrongType);
        } else if (const T* elements = static_cast<const T*>(Stored())) {
            target.Resize(StoredCount());
            std::copy_n(elements, StoredCount(), target.GetArray());
        }
    }

protected:
    // Gives the array `count` elements with undefined bytes, in storage of just that size; null when refused.
    void* AllocateElements(int count);
    // Replaces all elements, in memory that the array shares with others; null where that can't be had.
    void* ShareElements(std::span<const std::byte> values, FbxSharedPages& pages);
    // Takes over all elements of an array with elements of the same size, under one write lock.
    void Assign(const FbxLayerElementArray& other);

    LayerElementArrayImp* GetImplementation() const { return mImplementation; }

private:
    // A copy of the elements in another type, which a caller holds.
    struct Converted {
        void* mData;
        EFbxType mType;
        int mCount;
    };

    bool Fail(EStatus status) const;
    bool TypeMatches(EFbxType type) const;
    bool Ready() const;
    bool MayRead() const;
    bool Reaches(int index, const void* buffer, EFbxType type) const;
    int Search(int from, int end, int step, const void* item) const;
    template <class Work>
    bool Write(Work&& work);
    void ConvertBack(const Converted& copy);

    EFbxType mDataType;
    mutable EStatus mStatus = eSuccess;
    mutable int mReadLocks = 0;
    mutable bool mWriteLocked = false;
    bool mDirectAccess = false;
    int mLockMode = 0;
    LayerElementArrayImp* mImplementation;
    std::size_t mStride;
    FbxHeapVector<Converted> mConverted;
};

template <class T>
class FbxLayerElementArrayTemplate : public FbxLayerElementArray {
public:
    explicit FbxLayerElementArrayTemplate(EFbxType type = FbxTypeOf<T>()) : FbxLayerElementArray(type) {}

    // The values where they lie, without a lock, until the array changes.
    std::span<const T> Values() const {
        const T* values = static_cast<const T*>(Stored());
        return {values, std::size_t(StoredCount())};
    }
    // Gives the array `count` undefined values in storage of just that size; the caller fills all of them.
    // Empty when the array refuses.
    std::span<T> Allocate(int count) {
        T* values = static_cast<T*>(AllocateElements(count));
        return {values, values ? std::size_t(count) : 0};
    }
    // Replaces all values, in storage of just that size. False when the array refuses.
    bool SetValues(std::span<const T> values) { return Take(values, nullptr).size() == values.size(); }

    // Replaces all values by these, and gives those of the array. What stays as it is may share its memory
    // with other arrays that got the same values with the same `pages`, which can be null.
    std::span<T> Take(std::span<const T> values, FbxSharedPages* pages) {
        if (void* shared = pages ? ShareElements(std::as_bytes(values), *pages) : nullptr)
            return {static_cast<T*>(shared), values.size()};
        const std::span<T> to = Allocate(int(values.size()));
        std::copy_n(values.begin(), to.size(), to.begin());
        return to;
    }

    int Add(const T& value) { return FbxLayerElementArray::Add(&value, GetDataType()); }
    int InsertAt(int index, const T& value) {
        return FbxLayerElementArray::InsertAt(index, &value, GetDataType());
    }
    void SetAt(int index, const T& value) { FbxLayerElementArray::SetAt(index, &value, GetDataType()); }
    void SetLast(const T& value) { FbxLayerElementArray::SetLast(&value, GetDataType()); }

    // The removed value, or the type's default.
    T RemoveAt(int index) {
        return Fetch([&](void** to) { FbxLayerElementArray::RemoveAt(index, to, GetDataType()); });
    }
    T RemoveLast() {
        return Fetch([&](void** to) { FbxLayerElementArray::RemoveLast(to, GetDataType()); });
    }
    bool RemoveIt(const T& value) {
        T copy = value;
        void* item = &copy;
        return FbxLayerElementArray::RemoveIt(&item, GetDataType());
    }

    // Zero beyond the end.
    T GetAt(int index) const {
        return Fetch([&](void** to) { FbxLayerElementArray::GetAt(index, to, GetDataType()); });
    }
    T GetFirst() const {
        return Fetch([&](void** to) { FbxLayerElementArray::GetFirst(to, GetDataType()); });
    }
    T GetLast() const {
        return Fetch([&](void** to) { FbxLayerElementArray::GetLast(to, GetDataType()); });
    }
    int Find(const T& value) const { return FbxLayerElementArray::Find(&value, GetDataType()); }
    int FindAfter(int start, const T& value) const {
        return FbxLayerElementArray::FindAfter(start, &value, GetDataType());
    }
    int FindBefore(int start, const T& value) const {
        return FbxLayerElementArray::FindBefore(start, &value, GetDataType());
    }

    // A write access. What is stored through the reference of a refused one is lost.
    T& operator[](int index) {
        void* element = GetReference(index, GetDataType());
        return element ? *static_cast<T*>(element) : mFallback = T();
    }

    T* GetLocked(ELockMode mode = eReadWriteLock) {
        return static_cast<T*>(FbxLayerElementArray::GetLocked(mode, GetDataType()));
    }
    void Release(T** data) { FbxLayerElementArray::Release(reinterpret_cast<void**>(data), GetDataType()); }
    using FbxLayerElementArray::GetLocked;
    using FbxLayerElementArray::Release;

    // Takes over the values; nothing happens while this array is read-locked.
    FbxLayerElementArrayTemplate& operator=(const FbxLayerElementArrayTemplate& other) {
        Assign(other);
        return *this;
    }

private:
    template <class Read>
    static T Fetch(Read read) {
        T value{};
        void* item = &value;
        read(&item);
        return value;
    }

    T mFallback{};
};

}  // namespace fbxsdk
