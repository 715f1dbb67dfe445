/*
 * Passes stream operations down a chain of links until the bottom one performs them on an FbxFile.
 * A link with mNext set delegates to it through virtual calls, so a derived link below can still
 * change the bytes; a link without one uses mFile, which is either owned through mOwnedFile or
 * lent. Opening sets mState at the bottom, and the links above copy it on the way back. Until a
 * file is there, reading and writing move nothing and queries give neutral values such as 0 or an
 * empty name.
 */
#include "fbxsdk/fileio/container/fbxchainedfile.h"

#include <cstring>
#include <utility>

#include "fbxsdk/base/fbxwriteformatted.h"
#include "fbxsdk/fileio/container/fbxcachedfile.h"
#include "fbxsdk/fileio/container/fbxmemoryfile.h"

namespace fbxsdk {

// When ownsNext is false, the link below has to outlive this one, because mNext is a plain pointer
// to it.
FbxChainedFile::FbxChainedFile(std::int64_t start, FbxChainedFile* next, EState state, bool ownsNext)
    : mStart(start), mNext(next), mState(state), mOwnedNext(ownsNext ? next : nullptr) {}

// Doesn't call Close: work that a derived Close does, such as appending a checksum, needs an
// explicit call before destruction.
FbxChainedFile::~FbxChainedFile() = default;

// mFile stays null in the upper links, so the search has to go down to the bottom one.
FbxFile* FbxChainedFile::GetFile() const {
    return mNext ? mNext->GetFile() : mFile;
}

// The file object is kept even when opening failed, so that GetLastError can still ask it for the
// reason; only the state says eClosed.
bool FbxChainedFile::SetOwnFile(std::unique_ptr<FbxFile> file, bool opened, EState state) {
    mOwnedFile = std::move(file);
    mFile = mOwnedFile.get();
    mState = opened ? state : eClosed;
    return opened;
}

bool FbxChainedFile::Open(const char* path, FbxFile::EMode mode, bool binary, unsigned int cacheSize) {
    if (mNext) {
        bool opened = mNext->Open(path, mode, binary, cacheSize);
        mState = mNext->mState;
        return opened;
    }
    std::unique_ptr<FbxFile> file;
    // The size is widened to 64 bits before the multiplication, so 4194304 KiB doesn't wrap to 0.
    // A size of 64 arrives as 65536 bytes, which FbxCachedFile raises to 32 MiB.
    if (cacheSize == 0)
        file = std::make_unique<FbxFile>();
    else
        file = std::make_unique<FbxCachedFile>(std::int64_t{cacheSize} * 1024);
    bool opened = file->Open(path, mode, binary);
    return SetOwnFile(std::move(file), opened, mode == FbxFile::eRead ? eReading : eWriting);
}

bool FbxChainedFile::Open(FbxStream* stream, void* streamData, const char* mode) {
    if (mNext) {
        bool opened = mNext->Open(stream, streamData, mode);
        mState = mNext->mState;
        return opened;
    }
    auto file = std::make_unique<FbxFile>();
    bool opened = file->Open(stream, streamData, mode);
    // Positions count from the beginning of the stream, wherever it stood when it was handed over.
    if (opened) file->Seek(0, FbxFile::eBegin);
    // Any 'r' in the mode counts as reading, so "r+b" does too. "w+b" gives eStreamWriting, which
    // FbxCRCFile::Close doesn't treat as eWriting: a stream gets no checksum appended.
    return SetOwnFile(std::move(file), opened, std::strchr(mode, 'r') ? eReading : eStreamWriting);
}

bool FbxChainedFile::Open(void* address, std::size_t size) {
    if (mNext) {
        bool opened = mNext->Open(address, size);
        mState = mNext->mState;
        return opened;
    }
    auto file = std::make_unique<FbxMemoryFile>();
    bool opened = file->Open(address, size);
    // The state is eReading even if the block is written afterwards, as FbxIO does when it creates
    // in memory.
    return SetOwnFile(std::move(file), opened, eReading);
}

bool FbxChainedFile::Open(FbxFile* file) {
    if (mNext) {
        bool opened = mNext->Open(file);
        mState = mNext->mState;
        return opened;
    }
    // The lent file must not be null. Whatever file this link owned before is destroyed first.
    mOwnedFile.reset();
    mFile = file;
    switch (file->GetFileMode()) {
        case FbxFile::eRead:
            mState = eReading;
            break;
        case FbxFile::eWrite:
        case FbxFile::eWriteUpdate:
        case FbxFile::eAppend:
            mState = eWriting;
            break;
        // Any other mode counts as reading when the file is an open stream, and as closed
        // otherwise.
        default:
            mState = file->IsStream() && file->IsOpen() ? eReading : eClosed;
    }
    file->Seek(0, FbxFile::eBegin);
    return true;
}

// A lent file is flushed unless it was being read, and stays open for its owner. Closing a second
// time finds it gone and returns true.
bool FbxChainedFile::Close() {
    bool closed = true;
    if (mNext)
        closed = mNext->Close();
    else if (mOwnedFile)
        closed = mOwnedFile->Close();
    else if (mFile)
        closed = mState == eReading || mFile->Flush();
    // An owned file object stays after closing, so its last error can still be asked for.
    if (!mOwnedFile) mFile = nullptr;
    mState = eClosed;
    return closed;
}

bool FbxChainedFile::Flush() {
    if (mNext) return mNext->Flush();
    return mFile && mFile->Flush();
}

bool FbxChainedFile::IsOpen() const {
    FbxFile* file = GetFile();
    return file && file->IsOpen();
}

const char* FbxChainedFile::GetFilePathName() const {
    FbxFile* file = GetFile();
    return file ? file->GetFilePathName() : "";
}

FbxFile::EMode FbxChainedFile::GetFileMode() const {
    FbxFile* file = GetFile();
    return file ? file->GetFileMode() : FbxFile::eNone;
}

int FbxChainedFile::GetLastError() const {
    FbxFile* file = GetFile();
    return file ? file->GetLastError() : 0;
}

void FbxChainedFile::ClearError() {
    if (FbxFile* file = GetFile()) file->ClearError();
}

void FbxChainedFile::Seek(std::int64_t offset, FbxFile::ESeekPos origin) {
    if (mNext)
        mNext->Seek(offset, origin);
    else if (mFile)
        mFile->Seek(offset, origin);
}

std::int64_t FbxChainedFile::Tell() const {
    if (mNext) return mNext->Tell();
    return mFile ? mFile->Tell() : 0;
}

std::size_t FbxChainedFile::Read(void* buffer, std::size_t size) {
    if (mNext) return mNext->Read(buffer, size);
    return mFile ? mFile->Read(buffer, size) : 0;
}

char* FbxChainedFile::ReadString(char* buffer, int maximum, bool stopAtFirstWhiteSpace) {
    if (mNext) return mNext->ReadString(buffer, maximum, stopAtFirstWhiteSpace);
    return mFile ? mFile->ReadString(buffer, maximum, stopAtFirstWhiteSpace) : nullptr;
}

std::size_t FbxChainedFile::Write(const void* data, std::size_t size) {
    if (mNext) return mNext->Write(data, size);
    return mFile ? mFile->Write(data, size) : 0;
}

// The text goes out through the virtual Write, so a derived link changes it like any other bytes.
// A closed chain is refused before anything is formatted.
bool FbxChainedFile::WriteFormat(const char* format, ...) {
    if (!IsOpen()) return false;
    va_list arguments;
    va_start(arguments, format);
    bool written = WriteFormatted(
        [this](const char* text, std::size_t length) { return Write(text, length); }, format, arguments);
    va_end(arguments);
    return written;
}

bool FbxChainedFile::Truncate(std::int64_t size) {
    if (mNext) return mNext->Truncate(size);
    return mFile && mFile->Truncate(size);
}

bool FbxChainedFile::EndOfFile() const {
    if (mNext) return mNext->EndOfFile();
    return mFile && mFile->EndOfFile();
}

std::int64_t FbxChainedFile::GetSize() {
    if (mNext) return mNext->GetSize();
    return mFile ? mFile->GetSize() : 0;
}

void FbxChainedFile::GetMemoryFileInfo(void*& address, std::size_t& size) {
    if (FbxFile* file = GetFile()) file->GetMemoryFileInfo(address, size);
}

}  // namespace fbxsdk
