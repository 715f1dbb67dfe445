// A growable array of plain values. Elements are stored, moved and compared byte by byte: no constructor or
// destructor of T runs, and an array of pointers never frees what they point to. The array is one pointer to
// a heap block that begins with the count and the capacity, null while there is no storage. Bad indices raise
// std::runtime_error, exhausted memory std::bad_alloc. One thread at a time.
#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <new>
#include <span>
#include <stdexcept>
#include <type_traits>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxsharedpages.h"

namespace fbxsdk {

// Alignment is the offset of the first element from the start of the block.
template <typename T, int Alignment = 16>
class FbxArray {
public:
    using CompareFunc = int (*)(const void*, const void*);

    FbxArray() noexcept = default;
    explicit FbxArray(int capacity) {
        if (capacity > 0) Reserve(capacity);
    }
    FbxArray(const FbxArray& other) { *this = other; }
    FbxArray(FbxArray&& other) noexcept : mHeader(std::exchange(other.mHeader, nullptr)) {}
    ~FbxArray() {
        static_assert(std::is_trivially_copyable_v<T>, "FbxArray copies bytes");
        static_assert(Alignment >= int(sizeof(Header)) && Alignment % alignof(T) == 0);
        Clear();
    }

    FbxArray& operator=(const FbxArray& other) {
        if (this == &other) return *this;
        Resize(other.GetCount());
        if (mHeader) CopyBytes(Data(), other.Data(), GetCount());
        return *this;
    }
    FbxArray& operator=(FbxArray&& other) noexcept {
        std::swap(mHeader, other.mHeader);
        return *this;
    }

    int GetCount() const { return mHeader ? mHeader->mCount : 0; }
    int Size() const { return GetCount(); }
    int GetSize() const { return GetCount(); }
    int GetCapacity() const { return mHeader ? mHeader->mCapacity : 0; }
    int Capacity() const { return GetCapacity(); }

    // The first element, null without storage.
    T* GetArray() { return mHeader ? Data() : nullptr; }
    const T* GetArray() const { return mHeader ? Data() : nullptr; }
    explicit operator T*() { return GetArray(); }
    explicit operator const T*() const { return GetArray(); }
    T* begin() { return GetArray(); }
    T* end() { return GetArray() + GetCount(); }
    const T* begin() const { return GetArray(); }
    const T* end() const { return GetArray() + GetCount(); }

    // Inserts before index (beyond the end: appends) and returns the position; -1 for a negative index.
    // A full array doubles its capacity, or gains one slot when compact is set.
    int InsertAt(int index, const T& value, bool compact = false) {
        if (index < 0) return -1;
        // The value may lie among the elements that are about to move.
        const T copy = value;
        const int count = GetCount();
        if (count == GetCapacity()) Reallocate(GrownCapacity(compact));
        index = std::min(index, count);
        MoveBytes(Data() + index + 1, Data() + index, count - index);
        CopyBytes(Data() + index, &copy, 1);
        ++mHeader->mCount;
        return index;
    }
    // Appends and returns the position.
    int Add(const T& value) { return InsertAt(GetCount(), value); }
    int AddCompact(const T& value) { return InsertAt(GetCount(), value, true); }
    // The position of the first equal element, appended when there is none.
    int AddUnique(const T& value) {
        const int index = Find(value);
        return index < 0 ? Add(value) : index;
    }

    T& operator[](int index) { return Data()[Checked(index)]; }
    const T& operator[](int index) const { return Data()[Checked(index)]; }
    const T& GetAt(int index) const { return Data()[Checked(index)]; }
    const T& GetFirst() const { return Data()[NotEmpty() * 0]; }
    const T& GetLast() const { return Data()[NotEmpty() - 1]; }
    // Overwrites an element, or fills reserved memory and raises the count; ignored beyond the capacity.
    void SetAt(int index, const T& value) {
        if (index < 0 || index >= GetCapacity()) return;
        MoveBytes(Data() + index, &value, 1);
        mHeader->mCount = std::max(mHeader->mCount, index + 1);
    }
    void SetFirst(const T& value) { SetAt(NotEmpty() * 0, value); }
    void SetLast(const T& value) { SetAt(NotEmpty() - 1, value); }

    // The first position from start on that holds an equal value, else -1.
    int Find(const T& value, int start = 0) const {
        if (start < 0) return -1;
        for (int i = start, count = GetCount(); i < count; ++i) {
            if (IsEqual(Data()[i], value)) return i;
        }
        return -1;
    }
    // The last position up to start that holds an equal value, else -1.
    int FindReverse(const T& value, int start = std::numeric_limits<int>::max()) const {
        for (int i = std::min(start, GetCount() - 1); i >= 0; --i) {
            if (IsEqual(Data()[i], value)) return i;
        }
        return -1;
    }

    // Removal keeps the capacity.
    T RemoveAt(int index) {
        const T removed = Data()[Checked(index)];
        RemoveRange(index, 1);
        return removed;
    }
    T RemoveFirst() { return RemoveAt(NotEmpty() * 0); }
    T RemoveLast() { return RemoveAt(NotEmpty() - 1); }
    // Removes the first equal element; false when there is none.
    bool RemoveIt(const T& value) {
        const int index = Find(value);
        if (index < 0) return false;
        RemoveRange(index, 1);
        return true;
    }
    // Ignored unless the whole range lies inside the array.
    void RemoveRange(int index, int count) {
        const int size = GetCount();
        if (index < 0 || count < 1 || count > size || index > size - count) return;
        MoveBytes(Data() + index, Data() + index + count, size - index - count);
        mHeader->mCount -= count;
    }

