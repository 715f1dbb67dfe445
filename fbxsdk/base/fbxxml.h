// XML files, in and out. Those that are read may come from anybody: the parser sees the file's own bytes and
// nothing else, no other file, no network, and no entities that could grow without end.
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

// Null when the file can't be read, and when it declares entities.
FbxXmlDocument FbxReadXmlFile(const char* fileName);
// Writes the document with indentation. False, and a file that was there before stays, when not all of it was
// written, or when a text holds characters that no parser would take back.
bool FbxWriteXmlFile(_xmlDoc* document, const char* fileName);
bool FbxIsXmlElement(const _xmlNode* node, const char* name);
// Copies a text that the parser allocated, and frees it; empty for null.
FbxString FbxTakeXmlText(unsigned char* text);

}  // namespace fbxsdk
