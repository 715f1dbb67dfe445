/*
 * Adds specular colour, shininess and reflection to the matt material. The shading model is
 * declared once in each class of the chain, so its default goes from "Unknown" over "Lambert" to
 * "Phong".
 */
#include "fbxsdk/shading/fbxsurfacephong.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

constexpr const char* kPhong = "Phong";

}  // namespace

// With "Lambert" as its name, the material would come back from a file as the matt class.
void FbxSurfacePhong::Init() {
    ShadingModel.Set(kPhong);
}

void FbxSurfacePhong::ConstructProperties(bool forceSet) {
    // If this ran after the table below, "Lambert" would be the default that stays.
    FbxSurfaceLambert::ConstructProperties(forceSet);
    constexpr int kAnimatable = FbxPropertyFlags::eAnimatable;
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxSurfacePhong::ShadingModel>, sShadingModel, &FbxStringDT, kPhong},
        {FbxMember<&FbxSurfacePhong::Specular>, sSpecular, &FbxColor3DT, sSpecularDefault, kAnimatable},
        {FbxMember<&FbxSurfacePhong::SpecularFactor>, sSpecularFactor, &FbxDoubleDT, sSpecularFactorDefault,
         kAnimatable},
        {FbxMember<&FbxSurfacePhong::Shininess>, sShininess, &FbxDoubleDT, sShininessDefault, kAnimatable},
        {FbxMember<&FbxSurfacePhong::Reflection>, sReflection, &FbxColor3DT, sReflectionDefault, kAnimatable},
        {FbxMember<&FbxSurfacePhong::ReflectionFactor>, sReflectionFactor, &FbxDoubleDT,
         sReflectionFactorDefault, kAnimatable},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

}  // namespace fbxsdk
