/*
 * Checks the small containers: two sorted maps with integer items, a bit set and a dynamic array.
 * The maps return 0 for a missing key, so a stored item of 0 looks like a missing one to some
 * calls, which several tests pin down. The others look at the order after changes, the growth of
 * storage and the handling of indices or counts beyond the end.
 */
#include <gtest/gtest.h>

#include <string>
#include <utility>
#include <vector>

#include "fbxsdk/base/fbxbitset.h"
#include "fbxsdk/base/fbxcharptrset.h"
#include "fbxsdk/base/fbxdynamicarray.h"
#include "fbxsdk/base/fbxmultimap.h"
#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {
namespace {

using Pairs = std::vector<std::pair<std::uint64_t, std::uint64_t>>;

// Reads the pairs by index, so one comparison covers both content and order.
Pairs Content(const FbxMultiMap& map) {
    Pairs pairs;
    for (int i = 0; i < map.GetCount(); ++i) {
        std::uint64_t key = 0;
        const std::uint64_t item = map.GetFromIndex(i, &key);
        pairs.emplace_back(key, item);
    }
    return pairs;
}

TEST(FbxMultiMap, KeepsPairsInOrderAndGrowsByBlocks) {
    FbxMultiMap map(4);
    for (const std::uint64_t key : {5, 3, 9, 3}) {
        // The count at the time of adding goes into the item, which tells the two entries of key 3
        // apart: 31 came second and 33 fourth.
        map.Add(key, key * 10 + std::uint64_t(map.GetCount()));
    }
    EXPECT_EQ(map.GetCapacity(), 4);
    map.Add(1, 10);
    EXPECT_EQ(map.GetCapacity(), 8);
    // A repeated key stands before its equal.
    EXPECT_EQ(Content(map), (Pairs{{1, 10}, {3, 33}, {3, 31}, {5, 50}, {9, 92}}));
    int index = 0;
    EXPECT_EQ(map.Get(9, &index), 92u);
    EXPECT_EQ(index, 4);
    // A missing key gives item 0, which could also be a stored item; the index of -1 settles it.
    EXPECT_EQ(map.Get(4, &index), 0u);
    EXPECT_EQ(index, -1);
    EXPECT_EQ(map.GetFromIndex(5), 0u);
    EXPECT_FALSE(map.SetItem(4, 1));
}

TEST(FbxMultiMap, Removes) {
    FbxMultiMap map(2);
    for (const auto& [key, item] : Pairs{{1, 0}, {2, 7}, {3, 7}, {4, 8}}) {
        map.Add(key, item);
    }
    // Key 1 exists, but its item is 0, so removal by key reports failure and keeps the pair.
    // Removal by index, as at the end, works on it.
    EXPECT_FALSE(map.Remove(1));
    // One call removes both pairs with item 7, so the second finds none.
    EXPECT_TRUE(map.RemoveItem(7));
    EXPECT_FALSE(map.RemoveItem(7));
    EXPECT_EQ(Content(map), (Pairs{{1, 0}, {4, 8}}));
    EXPECT_TRUE(map.Remove(4));
    EXPECT_FALSE(map.RemoveFromIndex(1));
    EXPECT_TRUE(map.RemoveFromIndex(0));
}

TEST(FbxMultiMap, SwapsKeysAndItems) {
    FbxMultiMap map(1);
    map.Add(1, 10);
    map.Add(2, 5);
    FbxMultiMap copy(map);
    // Items become keys and have to be sorted again: (1, 10), (2, 5) turns into (5, 2), (10, 1).
    copy.Swap();
    EXPECT_EQ(Content(copy), (Pairs{{5, 2}, {10, 1}}));
    EXPECT_EQ(Content(map), (Pairs{{1, 10}, {2, 5}}));
}

TEST(FbxCharPtrSet, FindsWithoutCaseUntilToldOtherwise) {
    FbxCharPtrSet set(1);
    std::string key = "ABC";
    const char* copy = set.Add(key.c_str(), 1);
    set.Add("abd", 2);
    set.Add("Zed", 3);
    // The set keeps its own copy of the text, so changing the caller's string afterwards has no
    // effect.
    key = "xyz";
    EXPECT_STREQ(copy, "ABC");
    EXPECT_EQ(set.Get("abc"), 1u);
    set.SetCaseSensitive(true);
    EXPECT_EQ(set.Get("abc"), 0u);
    // Capital letters come first now.
    const char* second = nullptr;
    EXPECT_EQ(set.GetFromIndex(1, &second), 3u);
    EXPECT_STREQ(second, "Zed");
    // An item of 0 makes Remove treat the key as missing, so "Zed" stays and the count ends at 2.
    set[1] = 0;
    EXPECT_FALSE(set.Remove("Zed"));
    EXPECT_TRUE(set.Remove("abd"));
    EXPECT_EQ(set.GetCount(), 2);
    EXPECT_THROW(set[2], std::runtime_error);
}

TEST(FbxCharPtrSet, StaysInOrderWhileAddingAndLooking) {
    FbxCharPtrSet set(20);
    for (std::uint64_t i = 1; i <= 500; ++i) {
        // 7919 shares no factor with 1000, so the 500 keys are all different and arrive out of
        // order, starting with node919 and node838.
        const std::string key = "node" + std::to_string(i * 7919 % 1000);
        set.Add(key.c_str(), i);
        // Single entries and groups find their place.
        if (i % 3 == 0 || i > 490) {
            EXPECT_EQ(set.Get(key.c_str()), i);
        }
    }
    std::string before;
    for (int i = 0; i < set.GetCount(); ++i) {
        const char* key = nullptr;
        EXPECT_NE(set.GetFromIndex(i, &key), 0u);
        // The strict comparison finds duplicates as well as wrong order; the empty start string is
        // less than every key.
        EXPECT_LT(before, key);
        before = key;
    }
}

TEST(FbxBitSet, GrowsAndSearches) {
    FbxBitSet bits(10);
    EXPECT_EQ(bits.GetByteCount(), 4u);
    EXPECT_EQ(bits.GetFirstSetBitIndex(), FbxBitSet::kNone);
    for (const std::uint32_t bit : {3u, 9u, 100u}) {
        bits.SetBit(bit);
    }
    EXPECT_EQ(bits.GetByteCount(), 14u);
    // 14 bytes hold bits 0 to 111, so bit 112 lies just outside and reads as unset.
    EXPECT_FALSE(bits.GetBit(112));
    EXPECT_EQ(bits.GetFirstSetBitIndex(), 3u);
    EXPECT_EQ(bits.GetNextSetBitIndex(3), 9u);
    EXPECT_EQ(bits.GetNextSetBitIndex(9), 100u);
    EXPECT_EQ(bits.GetNextSetBitIndex(100), FbxBitSet::kNone);
    EXPECT_EQ(bits.GetLastSetBitIndex(), 100u);
    EXPECT_EQ(bits.GetPreviousSetBitIndex(100), 9u);
    EXPECT_EQ(bits.GetPreviousSetBitIndex(3), FbxBitSet::kNone);
    EXPECT_EQ(bits.GetPreviousSetBitIndex(0), FbxBitSet::kNone);
    bits.UnsetBit(3);
    EXPECT_EQ(bits.GetFirstSetBitIndex(), 9u);
    bits.SetAllBits(true);
    EXPECT_EQ(bits.GetLastSetBitIndex(), 111u);
}

TEST(FbxDynamicArray, HoldsObjects) {
    FbxDynamicArray<FbxString> array;
    array.PushBack("b");
    // The inserted value is a reference into the array itself and has to survive the move of the
    // elements. Three copies in front of "b" give four.
    array.Insert(0, array[0], 3);
    // An index past the end appends.
    array.Insert(99, "last");
    array[1] = "changed";
    EXPECT_EQ(array.Size(), 5u);
    EXPECT_STREQ(array[4], "last");
    array.Remove(1, 3);
    EXPECT_EQ(array.Size(), 2u);
    // Counts beyond the end are cut off, here and in PopBack.
    array.Remove(1, 9);
    EXPECT_STREQ(array[0], "b");
    array.PopBack(4);
    EXPECT_EQ(array.Size(), 0u);
}

}  // namespace
}  // namespace fbxsdk
