// The records of characters, their control sets and their poses. The writer's side is
// fbxwriterfbx7_characters.cpp.
#include <string>
#include <unordered_map>
#include <vector>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/fileio/fbx/fbxcharacterrecords.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"

namespace fbxsdk {

// The properties come first because the lock records read after them overwrite LockXForm and
// LockPick. The character's links come last.
bool FbxReaderFbx7_Impl::ReadCharacter(FbxCharacter* character) {
    character->SetVersion(mContainer->FieldReadI("Version"));
    ReadPropertiesAndFlags(character);
    // These records win over the properties.
    character->LockXForm.Set(mContainer->FieldReadB("LOCK_XFORM"));
    character->LockPick.Set(mContainer->FieldReadB("LOCK_PICK"));
    ReadCharacterLinks(*mContainer, *character);
    return true;
}

bool FbxReaderFbx7_Impl::ReadCharacterPose(FbxCharacterPose* pose) {
    ReadPropertiesAndFlags(pose);
    FbxScene* scene = pose->GetPoseScene();
    // Stays false when the record has no "PoseScene" block, because the code below then never
    // runs. A block in the newer form counts as read once it is entered, however few nodes it
    // holds; the older form reports its own result.
    bool isRead = false;
    InBlock(*mContainer, "PoseScene", [&] {
        isRead = true;
        if (mContainer->GetFileVersionNumber() < kFirstFbxVersionWithPoseNodes) {
            isRead = ReadOldPoseScene(*mContainer, *scene, mIOSettings);
        } else {
            ReadPoseScene(*pose);
        }
    });
    return isRead;
}

void FbxReaderFbx7_Impl::ReadPoseScene(FbxCharacterPose& pose) {
    // A node's place is its position in the file plus one, since the root node takes place 0. A
    // parent number of 2 therefore means the second "PoseNode" record.
    std::vector<FbxNode*> places{pose.GetRootNode()};
    // The latest of a name. The root node has this one whatever it is called.
    constexpr const char* kRootName = "RootNode";
    std::unordered_map<std::string, FbxNode*> nodes{{kRootName, pose.GetRootNode()}};
    // Must be called while the record that holds the reference is current and its name has been
    // read, because a number that follows the name decides. The name counts only without a number.
    // A negative number turns into a huge unsigned one, so the single comparison with the size
    // rejects it too.
    const auto find = [&](const char* name) {
        if (mContainer->FieldReadGetRemain() > 0) {
            const auto place = static_cast<std::size_t>(mContainer->FieldReadI());
            return place < places.size() ? places[place] : nullptr;
        }
        const auto found = nodes.find(name);
        return found == nodes.end() ? nullptr : found->second;
    };
    const auto readNode = [&] {
        const std::string name = mContainer->FieldReadS("Node");
        FbxNode* parent = nullptr;
        // Only nodes already read can be found, so a parent has to precede its children in the
        // file. One that isn't found leaves the node below the root node.
        InRecord(*mContainer, "Parent", [&] { parent = find(FbxString(mContainer->FieldReadS())); });
        FbxNode* node = FbxNode::Create(pose.GetPoseScene(), name.c_str());
        InRecords(*mContainer, kFbx7Property, [&] { ReadProperty(node); });
        node->UpdatePivotsAndLimitsFromProperties();
        (parent ? parent : pose.GetRootNode())->AddChild(node);
        places.push_back(node);
        // A later node of the same name replaces the earlier one for the look-ups that follow,
        // while both keep their places.
        if (name != kRootName) nodes[name] = node;
    };
    const int count = mContainer->FieldReadI("NbPoseNodes");
    for (int i = 0; i < count; ++i) {
        // The stored count is only an upper limit: the first missing record ends the loop.
        if (!InRecord(*mContainer, "PoseNode", [&] { InBlock(*mContainer, readNode); })) break;
    }
    // Comes after all nodes, since links may name any of them, and uses the same look-up so that
    // they lead to the nodes of this pose.
    if (FbxCharacter* character = pose.GetCharacter()) ReadCharacterLinks(*mContainer, *character, find);
}

}  // namespace fbxsdk
