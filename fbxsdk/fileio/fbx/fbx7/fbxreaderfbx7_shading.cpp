// The records of materials and textures. The writer's side is fbxwriterfbx7_shading.cpp.
#include <algorithm>

#include "fbxsdk/base/fbximmortal.h"
#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7shading.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/shading/fbxlayeredtexture.h"

namespace fbxsdk {

namespace {

// The class that stands for a shading model; invalid for one that isn't known.
FbxClassId FindMaterialClass(const FbxString& shadingModel) {
    static const FbxImmortal<FbxString> definition(FbxString(kAssetPrefix.data(), kAssetPrefix.size()) +
                                                   "SurfaceMaterialDefinition");
    const FbxClassId definitionClass = FbxManager::FindClass(*definition);
    // Where this class is registered it is used for every shading model. Otherwise the table of
    // known models decides, and last a class that has the very name of the model.
    if (definitionClass.IsValid()) return definitionClass;
    const FbxClassId known = Fbx7ClassOfShadingModel(shadingModel);
    return known.IsValid() ? known : FbxManager::FindClass(shadingModel);
}

}  // namespace

FbxSurfaceMaterial* FbxReaderFbx7_Impl::MakeSurfaceMaterial(const char* name, const char* subType,
                                                            const FbxSurfaceMaterial* reference) {
    // A clone gets its class from the reference, so the subtype and the shading model of the
    // record aren't looked at here. Clone may give null, which goes on to ReadSurfaceMaterial and
    // ends the reading of this material.
    if (reference) {
        FbxObject* clone = reference->Clone(FbxObject::eReferenceClone);
        if (clone) clone->SetName(name);
        return static_cast<FbxSurfaceMaterial*>(clone);
    }
    // The subtype goes before the "ShadingModel" field, which is read only when the subtype is
    // empty. A record with neither counts as "Phong".
    const FbxString shadingModel = *subType ? subType : mContainer->FieldReadS("ShadingModel", "Phong");
    const FbxClassId classId = FindMaterialClass(shadingModel);
    if (classId.IsValid()) {
        // FindMaterialClass also looks for a class by the text of the file, and that may name one
        // that isn't a material. The cast below relies on this check.
        if (!classId.Is(FbxSurfaceMaterial::ClassId)) return nullptr;
        return static_cast<FbxSurfaceMaterial*>(mManager.CreateNewObjectFromClassId(classId, name));
    }
    // A model without a class still becomes a material, of the general class, and keeps its name
    // in the ShadingModel property.
    FbxSurfaceMaterial* material = FbxSurfaceMaterial::Create(&mManager, name);
    // Files have the text in small letters.
    if (shadingModel.CompareNoCase(material->ShadingModel.Get()) != 0)
        material->ShadingModel.Set(shadingModel);
    return material;
}

FbxSurfaceMaterial* FbxReaderFbx7_Impl::ReadSurfaceMaterial(const char* name, const char* subType,
                                                            const FbxSurfaceMaterial* reference) {
    // A record that doesn't give its version counts as version 100.
    const int version = mContainer->FieldReadI("Version", 100);
    FbxSurfaceMaterial* material = MakeSurfaceMaterial(name, subType, reference);
    if (!material) return nullptr;
    // A template may also have the older form of the channels, which is the one that counts in older records.
    // The shading model is always the record's own.
    if (!reference && version > kFbx7OlderMaterialVersion) {
        // Taken before the merge, which can put the template's model in its place, and set again
        // afterwards. Clones skip the merge, since it could cover the values they have from their
        // reference.
        const FbxString shadingModel = material->ShadingModel.Get();
        mTemplates.MergeWithTemplate(material);
        material->ShadingModel.Set(shadingModel);
    }
    InRecord(*mContainer, "MultiLayer", [&] { material->MultiLayer.Set(mContainer->FieldReadI() != 0); });
    // Comes after the merge, so that the values of the record go over those of the template.
    ReadMaterialProperties(*material, version);
    return material;
}

bool FbxReaderFbx7_Impl::ReadLayeredTexture(FbxLayeredTexture* texture) {
    // The inputs themselves are linked later.
    int inputCount = texture->GetInputDataCount();
    // Without this record the texture keeps the inputs it already has, and their number bounds the
    // alphas below. With it, the inputs are made anew, so the alphas have to be read after it.
    InRecord(*mContainer, "BlendModes", [&] {
        inputCount = mContainer->FieldReadGetCount();
        texture->ResetInputData(inputCount);
        for (int i = 0; i < inputCount; ++i) {
            const int mode = mContainer->FieldReadI();
            // The number comes from the file and is cast to the enum only when it is in range; any
            // other becomes eNormal.
            const bool isKnown = mode >= 0 && mode < FbxLayeredTexture::eBlendModeCount;
            texture->SetTextureBlendMode(
                i, isKnown ? static_cast<FbxLayeredTexture::EBlendMode>(mode) : FbxLayeredTexture::eNormal);
        }
    });
    InRecord(*mContainer, "Alphas", [&] {
        const int alphaCount = mContainer->FieldReadGetCount();
        // A surplus is reported in the status, but the reading goes on: of 3 alphas for 2 inputs
        // the first two are set and the third is left.
        if (alphaCount > inputCount)
            mStatus.SetCode(FbxStatus::eInvalidParameter,
                            "Invalid parameter while reading layered texture Alphas");
        for (int i = 0; i < std::min(alphaCount, inputCount); ++i)
            texture->SetTextureAlpha(i, std::clamp(mContainer->FieldReadD(), 0.0, 1.0));
    });
    return ReadPropertiesAndFlags(texture);
}

// Needs the textures to be linked to their layers already, since it counts the linked textures to
// find the input that each one belongs to.
void FbxReaderFbx7_Impl::RebuildLayeredTextureAlphas(FbxScene* scene) {
    const bool layersHaveAlphas = mContainer->GetFileVersionNumber() < 7000;
    for (FbxLayeredTexture* layers : scene->GetSrcObjects<FbxLayeredTexture>()) {
        int input = 0;
        for (const FbxTexture* texture : layers->GetSrcObjects<FbxTexture>()) {
            const double own = texture->GetDefaultAlpha();
            double alpha = 0.0;
            layers->GetTextureAlpha(input, alpha);
            // From version 7000 on, the alpha of the texture itself is taken. In older files a
            // positive alpha of the layer stays as long as the texture's own is 1.0: a layer's 0.5
            // with an own 1.0 stays 0.5, with an own 0.3 it becomes 0.3, and a layer's 0.0 with an
            // own 1.0 becomes 1.0.
            if (!layersHaveAlphas || own != 1.0 || alpha <= 0.0) layers->SetTextureAlpha(input, own);
            ++input;
        }
    }
}

}  // namespace fbxsdk
