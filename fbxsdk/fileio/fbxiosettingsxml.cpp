/*
 * Saves a tree of options as an XML preset and reads presets back into a tree that already exists.
 * To write, WriteOptions starts AddXMLProp, which walks the tree depth first, has GetXMLNode make
 * an element for a savable property and links it into the document before its children. To read,
 * ReadXMLFile finds the option named by the root element, and CreatePropRecursive matches the
 * elements below to options by name. Both halves rely on the same names of attributes and data
 * types, so a change on one side needs its match on the other.
 */
#include "fbxsdk/fileio/fbxiosettingsxml.h"

#include <libxml/parser.h>

#include <cstdlib>
#include <cstring>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxprintf.h"
#include "fbxsdk/base/fbxxml.h"
#include "fbxsdk/fileio/fbxfilework.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

const xmlChar* ToXml(const char* text) {
    return reinterpret_cast<const xmlChar*>(text);
}

FbxString FromXml(const xmlChar* text) {
    return FbxString(reinterpret_cast<const char*>(text));
}

// An XML name can't contain a space, and libxml2 doesn't check the names it is given, so the
// helpers below ask here first.
bool IsXmlName(const char* name) {
    return name && *name && !std::strchr(name, ' ');
}

// The attributes that stand for flags.
struct FlagAttribute {
    const char* name;
    int flag;
};
constexpr FlagAttribute kFlagAttributes[] = {
    {"UIH", FbxPropertyFlags::eUIHidden},   {"UID", FbxPropertyFlags::eUIDisabled},
    {"UIG", FbxPropertyFlags::eUIGroup},    {"UIBG", FbxPropertyFlags::eUIBoolGroup},
    {"UIX", FbxPropertyFlags::eUIExpanded}, {"UIP", FbxPropertyFlags::eUIPanel}};

// Tells which flags are written for an option: UIBG for bools, UIX for groups and bool groups, UIP
// for groups, and the other three for every option. When reading, a missing attribute leaves its
// flag as it was.
bool HasFlagAttribute(const FbxProperty& option, int flag) {
    const bool isGroup = option.GetFlag(FbxPropertyFlags::eUIGroup);
    switch (flag) {
        case FbxPropertyFlags::eUIBoolGroup:
            return option.GetPropertyDataType() == FbxBoolDT;
        case FbxPropertyFlags::eUIExpanded:
            return isGroup || option.GetFlag(FbxPropertyFlags::eUIBoolGroup);
        case FbxPropertyFlags::eUIPanel:
            return isGroup;
        default:
            return true;
    }
}

FbxString ItemAttribute(int index) {
    return FbxString("enumItem_") + index;
}

FbxString Formatted(double value) {
    char text[100];
    // "%g" keeps six significant digits: 0.00009 becomes "9e-05" and 1234567 becomes
    // "1.23457e+06". std::atof reads both forms.
    FBXSDK_sprintf(text, sizeof text, "%g", value);
    return FbxString(text);
}

FbxString TimeText(const FbxTime& time) {
    char text[100] = "";
    // Mode and protocol must be those that ReadValue gives to SetTimeString, or a time would be
    // read differently from how it was written.
    time.GetTimeString(text, sizeof text, 5, FbxTime::eDefaultMode, FbxTime::eDefaultProtocol);
    return FbxString(text);
}

void AddNumberAttributes(xmlNodePtr element, const FbxProperty& option, bool isInteger) {
    const auto text = [isInteger](double value) {
        return isInteger ? FbxString(static_cast<int>(value)) : Formatted(value);
    };
    AddAttributeToXmlNode(element, "v",
                          isInteger ? FbxString(option.Get<int>()) : Formatted(option.Get<double>()));
    if (option.HasMinLimit()) AddAttributeToXmlNode(element, "min", text(option.GetMinLimit()));
    if (option.HasMaxLimit()) AddAttributeToXmlNode(element, "max", text(option.GetMaxLimit()));
}

void AddEnumAttributes(xmlNodePtr element, const FbxProperty& option) {
    const int selected = option.Get<int>();
    const int count = option.GetEnumCount();
    // An index outside the items, such as -1 for no selection, gets no "v". ReadValue then returns
    // early and the option keeps its selection.
    if (selected >= 0 && selected < count) {
        AddAttributeToXmlNode(element, "enumSelected", option.GetEnumValue(selected));
        AddAttributeToXmlNode(element, "v", FbxString(selected));
    }
    for (int i = 0; i < count; ++i)
        AddAttributeToXmlNode(element, ItemAttribute(i), option.GetEnumValue(i));
}

