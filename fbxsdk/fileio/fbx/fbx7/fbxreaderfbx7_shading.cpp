// The records of materials and textures. The writer's side is fbxwriterfbx7_shading.cpp.
#include <algorithm>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbx7shading.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxlayeredtexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"

namespace fbxsdk {

namespace {

// The last version of the record in which the older form of the channels counts.
constexpr int kOlderMaterialVersion = 101;

// The class that stands for a shading model; invalid for one that isn't known.
FbxClassId FindMaterialClass(const FbxString& shadingModel) {
    static const FbxString definition =
        FbxString(kAssetPrefix.data(), kAssetPrefix.size()) + "SurfaceMaterialDefinition";
    const FbxClassId definitionClass = FbxManager::FindClass(definition);
    if (definitionClass.IsValid()) return definitionClass;
    const auto isModel = [&](const char* name) { return shadingModel.CompareNoCase(name) == 0; };
    if (isModel("Phong") || isModel("Blinn")) return FbxSurfacePhong::ClassId;
    if (isModel("Lambert")) return FbxSurfaceLambert::ClassId;
    return FbxManager::FindClass(shadingModel);
}

void TakeOlderChannels(FbxSurfaceMaterial& material) {
    if (!material.Is<FbxSurfaceLambert>()) return;
    const FbxProperty& root = material.RootProperty;
    for (const Fbx7OlderChannel& channel : kFbx7OlderChannels) {
        const FbxProperty older = root.Find(channel.mOlderName);
        if (!older.IsValid() || (channel.mNeedsPhong && !material.Is<FbxSurfacePhong>())) continue;
        switch (channel.mForm) {
            case Fbx7OlderChannel::eColor:
                root.Find(channel.mName).Set(older.Get<FbxDouble3>());
                root.Find(channel.mFactor).Set(1.0);
                break;
            case Fbx7OlderChannel::eNumber:
                root.Find(channel.mName).Set(older.Get<double>());
                break;
            case Fbx7OlderChannel::eOpacity:
                root.Find(channel.mFactor).Set(1.0 - older.Get<double>());
                break;
            case Fbx7OlderChannel::eReflectivity:
                root.Find(channel.mFactor).Set(older.Get<double>());
                break;
        }
    }
}

}  // namespace

FbxSurfaceMaterial* FbxReaderFbx7_Impl::MakeSurfaceMaterial(const char* name, const char* subType,
                                                            const FbxSurfaceMaterial* reference) {
    if (reference) {
        FbxObject* clone = reference->Clone(FbxObject::eReferenceClone);
        if (clone) clone->SetName(name);
        return static_cast<FbxSurfaceMaterial*>(clone);
    }
    const FbxString shadingModel = *subType ? subType : mContainer->FieldReadS("ShadingModel", "Phong");
    const FbxClassId classId = FindMaterialClass(shadingModel);
    if (classId.IsValid()) {
        if (!classId.Is(FbxSurfaceMaterial::ClassId)) return nullptr;
        return static_cast<FbxSurfaceMaterial*>(mManager.CreateNewObjectFromClassId(classId, name));
    }
    FbxSurfaceMaterial* material = FbxSurfaceMaterial::Create(&mManager, name);
    // Files have the text in small letters.
    if (shadingModel.CompareNoCase(material->ShadingModel.Get()) != 0)
        material->ShadingModel.Set(shadingModel);
    return material;
}

FbxSurfaceMaterial* FbxReaderFbx7_Impl::ReadSurfaceMaterial(const char* name, const char* subType,
                                                            const FbxSurfaceMaterial* reference) {
    const int version = mContainer->FieldReadI("Version", 100);
    FbxSurfaceMaterial* material = MakeSurfaceMaterial(name, subType, reference);
    if (!material) return nullptr;
    InRecord(*mContainer, "MultiLayer", [&] { material->MultiLayer.Set(mContainer->FieldReadI() != 0); });
    ReadPropertiesAndFlags(material);
    if (version <= kOlderMaterialVersion) TakeOlderChannels(*material);
    return material;
}

bool FbxReaderFbx7_Impl::ReadFileTexture(FbxFileTexture* texture) {
    const FbxString name = FbxObject::StripPrefix(mContainer->FieldReadS("TextureName", ""));
    if (!name.IsEmpty()) texture->SetName(name);
    texture->SetFileName(FbxString(mContainer->FieldReadS("FileName", "")));
    texture->SetRelativeFileName(FbxString(mContainer->FieldReadS("RelativeFilename", "")));
    texture->SetFileName(FindMovedMedia(texture->GetFileName(), texture->GetRelativeFileName()));
    InRecord(*mContainer, "Media",
             [&] { texture->SetMediaName(FbxObject::StripPrefix(mContainer->FieldReadS())); });
    ReadPropertiesAndFlags(texture);

    FbxVector2 translation = texture->GetUVTranslation(), scaling = texture->GetUVScaling();
    mContainer->FieldReadDn("ModelUVTranslation", translation.Buffer(), nullptr, 2);
    mContainer->FieldReadDn("ModelUVScaling", scaling.Buffer(), nullptr, 2);
    texture->SetUVTranslation(translation);
    texture->SetUVScaling(scaling);
    InRecord(*mContainer, "Texture_Alpha_Source", [&] {
        const int source = FindFbx7Value(kFbx7AlphaSources, mContainer->FieldReadS(), FbxTexture::eNone);
        texture->SetAlphaSource(static_cast<FbxTexture::EAlphaSource>(source));
    });
    InRecord(*mContainer, "Cropping", [&] {
        const int left = mContainer->FieldReadI(), right = mContainer->FieldReadI();
        const int top = mContainer->FieldReadI(), bottom = mContainer->FieldReadI();
        texture->SetCropping(left, top, right, bottom);
    });
    return true;
}

bool FbxReaderFbx7_Impl::ReadLayeredTexture(FbxLayeredTexture* texture) {
    // The inputs themselves are linked later.
    int inputCount = texture->GetInputDataCount();
    InRecord(*mContainer, "BlendModes", [&] {
        inputCount = mContainer->FieldReadGetCount();
        texture->ResetInputData(inputCount);
        for (int i = 0; i < inputCount; ++i) {
            const int mode = mContainer->FieldReadI();
            const bool isKnown = mode >= 0 && mode < FbxLayeredTexture::eBlendModeCount;
            texture->SetTextureBlendMode(
                i, isKnown ? static_cast<FbxLayeredTexture::EBlendMode>(mode) : FbxLayeredTexture::eNormal);
        }
    });
    InRecord(*mContainer, "Alphas", [&] {
        const int alphaCount = mContainer->FieldReadGetCount();
        if (alphaCount > inputCount)
            mStatus.SetCode(FbxStatus::eInvalidParameter,
                            "Invalid parameter while reading layered texture Alphas");
        for (int i = 0; i < std::min(alphaCount, inputCount); ++i)
            texture->SetTextureAlpha(i, std::clamp(mContainer->FieldReadD(), 0.0, 1.0));
    });
    return ReadPropertiesAndFlags(texture);
}

void FbxReaderFbx7_Impl::RebuildLayeredTextureAlphas(FbxScene* scene) {
    for (FbxLayeredTexture* layers : scene->GetSrcObjects<FbxLayeredTexture>()) {
        int input = 0;
        for (const FbxTexture* texture : layers->GetSrcObjects<FbxTexture>())
            layers->SetTextureAlpha(input++, texture->GetDefaultAlpha());
    }
}

}  // namespace fbxsdk
