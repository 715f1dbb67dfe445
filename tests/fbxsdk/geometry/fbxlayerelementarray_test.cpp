/*
 * Exercises the typed array that holds an element's values: access, growth, refused arguments,
 * locks, buffers and copies. A call that fails returns -1, null or false and leaves its reason in
 * the status. Readers keep writers out, and a read-write lock keeps out both, so even GetCount
 * answers -1; the tests use that to show that a lock is there or gone. GetLocked lends the storage
 * or a converted buffer together with a lock, and Release ends both.
 */
#include "fbxsdk/geometry/fbxlayerelementarray.h"

#include <gtest/gtest.h>

#include <new>
#include <vector>

namespace fbxsdk {
namespace {

using Array = FbxLayerElementArray;
using Ints = FbxLayerElementArrayTemplate<int>;

// Values reads past the locks, so this works on an array that is locked at the moment.
std::vector<int> ValuesOf(const Ints& array) {
    const auto values = array.Values();
    return {values.begin(), values.end()};
}

void Fill(Ints& array, std::initializer_list<int> values) {
    for (const int value : values) {
        array.Add(value);
    }
}

TEST(FbxLayerElementArrayTest, KeepsElementsInOrder) {
    Ints array;
    EXPECT_EQ(array.GetCount(), 0);
    Fill(array, {1, 2, 4, 5, 2, 7, 8, 9, 10});
    // Turns the front into 1 2 3 4 5 2 7. The array then has ten elements, so an insertion at 10
    // appends, and RemoveAt(5) returns the second 2.
    EXPECT_EQ(array.InsertAt(2, 3), 2);
    EXPECT_EQ(array.InsertAt(10, 11), 10);
    EXPECT_EQ(array.RemoveAt(5), 2);
    EXPECT_TRUE(array.RemoveIt(10));
    EXPECT_FALSE(array.RemoveIt(10));
    array.SetAt(0, -1);
    array[1] = -2;
    EXPECT_EQ(ValuesOf(array), (std::vector<int>{-1, -2, 3, 4, 5, 7, 8, 9, 11}));
    EXPECT_EQ(array.Find(5), 4);
    EXPECT_EQ(array.FindBefore(4, -1), 0);
    EXPECT_EQ(array.FindAfter(4, -1), -1);
    // No lock was taken in this test, so this status alone doesn't prove that there is one.
    EXPECT_EQ(array.GetStatus(), Array::eReadRefused);
}

TEST(FbxLayerElementArrayTest, TakesAnElementOfItsOwn) {
    Ints array;
    Fill(array, {1, 2, 3, 4});
    // The argument refers into the storage that Add may have to move to make room, so its value
    // must be secured first.
    array.Add(array[0]);
    EXPECT_EQ(ValuesOf(array), (std::vector<int>{1, 2, 3, 4, 1}));
}

TEST(FbxLayerElementArrayTest, NewElementsAreZero) {
    Ints array;
    Fill(array, {7, 8, 9});
    // The 8 and 9 are cut off and must not come back from the old storage when the array grows
    // again.
    array.SetCount(1);
    array.SetCount(3);
    EXPECT_EQ(ValuesOf(array), (std::vector<int>{7, 0, 0}));
    array.SetAt(2, 5);
    array.Resize(2);
    array.Resize(30);
    array.AddMultiple(2);
    EXPECT_EQ(array.GetCount(), 32);
    EXPECT_EQ(array.GetAt(2), 0);
    EXPECT_EQ(array.GetAt(31), 0);
    array.SetCount(-4);
    EXPECT_EQ(array.GetCount(), 0);
}

TEST(FbxLayerElementArrayTest, RefusesBadArguments) {
    Ints array;
    Fill(array, {1, 2});
    const double wrong = 3.0;
    EXPECT_EQ(array.InsertAt(3, 5), -1);
    EXPECT_EQ(array.GetStatus(), Array::eBadArgument);
    EXPECT_EQ(static_cast<Array&>(array).Add(&wrong, eFbxDouble), -1);
    EXPECT_EQ(array.GetStatus(), Array::eWrongType);
    // Starts at 77 so that the 0 below must have been written by the failed GetAt.
    int buffer = 77;
    void* item = &buffer;
    EXPECT_FALSE(static_cast<Array&>(array).GetAt(2, &item, eFbxInt));
    EXPECT_EQ(buffer, 0);
    array[9] = 4;
    EXPECT_EQ(ValuesOf(array), (std::vector<int>{1, 2}));
}

TEST(FbxLayerElementArrayTest, LocksKeepOthersOut) {
    Ints array;
    Fill(array, {1, 2});
    ASSERT_EQ(array.ReadLock(), 1);
    EXPECT_EQ(array.Add(3), -1);
    EXPECT_EQ(array.GetStatus(), Array::eWriteRefused);
    EXPECT_FALSE(array.ReadWriteLock());
    EXPECT_EQ(array.GetCount(), 2);
    EXPECT_EQ(array.ReadUnlock(), 0);

    ASSERT_TRUE(array.ReadWriteLock());
    EXPECT_EQ(array.GetCount(), -1);
    EXPECT_EQ(array.GetStatus(), Array::eReadRefused);
    EXPECT_EQ(array.ReadLock(), 0);
    // Whoever saves the array still finds its values.
    EXPECT_EQ(ValuesOf(array), (std::vector<int>{1, 2}));
    array.ReadWriteUnlock();
    EXPECT_FALSE(array.IsInUse());
}

TEST(FbxLayerElementArrayTest, HandsOutItsStorage) {
    Ints array;
    EXPECT_EQ(array.GetLocked(Array::eReadLock), nullptr);
    EXPECT_FALSE(array.IsInUse());
    Fill(array, {1, 2, 3});

    int* values = array.GetLocked(Array::eReadWriteLock);
    ASSERT_NE(values, nullptr);
    values[1] = 20;
    EXPECT_EQ(array.GetCount(), -1);
    int other = 0;
    int* stranger = &other;
    // A pointer that GetLocked didn't hand out is refused and left as it is, and the real buffer
    // stays lent.
    array.Release(&stranger);
    EXPECT_EQ(array.GetStatus(), Array::eUnknownBuffer);
    EXPECT_EQ(stranger, &other);
    array.Release(&values);
    EXPECT_EQ(values, nullptr);
    EXPECT_EQ(ValuesOf(array), (std::vector<int>{1, 20, 3}));

    // A buffer that is just for writing starts with zeros: the 20 in place 1 isn't shown.
    values = array.GetLocked(Array::eWriteLock);
    ASSERT_NE(values, nullptr);
    EXPECT_EQ(values[1], 0);
    EXPECT_EQ(array.Add(4), -1);
    EXPECT_EQ(array.GetStatus(), Array::eBufferOut);
    EXPECT_EQ(array.GetLocked(Array::eWriteLock), nullptr);
    array.Release(&values);
    EXPECT_EQ(array.GetCount(), 3);
}

TEST(FbxLayerElementArrayTest, ConvertsForOtherTypes) {
    Ints array;
    Fill(array, {1, 2});
    void* data = array.GetLocked(Array::eReadLock, eFbxDouble);
    ASSERT_NE(data, nullptr);
    EXPECT_EQ(static_cast<double*>(data)[1], 2.0);
    EXPECT_EQ(array.GetStride(), sizeof(double));
    array.Release(&data, eFbxDouble);
    EXPECT_EQ(array.GetStride(), sizeof(int));

    // The doubles are a converted copy, so the 5.0 reaches the ints when Release converts them
    // back.
    data = array.GetLocked(Array::eReadWriteLock, eFbxDouble);
    ASSERT_NE(data, nullptr);
    static_cast<double*>(data)[0] = 5.0;
    array.Release(&data, eFbxDouble);
    EXPECT_EQ(ValuesOf(array), (std::vector<int>{5, 2}));
    EXPECT_FALSE(array.IsInUse());

    // One that nobody gives back ends with the array.
    EXPECT_NE(array.GetLocked(Array::eReadLock, eFbxFloat), nullptr);
    // What doesn't convert leaves no lock behind.
    Ints other;
    Fill(other, {1});
    EXPECT_EQ(other.GetLocked(Array::eReadWriteLock, eFbxReference), nullptr);
    // A lock left behind would make this -1.
    EXPECT_EQ(other.GetCount(), 1);
}

TEST(FbxLayerElementArrayTest, ComparesOnlyElementsOfOneSize) {
    Ints ints;
    FbxLayerElementArrayTemplate<double> doubles;
    FbxLayerElementArrayTemplate<bool> bools;
    Ints same;
    // With zeros everywhere and equal counts, the arrays differ in nothing but their element
    // types, so a comparison of the bytes they have in common would call them equal.
    for (int i = 0; i < 4; ++i) {
        ints.Add(0);
        same.Add(0);
        doubles.Add(0.0);
        bools.Add(false);
    }
    EXPECT_TRUE(ints.IsEqual(same));
    EXPECT_FALSE(doubles.IsEqual(bools));
    EXPECT_FALSE(ints.IsEqual(bools));
    same[3] = 1;
    EXPECT_FALSE(ints.IsEqual(same));
    EXPECT_TRUE(Ints().IsEqual(Ints()));
}

TEST(FbxLayerElementArrayTest, CopiesToPlainArraysOfItsType) {
    Ints array;
    Fill(array, {3, 1, 2});
    FbxArray<int> plain;
    plain.Add(9);
    array.CopyTo(plain);
    EXPECT_EQ(std::vector<int>(plain.begin(), plain.end()), (std::vector<int>{3, 1, 2}));
    FbxArray<double> other;
    other.Add(9);
    array.CopyTo(other);
    // The 9 is gone: a target of the wrong type is emptied rather than left as it was.
    EXPECT_EQ(other.GetCount(), 0);
    EXPECT_EQ(array.GetStatus(), Array::eWrongType);
}

TEST(FbxLayerElementArrayTest, AssignmentCopiesValuesUnlessLocked) {
    Ints from;
    Ints to;
    Fill(from, {1, 2, 3, 4, 5});
    Fill(to, {9});
    to.ReadLock();
    to = from;
    EXPECT_EQ(ValuesOf(to), (std::vector<int>{9}));
    to.ReadUnlock();
    // The reader of a copy doesn't care who has locked the original.
    ASSERT_TRUE(from.ReadWriteLock());
    to = from;
    EXPECT_EQ(ValuesOf(to), (std::vector<int>{1, 2, 3, 4, 5}));
}

TEST(FbxLayerElementArrayTest, AFailedAllocationLeavesNoLock) {
    FbxLayerElementArrayTemplate<FbxVector4> array;
    array.Add(FbxVector4(1, 2, 3, 4));
    static bool isExhausted = false;
    const FbxReallocProc former = FbxGetReallocHandler();
    static FbxReallocProc next = nullptr;
    // Requests go on to whichever handler was there before, or to the default one, until
    // isExhausted is set.
    next = former ? former : FbxGetDefaultReallocHandler();
    FbxSetReallocHandler(
        [](void* block, std::size_t size) { return isExhausted ? nullptr : next(block, size); });
    isExhausted = true;
    EXPECT_THROW(array.Resize(1000), std::bad_alloc);
    isExhausted = false;
    FbxSetReallocHandler(former);
    // The count of 1 shows two things: the failed growth left the old content, and no lock hides
    // it.
    EXPECT_EQ(array.GetCount(), 1);
    EXPECT_EQ(array.GetAt(0)[3], 4.0);
    EXPECT_FALSE(array.IsInUse());
}

}  // namespace
}  // namespace fbxsdk
