// Samples of an open cache, and caches of another format made from it.
#include <algorithm>
#include <new>
#include <stdexcept>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxnumbers.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/rigging/fbxcache_internal.h"

namespace fbxsdk {

namespace {

using DataType = awCacheData::awCacheDataType;

// Gate for BeginWriteAt, EndWriteAt and WriteAt: a null from OpenedDescription is passed on with
// the status as that call left it, and a cache opened with a flag other than eWriteOnly is refused
// here with kFlag.
awCacheFileInterface* OpenToWrite(const FbxCache& cache, FbxCache_internal* internal, FbxStatus* status) {
    awCacheFileInterface* described = OpenedDescription(cache, internal, status);
    if (!described || internal->mOpenFlag == FbxCache::eWriteOnly) return described;
    FailCache(status, cachemessages::kFlag);
    return nullptr;
}

// Whether a channel's arrays hold such numbers, or others that these can be made of.
template <typename Number>
bool Holds(DataType type) {
    // Integers match kInt32Array only. The size test below can't tell them from floats, as both
    // usually take four bytes, so the floating-point case has to exclude kInt32Array by name.
    if constexpr (std::is_same_v<Number, int>) return type == awCacheData::kInt32Array;
    const unsigned size = CacheDataKind(type).mNumberSize;
    return CacheDataKind(type).mNumbers != 0 && type != awCacheData::kInt32Array && size == sizeof(Number);
}

// Float and double buffers accept each other's channels by conversion; integers are never
// converted in either direction. A kind with mNumbers of 0 has no numbers to exchange and is
// refused.
template <typename Number>
bool TakesFrom(DataType type) {
    return !std::is_same_v<Number, int> && CacheDataKind(type).mNumbers != 0 &&
           type != awCacheData::kInt32Array;
}

// The type of a channel whose arrays can be exchanged in such numbers.
template <typename Number>
bool FindType(const awCacheFileInterface& cache, int channel, DataType& type, FbxStatus* status) {
    // The type is written only for a channel that exists, so callers may use it after true alone.
    // A negative channel turns into a very large unsigned index here.
    if (!cache.channelDataType(static_cast<unsigned>(channel), type))
        return FailCache(status, FbxStatus::eIndexOutOfRange);
    // After true, a type that fails Holds is certain to be the other floating-point type, which is
    // what ReadNumbers and WriteNumbers rely on when they pick their temporary array.
    return Holds<Number>(type) || TakesFrom<Number>(type) ||
           FailCache(status, "The channel holds numbers of another type");
}

// For int this yields float, just so that the templates compile: FindType accepts an int buffer
// only when Holds is true, so the converting branches aren't reached with it.
template <typename Number>
using Other = std::conditional_t<std::is_same_v<Number, float>, double, float>;

// Counts single numbers, not elements: 10 vectors of 3 need a count of 30. Going to float can
// round, as with the integer 16777217, which becomes 16777216.
template <typename To, typename From>
void Convert(const From* from, std::size_t count, To* to) {
    std::transform(from, from + count, to, [](From number) { return static_cast<To>(number); });
}

// Answers the elements that the sample has, which can be others.
bool GetArray(awCacheFileInterface& cache, int channel, const FbxTime& time, void* data, unsigned& count) {
    return cache.getArrayDataAtTime(static_cast<unsigned>(channel), ToCacheTime(time), data, count);
}

// Insists on exactly the caller's count. The copy in length lets the overload above report the
// sample's own size without losing the count asked for.
bool GetArray(awCacheFileInterface& cache, int channel, const FbxTime& time, void* data, unsigned count,
              FbxStatus* status) {
    unsigned length = count;
    if (GetArray(cache, channel, time, data, length)) return true;
    // A length that didn't change, or is 0, says nothing about the cause, so the general reading
    // error is given. If 8 elements were asked for and length comes back as 10, the message names
    // the 10.
    if (length == count || length == 0) return FailCache(status, cachemessages::kReading);
    return FailCache(status, ("The sample has " + std::to_string(length) + " elements").c_str());
}

template <typename Number>
bool ReadNumbers(awCacheFileInterface& cache, int channel, const FbxTime& time, Number* buffer,
                 unsigned count, FbxStatus* status) {
    DataType type;
    if (!FindType<Number>(cache, channel, type, status)) return false;
    if (Holds<Number>(type)) return GetArray(cache, channel, time, buffer, count, status);
    // The caller's count is in elements, so the temporary array is count times mNumbers: 10
    // elements of 3 numbers need 30. The caller's buffer must have room for as many, and it stays
    // untouched when reading fails.
    std::vector<Other<Number>> numbers(std::size_t{count} * CacheDataKind(type).mNumbers);
    if (!GetArray(cache, channel, time, numbers.data(), count, status)) return false;
    Convert(numbers.data(), numbers.size(), buffer);
    return true;
}

template <typename Number>
bool WriteNumbers(awCacheFileInterface& cache, int channel, DataType type, int time, Number* buffer,
                  unsigned count) {
    const unsigned index = static_cast<unsigned>(channel);
    // Matching numbers go to the cache straight from the caller's buffer; others are converted
    // into a temporary array first. The type must have passed FindType for the same Number.
    if (Holds<Number>(type)) return cache.addArrayData(index, time, buffer, count);
    std::vector<Other<Number>> numbers(std::size_t{count} * CacheDataKind(type).mNumbers);
    Convert(buffer, numbers.size(), numbers.data());
    return cache.addArrayData(index, time, numbers.data(), count);
}

// The write of one array, with its time around it when the caller didn't begin one.
template <typename Number>
bool WriteAt(const FbxCache& cache, FbxCache_internal* internal, int channel, const FbxTime& time,
             Number* buffer, unsigned count, FbxStatus* status) {
    SucceedCache(status);
    // A null buffer is accepted with a count of 0 only, which writes an array without elements.
    if (!buffer && count > 0) return FailCache(status, FbxStatus::eInvalidParameter);
    awCacheFileInterface* described = OpenToWrite(cache, internal, status);
    if (!described) return false;
    // The time is checked before ToCacheTime turns it into ticks further down, so a time that the
    // cache can't express never starts a frame.
    if (!IsCacheTime(time)) return FailCache(status, FbxStatus::eInvalidParameter);
    // Beginning a frame empties its file: what can't be written is refused before.
    DataType type;
    if (!FindType<Number>(*described, channel, type, status)) return false;
    // mWriting is set by BeginWriteAt. While it is set, this call adds its array to the caller's
    // frame and leaves the ending to EndWriteAt; otherwise it begins and ends a frame of its own.
    const bool begins = !internal->mWriting;
    // With several channels, a frame begun for each call would empty what the previous call wrote
    // for another channel. Such caches need BeginWriteAt, one Write for each channel, then
    // EndWriteAt.
    if (begins && described->numChannels() > 1) return FailCache(status, "BeginWriteAt not called");
    const int ticks = ToCacheTime(time);
    if (begins) described->beginWriteAtTime(ticks);
    const bool written = WriteNumbers(*described, channel, type, ticks, buffer, count);
    // Computed apart from the result of the write, so that a frame begun here is also ended when
    // adding the array failed.
    const bool ended = !begins || described->endWriteAtTime();
    return (written && ended) || FailCache(status, cachemessages::kWriting);
}

}  // namespace

// ---- By time

bool FbxCache::Read(int channel, FbxTime& time, int* buffer, unsigned count, FbxStatus* status) {
    awCacheFileInterface* described = OpenedDescription(*this, mInternal.get(), status);
    return described && ReadNumbers(*described, channel, time, buffer, count, status);
}

bool FbxCache::Read(int channel, FbxTime& time, double* buffer, unsigned count, FbxStatus* status) {
    awCacheFileInterface* described = OpenedDescription(*this, mInternal.get(), status);
    return described && ReadNumbers(*described, channel, time, buffer, count, status);
}

bool FbxCache::Read(int channel, FbxTime& time, float* buffer, unsigned count, FbxStatus* status) {
    // Alembic archives have no description and are read through their own interface, in this float
    // overload alone. The int and double overloads go to OpenedDescription whatever the format.
    if (GetCacheFileFormat() == eAlembic) {
        SucceedCache(status);
        if (!IsOpen()) return FailCache(status, cachemessages::kNotOpened);
        return mInternal->mArchive->GetChannelBuffer(static_cast<unsigned>(channel), buffer, count, time) ||
               FailCache(status, cachemessages::kReading);
    }
    awCacheFileInterface* described = OpenedDescription(*this, mInternal.get(), status);
    return described && ReadNumbers(*described, channel, time, buffer, count, status);
}

bool FbxCache::BeginWriteAt(FbxTime& time, FbxStatus* status) {
    awCacheFileInterface* described = OpenToWrite(*this, mInternal.get(), status);
    if (!described) return false;
    if (!IsCacheTime(time)) return FailCache(status, FbxStatus::eInvalidParameter);
    // Keeps the outcome, not just the attempt: after a failed begin mWriting is false, and a later
    // Write doesn't take the frame for begun.
    mInternal->mWriting = described->beginWriteAtTime(ToCacheTime(time));
    return mInternal->mWriting || FailCache(status, cachemessages::kWriting);
}

bool FbxCache::EndWriteAt(FbxStatus* status) {
    awCacheFileInterface* described = OpenToWrite(*this, mInternal.get(), status);
    if (!described) return false;
    // Cleared before the frame is ended, so even a failed ending leaves the cache ready for a new
    // BeginWriteAt.
    mInternal->mWriting = false;
    return described->endWriteAtTime() || FailCache(status, cachemessages::kWriting);
}

bool FbxCache::Write(int channel, FbxTime& time, int* buffer, unsigned count, FbxStatus* status) {
    return WriteAt(*this, mInternal.get(), channel, time, buffer, count, status);
}

bool FbxCache::Write(int channel, FbxTime& time, double* buffer, unsigned count, FbxStatus* status) {
    return WriteAt(*this, mInternal.get(), channel, time, buffer, count, status);
}

bool FbxCache::Write(int channel, FbxTime& time, float* buffer, unsigned count, FbxStatus* status) {
    return WriteAt(*this, mInternal.get(), channel, time, buffer, count, status);
}

// ---- By number

bool FbxCache::Read(unsigned frame, double* buffer, unsigned pointCount, FbxStatus* status) {
    awPointCache2IO* points = OpenedPoints(*this, mInternal.get(), eReadOnly, status);
    if (!points) return false;
    // Memory only for a sample that is there.
    std::vector<float>& sample = mInternal->mSample;
    // The frame has to fit the int that HasSample takes, and pointCount must equal the cache's own
    // number of points: a smaller buffer isn't filled in part.
    const bool there = frame <= INT32_MAX && points->HasSample(static_cast<int>(frame)) &&
                       pointCount == static_cast<unsigned>(points->numPoints);
    const std::size_t numbers = std::size_t{pointCount} * 3;
    // mSample is kept between calls and only grows, so reading frame after frame allocates once.
    // It can be longer than this sample, which is why the conversion below goes by numbers and not
    // by its size.
    if (there && sample.size() < numbers) sample.resize(numbers);
    if (!there || !points->readSample(frame, sample.data(), pointCount))
        return FailCache(status, cachemessages::kReading);
    Convert(sample.data(), numbers, buffer);
    return SucceedCache(status);
}

bool FbxCache::Write(unsigned frame, double* buffer, FbxStatus* status) {
    if (!buffer) return FailCache(status, FbxStatus::eInvalidParameter);
    awPointCache2IO* points = OpenedPoints(*this, mInternal.get(), eWriteOnly, status);
    if (!points) return false;
    std::vector<float>& sample = mInternal->mSample;
    // The caller gives no count: the buffer must hold three doubles for each point of the cache,
    // 300 for 100 points.
    const std::size_t numbers = static_cast<std::size_t>(points->numPoints) * 3;
    if (sample.size() < numbers) sample.resize(numbers);
    Convert(buffer, numbers, sample.data());
    if (frame > INT32_MAX || !points->writeSample(static_cast<int>(frame), sample.data()))
        return FailCache(status, cachemessages::kWriting);
    return SucceedCache(status);
}

// ---- Whole samples

bool FbxCache_internal::Buffer::Resize(std::uint64_t bytes, std::uint64_t floats) {
    try {
        // Both areas only grow, so a smaller sample reuses the memory of a larger one. Growing can
        // move them, which makes pointers taken earlier invalid. If the second area fails after
        // the first has grown, the first keeps its new size.
        if (mBytes.size() < bytes) mBytes.resize(bytes);
        if (mFloats.size() < floats) mFloats.resize(floats);
    } catch (const std::bad_alloc&) {
        return false;
    } catch (const std::length_error&) {
        return false;
    }
    return true;
}

bool FbxCache::AllocateReadBuffer(unsigned componentSize, unsigned componentsPerElement,
                                  unsigned elementCount, bool withFloatBuffer) {
    // Multiplied in 64 bits: 3 components of 2000000000 elements are 6000000000 numbers and are
    // refused, where 32 bits would wrap to 1705032704 and pass. The limit also lets the number be
    // handed out as an unsigned count.
    const std::uint64_t numbers = std::uint64_t{componentsPerElement} * elementCount;
    if (componentSize == 0 || numbers == 0 || numbers > UINT32_MAX) return false;
    if (!mInternal) mInternal.reset(new FbxCache_internal);
    // The second area has one float for each number and is asked for when the stored numbers must
    // be converted before they are handed out.
    return mInternal->mBuffer.Resize(numbers * componentSize, withFloatBuffer ? numbers : 0);
}

namespace {

// A sample in the cache's memory: how its numbers lie there, and whether they were read.
struct Sample {
    // Counts single numbers over the whole sample, elements times numbers per element. mRead stays
    // false in an empty Sample, which is how the three functions below report failure.
    unsigned mNumbers = 0;
    DataType mType = awCacheData::kUnknownData;
    bool mRead = false;
};

Sample ReadDescribedCache(FbxCache& cache, FbxCache_internal& internal, const FbxTime& time, unsigned channel,
                          bool reads) {
    DataType type;
    unsigned length;
    awCacheFileInterface& described = *internal.mDescribed;
    if (!described.channelDataType(channel, type) ||
        !described.getArrayLengthAtTime(channel, ToCacheTime(time), length))
        return {};
    const awCacheDataKind& kind = CacheDataKind(type);
    // Only these two types can be handed out as they lie in memory. For the others the float area
    // is allocated too, and Read converts into it.
    const bool floats = type == awCacheData::kFloatArray || type == awCacheData::kFloatVectorArray;
    // A sample without elements takes no memory, but damaged ones look like it.
    if (length > 0 && !cache.AllocateReadBuffer(kind.mNumberSize, kind.mNumbers, length, !floats)) return {};
    // When only the count is wanted, a sample with elements isn't read. One with length 0 is read
    // in both cases, since only that tells an empty sample from a damaged one.
    const bool read = (!reads && length > 0) || GetArray(described, static_cast<int>(channel), time,
                                                         internal.mBuffer.mBytes.data(), length);
    return {length * kind.mNumbers, type, read};
}

Sample ReadPointCache(FbxCache& cache, FbxCache_internal& internal, const FbxTime& time, bool reads) {
    awPointCache2IO& points = *internal.mPoints;
    unsigned count = static_cast<unsigned>(points.numPoints);
    // The time's frame count serves as the number of the sample. It is checked only when data is
    // wanted, as the number of points is the same for all samples.
    const std::int64_t frame = time.GetFrameCount();
    if (internal.mOpenFlag != FbxCache::eReadOnly || count == 0) return {};
    if (reads && (frame < 0 || frame > INT32_MAX || !points.HasSample(static_cast<int>(frame)))) return {};
    if (!cache.AllocateReadBuffer(sizeof(float), 3, count, false)) return {};
    float* buffer = reinterpret_cast<float*>(internal.mBuffer.mBytes.data());
    return {count * 3, awCacheData::kFloatVectorArray,
            !reads || points.readSample(static_cast<unsigned>(frame), buffer, count)};
}

Sample ReadAlembicCache(FbxCache& cache, FbxCache_internal& internal, const FbxTime& time, unsigned channel,
                        bool reads) {
    AlembicInterface& archive = *internal.mArchive;
    const unsigned size = archive.GetChannelTypeSize(channel),
                   numbers = archive.GetChannelDataLength(channel);
    const unsigned length = archive.GetChannelBufferLength(channel);
    // Testing numbers first protects the division, which turns the size of an element into that of
    // one number: 12 bytes with 3 numbers give 4. A length of 0 is refused by AllocateReadBuffer,
    // so it counts as a failure here.
    if (numbers == 0 ||
        !cache.AllocateReadBuffer(size / numbers, numbers, length, !archive.GetChannelTypeIsFloat(channel)))
        return {};
    float* buffer = reinterpret_cast<float*>(internal.mBuffer.mBytes.data());
    return {length * numbers, awCacheData::kFloatArray,
            !reads || archive.GetChannelBuffer(channel, buffer, length, time)};
}

}  // namespace

// A null buffer asks for the count alone. Otherwise the pointer leads into memory that the cache
// owns, and the next such Read or AllocateReadBuffer can overwrite or move it. The count is in
// numbers: 10 vectors of 3 give 30. On failure it is 0 and the pointer null.
bool FbxCache::Read(float** buffer, unsigned& count, const FbxTime& time, unsigned channel) {
    if (buffer) *buffer = nullptr;
    count = 0;
    if (!IsOpen()) return false;
    const EFileFormat format = GetCacheFileFormat();
    const bool reads = buffer != nullptr;
    const Sample sample = format == eAlembic ? ReadAlembicCache(*this, *mInternal, time, channel, reads)
                          : format == ePointCache2
                              ? ReadPointCache(*this, *mInternal, time, reads)
                              : ReadDescribedCache(*this, *mInternal, time, channel, reads);
    if (!sample.mRead) return false;
    count = sample.mNumbers;
    if (!reads) return true;
    // Taken only now, because the reading above may have moved both areas.
    char* bytes = mInternal->mBuffer.mBytes.data();
    float* floats = mInternal->mBuffer.mFloats.data();
    *buffer = floats;
    if (sample.mType == awCacheData::kInt32Array)
        Convert(reinterpret_cast<const int*>(bytes), count, floats);
    else if (CacheDataKind(sample.mType).mNumberSize == sizeof(double))
        Convert(reinterpret_cast<const double*>(bytes), count, floats);
    else
        *buffer = reinterpret_cast<float*>(bytes);
    return true;
}

// ---- Conversions

bool FbxCache::ConvertFromPC2ToMC(EMCFileCount fileCount, double samplingFrameRate,
                                  EMCBinaryFormat binaryFormat, FbxStatus* status) {
    const int ticks = CacheTicksPerFrame(samplingFrameRate);
    if (ticks == 0) return FailCache(status, cachemessages::kRate);
    if (GetCacheFileFormat() != ePointCache2) return FailCache(status, cachemessages::kFormat);
    const std::string path = FindFile(status);
    // FindFile was given the status, so its failure is passed on without another message.
    if (path.empty()) return false;
    const auto files = fileCount == eMCOneFilePerFrame ? awCacheFileInterface::kFormatOneFilePerFrame
                                                       : awCacheFileInterface::kFormatOneFile;
    // Works on the file, not on the open cache. The new files take the folder and base name of the
    // old one, and a binaryFormat of zero selects mcc.
    const bool converted = awCacheFileInterface::convertFromPc2(path.c_str(), CacheFolder(path).c_str(),
                                                                CacheBaseName(path).c_str(), files,
                                                                binaryFormat ? "mcx" : "mcc", ticks);
    return converted ? SucceedCache(status) : FailCache(status, "Conversion from PC2 to MC failed");
}

bool FbxCache::ConvertFromMCToPC2(double samplingFrameRate, unsigned channel, FbxStatus* status) {
    const int ticks = CacheTicksPerFrame(samplingFrameRate);
    if (ticks == 0) return FailCache(status, cachemessages::kRate);
    if (GetCacheFileFormat() != eDescribedCache) return FailCache(status, cachemessages::kFormat);
    const std::string path = FindFile(status);
    if (path.empty()) return false;
    const std::string folder = CacheFolder(path), base = CacheBaseName(path);
    // The result lies beside the description under the same base name: walk gives walk.pc2. Folder
    // and name are joined without a separator, so the folder has to end in one.
    const bool converted = awCacheFileInterface::convertToPc2((folder + base + ".pc2").c_str(),
                                                              folder.c_str(), base.c_str(), channel, ticks);
    return converted ? SucceedCache(status) : FailCache(status, "Conversion from MC to PC2 failed");
}

}  // namespace fbxsdk
