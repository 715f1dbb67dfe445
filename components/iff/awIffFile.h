// A chunk file as an object: awIffFile4 with 32-bit sizes, awIffFile8 with 64-bit ones. What the operations
// do is said in flChunk.h and flFile.h; here stand only the differences.
//
// An object holds at most one open file. Without one, only isActive, fileError, size, close and quickClose
// may be called. One thread at a time may use these files: the buffered mode and the chunk library serve all
// of them.
#pragma once

#include <cstdint>
#include <vector>

#include "components/iff/awIffParserCallback.h"
#include "components/iff/awIffTag.h"
#include "fbxsdk/base/fbximmortal.h"

namespace fbxsdk {

class awIffFile {
public:
    using GroupHandler = int (*)(awIffFile* file, awIffTag id, awIffTag type);
    using LeafHandler = int (*)(awIffFile* file, awIffTag id, unsigned size);
    enum IffTag { kForm, kCat, kList };

    awIffFile() = default;
    awIffFile(const awIffFile&) = delete;
    awIffFile& operator=(const awIffFile&) = delete;
    virtual ~awIffFile() = default;

    // -- The file --

    virtual bool open(const char* name, const char* mode, long creator = 0, long type = 0) = 0;
    virtual bool reopen(const char* name, const char* mode) = 0;
    virtual bool isActive() const = 0;
    // True once something that was written is lost.
    virtual bool fileError() const = 0;
    virtual int close() = 0;
    virtual int quickClose() = 0;
    virtual int flush() = 0;
    virtual int seek(int offset, int whence) = 0;
    virtual int tell() = 0;
    virtual unsigned size() = 0;
    virtual void setTmp(int on) = 0;
    virtual int isTtyFile() = 0;

    // -- Bytes and chunks --

    virtual unsigned read(void* buffer, unsigned count) = 0;
    virtual unsigned get(void* buffer, unsigned count) = 0;
    virtual void* beginRead(unsigned count) = 0;
    virtual unsigned unread(const void* bytes, unsigned count) = 0;
    virtual unsigned unget(const void* bytes, unsigned count) = 0;
    virtual unsigned write(const void* data, unsigned count) = 0;
    virtual unsigned put(const void* data, unsigned count) = 0;
    virtual void* beginWrite(unsigned count) = 0;
    virtual int endWrite(unsigned count) = 0;
    virtual void* insertBytes(int count) = 0;
    virtual int beginGet(awIffTag& id, unsigned* size) = 0;
    virtual int endGet() = 0;
    virtual void* sharedGet(unsigned count) = 0;
    virtual int beginPut(const awIffTag& id, unsigned size) = 0;
    virtual int endPut() = 0;
    // Begins a chunk whose size isn't known yet.
    virtual int beginPut(const awIffTag& id) = 0;
    virtual void* getChunk(awIffTag& id, unsigned* size) = 0;
    virtual void* readChunk(awIffTag& id, unsigned* size) = 0;
    virtual int putChunk(const awIffTag& id, unsigned size, const void* data) = 0;
    // The type stands before the data, which the size counts. A chunk without room for one gives null. What
    // readTypedChunk returns lies 4 bytes behind the beginning of its memory.
    virtual void* getTypedChunk(awIffTag& id, unsigned* size, awIffTag* type) = 0;
    virtual void* readTypedChunk(awIffTag& id, unsigned* size, awIffTag* type) = 0;
    virtual int putTypedChunk(const awIffTag& id, unsigned size, const void* data, unsigned type) = 0;
    virtual void* beginWriteBufferedChunk(const awIffTag& id, unsigned size) = 0;
    virtual int endWriteBufferedChunk(unsigned size) = 0;
    virtual int beginReadGroup(awIffTag& id, awIffTag& type) = 0;
    virtual int endReadGroup() = 0;
    virtual int beginWriteGroup(const awIffTag& id, const awIffTag& type) = 0;
    virtual int endWriteGroup() = 0;
    virtual int skipGroup() = 0;
    virtual char* getString(char* buffer, int size) = 0;
    virtual int putString(const char* text) = 0;
    // The length counts in the buffered mode only.
    virtual int putString(const char* text, unsigned length) = 0;
    virtual int memoryInfo(int* overhead) = 0;
    // The build's own tag for groups of a kind.
    virtual const awIffTag& getTag(IffTag index) = 0;
    virtual void setIsImage(unsigned image) = 0;
    virtual unsigned isImage() = 0;

