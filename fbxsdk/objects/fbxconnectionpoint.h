// One end of the library's connections: a point with an ordered list of sources and one of destinations.
// Every connected property has one, and the lists of a scene's root can hold 10^5 objects and more.
//
// The order in which sources were connected is the order in which they are listed, counted, written and read
// back. Questions for the points that a filter accepts are answered from filtered sub-lists, which a point
// makes when its lists are long and keeps in the same relative order. A point belongs to the property layer;
// its end takes it out of all lists at the other ends. One thread at a time.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxconnection.h"

namespace fbxsdk {

// Decides which points a filtered sub-list holds.
class FbxConnectionPointFilter {
public:
    virtual ~FbxConnectionPointFilter() = default;
    // Who keeps a filter keeps what Ref returns, and calls Unref in the end.
    virtual FbxConnectionPointFilter* Ref() { return this; }
    virtual void Unref() {}
    virtual int GetUniqueId() const { return 0; }
    virtual bool IsValid(FbxConnectionPoint*) const { return false; }
    virtual bool IsValidConnection(FbxConnectionPoint* point, FbxConnection::EType) const {
        return IsValid(point);
    }
    virtual bool IsEqual(FbxConnectionPointFilter*) const { return false; }
    // Filters that go by one thing alone tell what it is for the point: those of one kind pass together. Null
    // for other filters.
    virtual const void* GetKind(const FbxConnectionPoint*) const { return nullptr; }
};

class FbxConnectionPoint : public FbxHeapObject {
public:
    enum EFlags : int {
        eSrcAccepted = 0x1,
        eDstAccepted = 0x2,
        eOneWayDst = 0x4,      // connections to this point as destination become one-way
        eSubConnect = 0x8,     // registered as a sub-list of its owner
        eOwnedByOwner = 0x10,  // made by its owner for a filter, and destroyed by it
        eHasOneWay = 0x100,    // some source doesn't list this point
        eLeavesHoles = 0x200   // nobody hears of its positions, so that long lists may close up later
    };

    // Sent to the points concerned. Even ones go to the destination, odd ones to the source, up to 9.
    enum EEvent : int {
        eSrcConnectRequest = 0,  // a false answer refuses it
        eDstConnectRequest = 1,
        eSrcConnecting = 2,
        eDstConnecting = 3,
        eSrcConnected = 4,
        eDstConnected = 5,
        eSrcDisconnecting = 6,
        eDstDisconnecting = 7,
        eSrcDisconnected = 8,
        eDstDisconnected = 9,
        eSrcReplaceBegin = 10,
        eSrcReplaceEnd = 11,
        eDstReplaceBegin = 12,
        eDstReplaceEnd = 13,
        eSrcMoving = 14,
        eSrcMoved = 15
    };

    // Points with connection types, in order; removing at either end costs no more than the shorter way. Many
    // that leave a long list one by one, in any order, can leave holes, which close when somebody next asks
    // for a position behind them, and no further than up to there. A slot is a position that counts them.
    class EntryList {
    public:
        struct Entry {
            FbxConnectionPoint* mPoint;
            FbxConnection::EType mType;
            int mPartner;  // the place of the same connection in the other end's list when it was made
        };

        EntryList() = default;
        ~EntryList() { Clear(); }
        EntryList(const EntryList&) = delete;
        EntryList& operator=(const EntryList&) = delete;

        int GetCount() const { return HasHoles() ? GetSlotCount() - Long().mHoleCount : GetSlotCount(); }
        Entry& At(int index) {
            CloseHoles(index);
            return First()[index];
        }
        const Entry& At(int index) const {
            CloseHoles(index);
            return First()[index];
        }
        // The first position of the point, or -1.
        int Find(const FbxConnectionPoint* point) const {
            CloseHoles();
            return FindSlot(point);
        }

        int GetSlotCount() const { return mBlock ? mBlock->mCount : 0; }
        const Entry& AtSlot(int slot) const { return First()[slot]; }
        int FindSlot(const FbxConnectionPoint* point, int from = 0) const;
        // The first slot of the point, which has as many as `times`, or -1. A long list learns from each
        // search how far the guesses are off: whoever walks it asks for neighbours.
        int FindSlotNear(const FbxConnectionPoint* point, int guess, int times = 1) const;
        // A place is a slot that stays the same while entries come and go at the ends.
        int PlaceOf(int slot) const { return mBlock->mOrigin + slot; }
        int SlotOfPlace(int place) const { return mBlock ? place - mBlock->mOrigin : 0; }
        // After MakeRoomAtEnd this needs no memory.
        void Insert(int index, const Entry& entry);
        void Append(const Entry& entry) { Insert(GetCount(), entry); }
        void MakeRoomAtEnd();
        void RemoveSlot(int slot, bool mayLeaveHole = false);
        void Remove(int index) {
            CloseHoles();
            RemoveSlot(index);
        }
        void Clear() { FreeBlock(); }

