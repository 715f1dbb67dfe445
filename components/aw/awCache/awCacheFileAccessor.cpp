// Channels, description and names of files.
#include "components/aw/awCache/awCacheFileAccessor.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <set>
#include <tuple>

#include "components/aw/awCache/awCacheFileIffIO.h"

namespace fbxsdk {

using awString::IString;

namespace {

// More sample times than this are taken from the data files, not from what a description claims.
constexpr std::uint64_t kMostOnGrids = 1000000;

// Tab, line feed and carriage return are the only characters below the space that XML 1.0 can
// hold.
bool IsControl(wchar_t c) {
    return c < L' ' && c != L'\t' && c != L'\n' && c != L'\r';
}
bool EndsLine(wchar_t c) {
    return c == L'\n' || c == L'\r';
}

}  // namespace

awCacheFileAccessor::awCacheFileAccessor() = default;
awCacheFileAccessor::~awCacheFileAccessor() = default;

// The count is copied to a local because the member is gone after the delete. Once this returns 0,
// the caller must not use the object again.
int awCacheFileAccessor::unref() {
    const int left = --mReferences;
    if (left <= 0) delete this;
    return left;
}

void awCacheFileAccessor::setFileAccessor(awCacheFileIO* io) {
    (void)mFile.release();
    mFile.reset(io);
    mReadBack.reset();
    mScanned = false;
}

// Null for an index past the end, which the methods below turn into false. The channels are held
// by pointer, so one found here stays where it is when others are added.
awCacheChannel* awCacheFileAccessor::Find(unsigned channel) const {
    return channel < mChannels.size() ? mChannels[channel].get() : nullptr;
}

// Drops the list that FileTimes keeps, so that its next call builds a new one. Whatever changes
// the start, end, rate or sampling type of a channel has to call this, or the paths and number of
// data files would follow the old times.
void awCacheFileAccessor::TimesChanged() {
    mFileTimes.reset();
}

// -- The description --

bool awCacheFileAccessor::readDescriptionFile(const IString& name, const IString& location) {
    // Set before the read, so both hold the new values even when the description can't be read.
    baseFileName = name;
    storageLocation = location;
    awCacheDescriptionIO description(constructDescriptionFileFullPath(location, name));
    if (!description.readFile()) return false;
    keepDataInMemory = false;
    distribution = description.cacheType();
    format = description.cacheFormat();
    // 0 means that the file didn't say, and the present value stays. A negative one becomes 0, for
    // which constructDataFilePathForOneFilePerFrame gives an empty path.
    if (description.timePerFrame != 0) ticksPerFrame = std::max(description.timePerFrame, 0);
    for (unsigned i = 0; i < description.headerInfoCount(); ++i) {
        IString text;
        description.headerInfo(i, text);
        addDescriptionInfo(text);
    }
    // The channels of the file go behind those already here. This marks where they begin, so that
    // LimitGrids leaves the earlier ones alone.
    const std::size_t first = mChannels.size();
    for (unsigned i = 0; i < description.numChannels(); ++i) {
        IString channel, interpretation;
        awCacheDataType type = awCacheData::kUnknownData;
        unsigned index;
        description.channelName(i, channel);
        description.channelType(i, type);
        description.channelInterpretation(i, interpretation);
        // A name that is already taken is skipped, so the first channel of that name wins. The
        // fields below are set after Append has dropped the list of times, and nothing builds it
        // again in between.
        if (!Append(channel, interpretation, type, index)) continue;
        awCacheChannel& added = *mChannels[index];
        added.setSamplingType(description.samplingType(i));
        added.samplingRate = description.samplingRate(i);
        added.startTime = description.channelStartTime(i);
        added.endTime = description.channelEndTime(i);
    }
    LimitGrids(first);
    return true;
}

// Adds up the times that the regular channels from first on claim, with equal grids counted once.
// Two channels on one grid of 600,000 times make 600,000 and stay regular; on two different grids
// they make 1,200,000, which is over the limit, and become irregular.
void awCacheFileAccessor::LimitGrids(std::size_t first) {
    std::set<std::tuple<int, int, int>> grids;
    std::uint64_t times = 0;
    for (std::size_t i = first; i < mChannels.size(); ++i) {
        const awCacheChannel& channel = *mChannels[i];
        if (channel.isRegular() &&
            grids.emplace(channel.startTime, channel.endTime, channel.samplingRate).second)
            times += channel.CountTimes();
    }
    // The sum doesn't change in this loop, so either all channels from first on become irregular
    // or none does.
    for (std::size_t i = first; i < mChannels.size() && times > kMostOnGrids; ++i)
        mChannels[i]->setSamplingType(awCacheChannel::kIrregular);
}

bool awCacheFileAccessor::writeDescriptionFile(const IString& path) {
    keepDataInMemory = false;
    awCacheDescriptionIO description(path);
    // Without channels getStartEndTime leaves these alone, and the range is written as "0-0".
    int start = 0, end = 0;
    getStartEndTime(start, end);
    description.setCacheType(distribution);
    description.setCacheFormat(format);
    description.setStartEnd(start, end);
    description.timePerFrame = ticksPerFrame;
    description.setCacheFileVersion(L"2.0");
    for (const IString& text : mDescriptionInfo)
        description.addHeaderInfo(text);
    // Written in the order of their indexes, so an accessor that has no channels yet gives them
    // the same indexes when it reads the file.
    for (const auto& channel : mChannels)
        description.addChannel(channel->name(), channel->dataType(), channel->interpretation(),
                               channel->samplingType(), channel->samplingRate, channel->startTime,
                               channel->endTime);
    return description.writeFile();
}

void awCacheFileAccessor::getDescriptionInfo(unsigned index, IString& text) const {
    if (index < mDescriptionInfo.size()) text = mDescriptionInfo[index];
}

// -- Channels --

bool awCacheFileAccessor::Append(const IString& name, const IString& interpretation, awCacheDataType type,
                                 unsigned& index) {
    // Set even when the name turns out to be taken, so the index means something only after true.
    index = numChannels();
    // One call both tests for the name and enters it. The entry and the channel must be added
    // together, since hasChannelByName hands out the stored position as an index into mChannels.
    if (!mIndexes.emplace(name.asUTF8(), index).second) return false;
    mChannels.push_back(std::make_unique<awCacheChannel>(name, interpretation, type));
    mScanned = false;
    TimesChanged();
    return true;
}

bool awCacheFileAccessor::addChannel(const IString& name, const IString& interpretation, awCacheDataType type,
                                     unsigned& index) {
    index = numChannels();
    // Control characters are refused in both texts, line ends in the name only. Append alone
    // doesn't test this, so channels from a description or from another accessor come in without
    // it.
    const bool storable = name.find(IsControl) == awString::kNowhere &&
                          name.find(EndsLine) == awString::kNowhere &&
                          interpretation.find(IsControl) == awString::kNowhere;
    return storable && Append(name, interpretation, type, index);
}

// Takes over the description and the times of the source, but not its samples in memory.
bool awCacheFileAccessor::addChannel(const awCacheChannel& source, unsigned& index) {
    if (!Append(source.name(), source.interpretation(), source.dataType(), index)) return false;
    awCacheChannel& added = *mChannels[index];
    added.startTime = source.startTime;
    added.endTime = source.endTime;
    added.samplingRate = source.samplingRate;
    added.setSamplingType(source.samplingType());
    // Has to follow setSamplingType: only an irregular channel has a list, and the new one starts
    // out regular. For a regular source the grid fields above already say everything.
    added.copyCacheTimes(&source);
    return true;
}

bool awCacheFileAccessor::copyChannels(awCacheFileAccessor& target) {
    for (unsigned i = 0; i < numChannels(); ++i) {
        unsigned index;
        // The scan comes before the copy, because addChannel takes the times as they are at that
        // moment.
        scanForData(i);
        // Ends at the first name that the target already has. The channels copied until then stay
        // there, and the description texts aren't copied.
        if (!target.addChannel(*mChannels[i], index)) return false;
    }
    for (const IString& text : mDescriptionInfo)
        target.addDescriptionInfo(text);
    return true;
}

bool awCacheFileAccessor::hasChannelByName(const IString& name, unsigned& index) const {
    const auto found = mIndexes.find(name.asUTF8());
    if (found == mIndexes.end()) return false;
    index = found->second;
    return true;
}

// Like the other getters that return false for an index past the end, this leaves the caller's
// variable as it was.
bool awCacheFileAccessor::channelName(unsigned channel, IString& name) const {
    if (!Find(channel)) return false;
    name = Find(channel)->name();
    return true;
}

bool awCacheFileAccessor::channelInterpretation(unsigned channel, IString& text) const {
    if (!Find(channel)) return false;
    text = Find(channel)->interpretation();
    return true;
}

bool awCacheFileAccessor::channelDataType(unsigned channel, awCacheDataType& type) const {
    if (!Find(channel)) return false;
    type = Find(channel)->dataType();
    return true;
}

bool awCacheFileAccessor::isArrayData(unsigned channel) const {
    // The table has 0 numbers for kDouble and kUnknownData, so neither counts as an array.
    return Find(channel) && CacheDataKind(Find(channel)->dataType()).mNumbers != 0;
}

// Room for count elements, not numbers: 10 of kFloatVectorArray take 10 * 3 * 4 = 120 bytes. At
// least one byte is asked for, since malloc may answer 0 with null, which here means no array or
// no memory. The caller releases it with free.
void* awCacheFileAccessor::allocateDataForChannel(unsigned channel, unsigned count) const {
    if (!isArrayData(channel)) return nullptr;
    return std::malloc(std::max<std::uint64_t>(CacheDataKind(Find(channel)->dataType()).ByteCount(count), 1));
}

bool awCacheFileAccessor::channelInterpolation(unsigned channel, awCacheInterpolation& interpolation) const {
    if (!Find(channel)) return false;
    interpolation = Find(channel)->interpolation;
    return true;
}

bool awCacheFileAccessor::setChannelInterpolation(unsigned channel, awCacheInterpolation interpolation) {
    if (!Find(channel)) return false;
    Find(channel)->interpolation = interpolation;
    return true;
}

bool awCacheFileAccessor::channelSamplingType(unsigned channel, awCacheSamplingType& type) const {
    if (!Find(channel)) return false;
    type = Find(channel)->samplingType();
    return true;
}

bool awCacheFileAccessor::isChannelSamplingRegular(unsigned channel) const {
    return Find(channel) && Find(channel)->isRegular();
}

bool awCacheFileAccessor::setChannelSamplingType(unsigned channel, awCacheSamplingType type) {
    if (!Find(channel)) return false;
    Find(channel)->setSamplingType(type);
    mScanned = false;
    TimesChanged();
    // An irregular channel has no grid to work its times out from, so they are looked for at once.
    if (type == awCacheChannel::kIrregular) scanForData(channel);
    return true;
}

// Unlike the start and end, the rate is only given for a regular channel; otherwise it is set to 0
// and the answer is false.
bool awCacheFileAccessor::channelSamplingRate(unsigned channel, int& rate) const {
    rate = isChannelSamplingRegular(channel) ? Find(channel)->samplingRate : 0;
    return isChannelSamplingRegular(channel);
}

bool awCacheFileAccessor::setChannelSamplingRate(unsigned channel, int rate) {
    if (!Find(channel)) return false;
    Find(channel)->samplingRate = rate;
    TimesChanged();
    return true;
}

bool awCacheFileAccessor::getChannelStartTime(unsigned channel, int& time) const {
    if (!Find(channel)) return false;
    time = Find(channel)->startTime;
    return true;
}

bool awCacheFileAccessor::setChannelStartTime(unsigned channel, int time) {
    if (!Find(channel)) return false;
    Find(channel)->startTime = time;
    TimesChanged();
    return true;
}

bool awCacheFileAccessor::getChannelEndTime(unsigned channel, int& time) const {
    if (!Find(channel)) return false;
    time = Find(channel)->endTime;
    return true;
}

bool awCacheFileAccessor::setChannelEndTime(unsigned channel, int time) {
    if (!Find(channel)) return false;
    Find(channel)->endTime = time;
    TimesChanged();
    return true;
}

// Gives the earliest start and the latest end: channels from 0 to 500 and from 250 to 1000 give 0
// and 1000. Channels without samples count too, with whatever their fields hold.
bool awCacheFileAccessor::getStartEndTime(int& start, int& end) const {
    if (mChannels.empty()) return false;
    // The opposite extremes, so that the first channel replaces both.
    start = INT_MAX;
    end = INT_MIN;
    for (const auto& channel : mChannels) {
        start = std::min(start, channel->startTime);
        end = std::max(end, channel->endTime);
    }
    return true;
}

// Only narrows: with 1000 and 9000, a channel from 0 to 6000 becomes 1000 to 6000. Both arguments
// are only read.
bool awCacheFileAccessor::setStartEndTime(int& start, int& end) {
    for (const auto& channel : mChannels) {
        channel->startTime = std::max(channel->startTime, start);
        channel->endTime = std::min(channel->endTime, end);
    }
    TimesChanged();
    return true;
}

// -- Names of files --

IString awCacheFileAccessor::constructDescriptionFileFullPath(const IString& location, const IString& name) {
    // No separator is put between the two, so the location has to end with its own.
    return awString::plus(awString::plus(location, name), IString(L".xml"));
}

IString awCacheFileAccessor::constructDataFilePathForOneFile() const {
    IString path = awString::plus(storageLocation, baseFileName);
    return path.append(L'.').append(mFile ? mFile->extension() : IString());
}

IString awCacheFileAccessor::constructDataFilePathForOneFilePerFrame(int time) const {
    // Without a frame length there is nothing to divide by, and the empty path says so.
    if (ticksPerFrame < 1) return IString();
    IString place;
    place.format(L"Frame%d", time / ticksPerFrame);
    // With 250 ticks per frame, time 500 gives Frame2 and time 600 gives Frame2Tick100. The
    // division rounds towards zero and the rest keeps its sign, so -100 gives Frame0Tick-100 and
    // doesn't collide with the name for 100.
    if (const int ticks = time % ticksPerFrame) {
        IString rest;
        rest.format(L"Tick%d", ticks);
        place.append(rest);
    }
    IString path = awString::plus(storageLocation, baseFileName);
    return path.append(place).append(L'.').append(mFile ? mFile->extension() : IString());
}

// Every time from the first channel's start on at which a channel has a sample; equal grids count once.
const std::vector<int>& awCacheFileAccessor::FileTimes() {
    // Has to come before the test for a kept list, or a list from before the scan could be
    // returned.
    scanForAllData();
    if (mFileTimes) return *mFileTimes;
    // The list is stored before it is filled, so an empty result is kept as well.
    std::vector<int>& times = mFileTimes.emplace();
    const bool empty =
        std::all_of(mChannels.begin(), mChannels.end(), [](const auto& c) { return c->isEmpty(); });
    // This also covers an accessor without channels, for which all_of is true. getStartEndTime
    // would then leave first and last unset.
    if (empty) return times;
    int first, last;
    getStartEndTime(first, last);
    // getNextTime only gives times after the one it is asked about, so the first has to be added
    // by hand.
    times.push_back(first);
    std::set<std::tuple<int, int, int>> grids;
    for (const auto& channel : mChannels) {
        // Irregular channels are always walked, as each has a list of its own. Skipping an equal
        // grid only saves work, since its times would be dropped as duplicates below.
        if (channel->isRegular() &&
            !grids.emplace(channel->startTime, channel->endTime, channel->samplingRate).second)
            continue;
        // The time found is the start of the next search, until the channel has no later one.
        for (int time = first; channel->getNextTime(time, time);)
            times.push_back(time);
    }
    std::sort(times.begin(), times.end());
    // unique only drops equal neighbours, so it needs the sort before it. A grid of 0, 500, 1000
    // and a list of 0, 250, 500 end up as 0, 250, 500, 1000.
    times.erase(std::unique(times.begin(), times.end()), times.end());
    return times;
}

// The description counts as a file too: one data file makes 2, and four sample times in files of
// their own make 5. Without sample times the second kind gives 0.
unsigned awCacheFileAccessor::getDataFileCount() {
    if (distribution == kOneFile) return 2;
    if (distribution != kOneFilePerFrame || FileTimes().empty()) return 0;
    return static_cast<unsigned>(FileTimes().size()) + 1;
}

// Index 0 is the description, and the data files follow in order of time. With samples at 0, 250
// and 500, index 3 gives the file for 500, and index 4 gives false and leaves the path alone.
bool awCacheFileAccessor::getDataFilePath(unsigned index, IString& path) {
    if (distribution != kOneFile && distribution != kOneFilePerFrame) return false;
    if (index == 0) {
        path = constructDescriptionFileFullPath(storageLocation, baseFileName);
    } else if (distribution == kOneFile) {
        if (index > 1) return false;
        path = constructDataFilePathForOneFile();
    } else {
        // The index is at least 1 here, so taking 1 off below can't wrap around.
        if (index > FileTimes().size()) return false;
        path = constructDataFilePathForOneFilePerFrame(FileTimes()[index - 1]);
    }
    return true;
}

}  // namespace fbxsdk
