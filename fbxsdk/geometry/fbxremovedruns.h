// Which of the polygons, corners or edges of a mesh are removed: runs of them, in increasing order. What
// stays moves together in place, so that little is moved when the last ones go.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <iterator>
#include <vector>

namespace fbxsdk {

class FbxRemovedRuns {
public:
    // The run lies behind those before it.
    void Add(int first, int count) {
        if (count <= 0) return;
        if (!mRuns.empty() && mRuns.back().mEnd == first) {
            mRuns.back().mEnd += count;
        } else {
            const int before = mRuns.empty() ? 0 : mRuns.back().GetRemoved();
            mRuns.push_back({first, first + count, before});
        }
    }

    bool IsEmpty() const { return mRuns.empty(); }
    // The first removed index; there must be one.
    int GetFirst() const { return mRuns.front().mFirst; }
    bool Holds(int index) const {
        if (mRuns.empty() || index < mRuns.front().mFirst || index >= mRuns.back().mEnd) return false;
        return index < RunBefore(index).mEnd;
    }
    // Where an index that stays is afterwards.
    int Renumber(int index) const {
        if (mRuns.empty() || index < mRuns.front().mFirst) return index;
        const Run& run = RunBefore(index);
        return index - run.mBefore - (std::min(index, run.mEnd) - run.mFirst);
    }
    // Calls visit(first index, the one behind the last) for each run.
    template <class Visit>
    void ForEach(const Visit& visit) const {
        for (const Run& run : mRuns)
            visit(run.mFirst, run.mEnd);
    }

    // Moves together what stays of `count` entries; answers their number.
    int Close(void* entries, std::size_t size, int count) const {
        const auto at = [&](int index) {
            return static_cast<std::byte*>(entries) + std::size_t(index) * size;
        };
        int kept = mRuns.empty() ? count : std::min(mRuns.front().mFirst, count);
        for (std::size_t i = 0; i < mRuns.size() && mRuns[i].mEnd < count; ++i) {
            const int first = mRuns[i].mEnd;
            const int end = i + 1 < mRuns.size() ? std::min(mRuns[i + 1].mFirst, count) : count;
            std::memmove(at(kept), at(first), std::size_t(end - first) * size);
            kept += end - first;
        }
        return kept;
    }

private:
    struct Run {
        int mFirst;
        int mEnd;
        // How many are removed in the runs before.
        int mBefore;

        int GetRemoved() const { return mBefore + mEnd - mFirst; }
    };

    // The last run that begins at or before the index; there must be one.
    const Run& RunBefore(int index) const {
        if (mRuns.size() == 1) return mRuns.front();
        const auto isBefore = [](int wanted, const Run& run) { return wanted < run.mFirst; };
        return *std::prev(std::upper_bound(mRuns.begin(), mRuns.end(), index, isBefore));
    }

    std::vector<Run> mRuns;
};

}  // namespace fbxsdk
