#include "fbxsdk/base/fbxiotargetfile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <random>
#include <utility>

namespace fbxsdk {

namespace {

// Where a chain of links ends, whether there is a file or not.
std::filesystem::path FollowLinks(std::filesystem::path path) {
    constexpr int kMostLinks = 40;
    std::error_code error;
    for (int i = 0; i < kMostLinks && std::filesystem::is_symlink(path, error); ++i)
        path = path.parent_path() / std::filesystem::read_symlink(path, error);
    return path;
}

}  // namespace

bool FbxIOTargetFile::MakeNew(const char* path, unsigned int permissions) {
    const int descriptor = open(path, O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, permissions);
    return descriptor >= 0 && close(descriptor) == 0;
}

bool FbxIOTargetFile::Create(const char* target, unsigned int permissions) {
    Discard();
    struct stat status;
    if (stat(target, &status) == 0 && S_ISDIR(status.st_mode)) return false;

    mTarget = target;
    std::string folder = target;
    folder.resize(folder.rfind('/') + 1);
    std::random_device random;
    for (int attempt = 0; attempt < 100; attempt++) {
        char name[32];
        std::snprintf(name, sizeof name, ".fbx-%08x%08x.tmp", random(), random());
        std::string path = folder + name;
        if (MakeNew(path.c_str(), permissions)) {
            // Needs no memory, without which nobody would remove the file.
            mPath = std::move(path);
            return true;
        }
        if (errno != EEXIST) return false;
    }
    return false;
}

bool FbxIOTargetFile::CreateForCaller(const char* target) {
    const std::string file = FollowLinks(target).string();
    struct stat status;
    if (stat(file.c_str(), &status) != 0) return Create(file.c_str(), 0666);
    // A device or a pipe isn't there to be replaced.
    if (!S_ISREG(status.st_mode)) return false;
    const mode_t permissions = status.st_mode & 0777;
    // Never open to more than the old file, not even for a moment.
    if (!Create(file.c_str(), permissions)) return false;
    if (chmod(mPath.c_str(), permissions) == 0) return true;
    Discard();
    return false;
}

bool FbxIOTargetFile::Flush() const {
    const int descriptor = open(mPath.c_str(), O_WRONLY | O_CLOEXEC);
    if (descriptor < 0) return false;
    int result;
    do {
        result = fsync(descriptor);
    } while (result != 0 && errno == EINTR);
    // Some file systems can't do it.
    const bool isFlushed = result == 0 || errno == EINVAL || errno == ENOTSUP || errno == ENOSYS;
    close(descriptor);
    return isFlushed;
}

bool FbxIOTargetFile::Commit() {
    if (std::rename(mPath.c_str(), mTarget.c_str()) != 0) {
        Discard();
        return false;
    }
    mPath.clear();
    return true;
}

void FbxIOTargetFile::Discard() {
    if (!mPath.empty()) unlink(mPath.c_str());
    mPath.clear();
}

}  // namespace fbxsdk
