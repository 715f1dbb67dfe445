// The options that every import and every export offers, whatever the file's format.
#include "fbxsdk/fileio/fbxiooptions.h"
#include "fbxsdk/fileio/fbxiopluginregistry.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

using F = FbxPropertyFlags;

// Paths are relative to the direction passed along with the table, so "IncludeGrp|MergeMode"
// stands for "Import|IncludeGrp|MergeMode". The columns are the path, type, label, default, flags,
// items of an enum and limits. A parent stands above the rows that hang below it, and a new row
// has to keep that order. MergeMode's default counts the items from 0, so 1 selects "Add and
// update animation". The types are given by address because the address of a global object is a
// constant expression even where its value isn't, which lets the table be constexpr.
constexpr FbxIOOptionRow kImportGroups[] = {
    {"FirstTimeRunNotice", &FbxStringDT, "Welcome!", {}, F::eUIGroup | F::eNotSavable | F::eUIExpanded},
    {"FirstTimeRunNotice|FirstTimeRunNotice", &FbxWarningDT, "FirstTimeRunNotice", "*** Welcome! ***",
     F::eNone},
    {"PlugInGrp", &FbxStringDT, "Plugin Information", {}, F::eUIGroup | F::eUIHidden},
    {"PresetsGrp", &FbxStringDT, "Presets", {}, F::eUIGroup | F::eUIPanel},
    {"PresetsGrp|Presets", &FbxPresetsDT, "Current Preset", {}, F::eNone},
    {"StatisticsGrp", &FbxStringDT, "Statistics", {}, F::eUIGroup | F::eUIExpanded},
    {"StatisticsGrp|Statistics", &FbxStatisticsDT, "Statistics", {}, F::eNone},
    {"IncludeGrp", &FbxStringDT, "Include", {}, F::eUIGroup | F::eUIExpanded},
    {"IncludeGrp|MergeMode",
     &FbxEnumDT,
     "File content",
     1,
     F::eNone,
     {"Add", "Add and update animation", "Update animation"}},
    {"IncludeGrp|MergeModeDescription", &FbxTextLineDT, "MergeModeDescription", "---", F::eNotSavable},
    {"IncludeGrp|OneClickMerge", &FbxBoolDT, "One Click Merge", false, F::eUIHidden | F::eNotSavable},
    {"IncludeGrp|OneClickMergeTexture", &FbxBoolDT, "One Click Merge for Texture only", false,
     F::eUIHidden | F::eNotSavable},
    {"IncludeGrp|Geometry", &FbxStringDT, "Geometry", {}, F::eUIGroup},
    {"IncludeGrp|Animation", &FbxBoolDT, "Animation", true, F::eUIBoolGroup},
    {"IncludeGrp|Animation|ExtraGrp", &FbxStringDT, "Extra Options", {}, F::eUIGroup},
    {"IncludeGrp|CameraGrp", &FbxStringDT, "Cameras", {}, F::eUIGroup},
    {"IncludeGrp|LightGrp", &FbxStringDT, "Lights", {}, F::eUIGroup},
    {"IncludeGrp|Audio", &FbxBoolDT, "Audio", true, F::eUIBoolGroup},
    {"IncludeGrp|EmbedTexture", &FbxStringDT, "Embed Media", {}, F::eUIGroup | F::eUIHidden | F::eNotSavable},
    {"IncludeGrp|EmbedTexture|ExtractFolder", &FbxStringDT, "Extract Folder", "", F::eNone},
    {"IncludeGrp|Animation|Deformation", &FbxBoolDT, "Deformations", true, F::eUIBoolGroup},
    {"AdvOptGrp", &FbxStringDT, "Advanced Options", {}, F::eUIGroup},
    {"FBXExtentionsSDK", &FbxStringDT, "FBX Extensions SDK", {}, F::eUIGroup | F::eUIHidden},
    {"FBXExtentionsSDK|FBXExtentionsSDKWarning", &FbxWarningDT, "FBX Extensions SDK Warning",
     "Add your custom properties here.", F::eNone},
    {"AdvOptGrp|UnitsGrp", &FbxStringDT, "Units", {}, F::eUIGroup},
    {"AdvOptGrp|AxisConvGrp",
     &FbxStringDT,
     "Axis Conversion",
     {},
     F::eUIGroup | F::eUIHidden | F::eNotSavable},
    {"AdvOptGrp|UI", &FbxStringDT, "UI", {}, F::eUIGroup},
    {"AdvOptGrp|Cache", &FbxStringDT, "Cache", {}, F::eUIGroup | F::eUIHidden | F::eNotSavable},
};

