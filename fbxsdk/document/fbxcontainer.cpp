/*
 * Pairs each container with a template object of its own, which is made in Construct, filled from
 * the other container's template in Copy and destroyed in Destruct. The container's four text
 * properties are declared separately and aren't kept in step with the template here.
 */
#include "fbxsdk/document/fbxcontainer.h"

#include "fbxsdk/document/fbxcontainertemplate.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxContainer::Construct(const FbxObject* from) {
    FbxObject::Construct(from);
    // The template takes the name that the container has at this moment; nothing here passes on a
    // later renaming.
    mContainerTemplate = FbxContainerTemplate::Create(GetFbxManager(), GetName());
}

void FbxContainer::Destruct(bool recursive) {
    if (mContainerTemplate) mContainerTemplate->Destroy();
    FbxObject::Destruct(recursive);
}

void FbxContainer::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxContainer::TemplateName>, "templateName", &FbxStringDT},
        {FbxMember<&FbxContainer::TemplatePath>, "templatePath", &FbxStringDT},
        {FbxMember<&FbxContainer::TemplateVersion>, "templateVersion", &FbxStringDT},
        {FbxMember<&FbxContainer::ViewName>, "viewName", &FbxStringDT},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

FbxObject& FbxContainer::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    const FbxContainerTemplate* source = static_cast<const FbxContainer&>(other).GetContainerTemplate();
    // The weak pointer on either side can be empty; then the properties are still copied and the
    // template stays as it is.
    if (mContainerTemplate && source) mContainerTemplate->Copy(*source);
    return *this;
}

FbxContainerTemplate* FbxContainer::GetContainerTemplate() const {
    return mContainerTemplate;
}

FbxProperty FbxContainer::CreateProperty(const char* name, const FbxDataType& dataType, const char* label) {
    return FbxProperty::Create(this, dataType, name, label);
}

}  // namespace fbxsdk
