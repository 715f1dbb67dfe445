#include "cache/ogawa/archivereader.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <bit>
#include <cerrno>
#include <cstring>
#include <numeric>

namespace ogawa {

static_assert(std::endian::native == std::endian::little, "numbers are read as they lie in the file");

namespace {

constexpr std::uint64_t kDataBit = std::uint64_t{1} << 63;
constexpr std::size_t kWindow = 4096;
// Behind an object's child headers lie checksums, which nobody needs.
constexpr std::uint64_t kObjectChecksums = 32;
constexpr unsigned kOwnMetaData = 0xFF;

void Require(bool condition) {
    if (!condition) throw Damage();
}

}  // namespace

// The bytes of a small record, taken one value after the other.
class ArchiveReader::Bytes {
public:
    explicit Bytes(std::vector<char> bytes) : mBytes(std::move(bytes)) {}

    bool AtEnd() const { return mAt == mBytes.size(); }
    void DropEnd(std::uint64_t size) {
        mBytes.resize(mBytes.size() - std::min<std::size_t>(size, mBytes.size()));
    }

    template <typename Value>
    Value Take() {
        Value value;
        std::memcpy(&value, Skip(sizeof value), sizeof value);
        return value;
    }
    std::string TakeText(std::uint64_t length) { return std::string(Skip(length), length); }
    // A number of 1, 2 or 4 bytes.
    std::uint32_t TakeNumber(unsigned width) {
        return width == 0 ? Take<std::uint8_t>() : width == 1 ? Take<std::uint16_t>() : Take<std::uint32_t>();
    }

private:
    const char* Skip(std::uint64_t size) {
        Require(size <= mBytes.size() - mAt);
        const char* bytes = mBytes.data() + mAt;
        mAt += size;
        return bytes;
    }

