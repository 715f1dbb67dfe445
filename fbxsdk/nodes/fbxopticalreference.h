// The attribute of a bare optical reference. One thread at a time.
#pragma once

#include "fbxsdk/nodes/fbxnodeattribute.h"

namespace fbxsdk {

class FbxOpticalReference : public FbxNodeAttribute {
    FBX_OBJECT(FbxOpticalReference, FbxNodeAttribute);

public:
    FbxStringList GetTypeFlags() const override { return {"Marker"}; }
    EType GetAttributeType() const override { return eOpticalReference; }
};

}  // namespace fbxsdk
