// A small preview picture of a scene: raw pixels, owned by the thumbnail.
#pragma once

#include <cstdint>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxThumbnail : public FbxObject {
    FBX_OBJECT(FbxThumbnail, FbxObject);

public:
    enum EDataFormat : int { eRGB_24 = 0, eRGBA_32 = 1 };
    enum EImageSize : int { eNotSet = 0, e64x64 = 64, e128x128 = 128, eCustomSize = -1 };

    // The pixel size that SetSize(eCustomSize) takes over.
    FbxPropertyT<int> CustomHeight;
    FbxPropertyT<int> CustomWidth;

    // Another format than the two is ignored. The picture keeps its bytes as far as they fit.
    void SetDataFormat(EDataFormat format);
    EDataFormat GetDataFormat() const;
    // Starts a new, black picture of that size; an unknown size leaves the thumbnail without one.
    void SetSize(EImageSize size);
    EImageSize GetSize() const;
    // The size of the picture in bytes; 0 without one.
    int GetSizeInBytes() const;
    // Copies GetSizeInBytes() bytes; false while no size is set.
    bool SetThumbnailImage(const std::uint8_t* image);
    // Null without a picture.
    std::uint8_t* GetThumbnailImage();
    const std::uint8_t* GetThumbnailImage() const;

    FbxObject& Copy(const FbxObject& other) override;

protected:
    void Construct(const FbxObject* from) override;
    void ConstructProperties(bool forceSet) override;
    void Destruct(bool recursive) override;

private:
    // What the present format and size ask for; 0 when there can be no such picture.
    int ComputeSizeInBytes() const;

    EDataFormat mDataFormat = eRGB_24;
    EImageSize mSize = eNotSet;
    int mHeight = 0;
    int mWidth = 0;
    FbxArray<std::uint8_t> mImage;
};

}  // namespace fbxsdk
