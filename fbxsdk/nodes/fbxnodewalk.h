// Walks over the node hierarchy that end on damaged scenes too: a file may connect nodes in a circle, and a
// chain of nodes may be longer than the stack is deep.
#pragma once

#include <unordered_set>
#include <vector>

#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

// Calls visit(node) for the node and everything below it, each node once, every subtree before the next
// child. Ends early when visit answers false.
template <class Visit>
void FbxWalkNodes(FbxNode* root, Visit visit) {
    if (!root) return;
    std::vector<FbxNode*> pending{root};
    std::unordered_set<const FbxNode*> entered;
    while (!pending.empty()) {
        FbxNode* node = pending.back();
        pending.pop_back();
        if (!entered.insert(node).second) continue;
        if (!visit(*node)) return;
        for (int i = node->GetChildCount() - 1; i >= 0; --i) {
            if (FbxNode* child = node->GetChild(i)) pending.push_back(child);
        }
    }
}

// The nodes that use the attribute, in the order of attachment.
std::vector<FbxNode*> FbxGetNodesOf(const FbxNodeAttribute& attribute);

// Whether `ancestor` is the node itself or stands above it.
bool FbxIsSelfOrAncestor(const FbxNode* ancestor, const FbxNode* node);

}  // namespace fbxsdk
