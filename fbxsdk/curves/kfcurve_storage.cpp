// Where a keyed curve keeps its keys: blocks of key records, a table of the blocks, and attribute records
// that keys of equal content share.
#include <algorithm>
#include <climits>
#include <cstring>
#include <new>
#include <utility>

#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurveglobals.h"

namespace fbxsdk {

// Blocks are allocated by kBlockSize but indexed by kKeysPerBlock, so a full set of records has to
// fit.
static_assert(KFCurve::kKeysPerBlock * sizeof(KFCurveKeyRecord) <= KFCurve::kBlockSize);

// A table on the heap grows and shrinks in steps of this many keys.
static constexpr int kKeysPerGroup = KFCurve::kBlocksPerGroup * KFCurve::kKeysPerBlock;

// Most curves of a rig have few keys: up to this many the first block is a short one.
static constexpr int kKeysInShortBlock = 8;

// Allocating and freeing a table both go through here, so that WatchFree is told the size that
// WatchMalloc was asked for.
static unsigned int TableBytes(int slots) {
    return static_cast<unsigned int>(static_cast<std::size_t>(slots) * sizeof(KFCurveKeyRecord*));
}

// Moves raw bytes, and the ranges may overlap. Reference counts stay as they are, so the caller
// must overwrite or clear the places left behind without releasing their attributes.
static void MoveRecords(KFCurveKeyRecord* to, const KFCurveKeyRecord* from, int count) {
    std::memmove(static_cast<void*>(to), static_cast<const void*>(from),
                 static_cast<std::size_t>(count) * sizeof(KFCurveKeyRecord));
}

// --- Storage ---

void KFCurve::ResizeKeyBuffer(int count, bool reset) {
    if (!IsLocked()) InitBuffers(count, reset);
}

// Makes room for `count` keys in three steps that build on each other: the table, the first block,
// then the further blocks. The number of keys in use changes only with `reset`, which empties the
// curve but keeps the memory.
void KFCurve::InitBuffers(int count, bool reset) {
    // A curve that fits into one block needs no table from the heap: its member mOnlyBlock serves
    // as a table of one slot.
    if (mKeyCapacity < count && count <= kKeysPerBlock) {
        mBlocks = &mOnlyBlock;
        mKeyCapacity = kKeysPerBlock;
    } else if (mKeyCapacity < count) {
        // Rounds up in 64 bits, because the sum could overflow an int for a very large count.
        const int needed = static_cast<int>((std::int64_t{count} + kKeysPerGroup - 1) / kKeysPerGroup);
        const int groups = mKeyCapacity / kKeysPerGroup;
        // Half as much again, so that appending keys one by one stays cheap however many there are.
        ReplaceTable(std::max(needed, std::min(groups + groups / 2, INT_MAX / kKeysPerGroup)));
    }
    ReserveFirstBlock(count);
    const int lastBlock = count > 0 ? (count - 1) / kKeysPerBlock : -1;
    while (mLastBlock < lastBlock) {
        // mLastBlock moves on only once the slot is filled, so it names a block that exists.
        mBlocks[mLastBlock + 1] = static_cast<KFCurveKeyRecord*>(WatchMalloc(kBlockSize));
        ++mLastBlock;
    }
    if (reset) DropTail(0);
    CandidateClear();
}

// Replaces the first block when it is too short. 5 keys get the short block of 8; asking for 9
// later moves those 8 records into a block of full size. Keys beyond the first block don't matter
// here, hence the minimum.
void KFCurve::ReserveFirstBlock(int count) {
    if (std::min(count, kKeysPerBlock) <= mFirstBlockKeys) return;
    const bool isShort = count <= kKeysInShortBlock;
    const int bytes = isShort ? kKeysInShortBlock * int{sizeof(KFCurveKeyRecord)} : kBlockSize;
    auto* block = static_cast<KFCurveKeyRecord*>(WatchMalloc(static_cast<unsigned int>(bytes)));
    if (mLastBlock >= 0) {
        MoveRecords(block, mBlocks[0], mFirstBlockKeys);
        WatchFree(mBlocks[0], static_cast<unsigned int>(BlockBytes(0)));
    }
    mBlocks[0] = block;
    mFirstBlockKeys = isShort ? kKeysInShortBlock : kKeysPerBlock;
    mLastBlock = std::max(mLastBlock, 0);
}

// Only block 0 can be short. The result must match what was allocated, as it is the size handed to
// WatchFree.
int KFCurve::BlockBytes(int block) const {
    const bool isShort = block == 0 && mFirstBlockKeys < kKeysPerBlock;
    return isShort ? mFirstBlockKeys * int{sizeof(KFCurveKeyRecord)} : kBlockSize;
}

// Changes the number of slots while the blocks stay where they are. The check comes first, so that
// a request whose capacity would overflow an int leaves the curve untouched.
void KFCurve::ReplaceTable(int groups) {
    if (groups > INT_MAX / kKeysPerGroup) throw std::bad_alloc();
    const int slots = groups * kBlocksPerGroup;
    auto** table = static_cast<KFCurveKeyRecord**>(WatchMalloc(TableBytes(slots)));
    // The pointers must be copied before FreeTable, which clears mOnlyBlock and may free the old
    // table.
    std::copy_n(mBlocks, mLastBlock + 1, table);
    FreeTable();
    mBlocks = table;
    mKeyCapacity = slots * kKeysPerBlock;
}

// Frees the table but not the blocks it lists; they must have been freed or copied to another
// table before, or they are lost.
void KFCurve::FreeTable() {
    if (mBlocks && mBlocks != &mOnlyBlock) WatchFree(mBlocks, TableBytes(TableSlots()));
    mBlocks = nullptr;
    mOnlyBlock = nullptr;
    mKeyCapacity = 0;
}

void KFCurve::GiveBackBlocks(int firstBlock) {
    for (; mLastBlock >= firstBlock; --mLastBlock) {
        WatchFree(std::exchange(mBlocks[mLastBlock], nullptr),
                  static_cast<unsigned int>(BlockBytes(mLastBlock)));
    }
    // Reset only after the loop, since BlockBytes needs it to size block 0.
    if (mLastBlock < 0) mFirstBlockKeys = 0;
}

// Keeps the first `count` keys. The others give back their attributes and are cleared, while their
// blocks stay for later use.
void KFCurve::DropTail(int count) {
    for (int i = count; i < mKeyCount; ++i) {
        ReleaseAttr(Record(i).mAttr);
        Record(i) = KFCurveKeyRecord();
    }
    mKeyCount = count;
    SetStatus(kLastRemoved, false);
}

void KFCurve::KeyShrink() {
    if (mBlocks && mKeyCount == 0) {
        GiveBackBlocks(0);
        FreeTable();
    } else if (mBlocks) {
        // The first block past the one that holds the last key.
        GiveBackBlocks((mKeyCount - 1) / kKeysPerBlock + 1);
        // One spare group is tolerated, so that a curve whose size wavers around a border doesn't
        // get a new table at each shrink.
        if (mKeyCapacity / kKeysPerGroup > mKeyCount / kKeysPerGroup + 1) {
            ReplaceTable((mKeyCount + kKeysPerGroup - 1) / kKeysPerGroup);
        }
    }
    KeyAttrShrink(0, mKeyCount - 2);
}

void KFCurve::KeyClear() {
    // Read before DropTail sets the count to zero; the last event carries it as its index.
    const int oldCount = mKeyCount;
    CandidateClear();
    DropTail(0);
    // Blocks go before the table, which holds the only pointers to them.
    if (mBlocks) GiveBackBlocks(0);
    FreeTable();
    KFCurveModify modify(*this);
    CallbackAddEvent(eKFCurveEventKeyRemove, 0);
    CallbackAddEvent(eKFCurveEventKeyRemove, oldCount);
}

// Shifts the tail up by `count` and leaves cleared records in the gap. The room must have been
// reserved before, as no block is added here.
void KFCurve::OpenGap(int index, int count) {
    if (index == mKeyCount) SetStatus(kLastRemoved, false);
    for (int from = mKeyCount; from > index;) {
        const int to = from + count;
        // Works from the back, in runs that cross no block border at either end. If blocks held 4
        // keys, opening 1 place at index 1 of 6 would move keys 4 and 5, then 3, then 1 and 2.
        const int run =
            std::min({(from - 1) % kKeysPerBlock + 1, (to - 1) % kKeysPerBlock + 1, from - index});
        MoveRecords(&Record(to - run), &Record(from - run), run);
        from -= run;
    }
    for (int i = index; i < index + count; ++i) {
        // These places still hold copies of moved records, whose references now belong to the new
        // places; so they are cleared, not released.
        Record(i) = KFCurveKeyRecord();
    }
    mKeyCount += count;
}

// The reverse of OpenGap: releases the attributes of the removed keys, then closes the gap from
// the front, again in runs within one block.
void KFCurve::TakeOut(int index, int count) {
    for (int i = index; i < index + count; ++i) {
        ReleaseAttr(Record(i).mAttr);
    }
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
    // The count is already reduced, so this holds when the removed keys were the last ones.
    if (index == mKeyCount) SetStatus(kLastRemoved, true);
}

// --- Attribute records ---

void KFCurve::ReleaseAttr(KPriFCurveKeyAttr* attr) {
    // Once the pool is gone, so are its records.
    if (!attr || !smGlobalKeyAttrMemoryPool) return;
    if (--attr->mRefCount == 0) smGlobalKeyAttrMemoryPool->Free(attr);
}

void KFCurve::RefAttr(int index, KPriFCurveKeyAttr* attr) {
    // Counted up before the old record is released, so that giving a key the record it already has
    // can't free it.
    ++attr->mRefCount;
    ReleaseAttr(std::exchange(Record(index).mAttr, attr));
}

// Makes sure that the key is the sole user of its record. A shared one is copied by content alone,
// leaving out the reference count, which RefAttr sets up for the new record.
void KFCurve::KeyAttrSeparate(int index) {
    KPriFCurveKeyAttr* old = Record(index).mAttr;
    if (old && old->mRefCount < 2) return;
    KPriFCurveKeyAttr* own = smGlobalKeyAttrMemoryPool->Allocate();
    if (old) static_cast<KFCurveKeyContent&>(*own) = *old;
    RefAttr(index, own);
}

// Changes to attributes go through here, as writing to a shared record would change other keys
// too.
KPriFCurveKeyAttr& KFCurve::KeyAttrEdit(int index) {
    KeyAttrSeparate(index);
    return *Record(index).mAttr;
}

// Takes over just the bits under `mask`: flags 0xD with mask 0x6 and bits 0x2 become 0xB. Equal
// flags cause neither a copy of the record nor an event.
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
    // Compares the data words as bits, unlike KeySetData, which compares floats and so takes -0
    // for 0.
    if (old.mFlags == content.mFlags && std::equal(old.mData, old.mData + 4, content.mData)) return;
    static_cast<KFCurveKeyContent&>(KeyAttrEdit(index)) = content;
    CallbackAddEvent(eKFCurveEventKeyAttribute, index);
}

