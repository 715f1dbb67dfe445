/*
 * Keeps a scene's axes, units, ambient colour, default camera and time settings in properties and
 * turns them into typed values. The setters mostly store what they get, and the getters deal with
 * values out of range or left at "default". Setting one of the six axis properties flushes the
 * scene's animation evaluator, whether it is done through SetAxisSystem or on the property itself.
 * New settings start from Init, while those made from others take over time markers.
 */
#include "fbxsdk/document/fbxglobalsettings.h"

#include <algorithm>
#include <iterator>

#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/document/fbxproducercameras.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxGlobalSettings::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    using Settings = FbxGlobalSettings;
    // Up, front and coord axis start as 1, 2 and 0, which are indices for Y, Z and X. The value -1
    // stands for "none" in the original up axis, the custom frame rate and the current time
    // marker. The default time span lasts one second, from 0 to kTicksPerSecond.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&Settings::UpAxis>, "UpAxis", &FbxIntDT, 1},
        {FbxMember<&Settings::UpAxisSign>, "UpAxisSign", &FbxIntDT, 1},
        {FbxMember<&Settings::FrontAxis>, "FrontAxis", &FbxIntDT, 2},
        {FbxMember<&Settings::FrontAxisSign>, "FrontAxisSign", &FbxIntDT, 1},
        {FbxMember<&Settings::CoordAxis>, "CoordAxis", &FbxIntDT, 0},
        {FbxMember<&Settings::CoordAxisSign>, "CoordAxisSign", &FbxIntDT, 1},
        {FbxMember<&Settings::OriginalUpAxis>, "OriginalUpAxis", &FbxIntDT, -1},
        {FbxMember<&Settings::OriginalUpAxisSign>, "OriginalUpAxisSign", &FbxIntDT, 1},
        {FbxMember<&Settings::UnitScaleFactor>, "UnitScaleFactor", &FbxDoubleDT, 1.0},
        {FbxMember<&Settings::OriginalUnitScaleFactor>, "OriginalUnitScaleFactor", &FbxDoubleDT, 1.0},
        {FbxMember<&Settings::AmbientColor>, "AmbientColor", &FbxColor3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&Settings::DefaultCamera>, "DefaultCamera", &FbxStringDT, kProducerPerspective},
        {FbxMember<&Settings::TimeMode>,
         "TimeMode",
         &FbxEnumDT,
         FbxTime::eDefaultMode,
         0,
         // The texts belong to the modes of the same position.
         {"Default", "Frames120", "Frames100", "Frames60", "Frames50", "Frames48", "Frames30",
          "Frames30_DROP", "NTSC_DropFrame", "NTSC_FullFrame", "PAL", "Frames24", "Frames1000",
          "Film_FullFrame", "Custom", "Frames96", "Frames72", "Frames5994", "TimeModeCount"}},
        {FbxMember<&Settings::TimeProtocol>,
         "TimeProtocol",
         &FbxEnumDT,
         FbxTime::eDefaultProtocol,
         0,
         {"SMPTE", "FrameCount", "DefaultProtocol"}},
        {FbxMember<&Settings::SnapOnFrameMode>,
         "SnapOnFrameMode",
         &FbxEnumDT,
         eNoSnap,
         0,
         {"NoSnap", "SnapOnFrame", "PlayOnFrame", "SnapAndPlayOnFrame"}},
        {FbxMember<&Settings::TimeSpanStart>, "TimeSpanStart", &FbxTimeDT, FbxTime(0)},
        {FbxMember<&Settings::TimeSpanStop>, "TimeSpanStop", &FbxTimeDT, FbxTime(FbxTime::kTicksPerSecond)},
        {FbxMember<&Settings::CustomFrameRate>, "CustomFrameRate", &FbxDoubleDT, -1.0},
        {FbxMember<&Settings::TimeMarkers>, "TimeMarker", &FbxCompoundDT},
        {FbxMember<&Settings::CurrentTimeMarker>, "CurrentTimeMarker", &FbxIntDT, -1},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

// Without a source the settings get their defaults. With one, Init is left out, since it would
// reset the properties; a source of another class adds no time markers.
void FbxGlobalSettings::Construct(const FbxObject* from) {
    FbxObject::Construct(from);
    mTimeMarkerCount = 0;
    if (!from) {
        Init();
        return;
    }
    if (!from->Is<FbxGlobalSettings>()) return;
    const FbxGlobalSettings& source = *static_cast<const FbxGlobalSettings*>(from);
    TakeTimeMarkers(source);
}

