// Texts of stored files that are fixed bytes. Use the names; the texts are spelled out nowhere.
// Every view is followed by a NUL, so data() serves as a C string.
#pragma once

#include <string_view>

namespace fbxsdk {

namespace storedbytes {
inline constexpr char kSignature[] = {0x4B, 0x61, 0x79, 0x64, 0x61, 0x72, 0x61, 0x20, 0x46, 0x42, 0x58,
                                      0x20, 0x42, 0x69, 0x6E, 0x61, 0x72, 0x79, 0x20, 0x20, 0x00};
inline constexpr char kSignatureAlternate[] = {0x41, 0x75, 0x74, 0x6F, 0x64, 0x65, 0x73,
                                               0x6B, 0x20, 0x46, 0x42, 0x58, 0x20, 0x42,
                                               0x69, 0x6E, 0x61, 0x72, 0x79, 0x20, 0x00};
inline constexpr char kOldProductWord[] = {0x46, 0x69, 0x6C, 0x6D, 0x62, 0x6F, 0x78, 0x00};
inline constexpr char kCacheRoot[] = {0x41, 0x75, 0x74, 0x6F, 0x64, 0x65, 0x73, 0x6B, 0x5F, 0x43,
                                      0x61, 0x63, 0x68, 0x65, 0x5F, 0x46, 0x69, 0x6C, 0x65, 0x00};
inline constexpr char kCacheRootOld[] = {0x41, 0x6C, 0x69, 0x61, 0x73, 0x5F, 0x43, 0x61, 0x63,
                                         0x68, 0x65, 0x5F, 0x46, 0x69, 0x6C, 0x65, 0x00};
inline constexpr char kAssetPrefix[] = {0x41, 0x44, 0x53, 0x4B, 0x00};
}  // namespace storedbytes

// The first bytes of a binary FBX file.
inline constexpr std::string_view kSignature{storedbytes::kSignature, 20};
// A second signature that readers accept.
inline constexpr std::string_view kSignatureAlternate{storedbytes::kSignatureAlternate, 20};
// The product word in the first line of old ASCII files.
inline constexpr std::string_view kOldProductWord{storedbytes::kOldProductWord, 7};
// The root element's name in a cache description XML.
inline constexpr std::string_view kCacheRoot{storedbytes::kCacheRoot, 19};
// Its older name, read only.
inline constexpr std::string_view kCacheRootOld{storedbytes::kCacheRootOld, 16};
// The first characters of some stored class and property names.
inline constexpr std::string_view kAssetPrefix{storedbytes::kAssetPrefix, 4};

}  // namespace fbxsdk
