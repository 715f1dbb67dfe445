/*
 * Passes a message to the registered listeners in the order in which they were added, and looks up
 * how a log line of a given message type starts. The two halves share no state.
 */
#include "fbxsdk/objects/fbxmessage.h"

#include <cstring>
#include <memory>

namespace fbxsdk {

void FbxMessageEmitter::AddListener(FbxMessageListener* listener) {
    if (listener) mListeners.push_back(listener);
}

void FbxMessageEmitter::RemoveListener(FbxMessageListener* listener) {
    // Takes out every entry of this pointer: a listener that was added twice, and so hears each
    // message twice, is gone after one call.
    std::erase(mListeners, listener);
}

void FbxMessageEmitter::Emit(FbxMessage* message) {
    const std::unique_ptr<FbxMessage> owned(message);
    if (!message) return;
    // A listener may remove itself.
    const std::vector<FbxMessageListener*> listeners = mListeners;
    // A listener that another one removes during the round is still called from the copy, so it
    // must live until Emit returns.
    for (FbxMessageListener* listener : listeners) {
        listener->HandleMessage(*message);
    }
}

const char* FbxGetLogPrefix(const char* messageType) {
    static constexpr const char* kPrefixes[][2] = {
        {"FbxLogMsg", "LOG"},
        {"FbxLogMsg:Debug", "DEBUG"},
        {"FbxLogMsg:Info", "INFO"},
        {"FbxLogMsg:Warning", "WARNING"},
        {"FbxLogMsg:Fatal", "FATAL"},
        {"FbxLogMsg:Error", "ERROR"},
        {"FbxLogMsg:Progress", "PROGRESS"},
        {"FbxLogMsg:BeginOp", "BEGIN-OP"},
        {"FbxLogMsg:EndOp", "END-OP"},
        {"FbxLogMsg:Journal", "JOURNAL"},
    };
    for (const auto& [type, prefix] : kPrefixes) {
        if (messageType && std::strcmp(type, messageType) == 0) return prefix;
    }
    return nullptr;
}

}  // namespace fbxsdk
