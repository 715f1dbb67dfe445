// Names a vertex cache on disk and gives access to it, in whichever of three formats it is.
//
// A cache is closed until somebody opens it, for reading or for writing; a second opening in the same way
// changes nothing. Formats differ in what they can do: an operation that the format lacks fails with a
// message. Everything that takes a status accepts null. Sample counts count elements, and a vector is one.
// One thread at a time.
#pragma once

#include <memory>

#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

struct FbxCache_internal;

class FbxCache : public FbxObject {
    FBX_OBJECT(FbxCache, FbxObject);

public:
    enum EFileFormat : int {
        eUnknownFileFormat = 0,
        ePointCache2 = 1,     // one ".pc2" file
        eDescribedCache = 2,  // an XML description beside its data files
        eAlembic = 3          // an ".abc" archive; read only
    };
    enum EOpenFlag : int { eReadOnly = 0, eWriteOnly = 1 };
    // ---- Of described caches
    enum EMCFileCount : int { eMCOneFile = 0, eMCOneFilePerFrame = 1 };
    enum EMCDataType : int {
        eUnknownData = 0,
        eDouble = 1,
        eDoubleArray = 2,
        eDoubleVectorArray = 3,
        eInt32Array = 4,
        eFloatArray = 5,
        eFloatVectorArray = 6
    };
    // Data files whose sizes have 32 or 64 bits.
    enum EMCBinaryFormat : int { eMCC = 0, eMCX = 1 };
    enum EMCSamplingType : int { eSamplingRegular = 0, eSamplingIrregular = 1 };

    bool SetCacheFileFormat(EFileFormat format, FbxStatus* status = nullptr);
    EFileFormat GetCacheFileFormat() const;
    // The name relative to the document, and the absolute one. Files keep both as given: set the relative one
    // anew before saving into another folder.
    void SetCacheFileName(const char* relativeName, const char* absoluteName, FbxStatus* status = nullptr);
    void GetCacheFileName(FbxString& relativeName, FbxString& absoluteName) const;

    // ---- Opening and closing

    // Looks for the absolute name, then for the relative one.
    bool OpenFileForRead(FbxStatus* status = nullptr);
    // These begin anew: what the cache held is lost. This one makes a described cache with one channel;
    // without names the channel is called like the file and holds "Points".
    bool OpenFileForWrite(EMCFileCount fileCount, double samplingFrameRate, const char* channelName,
                          EMCBinaryFormat binaryFormat, EMCDataType dataType = eDoubleVectorArray,
                          const char* interpretation = "Points", FbxStatus* status = nullptr);
    // A point cache. Its file lacks the frame rate: when it is read, GetSamplingFrameRate answers 1.
    bool OpenFileForWrite(double frameStartOffset, double samplingFrameRate, unsigned sampleCount,
                          unsigned pointCount, FbxStatus* status = nullptr);
    bool IsOpen(FbxStatus* status = nullptr) const;
    // False when something that was written is lost; the cache is closed all the same.
    bool CloseFile(FbxStatus* status = nullptr);

    // ---- Questions about an open cache

    double GetSamplingFrameRate(FbxStatus* status = nullptr);
    FbxTime GetCacheTimePerFrame(FbxStatus* status = nullptr);
    // -1 when the cache isn't open. Of an archive, those of the object that was last asked for by name.
    int GetChannelCount(FbxStatus* status = nullptr);
    bool GetChannelName(int channel, FbxString& name, FbxStatus* status = nullptr);
    bool GetChannelDataType(int channel, EMCDataType& type, FbxStatus* status = nullptr);
    // -1 when there is none; an empty name asks for the first. An archive's channels have no index before
    // they were asked for here, as "/body/mesh[P]": the object's full name and its property.
    int GetChannelIndex(const char* name, FbxStatus* status = nullptr);
    bool GetAnimationRange(int channel, FbxTime& start, FbxTime& stop, FbxStatus* status = nullptr);
    bool GetChannelSampleCount(int channel, unsigned& count, FbxStatus* status = nullptr);

    // ---- Of described caches only

