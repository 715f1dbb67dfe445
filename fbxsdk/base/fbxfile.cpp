/*
 * Sends each file operation either to a C stdio file or to a caller's stream. The two Open methods
 * decide which by setting mIsStream, and the other operations check mIsOpen before they touch
 * mFilePtr or mStreamPtr. Close ends the use and, for a disk file, also resets the pointer, mode
 * and name, after which the object can be opened again.
 */
#include "fbxsdk/base/fbxfile.h"

#include <cctype>
#include <cstdarg>

#include <unistd.h>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxstream.h"
#include "fbxsdk/base/fbxwriteformatted.h"

namespace fbxsdk {
namespace {

// Null for a mode that opens nothing.
const char* StdioMode(FbxFile::EMode mode, bool binary) {
    // The row is the mode less 1 and the column is the binary flag: eAppend as text is row 4,
    // column 0, "at".
    static constexpr const char* kModes[][2] = {
        {"rt", "rb"}, {"r+t", "r+b"}, {"wt", "wb"}, {"w+t", "w+b"}, {"at", "ab"}};
    return mode < FbxFile::eRead || mode > FbxFile::eAppend ? nullptr : kModes[mode - 1][binary];
}

// Skips white space and reads up to maximum - 1 characters of the word behind it.
char* ReadWord(char* buffer, int maximum, std::FILE* file) {
    // Checked before reading, so a buffer without room for a character and the final zero consumes
    // nothing.
    if (maximum < 2) return nullptr;
    int c = std::getc(file);
    while (c != EOF && std::isspace(c))
        c = std::getc(file);
    int length = 0;
    while (c != EOF && !std::isspace(c) && length < maximum - 1) {
        buffer[length++] = char(c);
        c = std::getc(file);
    }
    // The character that ended the word stays in the file. A long word comes in pieces: with a
    // maximum of 4, "abcdef" gives "abc" and then "def".
    if (c != EOF) std::ungetc(c, file);
    buffer[length] = '\0';
    return length > 0 ? buffer : nullptr;
}

}  // namespace

FbxFile::~FbxFile() {
    // Derived parts are gone by now, so only this class's Close can run; a derived class with more
    // to finish must close in its own destructor. A stream still open is closed here too and has
    // to outlive this object.
    FbxFile::Close();
}

bool FbxFile::Open(const char* path, EMode mode, bool binary) {
    const char* stdioMode = StdioMode(mode, binary);
    if (mIsOpen || !path || !stdioMode) return false;
    // Whoever opens a pipe may wait for ever.
    if (mode == eRead && !FbxFileUtils::IsFile(path)) return false;
    if (FbxPathUtils::Exist(path)) return false;
    std::FILE* file = std::fopen(path, stdioMode);
    if (!file) return false;
    // Members change only once the file is open, so a failed attempt leaves the object closed and
    // ready for another.
    mFilePtr = file;
    mIsOpen = true;
    mIsStream = false;
    mMode = mode;
    mFileName = path;
    return true;
}

// The mode text is ignored, and mMode and mFileName aren't set, so a stream has no mode or path to
// report.
bool FbxFile::Open(FbxStream* stream, void* streamData, const char*) {
    if (mIsOpen || !stream) return false;
    mStreamPtr = stream;
    mIsStream = true;
    mIsOpen = stream->Open(streamData);
    return mIsOpen;
}

bool FbxFile::Close() {
    if (!mIsOpen) return true;
    mIsOpen = false;
    if (mIsStream) return mStreamPtr->Close();
    bool isGood = true;
    if (mFilePtr) {
        // A write that failed earlier has lost data, even when the rest goes out well.
        const bool hasFailed = mMode != eRead && std::ferror(mFilePtr);
        // The error flag had to be read before, because fclose releases the file. fclose stands
        // first in the condition so that it runs even after a failed write.
        isGood = std::fclose(mFilePtr) == 0 && !hasFailed;
    }
    mFilePtr = nullptr;
    mMode = eNone;
    mFileName.Clear();
    return isGood;
}

void FbxFile::Seek(std::int64_t offset, ESeekPos origin) {
    if (!mIsOpen) return;
    if (mIsStream) {
        mStreamPtr->Seek(offset, origin);
    } else if (mFilePtr) {
        // The ESeekPos values are passed on as SEEK_SET, SEEK_CUR and SEEK_END. A failed seek
        // isn't reported; only Tell shows it.
        fseeko(mFilePtr, offset, origin);
    }
}

std::int64_t FbxFile::Tell() const {
    if (!mIsOpen) return 0;
    if (mIsStream) return mStreamPtr->GetPosition();
    return mFilePtr ? ftello(mFilePtr) : 0;
}

std::size_t FbxFile::Read(void* buffer, std::size_t size) {
    if (!mIsOpen) return 0;
    if (mIsStream) return mStreamPtr->Read(buffer, size);
    return mFilePtr ? std::fread(buffer, 1, size, mFilePtr) : 0;
}

char* FbxFile::ReadString(char* buffer, int maximum, bool stopAtFirstWhiteSpace) {
    if (!mIsOpen) return nullptr;
    if (mIsStream) return mStreamPtr->ReadString(buffer, maximum, stopAtFirstWhiteSpace);
    if (!mFilePtr) return nullptr;
    return stopAtFirstWhiteSpace ? ReadWord(buffer, maximum, mFilePtr)
                                 : FbxFileUtils::FGets(buffer, maximum, mFilePtr);
}

std::size_t FbxFile::Write(const void* data, std::size_t size) {
    if (!mIsOpen) return 0;
    if (mIsStream) return mStreamPtr->Write(data, size);
    return mFilePtr ? std::fwrite(data, 1, size, mFilePtr) : 0;
}

bool FbxFile::WriteFormat(const char* format, ...) {
    if (!mIsOpen) return false;
    va_list arguments;
    va_start(arguments, format);
    // The text goes through the virtual Write, so a derived class that overrides Write receives
    // formatted output as well.
    const bool isWritten = WriteFormatted(
        [this](const char* text, std::size_t length) { return Write(text, length); }, format, arguments);
    va_end(arguments);
    return isWritten;
}

// For disk files only. The position doesn't move: writing on from beyond the new end leaves a gap
// that reads as zeros.
bool FbxFile::Truncate(std::int64_t size) {
    // What is still buffered would land behind the new end.
    return mIsOpen && mFilePtr && std::fflush(mFilePtr) == 0 && ftruncate(fileno(mFilePtr), size) == 0;
}

// Turns true only after a read has run into the end: reading exactly 10 bytes of a 10-byte file
// still leaves it false.
bool FbxFile::EndOfFile() const {
    return mIsOpen && mFilePtr && std::feof(mFilePtr) != 0;
}

// Measures by seeking to the end and back, so buffered writes count. On a disk file the seeks also
// clear the end-of-file mark.
std::int64_t FbxFile::GetSize() {
    if (!mIsOpen) return 0;
    const std::int64_t position = Tell();
    Seek(0, eEnd);
    const std::int64_t size = Tell();
    Seek(position, eBegin);
    return size;
}

void FbxFile::GetMemoryFileInfo(void*&, std::size_t&) {}

bool FbxFile::Flush() {
    if (!mIsOpen) return false;
    if (mIsStream) return mStreamPtr->Flush();
    return mFilePtr && std::fflush(mFilePtr) == 0;
}

int FbxFile::GetLastError() const {
    if (!mIsOpen) return 0;
    if (mIsStream) return mStreamPtr->GetError();
    return mFilePtr ? std::ferror(mFilePtr) : 0;
}

void FbxFile::ClearError() {
    if (!mIsOpen) return;
    if (mIsStream) {
        mStreamPtr->ClearError();
    } else if (mFilePtr) {
        // This clears the end-of-file mark as well. Close judges earlier writes by the same error
        // flag, so a failure cleared here no longer makes Close return false.
        std::clearerr(mFilePtr);
    }
}

}  // namespace fbxsdk
