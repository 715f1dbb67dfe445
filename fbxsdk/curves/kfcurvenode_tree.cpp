// Structure of the legacy curve-node tree: creation, children, curve, copies, time warp, links and counts.
#include <strings.h>

#include <algorithm>
#include <cstring>
#include <limits>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/curves/kdatatype.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"

namespace fbxsdk {

// --- Creation and end ---

KFCurveNode* KFCurveNodeCreate(const char* name, const char* timeWarpName, const char* dataTypeName,
                               int layerType, int layerId) {
    return FbxNew<KFCurveNode>(name, timeWarpName, KDataTypeGet(dataTypeName), layerType, layerId);
}

KFCurveNode* KFCurveNodeCreate(const char* name, KDataType* dataType, int layerType, int layerId) {
    const char* timeWarpName = dataType && dataType == KDataTypeTimeWarp::DataType ? "" : name;
    return FbxNew<KFCurveNode>(name, timeWarpName, dataType, layerType, layerId);
}

KFCurveNode* KFCurveNodeCreate(KFCurveNode* templateNode) {
    return FbxNew<KFCurveNode>(templateNode);
}

KFCurveNode::KFCurveNode(const char* name, const char* timeWarpName, KDataType* dataType, int layerType,
                         int layerId)
    : mNameInfo(FbxNew<NameInfo>()), mLayerId(layerId) {
    mNameInfo->mName = name;
    mNameInfo->mTimeWarpName = timeWarpName;
    mNameInfo->mDataType = dataType;
    SetLayerType(layerType);
}

KFCurveNode::KFCurveNode(KFCurveNode* templateNode) : mNameInfo(templateNode->mNameInfo) {
    mTemplate.Set(templateNode);
    if (mNameInfo) ++mNameInfo->mRefCount;
    SetLayerType(templateNode->mLayerType);
    mRotationOrder = templateNode->mRotationOrder;
    mQuaternionMode = templateNode->mQuaternionMode;
    CopyCandidate(*templateNode);
}

KFCurveNode::~KFCurveNode() {
    CallbackAddEvent(eKFCurveNodeEventDestroy);
    mCallbacks.reset();
    KFCurveNode::Clear();
    if (mParent) mParent->mChildren.RemoveIt(this);
    ReleaseNameInfo();
    while (mLinks) {
        mLinks->Set(nullptr);
    }
}

void KFCurveNode::Link::Set(KFCurveNode* target) {
    if (target == mTarget) return;
    if (mTarget) {
        (mPrevious ? mPrevious->mNext : mTarget->mLinks) = mNext;
        if (mNext) mNext->mPrevious = mPrevious;
    }
    mTarget = target;
    mPrevious = nullptr;
    mNext = target ? std::exchange(target->mLinks, this) : nullptr;
    if (mNext) mNext->mPrevious = this;
}

void KFCurveNode::Destroy(int) {
    FbxDelete(this);
}

void KFCurveNode::ReferenceRelease() {
    if (mRefCount-- <= 1) Destroy();
}

void KFCurveNode::Clear() {
    const bool isContainer = GetContainerType() != 0;
    for (int i = GetCount() - 1; i >= 0; --i) {
        isContainer ? Remove(i) : Delete(i);
    }
    mChildren.Clear();
    if (KFCurve* curve = std::exchange(mCurve, nullptr)) curve->Destroy();
    // One by one, so that a long chain doesn't nest its destructors.
    for (KFCurveNode* layer = std::exchange(mLayer, nullptr); layer;) {
        KFCurveNode* next = layer->mRefCount <= 1 ? std::exchange(layer->mLayer, nullptr) : nullptr;
        layer->ReferenceRelease();
        layer = next;
    }
    mObjectLayer.Set(nullptr);
    if (KFCurveNode* timeWarp = std::exchange(mTimeWarp, nullptr)) timeWarp->ReferenceRelease();
}

// --- Children ---

void KFCurveNode::Adopt(KFCurveNode* node) {
    if (GetContainerType()) return;
    // Two owners would both end the child.
    if (node->mParent) node->mParent->mChildren.RemoveIt(node);
    node->SetParent(this);
}

int KFCurveNode::Add(KFCurveNode* node) {
    Adopt(node);
    return mChildren.Add(node);
}

int KFCurveNode::SortedAdd(KFCurveNode* node) {
    Adopt(node);
    int index = 0;
    while (index < mChildren.GetCount() && strcasecmp(node->GetName(), mChildren[index]->GetName()) > 0) {
        ++index;
    }
    return mChildren.InsertAt(index, node);
}

void KFCurveNode::Remove(int index) {
    KFCurveNode* node = Get(index);
    if (node && !GetContainerType()) node->SetParent(nullptr);
    mChildren.RemoveAt(index);
}

void KFCurveNode::Delete(int index) {
    KFCurveNode* node = Get(index);
    Remove(index);
    if (node) node->Destroy();
}

void KFCurveNode::Delete(KFCurveNode* node) {
    if (!node) return;
    mChildren.RemoveIt(node);
    node->Destroy();  // which leaves its owner, if that is another node
}

KFCurveNode* KFCurveNode::Get(int index) const {
    return index >= 0 && index < mChildren.GetCount() ? mChildren[index] : nullptr;
}

bool KFCurveNode::IsChild(KFCurveNode* node, bool recursive) const {
    for (int i = 0; i < GetCount(); ++i) {
        if (Get(i) == node || (recursive && Get(i)->IsChild(node, true))) return true;
    }
    return false;
}

int KFCurveNode::Find(const char* name) const {
    for (int i = 0; i < GetCount(); ++i) {
        if (strcasecmp(Get(i)->GetName(), name) == 0) return i;
    }
    return -1;
}

int KFCurveNode::Find(KFCurveNode* node) const {
    return mChildren.Find(node);
}

KFCurveNode* KFCurveNode::Find(KDataType* dataType) const {
    for (int i = 0; i < GetCount(); ++i) {
        if (Get(i)->GetDataType() == dataType) return Get(i);
    }
    return nullptr;
}

template <typename Matches>
static KFCurveNode* FindBelow(const KFCurveNode& node, Matches matches) {
    for (int i = 0; i < node.GetCount(); ++i) {
        KFCurveNode* child = node.Get(i);
        if (matches(*child)) return child;
        if (KFCurveNode* found = FindBelow(*child, matches)) return found;
    }
    return nullptr;
}

KFCurveNode* KFCurveNode::FindRecursive(const char* name) const {
    const KDataType* dataType = nullptr;
    if (std::strcmp(name, "T") == 0) dataType = KDataTypeLclTranslation::DataType;
    if (std::strcmp(name, "R") == 0) dataType = KDataTypeLclRotation::DataType;
    if (std::strcmp(name, "S") == 0) dataType = KDataTypeLclScaling::DataType;
    return FindBelow(*this, [=](const KFCurveNode& child) {
        return strcasecmp(child.GetName(), name) == 0 || (dataType && child.GetDataType() == dataType);
    });
}

KFCurveNode* KFCurveNode::FindRecursive(KDataType* dataType) const {
    return FindBelow(*this, [=](const KFCurveNode& child) { return child.GetDataType() == dataType; });
}

KFCurveNode* KFCurveNode::FindOrCreate(const char* name, bool createCurve) {
    const int index = Find(name);
    KFCurveNode* child = Get(index);
    if (!child) {
        child = FbxNew<KFCurveNode>(name, name, nullptr, KFCL_NONE, 0);
        Add(child);
    }
    if (createCurve && !child->mCurve) child->FCurveSet(KFCurveCreate());
    return child;
}

// --- Name and type ---

const char* KFCurveNode::GetName() const {
    return mNameInfo ? mNameInfo->mName.Buffer() : "";
}
const char* KFCurveNode::GetTimeWarpName() const {
    return mNameInfo ? mNameInfo->mTimeWarpName.Buffer() : "";
}
KDataType* KFCurveNode::GetDataType() const {
    return mNameInfo ? mNameInfo->mDataType : nullptr;
}
const char* KFCurveNode::GetTypeName() const {
    return GetDataType() ? GetDataType()->GetName() : "";
}
void KFCurveNode::SetTimeWarpName(const char* name) {
    if (mNameInfo) mNameInfo->mTimeWarpName = name;
}

void KFCurveNode::ReleaseNameInfo() {
    NameInfo* info = std::exchange(mNameInfo, nullptr);
    if (info && --info->mRefCount <= 0) FbxDelete(info);
}

void KFCurveNode::SetNameInfo(NameInfo* info) {
    if (info == mNameInfo) return;
    if (info) ++info->mRefCount;
    ReleaseNameInfo();
    mNameInfo = info;
}

// --- Curve ---

KFCurve* KFCurveNode::FCurveSet(KFCurve* curve, bool destroyOld) {
    if (curve == mCurve) return nullptr;
    KFCurve* old = std::exchange(mCurve, curve);
    if (old && destroyOld) {
        old->Destroy();
        old = nullptr;
    }
    CallbackAddEvent(eKFCurveNodeEventCurve);
    return old;
}

void KFCurveNode::CreateFCurve() {
    for (int i = 0; i < GetCount(); ++i) {
        Get(i)->CreateFCurve();
    }
    if (GetCount() == 0 && !mCurve) FCurveSet(KFCurveCreate());
}

bool KFCurveNode::FCurveCreated() const {
    for (int i = 0; i < GetCount(); ++i) {
        if (!Get(i)->FCurveCreated()) return false;
    }
    return GetCount() > 0 || mCurve != nullptr;
}

// --- Copies ---

void KFCurveNode::CopyCandidate(const KFCurveNode& source) {
    mCandidateSpecificMethod = source.mCandidateSpecificMethod;
    mCandidateTotalMethod = source.mCandidateTotalMethod;
    std::copy_n(source.mCandidateTotalValue, 4, mCandidateTotalValue);
    mCandidateTotalTime = source.mCandidateTotalTime;
}

KFCurveNode* KFCurveNode::CloneTemplate(bool templateMode, bool copyCurves, bool createCurves, int layerId) {
    if (layerId == -1) layerId = mLayerId;
    KFCurveNode* copy;
    if (templateMode) {
        copy = KFCurveNodeCreate(this);
    } else {
        copy = FbxNew<KFCurveNode>(GetName(), GetTimeWarpName(), GetDataType(), mLayerType, layerId);
        copy->mUserLockCount = mUserLockCount;
        copy->SetUseQuaternion(mQuaternionMode);
        copy->mRotationOrder = mRotationOrder;
        copy->mFlags |= mFlags & kVisible;
        if (layerId != 0) copy->ObjectLayerSet(ObjectLayerGet());
    }
    if (mCurve && (copyCurves || createCurves)) {
        KFCurve* curve = KFCurveCreate();
        if (copyCurves) curve->CopyFrom(*mCurve, true);
        copy->FCurveSet(curve);
    }
    for (int i = 0; i < GetCount(); ++i) {
        copy->Add(Get(i)->CloneTemplate(templateMode, copyCurves, createCurves, layerId));
    }
    return copy;
}

void KFCurveNode::SetUseQuaternion(unsigned short mode) {
    for (KFCurveNode* node = this; node; node = node->mLayer) {
        node->mQuaternionMode = mode;
    }
    ObjectLayerGet()->CandidateClear(0, true);
    ObjectLayerGet()->CallbackAddEvent(eKFCurveNodeEventLayer);
}

void KFCurveNode::SetRotationOrder(FbxEuler::EOrder order) {
    for (KFCurveNode* node = this; node; node = node->mLayer) {
        node->mRotationOrder = order;
    }
}

// --- Time warp, template and data node ---

void KFCurveNode::TimeWarpSet(KFCurveNode* timeWarp) {
    if (timeWarp == mTimeWarp) return;
    if (timeWarp) timeWarp->ReferenceAdd();
    if (KFCurveNode* old = std::exchange(mTimeWarp, timeWarp)) old->ReferenceRelease();
    CallbackAddEvent(eKFCurveNodeEventTimeWarp);
}

void KFCurveNode::TemplateSet(KFCurveNode* node) {
    if (node != mTemplate.Get()) {
        mTemplate.Set(node);
        SetNameInfo(node->mNameInfo);
    }
    for (int i = 0; i < std::min(GetCount(), node->GetCount()); ++i) {
        Get(i)->TemplateSet(node->Get(i));
    }
}

void KFCurveNode::DataNodeSet(KFCurveNode* node, bool recursive) {
    mDataNode.Set(node == this ? nullptr : node);
    for (int i = 0; node && recursive && i < std::min(GetCount(), node->GetCount()); ++i) {
        Get(i)->DataNodeSet(node->Get(i), true);
    }
}

KFCurveNode* KFCurveNode::DataNodeGet() {
    KFCurveNode* node = this;
    while (node->mDataNode.Get()) {
        node = node->mDataNode.Get();
    }
    return node;
}

// --- Counts and statistics ---

int KFCurveNode::ChannelCount() const {
    return GetCount() > 0 ? GetCount() : mCurve ? 1 : 0;
}

double KFCurveNode::NeutralValue(int channel) const {
    return mLayerType == KFCL_MULT || (mLayerType == KFCL_QUAT && channel == 3) ? 1.0 : 0.0;
}

void KFCurveNode::GetZeroValues(double* values) const {
    if (mLayerType < KFCL_NONE || mLayerType > KFCL_QUAT) return;
    const int count = mLayerType == KFCL_QUAT ? 4 : ChannelCount();
    for (int i = 0; i < count; ++i) {
        values[i] = NeutralValue(i);
    }
}

void KFCurveNode::KeyGetCount(int& curveCount, int& keyCount, int& minimum, int& maximum) const {
    curveCount = keyCount = 0;
    minimum = std::numeric_limits<int>::max();
    maximum = std::numeric_limits<int>::min();
    KeyGetCountRecursive(curveCount, keyCount, minimum, maximum);
}

void KFCurveNode::KeyGetCountRecursive(int& curveCount, int& keyCount, int& minimum, int& maximum) const {
    if (mCurve) {
        const int keys = mCurve->KeyGetCount();
        ++curveCount;
        keyCount += keys;
        minimum = std::min(minimum, keys);
        maximum = std::max(maximum, keys);
    }
    for (int i = 0; i < GetCount(); ++i) {
        Get(i)->KeyGetCountRecursive(curveCount, keyCount, minimum, maximum);
    }
}

int KFCurveNode::KeyGetCount(bool includeLayers) const {
    int count = mCurve ? mCurve->KeyGetCount() : 0;
    for (int i = 0; i < GetCount(); ++i) {
        count += Get(i)->KeyGetCount(false);
    }
    return includeLayers && mLayer ? count + mLayer->KeyGetCount(true) : count;
}

bool KFCurveNode::LookLikeSampledData(FbxTime period) const {
    if (mCurve) {
        FbxTime average, minimum, maximum;
        mCurve->KeyGetPeriods(average, minimum, maximum);
        if (average <= period && average == minimum && mCurve->NormalsSeemsToComeFromAPlot()) return true;
    }
    for (int i = 0; i < GetCount(); ++i) {
        if (Get(i)->LookLikeSampledData(period)) return true;
    }
    return false;
}

bool KFCurveNode::GetTransformCurves(KFCurve** translation, KFCurve** rotation, KFCurve** scaling) const {
    const struct {
        const char* mName;
        KFCurve** mCurves;
    } parts[] = {{"T", translation}, {"R", rotation}, {"S", scaling}};
    for (const auto& part : parts) {
        const KFCurveNode* node = FindRecursive(part.mName);
        if (!node) return false;
        int channel = 0;
        for (const char* name : {"X", "Y", "Z"}) {
            const KFCurveNode* child = node->FindRecursive(name);
            if (!child || !child->mCurve) return false;
            part.mCurves[channel++] = child->mCurve;
        }
    }
    return true;
}

unsigned int KFCurveNode::GetUpdateId() const {
    unsigned int id = mCurve ? static_cast<unsigned int>(mCurve->GetUpdateId()) : 0;
    for (int i = 0; i < GetCount(); ++i) {
        id += Get(i)->GetUpdateId();
    }
    return id;
}

unsigned int KFCurveNode::GetValuesUpdateId() const {
    unsigned int id = mCurve ? static_cast<unsigned int>(mCurve->GetValuesUpdateId()) : 0;
    if (mLayer) id += mLayer->GetValuesUpdateId();
    for (int i = 0; i < GetCount(); ++i) {
        id += Get(i)->GetValuesUpdateId();
    }
    return id;
}

}  // namespace fbxsdk
