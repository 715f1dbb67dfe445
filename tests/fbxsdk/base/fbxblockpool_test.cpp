/*
 * Drives a pool through random allocations and releases while counting handlers watch the memory
 * it takes and gives back. The blocks of random size are filled with a byte and checked before
 * their release, so that overlapping blocks show up. The count must be back at zero once the last
 * block is released.
 */
#include "fbxsdk/base/fbxblockpool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <random>
#include <utility>
#include <vector>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxscopeguard.h"

namespace fbxsdk {
namespace {

int gChunks = 0;

TEST(FbxBlockPool, KeepsBlocksApartAndGivesEverythingBack) {
    FbxSetMallocHandler([](std::size_t size) {
        ++gChunks;
        return std::malloc(size);
    });
    FbxSetFreeHandler([](void* block) {
        // Freeing null is allowed and must not lower the count.
        gChunks -= block != nullptr;
        std::free(block);
    });
    // Made before the pool, so it is destroyed after it and the pool still ends under the counting
    // handlers.
    const FbxScopeGuard restore([] {
        FbxSetMallocHandler(nullptr);
        FbxSetFreeHandler(nullptr);
    });
    struct Filled {
        unsigned char* mBlock;
        std::size_t mSize;
        unsigned char mByte;
        bool IsWhole() const {
            return std::all_of(mBlock, mBlock + mSize, [this](unsigned char byte) { return byte == mByte; });
        }
    };
    FbxBlockPool pool;
    std::mt19937 random(1);
    std::vector<Filled> blocks;
    const auto take = [&] {
        const std::size_t size = random() % 50 == 0 ? random() % 5000 : random() % 200;
        Filled filled{static_cast<unsigned char*>(pool.Allocate(size)), size, (unsigned char)random()};
        ASSERT_EQ(reinterpret_cast<std::uintptr_t>(filled.mBlock) % 16, 0u);
        std::memset(filled.mBlock, filled.mByte, size);
        blocks.push_back(filled);
    };
    const auto release = [&] {
        // The swap makes removing a random entry a cheap pop from the end.
        std::swap(blocks[random() % blocks.size()], blocks.back());
        ASSERT_TRUE(blocks.back().IsWhole());
        pool.Release(blocks.back().mBlock, blocks.back().mSize);
        blocks.pop_back();
    };
    for (int wave = 0; wave < 3; ++wave) {
        while (blocks.size() < 20000)
            random() % 4 == 0 && !blocks.empty() ? release() : take();
        while (blocks.size() > 100)
            random() % 4 == 0 ? take() : release();
    }
    constexpr std::size_t kVeryLarge = 3 * kFbxLargePage / 2;
    void* block = pool.Allocate(kVeryLarge);
    std::memset(block, 1, kVeryLarge);
    pool.Release(block, kVeryLarge);
    pool.Release(nullptr, kVeryLarge);
    EXPECT_GT(gChunks, 0);
    while (!blocks.empty())
        release();
    // The pool still lives here, so the memory must have gone back with the releases and not in
    // its destructor.
    EXPECT_EQ(gChunks, 0);
}

}  // namespace
}  // namespace fbxsdk
