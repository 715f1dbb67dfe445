// The files of the chunk library: opened by name, read and written through a handle with a write buffer. The
// chunks in them are flChunk.h's affair.
//
// There are two builds of everything, for headers with 32-bit and with 64-bit sizes; the names of the second
// end in 8. Both take files of any length. A handle lives from its opening to FLclose or FLqclose. Functions
// that fail leave a code in FLerror. One thread at a time may use the library.
#pragma once

#include <cstdint>
#include <cstdio>

#include "components/iff/flNode.h"

namespace fbxsdk {

// One level of nesting: where the reading or writing stands in a group, or at the top of the file.
struct FLcontext : _FLnode {  // the key holds flags
    unsigned id;              // of the chunk or group whose header is current; 0 for none
    std::int64_t size;        // as declared; below 0 while it isn't known
    unsigned type;            // of a group
    std::int64_t count;       // bytes of the current chunk that were read or written
    std::int64_t pos;
    std::int64_t align;  // 1, 3 or 7
    unsigned depth;
    std::int64_t end;  // of the group that is open here
    void* props;
};
struct _FLcontext : FLcontext {};
struct _FLcontext8 : FLcontext {};

struct FLhandle : _FLnode {
    bool wide;    // headers with 64-bit sizes
    bool failed;  // something that was written is lost
    std::FILE* stream;
    std::int64_t size, end;  // the file's length, and where seeks from the end begin
    FLcontext* context;
    FLcontext root;  // its key holds the handle's own flags
    char* dir;
    char* path;  // what was opened: the name, or its end
    void* scratch;
    std::int64_t scratchLen;
    _FLlist mkeys;  // blocks that go with the handle
    _FLlist marks;
    std::FILE* origStream;  // what gets the content when the handle is closed
    char* pushback;         // bytes of a stream that are read again
    unsigned pushbackLen;
    unsigned userLen;  // bytes behind the handle that are the caller's
    char* wbuf;
    unsigned wbufFill, wbufPos, wbufCap;
};
struct _FLfile : FLhandle {};
struct _FLfile8 : FLhandle {};

// Answers of functions: kFLend, kFLgroup, kFLchunk and kFLstopped aren't errors.
enum EFLresult {
    kFLend = 1,
    kFLbadType = 3,
    kFLnoHeader = 5,  // too few bytes are left for one
    kFLcutOffStream = 7,
    kFLnothingRead = 8,
    kFLcutOff = 9,
    kFLunsupported = 10,
    kFLnoFile = 11,  // a folder, for example
    kFLwrongPlace = 12,
    kFLnoRoom = 13,
    kFLstrayProp = 14,
    kFLnoEndMarker = 15,
    kFLbadSize = 16,
    kFLwrongEndMarker = 19,
    kFLbackwards = 20,  // on a stream
    kFLnoName = 21,
    kFLbadArgument = 24,
    kFLoutsideGroup = 25,
    kFLunknownSize = 27,
    kFLnoLength = 28,  // of a stream
    kFLinsideChunk = 29,
    kFLgroup = 31,
    kFLchunk = 32,
    kFLnoMemory = 33,
    kFLunknownGroup = 34,
    kFLnoMark = 35,
    kFLsystem = 40,   // the system's own error is in FLoserror
    kFLstopped = 47,  // a handler ended the walk over a file
};

// -- Opening and closing. Modes begin with "r" or "w", like those of fopen --

_FLfile* FLopen(const char* name, const char* mode);
_FLfile8* FLopen8(const char* name, const char* mode);
// `size` is that of the handle and the caller's own bytes behind it.
_FLfile* FLsopen(const char* name, const char* mode, int size);
_FLfile8* FLsopen8(const char* name, const char* mode, int size);
_FLfile* FLopenCreatorType(const char* name, const char* mode, long creator, long type);
_FLfile8* FLopenCreatorType8(const char* name, const char* mode, long creator, long type);
// Opens another file with the same handle, or the same one from its beginning; null closes it for good.
_FLfile* FLreopen(const char* name, const char* mode, _FLfile* file);
_FLfile8* FLreopen8(const char* name, const char* mode, _FLfile8* file);
// Ends all open chunks. Not 0 when anything that was written through the handle may be lost.
int FLclose(_FLfile* file);
int FLclose8(_FLfile8* file);
// Leaves open chunks as they are.
int FLqclose(_FLfile* file);
int FLqclose8(_FLfile8* file);

// -- Bytes. The results count those that were read or written --

unsigned FLread(_FLfile* file, void* buffer, unsigned count);
std::uint64_t FLread8(_FLfile8* file, void* buffer, std::uint64_t count);
unsigned FLwrite(_FLfile* file, const void* data, unsigned count);
std::uint64_t FLwrite8(_FLfile8* file, const void* data, std::uint64_t count);
unsigned FLbufferedWrite(_FLfile* file, const void* data, unsigned count);
unsigned FLbufferedWrite8(_FLfile8* file, const void* data, unsigned count);
void FLflushBuffer(_FLfile* file);
void FLflushBuffer8(_FLfile8* file);
int FLflush(_FLfile* file);
int FLflush8(_FLfile8* file);
// Replaces the write buffer; 0 for none.
void FLinitializeBuffer(_FLfile* file, unsigned capacity);
void FLinitializeBuffer8(_FLfile8* file, unsigned capacity);
// From the start (0), from here (1), or back from the end (2).
int FLseek(_FLfile* file, int offset, int whence);
int FLseek8(_FLfile8* file, std::int64_t offset, int whence);
int FLbufferedSeek(_FLfile* file, int offset, int whence);
int FLbufferedSeek8(_FLfile8* file, std::int64_t offset, int whence);
// The low 32 bits; FLtell8 has them all.
unsigned FLtell(const _FLfile* file);
std::int64_t FLtell8(const _FLfile8* file);
// Gives back bytes that were read.
unsigned FLunread(_FLfile* file, const void* bytes, unsigned count);
unsigned FLunread8(_FLfile8* file, const void* bytes, unsigned count);
// Whether the file goes when it is closed.
void FLsettmp(_FLfile* file, int on);
void FLsettmp8(_FLfile8* file, int on);
int FListtyfile(const _FLfile* file);
int FListtyfile8(const _FLfile8* file);
int FLfdwrite(int descriptor, const void* data, int count);

// -- Errors --

unsigned FLerror();
unsigned FLseterror(unsigned code);
int FLoserror();
void FLsetoserror(int number);
void FLpushoserror();
void FLpoposerror();
int FLsetdelay(int attempts);
int FLwait(int seconds);

extern _FLlist flfilelist;  // all open handles

// -- For both builds: what the functions above and those of flChunk.h stand on --

namespace fl {

inline constexpr std::int64_t kNoLength = 0x0FFFFFFFFFFFFFF0;

// Flags of a handle, in its root context and copied to the others.
enum EFlag : unsigned {
    kForReading = 0x1,
    kForWriting = 0x2,
    kStream = 0x10,
    kSocket = 0x20,
    kCopied = 0x200,
    kTerminal = 0x400,
    kStandard = 0x800,
    kTemporary = 0x1000,
    kWroteLast = 0x4000000,
    kReadLast = 0x8000000,
};

FLhandle* Open(const char* name, const char* mode, std::size_t size, bool wide);
FLhandle* Reopen(const char* name, const char* mode, FLhandle* file, bool wide);
int Close(FLhandle* file, bool endsChunks);
std::uint64_t Read(FLhandle* file, void* buffer, std::uint64_t count);
std::uint64_t Write(FLhandle* file, const void* data, std::uint64_t count);
std::uint64_t BufferedWrite(FLhandle* file, const void* data, std::uint64_t count);
void FlushBuffer(FLhandle* file);
int Flush(FLhandle* file);
void InitializeBuffer(FLhandle* file, unsigned capacity);
int Seek(FLhandle* file, std::int64_t offset, int whence);
int BufferedSeek(FLhandle* file, std::int64_t offset, int whence);
unsigned Unread(FLhandle* file, const void* bytes, unsigned count);
void SetTemporary(FLhandle* file, bool on);

inline bool IsStream(const FLhandle* file) {
    return (file->root.key & kStream) != 0;
}
// Stores the code and returns it.
int Fail(unsigned code);
// The system's last error, as the library's own.
int FailSystem();

}  // namespace fl

}  // namespace fbxsdk
