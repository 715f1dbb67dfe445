// Replacing the keys of a time range by those of another curve.
#include <algorithm>
#include <cmath>

#include "fbxsdk/curves/kfcurve.h"

namespace fbxsdk {

static constexpr FbxTime kTick(1);

struct KFCurve::Replacement {
    enum EKind { eCopy, eEuler, eQuaternion } mKind = eCopy;
    // Euler: added to the copied values and to the values after the range; a mirrored value is subtracted
    // from it.
    float mOffsetIn = 0.0f;
    float mOffsetOut = 0.0f;
    bool mMirrorIn = false;
    bool mMirrorOut = false;
    // Quaternion: the copied values are multiplied by a blend of the two.
    float mScaleStart = 1.0f;
    float mScaleStop = 1.0f;

    static bool IsOffset(float offset) { return std::abs(offset) > 1e-6f; }
};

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
        const int firstKey =
            how.mKind == Replacement::eQuaternion ? FirstAfter(first) : Locate(first, nullptr).mIndex;
        if (firstKey < after) Delete(firstKey, after - 1);
    }
    if (!hasKeys) {
        if (keyEndsWhenEmpty)
            HoldRange(first, last, source->mValue, start != kFbxTimeMinusInfinite, stop != kFbxTimeInfinite);
        if (hasArrival) ReturnLeftTangent(mKeyCount - keysAfter, arrival);
        return;
    }

    CandidateClear();
    const bool isEuler = how.mKind == Replacement::eEuler;
    const bool isMoved = isEuler && Replacement::IsOffset(how.mOffsetIn);
    const int beforeCopied =
        (mKeyCount > 0 ? Locate(source->KeyGetTime(sourceFirst) + offset, nullptr).mIndex : 0) - 1;
    const float span = static_cast<float>((stop - start).Get());
    int hint = 0;
    for (int i = sourceFirst; i <= sourceLast; ++i) {
        const FbxTime time = source->KeyGetTime(i);
        const int index = KeyAdd(time + offset, source, i, &hint);
        if (isMoved && how.mMirrorIn) {
            MirrorKey(index, how.mOffsetIn);
        } else if (isMoved) {
            KeySetValue(index, KeyGetValue(index) + how.mOffsetIn);
        } else if (how.mKind == Replacement::eQuaternion) {
            const float blend = span > 0.0f ? static_cast<float>((time - start).Get()) / span : 0.0f;
            KeySetValue(index,
                        KeyGetValue(index) * (blend * how.mScaleStop + (1.0f - blend) * how.mScaleStart));
        }
    }
    if (isMoved && how.mMirrorIn && beforeCopied >= 0) NegateSlope(beforeCopied, eKFCurveNextLeftSlope);

    constexpr std::uint32_t kSloped = kKeyAuto | kKeyUser;
    if (start != kFbxTimeMinusInfinite && startIndex < mKeyCount && KeyGetTime(startIndex) <= last) {
        const bool isBefore = KeyGetTime(startIndex) < first && startIndex + 1 < mKeyCount;
        const int index = isBefore ? startIndex + 1 : startIndex;
        if (how.mKind == Replacement::eQuaternion || (KeyGetFlags(index) & kSloped)) {
            KeySetLeftDerivative(index, leftSlope);
        }
    }
    const bool goesOn = stop != kFbxTimeInfinite && hint < mKeyCount - 1;
    if (goesOn && (KeyGetFlags(hint) & kSloped)) KeySetRightDerivative(hint, rightSlope);
    if (hasArrival) ReturnLeftTangent(hint + 1, arrival);

    if (!isEuler || !Replacement::IsOffset(how.mOffsetOut)) return;
    for (int i = hint + 1; i < mKeyCount; ++i) {
        if (how.mMirrorOut) {
            MirrorKey(i, how.mOffsetOut);
        } else {
            KeySetValue(i, KeyGetValue(i) + how.mOffsetOut);
        }
    }
    if (how.mMirrorOut) NegateSlope(hint, eKFCurveNextLeftSlope);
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
    how.mKind = Replacement::eEuler;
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
    how.mKind = Replacement::eQuaternion;
    how.mScaleStart = scaleStart;
    how.mScaleStop = scaleStop;
    ReplaceRange(source, start, stop, useGivenSpan, keyEndsWhenEmpty, offset, how);
}

}  // namespace fbxsdk
