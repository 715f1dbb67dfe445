// Removes the keys of flat stretches: those that, with two neighbours on each side, stay within a tolerance
// of one value and have flat tangents. Rotations that are interpolated by quaternions keep theirs.
#pragma once

#include "fbxsdk/animation/fbxanimcurvefilter.h"

namespace fbxsdk {

class FbxAnimCurveFilterConstantKeyReducer : public FbxAnimCurveFilter {
public:
    const char* GetName() const override { return "Constant Key Reducer"; }
    using FbxAnimCurveFilter::Apply;
    // Takes the tolerance from what the node animates.
    bool Apply(FbxAnimCurveNode& curveNode, FbxStatus* status = nullptr) override;
    bool Apply(FbxAnimCurve& curve, FbxStatus* status = nullptr) override;
    void Reset() override;

    double GetDerivativeTolerance() const { return mDerivativeTolerance; }
    void SetDerivativeTolerance(double tolerance) { mDerivativeTolerance = tolerance; }
    double GetValueTolerance() const { return mValueTolerance; }
    void SetValueTolerance(double tolerance) { mValueTolerance = tolerance; }
    bool GetKeepFirstAndLastKeys() const { return mKeepFirstAndLastKeys; }
    void SetKeepFirstAndLastKeys(bool keep) { mKeepFirstAndLastKeys = keep; }
    // Keep one key of a curve that is constant from end to end.
    bool GetKeepOneKey() const { return mKeepOneKey; }
    void SetKeepOneKey(bool keep) { mKeepOneKey = keep; }
    // Keep cubic keys without an auto tangent.
    void SetKeepNotPureAutoKeys(bool keep) { mKeepNotPureAutoKeys = keep; }

    void SetTranslationThreshold(double threshold) { mTranslationThreshold = threshold; }
    void SetRotationThreshold(double threshold) { mRotationThreshold = threshold; }
    void SetScalingThreshold(double threshold) { mScalingThreshold = threshold; }
    void SetDefaultThreshold(double threshold) { mDefaultThreshold = threshold; }
    // Takes the thresholds from the export or import options.
    void SetModes(bool exporting, FbxIOSettings& settings);

    static bool IsKeyConstant(FbxAnimCurve& curve, int index, int firstIndex, int lastIndex, double minValue,
                              double maxValue, bool keepNotPureAutoKeys);

private:
    void RemoveConstantKeys(FbxAnimCurve& curve, int first, int last, bool keepEnds);
    double ThresholdFor(const KFCurveNode& node) const;

    double mDerivativeTolerance = 0.009f;
    double mValueTolerance = 0.009f;
    double mTranslationThreshold = 0.00009f;
    double mRotationThreshold = 0.009f;
    double mScalingThreshold = 0.004f;
    double mDefaultThreshold = 0.009f;
    bool mKeepFirstAndLastKeys = false;
    bool mKeepOneKey = false;
    bool mKeepNotPureAutoKeys = true;
};

}  // namespace fbxsdk
