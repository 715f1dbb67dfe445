/*
 * Keeps the settings that hold for the whole process: a search path, the work and project folders,
 * the folder for temporary files and a word of option flags. Around them are helpers that look for
 * files and programs, make names, and take names apart into base, extension and version. FLfindcmd
 * and FLfinddriver swap another path in for the time of their call and then put the former one
 * back. A path carries a mark that says whether it is the caller's, and FLswitchpath frees the
 * former path only without that mark.
 */
#include "components/iff/flEnvironment.h"

#include <fcntl.h>
#include <sys/random.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <string>
#include <string_view>
#include <utility>

#include "fbxsdk/base/fbximmortal.h"

namespace fbxsdk {

namespace {

FLpath* flpath = nullptr;
// Made from PATH on the first FLfindcmd and then kept, so later changes of PATH aren't seen. It
// has the caller's mark, so that FLswitchpath doesn't free it.
FLpath* flcmdpath = nullptr;
unsigned flflags = 0;

constexpr std::string_view kBetweenFolders = " \t:";

// Returns a copy, because what getenv points to may change with a later setenv. A variable that is
// set but empty gives the empty text, not the other value.
std::string Environment(const char* name, const char* otherwise = "") {
    const char* value = std::getenv(name);
    return value ? value : otherwise;
}

// A folder that the environment names until somebody sets it.
struct Folder {
    const char* mVariable;
    const char* mOtherwise;
    std::string mValue{};

