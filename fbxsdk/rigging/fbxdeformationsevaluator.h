// Moves copies of a mesh's control points as its blend shapes and its skin do
// at a time. Holds no state of its own between two calls; node and mesh must
// outlive it. One thread at a time.
#pragma once

#include <vector>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxDeformationsEvaluator {
public:
    // False unless the mesh hangs on the node, the node is in a scene, and that
    // has a current animation stack with a layer.
    bool Init(FbxNode* node, FbxMesh* mesh);

    // Both take as many points as the mesh has, and answer false, with nothing
    // changed, without Init or when there is nothing of their kind.

    // Adds what the blend shapes change, in the mesh's own space.
    bool ComputeShapeDeformation(FbxVector4* points, const FbxTime& time) const;
    // Lets the first skin move the points. They end in the space of `position`,
    // the node's global transform; null: in global space. The joints stand as in
    // the pose, where it has them.
    bool ComputeSkinDeformation(FbxVector4* points, const FbxTime& time, const FbxAMatrix* position = nullptr,
                                const FbxPose* pose = nullptr) const;

private:
    struct Link;

    void AddChannel(const FbxBlendShapeChannel& channel, double percent, FbxVector4* points) const;
    std::vector<Link> CollectLinks(const FbxSkin& skin, const FbxTime& time, const FbxPose* pose) const;

    FbxNode* mNode = nullptr;
    FbxMesh* mMesh = nullptr;
};

}  // namespace fbxsdk
