#include "fbxsdk/animation/fbxanimcurvefilterkeysync.h"

#include <algorithm>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/curves/kfcurverotation.h"

namespace fbxsdk {

// Whether all curves have the same key times.
static bool AreInStep(FbxAnimCurve** curves, int count, int keyCount) {
    for (int key = 0; key < keyCount; ++key) {
        for (int i = 1; i < count; ++i) {
            if (curves[i]->KeyGetTime(key) != curves[0]->KeyGetTime(key)) return false;
        }
    }
    return true;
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
    return !AreInStep(curves, count, keyCount) && !Fail(status, "Keys are not synchronized");
}

bool FbxAnimCurveFilterKeySync::Apply(FbxAnimCurve** curves, int count, FbxStatus* status) {
    if (status) status->Clear();
    if (count < 2) return Fail(status, "No key were changed by filter");
    std::vector<KFCurve*> keyed;
    for (int i = 0; i < count; ++i) {
        if (KFCurve* curve = curves[i]->GetKFCurve()) keyed.push_back(curve);
    }
    KFCURVE_SyncKeys(keyed, mStart, mStop);
    return true;
}

}  // namespace fbxsdk
