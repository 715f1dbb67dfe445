// The settings of a character, and what old versions make of them.
#include <initializer_list>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvefilterscale.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/rigging/fbxcharacter.h"

namespace fbxsdk {

namespace {

// The general case is an enum, so a type without a specialization below is declared as one. A new
// plain type needs its own line here, while a new enum needs only its texts.
template <class T>
constexpr const FbxDataType* kDataTypeOf = &FbxEnumDT;
template <>
constexpr const FbxDataType* kDataTypeOf<bool> = &FbxBoolDT;
template <>
constexpr const FbxDataType* kDataTypeOf<int> = &FbxIntDT;
template <>
constexpr const FbxDataType* kDataTypeOf<double> = &FbxDoubleDT;
template <>
constexpr const FbxDataType* kDataTypeOf<FbxDouble3> = &FbxDouble3DT;
template <>
constexpr const FbxDataType* kDataTypeOf<FbxObject*> = &FbxReferenceObjectDT;

using Texts = std::initializer_list<const char*>;
// Empty for the types that aren't enums. The texts hang on the type, so properties of one enum
// share one list.
template <class T>
constexpr Texts kTextsOf = {};
template <>
constexpr Texts kTextsOf<FbxCharacter::EPostureMode> = {"Biped", "Quadruped"};
template <>
constexpr Texts kTextsOf<FbxCharacter::EOffAutoUser> = {"Off", "Auto", "User"};
template <>
constexpr Texts kTextsOf<FbxCharacter::EAutoUser> = {"Auto", "User"};
template <>
constexpr Texts kTextsOf<FbxCharacter::ERollExtractionMode> = {"Relative", "Absolute"};
template <>
constexpr Texts kTextsOf<FbxCharacter::EFloorPivot> = {"Auto", "Ankle", "Toes"};
template <>
constexpr Texts kTextsOf<FbxCharacter::EFootContactType> = {"Normal", "Ankle", "ToeBase", "Hoof"};
template <>
constexpr Texts kTextsOf<FbxCharacter::EHandContactType> = {"Normal", "Wrist", "FingerBase", "Hoof"};
template <>
constexpr Texts kTextsOf<FbxCharacter::EFingerContactMode> = {"Sticky", "Spread", "Sticky & Spread"};
template <>
constexpr Texts kTextsOf<FbxCharacter::EContactBehaviour> = {"Never Sync", "Sync On Key", "Always Sync"};
template <>
constexpr Texts kTextsOf<FbxCharacter::EHipsTranslationMode> = {"World Rigid", "Body Rigid"};

// The rest to 100. The slopes turn with the values.
void InvertKeys(FbxAnimCurve& curve) {
    // A key of 30 becomes -30 here and 70 in the loop. Adding a constant doesn't change a slope,
    // so only the negation has to deal with them, and the filter does that.
    FbxAnimCurveFilterScale negate;
    negate.SetScale(-1.0);
    negate.Apply(curve);
    curve.KeyModifyBegin();
    for (int i = 0, count = curve.KeyGetCount(); i < count; ++i)
        curve.KeyIncValue(i, 100.0f);
    curve.KeyModifyEnd();
}

// Zero becomes 1 and any other value becomes 0. Turning twice therefore restores 0 and 1, but a
// key of 0.5 goes to 0 and then to 1.
void SwitchKeys(FbxAnimCurve& curve) {
    curve.KeyModifyBegin();
    for (int i = 0, count = curve.KeyGetCount(); i < count; ++i)
        curve.KeySetValue(i, curve.KeyGetValue(i) == 0.0f ? 1.0f : 0.0f);
    curve.KeyModifyEnd();
}

// The value alone: the channels turn by themselves, and a save tells nobody. It is stored also when it is the
// default, since whoever turns it back may have no memory for a value of its own.
void InvertValue(const FbxProperty& property, bool isSwitch) {
    // With a number 30 gives 70, and 70 gives 30 again. With a switch 1 gives 0, and 0 gives 1.
    const double value = property.Get<double>(), other = isSwitch ? value == 0.0 : 100.0 - value;
    property.GetHandle().Set(&other, eFbxDouble, false);
}

// Turns all that one curve node holds for the property. Only channel 0 is needed, since Invert
// lets only bool and double through, which have a single component.
void InvertAnimation(FbxAnimCurveNode& node, bool isSwitch) {
    InvertValue(node.GetChannel(0), isSwitch);
    // InvertValue wrote the channel's value without notice, so the node has to tell its readers
    // itself.
    node.TellReaders();
    for (int i = 0, count = node.GetCurveCount(0); i < count; ++i)
        (isSwitch ? SwitchKeys : InvertKeys)(*node.GetCurve(0, i));
}

}  // namespace

void FbxCharacter::ConstructProperties(bool forceSet) {
    FbxConstraint::ConstructProperties(forceSet);
    constexpr int kAnimatable = FbxPropertyFlags::eAnimatable;
    constexpr int kHidden = FbxPropertyFlags::eHidden;
    constexpr int kNotSavable = FbxPropertyFlags::eNotSavable;
    // Each entry of the included list expands to one row here: member, name, data type, default,
    // flags and texts. The three short constants above exist for the flags in that list.
    static constexpr FbxPropertyRow kRows[] = {
#define FBX_CHARACTER_PROPERTY(type, name, value, flags) \
    {FbxMember<&FbxCharacter::name>, #name, kDataTypeOf<type>, value, flags, kTextsOf<type>},
#include "fbxsdk/rigging/fbxcharacterproperties.inc"
#undef FBX_CHARACTER_PROPERTY
    };
    // Stops the build when the list gains or loses a property, so such a change has to be
    // confirmed here.
    static_assert(std::size(kRows) == 320);
    FbxDeclareProperties(*this, forceSet, kRows);
}

bool FbxCharacter::InverseProperty(FbxProperty property) {
    // Invert writes silently, so the notice follows here. An invalid property ends the expression
    // before it; a property of a type that can't be turned is unchanged, yet still sends it.
    return Invert(property, true) && property.NotifySet();
}

// Turns a property's animation and, if asked, its own value. False means only that the property is
// invalid; other types than bool and double count as done without a change.
bool FbxCharacter::Invert(FbxProperty property, bool withValue) {
    if (!property.IsValid()) return false;
    const EFbxType type = property.GetPropertyDataType().GetType();
    const bool isSwitch = type == eFbxBool;
    if (!isSwitch && type != eFbxDouble) return true;
    if (withValue) InvertValue(property, isSwitch);
    const FbxScene* scene = GetScene();
    // Without a scene there are no stacks to search, and the value turned above is all there is.
    if (!scene) return true;
    // All layers of all stacks are visited, because each layer can have its own curve node for the
    // property.
    for (const FbxAnimStack* stack : scene->GetSrcObjects<FbxAnimStack>()) {
        for (FbxAnimLayer* layer : stack->GetSrcObjects<FbxAnimLayer>()) {
            if (FbxAnimCurveNode* node = property.GetCurveNode(layer)) InvertAnimation(*node, isSwitch);
        }
    }
    return true;
}

std::array<FbxProperty, 4> FbxCharacter::GetLegacyRolls() const {
    return {LeftLegRoll, RightLegRoll, LeftForeArmRoll, RightForeArmRoll};
}

bool FbxCharacter::InvertLegacyRolls() {
    // A reference clone shows the original's values, which turn with all others of the scene.
    const FbxObject* original = GetReferenceTo();
    // The original must lie in the same scene, since only then is it turned in the same pass.
    const bool turnsWithOriginal =
        original && original->Is<FbxCharacter>() && original->GetScene() == GetScene();
    bool isDone = false;
    // An inherited value on such a clone is left out, or it would turn twice, from 30 to 70 and
    // back to 30. A value of the clone's own is turned as usual, and the animation is turned in
    // both cases.
    for (const FbxProperty& roll : GetLegacyRolls())
        isDone = Invert(roll, !turnsWithOriginal || roll.GetValueInheritType() != FbxPropertyFlags::eInherit);
    return isDone;
}

// Goes with RestoreValuesFromLegacySave, which has to follow the save: the rolls hold the turned
// values in between. The inversion undoes itself, so 30 is saved as 70 and then becomes 30 again.
bool FbxCharacter::SetValuesForLegacySave(int version) {
    mVersion = version;
    return InvertLegacyRolls();
}

void FbxCharacter::RestoreValuesFromLegacySave() {
    // Asked while mVersion still holds the version of the save; the next line overwrites it.
    if (IsLegacy()) InvertLegacyRolls();
    mVersion = kVersion;
}

}  // namespace fbxsdk
