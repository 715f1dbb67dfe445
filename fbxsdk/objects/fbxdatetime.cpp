/*
 * Every way of setting a date goes through one checking constructor: the setters and the text
 * reader hand it their numbers, so an object holds either values within the ranges or zeros
 * throughout. Writing and reading text use the same pattern.
 */
#include "fbxsdk/objects/fbxdatetime.h"

#include <cstdio>
#include <ctime>

namespace fbxsdk {

FbxDateTime::FbxDateTime(int day, int month, int year, int hour, int minute, int second, int millisecond) {
    const auto isIn = [](int value, int low, int high) { return value >= low && value <= high; };
    // Checked before they are narrowed into their fields.
    if (!isIn(day, 1, 31) || !isIn(month, 1, 12) || !isIn(year, 0, 32767) || !isIn(hour, 0, 23) ||
        !isIn(minute, 0, 59) || !isIn(second, 0, 59) || !isIn(millisecond, 0, 999)) {
        // The fields keep their default zeros, and month 0 marks the whole as not valid.
        return;
    }
    mDay = std::uint8_t(day);
    mMonth = std::uint8_t(month);
    mYear = std::int16_t(year);
    mHour = std::uint8_t(hour);
    mMinute = std::uint8_t(minute);
    mSecond = std::uint8_t(second);
    mMillisecond = std::uint16_t(millisecond);
}

bool FbxDateTime::isValid() const {
    // No other field can hold a bad value.
    return mMonth != 0;
}

void FbxDateTime::setDate(int day, int month, int year) {
    *this = FbxDateTime(day, month, year, mHour, mMinute, mSecond, mMillisecond);
}

// Without a date the time doesn't stay: day 0 and month 0 fail the check, so everything remains
// zero.
void FbxDateTime::setTime(int hour, int minute, int second, int millisecond) {
    *this = FbxDateTime(mDay, mMonth, mYear, hour, minute, second, millisecond);
}

FbxString FbxDateTime::toString() const {
    if (!isValid()) return "";
    char text[40];
    std::snprintf(text, sizeof(text), "%02d/%02d/%04d %02d:%02d:%02d.%03d", mDay, mMonth, mYear, mHour,
                  mMinute, mSecond, mMillisecond);
    return text;
}

bool FbxDateTime::fromString(const char* text) {
    if (!text) return false;
    int day, month, year, hour, minute, second, millisecond;
    if (std::sscanf(text, "%02d/%02d/%04d %02d:%02d:%02d.%03d", &day, &month, &year, &hour, &minute, &second,
                    &millisecond) < 7) {
        return false;
    }
    // Seven numbers can still be out of range, as in 32/01/2020, so a copy is checked before this
    // object changes.
    const FbxDateTime read(day, month, year, hour, minute, second, millisecond);
    if (!read.isValid()) return false;
    *this = read;
    return true;
}

FbxDateTime FbxDateTime::currentDateTimeGMT() {
    const std::time_t now = std::time(nullptr);
    std::tm local;
    if (!localtime_r(&now, &local)) return FbxDateTime();
    // tm counts months from 0 and years from 1900: 11 and 120 give December 2020.
    return FbxDateTime(local.tm_mday, local.tm_mon + 1, local.tm_year + 1900, local.tm_hour, local.tm_min,
                       local.tm_sec);
}

}  // namespace fbxsdk
