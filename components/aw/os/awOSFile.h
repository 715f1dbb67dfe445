// Files and folders wherever they are stored. A File hands every operation to a transport, which the factory
// chooses by name; without another it is the local one, which works on this system's files with names in
// UTF-8.
//
// Everything answers an Error: 0 is success, the other codes are those of File::getError. Nothing is thrown
// and nothing locked: share an object between threads only with a lock of your own.
#pragma once

#include <ctime>
#include <memory>
#include <string>
#include <vector>

#include "components/aw/Base/Utility/awUtilError.h"
#include "components/aw/os/awOSFilename.h"
#include "components/aw/strings/awIString.h"

namespace awOS {

using IStrings = std::vector<awString::IString>;

// How a file is opened. With both kText and kBinary it is binary.
enum EOpen { kText = 1, kBinary = 2, kRead = 4, kWrite = 8, kAppend = 16, kCopyTarget = 32 };
// How a folder is deleted: alone, or as an entry of one that goes with all that is in it.
enum EDelete { kFolderAlone = 64, kEntry = 128 };

struct FileStatus {
    void reset() { *this = FileStatus(); }
    void setExists(bool value) { exists = value; }
    void setIsReadable(bool value) { isReadable = value; }
    void setIsWritable(bool value) { isWritable = value; }
    void setIsDirectory(bool value) { isDirectory = value; }
    void setIsFile(bool value) { isFile = value; }
    void setIsRemote(bool value) { isRemote = value; }
    void setIsCheckedout(bool value) { isCheckedout = value; }
    void setSize(long long value) { size = value; }
    void setCreationDate(std::time_t value) { creationDate = value; }
    void setLastModification(std::time_t value) { lastModification = value; }
    void setOwner(const awString::CString& value) { owner = value; }
    void setGroup(const awString::CString& value) { group = value; }

    bool exists = false, isReadable = false, isWritable = false, isDirectory = false, isFile = false;
    bool isRemote = false, isCheckedout = false;
    long long size = 0;
    std::time_t creationDate = 0, lastModification = 0;
    awString::CString owner, group;
};

class IOStream {
public:
    virtual ~IOStream() = default;
    // `done` may be null; it gets the bytes read or written, also when the result is a failure.
    virtual awUtil::Error read(void* buffer, unsigned size, unsigned* done) = 0;
    virtual awUtil::Error write(const void* buffer, unsigned size, unsigned* done) = 0;
};

// Copies what is left of one open stream to another. A failure also names the stream that it is of.
awUtil::Error CopyBytes(IOStream& from, IOStream& to, const IOStream** failedStream = nullptr);

// One file or folder in one kind of storage.
class FileTransport : public IOStream {
public:
    virtual awUtil::Error open(int flags) = 0;
    // Opens a new file beside the one named, or in the folder for temporary files, and takes its name.
    virtual awUtil::Error openTemp(int flags);
    virtual awUtil::Error close() = 0;
    virtual awUtil::Error makeDirectory() = 0;
    virtual awUtil::Error makeTempDirectory();
    // Makes the folders above as well.
    virtual awUtil::Error makeDirectoryAll();
    // The entries, "." and ".." among them. A folder that can't be read has none.
    virtual awUtil::Error readDir(IStrings& entries, bool fullPaths) = 0;
    // Copies the file, or the folder with all that is in it, to where the other transport leads.
    virtual awUtil::Error copyTo(FileTransport& destination);
    virtual awUtil::Error moveTo(FileTransport& destination);
    virtual awUtil::Error deleteSelf() = 0;
    virtual bool isDirectory() const = 0;
    virtual bool isOpen() const = 0;
    virtual awString::IString getFullName() const = 0;
    // The name up to its last separator, that one included, and the rest; both empty without one.
    virtual awString::IString getNameTitle() const = 0;
    virtual awString::IString getNameBase() const = 0;
    virtual wchar_t getSeparator() const = 0;
    virtual awString::IString transportId() const = 0;
    virtual awUtil::Error query(FileStatus& status) const = 0;
    virtual awUtil::Error queryOwnerGroup(FileStatus& status);

