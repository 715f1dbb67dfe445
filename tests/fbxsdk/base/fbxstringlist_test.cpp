/*
 * Checks a list of texts that each carry a number as reference. The list can be filled entry by
 * entry or from one text with ~ between the entries, and it can be sorted and searched by text or
 * by reference. Searches differ in whether they heed case, and index errors differ in whether they
 * return a value or throw. The last test relies on InsertAt and RemoveAt being the virtual calls
 * through which the other changes pass.
 */
#include "fbxsdk/base/fbxstringlist.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace fbxsdk {
namespace {

// Needs a text at each index below GetCount, since a std::string can't be built from null.
std::vector<std::string> Texts(const FbxStringList& list) {
    std::vector<std::string> texts;
    for (int i = 0; i < list.GetCount(); ++i) {
        texts.emplace_back(list.GetStringAt(i));
    }
    return texts;
}

TEST(FbxStringList, ReadsItsTextForm) {
    // The result is the index of the last entry, and 0 also for an empty list. A ~ at the end
    // closes its entry and starts no new one, so "a~" holds one entry while "~a" holds two.
    const struct {
        const char* mText;
        std::vector<std::string> mEntries;
        int mResult;
    } cases[] = {{"a~~b", {"a", "", "b"}, 2}, {"a~", {"a"}, 0}, {"~a", {"", "a"}, 1}, {"", {}, 0}};
    for (const auto& test : cases) {
        FbxStringList list;
        // This entry must be gone after SetText, which replaces the content.
        list.Add("old", 5);
        EXPECT_EQ(list.SetText(test.mText), test.mResult) << test.mText;
        EXPECT_EQ(Texts(list), test.mEntries) << test.mText;
    }
    FbxStringList list;
    list.SetText("x~y~z");
    FbxString text("p");
    list.GetText(text);
    EXPECT_STREQ(text, "px~y~z");
}

TEST(FbxStringList, SortsAndSearchesWithoutCase) {
    FbxStringList list;
    list.Add("b", 1);
    list.Add("A", 2);
    list.Add("c", 3);
    list.Sort();
    EXPECT_EQ(Texts(list), (std::vector<std::string>{"A", "b", "c"}));
    ASSERT_TRUE(list.FindEqual("B"));
    // The reference moves with its text: b still has 1 after sorting.
    EXPECT_EQ((*list.FindEqual("B"))->mReference, 1u);
    EXPECT_EQ(list.FindCaseSensitive("B"), nullptr);
    EXPECT_EQ(list.FindIndex("B"), -1);
    EXPECT_EQ(list.FindReference("c"), 3u);
    // 0 stands for a text that isn't there, so a stored reference of 0 looks the same.
    EXPECT_EQ(list.FindReference("d"), 0u);
    // The cast picks the search by reference; 2 belongs to "A", now first.
    EXPECT_EQ(list.FindIndex(std::uint64_t(2)), 0);
}

TEST(FbxStringList, ChecksIndices) {
    FbxStringList list;
    list.Add("a");
    EXPECT_EQ(list.GetStringAt(1), nullptr);
    EXPECT_FALSE(list.SetStringAt(1, "x"));
    // A negative index throws, whereas one past the end gave null above.
    EXPECT_THROW(list.GetStringAt(-1), std::runtime_error);
    EXPECT_THROW(list.GetReferenceAt(1), std::runtime_error);
    EXPECT_EQ(list.InsertAt(-1, "x"), -1);
    list.RemoveLast();
    EXPECT_THROW(list.RemoveLast(), std::runtime_error);
}

TEST(FbxStringList, CopiesOwnTheirItems) {
    FbxStringList list;
    list.Add("a", 1);
    list.Add("b", 2);
    FbxStringList copy(list);
    copy.SetStringAt(0, "changed");
    EXPECT_TRUE(copy.Remove("b"));
    EXPECT_FALSE(copy.Remove("b"));
    EXPECT_EQ(Texts(list), (std::vector<std::string>{"a", "b"}));
    copy = list;
    EXPECT_EQ(copy.GetReferenceAt(1), 2u);
}

TEST(FbxStringList, DerivedListsSeeEveryChange) {
    // Counts the virtual calls. Two entries from SetText and one from Add make 3; Remove and
    // RemoveLast make 2. A base method that changed the list directly would lower these counts.
    struct Watched : FbxStringList {
        int InsertAt(int index, const char* text, std::uint64_t reference) override {
            ++mAdded;
            return FbxStringList::InsertAt(index, text, reference);
        }
        void RemoveAt(int index) override {
            ++mRemoved;
            FbxStringList::RemoveAt(index);
        }
        int mAdded = 0;
        int mRemoved = 0;
    };
    Watched list;
    list.SetText("a~b");
    list.Add("c");
    list.Remove("a");
    list.RemoveLast();
    EXPECT_EQ(list.mAdded, 3);
    EXPECT_EQ(list.mRemoved, 2);
}

}  // namespace
}  // namespace fbxsdk
