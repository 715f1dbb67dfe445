/*
 * Keeps the settings of a texture, partly in properties and partly in plain members. The mapping
 * lives in both: setting CurrentMappingType updates the members through PropertyNotify, and the
 * setters of the mapping and its axis write the members first and then the property through
 * StoreMapping. Both directions use one table, whose row numbers are the stored values. The use of
 * a texture has a table of its own but no member: it is translated at each call. The other
 * accessors pass values straight to properties or members.
 */
#include "fbxsdk/shading/fbxtexture.h"

#include <cctype>
#include <iterator>
#include <string_view>

#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

// By the stored number. The last row that fits a field is the one that is stored for it.
struct StoredMapping {
    FbxTexture::EMappingType mMapping;
    FbxTexture::EPlanarMappingNormal mNormal = FbxTexture::ePlanarNormalX;  // counts for planar mappings
};
// Row 2, for example, is a planar mapping along X. eNull stands here twice: number 7 reads as
// eNull, but when eNull is stored the later row is taken, so a projection doesn't get its number
// back. StoreMapping starts at eStoredNone, so rows beyond that one would be read but never
// stored.
constexpr StoredMapping kStoredMappings[] = {
    {FbxTexture::eUV},
    {FbxTexture::ePlanar, FbxTexture::ePlanarNormalZ},
    {FbxTexture::ePlanar, FbxTexture::ePlanarNormalX},
    {FbxTexture::ePlanar, FbxTexture::ePlanarNormalY},
    {FbxTexture::eSpherical},
    {FbxTexture::eCylindrical},
    {FbxTexture::eEnvironment},
    {FbxTexture::eNull},  // a projection, which the field doesn't know
    {FbxTexture::eBox},
    {FbxTexture::eFace},
    {FbxTexture::eNull},
};

// By the stored number.
constexpr FbxTexture::ETextureUse kStoredUses[] = {
    FbxTexture::eStandard,           FbxTexture::eSphericalReflexionMap,
    FbxTexture::eSphereReflexionMap, FbxTexture::eShadowMap,
    FbxTexture::eLightMap,           FbxTexture::eBumpNormalMap};

// Cuts digits and white space off the end until another character comes: "Wood 12" becomes "Wood",
// "Wood2b" stays whole, and "123" becomes empty. Null counts as an empty name. The result points
// into the given text, which must outlive it.
std::string_view WithoutNumber(const char* name) {
    std::string_view text(name ? name : "");
    while (!text.empty()) {
        // The cast is needed because isdigit and isspace are undefined for negative values, which
        // a plain char can have for letters outside ASCII.
        const auto last = static_cast<unsigned char>(text.back());
        if (!std::isdigit(last) && !std::isspace(last)) break;
        text.remove_suffix(1);
    }
    return text;
}

// Overwrites the caller's vector and hands the same one back, which is what the GetDefault methods
// return.
FbxVector4& Fill(FbxVector4& vector, const FbxDouble3& value) {
    return vector = FbxVector4(value);
}

}  // namespace

void FbxTexture::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    constexpr int kAnimatable = FbxPropertyFlags::eAnimatable;
    // The rows name members of the class, not of one object, so a single constant table serves all
    // textures.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxTexture::TextureTypeUse>,
         "TextureTypeUse",
         &FbxEnumDT,
         eUseColor,
         0,
         {"Color", "Spherical Reflection Map", "Sphere Map", "Shadow Map", "Light Map",
          "Bump Map (NormalMap)"}},
        {FbxMember<&FbxTexture::Alpha>, "Texture alpha", &FbxDoubleDT, 1.0, kAnimatable},
        // The texts stand one place beside the numbers: that is how they are stored.
        {FbxMember<&FbxTexture::CurrentMappingType>,
         "CurrentMappingType",
         &FbxEnumDT,
         eStoredUV,
         0,
         {"None", "UV", "Z", "X", "Y", "Spherical", "Cylindrical", "Environment", "Projection", "Box",
          "Face"}},
        {FbxMember<&FbxTexture::WrapModeU>, "WrapModeU", &FbxEnumDT, eRepeat, 0, {"Repeat", "Clamp"}},
        {FbxMember<&FbxTexture::WrapModeV>, "WrapModeV", &FbxEnumDT, eRepeat, 0, {"Repeat", "Clamp"}},
        {FbxMember<&FbxTexture::UVSwap>, "UVSwap", &FbxBoolDT, false},
        {FbxMember<&FbxTexture::PremultiplyAlpha>, "PremultiplyAlpha", &FbxBoolDT, true},
        {FbxMember<&FbxTexture::Translation>, "Translation", &FbxDouble3DT, {0.0, 0.0, 0.0}, kAnimatable},
        {FbxMember<&FbxTexture::Rotation>, "Rotation", &FbxDouble3DT, {0.0, 0.0, 0.0}, kAnimatable},
        {FbxMember<&FbxTexture::Scaling>, "Scaling", &FbxDouble3DT, {1.0, 1.0, 1.0}, kAnimatable},
        {FbxMember<&FbxTexture::RotationPivot>, "TextureRotationPivot", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxTexture::ScalingPivot>, "TextureScalingPivot", &FbxDouble3DT, {0.0, 0.0, 0.0}},
        {FbxMember<&FbxTexture::CurrentTextureBlendMode>,
         "CurrentTextureBlendMode",
         &FbxEnumDT,
         eAdditive,
         0,
         {"Translucent", "Additive", "Modulate", "Modulate2"}},
        {FbxMember<&FbxTexture::UVSet>, "UVSet", &FbxStringDT, "default"},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

