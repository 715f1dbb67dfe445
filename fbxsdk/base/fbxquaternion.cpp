/*
 * Builds and combines quaternions held as four doubles, and converts them from an axis and angle,
 * from two directions, and from and to spheric angles. The compound operators go through the
 * binary ones, and division goes through Inverse, which uses Conjugate. Angles come in and go out
 * in degrees, while the trigonometry works on half the angle in radians. A quaternion too short to
 * have a direction becomes zeros in Normalize and Inverse, and so does a quotient by it.
 */
#include "fbxsdk/base/fbxquaternion.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace fbxsdk {

namespace {

// About 2.2e-16. Normalize holds it against the length but Inverse against the squared length, so
// Inverse already gives zeros for lengths up to about 1.5e-8.
constexpr double kEpsilon = std::numeric_limits<double>::epsilon();
constexpr double kTolerance = 1e-6;
constexpr double kFloatTolerance = 9.999999974752427e-07;  // 1e-6 in single precision
constexpr double kHalfRadians = std::numbers::pi / 360.0;  // from degrees to half the angle in radians

}  // namespace

// 90 degrees about Z give half = pi/4 and (0, 0, 0.7071, 0.7071). Normalize mends the length of
// the result, not its angle: an axis (0, 0, 2) would turn by about 126.9 degrees instead.
void FbxQuaternion::SetAxisAngle(const FbxVector4& axis, double degrees) {
    const double half = degrees * kHalfRadians;
    const double s = std::sin(half);
    Set(axis[0] * s, axis[1] * s, axis[2] * s, std::cos(half));
    Normalize();
}

FbxQuaternion FbxQuaternion::operator+(double k) const {
    return FbxQuaternion(mData[0], mData[1], mData[2], mData[3] + k);
}
FbxQuaternion FbxQuaternion::operator-(double k) const {
    return FbxQuaternion(mData[0], mData[1], mData[2], mData[3] - k);
}
FbxQuaternion FbxQuaternion::operator*(double k) const {
    return FbxQuaternion(mData[0] * k, mData[1] * k, mData[2] * k, mData[3] * k);
}
FbxQuaternion FbxQuaternion::operator/(double k) const {
    return *this * (1.0 / k);
}
FbxQuaternion& FbxQuaternion::operator+=(double k) {
    return *this = *this + k;
}
FbxQuaternion& FbxQuaternion::operator-=(double k) {
    return *this = *this - k;
}
FbxQuaternion& FbxQuaternion::operator*=(double k) {
    return *this = *this * k;
}
FbxQuaternion& FbxQuaternion::operator/=(double k) {
    return *this = *this / k;
}

FbxQuaternion FbxQuaternion::operator+(const FbxQuaternion& other) const {
    return FbxQuaternion(mData[0] + other.mData[0], mData[1] + other.mData[1], mData[2] + other.mData[2],
                         mData[3] + other.mData[3]);
}
FbxQuaternion FbxQuaternion::operator-(const FbxQuaternion& other) const {
    return FbxQuaternion(mData[0] - other.mData[0], mData[1] - other.mData[1], mData[2] - other.mData[2],
                         mData[3] - other.mData[3]);
}
FbxQuaternion FbxQuaternion::operator-() const {
    return FbxQuaternion(-mData[0], -mData[1], -mData[2], -mData[3]);
}
FbxQuaternion& FbxQuaternion::operator+=(const FbxQuaternion& other) {
    return *this = *this + other;
}
FbxQuaternion& FbxQuaternion::operator-=(const FbxQuaternion& other) {
    return *this = *this - other;
}

FbxQuaternion FbxQuaternion::operator*(const FbxQuaternion& other) const {
    const auto& [ax, ay, az, aw] = mData;
    const auto& [bx, by, bz, bw] = other.mData;
    return FbxQuaternion(aw * bx + ax * bw + ay * bz - az * by, aw * by - ax * bz + ay * bw + az * bx,
                         aw * bz + ax * by - ay * bx + az * bw, aw * bw - ax * bx - ay * by - az * bz);
}
FbxQuaternion FbxQuaternion::operator/(const FbxQuaternion& other) const {
    return *this * other.Inverse();
}
FbxQuaternion& FbxQuaternion::operator*=(const FbxQuaternion& other) {
    return *this = *this * other;
}
FbxQuaternion& FbxQuaternion::operator/=(const FbxQuaternion& other) {
    return *this = *this / other;
}

// Goes component by component, so q and -q differ here although they rotate alike.
bool FbxQuaternion::operator==(const FbxQuaternion& other) const {
    return Compare(other) == 0;
}

int FbxQuaternion::Compare(const FbxQuaternion& other, double threshold) const {
    return FbxCompareNumbers(mData, other.mData, 4, threshold);
}

double FbxQuaternion::DotProduct(const FbxQuaternion& other) const {
    return mData[0] * other.mData[0] + mData[1] * other.mData[1] + mData[2] * other.mData[2] +
           mData[3] * other.mData[3];
}

double FbxQuaternion::Length() const {
    return std::sqrt(DotProduct(*this));
}

void FbxQuaternion::Normalize() {
    const double length = Length();
    if (length <= kEpsilon) {
        Set(0.0, 0.0, 0.0, 0.0);
        return;
    }
    for (double& component : mData) {
        component /= length;
    }
}

