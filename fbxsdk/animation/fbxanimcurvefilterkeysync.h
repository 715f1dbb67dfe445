// Gives two or more curves the same key times within the filter's range, without changing their values there.
// Of two keys at one time the last one stays.
#pragma once

#include "fbxsdk/animation/fbxanimcurvefilter.h"

namespace fbxsdk {

class FbxAnimCurveFilterKeySync : public FbxAnimCurveFilter {
public:
    const char* GetName() const override { return "FCurve Key Synchronizer"; }
    using FbxAnimCurveFilter::Apply;
    using FbxAnimCurveFilter::NeedApply;
    bool NeedApply(FbxAnimCurve** curves, int count, FbxStatus* status = nullptr) override;
    bool Apply(FbxAnimCurve** curves, int count, FbxStatus* status = nullptr) override;
    // One curve alone is always in step.
    bool NeedApply(FbxAnimCurve& /*curve*/, FbxStatus* /*status*/ = nullptr) override { return false; }
    bool Apply(FbxAnimCurve& /*curve*/, FbxStatus* /*status*/ = nullptr) override { return true; }
};

}  // namespace fbxsdk
