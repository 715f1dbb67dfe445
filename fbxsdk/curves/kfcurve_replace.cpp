// Replacing the keys of a time range by those of another curve.
#include <algorithm>
#include <cmath>

#include "fbxsdk/curves/kfcurve.h"

namespace fbxsdk {

static constexpr FbxTime kTick(1);

struct KFCurve::Replacement {
    // Added to the copied values and to the values after the range; a mirrored value is subtracted from it.
    float mOffsetIn = 0.0f;
    float mOffsetOut = 0.0f;
    bool mMirrorIn = false;
    bool mMirrorOut = false;
    // The values of a quaternion are multiplied by a blend of the two.
    bool mIsQuaternion = false;
    float mScaleStart = 1.0f;
    float mScaleStop = 1.0f;
};

// Puts the source's keys in, all into the same gap: this curve has no key between them, at most one at the
// time of the first. Returns the index of that.
int KFCurve::InsertKeys(const KFCurve& source, int first, int last, FbxTime offset) {
    const int count = last - first + 1;
    const Place place = mKeyCount > 0 ? Locate(source.KeyGetTime(first) + offset, nullptr) : Place{0, false};
    InitBuffers(mKeyCount + count, false);
    OpenGap(place.mIndex + place.mOnKey, count - place.mOnKey);
    for (int i = 0; i < count; ++i) {
        const KFCurveKeyRecord& key = source.KeyRecord(first + i);
        Record(place.mIndex + i).mTime = key.mTime + offset;
        Record(place.mIndex + i).mValue = key.mValue;
        RefAttr(place.mIndex + i, key.mAttr);
    }
    CallbackAddEvent(eKFCurveEventKeyAdd, place.mIndex);
    CallbackAddEvent(eKFCurveEventKeyAdd, place.mIndex + count - 1);
    return place.mIndex;
}

// Adds an offset to the values of keys, or turns them upside down about half of it.
void KFCurve::ShiftKeys(int first, int last, float offset, bool mirror) {
    if (!(std::abs(offset) > 1e-6f) || first > last) return;
    for (int i = first; i <= last; ++i) {
        if (mirror) {
            MirrorKey(i, offset);
        } else {
            KeySetValue(i, KeyGetValue(i) + offset);
        }
    }
    if (mirror && first > 0) NegateSlope(first - 1, eKFCurveNextLeftSlope);
}

void KFCurve::ScaleKeys(int first, int last, FbxTime start, FbxTime stop, const Replacement& how) {
    const float span = static_cast<float>((stop - start).Get());
    for (int i = first; i <= last; ++i) {
        const float blend = span > 0.0f ? static_cast<float>((KeyGetTime(i) - start).Get()) / span : 0.0f;
        KeySetValue(i, KeyGetValue(i) * (blend * how.mScaleStop + (1.0f - blend) * how.mScaleStart));
    }
}

// Turns the value of a key upside down about half the offset, and its slopes with it.
void KFCurve::MirrorKey(int index, float offset) {
    KeySetValue(index, offset - KeyGetValue(index));
    NegateSlope(index, eKFCurveRightSlope);
    NegateSlope(index, eKFCurveNextLeftSlope);
}

void KFCurve::NegateSlope(int index, int word) {
    const KPriFCurveKeyAttr& attr = *KeyGetAttr(index);
    if (attr.IsCubicUser()) KeySetData(index, word, -attr.GetFloat(word));
}

void KFCurve::ReplaceRange(KFCurve* source, FbxTime start, FbxTime stop, bool useGivenSpan,
                           bool keyEndsWhenEmpty, FbxTime offset, const Replacement& how) {
    const int sourceCount = source->mKeyCount;
    if (mKeyCount == 0 && sourceCount == 0) return;
    KFCurveModify modify(*this);
    KeySort();
    source->KeySort();

    // The range, in this curve's time. An open end of an empty source reaches to this curve's own end.
    const KFCurve& owner = sourceCount > 0 ? *source : *this;
    const FbxTime shift = sourceCount > 0 ? offset : FbxTime(0);
    const FbxTime from = start == kFbxTimeMinusInfinite ? owner.KeyGetTime(0) : start;
    const FbxTime to = stop == kFbxTimeInfinite ? owner.KeyGetTime(owner.mKeyCount - 1) : stop;
    const FbxTime first = from + shift;
    const FbxTime last = to + shift;

    // The source keys to copy, and the span they cover.
    const int sourceFirst = sourceCount > 0 ? source->Locate(from, nullptr).mIndex : 0;
    const int sourceLast = sourceCount > 0 ? source->FirstAfter(to) - 1 : -1;
    const bool hasKeys = sourceFirst <= sourceLast;
    if (!useGivenSpan && hasKeys) {
        start = source->KeyGetTime(sourceFirst);
        stop = source->KeyGetTime(sourceLast);
    }

    // How this curve arrives at the range and leaves it.
    const int startIndex = mKeyCount > 0 ? Locate(first, nullptr).mIndex : 0;
    const float leftSlope = EvaluateLeftDerivative(first);
    const float rightSlope = EvaluateRightDerivative(last);

    // The key before the first one after the range describes how the curve arrives there, and will be
    // another.
    const int after = mKeyCount > 0 ? FirstAfter(last) : 0;
    const int keysAfter = mKeyCount - after;
    const bool hasArrival = after > 0 && keysAfter > 0;
    const KFCurveTangeantInfo arrival = TakeLeftTangent(after);
    if (mKeyCount > 0) {
        const int firstKey = how.mIsQuaternion ? FirstAfter(first) : Locate(first, nullptr).mIndex;
        // The key before the range describes how the curve arrives there, not behind it.
        const int before = hasKeys ? firstKey - 1 : -1;
        const KFCurveKey former = before >= 0 ? KeyGet(before) : KFCurveKey();
        if (firstKey < after) Delete(firstKey, after - 1);
        if (before >= 0) KeyAttrReplace(before, former);
    }
    if (!hasKeys) {
        if (keyEndsWhenEmpty)
            HoldRange(first, last, source->mValue, start != kFbxTimeMinusInfinite, stop != kFbxTimeInfinite);
        if (hasArrival) ReturnLeftTangent(mKeyCount - keysAfter, arrival);
        return;
    }

    CandidateClear();
    const int firstCopied = InsertKeys(*source, sourceFirst, sourceLast, offset);
    const int lastCopied = firstCopied + sourceLast - sourceFirst;
    ShiftKeys(firstCopied, lastCopied, how.mOffsetIn, how.mMirrorIn);
    if (how.mIsQuaternion) ScaleKeys(firstCopied, lastCopied, start + offset, stop + offset, how);

    if (hasArrival) ReturnLeftTangent(lastCopied + 1, arrival);
    ShiftKeys(lastCopied + 1, mKeyCount - 1, how.mOffsetOut, how.mMirrorOut);

    // Last: what an auto tangent holds for a slope depends on the values around it.
    constexpr std::uint32_t kSloped = kKeyAuto | kKeyUser;
    if (start != kFbxTimeMinusInfinite && startIndex < mKeyCount && KeyGetTime(startIndex) <= last) {
        const bool isBefore = KeyGetTime(startIndex) < first && startIndex + 1 < mKeyCount;
        const int index = isBefore ? startIndex + 1 : startIndex;
        if (how.mIsQuaternion || (KeyGetFlags(index) & kSloped)) {
            KeySetLeftDerivative(index, leftSlope);
        }
    }
    const bool goesOn = stop != kFbxTimeInfinite && lastCopied < mKeyCount - 1;
    if (goesOn && (KeyGetFlags(lastCopied) & kSloped))
        KeySetRightDerivative(lastCopied, how.mMirrorOut ? -rightSlope : rightSlope);
}

// Makes the range one level line between two keys, framed by keys that hold the curve where it is.
void KFCurve::HoldRange(FbxTime first, FbxTime last, float value, bool frameStart, bool frameStop) {
    int hint = 0;
    const auto keyAt = [this](FbxTime time, double keyValue, int* index) {
        CandidateSet(time, keyValue);
        CandidateKey(index, kKeyCubic, kKeyUser);
    };
    if (frameStart) keyAt(first - kTick, Evaluate(first - kTick, &hint), &hint);
    if (frameStop) keyAt(last + kTick, Evaluate(last + kTick, &hint), &hint);
    int startIndex = hint;
    keyAt(first, value, &startIndex);
    int stopIndex = startIndex;
    keyAt(last, value, &stopIndex);
    const auto level = [this](int index) {
        if (index > 0) KeySetData(index - 1, eKFCurveNextLeftSlope, 0.0f);
        KeySetData(index, eKFCurveRightSlope, 0.0f);
    };
    if (frameStart) level(startIndex);
    if (frameStop) level(stopIndex);
}

void KFCurve::Replace(KFCurve* source, FbxTime start, FbxTime stop, bool useGivenSpan, bool keyEndsWhenEmpty,
                      FbxTime offset) {
    ReplaceRange(source, start, stop, useGivenSpan, keyEndsWhenEmpty, offset, Replacement());
}

void KFCurve::ReplaceForEulerXYZ(KFCurve* source, FbxTime start, FbxTime stop, float offsetIn,
                                 float offsetOut, bool mirrorIn, bool mirrorOut, bool useGivenSpan,
                                 bool keyEndsWhenEmpty, FbxTime offset) {
    Replacement how;
    how.mOffsetIn = offsetIn;
    how.mOffsetOut = offsetOut;
    how.mMirrorIn = mirrorIn;
    how.mMirrorOut = mirrorOut;
    ReplaceRange(source, start, stop, useGivenSpan, keyEndsWhenEmpty, offset, how);
}

void KFCurve::ReplaceForQuaternion(KFCurve* source, FbxTime start, FbxTime stop, float scaleStart,
                                   float scaleStop, bool useGivenSpan, bool keyEndsWhenEmpty,
                                   FbxTime offset) {
    Replacement how;
    how.mIsQuaternion = true;
    how.mScaleStart = scaleStart;
    how.mScaleStop = scaleStop;
    ReplaceRange(source, start, stop, useGivenSpan, keyEndsWhenEmpty, offset, how);
}

}  // namespace fbxsdk
