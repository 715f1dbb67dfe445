// What an open cache works with, and the checks that its operations share.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "cache/alembic/fbxalembicinterface.h"
#include "components/aw/awCache/awCacheFileInterface.h"
#include "components/aw/awCache/awPointCache2IO.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/rigging/fbxcache.h"

namespace fbxsdk {

// At most the back end of the cache's format is there; then the cache is open.
struct FbxCache_internal {
    // Memory that whole samples are read into. It only grows.
    struct Buffer {
        std::vector<char> mBytes;
        std::vector<float> mFloats;

        // False when so much can't be had.
        bool Resize(std::uint64_t bytes, std::uint64_t floats);
    };

    FbxCache::EOpenFlag mOpenFlag = FbxCache::eReadOnly;
    bool mWriting = false;  // between BeginWriteAt and EndWriteAt
    std::unique_ptr<awCacheFileInterface> mDescribed;
    std::unique_ptr<awPointCache2IO> mPoints;
    std::unique_ptr<AlembicInterface> mArchive;
    std::vector<float> mSample;  // of a point cache
    Buffer mBuffer;
};

namespace cachemessages {
inline constexpr char kFormat[] = "Invalid/unspecified cache format";
inline constexpr char kNotOpened[] = "Cache file not opened";
inline constexpr char kFlag[] = "Invalid open flag";
inline constexpr char kRate[] = "Invalid sampling rate";
inline constexpr char kReading[] = "Error reading sample data";
inline constexpr char kWriting[] = "Error writing sample data";
}  // namespace cachemessages

// Put a failure into the status, if there is one, and answer false. No operation fails in another way: a
// caller who gets false always has a code and a text.
inline bool FailCache(FbxStatus* status, const char* message) {
    if (status) status->SetCode(FbxStatus::eUnknownError, "%s", message);
    return false;
}
inline bool FailCache(FbxStatus* status, FbxStatus::EStatusCode code) {
    if (status) status->SetCode(code);
    return false;
}
inline bool SucceedCache(FbxStatus* status) {
    if (status) status->Clear();
    return true;
}

// The back end of a format, for point caches one that was opened in that way. Null when it isn't open, with
// the reason in the status.
awCacheFileInterface* OpenedDescription(const FbxCache& cache, FbxCache_internal* internal,
                                        FbxStatus* status);
awPointCache2IO* OpenedPoints(const FbxCache& cache, FbxCache_internal* internal, FbxCache::EOpenFlag flag,
                              FbxStatus* status);

// Times of a description count 6,000 a second. Beyond 32 bits of them there is no such time.
inline constexpr std::int64_t kTicksPerCacheTick = 23520;
inline FbxTime FromCacheTime(std::int64_t time) {
    return FbxTime(time * kTicksPerCacheTick);
}
inline bool IsCacheTime(const FbxTime& time) {
    const std::int64_t ticks = time.Get() / kTicksPerCacheTick;
    return ticks >= INT32_MIN && ticks <= INT32_MAX;
}
// The nearest one.
int ToCacheTime(const FbxTime& time);

// The ticks of a frame; 0 for rates that no description can hold.
int CacheTicksPerFrame(double frameRate);

// A path with "/" between its parts, and those parts. The folder ends in "/", or is empty.
std::string CachePath(const FbxString& name);
std::string CacheFolder(const std::string& path);
std::string CacheBaseName(const std::string& path);

}  // namespace fbxsdk
