#include "fbxsdk/fileio/fbxprogress.h"

#include <algorithm>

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
    Acquire();
    mCurrent = std::max(std::min(mCurrent + delta, mTotal), 0.0f);
    mStatus = status;
    Release();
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
    Acquire();
    mCurrent = mTotal;
    mReported = mTotal;
    mStatus = status;
    Release();
    ExecuteCallback();
}

void FbxProgress::Cancel() {
    mCanceled = true;
}

float FbxProgress::GetProgress(FbxString* status) {
    Acquire();
    const float percentage = GetPercent();
    if (status) *status = mStatus;
    Release();
    return percentage;
}

float FbxProgress::GetPercent() const {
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
