// Euler rotation orders and angle helpers. Angles are degrees; an angle vector always holds the angle about X
// in x, about Y in y and about Z in z, whatever the order. The gimbal threshold is process-wide, for one
// thread at a time.
#pragma once

#include "fbxsdk/base/fbxvector4.h"

namespace fbxsdk {

class FbxEuler {
public:
    // The first-named axis is applied first.
    enum EOrder : int {
        eEulerXYZ = 0,
        eEulerXZY = 1,
        eEulerYZX = 2,
        eEulerYXZ = 3,
        eEulerZXY = 4,
        eEulerZYX = 5,
        eSphericalXYZ = 6
    };

    static constexpr int AxisTableSize = 6;
    // For each order the axes (0 X, 1 Y, 2 Z) in the order in which they are applied.
    static constexpr int AxisTable[AxisTableSize][3] = {{0, 1, 2}, {0, 2, 1}, {1, 2, 0},
                                                        {1, 0, 2}, {2, 0, 1}, {2, 1, 0}};

    static constexpr bool IsParityOdd(int order) {
        return order >= 0 && order < 32 && ((42 >> order) & 1) != 0;
    }
    // No order repeats an axis.
    static constexpr bool IsRepeat(int /*order*/) { return false; }

    // Below this cosine of the middle angle FbxAMatrix::GetROnly takes a rotation as gimbal locked.
    static void SetDegenerateThreshold(double threshold) { mDegenerateThreshold = threshold; }
    FBX_SHARED static inline double mDegenerateThreshold = 1.9073486328125e-06;
};

// The angle brought into [0, 360).
double FbxGet0to360(double angle);
// The angle moved by whole turns to lie nearest to the reference.
double FbxRot1to2(double angle, double reference);
// Writes the Euler triple of the same rotation that lies nearest to the reference, for the axes in their
// order of application (an FbxEuler::AxisTable row). True when that was the flipped triple; false, unwritten,
// without axes.
bool FbxGetContinuousRotation(FbxVector4& result, const FbxVector4& angles, const FbxVector4& reference,
                              const int* axes);
bool FbxGetContinuousRotation(FbxVector4& result, const FbxVector4& angles, const FbxVector4& reference);

}  // namespace fbxsdk
