// The small sections of an FBX 7 file that describe documents: global settings, the document tree, document
// infos, and the takes as far as the read options need them.
#include <filesystem>
#include <string_view>
#include <utility>
#include <vector>

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7metadata.h"
#include "fbxsdk/fileio/fbx/fbxruntimeclass.h"
#include "fbxsdk/fileio/fbx/kreferencedepth.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

// The container of a take, which is the main one or that of a file of its own.
void ReadTakeDescription(FbxIO& container, FbxTakeInfo& takeInfo) {
    takeInfo.mDescription = container.FieldReadS("Comments");
    takeInfo.mLocalTimeSpan = container.FieldReadTS("LocalTime");
    takeInfo.mReferenceTimeSpan = container.FieldReadTS("ReferenceTime");
}

// The path of a take's own file, or an empty one. The name comes out of the file being read: only a plain
// file in that file's folder, or below it, is opened.
FbxString FindTakeFile(FbxIO& container, const FbxString& name) {
    if (name.IsEmpty() || FbxString(container.GetFilename()).IsEmpty()) return {};
    const FbxString folder = FbxPathUtils::Clean(container.GetFullFilePath(".")) + "/";
    const FbxString path = FbxPathUtils::Clean(container.GetFullFilePath(name));
    std::error_code error;
    const bool isInside = std::string_view(path).starts_with(std::string_view(folder));
    return isInside && std::filesystem::symlink_status(path.Buffer(), error).type() ==
                           std::filesystem::file_type::regular
               ? path
               : FbxString();
}

}  // namespace

// -- Global settings --

bool FbxReaderFbx7_Impl::ReadGlobalSettings(FbxGlobalSettings* settings) {
    mContainer->FieldReadI("Version", 1000);
    return ReadPropertiesAndFlags(settings);
}

bool FbxReaderFbx7_Impl::ReadGlobalSettings(FbxGlobalSettings* settings, bool openSection) {
    const auto read = [&] {
        return InRecord(*mContainer, "GlobalSettings",
                        [&] { InBlock(*mContainer, [&] { ReadGlobalSettings(settings); }); });
    };
    if (!openSection) return read();

    mContainer->ProjectOpenMainSection();
    int major, minor, revision;
    FbxIO::ProjectConvertVersionNumber(mContainer->ProjectGetSectionVersion(0), major, minor, revision);
    if (minor != 0) {
        read();
    } else {
        InBlock(*mContainer, "Objects", read);
    }
    mContainer->FieldReadResetPosition();
    return mContainer->ProjectCloseSection();
}

// -- Documents --

bool FbxReaderFbx7_Impl::ReadDescriptionSection(FbxDocument* document) {
    bool isRead = true;
    InBlock(*mContainer, "Documents", [&] {
        if (mContainer->FieldReadI("Count") < 1) {
            mStatus.SetCode(FbxStatus::eInvalidFile, "File is corrupted %s", mContainer->GetFilename());
            isRead = false;
        }
        // The first one describes the document itself, the others those inside it.
        FbxDocument* described = document;
        while (isRead && InRecord(*mContainer, "Document", [&] {
                   isRead = ReadDocumentDescription(std::exchange(described, nullptr));
               })) {
        }
    });
    return isRead;
}

bool FbxReaderFbx7_Impl::ReadDocumentDescription(FbxDocument* document) {
    const std::int64_t id = mContainer->FieldReadLL();
    const FbxString name = mContainer->FieldReadS();
    const FbxString className = mContainer->FieldReadS();
    if (!mContainer->FieldReadBlockBegin()) return true;

    const std::int64_t rootNodeId = mContainer->FieldReadLL("RootNode", -1);
    if (document) {
        document->SetInitialName(name);
        document->SetName(name);
    } else {
        document = CreateChildDocument(className, name, rootNodeId != -1);
    }
    if (document) {
        AddObjectId(id, document);
        if (rootNodeId != -1) RegisterRootNodeId(document, rootNodeId);
        ReadPropertiesAndFlags(document);
        if (FbxDocumentInfo* info = ReadDocumentInfo()) document->SetDocumentInfo(info);
    }
    mContainer->FieldReadBlockEnd();
    return document != nullptr;
}

