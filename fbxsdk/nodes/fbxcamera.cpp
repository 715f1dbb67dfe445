/*
 * Declares the camera's properties with their defaults and keeps dependent ones in step when an
 * output format, aspect, clipping plane or film size is set. The state lies in properties, apart
 * from the four plate names and the remembered up direction. Setting an aspect or a new pixel
 * ratio selects the custom format, so SetFormat, which works through those same setters, writes
 * the chosen format after them. The film back works alike: SetFilmValue ends in SetApertureFormat,
 * which also refreshes the film aspect. The lens conversions read the aperture mode and film back
 * at the moment of the call, so these have to be set first.
 */
#include "fbxsdk/nodes/fbxcamera.h"

#include <algorithm>
#include <cmath>

#include "fbxsdk/base/fbxangles.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

namespace {

// Film sizes are kept in inches but focal lengths in millimetres, so the lens formulas need this
// factor.
constexpr double kMillimetresPerInch = 25.4;

// The output formats, from eD1NTSC on.
struct FormatPreset {
    int width;
    int height;
    // The shape of the picture as shown, which may differ from width / height; SetFormat turns the
    // difference into the pixel aspect ratio. 720 x 486 is 1.48 in pixels but is shown at 1.33, so
    // its pixels are 0.9 wide.
    double screenRatio;
};
constexpr double kNormalScreen = 1.3333333333;
constexpr double kWideScreen = 1.7777777777;
// Indexed by format - eD1NTSC, so the entries must follow the order of EFormat, with one for each
// value up to eFullScreen. eHD is 5 and takes entry 4, 1920 x 1080. A new enum value in the middle
// needs its entry at the same place, and its label in the CameraFormat row.
constexpr FormatPreset kFormats[] = {{720, 486, kNormalScreen}, {640, 480, kNormalScreen},
                                     {570, 486, kNormalScreen}, {720, 576, kNormalScreen},
                                     {1920, 1080, kWideScreen}, {640, 480, kNormalScreen},
                                     {320, 200, kNormalScreen}, {320, 240, kNormalScreen},
                                     {128, 128, kNormalScreen}, {1280, 1024, kNormalScreen}};

// The film backs, from e16mmTheatrical on, in inches.
struct AperturePreset {
    double width;
    double height;
    // Multiplies the film width when the lens formulas work across the width; 1.0 leaves it as it
    // is.
    double squeeze;
};
// Indexed by format - e16mmTheatrical, in the order of EApertureFormat up to eIMax.
// e35mmAnamorphic is 7 and takes entry 6, the one with a squeeze of 2.
constexpr AperturePreset kApertures[] = {{0.404, 0.295, 1.0}, {0.493, 0.292, 1.0}, {0.864, 0.63, 1.0},
                                         {0.816, 0.612, 1.0}, {0.98, 0.735, 1.0},  {0.825, 0.446, 1.0},
                                         {0.864, 0.732, 2.0}, {2.066, 0.906, 1.0}, {1.485, 0.991, 1.0},
                                         {2.08, 1.48, 1.0},   {2.772, 2.072, 1.0}};

// A NaN gives the bound.
double AtLeast(double value, double bound) {
    // The order of the comparison matters: a NaN compares false and falls to the bound, while
    // std::max(value, bound) would hand the NaN back.
    return value > bound ? value : bound;
}

// The limits come from the property itself, so they are written once, in its row of the table
// below. With the limits 0.05 to 20 of PixelAspectRatio, 25 becomes 20 and 0 becomes 0.05.
double ClampToLimits(const FbxProperty& property, double value) {
    if (value < property.GetMinLimit()) return property.GetMinLimit();
    return value > property.GetMaxLimit() ? property.GetMaxLimit() : value;
}

// Takes the string by reference because the result points to the string's own buffer: with a
// parameter by value, the pointer would outlive the copy it belongs to. Callers must not keep it
// past a change of the name or the life of the camera.
const char* NullWhenEmpty(const FbxString& text) {
    return text.IsEmpty() ? nullptr : text.Buffer();
}

}  // namespace

