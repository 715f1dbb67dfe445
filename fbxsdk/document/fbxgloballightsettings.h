// The light settings of a scene: ambient colour, fog and shadows. A plain value that belongs to one scene.
// FBX 7 files hold none of it.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/objects/fbxcolor.h"

namespace fbxsdk {

class FbxGlobalLightSettings {
public:
    enum EFogMode : int { eLinear = 0, eExponential = 1, eExponentialSquareRoot = 2 };

    struct ShadowPlane {
        bool mEnable = true;
        FbxVector4 mOrigin{0.0, 0.0, 0.0, 0.0};
        FbxVector4 mNormal{0.0, 1.0, 0.0, 0.0};
    };

    // Back to the defaults; removes every shadow plane.
    void RestoreDefaultSettings();

    void SetAmbientColor(const FbxColor& color);
    FbxColor GetAmbientColor() const;

    void SetFogEnable(bool enable);
    bool GetFogEnable() const;
    void SetFogColor(const FbxColor& color);
    FbxColor GetFogColor() const;
    void SetFogMode(EFogMode mode);
    EFogMode GetFogMode() const;
    // Kept between 0 and the fog's end.
    void SetFogStart(double start);
    double GetFogStart() const;
    // Never before the fog's start.
    void SetFogEnd(double end);
    double GetFogEnd() const;
    void SetFogDensity(double density);
    double GetFogDensity() const;

    void SetShadowEnable(bool enable);
    bool GetShadowEnable() const;
    // Kept between 0 and 300.
    void SetShadowIntensity(double intensity);
    double GetShadowIntensity() const;
    void AddShadowPlane(const ShadowPlane& plane);
    int GetShadowPlaneCount() const;
    // The stored plane, to be read or changed until the next one is added; null when the index is out of
    // range.
    ShadowPlane* GetShadowPlane(int index, FbxStatus* status = nullptr);
    void RemoveAllShadowPlanes();

private:
    FbxColor mAmbientColor{0.4, 0.4, 0.4, 0.0};
    bool mFogEnable = false;
    FbxColor mFogColor{1.0, 1.0, 1.0, 0.0};
    EFogMode mFogMode = eLinear;
    double mFogStart = 0.3;
    double mFogEnd = 1000.0;
    double mFogDensity = 0.002;
    bool mShadowEnable = false;
    double mShadowIntensity = 0.0;
    FbxArray<ShadowPlane> mShadowPlanes;
};

}  // namespace fbxsdk
