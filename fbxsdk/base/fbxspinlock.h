// A lock for short sections. Not reentrant: a thread that acquires it twice waits forever.
#pragma once

#include <cstdint>

namespace fbxsdk {

// Suspends the calling thread for count x 100 microseconds.
void FbxSleep(int count);

// There is no high-resolution clock on this platform: both return 0.
std::int64_t FbxGetHighResCounter();
std::int64_t FbxGetHighResFrequency();

class FbxSpinLock {
public:
    FbxSpinLock() = default;
    FbxSpinLock(const FbxSpinLock&) = delete;
    FbxSpinLock& operator=(const FbxSpinLock&) = delete;

    void Acquire();
    void Release();

    // For the standard lock guards.
    void lock() { Acquire(); }
    void unlock() { Release(); }

private:
    volatile std::int64_t mSpinLock = 0;
};

}  // namespace fbxsdk
