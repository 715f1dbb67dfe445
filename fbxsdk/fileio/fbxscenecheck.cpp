#include "fbxsdk/fileio/fbxscenecheck.h"

#include <unordered_map>
#include <vector>

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

bool FbxSceneCheckUtility::HaveCycles() const {
    FbxNode* root = mScene ? mScene->GetRootNode() : nullptr;
    if (!root) return false;
    // Whether each node met is on the path from the root to the present one.
    std::unordered_map<const FbxNode*, bool> isOnPath{{root, true}};
    struct Step {
        FbxNode* mNode;
        int mNextChild;
    };
    std::vector<Step> path{{root, 0}};
    while (!path.empty()) {
        Step& step = path.back();
        FbxNode* child = step.mNode->GetChild(step.mNextChild++);
        if (!child) {
            isOnPath[step.mNode] = false;
            path.pop_back();
        } else if (const auto [known, isNew] = isOnPath.emplace(child, true); isNew) {
            path.push_back({child, 0});
        } else if (known->second) {
            if (mStatus) mStatus->SetCode(FbxStatus::eMalformedScene, "Cycle(s) detected in the scene graph");
            return true;
        }
    }
    return false;
}

}  // namespace fbxsdk
