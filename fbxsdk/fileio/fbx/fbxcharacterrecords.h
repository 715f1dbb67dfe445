// The records of a character's links, whose form is the same in files of all versions: single ones, and
// groups that name the nodes of the character. Scenes connect the nodes to the links; the scene of a
// character pose has no connections in a file, so there the links name their nodes.
#pragma once

#include <functional>

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

// Into the open block. With the scene of a pose, links name their nodes, and those with nothing but offsets
// count, too: not every program names the nodes.
void WriteCharacterLinks(FbxIO& container, FbxCharacter& character, const FbxScene* scene, bool isPose);

// From the open block. `findNode` answers the node of a name, or null; without it the links get their nodes
// elsewhere.
void ReadCharacterLinks(FbxIO& container, FbxCharacter& character,
                        const std::function<FbxNode*(const char* name)>& findNode = {});

// Files below version 7.3 hold the scene of a character pose as an old document inside the open block. Only
// nodes and the character count there. `settings` are left as they were.
bool WriteOldPoseScene(FbxIO& container, FbxScene& scene, FbxIOSettings* settings);
bool ReadOldPoseScene(FbxIO& container, FbxScene& scene, FbxIOSettings* settings);

// Once all connections are made: turns legacy values, and fills the control sets from their plugs.
void FixReadCharacters(FbxScene& scene, bool isLegacy);

}  // namespace fbxsdk
