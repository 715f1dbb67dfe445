/*
 * Compares the four texts of an implementation with the wanted ones, and tells which classes take
 * part in shading.
 */
#include "fbxsdk/shading/fbximplementationfilter.h"

#include "fbxsdk/document/fbxenvironment.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/shading/fbximplementation.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

bool FbxImplementationFilter::Match(const FbxObject* object) const {
    if (!object || !object->Is<FbxImplementation>()) return false;
    const auto& implementation = static_cast<const FbxImplementation&>(*object);
    // The wildcard works only on the wanted side: an implementation whose own value is "*" fits no
    // filter that asks for "MentalRay". One constant serves all four texts because the header
    // gives the four the same value; if one of them changed, each field would need its own here.
    const auto fits = [](const FbxString& wanted, const FbxPropertyT<FbxString>& value) {
        return wanted == sCHR_ANY_SHADING_API || wanted == value.Get();
    };
    return fits(mLanguage, implementation.Language) &&
           fits(mLanguageVersion, implementation.LanguageVersion) && fits(mAPI, implementation.RenderAPI) &&
           fits(mAPIVersion, implementation.RenderAPIVersion);
}

bool FbxImplementationFilter::IsShadingObject(const FbxObject* object) {
    return object && (object->Is<FbxLight>() || object->Is<FbxSurfaceMaterial>() || object->Is<FbxTexture>());
}

FbxCriteria FbxImplementationFilter::Criteria() {
    return FbxCriteria::ObjectType(FbxLight::ClassId) ||
           FbxCriteria::ObjectType(FbxSurfaceMaterial::ClassId) ||
           FbxCriteria::ObjectType(FbxTexture::ClassId) || FbxCriteria::ObjectType(FbxEnvironment::ClassId);
}

}  // namespace fbxsdk
