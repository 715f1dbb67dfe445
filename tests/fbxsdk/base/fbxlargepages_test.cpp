/*
 * Grows a vector through the large page allocator and checks its alignment and contents after the
 * moves.
 */
#include "fbxsdk/base/fbxlargepages.h"

#include <gtest/gtest.h>

#include <cstddef>
#include <cstdint>
#include <vector>

namespace fbxsdk {
namespace {

TEST(FbxLargePageAllocator, KeepsAListThatGrowsIntoLargePages) {
    std::vector<std::uint32_t, FbxLargePageAllocator<std::uint32_t>> list;
    // One element more than fills two large pages, so the last block must be larger than both.
    constexpr std::uint32_t kCount = 2 * kFbxLargePage / sizeof(std::uint32_t) + 1;
    for (std::uint32_t i = 0; i < kCount; ++i)
        list.push_back(i);
    EXPECT_EQ(reinterpret_cast<std::uintptr_t>(list.data()) % kFbxLargePage, 0u);
    for (std::uint32_t i = 0; i < kCount; ++i)
        ASSERT_EQ(list[i], i);
}

}  // namespace
}  // namespace fbxsdk
