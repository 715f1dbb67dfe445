// Red, green, blue and alpha, each kept within 0 to 1. A plain value.
#pragma once

#include "fbxsdk/base/fbxvectortemplate.h"

namespace fbxsdk {

class FbxColor {
public:
    // White and opaque.
    FbxColor() = default;
    FbxColor(double red, double green, double blue, double alpha = 1.0) { Set(red, green, blue, alpha); }
    FbxColor(const FbxDouble3& rgb, double alpha = 1.0) { Set(rgb[0], rgb[1], rgb[2], alpha); }
    FbxColor(const FbxDouble4& rgba) { Set(rgba[0], rgba[1], rgba[2], rgba[3]); }

    void Set(double red, double green, double blue, double alpha = 1.0);
    // Keeps alpha.
    FbxColor& operator=(const FbxDouble3& rgb);
    FbxColor& operator=(const FbxDouble4& rgba);

    // True when every component lies within 0 to 1.
    bool IsValid() const;

    // Every component within 1e-6.
    bool operator==(const FbxColor& other) const;
    bool operator!=(const FbxColor& other) const { return !(*this == other); }

    // 0 red, 1 green, 2 blue, 3 alpha; not checked.
    double& operator[](int index) { return (&mRed)[index]; }
    const double& operator[](int index) const { return (&mRed)[index]; }

    double mRed = 1.0;
    double mGreen = 1.0;
    double mBlue = 1.0;
    double mAlpha = 1.0;
};

}  // namespace fbxsdk
