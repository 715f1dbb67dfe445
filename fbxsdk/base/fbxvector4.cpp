/*
 * Arithmetic here covers all four components, while products, lengths and comparisons read x, y
 * and z. Comparison runs from operator== through Compare to FbxCompareNumbers, and length from
 * Length through SquareLength to DotProduct. Conversions to Euler angles pass through a quaternion
 * and an FbxAMatrix. The alignment of two directions uses all of these: it normalizes, compares to
 * pick a case, then converts the turn to angles.
 */
#include "fbxsdk/base/fbxvector4.h"

#include <bit>
#include <cmath>
#include <cstring>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxquaternion.h"

namespace fbxsdk {

FbxVector4 FbxVector4::operator+(double k) const {
    return FbxVector4(mData[0] + k, mData[1] + k, mData[2] + k, mData[3] + k);
}
FbxVector4 FbxVector4::operator-(double k) const {
    return FbxVector4(mData[0] - k, mData[1] - k, mData[2] - k, mData[3] - k);
}
FbxVector4 FbxVector4::operator*(double k) const {
    return FbxVector4(mData[0] * k, mData[1] * k, mData[2] * k, mData[3] * k);
}
FbxVector4 FbxVector4::operator/(double k) const {
    return FbxVector4(mData[0] / k, mData[1] / k, mData[2] / k, mData[3] / k);
}
FbxVector4& FbxVector4::operator+=(double k) {
    return *this = *this + k;
}
FbxVector4& FbxVector4::operator-=(double k) {
    return *this = *this - k;
}
FbxVector4& FbxVector4::operator*=(double k) {
    return *this = *this * k;
}
FbxVector4& FbxVector4::operator/=(double k) {
    return *this = *this / k;
}

// w takes part: the sum of two positions with w 1 has w 2, and their difference has w 0.
FbxVector4 FbxVector4::operator+(const FbxVector4& other) const {
    return FbxVector4(mData[0] + other.mData[0], mData[1] + other.mData[1], mData[2] + other.mData[2],
                      mData[3] + other.mData[3]);
}
FbxVector4 FbxVector4::operator-(const FbxVector4& other) const {
    return FbxVector4(mData[0] - other.mData[0], mData[1] - other.mData[1], mData[2] - other.mData[2],
                      mData[3] - other.mData[3]);
}
FbxVector4 FbxVector4::operator*(const FbxVector4& other) const {
    return FbxVector4(mData[0] * other.mData[0], mData[1] * other.mData[1], mData[2] * other.mData[2],
                      mData[3] * other.mData[3]);
}
FbxVector4 FbxVector4::operator/(const FbxVector4& other) const {
    return FbxVector4(mData[0] / other.mData[0], mData[1] / other.mData[1], mData[2] / other.mData[2],
                      mData[3] / other.mData[3]);
}
FbxVector4& FbxVector4::operator+=(const FbxVector4& other) {
    return *this = *this + other;
}
FbxVector4& FbxVector4::operator-=(const FbxVector4& other) {
    return *this = *this - other;
}
FbxVector4& FbxVector4::operator*=(const FbxVector4& other) {
    return *this = *this * other;
}
FbxVector4& FbxVector4::operator/=(const FbxVector4& other) {
    return *this = *this / other;
}

FbxVector4 FbxVector4::operator-() const {
    return FbxVector4(-mData[0], -mData[1], -mData[2], -mData[3]);
}

bool FbxVector4::operator==(const FbxVector4& other) const {
    return Compare(other) == 0;
}

// The count of 3 leaves w out, so vectors that differ in w alone compare as equal.
int FbxVector4::Compare(const FbxVector4& other, double threshold) const {
    return FbxCompareNumbers(mData, other.mData, 3, threshold);
}

int FbxCompareNumbers(const double* a, const double* b, int count, double threshold) {
    // Bytes are compared, not values: 0.0 and -0.0 differ, and NaNs with the same bits match. The
    // sign of the result says nothing about which number is larger.
    if (threshold == 0.0) return std::memcmp(a, b, std::size_t(count) * sizeof(double));
    for (int i = 0; i < count; ++i) {
        // A difference of exactly the threshold still passes. So does a NaN difference, because
        // the comparison with it is false.
        if (std::abs(a[i] - b[i]) > threshold) return 1;
    }
    return 0;
}

double FbxVector4::DotProduct(const FbxVector4& other) const {
    return mData[0] * other.mData[0] + mData[1] * other.mData[1] + mData[2] * other.mData[2];
}

// The order of the operands sets the sign: X cross Y gives (0, 0, 1), Y cross X gives (0, 0, -1).
FbxVector4 FbxVector4::CrossProduct(const FbxVector4& other) const {
    const double(&p)[4] = mData;
    const double(&q)[4] = other.mData;
    return FbxVector4(p[1] * q[2] - p[2] * q[1], p[2] * q[0] - p[0] * q[2], p[0] * q[1] - p[1] * q[0], 1.0);
}

double FbxVector4::Length() const {
    return std::sqrt(SquareLength());
}

double FbxVector4::SquareLength() const {
    return DotProduct(*this);
}

double FbxVector4::Distance(const FbxVector4& other) const {
    return (*this - other).Length();
}

void FbxVector4::Normalize() {
    // Taken once before the loop, since the loop overwrites the components it depends on. (3, 4,
    // 0) becomes (0.6, 0.8, 0), and w keeps its value.
    const double length = Length();
    for (int i = 0; i < 3; ++i) {
        mData[i] = length == 0.0 ? 0.0 : mData[i] / length;
    }
}

bool FbxVector4::IsZero(int count) const {
    for (int i = 0; i < count && i < 4; ++i) {
        if (std::bit_cast<std::uint64_t>(mData[i]) != 0) return false;
    }
    return true;
}

void FbxVector4::FixIncorrectValue() {
    for (int i = 0; i < 3; ++i) {
        if (!std::isfinite(mData[i])) mData[i] = 0.0;
    }
}

void FbxVector4::SetXYZ(const FbxQuaternion& rotation) {
    FbxAMatrix matrix;
    // The matrix serves as the step between quaternion and angles. The assignment that follows
    // replaces the whole vector, w included.
    matrix.SetQOnly(rotation);
    *this = matrix.GetROnly();
}

bool FbxVector4::AxisAlignmentInEulerAngle(const FbxVector4& origin, const FbxVector4& a, const FbxVector4& b,
                                           FbxVector4& angles) {
    // Only the directions matter from here on, not how far a and b lie from the origin.
    FbxVector4 u = a - origin;
    FbxVector4 v = b - origin;
    u.Normalize();
    v.Normalize();
    FbxVector4 turn;
    // Covers directions that agree within 0.001 per component, and also the case where both points
    // coincide with the origin, as both directions are then zero.
    if (u.Compare(v, 0.001) == 0) {
        turn = FbxVector4(0.0, 0.0, 0.0);
    } else if (u.Compare(-v, 0.001) == 0) {
        // Half a turn about an axis that stands upright on the direction: X, or what comes nearest to it.
        FbxVector4 axis = FbxVector4(1.0, 0.0, 0.0) - u * u[0];
        // When u lies along X, taking its share out of X leaves nothing: for u = (1, 0, 0) the
        // first axis is (0, 0, 0), and Y gives (0, 1, 0) instead.
        if (axis.Length() < 0.001) axis = FbxVector4(0.0, 1.0, 0.0) - u * u[1];
        // A w of 0 is the cosine of 90 degrees, half the angle of the turn, so the quaternion
        // stands for 180 degrees.
        turn.SetXYZ(FbxQuaternion(axis[0], axis[1], axis[2], 0.0));
    } else {
        // With equal and opposite directions dealt with above, the two span a plane, and so the
        // axis of the turn is determined.
        FbxQuaternion rotation;
        rotation.GetQuaternionFromPositionToPosition(u, v);
        FbxAMatrix matrix;
        matrix.SetQ(rotation);
        turn = matrix.GetR();
    }
    // Copies three components, so the caller's w in `angles` survives.
    for (int i = 0; i < 3; ++i) {
        angles[i] = turn[i];
    }
    return true;
}

}  // namespace fbxsdk
