/*
 * Declares the two properties that materials have in common, and moves colours and numbers in and
 * out of properties. The four accessors use nothing of the material itself, only the property they
 * are given.
 */
#include "fbxsdk/shading/fbxsurfacematerial.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxSurfaceMaterial::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    // A derived material that declares the shading model again replaces "Unknown" as its default.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxSurfaceMaterial::ShadingModel>, sShadingModel, &FbxStringDT, sShadingModelDefault},
        {FbxMember<&FbxSurfaceMaterial::MultiLayer>, sMultiLayer, &FbxBoolDT, sMultiLayerDefault},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

bool FbxSurfaceMaterial::SetColorParameter(FbxProperty property, const FbxColor& color) {
    return property.Set(FbxDouble3(color.mRed, color.mGreen, color.mBlue));
}

bool FbxSurfaceMaterial::GetColorParameter(FbxProperty property, FbxColor& color) const {
    const auto rgb = property.Get<FbxDouble3>();
    color.mRed = rgb[0];
    color.mGreen = rgb[1];
    color.mBlue = rgb[2];
    return true;
}

bool FbxSurfaceMaterial::SetDoubleParameter(FbxProperty property, double value) {
    return property.Set(value);
}

bool FbxSurfaceMaterial::GetDoubleParameter(FbxProperty property, double& value) const {
    // The type argument tells Get what the pointer leads to, so it must change together with the
    // type of value.
    property.Get(&value, eFbxDouble);
    return true;
}

}  // namespace fbxsdk
