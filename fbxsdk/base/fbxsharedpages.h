// Memory for large arrays that are alike but for a few elements, as those of a mesh's shapes are: they share
// their pages, and who writes to one gets a page of its own there. One thread at a time, but for the blocks
// that it gives: these are like any others.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace fbxsdk {

class FbxSharedPages {
public:
    // Smaller blocks aren't worth a mapping.
    static constexpr std::size_t kSmallestBlock = 128 * 1024;
    // The system allows a process some 65,000 mappings.
    static constexpr int kMostBlocks = 20'000;

    // False where the host has an allocator of its own.
    static bool IsPossible();

    FbxSharedPages() = default;
    FbxSharedPages(const FbxSharedPages&) = delete;
    FbxSharedPages& operator=(const FbxSharedPages&) = delete;
    // The blocks stay.
    ~FbxSharedPages();

    // A block for FbxRealloc and FbxFree that has the original's bytes behind `front` others. The original
    // must stay as it is. Null for small blocks, for too many, and where the host or the system refuses.
    void* Copy(std::span<const std::byte> original, std::size_t front, std::size_t size);
    // What the originals take, each of which is stored once.
    std::uint64_t GetSize() const { return std::uint64_t(mEnd); }

private:
    struct Original {
        const std::byte* mBytes;
        std::size_t mSize;
        // In the file; negative where the system refused it.
        std::int64_t mPlace;
    };

    std::int64_t FindPlace(std::span<const std::byte> original, std::size_t front, std::size_t size);
    bool Store(std::span<const std::byte> original, std::size_t front, std::size_t size);

    std::vector<Original> mOriginals;
    // In memory, and open no longer than this object lives: a host may close all descriptors.
    int mFile = -1;
    std::int64_t mEnd = 0;
};

// The size of a block of FbxSharedPages that is in use; 0 for all others. Any thread may ask.
std::size_t FbxFindSharedBlock(const void* block);
void FbxReleaseSharedBlock(void* block);

// Whether FbxFindSharedBlock has to be asked: few other blocks begin with a page.
inline bool FbxMayBeShared(const void* block) {
    constexpr std::uintptr_t kSmallestPage = 4096;
    return block && reinterpret_cast<std::uintptr_t>(block) % kSmallestPage == 0;
}

}  // namespace fbxsdk
