// The records of nodes and of what hangs on them, in the present form and in that of older files. The
// writer's side is fbxwriterfbx7_nodes.cpp.
#include <algorithm>
#include <cstddef>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7nodetokens.h"
#include "fbxsdk/fileio/fbx/fbxruntimeclass.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/nodes/fbxcachedeffect.h"
#include "fbxsdk/nodes/fbxcamerastereo.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxlodgroup.h"
#include "fbxsdk/nodes/fbxmarker.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxopticalreference.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

constexpr Fbx7Token kMarkerTypes[] = {
    {FbxMarker::ePlain, "Marker"},
    {FbxMarker::eOptical, "OpticalMarker"},
    {FbxMarker::eFKEffector, "FKEffector"},
    {FbxMarker::eIKEffector, "IKEffector"},
};
constexpr Fbx7Token kSkeletonTypes[] = {
    {FbxSkeleton::eRoot, "Root"},
    {FbxSkeleton::eLimb, "Limb"},
    {FbxSkeleton::eLimbNode, "LimbNode"},
    {FbxSkeleton::eEffector, "Effector"},
};

// These set a property when the record is there.
void ReadDouble(FbxIO& container, const char* name, FbxPropertyT<double>& property, double factor = 1.0) {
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
    const auto readName = [&] { return FbxObject::StripPrefix(container.FieldReadS()); };
    const auto readComponent = [&] {
        const FbxString name = readName();
        const int component = name == "X" ? 0 : name == "Y" ? 1 : name == "Z" ? 2 : -1;
        if (component < 0) return;
        InBlock(container, [&] { color[component] = container.FieldReadD("Default", color[component]); });
    };
    bool isFound = false;
    while (!isFound && InRecord(container, "Channel", [&] {
        isFound = readName() == "Color";
        if (isFound) InBlock(container, [&] { InRecords(container, "Channel", readComponent); });
    })) {
    }
    container.FieldReadResetPosition();
}

// The names of the scene's cameras; one without a name has that of its node.
std::vector<FbxString> GetCameraNames(const FbxScene& scene) {
    std::vector<FbxString> names;
    for (int i = 0, count = scene.GetSrcObjectCount<FbxCamera>(); i < count; ++i) {
        const FbxCamera* camera = scene.GetSrcObject<FbxCamera>(i);
        const bool isNamed = *camera->GetName() || !camera->GetNode();
        names.push_back(isNamed ? camera->GetName() : camera->GetNode()->GetName());
    }
    return names;
}

// For each name of the switcher the number of the first camera that has it, from 1 on; 0 without one.
std::vector<int> FindCameras(const FbxCameraSwitcher& switcher, const std::vector<FbxString>& cameras) {
    std::unordered_map<std::string_view, int> numbers;
    for (std::size_t i = 0; i < cameras.size(); ++i)
        numbers.emplace(cameras[i].Buffer(), static_cast<int>(i) + 1);
    std::vector<int> found;
    for (unsigned int i = 0; i < switcher.GetCameraNameCount(); ++i) {
        const auto number = numbers.find(switcher.GetCameraName(i));
        found.push_back(number == numbers.end() ? 0 : number->second);
    }
    return found;
}

template <class T>
T* Make(FbxReaderFbx7_Impl& reader, const char* name, FbxObject* reference) {
    return CreateOrCloneReference<T>(reader.mManager, name, reference, reader.mTemplates);
}

template <class T>
T* Fill(FbxReaderFbx7_Impl& reader, T* attribute, bool (FbxReaderFbx7_Impl::*read)(T*)) {
    if (attribute) (reader.*read)(attribute);
    return attribute;
}

}  // namespace

// -- Nodes --

bool FbxReaderFbx7_Impl::ReadNode(FbxNode* node, const char*, const KTypeReadReferences&) {
    if (mContainer->FieldReadI("Version", 100) < kFbx7NodeVersion) node->mNeedsInheritTypeFix = true;
    ReadNodeShading(node);
    ReadNodeCullingType(node);
    ReadNodeTarget(node);
    ReadPropertiesAndFlags(node);
    node->UpdatePivotsAndLimitsFromProperties();
    return true;
}

