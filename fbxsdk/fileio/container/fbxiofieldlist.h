// One list of records as it was parsed: which records there are, by name, and where each one's values and
// child records lie in the file's bytes. Nothing is copied and nothing is converted; child lists are parsed
// when somebody enters them. A list object is used again for the next list of its depth, so that parsing
// allocates nothing.
//
// The bytes come from outside: a list that does not fit them exactly is refused.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "fbxsdk/base/fbxlargepages.h"

namespace fbxsdk {

class FbxIOBraces;

// The bytes of a file and how to read them.
struct FbxIOSource {
    std::string_view bytes;
    bool binary = true;
    // The numbers' bytes are in the opposite order.
    bool swap = false;
    // Record headers hold 64-bit numbers.
    bool wide = false;
    // Of an ASCII file.
    const FbxIOBraces* braces = nullptr;
};

// A value: its type code and its bytes, which in a binary file may end early for the last value of a record
// only.
struct FbxIOValue {
    // 'S' for any ASCII value but an array, which is 'a'.
    char code = 'S';
    // Binary: after the code, and after the length word of a text or raw value. ASCII: the text, escapes
    // included.
    std::string_view bytes;
};

// One record.
struct FbxIOFieldInstance {
    std::string_view name;
    // Binary: the values with their codes. ASCII: all values, when they are plain ones; else they are among
    // the list's texts.
    std::string_view values;
    int valueCount = 0;
    // ASCII: the index of the first value in the list's texts.
    std::uint32_t firstText = 0;
    // Where the child records lie; 0 for a record without.
    std::uint64_t childStart = 0;
    std::uint64_t childEnd = 0;
    // The next value to read: its index and its offset in the values.
    int valueIndex = 0;
    std::uint64_t valueOffset = 0;

    bool HasChildren() const { return childStart != 0; }
    void Rewind() {
        valueIndex = 0;
        valueOffset = 0;
    }
};

// All records of one name, in file order.
struct FbxIOField {
    std::string_view name;
    // In the list's record indexes or, without any, in its records.
    std::uint32_t firstMember = 0;
    int count = 0;
    // The next one that a reader takes.
    int readCurrent = 0;
};

class FbxIOFieldList {
public:
    // Parses the records from `start` on, at most `limit` of them. `end` is the end of the enclosing record
    // or, for the outermost list, of the file: only there the closing null record must not be missing. False
    // for a list that is not sound.
    bool Parse(const FbxIOSource& source, std::uint64_t start, std::uint64_t end, bool outermost,
               std::size_t limit = SIZE_MAX);

    // An index stands for a name until the names are sorted.
    int GetFieldCount() const { return static_cast<int>(mFields.size()); }
    FbxIOField* GetField(int index);
    // Letter case aside; -1 when there is none.
    int FindField(std::string_view name);
    // Letter case aside, for who goes through all names. The current one stays the same.
    void SortFields();

    // The name being read; null when the index was none.
    void SetCurrentField(int index) { mCurrentField = index; }
    FbxIOField* GetCurrentField() { return GetField(mCurrentField); }
    // The record that a reader is at: the next unread one of the current name.
    FbxIOFieldInstance* GetCurrentInstance();
    FbxIOFieldInstance* GetInstance(const FbxIOField& field, int index);
    // Makes every record unread.
    void ResetPosition();

    // The record's next value, false after the last one.
    bool PeekValue(const FbxIOFieldInstance& record, FbxIOValue& value) const;
    bool TakeValue(FbxIOFieldInstance& record, FbxIOValue& value) const;

    // Where the list ended: after its null record, or at its closing brace.
    std::uint64_t GetEnd() const { return mEnd; }
    // Whether a hole in the file took records of the list.
    bool IsCut() const { return mIsCut; }
    // The first record in file order, null for an empty list.
    const FbxIOFieldInstance* GetFirst() const { return mRecords.empty() ? nullptr : &mRecords.front(); }

private:
    struct Run {
        std::string_view name;
        std::uint32_t first;
        std::uint32_t count;
    };
    struct Text {
        const char* begin;
        std::uint64_t size : 63;
        std::uint64_t quoted : 1;
    };

    bool BinaryParse(std::uint64_t start, std::uint64_t end, bool outermost, std::size_t limit);
    void ParseAscii(std::uint64_t start, std::uint64_t end, std::size_t limit);
    // Makes room for as many records as the bytes parsed so far let expect, so that few are moved when a long
    // list grows. Memory that stays unused is never touched.
    void ReserveRecords(std::uint64_t parsed, std::uint64_t all);
    // Turns plain values into texts, for others to follow.
    void SpellOut(FbxIOFieldInstance& record);
    // Whether the record's values are known and inside their list.
    bool CheckValues(const FbxIOFieldInstance& record) const;
    // The value's whole size with its code, 0 when it is cut or unknown. `cut` tells that the end of a text,
    // raw value or array is missing.
    std::uint64_t MeasureValue(std::string_view from, bool& cut) const;
    void IndexNames();
    // Short lists mostly have the records of each name together, and are asked for them as they are written:
    // their fields stay in this order. False for any other list.
    bool TakeRunsAsFields();

    // There may be millions: in blocks none has to move when there are more.
    class Texts {
    public:
        std::size_t GetCount() const { return mCount; }
        const Text& operator[](std::size_t index) const { return mBlocks[index / kBlock][index % kBlock]; }
        void Add(const Text& text) {
            if (mCount / kBlock == mBlocks.size()) mBlocks.emplace_back(new Text[kBlock]);
            mBlocks[mCount / kBlock][mCount % kBlock] = text;
            mCount++;
        }
        void Clear() { mCount = 0; }

    private:
        static constexpr std::size_t kBlock = 1024;
        std::vector<std::unique_ptr<Text[]>> mBlocks;
        std::size_t mCount = 0;
    };

    FbxIOSource mSource;
    std::uint64_t mEnd = 0;
    bool mIsCut = false;
    std::vector<FbxIOFieldInstance, FbxLargePageAllocator<FbxIOFieldInstance>> mRecords;
    Texts mTexts;
    std::vector<FbxIOField> mFields;
    bool mIsSorted = true;
    // Record indexes, name by name; empty while those of each name stand together.
    std::vector<std::uint32_t> mMembers;
    std::vector<Run> mRuns;
    int mCurrentField = 0;
};

}  // namespace fbxsdk
