// Runs one function on a new thread. The object belongs to the thread that made it; its end waits for a
// running function.
#pragma once

namespace fbxsdk {

using FbxThreadProc = void (*)(void* argument);

class FbxThreadImpl;

class FbxThread {
public:
    enum EPriority : int {
        eNone = 0,
        eIdle = 1,
        eLowest = 2,
        eLow = 3,
        eNormal = 4,
        eHigh = 5,
        eHighest = 6,
        eRealTime = 7
    };
    enum EState : int { eUnknown = 0, eRunning = 1, eDead = 2 };

    // A suspended thread waits for Resume.
    FbxThread(FbxThreadProc function, void* argument, bool suspended = false);
    FbxThread(FbxThreadProc function, void* argument, EPriority priority, bool suspended = false);
    FbxThread(const FbxThread&) = delete;
    FbxThread& operator=(const FbxThread&) = delete;
    // A thread still suspended ends without running its function.
    virtual ~FbxThread();

    // All are false when the thread couldn't be created.
    bool Resume();
    // Waits for the function to return; false when that was waited for already.
    bool Join();
    // Asks the system to cancel the thread.
    bool Kill();

    // Effective only for a thread not yet created.
    bool SetPriority(EPriority priority);
    // Not offered by this platform: false, eNone and eUnknown.
    bool Suspend();
    EPriority GetPriority() const;
    EState GetState() const;

private:
    FbxThreadImpl* mImpl;
};

}  // namespace fbxsdk
