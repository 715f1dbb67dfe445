/*
 * Runs the checks that a mode asks for and gathers what they find. Validate looks for cycles
 * itself and passes the mode on to HaveInvalidData, which goes through animation, geometries and
 * time settings in that order. A fault doesn't keep the later checks from running, though the
 * search for cycles ends at its first find and a curve yields one fault at most. Record sets the
 * status and adds a text; a cycle only sets the status, and an empty layer only adds a text.
 */
#include "fbxsdk/fileio/fbxscenecheck.h"

#include <string>
#include <unordered_map>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

bool FbxSceneCheckUtility::Validate(ECheckMode mode) {
    bool passed = !(mode & eCycleCheck) || !HaveCycles();
    // The mask keeps a pure cycle check from going further. Mode 9, for example, looks for cycles
    // and then at the geometries.
    if ((mode & ~eCycleCheck) && HaveInvalidData(mode)) passed = false;
    return passed;
}

// Walks down depth first with a stack of its own, so that a deep hierarchy can't exhaust the call
// stack. A child that is still on the path closes a cycle: with root, A, B and A again, the second
// A is found marked true. A node that is marked false was finished earlier; reaching it by a
// second way is no cycle, and it isn't walked again.
bool FbxSceneCheckUtility::HaveCycles() const {
    FbxNode* root = mScene ? mScene->GetRootNode() : nullptr;
    if (!root) return false;
    // Whether each node met is on the path from the root to the present one.
    std::unordered_map<const FbxNode*, bool> isOnPath{{root, true}};
    struct Step {
        FbxNode* mNode;
        int mNextChild;
    };
    std::vector<Step> path{{root, 0}};
    while (!path.empty()) {
        // The reference is good only until push_back below, which may move the steps; nothing uses
        // it after that.
        Step& step = path.back();
        // The position moves on before the descent, so that the walk resumes with the next
        // sibling. Past the last child comes null.
        FbxNode* child = step.mNode->GetChild(step.mNextChild++);
        if (!child) {
            // The entry stays, marked as finished, instead of being erased; otherwise shared parts
            // would be walked once for each way to them.
            isOnPath[step.mNode] = false;
            path.pop_back();
        } else if (const auto [known, isNew] = isOnPath.emplace(child, true); isNew) {
            path.push_back({child, 0});
        } else if (known->second) {
            if (mStatus) mStatus->SetCode(FbxStatus::eMalformedScene, "Cycle(s) detected in the scene graph");
            return true;
        }
    }
    return false;
}

// ---- Faults of the data

void FbxSceneCheckUtility::AddDetail(const FbxString& message) {
    if (mDetails) mDetails->Add(FbxNew<FbxString>(message));
}

bool FbxSceneCheckUtility::Record(const FbxString& message) {
    if (mStatus) mStatus->SetCode(FbxStatus::eMalformedScene);
    AddDetail(message);
    return true;
}

bool FbxSceneCheckUtility::HaveInvalidData(int mode) {
    if (!mScene) return false;
    bool invalid = AnimationHaveInvalidData(mode);
    if (mode & eGeometryDataCheck) {
        for (const FbxGeometry* geometry : mScene->GetSrcObjects<FbxGeometry>()) {
            // An unnamed geometry goes by its node. If three nodes share it, messages call it
            // "Cube (3) references".
            FbxString name = geometry->GetName();
            if (name.IsEmpty() && geometry->GetNode()) {
                name = geometry->GetNode()->GetName();
                if (const int count = geometry->GetNodeCount(); count > 1)
                    name += (" (" + std::to_string(count) + ") references").c_str();
            }
            // Both can be called for any geometry, since each passes over the classes it isn't
            // meant for.
            if (MeshHaveInvalidData(geometry, name)) invalid = true;
            if (NurbsHaveInvalidData(geometry, name)) invalid = true;
        }
    }
    if ((mode & (eEmptyLayerCheck | eCurveDataCheck)) && GlobalSettingsHaveInvalidData()) invalid = true;
    return invalid;
}

bool FbxSceneCheckUtility::AnimationHaveInvalidData(int mode) {
    // Both results are computed before they are combined; a direct || would skip the curves after
    // an empty layer.
    const bool emptyLayers = (mode & eEmptyLayerCheck) && AnimationHaveEmptyLayers();
    const bool badCurves = (mode & eCurveDataCheck) && AnimationHaveInvalidCurveData();
    return emptyLayers || badCurves;
}

