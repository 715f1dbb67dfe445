/*
 * Checks file access against real files in a temporary folder: opening, reading, writing, seeking
 * and errors first, then the helpers for whole files and the walk through a folder. FbxFile is
 * also put on a stream in memory, where it must cut text into lines and words in the same way.
 * Device files of Linux provide the failures of reading and writing.
 */
#include "fbxsdk/base/fbxfile.h"

#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <string>
#include <vector>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxfolder.h"
#include "tests/support/memorystream.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

// Collects what ReadString gives until it returns null. The maximum counts the terminator and must
// be above 1, because with 1 ReadString hands back an empty string each time and the loop would
// not end. The buffer starts without zeros, so a missing terminator would show.
std::vector<std::string> Lines(FbxFile& file, int maximum, bool words = false) {
    std::vector<std::string> lines;
    std::vector<char> buffer(std::size_t(maximum), 'x');
    while (file.ReadString(buffer.data(), maximum, words)) {
        lines.emplace_back(buffer.data());
    }
    return lines;
}

TEST(FbxFile, RefusesWhatItCannotOpen) {
    const TempFolder folder;
    FbxFile file;
    EXPECT_FALSE(file.Open((folder / "missing").c_str(), FbxFile::eRead));
    // A folder must be refused in each mode, although the C library on Linux can open one for
    // reading.
    for (int mode = 0; mode <= 6; ++mode) {
        EXPECT_FALSE(file.Open(folder.Path().c_str(), FbxFile::EMode(mode)));
    }
    const std::string path = folder.Write("a", "text");
    EXPECT_FALSE(file.Open(path.c_str(), FbxFile::eNone));
    EXPECT_FALSE(file.Open(path.c_str(), FbxFile::EMode(6)));
    EXPECT_FALSE(file.Open(nullptr, nullptr, "rb"));
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(file.GetSize(), 0);
    EXPECT_TRUE(file.Open(path.c_str(), FbxFile::eRead));
    // An open file cannot be opened again, and the refused call leaves the first path in place.
    EXPECT_FALSE(file.Open(path.c_str(), FbxFile::eRead));
    EXPECT_STREQ(file.GetFilePathName(), path.c_str());
}

TEST(FbxFile, ReadsAndWrites) {
    const TempFolder folder;
    const std::string path = folder / "a";
    const std::string longText(20000, 'y');
    FbxFile file;
    ASSERT_TRUE(file.Open(path.c_str(), FbxFile::eCreateReadWrite));
    EXPECT_EQ(file.Write("0123456789", 10), 10u);
    // From 10 back to 4: ab replaces 45, the size stays 10 and the position becomes 6. Cutting at
    // 7 leaves 0123ab6, to which 5% and the long text are added.
    file.Seek(-6, FbxFile::eCurrent);
    EXPECT_EQ(file.Write("ab", 2), 2u);
    EXPECT_EQ(file.GetSize(), 10);
    EXPECT_EQ(file.Tell(), 6);
    EXPECT_TRUE(file.Truncate(7));
    file.Seek(0, FbxFile::eEnd);
    EXPECT_TRUE(file.WriteFormat("%d%%%s", 5, longText.c_str()));
    // The text is read back by its path and not through this object, so it has to leave the buffer
    // first.
    EXPECT_TRUE(file.Flush());
    EXPECT_EQ(TempFolder::Read(path), "0123ab65%" + longText);
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(file.GetFileMode(), FbxFile::eNone);
    ASSERT_TRUE(file.Open(path.c_str(), FbxFile::eRead));
    char buffer[8] = {};
    EXPECT_EQ(file.Read(buffer, 4), 4u);
    EXPECT_STREQ(buffer, "0123");
    EXPECT_FALSE(file.EndOfFile());
}

TEST(FbxFile, ReportsALostWriteAtTheEnd) {
    FbxFile file;
    if (!file.Open("/dev/full", FbxFile::eCreateWriteOnly)) GTEST_SKIP() << "no full device";
    file.Write("lost", 4);
    // Four bytes fit into a buffer, so the loss may not show before they are flushed. Close must
    // report it as well.
    EXPECT_FALSE(file.Flush());
    EXPECT_NE(file.GetLastError(), 0);
    EXPECT_FALSE(file.Close());
}

TEST(FbxFile, ReadsLinesWithAnyLineEnd) {
    const TempFolder folder;
    // With a maximum of 3 there is room for two characters: ab, then the whole line end, then cd.
    // With 4 the carriage return still fits but the line feed does not, so it comes back as a line
    // of its own.
    const struct {
        const char* mContent;
        int mMaximum;
        std::vector<std::string> mLines;
    } cases[] = {
        {"ab\r\ncd", 10, {"ab\r\n", "cd"}},
        {"ab\r\ncd", 3, {"ab", "\r\n", "cd"}},
        {"ab\r\ncd", 4, {"ab\r", "\n", "cd"}},
        {"a\rb\nc", 10, {"a\r", "b\n", "c"}},
        {"\r", 10, {"\r"}},
        {"", 10, {}},
    };
    for (const auto& test : cases) {
        FbxFile file;
        ASSERT_TRUE(file.Open(folder.Write("a", test.mContent).c_str(), FbxFile::eRead));
        EXPECT_EQ(Lines(file, test.mMaximum), test.mLines) << test.mContent << test.mMaximum;
        char one = 'x';
        EXPECT_EQ(file.ReadString(&one, 0), nullptr);
        // Room for the terminator alone succeeds with an empty string, even at the end of the
        // file.
        EXPECT_EQ(file.ReadString(&one, 1), &one);
        EXPECT_EQ(one, '\0');
    }
}

