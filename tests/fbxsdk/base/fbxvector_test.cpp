/*
 * Checks the arithmetic of the two vector types, mainly where they treat special values
 * differently. The four-component type compares with a tolerance and leaves its fourth component
 * out of geometry, while plain arithmetic includes it. The two-component type compares exactly and
 * normalizes without testing for zero length. Since equality skips the fourth component, the tests
 * read it by index.
 */
#include <gtest/gtest.h>

#include <limits>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxvector2.h"
#include "fbxsdk/base/fbxvector4.h"

namespace fbxsdk {
namespace {

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();
constexpr double kInfinity = std::numeric_limits<double>::infinity();

TEST(FbxVector4, GeometryPassesWOver) {
    // The fourth components 7 and 9 don't enter the product, whose own is set to 1.
    const FbxVector4 cross = FbxVector4(1, 0, 0, 7).CrossProduct(FbxVector4(0, 1, 0, 9));
    EXPECT_EQ(cross.Compare(FbxVector4(0, 0, 1), 0), 0);
    EXPECT_EQ(cross[3], 1.0);
    EXPECT_EQ(FbxVector4(1, 2, 3, 4), FbxVector4(1, 2, 3, 99));
    // A difference of 1.1e-6 is already too large for the tolerance of the comparison.
    EXPECT_NE(FbxVector4(1, 2, 3), FbxVector4(1, 2, 3.0000011));
    EXPECT_EQ(FbxVector4(1, 2, 2, 50).Distance(FbxVector4(0, 0, 0, 0)), 3.0);
    const FbxVector4 sum = FbxVector4(1, 2, 3, 4) + 1;
    EXPECT_EQ(sum[3], 5.0);
    EXPECT_EQ(FbxVector4(FbxDouble3(1, 2, 3))[3], 1.0);
}

TEST(FbxVector4, NormalizeLeavesAZeroVector) {
    FbxVector4 zero(0, 0, 0, 5), vector(3, 0, 4, 5);
    zero.Normalize();
    vector.Normalize();
    // The argument limits the test to the first three components, as the fourth is still 5.
    EXPECT_TRUE(zero.IsZero(3));
    EXPECT_EQ(zero[3], 5.0);
    EXPECT_EQ(vector, FbxVector4(0.6, 0, 0.8));
    EXPECT_EQ(vector[3], 5.0);
}

TEST(FbxVector4, FindsAndMendsOddValues) {
    // Negative zero doesn't count as zero here; the second call passes because it stops before
    // that component.
    EXPECT_FALSE(FbxVector4(0, 0, -0.0, 0).IsZero());
    EXPECT_TRUE(FbxVector4(0, 0, -0.0, 0).IsZero(2));
    FbxVector4 vector(kNaN, -kInfinity, 3, kNaN);
    vector.FixIncorrectValue();
    EXPECT_EQ(vector, FbxVector4(0, 0, 3));
    // Only the first three components are mended. A NaN differs from itself, which shows that the
    // fourth is still one.
    EXPECT_NE(vector[3], vector[3]);
}

TEST(FbxVector4, AlignsOneDirectionWithAnother) {
    const FbxVector4 origin(1, 1, 1), x(3, 1, 1), y(1, 5, 1);
    FbxVector4 angles(9, 9, 9, 9);
    for (const FbxVector4& direction : {FbxVector4(2, 0, 0), FbxVector4(0, -3, 0), FbxVector4(0, 0, 1),
                                        FbxVector4(1, 2, -2), FbxVector4(-5, 0.01, 0)}) {
        // The target lies on the opposite side at four times the distance, so length must not
        // matter. A half turn has no single axis, so the turned direction is checked and not the
        // angles.
        EXPECT_TRUE(FbxVector4::AxisAlignmentInEulerAngle(origin, origin + direction,
                                                          origin - direction * 4.0, angles));
        const FbxVector4 turned = FbxAMatrix::FromAngles(angles).MultT(direction);
        EXPECT_EQ(turned.Compare(-direction, 1e-9), 0) << direction[0] << ' ' << direction[1];
    }
    EXPECT_EQ(angles[3], 9.0);
    FbxVector4::AxisAlignmentInEulerAngle(origin, x, x, angles);
    EXPECT_EQ(angles, FbxVector4(0, 0, 0));
    FbxVector4::AxisAlignmentInEulerAngle(origin, x, y, angles);
    EXPECT_EQ(angles, FbxVector4(0, 0, 90));
}

TEST(FbxVector2, ComparesExactlyAndNormalizesUntested) {
    const FbxVector2 odd(1, kNaN);
    EXPECT_FALSE(odd == odd);
    EXPECT_NE(FbxVector2(1, 2), FbxVector2(1, 2 + 1e-12));
    FbxVector2 zero, vector(3, 4);
    zero.Normalize();
    // Dividing by a length of zero gives NaN, which differs from itself.
    EXPECT_NE(zero[0], zero[0]);
    vector.Normalize();
    EXPECT_DOUBLE_EQ(vector[1], 0.8);
    EXPECT_EQ(FbxVector2(1, 2) * FbxVector2(3, 4) + 1, FbxVector2(4, 9));
}

}  // namespace
}  // namespace fbxsdk
