// Reads records for FbxIO: holds the lists from the outermost one down to the one being read, and turns
// values into what is asked for.
//
// Texts live until their list is left; a raw block or an array lives until the next one is read from the same
// record, or the list is left.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "fbxsdk/fileio/container/fbxiofieldlist.h"
#include "fbxsdk/fileio/container/fbxiofieldzlib.h"
#include "fbxsdk/fileio/container/fbxiotextarena.h"

namespace fbxsdk {

class FbxIORecordReader {
public:
    // Opens the outermost list; the source's bytes must stay as long as it is open. False for an unsound
    // list.
    bool Open(const FbxIOSource& source, std::uint64_t start, std::uint64_t end,
              std::size_t limit = SIZE_MAX);
    // The same within a record found by Open.
    bool OpenChildren(const FbxIOSource& source, const FbxIOFieldInstance& record);
    void Close();

    // Null when no list is open.
    FbxIOFieldList* GetList() const { return mDepth ? mLists[mDepth - 1].get() : nullptr; }
    FbxIOFieldInstance* GetRecord() const;

    // Enters and leaves the current record's child records. Entering gives false when there are none, and
    // sets `sound` to false when they can't be parsed.
    bool EnterBlock(bool& sound);
    void LeaveBlock();

    // Each reads the current record's next value and goes on to the one after it; 0 or "" when there is none.
    template <typename T>
    T ReadInteger();
    template <typename T>
    T ReadReal();
    char ReadCharacter();
    const char* ReadText();
    // The bytes of a raw value; null, with size 0, for any other.
    const void* ReadRaw(int& size);
    // The elements of an array with this code; a count of 0 for any other value, which is not passed over
    // then.
    template <typename T>
    const T* ReadArray(char code, int& count);

    // A copy that ends with a NUL and lives as long as the list being read.
    const char* KeepText(std::string_view text) { return mTexts.Keep(text); }

private:
    using Buffer = std::shared_ptr<char[]>;
    struct WorkBuffer {
        std::size_t depth;
        const FbxIOFieldInstance* record;
        Buffer bytes;
    };
    // Curves share their key times: equal arrays are decoded once.
    struct Decoded {
        std::string_view encoded;
        // Of an ASCII array's elements.
        char type;
        std::size_t size;
        Buffer bytes;
    };

    FbxIOFieldList& PushList();
    void PopList();
    bool TakeValue(FbxIOValue& value);
    // Keeps the buffer for the record that is being read, in place of an earlier one.
    char* KeepBuffer(Buffer buffer);
    // Null for an array that is compressed, long or damaged.
    template <typename T>
    const T* ReadShortArray(std::string_view value, int& count);
    template <typename T>
    Buffer GetBinaryArrayValue(std::string_view value, int& count);
    template <typename T>
    Buffer GetASCIIArrayValue(std::string_view value, const FbxIOFieldInstance& record, int& count);
    // Null for an array that is none of the last ones.
    Buffer FindDecoded(std::string_view encoded, char type, std::size_t size);
    void RememberDecoded(std::string_view encoded, char type, std::size_t size, const Buffer& bytes);

    FbxIOSource mSource;
    // Lists of left depths stay for the next ones.
    std::vector<std::unique_ptr<FbxIOFieldList>> mLists;
    std::vector<FbxIOTextArena::Mark> mMarks;
    std::size_t mDepth = 0;
    FbxIOTextArena mTexts;
    // Those of the innermost list last.
    std::vector<WorkBuffer> mBuffers;
    FbxIOFieldZlib mZlib;
    // Newest first.
    std::vector<Decoded> mRecent;
};

}  // namespace fbxsdk
