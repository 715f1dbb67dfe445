#include "fbxsdk/objects/fbxmessage.h"

#include <algorithm>
#include <memory>

namespace fbxsdk {

void FbxMessageEmitter::AddListener(FbxMessageListener* listener) {
    if (listener) mListeners.push_back(listener);
}

void FbxMessageEmitter::RemoveListener(FbxMessageListener* listener) {
    std::erase(mListeners, listener);
}

void FbxMessageEmitter::Emit(FbxMessage* message) {
    const std::unique_ptr<FbxMessage> owned(message);
    if (!message) return;
    // A listener may remove itself.
    const std::vector<FbxMessageListener*> listeners = mListeners;
    for (FbxMessageListener* listener : listeners) {
        listener->HandleMessage(*message);
    }
}

}  // namespace fbxsdk
