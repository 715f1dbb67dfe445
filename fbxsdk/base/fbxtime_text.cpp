// Texts of times, as users see them and as property values and presets store them.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "fbxsdk/base/fbxnumbers.h"
#include "fbxsdk/base/fbxtime.h"

namespace fbxsdk {
namespace {

// The parts of a time as GetTime splits them. mResidual is in hundredths of a frame and already
// includes the half frame of mField, so the texts below are made without mField.
struct Code {
    int mHours, mMinutes, mSeconds, mFrame, mField, mResidual;
};

bool Split(FbxTime time, FbxTime::EMode mode, Code& code) {
    return time.GetTime(code.mHours, code.mMinutes, code.mSeconds, code.mFrame, code.mField, code.mResidual,
                        mode);
}

bool IsInfinite(FbxTime time) {
    return time.Get() == FbxTime::kInfinite || time.Get() <= FbxTime::kMinusInfinite;
}

template <typename... Args>
FbxString Format(const char* format, Args... args) {
    // Longer results are cut to 63 characters and still terminated.
    char text[64];
    std::snprintf(text, sizeof text, format, args...);
    return FbxString(text);
}

// An info outside 1 to 6 gives an empty text. Up to 4 the text is the bare count, 5 marks a time
// that lies off its frame with "*", and 6 adds the hundredths.
FbxString FramesText(FbxTime time, int info, FbxTime::EMode mode) {
    const bool isNegative = time.Get() < 0;
    if (info < 1 || info > 6) return FbxString();
    if (IsInfinite(time)) {
        if (info <= 4) return "---";
        return FbxString(isNegative ? "- ---" : "  ---") + (info == 6 ? " (--)" : "");
    }
    // Counted from the frame: at rates like 12.5 a second doesn't begin with one.
    const std::int64_t frame = std::max<std::int64_t>(FbxTime::GetOneFrameValue(mode), 1);
    // The remainder is rounded down, so it isn't negative: with frames of 5880000 ticks, a time of
    // -1470000 gives 4410000 and a residual of 75, a quarter before frame 0.
    const std::int64_t rest = (time.Get() % frame + frame) % frame;
    const int residual = int(rest * 100 / frame);
    // Less than a hundredth behind a frame is that frame, also before 0.
    if (residual == 0) time -= FbxTime(rest);
    // The sign comes from the ticks, since a count of 0 can't show that the time lies before 0.
    const long long frames = std::llabs(time.GetFrameCount(mode));
    FbxString text = Format("%s%lld", isNegative ? "- " : "", frames);
    if (info == 5 && residual != 0) text += '*';
    if (info == 6) text += Format(" (%02d)", residual);
    return text;
}

FbxString CodeText(FbxTime time, int info, FbxTime::EMode mode) {
    Code code;
    if (info < 1 || info > 6 || !Split(time, mode, code)) return FbxString();
    const char separator = FbxTime::GetFrameSeparator(mode);
    FbxString text;
    if (info >= 5 && IsInfinite(time)) {
        text = Format("%s---:--:--%c--%s", time.Get() < 0 ? "- " : "", separator, info == 6 ? " (--)" : "");
    } else {
        // Hours are rounded down and the other parts count forward from them: one frame before 0
        // at 24 frames a second reads "-01:59:59:23".
        text = Format("%03d", code.mHours);
        if (info >= 2) text += Format(":%02d", code.mMinutes);
        if (info >= 3) text += Format(":%02d", code.mSeconds);
        if (info >= 4) text += Format("%c%02d", separator, code.mFrame);
        if (info == 5 && code.mResidual != 0) text += '*';
        if (info == 6) text += Format(" (%02d)", code.mResidual);
    }
    if (time.Get() < 0) text[0] = '-';
    return text;
}

const char* SkipSpace(const char* text) {
    return text + std::strspn(text, " \t\n\v\f\r");
}

// Reads an integer and moves text behind it; false, with text unchanged, when there is none.
bool ReadInt(const char*& text, int& value) {
    char* end = nullptr;
    const long number = std::strtol(text, &end, 10);
    if (end == text) return false;
    // The lower limit is one above the smallest int, so the value can be negated without overflow.
    value = int(std::clamp<long>(number, INT32_MIN + 1, INT32_MAX));
    text = end;
    return true;
}

// "(residual)".
bool ReadResidual(const char* text, int& residual) {
    text = SkipSpace(text);
    // The pointer is a copy, so the caller's position stays. The closing bracket isn't required.
    return *text == '(' && ReadInt(++text, residual);
}

// "frames", "frames.fraction", "frames (residual)" or "(residual)", with an optional sign that may stand
// apart.
bool ReadFrames(const char* text, std::int64_t& frames, int& residual) {
    text = SkipSpace(text);
    const bool isNegative = *text == '-';
    if (isNegative) text = SkipSpace(text + 1);
    if (ReadResidual(text, residual)) {
        frames = 0;
        // "-(25)" gives -75, a quarter past the frame below 0, in line with the residual that
        // FramesText prints.
        if (isNegative) residual += residual > 0 ? -100 : 100;
        return true;
    }
    char* end = nullptr;
    const double number = std::strtod(text, &end);
    // strtod also accepts "inf" and "nan", which name no frame.
    if (end == text || !std::isfinite(number)) return false;
    const double whole = std::trunc(number);
    frames = FbxToInt64(isNegative ? -whole : whole);
    if (ReadResidual(end, residual)) {
        // "-3 (25)" gives frames -3 and residual -75: together -3.75, a quarter past frame -4.
        if (isNegative) residual = -residual;
        // The residual counts from the frame below, which for a negative time is the next one.
        if (residual < 0) residual = -100 - residual;
    } else {
        // Rounds to the nearest hundredth. Unlike a bracketed residual, a fraction runs away from
        // 0: "-2.5" gives frames -2 and residual -50. "2.999" gives 100, a whole frame more, which
        // SetTimeString adds like other residuals.
        residual = int(std::floor((number - whole) * 100.0 + 0.5));
        if (isNegative) residual = -residual;
    }
    return true;
}

// Whether the sign is that of the whole time: it stands before three digits that begin with 0 then, otherwise
// it belongs to the hours.
bool IsSignOfAll(const char* code) {
    // Each test runs only if the one before held, so a short text isn't read past its end.
    // "-001:00:00:12" negates everything; "-01:59:59:23" has negative hours to which the other
    // parts are added.
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    return code[0] == '-' && code[1] == '0' && isDigit(code[2]) && isDigit(code[3]) && !isDigit(code[4]);
}

// Up to five numbers; every separator counts as ":". A "." leads a decimal residual.
bool ReadCode(const char* text, int (&values)[5]) {
    // A character outside this set refuses the whole text, the "*" mark included.
    if (text[std::strspn(text, "0123456789 )-:(;.")]) return false;
    text = SkipSpace(text);
    int count = 0;
    bool isDecimal = false;
    while (count < 5) {
        const char* number = SkipSpace(text);
        text = number;
        if (!ReadInt(text, values[count])) break;
        // As the fifth number, ".5" means 50 hundredths, while ".05" has two digits and means 5.
        if (count == 4 && isDecimal && text - number == 1) values[count] *= 10;
        ++count;
        text = SkipSpace(text);
        // strchr would also find the terminator, hence the separate test. Anything but a separator
        // ends the reading without an error, and values not reached keep what the caller put
        // there.
        if (!*text || !std::strchr(":(;.", *text)) break;
        isDecimal = *text++ == '.';
    }
    return count > 0;
}

}  // namespace

char* FbxTime::GetTimeString(char* buffer, std::size_t size, int info, EMode mode, EProtocol protocol) const {
    if (!buffer || size == 0) return buffer;
    if (protocol == eDefaultProtocol) protocol = GetGlobalTimeProtocol();
    const FbxString text = protocol == eSMPTE ? CodeText(*this, info, mode) : FramesText(*this, info, mode);
    std::snprintf(buffer, size, "%s", text.Buffer());
    return buffer;
}

// The ticks are raised to kMinusInfinite before they are negated, because the smallest 64-bit
// number has no positive counterpart.
FbxString FbxTime::GetTimeString(EElement start, EElement end, EMode mode, EProtocol protocol) const {
    if (protocol == eDefaultProtocol) protocol = GetGlobalTimeProtocol();
    // The sign goes in front of the text of the time without it.
    const FbxTime time = mTime < 0 ? FbxTime(-std::max(mTime, kMinusInfinite)) : *this;
    FbxString text;
    if (protocol == eFrameCount) {
        const double frames = time.GetFrameCountPrecise(mode);
        text = Format("%lld%s", static_cast<long long>(frames), frames == std::trunc(frames) ? "" : "*");
    }
    Code code;
    if (protocol == eSMPTE && Split(time, mode, code)) {
        // The comparisons in add need the elements ordered from hours to residual. Raising end to
        // start keeps the range from being empty.
        if (start < eMinutes || start > eResidual) start = eHours;
        end = std::max(start, end);
        const auto add = [&](EElement element, const char* lead, const FbxString& piece) {
            if (element < start || element > end) return;
            if (!text.IsEmpty()) text += lead;
            text += piece;
        };
        add(eHours, "", Format("%03d", code.mHours));
        add(eMinutes, ":", Format("%02d", code.mMinutes));
        add(eSeconds, ":", Format("%02d", code.mSeconds));
        add(eFrame, IsDropFrame(mode) ? ";" : ":", Format("%02d", code.mFrame));
        // The mark stands for a nonzero residual, not for the field number. With eResidual as the
        // end both appear, as in "000:00:00:01* (50)".
        add(eField, "", code.mResidual != 0 ? "*" : "");
        add(eResidual, " ", Format("(%02d)", code.mResidual));
    }
    return mTime < 0 && !text.IsEmpty() ? '-' + text : text;
}

bool FbxTime::SetTimeString(const char* text, EMode mode, EProtocol protocol) {
    const std::size_t length = text ? std::strlen(text) : 0;
    // The time is set only after the text has been read, so a refused text leaves it as it was.
    if (length == 0 || length > 18) return false;
    if (protocol == eDefaultProtocol) protocol = GetGlobalTimeProtocol();
    if (protocol == eSMPTE) {
        int values[5] = {};
        const char* code = SkipSpace(text);
        const bool isNegative = IsSignOfAll(code);
        if (!ReadCode(isNegative ? code + 1 : code, values)) return false;
        SetTime(values[0], values[1], values[2], values[3], 0, values[4], mode);
        if (isNegative) *this = FbxTime(0) - *this;
        return true;
    }
    std::int64_t frames = 0;
    int residual = 0;
    if (!ReadFrames(text, frames, residual)) return false;
    SetFrame(frames, mode);
    // Rounded up, because a residual is rounded down when read: a hundredth of 4708704 ticks
    // becomes 47088, which reads as 1 again, while 47087 would read as 0.
    if (residual != 0) *this += FbxTime((residual * GetOneFrameValue(mode) + 99) / 100);
    return true;
}

}  // namespace fbxsdk
