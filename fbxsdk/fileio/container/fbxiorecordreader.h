// Reads records for FbxIO: holds the lists from the outermost one down to the one being read, and turns
// values into what is asked for.
//
// Texts live until their list is left; a raw block or an array lives until the next one is read from the same
// record, or the list is left.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "fbxsdk/fileio/container/fbxiofieldlist.h"
#include "fbxsdk/fileio/container/fbxiofieldzlib.h"
#include "fbxsdk/fileio/container/fbxiotextarena.h"

namespace fbxsdk {

// Where numbers go: `count` items of `size` numbers, which start `stride` numbers apart. With `clearGaps`
// what follows each item becomes 0, else it stays.
struct FbxIONumberPlaces {
    int count;
    int size;
    int stride;
    bool clearGaps;

    template <typename T>
    T* GetItem(T* first, int index) const {
        return first + std::ptrdiff_t{index} * stride;
    }
    template <typename T>
    void ClearGap(T* item) const {
        if (clearGaps) std::fill(item + size, item + stride, T());
    }
};

class FbxIORecordReader {
public:
    // Opens the outermost list; the source's bytes must stay as long as it is open. False for an unsound
    // list.
    bool Open(const FbxIOSource& source, std::uint64_t start, std::uint64_t end,
              std::size_t limit = SIZE_MAX);
    // The same within a record found by Open.
    bool OpenChildren(const FbxIOSource& source, const FbxIOFieldInstance& record);
    void Close();

    // Whether, since ForgetDamage, a hole in the file took records of any list that was entered, or any array
    // that was asked for contradicts its own count, length or checksum. What another type or an empty array
    // gives is no damage.
    bool HasDamage() const { return mHasDamage; }
    void ForgetDamage() { mHasDamage = false; }

    // Null when no list is open.
    FbxIOFieldList* GetList() const { return mDepth ? mLists[mDepth - 1].get() : nullptr; }
    FbxIOFieldInstance* GetRecord() const;

    // Enters and leaves the current record's child records. Entering gives false when there are none, and
    // sets `sound` to false when they can't be parsed.
    bool EnterBlock(bool& sound);
    // The same for a list without records.
    void EnterNothing();
    void LeaveBlock();

    // Each reads the current record's next value and goes on to the one after it; 0 or "" when there is none.
    template <typename T>
    T ReadNumber();
    char ReadCharacter();
    const char* ReadText();
    // The bytes of a raw value; null, with size 0, for any other.
    const void* ReadRaw(int& size);
    // The elements of an array of numbers, which this code stands for; a count of 0 for any other value,
    // which is not passed over then.
    template <typename T>
    const T* ReadArray(char code, int& count);

    // The numbers that the current record still holds, in one array with this code or as single values.
    template <typename T>
    int CountNumbers(char code);
    // Reads them into memory of the caller's.
    template <typename T>
    bool ReadNumbers(char code, T* to, const FbxIONumberPlaces& places);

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

    // An array value as it stands in the file.
    struct EncodedArray {
        // Binary: the bytes behind its header. ASCII: the block that holds the elements.
        std::string_view payload;
        std::size_t count = 0;
        bool compressed = false;
        // Binary: that of the stored elements.
        char code = 0;
    };

    FbxIOFieldList& PushList();
    // Makes the list the one being read, unless it is unsound.
    bool PushParsedList(std::uint64_t start, std::uint64_t end, bool outermost, std::size_t limit = SIZE_MAX);
    void PopList();
    bool TakeValue(FbxIOValue& value);
    // Keeps the buffer for the record that is being read, in place of an earlier one.
    char* KeepBuffer(Buffer buffer);
    // Whether the record's next value is an array that can be read as one with this code.
    bool PeekArray(char code, FbxIOValue& value) const;
    // Gives back what it is told, and remembers damage.
    bool NoteSound(bool isSound);
    // False for an array without elements, and for one whose bytes can't hold what it promises.
    template <typename T>
    bool MeasureArray(const FbxIOValue& value, EncodedArray& array);
    // The target's size is that of all elements.
    template <typename T>
    bool Decode(const EncodedArray& array, std::span<char> target);
    // The same for elements of another type.
    template <typename T>
    bool ConvertArray(const EncodedArray& array, T* target);
    template <typename T>
    Buffer GetDecoded(const EncodedArray& array);
    template <typename T>
    T ReadSingle();
    // Single values, which are there.
    template <typename T>
    void ReadRun(T* to, const FbxIONumberPlaces& places);
    template <typename T>
    bool ReadArrayInto(const EncodedArray& array, T* to, const FbxIONumberPlaces& places);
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
    bool mHasDamage = false;
};

}  // namespace fbxsdk
