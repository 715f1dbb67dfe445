// The records of materials and textures, as far as all versions have them alike.
#include <vector>

#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7shading.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"

namespace fbxsdk {

// Reads materials and file textures, and turns the single values of older materials into the pairs
// of colour and factor that the classes have. ReadMaterialProperties picks the channels that suit
// the material's class and version, marks some colours as unset, reads the properties and then
// hands each older value it finds to SetOlderChannel. A material newer than the older version gets
// no channels, so its properties stay as read. For textures, ReadFileTexture settles names and
// properties before ReadTexturePlacement adds the placement.
void FbxReaderFbxBase::SetOlderChannel(FbxSurfaceMaterial& material, const Fbx7OlderChannel& channel,
                                       const FbxDouble3& value, bool makeWhite) {
    FbxProperty property = material.RootProperty.Find(channel.mName);
    FbxProperty factor = channel.mFactor ? material.RootProperty.Find(channel.mFactor) : FbxProperty();
    switch (channel.mForm) {
        case Fbx7OlderChannel::eColor:
            property.Set(value);
            factor.Set(1.0);
            break;
        case Fbx7OlderChannel::eNumber:
            property.Set(value[0]);
            break;
        case Fbx7OlderChannel::eOpacity:
        case Fbx7OlderChannel::eReflectivity:
            if (makeWhite) property.Set(FbxDouble3(1.0, 1.0, 1.0));
            // Opacity is turned round, reflectivity is not: a value of 0.25 gives a factor of 0.75
            // for the first and 0.25 for the second.
            factor.Set(channel.mForm == Fbx7OlderChannel::eOpacity ? 1.0 - value[0] : value[0]);
            break;
    }
}

void FbxReaderFbxBase::ReadMaterialProperties(FbxSurfaceMaterial& material, int version) {
    std::vector<const Fbx7OlderChannel*> channels;
    for (const Fbx7OlderChannel& channel : kFbx7OlderChannels) {
        // A Phong material is a Lambert one too, so it also gets the channels that don't need
        // Phong.
        const bool hasChannel =
            channel.mNeedsPhong ? material.Is<FbxSurfacePhong>() : material.Is<FbxSurfaceLambert>();
        if (hasChannel && version <= kFbx7OlderMaterialVersion) channels.push_back(&channel);
    }
    // One of an earlier read may have been at the same place.
    mOlderMaterials.erase(&material);
    if (!channels.empty()) mOlderMaterials.insert(&material);
    // What no file has shows afterwards whether this one sets the colour.
    constexpr FbxDouble3 kUnset{-1.0, -1.0, -1.0};
    for (const Fbx7OlderChannel* channel : channels) {
        if (channel->HasStrengthAlone()) material.RootProperty.Find(channel->mName).Set(kUnset);
    }
    ReadPropertiesAndFlags(&material);
    for (const Fbx7OlderChannel* channel : channels) {
        FbxProperty color = material.RootProperty.Find(channel->mName);
        // A colour still at the marker wasn't in the file. It goes back to inheriting, so that -1
        // doesn't remain as its value, and becomes white if an older strength follows. A colour
        // the file did set, such as 0.2, 0.2, 0.2, is kept and just its factor changes.
        const bool isUnset = channel->HasStrengthAlone() && color.Get<FbxDouble3>() == kUnset;
        if (isUnset) color.SetValueInheritType(FbxPropertyFlags::eInherit);
        const FbxProperty older = material.RootProperty.Find(channel->mOlderName);
        if (!older.IsValid()) continue;
        const bool isColor = channel->mForm == Fbx7OlderChannel::eColor;
        SetOlderChannel(material, *channel,
                        isColor ? older.Get<FbxDouble3>() : FbxDouble3(older.Get<double>(), 0.0, 0.0),
                        isUnset);
    }
}

bool FbxReaderFbxBase::ReadFileTexture(FbxFileTexture* texture) {
    const FbxString name = FbxObject::StripPrefix(mContainer->FieldReadS("TextureName", ""));
    if (!name.IsEmpty()) texture->SetName(name);
    texture->SetFileName(FbxString(mContainer->FieldReadS("FileName", "")));
    texture->SetRelativeFileName(FbxString(mContainer->FieldReadS("RelativeFilename", "")));
    texture->SetFileName(FindMovedMedia(texture->GetFileName(), texture->GetRelativeFileName()));
    InRecord(*mContainer, "Media",
             [&] { texture->SetMediaName(FbxObject::StripPrefix(mContainer->FieldReadS())); });
    // The properties come before the placement, which starts from the translation and scaling they
    // leave in the texture.
    ReadPropertiesAndFlags(texture);
    ReadTexturePlacement(*texture);
    return true;
}

void FbxReaderFbxBase::ReadTexturePlacement(FbxTexture& texture) {
    FbxVector2 translation = texture.GetUVTranslation(), scaling = texture.GetUVScaling();
    mContainer->FieldReadDn("ModelUVTranslation", translation.Buffer(), nullptr, 2);
    mContainer->FieldReadDn("ModelUVScaling", scaling.Buffer(), nullptr, 2);
    texture.SetUVTranslation(translation);
    texture.SetUVScaling(scaling);
    InRecord(*mContainer, "Texture_Alpha_Source", [&] {
        const int source = FindFbx7Value(kFbx7AlphaSources, mContainer->FieldReadS(), FbxTexture::eNone);
        texture.SetAlphaSource(static_cast<FbxTexture::EAlphaSource>(source));
    });
    InRecord(*mContainer, "Cropping", [&] {
        // The record has left, right, top, bottom, but SetCropping takes left, top, right, bottom:
        // 1, 2, 3, 4 is passed as 1, 3, 2, 4. The reads stand in declarations because the order in
        // which a call's arguments are evaluated isn't fixed.
        const int left = mContainer->FieldReadI(), right = mContainer->FieldReadI();
        const int top = mContainer->FieldReadI(), bottom = mContainer->FieldReadI();
        texture.SetCropping(left, top, right, bottom);
    });
}

}  // namespace fbxsdk
