#include "fbxsdk/animation/fbxanimcurvefilterkeysync.h"

#include <algorithm>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/curves/kfcurve.h"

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

// Gives the curve a key at each of the times, which rise, with its value there.
static void AddKeys(KFCurve& curve, const std::vector<FbxTime>& times) {
    // The old keys go back into the curve along with the new ones, just far enough ahead for an insertion to
    // see what is around it: each new key would otherwise move all keys after it.
    constexpr int kAhead = 4;
    KFCurve before;
    before.CopyFrom(curve);
    const int count = before.KeyGetCount();
    const KFCurveModify modify(curve);
    curve.KeyClear();
    int taken = 0;
    int lastTaken = 0;
    const auto takeUntil = [&](int end) {
        for (; taken < std::min(end, count); ++taken) {
            curve.KeyAdd(before.KeyGetTime(taken), &before, taken, &lastTaken);
        }
    };
    int next = 0;  // the first old key after the present time
    int last = 0;
    int lastBefore = 0;
    for (const FbxTime time : times) {
        while (next < count && before.KeyGetTime(next) <= time) {
            ++next;
        }
        takeUntil(next + kAhead);
        // The new key goes on in the way of the one before it, and is refused where there is one already.
        KFCurveKeyContent kind = KFCurveKeyContent::Default();
        if (count > 0) kind = *before.KeyGetAttr(std::max(next - 1, 0));
        curve.CandidateSet(time, before.Evaluate(time, &lastBefore));
        curve.CandidateKey(&last, static_cast<int>(kind.Interpolation()), static_cast<int>(kind.Tangent()),
                           KFCurve::eContinuityInsert);
    }
    takeUntil(count);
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
        if (KFCurve* keys = curves[i]->GetKFCurve()) AddKeys(*keys, times);
    }
    return true;
}

}  // namespace fbxsdk
