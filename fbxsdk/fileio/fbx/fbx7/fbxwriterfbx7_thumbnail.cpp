// Thumbnails, as objects of their own and as blocks in other records. The reader's side is
// fbxreaderfbxbase_document.cpp.
#include <algorithm>

#include "fbxsdk/document/fbxthumbnail.h"

#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"

namespace fbxsdk {

namespace {

// The sizes in bytes are compared before the bytes, as std::equal takes the length from the first
// image alone and would otherwise read past the end of a shorter second one.
bool HasSameImage(const FbxThumbnail& a, const FbxThumbnail& b) {
    return a.GetDataFormat() == b.GetDataFormat() && a.GetSize() == b.GetSize() &&
           a.GetSizeInBytes() == b.GetSizeInBytes() &&
           std::equal(a.GetThumbnailImage(), a.GetThumbnailImage() + a.GetSizeInBytes(),
                      b.GetThumbnailImage());
}

}  // namespace

void FbxWriterFbx7_Impl::WriteThumbnailImage(FbxThumbnail& thumbnail) {
    mContainer->FieldWriteI("Format", thumbnail.GetDataFormat());
    mContainer->FieldWriteI("Size", thumbnail.GetSize());
    mContainer->FieldWriteI("ImageEncoding", 0);
    // An empty image still has its format and size in the file, but no ImageData field.
    if (thumbnail.GetSizeInBytes() <= 0) return;
    mContainer->FieldWriteBegin("ImageData");
    mContainer->FieldWriteArrayBytes(thumbnail.GetSizeInBytes(), thumbnail.GetThumbnailImage());
    mContainer->FieldWriteEnd();
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxThumbnail* thumbnail) {
    // False tells the caller that no record was written. WriteThumbnail returns true in the same
    // case: a block that is left out of another record is no failure.
    if (thumbnail->GetSize() == FbxThumbnail::eNotSet) return false;
    return WriteClassRecord(thumbnail, "Thumbnail", [&] {
        mContainer->FieldWriteI("Version", 100);
        const FbxThumbnail* original = GetOriginal(thumbnail);
        // An image equal to that of the original is left out, so the record then has no Format,
        // Size or ImageData. Without an original the image is always written.
        if (!original || !HasSameImage(*thumbnail, *original)) WriteThumbnailImage(*thumbnail);
        WriteObjectPropertiesAndFlags(thumbnail);
    });
}

bool FbxWriterFbx7_Impl::WriteThumbnail(FbxThumbnail* thumbnail) {
    if (thumbnail->GetSize() == FbxThumbnail::eNotSet) return true;
    WriteBlock(*mContainer, "Thumbnail", [&] {
        mContainer->FieldWriteI("Version", 100);
        WriteThumbnailImage(*thumbnail);
        WriteObjectPropertiesAndFlags(thumbnail);
    });
    return true;
}

}  // namespace fbxsdk