    bool AddChannel(const char* name, EMCDataType dataType, const char* interpretation, unsigned& channel,
                    FbxStatus* status = nullptr);
    // Without the description.
    int GetCacheDataFileCount(FbxStatus* status = nullptr) const;
    bool GetCacheDataFileName(int index, FbxString& relativeName, FbxString& absoluteName,
                              FbxStatus* status = nullptr);
    bool GetChannelInterpretation(int channel, FbxString& interpretation, FbxStatus* status = nullptr);
    bool GetChannelSamplingType(int channel, EMCSamplingType& type, FbxStatus* status = nullptr);
    bool GetChannelSamplingRate(int channel, FbxTime& rate, FbxStatus* status = nullptr);
    bool GetChannelPointCount(int channel, FbxTime time, unsigned& count, FbxStatus* status = nullptr);
    bool GetCacheType(EMCFileCount& fileCount, FbxStatus* status = nullptr);
    bool EnableMultiChannelFetching(bool enable, FbxStatus* status = nullptr);
    // Channel -1 asks all of them.
    bool GetNextTimeWithData(FbxTime time, FbxTime& next, int channel = -1, FbxStatus* status = nullptr);
    unsigned GetDataCount(int channel, FbxStatus* status = nullptr);
    bool GetDataTime(int channel, unsigned index, FbxTime& time, FbxStatus* status = nullptr);

    // ---- Of point caches open for reading

    unsigned GetSampleCount(FbxStatus* status = nullptr);
    // The numbers of a sample: three for each point.
    unsigned GetPointCount(FbxStatus* status = nullptr);
    double GetFrameStartOffset(FbxStatus* status = nullptr);

    // ---- Samples by time, into and from the caller's memory, but not of point caches. Floats are converted
    // from and to doubles

    bool Read(int channel, FbxTime& time, int* buffer, unsigned count, FbxStatus* status = nullptr);
    bool Read(int channel, FbxTime& time, double* buffer, unsigned count, FbxStatus* status = nullptr);
    // Also from archives.
    bool Read(int channel, FbxTime& time, float* buffer, unsigned count, FbxStatus* status = nullptr);
    // Around the writes of all channels at one time; a cache with a single channel does without.
    bool BeginWriteAt(FbxTime& time, FbxStatus* status = nullptr);
    bool EndWriteAt(FbxStatus* status = nullptr);
    bool Write(int channel, FbxTime& time, int* buffer, unsigned count, FbxStatus* status = nullptr);
    bool Write(int channel, FbxTime& time, double* buffer, unsigned count, FbxStatus* status = nullptr);
    bool Write(int channel, FbxTime& time, float* buffer, unsigned count, FbxStatus* status = nullptr);

    // ---- Samples of point caches by number

    bool Read(unsigned frame, double* buffer, unsigned pointCount, FbxStatus* status = nullptr);
    bool Write(unsigned frame, double* buffer, FbxStatus* status = nullptr);

    // ---- A whole sample of any format as floats, in memory of the cache that the next such read takes
    // again. Point caches take the time's frame at the process-wide rate. A null buffer only asks for the
    // count of numbers

    bool Read(float** buffer, unsigned& count, const FbxTime& time, unsigned channel = 0);
    // Sees to that memory beforehand.
    bool AllocateReadBuffer(unsigned componentSize, unsigned componentsPerElement, unsigned elementCount,
                            bool withFloatBuffer = true);

    // ---- A new cache of the other format beside this one, which stays as it is

    bool ConvertFromPC2ToMC(EMCFileCount fileCount, double samplingFrameRate, EMCBinaryFormat binaryFormat,
                            FbxStatus* status = nullptr);
    bool ConvertFromMCToPC2(double samplingFrameRate, unsigned channel, FbxStatus* status = nullptr);

    FbxPropertyT<FbxString> CacheFileName;
    FbxPropertyT<FbxString> CacheAbsoluteFileName;
    FbxPropertyT<EFileFormat> CacheFileType;

protected:
    void ConstructProperties(bool forceSet) override;
    void Destruct(bool recursive) override;

private:
    struct InternalDeleter {
        void operator()(FbxCache_internal* internal) const;
    };
    struct Opening;

    bool OpenFile(const Opening& opening, FbxStatus* status);
    bool OpenDescription(const Opening& opening, const std::string& path, FbxStatus* status);
    bool OpenPoints(const Opening& opening, const std::string& path, FbxStatus* status);
    // The file to read; empty when neither name leads to one.
    std::string FindFile(FbxStatus* status) const;

    // Null until the cache is opened, or memory for a sample is asked for.
    std::unique_ptr<FbxCache_internal, InternalDeleter> mInternal;
};

}  // namespace fbxsdk
