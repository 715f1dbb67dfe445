#include "fbxsdk/fileio/fbxioworker.h"

#include <utility>

namespace fbxsdk {

void FbxIOWorker::Start(std::function<bool()> job) {
    Wait();
    mJob = std::move(job);
    mResult = false;
    mIsRunning = true;
    mThread = std::make_unique<FbxThread>(Run, this);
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
