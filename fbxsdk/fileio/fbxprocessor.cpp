#include "fbxsdk/fileio/fbxprocessor.h"

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxxrefmanager.h"
#include "fbxsdk/document/fbxcollection.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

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

void FbxProcessorXRefCopy::ConstructProperties(bool forceSet) {
    FbxProcessor::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxProcessorXRefCopy::OutputDirectory>, "OutputDirectory", &FbxStringDT},
        {FbxMember<&FbxProcessorXRefCopy::CopyExternalAssets>, "CopyExternalAssets", &FbxBoolDT}};
    FbxDeclareProperties(*this, forceSet, kRows);
}

bool FbxProcessorXRefCopy::internal_ProcessObject(FbxObject* object) {
    const FbxString folder = OutputDirectory.Get();
    if (!object || folder.IsEmpty()) return false;
    const FbxXRefManager& references = GetFbxManager()->GetXRefManager();
    bool isDone = true;
    for (FbxProperty property = object->RootProperty.GetFirstDescendent(); property.IsValid();
         property = object->RootProperty.GetNextDescendent(property)) {
        if (property.GetPropertyDataType() != FbxXRefUrlDT) continue;
        for (int i = 0, count = FbxXRefManager::GetUrlCount(property); i < count; ++i) {
            FbxString file;
            if (!references.GetResolvedUrl(property, i, file) || !FbxFileUtils::IsFile(file)) continue;
            const FbxString copy = FbxPathUtils::Bind(folder, FbxPathUtils::GetFileName(file));
            if (copy != file && !FbxFileUtils::Copy(copy, file)) isDone = false;
        }
    }
    return isDone;
}

}  // namespace fbxsdk
