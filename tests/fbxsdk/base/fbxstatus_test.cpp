/*
 * Covers the status object's code and message, and the conversions between UTF-8 and wide text.
 * SetCode with a code alone selects a standard text, while further arguments format a message in
 * the manner of printf. The conversions allocate their result, which the caller hands to FbxFree.
 * The test with text beyond ASCII sets the LC_CTYPE locale of the process and puts it back.
 */
#include "fbxsdk/base/fbxstatus.h"

#include <gtest/gtest.h>

#include <clocale>
#include <string>

namespace fbxsdk {
namespace {

TEST(FbxStatus, SetsCodesWithTheirTexts) {
    FbxStatus status(FbxStatus::eInsufficientMemory);
    EXPECT_TRUE(status.Error());
    EXPECT_STREQ(status.GetErrorString(), "");
    status.SetCode(FbxStatus::eInvalidFile);
    EXPECT_EQ(status.GetCode(), 7);
    EXPECT_STREQ(status.GetErrorString(), "Invalid file");
    // A number without a standard text doesn't count as an error when it is set alone.
    status.SetCode(FbxStatus::EStatusCode(9));
    EXPECT_FALSE(status.Error());
    EXPECT_STREQ(status.GetErrorString(), "");
    status.SetCode(FbxStatus::eMalformedScene);
    EXPECT_STREQ(status.GetErrorString(), "Malformed scene");
    status.SetCode(FbxStatus::eOk);
    EXPECT_FALSE(status.Error());
}

TEST(FbxStatus, FormatsItsOwnMessage) {
    FbxStatus status;
    status.SetCode(FbxStatus::eInvalidFile, "File is corrupted %s", "a.fbx");
    EXPECT_EQ(status.GetCode(), FbxStatus::eInvalidFile);
    EXPECT_STREQ(status.GetErrorString(), "File is corrupted a.fbx");
    // The message may be an argument of the next one.
    status.SetCode(FbxStatus::EStatusCode(42), "Again: %s", status.GetErrorString());
    EXPECT_EQ(status.GetCode(), 42);
    EXPECT_STREQ(status.GetErrorString(), "Again: File is corrupted a.fbx");
    // Messages end after 4096 characters, so the last 904 are cut.
    status.SetCode(FbxStatus::eInvalidFile, "%s", std::string(5000, 'x').c_str());
    EXPECT_EQ(std::string(status.GetErrorString()), std::string(4096, 'x'));
    const char* none = nullptr;
    status.SetCode(FbxStatus::eInvalidPassword, none, 0);
    EXPECT_STREQ(status.GetErrorString(), "Invalid password");
}

TEST(TextConversion, AllocatesAndMeasures) {
    wchar_t* wide = nullptr;
    std::size_t count = 7;
    FbxUTF8ToWC(nullptr, wide, &count);
    EXPECT_EQ(wide, nullptr);
    EXPECT_EQ(count, 7u);
    FbxUTF8ToWC("", wide, &count);
    EXPECT_EQ(count, 1u);
    EXPECT_STREQ(wide, L"");
    FbxFree(wide);
    char* narrow = nullptr;
    FbxWCToUTF8(L"abc", narrow, &count);
    // Here the count isn't the text's length: three characters and their end would be 4.
    EXPECT_EQ(count, 32u);
    EXPECT_STREQ(narrow, "abc");
    FbxFree(narrow);
}

TEST(TextConversion, EndsAtTheLastGoodCharacter) {
    // Copied because a later setlocale call may overwrite the string it returned.
    const std::string before = std::setlocale(LC_CTYPE, nullptr);
    if (!std::setlocale(LC_CTYPE, "C.UTF-8")) GTEST_SKIP() << "no UTF-8 locale";
    wchar_t* wide = nullptr;
    FbxUTF8ToWC("a\xC3\xA9", wide);
    EXPECT_STREQ(wide, L"a\u00E9");
    char* narrow = nullptr;
    FbxWCToUTF8(wide, narrow);
    EXPECT_STREQ(narrow, "a\xC3\xA9");
    FbxFree(wide);
    FbxFree(narrow);
    // The byte FF can't occur in UTF-8, so the conversion stops after ab. The literal is in two
    // pieces because c and d would otherwise be read as further hex digits.
    FbxUTF8ToWC(
        "ab\xFF"
        "cd",
        wide);
    EXPECT_STREQ(wide, L"ab");
    FbxFree(wide);
    std::setlocale(LC_CTYPE, before.c_str());
}

}  // namespace
}  // namespace fbxsdk
