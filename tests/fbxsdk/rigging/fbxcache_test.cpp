// Caches through the cache object, in all their formats.
#include "fbxsdk/rigging/fbxcache.h"

#include <filesystem>
#include <utility>
#include <vector>

#include "fbxsdk/base/fbxstatus.h"
#include "tests/support/managertest.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

// One second in ticks. At 24 frames per second a frame takes 141120000 / 24 = 5880000 of them, the
// value that ReadsEveryTypeAsFloats expects.
const FbxTime kSecond(141120000);

// Gives each test a folder for its files and one status that its calls share, so a message has to
// be read before the next call that gets the status.
class FbxCacheTest : public ManagerTest {
protected:
    // Sets the format and the full path but opens nothing. Calling it again with the same name
    // gives a second cache object for the file that the first one wrote, which shows that the data
    // comes from disk.
    FbxCache* NewCache(FbxCache::EFileFormat format, const std::string& name) {
        FbxCache* cache = FbxCache::Create(mManager, "cache");
        cache->SetCacheFileFormat(format);
        cache->SetCacheFileName("", (mFolder / name).c_str());
        return cache;
    }
    // Copies the text, so that it is compared by its characters and not by its address.
    std::string Message(const FbxStatus& status) { return status.GetErrorString(); }

    const TempFolder mFolder;
    FbxStatus mStatus;
};

TEST_F(FbxCacheTest, SaysWhyItDoesntOpen) {
    FbxCache* cache = FbxCache::Create(mManager, "cache");
    // A new cache has no format, so it can't open. A count that can't be told is -1, and closing
    // what was never opened succeeds.
    EXPECT_FALSE(cache->OpenFileForRead(&mStatus));
    EXPECT_EQ(Message(mStatus), "Invalid/unspecified cache format");
    EXPECT_EQ(cache->GetChannelCount(), -1);
    EXPECT_TRUE(cache->CloseFile());
    // The backslash is taken as a folder separator, so the message names the path with a slash.
    cache = NewCache(FbxCache::eDescribedCache, "a\\no.xml");
    EXPECT_FALSE(cache->OpenFileForRead(&mStatus));
    EXPECT_NE(Message(mStatus).find("Cache file not found: " + mFolder / "a/no.xml"), std::string::npos);
    // A rate of 0, a rate of 1e9 and a channel name with a line break are refused in turn. The
    // status may be left out, and the result alone then tells of the failure.
    EXPECT_FALSE(cache->OpenFileForWrite(FbxCache::eMCOneFile, 0, nullptr, FbxCache::eMCC));
    EXPECT_FALSE(cache->OpenFileForWrite(FbxCache::eMCOneFile, 1e9, nullptr, FbxCache::eMCC,
                                         FbxCache::eFloatArray, "", &mStatus));
    EXPECT_EQ(Message(mStatus), "Invalid sampling rate");
    EXPECT_FALSE(cache->OpenFileForWrite(FbxCache::eMCOneFile, 24, "a\nb", FbxCache::eMCC));
    // The arguments have to be checked before a file is created, as a refused opening may leave
    // nothing in the folder.
    EXPECT_TRUE(std::filesystem::is_empty(mFolder.Path()));
    cache = NewCache(FbxCache::eAlembic, "a.abc");
    EXPECT_FALSE(cache->OpenFileForWrite(FbxCache::eMCOneFile, 24, nullptr, FbxCache::eMCC,
                                         FbxCache::eFloatArray, "", &mStatus));
    EXPECT_EQ(Message(mStatus), "Alembic Cache file write is not supported");
}

