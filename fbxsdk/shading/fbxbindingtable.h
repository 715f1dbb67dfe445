// Which value feeds which parameter of a shader, and where the shader's code and description lie. It belongs
// to an implementation.
#pragma once

#include "fbxsdk/shading/fbxbindingtablebase.h"

namespace fbxsdk {

// The entries live in the base class; this class adds only properties. ConstructProperties ties
// each member below to its name, data type and default, so a new property needs a member, both
// constants and a row there.
class FbxBindingTable : public FbxBindingTableBase {
    FBX_OBJECT(FbxBindingTable, FbxBindingTableBase);

public:
    // Lookups of a property by name depend on these exact texts.
    static constexpr const char* sTargetName = "TargetName";
    static constexpr const char* sTargetType = "TargetType";
    static constexpr const char* sCodeAbsoluteURL = "CodeAbsoluteURL";
    static constexpr const char* sCodeRelativeURL = "CodeRelativeURL";
    static constexpr const char* sCodeTAG = "CodeTAG";
    static constexpr const char* sDescAbsoluteURL = "DescAbsoluteURL";
    static constexpr const char* sDescRelativeURL = "DescRelativeURL";
    static constexpr const char* sDescTAG = "DescTAG";

    static constexpr const char* sDefaultTargetName = "";
    static constexpr const char* sDefaultTargetType = "";
    static constexpr const char* sDefaultCodeAbsoluteURL = "";
    static constexpr const char* sDefaultCodeRelativeURL = "";
    // The two tags start as "shader", while the other defaults are empty.
    static constexpr const char* sDefaultCodeTAG = "shader";
    static constexpr const char* sDefaultDescAbsoluteURL = "";
    static constexpr const char* sDefaultDescRelativeURL = "";
    static constexpr const char* sDefaultDescTAG = "shader";

    FbxPropertyT<FbxString> TargetName;
    FbxPropertyT<FbxString> TargetType;
    // The four URL properties hold plain strings but are declared with the data type FbxXRefUrlDT,
    // unlike the names and tags.
    FbxPropertyT<FbxString> CodeAbsoluteURL;
    FbxPropertyT<FbxString> CodeRelativeURL;
    FbxPropertyT<FbxString> CodeTAG;
    // A video connected to this property receives changes of both description URLs.
    FbxPropertyT<FbxString> DescAbsoluteURL;
    FbxPropertyT<FbxString> DescRelativeURL;
    FbxPropertyT<FbxString> DescTAG;

    // Tells the video of the description its new names.
    bool PropertyNotify(EPropertyNotifyType type, FbxProperty& property) override;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
