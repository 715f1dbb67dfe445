#include "cache/ogawa/ogawa.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <limits>
#include <utility>

#include "cache/ogawa/archivereader.h"

namespace ogawa {

namespace {

// Before the values of each sample stands a checksum.
constexpr std::uint64_t kSampleChecksum = 16;
constexpr double kAcyclic = std::numeric_limits<double>::max() / 32;
constexpr double kRounding = 1e-9;  // seconds: more than sums lose, less than a scene's times can differ by
constexpr unsigned kNowhere = 0xFFFFFFFFu;

void AppendUtf8(std::string& text, std::uint32_t c) {
    if (c < 0x80) {
        text += static_cast<char>(c);
        return;
    }
    const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    text += static_cast<char>((0xF0 << (3 - more) & 0xFF) | (c >> (6 * more) & 0x3F));
    for (int i = more - 1; i >= 0; --i)
        text += static_cast<char>(0x80 | (c >> (6 * i) & 0x3F));
}

}  // namespace

std::string MetaData::get(std::string_view key) const {
    std::string_view rest = mText;
    while (!rest.empty()) {
        const std::string_view pair = rest.substr(0, rest.find(';'));
        const std::size_t equals = pair.find('=');
        if (equals != std::string_view::npos && pair.substr(0, equals) == key)
            return std::string(pair.substr(equals + 1));
        rest.remove_prefix(std::min(pair.size() + 1, rest.size()));
    }
    return {};
}

// -- Times --

bool TimeSampling::isAcyclic() const {
    return mCycle == kAcyclic;
}

double TimeSampling::getSampleTime(std::uint64_t index) const {
    const std::vector<double>& times = *mTimes;
    const std::uint64_t count = times.size();
    if (isAcyclic()) {
        if (index >= count) throw Damage();
        return times[index];
    }
    return times[index % count] + mCycle * static_cast<double>(index / count);
}

std::uint64_t TimeSampling::getNearIndex(double time, std::uint64_t samples) const {
    // The first sample behind the time.
    std::uint64_t first = 0, last = samples;
    while (first < last) {
        const std::uint64_t middle = first + (last - first) / 2;
        getSampleTime(middle) > time ? last = middle : first = middle + 1;
    }
    if (first == 0) return 0;
    if (first == samples) return samples - 1;
    // Halfway between two frames the distances differ by rounding alone.
    return time - getSampleTime(first - 1) <= getSampleTime(first) - time + kRounding ? first - 1 : first;
}

// -- Properties --

unsigned PODNumBytes(PlainOldDataType type) {
    constexpr unsigned kSizes[] = {1, 1, 1, 2, 2, 4, 4, 8, 8, 2, 4, 8, 32, 32, 0};
    return kSizes[type];
}

unsigned ICompoundProperty::FindRecord(std::string_view name) const {
    const PropertyRecord& compound = mArchive->mProperties[mRecord];
    for (unsigned i = compound.mFirstChild; i < compound.mFirstChild + compound.mChildren; ++i)
        if (mArchive->mProperties[i].mHeader.mName == name) return i;
    return kNowhere;
}

ICompoundProperty::ICompoundProperty(const ICompoundProperty& parent, std::string_view name)
    : mArchive(parent.mArchive), mRecord(parent.FindRecord(name)) {
    if (mRecord == kNowhere || !mArchive->mProperties[mRecord].mHeader.isCompound()) throw Damage();
}

std::size_t ICompoundProperty::getNumProperties() const {
    return mArchive->mProperties[mRecord].mChildren;
}

const PropertyHeader& ICompoundProperty::getPropertyHeader(std::size_t index) const {
    if (index >= getNumProperties()) throw Damage();
    return mArchive->mProperties[mArchive->mProperties[mRecord].mFirstChild + index].mHeader;
}

const PropertyHeader* ICompoundProperty::getPropertyHeader(std::string_view name) const {
    const unsigned found = FindRecord(name);
    return found == kNowhere ? nullptr : &mArchive->mProperties[found].mHeader;
}

IProperty::IProperty(const ICompoundProperty& parent, std::string_view name, PropertyHeader::Kind kind)
    : mArchive(parent.mArchive), mRecord(parent.FindRecord(name)) {
    if (mRecord == kNowhere || getHeader().mKind != kind) throw Damage();
}

const PropertyHeader& IProperty::getHeader() const {
    return mArchive->mProperties[mRecord].mHeader;
}
std::uint64_t IProperty::getNumSamples() const {
    return mArchive->mProperties[mRecord].mSamples;
}
bool IProperty::isConstant() const {
    return mArchive->mProperties[mRecord].mFirstChanged == 0;
}
const TimeSampling& IProperty::getTimeSampling() const {
    return mArchive->mSamplings[getHeader().mTimeSampling];
}

// Equal neighbours are stored once.
std::uint64_t IProperty::StoredNumber(const ISampleSelector& which) const {
    const PropertyRecord& property = mArchive->mProperties[mRecord];
    const std::uint64_t index = which.getIndex(getTimeSampling(), property.mSamples);
    const std::uint64_t first = property.mFirstChanged, last = property.mLastChanged;
    if (index >= property.mSamples || (first != 0 && last < first && index >= first)) throw Damage();
    if (index < first || (first == 0 && last == 0)) return 0;
    return std::min(index, last) - first + 1;
}

// Behind each sample of an array stand its dimensions.
Node IProperty::OpenSample(const ISampleSelector& which) const {
    const std::uint64_t number = StoredNumber(which) * (getHeader().isArray() ? 2 : 1);
    return mArchive->OpenData(mArchive->mProperties[mRecord].mGroup, number);
}

std::uint64_t IProperty::getSampleLength(const ISampleSelector& which) const {
    const DataType& type = getHeader().getDataType();
    if (type.isText()) return type.extent == 0 ? 0 : getTexts(which).size() / type.extent;
    const unsigned size = type.getNumBytes();
    const Node data = OpenSample(which);
    return size == 0 || data.mSize < kSampleChecksum ? 0 : (data.mSize - kSampleChecksum) / size;
}

void IProperty::getSample(const ISampleSelector& which, void* values, std::uint64_t size) const {
    if (size == 0) return;
    const Node data = OpenSample(which);
    if (data.mSize < kSampleChecksum || data.mSize - kSampleChecksum < size) throw Damage();
    mArchive->ReadBytes(data.mPosition + kSampleChecksum, values, size);
}

std::vector<std::string> IProperty::getTexts(const ISampleSelector& which) const {
    const Node data = OpenSample(which);
    if (data.mSize <= kSampleChecksum) return {};
    std::vector<char> bytes(data.mSize - kSampleChecksum);
    mArchive->ReadBytes(data.mPosition + kSampleChecksum, bytes.data(), bytes.size());
    const std::size_t width = getHeader().getDataType().pod == kWstringPOD ? 4 : 1;
    std::vector<std::string> texts;
    std::string text;
    for (std::size_t at = 0; at + width <= bytes.size(); at += width) {
        std::uint32_t character = 0;
        std::memcpy(&character, &bytes[at], width);
        if (character == 0)
            texts.push_back(std::exchange(text, {}));
        else if (width == 1)
            text += bytes[at];
        else
            AppendUtf8(text, character);
    }
    return texts;
}

std::vector<std::uint64_t> IProperty::getDimensions(const ISampleSelector& which) const {
    const Node data = mArchive->OpenData(mArchive->mProperties[mRecord].mGroup, StoredNumber(which) * 2 + 1);
    if (data.mSize < 8) return {getSampleLength(which)};
    std::vector<std::uint64_t> dimensions(data.mSize / 8);
    mArchive->ReadBytes(data.mPosition, dimensions.data(), dimensions.size() * 8);
    return dimensions;
}

// -- Objects --

const ObjectHeader& ObjectReader::getHeader() const {
    return mArchive->mObjects[mRecord].mHeader;
}

ObjectReaderPtr ObjectReader::getParent() const {
    if (mRecord == 0) return nullptr;
    return std::make_shared<const ObjectReader>(ObjectReader{mArchive, mArchive->mObjects[mRecord].mParent});
}

IObject::IObject(const IObject& parent, std::string_view name) {
    const ArchivePtr& archive = parent.mReader->mArchive;
    const unsigned found = archive->FindChild(parent.mReader->mRecord, name);
    if (found == 0) throw Damage();
    mReader = std::make_shared<const ObjectReader>(ObjectReader{archive, found});
}

std::size_t IObject::getNumChildren() const {
    return mReader->mArchive->mObjects[mReader->mRecord].mChildren;
}

IObject IObject::getChild(std::size_t index) const {
    if (index >= getNumChildren()) throw Damage();
    const unsigned first = mReader->mArchive->mObjects[mReader->mRecord].mFirstChild;
    return std::make_shared<const ObjectReader>(
        ObjectReader{mReader->mArchive, first + static_cast<unsigned>(index)});
}

ICompoundProperty IObject::getProperties() const {
    const ObjectRecord& record = mReader->mArchive->mObjects[mReader->mRecord];
    if (record.mDamaged) throw Damage();
    return ICompoundProperty(mReader->mArchive, record.mProperties);
}

// -- Archives --

IObject IArchive::getTop() const {
    return std::make_shared<const ObjectReader>(ObjectReader{mArchive, 0});
}

IArchive IFactory::getArchive(const std::string& fileName, CoreType& type) {
    try {
        IArchive archive(std::make_shared<const Archive>(fileName));
        type = kOgawa;
        return archive;
    } catch (const Damage&) {
        char first[8] = {};
        std::ifstream(fileName, std::ios::binary).read(first, sizeof first);
        type = std::memcmp(first, "\x89HDF\r\n\x1A\n", 8) == 0 ? kHDF5 : kUnknown;
        return IArchive();
    }
}

ArchiveInfo GetArchiveInfo(const IArchive& archive) {
    const MetaData& data = archive.getPtr()->mMetaData;
    return {data.get("_ai_Application"), data.get("_ai_AlembicVersion"), data.get("_ai_DateWritten"),
            data.get("_ai_Description"), archive.getPtr()->mApiVersion};
}

const std::vector<TimeSampling>& GetTimeSamplings(const IArchive& archive) {
    return archive.getPtr()->mSamplings;
}

}  // namespace ogawa
