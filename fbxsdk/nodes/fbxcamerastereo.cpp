/*
 * Derives the film offset and the placement of two eyes from the parameters of one stereo camera.
 * The eyes are reached through link properties, checked for their type on each read. The public
 * methods for left and right share one calculation each and pass a side of 1 or -1, which mirrors
 * the result. Film offsets are only returned, while ConnectProperties makes the eyes follow this
 * camera's lens, clipping planes and film size.
 */
#include "fbxsdk/nodes/fbxcamerastereo.h"

#include <cmath>

#include "fbxsdk/base/fbxangles.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

constexpr double kTwoInchesInMillimetres = 50.8;

// The link properties accept other objects too, so one that is no camera reads as null, just like
// an empty link.
FbxCamera* AsCamera(FbxObject* object) {
    return object && object->Is<FbxCamera>() ? static_cast<FbxCamera*>(object) : nullptr;
}

bool Link(FbxPropertyT<FbxObject*>& link, FbxCamera* camera) {
    // Clearing a link sets no value, so only what is left of it tells whether that was allowed.
    return link.Set(camera) || (!camera && link.GetSrcObjectCount() == 0);
}

}  // namespace

void FbxCameraStereo::ConstructProperties(bool forceSet) {
    FbxCamera::ConstructProperties(forceSet);
    constexpr int kAnimatable = FbxPropertyFlags::eAnimatable;
    // The labels of Stereo stand in the order of EStereoType, whose values run from 0 to 3, so a
    // new type needs its label at the same place.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxCameraStereo::Stereo>,
         "Stereo",
         &FbxEnumDT,
         eNone,
         0,
         {"None", "Converged", "Off-axis", "Parallel"}},
        {FbxMember<&FbxCameraStereo::InteraxialSeparation>, "InteraxialSeparation", &FbxDoubleDT, 0.0,
         kAnimatable},
        {FbxMember<&FbxCameraStereo::ZeroParallax>, "ZeroParallax", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCameraStereo::ToeInAdjust>, "ToeInAdjust", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCameraStereo::FilmOffsetRightCam>, "FilmOffsetRightCam", &FbxDoubleDT, 0.0,
         kAnimatable},
        {FbxMember<&FbxCameraStereo::FilmOffsetLeftCam>, "FilmOffsetLeftCam", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxCameraStereo::RightCamera>, "RightCamera", &FbxReferenceObjectDT},
        {FbxMember<&FbxCameraStereo::LeftCamera>, "LeftCamera", &FbxReferenceObjectDT},
        {FbxMember<&FbxCameraStereo::PrecompFileName>, "PrecompFileName", &FbxStringDT, ""},
        {FbxMember<&FbxCameraStereo::RelativePrecompFileName>, "RelativePrecompFileName", &FbxStringDT, ""},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxCameraStereo::Reset() {
    ResetProperties();
}

FbxCamera* FbxCameraStereo::GetLeftCamera() const {
    return AsCamera(LeftCamera.Get());
}

FbxCamera* FbxCameraStereo::GetRightCamera() const {
    return AsCamera(RightCamera.Get());
}

bool FbxCameraStereo::SetLeftCamera(FbxCamera* camera) {
    return Link(LeftCamera, camera);
}

bool FbxCameraStereo::SetRightCamera(FbxCamera* camera) {
    return Link(RightCamera, camera);
}

bool FbxCameraStereo::ConnectProperties() {
    FbxCamera* const eyes[] = {GetLeftCamera(), GetRightCamera()};
    // Checked before the loop, so with one eye missing neither is connected.
    if (!eyes[0] || !eyes[1]) return false;
    for (FbxCamera* eye : eyes) {
        // The film offset is left out because it differs between the eyes; the Reevaluate methods
        // compute it.
        eye->FocalLength.ConnectSrcProperty(FocalLength);
        eye->FarPlane.ConnectSrcProperty(FarPlane);
        eye->NearPlane.ConnectSrcProperty(NearPlane);
        eye->FilmWidth.ConnectSrcProperty(FilmWidth);
        eye->FilmHeight.ConnectSrcProperty(FilmHeight);
        eye->FilmSqueezeRatio.ConnectSrcProperty(FilmSqueezeRatio);
    }
    return true;
}

