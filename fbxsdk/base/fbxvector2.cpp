/*
 * The operators compute each component of a pair on its own; the geometry builds on one chain,
 * where DotProduct feeds SquareLength, that feeds Length, and Distance and Normalize rest on
 * Length. A change to DotProduct therefore reaches all of them. Division is not tested for zero
 * and follows the rules of floating point.
 */
#include "fbxsdk/base/fbxvector2.h"

#include <bit>
#include <cmath>
#include <cstdint>

namespace fbxsdk {

FbxVector2 FbxVector2::operator+(double k) const {
    return FbxVector2(mData[0] + k, mData[1] + k);
}
FbxVector2 FbxVector2::operator-(double k) const {
    return FbxVector2(mData[0] - k, mData[1] - k);
}
FbxVector2 FbxVector2::operator*(double k) const {
    return FbxVector2(mData[0] * k, mData[1] * k);
}
FbxVector2 FbxVector2::operator/(double k) const {
    return FbxVector2(mData[0] / k, mData[1] / k);
}
FbxVector2& FbxVector2::operator+=(double k) {
    return *this = *this + k;
}
FbxVector2& FbxVector2::operator-=(double k) {
    return *this = *this - k;
}
FbxVector2& FbxVector2::operator*=(double k) {
    return *this = *this * k;
}
FbxVector2& FbxVector2::operator/=(double k) {
    return *this = *this / k;
}

FbxVector2 FbxVector2::operator+(const FbxVector2& other) const {
    return FbxVector2(mData[0] + other.mData[0], mData[1] + other.mData[1]);
}
FbxVector2 FbxVector2::operator-(const FbxVector2& other) const {
    return FbxVector2(mData[0] - other.mData[0], mData[1] - other.mData[1]);
}
FbxVector2 FbxVector2::operator*(const FbxVector2& other) const {
    return FbxVector2(mData[0] * other.mData[0], mData[1] * other.mData[1]);
}
FbxVector2 FbxVector2::operator/(const FbxVector2& other) const {
    return FbxVector2(mData[0] / other.mData[0], mData[1] / other.mData[1]);
}
FbxVector2& FbxVector2::operator+=(const FbxVector2& other) {
    return *this = *this + other;
}
FbxVector2& FbxVector2::operator-=(const FbxVector2& other) {
    return *this = *this - other;
}
FbxVector2& FbxVector2::operator*=(const FbxVector2& other) {
    return *this = *this * other;
}
// The quotient is complete before it is assigned, so `other` may be this very vector: (2, 4)
// divided by itself gives (1, 1).
FbxVector2& FbxVector2::operator/=(const FbxVector2& other) {
    return *this = *this / other;
}

FbxVector2 FbxVector2::operator-() const {
    return FbxVector2(-mData[0], -mData[1]);
}

// Here -0.0 equals 0.0, whereas IsZero tells the two apart.
bool FbxVector2::operator==(const FbxVector2& other) const {
    return mData[0] == other.mData[0] && mData[1] == other.mData[1];
}

double FbxVector2::DotProduct(const FbxVector2& other) const {
    return mData[0] * other.mData[0] + mData[1] * other.mData[1];
}

double FbxVector2::Length() const {
    return std::sqrt(SquareLength());
}

// The squares can overflow before the root is taken: a component of 1e200 makes the length
// infinite.
double FbxVector2::SquareLength() const {
    return DotProduct(*this);
}

double FbxVector2::Distance(const FbxVector2& other) const {
    return (*this - other).Length();
}

// The length is taken as a number before either component changes: (3, 4) has length 5 and becomes
// (0.6, 0.8).
void FbxVector2::Normalize() {
    *this /= Length();
}

bool FbxVector2::IsZero(int count) const {
    // A count above 2 is cut to 2; with 0 or less nothing is examined and the answer is true.
    for (int i = 0; i < count && i < 2; ++i) {
        // The sign bit of -0.0 makes its pattern nonzero, so it fails here.
        if (std::bit_cast<std::uint64_t>(mData[i]) != 0) return false;
    }
    return true;
}

void FbxVector2::FixIncorrectValue() {
    for (double& component : mData) {
        if (!std::isfinite(component)) component = 0.0;
    }
}

}  // namespace fbxsdk