    private:
        struct Block {
            int mStart;
            int mCount;
            int mCapacity : 31;
            unsigned mHasHoles : 1;
            int mOrigin;  // the place of the first slot
        };
        // What long lists have behind their last slot.
        struct LongPart {
            int mHoleCount;
            // The gap: all slots from the first hole to its end are holes. More may follow behind it.
            int mFirstHole;
            int mGapEnd;
            int mGuessError;  // how far behind the guess the last search has found its point
        };
        // As many as this on either side of an entry are moved as quickly as a hole is made.
        static constexpr int kWorthAHole = 256;

        bool HasHoles() const { return mBlock && mBlock->mHasHoles; }
        // All of them, or those up to an index.
        void CloseHoles() const {
            if (HasHoles()) MoveTogether(mBlock->mCount);
        }
        void CloseHoles(int index) const {
            if (HasHoles() && index >= Long().mFirstHole) MoveTogether(index + 1);
        }
        // Until there is no hole in so many slots.
        void MoveTogether(int count) const;
        void LeaveHole(int slot);
        int SearchOutward(const FbxConnectionPoint* point, int slot, int times) const;
        static bool IsLong(int capacity) { return capacity > 2 * kWorthAHole; }
        static std::size_t SizeFor(int capacity) {
            return sizeof(Block) + sizeof(Entry) * std::size_t(capacity) +
                   (IsLong(capacity) ? sizeof(LongPart) : 0);
        }
        LongPart& Long() const { return *reinterpret_cast<LongPart*>(Slots() + mBlock->mCapacity); }
        void FreeBlock();
        Entry* Slots() const { return reinterpret_cast<Entry*>(mBlock + 1); }
        Entry* First() const { return Slots() + mBlock->mStart; }

        Block* mBlock = nullptr;
    };

    class ConnectionList {
    public:
        int GetSrcCount() const { return mSrc.GetCount(); }
        int GetDstCount() const { return mDst.GetCount(); }
        // Null and type 0 for an index out of range.
        FbxConnectionPoint* GetSrc(int index) const { return Get(mSrc, index).mPoint; }
        FbxConnectionPoint* GetDst(int index) const { return Get(mDst, index).mPoint; }
        FbxConnection::EType GetSrcType(int index) const { return Get(mSrc, index).mType; }
        int FindSrc(const FbxConnectionPoint* point) const { return mSrc.Find(point); }
        int FindDst(const FbxConnectionPoint* point) const { return mDst.Find(point); }

        void AddSrc(FbxConnectionPoint* point, FbxConnection::EType type) {
            InsertSrcAt(GetSrcCount(), point, type);
        }
        void AddDst(FbxConnectionPoint* point, FbxConnection::EType type) {
            InsertDstAt(GetDstCount(), point, type);
        }
        // Past the end: appends; a negative index is refused.
        bool InsertSrcAt(int index, FbxConnectionPoint* point, FbxConnection::EType type) {
            return InsertAt(mSrc, index, point, type);
        }
        bool InsertDstAt(int index, FbxConnectionPoint* point, FbxConnection::EType type) {
            return InsertAt(mDst, index, point, type);
        }
        void RemoveSrcAt(int index) { mSrc.Remove(index); }
        void RemoveDstAt(int index) { mDst.Remove(index); }
        void Clear() {
            mSrc.Clear();
            mDst.Clear();
        }

    private:
        friend class FbxConnectionPoint;
        static EntryList::Entry Get(const EntryList& list, int index) {
            return index >= 0 && index < list.GetCount() ? list.At(index) : EntryList::Entry{};
        }
        static bool InsertAt(EntryList& list, int index, FbxConnectionPoint* point,
                             FbxConnection::EType type);

        EntryList mSrc;
        EntryList mDst;
    };

    // More filtered sub-lists than this a point doesn't keep: the oldest one is made again when it is needed.
    static constexpr int kMaxSubConnects = 256;

    explicit FbxConnectionPoint(void* userData = nullptr) : mUserData(userData) {}
    virtual ~FbxConnectionPoint();
    FbxConnectionPoint(const FbxConnectionPoint&) = delete;
    FbxConnectionPoint& operator=(const FbxConnectionPoint&) = delete;

    // ---- For points that take part in their own connections. They forward to the owner, if any.
    virtual bool IsInReplace(FbxConnectionPoint* p1, FbxConnectionPoint* p2);
    virtual bool ConnectNotify(EEvent event, FbxConnectionPoint* thisPoint, int index,
                               FbxConnectionPoint* other, FbxConnection::EType type,
                               FbxConnectionPoint* third);
    virtual void ConnectCleanUp(FbxConnectionPoint* thisPoint);
    // Makes this point a sub-list or a follower of the owner; null detaches it.
    virtual bool SetOwnerConnect(FbxConnectionPoint* owner);

