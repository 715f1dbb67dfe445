// The steps after a read that bring what files hold into the form of the present scene model.
#include <algorithm>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvefiltertss.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/document/fbxproducercameras.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7lightangles.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/fileio/fbx/kreferencedepth.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

namespace {

// The names of the scene's cameras; one without a name has that of its node.
std::vector<FbxString> GetCameraNames(const FbxScene& scene) {
    // Place i in the list always belongs to camera i + 1 of the scene. A camera with neither a
    // name nor a node still puts in its empty name, or the numbers of those behind it would shift.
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
    // The keys are views into the buffers of `cameras`, so that list must stay unchanged while the
    // map is in use.
    std::unordered_map<std::string_view, int> numbers;
    // `emplace` keeps an entry that is already there, so the first of equal names wins: "A", "B",
    // "A" gives A = 1 and B = 2.
    for (std::size_t i = 0; i < cameras.size(); ++i)
        numbers.emplace(cameras[i].Buffer(), static_cast<int>(i) + 1);
    std::vector<int> found;
    for (unsigned int i = 0; i < switcher.GetCameraNameCount(); ++i) {
        const auto number = numbers.find(switcher.GetCameraName(i));
        found.push_back(number == numbers.end() ? 0 : number->second);
    }
    return found;
}

}  // namespace

// The answer is for the container being read at the moment, which is a take's own file while
// `InTake` has swapped it in. Version 6100 gives true, 7000 gives false.
bool FbxReaderFbxBase::IsBeforeVersion7() const {
    return mContainer->GetFileVersionNumber() < 7000;
}

// Walks down from each node, depth first, and cuts each link that leads back to a node on the
// current path. With A over B and B over A, the walk from A reaches B, finds A on the path and
// cuts A from under B; A keeps B. The path is a vector, so a deep hierarchy doesn't use up the
// call stack.
void FbxReaderFbxBase::DisconnectNodeCycles(const std::vector<FbxNode*>& nodes) {
    struct Step {
        FbxNode* mNode;
        int mNextChild;
    };
    std::vector<Step> path;
    // A node that isn't in the map was never reached, true means it is on the path, false that all
    // below it is done. `enter` passes over both known kinds, so a node is walked only once.
    std::unordered_map<FbxNode*, bool> isOnPath;
    const auto enter = [&](FbxNode* node) {
        if (isOnPath.emplace(node, true).second) path.push_back({node, 0});
    };
    for (FbxNode* start : nodes) {
        enter(start);
        while (!path.empty()) {
            Step& step = path.back();
            FbxNode* child = step.mNode->GetChild(step.mNextChild);
            const auto known = isOnPath.find(child);
            if (!child) {
                isOnPath[step.mNode] = false;
                path.pop_back();
            } else if (known != isOnPath.end() && known->second) {
                // `mNextChild` stays as it is: the cut takes the child out of the list, and the
                // next one moves into its place.
                step.mNode->DisconnectSrcObject(child);
            } else {
                // This has to come before `enter`, whose `push_back` may move the vector and leave
                // `step` pointing nowhere.
                ++step.mNextChild;
                enter(child);
            }
        }
    }
}

// Takes the name of a nested document off the front of its members' names. In a document "Props",
// "Props::Chair" becomes "Chair", while "MyProps::Chair" stays because the prefix is found at 2
// and not at 0.
void FbxReaderFbxBase::FixDocumentNames(FbxDocument* document) {
    // The innermost documents come first.
    const std::vector<FbxDocument*> documents = GetDocumentHierarchy(document);
    for (auto child = documents.rbegin(); child != documents.rend(); ++child) {
        // A document that is in no other one adds no prefix, so its members keep their names.
        if (!(*child)->GetDocument()) continue;
        const FbxString prefix = (*child)->GetNameOnly() + "::";
        for (int i = 0, count = (*child)->GetSrcObjectCount(); i < count; ++i) {
            FbxObject* member = (*child)->GetSrcObject(i);
            const FbxString name = member->GetName();
            if (name.Find(prefix) != 0) continue;
            member->GetNameHandler().SetInitialName(name.Mid(prefix.GetLen()));
        }
    }
}

// -- Cameras and lights --

