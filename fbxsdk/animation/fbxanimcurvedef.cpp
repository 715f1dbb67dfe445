/*
 * Copies one side of a key's tangent, member by member, between the keyed curve's struct and that
 * of the animation curves.
 */
#include "fbxsdk/animation/fbxanimcurvedef.h"

#include "fbxsdk/curves/kfcurvekey.h"

namespace fbxsdk {

FbxAnimCurveTangentInfo FbxToNewTangentData(const KFCurveTangeantInfo& info) {
    // The values go in by position, so their order must follow the struct's members.
    return {info.mDerivative, info.mWeight, info.mVelocity, info.mAuto, info.mWeighted, info.mHasVelocity};
}

KFCurveTangeantInfo FbxToOldTangentData(const FbxAnimCurveTangentInfo& info) {
    return {info.mDerivative, info.mWeight, info.mVelocity, info.mAuto, info.mWeighted, info.mHasVelocity};
}

}  // namespace fbxsdk
