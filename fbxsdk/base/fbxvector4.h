// Four doubles: positions, directions, Euler angles in degrees, scale factors. The geometric operations look
// at x, y and z and treat w as a passenger; the arithmetic operators act on all four. A plain value; no
// shared state.
#pragma once

#include "fbxsdk/base/fbxvectortemplate.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxVector4 : public FbxDouble4 {
public:
    constexpr FbxVector4() = default;
    constexpr FbxVector4(double x, double y, double z, double w = 1.0) : FbxDouble4(x, y, z, w) {}
    explicit constexpr FbxVector4(const double (&xyzw)[4]) : FbxDouble4(xyzw[0], xyzw[1], xyzw[2], xyzw[3]) {}
    constexpr FbxVector4(const FbxDouble4& four) : FbxDouble4(four) {}
    // w becomes 1.
    constexpr FbxVector4(const FbxDouble3& xyz) : FbxDouble4(xyz[0], xyz[1], xyz[2], 1.0) {}

    constexpr void Set(double x, double y, double z, double w = 1.0) { *this = FbxVector4(x, y, z, w); }
    // Without w.
    constexpr FbxDouble3 GetXYZ() const { return FbxDouble3(mData[0], mData[1], mData[2]); }

    // Arithmetic on all four components, with a number or component by component.
    FbxVector4 operator+(double k) const;
    FbxVector4 operator-(double k) const;
    FbxVector4 operator*(double k) const;
    FbxVector4 operator/(double k) const;
    FbxVector4& operator+=(double k);
    FbxVector4& operator-=(double k);
    FbxVector4& operator*=(double k);
    FbxVector4& operator/=(double k);
    FbxVector4 operator+(const FbxVector4& other) const;
    FbxVector4 operator-(const FbxVector4& other) const;
    FbxVector4 operator*(const FbxVector4& other) const;
    FbxVector4 operator/(const FbxVector4& other) const;
    FbxVector4& operator+=(const FbxVector4& other);
    FbxVector4& operator-=(const FbxVector4& other);
    FbxVector4& operator*=(const FbxVector4& other);
    FbxVector4& operator/=(const FbxVector4& other);
    FbxVector4 operator-() const;

    // x, y and z within 1e-6 of each other.
    bool operator==(const FbxVector4& other) const;
    bool operator!=(const FbxVector4& other) const { return !(*this == other); }
    // 0 when x, y and z differ by at most the threshold, else 1; with threshold 0 the sign of a byte
    // comparison.
    int Compare(const FbxVector4& other, double threshold = 1e-6) const;

    double DotProduct(const FbxVector4& other) const;
    // The result's w is 1.
    FbxVector4 CrossProduct(const FbxVector4& other) const;
    double Length() const;
    double SquareLength() const;
    double Distance(const FbxVector4& other) const;
    // Brings x, y, z to length 1; a zero vector stays zero.
    void Normalize();
    // True when the first `count` components (1 to 4) are +0.0 to the bit.
    bool IsZero(int count = 4) const;
    // Sets x, y or z to 0 where it is NaN or infinite.
    void FixIncorrectValue();

    // Takes the XYZ Euler angles, in degrees, of the quaternion's rotation.
    void SetXYZ(const FbxQuaternion& rotation);
    // The XYZ Euler angles (x, y, z of `angles`) that turn the direction origin-a onto origin-b. Always true.
    static bool AxisAlignmentInEulerAngle(const FbxVector4& origin, const FbxVector4& a, const FbxVector4& b,
                                          FbxVector4& angles);

    operator double*() { return &(*this)[0]; }
    operator const double*() const { return &(*this)[0]; }
};

inline constexpr FbxVector4 FbxZeroVector4;

// 0 when no two of the numbers differ by more than the threshold, else 1; with threshold 0 the sign of a byte
// comparison.
int FbxCompareNumbers(const double* a, const double* b, int count, double threshold);

}  // namespace fbxsdk
