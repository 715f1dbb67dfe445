// The "Pose" records: bind and rest poses, and those of characters, which hold a scene of their own. The
// writer's side is fbxwriterfbx5_poses.cpp.
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbxcharacterrecords.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"

namespace fbxsdk {

void FbxReaderFbx5_Impl::ReadPoses(FbxScene& scene, bool withCharacterPoses) {
    const auto readPose = [&](const FbxString& name, bool isBindPose) {
        FbxPose* pose = FbxPose::Create(&scene, name);
        pose->SetIsBindPose(isBindPose);
        ReadPose(*pose);
    };
    const auto readCharacterPose = [&](const FbxString& name) {
        FbxCharacterPose* pose = FbxCharacterPose::Create(&scene, name);
        if (!ReadCharacterPose(*pose)) pose->Destroy();
    };
    InRecords(*mContainer, "Pose", [&] {
        const FbxString name = FbxObject::StripPrefix(mContainer->FieldReadS());
        InBlock(*mContainer, [&] {
            const FbxString type = mContainer->FieldReadS("Type");
            if (type == "BindPose" || type == "RestPose") readPose(name, type == "BindPose");
            if (type == "CharacterPose" && withCharacterPoses) readCharacterPose(name);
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
