// The characters that a text in an ASCII file can't hold as they are, and what stands for them.
#pragma once

#include <string_view>

#include "fbxsdk/fileio/container/fbxiotextarena.h"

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

// The text with its escapes turned back, in memory of the arena when there are any.
inline std::string_view Unescape(std::string_view text, FbxIOTextArena& arena) {
    if (text.find('&') == std::string_view::npos) return text;
    char* start = arena.Allocate(text.size());
    char* end = start;
    while (!text.empty()) {
        std::size_t length = 1;
        char character = text.front();
        for (const FbxIOEscape& escape : kEscapedCharacters) {
            if (!text.starts_with(escape.text)) continue;
            character = escape.character;
            length = escape.text.size();
        }
        *end++ = character;
        text.remove_prefix(length);
    }
    return std::string_view(start, static_cast<std::size_t>(end - start));
}

}  // namespace fbxsdk
