// The "Thumbnail" block that other records hold. The writer's side is fbxwriterfbx7_thumbnail.cpp.
#include <algorithm>
#include <cstdint>

#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"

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
    const auto size = static_cast<FbxThumbnail::EImageSize>(container.FieldReadI("Size"));
    if (container.FieldReadI("ImageEncoding") != 0) return false;
    const bool hasData = container.FieldReadBegin("ImageData");
    int count = 0;
    const std::uint8_t* bytes = hasData ? container.FieldReadArrayBytes(count) : nullptr;
    if (size != FbxThumbnail::eCustomSize || HasCustomSize(thumbnail, bytes ? count : 0))
        thumbnail.SetSize(size);
    // A new picture is black, and stays so where the file has no bytes for it.
    if (bytes && thumbnail.GetSizeInBytes() > 0)
        std::copy_n(bytes, std::min(count, thumbnail.GetSizeInBytes()), thumbnail.GetThumbnailImage());
    if (hasData) container.FieldReadEnd();
    return thumbnail.GetSize() != FbxThumbnail::eNotSet;
}

}  // namespace

FbxThumbnail* FbxReaderFbx7_Impl::ReadThumbnail() {
    FbxThumbnail* thumbnail = nullptr;
    InBlock(*mContainer, "Thumbnail", [&] {
        thumbnail = FbxThumbnail::Create(&mManager, "");
        thumbnail->SetDataFormat(static_cast<FbxThumbnail::EDataFormat>(mContainer->FieldReadI("Format")));
        // They hold the width and the height of a picture of any size.
        ReadPropertiesAndFlags(thumbnail);
        if (!ReadImage(*mContainer, *thumbnail)) {
            thumbnail->Destroy();
            thumbnail = nullptr;
        }
    });
    return thumbnail;
}

}  // namespace fbxsdk
