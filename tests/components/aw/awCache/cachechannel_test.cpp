// The sample times of a channel, and its samples in memory.
#include <climits>

#include "components/aw/awCache/awCacheChannel.h"
#include "tests/components/aw/awCache/cachetest.h"

namespace fbxsdk {
namespace {

using Times = std::vector<int>;

// Asks for the times one index at a time, so the count and the indexed access have to agree,
// whether the channel computes its times or lists them.
Times AllTimes(const awCacheChannel& channel) {
    Times times(channel.getDataCount());
    for (unsigned i = 0; i < times.size(); ++i)
        channel.getDataTime(i, times[i]);
    return times;
}

TEST(CacheChannel, StaysOnAGridAsLongAsItCan) {
    // Recorded times come back sorted and without doubles. 0, 250, 500, 750 and -250 share a step
    // of 250 and stay regular; 600 after 250 breaks the step, and so does 100 between 0 and 250.
    // In the last case the distance from INT_MIN to INT_MAX doesn't fit an int, so the step can't
    // be computed in that type.
    const struct {
        Times recorded, listed;
        bool regular;
    } cases[] = {
        {{}, {}, true},
        {{0, 250, 500, 250, 750, -250}, {-250, 0, 250, 500, 750}, true},
        {{0, 250, 600}, {0, 250, 600}, false},
        {{0, 250, 500, 100}, {0, 100, 250, 500}, false},
        {{INT_MIN, INT_MAX, 0}, {INT_MIN, 0, INT_MAX}, false},
    };
    for (const auto& test : cases) {
        awCacheChannel channel(L"w", L"", awCacheData::kFloatArray);
        for (const int time : test.recorded)
            channel.addDataTime(time);
        EXPECT_EQ(channel.isRegular(), test.regular);
        EXPECT_EQ(AllTimes(channel), test.listed);
    }
}

TEST(CacheChannel, FindsNeighbours) {
    awCacheChannel channel(L"w", L"", awCacheData::kFloatArray);
    int none;
    // A channel without samples has no neighbours on either side.
    EXPECT_FALSE(channel.getNextTime(-10, none) || channel.getPreviousTime(10, none));
    channel.endTime = 1000;
    channel.samplingRate = 250;
    // Neighbours are strictly before and after: 500 is a sample itself, yet gives 250 and 750.
    // INT_MAX stands for "none", as at 0, which has nothing before it.
    const struct {
        int time, previous, next;
    } cases[] = {{500, 250, 750},       {600, 500, 750},   {0, INT_MAX, 250},
                 {1200, 1000, INT_MAX}, {-10, INT_MAX, 0}, {1000, 750, INT_MAX}};
    const auto check = [&] {
        for (const auto& test : cases) {
            // Both start as INT_MAX, so a call that finds nothing must leave its argument
            // untouched for the table to hold.
            int previous = INT_MAX, next = INT_MAX;
            channel.getPreviousTime(test.time, previous);
            channel.getNextTime(test.time, next);
            EXPECT_EQ(previous, test.previous) << test.time;
            EXPECT_EQ(next, test.next) << test.time;
        }
    };
    check();
    channel.setSamplingType(awCacheChannel::kIrregular);
    // From here the times come from a list instead of start, end and rate, and the answers must
    // not change.
    channel.populateTimeList(0);
    check();
    EXPECT_TRUE(channel.hasTime(750));
}

// Numbers as a description may hold them.
TEST(CacheChannel, TakesAnyNumbers) {
    awCacheChannel channel;
    for (const int rate : {INT_MIN, -1, 0, 1, INT_MAX}) {
        channel.startTime = INT_MIN;
        channel.endTime = INT_MAX;
        channel.samplingRate = rate;
        int time;
        // At rate 1 the range holds 2^32 samples, one more than a 32-bit count can express. The
        // result isn't looked at; the call just has to return.
        channel.getDataCount();
        // At rate INT_MAX the samples are INT_MIN, -1 and 2147483646, so 5 has a neighbour on both
        // sides but is no sample. Rates of zero or less give no neighbours at all.
        EXPECT_EQ(channel.getNextTime(5, time), rate == 1 || rate == INT_MAX);
        EXPECT_EQ(channel.getPreviousTime(5, time), rate > 0);
        EXPECT_EQ(channel.hasTime(5), rate == 1);
    }
}

TEST(CacheChannel, KeepsOneSampleForEachTime) {
    awCacheChannel channel(L"w", L"", awCacheData::kFloatArray);
    float own[] = {1, 2}, other[] = {3, 4}, read[2];
    channel.addArrayData(own, 2, true, 5, true);
    channel.addArrayData(other, 2, false, 0, true);
    // A second sample for time 5 replaces the first: the count stays at 2 and the values read are
    // those of other.
    channel.addArrayData(other, 2, true, 5, true);
    EXPECT_EQ(channel.getDataInMemoryCount(), 2u);
    EXPECT_TRUE(channel.copyArrayDataForTime(read, 2, 5));
    EXPECT_EQ(read[0], 3);
    // Room for one value is too little for a sample of two, so nothing is copied in part.
    EXPECT_FALSE(channel.copyArrayDataForTime(read, 1, 5));
    // The list names the times to keep. With 0 and 5 nothing goes; with 0 alone the sample at 5 is
    // dropped.
    channel.makeRoomInMemoryCache({0, 5});
    EXPECT_EQ(channel.getDataInMemoryCount(), 2u);
    channel.makeRoomInMemoryCache({0});
    unsigned long index;
    EXPECT_FALSE(channel.hasDataInMemoryAtTime(5, index));
}

}  // namespace
}  // namespace fbxsdk
