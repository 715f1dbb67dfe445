/*
 * Chooses the class for a type and sub-type that a file names, and registers a new one only when
 * every lookup fails. The searches go from the most specific to the most general, so their order
 * decides which class an object gets.
 */
#include "fbxsdk/fileio/fbx/fbxruntimeclass.h"

#include <cstring>

#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

// Older type names whose classes are found by their class name, behind the asset prefix.
constexpr struct {
    const char* mTypeName;
    const char* mClassName;
} kLegacyTypes[] = {
    {"KFbxProceduralGeometry", "ProceduralGeometryDefinition"},
    {"KFbxEnvironment", "EnvironmentDefinition"},
    {"KFbxSwatchScene", "SwatchSceneDefinition"},
};

}  // namespace

FbxString GetRuntimeClassName(const char* typeName, const char* subTypeName) {
    // "Foo" and "Bar" give "Foo_Bar".
    return FbxString(typeName) + "_" + subTypeName;
}

FbxClassId FindOrRegisterRuntimeClass(const char* typeName, const char* subTypeName, FbxManager& manager,
                                      const FbxClassId& base, FbxObjectCreator creator) {
    for (const auto& legacy : kLegacyTypes) {
        if (std::strcmp(typeName, legacy.mTypeName) != 0) continue;
        const FbxClassId found = FbxManager::FindClass(FbxString(kAssetPrefix.data()) + legacy.mClassName);
        // If the asset class isn't registered, the general search below still has its turn.
        if (found.IsValid()) return found;
    }
    FbxClassId found = manager.FindFbxFileClass(typeName, subTypeName);
    // The sub-type goes before the type, since it says more about the object.
    if (!found.IsValid()) found = FbxManager::FindClass(subTypeName);
    if (!found.IsValid()) found = FbxManager::FindClass(typeName);
    if (found.IsValid()) return found;
    return manager.Internal_RegisterFbxClass(GetRuntimeClassName(typeName, subTypeName), base, creator,
                                             typeName, subTypeName);
}

}  // namespace fbxsdk
