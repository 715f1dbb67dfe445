// The "CHARACTER" records: the links of a character, the settings of its solver and its control set. The
// writer's side is fbxwriterfbx5_characters.cpp.
#include <string>
#include <utility>
#include <vector>

#include "fbxsdk/base/fbxnumbers.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbxcharacterrecords.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatype.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"

namespace fbxsdk {

namespace {

using NodeId = FbxCharacter::ENodeId;

// -- The settings of the solver --

void SetSolverValue(FbxProperty property, int component, double value) {
    // The type of the property, not the record, decides how the number is stored. For a bool
    // anything above 0 is true, so 0.5 gives true and -1 gives false. A type that isn't listed
    // leaves the property alone.
    switch (property.GetPropertyDataType().GetType()) {
        case eFbxInt:
        case eFbxEnum:
            property.Set(FbxToInt32(value));
            break;
        case eFbxBool:
            property.Set(value > 0.0);
            break;
        case eFbxDouble:
            property.Set(value);
            break;
        case eFbxDouble3: {
            // One record carries one component, so the others are read first and written back
            // unchanged: component 1 with the value 5 turns (1, 2, 3) into (1, 5, 3).
            FbxDouble3 values = property.Get<FbxDouble3>();
            values[component] = value;
            property.Set(values);
            break;
        }
        default:
            break;
    }
}

// The current block is a "PARAM".
void ReadSolverSetting(FbxIO& container, FbxCharacter& character) {
    // One record can set two properties, one with its value and one with its mode. The lookup
    // fills in the names, and a name that stays null skips its half.
    const char* propertyName = nullptr;
    const char* modeName = nullptr;
    auto unit = FbxCharacter::eNoUnit;
    int component = 0;
    FbxCharacter::GetFbxCharacterPropertyFromHIKProperty(propertyName, modeName, unit, component,
                                                         container.FieldReadS("NAME"));
    if (propertyName) {
        FbxProperty property = character.RootProperty.Find(propertyName);
        // "VALUE" is only the fallback for a record without "VALUE0".
        const double value = container.FieldReadD("VALUE0", container.FieldReadD("VALUE"));
        SetSolverValue(property, component, value);
        // Both are 0 for a property without limits.
        const double minimum = container.FieldReadD("MIN"), maximum = container.FieldReadD("MAX");
        if (minimum != 0.0 || maximum != 0.0) property.SetLimits(minimum, maximum);
    }
    if (modeName) {
        FbxProperty property = character.RootProperty.Find(modeName);
        const int mode = container.FieldReadI("MODE");
        // A mode is true for 1 alone, unlike a value in SetSolverValue: a mode of 2 gives false
        // here.
        if (property.GetPropertyDataType().GetType() == eFbxBool) {
            property.Set(mode == 1);
        } else {
            property.Set(mode);
        }
    }
}

// -- Control sets --

class ControlSetReader {
public:
    // The container is taken from the reader at this moment, so this must be made while the reader
    // is on the container to read from. It holds references only and must not outlive the reader
    // or the control set.
    ControlSetReader(const FbxReaderFbx5_Impl& reader, FbxControlSet& controlSet)
        : mReader(reader), mContainer(*reader.mContainer), mControlSet(controlSet) {}

    void Read() {
        // Each field has the control set's present value as its default, so a field that the file
        // leaves out changes nothing. The container must stand inside the block of the control
        // set.
        mControlSet.SetType(static_cast<FbxControlSet::EType>(ReadI("TYPE", mControlSet.GetType())));
        mControlSet.SetLockTransform(ReadFlag("LOCK_XFORM", mControlSet.GetLockTransform()));
        mControlSet.SetLock3DPick(ReadFlag("LOCK_PICK", mControlSet.GetLock3DPick()));
        InBlock(mContainer, "REFERENCE", [&] { ReadLink(FbxCharacter::eReference); });
        for (const FbxCharacterGroupRecord& group : kFbxControlSetGroups) {
            InBlock(mContainer, group.mName,
                    [&] { ReadCharacterGroup(mContainer, group.mGroup, [&](NodeId id) { ReadLink(id); }); });
        }
        // Both effector lists are built alike: a block with "LINK" records, each with a block of
        // its own. The member function says what to do inside the innermost one.
        const auto readAll = [&](const char* record, void (ControlSetReader::*read)()) {
            InBlock(mContainer, record, [&] {
                InRecords(mContainer, "LINK", [&] { InBlock(mContainer, [&] { (this->*read)(); }); });
            });
        };
        readAll("EFFECTOR", &ControlSetReader::ReadEffector);
        readAll("EFFECTOR_AUX1", &ControlSetReader::ReadAuxiliary);
    }

private:
    int ReadI(const char* name, int defaultValue) { return mContainer.FieldReadI(name, defaultValue); }
    bool ReadFlag(const char* name, bool defaultValue) { return ReadI(name, defaultValue) != 0; }
    FbxNode* ReadModel() {
        const FbxString name = mContainer.FieldReadS("MODEL");
        // Null stands both for a record without a model and for a name that belongs to no node, so
        // callers need only one test.
        return name.IsEmpty() ? nullptr : mReader.FindNode(name);
    }
    FbxEffector::ENodeId ReadEffectorId() {
        return FbxControlSet::GetEffectorNodeId(FbxString(mContainer.FieldReadS("NAME")));
    }

