#include "fbxsdk/document/fbxscene.h"

#include <algorithm>
#include <new>
#include <vector>

#include "fbxsdk/animation/fbxanimevalclassic.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

constexpr const char* kRootNodeName = "RootNode";
constexpr const char* kEvaluatorName = "FbxSdkSceneEvaluator";
constexpr const char* kGlobalSettingsName = "GlobalSettings";
constexpr int kTimeWarpBlockSize = 20;

}  // namespace

// Shared by the scenes that copied it.
struct FbxScene::TakeTimeWarpSet {
    FbxMultiMap mMap{kTimeWarpBlockSize};
    int mRefCount = 1;
};

void FbxScene::Construct(const FbxObject* from) {
    FbxDocument::Construct(from);
    mOwnName = GetName();
    mTakeTimeWarpSets.SetCaseSensitive(true);
    mRootNode = FbxNode::Create(this, kRootNodeName);
    mLightSettings.reset(FbxNew<FbxGlobalLightSettings>());
    mCameraSettings.reset(FbxNew<FbxGlobalCameraSettings>(*GetFbxManager(), *this));
    FbxGlobalSettings::Create(this, kGlobalSettingsName);
    mEvaluator = FbxAnimEvalClassic::Create(this, kEvaluatorName);
    mCurrentAnimStack = nullptr;
    if (from && from->Is<FbxScene>()) CopySettings(static_cast<const FbxScene&>(*from));
}

FbxObject& FbxScene::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxDocument::Copy(other);
    const FbxScene& source = static_cast<const FbxScene&>(other);
    CopySettings(source);
    ReleaseTakeTimeWarpSets();
    for (int i = 0; i < source.mTakeTimeWarpSets.GetCount(); ++i) {
        const char* takeName = nullptr;
        const std::uint64_t reference = source.mTakeTimeWarpSets.GetFromIndex(i, &takeName);
        ++reinterpret_cast<TakeTimeWarpSet*>(reference)->mRefCount;
        mTakeTimeWarpSets.Add(takeName, reference);
    }
    return *this;
}

void FbxScene::CopySettings(const FbxScene& source) {
    *mLightSettings = *source.mLightSettings;
    *mCameraSettings = *source.mCameraSettings;
    FbxGlobalSettings* settings = GetGlobalSettings();
    const FbxGlobalSettings* otherSettings = source.GetGlobalSettings();
    if (settings && otherSettings) settings->Copy(*otherSettings);
}

// ---- What a scene has once

FbxNode* FbxScene::GetRootNode() const {
    return mRootNode;
}

FbxGlobalSettings* FbxScene::GetGlobalSettings() {
    return GetMember<FbxGlobalSettings>();
}
const FbxGlobalSettings* FbxScene::GetGlobalSettings() const {
    return GetMember<FbxGlobalSettings>();
}

FbxGlobalCameraSettings& FbxScene::GetGlobalCameraSettings() const {
    return *mCameraSettings;
}
FbxGlobalLightSettings& FbxScene::GetGlobalLightSettings() const {
    return *mLightSettings;
}

FbxAnimEvaluator* FbxScene::GetAnimationEvaluator() const {
    return mEvaluator;
}
void FbxScene::SetAnimationEvaluator(FbxAnimEvaluator* evaluator) {
    mEvaluator = evaluator;
}

FbxAnimStack* FbxScene::GetCurrentAnimationStack() const {
    if (mCurrentAnimStack) return mCurrentAnimStack;
    const int count = GetMemberCount<FbxAnimStack>();
    FbxAnimStack* current = GetMember<FbxAnimStack>();
    if (count >= 2) {
        const FbxString name = ActiveAnimStackName.Get();
        for (int i = 0; i < count; ++i) {
            FbxAnimStack* stack = GetMember<FbxAnimStack>(i);
            if (name == stack->GetName()) {
                current = stack;
                break;
            }
        }
    }
    mCurrentAnimStack = current;
    return current;
}

void FbxScene::SetCurrentAnimationStack(FbxAnimStack* stack) {
    if (stack == mCurrentAnimStack) return;
    mCurrentAnimStack = stack;
    if (mEvaluator) mEvaluator->Flush();
}

// ---- Time warps

FbxMultiMap* FbxScene::AddTakeTimeWarpSet(const char* takeName) {
    if (FbxMultiMap* present = GetTakeTimeWarpSet(takeName)) return present;
    TakeTimeWarpSet* set = FbxNew<TakeTimeWarpSet>();
    mTakeTimeWarpSets.Add(takeName, reinterpret_cast<std::uint64_t>(set));
    return &set->mMap;
}

FbxMultiMap* FbxScene::GetTakeTimeWarpSet(const char* takeName) const {
    auto* set = reinterpret_cast<TakeTimeWarpSet*>(mTakeTimeWarpSets.Get(takeName));
    return set ? &set->mMap : nullptr;
}