    // Walks all that is left on this level and reports it to the callback, or to the handlers. Ends with 1,
    // or with the first other result.
    virtual int parseKernel() = 0;

    // -- The buffered mode: a group's chunks wait in memory until it ends, up to 65,536 bytes of data --

    virtual unsigned copyToBuffer(const void* data, unsigned count) = 0;
    virtual int flushBuffer(int index, bool open) = 0;
    virtual int flushBuffers(bool overflow) = 0;

    static void setBufferingMode(bool on) { fsNeedToBufferData = on; }
    static void freeBuffers();

    // -- Numbers from bytes. Nothing is taken when too few remain --

    static char* popbool(bool& value, unsigned& remaining, char* cursor);
    static char* popTbyte(unsigned char& value, unsigned& remaining, char* cursor);
    static char* popTuInt32(unsigned& value, unsigned& remaining, char* cursor);

    GroupHandler mFormHandler = nullptr;
    GroupHandler mListHandler = nullptr;
    LeafHandler mLeafHandler = nullptr;
    awIffParserCallback* mCallback = nullptr;  // wins over the handlers

protected:
    static bool fsNeedToBufferData;
};

// A chunk that waits in memory.
struct awIffBuffer {
    awIffTag tag;
    std::vector<char> data;

    static int fsIndex;           // the newest open one; -1 when there is none
    static unsigned fsTotalSize;  // of the group
    static FbxImmortal<std::vector<awIffBuffer>> fBuffers;
};

// Both kinds of files.
class awIffFileOfChunks : public awIffFile {
public:
    ~awIffFileOfChunks() override;

    bool open(const char* name, const char* mode, long creator = 0, long type = 0) override;
    bool reopen(const char* name, const char* mode) override;
    bool isActive() const override { return mFile != nullptr; }
    bool fileError() const override;
    int close() override;
    int quickClose() override;
    int flush() override;
    int seek(int offset, int whence) override { return fl::Seek(mFile, offset, whence); }
    int tell() override { return static_cast<int>(mFile->context->pos); }
    unsigned size() override { return mFile ? static_cast<unsigned>(mFile->size) : 0; }
    void setTmp(int on) override { fl::SetTemporary(mFile, on != 0); }
    int isTtyFile() override { return (mFile->root.key & fl::kTerminal) != 0; }
    unsigned read(void* buffer, unsigned count) override;
    unsigned get(void* buffer, unsigned count) override;
    void* beginRead(unsigned count) override { return fl::BeginRead(mFile, count); }
    unsigned unread(const void* bytes, unsigned count) override { return fl::Unread(mFile, bytes, count); }
    unsigned unget(const void* bytes, unsigned count) override { return fl::Unget(mFile, bytes, count); }
    unsigned write(const void* data, unsigned count) override;
    unsigned put(const void* data, unsigned count) override;
    void* beginWrite(unsigned count) override { return fl::BeginWrite(mFile, count); }
    int endWrite(unsigned count) override { return fl::EndWrite(mFile, count); }
    void* insertBytes(int count) override;
    int beginGet(awIffTag& id, unsigned* size) override;
    int endGet() override { return fl::EndGet(mFile); }
    void* sharedGet(unsigned count) override { return fl::ScratchGet(mFile, count); }
    int beginPut(const awIffTag& id, unsigned size) override;
    int endPut() override;
    int beginPut(const awIffTag& id) override;
    void* getChunk(awIffTag& id, unsigned* size) override { return TakeChunk(id, size, false); }
    void* readChunk(awIffTag& id, unsigned* size) override { return TakeChunk(id, size, true); }
    int putChunk(const awIffTag& id, unsigned size, const void* data) override;
    void* getTypedChunk(awIffTag& id, unsigned* size, awIffTag* type) override;
    void* readTypedChunk(awIffTag& id, unsigned* size, awIffTag* type) override;
    int putTypedChunk(const awIffTag& id, unsigned size, const void* data, unsigned type) override;
    void* beginWriteBufferedChunk(const awIffTag& id, unsigned size) override;
    int endWriteBufferedChunk(unsigned size) override { return fl::EndPreparedChunk(mFile, size); }
    int beginReadGroup(awIffTag& id, awIffTag& type) override;
    int endReadGroup() override { return fl::EndReadGroup(mFile); }
    int beginWriteGroup(const awIffTag& id, const awIffTag& type) override;
    int endWriteGroup() override;
    int skipGroup() override { return fl::SkipGroup(mFile); }
    char* getString(char* buffer, int size) override { return fl::GetString(mFile, buffer, size); }
    int putString(const char* text) override;
    int putString(const char* text, unsigned length) override;
    int memoryInfo(int* overhead) override;
    const awIffTag& getTag(IffTag index) override;
    void setIsImage(unsigned image) override { mImage = image; }
    unsigned isImage() override { return mImage; }
    int parseKernel() override;
    unsigned copyToBuffer(const void* data, unsigned count) override;
    int flushBuffer(int index, bool open) override;
    int flushBuffers(bool overflow) override;