// Whatever numbers the channel holds, the whole sample comes back as floats, one after the other in the same
// memory.
TEST_F(FbxCacheTest, ReadsEveryTypeAsFloats) {
    const FbxCache::EMCDataType types[] = {FbxCache::eFloatArray,        FbxCache::eInt32Array,
                                           FbxCache::eDoubleVectorArray, FbxCache::eInt32Array,
                                           FbxCache::eFloatVectorArray,  FbxCache::eDoubleArray};
    // Lengths count elements, and a vector has three numbers. The channels hold 100, 100, 1800,
    // 1500, 30 and 700 numbers, so the memory for a sample has to serve larger and smaller ones in
    // turn, and 2000 values are enough to write from.
    const unsigned lengths[] = {100, 100, 600, 1500, 10, 700};
    FbxCache* cache = NewCache(FbxCache::eDescribedCache, "all.xml");
    // Opening creates channel 0 with the name "0", so the loop adds only 1 to 5.
    ASSERT_TRUE(cache->OpenFileForWrite(FbxCache::eMCOneFile, 24, "0", FbxCache::eMCX, types[0]));
    for (unsigned i = 1, channel; i < 6; ++i)
        ASSERT_TRUE(cache->AddChannel(std::to_string(i).c_str(), types[i], "", channel));
    FbxTime time = kSecond;
    std::vector<double> doubles(2000, 7);
    std::vector<int> integers(2000, 7);
    // With six channels in this one file, arrays are written in a group for one time. The caches
    // with a single channel further down are written without one.
    EXPECT_FALSE(cache->Write(0, time, doubles.data(), 1, &mStatus));
    EXPECT_EQ(Message(mStatus), "BeginWriteAt not called");
    ASSERT_TRUE(cache->BeginWriteAt(time));
    // The pointer picks the overload: doubles also go to the float channels and are converted,
    // while the integer channels get integers.
    for (int i = 0; i < 6; ++i)
        EXPECT_TRUE(types[i] == FbxCache::eInt32Array ? cache->Write(i, time, integers.data(), lengths[i])
                                                      : cache->Write(i, time, doubles.data(), lengths[i]));
    EXPECT_TRUE(cache->EndWriteAt());
    // This time is too large for a cache. The refused call must not leave a group open, as the
    // file is closed right after it.
    FbxTime beyond(INT64_MAX);
    EXPECT_FALSE(cache->BeginWriteAt(beyond, &mStatus));
    EXPECT_EQ(mStatus.GetCode(), FbxStatus::eInvalidParameter);
    EXPECT_TRUE(cache->CloseFile());

    ASSERT_TRUE(cache->OpenFileForRead());
    EXPECT_EQ(cache->GetCacheTimePerFrame().Get(), 5880000);
    for (unsigned i = 0; i < 6; ++i) {
        float* values;
        unsigned count, asked;
        ASSERT_TRUE(cache->Read(&values, count, kSecond, i)) << i;
        // Without a pointer to fill, Read only tells the count. It must leave the sample of the
        // call before alone, since its last value is checked below.
        ASSERT_TRUE(cache->Read(nullptr, asked, kSecond, i));
        const bool vectors =
            types[i] == FbxCache::eDoubleVectorArray || types[i] == FbxCache::eFloatVectorArray;
        // The count is in floats: channel 2 has 600 vectors and gives 1800, so its last value is
        // at index 1799.
        EXPECT_EQ(count, lengths[i] * (vectors ? 3 : 1));
        EXPECT_EQ(count, asked);
        EXPECT_EQ(values[count - 1], 7);
    }
    FbxString relative, absolute;
    EXPECT_TRUE(cache->GetCacheDataFileName(0, relative, absolute));
    EXPECT_STREQ(relative.Buffer(), "all.mcx");
    EXPECT_EQ(absolute.Buffer(), mFolder / "all.mcx");
    // A cache opened for reading refuses to write and names the open flag, not the missing group.
    EXPECT_FALSE(cache->Write(0, time, doubles.data(), 1, &mStatus));
    EXPECT_EQ(Message(mStatus), "Invalid open flag");
}

