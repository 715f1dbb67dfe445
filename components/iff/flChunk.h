// Chunks, and groups of them, in the files of flFile.h.
//
// A chunk is an identifier, a size and its bytes; a group is a chunk that holds others. All numbers are
// big-endian. A chunk that was begun without a size gets it when it ends, or an end marker where the file
// can't seek. Reading never goes beyond the group that is open, writing never beyond the declared size.
//
// Reading: FLbgnrgroup; for each chunk FLbgnget, FLget, FLendget, or FLgetchunk; 1 is the group's end;
// FLendrgroup. Writing: FLbgnwgroup; for each chunk FLbgnput, FLput, FLendput, or FLputchunk; FLendwgroup.
// Results are 0 or a code of FLerror where nothing else is said. The functions of the build with 64-bit sizes
// are the same but for their types.
#pragma once

#include <cstdint>

#include "components/iff/flFile.h"

namespace fbxsdk {

// -- Reading. A data chunk gives 0, a group 31, the end 1 --

int FLbgnget(_FLfile* file, unsigned* id, int* size);
int FLbgnget8(_FLfile8* file, unsigned* id, std::int64_t* size);
int FLendget(_FLfile* file);
int FLendget8(_FLfile8* file);
unsigned FLget(_FLfile* file, void* buffer, unsigned count);
std::uint64_t FLget8(_FLfile8* file, void* buffer, std::uint64_t count);
unsigned FLunget(_FLfile* file, const void* bytes, unsigned count);
unsigned FLunget8(_FLfile8* file, const void* bytes, unsigned count);
// The next bytes of the chunk, in memory that the next call takes again.
void* FLsget(_FLfile* file, int count);
void* FLsget8(_FLfile8* file, std::int64_t count);
// A whole data chunk, in such memory, or in some that the caller releases with free.
void* FLgetchunk(_FLfile* file, unsigned* id, int* size);
void* FLgetchunk8(_FLfile8* file, unsigned* id, std::int64_t* size);
void* FLreadchunk(_FLfile* file, unsigned* id, int* size);
void* FLreadchunk8(_FLfile8* file, unsigned* id, std::int64_t* size);
// A text up to its zero or the end of a line, cut where the buffer ends.
char* FLgets(_FLfile* file, char* buffer, int size);
char* FLgets8(_FLfile8* file, char* buffer, int size);
// 0 when a group was entered, 32 when a data chunk comes next.
int FLbgnrgroup(_FLfile* file, unsigned* id, unsigned* type);
int FLbgnrgroup8(_FLfile8* file, unsigned* id, unsigned* type);
int FLendrgroup(_FLfile* file);
int FLendrgroup8(_FLfile8* file);
int FLskipgroup(_FLfile* file);
int FLskipgroup8(_FLfile8* file);

// -- Writing. A size below 0 isn't known yet --

int FLbgnput(_FLfile* file, unsigned id, int size);
int FLbgnput8(_FLfile8* file, unsigned id, std::int64_t size);
unsigned FLput(_FLfile* file, const void* data, unsigned count);
std::uint64_t FLput8(_FLfile8* file, const void* data, std::uint64_t count);
int FLendput(_FLfile* file);
int FLendput8(_FLfile8* file);
int FLputchunk(_FLfile* file, unsigned id, int size, const void* data);
int FLputchunk8(_FLfile8* file, unsigned id, std::int64_t size, const void* data);
// The type, big-endian, stands before the data; `size` is that of the data.
int FLputchunkTyped(_FLfile* file, unsigned id, int size, const void* data, unsigned type);
int FLputchunkTyped8(_FLfile8* file, unsigned id, std::int64_t size, const void* data, unsigned type);
// Inside a chunk with the text's end, elsewhere without it.
int FLputs(_FLfile* file, const char* text);
int FLputs8(_FLfile8* file, const char* text);
int FLbgnwgroup(_FLfile* file, unsigned id, int type);
int FLbgnwgroup8(_FLfile8* file, unsigned id, int type);
int FLendwgroup(_FLfile* file);
int FLendwgroup8(_FLfile8* file);

// -- Prepared in memory of the handle --

void* FLbgnread(_FLfile* file, int count);
void* FLbgnread8(_FLfile8* file, std::int64_t count);
void* FLbgnwrite(_FLfile* file, int count);
void* FLbgnwrite8(_FLfile8* file, std::int64_t count);
// 0 writes as much as was asked for.
int FLendwrite(_FLfile* file, int count);
int FLendwrite8(_FLfile8* file, std::int64_t count);
// A data chunk; its data may end up shorter than first said.
void* FLbgnwbchunk(_FLfile* file, unsigned id, int size);
void* FLbgnwbchunk8(_FLfile8* file, unsigned id, std::int64_t size);
int FLendwbchunk(_FLfile* file, int size);
int FLendwbchunk8(_FLfile8* file, std::int64_t size);

// -- Levels --

// Makes a header the current one, by the class of its identifier.
int FLsetid(_FLfile* file, unsigned id, int size);
int FLsetid8(_FLfile8* file, unsigned id, std::int64_t size);
int FLnewcontext(_FLfile* file);
int FLnewcontext8(_FLfile8* file);
int FLfreecontext(_FLfile* file);
int FLfreecontext8(_FLfile8* file);
_FLcontext* FLgetcontext();
_FLcontext8* FLgetcontext8();
void FLputcontext(_FLcontext* context);
void FLputcontext8(_FLcontext8* context);

// -- Marks can't be set here, and bytes can't be inserted --

int FLsetmark(_FLfile* file, int mark);
int FLsetmark8(_FLfile8* file, int mark);
int FLdelmark(_FLfile* file, int mark);
int FLdelmark8(_FLfile8* file, int mark);
int FLjmpmark(_FLfile* file, int mark);
int FLjmpmark8(_FLfile8* file, int mark);
void FLclearmarks(_FLfile* file);
void FLclearmarks8(_FLfile8* file);
void* FLinsbytes(_FLfile* file, int count);
void* FLinsbytes8(_FLfile8* file, int count);

// -- For both builds --

namespace fl {

// The sizes of chunks that don't say theirs, as the build with 64-bit sizes stores them.
inline constexpr std::int64_t kUnsized = INT64_MIN;
inline constexpr std::int64_t kUnsizedFile = kUnsized + 1;
inline constexpr std::int64_t kUnsizedStream = kUnsized + 2;
// No more groups than this inside each other where a function calls itself.
inline constexpr int kMostLevels = 1000;

constexpr unsigned Tag(const char (&text)[5]) {
    return static_cast<unsigned char>(text[0]) << 24 | static_cast<unsigned char>(text[1]) << 16 |
           static_cast<unsigned char>(text[2]) << 8 | static_cast<unsigned char>(text[3]);
}

// Classes of identifiers, in the flags of a context.
enum EClass : unsigned {
    kData = 0x10000,
    kStructural = 0x20000,
    kTopLevel = 0x40000,
    kHoldsProp = 0x80000,
    kForm = 0x100000,
    kCat = 0x200000,
    kList = 0x400000,
    kProp = 0x800000,
    kIsGroup = 0x1000000,
    kPutting = 0x20000000,
    kGetting = 0x40000000,
};

int SetId(FLhandle* file, unsigned id, std::int64_t size);
int NewContext(FLhandle* file);
void FreeContext(FLhandle* file);
// The context around the current one, or null at the top.
FLcontext* Enclosing(const FLhandle* file);
void ClearHeader(FLhandle* file);
unsigned HeaderSize(const FLhandle* file);
// The header's bytes as they stand in the file; returns their number.
unsigned EncodeHeader(const FLhandle* file, unsigned id, std::int64_t size, unsigned char (&bytes)[16]);
// The zeros behind so many bytes of the current chunk.
std::int64_t Padding(const FLhandle* file, std::int64_t count);
// What a chunk may take here, with its header.
std::int64_t Room(const FLhandle* file);

int BeginGet(FLhandle* file, unsigned* id, std::int64_t* size);
int EndGet(FLhandle* file);
std::uint64_t Get(FLhandle* file, void* buffer, std::uint64_t count);
unsigned Unget(FLhandle* file, const void* bytes, unsigned count);
void* ScratchGet(FLhandle* file, std::int64_t count);
void* GetChunk(FLhandle* file, unsigned* id, std::int64_t* size, bool newMemory);
char* GetString(FLhandle* file, char* buffer, int size);
int BeginReadGroup(FLhandle* file, unsigned* id, unsigned* type);
int EndReadGroup(FLhandle* file);
int SkipGroup(FLhandle* file);

int BeginPut(FLhandle* file, unsigned id, std::int64_t size);
std::uint64_t Put(FLhandle* file, const void* data, std::uint64_t count);
int EndPut(FLhandle* file);
int PutChunk(FLhandle* file, unsigned id, std::int64_t size, const void* data, const unsigned* type);
int PutString(FLhandle* file, const char* text);
int BeginWriteGroup(FLhandle* file, unsigned id, int type);
int EndWriteGroup(FLhandle* file);

void* BeginRead(FLhandle* file, std::int64_t count);
void* BeginWrite(FLhandle* file, std::int64_t count);
int EndWrite(FLhandle* file, std::int64_t count);
void* BeginPreparedChunk(FLhandle* file, unsigned id, std::int64_t size);
int EndPreparedChunk(FLhandle* file, std::int64_t size);

}  // namespace fl

}  // namespace fbxsdk
