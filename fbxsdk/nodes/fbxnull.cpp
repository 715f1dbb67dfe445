#include "fbxsdk/nodes/fbxnull.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxNull::Construct(const FbxObject* from) {
    FbxNodeAttribute::Construct(from);
    if (!from) Reset();
}

void FbxNull::ConstructProperties(bool forceSet) {
    FbxNodeAttribute::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxNull::Size>, sSize, &FbxDoubleDT, sDefaultSize},
        {FbxMember<&FbxNull::Look>, sLook, &FbxEnumDT, sDefaultLook, 0, {"None", "Cross"}},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxNull::Reset() {
    Size.Set(sDefaultSize);
    Look.Set(sDefaultLook);
}

FbxObject& FbxNull::Copy(const FbxObject& source) {
    if (Copyable(source)) Reset();
    return FbxNodeAttribute::Copy(source);
}

}  // namespace fbxsdk
