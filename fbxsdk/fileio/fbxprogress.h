// How far an import or an export has got. The importer and the exporter own one each and hand it to their
// reader or writer, which advances it. A caller may poll it from another thread while no callback is set.
#pragma once

#include <atomic>

#include "fbxsdk/base/fbxspinlock.h"
#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {

// Hears of every noticeable advance; an answer of false cancels the progress.
using FbxProgressCallback = bool (*)(void* arguments, float percentage, const char* status);

class FbxProgress {
public:
    void SetProgressCallback(FbxProgressCallback callback, void* arguments = nullptr);
    // The amount that counts as 100 %; never below 0.
    void SetTotal(float total);
    // The advance, in percent of the total, that the callback has to exceed to be called again.
    void SetThreshold(float percent);
    // Advances by `delta` and reports; does nothing once canceled.
    void Update(float delta, const char* status = nullptr);
    // Starts anew with the same total and threshold.
    void Reset();
    // Goes to the total and reports it once.
    void Complete(const char* status = nullptr);
    void Cancel();
    bool IsCanceled() const { return mCanceled; }

    // The percentage, and the status text when asked for.
    float GetProgress(FbxString* status = nullptr);
    // The percentage, without locking.
    float GetPercent() const;
    // The callback's answer for the present state; true without a callback.
    bool ExecuteCallback() const;

    // Take and give back the lock, which guards the amounts only while no callback is set.
    void Acquire();
    void Release();

private:
    FbxSpinLock mLock;
    float mCurrent = 0.0f;
    float mReported = 0.0f;
    float mTotal = 100.0f;
    float mThreshold = 0.01f;
    FbxString mStatus;
    FbxProgressCallback mCallback = nullptr;
    void* mArguments = nullptr;
    std::atomic<bool> mCanceled = false;
};

}  // namespace fbxsdk
