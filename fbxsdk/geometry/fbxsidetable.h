// Finds the first polygon side that joins two control points, among millions. The table holds the sides'
// numbers alone; whoever asks says which points a side joins. Sides that are asked for one after the other
// mostly lie near each other in memory. Nothing is removed.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "fbxsdk/base/fbxheapcontainers.h"

namespace fbxsdk {

// The control points that a side joins, whatever its direction.
struct FbxPointPair {
    constexpr FbxPointPair(int a, int b) : mLow(std::min(a, b)), mHigh(std::max(a, b)) {}
    constexpr bool operator==(const FbxPointPair&) const = default;

    int mLow;
    int mHigh;
};

class FbxSideTable {
public:
    // Empties the table and makes room for the sides of an ordinary mesh, where two polygons share most of
    // them.
    void Init(int sides, int points) {
        mCount = 0;
        mPoints = std::max(points, 1);
        Allocate(static_cast<std::size_t>(sides) / 4 * 3 + 16);
    }
    void Clear() { *this = FbxSideTable(); }

    // The first side of that pair; -1 without one. `pairOf(side)` answers the pair of a side in the table.
    template <class PairOf>
    int Find(const FbxPointPair& pair, const PairOf& pairOf) const {
        return mSlots.empty() ? -1 : mSlots[PlaceOf(pair, pairOf)];
    }
    // The first side of that pair: the given one, which is added, when there was none.
    template <class PairOf>
    int FindOrAdd(const FbxPointPair& pair, int side, const PairOf& pairOf) {
        if (mCount >= mSlots.size() / 5 * 4) Grow(pairOf);
        int& slot = mSlots[PlaceOf(pair, pairOf)];
        if (slot < 0) {
            slot = side;
            ++mCount;
        }
        return slot;
    }

private:
    // How far to look near the middle of both points, before going anywhere. Neighbours on a surface have
    // neighbouring middles, and so have the sides round one point.
    static constexpr int kNearSlots = 8;

    // The slot that holds the pair, or the empty one where it belongs.
    template <class PairOf>
    std::size_t PlaceOf(const FbxPointPair& pair, const PairOf& pairOf) const {
        const std::size_t size = mSlots.size();
        const auto isPlace = [&](std::size_t place) {
            const int side = mSlots[place];
            return side < 0 || pairOf(side) == pair;
        };
        const std::uint64_t low = static_cast<std::uint32_t>(pair.mLow);
        const std::uint64_t high = static_cast<std::uint32_t>(pair.mHigh);
        std::size_t place = (low + high) * mSlotsPerSum >> 32;
        // The numbers of all pairs go round the table twice, so that those of one point fill it evenly, too.
        if (place >= size) place -= size;
        if (place >= size) place %= size;
        for (int i = 0; i < kNearSlots; ++i) {
            if (isPlace(place)) return place;
            if (++place == size) place = 0;
        }
        // Never to a neighbour from here: round the middle of many pairs no slot may be empty for a long way.
        constexpr std::uint64_t kStep = 0x9E3779B97F4A7C15;
        const auto mixed = [](std::uint64_t hash) {
            hash = (hash ^ hash >> 32) * 0xD6E8FEB86659FD93;
            return hash ^ hash >> 32;
        };
        std::uint64_t hash = mixed(low << 32 | high);
        do {
            hash += kStep;
            place = (mixed(hash) >> 32) * size >> 32;
        } while (!isPlace(place));
        return place;
    }

    void Allocate(std::size_t slots) {
        mSlots.assign(slots, -1);
        mSlotsPerSum = (std::uint64_t{slots} << 32) / static_cast<std::uint64_t>(mPoints);
    }

    template <class PairOf>
    void Grow(const PairOf& pairOf) {
        const FbxHeapVector<int> sides = std::move(mSlots);
        Allocate(sides.size() * 2);
        for (const int side : sides) {
            if (side >= 0) mSlots[PlaceOf(pairOf(side), pairOf)] = side;
        }
    }

    // Some are always empty: -1.
    FbxHeapVector<int> mSlots;
    // How far the middle moves for each point, in 1 / 2^32 of a slot and for both points together.
    std::uint64_t mSlotsPerSum = 0;
    int mPoints = 1;
    std::size_t mCount = 0;
};

}  // namespace fbxsdk
