// A document that holds reusable assets and other libraries. Every manager has a root library with a system
// and a user library inside.
#pragma once

#include <memory>

#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/objects/fbxcriteria.h"
#include "fbxsdk/objects/fbxlocalizationmanager.h"

namespace fbxsdk {

class FbxLibrary : public FbxDocument {
    FBX_OBJECT(FbxLibrary, FbxDocument);

    // Whether this is one of the system's libraries; kept in the document info.
    void SystemLibrary(bool systemLibrary);
    bool IsSystemLibrary() const;
    // The start of the names of the library's translation files; "FBXASSET" when none was given.
    void LocalizationBaseNamePrefix(const char* prefix);
    FbxString LocalizationBaseNamePrefix() const;

    FbxLibrary* GetParentLibrary() const { return GetDstObject<FbxLibrary>(); }
    // Files bring these back as plain documents.
    bool AddSubLibrary(FbxLibrary* library);
    bool RemoveSubLibrary(FbxLibrary* library);
    int GetSubLibraryCount() const { return GetSrcObjectCount<FbxLibrary>(); }
    FbxLibrary* GetSubLibrary(int index) const { return GetSrcObject<FbxLibrary>(index); }

    // Lights, materials and textures.
    static bool IsShadingObject(const FbxObject* object);
    // False unless the object is a shading object.
    bool AddShadingObject(FbxObject* object);
    bool RemoveShadingObject(FbxObject* object);
    int GetShadingObjectCount() const;
    FbxObject* GetShadingObject(int index) const;
    // The filter is about implementations: it leaves out no shading object.
    int GetShadingObjectCount(const FbxImplementationFilter& filter) const;
    FbxObject* GetShadingObject(int index, const FbxImplementationFilter& filter) const;

    // What counts as an asset of a library, and what goes with an asset.
    static FbxCriteria GetAssetCriteriaFilter();
    static FbxCriteria GetAssetDependentsFilter();

    // Takes over the source's assets, or those that the criteria accept, with what goes along; their files
    // are copied beside this library when it has a place. False when some of them stay.
    bool ImportAssets(FbxLibrary* source);
    bool ImportAssets(FbxLibrary* source, const FbxCriteria& criteria);
    // A reference clone of the asset with clones of what goes along; null when that fails.
    FbxObject* CloneAsset(FbxObject* asset, FbxObject* container = nullptr) const;

    // The translations beside the library, looked for on the first call.
    FbxLocalizationManager& GetLocalizationManager() const;
    const char* Localize(const char* id, const char* defaultText = nullptr) const override;

protected:
    void Construct(const FbxObject* from) override;
    void Destruct(bool recursive) override;

private:
    mutable std::unique_ptr<FbxLocalizationManager> mLocalizationManager;
};

}  // namespace fbxsdk
