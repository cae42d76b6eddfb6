#pragma once

#include <atomic>
#include <vector>

#include "platform/utils/delegate.h"
#include "platform/utils/lifetime.h"
#include "platform/utils/string.h"

// Tells who registered for a name that something behind it has changed. No value travels: listeners read
// again.
class IBroadcaster {
public:
    using Str = TmsStringT<wchar_t>;
    using Listener = TmsUtils::Delegate<void()>;
    using NamedListener = TmsUtils::Delegate<void(const Str&)>;

    virtual ~IBroadcaster() = default;
    // A pair of delegate and name stands once.
    virtual void Register(const Listener& listener, const Str& name) = 0;
    // Returns when no other thread is in that listener any more.
    virtual void UnRegister(const Listener& listener, const Str& name) = 0;
    virtual void RegisterP(const NamedListener& listener, const Str& name) = 0;  // is told the name
    virtual void UnRegisterP(const NamedListener& listener, const Str& name) = 0;
    // "A,B" tells those of A, then those of B; "*" everybody once. From any thread.
    virtual void UpdateListeners(const Str& names) = 0;
    virtual bool AreListenersAvailable(const Str& name) const = 0;
    virtual bool IsNothingRegistered() const = 0;
    virtual std::vector<Str> GetRegisteredProperties() const = 0;
};

namespace details {

// The machine itself. Within a pass listeners may register, unregister, announce, and destroy whatever they
// like, this object included.
class Broadcaster {
public:
    using Str = TmsStringT<wchar_t>;

    Broadcaster() = default;
    ~Broadcaster();  // waits for calls on other threads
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

    std::atomic<State*> state = nullptr;  // made for the first listener; a pass keeps it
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
