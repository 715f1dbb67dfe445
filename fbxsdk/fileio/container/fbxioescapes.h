// The characters that a text in an ASCII file can't hold as they are, and what stands for them.
#pragma once

#include <string_view>

namespace fbxsdk {

struct FbxIOEscape {
    char character;
    std::string_view text;
};

inline constexpr FbxIOEscape kEscapedCharacters[] = {{'"', "&quot;"}, {'\n', "&lf;"}, {'\r', "&cr;"}};

// Empty for a character that stands for itself.
constexpr std::string_view GetEscape(char character) {
    for (const FbxIOEscape& escape : kEscapedCharacters)
        if (escape.character == character) return escape.text;
    return {};
}

}  // namespace fbxsdk
