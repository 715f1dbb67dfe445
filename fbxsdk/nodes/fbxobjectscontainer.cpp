#include "fbxsdk/nodes/fbxobjectscontainer.h"

#include <unordered_set>
#include <vector>

#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

void FbxObjectsContainer::ExtractSceneObjects(FbxScene* scene, EDepth depth, const ExcludedTypes& excluded) {
    if (scene) ExtractSceneObjects(scene->GetRootNode(), depth, excluded);
}

void FbxObjectsContainer::ExtractSceneObjects(FbxNode* startNode, EDepth depth,
                                              const ExcludedTypes& excluded) {
    mStartNode = startNode;
    if (!startNode) return;
    for (int i = 0; i < startNode->GetChildCount(); ++i) {
        FbxNode* child = startNode->GetChild(i);
        if (depth != eSubChildWithNoScaleInherit) {
            ExtractNodesAnimCurveNodes(child, depth, excluded);
            continue;
        }
        for (int j = 0; j < child->GetChildCount(); ++j) {
            ExtractNodesAnimCurveNodes(child->GetChild(j), depth, excluded);
        }
    }
}

void FbxObjectsContainer::ExtractNodesAnimCurveNodes(FbxNode* node, EDepth depth,
                                                     const ExcludedTypes& excluded) {
    if (!node) return;
    // Parents before children, children in their order; nodes may be nested deeply, or in a circle.
    std::vector<FbxNode*> pending{node};
    std::unordered_set<const FbxNode*> seen;
    while (!pending.empty()) {
        FbxNode* current = pending.back();
        pending.pop_back();
        if (!seen.insert(current).second) continue;
        const FbxNodeAttribute* attribute = current->GetNodeAttribute();
        if (attribute && excluded.Find(attribute->GetAttributeType()) >= 0) continue;
        if (depth != eSubChildWithNoScaleInherit ||
            (!InheritsScale(current) && current->GetParent() != mStartNode)) {
            mNodes.Add(current);
            ExtractAnimCurveNodes(current);
        }
        if (depth == eChildOnly) continue;
        for (int i = current->GetChildCount() - 1; i >= 0; --i) {
            pending.push_back(current->GetChild(i));
        }
    }
}

void FbxObjectsContainer::ExtractAnimCurveNodes(FbxNode* node) {
    const FbxScene* scene = node->GetScene();
    if (!scene) return;
    const int stackCount = scene->GetMemberCount<FbxAnimStack>();
    for (int i = 0; i < stackCount; ++i) {
        FbxAnimStack* stack = scene->GetMember<FbxAnimStack>(i);
        const auto collect = [stack](FbxProperty& property, FbxArray<FbxAnimCurveNode*>& curveNodes) {
            if (FbxAnimCurveNode* curveNode = property.GetCurveNode(stack)) curveNodes.Add(curveNode);
        };
        collect(node->LclTranslation, mTranslationCurveNodes);
        collect(node->LclRotation, mRotationCurveNodes);
        collect(node->LclScaling, mScalingCurveNodes);
    }
}

bool FbxObjectsContainer::InheritsScale(FbxNode* node) const {
    return node->GetScene() && !node->IgnoresParentScaling();
}

}  // namespace fbxsdk
