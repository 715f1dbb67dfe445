/*
 * Opens and closes a cache in one of three formats, and supplies the path and time helpers that
 * its operations share. Each public way to open packs its arguments into an Opening; OpenFile then
 * checks format, flag and rate, settles the path, closes what was open and hands over to the code
 * for the format. A new back end moves into mInternal only after it has opened, so a failed
 * opening leaves the cache closed rather than half open. Whether a cache counts as open depends on
 * the format property and the back end together, so both must agree before an operation gets a
 * back end.
 */
#include "fbxsdk/rigging/fbxcache.h"

#include <algorithm>
#include <cmath>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/rigging/fbxcache_internal.h"

namespace fbxsdk {

// What a cache is opened with.
struct FbxCache::Opening {
    // The callers fill this struct by position, so the order of the fields is part of the
    // contract: a new field belongs at the end, or every braced list has to change with it.
    EOpenFlag mFlag = eReadOnly;
    EMCFileCount mFileCount = eMCOneFile;
    // The default has to pass the rate check in OpenFile, which also runs for reading, where no
    // rate is given.
    double mSamplingFrameRate = 1;
    const char* mChannelName = nullptr;
    const char* mInterpretation = nullptr;
    unsigned mSampleCount = 0;
    unsigned mPointCount = 0;
    double mFrameStartOffset = 0;
    EMCDataType mDataType = eDoubleVectorArray;
    EMCBinaryFormat mBinaryFormat = eMCX;
};

namespace {

const char* Extension(FbxCache::EFileFormat format) {
    return format == FbxCache::ePointCache2 ? ".pc2" : format == FbxCache::eDescribedCache ? ".xml" : ".abc";
}

// Any extension in the path is replaced: "/a/body.mcx" becomes "/a/body.xml" for a described
// cache.
std::string WithExtension(const std::string& path, FbxCache::EFileFormat format) {
    return CacheFolder(path) + CacheBaseName(path) + Extension(format);
}

bool FailToRead(FbxStatus* status, const std::string& path) {
    return FailCache(status, ("Cache file or its data is missing or damaged: " + path).c_str());
}

}  // namespace

// ---- Names and times

std::string CachePath(const FbxString& name) {
    std::string path = name.Buffer();
    std::replace(path.begin(), path.end(), '\\', '/');
    return path;
}

std::string CacheFolder(const std::string& path) {
    return path.substr(0, path.rfind('/') + 1);  // none: npos + 1 is 0
}

// Cutting the folder off first keeps a dot in a folder's name from counting. Only the last
// extension goes: "v1.0/body.left.pc2" gives "body.left", and a name without a dot stays whole.
std::string CacheBaseName(const std::string& path) {
    const std::string file = path.substr(path.rfind('/') + 1);
    return file.substr(0, file.rfind('.'));
}

// The division drops the remainder toward zero, so 35,280 ticks become 1. Clamping happens in 64
// bits before the cast, so times beyond the range end at its limits instead of wrapping.
int ToCacheTime(const FbxTime& time) {
    return static_cast<int>(std::clamp<std::int64_t>(time.Get() / kTicksPerCacheTick, INT32_MIN, INT32_MAX));
}

// A rate of 24 gives 250 ticks, and 29.97 gives 200 because the fraction is cut. Rates above 6000
// fall below one tick and give 0, as do zero and not a number. The range is tested on the double
// because converting a larger one to int is undefined.
int CacheTicksPerFrame(double frameRate) {
    const double ticks = 6000 / frameRate;
    return ticks >= 1 && ticks < 2147483648.0 ? static_cast<int>(ticks) : 0;
}

// ---- The object

void FbxCache::InternalDeleter::operator()(FbxCache_internal* internal) const {
    // The header only declares FbxCache_internal. Deleting it here, where the type is complete,
    // lets the header hold it in a unique_ptr.
    delete internal;
}

void FbxCache::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxCache::CacheFileName>, "CacheFileName", &FbxStringDT},
        {FbxMember<&FbxCache::CacheAbsoluteFileName>, "CacheAbsoluteFileName", &FbxStringDT},
        {FbxMember<&FbxCache::CacheFileType>, "CacheFileType", &FbxEnumDT, eUnknownFileFormat},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

// A cache that is still being written gets its description: without it the data is unreadable.
void FbxCache::Destruct(bool recursive) {
    // This has to come before the reset, since it finishes the file through the back end that
    // mInternal owns. No status is passed, so a failed write goes unreported here.
    CloseFile();
    mInternal.reset();
    FbxObject::Destruct(recursive);
}

bool FbxCache::SetCacheFileFormat(EFileFormat format, FbxStatus* status) {
    // Only the property changes. A back end opened under another format stays in mInternal, where
    // IsOpen doesn't count it, until CloseFile or the next opening ends it.
    CacheFileType.Set(format);
    return SucceedCache(status);
}

FbxCache::EFileFormat FbxCache::GetCacheFileFormat() const {
    return CacheFileType.Get();
}

