#include "fbxsdk/curves/kfcurvecycles.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <vector>

#include "fbxsdk/curves/kfcurve.h"

namespace fbxsdk {

namespace {

// Wide enough for any repetition count times any span.
using Ticks = __int128;

constexpr std::uint32_t kUnlimited = std::numeric_limits<std::uint32_t>::max();
// A file may ask for cycles of a tick in a clip of hours: no more than so many keys, or cycles of a long
// curve.
constexpr int kMostKeys = 10000;
constexpr int kMostLongCycles = 32;

// How a curve goes on behind one of its ends.
struct Outside {
    std::uint32_t mType;
    std::uint32_t mCount;  // in lengths of the keys

    bool IsCycle() const {
        return mType == KFCurve::eExtrapolationRepetition || mType == KFCurve::eExtrapolationMirror ||
               mType == KFCurve::eExtrapolationRelative;
    }
    bool IsLine() const { return mType == KFCurve::eExtrapolationKeepSlope; }
    bool Moves(const KFCurve& curve) const {
        const int last = curve.KeyGetCount() - 1;
        return mCount > 0 && (IsCycle() || IsLine()) && last > 0 &&
               curve.KeyGetTime(last) > curve.KeyGetTime(0);
    }
};

Outside Before(const KFCurve& curve) {
    return {curve.GetPreExtrapolation(), curve.GetPreExtrapolationCount()};
}
Outside After(const KFCurve& curve) {
    return {curve.GetPostExtrapolation(), curve.GetPostExtrapolationCount()};
}

bool IsNear(float a, float b) {
    return std::abs(a - b) <= 1e-5f * (1.0f + std::abs(b));
}

// The key as a time that runs backwards meets it.
KFCurveKey Mirrored(const KFCurve& curve, int index) {
    KFCurveKey key{KFCurveKeyContent::Default(), curve.KeyGetTime(index), curve.KeyGetValue(index)};
    key.mFlags = kKeyCubic | kKeyUser | kKeyBreak;
    if (index == 0) return key;
    const KPriFCurveKeyAttr& segment = *curve.KeyGetAttr(index - 1);
    if (segment.IsLinear()) key.mFlags = kKeyLinear;
    if (segment.IsConstant()) key.mFlags = kKeyConstant | (~segment.mFlags & kKeyConstantNext);
    key.SetFloat(eKFCurveRightSlope, -curve.KeyGetLeftDerivative(index));
    key.SetFloat(eKFCurveNextLeftSlope, -curve.KeyGetRightDerivative(index - 1));
    if (!segment.IsCubic() || !(segment.mFlags & kKeyWeightedMask)) return key;
    key.mFlags |= kKeyWeightedMask;
    key.SetPacked(eKFCurveRightWeight, KeyPackWeight(curve.KeyGetLeftTangeantWeight(index)));
    key.SetPacked(eKFCurveNextLeftWeight, KeyPackWeight(curve.KeyGetRightTangeantWeight(index - 1)));
    return key;
}

// Appends cycles of the source to a curve, one after the other. Cycle 0 is the source itself.
class CycleWriter {
public:
    CycleWriter(const KFCurve& source, KFCurve& target) : mSource(source), mTarget(target) {}

    void Append(int cycle, std::uint32_t type) {
        const int last = mSource.KeyGetCount() - 1;
        const FbxTime start = mSource.KeyGetTime(0), stop = mSource.KeyGetTime(last);
        const bool isMirrored = type == KFCurve::eExtrapolationMirror && cycle % 2 != 0;
        const double rise = double{mSource.KeyGetValue(last)} - mSource.KeyGetValue(0);
        const double offset = type == KFCurve::eExtrapolationRelative ? cycle * rise : 0.0;
        const float first = mSource.KeyGetRightDerivative(0), end = mSource.KeyGetLeftDerivative(last);
        for (int i = 0; i <= last; ++i) {
            KFCurveKey key = isMirrored ? Mirrored(mSource, last - i) : mSource.KeyGet(i);
            if (isMirrored) key.mTime = start + stop - key.mTime;
            key.mTime += (stop - start) * FbxTime(cycle);
            key.mValue = static_cast<float>(key.mValue + offset);
            if (i == 0) {
                Begin(cycle, key, isMirrored ? -end : first);
            } else {
                mTarget.KeySet(mTarget.KeyGetCount(), key);
            }
        }
        const float arrival = isMirrored ? -first : end;
        mEnds.push_back({mTarget.KeyGetCount() - 1, arrival, arrival});
    }

    // The tangents at the ends of the cycles have other neighbours than in the source.
    void HoldSlopes() {
        for (const End& end : mEnds)
            mTarget.KeyHoldSlopes(end.mKey, end.mLeft, end.mRight);
    }

private:
    struct End {
        int mKey;
        float mLeft, mRight;
    };

    void Begin(int cycle, KFCurveKey key, float slope) {
        const int before = mTarget.KeyGetCount() - 1;
        if (before >= 0) {
            if (IsNear(mTarget.KeyGetValue(before), key.mValue)) {
                mTarget.KeyAttrReplace(before, key);
                mEnds.back().mRight = slope;
                return;
            }
            // A jump takes a tick, on the side of the cycle that doesn't own the time between the two.
            const bool isBeforeOwner = cycle == 1 || cycle < 0;
            if (isBeforeOwner) {
                key.mTime += FbxTime(1);
            } else {
                mTarget.KeySetTime(before, key.mTime - FbxTime(1));
            }
        }
        mTarget.KeySet(before + 1, key);
        mEnds.push_back({before + 1, slope, slope});
    }

