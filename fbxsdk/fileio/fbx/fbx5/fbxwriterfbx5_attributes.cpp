// What a "Model" record holds for the attribute of its node. The reader's side is fbxreaderfbx5_nodes.cpp.
#include <iterator>

#include "fbxsdk/curves/kdatatype.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbx5nodetokens.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbx7nodetokens.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/objects/fbxloadedcontent.h"

namespace fbxsdk {

namespace {

constexpr int kGeometryVersion = 123;
constexpr int kLightVersion = 202;
constexpr int kCameraVersion = 220;

}  // namespace

// -- All attributes --

void FbxWriterFbx5_Impl::WriteNodeAttribute(FbxNode& node) {
    FbxNodeAttribute* attribute = node.GetNodeAttribute();
    // A node without an attribute is treated as eUnknown and so reaches the default case, where
    // the pointer is tested before it is used.
    switch (attribute ? attribute->GetAttributeType() : FbxNodeAttribute::eUnknown) {
        case FbxNodeAttribute::eNull:
            // Passed as a pointer, unlike the others, because the default case calls the same
            // function with none.
            return WriteNull(static_cast<FbxNull*>(attribute));
        case FbxNodeAttribute::eMarker:
            return WriteMarker(static_cast<FbxMarker&>(*attribute));
        case FbxNodeAttribute::eSkeleton:
            return WriteSkeleton(static_cast<FbxSkeleton&>(*attribute));
        case FbxNodeAttribute::eCamera:
            // The false marks a camera that belongs to a node, which gets the "Type" record that
            // producer cameras lack.
            return WriteCamera(static_cast<FbxCamera&>(*attribute), false);
        case FbxNodeAttribute::eCameraSwitcher:
            return WriteCameraSwitcher(static_cast<FbxCameraSwitcher&>(*attribute));
        case FbxNodeAttribute::eLight:
            return WriteLight(static_cast<FbxLight&>(*attribute));
        case FbxNodeAttribute::eOpticalReference:
            return WriteType("Optical", *attribute);
        // Three cases end in a null record: no attribute, the "Model" option switched off, and an
        // attribute that WriteModel refuses. The order of the tests matters, since the last one
        // dereferences the attribute.
        default:
            // Without a type readers would take the node for a mesh.
            if (!attribute || !GetOption("Model", true) || !WriteModel(*attribute, node)) WriteNull(nullptr);
    }
}

// Returns false only where it has written nothing, so the caller can still write a null record
// without leaving two types in the block.
bool FbxWriterFbx5_Impl::WriteModel(FbxNodeAttribute& attribute, const FbxNode& node) {
    if (!attribute.Is<FbxGeometryBase>()) return false;
    // Needs a name: as a temporary, what it returns would be gone before the geometry is written.
    // It lasts until the function returns.
    const auto content = FbxBorrowContent(attribute, &mStatus);
    switch (attribute.GetAttributeType()) {
        case FbxNodeAttribute::eMesh:
            WriteMesh(static_cast<FbxMesh&>(attribute), node);
            return true;
        case FbxNodeAttribute::eNurbs:
            WriteNurb(static_cast<FbxNurbs&>(attribute), node);
            return true;
        case FbxNodeAttribute::ePatch:
            WritePatch(static_cast<FbxPatch&>(attribute), node);
            return true;
        // Geometry of other kinds has no form here and is left to the caller's null record.
        default:
            return false;
    }
}

void FbxWriterFbx5_Impl::WriteType(const char* type, const FbxNodeAttribute& attribute) {
    mContainer->FieldWriteS("Type", type);
    WriteTypeFlags(*mContainer, attribute.GetTypeFlags());
}

// Also serves nodes with no attribute or one that can't be written. The flags are therefore a
// literal, and the size falls back to 100 when there is no object to ask.
void FbxWriterFbx5_Impl::WriteNull(const FbxNull* null) {
    constexpr double kDefaultSize = 100.0;
    mContainer->FieldWriteS("Type", "Null");
    mContainer->FieldWriteS("TypeFlags", "Null");
    WriteBlock(*mContainer, "Properties", [&] {
        mContainer->FieldWriteI("Version", 100);
        mContainer->FieldWriteD("Size", null ? null->Size.Get() : kDefaultSize);
    });
}

void FbxWriterFbx5_Impl::WriteMarker(FbxMarker& marker) {
    // Read once and written twice, in "Properties" and in the "Color" channel below, so both
    // places agree.
    const FbxDouble3 color = marker.Color.Get();
    WriteType(FindFbx7Token(kMarkerTypes, marker.GetType(), "Marker"), marker);
    WriteBlock(*mContainer, "Properties", [&] {
        mContainer->FieldWriteI("Version", 100);
        mContainer->FieldWriteI("Look", marker.Look.Get());
        mContainer->FieldWriteD("Size", marker.Size.Get());
        mContainer->FieldWrite3D("Color", color.Buffer());
        mContainer->FieldWriteI("ShowLabel", marker.ShowLabel.Get());
    });
    if (marker.GetType() == FbxMarker::eIKEffector) {
        // A fixed reach value is written only when its channel has no animation; the same holds
        // for the rotation.
        if (!IsChannelAnimated(marker, KDataTypeIKReachTranslation::DataType))
            mContainer->FieldWriteD("IKReachTranslation", marker.GetDefaultIKReachTranslation());
        if (!IsChannelAnimated(marker, KDataTypeIKReachRotation::DataType))
            mContainer->FieldWriteD("IKReachRotation", marker.GetDefaultIKReachRotation());
    }
    // The callable's type is left open because the function is used nested: once for the colour
    // and, inside that, for each component.
    const auto writeChannel = [&](const char* name, auto writeContent) {
        WriteBlock(*mContainer, "Channel", name, writeContent);
    };
    writeChannel("Color", [&] {
        constexpr const char* kComponents[] = {"X", "Y", "Z"};
        // Gives one channel per component, each with its own "Default". A red of (1, 0, 0) becomes
        // X 1, Y 0 and Z 0, the form that ReadDefaults on the reader's side puts together again.
        for (int i = 0; i < 3; ++i)
            writeChannel(kComponents[i], [&] { mContainer->FieldWriteD("Default", color[i]); });
    });
}

void FbxWriterFbx5_Impl::WriteSkeleton(FbxSkeleton& skeleton) {
    const FbxSkeleton::EType type = skeleton.GetSkeletonType();
    // Only these two types keep their own token. Every other skeleton type is written as "Root".
    const bool isLimb = type == FbxSkeleton::eLimb || type == FbxSkeleton::eLimbNode;
    // The end of a chain has no record of its own.
    WriteType(isLimb ? FindFbx7Token(kSkeletonTypes, type, "") : "Root", skeleton);
    // The length is for eLimb alone, although eLimbNode counts as a limb in the rest of the
    // function.
    if (type == FbxSkeleton::eLimb) mContainer->FieldWriteD("LimbLength", skeleton.LimbLength.Get());
    WriteBlock(*mContainer, "Properties", [&] {
        mContainer->FieldWriteI("Version", 100);
        mContainer->FieldWriteD("Size", skeleton.Size.Get());
        // Leaves the lambda, not the function: a root's block ends after the size and has no
        // colour.
        if (!isLimb) return;
        const FbxColor color = skeleton.GetLimbNodeColor();
        // FieldWrite3D takes three doubles in a row, so the colour's members are copied out in the
        // order red, green, blue, and alpha is dropped.
        const double values[] = {color.mRed, color.mGreen, color.mBlue};
        mContainer->FieldWrite3D("Color", values);
    });
}

void FbxWriterFbx5_Impl::WriteLight(const FbxLight& light) {
    WriteType("Light", light);
    mContainer->FieldWriteI("GeometryVersion", kGeometryVersion);
    mContainer->FieldWriteI("LightTypeVersion", kLightVersion);
    // Written as the number of the enumerator, so renumbering that enum would change the meaning
    // of the files.
    mContainer->FieldWriteI("LightType", light.LightType.Get());
    mContainer->FieldWriteI("CastLight", light.CastLightOnObject.Get());
    mContainer->FieldWrite3D("Color", light.Color.Get().Buffer());
    mContainer->FieldWriteD("Intensity", light.Intensity.Get());
    // The cone is the outer angle; the inner one isn't written here.
    mContainer->FieldWriteD("ConeAngle", light.OuterAngle.Get());
    mContainer->FieldWriteD("Fog", light.Fog.Get());
}

// -- Cameras --

void FbxWriterFbx5_Impl::WriteCamera(FbxCamera& camera, bool isProducerCamera) {
    // Serves the cameras of nodes and the producer cameras. They differ only in the first "Type"
    // record, and what follows is the same for both.
    FbxIO& io = *mContainer;
    // For a producer camera this leaves the projection type below as the only "Type" record. For
    // others the text must come first and the number second.
    if (!isProducerCamera) io.FieldWriteS("Type", "Camera");
    WriteTypeFlags(io, camera.GetTypeFlags());
    io.FieldWriteI("Version", kCameraVersion);
    // The name is that of the node, with its namespace. A camera without a node gets an empty
    // name, but the record is still there.
    io.FieldWriteS("Name", camera.GetNode() ? camera.GetNode()->GetNameWithNameSpacePrefix() : FbxString());
    io.FieldWrite3D("Position", camera.Position.Get().Buffer());
    io.FieldWrite3D("Up", camera.UpVector.Get().Buffer());
    io.FieldWrite3D("LookAt", camera.InterestPosition.Get().Buffer());
    io.FieldWriteD("Roll", camera.Roll.Get());
    io.FieldWriteD("TurnTable", camera.TurnTable.Get());
    // A second record of that name: readers take them in their order.
    io.FieldWriteI("Type", camera.CameraProjectionType.Get());
    WriteCameraFormat(camera);

    io.FieldWriteD("FocalLength", camera.FocalLength.Get());
    // Despite its name this record holds the field of view. The width and height of the aperture
    // go into "CameraAperture" in WriteCameraFormat.
    io.FieldWriteD("Aperture", camera.FieldOfView.Get());
    io.FieldWriteD("FieldOfViewXProperty", camera.FieldOfViewX.Get());
    io.FieldWriteD("FieldOfViewYProperty", camera.FieldOfViewY.Get());
    io.FieldWriteD("OpticalCenterXProperty", camera.OpticalCenterX.Get());
    io.FieldWriteD("OpticalCenterYProperty", camera.OpticalCenterY.Get());
    // The record is left out altogether when the camera has no background media.
    if (const char* media = camera.GetBackgroundMediaName()) io.FieldWriteS("Media", media);
    WriteCameraDisplay(camera);
    WriteCameraLens(camera);
}

void FbxWriterFbx5_Impl::WriteCameraFormat(const FbxCamera& camera) {
    FbxIO& io = *mContainer;
    // Readers of the time don't know this one.
    const FbxCamera::EFormat format = camera.GetFormat();
    // A format missing from the table is written as custom too. The width and height below are
    // written in any case, so the size isn't lost with the name.
    io.FieldWriteS("FormatName", format == FbxCamera::e128x128
                                     ? kFbx5CustomFormat
                                     : FindFbx7Token(kFbx5CameraFormats, format, kFbx5CustomFormat));
    io.FieldWriteI("AspectType", camera.AspectRatioMode.Get());
    io.FieldWriteD("AspectW", camera.AspectWidth.Get());
    io.FieldWriteD("AspectH", camera.AspectHeight.Get());
    io.FieldWriteD("PixelRatio", camera.GetPixelRatio());
    io.FieldWriteD("NearPlane", camera.NearPlane.Get());
    io.FieldWriteD("FarPlane", camera.FarPlane.Get());
    io.FieldWriteI("CameraLock", camera.LockMode.Get());
    // Falls back to the custom name in the same way, while "CameraAperture" still gives the real
    // measures.
    io.FieldWriteS("ApertureFormat",
                   FindFbx7Token(kFbx5ApertureFormats, camera.GetApertureFormat(), kFbx5CustomFormat));
    io.FieldWriteI("ApertureMode", camera.GetApertureMode());
    // One record with two values, told apart only by their order: width, then height.
    io.FieldWriteBegin("CameraAperture");
    io.FieldWriteD(camera.GetApertureWidth());
    io.FieldWriteD(camera.GetApertureHeight());
    io.FieldWriteEnd();
    io.FieldWriteD("SqueezeRatio", camera.GetSqueezeRatio());
}

void FbxWriterFbx5_Impl::WriteCameraDisplay(const FbxCamera& camera) {
    FbxIO& io = *mContainer;
    io.FieldWriteI("ViewFrustumPlane", camera.ViewFrustumBackPlaneMode.Get());
    io.FieldWriteI("ForegroundTransparent", camera.ShowFrontplate.Get());
    io.FieldWriteD("BackgroundTreshold", camera.BackgroundAlphaTreshold.Get());
    // Packs the switches into one number, with entry i of the table as bit i. If only entries 0
    // and 2 are on, the result is 1 | 4 = 5. Reordering the table would therefore change what
    // stored files mean.
    int flags = 0;
    for (std::size_t i = 0; i < std::size(kFbx5BackPlateFlags); ++i)
        flags |= int{(camera.*kFbx5BackPlateFlags[i]).Get()} << i;
    io.FieldWriteI("DisplayMode", flags);
    io.FieldWriteD("ViewFrustumPlaneDistance", camera.BackPlaneDistance.Get());
    // The mode is written apart from the distance and doesn't affect whether the distance is
    // written.
    io.FieldWriteI("ViewFrustumPlaneDistanceMode", camera.BackPlaneDistanceMode.Get());

    io.FieldWriteB("ViewLookAt", camera.ViewCameraToLookAt.Get());
    io.FieldWriteB("ViewFrustum", camera.ViewFrustumNearFarPlane.Get());
    io.FieldWriteB("ShowGrid", camera.ShowGrid.Get());
    io.FieldWriteB("ShowAzimut", camera.ShowAzimut.Get());
    io.FieldWriteB("ShowName", camera.ShowName.Get());
    io.FieldWriteB("ShowInfoOnMoving", camera.ShowInfoOnMoving.Get());
    io.FieldWriteB("ShowTimeCode", camera.ShowTimeCode.Get());
    io.FieldWriteB("DisplaySafeArea", camera.DisplaySafeArea.Get());
    io.FieldWriteI("SafeAreaStyle", camera.SafeAreaDisplayStyle.Get());
    io.FieldWriteB("DisplaySafeAreaOnRender", camera.DisplaySafeAreaOnRender.Get());
    io.FieldWriteB("ShowAudio", camera.ShowAudio.Get());
    io.FieldWrite3D("BackGroundColor", camera.BackgroundColor.Get().Buffer());
    io.FieldWrite3D("AudioColor", camera.AudioColor.Get().Buffer());
    io.FieldWriteI("UseFrameColor", camera.UseFrameColor.Get());
    io.FieldWrite3D("FrameColor", camera.FrameColor.Get().Buffer());
}

void FbxWriterFbx5_Impl::WriteCameraLens(const FbxCamera& camera) {
    FbxIO& io = *mContainer;
    WriteBlock(io, "CameraAndLens", [&] {
        // The values of this record and the two after it have no names, so their order and kinds,
        // integer or double, are part of the format. A new value in the middle would shift all
        // that follow.
        io.FieldWriteBegin("DepthOfField");
        io.FieldWriteI(camera.UseDepthOfField.Get());
        io.FieldWriteI(camera.FocusSource.Get());
        io.FieldWriteD(camera.FocusAngle.Get());
        io.FieldWriteD(camera.FocusDistance.Get());
        io.FieldWriteEnd();
        io.FieldWriteBegin("Antialiasing");
        io.FieldWriteI(camera.UseAntialiasing.Get());
        io.FieldWriteI(camera.AntialiasingMethod.Get());
        io.FieldWriteD(camera.AntialiasingIntensity.Get());
        io.FieldWriteEnd();
        io.FieldWriteBegin("OverSampling");
        io.FieldWriteI(camera.FrameSamplingCount.Get());
        io.FieldWriteI(camera.FrameSamplingType.Get());
        io.FieldWriteI(camera.UseAccumulationBuffer.Get());
        io.FieldWriteEnd();
        // Stored files hold it the other way round.
        io.FieldWriteI("UseOverSamplingTime", !camera.UseRealTimeDOFAndAA.Get());
    });
}

// -- The camera switcher --

void FbxWriterFbx5_Impl::WriteCameraSwitcher(const FbxCameraSwitcher& switcher) {
    // Unlike the other attributes, the switcher gets no "Type" record here.
    mContainer->FieldWriteS("AnimationMode", "Global");
    mContainer->FieldWriteI("Version", 100);
    mContainer->FieldWriteS("Name", "Camera Switcher");
    // The camera is stored as an index and not by name, so it has meaning only together with an
    // unchanged order of cameras.
    mContainer->FieldWriteI("CameraId", switcher.GetDefaultCameraIndex());
    mContainer->FieldWriteI("CameraName", 100);
}

void FbxWriterFbx5_Impl::WriteCameraSwitcher(FbxScene& scene) {
    const std::vector<FbxCamera*> cameras = scene.GetSrcObjects<FbxCamera>();
    // A scene without cameras gets no "Switcher" block at all, even if it has a switcher.
    if (cameras.empty()) return;
    WriteBlock(*mContainer, "Switcher", [&] {
        const FbxCameraSwitcher* switcher = scene.GetGlobalCameraSettings().GetCameraSwitcher();
        // The parameters need both a switcher and its node. The list of cameras below is written
        // without them, too.
        if (switcher && switcher->GetNode()) WriteNodeParameters(*switcher->GetNode());
        // All names go into a single record, one value per camera in the order in which the scene
        // returns them.
        mContainer->FieldWriteBegin("CameraIndexName");
        for (const FbxCamera* camera : cameras) {
            // Attributes have no names of their own in the file.
            const FbxObject* named = camera->GetNode();
            // A camera without a node is listed under its own name, so that it keeps its place in
            // the list. In a normal write the names have been encoded by then, because Write does
            // so before WriteSections.
            mContainer->FieldWriteS((named ? named : camera)->GetNameWithNameSpacePrefix());
        }
        mContainer->FieldWriteEnd();
    });
}

}  // namespace fbxsdk
