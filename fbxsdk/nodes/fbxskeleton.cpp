#include "fbxsdk/nodes/fbxskeleton.h"

#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxSkeleton::Construct(const FbxObject* from) {
    FbxNodeAttribute::Construct(from);
    Reset(from == nullptr);
}

void FbxSkeleton::ConstructProperties(bool forceSet) {
    FbxNodeAttribute::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxSkeleton::Size>, sSize, &FbxDoubleDT, sDefaultSize},
        {FbxMember<&FbxSkeleton::LimbLength>, sLimbLength, &FbxDoubleDT, sDefaultLimbLength,
         FbxPropertyFlags::eHidden},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxSkeleton::Reset(bool resetProperties) {
    mSkeletonType = eRoot;
    if (resetProperties) {
        Color.Set(sDefaultColor);
        UpdateColorSavable();
        Size.Set(sDefaultSize);
        LimbLength.Set(sDefaultLimbLength);
    }
    mLimbNodeColorIsSet = false;
    mSkeletonTypeIsSet = false;
}

void FbxSkeleton::UpdateColorSavable() {
    const bool savable = mSkeletonType == eLimb || mSkeletonType == eLimbNode;
    Color.ModifyFlag(FbxPropertyFlags::eNotSavable, !savable);
}

void FbxSkeleton::SetSkeletonType(EType type) {
    mSkeletonType = type;
    mSkeletonTypeIsSet = true;
    UpdateColorSavable();
}

bool FbxSkeleton::SetLimbNodeColor(const FbxColor& color) {
    if (mSkeletonType != eLimb && mSkeletonType != eLimbNode) return false;
    Color.Set(FbxDouble3(color.mRed, color.mGreen, color.mBlue));
    mLimbNodeColorIsSet = true;
    return true;
}

FbxColor FbxSkeleton::GetLimbNodeColor() const {
    return FbxColor(Color.Get(), 1.0);
}

FbxColor FbxSkeleton::GetLimbNodeColorDefaultValue() const {
    return FbxColor(sDefaultColor, 1.0);
}

bool FbxSkeleton::IsSkeletonRoot() const {
    FbxNode* node = GetNode();
    if (!node) return false;
    FbxNode* parent = node->GetParent();
    return !parent || !parent->GetSkeleton();
}

FbxObject& FbxSkeleton::Copy(const FbxObject& source) {
    if (!Copyable(source)) return *this;
    Reset(true);
    FbxNodeAttribute::Copy(source);
    const FbxSkeleton& other = static_cast<const FbxSkeleton&>(source);
    SetSkeletonType(other.mSkeletonType);
    mLimbNodeColorIsSet = other.mLimbNodeColorIsSet;
    return *this;
}

const char* FbxSkeleton::GetTypeName() const {
    switch (mSkeletonType) {
        // Files store an effector as a root.
        case eRoot:
        case eEffector:
            return "Root";
        case eLimb:
            return "Limb";
        case eLimbNode:
            return "LimbNode";
    }
    return "";
}

FbxStringList FbxSkeleton::GetTypeFlags() const {
    switch (mSkeletonType) {
        case eRoot:
        case eEffector:
            return {"Null", "Skeleton", "Root"};
        case eLimb:
        case eLimbNode:
            return {"Skeleton"};
    }
    return {};
}

}  // namespace fbxsdk
