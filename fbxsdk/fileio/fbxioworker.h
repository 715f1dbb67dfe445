// Runs an import or an export on a thread of its own. The object belongs to the thread that made it; its end,
// like `Wait`, waits for the job.
#pragma once

#include <atomic>
#include <functional>
#include <memory>

#include "fbxsdk/base/fbxthread.h"

namespace fbxsdk {

class FbxIOWorker {
public:
    ~FbxIOWorker() { Wait(); }

    // Starts the job, which must not throw, once the one before it has ended. False when the system gives no
    // thread.
    bool Start(std::function<bool()> job);
    // True while the job runs. Afterwards, once, hands out its result.
    bool IsRunning(bool& result);
    void Wait();

private:
    static void Run(void* worker);

    std::function<bool()> mJob;
    std::unique_ptr<FbxThread> mThread;
    std::atomic<bool> mIsRunning = false;
    bool mResult = false;
};

}  // namespace fbxsdk
