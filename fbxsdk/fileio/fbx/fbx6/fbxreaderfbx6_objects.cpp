// Object records and property blocks in the form of FBX 6.
#include <cstring>
#include <string>

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx6/fbxreaderfbx6_impl.h"
#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/fileio/fbxprogress.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/shading/fbxfiletexture.h"

namespace fbxsdk {

void FbxReaderFbx6_Impl::ReadObjectRecord(FbxDocument* document, const char* typeName,
                                          const KTypeReadReferences& references) {
    const FbxString fullName = mContainer->FieldReadS();
    const FbxString subType = mContainer->FieldReadS();
    const bool isReference = FbxString(mContainer->FieldReadS()) == "ReferenceTo";
    FbxObject* reference =
        isReference ? FindReference(FbxString(mContainer->FieldReadS()), references) : nullptr;
    InBlock(*mContainer, [&] {
        ReadObject(document, typeName, subType, FbxObject::StripPrefix(fullName), GetId(fullName), reference,
                   references);
        if (mProgress) mStop = mProgress->IsCanceled();
    });
}

bool FbxReaderFbx6_Impl::ReadObject(FbxDocument* document, const char* typeName, const char* subType,
                                    const char* name, std::int64_t id, FbxObject* reference,
                                    const KTypeReadReferences& references) {
    const auto isType = [typeName](const char* type) { return std::strcmp(typeName, type) == 0; };
    if (isType("Model")) {
        ReadModel(document, subType, name, id, reference, references);
        return true;
    }
    if (isType("SceneInfo")) {
        if (FbxDocumentInfo* info = ReadDocumentInfo(subType)) document->SetDocumentInfo(info);
        return true;
    }
    // Some programs write a material once for each node that has it.
    if (isType("Material") && FindObject(id)) return true;
    FbxReaderFbx7_Impl::ReadObject(document, typeName, subType, name, id, reference, references);
    FbxObject* object = FindObject(id);
    if (object && object->Is<FbxCharacter>())
        InRecord(*mContainer, "CHARACTERIZE",
                 [&] { static_cast<FbxCharacter*>(object)->Characterize.Set(mContainer->FieldReadB()); });
    return true;
}

// -- Properties --

bool FbxReaderFbx6_Impl::ReadProperties(FbxObject* object) {
    FbxNode* node = object->Is<FbxNode>() ? static_cast<FbxNode*>(object) : nullptr;
    FbxNodeAttribute* attribute = node ? node->GetNodeAttribute() : nullptr;
    const auto readProperty = [&] {
        const std::string name = mContainer->FieldReadS();
        const FbxDataType dataType = mManager.GetDataTypeFromName(mContainer->FieldReadS());
        const std::string letters = mContainer->FieldReadS();
        const bool isOfAttribute = letters.find('N') != std::string::npos;
        if (!dataType.Valid() || (isOfAttribute && !mReadsAttributeProperties)) return;
        constexpr int kFlags = FbxPropertyFlags::eAnimatable | FbxPropertyFlags::eUserDefined |
                               FbxPropertyFlags::eAnimated | FbxPropertyFlags::eHidden;
        const auto has = [&name](const FbxObject& owner) {
            return owner.RootProperty.FindHierarchical(name.c_str()).IsValid();
        };
        FbxObject* owner =
            attribute && (isOfAttribute || (!has(*object) && has(*attribute))) ? attribute : object;
        ReadPropertyContent(owner, name.c_str(), dataType, ParseFbx7Flags(letters.c_str()) & kFlags);
    };
    return InBlock(*mContainer, "Properties60", [&] { InRecords(*mContainer, "Property", readProperty); }) ||
           FbxReaderFbx7_Impl::ReadProperties(object);
}

// -- Media --

void FbxReaderFbx6_Impl::ReadMedia(FbxDocument* document) {
    std::unordered_map<std::string, FbxString> files;
    for (FbxFileTexture* texture : document->GetSrcObjects<FbxFileTexture>()) {
        const FbxString fileName = FbxPathUtils::Clean(texture->GetFileName());
        texture->SetFileName(fileName);
        if (FbxString(texture->GetRelativeFileName()).IsEmpty())
            texture->SetRelativeFileName(mContainer->GetRelativeFilePath(fileName));
        files.emplace(texture->GetMediaName().Buffer(), fileName);
    }
    const auto find = [&files](const char* mediaName) {
        const auto found = files.find(mediaName ? mediaName : "");
        return found == files.end() ? nullptr : found->second.Buffer();
    };
    for (FbxCamera* camera : document->GetSrcObjects<FbxCamera>()) {
        if (const char* file = find(camera->GetBackgroundMediaName())) camera->SetBackgroundFileName(file);
        if (const char* file = find(camera->GetForegroundMediaName())) camera->SetForegroundFileName(file);
    }
    for (FbxLight* light : document->GetSrcObjects<FbxLight>()) {
        const FbxString mediaName = light->FileName.Get();
        const char* file = mediaName.IsEmpty() ? nullptr : find(mediaName);
        if (file) light->FileName.Set(file);
    }
}

}  // namespace fbxsdk
