// Time as a signed count of ticks, a whole number of which make one frame of every frame rate, and spans of
// it. Frame rates are named by time modes. The process has a global mode and a global display protocol, used
// wherever mode 0 or protocol 2 is passed; they and the custom rate are shared without locking.
#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <limits>

#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {

struct FbxTimeModeObject;

class FbxTime {
public:
    enum EMode : int {
        eDefaultMode = 0,
        eFrames120 = 1,
        eFrames100 = 2,
        eFrames60 = 3,
        eFrames50 = 4,
        eFrames48 = 5,
        eFrames30 = 6,
        eFrames30Drop = 7,  // has no rate
        eNTSCDropFrame = 8,
        eNTSCFullFrame = 9,
        ePAL = 10,
        eFrames24 = 11,
        eFrames1000 = 12,
        eFilmFullFrame = 13,
        eCustom = 14,
        eFrames96 = 15,
        eFrames72 = 16,
        eFrames5994 = 17,
        eFrames11988 = 18,
        eModesCount = 19
    };
    enum EProtocol : int { eSMPTE = 0, eFrameCount = 1, eDefaultProtocol = 2 };
    enum EElement : int { eHours = 0, eMinutes = 1, eSeconds = 2, eFrame = 3, eField = 4, eResidual = 5 };

    static constexpr std::int64_t kTicksPerSecond = 141120000;
    static constexpr std::int64_t kTicksPerMinute = 60 * kTicksPerSecond;
    static constexpr std::int64_t kTicksPerHour = 60 * kTicksPerMinute;
    // Plus and minus infinity. Arithmetic doesn't stop at them.
    static constexpr std::int64_t kInfinite = std::numeric_limits<std::int64_t>::max();
    static constexpr std::int64_t kMinusInfinite = -kInfinite;

    constexpr FbxTime() = default;
    constexpr explicit FbxTime(std::int64_t ticks) : mTime(ticks) {}

    constexpr std::int64_t Get() const { return mTime; }
    constexpr void Set(std::int64_t ticks) { mTime = ticks; }

    void SetSecondDouble(double seconds);
    double GetSecondDouble() const { return double(mTime) / double(kTicksPerSecond); }

    // Ticks per frame, 0 for an invalid mode.
    static std::int64_t GetOneFrameValue(EMode mode = eDefaultMode);
    // Frames per second.
    static double GetFrameRate(EMode mode);

    // Through the mode's timecode; an invalid mode leaves the time as it was.
    void SetFrame(std::int64_t frames, EMode mode = eDefaultMode);
    // An invalid mode gives time 0.
    void SetFramePrecise(double frames, EMode mode = eDefaultMode);
    std::int64_t GetFrameCount(EMode mode = eDefaultMode) const;
    double GetFrameCountPrecise(EMode mode = eDefaultMode) const;
    // Half frames.
    std::int64_t GetFieldCount(EMode mode = eDefaultMode) const;
    // The time of the frame at or before this one, or of the nearest frame, in the global mode.
    FbxTime GetFramedTime(bool round = true) const;
    std::int64_t GetHourCount() const { return mTime / kTicksPerHour; }
    std::int64_t GetMinuteCount() const { return mTime / kTicksPerMinute; }
    std::int64_t GetSecondCount() const { return mTime / kTicksPerSecond; }

    // Timecode. An invalid mode leaves the time as it was; the residual is in hundredths of a frame.
    void SetTime(int hours, int minutes, int seconds, int frame = 0, int field = 0,
                 EMode mode = eDefaultMode);
    void SetTime(int hours, int minutes, int seconds, int frame, int field, int residual, EMode mode);
    // False, with every output 0, for an invalid mode.
    bool GetTime(int& hours, int& minutes, int& seconds, int& frame, int& field, int& residual,
                 EMode mode = eDefaultMode) const;
    int GetResidual(EMode mode = eDefaultMode) const;
    static bool IsDropFrame(EMode mode = eDefaultMode);
    static char GetFrameSeparator(EMode mode = eDefaultMode);

