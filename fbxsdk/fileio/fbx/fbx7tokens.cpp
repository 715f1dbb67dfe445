/*
 * Turns property flag bits into the short text that FBX 7 files carry for them, and back. Both
 * directions run over the same two tables, one of single letters and one of letters with a digit
 * behind them, so a changed row changes writing and reading together.
 */
#include "fbxsdk/fileio/fbx/fbx7tokens.h"

#include <cstring>

namespace fbxsdk {

namespace {

constexpr struct {
    int mFlag;
    char mLetter;
    // Another flag without which this one isn't written.
    int mNeeded;
} kFlagLetters[] = {
    {FbxPropertyFlags::eAnimatable, 'A', 0},
    {FbxPropertyFlags::eAnimated, '+', FbxPropertyFlags::eAnimatable},
    {FbxPropertyFlags::eUserDefined, 'U', 0},
    {FbxPropertyFlags::eHidden, 'H', 0},
};

// Four bits with a digit behind their letter: which components of a property are locked, and which muted.
constexpr struct {
    int mMask;
    int mShift;
    char mLetter;
} kFlagGroups[] = {
    {FbxPropertyFlags::eLockedAll, 7, 'L'},
    {FbxPropertyFlags::eMutedAll, 11, 'M'},
};

}  // namespace

char FbxGetCharFromFlags(int flags) {
    if (flags >= 1 && flags <= 9) return static_cast<char>('0' + flags);
    if (flags >= 10 && flags <= 14) return static_cast<char>('a' + flags - 10);
    return '\0';
}

int FbxGetFlagsFromChar(char digit) {
    if (digit >= '1' && digit <= '9') return digit - '0';
    if (digit >= 'a' && digit <= 'e') return digit - 'a' + 10;
    return 15;
}

FbxString FormatFbx7Flags(int flags) {
    // Four single letters and two pairs of letter and digit make eight characters, and the closing
    // NUL is the ninth: a new table row needs a longer array.
    char text[9];
    int length = 0;
    for (const auto& row : kFlagLetters) {
        if ((flags & row.mFlag) && (flags & row.mNeeded) == row.mNeeded) text[length++] = row.mLetter;
    }
    for (const auto& group : kFlagGroups) {
        if (!(flags & group.mMask)) continue;
        text[length++] = group.mLetter;
        // The group has a bit set here, so only 15 gives no digit, and its letter stands alone.
        if (const char digit = FbxGetCharFromFlags((flags & group.mMask) >> group.mShift))
            text[length++] = digit;
    }
    text[length] = '\0';
    return text;
}

int ParseFbx7Flags(const char* text) {
    int flags = 0;
    for (const auto& row : kFlagLetters) {
        if (std::strchr(text, row.mLetter)) flags |= row.mFlag;
    }
    for (const auto& group : kFlagGroups) {
        // A letter without a digit means all four bits, whatever follows it. "LM3" gives 15 << 7
        // and 3 << 11.
        if (const char* letter = std::strchr(text, group.mLetter))
            flags |= FbxGetFlagsFromChar(letter[1]) << group.mShift;
    }
    return flags;
}

}  // namespace fbxsdk
