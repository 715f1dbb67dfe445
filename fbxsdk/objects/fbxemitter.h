// A small typed event system. An emitter calls, in the order of their arrival, the handlers of an event's
// type; a listener keeps the handlers that it created, so that they die with it. One thread at a time.
#pragma once

#include <cstddef>
#include <vector>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxEmitter;
class FbxListener;

class FbxEventBase {
public:
    virtual ~FbxEventBase() = default;
    // The run-time id of the event class.
    virtual int GetTypeId() const = 0;
    virtual const char* GetEventName() const = 0;

    // The id registered for an event class name; a new name takes the next id, from 2 on.
    static int GetStaticTypeId(const char* eventName);
};

// Base of a concrete event class T, which has `static const char* EventName()`.
template <class T>
class FbxEvent : public FbxEventBase {
public:
    int GetTypeId() const override { return GetStaticTypeId(); }
    const char* GetEventName() const override { return T::EventName(); }

    static int GetStaticTypeId() {
        static const int id = FbxEventBase::GetStaticTypeId(T::EventName());
        return id;
    }
};

// Handles events of one type. It sits in the list of one emitter and in that of its listener; whichever ends
// first destroys it, and its destruction takes it out of both.
class FbxEventHandler {
public:
    FbxEventHandler() = default;
    virtual ~FbxEventHandler();
    FbxEventHandler(const FbxEventHandler&) = delete;
    FbxEventHandler& operator=(const FbxEventHandler&) = delete;
    static void* operator new(std::size_t size) { return FbxMalloc(size); }
    static void operator delete(void* block) { FbxFree(block); }

    // The type id of the events that it handles.
    virtual int GetHandlerEventType() = 0;
    virtual void FunctionCall(const FbxEventBase& event) = 0;
    // Null for a handler that only the emitter owns.
    virtual FbxListener* GetListener() = 0;

private:
    friend class FbxEmitter;
    friend class FbxListener;
    FbxEmitter* mEmitter = nullptr;
    FbxListener* mListener = nullptr;
};

class FbxEmitter {
public:
    FbxEmitter() = default;
    // Destroys every handler that is still here.
    ~FbxEmitter();
    FbxEmitter(const FbxEmitter&) = delete;
    FbxEmitter& operator=(const FbxEmitter&) = delete;

    // Appends the handler, which belongs to this emitter and to its listener from now on.
    void AddListener(FbxEventHandler& handler);
    // Destroys the handler when it is one of this emitter's.
    void RemoveListener(FbxEventHandler& handler);
    // Calls every handler of the event's type. A handler may remove itself or others, or end the emitter.
    void Emit(const FbxEventBase& event) const;
    bool HasListeners() const { return mHandlers != nullptr; }

private:
    friend class FbxEventHandler;
    struct Handlers;

    // Made with the first handler.
    Handlers* mHandlers = nullptr;
};

class FbxListener {
public:
    FbxListener() = default;
    // Destroys every handler that it still owns.
    ~FbxListener();
    FbxListener(const FbxListener&) = delete;
    FbxListener& operator=(const FbxListener&) = delete;

    // Destroys the handler when it is one of this listener's.
    void Unbind(FbxEventHandler& handler);

private:
    friend class FbxEmitter;
    friend class FbxEventHandler;
    std::vector<FbxEventHandler*> mHandlers;
};

}  // namespace fbxsdk
