/*
 * Walks a parsed XML file for the templates that its entries extend, and separately keeps a list
 * of heap-allocated path texts. Parsing hands the names to the caller's array and doesn't touch
 * the template's own list, which AddExtendTemplatePath fills. The parsed document stays held until
 * the next parse or Destruct.
 */
#include "fbxsdk/document/fbxcontainertemplate.h"

#include <libxml/tree.h>

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

FbxString FbxContainerTemplate::GetXmlContent(_xmlNode* node) {
    // libxml2 returns a newly allocated text that somebody must free, which is why the result goes
    // through FbxTakeXmlText and not straight into a string.
    return node ? FbxTakeXmlText(xmlNodeGetContent(node)) : FbxString();
}

FbxString FbxContainerTemplate::GetXmlAttribute(_xmlNode* node, const char* name) {
    return node && name ? FbxTakeXmlText(xmlGetProp(node, BAD_CAST name)) : FbxString();
}

void FbxContainerTemplate::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    using Template = FbxContainerTemplate;
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&Template::ContainerTemplateName>, "containerTemplateName", &FbxStringDT},
        {FbxMember<&Template::ContainerTemplatePath>, "containerTemplatePath", &FbxStringDT},
        {FbxMember<&Template::ContainerTemplatePackageName>, "containerTemplatePackageName", &FbxStringDT},
        {FbxMember<&Template::ContainerTemplateVersion>, "containerTemplateVersion", &FbxStringDT},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxContainerTemplate::Destruct(bool recursive) {
    mDocument.reset();
    ClearExtendTemplatePath();
    FbxObject::Destruct(recursive);
}

FbxObject& FbxContainerTemplate::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    // The list is replaced, not extended. Each path is allocated anew, because both templates
    // delete their own texts. The parsed document isn't copied.
    ClearExtendTemplatePath();
    for (const FbxString* path : static_cast<const FbxContainerTemplate&>(other).mExtendTemplatePaths)
        AddExtendTemplatePath(*path);
    return *this;
}

void FbxContainerTemplate::ParseTemplateFile(const char* fileName, FbxArray<FbxString*>& extendTemplates) {
    // Assigning releases the document of an earlier call, so no node pointer into it may be kept
    // across calls.
    mDocument = FbxReadXmlFile(fileName);
    xmlNode* root = mDocument ? xmlDocGetRootElement(mDocument.get()) : nullptr;
    if (!root || !FbxIsXmlElement(root, "templates")) return;
    for (xmlNode* entry = root->children; entry; entry = entry->next) {
        // The children of an XML element also include the text between tags and comments, so both
        // loops have to pick out the elements by name.
        if (!FbxIsXmlElement(entry, "template")) continue;
        for (xmlNode* child = entry->children; child; child = child->next) {
            if (FbxIsXmlElement(child, "extends")) {
                // An entry without the attribute still adds a text, an empty one. A file with two
                // templates, extending one and two others, appends three texts behind what the
                // array already holds.
                extendTemplates.Add(FbxNew<FbxString>(GetXmlAttribute(child, "template")));
            }
        }
    }
}

void FbxContainerTemplate::AddExtendTemplatePath(const char* path) {
    mExtendTemplatePaths.Add(FbxNew<FbxString>(path));
}

int FbxContainerTemplate::GetExtendTemplateCount() const {
    return mExtendTemplatePaths.GetCount();
}

const FbxString& FbxContainerTemplate::GetExtendTemplatePathAt(int index) const {
    return *mExtendTemplatePaths[index];
}

void FbxContainerTemplate::ClearExtendTemplatePath() {
    // The array holds bare pointers, so emptying it alone would leak the texts. References from
    // GetExtendTemplatePathAt end here.
    for (FbxString* path : mExtendTemplatePaths) {
        FbxDelete(path);
    }
    mExtendTemplatePaths.Clear();
}

}  // namespace fbxsdk
