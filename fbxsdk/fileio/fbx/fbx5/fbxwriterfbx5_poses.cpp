// The "Pose" records and the list of characters among the "Constraints". The reader's side is
// fbxreaderfbx5_poses.cpp; it needs no such list.
#include <vector>

#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbxcharacterrecords.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"

namespace fbxsdk {

namespace {

// A record of that kind with the object's name and a block.
template <class Write>
void WriteNamed(FbxIO& container, const char* record, const FbxObject& object, Write write) {
    WriteBlock(container, record, object.GetNameWithNameSpacePrefix(), write);
}

void WritePoseNodes(FbxIO& container, const FbxPose& pose, const FbxScene& scene) {
    // Another node, or one that is gone, would read as none or as one of the same name.
    std::vector<int> items;
    // Indices are kept rather than nodes, because the matrix and the local flag of an entry are
    // asked for by the same index. The filter runs before anything is written, as the count
    // precedes the blocks and has to match them. With three entries of which the second belongs to
    // another scene, items holds 0 and 2 and NbPoseNodes is 2.
    for (int i = 0; i < pose.GetCount(); ++i) {
        const FbxNode* node = pose.GetNode(i);
        if (node && node->GetScene() == &scene) items.push_back(i);
    }
    container.FieldWriteI("NbPoseNodes", static_cast<int>(items.size()));
    for (const int i : items) {
        WriteBlock(container, "PoseNode", [&] {
            container.FieldWriteS("Node", pose.GetNode(i)->GetNameWithNameSpacePrefix());
            container.FieldWriteDn("Matrix", pose.GetMatrix(i), 16);
            // A bind pose gets no such field; only a rest pose tells for each matrix whether it is
            // local.
            if (pose.IsRestPose()) container.FieldWriteB("Local", pose.IsLocalMatrix(i));
        });
    }
}

}  // namespace

void FbxWriterFbx5_Impl::WriteConstraint(FbxScene& scene) {
    // Without a character the whole block is left out, rather than written with an empty group.
    if (scene.GetCharacterCount() == 0) return;
    WriteBlock(*mContainer, "Constraints", [&] {
        mContainer->FieldWriteD("Version", 4.0);
        WriteBlock(*mContainer, "Group", "Constraint Group", [&] {
            for (const FbxCharacter* character : scene.GetSrcObjects<FbxCharacter>()) {
                WriteNamed(*mContainer, "Constraint", *character, [&] {
                    mContainer->FieldWriteS("Type", "Character");
                    mContainer->FieldWriteB("MultiLayer", true);
                    mContainer->FieldWriteS("Flags", "Active");
                    mContainer->FieldWriteS("Description", "Character");
                });
            }
        });
    });
}

void FbxWriterFbx5_Impl::WritePose(FbxScene& scene) {
    for (const FbxPose* pose : scene.GetSrcObjects<FbxPose>()) {
        WriteNamed(*mContainer, "Pose", *pose, [&] {
            // The type has just two values here, so a pose that is not a bind pose goes out as a
            // rest pose.
            mContainer->FieldWriteS("Type", pose->IsBindPose() ? "BindPose" : "RestPose");
            WritePoseNodes(*mContainer, *pose, scene);
        });
    }
}

// These share the record name "Pose" with what WritePose writes; the Type field is what tells the
// two apart.
void FbxWriterFbx5_Impl::WriteCharacterPose(FbxScene& scene) {
    for (const FbxCharacterPose* pose : scene.GetSrcObjects<FbxCharacterPose>()) {
        WriteNamed(*mContainer, "Pose", *pose, [&] {
            mContainer->FieldWriteS("Type", "CharacterPose");
            WriteBlock(*mContainer, "PoseScene", [&] {
                // The PoseScene block is there even when the pose has no scene, and is then empty.
                if (FbxScene* poseScene = pose->GetPoseScene())
                    WriteOldPoseScene(*mContainer, *poseScene, mIOSettings);
            });
        });
    }
}

}  // namespace fbxsdk
