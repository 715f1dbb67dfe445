// Every function of the library by its name, for headers with 32-bit sizes and, ending in 8, with 64-bit
// ones.
#include <algorithm>

#include "components/iff/flChunk.h"

namespace fbxsdk {

namespace {

// What the build with 32-bit sizes answers for one that isn't known: below 0, too.
int Narrow(std::int64_t size) {
    // The low bits keep the distance from fl::kUnsized and the top bit makes the result negative:
    // a negative size 4 above fl::kUnsized becomes 0x80000004, which is -2147483644. Known sizes
    // that are too large stop at the limit, so 3,000,000,000 becomes 2147483647.
    return size < 0 ? static_cast<int>(0x80000000u | static_cast<unsigned>(size - fl::kUnsized))
                    : static_cast<int>(std::min<std::int64_t>(size, INT32_MAX));
}

// Lends the function a 64-bit size and narrows it for the caller afterwards. The caller's pointer
// may be null. When the function stores nothing, the caller gets 0 and not the old value of the
// variable. The result type is left open because some functions answer with a code and others with
// a pointer.
template <class Function>
auto WithSize(int* size, Function function) {
    std::int64_t wide = 0;
    const auto result = function(&wide);
    if (size) *size = Narrow(wide);
    return result;
}

// Looks the mark up by its number as a node's key. A negative number becomes a large unsigned key,
// the same way as in JumpToMark.
int DeleteMark(FLhandle* file, int mark) {
    _FLnode* node = FLgetnodebytype(&file->marks, static_cast<unsigned>(mark));
    if (!node) return fl::Fail(kFLnoMark);
    FLfreenode(node);
    return 0;
}

// Never moves and never answers 0: a mark that exists gives kFLunsupported, an unknown one
// kFLnoMark.
int JumpToMark(FLhandle* file, int mark) {
    return fl::Fail(FLgetnodebytype(&file->marks, static_cast<unsigned>(mark)) ? kFLunsupported : kFLnoMark);
}

// Inserting is refused whatever the arguments are; the null result comes with kFLbadArgument.
void* InsertBytes() {
    fl::Fail(kFLbadArgument);
    return nullptr;
}

// Gives the callers a code to return. It is 0 in every case, so it says nothing about whether a
// level was there.
int FreeLevel(FLhandle* file) {
    fl::FreeContext(file);
    return 0;
}

}  // namespace

// The last argument picks the header width and has to match the type in the cast. Both handle
// types add no members to FLhandle, so the size passed here covers the whole handle.
_FLfile* FLopen(const char* name, const char* mode) {
    return static_cast<_FLfile*>(fl::Open(name, mode, sizeof(_FLfile), false));
}
_FLfile8* FLopen8(const char* name, const char* mode) {
    return static_cast<_FLfile8*>(fl::Open(name, mode, sizeof(_FLfile8), true));
}
// A negative size is raised to 0 before the conversion, which would otherwise make it enormous.
// The larger of that and the handle's own size is then used: -1 or 10 both give a plain handle
// without bytes for the caller.
_FLfile* FLsopen(const char* name, const char* mode, int size) {
    return static_cast<_FLfile*>(
        fl::Open(name, mode,
                 std::max<std::size_t>(sizeof(_FLfile), static_cast<std::size_t>(std::max(size, 0))), false));
}
_FLfile8* FLsopen8(const char* name, const char* mode, int size) {
    return static_cast<_FLfile8*>(
        fl::Open(name, mode,
                 std::max<std::size_t>(sizeof(_FLfile8), static_cast<std::size_t>(std::max(size, 0))), true));
}
// Creator and type are accepted and ignored, so this is FLopen under another signature.
_FLfile* FLopenCreatorType(const char* name, const char* mode, long, long) {
    return FLopen(name, mode);
}
_FLfile8* FLopenCreatorType8(const char* name, const char* mode, long, long) {
    return FLopen8(name, mode);
}
// The width is passed again, and the handle has to come from the build with the same width,
// because the result is cast to that type.
_FLfile* FLreopen(const char* name, const char* mode, _FLfile* file) {
    return static_cast<_FLfile*>(fl::Reopen(name, mode, file, false));
}
_FLfile8* FLreopen8(const char* name, const char* mode, _FLfile8* file) {
    return static_cast<_FLfile8*>(fl::Reopen(name, mode, file, true));
}
int FLclose(_FLfile* file) {
    return fl::Close(file, true);
}
int FLclose8(_FLfile8* file) {
    return fl::Close(file, true);
}
// Differs from FLclose only in the flag, which tells fl::Close not to end open chunks.
int FLqclose(_FLfile* file) {
    return fl::Close(file, false);
}
int FLqclose8(_FLfile8* file) {
    return fl::Close(file, false);
}
// The cast loses nothing, since fl::Read returns at most count, which already fits in 32 bits.
unsigned FLread(_FLfile* file, void* buffer, unsigned count) {
    return static_cast<unsigned>(fl::Read(file, buffer, count));
}
std::uint64_t FLread8(_FLfile8* file, void* buffer, std::uint64_t count) {
    return fl::Read(file, buffer, count);
}
// Answers either count or 0: when only part could be written, the result is 0 and not the size of
// that part.
unsigned FLwrite(_FLfile* file, const void* data, unsigned count) {
    return static_cast<unsigned>(fl::Write(file, data, count));
}
std::uint64_t FLwrite8(_FLfile8* file, const void* data, std::uint64_t count) {
    return fl::Write(file, data, count);
}
unsigned FLbufferedWrite(_FLfile* file, const void* data, unsigned count) {
    return static_cast<unsigned>(fl::BufferedWrite(file, data, count));
}
// The count has 32 bits in this build too, so larger blocks have to be split by the caller or go
// through FLwrite8.
unsigned FLbufferedWrite8(_FLfile8* file, const void* data, unsigned count) {
    return static_cast<unsigned>(fl::BufferedWrite(file, data, count));
}
// Returns nothing, so a caller learns of lost bytes from FLerror or from the handle's `failed`.
void FLflushBuffer(_FLfile* file) {
    fl::FlushBuffer(file);
}
void FLflushBuffer8(_FLfile8* file) {
    fl::FlushBuffer(file);
}
int FLflush(_FLfile* file) {
    return fl::Flush(file);
}
int FLflush8(_FLfile8* file) {
    return fl::Flush(file);
}
void FLinitializeBuffer(_FLfile* file, unsigned capacity) {
    fl::InitializeBuffer(file, capacity);
}
void FLinitializeBuffer8(_FLfile8* file, unsigned capacity) {
    fl::InitializeBuffer(file, capacity);
}
// The offset is a signed 32-bit number, so a call from the start reaches 2147483647 at most.
// Places beyond that need further seeks from the current place.
int FLseek(_FLfile* file, int offset, int whence) {
    return fl::Seek(file, offset, whence);
}
int FLseek8(_FLfile8* file, std::int64_t offset, int whence) {
    return fl::Seek(file, offset, whence);
}
int FLbufferedSeek(_FLfile* file, int offset, int whence) {
    return fl::BufferedSeek(file, offset, whence);
}
int FLbufferedSeek8(_FLfile8* file, std::int64_t offset, int whence) {
    return fl::BufferedSeek(file, offset, whence);
}
// At 5,000,000,000 this answers 705032704, so in files of 4 GB or more the result alone doesn't
// tell the place.
unsigned FLtell(const _FLfile* file) {
    return static_cast<unsigned>(file->context->pos);
}
// Bytes that still wait in the write buffer are counted, because BufferedWrite advances the
// position as soon as it stores them.
std::int64_t FLtell8(const _FLfile8* file) {
    return file->context->pos;
}
unsigned FLunread(_FLfile* file, const void* bytes, unsigned count) {
    return fl::Unread(file, bytes, count);
}
unsigned FLunread8(_FLfile8* file, const void* bytes, unsigned count) {
    return fl::Unread(file, bytes, count);
}
void FLsettmp(_FLfile* file, int on) {
    fl::SetTemporary(file, on != 0);
}
void FLsettmp8(_FLfile8* file, int on) {
    fl::SetTemporary(file, on != 0);
}
// A null handle answers 0. The result is 0 or 1, not the flag's own value.
int FListtyfile(const _FLfile* file) {
    return file && (file->root.key & fl::kTerminal) != 0;
}
int FListtyfile8(const _FLfile8* file) {
    return file && (file->root.key & fl::kTerminal) != 0;
}

// The code returned is that of fl::BeginGet. The size is stored whatever that code is, so it has
// to be checked before the size is used.
int FLbgnget(_FLfile* file, unsigned* id, int* size) {
    return WithSize(size, [&](auto* wide) { return fl::BeginGet(file, id, wide); });
}
// The caller's pointer goes straight to fl::BeginGet here, without the narrowing and the null
// check of WithSize.
int FLbgnget8(_FLfile8* file, unsigned* id, std::int64_t* size) {
    return fl::BeginGet(file, id, size);
}
int FLendget(_FLfile* file) {
    return fl::EndGet(file);
}
int FLendget8(_FLfile8* file) {
    return fl::EndGet(file);
}
unsigned FLget(_FLfile* file, void* buffer, unsigned count) {
    return static_cast<unsigned>(fl::Get(file, buffer, count));
}
std::uint64_t FLget8(_FLfile8* file, void* buffer, std::uint64_t count) {
    return fl::Get(file, buffer, count);
}
unsigned FLunget(_FLfile* file, const void* bytes, unsigned count) {
    return fl::Unget(file, bytes, count);
}
unsigned FLunget8(_FLfile8* file, const void* bytes, unsigned count) {
    return fl::Unget(file, bytes, count);
}
// The count is signed, unlike that of FLget: -1 arrives in fl::ScratchGet as -1, where FLget would
// turn it into 4294967295.
void* FLsget(_FLfile* file, int count) {
    return fl::ScratchGet(file, count);
}
void* FLsget8(_FLfile8* file, std::int64_t count) {
    return fl::ScratchGet(file, count);
}
// Sizes above 2147483647 are reported as that number, so for such chunks the size doesn't match
// the content; FLgetchunk8 gives it in full.
void* FLgetchunk(_FLfile* file, unsigned* id, int* size) {
    return WithSize(size, [&](auto* wide) { return fl::GetChunk(file, id, wide, false); });
}
void* FLgetchunk8(_FLfile8* file, unsigned* id, std::int64_t* size) {
    return fl::GetChunk(file, id, size, false);
}
// The same call as in FLgetchunk except for the last argument, and the size is narrowed in the
// same way.
void* FLreadchunk(_FLfile* file, unsigned* id, int* size) {
    return WithSize(size, [&](auto* wide) { return fl::GetChunk(file, id, wide, true); });
}
void* FLreadchunk8(_FLfile8* file, unsigned* id, std::int64_t* size) {
    return fl::GetChunk(file, id, size, true);
}
char* FLgets(_FLfile* file, char* buffer, int size) {
    return fl::GetString(file, buffer, size);
}
char* FLgets8(_FLfile8* file, char* buffer, int size) {
    return fl::GetString(file, buffer, size);
}
int FLbgnrgroup(_FLfile* file, unsigned* id, unsigned* type) {
    return fl::BeginReadGroup(file, id, type);
}
int FLbgnrgroup8(_FLfile8* file, unsigned* id, unsigned* type) {
    return fl::BeginReadGroup(file, id, type);
}
int FLendrgroup(_FLfile* file) {
    return fl::EndReadGroup(file);
}
int FLendrgroup8(_FLfile8* file) {
    return fl::EndReadGroup(file);
}
int FLskipgroup(_FLfile* file) {
    return fl::SkipGroup(file);
}
int FLskipgroup8(_FLfile8* file) {
    return fl::SkipGroup(file);
}
// Widening keeps the sign: a size of -2147483648 arrives as the same negative number and not as a
// large positive one. Negative sizes from FLbgnget aren't turned back into their 64-bit form here.
int FLbgnput(_FLfile* file, unsigned id, int size) {
    return fl::BeginPut(file, id, size);
}
int FLbgnput8(_FLfile8* file, unsigned id, std::int64_t size) {
    return fl::BeginPut(file, id, size);
}
unsigned FLput(_FLfile* file, const void* data, unsigned count) {
    return static_cast<unsigned>(fl::Put(file, data, count));
}
std::uint64_t FLput8(_FLfile8* file, const void* data, std::uint64_t count) {
    return fl::Put(file, data, count);
}
int FLendput(_FLfile* file) {
    return fl::EndPut(file);
}
int FLendput8(_FLfile8* file) {
    return fl::EndPut(file);
}
// The null stands for a chunk without a type of its own.
int FLputchunk(_FLfile* file, unsigned id, int size, const void* data) {
    return fl::PutChunk(file, id, size, data, nullptr);
}
int FLputchunk8(_FLfile8* file, unsigned id, std::int64_t size, const void* data) {
    return fl::PutChunk(file, id, size, data, nullptr);
}
// The type goes by address, so that a type of 0 still differs from none. It points to this
// function's parameter and is valid only during the call.
int FLputchunkTyped(_FLfile* file, unsigned id, int size, const void* data, unsigned type) {
    return fl::PutChunk(file, id, size, data, &type);
}
int FLputchunkTyped8(_FLfile8* file, unsigned id, std::int64_t size, const void* data, unsigned type) {
    return fl::PutChunk(file, id, size, data, &type);
}
int FLputs(_FLfile* file, const char* text) {
    return fl::PutString(file, text);
}
int FLputs8(_FLfile8* file, const char* text) {
    return fl::PutString(file, text);
}
int FLbgnwgroup(_FLfile* file, unsigned id, int type) {
    return fl::BeginWriteGroup(file, id, type);
}
int FLbgnwgroup8(_FLfile8* file, unsigned id, int type) {
    return fl::BeginWriteGroup(file, id, type);
}
int FLendwgroup(_FLfile* file) {
    return fl::EndWriteGroup(file);
}
int FLendwgroup8(_FLfile8* file) {
    return fl::EndWriteGroup(file);
}

void* FLbgnread(_FLfile* file, int count) {
    return fl::BeginRead(file, count);
}
void* FLbgnread8(_FLfile8* file, std::int64_t count) {
    return fl::BeginRead(file, count);
}
// The count here and the one for FLendwrite are separate arguments, and neither is compared with
// the other at this level.
void* FLbgnwrite(_FLfile* file, int count) {
    return fl::BeginWrite(file, count);
}
void* FLbgnwrite8(_FLfile8* file, std::int64_t count) {
    return fl::BeginWrite(file, count);
}
int FLendwrite(_FLfile* file, int count) {
    return fl::EndWrite(file, count);
}
int FLendwrite8(_FLfile8* file, std::int64_t count) {
    return fl::EndWrite(file, count);
}
void* FLbgnwbchunk(_FLfile* file, unsigned id, int size) {
    return fl::BeginPreparedChunk(file, id, size);
}
void* FLbgnwbchunk8(_FLfile8* file, unsigned id, std::int64_t size) {
    return fl::BeginPreparedChunk(file, id, size);
}
int FLendwbchunk(_FLfile* file, int size) {
    return fl::EndPreparedChunk(file, size);
}
int FLendwbchunk8(_FLfile8* file, std::int64_t size) {
    return fl::EndPreparedChunk(file, size);
}

// The size is widened with its sign, as in FLbgnput.
int FLsetid(_FLfile* file, unsigned id, int size) {
    return fl::SetId(file, id, size);
}
int FLsetid8(_FLfile8* file, unsigned id, std::int64_t size) {
    return fl::SetId(file, id, size);
}
int FLnewcontext(_FLfile* file) {
    return fl::NewContext(file);
}
int FLnewcontext8(_FLfile8* file) {
    return fl::NewContext(file);
}
// Answers 0 in every case; see FreeLevel.
int FLfreecontext(_FLfile* file) {
    return FreeLevel(file);
}
int FLfreecontext8(_FLfile8* file) {
    return FreeLevel(file);
}
// Refused before the handle is looked at, so the list of marks stays as it is.
int FLsetmark(_FLfile*, int) {
    return fl::Fail(kFLunsupported);
}
int FLsetmark8(_FLfile8*, int) {
    return fl::Fail(kFLunsupported);
}
int FLdelmark(_FLfile* file, int mark) {
    return DeleteMark(file, mark);
}
int FLdelmark8(_FLfile8* file, int mark) {
    return DeleteMark(file, mark);
}
// A failure in every case, so callers can't rely on the position having changed.
int FLjmpmark(_FLfile* file, int mark) {
    return JumpToMark(file, mark);
}
int FLjmpmark8(_FLfile8* file, int mark) {
    return JumpToMark(file, mark);
}
// Empties the list without looking at the numbers of the marks, and stores no error code itself.
void FLclearmarks(_FLfile* file) {
    FLclearlist(&file->marks);
}
void FLclearmarks8(_FLfile8* file) {
    FLclearlist(&file->marks);
}
// Neither the handle nor the count is used. Callers have to expect null.
void* FLinsbytes(_FLfile*, int) {
    return InsertBytes();
}
void* FLinsbytes8(_FLfile8*, int) {
    return InsertBytes();
}

}  // namespace fbxsdk
