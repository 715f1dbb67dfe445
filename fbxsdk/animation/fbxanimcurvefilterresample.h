// Replaces the keys of the filter's range by samples at a fixed period. Each curve is sampled by itself, also
// those of a rotation that is interpolated by quaternions.
#pragma once

#include "fbxsdk/animation/fbxanimcurvefilter.h"

namespace fbxsdk {

class FbxAnimCurveFilterResample : public FbxAnimCurveFilter {
public:
    FbxAnimCurveFilterResample();

    const char* GetName() const override { return "FCurve Resample"; }
    using FbxAnimCurveFilter::Apply;
    bool Apply(FbxAnimCurve& curve, FbxStatus* status = nullptr) override;
    void Reset() override;

    // Start on a whole multiple of the period.
    bool GetKeysOnFrame() const { return mKeysOnFrame; }
    void SetKeysOnFrame(bool onFrame) { mKeysOnFrame = onFrame; }
    // One frame at first.
    const FbxTime& GetPeriodTime() const { return mPeriod; }
    void SetPeriodTime(const FbxTime& period) { mPeriod = period; }
    // Keep the kind of each key instead of making all of them cubic.
    bool GetIntelligentMode() const { return mIntelligent; }
    void SetIntelligentMode(bool intelligent) { mIntelligent = intelligent; }

private:
    bool mKeysOnFrame = false;
    FbxTime mPeriod;
    bool mIntelligent = false;
};

}  // namespace fbxsdk