void FbxCache::SetCacheFileName(const char* relativeName, const char* absoluteName, FbxStatus* status) {
    // An open back end keeps the file it has; new names matter for the next opening.
    // GetCacheDataFileName, however, uses the relative name at once.
    CacheFileName.Set(relativeName);
    CacheAbsoluteFileName.Set(absoluteName);
    SucceedCache(status);
}

void FbxCache::GetCacheFileName(FbxString& relativeName, FbxString& absoluteName) const {
    relativeName = CacheFileName.Get();
    absoluteName = CacheAbsoluteFileName.Get();
}

// ---- Opening

bool FbxCache::OpenFileForRead(FbxStatus* status) {
    return OpenFile({}, status);
}

bool FbxCache::OpenFileForWrite(EMCFileCount fileCount, double samplingFrameRate, const char* channelName,
                                EMCBinaryFormat binaryFormat, EMCDataType dataType,
                                const char* interpretation, FbxStatus* status) {
    return OpenFile({eWriteOnly, fileCount, samplingFrameRate, channelName, interpretation, 0, 0, 0, dataType,
                     binaryFormat},
                    status);
}

bool FbxCache::OpenFileForWrite(double frameStartOffset, double samplingFrameRate, unsigned sampleCount,
                                unsigned pointCount, FbxStatus* status) {
    // The list stops early: data type and binary format keep their defaults, which OpenPoints
    // doesn't look at. The rate is only checked by OpenFile and isn't passed on to the file.
    return OpenFile({eWriteOnly, eMCOneFile, samplingFrameRate, nullptr, nullptr, sampleCount, pointCount,
                     frameStartOffset},
                    status);
}

// The test for existence uses the format's extension, but the path returned keeps its own. With
// "D:\caches\body.mcx" and a described cache, "D:/caches/body.xml" is looked for and
// "D:/caches/body.mcx" is returned.
std::string FbxCache::FindFile(FbxStatus* status) const {
    const EFileFormat format = GetCacheFileFormat();
    const std::string absolute = CachePath(CacheAbsoluteFileName.Get());
    const std::string first = WithExtension(absolute, format);
    if (FbxFileUtils::Exist(first.c_str())) return absolute;
    const std::string relative = CachePath(FbxPathUtils::Resolve(CacheFileName.Get()));
    const std::string second = WithExtension(relative, format);
    if (FbxFileUtils::Exist(second.c_str())) return relative;
    FailCache(status, ("Cache file not found: " + first + ", " + second).c_str());
    return {};
}

bool FbxCache::OpenFile(const Opening& opening, FbxStatus* status) {
    SucceedCache(status);
    const EFileFormat format = GetCacheFileFormat();
    if (format == eUnknownFileFormat) return FailCache(status, cachemessages::kFormat);
    // A second opening with the same flag succeeds and ignores its other arguments. With the other
    // flag it fails, and the caller has to close first.
    if (IsOpen()) return mInternal->mOpenFlag == opening.mFlag || FailCache(status, cachemessages::kFlag);
    // Not a number is no rate, either.
    if (!(opening.mSamplingFrameRate >= 2.220446049250313e-16))
        return FailCache(status, cachemessages::kRate);
    const std::string path =
        opening.mFlag == eReadOnly ? FindFile(status) : CachePath(CacheAbsoluteFileName.Get());
    // FindFile has already put the reason into the status. Returning before CloseFile leaves alone
    // whatever is open under another format.
    if (opening.mFlag == eReadOnly && path.empty()) return false;
    // What is open in a format that was set before gets its end.
    CloseFile();
    if (!mInternal) mInternal.reset(new FbxCache_internal);
    // CloseFile reads the old flag to decide whether a file needs finishing, so the new flag may
    // only be stored after it.
    mInternal->mOpenFlag = opening.mFlag;
    switch (format) {
        case eDescribedCache:
            return OpenDescription(opening, path, status);
        case ePointCache2:
            return OpenPoints(opening, path, status);
        case eAlembic: {
            if (opening.mFlag != eReadOnly)
                return FailCache(status, "Alembic Cache file write is not supported");
            auto archive = std::make_unique<AlembicInterface>(true);
            if (!archive->Open(path.c_str(), 1)) return FailToRead(status, path);
            mInternal->mArchive = std::move(archive);
            return true;
        }
        default:
            return FailCache(status, cachemessages::kFormat);
    }
}

