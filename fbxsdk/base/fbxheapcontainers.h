// The standard containers that hold a scene, with their memory from the objects' pool and from FbxMalloc, so
// that an application which installs its own allocator gets all of it. Objects, layers and curves keep their
// lists in these; what lives only as long as a function runs may stay a plain std::vector.
#pragma once

#include <cstddef>
#include <functional>
#include <map>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {

template <typename T>
struct FbxAllocator {
    using value_type = T;
    using is_always_equal = std::true_type;

    FbxAllocator() = default;
    template <typename U>
    FbxAllocator(const FbxAllocator<U>&) noexcept {}

    T* allocate(std::size_t count) {
        return static_cast<T*>(FbxAllocateBlock(FbxAllocSize(count, sizeof(T))));
    }
    void deallocate(T* block, std::size_t count) noexcept { FbxReleaseBlock(block, count * sizeof(T)); }

    template <typename U>
    friend bool operator==(const FbxAllocator&, const FbxAllocator<U>&) noexcept {
        return true;
    }
};

template <typename T>
using FbxHeapVector = std::vector<T, FbxAllocator<T>>;
template <typename Key, typename T, typename Less = std::less<Key>>
using FbxHeapMap = std::map<Key, T, Less, FbxAllocator<std::pair<const Key, T>>>;
template <typename Key, typename T, typename Hash = std::hash<Key>, typename Equal = std::equal_to<Key>>
using FbxHeapHashMap = std::unordered_map<Key, T, Hash, Equal, FbxAllocator<std::pair<const Key, T>>>;

}  // namespace fbxsdk
