/*
 * Wraps libgcrypt for block encryption, random bytes and stored passwords. The library has to be
 * set up before its first use, so the entry points call SetUp, EncryptPasswordV1 through
 * FbxFillWithRandomBytes. A stored password carries its salt in the text; verifying hashes the
 * candidate with that same salt and compares the results.
 */
#include "fbxsdk/fileio/container/fbxcrypto.h"

#include <gcrypt.h>

#include <charconv>
#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>

namespace fbxsdk {

namespace {

// "scrypt1" : salt : hash, both in hexadecimal digits.
constexpr std::string_view kPasswordTag = "scrypt1:";
// In bytes; as text they take 32 and 64 digits. Neither the sizes nor the cost are recorded in the
// stored text, so changing one makes texts stored earlier fail to verify.
constexpr std::size_t kSaltSize = 16;
constexpr std::size_t kHashSize = 32;
constexpr int kPasswordCost = 16384;

// The host may use the cryptographic library too: set it up only when nobody has.
void SetUp() {
    // The static makes this run once, even when several threads arrive together. The version check
    // comes first because it initializes the library, and the settings must precede the call that
    // declares initialization finished.
    static const bool done = [] {
        if (gcry_control(GCRYCTL_INITIALIZATION_FINISHED_P)) return true;
        gcry_check_version(nullptr);
        gcry_control(GCRYCTL_DISABLE_SECMEM, 0);
        gcry_control(GCRYCTL_INITIALIZATION_FINISHED, 0);
        return true;
    }();
    static_cast<void>(done);
}

bool Hash(const char* password, std::span<const unsigned char> salt, std::span<unsigned char> hash) {
    // An empty password is no valid input of the hash, its terminator is.
    return gcry_kdf_derive(password, std::strlen(password) + 1, GCRY_KDF_SCRYPT, kPasswordCost, salt.data(),
                           salt.size(), 1, hash.size(), hash.data()) == 0;
}

void AppendHex(std::string& text, std::span<const unsigned char> bytes) {
    constexpr char kDigits[] = "0123456789abcdef";
    for (unsigned char byte : bytes) {
        text += kDigits[byte >> 4];
        text += kDigits[byte & 15];
    }
}

// Both characters of a pair must be digits: for "4g" parsing stops after one and the text is
// refused. Bytes before the bad pair are already filled in by then.
bool ParseHex(std::string_view text, std::span<unsigned char> bytes) {
    if (text.size() != bytes.size() * 2) return false;
    for (std::size_t i = 0; i < bytes.size(); i++) {
        const char* digits = text.data() + i * 2;
        if (std::from_chars(digits, digits + 2, bytes[i], 16).ptr != digits + 2) return false;
    }
    return true;
}

}  // namespace

FbxBlockCipher::FbxBlockCipher(const Block& key) {
    SetUp();
    // Without chaining between blocks, any block can be read or rewritten alone, which the random
    // access of FbxEncryptedFile depends on.
    if (gcry_cipher_open(&mHandle, GCRY_CIPHER_TWOFISH128, GCRY_CIPHER_MODE_ECB, 0) != 0)
        throw std::runtime_error("The Twofish cipher is not available.");
    // A key that happens to be weak still has to open the files written with it.
    gcry_cipher_setkey(mHandle, key.data(), key.size());
}

FbxBlockCipher::~FbxBlockCipher() {
    gcry_cipher_close(mHandle);
}

void FbxBlockCipher::Encrypt(const Block& in, Block& out) const {
    gcry_cipher_encrypt(mHandle, out.data(), out.size(), in.data(), in.size());
}

void FbxBlockCipher::Decrypt(const Block& in, Block& out) const {
    gcry_cipher_decrypt(mHandle, out.data(), out.size(), in.data(), in.size());
}

void FbxFillWithRandomBytes(std::span<unsigned char> bytes) {
    SetUp();
    gcry_randomize(bytes.data(), bytes.size(), GCRY_STRONG_RANDOM);
}

FbxString EncryptPasswordV1(const char* password) {
    unsigned char salt[kSaltSize];
    unsigned char hash[kHashSize];
    FbxFillWithRandomBytes(salt);
    if (!password || !Hash(password, salt, hash)) return FbxString();
    std::string text(kPasswordTag);
    AppendHex(text, salt);
    text += ':';
    AppendHex(text, hash);
    return FbxString(text.c_str());
}

bool VerifyPasswordV1(const char* stored, const char* password) {
    std::string_view text = stored ? stored : "";
    unsigned char salt[kSaltSize];
    unsigned char expected[kHashSize];
    unsigned char hash[kHashSize];
    // The tag takes 8 characters and the salt 32, so the second colon stands at index 40 and the
    // whole text has 105 characters.
    std::size_t saltEnd = kPasswordTag.size() + kSaltSize * 2;
    // The length is tested before the colon is looked up, which keeps the index and the substrings
    // within the text.
    if (!password || text.size() != saltEnd + 1 + kHashSize * 2 || !text.starts_with(kPasswordTag) ||
        text[saltEnd] != ':' || !ParseHex(text.substr(kPasswordTag.size(), kSaltSize * 2), salt) ||
        !ParseHex(text.substr(saltEnd + 1), expected))
        return false;
    // Nothing before this point has set the library up, as no random bytes are drawn here.
    SetUp();
    if (!Hash(password, salt, hash)) return false;
    // In constant time: where the first difference lies tells nothing.
    unsigned char difference = 0;
    for (std::size_t i = 0; i < kHashSize; i++)
        difference |= hash[i] ^ expected[i];
    return difference == 0;
}

}  // namespace fbxsdk
