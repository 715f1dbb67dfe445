// The "Pose" records: bind and rest poses, and those of characters, which hold a scene of their own. The
// writer's side is fbxwriterfbx5_poses.cpp.
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbxcharacterrecords.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"

namespace fbxsdk {

void FbxReaderFbx5_Impl::ReadPoses(FbxScene& scene, bool withCharacterPoses) {
    InRecords(*mContainer, "Pose", [&] {
        const FbxString name = FbxObject::StripPrefix(mContainer->FieldReadS());
        InBlock(*mContainer, [&] {
            const FbxString type = mContainer->FieldReadS("Type");
            if (type != "CharacterPose" || withCharacterPoses) ReadObject(scene, "Pose", type, name, name);
        });
    });
}

bool FbxReaderFbx5_Impl::ReadCharacterPose(FbxCharacterPose& pose) {
    bool isRead = false;
    InBlock(*mContainer, "PoseScene",
            [&] { isRead = ReadOldPoseScene(*mContainer, *pose.GetPoseScene(), mIOSettings); });
    return isRead;
}

}  // namespace fbxsdk
