// What the "Model" records of FBX 5 files call the limits of a node and the formats of a camera: the reader
// and the writer share it.
#pragma once

#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/fileio/fbxlimitsutilities.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

struct Fbx5LimitKind {
    FbxLimitsUtilities::EType mType;
    // Its records start with it: "TXMin" is the least translation along X.
    const char* mLetter;
    FbxLimits& (FbxNode::*mLimits)();
    // The value that a missing record stands for.
    double mNeutral;
};

// In the order of their numbers.
inline constexpr Fbx5LimitKind kFbx5LimitKinds[] = {
    {FbxLimitsUtilities::eTranslation, "T", &FbxNode::GetTranslationLimits, 0.0},
    {FbxLimitsUtilities::eRotation, "R", &FbxNode::GetRotationLimits, 0.0},
    {FbxLimitsUtilities::eScaling, "S", &FbxNode::GetScalingLimits, 1.0},
};

// "Default", "Min", "Max" or "Axis" for one axis.
inline FbxString Fbx5LimitRecord(const Fbx5LimitKind& kind, int axis, const char* ending) {
    constexpr const char* kAxes[] = {"X", "Y", "Z"};
    return FbxString(kind.mLetter) + kAxes[axis] + ending;
}

// The file knows no side without a limit beside limited ones: there it has this, as the least with a minus.
inline constexpr double kFbx5FreeSide = 1e9;

// Any other value or text is the custom one.
inline constexpr char kFbx5CustomFormat[] = "Custom";
inline constexpr Fbx7Token kFbx5CameraFormats[] = {
    {FbxCamera::eD1NTSC, "D1 NTSC"},  {FbxCamera::eNTSC, "NTSC"},
    {FbxCamera::ePAL, "PAL"},         {FbxCamera::eD1PAL, "D1 PAL"},
    {FbxCamera::eHD, "HD"},           {FbxCamera::e640x480, "640x480"},
    {FbxCamera::e320x200, "320x200"}, {FbxCamera::e320x240, "320x240"},
    {FbxCamera::e128x128, "128x128"}, {FbxCamera::eFullScreen, "Full Screen"},
};
inline constexpr Fbx7Token kFbx5ApertureFormats[] = {
    {FbxCamera::e16mmTheatrical, "16mm Theatrical"},
    {FbxCamera::eSuper16mm, "Super 16mm"},
    {FbxCamera::e35mmAcademy, "35mm Academy"},
    {FbxCamera::e35mmTVProjection, "35mm TV Projection"},
    {FbxCamera::e35mmFullAperture, "35mm Full Aperture"},
    {FbxCamera::e35mm185Projection, "35mm 1.85 Projection"},
    {FbxCamera::e35mmAnamorphic, "35mm Anamorphic"},
    {FbxCamera::e70mmProjection, "70mm Projection"},
    {FbxCamera::eVistaVision, "VistaVision"},
    {FbxCamera::eDynaVision, "Dynavision"},
    {FbxCamera::eIMax, "Imax"},
};

// "DisplayMode" holds these, the first one as its lowest bit.
inline constexpr FbxPropertyT<bool> FbxCamera::*kFbx5BackPlateFlags[] = {
    &FbxCamera::BackPlateFitImage, &FbxCamera::BackPlateCenter, &FbxCamera::BackPlateKeepRatio,
    &FbxCamera::BackPlateCrop};

}  // namespace fbxsdk
