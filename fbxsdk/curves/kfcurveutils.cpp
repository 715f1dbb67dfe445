/*
 * Compares, converts, resamples and merges animation curves key by key. Sampling code first has
 * CountPeriods check the time span and leaves its target alone when the span is refused. The
 * two-curve resamplings differ only in the key they build for each time that SampleInto hands
 * them, while the in-place one gathers its samples apart before it replaces old keys. Merging
 * copies base and inserted keys in time order, then mends the slopes where they meet. That work
 * depends on one storage rule: a key holds its own right slope and the left slope of the next key.
 */
#include "fbxsdk/curves/kfcurveutils.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"

namespace fbxsdk {

namespace {

// No sampling makes more keys than this: key times may come from a damaged file.
constexpr std::int64_t kMostSamples = std::int64_t{1} << 27;

// The infinite times are marks rather than places on the time line, so they must not enter the
// arithmetic of a span.
bool IsFinite(FbxTime time) {
    return time != kFbxTimeInfinite && time != kFbxTimeMinusInfinite;
}

// Whole periods from start to stop, or -1 for a span that can't be sampled.
std::int64_t CountPeriods(FbxTime start, FbxTime stop, FbxTime period) {
    if (period <= FbxTime(0) || start > stop || !IsFinite(start) || !IsFinite(stop)) return -1;
    // Subtracting as unsigned gives the right distance even where stop minus start would overflow
    // a signed 64-bit number. The check above has made sure that it isn't negative.
    const std::uint64_t span =
        static_cast<std::uint64_t>(stop.Get()) - static_cast<std::uint64_t>(start.Get());
    // Rounds down: a span of 10 with a period of 4 gives 2. Equal ends give 0, which callers that
    // need a real span test for themselves.
    const std::uint64_t periods = span / static_cast<std::uint64_t>(period.Get());
    return periods < static_cast<std::uint64_t>(kMostSamples) ? static_cast<std::int64_t>(periods) : -1;
}

// Slopes and other data are those of the default content until the caller sets them; only the
// flags are replaced.
KFCurveKey MakeKey(FbxTime time, float value, std::uint32_t flags) {
    KFCurveKey key{KFCurveKeyContent::Default(), time, value};
    key.mFlags = flags;
    return key;
}

}  // namespace

bool KFCurveUtils::CompareCurve(KFCurve* a, KFCurve* b) {
    const auto differ = [](double x, double y) {
        // The negated test makes NaN count as a difference, even against another NaN. The
        // tolerance is absolute: 0.1 + 0.2 still matches 0.3, but unequal numbers above 2 are
        // already too far apart.
        return !(std::abs(x - y) <= std::numeric_limits<double>::epsilon());
    };
    if (differ(a->GetValue(), b->GetValue()) || a->KeyGetCount() != b->KeyGetCount()) return false;
    for (int i = 0; i < a->KeyGetCount(); ++i) {
        if (differ(a->KeyGetTime(i).GetSecondDouble(), b->KeyGetTime(i).GetSecondDouble())) return false;
        if (differ(a->KeyGetValue(i), b->KeyGetValue(i))) return false;
        const KPriFCurveKeyAttr& one = *a->KeyGetAttr(i);
        const KPriFCurveKeyAttr& other = *b->KeyGetAttr(i);
        if (one.Interpolation() != other.Interpolation()) return false;
        if (!one.IsCubic()) continue;
        if (one.Tangent() != other.Tangent()) return false;
        // TCB keys are compared by three numbers and user keys by their two slopes; other cubic
        // keys by their tangent mode alone.
        const int words = one.IsCubicTCB() ? 3 : one.IsCubicUser() ? 2 : 0;
        for (int word = 0; word < words; ++word) {
            if (differ(one.GetFloat(word), other.GetFloat(word))) return false;
        }
    }
    return true;
}

// --- What the keys have in common ---

static bool HasKeys(KFCurve& curve, FbxStatus* status, int& errorId) {
    if (curve.KeyGetCount() > 0) return true;
    if (status) status->SetCode(FbxStatus::eUnknownError, "No keys");
    // 0 stands for a curve without keys and 1, in the functions below, for keys that differ.
    errorId = 0;
    return false;
}

bool KFCurveUtils::GetGlobalInterpolation(unsigned int& interpolation, KFCurve& curve, FbxStatus* status) {
    interpolation = 0;
    if (!HasKeys(curve, status, smLastErrorId)) return false;
    for (int i = 0; i < curve.KeyGetCount(); ++i) {
        interpolation |= curve.KeyGetInterpolation(i);
        // Once keys differ, the ORed bits no longer equal those of the key at hand: bits 2 and
        // then 4 give 6, which isn't 4. The function still returns true, so a mix shows only in
        // the error id and the bits.
        if (interpolation != curve.KeyGetInterpolation(i)) smLastErrorId = 1;
    }
    return true;
}

bool KFCurveUtils::GetGlobalTangeant(unsigned int& tangent, KFCurve& curve, FbxStatus* status) {
    tangent = 0;
    if (!HasKeys(curve, status, smLastErrorId)) return false;
    for (int i = 0; i < curve.KeyGetCount(); ++i) {
        tangent |= curve.KeyGetTangeantMode(i);
        if (tangent != curve.KeyGetTangeantMode(i)) smLastErrorId = 1;
    }
    return true;
}

// The array must have room for eCountCount numbers. They are all set to 0 first, so a curve
// without keys gives zeros.
bool KFCurveUtils::GetInterpolationAndTangeantCount(KFCurve& curve, int* counters) {
    std::fill_n(counters, static_cast<int>(eCountCount), 0);
    for (int i = 0; i < curve.KeyGetCount(); ++i) {
        const KPriFCurveKeyAttr& attr = *curve.KeyGetAttr(i);
        const bool isBroken = (attr.mFlags & kKeyBreak) != 0;
        if (attr.IsConstant()) ++counters[eCountConstant];
        if (attr.IsLinear()) ++counters[eCountLinear];
        if (attr.IsCubicAuto()) ++counters[isBroken ? eCountCubicAutoBreak : eCountCubicAuto];
        if (attr.IsCubicUser()) ++counters[isBroken ? eCountCubicUserBreak : eCountCubicUser];
        if (attr.IsCubicTCB()) ++counters[eCountCubicTCB];
    }
    return true;
}

// --- Converting ---

void KFCurveUtils::ConvertCurveInterpolationRecursive(unsigned int interpolation, unsigned int tangentMode,
                                                      KFCurveNode& node) {
    // Children come first, and a node without a curve of its own still passes the change down to
    // them.
    for (int i = 0; i < node.GetCount(); ++i) {
        ConvertCurveInterpolationRecursive(interpolation, tangentMode, *node.Get(i));
    }
    KFCurve* curve = node.FCurveGet();
    if (!curve) return;
    KFCurveModify modify(*curve);
    for (int i = 0; i < curve->KeyGetCount(); ++i) {
        // Only the attributes change, in a copy that is then put back. Nothing is sampled, so the
        // shape between keys may change, unlike in ConvertCurve.
        KFCurveKeyContent content = *curve->KeyGetAttr(i);
        content.SetInterpolation(interpolation);
        content.mFlags =
            (content.mFlags & ~kKeyTangentModeMask) | KFCurve::TangentModeBits(interpolation, tangentMode);
        curve->KeyAttrReplace(i, content);
    }
}

void KFCurveUtils::ConvertCurve(KFCurve& source, KFCurve& target, unsigned int interpolation,
                                unsigned int tangentMode, FbxTime step) {
    const int count = source.KeyGetCount();
    // A step of 0 would never end the sampling loop below, and a tiny one would flood the target
    // with keys. The check comes before the copy, so a refused conversion leaves the target as it
    // was.
    if (count > 0 && CountPeriods(source.KeyGetTime(0), source.KeyGetTime(count - 1), step) < 0) return;
    target.CopyFrom(source, true);
    KFCurveModify modify(target);
    const std::uint32_t bits = KFCurve::TangentModeBits(interpolation, tangentMode);
    const std::uint32_t mode = tangentMode & kKeyTangentMask;
    int hint = 0;
    for (int i = 0; i < count; ++i) {
        const KFCurveKey key = source.KeyGet(i);
        const bool hasNext = i + 1 < count;
        const bool isSameKind = key.Interpolation() == interpolation;
        if (isSameKind && (!key.IsCubic() || key.Tangent() == mode)) {
            target.KeyAdd(key.mTime, key, &hint);
            continue;
        }
        // An auto tangent can be frozen into user slopes without sampling, as its derivatives are
        // known at both ends. A broken user key may have two different slopes, so it isn't turned
        // into a plain user key this way but sampled.
        const bool toUser = mode == kKeyUser && key.IsCubicAuto();
        const bool toBroken =
            mode == (kKeyUser | kKeyBreak) && (key.IsCubicAuto() || key.Tangent() == kKeyUser);
        if (isSameKind && (toUser || toBroken)) {
            KFCurveKey user = MakeKey(key.mTime, key.mValue, bits | interpolation);
            user.SetFloat(eKFCurveRightSlope, hasNext ? source.KeyGetRightDerivative(i) : 0.0f);
            // The last key has no segment after it, so both of its slopes become 0.
            user.SetFloat(eKFCurveNextLeftSlope, hasNext ? source.KeyGetLeftDerivative(i + 1) : 0.0f);
            target.KeyAdd(key.mTime, user, &hint);
            continue;
        }
        const FbxTime stop = hasNext ? source.KeyGetTime(i + 1) : key.mTime;
        FbxTime time = key.mTime;
        // The next key's own turn adds the end point, so the stop is left out: keys at 0 and 10
        // with a step of 4 give samples at 0, 4 and 8. For the last key, stop is its own time and
        // the loop adds just that key.
        do {
            target.KeyAdd(time, MakeKey(time, source.Evaluate(time), bits | interpolation), &hint);
            time += step;
        } while (time < stop);
    }
}

// --- Resampling ---

FbxTime KFCurveUtils::FirstFrame(FbxTime start, FbxTime period) {
    // With a period of 5, a start of 7 leaves 2 and gives 7 - 2 + 5 = 10, while -7 leaves -2 and
    // gives -5. Removing a negative remainder already moves the time forward, so only a positive
    // one needs another period. The period must not be 0.
    const FbxTime rest(start.Get() % period.Get());  // below 0 for a start before 0
    return rest > FbxTime(0) ? start - rest + period : start - rest;
}

// Gives the target a key at the start, after every period and, if asked for, at a stop that lies between.
template <typename KeyAt>
static void SampleInto(KFCurve& target, FbxTime start, FbxTime stop, FbxTime period, bool keyAtStop,
                       KeyAt keyAt) {
    const std::int64_t periods = CountPeriods(start, stop, period);
    if (periods < 0 || start == stop) return;
    // From 0 to 10 with a period of 4 this is 8, so the stop can get a key of its own; from 0 to 8
    // the last sample is the stop, and no second key is made there.
    const FbxTime lastSample = start + period * FbxTime(periods);
    const bool hasExtra = keyAtStop && lastSample != stop;
    // The source is still read after this, so it must not be the same curve as the target.
    target.KeyClear();
    target.InitBuffers(static_cast<int>(periods) + 1 + hasExtra, false);
    KFCurveModify modify(target);
    for (std::int64_t i = 0; i <= periods; ++i) {
        keyAt(start + period * FbxTime(i));
    }
    if (hasExtra) keyAt(stop);
}

void KFCurveUtils::Resample(KFCurve& source, KFCurve& target, FbxTime& start, FbxTime& stop, FbxTime& period,
                            bool keyAtStop) {
    int hint = 0;
    SampleInto(target, start, stop, period, keyAtStop, [&](FbxTime time) {
        KFCurveKey key = MakeKey(time, source.Evaluate(time, &hint), kKeyDefaultFlags);
        const int index = target.KeyGetCount();
        const double position = source.KeyFind(time, &hint);
        // Outside the source's keys there is no segment to take the kind from, so the sample keeps
        // the default flags. A source without keys ends up here too, because its upper limit is
        // -1.
        if (position < 0.0 || position > source.KeyGetCount() - 1) {
            target.KeySet(index, key);
            return;
        }
        const KPriFCurveKeyAttr& kind = *source.KeyGetAttr(static_cast<int>(position));
        std::uint32_t tangent = kind.Tangent();
        if (kind.IsCubic()) {
            // TCB tangents depend on the neighbouring keys, which are others after sampling, so
            // such segments go on with auto tangents.
            if (tangent & kKeyTCB) tangent = (tangent & ~kKeyTCB) | kKeyAuto;
            tangent = KFCurve::TangentModeBits(kKeyCubic, tangent | (kind.mFlags & kKeyGenericMask));
        }
        key.mFlags = kind.Interpolation() | tangent;
        if (!key.IsCubicUser()) {
            target.KeySet(index, key);
            return;
        }
        // The left slope belongs to the key before this one.
        key.SetFloat(eKFCurveRightSlope, source.EvaluateRightDerivative(time, &hint));
        target.KeySet(index, key);
        // The first sample has no key before it that could store a left slope.
        if (index == 0) return;
        target.KeySetLeftDerivative(index, source.EvaluateLeftDerivative(time, &hint));
        // Written again last, so that the measured right slope stands whatever the call before did
        // to this key.
        target.KeySetData(index, eKFCurveRightSlope, key.GetFloat(eKFCurveRightSlope));
    });
}

void KFCurveUtils::Resample(KFCurve& source, KFCurve& target, FbxTime& start, FbxTime& stop, FbxTime& period,
                            unsigned int interpolation, unsigned int tangentMode, bool keyAtStop) {
    // No slopes are measured here: the samples differ only in time and value.
    const std::uint32_t flags = interpolation | KFCurve::TangentModeBits(interpolation, tangentMode);
    int hint = 0;
    SampleInto(target, start, stop, period, keyAtStop, [&](FbxTime time) {
        target.KeySet(target.KeyGetCount(), MakeKey(time, source.Evaluate(time, &hint), flags));
    });
}

void KFCurveUtils::Resample(KFCurve& curve, FbxTime period, FbxTime start, FbxTime stop, bool snapToPeriod) {
    if (period <= FbxTime(0) || start >= stop) return;
    const int count = curve.KeyGetCount();
    // Infinite limits mean the curve's own ends. Without keys, an infinite stop falls back to the
    // start, which leaves nothing to sample.
    if (start == kFbxTimeMinusInfinite) start = count > 0 ? curve.KeyGetTime(0) : FbxTime(0);
    if (stop == kFbxTimeInfinite) stop = count > 0 ? curve.KeyGetTime(count - 1) : start;
    // With a period of 5, a start of 7 and a stop of 22 the samples lie at 10, 15 and 20. Snapping
    // may also move the first one past the stop, which CountPeriods then refuses.
    const FbxTime first = snapToPeriod ? FirstFrame(start, period) : start;
    const std::int64_t periods = CountPeriods(first, stop, period);
    if (periods < 0 || first == stop) return;
    // The samples need a curve of their own, since each evaluation reads the old keys.
    KFCurve samples;
    int hint = 0;
    for (std::int64_t i = 0; i <= periods; ++i) {
        const FbxTime time = first + period * FbxTime(i);
        samples.KeyAppendFast(time, curve.Evaluate(time, &hint));
    }
    curve.Replace(&samples, start, stop, true, true);
}

// --- Merging ---

// Gives a key these slopes, if it has others.
static void KeepSlopes(KFCurve& curve, int index, float left, float right) {
    // The first key has no key before it to store a left slope, so only its right one can need a
    // change.
    const bool hasLeft = index == 0 || curve.KeyGetLeftDerivative(index) == left;
    if (hasLeft && curve.KeyGetRightDerivative(index) == right) return;
    if (left != right && curve.KeyGetAttr(index)->IsCubicUser())
        curve.KeySetFlags(index, kKeyBreak, kKeyBreak);
    if (!hasLeft) curve.KeySetLeftDerivative(index, left);
    curve.KeySetRightDerivative(index, right);
    // Clamped and TCB tangents follow the new neighbours all the same.
    curve.KeyHoldSlopes(index, left, right);
}

// Lets a key go on like another one, which is `whole` when nothing of its segment has gone.
static void TakeOverRightSide(const KFCurveKeyContent& model, bool whole, KFCurve& curve, int index) {
    // A whole or non-cubic segment is taken over as it is. When a cubic one has been cut, the
    // key's own content is the starting point.
    KFCurveKeyContent content = whole || !model.IsCubic() ? model : *curve.KeyGetAttr(index);
    // The part of a segment has no weights: a weighted one is divided before.
    if (!whole) content.mFlags &= ~kKeyWeightedMask;
    // A cut segment still ends at the same base key, so the slope it arrives with stays valid and
    // comes from the model. The break flag lets the key's left side keep a different slope.
    if (model.IsCubicUser() || (model.IsCubic() && !content.IsCubic())) {
        content.SetInterpolation(kKeyCubic);
        content.mFlags = (content.mFlags & ~kKeyTangentModeMask) | kKeyUser | kKeyBreak;
        content.SetFloat(eKFCurveNextLeftSlope, model.GetFloat(eKFCurveNextLeftSlope));
    }
    curve.KeyAttrReplace(index, content);
}

static bool CutsWeighted(const KFCurve& curve, FbxTime time) {
    const double position = curve.KeyFind(time);
    const int before = static_cast<int>(position);
    // With 5 keys, position 2.4 cuts the segment of key 2, while 2.0 lies on a key and 4.3 is past
    // the last one.
    const bool isCut = position > before && position < curve.KeyGetCount() - 1;
    return isCut && (curve.KeyGetFlags(before) & kKeyWeightedMask);
}

// Gives a curve a key where a time cuts one of its weighted segments: no slope alone keeps the shape of a
// part.
static bool DivideWeighted(KFCurve& curve, FbxTime time) {
    if (!CutsWeighted(curve, time)) return false;
    curve.CandidateSet(time, curve.Evaluate(time));
    return curve.CandidateKey(nullptr, kKeyCubic, kKeyUser, KFCurve::eContinuityInsert);
}

void KFCurveUtils::Merge(KFCurve& base, KFCurve& insert, KFCurve& result) {
    // The result is cleared while both inputs are still needed, so a result that is one of them
    // gets its keys by way of a separate curve.
    if (&result == &base || &result == &insert) {
        KFCurve merged;
        Merge(base, insert, merged);
        result.CopyFrom(merged, true);
        return;
    }
    // This sorts the callers' curves themselves; the searches and the first and last times below
    // need keys in time order.
    base.KeySort();
    insert.KeySort();
    const int baseCount = base.KeyGetCount();
    const int insertCount = insert.KeyGetCount();
    // If both curves are empty, the result isn't touched.
    if (insertCount == 0) {
        if (baseCount > 0) result.CopyFrom(base, true);
        return;
    }
    const FbxTime first = insert.KeyGetTime(0);
    const FbxTime last = insert.KeyGetTime(insertCount - 1);
    if (baseCount == 0 || (first <= base.KeyGetTime(0) && last >= base.KeyGetTime(baseCount - 1))) {
        result.CopyFrom(insert, true);
        return;
    }

    if (CutsWeighted(base, first) || CutsWeighted(base, last)) {
        KFCurve divided;
        divided.CopyFrom(base);
        // The first outcome is kept in a variable so that the || below can't skip dividing at the
        // last time. Merging starts over only when a key was added, and that time then no longer
        // cuts a segment, so the recursion ends.
        const bool isFirstDivided = DivideWeighted(divided, first);
        if (DivideWeighted(divided, last) || isFirstDivided) {
            Merge(divided, insert, result);
            return;
        }
    }

    // Take base keys at 0, 10, 20 and 30 and inserted keys at 12 and 20. The time 12 lies between
    // keys 1 and 2, so 2 keys come before; 20 lies on key 2, so copying resumes at key 3. A base
    // key at the time of an outer inserted key thus gives way to it.
    const int before = static_cast<int>(std::ceil(base.KeyFind(first)));  // base keys that come first
    const int after = static_cast<int>(std::floor(base.KeyFind(last)));  // the base key before the later ones
    result.KeyClear();
    // In that example 4 - 1 + 2 + 2 - 2 = 5 keys: 0, 10, 12, 20 and 30.
    result.InitBuffers(baseCount - 1 + insertCount + before - after, false);
    KFCurveModify modify(result);
    const auto append = [&result](KFCurve& source, int from, int to) {
        for (int i = from; i < to; ++i) {
            result.KeyAppend(source.KeyGetTime(i), &source, i);
        }
    };
    append(base, 0, before);
    append(insert, 0, insertCount);
    append(base, after + 1, baseCount);

    // Beside the inserted keys the result runs as the base did, whatever tangents follow their neighbours.
    const int seam = before + insertCount - 1;  // the last inserted key
    const bool isAlone = insertCount == 1;
    // Outside its keys the base runs straight.
    const auto slopeAfter = [&result](int key) {
        return static_cast<float>(result.SecantSlope(key, key + 1));
    };
    // The insert starts within the base, so its first key is reached with the slope the base had
    // at that time. A lone inserted key also leaves with the base's slope.
    if (before >= 1 && before < baseCount) {
        KeepSlopes(result, before - 1, base.KeyGetLeftDerivative(before - 1),
                   base.KeyGetRightDerivative(before - 1));
        KeepSlopes(result, before, base.EvaluateLeftDerivative(first),
                   isAlone ? base.EvaluateRightDerivative(last) : insert.KeyGetRightDerivative(0));
    } else if (before == baseCount) {
        // The insert lies wholly after the base, and both ends of the gap get the slope of the
        // straight line between them.
        KeepSlopes(result, before - 1, base.KeyGetLeftDerivative(before - 1), slopeAfter(before - 1));
        KeepSlopes(result, before, slopeAfter(before - 1), insert.KeyGetRightDerivative(0));
    }
    if (after >= 0 && after < baseCount - 1) {
        // This replaces the key's stored slopes too, so it has to come before KeepSlopes sets
        // them.
        TakeOverRightSide(*base.KeyGetAttr(after), base.KeyGetTime(after) == last, result, seam);
        KeepSlopes(
            result, seam,
            isAlone ? base.EvaluateLeftDerivative(first) : insert.KeyGetLeftDerivative(insertCount - 1),
            base.EvaluateRightDerivative(last));
        KeepSlopes(result, seam + 1, base.KeyGetLeftDerivative(after + 1),
                   base.KeyGetRightDerivative(after + 1));
    } else if (after < 0) {
        // The insert lies wholly before the base; the gap becomes a straight line here as well.
        KeepSlopes(result, seam, insert.KeyGetLeftDerivative(insertCount - 1), slopeAfter(seam));
        KeepSlopes(result, seam + 1, slopeAfter(seam), base.KeyGetRightDerivative(0));
    }
}

FbxTime KFCurveUtils::FindTimeOffsetBefore(KFCurve& curve, FbxTime& time) {
    if (curve.KeyGetCount() == 0) return FbxTime(0);
    // With the first key at 5, a time of 3 gives 2 and a time of 7 gives 0.
    return std::max(curve.KeyGetTime(0) - time, FbxTime(0));
}

FbxTime KFCurveUtils::FindTimeOffsetAfter(KFCurve& curve, FbxTime& time) {
    if (curve.KeyGetCount() == 0) return FbxTime(0);
    // The result is negative or 0: with the last key at 10, a time of 12 gives -2 and a time of 8
    // gives 0.
    return std::min(curve.KeyGetTime(curve.KeyGetCount() - 1) - time, FbxTime(0));
}

}  // namespace fbxsdk