    // Disconnects everything, then destroys the point.
    void Destroy() { delete this; }
    // Drops all connections and sub-lists without telling anybody.
    void WipeConnectionList();

    void* GetUserData() const { return mUserData; }
    FbxConnectionPointFilter* GetFilter() const { return mFilter; }
    int GetFlags() const { return mFlags; }
    void SetFlag(EFlags flag, bool on) { mFlags = on ? mFlags | flag : mFlags & ~flag; }
    const ConnectionList& GetConnections() const { return mConnections; }
    // Grows with every connection that comes, goes or moves here.
    std::uint32_t GetChangeCount() const { return mChangeCount; }

    // ---- Connecting. All of these answer false, and change nothing, when a check fails.
    bool ConnectSrc(FbxConnectionPoint* source, FbxConnection::EType type = FbxConnection::eNone);
    bool ConnectDst(FbxConnectionPoint* destination, FbxConnection::EType type = FbxConnection::eNone);
    static bool ConnectConnect(FbxConnectionPoint* source, FbxConnectionPoint* destination,
                               FbxConnection::EType type = FbxConnection::eNone);
    // Before the entry that is now at the index; at the end for an index out of range.
    bool ConnectSrcAt(int index, FbxConnectionPoint* source,
                      FbxConnection::EType type = FbxConnection::eNone);
    bool ConnectDstAt(int index, FbxConnectionPoint* destination,
                      FbxConnection::EType type = FbxConnection::eNone);
    // This point as source: its place in the destination's list and the destination's in its own.
    bool ConnectAt(int destinationIndex, FbxConnectionPoint* destination, int sourceIndex,
                   FbxConnection::EType type = FbxConnection::eNone);
    // The anchors are the entries before which the new ones go; null appends.
    static bool UserConnectBefore(FbxConnectionPoint* source, FbxConnectionPoint* destinationAnchor,
                                  FbxConnectionPoint* destination, FbxConnectionPoint* sourceAnchor,
                                  FbxConnection::EType type);

    bool DisconnectSrc(FbxConnectionPoint* source) { return DisconnectConnect(source, this); }
    bool DisconnectDst(FbxConnectionPoint* destination) { return DisconnectConnect(this, destination); }
    bool DisconnectSrcAt(int index) { return DisconnectSrc(mConnections.GetSrc(index)); }
    bool DisconnectDstAt(int index) { return DisconnectDst(mConnections.GetDst(index)); }
    static bool DisconnectConnect(FbxConnectionPoint* source, FbxConnectionPoint* destination);
    // From the last to the first.
    void DisconnectAllSrc();
    void DisconnectAllDst();

    // The new point takes the old one's position; `index` is this point's position in the new one's list. The
    // new connection has type 0.
    bool ReplaceInSrc(FbxConnectionPoint* oldSource, FbxConnectionPoint* newSource, int index);
    bool ReplaceInDst(FbxConnectionPoint* oldDestination, FbxConnectionPoint* newDestination, int index);
    // Out of range: appends.
    bool ReplaceSrcAt(int index, FbxConnectionPoint* source);
    bool ReplaceDstAt(int index, FbxConnectionPoint* destination);

    // The source at `from` ends up at `to`.
    bool MoveSrcAt(int from, int to);
    bool MoveSrcAt(FbxConnectionPoint* source, FbxConnectionPoint* before);
    bool SwapSrc(int a, int b);

    bool IsConnectedSrc(FbxConnectionPoint* source) const;
    bool IsConnectedDst(FbxConnectionPoint* destination) const;

    // ---- Whether this point accepts the other one by its flags and its filter
    bool IsValidSrc(FbxConnectionPoint* source) const;
    bool IsValidDst(FbxConnectionPoint* destination) const;
    bool IsValidSrcConnection(FbxConnectionPoint* source, FbxConnection::EType type) const;
    bool IsValidDstConnection(FbxConnectionPoint* destination, FbxConnection::EType type) const;
    // These ask the point itself as well.
    bool RequestValidSrcConnection(FbxConnectionPoint* source, FbxConnection::EType type);
    bool RequestValidDstConnection(FbxConnectionPoint* destination, FbxConnection::EType type);

    // ---- The points that a filter accepts (null: all), in order
    int GetSrcCount(FbxConnectionPointFilter* filter);
    int GetDstCount(FbxConnectionPointFilter* filter);
    FbxConnectionPoint* GetSrc(FbxConnectionPointFilter* filter, int index);
    FbxConnectionPoint* GetDst(FbxConnectionPointFilter* filter, int index);
    // Appends all of them.
    void GetSources(FbxConnectionPointFilter* filter, std::vector<FbxConnectionPoint*>& found);

