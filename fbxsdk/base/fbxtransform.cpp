/*
 * Converts a node's translation and rotation values to local matrices and back, and builds global
 * scaling and global transforms from their parts. Pre- and post-rotations and pivots carry flags
 * that are set only for nonzero values, so the conversions skip what has no effect. Each
 * conversion to a matrix has an inverse that must get the same settings and matrices to return the
 * original values.
 */
#include "fbxsdk/base/fbxtransform.h"

namespace fbxsdk {

namespace {

// Minus zero counts as zero.
bool IsNonZero(const FbxVector4& vector) {
    // The fourth component isn't looked at.
    return vector[0] != 0.0 || vector[1] != 0.0 || vector[2] != 0.0;
}

FbxAMatrix WithoutTranslation(const FbxAMatrix& matrix) {
    FbxAMatrix result = matrix;
    result.SetTOnly(FbxVector4());
    return result;
}

}  // namespace

void FbxTransform::RotationSpace::SetRM(FbxAMatrix& matrix, int flag, const FbxVector4& angles) {
    // The matrix is set in both cases, but with the flag cleared the conversions pass over it. The
    // flag must be the one that belongs to the matrix.
    mFlags = IsNonZero(angles) ? mFlags | flag : mFlags & ~flag;
    matrix.SetROnly(angles);
}

void FbxTransform::RotationSpace::DoF2LRM(FbxAMatrix& lrm, const FbxVector4& r) const {
    lrm.SetIdentity();
    mRotationOrder.V2M(lrm, r);
    // The result is pre-rotation * rotation * inverse post-rotation; LRM2DoF multiplies by the
    // opposites on the same sides to undo it.
    if (HasPreRM()) lrm = mPreRM * lrm;
    if (HasPostRM()) lrm = lrm * mPostRM.Inverse();
}

void FbxTransform::RotationSpace::LRM2DoF(FbxVector4& r, const FbxAMatrix& lrm) const {
    FbxAMatrix rotation = lrm;
    if (HasPreRM()) rotation = mPreRM.Inverse() * rotation;
    if (HasPostRM()) rotation = rotation * mPostRM;
    mRotationOrder.M2V(r, rotation);
}

void FbxTransform::SetPivot(FbxVector4& pivot, int flag, const FbxVector4& value) {
    mPivotFlags = IsNonZero(value) ? mPivotFlags | flag : mPivotFlags & ~flag;
    pivot = value;
}

void FbxTransform::SumPivots(FbxVector4& sum, const FbxAMatrix& rm, const FbxAMatrix& sm) const {
    FbxVector4 result;
    if (HasSPivot()) {
        for (int i = 0; i < 3; ++i) {
            // Keeps the pivot in place under scaling: with a scale of 2 and a pivot at 3 this is
            // -3, and 2 * 3 - 3 is 3 again. Only the diagonal is read, so sm must be a plain
            // scaling.
            result[i] = (1.0 - sm[i][i]) * mSPivot[i];
        }
    }
    if (HasSOffset()) result += mSOffset;
    if (HasRPivot()) {
        // The scaling part lies inside the rotation and turns about the rotation pivot, while the
        // rotation offset is added afterwards and isn't turned.
        result = rm.MultT(result - mRPivot) + mRPivot;
    } else if (HasSPivot() || HasSOffset()) {
        result = rm.MultT(result);
    }
    if (HasROffset()) result += mROffset;
    sum = result;
}

void FbxTransform::DoF2LT(FbxVector4& lt, const FbxVector4& t, const FbxAMatrix& rm,
                          const FbxAMatrix& sm) const {
    FbxVector4 pivots;
    SumPivots(pivots, rm, sm);
    lt = t + pivots;
}

void FbxTransform::LT2DoF(FbxVector4& t, const FbxVector4& lt, const FbxAMatrix& rm,
                          const FbxAMatrix& sm) const {
    FbxVector4 pivots;
    SumPivots(pivots, rm, sm);
    // Takes off the same sum that DoF2LT adds, so rm and sm must be the ones used there.
    t = lt - pivots;
}

void FbxTransform::DoF2LRM(FbxAMatrix& lrm, const FbxVector4& r, bool forLimits) const {
    if (UsesRotationSpace(forLimits)) {
        mRotationSpace.DoF2LRM(lrm, r);
    } else {
        lrm.SetROnly(r);
    }
}

void FbxTransform::LRM2DoF(FbxVector4& r, const FbxAMatrix& lrm, bool forLimits) const {
    if (UsesRotationSpace(forLimits)) {
        mRotationSpace.LRM2DoF(r, lrm);
    } else {
        r = lrm.GetROnly();
    }
}

void FbxTransform::LSM2GSM(FbxAMatrix& gsm, const FbxAMatrix& parentGsm, const FbxAMatrix& lsm,
                           const FbxAMatrix& lrm, const FbxVector4& parentScaling) const {
    // Copies without translation keep positions out of the products, and let gsm be the same
    // matrix as an input.
    const FbxAMatrix parent = WithoutTranslation(parentGsm);
    const FbxAMatrix scale = WithoutTranslation(lsm);
    const FbxAMatrix rotation = WithoutTranslation(lrm);
    switch (mInheritType) {
        case eInheritParentSpace:
            gsm = parent * scale;
            break;
        case eInheritRotatedSpace:
            // Brings the parent's matrix into the rotated axes of the child before the child's own
            // scaling applies.
            gsm = rotation.Inverse() * parent * rotation * scale;
            break;
        case eInheritWithoutParentLocalScale: {
            FbxAMatrix parentScale;
            parentScale.SetS(parentScaling);
            // Also takes out the parent's local scaling: without rotations, a parent total of 6
            // with a parentScaling of 2 passes on 3.
            gsm = rotation.Inverse() * parent * parentScale.Inverse() * rotation * scale;
            break;
        }
    }
}

void FbxTransform::GTRSM2GX(FbxAMatrix& gx, const FbxVector4& gt, const FbxAMatrix& grm,
                            const FbxAMatrix& gsm) const {
    // For other values gx stays unchanged, as gsm does in LSM2GSM. The test needs the three types
    // to be consecutive.
    if (mInheritType < eInheritParentSpace || mInheritType > eInheritWithoutParentLocalScale) return;
    FbxAMatrix translation;
    translation.SetTOnly(gt);
    gx = translation * grm * gsm;
}

}  // namespace fbxsdk
