/*
 * Reads and writes point-cache files through one C stream, with the header's values kept in the
 * object. For reading, initialize loads and checks the header, after which samples can be read in
 * any order. For writing, initialize only creates the file, beginWriteData puts down the header,
 * and writeSample appends the samples one by one until endWriteData closes the stream.
 */
#include "components/aw/awCache/awPointCache2IO.h"

#include <sys/stat.h>

#include <bit>
#include <climits>
#include <cstdint>
#include <cstring>

namespace fbxsdk {

namespace {

static_assert(std::endian::native == std::endian::little, "numbers are written as they lie in memory");

// Eleven characters and the closing zero fill the 12 bytes. All 12 are written, but reading
// compares only the first 11.
constexpr char kPointCacheSignature[12] = "POINTCACHE2";
constexpr std::uint64_t kPointSize = 3 * sizeof(float);
// More points than this have no sample whose numbers an int can count.
constexpr int kMostPoints = INT_MAX / 6;

template <typename Value>
bool ReadValue(std::FILE* file, Value& value) {
    return std::fread(&value, sizeof value, 1, file) == 1;
}
template <typename Value>
bool WriteValue(std::FILE* file, const Value& value) {
    return std::fwrite(&value, sizeof value, 1, file) == 1;
}

}  // namespace

bool awPointCache2IO::initialize(const char* path, openMode mode) {
    file = std::fopen(path, mode == kReadMode ? "rb" : "wb");
    // A file opened for writing is empty and has no header to check yet.
    if (!file || mode != kReadMode) return file != nullptr;
    char signature[sizeof kPointCacheSignature];
    return ReadValue(file, signature) && std::memcmp(signature, kPointCacheSignature, 11) == 0 &&
           ReadValue(file, fileVersion) && fileVersion == 1 && ReadValue(file, numPoints) && numPoints >= 1 &&
           numPoints <= kMostPoints && ReadValue(file, startFrame) && ReadValue(file, sampleRate) &&
           sampleRate > 0 && ReadValue(file, numSamples) && numSamples > 0;
}

bool awPointCache2IO::HasSample(int index) const {
    struct stat status;
    if (!file || index < 0 || index >= numSamples || ::fstat(::fileno(file), &status) != 0) return false;
    // The header only claims a number of samples, so the end is compared with the real file size.
    // With 100 points a sample takes 1,200 bytes, and sample 2 ends at 32 + 3 * 1,200 = 3,632.
    const std::uint64_t end =
        headerSize() + (std::uint64_t(index) + 1) * std::uint64_t(numPoints) * kPointSize;
    return end <= static_cast<std::uint64_t>(status.st_size);
}

bool awPointCache2IO::readSample(unsigned index, float* buffer, unsigned& pointCount) {
    if (!file || numSamples <= 0 || index >= static_cast<unsigned>(numSamples)) return false;
    // Nothing is read on a mismatch, so a buffer made for another count isn't overrun. Passing 0
    // is a way to learn the right count.
    if (pointCount != static_cast<unsigned>(numPoints)) {
        pointCount = static_cast<unsigned>(numPoints);
        return false;
    }
    const std::uint64_t size = pointCount * kPointSize;
    return ::fseeko(file, static_cast<off_t>(headerSize() + index * size), SEEK_SET) == 0 &&
           std::fread(buffer, 1, size, file) == size;
}

bool awPointCache2IO::beginWriteData(int points, int samples, float start, float rate) {
    // Written as a negation so that a rate that is not a number is refused too.
    if (!file || points < 0 || samples < 0 || !(rate > 0)) return false;
    fileVersion = 1;
    numPoints = points;
    startFrame = start;
    sampleRate = rate;
    numSamples = samples;
    nextSample = 0;
    // The order must match the reads in initialize. The signature's 12 bytes and five values of 4
    // bytes make the 32 of headerSize.
    return WriteValue(file, kPointCacheSignature) && WriteValue(file, fileVersion) &&
           WriteValue(file, numPoints) && WriteValue(file, startFrame) && WriteValue(file, sampleRate) &&
           WriteValue(file, numSamples);
}

// Samples are appended without seeking, so only their order puts them where readSample looks. A
// sample written in part would shift all later ones, which is why a failure is final.
bool awPointCache2IO::writeSample(int index, const float* buffer) {
    if (!file || failed || index != nextSample || index >= numSamples) return false;
    const std::uint64_t size = static_cast<std::uint64_t>(numPoints) * kPointSize;
    // What waits in a buffer may still find no room.
    failed = std::fwrite(buffer, 1, size, file) != size || std::fflush(file) != 0;
    if (!failed) ++nextSample;
    return !failed;
}

// Closing can still fail on buffered bytes. The null pointer lets the destructor call this again
// without closing twice.
bool awPointCache2IO::endWriteData() {
    if (file && std::fclose(file) != 0) failed = true;
    file = nullptr;
    return !failed;
}

}  // namespace fbxsdk
