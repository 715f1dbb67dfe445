/*
 * Checks the atomic operations, the memory pool and the thread class. The pool is tested first on
 * one thread, where the order of blocks is predictable, and then with several threads that each
 * hold one block at a time. The thread tests count the runs of a function, and use short sleeps to
 * give a wrong start or an early end time to show up.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxatomop.h"
#include "fbxsdk/base/fbxmemorypool.h"
#include "fbxsdk/base/fbxspinlock.h"
#include "fbxsdk/base/fbxthread.h"

namespace fbxsdk {
namespace {

TEST(FbxAtomOp, ReturnsTheOldOrTheNewValue) {
    std::int64_t word = 10;
    EXPECT_EQ(FbxAtomOp::FetchAndAdd(&word, 5), 10);
    EXPECT_EQ(FbxAtomOp::AddAndFetch(&word, 5), 20);
    EXPECT_FALSE(FbxAtomOp::CompareAndSwap(&word, 9, 1));
    EXPECT_TRUE(FbxAtomOp::CompareAndSwap(&word, 20, 12));
    // 12 & 6 is 4, so the word becomes ~4 = -5. A nand with 0 then gives -1, all bits set, from
    // which & 6 leaves 6 and ^ 3 makes 5.
    EXPECT_EQ(FbxAtomOp::FetchAndNand(&word, 6), 12);
    EXPECT_EQ(word, ~(12 & 6));
    EXPECT_EQ(FbxAtomOp::NandAndFetch(&word, 0), -1);
    EXPECT_EQ(FbxAtomOp::AndAndFetch(&word, 6), 6);
    EXPECT_EQ(FbxAtomOp::XorAndFetch(&word, 3), 5);
    EXPECT_EQ(FbxAtomOp::Dec(&word), 4);
    EXPECT_EQ(FbxAtomOp::TestAndSet(&word), 4);
    EXPECT_EQ(word, 1);
}

TEST(FbxMemoryPool, HandsOutTheBlockReleasedLast) {
    for (const bool concurrent : {false, true}) {
        FbxMemoryPool pool(24, 0, true, concurrent);
        // Pop takes only blocks that are already free, so it returns null here, while Allocate
        // makes a new block.
        EXPECT_EQ(pool.Pop(), nullptr);
        void* first = pool.Allocate();
        void* second = pool.Allocate();
        pool.Release(first);
        pool.Release(second);
        EXPECT_EQ(pool.GetFreeCount(), 2);
        EXPECT_EQ(pool.Allocate(), second);
        EXPECT_EQ(pool.Allocate(), first);
        EXPECT_EQ(pool.GetFreeCount(), 0);
        pool.Release(first);
        // A block can also be freed directly instead of going back to the pool.
        FbxFree(second);
    }
}

TEST(FbxMemoryPool, AFixedPoolEnds) {
    FbxMemoryPool pool(8, 3, false, false);
    EXPECT_EQ(pool.GetFreeCount(), 3);
    // Pop takes a block but leaves the free count at 3. Two more blocks can be allocated before
    // the pool ends, as it may not grow.
    void* popped = pool.Pop();
    EXPECT_EQ(pool.GetFreeCount(), 3);
    void* blocks[] = {pool.Allocate(), pool.Allocate()};
    EXPECT_EQ(pool.Allocate(), nullptr);
    pool.Release(blocks[0]);
    EXPECT_EQ(pool.Allocate(), blocks[0]);
    for (void* block : {popped, blocks[0], blocks[1]}) {
        pool.Release(block);
    }
}

TEST(FbxMemoryPool, ServesSeveralThreads) {
    FbxMemoryPool pool(sizeof(int));
    std::vector<std::thread> threads;
    std::atomic<int> mixedUp = 0;
    for (int id = 0; id < 4; ++id) {
        threads.emplace_back([&pool, &mixedUp, id] {
            for (int i = 0; i < 2000; ++i) {
                int* block = static_cast<int*>(pool.Allocate());
                *block = id;
                // Yielding while the block is held gives the other threads a chance to overwrite
                // it if two of them were given the same one.
                std::this_thread::yield();
                if (*block != id) ++mixedUp;
                pool.Release(block);
            }
        });
    }
    for (std::thread& thread : threads) {
        thread.join();
    }
    EXPECT_EQ(mixedUp, 0);
    // Each of the four threads holds at most one block, so no more than four are ever needed.
    EXPECT_LE(pool.GetFreeCount(), 4);
}

void Count(void* argument) {
    ++*static_cast<std::atomic<int>*>(argument);
}

TEST(FbxThread, WaitsForResume) {
    std::atomic<int> runs = 0;
    FbxThread thread(Count, &runs, true);
    // Gives a thread that wrongly started at once the time to count.
    FbxSleep(50);
    EXPECT_EQ(runs, 0);
    EXPECT_TRUE(thread.Resume());
    EXPECT_TRUE(thread.Join());
    EXPECT_EQ(runs, 1);
    EXPECT_FALSE(thread.Join());
}

TEST(FbxThread, ItsEndWaitsForARunningFunction) {
    std::atomic<int> runs = 0;
    {
        FbxThread thread(
            [](void* argument) {
                FbxSleep(100);
                Count(argument);
            },
            &runs, FbxThread::eLow);
    }
    // The function counts only after its sleep, so a count of 1 right after the scope shows that
    // the destructor waited.
    EXPECT_EQ(runs, 1);
    { const FbxThread suspended(Count, &runs, true); }
    // A suspended thread can be destroyed or killed without its function ever running, so the
    // count stays at 1.
    EXPECT_TRUE(FbxThread(Count, &runs, true).Kill());
    EXPECT_EQ(runs, 1);
}

}  // namespace
}  // namespace fbxsdk
