#include "fbxsdk/curves/kfcurverotation.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>
#include <numbers>
#include <span>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxeuler.h"
#include "fbxsdk/base/fbxquaternion.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvecycles.h"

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

// Moves the finite ends of a range to the first and the last key in it, of which there must be one. Curves
// whose range is replaced by keys of their own then go on as they were beside it.
static void TrimToKeys(const KFCurve& curve, FbxTime& start, FbxTime& stop) {
    if (start != kFbxTimeMinusInfinite)
        start = curve.KeyGetTime(static_cast<int>(std::ceil(curve.KeyFind(start))));
    if (stop != kFbxTimeInfinite) stop = curve.KeyGetTime(static_cast<int>(std::floor(curve.KeyFind(stop))));
}

// The times rise.
static void AddKeys(KFCurve& curve, std::span<const FbxTime> times) {
    if (times.empty()) return;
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

bool KFCURVE_AreInStep(const std::vector<KFCurve*>& curves) {
    return std::all_of(curves.begin(), curves.end(), [&first = *curves[0]](const KFCurve* curve) {
        const int keys = first.KeyGetCount();
        if (curve->KeyGetCount() != keys) return false;
        for (int key = 0; key < keys; ++key)
            if (curve->KeyGetTime(key) != first.KeyGetTime(key)) return false;
        return true;
    });
}

// The times of all keys from start to stop, in order.
static std::vector<FbxTime> KeyTimes(const std::vector<KFCurve*>& curves, FbxTime start, FbxTime stop) {
    std::vector<FbxTime> times;
    for (const KFCurve* curve : curves) {
        for (int key = 0, keys = curve->KeyGetCount(); key < keys; ++key) {
            const FbxTime time = curve->KeyGetTime(key);
            if (time >= start && time <= stop) times.push_back(time);
        }
    }
    std::sort(times.begin(), times.end());
    times.erase(std::unique(times.begin(), times.end()), times.end());
    return times;
}

void KFCURVE_SyncKeys(const std::vector<KFCurve*>& curves, FbxTime start, FbxTime stop) {
    const std::vector<FbxTime> times = KeyTimes(curves, start, stop);
    for (KFCurve* curve : curves) {
        auto from = times.begin(), to = times.end();
        if (KFCURVE_MovesOutside(*curve)) {
            from = std::lower_bound(from, to, curve->KeyGetTime(0));
            to = std::upper_bound(from, to, curve->KeyGetTime(curve->KeyGetCount() - 1));
        }
        AddKeys(*curve, {from, to});
    }
}

void KFCURVE_KeyCyclesInStep(KFCurve* const* curves) {
    const std::vector<FbxTime> times =
        KeyTimes({curves, curves + 3}, kFbxTimeMinusInfinite, kFbxTimeInfinite);
    for (int axis = 0; axis < 3 && !times.empty(); ++axis)
        KFCURVE_KeyCycles(*curves[axis], times.front(), times.back());
}

bool KFCURVE_CopyInStep(KFCurve* const* curves, KFCurve* const* copies) {
    const std::vector<KFCurve*> all(copies, copies + 3);
    for (int axis = 0; axis < 3; ++axis)
        copies[axis]->CopyFrom(*curves[axis]);
    if (KFCURVE_AreInStep(all)) return true;
    KFCURVE_KeyCyclesInStep(copies);
    // Everywhere: cycles of different lengths don't end together.
    const std::vector<FbxTime> times = KeyTimes(all, kFbxTimeMinusInfinite, kFbxTimeInfinite);
    for (KFCurve* copy : all)
        AddKeys(*copy, times);
    return KFCURVE_AreInStep(all);
}

// Levels a key with a user tangent, whose slopes mean nothing any more once the key is flipped.
static void ForceAutoTangent(KFCurve& curve, int key) {
    if (!curve.KeyGetAttr(key)->IsCubicUser()) return;
    curve.KeySetFlags(key, kKeyTangentModeMask, kKeyAuto | kKeyClampProgressive);
    curve.KeySetLeftDerivative(key, 0.0f);
    curve.KeySetRightDerivative(key, 0.0f);
    curve.KeySetLeftTangeantWeight(key, kKeyUnweighted, true);
    curve.KeySetRightTangeantWeight(key, kKeyUnweighted, true);
}

// Takes the keys outside these times out again if the curve plays the same without them: one that repeats
// itself would repeat them, too.
static void KeepOwnEnds(KFCurve& curve, FbxTime first, FbxTime last) {
    const std::unique_ptr<KFCurve, FbxDeleter<KFCurve>> own(curve.Copy(first, last));
    const int ownCount = own->KeyGetCount(), count = curve.KeyGetCount();
    if (ownCount == 0 || ownCount == count) return;
    const int before = static_cast<int>(curve.KeyFind(own->KeyGetTime(0)));
    for (const int end : {0, ownCount - 1})
        own->KeyHoldSlopes(end, curve.KeyGetLeftDerivative(before + end),
                           curve.KeyGetRightDerivative(before + end));
    for (int key = 0; key < count; ++key) {
        const float value = curve.KeyGetValue(key);
        if (std::abs(own->Evaluate(curve.KeyGetTime(key)) - value) > 1e-4f * (1.0f + std::abs(value))) return;
    }
    curve.CopyFrom(*own);
}

// Gives a curve a key that doesn't show, if it has none there. Its tangents are its own, so that a change on
// one side leaves the other alone. A curve that moves outside its keys gets none there.
static void Divide(KFCurve& curve, FbxTime time) {
    const double place = curve.KeyFind(time);
    const bool isOutside = place < 0.0 || place > curve.KeyGetCount() - 1;
    if (isOutside && KFCURVE_MovesOutside(curve)) return;
    const std::uint32_t interpolation =
        curve.KeyGetCount() > 0 ? curve.KeyGetInterpolation(std::max(static_cast<int>(place), 0)) : kKeyCubic;
    curve.CandidateSet(time, curve.Evaluate(time));
    curve.CandidateKey(nullptr, static_cast<int>(interpolation), kKeyUser, KFCurve::eContinuityInsert);
}

void KFCurveUnrolling::WriteBack(KFCurve* const* curves, KFCurve* const* copies, FbxTime start,
                                 FbxTime stop) const {
    KFCURVE_KeyCyclesInStep(curves);
    TrimToKeys(*copies[0], start, stop);
    FbxTime firstOwn[3], lastOwn[3];
    for (int axis = 0; axis < 3; ++axis) {
        const int count = curves[axis]->KeyGetCount();
        firstOwn[axis] = count > 0 ? curves[axis]->KeyGetTime(0) : kFbxTimeMinusInfinite;
        lastOwn[axis] = count > 0 ? curves[axis]->KeyGetTime(count - 1) : kFbxTimeInfinite;
    }
    // On a curve without the others' keys next to the range the change would reach further.
    const int before = static_cast<int>(copies[0]->KeyFind(start)) - 1;
    const int after = static_cast<int>(copies[0]->KeyFind(stop)) + 1;
    for (int axis = 0; axis < 3; ++axis) {
        KFCurve& curve = *curves[axis];
        if (before >= 0) Divide(curve, copies[0]->KeyGetTime(before));
        // One that has ended needn't turn back at the next key: whole turns don't show.
        const float change = copies[axis]->Evaluate(stop) - curve.Evaluate(stop);
        const bool isWhole = std::abs(std::remainder(change, 360.0f)) < 1e-3f;
        const bool isOver = isWhole && curve.KeyFind(stop) >= curve.KeyGetCount() - 1;
        if (after < copies[0]->KeyGetCount()) Divide(curve, isOver ? stop : copies[0]->KeyGetTime(after));
    }
    if (mIsContinuous) {
        KFCURVE_ReplaceRotation(mOrder, curves, copies, start, stop);
    } else {
        for (int axis = 0; axis < 3; ++axis)
            curves[axis]->Replace(copies[axis], start, stop, false, true);
    }
    for (int axis = 0; axis < 3; ++axis)
        if (KFCURVE_MovesOutside(*curves[axis])) KeepOwnEnds(*curves[axis], firstOwn[axis], lastOwn[axis]);
}

bool KFCurveUnrolling::Apply(KFCurve* const* curves, FbxTime start, int firstKey, int lastKey) const {
    const KFCurveModify x(*curves[0]), y(*curves[1]), z(*curves[2]);
    const auto valuesAt = [curves](int key) {
        return FbxVector4(curves[0]->KeyGetValue(key), curves[1]->KeyGetValue(key),
                          curves[2]->KeyGetValue(key));
    };
    bool isChanged = false;
    // A first key before the range stays, and the others follow it.
    const bool isBefore = firstKey > 0 || start > curves[0]->KeyGetTime(0);
    FbxVector4 reference = isBefore ? valuesAt(firstKey) : FbxVector4(0, 0, 0);
    for (int key = firstKey; key <= lastKey; ++key) {
        FbxVector4 nearest;
        const bool isFlipped = mOrder.V2VRef(nearest, valuesAt(key), reference);
        for (int axis = 0; axis < 3; ++axis) {
            const auto value = static_cast<float>(nearest[axis]);
            isChanged = isChanged || value != curves[axis]->KeyGetValue(key);
            curves[axis]->KeySetValue(key, value);
            if (isFlipped && mForceAutoTangents) ForceAutoTangent(*curves[axis], key);
        }
        if (!mTestForPath || InterpolationQualityFactor(reference, nearest) >= mQualityTolerance) {
            reference = nearest;
        }
    }
    return isChanged;
}

}  // namespace fbxsdk
