/*
 * Builds affine matrices from translation, rotation and scale, and takes them apart again. GetR
 * and GetS share one rule for mirrored matrices, so that their results fit together when SetT,
 * SetR, SetS or SetQ rebuild the matrix from its parts. The setters ending in Only write their own
 * elements and leave the others, so they are used on a matrix that is already set up. MultSM
 * scales the rows in place and therefore has to follow the step that writes the rotation.
 */
#include "fbxsdk/base/fbxamatrix.h"

#include <cmath>
#include <limits>

#include "fbxsdk/base/fbxangles.h"

namespace fbxsdk {

namespace {

// Rows 0 to 2, columns 0 to 2 of the rotation about X, then Y, then Z.
void RotationOf(const FbxVector4& angles, double (&m)[3][3]) {
    // Row i is the image of axis i. With 90 degrees about X alone, row 1 becomes (0, 0, 1): the Y
    // axis turns to Z.
    const double a = angles[0] * kToRadians, b = angles[1] * kToRadians, c = angles[2] * kToRadians;
    const double sa = std::sin(a), ca = std::cos(a);
    const double sb = std::sin(b), cb = std::cos(b);
    const double sc = std::sin(c), cc = std::cos(c);
    m[0][0] = cb * cc;
    m[0][1] = cb * sc;
    m[0][2] = -sb;
    m[1][0] = sa * sb * cc - ca * sc;
    m[1][1] = sa * sb * sc + ca * cc;
    m[1][2] = sa * cb;
    m[2][0] = ca * sb * cc + sa * sc;
    m[2][1] = ca * sb * sc - sa * cc;
    m[2][2] = ca * cb;
}

// A direction at right angles to a unit vector.
FbxVector4 Perpendicular(const FbxVector4& unit) {
    // Picks an axis well away from the vector, as a nearly parallel one would give a cross product
    // close to 0. Below 0.5 the X axis is more than 60 degrees off; otherwise y is at most 0.87
    // and the Y axis at least 30 degrees off.
    const FbxVector4 axis = std::abs(unit[0]) < 0.5 ? FbxVector4(1.0, 0.0, 0.0) : FbxVector4(0.0, 1.0, 0.0);
    FbxVector4 result = unit.CrossProduct(axis);
    result.Normalize();
    return result;
}

// Rows of length 0 leave the rotation open: gives them directions that complete the others to a right-handed
// frame.
void CompleteRows(FbxVector4 (&rows)[3], const bool (&isZero)[3]) {
    const int zeros = isZero[0] + isZero[1] + isZero[2];
    if (zeros == 3) {
        rows[0] = FbxVector4(1.0, 0.0, 0.0);
        rows[1] = FbxVector4(0.0, 1.0, 0.0);
        rows[2] = FbxVector4(0.0, 0.0, 1.0);
        return;
    }
    if (zeros == 2) {
        const int known = !isZero[0] ? 0 : !isZero[1] ? 1 : 2;
        // Taking the rows in cyclic order keeps the frame right-handed: with row 1 known, row 2 is
        // chosen and row 0 is their product, as X = Y x Z.
        const int next = (known + 1) % 3;
        rows[next] = Perpendicular(rows[known]);
        rows[(known + 2) % 3] = rows[known].CrossProduct(rows[next]);
        return;
    }
    for (int i = 0; i < 3; ++i) {
        if (!isZero[i]) continue;
        rows[i] = rows[(i + 1) % 3].CrossProduct(rows[(i + 2) % 3]);
        // Needed because a shear leaves the two known rows at an angle other than 90 degrees,
        // which makes their product shorter than 1.
        rows[i].Normalize();
    }
}

}  // namespace

FbxAMatrix::FbxAMatrix(const FbxVector4& t, const FbxQuaternion& q, const FbxVector4& s) : FbxAMatrix() {
    SetTOnly(t);
    SetQOnly(q);
    MultSM(s);
}

FbxVector4 FbxAMatrix::GetColumn(int column) const {
    return FbxVector4(mData[0][column], mData[1][column], mData[2][column], mData[3][column]);
}

FbxVector4 FbxAMatrix::GetT() const {
    return FbxVector4(mData[3][0], mData[3][1], mData[3][2], 0.0);
}

FbxVector4 FbxAMatrix::GetR() const {
    // A mirrored matrix has all three rows flipped, which leaves a proper rotation. The diagonal
    // (-1, 1, 1) becomes (1, -1, -1), a half turn about X, and GetS gives (-1, -1, -1) to match.
    const double sign = IsRightHand() ? 1.0 : -1.0;
    FbxVector4 rows[3];
    bool isZero[3];
    for (int i = 0; i < 3; ++i) {
        rows[i] = GetRow(i);
        const double length = rows[i].Length();
        // Only an exact 0 counts as missing; a tiny row still has a direction. The flag also
        // guards the division below.
        isZero[i] = length == 0.0;
        if (!isZero[i]) rows[i] /= length * sign;
    }
    if (isZero[0] || isZero[1] || isZero[2]) CompleteRows(rows, isZero);
    FbxAMatrix rotation;
    for (int i = 0; i < 3; ++i) {
        rotation.SetRow(i, rows[i]);
    }
    return rotation.GetROnly();
}

FbxVector4 FbxAMatrix::GetS() const {
    const FbxVector4 lengths(GetRow(0).Length(), GetRow(1).Length(), GetRow(2).Length(), 0.0);
    return IsRightHand() ? lengths : FbxVector4(-lengths[0], -lengths[1], -lengths[2], 0.0);
}

FbxQuaternion FbxAMatrix::GetQ() const {
    FbxAMatrix rotation;
    // Going through the angles gives GetUnnormalizedQ the pure rotation that its formulas presume.
    rotation.SetROnly(GetR());
    return rotation.GetUnnormalizedQ();
}

FbxVector4 FbxAMatrix::GetROnly() const {
    // This is the absolute cosine of the Y angle, so Y always comes out between -90 and 90
    // degrees.
    const double cosine = std::sqrt(mData[0][0] * mData[0][0] + mData[0][1] * mData[0][1]);
    const double y = std::atan2(-mData[0][2], cosine) * kToDegrees;
    if (cosine > FbxEuler::mDegenerateThreshold) {
        return FbxVector4(std::atan2(mData[1][2], mData[2][2]) * kToDegrees, y,
                          std::atan2(mData[0][1], mData[0][0]) * kToDegrees, 0.0);
    }
    // With Y at 90 or -90 degrees, X and Z turn about the same line and only their combination is
    // known. Z is set to 0 and X takes it all: angles (30, 90, 10) come back as (20, 90, 0).
    return FbxVector4(std::atan2(-mData[2][1], mData[1][1]) * kToDegrees, y, 0.0, 0.0);
}

FbxQuaternion FbxAMatrix::GetUnnormalizedQ() const {
    const auto& m = mData;
    const double trace = m[0][0] + m[1][1] + m[2][2];
    // For a rotation the trace is 4w² - 1, so r is 2w. A positive trace means that w is above 0.5
    // in size, which keeps the divisor away from 0.
    if (trace > 0.0) {
        const double r = std::sqrt(trace + 1.0);
        const double f = 0.5 / r;
        return FbxQuaternion((m[1][2] - m[2][1]) * f, (m[2][0] - m[0][2]) * f, (m[0][1] - m[1][0]) * f,
                             r * 0.5);
    }
    // With a small w, the largest diagonal element shows the largest of x, y and z, and that one
    // is taken from the root. A half turn about Y has the diagonal (-1, 1, -1): i is 1, r is 2 and
    // q becomes (0, 1, 0, 0).
    int i = m[1][1] > m[0][0] ? 1 : 0;
    if (m[2][2] > m[i][i]) i = 2;
    const int j = (i + 1) % 3, k = (i + 2) % 3;
    const double r = std::sqrt(m[i][i] - m[j][j] - m[k][k] + 1.0);
    const double f = 0.5 / r;
    FbxQuaternion q;
    q[i] = r * 0.5;
    q[j] = (m[i][j] + m[j][i]) * f;
    q[k] = (m[i][k] + m[k][i]) * f;
    q[3] = (m[j][k] - m[k][j]) * f;
    return q;
}

bool FbxAMatrix::IsRightHand() const {
    // A determinant of 0 counts as right-handed, so a flattened matrix gets no negative scale.
    return GetRow(0).CrossProduct(GetRow(1)).DotProduct(GetRow(2)) >= 0.0;
}

void FbxAMatrix::SetTOnly(const FbxVector4& t) {
    for (int i = 0; i < 3; ++i) {
        mData[3][i] = t[i];
    }
}

void FbxAMatrix::SetROnly(const FbxVector4& r) {
    double rotation[3][3];
    RotationOf(r, rotation);
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) {
            mData[i][j] = rotation[i][j];
        }
    }
}

