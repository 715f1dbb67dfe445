#include "fbxsdk/fileio/container/fbxiobraces.h"

#include <algorithm>

#include "fbxsdk/fileio/container/fbxiobytes.h"

namespace fbxsdk {

namespace {

// The next character that matters here. Long arrays have none for thousands of bytes, so the text is first
// looked through in blocks, for anything that is no letter, digit or common sign: the compiler makes that a
// few instructions.
const char* FindSpecial(const char* from, const char* end) {
    auto special = [](char c) { return c == '{' || c == '}' || c == '"' || c == '\n' || c == '\r'; };
    constexpr std::ptrdiff_t kBlock = 64;
    while (end - from >= kBlock) {
        unsigned char found = 0;
        for (std::ptrdiff_t i = 0; i < kBlock; i++) {
            unsigned char c = static_cast<unsigned char>(from[i]);
            found |= static_cast<unsigned char>((c <= '"') | (c >= '{'));
        }
        if (found) {
            const char* at = std::find_if(from, from + kBlock, special);
            if (at != from + kBlock) return at;
        }
        from += kBlock;
    }
    return std::find_if(from, end, special);
}

const char* FindLineEnd(const char* from, const char* end) {
    return std::find_if(from, end, [](char c) { return c == '\n' || c == '\r'; });
}

// Past the comment that may start here, after blanks.
const char* SkipComment(const char* from, const char* end) {
    const char* start = std::find_if(from, end, [](char c) { return c != ' ' && c != '\t'; });
    return start != end && *start == ';' ? FindLineEnd(start, end) : from;
}

// Whether there is more than comments and closing braces.
bool HasContent(const char* from, const char* end) {
    while (from != end) {
        from = SkipComment(from, end);
        if (from == end) break;
        if (static_cast<unsigned char>(*from) > ' ' && *from != '}') return true;
        from++;
    }
    return false;
}

}  // namespace

void FbxIOBraces::Build(std::string_view text) {
    mBlocks.clear();
    mEnd = text.size();
    mAreUnbalanced = false;
    bool hasSurplus = false;
    std::vector<std::size_t> open;
    const char* begin = text.data();
    const char* end = begin + text.size();
    const char* at = SkipComment(begin + (text.starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0), end);
    while ((at = FindSpecial(at, end)) != end) {
        switch (*at++) {
            case '{':
                open.push_back(mBlocks.size());
                mBlocks.push_back({static_cast<std::size_t>(at - 1 - begin), mEnd});
                at = SkipComment(at, end);
                break;
            case '}':
                if (open.empty()) {
                    // The first one tells for all that follow it.
                    if (!hasSurplus) mAreUnbalanced = HasContent(at, end);
                    hasSurplus = true;
                    break;
                }
                mBlocks[open.back()].close = static_cast<std::size_t>(at - 1 - begin);
                open.pop_back();
                break;
            case '"': {
                const char* close =
                    std::find_if(at, end, [](char c) { return c == '"' || c == '\n' || c == '\r'; });
                // Without its partner a quote means nothing, and no other follows on the line.
                if (close != end && *close == '"') at = close + 1;
                break;
            }
            default:
                at = SkipComment(at, end);
        }
    }
    mAreUnbalanced |= !open.empty();
}

std::size_t FbxIOBraces::FindClose(std::size_t open) const {
    auto block =
        std::lower_bound(mBlocks.begin(), mBlocks.end(), open,
                         [](const Block& entry, std::size_t position) { return entry.open < position; });
    return block != mBlocks.end() && block->open == open ? block->close : mEnd;
}

}  // namespace fbxsdk
