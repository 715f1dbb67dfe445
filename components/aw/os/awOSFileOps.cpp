#include "components/aw/os/awOSFileOps.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <memory>

#include "components/aw/os/awOSLocalFileTransport.h"

namespace awOS {

using awString::IString;
using awUtil::Error;

namespace {

// The message goes through a wide format, which takes every name in every locale.
Error About(int code, const wchar_t* format, const Filename& name) {
    return Error(code, format, name.name().asWChar());
}

Error SystemError(int code) {
    return Error(code, "%s", std::strerror(errno));
}

// Why `destination`, which is there, can't be written; 0 when it can.
Error RefuseDestination(const struct stat& from, const Filename& source, const struct stat& to,
                        const Filename& destination, bool overwrite) {
    if (from.st_dev == to.st_dev && from.st_ino == to.st_ino)
        return About(5, L"Can't copy %S to itself.", source);
    if (S_ISDIR(to.st_mode)) return About(4, L"Qualified destination file %S is a directory.", destination);
    if (!overwrite) return About(3, L"File %S exists, and 'overwrite' flag is not specified.", destination);
    return Error();
}

}  // namespace

bool doesFileExist(const Filename& name) {
    FileStatus status;
    return File::query(name, status).code == 0 && status.exists;
}

bool isFileWritable(const Filename& name) {
    FileStatus status;
    return File::query(name, status).code == 0 && status.isWritable;
}

Error fileDelete(const Filename& name) {
    return ::unlink(name.name().asUTF8()) == 0 ? Error() : SystemError(1);
}

Error fileCopy(const Filename& source, const Filename& destination, bool overwrite) {
    struct stat from, to;
    if (::stat(source.name().asUTF8(), &from) != 0) return SystemError(2);
    if (::stat(destination.name().asUTF8(), &to) == 0) {
        Error error = RefuseDestination(from, source, to, destination, overwrite);
        if (error.code != 0) return error;
    }
    // A folder can be opened, but not read: it must not cost the destination.
    LocalFileTransport in(source.name()), out(destination.name());
    if (S_ISDIR(from.st_mode) || in.open(kBinary | kRead).code != 0)
        return About(1, L"Can't open %S for reading", source);
    if (out.open(kBinary | kWrite).code != 0) return About(1, L"Can't create %S", destination);
    const IOStream* failed = nullptr;
    CopyBytes(in, out, &failed);
    const bool isWritten = out.close().code == 0 && failed != &out;
    if (!failed && isWritten) return Error();
    ::unlink(destination.name().asUTF8());
    return failed == &in ? About(1, L"Read error on %S", source)
                         : About(1, L"Write error on %S", destination);
}

Error fileMove(const Filename& source, const Filename& destination, bool overwrite) {
    Error error = fileCopy(source, destination, overwrite);
    if (error.code == 0) fileDelete(source);
    return error;
}

Error fileRename(const Filename& source, const Filename& destination) {
    if (awString::notEqual(source.dirname(), destination.dirname()))
        return fileMove(source, destination, true);
    if (std::rename(source.name().asUTF8(), destination.name().asUTF8()) == 0) return Error();
    switch (errno) {
        case ENOENT:
            return About(6, L"File or path specified by %S name not found.", destination);
        case EACCES:
            return Error(6, "A component of either path prefix deniessearch permission");
        case EINVAL:
            return Error(
                6,
                "source is a parent directory of target, or an attempt is made to rename the .  or ..  "
                "directory.");
        default:
            return Error(6, "Unkown system error.");
    }
}

Error fileDelete(const char* name) {
    return fileDelete(Filename(name, '/'));
}
Error fileDelete(const wchar_t* name) {
    return fileDelete(Filename(name));
}
Error fileCopy(const char* source, const char* destination, bool overwrite) {
    return fileCopy(Filename(source, '/'), Filename(destination, '/'), overwrite);
}
Error fileCopy(const wchar_t* source, const wchar_t* destination, bool overwrite) {
    return fileCopy(Filename(source), Filename(destination), overwrite);
}
Error fileMove(const char* source, const char* destination, bool overwrite) {
    return fileMove(Filename(source, '/'), Filename(destination, '/'), overwrite);
}
Error fileMove(const wchar_t* source, const wchar_t* destination, bool overwrite) {
    return fileMove(Filename(source), Filename(destination), overwrite);
}
Error fileRename(const char* source, const char* destination) {
    return fileRename(Filename(source, '/'), Filename(destination, '/'));
}
Error fileRename(const wchar_t* source, const wchar_t* destination) {
    return fileRename(Filename(source), Filename(destination));
}

}  // namespace awOS

using awOS::File;
using awString::IString;

namespace {

IString Wide(const char* path) {
    return IString(path, awString::kEncodingUTF8);
}

std::unique_ptr<File> GetFile(const wchar_t* path) {
    return std::unique_ptr<File>(awOS::FileFactory::getFileFactory().getFile(path));
}

}  // namespace

bool awOS_DoesFileExistW(const wchar_t* path) {
    awOS::FileStatus status;
    return File::query(IString(path), status).code == 0 && status.exists;
}

bool awOS_IsFileWriteableW(const wchar_t* path) {
    awOS::FileStatus status;
    return File::query(IString(path), status).code == 0 && status.isWritable;
}

bool awOS_DoesDirectoryExist(const char* path) {
    awOS::FileStatus status;
    File::query(awOS::Filename(path, '/'), status);
    return status.exists;
}

bool awOS_CopyFileToW(const wchar_t* source, const wchar_t* destination) {
    const std::unique_ptr<File> from = GetFile(source), to = GetFile(destination);
    return from && to && from->copyTo(*to).code == 0;
}

int awOS_ReadHeaderFromFileW(const wchar_t* path, void* buffer, int size) {
    if (!buffer || size < 0) return -1;
    if (size == 0) return 0;
    const std::unique_ptr<File> file = GetFile(path);
    unsigned count = 0;
    const bool read = file && file->open(awOS::kRead).code == 0 &&
                      file->read(buffer, static_cast<unsigned>(size), &count).code == 0;
    return read ? static_cast<int>(count) : -1;
}

bool awOS_DoesFileExist(const char* path) {
    return awOS_DoesFileExistW(Wide(path).asWChar());
}
bool awOS_IsFileWriteable(const char* path) {
    return awOS_IsFileWriteableW(Wide(path).asWChar());
}
bool awOS_CopyFileTo(const char* source, const char* destination) {
    return awOS_CopyFileToW(Wide(source).asWChar(), Wide(destination).asWChar());
}
int awOS_ReadHeaderFromFile(const char* path, void* buffer, int size) {
    return awOS_ReadHeaderFromFileW(Wide(path).asWChar(), buffer, size);
}