FbxDocument* FbxReaderFbx7_Impl::CreateChildDocument(const char* className, const char* name, bool isScene) {
    FbxClassId classId = CheckRuntimeClass(static_cast<FbxObject*>(nullptr), className, "", mManager);
    if (!classId.IsValid()) classId = isScene ? FbxScene::ClassId : FbxDocument::ClassId;
    FbxObject* object = mManager.CreateNewObjectFromClassId(classId, name);
    return object && object->Is<FbxDocument>() ? static_cast<FbxDocument*>(object) : nullptr;
}

void FbxReaderFbx7_Impl::RegisterRootNodeId(FbxDocument* document, std::int64_t id) {
    if (document->Is<FbxScene>()) {
        AddObjectId(id, static_cast<FbxScene*>(document)->GetRootNode());
    } else {
        AddObjectId(id, FbxNode::Create(document, "RootNode"));
    }
}

void FbxReaderFbx7_Impl::FixDocumentNames(FbxDocument* document) {
    // The innermost documents come first.
    const std::vector<FbxDocument*> documents = GetDocumentHierarchy(document);
    for (auto child = documents.rbegin(); child != documents.rend(); ++child) {
        if (!(*child)->GetDocument()) continue;
        const FbxString prefix = (*child)->GetNameOnly() + "::";
        for (int i = 0, count = (*child)->GetSrcObjectCount(); i < count; ++i) {
            FbxObject* member = (*child)->GetSrcObject(i);
            const FbxString name = member->GetName();
            if (name.Find(prefix) != 0) continue;
            const FbxString rest = name.Mid(prefix.GetLen());
            member->SetInitialName(rest);
            member->SetName(rest);
        }
    }
}

// -- Document info --

FbxDocumentInfo* FbxReaderFbx7_Impl::ReadDocumentInfo() {
    FbxDocumentInfo* info = nullptr;
    InBlock(*mContainer, "SceneInfo",
            [&] { info = ReadDocumentInfo(FbxString(mContainer->FieldReadS("Type"))); });
    return info;
}

FbxDocumentInfo* FbxReaderFbx7_Impl::ReadDocumentInfo(const char* type) {
    if (FbxString(type).CompareNoCase("UserData") != 0) return nullptr;
    FbxDocumentInfo* info = FbxDocumentInfo::Create(&mManager, "");
    mContainer->FieldReadI("Version");
    info->SetSceneThumbnail(ReadThumbnail());
    InBlock(*mContainer, "MetaData", [&] {
        mContainer->FieldReadI("Version");
        for (const Fbx7MetaDataField& field : kFbx7MetaData)
            info->*field.mText = mContainer->FieldReadS(field.mRecord);
    });
    ReadPropertiesAndFlags(info);
    return info;
}

// -- Takes --

void FbxReaderFbx7_Impl::ReadTakeOptions() {
    ClearTakeInfos();
    FbxString current;
    bool isCurrentListed = false;
    InBlock(*mContainer, "Takes", [&] {
        current = mContainer->FieldReadS("Current");
        InRecords(*mContainer, "Take", [&] { isCurrentListed |= ReadTakeInfo()->mName == current; });
    });
    if (!isCurrentListed) current = mTakeInfos.GetCount() > 0 ? mTakeInfos[0]->mName : FbxString();
    if (mIOSettings) mIOSettings->SetStringProp(OptionPath("Current_Take_Name"), current);
}

const FbxTakeInfo* FbxReaderFbx7_Impl::ReadTakeInfo() {
    FbxTakeInfo* takeInfo = FbxNew<FbxTakeInfo>();
    mTakeInfos.Add(takeInfo);
    takeInfo->mName = mContainer->FieldReadS();
    takeInfo->mImportName = takeInfo->mName;
    if (!mContainer->FieldReadBlockBegin()) return takeInfo;

    FbxString takeFile;
    const bool hasFileName = InRecord(
        *mContainer, "FileName", [&] { takeFile = FindTakeFile(*mContainer, mContainer->FieldReadS()); });
    // Opening a file resets the status that it reports into.
    FbxStatus takeStatus;
    FbxIO takeContainer(FbxIO::e32Bit, takeStatus);
    if (!takeFile.IsEmpty() && takeContainer.ProjectOpenDirect(takeFile, &mReader)) {
        ReadTakeDescription(takeContainer, *takeInfo);
        takeContainer.ProjectClose();
    } else if (!hasFileName || mContainer->IsEmbedded()) {
        ReadTakeDescription(*mContainer, *takeInfo);
    }
    mContainer->FieldReadBlockEnd();
    return takeInfo;
}

}  // namespace fbxsdk
