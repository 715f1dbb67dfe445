// Reading XML files. They may come from anybody: the parser never follows an entity or the network.
#pragma once

#include <memory>

#include "fbxsdk/base/fbxstring.h"

struct _xmlDoc;
struct _xmlNode;

namespace fbxsdk {

struct FbxXmlDocumentDeleter {
    void operator()(_xmlDoc* document) const;
};
using FbxXmlDocument = std::unique_ptr<_xmlDoc, FbxXmlDocumentDeleter>;

// Null when the file can't be read.
FbxXmlDocument FbxReadXmlFile(const char* fileName);
bool FbxIsXmlElement(const _xmlNode* node, const char* name);
// Copies a text that the parser allocated, and frees it; empty for null.
FbxString FbxTakeXmlText(unsigned char* text);

}  // namespace fbxsdk
