/*
 * Holds assets, shading objects and other libraries as source connections of a document, and can
 * move or clone assets together with what they depend on. The system flag and the translation
 * prefix are properties of the document info, so without one their setters do nothing.
 * ImportAssets and CloneAsset share one filter for dependents, but the first moves the objects and
 * the second leaves them in place. Translations are set up on the first request: Localize asks
 * GetLocalizationManager, which creates the manager, registers it and loads the locales; Destruct
 * takes it out of the registry again.
 */
#include "fbxsdk/document/fbxlibrary.h"

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxxrefmanager.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/fileio/fbxclonemanager.h"
#include "fbxsdk/fileio/fbxdependencieshelper.h"
#include "fbxsdk/fileio/fbxprocessor.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxlocalizationmanager.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/shading/fbxbindingtable.h"
#include "fbxsdk/shading/fbximplementation.h"
#include "fbxsdk/shading/fbximplementationfilter.h"

namespace fbxsdk {

namespace {

constexpr const char* kSystemLibrary = "SystemLibrary";
constexpr const char* kLocalizationPrefix = "LocalizationPrefix";
constexpr const char* kDefaultLocalizationPrefix = "FBXASSET";

}  // namespace

void FbxLibrary::Construct(const FbxObject* from) {
    // The base class goes first, since both setters below write only when a document info exists
    // by then.
    FbxDocument::Construct(from);
    SystemLibrary(false);
    LocalizationBaseNamePrefix("");
}

void FbxLibrary::Destruct(bool recursive) {
    if (mLocalizationManager) {
        // The manager was registered by its raw pointer, so it has to be taken off the list before
        // it is freed; otherwise the list would keep a dangling pointer.
        GetFbxManager()->RemoveLocalization(mLocalizationManager.get());
        mLocalizationManager.reset();
    }
    FbxDocument::Destruct(recursive);
}

// ---- What the document info says about the library

void FbxLibrary::SystemLibrary(bool systemLibrary) {
    if (!GetDocumentInfo()) return;
    FbxProperty::Create(GetDocumentInfo(), FbxBoolDT, kSystemLibrary).Set(systemLibrary);
}

bool FbxLibrary::IsSystemLibrary() const {
    return GetDocumentInfo() && GetDocumentInfo()->RootProperty.Find(kSystemLibrary).Get<bool>();
}

void FbxLibrary::LocalizationBaseNamePrefix(const char* prefix) {
    if (!GetDocumentInfo()) return;
    FbxProperty::Create(GetDocumentInfo(), FbxStringDT, kLocalizationPrefix).Set(prefix);
}

FbxString FbxLibrary::LocalizationBaseNamePrefix() const {
    if (!GetDocumentInfo()) return "";
    const FbxString prefix = GetDocumentInfo()->RootProperty.Find(kLocalizationPrefix).Get<FbxString>();
    // A library that has a document info never reports an empty prefix; only one without it does,
    // and GetLocalizationManager then looks for no files.
    return prefix.IsEmpty() ? FbxString(kDefaultLocalizationPrefix) : prefix;
}

// ---- Members

bool FbxLibrary::AddSubLibrary(FbxLibrary* library) {
    return ConnectSrcObject(library);
}

bool FbxLibrary::RemoveSubLibrary(FbxLibrary* library) {
    return DisconnectSrcObject(library);
}

bool FbxLibrary::IsShadingObject(const FbxObject* object) {
    return FbxImplementationFilter::IsShadingObject(object);
}

bool FbxLibrary::AddShadingObject(FbxObject* object) {
    return IsShadingObject(object) && ConnectSrcObject(object);
}

bool FbxLibrary::RemoveShadingObject(FbxObject* object) {
    return DisconnectSrcObject(object);
}

int FbxLibrary::GetShadingObjectCount() const {
    int count = 0;
    // Shading objects are picked out of all connected objects on each call, so the cost grows with
    // the whole library and not just with its shading objects.
    for (int i = 0, members = GetSrcObjectCount(); i < members; ++i) {
        if (IsShadingObject(GetSrcObject(i))) ++count;
    }
    return count;
}

FbxObject* FbxLibrary::GetShadingObject(int index) const {
    if (index < 0) return nullptr;
    for (int i = 0, members = GetSrcObjectCount(); i < members; ++i) {
        // The index counts down only on shading objects. For the members shading, other, shading
        // and index 1, the first lowers it to 0, the second is passed over and the third is
        // returned.
        if (IsShadingObject(GetSrcObject(i)) && index-- == 0) return GetSrcObject(i);
    }
    return nullptr;
}

int FbxLibrary::GetShadingObjectCount(const FbxImplementationFilter&) const {
    return GetShadingObjectCount();
}

FbxObject* FbxLibrary::GetShadingObject(int index, const FbxImplementationFilter&) const {
    return GetShadingObject(index);
}

FbxCriteria FbxLibrary::GetAssetCriteriaFilter() {
    // The strict test leaves out only objects of exactly these two classes; classes derived from
    // FbxCollection, such as a library, still count as assets.
    return !FbxCriteria::ObjectTypeStrict(FbxCollection::ClassId) &&
           !FbxCriteria::ObjectTypeStrict(FbxGlobalSettings::ClassId);
}

FbxCriteria FbxLibrary::GetAssetDependentsFilter() {
    // This test is not strict, so classes derived from implementations and binding tables are kept
    // out as well.
    return FbxCriteria::ObjectType(FbxObject::ClassId) &&
           !FbxCriteria::ObjectType(FbxImplementation::ClassId) &&
           !FbxCriteria::ObjectType(FbxBindingTable::ClassId);
}

// ---- Assets of other libraries

bool FbxLibrary::ImportAssets(FbxLibrary* source) {
    return ImportAssets(source, GetAssetCriteriaFilter());
}

bool FbxLibrary::ImportAssets(FbxLibrary* source, const FbxCriteria& criteria) {
    if (!source || source == this) return false;
    const std::vector<FbxObject*> assets = source->RootProperty.GetSrcObjects(criteria);
    // Having nothing to move counts as success, and no folder is created for it.
    if (assets.empty()) return true;
    // One set serves all assets, so something that two of them depend on is moved once.
    FbxDependenciesHelper::ObjectSet moved;
    for (FbxObject* asset : assets) {
        moved.Insert(asset);
        FbxDependenciesHelper().AddDependents(moved, asset, GetAssetDependentsFilter(),
                                              FbxDependenciesHelper::sMaximumDepth);
    }
    const FbxString url = GetDocumentInfo() ? GetDocumentInfo()->SrcDocumentUrl.Get() : FbxString();
    FbxProcessorXRefCopyUserLibrary* files = nullptr;
    // Files are copied only when this library knows its own location: for "lib.fbx" they go to the
    // folder "lib.fbm" beside it.
    if (!url.IsEmpty()) {
        const FbxString folder = FbxPathUtils::ChangeExtension(url, ".fbm");
        files = FbxProcessorXRefCopyUserLibrary::Create(GetFbxManager(), "");
        files->OutputDirectory.Set(folder);
        FbxPathUtils::Create(folder);
    }
    for (const auto* record = moved.Begin(); record; record = record->Successor()) {
        FbxObject* object = record->GetValue();
        // This stands before the skip below, so that files used by objects inside a moved library
        // are copied too, although those objects stay with their own document.
        if (files) files->ProcessObject(object);
        // A library inside the source keeps its members.
        if (moved.Find(object->GetDocument())) continue;
        // What is out of memory can't be found from here later, unless both use one peripheral.
        if (!object->ContentIsLoaded() && object->GetDocument() == source &&
            source->GetPeripheral() != GetPeripheral())
            object->ContentLoad();
        // The object joins this library before it leaves the source.
        AddMember(object);
        source->RemoveMember(object);
    }
    if (files) files->Destroy();
    // The query is run again to find out whether everything that was asked for has left.
    // Dependents that don't meet the criteria have no effect on the result.
    return source->RootProperty.GetSrcObjects(criteria).empty();
}

FbxObject* FbxLibrary::CloneAsset(FbxObject* asset, FbxObject* container) const {
    if (!asset) return nullptr;
    const FbxCloneManager manager;
    // The same element is used for the asset and its dependents, so all of them become reference
    // clones.
    const FbxCloneManager::CloneSetElement element(FbxCloneManager::sConnectToClone, 0, eReferenceClone);
    FbxCloneManager::CloneSet set;
    set.Insert(asset, element);
    manager.AddDependents(set, asset, element, GetAssetDependentsFilter(),
                          FbxCloneManager::sMaximumCloneDepth);
    if (!manager.NeedToBeExcluded(asset)) manager.CompleteSet(set, {}, element);
    manager.CloneWithOthers(set, asset, container);
    // The asset was put into the set above, so its record is there; the clone in it is null when
    // cloning failed.
    return set.Find(asset)->GetValue().mObjectClone;
}

// ---- Texts

FbxLocalizationManager& FbxLibrary::GetLocalizationManager() const {
    if (!mLocalizationManager) {
        mLocalizationManager = std::make_unique<FbxLocalizationManager>();
        GetFbxManager()->AddLocalization(mLocalizationManager.get());
    }
    const FbxString prefix = LocalizationBaseNamePrefix();
    // A base name in the manager marks the search as done. A prefix that is changed later
    // therefore has no effect on a manager that already has one.
    if (prefix.IsEmpty() || *mLocalizationManager->GetBaseNamePrefix()) return *mLocalizationManager;

    // Set before the search, so that a search without a match isn't repeated on each call. Only
    // the file name goes in here; a folder in the prefix still counts in the search below.
    mLocalizationManager->SetBaseNamePrefix(FbxPathUtils::GetFileName(prefix).Buffer());
    // The search needs exactly one dash after the prefix: "FBXASSET" becomes "FBXASSET-", while a
    // prefix that already ends in a dash is used as it is.
    const bool hasDash = prefix[int(prefix.GetLen()) - 1] == '-';
    const FbxString start = hasDash ? prefix : prefix + "-";
    FbxString firstFile;
    if (GetFbxManager()->GetXRefManager().GetFirstMatchingUrl(start, "xlf", this, firstFile))
        mLocalizationManager->SetRepositoryPath(FbxPathUtils::GetFolderName(firstFile).Buffer());
    // The repository path has to be set by now if a file was found, since the locales are loaded
    // from there.
    mLocalizationManager->LoadKnownLocales();
    return *mLocalizationManager;
}

const char* FbxLibrary::Localize(const char* id, const char* defaultText) const {
    const FbxLocalization* texts = GetLocalizationManager().GetCurrentLocalization();
    // The library's own text wins; without a current localization or a message for the id, the
    // document's answer is used.
    return texts && texts->HasMessage(id) ? texts->GetMessage(id) : FbxDocument::Localize(id, defaultText);
}

}  // namespace fbxsdk
