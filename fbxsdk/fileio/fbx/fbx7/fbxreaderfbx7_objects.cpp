// The "Objects" section: makes an object of the right class for each record, has it filled by the reader of
// its kind and keeps it under its file id, by which the rest of the file names it.
#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>
#include <unordered_set>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbx7recordkinds.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbxprogress.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

// Whether a text file can hold it. Others are the rest of a damaged text: what is of such a type would break
// the next file.
bool IsRecordName(std::string_view name) {
    return std::all_of(name.begin(), name.end(), [](char character) {
        constexpr std::string_view kSigns = "\"{}:,;@";
        const auto code = static_cast<unsigned char>(character);
        return code >= ' ' && kSigns.find(character) == std::string_view::npos;
    });
}

}  // namespace

bool FbxReaderFbx7_Impl::ReadObjectSection(FbxDocument* document, FbxDynamicArray<FbxString>& typeNames,
                                           const KTypeReadReferences& references) {
    InBlock(*mContainer, "Objects", [&] {
        // Not every program lists all types, or any.
        std::unordered_set<std::string> listed;
        for (const FbxString& typeName : typeNames)
            listed.insert(typeName.Buffer());
        for (int i = 0, fields = mContainer->FieldGetCount(); i < fields; ++i) {
            const char* typeName = mContainer->FieldGetName(i);
            if (!listed.contains(typeName) && IsRecordName(typeName)) typeNames.PushBack(typeName);
        }
        OrderTypeInfoSection(typeNames);
        std::size_t count = mIdToObject.size();
        for (const FbxString& typeName : typeNames)
            count += static_cast<std::size_t>(mContainer->FieldGetInstanceCount(typeName));
        mIdToObject.reserve(count);
        for (const FbxString& typeName : typeNames) {
            while (!mStop && InRecord(*mContainer, typeName, [&] {
                ReadObjectRecord(document, typeName, references);
                if (mStatus.GetCode() == FbxStatus::eInvalidFile) mStop = true;
            })) {
            }
        }
    });
    return !mStop;
}

bool FbxReaderFbx7_Impl::IsObjectRecord(const char* typeName) const {
    // Not every program writes a block for an object that has nothing to say, such as an animation layer. But
    // records that nobody knows may be anything, such as the rest of a damaged text.
    return mContainer->FieldReadIsBlock() || IsFbx7RecordType(typeName);
}

void FbxReaderFbx7_Impl::ReadObjectRecord(FbxDocument* document, const char* typeName,
                                          const KTypeReadReferences& references) {
    const std::int64_t id = mContainer->FieldReadLL();
    const FbxString name = FbxObject::StripPrefix(mContainer->FieldReadS());
    const FbxString subType = mContainer->FieldReadS();
    FbxString mark = mContainer->FieldReadS();
    FbxObject* reference = nullptr;
    if (mark == "ReferenceTo") {
        reference = FindReference(FbxString(mContainer->FieldReadS()), references);
        mark = mContainer->FieldReadS();
    } else if (!mark.IsEmpty() && mark != "Doc") {
        mark = mContainer->FieldReadS();
    }
    if (mark == "Doc") {
        const std::int64_t documentId = mContainer->FieldReadLL();
        FbxObject* found = documentId == 0 && mScene ? nullptr : FindObject(documentId);
        if (found && found->Is<FbxDocument>()) document = static_cast<FbxDocument*>(found);
    }
    if (!IsObjectRecord(typeName)) return;
    InOptionalBlock(*mContainer, [&] {
        ReadObject(document, typeName, subType, name, id, reference, references);
        if (mProgress) mStop = mProgress->IsCanceled();
    });
}

FbxObject* FbxReaderFbx7_Impl::FindReference(const char* name, const KTypeReadReferences& references) const {
    FbxString objectName;
    std::int64_t id = -1;
    bool isExternal = false;
    FbxObject* object = nullptr;
    if (!references.GetReferenceResolution(name, objectName, id, isExternal, object)) return nullptr;
    return isExternal ? object : FindObject(id);
}

bool FbxReaderFbx7_Impl::ReadObject(FbxDocument* document, const char* typeName, const char* subType,
                                    const char* name, std::int64_t id, FbxObject* reference,
                                    const KTypeReadReferences& references) {
    // Some readers clear the status: what was wrong before stays on record.
    const FbxStatus before = mStatus;
    // Without the plug-in they stay in the scene, for the next file.
    if (std::strcmp(typeName, "PluginParameters") == 0 && mReader.PluginsRead(name, subType)) return true;
    const FbxClassId classId = *subType ? mManager.FindFbxFileClass(typeName, subType) : FbxClassId();
    const Fbx7ReadRecord read = FindFbx7ReadRecord(typeName, subType, classId);
    FbxObject* object =
        read ? read(*this, {document, typeName, subType, name, id, reference, references, classId}) : nullptr;
    if (object) {
        const auto [known, isNew] = mIdToObject.emplace(id, object);
        // Some programs count documents apart from objects: links mean the object.
        const FbxDocument* readDocument = mScene ? mScene : document;
        if (!isNew && known->second == readDocument && !object->Is<FbxDocument>()) known->second = object;
        document->ConnectSrcObject(object);
    }
    if (!mStatus.Error() && before.Error()) mStatus = before;
    return true;
}

}  // namespace fbxsdk
