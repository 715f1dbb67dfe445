/*
 * Puts checks of state in front of a transport, which does the actual work on files and folders.
 * Operations that need a closed file answer code 9 when it is open, and close answers code 8 when
 * it isn't; otherwise the transport's own error is passed on. The File owns its transport.
 */
#include "components/aw/os/awOSFile.h"

#include <iterator>

namespace awOS {

using awString::IString;
using awUtil::Error;

namespace {

// The position of a text is its error code: 8 is "File is not open", 9 is "File is open". An
// insertion in the middle would change the meaning of the codes used below.
constexpr const char* ErrMsgs[] = {
    "",
    "Not Implemented",
    "File Exists",
    "End Of File",
    "An I/O problem has occurred",
    "No write permission",
    "No read permission",
    "No Overwrite permission",
    "File is not open",
    "File is open",
    "Resource is not a directory",
    "Resource is not a file",
    "The path is too long",
    "The directory is not empty",
    "ErrSyscall",
    "The URL is invalid",
    "Permission Denied",
    "Authentication Failed",
    "File does not exist",
    "Cannot become the parent of a root directory",
};

}  // namespace

// The factory may answer null for a name; isValid tells.
File::File(const IString& name) : mTransport(FileFactory::getFileFactory().getFileTransport(name)) {}

Error File::getError(int code) {
    return Error(code, code == 0 ? nullptr : "%s", ErrMsgs[code]);
}

Error File::read(void* buffer, unsigned size, unsigned* done) {
    return mTransport->read(buffer, size, done);
}

Error File::write(const void* buffer, unsigned size, unsigned* done) {
    return mTransport->write(buffer, size, done);
}

Error File::open(int flags) {
    return isOpen() ? getError(9) : mTransport->open(flags);
}
Error File::openTemp(int flags) {
    return isOpen() ? getError(9) : mTransport->openTemp(flags);
}
Error File::close() {
    return isOpen() ? mTransport->close() : getError(8);
}

Error File::copyTo(File& destination) {
    return isOpen() ? getError(9) : mTransport->copyTo(*destination.mTransport);
}

Error File::moveTo(File& destination) {
    return isOpen() ? getError(9) : mTransport->moveTo(*destination.mTransport);
}

Error File::deleteSelf(int flags) {
    if (isOpen()) return getError(9);
    // A link to a folder is deleted as a link, so that the content of the folder it leads to
    // stays.
    const bool withContent = (flags & kFolderAlone) == 0 && isDirectory() && !mTransport->isLink();
    return withContent ? mTransport->recursiveDeleteSelf() : mTransport->deleteSelf();
}

Error File::makeDirectory() {
    return isOpen() ? getError(9) : mTransport->makeDirectory();
}
Error File::makeTempDirectory() {
    return isOpen() ? getError(9) : mTransport->makeTempDirectory();
}
Error File::makeDirectoryAll() {
    return isOpen() ? getError(9) : mTransport->makeDirectoryAll();
}

Error File::readDir(IStrings& entries, bool fullPaths) {
    if (!isDirectory()) return getError(10);
    // Cleared only after the check, so a name that is no folder leaves the caller's list as it
    // was.
    entries.clear();
    return mTransport->readDir(entries, fullPaths);
}

Error File::query(FileStatus& status, bool ownerAndGroup) const {
    // Reset first, so that a failed query leaves no values of an earlier one behind.
    status.reset();
    Error error = mTransport->query(status);
    return error.code == 0 && ownerAndGroup ? mTransport->queryOwnerGroup(status) : error;
}

Error File::query(const IString& name, FileStatus& status) {
    const File file(name);
    // The test must come before the query, which uses the transport. A name that no transport
    // takes gives code 1.
    return file.isValid() ? file.query(status, false) : getError(1);
}

}  // namespace awOS
