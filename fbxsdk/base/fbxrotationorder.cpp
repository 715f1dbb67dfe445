/*
 * Converts between angle vectors, indexed by axis, and rotation matrices under the stored order.
 * The spheric order goes through a quaternion or the swing and twist split, XYZ uses the matrix as
 * it is, and the other orders permute the angles into the sequence of their axes and back.
 */
#include "fbxsdk/base/fbxrotationorder.h"

#include <algorithm>
#include <cmath>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxangles.h"
#include "fbxsdk/base/fbxquaternion.h"

namespace fbxsdk {

namespace {

// The axes of an Euler order; those of XYZ for an unknown one.
const int (&AxesOf(int order))[3] {
    const bool isKnown = order >= 0 && order < FbxEuler::AxisTableSize;
    return FbxEuler::AxisTable[isKnown ? order : FbxEuler::eEulerXYZ];
}

// Splits the rotation into a swing of the X axis, which gives y and z, and a twist about it, which gives x.
void SphericalFromMatrix(FbxVector4& angles, const FbxAMatrix& matrix) {
    // X points the opposite way here, so the axis of the swing is undetermined and a fixed triple
    // is given. The negated comparison also catches NaN.
    if (!(matrix[0][0] > -0.9999999999)) {
        angles[0] = angles[1] = angles[2] = 180.0;
        return;
    }
    FbxQuaternion swing(0.0, -matrix[0][2], matrix[0][1], matrix[0][0] + 1.0);
    swing.Normalize();
    const double product = swing[1] * swing[1] * swing[2] * swing[2];
    double factor = 1.0;
    if (product > 1e-10) {
        // Undoes the normalisation of the swing, as in DecomposeSphericalXYZ: y = z = 60 degrees
        // give 0.4851 for both, and the factor 1.0308 restores 0.5, the sine of 30.
        factor = std::sqrt((1.0 - std::sqrt(std::max(0.0, 1.0 - 4.0 * product))) * (0.5 / product));
    }
    const auto angle = [factor](double sine) {
        return 2.0 * kToDegrees * std::asin(std::clamp(sine * factor, -1.0, 1.0));
    };
    // The rotation is swing * twist, so the conjugate of the unit swing on the left leaves the
    // twist.
    FbxQuaternion twist = swing.Conjugate() * matrix.GetQ();
    twist.Normalize();
    angles[0] = kToDegrees * std::atan2(2.0 * (twist[1] * twist[2] + twist[3] * twist[0]),
                                        1.0 - 2.0 * (twist[0] * twist[0] + twist[2] * twist[2]));
    angles[1] = angle(swing[1]);
    angles[2] = angle(swing[2]);
}

}  // namespace

void FbxRotationOrder::V2M(FbxAMatrix& matrix, const FbxVector4& angles) const {
    if (mOrder == FbxEuler::eSphericalXYZ) {
        FbxQuaternion rotation;
        rotation.ComposeSphericalXYZ(angles);
        matrix.SetQ(rotation);
        return;
    }
    const auto& [i, j, k] = AxesOf(mOrder);
    if (i == 0 && j == 1) {
        matrix.SetROnly(angles);
    } else {
        // For the axes Z, X, Y the angles (10, 20, 30) are passed as (30, 10, 20); M2V puts them
        // back.
        matrix.SetR(FbxVector4(angles[i], angles[j], angles[k]), mOrder);
    }
}

void FbxRotationOrder::M2V(FbxVector4& angles, const FbxAMatrix& matrix) const {
    if (mOrder == FbxEuler::eSphericalXYZ) {
        SphericalFromMatrix(angles, matrix);
        return;
    }
    const auto& [i, j, k] = AxesOf(mOrder);
    if (i == 0 && j == 1) {
        angles = matrix.GetROnly();
        return;
    }
    const FbxVector4 sequence = matrix.GetR(mOrder);
    angles[i] = sequence[0];
    angles[j] = sequence[1];
    angles[k] = sequence[2];
}

bool FbxRotationOrder::V2VRef(FbxVector4& result, const FbxVector4& angles,
                              const FbxVector4& reference) const {
    if (mOrder == FbxEuler::eSphericalXYZ) {
        // No second triple is tried for the spheric order.
        result = angles;
        return false;
    }
    return FbxGetContinuousRotation(result, angles, reference, AxesOf(mOrder));
}

}  // namespace fbxsdk
