/*
 * Runs one job at a time on a thread that is created suspended and enlisted before it is resumed.
 * The end of the job alone frees nothing: Wait joins, delists and drops the thread, whether called
 * directly, by the next Start or by IsRunning. A static list under one lock lets WaitForAll find
 * workers by their manager.
 */
#include "fbxsdk/fileio/fbxioworker.h"

#include <utility>

namespace fbxsdk {

bool FbxIOWorker::Start(const FbxManager* manager, std::function<bool()> job) {
    Wait();
    mJob = std::move(job);
    mResult = false;
    mIsRunning = true;
    // Only a thread that exists can be resumed.
    mThread = std::make_unique<FbxThread>(Run, this, true);
    Enlist(manager);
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
    Delist();
    mThread.reset();
    mIsRunning = false;
}

void FbxIOWorker::Enlist(const FbxManager* manager) {
    const std::lock_guard lock(smListLock);
    mManager = manager;
    mNext = smFirst;
    smFirst = this;
}

void FbxIOWorker::Delist() {
    const std::lock_guard lock(smListLock);
    FbxIOWorker** place = &smFirst;
    // No test for the end of the list: Wait comes here only with a thread, which Start has
    // enlisted.
    while (*place != this)
        place = &(*place)->mNext;
    *place = mNext;
}

FbxIOWorker* FbxIOWorker::FindFor(const FbxManager* manager) {
    const std::lock_guard lock(smListLock);
    FbxIOWorker* worker = smFirst;
    while (worker && worker->mManager != manager)
        worker = worker->mNext;
    return worker;
}

void FbxIOWorker::WaitForAll(const FbxManager* manager) {
    // Each Wait delists its worker, so the search can start again from the head. FindFor has let
    // go of the lock by then, which Delist takes itself.
    while (FbxIOWorker* worker = FindFor(manager))
        worker->Wait();
}

}  // namespace fbxsdk