void FbxReaderFbxBase::TakeOutProducerCameras(FbxScene* scene) {
    // Works in three passes: collect the candidates, hand their cameras and switchers to the
    // settings, then destroy the nodes that were copied. The nodes are held weakly since any step
    // may end one that is still to come.
    FbxGlobalCameraSettings& settings = scene->GetGlobalCameraSettings();
    const bool keepConnections = GetOption("KeepProducerCamSrcObj", false);
    FbxNode* root = scene->GetRootNode();
    // A new camera switcher ends the node of the one before it, which may be one of these.
    std::vector<FbxWeakPtr<FbxNode>> nodes;
    for (int i = 0; i < mNodeNames.GetCount(); ++i) {
        FbxNode* node = reinterpret_cast<FbxNode*>(mNodeNames.GetFromIndex(i));
        // A free node hangs nowhere, or, before version 7, straight under the root. A camera
        // deeper in the scene is never taken for a producer camera.
        const bool isFree = !node->GetParent() || (IsBeforeVersion7() && node->GetParent() == root);
        if (isFree && (node->GetCamera() || node->GetCameraSwitcher())) nodes.emplace_back(node);
    }
    std::vector<FbxWeakPtr<FbxNode>> copied;
    for (const FbxWeakPtr<FbxNode>& node : nodes) {
        if (!node) continue;
        const FbxCamera* camera = node->GetCamera();
        // Only a node whose camera was really copied is destroyed later; any other free camera
        // stays in the scene.
        if (camera &&
            settings.CopyProducerCamera(node->GetNameWithoutNameSpacePrefix(), camera, keepConnections))
            copied.push_back(node);
        if (FbxCameraSwitcher* switcher = node->GetCameraSwitcher()) {
            settings.SetCameraSwitcher(switcher);
            // The switcher's node is only taken from the root, not destroyed, since the settings
            // go on using its switcher.
            if (node->GetParent() && node->GetChildCount() == 0) root->RemoveChild(node);
        }
    }
    for (auto node = copied.rbegin(); node != copied.rend(); ++node) {
        // What hangs on a node would lose its place.
        if (*node && (*node)->GetChildCount() == 0) (*node)->Destroy();
    }
    // Some of the nodes in it are gone, and nothing looks here after this.
    mNodeNames.Clear();
}

// Gives the node of each producer camera the position that its camera holds. A translation with a
// curve node is left to its animation.
void FbxReaderFbxBase::PlaceProducerCameras(FbxScene* scene) {
    const FbxGlobalCameraSettings& settings = scene->GetGlobalCameraSettings();
    for (const char* name : kProducerCameraNames) {
        const FbxCamera* camera = settings.GetProducerCamera(name);
        FbxNode* node = camera ? camera->GetNode() : nullptr;
        if (node && !node->LclTranslation.GetCurveNode()) node->LclTranslation.Set(camera->Position.Get());
    }
}

