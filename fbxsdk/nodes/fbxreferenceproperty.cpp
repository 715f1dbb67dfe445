#include "fbxsdk/nodes/fbxreferenceproperty.h"

namespace fbxsdk {

bool FbxSetReferencedObject(FbxProperty& property, FbxObject* object) {
    if (!property.NotifySetRequest()) return false;
    property.DisconnectAllSrcObject();
    if (!object) return true;
    if (!property.ConnectSrcObject(object)) return false;
    property.SetValueInheritType(FbxPropertyFlags::eOverride);
    property.NotifySet();
    return true;
}

}  // namespace fbxsdk
