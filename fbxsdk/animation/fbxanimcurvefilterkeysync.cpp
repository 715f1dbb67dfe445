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
    std::vector<FbxTime> times;
    for (int i = 0; i < count; ++i) {
        for (int key = 0, keys = curves[i]->KeyGetCount(); key < keys; ++key) {
            const FbxTime time = curves[i]->KeyGetTime(key);
            if (time >= mStart && time <= mStop) times.push_back(time);
        }
    }
    std::sort(times.begin(), times.end());
    times.erase(std::unique(times.begin(), times.end()), times.end());
    for (int i = 0; i < count; ++i) {
        if (KFCurve* keys = curves[i]->GetKFCurve()) KFCURVE_AddKeys(*keys, times);
    }
    return true;
}

}  // namespace fbxsdk
