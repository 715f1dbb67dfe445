// Bytes of a handle: reading, writing, seeking, and the errors that all of the library shares.
#include "components/iff/flFile.h"

#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>

namespace fbxsdk {

namespace {

// The library's own error code. Calls that succeed don't reset it: it stays until FLseterror or
// FLsetoserror stores another value, so it only means something after a call that reported a
// failure.
unsigned flerrno = 0;
// One slot, not a stack: it carries errno from FLpushoserror to FLpoposerror, and a second push or
// an FLsetoserror in between overwrites it.
int floserror = 0;
// How often ReadStream tries again after it has met the end of a stream.
int fldelay = 0;

}  // namespace

// Empty, and usable before any code has run.
_FLlist flfilelist = {reinterpret_cast<_FLnode*>(&flfilelist.null), nullptr,
                      reinterpret_cast<_FLnode*>(&flfilelist)};

unsigned FLerror() {
    return flerrno;
}
unsigned FLseterror(unsigned code) {
    return flerrno = code;
}
int FLoserror() {
    return errno;
}

// Sets errno, the saved copy and the library's code together, so that the three agree. A number of
// 0 clears all of them.
void FLsetoserror(int number) {
    errno = floserror = number;
    flerrno = number ? kFLsystem : 0;
}

void FLpushoserror() {
    floserror = errno;
    errno = 0;
}

void FLpoposerror() {
    errno = floserror;
}
// Negative numbers count as 0. The answer is the new setting, not the one before.
int FLsetdelay(int attempts) {
    return fldelay = std::max(attempts, 0);
}
int FLwait(int seconds) {
    return seconds;
}

// Goes on after short writes and interrupted calls. A result below count means that the system
// refused the rest, and the error is then stored.
int FLfdwrite(int descriptor, const void* data, int count) {
    const char* bytes = static_cast<const char*>(data);
    int written = 0;
    while (written < count) {
        const ssize_t size = ::write(descriptor, bytes + written, static_cast<std::size_t>(count - written));
        if (size < 0 && errno == EINTR) continue;
        if (size < 0) {
            fl::FailSystem();
            break;
        }
        written += static_cast<int>(size);
    }
    return written;
}

namespace fl {

namespace {

// Between reading and writing, and after the buffer took a way of its own, the stream stands elsewhere.
bool Position(FLhandle* file) {
    if (::fseeko(file->stream, file->context->pos, SEEK_SET) == 0) return true;
    FailSystem();
    return false;
}

// Clears both flags before it sets one, so that at most one of them is ever set.
void SetLastAccess(FLhandle* file, EFlag access) {
    file->root.key = (file->root.key & ~(kWroteLast | kReadLast)) | access;
}

// Counts bytes written; interrupted calls go on.
std::size_t WriteStream(FLhandle* file, const char* data, std::size_t count) {
    std::size_t written = 0;
    while (written < count) {
        written += std::fwrite(data + written, 1, count - written, file->stream);
        if (written == count) break;
        if (errno != EINTR) {
            file->failed = true;
            FailSystem();
            break;
        }
        // The stream's error flag has to go before the rest is tried again from `written`.
        std::clearerr(file->stream);
    }
    return written;
}

// With fldelay at 2, the third end that is met stops the loop; with 0, the first does. Interrupted
// reads use up no attempt. An end isn't an error and stores no code, while a real read error stops
// at once.
std::size_t ReadStream(FLhandle* file, char* buffer, std::size_t count) {
    std::size_t read = 0;
    for (int attempts = fldelay; read < count;) {
        read += std::fread(buffer + read, 1, count - read, file->stream);
        if (read == count) break;
        const bool ended = std::feof(file->stream) != 0, interrupted = !ended && errno == EINTR;
        // The end flag would otherwise stick, and later reads could return nothing even after more
        // bytes have come.
        std::clearerr(file->stream);
        if (interrupted) continue;
        if (!ended) FailSystem();
        if (!ended || attempts-- == 0) break;
        FLwait(1);
    }
    return read;
}

// The bytes that were pushed back last come first.
std::size_t TakePushedBack(FLhandle* file, char* buffer, std::size_t count) {
    const unsigned taken = static_cast<unsigned>(std::min<std::size_t>(count, file->pushbackLen));
    if (taken == 0) return 0;
    std::memcpy(buffer, file->pushback, taken);
    file->pushbackLen -= taken;
    // The rest moves to the front, over itself: after 2 of "abcde" are taken, "cde" stays with a
    // length of 3.
    std::memmove(file->pushback, file->pushback + taken, file->pushbackLen);
    return taken;
}

// A stream can't jump, so the bytes are read and dropped: 1,200 go as 512, 512 and 176. Read
// advances the position, so after an early end it stands where the bytes ran out.
int SkipOnStream(FLhandle* file, std::int64_t distance) {
    char discarded[512];
    while (distance > 0) {
        const std::uint64_t read = Read(file, discarded, std::min<std::uint64_t>(sizeof discarded, distance));
        if (read == 0) return Fail(kFLnoRoom);
        distance -= static_cast<std::int64_t>(read);
    }
    return 0;
}

// True when the write buffer holds the place.
bool MoveInBuffer(FLhandle* file, std::int64_t distance) {
    // With 100 bytes filled and the position at 100, a distance of -40 gives 60: the next write
    // replaces bytes from there, and the fill stays at 100. A place equal to the fill is allowed,
    // for appending.
    const std::int64_t place = file->wbufPos + distance;
    if (!file->wbuf || place < 0 || place > file->wbufFill) return false;
    file->wbufPos = static_cast<unsigned>(place);
    return true;
}

// Inside the buffer only the two positions change, and the stream stays where the buffer's first
// byte belongs.
int MoveTo(FLhandle* file, std::int64_t target) {
    const std::int64_t distance = target - file->context->pos;
    if (!MoveInBuffer(file, distance)) {
        // The buffered bytes belong at the old place, so they go out before the position changes.
        // Position then reads the new target from the context, which is why that is set first and
        // taken back on failure.
        FlushBuffer(file);
        file->context->pos = target;
        if (!Position(file)) {
            file->context->pos -= distance;
            return kFLsystem;
        }
    }
    file->context->pos = target;
    return 0;
}

std::int64_t Target(const FLhandle* file, std::int64_t offset, int whence) {
    // From the end, a positive offset goes back: with the end at 1,000, an offset of 8 gives 992.
    return whence == 0 ? offset : whence == 1 ? file->context->pos + offset : file->end - offset;
}

}  // namespace

int Fail(unsigned code) {
    return static_cast<int>(FLseterror(code));
}

// An errno of 0 becomes EIO, because FLsetoserror(0) would clear the error instead of storing one.
int FailSystem() {
    FLsetoserror(errno ? errno : EIO);
    return kFLsystem;
}

// Buffered writes go out first, so that they are in the file before anything is read. A short
// count can mean the end or an error.
std::uint64_t Read(FLhandle* file, void* buffer, std::uint64_t count) {
    FlushBuffer(file);
    char* bytes = static_cast<char*>(buffer);
    std::size_t read = 0;
    if (IsStream(file))
        read = TakePushedBack(file, bytes, count);
    else if ((file->root.key & kWroteLast) && !Position(file))
        return 0;
    SetLastAccess(file, kReadLast);
    if (read < count) read += ReadStream(file, bytes + read, count - read);
    file->context->pos += static_cast<std::int64_t>(read);
    file->end = std::max(file->end, file->context->pos);
    return read;
}

// After a read, a file that can seek is flushed and positioned before the first write. If either
// step fails, nothing is written and the handle is marked as failed.
std::uint64_t Write(FLhandle* file, const void* data, std::uint64_t count) {
    if (!IsStream(file) && (file->root.key & kReadLast)) {
        FlushBuffer(file);
        if (std::fflush(file->stream) != 0 || !Position(file)) {
            file->failed = true;
            FailSystem();
            return 0;
        }
    }
    SetLastAccess(file, kWroteLast);
    const std::uint64_t written = BufferedWrite(file, data, count);
    file->end = std::max(file->end, file->context->pos);
    file->size = std::max(file->size, file->context->pos);
    return written;
}

// Answers all or nothing: after a partial write the result is 0, though the position has moved by
// what went out.
std::uint64_t BufferedWrite(FLhandle* file, const void* data, std::uint64_t count) {
    if (count == 0) return 0;
    const char* bytes = static_cast<const char*>(data);
    // The sum has to stay below the capacity: with 4,096 and a position of 4,000, 95 bytes fit and
    // 96 don't. Those go straight to the stream, after the older buffered bytes so that the order
    // holds.
    if (file->wbuf && file->wbufCap > file->wbufPos + count) {
        std::memcpy(file->wbuf + file->wbufPos, bytes, count);
        file->wbufPos += static_cast<unsigned>(count);
        file->wbufFill = std::max(file->wbufFill, file->wbufPos);
        file->context->pos += static_cast<std::int64_t>(count);
        return count;
    }
    FlushBuffer(file);
    const std::size_t written = WriteStream(file, bytes, count);
    file->context->pos += static_cast<std::int64_t>(written);
    return written == count ? count : 0;
}

// Writes the buffer up to its fill, even when the position was moved back inside it. With a fill
// of 100 and a position of 60, the stream ends 40 bytes too far and is put back. The buffer is
// emptied even on failure, and `failed` then records the loss. On success errno is as it was.
void FlushBuffer(FLhandle* file) {
    if (!file->stream || file->wbufFill == 0) return;
    const int before = errno;
    bool written = WriteStream(file, file->wbuf, file->wbufFill) == file->wbufFill;
    if (file->wbufPos < file->wbufFill && !Position(file)) {
        file->failed = true;
        written = false;
    }
    file->wbufFill = file->wbufPos = 0;
    if (written) errno = before;
}

// Concerns what stdio holds; the write buffer is FlushBuffer's task. With no read or write marked
// since the last flush, there is nothing to do.
int Flush(FLhandle* file) {
    if (!file->stream || (file->root.key & (kWroteLast | kReadLast)) == 0) return 0;
    file->root.key &= ~(kWroteLast | kReadLast);
    if (std::fflush(file->stream) == 0) return 0;
    file->failed = true;
    return FailSystem();
}

// Old bytes are written before their block is freed. If no memory is left, the capacity is 0 and
// writes go straight to the stream.
void InitializeBuffer(FLhandle* file, unsigned capacity) {
    FlushBuffer(file);
    std::free(file->wbuf);
    file->wbuf = capacity == 0 ? nullptr : static_cast<char*>(std::malloc(std::size_t{capacity} + 256));
    file->wbufCap = file->wbuf ? capacity : 0;
    file->wbufFill = file->wbufPos = 0;
}

// A distance of 0 succeeds even on a stream, which otherwise can only go forwards.
int Seek(FLhandle* file, std::int64_t offset, int whence) {
    if (whence == 2 && IsStream(file)) return Fail(kFLnoLength);
    const std::int64_t distance = Target(file, offset, whence) - file->context->pos;
    if (distance == 0) return 0;
    int result = 0;
    if (!IsStream(file))
        result = MoveTo(file, file->context->pos + distance);
    else
        result = distance < 0 ? Fail(kFLbackwards) : SkipOnStream(file, distance);
    // While a chunk is current, its count follows the move: at 10, a seek 6 bytes ahead makes it
    // 16.
    if (result == 0 && file->context->id != 0) file->context->count += distance;
    return result;
}

// Unlike Seek, leaves the current chunk's count alone and doesn't ask whether the handle is a
// stream.
int BufferedSeek(FLhandle* file, std::int64_t offset, int whence) {
    return MoveTo(file, Target(file, offset, whence));
}

// A file that can seek just steps back, and the given bytes aren't used. On a stream they go
// before those already waiting: "abc" given back before "de" makes "abcde". The count is widened
// before it is negated, since an unsigned one would wrap.
unsigned Unread(FLhandle* file, const void* bytes, unsigned count) {
    if (!IsStream(file)) return BufferedSeek(file, -std::int64_t{count}, 1) == 0 ? count : 0;
    char* grown =
        static_cast<char*>(FLrgrow(file->pushback, std::size_t{file->pushbackLen} + count, &file->mkeys));
    file->pushback = grown;
    if (!grown) {
        file->pushbackLen = 0;
        return 0;
    }
    std::memmove(grown + count, grown, file->pushbackLen);
    std::memcpy(grown, bytes, count);
    file->pushbackLen += count;
    file->context->pos -= count;
    return count;
}

}  // namespace fl

}  // namespace fbxsdk