    awUtil::Error recreateDirStructure(FileTransport& destination, bool removeSource);
    awUtil::Error recursiveDeleteSelf();

    // -- What keeps copies and deletions where they belong --

    // True for a name that only leads to another file or folder.
    virtual bool isLink() const { return false; }
    // True when both lead to one and the same file or folder.
    virtual bool isSameAs(const FileTransport& other) const;
    // The place where links lead in the end; what lies in a folder begins with the folder's place.
    virtual std::string place() const;

private:
    awUtil::Error CopyFolderTo(FileTransport& destination);
    awUtil::Error CopyBytesTo(FileTransport& destination);
    awString::IString EntryName(const awString::IString& entry) const;
};

class FileTransportFactory {
public:
    virtual ~FileTransportFactory() = default;
    // A transport that belongs to the caller, or null when the name isn't for this factory.
    virtual FileTransport* create(const awString::IString& name) = 0;
};

// Takes every name; "file:///a" and "file:a" are "/a".
class LocalFileTransportFactory : public FileTransportFactory {
public:
    FileTransport* create(const awString::IString& name) override;
    static bool s_forceTransportLoad() { return true; }
};

// A file or folder with its transport. Except for isValid, every operation needs one.
class File : public IOStream {
public:
    explicit File(const awString::IString& name);
    // Takes the transport over.
    explicit File(FileTransport* transport) : mTransport(transport) {}

    bool isValid() const { return mTransport != nullptr; }
    FileTransport* getTransport() { return mTransport.get(); }
    const FileTransport* getTransport() const { return mTransport.get(); }

    // The error of a code from 0 to 19, with its text.
    static awUtil::Error getError(int code);

    awUtil::Error read(void* buffer, unsigned size, unsigned* done) override;
    awUtil::Error write(const void* buffer, unsigned size, unsigned* done) override;

    // An open file can't be opened, copied, moved, deleted or made into a folder.
    awUtil::Error open(int flags);
    awUtil::Error openTemp(int flags);
    awUtil::Error close();
    awUtil::Error copyTo(File& destination);
    awUtil::Error moveTo(File& destination);
    // A folder goes with all that is in it, unless kFolderAlone is set.
    awUtil::Error deleteSelf(int flags);
    awUtil::Error makeDirectory();
    awUtil::Error makeTempDirectory();
    awUtil::Error makeDirectoryAll();
    awUtil::Error readDir(IStrings& entries, bool fullPaths);

    bool isOpen() const { return mTransport->isOpen(); }
    bool isDirectory() const { return mTransport->isDirectory(); }
    awString::IString getFullName() const { return mTransport->getFullName(); }
    awString::IString getNameTitle() const { return mTransport->getNameTitle(); }
    awString::IString getNameBase() const { return mTransport->getNameBase(); }
    wchar_t getSeparator() const { return mTransport->getSeparator(); }
    awString::IString transportId() const { return mTransport->transportId(); }

    awUtil::Error query(FileStatus& status, bool ownerAndGroup) const;
    static awUtil::Error query(const awString::IString& name, FileStatus& status);
    static awUtil::Error query(const Filename& name, FileStatus& status) {
        return query(name.name(), status);
    }

private:
    std::unique_ptr<FileTransport> mTransport;
};

class FileFactory {
public:
    virtual ~FileFactory() = default;
    // Both belong to the caller; null when no transport takes the name.
    virtual File* getFile(const awString::IString& name) = 0;
    virtual FileTransport* getFileTransport(const awString::IString& name) = 0;
    // Factories are asked in the order of their registration, before the local one. They aren't owned.
    virtual void registerTransport(FileTransportFactory* factory) = 0;

    // The only one. Made when it is first asked for, by any thread.
    static FileFactory& getFileFactory();
};

}  // namespace awOS
