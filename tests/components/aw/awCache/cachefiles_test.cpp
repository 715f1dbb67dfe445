// Caches as files: what is written, byte by byte, and what comes back.
#include <sys/resource.h>

#include <climits>
#include <csignal>

#include "components/aw/awCache/awCacheFileIffIO.h"
#include "tests/components/aw/awCache/cachetest.h"
#include "tests/support/bytesread.h"

namespace fbxsdk {
namespace {

using Times = std::vector<int>;

// Pins the file format down to the byte, so any change in the layout, the padding or the byte
// order fails here, even if reader and writer still agree with each other.
TEST_F(CacheTest, WritesExactlyTheseBytes) {
    Interface cache;
    unsigned channel;
    int values[] = {1, -2};
    ASSERT_TRUE(cache.initFileWrite(Location().c_str(), "a", Interface::kFormatOneFile, "mcc", 250));
    ASSERT_TRUE(cache.addChannel("w", "", awCacheData::kInt32Array, channel));
    // Samples go between the beginning and the end of a time, and endFileWrite() comes last.
    cache.beginWriteAtTime(250);
    EXPECT_TRUE(cache.addArrayData(channel, 250, values, 2));
    cache.endWriteAtTime();
    EXPECT_TRUE(cache.endFileWrite());
    const unsigned expected[] = {0x464f5234, 0x00000028, 0x43414348, 0x5652534e, 0x00000004, 0x302e3100,
                                 0x5354494d, 0x00000004, 0x00000000, 0x4554494d, 0x00000004, 0x00000001,
                                 0x464f5234, 0x00000038, 0x4d594348, 0x54494d45, 0x00000004, 0x000000fa,
                                 0x43484e4d, 0x00000002, 0x77000000, 0x53495a45, 0x00000004, 0x00000002,
                                 0x494e5441, 0x00000008, 0x00000001, 0xfffffffe};
    std::string bytes;
    // Each word is spread high byte first, whatever the byte order of the machine: 0x000000fa
    // becomes 00 00 00 fa.
    for (const unsigned word : expected)
        for (int shift = 24; shift >= 0; shift -= 8)
            bytes += static_cast<char>(word >> shift);
    EXPECT_EQ(TempFolder::Read(mFolder / "a.mc"), bytes);
}

// Every array type in both formats and distributions comes back with the same bits.
TEST_F(CacheTest, KeepsEveryBit) {
    // Room for three elements of 24 bytes, the size of a vector of three doubles. As 37 is odd,
    // the 72 bytes filled in below all differ, so swapped or shifted bytes can't go unnoticed.
    std::vector<unsigned char> bytes(24 * 3);
    for (std::size_t i = 0; i < bytes.size(); ++i)
        bytes[i] = static_cast<unsigned char>(37 * i + 11);
    for (const char* format : {"mcc", "mcx"}) {
        for (const auto distribution : {Interface::kFormatOneFile, Interface::kFormatOneFilePerFrame}) {
            Interface writer;
            ASSERT_TRUE(writer.initFileWrite(Location().c_str(), "all", distribution, format, 250));
            for (const awCacheDataKind& kind : kCacheDataKinds) {
                unsigned channel;
                // Kinds without numbers hold no arrays and are skipped. Five channels remain,
                // which the loops below address as 0 to 4.
                if (kind.mNumbers != 0) {
                    ASSERT_TRUE(writer.addChannel(kind.mWord, "t\xC3\xA9 & <x>", kind.mType, channel));
                }
            }
            writer.beginWriteAtTime(-100);
            // The last channel gets an empty array, which must come back as a sample of length 0
            // and not as a failure.
            for (unsigned channel = 0; channel < 5; ++channel)
                EXPECT_TRUE(writer.addArrayData(channel, -100, bytes.data(), channel == 4 ? 0 : 3));
            // The time begun above is still open here; endFileWrite() ends it as well.
            EXPECT_TRUE(writer.endFileWrite());

            Interface reader;
            ASSERT_TRUE(reader.initFileRead("all", Location().c_str()));
            ASSERT_EQ(reader.numChannels(), 5u);
            for (unsigned channel = 0; channel < 5; ++channel) {
                awCacheData::awCacheDataType type;
                char* text;
                ASSERT_TRUE(reader.channelDataType(channel, type) &&
                            reader.channelInterpretation(channel, &text));
                EXPECT_EQ(Take(text), "t\xC3\xA9 & <x>");
                // The buffer is sized by the type read back, so a wrong type would show in the
                // comparison too.
                std::vector<unsigned char> read(CacheDataKind(type).ByteCount(3));
                void* data = read.data();
                unsigned length = channel == 4 ? 0 : 3;
                EXPECT_TRUE(reader.getArrayDataAtTime(channel, -100, data, length));
                // Compared as bytes, because arbitrary bits may form a NaN, which is unequal to
                // itself. Smaller types use just the beginning of the pattern.
                EXPECT_TRUE(channel == 4 || std::equal(read.begin(), read.end(), bytes.begin()));
            }
        }
    }
}

TEST_F(CacheTest, NamesAFileForEachFrame) {
    // A frame is 250 ticks, and the division rounds towards zero: -300 is frame -1 with tick -50,
    // -100 is frame 0 with tick -100, and 125 is frame 0 with tick 125. Whole frames have no tick
    // in their name.
    const Times times = {-300, -250, -100, 0, 125, 250};
    WriteCache("x", times, Interface::kFormatOneFilePerFrame);
    for (const char* name :
         {"xFrame-1Tick-50", "xFrame-1", "xFrame0Tick-100", "xFrame0", "xFrame0Tick125", "xFrame1"})
        EXPECT_FALSE(TempFolder::Read(mFolder / (std::string(name) + ".mc")).empty()) << name;
    // A frame number too large for an int and a frame of another cache must not add to the times
    // found.
    mFolder.Write("xFrame99999999999.mc", "");
    mFolder.Write("yFrame3.mc", "");
    Interface cache;
    ASSERT_TRUE(cache.initFileRead("x", Location().c_str()));
    ASSERT_EQ(cache.getDataCount(0), times.size());
    for (unsigned i = 0; i < times.size(); ++i) {
        int time;
        EXPECT_TRUE(cache.getDataTime(0, i, time));
        // Times come back in numeric order, which differs from the alphabetical order of the file
        // names.
        EXPECT_EQ(time, times[i]);
        EXPECT_EQ(ValueAt(cache, time), 10.0f * static_cast<float>(i));
    }
    // Six frames and the description. The last frame therefore has index 6, and 7 is past the end.
    EXPECT_EQ(cache.getDataFileCount(), 7u);
    char* path;
    ASSERT_TRUE(cache.getDataFilePath(6, &path));
    EXPECT_EQ(Take(path), mFolder / "xFrame1.mc");
    EXPECT_FALSE(cache.getDataFilePath(7, &path));
}

TEST_F(CacheTest, BeginsAnewWithoutTheFramesOfAnEarlierCache) {
    // Near misses that the writer would not produce for x: a leading zero, extra text, another
    // ending, a tick of 0 and another prefix. They belong to someone else and must stay.
    const char* const others[] = {"xFrame02.mc", "xFrame2 copy.mc", "xFrame2.mcx", "xFrame2Tick0.mc",
                                  "xxFrame2.mc"};
    for (const char* name : others)
        mFolder.Write(name, "kept");
    // The data file of this cache is xFrame8.mc, just what x would use for frame 8. Writing x anew
    // must spare it.
    WriteCache("xFrame8", {0, 250}, Interface::kFormatOneFile);
    WriteCache("x", {-100, 0, 250, 500, 750}, Interface::kFormatOneFilePerFrame);
    const Times times = {0, 250, 601, 1000};
    WriteCache("x", times, Interface::kFormatOneFilePerFrame);
    Interface cache;
    ASSERT_TRUE(cache.initFileRead("x", Location().c_str()));
    EXPECT_EQ(cache.getDataCount(0), times.size());
    // 750 now lies between 601 and 1000, whose values are 20 and 30. A frame left over from the
    // earlier cache would answer 40 instead.
    EXPECT_FLOAT_EQ(ValueAt(cache, 750), 20 + 10 * 149 / 399.0f);
    for (const char* name : others)
        EXPECT_EQ(TempFolder::Read(mFolder / name), "kept") << name;
    Interface other;
    ASSERT_TRUE(other.initFileRead("xFrame8", Location().c_str()));
    EXPECT_EQ(ValueAt(other, 250), 10);
}

TEST_F(CacheTest, ReadsBetweenSamples) {
    WriteCache("r", {0, 250, 500, 750, 1000}, Interface::kFormatOneFilePerFrame);
    // A new cache for each question, so that no answer can rest on samples an earlier one brought
    // into memory.
    const auto read = [this](int time) {
        Interface cache;
        EXPECT_TRUE(cache.initFileRead("r", Location().c_str()));
        return ValueAt(cache, time);
    };
    // Sample i holds 10 * i, and values between samples are interpolated: 600 is 100/250 of the
    // way from 20 to 30, which gives 24. Before the first and after the last sample the nearest
    // one holds, so -50 gives 0 and 1200 gives 40.
    const struct {
        int time;
        float value;
    } cases[] = {{100, 4}, {250, 10}, {-50, 0}, {1200, 40}, {600, 24}};
    for (const auto& test : cases)
        EXPECT_FLOAT_EQ(read(test.time), test.value) << test.time;
    // Without its neighbour a frame lies between those that are there.
    std::remove((mFolder / "rFrame2.mc").c_str());
    // Frame 2 was time 500, so 600 now lies 350/500 of the way from 250 to 750. The samples are on
    // a line, so the result is 24 again.
    EXPECT_FLOAT_EQ(read(600), 0.3f * 10 + 0.7f * 30);
}

TEST_F(CacheTest, FindsTimesWrittenInAnyOrder) {
    // Values follow the order of writing: 500 is written second and holds 10, 250 is written third
    // and holds 20.
    WriteCache("o", {0, 500, 250}, Interface::kFormatOneFile);
    Interface cache;
    ASSERT_TRUE(cache.initFileRead("o", Location().c_str()));
    EXPECT_EQ(ValueAt(cache, 250), 20);
    EXPECT_EQ(ValueAt(cache, 500), 10);
    // Goes back to the start of the file after later times were read.
    EXPECT_EQ(ValueAt(cache, 0), 0);
    float one;
    void* data = &one;
    unsigned length = 1;
    // The sample has two values and there is room for one. The call fails but sets length to what
    // is needed, so a caller can make room and ask again.
    EXPECT_FALSE(cache.getArrayDataAtTime(0, 0, data, length));
    EXPECT_EQ(length, 2u);
}

TEST_F(CacheTest, MakesNothingUpForASampleOfAnotherLength) {
    for (const auto distribution : {Interface::kFormatOneFile, Interface::kFormatOneFilePerFrame}) {
        Interface writer, reader;
        unsigned channel;
        float values[] = {1, 2, 3};
        ASSERT_TRUE(writer.initFileWrite(Location().c_str(), "lengths", distribution, "mcc", 250));
        ASSERT_TRUE(writer.addChannel("w", "", awCacheData::kFloatArray, channel));
        // The sample at 250 has three values, those around it two.
        for (const int time : {0, 250, 500}) {
            writer.beginWriteAtTime(time);
            EXPECT_TRUE(writer.addArrayData(channel, time, values, time == 250 ? 3 : 2));
        }
        EXPECT_TRUE(writer.endFileWrite());
        ASSERT_TRUE(reader.initFileRead("lengths", Location().c_str()));
        void* data = values;
        unsigned length = 2;
        // The neighbours would fit the length asked for, but a sample that exists isn't replaced
        // by a mixture of them. The call fails and reports the true length.
        EXPECT_FALSE(reader.getArrayDataAtTime(0, 250, data, length));
        EXPECT_EQ(length, 3u);
    }
}

// Asking a cache that is being written costs it nothing.
TEST_F(CacheTest, AnswersWhileItIsWritten) {
    for (const auto distribution : {Interface::kFormatOneFile, Interface::kFormatOneFilePerFrame}) {
        Interface cache;
        unsigned channel, length = 0;
        float values[] = {1, 2};
        ASSERT_TRUE(cache.initFileWrite(Location().c_str(), "live", distribution, "mcc", 250));
        ASSERT_TRUE(cache.addChannel("w", "", awCacheData::kFloatArray, channel));
        for (const int time : {0, 250, 900}) {
            // Without an end: the next beginning ends the time before.
            cache.beginWriteAtTime(time);
            EXPECT_TRUE(cache.addArrayData(channel, time, values, 2));
            // Looks back at time 0 while a later time is still open. Reading must not move the
            // place where writing goes on, or the samples read back below would suffer.
            EXPECT_TRUE(time == 0 || (cache.getArrayLengthAtTime(channel, 0, length) && length == 2));
        }
        // The time still open counts already.
        EXPECT_EQ(cache.getDataCount(channel), 3u);
        EXPECT_TRUE(cache.endFileWrite());
        Interface again;
        ASSERT_TRUE(again.initFileRead("live", Location().c_str()));
        EXPECT_EQ(again.getDataCount(0), 3u);
        EXPECT_EQ(ValueAt(again, 900), 1);
    }
}

// A question after each sample costs no more the longer the cache has become.
TEST_F(CacheTest, LooksAtEachSampleOnceWhileItIsWritten) {
    if (CountReadBytes() == 0) GTEST_SKIP() << "the system doesn't count";
    // Returns the bytes read while the samples are added and asked for; the setup before them is
    // left out.
    const auto countFor = [this](int samples) {
        Interface cache;
        unsigned channel, length;
        std::vector<float> values(3000);
        EXPECT_TRUE(cache.initFileWrite(Location().c_str(), "asked", Interface::kFormatOneFile, "mcc", 250));
        EXPECT_TRUE(cache.addChannel("w", "", awCacheData::kFloatArray, channel));
        const std::uint64_t before = CountReadBytes();
        for (int time = 0; time < samples; ++time) {
            cache.beginWriteAtTime(time);
            EXPECT_TRUE(cache.addArrayData(channel, time, values.data(), 3000));
            cache.endWriteAtTime();
            // Asks for the newest sample, the one farthest from the start of the file.
            EXPECT_TRUE(cache.getArrayLengthAtTime(channel, time, length));
        }
        return static_cast<double>(CountReadBytes() - before);
    };
    // Twice the samples should read about twice the bytes. Starting over from the first sample at
    // each question would read about four times as many, so 3 separates the two.
    EXPECT_LT(countFor(120) / countFor(60), 3);
}

// Neither does a channel cost more for the others beside it.
TEST_F(CacheTest, LooksAtEachChannelOnce) {
    if (CountReadBytes() == 0) GTEST_SKIP() << "the system doesn't count";
    const auto countFor = [this](unsigned channels, Interface::cacheFileFormat distribution) {
        std::vector<float> values(2000);
        void* data = values.data();
        Interface writer, reader;
        unsigned channel, length;
        EXPECT_TRUE(writer.initFileWrite(Location().c_str(), "many", distribution, "mcc", 250));
        // Numbers serve as names because a name can be used once per cache.
        for (unsigned i = 0; i < channels; ++i)
            EXPECT_TRUE(writer.addChannel(std::to_string(i).c_str(), "", awCacheData::kFloatArray, channel));
        writer.beginWriteAtTime(0);
        for (unsigned i = 0; i < channels; ++i)
            EXPECT_TRUE(writer.addArrayData(i, 0, data, 2000));
        EXPECT_TRUE(writer.endFileWrite());
        EXPECT_TRUE(reader.initFileRead("many", Location().c_str()));
        // Taken after the cache is opened, so just the reading of the samples is measured.
        const std::uint64_t before = CountReadBytes();
        // length goes in as the room and comes out as the length found, so it is set again for
        // each call.
        for (unsigned i = 0; i < channels; ++i)
            EXPECT_TRUE(reader.getArrayDataAtTime(i, 0, data, length = 2000));
        return static_cast<double>(CountReadBytes() - before);
    };
    // As above, a search from the start for each channel would come out near four.
    for (const auto distribution : {Interface::kFormatOneFile, Interface::kFormatOneFilePerFrame})
        EXPECT_LT(countFor(120, distribution) / countFor(60, distribution), 3);
}

TEST_F(CacheTest, TellsWhenTheDiskIsFull) {
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Exceeding the limit raises SIGXFSZ, which ends the process by default. Ignored, it lets the
    // write fail with an error instead, much as on a full disk.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    // 10000 floats take 40000 bytes, far above the 5000 allowed. Just the soft limit is lowered; a
    // lowered hard limit could not be raised again without privileges.
    const rlimit small = {5000, before.rlim_max};
    std::vector<float> values(10000);
    // Indexed by the distribution, so its two values have to be 0 and 1.
    bool timeEnded[2], ended[2];
    for (const auto distribution : {Interface::kFormatOneFile, Interface::kFormatOneFilePerFrame}) {
        Interface cache;
        unsigned channel;
        cache.initFileWrite(Location().c_str(), "full", distribution, "mcc", 250);
        cache.addChannel("w", "", awCacheData::kFloatArray, channel);
        // Set after the cache is opened, so that the sample is what runs into the limit.
        setrlimit(RLIMIT_FSIZE, &small);
        cache.beginWriteAtTime(0);
        cache.addArrayData(channel, 0, values.data(), 10000);
        // Both calls must report the loss: a caller may check just the last one.
        timeEnded[distribution] = cache.endWriteAtTime();
        ended[distribution] = cache.endFileWrite();
        setrlimit(RLIMIT_FSIZE, &before);
    }
    std::signal(SIGXFSZ, handler);
    // Checked once the limit and the handler are back, since the report of a failed check may
    // itself go to a file.
    EXPECT_FALSE(timeEnded[0] || timeEnded[1]);
    EXPECT_FALSE(ended[0] || ended[1]);
}

TEST_F(CacheTest, RefusesNamesThatFilesCantHold) {
    Interface cache;
    unsigned channel;
    // Control characters are refused in names, the line break included. An interpretation may hold
    // a line break, but not "\x02", which XML 1.0 has no way to express.
    for (const char* name : {"a\nb", "a\x01"})
        EXPECT_FALSE(cache.addChannel(name, "", awCacheData::kFloatArray, channel));
    EXPECT_FALSE(cache.addChannel("a", "\x02", awCacheData::kFloatArray, channel));
    EXPECT_TRUE(cache.addChannel("a", "line\nline", awCacheData::kFloatArray, channel));
    // The name is taken already. The 1 found in channel afterwards is one past the index of the
    // single channel accepted.
    EXPECT_FALSE(cache.addChannel("a", "", awCacheData::kFloatArray, channel));
    EXPECT_EQ(channel, 1u);
    // A lone E9 byte is not valid UTF-8. The name is refused before anything is created, so the
    // folder stays empty.
    EXPECT_FALSE(cache.initFileWrite(Location().c_str(), "\xE9", Interface::kFormatOneFile, "mcc", 250));
    EXPECT_TRUE(std::filesystem::is_empty(mFolder.Path()));
}

TEST_F(CacheTest, PicksUpACacheOfFrames) {
    WriteCache("again", {0, 250}, Interface::kFormatOneFilePerFrame);
    Interface cache;
    ASSERT_TRUE(cache.initFileRead("again", Location().c_str()));
    // The channels come from the description just read, so index 0 can be written to without
    // adding a channel again.
    ASSERT_TRUE(cache.reOpenForWrite());
    float values[] = {70, 71};
    cache.beginWriteAtTime(500);
    EXPECT_TRUE(cache.addArrayData(0, 500, values, 2));
    EXPECT_TRUE(cache.endFileWrite());
    Interface reader;
    ASSERT_TRUE(reader.initFileRead("again", Location().c_str()));
    // The earlier frames stay as they were, and the new one is found beside them.
    EXPECT_EQ(ValueAt(reader, 250), 10);
    EXPECT_EQ(ValueAt(reader, 500), 70);
}

TEST(CacheData, ChoosesTheFormatByTheFile) {
    const TempFolder folder;
    const awString::IString path((folder / "x").c_str(), awString::kEncodingUTF8);
    // An unknown format name is no error for the writer: what it writes must be readable like the
    // other two.
    for (const wchar_t* format : {L"mcc", L"mcx", L"other"}) {
        awCacheFileIffIO writer(awCacheFileIO::kWriteAccess, format);
        // The chain ends with a call expected to return false: writebool() is refused even on an
        // open writer.
        ASSERT_TRUE(writer.open(path) && writer.writeHeader(L"0.1", 3, 4) && writer.writebool(true) == false);
        // A writer can neither read a header nor go back to the start.
        EXPECT_FALSE(writer.readHeader());
        EXPECT_FALSE(writer.rewind());
        writer.close();
        // The format named here is none of those written, so the reader has to find it from the
        // content of the file.
        awCacheFileIffIO reader(awCacheFileIO::kReadAccess, L"any");
        EXPECT_TRUE(reader.open(path));
        // No call to readHeader() is needed: open() has already taken in the header.
        EXPECT_EQ(reader.endTime, 4);
        EXPECT_STREQ(reader.version.asWChar(), L"0.1");
        reader.close();
        std::remove((folder / "x").c_str());
    }
}

}  // namespace
}  // namespace fbxsdk
