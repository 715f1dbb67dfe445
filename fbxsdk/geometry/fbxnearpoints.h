// Finds, among points that are added one after the other, the latest one near the next. Whoever asks says
// what is near; the time doesn't grow with the number of points that lie elsewhere.
#pragma once

#include <bit>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace fbxsdk {

template <int kDimensions>
class FbxNearPoints {
public:
    // No coordinates of near points differ by more than the tolerance.
    explicit FbxNearPoints(double tolerance) : mTolerance(tolerance) {}

    bool AreNear(const double* a, const double* b) const {
        for (int i = 0; i < kDimensions; ++i) {
            if (!(std::abs(a[i] - b[i]) <= mTolerance)) return false;
        }
        return true;
    }

    void Clear() {
        mHashes.clear();
        mHeads.clear();
        mPrevious.clear();
    }

    // Adds a point, and returns the latest one before it for which isNear(number) is true; -1 without one.
    // Points are numbered from 0 as they are added. Near points have the same key.
    template <class IsNear>
    int Add(const double* point, std::uint64_t key, const IsNear& isNear) {
        const int number = static_cast<int>(mHashes.size());
        int latest = -1;
        if (number < kFew) {
            for (latest = number - 1; latest >= 0 && !isNear(latest);) {
                --latest;
            }
        } else {
            if (mHeads.size() < mHashes.size() + 1) Rehash();
            FindInCells(point, key, 0, latest, isNear);
        }
        std::uint64_t hash = key;
        for (int i = 0; i < kDimensions; ++i) {
            hash = Mix(hash, CellOf(point[i]));
        }
        mHashes.push_back(hash);
        if (number >= kFew) Link(number);
        return latest;
    }

private:
    // So many are compared one by one.
    static constexpr int kFew = 16;

    // Cells are so wide that near points lie in at most two along each dimension, whatever is rounded.
    std::uint64_t CellOf(double coordinate) const {
        return std::bit_cast<std::uint64_t>(std::floor(coordinate / (2.5 * mTolerance)) + 0.0);
    }
    static std::uint64_t Mix(std::uint64_t hash, std::uint64_t value) {
        hash = (hash ^ value) * 0x9E3779B97F4A7C15;
        return hash ^ hash >> 32;
    }

    template <class IsNear>
    void FindInCells(const double* point, std::uint64_t hash, int dimension, int& latest,
                     const IsNear& isNear) const {
        if (dimension == kDimensions) {
            for (int i = mHeads[hash & (mHeads.size() - 1)]; i > latest; i = mPrevious[std::size_t(i)]) {
                if (isNear(i)) latest = i;
            }
            return;
        }
        const double reach = 1.1 * mTolerance;
        const std::uint64_t low = CellOf(point[dimension] - reach);
        const std::uint64_t high = CellOf(point[dimension] + reach);
        FindInCells(point, Mix(hash, low), dimension + 1, latest, isNear);
        if (high != low) FindInCells(point, Mix(hash, high), dimension + 1, latest, isNear);
    }

    void Link(int number) {
        int& head = mHeads[mHashes[std::size_t(number)] & (mHeads.size() - 1)];
        mPrevious.resize(std::size_t(number) + 1);
        mPrevious[std::size_t(number)] = head;
        head = number;
    }
    void Rehash() {
        mHeads.assign(std::bit_ceil(mHashes.size() * 2 + 2), -1);
        for (std::size_t i = 0; i < mHashes.size(); ++i) {
            Link(static_cast<int>(i));
        }
    }

    double mTolerance;
    std::vector<std::uint64_t> mHashes;
    // The latest point of each bucket of cells, and the one before each point in its bucket.
    std::vector<int> mHeads;
    std::vector<int> mPrevious;
};

}  // namespace fbxsdk
