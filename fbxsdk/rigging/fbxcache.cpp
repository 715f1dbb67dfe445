#include "fbxsdk/rigging/fbxcache.h"

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxCache::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxCache::CacheFileName>, "CacheFileName", &FbxStringDT},
        {FbxMember<&FbxCache::CacheAbsoluteFileName>, "CacheAbsoluteFileName", &FbxStringDT},
        {FbxMember<&FbxCache::CacheFileType>, "CacheFileType", &FbxEnumDT, eUnknownFileFormat},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

bool FbxCache::SetCacheFileFormat(EFileFormat format, FbxStatus* status) {
    if (status) status->Clear();
    return CacheFileType.Set(format);
}

FbxCache::EFileFormat FbxCache::GetCacheFileFormat() const {
    return CacheFileType.Get();
}

void FbxCache::SetCacheFileName(const char* relativeName, const char* absoluteName, FbxStatus* status) {
    CacheFileName.Set(relativeName);
    CacheAbsoluteFileName.Set(absoluteName);
    if (status) status->Clear();
}

void FbxCache::GetCacheFileName(FbxString& relativeName, FbxString& absoluteName) const {
    relativeName = CacheFileName.Get();
    absoluteName = CacheAbsoluteFileName.Get();
}

}  // namespace fbxsdk
