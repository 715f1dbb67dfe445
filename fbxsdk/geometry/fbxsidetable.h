// Finds the first polygon side that joins two control points, among millions. The table holds the sides'
// numbers alone; whoever asks says which points a side joins. Sides that are asked for one after the other
// mostly lie near each other in memory. Nothing is removed.
#pragma once

#include <algorithm>
#include <bit>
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
        mPoints = static_cast<std::size_t>(std::max(points, 1));
        Allocate(std::bit_ceil(static_cast<std::size_t>(sides) * 2 / 3 + 8));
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
        if (mCount >= mSlots.size() / 4 * 3) Grow(pairOf);
        int& slot = mSlots[PlaceOf(pair, pairOf)];
        if (slot < 0) {
            slot = side;
            ++mCount;
        }
        return slot;
    }

private:
    // How far to look near the place that the lower point gives, before going to one that depends on both.
    static constexpr int kNearSlots = 8;

    // The slot that holds the pair, or the empty one where it belongs.
    template <class PairOf>
    std::size_t PlaceOf(const FbxPointPair& pair, const PairOf& pairOf) const {
        const std::size_t mask = mSlots.size() - 1;
        const auto isPlace = [&](std::size_t place) {
            const int side = mSlots[place & mask];
            return side < 0 || pairOf(side) == pair;
        };
        const auto low = static_cast<std::uint32_t>(pair.mLow);
        const auto high = static_cast<std::uint32_t>(pair.mHigh);
        std::size_t place = low * mSlotsPerPoint;
        for (int i = 0; i < kNearSlots; ++i, ++place) {
            if (isPlace(place)) return place & mask;
        }
        constexpr std::uint64_t kMix = 0x9E3779B97F4A7C15;
        place = ((std::uint64_t{low} << 32 | high) * kMix) >> 20;
        while (!isPlace(place)) {
            ++place;
        }
        return place & mask;
    }

    void Allocate(std::size_t slots) {
        mSlots.assign(slots, -1);
        mSlotsPerPoint = std::max(slots / mPoints, std::size_t{1});
    }

    template <class PairOf>
    void Grow(const PairOf& pairOf) {
        const FbxHeapVector<int> sides = std::move(mSlots);
        Allocate(sides.size() * 2);
        for (const int side : sides) {
            if (side >= 0) mSlots[PlaceOf(pairOf(side), pairOf)] = side;
        }
    }

    // A power of two, with empty slots left; -1 for an empty one.
    FbxHeapVector<int> mSlots;
    std::size_t mSlotsPerPoint = 1;
    std::size_t mPoints = 1;
    std::size_t mCount = 0;
};

}  // namespace fbxsdk
