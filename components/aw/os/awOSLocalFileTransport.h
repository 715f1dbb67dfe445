// The files and folders of this system, with names in UTF-8.
#pragma once

#include <cstdio>
#include <memory>
#include <string>

#include "components/aw/os/awOSFile.h"

namespace awOS {

class LocalFileTransport : public FileTransport {
public:
    explicit LocalFileTransport(const awString::IString& path) : mPath(path) {}

    awUtil::Error read(void* buffer, unsigned size, unsigned* done) override;
    awUtil::Error write(const void* buffer, unsigned size, unsigned* done) override;
    awUtil::Error open(int flags) override;
    awUtil::Error openTemp(int flags) override;
    awUtil::Error close() override;
    awUtil::Error makeDirectory() override;
    awUtil::Error makeTempDirectory() override;
    awUtil::Error makeDirectoryAll() override;
    awUtil::Error readDir(IStrings& entries, bool fullPaths) override;
    awUtil::Error moveTo(FileTransport& destination) override;
    awUtil::Error deleteSelf() override;
    // Remembered once it is known: later changes aren't seen.
    bool isDirectory() const override;
    bool isOpen() const override { return mStream != nullptr; }
    awString::IString getFullName() const override { return mPath; }
    awString::IString getNameTitle() const override;
    awString::IString getNameBase() const override;
    wchar_t getSeparator() const override { return Filename::separator(); }
    awString::IString transportId() const override { return L"LocalFileTransport"; }
    awUtil::Error query(FileStatus& status) const override;
    awUtil::Error queryOwnerGroup(FileStatus& status) override;
    bool isLink() const override;
    bool isSameAs(const FileTransport& other) const override;
    std::string place() const override;

    // The beginning of a temporary file's name, and its folder, for a transport of this path.
    static awString::IString makeTempNameSeed(const awString::IString& path);
    static awString::IString makeTempLocation(const awString::IString& path);

private:
    struct Closer {
        void operator()(std::FILE* stream) const { std::fclose(stream); }
    };

    // The path without separators at its end: behind them lies the folder that a link leads to.
    std::string Entry() const;

    awString::IString mPath;
    std::unique_ptr<std::FILE, Closer> mStream;
    mutable bool mDirectoryKnown = false;
    mutable bool mIsDirectory = false;
};

// The mode of fopen for flags of EOpen; empty when they neither read nor write.
std::string OpenMode(int flags);

}  // namespace awOS
