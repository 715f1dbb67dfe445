/*
 * Orders objects by the length of their reference chains and lists a document with those nested in
 * it, parents first.
 */
#include "fbxsdk/fileio/fbx/kreferencedepth.h"

#include <algorithm>
#include <unordered_set>

namespace fbxsdk {

int ComputeReferenceDepth(const FbxObject* object) {
    int depth = 0;
    while ((object = object->GetReferenceTo()))
        ++depth;
    return depth;
}

// Stable, so objects of equal depth keep the order in which they were gathered: depths 1, 0, 1
// become 0, 1, 1 with the two deeper ones unswapped.
void SortByReferenceDepth(KReferenceDepths& objects) {
    const auto isLess = [](const KReferenceDepth& a, const KReferenceDepth& b) {
        return a.mDepth < b.mDepth;
    };
    if (!std::is_sorted(objects.begin(), objects.end(), isLess))
        std::stable_sort(objects.begin(), objects.end(), isLess);
}

std::vector<FbxDocument*> GetDocumentHierarchy(const FbxDocument* document) {
    std::vector<FbxDocument*> found;
    if (!document) return found;
    std::unordered_set<const FbxDocument*> seen;
    std::vector<FbxDocument*> waiting{const_cast<FbxDocument*>(document)};
    while (!waiting.empty()) {
        FbxDocument* next = waiting.back();
        waiting.pop_back();
        if (!seen.insert(next).second) continue;
        found.push_back(next);
        const std::vector<FbxDocument*> nested = next->GetSrcObjects<FbxDocument>();
        // Pushed in reverse because the stack hands out its last entry first: A holding B and C,
        // with D inside B, gives A, B, D, C.
        waiting.insert(waiting.end(), nested.rbegin(), nested.rend());
    }
    return found;
}

}  // namespace fbxsdk
