// Divides one curve by another, sampled at the import options' rate, to cancel a parent's scaling.
#pragma once

#include "fbxsdk/animation/fbxanimcurvefilter.h"

namespace fbxsdk {

class FbxAnimCurveFilterScaleCompensate : public FbxAnimCurveFilter {
public:
    const char* GetName() const override { return "ScaleCompensate"; }
    using FbxAnimCurveFilter::Apply;
    // Always refuses: this filter takes two curves.
    bool Apply(FbxAnimCurve& curve, FbxStatus* status = nullptr) override;
    // The curve to change, then the scale curve.
    virtual bool Apply(FbxAnimCurve** curves, int count, FbxIOSettings& settings,
                       FbxStatus* status = nullptr);
};

}  // namespace fbxsdk
