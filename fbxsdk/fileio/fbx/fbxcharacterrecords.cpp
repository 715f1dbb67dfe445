/*
 * Writes and reads a character's links to nodes as nested records, carries the scenes of character
 * poses within the container of another file, and prepares characters for a legacy save or
 * completes them after a load. Writer and reader of links share the tables of records, and the
 * form of the links decides which of them are written. Pose scenes go through a whole exporter or
 * importer of their own, while some options are off and the container counts as an old one. What
 * is changed only for the time of a save or load is noted in an FbxTemporaryChanges before it
 * changes.
 */
#include "fbxsdk/fileio/fbx/fbxcharacterrecords.h"

#include <initializer_list>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbxtemporarychanges.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/objects/fbxweakptr.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"

namespace fbxsdk {

namespace {

using NodeId = FbxCharacter::ENodeId;
using GroupId = FbxCharacter::EGroupId;

// A link that has a block under its own record name, unlike those of groups, which are all called
// LINK.
struct SingleLink {
    const char* mRecord;
    NodeId mNode;
};
constexpr SingleLink kSingleLinks[] = {
    {"REFERENCE", FbxCharacter::eReference},
    {"LEFT_FLOOR", FbxCharacter::eLeftFloorContact},
    {"RIGHT_FLOOR", FbxCharacter::eRightFloorContact},
    {"LEFT_HANDFLOOR", FbxCharacter::eLeftHandFloorContact},
    {"RIGHT_HANDFLOOR", FbxCharacter::eRightHandFloorContact},
};

// An offset of a link: its value, the property that may hold it as well, and its three records.
struct LinkOffset {
    // Pointers to members let one loop handle all offsets of whatever link is at hand.
    FbxVector4 FbxCharacterLink::*mValue;
    FbxProperty FbxCharacterLink::*mProperty;
    const char* mRecords[3];
    // What the reader takes for an axis without a record. Scaling needs 1 here, as 0 would shrink
    // everything to nothing.
    double mDefault;
};
const LinkOffset kLinkOffsets[] = {
    {&FbxCharacterLink::mTranslationOffset,
     &FbxCharacterLink::mTranslationOffsetProperty,
     {"TOFFSETX", "TOFFSETY", "TOFFSETZ"},
     0.0},
    {&FbxCharacterLink::mRotationOffset,
     &FbxCharacterLink::mRotationOffsetProperty,
     {"ROFFSETX", "ROFFSETY", "ROFFSETZ"},
     0.0},
    {&FbxCharacterLink::mScalingOffset,
     &FbxCharacterLink::mScalingOffsetProperty,
     {"SOFFSETX", "SOFFSETY", "SOFFSETZ"},
     1.0},
    {&FbxCharacterLink::mParentRotationOffset,
     &FbxCharacterLink::mParentRotationOffsetProperty,
     {"PARENTROFFSETX", "PARENTROFFSETY", "PARENTROFFSETZ"},
     0.0},
};

// -- Writing --

class LinkWriter {
public:
    // `poseNodes` may be null; then only the form before version 6 names nodes in the records.
    LinkWriter(FbxIO& container, FbxCharacter& character, const FbxScene* scene, EFbxCharacterLinks form,
               const FbxPoseNodeNames* poseNodes)
        : mContainer(container), mCharacter(character), mScene(scene), mForm(form), mPoseNodes(poseNodes) {}

    // The block itself is written in any case, and may stay empty; just its content depends on the
    // link and the form.
    void WriteSingle(const SingleLink& single) {
        WriteBlock(mContainer, single.mRecord, [&] {
            if (IsWritten(single.mNode) || mForm == EFbxCharacterLinks::eBeforeVersion6)
                WriteLink(single.mNode);
        });
    }

