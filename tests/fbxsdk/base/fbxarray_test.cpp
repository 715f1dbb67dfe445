/*
 * Pins down how the array treats its count and its capacity as separate limits, and what happens
 * at the edges of both. Make builds an array through Add, so its capacity follows the doubling
 * rule; Values copies the elements out for comparison, and Raised turns an exception into its
 * message. The tests then cover growth, insertion, removal, reserved slots, failed allocation and
 * calls where the array is its own argument.
 */
#include "fbxsdk/base/fbxarray.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

namespace fbxsdk {
namespace {

FbxArray<int> Make(std::initializer_list<int> values) {
    FbxArray<int> array;
    for (const int value : values) {
        array.Add(value);
    }
    return array;
}

std::vector<int> Values(const FbxArray<int>& array) {
    return {array.begin(), array.end()};
}

// An empty result means that nothing was raised. Exceptions not derived from std::runtime_error,
// such as std::bad_alloc, pass through to the caller.
std::string Raised(const std::function<void()>& action) {
    try {
        action();
    } catch (const std::runtime_error& error) {
        return error.what();
    }
    return "";
}

TEST(FbxArray, WithoutElementsHasNoBlock) {
    FbxArray<int> array;
    array.Compact();
    array.RemoveRange(0, 1);
    EXPECT_EQ(array.GetArray(), nullptr);
    EXPECT_EQ(array.GetCapacity(), 0);
    EXPECT_EQ(array.Find(0), -1);
    EXPECT_EQ(Raised([&] { array.GetLast(); }), "FbxArray is empty");
    EXPECT_EQ(Raised([&] { array.RemoveFirst(); }), "FbxArray is empty");
}

TEST(FbxArray, GrowsByDoublingOrByOne) {
    FbxArray<int> doubling, compact;
    std::vector<int> doubled, one;
    for (int i = 0; i < 5; ++i) {
        doubling.Add(i);
        compact.AddCompact(i);
        doubled.push_back(doubling.GetCapacity());
        one.push_back(compact.GetCapacity());
    }
    EXPECT_EQ(doubled, (std::vector<int>{1, 2, 4, 4, 8}));
    EXPECT_EQ(one, (std::vector<int>{1, 2, 3, 4, 5}));
}

TEST(FbxArray, InsertsAndRemoves) {
    FbxArray<int> array = Make({1, 2, 3});
    // An index past the end is cut back to the count, so 10 becomes 3 and the value is appended; a
    // negative index is refused with -1.
    EXPECT_EQ(array.InsertAt(10, 4), 3);
    EXPECT_EQ(array.InsertAt(-1, 9), -1);
    // A value that lies among the elements that move.
    array.InsertAt(0, array[1]);
    EXPECT_EQ(Values(array), (std::vector<int>{2, 1, 2, 3, 4}));
    EXPECT_EQ(array.AddUnique(3), 3);
    EXPECT_EQ(array.FindReverse(2), 2);
    // The second argument is where the backward search starts: from index 1 it misses the 2 at
    // index 2 and finds the one at 0.
    EXPECT_EQ(array.FindReverse(2, 1), 0);
    EXPECT_TRUE(array.RemoveIt(2));
    EXPECT_EQ(array.RemoveLast(), 4);
    // The range starts at the last element and would run one past the end, so nothing is removed.
    // The range further down ends exactly at the count and is taken out.
    array.RemoveRange(2, 2);
    EXPECT_EQ(Values(array), (std::vector<int>{1, 2, 3}));
    array.RemoveRange(1, 2);
    EXPECT_EQ(Values(array), (std::vector<int>{1}));
}

TEST(FbxArray, TellsReservedMemoryFromOutside) {
    FbxArray<int> array = Make({1, 2, 3, 4});
    array.Reserve(8);
    // Count is 4 and capacity 8, so index 5 lies in reserved memory and gets its own message,
    // while 8 lies outside the block.
    EXPECT_EQ(Raised([&] { array.GetAt(5); }),
              "Index is out of range, but not outside of capacity! Call SetAt() to use reserved memory.");
    EXPECT_EQ(Raised([&] { array.GetAt(8); }), "Index is out of range!");
    EXPECT_EQ(Raised([&] { array[-1]; }), "Index is out of range!");
    // Writing to reserved slot 5 raises the count to 6 and leaves slot 4 as zero. Index 8 equals
    // the capacity, so that write changes nothing.
    array.SetAt(5, 6);
    array.SetAt(8, 9);
    EXPECT_EQ(Values(array), (std::vector<int>{1, 2, 3, 4, 0, 6}));
}

TEST(FbxArray, NewSlotsAreZeroAlsoAfterDoubling) {
    FbxArray<int> array;
    for (int i = 1; i <= 5; ++i) {
        array.Add(i);
    }
    // Five additions leave a capacity of 8, so 7 is the last reserved slot. Slots 5 and 6 come
    // into the count unwritten and must read as zero, though realloc does not clear the memory it
    // adds.
    array.SetAt(7, 8);
    EXPECT_EQ(Values(array), (std::vector<int>{1, 2, 3, 4, 5, 0, 0, 8}));
}

TEST(FbxArray, ResizesToExactlyTheCount) {
    FbxArray<int> array = Make({1, 2, 3});
    EXPECT_TRUE(array.Grow(2));
    EXPECT_EQ(array.GetCapacity(), 5);
    EXPECT_TRUE(array.Shrink(3));
    EXPECT_EQ(array.GetCapacity(), 2);
    EXPECT_EQ(Values(array), (std::vector<int>{1, 2}));
    // The count is 2 here: taking away 3 would make it negative, and adding 0x7FFFFFFF would
    // exceed the largest int.
    EXPECT_EQ(Raised([&] { array.Shrink(3); }), "Shrink - Int underflow!");
    EXPECT_EQ(Raised([&] { array.Grow(0x7FFFFFFF); }), "Grow - Int overflow!");
    EXPECT_FALSE(array.Resize(-1));
    EXPECT_FALSE(array.Reserve(0));
    EXPECT_TRUE(array.Resize(0));
    EXPECT_EQ(array.GetArray(), nullptr);
}

TEST(FbxArray, AFailedGrowthKeepsTheArray) {
    FbxArray<int> array = Make({1, 2});
    FbxSetReallocHandler([](void*, std::size_t) -> void* { return nullptr; });
    // Two additions have filled a capacity of 2, so the third has to reallocate and meets the
    // failing handler.
    EXPECT_THROW(array.Add(3), std::bad_alloc);
    FbxSetReallocHandler(nullptr);
    EXPECT_EQ(Values(array), (std::vector<int>{1, 2}));
}

TEST(FbxArray, CombinesArraysAlsoWithItself) {
    FbxArray<int> array = Make({1, 2});
    // The source grows while it is being read, so the loop must not chase the new count or keep a
    // pointer into the old block.
    array.AddArray(array);
    EXPECT_EQ(Values(array), (std::vector<int>{1, 2, 1, 2}));
    // 2 is already there, and the second 3 meets the one just added, so a single 3 is appended.
    array.AddArrayNoDuplicate(Make({2, 3, 3}));
    EXPECT_EQ(Values(array), (std::vector<int>{1, 2, 1, 2, 3}));
    // Each value takes out one occurrence, the first: without a 2 the array is 1, 1, 2, 3, and
    // without a 1 it is 1, 2, 3. The 7 is not found and is skipped.
    array.RemoveArray(Make({2, 1, 7}));
    EXPECT_EQ(Values(array), (std::vector<int>{1, 2, 3}));
    const FbxArray<int> copy(array);
    EXPECT_TRUE(copy == array);
    array.RemoveArray(array);
    EXPECT_EQ(array.GetCount(), 0);
    EXPECT_FALSE(copy == array);
}

TEST(FbxArray, FindsClassesWithPadding) {
    struct Padded {
        char mSmall;
        int mLarge;
        bool operator==(const Padded&) const = default;
    };
    FbxArray<Padded> array;
    Padded first, second;
    // Different fill bytes leave the padding between the members unequal while the members match,
    // so a search that compared raw bytes would miss the element.
    std::memset(static_cast<void*>(&first), 0x55, sizeof first);
    std::memset(static_cast<void*>(&second), 0xAA, sizeof second);
    first.mSmall = second.mSmall = 1;
    first.mLarge = second.mLarge = 2;
    array.Add(first);
    EXPECT_EQ(array.Find(second), 0);
}

TEST(FbxArray, Sorts) {
    FbxArray<int> array = Make({3, 1, 2});
    array.Sort([](const void* a, const void* b) {
        return *static_cast<const int*>(a) - *static_cast<const int*>(b);
    });
    EXPECT_EQ(Values(array), (std::vector<int>{1, 2, 3}));
}

}  // namespace
}  // namespace fbxsdk