void FbxScene::ReleaseTakeTimeWarpSets() {
    for (int i = 0; i < mTakeTimeWarpSets.GetCount(); ++i) {
        auto* set = reinterpret_cast<TakeTimeWarpSet*>(mTakeTimeWarpSets.GetFromIndex(i));
        if (--set->mRefCount < 1) FbxDelete(set);
    }
    mTakeTimeWarpSets.Clear();
}

// ---- The end of the content

bool FbxScene::Clear() {
    SetCurrentAnimationStack(nullptr);
    // Memory may run out before the content ends, or once the scene has again what every scene has. The
    // connections in between find room where the content was.
    mCameraSettings->RestoreDefaultSettings();
    FbxGlobalSettings* settings = FbxGlobalSettings::Create(GetFbxManager(), kGlobalSettingsName);
    DestroyContent();
    DestroyLoneThumbnail();
    const bool cleared = FbxDocument::Clear();
    if (mRootNode)
        ConnectSrcObject(mRootNode);
    else
        mRootNode = FbxNode::Create(this, kRootNodeName);
    if (mEvaluator)
        ConnectSrcObject(mEvaluator);
    else
        mEvaluator = FbxAnimEvalClassic::Create(this, kEvaluatorName);
    ConnectSrcObject(settings);

    mLightSettings->RestoreDefaultSettings();
    ActiveAnimStackName.Set("");
    ClearTakeInfos();
    ReleaseTakeTimeWarpSets();
    RootProperty.DestroyChildren();
    SetInitialName(mOwnName);
    SetSelected(false);
    mRootNode->RestoreDefaults();
    mEvaluator->Flush();
    if (FbxAnimEvaluator* common = GetFbxManager()->FindDefaultAnimationEvaluator()) common->Flush();
    return cleared;
}

void FbxScene::DestroyContent() {
    // Objects can hang on each other in any way, so what has to survive is kept out of reach: off the member
    // list, and marked, so that no dying object takes it along.
    FbxObject* const survivors[] = {this, mRootNode, mEvaluator};
    for (FbxObject* survivor : survivors) {
        if (!survivor) continue;
        if (survivor != this) RemoveMember(survivor);
        survivor->MarkBeingDestroyed(true);
    }
    DestroyMembers(FbxPose::ClassId, true);
    DestroyMembers(FbxObject::ClassId, true);
    for (FbxObject* survivor : survivors) {
        if (!survivor) continue;
        survivor->MarkBeingDestroyed(false);
        // What still hangs on it belongs to another document.
        survivor->RootProperty.DisconnectAllSrcObject();
    }
}

void FbxScene::DestroyMembers(const FbxClassId& classId, bool recursive) {
    std::vector<FbxWeakPtr<FbxObject>> members;
    // False when memory is short, as it may be while a scene ends.
    const auto note = [&members](FbxObject* member) {
        try {
            members.emplace_back(member);
            return true;
        } catch (const std::bad_alloc&) {
            return false;
        }
    };
    bool hasRemoved = false;
    // What has sorted them so far would have to follow each step.
    RootProperty.ClearConnectCache();
    // Dying members can bring new ones.
    do {
        members.clear();
        hasRemoved = false;
        // First off the list, from its end, which is cheap to shorten: what dies takes others along, from any
        // place of it.
        for (int i = RootProperty.GetSrcCount(); i > 0; i = std::min(i - 1, RootProperty.GetSrcCount())) {
            const FbxProperty end = RootProperty.GetSrc(i - 1);
            FbxObject* member = end.IsRoot() ? end.GetFbxObject() : nullptr;
            if (!member || !member->IsRuntime(classId) || !RemoveMember(member)) continue;
            hasRemoved = true;
            if (!note(member)) member->Destroy(recursive);
        }
        // Clones mostly come behind what they refer to, whose values they would take over if it went first.
        for (const FbxWeakPtr<FbxObject>& member : members) {
            if (member) member->Destroy(recursive);
        }
    } while (hasRemoved);
}

void FbxScene::Destruct(bool recursive) {
    ReleaseOwnData();
    // Before their nodes, each of which would have to leave them one by one.
    DestroyMembers(FbxPose::ClassId, recursive);
    DestroyMembers(FbxObject::ClassId, false);
    FbxDocument::Destruct(recursive);
}

void FbxScene::ReleaseOwnData() {
    // First of all what dying members would call back.
    mCurrentAnimStack = nullptr;
    mEvaluator = nullptr;
    mLightSettings.reset();
    mCameraSettings.reset();
    ReleaseTakeTimeWarpSets();
    ClearTakeInfos();
    DestroyLoneThumbnail();
}

}  // namespace fbxsdk
