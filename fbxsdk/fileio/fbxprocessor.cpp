#include "fbxsdk/fileio/fbxprocessor.h"

#include "fbxsdk/document/fbxcollection.h"

namespace fbxsdk {

bool FbxProcessor::ProcessCollection(FbxCollection* collection) {
    if (!internal_ProcessCollectionBegin(collection)) return false;
    const bool result = internal_ProcessCollection(collection);
    internal_ProcessCollectionEnd(collection);
    return result;
}

bool FbxProcessor::internal_ProcessCollection(FbxCollection* collection) {
    if (!collection) return true;
    for (int i = 0; i < collection->GetSrcObjectCount(); ++i) {
        internal_ProcessObject(collection->GetSrcObject(i));
    }
    return true;
}

}  // namespace fbxsdk
