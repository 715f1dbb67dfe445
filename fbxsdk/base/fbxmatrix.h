// The general 4 x 4 matrix, for transforms that need not be affine. Storage and product order are those of
// FbxAMatrix, but the fourth column takes part everywhere. A plain value.
#pragma once

#include "fbxsdk/base/fbxamatrix.h"

namespace fbxsdk {

class FbxMatrix : public FbxDouble4x4 {
public:
    constexpr FbxMatrix() : FbxDouble4x4(FbxIdentityMatrix) {}
    constexpr FbxMatrix(const FbxAMatrix& matrix) : FbxDouble4x4(matrix) {}
    FbxMatrix(const FbxVector4& t, const FbxVector4& r, const FbxVector4& s)
        : FbxMatrix(FbxAMatrix(t, r, s)) {}
    FbxMatrix(const FbxVector4& t, const FbxQuaternion& q, const FbxVector4& s)
        : FbxMatrix(FbxAMatrix(t, q, s)) {}
    // Row by row.
    constexpr FbxMatrix(double m00, double m01, double m02, double m03, double m10, double m11, double m12,
                        double m13, double m20, double m21, double m22, double m23, double m30, double m31,
                        double m32, double m33)
        : FbxDouble4x4(FbxDouble4(m00, m01, m02, m03), FbxDouble4(m10, m11, m12, m13),
                       FbxDouble4(m20, m21, m22, m23), FbxDouble4(m30, m31, m32, m33)) {}

    void SetIdentity() { *this = FbxMatrix(); }
    void SetTRS(const FbxVector4& t, const FbxVector4& r, const FbxVector4& s) { *this = FbxMatrix(t, r, s); }
    void SetTQS(const FbxVector4& t, const FbxQuaternion& q, const FbxVector4& s) {
        *this = FbxMatrix(t, q, s);
    }

    double Get(int row, int column) const { return (*this)[row][column]; }
    void Set(int row, int column, double value) { (*this)[row][column] = value; }
    FbxVector4 GetRow(int row) const { return FbxVector4((*this)[row]); }
    void SetRow(int row, const FbxVector4& values) { (*this)[row] = values; }
    FbxVector4 GetColumn(int column) const;
    void SetColumn(int column, const FbxVector4& values);

    FbxMatrix operator+(const FbxMatrix& other) const;
    FbxMatrix operator-(const FbxMatrix& other) const;
    FbxMatrix& operator+=(const FbxMatrix& other);
    FbxMatrix& operator-=(const FbxMatrix& other);
    FbxMatrix operator-() const;
    FbxMatrix operator*(double k) const;
    FbxMatrix& operator*=(double k);
    // The full product; the right operand acts first.
    FbxMatrix operator*(const FbxMatrix& other) const;
    FbxMatrix& operator*=(const FbxMatrix& other);

    // 0 when no element differs by more than the threshold, else 1; with threshold 0 the result of a byte
    // comparison.
    int Compare(const FbxMatrix& other, double threshold = 1e-6) const;
    int Compare(const FbxAMatrix& other, double threshold = 1e-6) const {
        return Compare(FbxMatrix(other), threshold);
    }
    bool operator==(const FbxMatrix& other) const { return Compare(other) == 0; }
    bool operator!=(const FbxMatrix& other) const { return Compare(other) != 0; }
    bool operator==(const FbxAMatrix& other) const { return Compare(other) == 0; }
    bool operator!=(const FbxAMatrix& other) const { return Compare(other) != 0; }

    FbxMatrix Transpose() const;
    // Of the 3 x 3 part.
    double Determinant() const;
    // The identity for a singular matrix.
    FbxMatrix Inverse() const;
    // Factorises the matrix in place with partial pivoting and gives the row exchanges; 0 when it is
    // singular.
    double LUDecomposition(FbxVector4& permutation);
    // Solves this factorised matrix against each column of the right-hand side.
    FbxMatrix LUMult(const FbxMatrix& rightHandSide, const FbxVector4& permutation) const;

    // View matrices from an eye along a direction or at a centre.
    void SetLookToLH(const FbxVector4& eye, const FbxVector4& direction, const FbxVector4& up);
    void SetLookToRH(const FbxVector4& eye, const FbxVector4& direction, const FbxVector4& up);
    void SetLookAtLH(const FbxVector4& eye, const FbxVector4& center, const FbxVector4& up);
    void SetLookAtRH(const FbxVector4& eye, const FbxVector4& center, const FbxVector4& up);

    // The point (w taken as 1) transformed and divided by its w.
    FbxVector4 MultNormalize(const FbxVector4& point) const;

    // Splits an affine matrix; a mirror shows in the sign alone.
    void GetElements(FbxVector4& t, FbxQuaternion& q, FbxVector4& shearing, FbxVector4& scaling,
                     double& sign) const;
    void GetElements(FbxVector4& t, FbxVector4& r, FbxVector4& shearing, FbxVector4& scaling,
                     double& sign) const;

    operator double*() { return &(*this)[0][0]; }
    operator const double*() const { return &(*this)[0][0]; }

private:
    void DecomposeAffineMatrix(FbxVector4& t, FbxAMatrix& rotation, FbxVector4& shearing, FbxVector4& scaling,
                               double& sign) const;
};

}  // namespace fbxsdk
