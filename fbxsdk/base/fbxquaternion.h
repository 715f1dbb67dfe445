// The rotation quaternion (x, y, z, w), w being the scalar part. a * b rotates by b first, then by a. A plain
// value.
#pragma once

#include "fbxsdk/base/fbxvector4.h"

namespace fbxsdk {

class FbxQuaternion : public FbxDouble4 {
public:
    // The identity (0, 0, 0, 1).
    constexpr FbxQuaternion() : FbxDouble4(0.0, 0.0, 0.0, 1.0) {}
    constexpr FbxQuaternion(double x, double y, double z, double w) : FbxDouble4(x, y, z, w) {}
    FbxQuaternion(const FbxVector4& axis, double degrees) { SetAxisAngle(axis, degrees); }

    constexpr void Set(double x, double y, double z, double w) { *this = FbxQuaternion(x, y, z, w); }
    // The rotation by an angle about a unit axis.
    void SetAxisAngle(const FbxVector4& axis, double degrees);
    double GetAt(int index) const { return (*this)[index]; }
    void SetAt(int index, double value) { (*this)[index] = value; }

    // Adding or subtracting a number changes w alone; multiplying and dividing by one acts on all four.
    FbxQuaternion operator+(double k) const;
    FbxQuaternion operator-(double k) const;
    FbxQuaternion operator*(double k) const;
    FbxQuaternion operator/(double k) const;
    FbxQuaternion& operator+=(double k);
    FbxQuaternion& operator-=(double k);
    FbxQuaternion& operator*=(double k);
    FbxQuaternion& operator/=(double k);
    FbxQuaternion operator+(const FbxQuaternion& other) const;
    FbxQuaternion operator-(const FbxQuaternion& other) const;
    FbxQuaternion operator-() const;
    FbxQuaternion& operator+=(const FbxQuaternion& other);
    FbxQuaternion& operator-=(const FbxQuaternion& other);
    // The Hamilton product, and the product with the other's inverse.
    FbxQuaternion operator*(const FbxQuaternion& other) const;
    FbxQuaternion operator/(const FbxQuaternion& other) const;
    FbxQuaternion& operator*=(const FbxQuaternion& other);
    FbxQuaternion& operator/=(const FbxQuaternion& other);
    FbxQuaternion Product(const FbxQuaternion& other) const { return *this * other; }

    // All four components within 1e-6 of each other.
    bool operator==(const FbxQuaternion& other) const;
    bool operator!=(const FbxQuaternion& other) const { return !(*this == other); }
    // 0 when no component differs by more than the threshold, else 1; with threshold 0 the sign of a byte
    // comparison.
    int Compare(const FbxQuaternion& other, double threshold = 1e-6) const;

    double DotProduct(const FbxQuaternion& other) const;
    double Length() const;
    // A degenerate quaternion becomes all zeros, here and in Inverse.
    void Normalize();
    FbxQuaternion Inverse() const;
    FbxQuaternion Conjugate() const;
    // The way from this (weight 0) to the other (weight 1), the shorter way round.
    FbxQuaternion Slerp(const FbxQuaternion& other, double weight) const;
    // Becomes the rotation from the direction of p0 to that of p1, not normalised; zeros for opposite ones.
    void GetQuaternionFromPositionToPosition(const FbxVector4& p0, const FbxVector4& p1);

    // The spheric XYZ parametrisation, in degrees.
    void ComposeSphericalXYZ(const FbxVector4& angles);
    FbxVector4 DecomposeSphericalXYZ() const;

    operator double*() { return &(*this)[0]; }
    operator const double*() const { return &(*this)[0]; }
};

}  // namespace fbxsdk
