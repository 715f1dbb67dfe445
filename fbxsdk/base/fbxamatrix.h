// The affine transform: rotation, scaling (negative or sheared too) and translation. Sixteen doubles, row by
// row; points are row vectors (p * M), rows 0 to 2 hold the transformed axes and row 3 the translation. In A
// * B the right operand acts first. Angles are degrees in XYZ order unless an order is given. A plain value.
#pragma once

#include "fbxsdk/base/fbxeuler.h"
#include "fbxsdk/base/fbxquaternion.h"
#include "fbxsdk/base/fbxvector4.h"

namespace fbxsdk {

class FbxAMatrix : public FbxDouble4x4 {
public:
    constexpr FbxAMatrix()
        : FbxDouble4x4(FbxDouble4(1.0, 0.0, 0.0, 0.0), FbxDouble4(0.0, 1.0, 0.0, 0.0),
                       FbxDouble4(0.0, 0.0, 1.0, 0.0), FbxDouble4(0.0, 0.0, 0.0, 1.0)) {}
    FbxAMatrix(const FbxVector4& t, const FbxVector4& r, const FbxVector4& s) { SetTRS(t, r, s); }
    FbxAMatrix(const FbxVector4& t, const FbxQuaternion& q, const FbxVector4& s);
    // The rows as they are, those of an FbxMatrix for example.
    constexpr explicit FbxAMatrix(const FbxDouble4x4& rows) : FbxDouble4x4(rows) {}
    static FbxAMatrix FromAngles(const FbxVector4& r) {
        FbxAMatrix rotation;
        rotation.SetROnly(r);
        return rotation;
    }

    void SetIdentity() { *this = FbxAMatrix(); }
    double Get(int row, int column) const { return (*this)[row][column]; }
    FbxVector4 GetRow(int row) const { return FbxVector4((*this)[row]); }
    FbxVector4 GetColumn(int column) const;
    void SetRow(int row, const FbxVector4& values) { (*this)[row] = values; }

    // The returned vectors have w 0.
    FbxVector4 GetT() const;
    FbxVector4 GetR() const;
    // All three factors are negative for a mirrored matrix.
    FbxVector4 GetS() const;
    // The unit quaternion of the rotation, free of scale and shear.
    FbxQuaternion GetQ() const;
    // The angles and the quaternion of the linear part taken as a pure rotation.
    FbxVector4 GetROnly() const;
    FbxQuaternion GetUnnormalizedQ() const;
    bool IsRightHand() const;

    // Replace the linear part or the translation alone.
    void SetTOnly(const FbxVector4& t);
    void SetROnly(const FbxVector4& r);
    void SetQOnly(const FbxQuaternion& q);

    void SetTRS(const FbxVector4& t, const FbxVector4& r, const FbxVector4& s);
    void SetTRS(const FbxVector4& t, const FbxAMatrix& r, const FbxVector4& s);
    void SetTQS(const FbxVector4& t, const FbxQuaternion& q, const FbxVector4& s);

    // Replace one component and rebuild the matrix from all of them; shear is lost.
    void SetT(const FbxVector4& t);
    void SetR(const FbxVector4& r);
    void SetS(const FbxVector4& s);
    void SetQ(const FbxQuaternion& q);

    // Angles in the sequence in which the order applies them, not by axis. Setting resets the matrix first;
    // getting expects a pure rotation. FbxRotationOrder converts angle vectors.
    void SetR(const FbxVector4& angles, int order);
    FbxVector4 GetR(int order) const;

    // The point transformed; its w is kept.
    FbxVector4 MultT(const FbxVector4& point) const;
    // The rotation, quaternion or scale of this matrix with another one applied first. MultR takes and gives
    // angles; a direction is turned by MultT of a matrix without translation.
    FbxVector4 MultR(const FbxVector4& r) const;
    FbxQuaternion MultQ(const FbxQuaternion& q) const;
    FbxVector4 MultS(const FbxVector4& s) const;
    // This matrix with a rotation or a scale applied first.
    void MultRM(const FbxVector4& r);
    void MultSM(const FbxVector4& s);

    FbxAMatrix operator*(const FbxAMatrix& other) const;
    FbxAMatrix& operator*=(const FbxAMatrix& other);
    // The linear part times (or through) a number: the new matrix has no translation, the assigning forms
    // keep it.
    FbxAMatrix operator*(double k) const;
    FbxAMatrix operator/(double k) const;
    FbxAMatrix& operator*=(double k);
    FbxAMatrix& operator/=(double k);
    // All sixteen elements negated.
    FbxAMatrix operator-() const;

    // Not when it scales something to nothing.
    bool HasInverse() const;
    // The identity for a matrix without an inverse.
    FbxAMatrix Inverse() const;
    // Of the 3 x 3 linear part.
    double Determinant() const;
    FbxAMatrix Transpose() const;
    // The rotation between this one's (weight 0) and the other's (weight 1), without translation and scale.
    FbxAMatrix Slerp(const FbxAMatrix& other, double weight) const;

    // 0 when no element differs by more than the threshold, else 1; with threshold 0 the result of a byte
    // comparison.
    int Compare(const FbxAMatrix& other, double threshold = 1e-6) const;
    bool operator==(const FbxAMatrix& other) const { return Compare(other) == 0; }
    bool operator!=(const FbxAMatrix& other) const { return Compare(other) != 0; }
    bool IsIdentity(double threshold = 1e-6) const { return Compare(FbxAMatrix(), threshold) == 0; }

    operator double*() { return &(*this)[0][0]; }
    operator const double*() const { return &(*this)[0][0]; }
};

inline constexpr FbxAMatrix FbxIdentityMatrix;

// Writes the inverse of the source's linear part into the destination's, without a test of the determinant.
void FbxG332G33Inv(FbxAMatrix& destination, const FbxAMatrix& source);

}  // namespace fbxsdk
