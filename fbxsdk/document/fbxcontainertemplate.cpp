#include "fbxsdk/document/fbxcontainertemplate.h"

#include <libxml/parser.h>
#include <libxml/tree.h>

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

bool IsElement(const xmlNode* node, const char* name) {
    return node->type == XML_ELEMENT_NODE && xmlStrEqual(node->name, reinterpret_cast<const xmlChar*>(name));
}

FbxString TakeText(xmlChar* text) {
    const FbxString result(reinterpret_cast<const char*>(text));
    xmlFree(text);
    return result;
}

}  // namespace

FbxString FbxContainerTemplate::GetXmlContent(_xmlNode* node) {
    return node ? TakeText(xmlNodeGetContent(node)) : FbxString();
}

FbxString FbxContainerTemplate::GetXmlAttribute(_xmlNode* node, const char* name) {
    return node && name ? TakeText(xmlGetProp(node, reinterpret_cast<const xmlChar*>(name))) : FbxString();
}

void FbxContainerTemplate::FreeDocument::operator()(_xmlDoc* document) const {
    xmlFreeDoc(document);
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

void FbxContainerTemplate::ParseTemplateFile(const char* fileName, FbxArray<FbxString*>& extendTemplates) {
    // The file is named by another file, so it may be anybody's: nothing outside it is ever read.
    mDocument.reset(
        fileName ? xmlReadFile(fileName, nullptr, XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING)
                 : nullptr);
    xmlNode* root = mDocument ? xmlDocGetRootElement(mDocument.get()) : nullptr;
    if (!root || !IsElement(root, "templates")) return;
    for (xmlNode* entry = root->children; entry; entry = entry->next) {
        if (!IsElement(entry, "template")) continue;
        for (xmlNode* child = entry->children; child; child = child->next) {
            if (IsElement(child, "extends")) {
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
    for (FbxString* path : mExtendTemplatePaths) {
        FbxDelete(path);
    }
    mExtendTemplatePaths.Clear();
}

}  // namespace fbxsdk
