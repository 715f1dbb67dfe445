// Texts and codes that FBX 7 files carry and that the writer and the reader share: each is here once, in a
// table that serves both directions.
#pragma once

#include <cstddef>
#include <string_view>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/objects/fbxpropertyflags.h"

namespace fbxsdk {

// The name of an FBX 7 object's property block, and of a record in it.
inline constexpr char kFbx7Properties[] = "Properties70";
inline constexpr char kFbx7Property[] = "P";
// The record that holds the bytes of a binary data block.
inline constexpr char kFbx7BinaryData[] = "BinaryData";

// Since this version the scene of a character pose stands in records of its own; before, in an old document.
inline constexpr int kFirstFbxVersionWithPoseNodes = 7300;

// The digit behind the letters "L" and "M" of a property's flags text: 1 to 9 give "1" to "9", 10 to 14 give
// "a" to "e", every other value gives the NUL character.
char FbxGetCharFromFlags(int flags);
// The other way round; every other character gives 15.
int FbxGetFlagsFromChar(char digit);

// The flags of a property that files carry: FbxPropertyFlags bits, and their text.
inline constexpr int kFbx7WrittenFlags = FbxPropertyFlags::eAnimatable | FbxPropertyFlags::eAnimated |
                                         FbxPropertyFlags::eUserDefined | FbxPropertyFlags::eHidden |
                                         FbxPropertyFlags::eLockedAll | FbxPropertyFlags::eMutedAll;
FbxString FormatFbx7Flags(int flags);
int ParseFbx7Flags(const char* text);

// A number of the object model and the token that stands for it in files.
struct Fbx7Token {
    int mValue;
    const char* mToken;
};

// The token for the value, or the default.
template <std::size_t N>
constexpr const char* FindFbx7Token(const Fbx7Token (&table)[N], int value, const char* defaultToken) {
    for (const Fbx7Token& row : table) {
        if (row.mValue == value) return row.mToken;
    }
    return defaultToken;
}

// The value for the token, or the default; letter case counts.
template <std::size_t N>
constexpr int FindFbx7Value(const Fbx7Token (&table)[N], std::string_view token, int defaultValue) {
    for (const Fbx7Token& row : table) {
        if (row.mToken == token) return row.mValue;
    }
    return defaultValue;
}

// The same whatever the token's letter case is.
template <std::size_t N>
int FindFbx7ValueInAnyCase(const Fbx7Token (&table)[N], const FbxString& token, int defaultValue) {
    for (const Fbx7Token& row : table) {
        if (token.CompareNoCase(row.mToken) == 0) return row.mValue;
    }
    return defaultValue;
}

}  // namespace fbxsdk