// Works in three steps: the properties of the base class, the table, then the focal length, which
// needs values from the table. Without forceSet the last step is left out, so a focal length
// already there isn't overwritten by it.
void FbxCamera::ConstructProperties(bool forceSet) {
    FbxNodeAttribute::ConstructProperties(forceSet);
    // Rows that give 0 or leave the flags out, such as the clipping planes and the film size,
    // don't carry this flag.
    constexpr int kAnimatable = FbxPropertyFlags::eAnimatable;
    // Each row gives the member, the property name, the data type and, where needed, the default,
    // flags, enum labels and limits. Labels stand in the order of the enum values, so the label at
    // index 2 of AspectRatioMode belongs to eFixedResolution. Some names differ from their member,
    // such as "Motion Blur Intensity" or "2D Magnifier X", so a lookup by name must use the string
    // given here.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxCamera::Position>, "Position", &FbxDouble3DT, {0.0, 0.0, 0.0}, kAnimatable},
        {FbxMember<&FbxCamera::UpVector>, "UpVector", &FbxDouble3DT, {0.0, 1.0, 0.0}, kAnimatable},
        {FbxMember<&FbxCamera::InterestPosition>,
         "InterestPosition",
         &FbxDouble3DT,
         {0.0, 0.0, 0.0},
         kAnimatable},
        {FbxMember<&FbxCamera::Roll>, "Roll", &FbxRollDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::OpticalCenterX>, "OpticalCenterX", &FbxOpticalCenterXDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::OpticalCenterY>, "OpticalCenterY", &FbxOpticalCenterYDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::BackgroundColor>,
         "BackgroundColor",
         &FbxColor3DT,
         {0.63, 0.63, 0.63},
         kAnimatable},
        {FbxMember<&FbxCamera::TurnTable>, "TurnTable", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::DisplayTurnTableIcon>, "DisplayTurnTableIcon", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::UseMotionBlur>, "UseMotionBlur", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::UseRealTimeMotionBlur>, "UseRealTimeMotionBlur", &FbxBoolDT, true},
        {FbxMember<&FbxCamera::MotionBlurIntensity>, "Motion Blur Intensity", &FbxDoubleDT, 1.0, kAnimatable},
        {FbxMember<&FbxCamera::AspectRatioMode>,
         "AspectRatioMode",
         &FbxEnumDT,
         eWindowSize,
         0,
         {"Window Size", "Fixed Ratio", "Fixed Resolution", "Fixed Width", "Fixed Height"}},
        {FbxMember<&FbxCamera::AspectWidth>, "AspectWidth", &FbxDoubleDT, 320.0},
        {FbxMember<&FbxCamera::AspectHeight>, "AspectHeight", &FbxDoubleDT, 200.0},
        {FbxMember<&FbxCamera::PixelAspectRatio>, "PixelAspectRatio", &FbxDoubleDT, 1.0, 0, {}, {0.05, 20.0}},
        {FbxMember<&FbxCamera::FilmOffsetX>, "FilmOffsetX", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::FilmOffsetY>, "FilmOffsetY", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::FilmWidth>, "FilmWidth", &FbxDoubleDT, 0.816},
        {FbxMember<&FbxCamera::FilmHeight>, "FilmHeight", &FbxDoubleDT, 0.612},
        {FbxMember<&FbxCamera::FilmAspectRatio>, "FilmAspectRatio", &FbxDoubleDT, 0.816 / 0.612},
        {FbxMember<&FbxCamera::FilmSqueezeRatio>, "FilmSqueezeRatio", &FbxDoubleDT, 1.0},
        {FbxMember<&FbxCamera::FilmFormatIndex>,
         "FilmFormatIndex",
         &FbxEnumDT,
         eCustomAperture,
         0,
         {"Aperture Format", "16mm Theatrical", "Super 16mm", "35mm Academy", "35mm TV Projection",
          "35mm Full Aperture", "35mm 185 Projection", "35mm Anamorphic", "70mm Projection", "VistaVision",
          "DynaVision", "IMax"}},
        {FbxMember<&FbxCamera::PreScale>, "PreScale", &FbxDoubleDT, 1.0, kAnimatable},
        {FbxMember<&FbxCamera::FilmTranslateX>, "FilmTranslateX", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::FilmTranslateY>, "FilmTranslateY", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::FilmRollPivotX>, "FilmRollPivotX", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::FilmRollPivotY>, "FilmRollPivotY", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::FilmRollValue>, "FilmRollValue", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::FilmRollOrder>,
         "FilmRollOrder",
         &FbxEnumDT,
         eRotateTranslate,
         0,
         {"Rotate-Translate", "Translate-Rotate"}},
        {FbxMember<&FbxCamera::ApertureMode>,
         "ApertureMode",
         &FbxEnumDT,
         eVertical,
         0,
         {"Horizontal And Vertical", "Horizontal", "Vertical", "Focal Length"}},
        {FbxMember<&FbxCamera::GateFit>,
         "GateFit",
         &FbxEnumDT,
         eNoFit,
         0,
         {"No Fit", "Vertical Fit", "Horizontal Fit", "Fill Fit", "Overscan Fit", "Stretch Fit"}},
        {FbxMember<&FbxCamera::FieldOfView>,
         "FieldOfView",
         &FbxFieldOfViewDT,
         25.114999771118164,
         kAnimatable,
         {},
         {1.0, 179.0}},
        {FbxMember<&FbxCamera::FieldOfViewX>,
         "FieldOfViewX",
         &FbxFieldOfViewXDT,
         40.0,
         kAnimatable,
         {},
         {1.0, 179.0}},
        {FbxMember<&FbxCamera::FieldOfViewY>,
         "FieldOfViewY",
         &FbxFieldOfViewYDT,
         40.0,
         kAnimatable,
         {},
         {1.0, 179.0}},
        {FbxMember<&FbxCamera::FocalLength>, "FocalLength", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::CameraFormat>,
         "CameraFormat",
         &FbxEnumDT,
         eCustomFormat,
         0,
         {"Custom Format", "D1 NTSC", "NTSC", "PAL", "D1 PAL", "HD", "640 x 480", "320 x 200", "320 x 240",
          "128 x 128", "Full Screen"}},
        {FbxMember<&FbxCamera::UseFrameColor>, "UseFrameColor", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::FrameColor>, "FrameColor", &FbxColor3DT, {0.3, 0.3, 0.3}},
        {FbxMember<&FbxCamera::ShowName>, "ShowName", &FbxBoolDT, true},
        {FbxMember<&FbxCamera::ShowInfoOnMoving>, "ShowInfoOnMoving", &FbxBoolDT, true},
        {FbxMember<&FbxCamera::ShowGrid>, "ShowGrid", &FbxBoolDT, true},
        {FbxMember<&FbxCamera::ShowOpticalCenter>, "ShowOpticalCenter", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::ShowAzimut>, "ShowAzimut", &FbxBoolDT, true},
        {FbxMember<&FbxCamera::ShowTimeCode>, "ShowTimeCode", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::ShowAudio>, "ShowAudio", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::AudioColor>, "AudioColor", &FbxDouble3DT, {0.0, 1.0, 0.0}},
        {FbxMember<&FbxCamera::NearPlane>, "NearPlane", &FbxDoubleDT, 10.0, 0, {}, {0.001, 600000.0}},
        {FbxMember<&FbxCamera::FarPlane>, "FarPlane", &FbxDoubleDT, 4000.0, 0, {}, {0.001, 600000.0}},
        {FbxMember<&FbxCamera::AutoComputeClipPanes>, "AutoComputeClipPanes", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::ViewCameraToLookAt>, "ViewCameraToLookAt", &FbxBoolDT, true},
        {FbxMember<&FbxCamera::ViewFrustumNearFarPlane>, "ViewFrustumNearFarPlane", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::ViewFrustumBackPlaneMode>,
         "ViewFrustumBackPlaneMode",
         &FbxEnumDT,
         ePlanesWhenMedia,
         0,
         {"Disabled", "Always", "When Media"}},
        {FbxMember<&FbxCamera::BackPlaneDistance>, "BackPlaneDistance", &FbxDoubleDT, 4000.0, kAnimatable},
        {FbxMember<&FbxCamera::BackPlaneDistanceMode>,
         "BackPlaneDistanceMode",
         &FbxEnumDT,
         eAbsoluteFromCamera,
         0,
         {"Relative To Interest", "Absolute From Camera"}},
        {FbxMember<&FbxCamera::ViewFrustumFrontPlaneMode>,
         "ViewFrustumFrontPlaneMode",
         &FbxEnumDT,
         ePlanesWhenMedia,
         0,
         {"Disabled", "Always", "When Media"}},
        {FbxMember<&FbxCamera::FrontPlaneDistance>, "FrontPlaneDistance", &FbxDoubleDT, 10.0, kAnimatable},
        {FbxMember<&FbxCamera::FrontPlaneDistanceMode>,
         "FrontPlaneDistanceMode",
         &FbxEnumDT,
         eAbsoluteFromCamera,
         0,
         {"Relative To Interest", "Absolute From Camera"}},
        {FbxMember<&FbxCamera::LockMode>, "LockMode", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::LockInterestNavigation>, "LockInterestNavigation", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::BackPlateFitImage>, "BackPlateFitImage", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::BackPlateCrop>, "BackPlateCrop", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::BackPlateCenter>, "BackPlateCenter", &FbxBoolDT, true},
        {FbxMember<&FbxCamera::BackPlateKeepRatio>, "BackPlateKeepRatio", &FbxBoolDT, true},
        {FbxMember<&FbxCamera::BackgroundAlphaTreshold>, "BackgroundAlphaTreshold", &FbxDoubleDT, 0.5},
        {FbxMember<&FbxCamera::ShowBackplate>, "ShowBackplate", &FbxBoolDT, true},
        {FbxMember<&FbxCamera::BackPlaneOffsetX>, "BackPlaneOffsetX", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::BackPlaneOffsetY>, "BackPlaneOffsetY", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::BackPlaneRotation>, "BackPlaneRotation", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::BackPlaneScaleX>, "BackPlaneScaleX", &FbxDoubleDT, 1.0, kAnimatable},
        {FbxMember<&FbxCamera::BackPlaneScaleY>, "BackPlaneScaleY", &FbxDoubleDT, 1.0, kAnimatable},
        {FbxMember<&FbxCamera::BackgroundTexture>, "Background Texture", &FbxReferenceObjectDT},
        {FbxMember<&FbxCamera::FrontPlateFitImage>, "FrontPlateFitImage", &FbxBoolDT, true},
        {FbxMember<&FbxCamera::FrontPlateCrop>, "FrontPlateCrop", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::FrontPlateCenter>, "FrontPlateCenter", &FbxBoolDT, true},
        {FbxMember<&FbxCamera::FrontPlateKeepRatio>, "FrontPlateKeepRatio", &FbxBoolDT, true},
        {FbxMember<&FbxCamera::ForegroundOpacity>, "Foreground Opacity", &FbxDoubleDT, 1.0},
        {FbxMember<&FbxCamera::ShowFrontplate>, "ShowFrontplate", &FbxBoolDT, true},
        {FbxMember<&FbxCamera::FrontPlaneOffsetX>, "FrontPlaneOffsetX", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::FrontPlaneOffsetY>, "FrontPlaneOffsetY", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::FrontPlaneRotation>, "FrontPlaneRotation", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCamera::FrontPlaneScaleX>, "FrontPlaneScaleX", &FbxDoubleDT, 1.0, kAnimatable},
        {FbxMember<&FbxCamera::FrontPlaneScaleY>, "FrontPlaneScaleY", &FbxDoubleDT, 1.0, kAnimatable},
        {FbxMember<&FbxCamera::ForegroundTexture>, "Foreground Texture", &FbxReferenceObjectDT},
        {FbxMember<&FbxCamera::DisplaySafeArea>, "DisplaySafeArea", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::DisplaySafeAreaOnRender>, "DisplaySafeAreaOnRender", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::SafeAreaDisplayStyle>,
         "SafeAreaDisplayStyle",
         &FbxEnumDT,
         eSafeAreaSquare,
         0,
         {"Round", "Square"}},
        {FbxMember<&FbxCamera::SafeAreaAspectRatio>, "SafeAreaAspectRatio", &FbxDoubleDT, 1.33333333333333},
        {FbxMember<&FbxCamera::Use2DMagnifierZoom>, "Use2DMagnifierZoom", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::_2DMagnifierZoom>, "2D Magnifier Zoom", &FbxDoubleDT, 100.0, kAnimatable},
        {FbxMember<&FbxCamera::_2DMagnifierX>, "2D Magnifier X", &FbxDoubleDT, 50.0, kAnimatable},
        {FbxMember<&FbxCamera::_2DMagnifierY>, "2D Magnifier Y", &FbxDoubleDT, 50.0, kAnimatable},
        {FbxMember<&FbxCamera::CameraProjectionType>,
         "CameraProjectionType",
         &FbxEnumDT,
         ePerspective,
         0,
         {"Perspective", "Orthogonal"}},
        {FbxMember<&FbxCamera::OrthoZoom>, "OrthoZoom", &FbxDoubleDT, 1.0},
        {FbxMember<&FbxCamera::UseRealTimeDOFAndAA>, "UseRealTimeDOFAndAA", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::UseDepthOfField>, "UseDepthOfField", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::FocusSource>,
         "FocusSource",
         &FbxEnumDT,
         eFocusCameraInterest,
         0,
         {"Camera Interest", "Specific Distance"}},
        {FbxMember<&FbxCamera::FocusAngle>, "FocusAngle", &FbxDoubleDT, 3.5},
        {FbxMember<&FbxCamera::FocusDistance>, "FocusDistance", &FbxDoubleDT, 200.0},
        {FbxMember<&FbxCamera::UseAntialiasing>, "UseAntialiasing", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::AntialiasingIntensity>, "AntialiasingIntensity", &FbxDoubleDT, 0.77777},
        {FbxMember<&FbxCamera::AntialiasingMethod>,
         "AntialiasingMethod",
         &FbxEnumDT,
         eAntialiasingCameraInterest,
         0,
         {"Camera Interest", "Specific Distance"}},
        {FbxMember<&FbxCamera::UseAccumulationBuffer>, "UseAccumulationBuffer", &FbxBoolDT, false},
        {FbxMember<&FbxCamera::FrameSamplingCount>, "FrameSamplingCount", &FbxIntDT, 7},
        {FbxMember<&FbxCamera::FrameSamplingType>,
         "FrameSamplingType",
         &FbxEnumDT,
         eSamplingStochastic,
         0,
         {"Uniform", "Stochastic"}},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
    // The default lens follows from the default film back.
    if (forceSet) FocalLength.Set(ComputeFocalLength(25.115));
}