    void WriteGroup(const FbxCharacterGroupRecord& record) {
        const GroupId group = record.mGroup;
        // In the old form, elements up to that character version get a LINK even if there is
        // nothing to tell about them. Later elements, and those in the other forms, need something
        // that IsWritten accepts.
        const auto isListed = [&](int i) {
            return mForm == EFbxCharacterLinks::eBeforeVersion6 &&
                   FbxCharacter::GetCharacterGroupVersionByIndex(group, i) <= kFbxLastListedCharacterVersion;
        };
        WriteBlock(mContainer, record.mName, [&] {
            for (int i = 0; i < FbxCharacter::GetCharacterGroupCount(group); ++i) {
                const NodeId id = FbxCharacter::GetCharacterGroupElementByIndex(group, i);
                if (!IsWritten(id) && !isListed(i)) continue;
                WriteBlock(mContainer, "LINK", FbxCharacter::GetCharacterGroupNameByIndex(group, i),
                           [&] { WriteLink(id); });
            }
        });
    }

private:
    bool HasNode(const FbxCharacterLink& link) const {
        if (!link.mNode) return false;
        // Connections also lead to the nodes of other scenes in the file, names don't.
        return mForm == EFbxCharacterLinks::eConnected || link.mNode->GetScene() == mScene;
    }

    // A link that GetCharacterLink finds counts by its node or its template name alone, whatever
    // its offsets are. For the others the stored offsets and the rotation space decide, but not in
    // the connected form.
    bool IsWritten(NodeId id) const {
        FbxCharacterLink link;
        if (mCharacter.GetCharacterLink(id, &link)) return HasNode(link) || !link.mTemplateName.IsEmpty();
        if (mForm == EFbxCharacterLinks::eConnected) return false;
        const FbxCharacterLink& offsets = *mCharacter.GetCharacterLinkPtr(id);
        // The comparison is with a newly made link, so that the starting values of the class
        // decide what counts as untouched.
        for (const LinkOffset& offset : kLinkOffsets) {
            if (offsets.*offset.mValue != FbxCharacterLink().*offset.mValue) return true;
        }
        return offsets.mHasRotationSpace;
    }

    void WriteLink(NodeId id) {
        FbxCharacterLink& link = *mCharacter.GetCharacterLinkPtr(id);
        // The node is tested again, as a link can also come here for its template name, its
        // offsets or its place in an old list.
        if (mForm == EFbxCharacterLinks::eBeforeVersion6 && HasNode(link))
            mContainer.FieldWriteS("MODEL", link.mNode->GetNameWithNameSpacePrefix());
        if (mPoseNodes && HasNode(link)) mPoseNodes->Write(mContainer, "MODEL", *link.mNode);
        if (!link.mTemplateName.IsEmpty()) mContainer.FieldWriteS("NAME", link.mTemplateName);
        for (const LinkOffset& offset : kLinkOffsets) {
            const FbxProperty& property = link.*offset.mProperty;
            // A valid property wins over the plain value and is copied into it. This is the
            // character's own link, so writing can change it.
            if (property.IsValid()) link.*offset.mValue = property.Get<FbxDouble3>();
            for (int axis = 0; axis < 3; ++axis)
                mContainer.FieldWriteD(offset.mRecords[axis], (link.*offset.mValue)[axis]);
        }
        // The block's presence stands for the flag: ReadRotationSpace sets mHasRotationSpace by
        // whether it finds the record.
        if (link.mHasRotationSpace) WriteRotationSpace(link);
    }

    void WriteRotationSpace(const FbxCharacterLink& link) {
        const FbxLimits& limits = link.mRotationLimits;
        WriteBlock(mContainer, "ROTATIONSPACE", [&] {
            mContainer.FieldWrite3D("PRE", link.mPreRotation.Buffer());
            mContainer.FieldWrite3D("POST", link.mPostRotation.Buffer());
            mContainer.FieldWriteD("AXISLEN", link.mAxisLength);
            mContainer.FieldWriteI("ORDER", link.mRotationOrder);
            mContainer.FieldWriteI("XMINENABLE", limits.GetMinXActive());
            mContainer.FieldWriteI("YMINENABLE", limits.GetMinYActive());
            mContainer.FieldWriteI("ZMINENABLE", limits.GetMinZActive());
            mContainer.FieldWriteI("XMAXENABLE", limits.GetMaxXActive());
            mContainer.FieldWriteI("YMAXENABLE", limits.GetMaxYActive());
            mContainer.FieldWriteI("ZMAXENABLE", limits.GetMaxZActive());
            mContainer.FieldWrite3D("MIN", limits.GetMin().Buffer());
            mContainer.FieldWrite3D("MAX", limits.GetMax().Buffer());
        });
    }

