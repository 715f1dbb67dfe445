/*
 * Gives random access to bytes that the link below holds as enciphered 16-byte blocks. Read and
 * Write work at mPosition on a single deciphered block, mPlainBlock; moving to another block first
 * writes the old one out if it is dirty. The link below is sought only when a transfer doesn't
 * continue the previous one. A block still pending reaches the link below through Flush, Close, a
 * seek from the end or the destructor.
 */
#include "fbxsdk/fileio/container/fbxencryptedfile.h"

#include <algorithm>
#include <cstring>

namespace fbxsdk {

namespace {

constexpr std::size_t kBlockSize = FbxBlockCipher::kBlockSize;

}  // namespace

FbxEncryptedFile::FbxEncryptedFile(const FbxBlockCipher::Block& key, std::int64_t start, FbxChainedFile* next,
                                   EState state, bool ownsNext)
    : FbxChainedFile(start, next, state, ownsNext), mCipher(key), mPosition(start) {
    // With nothing open below, the position stays at the start and no block is known; Open fills
    // these in later.
    if (!next || state == eClosed || !next->IsOpen()) return;
    mPosition = next->Tell();
    FindLastBlockIndex();
}

FbxEncryptedFile::~FbxEncryptedFile() {
    // The link below must still exist here. An owned one does, since the base destroys it after
    // this body. After Close the state is eClosed and nothing is written again.
    if (mState != eClosed) FlushBlock();
}

bool FbxEncryptedFile::Open(const char* path, FbxFile::EMode mode, bool binary, unsigned int cacheSize) {
    mPosition = mStart;
    // A block cached from an earlier file would otherwise be served as content of the new one.
    mCachedBlock = mLastTransferredBlock = mLastBlock = -1;
    mLastTransfer = eNone;
    mDirty = false;
    // Writing part of a block means reading the rest back, so every writing mode becomes one that
    // can also read.
    if (!FbxChainedFile::Open(path, mode == FbxFile::eRead ? mode : FbxFile::eWriteUpdate, binary, cacheSize))
        return false;
    FindLastBlockIndex();
    mNext->Seek(mStart);
    return true;
}

bool FbxEncryptedFile::Close() {
    // The pending block has to go down before the base closes the link below; the base closes it
    // even if that failed.
    bool written = FlushBlock();
    return FbxChainedFile::Close() && written;
}

bool FbxEncryptedFile::Flush() {
    bool written = FlushBlock();
    return FbxChainedFile::Flush() && written;
}

void FbxEncryptedFile::FindLastBlockIndex() {
    std::int64_t position = mNext->Tell();
    std::int64_t size = mNext->GetSize();
    mNext->Seek(position);
    // With a start of 32 and a size of 65, the last byte is at 64 and belongs to block 2. An empty
    // enciphered part gives -1.
    mLastBlock = size > mStart ? GetNearestBlockIndex(size - 1) : -1;
}

void FbxEncryptedFile::SeekToBlock(std::int64_t block, ETransfer transfer) {
    // After block 4 was read, the link below already stands at block 5. A change between reading
    // and writing seeks even then.
    if (mLastTransfer != transfer || mLastTransferredBlock != block - 1) mNext->Seek(GetBlockBoundary(block));
    mLastTransfer = transfer;
    mLastTransferredBlock = block;
}

void FbxEncryptedFile::FetchBlock(std::int64_t block) {
    mPlainBlock.fill(0);
    if (block > mLastBlock) return;
    SeekToBlock(block, eRead);
    FbxBlockCipher::Block enciphered{};
    // A caller's stream may hand out less at a time than it is asked for.
    std::size_t done = 0;
    while (const std::size_t got = mNext->Read(enciphered.data() + done, kBlockSize - done))
        done += got;
    mCipher.Decrypt(enciphered, mPlainBlock);
}

bool FbxEncryptedFile::FlushBlock() {
    if (!mDirty) return true;
    FbxBlockCipher::Block enciphered;
    mCipher.Encrypt(mPlainBlock, enciphered);
    SeekToBlock(mCachedBlock, eWrite);
    // Cleared before the attempt, so a block that the link below refuses is reported once and not
    // tried again.
    mDirty = false;
    if (mNext->Write(enciphered.data(), kBlockSize) != kBlockSize) {
        // How far a failed write got is unknown, so the next transfer has to seek.
        mLastTransfer = eNone;
        return false;
    }
    mLastBlock = std::max(mLastBlock, mCachedBlock);
    return true;
}

void FbxEncryptedFile::Seek(std::int64_t offset, FbxFile::ESeekPos origin) {
    if (!IsOpen()) return;
    std::int64_t target = offset;
    if (origin == FbxFile::eCurrent) target += mPosition;
    if (origin == FbxFile::eEnd) {
        // The pending block must be counted in the size. As blocks are written whole, 20 bytes
        // from a start of 0 put the end at 32.
        FlushBlock();
        target += mNext->GetSize();
    }
    // Positions before the start are in clear and none of this link's business.
    mPosition = std::max(target, mStart);
    mLastTransfer = eNone;
}

std::int64_t FbxEncryptedFile::Tell() const {
    return IsOpen() ? mPosition : 0;
}

std::size_t FbxEncryptedFile::Read(void* buffer, std::size_t size) {
    char* out = static_cast<char*>(buffer);
    std::size_t done = 0;
    while (done < size) {
        std::int64_t block = GetNearestBlockIndex(mPosition);
        std::size_t offset = GetOffsetInBlock(mPosition);
        // A new last block is readable while it is only in memory, before mLastBlock includes it.
        // Its unwritten rest reads as zeros.
        if (block > mLastBlock && !(mDirty && block == mCachedBlock)) break;
        if (block != mCachedBlock) {
            if (!FlushBlock()) break;
            FetchBlock(block);
            mCachedBlock = block;
        }
        std::size_t part = std::min(kBlockSize - offset, size - done);
        std::memcpy(out + done, mPlainBlock.data() + offset, part);
        mPosition += static_cast<std::int64_t>(part);
        done += part;
    }
    return done;
}

// Keeps the line feed and ignores the white space flag. Running out of bytes returns null, even
// though the characters read so far are in the buffer with a terminator.
char* FbxEncryptedFile::ReadString(char* buffer, int maximum, bool) {
    if (!buffer || maximum < 1) return nullptr;
    int length = 0;
    while (length < maximum - 1) {
        if (Read(buffer + length, 1) != 1) {
            buffer[length] = '\0';
            return nullptr;
        }
        if (buffer[length++] == '\n') break;
    }
    buffer[length] = '\0';
    return buffer;
}

std::size_t FbxEncryptedFile::Write(const void* data, std::size_t size) {
    if (!data) return 0;
    const char* from = static_cast<const char*>(data);
    std::size_t done = 0;
    while (done < size) {
        std::int64_t block = GetNearestBlockIndex(mPosition);
        std::size_t offset = GetOffsetInBlock(mPosition);
        std::size_t part = std::min(kBlockSize - offset, size - done);
        if (block != mCachedBlock) {
            if (!FlushBlock()) return done;
            // A part of 16 bytes covers the whole block, so its old content needn't be read. For a
            // smaller part the bytes around it must be kept.
            if (part != kBlockSize) FetchBlock(block);
            mCachedBlock = block;
        }
        std::memcpy(mPlainBlock.data() + offset, from + done, part);
        mDirty = true;
        mPosition += static_cast<std::int64_t>(part);
        done += part;
    }
    // Counts bytes placed in the plain block; whether the last block reaches the file shows only
    // in Flush or Close.
    return done;
}

bool FbxEncryptedFile::Truncate(std::int64_t) {
    return false;
}

// The end is never reported here; callers notice it when Read returns less than they asked for.
bool FbxEncryptedFile::EndOfFile() const {
    return false;
}

}  // namespace fbxsdk
