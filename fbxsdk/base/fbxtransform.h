// The parts of a node's transform that are not animated: offsets, pivots, pre- and post-rotation, rotation
// order, limits and the way in which a parent's scale reaches the child; with the matrix algebra on them. The
// node owns one and keeps it in step with its properties.
#pragma once

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxlimits.h"
#include "fbxsdk/base/fbxrotationorder.h"

namespace fbxsdk {

class FbxTransform : public FbxHeapObject {
public:
    // How the scaling of the nodes above reaches the node.
    enum EInheritType : int {
        eInheritParentSpace = 0,             // along the node's own axes
        eInheritRotatedSpace = 1,            // along the parent's axes: the plain product of matrices
        eInheritWithoutParentLocalScale = 2  // the same, without what the parent itself is scaled by
    };

    // Rotation order with pre- and post-rotation.
    class RotationSpace {
    public:
        // XYZ angles in degrees, whatever the rotation order.
        void SetPreRM(const FbxVector4& angles) { SetRM(mPreRM, kPre, angles); }
        void SetPostRM(const FbxVector4& angles) { SetRM(mPostRM, kPost, angles); }
        bool HasPreRM() const { return (mFlags & kPre) != 0; }
        bool HasPostRM() const { return (mFlags & kPost) != 0; }
        void GetPreRM(FbxAMatrix& matrix) const { matrix = mPreRM; }
        void GetPostRM(FbxAMatrix& matrix) const { matrix = mPostRM; }
        FbxRotationOrder& GetRotationOrder() { return mRotationOrder; }
        const FbxRotationOrder& GetRotationOrder() const { return mRotationOrder; }

        // From angles to the local rotation matrix and back.
        void DoF2LRM(FbxAMatrix& lrm, const FbxVector4& r) const;
        void LRM2DoF(FbxVector4& r, const FbxAMatrix& lrm) const;

    private:
        enum : int { kPre = 0x1, kPost = 0x2 };
        void SetRM(FbxAMatrix& matrix, int flag, const FbxVector4& angles);

        int mFlags = 0;
        FbxAMatrix mPreRM;
        FbxAMatrix mPostRM;
        FbxRotationOrder mRotationOrder;
    };

    EInheritType GetInheritType() const { return mInheritType; }
    void SetInheritType(EInheritType type) { mInheritType = type; }

    FbxLimits& GetTranslationLimits() { return mTranslationLimits; }
    const FbxLimits& GetTranslationLimits() const { return mTranslationLimits; }
    FbxLimits& GetRotationLimits() { return mRotationLimits; }
    const FbxLimits& GetRotationLimits() const { return mRotationLimits; }
    FbxLimits& GetScalingLimits() { return mScalingLimits; }
    const FbxLimits& GetScalingLimits() const { return mScalingLimits; }
    FbxRotationOrder& GetRotationOrder() { return mRotationSpace.GetRotationOrder(); }
    const FbxRotationOrder& GetRotationOrder() const { return mRotationSpace.GetRotationOrder(); }

    // A zero vector takes the offset or pivot out.
    void SetROffset(const FbxVector4& offset) { SetPivot(mROffset, kROffset, offset); }
    void SetRPivot(const FbxVector4& pivot) { SetPivot(mRPivot, kRPivot, pivot); }
    void SetSOffset(const FbxVector4& offset) { SetPivot(mSOffset, kSOffset, offset); }
    void SetSPivot(const FbxVector4& pivot) { SetPivot(mSPivot, kSPivot, pivot); }
    bool HasROffset() const { return (mPivotFlags & kROffset) != 0; }
    bool HasRPivot() const { return (mPivotFlags & kRPivot) != 0; }
    bool HasSOffset() const { return (mPivotFlags & kSOffset) != 0; }
    bool HasSPivot() const { return (mPivotFlags & kSPivot) != 0; }

    void SetPreRM(const FbxVector4& angles) { mRotationSpace.SetPreRM(angles); }
    void SetPostRM(const FbxVector4& angles) { mRotationSpace.SetPostRM(angles); }
    bool HasPreRM() const { return mRotationSpace.HasPreRM(); }
    bool HasPostRM() const { return mRotationSpace.HasPostRM(); }

    // When set, rotation order, pre- and post-rotation count only where the caller asks for the limits.
    bool GetRotationSpaceForLimitOnly() const { return mRotationSpaceForLimitOnly; }
    void SetRotationSpaceForLimitOnly(bool limitOnly) { mRotationSpaceForLimitOnly = limitOnly; }

    // Whether rotation order, pre- and post-rotation count. Otherwise the animated angles turn as XYZ alone.
    bool UsesRotationSpace(bool forLimits = false) const {
        return mRotationLimits.GetActive() && (!mRotationSpaceForLimitOnly || forLimits);
    }
    // The order in which the animated angles turn.
    int GetAppliedRotationOrder() const {
        return UsesRotationSpace() ? GetRotationOrder().GetOrder() : FbxEuler::eEulerXYZ;
    }

    // The translation that offsets and pivots add under a local rotation and a local scale matrix.
    void SumPivots(FbxVector4& sum, const FbxAMatrix& rm, const FbxAMatrix& sm) const;
    // Between the animated translation and the local translation with pivots.
    void DoF2LT(FbxVector4& lt, const FbxVector4& t, const FbxAMatrix& rm, const FbxAMatrix& sm) const;
    void LT2DoF(FbxVector4& t, const FbxVector4& lt, const FbxAMatrix& rm, const FbxAMatrix& sm) const;
    // Between the animated angles and the local rotation matrix. Order, pre- and post-rotation count only
    // while the rotation limits are active.
    void DoF2LRM(FbxAMatrix& lrm, const FbxVector4& r, bool forLimits = false) const;
    void LRM2DoF(FbxVector4& r, const FbxAMatrix& lrm, bool forLimits = false) const;

    // The global scale and shear, from the parent's and the local matrices and the parent's local scaling.
    void LSM2GSM(FbxAMatrix& gsm, const FbxAMatrix& parentGsm, const FbxAMatrix& lsm, const FbxAMatrix& lrm,
                 const FbxVector4& parentScaling) const;
    // The global matrix from global translation, rotation, and scale and shear.
    void GTRSM2GX(FbxAMatrix& gx, const FbxVector4& gt, const FbxAMatrix& grm, const FbxAMatrix& gsm) const;

private:
    enum : int { kROffset = 0x1, kRPivot = 0x2, kSOffset = 0x4, kSPivot = 0x8 };
    void SetPivot(FbxVector4& pivot, int flag, const FbxVector4& value);

    int mPivotFlags = 0;
    EInheritType mInheritType = eInheritParentSpace;
    FbxVector4 mROffset;
    FbxVector4 mRPivot;
    FbxVector4 mSOffset;
    FbxVector4 mSPivot;
    FbxLimits mTranslationLimits;
    FbxLimits mRotationLimits;
    FbxLimits mScalingLimits;
    bool mRotationSpaceForLimitOnly = false;
    RotationSpace mRotationSpace;
};

}  // namespace fbxsdk