void AddValueAttributes(FbxManager& manager, xmlNodePtr element, const FbxProperty& option) {
    const FbxDataType type = option.GetPropertyDataType();
    // Types that match no branch below get only this attribute. Without "v" they are passed over
    // when the preset is read.
    AddAttributeToXmlNode(element, "dt", type.GetName());
    if (type == FbxBoolDT) {
        AddAttributeToXmlNode(element, "v", option.Get<bool>() ? "1" : "0");
    } else if (type == FbxIntDT || type == FbxDoubleDT) {
        AddNumberAttributes(element, option, type == FbxIntDT);
    } else if (type == FbxTimeDT) {
        AddAttributeToXmlNode(element, "v", TimeText(option.Get<FbxTime>()));
    } else if (type == FbxStringDT || type == manager.GetDataTypeFromName("Warning")) {
        AddAttributeToXmlNode(element, "v", option.Get<FbxString>());
    } else if (type == FbxEnumDT || type == FbxAliasDT) {
        AddEnumAttributes(element, option);
    }
}

void ReadLimits(xmlNodePtr element, FbxProperty& option, bool isInteger) {
    const auto number = [isInteger](const char* text) {
        return isInteger ? std::atoi(text) : std::atof(text);
    };
    FbxString text;
    if (GetAttributeFromXmlNode(element, "min", text)) option.SetMinLimit(number(text));
    if (GetAttributeFromXmlNode(element, "max", text)) option.SetMaxLimit(number(text));
}

void ReadEnum(const FbxIOSettings& settings, xmlNodePtr element, FbxProperty& option, const char* value) {
    FbxString text;
    // The items are numbered from 0 without gaps, so the first missing number ends the list. Items
    // that the option lacks are added before the selection is looked up, so that it can name one
    // of them.
    for (int i = 0; GetAttributeFromXmlNode(element, ItemAttribute(i), text); ++i) {
        if (!settings.IsEnumExist(option, text)) option.AddEnumValue(text);
    }
    int selected = std::atoi(value);
    if (GetAttributeFromXmlNode(element, "enumSelected", text)) {
        // The name wins over the number, because the option may hold its items in another order.
        // With v="1" and enumSelected="File", an option that has "File" at 2 gets 2. The number
        // counts only when the name is missing or unknown.
        const int named = settings.GetEnumIndex(option, text);
        if (named >= 0) selected = named;
    }
    option.Set(selected);
}

void ReadValue(const FbxIOSettings& settings, xmlNodePtr element, FbxProperty& option) {
    FbxString value;
    if (!GetAttributeFromXmlNode(element, "v", value)) return;
    FbxString type;
    GetAttributeFromXmlNode(element, "dt", type);
    // The type named in the file picks the conversion, not the option's own type. The names must
    // equal what GetName gave when the preset was written.
    if (type == "Bool") {
        option.Set(value == "1");
    } else if (type == "Integer") {
        option.Set(std::atoi(value));
        ReadLimits(element, option, true);
    } else if (type == "Number") {
        option.Set(std::atof(value));
        ReadLimits(element, option, false);
    } else if (type == "Time") {
        FbxTime time;
        time.SetTimeString(value, FbxTime::eDefaultMode, FbxTime::eDefaultProtocol);
        option.Set(time);
    } else if (type == "Enum" || type == "Alias") {
        ReadEnum(settings, element, option, value);
    } else if (type != "Presets" && type != "Statistics" && type != "Units") {
        option.Set(value);
    }
}

void ReadLabel(const FbxIOSettings& settings, xmlNodePtr element, FbxProperty& option) {
    FbxString label;
    if (FbxIOPropInfo* info = settings.GetPropInfo(option);
        info && GetAttributeFromXmlNode(element, "lbENU", label)) {
        // The label goes to the first language of the option's FbxIOPropInfo and not to the
        // property's own label. An option without such an object ignores it.
        info->mLabels.SetStringAt(0, label);
    }
}

bool WriteOptions(FbxManager* manager, const char* fileName, FbxProperty top) {
    const FbxXmlDocument document(xmlNewDoc(ToXml("1.0")));
    // A path without an option ends here, before any file is touched.
    if (!document || !top.IsValid()) return false;
    // "%g" and std::atof follow the C locale's decimal sign, so this object has to live as long as
    // numbers are converted; ReadXMLFile holds one too.
    const FbxNumericLocale locale;
    AddXMLProp(manager, top, nullptr, document.get());
    return FbxWriteXmlFile(document.get(), fileName);
}

}  // namespace

bool GetAttributeFromXmlNode(xmlNodePtr element, const char* name, FbxString& value) {
    xmlChar* text = element && name ? xmlGetProp(element, ToXml(name)) : nullptr;
    if (!text) return false;
    // xmlGetProp returns a string that the caller must free, hence FbxTakeXmlText and not FromXml,
    // which frees nothing. When the attribute is missing, the caller's value stays untouched.
    value = FbxTakeXmlText(text);
    return true;
}

void AddAttributeToXmlNode(xmlNodePtr element, const char* name, const char* value) {
    if (element && IsXmlName(name)) xmlNewProp(element, ToXml(name), ToXml(value));
}

xmlNodePtr GetChildXmlNode(xmlNodePtr element, const char* name) {
    if (!element || !IsXmlName(name)) return nullptr;
    xmlNodePtr child = element->children;
    while (child && std::strcmp(reinterpret_cast<const char*>(child->name), name) != 0)
        child = child->next;
    return child;
}