TEST(FbxFile, ReadsWords) {
    const TempFolder folder;
    FbxFile file;
    ASSERT_TRUE(file.Open(folder.Write("a", "  hello\n world ").c_str(), FbxFile::eRead));
    // Three characters fit, so hello is split, and the white space at the end gives no empty word.
    EXPECT_EQ(Lines(file, 4, true), (std::vector<std::string>{"hel", "lo", "wor", "ld"}));
}

TEST(FbxFile, ForwardsToAStream) {
    struct : MemoryStream {
        int GetError() const override { return 7; }
    } stream;
    FbxFile file;
    stream.mRefuses = true;
    EXPECT_FALSE(file.Open(&stream, &stream, "rb"));
    stream.mRefuses = false;
    ASSERT_TRUE(file.Open(&stream, &stream, "rb"));
    EXPECT_TRUE(file.IsStream());
    file.Write("one two\nthree", 13);
    EXPECT_TRUE(file.WriteFormat(" %d", 4));
    EXPECT_EQ(file.GetSize(), 15);
    file.Seek(0);
    EXPECT_EQ(Lines(file, 20), (std::vector<std::string>{"one two\n", "three 4"}));
    file.Seek(0);
    EXPECT_EQ(Lines(file, 20, true), (std::vector<std::string>{"one", "two", "three", "4"}));
    EXPECT_EQ(file.GetLastError(), 7);
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(stream.GetState(), FbxStream::eClosed);
}

TEST(FbxFileUtils, CopiesWholeFilesOnly) {
    const TempFolder folder;
    const std::string content(3000000, 'z');
    const std::string source = folder.Write("source", content), copy = folder / "copy";
    EXPECT_TRUE(FbxFileUtils::Copy(copy.c_str(), source.c_str()));
    EXPECT_EQ(TempFolder::Read(copy), content);
    EXPECT_TRUE(FbxFileUtils::Copy(source.c_str(), source.c_str()));
    std::filesystem::create_symlink(source, folder / "link");
    // The link leads to the source, so opening the target for writing would empty the file before
    // it is read.
    EXPECT_TRUE(FbxFileUtils::Copy((folder / "link").c_str(), source.c_str()));
    EXPECT_EQ(TempFolder::Read(source), content);
    const std::string none = folder / "none";
    EXPECT_FALSE(FbxFileUtils::Copy(none.c_str(), (folder / "missing").c_str()));
    EXPECT_FALSE(FbxFileUtils::Copy(none.c_str(), folder.Path().c_str()));
    // A failed copy leaves no target behind.
    EXPECT_FALSE(FbxFileUtils::Exist(none.c_str()));
    EXPECT_FALSE(FbxFileUtils::Copy("/dev/full", source.c_str()));
    // It opens, but no byte can be read.
    EXPECT_FALSE(FbxFileUtils::Copy(copy.c_str(), "/proc/self/mem"));
}

TEST(FbxFileUtils, TellsAboutFiles) {
    const TempFolder folder;
    const std::string path = folder.Write("a", "12345");
    EXPECT_EQ(FbxFileUtils::Size(path.c_str()), 5);
    EXPECT_FALSE(FbxFileUtils::IsReadOnly(path.c_str()));
    std::filesystem::permissions(path, std::filesystem::perms::owner_read);
    EXPECT_TRUE(FbxFileUtils::IsReadOnly(path.c_str()));
    // Setting a date takes the owner, not write permission, so it works on the file just made
    // read-only.
    EXPECT_TRUE(FbxFileUtils::SetLastDate(path.c_str(), 1000000000));
    EXPECT_EQ(FbxFileUtils::GetLastDate(path.c_str()), 1000000000);
    const std::string renamed = folder / "b";
    EXPECT_TRUE(FbxFileUtils::Rename(path.c_str(), renamed.c_str()));
    EXPECT_TRUE(FbxFileUtils::Delete(renamed.c_str()));
    EXPECT_FALSE(FbxFileUtils::Delete(renamed.c_str()));
    EXPECT_EQ(FbxFileUtils::Size(renamed.c_str()), 0);
}

TEST(FbxFolder, WalksEntries) {
    const TempFolder folder;
    folder.Write("archive.tar.gz", "");
    std::filesystem::create_directory(folder / "sub");
    std::filesystem::create_directory(folder / "a:b");
    FbxFolder walk;
    ASSERT_TRUE(walk.Open(folder.Path().c_str()));
    int found = 0;
    // Open already stands on the first entry, so Next comes last. Entries have no fixed order,
    // hence the comparison by name and the count.
    do {
        const FbxString name = walk.GetEntryName();
        if (name == "archive.tar.gz") {
            ++found;
            EXPECT_STREQ(walk.GetEntryExtension(), "gz");
            EXPECT_EQ(walk.GetEntryType(), FbxFolder::eRegularEntry);
        } else if (name == "sub") {
            ++found;
            EXPECT_STREQ(walk.GetEntryExtension(), "");
            EXPECT_EQ(walk.GetEntryType(), FbxFolder::eFolderEntry);
        }
    } while (walk.Next());
    EXPECT_EQ(found, 2);
    // A colon is a drive's only when there is no such folder.
    EXPECT_TRUE(walk.Open((folder / "a:b").c_str()));
    EXPECT_TRUE(walk.Open(("C:" + folder.Path()).c_str()));
    EXPECT_FALSE(walk.Open((folder / "missing").c_str()));
    // The failed Open has also closed the folder that was open before.
    EXPECT_FALSE(walk.IsOpen());
}

}  // namespace
}  // namespace fbxsdk
