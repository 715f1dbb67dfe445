// A cache of named channels: its description file, and its samples in data files or in memory.
//
// The accessor owns its channels and the IO of its data files. Times are cache ticks, 6,000 a second; a
// channel is named by its position. Everything that fails answers false, and nothing is thrown but for
// exhausted memory. One thread at a time.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "components/aw/awCache/awCacheChannel.h"
#include "components/aw/awCache/awCacheDescriptionIO.h"
#include "components/aw/awCache/awCacheFileIO.h"
#include "components/aw/strings/awIString.h"

namespace fbxsdk {

class awCacheFileIffIO;

class awCacheFileAccessor {
public:
    using IString = awString::IString;
    using awCacheDataType = awCacheData::awCacheDataType;
    using awCacheInterpolation = awCacheChannel::awCacheInterpolation;
    using awCacheSamplingType = awCacheChannel::awCacheSamplingType;
    using awCacheFileDistribution = fbxsdk::awCacheFileDistribution;
    using enum fbxsdk::awCacheFileDistribution;

    // The first unref of somebody who never called ref destroys it.
    static awCacheFileAccessor* createAwCacheFileAccessor() { return new awCacheFileAccessor; }
    void ref() { ++mReferences; }
    int unref();
    virtual ~awCacheFileAccessor();
    awCacheFileAccessor(const awCacheFileAccessor&) = delete;
    awCacheFileAccessor& operator=(const awCacheFileAccessor&) = delete;

    // The accessor owns the IO from now on, and leaves the one before it alone.
    void setFileAccessor(awCacheFileIO* io);
    awCacheFileIO* fileAccessor() const { return mFile.get(); }

    // -- The description --

    // Stores both names, also when it fails. Channels are added to those that are there.
    bool readDescriptionFile(const IString& baseFileName, const IString& storageLocation);
    bool writeDescriptionFile(const IString& path);
    void addDescriptionInfo(const IString& text) { mDescriptionInfo.push_back(text); }
    unsigned descriptionInfoCount() const { return static_cast<unsigned>(mDescriptionInfo.size()); }
    void getDescriptionInfo(unsigned index, IString& text) const;

    // -- Channels. False for a position past the end --

    unsigned numChannels() const { return static_cast<unsigned>(mChannels.size()); }
    // `index` is where the channel goes. False for a name that is there already, and for texts that the files
    // couldn't give back: control characters, line ends in a name.
    bool addChannel(const IString& name, const IString& interpretation, awCacheDataType type,
                    unsigned& index);
    bool addChannel(const awCacheChannel& source, unsigned& index);
    bool copyChannels(awCacheFileAccessor& target);
    bool hasChannelByName(const IString& name, unsigned& index) const;
    bool channelName(unsigned channel, IString& name) const;
    bool channelInterpretation(unsigned channel, IString& text) const;
    bool channelDataType(unsigned channel, awCacheDataType& type) const;
    bool isArrayData(unsigned channel) const;
    // Memory for so many elements, released with free; null when the channel has no arrays.
    void* allocateDataForChannel(unsigned channel, unsigned count) const;
    bool channelInterpolation(unsigned channel, awCacheInterpolation& interpolation) const;
    bool setChannelInterpolation(unsigned channel, awCacheInterpolation interpolation);
    bool channelSamplingType(unsigned channel, awCacheSamplingType& type) const;
    bool isChannelSamplingRegular(unsigned channel) const;
    bool setChannelSamplingType(unsigned channel, awCacheSamplingType type);
    bool channelSamplingRate(unsigned channel, int& rate) const;
    bool setChannelSamplingRate(unsigned channel, int rate);
    bool getChannelStartTime(unsigned channel, int& time) const;
    bool setChannelStartTime(unsigned channel, int time);
    bool getChannelEndTime(unsigned channel, int& time) const;
    bool setChannelEndTime(unsigned channel, int time);
    // Over all channels.
    bool getStartEndTime(int& start, int& end) const;
    bool setStartEndTime(int& start, int& end);

    // -- Files --

