// The single-key operations, selection, edit brackets and change events of a keyed curve.
#include <algorithm>
#include <utility>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurveglobals.h"

namespace fbxsdk {

// Keeps a curve's keys in an array ordered by time and edits them in place. On a curve with keys,
// adding at a time starts with Locate, which finds a key to overwrite or the place for a gap.
// Attributes lie apart from the time and value and may be shared by several keys, so a change must
// not write into one that others hold. A key's left slope and weight stand with the key before it,
// so adding, removing and moving must carry them along. Changes collect in mEvent and reach the
// callbacks at once, or when the outermost edit bracket ends.
FbxTime gsTimeEpsilon;

KFCurve::KFCurve() {
    gsTimeEpsilon.SetSecondDouble(1e-5);
}

KFCurve::~KFCurve() {
    KeyClear();
    // The status bit is set directly, so the destroy event goes out at once, even inside an open
    // edit bracket.
    SetStatus(kCallbackEnabled, true);
    CallbackAddEvent(eKFCurveEventDestroy, -1);
}

void KFCurve::Destroy(int) {
    FbxDelete(this);
}

void KFCurve::SetColor(const float* color) {
    if (color) std::copy_n(color, 3, mColor);
}

void KFCurve::SetValue(float value) {
    mValue = value;
    CallbackAddEvent(eKFCurveEventValue, -1);
}

void KFCurve::SetExtrapolationField(std::uint32_t& field, std::uint32_t value) {
    if (field == value) return;
    field = value;
    CallbackAddEvent(eKFCurveEventKeyAttribute, -1);
}

// An infinite time stands for no candidate: KeyInsert compares mCandidateTime with its own time to
// see whether a value has already been set.
bool KFCurve::CandidateClear() {
    mCandidateTime = kFbxTimeInfinite;
    mCandidateValue = 0.0f;
    return true;
}

// --- Search ---

KFCurve::Place KFCurve::Locate(FbxTime time, int* last) const {
    // Needs at least one key and keys in time order. The result is a key on that time, else the
    // first later one, else mKeyCount. Among keys with equal times, the one found depends on where
    // the search starts.
    int& hint = last ? *last : mLastSearch;
    // The hint is mKeyCount after a search past the end and may be out of range after removals, so
    // it is brought back to a key.
    int i = std::clamp(hint, 0, mKeyCount - 1);
    if (KeyGetTime(i) < time) {
        while (i < mKeyCount && KeyGetTime(i) < time) {
            ++i;
        }
        hint = i;
    } else if (KeyGetTime(i) > time) {
        // Goes back to the earliest key later than time. With keys at 0, 10 and 20, time 15 and
        // hint 2, i stays 2 and the hint becomes 1.
        while (i > 0 && KeyGetTime(i - 1) > time) {
            --i;
        }
        hint = std::max(i - 1, 0);
        if (i > 0 && KeyGetTime(i - 1) == time) --i;
    } else {
        hint = i;
    }
    return {i, i < mKeyCount && KeyGetTime(i) == time};
}

// Gives a position with a fraction: -1 on an empty curve, -0.5 before the first key, mKeyCount -
// 0.5 after the last. With keys at 0 s and 2 s, a time of 0.5 s gives 0 + 0.5 / 2 = 0.25.
double KFCurve::KeyFind(FbxTime time, int* last) const {
    if (mKeyCount == 0) return -1.0;
    const Place place = Locate(time, last);
    if (place.mOnKey) return place.mIndex;
    if (place.mIndex == 0) return -0.5;
    if (place.mIndex == mKeyCount) return mKeyCount - 0.5;
    // Unsigned: keys of a damaged file can be further apart than a time reaches.
    const auto secondsTo = [before = std::uint64_t(KeyGetTime(place.mIndex - 1).Get())](FbxTime later) {
        return double(std::uint64_t(later.Get()) - before) / double(FbxTime::kTicksPerSecond);
    };
    return place.mIndex - 1 + secondsTo(time) / secondsTo(KeyGetTime(place.mIndex));
}

// --- Keys ---

int KFCurve::KeyAdd(FbxTime time, const KFCurveKey& key, int* last) {
    InitBuffers(mKeyCount + 1, false);
    int index = 0;
    if (mKeyCount > 0) {
        const Place place = Locate(time, last);
        index = place.mIndex;
        // A key already at that time is overwritten, not doubled. The replacement takes the
        // requested time, since key may carry another.
        if (place.mOnKey) {
            KFCurveKey replacement = key;
            replacement.mTime = time;
            KeySet(index, replacement);
            return index;
        }
    }
    const float value = key.mValue;
    // Before the gap, which a failure would leave without attributes.
    KPriFCurveKeyAttr* attr = smGlobalKeyAttrMemoryPool->Allocate();
    static_cast<KFCurveKeyContent&>(*attr) = key;
    OpenGap(index, 1);
    Record(index).mTime = time;
    Record(index).mValue = value;
    RefAttr(index, attr);
    // OpenGap has already raised the count, so GrowTo adds no keys here. It clears kLastRemoved if
    // the new key is the last one.
    GrowTo(index);
    if (last) *last = index;
    CallbackAddEvent(eKFCurveEventKeyAdd, index);
    return index;
}

int KFCurve::KeyAdd(FbxTime time, int* last) {
    return KeyAddPlain(time, Evaluate(time, last), last);
}

int KFCurve::KeyAddPlain(FbxTime time, float value, int* last) {
    KFCurveModify modify(*this);
    const Place place = mKeyCount > 0 ? Locate(time, last) : Place{0, false};
    int index = 0;
    // The key after the new one must keep its left side. With keys at 0 and 10 and a new one at 5,
    // that key is 1 before the change and 2 after it, which is what the function returns.
    KeepLeftTangent(place.mIndex + place.mOnKey, [&] {
        // Read before KeyAdd, because GrowTo clears kLastRemoved when the new key becomes the
        // last.
        const bool isStale = (mStatus & kLastRemoved) != 0;
        index = KeyAdd(time, KFCurveKey{KFCurveKeyContent::Default(), time, value}, last);
        // What the key before it holds was meant for the one that follows when the new one stands in between,
        // else for the new one: a caller may have stored it ahead.
        const bool isBetween = index < mKeyCount - 1;
        if (!place.mOnKey && (isBetween || isStale)) ReturnLeftTangent(index, KFCurveTangeantInfo());
        return index + 1;
    });
    return index;
}

int KFCurve::KeyAdd(FbxTime time, KFCurve* source, int sourceIndex, int* last) {
    InitBuffers(mKeyCount + 1, false);
    // A copy, not a reference: source may be this curve, whose records OpenGap moves.
    const KFCurveKeyRecord key = source->KeyRecord(sourceIndex);
    int index = 0;
    if (mKeyCount > 0) {
        const Place place = Locate(time, last);
        index = place.mIndex;
        if (place.mOnKey) {
            // This path adds no event, so the reader has to be told here.
            TellReader();
            Record(index).mValue = key.mValue;
            RefAttr(index, key.mAttr);
            return index;
        }
    }
    OpenGap(index, 1);
    Record(index).mTime = time;
    Record(index).mValue = key.mValue;
    RefAttr(index, key.mAttr);
    if (last) *last = index;
    CallbackAddEvent(eKFCurveEventKeyAdd, index);
    return index;
}

// Inside the curve, the new key takes the interpolation and tangent kind of the key before it, and
// the weights of the cut segment are divided. Beyond the last key it is a plain KeyAdd.
int KFCurve::KeyInsert(FbxTime time, int* last) {
    KeySort();
    if (mKeyCount == 0 || time > KeyGetTime(mKeyCount - 1)) return KeyAdd(time, last);
    const Place place = Locate(time, last);
    if (place.mOnKey) return place.mIndex;
    const KPriFCurveKeyAttr* previous = KeyGetAttr(std::max(place.mIndex - 1, 0));
    // The position within the segment, taken before the new key splits it. A KeyFind result of
    // 2.25 with place 3 gives 2.25 - 2 = 0.25.
    const double u = KeyFind(time, last) - (place.mIndex - 1);
    const float nextLeftWeight = KeyGetLeftTangeantWeight(place.mIndex);
    KFCurveModify modify(*this);
    if (mCandidateTime != time) CandidateSet(time, Evaluate(time, last));
    CandidateKey(last, static_cast<int>(previous->Interpolation()), static_cast<int>(previous->Tangent()));
    DivideWeights(place.mIndex, u, nextLeftWeight);
    return place.mIndex;
}

// Refuses a time earlier than the last key's with -1 but accepts an equal one. The key shares the
// pool's default attributes. No event is added, so the reader and mUpdateId are handled here.
int KFCurve::KeyAppendFast(FbxTime time, float value) {
    if (mKeyCount > 0 && time < KeyGetTime(mKeyCount - 1)) return -1;
    InitBuffers(mKeyCount + 1, false);
    const int index = mKeyCount;
    OpenGap(index, 1);
    Record(index).mTime = time;
    Record(index).mValue = value;
    RefAttr(index, smGlobalKeyAttrMemoryPool->GetDefault());
    TellReader();
    ++mUpdateId;
    return index;
}

int KFCurve::KeyAppend(FbxTime time, KFCurve* source, int sourceIndex) {
    if (mKeyCount > 0 && time < KeyGetTime(mKeyCount - 1)) return -1;
    InitBuffers(mKeyCount + 1, false);
    const KFCurveKeyRecord key = source->KeyRecord(sourceIndex);
    const int index = mKeyCount;
    OpenGap(index, 1);
    Record(index).mTime = time;
    Record(index).mValue = key.mValue;
    RefAttr(index, key.mAttr);
    CallbackAddEvent(eKFCurveEventKeyAdd, index);
    return index;
}

// Accepts only a time strictly between those of the neighbours, so the order holds without
// sorting. A key past the end is written here but counts only once GrowTo runs. The candidate is
// dropped even if the time is refused.
bool KFCurve::PlaceKey(int index, FbxTime time, float value) {
    CandidateClear();
    if (index >= 1 && index <= mKeyCount && time <= KeyGetTime(index - 1)) return false;
    if (index < mKeyCount - 1 && time >= KeyGetTime(index + 1)) return false;
    if (index >= mKeyCount) InitBuffers(index + 1, false);
    // No event comes when the attributes stay as they are.
    TellReader();
    Record(index).mTime = time;
    Record(index).mValue = value;
    return true;
}

// Counts a key written at index. With 2 keys and index 4 the count becomes 5, keys 2 and 3 get
// default attributes, and add events at 2 and 4 span the new keys.
void KFCurve::GrowTo(int index) {
    const int oldCount = mKeyCount;
    if (index >= oldCount - 1) SetStatus(kLastRemoved, false);
    if (index >= oldCount) {
        mKeyCount = index + 1;
        for (int i = oldCount; i < index; ++i) {
            RefAttr(i, smGlobalKeyAttrMemoryPool->GetDefault());
        }
        CallbackAddEvent(eKFCurveEventKeyAdd, oldCount);
    }
    CallbackAddEvent(index < oldCount ? eKFCurveEventKeyReplace : eKFCurveEventKeyAdd, index);
}

bool KFCurve::KeySet(int index, const KFCurveKey& key) {
    KFCurveModify modify(*this);
    if (!PlaceKey(index, key.mTime, key.mValue)) return false;
    KeyAttrSet(index, key);
    return true;
}

bool KFCurve::KeySet(int index, KFCurve* source, int sourceIndex) {
    KFCurveModify modify(*this);
    const KFCurveKeyRecord key = source->KeyRecord(sourceIndex);
    if (!PlaceKey(index, key.mTime, key.mValue)) return false;
    if (Record(index).mAttr == key.mAttr) return true;
    RefAttr(index, key.mAttr);
    GrowTo(index);
    return true;
}

KFCurveKey KFCurve::KeyGet(int index) const {
    const KFCurveKeyRecord& record = KeyRecord(index);
    return {*record.mAttr, record.mTime, record.mValue};
}

void KFCurve::KeyAttrSet(int index, const KFCurveKeyContent& content) {
    if (index >= mKeyCount) InitBuffers(index + 1, false);
    KPriFCurveKeyAttr* old = Record(index).mAttr;
    if (old && (old == &content || old->HasSameContent(content))) return;
    // Copied first, because content may lie in the very attribute that RefAttr is about to let go.
    const KFCurveKeyContent copy = content;
    // Writing into an attribute with two or more references would change the other keys too, so
    // this key gets one of its own. With a count of 1 it is written in place.
    if (!old || old->mRefCount >= 2) RefAttr(index, smGlobalKeyAttrMemoryPool->Allocate());
    static_cast<KFCurveKeyContent&>(*Record(index).mAttr) = copy;
    GrowTo(index);
}

bool KFCurve::KeyRemove(int index) {
    if (index < 0 || index >= mKeyCount) return false;
    KFCurveModify modify(*this);
    CandidateClear();
    if (mKeyCount == 1) {
        mValue = KeyGetValue(0);
        CallbackAddEvent(eKFCurveEventValue, -1);
    }
    // The following key moves down from index + 1 to index. Its left side stands with the key
    // being removed and would be lost.
    KeepLeftTangent(index + 1, [&] {
        TakeOut(index, 1);
        return index;
    });
    CallbackAddEvent(eKFCurveEventKeyRemove, index);
    return true;
}

void KFCurve::KeySort() {
    if (!(mStatus & kMayBeUnsorted)) return;
    SetStatus(kMayBeUnsorted, false);
    std::vector<KFCurveKeyRecord> keys;
    for (int i = 0; i < mKeyCount; ++i)
        keys.push_back(KeyRecord(i));
    const auto isBefore = [](const KFCurveKeyRecord& a, const KFCurveKeyRecord& b) {
        return a.mTime < b.mTime;
    };
    if (std::is_sorted(keys.begin(), keys.end(), isBefore)) return;
    CandidateClear();
    // Stable, so keys with equal times keep their order. Records move whole, with their attribute
    // pointers, so the reference counts stay right.
    std::stable_sort(keys.begin(), keys.end(), isBefore);
    for (int i = 0; i < mKeyCount; ++i)
        Record(i) = keys[static_cast<std::size_t>(i)];
    CallbackAddEvent(eKFCurveEventKeyReplace, 0);
    CallbackAddEvent(eKFCurveEventKeyReplace, mKeyCount - 1);
}

// A move that stays clear of the neighbours changes only the time. Otherwise the key is
// reinserted, and the returned index can differ from the one passed in.
int KFCurve::KeyMove(int index, FbxTime time) {
    KFCurveModify modify(*this);
    if (CollidesWhenMoved(index, time)) return Reinsert(index, time, 0.0f);
    CandidateClear();
    KeySetTime(index, time);
    return index;
}

// Passing the neighbour counts as a collision too, as the difference is then negative: moving from
// 1 s to 3 s with the next key at 2 s gives -1 s, less than gsTimeEpsilon.
bool KFCurve::CollidesWhenMoved(int index, FbxTime time) const {
    if (time == KeyGetTime(index)) return false;
    if (time > KeyGetTime(index)) {
        return index < mKeyCount - 1 && KeyGetTime(index + 1) - time < gsTimeEpsilon;
    }
    return index > 0 && time - KeyGetTime(index - 1) < gsTimeEpsilon;
}

// Removes the key and adds it again. The left sides of the moved key, of the key it comes to stand
// before and of the key that followed it are saved first and put back at their new indices.
int KFCurve::Reinsert(int index, FbxTime time, float valueDelta) {
    KFCurveKey key = KeyGet(index);
    key.mValue += valueDelta;
    int hint = index;
    Place place = Locate(time, &hint);
    while (place.mOnKey) {
        // KeyAdd would overwrite a key at this time, so the time steps on until it is free.
        time += gsTimeEpsilon;
        place = Locate(time, &hint);
    }

    // The key that it comes to stand before, unless it stays between the same two. The first key has had none
    // before it that described its left side.
    const bool isNew = place.mIndex > 0 && place.mIndex != index && place.mIndex != index + 1;
    const int next = isNew ? place.mIndex : -1;
    const KFCurveTangeantInfo left = TakeLeftTangent(index);
    const KFCurveTangeantInfo nextLeft = TakeLeftTangent(next);
    const KFCurveTangeantInfo followingLeft = TakeLeftTangent(index + 1);
    KeyRemove(index);
    const int moved = KeyAdd(time, key);
    // Where another key stands now.
    const auto now = [&](int other) {
        const int without = other > index ? other - 1 : other;
        return without < moved ? without : without + 1;
    };
    ReturnLeftTangent(moved, left);
    ReturnLeftTangent(now(next), nextLeft);
    ReturnLeftTangent(now(index + 1), followingLeft);
    return moved;
}

// --- Selection ---

int KFCurve::KeyGetSelectionCount() const {
    int count = 0;
    for (int i = 0; i < mKeyCount; ++i) {
        count += KeyIsSelected(i);
    }
    return count;
}

void KFCurve::KeySelectAll() {
    KFCurveModify modify(*this);
    constexpr std::uint32_t kMask = kKeySelected | kKeySelectLeft | kKeySelectRight;
    for (int i = 0; i < mKeyCount; ++i) {
        if ((KeyGetFlags(i) & kMask) == kKeySelected) continue;
        KPriFCurveKeyAttr& attr = KeyAttrEdit(i);
        attr.mFlags = (attr.mFlags & ~kMask) | kKeySelected;
    }
    CallbackAddEvent(eKFCurveEventSelection, -1);
}

void KFCurve::KeyUnselectAll() {
    KFCurveModify modify(*this);
    for (int i = mKeyCount - 1; i >= 0; --i) {
        if (!KeyIsSelected(i)) continue;
        KeySetFlags(i, kKeySelected | kKeySelectLeft | kKeySelectRight, 0, eKFCurveEventSelection);
    }
}

// --- Edit brackets and events ---

void KFCurve::KeyModifyBegin() {
    ++mModifyDepth;
    SetStatus(kCallbackEnabled, false);
}

void KFCurve::KeyModifyEnd() {
    // Only the call that takes the depth from 1 to 0 goes on; inner brackets leave the events
    // collected.
    if (mModifyDepth-- != 1) return;
    const bool mayShare =
        (mStatus & (kSharingEnabled | kLockedByLayer | kLockedByProperty)) == kSharingEnabled;
    if (mayShare && mEvent.mEventCount > 0 && mKeyCount > mSharingThreshold && (mEvent.mType & 0x8800) != 0) {
        // Must run before CallbackEnable, whose delivery clears the event range. It starts one key
        // early so that the first changed key can be matched with the one before it.
        KeyAttrShrink(mEvent.mFirstKey - 1, mEvent.mLastKey);
    }
    CandidateClear();
    CallbackEnable(true);
}

void KFCurve::DeliverEvent() {
    // By index: a callback may change the registrations.
    for (int i = 0; i < mCallbackFunctions.GetCount(); ++i) {
        mCallbackFunctions[i](this, &mEvent, mCallbackObjects[i]);
    }
    CallbackClear();
}

void KFCurve::TellReader() {
    // The pointer is cleared before the call, so a change made during the call does not tell the
    // same reader again.
    if (mReader) std::exchange(mReader, nullptr)->TellDriven();
}

void KFCurve::CallbackAddEvent(int type, int index) {
    if (type != eKFCurveEventSelection) TellReader();
    mEvent.mType |= type;
    ++mEvent.mEventCount;
    if (index < mEvent.mFirstKey || mEvent.mFirstKey == -1) mEvent.mFirstKey = index;
    mEvent.mLastKey = std::max(mEvent.mLastKey, index);
    // Selection counts in steps of 0x10000, other changes in steps of 1: two value changes and one
    // selection add 0x10002.
    mUpdateId += (type & eKFCurveEventSelection) ? 0x10000 : 1;
    if (mStatus & kCallbackEnabled) DeliverEvent();
}

void KFCurve::CallbackEnable(bool enable) {
    if (enable == ((mStatus & kCallbackEnabled) != 0)) return;
    // Delivery comes before the bit is set, so an event that a callback adds directly does not
    // start another delivery from within.
    if (enable && mEvent.mEventCount > 0) DeliverEvent();
    SetStatus(kCallbackEnabled, enable);
}

void KFCurve::CallbackRegister(KFCurveCallback function, void* object) {
    mCallbackFunctions.Add(function);
    mCallbackObjects.Add(object);
}

// Removes only the newest matching registration, at the same index in both arrays, since entry i
// of one belongs to entry i of the other.
void KFCurve::CallbackUnregister(KFCurveCallback function, void* object) {
    for (int i = mCallbackFunctions.GetCount() - 1; i >= 0; --i) {
        if (mCallbackFunctions[i] != function || mCallbackObjects[i] != object) continue;
        mCallbackFunctions.RemoveAt(i);
        mCallbackObjects.RemoveAt(i);
        return;
    }
}

}  // namespace fbxsdk