    std::vector<char> mBytes;
    std::size_t mAt = 0;
};

// -- The file: groups of positions, and bytes --

ArchiveReader::ArchiveReader(const std::string& fileName)
    : mFile(::open(fileName.c_str(), O_RDONLY | O_CLOEXEC)) {
    try {
        struct stat status;
        Require(mFile >= 0 && ::fstat(mFile, &status) == 0 && S_ISREG(status.st_mode));
        mFileSize = static_cast<std::uint64_t>(status.st_size);
        char beginning[8];
        std::uint64_t root;
        ReadBytes(0, beginning, sizeof beginning);
        ReadBytes(8, &root, sizeof root);
        // The sixth byte is written last, when the archive is closed.
        Require(std::memcmp(beginning, "Ogawa\xFF\0\1", 8) == 0);
        const Node group = OpenGroup(root);
        Require(group.mSize >= 6);
        Require(Load(OpenData(group, 0)).Take<std::int32_t>() == 0);
        mApiVersion = Load(OpenData(group, 1)).Take<std::uint32_t>();
        Require(mApiVersion >= 9999);
        const Node metaData = OpenData(group, 3);
        mMetaData = MetaData(Load(metaData).TakeText(metaData.mSize));
        ReadSamplings(OpenData(group, 4));
        ReadIndexedMetaData(OpenData(group, 5));
        ReadObjects(OpenSubgroup(group, 2));
    } catch (...) {
        if (mFile >= 0) ::close(mFile);
        throw;
    }
}

ArchiveReader::~ArchiveReader() {
    ::close(mFile);
}

void ArchiveReader::ReadBytes(std::uint64_t position, void* bytes, std::uint64_t size) const {
    Require(position <= mFileSize && size <= mFileSize - position);
    const auto read = [this](std::uint64_t from, char* to, std::uint64_t count) {
        while (count > 0) {
            const ssize_t done = ::pread(mFile, to, count, static_cast<off_t>(from));
            if (done < 0 && errno == EINTR) continue;
            Require(done > 0);
            from += static_cast<std::uint64_t>(done);
            to += done;
            count -= static_cast<std::uint64_t>(done);
        }
    };
    if (size > kWindow) return read(position, static_cast<char*>(bytes), size);
    if (position < mWindowStart || position + size > mWindowStart + mWindow.size()) {
        mWindow.clear();
        std::vector<char> window(std::min<std::uint64_t>(kWindow, mFileSize - position));
        read(position, window.data(), window.size());
        mWindow = std::move(window);
        mWindowStart = position;
    }
    if (size > 0) std::memcpy(bytes, mWindow.data() + (position - mWindowStart), size);
}

Node ArchiveReader::OpenGroup(std::uint64_t position) const {
    if (position == 0) return {};
    Node group{position, 0};
    ReadBytes(position, &group.mSize, 8);
    Require(group.mSize <= (mFileSize - position - 8) / 8);
    return group;
}

std::uint64_t ArchiveReader::Entry(const Node& group, std::uint64_t index) const {
    Require(index < group.mSize);
    std::uint64_t entry;
    ReadBytes(group.mPosition + 8 + index * 8, &entry, 8);
    return entry;
}

Node ArchiveReader::OpenSubgroup(const Node& group, std::uint64_t index) const {
    const std::uint64_t entry = Entry(group, index);
    Require((entry & kDataBit) == 0);
    return OpenGroup(entry);
}

Node ArchiveReader::OpenData(const Node& group, std::uint64_t index) const {
    const std::uint64_t entry = Entry(group, index);
    Require((entry & kDataBit) != 0);
    Node data{entry & ~kDataBit, 0};
    if (data.mPosition == 0) return data;
    ReadBytes(data.mPosition, &data.mSize, 8);
    data.mPosition += 8;
    Require(data.mSize <= mFileSize - data.mPosition);
    return data;
}

ArchiveReader::Bytes ArchiveReader::Load(const Node& data) const {
    std::vector<char> bytes(data.mSize);
    ReadBytes(data.mPosition, bytes.data(), bytes.size());
    return Bytes(std::move(bytes));
}

// -- What all objects share --

void ArchiveReader::ReadSamplings(const Node& data) {
    Bytes bytes = Load(data);
    while (!bytes.AtEnd()) {
        bytes.Take<std::uint32_t>();  // the largest number of samples
        const double cycle = bytes.Take<double>();
        const std::uint32_t count = bytes.Take<std::uint32_t>();
        Require(count >= 1 && count <= mFileSize / 8);
        std::vector<double> times(count);
        for (double& time : times)
            time = bytes.Take<double>();
        mSamplings.emplace_back(cycle, std::move(times));
    }
    Require(!mSamplings.empty());
}

void ArchiveReader::ReadIndexedMetaData(const Node& data) {
    Bytes bytes = Load(data);
    mIndexedMetaData.emplace_back();
    while (!bytes.AtEnd())
        mIndexedMetaData.emplace_back(bytes.TakeText(bytes.Take<std::uint8_t>()));
}

MetaData ArchiveReader::TakeMetaData(unsigned index, Bytes& bytes, unsigned width) const {
    if (index == kOwnMetaData) return MetaData(bytes.TakeText(bytes.TakeNumber(width)));
    Require(index < mIndexedMetaData.size());
    return mIndexedMetaData[index];
}

// Groups may lead to those around them: only what the file has room for is believed.
void ArchiveReader::CountRecords(std::size_t more) {
    mRecords += more;
    if (mRecords > mFileSize / 8 || mNameBytes / 100 > mFileSize) throw std::length_error("archive");
}

// -- Objects --

void ArchiveReader::ReadObjects(const Node& top) {
    mObjects.emplace_back();
    std::vector<Node> groups = {top};
    try {
        for (unsigned object = 0; object < mObjects.size(); ++object) {
            try {
                ReadObject(object, groups[object], groups);
            } catch (const Damage&) {
                mObjects[object].mDamaged = true;
            }
        }
    } catch (const std::length_error&) {
        throw Damage();
    }
    SortChildren();
}

void ArchiveReader::SortChildren() {
    mSortedObjects.resize(mObjects.size());
    std::iota(mSortedObjects.begin(), mSortedObjects.end(), 0u);
    for (const ObjectRecord& object : mObjects) {
        const auto first = mSortedObjects.begin() + object.mFirstChild;
        std::stable_sort(first, first + object.mChildren, [this](unsigned a, unsigned b) {
            return mObjects[a].mHeader.mName < mObjects[b].mHeader.mName;
        });
    }
}

unsigned ArchiveReader::FindChild(unsigned object, std::string_view name) const {
    const auto first = mSortedObjects.begin() + mObjects[object].mFirstChild;
    const auto last = first + mObjects[object].mChildren;
    const auto found = std::lower_bound(first, last, name, [this](unsigned child, std::string_view wanted) {
        return mObjects[child].mHeader.mName < wanted;
    });
    return found != last && mObjects[*found].mHeader.mName == name ? *found : 0;
}

void ArchiveReader::ReadObject(unsigned object, Node group, std::vector<Node>& groups) {
    if (group.mSize == 0) {
        mObjects[object].mProperties = ReadProperties({});
        return;
    }
    // The children come first: a damaged property costs only the object that has it.
    const Node headers = OpenData(group, group.mSize - 1);
    std::vector<ObjectRecord> children;
    std::vector<Node> childGroups;
    if (headers.mSize > kObjectChecksums) {
        Bytes bytes = Load(headers);
        bytes.DropEnd(kObjectChecksums);
        while (!bytes.AtEnd()) {
            ObjectRecord child;
            child.mParent = object;
            child.mHeader.mName = bytes.TakeText(bytes.Take<std::uint32_t>());
            child.mHeader.mFullName = mObjects[object].mHeader.mFullName + "/" + child.mHeader.mName;
            child.mHeader.mMetaData = TakeMetaData(bytes.Take<std::uint8_t>(), bytes, 2);
            mNameBytes += child.mHeader.mFullName.size();
            CountRecords(1);
            childGroups.push_back(OpenSubgroup(group, children.size() + 1));
            children.push_back(std::move(child));
        }
    }
    mObjects[object].mFirstChild = static_cast<unsigned>(mObjects.size());
    mObjects[object].mChildren = static_cast<unsigned>(children.size());
    std::move(children.begin(), children.end(), std::back_inserter(mObjects));
    groups.insert(groups.end(), childGroups.begin(), childGroups.end());
    mObjects[object].mProperties = ReadProperties(OpenSubgroup(group, 0));
}

// -- Properties --

unsigned ArchiveReader::ReadProperties(const Node& group) {
    const unsigned first = static_cast<unsigned>(mProperties.size());
    mProperties.emplace_back().mGroup = group;
    for (unsigned property = first; property < mProperties.size(); ++property)
        if (mProperties[property].mHeader.isCompound()) ReadCompound(property);
    return first;
}

void ArchiveReader::ReadCompound(unsigned compound) {
    const Node group = mProperties[compound].mGroup;
    if (group.mSize == 0) return;
    Bytes bytes = Load(OpenData(group, group.mSize - 1));
    mProperties[compound].mFirstChild = static_cast<unsigned>(mProperties.size());
    for (std::uint64_t index = 0; !bytes.AtEnd(); ++index) {
        CountRecords(1);
        PropertyRecord property = ReadPropertyHeader(bytes);
        property.mGroup = OpenSubgroup(group, index);
        mProperties.push_back(std::move(property));
        ++mProperties[compound].mChildren;
    }
}

PropertyRecord ArchiveReader::ReadPropertyHeader(Bytes& bytes) const {
    const std::uint32_t info = bytes.Take<std::uint32_t>();
    const unsigned width = info >> 2 & 3, type = info >> 4 & 15;
    PropertyRecord property;
    PropertyHeader& header = property.mHeader;
    header.mKind = static_cast<PropertyHeader::Kind>(std::min(info & 3, 2u));
    if (!header.isCompound()) {
        header.mDataType = {type <= kWstringPOD ? static_cast<PlainOldDataType>(type) : kUnknownPOD,
                            info >> 12 & 0xFF};
        property.mSamples = bytes.TakeNumber(width);
        const bool constant = (info & 1 << 11) != 0;
        property.mFirstChanged = constant ? 0 : 1;
        property.mLastChanged = constant || property.mSamples == 0 ? 0 : property.mSamples - 1;
        if (info & 1 << 9) {
            property.mFirstChanged = bytes.TakeNumber(width);
            property.mLastChanged = bytes.TakeNumber(width);
        }
        if (info & 1 << 8) header.mTimeSampling = bytes.TakeNumber(width);
        Require(header.mTimeSampling < mSamplings.size());
    }
    header.mName = bytes.TakeText(bytes.TakeNumber(width));
    header.mMetaData = TakeMetaData(info >> 20 & 0xFF, bytes, width);
    return property;
}

}  // namespace ogawa