void FbxAMatrix::SetQOnly(const FbxQuaternion& q) {
    const double square = q.DotProduct(q);
    // Dividing by the squared length lets a quaternion of another length give the same rotation:
    // (0, 0, 2, 2) is 90 degrees about Z. A zero quaternion gives the identity.
    const double s = square == 0.0 ? 0.0 : 2.0 / square;
    const double x = q[0], y = q[1], z = q[2], w = q[3];
    const double xs = x * s, ys = y * s, zs = z * s;
    mData[0][0] = 1.0 - y * ys - z * zs;
    mData[0][1] = x * ys + w * zs;
    mData[0][2] = x * zs - w * ys;
    mData[1][0] = x * ys - w * zs;
    mData[1][1] = 1.0 - x * xs - z * zs;
    mData[1][2] = y * zs + w * xs;
    mData[2][0] = x * zs + w * ys;
    mData[2][1] = y * zs - w * xs;
    mData[2][2] = 1.0 - x * xs - y * ys;
}

void FbxAMatrix::SetTRS(const FbxVector4& t, const FbxVector4& r, const FbxVector4& s) {
    SetIdentity();
    SetROnly(r);
    MultSM(s);
    SetTOnly(t);
}

void FbxAMatrix::SetTRS(const FbxVector4& t, const FbxAMatrix& r, const FbxVector4& s) {
    // Built aside, so that r may be this very matrix. Its translation is dropped, but a scale or
    // shear in its rows stays.
    FbxAMatrix result;
    for (int i = 0; i < 3; ++i) {
        result.mData[i] = FbxDouble4(r.mData[i][0], r.mData[i][1], r.mData[i][2], 0.0);
    }
    result.MultSM(s);
    result.SetTOnly(t);
    *this = result;
}

