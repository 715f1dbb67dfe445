// Makes a file hold everything that it refers to: for the time of a write, the objects of other documents
// that the written one refers to move into its sub-document "Externals", which mirrors the documents that
// they come from.
#include <algorithm>
#include <cstddef>
#include <unordered_set>
#include <vector>

#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/objects/fbxdatatype.h"
#include "fbxsdk/shading/fbximplementation.h"

namespace fbxsdk {

namespace {

std::vector<FbxDocument*> GetDocuments(const FbxObject* object) {
    std::vector<FbxDocument*> documents;
    for (int i = 0, count = object->GetDstObjectCount<FbxDocument>(); i < count; ++i)
        documents.push_back(object->GetDstObject<FbxDocument>(i));
    return documents;
}

void MoveInto(FbxObject* object, const std::vector<FbxDocument*>& documents) {
    for (FbxDocument* document : GetDocuments(object))
        object->DisconnectDstObject(document);
    for (FbxDocument* document : documents)
        object->ConnectDstObject(document);
}

// The value that the new document has for the URL stays readable under another name, and the URL becomes
// that of the file being written.
void ReplaceUrl(FbxDocumentInfo* info, FbxPropertyT<FbxString>& url, const FbxString& newUrl) {
    FbxProperty original =
        FbxProperty::Create(info, url.GetPropertyDataType(), FbxString("Original_") + url.GetName());
    if (original.IsValid()) original.Set(url.Get());
    url.Set(newUrl);
}

}  // namespace

bool FbxWriterFbx7_Impl::CollapseExternalObjects(FbxDocument* document) {
    if (!CreateCollapseDocument(document)) return false;
    const bool isDone = CollapseExternalObjectsImpl(document);
    if (mCollapsedObjects.empty()) mExternals->Destroy();
    FindDocuments();
    return isDone;
}

bool FbxWriterFbx7_Impl::CreateCollapseDocument(FbxDocument* document) {
    if (!document || mExternals) return false;
    mExternals = FbxDocument::Create(document, "Externals");
    return mExternals != nullptr;
}

bool FbxWriterFbx7_Impl::CollapseExternalObjectsImpl(FbxDocument* document) {
    if (!document) return false;
    struct Level {
        FbxDocument* mDocument;
        int mNext;
    };
    std::vector<Level> levels{{document, 0}};
    std::unordered_set<const FbxObject*> seen{document, mExternals.Get()};
    while (!levels.empty()) {
        // Moving objects changes the lists: each step looks at them anew.
        Level& level = levels.back();
        FbxObject* member = level.mDocument->GetSrcObject(level.mNext++);
        if (!member) {
            levels.pop_back();
            continue;
        }
        FbxObject* original = member->GetReferenceTo();
        if (original && IsExternal(original) && !CollapseExternalObject(original)) return false;
        if (member->Is<FbxDocument>() && seen.insert(member).second)
            levels.push_back({static_cast<FbxDocument*>(member), 0});
    }
    return CollapseExternalImplementations();
}

bool FbxWriterFbx7_Impl::CollapseExternalImplementations() {
    // An object is a source of its implementations: nothing that the object draws on leads there.
    std::vector<FbxImplementation*> implementations;
    for (const auto& [object, documents] : mCollapsedObjects) {
        for (int i = 0, count = object->GetDstObjectCount<FbxImplementation>(); i < count; ++i)
            implementations.push_back(object->GetDstObject<FbxImplementation>(i));
    }
    for (FbxImplementation* implementation : implementations) {
        if (IsExternal(implementation) && !CollapseExternalObject(implementation)) return false;
    }
    return true;
}

FbxDocument* FbxWriterFbx7_Impl::GetOrCreateCollapedDocument(FbxDocument* external) {
    FbxDocument* written = mExternals ? mExternals->GetDocument() : nullptr;
    if (!written) return nullptr;
    // What belongs to no document, such as the rest of a destroyed library, is written all the same.
    if (!external) return mExternals;
    FbxArray<FbxDocument*> path;
    external->GetDocumentPathToRootDocument(path);
    FbxDocument* parent = mExternals;
    for (FbxDocument* step : path) {
        FbxDocument*& collapseDocument = mCollapseDocuments[step];
        if (!collapseDocument) {
            collapseDocument = FbxDocument::Create(parent, step->GetName());
            if (!collapseDocument) return nullptr;
            FbxDocumentInfo* info = collapseDocument->GetDocumentInfo();
            const FbxDocumentInfo* writtenInfo = written->GetDocumentInfo();
            if (info && writtenInfo) {
                ReplaceUrl(info, info->SrcDocumentUrl, writtenInfo->SrcDocumentUrl.Get());
                ReplaceUrl(info, info->DocumentUrl, writtenInfo->DocumentUrl.Get());
            }
        }
        parent = collapseDocument;
    }
    return parent;
}

bool FbxWriterFbx7_Impl::CollapseExternalObject(FbxObject* object) {
    FbxDocument* collapseDocument = GetOrCreateCollapedDocument(object->GetDocument());
    CollapseExternalObject(object, collapseDocument);
    return collapseDocument != nullptr;
}

void FbxWriterFbx7_Impl::CollapseExternalObject(FbxObject* object, FbxDocument* collapseDocument) {
    if (!object || !collapseDocument) return;
    // A document can't move into itself.
    FbxArray<FbxDocument*> path;
    collapseDocument->GetDocumentPathToRootDocument(path);
    std::unordered_set<const FbxObject*> seen(path.begin(), path.end());

    // First find everything that the object draws on: a move also takes along what belongs to no document,
    // and that has to be on record, or the undo would destroy it.
    std::vector<FbxObject*> found;
    std::vector<FbxObject*> waiting{object};
    while (!waiting.empty()) {
        FbxObject* next = waiting.back();
        waiting.pop_back();
        if (!seen.insert(next).second || IsInFile(*next)) continue;
        found.push_back(next);

        const std::size_t first = waiting.size();
        if (FbxObject* original = next->GetReferenceTo()) waiting.push_back(original);
        std::vector<FbxPropertyHandle> properties{next->RootProperty.GetHandle()};
        next->RootProperty.GetHandle().GetConnected(properties);
        for (const FbxPropertyHandle& property : properties) {
            for (int i = 0, count = property.GetSrcCount(); i < count; ++i) {
                const FbxProperty source(property.GetSrc(nullptr, i));
                if (source.IsRoot() && source.GetFbxObject()) waiting.push_back(source.GetFbxObject());
            }
        }
        std::reverse(waiting.begin() + std::ptrdiff_t(first), waiting.end());
    }
    // Where an object came from is what counts, not where it was moved in between.
    for (FbxObject* moved : found) {
        if (moved->GetDocument() != collapseDocument) mCollapsedObjects.emplace(moved, GetDocuments(moved));
    }
    for (FbxObject* moved : found) {
        if (moved->GetDocument() == collapseDocument) continue;
        // What is out of memory has to be found from there, too.
        if (!moved->ContentIsLoaded()) collapseDocument->SetPeripheral(moved->GetPeripheral());
        MoveInto(moved, {collapseDocument});
    }
}

bool FbxWriterFbx7_Impl::RemoveCollapsedExternalObjects() {
    // An object that enters a document takes along what belongs to none, so those without one come last.
    for (const auto& [object, documents] : mCollapsedObjects) {
        if (!documents.empty()) MoveInto(object, documents);
    }
    for (const auto& [object, documents] : mCollapsedObjects) {
        if (documents.empty()) MoveInto(object, documents);
    }
    mCollapsedObjects.clear();
    mCollapseDocuments.clear();
    mDocuments.clear();
    if (mExternals) mExternals->Destroy(true);
    return true;
}

}  // namespace fbxsdk