    // Makes room for capacity elements; false below 1.
    bool Reserve(int capacity) {
        if (capacity < 1) return false;
        if (capacity > GetCapacity()) Reallocate(capacity);
        return true;
    }
    // Makes count and capacity equal to size; false when negative. New slots are zero, unless they lay in the
    // capacity already: these may show removed elements.
    bool Resize(int size) {
        if (size < 0) return false;
        if (size == 0) {
            Clear();
            return true;
        }
        if (size != GetCapacity()) Reallocate(size);
        mHeader->mCount = size;
        return true;
    }
    bool Grow(int count) {
        if (std::int64_t(GetCount()) + count > std::numeric_limits<int>::max()) {
            throw std::runtime_error("Grow - Int overflow!");
        }
        return Resize(GetCount() + count);
    }
    bool Shrink(int count) {
        if (count < 0 || count > GetCount()) throw std::runtime_error("Shrink - Int underflow!");
        return Resize(GetCount() - count);
    }
    // Replaces all elements by these values, which the array shares with others. False, with nothing changed,
    // where that can't be had.
    bool Share(std::span<const T> values, FbxSharedPages& pages) {
        void* block = pages.Copy(std::as_bytes(values), Alignment, values.size_bytes() + Alignment);
        if (!block) return false;
        Clear();
        mHeader = static_cast<Header*>(block);
        mHeader->mCount = mHeader->mCapacity = int(values.size());
        return true;
    }
    // Gives back the spare capacity.
    void Compact() { Resize(GetCount()); }
    // Releases the storage.
    void Clear() {
        FbxFree(mHeader);
        mHeader = nullptr;
    }

    // qsort with the given comparison; equal elements keep no particular order.
    void Sort(CompareFunc compare) {
        if (GetCount() > 1)
            std::qsort(static_cast<void*>(Data()), std::size_t(GetCount()), sizeof(T), compare);
    }

    void AddArray(const FbxArray& other) {
        const int count = GetCount();
        const int added = other.GetCount();
        if (added == 0) return;
        Grow(added);
        CopyBytes(Data() + count, other.Data(), added);
    }
    void AddArrayNoDuplicate(const FbxArray& other) {
        for (int i = 0, count = other.GetCount(); i < count; ++i) {
            AddUnique(other[i]);
        }
    }
    // Removes the first occurrence of every element of other.
    void RemoveArray(const FbxArray& other) {
        if (this == &other) {
            RemoveRange(0, GetCount());
            return;
        }
        for (int i = 0, count = other.GetCount(); i < count; ++i) {
            RemoveIt(other[i]);
        }
    }

    bool operator==(const FbxArray& other) const {
        const int count = GetCount();
        return count == other.GetCount() &&
               (count == 0 || std::memcmp(Data(), other.Data(), std::size_t(count) * sizeof(T)) == 0);
    }

private:
    struct Header {
        int mCount;
        int mCapacity;
    };

    T* Data() { return reinterpret_cast<T*>(reinterpret_cast<char*>(mHeader) + Alignment); }
    const T* Data() const {
        return reinterpret_cast<const T*>(reinterpret_cast<const char*>(mHeader) + Alignment);
    }
    static void CopyBytes(T* to, const T* from, int count) {
        std::memcpy(static_cast<void*>(to), static_cast<const void*>(from), std::size_t(count) * sizeof(T));
    }
    static void MoveBytes(T* to, const T* from, int count) {
        std::memmove(static_cast<void*>(to), static_cast<const void*>(from), std::size_t(count) * sizeof(T));
    }
    // Bytes, except for classes with padding, whose padding says nothing.
    static bool IsEqual(const T& a, const T& b) {
        if constexpr (std::is_class_v<T> && !std::has_unique_object_representations_v<T> &&
                      std::equality_comparable<T>) {
            return a == b;
        } else {
            return std::memcmp(&a, &b, sizeof(T)) == 0;
        }
    }

    int Checked(int index) const {
        if (index >= 0 && index < GetCount()) return index;
        throw std::runtime_error(
            index < 0 || index >= GetCapacity()
                ? "Index is out of range!"
                : "Index is out of range, but not outside of capacity! Call SetAt() to use reserved memory.");
    }
    int NotEmpty() const {
        if (GetCount() > 0) return GetCount();
        throw std::runtime_error("FbxArray is empty");
    }
    int GrownCapacity(bool compact) const {
        constexpr int kMost = std::numeric_limits<int>::max();
        const int capacity = GetCapacity();
        if (capacity == kMost) throw std::bad_alloc();
        if (compact) return capacity + 1;
        return capacity > kMost / 2 ? kMost : std::max(capacity * 2, 1);
    }
    // The array is unchanged when this raises.
    void Reallocate(int capacity) {
        const int count = GetCount();
        const bool grows = capacity > GetCapacity();
        const std::size_t size = FbxAllocSize(std::size_t(capacity), sizeof(T)) + Alignment;
        mHeader = static_cast<Header*>(FbxRealloc(mHeader, size));
        mHeader->mCount = std::min(count, capacity);
        mHeader->mCapacity = capacity;
        if (grows) {
            std::memset(static_cast<void*>(Data() + count), 0, std::size_t(capacity - count) * sizeof(T));
        }
    }

    Header* mHeader = nullptr;
};

}  // namespace fbxsdk
