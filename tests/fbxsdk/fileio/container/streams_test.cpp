/*
 * Runs the file layers on real files and memory blocks: a buffered file beside a plain one, files
 * held in memory, and the checksum and cipher layers that are put on an FbxChainedFile already
 * open. Closing a layer completes what is on disk, so the tests close it before they read the path
 * back. Lengths and offsets come from a fixed sequence, the same in each run. The block cipher and
 * the password form are also tested by themselves.
 */
#include <gtest/gtest.h>

#include <string>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/fileio/container/fbxcachedfile.h"
#include "fbxsdk/fileio/container/fbxcrcfile.h"
#include "fbxsdk/fileio/container/fbxencryptedfile.h"
#include "fbxsdk/fileio/container/fbxmemoryfile.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

TEST(CachedFile, SizeOfTheBufferComesFromTheOption) {
    // 0 chooses the default of 8192 bytes, and 32768 is taken as it is. 33792 does not give 33792
    // bytes but 1024 times 32768.
    EXPECT_EQ(FbxCachedFile(0).GetBufferSize(), 8192u);
    EXPECT_EQ(FbxCachedFile(32 * 1024).GetBufferSize(), 32768u);
    EXPECT_EQ(FbxCachedFile(33 * 1024).GetBufferSize(), 33554432u);
}

// Every access is compared with that of a plain file, over a buffer so small that each one crosses its ends.
TEST(CachedFile, ActsLikeAPlainFile) {
    TempFolder folder;
    std::string plainPath = folder / "plain", cachedPath = folder / "cached";
    {
        FbxFile plain;
        FbxCachedFile cached(7);
        ASSERT_TRUE(plain.Open(plainPath.c_str(), FbxFile::eWriteUpdate));
        ASSERT_TRUE(cached.Open(cachedPath.c_str(), FbxFile::eWriteUpdate));
        unsigned random = 1;
        for (int i = 0; i < 2000; i++) {
            random = random * 1664525 + 1013904223;
            // Lengths run from 0 to 15, so a write can be empty or longer than two buffers of 7
            // bytes.
            std::string text(random >> 8 & 15, static_cast<char>('a' + i % 26));
            std::int64_t offset = (random >> 12) % 300;
            for (FbxFile* file : {static_cast<FbxFile*>(&plain), static_cast<FbxFile*>(&cached)}) {
                if (i % 5 == 0) file->Seek(offset, FbxFile::eBegin);
                if (i % 17 == 0) file->Seek(0, FbxFile::eEnd);
                EXPECT_EQ(file->Write(text.data(), text.size()), text.size());
            }
            ASSERT_EQ(plain.Tell(), cached.Tell()) << i;
            ASSERT_EQ(plain.GetSize(), cached.GetSize());
        }
        EXPECT_TRUE(cached.Close());
    }
    ASSERT_EQ(TempFolder::Read(plainPath), TempFolder::Read(cachedPath));

    FbxFile plain;
    FbxCachedFile cached(7);
    ASSERT_TRUE(plain.Open(plainPath.c_str(), FbxFile::eRead));
    ASSERT_TRUE(cached.Open(cachedPath.c_str(), FbxFile::eRead));
    unsigned random = 1;
    for (int i = 0; i < 2000; i++) {
        random = random * 1664525 + 1013904223;
        char a[16] = {}, b[16] = {};
        std::size_t size = random >> 8 & 15;
        std::int64_t offset = (random >> 12) % 300;
        if (i % 3 == 0) plain.Seek(offset), cached.Seek(offset);
        if (i % 13 == 0) plain.Seek(-5, FbxFile::eCurrent), cached.Seek(-5, FbxFile::eCurrent);
        ASSERT_EQ(plain.Read(a, size), cached.Read(b, size));
        // All 16 bytes are compared though at most 15 are asked for: both arrays start as zeros,
        // so a byte stored past the requested size shows up.
        ASSERT_EQ(std::string(a, 16), std::string(b, 16));
        ASSERT_EQ(plain.Tell(), cached.Tell()) << i;
    }
}

