// What an open cache tells of itself.
#include <cstdlib>

#include "fbxsdk/rigging/fbxcache_internal.h"

namespace fbxsdk {

namespace {

// The described cache that has such a channel.
awCacheFileInterface* WithChannel(const FbxCache& cache, FbxCache_internal* internal, int channel,
                                  FbxStatus* status) {
    // Null from here on means that the status already holds the reason. A cache that isn't open
    // and a valid channel leave through the same return; only a bad index goes on to the code
    // below.
    awCacheFileInterface* described = OpenedDescription(cache, internal, status);
    if (!described || (channel >= 0 && static_cast<unsigned>(channel) < described->numChannels()))
        return described;
    FailCache(status, FbxStatus::eIndexOutOfRange);
    return nullptr;
}

// The archive that has such a channel. Ids run across all its objects; what is no channel has no size.
AlembicInterface* ArchiveWithChannel(const FbxCache& cache, FbxCache_internal* internal, int channel,
                                     FbxStatus* status) {
    // Call this only when the format is eAlembic: IsOpen answers for the current format, and only
    // then does it vouch for mArchive. A negative channel becomes a huge unsigned id, -1 for
    // example 4,294,967,295, and is refused for having no size.
    SucceedCache(status);
    if (!cache.IsOpen())
        FailCache(status, cachemessages::kNotOpened);
    else if (internal->mArchive->GetChannelTypeSize(static_cast<unsigned>(channel)) == 0)
        FailCache(status, FbxStatus::eIndexOutOfRange);
    else
        return internal->mArchive.get();
    return nullptr;
}

// Takes over text that a back end allocated for the caller. It has to come from malloc or its
// relatives, and the pointer is dead after the call.
FbxString TakeText(char* text) {
    const FbxString taken = text;
    std::free(text);
    return taken;
}

}  // namespace

// An archive gives 0 whether it is open or not, so only the status tells the two apart. An unknown
// format takes the default branch and fails there with kFormat.
double FbxCache::GetSamplingFrameRate(FbxStatus* status) {
    switch (GetCacheFileFormat()) {
        case eAlembic:
            SucceedCache(status);
            if (!IsOpen()) FailCache(status, cachemessages::kNotOpened);
            return 0;
        case ePointCache2: {
            const awPointCache2IO* points = OpenedPoints(*this, mInternal.get(), eReadOnly, status);
            return points ? static_cast<double>(points->sampleRate) : 0.0;
        }
        default: {
            const awCacheFileInterface* described = OpenedDescription(*this, mInternal.get(), status);
            // A frame of 250 ticks answers 24. The answer can differ from the rate given for
            // writing: 29.97 is cut to 200 ticks, which read back as 30. The test for 0 guards the
            // division.
            return described && described->getTicksPerFrame() != 0 ? 6000.0 / described->getTicksPerFrame()
                                                                   : 0;
        }
    }
}

FbxTime FbxCache::GetCacheTimePerFrame(FbxStatus* status) {
    // The null status keeps this first attempt silent, because for other formats its failure is
    // expected. A described cache uses its ticks directly and so avoids the rounding of a rate.
    if (awCacheFileInterface* described = OpenedDescription(*this, mInternal.get(), nullptr)) {
        SucceedCache(status);
        return FromCacheTime(described->getTicksPerFrame());
    }
    const double rate = GetSamplingFrameRate(status);
    // A second has 141,120,000 ticks, which is 6,000 times 23,520. The rate loses its fraction
    // first, so 24 gives 5,880,000 while 29.97 is divided as 29. The bounds rule out division by
    // zero and keep the result at 1 or more. An archive's rate of 0 gives a time of 0.
    return rate >= 1 && rate <= 141120000 ? FbxTime(141120000 / static_cast<std::int64_t>(rate)) : FbxTime(0);
}

int FbxCache::GetChannelCount(FbxStatus* status) {
    SucceedCache(status);
    if (!IsOpen()) {
        FailCache(status, cachemessages::kNotOpened);
        return -1;
    }
    // IsOpen has established that the current format is one of the three and that its back end
    // exists, so the pointers below need no test.
    const EFileFormat format = GetCacheFileFormat();
    if (format == ePointCache2) return 1;
    return format == eAlembic ? mInternal->mArchive->GetNumChannels()
                              : static_cast<int>(mInternal->mDescribed->numChannels());
}

bool FbxCache::GetChannelName(int channel, FbxString& name, FbxStatus* status) {
    // A negative channel is an invalid parameter, while one beyond the last is out of range;
    // callers can tell them apart by the code.
    if (channel < 0) return FailCache(status, FbxStatus::eInvalidParameter);
    SucceedCache(status);
    if (!IsOpen()) return FailCache(status, cachemessages::kNotOpened);
    const EFileFormat format = GetCacheFileFormat();
    const unsigned index = static_cast<unsigned>(channel);
    char* text;
    if (format == ePointCache2) {
        // The single channel of a point cache has no name, so the answer is an empty string and
        // success, whatever the index.
        name.Clear();
    } else if (format == eAlembic) {
        if (!mInternal->mArchive->GetChannelName(index, name))
            return FailCache(status, FbxStatus::eIndexOutOfRange);
    } else {
        if (!mInternal->mDescribed->channelName(index, &text))
            return FailCache(status, FbxStatus::eIndexOutOfRange);
        // The text is set only when channelName succeeds, and then it has to be freed, which
        // TakeText does.
        name = TakeText(text);
    }
    return true;
}

bool FbxCache::GetChannelDataType(int channel, EMCDataType& type, FbxStatus* status) {
    if (channel < 0) return FailCache(status, FbxStatus::eInvalidParameter);
    awCacheFileInterface* described = OpenedDescription(*this, mInternal.get(), status);
    if (!described) return false;
    // The caller's type is assigned only after the lookup succeeded, so it keeps its value on
    // failure.
    awCacheData::awCacheDataType found;
    if (!described->channelDataType(static_cast<unsigned>(channel), found))
        return FailCache(status, FbxStatus::eIndexOutOfRange);
    type = static_cast<EMCDataType>(found);
    return true;
}

int FbxCache::GetChannelIndex(const char* name, FbxStatus* status) {
    if (!IsOpen()) {
        FailCache(status, "Cache file not open!");
        return -1;
    }
    SucceedCache(status);
    const EFileFormat format = GetCacheFileFormat();
    // Index 0 is returned without asking the back end. For a point cache that holds for any name,
    // since it has just one channel.
    if (!name || !*name || format == ePointCache2) return 0;
    unsigned index;
    const bool found = format == eAlembic ? mInternal->mArchive->GetChannelIdFromName(name, index)
                                          : mInternal->mDescribed->hasChannelByName(name, index);
    if (found) return static_cast<int>(index);
    FailCache(status, "The cache has no such channel");
    return -1;
}

bool FbxCache::GetAnimationRange(int channel, FbxTime& start, FbxTime& stop, FbxStatus* status) {
    if (channel < 0) return FailCache(status, FbxStatus::eInvalidParameter);
    const unsigned index = static_cast<unsigned>(channel);
    // Archives leave early because their times come as FbxTime already, while those of a
    // description still need converting. A point cache goes on and fails with kFormat.
    if (GetCacheFileFormat() == eAlembic) {
        AlembicInterface* archive = ArchiveWithChannel(*this, mInternal.get(), channel, status);
        if (archive) archive->GetChannelStartEnd(index, start, stop);
        return archive != nullptr;
    }
    awCacheFileInterface* described = OpenedDescription(*this, mInternal.get(), status);
    if (!described) return false;
    // Only the data files know when an irregular channel has samples.
    if (!described->isChannelSamplingRegular(index)) described->getDataCount(index);
    // The count fetched above is dropped on purpose: the call is made for its effect on the back
    // end, and has to come before these two questions.
    int first, last;
    if (!described->getChannelStartTime(index, first) || !described->getChannelEndTime(index, last))
        return FailCache(status, FbxStatus::eIndexOutOfRange);
    start = FromCacheTime(first);
    stop = FromCacheTime(last);
    return true;
}

bool FbxCache::GetChannelSampleCount(int channel, unsigned& count, FbxStatus* status) {
    // Both branches leave count untouched on failure. A negative channel is reported as out of
    // range here, not as an invalid parameter as in GetAnimationRange.
    if (GetCacheFileFormat() == eAlembic) {
        AlembicInterface* archive = ArchiveWithChannel(*this, mInternal.get(), channel, status);
        if (archive) count = archive->GetChannelNumSamples(static_cast<unsigned>(channel));
        return archive != nullptr;
    }
    awCacheFileInterface* described = WithChannel(*this, mInternal.get(), channel, status);
    if (described) count = described->getDataCount(static_cast<unsigned>(channel));
    return described != nullptr;
}

// ---- Described caches

bool FbxCache::AddChannel(const char* name, EMCDataType dataType, const char* interpretation,
                          unsigned& channel, FbxStatus* status) {
    SucceedCache(status);
    // A cache without an open description gives the same code as a null name, because the check is
    // made here and not by OpenedDescription.
    if (!name || !interpretation || !mInternal || !mInternal->mDescribed)
        return FailCache(status, FbxStatus::eInvalidParameter);
    // FailCache answers false, so the right side runs only on failure, and fills the status while
    // the result stays false. Other methods here use the same pattern.
    return mInternal->mDescribed->addChannel(name, interpretation,
                                             static_cast<awCacheData::awCacheDataType>(dataType), channel) ||
           FailCache(status, "The channel can't be added: its name is there already, or can't be stored");
}

int FbxCache::GetCacheDataFileCount(FbxStatus* status) const {
    awCacheFileInterface* described = OpenedDescription(*this, mInternal.get(), status);
    const unsigned files = described ? described->getDataFileCount() : 0;
    // The back end counts the description as its first file, so 11 files mean 10 data files. The
    // test keeps a count of 0 from becoming -1.
    return files == 0 ? 0 : static_cast<int>(files) - 1;
}

bool FbxCache::GetCacheDataFileName(int index, FbxString& relativeName, FbxString& absoluteName,
                                    FbxStatus* status) {
    SucceedCache(status);
    if (GetCacheFileFormat() != eDescribedCache) return FailCache(status, cachemessages::kFormat);
    if (!mInternal || !mInternal->mDescribed) return FailCache(status, "The cache file can not be opened");
    // The count comes from GetCacheDataFileCount, so the valid indexes run from 0 to one below it,
    // matching the shift by one in the next call.
    if (index < 0 || index >= GetCacheDataFileCount()) return FailCache(status, "The file index is invalid");
    char* text;
    // Adding 1 steps over the description: index 0 asks for file 1 of the back end.
    if (!mInternal->mDescribed->getDataFilePath(static_cast<unsigned>(index) + 1, &text))
        return FailCache(status, "Failed to get the cache file's name");
    const std::string path = CachePath(TakeText(text));
    absoluteName = path.c_str();
    // The folder comes from the relative name that was set, the file name from the path found.
    // With "caches/body.xml" and "D:/show/caches/body.mcx" the result is "caches/body.mcx".
    relativeName =
        (CacheFolder(CachePath(CacheFileName.Get())) + path.substr(CacheFolder(path).size())).c_str();
    return true;
}

bool FbxCache::GetChannelInterpretation(int channel, FbxString& interpretation, FbxStatus* status) {
    const awCacheFileInterface* described = WithChannel(*this, mInternal.get(), channel, status);
    char* text;
    if (!described) return false;
    // On success the back end hands over allocated text, which TakeText frees below; on failure
    // the pointer isn't read.
    if (!described->channelInterpretation(static_cast<unsigned>(channel), &text))
        return FailCache(status, "Error retrieving channel interpretation data");
    interpretation = TakeText(text);
    return true;
}

bool FbxCache::GetChannelSamplingType(int channel, EMCSamplingType& type, FbxStatus* status) {
    const awCacheFileInterface* described = WithChannel(*this, mInternal.get(), channel, status);
    if (!described) return false;
    type = described->isChannelSamplingRegular(static_cast<unsigned>(channel)) ? eSamplingRegular
                                                                               : eSamplingIrregular;
    return true;
}

bool FbxCache::GetChannelSamplingRate(int channel, FbxTime& rate, FbxStatus* status) {
    const awCacheFileInterface* described = WithChannel(*this, mInternal.get(), channel, status);
    if (!described) return false;
    const unsigned index = static_cast<unsigned>(channel);
    // An irregular channel has no single distance between its samples, so it is refused before the
    // rate is asked for.
    if (!described->isChannelSamplingRegular(index))
        return FailCache(status, "Sampling type for this channel is irregular");
    int ticks;
    if (!described->channelSamplingRate(index, ticks))
        return FailCache(status, "Error retrieving channel sampling rate");
    // The rate is a duration, not a number per second: 250 ticks come out as 5,880,000, a
    // twenty-fourth of a second.
    rate = FromCacheTime(ticks);
    return true;
}

bool FbxCache::GetChannelPointCount(int channel, FbxTime time, unsigned& count, FbxStatus* status) {
    awCacheFileInterface* described = WithChannel(*this, mInternal.get(), channel, status);
    FbxTime start, stop;
    // WithChannel goes first so that a bad index is reported as out of range. GetAnimationRange
    // then supplies the limits, and for irregular channels also makes the back end count the
    // samples.
    if (!described || !GetAnimationRange(channel, start, stop, status)) return false;
    // The frames of many rates lie between the cache's ticks.
    const int ticks = ToCacheTime(time);
    // Comparing in cache ticks forgives a remainder. If the channel ends at tick 250, which is
    // 5,880,000, a time of 5,890,000 is also cut to 250 and still lies within the range.
    if (ticks < ToCacheTime(start) || ticks > ToCacheTime(stop))
        return FailCache(status, "Specified time is out of range");
    return described->getArrayLengthAtTime(static_cast<unsigned>(channel), ticks, count) ||
           FailCache(status, "Error retrieving channel point count");
}

bool FbxCache::GetCacheType(EMCFileCount& fileCount, FbxStatus* status) {
    const awCacheFileInterface* described = OpenedDescription(*this, mInternal.get(), status);
    // The cast relies on the back end numbering its two layouts as EMCFileCount does, with 0 for
    // one file and 1 for one file per frame.
    if (described) fileCount = static_cast<EMCFileCount>(described->format());
    return described != nullptr;
}

bool FbxCache::EnableMultiChannelFetching(bool enable, FbxStatus* status) {
    awCacheFileInterface* described = OpenedDescription(*this, mInternal.get(), status);
    // If the description isn't open, the first operand ends the expression and the reason given by
    // OpenedDescription stays in the status.
    return described &&
           (described->setOptimizeMultiChannelRead(enable) || FailCache(status, cachemessages::kReading));
}

bool FbxCache::GetNextTimeWithData(FbxTime time, FbxTime& next, int channel, FbxStatus* status) {
    awCacheFileInterface* described = OpenedDescription(*this, mInternal.get(), status);
    if (!described) return false;
    int found;
    // Channel -1 has to be caught before the cast, which would make a huge index of it; it selects
    // the overload that takes no channel.
    const bool any = channel == -1 ? described->getNextTimeWithData(ToCacheTime(time), found)
                                   : described->getNextTimeWithData(static_cast<unsigned>(channel),
                                                                    ToCacheTime(time), found);
    if (!any) return FailCache(status, FbxStatus::eUnknownError);
    // The answer is a whole number of cache ticks, so it can differ slightly from the time that a
    // caller computed from a frame number.
    next = FromCacheTime(found);
    return true;
}

unsigned FbxCache::GetDataCount(int channel, FbxStatus* status) {
    awCacheFileInterface* described = OpenedDescription(*this, mInternal.get(), status);
    const unsigned count = described ? described->getDataCount(static_cast<unsigned>(channel)) : 0;
    // An open cache with no samples in the channel counts as a failure here, whereas
    // GetChannelSampleCount returns true with a count of 0.
    if (described && count == 0) FailCache(status, FbxStatus::eUnknownError);
    return count;
}

bool FbxCache::GetDataTime(int channel, unsigned index, FbxTime& time, FbxStatus* status) {
    awCacheFileInterface* described = OpenedDescription(*this, mInternal.get(), status);
    int found;
    if (!described) return false;
    // The caller's time is written only after this succeeds, so a failed call leaves it as it was.
    if (!described->getDataTime(static_cast<unsigned>(channel), index, found))
        return FailCache(status, FbxStatus::eUnknownError);
    time = FromCacheTime(found);
    return true;
}

// ---- Point caches

unsigned FbxCache::GetSampleCount(FbxStatus* status) {
    // A point cache open for writing is refused with kFlag. The result is 0 then, which a file
    // could also hold, so the status has to decide.
    const awPointCache2IO* points = OpenedPoints(*this, mInternal.get(), eReadOnly, status);
    return points ? static_cast<unsigned>(points->numSamples) : 0;
}

unsigned FbxCache::GetPointCount(FbxStatus* status) {
    const awPointCache2IO* points = OpenedPoints(*this, mInternal.get(), eReadOnly, status);
    // A file of 100 points answers 300. The cast comes before the multiplication, so up to
    // 1,431,655,765 points fit without wrapping.
    return points ? static_cast<unsigned>(points->numPoints) * 3 : 0;
}

double FbxCache::GetFrameStartOffset(FbxStatus* status) {
    const awPointCache2IO* points = OpenedPoints(*this, mInternal.get(), eReadOnly, status);
    // OpenPoints narrows the offset to float when writing, so a value such as 0.1 comes back close
    // to what was given, but not equal to it.
    return points ? static_cast<double>(points->startFrame) : 0.0;
}

}  // namespace fbxsdk