// These rows hang below the groups of kImportGroups, except that SamplingPanel is a group added
// here, above its two options. SamplingPanel isn't savable, and AddXMLProp stops at such a
// property, so SamplingRateSelector and CurveFilterSamplingRate stay out of presets although their
// own flags are eNone. AxisConversion is left out in the same way, through AxisConvGrp. Take lists
// no items and starts at -1, which selects none; AddEnumAttributes writes no value for such an
// index, so reading that preset leaves the selection alone.
constexpr FbxIOOptionRow kImportOptions[] = {
    {"PlugInGrp|PlugInUIWidth", &FbxIntDT, "Plugin UI Width", 500, F::eUIHidden},
    {"PlugInGrp|PlugInUIHeight", &FbxIntDT, "Plugin UI Height", 500, F::eUIHidden},
    {"PlugInGrp|PlugInUIXpos", &FbxIntDT, "Plugin UI X Position", 100, F::eUIHidden},
    {"PlugInGrp|PlugInUIYpos", &FbxIntDT, "Plugin UI Y Position", 100, F::eUIHidden},
    {"PlugInGrp|PresetSelected", &FbxStringDT, "Preset Selected", "", F::eUIHidden},
    {"PlugInGrp|UILIndex",
     &FbxEnumDT,
     "UI language",
     0,
     F::eUIHidden,
     {"ENU", "DEU", "FRA", "JPN", "KOR", "CHS", "PTB"}},
    {"PlugInGrp|PluginProductFamily", &FbxStringDT, "Plugin product family", "", F::eNone},
    {"AdvOptGrp|UnitsGrp|ScaleConversion", &FbxBoolDT, "Use Scale Conversion", true,
     F::eUIHidden | F::eNotSavable},
    {"AdvOptGrp|UnitsGrp|TotalUnitsScale", &FbxTextLineDT, "Total Units Scale", {}, F::eNone},
    {"AdvOptGrp|UnitsGrp|DynamicScaleConversion", &FbxBoolDT, "Automatic", true, F::eUIHint2},
    {"AdvOptGrp|UnitsGrp|UnitsSelector",
     &FbxEnumDT,
     "File units converted to",
     0,
     F::eUIDisabled,
     {"Millimeters", "Centimeters", "Decimeters", "Meters", "Kilometers", "Inches", "Feet", "Yards",
      "Miles"}},
    {"AdvOptGrp|UnitsGrp|MasterScale", &FbxDoubleDT, "Additional Scale Factor", 1.0,
     F::eUIHidden | F::eNotSavable},
    {"AdvOptGrp|UnitsGrp|UnitsScale", &FbxDoubleDT, "Units Conversion Factor", 1.0,
     F::eUIHidden | F::eNotSavable},
    {"IncludeGrp|Animation|SamplingPanel",
     &FbxStringDT,
     "Sampling Rate",
     {},
     F::eUIGroup | F::eUIHidden | F::eNotSavable},
    {"IncludeGrp|Animation|SamplingPanel|SamplingRateSelector",
     &FbxEnumDT,
     "Use sampling rate from",
     0,
     F::eNone,
     {"Scene", "File", "Custom"}},
    {"IncludeGrp|Animation|SamplingPanel|CurveFilterSamplingRate", &FbxDoubleDT,
     "Convert Animation Curves At: (fps)", 30.0, F::eNone},
    {"IncludeGrp|Animation|CurveFilter", &FbxBoolDT, "Curve Filters", false, F::eUIHidden | F::eUIBoolGroup},
    {"IncludeGrp|Animation|ExtraGrp|Take", &FbxEnumDT, "Animation Take", -1, F::eNone},
    {"IncludeGrp|Animation|ExtraGrp|KeepFrameRate", &FbxBoolDT, "Keep file frame", false,
     F::eUIHidden | F::eNotSavable},
    {"IncludeGrp|Animation|ExtraGrp|TimeLine", &FbxBoolDT, "Fill Timeline", false, F::eNone},
    {"IncludeGrp|Animation|ExtraGrp|TimeLineSpan", &FbxBoolDT, "Fill Timeline Span", false,
     F::eUIHidden | F::eNotSavable},
    {"IncludeGrp|Animation|ExtraGrp|BakeAnimationLayers", &FbxBoolDT, "Bake Animation Layers", true,
     F::eNone},
    {"IncludeGrp|Animation|ExtraGrp|Markers", &FbxBoolDT, "Optical Markers", false, F::eNone},
    {"IncludeGrp|CameraGrp|Camera", &FbxBoolDT, "Cameras", true, F::eNone},
    {"IncludeGrp|LightGrp|Light", &FbxBoolDT, "Lights", true, F::eNone},
    {"AdvOptGrp|UI|ShowWarningsManager", &FbxBoolDT, "Show Warning Manager", true, F::eNone},
    {"AdvOptGrp|UI|GenerateLogData", &FbxBoolDT, "Generate Log Data", true, F::eNone},
    {"AdvOptGrp|UI|PluginVersionsURL", &FbxStringDT, "Plugin Versions URL", {""}, F::eUIHidden},
    {"AdvOptGrp|UI|ShowUIMode", &FbxBoolDT, "Show UI", true, F::eUIHidden | F::eNotSavable},
    {"IncludeGrp|Animation|Deformation|Skins", &FbxBoolDT, "Skins", true, F::eNone},
    {"IncludeGrp|Animation|Deformation|UseMatrixFromPose", &FbxBoolDT, "Use Matrix From Pose", false,
     F::eUIHidden | F::eNotSavable},
    {"AdvOptGrp|AxisConvGrp|AxisConversion", &FbxBoolDT, "Axis Conversion", true, F::eNone},
    {"AdvOptGrp|AxisConvGrp|AutoAxis", &FbxBoolDT, "Auto Axis Conversion", true,
     F::eUIHidden | F::eNotSavable},
    {"AdvOptGrp|Cache|CacheSize", &FbxIntDT, "Cache size", 8, F::eUIHidden | F::eNotSavable},
};