    // Any place in the file, and a way back there that leaves all groups.
    std::int64_t position() const { return mFile->context->pos; }
    bool restartAt(std::int64_t position);
    // For what takes more than 32 bits.
    FLhandle* handle() const { return mFile; }

protected:
    // The group that is being collected, one for each kind of file.
    struct BufferedGroup {
        bool fInGroup = false;
        awIffTag fGroupId, fGroupType;
    };

    awIffFileOfChunks(bool wide, BufferedGroup& group) : mWide(wide), mGroup(group) {}

    FLhandle* mFile = nullptr;

private:
    // A size as the build understands it: only the smaller one has sizes that aren't known among its 32 bits.
    std::int64_t Size(unsigned size) const { return mWide ? std::int64_t{size} : static_cast<int>(size); }
    void* TakeChunk(awIffTag& id, unsigned* size, bool newMemory);
    void* TakeTypedChunk(awIffTag& id, unsigned* size, awIffTag* type, bool newMemory);
    int ReportLeaf(awIffTag id, std::int64_t size);
    int ReportGroup(unsigned kind, awIffTag id, awIffTag type);
    int ParseGroup();

    const bool mWide;
    BufferedGroup& mGroup;
    unsigned mImage = 0;
};

class awIffFile4 : public awIffFileOfChunks {
public:
    awIffFile4() : awIffFileOfChunks(false, fGroup) {}
    awIffFile4(const char* name, const char* mode, long creator = 0, long type = 0) : awIffFile4() {
        open(name, mode, creator, type);
    }
    // Takes over a file that is open already.
    void initInheritance(_FLfile* file);

    // Copies the next chunk or group. 1 when there is none on this level; anything else but 0 is a failure.
    static int copy(awIffFile4& source, awIffFile4& destination);

private:
    static BufferedGroup fGroup;
};

}  // namespace fbxsdk

class awIffFile8 : public fbxsdk::awIffFileOfChunks {
public:
    awIffFile8() : awIffFileOfChunks(true, fGroup) {}
    awIffFile8(const char* name, const char* mode, long creator = 0, long type = 0) : awIffFile8() {
        open(name, mode, creator, type);
    }

private:
    static BufferedGroup fGroup;
};
