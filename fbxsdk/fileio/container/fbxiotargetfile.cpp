/*
 * Reserves an empty file with a random name beside a target path. Committing renames it onto the
 * target, which keeps its old content until then. A non-empty mPath marks such a pending file, and
 * creating another deletes it first.
 */
#include "fbxsdk/fileio/container/fbxiotargetfile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <random>

namespace fbxsdk {

bool FbxIOTargetFile::Create(const char* target, unsigned int permissions) {
    Discard();
    struct stat status;
    if (stat(target, &status) == 0 && S_ISDIR(status.st_mode)) return false;

    std::string folder = target;
    // Without a slash, rfind gives npos and npos + 1 wraps to 0, so the name is relative;
    // "out/a.fbx" leaves "out/".
    folder.resize(folder.rfind('/') + 1);
    std::random_device random;
    for (int attempt = 0; attempt < 100; attempt++) {
        char name[32];
        std::snprintf(name, sizeof name, ".fbx-%08x%08x.tmp", random(), random());
        std::string path = folder + name;
        int descriptor = open(path.c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, permissions);
        if (descriptor < 0) {
            if (errno == EEXIST) continue;
            return false;
        }
        close(descriptor);
        mTarget = target;
        mPath = path;
        return true;
    }
    return false;
}

bool FbxIOTargetFile::Commit() {
    // Both paths lie in one folder, as rename can't cross file systems.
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
