// One channel of a vertex cache: an array that changes with time, and the times at which it is stored. Times
// are cache ticks, 6,000 a second.
//
// A regular channel has them on a grid from start to end; the first time beside that grid makes it irregular,
// with a list. Samples can also be held in memory, sorted by time. One thread at a time.
#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

#include "components/aw/awCache/awCacheData.h"
#include "components/aw/strings/awIString.h"

namespace fbxsdk {

class awCacheChannel {
public:
    using IString = awString::IString;
    using awCacheDataType = awCacheData::awCacheDataType;
    enum awCacheSamplingType { kRegular, kIrregular };
    // What a channel gives between two samples.
    enum awCacheInterpolation { kInterpNone, kInterpPrevious, kInterpNext, kInterpLinear, kInterpCatmullRom };

    awCacheChannel() : awCacheChannel(IString(), IString(), awCacheData::kUnknownData) {}
    awCacheChannel(const IString& name, const IString& interpretation, awCacheDataType type);
    virtual ~awCacheChannel() = default;

    const IString& name() const { return mName; }
    const IString& interpretation() const { return mInterpretation; }
    bool hasName(const IString& name) const { return mName.compare(name) == 0; }
    bool hasInterpretation(const IString& text) const { return mInterpretation.compare(text) == 0; }
    awCacheDataType dataType() const { return mDataType; }

    // -- Sample times --

    awCacheSamplingType samplingType() const { return mSamplingType; }
    // A regular channel has no list.
    void setSamplingType(awCacheSamplingType type);
    bool isRegular() const { return mSamplingType == kRegular; }
    bool isEmpty() const;
    void addDataTime(int time);
    unsigned getDataCount() const {
        return static_cast<unsigned>(std::min<std::uint64_t>(CountTimes(), UINT32_MAX));
    }
    // The same; a description can claim more than 32 bits hold.
    std::uint64_t CountTimes() const;
    bool getDataTime(unsigned index, int& time) const;
    bool hasTime(int time) const;
    // The last sample before a time, and the next one after it. When a regular channel doesn't end on its
    // grid, the next one can lie behind the end.
    bool getPreviousTime(int time, int& previous) const;
    bool getNextTime(int time, int& next) const;
    // Records the grid of an irregular channel, then the time.
    void populateTimeList(int time);
    // Between irregular channels.
    bool copyCacheTimes(const awCacheChannel* source);
    bool copyCacheTimes(std::vector<int>& out) const;

    // -- Samples in memory. With a copy the channel keeps the array, without one it stays the caller's --

    bool addArrayData(void* data, unsigned length, bool copy, int time, bool addTime);
    void addData(double value, int time);
    // Takes the place of a sample at the same time.
    void addData(std::unique_ptr<awCacheData> sample);
    bool arrayDataForTime(void*& data, unsigned& length, int time);
    // False when the sample has another length.
    bool copyArrayDataForTime(void* target, unsigned length, int time);
    bool numericDataForTime(int time, double& value);
    bool hasDataInMemoryAtTime(int time, unsigned long& index, bool = false) const;
    unsigned getDataInMemoryCount() const { return static_cast<unsigned>(mMemoryCache.size()); }
    // Drops the earliest sample whose time isn't to be kept.
    void makeRoomInMemoryCache(const std::vector<int>& keep);
    void clearMemoryCache() { mMemoryCache.clear(); }

    awCacheInterpolation interpolation;
    int samplingRate = 0;  // ticks between samples; below 1 there is no grid
    int startTime = 0;
    int endTime = -1;

private:
    using Times = std::vector<int>;

    int Rate() const { return samplingRate > 0 ? samplingRate : 0; }
    void AddIrregularTime(int time);
    void AddGrid(int end);
    void BecomeIrregular(int time);
    awCacheData* FindSample(int time) const;

    IString mName, mInterpretation;
    awCacheDataType mDataType;
    awCacheSamplingType mSamplingType = kRegular;
    std::vector<std::unique_ptr<awCacheData>> mMemoryCache;
    Times mCacheTimes;
};

}  // namespace fbxsdk
