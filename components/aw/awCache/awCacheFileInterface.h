// The way into caches for everybody else: plain types, texts in UTF-8, times in cache ticks (6,000 a second).
//
// An object serves one cache. What each operation does is said in awCacheFileAccessor.h, which it forwards
// to. Texts that are handed out are released with free; a failure answers false and hands out nothing. One
// thread at a time.
#pragma once

#include <string>

#include "components/aw/awCache/awCacheFileAccessor.h"

namespace fbxsdk {

class awCacheFileInterface {
public:
    using awCacheDataType = awCacheData::awCacheDataType;
    enum cacheFileFormat { kFormatOneFile, kFormatOneFilePerFrame };

    awCacheFileInterface() : mAccessor(awCacheFileAccessor::createAwCacheFileAccessor()) {}
    virtual ~awCacheFileInterface() { mAccessor->unref(); }
    awCacheFileInterface(const awCacheFileInterface&) = delete;
    awCacheFileInterface& operator=(const awCacheFileInterface&) = delete;

    // The location ends in a separator, or is empty. After a failure the object is fit for nothing else.
    bool initFileRead(const char* baseFileName, const char* storageLocation);
    // Begins anew: the data that a cache of this name has is lost. "mcc" and "mcx" are the data formats, with
    // 32-bit and 64-bit sizes.
    bool initFileWrite(const char* storageLocation, const char* baseFileName, cacheFileFormat fileFormat,
                       const char* dataFormat, int ticksPerFrame);
    bool reOpenForWrite();
    bool endFileWrite() { return mAccessor->endFileWrite(); }

    char* storageLocation() const;
    char* baseFileName() const;
    cacheFileFormat format() const;
    int getTicksPerFrame() const { return mAccessor->ticksPerFrame; }
    // Looks for the times of all channels now; the flag changes nothing else.
    bool setOptimizeMultiChannelRead(bool) { return mAccessor->scanForAllData(); }

    // -- Channels --

    unsigned numChannels() const { return mAccessor->numChannels(); }
    bool addChannel(const char* name, const char* interpretation, awCacheDataType type, unsigned& index);
    bool hasChannelByName(const char* name, unsigned& index) const;
    bool channelName(unsigned channel, char** name) const;
    bool channelInterpretation(unsigned channel, char** text) const;
    bool channelDataType(unsigned channel, awCacheDataType& type) const {
        return mAccessor->channelDataType(channel, type);
    }
    bool isChannelSamplingRegular(unsigned channel) const {
        return mAccessor->isChannelSamplingRegular(channel);
    }
    bool channelSamplingRate(unsigned channel, int& rate) const {
        return mAccessor->channelSamplingRate(channel, rate);
    }
    bool getChannelStartTime(unsigned channel, int& time) const {
        return mAccessor->getChannelStartTime(channel, time);
    }
    bool getChannelEndTime(unsigned channel, int& time) const {
        return mAccessor->getChannelEndTime(channel, time);
    }
    unsigned getDataCount(unsigned channel) { return mAccessor->getDataCount(channel); }
    bool getDataTime(unsigned channel, unsigned index, int& time) {
        return mAccessor->getDataTime(channel, index, time);
    }
    bool getNextTimeWithData(unsigned channel, int time, int& next) {
        return mAccessor->getNextTimeWithData(channel, time, next);
    }
    bool getNextTimeWithData(int time, int& next) { return mAccessor->getNextTimeWithData(time, next); }

    // -- Samples. `length` is the elements that the buffer holds, then those that the sample has --

    bool getArrayDataAtTime(unsigned channel, int time, void*& data, unsigned& length);
    bool getArrayLengthAtTime(unsigned channel, int time, unsigned& length) {
        return mAccessor->getArrayLengthAtTime(channel, time, length);
    }
    bool beginWriteAtTime(int time) { return mAccessor->beginWriteAtTime(time); }
    bool addArrayData(unsigned channel, int time, void* data, unsigned length) {
        return mAccessor->addArrayData(channel, time, data, length);
    }
    bool endWriteAtTime() { return mAccessor->endWriteAtTime(); }
    static bool copyChannelData(awCacheFileAccessor& source, unsigned sourceChannel,
                                awCacheFileAccessor& target, unsigned targetChannel, int time) {
        return awCacheFileAccessor::copyChannelData(source, sourceChannel, target, targetChannel, time,
                                                    false);
    }

    // -- Files: 0 is the description --

    unsigned getDataFileCount() const { return mAccessor->getDataFileCount(); }
    bool getDataFilePath(unsigned index, char** path) const;

    // -- Point caches. The files that a failed conversion made stay --

    static bool convertFromPc2(const char* pc2File, const char* storageLocation, const char* baseFileName,
                               cacheFileFormat fileFormat, const char* dataFormat, int ticksPerFrame);
    static bool convertToPc2(const char* pc2File, const char* storageLocation, const char* baseFileName,
                             unsigned channel, int ticksPerFrame);

    bool startMultiThreadRead(bool) { return false; }
    bool stopMultiThreadRead() { return false; }
    bool isInMultiThreadReadMode() const { return false; }
    void setMemoryPreLoadQueueSize(unsigned size) { mAccessor->setMemoryPreLoadQueueSize(size); }

private:
    awCacheFileAccessor* mAccessor;
};

}  // namespace fbxsdk
