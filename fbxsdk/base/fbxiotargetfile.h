// A save that can't lose the old file: everything goes to a new file in the same folder, which takes the
// place of the old one by a rename when all of it is written, and is removed otherwise.
#pragma once

#include <string>

namespace fbxsdk {

class FbxIOTargetFile {
public:
    FbxIOTargetFile() = default;
    ~FbxIOTargetFile() { Discard(); }
    FbxIOTargetFile(const FbxIOTargetFile&) = delete;
    FbxIOTargetFile& operator=(const FbxIOTargetFile&) = delete;

    // Makes the new file, empty. False when the folder can't be written or the target is a folder. The
    // system's mask applies to the permissions, as it does to any new file. A link at the target is replaced.
    bool Create(const char* target, unsigned int permissions);
    // For a target that the caller names: a link stays, and the file that it names is replaced. The new file
    // takes the permissions of the old one. False for a target that is no file, such as a device.
    bool CreateForCaller(const char* target);
    // Makes an empty file. False when the path is taken, be it by a link to nowhere.
    static bool MakeNew(const char* path, unsigned int permissions);
    bool IsActive() const { return !mPath.empty(); }
    // The path to write to.
    const char* GetPath() const { return mPath.c_str(); }
    // Waits until the closed file has reached the disk; false when that refuses it. Without this, a power cut
    // after Commit may leave neither the old file nor the new one.
    bool Flush() const;
    // The file must be closed. False, with the new file removed, when the target can't be replaced.
    bool Commit();
    void Discard();

private:
    std::string mTarget;
    std::string mPath;
};

}  // namespace fbxsdk
