#pragma once
// Weak references, reference counts, singletons, events and locks.

#include <atomic>
#include <cassert>
#include <iterator>
#include <memory>
#include <mutex>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/utils/delegate.h"

namespace TmsUtils {

// Base of objects that may be destroyed during a call that they make. If the most derived destructor calls
// `EndLifetime` first, weak references are null from the start of destruction.
class LifetimeTracked {
public:
    LifetimeTracked() = default;
    LifetimeTracked(const LifetimeTracked&) {}  // a copy has its own lifetime
    LifetimeTracked& operator=(const LifetimeTracked&) { return *this; }

    const std::shared_ptr<const bool>& GetLifetimeToken() const {
        if (!token && !ended) token = std::make_shared<const bool>(true);
        return token;
    }

protected:
    ~LifetimeTracked() = default;
    void EndLifetime() {
        ended = true;
        token.reset();
    }

private:
    mutable std::shared_ptr<const bool> token;  // created when first needed
    bool ended = false;
};

template <class T>
class Weak {
public:
    Weak() = default;
    Weak(T* object, std::weak_ptr<const bool> token) : object(object), token(std::move(token)) {}

    T* Lock() const { return token.expired() ? nullptr : object; }
    explicit operator bool() const { return Lock() != nullptr; }
    void Reset() { *this = Weak(); }

private:
    T* object = nullptr;
    std::weak_ptr<const bool> token;
};
// Returns a weak reference. Also takes an interface, if the object behind it is a LifetimeTracked.
template <class T>
Weak<T> GetWeak(T* object) {
    const LifetimeTracked* tracked = nullptr;
    if constexpr (std::is_base_of_v<LifetimeTracked, T>)
        tracked = object;
    else
        tracked = dynamic_cast<const LifetimeTracked*>(object);
    assert(tracked || !object);  // otherwise the result would always be null
    return tracked ? Weak<T>(object, tracked->GetLifetimeToken()) : Weak<T>();
}

// Calls `action` for each object, but skips those that were destroyed meanwhile. Use it whenever `action` may
// run other code, such as a handler of the program, a dialog, or the writing of a bound value: that may
// destroy the following objects, and also the caller. For the same reason, never keep a raw pointer across
// such a call: take a Weak before it, and check it afterwards.
template <class Objects, class Action>
void ForEachLiving(const Objects& objects, Action action) {
    std::vector<decltype(GetWeak(*std::begin(objects)))> listed;
    for (auto* object : objects) listed.push_back(GetWeak(object));
    for (const auto& each : listed)
        if (auto* object = each.Lock()) action(object);
}

// PostConstruct runs the steps that the constructors have added. Call it when the object is completely
// constructed.
class PostConstructible {
public:
    void PostConstruct() {
        for (auto& step : std::exchange(steps, {})) step();
    }

protected:
    ~PostConstructible() = default;
    void CallOnPostConstruct(Delegate<void()> step) { steps.push_back(step); }

private:
    std::vector<Delegate<void()>> steps;
};

// Counted pointer over AddRef and Release.
template <class T>
class comlike_ptr {
public:
    comlike_ptr() = default;
    comlike_ptr(T* object) : object(object) {
        if (object) object->AddRef();
    }
    comlike_ptr(const comlike_ptr& other) : comlike_ptr(other.object) {}
    template <class U>
    requires(std::is_convertible_v<U*, T*>) comlike_ptr(const comlike_ptr<U>& other)
        : comlike_ptr(static_cast<T*>(other.get())) {}
    comlike_ptr(comlike_ptr&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
    comlike_ptr& operator=(comlike_ptr other) noexcept {
        std::swap(object, other.object);
        return *this;
    }
    ~comlike_ptr() {
        if (object) object->Release();
    }
    static comlike_ptr Attach(T* object) {  // takes over the caller's reference
        comlike_ptr pointer;
        pointer.object = object;
        return pointer;
    }

    T* get() const { return object; }
    operator T*() const { return object; }
    T* operator->() const { return object; }
    T* Detach() { return std::exchange(object, nullptr); }

private:
    T* object = nullptr;
};

// Implements AddRef and Release for the interface I. The creator holds the first reference.
template <class T, class I>
class refcount_helper : public I {
public:
    unsigned long AddRef() override { return ++references; }
    unsigned long Release() override {
        const unsigned long left = --references;
        if (left == 0) delete static_cast<T*>(this);
        return left;
    }

protected:
    ~refcount_helper() = default;

private:
    std::atomic<unsigned long> references = 1;
};

namespace Detail {
// Singletons are deleted at the end of the process, the latest first.
void AddSingleton(void (*release)());
std::recursive_mutex& SingletonLock();
}  // namespace Detail

template <class T, int N = 0>
class Singleton {
public:
    static T& GetInstance() {
        if (T* made = instance.load(std::memory_order_acquire)) return *made;
        std::lock_guard lock(Detail::SingletonLock());
        if (!instance) {
            instance = new T;
            Detail::AddSingleton([] { ReleaseInstance(true); });
        }
        return *instance;
    }
    static bool HasInstance() { return instance != nullptr; }
    static void ReleaseInstance(bool) {
        std::lock_guard lock(Detail::SingletonLock());
        delete instance.exchange(nullptr);
    }

private:
    static inline std::atomic<T*> instance = nullptr;
};

// `Fire` calls all handlers that are subscribed when it begins, except those that an earlier handler
// unsubscribes.
template <class F>
class Event;
template <class... A>
class Event<void(A...)> {
public:
    using Handler = std::function<void(A...)>;

    void Subscribe(const void* subscriber, Handler handler) {
        entries.push_back(std::make_shared<Entry>(Entry{subscriber, std::move(handler)}));
    }
    void Unsubscribe(const void* subscriber) {
        std::erase_if(entries, [&](const auto& entry) {
            if (entry->subscriber != subscriber) return false;
            entry->isSubscribed = false;
            return true;
        });
    }
    void Fire(A... arguments) const {
        for (const auto& entry : std::vector(entries))
            if (entry->isSubscribed) entry->handler(arguments...);
    }

private:
    struct Entry {
        const void* subscriber;
        Handler handler;
        bool isSubscribed = true;
    };
    std::vector<std::shared_ptr<Entry>> entries;
};

// A re-entrant lock. Readers exclude each other, too.
class ThreadLock {
public:
    class ReadLock {
    public:
        explicit ReadLock(ThreadLock& lock) : guard(lock.mutex) {}

    private:
        std::lock_guard<std::recursive_mutex> guard;
    };
    using WriteLock = ReadLock;

private:
    std::recursive_mutex mutex;
};

}  // namespace TmsUtils
