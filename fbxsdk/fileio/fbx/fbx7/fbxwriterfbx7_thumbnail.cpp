// The "Thumbnail" block that other records hold. The reader's side is fbxreaderfbx7_thumbnail.cpp.
#include "fbxsdk/document/fbxthumbnail.h"

#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"

namespace fbxsdk {

bool FbxWriterFbx7_Impl::WriteThumbnail(FbxThumbnail* thumbnail) {
    if (thumbnail->GetSize() == FbxThumbnail::eNotSet) return true;
    mContainer->FieldWriteBegin("Thumbnail");
    mContainer->FieldWriteBlockBegin();
    mContainer->FieldWriteI("Version", 100);
    mContainer->FieldWriteI("Format", thumbnail->GetDataFormat());
    mContainer->FieldWriteI("Size", thumbnail->GetSize());
    mContainer->FieldWriteI("ImageEncoding", 0);
    if (thumbnail->GetSizeInBytes() > 0) {
        mContainer->FieldWriteBegin("ImageData");
        mContainer->FieldWriteArrayBytes(thumbnail->GetSizeInBytes(), thumbnail->GetThumbnailImage());
        mContainer->FieldWriteEnd();
    }
    WriteObjectPropertiesAndFlags(thumbnail);
    mContainer->FieldWriteBlockEnd();
    mContainer->FieldWriteEnd();
    return true;
}

}  // namespace fbxsdk
