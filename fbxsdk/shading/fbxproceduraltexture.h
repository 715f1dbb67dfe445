// A texture that a program computes from data which only that program understands. One thread at a time.
#pragma once

#include "fbxsdk/objects/fbxblob.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

class FbxProceduralTexture : public FbxTexture {
    FBX_OBJECT(FbxProceduralTexture, FbxTexture);

public:
    FbxPropertyT<FbxBlob> BlobProp;

    FbxBlob GetBlob() const;
    // Answers like FbxProperty::Set.
    bool SetBlob(const FbxBlob& blob);

    // Empties the data as well.
    void Reset() override;

    // Equal textures with equal data.
    bool operator==(const FbxProceduralTexture& other) const;
    bool operator!=(const FbxProceduralTexture& other) const { return !(*this == other); }

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
