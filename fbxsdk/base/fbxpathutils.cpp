#include "fbxsdk/base/fbxpathutils.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

#include <strings.h>
#include <sys/stat.h>
#include <unistd.h>

#include "fbxsdk/base/fbxfolder.h"

namespace fbxsdk {
namespace {

using Components = std::vector<std::string_view>;

constexpr const char* kSeparators = "/\\";
constexpr std::size_t kNone = std::string_view::npos;

// What the host put in the place of TMPDIR.
char gTempPath[260];

bool IsSeparator(char c) {
    return c == '/' || c == '\\';
}
std::string_view View(const char* text) {
    return text ? std::string_view(text) : std::string_view();
}
FbxString Text(std::string_view text) {
    return FbxString(text.data(), text.size());
}

// The position behind the last separator.
std::size_t NameStart(std::string_view path) {
    const std::size_t separator = path.find_last_of(kSeparators);
    return separator == kNone ? 0 : separator + 1;
}

// The texts between separators that aren't empty.
Components Split(std::string_view path) {
    Components components;
    while (!path.empty()) {
        const std::size_t end = std::min(path.find_first_of(kSeparators), path.size());
        if (end > 0) components.push_back(path.substr(0, end));
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return components;
}

// The same without "." and "..", for a path that begins at a root.
Components SplitFolder(std::string_view path) {
    Components folders;
    for (const std::string_view component : Split(path)) {
        if (component == ".") continue;
        if (component != "..") {
            folders.push_back(component);
        } else if (!folders.empty()) {
            folders.pop_back();
        }
    }
    return folders;
}

FbxString WithSeparator(FbxString path) {
    const std::size_t length = path.GetLen();
    if (length == 0 || !IsSeparator(path.Buffer()[length - 1])) path += '/';
    return path;
}

// The length of "C:" or "//server/share", compared between two paths before they are made relative.
std::size_t DriveLength(std::string_view path) {
    const std::size_t colon = path.rfind(':');
    if (colon != kNone) return colon + 1;
    if (path.size() < 2 || !IsSeparator(path[0]) || path[0] != path[1]) return 0;
    const std::size_t third = path.find_first_of(kSeparators, 2);
    if (third == kNone) return 0;
    return std::min(path.find_first_of(kSeparators, third + 1), path.size());
}

bool IsSameText(std::string_view a, std::string_view b) {
    return a.size() == b.size() && strncasecmp(a.data(), b.data(), a.size()) == 0;
}

// The path's folder without its drive, from the root of the file system on.
std::string FolderOf(std::string_view path, std::size_t driveLength) {
    const std::size_t nameStart = NameStart(path);
    std::string folder(path.substr(0, nameStart));
    folder.erase(0, driveLength);
    const bool isRelative = driveLength == 0 && (folder.empty() || !IsSeparator(folder[0]));
    return isRelative ? std::string(WithSeparator(FbxGetCurrentWorkPath())) + folder : folder;
}

}  // namespace

FbxString FbxGetEnv(const char* name) {
    return name ? std::getenv(name) : nullptr;
}

FbxString FbxGetSystemTempPath() {
    if (*gTempPath) return gTempPath;
    const FbxString folder = FbxGetEnv("TMPDIR");
    if (folder.IsEmpty()) return "/tmp/";
    const FbxString path = WithSeparator(folder);
    return path.GetLen() < sizeof gTempPath ? path : FbxString();
}

bool FbxSetSystemTempPath(const char* path) {
    const std::string_view text = View(path);
    if (text.size() >= sizeof gTempPath) return false;
    // The path may be the override itself.
    if (!text.empty()) std::memmove(gTempPath, text.data(), text.size());
    gTempPath[text.size()] = '\0';
    return true;
}

FbxString FbxGetCurrentWorkPath() {
    std::error_code error;
    return std::filesystem::current_path(error).c_str();
}
void FbxSetCurrentWorkPath(const char* path) {
    std::error_code error;
    if (path) std::filesystem::current_path(path, error);
}

FbxString FbxGetApplicationDirectory() {
    std::error_code error;
    const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
    return error ? FbxString() : WithSeparator(program.parent_path().c_str());
}

std::size_t GetTempPath(std::size_t size, char* buffer) {
    const char* folder = std::getenv("TMPDIR");
    const FbxString path = folder ? WithSeparator(folder) : FbxString("/tmp/");
    const std::size_t length = path.GetLen();
    if (!buffer || length >= size) return 0;
    std::memcpy(buffer, path.Buffer(), length + 1);
    return length;
}

FbxString FbxPathUtils::Bind(const char* root, const char* path, bool clean) {
    FbxString bound;
    if (!IsRelative(path)) {
        bound = path;
    } else {
        bound = WithSeparator(root) + path;
    }
    return clean ? Clean(bound) : bound;
}

FbxString FbxPathUtils::Clean(const char* path) {
    const std::string_view text = View(path);
    if (text.empty()) return FbxString();
    std::size_t leadingUps = 0;
    Components kept;
    for (const std::string_view component : Split(text)) {
        if (component == ".") continue;
        if (component != "..") {
            kept.push_back(component);
        } else if (kept.empty()) {
            ++leadingUps;
        } else {
            kept.pop_back();
        }
    }
    const bool isAbsolute = text[0] == '/';
    // Nothing lies above the root.
    if (isAbsolute && leadingUps > 0) return FbxString();
    kept.insert(kept.begin(), leadingUps, "..");
    std::string clean;
    clean.reserve(text.size() + 1);
    for (const std::string_view component : kept) {
        if (isAbsolute || !clean.empty()) clean += '/';
        clean += component;
    }
    return isAbsolute && clean.empty() ? FbxString("/") : Text(clean);
}

FbxString FbxPathUtils::GetFolderName(const char* path) {
    const std::string_view text = View(path);
    const std::size_t nameStart = NameStart(text);
    return nameStart == 0 ? FbxString() : Text(text.substr(0, nameStart - 1));
}

FbxString FbxPathUtils::GetFileName(const char* path, bool withExtension) {
    std::string_view text = View(path);
    text.remove_prefix(NameStart(text));
    return Text(withExtension ? text : text.substr(0, text.rfind('.')));
}

FbxString FbxPathUtils::GetExtensionName(const char* path) {
    std::string_view text = View(path);
    text.remove_prefix(NameStart(text));
    const std::size_t dot = text.rfind('.');
    return dot == kNone ? FbxString() : Text(text.substr(dot + 1));
}

FbxString FbxPathUtils::ChangeExtension(const char* path, const char* extension) {
    const std::string_view text = View(path);
    const std::size_t dot = text.rfind('.');
    const bool hasExtension = dot != kNone && dot >= NameStart(text);
    return Text(hasExtension ? text.substr(0, dot) : text) + extension;
}

bool FbxPathUtils::IsRelative(const char* path) {
    return path && *path != '/';
}

FbxString FbxPathUtils::GetRelativePath(const char* root, const char* path) {
    const std::string_view from = View(root), to = View(path);
    const std::size_t fromDrive = DriveLength(from), toDrive = DriveLength(to);
    if (!IsSameText(from.substr(0, fromDrive), to.substr(0, toDrive))) return path;

    const std::string fromFolder = FolderOf(from, fromDrive), toFolder = FolderOf(to, toDrive);
    const Components fromParts = SplitFolder(fromFolder), toParts = SplitFolder(toFolder);
    std::size_t common = 0;
    while (common < std::min(fromParts.size(), toParts.size()) &&
           IsSameText(fromParts[common], toParts[common])) {
        ++common;
    }
    std::string relative;
    for (std::size_t i = common; i < fromParts.size(); ++i) {
        relative += "../";
    }
    for (std::size_t i = common; i < toParts.size(); ++i) {
        relative.append(toParts[i]) += '/';
    }
    return Text(relative += to.substr(NameStart(to)));
}

FbxString FbxPathUtils::GetRelativeFilePath(const char* root, const char* path) {
    const std::string_view text = View(path);
    const std::size_t nameStart = NameStart(text);
    const FbxString folder =
        nameStart == 0 ? WithSeparator(FbxGetCurrentWorkPath()) : Text(text.substr(0, nameStart));
    const FbxString relative = GetRelativePath(root, folder);
    const FbxString name = Text(text.substr(nameStart));
    return relative.IsEmpty() ? name : Bind(relative, name);
}

FbxString FbxPathUtils::Resolve(const char* path) {
    if (!IsRelative(path)) return Clean(path);
    const FbxString folder = FbxGetCurrentWorkPath();
    return Clean(WithSeparator(folder.IsEmpty() ? FbxGetSystemTempPath() : folder) + path);
}

FbxString FbxPathUtils::GenerateFileName(const char* folder, const char* prefix) {
    FbxString path = WithSeparator(folder ? FbxString(folder) : FbxGetSystemTempPath());
    path += prefix;
    path += "XXXXXX";
    // The file is made at once: in a shared folder somebody else could take a name that is only promised.
    const int file = mkstemp(path.Buffer());
    if (file < 0) return FbxString();
    close(file);
    return path;
}

bool FbxPathUtils::Exist(const char* path) {
    struct stat status;
    return path && stat(path, &status) == 0 && S_ISDIR(status.st_mode);
}

bool FbxPathUtils::Create(const char* path) {
    const FbxString folder = Clean(path);
    if (folder.IsEmpty()) return false;
    std::error_code error;
    std::filesystem::create_directories(folder.Buffer(), error);
    return Exist(folder);
}

bool FbxPathUtils::Delete(const char* path) {
    std::string_view text = View(path);
    if (text.size() < 2 || text.size() > 1000) return false;
    // With a separator at its end, a link would stand for the folder that it points to.
    while (!text.empty() && text.back() == '/')
        text.remove_suffix(1);
    const FbxString entry = Text(text);
    // "/." is the root as well.
    if (Resolve(entry).GetLen() < 2) return false;
    std::error_code error;
    const std::uintmax_t count = std::filesystem::remove_all(entry.Buffer(), error);
    return !error && count > 0;
}

bool FbxPathUtils::IsEmpty(const char* path) {
    FbxFolder folder;
    if (!folder.Open(path)) return true;
    do {
        const FbxString name = folder.GetEntryName();
        if (name != "." && name != "..") return false;
    } while (folder.Next());
    return true;
}

}  // namespace fbxsdk
