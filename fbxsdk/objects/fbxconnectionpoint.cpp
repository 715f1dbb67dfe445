/*
 * Keeps a graph of points in which a connection is an entry in the destination's source list and,
 * unless it is one-way, a twin entry in the source's destination list. Connecting asks both ends,
 * then the owners of any sub-lists, and adds both entries between two rounds of events;
 * disconnecting finds the twins through the place that each entry keeps of the other. Filtered
 * sub-lists mirror their owner's lists in the same order, so connecting, disconnecting and moving
 * update them in the same step. Change counts tell whether the remembered result of the last long
 * search still holds.
 */
#include "fbxsdk/objects/fbxconnectionpoint.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "fbxsdk/base/fbximmortal.h"

namespace fbxsdk {

namespace {

// Up to this length a list is filtered on the spot instead of through a sub-list.
constexpr int kShortList = 16;

// What the last search through a long list met: most classes that somebody asks for aren't in it.
struct Searched {
    // Compared by address and not read through, so it has to be reset before another point can
    // turn up at the same address. SubConnectRemoveAll does that, also on behalf of the
    // destructor.
    const FbxConnectionPoint* mPoint = nullptr;
    // The count of the point when it was searched. Another value now means that its list may have
    // changed, and with it the sources that mKinds points to.
    std::uint32_t mChangeCount = 0;
    // One source of each kind.
    std::vector<std::pair<const void*, FbxConnectionPoint*>> mKinds;
};
// One record shared by all points, so a search by kind through another long list replaces it.
FbxImmortal<Searched> gSearched;

}  // namespace

// ---- EntryList

int FbxConnectionPoint::EntryList::FindSlot(const FbxConnectionPoint* point, int from) const {
    // Slots include the holes that LeaveHole makes, so the result is a slot and not an index among
    // the entries that are left. A hole has a null point and matches no real one.
    for (int i = from, count = GetSlotCount(); i < count; ++i) {
        if (AtSlot(i).mPoint == point) return i;
    }
    return -1;
}

// A long list remembers how far the last hit lay from its guess and starts the next search with
// that correction. With an error of -30 a guess of 100 starts at 70, and a hit at 68 then leaves
// an error of -32. It is a hint for speed: a wrong one makes the search longer but doesn't change
// what it finds.
int FbxConnectionPoint::EntryList::FindSlotNear(const FbxConnectionPoint* point, int guess, int times) const {
    if (!mBlock || !IsLong(mBlock->mCapacity)) return SearchOutward(point, guess, times);
    const int slot = SearchOutward(point, guess + Long().mGuessError, times);
    if (slot >= 0) Long().mGuessError = slot - guess;
    return slot;
}

// Looks at one slot below and one above in each round until it has met the point the given number
// of times or has run out at both ends. If that number covers all the occurrences, the result is
// the lowest of them: for a point in slots 3 and 7 and a start at 6, it meets 7 first, goes on and
// returns 3.
int FbxConnectionPoint::EntryList::SearchOutward(const FbxConnectionPoint* point, int slot, int times) const {
    const int count = GetSlotCount();
    // An empty list would give std::clamp an upper bound of -1 below its lower bound of 0, which
    // it doesn't allow.
    if (count == 0) return -1;
    int found = -1;
    int below = std::clamp(slot, 0, count - 1);
    int above = below + 1;
    const Entry* entries = First();
    while (times > 0 && (below >= 0 || above < count)) {
        if (below >= 0 && entries[below].mPoint == point) {
            found = below;
            --times;
        }
        if (above < count && entries[above].mPoint == point) {
            // Going up, the first hit is the lowest one above, so a later hit must not replace it.
            // Going down, each hit is lower than all before and does replace it.
            if (found < 0) found = above;
            --times;
        }
        --below;
        ++above;
    }
    return found;
}

// Closes the gap just far enough for the first count entries to lie side by side. Slots before
// mFirstHole are filled and those from there up to mGapEnd are empty; each entry met at mGapEnd
// moves down to mFirstHole, and each further hole met there widens the gap. The work is thus
// spread over several calls instead of being done at each removal.
void FbxConnectionPoint::EntryList::MoveTogether(int count) const {
    LongPart& holes = Long();
    Entry* const entries = First();
    for (; holes.mFirstHole < count && holes.mGapEnd < mBlock->mCount; ++holes.mGapEnd) {
        Entry& entry = entries[holes.mGapEnd];
        if (entry.mPoint) entries[holes.mFirstHole++] = std::exchange(entry, {});
    }
    // Stopped early, the list keeps its holes and both bounds, and the next call goes on from
    // there. Once the gap has reached the last slot, everything from mFirstHole on is empty and
    // can be cut off.
    if (holes.mGapEnd < mBlock->mCount) return;
    mBlock->mCount = holes.mFirstHole;
    mBlock->mHasHoles = 0;
}

void FbxConnectionPoint::EntryList::LeaveHole(int slot) {
    LongPart& holes = Long();
    First()[slot].mPoint = nullptr;
    // The first hole starts new bookkeeping but keeps the learned guess error. For slot 40 both
    // bounds begin at 41, and the last line then lowers mFirstHole to 40, which makes a gap of one
    // slot.
    if (!mBlock->mHasHoles) holes = {0, slot + 1, slot + 1, holes.mGuessError};
    mBlock->mHasHoles = 1;
    ++holes.mHoleCount;
    // A hole behind the gap needs no note: MoveTogether recognises it by its null point when it
    // gets there.
    if (slot >= holes.mFirstHole) return;
    // Entries between the new hole and the old gap are still in place, so the gap shrinks to the
    // new hole alone. With a gap from 40 to 41, a hole at 20 gives 20 to 21, and the old one is
    // met again later. A hole at 39 touches the gap and widens it to 39 to 41.
    if (slot + 1 < holes.mFirstHole) holes.mGapEnd = slot + 1;
    holes.mFirstHole = slot;
}

// Afterwards the list has no holes and at least one free slot behind its last entry, so an
// insertion at the end needs no memory. Callers that must not fail halfway call this for all their
// lists before they change the first one.
void FbxConnectionPoint::EntryList::MakeRoomAtEnd() {
    CloseHoles();
    if (mBlock && mBlock->mStart + mBlock->mCount < mBlock->mCapacity) return;
    // More than half the block is free at the front, so moving the entries down is enough. With a
    // capacity of 8, a start of 5 and 3 entries, that frees 5 slots at the end. Slots are counted
    // from the first entry, so mOrigin stays as it is.
    if (mBlock && mBlock->mStart > mBlock->mCapacity / 2) {
        std::memmove(Slots(), First(), sizeof(Entry) * mBlock->mCount);
        mBlock->mStart = 0;
        return;
    }
    const int count = GetCount();
    // Twice the entries, not twice the old capacity: a full block of 8 that starts at 3 holds 5
    // entries and is followed by one of 10. An empty list gets 2.
    const int capacity = std::max(2, 2 * count);
    auto* block = static_cast<Block*>(FbxAllocateBlock(SizeFor(capacity)));
    *block = {0, count, capacity, 0, mBlock ? mBlock->mOrigin : 0};
    // The entries start at the front of the new block, and the old block must last until they are
    // copied. mOrigin was taken over above, so places noted by other lists keep their meaning.
    if (mBlock) std::memcpy(static_cast<void*>(block + 1), First(), sizeof(Entry) * std::size_t(count));
    FreeBlock();
    mBlock = block;
    if (IsLong(capacity)) Long() = {};
}

// Moves whichever side is cheaper. With free slots at the front, inserting at 3 of 10 entries
// shifts three to the left instead of seven to the right. The index has to lie between 0 and the
// number of entries.
void FbxConnectionPoint::EntryList::Insert(int index, const Entry& entry) {
    CloseHoles();
    if (mBlock && mBlock->mStart > 0 && index < mBlock->mCount / 2) {
        std::memmove(First() - 1, First(), sizeof(Entry) * std::size_t(index));
        --mBlock->mStart;
        // The entries behind the new one stay where they are in memory but their slots go up by
        // one. Lowering the origin by one makes up for that, so slot plus origin is unchanged for
        // them.
        --mBlock->mOrigin;
    } else {
        MakeRoomAtEnd();
        Entry* place = First() + index;
        std::memmove(place + 1, place, sizeof(Entry) * std::size_t(mBlock->mCount - index));
    }
    ++mBlock->mCount;
    At(index) = entry;
}

// Takes a slot as found by FindSlot, holes included. Unless it leaves a hole, it closes the slot
// from the side with fewer entries: for slot 2 of 10, two entries move right and the start goes up
// by one, while seven stay where they are.
void FbxConnectionPoint::EntryList::RemoveSlot(int slot, bool mayLeaveHole) {
    Entry* place = First() + slot;
    const int after = mBlock->mCount - slot - 1;
    // A hole pays off only where both sides are long. Near either end, shifting the few entries is
    // cheap and keeps the list in one piece.
    if (mayLeaveHole && std::min(slot, after) > kWorthAHole) return LeaveHole(slot);
    if (--mBlock->mCount == 0) return Clear();
    // Both bounds of the gap are slots, and those behind the removed one go down by one whichever
    // side is moved. A removal from behind the gap leaves them alone.
    if (mBlock->mHasHoles && slot < Long().mFirstHole) {
        --Long().mFirstHole;
        --Long().mGapEnd;
    }
    if (slot < after) {
        std::memmove(First() + 1, First(), sizeof(Entry) * std::size_t(slot));
        ++mBlock->mStart;
        // The counterpart of the step in Insert: slots behind the removed one go down by one and
        // the origin goes up by one, so their places still hold.
        ++mBlock->mOrigin;
    } else {
        std::memmove(place, place + 1, sizeof(Entry) * std::size_t(after));
    }
}

void FbxConnectionPoint::EntryList::FreeBlock() {
    // The size is worked out from the capacity again, so mCapacity must still be the one the block
    // was allocated with.
    if (mBlock) FbxReleaseBlock(mBlock, SizeFor(mBlock->mCapacity));
    mBlock = nullptr;
}

bool FbxConnectionPoint::ConnectionList::InsertAt(EntryList& list, int index, FbxConnectionPoint* point,
                                                  FbxConnection::EType type) {
    // A negative index stands for a list that isn't concerned and is refused; one past the end is
    // cut down to an append. The partner place stays 0.
    if (index < 0) return false;
    list.Insert(std::min(index, list.GetCount()), {point, type, 0});
    return true;
}

// ---- Life

FbxConnectionPoint::~FbxConnectionPoint() {
    // A sub-list only mirrors entries of its owner, so no other point has to forget it, and it
    // just leaves the owner's set. One owned by its owner is either off that set before it is
    // destroyed or was not added yet, so it doesn't call back.
    if (IsSubConnect()) {
        if (mOwner && !(mFlags & eOwnedByOwner)) mOwner->SubConnectRemove(this);
    } else {
        LeaveOtherEnds();
    }
    SubConnectRemoveAll();
    if (mFilter) mFilter->Unref();
}

// Cuts everything without sending events or asking filters. A sub-list has no twins at other
// points, so its entries are simply cleared, while those of its owner stay.
void FbxConnectionPoint::WipeConnectionList() {
    if (!IsSubConnect()) LeaveOtherEnds();
    SubConnectRemoveAll();
    mConnections.Clear();
    ++mChangeCount;
}

// ---- Notifications

bool FbxConnectionPoint::IsInReplace(FbxConnectionPoint* p1, FbxConnectionPoint* p2) {
    return mOwner && mOwner->IsInReplace(p1, p2);
}

bool FbxConnectionPoint::ConnectNotify(EEvent event, FbxConnectionPoint* thisPoint, int index,
                                       FbxConnectionPoint* other, FbxConnection::EType type,
                                       FbxConnectionPoint* third) {
    // Nobody to ask means consent, which lets requests through for points without an owner. A
    // sub-list that its owner made itself doesn't report back to that owner.
    if (!mOwner || (mFlags & eOwnedByOwner)) return true;
    return mOwner->ConnectNotify(event, thisPoint, index, other, type, third);
}

void FbxConnectionPoint::ConnectCleanUp(FbxConnectionPoint* thisPoint) {
    if (mOwner) mOwner->ConnectCleanUp(thisPoint);
}

// ---- Checks

bool FbxConnectionPoint::Accepts(bool sources, FbxConnectionPoint* other) const {
    return (mFlags & (sources ? eSrcAccepted : eDstAccepted)) && (!mFilter || mFilter->IsValid(other));
}

bool FbxConnectionPoint::Accepts(bool sources, FbxConnectionPoint* other, FbxConnection::EType type) const {
    // Unlike the overload above, this one lets the filter judge the type of the connection too.
    // Without a filter the flag for the direction decides alone.
    return (mFlags & (sources ? eSrcAccepted : eDstAccepted)) &&
           (!mFilter || mFilter->IsValidConnection(other, type));
}

bool FbxConnectionPoint::Request(bool sources, FbxConnectionPoint* other, FbxConnection::EType type) {
    // The owner is asked only after the point's own flag and filter have agreed. The index is -1
    // as there is no position yet.
    return Accepts(sources, other, type) &&
           ConnectNotify(sources ? eSrcConnectRequest : eDstConnectRequest, this, -1, other, type, nullptr);
}

bool FbxConnectionPoint::IsValidSrc(FbxConnectionPoint* source) const {
    return Accepts(true, source);
}
bool FbxConnectionPoint::IsValidDst(FbxConnectionPoint* destination) const {
    return Accepts(false, destination);
}
bool FbxConnectionPoint::IsValidSrcConnection(FbxConnectionPoint* source, FbxConnection::EType type) const {
    return Accepts(true, source, type);
}
bool FbxConnectionPoint::IsValidDstConnection(FbxConnectionPoint* destination,
                                              FbxConnection::EType type) const {
    return Accepts(false, destination, type);
}
bool FbxConnectionPoint::RequestValidSrcConnection(FbxConnectionPoint* source, FbxConnection::EType type) {
    return Request(true, source, type);
}
bool FbxConnectionPoint::RequestValidDstConnection(FbxConnectionPoint* destination,
                                                   FbxConnection::EType type) {
    return Request(false, destination, type);
}

// ---- Connecting

// One end of a connection about to be made or cut: the point whose list is concerned.
struct FbxConnectionPoint::Side {
    FbxConnectionPoint* mPoint;
    FbxConnectionPoint* mOther;
    bool mSources;
    int mIndex;
    // The position in each sub-list, or -1 for one that isn't concerned.
    int mSubIndex[kMaxSubConnects];