    static IString constructDescriptionFileFullPath(const IString& location, const IString& baseFileName);
    IString constructDataFilePathForOneFile() const;
    // Empty when the cache has no frames.
    IString constructDataFilePathForOneFilePerFrame(int time) const;
    // With the description, which is file 0.
    unsigned getDataFileCount();
    bool getDataFilePath(unsigned index, IString& path);
    // Learn from the data files when irregular channels have samples. Each channel is looked for once.
    bool searchFileForData(unsigned channel);
    bool searchDirectoryForDataTimes(std::vector<int>& times);
    bool scanForData(unsigned channel);
    bool scanForAllData();

    // -- Reading. `count` is the elements that the buffer holds; `length` gets those that the sample has --

    // The stored array, or one between its neighbours.
    bool getArrayDataAtTime(unsigned channel, int time, unsigned count, void*& data, unsigned& length);
    bool getStoredArrayDataAtTime(unsigned channel, int time, unsigned count, void*& data, unsigned& length);
    bool getInterpolatedArrayDataAtTime(unsigned channel, int time, unsigned count, void*& data,
                                        unsigned& length);
    bool getLinearInterpolatedDataAtTime(unsigned channel, int time, int previous, int next, unsigned count,
                                         void*& data, unsigned& length);
    bool getSplineInterpolatedDataAtTime(unsigned channel, int time, int previous, int next, unsigned count,
                                         void*& data, unsigned& length);
    static double catmullRom(const double& p0, const double& p1, const double& p2, const double& p3,
                             const double& s);
    static float catmullRom(const float& p0, const float& p1, const float& p2, const float& p3,
                            const float& s);
    bool readArrayDataFromFile(unsigned channel, int time, unsigned count, void*& data,
                               unsigned& length) const;
    bool readChannelDataFromFile(unsigned channel, void*& data, unsigned count, awCacheFileIO* io) const;
    bool hasDataAtTime(unsigned channel, int time) const;
    bool findChannelDataFromFile(unsigned channel, int time) const;
    // The length at the time, or at the last sample before it, or at the first.
    bool getArrayLengthAtTime(unsigned channel, int time, unsigned& length);
    bool readArrayLengthAtTime(unsigned channel, int time, unsigned& length) {
        return getArrayLengthAtTime(channel, time, length);
    }
    bool readArrayLengthAtTimeFromFile(unsigned channel, int time, unsigned& length) const;
    unsigned getDataCount(unsigned channel);
    bool getDataTime(unsigned channel, unsigned index, int& time);
    bool getNextTimeWithData(unsigned channel, int time, int& next);
    // Of any channel.
    bool getNextTimeWithData(int time, int& next);
    bool getPreviousTimeWithData(int time, int& previous);
    bool getPrevTimeWithData(int time, int& previous) { return getPreviousTimeWithData(time, previous); }
    bool getDataAtTime(unsigned channel, int time, double& value) const;

    // -- Writing: begin a time, add the arrays of its channels, end it --

    // Removes the files that a scan would take for frames of this cache.
    void removeFrames() const;
    // Ends a time that is still open. False when it finds no file. Channels that aren't written again keep
    // their arrays of the time.
    bool beginWriteAtTime(int time);
    // False for another time than the one that is open, and for an array that the channel has already.
    bool addArrayData(unsigned channel, int time, void* data, unsigned length);
    bool writeArrayDataToFile(unsigned channel, int time, void* data, unsigned length);
    // False when anything of it didn't reach its file.
    bool endWriteAtTime();
    // Writes the description. False when that fails, and when anything else of the cache is lost.
    bool endFileWrite();
    // Goes on with a cache of a file for each time. The IO stays the caller's when it fails.
    bool reOpenForWrite(awCacheFileIO* io);
    bool addData(unsigned channel, int time, double value);
    // Between channels of one type; into the time that the target has open.
    static bool copyChannelData(awCacheFileAccessor& source, unsigned sourceChannel,
                                awCacheFileAccessor& target, unsigned targetChannel, int time,
                                bool usePreviousTime);
    static bool copyChannelData(awCacheFileAccessor& source, const IString& sourceChannel,
                                awCacheFileAccessor& target, const IString& targetChannel, int time,
                                bool usePreviousTime);

