// Tangents of a keyed curve: slopes, auto values, weights and velocities of both sides of a key. The left
// side of key i is described by the attribute of key i - 1, whose data word 1 holds an auto value when key i
// is cubic auto, or when key i isn't cubic and key i - 1 is cubic auto; otherwise it holds a slope.
#include <algorithm>
#include <cmath>

#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurveglobals.h"
#include "fbxsdk/curves/kfcurvetangent.h"

namespace fbxsdk {

// Converts between the slopes a caller sees and the words the keys store, where one key's
// attribute carries its own right slope and the left slope of the key after it. The getters derive
// a slope from interpolation, tangent mode and neighbouring values; the setters look at the keys
// on both sides to decide whether a slope or an auto value is written. Operations that change a
// key's mode or its neighbour read the slopes first, edit the attribute, then write the slopes
// back through the same setters. Tangent records carry slope, auto value, weight and velocity of
// one side through such a change.
static constexpr std::uint32_t kPlainUser = kKeyUser | kKeyCubic;

// Equality over the whole of kKeyKindMask is meant: one more bit set inside that mask and the key
// no longer counts. The left setters use this to decide whether a new left tangent must also
// become the right one.
static bool IsPlainUser(const KFCurveKeyContent& attr) {
    return (attr.mFlags & kKeyKindMask) == kPlainUser;
}
static bool HasUserBit(const KFCurveKeyContent& attr) {
    return attr.IsCubic() && (attr.mFlags & kKeyUser) != 0;
}

// --- Slopes ---

double KFCurve::SecantSlope(int from, int to) const {
    // Two keys at the same time give 0 instead of a division by zero, and so does passing the same
    // index twice, which AutoSlope does on a curve with one key. Values 2 and 8 two seconds apart
    // give a slope of 3.
    const double seconds = (KeyGetTime(to) - KeyGetTime(from)).GetSecondDouble();
    return seconds == 0.0 ? 0.0 : (KeyGetValue(to) - KeyGetValue(from)) / seconds;
}

double KFCurve::AutoSlope(int index, std::uint32_t flags, float value, bool left) const {
    double a = value;
    double leftSlope = 0.0;
    double rightSlope = 0.0;
    // Comparing with the whole constant requires all of its bits. This case comes first and
    // ignores the given value: both slopes follow from the neighbouring keys.
    if ((flags & kKeyClampProgressive) == kKeyClampProgressive) {
        KFCURVE_ComputeProgressiveClampedTangents(leftSlope, rightSlope, this, index);
    } else if ((flags & kKeyTimeIndependent) && std::abs(value) < 0.01f) {
        // Clamping the indices keeps the ends inside the curve: key 0 takes the slope from itself
        // to key 1, the last key the slope from the one before it.
        return SecantSlope(std::max(index - 1, 0), std::min(index + 1, mKeyCount - 1));
    } else if (left) {
        KFCURVE_ComputeLeftBezierFromAutoForKey(leftSlope, a, this, index);
    } else {
        KFCURVE_ComputeRightBezierFromAutoForKey(rightSlope, a, this, index);
    }
    return left ? leftSlope : rightSlope;
}

// The parameters come in separately from the index because a broken user key behind a TCB key is
// evaluated with the parameters of that earlier key. The index must be at least 1, since the
// segment before it is read. With all three parameters 0 and secants of 2 before and 4 after, the
// result is (4 + 2) / 2 = 3; on the last key the one secant counts in full and gives 2.
double KFCurve::TCBLeftSlope(int index, const KFCurveKeyContent& tcb) const {
    const double tension = tcb.GetFloat(eKFCurveTCBTension);
    const double continuity = tcb.GetFloat(eKFCurveTCBContinuity);
    const double bias = tcb.GetFloat(eKFCurveTCBBias);
    const double before = (1.0 + bias) * (1.0 - continuity) * SecantSlope(index - 1, index);
    if (index >= mKeyCount - 1) return before * (1.0 - tension);
    const double after = (1.0 - bias) * (1.0 + continuity) * SecantSlope(index, index + 1);
    return (after + before) * (1.0 - tension) / 2.0;
}

float KFCurve::KeyGetRightDerivative(int index) const {
    // The last key borrows its left slope, and key 0 in KeyGetLeftDerivative borrows its right
    // one. The test for two keys stops the two methods from calling each other without end, as a
    // single key would be first and last at once.
    if (index >= mKeyCount - 1) return mKeyCount >= 2 ? KeyGetLeftDerivative(index) : 0.0f;
    const KPriFCurveKeyAttr& attr = *KeyGetAttr(index);
    if (attr.IsLinear()) return static_cast<float>(SecantSlope(index, index + 1));
    if (attr.IsCubicUser()) return attr.GetFloat(eKFCurveRightSlope);
    if (attr.IsCubicAuto()) {
        bool left, right;
        IsClamped(index, left, right);
        // A clamped side is flat whatever auto value is stored, so the stored word is left alone
        // and takes effect again once the neighbouring values differ.
        if (right) return 0.0f;
        return static_cast<float>(AutoSlope(index, attr.mFlags, attr.GetFloat(eKFCurveRightSlope), false));
    }
    if (!attr.IsCubicTCB()) return 0.0f;
    const double tension = attr.GetFloat(eKFCurveTCBTension);
    const double continuity = attr.GetFloat(eKFCurveTCBContinuity);
    const double bias = attr.GetFloat(eKFCurveTCBBias);
    // Continuity enters here with the opposite sign from TCBLeftSlope, so any value but 0 can bend
    // the curve at the key. With continuity 0.5, tension and bias 0, and secants 2 before and 4
    // after, the right slope is (2 + 3) / 2 = 2.5 and the left one (6 + 1) / 2 = 3.5.
    const double after = (1.0 - bias) * (1.0 - continuity) * SecantSlope(index, index + 1);
    if (index == 0) return static_cast<float>(after * (1.0 - tension));
    const double before = (1.0 + bias) * (1.0 + continuity) * SecantSlope(index - 1, index);
    return static_cast<float>((after + before) * (1.0 - tension) / 2.0);
}

float KFCurve::KeyGetLeftDerivative(int index) const {
    if (index < 1) return mKeyCount >= 2 ? KeyGetRightDerivative(index) : 0.0f;
    const KPriFCurveKeyAttr& previous = *KeyGetAttr(index - 1);
    const KPriFCurveKeyAttr& attr = *KeyGetAttr(index);
    const bool isLast = index >= mKeyCount - 1;
    // What this word means depends on both keys, so it must not be used before the cases below
    // have settled their kinds. Behind a TCB key it is no slope or auto value at all.
    const float stored = previous.GetFloat(eKFCurveNextLeftSlope);
    if (previous.IsLinear()) return static_cast<float>(SecantSlope(index - 1, index));
    if (!previous.IsCubic()) return 0.0f;

    if (!attr.IsCubic()) {
        if (previous.IsCubicAuto())
            return static_cast<float>(AutoSlope(index, previous.mFlags, stored, true));
        if (previous.IsCubicUser()) return stored;
        // Before a linear key, a TCB segment arrives along the line that follows, since the right
        // slope of a linear key is its secant. The last key has no such line and gets 0.
        return previous.IsCubicTCB() && attr.IsLinear() && !isLast ? KeyGetRightDerivative(index) : 0.0f;
    }
    if (attr.IsCubicAuto()) {
        bool left, right;
        IsClamped(index, left, right);
        if (left) return 0.0f;
        float value = stored;
        // The TCB key before has no auto value to offer, so one is made from this key. Unbroken,
        // it is the right value with its sign turned, because the two sides count in opposite
        // directions.
        if (previous.IsCubicTCB()) {
            value = (attr.mFlags & kKeyBreak) ? 100.0f : isLast ? 0.0f : -attr.GetFloat(eKFCurveRightSlope);
        }
        return static_cast<float>(AutoSlope(index, attr.mFlags, value, true));
    }
    if (attr.IsCubicUser()) {
        if (!previous.IsCubicTCB()) return stored;
        // The same holds for a user key: broken, it arrives as the TCB parameters of the key
        // before demand; unbroken, it shares its own right slope.
        if (attr.mFlags & kKeyBreak) return static_cast<float>(TCBLeftSlope(index, previous));
        return isLast ? 0.0f : attr.GetFloat(eKFCurveRightSlope);
    }
    if (!attr.IsCubicTCB()) return 0.0f;
    // In this global mode both sides use the right formula, so continuity no longer separates
    // them. The last key has no right segment and keeps the left formula.
    if (KFCURVE_GetTCB4051EvalMode() && !isLast) return KeyGetRightDerivative(index);
    return static_cast<float>(TCBLeftSlope(index, attr));
}

// This and the three functions below convert between slope and auto value for one side of a key.
// The result depends on the neighbouring keys, so a converted value holds only for the neighbours
// present at the time of the call.
float KFCurve::LeftAutoOf(int index, float slope) const {
    double value, s = slope;
    KFCURVE_ComputeLeftAutoFromBezierForKey(value, s, this, index);
    return static_cast<float>(value);
}

float KFCurve::RightAutoOf(int index, float slope) const {
    double value, s = slope;
    KFCURVE_ComputeRightAutoFromBezierForKey(value, s, this, index);
    return static_cast<float>(value);
}

float KFCurve::LeftSlopeOf(int index, float value) const {
    double slope, a = value;
    KFCURVE_ComputeLeftBezierFromAutoForKey(slope, a, this, index);
    return static_cast<float>(slope);
}

float KFCurve::RightSlopeOf(int index, float value) const {
    double slope, a = value;
    KFCURVE_ComputeRightBezierFromAutoForKey(slope, a, this, index);
    return static_cast<float>(slope);
}

// On a time-independent key an auto value next to 0 stands for the slope across both neighbours. Any other
// slope takes the least value that doesn't.
float KFCurve::AutoFor(int index, std::uint32_t flags, float slope, bool left) const {
    constexpr float kLeast = 0.01f;
    const float value = left ? LeftAutoOf(index, slope) : RightAutoOf(index, slope);
    // Written as a negation so that a value that isn't a number is returned at once and not
    // replaced.
    if (!(std::abs(value) < kLeast)) return value;
    // Measures how far the slope read back through AutoSlope would be from the wanted one. Without
    // the time-independent flag the value itself reads back close to the slope and is kept.
    const auto distance = [&](float a) { return std::abs(AutoSlope(index, flags, a, left) - slope); };
    // The sign is kept so that the tangent stays on its side: 0.004 is tried against 0.01, -0.004
    // against -0.01. On a tie the original value wins.
    const float next = std::copysign(kLeast, value);
    return distance(next) < distance(value) ? next : value;
}

// Keys that are neither user nor auto are left unchanged, as their right slope is computed from
// values or parameters. An auto key at the end is left unchanged too, since it has no following
// segment to convert the slope against. The candidate is cleared even when the index is out of
// range.
void KFCurve::KeySetRightDerivative(int index, float slope) {
    CandidateClear();
    if (index < 0 || index >= mKeyCount) return;
    const KPriFCurveKeyAttr& attr = *KeyGetAttr(index);
    if (attr.IsCubicUser()) {
        // The last key keeps it for the key that follows.
        KeySetData(index, eKFCurveRightSlope, slope);
    } else if (attr.IsCubicAuto() && index < mKeyCount - 1) {
        KeySetData(index, eKFCurveRightSlope, AutoFor(index, attr.mFlags, slope, false));
    }
}

// Writes into the key before, so index may equal the key count: the last key then holds the slope
// for a key still to be added. A larger index isn't allowed. Behind a TCB key nothing is stored,
// as its words are parameters, but an unbroken user key still gets the slope on its right side,
// where KeyGetLeftDerivative looks for it in that case.
void KFCurve::KeySetLeftDerivative(int index, float slope) {
    if (index < 1) return;
    KFCurveModify modify(*this);
    const KPriFCurveKeyAttr& previous = *KeyGetAttr(index - 1);
    const KPriFCurveKeyAttr* attr = index < mKeyCount ? KeyGetAttr(index) : nullptr;
    if (!previous.IsCubic()) {
        KeySetData(index - 1, eKFCurveNextLeftSlope, slope);
    } else if (previous.IsCubicAuto()) {
        // Three cases follow an auto key: no key or a user key stores the plain slope, another
        // cubic key stores an auto value under its own flags, and a key that isn't cubic stores
        // one under the flags of the key before. AutoFor is therefore not reached without a key at
        // index.
        const bool isSlope = !attr || HasUserBit(*attr);
        const std::uint32_t flags = attr && attr->IsCubic() ? attr->mFlags : previous.mFlags;
        KeySetData(index - 1, eKFCurveNextLeftSlope, isSlope ? slope : AutoFor(index, flags, slope, true));
    } else if (previous.IsCubicUser()) {
        const bool isAuto = attr && attr->IsCubic() && !HasUserBit(*attr);
        KeySetData(index - 1, eKFCurveNextLeftSlope,
                   isAuto ? AutoFor(index, attr->mFlags, slope, true) : slope);
    }
    // An unbroken user tangent stays one line.
    if (attr && IsPlainUser(*attr)) KeySetRightDerivative(index, slope);
}

void KFCurve::KeyIncRightDerivative(int index, float increment) {
    CandidateClear();
    // The increment is added to the raw word, which is a slope on a user key but an auto value or
    // a parameter on other cubic keys. The left side isn't touched, even on an unbroken key.
    if (index >= mKeyCount - 1 || !KeyGetAttr(index)->IsCubicUser()) return;
    KeySetData(index, eKFCurveRightSlope, KeyGetAttr(index)->GetFloat(eKFCurveRightSlope) + increment);
}

void KFCurve::KeyIncLeftDerivative(int index, float increment) {
    CandidateClear();
    if (index < 1 || !KeyGetAttr(index - 1)->IsCubicUser()) return;
    KeySetData(index - 1, eKFCurveNextLeftSlope,
               KeyGetAttr(index - 1)->GetFloat(eKFCurveNextLeftSlope) + increment);
}

void KFCurve::KeyMultDerivative(int index, float factor) {
    if (!(KeyGetFlags(index) & (kKeyUser | kKeyBreak))) return;
    KFCurveModify modify(*this);
    // Both slopes are read before either is written, because setting the left one of an unbroken
    // user key also sets the right one. On the last key the right slope is borrowed from the left,
    // so only the left is scaled.
    const float right = KeyGetRightDerivative(index);
    const float left = KeyGetLeftDerivative(index);
    if (index < mKeyCount - 1) KeySetRightDerivative(index, right * factor);
    KeySetLeftDerivative(index, left * factor);
}

// --- Slopes that overshoot ---

std::vector<KFCurveAutoSlope> KFCurve::KeyGetOvershoots(int first, int last) const {
    // The slopes of an end with keys beyond it also depend on keys that stay as they are: a scaling that set
    // them couldn't be undone.
    if (first > 0) ++first;
    if (last < mKeyCount - 1) --last;
    // Records slopes and not the stored auto values, so that KeySetOvershoots can turn them back
    // once the values around have been scaled. The narrowed range may be empty: first and last
    // both 3 on a curve of ten keys become 4 and 2, and nothing is collected.
    std::vector<KFCurveAutoSlope> slopes;
    const auto overshoots = [](float value) { return std::abs(value) > kAutoOvershootAt; };
    for (int i = first; i <= last; ++i) {
        const KPriFCurveKeyAttr& attr = *KeyGetAttr(i);
        const float right = attr.GetFloat(eKFCurveRightSlope);
        // The word is compared before its meaning is known; the tests for the last key and for an
        // auto tangent then reject words that aren't auto values in use.
        if (i < mKeyCount - 1 && overshoots(right) && attr.IsCubicAuto())
            slopes.push_back({i, false, RightSlopeOf(i, right)});
        if (i == 0) continue;
        const KPriFCurveKeyAttr& previous = *KeyGetAttr(i - 1);
        const float left = previous.GetFloat(eKFCurveNextLeftSlope);
        if (overshoots(left) && previous.IsCubic() && !previous.IsCubicTCB() &&
            (attr.IsCubic() ? attr : previous).IsCubicAuto())
            slopes.push_back({i, true, LeftSlopeOf(i, left)});
    }
    return slopes;
}

// The list refers to keys by index, so no key may be added, removed or moved past another between
// collecting the slopes and this call. The auto value is computed against the present neighbours,
// with the slope multiplied by the factor.
void KFCurve::KeySetOvershoots(const std::vector<KFCurveAutoSlope>& slopes, double factor) {
    for (const auto& [key, isLeft, slope] : slopes) {
        const auto value =
            static_cast<float>(KFCURVE_ComputeOvershootForKey(slope * factor, this, key, isLeft));
        // Beside a key that isn't a number it stays, so that the curve can be mended.
        if (!std::isfinite(value)) continue;
        KeySetData(isLeft ? key - 1 : key, isLeft ? eKFCurveNextLeftSlope : eKFCurveRightSlope, value);
    }
}

// --- Auto values ---

float KFCurve::KeyGetRightAuto(int index, bool applyClamp) const {
    const KPriFCurveKeyAttr& attr = *KeyGetAttr(index);
    if (attr.IsCubicAuto()) {
        // Without applyClamp the flags stay false and an auto key returns its stored word. A
        // clamped side falls through to the end instead, which returns the auto value that belongs
        // to a flat slope.
        bool left = false, right = false;
        if (applyClamp) IsClamped(index, left, right);
        if (!right) return attr.GetFloat(eKFCurveRightSlope);
    } else if (index >= mKeyCount - 1) {
        return 0.0f;
    }
    return RightAutoOf(index, KeyGetRightDerivative(index));
}

float KFCurve::KeyGetLeftAuto(int index, bool applyClamp) const {
    const KPriFCurveKeyAttr& attr = *KeyGetAttr(index);
    // The first key has no key before it to hold a left tangent, so an auto key answers with its
    // own right value.
    if (index < 1) return attr.IsCubicAuto() ? attr.GetFloat(eKFCurveRightSlope) : 0.0f;
    const KPriFCurveKeyAttr& previous = *KeyGetAttr(index - 1);
    if (previous.IsConstant()) return 0.0f;
    if (previous.IsLinear()) return 100.0f;
    if (attr.IsCubicAuto()) {
        bool left = false, right = false;
        if (applyClamp) IsClamped(index, left, right);
        if (!left) {
            if (!previous.IsCubicTCB()) return previous.GetFloat(eKFCurveNextLeftSlope);
            return (attr.mFlags & kKeyBreak) ? 100.0f : -attr.GetFloat(eKFCurveRightSlope);
        }
    }
    return LeftAutoOf(index, KeyGetLeftDerivative(index));
}

void KFCurve::KeySetRightAuto(int index, float value) {
    KFCurveModify modify(*this);
    const KPriFCurveKeyAttr& attr = *KeyGetAttr(index);
    if (attr.IsCubicAuto()) {
        // Stored as it is, without a conversion, so it works on the last key too. The user case
        // below needs the following key to turn the value into a slope.
        KeySetData(index, eKFCurveRightSlope, value);
    } else if (attr.IsCubicUser() && index < mKeyCount - 1) {
        KeySetData(index, eKFCurveRightSlope, RightSlopeOf(index, value));
    }
}

void KFCurve::KeySetLeftAuto(int index, float value) {
    if (index < 1 || index > mKeyCount) return;
    KFCurveModify modify(*this);
    const KPriFCurveKeyAttr& previous = *KeyGetAttr(index - 1);
    const KPriFCurveKeyAttr* attr = index < mKeyCount ? KeyGetAttr(index) : nullptr;
    // With no key at index yet, the value is kept as an auto value. This also guards the pointer:
    // in the auto case below, attr is read only when nextIsAuto is false, and then it isn't null.
    const bool nextIsAuto = !attr || (attr->IsCubic() && (attr->mFlags & kKeyAuto));
    if (!previous.IsCubic()) {
        KeySetData(index - 1, eKFCurveNextLeftSlope, value);
    } else if (previous.IsCubicAuto()) {
        const bool isAuto = nextIsAuto || !attr->IsCubic();
        KeySetData(index - 1, eKFCurveNextLeftSlope, isAuto ? value : LeftSlopeOf(index, value));
    } else if (previous.IsCubicUser()) {
        KeySetData(index - 1, eKFCurveNextLeftSlope, nextIsAuto ? value : LeftSlopeOf(index, value));
    }
    if (attr && IsPlainUser(*attr)) KeySetRightAuto(index, value);
}

// Both the auto and the clamp bits are required; otherwise neither side is clamped. Being level
// with one neighbour flattens both sides of an unbroken key, but only the facing side of a broken
// one. For cubic keys with values 5, 5 and 9, the middle one is clamped on both sides when
// unbroken and only on the left when broken.
void KFCurve::IsClamped(int index, bool& left, bool& right) const {
    constexpr double kTolerance = 0.0001;
    left = right = false;
    const std::uint32_t flags = KeyGetFlags(index);
    if ((flags & (kKeyAuto | kKeyClamp)) != (kKeyAuto | kKeyClamp)) return;
    const bool isBroken = (flags & kKeyBreak) != 0;
    // Only a cubic segment before the key has a tangent to flatten, so a linear or constant one
    // leaves the left side unclamped in both tests below.
    const bool previousIsCubic = index > 0 && KeyGetInterpolation(index - 1) == kKeyCubic;
    const float value = KeyGetValue(index);
    if (previousIsCubic && std::abs(double{value - KeyGetValue(index - 1)}) <= kTolerance) {
        left = true;
        right = !isBroken;
        if (!isBroken) return;
    }
    if (index < mKeyCount - 1 && std::abs(double{value - KeyGetValue(index + 1)}) <= kTolerance) {
        right = true;
        left = left || (!isBroken && previousIsCubic);
    }
}

// --- Interpolation and tangent mode of the whole curve ---

void KFCurve::ChangeTangents(bool selectedOnly, std::uint32_t mask, std::uint32_t target) {
    KFCurveModify modify(*this);
    // Goes from the last key to the first, so key i + 1 already has its new mode when its left
    // tangent is taken and returned. The left slope of key i is first stored for the present mode
    // of key i - 1; if that key changes in its turn, it is read again before its words are
    // cleared.
    for (int i = mKeyCount - 1; i >= 0; --i) {
        const std::uint32_t flags = KeyGetFlags(i);
        // A key already in the wanted state is skipped whole, so its stored tangents aren't
        // converted back and forth.
        if ((selectedOnly && !(flags & kKeySelected)) || (flags & mask) == target) continue;
        const bool hasNext = i < mKeyCount - 1;
        // All slopes are read before the attribute changes, because the flags and the two words
        // cleared below decide what the getters return.
        const float left = KeyGetLeftDerivative(i);
        const float right = KeyGetRightDerivative(i);
        const float nextLeft = hasNext ? TakeLeftTangent(i + 1).mDerivative : 0.0f;

        KPriFCurveKeyAttr& attr = KeyAttrEdit(i);
        attr.mData[0] = attr.mData[1] = 0;
        if (mask == kKeyInterpolationMask) {
            attr.SetInterpolation(target);
        } else {
            // The bits for a mode depend on the interpolation, so they are built from the key's
            // own, which stays as it is here.
            attr.mFlags =
                (attr.mFlags & ~kKeyTangentModeMask) | TangentModeBits(attr.Interpolation(), target);
        }
        attr.mFlags &= ~kKeyShowMask;
        CallbackAddEvent(eKFCurveEventKeyAttribute, i);
        // What the key before holds for this one may now mean something else.
        KeySetLeftDerivative(i, left);
        if (!hasNext) continue;
        KeySetFlags(i + 1, kKeyShowMask, 0, eKFCurveEventSelection);
        // Must come after the left slope: on an unbroken user key, setting the left one has just
        // overwritten the right one.
        KeySetRightDerivative(i, right);
        KeySetLeftDerivative(i + 1, nextLeft);
    }
}

void KFCurve::KeyTangeantSetInterpolation(bool selectedOnly, unsigned int interpolation) {
    ChangeTangents(selectedOnly, kKeyInterpolationMask, interpolation);
}

void KFCurve::KeyTangeantSetMode(bool selectedOnly, unsigned int mode) {
    ChangeTangents(selectedOnly, kKeyTangentMask, mode);
}

void KFCurve::KeyTangeantHide() {
    KFCurveModify modify(*this);
    for (int i = 0; i < mKeyCount; ++i) {
        if (KeyGetFlags(i) & kKeyShowMask) KeyAttrEdit(i).mFlags &= ~kKeyShowMask;
    }
    CallbackAddEvent(eKFCurveEventSelection, -1);
}

// --- Weights and velocities ---

bool KFCurve::HasRight(int index, std::uint32_t flag) const {
    // The flag on the last key is kept for a key that may follow, but isn't reported, as no
    // segment starts there yet.
    if (index >= mKeyCount - 1) return false;
    const KPriFCurveKeyAttr& attr = *KeyGetAttr(index);
    return attr.IsCubic() && (attr.mFlags & flag) && (attr.mFlags & (kKeyAuto | kKeyUser | kKeyBreak));
}

bool KFCurve::KeyIsRightTangeantWeighted(int index) const {
    return HasRight(index, kKeyWeightedRight);
}
bool KFCurve::KeyIsRightTangeantVelocity(int index) const {
    return HasRight(index, kKeyVelocityRight);
}
bool KFCurve::KeyIsLeftTangeantWeighted(int index) const {
    // A TCB key has its bias where others have weights.
    return index > 0 && (KeyGetFlags(index - 1) & kKeyWeightedNextLeft) &&
           !KeyGetAttr(index - 1)->IsCubicTCB();
}
bool KFCurve::KeyIsLeftTangeantVelocity(int index) const {
    return index > 0 && (KeyGetFlags(index - 1) & kKeyVelocityNextLeft);
}

float KFCurve::KeyGetRightTangeantWeight(int index) const {
    if (!KeyIsRightTangeantWeighted(index)) return kKeyUnweighted;
    return KeyGetAttr(index)->GetFraction(eKFCurveRightWeight);
}
float KFCurve::KeyGetLeftTangeantWeight(int index) const {
    if (!KeyIsLeftTangeantWeighted(index)) return kKeyUnweighted;
    return KeyGetAttr(index - 1)->GetFraction(eKFCurveNextLeftWeight);
}
float KFCurve::KeyGetRightTangeantVelocity(int index) const {
    if (!KeyIsRightTangeantVelocity(index)) return 0.0f;
    return KeyGetAttr(index)->GetFraction(eKFCurveRightVelocity);
}
float KFCurve::KeyGetLeftTangeantVelocity(int index) const {
    if (!KeyIsLeftTangeantVelocity(index)) return 0.0f;
    return KeyGetAttr(index - 1)->GetFraction(eKFCurveNextLeftVelocity);
}

void KFCurve::SetWeight(int owner, int which, float weight, bool adjustTangent) {
    KFCurveModify modify(*this);
    const std::uint32_t flag = which == eKFCurveRightWeight ? kKeyWeightedRight : kKeyWeightedNextLeft;
    // The flag goes on first and even when the stored weight is already equal, since the weight
    // has no effect while the flag is off.
    KeySetFlags(owner, flag, flag);
    if (adjustTangent) {
        KPriFCurveKeyAttr& attr = KeyAttrEdit(owner);
        float data[4];
        // The words are carried bit for bit into floats and back, as the helper works on floats. A
        // numeric conversion would spoil the packed weights and velocities.
        std::transform(attr.mData, attr.mData + 4, data,
                       [](std::uint32_t word) { return std::bit_cast<float>(word); });
        TangentWeightAndAdjustTangent(static_cast<EKFCurveDataIndex>(which), weight, data);
        std::transform(data, data + 4, attr.mData,
                       [](float word) { return std::bit_cast<std::uint32_t>(word); });
        CallbackAddEvent(eKFCurveEventKeyAttribute, owner);
    } else if (KeyGetAttr(owner)->GetFraction(which) != weight) {
        KeyAttrEdit(owner).SetPacked(which, KeyPackWeight(weight));
        CallbackAddEvent(eKFCurveEventKeyAttribute, owner);
    }
}

void KFCurve::SetVelocity(int owner, int which, float velocity) {
    KFCurveModify modify(*this);
    const std::uint32_t flag = which == eKFCurveRightVelocity ? kKeyVelocityRight : kKeyVelocityNextLeft;
    KeySetFlags(owner, flag, flag);
    // Returns only after the flag is set, so giving the velocity already stored still switches it
    // on.
    if (KeyGetAttr(owner)->GetFraction(which) == velocity) return;
    KeyAttrEdit(owner).SetPacked(which, KeyPackVelocity(velocity));
    CallbackAddEvent(eKFCurveEventKeyAttribute, owner);
}

// Whether the key may hold a right or a next-left weight or velocity. The last key does so for the one that
// follows.
static bool CanHoldRight(const KFCurve& curve, int index) {
    return index < curve.KeyGetCount() && curve.KeyGetAttr(index)->IsCubic();
}
static bool CanHoldNextLeft(const KFCurve& curve, int index) {
    return index >= 0 && curve.KeyGetAttr(index)->IsCubic() && !curve.KeyGetAttr(index)->IsCubicTCB();
}

void KFCurve::KeySetRightTangeantWeight(int index, float weight, bool adjustTangent) {
    if (CanHoldRight(*this, index) && !KeyGetAttr(index)->IsCubicTCB())
        SetWeight(index, eKFCurveRightWeight, weight, adjustTangent);
}
void KFCurve::KeySetLeftTangeantWeight(int index, float weight, bool adjustTangent) {
    if (CanHoldNextLeft(*this, index - 1))
        SetWeight(index - 1, eKFCurveNextLeftWeight, weight, adjustTangent);
}
void KFCurve::KeySetRightTangeantVelocity(int index, float velocity) {
    // Unlike the weight, a right velocity is accepted on a TCB key too, so there is no further
    // test here.
    if (CanHoldRight(*this, index)) SetVelocity(index, eKFCurveRightVelocity, velocity);
}
void KFCurve::KeySetLeftTangeantVelocity(int index, float velocity) {
    if (CanHoldNextLeft(*this, index - 1)) SetVelocity(index - 1, eKFCurveNextLeftVelocity, velocity);
}

void KFCurve::KeySetRightTangeantWeightedMode(int index, bool weighted) {
    // Only the flag changes. The stored weight stays behind it, so switching weighting off and on
    // again brings back the former weight, while the getter returns kKeyUnweighted in between.
    if (CanHoldRight(*this, index)) KeySetFlags(index, kKeyWeightedRight, weighted ? kKeyWeightedRight : 0);
}
void KFCurve::KeySetRightTangeantVelocityMode(int index, bool velocity) {
    if (CanHoldRight(*this, index)) KeySetFlags(index, kKeyVelocityRight, velocity ? kKeyVelocityRight : 0);
}
void KFCurve::KeySetLeftTangeantWeightedMode(int index, bool weighted) {
    if (index < 1 || !KeyGetAttr(index - 1)->IsCubic()) return;
    KeySetFlags(index - 1, kKeyWeightedNextLeft, weighted ? kKeyWeightedNextLeft : 0);
}
void KFCurve::KeySetLeftTangeantVelocityMode(int index, bool velocity) {
    if (index < 1 || !KeyGetAttr(index - 1)->IsCubic()) return;
    KeySetFlags(index - 1, kKeyVelocityNextLeft, velocity ? kKeyVelocityNextLeft : 0);
}

// --- Tangent records ---

KFCurveTangeantInfo KFCurve::KeyGetRightDerivativeInfo(int index) const {
    // Holds the tangent both as a slope and as an auto value, so that the setter can use whichever
    // form the receiving key stores.
    KFCurveTangeantInfo info;
    info.mDerivative = KeyGetRightDerivative(index);
    info.mWeight = KeyGetRightTangeantWeight(index);
    info.mVelocity = KeyGetRightTangeantVelocity(index);
    info.mAuto = KeyGetRightAuto(index);
    info.mWeighted = KeyIsRightTangeantWeighted(index);
    info.mHasVelocity = KeyIsRightTangeantVelocity(index);
    return info;
}

KFCurveTangeantInfo KFCurve::KeyGetLeftDerivativeInfo(int index) const {
    KFCurveTangeantInfo info;
    info.mDerivative = KeyGetLeftDerivative(index);
    info.mWeight = KeyGetLeftTangeantWeight(index);
    info.mVelocity = KeyGetLeftTangeantVelocity(index);
    info.mAuto = KeyGetLeftAuto(index);
    info.mWeighted = KeyIsLeftTangeantWeighted(index);
    info.mHasVelocity = KeyIsLeftTangeantVelocity(index);
    return info;
}

// The key's content with the weight and the velocity of one side taken from a tangent record.
static KFCurveKeyContent WithTangent(KFCurveKeyContent content, const KFCurveTangeantInfo& info, bool left) {
    const int weight = left ? eKFCurveNextLeftWeight : eKFCurveRightWeight;
    const int velocity = left ? eKFCurveNextLeftVelocity : eKFCurveRightVelocity;
    const std::uint32_t weighted = left ? kKeyWeightedNextLeft : kKeyWeightedRight;
    const std::uint32_t moving = left ? kKeyVelocityNextLeft : kKeyVelocityRight;
    // A TCB key keeps its bias where others keep weights.
    if (!content.IsCubicTCB()) {
        // A stored fraction doesn't always survive the way back through its units.
        if (content.GetFraction(weight) != info.mWeight)
            content.SetPacked(weight, KeyPackWeight(info.mWeight));
        if (content.GetFraction(velocity) != info.mVelocity) {
            content.SetPacked(velocity, KeyPackVelocity(info.mVelocity));
        }
    }
    // Both flags are cleared before those of the record are added, so a tangent without weight or
    // velocity switches them off on the key.
    content.mFlags &= ~(weighted | moving);
    content.mFlags |= (info.mWeighted ? weighted : 0) | (info.mHasVelocity ? moving : 0);
    return content;
}

void KFCurve::KeySetRightDerivativeInfo(int index, const KFCurveTangeantInfo& info, bool forceDerivative) {
    if (KeyGetAttr(index)->IsCubicTCB()) return;
    KFCurveModify modify(*this);
    if (KeyGetAttr(index)->IsCubic()) KeyAttrReplace(index, WithTangent(*KeyGetAttr(index), info, false));
    // By default an auto key takes the auto value, whose slope follows its neighbours. With
    // forceDerivative the slope is kept instead and converted against the present neighbours. The
    // attribute is fetched again because it may just have been replaced.
    if (!forceDerivative && KeyGetAttr(index)->IsCubicAuto()) {
        KeySetRightAuto(index, info.mAuto);
    } else {
        KeySetRightDerivative(index, info.mDerivative);
    }
}

void KFCurve::KeySetLeftDerivativeInfo(int index, const KFCurveTangeantInfo& info, bool forceDerivative) {
    if (index < 1 || index >= mKeyCount || KeyGetAttr(index)->IsCubicTCB()) return;
    KFCurveModify modify(*this);
    const int owner = index - 1;
    if (KeyGetAttr(owner)->IsCubic()) KeyAttrReplace(owner, WithTangent(*KeyGetAttr(owner), info, true));
    // Fetched only after KeyAttrReplace, so that both references show the content just written.
    const KPriFCurveKeyAttr& attr = *KeyGetAttr(index);
    const KPriFCurveKeyAttr& previous = *KeyGetAttr(owner);
    const bool isAuto = attr.IsCubic() ? (attr.mFlags & kKeyAuto) != 0
                                       : previous.IsCubic() && (previous.mFlags & kKeyAuto) != 0;
    if (isAuto && !forceDerivative) {
        KeySetLeftAuto(index, info.mAuto);
    } else {
        KeySetLeftDerivative(index, info.mDerivative);
    }
}

KFCurveTangeantInfo KFCurve::TakeLeftTangent(int index) const {
    // An index outside the curve gives an empty record, and ReturnLeftTangent ignores such an
    // index, so the pair can be called around an edit without testing for the ends.
    if (index < 0 || index >= mKeyCount) return {};
    KFCurveTangeantInfo left = KeyGetLeftDerivativeInfo(index);
    if (index == 0) return left;
    const KPriFCurveKeyAttr& previous = *KeyGetAttr(index - 1);
    const KPriFCurveKeyAttr& attr = *KeyGetAttr(index);
    if (!previous.IsCubic()) {
        // A straight or stepped segment shows nothing of the key's own tangent, which is one line when
        // unbroken.
        left.mAuto = 0.0f;
        if (index < mKeyCount - 1 && IsPlainUser(attr)) left.mDerivative = KeyGetRightDerivative(index);
    } else if (!attr.IsCubic()) {
        // What a slope would be as an auto value holds among its present neighbours alone.
        left.mAuto = previous.IsCubicAuto() ? previous.GetFloat(eKFCurveNextLeftSlope) : 0.0f;
    }
    return left;
}

void KFCurve::ReturnLeftTangent(int index, const KFCurveTangeantInfo& left) {
    if (index < 1 || index >= mKeyCount) return;
    KFCurveModify modify(*this);
    // The right slope must not follow: the curve after the key stays as it is.
    const float right = KeyGetAttr(index)->GetFloat(eKFCurveRightSlope);
    KeySetLeftDerivativeInfo(index, left);
    // Puts back the raw word, which is right whether it holds a slope, an auto value or a TCB
    // parameter.
    KeySetData(index, eKFCurveRightSlope, right);
}

// --- Bezier handles: the value a third of the way along the tangent ---

float KFCurve::KeyGetRightBezierTangeant(int index) const {
    if (mKeyCount == 0) return 0.0f;
    // No segment follows the last key, so the handle rests on its value. An index past the end
    // gives the same.
    if (index >= mKeyCount - 1) return KeyGetValue(mKeyCount - 1);
    const KPriFCurveKeyAttr& attr = *KeyGetAttr(index);
    if (attr.IsConstant()) return KeyGetValue(index);
    if (!attr.IsCubic() && !attr.IsLinear()) return 0.0f;
    const auto seconds = static_cast<float>((KeyGetTime(index + 1) - KeyGetTime(index)).GetSecondDouble());
    // With value 1, slope 3 and two seconds to the next key, the handle is 1 + 3 * 2 / 3 = 3.
    return KeyGetValue(index) + KeyGetRightDerivative(index) * seconds / 3.0f;
}

float KFCurve::KeyGetLeftBezierTangeant(int index) const {
    if (mKeyCount == 0) return 0.0f;
    if (index < 1 || mKeyCount == 1) return KeyGetValue(0);
    const KPriFCurveKeyAttr& previous = *KeyGetAttr(index - 1);
    if (previous.IsConstant()) return KeyGetValue(index);
    if (!previous.IsCubic() && !previous.IsLinear()) return 0.0f;
    const auto seconds = static_cast<float>((KeyGetTime(index) - KeyGetTime(index - 1)).GetSecondDouble());
    // The handle lies before the key, so the slope is subtracted: value 10, slope 3 and a gap of
    // two seconds give 8.
    return KeyGetValue(index) - KeyGetLeftDerivative(index) * seconds / 3.0f;
}

void KFCurve::KeySetRightBezierTangeant(int index, float handle) {
    if (index >= mKeyCount - 1) return;
    const double seconds = (KeyGetTime(index + 1) - KeyGetTime(index)).GetSecondDouble();
    // Keys at the same time have no slope that could reach the handle, so the tangent stays as it
    // is.
    if (seconds == 0.0) return;
    // The inverse of the getter: handle 3, value 1 and two seconds give 3 * 2 / 2 = 3. How the
    // slope is stored, or whether it is ignored, is left to KeySetRightDerivative.
    KeySetRightDerivative(index, static_cast<float>(3.0 * (handle - KeyGetValue(index)) / seconds));
}

void KFCurve::KeySetLeftBezierTangeant(int index, float handle) {
    if (index < 1) return;
    const double seconds = (KeyGetTime(index) - KeyGetTime(index - 1)).GetSecondDouble();
    if (seconds == 0.0) return;
    // The difference is turned round because the handle lies before the key: value 10 and handle 8
    // over two seconds give 3. On an unbroken user key the right slope changes with it.
    KeySetLeftDerivative(index, static_cast<float>(3.0 * (KeyGetValue(index) - handle) / seconds));
}

}  // namespace fbxsdk
