// Nodes directly under a scene's root node that hold its conversion to other axes and units: all else hangs
// below them and keeps its own transform.
#pragma once

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxsystemunit.h"

namespace fbxsdk {

class FbxRootNodeUtility {
public:
    static constexpr const char* sFbxRootNodePrefix = "Fbx_Root";

    // By the name alone, which may hold more than the prefix.
    static bool IsFbxRootNode(const FbxNode* node);
    // Gives the conversion to the children, hangs them under the root node and destroys the conversion nodes.
    // Those that hold anything else, or whose children can't take the conversion, stay. False without a root
    // node.
    static bool RemoveAllFbxRoots(FbxScene* scene);
    // Converts the scene: its nodes go below a new conversion node, unless the scene has these axes and this
    // unit already. Old conversion nodes are removed first.
    static bool InsertFbxRoot(
        FbxScene* scene, const FbxAxisSystem& axisSystem, const FbxSystemUnit& unit,
        const FbxSystemUnit::ConversionOptions& options = FbxSystemUnit::DefaultConversionOptions);
};

}  // namespace fbxsdk