    // -- Samples that are read ahead. No thread does it: a caller may --

    // Below 3 it stays as it is.
    void setMemoryPreLoadQueueSize(unsigned size);
    unsigned reduceMemoryPreLoadQueueSize();
    void setLastRequestedTime(int time) { mLastRequestedTime = time; }
    bool getLastRequestedTime(int& time) const;
    // The time, those after it, and the one before it.
    void getDataTimesToBeCached(int time, std::vector<int>& times);
    bool readAllDataAtTimeAndStoreInMemory(int time, const std::vector<int>& keep, awCacheFileIO* io);
    bool preLoadWorkAvailable(int& time);
    bool threadLoadNextDataItem(int time);
    void setThreadFileAccessor(awCacheFileIO* io) { mThreadFile.reset(io); }
    void removeThreadFileAccessor() { mThreadFile.reset(); }
    bool startMultiThreadRead(bool) { return false; }
    bool stopMultiThreadRead() { return false; }
    bool isInMultiThreadReadMode() const { return false; }
    void sleep() {}
    void signalWorkerThreadEvent() {}
    static void workerThreadFunc(void*) {}

    void setStorageLocation(const IString& location) { storageLocation = location; }
    void setBaseFileName(const IString& name) { baseFileName = name; }

    IString storageLocation, baseFileName;
    awCacheFileDistribution distribution = kUnknownDistribution;
    IString format = L"mcc";
    int ticksPerFrame = 250;
    // Reads then come from samples in memory and hand out their own arrays.
    bool keepDataInMemory = false;
    bool reportBufferFill = false;

private:
    using Body = std::function<bool(awCacheFileIO&)>;
    struct Array {
        unsigned mLength = 0;
        std::vector<char> mData;
    };

    awCacheFileAccessor();

    awCacheChannel* Find(unsigned channel) const;
    bool IsInRange(unsigned channel, int time) const;
    bool Append(const IString& name, const IString& interpretation, awCacheDataType type, unsigned& index);
    void LimitGrids(std::size_t first);
    // Runs the body behind the channel's name at a time.
    bool AtChannel(unsigned channel, int time, const Body& body) const;
    // The IO that questions go to: a file that is being written is read through another.
    bool WithReader(const Body& body) const;
    bool ScanFile(awCacheFileIO& io);
    bool ScanFolder(awCacheFileIO& io);
    bool Scan();
    // The times that names of files in the folder stand for.
    bool FindFrames(int lowest, int highest, std::vector<int>& times) const;
    void AddFoundTimes(std::unordered_map<std::string, std::vector<int>>& found);
    bool NeedsScan(const awCacheChannel& channel) const;
    void TimesChanged();
    const std::vector<int>& FileTimes();
    std::map<unsigned, Array> ReadFrame(int time) const;
    template <class Blend>
    bool BlendSamples(unsigned channel, int time, int previous, int next, unsigned count, void*& data,
                      unsigned& length, Blend blend);

    int mReferences = 0;
    std::vector<std::unique_ptr<awCacheChannel>> mChannels;
    std::unordered_map<std::string, unsigned> mIndexes;
    std::vector<IString> mDescriptionInfo;
    std::unique_ptr<awCacheFileIO> mFile;
    // Reads the one file back while it is being written, until more is written.
    mutable std::unique_ptr<awCacheFileIffIO> mReadBack;
    mutable bool mHasGrown = false;  // since then
    std::unique_ptr<awCacheFileIO> mThreadFile;
    std::optional<int> mOpenTime;  // that is being written
    // What the frame's file had before, by channel. It goes back unless the channel is written again.
    std::map<unsigned, Array> mOlderArrays;
    bool mHasLostFrames = false;  // among the files before the last one
    bool mScanned = false;
    // The times that have files; made when somebody lists them.
    std::optional<std::vector<int>> mFileTimes;
    unsigned mPreLoadQueueSize = 3;
    std::optional<int> mLastRequestedTime;
};

}  // namespace fbxsdk