// The group below which the options of single formats hang, as in
// "Import|AdvOptGrp|FileFormat|Fbx|Shape". Both directions use this one table, and both need
// AdvOptGrp from their group table first. While the group is flagged eNotSavable, a preset written
// from the root or from "Import" ends here, and the options below are left out whatever their own
// flags say.
constexpr FbxIOOptionRow kFileFormat[] = {
    {"AdvOptGrp|FileFormat", &FbxStringDT, "File Format", {}, F::eUIGroup | F::eUIHidden | F::eNotSavable},
};

// This resembles kImportGroups but differs in places, so a path can't be carried over by swapping
// the direction. "Embed Media" is the group EmbedTexture on import, while here it is
// EmbedTextureGrp with a bool EmbedTexture inside. AxisConvGrp is hidden and not savable on import
// but neither of these here, and StatisticsGrp is hidden only here. BakeComplexAnimation is a bool
// that holds further options. It takes eUIBoolGroup and not eUIGroup, because GetXMLNode writes no
// value for an eUIGroup and the choice would be missing from presets.
constexpr FbxIOOptionRow kExportGroups[] = {
    {"FirstTimeRunNotice", &FbxStringDT, "Welcome!", {}, F::eUIGroup | F::eNotSavable | F::eUIExpanded},
    {"FirstTimeRunNotice|FirstTimeRunNotice", &FbxWarningDT, "FirstTimeRunNotice", "*** Welcome! ***",
     F::eNone},
    {"PlugInGrp", &FbxStringDT, "Plugin Information", {}, F::eUIGroup | F::eUIHidden},
    {"PresetsGrp", &FbxStringDT, "Presets", {}, F::eUIGroup | F::eUIPanel},
    {"PresetsGrp|Presets", &FbxPresetsDT, "Current Preset", {}, F::eNone},
    {"StatisticsGrp", &FbxStringDT, "Statistics", {}, F::eUIGroup | F::eUIExpanded | F::eUIHidden},
    {"StatisticsGrp|Statistics", &FbxStatisticsDT, "Statistics", {}, F::eNone},
    {"IncludeGrp", &FbxStringDT, "Include", {}, F::eUIGroup | F::eUIExpanded},
    {"IncludeGrp|Geometry", &FbxStringDT, "Geometry", {}, F::eUIGroup},
    {"IncludeGrp|Animation", &FbxBoolDT, "Animation", true, F::eUIBoolGroup},
    {"IncludeGrp|Animation|ExtraGrp", &FbxStringDT, "Extra Options", {}, F::eUIGroup},
    {"IncludeGrp|CameraGrp", &FbxStringDT, "Cameras", {}, F::eUIGroup},
    {"IncludeGrp|LightGrp", &FbxStringDT, "Lights", {}, F::eUIGroup},
    {"IncludeGrp|Audio", &FbxBoolDT, "Audio", true, F::eUIBoolGroup},
    {"IncludeGrp|EmbedTextureGrp", &FbxStringDT, "Embed Media", {}, F::eUIGroup},
    {"IncludeGrp|Animation|BakeComplexAnimation", &FbxBoolDT, "Bake Animation", false, F::eUIBoolGroup},
    {"AdvOptGrp", &FbxStringDT, "Advanced Options", {}, F::eUIGroup},
    {"FBXExtentionsSDK", &FbxStringDT, "FBX Extensions SDK", {}, F::eUIGroup | F::eUIHidden},
    {"FBXExtentionsSDK|FBXExtentionsSDKWarning", &FbxWarningDT, "FBX Extensions SDK Warning",
     "Add your custom properties here.", F::eNone},
    {"AdvOptGrp|UnitsGrp", &FbxStringDT, "Units", {}, F::eUIGroup},
    {"AdvOptGrp|AxisConvGrp", &FbxStringDT, "Axis Conversion", {}, F::eUIGroup},
    {"AdvOptGrp|UI", &FbxStringDT, "UI", {}, F::eUIGroup},
    {"IncludeGrp|Animation|Deformation", &FbxBoolDT, "Deformations", true, F::eUIBoolGroup},
    {"AdvOptGrp|Cache", &FbxStringDT, "Cache", {}, F::eUIGroup | F::eUIHidden | F::eNotSavable},
};

