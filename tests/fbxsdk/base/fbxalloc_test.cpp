/*
 * Checks that allocations pass through replaceable handlers, that exhausted or overflowing
 * requests raise std::bad_alloc, and how text copies and failed constructions treat their blocks.
 * Handlers outlive the test that installs them, so each such test sets its handler back to null
 * before it ends.
 */
#include "fbxsdk/base/fbxalloc.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <stdexcept>

namespace fbxsdk {
namespace {

// Only a lambda without captures converts to a plain function pointer, so the count lives outside
// the test.
int gCalls = 0;

TEST(FbxAlloc, HandlersTakeOverUntilRemoved) {
    EXPECT_EQ(FbxGetMallocHandler(), nullptr);
    EXPECT_EQ(FbxGetDefaultMallocHandler(), static_cast<FbxMallocProc>(std::malloc));
    gCalls = 0;
    FbxSetMallocHandler([](std::size_t size) {
        ++gCalls;
        return std::malloc(size);
    });
    void* block = FbxMalloc(3);
    char* text = FbxStrDup("ab");
    void* direct = FbxMallocDebug(3, 0, "", 0);
    FbxSetMallocHandler(nullptr);
    // FbxMalloc and FbxStrDup each reach the handler once; FbxMallocDebug goes past it.
    EXPECT_EQ(gCalls, 2);
    FbxFree(FbxMalloc(1));
    EXPECT_EQ(gCalls, 2);
    FbxFree(block);
    FbxFree(text);
    FbxFreeDebug(direct, 0);
}

TEST(FbxAlloc, ExhaustionRaises) {
    FbxSetReallocHandler([](void*, std::size_t) -> void* { return nullptr; });
    EXPECT_THROW(FbxRealloc(nullptr, 8), std::bad_alloc);
    FbxSetReallocHandler(nullptr);
    EXPECT_EQ(FbxAllocSize(3, 16), 48u);
    // 2^62 times 8 is 2^65, which would wrap to 0 in a 64-bit size_t.
    EXPECT_THROW(FbxAllocSize(std::size_t(1) << 62, 8), std::bad_alloc);
}

TEST(FbxAlloc, DuplicatesTexts) {
    EXPECT_EQ(FbxStrDup(nullptr), nullptr);
    EXPECT_EQ(FbxStrDupWC(nullptr), nullptr);
    char* empty = FbxStrDup("");
    wchar_t* wide = FbxStrDupWC(L"wide");
    EXPECT_STREQ(empty, "");
    EXPECT_STREQ(wide, L"wide");
    FbxFree(empty);
    FbxFree(wide);
}

TEST(FbxAlloc, NewGivesItsBlockBackWhenTheConstructorRaises) {
    struct Raises {
        Raises() { throw std::runtime_error("no"); }
    };
    // The leak check of the sanitizer is the test.
    EXPECT_THROW(FbxNew<Raises>(), std::runtime_error);
}

}  // namespace
}  // namespace fbxsdk
