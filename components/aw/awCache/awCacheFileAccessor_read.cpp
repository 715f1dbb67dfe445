// Scanning the data files and reading samples.
#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <string>

#include "components/aw/awCache/awCacheFileAccessor.h"
#include "components/aw/awCache/awCacheFileIffIO.h"
#include "components/aw/os/awOSFile.h"
#include "fbxsdk/base/fbxnumbers.h"

namespace fbxsdk {

using awString::IString;

namespace {

using Block = std::unique_ptr<void, decltype(&std::free)>;

// The smallest or largest of the times that the channels answer.
template <class Ask, class Better>
bool BestTime(const std::vector<std::unique_ptr<awCacheChannel>>& channels, int& best, Ask ask,
              Better better) {
    // `best` is written only when a channel answers, so the caller's value stays when none does.
    // The comparison runs only once a first time is there, since `best` means nothing before that.
    bool found = false;
    for (const auto& channel : channels) {
        int time;
        if (!ask(*channel, time) || (found && !better(time, best))) continue;
        best = time;
        found = true;
    }
    return found;
}

}  // namespace

// -- Which IO --

bool awCacheFileAccessor::WithReader(const Body& body) const {
    // The body may move the IO about, so an IO that is writing isn't handed out. Without any IO
    // the answer is false.
    if (!mFile) return false;
    if (mFile->access == awCacheFileIO::kReadAccess) return body(*mFile);
    // What is still buffered has to reach the file first, because the reader below opens the same
    // data through a handle of its own.
    if (mFile->isValid()) mFile->flush();
    // This reader has no file yet. The body opens the file of each time that it wants, so nothing
    // is worth keeping between calls.
    if (distribution != kOneFile) {
        awCacheFileIffIO reader(awCacheFileIO::kReadAccess, format);
        return body(reader);
    }
    // Opening the one file again for each question would be slow, so the reader stays until more
    // is written. When the open fails, the older reader and the flag stay too, and the next call
    // tries again.
    if (!mReadBack || mHasGrown) {
        auto reader = std::make_unique<awCacheFileIffIO>(awCacheFileIO::kReadAccess, format);
        if (!reader->open(constructDataFilePathForOneFile())) return false;
        // The older reader has to hand over its index before it is replaced in the next step.
        if (mReadBack) reader->takeIndex(*mReadBack);
        mReadBack = std::move(reader);
        mHasGrown = false;
    }
    return body(*mReadBack);
}

// Brings the IO to the channel's data, runs the body there, and puts the IO back whether or not
// that worked. The body must read all it needs before it returns. Its own answer becomes the
// result, so false can mean a missing sample or a body that refused.
bool awCacheFileAccessor::AtChannel(unsigned channel, int time, const Body& body) const {
    const awCacheChannel* found = Find(channel);
    if (!found || (distribution != kOneFile && distribution != kOneFilePerFrame)) return false;
    return WithReader([&](awCacheFileIO& io) {
        if (distribution == kOneFile) {
            const bool done = io.isValid() && io.findChannelAtTime(time, found->name()) && body(io);
            io.endReadChunk();
            return done;
        }
        // Each time has its own file, so the name alone finds the channel in the chunk. The file
        // is closed on each path, as the next question may be about another time.
        const IString path = constructDataFilePathForOneFilePerFrame(time);
        const bool done = io.open(path) && io.beginReadChunk() && io.findChannel(found->name()) && body(io);
        io.close();
        return done;
    });
}

// -- Scans --

bool awCacheFileAccessor::NeedsScan(const awCacheChannel& channel) const {
    // A regular channel works out its times from its start, end and rate. An irregular one that
    // has times already needs no second look.
    return !channel.isRegular() && channel.isEmpty();
}

void awCacheFileAccessor::AddFoundTimes(std::unordered_map<std::string, std::vector<int>>& found) {
    for (const auto& channel : mChannels) {
        const auto times = found.find(channel->name().asUTF8());
        // Channels that have times are passed over, so a repeated scan adds nothing twice. Names
        // in the data that no channel bears are ignored.
        if (!NeedsScan(*channel) || times == found.end()) continue;
        // In their order each of them goes to the end.
        std::sort(times->second.begin(), times->second.end());
        for (const int time : times->second)
            channel->addDataTime(time);
    }
    TimesChanged();
}

bool awCacheFileAccessor::ScanFile(awCacheFileIO& io) {
    // A scan has to see the chunks from the first one on, wherever earlier reads left the IO.
    if (!io.isValid() || !io.rewind()) return false;
    std::unordered_map<std::string, std::vector<int>> found;
    while (io.beginReadChunk()) {
        int time;
        IString name;
        // A chunk without a time gives no names, but it is still ended below, so the loop goes on
        // with the chunk after it.
        const bool timed = io.readNextTime(time);
        while (timed && io.readChannelName(name))
            found[name.asUTF8()].push_back(time);
        io.endReadChunk();
    }
    AddFoundTimes(found);
    return true;
}

bool awCacheFileAccessor::ScanFolder(awCacheFileIO& io) {
    std::vector<int> times;
    // The folder only offers candidates. Which channels have a sample at a time is known once the
    // file of that time is opened.
    if (!searchDirectoryForDataTimes(times)) return false;
    std::sort(times.begin(), times.end());
    // Two names can stand for one time: at 250 ticks a frame, "Frame2" and "Frame1Tick250" are
    // both 500. Without this step the file of that time would be read twice and its channels would
    // get the time twice.
    times.erase(std::unique(times.begin(), times.end()), times.end());
    std::unordered_map<std::string, std::vector<int>> found;
    for (const int time : times) {
        IString name;
        // The path is made from the time again, not taken from the folder's entry. A time whose
        // file doesn't open is left out, and the scan goes on.
        if (!io.open(constructDataFilePathForOneFilePerFrame(time))) continue;
        if (io.beginReadChunk())
            while (io.readChannelName(name))
                found[name.asUTF8()].push_back(time);
        io.close();
    }
    AddFoundTimes(found);
    return true;
}

// One pass over the data answers for all channels.
bool awCacheFileAccessor::Scan() {
    // Where there is nothing to scan the answer is true as well, so false means that a needed scan
    // failed.
    if (mScanned || (distribution != kOneFile && distribution != kOneFilePerFrame)) return true;
    // The flag is set by success alone. After a failure the next question scans again.
    mScanned = WithReader(
        [this](awCacheFileIO& io) { return distribution == kOneFile ? ScanFile(io) : ScanFolder(io); });
    return mScanned;
}

// Scans even if a scan was done before, and leaves `mScanned` as it is. The pass serves all
// channels that lack times, not just this one.
bool awCacheFileAccessor::searchFileForData(unsigned channel) {
    return Find(channel) && distribution == kOneFile &&
           WithReader([this](awCacheFileIO& io) { return ScanFile(io); });
}

bool awCacheFileAccessor::searchDirectoryForDataTimes(std::vector<int>& times) {
    // Only frames between the first start and the last end of the channels count. Files of the
    // same name beyond that range are left out.
    int lowest = 0, highest = 0;
    getStartEndTime(lowest, highest);
    return FindFrames(lowest, highest, times);
}

// Judges files by their names and opens none. With 250 ticks a frame, the base name followed by
// "Frame12Tick100" gives 12 * 250 + 100 = 3100. The list is cleared first, also when the folder
// can't be read.
bool awCacheFileAccessor::FindFrames(int lowest, int highest, std::vector<int>& times) const {
    times.clear();
    const std::unique_ptr<awOS::File> folder(awOS::FileFactory::getFileFactory().getFile(
        storageLocation.length() > 0 ? storageLocation : IString(L".")));
    awOS::IStrings entries;
    if (!folder || folder->readDir(entries, false).code != 0) return false;
    const std::string prefix = std::string(baseFileName.asUTF8()) + "Frame";
    for (const IString& entry : entries) {
        const std::string trunk = awOS::Filename(entry).baseTrunk().asUTF8();
        if (!trunk.starts_with(prefix)) continue;
        const std::string rest = trunk.substr(prefix.size());
        const std::size_t tick = rest.find("Tick");
        const long long frame = std::atoll(rest.substr(0, tick).c_str());
        // A name without "Tick" lies on the whole frame.
        const long long ticks = tick == std::string::npos ? 0 : std::atoll(rest.substr(tick + 4).c_str());
        // With both numbers inside the int range, the product and sum below fit in 64 bits.
        if (std::abs(frame) > INT_MAX || std::abs(ticks) > INT_MAX) continue;
        // A negative `ticksPerFrame` counts as 0, and the ticks alone make the time.
        const long long time = ticks + frame * std::max(ticksPerFrame, 0);
        // Both bounds are ints, so the cast loses nothing after this test.
        if (time >= lowest && time <= highest) times.push_back(static_cast<int>(time));
    }
    return true;
}

// The position must belong to a channel. The methods here that call this ask `Find` first.
bool awCacheFileAccessor::scanForData(unsigned channel) {
    return !NeedsScan(*mChannels[channel]) || Scan();
}

bool awCacheFileAccessor::scanForAllData() {
    // One channel without times is enough, as a single pass fills all of them.
    const bool needed =
        std::any_of(mChannels.begin(), mChannels.end(), [this](const auto& c) { return NeedsScan(*c); });
    return !needed || Scan();
}

// -- Stored samples --

bool awCacheFileAccessor::getArrayDataAtTime(unsigned channel, int time, unsigned count, void*& data,
                                             unsigned& length) {
    // When a file's sample has 10 elements and `count` is 8, this fails but leaves 10 in `length`.
    // The test below then stops the call, and the caller can come back with a larger buffer.
    if (getStoredArrayDataAtTime(channel, time, count, data, length)) return true;
    // A sample of another length isn't made up from its neighbours.
    const bool isStored = IsInRange(channel, time) && hasDataAtTime(channel, time);
    return !isStored && getInterpolatedArrayDataAtTime(channel, time, count, data, length);
}

bool awCacheFileAccessor::IsInRange(unsigned channel, int time) const {
    const awCacheChannel* found = Find(channel);
    // Both ends belong to the range.
    return found && time >= found->startTime && time <= found->endTime;
}

bool awCacheFileAccessor::getStoredArrayDataAtTime(unsigned channel, int time, unsigned count, void*& data,
                                                   unsigned& length) {
    // A failure before the sample is reached leaves a length of 0, not an old value.
    length = 0;
    if (!IsInRange(channel, time)) return false;
    // Here `data` is pointed at the channel's own array and `count` isn't compared. Callers that
    // need a certain size must check `length`, and must not free what they get.
    if (keepDataInMemory) return Find(channel)->arrayDataForTime(data, length, time);
    return readArrayDataFromFile(channel, time, count, data, length);
}

bool awCacheFileAccessor::readArrayDataFromFile(unsigned channel, int time, unsigned count, void*& data,
                                                unsigned& length) const {
    return AtChannel(channel, time, [&](awCacheFileIO& io) {
        // The size comes before the array in the reading order. It is handed out even when it
        // differs from `count`, and the array is then not read, which keeps the buffer from being
        // overrun.
        length = io.readArraySize();
        return length == count && readChannelDataFromFile(channel, data, count, &io);
    });
}

bool awCacheFileAccessor::readChannelDataFromFile(unsigned channel, void*& data, unsigned count,
                                                  awCacheFileIO* io) const {
    // The IO must already stand at the channel's array, with its size read. The type is the one
    // the channel was described with.
    return Find(channel) && io->readArray(CacheDataKind(Find(channel)->dataType()), data, count);
}

bool awCacheFileAccessor::hasDataAtTime(unsigned channel, int time) const {
    unsigned long index;
    if (keepDataInMemory) return Find(channel) && Find(channel)->hasDataInMemoryAtTime(time, index);
    return findChannelDataFromFile(channel, time);
}

bool awCacheFileAccessor::findChannelDataFromFile(unsigned channel, int time) const {
    // Finding the channel is the whole question, so the body reads nothing.
    return AtChannel(channel, time, [](awCacheFileIO&) { return true; });
}

bool awCacheFileAccessor::getArrayLengthAtTime(unsigned channel, int time, unsigned& length) {
    awCacheChannel* found = Find(channel);
    if (!found) return false;
    void* data;
    if (keepDataInMemory) return found->arrayDataForTime(data, length, time);
    scanForData(channel);
    // `getPreviousTime` replaces `time` with the sample before it. With samples at 250 and 500, a
    // question about 600 is answered at 500, and one about 100 at the start, 250.
    if (!found->hasTime(time) && !found->getPreviousTime(time, time)) time = found->startTime;
    return readArrayLengthAtTimeFromFile(channel, time, length);
}

bool awCacheFileAccessor::readArrayLengthAtTimeFromFile(unsigned channel, int time, unsigned& length) const {
    return AtChannel(channel, time, [&length](awCacheFileIO& io) {
        length = io.readArraySize();
        return true;
    });
}

// -- Between samples --

bool awCacheFileAccessor::getInterpolatedArrayDataAtTime(unsigned channel, int time, unsigned count,
                                                         void*& data, unsigned& length) {
    const awCacheChannel* found = Find(channel);
    if (!found || found->interpolation == awCacheChannel::kInterpNone) return false;
    // The scan has to come before the times are used, since an irregular channel may not know its
    // neighbours until then.
    if (!scanForData(channel) || found->isEmpty()) return false;
    // Outside the samples nothing is extrapolated: the first or last one holds, for each kind of
    // interpolation but none. What follows deals only with times strictly between start and end.
    if (time <= found->startTime)
        return getStoredArrayDataAtTime(channel, found->startTime, count, data, length);
    if (time >= found->endTime) return getStoredArrayDataAtTime(channel, found->endTime, count, data, length);
    int previous = 0, next = 0;
    // The neighbours lie strictly before and after the time, so `next - previous` can't be 0 when
    // both exist.
    const bool hasPrevious = found->getPreviousTime(time, previous), hasNext = found->getNextTime(time, next);
    switch (found->interpolation) {
        case awCacheChannel::kInterpPrevious:
            return hasPrevious && getStoredArrayDataAtTime(channel, previous, count, data, length);
        case awCacheChannel::kInterpNext:
            return hasNext && getStoredArrayDataAtTime(channel, next, count, data, length);
        case awCacheChannel::kInterpLinear:
            return hasPrevious && hasNext &&
                   getLinearInterpolatedDataAtTime(channel, time, previous, next, count, data, length);
        case awCacheChannel::kInterpCatmullRom:
            return hasPrevious && hasNext &&
                   getSplineInterpolatedDataAtTime(channel, time, previous, next, count, data, length);
        default:
            return false;
    }
}

// The curve runs through p1 at s = 0 and p2 at s = 1; p0 and p3 only shape its slope. For 0, 10,
// 20, 0 and s = 0.5 it gives 16.875, where a straight line gives 15.
double awCacheFileAccessor::catmullRom(const double& p0, const double& p1, const double& p2, const double& p3,
                                       const double& s) {
    return 0.5 * (2 * p1 + (p2 - p0) * s + (2 * p0 - 5 * p1 + 4 * p2 - p3) * s * s +
                  (3 * p1 - p0 - 3 * p2 + p3) * s * s * s);
}

float awCacheFileAccessor::catmullRom(const float& p0, const float& p1, const float& p2, const float& p3,
                                      const float& s) {
    // The factor is a float so that the whole sum stays in float.
    return 0.5f * (2 * p1 + (p2 - p0) * s + (2 * p0 - 5 * p1 + 4 * p2 - p3) * s * s +
                   (3 * p1 - p0 - 3 * p2 + p3) * s * s * s);
}

// `blend` gets the arrays at both times, the place between them, and how many numbers there are.
template <class Blend>
bool awCacheFileAccessor::BlendSamples(unsigned channel, int time, int previous, int next, unsigned count,
                                       void*& data, unsigned& length, Blend blend) {
    // The result goes into the caller's buffer, also when samples are in memory. A null buffer
    // passes only if there is nothing to write.
    if (count > 0 && !data) return false;
    // These owners keep the first pointers. When an entry of `arrays` is replaced by a channel's
    // array, the blocks are still freed and the channel's memory isn't.
    const Block own[] = {{allocateDataForChannel(channel, count), std::free},
                         {allocateDataForChannel(channel, count), std::free}};
    // Samples in memory put their own arrays in the place of these.
    void* arrays[] = {own[0].get(), own[1].get()};
    if (!arrays[0] || !arrays[1]) return false;
    // The lengths are compared here too, because samples in memory come back whatever their size.
    // Blending arrays of different lengths would read past the shorter one.
    if (getStoredArrayDataAtTime(channel, previous, count, arrays[0], length) && length == count &&
        getStoredArrayDataAtTime(channel, next, count, arrays[1], length) && length == count) {
        // The differences are taken in 64 bits, as two ints far apart could overflow. A time of
        // 300 between 250 and 500 gives 50 / 250 = 0.2.
        const double place =
            (std::int64_t{time} - previous) / static_cast<double>(std::int64_t{next} - previous);
        // An element can consist of several numbers, and the blend treats each of them alone.
        blend(arrays, place, std::size_t{count} * CacheDataKind(Find(channel)->dataType()).mNumbers);
        return true;
    }
    // The grid promised a sample that isn't there. What the data files hold decides from now on.
    if (!Find(channel)->isRegular()) return false;
    // The change stays with the channel: later questions go by the times found in the data, not by
    // the rate.
    Find(channel)->setSamplingType(awCacheChannel::kIrregular);
    // Otherwise an earlier scan would make `Scan` answer at once, without looking for this
    // channel's times.
    mScanned = false;
    // The neighbours are looked up anew, now among other times. As the channel is irregular by
    // now, a second failure ends at the test above, and the call doesn't repeat itself endlessly.
    return getInterpolatedArrayDataAtTime(channel, time, count, data, length);
}

namespace {

// Turns the type known at run time into a C++ type. The body gets a zero whose value is unused,
// and takes the number type from it with `decltype`.
template <class Body>
void ForNumberType(awCacheData::awCacheDataType type, Body body) {
    if (type == awCacheData::kInt32Array)
        body(std::int32_t{});
    else if (CacheDataKind(type).mNumberSize == 8)
        body(double{});
    else
        body(float{});
}

}  // namespace

bool awCacheFileAccessor::getLinearInterpolatedDataAtTime(unsigned channel, int time, int previous, int next,
                                                          unsigned count, void*& data, unsigned& length) {
    return BlendSamples(channel, time, previous, next, count, data, length,
                        [&](void** arrays, double place, std::size_t size) {
                            ForNumberType(Find(channel)->dataType(), [&](auto number) {
                                using Number = decltype(number);
                                // The casts must fit what the channel stores, which is why they
                                // depend on its data type.
                                const Number *a = static_cast<Number*>(arrays[0]),
                                             *b = static_cast<Number*>(arrays[1]);
                                Number* result = static_cast<Number*>(data);
                                // The sum is made in double for all number types. Samples of 10
                                // and 20 at place 0.2 give 20 * 0.2 + 10 * 0.8 = 12.
                                for (std::size_t i = 0; i < size; ++i)
                                    result[i] = static_cast<Number>(b[i] * place + a[i] * (1 - place));
                            });
                        });
}

bool awCacheFileAccessor::getSplineInterpolatedDataAtTime(unsigned channel, int time, int previous, int next,
                                                          unsigned count, void*& data, unsigned& length) {
    return BlendSamples(
        channel, time, previous, next, count, data, length,
        [&](void** arrays, double place, std::size_t size) {
            // Without a neighbour the nearer sample counts twice.
            const Block own[] = {{allocateDataForChannel(channel, count), std::free},
                                 {allocateDataForChannel(channel, count), std::free}};
            // Yields p0 or p3 of the curve. A neighbour that can't be read, or has another length,
            // is treated like one that doesn't exist, so the blend itself doesn't fail for it.
            const auto outer = [&](int which, bool exists, int at) {
                void* array = own[which].get();
                // The length goes into a local, so that a neighbour of another size doesn't change
                // the `length` the caller gets.
                unsigned found;
                const bool read = exists && array &&
                                  getStoredArrayDataAtTime(channel, at, count, array, found) &&
                                  found == count;
                return read ? array : arrays[which];
            };
            // These are the second samples on each side, one beyond the two that enclose the time.
            int before = 0, behind = 0;
            const bool hasBefore = Find(channel)->getPreviousTime(previous, before);
            const bool hasBehind = Find(channel)->getNextTime(next, behind);
            const void *first = outer(0, hasBefore, before), *last = outer(1, hasBehind, behind);
            ForNumberType(Find(channel)->dataType(), [&](auto number) {
                using Number = decltype(number);
                using Real = std::conditional_t<std::is_same_v<Number, double>, double, float>;
                const Number *p0 = static_cast<const Number*>(first), *p1 = static_cast<Number*>(arrays[0]);
                const Number *p2 = static_cast<Number*>(arrays[1]), *p3 = static_cast<const Number*>(last);
                Number* result = static_cast<Number*>(data);
                // Integers are blended in float, doubles in double. The conversion also picks the
                // matching overload of `catmullRom`.
                const auto real = [](Number value) { return static_cast<Real>(value); };
                for (std::size_t i = 0; i < size; ++i) {
                    const Real value = catmullRom(real(p0[i]), real(p1[i]), real(p2[i]), real(p3[i]),
                                                  static_cast<Real>(place));
                    // The curve can leave the range of its samples: 0, 10, 10, 0 give 11.25
                    // halfway, which is stored as 11. For values beyond the int range a plain cast
                    // would be undefined.
                    if constexpr (std::is_same_v<Number, std::int32_t>)
                        result[i] = FbxToNearestInRange<std::int32_t>(value);
                    else
                        result[i] = value;
                }
            });
        });
}

// -- Times --

unsigned awCacheFileAccessor::getDataCount(unsigned channel) {
    if (!Find(channel)) return 0;
    // Without the scan an irregular channel might count 0 though its file has samples. A failed
    // scan isn't reported, and the channel answers with what it knows.
    scanForData(channel);
    return Find(channel)->getDataCount();
}

bool awCacheFileAccessor::getDataTime(unsigned channel, unsigned index, int& time) {
    if (!Find(channel)) return false;
    scanForData(channel);
    return Find(channel)->getDataTime(index, time);
}

bool awCacheFileAccessor::getNextTimeWithData(unsigned channel, int time, int& next) {
    if (!Find(channel)) return false;
    scanForData(channel);
    return Find(channel)->getNextTime(time, next);
}

bool awCacheFileAccessor::getNextTimeWithData(int time, int& next) {
    // All channels must know their times first, or one that doesn't would be missing from the
    // comparison. If one channel has a sample at 500 after the time and another at 300, the answer
    // is 300.
    scanForAllData();
    return BestTime(
        mChannels, next, [time](const awCacheChannel& c, int& t) { return c.getNextTime(time, t); },
        std::less<int>());
}

bool awCacheFileAccessor::getPreviousTimeWithData(int time, int& previous) {
    // The mirror of the search above: of the samples before the time, the latest wins.
    scanForAllData();
    return BestTime(
        mChannels, previous, [time](const awCacheChannel& c, int& t) { return c.getPreviousTime(time, t); },
        std::greater<int>());
}

bool awCacheFileAccessor::getDataAtTime(unsigned channel, int time, double& value) const {
    // Single numbers come from memory alone; the data files aren't asked.
    return keepDataInMemory && Find(channel) && Find(channel)->numericDataForTime(time, value);
}

// -- Reading ahead --

void awCacheFileAccessor::setMemoryPreLoadQueueSize(unsigned size) {
    if (size >= 3) mPreLoadQueueSize = size;
}

unsigned awCacheFileAccessor::reduceMemoryPreLoadQueueSize() {
    // A tenth, but at least one: 25 becomes 23. From 3 it answers 2, which the setter refuses, so
    // the queue stays at 3 and an answer below 3 tells the caller that it can't shrink further.
    const unsigned less = std::max(1u, static_cast<unsigned>(mPreLoadQueueSize * 0.1));
    const unsigned size = mPreLoadQueueSize > less ? mPreLoadQueueSize - less : 0;
    setMemoryPreLoadQueueSize(size);
    return size;
}

bool awCacheFileAccessor::getLastRequestedTime(int& time) const {
    if (mLastRequestedTime) time = *mLastRequestedTime;
    return mLastRequestedTime.has_value();
}

void awCacheFileAccessor::getDataTimesToBeCached(int time, std::vector<int>& times) {
    if (mPreLoadQueueSize < 3) return;
    // Times are appended in the order of their urgency, which `preLoadWorkAvailable` relies on. A
    // size of 5 gives the time, up to three after it and one before it.
    times.push_back(time);
    int next = time;
    // Counting from 2 leaves room for the time itself and the one before it. `next` goes in by
    // value and comes back as the following time, so each round moves on by one.
    for (unsigned i = 2; i < mPreLoadQueueSize && getNextTimeWithData(next, next); ++i)
        times.push_back(next);
    if (int previous; getPreviousTimeWithData(time, previous)) times.push_back(previous);
}

bool awCacheFileAccessor::readAllDataAtTimeAndStoreInMemory(int time, const std::vector<int>& keep,
                                                            awCacheFileIO* io) {
    // Room is made before anything is loaded, and even when there is no IO. Only channels holding
    // more samples than the queue size are touched.
    for (const auto& channel : mChannels)
        if (channel->getDataInMemoryCount() > mPreLoadQueueSize) channel->makeRoomInMemoryCache(keep);
    if (!io) return false;
    const bool frames = distribution == kOneFilePerFrame;
    if (frames && !io->open(constructDataFilePathForOneFilePerFrame(time))) return false;
    int found;
    bool read = io->isValid() &&
                (frames ? io->beginReadChunk() : distribution == kOneFile && io->findTime(time, found));
    for (IString name; read && io->readChannelName(name);) {
        // The size is read before the name is judged, so a channel that isn't in the description
        // is passed over at the same place in the chunk as others.
        const unsigned count = io->readArraySize();
        unsigned index;
        if (!hasChannelByName(name, index)) continue;
        // The block lasts for one round and is released also when the read fails.
        const Block block(allocateDataForChannel(index, count), std::free);
        void* data = block.get();
        // One failed array ends the loop and makes the answer false. Samples of channels read
        // before it stay in memory.
        read = data && readChannelDataFromFile(index, data, count, io);
        if (read) mChannels[index]->addArrayData(data, count, true, time, false);
    }
    io->endReadChunk();
    if (frames) io->close();
    return read;
}

bool awCacheFileAccessor::preLoadWorkAvailable(int& time) {
    if (!mLastRequestedTime) return false;
    std::vector<int> queue;
    getDataTimesToBeCached(*mLastRequestedTime, queue);
    const auto missing = std::find_if(queue.begin(), queue.end(), [this](int t) {
        // A time counts as missing only for channels that have a sample there. A requested time
        // between samples is thus no work itself, but its neighbours in the queue are.
        return std::any_of(mChannels.begin(), mChannels.end(), [t](const auto& channel) {
            unsigned long index;
            return channel->hasTime(t) && !channel->hasDataInMemoryAtTime(t, index);
        });
    });
    if (missing == queue.end()) return false;
    time = *missing;
    if (reportBufferFill) {
        // The times before the missing one are all loaded. If the third of five is missing, that
        // is 2 / 5, or 40%.
        const float fill = static_cast<float>(missing - queue.begin()) / static_cast<float>(queue.size());
        std::printf("cacheBuffer %d%% full\n", static_cast<int>(fill * 100));
    }
    return true;
}

bool awCacheFileAccessor::threadLoadNextDataItem(int time) {
    std::vector<int> keep;
    // The times around the last request are the ones to keep when room is made. Without a request
    // the list is empty.
    if (mLastRequestedTime) getDataTimesToBeCached(*mLastRequestedTime, keep);
    // Reading ahead has its own IO, so it doesn't disturb the place of the main one. While none is
    // set the answer is false.
    return readAllDataAtTimeAndStoreInMemory(time, keep, mThreadFile.get());
}

}  // namespace fbxsdk
