// Descriptions, as they are written and as strangers write them.
#include "components/aw/awCache/awCacheDescriptionIO.h"
#include "fbxsdk/base/storedbytes.h"
#include "tests/components/aw/awCache/cachetest.h"

namespace fbxsdk {
namespace {

using awString::IString;

// The XML declaration in front is 21 characters long, and a case below cuts it off by that number.
// Change both together.
std::string Describe(const std::string& inside, std::string_view root = kCacheRoot) {
    return "<?xml version=\"1.0\"?><" + std::string(root) + ">" + inside + "</" + std::string(root) + ">";
}

// The name goes in unescaped, so pass plain text. The element is called "any" because the reader
// goes by the attributes and not by the element's name.
std::string Channel(const std::string& name, int start, int end, int rate) {
    return "<any ChannelName=\"" + name +
           "\" ChannelType=\"FloatArray\" ChannelInterpretation=\"i\" SamplingType=\"Regular\" "
           "SamplingRate=\"" +
           std::to_string(rate) + "\" StartTime=\"" + std::to_string(start) + "\" EndTime=\"" +
           std::to_string(end) + "\"/>";
}

class CacheDescriptionTest : public CacheTest {
protected:
    IString Path(const std::string& name) {
        return IString((mFolder / name).c_str(), awString::kEncodingUTF8);
    }
    // Each call overwrites d.xml and reads it with a new object, so nothing carries over from one
    // text to the next.
    bool Reads(const std::string& text) {
        mFolder.Write("d.xml", text);
        return awCacheDescriptionIO(Path("d.xml")).readFile();
    }
};

TEST_F(CacheDescriptionTest, RefusesWhatIsNoDescription) {
    EXPECT_FALSE(awCacheDescriptionIO(Path("missing")).readFile());
    // The path of the folder itself: it exists, but it can't be read as a file.
    EXPECT_FALSE(awCacheDescriptionIO(Path(".")).readFile());
    const std::string good = Channel("w", 0, 250, 250);
    const std::string type = "<cacheType Type=\"OneFile\"/>";
    // No element inside the root is required. The next case adds that unknown elements are passed
    // over and that the older root name is accepted too.
    EXPECT_TRUE(Reads(Describe("")));
    EXPECT_TRUE(Reads(Describe(type + "<other/><Channels>" + good + "</Channels>", kCacheRootOld)));
    // An element may be left out, but one that is there must have its attributes, and "onefile"
    // shows that case matters. The last text puts a document type with an entity before the root,
    // which is refused although the XML is well formed.
    for (const std::string& bad :
         {Describe("", "cache"), Describe("<cacheType/>"), Describe("<cacheType Type=\"onefile\"/>"),
          Describe("<time/>"), Describe("<Channels><channel0 ChannelName=\"w\"/></Channels>"),
          Describe("<cacheVersion/>"), Describe("<cacheTimePerFrame/>"), std::string("no xml"),
          "<!DOCTYPE a [<!ENTITY e \"text\">]>" + Describe("<extra>&e;</extra>").substr(21)})
        EXPECT_FALSE(Reads(bad)) << bad;
}

TEST_F(CacheDescriptionTest, GivesBackWhatItWrote) {
    // A name that could be taken for an address with an escaped blank.
    awCacheDescriptionIO writer(Path("a%20b.xml"));
    writer.setCacheType(kOneFile);
    writer.setStartEnd(-10, 20);
    writer.timePerFrame = 200;
    writer.setCacheFileVersion(L"2.0");
    // Empty text still takes an index, so the next header text is number 1.
    writer.addHeaderInfo(L"");
    writer.addHeaderInfo(L"a & <b> \xE9");
    // Quotes, an ampersand and a letter beyond ASCII have to survive escaping and encoding in an
    // attribute.
    writer.addChannel(L"\"w\" & \xE9", awCacheData::kDoubleVectorArray, L"Points", awCacheChannel::kIrregular,
                      1, -2, 3);
    ASSERT_TRUE(writer.writeFile());
    awCacheDescriptionIO reader(Path("a%20b.xml"));
    ASSERT_TRUE(reader.readFile());
    EXPECT_EQ(reader.startTime, -10);
    EXPECT_EQ(reader.endTime, 20);
    EXPECT_EQ(reader.timePerFrame, 200);
    IString text;
    reader.headerInfo(1, text);
    EXPECT_STREQ(text.asWChar(), L"a & <b> \xE9");
    EXPECT_TRUE(reader.channelName(0, text));
    EXPECT_STREQ(text.asWChar(), L"\"w\" & \xE9");
    EXPECT_EQ(reader.samplingType(0), awCacheChannel::kIrregular);
    EXPECT_EQ(reader.channelStartTime(0), -2);
    // There is just one channel, so index 1 is past the end and gives -1. A real channel may start
    // at -1 too, so the value alone doesn't tell them apart.
    EXPECT_EQ(reader.channelStartTime(1), -1);

    // An unknown distribution can't be put into words for the file, so writing is refused.
    writer.setCacheType(kUnknownDistribution);
    EXPECT_FALSE(writer.writeFile());
    // Folders aren't created on the way: a path into one that doesn't exist fails.
    EXPECT_FALSE(awCacheDescriptionIO(Path("no/folder.xml")).writeFile());
}

// What a description claims costs neither time nor memory.
TEST_F(CacheDescriptionTest, BelievesNoClaims) {
    const std::string type = "<cacheType Type=\"OneFilePerFrame\"/><cacheTimePerFrame TimePerFrame=\"-1\"/>";
    // Channels a and d claim the whole range of int, a with 2^32 samples, while no data file
    // exists. Walking through the claimed times or reserving memory for them would show here as a
    // hang or a failure.
    mFolder.Write("c.xml", Describe(type + "<Channels>" + Channel("a", -2147483648, 2147483647, 1) +
                                    Channel("b", 0, 100, -1) + Channel("b", 5, 6, 7) +
                                    Channel("d", -2147483648, 2147483647, -2147483648) + "</Channels>"));
    awCacheFileInterface cache;
    ASSERT_TRUE(cache.initFileRead("c", Location().c_str()));
    // Four channels are described, but the second "b" doesn't count.
    EXPECT_EQ(cache.numChannels(), 3u);
    // The negative time per frame is taken as 0, so code that divides by it has to check first.
    EXPECT_EQ(cache.getTicksPerFrame(), 0);
    EXPECT_LT(cache.getDataFileCount(), 3u);
    char* path;
    EXPECT_FALSE(cache.getDataFilePath(5, &path));
    for (unsigned channel = 0; channel < 3; ++channel) {
        int time;
        // The answers to these two calls are left open; what matters is that they return quickly.
        cache.getNextTimeWithData(channel, 0, time);
        cache.getDataCount(channel);
        float value;
        void* data = &value;
        unsigned length = 1;
        EXPECT_FALSE(cache.getArrayDataAtTime(channel, 50, data, length));
    }
}

}  // namespace
}  // namespace fbxsdk
