#pragma once

#include <atomic>
#include <vector>

#include "platform/utils/delegate.h"
#include "platform/utils/lifetime.h"
#include "platform/utils/string.h"

// Notifies listeners when a property has changed. The new value is not passed on: listeners read it
// themselves.
class IBroadcaster {
public:
    using Str = TmsStringT<wchar_t>;
    using Listener = TmsUtils::Delegate<void()>;
    using NamedListener = TmsUtils::Delegate<void(const Str&)>;

    virtual ~IBroadcaster() = default;
    // Registering the same listener for the same name again has no effect.
    virtual void Register(const Listener& listener, const Str& name) = 0;
    // Waits until no other thread is running this listener.
    virtual void UnRegister(const Listener& listener, const Str& name) = 0;
    // Like Register, but the listener is called with the name as its argument.
    virtual void RegisterP(const NamedListener& listener, const Str& name) = 0;
    virtual void UnRegisterP(const NamedListener& listener, const Str& name) = 0;
    // Calls the listeners of each name: for "A,B" the listeners of A, then the listeners of B. If listeners
    // are registered for the name "A,B" itself, only those are called. "*" calls all listeners, each once.
    // May be called on any thread.
    virtual void UpdateListeners(const Str& names) = 0;
    virtual bool AreListenersAvailable(const Str& name) const = 0;
    virtual bool IsNothingRegistered() const = 0;
    virtual std::vector<Str> GetRegisteredProperties() const = 0;
};

namespace details {

// The implementation of IBroadcaster. While listeners are being called, they may register, unregister, call
// UpdateListeners, and destroy anything, this object included.
class Broadcaster {
public:
    using Str = TmsStringT<wchar_t>;

    Broadcaster() = default;
    ~Broadcaster();  // waits until no other thread is running a listener
    Broadcaster(const Broadcaster&) = delete;
    Broadcaster& operator=(const Broadcaster&) = delete;

    void Register(const TmsUtils::DelegateMemento& listener, const Str& name, bool wantsName);
    void UnRegister(const TmsUtils::DelegateMemento& listener, const Str& name, bool wantsName);
    void UpdateListeners(const Str& names);
    bool AreListenersAvailable(const Str& name) const;
    bool IsNothingRegistered() const;
    std::vector<Str> GetRegisteredProperties() const;

private:
    class State;
    State& GetState();

    // Created for the first listener. Calls of UpdateListeners keep the state alive until they return.
    std::atomic<State*> state = nullptr;
};

}  // namespace details

template <class Base>
class IBroadcasterImpl : public Base {
public:
    using Str = TmsStringT<wchar_t>;

    void Register(const IBroadcaster::Listener& listener, const Str& name) override {
        broadcaster.Register(listener, name, false);
    }
    void UnRegister(const IBroadcaster::Listener& listener, const Str& name) override {
        broadcaster.UnRegister(listener, name, false);
    }
    void RegisterP(const IBroadcaster::NamedListener& listener, const Str& name) override {
        broadcaster.Register(listener, name, true);
    }
    void UnRegisterP(const IBroadcaster::NamedListener& listener, const Str& name) override {
        broadcaster.UnRegister(listener, name, true);
    }
    void UpdateListeners(const Str& names) override { broadcaster.UpdateListeners(names); }
    bool AreListenersAvailable(const Str& name) const override {
        return broadcaster.AreListenersAvailable(name);
    }
    bool IsNothingRegistered() const override { return broadcaster.IsNothingRegistered(); }
    std::vector<Str> GetRegisteredProperties() const override {
        return broadcaster.GetRegisteredProperties();
    }

private:
    details::Broadcaster broadcaster;
};
