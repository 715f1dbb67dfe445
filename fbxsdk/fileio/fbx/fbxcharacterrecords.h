// The records of a character's links, whose form is the same in files of all versions: single ones, and
// groups that name the nodes of the character. Scenes connect the nodes to the links; the scene of a
// character pose has no connections in a file, and neither has one before version 6: there the links name
// their nodes.
#pragma once

#include <functional>
#include <iterator>
#include <span>
#include <string>
#include <unordered_map>
#include <unordered_set>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/rigging/fbxcharacternodes.h"

namespace fbxsdk {

class FbxTemporaryChanges;

// The records that hold groups of links.
struct FbxCharacterGroupRecord {
    const char* mName;
    FbxCharacterNodes::EGroupId mGroup;
};
inline constexpr FbxCharacterGroupRecord kFbxCharacterGroups[] = {
    {"BASE", FbxCharacterNodes::eBaseGroup},
    {"AUXILIARY", FbxCharacterNodes::eAuxiliaryGroup},
    {"SPINE", FbxCharacterNodes::eSpineGroup},
    {"NECK", FbxCharacterNodes::eNeckGroup},
    {"ROLL", FbxCharacterNodes::eRollGroup},
    {"SPECIAL", FbxCharacterNodes::eSpecialGroup},
    {"LEFTHAND", FbxCharacterNodes::eLeftHandGroup},
    {"RIGHTHAND", FbxCharacterNodes::eRightHandGroup},
    {"LEFTFOOT", FbxCharacterNodes::eLeftFootGroup},
    {"RIGHTFOOT", FbxCharacterNodes::eRightFootGroup},
    {"PROPS", FbxCharacterNodes::ePropsGroup},
    {"GAMEMODEPARENT", FbxCharacterNodes::eGameModeParentGroup},
};
// Those that control sets have, too: all but the last two.
inline constexpr std::span kFbxControlSetGroups =
    std::span(kFbxCharacterGroups).first<std::size(kFbxCharacterGroups) - 2>();

// The last version of characters whose nodes files before version 6 list even without a link.
inline constexpr int kFbxLastListedCharacterVersion = 4000;

// How the nodes of a pose's scene are named in a file: where a name leads to several nodes, the place in the
// list of nodes follows it, in which the root node is the first. Valid until the nodes change.
class FbxPoseNodeNames {
public:
    explicit FbxPoseNodeNames(FbxNode& root);
    // A record that means the node.
    void Write(FbxIO& container, const char* record, const FbxNode& node) const;

private:
    std::unordered_map<const FbxNode*, int> mPlaces;
    std::unordered_set<std::string> mSharedNames;
};

// How links are written: those of a scene that connects the nodes, or those that name them, in the scene of a
// pose or in a file before version 6. There links with nothing but offsets count, too, as not every program
// names the nodes.
enum class EFbxCharacterLinks { eConnected, ePose, eBeforeVersion6 };

// Into the open block. Only the links of a pose need the names.
void WriteCharacterLinks(FbxIO& container, FbxCharacter& character, const FbxScene* scene,
                         EFbxCharacterLinks form, const FbxPoseNodeNames* poseNodes = nullptr);

// From the open block. `findNode` answers the node of a name, or null, and may read what follows the name;
// without it the links get their nodes elsewhere.
void ReadCharacterLinks(FbxIO& container, FbxCharacter& character,
                        const std::function<FbxNode*(const char* name)>& findNode = {});
// Calls `read` in the block of each link of the open group, with the node of the character that it stands
// for.
void ReadCharacterGroup(FbxIO& container, FbxCharacterNodes::EGroupId group,
                        const std::function<void(FbxCharacterNodes::ENodeId)>& read);

// Files below version 7.3 hold the scene of a character pose as an old document inside the open block. Only
// nodes and the character count there. `settings` are left as they were.
bool WriteOldPoseScene(FbxIO& container, FbxScene& scene, FbxIOSettings* settings);
bool ReadOldPoseScene(FbxIO& container, FbxScene& scene, FbxIOSettings* settings);

// Turns the values that older characters count the other way round, with their animation, until the changes
// are undone.
void MakeCharacterLegacy(FbxCharacter& character, FbxTemporaryChanges& changes);
// The same for characters that were read.
void TurnLegacyCharacters(const FbxScene& scene);
// Once all connections are made: fills the control sets from their plugs.
void FillControlSets(const FbxScene& scene);

}  // namespace fbxsdk
