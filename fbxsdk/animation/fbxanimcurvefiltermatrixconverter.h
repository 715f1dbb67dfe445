// Rewrites the animated translation, rotation and scaling of a node for other pivots, offsets, pre- and
// post-rotations or another rotation order. Samples the nine curves, composes the transform of each sample
// with the matrices of the source cell, and takes it apart again under those of the destination cell. The
// cells and the options stay set between conversions.
#pragma once

#include "fbxsdk/animation/fbxanimcurvefilter.h"
#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxlimits.h"

namespace fbxsdk {

class FbxAnimCurveFilterMatrixConverter : public FbxAnimCurveFilter {
public:
    // In the order in which the matrices stand in the product; the last one acts first on a point.
    enum EMatrixIndex : int {
        eOutermost = 0,
        eBeforeTranslation = 1,
        eAfterTranslation = 2,
        ePreRotation = 3,
        ePostRotation = 4,
        eBeforeScaling = 5,
        eAfterScaling = 6,
        eInnermost = 7,
        // Only what it moves a point by counts, carried through pre-rotation, rotation and post-rotation.
        eOffset = 8,
        // For that offset, where the pre- or post-rotation itself is the identity.
        eOffsetPreRotation = 9,
        eOffsetPostRotation = 10,
        eRotationPivot = 11,
        eScalingPivot = 12,
        eMatrixCount = 13
    };

    // The matrices around the three animated parts. All are the identity at first.
    class Cell {
    public:
        const FbxAMatrix& Get(EMatrixIndex index) const { return mMatrices[index]; }
        void Set(EMatrixIndex index, const FbxAMatrix& matrix);
        bool IsIdentity(EMatrixIndex index) const { return !mIsUsed[index]; }
        bool IsIdentity() const;
        // Whether the translation depends on the rotation or the scaling.
        bool HasOffsetOrPivot() const;
        const FbxAMatrix* GetMatrices() const { return mMatrices; }

    private:
        FbxAMatrix mMatrices[eMatrixCount];
        bool mIsUsed[eMatrixCount] = {};
    };

    const char* GetName() const override { return "FCurve Matrix Converter"; }
    void Reset() override;

    // On the curve nodes of translation, rotation and scaling, in this order. Also converts the values of
    // their channels. Curves that had no keys repeat their new ones as the others do, if these agree. Those
    // without keys are destroyed in the end.
    virtual bool NeedApply(FbxAnimCurveNode** nodes, FbxStatus* status = nullptr);
    virtual bool Apply(FbxAnimCurveNode** nodes, FbxStatus* status = nullptr);
    // On nine curves: X, Y and Z of translation, rotation and scaling. `values` holds what the channels have
    // without keys, and takes the converted values.
    virtual bool Apply(FbxAnimCurve** curves, double* values, FbxStatus* status = nullptr);
    bool Apply(FbxAnimCurve** curves, int count, FbxStatus* status = nullptr) override;
    using FbxAnimCurveFilter::NeedApply;
    // The same on values that aren't animated.
    void ConvertValues(FbxVector4& translation, FbxVector4& rotation, FbxVector4& scaling);

    // These refuse: the filter needs nine curves.
    bool NeedApply(FbxAnimStack*, FbxStatus* = nullptr) override { return false; }
    bool NeedApply(FbxObject*, FbxAnimStack*, FbxStatus* = nullptr) override { return false; }
    bool NeedApply(FbxAnimCurve&, FbxStatus* = nullptr) override { return false; }
    bool Apply(FbxAnimStack*, FbxStatus* = nullptr) override { return false; }
    bool Apply(FbxObject*, FbxAnimStack*, FbxStatus* = nullptr) override { return false; }
    bool Apply(FbxAnimCurveNode& curveNode, FbxStatus* status = nullptr) override {
        return FbxAnimCurveFilter::Apply(curveNode, status);
    }
    bool Apply(FbxAnimCurve&, FbxStatus* = nullptr) override { return false; }

    void GetSourceMatrix(EMatrixIndex index, FbxAMatrix& matrix) const { matrix = mSource.Get(index); }
    void SetSourceMatrix(EMatrixIndex index, const FbxAMatrix& matrix) { mSource.Set(index, matrix); }
    void GetDestMatrix(EMatrixIndex index, FbxAMatrix& matrix) const { matrix = mDestination.Get(index); }
    void SetDestMatrix(EMatrixIndex index, const FbxAMatrix& matrix) { mDestination.Set(index, matrix); }
    void SetSrcRotateOrder(FbxEuler::EOrder order) { mSourceOrder.SetOrder(order); }
    void SetDestRotateOrder(FbxEuler::EOrder order) { mDestinationOrder.SetOrder(order); }

