// The records of characters, their control sets and their poses. The reader's side is
// fbxreaderfbx7_characters.cpp.
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/fileio/fbx/fbxcharacterrecords.h"
#include "fbxsdk/fileio/fbx/fbxnodeproperties.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"

namespace fbxsdk {

// A character and a character pose share WriteCharacter: the character's own record passes no pose
// names and so gets its links as connections, while WritePoseScene passes names and gets links by
// name. The properties go out ahead of the fixed fields and links that WriteCharacter adds.
bool FbxWriterFbx7_Impl::WriteFbxObject(FbxCharacter* character) {
    return WriteRecord(character, "Constraint", [&] {
        mContainer->FieldWriteS("Type", character->GetTypeName());
        mContainer->FieldWriteI("MultiLayer", 0);
        // A legacy character goes out without the field, not with a zero in it.
        if (!character->IsLegacy()) mContainer->FieldWriteI("Version", character->GetVersion());
        WriteObjectPropertiesAndFlags(character);
        WriteCharacter(*character, mScene, nullptr);
    });
}

void FbxWriterFbx7_Impl::WriteCharacter(FbxCharacter& character, const FbxScene* scene,
                                        const FbxPoseNodeNames* poseNodes) {
    mContainer->FieldWriteI("CHARACTERIZE", 1);
    mContainer->FieldWriteI("LOCK_XFORM", 0);
    mContainer->FieldWriteI("LOCK_PICK", 0);
    WriteCharacterLinks(*mContainer, character, scene,
                        poseNodes ? EFbxCharacterLinks::ePose : EFbxCharacterLinks::eConnected, poseNodes);
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxControlSetPlug* plug) {
    return WriteRecord(plug, "ControlSetPlug", [&] {
        mContainer->FieldWriteS("Type", plug->GetTypeName());
        mContainer->FieldWriteI("MultiLayer", 0);
        WriteObjectPropertiesAndFlags(plug);
    });
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxCharacterPose* pose) {
    return WriteRecord(pose, "Pose", [&] {
        // The class has none: these are the user's own.
        WriteObjectProperties(pose);
        // The block is written even for a pose without a scene, and is then empty.
        WriteBlock(*mContainer, "PoseScene", [&] {
            if (pose->GetPoseScene()) WritePoseScene(*pose);
        });
    });
}

void FbxWriterFbx7_Impl::WritePoseScene(FbxCharacterPose& pose) {
    FbxScene& scene = *pose.GetPoseScene();
    // Below this version the whole pose scene is written in the old form. From it on, only the
    // nodes under the root and the character are written, and only if the pose has both; with one
    // of them missing, the block stays empty.
    if (GetFbxVersion() < kFirstFbxVersionWithPoseNodes) {
        WriteOldPoseScene(*mContainer, scene, mIOSettings);
    } else if (pose.GetCharacter() && pose.GetRootNode()) {
        // One set of names serves the nodes' "Parent" fields and the character's links, so that
        // both refer to a node in the same way.
        const FbxPoseNodeNames names(*pose.GetRootNode());
        WritePoseNodes(*pose.GetRootNode(), names);
        WriteCharacter(*pose.GetCharacter(), &scene, &names);
    }
}

void FbxWriterFbx7_Impl::WritePoseNodeProperties(const FbxNode& node) {
    // Other programs take these three by their places, and pass over what stands behind them.
    WriteProperty(node.LclTranslation);
    WriteProperty(node.LclRotation);
    WriteProperty(node.LclScaling);
    const FbxProperty others[] = {node.RotationActive, node.RotationSpaceForLimitOnly,
                                  node.PreRotation,    node.PostRotation,
                                  node.RotationOrder,  node.RotationOffset,
                                  node.RotationPivot,  node.ScalingOffset,
                                  node.ScalingPivot,   node.InheritType};
    // A node of which only PreRotation was changed gets four properties: the three above, whatever
    // their values, and this one.
    for (const FbxProperty& property : others) {
        if (!FbxProperty::HasDefaultValue(property)) WriteProperty(property);
    }
}

void FbxWriterFbx7_Impl::WritePoseNodes(FbxNode& root, const FbxPoseNodeNames& names) {
    // Counts all descendants but not the root, as the walk below does: a root with two children,
    // one of which has a child itself, gives 3 and three "PoseNode" blocks.
    const int count = root.GetChildCount(true);
    if (count == 0) return;
    mContainer->FieldWriteI("NbPoseNodes", count);
    FbxWalkNodes(&root, [&](FbxNode& node) {
        // The root gets no block, but the walk has to go on to what is below it. Its name still
        // appears, as the "Parent" of its direct children.
        if (&node == &root) return true;
        WriteBlock(*mContainer, "PoseNode", [&] {
            mContainer->FieldWriteS("Node", node.GetName());
            names.Write(*mContainer, "Parent", *node.GetParent());
            FbxWriteWithPivotsAndLimits(node, [&] { WritePoseNodeProperties(node); });
        });
        return true;
    });
}

}  // namespace fbxsdk
