// Chunk files as objects, their parser and the buffered mode.
#include <gtest/gtest.h>

#include <string>

#include "components/iff/awIffFile.h"
#include "tests/support/tempfolder.h"

using namespace fbxsdk;

namespace {

// Writes chunk files through the file classes, reads them back and compares whole files byte by
// byte. WriteGroup makes the same group for either width of file and either mode, CompareModes
// sets a plain file against a buffered one, and Recorder turns what the parser reports into one
// string. The buffering mode and its buffers belong to the class, not to an object, so a test has
// to switch the mode off again and free the buffers.
TEST(AwIffTag, HoldsItsCharactersInOrder) {
    EXPECT_EQ(awIffTag("FOR4").value(), 0x464F5234u);
    EXPECT_EQ(awIffTag::kFOR4, awIffTag("FOR4 and more"));
    EXPECT_EQ(awIffTag("\xE9").value(), 0xE9000000u);
    EXPECT_EQ(awIffTag::kCPRT.value(), 0x28632920u);
}

// Writes a group with a chunk of so many bytes and a text behind it.
template <class File>
void WriteGroup(File& file, std::size_t size) {
    const std::string data(size, 'x');
    // The file supplies the group's tag itself, so the same code serves both widths.
    EXPECT_EQ(file.beginWriteGroup(file.getTag(awIffFile::kForm), awIffTag("TEST")), 0);
    EXPECT_EQ(file.beginPut(awIffTag::kDATA), 0);
    EXPECT_EQ(file.put(data.data(), static_cast<unsigned>(size)), size);
    EXPECT_EQ(file.endPut(), 0);
    EXPECT_EQ(file.beginPut(awIffTag::kNAME), 0);
    EXPECT_EQ(file.putString("w"), 0);
    EXPECT_EQ(file.endPut(), 0);
    EXPECT_EQ(file.endWriteGroup(), 0);
}

template <class File>
void CompareModes(std::size_t size) {
    const TempFolder folder;
    File plain((folder / "plain").c_str(), "w"), buffered((folder / "buffered").c_str(), "w");
    WriteGroup(plain, size);
    // Switched on after the plain group is finished, though both files are open by now: the mode
    // counts for whichever file is written next.
    awIffFile::setBufferingMode(true);
    WriteGroup(buffered, size);
    awIffFile::setBufferingMode(false);
    EXPECT_EQ(plain.close(), 0);
    EXPECT_EQ(buffered.close(), 0);
    EXPECT_EQ(plain.close(), -1);
    // Two empty files would be equal as well.
    EXPECT_GT(TempFolder::Read(folder / "plain").size(), size);
    EXPECT_EQ(TempFolder::Read(folder / "plain"), TempFolder::Read(folder / "buffered"));
    awIffFile::freeBuffers();
}

TEST(AwIffFile, BuffersGroupsWithoutADifference) {
    // 9 needs padding, and the larger sizes lie just below, at and above 64 KiB.
    for (const std::size_t size : {0, 9, 65534, 65536, 70000}) {
        SCOPED_TRACE(size);
        CompareModes<awIffFile4>(size);
        CompareModes<awIffFile8>(size);
    }
}

struct Recorder : awIffParserCallback {
    int iffVFormMethod2(awIffFile*, awIffTag, awIffTag type) override { return Add('(', type); }
    int iffVListMethod2(awIffFile*, awIffTag, awIffTag type) override { return Add('[', type); }
    int iffVLeafMethod2(awIffFile*, awIffTag id, std::uint64_t) override { return Add(' ', id); }
    int Add(char kind, awIffTag tag) {
        // The value holds the first character in its highest byte, so on a little-endian machine
        // memory has them backwards. The tag is a copy, so the caller's stays as it was.
        tag.swapBytes();
        mSeen += kind + std::string(tag.valueTchar(), 4);
        // 0 lets the parser go on.
        return 0;
    }
    std::string mSeen;
};

TEST(AwIffFile, CopiesAndReportsWhatIsInAFile) {
    const TempFolder folder;
    awIffFile4 file((folder / "a").c_str(), "w");
    file.beginWriteGroup(awIffTag::kLIS4, awIffTag("OUTR"));
    WriteGroup(file, 5);
    EXPECT_EQ(file.putTypedChunk(awIffTag::kUSER, 2, "ab", awIffTag("TYPE").value()), 0);
    file.endWriteGroup();
    // Opened for reading without a close, so open() has to bring what was written to the disk
    // first.
    EXPECT_EQ(file.open((folder / "a").c_str(), "r"), true);

    awIffFile4 copy((folder / "b").c_str(), "w");
    EXPECT_EQ(awIffFile4::copy(file, copy), 0);
    // The first copy left the source at its end; 1 says that nothing was left to copy.
    EXPECT_EQ(awIffFile4::copy(file, copy), 1);
    EXPECT_EQ(copy.close(), 0);
    EXPECT_EQ(TempFolder::Read(folder / "a"), TempFolder::Read(folder / "b"));

    EXPECT_TRUE(file.reopen(nullptr, "r"));
    Recorder recorder;
    recorder.setMethodsToUse(2);
    // 5 must leave the choice at 2: Recorder overrides just the methods ending in 2, and the
    // string below would otherwise stay empty.
    recorder.setMethodsToUse(5);
    file.mCallback = &recorder;
    EXPECT_EQ(file.parseKernel(), 1);
    // GEND comes once at the end of TEST, once at the end of OUTR and once more at the end of the
    // file.
    EXPECT_EQ(recorder.mSeen, "[OUTR(TEST DATA NAME GEND USER GEND GEND");

    EXPECT_TRUE(file.reopen(nullptr, "r"));
    awIffTag id, type;
    unsigned size;
    EXPECT_EQ(file.beginReadGroup(id, type), 0);
    // Skips the inner group TEST and stays in OUTR, so the next chunk is USER.
    EXPECT_EQ(file.skipGroup(), 0);
    const char* data = static_cast<char*>(file.getTypedChunk(id, &size, &type));
    ASSERT_TRUE(data);
    // The type is handed over apart and isn't part of the size.
    EXPECT_EQ(std::string(data, size), "ab");
    EXPECT_EQ(type, awIffTag("TYPE"));
}

TEST(AwIffFile, StopsInGroupsThatAreTooDeep) {
    const TempFolder folder;
    std::string deep;
    for (int i = 0; i < 5000; ++i)
        deep += std::string("FOR4\0\0\0\0DEEP", 12);
    awIffFile4 file(folder.Write("a", deep).c_str(), "r"), copy((folder / "b").c_str(), "w");
    EXPECT_EQ(file.parseKernel(), 13);
    // Parsing has moved the position, so the copy needs the file from its start.
    EXPECT_TRUE(file.open((folder / "a").c_str(), "r"));
    EXPECT_EQ(awIffFile4::copy(file, copy), 13);
}

}  // namespace
