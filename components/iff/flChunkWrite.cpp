/*
 * Writes chunks and groups in the form that the reading functions take: BeginPut writes a header,
 * Put adds counted data, and EndPut pads it and settles the size. If the size wasn't given, a file
 * gets it written into the header afterwards, while a stream gets a marker behind the data.
 * BeginWriteGroup opens a group with an unknown size, and EndWriteGroup adds the length of its
 * contents to the group's own count. BeginPreparedChunk and EndPreparedChunk take another way,
 * building header, data and padding in the handle's scratch memory and writing them in one go.
 */
#include <algorithm>
#include <cstring>

#include "components/iff/flChunk.h"

namespace fbxsdk::fl {

namespace {

// Enough for any padding, as the widest alignment mask is 7.
constexpr char kZeros[8] = {};

bool WriteAll(FLhandle* file, const void* data, std::uint64_t size) {
    return Write(file, data, size) == size;
}

bool WriteHeader(FLhandle* file, unsigned id, std::int64_t size) {
    unsigned char bytes[16];
    return WriteAll(file, bytes, EncodeHeader(file, id, size, bytes));
}

// Goes back over the chunk to its size, and returns.
int PatchSize(FLhandle* file, std::int64_t padding) {
    const std::int64_t count = file->context->count;
    // A narrow size above this would have its top bit set and be read as an unknown one.
    if (!file->wide && count > INT32_MAX) return Fail(kFLbadSize);
    unsigned char header[16];
    const unsigned ofHeader = EncodeHeader(file, 0, count, header), ofSize = ofHeader / 2;
    // With a narrow header of 8, a count of 5 and padding 1, the end is at 14. Going back 10 lands
    // on the size at 4, and behind its 4 bytes another 6 lead to 14 again.
    const std::int64_t back = count + padding + ofSize;
    if (BufferedSeek(file, -back, 1) != 0 ||
        BufferedWrite(file, header + ofHeader - ofSize, ofSize) != ofSize ||
        BufferedSeek(file, back - ofSize, 1) != 0) {
        file->failed = true;
        return Fail(kFLsystem);
    }
    return 0;
}

int EndWrittenChunk(FLhandle* file) {
    const FLcontext& context = *file->context;
    // A group isn't padded, since the chunks inside it already were.
    const bool data = (context.key & kIsGroup) == 0;
    if (context.size >= 0 && context.count != context.size) return Fail(kFLbadSize);
    const std::int64_t padding = data ? Padding(file, context.count) : 0;
    if (!WriteAll(file, kZeros, static_cast<std::uint64_t>(padding))) return Fail(kFLsystem);
    if (context.size >= 0) return 0;
    if (!IsStream(file)) return PatchSize(file, padding);
    return !data || WriteHeader(file, Tag("EOVC"), kUnsized) ? 0 : Fail(kFLsystem);
}

}  // namespace

int BeginPut(FLhandle* file, unsigned id, std::int64_t size) {
    if (const int error = SetId(file, id, size)) return error;
    FLcontext& context = *file->context;
    const FLcontext* group = Enclosing(file);
    const unsigned flags = context.key;
    const bool unsized = size < 0;
    unsigned error = 0;
    if (!group && !(flags & kTopLevel))
        error = kFLwrongPlace;
    else if ((flags & kProp) && !(group->key & kHoldsProp))
        error = kFLstrayProp;
    else if (!unsized && size > Room(file) - HeaderSize(file))
        error = kFLnoRoom;
    // Whatever size below 0 came in, the header now says how it will be completed: by a marker in
    // a stream, by PatchSize in a file.
    context.size = !unsized ? size : IsStream(file) ? kUnsizedStream : kUnsizedFile;
    if (error == 0 && !WriteHeader(file, id, context.size)) error = kFLsystem;
    if (error != 0) {
        ClearHeader(file);
        return Fail(error);
    }
    context.key |= kPutting;
    return 0;
}

std::uint64_t Put(FLhandle* file, const void* data, std::uint64_t count) {
    FLcontext& context = *file->context;
    // Nothing is written unless all of it fits, unlike Get, which takes what there is. With no
    // chunk open size and count are 0, so anything but an empty request is refused.
    if (context.size >= 0 && count > static_cast<std::uint64_t>(context.size - context.count)) {
        Fail(kFLnoRoom);
        return 0;
    }
    const std::uint64_t written = Write(file, data, count);
    context.count += static_cast<std::int64_t>(written);
    return written;
}

int EndPut(FLhandle* file) {
    const FLcontext& context = *file->context;
    if (context.id == 0) return 0;
    if (!(context.key & kPutting)) return EndGet(file);
    const int error = EndWrittenChunk(file);
    ClearHeader(file);
    return error;
}

int PutChunk(FLhandle* file, unsigned id, std::int64_t size, const void* data, const unsigned* type) {
    if (size < 0) return Fail(kFLbadSize);
    const std::uint64_t length = static_cast<std::uint64_t>(size);
    // A group's type counts as data, so it adds 4 to the size.
    if (const int error = BeginPut(file, id, size + (type ? 4 : 0))) return error;
    bool written = true;
    if (type) {
        const unsigned char bytes[4] = {
            static_cast<unsigned char>(*type >> 24), static_cast<unsigned char>(*type >> 16),
            static_cast<unsigned char>(*type >> 8), static_cast<unsigned char>(*type)};
        written = Put(file, bytes, 4) == 4;
    }
    written = written && Put(file, data, length) == length;
    // The chunk is ended even after a failed write, so that its header doesn't stay current.
    const int error = EndPut(file);
    return written ? error : Fail(kFLsystem);
}

int PutString(FLhandle* file, const char* text) {
    const std::size_t length = std::strlen(text);
    // In a chunk the closing 0 is written and counted, outside one the bare text goes out: "ab"
    // takes 3 bytes or 2.
    const bool written =
        file->context->id != 0 ? Put(file, text, length + 1) == length + 1 : WriteAll(file, text, length);
    return written ? 0 : static_cast<int>(FLerror());
}

int BeginWriteGroup(FLhandle* file, unsigned id, int type) {
    if (type < 0) return Fail(kFLbadType);
    if (const int error = BeginPut(file, id, -1)) return error;
    unsigned char bytes[16];
    EncodeHeader(file, static_cast<unsigned>(type), 0, bytes);
    if (Put(file, bytes, 4) != 4) return static_cast<int>(FLerror());
    file->context->type = static_cast<unsigned>(type);
    return NewContext(file);
}

int EndWriteGroup(FLhandle* file) {
    FLcontext* group = Enclosing(file);
    if (!group) {
        ClearHeader(file);
        return 0;
    }
    if (!(group->key & kPutting)) return EndReadGroup(file);
    // The marker goes out while the inner level is still current, so its length is part of what
    // FreeContext adds to the group's count. EndPut then closes the group with the full count.
    // Chunks inside have to be ended before this.
    if (group->size == kUnsizedStream && !WriteHeader(file, Tag("GEND"), 0)) return Fail(kFLsystem);
    FreeContext(file);
    return EndPut(file);
}

void* BeginWrite(FLhandle* file, std::int64_t count) {
    if (count < 0) {
        Fail(kFLbadSize);
        return nullptr;
    }
    // The 8 spare bytes leave room for padding. scratchLen doesn't count them, but EndWrite lets a
    // count go that far.
    file->scratch = FLgrow(file->scratch, static_cast<std::size_t>(count) + 8, &file->mkeys);
    file->scratchLen = count;
    return file->scratch;
}

int EndWrite(FLhandle* file, std::int64_t count) {
    if (count < 0 || !file->scratch || count > file->scratchLen + 8) return Fail(kFLbadSize);
    if (count == 0) count = file->scratchLen;
    if (!WriteAll(file, file->scratch, static_cast<std::uint64_t>(count))) return Fail(kFLsystem);
    file->end = file->context->pos;
    return 0;
}

void* BeginPreparedChunk(FLhandle* file, unsigned id, std::int64_t size) {
    const unsigned header = HeaderSize(file);
    unsigned error = 0;
    if (file->context->id != 0)
        error = kFLinsideChunk;
    else if (size < 0)
        error = kFLbadSize;
    else if (!Enclosing(file))
        error = kFLwrongPlace;
    else if (SetId(file, id, size) != 0)
        error = FLerror();
    else if (size + Padding(file, size) > Room(file) - header)
        error = kFLnoRoom;
    void* area = error == 0 ? BeginWrite(file, header + size) : nullptr;
    // SetId was needed for its checks and for the alignment, which ClearHeader leaves in the
    // context. EndPreparedChunk pads by it, so no other chunk should begin in between.
    ClearHeader(file);
    if (error != 0) Fail(error);
    if (!area) return nullptr;
    unsigned char bytes[16];
    std::memcpy(area, bytes, EncodeHeader(file, id, size, bytes));
    return static_cast<char*>(area) + header;
}

// A size below 0 drops the chunk with nothing written, and 0 stands for all that was prepared. A
// smaller size will do, since the size field is encoded anew; the id stays, as copying starts at
// byte 4. A size of 5 with padding 1 and a narrow header writes 14 bytes.
int EndPreparedChunk(FLhandle* file, std::int64_t size) {
    if (size < 0) return 0;
    const unsigned header = HeaderSize(file);
    const std::int64_t most = file->scratchLen - header;
    if (!file->scratch || size > most) return Fail(kFLbadSize);
    if (size == 0) size = most;
    char* area = static_cast<char*>(file->scratch);
    unsigned char bytes[16];
    EncodeHeader(file, 0, size, bytes);
    std::memcpy(area + 4, bytes + 4, header - 4);
    const std::int64_t padding = Padding(file, size), total = header + size + padding;
    std::memset(area + header + size, 0, static_cast<std::size_t>(padding));
    const int error = EndWrite(file, total);
    if (error == 0 && file->context->id != 0) file->context->count += total;
    return error;
}

}  // namespace fbxsdk::fl
