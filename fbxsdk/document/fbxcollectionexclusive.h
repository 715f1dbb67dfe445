// A collection that takes an object only while it is in no other collection of the same class.
#pragma once

#include "fbxsdk/document/fbxcollection.h"

namespace fbxsdk {

class FbxCollectionExclusive : public FbxCollection {
    FBX_OBJECT(FbxCollectionExclusive, FbxCollection);

public:
    // False when the object already is in a collection of this collection's class, this one included.
    bool AddMember(FbxObject* member) override;
};

}  // namespace fbxsdk
