/*
 * Ties a deformer to a cache by a connection and says with four properties how the cache is used.
 * SetCache takes former caches off before it connects the new one, and GetCache reads the first
 * one connected. Copy goes through both, so that the cache is shared and not duplicated.
 */
#include "fbxsdk/rigging/fbxvertexcachedeformer.h"

#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/rigging/fbxcache.h"

namespace fbxsdk {

void FbxVertexCacheDeformer::ConstructProperties(bool forceSet) {
    FbxDeformer::ConstructProperties(forceSet);
    // The labels follow the order of ECacheChannelType, since a label's position is its value:
    // "UVs" is 2.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxVertexCacheDeformer::ChannelName>, "ChannelName", &FbxStringDT},
        {FbxMember<&FbxVertexCacheDeformer::Active>, "Active", &FbxBoolDT, true},
        {FbxMember<&FbxVertexCacheDeformer::CacheSet>, "CacheSet", &FbxStringDT, "FbxCacheExport"},
        {FbxMember<&FbxVertexCacheDeformer::ChannelType>,
         "ChannelType",
         &FbxEnumDT,
         ePositions,
         0,
         {"Positions", "Normals", "UVs", "UserDefined"}},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxVertexCacheDeformer::SetCache(FbxCache* cache) {
    if (!cache) return;
    // A cache left connected would stand before the new one, and GetCache would go on finding it.
    for (FbxCache* former : GetSrcObjects<FbxCache>()) {
        DisconnectSrcObject(former);
    }
    ConnectSrcObject(cache);
}

FbxCache* FbxVertexCacheDeformer::GetCache() const {
    return GetSrcObject<FbxCache>();
}

FbxObject& FbxVertexCacheDeformer::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxDeformer::Copy(other);
    SetCache(static_cast<const FbxVertexCacheDeformer&>(other).GetCache());
    return *this;
}

FbxStringList FbxVertexCacheDeformer::GetTypeFlags() const {
    return {"Deformer"};
}

}  // namespace fbxsdk
