// Key storage, the single-key operations, selection, edit brackets and change events of a keyed curve.
#include <algorithm>
#include <climits>
#include <cmath>
#include <cstring>
#include <new>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurveglobals.h"

namespace fbxsdk {

static_assert(KFCurve::kKeysPerBlock * sizeof(KFCurveKeyRecord) <= KFCurve::kBlockSize);

static constexpr int kKeysPerGroup = KFCurve::kBlocksPerGroup * KFCurve::kKeysPerBlock;

FbxTime gsTimeEpsilon;

static unsigned int TableBytes(int slots) {
    return static_cast<unsigned int>(static_cast<std::size_t>(slots) * sizeof(KFCurveKeyRecord*));
}

static void MoveRecords(KFCurveKeyRecord* to, const KFCurveKeyRecord* from, int count) {
    std::memmove(static_cast<void*>(to), static_cast<const void*>(from),
                 static_cast<std::size_t>(count) * sizeof(KFCurveKeyRecord));
}

KFCurve::KFCurve() {
    gsTimeEpsilon.SetSecondDouble(1e-5);
}

KFCurve::~KFCurve() {
    KeyClear();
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
    field = value;
    CallbackAddEvent(eKFCurveEventKeyAttribute, -1);
}

bool KFCurve::CandidateClear() {
    mCandidateTime = kFbxTimeInfinite;
    mCandidateValue = 0.0f;
    return true;
}

// --- Attribute records ---

void KFCurve::ReleaseAttr(KPriFCurveKeyAttr* attr) {
    // Once the pool is gone, so are its records.
    if (!attr || !smGlobalKeyAttrMemoryPool) return;
    if (--attr->mRefCount == 0) smGlobalKeyAttrMemoryPool->Free(attr);
}

void KFCurve::RefAttr(int index, KPriFCurveKeyAttr* attr) {
    ++attr->mRefCount;
    ReleaseAttr(std::exchange(Record(index).mAttr, attr));
}

void KFCurve::KeyAttrSeparate(int index) {
    KPriFCurveKeyAttr* old = Record(index).mAttr;
    if (old && old->mRefCount < 2) return;
    KPriFCurveKeyAttr* own = smGlobalKeyAttrMemoryPool->Allocate();
    if (old) static_cast<KFCurveKeyContent&>(*own) = *old;
    RefAttr(index, own);
}

KPriFCurveKeyAttr& KFCurve::KeyAttrEdit(int index) {
    KeyAttrSeparate(index);
    return *Record(index).mAttr;
}

bool KFCurve::KeySetFlags(int index, std::uint32_t mask, std::uint32_t bits, int event) {
    const std::uint32_t flags = (KeyGetFlags(index) & ~mask) | (bits & mask);
    if (flags == KeyGetFlags(index)) return false;
    KeyAttrEdit(index).mFlags = flags;
    CallbackAddEvent(event, index);
    return true;
}

bool KFCurve::KeySetData(int index, int word, float value) {
    if (KeyGetAttr(index)->GetFloat(word) == value) return false;
    KeyAttrEdit(index).SetFloat(word, value);
    CallbackAddEvent(eKFCurveEventKeyAttribute, index);
    return true;
}

void KFCurve::KeyAttrReplace(int index, const KFCurveKeyContent& content) {
    const KFCurveKeyContent& old = *KeyGetAttr(index);
    if (old.mFlags == content.mFlags && std::equal(old.mData, old.mData + 4, content.mData)) return;
    static_cast<KFCurveKeyContent&>(KeyAttrEdit(index)) = content;
    CallbackAddEvent(eKFCurveEventKeyAttribute, index);
}

void KFCurve::KeySetTime(int index, FbxTime time) {
    Record(index).mTime = time;
    CallbackAddEvent(eKFCurveEventKeyTime, index);
}

void KFCurve::KeySetValue(int index, float value) {
    Record(index).mValue = value;
    CallbackAddEvent(eKFCurveEventKeyValue, index);
}

// --- Storage ---

void KFCurve::ResizeKeyBuffer(int count, bool reset) {
    if (!IsLocked()) InitBuffers(count, reset);
}

void KFCurve::InitBuffers(int count, bool reset) {
    if (mKeyCapacity < count) {
        const int needed = static_cast<int>((std::int64_t{count} + kKeysPerGroup - 1) / kKeysPerGroup);
        const int groups = mKeyCapacity / kKeysPerGroup;
        // Half as much again, so that appending keys one by one stays cheap however many there are.
        ReplaceTable(std::max(needed, std::min(groups + groups / 2, INT_MAX / kKeysPerGroup)));
    }
    const int lastBlock = count > 0 ? (count - 1) / kKeysPerBlock : -1;
    while (mLastBlock < lastBlock) {
        mBlocks[mLastBlock + 1] = static_cast<KFCurveKeyRecord*>(WatchMalloc(kBlockSize));
        ++mLastBlock;
    }
    if (reset) DropTail(0);
    CandidateClear();
}

void KFCurve::ReplaceTable(int groups) {
    if (groups > INT_MAX / kKeysPerGroup) throw std::bad_alloc();
    const int slots = groups * kBlocksPerGroup;
    auto** table = static_cast<KFCurveKeyRecord**>(WatchMalloc(TableBytes(slots)));
    std::copy_n(mBlocks, mLastBlock + 1, table);
    FreeTable();
    mBlocks = table;
    mKeyCapacity = slots * kKeysPerBlock;
}

void KFCurve::FreeTable() {
    if (mBlocks) WatchFree(mBlocks, TableBytes(TableSlots()));
    mBlocks = nullptr;
    mKeyCapacity = 0;
}

void KFCurve::GiveBackBlocks(int firstBlock) {
    for (; mLastBlock >= firstBlock; --mLastBlock) {
        WatchFree(std::exchange(mBlocks[mLastBlock], nullptr), kBlockSize);
    }
}

void KFCurve::DropTail(int count) {
    for (int i = count; i < mKeyCount; ++i) {
        ReleaseAttr(Record(i).mAttr);
        Record(i) = KFCurveKeyRecord();
    }
    mKeyCount = count;
}

void KFCurve::KeyShrink() {
    if (mBlocks && mKeyCount == 0) {
        GiveBackBlocks(0);
        FreeTable();
    } else if (mBlocks) {
        GiveBackBlocks((mKeyCount - 1) / kKeysPerBlock + 1);
        if (mKeyCapacity / kKeysPerGroup > mKeyCount / kKeysPerGroup + 1) {
            ReplaceTable((mKeyCount + kKeysPerGroup - 1) / kKeysPerGroup);
        }
    }
    KeyAttrShrink(0, mKeyCount - 2);
}

void KFCurve::KeyClear() {
    const int oldCount = mKeyCount;
    CandidateClear();
    DropTail(0);
    if (mBlocks) GiveBackBlocks(0);
    FreeTable();
    KFCurveModify modify(*this);
    CallbackAddEvent(eKFCurveEventKeyRemove, 0);
    CallbackAddEvent(eKFCurveEventKeyRemove, oldCount);
}

void KFCurve::OpenGap(int index) {
    const int gapBlock = index / kKeysPerBlock;
    const int lastBlock = mKeyCount / kKeysPerBlock;
    int used = mKeyCount % kKeysPerBlock;
    for (int block = lastBlock; block > gapBlock; --block) {
        KFCurveKeyRecord* records = mBlocks[block];
        MoveRecords(records + 1, records, used);
        records[0] = mBlocks[block - 1][kKeysPerBlock - 1];
        used = kKeysPerBlock - 1;
    }
    const int place = index % kKeysPerBlock;
    KFCurveKeyRecord* gap = mBlocks[gapBlock] + place;
    MoveRecords(gap + 1, gap, used - place);
    *gap = KFCurveKeyRecord();
    ++mKeyCount;
}

void KFCurve::CloseGap(int index, int count) {
    int to = index;
    for (int from = index + count; from < mKeyCount;) {
        const int run = std::min(
            {kKeysPerBlock - from % kKeysPerBlock, kKeysPerBlock - to % kKeysPerBlock, mKeyCount - from});
        MoveRecords(&Record(to), &Record(from), run);
        from += run;
        to += run;
    }
    for (; to < mKeyCount; ++to) {
        Record(to) = KFCurveKeyRecord();
    }
    mKeyCount -= count;
}

// --- Search ---

KFCurve::Place KFCurve::Locate(FbxTime time, int* last) const {
    int& hint = last ? *last : mLastSearch;
    int i = std::clamp(hint, 0, mKeyCount - 1);
    if (KeyGetTime(i) < time) {
        while (i < mKeyCount && KeyGetTime(i) < time) {
            ++i;
        }
        hint = i;
    } else if (KeyGetTime(i) > time) {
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

double KFCurve::KeyFind(FbxTime time, int* last) const {
    if (mKeyCount == 0) return -1.0;
    const Place place = Locate(time, last);
    if (place.mOnKey) return place.mIndex;
    if (place.mIndex == 0) return -0.5;
    if (place.mIndex == mKeyCount) return mKeyCount - 0.5;
    const FbxTime before = KeyGetTime(place.mIndex - 1);
    return place.mIndex - 1 +
           (time - before).GetSecondDouble() / (KeyGetTime(place.mIndex) - before).GetSecondDouble();
}

// --- Keys ---

int KFCurve::KeyAdd(FbxTime time, const KFCurveKey& key, int* last) {
    InitBuffers(mKeyCount + 1, false);
    int index = 0;
    if (mKeyCount > 0) {
        const Place place = Locate(time, last);
        index = place.mIndex;
        if (place.mOnKey) {
            KFCurveKey replacement = key;
            replacement.mTime = time;
            KeySet(index, replacement);
            return index;
        }
    }
    const float value = key.mValue;
    OpenGap(index);
    Record(index).mTime = time;
    Record(index).mValue = value;
    KeyAttrSet(index, key);
    if (last) *last = index;
    CallbackAddEvent(eKFCurveEventKeyAdd, index);
    return index;
}

int KFCurve::KeyAdd(FbxTime time, int* last) {
    KFCurveKey key{KFCurveKeyContent::Default(), time, Evaluate(time, last)};
    return KeyAdd(time, key, last);
}

int KFCurve::KeyAdd(FbxTime time, KFCurve* source, int sourceIndex, int* last) {
    InitBuffers(mKeyCount + 1, false);
    const KFCurveKeyRecord key = source->KeyRecord(sourceIndex);
    int index = 0;
    if (mKeyCount > 0) {
        const Place place = Locate(time, last);
        index = place.mIndex;
        if (place.mOnKey) {
            Record(index).mValue = key.mValue;
            RefAttr(index, key.mAttr);
            return index;
        }
    }
    OpenGap(index);
    Record(index).mTime = time;
    Record(index).mValue = key.mValue;
    RefAttr(index, key.mAttr);
    if (last) *last = index;
    CallbackAddEvent(eKFCurveEventKeyAdd, index);
    return index;
}

int KFCurve::KeyInsert(FbxTime time, int* last) {
    if (mKeyCount == 0 || time > KeyGetTime(mKeyCount - 1)) return KeyAdd(time, last);
    const Place place = Locate(time, last);
    if (place.mOnKey) return place.mIndex;
    const KPriFCurveKeyAttr* previous = KeyGetAttr(std::max(place.mIndex - 1, 0));
    if (mCandidateTime != time) CandidateSet(time, Evaluate(time, last));
    CandidateKey(last, static_cast<int>(previous->Interpolation()), static_cast<int>(previous->Tangent()));
    return place.mIndex;
}

int KFCurve::KeyAppendFast(FbxTime time, float value) {
    if (mKeyCount > 0 && time < KeyGetTime(mKeyCount - 1)) return -1;
    InitBuffers(mKeyCount + 1, false);
    const int index = mKeyCount++;
    Record(index).mTime = time;
    Record(index).mValue = value;
    RefAttr(index, smGlobalKeyAttrMemoryPool->GetDefault());
    ++mUpdateId;
    return index;
}

int KFCurve::KeyAppend(FbxTime time, KFCurve* source, int sourceIndex) {
    if (mKeyCount > 0 && time < KeyGetTime(mKeyCount - 1)) return -1;
    InitBuffers(mKeyCount + 1, false);
    const KFCurveKeyRecord key = source->KeyRecord(sourceIndex);
    const int index = mKeyCount++;
    Record(index).mTime = time;
    Record(index).mValue = key.mValue;
    RefAttr(index, key.mAttr);
    CallbackAddEvent(eKFCurveEventKeyAdd, index);
    return index;
}

bool KFCurve::PlaceKey(int index, FbxTime time, float value) {
    CandidateClear();
    if (index >= 1 && index <= mKeyCount && time <= KeyGetTime(index - 1)) return false;
    if (index < mKeyCount - 1 && time >= KeyGetTime(index + 1)) return false;
    if (index >= mKeyCount) InitBuffers(index + 1, false);
    Record(index).mTime = time;
    Record(index).mValue = value;
    return true;
}

void KFCurve::GrowTo(int index) {
    const int oldCount = mKeyCount;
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
    const KFCurveKeyContent copy = content;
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
    const bool hasNext = index < mKeyCount - 1;
    KFCurveTangeantInfo nextLeft;
    if (hasNext) nextLeft = KeyGetLeftDerivativeInfo(index + 1);
    KPriFCurveKeyAttr* attr = Record(index).mAttr;
    CloseGap(index, 1);
    ReleaseAttr(attr);
    // The key that follows now has another one before it, which must describe the same left tangent.
    if (hasNext) KeySetLeftDerivativeInfo(index, nextLeft);
    CallbackAddEvent(eKFCurveEventKeyRemove, index);
    return true;
}

int KFCurve::KeyMove(int index, FbxTime time) {
    KFCurveModify modify(*this);
    if (CollidesWhenMoved(index, time)) return Reinsert(index, time, 0.0f);
    CandidateClear();
    KeySetTime(index, time);
    return index;
}

bool KFCurve::CollidesWhenMoved(int index, FbxTime time) const {
    if (time == KeyGetTime(index)) return false;
    if (time > KeyGetTime(index)) {
        return index < mKeyCount - 1 && KeyGetTime(index + 1) - time < gsTimeEpsilon;
    }
    return index > 0 && time - KeyGetTime(index - 1) < gsTimeEpsilon;
}

int KFCurve::Reinsert(int index, FbxTime time, float valueDelta) {
    KFCurveKey key = KeyGet(index);
    key.mValue += valueDelta;
    const bool later = time > key.mTime;
    int hint = index;
    Place place = Locate(time, &hint);
    while (place.mOnKey) {
        time += gsTimeEpsilon;
        place = Locate(time, &hint);
    }

    // The left tangents of the moved key and of the keys that follow it, before and after, must survive.
    struct Saved {
        int mIndex;
        KFCurveTangeantInfo mLeft;
    };
    Saved saved[3];
    int savedCount = 0;
    const auto save = [&](int i) { saved[savedCount++] = {i, KeyGetLeftDerivativeInfo(i)}; };
    const int follower = place.mIndex;
    save(index);
    if (later ? follower < mKeyCount && follower > index + 1 : follower > 0 && follower < index)
        save(follower);
    if (index + 1 < mKeyCount) save(index + 1);

    KeyRemove(index);
    const int moved = KeyAdd(time, key);
    KeySetLeftDerivativeInfo(moved, saved[0].mLeft);
    for (int i = 1; i < savedCount; ++i) {
        const int afterRemoval = saved[i].mIndex > index ? saved[i].mIndex - 1 : saved[i].mIndex;
        KeySetLeftDerivativeInfo(afterRemoval < moved ? afterRemoval : afterRemoval + 1, saved[i].mLeft);
    }
    return moved;
}

// --- Attribute sharing ---

void KFCurve::KeyAttrShrink(int start, int stop) {
    KPriFCurveKeyAttr* const standard =
        smGlobalKeyAttrMemoryPool ? smGlobalKeyAttrMemoryPool->GetDefault() : nullptr;
    for (int i = std::max(start, 0), end = std::min(stop, mKeyCount - 2); i <= end; ++i) {
        KPriFCurveKeyAttr* a = Record(i).mAttr;
        KPriFCurveKeyAttr* b = Record(i + 1).mAttr;
        if (a == b || !a || !b || b == standard) continue;
        if (b->HasSameContent(*a)) {
            RefAttr(i + 1, a);
        } else if (b->HasSameContent(*standard)) {
            RefAttr(i + 1, standard);
        }
    }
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
    if (mModifyDepth-- != 1) return;
    const bool mayShare =
        (mStatus & (kSharingEnabled | kLockedByLayer | kLockedByProperty)) == kSharingEnabled;
    if (mayShare && mEvent.mEventCount > 0 && mKeyCount > mSharingThreshold && (mEvent.mType & 0x8800) != 0) {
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

void KFCurve::CallbackAddEvent(int type, int index) {
    mEvent.mType |= type;
    ++mEvent.mEventCount;
    if (index < mEvent.mFirstKey || mEvent.mFirstKey == -1) mEvent.mFirstKey = index;
    mEvent.mLastKey = std::max(mEvent.mLastKey, index);
    mUpdateId += (type & eKFCurveEventSelection) ? 0x10000 : 1;
    if (mStatus & kCallbackEnabled) DeliverEvent();
}

void KFCurve::CallbackEnable(bool enable) {
    if (enable == ((mStatus & kCallbackEnabled) != 0)) return;
    if (enable && mEvent.mEventCount > 0) DeliverEvent();
    SetStatus(kCallbackEnabled, enable);
}

void KFCurve::CallbackRegister(KFCurveCallback function, void* object) {
    mCallbackFunctions.Add(function);
    mCallbackObjects.Add(object);
}

void KFCurve::CallbackUnregister(KFCurveCallback function, void* object) {
    for (int i = mCallbackFunctions.GetCount() - 1; i >= 0; --i) {
        if (mCallbackFunctions[i] != function || mCallbackObjects[i] != object) continue;
        mCallbackFunctions.RemoveAt(i);
        mCallbackObjects.RemoveAt(i);
        return;
    }
}

}  // namespace fbxsdk
