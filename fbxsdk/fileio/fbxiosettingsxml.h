// The XML elements of preset files: one for each option or group, nested as the options are.
#pragma once

#include <libxml/tree.h>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

// The element of one option, with its attributes but without its children; null when it can't be made.
xmlNodePtr GetXMLNode(FbxManager* manager, FbxProperty& option);
// Adds the option's element and all below it to the parent element, or to the document when there is none.
// Options that aren't savable are left out with everything below them.
void AddXMLProp(FbxManager* manager, FbxProperty& option, xmlNodePtr parent, xmlDocPtr document);
// Sets the option below `parent` that the element names, and those below it. Elements without an option are
// ignored.
void CreatePropRecursive(FbxManager* manager, FbxIOSettings* settings, xmlNodePtr element,
                         FbxProperty& parent);

// Attributes and children of an element. A name with a blank is refused; reading gives false or null when
// there is nothing of that name.
bool GetAttributeFromXmlNode(xmlNodePtr element, const char* name, FbxString& value);
void AddAttributeToXmlNode(xmlNodePtr element, const char* name, const char* value);
xmlNodePtr GetChildXmlNode(xmlNodePtr element, const char* name);
xmlNodePtr AddChildXmlNode(xmlNodePtr element, const char* name, const char* text);
bool GetInnerTextXmlNode(xmlNodePtr element, FbxString& text);

}  // namespace fbxsdk
