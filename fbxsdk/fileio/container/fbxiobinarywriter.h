// Writes records in the binary encoding. A record's header says where the record ends and how long its values
// are, so it is completed when the next record of its list begins or the list is closed.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

#include "fbxsdk/fileio/container/fbxioarrays.h"
#include "fbxsdk/fileio/container/fbxiobytes.h"
#include "fbxsdk/fileio/container/fbxiofieldzlib.h"
#include "fbxsdk/fileio/container/fbxiooutput.h"
#include "fbxsdk/fileio/container/fbxiotexts.h"

namespace fbxsdk {

class FbxIOBinaryWriter {
public:
    // `wide` stands for 64-bit record headers.
    FbxIOBinaryWriter(FbxIOOutput& output, FbxStatus& status, bool wide)
        : mOutput(output), mStatus(status), mWide(wide) {
        Reset();
    }

    // Forgets all open records and lists.
    void Reset() { mLevels.assign(1, Level()); }
    // Lists open within the top-level one.
    std::size_t GetDepth() const { return mLevels.size() - 1; }

    void BeginRecord(std::string_view name);
    void OpenList() { mLevels.emplace_back(); }
    // Ends the innermost list with its null record; the top-level one stays open for another.
    void CloseList();

    template <typename T>
    void WriteValue(char code, T value) {
        char* to = mOutput.Reserve(1 + sizeof(T));
        *to = code;
        StoreNumber(to + 1, value);
        mOutput.Commit(1 + sizeof(T));
        CountValue(1 + sizeof(T));
    }
    void WriteText(std::string_view text);
    void WriteTexts(const FbxIOTexts& texts);
    // The head of a raw value, whose bytes the caller writes to the output.
    void BeginRaw(std::uint32_t size);
    // Level below 0 for no compression. False when compressing failed.
    bool WriteArray(char code, const FbxIOArrayData& array, int compressLevel);

private:
    struct Level {
        // Where the open record's header stands, -1 for none.
        std::int64_t record = -1;
        std::uint64_t valueCount = 0;
        std::uint64_t valueSize = 0;
    };
    void CountValue(std::uint64_t bytes, std::uint64_t count = 1) {
        mLevels.back().valueCount += count;
        mLevels.back().valueSize += bytes;
    }
    char* StoreHeaderNumber(char* to, std::uint64_t value);
    void CompleteLastRecord();
    void WritePacked(const FbxIOArrayData& array);
    // The number of bytes written, 0 after a failure.
    std::uint32_t WriteCompressed(const FbxIOArrayData& array, int level);

    FbxIOOutput& mOutput;
    FbxStatus& mStatus;
    bool mWide;
    std::vector<Level> mLevels;
    FbxIOFieldZlib mZlib;
    FbxIORecentArrays mRecent;
};

}  // namespace fbxsdk
