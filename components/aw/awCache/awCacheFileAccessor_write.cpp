#include <cstdlib>

#include "components/aw/awCache/awCacheFileAccessor.h"

namespace fbxsdk {

using awString::IString;

void awCacheFileAccessor::beginWriteAtTime(int time) {
    if (mTimeOpen) endWriteAtTime();
    mHasGrown = true;
    if (!mFile) return;
    if (distribution == kOneFilePerFrame) {
        if (mFile->open(constructDataFilePathForOneFilePerFrame(time)))
            mFile->writeHeader(L"0.1", time, time);
        else
            mFile->failed = true;
    }
    if (!mFile->isValid()) return;
    mTimeOpen = true;
    mFile->beginWriteChunk();
    if (distribution == kOneFile) mFile->writeTime(time);
}

bool awCacheFileAccessor::addArrayData(unsigned channel, int time, void* data, unsigned length) {
    awCacheChannel* found = Find(channel);
    if (!found) return false;
    TimesChanged();
    if (keepDataInMemory)
        found->addArrayData(data, length, true, time, true);
    else
        found->addDataTime(time);
    return distribution == kUnknownDistribution || writeArrayDataToFile(channel, time, data, length);
}

bool awCacheFileAccessor::writeArrayDataToFile(unsigned channel, int, void* data, unsigned length) {
    mHasGrown = true;
    if (!mFile || !mFile->isValid() || !isArrayData(channel)) return false;
    return mFile->writeChannelName(Find(channel)->name()) &&
           mFile->writeArray(CacheDataKind(Find(channel)->dataType()), data, length);
}

void awCacheFileAccessor::endWriteAtTime() {
    mTimeOpen = false;
    mHasGrown = true;
    if (!mFile || !mFile->isValid()) return;
    mFile->endWriteChunk();
    if (distribution == kOneFilePerFrame) mFile->close();
}

bool awCacheFileAccessor::endFileWrite() {
    if (mTimeOpen) endWriteAtTime();
    if (mFile && mFile->isValid()) mFile->flush();
    const bool described =
        writeDescriptionFile(constructDescriptionFileFullPath(storageLocation, baseFileName));
    return described && !(mFile && mFile->failed);
}

bool awCacheFileAccessor::reOpenForWrite(awCacheFileIO* io) {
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
    if (!from || !to || from->dataType() != to->dataType() || !source.isArrayData(sourceChannel))
        return false;
    if (!source.getArrayLengthAtTime(sourceChannel, stored, length) || length == 0) return false;
    const std::unique_ptr<void, decltype(&std::free)> block(
        source.allocateDataForChannel(sourceChannel, length), std::free);
    void* data = block.get();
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
