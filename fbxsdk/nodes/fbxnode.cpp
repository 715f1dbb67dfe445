#include "fbxsdk/nodes/fbxnode.h"

#include <cstring>

#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/objects/fbxbarevalues.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/objects/fbxpropertywalk.h"

namespace fbxsdk {

void FbxNode::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    constexpr int kAnimatable = FbxPropertyFlags::eAnimatable;
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxNode::QuaternionInterpolate>,
         "QuaternionInterpolate",
         &FbxEnumDT,
         eQuatInterpOff,
         0,
         {"OFF", "Classic", "Auto", "Slerp", "Squad"}},
        {FbxMember<&FbxNode::RotationOffset>, "RotationOffset", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxNode::RotationPivot>, "RotationPivot", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxNode::ScalingOffset>, "ScalingOffset", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxNode::ScalingPivot>, "ScalingPivot", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxNode::TranslationActive>, "TranslationActive", &FbxBoolDT, false},
        {FbxMember<&FbxNode::TranslationMin>, "TranslationMin", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxNode::TranslationMax>, "TranslationMax", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxNode::TranslationMinX>, "TranslationMinX", &FbxBoolDT, false},
        {FbxMember<&FbxNode::TranslationMinY>, "TranslationMinY", &FbxBoolDT, false},
        {FbxMember<&FbxNode::TranslationMinZ>, "TranslationMinZ", &FbxBoolDT, false},
        {FbxMember<&FbxNode::TranslationMaxX>, "TranslationMaxX", &FbxBoolDT, false},
        {FbxMember<&FbxNode::TranslationMaxY>, "TranslationMaxY", &FbxBoolDT, false},
        {FbxMember<&FbxNode::TranslationMaxZ>, "TranslationMaxZ", &FbxBoolDT, false},
        {FbxMember<&FbxNode::RotationOrder>,
         "RotationOrder",
         &FbxEnumDT,
         FbxEuler::eEulerXYZ,
         0,
         {"Euler XYZ", "Euler XZY", "Euler YZX", "Euler YXZ", "Euler ZXY", "Euler ZYX", "Spheric XYZ"}},
        {FbxMember<&FbxNode::RotationSpaceForLimitOnly>, "RotationSpaceForLimitOnly", &FbxBoolDT, false},
        {FbxMember<&FbxNode::RotationStiffnessX>, "RotationStiffnessX", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::RotationStiffnessY>, "RotationStiffnessY", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::RotationStiffnessZ>, "RotationStiffnessZ", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::AxisLen>, "AxisLen", &FbxDoubleDT, 10.0},
        {FbxMember<&FbxNode::PreRotation>, "PreRotation", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxNode::PostRotation>, "PostRotation", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxNode::RotationActive>, "RotationActive", &FbxBoolDT, false},
        {FbxMember<&FbxNode::RotationMin>, "RotationMin", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxNode::RotationMax>, "RotationMax", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxNode::RotationMinX>, "RotationMinX", &FbxBoolDT, false},
        {FbxMember<&FbxNode::RotationMinY>, "RotationMinY", &FbxBoolDT, false},
        {FbxMember<&FbxNode::RotationMinZ>, "RotationMinZ", &FbxBoolDT, false},
        {FbxMember<&FbxNode::RotationMaxX>, "RotationMaxX", &FbxBoolDT, false},
        {FbxMember<&FbxNode::RotationMaxY>, "RotationMaxY", &FbxBoolDT, false},
        {FbxMember<&FbxNode::RotationMaxZ>, "RotationMaxZ", &FbxBoolDT, false},
        {FbxMember<&FbxNode::InheritType>,
         "InheritType",
         &FbxEnumDT,
         FbxTransform::eInheritParentSpace,
         0,
         {"RrSs", "RSrs", "Rrs"}},
        {FbxMember<&FbxNode::ScalingActive>, "ScalingActive", &FbxBoolDT, false},
        {FbxMember<&FbxNode::ScalingMin>, "ScalingMin", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxNode::ScalingMax>, "ScalingMax", &FbxDouble3DT, {1.0, 1.0, 1.0}},
        {FbxMember<&FbxNode::ScalingMinX>, "ScalingMinX", &FbxBoolDT, false},
        {FbxMember<&FbxNode::ScalingMinY>, "ScalingMinY", &FbxBoolDT, false},
        {FbxMember<&FbxNode::ScalingMinZ>, "ScalingMinZ", &FbxBoolDT, false},
        {FbxMember<&FbxNode::ScalingMaxX>, "ScalingMaxX", &FbxBoolDT, false},
        {FbxMember<&FbxNode::ScalingMaxY>, "ScalingMaxY", &FbxBoolDT, false},
        {FbxMember<&FbxNode::ScalingMaxZ>, "ScalingMaxZ", &FbxBoolDT, false},
        {FbxMember<&FbxNode::GeometricTranslation>, "GeometricTranslation", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxNode::GeometricRotation>, "GeometricRotation", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxNode::GeometricScaling>, "GeometricScaling", &FbxDouble3DT, {1.0, 1.0, 1.0}},
        {FbxMember<&FbxNode::MinDampRangeX>, "MinDampRangeX", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::MinDampRangeY>, "MinDampRangeY", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::MinDampRangeZ>, "MinDampRangeZ", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::MaxDampRangeX>, "MaxDampRangeX", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::MaxDampRangeY>, "MaxDampRangeY", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::MaxDampRangeZ>, "MaxDampRangeZ", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::MinDampStrengthX>, "MinDampStrengthX", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::MinDampStrengthY>, "MinDampStrengthY", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::MinDampStrengthZ>, "MinDampStrengthZ", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::MaxDampStrengthX>, "MaxDampStrengthX", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::MaxDampStrengthY>, "MaxDampStrengthY", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::MaxDampStrengthZ>, "MaxDampStrengthZ", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::PreferedAngleX>, "PreferedAngleX", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::PreferedAngleY>, "PreferedAngleY", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::PreferedAngleZ>, "PreferedAngleZ", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxNode::LookAtProperty>, "LookAtProperty", &FbxReferenceObjectDT},
        {FbxMember<&FbxNode::UpVectorProperty>, "UpVectorProperty", &FbxReferenceObjectDT},
        {FbxMember<&FbxNode::Show>, "Show", &FbxBoolDT, true},
        {FbxMember<&FbxNode::NegativePercentShapeSupport>, "NegativePercentShapeSupport", &FbxBoolDT, true},
        {FbxMember<&FbxNode::DefaultAttributeIndex>, "DefaultAttributeIndex", &FbxIntDT, -1},
        {FbxMember<&FbxNode::Freeze>, "Freeze", &FbxBoolDT, false},
        {FbxMember<&FbxNode::LODBox>, "LODBox", &FbxBoolDT, false},
        {FbxMember<&FbxNode::LclTranslation>,
         "Lcl Translation",
         &FbxLocalTranslationDT,
         {0.0, 0.0, 0.0},
         kAnimatable},
        {FbxMember<&FbxNode::LclRotation>, "Lcl Rotation", &FbxLocalRotationDT, {0.0, 0.0, 0.0}, kAnimatable},
        {FbxMember<&FbxNode::LclScaling>, "Lcl Scaling", &FbxLocalScalingDT, {1.0, 1.0, 1.0}, kAnimatable},
        {FbxMember<&FbxNode::Visibility>, "Visibility", &FbxVisibilityDT, 1.0, kAnimatable},
        {FbxMember<&FbxNode::VisibilityInheritance>, "Visibility Inheritance", &FbxVisibilityInheritanceDT,
         true},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxNode::Construct(const FbxObject* from) {
    FbxObject::Construct(from);
    if (from) return;
    Reset();
    if (Visibility.IsValid()) Visibility.Set(1.0);
}

