/*
 * Answers questions about files by path and copies, compares, renames and deletes them through the
 * C library and POSIX calls. The queries share GetFileStat, which follows symbolic links, and
 * report a failure as false or 0. Copy and HaveSameContent work through the file block by block,
 * with handles that close themselves on every early return.
 */
#include "fbxsdk/base/fbxfileutils.h"

#include <cstring>
#include <ctime>
#include <memory>
#include <new>

#include "fbxsdk/base/fbxpathutils.h"

namespace fbxsdk {
namespace {

// unique_ptr skips the deleter for null, so a failed fopen needs no special care. The result of
// fclose is lost here, which is why Copy closes its output by hand.
struct Closer {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using FilePtr = std::unique_ptr<std::FILE, Closer>;

}  // namespace

bool FbxFileUtils::Exist(const char* path) {
    struct stat status;
    return GetFileStat(path, status);
}
bool FbxFileUtils::IsFile(const char* path) {
    struct stat status;
    return GetFileStat(path, status) && S_ISREG(status.st_mode);
}
// std::remove also deletes an empty folder on POSIX systems.
bool FbxFileUtils::Delete(const char* path) {
    return path && std::remove(path) == 0;
}
// An existing file at the new path is replaced; a move to another file system fails.
bool FbxFileUtils::Rename(const char* oldPath, const char* newPath) {
    return oldPath && newPath && std::rename(oldPath, newPath) == 0;
}

bool FbxFileUtils::Copy(const char* destination, const char* source) {
    struct stat from, to;
    if (!destination || !GetFileStat(source, from) || S_ISDIR(from.st_mode)) return false;
    // Opening the destination would empty the source.
    if (GetFileStat(destination, to) && from.st_dev == to.st_dev && from.st_ino == to.st_ino) return true;

    // Blocks of 1 MiB, too large for the stack. The block and the source are obtained before the
    // destination is opened, since opening empties it; failures up to there leave it untouched.
    constexpr std::size_t kBlockSize = 1 << 20;
    const std::unique_ptr<char[]> block(new (std::nothrow) char[kBlockSize]);
    if (!block) return false;
    const FilePtr input(std::fopen(source, "rb"));
    if (!input) return false;
    FilePtr output(std::fopen(destination, "wb"));
    if (!output) return false;
    // A size of 0 means the end or a read error, which the final ferror tells apart. A file of 2.5
    // MiB takes two full blocks, a half one and an empty read.
    while (const std::size_t size = std::fread(block.get(), 1, kBlockSize, input.get())) {
        if (std::fwrite(block.get(), 1, size, output.get()) != size) return false;
    }
    // The last bytes may reach the disk only now.
    return std::fclose(output.release()) == 0 && !std::ferror(input.get());
}

bool FbxFileUtils::HaveSameContent(const char* path, const char* otherPath) {
    // Two missing files pass this test with 0 each and are turned away when opening fails.
    if (Size(path) != Size(otherPath)) return false;
    const FilePtr file(std::fopen(path, "rb"));
    const FilePtr other(std::fopen(otherPath, "rb"));
    if (!file || !other) return false;
    char block[4096], otherBlock[sizeof block];
    std::size_t size;
    // Both files advance in step, and differing read sizes count as different content. Files of
    // 5000 bytes are read as 4096, 904 and 0.
    do {
        size = std::fread(block, 1, sizeof block, file.get());
        if (std::fread(otherBlock, 1, sizeof otherBlock, other.get()) != size ||
            std::memcmp(block, otherBlock, size) != 0)
            return false;
    } while (size > 0);
    return !std::ferror(file.get()) && !std::ferror(other.get());
}

// An empty file gives 0 just like a missing one; Exist tells them apart.
std::int64_t FbxFileUtils::Size(const char* path) {
    struct stat status;
    return GetFileStat(path, status) ? status.st_size : 0;
}
// Looks at the owner's write bit alone, whoever is asking: mode 0444 is read-only, 0644 isn't.
bool FbxFileUtils::IsReadOnly(const char* path) {
    struct stat status;
    return GetFileStat(path, status) && !(status.st_mode & S_IWUSR);
}
std::int64_t FbxFileUtils::GetLastDate(const char* path) {
    struct stat status;
    return GetFileStat(path, status) ? status.st_mtime : 0;
}
bool FbxFileUtils::SetLastDate(const char* path, std::int64_t seconds) {
    if (!path) return false;
    struct utimbuf times;
    // utime sets both times, so the access time is overwritten too.
    times.actime = times.modtime = std::time_t(seconds);
    return SetFileTime(FbxPathUtils::Resolve(path), times);
}

// Ends a line at "\n", "\r" or "\r\n" and keeps those characters as they are. A maximum of 1 gives
// an empty text without reading.
char* FbxFileUtils::FGets(char* buffer, int maximum, std::FILE* file) {
    if (maximum < 1) return nullptr;
    int length = 0;
    while (length < maximum - 1) {
        int c = std::getc(file);
        if (c == EOF) {
            // Null only when nothing was read; a last line without a line end is still returned.
            if (length == 0) return nullptr;
            break;
        }
        buffer[length++] = char(c);
        if (c == '\n') break;
        if (c != '\r') continue;
        // A line feed behind it belongs to the same line end, if there is room.
        c = std::getc(file);
        // Without room the line feed goes back: "ab\r\n" with a maximum of 4 gives "ab\r", and the
        // next call returns "\n" alone.
        if (c == '\n' && length < maximum - 1) {
            buffer[length++] = '\n';
        } else if (c != EOF) {
            std::ungetc(c, file);
        }
        break;
    }
    buffer[length] = '\0';
    return buffer;
}

// The status is filled only when this returns true, so callers test the result before they read
// it.
bool FbxFileUtils::GetFileStat(const char* path, struct stat& status) {
    return path && stat(path, &status) == 0;
}
bool FbxFileUtils::SetFileTime(const char* path, const struct utimbuf& times) {
    return utime(path, &times) == 0;
}
std::FILE* FbxFileUtils::OpenFileW(const char* path, const char* mode) {
    return std::fopen(path, mode);
}

}  // namespace fbxsdk