void FbxCamera::Reset() {
    ResetProperties();
    // The remembered up direction is a plain member and not a property, so it is set by hand.
    // EvaluateUpDirection keeps to the side of its previous answer; starting again from +Y stops
    // an earlier evaluation from deciding that side.
    mLastUp = FbxVector4(0.0, 1.0, 0.0);
}

// The target keeps its own remembered up direction as well as its foreground names.
FbxObject& FbxCamera::Copy(const FbxObject& source) {
    // Must come before the cast below, which is valid only for a camera. A refused source leaves
    // this object unchanged.
    if (!Copyable(source)) return *this;
    FbxNodeAttribute::Copy(source);
    const FbxCamera& other = static_cast<const FbxCamera&>(source);
    mBackgroundMediaName = other.mBackgroundMediaName;
    mBackgroundFileName = other.mBackgroundFileName;
    return *this;
}

// ---- Output format and aspect

void FbxCamera::SetFormat(EFormat format) {
    // Here only CameraFormat changes; size, mode and pixel aspect stay. SetAspect and
    // SetPixelRatio call back with eCustomFormat and rely on this: the nested call ends at once
    // and doesn't undo what they have just written.
    if (format < eD1NTSC || format > eFullScreen) {
        CameraFormat.Set(eCustomFormat);
        return;
    }
    // Read before SetAspect, which overwrites the mode with eFixedResolution.
    const EAspectRatioMode mode = AspectRatioMode.Get();
    const FormatPreset& preset = kFormats[format - eD1NTSC];
    SetAspect(eFixedResolution, preset.width, preset.height);
    // Must follow the lookup of the preset but not the restored mode: the fixed ratio case below
    // reads the pixel aspect set here.
    SetPixelRatio(ComputePixelRatio(static_cast<unsigned int>(preset.width),
                                    static_cast<unsigned int>(preset.height), preset.screenRatio));
    // Has to come after SetAspect and SetPixelRatio, because both select the custom format. The
    // writes further down go straight to the properties for the same reason.
    CameraFormat.Set(format);

    // Say the same resolution in the mode that was in use.
    const double width = AspectWidth.Get();
    // Both values are in pixels at this point, and they are read before the cases below overwrite
    // one or both properties.
    const double height = AspectHeight.Get();
    switch (mode) {
        // The size stays in pixels and the mode stays eFixedResolution, also for a camera that was
        // in eWindowSize.
        case eWindowSize:
        case eFixedResolution:
            return;
        // The height stays in pixels and the width becomes relative to it: HD gives 1920 / 1080,
        // about 1.778, with a height of 1080.
        case eFixedHeight:
            AspectWidth.Set(width / height);
            break;
        // The reverse: HD keeps a width of 1920 and gets a height of 1080 / 1920 = 0.5625.
        case eFixedWidth:
            AspectHeight.Set(height / width);
            break;
        // The ratio is that of the picture as shown, so the pixel aspect counts too. For D1 NTSC,
        // 720 / 486 is 1.4815, and times 0.9 this gives 1.3333.
        case eFixedRatio:
            AspectWidth.Set(width / height * PixelAspectRatio.Get());
            AspectHeight.Set(1.0);
            break;
        // A mode outside the enum isn't restored; the camera stays in eFixedResolution.
        default:
            return;
    }
    // Written only after the size has been converted, and not through SetAspect, which would drop
    // the format just selected.
    AspectRatioMode.Set(mode);
}