void FbxAMatrix::SetTQS(const FbxVector4& t, const FbxQuaternion& q, const FbxVector4& s) {
    SetQOnly(q);
    MultSM(s);
    // Unlike SetTOnly, this takes the matrix apart and rebuilds it, which also resets the fourth
    // column. Mixed signs in s end up as a rotation with three equal signs.
    SetT(t);
}

void FbxAMatrix::SetT(const FbxVector4& t) {
    // GetR and GetS return copies before SetTRS resets the matrix that they read.
    SetTRS(t, GetR(), GetS());
}

void FbxAMatrix::SetR(const FbxVector4& r) {
    SetTRS(GetT(), r, GetS());
}

void FbxAMatrix::SetS(const FbxVector4& s) {
    SetTRS(GetT(), GetR(), s);
}

void FbxAMatrix::SetQ(const FbxQuaternion& q) {
    SetTQS(GetT(), q, GetS());
}

void FbxAMatrix::SetR(const FbxVector4& angles, int order) {
    // An order outside the table is treated as XYZ, here and in the GetR that takes an order.
    if (order < 0 || order >= FbxEuler::AxisTableSize) order = FbxEuler::eEulerXYZ;
    const auto& [i, j, k] = FbxEuler::AxisTable[order];
    // The formulas below are those of RotationOf with the axes renamed. An odd order of axes
    // mirrors the frame, and negated angles make up for it. For the axes 0, 2, 1, a first angle of
    // 90 puts -1 into row 2, column 1, which is still +90 degrees about X.
    const double toRadians = FbxEuler::IsParityOdd(order) ? -kToRadians : kToRadians;
    const double ti = angles[0] * toRadians, tj = angles[1] * toRadians, th = angles[2] * toRadians;
    const double si = std::sin(ti), ci = std::cos(ti);
    const double sj = std::sin(tj), cj = std::cos(tj);
    const double sh = std::sin(th), ch = std::cos(th);
    SetIdentity();
    mData[i][i] = cj * ch;
    mData[j][i] = sj * si * ch - ci * sh;
    mData[k][i] = sj * ci * ch + si * sh;
    mData[i][j] = cj * sh;
    mData[j][j] = sj * si * sh + ci * ch;
    mData[k][j] = sj * ci * sh - si * ch;
    mData[i][k] = -sj;
    mData[j][k] = cj * si;
    mData[k][k] = cj * ci;
}

