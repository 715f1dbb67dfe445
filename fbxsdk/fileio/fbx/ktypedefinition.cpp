#include "fbxsdk/fileio/fbx/ktypedefinition.h"

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

bool KTypeDefinition::AddObject(const FbxObject* object) {
    const FbxClassId classId = object->GetRuntimeClassId();
    return AddObject(classId.GetFbxFileTypeName(true), classId, object->IsRuntimePlug());
}

bool KTypeDefinition::AddObject(const char* typeName, const FbxClassId& classId, bool runtimePlug) {
    if (!typeName || !*typeName) return false;
    const auto place = mByName.lower_bound(typeName);
    if (place != mByName.end() && place->first == typeName) {
        ++place->second->mCount;
    } else {
        auto info = std::make_unique<KTypeDefinitionInfo>(classId, typeName, runtimePlug, 1);
        mByName.emplace_hint(place, typeName, info.get());
        mDefinitions.push_back(std::move(info));
    }
    ++mObjectCount;
    return true;
}

void KTypeDefinition::Clear() {
    mDefinitions.clear();
    mByName.clear();
    mObjectCount = 0;
}

const KTypeDefinitionInfo* KTypeDefinition::GetDefinitionFromName(const char* typeName) const {
    const auto found = typeName ? mByName.find(typeName) : mByName.end();
    return found == mByName.end() ? nullptr : found->second;
}

KTypeDefinitionInfo* KTypeDefinition::GetDefinition(int index) {
    return mDefinitions.at(std::size_t(index)).get();
}

}  // namespace fbxsdk
