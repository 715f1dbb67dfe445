// Rotation orders, the continuity of Euler angles, limits, and the pivots of a node.
#include "fbxsdk/base/fbxtransform.h"

#include <gtest/gtest.h>

namespace fbxsdk {
namespace {

const FbxVector4 kZero;
const FbxVector4 kOne(1, 1, 1);

// With zero translation and unit scale, the rotation is all that can differ when two of these
// matrices are compared.
FbxAMatrix Rotation(const FbxVector4& angles) {
    return FbxAMatrix(kZero, angles, kOne);
}

FbxAMatrix Scaling(double x, double y, double z) {
    return FbxAMatrix(kZero, kZero, FbxVector4(x, y, z));
}

TEST(FbxRotationOrder, StoresSphericalOnlyAtConstruction) {
    FbxRotationOrder order(FbxEuler::eSphericalXYZ);
    EXPECT_EQ(order.GetOrder(), 6);
    // The constructor accepts 6, but SetOrder turns it into order 0, just as it does with -1 and
    // 99.
    for (int unknown : {6, -1, 99}) {
        order.SetOrder(unknown);
        EXPECT_EQ(order.GetOrder(), 0);
    }
}

TEST(FbxRotationOrder, AnglesStayWithTheirAxisUnderEveryOrder) {
    const FbxVector4 angles(10, 20, 30);
    for (int index = 0; index < 6; ++index) {
        const FbxRotationOrder order(index);
        FbxAMatrix matrix, expected;
        order.V2M(matrix, angles);
        // The table row lists the axes in the order they act. Each new factor goes on the left, so
        // a row of 0, 1, 2 builds Rz * Ry * Rx. The angle is read by axis and not by position in
        // the row, so 20 belongs to Y under every order.
        for (int axis : FbxEuler::AxisTable[index]) {
            FbxVector4 single;
            single[axis] = angles[axis];
            expected = Rotation(single) * expected;
        }
        EXPECT_EQ(matrix, expected) << index;
        FbxVector4 back;
        order.M2V(back, matrix);
        EXPECT_EQ(back, angles) << index;
    }
    // The spherical order is checked only for a round trip, while 17 must give the same matrix as
    // the plain X, Y, Z angles.
    const FbxRotationOrder spherical(FbxEuler::eSphericalXYZ), unknown(17);
    FbxAMatrix matrix;
    FbxVector4 back;
    spherical.V2M(matrix, angles);
    spherical.M2V(back, matrix);
    EXPECT_EQ(back, angles);
    unknown.V2M(matrix, angles);
    EXPECT_EQ(matrix, Rotation(angles));
}

TEST(FbxEuler, AnglesTurnTowardAReference) {
    // The first angle moves by whole turns until it is at most 180 degrees from the second: 10
    // becomes 370. A distance of exactly 180 moves nothing, so 10 stays next to 190. Against -200,
    // 10 is 210 away and -350 only 150.
    EXPECT_EQ(FbxRot1to2(10, 370), 370);
    EXPECT_EQ(FbxRot1to2(10, 190), 10);
    EXPECT_EQ(FbxRot1to2(10, -200), -350);
    EXPECT_EQ(FbxGet0to360(-90), 270);
}

TEST(FbxEuler, PicksTheNearestTriple) {
    FbxVector4 result;
    // (0, 0, 0) and (180, 180, 180) are the same orientation, since X and Z plus 180 with 180 - Y
    // turn one into the other. The second triple equals the reference, so it is taken.
    EXPECT_TRUE(FbxGetContinuousRotation(result, kZero, FbxVector4(180, 180, 180)));
    EXPECT_EQ(result, FbxVector4(180, 180, 180));
    // At Y = 90 only the difference X - Z matters, here 10 - 20 = -10. Of all pairs with that
    // difference, 15 and 25 lie nearest to the reference's 40 and 0. The call returns false
    // although the angles have changed.
    EXPECT_FALSE(FbxGetContinuousRotation(result, FbxVector4(10, 90, 20), FbxVector4(40, 90, 0)));
    EXPECT_EQ(result, FbxVector4(15, 90, 25));
    result = kOne;
    // A null last argument makes the call fail before it writes to the result.
    EXPECT_FALSE(FbxGetContinuousRotation(result, kZero, kZero, nullptr));
    EXPECT_EQ(result, kOne);
}

// Whatever triple it picks, also in gimbal lock, the orientation is the one asked for.
TEST(FbxEuler, NeverChangesTheOrientation) {
    const FbxVector4 references[] = {{0, 0, 0}, {200, -100, 350}, {-40, 90, 130}, {720, 270, -90}};
    for (int index = 0; index < 6; ++index) {
        const FbxRotationOrder order(index);
        // Gimbal lock depends on the axis that acts second, so the middle value has to go into
        // that axis's slot, which changes with the order. 30 is the ordinary case, and the other
        // four values all lock.
        const int middleAxis = FbxEuler::AxisTable[index][1];
        for (double middle : {30.0, 90.0, -90.0, 270.0, 450.0}) {
            for (const FbxVector4& reference : references) {
                FbxVector4 angles(25, 25, 70), result;
                angles[middleAxis] = middle;
                order.V2VRef(result, angles, reference);
                // The triples themselves may differ by whole turns or by a shift between the outer
                // axes, so matrices are compared instead.
                FbxAMatrix before, after;
                order.V2M(before, angles);
                order.V2M(after, result);
                EXPECT_EQ(before, after) << index << " " << middle;
            }
        }
    }
}

TEST(FbxLimits, MaximumWins) {
    FbxLimits limits;
    limits.SetActive(true);
    // The overall switch is on, but no single minimum or maximum is, so Apply returns its input
    // unchanged.
    EXPECT_FALSE(limits.GetAnyMinMaxActive());
    limits.SetMin(FbxDouble3(0, 0, 0));
    limits.SetMax(FbxDouble3(-5, 10, 10));
    EXPECT_EQ(limits.Apply(FbxDouble3(-9, -9, 99)), FbxDouble3(-9, -9, 99));
    limits.SetMinActive(true, true, false);
    limits.SetMaxXActive(true);
    limits.SetActive(false);
    // The switches of the single axes decide here, even with the overall switch off. X has a
    // minimum of 0 above its maximum of -5: 7 passes the minimum and is then cut to -5, whereas
    // the reverse order would end at 0. Y rises from -9 to 0, and Z has no active limit.
    EXPECT_EQ(limits.Apply(FbxDouble3(7, -9, 99)), FbxDouble3(-5, 0, 99));
}

TEST(FbxTransform, PivotsStayInPlace) {
    FbxTransform transform;
    FbxVector4 sum(9, 9, 9);
    // Without pivots or offsets the sum is zero whatever the rotation and scaling, and the old 9s
    // are overwritten.
    transform.SumPivots(sum, Rotation(FbxVector4(0, 0, 90)), Scaling(2, 2, 2));
    EXPECT_EQ(sum, kZero);
    transform.SetSPivot(FbxVector4(1, 0, 0));
    // A scaling pivot p adds p - S * p, which keeps p in place: 1 - 2 * 1 = -1 on X.
    transform.SumPivots(sum, FbxAMatrix(), Scaling(2, 1, 1));
    EXPECT_EQ(sum, FbxVector4(-1, 0, 0));
    // A pivot of negative zero counts as no pivot.
    transform.SetSPivot(FbxVector4(0, -0.0, 0));
    EXPECT_FALSE(transform.HasSPivot());
    transform.SetRPivot(FbxVector4(1, 0, 0));
    // The rotation pivot works alike with p - R * p: (1, 0, 0) turns into (0, 1, 0), which leaves
    // (1, -1, 0).
    transform.SumPivots(sum, Rotation(FbxVector4(0, 0, 90)), FbxAMatrix());
    EXPECT_EQ(sum, FbxVector4(1, -1, 0));

    // All terms at once, there and back.
    transform.SetROffset(FbxVector4(1, 2, 3));
    transform.SetSOffset(FbxVector4(4, 5, 6));
    transform.SetSPivot(FbxVector4(7, 8, 9));
    FbxVector4 lt, t;
    transform.DoF2LT(lt, kOne, Rotation(FbxVector4(10, 20, 30)), Scaling(2, 3, 4));
    // The way back needs the same rotation and scaling as the way there, because the pivot terms
    // depend on both. The last check makes sure that these terms didn't cancel out.
    transform.LT2DoF(t, lt, Rotation(FbxVector4(10, 20, 30)), Scaling(2, 3, 4));
    EXPECT_EQ(t, kOne);
    EXPECT_NE(lt, kOne);
}

TEST(FbxTransform, RotationSpaceCountsOnlyWithActiveLimits) {
    const FbxVector4 angles(10, 20, 30);
    FbxTransform transform;
    transform.GetRotationOrder().SetOrder(FbxEuler::eEulerZYX);
    transform.SetPreRM(FbxVector4(40, 0, 0));
    transform.SetPostRM(FbxVector4(0, 50, 0));
    FbxAMatrix lrm, ordered;
    // With the rotation limits inactive, the ZYX order and the pre- and post-rotation are all
    // ignored.
    transform.DoF2LRM(lrm, angles);
    EXPECT_EQ(lrm, Rotation(angles));

    transform.GetRotationLimits().SetActive(true);
    transform.DoF2LRM(lrm, angles);
    transform.GetRotationOrder().V2M(ordered, angles);
    // The post-rotation enters as its inverse, hence -50 for the 50 set above.
    EXPECT_EQ(lrm, Rotation(FbxVector4(40, 0, 0)) * ordered * Rotation(FbxVector4(0, -50, 0)));
    FbxVector4 back;
    transform.LRM2DoF(back, lrm);
    EXPECT_EQ(back, angles);

    // From here on the third argument decides: false gives the plain angles, true the full
    // rotation space.
    transform.SetRotationSpaceForLimitOnly(true);
    FbxAMatrix plain;
    transform.DoF2LRM(plain, angles, false);
    EXPECT_EQ(plain, Rotation(angles));
    transform.DoF2LRM(plain, angles, true);
    EXPECT_EQ(plain, lrm);
}

TEST(FbxTransform, InheritTypesPassTheParentsScaleOn) {
    const FbxAMatrix parent = Scaling(2, 3, 4), local = Scaling(5, 1, 1),
                     turned = Rotation(FbxVector4(0, 0, 90));
    FbxTransform transform;
    FbxAMatrix gsm;
    // By default the scales multiply axis by axis: 2 * 5, 3 * 1, 4 * 1.
    transform.LSM2GSM(gsm, parent, local, turned, FbxVector4(2, 3, 4));
    EXPECT_EQ(gsm, Scaling(10, 3, 4));
    transform.SetInheritType(FbxTransform::eInheritRotatedSpace);
    // The parent's scale now acts in the space of the turned child. After 90 degrees about Z the
    // child's X lies along the parent's Y, so X gets 3 * 5 = 15 and Y gets 2.
    transform.LSM2GSM(gsm, parent, local, turned, FbxVector4(2, 3, 4));
    EXPECT_EQ(gsm, Scaling(15, 2, 4));
    transform.SetInheritType(FbxTransform::eInheritWithoutParentLocalScale);
    // The last argument is the parent's own local scale. Taking it out of the parent's scaling
    // leaves 1 on each axis, so only the child's scale remains.
    transform.LSM2GSM(gsm, parent, local, turned, FbxVector4(2, 3, 4));
    EXPECT_EQ(gsm, local);

    FbxAMatrix gx;
    transform.GTRSM2GX(gx, FbxVector4(7, 8, 9), turned, local);
    EXPECT_EQ(gx, FbxAMatrix(FbxVector4(7, 8, 9), FbxVector4(0, 0, 90), FbxVector4(5, 1, 1)));
    // An unknown inherit type leaves the output alone, so the translation from the call before is
    // still there.
    transform.SetInheritType(static_cast<FbxTransform::EInheritType>(9));
    transform.GTRSM2GX(gx, kZero, turned, local);
    EXPECT_EQ(gx.GetT(), FbxVector4(7, 8, 9));
}

}  // namespace
}  // namespace fbxsdk
