/*
 * Puts the chunk library's functions behind file objects that can read and write chunks and
 * groups, walk through a whole file and copy groups between files. The walk is a recursion:
 * parseKernel takes one header after the other, reports leaves to the callback or handler, and
 * gives groups to ParseGroup, which enters them and calls parseKernel again. Results of the
 * library and of handlers travel back up the same path, with kFLend as the normal end. Writing
 * goes directly to the file or, while buffering, through copyToBuffer.
 */
#include "components/iff/awIffFile.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>

#include "components/iff/flEnvironment.h"

namespace fbxsdk {

namespace {

void Report(unsigned* size, std::int64_t value) {
    if (size) *size = static_cast<unsigned>(value);
}

// The bytes 0, 0, 1, 2 give 258. The first is made unsigned before the shift, since 128 or more
// moved up by 24 bits doesn't fit an int.
unsigned BigEndian(const void* bytes) {
    const unsigned char* from = static_cast<const unsigned char*>(bytes);
    return static_cast<unsigned>(from[0]) << 24 | from[1] << 16 | from[2] << 8 | from[3];
}

}  // namespace

// Static, so one for all objects of this class.
awIffFile4::BufferedGroup awIffFile4::fGroup;

// With nothing left, value and cursor stay as they were; an unmoved cursor is how the caller can
// tell.
char* awIffFile::popTbyte(unsigned char& value, unsigned& remaining, char* cursor) {
    if (remaining < 1) return cursor;
    value = static_cast<unsigned char>(*cursor);
    --remaining;
    return cursor + 1;
}

char* awIffFile::popbool(bool& value, unsigned& remaining, char* cursor) {
    if (remaining < 1) return cursor;
    unsigned char byte;
    cursor = popTbyte(byte, remaining, cursor);
    // Just 1 counts as true; 2 or 255 give false.
    value = byte == 1;
    return cursor;
}

char* awIffFile::popTuInt32(unsigned& value, unsigned& remaining, char* cursor) {
    // All or nothing: 3 remaining bytes are left where they are.
    if (remaining < 4) return cursor;
    value = BigEndian(cursor);
    remaining -= 4;
    return cursor + 4;
}

awIffFileOfChunks::~awIffFileOfChunks() {
    fl::Close(mFile, true);
}

bool awIffFileOfChunks::open(const char* name, const char* mode, long, long) {
    close();
    mFile = fl::Open(name, mode, sizeof(FLhandle), mWide);
    return mFile != nullptr;
}

// The old file is handed to the library and mFile takes whatever comes back, so after a failure
// this object has no file.
bool awIffFileOfChunks::reopen(const char* name, const char* mode) {
    mFile = fl::Reopen(name, mode, mFile, mWide);
    return mFile != nullptr;
}

bool awIffFileOfChunks::fileError() const {
    return mFile && (mFile->failed || (mFile->stream && std::ferror(mFile->stream)));
}

int awIffFileOfChunks::close() {
    if (!mFile) return -1;
    const int result = fl::Close(mFile, true);
    // Makes a second close return -1 instead of closing the same file again.
    mFile = nullptr;
    return result;
}

int awIffFileOfChunks::quickClose() {
    if (!mFile) return -1;
    const int result = fl::Close(mFile, false);
    mFile = nullptr;
    return result;
}

int awIffFileOfChunks::flush() {
    fl::FlushBuffer(mFile);
    return errno;
}

bool awIffFileOfChunks::restartAt(std::int64_t position) {
    // The open contexts and the header describe the old place, so they are dropped before the
    // move. Nothing of them is ended or completed.
    while (fl::Enclosing(mFile))
        fl::FreeContext(mFile);
    fl::ClearHeader(mFile);
    return fl::Seek(mFile, position, 0) == 0;
}

unsigned awIffFileOfChunks::read(void* buffer, unsigned count) {
    return static_cast<unsigned>(fl::Read(mFile, buffer, count));
}

unsigned awIffFileOfChunks::get(void* buffer, unsigned count) {
    return static_cast<unsigned>(fl::Get(mFile, buffer, count));
}

unsigned awIffFileOfChunks::write(const void* data, unsigned count) {
    return static_cast<unsigned>(fl::Write(mFile, data, count));
}

unsigned awIffFileOfChunks::put(const void* data, unsigned count) {
    return fsNeedToBufferData ? copyToBuffer(data, count)
                              : static_cast<unsigned>(fl::Put(mFile, data, count));
}

void* awIffFileOfChunks::insertBytes(int count) {
    return FLinsbytes(nullptr, count);
}

int awIffFileOfChunks::beginGet(awIffTag& id, unsigned* size) {
    // Starting from 0 gives the caller defined values even when no chunk was found.
    unsigned found = 0;
    std::int64_t length = 0;
    const int result = fl::BeginGet(mFile, &found, &length);
    id = awIffTag(found);
    Report(size, length);
    return result;
}

void* awIffFileOfChunks::TakeChunk(awIffTag& id, unsigned* size, bool newMemory) {
    unsigned found = 0;
    std::int64_t length = 0;
    void* data = fl::GetChunk(mFile, &found, &length, newMemory);
    id = awIffTag(found);
    Report(size, length);
    return data;
}

// The first 4 bytes of the chunk are its type: a length of 20 reports 16 and returns data + 4.
// With newMemory the allocated block therefore begins 4 bytes before the returned pointer, which
// matters to whoever frees it.
void* awIffFileOfChunks::TakeTypedChunk(awIffTag& id, unsigned* size, awIffTag* type, bool newMemory) {
    unsigned length = 0;
    char* data = static_cast<char*>(TakeChunk(id, &length, newMemory));
    // Too short to hold a type. Memory is freed here just when it was allocated for this call;
    // otherwise it isn't ours.
    if (data && length < 4) {
        if (newMemory) std::free(data);
        data = nullptr;
    }
    if (size) *size = data ? length - 4 : 0;
    if (!data) return nullptr;
    if (type) *type = awIffTag(BigEndian(data));
    return data + 4;
}

void* awIffFileOfChunks::getTypedChunk(awIffTag& id, unsigned* size, awIffTag* type) {
    return TakeTypedChunk(id, size, type, false);
}

void* awIffFileOfChunks::readTypedChunk(awIffTag& id, unsigned* size, awIffTag* type) {
    return TakeTypedChunk(id, size, type, true);
}

// Writes to the file at once, in buffering mode too, and doesn't join the chunks that wait.
int awIffFileOfChunks::putChunk(const awIffTag& id, unsigned size, const void* data) {
    return fl::PutChunk(mFile, id.value(), Size(size), data, nullptr);
}

int awIffFileOfChunks::putTypedChunk(const awIffTag& id, unsigned size, const void* data, unsigned type) {
    return fl::PutChunk(mFile, id.value(), Size(size), data, &type);
}

void* awIffFileOfChunks::beginWriteBufferedChunk(const awIffTag& id, unsigned size) {
    return fl::BeginPreparedChunk(mFile, id.value(), Size(size));
}

int awIffFileOfChunks::beginReadGroup(awIffTag& id, awIffTag& type) {
    unsigned foundId = 0, foundType = 0;
    const int result = fl::BeginReadGroup(mFile, &foundId, &foundType);
    id = awIffTag(foundId);
    type = awIffTag(foundType);
    return result;
}

int awIffFileOfChunks::putString(const char* text) {
    return putString(text, static_cast<unsigned>(std::strlen(text)));
}

int awIffFileOfChunks::putString(const char* text, unsigned length) {
    if (!fsNeedToBufferData) return fl::PutString(mFile, text);
    // Takes the terminator along: "abc" with length 3 adds 4 bytes, so text[length] must be
    // readable.
    copyToBuffer(text, length + 1);
    return 0;
}

int awIffFileOfChunks::memoryInfo(int* overhead) {
    return FLfminfo(static_cast<_FLfile*>(mFile), overhead);
}

const awIffTag& awIffFileOfChunks::getTag(IffTag index) {
    switch (index) {
        case kCat:
            return mWide ? awIffTag::kCAT8 : awIffTag::kCAT4;
        case kList:
            return mWide ? awIffTag::kLIS8 : awIffTag::kLIS4;
        // Any index other than kCat and kList gets the form tag.
        default:
            return mWide ? awIffTag::kFOR8 : awIffTag::kFOR4;
    }
}

// -- The walk over a file --

int awIffFileOfChunks::ReportLeaf(awIffTag id, std::int64_t size) {
    // The callback comes before the handler and gets the size in 64 bits. With neither, 0 lets the
    // walk go on.
    if (mCallback) return mCallback->iffLeafMethod(this, id, static_cast<std::uint64_t>(size));
    return mLeafHandler ? mLeafHandler(this, id, static_cast<unsigned>(size)) : 0;
}

int awIffFileOfChunks::ReportGroup(unsigned kind, awIffTag id, awIffTag type) {
    const bool form = (kind & (fl::kForm | fl::kProp)) != 0;
    if (mCallback) {
        form ? mCallback->iffFormMethod(this, id, type) : mCallback->iffListMethod(this, id, type);
        // The result of a callback isn't looked at, so unlike a handler it can't stop the walk at
        // a group.
        return 0;
    }
    const GroupHandler handler = form ? mFormHandler : mListHandler;
    return handler ? handler(this, id, type) : 0;
}

// The group whose header is current, with all that is in it.
int awIffFileOfChunks::ParseGroup() {
    // Bounds the recursion, however deeply the groups of a file are nested.
    if (mFile->context->depth >= fl::kMostLevels) return kFLnoRoom;
    // Taken while the group's own header is still current, before beginReadGroup goes on.
    const unsigned kind = mFile->context->key;
    awIffTag id, type;
    if (const int error = beginReadGroup(id, type)) return error;
    if (const int result = ReportGroup(kind, id, type)) return result;
    const int result = parseKernel();
    // parseKernel never returns 0. The group is ended just after kFLend; a stop or an error goes
    // up with the group still open.
    return result == kFLend ? endReadGroup() : result;
}

int awIffFileOfChunks::parseKernel() {
    while (true) {
        awIffTag id;
        std::int64_t size = 0;
        unsigned found = 0;
        int result = fl::BeginGet(mFile, &found, &size);
        id = awIffTag(found);
        if (result == kFLend) {
            // The end of a group is reported as a leaf of size 0, and the answer is ignored. The
            // end of the file gets no such report.
            ReportLeaf(awIffTag::kGEND, 0);
            return kFLend;
        }
        if (result == 0) {
            result = ReportLeaf(id, size);
            // The chunk is ended here after the handler returned 0, so a handler that lets the
            // walk go on leaves that to this line.
            if (result == 0) endGet();
        } else if (result == kFLgroup) {
            result = ParseGroup();
        } else if (result == kFLnothingRead && !fl::Enclosing(mFile)) {
            FLseterror(0);
            return kFLend;
        }
        if (result == 0) continue;
        // kFLstopped passes unchanged through each level, so a handler can end the whole walk with
        // it.
        return result == kFLend || result == kFLstopped ? result : fl::Fail(static_cast<unsigned>(result));
    }
}

// -- Copies --

void awIffFile4::initInheritance(_FLfile* file) {
    // The file held so far is closed first; from then on this object closes the one it was given.
    close();
    mFile = file;
}

// Copies one chunk or one whole group and returns 0, or kFLend when the source's current group has
// no more. For a group with two chunks the inner calls return 0, 0 and kFLend; then both groups
// are ended and the outer call returns 0.
int awIffFile4::copy(awIffFile4& source, awIffFile4& destination) {
    if (source.mFile->context->depth >= fl::kMostLevels) return kFLnoRoom;
    awIffTag id, type;
    int result = source.beginReadGroup(id, type);
    // The next item is a chunk, not a group, so it is copied in one piece.
    if (result == kFLchunk) {
        unsigned size;
        const void* data = source.getChunk(id, &size);
        return data && destination.putChunk(id, size, data) == 0 ? 0 : -1;
    }
    if (result != 0) return result;
    if (destination.beginWriteGroup(id, type) != 0) return -1;
    while ((result = copy(source, destination)) == 0) {
    }
    if (result != kFLend) return result;
    // Kept in a variable so that the source's group is ended even if ending the destination's
    // failed.
    const bool ended = destination.endWriteGroup() == 0;
    return source.endReadGroup() == 0 && ended ? 0 : -1;
}

}  // namespace fbxsdk

// Apart from the one of awIffFile4, while the waiting chunks in awIffBuffer are common to both
// classes.
awIffFile8::BufferedGroup awIffFile8::fGroup;
