/*
 * Does the arithmetic of rigid transforms held as a real quaternion r and a dual quaternion d,
 * read as r + e d with e * e = 0. The constructor packs a translation into d, and GetTranslation
 * and Deform unpack it again by multiplying with conjugates, which cancels the rotation only when
 * r has length 1. Operators between two values work part by part, while Product combines
 * transforms.
 */
#include "fbxsdk/base/fbxdualquaternion.h"

#include <cmath>
#include <limits>

namespace fbxsdk {

namespace {

constexpr double kEpsilon = std::numeric_limits<double>::epsilon();

FbxQuaternion Pure(const FbxVector4& vector) {
    return FbxQuaternion(vector[0], vector[1], vector[2], 0.0);
}

}  // namespace

// The dual part is t * r / 2. Without rotation, the translation (2, 4, 6) gives the dual part (1,
// 2, 3, 0).
FbxDualQuaternion::FbxDualQuaternion(const FbxQuaternion& rotation, const FbxVector4& translation)
    : mReal(rotation), mDual(Pure(translation) * (rotation * 0.5)) {}

FbxVector4 FbxDualQuaternion::GetTranslation() const {
    // Undoes the constructor: (t * r / 2) * conjugate(r) * 2 is t for a unit r. For other lengths
    // the result is scaled by the squared length, so Normalize comes first.
    const FbxQuaternion t = mDual * mReal.Conjugate() * 2.0;
    return FbxVector4(t[0], t[1], t[2], 1.0);
}

FbxDualQuaternion FbxDualQuaternion::operator+(double k) const {
    return FbxDualQuaternion(mReal + k, mDual + k);
}
FbxDualQuaternion FbxDualQuaternion::operator-(double k) const {
    return FbxDualQuaternion(mReal - k, mDual - k);
}
FbxDualQuaternion FbxDualQuaternion::operator*(double k) const {
    return FbxDualQuaternion(mReal * k, mDual * k);
}
FbxDualQuaternion FbxDualQuaternion::operator/(double k) const {
    return FbxDualQuaternion(mReal / k, mDual / k);
}
FbxDualQuaternion& FbxDualQuaternion::operator+=(double k) {
    return *this = *this + k;
}
FbxDualQuaternion& FbxDualQuaternion::operator-=(double k) {
    return *this = *this - k;
}
FbxDualQuaternion& FbxDualQuaternion::operator*=(double k) {
    return *this = *this * k;
}
FbxDualQuaternion& FbxDualQuaternion::operator/=(double k) {
    return *this = *this / k;
}

FbxDualQuaternion FbxDualQuaternion::operator+(const FbxDualQuaternion& other) const {
    return FbxDualQuaternion(mReal + other.mReal, mDual + other.mDual);
}
FbxDualQuaternion FbxDualQuaternion::operator-(const FbxDualQuaternion& other) const {
    return FbxDualQuaternion(mReal - other.mReal, mDual - other.mDual);
}
FbxDualQuaternion FbxDualQuaternion::operator*(const FbxDualQuaternion& other) const {
    return FbxDualQuaternion(mReal * other.mReal, mDual * other.mDual);
}
FbxDualQuaternion FbxDualQuaternion::operator/(const FbxDualQuaternion& other) const {
    return FbxDualQuaternion(mReal / other.mReal, mDual / other.mDual);
}
FbxDualQuaternion& FbxDualQuaternion::operator+=(const FbxDualQuaternion& other) {
    return *this = *this + other;
}
FbxDualQuaternion& FbxDualQuaternion::operator-=(const FbxDualQuaternion& other) {
    return *this = *this - other;
}
FbxDualQuaternion& FbxDualQuaternion::operator*=(const FbxDualQuaternion& other) {
    return *this = *this * other;
}
FbxDualQuaternion& FbxDualQuaternion::operator/=(const FbxDualQuaternion& other) {
    return *this = *this / other;
}

FbxDualQuaternion FbxDualQuaternion::operator-() const {
    return FbxDualQuaternion(-mReal, -mDual);
}

// Follows from (r + e d)(1 + e v) = r + e (r v + d), where the term with e * e drops out. The w of
// the point is ignored.
FbxDualQuaternion FbxDualQuaternion::operator*(const FbxVector4& point) const {
    return FbxDualQuaternion(mReal, mReal * Pure(point) + mDual);
}

bool FbxDualQuaternion::operator==(const FbxDualQuaternion& other) const {
    return mReal == other.mReal && mDual == other.mDual;
}

FbxDualQuaternion FbxDualQuaternion::Product(const FbxDualQuaternion& other) const {
    return FbxDualQuaternion(mReal * other.mReal, mReal * other.mDual + mDual * other.mReal);
}

// Both parts shrink by the same factor, so the dual part keeps its relation to the real one: a
// real part of length 2 halves both.
void FbxDualQuaternion::Normalize() {
    const double length = mReal.Length();
    if (length > kEpsilon) *this *= 1.0 / length;
}

void FbxDualQuaternion::Inverse() {
    const double square = mReal.DotProduct(mReal);
    // The limit applies to the squared length here, so real parts shorter than about 1.5e-8 are
    // left alone, far sooner than in Normalize.
    if (std::abs(square) <= kEpsilon) return;
    // Must be taken before mReal is overwritten. It is 0 for a true rigid transform, whose dual
    // part is then just the conjugate divided by the squared length.
    const double mixed = mDual.DotProduct(mReal);
    mReal = mReal.Inverse();
    // mReal is already the inverted real part here, and the formula counts on that. The second
    // term corrects for a dual part that isn't perpendicular to the real one.
    mDual = mDual.Conjugate() * (1.0 / square) - mReal * (2.0 * mixed / square);
}

FbxDualQuaternion FbxDualQuaternion::Conjugate() const {
    return FbxDualQuaternion(mReal.Conjugate(), mDual.Conjugate());
}

FbxDualQuaternion FbxDualQuaternion::Dual() const {
    return FbxDualQuaternion(mReal, -mDual);
}

FbxDualQuaternion FbxDualQuaternion::DualConjugate() const {
    return Conjugate().Dual();
}

// Computes q * (1 + e v) * DualConjugate(q), whose dual part is r v conjugate(r) + t for a unit r.
// With no rotation, translation (2, 0, 0) and point (1, 0, 0), the first product has the dual part
// (2, 0, 0, 0), the second adds (1, 0, 0, 0), and the result is (3, 0, 0).
FbxVector4 FbxDualQuaternion::Deform(const FbxVector4& point) const {
    const FbxQuaternion result = (*this * point).Product(DualConjugate()).mDual;
    return FbxVector4(result[0], result[1], result[2], 1.0);
}

}  // namespace fbxsdk