bool FbxReaderFbx7_Impl::ReadNodeShading(FbxNode* node) {
    const char mode = mContainer->FieldReadCH("Shading");
    node->SetShadingMode(FbxNode::eShadingNone);
    for (const Fbx7Token& row : kFbx7ShadingModes) {
        if (*row.mToken == mode) node->SetShadingMode(static_cast<FbxNode::EShadingMode>(row.mValue));
    }
    return true;
}

bool FbxReaderFbx7_Impl::ReadNodeCullingType(FbxNode* node) {
    node->mCullingType = static_cast<FbxNode::ECullingType>(
        FindFbx7Value(kFbx7CullingTypes, mContainer->FieldReadS("Culling"), FbxNode::eCullingOff));
    return true;
}

bool FbxReaderFbx7_Impl::ReadNodeTarget(FbxNode* node) {
    FbxVector4 rotation(0.0, 0.0, 0.0, 0.0), up(0.0, 0.0, 0.0, 0.0);
    mContainer->FieldRead3D("PostTargetRotation", rotation.Buffer());
    mContainer->FieldRead3D("UpTargetRotation", up.Buffer());
    node->SetPostTargetRotation(rotation);
    node->SetTargetUpVector(up);
    return true;
}

bool FbxReaderFbx7_Impl::ReadGenericNode(FbxGenericNode* node) {
    return ReadPropertiesAndFlags(node);
}

// -- Node attributes --

FbxNodeAttribute* FbxReaderFbx7_Impl::ReadNodeAttribute(const char* subType, const char* name,
                                                        std::int64_t id, FbxObject* reference) {
    if (id == 0) return nullptr;
    FbxNodeAttribute* attribute = MakeNodeAttribute(subType, name, reference);
    if (!attribute) return nullptr;
    ReadPropertiesAndFlags(attribute);
    if (attribute->Is<FbxCameraStereo>()) ReadCameraStereoPrecomp(static_cast<FbxCameraStereo*>(attribute));
    return attribute;
}

FbxNodeAttribute* FbxReaderFbx7_Impl::MakeNodeAttribute(const char* subType, const char* name,
                                                        FbxObject* reference) {
    const std::string_view type = subType;
    if (type == "CachedEffect") return Make<FbxCachedEffect>(*this, name, reference);
    if (type == "LodGroup") return Make<FbxLODGroup>(*this, name, reference);
    if (type == "Optical") return Make<FbxOpticalReference>(*this, name, reference);
    if (type == "Light") return MakeLight(name, reference);
    if (type == "Null")
        return Fill(*this, Make<FbxNull>(*this, name, reference), &FbxReaderFbx7_Impl::ReadNull);
    if (type == "Camera")
        return Fill(*this, Make<FbxCamera>(*this, name, reference), &FbxReaderFbx7_Impl::ReadCamera);
    if (type == "CameraStereo") return Make<FbxCameraStereo>(*this, name, reference);
    if (type == "CameraSwitcher")
        return Fill(*this, Make<FbxCameraSwitcher>(*this, name, reference),
                    &FbxReaderFbx7_Impl::ReadCameraSwitcher);

    if (const int markerType = FindFbx7Value(kMarkerTypes, type, -1); markerType >= 0) {
        FbxMarker* marker = Make<FbxMarker>(*this, name, reference);
        if (marker) marker->SetType(static_cast<FbxMarker::EType>(markerType));
        return Fill(*this, marker, &FbxReaderFbx7_Impl::ReadMarker);
    }
    if (const int skeletonType = FindFbx7Value(kSkeletonTypes, type, -1); skeletonType >= 0) {
        FbxSkeleton* skeleton = Make<FbxSkeleton>(*this, name, reference);
        if (skeleton) skeleton->SetSkeletonType(static_cast<FbxSkeleton::EType>(skeletonType));
        return Fill(*this, skeleton, &FbxReaderFbx7_Impl::ReadSkeleton);
    }
    return MakeUnknownNodeAttribute(subType, name, reference);
}