double FbxCameraStereo::EvaluateFilmOffsetX(const FbxCamera* eye, double offset, int side) const {
    if (!eye) return 0.0;
    // Without stereo, or with parallel eyes, the offset is 0 and the eye's own setting is ignored.
    // A value outside the enumeration leaves the switch and returns the eye's present offset.
    switch (Stereo.Get()) {
        case eNone:
        case eParallel:
            return 0.0;
        case eConverged:
            return offset;
        case eOffAxis: {
            const double distance = ZeroParallax.Get();
            // No plane of zero parallax to aim at, and the division below would fail.
            if (distance == 0.0) return offset;
            const double shift = InteraxialSeparation.Get() * FocalLength.Get();
            // Half the separation times the focal length over the distance is a shift in
            // millimetres; 25.4 makes it inches, and 2 times 25.4 is 50.8. Separation 5.08, focal
            // length 50 and distance 100 give 254 / 5080 = 0.05 for the left eye and -0.05 for the
            // right, before the offset.
            return shift / (distance * side * kTwoInchesInMillimetres) + offset;
        }
    }
    return eye->FilmOffsetX.Get();
}

double FbxCameraStereo::ReevaluateLeftCameraFilmOffsetX() const {
    return EvaluateFilmOffsetX(GetLeftCamera(), FilmOffsetLeftCam.Get(), 1);
}

double FbxCameraStereo::ReevaluateRightCameraFilmOffsetX() const {
    return EvaluateFilmOffsetX(GetRightCamera(), FilmOffsetRightCam.Get(), -1);
}

FbxAMatrix FbxCameraStereo::GetEyeLocalMatrix(int side) const {
    const EStereoType type = Stereo.Get();
    const double separation = InteraxialSeparation.Get();
    double x = 0.0;
    double turn = 0.0;
    // Half the separation to each side: negative x for the left eye, positive for the right.
    if (type != eNone) x = separation * -0.5 * side;
    if (type == eOffAxis) turn = ToeInAdjust.Get();
    if (type == eConverged) {
        const double distance = ZeroParallax.Get();
        // With both at 0 the quotient would be 0 / 0, which is no number. A distance of 0 alone
        // gives infinity, and the arctangent makes 90 degrees of it for a positive separation.
        const bool apart = separation != 0.0 || distance != 0.0;
        // Separation 2 and distance 1 give 45 degrees: the left eye sits at x = -1 turned by -45
        // about Y, the right one at 1 turned by 45, before the toe-in.
        const double angle = apart ? std::atan(separation / (distance + distance)) * kToDegrees : 0.0;
        turn = angle + ToeInAdjust.Get();
    }
    return FbxAMatrix(FbxVector4(x, 0.0, 0.0), FbxVector4(0.0, -side * turn, 0.0), FbxVector4(1.0, 1.0, 1.0));
}

FbxAMatrix FbxCameraStereo::GetLeftCameraLocalMatrix() const {
    return GetEyeLocalMatrix(1);
}

FbxAMatrix FbxCameraStereo::GetRightCameraLocalMatrix() const {
    return GetEyeLocalMatrix(-1);
}

FbxAMatrix FbxCameraStereo::GetLeftCameraGlobalMatrix() const {
    FbxNode* node = GetNode();
    // The eye's matrix stands on the right, so its shift and turn happen in the space of the rig's
    // node.
    return node ? node->EvaluateGlobalTransform(FbxTime(0)) * GetEyeLocalMatrix(1) : FbxAMatrix();
}

FbxAMatrix FbxCameraStereo::GetRightCameraGlobalMatrix() const {
    FbxNode* node = GetNode();
    return node ? node->EvaluateGlobalTransform(FbxTime(0)) * GetEyeLocalMatrix(-1) : FbxAMatrix();
}

}  // namespace fbxsdk
