// What the container takes from the cryptographic library: the block cipher of encrypted files, strong random
// bytes, and the one-way form in which a password is stored.
#pragma once

#include <array>
#include <memory>
#include <span>

#include "fbxsdk/base/fbxstring.h"

struct gcry_cipher_handle;

namespace fbxsdk {

// Twofish with a 128-bit key, each block by itself.
class FbxBlockCipher {
public:
    static constexpr std::size_t kBlockSize = 16;
    using Block = std::array<unsigned char, kBlockSize>;

    explicit FbxBlockCipher(const Block& key);
    ~FbxBlockCipher();
    FbxBlockCipher(const FbxBlockCipher&) = delete;
    FbxBlockCipher& operator=(const FbxBlockCipher&) = delete;

    void Encrypt(const Block& in, Block& out) const;
    void Decrypt(const Block& in, Block& out) const;

private:
    gcry_cipher_handle* mHandle = nullptr;
};

void FbxFillWithRandomBytes(std::span<unsigned char> bytes);

// A salted hash that can't be turned back; each call gives another text. Empty when the system fails.
FbxString EncryptPasswordV1(const char* password);
// Whether `stored` was made of this password. A text of any other form never matches.
bool VerifyPasswordV1(const char* stored, const char* password);

}  // namespace fbxsdk