TEST_F(FbxCacheTest, KeepsWhatWasWrittenWhenItEndsOpen) {
    FbxCache* cache = NewCache(FbxCache::eDescribedCache, "end.xml");
    // Without a channel name the channel is called after the file, here "end", and its
    // interpretation is "Points".
    ASSERT_TRUE(cache->OpenFileForWrite(FbxCache::eMCOneFilePerFrame, 24, nullptr, FbxCache::eMCC));
    FbxTime time(0);
    double point[] = {1, 2, 3};
    EXPECT_TRUE(cache->Write(0, time, point, 1));
    // There is no CloseFile before this, so ending the object has to complete the files.
    cache->Destroy();
    cache = NewCache(FbxCache::eDescribedCache, "end.xml");
    ASSERT_TRUE(cache->OpenFileForRead());
    FbxString name, interpretation;
    EXPECT_TRUE(cache->GetChannelName(0, name) && cache->GetChannelInterpretation(0, interpretation));
    EXPECT_STREQ(name.Buffer(), "end");
    EXPECT_STREQ(interpretation.Buffer(), "Points");
    float read[3];
    EXPECT_TRUE(cache->Read(0, time, read, 1));
    EXPECT_EQ(read[2], 3);
}

TEST_F(FbxCacheTest, EndsWhatIsOpenInAnotherFormat) {
    FbxCache* cache = NewCache(FbxCache::eDescribedCache, "first.xml");
    ASSERT_TRUE(cache->OpenFileForWrite(FbxCache::eMCOneFile, 24, nullptr, FbxCache::eMCC));
    // The described cache is still open when the format changes. The next opening has to end it in
    // its own format first, or "first.xml" would be lost.
    cache->SetCacheFileFormat(FbxCache::ePointCache2);
    cache->SetCacheFileName("", (mFolder / "second.pc2").c_str());
    // A point cache is opened by start, rate, number of samples and number of points, here one of
    // each of the last two.
    ASSERT_TRUE(cache->OpenFileForWrite(0.0, 24, 1, 1));
    EXPECT_TRUE(std::filesystem::exists(mFolder / "first.xml"));

    // A format alone isn't enough, as there is no file to write to.
    FbxCache* nameless = FbxCache::Create(mManager, "cache");
    nameless->SetCacheFileFormat(FbxCache::eDescribedCache);
    EXPECT_FALSE(nameless->OpenFileForWrite(FbxCache::eMCOneFile, 24, nullptr, FbxCache::eMCC));
}

TEST_F(FbxCacheTest, SaysAtOnceWhenAPointCacheFindsNoRoom) {
    // On Linux /dev/full can be opened, but writing to it fails for lack of space. Where the
    // opening fails, as without that device, the test is skipped.
    std::filesystem::create_symlink("/dev/full", mFolder / "full.pc2");
    FbxCache* cache = NewCache(FbxCache::ePointCache2, "full.pc2");
    if (!cache->OpenFileForWrite(0.0, 24, 2, 1)) GTEST_SKIP() << "no full device";
    double point[3] = {};
    // The failure has to show in the write itself and not wait in a buffer until the end. Closing
    // reports it once more.
    EXPECT_FALSE(cache->Write(0, point));
    EXPECT_FALSE(cache->CloseFile(&mStatus));
    EXPECT_TRUE(mStatus.Error());
}

// The frames of these rates lie between the ticks of a cache.
TEST_F(FbxCacheTest, KnowsThePointsOfItsLastFrame) {
    for (const FbxTime::EMode mode : {FbxTime::eNTSCFullFrame, FbxTime::eFrames5994, FbxTime::eFrames72}) {
        FbxCache* cache = NewCache(FbxCache::eDescribedCache, "rate.xml");
        ASSERT_TRUE(cache->OpenFileForWrite(FbxCache::eMCOneFile, FbxTime::GetFrameRate(mode), nullptr,
                                            FbxCache::eMCC));
        double point[3] = {};
        FbxTime time;
        for (int frame = 0; frame < 5; ++frame) {
            // After the loop the variable still holds frame 4, the last one written, and is used
            // below to look it up.
            time.SetFrame(frame, mode);
            EXPECT_TRUE(cache->Write(0, time, point, 1));
        }
        cache->CloseFile();
        ASSERT_TRUE(cache->OpenFileForRead());
        unsigned count = 0;
        // The stored time is rounded, so the lookup must allow for a small difference. That must
        // stay below a frame, as frame 5 was never written and may not be taken for frame 4.
        EXPECT_TRUE(cache->GetChannelPointCount(0, time, count)) << mode;
        EXPECT_EQ(count, 1u);
        time.SetFrame(5, mode);
        EXPECT_FALSE(cache->GetChannelPointCount(0, time, count)) << mode;
    }
}

