// Collects the nodes below a start node and the curve nodes of their local transforms, for a pass that
// converts a scene as a whole. It owns its arrays, not what they point at.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"

namespace fbxsdk {

class FbxObjectsContainer {
public:
    enum EDepth : int {
        // The children of the start node.
        eChildOnly = 0,
        // The whole tree below it.
        eChildAndSubChild = 1,
        // The tree below its children, without the nodes that inherit scale.
        eSubChildWithNoScaleInherit = 2
    };
    // A node whose attribute has one of these types is left out with everything below it.
    using ExcludedTypes = FbxArray<FbxNodeAttribute::EType>;

    virtual ~FbxObjectsContainer() = default;

    // Appends what they find to the arrays.
    void ExtractSceneObjects(FbxScene* scene, EDepth depth, const ExcludedTypes& excluded);
    void ExtractSceneObjects(FbxNode* startNode, EDepth depth, const ExcludedTypes& excluded);
    // The node and, as far as the depth goes, what is below it.
    void ExtractNodesAnimCurveNodes(FbxNode* node, EDepth depth, const ExcludedTypes& excluded);
    // The curve nodes of the node's local transform on every stack of its scene.
    void ExtractAnimCurveNodes(FbxNode* node);
    bool InheritsScale(FbxNode* node) const;

    FbxArray<FbxAnimCurveNode*> mTranslationCurveNodes;
    FbxArray<FbxAnimCurveNode*> mRotationCurveNodes;
    FbxArray<FbxAnimCurveNode*> mScalingCurveNodes;
    FbxArray<FbxNode*> mNodes;

private:
    FbxNode* mStartNode = nullptr;
};

}  // namespace fbxsdk
