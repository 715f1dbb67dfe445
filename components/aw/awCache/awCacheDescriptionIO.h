// The XML file that describes a cache: how its data files are distributed, their format, and its channels.
// Serves one read or one write, on one thread.
#pragma once

#include <vector>

#include "components/aw/awCache/awCacheChannel.h"
#include "components/aw/strings/awIString.h"

struct _xmlNode;

namespace fbxsdk {

// Where a cache keeps its samples: all in one file, or those of each time in a file of their own.
enum awCacheFileDistribution { kUnknownDistribution, kOneFile, kOneFilePerFrame };

struct awCachePerChannelInfo {
    awString::IString name;
    awCacheData::awCacheDataType dataType;
    awString::IString interpretation;
    awCacheChannel::awCacheSamplingType samplingType;
    int samplingRate;
    int startTime;
    int endTime;
};

class awCacheDescriptionIO {
public:
    using IString = awString::IString;
    using awCacheDataType = awCacheData::awCacheDataType;
    using awCacheSamplingType = awCacheChannel::awCacheSamplingType;

    explicit awCacheDescriptionIO(const IString& fileName) : mFileName(fileName) {}
    virtual ~awCacheDescriptionIO() = default;

    // False when the file is missing or isn't what it should be; what was read until then stays in the
    // object.
    bool readFile();
    // A failure leaves a file that was there before as it was.
    bool writeFile();

    void addChannel(const IString& name, awCacheDataType type, const IString& interpretation,
                    awCacheSamplingType samplingType, int samplingRate, int startTime, int endTime);
    unsigned numChannels() const { return static_cast<unsigned>(mChannels.size()); }
    // False, and nothing changes, for an index past the end; the last four then answer kIrregular and -1.
    bool channelName(unsigned index, IString& name) const;
    bool channelType(unsigned index, awCacheDataType& type) const;
    bool channelInterpretation(unsigned index, IString& text) const;
    awCacheSamplingType samplingType(unsigned index) const;
    int samplingRate(unsigned index) const;
    int channelStartTime(unsigned index) const;
    int channelEndTime(unsigned index) const;

    void addHeaderInfo(const IString& text) { mHeaderInfo.push_back(text); }
    unsigned headerInfoCount() const { return static_cast<unsigned>(mHeaderInfo.size()); }
    void headerInfo(unsigned index, IString& text) const;

    awCacheFileDistribution cacheType() const { return mCacheType; }
    void setCacheType(awCacheFileDistribution type) { mCacheType = type; }
    IString fileVersion() const { return mCacheFileVersion; }
    void setCacheFileVersion(const IString& version) { mCacheFileVersion = version; }
    IString cacheFormat() const { return mCacheFormat; }
    void setCacheFormat(const IString& format) { mCacheFormat = format; }
    void setStartEnd(int start, int end);

    static awCacheDataType stringToChannelType(const IString& text);
    static IString channelTypeToString(awCacheDataType type);

    int startTime = 0, endTime = 0;
    // Only then the file tells start and end.
    bool hasTimeRange = false;
    // 0 while nothing said it.
    int timePerFrame = 0;

private:
    bool ReadElement(const _xmlNode* element);
    bool ParseChannels(const _xmlNode* channels);
    bool WriteChannels(_xmlNode* root) const;
    const awCachePerChannelInfo* Find(unsigned index) const;

    IString mFileName;
    std::vector<awCachePerChannelInfo> mChannels;
    IString mCacheFileVersion;
    std::vector<IString> mHeaderInfo;
    awCacheFileDistribution mCacheType = kOneFilePerFrame;
    IString mCacheFormat = L"mcc";
};

}  // namespace fbxsdk
