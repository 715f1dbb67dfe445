/*
 * Finds folders and names for temporary files, makes such files and folders, and clears out old
 * ones. The default folder comes from getTempDirectory, which looks first at one static string
 * that setTempDirectory changes. NewName merely checks that a name is free, while openTemp lets
 * mkstemp choose the name and create the file in one step. Both transport methods replace mPath,
 * so that later calls act on what was made. Cleanup lists a folder and deletes the entries that
 * match a table of name shapes and are old enough.
 */
#include "components/aw/os/awOSTmpFilename.h"

#include <sys/random.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <ctime>

#include "components/aw/os/awOSFile.h"
#include "components/aw/os/awOSFileOps.h"
#include "components/aw/os/awOSLocalFileTransport.h"
#include "fbxsdk/base/fbximmortal.h"

namespace awOS {

using awString::IString;
using awString::kNowhere;
using awUtil::Error;

namespace {

constexpr std::time_t kSevenDays = 604800;

// Empty unless somebody set it.
IString& ClientSpecifiedTmpDir() {
    static fbxsdk::FbxImmortal<IString> clientSpecifiedTmpDir;
    return *clientSpecifiedTmpDir;
}

Filename NewName(const Filename& folder, const wchar_t* prefix, const IString& suffix) {
    // Process 4711 with the suffix tmp gets a name like ASTMP.4711kqbdmxay.tmp. lstat doesn't
    // follow links, so a link that leads nowhere still counts as taken. ENOENT alone proves a name
    // free; another error, such as a folder that may not be searched, would meet the next name
    // too, so it ends the search with an empty name.
    for (int attempt = 0; attempt < 10; ++attempt) {
        IString name;
        name.format(L"%S.%d%S", prefix, static_cast<int>(::getpid()), RandomLetters(8).asWChar());
        if (suffix.length() > 0) name.append(L'.').append(suffix);
        const Filename path(folder.name(), name);
        struct stat status;
        if (::lstat(path.name().asUTF8(), &status) != 0) return errno == ENOENT ? path : Filename();
    }
    return Filename();
}

// How the names of this library's temporary files look; '#' is a digit.
struct Shape {
    // Has to cover both start and end, because Looks checks no length and name.length() - end
    // would wrap below zero. It is larger than their sum: awc and tmp# have 7 characters, and the
    // minimum of 10 asks for three more between them, as in awcabctmp7.
    unsigned minimum;
    const wchar_t *start, *end;
};
constexpr Shape kShapes[] = {
    {13, L"awt", L".awtemp"}, {15, L"awtemporaryfi.", L""}, {5, L"", L".aw~"},
    {10, L"awc", L"tmp#"},    {14, L"awc", L"tmp#.awx"},
};

bool Looks(const IString& name, unsigned from, const wchar_t* like) {
    for (unsigned i = 0; like[i]; ++i) {
        const wchar_t c = name[from + i];
        if (like[i] == L'#' ? !awString::isDigit(c) : c != like[i]) return false;
    }
    return true;
}

bool IsOurs(const IString& name) {
    for (const Shape& shape : kShapes) {
        const unsigned end = IString(shape.end).length();
        if (name.length() >= shape.minimum && Looks(name, 0, shape.start) &&
            Looks(name, name.length() - end, shape.end))
            return true;
    }
    return false;
}

// Follows no link: in a shared folder it may be somebody's trap.
bool IsOldFile(const Filename& name, std::time_t now) {
    struct stat status;
    return ::lstat(name.name().asUTF8(), &status) == 0 && S_ISREG(status.st_mode) &&
           status.st_mtime < now - kSevenDays;
}

}  // namespace

IString RandomLetters(unsigned count) {
    IString letters;
    // A byte of 53 gives 53 % 25 = 3, the letter d. A failed or rejected draw adds nothing and the
    // loop draws again, so the result has exactly `count` letters.
    while (letters.length() < count) {
        unsigned char byte;
        // 250 is the last multiple of 25: beyond it, some letters would come more often.
        if (::getrandom(&byte, 1, 0) == 1 && byte < 250)
            letters.append(static_cast<wchar_t>(L'a' + byte % 25));
    }
    return letters;
}

void setTempDirectory(const IString& path) {
    ClientSpecifiedTmpDir() = path;
}

Filename getTempDirectory() {
    if (ClientSpecifiedTmpDir().length() > 0) return Filename(ClientSpecifiedTmpDir());
    const char* folder = std::getenv("TMPDIR");
    return Filename(IString(folder ? folder : "/tmp", awString::kEncodingUTF8));
}

Filename createTmpFilename(const IString& suffix, const wchar_t* prefix) {
    return NewName(getTempDirectory(), prefix ? prefix : L"ASTMP", suffix);
}

Filename createNewFilenameVariant(const Filename& folder, const wchar_t* prefix, const IString& suffix) {
    return NewName(folder, prefix ? prefix : L"recover", suffix);
}

int cleanupTempDirectory(const IString& folder) {
    const Filename path(folder);
    if (path.name().length() == 0) return 0;
    IStrings entries;
    // Bare names, since IsOurs compares from the first character: a folder in front would hide the
    // start.
    File(path.name()).readDir(entries, false);
    const std::time_t now = std::time(nullptr);
    int deleted = 0;
    for (const IString& entry : entries) {
        const Filename file(path.name(), entry);
        // The name is checked first, which spares an lstat for foreign entries.
        if (IsOurs(entry) && IsOldFile(file, now) && fileDelete(file).code == 0) ++deleted;
    }
    return deleted;
}

int cleanupTempDirectory() {
    const IString folder = getTempDirectory().name();
    const int deleted = cleanupTempDirectory(folder);
    return awString::equal(folder, L"/tmp") ? deleted : deleted + cleanupTempDirectory(L"/tmp");
}

// -- Temporary files and folders of the local transport --

IString LocalFileTransport::makeTempNameSeed(const IString& path) {
    const Filename name(path);
    IString seed = awString::plus(name.basename(), name.baseSuffix());
    if (seed.length() == 0 || awString::equal(seed, L"."))
        seed.format(L"ASTMP%d", static_cast<int>(::getpid()));
    // mkstemp demands six X at the very end and replaces them. Process 4711 without a usable name
    // gets ASTMP4711XXXXXX.
    return seed.append(L"XXXXXX");
}

IString LocalFileTransport::makeTempLocation(const IString& path) {
    const IString folder = Filename(path).dirname();
    return folder.length() > 0 ? folder : getTempDirectory().name();
}

Error LocalFileTransport::openTemp(int flags) {
    const std::string mode = OpenMode(flags);
    close();
    if (mode.empty()) return File::getError(4);
    const IString location = makeTempLocation(mPath);
    IString seed = makeTempNameSeed(mPath);
    int file = -1;
    for (int attempt = 0; attempt < 10 && file < 0; ++attempt) {
        // A fresh copy for each attempt, because mkstemp writes into its argument. After EEXIST
        // the next seed is made of five random letters instead of the path's own name; other
        // errors end the loop.
        std::string name = Filename::join(location, seed).asUTF8();
        file = ::mkstemp(name.data());
        if (file >= 0)
            mPath = Filename(IString(name.c_str(), awString::kEncodingUTF8)).name();
        else if (errno != EEXIST)
            break;
        seed = makeTempNameSeed(RandomLetters(5));
    }
    if (file < 0) return File::getError(errno == ENOENT ? 18 : errno == EEXIST ? 2 : 4);
    // From here the stream owns the descriptor. If fdopen fails, nobody does, so it is closed by
    // hand and the empty file is removed.
    mStream.reset(::fdopen(file, mode.c_str()));
    if (mStream) return Error();
    ::close(file);
    ::unlink(mPath.asUTF8());
    return File::getError(4);
}

Error LocalFileTransport::makeTempDirectory() {
    // Taken before the loop, which overwrites mPath. After a third failure mPath keeps the last
    // name tried.
    const IString location = makeTempLocation(mPath);
    Error error;
    for (int attempt = 0; attempt < 3; ++attempt) {
        mPath = Filename::join(location, RandomLetters(10));
        // isDirectory may have remembered an answer for the previous path.
        mDirectoryKnown = false;
        error = makeDirectory();
        if (error.code == 0) break;
    }
    return error;
}

}  // namespace awOS

using awString::IString;

wchar_t* awOS_CreateTemporaryFileNameW(const wchar_t* suffix) {
    const IString name = awOS::createTmpFilename(suffix).name();
    // An empty name, when none was found, becomes null for the C caller.
    return name.length() > 0 ? name.copyAsWChar() : nullptr;
}

char* awOS_CreateTemporaryFileName(const char* suffix) {
    const IString name = awOS::createTmpFilename(IString(suffix, awString::kEncodingUTF8)).name();
    return name.length() > 0 ? name.copyAsMultibyte(awString::kEncodingUTF8) : nullptr;
}

wchar_t* awOS_GetTemporaryDirectoryW() {
    return awOS::getTempDirectory().name().copyAsWChar();
}

char* awOS_GetTemporaryDirectory() {
    return awOS::getTempDirectory().name().copyAsMultibyte(awString::kEncodingUTF8);
}
