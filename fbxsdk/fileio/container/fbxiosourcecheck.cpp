#include "fbxsdk/fileio/container/fbxiosourcecheck.h"

#include <algorithm>
#include <cstddef>

namespace fbxsdk {

namespace {

// The first half of the base is the same in every identifier that this library makes.
constexpr FbxIOSourceMark kBase = {0x54, 0x57, 0x4c, 0x44, 0x9b, 0x1e, 0xa7, 0x32,
                                   0xc5, 0x08, 0x6d, 0xf1, 0x4a, 0x93, 0x2e, 0xb8};
constexpr std::size_t kFixed = 8;
constexpr std::string_view kCode = "\x71\x0d\xe2\x5b\x36\xc9\x84\x1f\xba\x43\x68\xd7\x95\x2c\xf0\x0e";

// One reversible step over the bytes from `first` on: each takes up a character of the key and its neighbour.
void Mix(FbxIOSourceMark& mark, std::string_view key, std::size_t first) {
    unsigned char last = 0x5a;
    for (std::size_t i = first; i < mark.size(); i++)
        last = mark[i] = static_cast<unsigned char>((mark[i] ^ key[i % key.size()]) + last);
}

void Unmix(FbxIOSourceMark& mark, std::string_view key, std::size_t first) {
    unsigned char last = 0x5a;
    for (std::size_t i = first; i < mark.size(); i++) {
        unsigned char mixed = mark[i];
        mark[i] = static_cast<unsigned char>((mixed - last) ^ key[i % key.size()]);
        last = mixed;
    }
}

}  // namespace

FbxIOSourceMark MakeFileIdentifier(std::string_view time) {
    FbxIOSourceMark mark = kBase;
    Mix(mark, time, kFixed);
    return mark;
}

FbxIOSourceMark MakeSourceCheck(std::string_view time) {
    FbxIOSourceMark mark = kBase;
    Mix(mark, time, 0);
    Mix(mark, kCode, 0);
    Mix(mark, time, 0);
    return mark;
}

bool IsOwnIdentifier(const FbxIOSourceMark& identifier) {
    return std::equal(kBase.begin(), kBase.begin() + kFixed, identifier.begin());
}

bool IsSourceCheckValid(const FbxIOSourceMark& identifier, const FbxIOSourceMark& check,
                        std::string_view time) {
    FbxIOSourceMark fromIdentifier = identifier;
    Unmix(fromIdentifier, time, kFixed);
    FbxIOSourceMark fromCheck = check;
    Unmix(fromCheck, time, 0);
    Unmix(fromCheck, kCode, 0);
    Unmix(fromCheck, time, 0);
    return fromIdentifier == fromCheck;
}

}  // namespace fbxsdk
