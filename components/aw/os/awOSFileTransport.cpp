// What every transport can do with the operations that it has to have.
#include <algorithm>

#include "components/aw/os/awOSFile.h"
#include "fbxsdk/base/fbxscopeguard.h"

namespace awOS {

using awString::IString;
using awUtil::Error;

namespace {

Error NotImplemented() {
    return Error(-1, "This function is not implemented.");
}

bool IsDots(const IString& entry) {
    return awString::equal(entry, L".") || awString::equal(entry, L"..");
}

// The folders that this thread is copying, the outermost first.
thread_local std::vector<std::string> copiedFolders;

bool LiesWithin(const std::string& place, const std::string& folder) {
    return place.starts_with(folder) &&
           (place.size() == folder.size() || folder.ends_with('/') || place[folder.size()] == '/');
}

}  // namespace

Error CopyBytes(IOStream& from, IOStream& to, const IOStream** failedStream) {
    constexpr int kEndOfFile = 3;
    const auto fail = [failedStream](const IOStream& stream, const Error& error) {
        if (failedStream) *failedStream = &stream;
        return error;
    };
    char block[4096];
    while (true) {
        unsigned size = 0;
        const Error read = from.read(block, sizeof block, &size);
        if (read.code != 0 && read.code != kEndOfFile) return fail(from, read);
        const Error written = size > 0 ? to.write(block, size, nullptr) : Error();
        if (written.code != 0) return fail(to, written);
        if (read.code == kEndOfFile) return Error();
    }
}

Error FileTransport::openTemp(int) {
    return NotImplemented();
}
Error FileTransport::makeTempDirectory() {
    return NotImplemented();
}
Error FileTransport::makeDirectoryAll() {
    return NotImplemented();
}

Error FileTransport::queryOwnerGroup(FileStatus& status) {
    status.setOwner("Unknown");
    status.setGroup("Unknown");
    return Error(-1, "This function still not supported.");
}

bool FileTransport::isSameAs(const FileTransport& other) const {
    return awString::equal(getFullName(), other.getFullName());
}

std::string FileTransport::place() const {
    return getFullName().asUTF8();
}

IString FileTransport::EntryName(const IString& entry) const {
    IString name = getFullName();
    if (name.length() == 0 || name[name.length() - 1] != getSeparator()) name.append(getSeparator());
    name.append(entry);
    return name;
}

Error FileTransport::copyTo(FileTransport& destination) {
    if (isOpen() || destination.isOpen()) return File::getError(9);
    if (isSameAs(destination)) return File::getError(7);
    return isDirectory() ? CopyFolderTo(destination) : CopyBytesTo(destination);
}

// A folder copied into itself, or along a link to a folder above, would never end.
Error FileTransport::CopyFolderTo(FileTransport& destination) {
    const std::string from = place();
    if (LiesWithin(destination.place(), from)) return File::getError(7);
    if (std::find(copiedFolders.begin(), copiedFolders.end(), from) != copiedFolders.end())
        return File::getError(7);
    copiedFolders.push_back(from);
    const fbxsdk::FbxScopeGuard done([] { copiedFolders.pop_back(); });
    Error error = destination.makeDirectory();
    return error.code == 0 || error.code == 2 ? recreateDirStructure(destination, false) : error;
}

// The source is opened first: opening the destination empties it.
Error FileTransport::CopyBytesTo(FileTransport& destination) {
    Error error = open(kBinary | kRead);
    if (error.code != 0) return error;
    if (destination.open(kCopyTarget | kWrite).code != 0) {
        close();
        return File::getError(4);
    }
    error = CopyBytes(*this, destination);
    const Error closed = close(), written = destination.close();
    if (error.code != 0) return error;
    return closed.code != 0 ? closed : written;
}

Error FileTransport::moveTo(FileTransport& destination) {
    if (isOpen()) return File::getError(9);
    if (awString::equal(getFullName(), destination.getFullName())) return File::getError(7);
    Error error = copyTo(destination);
    return error.code == 0 ? deleteSelf() : error;
}

Error FileTransport::recreateDirStructure(FileTransport& destination, bool removeSource) {
    if (!isDirectory() || !destination.isDirectory()) return File::getError(10);
    IStrings entries;
    Error first = readDir(entries, false);
    if (first.code != 0) return first;
    for (const IString& entry : entries) {
        if (IsDots(entry)) continue;
        File from(EntryName(entry)), to(destination.EntryName(entry));
        if (!from.isValid() || !to.isValid()) continue;
        Error error = from.copyTo(to);
        if (error.code == 0 && removeSource) error = from.deleteSelf(kFolderAlone);
        if (first.code == 0) first = error;
    }
    return first;
}

// An entry that stays shows as the folder's own failure.
Error FileTransport::recursiveDeleteSelf() {
    IStrings entries;
    Error error = readDir(entries, false);
    if (error.code != 0) return error;
    for (const IString& entry : entries) {
        if (IsDots(entry)) continue;
        File file(EntryName(entry));
        if (file.isValid()) file.deleteSelf(kEntry);
    }
    return deleteSelf();
}

}  // namespace awOS
