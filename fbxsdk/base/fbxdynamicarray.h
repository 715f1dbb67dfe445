// A growable array of objects, whose constructors and destructors run (FbxArray is for plain values).
#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>

#include "fbxsdk/base/fbxheapcontainers.h"

namespace fbxsdk {

template <typename T>
class FbxDynamicArray {
public:
    FbxDynamicArray() = default;
    explicit FbxDynamicArray(std::size_t size) : mArray(size) {}

    std::size_t Size() const { return mArray.size(); }
    std::size_t Capacity() const { return mArray.capacity(); }
    T& operator[](std::size_t index) { return mArray[index]; }
    const T& operator[](std::size_t index) const { return mArray[index]; }
    T* begin() { return mArray.data(); }
    T* end() { return mArray.data() + mArray.size(); }
    const T* begin() const { return mArray.data(); }
    const T* end() const { return mArray.data() + mArray.size(); }

    void Reserve(std::size_t capacity) { mArray.reserve(capacity); }
    // Inserts count copies before index, at the end when index lies beyond it. A full array grows by half.
    void Insert(std::size_t index, const T& value, std::size_t count = 1) {
        // A copy, since the value may be an element that moves.
        const T copy(value);
        const std::size_t size = mArray.size() + count;
        if (size > mArray.capacity())
            mArray.reserve(std::max(size, mArray.capacity() + mArray.capacity() / 2));
        mArray.insert(mArray.begin() + std::ptrdiff_t(std::min(index, mArray.size())), count, copy);
    }
    void PushBack(const T& value, std::size_t count = 1) { Insert(mArray.size(), value, count); }
    // Removes up to count elements from index on.
    void Remove(std::size_t index, std::size_t count = 1) {
        if (index >= mArray.size()) return;
        const auto first = mArray.begin() + std::ptrdiff_t(index);
        mArray.erase(first, first + std::ptrdiff_t(std::min(count, mArray.size() - index)));
    }
    void PopBack(std::size_t count = 1) { mArray.resize(mArray.size() - std::min(count, mArray.size())); }
    void Clear() { mArray.clear(); }

private:
    FbxHeapVector<T> mArray;
};

}  // namespace fbxsdk
