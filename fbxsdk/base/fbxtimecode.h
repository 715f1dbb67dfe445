// Timecode: the families of hours, minutes, seconds, frames and fields that FbxTime uses for its modes, the
// legacy time unit of stored files, and the local calendar time.
#pragma once

#include <cstdint>

namespace fbxsdk {

// A setter gives the ticks of a timecode. A getter splits ticks, hours rounded down, and returns the ticks
// left. These families have no fields.
std::int64_t FbxTCSetRate(int hours, int minutes, int seconds, std::int64_t frame,
                          std::int64_t ticksPerFrame);
std::int64_t FbxTCGetRate(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame,
                          std::int64_t ticksPerFrame);
std::int64_t FbxTCSetFILM(int hours, int minutes, int seconds, std::int64_t frame);
std::int64_t FbxTCGetFILM(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame);
std::int64_t FbxTCSetNTSC(int hours, int minutes, int seconds, std::int64_t frame, int field);
std::int64_t FbxTCGetNTSC(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame, int& field);
// Drop frame: labels 00 and 01 don't exist in the first second of a minute, except every tenth one.
std::int64_t FbxTCSetMNTSC(int hours, int minutes, int seconds, std::int64_t frame, int field);
std::int64_t FbxTCGetMNTSC(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame,
                           int& field);
std::int64_t FbxTCSetMNTSCnd(int hours, int minutes, int seconds, std::int64_t frame, int field);
std::int64_t FbxTCGetMNTSCnd(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame,
                             int& field);
std::int64_t FbxTCSetPAL(int hours, int minutes, int seconds, std::int64_t frame, int field);
std::int64_t FbxTCGetPAL(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame, int& field);
std::int64_t FbxTCSetFILMND(int hours, int minutes, int seconds, std::int64_t frame, int field);
std::int64_t FbxTCGetFILMND(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame,
                            int& field);
std::int64_t FbxTCSetMNTSC_2Xnd(int hours, int minutes, int seconds, std::int64_t frame, int field);
std::int64_t FbxTCGetMNTSC_2Xnd(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame,
                                int& field);
std::int64_t FbxTCSetMNTSC_4Xnd(int hours, int minutes, int seconds, std::int64_t frame, int field);
std::int64_t FbxTCGetMNTSC_4Xnd(std::int64_t ticks, int& hours, int& minutes, int& seconds, int& frame,
                                int& field);

// Whole units in a tick count.
std::int64_t FbxTCSeconds(std::int64_t ticks);
std::int64_t FbxTCMinutes(std::int64_t ticks);
std::int64_t FbxTCHours(std::int64_t ticks);

// Between ticks and the legacy unit, 46,186,158,000 a second. There and back gives the same ticks.
std::int64_t FbxTCToLegacy(std::int64_t ticks);
std::int64_t FbxTCFromLegacy(std::int64_t legacy);

// The process-wide time-code definition: 127 while times in files are in the legacy unit, or 0.
// Any value but 0 is stored as 127; the stored value is returned.
int FbxTCSetDefinition(int definition);
int FbxTCGetDefinition();

struct FbxLocalTime {
    int mYear = 0;
    // 1 to 12.
    int mMonth = 0;
    int mDay = 0;
    int mHour = 0;
    int mMinute = 0;
    int mSecond = 0;
    int mMillisecond = 0;
};

// The calendar time now; unchanged when the system has none.
void FbxGetCurrentLocalTime(FbxLocalTime& localTime);

}  // namespace fbxsdk
