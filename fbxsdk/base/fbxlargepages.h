// Memory in the system's large pages, which is several times as cheap to touch for the first time: for blocks
// of megabytes. Without large pages they are as good as any others.
#pragma once

#include <cstddef>
#include <limits>
#include <new>

namespace fbxsdk {

inline constexpr std::size_t kFbxLargePage = 2 * 1024 * 1024;

// Asks for them. The block begins with one and has a multiple of their size.
void FbxPreferLargePages(void* block, std::size_t size);

// Whole large pages. They lie in a plain block, as a freed one of these serves the next file: an aligned one
// would come anew from the system each time.
void* FbxAllocateLargePages(std::size_t size);
void FbxReleaseLargePages(void* pages);

// Gives blocks of at least a large page's size whole large pages, for lists and buffers that live no longer
// than the work on a file.
template <typename T>
struct FbxLargePageAllocator {
    using value_type = T;

    FbxLargePageAllocator() = default;
    template <typename U>
    FbxLargePageAllocator(const FbxLargePageAllocator<U>&) noexcept {}

    T* allocate(std::size_t count) {
        if (count > std::numeric_limits<std::size_t>::max() / 2 / sizeof(T))
            throw std::bad_array_new_length();
        const std::size_t size = count * sizeof(T);
        return static_cast<T*>(IsLarge(count) ? FbxAllocateLargePages(size) : ::operator new(size));
    }
    void deallocate(T* block, std::size_t count) noexcept {
        IsLarge(count) ? FbxReleaseLargePages(block) : ::operator delete(block);
    }

    template <typename U>
    friend bool operator==(const FbxLargePageAllocator&, const FbxLargePageAllocator<U>&) noexcept {
        return true;
    }

private:
    static bool IsLarge(std::size_t count) { return count * sizeof(T) >= kFbxLargePage; }
};

}  // namespace fbxsdk
