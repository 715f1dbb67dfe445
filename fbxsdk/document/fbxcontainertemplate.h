// Reads the XML file that describes a container, and keeps the list of the templates that this one extends.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxxml.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxContainerTemplate : public FbxObject {
    FBX_OBJECT(FbxContainerTemplate, FbxObject);

public:
    FbxPropertyT<FbxString> ContainerTemplateName;
    FbxPropertyT<FbxString> ContainerTemplatePath;
    FbxPropertyT<FbxString> ContainerTemplatePackageName;
    FbxPropertyT<FbxString> ContainerTemplateVersion;

    // Appends the names of the templates that the file's templates extend; the texts are the caller's to
    // delete. A file that can't be read adds nothing. Entities and the network are never followed.
    void ParseTemplateFile(const char* fileName, FbxArray<FbxString*>& extendTemplates);

    void AddExtendTemplatePath(const char* path);
    int GetExtendTemplateCount() const;
    // Throws a runtime error when the index is out of range.
    const FbxString& GetExtendTemplatePathAt(int index) const;
    void ClearExtendTemplatePath();

    FbxObject& Copy(const FbxObject& other) override;

    // The text inside an element, and the value of one of its attributes; empty when there is none.
    static FbxString GetXmlContent(_xmlNode* node);
    static FbxString GetXmlAttribute(_xmlNode* node, const char* name);

protected:
    void ConstructProperties(bool forceSet) override;
    void Destruct(bool recursive) override;

private:
    FbxXmlDocument mDocument;
    // The texts are the template's.
    FbxArray<FbxString*> mExtendTemplatePaths;
};

}  // namespace fbxsdk
