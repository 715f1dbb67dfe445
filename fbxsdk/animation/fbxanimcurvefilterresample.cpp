/*
 * Samples a copy of the curve into a second one and merges both back over the original keys.
 * Bounds, period and sample count are checked before that merge, the only step that writes to the
 * curve, so a refusal leaves its keys as they were.
 */
#include "fbxsdk/animation/fbxanimcurvefilterresample.h"

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurveutils.h"

namespace fbxsdk {

FbxAnimCurveFilterResample::FbxAnimCurveFilterResample() {
    mPeriod.SetTime(0, 0, 0, 1);
}

void FbxAnimCurveFilterResample::Reset() {
    *this = FbxAnimCurveFilterResample();
}

bool FbxAnimCurveFilterResample::Apply(FbxAnimCurve& curve, FbxStatus* status) {
    if (status) status->Clear();
    if (mPeriod < FbxTime(1)) return Fail(status, "Bad period");
    const int count = curve.KeyGetCount();
    FbxTime start = mStart;
    FbxTime stop = mStop;
    // An open bound takes the time of the first or last key. An empty curve has none to offer, so
    // its open bound stays infinite and is refused below.
    if (count > 0 && start == kFbxTimeMinusInfinite) start = curve.KeyGetTime(0);
    if (count > 0 && stop == kFbxTimeInfinite) stop = curve.KeyGetTime(count - 1);
    if (start == kFbxTimeMinusInfinite || stop == kFbxTimeInfinite) return Fail(status, "Bad interval");
    if (mKeysOnFrame) start = KFCurveUtils::FirstFrame(start, mPeriod);
    // Tested after the alignment, which can move the start. An interval of zero length is refused
    // as well.
    if (stop <= start) return Fail(status, "Bad interval");

    KFCurve& keys = *curve.GetKFCurve();
    KFCurve before, samples;
    before.CopyFrom(keys);
    samples.CopyFrom(keys, false);
    if (mIntelligent) {
        KFCurveUtils::Resample(before, samples, start, stop, mPeriod, true);
    } else {
        KFCurveUtils::Resample(before, samples, start, stop, mPeriod, kKeyCubic, kKeyAuto, true);
    }
    // More samples than a curve can hold.
    if (samples.KeyGetCount() == 0) return Fail(status, "Bad period");
    KFCurveUtils::Merge(before, samples, keys);
    return true;
}

}  // namespace fbxsdk
