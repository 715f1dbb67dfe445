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
        if (!IsLarge(count)) return static_cast<T*>(::operator new(count * sizeof(T)));
        const std::size_t size = (count * sizeof(T) + kFbxLargePage - 1) / kFbxLargePage * kFbxLargePage;
        void* block = ::operator new (size, std::align_val_t{kFbxLargePage});
        FbxPreferLargePages(block, size);
        return static_cast<T*>(block);
    }
    void deallocate(T* block, std::size_t count) noexcept {
        if (IsLarge(count)) return ::operator delete (block, std::align_val_t{kFbxLargePage});
        ::operator delete(block);
    }

    template <typename U>
    friend bool operator==(const FbxLargePageAllocator&, const FbxLargePageAllocator<U>&) noexcept {
        return true;
    }

private:
    static bool IsLarge(std::size_t count) { return count * sizeof(T) >= kFbxLargePage; }
};

}  // namespace fbxsdk