    // Whether any destination passes the test. Unlike questions for positions, this leaves holes in the list.
    template <class Test>
    bool HasDst(Test test) const {
        const EntryList& all = mConnections.mDst;
        for (int slot = 0, count = all.GetSlotCount(); slot < count; ++slot) {
            const FbxConnectionPoint* point = all.AtSlot(slot).mPoint;
            if (point && test(*point)) return true;
        }
        return false;
    }

    // ---- Sub-lists
    // This point itself for a null filter.
    FbxConnectionPoint* SubConnectGetOrCreate(FbxConnectionPointFilter* filter);
    FbxConnectionPoint* SubConnectFind(FbxConnectionPointFilter* filter) const;
    void SubConnectAdd(FbxConnectionPoint* point);
    void SubConnectRemove(FbxConnectionPoint* point);
    void SubConnectRemoveAll();
    // Appends the connections of this point that the sub-list accepts.
    void SubConnectFill(FbxConnectionPoint* subList);
    int GetSubConnectCount() const { return mSubConnects.GetCount(); }
    // `type`: eSubConnect registers this point as a sub-list of its owner.
    void SetFilter(FbxConnectionPointFilter* filter, int type = 0);
    bool ConnectOwnedConnect(FbxConnectionPoint* point);
    bool DisconnectOwnedConnect(FbxConnectionPoint* point);
    // The position in a sub-list that stands for a position in this point's list.
    int FindSrcIndexFromOwnerConnectIndex(const FbxConnectionPoint* subList, int ownerIndex) const;
    int FindDstIndexFromOwnerConnectIndex(const FbxConnectionPoint* subList, int ownerIndex) const;

private:
    struct Side;
    struct Pair;

    bool IsSubConnect() const { return (mFlags & eSubConnect) != 0; }
    // Nobody hears of its connections, and no sub-list has to follow them.
    bool IsPlain() const {
        return (mFlags & eLeavesHoles) && !mOwner && !mFilter && mSubConnects.GetCount() == 0;
    }
    static void Append(FbxConnectionPoint* source, FbxConnectionPoint* destination,
                       FbxConnection::EType type);
    EntryList& List(bool sources) { return sources ? mConnections.mSrc : mConnections.mDst; }
    const EntryList& List(bool sources) const { return sources ? mConnections.mSrc : mConnections.mDst; }
    bool Accepts(bool sources, FbxConnectionPoint* other) const;
    bool Accepts(bool sources, FbxConnectionPoint* other, FbxConnection::EType type) const;
    bool Request(bool sources, FbxConnectionPoint* other, FbxConnection::EType type);
    int Count(bool sources, FbxConnectionPointFilter* filter);
    FbxConnectionPoint* Pick(bool sources, FbxConnectionPointFilter* filter, int index);
    int SubIndex(bool sources, const FbxConnectionPoint* subList, int ownerIndex) const;
    // An empty sub-list that isn't among those of this point yet.
    std::unique_ptr<FbxConnectionPoint> MakeSubConnect(FbxConnectionPointFilter* filter);
    void Fill(FbxConnectionPoint* subList, bool sources) const;
    // Calls `take` with the entry of each source that the filter accepts.
    template <class Take>
    void SearchSources(const FbxConnectionPointFilter& filter, Take take) const;
    static Pair FindPair(FbxConnectionPoint* source, FbxConnectionPoint* destination);
    static void InternalConnectBefore(FbxConnectionPoint* source, FbxConnectionPoint* destinationAnchor,
                                      FbxConnectionPoint* destination, FbxConnectionPoint* sourceAnchor,
                                      FbxConnection::EType type);
    static void InternalDisconnect(FbxConnectionPoint* source, FbxConnectionPoint* destination,
                                   const Pair& pair, bool notify);
    bool InternalMoveSrcBefore(int from, int before);
    bool Replace(bool sources, FbxConnectionPoint* oldPoint, FbxConnectionPoint* newPoint, int index);
    void LeaveOtherEnds();

    void* mUserData;
    FbxConnectionPoint* mOwner = nullptr;
    FbxConnectionPointFilter* mFilter = nullptr;
    ConnectionList mConnections;
    FbxArray<FbxConnectionPoint*> mSubConnects;
    // The destinations of one-way connections, which have to be left as well when this point ends.
    FbxArray<FbxConnectionPoint*> mOneWayDst;
    int mFlags = eSrcAccepted | eDstAccepted;
    std::uint32_t mChangeCount = 0;
};

}  // namespace fbxsdk
