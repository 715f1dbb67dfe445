// Cache data files made of chunks: "mc" files with 32-bit sizes, "mcx" files with 64-bit ones.
//
// A header group "CACH" tells version, start and end. Each group "MYCH" behind it is one sample time: in a
// file that holds a whole cache it begins with the time, and then come, for each channel, name, element count
// and array. All numbers are big-endian.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "components/aw/awCache/awCacheFileIO.h"
#include "components/iff/awIffFile.h"

namespace fbxsdk {

class awCacheFileIffIO : public awCacheFileIO {
public:
    // "mcc" is the smaller format, "mcx" the larger; with any other text the file itself says which it is,
    // and a new one is of the larger.
    awCacheFileIffIO(awCacheFileAccess access, const IString& format);
    ~awCacheFileIffIO() override;

    bool open(const IString& fileName) override;
    void close() override;
    bool isValid() override { return file && file->isActive(); }
    bool readHeader() override;
    bool writeHeader(IString version, int startTime, int endTime) override;
    void beginWriteChunk() override;
    void endWriteChunk() override;
    bool beginReadChunk() override;
    void endReadChunk() override;
    bool writeTime(int time) override;
    bool readTime(int& time) override;
    bool findTime(int time, int& foundTime) override;
    bool readNextTime(int& time) override { return readTime(time); }
    unsigned readArraySize() override;
    bool writeDoubleArray(const double* data, unsigned count) override {
        return Write(awCacheData::kDoubleArray, data, count);
    }
    bool readDoubleArray(double* data, unsigned count) override {
        return Read(awCacheData::kDoubleArray, data, count);
    }
    bool writeFloatArray(const float* data, unsigned count) override {
        return Write(awCacheData::kFloatArray, data, count);
    }
    bool readInt32Array(int* data, unsigned count) override {
        return Read(awCacheData::kInt32Array, data, count);
    }
    bool writeInt32Array(const int* data, unsigned count) override {
        return Write(awCacheData::kInt32Array, data, count);
    }
    bool readFloatArray(float* data, unsigned count) override {
        return Read(awCacheData::kFloatArray, data, count);
    }
    bool writeDoubleVectorArray(const double* data, unsigned count) override {
        return Write(awCacheData::kDoubleVectorArray, data, count);
    }
    bool readDoubleVectorArray(double* data, unsigned count) override {
        return Read(awCacheData::kDoubleVectorArray, data, count);
    }
    bool writeFloatVectorArray(const float* data, unsigned count) override {
        return Write(awCacheData::kFloatVectorArray, data, count);
    }
    bool readFloatVectorArray(float* data, unsigned count) override {
        return Read(awCacheData::kFloatVectorArray, data, count);
    }
    bool writeChannelName(const IString& name) override;
    bool findChannelName(const IString& name) override;
    bool readChannelName(IString& name) override;
    bool rewind() override;
    IString extension() override;
    bool writeArray(const awCacheDataKind& kind, const void* data, unsigned count) override;
    bool readArray(const awCacheDataKind& kind, void* data, unsigned count) override;
    bool findChannel(const IString& name) override;
    bool findChannelAtTime(int time, const IString& name) override;
    bool flush() override;

    // -- For other files of chunks --

    bool writeTag(const awIffTag& type);
    bool nextTag();
    bool findTag(const awIffTag& type);
    bool writeInt32(int value);
    int readInt32();
    bool writeInt32WithTag(const awIffTag& tag, int value);
    bool readInt32WithTag(const awIffTag& tag, int& value);
    bool writebool(bool value);
    bool readbool(bool& value);
    bool writeIstring(const awIffTag& tag, const IString& text);
    bool readIstring(const awIffTag& tag, IString& text);

    // For a file that has grown since another reader opened it, which isn't used any more: spares looking
    // again at the groups that were whole by then.
    void takeIndex(awCacheFileIffIO& older);

    // The kind of file for a group's tag; with allowEmpty also for none.
    static std::unique_ptr<awIffFileOfChunks> _iffWrapper(const awIffTag& form, bool allowEmpty);

private:
    bool Write(awCacheData::awCacheDataType type, const void* data, unsigned count) {
        return writeArray(CacheDataKind(type), data, count);
    }
    bool Read(awCacheData::awCacheDataType type, void* data, unsigned count) {
        return readArray(CacheDataKind(type), data, count);
    }
    // Remembers a failure.
    bool Written(bool written);
    bool HasRoomFor(std::uint64_t size) const;
    // Finds the groups and their times once.
    void BuildIndex();
    bool EnterGroupAt(std::int64_t position);
    std::unique_ptr<awIffFileOfChunks> ChooseFile() const;

    std::unique_ptr<awIffFileOfChunks> file;
    IString fileName;
    const IString format;
    std::vector<std::pair<int, std::int64_t>> mGroups;  // times and positions, sorted
    bool mIndexed = false;
    std::int64_t mIndexEnd = 0;  // behind the last whole group that was looked at
    // Where channels stood in the last group that was searched, from its beginning. Most groups are alike.
    std::unordered_map<std::string, std::int64_t> mPlaces;
    std::vector<char> mTurned;  // for writing
};

}  // namespace fbxsdk