FbxVector4 FbxAMatrix::GetR(int order) const {
    constexpr double kDegenerate = 0x1p-48;
    if (order < 0 || order >= FbxEuler::AxisTableSize) order = FbxEuler::eEulerXYZ;
    const auto& [i, j, k] = FbxEuler::AxisTable[order];
    const auto& m = mData;
    const double cosine = std::sqrt(m[i][i] * m[i][i] + m[i][j] * m[i][j]);
    // Written as a negation so that a NaN counts as locked too. As in GetROnly, the third angle is
    // then 0 and the first takes the whole turn.
    const bool isLocked = !(cosine > kDegenerate);
    const double first = isLocked ? std::atan2(-m[k][j], m[j][j]) : std::atan2(m[j][k], m[k][k]);
    const double second = std::atan2(-m[i][k], cosine);
    const double third = isLocked ? 0.0 : std::atan2(m[i][j], m[i][i]);
    const double toDegrees = FbxEuler::IsParityOdd(order) ? -kToDegrees : kToDegrees;
    return FbxVector4(first * toDegrees, second * toDegrees, third * toDegrees, 0.0);
}

FbxVector4 FbxAMatrix::MultT(const FbxVector4& point) const {
    FbxVector4 result = point;
    for (int j = 0; j < 3; ++j) {
        // The translation is added in full whatever the point's w is, so a vector with w 0 is
        // moved too.
        result[j] = point[0] * mData[0][j] + point[1] * mData[1][j] + point[2] * mData[2][j] + mData[3][j];
    }
    return result;
}

FbxVector4 FbxAMatrix::MultR(const FbxVector4& r) const {
    FbxAMatrix product = *this;
    product.MultRM(r);
    return product.GetR();
}

FbxQuaternion FbxAMatrix::MultQ(const FbxQuaternion& q) const {
    return GetUnnormalizedQ() * q;
}

FbxVector4 FbxAMatrix::MultS(const FbxVector4& s) const {
    FbxAMatrix product = *this;
    product.MultSM(s);
    return product.GetS();
}

void FbxAMatrix::MultRM(const FbxVector4& r) {
    FbxAMatrix rotation;
    rotation.SetROnly(r);
    *this *= rotation;
}

void FbxAMatrix::MultSM(const FbxVector4& s) {
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) {
            // Scaling whole rows makes the scale act before the rotation. Row 3 is left out, so
            // the translation stays.
            mData[i][j] *= s[i];
        }
    }
}

FbxAMatrix FbxAMatrix::operator*(const FbxAMatrix& other) const {
    const auto& a = mData;
    const auto& b = other.mData;
    FbxAMatrix product;
    for (int i = 0; i < 4; ++i) {
        for (int j = 0; j < 3; ++j) {
            // Each row of the other matrix is sent through this one, so the other acts first. With
            // a scale of 2 on the right and a translation of 5 along X on the left, x = 1 goes to
            // 2 and then 7. The fourth column isn't computed and stays that of the identity.
            product.mData[i][j] = b[i][0] * a[0][j] + b[i][1] * a[1][j] + b[i][2] * a[2][j];
        }
    }
    for (int j = 0; j < 3; ++j) {
        product.mData[3][j] += a[3][j];
    }
    return product;
}