    const KFCurve& mSource;
    KFCurve& mTarget;
    std::vector<End> mEnds;
};

// Goes on in a straight line from an end key, for so many ticks.
void AppendLine(KFCurve& curve, int end, Ticks ticks) {
    if (ticks <= 0) return;
    const bool isAfter = end > 0;
    const float slope = isAfter ? curve.KeyGetLeftDerivative(end) : curve.KeyGetRightDerivative(end);
    const FbxTime length(static_cast<std::int64_t>(isAfter ? ticks : -ticks));
    KFCurveKey key{KFCurveKeyContent::Default(), curve.KeyGetTime(end) + length, 0.0f};
    key.mValue = static_cast<float>(curve.KeyGetValue(end) + slope * length.GetSecondDouble());
    if (isAfter) curve.KeyAttrReplace(end, KFCurveKeyContent::Default());
    curve.KeyAdd(key.mTime, key);
    for (const int index : {end, end + 1})
        curve.KeyHoldSlopes(index, slope, slope);
}

// Gives an end key the value that belongs to its time, and leaves the old one a tick further in.
void AppendJump(KFCurve& curve, int end, float value) {
    if (IsNear(curve.KeyGetValue(end), value)) return;
    const bool isLast = end > 0;
    const float slope = isLast ? curve.KeyGetLeftDerivative(end) : curve.KeyGetRightDerivative(end);
    const FbxTime time = curve.KeyGetTime(end);
    curve.KeySetTime(end, time + FbxTime(isLast ? -1 : 1));
    curve.KeyAdd(time, KFCurveKey{KFCurveKeyContent::Default(), time, value});
    curve.KeyHoldSlopes(isLast ? end : 1, slope, slope);
}

}  // namespace

bool KFCURVE_MovesOutside(const KFCurve& curve) {
    return Before(curve).Moves(curve) || After(curve).Moves(curve);
}

void KFCURVE_KeyCycles(KFCurve& curve, FbxTime start, FbxTime stop) {
    curve.KeySort();
    const int count = curve.KeyGetCount();
    const Outside before = Before(curve), after = After(curve);
    const bool isReached = (before.Moves(curve) && start < curve.KeyGetTime(0)) ||
                           (after.Moves(curve) && stop > curve.KeyGetTime(count - 1));
    if (!isReached) return;

    const Ticks first = curve.KeyGetTime(0).Get(), last = curve.KeyGetTime(count - 1).Get();
    const Ticks span = last - first;
    const Ticks spaceBefore = first - std::numeric_limits<std::int64_t>::min();
    const Ticks spaceAfter = std::numeric_limits<std::int64_t>::max() - last;
    const Ticks most = std::max(kMostKeys / count, kMostLongCycles);
    const auto cyclesOf = [&](const Outside& outside, Ticks distance, Ticks space) {
        if (!outside.IsCycle()) return 0;
        const Ticks needed = std::max<Ticks>((distance + span - 1) / span, 0);
        // A limited number counts in lengths of the keys, which change: all of them are written.
        const Ticks wanted = outside.mCount == kUnlimited ? needed : outside.mCount;
        return static_cast<int>(std::min({wanted, space / span, most}));
    };
    const int cyclesBefore = cyclesOf(before, first - start.Get(), spaceBefore);
    const int cyclesAfter = cyclesOf(after, stop.Get() - last, spaceAfter);

    KFCurve source;
    source.CopyFrom(curve);
    const KFCurveModify modify(curve);
    curve.KeyClear();
    CycleWriter writer(source, curve);
    for (int cycle = -cyclesBefore; cycle <= cyclesAfter; ++cycle)
        writer.Append(cycle, cycle < 0 ? before.mType : after.mType);
    writer.HoldSlopes();
    const auto lineOf = [&](const Outside& outside, Ticks distance, Ticks space) {
        if (!outside.IsLine()) return Ticks{0};
        return std::min(outside.mCount == kUnlimited ? distance : span * outside.mCount, space);
    };
    AppendLine(curve, curve.KeyGetCount() - 1, lineOf(after, stop.Get() - last, spaceAfter));
    AppendLine(curve, 0, lineOf(before, first - start.Get(), spaceBefore));
    // The time between two cycles belongs to the next one, that behind the last one to the source's end key.
    const int end = curve.KeyGetCount() - 1;
    if (cyclesAfter > 0) AppendJump(curve, end, source.Evaluate(curve.KeyGetTime(end)));
    if (cyclesBefore > 0) AppendJump(curve, 0, source.Evaluate(curve.KeyGetTime(0)));
    if (after.mCount != kUnlimited) curve.SetPostExtrapolation(KFCurve::eExtrapolationConstant);
    if (before.mCount != kUnlimited) curve.SetPreExtrapolation(KFCurve::eExtrapolationConstant);
}

}  // namespace fbxsdk
