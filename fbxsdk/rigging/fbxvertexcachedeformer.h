// Makes a geometry follow the points that a cache holds for every frame. The cache is a source that several
// deformers can share; the geometry is the destination, and the deformer ends with that. One thread at a
// time.
#pragma once

#include "fbxsdk/objects/fbxpropertyt.h"
#include "fbxsdk/rigging/fbxdeformer.h"

namespace fbxsdk {

class FbxVertexCacheDeformer : public FbxDeformer {
    FBX_OBJECT(FbxVertexCacheDeformer, FbxDeformer);

public:
    enum ECacheChannelType : int {
        ePositions = 0,
        eNormals = 1,
        eUVs = 2,
        eTangents = 3,  // its label in files is "UserDefined"
        eBinormals = 4  // has no label
    };

    // Replaces the cache; ignores null.
    void SetCache(FbxCache* cache);
    FbxCache* GetCache() const;

    // The copy uses the same cache.
    FbxObject& Copy(const FbxObject& other) override;
    FbxStringList GetTypeFlags() const override;
    EDeformerType GetDeformerType() const override { return eVertexCache; }

    // The channel of the cache that moves the geometry.
    FbxPropertyT<FbxString> ChannelName;
    FbxPropertyT<bool> Active;
    FbxPropertyT<FbxString> CacheSet;
    FbxPropertyT<ECacheChannelType> ChannelType;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
