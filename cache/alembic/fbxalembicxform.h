// Where an object of an archive stands in the world.
#pragma once

#include "cache/ogawa/ogawa.h"
#include "fbxsdk/base/fbxamatrix.h"

class FbxAlembicXFormUtils {
public:
    // The transforms of the object and of all above it at the nearest samples, the object's own acting first,
    // whether they inherit or not.
    static ogawa::Matrix GetFinalMatrix(const ogawa::IObject& object, double time);
    static fbxsdk::FbxAMatrix GetFinalAMatrix(const ogawa::IObject& object, double time);
};
