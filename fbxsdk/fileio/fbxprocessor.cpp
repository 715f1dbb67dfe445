#include "fbxsdk/fileio/fbxprocessor.h"

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/base/fbxxrefmanager.h"
#include "fbxsdk/document/fbxcollection.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/objects/fbxpropertywalk.h"

namespace fbxsdk {

namespace {

// Calls visit(property, index, path) for each URL of the object that leads to a file.
template <class Visit>
void VisitFiles(const FbxObject& object, Visit visit) {
    const FbxXRefManager& references = object.GetFbxManager()->GetXRefManager();
    for (FbxProperty property : FbxPropertiesBelow(object.RootProperty)) {
        if (property.GetPropertyDataType() != FbxXRefUrlDT) continue;
        for (int i = 0, count = FbxXRefManager::GetUrlCount(property); i < count; ++i) {
            FbxString path;
            if (references.GetResolvedUrl(property, i, path) && FbxFileUtils::IsFile(path))
                visit(property, i, path);
        }
    }
}

}  // namespace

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
    bool isDone = true;
    VisitFiles(*object, [&](const FbxProperty&, int, const FbxString& file) {
        const FbxString copy = FbxPathUtils::Bind(folder, FbxPathUtils::GetFileName(file));
        if (copy != file && !FbxFileUtils::Copy(copy, file)) isDone = false;
    });
    return isDone;
}

bool FbxEmbeddedFilesAccumulator::internal_ProcessObject(FbxObject* object) {
    if (!object) return false;
    VisitFiles(*object, [&](const FbxProperty& property, int index, const FbxString& path) {
        const FbxString name = property.GetHierarchicalName();
        if (mPropertiesToSkip.Find(name)) return;
        EmbeddedFileInfo& file = mEmbeddedFiles[FbxPathUtils::Resolve(path)];
        file.mUrl = FbxXRefManager::GetUrl(property, index);
        file.mConsumers[object].Insert({name, index});
    });
    return !object->Is<FbxCollection>() || ProcessCollection(static_cast<FbxCollection*>(object));
}

bool FbxEmbeddedFilesAccumulator::internal_ProcessCollection(FbxCollection* collection) {
    if (!collection || !mSeen.insert(collection).second) return true;
    mWaiting.push_back(collection);
    // The outermost call takes it from there.
    if (mIsProcessing) return true;
    const FbxScopeGuard finish([this] {
        mIsProcessing = false;
        mSeen.clear();
        mWaiting.clear();
    });
    mIsProcessing = true;
    while (!mWaiting.empty()) {
        FbxCollection* next = mWaiting.back();
        mWaiting.pop_back();
        FbxProcessor::internal_ProcessCollection(next);
    }
    return true;
}

}  // namespace fbxsdk
