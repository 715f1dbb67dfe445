// Files of version 2011 know no blend-shape channels: each weight is a property of the deformed geometry,
// named after the channel's first target. This gives a scene such properties for the time of a write; they
// share the channels' curves. One thread at a time.
#pragma once

#include <vector>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

class Fbx7ShapeWeights {
public:
    // Returns the curve nodes that the write has to leave out: those of the channels, and of properties whose
    // names the weights take.
    std::vector<FbxAnimCurveNode*> Add(FbxScene& scene);
    // Brings the geometries back to what they were.
    void Remove();

private:
    struct Weight {
        FbxWeakPtr<FbxGeometry> mGeometry;
        FbxString mName;
        // What a property of that name had before; without one, it goes.
        bool mWasThere;
        double mValue;
        std::vector<FbxWeakPtr<FbxAnimCurveNode>> mCurveNodes;
    };

    // Returns the curve nodes of the property that was there.
    std::vector<FbxAnimCurveNode*> AddWeight(FbxGeometry& geometry, const char* name,
                                             FbxBlendShapeChannel& channel, FbxScene& scene);

    std::vector<Weight> mWeights;
};

}  // namespace fbxsdk
