// An answer that is remembered until something changes that it was worked out from. What it was worked out
// from is an answer as well, or stands for the values of an object, and so knows what goes stale with it.
// Nothing here allocates. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {

class FbxAnswer : public FbxHeapObject {
public:
    // One thing that an answer was worked out from, as a member beside it: an answer has as many as it needs.
    class Source {
    public:
        explicit Source(FbxAnswer& user) : mUser(user) {}
        ~Source() { Leave(); }
        Source(const Source&) = delete;
        Source& operator=(const Source&) = delete;

        // The user goes stale with this answer from now on, and no longer with the one before.
        void Set(FbxAnswer& from);

    private:
        friend class FbxAnswer;
        void Leave();

        FbxAnswer& mUser;
        Source* mNext = nullptr;
        Source** mLink = nullptr;  // what points here, while this is in a list
    };

    FbxAnswer() = default;
    ~FbxAnswer() { MarkStale(); }
    FbxAnswer(const FbxAnswer&) = delete;
    FbxAnswer& operator=(const FbxAnswer&) = delete;

    // And all that was worked out from it. Each of these is found once, until it is worked out again.
    void MarkStale();

    bool mEvaluated = false;

private:
    Source* mUsers = nullptr;
};

}  // namespace fbxsdk
