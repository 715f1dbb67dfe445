#include "fbxsdk/nodes/fbxnodewalk.h"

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

}  // namespace fbxsdk