// The axes are set after the reset, which would otherwise overwrite them.
void FbxGlobalSettings::Init() {
    ResetProperties();
    AxisSystemToProperties(FbxAxisSystem::MotionYUp);
    RemoveAllTimeMarkers();
}

FbxObject& FbxGlobalSettings::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    const FbxGlobalSettings& source = static_cast<const FbxGlobalSettings&>(other);
    SetAmbientColor(source.GetAmbientColor());
    DefaultCamera.Set(source.DefaultCamera.Get());
    // The mode is copied as resolved by the getter, not as stored. If the source says eDefaultMode
    // and the global mode is default too, the copy gets eFrames30. A later change of the global
    // mode no longer affects it.
    TimeMode.Set(source.GetTimeMode());
    TimeSpanStart.Set(source.TimeSpanStart.Get());
    TimeSpanStop.Set(source.TimeSpanStop.Get());
    // Gives -1 unless the source's mode is eCustom, even when a rate is stored there.
    CustomFrameRate.Set(source.GetCustomFrameRate());
    // The old markers go first, so that the source's markers replace them and do not mix with
    // them.
    RemoveAllTimeMarkers();
    TakeTimeMarkers(source);
    return *this;
}

// ---- Axes and units

bool FbxGlobalSettings::PropertyNotify(EPropertyNotifyType type, FbxProperty& property) {
    // Nodes that look at others take their up direction from the axes.
    const FbxProperty* const axes[] = {&UpAxis,        &UpAxisSign, &FrontAxis,
                                       &FrontAxisSign, &CoordAxis,  &CoordAxisSign};
    // Only a set counts, and properties are compared with the six axes by identity of the
    // property, not by name. Units and time settings cause no flush here.
    const bool isAxis =
        type == ePropertySet && std::any_of(std::begin(axes), std::end(axes),
                                            [&](const FbxProperty* axis) { return *axis == property; });
    if (isAxis) FbxAnimEvaluator::FlushSceneOf(*this);
    return FbxObject::PropertyNotify(type, property);
}

void FbxGlobalSettings::SetAxisSystem(const FbxAxisSystem& axisSystem) {
    AxisSystemToProperties(axisSystem);
}

FbxAxisSystem FbxGlobalSettings::GetAxisSystem() const {
    return PropertiesToAxisSystem();
}

// The properties are set one after another, so between two calls they can describe a mixed system.
// Whoever reacts to a single change should not rely on all six.
void FbxGlobalSettings::AxisSystemToProperties(const FbxAxisSystem& axisSystem) {
    UpAxis.Set(axisSystem.mUpVector.mAxis);
    UpAxisSign.Set(axisSystem.mUpVector.mSign);
    FrontAxis.Set(axisSystem.mFrontVector.mAxis);
    FrontAxisSign.Set(axisSystem.mFrontVector.mSign);
    CoordAxis.Set(axisSystem.mCoorSystem.mAxis);
    CoordAxisSign.Set(axisSystem.mCoorSystem.mSign);
}

// Properties can hold any integer, so each is brought into range before the system is built. An
// axis outside 0 to 2 becomes 0, and a sign of 0 counts as positive: axis 5 with sign -3 gives
// axis 0 with sign -1.
FbxAxisSystem FbxGlobalSettings::PropertiesToAxisSystem() const {
    const auto axisOf = [](int axis) { return axis >= 0 && axis <= 2 ? axis : 0; };
    const auto signOf = [](int sign) { return sign < 0 ? -1 : 1; };
    return FbxAxisSystem({axisOf(UpAxis.Get()), signOf(UpAxisSign.Get())},
                         {axisOf(FrontAxis.Get()), signOf(FrontAxisSign.Get())},
                         {axisOf(CoordAxis.Get()), signOf(CoordAxisSign.Get())});
}

void FbxGlobalSettings::SetOriginalUpAxis(const FbxAxisSystem& axisSystem) {
    int sign = 1;
    // GetUpVector counts axes from 1, the property from 0, so a Y axis given as 2 is stored as 1.
    // The call also fills in the sign, and must therefore come before the sign is stored.
    OriginalUpAxis.Set(axisSystem.GetUpVector(sign) - 1);
    OriginalUpAxisSign.Set(sign);
}

