// A small typed event system. An emitter calls, in the order of their arrival, the handlers of an event's
// type; a listener keeps the handlers that it created, so that they die with it. One thread at a time.
#pragma once

#include <memory>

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

// Handles events of one type. It belongs to one emitter and to one listener at once; whichever ends first
// destroys it, and its destruction takes it out of both.
class FbxEventHandler {
public:
    FbxEventHandler() = default;
    virtual ~FbxEventHandler();
    FbxEventHandler(const FbxEventHandler&) = delete;
    FbxEventHandler& operator=(const FbxEventHandler&) = delete;

    virtual int GetHandlerEventType() const = 0;
    virtual void FunctionCall(const FbxEventBase& event) = 0;
    virtual FbxListener* GetListener() = 0;

private:
    friend class FbxEmitter;
    friend class FbxListener;
    FbxEmitter* mEmitter = nullptr;
    FbxListener* mOwner = nullptr;
};

class FbxEmitter {
public:
    FbxEmitter() = default;
    // Destroys every handler that is still here.
    ~FbxEmitter();
    FbxEmitter(const FbxEmitter&) = delete;
    FbxEmitter& operator=(const FbxEmitter&) = delete;

    // Appends the handler and takes it over.
    void AddListener(FbxEventHandler& handler);
    // Destroys the handler when it is one of this emitter's.
    void RemoveListener(FbxEventHandler& handler);
    // Calls every handler of the event's type. A handler may remove itself, or others, meanwhile.
    void Emit(const FbxEventBase& event) const;
    bool HasListeners() const;

private:
    friend class FbxEventHandler;
    struct Handlers;
    void Forget(FbxEventHandler& handler);

    mutable Handlers* mHandlers = nullptr;
};

class FbxListener {
public:
    FbxListener();
    // Destroys every handler that it still owns.
    ~FbxListener();
    FbxListener(const FbxListener&) = delete;
    FbxListener& operator=(const FbxListener&) = delete;

    // Takes a handler over that handles events for this listener, and adds it to the emitter.
    void Bind(FbxEmitter& emitter, FbxEventHandler& handler);
    // Destroys the handler when it is one of this listener's.
    void Unbind(FbxEventHandler& handler);

private:
    friend class FbxEventHandler;
    struct Handlers;
    std::unique_ptr<Handlers> mHandlers;
};

}  // namespace fbxsdk
