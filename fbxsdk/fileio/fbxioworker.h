// Runs an import or an export on a thread of its own. The object belongs to the thread that made it; its end,
// like `Wait`, waits for the job.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>

#include "fbxsdk/base/fbxthread.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxIOWorker {
public:
    ~FbxIOWorker() { Wait(); }

    // Starts the job, which must not throw and may use the manager, once the one before it has ended. False
    // when the system gives no thread.
    bool Start(const FbxManager* manager, std::function<bool()> job);
    // True while the job runs. Afterwards, once, hands out its result.
    bool IsRunning(bool& result);
    void Wait();
    // Waits for every job that uses the manager.
    static void WaitForAll(const FbxManager* manager);

private:
    static void Run(void* worker);
    static FbxIOWorker* FindFor(const FbxManager* manager);
    // Put the worker on the list of those with a thread, and take it off.
    void Enlist(const FbxManager* manager);
    void Delist();

    std::function<bool()> mJob;
    std::unique_ptr<FbxThread> mThread;
    std::atomic<bool> mIsRunning = false;
    bool mResult = false;

    const FbxManager* mManager = nullptr;
    FbxIOWorker* mNext = nullptr;
    // Nothing that the end of the process would destroy before a late manager.
    static inline std::mutex smListLock;
    static inline FbxIOWorker* smFirst = nullptr;
};

}  // namespace fbxsdk