    // The pointer holds until the next Set. As long as the value is empty, the environment is
    // asked again.
    const char* Get() {
        if (mValue.empty()) mValue = Environment(mVariable, mOtherwise);
        return mValue.c_str();
    }
    // The variable is set too, so that programs started from here see the same folder.
    void Set(const char* value) {
        mValue = value;
        ::setenv(mVariable, value, 1);
    }
};

Folder& Work() {
    static fbxsdk::FbxImmortal<Folder> folder("GRAPH", "/usr/users/graph");
    return *folder;
}
Folder& Project() {
    static fbxsdk::FbxImmortal<Folder> folder("PROJ", ".");
    return *folder;
}

// Each folder gets one slash at its end: " /a:/b//" adds "/a/" and "/b/", and "/" stays as it is.
// A folder longer than 1024 sets an error and is left out, while those behind it are still added.
void AddFolders(FLpath* path, std::string_view text) {
    text = text.substr(0, 4095);
    while (true) {
        text.remove_prefix(std::min(text.find_first_not_of(kBetweenFolders), text.size()));
        if (text.empty()) return;
        std::string folder(text.substr(0, text.find_first_of(kBetweenFolders)));
        text.remove_prefix(folder.size());
        if (folder.size() > 1024) {
            FLsetoserror(ENAMETOOLONG);
            continue;
        }
        while (folder.ends_with('/'))
            folder.pop_back();
        folder += '/';
        if (_FLnode* node = FLnewnode(folder.c_str(), 0, sizeof(_FLnode))) FLtailnode(path, node);
    }
}

FLpath* NewPath(const char* text, bool isCallers) {
    FLpath* path = static_cast<FLpath*>(std::malloc(sizeof(FLpath)));
    if (!path) {
        FLseterror(kFLnoMemory);
        return nullptr;
    }
    FLinitlist(path);
    path->isCallers = isCallers;
    if (text) AddFolders(path, text);
    return path;
}

bool IsFolder(const char* name) {
    std::error_code error;
    return std::filesystem::is_directory(name, error);
}

// A word as FLfindfile takes it, which can be run as well.
const char* FindProgram(const std::string& name) {
    const char* folder = FLfindfile(name.c_str(), "r");
    if (folder && ::access(name.c_str(), X_OK) != 0) {
        fl::FailSystem();
        return nullptr;
    }
    return folder;
}

// The buffer has to hold the part and one char more for the closing 0, which isn't checked here.
// Null means that nobody wants the part.
void CopyPart(char* buffer, std::string_view part) {
    if (buffer) buffer[part.copy(buffer, part.size())] = '\0';
}

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

// What follows a period before a version: "3", "-3" or a comma.
bool BeginsVersion(std::string_view text) {
    return !text.empty() &&
           (IsDigit(text[0]) || text[0] == ',' || (text[0] == '-' && text.size() > 1 && IsDigit(text[1])));
}

}  // namespace

FLpath* FLbuildpath(const char* text) {
    return NewPath(text, true);
}

void FLaddpath(const char* text) {
    if (!flpath) flpath = NewPath(nullptr, false);
    if (flpath && text) AddFolders(flpath, text);
}

void FLsetpath(const char* text) {
    FLswitchpath(NewPath(text, false));
}

void FLswitchpath(FLpath* path) {
    FLpath* before = FLswappath(path);
    if (before && before != path && !before->isCallers) FLfreepath(before);
}

// Nothing is freed, so whoever swaps has to put the result back or free it.
FLpath* FLswappath(FLpath* path) {
    return std::exchange(flpath, path);
}

void FLfreepath(FLpath* path) {
    if (path) FLfreelist(path);
}

// Gives an empty string if the name can be used as it stands, since no folder has to go in front,
// and null otherwise. A + in the mode asks for writing as well.
const char* FLfindfile(const char* name, const char* mode) {
    if (!name || !*name || !mode || mode[0] != 'r') {
        FLseterror(!name || !*name ? kFLnoName : kFLbadArgument);
        return nullptr;
    }
    const int access = std::strchr(mode, '+') ? R_OK | W_OK : R_OK;
    if (::access(name, access) == 0) {
        // Folders pass access too, so they are refused by an error of their own, which errno has
        // to hold before FailSystem runs.
        errno = IsFolder(name) ? EISDIR : 0;
        if (errno == 0) return "";
    }
    fl::FailSystem();
    return nullptr;
}

const char* FLfindcmd(const char* text) {
    std::string_view word = text ? text : "";
    word.remove_prefix(std::min(word.find_first_not_of(" \t"), word.size()));
    // Only the first word names the program: " ls -l" becomes "ls".
    word = word.substr(0, word.find_first_of(" \t"));
    if (!flcmdpath) flcmdpath = NewPath(Environment("PATH").c_str(), true);
    FLpath* before = FLswappath(flcmdpath);
    const char* folder = FindProgram(std::string(word));
    FLswappath(before);
    return folder;
}

const char* FLfinddriver(const char* name) {
    char folders[4096];
    FLmakepath(folders, "drivers");
    FLpath* path = FLbuildpath(folders);
    FLpath* before = FLswappath(path);
    const char* folder = FindProgram(name ? name : "");
    // The former path has to be back before this one is freed, or flpath would point to freed
    // memory.
    FLswappath(before);
    FLfreepath(path);
    return folder;
}

void FLmakepath(char* buffer, const char* subfolder) {
    const std::string sub = subfolder, home = Environment("HOME"), work = Work().Get();
    const std::string text = ". " + home + "/.flib/" + sub + " " + home + "/.psoft/" + sub + " " + work +
                             "/flib/" + sub + " " + work + "/psoft/" + sub + " " + Environment("FLIB") + "/" +
                             sub + " " + Environment("PSOFT") + "/" + sub + " /usr/lib/flib/" + sub +
                             " /usr/lib/psoft/" + sub + " /usr/local/psoft/lib/" + sub +
                             " /usr/local/spi/lib/" + sub;
    // Callers have to bring 4096 bytes. A longer list gives an empty string, so that no folder is
    // cut in the middle.
    CopyPart(buffer, text.size() < 4096 ? text : "");
}

const char* FLtmpdir() {
    // FLTMPDIR goes before TMPDIR, and that before P_tmpdir. They are looked up once, so the
    // pointer stays good and later changes have no effect.
    static const fbxsdk::FbxImmortal<std::string> fltmpdir(
        Environment("FLTMPDIR", Environment("TMPDIR", P_tmpdir).c_str()));
    return (*fltmpdir).c_str();
}

// Puts a random number behind the prefix, as in "/tmp/ab7" for "ab" and 7, and tries again while
// that name exists. The buffer needs 1024 bytes; a name that doesn't fit gives an empty string.
void FLtmpname(char* buffer, const char* prefix) {
    std::string name;
    do {
        std::uint64_t random = 0;
        if (::getrandom(&random, sizeof random, 0) != sizeof random) random = 0;
        name = std::string(FLtmpdir()) + "/" + (prefix ? prefix : "") + std::to_string(random);
    } while (::access(name.c_str(), F_OK) == 0);
    CopyPart(buffer, name.size() < 1024 ? name : "");
}

void FLsetwork(const char* work, const char* project) {
    if (work) Work().Set(work);
    if (project) Project().Set(project);
}

const char* FLgetwork(const char** project) {
    if (project) *project = Project().Get();
    return Work().Get();
}

unsigned FLflags() {
    return flflags;
}

// Options 3 and 4 are turned round: a value of 0 sets their flag and others clear it, while option
// 2 is set by any value but 0. For option 1, 0 sets both flags, 2 sets 0x10 alone and the rest
// clears both. Other options change nothing.
void FLconfig(int option, int value) {
    const auto set = [](unsigned flag, bool on) { flflags = on ? flflags | flag : flflags & ~flag; };
    switch (option) {
        case 1:
            set(kFLkeepsStreams, value == 0);
            set(0x10, value == 0 || value == 2);
            break;
        case 2:
            set(kFLmapsMemory, value != 0);
            break;
        case 3:
            set(kFLwritesZ, value == 0);
            break;
        case 4:
            set(kFLreadsCompressed, value == 0);
            break;
    }
}

// The result is the whole word of flags, not the former state of this one.
unsigned FLsetreorder(int on) {
    return flflags = on ? flflags | kFLreorders : flflags & ~kFLreorders;
}

// The first period before a version and the last one before anything else divide the name, in
// either order: "pic.iff.3" and "pic.3.iff" both give "pic", "iff" and "3". From "a.tar.gz" come
// "a.tar" and "gz".
void FLgetext(const char* path, char* base, char* extension, char* version) {
    std::string_view name = path;
    name.remove_prefix(name.rfind('/') + 1);  // none: npos + 1 is 0
    std::size_t ofVersion = std::string_view::npos, ofExtension = std::string_view::npos;
    for (std::size_t dot = name.find('.'); dot != std::string_view::npos; dot = name.find('.', dot + 1)) {
        if (!BeginsVersion(name.substr(dot + 1)))
            ofExtension = dot;
        else if (ofVersion == std::string_view::npos)
            ofVersion = dot;
    }
    const auto part = [&](std::size_t dot, std::size_t other) {
        if (dot == std::string_view::npos) return std::string_view();
        // A part ends at the other period if that comes later, or else with the name. In "pic.3.5"
        // the version is therefore "3.5".
        return name.substr(dot + 1, other != std::string_view::npos && other > dot ? other - dot - 1
                                                                                   : std::string_view::npos);
    };
    const std::string_view found = part(ofExtension, ofVersion), number = part(ofVersion, ofExtension);
    // npos is the greatest value, so a period that is missing never decides, and with none at all
    // the whole name is the trunk.
    const std::string_view trunk = name.substr(0, std::min(ofVersion, ofExtension));
    CopyPart(base, trunk);
    CopyPart(extension, found);
    CopyPart(version, number);
}

int FLcheckext(const char* name, const char* extension) {
    const std::string_view text = name;
    if (text.starts_with('|') || text.starts_with("pipe:")) return 0;
    const std::string searched = std::string(".") + extension;
    // A version or another extension may follow: for "iff", "a.iff.3" passes and "a.iffy" doesn't.
    // The search goes on after a miss, so "a.iffy.iff" passes.
    for (std::size_t found = text.find(searched); found != std::string_view::npos;
         found = text.find(searched, found + 1)) {
        const std::size_t behind = found + searched.size();
        if (behind == text.size() || text[behind] == ',' || text[behind] == '.') return 1;
    }
    return 0;
}

int FListty(const char* name) {
    const std::string_view text = name;
    if (text.starts_with("fd:")) return ::isatty(std::atoi(name + 3));
    if (text.find(':') != std::string_view::npos) return 0;
    constexpr std::string_view kStandard[] = {"stdin", "stdout", "stderr"};
    for (int descriptor = 0; descriptor < 3; ++descriptor)
        if (text == kStandard[descriptor]) return ::isatty(descriptor);
    // O_NONBLOCK keeps the open from waiting at a named pipe that has no writer, and O_NOCTTY
    // keeps a terminal from becoming the controlling one of this process.
    const int descriptor = ::open(name, O_RDONLY | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    if (descriptor < 0) return 0;
    const int terminal = ::isatty(descriptor);
    ::close(descriptor);
    return terminal;
}

int ACCESS(const char* name, int mode) {
    return ::access(name, mode);
}

// A file that exists is emptied. The result is 1 only if closing worked too.
int FLcreateIFFFile(const char* path) {
    std::FILE* file = std::fopen(path, "wb");
    return file && std::fclose(file) == 0;
}

namespace {

int MemoryOf(const FLhandle* file, int* overhead) {
    const int blocks = FLminfo(&file->mkeys, overhead);
    *overhead += static_cast<int>(sizeof(FLhandle) + file->userLen);
    return blocks;
}

// Null for the file asks for the sum over all handles in flfilelist.
int MemoryInfo(const FLhandle* file, int* overhead) {
    int extra = 0, total = 0;
    if (file) {
        total = MemoryOf(file, &extra);
    } else {
        // The node without a next ends the list and isn't counted as a handle.
        for (const _FLnode* node = flfilelist.head; node->next; node = node->next) {
            int ofHandle = 0;
            total += MemoryOf(static_cast<const FLhandle*>(node), &ofHandle);
            extra += ofHandle;
        }
    }
    if (overhead) *overhead = extra;
    return total;
}

}  // namespace

int FLfminfo(const _FLfile* file, int* overhead) {
    return MemoryInfo(file, overhead);
}
int FLfminfo8(const _FLfile8* file, int* overhead) {
    return MemoryInfo(file, overhead);
}

}  // namespace fbxsdk
