/*
 * Shares one block of numbers among several FbxArray objects through FbxSharedPages and checks two
 * things: a change to one array doesn't show in another, and Share returns false where sharing
 * isn't possible or wanted. The fixture gives each test kCount numbers and a fresh FbxSharedPages.
 * Tests that alter process-wide settings restore them with a scope guard, and the one that uses up
 * mappings runs in a child process.
 */
#include "fbxsdk/base/fbxsharedpages.h"

#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/resource.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <memory>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxscopeguard.h"

namespace fbxsdk {
namespace {

constexpr std::size_t kCount = FbxSharedPages::kSmallestBlock / sizeof(int);

class FbxSharedPagesTest : public testing::Test {
protected:
    FbxSharedPagesTest() {
        // Each value equals its index, so a test knows that place 5000 must hold 5000.
        for (std::size_t i = 0; i < kCount; ++i)
            mOriginal.push_back(int(i));
    }

    std::vector<int> mOriginal;
    std::unique_ptr<FbxSharedPages> mPages = std::make_unique<FbxSharedPages>();
};

TEST_F(FbxSharedPagesTest, ArraysKeepTheirValuesWhateverHappensToOthers) {
    FbxArray<int> arrays[4];
    for (FbxArray<int>& array : arrays)
        ASSERT_TRUE(array.Share(mOriginal, *mPages));
    // The arrays must keep the shared memory alive without the object that shared it.
    mPages.reset();
    arrays[0][5000] = -1;
    arrays[1].Clear();
    arrays[2].Add(7);
    arrays[2][0] = -2;
    EXPECT_EQ(arrays[0][5000], -1);
    ASSERT_EQ(arrays[2].GetCount(), int(kCount) + 1);
    EXPECT_EQ(arrays[2][5000], 5000);
    EXPECT_EQ(arrays[2].GetLast(), 7);
    EXPECT_TRUE(std::equal(arrays[3].begin(), arrays[3].end(), mOriginal.begin(), mOriginal.end()));
}

TEST_F(FbxSharedPagesTest, AHostsAllocatorGetsOnlyItsOwnBlocks) {
    // Static, so that the lambda below can count without a capture.
    static int freed;
    freed = 0;
    FbxArray<int> before;
    ASSERT_TRUE(before.Share(mOriginal, *mPages));
    FbxSetFreeHandler([](void* block) {
        freed += block != nullptr;
        std::free(block);
    });
    const FbxScopeGuard reset([] { FbxSetFreeHandler(nullptr); });
    EXPECT_FALSE(FbxArray<int>().Share(mOriginal, *mPages));
    before.Clear();
    EXPECT_EQ(freed, 0);
}

// The system would end a process that writes more.
TEST_F(FbxSharedPagesTest, KeepsToTheLimitForFiles) {
    rlimit limit;
    ASSERT_EQ(getrlimit(RLIMIT_FSIZE, &limit), 0);
    // Only the soft limit drops; the hard one stays, so the guard can raise it again.
    const rlimit small{FbxSharedPages::kSmallestBlock, limit.rlim_max};
    ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &small), 0);
    const FbxScopeGuard reset([&] { setrlimit(RLIMIT_FSIZE, &limit); });
    EXPECT_FALSE(FbxArray<int>().Share(mOriginal, *mPages));
}

// A host that has no more of them gets neither memory nor threads.
TEST_F(FbxSharedPagesTest, LeavesMappingsToAHostThatNeedsMany) {
    const auto test = [&] {
        std::size_t most = 0;
        std::ifstream("/proc/sys/vm/max_map_count") >> most;
        constexpr std::size_t kPage = 64 * 1024;
        // With a limit of 65530 this reserves 32765 pages; changing every second one splits them
        // into 32765 mappings, half of what the process may have.
        auto* pages = static_cast<std::byte*>(
            mmap(nullptr, most / 2 * kPage, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0));
        // Each change begins a mapping, and so does what follows.
        for (std::size_t i = 0; i < most / 2; i += 2)
            mprotect(pages + i * kPage, kPage, PROT_READ);
        bool isShared = true;
        for (int i = 0; i < 1000 && isShared; ++i)
            isShared = FbxArray<int>().Share(mOriginal, *mPages);
        return !isShared;
    };
    // The child takes its mappings with it when it ends. Code 0 means that Share refused at some
    // point.
    EXPECT_EXIT(std::_Exit(test() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST_F(FbxSharedPagesTest, SmallArraysAreNotWorthIt) {
    mOriginal.resize(kCount / 2);
    EXPECT_FALSE(FbxArray<int>().Share(mOriginal, *mPages));
}

}  // namespace
}  // namespace fbxsdk