    void ReadLink(NodeId id) {
        const FbxControlSetLink link{ReadModel(), mContainer.FieldReadS("NAME")};
        // An empty link isn't stored, so the control set keeps what it has for this id.
        if (!link.IsEmpty()) mControlSet.SetControlSetLink(id, link);
    }

    void ReadEffector() {
        const FbxEffector::ENodeId id = ReadEffectorId();
        FbxNode* node = ReadModel();
        // A negative id means that the name is no known effector. Such a record, or one without a
        // node, is passed over and the rest are still read.
        if (id < 0 || !node) return;
        FbxEffector effector;
        // Starts from what the control set holds for this id, so that flags missing in the file
        // keep their values when the whole effector is written back.
        mControlSet.GetEffector(id, &effector);
        effector.mNode = node;
        effector.mShow = ReadFlag("SHOW", effector.mShow);
        effector.mTActive = ReadFlag("TACTIVE", effector.mTActive);
        effector.mRActive = ReadFlag("RACTIVE", effector.mRActive);
        effector.mCandidateTActive = ReadFlag("CANDIDATE_TACTIVE", effector.mCandidateTActive);
        effector.mCandidateRActive = ReadFlag("CANDIDATE_RACTIVE", effector.mCandidateRActive);
        mControlSet.SetEffector(id, effector);
    }

    void ReadAuxiliary() {
        const FbxEffector::ENodeId id = ReadEffectorId();
        // The file has one auxiliary node for each record, and it goes into the first set. The
        // same two conditions apply as for effectors.
        if (FbxNode* node = ReadModel(); node && id >= 0)
            mControlSet.SetEffectorAux(id, node, FbxEffector::eFirstSet);
    }

    const FbxReaderFbx5_Impl& mReader;
    FbxIO& mContainer;
    FbxControlSet& mControlSet;
};

}  // namespace

// -- Characters --

void FbxReaderFbx5_Impl::ReadCharacter(FbxScene& scene) {
    // Whose movement each character takes over: it may be a later one.
    std::vector<std::pair<FbxCharacter*, int>> inputs;
    // Counts only the characters without a name. They become "Character", "Character1",
    // "Character2" and so on, the first one without a number.
    int unnamed = 0;
    const auto read = [&] {
        FbxString name = FbxObject::StripPrefix(mContainer->FieldReadS("CONSTRAINT"));
        if (name.IsEmpty()) {
            name = "Character";
            if (unnamed > 0) name += std::to_string(unnamed).c_str();
            ++unnamed;
        }
        FbxCharacter* character = scene.GetCharacter(scene.CreateCharacter(name));
        if (!character) return;
        // Without the record the character keeps its own input type. Only the index of the source
        // is noted here; the input is connected after the loop, when all characters of the file
        // exist.
        const int inputType = mContainer->FieldReadI("INPUTOUTPUTTYPE", character->GetInputType());
        if (inputType == FbxCharacter::eCharacterInput)
            inputs.emplace_back(character, mContainer->FieldReadI("CHARACTERINDEX", -1));
        ReadCharacter(*character);
        ReadControlSet(scene, *character, inputType == FbxCharacter::ePlugInput);
    };
    InRecords(*mContainer, "CHARACTER", [&] { InBlock(*mContainer, read); });
    for (const auto& [character, index] : inputs)
        character->SetInput(FbxCharacter::eCharacterInput, scene.GetCharacter(index));
}

void FbxReaderFbx5_Impl::ReadCharacter(FbxCharacter& character) {
    // The last steps of the read bring the values to today's version.
    character.SetVersion(0);
    ReadProperties(&character);
    // The links are names of nodes, looked up through FindNode. ReadSections therefore calls this
    // after the nodes have been read.
    ReadCharacterLinks(*mContainer, character, [this](const char* name) { return FindNode(name); });
    InBlock(*mContainer, "FILTERSET", [&] {
        InRecords(*mContainer, "PARAM",
                  [&] { InBlock(*mContainer, [&] { ReadSolverSetting(*mContainer, character); }); });
    });
}

void FbxReaderFbx5_Impl::ReadControlSet(FbxScene& scene, FbxCharacter& character, bool isInput) {
    // The same steps serve both names of the block; the second name is tried only if there is no
    // block with the first.
    const auto read = [&] {
        FbxControlSet& controlSet = character.GetControlSet();
        FbxControlSetPlug* plug = nullptr;
        InRecord(*mContainer, "TYPE", [&] {
            // A control set of this type needs no plug, and the pointer stays null. For another
            // type a plug is created, named after the character: "Hero" gets "Hero_Ctrl".
            if (mContainer->FieldReadI() == FbxControlSet::eNode) return;
            plug =
                scene.GetControlSetPlug(scene.CreateControlSetPlug(FbxString(character.GetName()) + "_Ctrl"));
        });
        // "TYPE" has just been read to decide on the plug, and ControlSetReader asks for it again,
        // so reading has to start over in this block.
        mContainer->FieldReadResetPosition();
        // A character takes over what a plug holds when the two are connected, and that is less than what the
        // file has for the control set.
        if (isInput) character.SetInput(FbxCharacter::ePlugInput, plug);
        // The control set must be complete before ToPlug copies it to the plug; the other way
        // round the plug would miss what the file says.
        ControlSetReader(*this, controlSet).Read();
        if (plug) controlSet.ToPlug(*plug);
    };
    if (!InBlock(*mContainer, "CONTROLSET", read)) InBlock(*mContainer, "MB_CONTROLSET", read);
}

}  // namespace fbxsdk
