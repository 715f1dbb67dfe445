// A geometry with nothing of its own: what a document that names the class gets.
#pragma once

#include "fbxsdk/geometry/fbxgeometry.h"

namespace fbxsdk {

class FbxProceduralGeometry : public FbxGeometry {
    FBX_OBJECT(FbxProceduralGeometry, FbxGeometry);
};

}  // namespace fbxsdk
