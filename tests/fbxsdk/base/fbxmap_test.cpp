/*
 * Checks the ordered containers by what they hold after changes. A map is compared with std::map
 * through thousands of random insertions and removals, forwards by Successor and backwards by
 * Predecessor. Smaller cases cover balance, records that stay in place, the union of sets and the
 * map that also finds by value.
 */
#include "fbxsdk/base/fbxmap.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

namespace fbxsdk {
namespace {

// Walks both ways and compares with the standard map.
void ExpectSame(const FbxMap<int, int>& map, const std::map<int, int>& expected) {
    ASSERT_EQ(map.GetSize(), int(expected.size()));
    auto record = map.Begin();
    for (const auto& [key, value] : expected) {
        ASSERT_TRUE(record);
        ASSERT_EQ(record->GetKey(), key);
        ASSERT_EQ(record->GetValue(), value);
        record = record->Successor();
    }
    ASSERT_FALSE(record);
    record = map.Maximum();
    for (auto it = expected.rbegin(); it != expected.rend(); ++it) {
        ASSERT_EQ(record->GetKey(), it->first);
        record = record->Predecessor();
    }
}

TEST(FbxMap, FollowsTheStandardMapThroughRandomChanges) {
    std::mt19937 random(7);
    FbxMap<int, int> map;
    std::map<int, int> expected;
    for (int i = 0; i < 20000; ++i) {
        const int key = int(random() % 300);
        if (random() % 2) {
            // Insert keeps the value of a key that is already there, as emplace does; i differs
            // each time, so an overwritten value would show.
            EXPECT_EQ(map.Insert(key, i)->GetValue(), expected.emplace(key, i).first->second);
        } else {
            EXPECT_EQ(map.Remove(key), expected.erase(key) == 1);
        }
        if (i % 500 == 0) {
            // A failed ASSERT leaves only ExpectSame, so this macro is needed to end the test too.
            ASSERT_NO_FATAL_FAILURE(ExpectSame(map, expected));
        }
        const auto bound = expected.upper_bound(key);
        const auto* record = map.UpperBound(key);
        // Keys run from 0 to 299, so -1 can stand for no greater key.
        ASSERT_EQ(record ? record->GetKey() : -1, bound == expected.end() ? -1 : bound->first);
    }
    const FbxMap<int, int> copy(map);
    map.Clear();
    EXPECT_TRUE(map.Empty());
    ExpectSame(copy, expected);
}

TEST(FbxMap, StaysBalancedUnderAscendingKeys) {
    static int compared = 0;
    struct Counting {
        int operator()(int a, int b) const { return ++compared, a - b; }
    };
    FbxMap<int, int, Counting> map;
    for (int i = 0; i < 100000; ++i) {
        map.Insert(i, i);
    }
    compared = 0;
    map.Find(99999);
    // A red-black tree of 100000 keys is at most 2 * log2(100001), about 33.2, levels deep, while
    // a plain chain would need 100000 comparisons.
    EXPECT_LE(compared, 34);
}

TEST(FbxMap, RecordsStayWhileOthersComeAndGo) {
    FbxMap<FbxString, int, FbxStringCompare> map;
    const auto* kept = map.Insert("m", 1);
    for (const char* key : {"a", "z", "n", "b", "l"}) {
        map[key] = 2;
    }
    map.Remove("n");
    map.Remove("l");
    map.Remove("a");
    EXPECT_EQ(map.Find("m"), kept);
    EXPECT_EQ(kept->GetValue(), 1);
    // Only b, m and z are left, so z follows m.
    EXPECT_STREQ(kept->Successor()->GetKey(), "z");
    EXPECT_EQ(map["new"], 0);
}

TEST(FbxSet, UnitesSets) {
    FbxSet<int> a, b;
    a.Insert(1);
    a.Insert(3);
    b.Insert(2);
    b.Insert(3);
    const FbxSet<int> all = a.Union(b);
    EXPECT_EQ(all.GetSize(), 3);
    EXPECT_EQ(a.GetSize(), 2);
    EXPECT_EQ(all.Begin()->Successor()->GetValue(), 2);
}

TEST(FbxSimpleMap, KeepsTheFirstValueOfAKey) {
    FbxSimpleMap<int, FbxString> map;
    map.Add(2, "two");
    map.Add(2, "other");
    map.Add(1, "two");
    EXPECT_EQ(map.Find(2)->GetValue(), "two");
    // Keys 1 and 2 both hold this value, and the smaller key is found.
    EXPECT_EQ(map.Find(FbxString("two"))->GetKey(), 1);
    EXPECT_EQ(map.Find(FbxString("other")), nullptr);
    map.Remove(nullptr);
    map.Remove(map.GetFirst());
    EXPECT_EQ(map.GetCount(), 1);
    EXPECT_EQ(map.GetNext(map.GetFirst()), nullptr);
}

TEST(FbxSimpleMap, RemovesARecordWhoseKeyOwnsMemory) {
    FbxSimpleMap<FbxString, int, FbxStringCompareNoCase> map;
    map.Add("Key", 1);
    // The record holds the key, which must not be read again once the record is destroyed.
    map.Remove(map.Find("kEY"));
    EXPECT_EQ(map.GetCount(), 0);
}

}  // namespace
}  // namespace fbxsdk
