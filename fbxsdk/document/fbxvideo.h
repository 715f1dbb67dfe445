// A picture, a sequence of pictures or a movie on disk. Connected to a file texture, a light or the
// description of a shader, it gives that its file name.
#pragma once

#include "fbxsdk/document/fbxmediaclip.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxVideo : public FbxMediaClip {
    FBX_OBJECT(FbxVideo, FbxMediaClip);

public:
    enum EInterlaceMode : int {
        eNone = 0,
        eFields = 1,
        eHalfEven = 2,
        eHalfOdd = 3,
        eFullEven = 4,
        eFullOdd = 5,
        eFullEvenOdd = 6
    };

    FbxPropertyT<bool> ImageSequence;
    FbxPropertyT<int> ImageSequenceOffset;
    FbxPropertyT<double> FrameRate;
    FbxPropertyT<int> LastFrame;
    FbxPropertyT<int> Width;
    FbxPropertyT<int> Height;
    FbxPropertyT<int> StartFrame;
    FbxPropertyT<int> StopFrame;
    FbxPropertyT<EInterlaceMode> InterlaceMode;

    void SetImageSequence(bool imageSequence);
    bool GetImageSequence() const;
    void SetImageSequenceOffset(int offset);
    int GetImageSequenceOffset() const;
    double GetFrameRate() const;
    int GetLastFrame() const;
    int GetWidth() const;
    int GetHeight() const;
    void SetStartFrame(int frame);
    int GetStartFrame() const;
    void SetStopFrame(int frame);
    int GetStopFrame() const;
    void SetInterlaceMode(EInterlaceMode mode);
    EInterlaceMode GetInterlaceMode() const;
    void ImageTextureSetMipMap(bool useMipMap);
    bool ImageTextureGetMipMap() const;

    // Also give the name to the file texture that shows the video.
    bool SetFileName(const char* name) override;
    bool SetRelativeFileName(const char* name) override;
    // Whether another texture, a light's node or the description of a shader has this clip, too.
    bool HasOtherUser(const FbxObject* user) const;
    // For a user that gets another file: a texture, a light's node or the description of a shader. It leaves
    // a video that others use, for the one that its document has for the file, or else a copy.
    void SetFileNameFor(FbxProperty user, const FbxString& name);
    void SetRelativeFileNameFor(FbxProperty user, const FbxString& name);

    void Reset() override;
    FbxObject& Copy(const FbxObject& other) override;

protected:
    void Construct(const FbxObject* from) override;
    void ConstructProperties(bool forceSet) override;
    bool ConnectNotify(const FbxConnectEvent& event) override;

private:
    bool mMipMap = false;
};

}  // namespace fbxsdk
