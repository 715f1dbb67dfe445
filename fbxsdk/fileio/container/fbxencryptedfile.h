// Enciphers everything from its start position on, in blocks of 16 bytes, on the way to the link below. The
// key is stored in clear in the file, in front of the enciphered part, because every reader of the format
// expects it there: this hides the content from a glance, not from anybody who wants it.
#pragma once

#include <span>

#include "fbxsdk/fileio/container/fbxchainedfile.h"
#include "fbxsdk/fileio/container/fbxcrypto.h"

namespace fbxsdk {

class FbxEncryptedFile : public FbxChainedFile {
public:
    // Takes up work where `next` stands, when it is open.
    FbxEncryptedFile(const FbxBlockCipher::Block& key, std::int64_t start, FbxChainedFile* next, EState state,
                     bool ownsNext);
    ~FbxEncryptedFile() override;

    using FbxChainedFile::Open;
    // For reading, or else for creating, reading and writing.
    bool Open(const char* path, FbxFile::EMode mode, bool binary, unsigned int cacheSize) override;
    // Writes the last block, filled up with zeros.
    bool Close() override;
    bool Flush() override;

    // Positions are those of the whole stream.
    void Seek(std::int64_t offset, FbxFile::ESeekPos origin = FbxFile::eBegin) override;
    std::int64_t Tell() const override;
    std::size_t Read(void* buffer, std::size_t size) override;
    char* ReadString(char* buffer, int maximum, bool stopAtFirstWhiteSpace = false) override;
    // The bytes placed; fewer when the file below took less.
    std::size_t Write(const void* data, std::size_t size) override;
    // Not supported: false.
    bool Truncate(std::int64_t size) override;
    bool EndOfFile() const override;

private:
    enum ETransfer { eNone, eRead, eWrite };

    std::int64_t GetBlockBoundary(std::int64_t block) const { return mStart + 16 * block; }
    std::int64_t GetNearestBlockIndex(std::int64_t position) const { return (position - mStart) / 16; }
    std::size_t GetOffsetInBlock(std::int64_t position) const { return (position - mStart) % 16; }
    void FindLastBlockIndex();
    // The position below, unless the last transfer left it there.
    void SeekToBlock(std::int64_t block, ETransfer transfer);
    // Fills the plain block with a block's content, zeros past the last one.
    void FetchBlock(std::int64_t block);
    // Writes the plain block, when it is newer than the file.
    bool FlushBlock();

    FbxBlockCipher mCipher;
    ETransfer mLastTransfer = eNone;
    std::int64_t mPosition;
    // -1 for none.
    std::int64_t mCachedBlock = -1;
    std::int64_t mLastTransferredBlock = -1;
    std::int64_t mLastBlock = -1;
    bool mDirty = false;
    FbxBlockCipher::Block mPlainBlock{};
};

}  // namespace fbxsdk
