// What the tests of evaluated transforms share: two times, a rotation, and comparisons within rounding.
#pragma once

#include <gtest/gtest.h>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxtime.h"

namespace fbxsdk {

inline constexpr FbxTime kNow(1000);
inline constexpr FbxTime kLater(2000);

inline void ExpectNear(const FbxVector4& actual, const FbxVector4& expected, const char* what = "") {
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(actual[i], expected[i], 1e-9) << what << " component " << i;
}

inline void ExpectNear(const FbxAMatrix& actual, const FbxAMatrix& expected) {
    for (int row = 0; row < 4; ++row)
        ExpectNear(actual.GetRow(row), expected.GetRow(row));
}

inline FbxAMatrix Rotation(double x, double y, double z) {
    FbxAMatrix matrix;
    matrix.SetROnly(FbxVector4(x, y, z));
    return matrix;
}

}  // namespace fbxsdk
