#pragma once

#include <memory>
#include <optional>
#include <tuple>
#include <utility>

#include "binding/BaseBind.h"
#include "platform/utils/delegate.h"

class WBindCollection;
class WBindingEngineImpl;
struct IHTMLEventObj;

// Runs a call at once, or after the message that is being handled.
class WBindingEngine {
public:
    // One call with its arguments.
    class IEventData {
    public:
        virtual ~IEventData() = default;
        virtual void Invoke() = 0;
        // Takes copies of what its references and pointers name, right before the record is posted: their
        // owners may be gone when it runs.
        virtual void OwnArguments() {}
        // Whether the call needs this object: its own, or one that an argument points to.
        virtual bool Needs(const void*) const { return false; }
    };

    template <class F>
    class EventData;

    WBindingEngine();
    ~WBindingEngine();

    void Dispatch(IEventData* record, Framework::UpdateTypeEnum updateType);  // owns the record from then on
    void Dispatch(TmsUtils::Delegate<void()> call, Framework::UpdateTypeEnum updateType);

    // Whoever may be named by a posted call says when it goes: those calls are dropped.
    static void OnObjectDestroyed(const void* object);

    // Deletes binds once nothing can come back to them: no call posted before, none that a data source runs.
    void DeleteLater(std::unique_ptr<WBindCollection> binds);

private:
    std::unique_ptr<WBindingEngineImpl> impl;
};

// How a record holds one argument of its call. References and flags are followed to their owner until the
// record is posted; from then on to a copy, and what the handler writes there is dropped.
template <class A>
struct HeldArgument {
    HeldArgument(A argument) : value(std::move(argument)) {}
    A& Get() { return value; }
    void Own() {}
    bool Names(const void* object) const {
        if constexpr (std::is_pointer_v<A>) return static_cast<const void*>(value) == object;
        return false;
    }

    A value;
};
template <class A>
struct HeldArgument<A&> {
    HeldArgument(A& argument) : target(&argument) {}
    A& Get() { return *target; }
    void Own() {
        copy = *target;
        target = &*copy;
    }
    bool Names(const void*) const { return false; }

    A* target;
    std::optional<A> copy;
};
template <>
struct HeldArgument<bool*> {
    HeldArgument(bool* argument) : target(argument) {}
    bool*& Get() { return target; }
    void Own() {
        if (!target) return;
        copy = *target;
        target = &copy;
    }
    bool Names(const void*) const { return false; }

    bool* target;
    bool copy = false;
};

// The document may let go of its event before a posted call runs.
template <>
struct HeldArgument<IHTMLEventObj*> {
    HeldArgument(IHTMLEventObj* argument) : value(argument) {}
    ~HeldArgument();
    HeldArgument(const HeldArgument&) = delete;
    HeldArgument& operator=(const HeldArgument&) = delete;
    IHTMLEventObj*& Get() { return value; }
    void Own();
    bool Names(const void*) const { return false; }

    IHTMLEventObj* value;
    IHTMLEventObj* owned = nullptr;
};

template <class... Args>
class __attribute__((visibility("hidden")))
WBindingEngine::EventData<void(Args...)> : public WBindingEngine::IEventData {
public:
    EventData(TmsUtils::Delegate<void(Args...)> call, Args... arguments)
        : call(call), arguments(std::forward<Args>(arguments)...) {}

    void Invoke() override {
        std::apply([this](auto&... held) { call(held.Get()...); }, arguments);
    }
    void OwnArguments() override {
        std::apply([](auto&... held) { (held.Own(), ...); }, arguments);
    }
    bool Needs(const void* object) const override {
        return call.GetObject() == object ||
               std::apply([&](auto&... held) { return (held.Names(object) || ...); }, arguments);
    }

private:
    TmsUtils::Delegate<void(Args...)> call;
    std::tuple<HeldArgument<Args>...> arguments;
};
