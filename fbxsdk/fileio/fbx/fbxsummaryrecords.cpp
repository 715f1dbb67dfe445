/*
 * Writes the summary as nested blocks: flags, object counts, the scene info with its thumbnail and
 * texts, and then the takes. The smaller writers are called from within an open block and add
 * their own to it, so the order of calls is the order of records in the file. GetCurrentTakeName
 * stands apart and only picks a name.
 */
#include "fbxsdk/fileio/fbx/fbxsummaryrecords.h"

#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7metadata.h"

namespace fbxsdk {

void WriteMetaData(FbxIO& container, const FbxDocumentInfo& info) {
    WriteBlock(container, "MetaData", [&] {
        container.FieldWriteI("Version", 100);
        for (const Fbx7MetaDataField& field : kFbx7MetaData)
            container.FieldWriteS(field.mRecord, info.*field.mText);
    });
}

void WriteOldThumbnail(FbxIO& container, const FbxThumbnail* thumbnail) {
    if (!thumbnail || thumbnail->GetSize() == FbxThumbnail::eNotSet) return;
    WriteBlock(container, "Thumbnail", [&] {
        container.FieldWriteI("Version", 100);
        container.FieldWriteI("Format", thumbnail->GetDataFormat());
        container.FieldWriteI("Size", thumbnail->GetSize());
        container.FieldWriteI("ImageEncoding", 0);
        container.FieldWriteBegin("ImageData");
        // Writes each byte of the picture as an integer of its own, all within one field.
        for (int i = 0; i < thumbnail->GetSizeInBytes(); ++i)
            container.FieldWriteI(thumbnail->GetThumbnailImage()[i]);
        container.FieldWriteEnd();
    });
}

void WriteOldSceneInfo(FbxIO& container, const FbxDocumentInfo* info) {
    if (!info) return;
    WriteBlock(container, "SceneInfo", "SceneInfo::GlobalInfo", [&] {
        container.FieldWriteS("Type", "UserData");
        container.FieldWriteI("Version", 100);
        WriteOldThumbnail(container, info->GetSceneThumbnail());
        WriteMetaData(container, *info);
    });
}

// An empty name stays empty, as then no clip was chosen.
FbxString GetCurrentTakeName(const FbxScene& scene) {
    const FbxString name = scene.ActiveAnimStackName.Get();
    if (name.IsEmpty()) return name;
    const FbxAnimStack* current = scene.GetCurrentAnimationStack();
    const FbxAnimStack* other = nullptr;
    for (const FbxAnimStack* stack : scene.GetSrcObjects<FbxAnimStack>()) {
        // Skipped before the names are compared, because a clip that isn't saved can't be named as
        // the current one.
        if (!stack->GetObjectFlags(FbxObject::eSavable)) continue;
        if (name == stack->GetName()) return name;
        // The first saved clip is the fallback until the scene's current one comes along. With A,
        // B and C saved, C current and a name that none has, it goes from A to C and stays there.
        if (!other || stack == current) other = stack;
    }
    return other ? other->GetName() : "";
}

void WriteSummary(FbxIO& container, const FbxFileSummary& summary) {
    const auto writeTake = [&](const FbxTakeInfo& take) {
        WriteBlock(container, "Take", take.mName, [&] {
            if (!take.mDescription.IsEmpty()) container.FieldWriteS("Comments", take.mDescription);
            container.FieldWriteTS("LocalTime", take.mLocalTimeSpan);
            container.FieldWriteTS("ReferenceTime", take.mReferenceTimeSpan);
            // Each take repeats the thumbnail of the scene.
            if (summary.mInfo) WriteOldThumbnail(container, summary.mInfo->GetSceneThumbnail());
        });
    };
    WriteBlock(container, "Summary", [&] {
        container.FieldWriteI("Version", 101);
        container.FieldWriteB("Template", summary.mIsTemplate);
        container.FieldWriteB("PasswordProtection", summary.mHasPassword);
        WriteBlock(container, "ContentCount", [&] {
            // A text here, and only here.
            container.FieldWriteS("Version", "100");
            // Names and counts go together by index, so the caller must fill the counts in the
            // order of the types.
            for (std::size_t i = 0; i < std::size(kSummaryTypes); ++i)
                container.FieldWriteI(kSummaryTypes[i], summary.mCounts[i]);
        });
        WriteOldSceneInfo(container, summary.mInfo);
        WriteBlock(container, "Takes", [&] {
            container.FieldWriteI("Version", 101);
            container.FieldWriteS("Current", summary.mCurrentTake);
            for (const FbxTakeInfo* take : summary.mTakes)
                writeTake(*take);
        });
    });
}

}  // namespace fbxsdk
