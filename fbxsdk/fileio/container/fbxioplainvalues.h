// Values of ASCII files that hold nothing but letters, digits and the signs of numbers. Whatever stands
// between them is commas, blanks and line ends, so that a run of them, of which old files have millions, can
// stay one text.
#pragma once

#include <array>
#include <cstddef>
#include <string_view>

namespace fbxsdk {

// Each character's part in a run.
enum class FbxIORunPart : unsigned char { eNone, eValue, eBlank, eComma, eLineEnd };

inline constexpr auto kFbxIORunParts = [] {
    std::array<FbxIORunPart, 256> parts{};
    const auto set = [&parts](std::string_view characters, FbxIORunPart part) {
        for (char c : characters)
            parts[static_cast<unsigned char>(c)] = part;
    };
    set("0123456789+-.", FbxIORunPart::eValue);
    set("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz", FbxIORunPart::eValue);
    set(" \t\v\f", FbxIORunPart::eBlank);
    set(",", FbxIORunPart::eComma);
    set("\n\r", FbxIORunPart::eLineEnd);
    return parts;
}();

constexpr FbxIORunPart GetRunPart(char c) {
    return kFbxIORunParts[static_cast<unsigned char>(c)];
}

// From anywhere in a value of a run to its end, and from there to the next value.
inline const char* FindValueEnd(const char* at, const char* end) {
    while (at != end && GetRunPart(*at) == FbxIORunPart::eValue)
        at++;
    return at;
}
inline const char* FindNextValue(const char* at, const char* end) {
    while (at != end && GetRunPart(*at) != FbxIORunPart::eValue)
        at++;
    return at;
}

struct FbxIOPlainRun {
    // From the first value on.
    std::string_view text;
    int count = 0;
};

// The run that starts here, perhaps an empty one. It ends before anything that could belong to a name.
FbxIOPlainRun FindPlainRun(const char* begin, const char* end);

}  // namespace fbxsdk