void FbxNode::Destruct(bool recursive) {
    LeaveCharacters();
    // Each pose that holds the node lists it under one of its own properties; leaving it drops that
    // connection.
    for (int i = RootProperty.GetDstPropertyCount() - 1; i >= 0; --i) {
        FbxObject* owner = RootProperty.GetDstProperty(i).GetFbxObject();
        if (!owner || !owner->Is<FbxPose>()) continue;
        FbxPose* pose = static_cast<FbxPose*>(owner);
        pose->Remove(pose->Find(this));
    }
    for (FbxString* name : mChildNames) {
        FbxDelete(name);
    }
    mChildNames.Clear();
    FbxObject::Destruct(recursive);
}

bool FbxNode::PropertyNotify(EPropertyNotifyType type, FbxProperty& property) {
    if (type == ePropertySet) FlushEvaluation();
    return FbxObject::PropertyNotify(type, property);
}

void FbxNode::Reset() {
    FlushEvaluation();
    mPivots.Reset();
}

void FbxNode::RestoreDefaults() {
    const FbxBareValues values;
    RootProperty.DestroyChildren();
    ResetProperties();
    for (FbxProperty property : FbxPropertiesBelow(RootProperty))
        property.SetFlagInheritType(FbxPropertyFlags::eAllFlags, FbxPropertyFlags::eInherit);
    SetSelected(false);
    SetTarget(nullptr);
    SetTargetUp(nullptr);
    Reset();
    if (mTransform) *mTransform = FbxTransform();
    mPostTargetRotation = mTargetUpVector = FbxVector4(0.0, 0.0, 0.0, 0.0);
    mShadingMode = eShadingY;
    mCullingType = eCullingOff;
}

