// A shader for a material, texture or light: for which API and language it is written, and how it is fed. The
// object that it shades is connected as its source, and so are its binding tables and operators, which belong
// to it by that alone. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxImplementation : public FbxObject {
    FBX_OBJECT(FbxImplementation, FbxObject);

public:
    static constexpr const char* sLanguage = "ShaderLanguage";
    static constexpr const char* sLanguageVersion = "ShaderLanguageVersion";
    static constexpr const char* sRenderAPI = "RenderAPI";
    static constexpr const char* sRenderAPIVersion = "RenderAPIVersion";
    static constexpr const char* sRootBindingName = "RootBindingName";
    static constexpr const char* sConstants = "Constants";

    static constexpr const char* sDefaultLanguage = "MentalRaySL";
    static constexpr const char* sDefaultLanguageVersion = "";
    static constexpr const char* sDefaultRenderAPI = "MentalRay";
    static constexpr const char* sDefaultRenderAPIVersion = "";
    static constexpr const char* sDefaultRootBindingName = "";

    FbxPropertyT<FbxString> Language;
    FbxPropertyT<FbxString> LanguageVersion;
    FbxPropertyT<FbxString> RenderAPI;
    FbxPropertyT<FbxString> RenderAPIVersion;
    FbxPropertyT<FbxString> RootBindingName;

    // New ones, connected to the implementation. Null when none can be made.
    FbxBindingTable* AddNewTable(const char* targetName, const char* targetType);
    FbxBindingOperator* AddNewBindingOperator(const char* targetName, const char* functionName);

    int GetTableCount() const;
    // Null for a bad index, or when there is none of exactly that name or type.
    FbxBindingTable* GetTable(int index) const;
    FbxBindingTable* GetTableByTargetName(const char* name) const;
    FbxBindingTable* GetTableByTargetType(const char* type) const;
    FbxBindingTable* GetRootTable() const;
    int GetBindingOperatorCount() const;
    FbxBindingOperator* GetOperatorByTargetName(const char* name) const;

    // The compound property whose children are the constants.
    FbxProperty GetConstants() const;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
