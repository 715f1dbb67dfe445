/*
 * Converts between ticks and timecode, and between ticks and the legacy unit. A Family holds the
 * ticks of a second, a frame and a field, and SetCode and GetCode do the arithmetic with it; the
 * drop-frame pair adds its own handling of the labels left out. SetTime and GetTime of FbxTime
 * choose the functions for a mode through SetCodeOfMode and GetCodeOfMode, whose choices must
 * match or a time would change when read and set again. Hours are rounded down, so the smaller
 * parts of a negative time count forward from them. The conversions don't consult the definition
 * value kept here.
 */
#include "fbxsdk/base/fbxtimecode.h"

#include <algorithm>
#include <ctime>
#include <initializer_list>
#include <utility>

#include "fbxsdk/base/fbxtime.h"

namespace fbxsdk {
namespace {

// 1.001 times the 4704000 ticks of a frame at exactly 30 a second, which gives 30000/1001 frames a
// second.
constexpr std::int64_t kNTSCFrame = 4708704;
// A second of the label, not of the clock: 30 of the longer frames last 141261120 ticks instead of
// 141120000.
constexpr std::int64_t kNTSCSecond = 30 * kNTSCFrame;
// A ten-minute block of drop-frame timecode: one minute of 1,800 frames and nine of 1,798.
constexpr std::int64_t kDropMinuteFrames = 1798;
constexpr std::int64_t kFullMinuteFrames = 1800;
// 17,982 frames or 84,671,915,328 ticks, only 84,672 ticks short of ten real minutes. Leaving out
// labels is what keeps this timecode so close to the clock.
constexpr std::int64_t kDropTenMinutes = (kFullMinuteFrames + 9 * kDropMinuteFrames) * kNTSCFrame;

constexpr std::int64_t kLegacySecond = 46186158000;

// Just a stored value: FbxTCToLegacy and FbxTCFromLegacy convert whatever it says, so the choice
// of unit is up to their callers.
int gDefinition = 127;

// What one unit of a timecode family lasts.
struct Family {
    std::int64_t mSecond;
    std::int64_t mFrame;
    // 0 without fields.
    std::int64_t mField;
};
// In each of these families the frame divides the second exactly, here 24 times, so the last frame
// of a second is as long as the others.
constexpr Family kFilm{FbxTime::kTicksPerSecond, 5880000, 0};
constexpr Family kNTSC{FbxTime::kTicksPerSecond, 4704000, 2352000};
constexpr Family kPAL{FbxTime::kTicksPerSecond, 5644800, 2822400};
constexpr Family kNTSCFull{kNTSCSecond, kNTSCFrame, kNTSCFrame / 2};
// 24 frames fill the longer second, 24 * 5885880 = 141261120, so the labels fall behind the clock
// by a thousandth. The next two families do the same with 60 and 120 frames.
constexpr Family kFilmFull{kNTSCSecond, 5885880, 2942940};
constexpr Family kNTSCDouble{kNTSCSecond, 2354352, 1177176};
constexpr Family kNTSCQuadruple{kNTSCSecond, 1177176, 588588};

// Wraps around like all arithmetic on times.
std::int64_t Sum(std::initializer_list<std::pair<std::int64_t, std::int64_t>> products) {
    // Unsigned arithmetic makes the wrapping well defined, where signed overflow would not be.
    // Negative counts still come out right, since the cast back restores the sign.
    std::uint64_t sum = 0;
    for (const auto& [count, unit] : products) {
        sum += std::uint64_t(count) * std::uint64_t(unit);
    }
    return std::int64_t(sum);
}

// Takes the whole units out of ticks.
std::int64_t Take(std::int64_t& ticks, std::int64_t unit) {
    // The division cuts toward 0, so negative ticks leave a negative or zero rest. The unit must
    // not be 0.
    const std::int64_t count = ticks / unit;
    ticks %= unit;
    return count;
}
// The same, rounded down, so that the rest isn't negative.
std::int64_t TakeFloor(std::int64_t& ticks, std::int64_t unit) {
    std::int64_t count = Take(ticks, unit);
    // With -1 tick and a unit of 10, Take gives 0 and leaves -1; this turns it into -1 and a rest
    // of 9.
    if (ticks < 0) {
        ticks += unit;
        --count;
    }
    return count;
}

std::int64_t SetCode(const Family& family, int hours, int minutes, int seconds, std::int64_t frame,
                     int field) {
    // Parts aren't checked against a range but simply added: 90 seconds make a minute and a half,
    // and hours of -1 with 59:59 and film frame 23 make one frame before 0.
    return Sum({{hours, 3600 * family.mSecond},
                {minutes, 60 * family.mSecond},
                {seconds, family.mSecond},
                {frame, family.mFrame},
                {field, family.mField}});
}

std::int64_t GetCode(const Family& family, std::int64_t ticks, int& hours, int& minutes, int& seconds,
                     int& frame, int& field) {
    // Only the hours need rounding down. The rest is then not negative, so the plain divisions
    // below keep minutes and seconds within 0 to 59.
    hours = int(TakeFloor(ticks, 3600 * family.mSecond));
    minutes = int(Take(ticks, 60 * family.mSecond));
    seconds = int(Take(ticks, family.mSecond));
    frame = int(Take(ticks, family.mFrame));
    // A family without fields has 0 here, which must not become a divisor. Its whole rest below
    // the frame is returned instead.
    field = family.mField ? int(Take(ticks, family.mField)) : 0;
    return ticks;
}

std::int64_t GetCode(const Family& family, std::int64_t ticks, int& hours, int& minutes, int& seconds,
                     int& frame) {
    // Only for families without fields: otherwise the field would be dropped here and be missing
    // from the returned rest.
    int field = 0;
    return GetCode(family, ticks, hours, minutes, seconds, frame, field);
}

}  // namespace

std::int64_t FbxTCSetRate(int hours, int minutes, int seconds, std::int64_t frame,
                          std::int64_t ticksPerFrame) {
    // The frame need not divide the second. With 11289600 ticks, or 12.5 frames a second, the
    // labels run from 0 to 12 in every second and the last one lasts half a frame.
    return SetCode({FbxTime::kTicksPerSecond, ticksPerFrame, 0}, hours, minutes, seconds, frame, 0);
}
std::int64_t FbxTCGetRate(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame,
                          std::int64_t ticksPerFrame) {
    return GetCode({FbxTime::kTicksPerSecond, ticksPerFrame, 0}, ticks, hours, minutes, seconds, frame);
}

std::int64_t FbxTCSetFILM(int hours, int minutes, int seconds, std::int64_t frame) {
    return SetCode(kFilm, hours, minutes, seconds, frame, 0);
}
std::int64_t FbxTCGetFILM(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame) {
    return GetCode(kFilm, ticks, hours, minutes, seconds, frame);
}

std::int64_t FbxTCSetNTSC(int hours, int minutes, int seconds, std::int64_t frame, int field) {
    return SetCode(kNTSC, hours, minutes, seconds, frame, field);
}
std::int64_t FbxTCGetNTSC(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame,
                          int& field) {
    return GetCode(kNTSC, ticks, hours, minutes, seconds, frame, field);
}

std::int64_t FbxTCSetMNTSC(int hours, int minutes, int seconds, std::int64_t frame, int field) {
    // The position in the ten-minute block decides: minute 0 has all its labels, the others lack
    // two.
    const int minute = minutes % 10;
    std::int64_t frames = std::int64_t(seconds) * 30 + frame;
    // Counts the frames before this minute, then takes off the two labels it lacks. 01:00;02
    // becomes frame 1800 of the block and 01:01;00 becomes 1828. The missing labels 01:00;00 and
    // 01:00;01 also become 1800 instead of falling back into the minute before.
    if (minute > 0) {
        frames = kFullMinuteFrames + (minute - 1) * kDropMinuteFrames +
                 (seconds == 0 ? std::max<std::int64_t>(frame - 2, 0) : frames - 2);
    }
    return Sum({{hours, 6 * kDropTenMinutes},
                {minutes / 10, kDropTenMinutes},
                {frames, kNTSCFrame},
                {field, kNTSCFrame / 2}});
}
std::int64_t FbxTCGetMNTSC(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame,
                           int& field) {
    // An hour is six blocks, and after rounding down the rest is not negative, which the division
    // for the left-out labels relies on.
    hours = int(TakeFloor(ticks, 6 * kDropTenMinutes));
    const int tens = int(Take(ticks, kDropTenMinutes));
    // Adds back the labels that were left out.
    ticks += 2 * kNTSCFrame * ((ticks - 2 * kNTSCFrame) / (kDropMinuteFrames * kNTSCFrame));
    // Frame 1799 of a block gets nothing added and reads 00:59;29; frame 1800 gets 2 and reads
    // 01:00;02; the last one, 17981, gets 18 and reads 09:59;29. The labels therefore stay below
    // ten minutes and the hours split off here are 0.
    int none = 0;
    ticks = GetCode(kNTSCFull, ticks, none, minutes, seconds, frame, field);
    minutes += tens * 10;
    return ticks;
}

std::int64_t FbxTCSetMNTSCnd(int hours, int minutes, int seconds, std::int64_t frame, int field) {
    // All labels exist, so an hour of timecode lasts 3603.6 real seconds.
    return SetCode(kNTSCFull, hours, minutes, seconds, frame, field);
}
std::int64_t FbxTCGetMNTSCnd(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame,
                             int& field) {
    return GetCode(kNTSCFull, ticks, hours, minutes, seconds, frame, field);
}

std::int64_t FbxTCSetPAL(int hours, int minutes, int seconds, std::int64_t frame, int field) {
    return SetCode(kPAL, hours, minutes, seconds, frame, field);
}
std::int64_t FbxTCGetPAL(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame, int& field) {
    return GetCode(kPAL, ticks, hours, minutes, seconds, frame, field);
}

std::int64_t FbxTCSetFILMND(int hours, int minutes, int seconds, std::int64_t frame, int field) {
    return SetCode(kFilmFull, hours, minutes, seconds, frame, field);
}
std::int64_t FbxTCGetFILMND(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame,
                            int& field) {
    return GetCode(kFilmFull, ticks, hours, minutes, seconds, frame, field);
}

std::int64_t FbxTCSetMNTSC_2Xnd(int hours, int minutes, int seconds, std::int64_t frame, int field) {
    return SetCode(kNTSCDouble, hours, minutes, seconds, frame, field);
}
std::int64_t FbxTCGetMNTSC_2Xnd(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame,
                                int& field) {
    return GetCode(kNTSCDouble, ticks, hours, minutes, seconds, frame, field);
}

std::int64_t FbxTCSetMNTSC_4Xnd(int hours, int minutes, int seconds, std::int64_t frame, int field) {
    return SetCode(kNTSCQuadruple, hours, minutes, seconds, frame, field);
}
std::int64_t FbxTCGetMNTSC_4Xnd(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame,
                                int& field) {
    return GetCode(kNTSCQuadruple, ticks, hours, minutes, seconds, frame, field);
}

std::int64_t FbxTCSeconds(std::int64_t ticks) {
    // The total, cut toward 0: unlike the hours of the getters, a time just before 0 gives 0 here
    // and in the two functions below.
    return ticks / FbxTime::kTicksPerSecond;
}
std::int64_t FbxTCMinutes(std::int64_t ticks) {
    return ticks / FbxTime::kTicksPerMinute;
}
std::int64_t FbxTCHours(std::int64_t ticks) {
    return ticks / FbxTime::kTicksPerHour;
}

std::int64_t FbxTCToLegacy(std::int64_t ticks) {
    // Infinite times have no length to convert and pass unchanged. This also keeps the smallest
    // 64-bit number away from the negation below.
    if (ticks >= FbxTime::kInfinite || ticks <= FbxTime::kMinusInfinite) return ticks;
    std::int64_t rest = ticks < 0 ? -ticks : ticks;
    const std::int64_t seconds = Take(rest, FbxTime::kTicksPerSecond);
    // Whole seconds are converted apart, so that this product stays far from overflow. A film
    // frame of 5880000 ticks gives 1924423250. The quotient is cut, which FbxTCFromLegacy makes up
    // for by rounding.
    const std::int64_t fraction = rest * (kLegacySecond / 1000) / (FbxTime::kTicksPerSecond / 1000);
    std::int64_t legacy = 0;
    // The legacy unit is finer: late times don't fit.
    if (__builtin_mul_overflow(seconds, kLegacySecond, &legacy) ||
        __builtin_add_overflow(legacy, fraction, &legacy)) {
        legacy = FbxTime::kInfinite;
    }
    return ticks < 0 ? -legacy : legacy;
}

std::int64_t FbxTCFromLegacy(std::int64_t legacy) {
    if (legacy >= FbxTime::kInfinite || legacy <= FbxTime::kMinusInfinite) return legacy;
    // Rounded down, so the rest is not negative and the rounding below works the same on both
    // sides of 0.
    const std::int64_t seconds = TakeFloor(legacy, kLegacySecond);
    // Half a tick, less a little, rounds to the nearest one.
    constexpr std::int64_t kHalfTick = 164 * 141120;
    // A tick is about 327.28 legacy units, so 164 are about half of one. One tick is stored as
    // 327; without the half it would come back as 0, with it as 1.
    return seconds * FbxTime::kTicksPerSecond + (legacy * 141120 + kHalfTick) / (kLegacySecond / 1000);
}

int FbxTCSetDefinition(int definition) {
    return gDefinition = definition == 0 ? 0 : 127;
}
int FbxTCGetDefinition() {
    return gDefinition;
}

void FbxGetCurrentLocalTime(FbxLocalTime& localTime) {
    const std::time_t now = std::time(nullptr);
    std::tm parts{};
    // On failure the caller's values stay untouched.
    if (!localtime_r(&now, &parts)) return;
    // A system may count years from 1900 or from the century.
    int year = parts.tm_year;
    // A count of 124 becomes 2024, and so does 24 from a system that counts from the century.
    if (year < 1900) year += year < 50 ? 2000 : 1900;
    localTime = {year, parts.tm_mon + 1, parts.tm_mday, parts.tm_hour, parts.tm_min, parts.tm_sec, 0};
}

// Timecode of FbxTime: which mode belongs to which family.

namespace {

// False for an invalid mode.
bool SetCodeOfMode(FbxTime::EMode mode, int hours, int minutes, int seconds, std::int64_t frame, int field,
                   std::int64_t& ticks) {
    // Tested before anything is written, so ticks keeps its value for an invalid mode. SetTime
    // relies on this to leave the time alone.
    const std::int64_t ticksPerFrame = FbxTime::GetOneFrameValue(mode);
    if (ticksPerFrame == 0) return false;
    // The switch needs the actual mode; eDefaultMode would end in the default case and lose the
    // family of the global mode.
    if (mode == FbxTime::eDefaultMode) mode = FbxTime::GetGlobalTimeMode();
    switch (mode) {
        case FbxTime::eFrames30:
            ticks = FbxTCSetNTSC(hours, minutes, seconds, frame, field);
            return true;
        case FbxTime::eNTSCDropFrame:
            ticks = FbxTCSetMNTSC(hours, minutes, seconds, frame, field);
            return true;
        case FbxTime::eNTSCFullFrame:
            ticks = FbxTCSetMNTSCnd(hours, minutes, seconds, frame, field);
            return true;
        case FbxTime::ePAL:
            ticks = FbxTCSetPAL(hours, minutes, seconds, frame, field);
            return true;
        case FbxTime::eFrames24:
            ticks = FbxTCSetFILM(hours, minutes, seconds, frame);
            return true;
        case FbxTime::eFilmFullFrame:
            ticks = FbxTCSetFILMND(hours, minutes, seconds, frame, field);
            return true;
        case FbxTime::eFrames5994:
            ticks = FbxTCSetMNTSC_2Xnd(hours, minutes, seconds, frame, field);
            return true;
        case FbxTime::eFrames11988:
            ticks = FbxTCSetMNTSC_4Xnd(hours, minutes, seconds, frame, field);
            return true;
        // The remaining valid modes count their own frames in a real second and ignore the field.
        default:
            ticks = FbxTCSetRate(hours, minutes, seconds, frame, ticksPerFrame);
            return true;
    }
}

// The ticks below a field, or below a frame where the mode has no fields.
std::int64_t GetCodeOfMode(FbxTime::EMode mode, std::int64_t ticks, int& hours, int& minutes, int& seconds,
                           int& frame, int& field) {
    // The mode must be valid and already resolved from eDefaultMode. Modes without fields don't
    // write field, so the caller has to clear it first, as GetTime does.
    switch (mode) {
        case FbxTime::eFrames30:
            return FbxTCGetNTSC(ticks, hours, minutes, seconds, frame, field);
        case FbxTime::eNTSCDropFrame:
            return FbxTCGetMNTSC(ticks, hours, minutes, seconds, frame, field);
        case FbxTime::eNTSCFullFrame:
            return FbxTCGetMNTSCnd(ticks, hours, minutes, seconds, frame, field);
        case FbxTime::ePAL:
            return FbxTCGetPAL(ticks, hours, minutes, seconds, frame, field);
        case FbxTime::eFrames24:
            return FbxTCGetFILM(ticks, hours, minutes, seconds, frame);
        case FbxTime::eFilmFullFrame:
            return FbxTCGetFILMND(ticks, hours, minutes, seconds, frame, field);
        case FbxTime::eFrames5994:
            return FbxTCGetMNTSC_2Xnd(ticks, hours, minutes, seconds, frame, field);
        case FbxTime::eFrames11988:
            return FbxTCGetMNTSC_4Xnd(ticks, hours, minutes, seconds, frame, field);
        default:
            return FbxTCGetRate(ticks, hours, minutes, seconds, frame, FbxTime::GetOneFrameValue(mode));
    }
}

}  // namespace

void FbxTime::SetTime(int hours, int minutes, int seconds, int frame, int field, EMode mode) {
    SetCodeOfMode(mode, hours, minutes, seconds, frame, field, mTime);
}

void FbxTime::SetTime(int hours, int minutes, int seconds, int frame, int field, int residual, EMode mode) {
    // GetTime counts a field as half a frame of the residual, too.
    if (residual >= 50) field = 0;
    std::int64_t residualFrames = 0;
    if (!SetCodeOfMode(mode, hours, minutes, seconds, frame, field, mTime) || residual == 0) return;
    // Takes the ticks of as many whole frames as there are hundredths and divides by 100, rounding
    // up so that GetTime, which rounds down, finds the same residual again.
    SetCodeOfMode(mode, 0, 0, 0, residual, 0, residualFrames);
    *this += FbxTime((residualFrames + 99) / 100);
}

bool FbxTime::GetTime(int& hours, int& minutes, int& seconds, int& frame, int& field, int& residual,
                      EMode mode) const {
    // Cleared before the mode is tested, so a failed call gives zeros and modes without fields
    // report field 0.
    hours = minutes = seconds = frame = field = residual = 0;
    const std::int64_t ticksPerFrame = GetOneFrameValue(mode);
    if (ticksPerFrame == 0) return false;
    if (mode == eDefaultMode) mode = GetGlobalTimeMode();
    const std::int64_t rest = GetCodeOfMode(mode, mTime, hours, minutes, seconds, frame, field);
    // The rest is below a field here, so a second field adds 50: three quarters of a frame are
    // field 1 and a rest of 25, together 75.
    residual = field * 50 + int(rest * 100 / ticksPerFrame);
    return true;
}

int FbxTime::GetResidual(EMode mode) const {
    int hours, minutes, seconds, frame, field, residual;
    // For an invalid mode the result is 0, because GetTime clears the parts before it fails.
    GetTime(hours, minutes, seconds, frame, field, residual, mode);
    return residual;
}

}  // namespace fbxsdk
