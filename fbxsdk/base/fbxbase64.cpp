/*
 * Turns bytes into Base64 text and back. The string form of Encode sizes a work buffer and the
 * form of Decode without a length measures the text; each then leaves the work to the form with
 * explicit lengths. The decoder looks characters up in a reverse table of the alphabet, made at
 * compile time.
 */
#include "fbxsdk/base/fbxbase64.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <limits>

namespace fbxsdk {
namespace {

constexpr char kAlphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr std::uint8_t kInvalid = 0xFF;

constexpr std::array<std::uint8_t, 256> kValues = [] {
    std::array<std::uint8_t, 256> values{};
    values.fill(kInvalid);
    for (std::uint8_t i = 0; i < 64; ++i) {
        // The cast keeps the index from being negative where char is signed; Decode casts
        // likewise.
        values[static_cast<unsigned char>(kAlphabet[i])] = i;
    }
    return values;
}();

// Enough for the text of size bytes.
std::int64_t TextCapacity(int size) {
    // An upper bound, in 64 bits since four times an int may overflow: 4 bytes give 24 / 3 = 8,
    // exactly the text, while 3 bytes give 6 though 4 characters are written.
    return std::max<std::int64_t>((std::int64_t(size) * 4 + 8) / 3, 4);
}

}  // namespace

int FbxBase64Encoder::Encode(const void* data, int size, char* buffer, int capacity) {
    if (!data) return size == 0 ? 0 : -1;
    if (size < 1) return 0;
    if (!buffer || capacity < TextCapacity(size)) return -1;
    const auto* bytes = static_cast<const std::uint8_t*>(data);
    char* out = buffer;
    for (int left = size; left > 0; left -= 3, bytes += 3) {
        // Three bytes make 24 bits for four characters, and missing bytes count as zero: 77 and 97
        // alone give T, W, E and one '='.
        const std::uint32_t group =
            std::uint32_t(bytes[0]) << 16 | (left > 1 ? bytes[1] << 8 : 0) | (left > 2 ? bytes[2] : 0);
        *out++ = kAlphabet[group >> 18];
        *out++ = kAlphabet[group >> 12 & 63];
        *out++ = left > 1 ? kAlphabet[group >> 6 & 63] : '=';
        *out++ = left > 2 ? kAlphabet[group & 63] : '=';
    }
    return int(out - buffer);
}

int FbxBase64Encoder::Encode(const void* data, int size, FbxString& text) {
    const std::int64_t capacity = TextCapacity(std::max(size, 0));
    if (capacity >= std::numeric_limits<int>::max()) {
        text.Clear();
        return -1;
    }
    FbxString work(' ', std::size_t(capacity));
    const int length = Encode(data, size, work.Buffer(), int(capacity));
    text.Copy(work, std::size_t(std::max(length, 0)));
    return length;
}

int FbxBase64Decoder::Decode(const char* text, int length, void* buffer, int capacity) {
    if (!text || length < 1) return 0;
    // Padding counts here too, so "TWE=" needs room for 3 bytes though it yields 2.
    if (length % 4 != 0 || std::int64_t(length) * 3 / 4 > capacity) return -1;
    auto* out = static_cast<std::uint8_t*>(buffer);
    std::uint32_t bits = 0;
    int bitCount = 0;
    int written = 0;
    for (int i = 0; i < length && text[i] != '='; ++i) {
        const std::uint8_t value = kValues[static_cast<unsigned char>(text[i])];
        if (value == kInvalid) return -1;
        bits = bits << 6 | value;
        bitCount += 6;
        if (bitCount < 8) continue;
        bitCount -= 8;
        // Bits already written fall off in the cast. In "TWE=" the first 12 bits give 77 and leave
        // 4, then 10 give 97 and leave 2, which are dropped.
        out[written++] = std::uint8_t(bits >> bitCount);
    }
    return written;
}

int FbxBase64Decoder::Decode(const char* text, void* buffer, int capacity) {
    const std::size_t length = text ? std::strlen(text) : 0;
    return length > std::size_t(std::numeric_limits<int>::max())
               ? -1
               : Decode(text, int(length), buffer, capacity);
}

}  // namespace fbxsdk
