/*
 * Keeps a small raw picture whose buffer follows from a pixel format and a size. SetSize and
 * SetDataFormat both end by resizing the buffer to what ComputeSizeInBytes says, and
 * SetThumbnailImage then fills exactly that many bytes. A size therefore has to be set before a
 * picture can be stored.
 */
#include "fbxsdk/document/fbxthumbnail.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxThumbnail::Construct(const FbxObject* from) {
    FbxObject::Construct(from);
    mDataFormat = eRGB_24;
    SetSize(eNotSet);
}

void FbxThumbnail::Destruct(bool recursive) {
    mImage.Clear();
    FbxObject::Destruct(recursive);
}

void FbxThumbnail::SetDataFormat(EDataFormat format) {
    if (format != eRGB_24 && format != eRGBA_32) return;
    mDataFormat = format;
    mImage.Resize(ComputeSizeInBytes());
}

FbxThumbnail::EDataFormat FbxThumbnail::GetDataFormat() const {
    return mDataFormat;
}

void FbxThumbnail::SetSize(EImageSize size) {
    // Emptied first, so that no bytes of the old picture survive the resize below.
    mImage.Clear();
    mSize = size == e64x64 || size == e128x128 || size == eCustomSize ? size : eNotSet;
    if (mSize == eCustomSize) {
        // The custom properties are read only here. A later change to them has no effect on the
        // picture until SetSize(eCustomSize) is called again.
        mHeight = CustomHeight.Get();
        mWidth = CustomWidth.Get();
    } else {
        // The enum value is the edge length in pixels: e64x64 gives 64 by 64, and eNotSet gives 0
        // and so no bytes.
        mHeight = mWidth = mSize;
    }
    mImage.Resize(ComputeSizeInBytes());
}

FbxThumbnail::EImageSize FbxThumbnail::GetSize() const {
    return mSize;
}

int FbxThumbnail::GetSizeInBytes() const {
    return mImage.GetCount();
}

int FbxThumbnail::ComputeSizeInBytes() const {
    // The dimensions may come from a file.
    if (mHeight < 1 || mWidth < 1) return 0;
    const int bytesPerPixel = mDataFormat == eRGB_24 ? 3 : 4;
    const std::int64_t pixels = std::int64_t(mHeight) * mWidth;
    // Dividing the limit avoids an overflow in the product. At 3 bytes the limit is 715827882
    // pixels, so 30000 by 30000 gives 0, while 64 by 64 gives 12288 bytes.
    return pixels > std::numeric_limits<int>::max() / bytesPerPixel ? 0 : int(pixels) * bytesPerPixel;
}

bool FbxThumbnail::SetThumbnailImage(const std::uint8_t* image) {
    if (mSize == eNotSet) return false;
    // The caller's memory must hold GetSizeInBytes() bytes. A null image leaves the picture as it
    // is and still counts as success.
    if (image && mImage.GetCount() > 0) std::memcpy(mImage.GetArray(), image, std::size_t(mImage.GetCount()));
    return true;
}

std::uint8_t* FbxThumbnail::GetThumbnailImage() {
    return mImage.GetArray();
}

const std::uint8_t* FbxThumbnail::GetThumbnailImage() const {
    return mImage.GetArray();
}

FbxObject& FbxThumbnail::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    const FbxThumbnail& source = static_cast<const FbxThumbnail&>(other);
    // The format comes before the size, because SetSize allocates for the current format. SetSize
    // also clears the picture, so the pixels can only be copied after it.
    SetDataFormat(source.mDataFormat);
    SetSize(source.mSize);
    // The sizes differ when the source's custom properties were changed after its picture was made.
    const int size = std::min(mImage.GetCount(), source.mImage.GetCount());
    if (size > 0) std::memcpy(mImage.GetArray(), source.mImage.GetArray(), std::size_t(size));
    return *this;
}

void FbxThumbnail::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxThumbnail::CustomHeight>, "CustomHeight", &FbxIntDT, 100},
        {FbxMember<&FbxThumbnail::CustomWidth>, "CustomWidth", &FbxIntDT, 100},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

}  // namespace fbxsdk