    EntryList& List() const { return mPoint->List(mSources); }
    // Events come in pairs: the even one is for sources.
    bool Notify(EEvent event, FbxConnectionPoint* point, int index, FbxConnection::EType type) const {
        return point->ConnectNotify(static_cast<EEvent>(event + (mSources ? 0 : 1)), point, index, mOther,
                                    type, nullptr);
    }
    void NotifySubLists(EEvent event, FbxConnection::EType type, bool withIndex) const {
        for (int i = 0; i < mPoint->mSubConnects.GetCount(); ++i) {
            // The entries of mSubIndex go by position in mSubConnects, so the two have to stay in
            // step for as long as a Side is in use. Before a change the position is given as -1,
            // afterwards as the real one.
            if (mSubIndex[i] >= 0)
                Notify(event, mPoint->mSubConnects[i], withIndex ? mSubIndex[i] : -1, type);
        }
    }
};

bool FbxConnectionPoint::ConnectSrc(FbxConnectionPoint* source, FbxConnection::EType type) {
    return UserConnectBefore(source, nullptr, this, nullptr, type);
}

bool FbxConnectionPoint::ConnectDst(FbxConnectionPoint* destination, FbxConnection::EType type) {
    return UserConnectBefore(this, nullptr, destination, nullptr, type);
}

bool FbxConnectionPoint::ConnectConnect(FbxConnectionPoint* source, FbxConnectionPoint* destination,
                                        FbxConnection::EType type) {
    return UserConnectBefore(source, nullptr, destination, nullptr, type);
}

bool FbxConnectionPoint::ConnectSrcAt(int index, FbxConnectionPoint* source, FbxConnection::EType type) {
    // The source now at the index becomes the anchor, and the new one goes in front of it. If
    // there is none, there is no anchor and the new source goes to the end.
    return UserConnectBefore(source, nullptr, this, mConnections.GetSrc(index), type);
}

bool FbxConnectionPoint::ConnectDstAt(int index, FbxConnectionPoint* destination, FbxConnection::EType type) {
    return UserConnectBefore(this, mConnections.GetDst(index), destination, nullptr, type);
}

bool FbxConnectionPoint::ConnectAt(int destinationIndex, FbxConnectionPoint* destination, int sourceIndex,
                                   FbxConnection::EType type) {
    // The first index counts in this point's destinations, the second in the sources of the
    // destination. The latter can only be looked up once the destination is known not to be null.
    FbxConnectionPoint* sourceAnchor = destination ? destination->mConnections.GetSrc(sourceIndex) : nullptr;
    return UserConnectBefore(this, mConnections.GetDst(destinationIndex), destination, sourceAnchor, type);
}

// Asks both ends, then climbs from sub-lists to their owners and asks again, until neither end is
// a sub-list with an owner. The connection is made between those last two points. Anchors are
// passed as points rather than indexes, since an index into a sub-list would mean nothing in the
// owner's list. Nothing here looks for an existing connection, so two points can be connected
// repeatedly.
bool FbxConnectionPoint::UserConnectBefore(FbxConnectionPoint* source, FbxConnectionPoint* destinationAnchor,
                                           FbxConnectionPoint* destination, FbxConnectionPoint* sourceAnchor,
                                           FbxConnection::EType type) {
    for (;;) {
        if (!destination || !source || source == destination) return false;
        // Once added, the one-way bit stays for the owners further up. From here on the source
        // isn't asked, as its destination list won't get an entry.
        if (destination->mFlags & eOneWayDst)
            type = static_cast<FbxConnection::EType>(type | FbxConnection::eOneWay);
        if (!destination->Request(true, source, type)) return false;
        if (!(type & FbxConnection::eOneWay) && !source->Request(false, destination, type)) return false;
        // A sub-list only mirrors its owner, which has to agree as well.
        FbxConnectionPoint* sourceOwner = source->IsSubConnect() ? source->mOwner : nullptr;
        FbxConnectionPoint* destinationOwner = destination->IsSubConnect() ? destination->mOwner : nullptr;
        if (!sourceOwner && !destinationOwner) break;
        if (sourceOwner) source = sourceOwner;
        if (destinationOwner) destination = destinationOwner;
    }
    const bool isAppended = !destinationAnchor && !sourceAnchor && !(type & FbxConnection::eOneWay);
    // The short way sends no events and updates no sub-lists, so both points have to be plain. An
    // anchor or a one-way connection needs the long way.
    if (isAppended && source->IsPlain() && destination->IsPlain()) {
        Append(source, destination, type);
    } else {
        InternalConnectBefore(source, destinationAnchor, destination, sourceAnchor, type);
    }
    return true;
}

void FbxConnectionPoint::Append(FbxConnectionPoint* source, FbxConnectionPoint* destination,
                                FbxConnection::EType type) {
    EntryList& sources = destination->mConnections.mSrc;
    EntryList& destinations = source->mConnections.mDst;
    // Whatever needs memory comes first: a connection that only one end knew would outlive the other end.
    sources.MakeRoomAtEnd();
    destinations.MakeRoomAtEnd();
    // Read after the room is made, because that closes holes and so changes the slots. Both places
    // have to be known before the first insertion, as each entry is stored with the place of its
    // twin.
    const int sourceIndex = sources.GetSlotCount();
    const int destinationIndex = destinations.GetSlotCount();
    sources.Insert(sourceIndex, {source, type, destinations.PlaceOf(destinationIndex)});
    destinations.Insert(destinationIndex, {destination, type, sources.PlaceOf(sourceIndex)});
    ++source->mChangeCount;
    ++destination->mChangeCount;
}

// Goes in phases over both sides: announce, find the positions, reserve memory, insert, report. A
// one-way connection has the destination's side alone. Positions in the sub-lists are worked out
// from the owner's list as it is before the insertion.
void FbxConnectionPoint::InternalConnectBefore(FbxConnectionPoint* source,
                                               FbxConnectionPoint* destinationAnchor,
                                               FbxConnectionPoint* destination,
                                               FbxConnectionPoint* sourceAnchor, FbxConnection::EType type) {
    const bool oneWay = (type & FbxConnection::eOneWay) != 0;
    Side sides[2];
    sides[0].mPoint = sides[1].mOther = destination;
    sides[1].mPoint = sides[0].mOther = source;
    sides[0].mSources = true;
    sides[1].mSources = false;
    const FbxConnectionPoint* anchors[2] = {sourceAnchor, destinationAnchor};
    Side* const end = sides + (oneWay ? 1 : 2);

    for (Side* side = sides; side != end; ++side)
        side->Notify(eSrcConnecting, side->mPoint, -1, type);
    for (Side* side = sides; side != end; ++side) {
        const FbxConnectionPoint* anchor = anchors[side - sides];
        side->mIndex = anchor ? side->List().Find(anchor) : -1;
        // No anchor, or one that isn't in this list, means the end of the list.
        if (side->mIndex < 0) side->mIndex = side->List().GetCount();
        for (int i = 0; i < side->mPoint->mSubConnects.GetCount(); ++i) {
            FbxConnectionPoint* subList = side->mPoint->mSubConnects[i];
            const bool taken = subList->Request(side->mSources, side->mOther, type);
            side->mSubIndex[i] = taken ? side->mPoint->SubIndex(side->mSources, subList, side->mIndex) : -1;
        }
    }
    for (Side* side = sides; side != end; ++side)
        side->NotifySubLists(eSrcConnecting, type, false);

    // Whatever needs memory comes first: a connection that only one end knew would outlive the other end.
    for (Side* side = sides; side != end; ++side) {
        side->List().MakeRoomAtEnd();
        for (int i = 0; i < side->mPoint->mSubConnects.GetCount(); ++i) {
            if (side->mSubIndex[i] >= 0) side->mPoint->mSubConnects[i]->List(side->mSources).MakeRoomAtEnd();
        }
    }
    if (oneWay) {
        // The source's own list doesn't show a one-way connection, so it is noted here for
        // LeaveOtherEnds. The flag on the destination tells FindPair that a search of the source's
        // list alone proves nothing.
        source->mOneWayDst.Add(destination);
        destination->mFlags |= eHasOneWay;
    }

    for (Side* side = sides; side != end; ++side) {
        side->List().Insert(side->mIndex, {side->mOther, type, 0});
        ++side->mPoint->mChangeCount;
    }
    if (!oneWay) {
        // Set after both insertions, since an insertion near the front shifts the origin that
        // places are counted with. The entries of sub-lists have no twin and keep 0.
        sides[0].List().At(sides[0].mIndex).mPartner = sides[1].List().PlaceOf(sides[1].mIndex);
        sides[1].List().At(sides[1].mIndex).mPartner = sides[0].List().PlaceOf(sides[0].mIndex);
    }
    for (Side* side = sides; side != end; ++side) {
        for (int i = 0; i < side->mPoint->mSubConnects.GetCount(); ++i) {
            if (side->mSubIndex[i] < 0) continue;
            side->mPoint->mSubConnects[i]
                ->List(side->mSources)
                .Insert(side->mSubIndex[i], {side->mOther, type, 0});
        }
    }
    for (Side* side = sides; side != end; ++side)
        side->Notify(eSrcConnected, side->mPoint, side->mIndex, type);
    for (Side* side = sides; side != end; ++side)
        side->NotifySubLists(eSrcConnected, type, true);
}

// ---- Disconnecting

// The slots of one connection in the lists of both ends, -1 where it isn't listed.
struct FbxConnectionPoint::Pair {
    int mSrcSlot = -1;
    int mDstSlot = -1;
    // The two points are connected more than once.
    bool mRepeated = false;
};

// Searches the shorter list and follows its entry to the longer one.
FbxConnectionPoint::Pair FbxConnectionPoint::FindPair(FbxConnectionPoint* source,
                                                      FbxConnectionPoint* destination) {
    const EntryList& sources = destination->mConnections.mSrc;
    const EntryList& destinations = source->mConnections.mDst;
    Pair pair;
    // A one-way connection is missing from the source's list, so the short cut through that list
    // is open only to destinations without one. Not finding the destination there then proves that
    // the two aren't connected.
    if (!(destination->mFlags & eHasOneWay) && destinations.GetSlotCount() < sources.GetSlotCount()) {
        pair.mDstSlot = destinations.FindSlot(destination);
        if (pair.mDstSlot < 0) return pair;
        pair.mRepeated = destinations.FindSlot(destination, pair.mDstSlot + 1) >= 0;
        if (!pair.mRepeated) {
            const int place = destinations.AtSlot(pair.mDstSlot).mPartner;
            // The noted place may be out of date after moves and insertions, which is why it only
            // sets the start of the search.
            pair.mSrcSlot = sources.FindSlotNear(source, sources.SlotOfPlace(place));
            return pair;
        }
    }
    pair.mSrcSlot = sources.FindSlot(source);
    if (pair.mSrcSlot < 0) return {};
    const EntryList::Entry& entry = sources.AtSlot(pair.mSrcSlot);
    // There is no twin to look for. Reporting the pair as repeated makes InternalDisconnect search
    // the sub-lists from the front, as further connections between the two haven't been counted
    // here.
    if (entry.mType & FbxConnection::eOneWay) return {pair.mSrcSlot, -1, true};
    int times = 1;
    // The number of occurrences makes the outward search go on until it has the first one. If some
    // of them are one-way, the other list holds fewer; the search then runs to both ends and still
    // returns the lowest.
    for (int slot = pair.mSrcSlot; (slot = sources.FindSlot(source, slot + 1)) >= 0;)
        ++times;
    pair.mRepeated = times > 1;
    // Of several, the first goes on both sides: the filtered lists follow that order.
    pair.mDstSlot = destinations.FindSlotNear(destination, destinations.SlotOfPlace(entry.mPartner), times);
    return pair;
}

bool FbxConnectionPoint::IsConnectedSrc(FbxConnectionPoint* source) const {
    // The slot in the source list decides, because that is the one list that has one-way
    // connections as well.
    return source && FindPair(source, const_cast<FbxConnectionPoint*>(this)).mSrcSlot >= 0;
}

bool FbxConnectionPoint::IsConnectedDst(FbxConnectionPoint* destination) const {
    return destination && destination->IsConnectedSrc(const_cast<FbxConnectionPoint*>(this));
}

// Cuts one connection per call, the first if there are several. Sub-lists hand over to their
// owners, and the flags and filters of both ends must still accept each other, or nothing happens.
bool FbxConnectionPoint::DisconnectConnect(FbxConnectionPoint* source, FbxConnectionPoint* destination) {
    if (!source || !destination) return false;
    if (source->IsSubConnect() && source->mOwner) source = source->mOwner;
    if (destination->IsSubConnect() && destination->mOwner) destination = destination->mOwner;
    if (!destination->Accepts(true, source) || !source->Accepts(false, destination)) return false;
    const Pair pair = FindPair(source, destination);
    if (pair.mSrcSlot < 0) return false;
    InternalDisconnect(source, destination, pair, true);
    return true;
}

// Finds all positions first, then announces, removes and reports. The pair must come from FindPair
// with both lists unchanged since, because its slots are used as they are.
void FbxConnectionPoint::InternalDisconnect(FbxConnectionPoint* source, FbxConnectionPoint* destination,
                                            const Pair& pair, bool notify) {
    const FbxConnection::EType type = destination->mConnections.mSrc.AtSlot(pair.mSrcSlot).mType;
    Side sides[2];
    sides[0].mPoint = sides[1].mOther = destination;
    sides[1].mPoint = sides[0].mOther = source;
    sides[0].mSources = true;
    sides[1].mSources = false;
    sides[0].mIndex = pair.mSrcSlot;
    sides[1].mIndex = pair.mDstSlot;
    Side* const end = sides + (pair.mDstSlot < 0 ? 1 : 2);

    for (Side* side = sides; side != end; ++side) {
        const int ownerCount = side->List().GetSlotCount();
        for (int i = 0; i < side->mPoint->mSubConnects.GetCount(); ++i) {
            const FbxConnectionPoint* subList = side->mPoint->mSubConnects[i];
            side->mSubIndex[i] = -1;
            if (!subList->Accepts(side->mSources, side->mOther)) continue;
            const EntryList& entries = subList->List(side->mSources);
            // Mostly about as far through the sub-list as through the owner's list.
            const auto guess = std::int64_t(side->mIndex) * entries.GetSlotCount() / ownerCount;
            side->mSubIndex[i] = pair.mRepeated ? entries.FindSlot(side->mOther)
                                                : entries.FindSlotNear(side->mOther, static_cast<int>(guess));
        }
    }
    if (notify) {
        for (Side* side = sides; side != end; ++side)
            side->Notify(eSrcDisconnecting, side->mPoint, side->mIndex, type);
        for (Side* side = sides; side != end; ++side)
            side->NotifySubLists(eSrcDisconnecting, type, false);
    }
    for (Side* side = sides; side != end; ++side) {
        const bool mayLeaveHole = (side->mPoint->mFlags & eLeavesHoles) != 0;
        side->List().RemoveSlot(side->mIndex, mayLeaveHole);
        ++side->mPoint->mChangeCount;
        for (int i = 0; i < side->mPoint->mSubConnects.GetCount(); ++i) {
            if (side->mSubIndex[i] >= 0)
                side->mPoint->mSubConnects[i]
                    ->List(side->mSources)
                    .RemoveSlot(side->mSubIndex[i], mayLeaveHole);
        }
    }
    if (type & FbxConnection::eOneWay) source->mOneWayDst.RemoveIt(destination);
    if (!notify) return;
    for (Side* side = sides; side != end; ++side)
        side->Notify(eSrcDisconnected, side->mPoint, side->mIndex, type);
    for (Side* side = sides; side != end; ++side)
        side->NotifySubLists(eSrcDisconnected, type, true);
    // While a replacement is running the clean-up is left to Replace, which does it after the new
    // connection has had its chance.
    if (source->IsInReplace(source, destination)) return;
    source->ConnectCleanUp(source);
    destination->ConnectCleanUp(destination);
}

void FbxConnectionPoint::DisconnectAllSrc() {
    // Going backwards, a refused disconnection is passed over rather than tried forever. An event
    // may also remove further sources: if two are left after cutting index 4, the next index is
    // min(4, 2) - 1 = 1.
    for (int i = mConnections.GetSrcCount() - 1; i >= 0; i = std::min(i, mConnections.GetSrcCount()) - 1)
        DisconnectSrcAt(i);
}

void FbxConnectionPoint::DisconnectAllDst() {
    for (int i = mConnections.GetDstCount() - 1; i >= 0; i = std::min(i, mConnections.GetDstCount()) - 1)
        DisconnectDstAt(i);
}

// Whatever the flags and filters say by now, no other point may keep a pointer to this one.
void FbxConnectionPoint::LeaveOtherEnds() {
    while (const int count = mConnections.GetSrcCount()) {
        FbxConnectionPoint* source = mConnections.GetSrc(count - 1);
        InternalDisconnect(source, this, FindPair(source, this), false);
    }
    while (const int count = mConnections.GetDstCount()) {
        FbxConnectionPoint* destination = mConnections.GetDst(count - 1);
        InternalDisconnect(this, destination, FindPair(this, destination), false);
    }
    // All two-way connections are gone by now, so FindPair can only return one-way ones here.
    // Removing such a pair also takes the destination off mOneWayDst, which is what ends this
    // loop.
    while (mOneWayDst.GetCount() > 0) {
        FbxConnectionPoint* destination = mOneWayDst.GetLast();
        InternalDisconnect(this, destination, FindPair(this, destination), false);
    }
}

// ---- Replacing and moving

bool FbxConnectionPoint::ReplaceInSrc(FbxConnectionPoint* oldSource, FbxConnectionPoint* newSource,
                                      int index) {
    return Replace(true, oldSource, newSource, index);
}

bool FbxConnectionPoint::ReplaceInDst(FbxConnectionPoint* oldDestination, FbxConnectionPoint* newDestination,
                                      int index) {
    return Replace(false, oldDestination, newDestination, index);
}

// Cuts the old connection and puts the new one in its position; the index is the position in the
// new point's opposite list. False can also mean that the old connection is gone and the new one
// was refused, as nothing puts the old one back.
bool FbxConnectionPoint::Replace(bool sources, FbxConnectionPoint* oldPoint, FbxConnectionPoint* newPoint,
                                 int index) {
    const int position = List(sources).Find(oldPoint);
    if (position < 0 || !newPoint) return false;
    const EEvent begin = sources ? eSrcReplaceBegin : eDstReplaceBegin;
    const EEvent end = sources ? eSrcReplaceEnd : eDstReplaceEnd;
    ConnectNotify(begin, this, position, oldPoint, FbxConnection::eNone, newPoint);
    oldPoint->ConnectNotify(begin, oldPoint, -1, this, FbxConnection::eNone, newPoint);

    bool replaced = sources ? DisconnectSrc(oldPoint) : DisconnectDst(oldPoint);
    if (replaced) {
        // Looked up after the cut, when the successor has moved into the old position. Replacing B
        // in A, B, C leaves A, C with C as the anchor, and the new point goes in between.
        FbxConnectionPoint* anchor = ConnectionList::Get(List(sources), position).mPoint;
        FbxConnectionPoint* farAnchor = ConnectionList::Get(newPoint->List(!sources), index).mPoint;
        replaced = sources ? UserConnectBefore(newPoint, farAnchor, this, anchor, FbxConnection::eNone)
                           : UserConnectBefore(this, anchor, newPoint, farAnchor, FbxConnection::eNone);
    }
    // Sent whether or not the replacement worked, so that each begin has its end. The clean-up
    // that follows is the one that InternalDisconnect leaves out during a replacement.
    ConnectNotify(end, this, position, oldPoint, FbxConnection::eNone, newPoint);
    oldPoint->ConnectNotify(end, oldPoint, -1, this, FbxConnection::eNone, newPoint);
    ConnectCleanUp(this);
    oldPoint->ConnectCleanUp(oldPoint);
    return replaced;
}

bool FbxConnectionPoint::ReplaceSrcAt(int index, FbxConnectionPoint* source) {
    FbxConnectionPoint* old = mConnections.GetSrc(index);
    return old ? ReplaceInSrc(old, source, -1) : ConnectSrc(source);
}

bool FbxConnectionPoint::ReplaceDstAt(int index, FbxConnectionPoint* destination) {
    FbxConnectionPoint* old = mConnections.GetDst(index);
    return old ? ReplaceInDst(old, destination, -1) : ConnectDst(destination);
}

// The second index is the one the source has afterwards. A sub-list passes the move on to its
// owner, translated into the owner's indexes, so that the owner and all its sub-lists change
// together.
bool FbxConnectionPoint::MoveSrcAt(int from, int to) {
    const int count = mConnections.GetSrcCount();
    if (from < 0 || to < 0 || from >= count || to >= count || from == to) return false;
    if (IsSubConnect() && mOwner) {
        const ConnectionList& owners = mOwner->mConnections;
        return mOwner->MoveSrcAt(owners.FindSrc(mConnections.GetSrc(from)),
                                 owners.FindSrc(mConnections.GetSrc(to)));
    }
    // The callee wants the entry to insert before, counted while the source is still in its old
    // position. Moving 0 to 2 in A, B, C, D means before index 3 and gives B, C, A, D.
    return InternalMoveSrcBefore(from, from < to ? to + 1 : to);
}

bool FbxConnectionPoint::MoveSrcAt(FbxConnectionPoint* source, FbxConnectionPoint* before) {
    return MoveSrcAt(mConnections.FindSrc(source), mConnections.FindSrc(before));
}

// Moves the later source forward first, which pushes the other to b + 1, and then moves that one
// back. Swapping 1 and 3 in A, B, C, D gives A, D, B, C and then A, D, C, B. Equal indexes return
// false.
bool FbxConnectionPoint::SwapSrc(int a, int b) {
    if (b > a) std::swap(a, b);
    if (!MoveSrcAt(a, b)) return false;
    // Neighbours have changed places already.
    return a == b + 1 || MoveSrcAt(b + 1, a);
}

bool FbxConnectionPoint::InternalMoveSrcBefore(int from, int before) {
    const int count = mConnections.GetSrcCount();
    if (before == from || before == from + 1 || from < 0 || from >= count || before < 0 || before > count)
        return false;
    // The twin at the source keeps its old place for this entry. That is good enough, since
    // FindPair takes the place as a starting point and searches from there.
    const EntryList::Entry moved = mConnections.mSrc.At(from);
    // Sub-lists go first: SubIndex compares them with the owner's list, which must still be in the
    // order they mirror.
    for (FbxConnectionPoint* subList : mSubConnects) {
        const int subFrom = subList->mConnections.FindSrc(moved.mPoint);
        if (subFrom >= 0) subList->InternalMoveSrcBefore(subFrom, SubIndex(true, subList, before));
    }
    ConnectNotify(eSrcMoving, this, from, moved.mPoint, moved.mType, nullptr);
    mConnections.mSrc.Remove(from);
    // Taking the entry out has moved everything behind it down by one.
    const int to = before > from ? before - 1 : before;
    mConnections.mSrc.Insert(to, moved);
    ++mChangeCount;
    ConnectNotify(eSrcMoved, this, to, moved.mPoint, moved.mType, nullptr);
    return true;
}

// ---- Filtered lists

int FbxConnectionPoint::Count(bool sources, FbxConnectionPointFilter* filter) {
    const EntryList& all = List(sources);
    if (!filter) return all.GetCount();
    // Filters a long list once and keeps the result, so that a caller who asks for the count and
    // then for each index doesn't filter the whole list each time.
    if (all.GetCount() > kShortList) return SubConnectGetOrCreate(filter)->List(sources).GetCount();
    int count = 0;
    for (int i = 0; i < all.GetCount(); ++i)
        count += filter->IsValidConnection(all.At(i).mPoint, all.At(i).mType);
    return count;
}

FbxConnectionPoint* FbxConnectionPoint::Pick(bool sources, FbxConnectionPointFilter* filter, int index) {
    const EntryList& all = List(sources);
    if (!filter) return ConnectionList::Get(all, index).mPoint;
    if (all.GetCount() > kShortList)
        return ConnectionList::Get(SubConnectGetOrCreate(filter)->List(sources), index).mPoint;
    for (int i = 0; i < all.GetCount() && index >= 0; ++i) {
        // The index goes down for accepted entries only, as the filter is tested first. A negative
        // index skips the loop and yields null.
        if (filter->IsValidConnection(all.At(i).mPoint, all.At(i).mType) && index-- == 0)
            return all.At(i).mPoint;
    }
    return nullptr;
}

int FbxConnectionPoint::GetSrcCount(FbxConnectionPointFilter* filter) {
    return Count(true, filter);
}
int FbxConnectionPoint::GetDstCount(FbxConnectionPointFilter* filter) {
    return Count(false, filter);
}
FbxConnectionPoint* FbxConnectionPoint::GetSrc(FbxConnectionPointFilter* filter, int index) {
    return Pick(true, filter, index);
}
FbxConnectionPoint* FbxConnectionPoint::GetDst(FbxConnectionPointFilter* filter, int index) {
    return Pick(false, filter, index);
}

// Adds to what the vector already holds. It uses a sub-list that exists for the filter, or else
// searches and builds one on the side, which is kept only if few sources matched.
void FbxConnectionPoint::GetSources(FbxConnectionPointFilter* filter,
                                    std::vector<FbxConnectionPoint*>& found) {
    const std::size_t before = found.size();
    const FbxConnectionPoint* known = filter ? SubConnectFind(filter) : this;
    const EntryList& entries = (known ? known : this)->mConnections.mSrc;
    const int count = entries.GetCount();
    if (known) {
        found.reserve(before + std::size_t(count));
        for (int i = 0; i < count; ++i)
            found.push_back(entries.At(i).mPoint);
        return;
    }
    // A few out of a long list are found faster the next time. A sub-list of nearly all would save nothing.
    const int tooMany = count > kShortList ? count / 4 : 0;
    std::unique_ptr<FbxConnectionPoint> subList = tooMany > 0 ? MakeSubConnect(filter) : nullptr;
    SearchSources(*filter, [&](const EntryList::Entry& entry) {
        found.push_back(entry.mPoint);
        if (subList && subList->mConnections.GetSrcCount() < tooMany)
            subList->mConnections.mSrc.Append(entry);
    });
    if (!subList || subList->mConnections.GetSrcCount() == tooMany) return;
    // Sub-lists are shared by questions about sources and destinations, so this one needs its
    // destinations too before others can find it.
    Fill(subList.get(), false);
    SubConnectAdd(subList.get());
    subList.release();
}

template <class Take>
void FbxConnectionPoint::SearchSources(const FbxConnectionPointFilter& filter, Take take) const {
    const EntryList& all = mConnections.mSrc;
    const int count = all.GetCount();
    const bool goesByKind = count > kShortList && filter.GetKind(all.At(0).mPoint);
    if (goesByKind) {
        const auto isValid = [&](const auto& kind) { return filter.IsValid(kind.second); };
        // The same unchanged list was searched last, and one source of each kind in it stands for
        // the rest. If the filter takes none of them there is nothing to find.
        if (gSearched->mPoint == this && gSearched->mChangeCount == mChangeCount &&
            std::none_of(gSearched->mKinds.begin(), gSearched->mKinds.end(), isValid))
            return;
        // Cleared before the record is rebuilt and set again after the loop, so a search that
        // breaks off midway doesn't leave a partial set of kinds that looks complete.
        gSearched->mPoint = nullptr;
        gSearched->mKinds.clear();
    }
    const void* lastKind = nullptr;
    bool isAccepted = false;
    for (int i = 0; i < count; ++i) {
        const EntryList::Entry& entry = all.At(i);
        const void* kind = goesByKind ? filter.GetKind(entry.mPoint) : nullptr;
        if (!kind || kind != lastKind) isAccepted = filter.IsValidConnection(entry.mPoint, entry.mType);
        if (kind != lastKind) {
            lastKind = kind;
            const auto isSame = [kind](const auto& known) { return known.first == kind; };
            if (std::none_of(gSearched->mKinds.begin(), gSearched->mKinds.end(), isSame))
                gSearched->mKinds.emplace_back(kind, entry.mPoint);
        }
        if (isAccepted) take(entry);
    }
    if (!goesByKind) return;
    gSearched->mPoint = this;
    gSearched->mChangeCount = mChangeCount;
}

FbxConnectionPoint* FbxConnectionPoint::SubConnectFind(FbxConnectionPointFilter* filter) const {
    // Starts at the end, where SubConnectGetOrCreate puts the list used last. A different filter
    // object will do if it is equal.
    for (int i = mSubConnects.GetCount() - 1; i >= 0; --i) {
        FbxConnectionPointFilter* known = mSubConnects[i]->mFilter;
        if (known && (known == filter || known->IsEqual(filter))) return mSubConnects[i];
    }
    return nullptr;
}

// The result belongs to this point and can be destroyed when a later filter needs its place, so a
// caller shouldn't hold on to it across such calls.
FbxConnectionPoint* FbxConnectionPoint::SubConnectGetOrCreate(FbxConnectionPointFilter* filter) {
    if (!filter) return this;
    if (FbxConnectionPoint* found = SubConnectFind(filter)) {
        // To where the search begins: whoever walks a list asks for the same one each time.
        if (found != mSubConnects.GetLast())
            std::iter_swap(std::find(mSubConnects.begin(), mSubConnects.end(), found),
                           mSubConnects.end() - 1);
        return found;
    }
    std::unique_ptr<FbxConnectionPoint> subList = MakeSubConnect(filter);
    // First, as a list that memory ran out for would stay half full.
    SearchSources(*filter, [&](const EntryList::Entry& entry) { subList->mConnections.mSrc.Append(entry); });
    Fill(subList.get(), false);
    SubConnectAdd(subList.get());
    return subList.release();
}

// The new list isn't in mSubConnects yet, so it can be dropped without the owner noticing. The
// reference taken on the filter is given back by the destructor.
std::unique_ptr<FbxConnectionPoint> FbxConnectionPoint::MakeSubConnect(FbxConnectionPointFilter* filter) {
    auto subList = std::make_unique<FbxConnectionPoint>();
    subList->mOwner = this;
    subList->mFilter = filter->Ref();
    subList->mFlags |= eSubConnect | eOwnedByOwner;
    return subList;
}

void FbxConnectionPoint::SubConnectAdd(FbxConnectionPoint* point) {
    // Keeps the number within the fixed array in Side. The first one goes: with A, B, C, asking
    // for A swaps it with C, so C is the next to leave.
    if (mSubConnects.GetCount() >= kMaxSubConnects) SubConnectRemove(mSubConnects[0]);
    mSubConnects.Add(point);
}

void FbxConnectionPoint::SubConnectRemove(FbxConnectionPoint* point) {
    // Taken off the list before it is destroyed, so the owner doesn't hold a pointer to a dying
    // point. One with a life of its own is merely detached.
    if (!mSubConnects.RemoveIt(point)) return;
    if (point->mFlags & eOwnedByOwner) {
        point->Destroy();
    } else {
        point->mOwner = nullptr;
    }
}

void FbxConnectionPoint::SubConnectRemoveAll() {
    while (mSubConnects.GetCount() > 0)
        SubConnectRemove(mSubConnects.GetLast());
    mSubConnects.Clear();
    // The address may be used again by a new point with the same change count, which would then
    // pass for the one searched.
    if (gSearched->mPoint == this) gSearched->mPoint = nullptr;
}

void FbxConnectionPoint::SubConnectFill(FbxConnectionPoint* subList) {
    Fill(subList, true);
    Fill(subList, false);
}

// Appends in the owner's order, which SubIndex relies on. It doesn't check for entries already
// there, so the list to fill should be empty.
void FbxConnectionPoint::Fill(FbxConnectionPoint* subList, bool sources) const {
    const EntryList& all = List(sources);
    for (int i = 0; i < all.GetCount(); ++i) {
        if (subList->Accepts(sources, all.At(i).mPoint, all.At(i).mType))
            subList->List(sources).Append(all.At(i));
    }
}

void FbxConnectionPoint::SetFilter(FbxConnectionPointFilter* filter, int type) {
    FbxConnectionPointFilter* old = mFilter;
    // The new filter is referenced before the old one is released, so setting the same filter
    // again can't free it in between.
    mFilter = filter ? filter->Ref() : nullptr;
    if (old) old->Unref();
    const bool wasSubConnect = IsSubConnect();
    SetFlag(eSubConnect, (type & eSubConnect) != 0);
    if (!mOwner || IsSubConnect() == wasSubConnect) return;
    // The second case takes the point off the list directly, because SubConnectRemove would also
    // clear its owner or destroy it.
    if (IsSubConnect())
        mOwner->SubConnectAdd(this);
    else
        mOwner->mSubConnects.RemoveIt(this);
}

bool FbxConnectionPoint::SetOwnerConnect(FbxConnectionPoint* owner) {
    if (owner == mOwner) return false;
    if (mOwner && IsSubConnect()) {
        mOwner->SubConnectRemove(this);
        // These entries mirrored the former owner. They must go before the new owner appends its
        // own.
        mConnections.Clear();
    }
    mOwner = owner;
    if (owner && IsSubConnect()) {
        owner->SubConnectAdd(this);
        owner->SubConnectFill(this);
    }
    return true;
}

bool FbxConnectionPoint::ConnectOwnedConnect(FbxConnectionPoint* point) {
    return point && point->SetOwnerConnect(this);
}

bool FbxConnectionPoint::DisconnectOwnedConnect(FbxConnectionPoint* point) {
    return point && point->mOwner == this && point->SetOwnerConnect(nullptr);
}

// A sub-list keeps the order of its owner: the position is that of its first entry that the owner has at the
// index or later.
int FbxConnectionPoint::SubIndex(bool sources, const FbxConnectionPoint* subList, int ownerIndex) const {
    // Walks both lists together, which works as they have the same order, repeated points
    // included. For an owner with A, B, C, D and a sub-list with B, D, index 2 gives 1: B lies
    // before it, D is the first at or after it. An index at or past the owner's end gives the end
    // of the sub-list.
    const EntryList& all = List(sources);
    const EntryList& accepted = subList->List(sources);
    if (ownerIndex < 0) return -1;
    if (ownerIndex >= all.GetCount()) return accepted.GetCount();
    int position = 0;
    for (int i = 0; i < accepted.GetCount(); ++i, ++position) {
        while (position < ownerIndex && all.At(position).mPoint != accepted.At(i).mPoint)
            ++position;
        if (position >= ownerIndex) return i;
    }
    return accepted.GetCount();
}

int FbxConnectionPoint::FindSrcIndexFromOwnerConnectIndex(const FbxConnectionPoint* subList,
                                                          int ownerIndex) const {
    return SubIndex(true, subList, ownerIndex);
}

int FbxConnectionPoint::FindDstIndexFromOwnerConnectIndex(const FbxConnectionPoint* subList,
                                                          int ownerIndex) const {
    return SubIndex(false, subList, ownerIndex);
}

}  // namespace fbxsdk
