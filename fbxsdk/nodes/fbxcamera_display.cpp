// The display options of a viewer: plain values.
#include "fbxsdk/nodes/fbxcamera.h"

namespace fbxsdk {

// The property is spelled ShowFrontplate, unlike the accessors, so a search for one spelling
// misses the other. The setters from here on hand their value straight to a property, without
// checks.
void FbxCamera::SetShowFrontPlate(bool on) {
    ShowFrontplate.Set(on);
}

bool FbxCamera::GetShowFrontPlate() const {
    return ShowFrontplate.Get();
}

// Takes the display enumeration; the distance modes below use a different one,
// EFrontBackPlaneDistanceMode.
void FbxCamera::SetViewFrustumFrontPlaneMode(EFrontBackPlaneDisplayMode mode) {
    ViewFrustumFrontPlaneMode.Set(mode);
}

FbxCamera::EFrontBackPlaneDisplayMode FbxCamera::GetViewFrustumFrontPlaneMode() const {
    return ViewFrustumFrontPlaneMode.Get();
}

// Stores the bare number. FrontPlaneDistanceMode is a separate property, so changing the mode does
// not convert a distance that was set before.
void FbxCamera::SetFrontPlaneDistance(double distance) {
    FrontPlaneDistance.Set(distance);
}

double FbxCamera::GetFrontPlaneDistance() const {
    return FrontPlaneDistance.Get();
}

void FbxCamera::SetFrontPlaneDistanceMode(EFrontBackPlaneDistanceMode mode) {
    FrontPlaneDistanceMode.Set(mode);
}

FbxCamera::EFrontBackPlaneDistanceMode FbxCamera::GetFrontPlaneDistanceMode() const {
    return FrontPlaneDistanceMode.Get();
}

// Nothing is clamped here; a limit could come only from the property itself.
void FbxCamera::SetForegroundOpacity(double opacity) {
    ForegroundOpacity.Set(opacity);
}

double FbxCamera::GetForegroundOpacity() const {
    return ForegroundOpacity.Get();
}

// "Treshold" is the spelling of both the accessors and the property, so a rename has to cover them
// together.
void FbxCamera::SetBackgroundAlphaTreshold(double value) {
    BackgroundAlphaTreshold.Set(value);
}

double FbxCamera::GetBackgroundAlphaTreshold() const {
    return BackgroundAlphaTreshold.Get();
}

void FbxCamera::SetBackPlaneDistanceMode(EFrontBackPlaneDistanceMode mode) {
    BackPlaneDistanceMode.Set(mode);
}

FbxCamera::EFrontBackPlaneDistanceMode FbxCamera::GetBackPlaneDistanceMode() const {
    return BackPlaneDistanceMode.Get();
}

// Kept under another name, ViewCameraToLookAt. It is only a flag: the look-at point itself stays
// as it was.
void FbxCamera::SetViewCameraInterest(bool on) {
    ViewCameraToLookAt.Set(on);
}

bool FbxCamera::GetViewCameraInterest() const {
    return ViewCameraToLookAt.Get();
}

// Fit, crop, centre and keep-ratio are four independent flags; setting one does not clear another,
// even where two seem to compete.
void FbxCamera::SetBackPlateFitImage(bool on) {
    BackPlateFitImage.Set(on);
}

bool FbxCamera::GetBackPlateFitImage() const {
    return BackPlateFitImage.Get();
}

void FbxCamera::SetBackPlateCrop(bool on) {
    BackPlateCrop.Set(on);
}

bool FbxCamera::GetBackPlateCrop() const {
    return BackPlateCrop.Get();
}

void FbxCamera::SetBackPlateCenter(bool on) {
    BackPlateCenter.Set(on);
}

bool FbxCamera::GetBackPlateCenter() const {
    return BackPlateCenter.Get();
}

void FbxCamera::SetBackPlateKeepRatio(bool on) {
    BackPlateKeepRatio.Set(on);
}

bool FbxCamera::GetBackPlateKeepRatio() const {
    return BackPlateKeepRatio.Get();
}

// The front plate has its own four flags, so a change to the back plate does not carry over.
void FbxCamera::SetFrontPlateFitImage(bool on) {
    FrontPlateFitImage.Set(on);
}

bool FbxCamera::GetFrontPlateFitImage() const {
    return FrontPlateFitImage.Get();
}

void FbxCamera::SetFrontPlateCrop(bool on) {
    FrontPlateCrop.Set(on);
}

bool FbxCamera::GetFrontPlateCrop() const {
    return FrontPlateCrop.Get();
}

void FbxCamera::SetFrontPlateCenter(bool on) {
    FrontPlateCenter.Set(on);
}

bool FbxCamera::GetFrontPlateCenter() const {
    return FrontPlateCenter.Get();
}

void FbxCamera::SetFrontPlateKeepRatio(bool on) {
    FrontPlateKeepRatio.Set(on);
}

bool FbxCamera::GetFrontPlateKeepRatio() const {
    return FrontPlateKeepRatio.Get();
}

// One flag covers both planes. The NearPlane and FarPlane values used for projection and
// visibility are untouched.
void FbxCamera::SetViewNearFarPlanes(bool on) {
    ViewFrustumNearFarPlane.Set(on);
}

bool FbxCamera::GetViewNearFarPlanes() const {
    return ViewFrustumNearFarPlane.Get();
}

void FbxCamera::SetViewFrustumBackPlaneMode(EFrontBackPlaneDisplayMode mode) {
    ViewFrustumBackPlaneMode.Set(mode);
}

FbxCamera::EFrontBackPlaneDisplayMode FbxCamera::GetViewFrustumBackPlaneMode() const {
    return ViewFrustumBackPlaneMode.Get();
}

}  // namespace fbxsdk
