/*
 * Turns calls for records, values and lists into the text of an ASCII file and hands it to mOutput
 * piece by piece. A record is BeginRecord, its values, perhaps OpenList with child records and
 * CloseList, and at last EndRecord, which ends the line. mDepth sets the tabs before names and
 * closing braces, while mLineLength grows with the values until Advance breaks the line through
 * Wrap. Arrays count their lines apart, from the length that BeginArray returns.
 */
#include "fbxsdk/fileio/container/fbxioasciiwriter.h"

#include "fbxsdk/fileio/container/fbxioescapes.h"

namespace fbxsdk {

void FbxIOAsciiWriter::BeginRecord(std::string_view name) {
    mOutput.Fill('\t', static_cast<std::size_t>(mDepth));
    // Names with a character that means something to the reader stand in quotes, of which the caller may have
    // set one or both.
    bool opened = name.starts_with('"');
    bool closed = name.ends_with('"');
    bool quoted = opened || closed || name.find_first_of("@:;, \t\n\r") != std::string_view::npos;
    if (quoted && !opened) mOutput.Write('"');
    mOutput.Write(name.data(), name.size());
    if (quoted && !closed) mOutput.Write('"');
    mOutput.Write(": ", 2);
    std::size_t depth = static_cast<std::size_t>(mDepth);
    // Wrapped values are indented by this many spaces, 4 at depth 0 and 13 at depth 3. The count
    // starts there too, whatever the length of the name.
    mLineLength = mContinuationIndent = depth * depth + 4;
}

void FbxIOAsciiWriter::OpenList() {
    mOutput.Write(" {\n", 3);
    mDepth++;
}

// Needs an OpenList before it, since mDepth is turned into an unsigned count of tabs. The line end
// is left to EndRecord.
void FbxIOAsciiWriter::CloseList() {
    mDepth--;
    mOutput.Fill('\t', static_cast<std::size_t>(mDepth));
    mOutput.Write('}');
}

void FbxIOAsciiWriter::WriteComment(std::string_view text) {
    mOutput.Fill('\t', static_cast<std::size_t>(mDepth));
    if (!text.empty()) {
        mOutput.Write(';');
        // Behind a line end the rest would be read as records.
        for (const char character : text)
            mOutput.Write(character == '\n' || character == '\r' ? ' ' : character);
    }
    mOutput.Write('\n');
}

void FbxIOAsciiWriter::Wrap() {
    mOutput.Write('\n');
    mOutput.Fill(' ', mContinuationIndent);
    mLineLength = mContinuationIndent;
}

void FbxIOAsciiWriter::WriteEscaped(std::string_view text) {
    while (!text.empty()) {
        // Has to name the same characters as kEscapedCharacters: one missing here would be written
        // as it is, and one missing there would vanish, as its escape is empty.
        std::size_t plain = text.find_first_of("\"\n\r");
        if (plain == std::string_view::npos) plain = text.size();
        mOutput.Write(text.data(), plain);
        text.remove_prefix(plain);
        if (text.empty()) return;
        std::string_view escape = GetEscape(text.front());
        mOutput.Write(escape.data(), escape.size());
        text.remove_prefix(1);
    }
}

void FbxIOAsciiWriter::WriteCharacter(char value, bool first) {
    if (!first) mOutput.Write(',');
    std::string_view escape = GetEscape(value);
    WriteEscaped(std::string_view(&value, 1));
    // A quote that isn't the first value counts 7, for the comma and the 6 characters of its
    // escape.
    Advance(!first + (escape.empty() ? 1 : escape.size()));
}

void FbxIOAsciiWriter::WriteText(std::string_view text, bool first) {
    mOutput.Write(first ? "\"" : ", \"", first ? 1 : 3);
    WriteEscaped(text);
    mOutput.Write('"');
    Advance((first ? 1 : 3) + text.size() + 1);
}

void FbxIOAsciiWriter::WriteRaw(std::string_view base64, bool first) {
    mOutput.Write(first ? "\"" : ",\n \"", first ? 1 : 4);
    mOutput.Write(base64.data(), base64.size());
    mOutput.Write('"');
    mLineLength += (first ? 2 : 5) + base64.size();
}

std::size_t FbxIOAsciiWriter::BeginArray(std::uint32_t elementCount, bool first) {
    if (!first) mOutput.Write(',');
    char text[kMaxNumberLength + 4] = "*";
    char* end = FormatNumber(text + 1, elementCount);
    std::memcpy(end, " {\n", 3);
    // Leaves out the line end: 12 elements give "*12 {", which is 5, and 6 characters are written.
    std::size_t length = static_cast<std::size_t>(end + 2 - text);
    mOutput.Write(text, length + 1);
    std::size_t tabs = static_cast<std::size_t>(mDepth) + 1;
    mOutput.Fill('\t', tabs);
    mOutput.Write("a: ", 3);
    return mLineLength + length + tabs + 3;
}

void FbxIOAsciiWriter::EndArray() {
    mOutput.Fill('\t', static_cast<std::size_t>(mDepth));
    mOutput.Write("} ", 2);
    mLineLength = 2;
}

}  // namespace fbxsdk
