// Runs an action at the end of its scope, however the scope is left. What the action throws is dropped, since
// the end may come from an exception already.
#pragma once

#include <utility>

namespace fbxsdk {

template <class Action>
class FbxScopeGuard {
public:
    explicit FbxScopeGuard(Action action) : mAction(std::move(action)) {}
    FbxScopeGuard(const FbxScopeGuard&) = delete;
    FbxScopeGuard& operator=(const FbxScopeGuard&) = delete;
    ~FbxScopeGuard() {
        try {
            mAction();
        } catch (...) {
        }
    }

private:
    Action mAction;
};

}  // namespace fbxsdk
