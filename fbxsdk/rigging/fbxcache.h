// Names a vertex cache on disk: where it lies and of which format it is. One thread at a time.
#pragma once

#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxCache : public FbxObject {
    FBX_OBJECT(FbxCache, FbxObject);

public:
    enum EFileFormat : int {
        eUnknownFileFormat = 0,
        ePointCache2 = 1,     // one ".pc2" file
        eDescribedCache = 2,  // an XML description beside its data files
        eAlembic = 3          // an ".abc" archive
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
    // The name relative to the document, and the absolute one.
    void SetCacheFileName(const char* relativeName, const char* absoluteName, FbxStatus* status = nullptr);
    void GetCacheFileName(FbxString& relativeName, FbxString& absoluteName) const;

    FbxPropertyT<FbxString> CacheFileName;
    FbxPropertyT<FbxString> CacheAbsoluteFileName;
    FbxPropertyT<EFileFormat> CacheFileType;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
