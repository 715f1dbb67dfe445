// The top level of an FBX 7 file: the order of its sections, the header extension, the global settings and
// the descriptions of the documents.
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbxsummaryrecords.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

// -- The whole document --

void FbxWriterFbx7_Impl::SetDocument(FbxDocument* document) {
    mDocument = document;
    // Null for a document that is no scene; connectMedia tests this before it connects materials
    // and textures.
    mScene = document && document->Is<FbxScene>() ? static_cast<FbxScene*>(document) : nullptr;
    FindDocuments();
    mWritesModels = GetOption("Model", true);
    // From here on, whatever was gathered for an earlier document is dropped, because Write can be
    // called again on the same writer with another one.
    mClassKinds.clear();
    mMembers.clear();
    mPropertyHeads.clear();
    mFirstCorners = {};
}

void FbxWriterFbx7_Impl::FindDocuments() {
    const std::vector<FbxDocument*> documents = GetDocumentHierarchy(mDocument);
    mDocuments = {documents.begin(), documents.end()};
}

// Writes into the caller's container, or into the writer's own if none is given. Only the own
// container is closed and flushed here, and only then is mIsComplete set.
bool FbxWriterFbx7::Write(FbxDocument* document, FbxIO* container) {
    if (!document) {
        mStatus.SetCode(FbxStatus::eUnknownError, "Invalid document handle");
        return false;
    }
    FbxWriterFbx7_Impl& impl = *mImpl;
    impl.SetDocument(document);
    // The pointer is borrowed for this call and cleared on every way out. This guard is declared
    // before undoCollapse and therefore runs after it, so the container is still set while the
    // collapse is undone.
    const FbxScopeGuard forgetContainer([&] { impl.mContainer = nullptr; });
    impl.mContainer = container ? container : mOwnContainer.get();
    if (!impl.mContainer) {
        mStatus.SetCode(FbxStatus::eUnknownError, "File not created");
        return false;
    }
    impl.mCancelled = false;
    // Stays set until WriteObjectDefinition returns, which keeps the sections before the object
    // records out of the progress.
    impl.mProgressPaused = true;
    const bool collapse = impl.GetOption("COLLAPSE EXTERNALS", true);
    // Collapsing adds objects to the document for the time of the save. The guard takes them out
    // again after a failure too.
    const FbxScopeGuard undoCollapse([&] {
        if (collapse) impl.RemoveCollapsedExternalObjects();
    });

    bool isWritten = impl.WriteSections(document, collapse);
    // For the own container, closing and flushing are tried even if the sections failed. A failure
    // there is reported only if the sections succeeded, so that it doesn't replace their error.
    if (container) return isWritten;
    // The last records and the footer go out only now.
    if (!(impl.mContainer->ProjectCloseSection() && impl.mContainer->ProjectFlush()) && isWritten)
        isWritten = impl.FailOutOfSpace();
    mIsComplete = isWritten;
    return isWritten;
}

bool FbxWriterFbx7_Impl::FailOutOfSpace() {
    mStatus.SetCode(FbxStatus::eUnknownError, "out of disk space");
    return false;
}

bool FbxWriterFbx7_Impl::WriteSections(FbxDocument* document, bool collapse) {
    SetCompressionOptions();
    mHasReferences = HasReferences(document);
    // Returns true so that it can stand as a link in the chain below. There it runs after the
    // header and the collapse, and not at all if one of them failed.
    const auto connectMedia = [this, document] {
        if (mScene) {
            mScene->ConnectMaterials();
            mScene->ConnectTextures();
        }
        document->ConnectVideos();
        return true;
    };
    // What the connecting makes has to be in the sections that follow.
    const bool isDescribed = WriteFbxHeader(document) &&
                             (!collapse || !mHasReferences || CollapseExternalObjects(document)) &&
                             connectMedia() && WriteDocumentsSection(document);
    // A new table for each save. If the description failed, the chain below stops before using it.
    mReferences = std::make_unique<KTypeWriteReferences>();
    const bool hasObjects =
        isDescribed && WriteReferenceSection(document, *mReferences) && WriteObjectSections(document);
    // Written before the result is looked at, so it also runs when the objects failed or the save
    // was cancelled.
    WritePassword();
    if (!hasObjects) return false;

    WriteObjectConnections(document);
    // From here on, an error in the status is reported as a full disk, whatever its code was.
    if (mStatus.Error()) return FailOutOfSpace();
    if (GetOption("Animation", true)) WriteTakes(document);
    return !mStatus.Error() || FailOutOfSpace();
}

bool FbxWriterFbx7_Impl::WriteObjectSections(FbxDocument* document) {
    // Has to come before the objects: it sets the progress total and ends the pause.
    WriteObjectDefinition(document);
    if (mStatus.Error()) return FailOutOfSpace();
    WriteObjectProperties(*document);
    if (mStatus.Error()) return FailOutOfSpace();
    // A cancelled save returns false without setting an error, unlike the two failures above.
    return !mCancelled;
}

