#include "fbxsdk/animation/fbxanimcurvefilterscale.h"

#include <unordered_set>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"

namespace fbxsdk {

using Def = FbxAnimCurveDef;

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
    if (curve.KeyGetCount() == 0) return true;
    curve.KeyModifyBegin();
    for (int i = GetStartKey(curve), last = GetStopKey(curve); i <= last; ++i) {
        curve.KeyMultValue(i, static_cast<float>(mScale));
        if (mScale < 0.0) MirrorTangent(curve, i);
    }
    curve.KeyModifyEnd();
    return true;
}

void FbxAnimCurveFilterScale::MirrorTangent(FbxAnimCurve& curve, int key) {
    const auto isCubic = [&](int i) { return curve.KeyGetInterpolation(i) == Def::eInterpolationCubic; };
    // A key that isn't cubic may still end a cubic segment, with the kind of tangent that the key before has.
    const int owner = isCubic(key) ? key : key - 1;
    if (owner < 0 || !isCubic(owner)) return;
    // An auto tangent turns with the values.
    if (!(curve.KeyGetTangentMode(owner) & Def::eTangentUser)) return;
    const float left = curve.KeyGetLeftDerivative(key);
    const float right = curve.KeyGetRightDerivative(key);
    // The left side of an unbroken tangent sets both, so it goes first.
    curve.KeySetLeftDerivative(key, -left);
    curve.KeySetRightDerivative(key, -right);
}

}  // namespace fbxsdk