// The file counts cameras by the switcher's own list of names, the scene by the order of its
// camera objects. This turns the default index, the channel values and all keys from the first
// count into the second.
void FbxReaderFbxBase::ReorderCameraSwitcherIndices(FbxScene* scene) {
    const FbxCameraSwitcher* current = scene->GetGlobalCameraSettings().GetCameraSwitcher();
    FbxNode* node = current ? current->GetNode() : nullptr;
    FbxCameraSwitcher* switcher = node ? node->GetCameraSwitcher() : nullptr;
    if (!switcher) return;

    const std::vector<FbxString> cameras = GetCameraNames(*scene);
    const std::vector<int> numbers = FindCameras(*switcher, cameras);
    // Without a single match nothing is converted and the old list of names stays. An empty list
    // ends here too, as `all_of` is true for it.
    if (std::all_of(numbers.begin(), numbers.end(), [](int number) { return number == 0; })) return;
    // The number for a value of the file; the same value when it means no camera of the scene.
    const auto convert = [&](double value) {
        // Written as a negation so that NaN also comes back unchanged and never reaches the cast.
        // With numbers {2, 0, 1}, 1.0 becomes 2, 2.0 stays as it has no camera, and 3.7 is cut to
        // 3 and becomes 1.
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
            // The channel has a value of its own beside the keys, and it counts even where there
            // is no curve.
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

// Fills the angles of each light from properties with older names. A version 7 file that sets both
// keeps its newer angle; in older files the older one wins.
void FbxReaderFbxBase::TakeOlderLightAngles(FbxScene* scene) {
    for (int i = 0, count = scene->GetSrcObjectCount<FbxLight>(); i < count; ++i) {
        FbxLight* light = scene->GetSrcObject<FbxLight>(i);
        for (const Fbx7LightAngle& row : kFbx7LightAngles) {
            FbxProperty& angle = light->*row.mAngle;
            FbxProperty older = light->RootProperty.Find(row.mOlderName);
            // There they may stand among the node's own.
            if (!older.IsValid() && IsBeforeVersion7() && light->GetNode())
                older = light->GetNode()->RootProperty.Find(row.mOlderName);
            // Before version 7 the older names are the only ones; a record may have set the angle to 0.
            if (!older.IsValid() || (angle.Modified() && !IsBeforeVersion7())) continue;
            angle.CopyValue(older);
            // An angle that has a curve node keeps its own animation and takes over just the
            // value.
            if (!angle.GetSrcObject<FbxAnimCurveNode>())
                FbxAnimUtilities::ShareAnimCurves(angle, older, scene);
        }
    }
}

// -- Animation --

void FbxReaderFbxBase::SetCurveNodeLayerTypes(FbxScene* scene) {
    for (FbxAnimCurveNode* curveNode : scene->GetSrcObjects<FbxAnimCurveNode>()) {
        // The type is derived from the one property that the curve node drives; with none or
        // several there is no single answer.
        if (curveNode->RootProperty.GetDstPropertyCount() != 1) continue;
        FbxProperty property = curveNode->RootProperty.GetDstProperty();
        if (property.IsValid()) curveNode->SetKFCurveNodeLayerType(property);
    }
}

void FbxReaderFbxBase::SetRotationInterpolation(FbxScene* scene) {
    if (scene->GetSrcObjectCount<FbxAnimStack>() == 0) return;
    for (FbxNode* node : scene->GetSrcObjects<FbxNode>())
        if (node->QuaternionInterpolate.Get() != eQuatInterpOff) node->UpdateRotationCurvesInterpolation();
}

// A relative offset is the shift itself; otherwise the offset is the time at which the animation
// is to start. Keys from 2 s to 5 s with such an offset of 10 s move by 8 s, to 10 s and 13 s.
bool FbxReaderFbxBase::TimeShiftNodeAnimation(FbxScene* scene, FbxTakeInfo* takeInfo) {
    const bool isRelative = takeInfo->mImportOffsetType == FbxTakeInfo::eRelative;
    // Most takes stay where they are: no need to look for their curves.
    if (isRelative && takeInfo->mImportOffset == FbxTime(0)) return true;
    FbxAnimStack* stack = static_cast<FbxAnimStack*>(scene->RootProperty.FindSrcObject(
        FbxCriteria::ObjectType(FbxAnimStack::ClassId), takeInfo->mImportName));
    if (!stack) return true;
    FbxArray<FbxAnimCurve*> curves;
    FbxAnimCurveNode::GetAllAnimCurves(stack, curves);
    // Starts inside out, with the start after the stop, so that the first interval isn't joined
    // with a made-up one.
    FbxTimeSpan animation{FbxTime(FbxTime::kInfinite), FbxTime(FbxTime::kMinusInfinite)};
    for (const FbxAnimCurve* curve : curves) {
        FbxTimeSpan interval;
        if (curve->GetTimeInterval(interval)) animation.UnionAssignment(interval);
    }
    FbxTime shift = takeInfo->mImportOffset;
    if (!isRelative) {
        // Still inside out: no curve gave an interval, and there is no start to measure from.
        if (animation.GetStop() < animation.GetStart()) return true;
        shift -= animation.GetStart();
    }
    if (shift == FbxTime(0)) return true;
    FbxAnimCurveFilterTSS filter;
    filter.SetShift(shift);
    filter.Apply(stack);
    const FbxTimeSpan& span = takeInfo->mLocalTimeSpan;
    // Both sums are worked out before `Set` runs, so it doesn't matter that `span` refers to the
    // very span being changed.
    takeInfo->mLocalTimeSpan.Set(span.GetStart() + shift, span.GetStop() + shift);
    return true;
}

}  // namespace fbxsdk
