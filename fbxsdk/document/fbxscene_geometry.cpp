// A scene's geometry.
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxgeometry.h"

namespace fbxsdk {

int FbxScene::GetGeometryCount() const {
    return GetMemberCount<FbxGeometry>();
}
FbxGeometry* FbxScene::GetGeometry(int index) const {
    return GetMember<FbxGeometry>(index);
}
bool FbxScene::AddGeometry(FbxGeometry* geometry) {
    return ConnectSrcObject(geometry);
}
bool FbxScene::RemoveGeometry(FbxGeometry* geometry) {
    return DisconnectSrcObject(geometry);
}

}  // namespace fbxsdk