    // The sampling step. Must be set: there is none at first, and Reset keeps it.
    const FbxTime& GetResamplingPeriod() const { return mPeriod; }
    void SetResamplingPeriod(const FbxTime& period) { mPeriod = period; }
    // Put the last sample at the stop time, not at a whole number of periods.
    bool GetGenerateLastKeyExactlyAtEndTime() const { return mOptions.mLastKeyAtEndTime; }
    void SetGenerateLastKeyExactlyAtEndTime(bool exactly) { mOptions.mLastKeyAtEndTime = exactly; }
    // Start the sampling on a multiple of the period.
    bool GetResamplingOnFrameRateMultiple() const { return mOptions.mOnFrameRateMultiple; }
    void SetResamplingOnFrameRateMultiple(bool onMultiple) { mOptions.mOnFrameRateMultiple = onMultiple; }
    // Unroll and resample the rotation afterwards.
    bool GetApplyUnroll() const { return mOptions.mUnroll; }
    void SetApplyUnroll(bool unroll) { mOptions.mUnroll = unroll; }
    bool GetApplyConstantKeyReducer() const { return mOptions.mReduceConstantKeys; }
    void SetApplyConstantKeyReducer(bool reduce) { mOptions.mReduceConstantKeys = reduce; }
    // Rewrite the translation curves. A conversion with an offset or a pivot turns it on.
    bool GetResampleTranslation() const { return mOptions.mResampleTranslation; }
    void SetResampleTranslation(bool resample) { mOptions.mResampleTranslation = resample; }
    // Convert also when both cells and both orders are the same.
    bool GetForceApply() const { return mOptions.mForceApply; }
    void SetForceApply(bool force) { mOptions.mForceApply = force; }

    // Enforced on what the source curves say, while they are active.
    void SetTranslationLimits(const FbxLimits& limits) { mTranslationLimits = limits; }
    void SetRotationLimits(const FbxLimits& limits) { mRotationLimits = limits; }
    void SetScalingLimits(const FbxLimits& limits) { mScalingLimits = limits; }

    // Whether the matrices of two cells are equal, each to its counterpart.
    static bool MatricesEquivalence(const FbxAMatrix* a, const FbxAMatrix* b);

private:
    static constexpr int kChannels = 9;

    struct Options {
        bool mLastKeyAtEndTime = true;
        bool mOnFrameRateMultiple = true;
        bool mUnroll = true;
        bool mReduceConstantKeys = true;
        bool mResampleTranslation = true;
        bool mForceApply = false;
    };
    // Translation, rotation in degrees, and scaling: the values of the nine channels.
    struct Transform {
        FbxVector4 mParts[3];
        double& operator[](int channel) { return mParts[channel / 3][channel % 3]; }
        double operator[](int channel) const { return mParts[channel / 3][channel % 3]; }
    };
    struct Source;
    // Where the samples lie: `mCount` of them from the start on, one period apart, the last one at the stop
    // if asked for.
    struct Sampling {
        FbxTime mStart, mStop;
        double mCount = 0.0;
    };

    static void ComputeTotalMatrix(FbxAMatrix& total, const Cell& cell, const FbxAMatrix& translation,
                                   const FbxAMatrix& rotation, const FbxAMatrix& scaling);
    // Rotation and scaling, with what the cell has between them.
    static FbxAMatrix TakeOutEnds(const FbxAMatrix& total, const Cell& cell);
    // Finds the parts, the rotation in XYZ order, that give the total when put through the cell. `visible` is
    // the same total without scalings to nothing, `signs` are those of the scaling.
    static void ExtractTransforms(Transform& parts, const FbxAMatrix& total, const FbxAMatrix& visible,
                                  const FbxVector4& signs, const Cell& cell);
    void ResampleTranslationIfMoved();
    Transform Convert(const Transform& source) const;
    Sampling FindTimeInterval(const Source& source) const;
    // Converts curves and values. The rotation comes from `quaternions` when that isn't null.
    bool DoConvert(FbxAnimCurve* const* curves, Transform& values, KFCurveNode* quaternions,
                   FbxStatus* status);
    // Fills the copies with converted samples, and returns the first of them.
    Transform Resample(Source& source, const Sampling& sampling, const WorkingCurve* copies) const;
    bool ConvertNodes(FbxAnimCurveNode** nodes, FbxStatus* status);

    Cell mSource;
    Cell mDestination;
    FbxTime mPeriod;
    Options mOptions;
    FbxRotationOrder mSourceOrder;
    FbxRotationOrder mDestinationOrder;
    FbxLimits mTranslationLimits;
    FbxLimits mRotationLimits;
    FbxLimits mScalingLimits;
};

}  // namespace fbxsdk
