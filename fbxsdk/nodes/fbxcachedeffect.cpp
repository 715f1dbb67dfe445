/*
 * Ties a node attribute to a cache, held as a source connection, and to a category, held as a
 * property. SetCache changes both, and Copy goes through it as well. The type names follow the
 * savable flag.
 */
#include "fbxsdk/nodes/fbxcachedeffect.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/rigging/fbxcache.h"

namespace fbxsdk {

void FbxCachedEffect::ConstructProperties(bool forceSet) {
    FbxNodeAttribute::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxCachedEffect::Category>, "Category", &FbxEnumDT, static_cast<ECategory>(3)}};
    FbxDeclareProperties(*this, forceSet, kRows);
}

bool FbxCachedEffect::SetCache(FbxCache* cache, ECategory category) {
    // A category that is already there counts as set, without a call to Set.
    const bool isSet = Category.Get() == category || Category.Set(category);
    // Null leaves the connected cache in place; ClearCacheConnections is what takes it off.
    if (!cache) return isSet;
    ClearCacheConnections();
    return ConnectSrcObject(cache);
}

FbxCache* FbxCachedEffect::GetCache() const {
    return GetSrcObject<FbxCache>();
}

FbxCachedEffect::ECategory FbxCachedEffect::GetCategory() const {
    return Category.Get();
}

void FbxCachedEffect::ClearCacheConnections() {
    // Only the connections go; the cache lives on for others that share it.
    for (FbxCache* cache : GetSrcObjects<FbxCache>())
        DisconnectSrcObject(cache);
}

FbxObject& FbxCachedEffect::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxNodeAttribute::Copy(other);
    const auto& effect = static_cast<const FbxCachedEffect&>(other);
    SetCache(effect.GetCache(), effect.GetCategory());
    return *this;
}

// An effect that isn't saved leaves a bare locator in the file.
const char* FbxCachedEffect::GetTypeName() const {
    return GetObjectFlags(eSavable) ? "CachedEffect" : "Null";
}

FbxStringList FbxCachedEffect::GetTypeFlags() const {
    // Spelled with an underscore, unlike the type name, but switched by the same flag, so the two
    // must change together.
    return {GetObjectFlags(eSavable) ? "Cached_Effect" : "Null"};
}

}  // namespace fbxsdk