// CurveFilter and CurveFilterApplyCstKeyRed are options and parents at once, so they stand above
// the rows below them. Columns go by position: the empty braces before the limits hold the place
// of the enum items. CurveFilterSamplingRate lies below CurveFilterApplyCstKeyRed here but below
// SamplingPanel on import. The names in the paths are also the element names in presets, so after
// a rename CreatePropRecursive finds no option for the element of an older preset and skips it
// with everything below it.
constexpr FbxIOOptionRow kExportOptions[] = {
    {"PlugInGrp|PlugInUIWidth", &FbxIntDT, "Plugin UI Width", 500, F::eUIHidden},
    {"PlugInGrp|PlugInUIHeight", &FbxIntDT, "Plugin UI Height", 500, F::eUIHidden},
    {"PlugInGrp|PlugInUIXpos", &FbxIntDT, "Plugin UI X Position", 100, F::eUIHidden},
    {"PlugInGrp|PlugInUIYpos", &FbxIntDT, "Plugin UI Y Position", 100, F::eUIHidden},
    {"PlugInGrp|UILIndex",
     &FbxEnumDT,
     "UI language",
     0,
     F::eUIHidden,
     {"ENU", "DEU", "FRA", "JPN", "KOR", "CHS", "PTB"}},
    {"PlugInGrp|PluginProductFamily", &FbxStringDT, "Plugin product family", "", F::eNone},
    {"PlugInGrp|PresetSelected", &FbxStringDT, "Preset Selected", "", F::eUIHidden},
    {"PlugInGrp|UseTmpFilePeripheral", &FbxBoolDT, "Use Offload Peripheral", false,
     F::eUIHidden | F::eNotSavable},
    {"AdvOptGrp|UnitsGrp|TotalUnitsScale", &FbxTextLineDT, "Total Units Scale", {}, F::eNone},
    {"AdvOptGrp|UnitsGrp|DynamicScaleConversion", &FbxBoolDT, "Automatic", true, F::eUIHint2},
    {"AdvOptGrp|UnitsGrp|UnitsSelector", &FbxEnumDT, "Scene units converted to", 0, F::eUIDisabled},
    {"AdvOptGrp|UnitsGrp|UnitsScale", &FbxDoubleDT, "Unit Scale Factor", 1.0, F::eUIHidden | F::eNotSavable},
    {"AdvOptGrp|UnitsGrp|MasterScale", &FbxDoubleDT, "Additional Scale Factor", 1.0,
     F::eUIHidden | F::eNotSavable},
    {"IncludeGrp|Animation|BakeComplexAnimation|BakeFrameStart", &FbxIntDT, "Start", 1, F::eNone},
    {"IncludeGrp|Animation|BakeComplexAnimation|BakeFrameEnd", &FbxIntDT, "End", 200, F::eNone},
    {"IncludeGrp|Animation|BakeComplexAnimation|BakeFrameStep", &FbxIntDT, "Step", 1, F::eNone},
    {"IncludeGrp|Animation|BakeComplexAnimation|ResampleAnimationCurves", &FbxBoolDT, "Resample All", false,
     F::eNone},
    {"IncludeGrp|Animation|BakeComplexAnimation|BakeFrameStartNoReset", &FbxBoolDT,
     "Bake Frame Start No Reset", false, F::eUIHidden | F::eNotSavable},
    {"IncludeGrp|Animation|BakeComplexAnimation|BakeFrameEndNoReset", &FbxBoolDT, "Bake Frame End No Reset",
     false, F::eUIHidden | F::eNotSavable},
    {"IncludeGrp|Animation|BakeComplexAnimation|BakeFrameStepNoReset", &FbxBoolDT, "Bake Frame Step No Reset",
     false, F::eUIHidden | F::eNotSavable},
    {"IncludeGrp|Animation|CurveFilter", &FbxBoolDT, "Curve Filters", false, F::eUIBoolGroup},
    {"IncludeGrp|Animation|CurveFilter|CurveFilterApplyCstKeyRed", &FbxBoolDT, "Constant Key Reducer", false,
     F::eUIBoolGroup},
    {"IncludeGrp|Animation|CurveFilter|CurveFilterApplyCstKeyRed|CurveFilterSamplingRate", &FbxDoubleDT,
     "Resampling Rate (fps)", 30.0, F::eUIHidden | F::eNotSavable},
    {"IncludeGrp|Animation|CurveFilter|CurveFilterApplyCstKeyRed|CurveFilterCstKeyRedTPrec",
     &FbxDoubleDT,
     "Translation Precision",
     0.00009,
     F::eNone,
     {},
     {0.0, 1.0}},
    {"IncludeGrp|Animation|CurveFilter|CurveFilterApplyCstKeyRed|CurveFilterCstKeyRedRPrec",
     &FbxDoubleDT,
     "Rotation Precision",
     0.009,
     F::eNone,
     {},
     {0.0, 1.0}},
    {"IncludeGrp|Animation|CurveFilter|CurveFilterApplyCstKeyRed|CurveFilterCstKeyRedSPrec",
     &FbxDoubleDT,
     "Scaling Precision",
     0.004,
     F::eNone,
     {},
     {0.0, 1.0}},
    {"IncludeGrp|Animation|CurveFilter|CurveFilterApplyCstKeyRed|CurveFilterCstKeyRedOPrec",
     &FbxDoubleDT,
     "Other Precision",
     0.009,
     F::eNone,
     {},
     {0.0, 1.0}},
    {"IncludeGrp|Animation|CurveFilter|CurveFilterApplyCstKeyRed|AutoTangentsOnly", &FbxBoolDT,
     "Auto tangents only", true, F::eNone},
    {"IncludeGrp|Animation|ExtraGrp|UseSceneName", &FbxBoolDT, "Use scene name", false, F::eNone},
    {"IncludeGrp|Animation|ExtraGrp|RemoveSingleKey", &FbxBoolDT, "Remove single key", false, F::eNone},
    {"IncludeGrp|BindPose", &FbxBoolDT, "Bind Pose", true, F::eUIHidden},
    {"IncludeGrp|PivotToNulls", &FbxBoolDT, "Pivot To Null", false, F::eUIHidden},
    {"IncludeGrp|EmbedTextureGrp|EmbedTexture", &FbxBoolDT, "Embed Media", false, F::eNone},
    {"IncludeGrp|CameraGrp|Camera", &FbxBoolDT, "Cameras", true, F::eNone},
    {"IncludeGrp|LightGrp|Light", &FbxBoolDT, "Lights", true, F::eNone},
    {"IncludeGrp|Animation|Deformation|Skins", &FbxBoolDT, "Skins", true, F::eNone},
    {"AdvOptGrp|UI|ShowWarningsManager", &FbxBoolDT, "Show Warning Manager", true, F::eNone},
    {"AdvOptGrp|UI|GenerateLogData", &FbxBoolDT, "Generate Log Data", true, F::eNone},
    {"AdvOptGrp|UI|PluginVersionsURL", &FbxStringDT, "Plugin Versions URL", {""}, F::eUIHidden},
    {"AdvOptGrp|UI|ShowUIMode", &FbxBoolDT, "Show UI", true, F::eUIHidden | F::eNotSavable},
    {"AdvOptGrp|Cache|CacheSize", &FbxIntDT, "Cache size", 8, F::eUIHidden | F::eNotSavable},
};

