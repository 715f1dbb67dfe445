// The attribute that binds a node to cached simulation data of a category. One thread at a time.
#pragma once

#include "fbxsdk/nodes/fbxnodeattribute.h"

namespace fbxsdk {

class FbxCachedEffect : public FbxNodeAttribute {
    FBX_OBJECT(FbxCachedEffect, FbxNodeAttribute);

public:
    // A code that is stored and returned unchanged.
    enum ECategory : int {};

    ECategory GetCategory() const;

    const char* GetTypeName() const override;
    FbxStringList GetTypeFlags() const override;
    EType GetAttributeType() const override { return eCachedEffect; }

    FbxPropertyT<ECategory> Category;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
