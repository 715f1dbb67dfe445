/*
 * Resamples the first curve at a fixed rate over the joint time span of both curves, then divides
 * each new key by the second curve's value at that time. The second curve is only read. Results
 * are computed from a copy taken before the resampling, not from the new keys.
 */
#include "fbxsdk/animation/fbxanimcurvefilterscalecompensate.h"

#include <algorithm>
#include <cmath>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/curves/kfcurveutils.h"
#include "fbxsdk/fileio/fbxiosettings.h"

namespace fbxsdk {

bool FbxAnimCurveFilterScaleCompensate::Apply(FbxAnimCurve& /*curve*/, FbxStatus* status) {
    return Fail(status, "This filter only works on 2 curves");
}

bool FbxAnimCurveFilterScaleCompensate::Apply(FbxAnimCurve** curves, int count, FbxIOSettings& settings,
                                              FbxStatus* status) {
    if (status) status->Clear();
    if (count != 2 || !curves[0] || !curves[1]) return Fail(status, "This filter only works on 2 curves");
    FbxAnimCurve& values = *curves[0];
    FbxAnimCurve& scales = *curves[1];
    // Starts out inverted, so that two curves without keys leave the start after the stop and are
    // refused.
    FbxTime start = kFbxTimeInfinite;
    FbxTime stop = kFbxTimeMinusInfinite;
    for (const FbxAnimCurve* curve : {&values, &scales}) {
        const int keys = curve->KeyGetCount();
        if (keys == 0) continue;
        start = std::min(start, curve->KeyGetTime(0));
        stop = std::max(stop, curve->KeyGetTime(keys - 1));
    }
    if (start > stop) return Fail(status, "No key to be filtered");
    const double rate =
        settings.GetDoubleProp("Import|IncludeGrp|Animation|SamplingPanel|CurveFilterSamplingRate", 30.0);
    FbxTime period;
    // A rate of 0 or below leaves the period at zero, and a very high one can round down to it;
    // the next check refuses both.
    if (rate > 0.0) period.SetSecondDouble(1.0 / rate);
    if (period < FbxTime(1)) return Fail(status, "Bad period");
    // The division drops the fraction, which puts both ends on whole periods: a start at 1.5
    // periods becomes 1, a stop at 4.7 becomes 4.
    start = period * (start / period);
    stop = period * (stop / period);
    // The other curve may have a single key. Without any, this one would stay as it is.
    if (values.KeyGetCount() == 0) stop = std::max(stop, start + period);

    // The resampling overwrites the keys of this curve, while the loop below still needs its
    // former course.
    const WorkingCurve before = CopyOf(values, "");
    if (!before) return false;
    KFCurveUtils::Resample(*before->GetKFCurve(), *values.GetKFCurve(), start, stop, period, false);
    constexpr float kSmallest = 1e-6f;
    int lastValue = 0;
    int lastScale = 0;
    values.KeyModifyBegin();
    for (int i = 0, keys = values.KeyGetCount(); i < keys; ++i) {
        const FbxTime time = values.KeyGetTime(i);
        const float value = before->Evaluate(time, &lastValue);
        float scale = scales.Evaluate(time, &lastScale);
        // Keeps the divisor away from zero without losing its sign: a value of 2 over a scale of 0
        // gives 2,000,000. A scale of 1, within the same tolerance, leaves the sample as it is.
        if (std::abs(scale) <= kSmallest) scale = scale < 0.0f ? -kSmallest : kSmallest;
        if (std::abs(scale - 1.0f) > kSmallest) values.KeySetValue(i, value * (1.0f / scale));
    }
    values.KeyModifyEnd();
    return true;
}

}  // namespace fbxsdk
