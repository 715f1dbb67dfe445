#include "fbxsdk/nodes/fbxnodeattribute.h"

#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxNodeAttribute::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxNodeAttribute::Color>, sColor, &FbxColor3DT, sDefaultColor}};
    FbxDeclareProperties(*this, forceSet, kRows);
}

int FbxNodeAttribute::GetNodeCount() const {
    return GetDstObjectCount<FbxNode>();
}

FbxNode* FbxNodeAttribute::GetNode(int index) const {
    return GetDstObject<FbxNode>(index);
}

}  // namespace fbxsdk
