// Diagnostic messages on their way from an object to whoever listens at the manager's emitter.
#pragma once

#include <vector>

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxMessage {
public:
    virtual ~FbxMessage() = default;
};

class FbxMessageListener {
public:
    virtual ~FbxMessageListener() = default;
    virtual void HandleMessage(const FbxMessage& message) = 0;
};

class FbxMessageEmitter {
public:
    virtual ~FbxMessageEmitter() = default;

    // Listeners belong to the caller.
    void AddListener(FbxMessageListener* listener);
    void RemoveListener(FbxMessageListener* listener);
    const std::vector<FbxMessageListener*>& GetListeners() const { return mListeners; }
    // Tells every listener and deletes the message.
    virtual void Emit(FbxMessage* message);

private:
    std::vector<FbxMessageListener*> mListeners;
};

// How a log message of that type ("FbxLogMsg:Warning") starts ("WARNING"); null for an unknown type.
const char* FbxGetLogPrefix(const char* messageType);

}  // namespace fbxsdk
