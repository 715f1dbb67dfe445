/*
 * Copies a take's layers together with the current layer's index, which refers to them.
 */
#include "fbxsdk/document/fbxtakeinfo.h"

namespace fbxsdk {

void FbxTakeInfo::CopyLayers(const FbxTakeInfo& other) {
    mLayerInfoList = other.mLayerInfoList;
    mCurrentLayer = other.mCurrentLayer;
}

}  // namespace fbxsdk
