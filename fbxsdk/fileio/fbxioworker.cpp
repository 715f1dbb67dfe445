#include "fbxsdk/fileio/fbxioworker.h"

#include <utility>

namespace fbxsdk {

bool FbxIOWorker::Start(std::function<bool()> job) {
    Wait();
    mJob = std::move(job);
    mResult = false;
    mIsRunning = true;
    // Only a thread that exists can be resumed.
    mThread = std::make_unique<FbxThread>(Run, this, true);
    if (mThread->Resume()) return true;
    Wait();
    return false;
}

void FbxIOWorker::Run(void* argument) {
    FbxIOWorker& worker = *static_cast<FbxIOWorker*>(argument);
    worker.mResult = worker.mJob();
    worker.mIsRunning.store(false, std::memory_order_release);
}

bool FbxIOWorker::IsRunning(bool& result) {
    if (mIsRunning.load(std::memory_order_acquire)) return true;
    if (!mThread) return false;
    Wait();
    result = mResult;
    return false;
}

void FbxIOWorker::Wait() {
    if (!mThread) return;
    mThread->Join();
    mThread.reset();
    mIsRunning = false;
}

}  // namespace fbxsdk
