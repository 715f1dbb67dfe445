/*
 * Turns the XML description of a cache into the fields and channel records of an
 * awCacheDescriptionIO, and such an object back into XML, by way of a libxml2 tree. Reading goes
 * once through the children of the root, in file order, and stops at the first one that is
 * refused. Writing builds the whole tree in memory before a file is touched, from what the object
 * holds at that moment, so fields and channels have to be set first. Both directions take their
 * words from the tables below and from kCacheDataKinds, so a word changed there changes what is
 * written and what is recognised.
 */
#include "components/aw/awCache/awCacheDescriptionIO.h"

#include <libxml/parser.h>
#include <libxml/tree.h>

#include <cstdio>
#include <optional>
#include <string>

#include "fbxsdk/base/fbxxml.h"
#include "fbxsdk/base/storedbytes.h"

namespace fbxsdk {

using awString::IString;

namespace {

// The index is the awCacheFileDistribution. kUnknownDistribution has no word, so its null must be
// ruled out before an entry is used as text.
constexpr const char* kDistributions[] = {nullptr, "OneFile", "OneFilePerFrame"};
// In the order of awCacheSamplingType, which is the index when writing.
constexpr const char* kSamplingTypes[] = {"Regular", "Irregular"};

// A missing attribute gives nullopt, an empty one an empty string. The readers refuse an element
// only for the former.
std::optional<std::string> Attribute(const xmlNode* element, const char* name) {
    xmlChar* value = xmlGetProp(element, BAD_CAST name);
    if (!value) return std::nullopt;
    return std::string(FbxTakeXmlText(value).Buffer());
}

IString FromUtf8(const std::string& text) {
    return IString(text.c_str(), awString::kEncodingUTF8);
}

// 0 for a text that isn't a number.
int Number(const std::string& text) {
    // The scan stops at the first character that doesn't fit, so "250x" gives 250.
    int number = 0;
    return std::sscanf(text.c_str(), "%d", &number) == 1 ? number : 0;
}

void Set(xmlNode* element, const char* name, const char* value) {
    // xmlNewProp doesn't look for an attribute of the same name, so a name may be set only once on
    // an element.
    xmlNewProp(element, BAD_CAST name, BAD_CAST value);
}
void Set(xmlNode* element, const char* name, int value) {
    Set(element, name, std::to_string(value).c_str());
}

// The new element becomes the last child, so the order of the calls is the order in the file. It
// belongs to the tree and is freed with it.
xmlNode* Add(xmlNode* parent, const char* name) {
    return xmlNewChild(parent, nullptr, BAD_CAST name, nullptr);
}

}  // namespace

void awCacheDescriptionIO::addChannel(const IString& name, awCacheDataType type,
                                      const IString& interpretation, awCacheSamplingType samplingType,
                                      int samplingRate, int start, int end) {
    mChannels.push_back({name, type, interpretation, samplingType, samplingRate, start, end});
}

void awCacheDescriptionIO::setStartEnd(int start, int end) {
    startTime = start;
    endTime = end;
    hasTimeRange = true;
}

// The pointer goes into the vector, so it holds only until the next addChannel.
const awCachePerChannelInfo* awCacheDescriptionIO::Find(unsigned index) const {
    return index < mChannels.size() ? &mChannels[index] : nullptr;
}

bool awCacheDescriptionIO::channelName(unsigned index, IString& name) const {
    const awCachePerChannelInfo* channel = Find(index);
    if (channel) name = channel->name;
    return channel != nullptr;
}

bool awCacheDescriptionIO::channelType(unsigned index, awCacheDataType& type) const {
    const awCachePerChannelInfo* channel = Find(index);
    if (channel) type = channel->dataType;
    return channel != nullptr;
}

bool awCacheDescriptionIO::channelInterpretation(unsigned index, IString& text) const {
    const awCachePerChannelInfo* channel = Find(index);
    if (channel) text = channel->interpretation;
    return channel != nullptr;
}

awCacheChannel::awCacheSamplingType awCacheDescriptionIO::samplingType(unsigned index) const {
    return Find(index) ? Find(index)->samplingType : awCacheChannel::kIrregular;
}
int awCacheDescriptionIO::samplingRate(unsigned index) const {
    return Find(index) ? Find(index)->samplingRate : -1;
}
int awCacheDescriptionIO::channelStartTime(unsigned index) const {
    return Find(index) ? Find(index)->startTime : -1;
}
int awCacheDescriptionIO::channelEndTime(unsigned index) const {
    return Find(index) ? Find(index)->endTime : -1;
}

void awCacheDescriptionIO::headerInfo(unsigned index, IString& text) const {
    if (index < mHeaderInfo.size()) text = mHeaderInfo[index];
}

// An unfamiliar word isn't an error here: the channel is still read, with kUnknownData as its
// type.
awCacheData::awCacheDataType awCacheDescriptionIO::stringToChannelType(const IString& text) {
    for (const awCacheDataKind& kind : kCacheDataKinds)
        if (awString::equal(text, IString(kind.mWord, awString::kEncodingUTF8))) return kind.mType;
    return awCacheData::kUnknownData;
}

IString awCacheDescriptionIO::channelTypeToString(awCacheDataType type) {
    return IString(CacheDataKind(type).mWord, awString::kEncodingUTF8);
}

// -- Reading --

bool awCacheDescriptionIO::readFile() {
    const FbxXmlDocument document = FbxReadXmlFile(mFileName.asUTF8());
    const xmlNode* root = document ? xmlDocGetRootElement(document.get()) : nullptr;
    // Either root name is accepted, but writeFile only uses kCacheRoot.
    if (!root || (!FbxIsXmlElement(root, kCacheRoot.data()) && !FbxIsXmlElement(root, kCacheRootOld.data())))
        return false;
    for (const xmlNode* child = root->children; child; child = child->next)
        if (child->type == XML_ELEMENT_NODE && !ReadElement(child)) return false;
    return true;
}

bool awCacheDescriptionIO::ReadElement(const xmlNode* element) {
    // False when the attribute is missing or when take refuses its text; ReadElement hands that on
    // and the read ends.
    const auto read = [element](const char* name, auto take) {
        const std::optional<std::string> value = Attribute(element, name);
        return value && take(*value);
    };
    if (FbxIsXmlElement(element, "cacheType")) {
        // Format may be missing, Type may not. The format is stored first, so it stays even when
        // Type is then refused.
        mCacheFormat =
            IString(Attribute(element, "Format").value_or("mcc").c_str(), awString::kEncodingLocale);
        return read("Type", [this](const std::string& type) {
            if (type != kDistributions[kOneFile] && type != kDistributions[kOneFilePerFrame]) return false;
            mCacheType = type == kDistributions[kOneFile] ? kOneFile : kOneFilePerFrame;
            return true;
        });
    }
    if (FbxIsXmlElement(element, "cacheVersion"))
        return read("Version", [this](const std::string& text) {
            mCacheFileVersion = IString(text.c_str(), awString::kEncodingLocale);
            return true;
        });
    if (FbxIsXmlElement(element, "time"))
        return read("Range", [this](const std::string& text) {
            // The dash between the numbers is matched once, so a sign survives: "-250--10" gives
            // -250 and -10.
            std::sscanf(text.c_str(), "%d-%d", &startTime, &endTime);
            return hasTimeRange = true;
        });
    if (FbxIsXmlElement(element, "cacheTimePerFrame"))
        return read("TimePerFrame", [this](const std::string& text) {
            // A text that isn't a number ends up as 0, the same as if the file had said nothing.
            timePerFrame = Number(text);
            return true;
        });
    if (FbxIsXmlElement(element, "extra"))
        addHeaderInfo(
            FromUtf8(FbxTakeXmlText(xmlNodeListGetString(element->doc, element->children, 1)).Buffer()));
    // Elements with other names are passed over, so they don't make a description unreadable.
    return !FbxIsXmlElement(element, "Channels") || ParseChannels(element);
}

bool awCacheDescriptionIO::ParseChannels(const xmlNode* channels) {
    constexpr const char* kNames[] = {"ChannelName",  "ChannelType",  "ChannelInterpretation",
                                      "SamplingType", "SamplingRate", "StartTime",
                                      "EndTime"};
    for (const xmlNode* child = channels->children; child; child = child->next) {
        // The line breaks and indentation between channels arrive as text nodes.
        if (child->type == XML_TEXT_NODE) continue;
        std::string values[std::size(kNames)];
        for (std::size_t i = 0; i < std::size(kNames); ++i) {
            const std::optional<std::string> value = Attribute(child, kNames[i]);
            // All seven attributes are required. One missing ends the whole read, while the
            // channels before it stay added.
            if (!value) return false;
            values[i] = *value;
        }
        addChannel(FromUtf8(values[0]),
                   stringToChannelType(IString(values[1].c_str(), awString::kEncodingLocale)),
                   FromUtf8(values[2]),
                   values[3] == kSamplingTypes[0] ? awCacheChannel::kRegular : awCacheChannel::kIrregular,
                   Number(values[4]), Number(values[5]), Number(values[6]));
    }
    return true;
}

// -- Writing --

bool awCacheDescriptionIO::writeFile() {
    // Keeps the null entry of kDistributions, and anything behind the table, from being used
    // below.
    if (mCacheType != kOneFile && mCacheType != kOneFilePerFrame) return false;
    const FbxXmlDocument document(xmlNewDoc(BAD_CAST "1.0"));
    xmlNode* root = xmlNewDocNode(document.get(), nullptr, BAD_CAST kCacheRoot.data(), nullptr);
    if (!document || !root) return false;
    // From here on the document owns the root and all that is added under it, so every return
    // frees the tree.
    xmlDocSetRootElement(document.get(), root);

    xmlNode* type = Add(root, "cacheType");
    Set(type, "Type", kDistributions[mCacheType]);
    Set(type, "Format", mCacheFormat.asMultibyte(awString::kEncodingLocale));
    if (hasTimeRange) {
        const std::string range = std::to_string(startTime) + "-" + std::to_string(endTime);
        Set(Add(root, "time"), "Range", range.c_str());
    }
    Set(Add(root, "cacheTimePerFrame"), "TimePerFrame", timePerFrame);
    Set(Add(root, "cacheVersion"), "Version", mCacheFileVersion.asUTF8());
    // xmlNewTextChild escapes characters such as & in the text, which xmlNewChild would take for
    // the start of an entity.
    for (const IString& text : mHeaderInfo)
        xmlNewTextChild(root, nullptr, BAD_CAST "extra", BAD_CAST text.asUTF8());
    // The channels come first: when they fail, FbxWriteXmlFile isn't called and the old file
    // stays.
    return WriteChannels(root) && FbxWriteXmlFile(document.get(), mFileName.asUTF8());
}

bool awCacheDescriptionIO::WriteChannels(xmlNode* root) const {
    xmlNode* channels = Add(root, "Channels");
    int index = 0;
    for (const awCachePerChannelInfo& channel : mChannels) {
        // The sampling type is the index into kSamplingTypes below, so other values have to stop
        // here.
        if (channel.samplingType != awCacheChannel::kRegular &&
            channel.samplingType != awCacheChannel::kIrregular)
            return false;
        // Gives channel0, channel1 and so on. ParseChannels doesn't look at these names; the order
        // alone sets the index.
        xmlNode* element = Add(channels, ("channel" + std::to_string(index++)).c_str());
        Set(element, "ChannelName", channel.name.asUTF8());
        Set(element, "ChannelType", CacheDataKind(channel.dataType).mWord);
        Set(element, "ChannelInterpretation", channel.interpretation.asUTF8());
        Set(element, "SamplingType", kSamplingTypes[channel.samplingType]);
        Set(element, "SamplingRate", channel.samplingRate);
        Set(element, "StartTime", channel.startTime);
        Set(element, "EndTime", channel.endTime);
    }
    return true;
}

}  // namespace fbxsdk
