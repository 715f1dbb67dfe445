#include "components/aw/os/awOSLocalFileTransport.h"

#include <dirent.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>

namespace awOS {

using awString::IString;
using awString::kNowhere;
using awUtil::Error;

FileTransport* LocalFileTransportFactory::create(const IString& name) {
    const unsigned colon = name.find(L':');
    if (colon == kNowhere || !awString::equal(name.substr(0, colon), L"file"))
        return new LocalFileTransport(name);
    IString path = name.substr(colon + 1, kNowhere);
    path.strip(L'/');
    path.prepend(L'/');
    return new LocalFileTransport(path);
}

std::string OpenMode(int flags) {
    std::string mode;
    if (flags & kAppend)
        mode = "a+";
    else if ((flags & kRead) && (flags & kWrite))
        mode = "r+";  // neither makes nor empties the file
    else if (flags & (kRead | kWrite))
        mode = flags & kRead ? "r" : "w";
    if (!mode.empty() && (flags & (kText | kBinary)) != kText) mode += 'b';
    return mode;
}

Error LocalFileTransport::read(void* buffer, unsigned size, unsigned* done) {
    if (!mStream) return File::getError(4);
    const std::size_t count = std::fread(buffer, 1, size, mStream.get());
    if (done) *done = static_cast<unsigned>(count);
    if (std::ferror(mStream.get())) return File::getError(4);
    return File::getError(std::feof(mStream.get()) ? 3 : 0);
}

Error LocalFileTransport::write(const void* buffer, unsigned size, unsigned* done) {
    if (!mStream) return File::getError(4);
    const std::size_t count = std::fwrite(buffer, 1, size, mStream.get());
    if (done) *done = static_cast<unsigned>(count);
    return File::getError(count < size ? 4 : 0);
}

Error LocalFileTransport::open(int flags) {
    close();
    const std::string mode = OpenMode(flags);
    if (mode.empty()) return File::getError(4);
    mStream.reset(std::fopen(mPath.asUTF8(), mode.c_str()));
    if (mStream) return Error();
    return File::getError(errno == ENOENT ? 18 : errno == EEXIST ? 2 : 4);
}

// What was still in the buffer may fail now.
Error LocalFileTransport::close() {
    return File::getError(mStream && std::fclose(mStream.release()) != 0 ? 4 : 0);
}

Error LocalFileTransport::makeDirectory() {
    if (::mkdir(mPath.asUTF8(), 0777) == 0) return Error();
    return File::getError(errno == EEXIST ? 2 : 4);
}

Error LocalFileTransport::makeDirectoryAll() {
    if (isDirectory()) return Error();
    // Double separators and one at the end would name a folder twice.
    const Filename path(mPath);
    std::error_code failure;
    std::filesystem::create_directories(path.name().asUTF8(), failure);
    if (failure == std::errc::file_exists || failure == std::errc::not_a_directory) return File::getError(2);
    return File::getError(failure ? 4 : 0);
}

Error LocalFileTransport::readDir(IStrings& entries, bool fullPaths) {
    entries.clear();
    IString folder = mPath;
    if (folder.length() > 0 && folder[folder.length() - 1] != L'/') folder.append(L'/');
    const std::unique_ptr<DIR, int (*)(DIR*)> directory(::opendir(folder.asUTF8()), ::closedir);
    while (const dirent* entry = directory ? ::readdir(directory.get()) : nullptr) {
        const IString name(entry->d_name, awString::kEncodingUTF8);
        entries.push_back(fullPaths ? awString::plus(folder, name) : name);
    }
    return Error();
}

Error LocalFileTransport::moveTo(FileTransport& destination) {
    FileStatus here, there;
    const Error error = query(here);
    destination.query(there);
    if (error.code != 0) return error;
    if (!here.exists) return File::getError(18);
    const bool renames = awString::equal(transportId(), destination.transportId()) &&
                         (!there.exists || isDirectory() == destination.isDirectory());
    if (renames && std::rename(mPath.asUTF8(), destination.getFullName().asUTF8()) == 0) return Error();
    return FileTransport::moveTo(destination);
}

std::string LocalFileTransport::Entry() const {
    IString path = mPath;
    Filename::removeTrailingSeparators(path, L'/');
    return path.asUTF8();
}

Error LocalFileTransport::deleteSelf() {
    const bool folder = isDirectory() && !isLink();
    if ((folder ? ::rmdir(Entry().c_str()) : ::unlink(Entry().c_str())) == 0) return Error();
    return File::getError(folder && (errno == ENOTEMPTY || errno == EEXIST) ? 13 : 4);
}

bool LocalFileTransport::isDirectory() const {
    struct stat status;
    if (!mDirectoryKnown && ::stat(Entry().c_str(), &status) == 0) {
        mIsDirectory = S_ISDIR(status.st_mode);
        mDirectoryKnown = true;
    }
    return mIsDirectory;
}

IString LocalFileTransport::getNameTitle() const {
    return mPath.substr(0, mPath.rfind(L'/') + 1);
}

IString LocalFileTransport::getNameBase() const {
    const unsigned slash = mPath.rfind(L'/');
    return slash == kNowhere ? IString() : mPath.substr(slash + 1, kNowhere);
}

Error LocalFileTransport::query(FileStatus& status) const {
    const char* path = mPath.asUTF8();
    struct stat found;
    if (::stat(path, &found) != 0) {
        if (errno == ENOENT || errno == ENOTDIR) return Error();
        return Error(4, "%s", std::strerror(errno));
    }
    status.setIsDirectory(S_ISDIR(found.st_mode));
    status.setIsFile(S_ISREG(found.st_mode));
    status.setExists(status.isFile || status.isDirectory);
    status.setSize(found.st_size);
    status.setLastModification(found.st_mtime);
    status.setCreationDate(found.st_ctime);
    status.setIsReadable(status.exists && ::access(path, R_OK) == 0);
    status.setIsWritable(status.exists && ::access(path, W_OK) == 0);
    return Error();
}

Error LocalFileTransport::queryOwnerGroup(FileStatus& status) {
    FileTransport::queryOwnerGroup(status);
    return Error();
}

bool LocalFileTransport::isLink() const {
    std::error_code failure;
    return std::filesystem::is_symlink(Entry(), failure);
}

bool LocalFileTransport::isSameAs(const FileTransport& other) const {
    if (FileTransport::isSameAs(other)) return true;
    std::error_code failure;
    return awString::equal(transportId(), other.transportId()) &&
           std::filesystem::equivalent(mPath.asUTF8(), other.getFullName().asUTF8(), failure);
}

std::string LocalFileTransport::place() const {
    std::error_code failure;
    const std::filesystem::path path = std::filesystem::absolute(mPath.asUTF8(), failure);
    return std::filesystem::weakly_canonical(path, failure).string();
}

}  // namespace awOS
