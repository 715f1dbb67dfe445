// What files hold of a node's pivots and limits.
#pragma once

#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

// Calls write() while the properties say it. Only the largest scaling has to be put back: that of a node
// without any is 0 in files, but has another default in its class.
template <class Write>
void FbxWriteWithPivotsAndLimits(FbxNode& node, Write&& write) {
    node.UpdatePropertiesFromPivotsAndLimits(true);
    const FbxPropertyHandle& scalingMax = node.ScalingMax.GetHandle();
    // A reference clone has its original's.
    const bool isLeft = node.LeavesScalingMax() && !node.GetReferenceTo();
    const FbxDouble3 none;
    if (isLeft) scalingMax.Set(&none, eFbxDouble3, false);
    const FbxScopeGuard putBack([&] {
        if (isLeft) scalingMax.SetValueInheritType(FbxPropertyFlags::eInherit);
    });
    write();
}

}  // namespace fbxsdk
