#include "fbxsdk/nodes/fbxcachedeffect.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxCachedEffect::ConstructProperties(bool forceSet) {
    FbxNodeAttribute::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxCachedEffect::Category>, "Category", &FbxEnumDT, static_cast<ECategory>(3)}};
    FbxDeclareProperties(*this, forceSet, kRows);
}

FbxCachedEffect::ECategory FbxCachedEffect::GetCategory() const {
    return Category.Get();
}

// An effect that isn't saved leaves a bare locator in the file.
const char* FbxCachedEffect::GetTypeName() const {
    return GetObjectFlags(eSavable) ? "CachedEffect" : "Null";
}

FbxStringList FbxCachedEffect::GetTypeFlags() const {
    return {GetObjectFlags(eSavable) ? "Cached_Effect" : "Null"};
}

}  // namespace fbxsdk
