// Moves key times by a shift and then stretches them by a factor, over whole curves.
#pragma once

#include "fbxsdk/animation/fbxanimcurvefilter.h"

namespace fbxsdk {

class FbxAnimCurveFilterTSS : public FbxAnimCurveFilter {
public:
    const char* GetName() const override { return "TimeShiftAndScaleFilter"; }
    // These pass no status on.
    bool Apply(FbxAnimStack* stack, FbxStatus* status = nullptr) override;
    bool Apply(FbxObject* object, FbxAnimStack* stack, FbxStatus* status = nullptr) override;
    bool Apply(FbxAnimCurveNode& curveNode, FbxStatus* status = nullptr) override;
    bool Apply(FbxAnimCurve** curves, int count, FbxStatus* status = nullptr) override;
    bool Apply(FbxAnimCurve& curve, FbxStatus* status = nullptr) override;
    // Leaves the start and stop times, which play no part here.
    void Reset() override;

    const FbxTime& GetShift() const { return mShift; }
    void SetShift(const FbxTime& shift) { mShift = shift; }
    double GetScale() const { return mScale; }
    // A factor of 0 or below has no effect.
    void SetScale(double scale) { mScale = scale; }

private:
    FbxTime mShift;
    double mScale = 1.0;
};

}  // namespace fbxsdk
