/*
 * Links handlers to an emitter and, if they have one, to a listener, and calls those whose type id
 * matches an event. A handler's destructor undoes both links, so either side can simply delete it.
 * The slot list is allocated apart from the emitter, because an emission may outlast the emitter.
 */
#include "fbxsdk/objects/fbxemitter.h"

#include <algorithm>
#include <map>
#include <string>

#include "fbxsdk/base/fbximmortal.h"

namespace fbxsdk {

// Slots stay in place while an event is being emitted; a removed handler leaves a null.
struct FbxEmitter::Handlers {
    std::vector<FbxEventHandler*> mSlots;
    int mDepth = 0;
    // Set when the emitter ends during an emission; the outermost Emit then frees the list.
    bool mOrphaned = false;

    void Remove(const FbxEventHandler* handler) {
        const auto slot = std::find(mSlots.begin(), mSlots.end(), handler);
        if (slot == mSlots.end()) return;
        if (mDepth > 0)
            *slot = nullptr;
        else
            mSlots.erase(slot);
    }
};

int FbxEventBase::GetStaticTypeId(const char* eventName) {
    constexpr int kFirstId = 2;
    static FbxImmortal<std::map<std::string, int>> ids;
    // The size is read before the insertion, so the first name gets 2 and the second 3; a known
    // name keeps its id.
    return ids->emplace(eventName, kFirstId + int(ids->size())).first->second;
}

FbxEventHandler::~FbxEventHandler() {
    if (mEmitter) mEmitter->mHandlers->Remove(this);
    if (mListener) std::erase(mListener->mHandlers, this);
}

FbxEmitter::~FbxEmitter() {
    if (!mHandlers) return;
    for (std::size_t i = 0; i < mHandlers->mSlots.size(); ++i) {
        FbxEventHandler* handler = std::exchange(mHandlers->mSlots[i], nullptr);
        if (!handler) continue;
        // With no emitter set, the handler's destructor leaves the list alone.
        handler->mEmitter = nullptr;
        delete handler;
    }
    // An emission that is under way still reads the list, and frees it.
    if (mHandlers->mDepth > 0)
        mHandlers->mOrphaned = true;
    else
        FbxDelete(mHandlers);
}

void FbxEmitter::AddListener(FbxEventHandler& handler) {
    if (handler.mEmitter) return;
    if (!mHandlers) mHandlers = FbxNew<Handlers>();
    mHandlers->mSlots.push_back(&handler);
    handler.mEmitter = this;
    handler.mListener = handler.GetListener();
    if (handler.mListener) handler.mListener->mHandlers.push_back(&handler);
}

void FbxEmitter::RemoveListener(FbxEventHandler& handler) {
    if (handler.mEmitter == this) delete &handler;
}

void FbxEmitter::Emit(const FbxEventBase& event) const {
    // Kept in a local, since a handler may destroy this emitter, after which its members can't be
    // read.
    Handlers* handlers = mHandlers;
    if (!handlers) return;
    const int type = event.GetTypeId();
    ++handlers->mDepth;
    // The size is read anew on each turn: a handler added by a call is reached in this same
    // emission.
    for (std::size_t i = 0; i < handlers->mSlots.size(); ++i) {
        FbxEventHandler* handler = handlers->mSlots[i];
        if (handler && handler->GetHandlerEventType() == type) handler->FunctionCall(event);
    }
    // Only the outermost emission may drop slots, as the outer loops still count on their indices.
    if (--handlers->mDepth > 0) return;
    if (handlers->mOrphaned)
        FbxDelete(handlers);
    else
        std::erase(handlers->mSlots, nullptr);
}

FbxListener::~FbxListener() {
    while (!mHandlers.empty()) {
        // The destructor takes the handler out of mHandlers, which ends the loop.
        delete mHandlers.back();
    }
}

void FbxListener::Unbind(FbxEventHandler& handler) {
    if (handler.mListener == this) delete &handler;
}

}  // namespace fbxsdk
