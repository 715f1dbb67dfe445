/*
 * Keeps a texture's data as one blob property beside the base texture. Declaring, resetting and
 * comparing each run the base's version first and then deal with the blob.
 */
#include "fbxsdk/shading/fbxproceduraltexture.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxProceduralTexture::ConstructProperties(bool forceSet) {
    FbxTexture::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxProceduralTexture::BlobProp>, "BlobProp", &FbxBlobDT},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

FbxBlob FbxProceduralTexture::GetBlob() const {
    return BlobProp.Get();
}

bool FbxProceduralTexture::SetBlob(const FbxBlob& blob) {
    return BlobProp.Set(blob);
}

void FbxProceduralTexture::Reset() {
    FbxTexture::Reset();
    SetBlob(FbxBlob());
}

// The data is compared only when the base already finds the textures equal.
bool FbxProceduralTexture::operator==(const FbxProceduralTexture& other) const {
    return FbxTexture::operator==(other) && GetBlob() == other.GetBlob();
}

}  // namespace fbxsdk