FbxNodeAttribute* FbxReaderFbx7_Impl::MakeUnknownNodeAttribute(const char* subType, const char* name,
                                                               FbxObject* reference) {
    const FbxClassId classId =
        CheckRuntimeClass(static_cast<const FbxNodeAttribute*>(nullptr), "NodeAttribute", subType, mManager);
    FbxObject* object = CreateOrCloneReference(mManager, name, reference, classId, mTemplates);
    if (!object || object->Is<FbxNodeAttribute>()) return static_cast<FbxNodeAttribute*>(object);
    // The file can name any class here.
    object->Destroy();
    return nullptr;
}

FbxLight* FbxReaderFbx7_Impl::MakeLight(const char* name, FbxObject* reference) {
    // A plug-in may have registered a class that stands for lights.
    const FbxClassId definition = FbxManager::FindClass(FbxString(kAssetPrefix.data()) + "LightDefinition");
    if (!reference && definition.Is(FbxLight::ClassId))
        return static_cast<FbxLight*>(
            CreateOrCloneReference(mManager, name, nullptr, definition, mTemplates));
    return Make<FbxLight>(*this, name, reference);
}

bool FbxReaderFbx7_Impl::ReadNull(FbxNull* null) {
    InBlock(*mContainer, "Properties", [&] { ReadDouble(*mContainer, "Size", null->Size); });
    return true;
}

