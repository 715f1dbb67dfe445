// A rigid transform as a pair of quaternions: the rotation, and half the translation times the rotation. A
// plain value.
#pragma once

#include "fbxsdk/base/fbxquaternion.h"

namespace fbxsdk {

class FbxDualQuaternion {
public:
    constexpr FbxDualQuaternion() = default;
    constexpr FbxDualQuaternion(const FbxQuaternion& real, const FbxQuaternion& dual)
        : mReal(real), mDual(dual) {}
    // A rotation followed by a translation.
    FbxDualQuaternion(const FbxQuaternion& rotation, const FbxVector4& translation);
    constexpr FbxDualQuaternion(double x1, double y1, double z1, double w1, double x2, double y2, double z2,
                                double w2)
        : mReal(x1, y1, z1, w1), mDual(x2, y2, z2, w2) {}

    constexpr void Set(double x1, double y1, double z1, double w1, double x2, double y2, double z2,
                       double w2) {
        *this = FbxDualQuaternion(x1, y1, z1, w1, x2, y2, z2, w2);
    }

    // The real and the dual part.
    FbxQuaternion& GetFirstQuaternion() { return mReal; }
    const FbxQuaternion& GetFirstQuaternion() const { return mReal; }
    FbxQuaternion& GetSecondQuaternion() { return mDual; }
    const FbxQuaternion& GetSecondQuaternion() const { return mDual; }

    FbxQuaternion GetRotation() const { return mReal; }
    // The encoded translation, with w 1.
    FbxVector4 GetTranslation() const;

    // With a number: the quaternions' own operation on both parts.
    FbxDualQuaternion operator+(double k) const;
    FbxDualQuaternion operator-(double k) const;
    FbxDualQuaternion operator*(double k) const;
    FbxDualQuaternion operator/(double k) const;
    FbxDualQuaternion& operator+=(double k);
    FbxDualQuaternion& operator-=(double k);
    FbxDualQuaternion& operator*=(double k);
    FbxDualQuaternion& operator/=(double k);
    // Part by part; the product of two transforms is Product.
    FbxDualQuaternion operator+(const FbxDualQuaternion& other) const;
    FbxDualQuaternion operator-(const FbxDualQuaternion& other) const;
    FbxDualQuaternion operator*(const FbxDualQuaternion& other) const;
    FbxDualQuaternion operator/(const FbxDualQuaternion& other) const;
    FbxDualQuaternion& operator+=(const FbxDualQuaternion& other);
    FbxDualQuaternion& operator-=(const FbxDualQuaternion& other);
    FbxDualQuaternion& operator*=(const FbxDualQuaternion& other);
    FbxDualQuaternion& operator/=(const FbxDualQuaternion& other);
    FbxDualQuaternion operator-() const;
    // This transform times the point 1 + e v.
    FbxDualQuaternion operator*(const FbxVector4& point) const;

    bool operator==(const FbxDualQuaternion& other) const;
    bool operator!=(const FbxDualQuaternion& other) const { return !(*this == other); }

    // The dual-quaternion product.
    FbxDualQuaternion Product(const FbxDualQuaternion& other) const;
    // Brings the real part to length 1; a degenerate one changes nothing.
    void Normalize();
    // Becomes its inverse; a degenerate real part changes nothing.
    void Inverse();
    FbxDualQuaternion Conjugate() const;
    FbxDualQuaternion Dual() const;
    FbxDualQuaternion DualConjugate() const;
    // The point rotated by the real part and moved by the translation; its w is 1.
    FbxVector4 Deform(const FbxVector4& point) const;

private:
    FbxQuaternion mReal;
    FbxQuaternion mDual;
};

}  // namespace fbxsdk