// Works on plain members only: values in properties, such as translation and alpha, stay as they
// are.
void FbxTexture::Reset() {
    SetCropping(0, 0, 0, 0);
    mAlphaSource = eNone;
    mMappingType = eUV;
    mPlanarMappingNormal = ePlanarNormalX;
    mUVScaling = FbxVector2(1.0, 1.0);
    mUVTranslation = FbxVector2(0.0, 0.0);
}

FbxObject& FbxTexture::Copy(const FbxObject& other) {
    // Must stand before the cast below, which checks nothing itself. A refused object leaves this
    // one as it was.
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    const FbxTexture& source = static_cast<const FbxTexture&>(other);
    // The mapping follows the base's copy and so has the last word, whatever notifications did on
    // the way. The axis of a texture that isn't planar needs this, as no stored number holds it.
    mAlphaSource = source.mAlphaSource;
    mMappingType = source.mMappingType;
    mPlanarMappingNormal = source.mPlanarMappingNormal;
    mUVScaling = source.mUVScaling;
    mUVTranslation = source.mUVTranslation;
    return *this;
}

// ---- The mapping

bool FbxTexture::PropertyNotify(EPropertyNotifyType type, FbxProperty& property) {
    if (type == ePropertySet && property == CurrentMappingType) {
        const int stored = property.Get<int>();
        // The number can come from outside the enum's range, so it is checked before it becomes an
        // index. Both -1 and 11 are read as none.
        const bool known = stored >= 0 && stored < int(std::size(kStoredMappings));
        const StoredMapping& mapping = kStoredMappings[known ? stored : int(eStoredNone)];
        mMappingType = mapping.mMapping;
        // Other mappings leave the axis alone. Their rows carry the filler X, which would wipe out
        // an axis chosen earlier.
        if (mMappingType == ePlanar) mPlanarMappingNormal = mapping.mNormal;
    }
    // The base hears of the change last, when the members already fit the property.
    return FbxObject::PropertyNotify(type, property);
}

// An unknown mapping is stored as none, a planar one with an unknown axis isn't.
bool FbxTexture::StoreMapping() {
    // Runs downwards, so that the later of two equal rows wins.
    for (int stored = eStoredNone; stored >= 0; --stored) {
        const StoredMapping& mapping = kStoredMappings[stored];
        if (mapping.mMapping != mMappingType) continue;
        // The axis decides only between planar rows. For a planar mapping along Z, rows 3 and 2
        // are passed over and 1 is stored.
        if (mMappingType != ePlanar || mapping.mNormal == mPlanarMappingNormal)
            return CurrentMappingType.Set(static_cast<EUnifiedMappingType>(stored));
    }
    // Reached when no row fits. For a planar mapping the answer is false and the property keeps
    // its old number.
    return mMappingType != ePlanar && CurrentMappingType.Set(eStoredNone);
}

bool FbxTexture::SetMappingType(EMappingType mapping) {
    // The member comes first, since StoreMapping reads it. A planar mapping is stored with the
    // axis that was set last.
    mMappingType = mapping;
    return StoreMapping();
}

void FbxTexture::SetPlanarMappingNormal(EPlanarMappingNormal normal) {
    mPlanarMappingNormal = normal;
    // Without a planar mapping the axis is only remembered, and gets stored once SetMappingType
    // makes the texture planar.
    if (mMappingType == ePlanar) StoreMapping();
}

// ---- Values of properties

bool FbxTexture::SetSwapUV(bool swap) {
    return UVSwap.Set(swap);
}
bool FbxTexture::GetSwapUV() const {
    return UVSwap.Get();
}
bool FbxTexture::SetPremultiplyAlpha(bool premultiply) {
    return PremultiplyAlpha.Set(premultiply);
}
bool FbxTexture::GetPremultiplyAlpha() const {
    return PremultiplyAlpha.Get();
}

