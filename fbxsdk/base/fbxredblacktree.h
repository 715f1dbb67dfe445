// The balanced search tree behind FbxMap and FbxSet. A record stays at its address from its insertion to its
// removal, so a record pointer serves as the iterator. One thread at a time.
#pragma once

#include <cstddef>
#include <cstdint>
#include <new>
#include <type_traits>
#include <utility>

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {

// Comparison by "<": below 0, 0 or above 0.
template <typename T>
struct FbxLessCompare {
    // Needs no operator but "<". Keys of which neither is less count as equal, and the tree holds
    // just one of them.
    int operator()(const T& a, const T& b) const { return a < b ? -1 : (b < a ? 1 : 0); }
};

// Allocates the records of a tree one at a time.
class FbxBaseAllocator {
public:
    explicit FbxBaseAllocator(std::size_t recordSize) : mRecordSize(recordSize) {}
    // Does nothing, as memory is taken record by record.
    void Reserve(std::size_t) {}
    void* AllocateRecords(std::size_t count = 1) { return FbxMalloc(FbxAllocSize(count, mRecordSize)); }
    void FreeMemory(void* record) { FbxFree(record); }

private:
    std::size_t mRecordSize;
};

// Data offers KeyType, GetKey() and ValueType, GetValue(). Keys are unique.
template <typename Data, typename Compare, typename Allocator = FbxBaseAllocator>
class FbxRedBlackTree {
public:
    using DataType = Data;
    using KeyType = typename Data::KeyType;
    using ValueType = typename Data::ValueType;

    class RecordType {
    public:
        // Read-only, unlike the value: a changed key would no longer fit the place of its record,
        // and searches would miss it.
        const KeyType& GetKey() const { return mData.GetKey(); }
        auto& GetValue() { return mData.GetValue(); }
        const ValueType& GetValue() const { return mData.GetValue(); }

        // The neighbours in key order, null at the ends.
        RecordType* Successor() { return Neighbour<&RecordType::mRight, &RecordType::mLeft>(this); }
        const RecordType* Successor() const {
            return Neighbour<&RecordType::mRight, &RecordType::mLeft>(const_cast<RecordType*>(this));
        }
        RecordType* Predecessor() { return Neighbour<&RecordType::mLeft, &RecordType::mRight>(this); }
        const RecordType* Predecessor() const {
            return Neighbour<&RecordType::mLeft, &RecordType::mRight>(const_cast<RecordType*>(this));
        }

    private:
        friend FbxRedBlackTree;
        static constexpr unsigned int kRed = 0;
        static constexpr unsigned int kBlack = 1;

        explicit RecordType(const Data& data) : mData(data) {}

        // With a child on the Forward side the neighbour is the last record on the Back side of
        // that subtree. Without one it is the first ancestor reached from its Back side. With 2
        // above 1 and 3, the successor of 1 is its parent 2, and from 3 the climb passes 2 and
        // ends at null.
        template <auto Forward, auto Back>
        static RecordType* Neighbour(RecordType* record) {
            if (RecordType* next = record->*Forward) {
                while (next->*Back)
                    next = next->*Back;
                return next;
            }
            RecordType* parent = record->mParent;
            while (parent && record == parent->*Forward) {
                record = parent;
                parent = parent->mParent;
            }
            return parent;
        }

        Data mData;
        // Null for the root alone. Neighbour climbs by it, so each change of a child link has to
        // set it too.
        RecordType* mParent = nullptr;
        RecordType* mLeft = nullptr;
        RecordType* mRight = nullptr;
        // A new record is red because a black one would lengthen the count of black records on its
        // own path only. What red can break, a red parent with a red child, is mended by
        // BalanceAfterInsert.
        unsigned int mColor = kRed;
    };

    FbxRedBlackTree() : mAllocator(sizeof(RecordType)) {}
    FbxRedBlackTree(const FbxRedBlackTree& other) : mAllocator(sizeof(RecordType)) { *this = other; }
    FbxRedBlackTree(FbxRedBlackTree&& other) noexcept : mAllocator(sizeof(RecordType)) { Swap(other); }
    ~FbxRedBlackTree() { Clear(); }

    FbxRedBlackTree& operator=(const FbxRedBlackTree& other) {
        // Clear would otherwise free the very records to be copied.
        if (this == &other) return *this;
        Clear();
        // Linked at once, so that a failed copy is still released.
        CopySubTree(other.mRoot, nullptr, mRoot);
        mSize = other.mSize;
        return *this;
    }
    // The old records of this tree pass to the other one and live until that is cleared, assigned
    // to or destroyed.
    FbxRedBlackTree& operator=(FbxRedBlackTree&& other) noexcept {
        Swap(other);
        return *this;
    }
    // Records change trees without moving, so pointers to them stay valid. The allocators and
    // comparators are not exchanged.
    void Swap(FbxRedBlackTree& other) noexcept {
        std::swap(mRoot, other.mRoot);
        std::swap(mSize, other.mSize);
    }

    int GetSize() const { return mSize; }
    bool Empty() const { return !mRoot; }

    // The record of the data's key: a new one, or the one already present, unchanged.
    RecordType* Insert(const Data& data) {
        RecordType* parent = nullptr;
        int order = 0;
        // parent and order outlive the loop and name the free link for the new record: 5 under a
        // lone 8 ends with parent 8 and order below 0, so it goes to the left.
        for (RecordType* record = mRoot; record; record = order < 0 ? record->mLeft : record->mRight) {
            order = mCompare(data.GetKey(), record->GetKey());
            if (order == 0) return record;
            parent = record;
        }
        // Made before any link changes, so an exception from here leaves the tree as it was.
        RecordType* added = NewRecord(data);
        added->mParent = parent;
        (parent ? (order < 0 ? parent->mLeft : parent->mRight) : mRoot) = added;
        ++mSize;
        BalanceAfterInsert(added);
        return added;
    }

    // Null when the key is absent.
    RecordType* Find(const KeyType& key) {
        RecordType* record = mRoot;
        while (record) {
            const int order = mCompare(key, record->GetKey());
            if (order == 0) break;
            record = order < 0 ? record->mLeft : record->mRight;
        }
        return record;
    }
    const RecordType* Find(const KeyType& key) const { return const_cast<FbxRedBlackTree*>(this)->Find(key); }

    // The record with the smallest key above the given one, or null.
    RecordType* UpperBound(const KeyType& key) {
        // Holds the last record at which the search went left, the smallest one above the key so
        // far. An equal key goes right, so with 3 above 1 and 5, the bound of 3 is 5 and that of 5
        // is null.
        RecordType* bound = nullptr;
        for (RecordType* record = mRoot; record;) {
            if (mCompare(key, record->GetKey()) < 0) {
                bound = record;
                record = record->mLeft;
            } else {
                record = record->mRight;
            }
        }
        return bound;
    }
    const RecordType* UpperBound(const KeyType& key) const {
        return const_cast<FbxRedBlackTree*>(this)->UpperBound(key);
    }

    RecordType* Minimum() {
        RecordType* record = mRoot;
        while (record && record->mLeft)
            record = record->mLeft;
        return record;
    }
    const RecordType* Minimum() const { return const_cast<FbxRedBlackTree*>(this)->Minimum(); }
    RecordType* Maximum() {
        RecordType* record = mRoot;
        while (record && record->mRight)
            record = record->mRight;
        return record;
    }
    const RecordType* Maximum() const { return const_cast<FbxRedBlackTree*>(this)->Maximum(); }

    // False when the key is absent. Every other record stays where it is.
    bool Remove(const KeyType& key) {
        // The key is not read after this search, so it may be a reference to the key inside the
        // record being removed.
        RecordType* record = Find(key);
        if (!record) return false;
        Unlink(record);
        --mSize;
        FreeRecord(record);
        return true;
    }

    void Clear() {
        FreeSubTree(mRoot);
        mRoot = nullptr;
        mSize = 0;
    }

private:
    using Link = RecordType* RecordType::*;
    static constexpr unsigned int kRed = RecordType::kRed;
    static constexpr unsigned int kBlack = RecordType::kBlack;

    // A missing child counts as black.
    static bool IsRed(const RecordType* record) { return record && record->mColor == kRed; }

    RecordType* NewRecord(const Data& data) {
        void* memory = mAllocator.AllocateRecords(1);
        try {
            return ::new (memory) RecordType(data);
        } catch (...) {
            // The record never came to be, so only its memory is given back and no destructor
            // runs.
            mAllocator.FreeMemory(memory);
            throw;
        }
    }
    void FreeRecord(RecordType* record) {
        record->~RecordType();
        mAllocator.FreeMemory(record);
    }
    // The children go first, because the links to them lie in the record. Nothing is balanced on
    // the way, so the tree is unusable until Clear resets mRoot.
    void FreeSubTree(RecordType* record) {
        if (!record) return;
        FreeSubTree(record->mLeft);
        FreeSubTree(record->mRight);
        FreeRecord(record);
    }
    // link is the field that will hold the copy, mRoot or a child link of the parent. Shape and
    // colours are taken over as they are, so no key is compared and no balancing is needed.
    void CopySubTree(const RecordType* from, RecordType* parent, RecordType*& link) {
        if (!from) return;
        link = NewRecord(from->mData);
        link->mParent = parent;
        link->mColor = from->mColor;
        CopySubTree(from->mLeft, link, link->mLeft);
        CopySubTree(from->mRight, link, link->mRight);
    }

    // Puts replacement (perhaps null) where record hangs in its parent.
    void Replace(RecordType* record, RecordType* replacement) {
        // The record keeps its own links; Rotate and Unlink still read or rewrite them afterwards.
        RecordType* parent = record->mParent;
        if (!parent) {
            mRoot = replacement;
        } else if (parent->mLeft == record) {
            parent->mLeft = replacement;
        } else {
            parent->mRight = replacement;
        }
        if (replacement) replacement->mParent = parent;
    }

    // Moves record down on the side of down; its child on the other side takes its place.
    void Rotate(RecordType* record, Link down, Link up) {
        // This child must exist. With down left and 2 having the right child 4, whose left child
        // is 3, 4 takes the place of 2, 3 becomes the right child of 2, and 2 the left child of 4.
        // The key order 2, 3, 4 is kept.
        RecordType* child = record->*up;
        Replace(record, child);
        record->*up = child->*down;
        if (record->*up) (record->*up)->mParent = record;
        child->*down = record;
        record->mParent = child;
    }

    void BalanceAfterInsert(RecordType* record) {
        while (IsRed(record->mParent)) {
            RecordType* parent = record->mParent;
            // Not null: the parent is red and the root is black, so the parent is not the root.
            RecordType* grandParent = parent->mParent;
            const bool left = parent == grandParent->mLeft;
            // near is the side of the parent and far the opposite one, so one piece of code serves
            // both mirror images.
            const Link near = left ? &RecordType::mLeft : &RecordType::mRight;
            const Link far = left ? &RecordType::mRight : &RecordType::mLeft;
            RecordType* uncle = grandParent->*far;
            if (IsRed(uncle)) {
                // Swapping the colours keeps the black count of each path and moves the possible
                // clash two levels up.
                parent->mColor = uncle->mColor = kBlack;
                grandParent->mColor = kRed;
                record = grandParent;
                continue;
            }
            // An inner grandchild is first turned to the outside, as the rotation below would only
            // carry it over to the other side.
            if (record == parent->*far) {
                Rotate(parent, near, far);
                parent = record;
            }
            // Inserting 1, 2, 3 comes here with 3 and 2 red under the black 1: 2 turns black and
            // rises to the root, with 1 and 3 red below it.
            parent->mColor = kBlack;
            grandParent->mColor = kRed;
            Rotate(grandParent, far, near);
            break;
        }
        // The first record, or a grandparent recoloured above, can leave the root red. Blackening
        // it adds one to all paths alike.
        mRoot->mColor = kBlack;
    }

    void Unlink(RecordType* record) {
        // A record with two children is replaced by its successor, which is unlinked in its stead.
        RecordType* unlinked = record->mLeft && record->mRight ? record->Successor() : record;
        // There is one child at most, since a successor taken from the right subtree has no left
        // child.
        RecordType* child = unlinked->mLeft ? unlinked->mLeft : unlinked->mRight;
        RecordType* parent = unlinked->mParent;
        // Kept from before the relinking: the black count suffers at the place that is vacated,
        // and the successor takes on another colour below.
        const unsigned int color = unlinked->mColor;
        Replace(unlinked, child);
        if (unlinked != record) {
            // The successor itself moves, not its data, so that pointers to it stay valid. The
            // links of record are read only after the first Replace, which has changed mRight if
            // the successor was its direct child.
            Replace(record, unlinked);
            unlinked->mColor = record->mColor;
            unlinked->mLeft = record->mLeft;
            unlinked->mRight = record->mRight;
            if (unlinked->mLeft) unlinked->mLeft->mParent = unlinked;
            if (unlinked->mRight) unlinked->mRight->mParent = unlinked;
            // The successor was the direct child of record, so the gap now lies under the
            // successor itself.
            if (parent == record) parent = unlinked;
        }
        if (color == kBlack) BalanceAfterRemove(child, parent);
    }

    // record, perhaps null, hangs under parent and lacks one black record on its way down.
    void BalanceAfterRemove(RecordType* record, RecordType* parent) {
        // A red record ends the loop, since blackening it below makes up for the missing one. At
        // the root all paths are equally short and nothing is missing.
        while (parent && !IsRed(record)) {
            const bool left = record == parent->mLeft;
            const Link near = left ? &RecordType::mLeft : &RecordType::mRight;
            const Link far = left ? &RecordType::mRight : &RecordType::mLeft;
            // Not null: the other side has at least one more black record than this one.
            RecordType* sibling = parent->*far;
            // Turns a red sibling into the grandparent, so that the new sibling is black and the
            // cases below apply.
            if (IsRed(sibling)) {
                sibling->mColor = kBlack;
                parent->mColor = kRed;
                Rotate(parent, near, far);
                sibling = parent->*far;
            }
            if (!IsRed(sibling->*near) && !IsRed(sibling->*far)) {
                // Takes a black record from the sibling's side too, so both sides agree and the
                // lack passes to the parent.
                sibling->mColor = kRed;
                record = parent;
                parent = record->mParent;
                continue;
            }
            if (!IsRed(sibling->*far)) {
                (sibling->*near)->mColor = kBlack;
                sibling->mColor = kRed;
                Rotate(sibling, far, near);
                sibling = parent->*far;
            }
            // The parent comes down black on the short side and fills the gap. The sibling takes
            // its place and colour, and its red far child turns black to replace it on the other
            // side.
            sibling->mColor = parent->mColor;
            parent->mColor = kBlack;
            (sibling->*far)->mColor = kBlack;
            Rotate(parent, near, far);
            record = mRoot;
            break;
        }
        if (record) record->mColor = kBlack;
    }

    RecordType* mRoot = nullptr;
    Allocator mAllocator;
    int mSize = 0;
    [[no_unique_address]] Compare mCompare;
};

}  // namespace fbxsdk