bool FbxCache::OpenDescription(const Opening& opening, const std::string& path, FbxStatus* status) {
    const std::string folder = CacheFolder(path), base = CacheBaseName(path);
    auto cache = std::make_unique<awCacheFileInterface>();
    if (opening.mFlag == eReadOnly) {
        if (!cache->initFileRead(base.c_str(), folder.c_str())) return FailToRead(status, path);
        mInternal->mDescribed = std::move(cache);
        return true;
    }
    // Some rates pass the check in OpenFile and still fail here: 10,000 would be 0.6 of a tick,
    // which counts as 0.
    const int ticks = CacheTicksPerFrame(opening.mSamplingFrameRate);
    if (ticks == 0) return FailCache(status, cachemessages::kRate);
    // The fallback points into base, which has to outlive both addChannel calls below.
    const char* channel = opening.mChannelName ? opening.mChannelName : base.c_str();
    const char* interpretation = opening.mInterpretation ? opening.mInterpretation : "Points";
    // The cast relies on both enums numbering their types alike; GetChannelDataType casts back in
    // the same way.
    const auto type = static_cast<awCacheData::awCacheDataType>(opening.mDataType);
    const auto files = opening.mFileCount == eMCOneFilePerFrame ? awCacheFileInterface::kFormatOneFilePerFrame
                                                                : awCacheFileInterface::kFormatOneFile;
    // Names that a description can't hold are found before any file is made.
    unsigned index;
    // The conditions run in order: the trial on a temporary object precedes initFileWrite, and the
    // last addChannel puts the channel into the real cache. The index isn't needed afterwards.
    if (path.empty() || !awCacheFileInterface().addChannel(channel, interpretation, type, index) ||
        !cache->initFileWrite(folder.c_str(), base.c_str(), files, opening.mBinaryFormat ? "mcx" : "mcc",
                              ticks) ||
        !cache->addChannel(channel, interpretation, type, index))
        return FailCache(status, ("Cache file could not be created: " + folder + base).c_str());
    mInternal->mDescribed = std::move(cache);
    return true;
}

bool FbxCache::OpenPoints(const Opening& opening, const std::string& path, FbxStatus* status) {
    auto points = std::make_unique<awPointCache2IO>();
    if (opening.mFlag == eReadOnly) {
        // A failed initialize may leave a file version above 1, and that alone selects the message
        // about versions.
        if (!points->initialize(path.c_str(), awPointCache2IO::kReadMode))
            return points->fileVersion > 1 ? FailCache(status, "Unsupported file version")
                                           : FailToRead(status, path);
    } else if (opening.mPointCount > INT32_MAX || opening.mSampleCount > INT32_MAX ||
               !points->initialize(path.c_str(), awPointCache2IO::kWriteMode) ||
               !points->beginWriteData(static_cast<int>(opening.mPointCount),
                                       static_cast<int>(opening.mSampleCount),
                                       static_cast<float>(opening.mFrameStartOffset), 1.0f)) {
        // Counts above 2,147,483,647 end here too. They are tested before initialize runs, since
        // the casts to int would turn them negative.
        return FailCache(
            status, ("Cache file could not be created: " + CacheFolder(path) + CacheBaseName(path)).c_str());
    }
    mInternal->mPoints = std::move(points);
    return true;
}

bool FbxCache::IsOpen(FbxStatus* status) const {
    SucceedCache(status);
    const EFileFormat format = GetCacheFileFormat();
    const bool open = mInternal && ((format == ePointCache2 && mInternal->mPoints) ||
                                    (format == eDescribedCache && mInternal->mDescribed) ||
                                    (format == eAlembic && mInternal->mArchive));
    return open || FailCache(status, cachemessages::kFormat);
}

awCacheFileInterface* OpenedDescription(const FbxCache& cache, FbxCache_internal* internal,
                                        FbxStatus* status) {
    // The pointer still belongs to internal and is good until the cache is closed. Either open
    // flag will do, unlike in OpenedPoints.
    SucceedCache(status);
    const bool right = cache.GetCacheFileFormat() == FbxCache::eDescribedCache;
    if (right && internal && internal->mDescribed) return internal->mDescribed.get();
    FailCache(status, right ? cachemessages::kNotOpened : cachemessages::kFormat);
    return nullptr;
}

awPointCache2IO* OpenedPoints(const FbxCache& cache, FbxCache_internal* internal, FbxCache::EOpenFlag flag,
                              FbxStatus* status) {
    SucceedCache(status);
    const bool right = cache.GetCacheFileFormat() == FbxCache::ePointCache2;
    const bool open = right && internal && internal->mPoints;
    if (open && internal->mOpenFlag == flag) return internal->mPoints.get();
    // The most specific reason wins: a point cache open for writing but asked for reading gives
    // kFlag, a closed one kNotOpened, and another format kFormat.
    FailCache(status, open    ? cachemessages::kFlag
                      : right ? cachemessages::kNotOpened
                              : cachemessages::kFormat);
    return nullptr;
}

bool FbxCache::CloseFile(FbxStatus* status) {
    SucceedCache(status);
    if (!mInternal) return true;
    mInternal->mWriting = false;
    bool written = true;
    // Only written files need an end. At most one back end is there, so the second result doesn't
    // hide the first; with none, closing succeeds.
    if (mInternal->mOpenFlag == eWriteOnly) {
        if (mInternal->mDescribed) written = mInternal->mDescribed->endFileWrite();
        if (mInternal->mPoints) written = mInternal->mPoints->endWriteData();
    }
    // The back ends go even when writing failed, but mInternal itself stays, so its sample memory
    // serves the next opening.
    mInternal->mDescribed.reset();
    mInternal->mPoints.reset();
    mInternal->mArchive.reset();
    return written || FailCache(status, cachemessages::kWriting);
}

}  // namespace fbxsdk
