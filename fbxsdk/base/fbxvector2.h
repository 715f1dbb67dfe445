// Two doubles: texture coordinates and other pairs. A plain value; no shared state.
#pragma once

#include "fbxsdk/base/fbxvectortemplate.h"

namespace fbxsdk {

class FbxVector2 : public FbxDouble2 {
public:
    constexpr FbxVector2() = default;
    constexpr FbxVector2(double x, double y) : FbxDouble2(x, y) {}
    explicit constexpr FbxVector2(const double (&xy)[2]) : FbxDouble2(xy[0], xy[1]) {}
    constexpr FbxVector2(const FbxDouble2& pair) : FbxDouble2(pair) {}

    constexpr void Set(double x, double y) { *this = FbxVector2(x, y); }

    // Arithmetic with a number or component by component.
    FbxVector2 operator+(double k) const;
    FbxVector2 operator-(double k) const;
    FbxVector2 operator*(double k) const;
    FbxVector2 operator/(double k) const;
    FbxVector2& operator+=(double k);
    FbxVector2& operator-=(double k);
    FbxVector2& operator*=(double k);
    FbxVector2& operator/=(double k);
    FbxVector2 operator+(const FbxVector2& other) const;
    FbxVector2 operator-(const FbxVector2& other) const;
    FbxVector2 operator*(const FbxVector2& other) const;
    FbxVector2 operator/(const FbxVector2& other) const;
    FbxVector2& operator+=(const FbxVector2& other);
    FbxVector2& operator-=(const FbxVector2& other);
    FbxVector2& operator*=(const FbxVector2& other);
    FbxVector2& operator/=(const FbxVector2& other);
    FbxVector2 operator-() const;

    // Exact: a NaN equals nothing.
    bool operator==(const FbxVector2& other) const;
    bool operator!=(const FbxVector2& other) const { return !(*this == other); }

    double DotProduct(const FbxVector2& other) const;
    double Length() const;
    double SquareLength() const;
    double Distance(const FbxVector2& other) const;
    // Divides by the length, untested: a zero vector becomes NaN.
    void Normalize();
    // True when the first `count` components (1 or 2) are +0.0 to the bit.
    bool IsZero(int count = 2) const;
    // Sets each NaN or infinite component to 0.
    void FixIncorrectValue();

    operator double*() { return &(*this)[0]; }
    operator const double*() const { return &(*this)[0]; }
};

}  // namespace fbxsdk
