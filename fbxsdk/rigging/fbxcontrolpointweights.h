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
    void SetCount(int count) {
        FbxResizeExactly(mIndices, count);
        FbxResizeExactly(mWeights, count);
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

    // Of equal length.
    FbxArray<int> mIndices;
    FbxArray<double> mWeights;
};

}  // namespace fbxsdk
