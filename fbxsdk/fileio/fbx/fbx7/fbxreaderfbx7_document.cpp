// The small sections of an FBX 7 file that describe documents: global settings and the document tree.
#include <utility>

#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbxruntimeclass.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

// -- Global settings --

bool FbxReaderFbx7_Impl::ReadGlobalSettings(FbxGlobalSettings* settings) {
    mContainer->FieldReadI("Version", 1000);
    return ReadPropertiesAndFlags(settings);
}

// The result depends on the mode: within a section that is already open it says whether the record
// was there, otherwise whether the section could be closed.
bool FbxReaderFbx7_Impl::ReadGlobalSettings(FbxGlobalSettings* settings, bool openSection) {
    const auto read = [&] {
        return InRecord(*mContainer, "GlobalSettings",
                        [&] { InBlock(*mContainer, [&] { ReadGlobalSettings(settings); }); });
    };
    if (!openSection) return read();

    mContainer->ProjectOpenMainSection();
    constexpr int kFirstVersionWithOwnSection = 7100;
    // From this version on the record stands directly in the main section; older files keep it
    // inside "Objects".
    if (mContainer->ProjectGetSectionVersion(0) >= kFirstVersionWithOwnSection) {
        read();
    } else {
        InBlock(*mContainer, "Objects", read);
    }
    mContainer->FieldReadResetPosition();
    return mContainer->ProjectCloseSection();
}

// -- Documents --

bool FbxReaderFbx7_Impl::ReadDescriptionSection(FbxDocument* document) {
    // A file without a "Documents" section is accepted, since nothing below then changes this.
    bool isRead = true;
    InBlock(*mContainer, "Documents", [&] {
        // Not every program counts them.
        if (mContainer->FieldReadI("Count", 1) < 1) {
            mStatus.SetCode(FbxStatus::eInvalidFile, "File is corrupted %s", mContainer->GetFilename());
            isRead = false;
        }
        // The first one describes the document itself, the others those inside it.
        FbxDocument* described = document;
        // The exchange hands over the document once and null from then on, which makes
        // ReadDocumentDescription create a child for each later record. The loop ends at the first
        // missing record or the first failure.
        while (isRead && InRecord(*mContainer, "Document", [&] {
                   isRead = ReadDocumentDescription(std::exchange(described, nullptr));
               })) {
        }
    });
    return isRead;
}

bool FbxReaderFbx7_Impl::ReadDocumentDescription(FbxDocument* document) {
    // Id, name and class stand before the block and have to be read in this order before it is
    // entered.
    const std::int64_t id = mContainer->FieldReadLL();
    const FbxString name = mContainer->FieldReadS();
    const FbxString className = mContainer->FieldReadS();
    // A record without a block is no failure, but its id isn't registered, so links that name it
    // won't find it through this record.
    if (!mContainer->FieldReadBlockBegin()) return true;

    // -1 stands for a document without a root node. For a child it also decides between a scene
    // and a plain document.
    const std::int64_t rootNodeId = mContainer->FieldReadLL("RootNode", -1);
    if (document) {
        document->SetInitialName(name);
        document->SetName(name);
        mLacksRootNode = rootNodeId == -1;
    } else {
        document = CreateChildDocument(className, name, rootNodeId != -1);
    }
    if (document) {
        AddObjectId(id, document);
        if (rootNodeId != -1) RegisterRootNodeId(document, rootNodeId);
        ReadPropertiesAndFlags(document);
        if (FbxDocumentInfo* info = ReadDocumentInfo()) document->SetDocumentInfo(info);
    }
    // The block is closed even when no child could be made. The false result then ends the loop in
    // ReadDescriptionSection.
    mContainer->FieldReadBlockEnd();
    return document != nullptr;
}

FbxDocument* FbxReaderFbx7_Impl::CreateChildDocument(const char* className, const char* name, bool isScene) {
    // The stored class comes first; only when it gives no valid id does the presence of a root
    // node decide.
    FbxClassId classId = CheckRuntimeClass(static_cast<FbxObject*>(nullptr), className, "", mManager);
    if (!classId.IsValid()) classId = isScene ? FbxScene::ClassId : FbxDocument::ClassId;
    FbxObject* object = mManager.CreateNewObjectFromClassId(classId, name);
    // The class comes from the file and may not be a document's, so the object is checked before
    // the cast. Null makes the whole section fail.
    return object && object->Is<FbxDocument>() ? static_cast<FbxDocument*>(object) : nullptr;
}

void FbxReaderFbx7_Impl::RegisterRootNodeId(FbxDocument* document, std::int64_t id) {
    // A scene brings its own root node, so the file's id is mapped to that one and no second node
    // is made. A plain document gets a new node, which gives links to that id something to join.
    if (document->Is<FbxScene>()) {
        AddObjectId(id, static_cast<FbxScene*>(document)->GetRootNode());
    } else {
        AddObjectId(id, FbxNode::Create(document, "RootNode"));
    }
}

}  // namespace fbxsdk
