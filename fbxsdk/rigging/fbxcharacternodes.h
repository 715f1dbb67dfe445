// The nodes that a character can bind to nodes of a scene: 241 of them, with the names and the groups by
// which files address them. All of it is constant.
#pragma once

namespace fbxsdk {

struct FbxCharacterNodes {
    enum ENodeId : int {
#define FBX_CHARACTER_NODE(name, group, index, version) e##name,
#include "fbxsdk/rigging/fbxcharacternodes.inc"
#undef FBX_CHARACTER_NODE
        eNodeIdCount
    };

    enum EGroupId : int {
        eBaseGroup,
        eAuxiliaryGroup,
        eSpineGroup,
        eRollGroup,
        eSpecialGroup,
        eLeftHandGroup,
        eRightHandGroup,
        ePropsGroup,
        eGameModeParentGroup,
        eNeckGroup,
        eLeftFootGroup,
        eRightFootGroup,
        eFloorContactGroup,
        eGroupIdCount
    };

    // A property that stands for a node, or for an effector of a control set, has this user tag plus the id.
    static constexpr int kFirstTag = 1000;

    static constexpr bool IsNodeId(int id) {
        return id >= 0 && id < eNodeIdCount;
    }

    // By id and by exact name. False, with the output left alone, for an unknown one.
    static bool GetCharacterNodeNameFromNodeId(ENodeId id, const char*& name);
    static bool GetCharacterNodeIdFromNodeName(const char* name, ENodeId& id);

    // The elements of a group; the index must be below the group's count.
    static int GetCharacterGroupCount(EGroupId group);
    static ENodeId GetCharacterGroupElementByIndex(EGroupId group, int index);
    static const char* GetCharacterGroupNameByIndex(EGroupId group, int index);
    static int GetCharacterGroupVersionByIndex(EGroupId group, int index);

    // Where a node lies. "Reference" lies in no group. False, with the outputs left alone, when it isn't
    // found. With `upToGroup` only the groups up to the given one count.
    static bool FindCharacterGroupIndexByName(const char* name, bool upToGroup, EGroupId& group, int& index);
    static bool GetCharacterGroupIndexByElement(ENodeId id, EGroupId& group, int& index);
    // The version that first had the node.
    static bool GetCharacterGroupVersionByElement(ENodeId id, int& version);
};

}  // namespace fbxsdk
