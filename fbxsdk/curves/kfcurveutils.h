// Static operations on whole keyed curves: comparing, converting, resampling, merging. They keep no state but
// the last error id, which is process-wide.
#pragma once

#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class KFCurveUtils {
public:
    // The counters of GetInterpolationAndTangeantCount.
    enum ECount {
        eCountConstant,
        eCountLinear,
        eCountCubicAuto,
        eCountCubicAutoBreak,
        eCountCubicUser,
        eCountCubicUserBreak,
        eCountCubicTCB,
        eCountCount
    };

    static bool CompareCurve(KFCurve* a, KFCurve* b);
    // The interpolation (or tangent mode) bits of all keys, ORed. False only without keys.
    static bool GetGlobalInterpolation(unsigned int& interpolation, KFCurve& curve,
                                       FbxStatus* status = nullptr);
    static bool GetGlobalTangeant(unsigned int& tangent, KFCurve& curve, FbxStatus* status = nullptr);
    static bool GetInterpolationAndTangeantCount(KFCurve& curve, int* counters);
    static void ConvertCurveInterpolationRecursive(unsigned int interpolation, unsigned int tangentMode,
                                                   KFCurveNode& node);
    // The target becomes the source with one interpolation; other segments are sampled every `step`.
    static void ConvertCurve(KFCurve& source, KFCurve& target, unsigned int interpolation,
                             unsigned int tangentMode, FbxTime step);

    // The first multiple of the period that isn't before the start.
    static FbxTime FirstFrame(FbxTime start, FbxTime period);
    // The target gets the source's value every `period`, keeping each key's kind...
    static void Resample(KFCurve& source, KFCurve& target, FbxTime& start, FbxTime& stop, FbxTime& period,
                         bool keyAtStop);
    // ... or with one interpolation for all.
    static void Resample(KFCurve& source, KFCurve& target, FbxTime& start, FbxTime& stop, FbxTime& period,
                         unsigned int interpolation, unsigned int tangentMode, bool keyAtStop);
    static void Resample(KFCurve& curve, FbxTime period, FbxTime start, FbxTime stop, bool snapToPeriod);

    // The result is the base with the keys of the inserted curve's span replaced.
    static void Merge(KFCurve& base, KFCurve& insert, KFCurve& result);

    // How far the curve's first key lies after the time, or its last key before it; else 0.
    static FbxTime FindTimeOffsetBefore(KFCurve& curve, FbxTime& time);
    static FbxTime FindTimeOffsetAfter(KFCurve& curve, FbxTime& time);

    static int GetLastErrorID() { return smLastErrorId; }

private:
    FBX_SHARED static inline int smLastErrorId = 5;
};

}  // namespace fbxsdk
