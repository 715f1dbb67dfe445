// Writes records in the ASCII encoding: a line for each record, its child records in braces and indented by
// tabs.
#pragma once

#include <cstddef>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "fbxsdk/fileio/container/fbxioarrays.h"
#include "fbxsdk/fileio/container/fbxionumbers.h"
#include "fbxsdk/fileio/container/fbxiooutput.h"

namespace fbxsdk {

class FbxIOAsciiWriter {
public:
    explicit FbxIOAsciiWriter(FbxIOOutput& output) : mOutput(output) {}

    // Forgets all open records and lists.
    void Reset() { mDepth = 0; }
    int GetDepth() const { return mDepth; }
    // The length from which a line goes on in the next one.
    void SetWrapWidth(std::size_t width) { mWrapWidth = width; }

    void BeginRecord(std::string_view name);
    void EndRecord() { mOutput.Write('\n'); }
    void OpenList();
    void CloseList();
    void WriteComment(std::string_view text);

    // `first` tells whether the value is its record's first.
    template <typename T>
    void WriteNumber(T value, bool first) {
        char* text = BeginNumber(first);
        EndNumber(text, FormatNumber(text + !first, value));
    }
    void WriteShortFloat(float value, bool first) {
        char* text = BeginNumber(first);
        EndNumber(text, FormatShortFloat(text + !first, value));
    }
    void WriteCharacter(char value, bool first);
    void WriteText(std::string_view text, bool first);
    void WriteRaw(std::string_view base64, bool first);

    // The elements are of type T.
    template <typename T>
    void WriteArray(const FbxIOArrayData& array, bool first) {
        std::size_t start = BeginArray(array.GetElementCount(), first);
        if (!FbxIORecentArrays::IsRemembered(array)) {
            WriteElements<T>(mOutput, array, start);
        } else {
            // The text depends on the type too, and on how long its first line is already.
            std::uint64_t form = start * 64 + kFbxIOTypeMark<T>;
            if (const std::vector<char>* known = mRecent.Find(array, form)) {
                mOutput.Write(known->data(), known->size());
            } else {
                Text text{mRecent.Take()};
                WriteElements<T>(text, array, start);
                text.entry.encoded.resize(text.used);
                mOutput.Write(text.entry.encoded.data(), text.used);
                mRecent.Add(std::move(text.entry), array, form);
            }
        }
        EndArray();
    }

private:
    static constexpr std::size_t kArrayLineLength = 2049;

    // Takes text like the output does, to keep it.
    struct Text {
        FbxIORecentArrays::Entry entry;
        std::size_t used = 0;

        char* Reserve(std::size_t size) {
            std::vector<char>& bytes = entry.encoded;
            if (bytes.size() - used < size) bytes.resize(bytes.size() * 2 + size);
            return bytes.data() + used;
        }
        void Commit(std::size_t size) { used += size; }
    };

    // `length` characters stand on the line already.
    template <typename T, typename Target>
    static void WriteElements(Target& target, const FbxIOArrayData& array, std::size_t length) {
        const char* item = static_cast<const char*>(array.data);
        for (int i = 0; i < array.count; i++, item += array.stride) {
            for (int j = 0; j < array.size; j++) {
                T value;
                std::memcpy(&value, item + static_cast<std::size_t>(j) * sizeof(T), sizeof(T));
                char* text = target.Reserve(kMaxNumberLength + 2);
                char* end = FormatNumber(text, value);
                if (j + 1 < array.size || i + 1 < array.count) *end++ = ',';
                length += static_cast<std::size_t>(end - text);
                if (j + 1 == array.size && length >= kArrayLineLength) {
                    *end++ = '\n';
                    length = 0;
                }
                target.Commit(static_cast<std::size_t>(end - text));
            }
        }
        if (length > 0) {
            *target.Reserve(1) = '\n';
            target.Commit(1);
        }
    }

    char* BeginNumber(bool first) {
        char* text = mOutput.Reserve(kMaxNumberLength + 2);
        if (!first) *text = ',';
        return text;
    }
    void EndNumber(const char* text, const char* end) {
        mOutput.Commit(static_cast<std::size_t>(end - text));
        Advance(static_cast<std::size_t>(end - text));
    }
    // Counts what was written on the line, and starts the next one when it is long enough.
    void Advance(std::size_t length) {
        mLineLength += length;
        if (mLineLength > mWrapWidth) Wrap();
    }
    void Wrap();
    void WriteEscaped(std::string_view text);
    std::size_t BeginArray(std::uint32_t elementCount, bool first);
    void EndArray();

    FbxIOOutput& mOutput;
    int mDepth = 0;
    std::size_t mWrapWidth = 120;
    std::size_t mLineLength = 0;
    std::size_t mContinuationIndent = 0;
    FbxIORecentArrays mRecent;
};

}  // namespace fbxsdk
