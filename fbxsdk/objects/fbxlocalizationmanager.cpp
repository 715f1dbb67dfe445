/*
 * Reads XLIFF files into one table of messages per locale and looks texts up in the chosen table.
 * LoadKnownLocales picks the files by name and fills the tables through Load; SwitchToLocale can
 * then find a locale among them. The prefix and the folder have to be set before loading.
 */
#include "fbxsdk/objects/fbxlocalizationmanager.h"

#include <libxml/tree.h>

#include <string_view>

#include "fbxsdk/base/fbxfolder.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxxml.h"

namespace fbxsdk {

namespace {

constexpr std::string_view kExtension = ".xlf";

// The text of a <trans-unit>: its translation, else what was to be translated.
FbxString GetUnitText(xmlNode* unit) {
    xmlNode* text = nullptr;
    for (xmlNode* child = unit->children; child; child = child->next) {
        // A target replaces a source found earlier, and a source counts only while nothing is
        // found, so the translation wins in either order.
        if (FbxIsXmlElement(child, "target") || (!text && FbxIsXmlElement(child, "source"))) text = child;
    }
    return text ? FbxTakeXmlText(xmlNodeGetContent(text)) : FbxString();
}

// The parser limits the depth of a document, and with it this recursion.
void CollectUnits(xmlNode* parent, std::map<std::string, std::string>& messages) {
    for (xmlNode* node = parent->children; node; node = node->next) {
        if (!FbxIsXmlElement(node, "trans-unit")) {
            // Units may sit at any depth, below groups for instance, so every other node is
            // searched too.
            CollectUnits(node, messages);
            continue;
        }
        // A unit without an id is skipped. For a repeated id the first text stays, even across
        // several files loaded into one table.
        if (xmlChar* id = xmlGetProp(node, BAD_CAST "id"))
            messages.emplace(FbxTakeXmlText(id), GetUnitText(node));
    }
}

}  // namespace

bool FbxLocalization::Load(const char* fileName) {
    const FbxXmlDocument document = FbxReadXmlFile(fileName);
    xmlNode* root = document ? xmlDocGetRootElement(document.get()) : nullptr;
    if (!root || !FbxIsXmlElement(root, "xliff")) return false;
    CollectUnits(root, mMessages);
    return true;
}

bool FbxLocalization::HasMessage(const char* id) const {
    return GetMessage(id) != nullptr;
}

const char* FbxLocalization::GetMessage(const char* id) const {
    // A null id is looked up as the empty text.
    const auto found = mMessages.find(id ? id : "");
    return found == mMessages.end() ? nullptr : found->second.c_str();
}

void FbxLocalizationManager::LoadKnownLocales() {
    std::string start = GetBaseNamePrefix();
    if (!start.ends_with('-')) start += '-';
    FbxFolder folder;
    if (!folder.Open(GetRepositoryPath())) return;
    do {
        const FbxString entry = folder.GetEntryName();
        const std::string_view name = entry.Buffer();
        // The length test keeps prefix and extension from overlapping and demands a locale of at
        // least one character.
        if (name.size() <= start.size() + kExtension.size() || !name.starts_with(start) ||
            !name.ends_with(kExtension)) {
            continue;
        }
        // With the start "sdk-", "sdk-fr.xlf" has 10 characters, and 10 - 4 - 4 leaves the 2 of
        // "fr".
        const std::string_view locale =
            name.substr(start.size(), name.size() - start.size() - kExtension.size());
        mLocales[std::string(locale)].Load(FbxPathUtils::Bind(GetRepositoryPath(), entry).Buffer());
    } while (folder.Next());
}

bool FbxLocalizationManager::SwitchToLocale(const char* locale) {
    const auto found = mLocales.find(locale ? locale : "");
    if (found == mLocales.end()) return false;
    // The pointer stays good when more locales are loaded, because a map doesn't move its elements
    // on insertion.
    mCurrent = &found->second;
    return true;
}

}  // namespace fbxsdk