void FbxWriterFbx7_Impl::SetCompressionOptions() {
    // Set before the first section, so that the same settings hold for the arrays of the whole
    // file.
    mContainer->CompressArrays(GetOption("Compress_Arrays", true));
    mContainer->CompressMinimumSize(GetOption("Compress_Minsize", 1024));
    mContainer->CompressLevel(GetOption("Compress_Level", 1));
}

// -- Header --

bool FbxWriterFbx7_Impl::WriteFbxHeader(FbxDocument* document) {
    const auto fail = [this] {
        if (mStatus.Error()) mStatus.SetCode(FbxStatus::eUnknownError, "File is corrupted (or invalid)");
        return false;
    };
    if (!mContainer->ProjectWrite_BeginFileHeader()) return fail();
    mContainer->ProjectWrite_BeginExtendedHeader();
    const FbxIOFileHeaderInfo headerInfo;
    mContainer->ProjectWrite_WriteExtendedHeader(&headerInfo);
    // Belongs to the extended header, so it has to be written before that is ended.
    WriteDocumentInfo(document->GetDocumentInfo());
    mContainer->ProjectWrite_EndExtendedHeader();
    mContainer->ProjectWrite_EndFileHeader();
    if (!HasSettingsInObjects()) WriteGlobalSettings(document);
    return !mStatus.Error() || fail();
}

bool FbxWriterFbx7_Impl::HasSettingsInObjects() const {
    int major, minor, revision;
    FbxIO::ProjectConvertVersionNumber(mContainer->ProjectGetSectionVersion(0), major, minor, revision);
    // True for a version of the form x.0.0: 7000 splits into 7, 0 and 0, while 7400 gives 7, 4 and
    // 0. If it is false, WriteFbxHeader writes the settings as a block of their own right after
    // the header.
    return minor == 0 && revision == 0;
}

void FbxWriterFbx7_Impl::WriteDocumentInfo(FbxDocumentInfo* info) {
    if (!info) return;
    // Two values stand ahead of the block, so the field is opened and ended by hand around it.
    mContainer->FieldWriteBegin("SceneInfo");
    mContainer->FieldWriteS("SceneInfo::GlobalInfo");
    mContainer->FieldWriteS("UserData");
    WriteBlock(*mContainer, [&] {
        mContainer->FieldWriteS("Type", "UserData");
        mContainer->FieldWriteI("Version", 100);
        if (FbxThumbnail* thumbnail = info->GetSceneThumbnail()) WriteThumbnail(thumbnail);
        WriteMetaData(*mContainer, *info);
        WriteObjectPropertiesAndFlags(info);
    });
    mContainer->FieldWriteEnd();
}

void FbxWriterFbx7_Impl::WriteGlobalSettings(FbxGlobalSettings* settings) {
    WriteBlock(*mContainer, "GlobalSettings", [&] {
        mContainer->FieldWriteI("Version", 1000);
        WriteObjectPropertiesAndFlags(settings);
    });
}

// Anything but a scene with settings writes nothing, and that counts as success.
bool FbxWriterFbx7_Impl::WriteGlobalSettings(FbxDocument* document) {
    if (document->Is<FbxScene>()) {
        if (FbxGlobalSettings* settings = static_cast<FbxScene*>(document)->GetGlobalSettings())
            WriteGlobalSettings(settings);
    }
    return true;
}

// -- Documents --

bool FbxWriterFbx7_Impl::WriteDocumentsSection(FbxDocument* document) {
    if (!document) return false;
    FbxArray<FbxDocument*> documents;
    CollectDocumentHiearchy(documents, document);
    WriteSectionComments(" Documents Description");
    bool isWritten = true;
    WriteBlock(*mContainer, "Documents", [&] {
        mContainer->FieldWriteI("Count", documents.GetCount());
        // The first entry goes without its info, because the header already holds that of the
        // saved document. The loop ends at the first description that fails.
        for (int i = 0; isWritten && i < documents.GetCount(); ++i)
            isWritten = WriteDocumentDescription(documents[i], i > 0);
    });
    return !mStatus.Error() ? isWritten : FailOutOfSpace();
}

void FbxWriterFbx7_Impl::CollectDocumentHiearchy(FbxArray<FbxDocument*>& documents, FbxDocument* document) {
    for (FbxDocument* found : GetDocumentHierarchy(document))
        documents.Add(found);
}

bool FbxWriterFbx7_Impl::WriteDocumentDescription(FbxDocument* document, bool writeInfo) {
    mContainer->FieldWriteBegin("Document");
    mContainer->FieldWriteLL(GetObjectId(document));
    mContainer->FieldWriteS(document->GetName());
    mContainer->FieldWriteS(document->GetRuntimeClassId().GetFbxFileTypeName(true));
    WriteBlock(*mContainer, [&] {
        WriteObjectPropertiesAndFlags(document);
        // The connections need an id for the root node, and BuildObjectDefinition counts no object
        // for the root of the saved scene.
        if (document->Is<FbxScene>())
            mContainer->FieldWriteLL("RootNode",
                                     GetObjectId(static_cast<FbxScene*>(document)->GetRootNode()));
        if (writeInfo) WriteDocumentInfo(document->GetDocumentInfo());
    });
    mContainer->FieldWriteEnd();
    return !mStatus.Error();
}

}  // namespace fbxsdk
