// A date and time down to the millisecond. What would not be valid is stored as all zeros. A plain value.
#pragma once

#include <cstdint>

#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {

class FbxDateTime {
public:
    // All fields 0, which is not a valid date.
    constexpr FbxDateTime() = default;
    FbxDateTime(int day, int month, int year, int hour, int minute, int second, int millisecond = 0);

    void Clear() { *this = FbxDateTime(); }
    // Every month has up to 31 days.
    bool isValid() const;
    // Clear everything when the whole isn't valid afterwards.
    void setDate(int day, int month, int year);
    void setTime(int hour, int minute, int second, int millisecond = 0);

    bool operator==(const FbxDateTime& other) const = default;

    // "31/12/2020 23:59:59.999"; the empty text when not valid.
    FbxString toString() const;
    // Reads that form; false, unchanged, when the text holds no valid date and time.
    bool fromString(const char* text);

    // The machine's local date and time, to the second.
    static FbxDateTime currentDateTimeGMT();

private:
    std::uint16_t mMillisecond = 0;
    std::int16_t mYear = 0;
    std::uint8_t mMonth = 0;
    std::uint8_t mDay = 0;
    std::uint8_t mHour = 0;
    std::uint8_t mMinute = 0;
    std::uint8_t mSecond = 0;
};

}  // namespace fbxsdk