xmlNodePtr AddChildXmlNode(xmlNodePtr element, const char* name, const char* text) {
    // xmlNewTextChild takes the text literally and escapes characters such as "&", where
    // xmlNewChild would expect them escaped already.
    return element && IsXmlName(name) ? xmlNewTextChild(element, nullptr, ToXml(name), ToXml(text)) : nullptr;
}

bool GetInnerTextXmlNode(xmlNodePtr element, FbxString& text) {
    if (!element || !element->children || element->children->type != XML_TEXT_NODE) return false;
    text = FromXml(element->children->content);
    return true;
}

xmlNodePtr GetXMLNode(FbxManager* manager, FbxProperty& option) {
    // The tree's root would have the name of its object, by which nobody could read it back.
    xmlNodePtr element = xmlNewNode(nullptr, ToXml(option.IsRoot() ? "IOSRoot" : option.GetName()));
    if (!element) return nullptr;
    for (const auto [name, flag] : kFlagAttributes) {
        if (HasFlagAttribute(option, flag))
            AddAttributeToXmlNode(element, name, option.GetFlag(flag) ? "1" : "0");
    }
    AddAttributeToXmlNode(element, "lbENU", option.GetLabel());
    if (!option.GetFlag(FbxPropertyFlags::eUIGroup)) AddValueAttributes(*manager, element, option);
    return element;
}

void AddXMLProp(FbxManager* manager, FbxProperty& option, xmlNodePtr parent, xmlDocPtr document) {
    // Returning here cuts off the whole branch, so savable options below a group that isn't
    // savable are left out as well.
    if (!option.IsValid() || option.GetFlag(FbxPropertyFlags::eNotSavable)) return;
    xmlNodePtr element = GetXMLNode(manager, option);
    if (!element) return;
    if (parent) {
        // Once linked, the element belongs to the document and is freed with it. Only the first
        // element, which has no parent, becomes the root.
        xmlAddChild(parent, element);
    } else {
        xmlDocSetRootElement(document, element);
    }
    for (FbxProperty child = option.GetChild(); child.IsValid(); child = child.GetSibling()) {
        AddXMLProp(manager, child, element, document);
    }
}

void CreatePropRecursive(FbxManager* manager, FbxIOSettings* settings, xmlNodePtr element,
                         FbxProperty& parent) {
    // The line breaks and indentation of a file show up as text nodes between the elements.
    if (element->type != XML_ELEMENT_NODE) return;
    // Nothing is created, despite the method's name: an element without an option of that name is
    // skipped with all its children.
    FbxProperty option = parent.Find(FromXml(element->name));
    if (!option.IsValid()) return;
    ReadLabel(*settings, element, option);
    FbxString text;
    for (const auto [name, flag] : kFlagAttributes) {
        if (GetAttributeFromXmlNode(element, name, text)) option.ModifyFlag(flag, text == "1");
    }
    ReadValue(*settings, element, option);
    for (xmlNodePtr child = element->children; child; child = child->next) {
        CreatePropRecursive(manager, settings, child, option);
    }
}

// -- The presets of an option tree --

bool FbxIOSettings::WriteXMLFile(const FbxString& fileName) {
    return WriteOptions(GetFbxManager(), fileName, RootProperty);
}

bool FbxIOSettings::WriteXmlPropToFile(const FbxString& fileName, const FbxString& path) {
    return WriteOptions(GetFbxManager(), fileName, GetProperty(path));
}

bool FbxIOSettings::WriteXmlPropToMyDocument(const FbxString& folder, const FbxString& fileName,
                                             const FbxString& path) {
    return WriteXmlPropToFile(GetUserMyDocumentDir() + folder + "//" + fileName, path);
}

bool FbxIOSettings::ReadXMLFile(const FbxString& fileName) {
    if (!FbxFileUtils::Exist(fileName)) return false;
    const FbxXmlDocument document = FbxReadXmlFile(fileName);
    xmlNodePtr root = document ? xmlDocGetRootElement(document.get()) : nullptr;
    if (!root) return false;
    const FbxNumericLocale locale;
    FbxProperty top = GetProperty(FromXml(root->name));
    // A preset of a branch doesn't say where that hangs.
    if (!top.IsValid()) return false;
    // Of the root element only the label is taken. Its flags and value are not read, as those are
    // handled in CreatePropRecursive, which starts with the children.
    ReadLabel(*this, root, top);
    for (xmlNodePtr child = root->children; child; child = child->next) {
        CreatePropRecursive(GetFbxManager(), this, child, top);
    }
    // True means that the file was parsed and its top found, even if no element below matched an
    // option.
    return true;
}

bool FbxIOSettings::ReadXmlPropFromMyDocument(const FbxString& folder, const FbxString& fileName) {
    return ReadXMLFile(GetUserMyDocumentDir() + folder + "//" + fileName);
}

FbxString FbxIOSettings::GetUserMyDocumentDir() const {
    return FbxString();
}

}  // namespace fbxsdk
