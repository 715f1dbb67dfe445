// What video and audio clips have in common: where the media file lies and how the clip is timed. Never made
// by itself.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/objects/fbxcolor.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxMediaClip : public FbxObject {
    FBX_ABSTRACT_OBJECT(FbxMediaClip, FbxObject);

public:
    enum EAccessMode : int { eDisk = 0, eMemory = 1, eDiskAsync = 2 };

    FbxPropertyT<FbxString> Path;
    FbxPropertyT<FbxString> RelPath;
    FbxPropertyT<FbxDouble3> Color;
    FbxPropertyT<FbxTime> ClipIn;
    FbxPropertyT<FbxTime> ClipOut;
    FbxPropertyT<FbxTime> Offset;
    FbxPropertyT<double> PlaySpeed;
    FbxPropertyT<bool> FreeRunning;
    FbxPropertyT<bool> Loop;
    FbxPropertyT<bool> Mute;
    FbxPropertyT<EAccessMode> AccessMode;

    // Forgets what the source file said about the media; the properties stay.
    virtual void Reset();
    // False for a null or empty name, which changes nothing.
    virtual bool SetFileName(const char* name);
    virtual bool SetRelativeFileName(const char* name);
    FbxString GetFileName() const;
    FbxString GetRelativeFileName() const;

    void SetColor(const FbxColor& color);
    FbxColor GetColor() const;
    void SetClipIn(const FbxTime& time);
    FbxTime GetClipIn() const;
    void SetClipOut(const FbxTime& time);
    FbxTime GetClipOut() const;
    void SetOffset(const FbxTime& time);
    FbxTime GetOffset() const;
    void SetPlaySpeed(double speed);
    double GetPlaySpeed() const;
    void SetFreeRunning(bool freeRunning);
    bool GetFreeRunning() const;
    void SetLoop(bool loop);
    bool GetLoop() const;
    void SetMute(bool mute);
    bool GetMute() const;
    void SetAccessMode(EAccessMode mode);
    EAccessMode GetAccessMode() const;

    // Whether the media still has the format that it had in the file it came from, and its name there.
    void SetOriginalFormat(bool originalFormat);
    bool GetOriginalFormat() const;
    void SetOriginalFilename(const char* name);
    const char* GetOriginalFilename() const;

    FbxStringList GetTypeFlags() const override;
    FbxObject& Copy(const FbxObject& other) override;

protected:
    void Construct(const FbxObject* from) override;
    void ConstructProperties(bool forceSet) override;

private:
    bool mOriginalFormat = true;
    FbxString mOriginalFilename;
};

}  // namespace fbxsdk
