// A texture from a picture or movie on disk. The video that is connected to it stands for the same file: when
// either gets a new name, it tells the other, which stores it and tells nobody. A texture that gets another
// file leaves a video that others show. One thread at a time.
#pragma once

#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

class FbxFileTexture : public FbxTexture {
    FBX_OBJECT(FbxFileTexture, FbxTexture);

public:
    enum EMaterialUse : int { eModelMaterial = 0, eDefaultMaterial = 1 };

    FbxPropertyT<bool> UseMaterial;
    FbxPropertyT<bool> UseMipMap;

    // Store the name and pass it on to the video. False for a null or empty name, which changes nothing. For
    // a file that isn't on this machine set both, or the next load goes back to the old picture when that has
    // the same base name.
    bool SetFileName(const char* name);
    bool SetRelativeFileName(const char* name);
    const char* GetFileName() const { return mFileName; }
    const char* GetRelativeFileName() const { return mRelativeFileName; }
    // The same without telling the video.
    bool StoreFileName(const char* name);
    bool StoreRelativeFileName(const char* name);
    // The name of the video.
    void SetMediaName(const char* name) { mMediaName = name; }
    const FbxString& GetMediaName() const { return mMediaName; }

    bool SetMaterialUse(EMaterialUse use);
    EMaterialUse GetMaterialUse() const;

    // Equal textures with the same material use, file and media name.
    bool operator==(const FbxFileTexture& other) const;
    bool operator!=(const FbxFileTexture& other) const { return !(*this == other); }

    FbxObject& Copy(const FbxObject& other) override;

protected:
    void ConstructProperties(bool forceSet) override;

private:
    void TellVideoFileName();
    void TellVideoRelativeFileName();

    FbxString mFileName;
    FbxString mRelativeFileName;
    FbxString mMediaName;
};

}  // namespace fbxsdk
