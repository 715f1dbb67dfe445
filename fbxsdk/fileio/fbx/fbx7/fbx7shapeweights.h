// Files of version 2011 know no blend-shape channels: a geometry's record holds the full shape of each
// channel, and each weight is a property of the geometry, named after that shape.
#pragma once

#include <unordered_map>
#include <vector>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxTemporaryChanges;

// The shapes inside the record of a geometry, with the names that they have there.
struct Fbx7NestedShape {
    FbxShape* mShape;
    FbxString mName;
};
using Fbx7NestedShapes = std::unordered_map<const FbxGeometry*, std::vector<Fbx7NestedShape>>;

// Gives the scene's geometries such properties until the changes are undone, which share the curves of the
// channels. The channels' own animation stays out of the file.
void AddShapeWeights(FbxScene& scene, FbxTemporaryChanges& changes, Fbx7NestedShapes& nestedShapes);

}  // namespace fbxsdk