    // Writes the time into buffer, at most size bytes, and returns it. info selects the form: 1 to 4 from the
    // hours down to the frame, 5 with a mark for a residual, 6 with the residual.
    char* GetTimeString(char* buffer, std::size_t size, int info = 5, EMode mode = eDefaultMode,
                        EProtocol protocol = eDefaultProtocol) const;
    // The elements from start to end.
    FbxString GetTimeString(EElement start = eHours, EElement end = eResidual, EMode mode = eDefaultMode,
                            EProtocol protocol = eDefaultProtocol) const;
    // False, with the time unchanged, when the text can't be read. Timecode needs eSMPTE: the global protocol
    // begins as a count of frames.
    bool SetTimeString(const char* text, EMode mode = eDefaultMode, EProtocol protocol = eDefaultProtocol);

    // Does nothing when the mode is already set, also for another custom rate.
    static void SetGlobalTimeMode(EMode mode, double customRate = 0.0);
    static EMode GetGlobalTimeMode();
    static void SetGlobalTimeProtocol(EProtocol protocol);
    static EProtocol GetGlobalTimeProtocol();
    // The first mode whose rate lies within rate +- precision, 0 when none does.
    static EMode ConvertFrameRateToTimeMode(double rate, double precision = 0.00000001);

    constexpr auto operator<=>(const FbxTime&) const = default;

    // These wrap around.
    constexpr FbxTime operator+(FbxTime other) const {
        return FbxTime(std::int64_t(std::uint64_t(mTime) + std::uint64_t(other.mTime)));
    }
    constexpr FbxTime operator-(FbxTime other) const {
        return FbxTime(std::int64_t(std::uint64_t(mTime) - std::uint64_t(other.mTime)));
    }
    constexpr FbxTime operator*(FbxTime other) const {
        return FbxTime(std::int64_t(std::uint64_t(mTime) * std::uint64_t(other.mTime)));
    }
    constexpr FbxTime operator*(int factor) const { return *this * FbxTime(factor); }
    // The integer quotient; the divisor isn't 0.
    constexpr FbxTime operator/(FbxTime other) const {
        return other.mTime == -1 ? FbxTime() - *this : FbxTime(mTime / other.mTime);
    }
    constexpr FbxTime operator/(int divisor) const { return *this / FbxTime(divisor); }
    constexpr FbxTime& operator+=(FbxTime other) { return *this = *this + other; }
    constexpr FbxTime& operator-=(FbxTime other) { return *this = *this - other; }

private:
    friend FbxTimeModeObject& FbxGetGlobalTimeModeObject();
    friend void FbxSetGlobalTimeMode(EMode mode, double customRate);
    friend void FbxSetGlobalTimeFormat(EProtocol protocol);
    friend EProtocol FbxGetGlobalTimeFormat();

    // The current record of the table, null until somebody reads it.
    static FbxTimeModeObject* gsTimeObject;
    static EMode gsGlobalTimeMode;
    static EProtocol gsGlobalTimeProtocol;

    std::int64_t mTime = 0;
};

inline constexpr FbxTime kFbxTimeInfinite{FbxTime::kInfinite};
inline constexpr FbxTime kFbxTimeMinusInfinite{FbxTime::kMinusInfinite};

// From start to stop; backward when stop lies before start.
class FbxTimeSpan {
public:
    constexpr FbxTimeSpan() = default;
    constexpr FbxTimeSpan(FbxTime start, FbxTime stop) : mStart(start), mStop(stop) {}

    constexpr void Set(FbxTime start, FbxTime stop) { *this = FbxTimeSpan(start, stop); }
    constexpr void SetStart(FbxTime start) { mStart = start; }
    constexpr void SetStop(FbxTime stop) { mStop = stop; }
    constexpr FbxTime GetStart() const { return mStart; }
    constexpr FbxTime GetStop() const { return mStop; }
    constexpr int GetDirection() const { return mStop >= mStart ? 1 : -1; }

