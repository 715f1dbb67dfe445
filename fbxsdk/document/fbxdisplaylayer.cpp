/*
 * Declares a display layer's properties and their defaults: a new layer is light grey, shown and
 * not frozen, with LODBox off. Membership, with its one-layer rule, comes entirely from the base
 * class.
 */
#include "fbxsdk/document/fbxdisplaylayer.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxDisplayLayer::ConstructProperties(bool forceSet) {
    FbxCollectionExclusive::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxDisplayLayer::Color>, "Color", &FbxColor3DT, sColorDefault},
        {FbxMember<&FbxDisplayLayer::Show>, "Show", &FbxBoolDT, true},
        {FbxMember<&FbxDisplayLayer::Freeze>, "Freeze", &FbxBoolDT, false},
        {FbxMember<&FbxDisplayLayer::LODBox>, "LODBox", &FbxBoolDT, false},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

}  // namespace fbxsdk
