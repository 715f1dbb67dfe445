#include <algorithm>
#include <limits>
#include <vector>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

bool FbxScene::ComputeBoundingBoxMinMaxCenter(FbxVector4& min, FbxVector4& max, FbxVector4& center,
                                              bool selected, const FbxTime& time) {
    std::vector<FbxNode*> nodes;
    for (FbxNode* node : GetSrcObjects<FbxNode>()) {
        if (node->Show.Get() && (!selected || node->GetSelected())) nodes.push_back(node);
    }
    if (nodes.empty()) return false;
    constexpr double kExtreme = std::numeric_limits<double>::max();
    center = FbxVector4(0.0, 0.0, 0.0, 0.0);
    min = FbxVector4(kExtreme, kExtreme, kExtreme, 0.0);
    max = FbxVector4(-kExtreme, -kExtreme, -kExtreme, 0.0);
    bool isFound = false;
    for (FbxNode* node : nodes) {
        FbxVector4 low, high, middle;
        if (!node->EvaluateGlobalBoundingBoxMinMaxCenter(low, high, middle, time)) continue;
        isFound = true;
        for (int axis = 0; axis < 3; ++axis) {
            min[axis] = std::min(min[axis], low[axis]);
            max[axis] = std::max(max[axis], high[axis]);
        }
    }
    if (isFound) center = (min + max) / 2.0;
    return isFound;
}

}  // namespace fbxsdk
