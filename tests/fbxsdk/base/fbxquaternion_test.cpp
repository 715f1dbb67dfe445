/*
 * Pins down quaternion and dual quaternion arithmetic with results that can be worked out by hand:
 * angles in degrees, matrices of the same rotations, and points with known images. MatrixOf is the
 * bridge to FbxAMatrix. Where a check uses EXPECT_EQ, the operator== of the class decides what
 * counts as equal.
 */
#include <gtest/gtest.h>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxdualquaternion.h"
#include "fbxsdk/base/fbxquaternion.h"

namespace fbxsdk {
namespace {

const FbxQuaternion kNothing(0, 0, 0, 0);

// Zero translation and unit scale leave only the rotation in the matrix, so comparing matrices
// compares rotations.
FbxAMatrix MatrixOf(const FbxQuaternion& q) {
    return FbxAMatrix(FbxVector4(), q, FbxVector4(1, 1, 1));
}

TEST(FbxQuaternion, NumbersActOnWOrOnAll) {
    // The number joins w alone, 1 + 2 = 3, while the division below reaches all four components.
    EXPECT_EQ(FbxQuaternion() + 2, FbxQuaternion(0, 0, 0, 3));
    EXPECT_EQ(FbxQuaternion(1, 2, 3, 4) / 2, FbxQuaternion(0.5, 1, 1.5, 2));
}

TEST(FbxQuaternion, InverseAndNormalizeOfDegenerateOnes) {
    // The conjugate is divided by the squared length: 2 / 4 = 0.5.
    EXPECT_EQ(FbxQuaternion(0, 0, 0, 2).Inverse(), FbxQuaternion(0, 0, 0, 0.5));
    EXPECT_EQ(FbxQuaternion(1, 0, 0, 0).Inverse(), FbxQuaternion(-1, 0, 0, 0));
    EXPECT_EQ(kNothing.Inverse(), kNothing);
    FbxQuaternion zero = kNothing;
    zero.Normalize();
    EXPECT_EQ(zero, kNothing);
}

TEST(FbxQuaternion, ProductComposesLikeMatrices) {
    const FbxQuaternion a(FbxVector4(1, 0, 0), 30), b(FbxVector4(0, 1, 0), 50);
    EXPECT_EQ(MatrixOf(a * b), MatrixOf(a) * MatrixOf(b));
    EXPECT_EQ(a * b / b, a);
    EXPECT_EQ(MatrixOf(a).GetR(), FbxVector4(30, 0, 0));
}

TEST(FbxQuaternion, SlerpTakesTheShorterWay) {
    const FbxQuaternion from, to(FbxVector4(0, 0, 1), 80);
    EXPECT_EQ(from.Slerp(to, 0), from);
    EXPECT_EQ(from.Slerp(to, 1), to);
    EXPECT_EQ(from.Slerp(to, 0.25), FbxQuaternion(FbxVector4(0, 0, 1), 20));
    // -to is the same rotation as to, so a quarter of the way must again be 20 degrees and not a
    // part of the long way round.
    EXPECT_EQ(from.Slerp(-to, 0.25), from.Slerp(to, 0.25));
    // Opposite ones.
    EXPECT_EQ(from.Slerp(-from, 0.5), -from);
    const FbxQuaternion q(0, 0, 0.6, 0.8);
    EXPECT_DOUBLE_EQ(q.Slerp(-q, 0.3)[3], 0.6);
}

TEST(FbxQuaternion, SphericalAnglesComeBack) {
    const FbxVector4 cases[] = {{10, 20, 30}, {100, 30, 40}, {-170, -80, -70}, {0, 0, 0}, {179, 89, 0}};
    for (const FbxVector4& angles : cases) {
        FbxQuaternion q;
        q.ComposeSphericalXYZ(angles);
        EXPECT_EQ(q.DecomposeSphericalXYZ(), angles) << angles[0];
        EXPECT_NEAR(q.Length(), 1.0, 1e-12);
    }
}

TEST(FbxDualQuaternion, CarriesARigidTransform) {
    const FbxQuaternion rotation(FbxVector4(0, 0, 1), 90);
    FbxDualQuaternion transform(rotation, FbxVector4(1, 2, 3));
    EXPECT_EQ(transform.GetTranslation(), FbxVector4(1, 2, 3));
    EXPECT_EQ(transform.GetTranslation()[3], 1.0);
    EXPECT_EQ(transform.Deform(FbxVector4()), FbxVector4(1, 2, 3));
    // A quarter turn about z takes (1, 0, 0) to (0, 1, 0), then the translation (1, 2, 3) is
    // added.
    EXPECT_EQ(transform.Deform(FbxVector4(1, 0, 0)), FbxVector4(1, 3, 3));
    const FbxDualQuaternion move(FbxQuaternion(), FbxVector4(0, 0, 5));
    // The right factor acts first: transform gives (1, 3, 3), then move adds 5 along z.
    EXPECT_EQ(move.Product(transform).Deform(FbxVector4(1, 0, 0)), FbxVector4(1, 3, 8));
    FbxDualQuaternion inverse = transform;
    inverse.Inverse();
    EXPECT_EQ(inverse.Product(transform), FbxDualQuaternion(FbxQuaternion(), kNothing));
    transform *= 4.0;
    transform.Normalize();
    EXPECT_EQ(transform, FbxDualQuaternion(rotation, FbxVector4(1, 2, 3)));
}

}  // namespace
}  // namespace fbxsdk
