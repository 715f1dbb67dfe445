/*
 * Stores each relation twice, once under the element of either side, in maps that get an entry
 * when an element has its first relation. Add writes both records; the readers go through
 * Side::Find, which checks the element against the size of its side. Normalize walks one side and
 * carries the new weights over to the other, where it finds the second record by index and order,
 * so both lists must be filled in the same order.
 */
#include "fbxsdk/rigging/fbxweightedmapping.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <unordered_map>

#include "fbxsdk/base/fbximmortal.h"

namespace fbxsdk {

namespace {

void CheckElement(int element, int count) {
    if (element < 0 || element >= count) throw std::runtime_error("Index is out of range!");
}

}  // namespace

FbxWeightedMapping& FbxWeightedMapping::operator=(const FbxWeightedMapping& other) {
    if (this == &other) return *this;
    // Both sizes are checked before either side changes, so an exception leaves this mapping as it
    // was. With 5 elements there and 4 here, element 4 fails. An empty side is skipped, as its
    // last index would be -1.
    for (const ESet set : {eSource, eDestination}) {
        const int count = other.mSides[set].mCount;
        if (count > 0) CheckElement(count - 1, mSides[set].mCount);
    }
    for (const ESet set : {eSource, eDestination}) {
        auto& relations = mSides[set].mRelations;
        // insert doesn't replace existing keys, so the entries in the other mapping's range have
        // to go first.
        relations.erase(relations.begin(), relations.lower_bound(other.mSides[set].mCount));
        relations.insert(other.mSides[set].mRelations.begin(), other.mSides[set].mRelations.end());
    }
    return *this;
}

void FbxWeightedMapping::Reset(int sourceCount, int destinationCount) {
    mSides[eSource] = {std::max(sourceCount, 0), {}};
    mSides[eDestination] = {std::max(destinationCount, 0), {}};
}

void FbxWeightedMapping::Add(int sourceIndex, int destinationIndex, double weight) {
    // Both checks come first, or a bad destination would leave half a relation behind. A pair that
    // is added again gets a further relation; the weights aren't merged.
    CheckElement(sourceIndex, mSides[eSource].mCount);
    CheckElement(destinationIndex, mSides[eDestination].mCount);
    mSides[eSource].mRelations[sourceIndex].Add({destinationIndex, weight});
    mSides[eDestination].mRelations[destinationIndex].Add({sourceIndex, weight});
}

const FbxWeightedMapping::Relations* FbxWeightedMapping::Side::Find(int element) const {
    CheckElement(element, mCount);
    const auto found = mRelations.find(element);
    return found == mRelations.end() ? nullptr : &found->second;
}

int FbxWeightedMapping::GetRelationCount(ESet set, int element) const {
    const Relations* relations = mSides[set].Find(element);
    return relations ? relations->GetCount() : 0;
}

const FbxWeightedMapping::Element& FbxWeightedMapping::GetRelation(ESet set, int element, int index) const {
    // An element without relations is read as an empty array, so that a bad index meets the same
    // check in both cases.
    static const FbxImmortal<Relations> kNone;
    const Relations* relations = mSides[set].Find(element);
    return (relations ? *relations : *kNone)[index];
}

FbxWeightedMapping::Element& FbxWeightedMapping::GetRelation(ESet set, int element, int index) {
    return const_cast<Element&>(std::as_const(*this).GetRelation(set, element, index));
}

int FbxWeightedMapping::GetRelationIndex(ESet set, int element, int other) const {
    const Relations* relations = mSides[set].Find(element);
    if (!relations) return -1;
    const Element* found = std::find_if(relations->begin(), relations->end(),
                                        [&](const Element& relation) { return relation.mIndex == other; });
    return found == relations->end() ? -1 : int(found - relations->begin());
}

double FbxWeightedMapping::GetRelationSum(ESet set, int element, bool absolute) const {
    const Relations* relations = mSides[set].Find(element);
    double sum = 0.0;
    for (int i = 0, count = relations ? relations->GetCount() : 0; i < count; ++i) {
        const double weight = (*relations)[i].mWeight;
        sum += absolute ? std::fabs(weight) : weight;
    }
    return sum;
}

void FbxWeightedMapping::Normalize(ESet set, bool absolute) {
    const ESet otherSet = set == eSource ? eDestination : eSource;
    for (auto& [element, relations] : mSides[set].mRelations) {
        // Taken before the weights change. Weights 3 and -1 have the sum 2 and become 1.5 and
        // -0.5; with absolute values the sum is 4 and they become 0.75 and 0.25.
        const double sum = GetRelationSum(set, element, absolute);
        // A pair may have several relations: they stand in the same order on both sides.
        std::unordered_map<int, int> twins;
        for (Element& relation : relations) {
            const double part = sum == 0.0 ? 0.0 : relation.mWeight / sum;
            relation.mWeight = absolute ? std::fabs(part) : part;
            int& twin = twins[relation.mIndex];
            // Goes on from where the last relation of this pair was found. If a pair has the
            // weights 1 and 3, the first takes the first twin and the second the next one;
            // starting at 0 again would write both to the same twin. Each relation needs its twin
            // for this search to end.
            while (GetRelation(otherSet, relation.mIndex, twin).mIndex != element)
                ++twin;
            GetRelation(otherSet, relation.mIndex, twin++).mWeight = relation.mWeight;
        }
    }
}

}  // namespace fbxsdk
