/*
 * Reads nested chunks and groups from a file or stream: BeginGet reads and checks a header, Get
 * takes data against its size, and EndGet skips the rest and clears the header. Until then that
 * header stays current in the handle's context, and asking again repeats the answer.
 * BeginReadGroup opens a level for the chunks inside a group, and EndReadGroup skips to the
 * group's end and returns to the level around it. Where a size is missing, a marker can end the
 * group or chunk. Get and Unget keep the context's count, which the skipping relies on.
 */
#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "components/iff/flChunk.h"

namespace fbxsdk::fl {

namespace {

// The first byte is the highest: 00 00 01 02 gives 258.
std::uint64_t Number(const unsigned char* bytes, unsigned count) {
    std::uint64_t value = 0;
    while (count-- > 0)
        value = value << 8 | *bytes++;
    return value;
}

// The size as the other build has it, where sizes that aren't known are below 0.
std::int64_t DecodeSize(const FLhandle* file, const unsigned char* header) {
    // A wide header has its 8-byte size at byte 8, a narrow one its 4-byte size at byte 4. A
    // narrow size with the top bit set stands for an unknown one: 0x80000004 becomes kUnsized + 4.
    if (file->wide) return static_cast<std::int64_t>(Number(header + 8, 8));
    const std::uint64_t size = Number(header + 4, 4);
    return size < 0x80000000u ? static_cast<std::int64_t>(size)
                              : kUnsized + static_cast<std::int64_t>(size - 0x80000000u);
}

// These kinds have always been written with sizes that can't be trusted: their data ends where the next one
// of them begins.
bool GuessesItsSize(unsigned id) {
    return id == Tag("FRAM") || id == Tag("SHAP") || id == Tag("GRUP");
}

std::int64_t GuessSize(FLhandle* file) {
    unsigned char ahead[4096];
    // Room can be below 0 after padding and would be huge as an unsigned number, so it is raised
    // to 0 first.
    const std::uint64_t wanted = std::min<std::uint64_t>(
        sizeof ahead, static_cast<std::uint64_t>(std::max<std::int64_t>(Room(file), 0)));
    const unsigned size = static_cast<unsigned>(Read(file, ahead, wanted));
    Unread(file, ahead, size);
    // Every second byte is tried, as the least padding leads to even places. If the next tag
    // stands at 20, the size is 20; with none in sight it is all that was looked at, 4096 at most.
    for (unsigned at = 0; at + 4 <= size; at += 2)
        if (GuessesItsSize(static_cast<unsigned>(Number(ahead + at, 4)))) return at;
    return size;
}

// The header has to go, or the next BeginGet would answer with the refused one as if it were good.
int Refuse(FLhandle* file, unsigned code) {
    ClearHeader(file);
    return Fail(code);
}

// The marker has to agree with the size of the group that it ends.
int EndOfGroup(FLhandle* file) {
    // The group's position is behind its type, the current one behind the marker. The 4 adds the
    // type, which belongs to the size: a group's position of 12 and a marker that ends at 40 give
    // 32.
    FLcontext& group = *Enclosing(file);
    const std::int64_t measured = file->context->pos - group.pos + 4;
    if (group.size >= 0 && group.size != measured) return Refuse(file, kFLwrongEndMarker);
    if (group.size == kUnsizedFile) {
        group.size = measured;
        group.end = file->context->pos;
    }
    return kFLend;
}

// Returns the error without setting it. The room was measured in front of the header, so the
// header is taken off: with 20 left and a header of 8, a size of 12 passes and 13 doesn't.
int CheckSize(const FLhandle* file, std::int64_t size, std::int64_t room) {
    if (size >= 0) return size > room - HeaderSize(file) ? kFLbadSize : 0;
    return size <= kUnsized + 3 ? 0 : Enclosing(file) ? kFLbadSize : kFLwrongPlace;
}

// What the current header is, once it has been read.
int Answer(const FLhandle* file, unsigned* id, std::int64_t* size) {
    const FLcontext& context = *file->context;
    if (id) *id = context.id;
    if (size) *size = context.size;
    return context.key & kIsGroup ? kFLgroup : 0;
}

// Moves to the end of the padded data; behind a stream's data stands a marker.
int SkipData(FLhandle* file) {
    FLcontext& context = *file->context;
    // Nothing tells how much data such a chunk has left, so what was taken so far counts as its
    // size and the seek below covers the padding alone.
    const bool marked = context.size == kUnsizedStream;
    if (marked) context.size = context.count;
    if (context.size < 0) return Fail(IsStream(file) ? kFLbadSize : kFLunknownSize);
    const std::int64_t size = context.size;
    // The bytes already taken are off the way: a size of 5 with padding 1 and a count of 2 leaves
    // 4 to go.
    if (const int error = Seek(file, size + Padding(file, size) - context.count, 1)) return error;
    if (!marked) return 0;
    unsigned char word[4], rest[12];
    // Looks for the marker in steps of 4 bytes, which also passes over data that wasn't taken.
    while (Read(file, word, 4) == 4) {
        if (Number(word, 4) != Tag("EOVC")) continue;
        return Read(file, rest, HeaderSize(file) - 4) == HeaderSize(file) - 4 ? 0 : Fail(kFLnoEndMarker);
    }
    return Fail(kFLnoEndMarker);
}

// Behind a group that ended by a marker may stand one more.
void SkipMarker(FLhandle* file) {
    unsigned char bytes[16];
    const unsigned size = static_cast<unsigned>(Read(file, bytes, HeaderSize(file)));
    // What isn't the marker goes back for BeginGet to read. With fewer than 4 bytes the tag isn't
    // compared, since the array isn't filled that far.
    if (size < 4 || Number(bytes, 4) != Tag("EOVC")) Unread(file, bytes, size);
}

// Null unless all of the bytes came.
void* FillScratch(FLhandle* file, std::int64_t count,
                  std::uint64_t (*read)(FLhandle*, void*, std::uint64_t)) {
    // At least one byte is asked for, so that an empty read gives a pointer too and null keeps
    // meaning failure. The memory stays with the handle and is used again by the next fill or
    // BeginWrite.
    file->scratch =
        FLgrow(file->scratch, static_cast<std::size_t>(std::max<std::int64_t>(count, 1)), &file->mkeys);
    file->scratchLen = count;
    const std::uint64_t size = static_cast<std::uint64_t>(count);
    return file->scratch && read(file, file->scratch, size) == size ? file->scratch : nullptr;
}

void LeaveGroup(FLhandle* file) {
    FreeContext(file);
    ClearHeader(file);
}

// Leaves the group that is open, whose end is known. Padding may have led past it.
int LeaveSizedGroup(FLhandle* file) {
    const std::int64_t left = Room(file);
    ClearHeader(file);
    // A file also seeks back if padding led past the end, while a stream is only moved forward.
    // The level is left even if the seek fails.
    const int error = left > 0 || !IsStream(file) ? Seek(file, left, 1) : 0;
    LeaveGroup(file);
    return error;
}

}  // namespace

int BeginGet(FLhandle* file, unsigned* id, std::int64_t* size) {
    FLcontext& context = *file->context;
    // The end marker stays current, so asking again at the end of a group can't read into what
    // follows it.
    if (context.id == Tag("GEND")) return kFLend;
    if (context.id != 0) return Answer(file, id, size);
    const std::int64_t room = Room(file);
    // Padding may lead past the end.
    if (room <= 0) return kFLend;
    if (room < HeaderSize(file)) return Fail(kFLnoHeader);
    unsigned char header[16];
    if (Read(file, header, HeaderSize(file)) < HeaderSize(file)) return kFLend;
    const std::int64_t declared = DecodeSize(file, header);
    if (const int error = CheckSize(file, declared, room)) return Fail(static_cast<unsigned>(error));
    if (const int error = SetId(file, static_cast<unsigned>(Number(header, 4)), declared)) return error;
    context.key |= kGetting;

    const FLcontext* group = Enclosing(file);
    if (!group && !(context.key & kTopLevel)) return Refuse(file, kFLwrongPlace);
    // The group can't be null here: kinds with kProp lack kTopLevel, so outside a group they have
    // just been refused.
    if ((context.key & kProp) && !(group->key & kHoldsProp)) return Refuse(file, kFLstrayProp);
    if (context.id == Tag("GEND")) return EndOfGroup(file);
    if (context.id == Tag("PATH")) return Refuse(file, kFLunsupported);
    if (context.key & kIsGroup) {
        unsigned char type[4];
        if (Get(file, type, 4) < 4) {
            const unsigned error = FLerror();
            return Refuse(file, error);
        }
        context.type = static_cast<unsigned>(Number(type, 4));
    } else {
        if (GuessesItsSize(context.id)) context.size = GuessSize(file);
        // Nobody should take memory for more than there is.
        if (!IsStream(file) && context.size > file->size - context.pos) return Refuse(file, kFLcutOff);
    }
    return Answer(file, id, size);
}

int EndGet(FLhandle* file) {
    const FLcontext& context = *file->context;
    if (context.id == 0) return 0;
    const int error = context.key & kStructural ? 0 : SkipData(file);
    ClearHeader(file);
    return error;
}

// Takes at most what the chunk still has: with a size of 10 and a count of 8, a request for 4
// gives 2 bytes and sets kFLnoRoom. Callers have to compare the result with their request. A size
// below 0 sets no limit.
std::uint64_t Get(FLhandle* file, void* buffer, std::uint64_t count) {
    FLcontext& context = *file->context;
    const std::uint64_t left =
        context.size < 0
            ? kNoLength
            : static_cast<std::uint64_t>(std::max<std::int64_t>(context.size - context.count, 0));
    const bool tooMuch = count > left;
    if (tooMuch) count = left;
    const std::uint64_t read = Read(file, buffer, count);
    context.count += static_cast<std::int64_t>(read);
    if (tooMuch)
        Fail(kFLnoRoom);
    else if (read < count)
        Fail(read == 0 ? kFLnothingRead : IsStream(file) ? kFLcutOffStream : kFLcutOff);
    return read;
}

unsigned Unget(FLhandle* file, const void* bytes, unsigned count) {
    FLcontext& context = *file->context;
    if (count > context.count) {
        Fail(kFLnoRoom);
        return 0;
    }
    const unsigned given = Unread(file, bytes, count);
    context.count -= given;
    return given;
}

void* ScratchGet(FLhandle* file, std::int64_t count) {
    if (count < 0) {
        Fail(kFLbadSize);
        return nullptr;
    }
    return FillScratch(file, count, Get);
}

// With newMemory the caller owns the result and has to free it with std::free; otherwise it lies
// in the handle's scratch memory. A group gives null, but its header stays current for
// BeginReadGroup.
void* GetChunk(FLhandle* file, unsigned* id, std::int64_t* size, bool newMemory) {
    if (!Enclosing(file)) {
        Fail(kFLoutsideGroup);
        return nullptr;
    }
    std::int64_t length = 0;
    if (BeginGet(file, id, &length) != 0) return nullptr;
    if (size) *size = length;
    if (length < 0) {
        Fail(kFLbadSize);
        ClearHeader(file);
        return nullptr;
    }
    void* data = nullptr;
    if (!newMemory) {
        data = ScratchGet(file, length);
    } else if (!(data = std::malloc(static_cast<std::size_t>(std::max<std::int64_t>(length, 1))))) {
        Fail(kFLnoMemory);
    } else if (Get(file, data, static_cast<std::uint64_t>(length)) != static_cast<std::uint64_t>(length)) {
        std::free(data);
        data = nullptr;
    }
    EndGet(file);
    return data;
}

// Stops at a 0, behind a line's end, or when size - 1 bytes are there. From "abcdef" and its 0,
// calls with size 4 give "abc", "def" and an empty string; null means that no byte was left.
char* GetString(FLhandle* file, char* buffer, int size) {
    if (size < 2) return nullptr;
    const bool inChunk = file->context->id != 0;
    int length = 0;
    while (length < size - 1) {
        char& next = buffer[length];
        if ((inChunk ? Get(file, &next, 1) : Read(file, &next, 1)) == 0) break;
        if (next == '\0') return buffer;
        ++length;
        if (next == '\n' || next == '\r') break;
    }
    buffer[length] = '\0';
    return length > 0 ? buffer : nullptr;
}

int BeginReadGroup(FLhandle* file, unsigned* id, unsigned* type) {
    const bool top = !Enclosing(file);
    const int result = BeginGet(file, id, nullptr);
    if (result == 0) return kFLchunk;
    if (result == kFLnothingRead && top) {
        FLseterror(0);
        return kFLend;
    }
    if (result != kFLgroup) return result;
    if (type) *type = file->context->type;
    return NewContext(file);
}

// Groups that don't say their size are read to their end, level by level and not by a call for each: a file
// can nest them as deep as it likes.
int EndReadGroup(FLhandle* file) {
    if (!Enclosing(file)) return 0;
    const unsigned depth = file->context->depth;
    int result = 0;
    while (result == 0 && file->context->depth >= depth) {
        if (Enclosing(file)->size >= 0) {
            result = LeaveSizedGroup(file);
            continue;
        }
        const int next = BeginGet(file, nullptr, nullptr);
        if (next == 0) {
            result = EndGet(file);
        } else if (next == kFLgroup) {
            result = NewContext(file);
        } else if (next == kFLend) {
            ClearHeader(file);
            SkipMarker(file);
            LeaveGroup(file);
        } else {
            result = next;
        }
    }
    // After an error some levels can still be open. They are closed without reading, so a caller
    // is back at the level around the group in either case.
    while (file->context->depth >= depth)
        LeaveGroup(file);
    return result;
}

int SkipGroup(FLhandle* file) {
    const int error = BeginReadGroup(file, nullptr, nullptr);
    return error ? error : EndReadGroup(file);
}

// These bytes don't go into the chunk's count, as Read is handed on here and not Get.
void* BeginRead(FLhandle* file, std::int64_t count) {
    if (count < 0 || (!IsStream(file) && count > file->size - file->context->pos)) {
        Fail(kFLbadSize);
        return nullptr;
    }
    return FillScratch(file, count, Read);
}

}  // namespace fbxsdk::fl