// Adds the top of one direction, the property on which the relative paths of the tables hang, with
// its name as its label too. AddPropertyGroup has no parameter for eUIHint1, so the flag is set on
// the property it returns. Adding a group again sets its flags anew, which is why the flag has to
// follow the call and can't be set once beforehand.
void AddDirection(FbxIOSettings& settings, const char* name) {
    settings.AddPropertyGroup(name, FbxStringDT, name).ModifyFlag(FbxPropertyFlags::eUIHint1, true);
}

}  // namespace

// Fills the branch of one direction; settings that serve both need two calls, one with true and
// one with false. The order of the three steps matters. The groups come first because they bring
// the direction's top and the parents of the options, and FileFormat needs AdvOptGrp from the same
// table. The options of single formats aren't added here but through
// FillIOSettingsForReadersRegistered and FillIOSettingsForWritersRegistered.
void FbxManager::FillCommonIOSettings(FbxIOSettings& settings, bool import) {
    if (import) {
        Create_Common_Import_IOSettings_Groups(settings);
        Add_Common_Import_IOSettings(settings);
        Add_Common_RW_Import_IOSettings(settings);
    } else {
        Create_Common_Export_IOSettings_Groups(settings);
        Add_Common_Export_IOSettings(settings);
        Add_Common_RW_Export_IOSettings(settings);
    }
}

