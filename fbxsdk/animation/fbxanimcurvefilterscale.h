// Multiplies the key values and user slopes of the filter's range by a factor.
#pragma once

#include "fbxsdk/animation/fbxanimcurvefilter.h"

namespace fbxsdk {

class FbxAnimCurveFilterScale : public FbxAnimCurveFilter {
public:
    const char* GetName() const override { return "Filter Scale"; }
    using FbxAnimCurveFilter::Apply;
    // Multiplies the channels' static values as well.
    bool Apply(FbxAnimCurveNode& curveNode, FbxStatus* status = nullptr) override;
    bool Apply(FbxAnimCurve& curve, FbxStatus* status = nullptr) override;
    void Reset() override;

    double GetScale() const { return mScale; }
    void SetScale(double scale) { mScale = scale; }

private:
    double mScale = 1.0;
};

}  // namespace fbxsdk
