/*
 * Checks the ways to build an axis system against each other: from up, front and handedness codes,
 * from a predefined number and from three letters. The first test ties the named constants to
 * hand-written codes, and the later ones then use those constants as expected values. The middle
 * test goes the other way, from a system back to its codes and its matrix.
 */
#include "fbxsdk/document/fbxaxissystem.h"

#include <gtest/gtest.h>

#include "fbxsdk/base/fbxamatrix.h"

namespace fbxsdk {
namespace {

using Axes = FbxAxisSystem;

TEST(FbxAxisSystem, CodesGiveThePredefinedSystems) {
    // A front vector that points the other way is the negated code. Negating an enumerator gives
    // an int, hence the cast.
    const auto minusOdd = static_cast<Axes::EFrontVector>(-Axes::eParityOdd);
    EXPECT_EQ(Axes(Axes::eYAxis, Axes::eParityOdd, Axes::eRightHanded), Axes::MotionYUp);
    EXPECT_EQ(Axes(Axes::eYAxis, Axes::eParityOdd, Axes::eRightHanded), Axes::OpenGL);
    EXPECT_EQ(Axes(Axes::eZAxis, minusOdd, Axes::eRightHanded), Axes::ModelerZUp);
    EXPECT_EQ(Axes(Axes::eYAxis, Axes::eParityOdd, Axes::eLeftHanded), Axes::DirectX);
    EXPECT_NE(Axes::OpenGL, Axes::DirectX);
    // The codes -1 and 7 lie just outside the seven entries on either side and must fall back to
    // MotionYUp.
    for (int code = -1; code < 8; ++code) {
        const Axes expected[] = {Axes::ModelerZUp, Axes::ModelerYUp, Axes::DrafterZUp, Axes::MotionYUp,
                                 Axes::OpenGL,     Axes::DirectX,    Axes::Lightwave};
        EXPECT_EQ(Axes(static_cast<Axes::EPreDefinedAxisSystem>(code)),
                  code >= 0 && code < 7 ? expected[code] : Axes::MotionYUp);
    }
}

// All 48 systems: the matrix has the handedness asked for, and the codes come back.
TEST(FbxAxisSystem, EveryCodeHasItsHandednessAndComesBack) {
    for (int up : {-3, -2, -1, 1, 2, 3}) {
        for (int front : {-2, -1, 1, 2}) {
            for (Axes::ECoordSystem hand : {Axes::eRightHanded, Axes::eLeftHanded}) {
                const Axes system(static_cast<Axes::EUpVector>(up), static_cast<Axes::EFrontVector>(front),
                                  hand);
                FbxAMatrix matrix;
                system.GetMatrix(matrix);
                // An exact comparison of doubles works here only while the three axes come out as
                // exact unit vectors, without rounding.
                EXPECT_EQ(matrix.Determinant(), hand == Axes::eRightHanded ? 1.0 : -1.0)
                    << up << " " << front;
                int upSign, frontSign;
                const int upCode = system.GetUpVector(upSign), frontCode = system.GetFrontVector(frontSign);
                // The getters return the code without its sign and hand the sign out separately,
                // so an up vector of -3 comes back as 3 and -1.
                EXPECT_EQ(upCode * upSign, up);
                EXPECT_EQ(frontCode * frontSign, front) << up;
                EXPECT_EQ(system.GetCoorSystem(), hand);
            }
        }
    }
}

TEST(FbxAxisSystem, ReadsThreeLetters) {
    Axes system;
    EXPECT_TRUE(Axes::ParseAxisSystem("xyz", system));
    EXPECT_EQ(system, Axes::DirectX);
    // Case matters: the capital X alone turns the left-handed DirectX system into the right-handed
    // OpenGL one.
    EXPECT_TRUE(Axes::ParseAxisSystem("Xyz", system));
    EXPECT_EQ(system, Axes::OpenGL);
    for (const char* bad : {"xxz", "xy", "xyzw", "xyw", ""}) {
        EXPECT_FALSE(Axes::ParseAxisSystem(bad, system)) << bad;
    }
    EXPECT_FALSE(Axes::ParseAxisSystem(nullptr, system));
    // The failed calls above must not have touched the output, which still holds the last system
    // that was read.
    EXPECT_EQ(system, Axes::OpenGL);
}

}  // namespace
}  // namespace fbxsdk
