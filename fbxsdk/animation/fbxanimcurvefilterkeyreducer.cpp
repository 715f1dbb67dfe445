#include "fbxsdk/animation/fbxanimcurvefilterkeyreducer.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvefilterkeysync.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurveutils.h"

namespace fbxsdk {

using Def = FbxAnimCurveDef;

namespace {

// Bounds the error of a source against one cubic segment, block by block. Most blocks can't hold the largest
// error then, and reducing takes time in proportion to the keys even where each range loses but one of them.
class ErrorBounds {
public:
    explicit ErrorBounds(const FbxAnimCurve& source) {
        const int count = source.KeyGetCount();
        for (int i = 0; i < count; ++i) {
            const float value = source.KeyGetValue(i);
            if (i % kBlock == 0) mBlocks.push_back({source.KeyGetTime(i).GetSecondDouble(), value, value});
            mBlocks.back().mLow = std::min(mBlocks.back().mLow, value);
            mBlocks.back().mHigh = std::max(mBlocks.back().mHigh, value);
        }
        mBlocks.push_back({source.KeyGetTime(count - 1).GetSecondDouble(), 0.0f, 0.0f});
    }

    // The largest squared error of the keys in [from, to) against the two keys of the segment, and the first
    // key that has it. `scan` looks at all keys of a part of the range.
    template <typename Scan>
    double FindWorst(const KFCurve& segment, int from, int to, int& index, Scan scan) {
        const int firstBlock = from / kBlock;
        const int lastBlock = (to - 1) / kBlock;
        if (lastBlock - firstBlock < 2) return scan(from, to, index);
        const auto scanBlock = [&](int block, int& key) {
            return scan(std::max(from, block * kBlock), std::min(to, (block + 1) * kBlock), key);
        };
        // What the most promising block reaches rules out most of the others.
        SetSegment(segment);
        int promising = firstBlock;
        float promise = 0.0f;
        for (int block = firstBlock; block <= lastBlock; ++block) {
            const float bound = mBlocks[block].mBound = LargestIn(block);
            if (bound > promise) {
                promise = bound;
                promising = block;
            }
        }
        const double reached = scanBlock(promising, index);
        double largest = 0.0;
        for (int block = firstBlock; block <= lastBlock; ++block) {
            const double bound = mBlocks[block].mBound;
            if (bound < reached || bound <= largest) continue;
            int key = from;
            const double error = scanBlock(block, key);
            if (!(error > largest)) continue;
            largest = error;
            index = key;
        }
        return largest;
    }

private:
    static constexpr int kBlock = 64;
    struct Block {
        double mSecond;  // of its first key
        float mLow, mHigh;
        float mBound = 0.0f;  // for the present segment
    };

    // Takes the segment between the two keys of the curve, neither of which has weights.
    void SetSegment(const KFCurve& curve) {
        mStart = curve.KeyGetTime(0).GetSecondDouble();
        mLength = curve.KeyGetTime(1).GetSecondDouble() - mStart;
        const double first = curve.KeyGetValue(0);
        const double last = curve.KeyGetValue(1);
        const double right = curve.KeyGetRightDerivative(0) * mLength;
        const double left = curve.KeyGetLeftDerivative(1) * mLength;
        mA = 2.0 * (first - last) + right + left;
        mB = 3.0 * (last - first) - 2.0 * right - left;
        mC = right;
        mD = first;
        // Where the cubic turns; without a turn these aren't numbers, or lie outside.
        const double root = std::sqrt(mB * mB - 3.0 * mA * mC);
        mTurns[0] = mA == 0.0 ? -mC / (2.0 * mB) : (-mB - root) / (3.0 * mA);
        mTurns[1] = mA == 0.0 ? mTurns[0] : (-mB + root) / (3.0 * mA);
        const bool isLevel = first == last && right == 0.0 && left == 0.0;
        // For the rounding of the curve's own evaluation, which a level one doesn't have.
        const double size = std::abs(first) + std::abs(last) + std::abs(right) + std::abs(left);
        mSlack = isLevel ? 0.0f : static_cast<float>(4e-6 * size);
    }

    // No key of the block has a larger squared error.
    float LargestIn(int block) const {
        const Block& keys = mBlocks[block];
        const double from = std::clamp((keys.mSecond - mStart) / mLength, 0.0, 1.0);
        const double to = std::clamp((mBlocks[block + 1].mSecond - mStart) / mLength, 0.0, 1.0);
        double low = std::min(At(from), At(to));
        double high = std::max(At(from), At(to));
        for (const double turn : mTurns) {
            if (!(turn > from && turn < to)) continue;
            low = std::min(low, At(turn));
            high = std::max(high, At(turn));
        }
        const float above = keys.mHigh - static_cast<float>(low);
        const float below = static_cast<float>(high) - keys.mLow;
        const float error = std::max(above, below) + mSlack;
        return error * error;
    }

