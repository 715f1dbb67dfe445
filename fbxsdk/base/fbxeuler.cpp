#include "fbxsdk/base/fbxeuler.h"

#include <cmath>
#include <initializer_list>

namespace fbxsdk {

double FbxGet0to360(double angle) {
    return std::fmod(std::fmod(angle, 360.0) + 360.0, 360.0);
}

double FbxRot1to2(double angle, double reference) {
    double turns;
    const double rest = std::modf((reference - angle) / 360.0, &turns);
    if (rest > 0.5) turns += 1.0;
    if (rest < -0.5) turns -= 1.0;
    return angle + 360.0 * turns;
}

bool FbxGetContinuousRotation(FbxVector4& result, const FbxVector4& angles, const FbxVector4& reference,
                              const int* axes) {
    if (!axes) return false;
    const int i = axes[0], j = axes[1], k = axes[2];
    // The triple as it is and its flipped equivalent, each by whole turns near to the reference.
    FbxVector4 direct = angles;
    FbxVector4 flipped = angles;
    flipped[i] += 180.0;
    flipped[j] = 180.0 - flipped[j];
    flipped[k] += 180.0;
    for (int axis : {i, j, k}) {
        direct[axis] = FbxRot1to2(direct[axis], reference[axis]);
        flipped[axis] = FbxRot1to2(flipped[axis], reference[axis]);
    }
    const bool isFlipped = !((direct - reference).SquareLength() < (flipped - reference).SquareLength());
    FbxVector4 nearest = isFlipped ? flipped : direct;

    // In gimbal lock only the sum or the difference of the outer angles counts: both move toward the
    // reference.
    const double middle = FbxGet0to360(nearest[j]);
    const bool isUp = std::abs(middle - 90.0) <= 1e-6;
    const bool isDown = std::abs(middle - 270.0) <= 1e-6;
    if (isUp || isDown) {
        const bool isEven = (i + 1) % 3 == j;
        const double di = reference[i] - nearest[i];
        const double dk = reference[k] - nearest[k];
        const double side = isUp == isEven ? 1.0 : -1.0;  // 1: the difference stays, -1: the sum
        const double half = (di + side * dk) / 2.0;
        nearest[i] += half;
        nearest[k] += side * half;
    }
    for (int axis : {i, j, k}) {
        result[axis] = nearest[axis];
    }
    return isFlipped;
}

bool FbxGetContinuousRotation(FbxVector4& result, const FbxVector4& angles, const FbxVector4& reference) {
    return FbxGetContinuousRotation(result, angles, reference, FbxEuler::AxisTable[FbxEuler::eEulerXYZ]);
}

}  // namespace fbxsdk
