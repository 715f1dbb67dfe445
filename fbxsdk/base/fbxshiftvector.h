// A vector that is as cheap to shorten at its front as at its end: removing moves the elements on the shorter
// side. For the lists of a scene, which mostly go in the order in which they came. Memory from FbxMalloc.
#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>

#include "fbxsdk/base/fbxheapcontainers.h"

namespace fbxsdk {

// An element can be made without arguments, and costs nothing then.
template <class T>
class FbxShiftVector {
public:
    std::size_t size() const { return mItems.size() - mStart; }
    bool empty() const { return size() == 0; }
    T* data() { return mItems.data() + mStart; }
    const T* data() const { return mItems.data() + mStart; }
    T* begin() { return data(); }
    T* end() { return data() + size(); }
    const T* begin() const { return data(); }
    const T* end() const { return data() + size(); }
    T& operator[](std::size_t index) { return data()[index]; }
    const T& operator[](std::size_t index) const { return data()[index]; }
    T& back() { return mItems.back(); }
    const T& back() const { return mItems.back(); }

    void reserve(std::size_t count) { mItems.reserve(mStart + count); }
    void push_back(T value) {
        GiveBackFront();
        mItems.push_back(std::move(value));
    }
    T* insert(const T* place, T value) {
        const std::ptrdiff_t index = place - data();
        GiveBackFront();
        mItems.insert(mItems.begin() + std::ptrdiff_t(mStart) + index, std::move(value));
        return data() + index;
    }
    void erase(T* place) {
        if (place - begin() < end() - place - 1) {
            std::move_backward(begin(), place, place + 1);
            *begin() = T();
            ++mStart;
        } else {
            mItems.erase(mItems.begin() + (place - mItems.data()));
        }
        if (empty()) clear();
    }
    void clear() {
        mItems.clear();
        mStart = 0;
    }

private:
    // What went leaves room that isn't used again; once there is more of it than of the rest, it goes as
    // well.
    void GiveBackFront() {
        if (mStart <= size()) return;
        mItems.erase(mItems.begin(), mItems.begin() + std::ptrdiff_t(mStart));
        mStart = 0;
    }

    FbxHeapVector<T> mItems;
    std::size_t mStart = 0;
};

}  // namespace fbxsdk
