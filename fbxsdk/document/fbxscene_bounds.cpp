/*
 * Gathers the member nodes that qualify, then merges their global boxes at the given time into
 * one.
 */
#include <vector>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxmeshbounds.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

bool FbxScene::ComputeBoundingBoxMinMaxCenter(FbxVector4& min, FbxVector4& max, FbxVector4& center,
                                              bool selected, const FbxTime& time) {
    std::vector<FbxNode*> nodes;
    for (FbxNode* node : GetSrcObjects<FbxNode>()) {
        if (node->Show.Get() && (!selected || node->GetSelected())) nodes.push_back(node);
    }
    // Leaves the caller's three vectors untouched, whereas a false at the end comes after center
    // was set to zero.
    if (nodes.empty()) return false;
    center = FbxVector4(0.0, 0.0, 0.0, 0.0);
    FbxStartBox(min, max);
    bool isFound = false;
    for (FbxNode* node : nodes) {
        FbxVector4 low, high, middle;
        if (!node->EvaluateGlobalBoundingBoxMinMaxCenter(low, high, middle, time)) continue;
        isFound = true;
        FbxAddToBox(min, max, low);
        FbxAddToBox(min, max, high);
    }
    // Boxes from 0 to 2 and from 4 to 10 give 5, not the 4 that averaging each node's middle
    // would.
    if (isFound) center = (min + max) / 2.0;
    return isFound;
}

}  // namespace fbxsdk
