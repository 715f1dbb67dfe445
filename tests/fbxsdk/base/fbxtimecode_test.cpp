/*
 * Checks the way from ticks to labels and texts and back, for plain frame numbers and for hours,
 * minutes, seconds and frames. SetTime and GetTime work with the parts, GetTimeString and
 * SetTimeString with texts, and the FbxTC functions with NTSC drop frame labels and the older time
 * unit. Many tests go round in a circle, so a change to a writer usually needs the matching change
 * to its reader. Negative times need care, because they are written in two different forms.
 */
#include "fbxsdk/base/fbxtimecode.h"

#include <gtest/gtest.h>

#include <string>
#include <tuple>

#include "fbxsdk/base/fbxtime.h"

namespace fbxsdk {
namespace {

// 3600 seconds of 141120000 ticks.
constexpr std::int64_t kHour = 508032000000;

// The result is copied into a std::string before the local buffer goes away.
std::string Text(std::int64_t ticks, int info, FbxTime::EMode mode, FbxTime::EProtocol protocol) {
    char text[64];
    return FbxTime(ticks).GetTimeString(text, sizeof text, info, mode, protocol);
}

TEST(Timecode, LabelsComeBackInEveryMode) {
    for (int i = 1; i < FbxTime::eModesCount; ++i) {
        const auto mode = FbxTime::EMode(i);
        if (mode == FbxTime::eFrames30Drop) continue;
        // The highest frame label within a second: 29.97 rounds to 30 and gives 29.
        const int last = int(FbxTime::GetFrameRate(mode) + 0.5) - 1;
        using Label = std::tuple<int, int, int, int>;
        // The labels lie around the places where drop frame counting skips numbers: before and
        // after a plain minute, and before and after the tenth one. Hours of -1 and 123 test the
        // sign and a third digit.
        for (const auto& [hours, minutes, seconds, frame] :
             {Label(0, 0, 0, 0), Label(0, 0, 59, last), Label(0, 1, 0, 2), Label(0, 9, 59, last),
              Label(0, 10, 0, 0), Label(-1, 59, 59, last), Label(123, 45, 6, 7)}) {
            // At a custom rate of 12.5, thirteen frames last 1.04 seconds, so not every second has
            // a frame 12.
            if (mode == FbxTime::eCustom && frame == last) continue;
            FbxTime time;
            time.SetTime(hours, minutes, seconds, frame, 0, 25, mode);
            int h, m, s, f, field, residual;
            ASSERT_TRUE(time.GetTime(h, m, s, f, field, residual, mode));
            EXPECT_EQ(Label(h, m, s, f), Label(hours, minutes, seconds, frame)) << "mode " << i;
            EXPECT_EQ(residual, 25) << "mode " << i;
        }
    }
}

TEST(Timecode, DropFrameLeavesLabelsOut) {
    // Labels 0 and 1 don't exist at the start of minute 1 and are read as 2, which is frame 1800:
    // 1800 * 4708704 = 8475667200.
    for (const int frame : {0, 1, 2}) {
        EXPECT_EQ(FbxTCSetMNTSC(0, 1, 0, frame, 0), 8475667200);
    }
    // Nine of ten minutes leave out two labels, so ten minutes have 18000 - 18 = 17982 frames. An
    // hour has six times as many, 107892.
    EXPECT_EQ(FbxTCSetMNTSC(0, 10, 0, 0, 0), 84671915328);
    EXPECT_EQ(FbxTCSetMNTSC(1, 0, 0, 0, 0), 508031491968);
    // Consecutive frames have consecutive labels.
    std::int64_t before = -1;
    // 36000 frames run past 20 minutes, so both skipping minutes and tenth minutes occur. At a
    // skip the label goes from 1799 to 1802, a step of 3.
    for (std::int64_t frame = 0; frame < 36000; ++frame) {
        int h, m, s, f, field;
        EXPECT_EQ(FbxTCGetMNTSC(frame * 4708704, h, m, s, f, field), 0);
        const std::int64_t label = ((h * 60 + m) * 60 + s) * 30 + f;
        EXPECT_EQ(label - before, s == 0 && f == 2 && m % 10 != 0 ? 3 : 1) << frame;
        EXPECT_EQ(FbxTCSetMNTSC(h, m, s, f, field), frame * 4708704);
        before = label;
    }
}

TEST(Timecode, CountsFieldsAndResiduals) {
    FbxTime time;
    // One second, two frames of 4704000 ticks and one field, which is half a frame.
    time.SetTime(0, 0, 1, 2, 1, FbxTime::eFrames30);
    EXPECT_EQ(time.Get(), 141120000 + 9408000 + 2352000);
    // The residual is in hundredths of a frame and includes the field, hence 50.
    EXPECT_EQ(time.GetResidual(FbxTime::eFrames30), 50);
    time.SetTime(0, 0, 0, 1, 0, 25, FbxTime::eFrames30);
    EXPECT_EQ(time.Get(), 4704000 + 1176000);
    int h, m, s, f, field, residual;
    // Only the hours go below zero; the other parts count upward from there. One tick before zero
    // is therefore the last field of the last frame of hour -1.
    FbxTime(-1).GetTime(h, m, s, f, field, residual, FbxTime::eFrames30);
    EXPECT_EQ(std::tuple(h, m, s, f, field, residual), std::tuple(-1, 59, 59, 29, 1, 99));
    // A mode without a frame length fails and also clears the parts, so no values of the call
    // before remain.
    EXPECT_FALSE(time.GetTime(h, m, s, f, field, residual, FbxTime::eFrames30Drop));
    EXPECT_EQ(std::tuple(h, m, s, f, field, residual), std::tuple(0, 0, 0, 0, 0, 0));
}

TEST(Timecode, WritesTexts) {
    constexpr auto kFrames = FbxTime::eFrameCount;
    constexpr auto kCode = FbxTime::eSMPTE;
    // 4751040 is a frame and one hundredth of it, the least that earns a star or a number in
    // brackets; a single tick more or less than a frame doesn't show. A frame number carries its
    // sign in front of the amount, while in a time code the sign belongs to the hours, so -1 tick
    // reads -01:59:59:29. Infinite times become dashes, and drop frame codes have a semicolon
    // before the frame.
    const struct {
        std::int64_t mTicks;
        int mInfo;
        FbxTime::EMode mMode;
        FbxTime::EProtocol mProtocol;
        const char* mText;
    } cases[] = {
        {4704000, 5, FbxTime::eFrames30, kFrames, "1"},
        {4704001, 5, FbxTime::eFrames30, kFrames, "1"},
        {4751040, 5, FbxTime::eFrames30, kFrames, "1*"},
        {4751040, 6, FbxTime::eFrames30, kFrames, "1 (01)"},
        {-4704000, 5, FbxTime::eFrames30, kFrames, "- 1"},
        {-4703999, 5, FbxTime::eFrames30, kFrames, "- 1"},
        {FbxTime::kInfinite, 5, FbxTime::eFrames30, kFrames, "  ---"},
        {FbxTime::kMinusInfinite, 6, FbxTime::eFrames30, kFrames, "- --- (--)"},
        {FbxTime::kInfinite, 1, FbxTime::eFrames30, kFrames, "---"},
        {4704000, 5, FbxTime::eFrames30Drop, kFrames, "0"},
        {4704000, 7, FbxTime::eFrames30, kFrames, ""},
        {0, 4, FbxTime::eNTSCDropFrame, kCode, "000:00:00;00"},
        {kHour + 4704000, 1, FbxTime::eFrames30, kCode, "001"},
        {kHour + 4704000, 3, FbxTime::eFrames30, kCode, "001:00:00"},
        {kHour + 4751040, 5, FbxTime::eFrames30, kCode, "001:00:00:01*"},
        {kHour + 4751040, 6, FbxTime::eFrames30, kCode, "001:00:00:01 (01)"},
        {-1, 4, FbxTime::eFrames30, kCode, "-01:59:59:29"},
        {FbxTime::kInfinite, 5, FbxTime::eNTSCDropFrame, kCode, "---:--:--;--"},
        {FbxTime::kMinusInfinite, 5, FbxTime::eFrames30, kCode, "- ---:--:--:--"},
        {0, 4, FbxTime::eFrames30Drop, kCode, ""},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(Text(test.mTicks, test.mInfo, test.mMode, test.mProtocol), test.mText);
    }
    char small[4] = "xyz";
    // Four bytes take three characters and the closing zero; the rest of the text is cut.
    FbxTime(kHour).GetTimeString(small, sizeof small, 4, FbxTime::eFrames30, kCode);
    EXPECT_STREQ(small, "001");
}

TEST(Timecode, WritesElements) {
    const FbxTime time(kHour + 4751040);
    const auto text = [](FbxTime from, FbxTime::EElement start, FbxTime::EElement end) {
        return std::string(from.GetTimeString(start, end, FbxTime::eFrames30, FbxTime::eSMPTE));
    };
    EXPECT_EQ(text(time, FbxTime::eHours, FbxTime::eResidual), "001:00:00:01* (01)");
    EXPECT_EQ(text(time, FbxTime::eSeconds, FbxTime::eFrame), "00:01");
    // When the end comes before the start, the starting element is still written.
    EXPECT_EQ(text(time, FbxTime::eFrame, FbxTime::eHours), "01");
    // Here the sign covers the whole time: minus one hour and one frame, not hour -1 plus a
    // remainder as in the other form.
    EXPECT_EQ(text(FbxTime() - time, FbxTime::eHours, FbxTime::eFrame), "-001:00:00:01");
    // A frame number of any length is written whole.
    const FbxString frames =
        FbxTime(FbxTime::kInfinite - 1)
            .GetTimeString(FbxTime::eHours, FbxTime::eHours, FbxTime::eFrames1000, FbxTime::eFrameCount);
    EXPECT_STREQ(frames, "65358361939163*");
}

TEST(Timecode, ReadsTexts) {
    constexpr auto kFrames = FbxTime::eFrameCount;
    constexpr auto kCode = FbxTime::eSMPTE;
    // A text that can't be read must leave the time as it was, so this starting value also marks
    // the cases that fail.
    constexpr std::int64_t kUnread = 77;
    // Codes are read from the left, so "01:00" is one hour. Digits after a point are a decimal
    // fraction: .5 is half a frame, .05 a twentieth, 235200 ticks. A minus applies to the fraction
    // too: -12.25 lies a quarter frame below -12. The long number would be a valid integer, but
    // its ticks don't fit in 64 bits.
    const struct {
        const char* mText;
        FbxTime::EProtocol mProtocol;
        std::int64_t mTicks;
    } cases[] = {
        {"12.5", kFrames, 58800000},
        {"12", kFrames, 12 * 4704000},
        {"-12.25", kFrames, -12 * 4704000 - 1176000},
        {"12 (25)", kFrames, 12 * 4704000 + 1176000},
        {"(25)", kFrames, 1176000},
        {"abc", kFrames, kUnread},
        {"", kFrames, kUnread},
        {"1234567890123456789", kFrames, kUnread},
        {"01:00", kCode, kHour},
        {"0:0:1;2", kCode, 141120000 + 2 * 4704000},
        {"0:0:0:1 (25)", kCode, 4704000 + 1176000},
        {"0:0:0:1.5", kCode, 4704000 + 2352000},
        {"0:0:0:1.05", kCode, 4704000 + 235200},
        {"0:x", kCode, kUnread},
        {":", kCode, kUnread},
    };
    for (const auto& test : cases) {
        FbxTime time(kUnread);
        EXPECT_EQ(time.SetTimeString(test.mText, FbxTime::eFrames30, test.mProtocol), test.mTicks != kUnread)
            << test.mText;
        // A residual is a hundredth of a frame, cut to a whole tick.
        EXPECT_NEAR(double(time.Get()), double(test.mTicks), 1.0) << test.mText;
    }
    EXPECT_FALSE(FbxTime().SetTimeString(nullptr));
}

TEST(Timecode, ReadsWhatItWrites) {
    for (const std::int64_t ticks : {0LL, 4704000LL, -4704000LL, -141120000LL * 7, 4704000LL + 2352000}) {
        for (const auto protocol : {FbxTime::eSMPTE, FbxTime::eFrameCount}) {
            // Info 6 writes the residual, without which the half frame of the last case would be
            // lost.
            const std::string text = Text(ticks, 6, FbxTime::eFrames30, protocol);
            // Starts at 1, a value none of the cases has, so a read that sets nothing shows even
            // for 0.
            FbxTime time(1);
            EXPECT_TRUE(time.SetTimeString(text.c_str(), FbxTime::eFrames30, protocol)) << text;
            EXPECT_EQ(time.Get(), ticks) << text;
        }
    }
}

TEST(LegacyTime, ConvertsThereAndBack) {
    // A tick is 46186158000 / 141120000, about 327.28 older units, and is cut to 327. The way back
    // has to round, since 327 / 327.28 is just below 1.
    EXPECT_EQ(FbxTCToLegacy(1), 327);
    EXPECT_EQ(FbxTCToLegacy(141120000), 46186158000);
    EXPECT_EQ(FbxTCFromLegacy(327), 1);
    // The infinite values are included because they must map to each other and not be scaled.
    for (const std::int64_t ticks : {0L, 1L, -1L, 141119999L, -141120001L, 4708704L * 12345,
                                     FbxTime::kInfinite, FbxTime::kMinusInfinite}) {
        EXPECT_EQ(FbxTCFromLegacy(FbxTCToLegacy(ticks)), ticks);
    }
    // The legacy unit ends earlier.
    const std::int64_t late = 199699920 * FbxTime::kTicksPerSecond;
    // 199699920 seconds fit easily in ticks, but times 46186158000 they pass the 64-bit limit, so
    // the result becomes infinite instead of wrapping round.
    EXPECT_EQ(FbxTCToLegacy(late), FbxTime::kInfinite);
    EXPECT_EQ(FbxTCToLegacy(-late), FbxTime::kMinusInfinite);
}

TEST(LegacyTime, DefinitionIsOnOrOff) {
    EXPECT_EQ(FbxTCGetDefinition(), 127);
    EXPECT_EQ(FbxTCSetDefinition(0), 0);
    // Any number but 0 seen here reads back as 127, and the test ends with the value it began
    // with.
    EXPECT_EQ(FbxTCSetDefinition(5), 127);
    EXPECT_EQ(FbxTCGetDefinition(), 127);
}

// The C library counts years from 1900 and months from 0, so either value passed on unchanged
// would fail or could fail here.
TEST(LocalTime, CountsYearsAndMonthsAsPeopleDo) {
    FbxLocalTime now;
    FbxGetCurrentLocalTime(now);
    EXPECT_GE(now.mYear, 2020);
    EXPECT_GE(now.mMonth, 1);
    EXPECT_LE(now.mMonth, 12);
    EXPECT_GE(now.mDay, 1);
}

// -5 seconds, not 5, and the other form with hours below zero.
TEST(Timecode, ReadsTheSignOfAWholeTime) {
    constexpr auto kCode = FbxTime::eSMPTE;
    // -5 seconds has zero hours, so its sign must survive although the hours alone can't hold it.
    // In the other form it is hour -1 with 59:55 added, and -3605 is hour -2 with 59:55. The 100
    // hours need three digits without a sign.
    for (const std::int64_t seconds : {-5, -3605, 5, 100 * 3600}) {
        const FbxTime time(seconds * FbxTime::kTicksPerSecond);
        FbxTime read;
        const FbxString elements =
            time.GetTimeString(FbxTime::eHours, FbxTime::eFrame, FbxTime::eFrames30, kCode);
        EXPECT_TRUE(read.SetTimeString(elements, FbxTime::eFrames30, kCode));
        EXPECT_EQ(read, time) << elements;
        char text[32];
        time.GetTimeString(text, sizeof text, 4, FbxTime::eFrames30, kCode);
        EXPECT_TRUE(read.SetTimeString(text, FbxTime::eFrames30, kCode));
        EXPECT_EQ(read, time) << text;
    }
}

// At 12.5 frames a second every other second begins within a frame.
TEST(Timecode, CountsFramesOfAnyRate) {
    // The global mode belongs to the process, so it is kept here and set again after the loop.
    const FbxTime::EMode before = FbxTime::GetGlobalTimeMode();
    FbxSetGlobalTimeMode(FbxTime::eCustom, 12.5);
    // Second 1 begins after 12.5 frames, so frame 13 starts half a frame into it. Taking a whole
    // number of frames for each second would shift 13 and 13.5, while 25 falls exactly on second
    // 2.
    for (const double frames : {13.0, 13.5, 25.0, -13.0}) {
        FbxTime time;
        time.SetFramePrecise(frames, FbxTime::eCustom);
        char text[32];
        // Info 6 keeps the half of 13.5 as a residual, so the text gives back the exact time.
        time.GetTimeString(text, sizeof text, 6, FbxTime::eCustom, FbxTime::eFrameCount);
        FbxTime read;
        EXPECT_TRUE(read.SetTimeString(text, FbxTime::eCustom, FbxTime::eFrameCount));
        EXPECT_EQ(read, time) << text;
        int hours, minutes, seconds, frame, field, residual;
        ASSERT_TRUE(time.GetTime(hours, minutes, seconds, frame, field, residual, FbxTime::eCustom));
        read.SetTime(hours, minutes, seconds, frame, field, residual, FbxTime::eCustom);
        EXPECT_EQ(read, time) << frames;
    }
    FbxSetGlobalTimeMode(before);
    FbxTime half;
    // The same trip at a whole rate: the half frame must come back once, not once as a field and
    // again as a residual.
    half.SetFramePrecise(13.5, FbxTime::eFrames30);
    int hours, minutes, seconds, frame, field, residual;
    ASSERT_TRUE(half.GetTime(hours, minutes, seconds, frame, field, residual, FbxTime::eFrames30));
    FbxTime read;
    read.SetTime(hours, minutes, seconds, frame, field, residual, FbxTime::eFrames30);
    EXPECT_EQ(read, half);
}

}  // namespace
}  // namespace fbxsdk
