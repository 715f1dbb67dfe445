// Writes records in the ASCII encoding: a line for each record, its child records in braces and indented by
// tabs.
#pragma once

#include <cstddef>
#include <string_view>

#include "fbxsdk/fileio/container/fbxiobinarywriter.h"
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
        std::size_t length = BeginArray(array.GetElementCount(), first);
        const char* item = static_cast<const char*>(array.data);
        for (int i = 0; i < array.count; i++, item += array.stride) {
            for (int j = 0; j < array.size; j++) {
                T value;
                std::memcpy(&value, item + static_cast<std::size_t>(j) * sizeof(T), sizeof(T));
                char* text = mOutput.Reserve(kMaxNumberLength + 2);
                char* end = FormatNumber(text, value);
                if (j + 1 < array.size || i + 1 < array.count) *end++ = ',';
                length += static_cast<std::size_t>(end - text);
                mOutput.Commit(static_cast<std::size_t>(end - text));
            }
            if (length >= kArrayLineLength) {
                mOutput.Write('\n');
                length = 0;
            }
        }
        EndArray(length);
    }

private:
    static constexpr std::size_t kArrayLineLength = 2049;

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
    void EndArray(std::size_t length);

    FbxIOOutput& mOutput;
    int mDepth = 0;
    std::size_t mWrapWidth = 120;
    std::size_t mLineLength = 0;
    std::size_t mContinuationIndent = 0;
};

}  // namespace fbxsdk
