/*
 * Counts objects by type name, keeping the definitions in a list in order of arrival and a sorted
 * map of pointers into it for lookup by name. Both change together, or the map would point at
 * freed definitions.
 */
#include "fbxsdk/fileio/fbx/ktypedefinition.h"

#include <string_view>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

bool KTypeDefinition::AddObject(const FbxObject* object) {
    const FbxClassId classId = object->GetRuntimeClassId();
    return AddObject(classId.GetFbxFileTypeName(true), classId, object->IsRuntimePlug());
}

// The first object of a name settles class and plug flag; later ones just raise the counts. Two
// "Model" and one "Video" give two definitions and an object count of 3.
bool KTypeDefinition::AddObject(const char* typeName, const FbxClassId& classId, bool runtimePlug) {
    if (!typeName || !*typeName) return false;
    const std::string_view name = typeName;
    const auto place = mByName.lower_bound(name);
    if (place != mByName.end() && place->first == name) {
        ++place->second->mCount;
    } else {
        auto info = std::make_unique<KTypeDefinitionInfo>(classId, typeName, runtimePlug, 1);
        mByName.emplace_hint(place, name, info.get());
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
    const auto found = typeName ? mByName.find(std::string_view(typeName)) : mByName.end();
    return found == mByName.end() ? nullptr : found->second;
}

KTypeDefinitionInfo* KTypeDefinition::GetDefinition(int index) {
    // A bad index throws; a negative one turns into a huge unsigned number and throws too.
    return mDefinitions.at(std::size_t(index)).get();
}

}  // namespace fbxsdk
