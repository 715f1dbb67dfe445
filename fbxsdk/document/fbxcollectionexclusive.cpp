#include "fbxsdk/document/fbxcollectionexclusive.h"

namespace fbxsdk {

bool FbxCollectionExclusive::AddMember(FbxObject* member) {
    if (!member) return false;
    // The class that the collection was made as: layers of an unrelated class don't compete.
    if (member->RootProperty.GetDstObjectCount(FbxCriteria::ObjectType(GetClassId())) != 0) return false;
    return FbxCollection::AddMember(member);
}

}  // namespace fbxsdk
