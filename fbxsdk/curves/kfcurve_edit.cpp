// Edits of many keys at once, and copies of whole curves.
#include <algorithm>
#include <cmath>
#include <cstring>
#include <memory>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurveglobals.h"

namespace fbxsdk {

// --- Moving and scaling ---

bool KFCurve::KeyMoveValueTo(bool selectedOnly, float value) {
    KFCurveModify modify(*this);
    // Evaluation falls back on the curve's own value only while there are no keys, so with keys
    // present it is left alone.
    if (mKeyCount == 0 && !selectedOnly) SetValue(value);
    for (int i = 0; i < mKeyCount; ++i) {
        if (!selectedOnly || KeyIsSelected(i)) KeySetValue(i, value);
    }
    return true;
}

bool KFCurve::KeyScaleValue(bool selectedOnly, float factor) {
    KFCurveModify modify(*this);
    if (!selectedOnly) SetValue(mValue * factor);
    for (int i = 0; i < mKeyCount; ++i) {
        if (!selectedOnly || KeyIsSelected(i)) KeySetValue(i, KeyGetValue(i) * factor);
    }
    return true;
}

// A key's attribute holds its own right slope and the left slope of the key after it, so scaling
// key 2 also turns the left side of key 3, selected or not. The left side of key 2 itself belongs
// to key 1.
void KFCurve::ScaleTangent(int index, float factor) {
    const KPriFCurveKeyAttr& attr = *KeyGetAttr(index);
    const bool isUser = attr.IsCubicUser();
    if (!isUser && !attr.IsCubicAuto()) return;
    // A cubic next key decides what is held for its left side: an auto value turns with the keys' values.
    const KPriFCurveKeyAttr* next = index + 1 < mKeyCount ? KeyGetAttr(index + 1) : nullptr;
    // An auto key before a cubic user key still has a next left slope to scale; a user key before
    // a cubic auto one has only its right slope. Without a cubic next key, both follow this key's
    // own kind.
    const bool hasNextSlope = next && next->IsCubic() ? next->IsCubicUser() : isUser;
    if (!isUser && !hasNextSlope) return;
    KPriFCurveKeyAttr& own = KeyAttrEdit(index);
    if (isUser) own.SetFloat(eKFCurveRightSlope, own.GetFloat(eKFCurveRightSlope) * factor);
    if (hasNextSlope) own.SetFloat(eKFCurveNextLeftSlope, own.GetFloat(eKFCurveNextLeftSlope) * factor);
    CallbackAddEvent(eKFCurveEventKeyAttribute, index);
}

bool KFCurve::KeyScaleValueAndTangeant(bool selectedOnly, float factor) {
    KFCurveModify modify(*this);
    if (!selectedOnly) SetValue(mValue * factor);
    const bool isWhole = !selectedOnly && factor != 1.0f;
    // Read before the loop changes the values they depend on. Unless the whole curve is scaled,
    // the range 0 to -1 holds no key.
    const auto overshoots = KeyGetOvershoots(0, isWhole ? mKeyCount - 1 : -1);
    for (int i = 0; i < mKeyCount; ++i) {
        if (selectedOnly && !KeyIsSelected(i)) continue;
        KeySetValue(i, KeyGetValue(i) * factor);
        if (factor != 1.0f) ScaleTangent(i, factor);
    }
    KeySetOvershoots(overshoots, factor);
    return true;
}

bool KFCurve::KeyScaleTangeant(bool selectedOnly, float factor) {
    if (mKeyCount == 0) return true;
    KFCurveModify modify(*this);
    if (!selectedOnly) SetValue(mValue * factor);
    for (int i = 0; i < mKeyCount && factor != 1.0f; ++i) {
        if (!selectedOnly || KeyIsSelected(i)) ScaleTangent(i, factor);
    }
    return true;
}

bool KFCurve::KeyMoveOf(bool selectedOnly, FbxTime delta, float valueDelta) {
    KFCurveModify modify(*this);
    if (mKeyCount == 0 && !selectedOnly) SetValue(mValue + valueDelta);
    // With keys at 10 and 20 and a delta of 10, starting at the front would put the first key on
    // the second; from the back, 20 goes to 30 first and leaves room.
    const bool later = delta > FbxTime(0);
    for (int step = 0; step < mKeyCount; ++step) {
        // The keys in front go first, so that no key runs into one that will move too.
        const int i = later ? mKeyCount - 1 - step : step;
        if (selectedOnly && !KeyIsSelected(i)) continue;
        const FbxTime target = KeyGetTime(i) + delta;
        // Moving all keys keeps their distances and so their order. Only a partial move can run
        // into a key that stays behind.
        if (selectedOnly && CollidesWhenMoved(i, target)) {
            // A key that gets another one before it for the first time arrives level.
            if (Reinsert(i, target, valueDelta) == 0 && !later)
                KeySetLeftDerivativeInfo(1, KFCurveTangeantInfo());
            continue;
        }
        KeySetTime(i, target);
        KeySetValue(i, KeyGetValue(i) + valueDelta);
    }
    return true;
}

// --- Inserting another curve's keys ---

void KFCurve::Insert(KFCurve* source, FbxTime time, const KFCurveTangeantInfo& firstLeft) {
    const int count = source->KeyGetCount();
    if (count == 0) return;
    // Both curves must be in time order, because key 0 is taken as the earliest below and the last
    // key as the latest.
    source->KeySort();
    KeySort();
    KFCurveModify modify(*this);
    // Source keys at 5 and 8 inserted at 20 get an offset of 15 and arrive at 20 and 23.
    const FbxTime offset = time - source->KeyGetTime(0);
    const int oldCount = mKeyCount;
    InitBuffers(oldCount + count, false);
    if (oldCount == 0 || time > KeyGetTime(oldCount - 1)) {
        for (int i = 0; i < count; ++i) {
            KeyAppend(source->KeyGetTime(i) + offset, source, i);
        }
        // The old count is now the index of the first appended key. The key before it is not its
        // neighbour from the source, so its left tangent has to be set separately.
        KeySetLeftDerivativeInfo(oldCount, firstLeft);
        return;
    }
    int hint = mLastSearch;
    for (int i = 0; i < count; ++i) {
        const KFCurveTangeantInfo left = i == 0 ? firstLeft : source->TakeLeftTangent(i);
        const int index = KeyAdd(source->KeyGetTime(i) + offset, source, i, &hint);
        // This must come before the left tangent is returned: the previous key's attribute still
        // describes the later key here, and is then overwritten with the new key's left side. At
        // index 0 there is no previous key to inherit from.
        if (index > 0) InheritNextLeft(index);
        ReturnLeftTangent(index, left);
    }
}

// The key after an inserted one was described by the key before it, and must keep its left tangent.
void KFCurve::InheritNextLeft(int index) {
    const KPriFCurveKeyAttr& previous = *KeyGetAttr(index - 1);
    KFCurveKeyContent content = *KeyGetAttr(index);
    // A TCB key has other things in these words.
    if (previous.IsCubicTCB() || content.IsCubicTCB()) return;
    content.mData[1] = previous.mData[1];
    content.SetPacked(eKFCurveNextLeftWeight, previous.GetPacked(eKFCurveNextLeftWeight));
    // Only the weighted bit of the next key's left side is taken over; the inserted key keeps its
    // other flags.
    content.mFlags = (content.mFlags & ~kKeyWeightedNextLeft) | (previous.mFlags & kKeyWeightedNextLeft);
    KeyAttrReplace(index, content);
}

void KFCurve::Insert(KFCurve* source, FbxTime time, float firstLeftDerivative, bool weighted, float weight) {
    KFCurveTangeantInfo info;
    info.mDerivative = firstLeftDerivative;
    info.mWeighted = weighted;
    info.mWeight = weight;
    Insert(source, time, info);
}

// --- Copies ---

void KFCurve::CopyExternalPriKeyAndAttr(void** blocks, int count) {
    KFCurveModify modify(*this);
    KeyClear();
    if (count < 1) return;
    InitBuffers(count, false);
    KPriFCurveKeyAttr* const standard = smGlobalKeyAttrMemoryPool->GetDefault();
    const KPriFCurveKeyAttr* previous = nullptr;  // as the caller's keys refer to it
    for (int i = 0; i < count; ++i) {
        const KFCurveKeyRecord& key =
            static_cast<KFCurveKeyRecord*>(blocks[i / kKeysPerBlock])[i % kKeysPerBlock];
        Record(i).mTime = key.mTime;
        Record(i).mValue = key.mValue;
        ++mKeyCount;
        // Neighbours with equal content share one counted attribute. The pointer comparison spares
        // the content comparison when the caller's keys share theirs already.
        if (previous && (key.mAttr == previous || key.mAttr->HasSameContent(*previous))) {
            RefAttr(i, Record(i - 1).mAttr);
        } else if (key.mAttr->HasSameContent(*standard)) {
            RefAttr(i, standard);
        } else {
            // Assigning through the base class copies the content alone and leaves the rest of the
            // attribute record as it is.
            static_cast<KFCurveKeyContent&>(KeyAttrEdit(i)) = *key.mAttr;
        }
        previous = key.mAttr;
    }
}

void KFCurve::CopyFrom(KFCurve& source, bool withKeys) {
    KFCurveModify modify(*this);
    if (&source != this) KeyClear();
    mValue = source.mValue;
    const int count = source.mKeyCount;
    if (count == 0 || !withKeys) {
        CallbackAddEvent(eKFCurveEventValue, -1);
    } else {
        if (&source != this) {
            InitBuffers(count, false);
            for (int first = 0; first < count; first += kKeysPerBlock) {
                const int keys = std::min(count - first, kKeysPerBlock);
                // Records are contiguous only within a block, so each copy starts at a block
                // boundary and stops at its end or at the last key.
                std::memcpy(static_cast<void*>(&Record(first)), static_cast<void*>(&source.Record(first)),
                            static_cast<std::size_t>(keys) * sizeof(KFCurveKeyRecord));
            }
            mKeyCount = count;
            for (int i = 0; i < count; ++i) {
                // The raw copy duplicated the attribute pointers without counting them. Without
                // these references, releasing one curve's keys could free attributes the other
                // still uses.
                ++Record(i).mAttr->mRefCount;
            }
        }
        CallbackAddEvent(eKFCurveEventKeyAdd, 0);
        CallbackAddEvent(eKFCurveEventKeyAdd, count - 1);
    }
    SetColor(source.mColor);
    mWasData = source.mWasData;
    // The keys arrive in the source's order, so its doubt about their sorting comes along; other
    // status bits stay this curve's own.
    mStatus |= source.mStatus & (kMayBeUnsorted | kLastRemoved);
    mCandidateTime = source.mCandidateTime;
    mCandidateValue = source.mCandidateValue;
    mPreExtrapolation = source.mPreExtrapolation;
    mPreExtrapolationCount = source.mPreExtrapolationCount;
    mPostExtrapolation = source.mPostExtrapolation;
    mPostExtrapolationCount = source.mPostExtrapolationCount;
    CallbackAddEvent(eKFCurveEventKeyAttribute, -1);
}

KFCurve* KFCurve::Copy(FbxTime start, FbxTime stop) {
    std::unique_ptr<KFCurve, FbxDeleter<KFCurve>> copy(KFCurveCreate());
    copy->CopyFrom(*this, true);
    if (mKeyCount > 0 && (start != kFbxTimeMinusInfinite || stop != kFbxTimeInfinite)) {
        copy->KeySort();
        // The end is cut first, while this curve's key count still fits the copy. With keys at 0,
        // 10, 20 and 30, a range of 10 to 20 removes index 3, then index 0, and keeps both keys on
        // the limits.
        copy->Delete(copy->FirstAfter(stop), mKeyCount - 1);
        if (copy->KeyGetCount() > 0) copy->Delete(0, copy->Locate(start, nullptr).mIndex - 1);
        // Deleting all keys leaves the first one's value as the curve's own, so the original is
        // put back.
        copy->mValue = mValue;
    }
    return copy.release();
}

// --- Removing ---

int KFCurve::FirstAfter(FbxTime time) const {
    const Place place = Locate(time, nullptr);
    return place.mOnKey ? place.mIndex + 1 : place.mIndex;
}

bool KFCurve::Delete(int first, int last) {
    if (mKeyCount == 0) return false;
    CandidateClear();
    first = std::max(first, 0);
    last = std::min(last, mKeyCount - 1);
    if (first > last) return true;
    if (first == last) return KeyRemove(first);
    KFCurveModify modify(*this);
    if (first == 0 && last == mKeyCount - 1) {
        // Read before the keys go, so that the emptied curve still evaluates to its first key's
        // value.
        const float value = KeyGetValue(0);
        KeyClear();
        SetValue(value);
        return true;
    }
    // The left tangent of the key after the gap is held by the last key removed, so it is saved
    // around the removal. The callback returns that key's new index: after deleting 2 to 4, key 5
    // is key 2.
    KeepLeftTangent(last + 1, [&] {
        TakeOut(first, last - first + 1);
        // Rounds up to whole blocks. At least one key remains, since removal of the whole curve
        // has returned above.
        GiveBackBlocks((mKeyCount - 1) / kKeysPerBlock + 1);
        return first;
    });
    CallbackAddEvent(eKFCurveEventKeyRemove, first);
    CallbackAddEvent(eKFCurveEventKeyRemove, last);
    return true;
}

bool KFCurve::Delete(FbxTime start, FbxTime stop, bool inclusive) {
    if (mKeyCount == 0) return false;
    KeySort();
    int hint = mKeyCount - 1;
    const Place from = Locate(start, nullptr);
    const Place to = Locate(stop, &hint);
    // With keys at 10, 20 and 30, deleting from 10 to 30 takes indices 0 to 2 when inclusive, and
    // only index 1 otherwise.
    const int first = from.mOnKey && !inclusive ? from.mIndex + 1 : from.mIndex;
    const int last = to.mOnKey && inclusive ? to.mIndex : to.mIndex - 1;
    return last < first || Delete(first, last);
}

// --- Queries ---

int KFCurve::ExtractKeysIndex(FbxArray<int>& indices, int first, int last, double low, double high) const {
    // Matches are appended to what the array already holds. The result is the index after the last
    // one searched, where a further search can go on.
    first = std::max(first, 0);
    last = std::min(last, mKeyCount - 1);
    if (first > last) return first;
    for (int i = first; i <= last; ++i) {
        if (KeyGetValue(i) >= low && KeyGetValue(i) <= high) indices.Add(i);
    }
    return last + 1;
}

bool KFCurve::IsKeyInterpolationPureCubicAuto(int index) const {
    constexpr std::uint32_t kBits = kKeyCubic | kKeyAuto;
    return (KeyGetFlags(index) & kBits) == kBits && KeyGetLeftAuto(index) == 0.0f &&
           KeyGetRightAuto(index) == 0.0f;
}

bool KFCurve::CheckCurve() const {
    if (!mBlocks) return mLastBlock == -1 && mKeyCount == 0;
    // The product is formed in 64 bits so that a large block index cannot overflow it. Spare room
    // in the blocks is allowed.
    if (mLastBlock == -1 || mKeyCount > (mLastBlock + 1) * std::int64_t{kKeysPerBlock}) return false;
    for (int i = 0; i < TableSlots(); ++i) {
        // Blocks must fill the table from slot 0 to the last block without gaps, and later slots
        // must be null.
        if ((mBlocks[i] != nullptr) != (i <= mLastBlock)) return false;
    }
    for (int i = 0; i < mKeyCount; ++i) {
        if (!KeyGetAttr(i)) return false;
    }
    return true;
}

}  // namespace fbxsdk
