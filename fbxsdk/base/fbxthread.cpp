/*
 * Runs a function on a POSIX thread that can be held back before it begins. FbxThread forwards to
 * an FbxThreadImpl, which passes itself to Startup; Startup waits until the suspended flag falls
 * and then runs the function unless it was cancelled. The two flags are shared between both
 * threads under the mutex, while mIsJoinable is used by the owner's calls alone and has no lock.
 * Attributes count only if set before Start.
 */
#include "fbxsdk/base/fbxthread.h"

#include <condition_variable>
#include <mutex>

#include <pthread.h>

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {

class FbxThreadImpl {
public:
    FbxThreadImpl(FbxThreadProc function, void* argument, bool suspended)
        : mFunction(function), mArgument(argument), mIsSuspended(suspended) {
        pthread_attr_init(&mAttributes);
        pthread_attr_setstacksize(&mAttributes, 1048576);
    }
    ~FbxThreadImpl() {
        // The thread uses this record until its end.
        Release(true);
        // Release has to come first: a thread still suspended would never end, and this would wait
        // forever.
        Join();
        pthread_attr_destroy(&mAttributes);
    }

    // If creation fails, mIsJoinable stays false and mThread must not be used; Resume, Join and
    // Kill test the flag for that reason.
    void Start() { mIsJoinable = pthread_create(&mThread, &mAttributes, Startup, this) == 0; }

    // True also for a thread that wasn't suspended, as the result of Release is dropped.
    bool Resume() {
        if (!mIsJoinable) return false;
        Release(false);
        return true;
    }
    bool Join() {
        if (!mIsJoinable) return false;
        // Cleared before the wait, because POSIX doesn't define joining the same thread twice.
        mIsJoinable = false;
        return pthread_join(mThread, nullptr) == 0;
    }
    // mIsJoinable stays set, so the thread is still joined later, at the latest by the destructor.
    bool Kill() {
        if (!mIsJoinable) return false;
        // A suspended thread hasn't begun and simply ends.
        return Release(true) || pthread_cancel(mThread) == 0;
    }

    bool SetPriority(FbxThread::EPriority priority) {
        const bool isSystem = priority >= FbxThread::eHighest && priority <= FbxThread::eRealTime;
        if (!isSystem || pthread_attr_setscope(&mAttributes, PTHREAD_SCOPE_SYSTEM) != 0) {
            pthread_attr_setscope(&mAttributes, PTHREAD_SCOPE_PROCESS);
        }
        pthread_attr_setschedpolicy(&mAttributes, priority == FbxThread::eRealTime ? SCHED_FIFO : SCHED_RR);
        sched_param parameters{};
        parameters.sched_priority = SchedulingPriority(priority);
        return pthread_attr_setschedparam(&mAttributes, &parameters) == 0;
    }

private:
    // eNone and eNormal share the default.
    static int SchedulingPriority(FbxThread::EPriority priority) {
        switch (priority) {
            case FbxThread::eIdle:
                return 0;
            case FbxThread::eLowest:
                return 1;
            case FbxThread::eLow:
                return 20;
            case FbxThread::eHigh:
                return 110;
            case FbxThread::eHighest:
                return 199;
            case FbxThread::eRealTime:
                return 240;
            default:
                return 40;
        }
    }

    // Lets a suspended thread go on, or end without running its function; false when it wasn't suspended.
    bool Release(bool cancel) {
        // Changing the flags under the mutex keeps the waiter from missing the signal between its
        // test and its sleep. The suspended flag only ever falls, so the first release decides
        // whether the function runs.
        const std::lock_guard guard(mMutex);
        if (!mIsSuspended) return false;
        mIsSuspended = false;
        mIsCancelled = cancel;
        mReleased.notify_all();
        return true;
    }

    // True when the function is to run.
    bool WaitForRelease() {
        std::unique_lock guard(mMutex);
        // The condition also covers spurious wakeups and a release that came before this wait.
        mReleased.wait(guard, [this] { return !mIsSuspended; });
        return !mIsCancelled;
    }

    static void* Startup(void* argument) {
        auto* thread = static_cast<FbxThreadImpl*>(argument);
        if (thread->WaitForRelease()) thread->mFunction(thread->mArgument);
        return nullptr;
    }

    pthread_t mThread{};
    pthread_attr_t mAttributes;
    std::mutex mMutex;
    std::condition_variable mReleased;
    // Created and not yet waited for.
    bool mIsJoinable = false;
    FbxThreadProc mFunction;
    void* mArgument;
    bool mIsSuspended;
    bool mIsCancelled = false;
};

FbxThread::FbxThread(FbxThreadProc function, void* argument, bool suspended)
    : mImpl(FbxNew<FbxThreadImpl>(function, argument, suspended)) {
    mImpl->Start();
}
FbxThread::FbxThread(FbxThreadProc function, void* argument, EPriority priority, bool suspended)
    : mImpl(FbxNew<FbxThreadImpl>(function, argument, suspended)) {
    // Must precede Start, since pthread_create reads the attributes.
    mImpl->SetPriority(priority);
    mImpl->Start();
}
FbxThread::~FbxThread() {
    FbxDelete(mImpl);
}

bool FbxThread::Resume() {
    return mImpl->Resume();
}
bool FbxThread::Join() {
    return mImpl->Join();
}
bool FbxThread::Kill() {
    return mImpl->Kill();
}
bool FbxThread::SetPriority(EPriority priority) {
    return mImpl->SetPriority(priority);
}
bool FbxThread::Suspend() {
    return false;
}
FbxThread::EPriority FbxThread::GetPriority() const {
    return eNone;
}
FbxThread::EState FbxThread::GetState() const {
    return eUnknown;
}

}  // namespace fbxsdk