TEST(CachedFile, ReportsAFullDisk) {
    FbxCachedFile file(4);
    if (!file.Open("/dev/full", FbxFile::eWrite)) GTEST_SKIP() << "no /dev/full here";
    std::string text(100000, 'x');
    // The count is not checked, since a buffered write may succeed before the disk is reached.
    // Flush and Close have to report the failure.
    file.Write(text.data(), text.size());
    EXPECT_FALSE(file.Flush());
    EXPECT_NE(file.GetLastError(), 0);
    EXPECT_FALSE(file.Close());
}

TEST(MemoryFile, GrowsByWhatIsWritten) {
    FbxMemoryFile file;
    ASSERT_TRUE(file.Open(FbxMalloc(1), 0));
    EXPECT_FALSE(file.Open(static_cast<const void*>("x"), 1));
    EXPECT_EQ(file.Write("abcdef", 6), 6u);
    file.Seek(2);
    EXPECT_EQ(file.Write("XY", 2), 2u);
    // Starts at offset 4, over "ef", and writes 20000 characters, so the size becomes 4 + 20000
    // and not 6 + 20000.
    EXPECT_TRUE(file.WriteFormat("%0*d", 20000, 7));
    void* address = nullptr;
    std::size_t size = 0;
    // Growing may move the block, so the address has to be asked for and the first pointer not
    // reused. The block outlives Close, and freeing it is left to the caller.
    file.GetMemoryFileInfo(address, size);
    ASSERT_EQ(size, 20004u);
    EXPECT_EQ(std::string(static_cast<char*>(address), 5), "abXY0");
    file.Close();
    FbxFree(address);
}

TEST(MemoryFile, ReadsLinesAndWords) {
    FbxReadOnlyMemoryFile file;
    EXPECT_FALSE(file.Open(static_cast<const void*>(nullptr), 3));
    ASSERT_TRUE(file.Open("ab cd\n", 6));
    char text[16];
    // With true, reading stops at the blank and leaves it unread, hence position 2. Without it the
    // whole line comes back, newline included.
    EXPECT_STREQ(file.ReadString(text, sizeof text, true), "ab");
    EXPECT_EQ(file.Tell(), 2);
    file.Seek(0);
    EXPECT_STREQ(file.ReadString(text, sizeof text), "ab cd\n");
    EXPECT_EQ(file.ReadString(text, sizeof text), nullptr);
    file.Seek(100);
    EXPECT_EQ(file.Tell(), 6);
    file.Seek(-2, FbxFile::eEnd);
    EXPECT_EQ(file.Read(text, 10), 2u);
    EXPECT_TRUE(file.EndOfFile());
}

TEST(CheckedFile, TellsWhetherAnythingChanged) {
    TempFolder folder;
    std::string path = folder / "file";
    {
        FbxChainedFile file;
        ASSERT_TRUE(file.Open(path.c_str(), FbxFile::eWriteUpdate, true, 8));
        EXPECT_EQ(file.Write("123456789", 9), 9u);
        // Attached after the digits are written, so Close has to cover what the file already
        // holds. It appends four bytes, the highest first: 0xfc891918 as fc 89 19 18.
        FbxCRCFile check(0, &file, FbxChainedFile::eWriting);
        EXPECT_TRUE(check.Close());
    }
    // The catalogued CRC-32/BZIP2 of these nine digits.
    std::string bytes = TempFolder::Read(path);
    EXPECT_EQ(bytes, "123456789\xfc\x89\x19\x18");
    // The intact copy comes first because the damage stays in bytes. Flipping the lowest bit turns
    // the 4 into a 5.
    for (bool damaged : {false, true}) {
        if (damaged) bytes[3] ^= 1;
        FbxChainedFile file;
        ASSERT_TRUE(file.Open(folder.Write("copy", bytes).c_str(), FbxFile::eRead, true, 8));
        FbxCRCFile check(0, &file, FbxChainedFile::eReading);
        EXPECT_EQ(check.CheckCrc(), !damaged);
    }
}

