// The content of "CHARACTER" records: the links of a character, the settings of its solver and its control
// set. The reader's side is fbxreaderfbx5_characters.cpp.
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbxcharacterrecords.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatype.h"
#include "fbxsdk/rigging/fbxcharacter.h"

namespace fbxsdk {

namespace {

using NodeId = FbxCharacter::ENodeId;

// -- The settings of the solver --

double GetSolverValue(const FbxProperty& property, int component) {
    // Integers, enums and bools are read as doubles, so that "VALUE0" has a single type. Of a
    // triple, only the asked component counts: component 1 of (10, 20, 30) gives 20. The component
    // has to be from 0 to 2 there; the other types ignore it. Data of any type not listed gives 0.
    switch (property.GetPropertyDataType().GetType()) {
        case eFbxInt:
        case eFbxEnum:
        case eFbxBool:
        case eFbxDouble:
            return property.Get<double>();
        case eFbxDouble3:
            return property.Get<FbxDouble3>()[component];
        default:
            return 0.0;
    }
}

void WriteSolverSettings(FbxIO& container, const FbxCharacter& character) {
    // A row may leave a name null. That gives an invalid property, so the IsValid checks below
    // cover it together with names that the character doesn't have.
    const auto find = [&character](const char* name) {
        return name ? character.RootProperty.Find(name) : FbxProperty();
    };
    // Every row gets its "PARAM", in the order of the table, even when the character lacks the
    // property. Zeros then stand for the mode, the limits and the value.
    for (int row = 0; row < FbxCharacter::GetPropertyInfoCount(); ++row) {
        const char* propertyName = nullptr;
        const char* modeName = nullptr;
        const char* solverName = nullptr;
        const char* solverModeName = nullptr;
        // The unit is here only because GetPropertyInfo hands it out; no field takes it. All these
        // variables start anew with each row, so nothing is carried over from the row before.
        auto unit = FbxCharacter::eNoUnit;
        int component = 0;
        FbxCharacter::GetPropertyInfo(propertyName, modeName, unit, component, solverName, solverModeName,
                                      row);
        const FbxProperty value = find(propertyName), mode = find(modeName);
        WriteBlock(container, "PARAM", [&] {
            container.FieldWriteS("NAME", solverName);
            container.FieldWriteI("MODE", mode.IsValid() ? mode.Get<int>() : 0);
            // Limits are asked for only when the property says that it has them; otherwise 0 is
            // written.
            container.FieldWriteD("MIN", value.IsValid() && value.HasMinLimit() ? value.GetMinLimit() : 0.0);
            container.FieldWriteD("MAX", value.IsValid() && value.HasMaxLimit() ? value.GetMaxLimit() : 0.0);
            container.FieldWriteD("VALUE0", value.IsValid() ? GetSolverValue(value, component) : 0.0);
        });
    }
}

// -- Control sets --

class ControlSetWriter {
public:
    // Only references are kept, so the container, the control set and the scene have to outlive
    // the writer. WriteCharacter makes one for a single call of Write.
    ControlSetWriter(FbxIO& container, const FbxControlSet& controlSet, const FbxScene& scene)
        : mContainer(container), mControlSet(controlSet), mScene(scene) {}

    void Write() {
        mContainer.FieldWriteI("TYPE", mControlSet.GetType());
        mContainer.FieldWriteI("LOCK_XFORM", mControlSet.GetLockTransform());
        mContainer.FieldWriteI("LOCK_PICK", mControlSet.GetLock3DPick());
        // The block is opened before WriteLink looks for the link, so a control set without a
        // reference leaves an empty "REFERENCE".
        WriteBlock(mContainer, "REFERENCE", [&] { WriteLink(FbxCharacter::eReference); });
        for (const FbxCharacterGroupRecord& group : kFbxControlSetGroups)
            WriteBlock(mContainer, group.mName, [&] { WriteGroup(group.mGroup); });
        // Both effector records go through all ids in the same way. The function passed in decides
        // for each id whether a "LINK" is written.
        const auto writeAll = [&](const char* record, void (ControlSetWriter::*write)(FbxEffector::ENodeId)) {
            WriteBlock(mContainer, record, [&] {
                for (int id = 0; id < FbxEffector::eNodeIdCount; ++id)
                    (this->*write)(static_cast<FbxEffector::ENodeId>(id));
            });
        };
        writeAll("EFFECTOR", &ControlSetWriter::WriteEffector);
        writeAll("EFFECTOR_AUX1", &ControlSetWriter::WriteAuxiliary);
    }

private:
    // Links are written as names, and a node of another scene has no record in this file that such
    // a name could lead to. It is therefore treated like a missing node.
    bool IsWritten(const FbxNode* node) const { return node && node->GetScene() == &mScene; }
    void WriteModel(FbxNode& node) { mContainer.FieldWriteS("MODEL", node.GetNameWithNameSpacePrefix()); }