FbxCamera::EFormat FbxCamera::GetFormat() const {
    return CameraFormat.Get();
}

// The lower bound of each value depends on what the mode makes of it: a pixel count is at least 1,
// a relative size at least 0.001. A NaN ends at the bound as well. The bounds keep the divisions
// in SetFormat and in users of the aspect away from zero.
void FbxCamera::SetAspect(EAspectRatioMode mode, double width, double height) {
    constexpr double kRatio = 0.001;
    constexpr double kPixels = 1.0;
    switch (mode) {
        // Both values are stored as given, without a lower bound.
        case eWindowSize:
            AspectWidth.Set(width);
            AspectHeight.Set(height);
            break;
        // The height argument is ignored, since in this mode the width alone holds the ratio.
        // Passing 16 and 9 would store a ratio of 16; the caller has to pass 16.0 / 9.0.
        case eFixedRatio:
            AspectWidth.Set(AtLeast(width, kRatio));
            AspectHeight.Set(1.0);
            break;
        case eFixedResolution:
            AspectWidth.Set(AtLeast(width, kPixels));
            AspectHeight.Set(AtLeast(height, kPixels));
            break;
        // Mixed units: the width is a pixel count and the height a fraction of it, so 1920 with
        // 0.5625 means 1080 lines.
        case eFixedWidth:
            AspectWidth.Set(AtLeast(width, kPixels));
            AspectHeight.Set(AtLeast(height, kRatio));
            break;
        case eFixedHeight:
            AspectWidth.Set(AtLeast(width, kRatio));
            AspectHeight.Set(AtLeast(height, kPixels));
            break;
    }
    // The size may no longer match a preset, so none stays selected. This holds even when the
    // values are the same as before.
    SetFormat(eCustomFormat);
    AspectRatioMode.Set(mode);
}

