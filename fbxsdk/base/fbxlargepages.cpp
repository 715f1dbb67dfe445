/*
 * Cuts large pages out of an ordinary, bigger block and finds that block again on release.
 */
#include "fbxsdk/base/fbxlargepages.h"

#include <sys/mman.h>

#include <cstdint>
#include <cstring>

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {

void FbxPreferLargePages(void* block, std::size_t size) {
    madvise(block, size, MADV_HUGEPAGE);
}

// The block's address stands in front of the pages.
void* FbxAllocateLargePages(std::size_t size) {
    const std::size_t whole = (size + kFbxLargePage - 1) / kFbxLargePage * kFbxLargePage;
    char* block = static_cast<char*>(FbxMalloc(whole + kFbxLargePage));
    // A block 16 bytes past a boundary moves on by 2 MiB - 16; one on a boundary moves by a full
    // page, which leaves room for the address in front.
    char* pages = block + kFbxLargePage - reinterpret_cast<std::uintptr_t>(block) % kFbxLargePage;
    std::memcpy(pages - sizeof block, &block, sizeof block);
    FbxPreferLargePages(pages, whole);
    return pages;
}

void FbxReleaseLargePages(void* pages) {
    char* block;
    std::memcpy(&block, static_cast<char*>(pages) - sizeof block, sizeof block);
    FbxFree(block);
}

}  // namespace fbxsdk
