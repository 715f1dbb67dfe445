// Queries over all keys of a curve: the folded search, the extended index, key intervals, the plot
// heuristics.
#include <algorithm>
#include <limits>

#include "fbxsdk/curves/kfcurve.h"

namespace fbxsdk {

namespace {

// Wide enough for any repetition count times any span.
using Ticks = __int128;

// The ends of the 64-bit range, held in 128 bits so that a computed limit can be compared with
// them before it is narrowed.
constexpr Ticks kLowestTick = std::numeric_limits<std::int64_t>::min();
constexpr Ticks kHighestTick = std::numeric_limits<std::int64_t>::max();

// The folded times passed in lie between the first and the last key, so they fit into 64 bits
// again.
FbxTime ToTime(Ticks ticks) {
    return FbxTime(static_cast<std::int64_t>(ticks));
}

}  // namespace

// Folds a time outside the keys into their span and leaves the search to KeyFind. With keys from 0
// to 10, time 13 becomes 3 when repeated and 7 when mirrored; time 23 is one cycle further on, so
// mirroring gives 3.
double KFCurve::KeyFindAll(FbxTime time, int* last) const {
    if (mKeyCount == 0) return -1.0;
    int& hint = last ? *last : mLastSearch;
    const Ticks first = KeyGetTime(0).Get();
    const Ticks end = KeyGetTime(mKeyCount - 1).Get();
    const Ticks span = end - first;
    const Ticks t = time.Get();

    if (t > end) {
        const Ticks limit = std::min(end + span * mPostExtrapolationCount, kHighestTick);
        // When the span is 0, as with a single key, the limit equals the end and this return keeps
        // the divisions below from dividing by zero.
        if (mPostExtrapolation == eExtrapolationConstant || t >= limit) return hint = mKeyCount - 1;
        const Ticks cycle = (t - end) / span;
        const Ticks rest = (t - end) % span;
        switch (mPostExtrapolation) {
            case eExtrapolationRepetition:
            case eExtrapolationRelative:
                return KeyFind(ToTime(first + rest), last);
            case eExtrapolationMirror:
                return KeyFind(ToTime(cycle % 2 == 0 ? end - rest : first + rest), last);
            default:
                return KeyFind(time, last);
        }
    }
    if (t < first) {
        Ticks limit = first - span * mPreExtrapolationCount;
        // The limit would leave the 64-bit range, so it moves to a whole number of spans before
        // the first key. The division truncates towards zero, and the added 1 stops one span short
        // of the last that fits.
        if (limit < kLowestTick) limit = ((kLowestTick - first) / span + 1) * span + first;
        if (mPreExtrapolation == eExtrapolationConstant || t <= limit) return hint = 0;
        // Both truncate towards zero. With keys from 0 to 10, time -13 has cycle -1 and rest -3,
        // and mirroring gives 10 - 3 = 7. An odd negative cycle leaves -1, hence the tests against
        // 0.
        const Ticks cycle = (t - first) / span;
        const Ticks rest = (t - first) % span;  // above -span, at most 0
        switch (mPreExtrapolation) {
            case eExtrapolationRepetition:
            case eExtrapolationRelative:
                return KeyFind(ToTime(end + rest), last);
            case eExtrapolationMirror:
                return KeyFind(ToTime(cycle % 2 == 0 ? first - rest : end + rest), last);
            default:
                return KeyFind(time, last);
        }
    }
    return KeyFind(time, last);
}

// A repeated cycle adds one key fewer than the curve has, because it shares its border key with
// its neighbour: 3 keys with 1 cycle before and 2 after make 3 + 2 * 3 = 9.
int KFCurve::KeyGetCountAll() const {
    const auto count = static_cast<std::uint32_t>(mKeyCount);
    return static_cast<int>(count + (count - 1) * (mPreExtrapolationCount + mPostExtrapolationCount));
}

// Maps a place in the extended row of keys to a real key. With 3 keys, 1 cycle before and 2 after,
// places 0 and 1 are segment 1, 2 to 4 are the keys (2), 5 to 8 are segment 3, and 9 is segment 4.
// With one key n is 0, both cycle ranges are empty and no division by n is reached.
int KFCurve::MapIndexAll(int indexAll, int& segment) const {
    const std::int64_t n = mKeyCount - 1;
    const std::int64_t before =
        static_cast<std::int32_t>(static_cast<std::uint32_t>(n) * mPreExtrapolationCount);
    const std::int64_t after = indexAll - before - mKeyCount;  // place after the last key, from 0
    segment = 0;
    if (indexAll < 0) return 0;
    if (indexAll < before) {
        segment = 1;
        const std::int64_t rest = indexAll % n;
        // The cycle next to the keys is mirrored, the one beyond it isn't.
        const bool mirrored = (before - 1 - indexAll) / n % 2 == 0;
        switch (mPreExtrapolation) {
            case eExtrapolationConstant:
                return 0;
            case eExtrapolationRepetition:
            case eExtrapolationRelative:
                return static_cast<int>(rest);
            case eExtrapolationMirror:
                return static_cast<int>(mirrored ? n - rest : rest);
            default:
                return indexAll;
        }
    }
    if (after < 0) {
        segment = 2;
        return static_cast<int>(indexAll - before);
    }
    if (after < n * mPostExtrapolationCount) {
        segment = 3;
        const std::int64_t step = after % n + 1;
        const bool mirrored = after / n % 2 == 0;
        switch (mPostExtrapolation) {
            case eExtrapolationConstant:
                return static_cast<int>(n);
            case eExtrapolationRepetition:
            case eExtrapolationRelative:
                // The last step of a cycle lands on its border key, which counts as key 0 of the
                // next repetition.
                return static_cast<int>(step % n);
            case eExtrapolationMirror:
                return static_cast<int>(mirrored ? n - step : step);
            default:
                return indexAll;
        }
    }
    segment = 4;
    return static_cast<int>(n);
}

void KFCurve::KeyGetPeriods(FbxTime& average, FbxTime& minimum, FbxTime& maximum) const {
    // These values stay when there are fewer than two keys, as there is no interval to measure.
    average = minimum = kFbxTimeInfinite;
    maximum = FbxTime(0);
    for (int i = 1; i < mKeyCount; ++i) {
        const FbxTime interval = KeyGetTime(i) - KeyGetTime(i - 1);
        minimum = std::min(minimum, interval);
        maximum = std::max(maximum, interval);
    }
    if (mKeyCount > 1) average = (KeyGetTime(mKeyCount - 1) - KeyGetTime(0)) / (mKeyCount - 1);
}

// Returns 0 when the interpolation changes between neighbours or a later key is cubic without
// automatic tangents, 2 when the keys are evenly spaced, and 1 otherwise or with fewer than two
// keys.
int KFCurve::GuessWasData(FbxTime* firstTime, FbxTime* period) const {
    if (mKeyCount == 0) return 1;
    if (firstTime) *firstTime = KeyGetTime(0);
    if (mKeyCount == 1) return 1;
    const FbxTime first = KeyGetTime(1) - KeyGetTime(0);
    if (period) *period = first;
    int result = 2;
    for (int i = 1; i < mKeyCount; ++i) {
        const FbxTime interval = KeyGetTime(i) - KeyGetTime(i - 1);
        // One tick of rounding either way still counts as even. The loop goes on after a miss,
        // since a later key can still turn the result into 0.
        if (interval < first - FbxTime(1) || interval > first + FbxTime(1)) result = 1;
        const KPriFCurveKeyAttr& attr = *KeyGetAttr(i);
        if (attr.Interpolation() != KeyGetInterpolation(i - 1)) return 0;
        if (attr.IsCubic() && !attr.IsCubicAuto()) return 0;
    }
    return result;
}

// One key is enough: purely automatic cubic, with zero in its first two data words. The first key
// isn't looked at.
bool KFCurve::NormalsSeemsToComeFromAPlot() const {
    for (int i = 1; i < mKeyCount; ++i) {
        const KPriFCurveKeyAttr& attr = *KeyGetAttr(i);
        const bool plain = (attr.mFlags & kKeyKindMask) == (kKeyAuto | kKeyCubic);
        if (plain && attr.GetFloat(0) == 0.0f && attr.GetFloat(1) == 0.0f) return true;
    }
    return false;
}

}  // namespace fbxsdk
