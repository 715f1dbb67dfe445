/*
 * Keeps the times of a channel and the samples it holds in memory, as two separate records.
 * Regular times are just startTime, endTime and a rate; irregular ones are a sorted list without
 * duplicates. addDataTime() stretches the regular range while new times fit and turns the channel
 * irregular when one doesn't. Samples are sorted by time and found by exact time, without a look
 * at the recorded times, so a time may be known whose data isn't in memory.
 */
#include "components/aw/awCache/awCacheChannel.h"

#include <algorithm>
#include <climits>
#include <cstring>

namespace fbxsdk {

namespace {

using Samples = std::vector<std::unique_ptr<awCacheData>>;

// Finds the first sample that isn't earlier than the time, which is also where a new one belongs.
// Needs the samples sorted.
auto FindPlace(const Samples& samples, int time) {
    return std::lower_bound(
        samples.begin(), samples.end(), time,
        [](const std::unique_ptr<awCacheData>& sample, int t) { return sample->time < t; });
}

}  // namespace

// Integer arrays and unknown data hold the previous sample; other types are interpolated linearly.
awCacheChannel::awCacheChannel(const IString& name, const IString& interpretation, awCacheDataType type)
    : interpolation(type == awCacheData::kUnknownData || type == awCacheData::kInt32Array ? kInterpPrevious
                                                                                          : kInterpLinear),
      mName(name),
      mInterpretation(interpretation),
      mDataType(type) {}

void awCacheChannel::setSamplingType(awCacheSamplingType type) {
    mSamplingType = type;
    if (type == kRegular) mCacheTimes.clear();
}

bool awCacheChannel::isEmpty() const {
    // An empty regular channel is marked by a start after its end, while the irregular form goes
    // by the list.
    return isRegular() ? startTime > endTime : mCacheTimes.empty();
}

void awCacheChannel::AddIrregularTime(int time) {
    // The first time replaces whatever range was there, so the range of an empty list doesn't
    // linger.
    if (mCacheTimes.empty()) startTime = endTime = time;
    startTime = std::min(startTime, time);
    endTime = std::max(endTime, time);
    const auto place = std::lower_bound(mCacheTimes.begin(), mCacheTimes.end(), time);
    if (place == mCacheTimes.end() || *place != time) mCacheTimes.insert(place, time);
}

// The end is passed by value because the first time added to an empty list overwrites endTime.
// Callers rule out a rate of 0, with which the loop wouldn't end; 64 bits keep the last step from
// overflowing.
void awCacheChannel::AddGrid(int end) {
    for (std::int64_t time = startTime; time <= end; time += Rate())
        AddIrregularTime(static_cast<int>(time));
}

void awCacheChannel::BecomeIrregular(int time) {
    mSamplingType = kIrregular;
    if (Rate() == 0) return;
    // The grid has to go in before the new time, which on an empty list would reset the range.
    // With 0 to 20 at rate 10, adding 25 leaves 0, 10, 20, 25.
    AddGrid(endTime);
    AddIrregularTime(time);
}

void awCacheChannel::addDataTime(int time) {
    if (!isRegular()) return AddIrregularTime(time);
    // Positive when the time lies before the start or behind the end; both are at most 0 inside
    // the range. An int could overflow here.
    const std::int64_t before = std::int64_t{startTime} - time, behind = std::int64_t{time} - endTime;
    // The first time has no neighbour yet, so the rate stays 0 until a second one sets it.
    if (endTime < startTime) {
        startTime = endTime = time;
        samplingRate = 0;
    } else if (startTime == endTime) {
        if (before == 0) return;
        if (before > INT_MAX || behind > INT_MAX) {
            // No rate says how far apart they are.
            mSamplingType = kIrregular;
            AddIrregularTime(startTime);
            return AddIrregularTime(time);
        }
        // With a single time the two distances are negatives of each other, so the larger is the
        // gap, whichever side the new time is on.
        samplingRate = static_cast<int>(std::max(before, behind));
        (before > 0 ? startTime : endTime) = time;
    } else if (before > 0) {
        // Just one step beyond an end keeps the grid whole: with 0 to 20 at rate 10, -10 or 30
        // extends it, but 40 would leave a hole and makes it irregular.
        before == Rate() ? void(startTime = time) : BecomeIrregular(time);
    } else if (behind > 0) {
        behind == Rate() ? void(endTime = time) : BecomeIrregular(time);
    } else if (Rate() == 0 || before % Rate() != 0) {
        BecomeIrregular(time);
    }
}

std::uint64_t awCacheChannel::CountTimes() const {
    if (!isRegular()) return mCacheTimes.size();
    const std::int64_t span = std::int64_t{endTime} - startTime;
    if (span <= 0) return span == 0 ? 1 : 0;
    // Both ends count: 0 to 20 at rate 10 is 3 times. A range without a rate counts as none.
    return Rate() == 0 ? 0 : static_cast<std::uint64_t>(span / Rate() + 1);
}

bool awCacheChannel::getDataTime(unsigned index, int& time) const {
    if (index >= getDataCount()) return false;
    time = isRegular() ? static_cast<int>(startTime + std::int64_t{index} * Rate()) : mCacheTimes[index];
    return true;
}

bool awCacheChannel::hasTime(int time) const {
    if (!isRegular()) return std::binary_search(mCacheTimes.begin(), mCacheTimes.end(), time);
    if (time < startTime || time > endTime) return false;
    // A single time may have no rate, so it is answered before the division.
    if (startTime == endTime) return true;
    return Rate() != 0 && (std::int64_t{time} - startTime) % Rate() == 0;
}

// Finds the latest time strictly before the given one, which need not be a time of the channel.
// When there is none, previous is left alone.
bool awCacheChannel::getPreviousTime(int time, int& previous) const {
    if (isEmpty() || time <= startTime) return false;
    if (time > endTime) {
        previous = endTime;
        return true;
    }
    if (!isRegular()) {
        const auto place = std::lower_bound(mCacheTimes.begin(), mCacheTimes.end(), time);
        if (place == mCacheTimes.begin()) return false;
        previous = *(place - 1);
        return true;
    }
    if (Rate() == 0) return false;
    // Taking one off first makes the result strictly earlier: from 0 at rate 10, time 20 gives 19
    // - 9 = 10, and time 25 gives 24 - 4 = 20.
    const std::int64_t distance = std::int64_t{time} - startTime - 1;
    previous = static_cast<int>(startTime + distance - distance % Rate());
    return true;
}

bool awCacheChannel::getNextTime(int time, int& next) const {
    if (isEmpty()) return false;
    if (time < startTime) {
        next = startTime;
        return true;
    }
    if (time >= endTime) return false;
    if (!isRegular()) {
        // Skips a time equal to the given one, since the next has to be later.
        const auto place = std::upper_bound(mCacheTimes.begin(), mCacheTimes.end(), time);
        if (place == mCacheTimes.end()) return false;
        next = *place;
        return true;
    }
    if (Rate() == 0) return false;
    // Steps one rate on and back to the grid: from 0 at rate 10, both 20 and 25 lead to 30.
    const std::int64_t found = std::int64_t{time} + Rate() - (std::int64_t{time} - startTime) % Rate();
    if (found > INT_MAX) return false;
    next = static_cast<int>(found);
    return true;
}

// Writes out the grid of a channel that was switched to irregular by setSamplingType(), which
// doesn't fill the list. Times already listed are not doubled.
void awCacheChannel::populateTimeList(int time) {
    if (isRegular() || Rate() == 0) return;
    AddGrid(endTime);
    AddIrregularTime(time);
}

bool awCacheChannel::copyCacheTimes(const awCacheChannel* source) {
    // Both channels have to be irregular; otherwise the list stays as it is.
    return !isRegular() && source->copyCacheTimes(mCacheTimes);
}

bool awCacheChannel::copyCacheTimes(std::vector<int>& out) const {
    if (isRegular()) return false;
    out = mCacheTimes;
    return true;
}

bool awCacheChannel::addArrayData(void* data, unsigned length, bool copy, int time, bool addTime) {
    const std::size_t size = CacheDataKind(mDataType).ByteCount(length);
    // A kind with mNumbers of 0 can't be copied as bytes, so its sample gets the caller's pointer
    // even when a copy is asked for.
    if (copy && CacheDataKind(mDataType).mNumbers != 0) {
        std::unique_ptr<std::byte[]> own(new std::byte[size]);
        if (size > 0) std::memcpy(own.get(), data, size);
        addData(std::make_unique<awPtrCacheData>(std::move(own), length, time));
    } else {
        addData(std::make_unique<awPtrCacheData>(data, length, time));
    }
    // Without addTime the data is stored but the recorded times don't change.
    if (addTime) addDataTime(time);
    return true;
}

void awCacheChannel::addData(double value, int time) {
    addData(std::make_unique<awNumericCacheData>(value, time));
    addDataTime(time);
}

void awCacheChannel::addData(std::unique_ptr<awCacheData> sample) {
    // FindPlace returns a const iterator; its distance from the start gives one that can be
    // written through. A sample of the same time is replaced, which keeps times unique.
    const auto place = mMemoryCache.begin() + (FindPlace(mMemoryCache, sample->time) - mMemoryCache.cbegin());
    if (place != mMemoryCache.end() && (*place)->time == sample->time)
        *place = std::move(sample);
    else
        mMemoryCache.insert(place, std::move(sample));
}

bool awCacheChannel::hasDataInMemoryAtTime(int time, unsigned long& index, bool) const {
    const auto place = FindPlace(mMemoryCache, time);
    if (place == mMemoryCache.end() || (*place)->time != time) return false;
    index = static_cast<unsigned long>(place - mMemoryCache.begin());
    return true;
}

// The sample stays owned by the channel, and the pointer is good until that sample is replaced or
// dropped.
awCacheData* awCacheChannel::FindSample(int time) const {
    unsigned long index;
    return hasDataInMemoryAtTime(time, index) ? mMemoryCache[index].get() : nullptr;
}

bool awCacheChannel::arrayDataForTime(void*& data, unsigned& length, int time) {
    awCacheData* sample = FindSample(time);
    if (!sample) return false;
    // Hands out the sample's own storage, not a copy. When there is no sample, data and length are
    // left alone.
    data = sample->cacheData();
    length = sample->cacheLength();
    return true;
}

bool awCacheChannel::copyArrayDataForTime(void* target, unsigned length, int time) {
    awCacheData* sample = FindSample(time);
    const awCacheDataKind& kind = CacheDataKind(mDataType);
    // The length must match exactly, so that the copy neither overruns the target nor fills just a
    // part of it.
    if (!sample || sample->cacheLength() != length || kind.mNumbers == 0) return false;
    if (length > 0) std::memcpy(target, sample->cacheData(), kind.ByteCount(length));
    return true;
}

bool awCacheChannel::numericDataForTime(int time, double& value) {
    awCacheData* sample = FindSample(time);
    if (sample) value = sample->cacheValue();
    return sample != nullptr;
}

// Drops at most one sample a call, the earliest whose time isn't in keep: of 1, 2, 3 with 1 kept,
// 2 goes. The recorded times stay.
void awCacheChannel::makeRoomInMemoryCache(const std::vector<int>& keep) {
    const auto found = std::find_if(mMemoryCache.begin(), mMemoryCache.end(), [&keep](const auto& sample) {
        return std::find(keep.begin(), keep.end(), sample->time) == keep.end();
    });
    if (found != mMemoryCache.end()) mMemoryCache.erase(found);
}

}  // namespace fbxsdk
