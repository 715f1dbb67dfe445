/*
 * Tracks the progress of a task and reports it to a callback, which cancels the task by answering
 * false. Without a callback, GetProgress can be polled instead, and only then do Acquire and
 * Release use the lock.
 */
#include "fbxsdk/fileio/fbxprogress.h"

#include <algorithm>

#include "fbxsdk/base/fbxscopeguard.h"

namespace fbxsdk {

void FbxProgress::SetProgressCallback(FbxProgressCallback callback, void* arguments) {
    mCallback = callback;
    mArguments = arguments;
}

void FbxProgress::SetTotal(float total) {
    Acquire();
    mTotal = std::max(total, 0.0f);
    Release();
}

void FbxProgress::SetThreshold(float percent) {
    mThreshold = std::clamp(percent, 0.0f, 100.0f) / 100.0f;
}

void FbxProgress::Update(float delta, const char* status) {
    if (mCanceled) return;
    {
        // Copying the text can throw.
        Acquire();
        const FbxScopeGuard release([this] { Release(); });
        mCurrent = std::max(std::min(mCurrent + delta, mTotal), 0.0f);
        mStatus = status;
    }
    // mReported moves only with a report, so small steps add up: with a total of 200 and a
    // threshold of 5 percent, the callback runs once more than 10 has been gained.
    if (!mCallback || mCurrent - mReported <= mThreshold * mTotal) return;
    mReported = mCurrent;
    if (!ExecuteCallback()) mCanceled = true;
}

void FbxProgress::Reset() {
    Acquire();
    mCurrent = 0.0f;
    mReported = 0.0f;
    mStatus.Clear();
    mCanceled = false;
    Release();
}

void FbxProgress::Complete(const char* status) {
    {
        Acquire();
        const FbxScopeGuard release([this] { Release(); });
        mCurrent = mTotal;
        mReported = mTotal;
        mStatus = status;
    }
    // The answer is ignored, as there is nothing left to cancel.
    ExecuteCallback();
}

void FbxProgress::Cancel() {
    mCanceled = true;
}

float FbxProgress::GetProgress(FbxString* status) {
    Acquire();
    const FbxScopeGuard release([this] { Release(); });
    if (status) *status = mStatus;
    return GetPercent();
}

float FbxProgress::GetPercent() const {
    // A total of 0 counts as finished, which also avoids dividing by it.
    return mTotal > 0.0f ? std::clamp(mCurrent / mTotal * 100.0f, 0.0f, 100.0f) : 100.0f;
}

bool FbxProgress::ExecuteCallback() const {
    return !mCallback || mCallback(mArguments, GetPercent(), mStatus.Buffer());
}

void FbxProgress::Acquire() {
    if (!mCallback) mLock.Acquire();
}

void FbxProgress::Release() {
    if (!mCallback) mLock.Release();
}

}  // namespace fbxsdk