TEST_F(FbxCacheTest, ARefusedWriteLeavesTheFrameAlone) {
    // Both layouts follow the same rules up to the lone write after the group, where they part.
    for (const auto files : {FbxCache::eMCOneFile, FbxCache::eMCOneFilePerFrame}) {
        FbxCache* cache = NewCache(FbxCache::eDescribedCache, "kept.xml");
        ASSERT_TRUE(cache->OpenFileForWrite(files, 24, "a", FbxCache::eMCC, FbxCache::eFloatArray));
        FbxTime start(0), second = kSecond;
        float one = 1, two = 2, read;
        int integer = 3;
        EXPECT_TRUE(cache->Write(0, start, &one, 1));
        // Integers don't fit a float channel. The refusal must come before anything is written, as
        // the 1 at the start is read back later.
        EXPECT_FALSE(cache->Write(0, start, &integer, 1, &mStatus));
        EXPECT_TRUE(mStatus.Error());
        // The opening made channel 0 only.
        EXPECT_FALSE(cache->Write(1, start, &one, 1));

        // One array for each channel and time, at the time that was begun.
        ASSERT_TRUE(cache->BeginWriteAt(second));
        // The group was begun at one second, so an array for time 0 doesn't belong in it.
        EXPECT_FALSE(cache->Write(0, start, &two, 1));
        EXPECT_TRUE(cache->Write(0, second, &one, 1));
        EXPECT_FALSE(cache->Write(0, second, &two, 1));
        EXPECT_TRUE(cache->EndWriteAt());
        // A file of its own is written anew.
        EXPECT_EQ(cache->Write(0, second, &two, 1), files == FbxCache::eMCOneFilePerFrame);
        EXPECT_TRUE(cache->CloseFile());
        ASSERT_TRUE(cache->OpenFileForRead());
        EXPECT_TRUE(cache->Read(0, start, &read, 1) && read == 1);
        EXPECT_TRUE(cache->Read(0, second, &read, 1));
        EXPECT_EQ(read, files == FbxCache::eMCOneFilePerFrame ? 2 : 1);
    }
}

TEST_F(FbxCacheTest, ASecondGroupOfATimeLeavesTheOtherChannelsAlone) {
    for (const auto files : {FbxCache::eMCOneFile, FbxCache::eMCOneFilePerFrame}) {
        FbxCache* cache = NewCache(FbxCache::eDescribedCache, "groups.xml");
        ASSERT_TRUE(cache->OpenFileForWrite(files, 24, "a", FbxCache::eMCC, FbxCache::eFloatArray));
        unsigned second;
        ASSERT_TRUE(cache->AddChannel("b", FbxCache::eFloatArray, "", second));
        FbxTime time = kSecond;
        float values[] = {1, 2}, read;
        // Channel 0 writes 1 in the first group and channel 1 writes 2 in another group of the
        // same time. With a file for each frame, the second group must keep what the first one put
        // there, unlike the lone write in ARefusedWriteLeavesTheFrameAlone.
        for (int channel = 0; channel < 2; ++channel) {
            EXPECT_TRUE(cache->BeginWriteAt(time));
            EXPECT_TRUE(cache->Write(channel, time, &values[channel], 1));
            EXPECT_TRUE(cache->EndWriteAt());
        }
        EXPECT_TRUE(cache->CloseFile());
        ASSERT_TRUE(cache->OpenFileForRead());
        for (int channel = 0; channel < 2; ++channel)
            EXPECT_TRUE(cache->Read(channel, time, &read, 1) && read == values[channel]) << channel;
    }
}