    // The later end is outside.
    bool IsInside(FbxTime time) const;
    // The common part, (0, 0) when there is none or the directions differ.
    FbxTimeSpan Intersect(const FbxTimeSpan& other) const;
    // Direction 1 widens this span over the other one, any other direction narrows it.
    void UnionAssignment(const FbxTimeSpan& other, int direction = 1);
    constexpr bool operator==(const FbxTimeSpan&) const = default;

private:
    FbxTime mStart;
    FbxTime mStop;
};

// Numbers of the time modes in older files.
enum EOldMode : int {
    eOldDefaultMode = 0,
    eOldCinema = 1,
    eOldPAL = 2,
    eOldFrames30 = 3,
    eOldNTSCDropFrame = 4,
    eOldFrames50 = 5,
    eOldFrames60 = 6,
    eOldFrames100 = 7,
    eOldFrames120 = 8,
    eOldNTSCFullFrame = 9,
    eOldFrames30Drop = 10,
    eOldFrames1000 = 11
};

// One row of the table of time modes.
struct FbxTimeModeObject {
    double mFrameRate;
    const char* mFrameRateString;
    FbxTime::EMode mTimeMode;
    EOldMode mOldTimeMode;
    const char* mTimeModeString;
    // Bit 0: listed for timecode; bit 1: listed for frame numbers.
    int mShowValue;

    void Init(double frameRate, const char* frameRateString, FbxTime::EMode mode, EOldMode oldMode,
              const char* modeString, int showValue);
    // The rate as a fraction.
    void GetNumDen(unsigned int& numerator, unsigned int& denominator) const;
};

// The table, one row for each mode. Only the custom row changes.
struct FbxTimeModeList {
    FbxTimeModeObject mModes[FbxTime::eModesCount];

    // The row of a mode; an empty row for a mode outside the table.
    FbxTimeModeObject& GetMode(int mode);
    FbxTime::EMode GetTimeModeFromOld(EOldMode oldMode) const;
    // By rate text or name. Any other text gives the custom mode, with its number as the rate if that is
    // valid.
    FbxTime::EMode GetTimeModeFromRate(const char* rate);
    // The names listed for a protocol, joined by "~".
    FbxString GetControlStringList(FbxTime::EProtocol protocol) const;
};
extern FbxTimeModeList gTimeModeList;

FbxTime::EMode FbxGetGlobalTimeMode();
FbxTimeModeObject& FbxGetGlobalTimeModeObject();
FbxTime::EProtocol FbxGetGlobalTimeFormat();
void FbxSetGlobalTimeFormat(FbxTime::EProtocol protocol);
// Applies a custom rate also when the custom mode is already set.
void FbxSetGlobalTimeMode(FbxTime::EMode mode, double customRate = 0.0);

// The row's rate: 0 for mode 0.
double FbxGetFrameRate(FbxTime::EMode mode);
// Texts of a mode's row, null when it has none.
const char* FbxGetGlobalFrameRateString(FbxTime::EMode mode);
const char* FbxGetGlobalTimeModeString(FbxTime::EMode mode);
const char* FbxGetTimeModeName(FbxTime::EMode mode);
EOldMode FbxGetOldTimeModeCorrespondance(FbxTime::EMode mode);
FbxTime::EMode FbxGetTimeModeFromOldValue(int oldMode);
FbxTime::EMode FbxGetTimeModeFromFrameRate(const char* rate);
// Writes the names listed for a protocol into buffer, at most size bytes.
void FbxGetControlStringList(char* buffer, std::size_t size, FbxTime::EProtocol protocol);
// The position of a mode in the list of the global protocol.
int FbxGetFrameRateStringListIndex(FbxTime::EMode mode);
// True when a frame at this rate is a whole number of ticks.
bool FbxIsValidCustomFrameRate(double rate);
// The rate itself or the next whole one that is valid; false when there is none below 6,000.
bool FbxGetNearestCustomFrameRate(double rate, double& nearest);

}  // namespace fbxsdk
