// Numbers in the binary encoding. They are stored with the lowest byte first, unless the file's header says
// otherwise, and at any address.
#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstring>
#include <string_view>

namespace fbxsdk {

// What some programs begin a text file with.
inline constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";

static_assert(std::endian::native == std::endian::little,
              "binary files are written in the machine's byte order");

template <typename T>
T SwapBytes(T value) {
    char bytes[sizeof(T)];
    std::memcpy(bytes, &value, sizeof(T));
    std::reverse(bytes, bytes + sizeof(T));
    std::memcpy(&value, bytes, sizeof(T));
    return value;
}

template <typename T>
T LoadNumber(const char* from, bool swap) {
    T value;
    std::memcpy(&value, from, sizeof(T));
    return swap ? SwapBytes(value) : value;
}

template <typename T>
char* StoreNumber(char* to, T value) {
    std::memcpy(to, &value, sizeof(T));
    return to + sizeof(T);
}

}  // namespace fbxsdk
