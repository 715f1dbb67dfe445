// What FBX files of all versions say about a document: its info with the thumbnail, and its takes.
#include <algorithm>
#include <cstdint>
#include <filesystem>
#include <string_view>
#include <vector>

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7metadata.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/fileio/fbx/kreferencedepth.h"
#include "fbxsdk/fileio/fbxiosettings.h"

namespace fbxsdk {

namespace {

// Whether the picture can be as large as the thumbnail's own width and height say. A file may say anything:
// only a small picture needs no bytes.
bool HasCustomSize(const FbxThumbnail& thumbnail, int byteCount) {
    constexpr int kSmall = 1 << 20;
    byteCount = std::max(byteCount, kSmall);
    const std::int64_t width = thumbnail.CustomWidth.Get(), height = thumbnail.CustomHeight.Get();
    const int pixelSize = thumbnail.GetDataFormat() == FbxThumbnail::eRGBA_32 ? 4 : 3;
    return width > 0 && height > 0 && width <= byteCount / height / pixelSize;
}

// False when there is no picture.
bool ReadImage(FbxIO& container, FbxThumbnail& thumbnail) {
    // A clone keeps the picture of its original when the record has none.
    if (container.FieldGetInstanceCount("Size") == 0) return thumbnail.GetSize() != FbxThumbnail::eNotSet;
    const auto size = static_cast<FbxThumbnail::EImageSize>(container.FieldReadI("Size"));
    if (container.FieldReadI("ImageEncoding") != 0) return false;
    const bool hasData = container.FieldReadBegin("ImageData");
    int count = 0;
    const std::uint8_t* bytes = hasData ? container.FieldReadArrayBytes(count) : nullptr;
    // Before version 7 each byte is a value of its own.
    const int valueCount = bytes && count == 0 ? container.FieldReadGetRemain() : 0;
    if (size != FbxThumbnail::eCustomSize || HasCustomSize(thumbnail, bytes ? count + valueCount : 0))
        thumbnail.SetSize(size);
    if (!container.GetReadBudget().Take(static_cast<std::uint64_t>(thumbnail.GetSizeInBytes())))
        thumbnail.SetSize(FbxThumbnail::eNotSet);
    // A new picture is black, and stays so where the file has no bytes for it.
    if (bytes && thumbnail.GetSizeInBytes() > 0)
        std::copy_n(bytes, std::min(count, thumbnail.GetSizeInBytes()), thumbnail.GetThumbnailImage());
    for (int i = 0; i < std::min(valueCount, thumbnail.GetSizeInBytes()); ++i)
        thumbnail.GetThumbnailImage()[i] = static_cast<std::uint8_t>(container.FieldReadI());
    if (hasData) container.FieldReadEnd();
    return thumbnail.GetSize() != FbxThumbnail::eNotSet;
}

// The path of a take's own file, or an empty one, also where the document itself is that file. The name comes
// out of the file being read: only a plain file in that file's folder, or below it, is opened.
FbxString FindTakeFile(FbxIO& container, const FbxString& name) {
    if (name.IsEmpty() || FbxString(container.GetFilename()).IsEmpty()) return {};
    const FbxString folder = FbxPathUtils::Clean(container.GetFullFilePath(".")) + "/";
    const FbxString path = FbxPathUtils::Clean(container.GetFullFilePath(name));
    std::error_code error;
    if (!std::string_view(path).starts_with(std::string_view(folder)) ||
        std::filesystem::symlink_status(path.Buffer(), error).type() != std::filesystem::file_type::regular)
        return {};
    const char* document = container.GetFullFilePath(container.GetFilename());
    return std::filesystem::equivalent(path.Buffer(), document, error) ? FbxString() : path;
}

}  // namespace

// -- Document info --

FbxDocumentInfo* FbxReaderFbxBase::ReadDocumentInfo() {
    FbxDocumentInfo* info = nullptr;
    InBlock(*mContainer, "SceneInfo",
            [&] { info = ReadDocumentInfo(FbxString(mContainer->FieldReadS("Type"))); });
    return info;
}

FbxDocumentInfo* FbxReaderFbxBase::ReadDocumentInfo(const char* type) {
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

bool FbxReaderFbxBase::ReadThumbnail(FbxThumbnail* thumbnail) {
    InRecord(*mContainer, "Format", [&] {
        thumbnail->SetDataFormat(static_cast<FbxThumbnail::EDataFormat>(mContainer->FieldReadI()));
    });
    // They hold the width and the height of a picture of any size.
    ReadPropertiesAndFlags(thumbnail);
    return ReadImage(*mContainer, *thumbnail);
}

FbxThumbnail* FbxReaderFbxBase::ReadThumbnail() {
    FbxThumbnail* thumbnail = nullptr;
    InBlock(*mContainer, "Thumbnail", [&] {
        thumbnail = FbxThumbnail::Create(&mManager, "");
        if (!ReadThumbnail(thumbnail)) {
            thumbnail->Destroy();
            thumbnail = nullptr;
        }
    });
    return thumbnail;
}

// -- Takes --

void FbxReaderFbxBase::ReadTakeOptions() {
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

const FbxTakeInfo* FbxReaderFbxBase::ReadTakeInfo() {
    FbxTakeInfo* takeInfo = FbxNew<FbxTakeInfo>();
    mTakeInfos.Add(takeInfo);
    takeInfo->mName = mContainer->FieldReadS();
    takeInfo->mImportName = takeInfo->mName;
    InTake([&] {
        takeInfo->mDescription = mContainer->FieldReadS("Comments");
        takeInfo->mLocalTimeSpan = mContainer->FieldReadTS("LocalTime");
        takeInfo->mReferenceTimeSpan = mContainer->FieldReadTS("ReferenceTime");
    });
    return takeInfo;
}

void FbxReaderFbxBase::InTake(const std::function<void()>& read) {
    InBlock(*mContainer, [&] {
        FbxString path;
        InRecord(*mContainer, "FileName",
                 [&] { path = FindTakeFile(*mContainer, mContainer->FieldReadS()); });
        // Opening a file resets the status that it reports into.
        FbxStatus takeStatus;
        FbxIO takeContainer(FbxIO::e32Bit, takeStatus);
        takeContainer.SetIsBeforeVersion6(mContainer->IsBeforeVersion6());
        if (path.IsEmpty() || !takeContainer.ProjectOpenDirect(path, &mReader)) return read();

        const FbxScopeGuard restoreContainer([this, document = mContainer] { mContainer = document; });
        mContainer = &takeContainer;
        read();
        takeContainer.ProjectClose();
    });
}

const FbxTakeInfo* FbxReaderFbxBase::FindTakeInfo(const char* name) const {
    for (const FbxTakeInfo* takeInfo : mTakeInfos) {
        if (takeInfo->mName == name) return takeInfo;
    }
    return nullptr;
}

}  // namespace fbxsdk