FbxCamera::EAspectRatioMode FbxCamera::GetAspectRatioMode() const {
    return AspectRatioMode.Get();
}

void FbxCamera::SetPixelRatio(double ratio) {
    // Setting the present value again keeps the selected format. The comparison is exact and comes
    // before the clamp, so 25 on a camera that already holds the limit of 20 still counts as a
    // change and selects the custom format.
    if (ratio == PixelAspectRatio.Get()) return;
    PixelAspectRatio.Set(ClampToLimits(PixelAspectRatio, ratio));
    SetFormat(eCustomFormat);
}

double FbxCamera::GetPixelRatio() const {
    return PixelAspectRatio.Get();
}

// Divides the ratio of the screen by the ratio of the image in pixels. 720 x 576 is 1.25, so on a
// 1.3333 screen each pixel is about 1.0667 times as wide as high; 640 x 480 gives 1.
double FbxCamera::ComputePixelRatio(unsigned int width, unsigned int height, double screenRatio) const {
    // A size of 0 counts as 1, which avoids a division by zero. The cast makes this a floating
    // point division; with integers 720 / 486 would be 1.
    return screenRatio / (static_cast<double>(std::max(width, 1u)) / std::max(height, 1u));
}

// ---- Clipping planes

void FbxCamera::SetNearPlane(double distance) {
    NearPlane.Set(ClampToLimits(NearPlane, distance));
    // The plane being set wins and the other one gives way: a near plane of 5000 with the far
    // plane at 4000 moves the far plane to 5000. Both may then lie at the same distance. Reading
    // NearPlane back uses the clamped value, not the argument.
    FarPlane.Set(std::max(NearPlane.Get(), FarPlane.Get()));
}

