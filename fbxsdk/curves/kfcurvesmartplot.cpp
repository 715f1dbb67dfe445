/*
 * Brings sparsely keyed curves close to a densely sampled reference. Target and reference nodes
 * are walked in parallel down to those that hold a curve; there, keys take over slopes measured on
 * the reference, or new keys go in where the two curves differ, and the pieces around them are
 * tested again. A separate path merges layers of constant keys by evaluating the layers together
 * at their key times. Apart from the key cursors that callers of GetNextSmartPlotTime own, no
 * progress is kept between calls; the work is done directly on the passed curves.
 */
#include "fbxsdk/curves/kfcurvesmartplot.h"

#include <algorithm>
#include <cmath>

#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/curves/kfcurveplot.h"

namespace fbxsdk {

static constexpr FbxTime kTick(1);
static constexpr FbxTime kShortStep(1176000);  // 1/120 s

// The cursors in `layers` are advanced in place and never go back, so successive calls must pass
// times that don't decrease. An earlier time would miss the keys already skipped.
FbxTime GetNextSmartPlotTime(FbxTime time, std::vector<std::vector<KFCurveSmartMergeInfos>>& layers,
                             FbxArray<int>* channels) {
    FbxTime next = kFbxTimeInfinite;
    if (channels) channels->Clear();
    for (auto& layer : layers) {
        for (int channel = 0; channel < static_cast<int>(layer.size()); ++channel) {
            auto& [curve, key] = layer[static_cast<std::size_t>(channel)];
            while (curve && key < curve->KeyGetCount() && curve->KeyGetTime(key) <= time) {
                ++key;
            }
            // A key at the same time as the best so far goes on, so that its channel is listed
            // too; only a strictly earlier one empties the list. With keys at 10, 5 and 5 on
            // channels 0, 1 and 2, the list goes from {0} to {1} to {1, 2}. Find keeps a channel
            // that is keyed on several layers from being listed twice.
            if (!curve || key >= curve->KeyGetCount() || curve->KeyGetTime(key) > next) continue;
            if (channels && curve->KeyGetTime(key) < next) channels->Clear();
            next = curve->KeyGetTime(key);
            if (channels && channels->Find(channel) < 0) channels->Add(channel);
        }
    }
    return next;
}

// --- Tangents ---

void KFCURVE_BreakTangentAt(int key, KFCurve* target, KFCurve* reference, FbxTime probe, double threshold) {
    // A probe of at least one tick keeps the divisions below away from zero.
    if (!target || !reference || key < 0 || key >= target->KeyGetCount() || probe < kTick) return;
    const FbxTime time = target->KeyGetTime(key);
    const double value = target->KeyGetValue(key);
    const double seconds = probe.GetSecondDouble();
    const bool isFirst = key == 0;
    const bool isLast = key == target->KeyGetCount() - 1;
    // Slopes run from the target's key value to the reference one probe away. A value of 2 against
    // 1.5 at 1/120 s earlier gives 60 units per second. The outer sides of the first and last key
    // count as flat.
    const double left = isFirst ? 0.0 : (value - reference->Evaluate(time - probe)) / seconds;
    const double right = isLast ? 0.0 : (reference->Evaluate(time + probe) - value) / seconds;
    // One side that is off is enough to rewrite both, since the key then changes to user tangents
    // with independent sides.
    const bool isClose = std::abs(left - target->KeyGetLeftDerivative(key)) <= threshold &&
                         std::abs(right - target->KeyGetRightDerivative(key)) <= threshold;
    if (isClose) return;
    target->KeySetFlags(key, kKeyTangentModeMask, kKeyUser | kKeyBreak);
    target->KeySetLeftDerivative(key, static_cast<float>(left));
    target->KeySetRightDerivative(key, static_cast<float>(right));
}

// Both trees must have the same shape, as children are paired by index; a pair with different
// counts is left alone, with everything below it. A node with a curve of its own doesn't descend
// further.
void KFCURVE_BreakTangents(KFCurveNode* target, KFCurveNode* reference, FbxTime probe, double threshold) {
    if (!target || !reference || probe < kTick || target->GetCount() != reference->GetCount()) return;
    if (KFCurve* curve = target->FCurveGet()) {
        for (int key = 0; key < curve->KeyGetCount(); ++key) {
            KFCURVE_BreakTangentAt(key, curve, reference->FCurveGet(), probe, threshold);
        }
        return;
    }
    for (int i = 0; i < target->GetCount(); ++i) {
        KFCURVE_BreakTangents(target->Get(i), reference->Get(i), probe, threshold);
    }
}

// --- Fidelity ---

void KFCURVE_IncreaseFidelityAddKey(FbxTime time, double value, KFCurve* target, KFCurve* reference,
                                    bool breakTangent, FbxTime probe, double threshold) {
    // The inserted key's value is overwritten with the reference's before the slopes are measured,
    // because KFCURVE_BreakTangentAt starts from the key's value.
    const int key = target->KeyInsert(time);
    target->KeySetValue(key, static_cast<float>(value));
    if (breakTangent) KFCURVE_BreakTangentAt(key, target, reference, probe, threshold);
}

// Tests the inner division points of a span and descends only next to points that were off. The
// target is evaluated anew at each point, so keys added by earlier steps already count.
void KFCURVE_IncreaseFidelityRecursive(FbxTime from, FbxTime to, KFCurve* target, KFCurve* reference,
                                       double tolerance, int subdivisions, bool breakTangents, FbxTime probe,
                                       double threshold, bool synchroniseChannels,
                                       FbxArray<KFCurve*>* targets, FbxArray<KFCurve*>* references) {
    if (from >= to || !target || !reference || subdivisions < 2) return;
    const FbxTime step = (to - from) / subdivisions;
    // This ends the recursion. With two subdivisions, a span of one second is halved at most down
    // to 1/64 s: the next step, 1/128 s, is no longer than 1/120 s.
    if (step <= kShortStep) return;
    const auto refine = [&](FbxTime start, FbxTime stop) {
        KFCURVE_IncreaseFidelityRecursive(start, stop, target, reference, tolerance, subdivisions,
                                          breakTangents, probe, threshold, synchroniseChannels, targets,
                                          references);
    };
    FbxTime before = from;
    for (int part = 1; part < subdivisions; ++part) {
        const FbxTime time = before + step;
        const float value = reference->Evaluate(time);
        if (std::abs(target->Evaluate(time) - value) > tolerance) {
            KFCURVE_IncreaseFidelityAddKey(time, value, target, reference, breakTangents, probe, threshold);
            const bool hasOthers = synchroniseChannels && targets && references;
            // The other channels get their key even if they were within tolerance, each with its
            // own reference value. The two lists must run in parallel and hold no null, which the
            // loop in KFCURVE_IncreaseFidelity sees to.
            for (int i = 0; hasOthers && i < targets->GetCount(); ++i) {
                KFCurve* other = references->GetAt(i);
                KFCURVE_IncreaseFidelityAddKey(time, other->Evaluate(time), targets->GetAt(i), other,
                                               breakTangents, probe, threshold);
            }
            refine(before, time);
            // The piece after a point is normally tested by the next pass of the loop; after the
            // last inner point there is none, so it is refined here.
            if (part == subdivisions - 1) refine(time, time + step);
        }
        before = time;
    }
}

void KFCURVE_IncreaseFidelity(KFCurveNode* target, KFCurveNode* reference, double tolerance, int subdivisions,
                              bool breakTangents, FbxTime probe, double threshold, bool synchroniseChannels,
                              FbxArray<KFCurve*>* targets, FbxArray<KFCurve*>* references) {
    if (!target || !reference || target->GetCount() != reference->GetCount()) return;
    KFCurve* curve = target->FCurveGet();
    // Without a curve of its own, the node hands each child on, together with the curves of its
    // siblings. The child itself is left out of the lists, as it gets its key directly.
    for (int i = 0; !curve && i < target->GetCount(); ++i) {
        FbxArray<KFCurve*> otherTargets, otherReferences;
        for (int other = 0; synchroniseChannels && other < target->GetCount(); ++other) {
            KFCurve* otherTarget = target->Get(other)->FCurveGet();
            KFCurve* otherReference = reference->Get(other)->FCurveGet();
            if (other == i || !otherTarget || !otherReference) continue;
            otherTargets.Add(otherTarget);
            otherReferences.Add(otherReference);
        }
        KFCURVE_IncreaseFidelity(target->Get(i), reference->Get(i), tolerance, subdivisions, breakTangents,
                                 probe, threshold, synchroniseChannels, &otherTargets, &otherReferences);
    }
    // Keys that a refinement adds are walked as well.
    for (int key = 0; curve && key + 1 < curve->KeyGetCount(); ++key) {
        KFCURVE_IncreaseFidelityRecursive(curve->KeyGetTime(key), curve->KeyGetTime(key + 1), curve,
                                          reference->FCurveGet(), tolerance, subdivisions, breakTangents,
                                          probe, threshold, synchroniseChannels, targets, references);
    }
}

// --- Constant keys ---

namespace {

// What the layers do at one time.
struct ConstantKeys {
    bool mEveryLayerKeyed = true;
    bool mSomeNext = false;
    bool mSomeStandard = false;

