/*
 * Scales a curve in place: key values and slopes in one pass, overshoots around it. The node
 * overload multiplies the static value of each channel, then hands every distinct curve to the
 * curve overload. Both refuse a factor of 0, but only the curve overload refuses 1, so at 1 a node
 * with curves returns false and one without returns true.
 */
#include "fbxsdk/animation/fbxanimcurvefilterscale.h"

#include <unordered_set>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/curves/kfcurve.h"

namespace fbxsdk {

namespace {

constexpr const char* kNoKeyChanged = "FilterScale, No key were changed by filter";

}  // namespace

void FbxAnimCurveFilterScale::Reset() {
    *this = FbxAnimCurveFilterScale();
}

bool FbxAnimCurveFilterScale::Apply(FbxAnimCurveNode& curveNode, FbxStatus* status) {
    // What no curve takes leaves the static values alone, too.
    if (mScale == 0.0) return Fail(status, kNoKeyChanged);
    bool isDone = true;
    std::unordered_set<FbxAnimCurve*> curves;
    for (int i = 0, channels = curveNode.GetChannelsCount(); i < channels; ++i) {
        FbxProperty channel = curveNode.GetChannel(i);
        channel.Set(channel.Get<float>() * static_cast<float>(mScale));
        FbxAnimCurve* curve = curveNode.GetCurve(i);
        // Channels may share one.
        if (curve && curves.insert(curve).second && !Apply(*curve, status)) isDone = false;
    }
    return isDone;
}

bool FbxAnimCurveFilterScale::Apply(FbxAnimCurve& curve, FbxStatus* status) {
    if (status) status->Clear();
    if (mScale == 0.0 || mScale == 1.0) return Fail(status, kNoKeyChanged);
    // Nothing to scale counts as success, so an empty curve doesn't make its whole node fail.
    if (curve.KeyGetCount() == 0) return true;
    curve.KeyModifyBegin();
    const auto factor = static_cast<float>(mScale);
    const int last = GetStopKey(curve);
    const int first = GetStartKey(curve);
    KFCurve& keyed = *curve.GetKFCurve();
    // Must be read before the loop alters values and slopes; they go back multiplied by the same
    // factor.
    const auto overshoots = keyed.KeyGetOvershoots(first, last);
    // With a factor of 2 and a range of keys 1 to 3 out of 0 to 4, the values of 1, 2 and 3
    // double, but only the tangents of 1 and 2 do. If key 3 were the curve's last, its tangent
    // would double too.
    for (int i = first; i <= last; ++i) {
        curve.KeyMultValue(i, factor);
        // The last key of a range also describes the left side of the key behind it.
        if (i < last || last == curve.KeyGetCount() - 1) curve.KeyMultTangent(i, factor);
    }
    keyed.KeySetOvershoots(overshoots, factor);
    curve.KeyModifyEnd();
    return true;
}

}  // namespace fbxsdk
