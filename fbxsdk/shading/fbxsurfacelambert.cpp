/*
 * Sets up the properties of a matt material. Declaring runs from the base class down: the base
 * brings the shading model and the multi-layer flag, then the table here adds the channels with
 * their types, defaults and flags. A derived material calls this step first and can change a
 * default by declaring the same name again.
 */
#include "fbxsdk/shading/fbxsurfacelambert.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

// Shared by Init and the table, so that the name set by hand and the default can't drift apart.
constexpr const char* kLambert = "Lambert";

}  // namespace

// Only the name changes; the channels keep their values. A material left with another model's name
// would come back from a file as another class.
void FbxSurfaceLambert::Init() {
    ShadingModel.Set(kLambert);
}

void FbxSurfaceLambert::ConstructProperties(bool forceSet) {
    // Has to come first: the first row below relies on a shading model that is already declared.
    FbxSurfaceMaterial::ConstructProperties(forceSet);
    // Rows without this flag, such as bump, normal map and both displacements, aren't declared as
    // animatable.
    constexpr int kAnimatable = FbxPropertyFlags::eAnimatable;
    // The shading model was declared above: it keeps its place and takes the default from here.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxSurfaceLambert::ShadingModel>, sShadingModel, &FbxStringDT, kLambert},
        {FbxMember<&FbxSurfaceLambert::Emissive>, sEmissive, &FbxColor3DT, sEmissiveDefault, kAnimatable},
        {FbxMember<&FbxSurfaceLambert::EmissiveFactor>, sEmissiveFactor, &FbxDoubleDT, sEmissiveFactorDefault,
         kAnimatable},
        {FbxMember<&FbxSurfaceLambert::Ambient>, sAmbient, &FbxColor3DT, sAmbientDefault, kAnimatable},
        {FbxMember<&FbxSurfaceLambert::AmbientFactor>, sAmbientFactor, &FbxDoubleDT, sAmbientFactorDefault,
         kAnimatable},
        {FbxMember<&FbxSurfaceLambert::Diffuse>, sDiffuse, &FbxColor3DT, sDiffuseDefault, kAnimatable},
        {FbxMember<&FbxSurfaceLambert::DiffuseFactor>, sDiffuseFactor, &FbxDoubleDT, sDiffuseFactorDefault,
         kAnimatable},
        {FbxMember<&FbxSurfaceLambert::Bump>, sBump, &FbxDouble3DT, sBumpDefault},
        {FbxMember<&FbxSurfaceLambert::NormalMap>, sNormalMap, &FbxDouble3DT, sNormalMapDefault},
        {FbxMember<&FbxSurfaceLambert::BumpFactor>, sBumpFactor, &FbxDoubleDT, sBumpFactorDefault},
        {FbxMember<&FbxSurfaceLambert::TransparentColor>, sTransparentColor, &FbxColor3DT,
         sTransparentDefault, kAnimatable},
        {FbxMember<&FbxSurfaceLambert::TransparencyFactor>, sTransparencyFactor, &FbxDoubleDT,
         sTransparencyFactorDefault, kAnimatable},
        {FbxMember<&FbxSurfaceLambert::DisplacementColor>, sDisplacementColor, &FbxColor3DT,
         sDisplacementDefault},
        {FbxMember<&FbxSurfaceLambert::DisplacementFactor>, sDisplacementFactor, &FbxDoubleDT,
         sDisplacementFactorDefault},
        {FbxMember<&FbxSurfaceLambert::VectorDisplacementColor>, sVectorDisplacementColor, &FbxColor3DT,
         sVectorDisplacementDefault},
        {FbxMember<&FbxSurfaceLambert::VectorDisplacementFactor>, sVectorDisplacementFactor, &FbxDoubleDT,
         sVectorDisplacementFactorDefault},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

}  // namespace fbxsdk
