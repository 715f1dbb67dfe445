#include "fbxsdk/nodes/fbxnodewalk.h"

#include "fbxsdk/nodes/fbxnodeattribute.h"

namespace fbxsdk {

bool FbxIsSelfOrAncestor(const FbxNode* ancestor, const FbxNode* node) {
    // The mark moves up in ever longer steps: on a circle above the node the walk comes back to it.
    const FbxNode* mark = nullptr;
    std::size_t steps = 0;
    std::size_t nextMark = 1;
    for (; node && node != mark; node = node->GetParent()) {
        if (node == ancestor) return true;
        if (++steps == nextMark) {
            mark = node;
            nextMark *= 2;
        }
    }
    return false;
}

std::vector<FbxNode*> FbxGetNodesOf(const FbxNodeAttribute& attribute) {
    std::vector<FbxNode*> nodes;
    for (int i = 0, count = attribute.RootProperty.GetDstCount(); i < count; ++i) {
        const FbxProperty end = attribute.RootProperty.GetDst(i);
        FbxObject* object = end.IsRoot() ? end.GetFbxObject() : nullptr;
        if (object && object->Is<FbxNode>()) nodes.push_back(static_cast<FbxNode*>(object));
    }
    return nodes;
}

}  // namespace fbxsdk
