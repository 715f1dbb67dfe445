/*
 * Gives each plug its reference properties from one table built at compile time: the links by
 * rising id, then the effectors. Each row's tag carries the id, while the getters find a property
 * by its distance from the first link.
 */
#include "fbxsdk/rigging/fbxcontrolsetplug.h"

#include <algorithm>
#include <array>

#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

using Nodes = FbxCharacterNodes;

constexpr bool HasProperty(int id) {
    const bool isHelper = id >= Nodes::eHipsTranslation && id <= Nodes::eGameModeParentRightElbowRoll;
    return !isHelper && id != Nodes::eLeftHandFloorContact && id != Nodes::eRightHandFloorContact;
}

constexpr auto kReferences = [] {
    constexpr const char* kNodeNames[] = {
#define FBX_CHARACTER_NODE(name, group, index, version) #name,
#include "fbxsdk/rigging/fbxcharacternodes.inc"
#undef FBX_CHARACTER_NODE
    };
    constexpr const char* kEffectorNames[] = {
#define FBX_EFFECTOR_NODE(name) #name "Effector",
#include "fbxsdk/rigging/fbxeffectornodes.inc"
#undef FBX_EFFECTOR_NODE
    };
    std::array<FbxReferenceRow, FbxControlSetPlug::kLinkCount + FbxEffector::eNodeIdCount> rows{};
    auto row = rows.begin();
    for (int id = 0; id < Nodes::eNodeIdCount; ++id) {
        if (HasProperty(id)) *row++ = {kNodeNames[id], Nodes::kFirstTag + id};
    }
    for (int id = 0; id < FbxEffector::eNodeIdCount; ++id)
        *row++ = {kEffectorNames[id], Nodes::kFirstTag + id};
    return rows;
}();
// There are 221 + 44 = 265 rows. Were HasProperty to pass only 220 nodes, the effectors would end
// one row early and leave the last name null; one node too many would write past the array, which
// a constant expression can't do.
static_assert(kReferences.back().name &&
              kReferences[FbxControlSetPlug::kLinkCount].userTag == Nodes::kFirstTag);

}  // namespace

void FbxControlSetPlug::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxControlSetPlug::UseAxis>, "UseAxis", &FbxBoolDT, true},
        {FbxMember<&FbxControlSetPlug::ControlSetType>,
         "ControlSetType",
         &FbxEnumDT,
         FbxControlSet::eNode,
         0,
         {"Node", "FK IK", "IK Only"}},
        {FbxMember<&FbxControlSetPlug::Character>, "Character", &FbxReferenceObjectDT},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxControlSetPlug::Construct(const FbxObject* from) {
    FbxObject::Construct(from);
    mFirstLink = FbxAddReferences(*this, kReferences);
}

// Counts on the references having consecutive ids in one page, in the order of the table. The
// index isn't checked.
FbxProperty FbxControlSetPlug::GetLinkProperty(int index) const {
    const FbxPropertyHandle& first = mFirstLink.GetHandle();
    return FbxProperty(FbxPropertyHandle(first.GetPage(), first.GetId() + index));
}

// Effector 0 is 221 places behind the first link.
FbxProperty FbxControlSetPlug::GetEffectorProperty(int index) const {
    return GetLinkProperty(kLinkCount + index);
}

// Links and effectors both count their tags from kFirstTag, so link 0 and effector 0 give the same
// id: the caller has to know which kind it holds.
int FbxControlSetPlug::GetIdOf(const FbxProperty& property) {
    return property.GetHandle().GetUserTag() - Nodes::kFirstTag;
}

FbxStringList FbxControlSetPlug::GetTypeFlags() const {
    return {"ControlSetPlug"};
}

}  // namespace fbxsdk
