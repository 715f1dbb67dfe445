// Picks shader implementations by their API and language.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxcriteria.h"

namespace fbxsdk {

// Decides about single objects.
class FbxObjectFilter {
public:
    virtual ~FbxObjectFilter() = default;
    virtual bool Match(const FbxObject* object) const = 0;
    virtual bool NotMatch(const FbxObject* object) const { return !Match(object); }
};

class FbxImplementationFilter : public FbxObjectFilter {
public:
    // What stands for any value.
    static constexpr const char* sCHR_ANY_SHADING_API = "*";
    static constexpr const char* sCHR_ANY_SHADING_API_VERSION = "*";
    static constexpr const char* sCHR_ANY_SHADING_LANGUAGE = "*";
    static constexpr const char* sCHR_ANY_SHADING_LANGUAGE_VERSION = "*";

    explicit FbxImplementationFilter(const char* api = sCHR_ANY_SHADING_API,
                                     const char* apiVersion = sCHR_ANY_SHADING_API_VERSION,
                                     const char* language = sCHR_ANY_SHADING_LANGUAGE,
                                     const char* languageVersion = sCHR_ANY_SHADING_LANGUAGE_VERSION)
        : mAPI(api), mAPIVersion(apiVersion), mLanguage(language), mLanguageVersion(languageVersion) {}

    // Whether the object is an implementation with exactly these values.
    bool Match(const FbxObject* object) const override;

    // Whether the object can have implementations: a light, a material or a texture.
    static bool IsShadingObject(const FbxObject* object);
    // These objects, and environments.
    static FbxCriteria Criteria();

private:
    FbxString mAPI;
    FbxString mAPIVersion;
    FbxString mLanguage;
    FbxString mLanguageVersion;
};

}  // namespace fbxsdk
