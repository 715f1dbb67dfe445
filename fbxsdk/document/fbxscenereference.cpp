/*
 * Ties the members that describe a reference to another scene to named, typed properties, after
 * the base class has declared its own.
 */
#include "fbxsdk/document/fbxscenereference.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxSceneReference::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    // A fourth value is the default: the depth starts at 0 and the flags at false, while the
    // string rows give none. The data type has to match the member's own, such as FbxIntDT for the
    // int in ReferenceDepth.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxSceneReference::ReferenceFilePath>, "ReferenceFilePath", &FbxStringDT},
        {FbxMember<&FbxSceneReference::ReferenceNameSpace>, "ReferenceNameSpace", &FbxStringDT},
        {FbxMember<&FbxSceneReference::ReferenceNodeName>, "ReferenceNodeName", &FbxStringDT},
        {FbxMember<&FbxSceneReference::ReferenceDepth>, "ReferenceDepth", &FbxIntDT, 0},
        {FbxMember<&FbxSceneReference::IsLoaded>, "IsLoaded", &FbxBoolDT, false},
        {FbxMember<&FbxSceneReference::IsLocked>, "IsLocked", &FbxBoolDT, false},
        {FbxMember<&FbxSceneReference::IsOriginalProxy>, "IsOriginalProxy", &FbxBoolDT, false},
        {FbxMember<&FbxSceneReference::IsActiveProxy>, "IsActiveProxy", &FbxBoolDT, false},
        {FbxMember<&FbxSceneReference::ProxyManagerName>, "ProxyManagerName", &FbxStringDT},
        {FbxMember<&FbxSceneReference::ProxyTag>, "ProxyTag", &FbxStringDT},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

}  // namespace fbxsdk
