// Places outside the main memory where objects can put their bulk content. An object asks the peripheral of
// its document; the two global ones live as long as any manager.
#pragma once

#include <cstdint>
#include <cstdio>
#include <unordered_map>

#include "fbxsdk/base/fbxstream.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxPeripheral {
public:
    virtual ~FbxPeripheral() = default;

    virtual void Reset() = 0;
    virtual bool UnloadContentOf(FbxObject* object) = 0;
    virtual bool LoadContentOf(FbxObject* object) = 0;
    virtual bool CanUnloadContentOf(FbxObject* object) = 0;
    virtual bool CanLoadContentOf(FbxObject* object) = 0;
    virtual void InitializeConnectionsOf(FbxObject* object) = 0;
    virtual void UninitializeConnectionsOf(FbxObject* object) = 0;
};

// Lets content go and can't bring it back.
class NullPeripheral : public FbxPeripheral {
public:
    void Reset() override {}
    bool UnloadContentOf(FbxObject*) override { return true; }
    bool LoadContentOf(FbxObject*) override { return false; }
    bool CanUnloadContentOf(FbxObject* object) override { return object != nullptr; }
    bool CanLoadContentOf(FbxObject*) override { return false; }
    void InitializeConnectionsOf(FbxObject*) override {}
    void UninitializeConnectionsOf(FbxObject*) override {}
};

// A stream on a file of its own in the temporary folder, made on Open and deleted by Flush.
class FbxTempFileStream : public FbxStream {
public:
    FbxTempFileStream() = default;
    ~FbxTempFileStream() override;

    EState GetState() override;
    bool Open(void* streamData) override;
    bool Close() override;
    // Closes and deletes the file.
    bool Flush() override;
    std::size_t Write(const void* data, std::size_t size) override;
    std::size_t Read(void* buffer, std::size_t size) const override;
    int GetReaderID() const override { return -1; }
    int GetWriterID() const override { return -1; }
    void Seek(const std::int64_t& offset, const FbxFile::ESeekPos& origin) override;
    std::int64_t GetPosition() const override;
    void SetPosition(std::int64_t position) override;
    int GetError() const override { return 0; }
    void ClearError() override {}

    const char* GetFileName() const { return mFileName.Buffer(); }
    // Hands buffered bytes to the system. False when something was lost since the last time.
    bool FlushToDisk();
    // Ends the file at a position.
    bool Cut(std::int64_t position);

private:
    std::FILE* mFile = nullptr;
    bool mFlushed = false;
    FbxString mFileName;
};

// Keeps content in one temporary file, a block for each object behind a marker byte.
class TempFilePeripheral : public FbxPeripheral {
public:
    // Where an object's block starts; -1: nowhere.
    struct FbxOffloadRecord {
        std::int64_t mOffset = -1;
    };

    // Forgets everything and starts a new file.
    void Reset() override;
    bool UnloadContentOf(FbxObject* object) override;
    bool LoadContentOf(FbxObject* object) override;
    bool CanUnloadContentOf(FbxObject* object) override { return object != nullptr; }
    bool CanLoadContentOf(FbxObject* object) override { return object != nullptr; }
    void InitializeConnectionsOf(FbxObject*) override {}
    void UninitializeConnectionsOf(FbxObject*) override {}

    const char* GetFileName() const { return mStream.GetFileName(); }

private:
    // Marks the record's block as obsolete.
    bool InvalidateRecord(FbxOffloadRecord* record);
    // Write a block at the end of the file, read the one of the record.
    bool WriteBlock(FbxOffloadRecord& record, FbxObject& object);
    bool ReadBlock(const FbxOffloadRecord& record, FbxObject& object);

    FbxTempFileStream mStream;
    // By unique id, since an object may die while its content is here.
    std::unordered_map<std::uint64_t, FbxOffloadRecord> mRecords;
};

extern FbxPeripheral* NULL_PERIPHERAL;
extern FbxPeripheral* TMPFILE_PERIPHERAL;

void AllocateGlobalPeripherals();
void FreeGlobalPeripherals();

}  // namespace fbxsdk