    void Look(const KFCurve* curve, FbxTime time) {
        if (!curve) return;
        // KeyFind gives a fractional index, so the nearest key is taken and its time compared
        // exactly. A key that is merely close doesn't count as keyed.
        const int key = static_cast<int>(std::lround(curve->KeyFind(time)));
        if (key < 0 || key >= curve->KeyGetCount() || curve->KeyGetTime(key) != time) {
            mEveryLayerKeyed = false;
            return;
        }
        (curve->KeyGetFlags(key) & kKeyConstantNext ? mSomeNext : mSomeStandard) = true;
    }
    // One merged key can carry the flag only if all curves have a key here and all of those keys
    // carry it. Otherwise the values at this time and just after it need a key each.
    bool NeedsSecondKey() const { return mSomeNext && (!mEveryLayerKeyed || mSomeStandard); }
};

void AddConstantKey(KFCurveNode& node, const std::vector<double>& values, FbxTime time, bool isNext) {
    KFCurveKey key{KFCurveKeyContent::Default(), time};
    key.mFlags &= ~(kKeyInterpolationMask | kKeyConstantNext);
    key.mFlags |= kKeyConstant | (isNext ? kKeyConstantNext : 0);
    const auto add = [&](KFCurve* curve, double value) {
        // The same key is reused for all channels; only its value changes between them.
        key.mValue = static_cast<float>(value);
        if (curve) curve->KeyAdd(time, key);
    };
    if (node.GetCount() == 0) add(node.FCurveGet(), values[0]);
    for (int i = 0; i < node.GetCount() && i < static_cast<int>(values.size()); ++i) {
        add(node.Get(i)->FCurveGet(), values[static_cast<std::size_t>(i)]);
    }
}

}  // namespace

void KFCURVE_ConstantCurveMerge(KFCurveNode* destination, KFCurveNode* source, FbxTime start, FbxTime stop) {
    // At least four values, so that a node without children still has values[0] for its own curve.
    std::vector<double> values(static_cast<std::size_t>(std::max(source->GetCount(), 4)));
    const auto evaluate = [&](FbxTime time) {
        // The zero values go in first, so that nothing from the previous time enters the
        // evaluation.
        source->GetZeroValues(values.data());
        KFCurve_CandidateEvaluateInLayersRecursive(source, values.data(), time, nullptr, 0, nullptr);
    };
    // One tick before the start, so that a key exactly at the start is found as the next one.
    FbxTime before = start - kTick;
    for (;;) {
        const FbxTime time = source->GetNextKeyTime(before, nullptr, true);
        // Getting the same time back means that there are no more keys.
        if (time == before || time > stop) return;
        ConstantKeys keys;
        for (KFCurveNode* layer = source; layer; layer = layer->LayerGet()) {
            if (layer->GetCount() == 0) keys.Look(layer->FCurveGet(), time);
            for (int i = 0; i < layer->GetCount(); ++i) {
                keys.Look(layer->Get(i)->FCurveGet(), time);
            }
        }
        evaluate(time);
        AddConstantKey(*destination, values, time, keys.mSomeNext && !keys.NeedsSecondKey());
        if (keys.NeedsSecondKey()) {
            // The second key takes the value that the layers have 1/120 s later and is a plain
            // constant key, so that it holds from there on.
            evaluate(time + kShortStep);
            AddConstantKey(*destination, values, time + kShortStep, false);
        }
        // The search resumes behind the place of a second key, whether or not one was added, so
        // source keys within 1/120 s after this one get no merged key of their own.
        before = time + kShortStep;
    }
}

void AxisAlignmentInEulerAngle(const double* origin, const double* a, const double* b, double* euler) {
    const auto point = [](const double* values) { return FbxVector4(values[0], values[1], values[2]); };
    FbxVector4 angles;
    FbxVector4::AxisAlignmentInEulerAngle(point(origin), point(a), point(b), angles);
    // FbxVector4 has a fourth component; the caller's array has room for three.
    std::copy_n(&angles[0], 3, euler);
}

}  // namespace fbxsdk
