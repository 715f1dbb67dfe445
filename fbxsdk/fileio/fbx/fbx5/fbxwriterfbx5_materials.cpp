// Materials and textures in the form of FBX 5. The reader's side is fbxreaderfbx5_materials.cpp.
#include <algorithm>
#include <initializer_list>

#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbx5shading.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5_impl.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"

namespace fbxsdk {

namespace {

using Animated = FbxWriterFbx5_Impl::AnimatedChannels;

// Ties a flag of the animated channels to its name in files. Through the member pointer one loop
// serves the tables of both materials and textures.
struct ChannelName {
    bool Animated::*mIsAnimated;
    const char* mName;
};

// In the order in which files list them.
constexpr ChannelName kMaterialChannels[] = {
    {&Animated::mEmissive, "Emissive"},   {&Animated::mAmbient, "Ambient"},
    {&Animated::mDiffuse, "Diffuse"},     {&Animated::mSpecular, "Specular"},
    {&Animated::mOpacity, "Opacity"},     {&Animated::mReflectivity, "Reflectivity"},
    {&Animated::mShininess, "Shininess"},
};
// The order of the rows is the order of the names in the records.
constexpr ChannelName kTextureChannels[] = {{&Animated::mTranslation, "Translation"},
                                            {&Animated::mRotation, "Rotation"},
                                            {&Animated::mScaling, "Scaling"},
                                            {&Animated::mAlpha, "Alpha"}};

// Both records, or none for an object without animation.
template <std::size_t N>
void WriteAnimatedChannels(FbxWriterFbx5_Impl& writer, const FbxObject& object,
                           const ChannelName (&names)[N]) {
    // The map goes by the address of the object, so it must be the very object that was entered,
    // not a copy.
    const auto animated = writer.mAnimatedChannels.find(&object);
    // An entry equal to a fresh one has nothing to list and is treated like a missing entry, which
    // avoids two empty records.
    if (animated == writer.mAnimatedChannels.end() || animated->second == Animated()) return;
    // The two records get the same names in the same order and differ only in their own name.
    for (const char* record : {"AnimatedProperty", "Animated"}) {
        writer.mContainer->FieldWriteBegin(record);
        for (const ChannelName& channel : names) {
            if (animated->second.*channel.mIsAnimated) writer.mContainer->FieldWriteS(channel.mName);
        }
        writer.mContainer->FieldWriteEnd();
    }
}

// The number when the material has such a property.
template <class T>
T GetOr(const FbxProperty& property, const T& value) {
    // The type of the fallback also picks the type in which the property is read, so 1.0 asks for
    // a double and an FbxDouble3 for a colour.
    return property.IsValid() ? property.Get<T>() : value;
}

// The length of the list is the count in the record, so a value added between the braces also
// changes the record's size.
void WriteNumbers(FbxIO& container, const char* record, std::initializer_list<double> numbers) {
    container.FieldWriteDn(record, numbers.begin(), static_cast<unsigned int>(numbers.size()));
}

// Turns one channel of the material into up to three numbers. Forms with a single number have it
// in the first place and zeros behind it, and WriteSurfaceMaterial relies on that when it writes
// just one.
FbxDouble3 GetValue(const FbxSurfaceMaterial& material, const Fbx7OlderChannel& channel) {
    // A Phong material is a Lambert one as well, hence the second test. Materials that are neither
    // don't count as matt, and their properties are looked up by name.
    const bool isMatt = material.Is<FbxSurfaceLambert>() && !material.Is<FbxSurfacePhong>();
    if (isMatt && channel.mNeedsPhong) return {};
    // Materials of other programs may have such properties, too.
    const FbxProperty value = material.RootProperty.Find(channel.mName, false);
    // A channel without a factor gets an invalid property here, which GetOr then turns into a
    // factor of 1.
    const FbxProperty factorProperty =
        channel.mFactor ? material.RootProperty.Find(channel.mFactor, false) : FbxProperty();
    const double factor = GetOr(factorProperty, 1.0);
    // Of a colour that the file has no place for.
    const auto getStrength = [&] {
        // With neither property the strength must be 0. The fallbacks of 1 below would otherwise
        // make it 1, and a material that says nothing about transparency would get an opacity of
        // 0.
        if (!value.IsValid() && !factorProperty.IsValid()) return 0.0;
        // A factor alone counts as that much white. A colour of (0.2, 0.4, 0.6) with a factor of
        // 0.5 has the strength 0.5 * 1.2 / 3 = 0.2, which is an opacity of 0.8.
        const FbxDouble3 color = GetOr(value, FbxDouble3(1.0, 1.0, 1.0));
        return factor * (color[0] + color[1] + color[2]) / 3.0;
    };
    switch (channel.mForm) {
        case Fbx7OlderChannel::eNumber:
            // Plain numbers are taken as they are, without the factor.
            return {GetOr(value, 0.0), 0.0, 0.0};
        case Fbx7OlderChannel::eReflectivity:
            return {getStrength(), 0.0, 0.0};
        case Fbx7OlderChannel::eOpacity:
            // The material holds how transparent it is and the file how opaque, so the strength is
            // turned round.
            return {1.0 - getStrength(), 0.0, 0.0};
        default: {
            // A missing colour is black here whatever its factor, unlike in getStrength, where a
            // factor without a colour stands for white.
            const FbxDouble3 color = GetOr(value, FbxDouble3());
            return {color[0] * factor, color[1] * factor, color[2] * factor};
        }
    }
}

}  // namespace

// The values stand in the order of kFbx7OlderChannels, so that the same index finds a channel and
// its value.
std::array<FbxDouble3, std::size(kFbx7OlderChannels)> ExtractMaterialValues(
    const FbxSurfaceMaterial& material) {
    std::array<FbxDouble3, std::size(kFbx7OlderChannels)> values;
    std::transform(std::begin(kFbx7OlderChannels), std::end(kFbx7OlderChannels), values.begin(),
                   [&](const Fbx7OlderChannel& channel) { return GetValue(material, channel); });
    return values;
}

bool FbxWriterFbx5_Impl::WriteSurfaceMaterial(FbxSurfaceMaterial& material) {
    WriteBlock(*mContainer, "Material", material.GetNameWithNameSpacePrefix(), [&] {
        mContainer->FieldWriteI("Version", 100);
        // The name of the shading model goes out in lower case, however the material spells it.
        mContainer->FieldWriteS("ShadingModel", material.ShadingModel.Get().Lower());
        const auto values = ExtractMaterialValues(material);
        // The emissive colour stands behind the others.
        for (const std::size_t place : {1, 2, 3, 0, 4, 5, 6}) {
            // The place is an index into both the table and the values. A channel added to the
            // table must be added to the list of places as well, or it isn't written.
            const Fbx7OlderChannel& channel = kFbx7OlderChannels[place];
            // Only colours use all three numbers. For the other forms the zeros behind the first
            // stay out of the file.
            const unsigned int count = channel.mForm == Fbx7OlderChannel::eColor ? 3 : 1;
            mContainer->FieldWriteDn(Fbx5ChannelRecord(channel), values[place].Buffer(), count);
        }
        // Lists names only; the values above are those of the properties themselves.
        WriteAnimatedChannels(*this, material, kMaterialChannels);
    });
    return true;
}

// The name with its namespace stands twice, as the name of the block and as "TextureName".
bool FbxWriterFbx5_Impl::WriteTexture(FbxFileTexture& texture) {
    const FbxString name = texture.GetNameWithNameSpacePrefix();
    const FbxDouble3 translation = texture.Translation.Get(), scaling = texture.Scaling.Get();
    const FbxDouble3 rotation = texture.Rotation.Get();
    const FbxVector2 &uvTranslation = texture.GetUVTranslation(), &uvScaling = texture.GetUVScaling();
    WriteBlock(*mContainer, "Texture", name, [&] {
        mContainer->FieldWriteS("Type", texture.GetTextureType());
        mContainer->FieldWriteI("Version", 202);
        mContainer->FieldWriteS("TextureName", name);
        // WriteMedia sets this name to that of the clip, so it has to run before the textures are
        // written. Otherwise texture and clip would not share a name.
        mContainer->FieldWriteS("Media", texture.GetMediaName());
        // Translation and scaling lose their third component here, while the rotation further down
        // keeps all three.
        WriteNumbers(*mContainer, "Translation", {translation[0], translation[1]});
        WriteNumbers(*mContainer, "Scaling", {scaling[0], scaling[1]});
        WriteNumbers(*mContainer, "ModelUVTranslation", {uvTranslation[0], uvTranslation[1]});
        WriteNumbers(*mContainer, "ModelUVScaling", {uvScaling[0], uvScaling[1]});
        WriteNumbers(*mContainer, "Rotation", {rotation[0], rotation[1], rotation[2]});
        WriteNumbers(*mContainer, "TextureAlpha", {texture.GetDefaultAlpha()});
        // An alpha source that the table doesn't have is written as "None". The other lookups
        // below have such fallbacks, too.
        mContainer->FieldWriteS("Texture_Alpha_Source",
                                FindFbx7Token(kFbx7AlphaSources, texture.GetAlphaSource(), "None"));
        // One record with four numbers that have no names of their own, so the order left, right,
        // top, bottom is all that tells them apart.
        mContainer->FieldWriteBegin("Cropping");
        for (const int pixels : {texture.GetCroppingLeft(), texture.GetCroppingRight(),
                                 texture.GetCroppingTop(), texture.GetCroppingBottom()})
            mContainer->FieldWriteI(pixels);
        mContainer->FieldWriteEnd();
        mContainer->FieldWriteS("Texture_Mapping_Type",
                                FindFbx7Token(kFbx5MappingTypes, texture.GetMappingType(), "UV"));
        mContainer->FieldWriteS("Texture_Planar_Mapping_Normal",
                                FindFbx7Token(kFbx5PlanarNormals, texture.GetPlanarMappingNormal(), "X"));
        mContainer->FieldWriteI("SwapUV", texture.GetSwapUV() ? 1 : 0);
        // Written as the number of the enumerator, not as a token from a table. Other numbers in
        // the enumeration would change what files say; the same goes for the wrap and blend modes
        // below.
        mContainer->FieldWriteI("MaterialMode", texture.GetMaterialUse());
        mContainer->FieldWriteS("TextureUse",
                                FindFbx7Token(kFbx5TextureUses, texture.GetTextureUse(), "Standard"));
        mContainer->FieldWriteI("WrapU", texture.GetWrapModeU());
        mContainer->FieldWriteI("WrapV", texture.GetWrapModeV());
        mContainer->FieldWriteI("BlendMode", texture.GetBlendMode());
        // Nothing is added here for a texture without animated channels.
        WriteAnimatedChannels(*this, texture, kTextureChannels);
    });
    return true;
}

}  // namespace fbxsdk
