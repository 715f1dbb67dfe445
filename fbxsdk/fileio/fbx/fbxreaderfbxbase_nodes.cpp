// What the records of nodes and of their attributes hold beside properties, in the present form and in that
// of older files.
#include <algorithm>
#include <string_view>

#include "fbxsdk/document/fbxproducercameras.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7nodetokens.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/nodes/fbxcamerastereo.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxmarker.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxskeleton.h"

namespace fbxsdk {

namespace {

// These set a property when the record is there.
void ReadDouble(FbxIO& container, const char* name, FbxPropertyT<double>& property, double factor = 1.0) {
    // The factor turns a relative value into an absolute one: ReadSkeleton passes 100, so a size
    // of 0.5 is stored as 50.
    InRecord(container, name, [&] { property.Set(container.FieldReadD() * factor); });
}

void ReadDouble3(FbxIO& container, const char* name, FbxPropertyT<FbxDouble3>& property) {
    InRecord(container, name, [&] {
        FbxDouble3 value;
        container.FieldRead3D(value.Buffer());
        property.Set(value);
    });
}

// Older files keep a marker's colour in channels, as if it were animated.
void ReadColorChannels(FbxIO& container, FbxDouble3& color) {
    // The records nest: a "Channel" named "Color" holds further "Channel" records named X, Y and
    // Z, and each of these has its value under "Default". Names may have a prefix, which is
    // dropped before they are compared.
    const auto readName = [&] { return FbxObject::StripPrefix(container.FieldReadS()); };
    const auto readComponent = [&] {
        const FbxString name = readName();
        // X, Y and Z stand for red, green and blue, at positions 0, 1 and 2. Channels with other
        // names are ignored, and a component without a value keeps the one passed in.
        const int component = name == "X" ? 0 : name == "Y" ? 1 : name == "Z" ? 2 : -1;
        if (component < 0) return;
        InBlock(container, [&] { color[component] = container.FieldReadD("Default", color[component]); });
    };
    bool isFound = false;
    // Each round takes the next channel on this level, until one is called "Color" or none is
    // left. All the work is done in the condition, which is why the body is empty.
    while (!isFound && InRecord(container, "Channel", [&] {
        isFound = readName() == "Color";
        if (isFound) InBlock(container, [&] { InRecords(container, "Channel", readComponent); });
    })) {
    }
    // The search has moved through the channels, so the position goes back to the start for the
    // records that the caller reads next.
    container.FieldReadResetPosition();
}

}  // namespace

// -- Nodes --

bool FbxReaderFbxBase::ReadNodeShading(FbxNode* node) {
    const char mode = mContainer->FieldReadCH("Shading");
    // None is set first, so it remains if the letter in the file matches no row.
    node->SetShadingMode(FbxNode::eShadingNone);
    for (const Fbx7Token& row : kFbx7ShadingModes) {
        // The file holds a single letter, so only the first character of a token is compared.
        // Tokens in the table must therefore differ in that character.
        if (*row.mToken == mode) node->SetShadingMode(static_cast<FbxNode::EShadingMode>(row.mValue));
    }
    return true;
}

bool FbxReaderFbxBase::ReadNodeCullingType(FbxNode* node) {
    node->mCullingType = static_cast<FbxNode::ECullingType>(
        FindFbx7Value(kFbx7CullingTypes, mContainer->FieldReadS("Culling"), FbxNode::eCullingOff));
    return true;
}

bool FbxReaderFbxBase::ReadNodeTarget(FbxNode* node) {
    // The records hold three numbers each, so the fourth component stays at the 0 set here.
    FbxVector4 rotation(0.0, 0.0, 0.0, 0.0), up(0.0, 0.0, 0.0, 0.0);
    mContainer->FieldRead3D("PostTargetRotation", rotation.Buffer());
    mContainer->FieldRead3D("UpTargetRotation", up.Buffer());
    node->SetPostTargetRotation(rotation);
    node->SetTargetUpVector(up);
    return true;
}

// -- Node attributes --

bool FbxReaderFbxBase::ReadNull(FbxNull* null) {
    InBlock(*mContainer, "Properties", [&] { ReadDouble(*mContainer, "Size", null->Size); });
    return true;
}

bool FbxReaderFbxBase::ReadSkeleton(FbxSkeleton* skeleton) {
    const FbxSkeleton::EType type = skeleton->GetSkeletonType();
    // An effector takes nothing from these records.
    if (type == FbxSkeleton::eEffector) return true;
    if (type == FbxSkeleton::eLimb) ReadDouble(*mContainer, "LimbLength", skeleton->LimbLength);
    // Whether the block was there is remembered, since it tells the present form from the older
    // one, which has the size directly in the record and in another unit.
    const bool hasProperties = InBlock(*mContainer, "Properties", [&] {
        ReadDouble(*mContainer, "Size", skeleton->Size);
        InRecord(*mContainer, "Color", [&] {
            FbxDouble3 color;
            mContainer->FieldRead3D(color.Buffer());
            skeleton->SetLimbNodeColor(color);
        });
    });
    // There the size is a part of the default one, which is 100.
    if (!hasProperties && type == FbxSkeleton::eLimbNode)
        ReadDouble(*mContainer, "Size", skeleton->Size, 100.0);
    return true;
}

bool FbxReaderFbxBase::ReadMarker(FbxMarker* marker) {
    // Starting from the marker's own color means that a form which gives none, or only some
    // components, leaves the rest unchanged.
    FbxDouble3 color = marker->Color.Get();
    const bool hasProperties = InBlock(*mContainer, "Properties", [&] {
        marker->Look.Set(static_cast<FbxMarker::ELook>(mContainer->FieldReadI("Look", marker->Look.Get())));
        ReadDouble(*mContainer, "Size", marker->Size);
        mContainer->FieldRead3D("Color", color.Buffer());
        ReadDouble3(*mContainer, "IKPivot", marker->IKPivot);
        marker->ShowLabel.Set(mContainer->FieldReadI("ShowLabel", marker->ShowLabel.Get()) != 0);
    });
    // Channels are searched only when the block is missing, so the two forms never mix.
    if (!hasProperties) ReadColorChannels(*mContainer, color);
    marker->Color.Set(color);
    // The reach and pull values below belong to IK effectors alone; other markers are done here.
    if (marker->GetType() != FbxMarker::eIKEffector) return true;

    // Without a record it keeps its values, which may be those of the marker that it refers to.
    const auto read = [&](const char* name, double value) { return mContainer->FieldReadD(name, value); };
    marker->SetDefaultIKReachTranslation(read("IKReachTranslation", marker->GetDefaultIKReachTranslation()));
    marker->SetDefaultIKReachRotation(read("IKReachRotation", marker->GetDefaultIKReachRotation()));
    marker->SetDefaultIKPull(read("IKPull", marker->GetDefaultIKPull()));
    marker->SetDefaultIKPullHips(read("IKPullHips", marker->GetDefaultIKPullHips()));
    return true;
}

void FbxReaderFbxBase::ReadOlderLight(FbxLight& light) {
    constexpr int kFirstVersionWithRecords = 202;
    // Below this version the color, intensity, cone angle and fog are not read, and the light
    // keeps what it has for them. The type and the cast flag are read for either.
    if (mContainer->FieldReadI("LightTypeVersion") >= kFirstVersionWithRecords) {
        InRecord(*mContainer, "Color", [&] {
            FbxDouble3 color;
            mContainer->FieldRead3D(color.Buffer());
            light.Color.Set(color);
        });
        light.Intensity.Set(mContainer->FieldReadD("Intensity"));
        light.OuterAngle.Set(mContainer->FieldReadD("ConeAngle"));
        light.Fog.Set(mContainer->FieldReadD("Fog"));
    }
    const int type = mContainer->FieldReadI("LightType");
    // The number is checked before the cast because it comes straight from the file. One outside
    // the range leaves the light's type as it was.
    if (type >= FbxLight::ePoint && type <= FbxLight::eVolume)
        light.LightType.Set(static_cast<FbxLight::EType>(type));
    // A light without this record counts as casting light.
    light.CastLightOnObject.Set(mContainer->FieldReadB("CastLight", true));
}

// -- Cameras --

bool FbxReaderFbxBase::ReadCamera(FbxCamera* camera) {
    // These helpers set a property only if its record is there, so a camera lacking one keeps its
    // value without a default being given.
    ReadDouble3(*mContainer, "Position", camera->Position);
    ReadDouble3(*mContainer, "Up", camera->UpVector);
    ReadDouble3(*mContainer, "LookAt", camera->InterestPosition);
    // Without a record it keeps its values, which may be those of the camera that it refers to.
    camera->ShowInfoOnMoving.Set(mContainer->FieldReadB("ShowInfoOnMoving", camera->ShowInfoOnMoving.Get()));
    camera->ShowAudio.Set(mContainer->FieldReadB("ShowAudio", camera->ShowAudio.Get()));
    ReadDouble3(*mContainer, "AudioColor", camera->AudioColor);
    ReadDouble(*mContainer, "CameraOrthoZoom", camera->OrthoZoom);
    return true;
}

bool FbxReaderFbxBase::ReadCameraStereoPrecomp(FbxCameraStereo* camera) {
    FbxString fileName = camera->PrecompFileName.Get();
    FbxString relativeFileName = camera->RelativePrecompFileName.Get();
    // Extraction is tried only when the properties hold both names. If it doesn't happen the names
    // are left alone, and the result is still true, since a camera without embedded media is
    // nothing unusual.
    if (fileName.IsEmpty() || relativeFileName.IsEmpty() ||
        !ExtractMediaFile(fileName, relativeFileName, FbxCameraStereo::ClassId, "PrecompFileContent"))
        return true;
    // Extraction may have changed both names, so both are stored again.
    camera->PrecompFileName.Set(fileName);
    camera->RelativePrecompFileName.Set(relativeFileName);
    return true;
}

bool FbxReaderFbxBase::ReadCameraSwitcher(FbxCameraSwitcher* switcher) {
    switcher->SetDefaultCameraIndex(mContainer->FieldReadI("CameraId"));
    // Names already in the switcher are dropped first; otherwise those from the file would be
    // added behind them and their positions would no longer match the file's.
    switcher->ClearCameraNames();
    InRecord(*mContainer, "CameraIndexName", [&] {
        // One record holds all the names in a row. Each read takes one and lowers the count of
        // what remains, which ends the loop.
        while (mContainer->FieldReadGetRemain() > 0)
            switcher->AddCameraName(StripNodeType(mContainer->FieldReadS()));
    });
    return true;
}

bool FbxReaderFbxBase::ReadCameraSwitcher(FbxScene* scene) {
    // The result tells whether the block was there, not whether the scene had a switcher to fill.
    return InBlock(*mContainer, "Switcher", [&] {
        if (FbxCameraSwitcher* switcher = scene->GetGlobalCameraSettings().GetCameraSwitcher())
            ReadCameraSwitcher(switcher);
    });
}

bool FbxReaderFbxBase::IsProducerCamera(std::string_view name) {
    // The name must match exactly and have no node prefix; ConvertCameraName strips it before
    // asking.
    return std::find(std::begin(kProducerCameraNames), std::end(kProducerCameraNames), name) !=
           std::end(kProducerCameraNames);
}

FbxString FbxReaderFbxBase::StripNodeType(const char* name) {
    constexpr std::string_view kPrefix = "Model::";
    // Only a prefix at the very start is dropped: "Model::Camera01" gives "Camera01", and
    // "Camera01" comes back unchanged. The name must not be null, as a string_view is made from
    // it.
    return std::string_view(name).starts_with(kPrefix) ? name + kPrefix.size() : name;
}

FbxString FbxReaderFbxBase::ConvertCameraName(const char* name) {
    const FbxString rest = StripNodeType(name);
    // The prefix goes only from names of built-in cameras: "Model::Camera Switcher" becomes
    // "Camera Switcher", while "Model::Camera01" is returned whole. Callers can therefore still
    // get a name with its prefix.
    return IsProducerCamera(rest.Buffer()) || rest == "Camera Switcher" ? rest : FbxString(name);
}

}  // namespace fbxsdk
