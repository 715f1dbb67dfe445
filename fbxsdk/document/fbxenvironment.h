// Stands for the surroundings of a scene.
#pragma once

#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class FbxEnvironment : public FbxObject {
    FBX_OBJECT(FbxEnvironment, FbxObject);

public:
    // The value of the property "ProvidesLighting", when the environment was given one.
    bool ProvidesLighting() const;
};

}  // namespace fbxsdk
