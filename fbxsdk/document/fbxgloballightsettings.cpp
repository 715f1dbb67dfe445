/*
 * Stores the light settings and keeps two of them within limits: the fog range satisfies 0 <=
 * start <= end, and the shadow intensity stays from 0 to 300. Values outside are moved to the
 * nearest limit without an error. The other setters store what they get.
 */
#include "fbxsdk/document/fbxgloballightsettings.h"

#include <algorithm>

#include "fbxsdk/base/fbxstatus.h"

namespace fbxsdk {

// The defaults come from the member initialisers in the class, so a new member with an initialiser
// is covered at once.
void FbxGlobalLightSettings::RestoreDefaultSettings() {
    *this = FbxGlobalLightSettings();
}

void FbxGlobalLightSettings::SetAmbientColor(const FbxColor& color) {
    mAmbientColor = color;
}
FbxColor FbxGlobalLightSettings::GetAmbientColor() const {
    return mAmbientColor;
}

void FbxGlobalLightSettings::SetFogEnable(bool enable) {
    mFogEnable = enable;
}
bool FbxGlobalLightSettings::GetFogEnable() const {
    return mFogEnable;
}

void FbxGlobalLightSettings::SetFogColor(const FbxColor& color) {
    mFogColor = color;
}
FbxColor FbxGlobalLightSettings::GetFogColor() const {
    return mFogColor;
}

void FbxGlobalLightSettings::SetFogMode(EFogMode mode) {
    mFogMode = mode;
}
FbxGlobalLightSettings::EFogMode FbxGlobalLightSettings::GetFogMode() const {
    return mFogMode;
}

// With the default range of 0.3 to 1000, a start of 2000 becomes 1000 and a start of -5 becomes 0.
// To move the range up to 2000 to 3000, set the end first.
void FbxGlobalLightSettings::SetFogStart(double start) {
    mFogStart = start > mFogEnd ? mFogEnd : std::max(start, 0.0);
}
double FbxGlobalLightSettings::GetFogStart() const {
    return mFogStart;
}

// An end of 0.1 with a start of 0.3 becomes 0.3. To move the range below its present start, set
// the start first.
void FbxGlobalLightSettings::SetFogEnd(double end) {
    mFogEnd = std::max(mFogStart, end);
}
double FbxGlobalLightSettings::GetFogEnd() const {
    return mFogEnd;
}

void FbxGlobalLightSettings::SetFogDensity(double density) {
    mFogDensity = density;
}
double FbxGlobalLightSettings::GetFogDensity() const {
    return mFogDensity;
}

void FbxGlobalLightSettings::SetShadowEnable(bool enable) {
    mShadowEnable = enable;
}
bool FbxGlobalLightSettings::GetShadowEnable() const {
    return mShadowEnable;
}

void FbxGlobalLightSettings::SetShadowIntensity(double intensity) {
    mShadowIntensity = std::clamp(intensity, 0.0, 300.0);
}
double FbxGlobalLightSettings::GetShadowIntensity() const {
    return mShadowIntensity;
}

void FbxGlobalLightSettings::AddShadowPlane(const ShadowPlane& plane) {
    mShadowPlanes.Add(plane);
}

int FbxGlobalLightSettings::GetShadowPlaneCount() const {
    return mShadowPlanes.GetCount();
}

// The status is optional and is cleared first, so an old error does not outlast a successful call.
FbxGlobalLightSettings::ShadowPlane* FbxGlobalLightSettings::GetShadowPlane(int index, FbxStatus* status) {
    if (status) status->Clear();
    if (index >= 0 && index < mShadowPlanes.GetCount()) return &mShadowPlanes[index];
    if (status) status->SetCode(FbxStatus::eIndexOutOfRange);
    return nullptr;
}

void FbxGlobalLightSettings::RemoveAllShadowPlanes() {
    mShadowPlanes.Clear();
}

}  // namespace fbxsdk
