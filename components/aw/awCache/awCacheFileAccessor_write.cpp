/*
 * Writes the samples of a cache, into one data file or into a file for each frame, and copies
 * arrays between caches. A sample takes beginWriteAtTime, addArrayData for its channels and
 * endWriteAtTime; mOpenTime holds the time in between, and endFileWrite comes last with the
 * description. When a frame's file is written anew, its old arrays wait in mOlderArrays, and those
 * that weren't replaced go back into the file at the end.
 */
#include <unistd.h>

#include <climits>
#include <cstdlib>
#include <utility>

#include "components/aw/awCache/awCacheFileAccessor.h"
#include "components/aw/os/awOSFilename.h"

namespace fbxsdk {

using awString::IString;

void awCacheFileAccessor::removeFrames() const {
    std::vector<int> times;
    FindFrames(INT_MIN, INT_MAX, times);
    // Files with nearly such a name are somebody else's.
    for (const int time : times) {
        const IString path = constructDataFilePathForOneFilePerFrame(time);
        // So is the only file of a cache that is called like a frame.
        awCacheDescriptionIO other(
            constructDescriptionFileFullPath(storageLocation, awOS::Filename(path).baseTrunk()));
        // The file stays only when a description with its own base name can be read and says
        // kOneFile.
        if (!other.readFile() || other.cacheType() != kOneFile) ::unlink(path.asUTF8());
    }
}

// A channel that lacks the time or whose array can't be read is left out, so that one bad array
// doesn't cost the others.
std::map<unsigned, awCacheFileAccessor::Array> awCacheFileAccessor::ReadFrame(int time) const {
    std::map<unsigned, Array> arrays;
    for (unsigned i = 0; i < numChannels(); ++i) {
        Array array;
        if (!mChannels[i]->hasTime(time) || !readArrayLengthAtTimeFromFile(i, time, array.mLength)) continue;
        array.mData.resize(CacheDataKind(mChannels[i]->dataType()).ByteCount(array.mLength));
        void* data = array.mData.data();
        if (readArrayDataFromFile(i, time, array.mLength, data, array.mLength))
            arrays.emplace(i, std::move(array));
    }
    return arrays;
}

bool awCacheFileAccessor::beginWriteAtTime(int time) {
    // Ending the open time writes its older arrays back; otherwise those of the next frame would
    // replace them.
    if (mOpenTime) endWriteAtTime();
    mHasGrown = true;
    if (!mFile) return true;
    if (distribution == kOneFilePerFrame) {
        // A frame doesn't fail for one before it.
        if (std::exchange(mFile->failed, false)) mHasLostFrames = true;
        // Has to come before open, which begins the file anew for writing.
        mOlderArrays = ReadFrame(time);
        if (mFile->open(constructDataFilePathForOneFilePerFrame(time)))
            mFile->writeHeader(L"0.1", time, time);
        else
            mFile->failed = true;
    }
    if (!mFile->isValid()) return false;
    mOpenTime = time;
    mFile->beginWriteChunk();
    // A frame's own file has no time in its group: its header has it as start and end.
    if (distribution == kOneFile) mFile->writeTime(time);
    return !mFile->failed;
}

// The file comes first: if writing fails, the channel doesn't get a time that has no array. With
// an unknown distribution nothing goes to a file.
bool awCacheFileAccessor::addArrayData(unsigned channel, int time, void* data, unsigned length) {
    awCacheChannel* found = Find(channel);
    if (!found) return false;
    if (distribution != kUnknownDistribution) {
        if (mOpenTime != time) return false;
        // A second array would never be found. The channel may also have the time from another cache, or from
        // a file that is being written anew: the file says whether there is one.
        if (found->hasTime(time) && findChannelDataFromFile(channel, time)) return false;
        if (!writeArrayDataToFile(channel, time, data, length)) return false;
        // Else endWriteAtTime would write the old array behind the new one.
        mOlderArrays.erase(channel);
    }
    TimesChanged();
    if (keepDataInMemory)
        found->addArrayData(data, length, true, time, true);
    else
        found->addDataTime(time);
    return true;
}

bool awCacheFileAccessor::writeArrayDataToFile(unsigned channel, int, void* data, unsigned length) {
    mHasGrown = true;
    if (!mFile || !mFile->isValid() || !isArrayData(channel)) return false;
    return mFile->writeChannelName(Find(channel)->name()) &&
           mFile->writeArray(CacheDataKind(Find(channel)->dataType()), data, length);
}

// If the frame's file held channels 0, 1 and 2 and addArrayData replaced 1, then 0 and 2 are
// written back here. That has to happen while the group is still open.
bool awCacheFileAccessor::endWriteAtTime() {
    if (mOpenTime)
        for (auto& [channel, array] : mOlderArrays)
            writeArrayDataToFile(channel, *mOpenTime, array.mData.data(), array.mLength);
    mOlderArrays.clear();
    mOpenTime.reset();
    mHasGrown = true;
    if (!mFile) return true;
    if (mFile->isValid()) {
        mFile->endWriteChunk();
        // What waits in a buffer may still find no room.
        distribution == kOneFilePerFrame ? mFile->close() : void(mFile->flush());
    }
    return !mFile->failed;
}

bool awCacheFileAccessor::endFileWrite() {
    if (mOpenTime) endWriteAtTime();
    if (mFile && mFile->isValid()) mFile->flush();
    const bool described =
        writeDescriptionFile(constructDescriptionFileFullPath(storageLocation, baseFileName));
    // mHasLostFrames keeps what beginWriteAtTime clears: if frame 1 fails and frame 2 succeeds,
    // failed is false by now, but the result is still false.
    return described && !mHasLostFrames && !(mFile && mFile->failed);
}

bool awCacheFileAccessor::reOpenForWrite(awCacheFileIO* io) {
    // Nothing is taken over before this check: on false, io still belongs to the caller.
    if (distribution != kOneFilePerFrame) return false;
    mFile.reset(io);
    mScanned = false;
    scanForAllData();
    return true;
}

bool awCacheFileAccessor::addData(unsigned channel, int time, double value) {
    if (!keepDataInMemory || !Find(channel)) return false;
    Find(channel)->addData(value, time);
    TimesChanged();
    return true;
}

bool awCacheFileAccessor::copyChannelData(awCacheFileAccessor& source, unsigned sourceChannel,
                                          awCacheFileAccessor& target, unsigned targetChannel, int time,
                                          bool usePreviousTime) {
    int stored = time;
    if (!source.hasDataAtTime(sourceChannel, time) &&
        (!usePreviousTime || !source.getPreviousTimeWithData(time, stored)))
        return false;
    const awCacheChannel *from = source.Find(sourceChannel), *to = target.Find(targetChannel);
    unsigned length, read;
    // The block is handed on without conversion, so both channels need the same type.
    if (!from || !to || from->dataType() != to->dataType() || !source.isArrayData(sourceChannel))
        return false;
    if (!source.getArrayLengthAtTime(sourceChannel, stored, length) || length == 0) return false;
    const std::unique_ptr<void, decltype(&std::free)> block(
        source.allocateDataForChannel(sourceChannel, length), std::free);
    void* data = block.get();
    // A target that writes to files has to have this time open, or addArrayData refuses.
    return data && source.getArrayDataAtTime(sourceChannel, time, length, data, read) && read == length &&
           target.addArrayData(targetChannel, time, data, length);
}

bool awCacheFileAccessor::copyChannelData(awCacheFileAccessor& source, const IString& sourceChannel,
                                          awCacheFileAccessor& target, const IString& targetChannel, int time,
                                          bool usePreviousTime) {
    unsigned from, to;
    return source.hasChannelByName(sourceChannel, from) && target.hasChannelByName(targetChannel, to) &&
           copyChannelData(source, from, target, to, time, usePreviousTime);
}

}  // namespace fbxsdk
