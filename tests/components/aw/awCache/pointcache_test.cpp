// Point caches, and what becomes of them in a description cache.
#include "components/aw/awCache/awPointCache2IO.h"
#include "tests/components/aw/awCache/cachetest.h"

namespace fbxsdk {
namespace {

// Writes small point caches into a test's own folder and checks which files the reader accepts,
// which samples it finds and what the two conversions do with them. WritePoints makes each input,
// and the tests then damage it, cut it or send it through a description cache. The first float of
// a sample is its index, so a misplaced sample shows in its value. Files are compared as whole
// strings of bytes, which covers the header as well as the samples.
class PointCacheTest : public CacheTest {
protected:
    std::string WritePoints(const char* name, float start, float rate, int samples) {
        awPointCache2IO points;
        const float values[] = {1, 2, 3, 4, 5, 6};
        EXPECT_TRUE(points.initialize((mFolder / name).c_str(), awPointCache2IO::kWriteMode));
        EXPECT_TRUE(points.beginWriteData(2, samples, start, rate));
        // Samples must come in order: 1 is refused while 0 is still to be written, and the refusal
        // doesn't disturb the loop below.
        EXPECT_FALSE(points.writeSample(1, values));
        for (int i = 0; i < samples; ++i) {
            const float moved[] = {static_cast<float>(i), 2, 3, 4, 5, 6};
            EXPECT_TRUE(points.writeSample(i, moved));
        }
        EXPECT_FALSE(points.writeSample(samples, values));
        return mFolder / name;
    }
};

TEST_F(PointCacheTest, ReadsOnlySoundFiles) {
    const std::string path = WritePoints("p.pc2", 10, 0.5f, 3), content = TempFolder::Read(path);
    // 32 bytes of header, then 3 samples of 2 points with 3 floats of 4 bytes, 24 bytes a sample:
    // 104 in all.
    ASSERT_EQ(content.size(), 32u + 3 * 24);
    // The length 20 is given because the literal holds zero bytes, at the first of which the
    // string would otherwise end.
    EXPECT_EQ(content.substr(0, 20), std::string("POINTCACHE2\0\1\0\0\0\2\0\0\0", 20));
    awPointCache2IO points;
    ASSERT_TRUE(points.initialize(path.c_str(), awPointCache2IO::kReadMode));
    float values[6];
    unsigned count = 1;
    // count is the room on the way in and the number of points on the way out. Room for 1 is
    // refused but sets it to 2, so the same call then succeeds.
    EXPECT_FALSE(points.readSample(2, values, count));
    EXPECT_EQ(count, 2u);
    EXPECT_TRUE(points.readSample(2, values, count));
    EXPECT_EQ(values[0], 2);
    EXPECT_FALSE(points.readSample(static_cast<unsigned>(-1), values, count));

    // Version, points, rate and samples that are none, and more points than any file holds.
    const struct {
        // Offset 19 is the highest byte of the little-endian number of points at 16, so "\x7F"
        // makes that number 0x7F000002.
        std::size_t at;
        std::string bytes;
    } damages[] = {{0, "X"},
                   {12, "\2"},
                   {16, std::string(4, '\0')},
                   {19, "\x7F"},
                   {24, std::string(4, '\0')},
                   {28, std::string(4, '\0')}};
    for (const auto& damage : damages) {
        std::string damaged = content;
        // Takes out as many bytes as it puts in, so the size stays 104 and the refusal can't come
        // from a changed length.
        damaged.replace(damage.at, damage.bytes.size(), damage.bytes);
        awPointCache2IO other;
        EXPECT_FALSE(other.initialize(mFolder.Write("d.pc2", damaged).c_str(), awPointCache2IO::kReadMode))
            << damage.at;
    }
    awPointCache2IO cut;
    // Sample 2 lies in bytes 80 to 103. With 100 bytes it lacks its last four, while sample 1 ends
    // at 79; the file opens nonetheless.
    ASSERT_TRUE(
        cut.initialize(mFolder.Write("c.pc2", content.substr(0, 100)).c_str(), awPointCache2IO::kReadMode));
    EXPECT_TRUE(cut.HasSample(1));
    EXPECT_FALSE(cut.HasSample(2));
}

TEST_F(PointCacheTest, BecomesADescriptionCacheAndComesBack) {
    // A fifth of a frame is no float: some of its samples lie just before their tick.
    const struct {
        // Start and step are in frames, startTime and rate in ticks of 250 a frame: 10 * 250 =
        // 2500 and 0.5 * 250 = 125, then 1 * 250 = 250 and 0.2 * 250 = 50.
        float start, step;
        int samples, startTime, rate;
    } cases[] = {{10, 0.5f, 24, 2500, 125}, {1, 0.2f, 200, 250, 50}};
    for (const auto& c : cases) {
        const std::string path = WritePoints("wave.pc2", c.start, c.step, c.samples);
        ASSERT_TRUE(Interface::convertFromPc2(path.c_str(), Location().c_str(), "wave",
                                              Interface::kFormatOneFile, "mcx", 250));
        Interface cache;
        ASSERT_TRUE(cache.initFileRead("wave", Location().c_str()));
        char* name;
        int rate, start;
        ASSERT_TRUE(cache.channelName(0, &name));
        EXPECT_EQ(Take(name), "wave");
        EXPECT_TRUE(cache.channelSamplingRate(0, rate) && cache.getChannelStartTime(0, start));
        EXPECT_EQ(rate, c.rate);
        EXPECT_EQ(start, c.startTime);
        ASSERT_TRUE(
            Interface::convertToPc2((mFolder / "back.pc2").c_str(), Location().c_str(), "wave", 0, 250));
        EXPECT_EQ(TempFolder::Read(mFolder / "back.pc2"), TempFolder::Read(path));
    }
}

TEST_F(PointCacheTest, LeavesOlderFilesWhenItCantConvert) {
    const std::string path = WritePoints("old.pc2", 0, 1, 2), content = TempFolder::Read(path);
    WriteCache("w", {0, 100}, Interface::kFormatOneFile);
    EXPECT_FALSE(Interface::convertToPc2(path.c_str(), Location().c_str(), "w", 0, 250));
    EXPECT_FALSE(Interface::convertToPc2(path.c_str(), Location().c_str(), "missing", 0, 250));
    // The type fits a point cache here, but a length of 0 leaves no points to write.
    WriteCache("hollow", {0, 250}, Interface::kFormatOneFile, "mcc", awCacheData::kFloatVectorArray, 0);
    EXPECT_FALSE(Interface::convertToPc2(path.c_str(), Location().c_str(), "hollow", 0, 250));
    // One comparison covers the three failures above, since each was given this existing file as
    // its target.
    EXPECT_EQ(TempFolder::Read(path), content);
    // With 0 ticks to a frame no time can be worked out, and no description file may be left
    // behind.
    EXPECT_FALSE(Interface::convertFromPc2(path.c_str(), Location().c_str(), "no", Interface::kFormatOneFile,
                                           "mcc", 0));
    EXPECT_FALSE(std::filesystem::exists(mFolder / "no.mc"));
}

}  // namespace
}  // namespace fbxsdk
