/*
 * Tells whether curves have their keys at the same times, and puts them in step within the
 * filter's start and stop. Both entry points first gather the KFCurve behind each curve; the
 * KFCURVE functions then do the comparing and the writing.
 */
#include "fbxsdk/animation/fbxanimcurvefilterkeysync.h"

#include <algorithm>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/curves/kfcurverotation.h"

namespace fbxsdk {

// Curves without a KFCurve are left out, so the result can be shorter than `count`.
static std::vector<KFCurve*> KeyedCurvesOf(FbxAnimCurve** curves, int count) {
    std::vector<KFCurve*> keyed;
    for (int i = 0; i < count; ++i) {
        if (KFCurve* curve = curves[i]->GetKFCurve()) keyed.push_back(curve);
    }
    return keyed;
}

bool FbxAnimCurveFilterKeySync::NeedApply(FbxAnimCurve** curves, int count, FbxStatus* status) {
    if (count < 2) return false;
    if (status) status->Clear();
    const int keyCount = curves[0]->KeyGetCount();
    const auto hasOtherCount = [=](FbxAnimCurve* curve) { return curve->KeyGetCount() != keyCount; };
    // Here the status only says why the answer is yes.
    if (std::any_of(curves, curves + count, hasOtherCount)) {
        return !Fail(status, "Key count is different in the Curves to be filtered");
    }
    // The counts are equal here, so a first curve without keys means that none has any.
    if (keyCount == 0 || KFCURVE_AreInStep(KeyedCurvesOf(curves, count))) return false;
    return !Fail(status, "Keys are not synchronized");
}

bool FbxAnimCurveFilterKeySync::Apply(FbxAnimCurve** curves, int count, FbxStatus* status) {
    if (status) status->Clear();
    if (count < 2) return Fail(status, "No key were changed by filter");
    KFCURVE_SyncKeys(KeyedCurvesOf(curves, count), mStart, mStop);
    return true;
}

}  // namespace fbxsdk