    double At(double u) const { return ((mA * u + mB) * u + mC) * u + mD; }

    std::vector<Block> mBlocks;
    double mStart = 0.0, mLength = 0.0;
    double mA = 0.0, mB = 0.0, mC = 0.0, mD = 0.0;
    double mTurns[2] = {};
    float mSlack = 0.0f;
};

FbxTime TimeToNext(const FbxAnimCurve& source, int key) {
    return source.KeyGetTime(key + 1) - source.KeyGetTime(key);
}

// Whether the source holds one value from this key to the next one.
bool IsStep(const FbxAnimCurve& source, int key) {
    return source.KeyGetInterpolation(key) == Def::eInterpolationConstant;
}

// Whether a step begins or ends at a key inside the curve. Between two that show the same value none does.
bool IsStepEnd(const FbxAnimCurve& source, int key) {
    if (!IsStep(source, key - 1) || !IsStep(source, key))
        return IsStep(source, key - 1) || IsStep(source, key);
    const Def::EConstantMode mode = source.KeyGetConstantMode(key);
    const int shown = mode == Def::eConstantNext ? key + 1 : key;
    return source.KeyGetConstantMode(key - 1) != mode ||
           source.KeyGetValue(shown - 1) != source.KeyGetValue(shown);
}

// Makes a reduced key hold its value, or the next one's, where the source's key does.
void TakeStep(KFCurveKey& key, const FbxAnimCurve& source, int index) {
    if (IsStep(source, index))
        key.mFlags = kKeyConstant | static_cast<std::uint32_t>(source.KeyGetConstantMode(index));
}

}  // namespace

bool FbxAnimCurveFilterKeyReducer::Apply(FbxAnimCurve** curves, int count, FbxStatus* status) {
    if (count < 1) return false;
    const bool isDone = FbxAnimCurveFilter::Apply(curves, count, nullptr);
    // More keys would change rotations by quaternions, too.
    std::vector<FbxAnimCurve*> reduced;
    std::remove_copy_if(curves, curves + count, std::back_inserter(reduced),
                        [](FbxAnimCurve* curve) { return IsByQuaternions(*curve); });
    if (reduced.size() < 2 || !mKeySync) return isDone;
    FbxAnimCurveFilterKeySync sync;
    sync.SetStartTime(mStart);
    sync.SetStopTime(mStop);
    return sync.Apply(reduced.data(), static_cast<int>(reduced.size()), status);
}

bool FbxAnimCurveFilterKeyReducer::Apply(FbxAnimCurve& curve, FbxStatus* status) {
    if (status) status->Clear();
    if (IsByQuaternions(curve)) return true;
    const int count = curve.KeyGetCount();
    if (count < 2) return Fail(status, "No key were changed by filter");
    const FbxTime start = std::max(mStart, curve.KeyGetTime(0));
    const FbxTime stop = std::min(mStop, curve.KeyGetTime(count - 1));
    if (stop <= start) return Fail(status, "Invalid Time Span. No key were changed by filter");
    const WorkingCurve reduced = CopyOf(curve, "temp", false);
    const WorkingCurve before = CopyOf(curve, "temp1");
    if (!reduced || !before) return false;
    KeyReducer(curve, *reduced, start, stop);
    // Where the range ends inside the curve, merging takes the kind of its last key from here. An auto
    // tangent would turn with its new neighbour.
    KFCurve& keys = *before->GetKFCurve();
    const int last = GetStopKey(curve);
    if (keys.KeyGetAttr(last)->IsCubicAuto()) {
        keys.CandidateSet(keys.KeyGetTime(last), keys.KeyGetValue(last));
        keys.CandidateKey(nullptr, kKeyCubic, kKeyUser | kKeyBreak);
    }
    KFCurveUtils::Merge(keys, *reduced->GetKFCurve(), *curve.GetKFCurve());
    return true;
}

bool FbxAnimCurveFilterKeyReducer::KeyReducer(FbxAnimCurve& source, FbxAnimCurve& target, FbxTime start,
                                              FbxTime stop) {
    // A damaged file can hold keys out of order, and then no time between them is certain to be found.
    const int end = source.KeyGetCount() - 1;
    const int first = std::clamp(static_cast<int>(std::floor(source.KeyFind(start))), 0, end);
    const int last = std::clamp(static_cast<int>(std::ceil(source.KeyFind(stop))), 0, end);
    target.KeySet(0, source.KeyGetTime(first), source.KeyGetValue(first), Def::eInterpolationCubic,
                  Def::eTangentUser, source.KeyGetRightDerivative(first), source.KeyGetLeftDerivative(last));
    // An auto tangent would turn with each new neighbour. The right side is level, since the source's slope
    // would swing past a key that comes behind the curve; inside it, merging brings the source's right side
    // back.
    target.KeySet(1, source.KeyGetTime(last), source.KeyGetValue(last), Def::eInterpolationCubic,
                  static_cast<Def::ETangentMode>(Def::eTangentUser | Def::eTangentBreak));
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
    ErrorBounds bounds(source);
    FbxTime shortest = kFbxTimeInfinite;
    for (int key = first; key < last; ++key)
        shortest = std::min(shortest, TimeToNext(source, key));
    std::vector<Chosen> chosen{{first, keys.KeyGet(0), 1}, {last, keys.KeyGet(1), -1}};
    // The new key passes through the source with the source's slopes; its attribute also describes the left
    // side of the key after it. Returns its place among the chosen ones.
    const auto choose = [&](int index, int before) {
        const float leftSlope = source.KeyGetLeftDerivative(index);
        const float rightSlope = source.KeyGetRightDerivative(index);
        KFCurveKey key{KFCurveKeyContent::Default(), source.KeyGetTime(index), source.KeyGetValue(index)};
        key.mFlags = kKeyCubic | kKeyUser | (leftSlope == rightSlope ? 0 : kKeyBreak);
        TakeStep(key, source, index);
        key.SetFloat(eKFCurveRightSlope, rightSlope);
        key.mData[eKFCurveNextLeftSlope] = chosen[before].mKey.mData[eKFCurveNextLeftSlope];
        chosen[before].mKey.SetFloat(eKFCurveNextLeftSlope, leftSlope);
        const int place = static_cast<int>(chosen.size());
        chosen.push_back({index, key, std::exchange(chosen[before].mNext, place)});
        return place;
    };
    TakeStep(chosen[0].mKey, source, first);
    TakeStep(chosen[1].mKey, source, last);
    // A list, because the ranges may be nested as deep as there are keys.
    std::vector<Range> ranges{{0, 0}};
    // Steps stay as they are.
    for (int key = first + 1; key < last; ++key)
        if (IsStepEnd(source, key)) ranges.push_back({choose(key, ranges.back().mChosen), 0});
    while (!ranges.empty()) {
        const Range range = ranges.back();
        ranges.pop_back();
        const int before = range.mChosen;
        const int after = chosen[before].mNext;
        const int from = chosen[before].mIndex;
        const int to = chosen[after].mIndex;
        if (IsStep(source, from)) continue;
        keys.KeyClear();
        keys.KeySet(0, chosen[before].mKey);
        // Keys that a damaged file holds out of order.
        if (!keys.KeySet(1, chosen[after].mKey)) continue;
        int worst = from;
        const auto scan = [&](int begin, int end, int& key) {
            return FindMaxError(source, target, begin, end, key);
        };
        if (!(bounds.FindWorst(keys, from, to, worst, scan) > mPrecision * mPrecision))
            worst = FindStray(source, target, from, to, shortest);
        if (worst == from) continue;

        const int middle = choose(worst, before);
        if (to - worst >= 2) ranges.push_back({middle, range.mDepth + 1});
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

int FbxAnimCurveFilterKeyReducer::FindStray(FbxAnimCurve& source, FbxAnimCurve& target, int first, int last,
                                            FbxTime shortest) {
    // Below zero where a damaged file holds keys out of order.
    if (last - first < 2 || shortest < FbxTime(0)) return first;
    // From the middle on: if each key parted the range near an end, time would grow with their square.
    for (int before = (first + last) / 2; before >= first; --before) {
        for (const int key : {before, first + last - before}) {
            if (key == last || TimeToNext(source, key) <= shortest * 2) continue;
            const FbxTime middle = source.KeyGetTime(key) + TimeToNext(source, key) / 2;
            int hint = key;
            const float difference = target.Evaluate(middle) - source.Evaluate(middle, &hint);
            if (!(difference * difference > mPrecision * mPrecision)) continue;
            // Another key at the time of an end of the range would not stay.
            const int kept = source.KeyGetTime(key) > source.KeyGetTime(first) ? key : key + 1;
            if (source.KeyGetTime(kept) < source.KeyGetTime(last)) return kept;
        }
    }
    return first;
}

void FbxAnimCurveFilterKeyReducer::Reset() {
    *this = FbxAnimCurveFilterKeyReducer();
}

}  // namespace fbxsdk