// ---- Hierarchy

FbxNode* FbxNode::GetParent() {
    return GetDstObject<FbxNode>();
}

const FbxNode* FbxNode::GetParent() const {
    return GetDstObject<FbxNode>();
}

bool FbxNode::AddChild(FbxNode* node) {
    if (!node || node == this) return false;
    if (node->GetChildCount() > 0 && FbxIsSelfOrAncestor(node, this)) return false;
    if (FbxNode* parent = node->GetParent()) parent->DisconnectSrcObject(node);
    return ConnectSrcObject(node);
}

FbxNode* FbxNode::RemoveChild(FbxNode* node) {
    if (node) DisconnectSrcObject(node);
    return node;
}

int FbxNode::GetChildCount(bool recursive) const {
    if (!recursive) return GetSrcObjectCount<FbxNode>();
    int count = -1;  // the walk starts with this node
    FbxWalkNodes(const_cast<FbxNode*>(this), [&count](const FbxNode&) {
        ++count;
        return true;
    });
    return count;
}

FbxNode* FbxNode::GetChild(int index) {
    return GetSrcObject<FbxNode>(index);
}

const FbxNode* FbxNode::GetChild(int index) const {
    return GetSrcObject<FbxNode>(index);
}

FbxNode* FbxNode::FindChild(const char* name, bool recursive, bool initial) {
    if (!name) return nullptr;
    const auto matches = [name, initial](const FbxNode& node) {
        return std::strcmp(initial ? node.GetInitialName() : node.GetName(), name) == 0;
    };
    if (!recursive) {
        constexpr int kFewChildren = 16;
        if (!initial && GetChildCount() > kFewChildren) return FindNamedChild(name);
        for (int i = 0, count = GetChildCount(); i < count; ++i) {
            FbxNode* child = GetChild(i);
            if (child && matches(*child)) return child;
        }
        return nullptr;
    }
    FbxNode* found = nullptr;
    FbxWalkNodes(this, [&](FbxNode& node) {
        if (&node != this && matches(node)) found = &node;
        return !found;
    });
    return found;
}

FbxNode* FbxNode::FindNamedChild(const char* name) {
    const int count = GetChildCount();
    const std::uint64_t nameChanges = FbxNameHandler::GetChangeCount();
    const std::uint32_t otherChanges =
        RootProperty.GetHandle().GetConnectChangeCount() - static_cast<std::uint32_t>(count);
    ChildNames* names = mChildNodeNames.get();
    // Others may have come since, but only behind the last one.
    const bool isKnown = names && names->mNameChanges == nameChanges &&
                         names->mOtherChanges == otherChanges &&
                         (names->mCount == 0 || GetChild(names->mCount - 1) == names->mLast);
    if (!isKnown) {
        mChildNodeNames.reset(new ChildNames{{}, nameChanges, otherChanges, 0, nullptr, {}});
        names = mChildNodeNames.get();
        names->mFirst.reserve(static_cast<std::size_t>(count));
    }
    for (; names->mCount < count; ++names->mCount) {
        FbxNode* child = GetChild(names->mCount);
        names->mFirst.try_emplace(child->GetName(), child);
        names->mLast = child;
    }
    const auto found = names->mFirst.find(name);
    return found == names->mFirst.end() ? nullptr : found->second;
}

void FbxNode::AddChildName(const char* name) {
    mChildNames.Add(FbxNew<FbxString>(name));
}

char* FbxNode::GetChildName(unsigned int index) const {
    return mChildNames[static_cast<int>(index)]->Buffer();
}

int FbxNode::GetChildNameCount() const {
    return mChildNames.GetCount();
}

// ---- Visibility and description

void FbxNode::SetVisibility(bool visible) {
    if (Visibility.IsValid()) Visibility.Set(visible ? 1.0 : 0.0);
}

bool FbxNode::GetVisibility() const {
    return Visibility.IsValid() && Visibility.Get() != 0.0;
}

const char* FbxNode::GetTypeName() const {
    const FbxNodeAttribute* attribute = GetNodeAttribute();
    return attribute ? attribute->GetTypeName() : "Null";
}

FbxStringList FbxNode::GetTypeFlags() const {
    if (const FbxNodeAttribute* attribute = GetNodeAttribute()) return attribute->GetTypeFlags();
    return {"Null"};
}

}  // namespace fbxsdk
