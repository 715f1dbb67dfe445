/*
 * Retimes the keys of a single curve in place; the overloads for wider targets just forward to the
 * base class. Each time is shifted first and then multiplied, so the stretching is centred on time
 * zero and also enlarges the shift. Key values stay, which is why slopes and overshoots are
 * divided by the factor.
 */
#include "fbxsdk/animation/fbxanimcurvefiltertss.h"

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/curves/kfcurve.h"

namespace fbxsdk {

bool FbxAnimCurveFilterTSS::Apply(FbxAnimStack* stack, FbxStatus* /*status*/) {
    return FbxAnimCurveFilter::Apply(stack);
}

bool FbxAnimCurveFilterTSS::Apply(FbxObject* object, FbxAnimStack* stack, FbxStatus* /*status*/) {
    return FbxAnimCurveFilter::Apply(object, stack);
}

bool FbxAnimCurveFilterTSS::Apply(FbxAnimCurveNode& curveNode, FbxStatus* /*status*/) {
    return FbxAnimCurveFilter::Apply(curveNode);
}

bool FbxAnimCurveFilterTSS::Apply(FbxAnimCurve** curves, int count, FbxStatus* /*status*/) {
    return FbxAnimCurveFilter::Apply(curves, count);
}

bool FbxAnimCurveFilterTSS::Apply(FbxAnimCurve& curve, FbxStatus* status) {
    if (status) status->Clear();
    // A factor of 0 would put all keys at one time and a negative one would reverse their order,
    // so neither counts as scaling. The shift still applies then.
    const bool isScaled = mScale > 0.0 && mScale != 1.0;
    const int count = curve.KeyGetCount();
    if (!isScaled && mShift == FbxTime(0)) return Fail(status, "No key were changed by filter");
    if (count == 0) return Fail(status, "No key to be filtered");
    curve.KeyModifyBegin();
    KFCurve& keyed = *curve.GetKFCurve();
    // A mere shift leaves slopes alone, so it asks for the empty range from 0 to -1.
    const auto overshoots = keyed.KeyGetOvershoots(0, isScaled ? count - 1 : -1);
    for (int i = 0; i < count; ++i) {
        // With a shift of 1 second and a factor of 2, a key at 3 seconds moves to 8, and a slope
        // of 4 becomes 2.
        FbxTime time = curve.KeyGetTime(i) + mShift;
        if (isScaled) time.SetSecondDouble(time.GetSecondDouble() * mScale);
        curve.KeySetTime(i, time);
        // Slopes are in value units per second.
        if (isScaled) curve.KeyMultTangent(i, static_cast<float>(1.0 / mScale));
    }
    if (isScaled) keyed.KeySetOvershoots(overshoots, 1.0 / mScale);
    curve.KeyModifyEnd();
    return true;
}

void FbxAnimCurveFilterTSS::Reset() {
    mShift = FbxTime(0);
    mScale = 1.0;
}

}  // namespace fbxsdk
