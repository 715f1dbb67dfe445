// Reads Alembic archives, the files in which scenes are kept as baked samples, in their Ogawa form.
//
// An archive is read through handles that are cheap to copy: objects, and under each a tree of properties
// with their samples. The list of objects and properties is read when the archive is opened, samples when
// somebody asks for them. Whatever a file claims is checked before it is used; damage raises ogawa::Damage,
// and where it lies inside an object, that object is the price. A default-constructed handle isn't valid. One
// thread at a time may use an archive.
#pragma once

#include <Imath/ImathMatrix.h>

#include <cstdint>
#include <exception>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ogawa {

struct Damage : std::exception {
    const char* what() const noexcept override { return "Damaged archive"; }
};

using Matrix = Imath::Matrix44<double>;
using Archive = class ArchiveReader;
using ArchivePtr = std::shared_ptr<const Archive>;
struct Node;

// Texts of the form "key=value;key=value".
class MetaData {
public:
    MetaData() = default;
    explicit MetaData(std::string text) : mText(std::move(text)) {}
    // Empty when the key isn't there.
    std::string get(std::string_view key) const;
    const std::string& serialize() const { return mText; }

private:
    std::string mText;
};

// -- Times --

// When samples were taken, in seconds: evenly spaced, in a cycle of times, or each at a time of its own.
class TimeSampling {
public:
    TimeSampling() : TimeSampling(1.0, {0.0}) {}
    TimeSampling(double cycle, std::vector<double> times)
        : mCycle(cycle), mTimes(std::make_shared<const std::vector<double>>(std::move(times))) {}
    double getSampleTime(std::uint64_t index) const;
    // The sample nearest a time, the earlier one when two are; 0 without samples.
    std::uint64_t getNearIndex(double time, std::uint64_t samples) const;
    bool isAcyclic() const;
    double getTimePerCycle() const { return mCycle; }
    const std::vector<double>& getStoredTimes() const { return *mTimes; }

private:
    double mCycle;
    // Shared by all copies: each object has one, and there can be as many times as samples.
    std::shared_ptr<const std::vector<double>> mTimes;
};

// Chooses a sample by its number, or the one nearest a time.
class ISampleSelector {
public:
    ISampleSelector(std::uint64_t index) : mIndex(index), mByTime(false) {}
    ISampleSelector(double time) : mTime(time), mByTime(true) {}
    std::uint64_t getIndex(const TimeSampling& sampling, std::uint64_t samples) const {
        return mByTime ? sampling.getNearIndex(mTime, samples) : mIndex;
    }

private:
    std::uint64_t mIndex = 0;
    double mTime = 0;
    bool mByTime;
};

// -- Properties --

enum PlainOldDataType {
    kBooleanPOD,
    kUint8POD,
    kInt8POD,
    kUint16POD,
    kInt16POD,
    kUint32POD,
    kInt32POD,
    kUint64POD,
    kInt64POD,
    kFloat16POD,
    kFloat32POD,
    kFloat64POD,
    kStringPOD,
    kWstringPOD,
    kUnknownPOD
};
// The bytes that a value takes in memory; 0 for unknown types.
unsigned PODNumBytes(PlainOldDataType type);

struct DataType {
    PlainOldDataType pod = kUnknownPOD;
    unsigned extent = 0;  // values in an element
    bool operator==(const DataType&) const = default;
    unsigned getNumBytes() const { return PODNumBytes(pod) * extent; }
    bool isText() const { return pod == kStringPOD || pod == kWstringPOD; }
};

struct PropertyHeader {
    enum Kind { kCompound, kScalar, kArray };
    std::string mName;
    Kind mKind = kCompound;
    DataType mDataType;
    MetaData mMetaData;
    unsigned mTimeSampling = 0;

    const std::string& getName() const { return mName; }
    bool isCompound() const { return mKind == kCompound; }
    bool isScalar() const { return mKind == kScalar; }
    bool isArray() const { return mKind == kArray; }
    const DataType& getDataType() const { return mDataType; }
    const MetaData& getMetaData() const { return mMetaData; }
};

// A property with others in it.
class ICompoundProperty {
public:
    ICompoundProperty() = default;
    ICompoundProperty(ArchivePtr archive, unsigned record) : mArchive(std::move(archive)), mRecord(record) {}
    // Raises Damage when there is no such compound.
    ICompoundProperty(const ICompoundProperty& parent, std::string_view name);

    bool valid() const { return mArchive != nullptr; }
    std::size_t getNumProperties() const;
    const PropertyHeader& getPropertyHeader(std::size_t index) const;
    // Null when there is none of that name.
    const PropertyHeader* getPropertyHeader(std::string_view name) const;

private:
    friend class IProperty;
    unsigned FindRecord(std::string_view name) const;

