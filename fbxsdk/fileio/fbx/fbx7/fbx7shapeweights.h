// Files of version 2011 know no blend-shape channels: each weight is a property of the deformed geometry,
// named after the channel's first target. This gives a scene such properties for the time of a write; they
// share the channels' curves. One thread at a time.
#pragma once

#include <string>
#include <unordered_map>
#include <utility>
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
    // Brings the geometries and their targets back to what they were.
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

    // Whose a name is, and the last number that was put behind it for others.
    struct Name {
        explicit Name(const FbxShape* owner) : mOwner(owner) {}

        const FbxShape* mOwner;
        int mNumber = 1;
    };
    using Names = std::unordered_map<std::string, Name>;

    // Puts a number behind the name when another target of the geometry has it, or a property that is no
    // weight. False for a target that was there before.
    bool GiveOwnName(FbxShape& shape, const FbxGeometry& geometry, Names& names);
    // Returns the curve nodes of the property that was there.
    std::vector<FbxAnimCurveNode*> AddWeight(FbxGeometry& geometry, const char* name,
                                             FbxBlendShapeChannel& channel, FbxScene& scene);

    std::vector<Weight> mWeights;
    std::vector<std::pair<FbxWeakPtr<FbxShape>, FbxString>> mFormerNames;
};

}  // namespace fbxsdk
