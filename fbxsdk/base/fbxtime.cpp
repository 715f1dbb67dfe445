/*
 * Converts between ticks, seconds and frames, and keeps the table of time modes behind those
 * conversions. A mode is the index into both the tick table and gTimeModeList, so their rows must
 * follow the order of EMode. Frame methods replace mode 0 by the global mode through Resolve and
 * take the frame length from GetOneFrameValue. The global mode and the pointer to its row are set
 * together, and the custom row is the one place where a new rate is stored.
 */
#include "fbxsdk/base/fbxtime.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "fbxsdk/base/fbxnumbers.h"

namespace fbxsdk {
namespace {

constexpr double kNTSCRate = 30000.0 / 1001.0;
constexpr double kFilmRate = 24000.0 / 1001.0;

// The custom row points at this buffer, so writing a new text here changes the row too.
char gCustomRateText[20];

// Ticks per second divided by the rate: 141120000 / 30 = 4704000, and for NTSC 141120000 * 1001 /
// 30000 = 4708704, also exact. The zeros belong to modes 0 and 7, which have no rate, and to the
// custom mode, whose length GetOneFrameValue computes.
constexpr std::int64_t kTicksPerFrame[FbxTime::eModesCount] = {
    0,       1176000, 1411200, 2352000, 2822400, 2940000, 4704000, 0,       4708704, 4708704,
    5644800, 5880000, 141120,  5885880, 0,       1470000, 1960000, 2354352, 1177176};

bool IsInTable(int mode) {
    return mode >= 0 && mode < FbxTime::eModesCount;
}

FbxTimeModeObject& CustomMode() {
    return gTimeModeList.mModes[FbxTime::eCustom];
}

// Takes over a custom rate if a frame at it is a whole number of ticks.
void AcceptCustomRate(double rate) {
    // A refused rate leaves the earlier custom rate in force.
    if (!FbxIsValidCustomFrameRate(rate)) return;
    CustomMode().mFrameRate = rate;
    std::snprintf(gCustomRateText, sizeof gCustomRateText, "%g", rate);
}

FbxTime::EMode Resolve(FbxTime::EMode mode) {
    return mode == FbxTime::eDefaultMode ? FbxTime::GetGlobalTimeMode() : mode;
}

// Rows without a rate have null texts, which match nothing here.
bool Equals(const char* text, const char* other) {
    return text && std::strcmp(text, other) == 0;
}

}  // namespace

// The row number must equal the mode. Row 7 carries mode 0 because it has no rate, and searches by
// text skip it for that. eOldDefaultMode marks modes that have no older number. Constant
// initialization makes the table usable from other static initializers.
constinit FbxTimeModeList gTimeModeList = {{
    {0.0, nullptr, FbxTime::eDefaultMode, eOldDefaultMode, nullptr, 0},
    {120.0, "120", FbxTime::eFrames120, eOldFrames120, "120 fps", 3},
    {100.0, "100", FbxTime::eFrames100, eOldFrames100, "100 fps", 3},
    {60.0, "60", FbxTime::eFrames60, eOldFrames60, "60 fps", 3},
    {50.0, "50", FbxTime::eFrames50, eOldFrames50, "50 fps", 3},
    {48.0, "48", FbxTime::eFrames48, eOldDefaultMode, "48 fps", 3},
    {30.0, "30", FbxTime::eFrames30, eOldFrames30, "30 fps", 3},
    {0.0, nullptr, FbxTime::eDefaultMode, eOldDefaultMode, nullptr, 0},
    {kNTSCRate, "29.97 drop", FbxTime::eNTSCDropFrame, eOldNTSCDropFrame, "NTSC Drop", 3},
    {kNTSCRate, "29.97 full", FbxTime::eNTSCFullFrame, eOldNTSCFullFrame, "NTSC Full", 3},
    {25.0, "25", FbxTime::ePAL, eOldPAL, "PAL", 3},
    {24.0, "24", FbxTime::eFrames24, eOldCinema, "24 fps", 3},
    {1000.0, "1000", FbxTime::eFrames1000, eOldFrames1000, "1000 fps", 0},
    {kFilmRate, "23.976", FbxTime::eFilmFullFrame, eOldDefaultMode, "23.976 fps", 3},
    {12.5, gCustomRateText, FbxTime::eCustom, eOldDefaultMode, "Custom", 3},
    {96.0, "96", FbxTime::eFrames96, eOldDefaultMode, "96 fps", 3},
    {72.0, "72", FbxTime::eFrames72, eOldDefaultMode, "72 fps", 3},
    {60000.0 / 1001.0, "59.94", FbxTime::eFrames5994, eOldDefaultMode, "59.94 fps", 3},
    {120000.0 / 1001.0, "119.88", FbxTime::eFrames11988, eOldDefaultMode, "119.88 fps", 3},
}};

constinit FbxTimeModeObject* FbxTime::gsTimeObject = nullptr;
// Must agree with the row that FbxGetGlobalTimeModeObject picks on first use.
constinit FbxTime::EMode FbxTime::gsGlobalTimeMode = FbxTime::eFrames30;
constinit FbxTime::EProtocol FbxTime::gsGlobalTimeProtocol = FbxTime::eFrameCount;

void FbxTimeModeObject::Init(double frameRate, const char* frameRateString, FbxTime::EMode mode,
                             EOldMode oldMode, const char* modeString, int showValue) {
    *this = {frameRate, frameRateString, mode, oldMode, modeString, showValue};
}

// A whole rate gets the denominator 1. Others are scaled by 100000000, then both parts are halved
// until the numerator fits 32 bits: 60000 / 1001 gives 5994005994, too large, and so ends as
// 2997002997 / 50000000.
void FbxTimeModeObject::GetNumDen(unsigned int& numerator, unsigned int& denominator) const {
    const bool isWhole = mFrameRate == std::trunc(mFrameRate);
    std::uint64_t scaled =
        std::uint64_t(std::max<std::int64_t>(FbxToInt64(mFrameRate * (isWhole ? 1 : 1e8)), 0));
    denominator = isWhole ? 1 : 100000000;
    for (; scaled > 0xFFFFFFFF && denominator > 1; scaled /= 2) {
        denominator /= 2;
    }
    // Reached with too large a value only when the denominator is already 1; the numerator is then
    // capped.
    numerator = unsigned(std::min<std::uint64_t>(scaled, 0xFFFFFFFF));
}

FbxTimeModeObject& FbxTimeModeList::GetMode(int mode) {
    return mModes[IsInTable(mode) ? mode : 0];
}

FbxTime::EMode FbxTimeModeList::GetTimeModeFromOld(EOldMode oldMode) const {
    for (const FbxTimeModeObject& row : mModes) {
        // Several rows share eOldDefaultMode; row 0 comes first, so that number gives mode 0.
        if (row.mOldTimeMode == oldMode) return row.mTimeMode;
    }
    // Serves eOldFrames30Drop, which no row carries, and unknown numbers.
    return FbxTime::eFrames30;
}

FbxTime::EMode FbxTimeModeList::GetTimeModeFromRate(const char* rate) {
    if (!rate) return FbxTime::eCustom;
    for (const FbxTimeModeObject& row : mModes) {
        if (row.mTimeMode == FbxTime::eDefaultMode) continue;
        // The match is exact: "29.97" equals no row's text, and as a number it isn't a whole count
        // of ticks per frame, so it gives the custom mode with its rate unchanged.
        if (Equals(row.mFrameRateString, rate) || Equals(row.mTimeModeString, rate)) return row.mTimeMode;
    }
    AcceptCustomRate(std::atof(rate));
    return FbxTime::eCustom;
}

FbxString FbxTimeModeList::GetControlStringList(FbxTime::EProtocol protocol) const {
    FbxString names;
    if (protocol != FbxTime::eSMPTE && protocol != FbxTime::eFrameCount) return names;
    for (const FbxTimeModeObject& row : mModes) {
        // The protocol's number is the bit's position. Rows with a bit set all have a name, so no
        // null is appended.
        if (!(row.mShowValue & (1 << protocol))) continue;
        if (!names.IsEmpty()) names += '~';
        names += row.mTimeModeString;
    }
    return names;
}

FbxTimeModeObject& FbxGetGlobalTimeModeObject() {
    if (!FbxTime::gsTimeObject) FbxTime::gsTimeObject = &gTimeModeList.mModes[FbxTime::eFrames30];
    return *FbxTime::gsTimeObject;
}
FbxTime::EMode FbxGetGlobalTimeMode() {
    return FbxGetGlobalTimeModeObject().mTimeMode;
}
FbxTime::EProtocol FbxGetGlobalTimeFormat() {
    return FbxTime::gsGlobalTimeProtocol;
}
void FbxSetGlobalTimeFormat(FbxTime::EProtocol protocol) {
    FbxTime::gsGlobalTimeProtocol = protocol;
}

void FbxSetGlobalTimeMode(FbxTime::EMode mode, double customRate) {
    if (mode == FbxTime::eDefaultMode || !IsInTable(mode)) return;
    if (mode != FbxTime::eCustom && mode == FbxTime::gsGlobalTimeMode) return;
    FbxTime::gsGlobalTimeMode = mode;
    FbxTime::gsTimeObject = &gTimeModeList.mModes[mode];
    // The mode is already switched here; with a refused rate, such as the default 0, the custom
    // mode runs at the rate it had.
    if (mode == FbxTime::eCustom) AcceptCustomRate(customRate);
}

double FbxGetFrameRate(FbxTime::EMode mode) {
    return gTimeModeList.GetMode(mode).mFrameRate;
}
const char* FbxGetGlobalFrameRateString(FbxTime::EMode mode) {
    return gTimeModeList.GetMode(mode).mFrameRateString;
}
const char* FbxGetGlobalTimeModeString(FbxTime::EMode mode) {
    return gTimeModeList.GetMode(mode).mTimeModeString;
}
const char* FbxGetTimeModeName(FbxTime::EMode mode) {
    return gTimeModeList.GetMode(mode).mTimeModeString;
}
EOldMode FbxGetOldTimeModeCorrespondance(FbxTime::EMode mode) {
    return gTimeModeList.GetMode(mode).mOldTimeMode;
}
FbxTime::EMode FbxGetTimeModeFromOldValue(int oldMode) {
    return gTimeModeList.GetTimeModeFromOld(EOldMode(oldMode));
}
FbxTime::EMode FbxGetTimeModeFromFrameRate(const char* rate) {
    return gTimeModeList.GetTimeModeFromRate(rate);
}

void FbxGetControlStringList(char* buffer, std::size_t size, FbxTime::EProtocol protocol) {
    // A list that doesn't fit is cut, still ending in a null character when size isn't 0.
    std::snprintf(buffer, size, "%s", gTimeModeList.GetControlStringList(protocol).Buffer());
}

int FbxGetFrameRateStringListIndex(FbxTime::EMode mode) {
    const FbxTime::EProtocol protocol = FbxGetGlobalTimeFormat();
    const bool isKnown = protocol == FbxTime::eSMPTE || protocol == FbxTime::eFrameCount;
    // With any other protocol, a row counts if it is listed for either one.
    const int listed = isKnown ? 1 << protocol : ~0;
    int index = 0;
    for (const FbxTimeModeObject& row : gTimeModeList.mModes) {
        // The test comes before the count, so the result is the number of listed rows ahead of the
        // mode: for ePAL these are modes 1 to 6, 8 and 9, which gives 8.
        if (row.mTimeMode == mode) return index;
        if (row.mShowValue & listed) ++index;
    }
    return 0;
}

bool FbxIsValidCustomFrameRate(double rate) {
    // Written as a negation so that NaN is refused as well.
    if (!(rate >= 1.0) || !std::isfinite(rate)) return false;
    // 1000 * 141120 is the number of ticks per second. A rate of 12.5 gives 80 * 141120 = 11289600
    // and is valid; 11 gives about 12829090.9 and isn't.
    const double ticks = 1000.0 / rate * 141120.0;
    return ticks == std::trunc(ticks);
}

bool FbxGetNearestCustomFrameRate(double rate, double& nearest) {
    constexpr double kLimit = 6000.0;
    if (!(rate < kLimit)) return false;
    if (!FbxIsValidCustomFrameRate(rate)) {
        // Moves to the next whole rate, at least 1, and tries whole rates from there: 31.2 becomes
        // 32, which is valid with 4410000 ticks per frame. On failure nearest isn't written.
        rate = std::max(std::trunc(rate + 1.0), 1.0);
        while (rate < kLimit && !FbxIsValidCustomFrameRate(rate))
            rate += 1.0;
    }
    if (rate >= kLimit) return false;
    nearest = rate;
    return true;
}

void FbxTime::SetSecondDouble(double seconds) {
    const double ticks = seconds * double(kTicksPerSecond);
    // The 0.005 tick, added away from zero, makes up for a product that floating point left just
    // short of a whole tick.
    mTime = FbxToInt64(seconds >= 0.0 ? ticks + 0.005 : ticks - 0.005);
}

std::int64_t FbxTime::GetOneFrameValue(EMode mode) {
    mode = Resolve(mode);
    if (!IsInTable(mode)) return 0;
    if (mode != eCustom) return kTicksPerFrame[mode];
    // Whole by construction, since AcceptCustomRate takes no other rate.
    return FbxToInt64(double(kTicksPerSecond) / CustomMode().mFrameRate);
}

double FbxTime::GetFrameRate(EMode mode) {
    // Resolving first gives the global mode's rate for mode 0, where FbxGetFrameRate alone would
    // give 0.
    return FbxGetFrameRate(Resolve(mode));
}

void FbxTime::SetFrame(std::int64_t frames, EMode mode) {
    const std::int64_t frame = GetOneFrameValue(mode);
    // A plain product, so drop-frame mode skips no numbers here: 30 frames at 30 fps are 30 *
    // 4704000 = 141120000 ticks, one second.
    if (frame != 0) *this = FbxTime(frames) * FbxTime(frame);
}

void FbxTime::SetFramePrecise(double frames, EMode mode) {
    mTime = FbxToInt64(double(GetOneFrameValue(mode)) * frames);
}

std::int64_t FbxTime::GetFrameCount(EMode mode) const {
    const std::int64_t frame = GetOneFrameValue(mode);
    // The quotient drops the fraction toward zero: 7000000 ticks at 30 fps are frame 1.
    return frame == 0 ? 0 : (*this / FbxTime(frame)).Get();
}

double FbxTime::GetFrameCountPrecise(EMode mode) const {
    const std::int64_t frame = GetOneFrameValue(mode);
    return frame == 0 ? 0.0 : double(mTime) / double(frame);
}

std::int64_t FbxTime::GetFieldCount(EMode mode) const {
    const std::int64_t field = GetOneFrameValue(mode) / 2;
    // Tests the halved length, because a custom frame of a single tick would make the divisor 0.
    return field == 0 ? 0 : (*this / FbxTime(field)).Get();
}

FbxTime FbxTime::GetFramedTime(bool round) const {
    const FbxTime frame(GetOneFrameValue());
    if (frame == FbxTime()) return FbxTime();
    const FbxTime before = *this / frame * frame;
    // Doubling the rest avoids halving the frame, and an exact half goes up. At 30 fps, 7000000
    // leaves 2296000 and stays at 4704000, while 7056000 leaves 2352000 and moves to 9408000.
    return round && (*this - before) * 2 >= frame ? before + frame : before;
}

bool FbxTime::IsDropFrame(EMode mode) {
    return Resolve(mode) == eNTSCDropFrame;
}
char FbxTime::GetFrameSeparator(EMode mode) {
    return IsDropFrame(mode) ? ';' : ':';
}

void FbxTime::SetGlobalTimeMode(EMode mode, double customRate) {
    // The comparison uses the mode of the current row, and a match returns before any custom rate
    // is looked at.
    if (!IsInTable(mode) || GetGlobalTimeMode() == mode) return;
    gsGlobalTimeMode = mode;
    gsTimeObject = &gTimeModeList.mModes[mode];
    if (mode == eCustom) AcceptCustomRate(customRate);
}
FbxTime::EMode FbxTime::GetGlobalTimeMode() {
    return FbxGetGlobalTimeMode();
}
void FbxTime::SetGlobalTimeProtocol(EProtocol protocol) {
    gsGlobalTimeProtocol = protocol;
}
FbxTime::EProtocol FbxTime::GetGlobalTimeProtocol() {
    return gsGlobalTimeProtocol;
}

FbxTime::EMode FbxTime::ConvertFrameRateToTimeMode(double rate, double precision) {
    // The lowest matching mode wins, so 30000 / 1001 gives eNTSCDropFrame and not eNTSCFullFrame.
    // The custom row takes part with its current rate.
    for (int mode = 1; mode < eModesCount; ++mode) {
        const double other = gTimeModeList.mModes[mode].mFrameRate;
        if (other >= rate - precision && other <= rate + precision) return EMode(mode);
    }
    return eDefaultMode;
}

bool FbxTimeSpan::IsInside(FbxTime time) const {
    // A backward span from 10 to 4 holds 4 and 9 but not 10. A span with equal ends holds nothing.
    return GetDirection() > 0 ? time >= mStart && time < mStop : time >= mStop && time < mStart;
}

FbxTimeSpan FbxTimeSpan::Intersect(const FbxTimeSpan& other) const {
    if (GetDirection() != other.GetDirection()) return FbxTimeSpan();
    const bool forward = GetDirection() > 0;
    // Backward spans start at the lower start and stop at the higher stop: (10, 0) and (8, -5)
    // share (8, 0).
    FbxTimeSpan common(forward ? std::max(mStart, other.mStart) : std::min(mStart, other.mStart),
                       forward ? std::min(mStop, other.mStop) : std::max(mStop, other.mStop));
    // Spans that only touch aren't empty here: (0, 5) and (5, 9) give (5, 5).
    const bool isEmpty = forward ? common.mStart > common.mStop : common.mStart < common.mStop;
    return isEmpty ? FbxTimeSpan() : common;
}

// Treats start as the lower end whatever the spans' own directions. Widening also covers a gap:
// (0, 5) with (8, 9) becomes (0, 9). Narrowing the same two gives (8, 5), which counts as
// backward.
void FbxTimeSpan::UnionAssignment(const FbxTimeSpan& other, int direction) {
    const bool widen = direction == 1;
    mStart = widen ? std::min(mStart, other.mStart) : std::max(mStart, other.mStart);
    mStop = widen ? std::max(mStop, other.mStop) : std::min(mStop, other.mStop);
}

}  // namespace fbxsdk