double FbxCamera::GetNearPlane() const {
    return NearPlane.Get();
}

void FbxCamera::SetFarPlane(double distance) {
    FarPlane.Set(ClampToLimits(FarPlane, distance));
    // The mirror case: a far plane of 5 with the near plane at 10 pulls the near plane to 5.
    NearPlane.Set(std::min(NearPlane.Get(), FarPlane.Get()));
}

double FbxCamera::GetFarPlane() const {
    return FarPlane.Get();
}

// ---- Film back and lens

void FbxCamera::SetApertureFormat(EApertureFormat format) {
    const bool isPreset = format >= e16mmTheatrical && format <= eIMax;
    // A value outside the presets is stored as eCustomAperture, not as it came, so it can't later
    // be used as an index.
    FilmFormatIndex.Set(isPreset ? format : eCustomAperture);
    // For the custom aperture the film size and squeeze stay as they are. SetFilmValue needs this,
    // as it calls here right after writing one of them.
    if (isPreset) {
        const AperturePreset& preset = kApertures[format - e16mmTheatrical];
        FilmWidth.Set(preset.width);
        FilmHeight.Set(preset.height);
        FilmSqueezeRatio.Set(preset.squeeze);
    }
    // Done for the custom aperture too, so that the ratio follows a width or height set by hand.
    // The squeeze isn't part of it: 35mm Anamorphic gives 0.864 / 0.732, about 1.18.
    FilmAspectRatio.Set(FilmWidth.Get() / FilmHeight.Get());
}

