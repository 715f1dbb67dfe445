#include "fbxsdk/base/fbxxml.h"

#include <libxml/parser.h>
#include <libxml/tree.h>

namespace fbxsdk {

void FbxXmlDocumentDeleter::operator()(_xmlDoc* document) const {
    xmlFreeDoc(document);
}

FbxXmlDocument FbxReadXmlFile(const char* fileName) {
    constexpr int kOptions = XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;
    return FbxXmlDocument(fileName ? xmlReadFile(fileName, nullptr, kOptions) : nullptr);
}

bool FbxIsXmlElement(const _xmlNode* node, const char* name) {
    return node->type == XML_ELEMENT_NODE && xmlStrEqual(node->name, BAD_CAST name);
}

FbxString FbxTakeXmlText(unsigned char* text) {
    const FbxString result(reinterpret_cast<const char*>(text));
    xmlFree(text);
    return result;
}

}  // namespace fbxsdk