// (0, 0, 0, 2) has the square 4 and gives w = 0.5; the product of both is the identity.
FbxQuaternion FbxQuaternion::Inverse() const {
    const double square = DotProduct(*this);
    if (square <= kEpsilon) return FbxQuaternion(0.0, 0.0, 0.0, 0.0);
    const FbxQuaternion conjugate = Conjugate();
    if (square == 1.0) return conjugate;
    return FbxQuaternion(conjugate.mData[0] / square, conjugate.mData[1] / square,
                         conjugate.mData[2] / square, conjugate.mData[3] / square);
}

FbxQuaternion FbxQuaternion::Conjugate() const {
    return FbxQuaternion(-mData[0], -mData[1], -mData[2], mData[3]);
}

FbxQuaternion FbxQuaternion::Slerp(const FbxQuaternion& other, double weight) const {
    const double cosine = DotProduct(other);
    if (1.0 + cosine > kTolerance) {
        // Rounding can bring the cosine slightly above 1, where acos gives NaN.
        const double distance = std::min(std::abs(cosine), 1.0);
        double from = 1.0 - weight;
        double to = weight;
        // Nearly parallel quaternions keep the linear weights, as sin(angle) is too close to 0 to
        // divide by.
        if (1.0 - distance > kTolerance) {
            const double angle = std::acos(distance);
            from = std::sin(from * angle) / std::sin(angle);
            to = std::sin(to * angle) / std::sin(angle);
        }
        // A negative cosine flips the other, which leaves its rotation as it is but shortens the
        // way. With cosine -0.5 and weight 0.5 the angle is 60 degrees and the factors are 0.577
        // and -0.577.
        return *this * from + other * (cosine < 0.0 ? -to : to);
    }
    // Opposite quaternions stand for one rotation; the way between them leads over a perpendicular one.
    const auto& [x, y, z, w] = mData;
    const auto isZero = [](double value) { return std::abs(value) < kEpsilon; };
    if (isZero(other.mData[3] + w) && isZero(w - 1.0) && isZero(x) && isZero(y) && isZero(z)) return other;
    const double from = std::sin((0.5 - weight) * std::numbers::pi);
    const double to = std::sin(weight * std::numbers::pi);
    return FbxQuaternion(from * x - to * y, from * y + to * x, from * z - to * w, z);
}

// The cross product carries the sine of the angle between the directions and w carries 1 plus its
// cosine, so their ratio is the tangent of half the angle. Unit vectors along X and Y give (0, 0,
// 1, 1), a quarter turn about Z.
void FbxQuaternion::GetQuaternionFromPositionToPosition(const FbxVector4& p0, const FbxVector4& p1) {
    const FbxVector4 axis = p0.CrossProduct(p1);
    Set(axis[0], axis[1], axis[2], p0.Length() * p1.Length() + p0.DotProduct(p1));
}

void FbxQuaternion::ComposeSphericalXYZ(const FbxVector4& angles) {
    const double a = angles[0] * kHalfRadians, b = angles[1] * kHalfRadians, c = angles[2] * kHalfRadians;
    const double sa = std::sin(a), ca = std::cos(a);
    const double sb = std::sin(b), cb = std::cos(b);
    const double sc = std::sin(c), cc = std::cos(c);
    // This is the product (0, sb, sc, cb * cc) * (sa, 0, 0, ca): the twist about X first, then the
    // swing. Its squared length is 1 + sb * sb * sc * sc, 1.25 for y = z = 90 degrees, hence the
    // Normalize.
    Set(sa * cb * cc, sa * sc + ca * sb, ca * sc - sa * sb, ca * cb * cc);
    Normalize();
}

FbxVector4 FbxQuaternion::DecomposeSphericalXYZ() const {
    FbxQuaternion unit = *this;
    unit.Normalize();
    const auto& [x, y, z, w] = unit.mData;
    // The image of the X axis tells the swing, what remains is the twist.
    const double imageX = 1.0 - 2.0 * (y * y + z * z);
    const double imageY = 2.0 * (x * y + w * z);
    const double imageZ = 2.0 * (x * z - w * y);
    const double length = std::sqrt((imageX + 1.0) * (imageX + 1.0) + imageY * imageY + imageZ * imageZ);
    const double s = length > kEpsilon ? -imageZ / length : 0.0;
    const double u = length > kEpsilon ? imageY / length : 0.0;
    const double product = s * s * u * u;
    double factor = 1.0;
    if (product > kFloatTolerance) {
        // Gives back the length that ComposeSphericalXYZ divided out. For y = z = 90 degrees s and
        // u are 0.6325 in size and product is 0.16, so factor is the root of 0.4 * 0.5 / 0.16 =
        // 1.25, and 0.6325 * 1.118 is the sine of 45 degrees again. A tiny product would make this
        // 0 / 0, so factor stays 1 there.
        factor = std::sqrt((1.0 - std::sqrt(std::max(0.0, 1.0 - 4.0 * product))) * (0.5 / product));
    }
    // x and w share the factor cb * cc, so their quotient is the tangent of half the twist, the
    // same for q and -q. As w nears 0 the twist is 180 degrees.
    const double twist = std::abs(w) > kFloatTolerance ? std::atan(x / w) : std::numbers::pi / 2.0;
    const auto swing = [factor](double sine) {
        return std::asin(std::clamp(sine * factor, -1.0, 1.0)) / kHalfRadians;
    };
    return FbxVector4(twist / kHalfRadians, swing(s), swing(u), 0.0);
}

}  // namespace fbxsdk
