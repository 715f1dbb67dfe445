/*
 * Does the arithmetic, inversion, view matrices and decomposition of 4 by 4 matrices. Points are
 * rows that stand left of the matrix, so row 3 holds the translation. Inverse factors a copy with
 * LUDecomposition and hands the factors and their row order to LUMult. The view functions all end
 * in SetLookToLH, and both forms of GetElements take their parts from DecomposeAffineMatrix.
 */
#include "fbxsdk/base/fbxmatrix.h"

#include <cmath>
#include <utility>

namespace fbxsdk {

FbxVector4 FbxMatrix::GetColumn(int column) const {
    return FbxVector4(mData[0][column], mData[1][column], mData[2][column], mData[3][column]);
}

void FbxMatrix::SetColumn(int column, const FbxVector4& values) {
    for (int i = 0; i < 4; ++i) {
        mData[i][column] = values[i];
    }
}

FbxMatrix FbxMatrix::operator+(const FbxMatrix& other) const {
    FbxMatrix result;
    for (int i = 0; i < 4; ++i) {
        result.mData[i] = GetRow(i) + other.GetRow(i);
    }
    return result;
}

FbxMatrix FbxMatrix::operator-(const FbxMatrix& other) const {
    return *this + -other;
}

FbxMatrix& FbxMatrix::operator+=(const FbxMatrix& other) {
    return *this = *this + other;
}

FbxMatrix& FbxMatrix::operator-=(const FbxMatrix& other) {
    return *this = *this - other;
}

FbxMatrix FbxMatrix::operator-() const {
    return *this * -1.0;
}

FbxMatrix FbxMatrix::operator*(double k) const {
    FbxMatrix result;
    for (int i = 0; i < 4; ++i) {
        result.mData[i] = GetRow(i) * k;
    }
    return result;
}

FbxMatrix& FbxMatrix::operator*=(double k) {
    return *this = *this * k;
}

// Multiplies the rows of other by the columns of this matrix, so other acts on a point first: if
// this one moves x by 1 and other doubles it, 3 goes to 7.
FbxMatrix FbxMatrix::operator*(const FbxMatrix& other) const {
    const auto& a = mData;
    const auto& b = other.mData;
    FbxMatrix product;
    for (int i = 0; i < 4; ++i) {
        for (int j = 0; j < 4; ++j) {
            product.mData[i][j] =
                b[i][0] * a[0][j] + b[i][1] * a[1][j] + b[i][2] * a[2][j] + b[i][3] * a[3][j];
        }
    }
    return product;
}

FbxMatrix& FbxMatrix::operator*=(const FbxMatrix& other) {
    // The product is built in a matrix of its own, so other may be this same matrix.
    return *this = *this * other;
}

int FbxMatrix::Compare(const FbxMatrix& other, double threshold) const {
    return FbxCompareNumbers(*this, other, 16, threshold);
}

FbxMatrix FbxMatrix::Transpose() const {
    FbxMatrix result;
    for (int i = 0; i < 4; ++i) {
        result.mData[i] = GetColumn(i);
    }
    return result;
}

// Reads rows 0 to 2 alone, so the translation has no effect. Inverse goes by the last pivot
// instead.
double FbxMatrix::Determinant() const {
    return GetRow(0).CrossProduct(GetRow(1)).DotProduct(GetRow(2));
}

FbxMatrix FbxMatrix::Inverse() const {
    FbxMatrix factors = *this;
    FbxVector4 permutation;
    // A singular matrix gives the identity, which the caller can't tell from a real result. The
    // test is for exactly 0.
    if (factors.LUDecomposition(permutation) == 0.0) return FbxMatrix();
    return factors.LUMult(FbxMatrix(), permutation);
}

// Works in place: the upper factor ends on and above the diagonal, the multipliers of the lower
// one below it, whose diagonal of ones isn't stored. Returns the last pivot, not the determinant;
// on 0 the matrix is left partly factored.
double FbxMatrix::LUDecomposition(FbxVector4& permutation) {
    permutation = FbxVector4(0.0, 1.0, 2.0, 3.0);
    for (int column = 0; column < 4; ++column) {
        int pivot = column;
        for (int row = column + 1; row < 4; ++row) {
            // The largest pivot keeps every multiplier within -1 and 1.
            if (std::abs(mData[row][column]) > std::abs(mData[pivot][column])) pivot = row;
        }
        if (mData[pivot][column] == 0.0) return 0.0;
        // Whole rows change places, multipliers included, so that they still match the
        // permutation. If column 0 starts with 2, 4, 0, 0, rows 0 and 1 swap, the permutation
        // begins 1, 0, and the multiplier is 2 / 4 = 0.5.
        std::swap(mData[pivot], mData[column]);
        std::swap(permutation[pivot], permutation[column]);
        for (int row = column + 1; row < 4; ++row) {
            mData[row][column] /= mData[column][column];
            for (int rest = column + 1; rest < 4; ++rest) {
                mData[row][rest] -= mData[row][column] * mData[column][rest];
            }
        }
    }
    return mData[3][3];
}

// Solves for one column of the result at a time. This matrix must hold the factors of a
// LUDecomposition that didn't return 0, as the pivots are divisors here.
FbxMatrix FbxMatrix::LUMult(const FbxMatrix& rightHandSide, const FbxVector4& permutation) const {
    FbxMatrix result;
    for (int column = 0; column < 4; ++column) {
        double x[4];
        for (int row = 0; row < 4; ++row) {
            x[row] = rightHandSide[static_cast<int>(permutation[row])][column];
            for (int i = 0; i < row; ++i) {
                x[row] -= mData[row][i] * x[i];
            }
        }
        // Upwards from the last row, since each unknown needs those below it.
        for (int row = 3; row >= 0; --row) {
            for (int i = row + 1; i < 4; ++i) {
                x[row] -= mData[row][i] * x[i];
            }
            x[row] /= mData[row][row];
        }
        result.SetColumn(column, FbxVector4(x));
    }
    return result;
}

// The axes become columns, and row 3 moves the eye to the origin. up needs neither unit length nor
// a right angle to direction, but mustn't be parallel to it: right would have no length.
void FbxMatrix::SetLookToLH(const FbxVector4& eye, const FbxVector4& direction, const FbxVector4& up) {
    FbxVector4 forward = direction;
    forward.Normalize();
    FbxVector4 right = up.CrossProduct(forward);
    right.Normalize();
    const FbxVector4 axes[3] = {right, forward.CrossProduct(right), forward};
    SetIdentity();
    for (int i = 0; i < 3; ++i) {
        SetColumn(i, FbxVector4(axes[i][0], axes[i][1], axes[i][2], -axes[i].DotProduct(eye)));
    }
}

void FbxMatrix::SetLookToRH(const FbxVector4& eye, const FbxVector4& direction, const FbxVector4& up) {
    // With the direction reversed, what lies ahead of the eye gets a negative z.
    SetLookToLH(eye, -direction, up);
}

void FbxMatrix::SetLookAtLH(const FbxVector4& eye, const FbxVector4& center, const FbxVector4& up) {
    SetLookToLH(eye, center - eye, up);
}

void FbxMatrix::SetLookAtRH(const FbxVector4& eye, const FbxVector4& center, const FbxVector4& up) {
    SetLookToLH(eye, eye - center, up);
}

// Takes the point's fourth component as 1, whatever it holds. A result of (2, 4, 6, 2) becomes (1,
// 2, 3, 1); a fourth component of 0 there is divided by all the same.
FbxVector4 FbxMatrix::MultNormalize(const FbxVector4& point) const {
    const FbxVector4 result = GetRow(0) * point[0] + GetRow(1) * point[1] + GetRow(2) * point[2] + GetRow(3);
    const double factor = 1.0 / result[3];
    return FbxVector4(result[0] * factor, result[1] * factor, result[2] * factor, 1.0);
}

void FbxMatrix::GetElements(FbxVector4& t, FbxQuaternion& q, FbxVector4& shearing, FbxVector4& scaling,
                            double& sign) const {
    FbxAMatrix rotation;
    DecomposeAffineMatrix(t, rotation, shearing, scaling, sign);
    q = rotation.GetQ();
}

void FbxMatrix::GetElements(FbxVector4& t, FbxVector4& r, FbxVector4& shearing, FbxVector4& scaling,
                            double& sign) const {
    FbxAMatrix rotation;
    DecomposeAffineMatrix(t, rotation, shearing, scaling, sign);
    r = rotation.GetR();
}

namespace {

double Ratio(double value, double divisor) {
    return divisor == 0.0 ? 0.0 : value / divisor;
}

// A scale of 0 leaves a row without direction: it gets one that completes the others.
void CompleteAxes(FbxVector4 (&rows)[3], const FbxVector4& scaling) {
    // Written as a negation so that a NaN counts as missing too.
    const auto isMissing = [&](int row) { return !(scaling[row] > 0.0); };
    const int missing = isMissing(0) + isMissing(1) + isMissing(2);
    if (missing == 3) {
        for (int i = 0; i < 3; ++i) {
            rows[i] = FbxVector4(i == 0, i == 1, i == 2, 0.0);
        }
        return;
    }
    for (int i = 0, left = missing; i < 3 && left > 0; ++i) {
        if (!isMissing(i)) continue;
        const int next = (i + 1) % 3, last = (i + 2) % 3;
        if (left == 2) {
            // Any perpendicular to the only row will do: that with the axis from which it is farthest.
            const FbxVector4& known = rows[isMissing(next) ? last : next];
            int axis = 0;
            for (int k = 1; k < 3; ++k) {
                if (std::abs(known[k]) < std::abs(known[axis])) axis = k;
            }
            rows[i] = known.CrossProduct(FbxVector4(axis == 0, axis == 1, axis == 2));
        } else {
            // In cyclic order the product completes a right-handed set: for row 1 it is row 2
            // times row 0.
            rows[i] = rows[next].CrossProduct(rows[last]);
        }
        rows[i].Normalize();
        rows[i][3] = 0.0;
        --left;
    }
}

}  // namespace

// Makes the rows orthogonal one after the other; what is taken from them on the way is the shear.
void FbxMatrix::DecomposeAffineMatrix(FbxVector4& t, FbxAMatrix& rotation, FbxVector4& shearing,
                                      FbxVector4& scaling, double& sign) const {
    FbxVector4 rows[3] = {GetRow(0), GetRow(1), GetRow(2)};
    t = FbxVector4(mData[3][0], mData[3][1], mData[3][2], 1.0);

    scaling[0] = rows[0].Length();
    rows[0].Normalize();

    // Rows (2, 0, 0) and (3, 4, 0) give scale 2 and a shear of 3; row 1 shrinks to (0, 4, 0), so
    // its scale is 4 and the stored shear 3 / 4 = 0.75.
    const double shearXY = rows[0].DotProduct(rows[1]);
    rows[1] -= rows[0] * shearXY;
    scaling[1] = rows[1].Length();
    rows[1].Normalize();
    shearing[0] = Ratio(shearXY, scaling[1]);

    const double shearXZ = rows[2].DotProduct(rows[0]);
    const double shearYZ = rows[2].DotProduct(rows[1]);
    rows[2] -= rows[0] * shearXZ + rows[1] * shearYZ;
    scaling[2] = rows[2].Length();
    rows[2].Normalize();
    shearing[1] = Ratio(shearXZ, scaling[2]);
    shearing[2] = Ratio(shearYZ, scaling[2]);

    // Must come before the determinant, which a row of zeros would make 0.
    CompleteAxes(rows, scaling);
    for (int i = 0; i < 3; ++i) {
        rotation.SetRow(i, rows[i]);
    }
    const double determinant = rotation.Determinant();
    if (determinant > 0.0) sign = 1.0;
    // A mirroring matrix has no rotation of its own. Scales stay positive and sign carries the
    // mirroring: for a scale of (-1, 1, 1), the rotation becomes a half turn about x and sign -1.
    if (determinant < 0.0) {
        sign = -1.0;
        rotation = -rotation;
        // The negation reached this corner as well.
        rotation[3][3] = 1.0;
    }
}

}  // namespace fbxsdk