TEST_F(FbxCacheTest, AFrameWithoutPointsIsAFrame) {
    FbxCache* cache = NewCache(FbxCache::eDescribedCache, "spray.xml");
    ASSERT_TRUE(cache->OpenFileForWrite(FbxCache::eMCOneFile, 24, nullptr, FbxCache::eMCC));
    std::vector<float> none;
    FbxTime time(0);
    // data() of an empty vector may be null, so a count of zero must be accepted whatever the
    // pointer is.
    EXPECT_TRUE(cache->Write(0, time, none.data(), 0));
    EXPECT_FALSE(cache->Write(0, time, none.data(), 1));
    cache->CloseFile();
    ASSERT_TRUE(cache->OpenFileForRead());
    EXPECT_TRUE(cache->Read(0, time, none.data(), 0));
    float* sample;
    // Starts at 1, so that a zero afterwards shows that Read has set it.
    unsigned count = 1;
    EXPECT_TRUE(cache->Read(&sample, count, time));
    EXPECT_EQ(count, 0u);
}

TEST_F(FbxCacheTest, EveryFailureHasAText) {
    // The call under test runs first, as the argument, and fills mStatus. Clearing it afterwards
    // keeps an old error from passing for the text of the next call. Calls that return an index or
    // a count are compared with >= 0, because they fail with -1.
    const auto fails = [this](bool result) {
        const bool told = !result && mStatus.Error() && *mStatus.GetErrorString();
        mStatus.Clear();
        return told;
    };
    for (const auto& [format, name] :
         {std::pair(FbxCache::ePointCache2, "bad.pc2"), std::pair(FbxCache::eDescribedCache, "bad.xml"),
          std::pair(FbxCache::eAlembic, "bad.abc")}) {
        // The file exists but has the form of none of the three formats, so the failure comes from
        // reading it and not from looking for it.
        mFolder.Write(name, "nothing");
        FbxCache* cache = NewCache(format, name);
        EXPECT_TRUE(fails(cache->OpenFileForRead(&mStatus))) << name;
        EXPECT_TRUE(fails(cache->GetChannelCount(&mStatus) >= 0));
    }
    FbxCache* cache = NewCache(FbxCache::eDescribedCache, "good.xml");
    ASSERT_TRUE(cache->OpenFileForWrite(FbxCache::eMCOneFile, 24, "a", FbxCache::eMCC));
    FbxTime time(0), end;
    double points[6] = {};
    unsigned channel;
    EXPECT_TRUE(cache->Write(0, time, points, 1));
    // In the same format, a cache that is open can't be opened again. It stays open for writing,
    // and the file is still completed by CloseFile below.
    EXPECT_TRUE(fails(cache->OpenFileForRead(&mStatus)));
    // The opening has already made a channel "a", and names can't occur twice.
    EXPECT_TRUE(fails(cache->AddChannel("a", FbxCache::eDouble, "", channel, &mStatus)));
    cache->CloseFile();
    ASSERT_TRUE(cache->OpenFileForRead());
    FbxString name;
    FbxCache::EMCDataType type;
    // One point was written, so two can't be read. The calls after it ask for channel 1 or "b",
    // while there is only channel 0 with the name "a".
    EXPECT_TRUE(fails(cache->Read(0, time, points, 2, &mStatus)));
    EXPECT_TRUE(fails(cache->Read(1, time, points, 1, &mStatus)));
    EXPECT_TRUE(fails(cache->GetChannelIndex("b", &mStatus) >= 0));
    EXPECT_TRUE(fails(cache->GetChannelName(1, name, &mStatus)));
    EXPECT_TRUE(fails(cache->GetChannelDataType(1, type, &mStatus)));
    EXPECT_TRUE(fails(cache->GetAnimationRange(1, time, end, &mStatus)));
    EXPECT_TRUE(fails(cache->ConvertFromPC2ToMC(FbxCache::eMCOneFile, 24, FbxCache::eMCC, &mStatus)));
    cache->CloseFile();
    // The description is still there, but its data file is gone. Opening has to notice that, not
    // the first Read.
    std::filesystem::remove(mFolder / "good.mc");
    EXPECT_TRUE(fails(cache->OpenFileForRead(&mStatus)));
}