    void WriteGroup(FbxCharacter::EGroupId group) {
        for (int i = 0; i < FbxCharacter::GetCharacterGroupCount(group); ++i) {
            const NodeId id = FbxCharacter::GetCharacterGroupElementByIndex(group, i);
            FbxControlSetLink link;
            // GetControlSetLink has to come first, because it fills the link that the rest of the
            // condition looks at. A template name is enough for a link to count, even without a
            // node.
            const bool isPresent = mControlSet.GetControlSetLink(id, &link) &&
                                   (IsWritten(link.mNode) || !link.mTemplateName.IsEmpty());
            // Elements up to the last listed version get a "LINK" even when nothing is linked, and
            // it is then empty. Later elements appear only when they are present.
            if (!isPresent &&
                FbxCharacter::GetCharacterGroupVersionByIndex(group, i) > kFbxLastListedCharacterVersion)
                continue;
            WriteBlock(mContainer, "LINK", FbxCharacter::GetCharacterGroupNameByIndex(group, i),
                       [&] { WriteLink(id); });
        }
    }

    void WriteLink(NodeId id) {
        FbxControlSetLink link;
        // The link is looked up again because "REFERENCE" comes here without passing through
        // WriteGroup. A link can yield "MODEL", "NAME", both or neither.
        if (!mControlSet.GetControlSetLink(id, &link)) return;
        if (IsWritten(link.mNode)) WriteModel(*link.mNode);
        if (!link.mTemplateName.IsEmpty()) mContainer.FieldWriteS("NAME", link.mTemplateName);
    }

    void WriteEffector(FbxEffector::ENodeId id) {
        FbxEffector effector;
        // Unlike the elements of a group, an effector without a node in this scene leaves no
        // "LINK" at all.
        if (!mControlSet.GetEffector(id, &effector) || !IsWritten(effector.mNode)) return;
        WriteBlock(mContainer, "LINK", [&] {
            mContainer.FieldWriteS("NAME", FbxControlSet::GetEffectorNodeName(id));
            WriteModel(*effector.mNode);
            mContainer.FieldWriteI("SHOW", effector.mShow);
            mContainer.FieldWriteI("TACTIVE", effector.mTActive);
            mContainer.FieldWriteI("RACTIVE", effector.mRActive);
            mContainer.FieldWriteI("CANDIDATE_TACTIVE", effector.mCandidateTActive);
            mContainer.FieldWriteI("CANDIDATE_RACTIVE", effector.mCandidateRActive);
        });
    }

    void WriteAuxiliary(FbxEffector::ENodeId id) {
        FbxNode* node = nullptr;
        // Only the first auxiliary set is asked for. Its records use the same names as the
        // effectors themselves, so "EFFECTOR_AUX1" alone tells them apart.
        if (!mControlSet.GetEffectorAux(id, &node, FbxEffector::eFirstSet) || !IsWritten(node)) return;
        WriteBlock(mContainer, "LINK", [&] {
            mContainer.FieldWriteS("NAME", FbxControlSet::GetEffectorNodeName(id));
            WriteModel(*node);
        });
    }

    FbxIO& mContainer;
    const FbxControlSet& mControlSet;
    const FbxScene& mScene;
};

int IndexOf(const FbxScene& scene, const FbxObject* character) {
    for (int i = 0; i < scene.GetCharacterCount(); ++i) {
        // Objects are compared by identity, not by name. One that isn't among the scene's
        // characters ends in -1, as does any input that isn't a character.
        if (scene.GetCharacter(i) == character) return i;
    }
    return -1;
}

}  // namespace

void FbxWriterFbx5_Impl::WriteCharacter(FbxScene& scene, int index) {
    // The index has to be that of a character in the scene, since the pointer is used unchecked.
    // WriteCharacters keeps to that range.
    FbxCharacter& character = *scene.GetCharacter(index);
    mContainer->FieldWriteB("CHARACTERIZE", true);
    mContainer->FieldWriteB("LOCK_XFORM", false);
    mContainer->FieldWriteB("LOCK_PICK", false);
    mContainer->FieldWriteS("CONSTRAINT", character.GetNameWithNameSpacePrefix());
    const FbxCharacter::EInputType inputType = character.GetInputType();
    mContainer->FieldWriteI("INPUTOUTPUTTYPE", inputType);
    mContainer->FieldWriteI("ACTORINDEX", -1);
    // The index counts the characters in the order in which WriteCharacters writes their records:
    // input from the third character gives 2. The actor's index above stays -1 whatever the input
    // is.
    mContainer->FieldWriteI("CHARACTERINDEX", inputType == FbxCharacter::eCharacterInput
                                                  ? IndexOf(scene, character.GetInputObject())
                                                  : -1);
    WriteCharacterLinks(*mContainer, character, &scene, EFbxCharacterLinks::eBeforeVersion6);
    WriteBlock(*mContainer, "FILTERSET", [&] { WriteSolverSettings(*mContainer, character); });
    WriteBlock(*mContainer, "MB_CONTROLSET",
               [&] { ControlSetWriter(*mContainer, character.GetControlSet(), scene).Write(); });
}

}  // namespace fbxsdk
