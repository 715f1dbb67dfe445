// Weighted relations between the elements of two sets, usually the control points of two geometries. Each
// relation is kept on both sides, so that both can be walked. An element without relations takes no memory.
// A bad index raises std::runtime_error. A plain value.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxheapcontainers.h"

namespace fbxsdk {

class FbxWeightedMapping {
public:
    enum ESet : int { eSource = 0, eDestination = 1 };
    struct Element {
        int mIndex;  // of the element on the other side
        double mWeight;
    };

    FbxWeightedMapping(int sourceCount, int destinationCount) { Reset(sourceCount, destinationCount); }
    // Copies the relations; the sets keep their sizes, which must not be smaller than the other mapping's.
    // Elements beyond those keep their relations.
    FbxWeightedMapping& operator=(const FbxWeightedMapping& other);
    FbxWeightedMapping(const FbxWeightedMapping& other) = default;

    // Sets of these sizes, without relations.
    void Reset(int sourceCount, int destinationCount);
    void Clear() { Reset(0, 0); }

    void Add(int sourceIndex, int destinationIndex, double weight);

    int GetElementCount(ESet set) const { return mSides[set].mCount; }
    int GetRelationCount(ESet set, int element) const;
    // Changing a relation leaves its twin on the other side alone.
    Element& GetRelation(ESet set, int element, int index);
    const Element& GetRelation(ESet set, int element, int index) const;
    // The position of the first relation with the element `other` of the other set; -1 when there is none.
    int GetRelationIndex(ESet set, int element, int other) const;
    // Of the weights, or of their absolute values.
    double GetRelationSum(ESet set, int element, bool absolute) const;

    // Calls visit(element, its relations) for each element that has some, in their order.
    template <class Visit>
    void ForEachElement(ESet set, Visit&& visit) const {
        for (const auto& [element, relations] : mSides[set].mRelations)
            visit(element, relations);
    }

    // Divides the weights of each of the set's elements by their sum; where that is 0 they become 0.
    void Normalize(ESet set, bool absolute);

private:
    using Relations = FbxArray<Element>;
    struct Side {
        // The relations of an element; null when it has none.
        const Relations* Find(int element) const;

        int mCount = 0;
        FbxHeapMap<int, Relations> mRelations;
    };

    Side mSides[2];
};

}  // namespace fbxsdk