    ArchivePtr mArchive;
    unsigned mRecord = 0;
};

// A property with samples. Copies read from the same place.
class IProperty {
public:
    bool valid() const { return mArchive != nullptr; }
    const PropertyHeader& getHeader() const;
    const std::string& getName() const { return getHeader().getName(); }
    std::uint64_t getNumSamples() const;
    bool isConstant() const;
    const TimeSampling& getTimeSampling() const;

    // The elements of a sample; a scalar has one, or none when it was never written.
    std::uint64_t getSampleLength(const ISampleSelector& which) const;
    // Reads all values of a sample into memory of exactly that size.
    void getSample(const ISampleSelector& which, void* values, std::uint64_t size) const;
    template <typename Value>
    std::vector<Value> getValues(const ISampleSelector& which) const {
        std::vector<Value> values(getSampleLength(which) * getHeader().getDataType().getNumBytes() /
                                  sizeof(Value));
        getSample(which, values.data(), values.size() * sizeof(Value));
        return values;
    }
    // The texts of a sample, in UTF-8.
    std::vector<std::string> getTexts(const ISampleSelector& which) const;
    // The dimensions of an array sample that has more than one; else its length.
    std::vector<std::uint64_t> getDimensions(const ISampleSelector& which) const;

protected:
    IProperty() = default;
    IProperty(const ICompoundProperty& parent, std::string_view name, PropertyHeader::Kind kind);

private:
    std::uint64_t StoredNumber(const ISampleSelector& which) const;
    Node OpenSample(const ISampleSelector& which) const;

    ArchivePtr mArchive;
    unsigned mRecord = 0;
};

class IArrayProperty : public IProperty {
public:
    IArrayProperty() = default;
    IArrayProperty(const ICompoundProperty& parent, std::string_view name)
        : IProperty(parent, name, PropertyHeader::kArray) {}
};

class IScalarProperty : public IProperty {
public:
    IScalarProperty() = default;
    IScalarProperty(const ICompoundProperty& parent, std::string_view name)
        : IProperty(parent, name, PropertyHeader::kScalar) {}
};

// -- Objects --

struct ObjectHeader {
    std::string mName;
    std::string mFullName;
    MetaData mMetaData;

    const std::string& getName() const { return mName; }
    // The names from the top, each behind a "/"; that of the top object is empty.
    const std::string& getFullName() const { return mFullName; }
    const MetaData& getMetaData() const { return mMetaData; }
};

// What an object is read from; all handles of one object may share it.
struct ObjectReader {
    ArchivePtr mArchive;
    unsigned mRecord;

    const ObjectHeader& getHeader() const;
    // Null above the top object.
    std::shared_ptr<const ObjectReader> getParent() const;
};
using ObjectReaderPtr = std::shared_ptr<const ObjectReader>;

class IObject {
public:
    IObject() = default;
    IObject(ObjectReaderPtr reader) : mReader(std::move(reader)) {}
    // Raises Damage when there is no such child.
    IObject(const IObject& parent, std::string_view name);

    bool valid() const { return mReader != nullptr; }
    const ObjectHeader& getHeader() const { return mReader->getHeader(); }
    const std::string& getName() const { return getHeader().getName(); }
    const std::string& getFullName() const { return getHeader().getFullName(); }
    const MetaData& getMetaData() const { return getHeader().getMetaData(); }
    IObject getParent() const { return mReader->getParent(); }
    std::size_t getNumChildren() const;
    IObject getChild(std::size_t index) const;
    // Raises Damage when the object's properties can't be read.
    ICompoundProperty getProperties() const;
    const ObjectReaderPtr& getPtr() const { return mReader; }

private:
    ObjectReaderPtr mReader;
};

// -- Archives --

class IArchive {
public:
    IArchive() = default;
    explicit IArchive(ArchivePtr archive) : mArchive(std::move(archive)) {}
    bool valid() const { return mArchive != nullptr; }
    IObject getTop() const;
    const ArchivePtr& getPtr() const { return mArchive; }

private:
    ArchivePtr mArchive;
};

class IFactory {
public:
    enum CoreType { kHDF5, kOgawa, kLayer, kUnknown };
    // An archive that isn't valid when the file can't be opened; the type then tells what it seems to be.
    static IArchive getArchive(const std::string& fileName, CoreType& type);
};

struct ArchiveInfo {
    std::string mApplicationWriter, mAlembicVersion, mDateWritten, mUserDescription;
    std::uint32_t mAlembicApiVersion = 0;
};
ArchiveInfo GetArchiveInfo(const IArchive& archive);
const std::vector<TimeSampling>& GetTimeSamplings(const IArchive& archive);

}  // namespace ogawa