// Leaves the key at its index. A time that passes a neighbour's only marks the curve as possibly
// unsorted; equal times are in order.
void KFCurve::KeySetTime(int index, FbxTime time) {
    Record(index).mTime = time;
    const bool isInPlace = (index == 0 || KeyGetTime(index - 1) <= time) &&
                           (index >= mKeyCount - 1 || time <= KeyGetTime(index + 1));
    if (!isInPlace) SetStatus(kMayBeUnsorted, true);
    CallbackAddEvent(eKFCurveEventKeyTime, index);
}

void KFCurve::KeySetValue(int index, float value) {
    Record(index).mValue = value;
    CallbackAddEvent(eKFCurveEventKeyValue, index);
}

// --- Attribute sharing ---

void KFCurve::KeyAttrShrink(int start, int stop) {
    KPriFCurveKeyAttr* const standard =
        smGlobalKeyAttrMemoryPool ? smGlobalKeyAttrMemoryPool->GetDefault() : nullptr;
    const int first = std::max(start, 0);
    // `stop` is the left key of the last pair, so it ends at the last key but one.
    const int end = std::min(stop, mKeyCount - 2);
    if (first > end) return;
    // Goes from left to right with `a` as the record the previous key ended up with. Of three
    // equal records A, B and C, the second key takes A, then the third is compared with A and
    // takes it too.
    KPriFCurveKeyAttr* a = Record(first).mAttr;
    for (int i = first + 1; i <= end + 1; ++i) {
        KPriFCurveKeyAttr* b = Record(i).mAttr;
        if (a != b && a && b && b != standard) {
            KPriFCurveKeyAttr* const shared = b->HasSameContent(*a)          ? a
                                              : b->HasSameContent(*standard) ? standard
                                                                             : b;
            if (shared != b) RefAttr(i, shared);
            // RefAttr may have freed the old record, so the walk goes on with the shared one.
            b = shared;
        }
        a = b;
    }
}

}  // namespace fbxsdk