bool FbxTexture::SetTextureUse(ETextureUse use) {
    // Searches from the end and stops at 0 without comparing, so an unknown use is stored as
    // eStandard. eLightMap stops at 4.
    int stored = int(std::size(kStoredUses)) - 1;
    while (stored > 0 && kStoredUses[stored] != use)
        --stored;
    return TextureTypeUse.Set(static_cast<ETextureUse6>(stored));
}
FbxTexture::ETextureUse FbxTexture::GetTextureUse() const {
    const int stored = TextureTypeUse.Get();
    // Numbers outside the table are read as eStandard, the same fallback that SetTextureUse has.
    return stored >= 0 && stored < int(std::size(kStoredUses)) ? kStoredUses[stored] : eStandard;
}

bool FbxTexture::SetWrapMode(EWrapMode u, EWrapMode v) {
    WrapModeU.Set(u);
    return WrapModeV.Set(v);
}
FbxTexture::EWrapMode FbxTexture::GetWrapModeU() const {
    return WrapModeU.Get();
}
FbxTexture::EWrapMode FbxTexture::GetWrapModeV() const {
    return WrapModeV.Get();
}
bool FbxTexture::SetBlendMode(EBlendMode mode) {
    return CurrentTextureBlendMode.Set(mode);
}
FbxTexture::EBlendMode FbxTexture::GetBlendMode() const {
    return CurrentTextureBlendMode.Get();
}
bool FbxTexture::SetDefaultAlpha(double alpha) {
    return Alpha.Set(alpha);
}
double FbxTexture::GetDefaultAlpha() const {
    return Alpha.Get();
}

bool FbxTexture::SetTranslation(double u, double v) {
    // Replaces all three components; the third, which has no getter of its own, becomes 0.
    return Translation.Set(FbxDouble3(u, v, 0.0));
}
double FbxTexture::GetTranslationU() const {
    return Translation.Get()[0];
}
double FbxTexture::GetTranslationV() const {
    return Translation.Get()[1];
}
bool FbxTexture::SetRotation(double u, double v, double w) {
    return Rotation.Set(FbxDouble3(u, v, w));
}
double FbxTexture::GetRotationU() const {
    return Rotation.Get()[0];
}
double FbxTexture::GetRotationV() const {
    return Rotation.Get()[1];
}
double FbxTexture::GetRotationW() const {
    return Rotation.Get()[2];
}
bool FbxTexture::SetScale(double u, double v) {
    // The third component is a factor too, so its neutral value is 1 and not 0.
    return Scaling.Set(FbxDouble3(u, v, 1.0));
}
double FbxTexture::GetScaleU() const {
    return Scaling.Get()[0];
}
double FbxTexture::GetScaleV() const {
    return Scaling.Get()[1];
}
FbxVector4& FbxTexture::GetDefaultT(FbxVector4& translation) const {
    return Fill(translation, Translation.Get());
}
FbxVector4& FbxTexture::GetDefaultR(FbxVector4& rotation) const {
    return Fill(rotation, Rotation.Get());
}
FbxVector4& FbxTexture::GetDefaultS(FbxVector4& scaling) const {
    return Fill(scaling, Scaling.Get());
}

// Takes the four numbers as they are, with no check of sign or order.
void FbxTexture::SetCropping(int left, int top, int right, int bottom) {
    mCroppingLeft = left;
    mCroppingTop = top;
    mCroppingRight = right;
    mCroppingBottom = bottom;
}

// ---- Equality

bool FbxTexture::operator==(const FbxTexture& other) const {
    // Numbers at the end of names don't count, so "Wood 1" can equal "Wood 2". Translation and
    // scaling are compared in u and v only, rotation in all three components. Numbers must match
    // exactly, without a tolerance.
    return WithoutNumber(GetName()) == WithoutNumber(other.GetName()) &&
           GetTranslationU() == other.GetTranslationU() && GetTranslationV() == other.GetTranslationV() &&
           Rotation.Get() == other.Rotation.Get() && GetScaleU() == other.GetScaleU() &&
           GetScaleV() == other.GetScaleV() && GetDefaultAlpha() == other.GetDefaultAlpha() &&
           mCroppingLeft == other.mCroppingLeft && mCroppingRight == other.mCroppingRight &&
           mCroppingTop == other.mCroppingTop && mCroppingBottom == other.mCroppingBottom &&
           mAlphaSource == other.mAlphaSource && mMappingType == other.mMappingType &&
           mPlanarMappingNormal == other.mPlanarMappingNormal &&
           TextureTypeUse.Get() == other.TextureTypeUse.Get() && GetSwapUV() == other.GetSwapUV() &&
           GetPremultiplyAlpha() == other.GetPremultiplyAlpha() && mUVScaling == other.mUVScaling &&
           mUVTranslation == other.mUVTranslation;
}

}  // namespace fbxsdk
