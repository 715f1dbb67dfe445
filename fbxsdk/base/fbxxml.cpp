/*
 * XML passes between files and libxml2 documents by way of memory in both directions. Reading
 * loads the file's bytes and parses them; writing turns the document into text, parses that text
 * as a test, and only then writes and commits the target.
 */
#include "fbxsdk/base/fbxxml.h"

#include <libxml/parser.h>
#include <libxml/tree.h>

#include <climits>
#include <fstream>
#include <iterator>
#include <string>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxiotargetfile.h"

namespace fbxsdk {

namespace {

// The parser reads no files: it would take names for addresses, and unpack what is compressed.
constexpr int kOptions = XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;

FbxXmlDocument Parse(const char* text, std::size_t size) {
    // The parser takes its size as an int, so a longer text is refused before the cast could
    // change its length.
    if (size > INT_MAX) return nullptr;
    return FbxXmlDocument(xmlReadMemory(text, static_cast<int>(size), nullptr, nullptr, kOptions));
}

}  // namespace

void FbxXmlDocumentDeleter::operator()(_xmlDoc* document) const {
    xmlFreeDoc(document);
}

FbxXmlDocument FbxReadXmlFile(const char* fileName) {
    // Reading a folder would raise an exception.
    if (!FbxFileUtils::IsFile(fileName)) return nullptr;
    std::ifstream file(fileName, std::ios::binary);
    // A file that could not be opened leaves the text empty, which does not parse and so gives
    // null.
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    FbxXmlDocument document = Parse(text.data(), text.size());
    // A document type declaration alone is accepted; the entity table in it is what leads to
    // refusal.
    const xmlDtd* declarations = document ? xmlGetIntSubset(document.get()) : nullptr;
    return declarations && declarations->entities ? nullptr : std::move(document);
}

bool FbxWriteXmlFile(_xmlDoc* document, const char* fileName) {
    xmlChar* text = nullptr;
    int size = 0;
    xmlDocDumpFormatMemoryEnc(document, &text, &size, "utf-8", 1);
    // The dump allocates with the library's allocator; this owner releases the text on every
    // return below.
    const std::unique_ptr<xmlChar, decltype(xmlFree)> owned(text, xmlFree);
    const char* bytes = reinterpret_cast<const char*>(text);
    FbxIOTargetFile target;
    // The test parse comes before the target is created, so a text that fails it never reaches the
    // disk.
    if (!text || !Parse(bytes, static_cast<std::size_t>(size)) || !target.CreateForCaller(fileName))
        return false;
    std::ofstream file(target.GetPath(), std::ios::binary);
    file.write(bytes, size);
    // Closing flushes what is still buffered, so the stream's state can report a late write error
    // before Commit.
    file.close();
    return file && target.Commit();
}

bool FbxIsXmlElement(const _xmlNode* node, const char* name) {
    // The type is tested first because text nodes also carry a name, "text", which would match an
    // element of that name. The node must not be null.
    return node->type == XML_ELEMENT_NODE && xmlStrEqual(node->name, BAD_CAST name);
}

FbxString FbxTakeXmlText(unsigned char* text) {
    const FbxString result(reinterpret_cast<const char*>(text));
    xmlFree(text);
    return result;
}

}  // namespace fbxsdk