TEST_F(FbxCacheTest, TurnsAPointCacheIntoADescribedOneAndBack) {
    FbxCache* cache = NewCache(FbxCache::ePointCache2, "wave.pc2");
    // Three samples of two points, so each Write takes six numbers. The first of them is the
    // frame's number and the rest are zero.
    ASSERT_TRUE(cache->OpenFileForWrite(0.0, 24, 3, 2));
    for (unsigned frame = 0; frame < 3; ++frame) {
        double points[6] = {static_cast<double>(frame)};
        EXPECT_TRUE(cache->Write(frame, points));
    }
    double read[6];
    // A cache that is open for writing can't be read.
    EXPECT_FALSE(cache->Read(0, read, 2, &mStatus));
    EXPECT_TRUE(cache->CloseFile());
    ASSERT_TRUE(cache->OpenFileForRead());
    EXPECT_EQ(cache->GetPointCount(), 6u);
    EXPECT_TRUE(cache->Read(2, read, 2));
    EXPECT_EQ(read[0], 2);
    // The samples are 0 to 2, so 3 is one past the end.
    EXPECT_FALSE(cache->Read(3, read, 2));
    float* sample;
    unsigned count;
    // A time before the start has no sample. The pointer wasn't set before, so Read itself must
    // make it null when it fails.
    EXPECT_FALSE(cache->Read(&sample, count, FbxTime(-kSecond.Get())));
    EXPECT_EQ(sample, nullptr);
    cache->CloseFile();
    ASSERT_TRUE(cache->ConvertFromPC2ToMC(FbxCache::eMCOneFile, 24, FbxCache::eMCC));

    const std::string before = TempFolder::Read(mFolder / "wave.pc2");
    // With the original gone, the way back has to create the file anew. It must match byte for
    // byte, header included, which also shows that the points came through both conversions
    // unchanged.
    std::filesystem::remove(mFolder / "wave.pc2");
    FbxCache* described = NewCache(FbxCache::eDescribedCache, "wave.xml");
    EXPECT_TRUE(described->ConvertFromMCToPC2(24, 0));
    EXPECT_EQ(TempFolder::Read(mFolder / "wave.pc2"), before);
}

TEST_F(FbxCacheTest, ReadsArchives) {
    FbxCache* cache = FbxCache::Create(mManager, "cache");
    cache->SetCacheFileFormat(FbxCache::eAlembic);
    cache->SetCacheFileName("", TARNWELD_SOURCE_DIR "/tests/cache/ogawa/schemas.abc");
    ASSERT_TRUE(cache->OpenFileForRead());
    // A channel of an archive is named by the path of its object, with the property in brackets.
    const int channel = cache->GetChannelIndex("/body/mesh[P]");
    ASSERT_GE(channel, 0);
    float* points;
    unsigned count;
    ASSERT_TRUE(cache->Read(&points, count, kSecond, static_cast<unsigned>(channel)));
    EXPECT_EQ(count, 12u);
    EXPECT_EQ(points[2], 1);
    EXPECT_EQ(cache->GetChannelIndex("/nobody[P]"), -1);

    // Channels of all objects are numbered as they are asked for.
    cache->GetChannelIndex("/body/mesh[.selfBnds]");
    const int color = cache->GetChannelIndex("/paint[kd]");
    EXPECT_TRUE(cache->GetChannelSampleCount(color, count));
    EXPECT_EQ(count, 3u);
    // The color has the highest number given out so far, so the next one is out of range.
    EXPECT_FALSE(cache->GetChannelSampleCount(color + 1, count, &mStatus));
    EXPECT_EQ(mStatus.GetCode(), FbxStatus::eIndexOutOfRange);
    // That there is no rate isn't a failure, and the one before is over.
    EXPECT_EQ(cache->GetSamplingFrameRate(&mStatus), 0);
    EXPECT_FALSE(mStatus.Error());
    cache->CloseFile();
    FbxTime start, stop;
    // A closed cache has no range, even though it could be read a moment ago.
    EXPECT_FALSE(cache->GetAnimationRange(0, start, stop, &mStatus));
    EXPECT_EQ(Message(mStatus), "Cache file not opened");
}

}  // namespace
}  // namespace fbxsdk