    FbxIO& mContainer;
    FbxCharacter& mCharacter;
    const FbxScene* mScene;
    EFbxCharacterLinks mForm;
    const FbxPoseNodeNames* mPoseNodes;
};

// -- Reading --

void ReadRotationSpace(FbxIO& container, FbxCharacterLink& link) {
    link.mHasRotationSpace = InRecord(container, "ROTATIONSPACE", [&] {
        InBlock(container, [&] {
            // Without a PRE or POST record the link keeps the rotation that it has.
            InRecord(container, "PRE", [&] { container.FieldRead3D(link.mPreRotation.Buffer()); });
            InRecord(container, "POST", [&] { container.FieldRead3D(link.mPostRotation.Buffer()); });
            link.mAxisLength = container.FieldReadD("AXISLEN");
            link.mRotationOrder = container.FieldReadI("ORDER");
            const auto isOn = [&container](const char* name) { return container.FieldReadI(name) != 0; };
            FbxLimits& limits = link.mRotationLimits;
            limits.SetMinActive(isOn("XMINENABLE"), isOn("YMINENABLE"), isOn("ZMINENABLE"));
            limits.SetMaxActive(isOn("XMAXENABLE"), isOn("YMAXENABLE"), isOn("ZMAXENABLE"));
            FbxDouble3 bound(0.0, 0.0, 0.0);
            container.FieldRead3D("MIN", bound.Buffer());
            limits.SetMin(bound);
            container.FieldRead3D("MAX", bound.Buffer());
            limits.SetMax(bound);
        });
    });
}

class LinkReader {
public:
    // Keeps a reference to `findNode`, which must therefore outlive the reader. An empty function
    // is allowed and leaves the nodes alone.
    LinkReader(FbxIO& container, FbxCharacter& character,
               const std::function<FbxNode*(const char*)>& findNode)
        : mContainer(container), mCharacter(character), mFindNode(findNode) {}

