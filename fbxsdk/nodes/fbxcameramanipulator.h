// Moves a camera on behalf of a viewer. It is a tool, not a part of the scene, and isn't written to files.
#pragma once

#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class FbxCameraManipulator : public FbxObject {
    FBX_OBJECT(FbxCameraManipulator, FbxObject);

protected:
    void Construct(const FbxObject* from) override;
};

}  // namespace fbxsdk
