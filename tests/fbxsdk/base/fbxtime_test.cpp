/*
 * Checks FbxTime, its table of frame rates and FbxTimeSpan. A time is a whole number of ticks,
 * 141120000 to the second, so that the frames of the listed rates last whole ticks as well. Modes
 * select a rate, eDefaultMode leads to the global one, and eCustom uses a rate that the caller
 * sets. These settings outlive a test, which is why the tests that use them share a fixture, while
 * the span tests do without it.
 */
#include "fbxsdk/base/fbxtime.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>

namespace fbxsdk {
namespace {

// The global mode, protocol and custom rate belong to the process: every test gives them back.
class FbxTimeTest : public testing::Test {
protected:
    // The order matters: the first call is there for the custom rate of 12.5, and the second then
    // leaves the custom mode again.
    ~FbxTimeTest() override {
        FbxSetGlobalTimeMode(FbxTime::eCustom, 12.5);
        FbxSetGlobalTimeMode(FbxTime::eFrames30);
        FbxSetGlobalTimeFormat(FbxTime::eFrameCount);
    }
};

TEST_F(FbxTimeTest, ConvertsSeconds) {
    // A frame at 30 a second lasts 141120000 / 30 = 4704000 ticks, one at 24 a second 5880000.
    const struct {
        double mSeconds;
        std::int64_t mTicks;
    } cases[] = {{1.0, 141120000}, {-1.0, -141120000}, {1.0 / 30, 4704000}, {1.0 / 24, 5880000}};
    for (const auto& test : cases) {
        FbxTime time;
        time.SetSecondDouble(test.mSeconds);
        EXPECT_EQ(time.Get(), test.mTicks);
    }
    EXPECT_EQ(FbxTime(70560000).GetSecondDouble(), 0.5);
    EXPECT_EQ(FbxTime(FbxTime::kInfinite).GetSecondCount(), 65358361939);
}

TEST_F(FbxTimeTest, EveryRateMakesWholeFrames) {
    for (int i = 1; i < FbxTime::eModesCount; ++i) {
        const auto mode = FbxTime::EMode(i);
        const double rate = FbxTime::GetFrameRate(mode);
        // This mode has no frame length, so there is nothing to divide by its rate.
        if (mode == FbxTime::eFrames30Drop) {
            EXPECT_EQ(FbxTime::GetOneFrameValue(mode), 0);
            continue;
        }
        EXPECT_NEAR(double(FbxTime::GetOneFrameValue(mode)), 141120000 / rate, 1e-6) << i;
    }
}

TEST_F(FbxTimeTest, CountsFrames) {
    FbxTime time;
    time.SetFrame(30, FbxTime::eFrames30);
    EXPECT_EQ(time.Get(), 141120000);
    // One NTSC frame is 4708704 ticks, a thousandth more than 4704000, and 30 of them make
    // 141261120.
    time.SetFrame(30, FbxTime::eNTSCDropFrame);
    EXPECT_EQ(time.Get(), 141261120);
    // Without a frame length the call can't set anything, so the time keeps its former value.
    time.SetFrame(5, FbxTime::eFrames30Drop);
    EXPECT_EQ(time.Get(), 141261120);
    time.SetFramePrecise(0.5, FbxTime::eFrames24);
    EXPECT_EQ(time.Get(), 2940000);
    EXPECT_EQ(time.GetFrameCountPrecise(FbxTime::eFrames24), 0.5);
    // One tick more than a frame below zero is still -1: the count is cut toward zero, not down to
    // -2.
    EXPECT_EQ(FbxTime(-5880001).GetFrameCount(FbxTime::eFrames24), -1);
    EXPECT_EQ(FbxTime(4704000).GetFieldCount(FbxTime::eFrames30), 2);
    // Modes without a frame length answer with 0 or null, and so do numbers outside the
    // enumeration such as -1 and 99.
    for (const int mode : {-1, 7, 19, 99}) {
        EXPECT_EQ(FbxTime(4704000).GetFrameCount(FbxTime::EMode(mode)), 0);
        EXPECT_EQ(FbxTime::GetFrameRate(FbxTime::EMode(mode)), 0.0);
        EXPECT_EQ(FbxGetTimeModeName(FbxTime::EMode(mode)), nullptr);
    }
    // Half a frame, 2352000 of 4704000 ticks, is rounded up; one tick less is rounded down. With
    // false the part of a frame is cut off instead.
    EXPECT_EQ(FbxTime(2352000).GetFramedTime(), FbxTime(4704000));
    EXPECT_EQ(FbxTime(2351999).GetFramedTime(), FbxTime());
    EXPECT_EQ(FbxTime(4703999).GetFramedTime(false), FbxTime());
}

TEST_F(FbxTimeTest, AcceptsCustomRatesOfWholeTicks) {
    // Relies on the custom rate of 12.5 that the fixture leaves behind: 141120000 / 12.5 =
    // 11289600.
    EXPECT_EQ(FbxTime::GetOneFrameValue(FbxTime::eCustom), 11289600);
    // 141120000 / 7.3 isn't whole, so the rate is refused and 12.5 stays. The mode changes
    // nevertheless, as the next check shows through eDefaultMode.
    FbxSetGlobalTimeMode(FbxTime::eCustom, 7.3);
    EXPECT_EQ(FbxTime::GetFrameRate(FbxTime::eDefaultMode), 12.5);
    // One setter ignores a second custom rate, the other one applies it.
    FbxSetGlobalTimeMode(FbxTime::eFrames30);
    // This call changes the mode and so takes 24. In the next one the mode is custom already, and
    // 25 is ignored.
    FbxTime::SetGlobalTimeMode(FbxTime::eCustom, 24);
    FbxTime::SetGlobalTimeMode(FbxTime::eCustom, 25);
    EXPECT_EQ(FbxTime::GetFrameRate(FbxTime::eCustom), 24.0);
    FbxSetGlobalTimeMode(FbxTime::eCustom, 25);
    EXPECT_EQ(FbxTime::GetFrameRate(FbxTime::eCustom), 25.0);
    EXPECT_FALSE(FbxIsValidCustomFrameRate(INFINITY));
    double nearest = 0;
    // A refused rate moves up to a whole one here, 7.3 to 8, and anything far below ends at 1.
    // Rates that are too high and NaN have no neighbour.
    EXPECT_TRUE(FbxGetNearestCustomFrameRate(7.3, nearest));
    EXPECT_EQ(nearest, 8.0);
    EXPECT_TRUE(FbxGetNearestCustomFrameRate(-1e300, nearest));
    EXPECT_EQ(nearest, 1.0);
    EXPECT_FALSE(FbxGetNearestCustomFrameRate(6000, nearest));
    EXPECT_FALSE(FbxGetNearestCustomFrameRate(NAN, nearest));
}

TEST_F(FbxTimeTest, FindsModes) {
    // The free function takes eDefaultMode literally, while the static method looks up the global
    // mode, here 30 frames.
    EXPECT_EQ(FbxGetFrameRate(FbxTime::eDefaultMode), 0.0);
    EXPECT_EQ(FbxTime::GetFrameRate(FbxTime::eDefaultMode), 30.0);
    EXPECT_EQ(FbxGetTimeModeFromFrameRate("29.97 drop"), FbxTime::eNTSCDropFrame);
    EXPECT_EQ(FbxGetTimeModeFromFrameRate("NTSC Drop"), FbxTime::eNTSCDropFrame);
    // An unlisted rate has a side effect: it becomes the custom rate. "abc" below also yields
    // eCustom but leaves the 15 in place.
    EXPECT_EQ(FbxGetTimeModeFromFrameRate("15"), FbxTime::eCustom);
    EXPECT_STREQ(FbxGetGlobalFrameRateString(FbxTime::eCustom), "15");
    EXPECT_EQ(FbxGetTimeModeFromFrameRate("abc"), FbxTime::eCustom);
    EXPECT_EQ(FbxTime::GetFrameRate(FbxTime::eCustom), 15.0);
    EXPECT_EQ(FbxGetTimeModeFromOldValue(10), FbxTime::eFrames30);
    EXPECT_EQ(FbxGetTimeModeFromOldValue(4), FbxTime::eNTSCDropFrame);
    EXPECT_EQ(FbxGetTimeModeFromOldValue(0), FbxTime::eDefaultMode);
    // 30000 / 1001 is about 29.97003, well within 0.01 of the rate asked for.
    EXPECT_EQ(FbxTime::ConvertFrameRateToTimeMode(29.97, 0.01), FbxTime::eNTSCDropFrame);
    EXPECT_EQ(FbxTime::ConvertFrameRateToTimeMode(0, 0), FbxTime::eFrames30Drop);
    // No listed rate lies within 0.1 of 31, which gives eDefaultMode.
    EXPECT_EQ(FbxTime::ConvertFrameRateToTimeMode(31, 0.1), FbxTime::eDefaultMode);
}

TEST_F(FbxTimeTest, ListsModeNames) {
    char names[200];
    FbxGetControlStringList(names, sizeof names, FbxTime::eFrameCount);
    EXPECT_EQ(std::strlen(names), 127u);
    EXPECT_EQ(std::strncmp(names, "120 fps~100 fps~60 fps~", 23), 0);
    // Eight bytes hold just the seven characters of the first name and the closing zero.
    FbxGetControlStringList(names, 8, FbxTime::eSMPTE);
    EXPECT_STREQ(names, "120 fps");
    FbxGetControlStringList(names, sizeof names, FbxTime::eDefaultProtocol);
    EXPECT_STREQ(names, "");
    EXPECT_EQ(FbxGetFrameRateStringListIndex(FbxTime::eFrames30), 5);
}

// Whole rates get the denominator 1, others 100000000. Where the numerator would pass the 32 bits
// of an unsigned, both are halved until it fits: 62.5 would need 6250000000, so it becomes
// 3125000000 / 50000000, and 120000 / 1001 needs two halvings.
TEST_F(FbxTimeTest, GivesRatesAsFractions) {
    const struct {
        double mRate;
        unsigned mNumerator, mDenominator;
    } cases[] = {{30, 30, 1},
                 {30000.0 / 1001, 2997002997, 100000000},
                 {24000.0 / 1001, 2397602397, 100000000},
                 {60000.0 / 1001, 2997002997, 50000000},
                 {120000.0 / 1001, 2997002997, 25000000},
                 {12.5, 1250000000, 100000000},
                 {62.5, 3125000000, 50000000}};
    for (const auto& test : cases) {
        FbxTimeModeObject row;
        unsigned numerator = 0, denominator = 0;
        row.Init(test.mRate, "", FbxTime::eCustom, eOldDefaultMode, "", 0);
        row.GetNumDen(numerator, denominator);
        EXPECT_EQ(numerator, test.mNumerator) << test.mRate;
        EXPECT_EQ(denominator, test.mDenominator) << test.mRate;
    }
}

FbxTimeSpan Span(std::int64_t start, std::int64_t stop) {
    return {FbxTime(start), FbxTime(stop)};
}

// The smaller time belongs to the span and the larger one doesn't, whichever of them is the start.
TEST(FbxTimeSpan, KnowsItsDirection) {
    EXPECT_TRUE(Span(0, 10).IsInside(FbxTime(0)));
    EXPECT_FALSE(Span(0, 10).IsInside(FbxTime(10)));
    EXPECT_TRUE(Span(10, 0).IsInside(FbxTime(0)));
    EXPECT_FALSE(Span(10, 0).IsInside(FbxTime(10)));
}

// A common part exists only between spans of the same direction and keeps that direction. Spans
// that don't meet, or that run against each other, give (0, 0).
TEST(FbxTimeSpan, CombinesSpans) {
    EXPECT_EQ(Span(0, 10).Intersect(Span(5, 20)), Span(5, 10));
    EXPECT_EQ(Span(0, 10).Intersect(Span(20, 30)), Span(0, 0));
    EXPECT_EQ(Span(0, 10).Intersect(Span(10, 0)), Span(0, 0));
    EXPECT_EQ(Span(10, 0).Intersect(Span(20, 5)), Span(10, 5));
    FbxTimeSpan span = Span(0, 10);
    span.UnionAssignment(Span(5, 20));
    EXPECT_EQ(span, Span(0, 20));
    // With 0 as second argument the later start and the earlier stop remain: (0, 20) and (5, 30)
    // give (5, 20).
    span.UnionAssignment(Span(5, 30), 0);
    EXPECT_EQ(span, Span(5, 20));
}

}  // namespace
}  // namespace fbxsdk
