// Operations on files by name. Paths go to the system as they are.
#pragma once

#include <cstdint>
#include <cstdio>

#include <sys/stat.h>
#include <utime.h>

namespace fbxsdk {

class FbxFileUtils {
public:
    // True for files and folders.
    static bool Exist(const char* path);
    // True for files with bytes of their own: no folder, pipe or device.
    static bool IsFile(const char* path);
    static bool Delete(const char* path);
    static bool Rename(const char* oldPath, const char* newPath);
    // True when the whole file was read and written. A file copied onto itself stays as it is.
    static bool Copy(const char* destination, const char* source);
    static bool HaveSameContent(const char* path, const char* otherPath);
    // 0 for a path that can't be examined, here and for the date.
    static std::int64_t Size(const char* path);
    static bool IsReadOnly(const char* path);
    // The modification time in seconds since the epoch.
    static std::int64_t GetLastDate(const char* path);
    static bool SetLastDate(const char* path, std::int64_t seconds);

    // Reads a line with its line end (LF, CR or CR LF), at most maximum - 1 characters; null at the end.
    static char* FGets(char* buffer, int maximum, std::FILE* file);

    static bool GetFileStat(const char* path, struct stat& status);
    static bool SetFileTime(const char* path, const struct utimbuf& times);
    static std::FILE* OpenFileW(const char* path, const char* mode);
};

}  // namespace fbxsdk
