// What a "Model" record holds for the attribute of its node. The writer's side is
// fbxwriterfbx5_attributes.cpp.
#include <iterator>

#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbx5nodetokens.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbx7nodetokens.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxopticalreference.h"
#include "fbxsdk/shading/fbxfiletexture.h"

namespace fbxsdk {

namespace {

// The attribute sits on the node before its reader fills it, so a reader that fails has to take it
// away again, as the mesh branch does.
template <class T>
T* Attach(FbxReaderFbxBase& reader, FbxNode& node) {
    T* attribute = reader.MakeInScene<T>("");
    node.SetNodeAttribute(attribute);
    return attribute;
}

}  // namespace

// Looks the type up among the markers and skeletons first and compares it with the single names
// after that. A type found nowhere leaves the node without an attribute. ReadNode calls this for
// both layouts, before it reads the node's own properties.
void FbxReaderFbx5_Impl::ReadNodeAttribute(FbxNode& node) {
    // Runs on leaving the function, whichever branch was taken, so the textures noted for one node
    // can't turn up on the next.
    const FbxScopeGuard forgetTextures([this] { mTextures.clear(); });
    // Only meshes have none.
    const std::string type = mContainer->FieldReadS("Type", "Mesh");
    // The tables give enum values, and 0 can be one of them. That is why "not found" is -1 and the
    // tests below ask for at least 0.
    const int markerType = FindFbx7Value(kMarkerTypes, type, -1);
    const int skeletonType = FindFbx7Value(kSkeletonTypes, type, -1);
    if (markerType >= 0) {
        auto* marker = Attach<FbxMarker>(*this, node);
        marker->SetType(static_cast<FbxMarker::EType>(markerType));
        ReadMarker(marker);
    } else if (skeletonType >= 0) {
        auto* skeleton = Attach<FbxSkeleton>(*this, node);
        skeleton->SetSkeletonType(static_cast<FbxSkeleton::EType>(skeletonType));
        ReadSkeleton(skeleton);
    } else if (type == "Null") {
        ReadNull(Attach<FbxNull>(*this, node));
    } else if (type == "Light") {
        ReadOlderLight(*Attach<FbxLight>(*this, node));
    } else if (type == "Camera") {
        ReadCamera(*Attach<FbxCamera>(*this, node));
    } else if (type == "CameraSwitcher") {
        ReadCameraSwitcher(Attach<FbxCameraSwitcher>(*this, node));
    } else if (type == "Optical") {
        // Nothing of its record is read here; having the attribute is enough.
        Attach<FbxOpticalReference>(*this, node);
    } else if (type == "Mesh") {
        auto* mesh = Attach<FbxMesh>(*this, node);
        // A mesh that couldn't be read is destroyed rather than left half filled, unlike the NURBS
        // below.
        if (!ReadMesh(*mesh)) mesh->Destroy();
    } else if (type == "Nurb") {
        // What could be read of it stays.
        ReadNurb(*Attach<FbxNurbs>(*this, node));
    } else if (type == "Patch") {
        ReadPatch(*Attach<FbxPatch>(*this, node));
    }
}

// -- Cameras --

namespace {

// Records that are values of a camera as they stand; each has a default.
struct CameraFlag {
    const char* mRecord;
    // A pointer to the member, so that one loop in ReadCamera can set each property of whichever
    // camera it is given.
    FbxPropertyT<bool> FbxCamera::*mProperty;
    bool mDefault;
};
// ReadCamera sets every one of these, with or without a record. A file that lacks "ShowGrid"
// switches the grid on, and one that lacks "ViewFrustum" switches the frustum off, whatever the
// new camera had. A new row therefore needs the default that such files expect.
constexpr CameraFlag kCameraFlags[] = {
    {"CameraLock", &FbxCamera::LockMode, false},
    {"ForegroundTransparent", &FbxCamera::ShowFrontplate, true},
    {"ViewLookAt", &FbxCamera::ViewCameraToLookAt, true},
    {"ViewFrustum", &FbxCamera::ViewFrustumNearFarPlane, false},
    {"ShowGrid", &FbxCamera::ShowGrid, true},
    {"ShowAzimut", &FbxCamera::ShowAzimut, true},
    {"ShowName", &FbxCamera::ShowName, true},
    {"ShowTimeCode", &FbxCamera::ShowTimeCode, false},
    {"DisplaySafeArea", &FbxCamera::DisplaySafeArea, false},
    {"DisplaySafeAreaOnRender", &FbxCamera::DisplaySafeAreaOnRender, false},
    {"UseFrameColor", &FbxCamera::UseFrameColor, false},
};

// These change nothing where they are missing.
struct CameraNumber {
    const char* mRecord;
    FbxPropertyT<double> FbxCamera::*mProperty;
};
// Read through InRecord, not with a default, so that a missing record leaves alone what the focal
// length or field of view has set before.
constexpr CameraNumber kCameraNumbers[] = {
    {"FieldOfViewXProperty", &FbxCamera::FieldOfViewX},
    {"FieldOfViewYProperty", &FbxCamera::FieldOfViewY},
    {"OpticalCenterXProperty", &FbxCamera::OpticalCenterX},
    {"OpticalCenterYProperty", &FbxCamera::OpticalCenterY},
    {"TurnTable", &FbxCamera::TurnTable},
};

// T comes from the property, so the number in the file is cast to that property's own enum and the
// callers needn't name it.
template <class T>
void SetEnum(FbxPropertyT<T>& property, int value) {
    property.Set(static_cast<T>(value));
}

// What a named format brings replaces the values before it.
void ReadFormats(FbxIO& io, FbxCamera& camera, int version) {
    // Up to version 116 the two aspects are whole numbers, from 117 on they are read as doubles.
    // Reading with the wrong call would misread the field.
    constexpr int kLastVersionWithWholeAspects = 116;
    const auto readAspect = [&](const char* name) {
        return version > kLastVersionWithWholeAspects ? io.FieldReadD(name) : io.FieldReadI(name);
    };
    const auto mode = static_cast<FbxCamera::EAspectRatioMode>(io.FieldReadI("AspectType"));
    const double width = readAspect("AspectW");
    camera.SetAspect(mode, width, readAspect("AspectH"));
    camera.SetPixelRatio(io.FieldReadD("PixelRatio", 1.0));
    // A name that the table doesn't have becomes the custom format.
    camera.SetFormat(static_cast<FbxCamera::EFormat>(
        FindFbx7Value(kFbx5CameraFormats, io.FieldReadS("FormatName"), FbxCamera::eCustomFormat)));

    camera.SetApertureMode(static_cast<FbxCamera::EApertureMode>(io.FieldReadI("ApertureMode")));
    // One record with two values without names: the width first, then the height.
    InRecord(io, "CameraAperture", [&] {
        camera.SetApertureWidth(io.FieldReadD());
        camera.SetApertureHeight(io.FieldReadD());
    });
    camera.SetSqueezeRatio(io.FieldReadD("SqueezeRatio"));
    const FbxString aperture = FbxObject::StripPrefix(io.FieldReadS("ApertureFormat"));
    // No name and an unknown name mean different things: without one the camera gets the 35 mm TV
    // projection, while a name that isn't in the table makes it a custom aperture.
    const int defaultAperture =
        aperture.IsEmpty() ? FbxCamera::e35mmTVProjection : FbxCamera::eCustomAperture;
    camera.SetApertureFormat(static_cast<FbxCamera::EApertureFormat>(
        FindFbx7Value(kFbx5ApertureFormats, std::string_view(aperture), defaultAperture)));
}

// The values in each of these records are told apart only by their order, so the reads must stay
// in sequence. A missing record keeps the camera's values. The last setting is different, as it is
// always written: a missing "UseOverSamplingTime" reads as 1 and gives false.
void ReadLens(FbxIO& io, FbxCamera& camera) {
    InRecord(io, "DepthOfField", [&] {
        camera.UseDepthOfField.Set(io.FieldReadB());
        SetEnum(camera.FocusSource, io.FieldReadI());
        camera.FocusAngle.Set(io.FieldReadD());
        camera.FocusDistance.Set(io.FieldReadD());
    });
    InRecord(io, "Antialiasing", [&] {
        camera.UseAntialiasing.Set(io.FieldReadB());
        SetEnum(camera.AntialiasingMethod, io.FieldReadI());
        camera.AntialiasingIntensity.Set(io.FieldReadD());
    });
    InRecord(io, "OverSampling", [&] {
        camera.FrameSamplingCount.Set(io.FieldReadI());
        SetEnum(camera.FrameSamplingType, io.FieldReadI());
        camera.UseAccumulationBuffer.Set(io.FieldReadB());
    });
    // The file has it the other way round.
    camera.UseRealTimeDOFAndAA.Set(io.FieldReadI("UseOverSamplingTime", 1) == 0);
}

}  // namespace

// The base reader runs for both layouts. Only in the older one are the camera's values records of
// the model itself, and everything after the early return reads those.
void FbxReaderFbx5_Impl::ReadCamera(FbxCamera& camera) {
    FbxIO& io = *mContainer;
    // Decides three things further down: whole or fractional aspects (116), media names or texture
    // names for the background (200), and focal length or field of view (210).
    const int version = io.FieldReadI("Version");
    FbxReaderFbxBase::ReadCamera(&camera);
    if (!io.IsBeforeVersion6()) return;

    camera.Roll.Set(io.FieldReadD("Roll"));
    // The attribute's type has used up the first record of that name.
    SetEnum(camera.CameraProjectionType, io.FieldReadI("Type"));
    ReadFormats(io, camera, version);
    camera.SetNearPlane(io.FieldReadD("NearPlane", 10.0));
    camera.SetFarPlane(io.FieldReadD("FarPlane", 4000.0));
    constexpr int kFirstVersionWithFocalLength = 210;
    // Version 209 still has an angle, in a record named "Aperture", which goes into FieldOfView.
    // It has nothing to do with the width and height in "CameraAperture".
    if (version >= kFirstVersionWithFocalLength) {
        camera.FocalLength.Set(io.FieldReadD("FocalLength", 35.0));
    } else {
        camera.FieldOfView.Set(io.FieldReadD("Aperture"));
    }
    for (const CameraNumber& row : kCameraNumbers)
        InRecord(io, row.mRecord, [&] { (camera.*row.mProperty).Set(io.FieldReadD()); });
    for (const CameraFlag& row : kCameraFlags)
        (camera.*row.mProperty).Set(io.FieldReadB(row.mRecord, row.mDefault));
    ReadCameraBackground(camera, version);

    SetEnum(camera.SafeAreaDisplayStyle, io.FieldReadI("SafeAreaStyle", FbxCamera::eSafeAreaSquare));
    const auto readColor = [&](const char* name, const FbxDouble3& defaultColor) {
        FbxDouble3 color;
        // A missing record fills the colour from the default, so the local variable needs no value
        // of its own.
        io.FieldRead3D(name, color.Buffer(), defaultColor.Buffer());
        return color;
    };
    camera.BackgroundColor.Set(readColor("BackGroundColor", FbxDouble3(0.0, 0.0, 0.0)));
    camera.FrameColor.Set(readColor("FrameColor", FbxDouble3(0.3, 0.3, 0.3)));
    InBlock(io, "CameraAndLens", [&] { ReadLens(io, camera); });
}

// The background is only named here and connected later. From version 200 on the camera keeps a
// media name, for which ReadMedia makes a texture. Earlier versions name a texture, and
// ResolveCameraBackgrounds looks for it among those in the scene.
void FbxReaderFbx5_Impl::ReadCameraBackground(FbxCamera& camera, int version) {
    FbxIO& io = *mContainer;
    constexpr int kFirstVersionWithMediaNames = 200;
    if (version >= kFirstVersionWithMediaNames) {
        camera.SetBackgroundMediaName(FbxObject::StripPrefix(io.FieldReadS("Media")));
    } else {
        // Where both records are present, the second one wins, because it is set last.
        for (const char* record : {"BackgroundTexture", "VideoClipTexture"})
            InRecord(io, record, [&] { camera.SetBackgroundFileName(io.FieldReadS()); });
        // The list keeps a plain pointer, so the camera must live until ResolveCameraBackgrounds
        // has run.
        if (const char* name = camera.GetBackgroundFileName())
            mCameraBackgrounds.emplace_back(FbxObject::StripPrefix(name).Buffer(), &camera);
    }
    SetEnum(camera.ViewFrustumBackPlaneMode, io.FieldReadI("ViewFrustumPlane", FbxCamera::ePlanesWhenMedia));
    camera.BackgroundAlphaTreshold.Set(io.FieldReadD("BackgroundTreshold", 0.5));
    constexpr int kCenterAndKeepRatio = 6;
    const int flags = io.FieldReadI("DisplayMode", kCenterAndKeepRatio);
    // Bit i of the number belongs to entry i of the table. The default 6 is binary 110: entry 0
    // becomes false, entries 1 and 2 become true. The shift binds tighter than the &, so each turn
    // tests a single bit.
    for (std::size_t i = 0; i < std::size(kFbx5BackPlateFlags); ++i)
        (camera.*kFbx5BackPlateFlags[i]).Set((flags >> i & 1) != 0);
    camera.BackPlaneDistance.Set(io.FieldReadD("ViewFrustumPlaneDistance", 100.0));
    SetEnum(camera.BackPlaneDistanceMode, io.FieldReadI("ViewFrustumPlaneDistanceMode"));
}

// Here the switcher has a section of its own and no "Model" record, so the node that carries it is
// made by hand. The values go through the same ReadCameraSwitcher that serves a switcher found in
// a model.
void FbxReaderFbx5_Impl::ReadSwitcher(FbxScene& scene) {
    InBlock(*mContainer, "Switcher", [&] {
        // Without a switcher there are only the names of the cameras.
        if (mContainer->FieldGetInstanceCount("CameraId") == 0) return;
        auto* switcher = FbxCameraSwitcher::Create(&scene, "");
        FbxNode::Create(&scene, "Camera Switcher")->SetNodeAttribute(switcher);
        // The scene's camera settings must learn of the switcher, as being on a node doesn't tell
        // them.
        scene.GetGlobalCameraSettings().SetCameraSwitcher(switcher);
        ReadCameraSwitcher(switcher);
    });
}

// Has to run after both the cameras and the textures were read, since it matches the names noted
// by ReadCameraBackground with the textures in the scene. A name without a texture leaves its
// camera unchanged.
void FbxReaderFbx5_Impl::ResolveCameraBackgrounds(FbxScene& scene) {
    if (mCameraBackgrounds.empty()) return;
    // The last one of a name counts.
    std::unordered_map<std::string, FbxFileTexture*> textures;
    for (FbxFileTexture* texture : scene.GetSrcObjects<FbxFileTexture>())
        textures[texture->GetName()] = texture;
    for (const auto& [name, camera] : mCameraBackgrounds) {
        const auto found = textures.find(name);
        if (found == textures.end()) continue;
        // Whatever was connected before goes first; otherwise the camera would end up with two
        // background textures.
        camera->BackgroundTexture.DisconnectAllSrcObject();
        camera->BackgroundTexture.ConnectSrcObject(found->second);
        camera->BackgroundTexture.SetValueInheritType(FbxPropertyFlags::eOverride);
    }
}

}  // namespace fbxsdk
