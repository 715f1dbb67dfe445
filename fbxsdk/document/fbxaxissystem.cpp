/*
 * Describes a coordinate system by three signed axes (up, front and the remaining coordinate axis)
 * and translates between that form, enum codes, a matrix and a three-letter text. CoordSign ties
 * the three together: it yields the coordinate axis's sign from the handedness and, because it
 * only multiplies signs, the handedness from that sign.
 */
#include "fbxsdk/document/fbxaxissystem.h"

#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <initializer_list>

#include "fbxsdk/base/fbxamatrix.h"

namespace fbxsdk {

namespace {

int SignOf(int code) {
    return code < 0 ? -1 : 1;
}

// Zero for an axis that doesn't exist, which a file can give.
FbxVector4 UnitVector(int axis, int sign) {
    FbxVector4 vector;
    if (axis >= 0 && axis <= 2) vector[axis] = sign;
    return vector;
}

}  // namespace

int FbxAxisSystem::CoordSign(const AxisDef& up, const AxisDef& front, int handedness) {
    for (int sign : {up.mSign, front.mSign, handedness}) {
        if (sign != 1 && sign != -1) return 0;
    }
    // Widened to 64 bits, since axis numbers from a file could overflow an int when subtracted.
    const std::int64_t distance = std::int64_t{up.mAxis} - front.mAxis;
    // This is the direction of up cross front along the third axis. Up 1 and front 2 give -1 * -1
    // = 1, as y cross z is x; up 0 and front 2 give -1 * 1 = -1, as x cross z is -y.
    const int order = (distance < 0 ? -1 : 1) * (std::abs(distance) == 1 ? -1 : 1);
    return handedness * up.mSign * front.mSign * order;
}

FbxAxisSystem::FbxAxisSystem(EUpVector up, EFrontVector front, ECoordSystem coordSystem) {
    const int upAxis = std::abs(up) - 1;
    // An up code without an axis leaves the members as they were initialized.
    if (upAxis < 0 || upAxis > 2) return;
    // The two axes left over, in ascending order: up on axis 1 leaves 0 and 2. Even parity puts
    // the front on the lower one and the coordinate axis on the other.
    const int first = upAxis == 0 ? 1 : 0;
    const int second = upAxis == 2 ? 1 : 2;
    const bool isEven = std::abs(front) == eParityEven;
    mUpVector = {upAxis, SignOf(up)};
    mFrontVector = {isEven ? first : second, SignOf(front)};
    mCoorSystem.mAxis = isEven ? second : first;
    mCoorSystem.mSign = CoordSign(mUpVector, mFrontVector, coordSystem == eRightHanded ? 1 : -1);
}

FbxAxisSystem::FbxAxisSystem(EPreDefinedAxisSystem system) {
    switch (system) {
        case eModelerZUp:
            *this = ModelerZUp;
            break;
        case eModelerYUp:
            *this = ModelerYUp;
            break;
        case eDrafterZUp:
            *this = DrafterZUp;
            break;
        case eOpenGL:
            *this = OpenGL;
            break;
        case eDirectX:
            *this = DirectX;
            break;
        case eLightwave:
            *this = Lightwave;
            break;
        // Unknown values get this system as well.
        default:
            *this = MotionYUp;
            break;
    }
}

bool FbxAxisSystem::operator==(const FbxAxisSystem& other) const {
    return mUpVector == other.mUpVector && mFrontVector == other.mFrontVector &&
           mCoorSystem == other.mCoorSystem;
}

FbxAxisSystem::EUpVector FbxAxisSystem::GetUpVector(int& sign) const {
    sign = mUpVector.mSign;
    switch (mUpVector.mAxis) {
        case 0:
            return eXAxis;
        case 2:
            return eZAxis;
        default:
            return eYAxis;
    }
}

FbxAxisSystem::EFrontVector FbxAxisSystem::GetFrontVector(int& sign) const {
    sign = mFrontVector.mSign;
    // Reverses the constructor's choice: the front is even when it is the lower of the two axes
    // that up leaves free. Axis 1 is the lower one only if up is axis 0.
    const bool isFirst = mFrontVector.mAxis == 0 || (mFrontVector.mAxis == 1 && mUpVector.mAxis == 0);
    return isFirst ? eParityEven : eParityOdd;
}

FbxAxisSystem::ECoordSystem FbxAxisSystem::GetCoorSystem() const {
    // A sign other than 1 or -1 makes CoordSign return 0, which counts as left-handed.
    return CoordSign(mUpVector, mFrontVector, mCoorSystem.mSign) == 1 ? eRightHanded : eLeftHanded;
}

void FbxAxisSystem::GetMatrix(FbxAMatrix& matrix) const {
    matrix.SetIdentity();
    matrix.SetRow(0, UnitVector(mCoorSystem.mAxis, mCoorSystem.mSign));
    matrix.SetRow(1, UnitVector(mUpVector.mAxis, mUpVector.mSign));
    matrix.SetRow(2, UnitVector(mFrontVector.mAxis, mFrontVector.mSign));
}

bool FbxAxisSystem::ParseAxisSystem(const char* text, FbxAxisSystem& system) {
    constexpr char kLetters[] = "xyzXYZ";
    if (!text || std::strlen(text) != 3) return false;
    AxisDef axes[3];  // coordinate, up, front
    for (int i = 0; i < 3; ++i) {
        const char* letter = std::strchr(kLetters, text[i]);
        if (!letter) return false;
        // Lower case is positive and upper case negative: 'y' at place 1 gives axis 1 with sign 1,
        // 'Z' at place 5 gives axis 2 with sign -1.
        const int place = static_cast<int>(letter - kLetters);
        axes[i] = {place % 3, place < 3 ? 1 : -1};
    }
    // Three different axes are required, since a repeated one spans no space and has no
    // handedness. As with the other failures, the caller's system stays as it was.
    if (axes[0].mAxis == axes[1].mAxis || axes[0].mAxis == axes[2].mAxis || axes[1].mAxis == axes[2].mAxis) {
        return false;
    }
    const FbxVector4 coord = UnitVector(axes[0].mAxis, axes[0].mSign);
    const FbxVector4 up = UnitVector(axes[1].mAxis, axes[1].mSign);
    const FbxVector4 front = UnitVector(axes[2].mAxis, axes[2].mSign);
    const bool isRightHanded = coord.CrossProduct(front).DotProduct(up) > 0.0;
    // The handedness takes the place of the first letter's direction; where the two disagree, the front turns
    // round.
    if (isRightHanded == (axes[0].mSign > 0)) axes[2].mSign = -axes[2].mSign;
    axes[0].mSign = CoordSign(axes[1], axes[2], isRightHanded ? 1 : -1);
    system = FbxAxisSystem(axes[1], axes[2], axes[0]);
    return true;
}

}  // namespace fbxsdk
