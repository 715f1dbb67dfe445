// A packaged asset in a scene: names its template, path, version and view.
#pragma once

#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

class FbxContainer : public FbxObject {
    FBX_OBJECT(FbxContainer, FbxObject);

public:
    FbxPropertyT<FbxString> TemplateName;
    FbxPropertyT<FbxString> TemplatePath;
    FbxPropertyT<FbxString> TemplateVersion;
    FbxPropertyT<FbxString> ViewName;

    // Made with the container, and ends with it.
    FbxContainerTemplate* GetContainerTemplate() const;
    // The property of that name, which is made when there is none yet.
    FbxProperty CreateProperty(const char* name, const FbxDataType& dataType, const char* label);

    // Its template becomes like the other's.
    FbxObject& Copy(const FbxObject& other) override;

protected:
    void Construct(const FbxObject* from) override;
    void Destruct(bool recursive) override;
    void ConstructProperties(bool forceSet) override;

private:
    FbxWeakPtr<FbxContainerTemplate> mContainerTemplate;
};

}  // namespace fbxsdk
