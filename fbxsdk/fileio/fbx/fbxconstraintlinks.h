// The links to constrained objects in files up to version 7.4, which have them the other way round: there the
// property is a source of the object.
#pragma once

#include <vector>

#include "fbxsdk/objects/fbxproperty.h"

namespace fbxsdk {

// The properties that hold such a link, in the order of the scene's constraints.
std::vector<FbxProperty> GetOlderConstraintLinks(const FbxScene& scene);
// Turns the links of a scene that was read from such a file.
void TurnOlderConstraintLinks(const FbxScene& scene);

}  // namespace fbxsdk