TEST(Cipher, IsTwofish) {
    FbxBlockCipher::Block zero{}, out;
    FbxBlockCipher cipher(zero);
    cipher.Encrypt(zero, out);
    EXPECT_EQ(out, (FbxBlockCipher::Block{0x9f, 0x58, 0x9f, 0x5c, 0xf6, 0x12, 0x2c, 0x32, 0xb6, 0xbf, 0xec,
                                          0x2f, 0x2a, 0xe8, 0xc3, 0x5a}));
    cipher.Decrypt(out, out);
    EXPECT_EQ(out, zero);
}

TEST(EncryptedFile, KeepsWhatIsWrittenInAnyOrder) {
    TempFolder folder;
    std::string path = folder / "file";
    FbxBlockCipher::Block key{1, 2, 3};
    std::string expected(500, 'x');
    {
        auto* file = new FbxChainedFile;
        ASSERT_TRUE(file->Open(path.c_str(), FbxFile::eWriteUpdate, true, 0));
        file->Write("clear", 5);
        // The 5 keeps "clear" outside the encryption. Positions still count from the start of the
        // file, which is why the seeks below add 5.
        FbxEncryptedFile cipher(key, 5, file, FbxChainedFile::eWriting, true);
        EXPECT_EQ(cipher.Write(expected.data(), expected.size()), expected.size());
        unsigned random = 1;
        for (int i = 0; i < 300; i++) {
            random = random * 1664525 + 1013904223;
            std::string text(random >> 8 & 31, static_cast<char>('a' + i % 26));
            // At most 467, and a text has at most 31 characters, so writes end by 498 and the
            // length stays 500.
            std::size_t at = (random >> 14) % (expected.size() - 32);
            cipher.Seek(static_cast<std::int64_t>(at) + 5);
            EXPECT_EQ(cipher.Write(text.data(), text.size()), text.size());
            expected.replace(at, text.size(), text);
        }
        EXPECT_TRUE(cipher.Close());
    }
    std::string bytes = TempFolder::Read(path);
    EXPECT_EQ(bytes.substr(0, 5), "clear");
    EXPECT_EQ((bytes.size() - 5) % 16, 0u);

    auto* file = new FbxChainedFile;
    ASSERT_TRUE(file->Open(path.c_str(), FbxFile::eRead, true, 8));
    FbxEncryptedFile cipher(key, 5, file, FbxChainedFile::eReading, true);
    cipher.Seek(5);
    std::string got(600, '\0');
    std::size_t size = cipher.Read(got.data(), got.size());
    // The padding is read too: 500 bytes do not fill whole blocks of 16, so more than 500 come
    // back and just the first 500 are compared.
    EXPECT_EQ(size, bytes.size() - 5);
    EXPECT_EQ(got.substr(0, expected.size()), expected);
    // Offset 8 of the content, the middle of a block, so these 16 bytes span two blocks.
    cipher.Seek(13);
    EXPECT_EQ(cipher.Read(got.data(), 16), 16u);
    EXPECT_EQ(got.substr(0, 16), expected.substr(8, 16));
}

TEST(Password, MatchesItsOwnFormOnly) {
    FbxString stored = EncryptPasswordV1("secret");
    EXPECT_EQ(stored.Find("secret"), -1);
    // The same password gives a different form the second time, so a stored one has to be checked
    // with VerifyPasswordV1 and not by comparing texts.
    EXPECT_NE(stored, EncryptPasswordV1("secret"));
    EXPECT_TRUE(VerifyPasswordV1(stored, "secret"));
    for (const char* other : {"", "Secret", "secret "})
        EXPECT_FALSE(VerifyPasswordV1(stored, other)) << other;
    // A stored text that is not in the encrypted form is refused even when it equals the password.
    EXPECT_FALSE(VerifyPasswordV1("secret", "secret"));
    EXPECT_FALSE(VerifyPasswordV1("", ""));
    EXPECT_TRUE(VerifyPasswordV1(EncryptPasswordV1(""), ""));
}

}  // namespace
}  // namespace fbxsdk
