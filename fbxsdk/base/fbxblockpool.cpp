/*
 * Hands out small blocks from pages of one block size and passes larger requests on to the
 * allocators. The page of a small block is found from its address alone, so blocks carry no head.
 * mPages lists pages that may still have a block, mChunks the chunks that can still give a page;
 * what is used up leaves its list and returns after a release. A page whose last block comes back
 * goes to its chunk, and the amount of empty memory decides whether an empty chunk is kept.
 */
#include "fbxsdk/base/fbxblockpool.h"

#include <algorithm>
#include <new>

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {

namespace {

// Of doubly linked lists without a head of their own.
template <class Item>
void Link(Item*& first, Item* item) {
    item->mPrevious = nullptr;
    item->mNext = first;
    if (first) first->mPrevious = item;
    first = item;
}

template <class Item>
void Unlink(Item*& first, Item* item) {
    (item->mPrevious ? item->mPrevious->mNext : first) = item->mNext;
    if (item->mNext) item->mNext->mPrevious = item->mPrevious;
}

}  // namespace

// Each page has its head a little further back than the one before: heads at equal distances would drive one
// another out of the processor's cache.
FbxBlockPool::Page* FbxBlockPool::PageAt(std::uintptr_t address) {
    // For address 0x250040 the page starts at 0x250000 and has number 37; 37 % 16 is 5, so its
    // head lies 5 * 64 = 320 bytes in.
    const std::uintptr_t start = address & ~std::uintptr_t{kPageSize - 1};
    return reinterpret_cast<Page*>(start + (start / kPageSize % 16) * 64);
}

void* FbxBlockPool::AllocateSlowly(std::size_t size) {
    if (size >= kFbxLargePage) return FbxAllocateLargePages(size);
    if (size > kLargestBlock) return FbxMalloc(size);
    // Size 0 is served as 1, since class 0 would have blocks of no bytes.
    const std::size_t sizeClass = ClassOf(std::max<std::size_t>(size, 1));
    for (;;) {
        Page* page = mPages[sizeClass];
        if (!page) page = TakePage(sizeClass);
        if (!page->mFree) AddFreshBlocks(*page);
        if (page->mFree) return Take(*page);
        // Neither free blocks nor fresh memory are left; Release links the page again when a block
        // comes back.
        Unlink(mPages[sizeClass], page);
        page->mHasRoom = false;
    }
}

// A few at a time, so that no memory is touched before it is needed.
void FbxBlockPool::AddFreshBlocks(Page& page) {
    constexpr std::uint32_t kStep = 1024;
    const std::uintptr_t start = reinterpret_cast<std::uintptr_t>(&page) & ~std::uintptr_t{kPageSize - 1};
    const std::uint32_t room = (kPageSize - page.mFresh) / page.mBlockSize;
    // Blocks of 48 bytes come 21 at a time, blocks of 2048 singly. Without room the count is 0 and
    // mFree stays null, which tells AllocateSlowly that the page is full.
    const std::uint32_t count = std::min(room, std::max(kStep / page.mBlockSize, 1u));
    // Backwards, so that the list hands these blocks out by rising address.
    for (std::uint32_t i = count; i-- > 0;)
        page.mFree =
            ::new (reinterpret_cast<void*>(start + page.mFresh + i * page.mBlockSize)) Block{page.mFree};
    page.mFresh += count * page.mBlockSize;
}

FbxBlockPool::Page* FbxBlockPool::TakePage(std::size_t sizeClass) {
    Chunk* chunk = mChunks ? mChunks : MakeChunk();
    Page* page = chunk->mEmptyPages;
    if (page) {
        chunk->mEmptyPages = page->mNext;
    } else {
        page = PageAt(chunk->mFresh);
        chunk->mFresh += kPageSize;
    }
    if (!chunk->HasRoom()) Unlink(mChunks, chunk);
    if (chunk->mUsedCount++ == 0) mEmptySize -= chunk->mSize;
    const auto address = reinterpret_cast<std::uintptr_t>(page);
    // Blocks start at the next multiple of 64 behind the head: where a head takes 48 bytes, one at
    // 320 ends at 368 and the first block lies at 384.
    const auto front = static_cast<std::uint32_t>(address % kPageSize + sizeof(Page));
    const auto blockSize = static_cast<std::uint32_t>(sizeClass * kAlignment);
    *page = {nullptr, nullptr, nullptr, chunk, blockSize, 0, (front + 63) / 64 * 64, true};
    Link(mPages[sizeClass], page);
    return page;
}

FbxBlockPool::Chunk* FbxBlockPool::MakeChunk() {
    const std::size_t size = std::clamp(mSize, kSmallestChunk, kLargestChunk);
    // The pages begin with a large page of the system. What lies before and after them is never touched.
    auto* chunk = ::new (FbxMalloc(sizeof(Chunk) + kFbxLargePage + size)) Chunk{};
    // The additional kFbxLargePage in the allocation makes room for this rounding up.
    chunk->mFresh = (reinterpret_cast<std::uintptr_t>(chunk + 1) + kFbxLargePage - 1) & ~(kFbxLargePage - 1);
    chunk->mEnd = chunk->mFresh + size;
    chunk->mSize = size;
    FbxPreferLargePages(reinterpret_cast<void*>(chunk->mFresh), size);
    Link(mChunks, chunk);
    mSize += size;
    mEmptySize += size;
    return chunk;
}

void FbxBlockPool::Release(void* block, std::size_t size) {
    if (!block) return;
    // These tests mirror AllocateSlowly, so a size other than the one asked for could send the
    // block to the wrong allocator.
    if (size >= kFbxLargePage) return FbxReleaseLargePages(block);
    if (size > kLargestBlock) return FbxFree(block);
    Page* page = PageAt(reinterpret_cast<std::uintptr_t>(block));
    page->mFree = ::new (block) Block{page->mFree};
    if (--page->mUsedCount == 0) return GiveBack(page);
    if (page->mHasRoom) return;
    page->mHasRoom = true;
    Link(mPages[page->mBlockSize / kAlignment], page);
}

void FbxBlockPool::GiveBack(Page* page) {
    if (page->mHasRoom) Unlink(mPages[page->mBlockSize / kAlignment], page);
    Chunk* chunk = page->mChunk;
    // Must come before the page joins mEmptyPages: afterwards HasRoom is true, and a chunk missing
    // from mChunks would not be linked.
    if (!chunk->HasRoom()) Link(mChunks, chunk);
    page->mNext = chunk->mEmptyPages;
    chunk->mEmptyPages = page;
    if (--chunk->mUsedCount > 0) return;
    mEmptySize += chunk->mSize;
    // With no block in use each chunk has an empty page and so stands in mChunks, where
    // FreeEmptyChunks finds them all.
    if (mEmptySize == mSize) return FreeEmptyChunks();
    if (mEmptySize <= kMaxEmptySize) return;
    Unlink(mChunks, chunk);
    mSize -= chunk->mSize;
    mEmptySize -= chunk->mSize;
    FbxFree(chunk);
}

void FbxBlockPool::FreeEmptyChunks() {
    while (Chunk* chunk = mChunks) {
        mChunks = chunk->mNext;
        FbxFree(chunk);
    }
    mSize = mEmptySize = 0;
}

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
#define TARNWELD_SINGLE_BLOCKS
#elif defined(__has_feature)
#if __has_feature(address_sanitizer) || __has_feature(memory_sanitizer) || __has_feature(thread_sanitizer)
#define TARNWELD_SINGLE_BLOCKS
#endif
#endif

#ifdef TARNWELD_SINGLE_BLOCKS

void* FbxAllocateBlock(std::size_t size) {
    return FbxMalloc(size);
}

void FbxReleaseBlock(void* block, std::size_t) {
    FbxFree(block);
}

#else

namespace {
// Initialized at compile time and without a destructor to run, so static objects can use it during
// startup and exit.
constinit FbxBlockPool gBlocks;
}  // namespace

void* FbxAllocateBlock(std::size_t size) {
    return gBlocks.Allocate(size);
}

void FbxReleaseBlock(void* block, std::size_t size) {
    gBlocks.Release(block, size);
}

#endif

}  // namespace fbxsdk
