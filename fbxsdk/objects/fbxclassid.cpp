#include "fbxsdk/objects/fbxclassid.h"

#include <cstring>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/objects/fbxclassidinfo.h"

namespace fbxsdk {

FbxClassId::FbxClassId(const char* name, const FbxClassId& parent, FbxObjectCreator creator,
                       const char* fileTypeName, const char* fileSubTypeName)
    : mInfo(FbxNew<FbxClassIdInfo>()) {
    mInfo->mName = name;
    mInfo->mParent = parent.mInfo;
    mInfo->mCreator = creator;
    mInfo->mFbxFileTypeName = fileTypeName;
    mInfo->mFbxFileSubTypeName = fileSubTypeName;
}

void FbxClassId::Destroy() {
    FbxDelete(mInfo);
    mInfo = nullptr;
}

const char* FbxClassId::GetName() const {
    return mInfo ? mInfo->mName.Buffer() : "";
}

FbxClassId FbxClassId::GetParent() const {
    return FbxClassId(mInfo ? mInfo->mParent : nullptr);
}

bool FbxClassId::Is(const FbxClassId& other) const {
    if (!other.mInfo) return false;
    for (const FbxClassIdInfo* info = mInfo; info; info = info->mParent) {
        if (info == other.mInfo) return true;
    }
    return false;
}

FbxObject* FbxClassId::Create(FbxManager& manager, const char* name, const FbxObject* from) const {
    return mInfo && mInfo->mCreator ? mInfo->mCreator(manager, name, from) : nullptr;
}

bool FbxClassId::Override(FbxObjectCreator creator) {
    if (!mInfo) return false;
    mInfo->mCreator = creator;
    return true;
}

const char* FbxClassId::GetFbxFileTypeName(bool askAncestors) const {
    for (const FbxClassIdInfo* info = mInfo; info; info = info->mParent) {
        if (!askAncestors || !info->mFbxFileTypeName.IsEmpty()) return info->mFbxFileTypeName.Buffer();
    }
    return "";
}

const char* FbxClassId::GetFbxFileSubTypeName() const {
    return mInfo ? mInfo->mFbxFileSubTypeName.Buffer() : "";
}

bool FbxClassId::SetFbxFileTypeName(const char* name) {
    if (!mInfo) return false;
    mInfo->mFbxFileTypeName = name;
    return true;
}

bool FbxClassId::SetFbxFileSubTypeName(const char* name) {
    if (!mInfo) return false;
    mInfo->mFbxFileSubTypeName = name;
    return true;
}

const char* FbxClassId::GetObjectTypePrefix() const {
    for (const FbxClassIdInfo* info = mInfo; info; info = info->mParent) {
        if (!info->mObjectTypePrefix.IsEmpty()) return info->mObjectTypePrefix.Buffer();
    }
    return "";
}

void FbxClassId::SetObjectTypePrefix(const char* prefix) {
    if (mInfo) mInfo->mObjectTypePrefix = prefix;
}

FbxPropertyHandle* FbxClassId::GetRootClassDefaultPropertyHandle() const {
    return mInfo ? &mInfo->mClassRootProperty : nullptr;
}

unsigned FbxClassId::ClassInstanceIncRef() const {
    return mInfo ? ++mInfo->mInstanceCount : 0;
}

unsigned FbxClassId::ClassInstanceDecRef() const {
    return mInfo ? --mInfo->mInstanceCount : 0;
}

unsigned FbxClassId::GetInstanceRef() const {
    return mInfo ? mInfo->mInstanceCount : 0;
}

bool FbxClassIdCompareName::operator()(const char* a, const FbxClassId& b) const {
    return std::strcmp(a, b.GetName()) < 0;
}

bool FbxClassIdCompareName::operator()(const FbxClassId& a, const char* b) const {
    return std::strcmp(a.GetName(), b) < 0;
}

bool FbxClassIdCompareTypeName::operator()(const FbxFileTypeKey& a, const FbxFileTypeKey& b) const {
    const int order = std::strcmp(a.mTypeName, b.mTypeName);
    return order != 0 ? order < 0 : std::strcmp(a.mSubTypeName, b.mSubTypeName) < 0;
}

}  // namespace fbxsdk
