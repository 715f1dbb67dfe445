/*
 * Sets up the manipulator object and clears its savable flag, after the base class has constructed
 * it.
 */
#include "fbxsdk/nodes/fbxcameramanipulator.h"

namespace fbxsdk {

void FbxCameraManipulator::Construct(const FbxObject* from) {
    FbxObject::Construct(from);
    SetObjectFlags(eSavable, false);
}

}  // namespace fbxsdk
