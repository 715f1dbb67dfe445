// The flag word and the data of a key, as animation curves name them. The values are those of the keyed
// curve.
#pragma once

namespace fbxsdk {

struct KFCurveTangeantInfo;

class FbxAnimCurveDef {
public:
    static constexpr float sDEFAULT_WEIGHT = 1.0f / 3.0f;
    static constexpr float sMIN_WEIGHT = 0.0001f;
    static constexpr float sMAX_WEIGHT = 0.99f;
    static constexpr float sDEFAULT_VELOCITY = 0.0f;

    enum EInterpolationType : int {
        eInterpolationConstant = 0x2,
        eInterpolationLinear = 0x4,
        eInterpolationCubic = 0x8
    };
    // Whether a constant key's segment has its own value or the next key's.
    enum EConstantMode : int { eConstantStandard = 0, eConstantNext = 0x100 };
    // One of the first three, with the break bit and the modifiers added as needed.
    enum ETangentMode : int {
        eTangentAuto = 0x100,
        eTangentTCB = 0x200,
        eTangentUser = 0x400,
        eTangentBreak = 0x800,
        eTangentClamp = 0x1000,
        eTangentTimeIndependent = 0x2000,
        eTangentClampProgressive = 0x4000
    };
    // A key describes its own right side and the left side of the next key.
    enum ETangentVisibility : int {
        eTangentShowNone = 0,
        eTangentShowLeft = 0x100000,
        eTangentShowRight = 0x200000,
        eTangentShowBoth = 0x300000
    };
    enum EWeightedMode : int {
        eWeightedNone = 0,
        eWeightedRight = 0x1000000,
        eWeightedNextLeft = 0x2000000,
        eWeightedAll = 0x3000000
    };
    enum EVelocityMode : int {
        eVelocityNone = 0,
        eVelocityRight = 0x10000000,
        eVelocityNextLeft = 0x20000000,
        eVelocityAll = 0x30000000
    };
    enum EDataIndex : int {
        eRightSlope = 0,
        eNextLeftSlope = 1,
        eRightWeight = 2,
        eNextLeftWeight = 3,
        eRightVelocity = 4,
        eNextLeftVelocity = 5,
        eTCBTension = 0,
        eTCBContinuity = 1,
        eTCBBias = 2
    };
};

// One side of a key's tangent.
struct FbxAnimCurveTangentInfo {
    float mDerivative = 0.0f;  // value units per second
    float mWeight = FbxAnimCurveDef::sDEFAULT_WEIGHT;
    float mVelocity = FbxAnimCurveDef::sDEFAULT_VELOCITY;
    float mAuto = 0.0f;
    bool mWeighted = false;
    bool mHasVelocity = false;
};

// To and from the keyed curve's form of it.
FbxAnimCurveTangentInfo FbxToNewTangentData(const KFCurveTangeantInfo& info);
KFCurveTangeantInfo FbxToOldTangentData(const FbxAnimCurveTangentInfo& info);

}  // namespace fbxsdk
