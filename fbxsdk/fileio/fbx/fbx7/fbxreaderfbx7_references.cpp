// The "References" section: the objects of other documents that objects of the file refer to.
#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbxioevents.h"

namespace fbxsdk {

namespace {

// As deeply as the container lets a file nest its records.
constexpr int kMaxNestedDocuments = 200;

}  // namespace

// The "Reference" records have to be read first: IsInternalDocument looks up in the collected
// references what ReadReference has added, so with the passes swapped it would ask an unfilled
// collection.
bool FbxReaderFbx7_Impl::ReadReferenceSection(FbxDocument* document, KTypeReadReferences& references) {
    InBlock(*mContainer, "References", [&] {
        InRecords(*mContainer, "Reference", [&] { ReadReference(references); });
        InRecords(*mContainer, "FilePathUrl", [&] { AnnounceReferencedDocument(document, references); });
    });
    return true;
}

void FbxReaderFbx7_Impl::ReadReference(KTypeReadReferences& references) {
    const FbxString name = mContainer->FieldReadS();
    const bool isExternal = FbxString(mContainer->FieldReadS()) == "External";
    // A reference without a block ends here, before AddReference, and so leaves no entry.
    if (!mContainer->FieldReadBlockBegin()) return;
    std::int64_t id = -1;
    FbxString objectName;
    InRecord(*mContainer, "Object", [&] {
        // The record of an external object begins with its name, so reading an id there would take
        // the wrong field. The id of such a reference stays -1.
        if (!isExternal) id = mContainer->FieldReadLL();
        objectName = mContainer->FieldReadS();
    });
    FbxString root, path, last;
    FieldReadDocumentPath(root, path, last);
    references.AddReference(isExternal, name, objectName, root, path, id);
    mContainer->FieldReadBlockEnd();
}

void FbxReaderFbx7_Impl::AnnounceReferencedDocument(FbxDocument* document,
                                                    const KTypeReadReferences& references) {
    FbxEventReferencedDocument event;
    event.mFilePathUrl = mContainer->FieldReadS();
    InBlock(*mContainer, [&] {
        event.mObjectType = mContainer->FieldReadS("ObjectType");
        FbxString root, path;
        FieldReadDocumentPath(root, path, event.mDocumentName);
        // With the path "A::B::C" and the name "C", Left keeps "A::B::", and the next step cuts
        // the last separator to give "A::B". A path of one name leaves nothing here, which is why
        // the cut is made only on text that isn't empty.
        event.mParentPath = path.Left(path.GetLen() - event.mDocumentName.GetLen());
        if (!event.mParentPath.IsEmpty())
            event.mParentPath = event.mParentPath.Left(event.mParentPath.GetLen() - 2);
    });
    if (!IsInternalDocument(document, event, references)) document->Emit(event);
}

// Takes two forms of a path: one "DocumentPath" record with a field for each name, or "Document"
// records nested in each other. The names A, B and C give the root "A", the path "A::B::C" and the
// last name "C". With no name at all the three results stay as the caller passed them.
void FbxReaderFbx7_Impl::FieldReadDocumentPath(FbxString& root, FbxString& path, FbxString& last) {
    bool isFirst = true;
    const auto add = [&](const char* name) {
        last = name;
        if (isFirst) {
            root = path = last;
        } else {
            path += "::";
            path += last;
        }
        isFirst = false;
    };
    if (mContainer->FieldReadBegin("DocumentPath")) {
        while (mContainer->FieldReadGetRemain() > 0)
            add(mContainer->FieldReadS());
        mContainer->FieldReadEnd();
        return;
    }
    int opened = 0;
    // Each pass goes one block deeper, so the next "Document" is looked for inside the one just
    // opened. The count is tested first, so that at the limit no record is begun that the loop
    // below wouldn't end.
    while (opened < kMaxNestedDocuments && mContainer->FieldReadBegin("Document")) {
        const FbxString name = mContainer->FieldReadS();
        if (!mContainer->FieldReadBlockBegin()) {
            // This record isn't counted in opened, so it must be ended here. Its name doesn't
            // become part of the path.
            mContainer->FieldReadEnd();
            break;
        }
        add(name);
        ++opened;
    }
    // Goes back out from the innermost record, ending each block before the record that holds it,
    // so that the caller goes on reading at its own level.
    for (; opened > 0; --opened) {
        mContainer->FieldReadBlockEnd();
        mContainer->FieldReadEnd();
    }
}

bool FbxReaderFbx7_Impl::IsInternalDocument(FbxDocument*, const FbxEventReferencedDocument& event,
                                            const KTypeReadReferences& references) {
    // Puts the path together again with the separator that FieldReadDocumentPath uses, as it must
    // match the paths that ReadReference stored.
    const FbxString path =
        event.mParentPath.IsEmpty() ? event.mDocumentName : event.mParentPath + "::" + event.mDocumentName;
    return !references.DocumentHasExternals(path);
}

}  // namespace fbxsdk
