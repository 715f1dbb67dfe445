// The attribute that binds a node to cached simulation data of a category. The cache is a source that others
// can share. One thread at a time.
#pragma once

#include "fbxsdk/nodes/fbxnodeattribute.h"

namespace fbxsdk {

class FbxCachedEffect : public FbxNodeAttribute {
    FBX_OBJECT(FbxCachedEffect, FbxNodeAttribute);

public:
    // A code that is stored and returned unchanged.
    enum ECategory : int {};

    // Replaces the cache; null only sets the category.
    bool SetCache(FbxCache* cache, ECategory category);
    FbxCache* GetCache() const;
    ECategory GetCategory() const;
    void ClearCacheConnections();

    // The copy uses the same cache.
    FbxObject& Copy(const FbxObject& other) override;
    const char* GetTypeName() const override;
    FbxStringList GetTypeFlags() const override;
    EType GetAttributeType() const override { return eCachedEffect; }

    FbxPropertyT<ECategory> Category;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