FbxCamera::EApertureFormat FbxCamera::GetApertureFormat() const {
    return FilmFormatIndex.Get();
}

void FbxCamera::SetApertureMode(EApertureMode mode) {
    ApertureMode.Set(mode);
}

FbxCamera::EApertureMode FbxCamera::GetApertureMode() const {
    return ApertureMode.Get();
}

// The common path of the width, height and squeeze setters. It writes the value first and then
// selects the custom aperture, which recomputes FilmAspectRatio from the new size.
void FbxCamera::SetFilmValue(FbxPropertyT<double>& property, double value) {
    // Setting the present value again leaves a selected preset in place.
    if (value == property.Get()) return;
    // Zero, negative and NaN values become 0.0001, which keeps the height usable as a divisor for
    // the film aspect.
    property.Set(AtLeast(value, 0.0001));
    SetApertureFormat(eCustomAperture);
}

void FbxCamera::SetApertureWidth(double inches) {
    SetFilmValue(FilmWidth, inches);
}

double FbxCamera::GetApertureWidth() const {
    return FilmWidth.Get();
}

void FbxCamera::SetApertureHeight(double inches) {
    SetFilmValue(FilmHeight, inches);
}

double FbxCamera::GetApertureHeight() const {
    return FilmHeight.Get();
}

