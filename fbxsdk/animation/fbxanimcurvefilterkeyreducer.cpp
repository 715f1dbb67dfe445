#include "fbxsdk/animation/fbxanimcurvefilterkeyreducer.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvefilterkeysync.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurveutils.h"

namespace fbxsdk {

using Def = FbxAnimCurveDef;

bool FbxAnimCurveFilterKeyReducer::Apply(FbxAnimCurve** curves, int count, FbxStatus* status) {
    if (count < 1) return false;
    const bool isDone = FbxAnimCurveFilter::Apply(curves, count, nullptr);
    if (count == 1 || !mKeySync) return isDone;
    FbxAnimCurveFilterKeySync sync;
    sync.SetStartTime(mStart);
    sync.SetStopTime(mStop);
    return sync.Apply(curves, count, status);
}

bool FbxAnimCurveFilterKeyReducer::Apply(FbxAnimCurve& curve, FbxStatus* status) {
    if (status) status->Clear();
    const int count = curve.KeyGetCount();
    if (count < 2) return Fail(status, "No key were changed by filter");
    const FbxTime start = std::max(mStart, curve.KeyGetTime(0));
    const FbxTime stop = std::min(mStop, curve.KeyGetTime(count - 1));
    if (stop <= start) return Fail(status, "Invalid Time Span. No key were changed by filter");
    const WorkingCurve reduced = CopyOf(curve, "temp", false);
    const WorkingCurve before = CopyOf(curve, "temp1");
    if (!reduced || !before) return false;
    KeyReducer(curve, *reduced, start, stop);
    KFCurveUtils::Merge(*before->GetKFCurve(), *reduced->GetKFCurve(), *curve.GetKFCurve());
    return true;
}

bool FbxAnimCurveFilterKeyReducer::KeyReducer(FbxAnimCurve& source, FbxAnimCurve& target, FbxTime start,
                                              FbxTime stop) {
    const int first = static_cast<int>(std::floor(source.KeyFind(start)));
    const int last = static_cast<int>(std::ceil(source.KeyFind(stop)));
    target.KeySet(0, source.KeyGetTime(first), source.KeyGetValue(first), Def::eInterpolationCubic,
                  Def::eTangentUser, source.KeyGetRightDerivative(first), source.KeyGetLeftDerivative(last));
    target.KeySet(1, source.KeyGetTime(last), source.KeyGetValue(last));
    Subdivise(source, target, first, last);
    return true;
}

// The target has a key for the first and one for the last index. Each range between two keys chosen next to
// each other is looked at on its own: its shape depends on these two alone.
bool FbxAnimCurveFilterKeyReducer::Subdivise(FbxAnimCurve& source, FbxAnimCurve& target, int first,
                                             int last) {
    struct Chosen {
        int mIndex;  // in the source
        KFCurveKey mKey;
        int mNext;  // the chosen key that follows in time
    };
    struct Range {
        int mChosen;  // where it begins
        int mDepth;
    };
    KFCurve& keys = *target.GetKFCurve();
    std::vector<Chosen> chosen{{first, keys.KeyGet(0), 1}, {last, keys.KeyGet(1), -1}};
    // A list, because the ranges may be nested as deep as there are keys.
    std::vector<Range> ranges{{0, 0}};
    while (!ranges.empty()) {
        const Range range = ranges.back();
        ranges.pop_back();
        const int before = range.mChosen;
        const int after = chosen[before].mNext;
        const int from = chosen[before].mIndex;
        const int to = chosen[after].mIndex;
        keys.KeyClear();
        keys.KeySet(0, chosen[before].mKey);
        keys.KeySet(1, chosen[after].mKey);
        int worst = from;
        if (!(FindMaxError(source, target, from, to, worst) > mPrecision * mPrecision)) continue;

        // The new key passes through the source with the source's slopes; its attribute also describes the
        // left side of the key after it.
        const float leftSlope = source.KeyGetLeftDerivative(worst);
        const float rightSlope = source.KeyGetRightDerivative(worst);
        KFCurveKey key{KFCurveKeyContent::Default(), source.KeyGetTime(worst), source.KeyGetValue(worst)};
        key.mFlags = kKeyCubic | kKeyUser | (leftSlope == rightSlope ? 0 : kKeyBreak);
        key.SetFloat(eKFCurveRightSlope, rightSlope);
        key.mData[eKFCurveNextLeftSlope] = chosen[before].mKey.mData[eKFCurveNextLeftSlope];
        chosen[before].mKey.SetFloat(eKFCurveNextLeftSlope, leftSlope);
        chosen[before].mNext = static_cast<int>(chosen.size());
        chosen.push_back({worst, key, after});
        if (to - worst >= 2) ranges.push_back({chosen[before].mNext, range.mDepth + 1});
        if (worst - from >= 2) ranges.push_back({before, range.mDepth + 1});
        if (range.mDepth < 10) UpdateProgressInformation(chosen[before].mKey.mTime, chosen[after].mKey.mTime);
    }
    keys.KeyClear();
    for (int i = 0; i >= 0; i = chosen[i].mNext) {
        keys.KeySet(keys.KeyGetCount(), chosen[i].mKey);
    }
    return chosen.size() > 2;
}

double FbxAnimCurveFilterKeyReducer::FindMaxError(FbxAnimCurve& source, FbxAnimCurve& target, int first,
                                                  int last, int& index) {
    float largest = 0.0f;
    int hint = 0;
    for (int i = first; i < last; ++i) {
        const float difference = target.Evaluate(source.KeyGetTime(i), &hint) - source.KeyGetValue(i);
        const float error = difference * difference;
        if (!(error > largest)) continue;
        largest = error;
        index = i;
    }
    return largest;
}

void FbxAnimCurveFilterKeyReducer::Reset() {
    *this = FbxAnimCurveFilterKeyReducer();
}

}  // namespace fbxsdk
