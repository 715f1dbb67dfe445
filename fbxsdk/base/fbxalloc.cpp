/*
 * Sends memory requests to the installed handlers or, without one, to the C library, and passes
 * the results through Check. FbxRealloc and FbxFree first ask whether a block lies in shared
 * pages, since such blocks go back through FbxReleaseSharedBlock and not to a handler or
 * std::free. A shared block that is resized moves to memory of FbxMalloc for good. The four
 * handlers are set one by one, so whoever installs them must keep allocation and release matched.
 */
#include "fbxsdk/base/fbxalloc.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <cwchar>

#include "fbxsdk/base/fbxlargepages.h"
#include "fbxsdk/base/fbxsharedpages.h"

namespace fbxsdk {
namespace {

FbxMallocProc gMallocHandler = nullptr;
FbxCallocProc gCallocHandler = nullptr;
FbxReallocProc gReallocHandler = nullptr;
FbxFreeProc gFreeHandler = nullptr;

void* Check(void* block) {
    if (!block) throw std::bad_alloc();
    return block;
}

// Large arrays get the large pages that lie inside their blocks.
void* Check(void* block, std::size_t size) {
    Check(block);
    // From two large pages on, at least one whole aligned page is sure to lie inside, as `before`
    // is at most one page. A block of 3 pages that begins a quarter into a page has a `before` of
    // 3/4; of the remaining 2 1/4 pages, 2 are passed on.
    if (size < 2 * kFbxLargePage) return block;
    const std::size_t before = kFbxLargePage - reinterpret_cast<std::uintptr_t>(block) % kFbxLargePage;
    FbxPreferLargePages(static_cast<char*>(block) + before, (size - before) / kFbxLargePage * kFbxLargePage);
    return block;
}

void* TakeOut(void* sharedBlock, std::size_t oldSize, std::size_t size) {
    void* block =
        std::memcpy(FbxMalloc(std::max<std::size_t>(size, 1)), sharedBlock, std::min(oldSize, size));
    // Comes after the copy: if FbxMalloc raises, this isn't reached and the caller still has the
    // old block.
    FbxReleaseSharedBlock(sharedBlock);
    return block;
}

}  // namespace

void FbxSetMallocHandler(FbxMallocProc handler) {
    gMallocHandler = handler;
}
void FbxSetCallocHandler(FbxCallocProc handler) {
    gCallocHandler = handler;
}
void FbxSetReallocHandler(FbxReallocProc handler) {
    gReallocHandler = handler;
}
void FbxSetFreeHandler(FbxFreeProc handler) {
    gFreeHandler = handler;
}

FbxMallocProc FbxGetMallocHandler() {
    return gMallocHandler;
}
FbxCallocProc FbxGetCallocHandler() {
    return gCallocHandler;
}
FbxReallocProc FbxGetReallocHandler() {
    return gReallocHandler;
}
FbxFreeProc FbxGetFreeHandler() {
    return gFreeHandler;
}

FbxMallocProc FbxGetDefaultMallocHandler() {
    return std::malloc;
}
FbxCallocProc FbxGetDefaultCallocHandler() {
    return std::calloc;
}
FbxReallocProc FbxGetDefaultReallocHandler() {
    return std::realloc;
}
FbxFreeProc FbxGetDefaultFreeHandler() {
    return std::free;
}

void* FbxMalloc(std::size_t size) {
    return Check(gMallocHandler ? gMallocHandler(size) : std::malloc(size), size);
}

void* FbxCalloc(std::size_t count, std::size_t size) {
    return Check(gCallocHandler ? gCallocHandler(count, size) : std::calloc(count, size), count * size);
}

void* FbxRealloc(void* block, std::size_t size) {
    // The first test only narrows the choice. FbxFindSharedBlock decides, with the block's size or
    // 0 for a block from elsewhere.
    if (FbxMayBeShared(block)) {
        if (const std::size_t oldSize = FbxFindSharedBlock(block)) return TakeOut(block, oldSize, size);
    }
    if (gReallocHandler) return Check(gReallocHandler(block, size), size);
    // A size of 0 would free the block and return null, which reads as a failure that kept it.
    return Check(std::realloc(block, std::max<std::size_t>(size, 1)), size);
}

void FbxFree(void* block) {
    if (FbxMayBeShared(block) && FbxFindSharedBlock(block) > 0) {
        FbxReleaseSharedBlock(block);
    } else if (gFreeHandler) {
        gFreeHandler(block);
    } else {
        std::free(block);
    }
}

std::size_t FbxAllocSize(std::size_t count, std::size_t elementSize) {
    std::size_t size = 0;
    // Without this, 2^61 + 1 elements of 8 bytes would wrap to a size of 8 where std::size_t has
    // 64 bits.
    if (__builtin_mul_overflow(count, elementSize, &size)) throw std::bad_alloc();
    return size;
}

char* FbxStrDup(const char* text) {
    if (!text) return nullptr;
    const std::size_t size = std::strlen(text) + 1;
    return static_cast<char*>(std::memcpy(FbxMalloc(size), text, size));
}

wchar_t* FbxStrDupWC(const wchar_t* text) {
    if (!text) return nullptr;
    const std::size_t size = FbxAllocSize(std::wcslen(text) + 1, sizeof(wchar_t));
    return static_cast<wchar_t*>(std::memcpy(FbxMalloc(size), text, size));
}

// The block belongs to std::free and so must go to FbxFreeDebug; FbxFree could hand it to an
// installed handler.
void* FbxMallocDebug(std::size_t size, int, const char*, int) {
    return Check(std::malloc(size));
}
void* FbxCallocDebug(std::size_t count, std::size_t size, int, const char*, int) {
    return Check(std::calloc(count, size));
}
void* FbxReallocDebug(void* block, std::size_t size, int, const char*, int) {
    return std::realloc(block, size);
}
void FbxFreeDebug(void* block, int) {
    std::free(block);
}

}  // namespace fbxsdk