int FbxGlobalSettings::GetOriginalUpAxis() const {
    const int axis = OriginalUpAxis.Get();
    // Anything that is no axis index reads as -1, the same answer as for an axis that was never
    // set.
    return axis >= 0 && axis <= 2 ? axis : -1;
}

void FbxGlobalSettings::SetSystemUnit(const FbxSystemUnit& unit) {
    // Of the unit, the scale factor alone is stored; GetSystemUnit builds a new unit from it.
    UnitScaleFactor.Set(unit.GetScaleFactor());
}

FbxSystemUnit FbxGlobalSettings::GetSystemUnit() const {
    return FbxSystemUnit(UnitScaleFactor.Get());
}

void FbxGlobalSettings::SetOriginalSystemUnit(const FbxSystemUnit& unit) {
    OriginalUnitScaleFactor.Set(unit.GetScaleFactor());
}

FbxSystemUnit FbxGlobalSettings::GetOriginalSystemUnit() const {
    return FbxSystemUnit(OriginalUnitScaleFactor.Get());
}

// ---- Colour and camera

void FbxGlobalSettings::SetAmbientColor(const FbxColor& color) {
    // The property has three components, so the colour's alpha is dropped.
    AmbientColor.Set(FbxDouble3(color.mRed, color.mGreen, color.mBlue));
}

FbxColor FbxGlobalSettings::GetAmbientColor() const {
    return FbxColor(AmbientColor.Get());
}

// Refuses null and nothing else: the name is not looked up in the scene, and an empty one is
// stored as well.
bool FbxGlobalSettings::SetDefaultCamera(const char* name) {
    if (!name) return false;
    DefaultCamera.Set(name);
    return true;
}

FbxString FbxGlobalSettings::GetDefaultCamera() const {
    return DefaultCamera.Get();
}

// ---- Time

void FbxGlobalSettings::SetTimeMode(FbxTime::EMode mode) {
    TimeMode.Set(mode);
}

// Resolves the mode in three steps: the stored mode, then the global one, then 30 frames. The
// result is never eDefaultMode, so callers cannot tell a chosen mode from a resolved one; the
// TimeMode property shows that.
FbxTime::EMode FbxGlobalSettings::GetTimeMode() const {
    const FbxTime::EMode mode = TimeMode.Get();
    if (mode != FbxTime::eDefaultMode) return mode;
    const FbxTime::EMode global = FbxTime::GetGlobalTimeMode();
    return global != FbxTime::eDefaultMode ? global : FbxTime::eFrames30;
}

void FbxGlobalSettings::SetTimeProtocol(FbxTime::EProtocol protocol) {
    TimeProtocol.Set(protocol);
}

// Follows the same steps as GetTimeMode, with the frame count as the last resort.
FbxTime::EProtocol FbxGlobalSettings::GetTimeProtocol() const {
    const FbxTime::EProtocol protocol = TimeProtocol.Get();
    if (protocol != FbxTime::eDefaultProtocol) return protocol;
    const FbxTime::EProtocol global = FbxTime::GetGlobalTimeProtocol();
    return global != FbxTime::eDefaultProtocol ? global : FbxTime::eFrameCount;
}

void FbxGlobalSettings::SetSnapOnFrameMode(ESnapOnFrameMode mode) {
    SnapOnFrameMode.Set(mode);
}

FbxGlobalSettings::ESnapOnFrameMode FbxGlobalSettings::GetSnapOnFrameMode() const {
    return SnapOnFrameMode.Get();
}

// The rate is stored in any mode but has an effect on the getter in eCustom alone. After setting
// 12.5 in eFrames24 the getter gives -1; once the mode is eCustom it gives 12.5.
void FbxGlobalSettings::SetCustomFrameRate(double frameRate) {
    CustomFrameRate.Set(frameRate);
}

double FbxGlobalSettings::GetCustomFrameRate() const {
    return GetTimeMode() == FbxTime::eCustom ? CustomFrameRate.Get() : -1.0;
}

// Start and stop are stored as given; their order is not checked.
void FbxGlobalSettings::SetTimelineDefaultTimeSpan(const FbxTimeSpan& timeSpan) {
    TimeSpanStart.Set(timeSpan.GetStart());
    TimeSpanStop.Set(timeSpan.GetStop());
}

void FbxGlobalSettings::GetTimelineDefaultTimeSpan(FbxTimeSpan& timeSpan) const {
    timeSpan.Set(TimeSpanStart.Get(), TimeSpanStop.Get());
}

}  // namespace fbxsdk
