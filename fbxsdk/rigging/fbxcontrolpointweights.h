// The control points that a skin or a cluster moves, each with a weight. A plain value.
#pragma once

#include <algorithm>

#include "fbxsdk/base/fbxarray.h"

namespace fbxsdk {

// Makes count and capacity equal to `count`: 0 releases the storage, a negative count changes nothing, and
// new elements are zero, also where the array had longer ones before.
template <class T>
void FbxResizeExactly(FbxArray<T>& array, int count) {
    const int had = array.GetCount();
    if (array.Resize(count) && count > had) std::fill(array.begin() + had, array.end(), T());
}

struct FbxControlPointWeights {
    int GetCount() const { return mIndices.GetCount(); }
    // Who renumbers the entries ends with this: all of them name points that are there.
    void SetCount(int count) {
        FbxResizeExactly(mIndices, count);
        FbxResizeExactly(mWeights, count);
        mOldCount = 0;
    }
    // Ignores a negative index.
    void Add(int index, double weight) {
        if (index < 0) return;
        mIndices.Add(index);
        mWeights.Add(weight);
    }
    void Compact() {
        mIndices.Compact();
        mWeights.Compact();
    }

    // ---- Points that are gone
    // To be called when only the first `left` are there. The entries of the others stay, since programs
    // renumber these afterwards. Where there are none, somebody did so before: nothing has to go later.
    void NotePointsGone(int left) {
        const bool isAnyGone =
            std::any_of(mIndices.begin(), mIndices.end(), [left](int point) { return point >= left; });
        mOldCount = isAnyGone ? GetCount() : 0;
        mPointsLeft = left;
    }
    // Takes off what nobody renumbered: entries of that time that name points from `end` on.
    void RemoveGonePoints(int end) {
        int kept = 0;
        for (int i = 0; i < GetCount(); ++i) {
            // Later ones may belong to points that are still to come.
            if (i < mOldCount && mIndices[i] >= end) continue;
            mIndices[kept] = mIndices[i];
            mWeights[kept++] = mWeights[i];
        }
        SetCount(kept);
    }

    // Of equal length.
    FbxArray<int> mIndices;
    FbxArray<double> mWeights;
    // How many entries there were when points went, and how many points were left.
    int mOldCount = 0;
    int mPointsLeft = 0;
};

}  // namespace fbxsdk
