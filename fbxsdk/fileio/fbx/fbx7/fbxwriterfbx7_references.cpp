// The "References" section: every object that objects of the document refer to, under a name that their
// records use.
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxlibrary.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"

namespace fbxsdk {

namespace {

// Lists the files of the referenced documents first and then gives each referenced object a
// numbered record. WriteReferenceSection enters the same names in the KTypeWriteReferences it is
// handed, so whatever looks them up there has to run after it. Both passes describe a document by
// its path to the root document.
void WriteDocumentPath(FbxIO& container, const FbxArray<FbxDocument*>& path) {
    container.FieldWriteBegin("DocumentPath");
    for (const FbxDocument* document : path)
        container.FieldWriteS(document->GetNameOnly());
    container.FieldWriteEnd();
}

// Says in which file the document is, if any.
void WriteFilePathUrl(FbxIO& container, const FbxDocument* document) {
    const FbxDocumentInfo* info = document->GetDocumentInfo();
    const FbxString url = info ? info->SrcDocumentUrl.Get() : FbxString();
    // A document without info or without a URL gets no block.
    if (url.IsEmpty()) return;
    WriteBlock(container, "FilePathUrl", container.GetRelativeFilePath(FbxPathUtils::Resolve(url)), [&] {
        const FbxClassId classId = document->GetRuntimeClassId();
        container.FieldWriteS("ObjectType",
                              classId == FbxLibrary::ClassId ? "Library" : classId.GetFbxFileTypeName(true));
        FbxArray<FbxDocument*> path;
        document->GetDocumentPathToRootDocument(path);
        WriteDocumentPath(container, path);
    });
}

}  // namespace

// Looks at the whole hierarchy of the document and stops at the first one with references.
bool FbxWriterFbx7_Impl::HasReferences(const FbxDocument* document) {
    for (const FbxDocument* visited : GetDocumentHierarchy(document)) {
        if (GetMembers(visited).mHasReferences) return true;
    }
    return false;
}

bool FbxWriterFbx7_Impl::WriteReferenceSection(FbxDocument* document, KTypeWriteReferences& references) {
    WriteSectionComments(" Document References");
    FbxArray<FbxDocument*> documents;
    // Without references the search is spared, and the section is written all the same, with
    // nothing in it.
    if (mHasReferences) document->GetReferencedDocuments(documents);
    WriteBlock(*mContainer, "References", [&] {
        for (const FbxDocument* referenced : documents)
            WriteFilePathUrl(*mContainer, referenced);

        // Counts across all documents, since a name must be unique in the section and not just
        // within one document.
        int number = 0;
        for (const FbxDocument* referenced : documents) {
            FbxArray<FbxDocument*> path;
            referenced->GetDocumentPathToRootDocument(path);
            // Internal means that the document being written is itself on the path of the
            // referenced one.
            const bool isInternal = path.Find(document) >= 0;
            FbxArray<FbxObject*> objects;
            document->GetReferencedObjects(referenced, objects);
            for (const FbxObject* object : objects) {
                // The id of an object that isn't written would lead to no record. Skipping comes
                // before counting, so the numbers have no gaps: with the second of three objects
                // skipped, the others are Reference_1 and Reference_2.
                if (isInternal && !IsWritten(object)) continue;
                const FbxString name = FbxString("Reference_") + ++number;
                references.AddReference(object, name);
                mContainer->FieldWriteBegin("Reference");
                mContainer->FieldWriteS(name);
                mContainer->FieldWriteS(isInternal ? "Internal" : "External");
                WriteBlock(*mContainer, [&] {
                    mContainer->FieldWriteBegin("Object");
                    // An external object has no record here for an id to match, so its name and
                    // the document's path must do.
                    if (isInternal) mContainer->FieldWriteLL(GetObjectId(object));
                    mContainer->FieldWriteS(object->GetNameWithNameSpacePrefix());
                    mContainer->FieldWriteEnd();
                    WriteDocumentPath(*mContainer, path);
                });
                mContainer->FieldWriteEnd();
            }
        }
    });
    return !mStatus.Error() || FailOutOfSpace();
}

}  // namespace fbxsdk
