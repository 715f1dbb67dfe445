// The fixed bytes and sizes of a section's footer in binary files.
#pragma once

#include <array>
#include <cstddef>

namespace fbxsdk {

// The block with the section's length and version starts on a multiple of this.
inline constexpr std::size_t kFooterAlignment = 16;
inline constexpr std::size_t kFooterBlockSize = 128;
// The last bytes of a footer.
inline constexpr std::array<unsigned char, 16> kFooterMarker = {
    0xf8, 0x5a, 0x8c, 0x6a, 0xde, 0xf5, 0xd9, 0x7e, 0xec, 0xe9, 0x0c, 0xe3, 0x75, 0x8f, 0x29, 0x0b};

}  // namespace fbxsdk
