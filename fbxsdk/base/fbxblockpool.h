// Memory for what a scene holds by the hundred thousand: objects, properties, values, connections. Blocks of
// one size lie side by side in pages, with nothing between them, and the pages in chunks from FbxMalloc. What
// gets empty serves blocks of any size next, so that a scene which is cleared and loaded again finds its
// memory where it was; with the last block all of it goes back to FbxFree. One thread at a time.
#pragma once

#include <cstddef>
#include <cstdint>

#include "fbxsdk/base/fbxlargepages.h"

namespace fbxsdk {

class FbxBlockPool {
public:
    // Larger blocks come straight from FbxMalloc, very large ones in large pages of their own.
    static constexpr std::size_t kLargestBlock = 2048;

    constexpr FbxBlockPool() = default;
    FbxBlockPool(const FbxBlockPool&) = delete;
    FbxBlockPool& operator=(const FbxBlockPool&) = delete;

    // Aligned to 16 bytes; raises std::bad_alloc.
    void* Allocate(std::size_t size) {
        Page* page = size <= kLargestBlock ? mPages[ClassOf(size)] : nullptr;
        return page && page->mFree ? Take(*page) : AllocateSlowly(size);
    }
    // With the size that the block was asked for; null does nothing.
    void Release(void* block, std::size_t size);

private:
    struct Block {
        Block* mNext;
    };
    struct Chunk;
    // Stands at the front of its own memory.
    struct Page {
        Block* mFree;
        // In the list of the pages of its size that have room, or of the empty ones of its chunk.
        Page* mPrevious;
        Page* mNext;
        Chunk* mChunk;
        std::uint32_t mBlockSize;
        std::uint32_t mUsedCount;
        // What lies from here on was never handed out.
        std::uint32_t mFresh;
        bool mHasRoom;
    };
    struct Chunk {
        Chunk* mPrevious;
        Chunk* mNext;
        Page* mEmptyPages;
        // Between these no page was ever used.
        std::uintptr_t mFresh;
        std::uintptr_t mEnd;
        std::size_t mSize;
        std::uint32_t mUsedCount;
        bool HasRoom() const { return mEmptyPages || mFresh < mEnd; }
    };

    static constexpr std::size_t kAlignment = 16;
    static constexpr std::size_t kPageSize = 64 * 1024;
    // Each chunk is as large as all before it together, within these bounds.
    static constexpr std::size_t kSmallestChunk = kFbxLargePage;
    static constexpr std::size_t kLargestChunk = 16 * 1024 * 1024;
    // Of what no block uses this much waits for the next scene.
    static constexpr std::size_t kMaxEmptySize = 64 * 1024 * 1024;

    static constexpr std::size_t ClassOf(std::size_t size) { return (size + kAlignment - 1) / kAlignment; }
    static Page* PageAt(std::uintptr_t address);
    static void* Take(Page& page) {
        Block* block = page.mFree;
        page.mFree = block->mNext;
        ++page.mUsedCount;
        return block;
    }
    void* AllocateSlowly(std::size_t size);
    static void AddFreshBlocks(Page& page);
    Page* TakePage(std::size_t sizeClass);
    void GiveBack(Page* page);
    Chunk* MakeChunk();
    void FreeEmptyChunks();

    // The pages with room by the size of their blocks.
    Page* mPages[kLargestBlock / kAlignment + 1] = {};
    // The chunks with an empty page.
    Chunk* mChunks = nullptr;
    // Of all chunks, and of those without a block in use.
    std::size_t mSize = 0;
    std::size_t mEmptySize = 0;
};

// The pool of all objects and of what belongs to them. Where a sanitizer looks for mistakes each block comes
// from FbxMalloc.
void* FbxAllocateBlock(std::size_t size);
void FbxReleaseBlock(void* block, std::size_t size);

}  // namespace fbxsdk