void FbxCamera::SetSqueezeRatio(double ratio) {
    SetFilmValue(FilmSqueezeRatio, ratio);
}

double FbxCamera::GetSqueezeRatio() const {
    return FilmSqueezeRatio.Get();
}

double FbxCamera::GetApertureInMillimetres() const {
    if (ApertureMode.Get() == eVertical) return FilmHeight.Get() * kMillimetresPerInch;
    return FilmWidth.Get() * kMillimetresPerInch * FilmSqueezeRatio.Get();
}

// Half the film size over the tangent of half the angle. The result depends on the film back and
// the aperture mode and isn't written to FocalLength, so after a change of either the caller has
// to compute and set it again.
double FbxCamera::ComputeFocalLength(double angleOfView) const {
    // The tangent of 0 would make this a division by zero; 0 stands for no lens here and in the
    // reverse function, so it survives a round trip.
    if (angleOfView == 0.0) return 0.0;
    return GetApertureInMillimetres() / std::tan(angleOfView * kToRadians * 0.5) * 0.5;
}

// Inverts ComputeFocalLength for the same film back and mode. With the default 15.5448 mm film
// height, a 50 mm lens gives 2 * atan(0.1554), about 17.67 degrees.
double FbxCamera::ComputeFieldOfView(double focalLength) const {
    if (focalLength == 0.0) return 0.0;
    return 2.0 * std::atan(GetApertureInMillimetres() / focalLength * 0.5) * kToDegrees;
}

// ---- Names of the plates

const char* FbxCamera::GetBackgroundFileName() const {
    return NullWhenEmpty(mBackgroundFileName);
}

const char* FbxCamera::GetBackgroundMediaName() const {
    return NullWhenEmpty(mBackgroundMediaName);
}

const char* FbxCamera::GetForegroundFileName() const {
    return NullWhenEmpty(mForegroundFileName);
}

void FbxCamera::SetForegroundTexture(FbxTexture* texture) {
    ForegroundTexture.Set(texture);
}

FbxTexture* FbxCamera::GetForegroundTexture() const {
    FbxObject* texture = ForegroundTexture.Get();
    // The property can hold an object of any type, so the type is checked before the cast. An
    // object that isn't a texture reads as null, the same as an empty property.
    return texture && texture->Is<FbxTexture>() ? static_cast<FbxTexture*>(texture) : nullptr;
}

const char* FbxCamera::GetForegroundMediaName() const {
    return NullWhenEmpty(mForegroundMediaName);
}

}  // namespace fbxsdk
