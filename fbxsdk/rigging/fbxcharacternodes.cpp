/*
 * Translates between the ids, names and groups of character nodes with tables that are built at
 * compile time. The rows come from the same list as the enum, so an id is also the index of its
 * row. Two further tables are derived from them: the ids laid out group by group, and the ids
 * sorted by name for a binary search. A name leads to an id and from there to a group and index,
 * while a group and index lead to an id and its row.
 */
#include "fbxsdk/rigging/fbxcharacternodes.h"

#include <algorithm>
#include <array>
#include <cassert>
#include <string_view>

namespace fbxsdk {

namespace {

// One row of the list. mIndex is the place within the group and says nothing about the place in
// the table.
struct Node {
    const char* mName;
    int mGroup;  // -1 for none
    int mIndex;
    int mVersion;
};

constexpr Node kNodes[] = {
#define FBX_CHARACTER_NODE(name, group, index, version) {#name, group, index, version},
#include "fbxsdk/rigging/fbxcharacternodes.inc"
#undef FBX_CHARACTER_NODE
};
constexpr int kNodeCount = FbxCharacterNodes::eNodeIdCount;
// Ties the rows to the enum, as every lookup by id relies on the two running in step.
static_assert(std::size(kNodes) == kNodeCount && kNodeCount == 241);

constexpr int kGroupCount = FbxCharacterNodes::eGroupIdCount;

// The elements of all groups one after another, and where each group starts.
struct Groups {
    std::array<short, kNodeCount> mElements{};
    // The extra entry holds the end of the last group, so a count is the difference of two
    // neighbours for every group.
    std::array<short, kGroupCount + 1> mStarts{};
};

constexpr Groups MakeGroups() {
    Groups groups;
    for (const Node& node : kNodes) {
        // Counted one place further up, so that the running sum below yields starts. Groups of 3
        // and 2 nodes give 0, 3, 2 and then 0, 3, 5.
        if (node.mGroup >= 0) ++groups.mStarts[node.mGroup + 1];
    }
    for (int group = 0; group < kGroupCount; ++group)
        groups.mStarts[group + 1] += groups.mStarts[group];
    for (int id = 0; id < kNodeCount; ++id) {
        const Node& node = kNodes[id];
        // The place comes from the row's own index, so the rows of a group may stand in any order.
        // With those starts, index 1 of the second group lands at 3 + 1 = 4.
        if (node.mGroup >= 0) groups.mElements[groups.mStarts[node.mGroup] + node.mIndex] = short(id);
    }
    return groups;
}
constexpr Groups kGroups = MakeGroups();
// One less than the number of nodes, because one of them is in no group.
static_assert(kGroups.mStarts[kGroupCount] == 240);

// The ids in the order of their names.
constexpr std::array<short, kNodeCount> kByName = [] {
    std::array<short, kNodeCount> ids{};
    for (int id = 0; id < kNodeCount; ++id)
        ids[id] = short(id);
    std::sort(ids.begin(), ids.end(), [](int a, int b) {
        // Compares the characters, not the pointers. The binary search by name needs exactly this
        // order.
        return std::string_view(kNodes[a].mName) < std::string_view(kNodes[b].mName);
    });
    return ids;
}();

}  // namespace

bool FbxCharacterNodes::GetCharacterNodeNameFromNodeId(ENodeId id, const char*& name) {
    if (!IsNodeId(id)) return false;
    name = kNodes[id].mName;
    return true;
}

bool FbxCharacterNodes::GetCharacterNodeIdFromNodeName(const char* name, ENodeId& id) {
    if (!name) return false;
    const std::string_view wanted(name);
    const auto found = std::lower_bound(kByName.begin(), kByName.end(), wanted,
                                        [](int a, std::string_view b) { return kNodes[a].mName < b; });
    // The search stops at the first name that isn't less than the wanted one, which may be a
    // different name or the end.
    if (found == kByName.end() || kNodes[*found].mName != wanted) return false;
    id = static_cast<ENodeId>(*found);
    return true;
}

int FbxCharacterNodes::GetCharacterGroupCount(EGroupId group) {
    return kGroups.mStarts[group + 1] - kGroups.mStarts[group];
}

FbxCharacterNodes::ENodeId FbxCharacterNodes::GetCharacterGroupElementByIndex(EGroupId group, int index) {
    // An index past the group's end would land among the elements of the next group. The assert is
    // gone in builds with NDEBUG, so callers keep to the count.
    assert(index >= 0 && index < GetCharacterGroupCount(group));
    return static_cast<ENodeId>(kGroups.mElements[kGroups.mStarts[group] + index]);
}

const char* FbxCharacterNodes::GetCharacterGroupNameByIndex(EGroupId group, int index) {
    return kNodes[GetCharacterGroupElementByIndex(group, index)].mName;
}

int FbxCharacterNodes::GetCharacterGroupVersionByIndex(EGroupId group, int index) {
    return kNodes[GetCharacterGroupElementByIndex(group, index)].mVersion;
}

bool FbxCharacterNodes::FindCharacterGroupIndexByName(const char* name, bool upToGroup, EGroupId& group,
                                                      int& index) {
    ENodeId id;
    if (!GetCharacterNodeIdFromNodeName(name, id)) return false;
    // Here group is still the caller's limit; the next call overwrites it with the result. A node
    // without a group passes this test and fails there.
    if (upToGroup && kNodes[id].mGroup > group) return false;
    return GetCharacterGroupIndexByElement(id, group, index);
}

bool FbxCharacterNodes::GetCharacterGroupIndexByElement(ENodeId id, EGroupId& group, int& index) {
    if (!IsNodeId(id) || kNodes[id].mGroup < 0) return false;
    group = static_cast<EGroupId>(kNodes[id].mGroup);
    index = kNodes[id].mIndex;
    return true;
}

bool FbxCharacterNodes::GetCharacterGroupVersionByElement(ENodeId id, int& version) {
    if (!IsNodeId(id)) return false;
    version = kNodes[id].mVersion;
    return true;
}

}  // namespace fbxsdk
