/*
 * Serves file calls from a block of memory through a pointer, a size and a position. The writable
 * class adds the block's capacity and shares the reading code, so mData has to follow mBlock
 * whenever the block moves. Everything relies on the position never passing the size. Closing only
 * forgets the block, so its address has to be fetched before.
 */
#include "fbxsdk/fileio/container/fbxmemoryfile.h"

#include <algorithm>
#include <cstring>
#include <new>

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {

FbxReadOnlyMemoryFile::~FbxReadOnlyMemoryFile() {
    FbxReadOnlyMemoryFile::Close();
}

bool FbxReadOnlyMemoryFile::Open(const void* address, std::size_t size) {
    if (!address) return false;
    mData = static_cast<const char*>(address);
    mSize = size;
    mPosition = 0;
    mIsOpen = true;
    mMode = eRead;
    return true;
}

bool FbxReadOnlyMemoryFile::Open(const char*, EMode, bool) {
    return false;
}

bool FbxReadOnlyMemoryFile::Open(FbxStream*, void*, const char*) {
    return false;
}

bool FbxReadOnlyMemoryFile::Close() {
    mData = nullptr;
    mSize = mPosition = 0;
    mIsOpen = false;
    mMode = eNone;
    return true;
}

void FbxReadOnlyMemoryFile::Seek(std::int64_t offset, ESeekPos origin) {
    std::int64_t size = static_cast<std::int64_t>(mSize);
    std::int64_t base = origin == eBegin ? 0 : origin == eCurrent ? Tell() : size;
    // Compared before adding, so that a huge offset can't overflow. With size 10 and position 4,
    // an offset of 100 from the current place exceeds 6 and gives 10; -20 gives -16, which becomes
    // 0.
    std::int64_t target = offset > size - base ? size : base + offset;
    mPosition = static_cast<std::size_t>(std::max<std::int64_t>(target, 0));
}

std::int64_t FbxReadOnlyMemoryFile::Tell() const {
    return static_cast<std::int64_t>(mPosition);
}

std::size_t FbxReadOnlyMemoryFile::Read(void* buffer, std::size_t size) {
    // The subtraction is unsigned and would wrap if the position could pass the size.
    std::size_t part = std::min(size, mSize - mPosition);
    if (part) std::memcpy(buffer, mData + mPosition, part);
    mPosition += part;
    return part;
}

char* FbxReadOnlyMemoryFile::ReadString(char* buffer, int maximum, bool stopAtBlank) {
    if (!buffer || maximum < 1 || mPosition >= mSize) return nullptr;
    int length = 0;
    // One character is left for the terminator. A blank isn't consumed: "ab cd" gives "ab", and
    // the next call that stops at blanks gives an empty text without moving on, until the caller
    // skips the blank.
    while (length < maximum - 1 && mPosition < mSize) {
        char character = mData[mPosition];
        if (stopAtBlank && character == ' ') break;
        buffer[length++] = character;
        mPosition++;
        if (character == '\n') break;
    }
    buffer[length] = '\0';
    return buffer;
}

std::size_t FbxReadOnlyMemoryFile::Write(const void*, std::size_t) {
    return 0;
}

bool FbxReadOnlyMemoryFile::Truncate(std::int64_t) {
    return false;
}

bool FbxReadOnlyMemoryFile::EndOfFile() const {
    return mPosition >= mSize;
}

std::int64_t FbxReadOnlyMemoryFile::GetSize() {
    return static_cast<std::int64_t>(mSize);
}

bool FbxReadOnlyMemoryFile::Flush() {
    return IsOpen();
}

bool FbxMemoryFile::Open(void* address, std::size_t size) {
    // The class has to be named here: a plain call with a const address would reach the override
    // that refuses it.
    if (!FbxReadOnlyMemoryFile::Open(static_cast<const void*>(address), size)) return false;
    mBlock = static_cast<char*>(address);
    mCapacity = size;
    mMode = eWriteUpdate;
    return true;
}

bool FbxMemoryFile::Open(const void*, std::size_t) {
    return false;
}

bool FbxMemoryFile::Close() {
    mBlock = nullptr;
    mCapacity = 0;
    return FbxReadOnlyMemoryFile::Close();
}

std::size_t FbxMemoryFile::Write(const void* data, std::size_t size) {
    if (!IsOpen() || !data || size == 0) return 0;
    std::size_t end = mPosition + size;
    // The sum wrapped around.
    if (end < mPosition) return 0;
    if (end > mCapacity) {
        // Room to spare, so that many small writes don't copy the block each time.
        std::size_t capacity = std::max(end, mCapacity + mCapacity / 2);
        try {
            // With a capacity of 100, a write that ends at 101 asks for 150 bytes and one that
            // ends at 400 for 400. If this throws, no member has changed yet.
            mBlock = static_cast<char*>(FbxRealloc(mBlock, capacity));
        } catch (const std::bad_alloc&) {
            return 0;
        }
        mData = mBlock;
        mCapacity = capacity;
    }
    std::memcpy(mBlock + mPosition, data, size);
    mPosition = end;
    // Overwriting inside the file doesn't change its size.
    mSize = std::max(mSize, end);
    return size;
}

bool FbxMemoryFile::Truncate(std::int64_t size) {
    if (!IsOpen() || size < 0 || static_cast<std::size_t>(size) > mSize) return false;
    mSize = static_cast<std::size_t>(size);
    mPosition = std::min(mPosition, mSize);
    return true;
}

void FbxMemoryFile::GetMemoryFileInfo(void*& address, std::size_t& size) {
    // After a write that grew the block this can differ from the address given to Open.
    address = mBlock;
    size = mSize;
}

}  // namespace fbxsdk
