/*
 * Checks that encoding and decoding undo each other, that both refuse a target with too little
 * room, and that decoding refuses text that is not complete Base64. Both give back the number of
 * characters or bytes they wrote, or -1 for a refusal.
 */
#include "fbxsdk/base/fbxbase64.h"

#include <gtest/gtest.h>

#include <string>

namespace fbxsdk {
namespace {

TEST(Base64, EncodesAndDecodes) {
    // The test vectors of RFC 4648.
    const char* const cases[][2] = {{"", ""},
                                    {"f", "Zg=="},
                                    {"fo", "Zm8="},
                                    {"foo", "Zm9v"},
                                    {"foob", "Zm9vYg=="},
                                    {"fooba", "Zm9vYmE="},
                                    {"foobar", "Zm9vYmFy"}};
    for (const auto& [bytes, encoded] : cases) {
        const int size = int(std::string(bytes).size());
        // The old text shows that encoding replaces the string, even when there are no bytes.
        FbxString text("old");
        EXPECT_EQ(FbxBase64Encoder::Encode(bytes, size, text), int(std::string(encoded).size()));
        EXPECT_STREQ(text, encoded);
        char decoded[8] = {};
        EXPECT_EQ(FbxBase64Decoder::Decode(encoded, decoded, sizeof decoded), size);
        EXPECT_STREQ(decoded, bytes);
    }
}

TEST(Base64, ChecksTheRoom) {
    char buffer[8];
    EXPECT_EQ(FbxBase64Encoder::Encode("\0", 1, buffer, 4), 4);
    EXPECT_EQ(std::string(buffer, 4), "AA==");
    EXPECT_EQ(FbxBase64Encoder::Encode("a", 1, buffer, 3), -1);
    // Four characters come out, yet a room of 5 is refused and 6 is taken, so the returned length
    // is not the room to ask for.
    EXPECT_EQ(FbxBase64Encoder::Encode("abc", 3, buffer, 5), -1);
    EXPECT_EQ(FbxBase64Encoder::Encode("abc", 3, buffer, 6), 4);
    EXPECT_EQ(FbxBase64Encoder::Encode(nullptr, 3, buffer, 8), -1);
    EXPECT_EQ(FbxBase64Encoder::Encode("abc", 0x7FFFFFFF, buffer, 8), -1);
    FbxString text("old");
    EXPECT_EQ(FbxBase64Encoder::Encode(nullptr, 0, text), 0);
    EXPECT_STREQ(text, "");
    EXPECT_EQ(FbxBase64Decoder::Decode("AAAA", buffer, 2), -1);
    EXPECT_EQ(FbxBase64Decoder::Decode("AAAA", buffer, 3), 3);
    // 0x55555558 * 3 is 2^32 + 8, which would wrap to 8 in 32 bits and then pass as 8 / 4 = 2
    // bytes.
    EXPECT_EQ(FbxBase64Decoder::Decode("AAA=", 0x55555558, buffer, 3), -1);
}

TEST(Base64, RefusesOtherText) {
    char buffer[16];
    for (const char* text : {"Zm9vYmF", "Zm9v\nYmF", "Zm9-", "Zm\xC3\xA9"}) {
        EXPECT_EQ(FbxBase64Decoder::Decode(text, buffer, sizeof buffer), -1) << text;
    }
}

}  // namespace
}  // namespace fbxsdk
