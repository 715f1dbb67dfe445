/*
 * Checks the affine and the general 4x4 matrix by building them from translation, rotation in
 * degrees and scale, taking them apart and building them again. The hard cases are matrices whose
 * parts are not unique or cannot be read back in full: mirrored, sheared, scaled to zero or at
 * gimbal lock. Inverses, products with numbers and views are covered as well.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxmatrix.h"

namespace fbxsdk {
namespace {

const FbxVector4 kOne(1, 1, 1);
const FbxVector4 kZero;

FbxAMatrix Rotation(const FbxVector4& angles) {
    return FbxAMatrix(kZero, angles, kOne);
}

bool IsFinite(const FbxAMatrix& matrix) {
    for (int i = 0; i < 16; ++i) {
        if (!std::isfinite(static_cast<const double*>(matrix)[i])) return false;
    }
    return true;
}

TEST(FbxAMatrix, PointsAreRowsAndTheRightOperandActsFirst) {
    const double angle = 30 * std::numbers::pi / 180;
    EXPECT_EQ(Rotation(FbxVector4(30, 0, 0)).MultT(FbxVector4(0, 1, 0)),
              FbxVector4(0, std::cos(angle), std::sin(angle)));
    // About X first, then Y, then Z.
    EXPECT_EQ(
        Rotation(FbxVector4(90, 90, 90)),
        Rotation(FbxVector4(0, 0, 90)) * Rotation(FbxVector4(0, 90, 0)) * Rotation(FbxVector4(90, 0, 0)));
    const FbxAMatrix move(FbxVector4(1, 0, 0), kZero, kOne);
    const FbxAMatrix product = move * Rotation(FbxVector4(0, 0, 90));
    EXPECT_EQ(product.MultT(kZero), FbxVector4(1, 0, 0));
    EXPECT_EQ(product.MultT(FbxVector4(1, 0, 0)), FbxVector4(1, 1, 0));
    FbxAMatrix inPlace = move;
    // Both operands are also the target, so no entry may be overwritten while it is still needed.
    inPlace *= inPlace;
    EXPECT_EQ(inPlace.GetT(), FbxVector4(2, 0, 0));
}

TEST(FbxAMatrix, GivesBackWhatItWasMadeOf) {
    const FbxVector4 t(5, 6, 7), r(10, 20, 30);
    const FbxAMatrix scaled(t, r, FbxVector4(2, 3, 4));
    EXPECT_EQ(scaled.GetT(), t);
    EXPECT_EQ(scaled.GetR(), r);
    EXPECT_EQ(scaled.GetS(), FbxVector4(2, 3, 4));
    const FbxAMatrix mirrored(t, r, FbxVector4(-1, 1, 1));
    // A matrix does not tell which axis was mirrored. The sign comes back on all three, and the
    // rotation takes in a half turn about x to make up for it, so the parts still build the same
    // matrix.
    EXPECT_EQ(mirrored.GetS(), FbxVector4(-1, -1, -1));
    EXPECT_EQ(FbxAMatrix(mirrored.GetT(), mirrored.GetR(), mirrored.GetS()), mirrored);
    EXPECT_EQ(FbxAMatrix(t, scaled.GetQ(), FbxVector4(2, 3, 4)), scaled);
    // Gimbal lock: all of the outer rotation comes back in x.
    EXPECT_EQ(Rotation(FbxVector4(10, 90, 30)).GetR(), FbxVector4(-20, 90, 0));
}

TEST(FbxAMatrix, SettersReplaceOneComponentAndDropShear) {
    const FbxVector4 t(5, 6, 7), r(10, 20, 30), s(2, 3, -4);
    FbxAMatrix matrix(kOne, kZero, kOne);
    matrix.SetS(s);
    matrix.SetR(r);
    matrix.SetT(t);
    EXPECT_EQ(matrix.GetT(), t);
    EXPECT_EQ(matrix.GetS(), FbxVector4(-2, -3, -4));
    FbxAMatrix byQuaternion(t, kZero, FbxVector4(2, 3, 4));
    byQuaternion.SetQ(Rotation(r).GetQ());
    EXPECT_EQ(byQuaternion, FbxAMatrix(t, r, FbxVector4(2, 3, 4)));
    FbxAMatrix sheared;
    sheared[1][0] = 0.5;
    // Row 1 is (0.5, 1, 0) and leans on row 0. SetT rebuilds the matrix from translation, rotation
    // and scale, which have no place for shear, so the rows become perpendicular.
    sheared.SetT(t);
    EXPECT_NEAR(sheared.GetRow(0).DotProduct(sheared.GetRow(1)), 0.0, 1e-12);
}

// A node scaled to nothing keeps finite matrices and passes its rotation on.
TEST(FbxAMatrix, KeepsItsRotationWhenScaledToZero) {
    const FbxVector4 r(10, 20, 30);
    for (int zeroes = 1; zeroes < 8; ++zeroes) {
        const FbxVector4 s(zeroes & 1 ? 0 : 2, zeroes & 2 ? 0 : 3, zeroes & 4 ? 0 : 4);
        const FbxAMatrix matrix(kZero, r, s);
        const int count = (zeroes & 1) + (zeroes >> 1 & 1) + (zeroes >> 2);
        // Two axes left fix the third, so the rotation is still whole; with none left it reads as
        // zero.
        EXPECT_TRUE(count != 1 || matrix.GetR() == r) << zeroes;
        EXPECT_TRUE(count != 3 || matrix.GetR() == kZero);
        FbxAMatrix moved = matrix;
        moved.SetT(FbxVector4(1, 2, 3));
        EXPECT_TRUE(IsFinite(moved));
        moved.SetTOnly(kZero);
        // SetT changed the translation, and with that back at zero the matrix must equal the
        // original.
        EXPECT_EQ(moved, matrix) << zeroes;
    }
}

TEST(FbxAMatrix, EveryEulerOrderComesBackInItsSequence) {
    const FbxVector4 angles(10, 20, 30);
    for (int order = 0; order < 6; ++order) {
        FbxAMatrix matrix(kOne, kOne, kOne);
        matrix.SetR(angles, order);
        // SetR leaves no translation, so a caller sets the translation after it.
        EXPECT_EQ(matrix.GetT(), kZero);
        EXPECT_EQ(matrix.GetR(order), angles) << order;
        FbxAMatrix expected;
        for (int step = 0; step < 3; ++step) {
            FbxVector4 single;
            // The angles follow the steps of the order and not the axes: the first angle turns
            // about the order's first axis.
            single[FbxEuler::AxisTable[order][step]] = angles[step];
            expected = Rotation(single) * expected;
        }
        EXPECT_EQ(matrix, expected) << order;
    }
    FbxAMatrix unknown;
    unknown.SetR(angles, 7);
    // An order outside the table falls back to x, then y, then z.
    EXPECT_EQ(unknown, Rotation(angles));
}

TEST(FbxAMatrix, InvertsOrGivesTheIdentity) {
    const FbxAMatrix matrix(FbxVector4(5, 6, 7), FbxVector4(10, 20, 30), FbxVector4(2, -3, 4));
    EXPECT_TRUE((matrix * matrix.Inverse()).IsIdentity());
    // With a scale of 0 there is no inverse, and the identity comes back exactly.
    EXPECT_TRUE(FbxAMatrix(kOne, kOne, FbxVector4(1, 0, 1)).Inverse().IsIdentity(0));
    FbxAMatrix inPlace = matrix;
    // Only the 3x3 part is inverted and the translation stays; source and target may be the same
    // matrix.
    FbxG332G33Inv(inPlace, inPlace);
    EXPECT_EQ(inPlace.GetT(), matrix.GetT());
    inPlace.SetTOnly(kZero);
    EXPECT_EQ(inPlace.MultT(matrix.MultT(kOne) - matrix.GetT()), kOne);
}

TEST(FbxAMatrix, NumbersScaleTheLinearPart) {
    FbxAMatrix matrix(FbxVector4(5, 5, 5), kZero, kOne);
    // The product with a number drops the translation, while *= keeps it.
    EXPECT_EQ((matrix * 2.0).GetT(), kZero);
    EXPECT_EQ((matrix / 0.5).GetS(), FbxVector4(2, 2, 2));
    matrix *= 2;
    EXPECT_EQ(matrix.GetT(), FbxVector4(5, 5, 5));
    EXPECT_EQ((-matrix)[3][3], -1.0);
    FbxAMatrix minusZero;
    minusZero[0][1] = -0.0;
    EXPECT_EQ(minusZero, FbxIdentityMatrix);
    // -0.0 equals 0.0 as a number but has another sign bit, which == passes over and a tolerance
    // of 0 does not.
    EXPECT_NE(minusZero.Compare(FbxIdentityMatrix, 0), 0);
    EXPECT_EQ(Rotation(FbxVector4(0, 0, 80)).Slerp(Rotation(kZero), 0.25).GetR(), FbxVector4(0, 0, 60));
}

TEST(FbxMatrix, InvertsProjectiveMatrices) {
    const FbxMatrix projective(1, 2, 0, 1, 0, 1, 5, 0, 3, 0, 1, 2, 0, 4, 0, 1);
    EXPECT_EQ(projective * projective.Inverse(), FbxMatrix());
    EXPECT_EQ(projective.Inverse() * projective, FbxMatrix());
    // The diagonal is all zeros, so an elimination has to swap rows to find a pivot.
    const FbxMatrix permutation(0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 1, 0, 0, 0);
    EXPECT_EQ(permutation.Inverse(), permutation.Transpose());
    EXPECT_EQ((FbxMatrix() * 0.0).Inverse(), FbxMatrix());
    // This is the determinant of the upper left 3x3 part, 1 * (1 * 1 - 5 * 0) - 2 * (0 * 1 - 5 *
    // 3) = 31; all four rows and columns together would give 11.
    EXPECT_EQ(projective.Determinant(), 31.0);
}

TEST(FbxMatrix, LooksAlongADirection) {
    FbxMatrix view;
    view.SetLookAtLH(kZero, FbxVector4(0, 0, 1), FbxVector4(0, 1, 0));
    EXPECT_EQ(view, FbxMatrix());
    const FbxVector4 eye(1, 2, 3), center(4, 2, 3);
    view.SetLookAtRH(eye, center, FbxVector4(0, 1, 0));
    EXPECT_EQ(view.MultNormalize(eye), kZero);
    // The right-handed view looks along negative z, and the center is 4 - 1 = 3 away from the eye.
    EXPECT_EQ(view.MultNormalize(center), FbxVector4(0, 0, -3));
    EXPECT_EQ(FbxMatrix(2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 2, 0, 0, 0, 0, 2).MultNormalize(eye), eye);
}

TEST(FbxMatrix, SplitsAffineMatrices) {
    const FbxVector4 t(5, 6, 7), r(10, 20, 30);
    for (double mirror : {1.0, -1.0}) {
        const FbxMatrix matrix(t, r, FbxVector4(2 * mirror, 3, 4));
        FbxVector4 gotT, gotR, shearing, scaling;
        double sign = 0;
        matrix.GetElements(gotT, gotR, shearing, scaling, sign);
        EXPECT_EQ(gotT, t);
        // The scale comes back positive, and the mirroring shows in the sign alone.
        EXPECT_EQ(scaling, FbxVector4(2, 3, 4));
        EXPECT_EQ(shearing, kZero);
        EXPECT_EQ(sign, mirror);
        EXPECT_TRUE(mirror < 0 || gotR == r);
        FbxQuaternion q;
        matrix.GetElements(gotT, q, shearing, scaling, sign);
        EXPECT_EQ(FbxAMatrix(kZero, q, kOne), FbxAMatrix(kZero, gotR, kOne));
    }
    // A shear of y along x.
    FbxVector4 gotT, gotR, shearing, scaling;
    double sign;
    FbxMatrix(1, 0, 0, 0, 0.5, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1)
        .GetElements(gotT, gotR, shearing, scaling, sign);
    EXPECT_EQ(shearing, FbxVector4(0.5, 0, 0));
    EXPECT_EQ(gotR, kZero);
}

TEST(FbxAMatrix, InvertsSmallScales) {
    // The determinant is 6e-21, so a fixed small limit on it would take this matrix for singular.
    const FbxAMatrix matrix(FbxVector4(5, 6, 7), FbxVector4(10, 20, 30), FbxVector4(1e-7, 2e-7, 3e-7));
    EXPECT_TRUE((matrix * matrix.Inverse()).IsIdentity());
}

TEST(FbxMatrix, SplitsWhatIsScaledToNothing) {
    for (const FbxVector4& scale :
         {FbxVector4(0, 2, 3), FbxVector4(2, 0, 3), FbxVector4(0, 0, 3), FbxVector4(2, 0, 0), kZero}) {
        const FbxMatrix matrix(kZero, FbxVector4(10, 20, 30), scale);
        FbxVector4 t, r, shearing, scaling;
        double sign = 0;
        matrix.GetElements(t, r, shearing, scaling, sign);
        EXPECT_EQ(scaling, scale);
        EXPECT_EQ(shearing, kZero);
        EXPECT_EQ(sign, 1.0);
        // What it is made of makes it again.
        const FbxMatrix again(t, r, scaling);
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column)
                EXPECT_NEAR(again.Get(row, column), matrix.Get(row, column), 1e-9) << scale[0] << scale[1];
    }
}

}  // namespace
}  // namespace fbxsdk
