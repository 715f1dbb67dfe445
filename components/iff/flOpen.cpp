// How handles are opened and closed. Pipes and terminals can't seek: what has to be patched goes through a
// temporary file.
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <string>

#include "components/iff/flChunk.h"
#include "components/iff/flEnvironment.h"
#include "components/iff/flFile.h"

namespace fbxsdk {

namespace fl {

namespace {

constexpr unsigned kWriteBuffer = 0x500000;

unsigned FlagsOf(const struct stat& status, std::FILE* stream) {
    // Regular files get no flag. Other kinds count as streams, including character devices that
    // aren't terminals, such as /dev/null.
    if (S_ISREG(status.st_mode)) return 0;
    if (S_ISSOCK(status.st_mode)) return kStream | kSocket;
    if (S_ISCHR(status.st_mode) && ::isatty(::fileno(stream))) return kStream | kTerminal;
    return kStream;
}

std::FILE* StandardStream(const char* name) {
    return std::strcmp(name, "stdin") == 0    ? stdin
           : std::strcmp(name, "stdout") == 0 ? stdout
           : std::strcmp(name, "stderr") == 0 ? stderr
                                              : nullptr;
}

// A file that has no name any more. Its place can't be guessed before.
std::FILE* OpenTemporary() {
    // mkostemp writes the chosen name over the X characters, so it needs a string of its own.
    // After the unlink the file lives until its descriptor is closed.
    std::string name = std::string(FLtmpdir()) + "/flocXXXXXX";
    const int descriptor = ::mkostemp(name.data(), O_CLOEXEC);
    if (descriptor < 0) return nullptr;
    ::unlink(name.c_str());
    std::FILE* file = ::fdopen(descriptor, "w+b");
    // A failed fdopen leaves the descriptor open, so it is closed here.
    if (!file) ::close(descriptor);
    return file;
}

void CloseStream(std::FILE* stream) {
    // The three standard streams belong to the process and stay open.
    if (stream && stream != stdin && stream != stdout && stream != stderr) std::fclose(stream);
}

// Puts a temporary file with the stream's content in its place.
int CopyStream(FLhandle* file) {
    std::FILE* copy = OpenTemporary();
    if (!copy) return FailSystem();
    char block[16384];
    std::int64_t total = 0;
    bool failed = false;
    // A short read doesn't end the copy, only one of 0 bytes: 40000 bytes can arrive as 16384,
    // 16384 and 7232.
    for (std::size_t size; !failed && (size = std::fread(block, 1, sizeof block, file->stream)) > 0;) {
        failed = std::fwrite(block, 1, size, copy) != size;
        total += static_cast<std::int64_t>(size);
    }
    failed = failed || std::fflush(copy) != 0 || std::fseek(copy, 0, SEEK_SET) != 0;
    if (failed || total == 0) {
        // Reported before fclose, which may change errno. The handle still has its original
        // stream, which OpenOrFree closes.
        if (failed) FailSystem();
        std::fclose(copy);
        return failed ? kFLsystem : Fail(kFLcutOffStream);
    }
    CloseStream(file->stream);
    file->stream = copy;
    // The copy can seek and is the handle's own, so the stream flags go, and kStandard too, or
    // CloseSide would not close it.
    file->root.key = (file->root.key & ~(kStream | kSocket | kTerminal | kStandard)) | kForWriting | kCopied;
    file->size = file->end = total;
    return 0;
}

// Writes go to a temporary file; the stream gets them when the handle is closed.
int DeferStream(FLhandle* file) {
    std::FILE* copy = OpenTemporary();
    if (!copy) return FailSystem();
    // The real target is kept until CloseSide calls WriteDeferred. Without kStandard the temporary
    // file gets closed there, even when the target is stdout.
    file->origStream = file->stream;
    file->stream = copy;
    file->root.key &= ~(kStream | kSocket | kTerminal | kStandard);
    file->size = file->end = 0;
    return 0;
}

// Empty files and those of the Unix compress format can't be read.
int TestBeginning(FLhandle* file) {
    unsigned char bytes[2];
    const unsigned size = static_cast<unsigned>(Read(file, bytes, 2));
    if (size == 0) {
        FLsetoserror(EPIPE);
        return kFLsystem;
    }
    // The bytes are put back rather than sought over, so this also works on a pipe.
    Unread(file, bytes, size);
    return size == 2 && bytes[0] == 0x1F && bytes[1] == 0x9D ? Fail(kFLunsupported) : 0;
}

// Names of compressed files aren't written, and must not be emptied first.
bool IsCompressedName(const char* name) {
    struct stat status;
    // A name that doesn't exist yet counts as a regular file, since fopen would create one.
    const bool regular = ::stat(name, &status) != 0 || S_ISREG(status.st_mode);
    return (FLflags() & kFLwritesZ) == 0 && regular && FLcheckext(name, "Z");
}

void TakeName(FLhandle* file, const char* name, bool reads) {
    // "|sort" is stored as "pipe:sort". With kFLmapsMemory a file "a.fbx" opened for reading is
    // named "mmap:a.fbx", and path points 5 characters in, at "a.fbx". So path is not owned and
    // goes stale with each rename.
    std::string text = name[0] == '|' ? "pipe:" + std::string(name + 1) : name;
    const std::size_t prefix = reads && (FLflags() & kFLmapsMemory) && !StandardStream(name) ? 5 : 0;
    if (prefix) text.insert(0, "mmap:");
    FLrenamenode(file, text.c_str());
    file->path = file->name + prefix;
}

int OpenStream(FLhandle* file, const char* mode) {
    file->stream = StandardStream(file->path);
    if (file->stream) {
        file->root.key |= kStandard;
        return 0;
    }
    if (mode[0] == 'r' && !FLfindfile(file->path, mode)) return kFLsystem;
    // Has to come before fopen, which empties an existing file in a "w" mode.
    if (mode[0] == 'w' && IsCompressedName(file->path)) return Fail(kFLunsupported);
    file->stream = std::fopen(file->path, mode);
    return file->stream ? 0 : FailSystem();
}

// Everything of a handle that belongs to the file and not to the handle.
int OpenSide(FLhandle* file, const char* mode) {
    // The plus may be second or third, as in "r+", "r+b" and "rb+". Testing mode[1] first keeps
    // "r" from being read past its end.
    const bool reads = mode[0] == 'r', both = mode[1] == '+' || (mode[1] && mode[2] == '+');
    file->context = &file->root;
    // Drops what an earlier opening left in the root. It must precede OpenStream, which may add
    // kStandard to the key.
    file->root = FLcontext{};
    file->root.align = 1;
    file->root.key = reads ? kForReading : kForWriting;
    if (const int error = OpenStream(file, mode)) return error;
    struct stat status;
    if (::fstat(::fileno(file->stream), &status) != 0) return FailSystem();
    if (S_ISDIR(status.st_mode)) return Fail(kFLnoFile);
    file->key = static_cast<unsigned>(status.st_ino);
    file->root.key |= FlagsOf(status, file->stream) | kWroteLast | kReadLast;
    file->size = file->end = IsStream(file) ? kNoLength : status.st_size;
    // For a stream, "r+" is copied to a file now and "w+" is deferred at the end, while plain "r"
    // and "w" work on the stream itself.
    if (IsStream(file) && reads && both && (FLflags() & kFLkeepsStreams) != kFLkeepsStreams)
        if (const int error = CopyStream(file)) return error;
    // A terminal is left out because the test would wait for someone to type. A copied terminal
    // has lost that flag and is tested.
    if (reads && (file->root.key & kTerminal) == 0 && (FLflags() & kFLreadsCompressed) == 0)
        if (const int error = TestBeginning(file)) return error;
    return IsStream(file) && !reads && both ? DeferStream(file) : 0;
}

// What was collected for a stream goes there now.
bool WriteDeferred(FLhandle* file) {
    const int descriptor = ::fileno(file->origStream);
    bool written = std::fflush(file->stream) == 0 && std::fseek(file->stream, 0, SEEK_SET) == 0;
    char block[512];
    // A block shorter than 512 bytes ends the loop: 600 bytes go as 512 and 88, and 1024 as 512,
    // 512 and an empty write.
    for (std::size_t size = sizeof block; written && size == sizeof block;) {
        size = std::fread(block, 1, sizeof block, file->stream);
        written = FLfdwrite(descriptor, block, static_cast<int>(size)) == static_cast<int>(size);
    }
    // Descriptors 0 to 2 are the standard ones and stay open.
    if (descriptor >= 3 && std::fclose(file->origStream) != 0) written = false;
    file->origStream = nullptr;
    return written;
}

int CloseSide(FLhandle* file) {
    FLclearlist(&file->marks);
    bool lost = file->failed;
    if (!file->stream) return lost ? -1 : 0;
    // The collected bytes must go out before the temporary file is closed, as it has no name to
    // open it by again.
    if (file->origStream && !WriteDeferred(file)) lost = true;
    const bool standard = (file->root.key & kStandard) != 0;
    // A standard stream is flushed instead of closed, and a failure of that flush isn't counted.
    if ((standard ? std::fflush(file->stream) : std::fclose(file->stream)) != 0 && !standard) lost = true;
    file->stream = nullptr;
    file->pushbackLen = 0;
    file->failed = lost;
    if (lost) FailSystem();
    return lost ? -1 : 0;
}

void EndChunks(FLhandle* file) {
    if ((file->root.key & kForWriting) == 0) return;
    // Works from the innermost chunk outwards: end the chunk, then its group, until the context is
    // the root or a call reports an error.
    while (EndPut(file) == 0 && file->context != &file->root)
        if (EndWriteGroup(file) != 0) break;
}

void FreeContexts(FLhandle* file) {
    while (file->context != &file->root)
        FreeContext(file);
}

void FreeHandle(FLhandle* file) {
    std::free(file->wbuf);
    std::free(file->dir);
    FLclean(&file->mkeys);
    // Unlinks the handle from the list of open files and frees its name, and path with it. The
    // handle's memory goes last, as the lines above read from it.
    FLfreenode(file);
}

bool IsMode(const char* mode) {
    return mode && (mode[0] == 'r' || mode[0] == 'w');
}

// Opens what the handle names, or ends the handle.
FLhandle* OpenOrFree(FLhandle* file, const char* mode) {
    if (OpenSide(file, mode) == 0) {
        file->dir = ::strdup("");
        InitializeBuffer(file, mode[0] == 'w' ? kWriteBuffer : 0);
        return file;
    }
    // Both error values are saved because closing and freeing can overwrite them. The caller gets
    // null and must not use the handle again, also when it came from Reopen.
    const unsigned error = FLerror();
    const int system = errno;
    CloseStream(file->origStream);
    CloseStream(file->stream);
    FreeHandle(file);
    errno = system;
    FLseterror(error);
    return nullptr;
}

}  // namespace

FLhandle* Open(const char* name, const char* mode, std::size_t size, bool wide) {
    if (!name || !IsMode(mode)) {
        Fail(kFLbadArgument);
        return nullptr;
    }
    if (!*name) {
        Fail(kFLnoName);
        return nullptr;
    }
    // Cleared memory matters: if opening fails, the cleanup relies on unset pointers being null.
    // The key 1 or 2 holds until OpenSide puts the inode number there.
    FLhandle* file = static_cast<FLhandle*>(FLnewcnode(nullptr, mode[0] == 'r' ? 1 : 2, size));
    if (!file) return nullptr;
    file->wide = wide;
    // The size covers the whole structure, which begins with an FLhandle, so it must not be
    // smaller; what is left over is the caller's.
    file->userLen = static_cast<unsigned>(size - sizeof(FLhandle));
    FLinitlist(&file->mkeys);
    FLinitlist(&file->marks);
    FLheadnode(&flfilelist, file);
    TakeName(file, name, mode[0] == 'r');
    return OpenOrFree(file, mode);
}

FLhandle* Reopen(const char* name, const char* mode, FLhandle* file, bool wide) {
    if (!file) return Open(name, mode, sizeof(FLhandle), wide);
    if (!IsMode(mode)) {
        Close(file, true);
        Fail(kFLbadArgument);
        return nullptr;
    }
    // A copy, because file->path points into the name that TakeName replaces and Close frees.
    const std::string path = name ? name : file->path;
    // Closing is what delivers the deferred output, so this case ends the handle and returns a new
    // one of plain FLhandle size.
    if (file->origStream) {
        Close(file, true);
        return Open(path.c_str(), mode, sizeof(FLhandle), wide);
    }
    EndChunks(file);
    FreeContexts(file);
    // Going back to the start with the open stream needs a handle for reading that can seek, the
    // same path and exactly "r"; "rb" opens the file anew.
    const bool rewinds = (file->root.key & kForReading) && !IsStream(file) && std::strcmp(mode, "r") == 0;
    if (rewinds && path == file->path) {
        file->root.id = 0;
        return Seek(file, 0, 0) == 0 ? file : nullptr;
    }
    FlushBuffer(file);
    CloseSide(file);
    std::free(file->dir);
    file->dir = nullptr;
    TakeName(file, path.c_str(), mode[0] == 'r');
    return OpenOrFree(file, mode);
}

int Close(FLhandle* file, bool endsChunks) {
    if (!file) return 0;
    const unsigned before = FLerror();
    // Cleared so that an error found at the end must come from closing. If there is none, the
    // earlier error is put back.
    FLseterror(0);
    // The name goes while the file is open; its content stays usable until the stream is closed,
    // and path is still valid here.
    if (file->root.key & kTemporary) ::unlink(file->path);
    // Ending chunks can still write, so it comes before the buffer is flushed, and both come
    // before CloseSide closes the stream.
    if (endsChunks) EndChunks(file);
    FlushBuffer(file);
    Flush(file);
    FreeContexts(file);
    const int result = CloseSide(file);
    FreeHandle(file);
    if (FLerror() != 0) return -1;
    FLseterror(before);
    return result;
}

void SetTemporary(FLhandle* file, bool on) {
    // Streams have no file to remove, so the request is ignored for them.
    if (file->root.key & (kStream | kSocket | kTerminal)) return;
    file->root.key = on ? file->root.key | kTemporary : file->root.key & ~kTemporary;
}

}  // namespace fl

}  // namespace fbxsdk