bool FbxReaderFbx7_Impl::ReadSkeleton(FbxSkeleton* skeleton) {
    const FbxSkeleton::EType type = skeleton->GetSkeletonType();
    if (type == FbxSkeleton::eEffector) return true;
    if (type == FbxSkeleton::eLimb) ReadDouble(*mContainer, "LimbLength", skeleton->LimbLength);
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

bool FbxReaderFbx7_Impl::ReadMarker(FbxMarker* marker) {
    FbxDouble3 color = marker->Color.Get();
    const bool hasProperties = InBlock(*mContainer, "Properties", [&] {
        marker->Look.Set(static_cast<FbxMarker::ELook>(mContainer->FieldReadI("Look", marker->Look.Get())));
        ReadDouble(*mContainer, "Size", marker->Size);
        mContainer->FieldRead3D("Color", color.Buffer());
        ReadDouble3(*mContainer, "IKPivot", marker->IKPivot);
        marker->ShowLabel.Set(mContainer->FieldReadI("ShowLabel", marker->ShowLabel.Get()) != 0);
    });
    if (!hasProperties) ReadColorChannels(*mContainer, color);
    marker->Color.Set(color);
    if (marker->GetType() != FbxMarker::eIKEffector) return true;

    marker->SetDefaultIKReachTranslation(mContainer->FieldReadD("IKReachTranslation"));
    marker->SetDefaultIKReachRotation(mContainer->FieldReadD("IKReachRotation"));
    marker->SetDefaultIKPull(mContainer->FieldReadD("IKPull"));
    marker->SetDefaultIKPullHips(mContainer->FieldReadD("IKPullHips"));
    return true;
}

// -- Cameras --

bool FbxReaderFbx7_Impl::ReadCamera(FbxCamera* camera) {
    ReadDouble3(*mContainer, "Position", camera->Position);
    ReadDouble3(*mContainer, "Up", camera->UpVector);
    ReadDouble3(*mContainer, "LookAt", camera->InterestPosition);
    camera->ShowInfoOnMoving.Set(mContainer->FieldReadB("ShowInfoOnMoving", true));
    camera->ShowAudio.Set(mContainer->FieldReadB("ShowAudio", false));
    FbxDouble3 audioColor(0.0, 1.0, 0.0);
    mContainer->FieldRead3D("AudioColor", audioColor.Buffer());
    camera->AudioColor.Set(audioColor);
    camera->OrthoZoom.Set(mContainer->FieldReadD("CameraOrthoZoom", 1.0));
    return true;
}

bool FbxReaderFbx7_Impl::ReadCameraStereoPrecomp(FbxCameraStereo* camera) {
    FbxString fileName = camera->PrecompFileName.Get();
    FbxString relativeFileName = camera->RelativePrecompFileName.Get();
    if (fileName.IsEmpty() || relativeFileName.IsEmpty() || !GetOption("ExtractEmbeddedData", true))
        return true;
    InRecord(*mContainer, "PrecompFileContent", [&] {
        const FbxString mediaFolder = GetMediaFolder(true);
        if (!mContainer->FieldReadEmbeddedFile(fileName, relativeFileName, mediaFolder, nullptr,
                                               FbxCameraStereo::ClassId))
            return;
        camera->PrecompFileName.Set(fileName);
        camera->RelativePrecompFileName.Set(relativeFileName);
    });
    return true;
}

bool FbxReaderFbx7_Impl::ReadCameraSwitcher(FbxCameraSwitcher* switcher) {
    switcher->SetDefaultCameraIndex(mContainer->FieldReadI("CameraId"));
    switcher->ClearCameraNames();
    InRecord(*mContainer, "CameraIndexName", [&] {
        while (mContainer->FieldReadGetRemain() > 0)
            switcher->AddCameraName(FbxObject::StripPrefix(mContainer->FieldReadS()));
    });
    return true;
}

bool FbxReaderFbx7_Impl::ReadCameraSwitcher(FbxScene* scene) {
    return InBlock(*mContainer, "Switcher", [&] {
        if (FbxCameraSwitcher* switcher = scene->GetGlobalCameraSettings().GetCameraSwitcher())
            ReadCameraSwitcher(switcher);
    });
}

void FbxReaderFbx7_Impl::ReorderCameraSwitcherIndices(FbxScene* scene) {
    const FbxCameraSwitcher* current = scene->GetGlobalCameraSettings().GetCameraSwitcher();
    FbxNode* node = current ? current->GetNode() : nullptr;
    FbxCameraSwitcher* switcher = node ? node->GetCameraSwitcher() : nullptr;
    if (!switcher) return;

    const std::vector<FbxString> cameras = GetCameraNames(*scene);
    const std::vector<int> numbers = FindCameras(*switcher, cameras);
    if (std::all_of(numbers.begin(), numbers.end(), [](int number) { return number == 0; })) return;
    // The number for a value of the file; the same value when it means no camera of the scene.
    const auto convert = [&](double value) {
        if (!(value >= 1.0 && value < static_cast<double>(numbers.size()) + 1.0)) return value;
        const int number = numbers[static_cast<std::size_t>(value) - 1];
        return number > 0 ? number : value;
    };

    switcher->SetDefaultCameraIndex(static_cast<int>(convert(switcher->GetDefaultCameraIndex())));
    for (int i = 0, stacks = scene->GetSrcObjectCount<FbxAnimStack>(); i < stacks; ++i) {
        const FbxAnimStack* stack = scene->GetSrcObject<FbxAnimStack>(i);
        for (int j = 0, layers = stack->GetSrcObjectCount<FbxAnimLayer>(); j < layers; ++j) {
            FbxAnimCurveNode* curveNode =
                switcher->CameraIndex.GetCurveNode(stack->GetSrcObject<FbxAnimLayer>(j));
            if (!curveNode) continue;
            FbxProperty channel = curveNode->GetChannel(0);
            channel.Set(convert(channel.Get<double>()));
            FbxAnimCurve* curve = curveNode->GetCurve(0);
            if (!curve) continue;
            for (int key = 0, keys = curve->KeyGetCount(); key < keys; ++key)
                curve->KeySetValue(key, static_cast<float>(convert(curve->KeyGetValue(key))));
        }
    }
    // The list follows the values, or the next read of this scene would take them for other cameras.
    switcher->ClearCameraNames();
    for (const FbxString& name : cameras)
        switcher->AddCameraName(name);
}

FbxString FbxReaderFbx7_Impl::ConvertCameraName(const char* name) {
    constexpr std::string_view kPrefix = "Model::";
    const std::string_view text = name;
    if (!text.starts_with(kPrefix)) return name;
    for (const char* known : {"Producer Perspective", "Producer Top", "Producer Bottom", "Producer Front",
                              "Producer Back", "Producer Right", "Producer Left", "Camera Switcher"}) {
        if (text.substr(kPrefix.size()) == known) return known;
    }
    return name;
}

}  // namespace fbxsdk
