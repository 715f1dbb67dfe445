// An archive's file and the table of what is in it. Only the handles of ogawa.h use this.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "cache/ogawa/ogawa.h"

namespace ogawa {

// A place in the file: a list of others, or bytes.
struct Node {
    std::uint64_t mPosition = 0;  // 0: empty
    std::uint64_t mSize = 0;      // entries of a group, or bytes
};

// The children of both kinds of records stand side by side in their table.
struct PropertyRecord {
    PropertyHeader mHeader;
    Node mGroup;
    std::uint64_t mSamples = 0, mFirstChanged = 0, mLastChanged = 0;
    unsigned mFirstChild = 0, mChildren = 0;
};

struct ObjectRecord {
    ObjectHeader mHeader;
    unsigned mParent = 0;
    unsigned mFirstChild = 0, mChildren = 0;
    unsigned mProperties = 0;  // the compound that holds them
    bool mDamaged = false;
};

class ArchiveReader {
public:
    // Raises Damage when the file is no archive, or a damaged one.
    explicit ArchiveReader(const std::string& fileName);
    ~ArchiveReader();
    ArchiveReader(const ArchiveReader&) = delete;
    ArchiveReader& operator=(const ArchiveReader&) = delete;

    void ReadBytes(std::uint64_t position, void* bytes, std::uint64_t size) const;
    Node OpenGroup(std::uint64_t position) const;
    // An entry of a group, which has to be bytes.
    Node OpenData(const Node& group, std::uint64_t index) const;
    // The first child of that name; 0, the top object, without one.
    unsigned FindChild(unsigned object, std::string_view name) const;

    std::vector<ObjectRecord> mObjects;  // the first is the top object
    std::vector<PropertyRecord> mProperties;
    std::vector<TimeSampling> mSamplings;
    MetaData mMetaData;
    std::uint32_t mApiVersion = 0;

private:
    class Bytes;

    std::uint64_t Entry(const Node& group, std::uint64_t index) const;
    Node OpenSubgroup(const Node& group, std::uint64_t index) const;
    Bytes Load(const Node& data) const;
    MetaData TakeMetaData(unsigned index, Bytes& bytes, unsigned width) const;
    void CountRecords(std::size_t more);
    void ReadSamplings(const Node& data);
    void ReadIndexedMetaData(const Node& data);
    void ReadObjects(const Node& top);
    void ReadObject(unsigned object, Node group, std::vector<Node>& groups);
    void SortChildren();
    unsigned ReadProperties(const Node& group);
    void ReadCompound(unsigned compound);
    PropertyRecord ReadPropertyHeader(Bytes& bytes) const;

    int mFile = -1;
    std::uint64_t mFileSize = 0;
    std::uint64_t mNameBytes = 0;
    std::size_t mRecords = 0;
    std::vector<MetaData> mIndexedMetaData;
    // At the places of each object's children, the same children by name.
    std::vector<unsigned> mSortedObjects;
    // Most reads are small and follow each other.
    mutable std::vector<char> mWindow;
    mutable std::uint64_t mWindowStart = 0;
};

}  // namespace ogawa