// A stack may be empty, but not a layer among others.
bool FbxSceneCheckUtility::AnimationHaveEmptyLayers() {
    if (!mScene) return false;
    bool found = false;
    int stackIndex = -1;
    for (const FbxAnimStack* stack : mScene->GetSrcObjects<FbxAnimStack>()) {
        ++stackIndex;
        const std::vector<FbxAnimLayer*> layers = stack->GetSrcObjects<FbxAnimLayer>();
        // The size is part of the condition, so a stack with a single layer is passed over even if
        // that layer is empty.
        for (std::size_t i = 0; layers.size() > 1 && i < layers.size(); ++i) {
            if (layers[i]->GetSrcObjectCount() > 0) continue;
            found = true;
            const std::string text = "Empty AnimLayer " + std::to_string(i) + " on AnimStack(" +
                                     std::to_string(stackIndex) + ") [" + stack->GetName() + "]";
            AddDetail(text.c_str());
        }
    }
    return found;
}

namespace {

// What is wrong with a curve's keys; null when nothing is.
const char* FindKeyFault(const FbxAnimCurve& curve) {
    using Def = FbxAnimCurveDef;
    constexpr int kInterpolations =
        Def::eInterpolationConstant | Def::eInterpolationLinear | Def::eInterpolationCubic;
    constexpr int kTangentModes = 0xF00;
    for (int key = 0; key < curve.KeyGetCount(); ++key) {
        // Equal times are let through; only a step back is a fault, as with keys at 0, 2 and 1.
        if (key > 0 && curve.KeyGetTime(key) < curve.KeyGetTime(key - 1))
            return "Time value of key is not incremental";
        const int interpolation = curve.KeyGetInterpolation(key);
        if (!(interpolation & kInterpolations)) return "Unknown Interpolation flag";
        // Tangents shape only cubic segments, so the other interpolations need no tangent mode.
        if ((interpolation & Def::eInterpolationCubic) &&
            !(curve.KeyGetTangentMode(key, false) & kTangentModes))
            return "Unknown TangentMode flag";
    }
    return nullptr;
}

}  // namespace

bool FbxSceneCheckUtility::AnimationHaveInvalidCurveData() {
    if (!mScene) return false;
    bool invalid = false;
    int index = -1;
    for (const FbxAnimCurve* curve : mScene->GetSrcObjects<FbxAnimCurve>()) {
        ++index;
        const char* fault = FindKeyFault(*curve);
        const int last = curve->KeyGetCount() - 1;
        // No length is worth a word only as long as nothing else is wrong.
        if (!fault && !invalid && last > 0 && curve->KeyGetTime(0) == curve->KeyGetTime(last))
            fault = "Duration is zero";
        // With no step back among the keys, equal first and last times mean that all keys
        // coincide. One key alone passes. Once this has been reported, further curves of no length
        // stay silent, because `invalid` is set.
        if (fault) invalid = Record(("AnimationCurve(" + std::to_string(index) + "): " + fault).c_str());
    }
    return invalid;
}

// True means a good value, the opposite of the checks that call it. With a count of 3, the values
// 0 to 2 pass and 3 is recorded.
bool FbxSceneCheckUtility::CheckValue(int value, int count, const FbxString& before, const char* after) {
    if (value >= 0 && value < count) return true;
    Record(before + std::to_string(value).c_str() + after);
    return false;
}

bool FbxSceneCheckUtility::GlobalSettingsHaveInvalidData() {
    const FbxGlobalSettings* settings = mScene ? mScene->GetGlobalSettings() : nullptr;
    if (!settings) return false;
    // Each result gets its own variable, so that all three settings are tested and reported even
    // if the first is bad.
    const bool mode =
        CheckValue(settings->GetTimeMode(), FbxTime::eModesCount, "GlobalSettings: Invalid TimeMode value(");
    const bool protocol =
        CheckValue(settings->GetTimeProtocol(), 3, "GlobalSettings: Invalid TimeProtocol value(");
    const bool snap =
        CheckValue(settings->GetSnapOnFrameMode(), 4, "GlobalSettings: Invalid SnapOnFrameMode value(");
    return !mode || !protocol || !snap;
}

}  // namespace fbxsdk