    void ReadLink(NodeId id) {
        FbxCharacterLink& link = *mCharacter.GetCharacterLinkPtr(id);
        // Without a name in the file the link keeps the one it has, whereas the offsets below fall
        // back to their defaults.
        if (const FbxString name = mContainer.FieldReadS("NAME"); !name.IsEmpty()) {
            link.mTemplateName = name;
            if (link.mTemplateNameProperty.IsValid()) link.mTemplateNameProperty.Set(name);
        }
        for (const LinkOffset& offset : kLinkOffsets) {
            FbxVector4& value = link.*offset.mValue;
            for (int axis = 0; axis < 3; ++axis)
                value[axis] = mContainer.FieldReadD(offset.mRecords[axis], offset.mDefault);
            FbxProperty& property = link.*offset.mProperty;
            // Value and property must agree after a read, because WriteLink prefers the property
            // and would otherwise save what it held before.
            if (property.IsValid()) property.Set(FbxDouble3(value[0], value[1], value[2]));
        }
        ReadRotationSpace(mContainer, link);
        if (!mFindNode) return;
        // Works on a copy, so that the stored link keeps its node unless another is found. The
        // copy is made after the offsets and the rotation space were read, as SetCharacterLink
        // gets all of them with the node.
        FbxCharacterLink bound = link;
        bound.mNode = nullptr;
        InRecord(mContainer, "MODEL", [&] {
            const FbxString model = mContainer.FieldReadS();
            // An empty name alone means no node. With another value behind it, it can be a
            // nameless node: FbxPoseNodeNames writes one at place 7 as an empty name and 7. The
            // function is called while the record is open, so that it can read on.
            if (!model.IsEmpty() || mContainer.FieldReadGetRemain() > 0) bound.mNode = mFindNode(model);
        });
        if (bound.mNode) mCharacter.SetCharacterLink(id, bound);
    }

private:
    FbxIO& mContainer;
    FbxCharacter& mCharacter;
    const std::function<FbxNode*(const char*)>& mFindNode;
};

}  // namespace

FbxPoseNodeNames::FbxPoseNodeNames(FbxNode& root) {
    // An empty name means no node, and this one the root node, whatever that is called.
    std::unordered_set<std::string> names{"", "RootNode"};
    FbxWalkNodes(&root, [&](FbxNode& node) {
        // The first node of the walk is the root; the map is empty only then.
        const bool isRoot = mPlaces.empty();
        mPlaces.emplace(&node, static_cast<int>(mPlaces.size()));
        // A name that is in the set already is ambiguous. If nodes at places 3 and 5 are both
        // called Arm, the second one puts Arm among the shared names, and both are written with
        // their places. The root doesn't make its own name a shared one, but another node of that
        // name does. Places count from 0 in the order of the walk, so a reader has to count in the
        // same order.
        if (!names.insert(node.GetName()).second && !isRoot) mSharedNames.insert(node.GetName());
        return true;
    });
}

void FbxPoseNodeNames::Write(FbxIO& container, const char* record, const FbxNode& node) const {
    container.FieldWriteBegin(record);
    container.FieldWriteS(node.GetName());
    // A node that the walk didn't meet has no place and is written by its name alone.
    const auto place = mPlaces.find(&node);
    if (place != mPlaces.end() && mSharedNames.contains(node.GetName())) container.FieldWriteI(place->second);
    container.FieldWriteEnd();
}

void WriteCharacterLinks(FbxIO& container, FbxCharacter& character, const FbxScene* scene,
                         EFbxCharacterLinks form, const FbxPoseNodeNames* poseNodes) {
    LinkWriter writer(container, character, scene, form, poseNodes);
    for (const SingleLink& single : kSingleLinks)
        writer.WriteSingle(single);
    for (const FbxCharacterGroupRecord& group : kFbxCharacterGroups) {
        // This one group is left out in all forms but the oldest. ReadCharacterLinks asks for
        // every group of the table, so it needn't know the form.
        if (group.mGroup != FbxCharacter::eGameModeParentGroup || form == EFbxCharacterLinks::eBeforeVersion6)
            writer.WriteGroup(group);
    }
}

void ReadCharacterGroup(FbxIO& container, GroupId group, const std::function<void(NodeId)>& read) {
    // The prefix is taken off, since the group tables are searched by the bare name.
    const auto readName = [&container] { return FbxObject::StripPrefix(container.FieldReadS()); };
    FbxString first;
    // The first LINK decides for the whole block whether links are found by name or by place.
    InRecord(container, "LINK", [&] { first = readName(); });
    // That look moved the reading position; without going back the loop would miss the first LINK.
    container.FieldReadResetPosition();
    // Old files name no nodes: their links come in the order of the group.
    int position = 0;
    InRecords(container, "LINK", [&] {
        GroupId foundGroup = group;
        // Every LINK counts, also one that is passed over, so that those behind it keep their
        // places. Without names the third one has index 2 and is read if the group has at least
        // three elements. With names, this index and the group are only starting values, which the
        // search replaces by what it finds.
        int index = position++;
        // The named ones may belong to a group before this one.
        const bool isKnown = first.IsEmpty() ? index < FbxCharacter::GetCharacterGroupCount(group)
                                             : FbxCharacter::FindCharacterGroupIndexByName(readName(), true,
                                                                                           foundGroup, index);
        // An unknown name or a place beyond the group's end skips this LINK alone, and the rest is
        // still read.
        if (isKnown)
            InBlock(container,
                    [&] { read(FbxCharacter::GetCharacterGroupElementByIndex(foundGroup, index)); });
    });
}

void ReadCharacterLinks(FbxIO& container, FbxCharacter& character,
                        const std::function<FbxNode*(const char* name)>& findNode) {
    LinkReader reader(container, character, findNode);
    for (const SingleLink& single : kSingleLinks)
        InBlock(container, single.mRecord, [&] { reader.ReadLink(single.mNode); });
    for (const FbxCharacterGroupRecord& group : kFbxCharacterGroups) {
        InBlock(container, group.mName, [&] {
            ReadCharacterGroup(container, group.mGroup, [&](NodeId id) { reader.ReadLink(id); });
        });
    }
}

// -- The scenes of poses in old files --

namespace {

void SwitchOff(FbxTemporaryChanges& changes, const FbxIOSettings* settings, const char* group,
               std::initializer_list<const char*> names) {
    // Without settings there is nothing to switch off. `group` must end in its separator, since
    // the names are appended as they are: "Export|AdvOptGrp|Fbx|" and "Model" give
    // "Export|AdvOptGrp|Fbx|Model".
    if (!settings) return;
    for (const char* name : names)
        changes.SetNumber(settings->GetProperty(FbxString(group) + name), 0.0);
}

// Calls `transfer` while the container counts as one of a file before version 6.
template <class Transfer>
bool AsOldDocument(FbxIO& container, Transfer transfer) {
    // The guard must stand before the change, as it takes its copy of the old state when it is
    // made. It puts that back after `transfer` has returned, whatever the result, so that the
    // surrounding file goes on in its own form.
    const FbxScopeGuard restore(
        [&, wasOld = container.IsBeforeVersion6()] { container.SetIsBeforeVersion6(wasOld); });
    container.SetIsBeforeVersion6(true);
    return transfer();
}

}  // namespace

bool WriteOldPoseScene(FbxIO& container, FbxScene& scene, FbxIOSettings* settings) {
    // Declared before the exporter's guard, so it is destroyed after it: the options stay off
    // until the exporter is gone.
    FbxTemporaryChanges changes;
    SwitchOff(changes, settings, "Export|AdvOptGrp|Fbx|",
              {"Model", "Material", "Texture", "Shape", "Gobo", "Pivot", "Animation", "Global_Settings",
               "EMBEDDED"});
    FbxExporter* exporter = FbxExporter::Create(scene.GetFbxManager(), "");
    const FbxScopeGuard destroy([&] { exporter->Destroy(); });
    exporter->SetIOSettings(settings);
    // Exports into the container that is open already, so the scene becomes a part of the
    // surrounding file. After a failure an error that the container holds is kept, and the
    // exporter's is copied only if there is none.
    if (AsOldDocument(container, [&] { return exporter->Export(&scene, &container); })) return true;
    // The writer of the file around it looks there: without its pose the file isn't whole.
    if (!container.GetStatus().Error()) container.GetStatus() = exporter->GetStatus();
    return false;
}

bool ReadOldPoseScene(FbxIO& container, FbxScene& scene, FbxIOSettings* settings) {
    FbxTemporaryChanges changes;
    // The same options as in writing, except EMBEDDED, but in the group for import.
    SwitchOff(changes, settings, "Import|AdvOptGrp|FileFormat|Fbx|",
              {"Model", "Material", "Texture", "Shape", "Gobo", "Pivot", "Animation", "Global_Settings"});
    FbxImporter* importer = FbxImporter::Create(scene.GetFbxManager(), "");
    const FbxScopeGuard destroy([&] { importer->Destroy(); });
    importer->SetIOSettings(settings);
    return AsOldDocument(container, [&] { return importer->Import(&scene, &container); });
}

// -- After a read --

void MakeCharacterLegacy(FbxCharacter& character, FbxTemporaryChanges& changes) {
    // Everything that the legacy save may alter has to be noted before the last call below: the
    // version here, then the rolls with their animation. The weak pointer lets this step do
    // nothing if the character is gone by the time it runs.
    changes.AddStep([turned = FbxWeakPtr(&character), version = character.GetVersion()] {
        if (turned) turned->SetVersion(version);
    });
    for (const FbxProperty& roll : character.GetLegacyRolls()) {
        changes.KeepNumber(roll);
        // An animated roll has its numbers in three places: the property, the first channel of its
        // curve node, and the keys of the curves on that channel. Keeping the property alone would
        // leave the animation changed.
        for (FbxAnimCurveNode* curveNode : roll.GetSrcObjects<FbxAnimCurveNode>()) {
            changes.KeepNumber(curveNode->GetChannel(0));
            for (FbxAnimCurve* curve : curveNode->GetChannel(0).GetSrcObjects<FbxAnimCurve>())
                changes.KeepKeys(*curve);
        }
    }
    character.SetValuesForLegacySave(0);
}

void TurnLegacyCharacters(const FbxScene& scene) {
    // The counterpart of MakeCharacterLegacy after a load. Nothing is noted for undoing, as the
    // turned values are meant to stay.
    for (FbxCharacter* character : scene.GetSrcObjects<FbxCharacter>())
        character->SetValuesFromLegacyLoad();
}

void FillControlSets(const FbxScene& scene) {
    // Needs the nodes to be connected already, since it copies what the plugs hold at this moment.
    // The input type is what permits the cast: with ePlugInput the input object has to be an
    // FbxControlSetPlug. Characters with other input are left as they are.
    for (FbxCharacter* character : scene.GetSrcObjects<FbxCharacter>()) {
        // It took over what the plug held when the two were connected, which can have been before the nodes
        // were.
        if (character->GetInputType() == FbxCharacter::ePlugInput)
            character->GetControlSet().FromPlug(
                static_cast<FbxControlSetPlug&>(*character->GetInputObject()));
    }
}

}  // namespace fbxsdk