FbxAMatrix& FbxAMatrix::operator*=(const FbxAMatrix& other) {
    return *this = *this * other;
}

FbxAMatrix FbxAMatrix::operator*(double k) const {
    FbxAMatrix result;
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) {
            result.mData[i][j] = mData[i][j] * k;
        }
    }
    return result;
}

FbxAMatrix FbxAMatrix::operator/(double k) const {
    return *this * (1.0 / k);
}

FbxAMatrix& FbxAMatrix::operator*=(double k) {
    MultSM(FbxVector4(k, k, k));
    return *this;
}

FbxAMatrix& FbxAMatrix::operator/=(double k) {
    return *this *= 1.0 / k;
}

FbxAMatrix FbxAMatrix::operator-() const {
    FbxAMatrix result;
    for (int i = 0; i < 4; ++i) {
        result.mData[i] = -GetRow(i);
    }
    return result;
}

bool FbxAMatrix::HasInverse() const {
    constexpr double kEpsilon = std::numeric_limits<double>::epsilon();
    const double determinant = std::abs(Determinant());
    // A small scale isn't a missing one: then the determinant is small for the lengths of the rows as well.
    const double volume = GetRow(0).Length() * GetRow(1).Length() * GetRow(2).Length();
    // The second test compares with the row lengths. A uniform scale of 1e-6 has a determinant of
    // about 1e-18, below epsilon, but the volume is as small, so the matrix still has an inverse.
    return determinant > kEpsilon || determinant > kEpsilon * volume;
}

FbxAMatrix FbxAMatrix::Inverse() const {
    if (!HasInverse()) return FbxAMatrix();
    FbxAMatrix result;
    FbxG332G33Inv(result, *this);
    // The result has no translation yet, so MultT applies just the inverted linear part. For a
    // scale of 2 and a translation of 6, the inverse has 0.5 and -3: x = 1 goes to 8 and back to
    // 1.
    const FbxVector4 t = result.MultT(GetT());
    result.SetTOnly(-t);
    return result;
}

double FbxAMatrix::Determinant() const {
    const auto& m = mData;
    return m[0][0] * (m[1][1] * m[2][2] - m[1][2] * m[2][1]) -
           m[1][0] * (m[0][1] * m[2][2] - m[0][2] * m[2][1]) +
           m[2][0] * (m[0][1] * m[1][2] - m[0][2] * m[1][1]);
}

FbxAMatrix FbxAMatrix::Transpose() const {
    FbxAMatrix result;
    for (int i = 0; i < 4; ++i) {
        // A translation lands in the fourth column, which MultT and the matrix product don't read.
        result.mData[i] = GetColumn(i);
    }
    return result;
}

FbxAMatrix FbxAMatrix::Slerp(const FbxAMatrix& other, double weight) const {
    FbxAMatrix result;
    // GetQ removes scale, shear and mirroring on both sides, so only the rotations are blended.
    result.SetQOnly(GetQ().Slerp(other.GetQ(), weight));
    return result;
}

int FbxAMatrix::Compare(const FbxAMatrix& other, double threshold) const {
    return FbxCompareNumbers(*this, other, 16, threshold);
}

void FbxG332G33Inv(FbxAMatrix& destination, const FbxAMatrix& source) {
    const double factor = 1.0 / source.Determinant();
    // The source may be the destination.
    const FbxAMatrix m = source;
    for (int i = 0; i < 3; ++i) {
        const int i1 = (i + 1) % 3, i2 = (i + 2) % 3;
        for (int j = 0; j < 3; ++j) {
            const int j1 = (j + 1) % 3, j2 = (j + 2) % 3;
            // The cyclic indices bring the signs of the cofactors with them, and the swapped
            // [j][i] transposes. Only the 3 x 3 part is written; Inverse relies on the rest
            // staying as it was.
            destination[j][i] = (m[i1][j1] * m[i2][j2] - m[i1][j2] * m[i2][j1]) * factor;
        }
    }
}

}  // namespace fbxsdk
