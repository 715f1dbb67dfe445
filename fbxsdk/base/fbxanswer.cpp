#include "fbxsdk/base/fbxanswer.h"

#include <utility>

namespace fbxsdk {

void FbxAnswer::Source::Set(FbxAnswer& from) {
    Leave();
    mNext = from.mUsers;
    mLink = &from.mUsers;
    if (mNext) mNext->mLink = &mNext;
    from.mUsers = this;
}

void FbxAnswer::Source::Leave() {
    if (!mLink) return;
    *mLink = mNext;
    if (mNext) mNext->mLink = mLink;
    mLink = nullptr;
}

void FbxAnswer::MarkStale() {
    mEvaluated = false;
    // A chain of answers may be longer than the stack is deep, and a damaged one closes to a circle.
    Source* waiting = std::exchange(mUsers, nullptr);
    while (waiting) {
        Source& source = *waiting;
        waiting = source.mNext;
        source.mLink = nullptr;
        FbxAnswer& user = source.mUser;
        user.mEvaluated = false;
        while (Source* next = user.mUsers) {
            user.mUsers = next->mNext;
            next->mNext = waiting;
            waiting = next;
        }
    }
}

}  // namespace fbxsdk
