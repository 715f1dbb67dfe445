/*
 * Keeps color components in range on assignment and compares colors with a tolerance; IsValid is
 * for components written directly, past Set.
 */
#include "fbxsdk/objects/fbxcolor.h"

#include <algorithm>
#include <cmath>

namespace fbxsdk {

namespace {

double Clamp(double component) {
    return std::clamp(component, 0.0, 1.0);
}

bool IsInRange(double component) {
    // NaN fails both comparisons and so counts as out of range.
    return component >= 0.0 && component <= 1.0;
}

bool IsNear(double a, double b) {
    // Nearness doesn't carry over: 0 is near 0.9e-6, which is near 1.8e-6, but 0 isn't near
    // 1.8e-6.
    return std::abs(a - b) <= 1e-6;
}

}  // namespace

void FbxColor::Set(double red, double green, double blue, double alpha) {
    mRed = Clamp(red);
    mGreen = Clamp(green);
    mBlue = Clamp(blue);
    mAlpha = Clamp(alpha);
}

FbxColor& FbxColor::operator=(const FbxDouble3& rgb) {
    // Alpha is passed along because the default of Set would make it 1.
    Set(rgb[0], rgb[1], rgb[2], mAlpha);
    return *this;
}

FbxColor& FbxColor::operator=(const FbxDouble4& rgba) {
    Set(rgba[0], rgba[1], rgba[2], rgba[3]);
    return *this;
}

bool FbxColor::IsValid() const {
    return IsInRange(mRed) && IsInRange(mGreen) && IsInRange(mBlue) && IsInRange(mAlpha);
}

bool FbxColor::operator==(const FbxColor& other) const {
    return IsNear(mRed, other.mRed) && IsNear(mGreen, other.mGreen) && IsNear(mBlue, other.mBlue) &&
           IsNear(mAlpha, other.mAlpha);
}

}  // namespace fbxsdk