// Has to run before the other two import steps, since neither of them adds "Import" itself.
void FbxManager::Create_Common_Import_IOSettings_Groups(FbxIOSettings& settings) {
    AddDirection(settings, "Import");
    // The name given here goes in front of the table's paths and must be the one given to
    // AddDirection: "AdvOptGrp|UI" becomes "Import|AdvOptGrp|UI".
    FbxAddIOOptions(settings, "Import", kImportGroups);
}

// Has to run before the other two export steps. It leaves the "Import" branch alone, so one
// settings object can hold both directions side by side.
void FbxManager::Create_Common_Export_IOSettings_Groups(FbxIOSettings& settings) {
    AddDirection(settings, "Export");
    FbxAddIOOptions(settings, "Export", kExportGroups);
}

// Relies on the groups already being there: "IncludeGrp|LightGrp|Light" needs
// "Import|IncludeGrp|LightGrp", which only kImportGroups supplies.
void FbxManager::Add_Common_Import_IOSettings(FbxIOSettings& settings) {
    FbxAddIOOptions(settings, "Import", kImportOptions);
}

// Relies on the export groups in the same way.
// "IncludeGrp|Animation|BakeComplexAnimation|BakeFrameStart" lies three levels below "Export", and
// all three come from kExportGroups.
void FbxManager::Add_Common_Export_IOSettings(FbxIOSettings& settings) {
    FbxAddIOOptions(settings, "Export", kExportOptions);
}

// Adds a single group and none of the formats' own options. It needs "Import|AdvOptGrp", so it
// follows Create_Common_Import_IOSettings_Groups.
void FbxManager::Add_Common_RW_Import_IOSettings(FbxIOSettings& settings) {
    FbxAddIOOptions(settings, "Import", kFileFormat);
}

// The counterpart for "Export", from the same table, so a change to the flags in kFileFormat
// reaches both directions.
void FbxManager::Add_Common_RW_Export_IOSettings(FbxIOSettings& settings) {
    FbxAddIOOptions(settings, "Export", kFileFormat);
}

// Leaves the work to the registry of this manager, which has to exist by then. Options of a format
// have paths below "Import|AdvOptGrp|FileFormat", so FillCommonIOSettings belongs before this
// call, with import set to true.
void FbxManager::FillIOSettingsForReadersRegistered(FbxIOSettings& settings) {
    GetIOPluginRegistry()->FillIOSettingsForReadersRegistered(settings);
}

// The same for export: the common options come first, with import set to false, so that
// "Export|AdvOptGrp|FileFormat" is there.
void FbxManager::FillIOSettingsForWritersRegistered(FbxIOSettings& settings) {
    GetIOPluginRegistry()->FillIOSettingsForWritersRegistered(settings);
}

}  // namespace fbxsdk
