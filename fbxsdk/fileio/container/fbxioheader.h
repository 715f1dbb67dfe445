// The layout of a binary file's header and of the block that holds an encrypted file's key.
#pragma once

#include <cstddef>

namespace fbxsdk {

// The signature with a NUL, a byte 0x1A, the byte order and the version.
inline constexpr std::size_t kBinaryHeaderSize = 27;
inline constexpr std::size_t kByteOrderOffset = 22;
inline constexpr std::size_t kVersionOffset = 23;

// The key stands somewhere in a block of random bytes.
inline constexpr std::size_t kKeyBlockSize = 160;
inline constexpr std::size_t kKeyOffset = 38;

inline constexpr char kHeaderExtension[] = "FBXHeaderExtension";

}  // namespace fbxsdk
