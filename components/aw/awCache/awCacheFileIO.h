// What a cache's data files are read and written through. A data file holds groups, one for each sample time,
// and in them the channels' arrays. One thread at a time.
#pragma once

#include <cstdint>

#include "components/aw/awCache/awCacheData.h"
#include "components/aw/strings/awIString.h"

namespace fbxsdk {

class awCacheFileAccessor;

class awCacheFileIO {
public:
    using IString = awString::IString;
    enum awCacheFileAccess { kReadAccess, kWriteAccess, kAppendAccess };

    explicit awCacheFileIO(awCacheFileAccess access) : access(access) {}
    awCacheFileIO(const awCacheFileIO&) = delete;
    awCacheFileIO& operator=(const awCacheFileIO&) = delete;

    virtual ~awCacheFileIO() = default;
    // For reading, the file has to begin with a header.
    virtual bool open(const IString& fileName) = 0;
    virtual void close() = 0;
    virtual bool isValid() = 0;
    virtual bool readHeader() = 0;
    virtual bool writeHeader(IString version, int startTime, int endTime) = 0;
    virtual void beginWriteChunk() = 0;
    virtual void endWriteChunk() = 0;
    virtual bool beginReadChunk() = 0;
    virtual void endReadChunk() = 0;
    virtual bool writeTime(int time) = 0;
    virtual bool readTime(int& time) = 0;
    // Enters the first group of a time.
    virtual bool findTime(int time, int& foundTime) = 0;
    virtual bool readNextTime(int& time) = 0;
    // The elements of the array that follows; 0 when it hasn't as many bytes as that takes.
    virtual unsigned readArraySize() = 0;
    virtual bool writeDoubleArray(const double* data, unsigned count) = 0;
    virtual bool readDoubleArray(double* data, unsigned count) = 0;
    virtual bool writeFloatArray(const float* data, unsigned count) = 0;
    virtual bool readInt32Array(int* data, unsigned count) = 0;
    virtual bool writeInt32Array(const int* data, unsigned count) = 0;
    virtual bool readFloatArray(float* data, unsigned count) = 0;
    virtual bool writeDoubleVectorArray(const double* data, unsigned count) = 0;
    virtual bool readDoubleVectorArray(double* data, unsigned count) = 0;
    virtual bool writeFloatVectorArray(const float* data, unsigned count) = 0;
    virtual bool readFloatVectorArray(float* data, unsigned count) = 0;
    virtual bool writeChannelName(const IString& name) = 0;
    // Moves behind the channel's name in the open group.
    virtual bool findChannelName(const IString& name) = 0;
    virtual bool readChannelName(IString& name) = 0;
    // Back to the first group. A file that is being written can't be read.
    virtual bool rewind() = 0;
    virtual IString extension() = 0;
    virtual bool handlesDescription() { return false; }
    virtual bool readDescription(awCacheFileAccessor*) { return false; }
    virtual bool writeDescription(awCacheFileAccessor*) { return false; }

    // An array of any type.
    virtual bool writeArray(const awCacheDataKind& kind, const void* data, unsigned count) = 0;
    virtual bool readArray(const awCacheDataKind& kind, void* data, unsigned count) = 0;
    // Moves behind the channel's name, wherever in the open group it stands.
    virtual bool findChannel(const IString& name) = 0;
    // Enters the first group of a time that holds the channel, and moves behind its name.
    virtual bool findChannelAtTime(int time, const IString& name) = 0;
    // Hands what was written to the system.
    virtual bool flush() = 0;

    int startTime = 0;
    int endTime = 0;
    IString version;
    const awCacheFileAccess access;
    // Something that was written is lost.
    bool failed = false;
};

}  // namespace fbxsdk
