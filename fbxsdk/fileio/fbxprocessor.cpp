/*
 * Walks through the objects of collections and follows their URL properties to files on disk.
 * ProcessCollection puts the visit between a begin and an end step, and subclasses replace what is
 * done for an object or a whole collection. Both file processors find their files through
 * VisitFiles: one copies them into a folder, the other records them with the objects that use
 * them. The latter also enters nested collections, by way of a waiting list instead of recursion.
 */
#include "fbxsdk/fileio/fbxprocessor.h"

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/base/fbxxrefmanager.h"
#include "fbxsdk/document/fbxcollection.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/objects/fbxpropertywalk.h"
#include "fbxsdk/shading/fbxfiletexture.h"

namespace fbxsdk {

namespace {

// Calls visit(property, index, path) for each URL of the object that leads to a file. False when there are
// URLs, but none does.
template <class Visit>
bool VisitFiles(const FbxObject& object, Visit visit) {
    const FbxXRefManager& references = object.GetFbxManager()->GetXRefManager();
    bool hasUrl = false, hasFile = false;
    for (FbxProperty property : FbxPropertiesBelow(object.RootProperty)) {
        if (property.GetPropertyDataType() != FbxXRefUrlDT) continue;
        for (int i = 0, count = FbxXRefManager::GetUrlCount(property); i < count; ++i) {
            hasUrl = true;
            FbxString path;
            // A URL that leads to no file is passed over, but has already counted as a URL.
            if (!references.GetResolvedUrl(property, i, path) || !FbxFileUtils::IsFile(path)) continue;
            hasFile = true;
            visit(property, i, path);
        }
    }
    // An object without URLs is fine, and so is one with at least one file among several URLs.
    return hasFile || !hasUrl;
}

// Where the folder has the file already, or has a place for it.
FbxString FindPlace(const FbxString& folder, const FbxString& file) {
    const FbxString name = FbxPathUtils::GetFileName(file);
    const FbxString stem = FbxPathUtils::GetFileName(file, false);
    // Keeps the dot: wood.png gives the stem wood and the extension .png. A name without an
    // extension leaves this empty.
    const FbxString extension = name.Mid(stem.GetLen());
    FbxString place = FbxPathUtils::Bind(folder, name);
    // If the folder has a different wood.png, wood_1.png is tried, then wood_2.png, until a name
    // is free or its file has the same content. Copying a file again therefore finds the earlier
    // copy.
    for (int number = 1; FbxFileUtils::Exist(place) && !FbxFileUtils::HaveSameContent(place, file); ++number)
        place = FbxPathUtils::Bind(folder, stem + "_" + number + extension);
    return place;
}

// Textures keep the names of their picture, too.
void PassNamesOn(const FbxVideo& video) {
    for (int i = 0, count = video.GetDstObjectCount<FbxFileTexture>(); i < count; ++i) {
        auto* texture = video.GetDstObject<FbxFileTexture>(i);
        texture->StoreFileName(video.GetFileName());
        texture->StoreRelativeFileName(video.GetRelativeFileName());
    }
}

}  // namespace

bool FbxProcessor::ProcessCollection(FbxCollection* collection) {
    // When the begin step refuses, the end step is left out too.
    if (!internal_ProcessCollectionBegin(collection)) return false;
    const bool result = internal_ProcessCollection(collection);
    internal_ProcessCollectionEnd(collection);
    return result;
}

bool FbxProcessor::internal_ProcessCollection(FbxCollection* collection) {
    if (!collection) return true;
    for (int i = 0; i < collection->GetSrcObjectCount(); ++i) {
        // The object's answer is dropped here; FbxProcessorXRefCopy has its own loop that gathers
        // them.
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
    bool isCopied = true;
    bool isRenamed = false;
    const bool isFound = VisitFiles(*object, [&](FbxProperty& property, int index, const FbxString& file) {
        const FbxString copy = FindPlace(folder, file);
        // FindPlace gives an existing path only if the content is the same, so nothing needs
        // copying then.
        if (!FbxFileUtils::Exist(copy) && !FbxFileUtils::Copy(copy, file)) {
            isCopied = false;
            return;
        }
        const FbxString name = FbxPathUtils::GetFileName(copy);
        if (name == FbxPathUtils::GetFileName(file)) return;
        isRenamed = true;
        const bool isRelative = FbxXRefManager::IsRelativeUrl(property, index);
        // A relative URL gets the folder's own name in front: a copy at out/scene.fbm/wood_1.png
        // is stored as scene.fbm/wood_1.png. An absolute one gets the whole path of the copy.
        FbxXRefManager::SetUrl(property, index,
                               isRelative ? FbxPathUtils::GetFileName(folder) + "/" + name : copy);
    });
    // Comes after the visit, because the textures take over the names that the video has by then.
    if (isRenamed && object->Is<FbxVideo>()) PassNamesOn(static_cast<FbxVideo&>(*object));
    return isFound && isCopied;
}

bool FbxProcessorXRefCopy::internal_ProcessCollection(FbxCollection* collection) {
    bool isDone = true;
    // The &= evaluates its right side even after a failure, so the remaining objects are still
    // processed.
    for (int i = 0; collection && i < collection->GetSrcObjectCount(); ++i)
        isDone &= internal_ProcessObject(collection->GetSrcObject(i));
    return isDone;
}

bool FbxEmbeddedFilesAccumulator::internal_ProcessObject(FbxObject* object) {
    if (!object) return false;
    VisitFiles(*object, [&](const FbxProperty& property, int index, const FbxString& path) {
        const FbxString name = property.GetHierarchicalName();
        if (mPropertiesToSkip.Find(name)) return;
        // Different URLs that resolve to one path share an entry, which then lists the objects of
        // them all.
        EmbeddedFileInfo& file = mEmbeddedFiles[FbxPathUtils::Resolve(path)];
        file.mUrl = FbxXRefManager::GetUrl(property, index);
        file.mConsumers[object].Insert({name, index});
    });
    // During a run this call only puts the nested collection on the waiting list.
    return !object->Is<FbxCollection>() || ProcessCollection(static_cast<FbxCollection*>(object));
}

bool FbxEmbeddedFilesAccumulator::internal_ProcessCollection(FbxCollection* collection) {
    // Collections that hold each other end here: when A holds B and B holds A, the second meeting
    // with A adds nothing.
    if (!collection || !mSeen.insert(collection).second) return true;
    mWaiting.push_back(collection);
    // The outermost call takes it from there.
    if (mIsProcessing) return true;
    // Runs on an exception as well, so that the next call starts afresh. The files found are kept
    // and add up over several calls.
    const FbxScopeGuard finish([this] {
        mIsProcessing = false;
        mSeen.clear();
        mWaiting.clear();
    });
    mIsProcessing = true;
    while (!mWaiting.empty()) {
        FbxCollection* next = mWaiting.back();
        mWaiting.pop_back();
        // Names the base class on purpose: the override would find the collection in mSeen and
        // return without visiting it.
        FbxProcessor::internal_ProcessCollection(next);
    }
    return true;
}

}  // namespace fbxsdk
