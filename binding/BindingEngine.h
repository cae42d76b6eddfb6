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

// Runs a call at once, or posts it, so that the message loop runs it later.
class WBindingEngine {
public:
    // One call with its arguments.
    class IEventData {
    public:
        virtual ~IEventData() = default;
        virtual void Invoke() = 0;
        // Called right before the call is posted. Copies arguments that were passed by reference, because the
        // originals may no longer exist when the call runs.
        virtual void PrepareForPosting() {}
        // Whether the call invokes a method of the given object, or has an argument that points to it.
        virtual bool RefersTo(const void*) const { return false; }
    };

    template <class F>
    class EventData;

    WBindingEngine();
    ~WBindingEngine();

    void Dispatch(IEventData* record, Framework::UpdateTypeEnum updateType);  // takes ownership of the record
    void Dispatch(TmsUtils::Delegate<void()> call, Framework::UpdateTypeEnum updateType);

    // Drops the posted calls that need `object`. The destructor of a class has to call this if calls for its
    // objects can be posted.
    static void OnObjectDestroyed(const void* object);

    // Posts a call that deletes the binds, so that calls posted earlier can still use them. If a data source
    // is being called when the posted call runs, the binds are deleted after the data source has returned.
    // During shutdown, the binds are deleted immediately.
    void DeleteLater(std::unique_ptr<WBindCollection> binds);

private:
    std::unique_ptr<WBindingEngineImpl> impl;
};

// Stores one argument of a call. References and bool* refer to the caller's variable if the call runs at
// once. A posted call gets a copy instead, so what the method writes to it is lost.
template <class A>
struct StoredArgument {
    StoredArgument(A argument) : value(std::move(argument)) {}
    A& Get() { return value; }
    void PrepareForPosting() {}
    bool PointsTo(const void* object) const {
        if constexpr (std::is_pointer_v<A>) return static_cast<const void*>(value) == object;
        return false;
    }

    A value;
};
template <class A>
struct StoredArgument<A&> {
    StoredArgument(A& argument) : target(&argument) {}
    A& Get() { return *target; }
    void PrepareForPosting() {
        copy = *target;
        target = &*copy;
    }
    bool PointsTo(const void*) const { return false; }

    A* target;
    std::optional<A> copy;
};
template <>
struct StoredArgument<bool*> {
    StoredArgument(bool* argument) : target(argument) {}
    bool*& Get() { return target; }
    void PrepareForPosting() {
        if (!target) return;
        copy = *target;
        target = &copy;
    }
    bool PointsTo(const void*) const { return false; }

    bool* target;
    bool copy = false;
};

// Keeps the event of a page alive for a posted call, since the page may release it before the call runs.
template <>
struct StoredArgument<IHTMLEventObj*> {
    StoredArgument(IHTMLEventObj* argument) : value(argument) {}
    ~StoredArgument();
    StoredArgument(const StoredArgument&) = delete;
    StoredArgument& operator=(const StoredArgument&) = delete;
    IHTMLEventObj*& Get() { return value; }
    void PrepareForPosting();
    bool PointsTo(const void*) const { return false; }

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
        std::apply([this](auto&... stored) { call(stored.Get()...); }, arguments);
    }
    void PrepareForPosting() override {
        std::apply([](auto&... stored) { (stored.PrepareForPosting(), ...); }, arguments);
    }
    bool RefersTo(const void* object) const override {
        return call.GetObject() == object ||
               std::apply([&](auto&... stored) { return (stored.PointsTo(object) || ...); }, arguments);
    }

private:
    TmsUtils::Delegate<void(Args...)> call;
    std::tuple<StoredArgument<Args>...> arguments;
};
