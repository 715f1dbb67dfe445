/*
 * Checks how events reach handlers and who ends them. An emitter calls the handlers whose event
 * type matches, in the order they were added. A handler is bound to its emitter and, if it has
 * one, to a listener, and is destroyed when either ends or lets go of it. The tests follow this
 * through a count of living handlers.
 */
#include "fbxsdk/objects/fbxemitter.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace fbxsdk {
namespace {

struct Ping : FbxEvent<Ping> {
    static const char* EventName() { return "Ping"; }
};
struct Pong : FbxEvent<Pong> {
    static const char* EventName() { return "Pong"; }
};

// Counts the living handlers, and does what the test asks when it is called.
class Handler : public FbxEventHandler {
public:
    // A null listener is allowed; then only the emitter decides how long the handler lives.
    Handler(int eventType, FbxListener* listener, std::function<void(Handler&)> action)
        : mEventType(eventType), mListener(listener), mAction(std::move(action)) {
        ++smAlive;
    }
    ~Handler() override { --smAlive; }
    int GetHandlerEventType() override { return mEventType; }
    void FunctionCall(const FbxEventBase&) override { mAction(*this); }
    FbxListener* GetListener() override { return mListener; }

    static inline int smAlive = 0;

private:
    int mEventType;
    FbxListener* mListener;
    std::function<void(Handler&)> mAction;
};

TEST(FbxEmitter, GivesEachEventClassAnIdFromTwoOn) {
    const int ping = Ping::GetStaticTypeId();
    EXPECT_GE(ping, 2);
    EXPECT_EQ(FbxEventBase::GetStaticTypeId("Ping"), ping);
    EXPECT_EQ(Ping().GetTypeId(), ping);
    EXPECT_NE(Pong::GetStaticTypeId(), ping);
}

TEST(FbxEmitter, CallsHandlersOfTheTypeInOrder) {
    std::string calls;
    FbxEmitter emitter;
    emitter.Emit(Ping());
    // The letter is captured by value because the inner function is called long after note has
    // returned. Only the text is shared.
    const auto note = [&calls](char letter) { return [&calls, letter](Handler&) { calls += letter; }; };
    emitter.AddListener(*new Handler(Ping::GetStaticTypeId(), nullptr, note('a')));
    emitter.AddListener(*new Handler(Pong::GetStaticTypeId(), nullptr, note('x')));
    emitter.AddListener(*new Handler(Ping::GetStaticTypeId(), nullptr, note('b')));
    emitter.Emit(Ping());
    EXPECT_EQ(calls, "ab");
}

TEST(FbxEmitter, HandlersMayRemoveThemselvesAndOthersMeanwhile) {
    std::string calls;
    FbxEmitter emitter;
    const int ping = Ping::GetStaticTypeId();
    // Made before the others so that the first handler can name it, but added last so that its
    // turn is still to come when it is removed.
    auto* last = new Handler(ping, nullptr, [&](Handler&) { calls += 'c'; });
    emitter.AddListener(*new Handler(ping, nullptr, [&](Handler& self) {
        calls += 'a';
        emitter.RemoveListener(*last);
        emitter.RemoveListener(self);
    }));
    emitter.AddListener(*new Handler(ping, nullptr, [&](Handler&) { calls += 'b'; }));
    emitter.AddListener(*last);
    // The first round gives "ab", as c is removed before its turn. Only b is left for the second
    // round, which gives "abb".
    emitter.Emit(Ping());
    emitter.Emit(Ping());
    EXPECT_EQ(calls, "abb");
    EXPECT_EQ(Handler::smAlive, 1);
}

TEST(FbxEmitter, MayEndWhileItEmits) {
    auto emitter = std::make_unique<FbxEmitter>();
    // The emitter is destroyed while its own Emit is still running, so Emit must not go on using
    // its members after the call. If the second handler were called too, it would reset an empty
    // pointer, which does nothing.
    const auto end = [&emitter](Handler&) { emitter.reset(); };
    emitter->AddListener(*new Handler(Ping::GetStaticTypeId(), nullptr, end));
    emitter->AddListener(*new Handler(Ping::GetStaticTypeId(), nullptr, end));
    emitter->Emit(Ping());
    EXPECT_EQ(Handler::smAlive, 0);
}

TEST(FbxEmitter, AHandlerEndsWithItsEmitterOrItsListener) {
    const auto nothing = [](Handler&) {};
    const int ping = Ping::GetStaticTypeId();
    auto emitter = std::make_unique<FbxEmitter>();
    auto listener = std::make_unique<FbxListener>();
    FbxListener stranger;
    auto* first = new Handler(ping, listener.get(), nothing);
    emitter->AddListener(*first);
    emitter->AddListener(*new Handler(ping, listener.get(), nothing));
    // The handler belongs to another listener, so this has no effect and both handlers live on.
    stranger.Unbind(*first);
    EXPECT_EQ(Handler::smAlive, 2);
    listener->Unbind(*first);
    EXPECT_EQ(Handler::smAlive, 1);
    listener.reset();
    EXPECT_EQ(Handler::smAlive, 0);
    // The emitter must have forgotten the handlers that ended with the listener, or it would call
    // destroyed objects here.
    emitter->Emit(Ping());

    listener = std::make_unique<FbxListener>();
    emitter->AddListener(*new Handler(ping, listener.get(), nothing));
    // Now the emitter goes first. The listener ends after it and must not destroy the handler a
    // second time.
    emitter.reset();
    EXPECT_EQ(Handler::smAlive, 0);
}

}  // namespace
}  // namespace fbxsdk
