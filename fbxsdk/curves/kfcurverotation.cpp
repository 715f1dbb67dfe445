#include "fbxsdk/curves/kfcurverotation.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxeuler.h"
#include "fbxsdk/base/fbxquaternion.h"
#include "fbxsdk/curves/kfcurve.h"

namespace fbxsdk {

int KFCURVE_GetMiddleAxis(const FbxRotationOrder& order) {
    const int index = order.GetOrder();
    const bool isKnown = index >= 0 && index < FbxEuler::AxisTableSize;
    return FbxEuler::AxisTable[isKnown ? index : FbxEuler::eEulerXYZ][1];
}

bool KFCURVE_GetContinuousOffset(const FbxRotationOrder& order, FbxVector4& offset, const FbxVector4& value,
                                 const FbxVector4& reference) {
    // Just above a half, so that an angle exactly opposite the reference stays.
    constexpr double kHalf = 0.5 + std::numeric_limits<double>::epsilon();
    FbxVector4 nearest;
    const bool isFlipped = order.V2VRef(nearest, value, reference);
    const int middle = KFCURVE_GetMiddleAxis(order);
    for (int axis = 0; axis < 3; ++axis) {
        double candidate = value[axis];
        if (isFlipped) candidate = axis == middle ? 180.0 - candidate : candidate + 180.0;
        double turns;
        const double rest = std::modf((reference[axis] - candidate) / 360.0, &turns);
        if (rest > kHalf) turns += 1.0;
        if (rest < -kHalf) turns -= 1.0;
        offset[axis] = turns * 360.0 + (isFlipped ? 180.0 : 0.0);
    }
    return isFlipped;
}

double InterpolationQualityFactor(const FbxVector4& a, const FbxVector4& b) {
    const double distance = (a - b).SquareLength();
    if (!(distance > std::numeric_limits<double>::epsilon())) return 100.0;
    const double cosine = (FbxAMatrix::FromAngles(a).Inverse() * FbxAMatrix::FromAngles(b)).GetQ()[3];
    const double angle = 2.0 * std::acos(std::clamp(cosine, -1.0, 1.0)) * 180.0 / std::numbers::pi;
    return angle * angle / distance;
}

FbxVector4 KFCURVE_EvaluateRotation(KFCurve* const* curves, FbxTime time) {
    return FbxVector4(curves[0]->Evaluate(time), curves[1]->Evaluate(time), curves[2]->Evaluate(time));
}

void KFCURVE_ReplaceRotation(const FbxRotationOrder& order, KFCurve* const* curves, KFCurve* const* source,
                             FbxTime start, FbxTime stop, bool useGivenSpan, bool keyEndsWhenEmpty,
                             FbxTime offset) {
    const FbxTime first = start == kFbxTimeMinusInfinite ? start : start + offset;
    const FbxTime last = stop == kFbxTimeInfinite ? stop : stop + offset;
    const int middle = KFCURVE_GetMiddleAxis(order);
    FbxVector4 stopValue = KFCURVE_EvaluateRotation(source, stop);
    FbxVector4 startOffset(0, 0, 0);
    FbxVector4 stopOffset(0, 0, 0);
    bool isStartFlipped = false;
    const auto hasKeyBefore = [first](const KFCurve* curve) { return curve->KeyFind(first) > 0.0; };
    if (std::any_of(curves, curves + 3, hasKeyBefore)) {
        isStartFlipped =
            KFCURVE_GetContinuousOffset(order, startOffset, KFCURVE_EvaluateRotation(source, start),
                                        KFCURVE_EvaluateRotation(curves, first));
        for (int axis = 0; axis < 3; ++axis) {
            const bool isMirrored = isStartFlipped && axis == middle;
            stopValue[axis] = startOffset[axis] + (isMirrored ? -stopValue[axis] : stopValue[axis]);
        }
    }
    const bool isStopFlipped =
        KFCURVE_GetContinuousOffset(order, stopOffset, KFCURVE_EvaluateRotation(curves, last), stopValue);
    for (int axis = 0; axis < 3; ++axis) {
        const bool mayMirror = axis == middle;
        curves[axis]->ReplaceForEulerXYZ(source[axis], start, stop, static_cast<float>(startOffset[axis]),
                                         static_cast<float>(stopOffset[axis]), isStartFlipped && mayMirror,
                                         isStopFlipped && mayMirror, useGivenSpan, keyEndsWhenEmpty, offset);
    }
}

void KFCURVE_TrimToKeys(const KFCurve& curve, FbxTime& start, FbxTime& stop) {
    if (start != kFbxTimeMinusInfinite)
        start = curve.KeyGetTime(static_cast<int>(std::ceil(curve.KeyFind(start))));
    if (stop != kFbxTimeInfinite) stop = curve.KeyGetTime(static_cast<int>(std::floor(curve.KeyFind(stop))));
}

// The times rise.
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

void KFCURVE_SyncKeys(const std::vector<KFCurve*>& curves, FbxTime start, FbxTime stop) {
    std::vector<FbxTime> times;
    for (const KFCurve* curve : curves) {
        for (int key = 0, keys = curve->KeyGetCount(); key < keys; ++key) {
            const FbxTime time = curve->KeyGetTime(key);
            if (time >= start && time <= stop) times.push_back(time);
        }
    }
    std::sort(times.begin(), times.end());
    times.erase(std::unique(times.begin(), times.end()), times.end());
    for (KFCurve* curve : curves) {
        AddKeys(*curve, times);
    }
}

}  // namespace fbxsdk
