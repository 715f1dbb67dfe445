// Point caches made of description caches, and the other way round.
#include <climits>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

#include "components/aw/awCache/awCacheFileInterface.h"
#include "components/aw/awCache/awPointCache2IO.h"
#include "components/aw/os/awOSFilename.h"

namespace fbxsdk {

namespace {

// Where a sample of a point cache lies; false when no cache tick is there. Its floats say most places only
// nearly: one that misses a tick by no more than that is the tick.
bool TimeOf(const awPointCache2IO& points, int index, int ticksPerFrame, int& time) {
    const double first = double{points.startFrame} * ticksPerFrame;
    const double since = double{points.sampleRate} * index * ticksPerFrame;
    const double ticks = first + since, nearest = std::round(ticks);
    if (!(std::fabs(ticks) < INT_MAX)) return false;
    const double slack = (std::fabs(first) + since) * 0x1p-23;
    time = static_cast<int>(std::fabs(ticks - nearest) <= slack ? nearest : ticks);
    return true;
}

// What a channel gives to a point cache: where its samples begin, how far apart they are, and how many.
struct Run {
    int mStart = 0, mStep = 0;
    std::int64_t mCount = 0;
    unsigned mPoints = 0;
};

bool FindRun(awCacheFileInterface& cache, unsigned channel, int ticksPerFrame, Run& run) {
    int end;
    if (!cache.getChannelStartTime(channel, run.mStart) || !cache.getChannelEndTime(channel, end))
        return false;
    run.mStep = ticksPerFrame;
    if (cache.isChannelSamplingRegular(channel)) {
        cache.channelSamplingRate(channel, run.mStep);
        if (run.mStart == end) run.mStep = ticksPerFrame;  // a single sample has no rate
    } else if (cache.getDataCount(channel) > 0) {
        // The times are known now.
        cache.getChannelStartTime(channel, run.mStart);
        cache.getChannelEndTime(channel, end);
    }
    if (run.mStep < 1 || end < run.mStart) return false;
    run.mCount = (std::int64_t{end} - run.mStart) / run.mStep + 1;
    return run.mCount <= INT_MAX && cache.getArrayLengthAtTime(channel, run.mStart, run.mPoints) &&
           run.mPoints >= 1 && run.mPoints <= INT_MAX;
}

// A sample as floats; doubles are read into a buffer of their own.
class SampleReader {
public:
    SampleReader(unsigned points, awCacheData::awCacheDataType type)
        : mFloats(std::size_t{points} * 3),
          mDoubles(type == awCacheData::kDoubleVectorArray ? mFloats.size() : 0) {}

    const float* Read(awCacheFileInterface& cache, unsigned channel, int time, unsigned points) {
        void* data = mDoubles.empty() ? static_cast<void*>(mFloats.data()) : mDoubles.data();
        unsigned length = points;
        if (!cache.getArrayDataAtTime(channel, time, data, length) || length != points) return nullptr;
        for (std::size_t i = 0; i < mDoubles.size(); ++i)
            mFloats[i] = static_cast<float>(mDoubles[i]);
        return mFloats.data();
    }

private:
    std::vector<float> mFloats;
    std::vector<double> mDoubles;
};

}  // namespace

bool awCacheFileInterface::convertFromPc2(const char* pc2File, const char* storageLocation,
                                          const char* baseFileName, cacheFileFormat fileFormat,
                                          const char* dataFormat, int ticksPerFrame) {
    awPointCache2IO points;
    awCacheFileInterface cache;
    if (ticksPerFrame < 1 || !points.initialize(pc2File, awPointCache2IO::kReadMode)) return false;
    if (!cache.initFileWrite(storageLocation, baseFileName, fileFormat, dataFormat, ticksPerFrame))
        return false;
    const awOS::Filename name(pc2File, '/');
    unsigned channel;
    if (!cache.mAccessor->addChannel(name.baseTrunk(), L"Points", awCacheData::kDoubleVectorArray, channel))
        return false;

    bool done = true;
    std::vector<float> floats;
    std::vector<double> doubles;
    std::optional<int> last;
    for (int i = 0; i < points.numSamples && done; ++i) {
        unsigned count = static_cast<unsigned>(points.numPoints);
        int time;
        // Memory only for what the file has.
        done = points.HasSample(i) && TimeOf(points, i, ticksPerFrame, time);
        if (!done) break;
        // Of samples that are closer together than ticks, the first stands for all.
        if (std::exchange(last, time) == time) continue;
        floats.resize(std::size_t{count} * 3);
        if (!points.readSample(static_cast<unsigned>(i), floats.data(), count)) {
            done = false;
            break;
        }
        doubles.assign(floats.begin(), floats.end());
        cache.beginWriteAtTime(time);
        done = cache.addArrayData(channel, time, doubles.data(), count);
        cache.endWriteAtTime();
    }
    return cache.endFileWrite() && done;
}

bool awCacheFileInterface::convertToPc2(const char* pc2File, const char* storageLocation,
                                        const char* baseFileName, unsigned channel, int ticksPerFrame) {
    // The file is made last: a conversion that can't work leaves an older one alone.
    awCacheFileInterface cache;
    awCacheDataType type;
    Run run;
    if (!cache.initFileRead(baseFileName, storageLocation) || !cache.channelDataType(channel, type))
        return false;
    if (type != awCacheData::kDoubleVectorArray && type != awCacheData::kFloatVectorArray) return false;
    if (!FindRun(cache, channel, ticksPerFrame, run) || cache.getTicksPerFrame() < 1) return false;

    awPointCache2IO points;
    const float perFrame = static_cast<float>(cache.getTicksPerFrame());
    if (!points.initialize(pc2File, awPointCache2IO::kWriteMode) ||
        !points.beginWriteData(static_cast<int>(run.mPoints), static_cast<int>(run.mCount),
                               static_cast<float>(run.mStart) / perFrame,
                               static_cast<float>(run.mStep) / perFrame))
        return false;
    SampleReader reader(run.mPoints, type);
    for (std::int64_t i = 0; i < run.mCount; ++i) {
        const int time = static_cast<int>(run.mStart + i * run.mStep);
        const float* sample = reader.Read(cache, channel, time, run.mPoints);
        if (!sample || !points.writeSample(static_cast<int>(i), sample)) return false;
    }
    return true;
}

}  // namespace fbxsdk
