#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <vector>

#include "platform/utils/any.h"
#include "platform/utils/delegate.h"
#include "platform/utils/string.h"

namespace AEB {

// The broadcaster calls `PreNotify` before it sends an event, and `PostUpdate` after its queue of events has
// grown.
struct UpdatePolicy {
    unsigned message = 0;

    void SetMessage(unsigned newMessage) { message = newMessage; }
    void PreNotify();   // registers the listeners that were created since the last event
    bool PostUpdate();  // requests an idle pass
};
using ThreadingPolicy = std::recursive_mutex;  // guards the queue

}  // namespace AEB

namespace TmsUtl {

// Sends events to their listeners by name, at once or at the next idle pass.
template <class Update, class Threading>
class EventBroadcaster {
public:
    using Name = TmsStringT<wchar_t>;

    // A listener with the types of its arguments. Events that are sent with other types do not reach it.
    struct Handler {
        TmsUtils::DelegateMemento delegate;
        const void* signature = nullptr;

        bool operator<(const Handler& other) const { return delegate < other.delegate; }
    };
    // Identifies the list of argument types.
    template <class... Args>
    static const void* SignatureOf() {
        static const char tag = 0;
        return &tag;
    }

    virtual ~EventBroadcaster() = default;

    template <class... Args>
    void NotifyListeners(const Name& name, const Args&... arguments) {
        Dispatch(
            name, SignatureOf<Args...>(),
            [&] { return std::vector<TmsUtils::Any>{TmsUtils::Any(arguments)...}; },
            [&](const TmsUtils::DelegateMemento& delegate) {
                TmsUtils::Delegate<void(Args...)>{delegate}(arguments...);
            },
            [&] { return MakePending(name, arguments...); });
    }
    // Sends the event at the next idle pass. Replaces the last queued event of the same name.
    template <class... Args>
    void NotifyListenersOnIdle(const Name& name, const Args&... arguments) {
        Queue(name, true, MakePending(name, arguments...));
    }
    template <class... Args>
    void NotifyListenersOnIdleNoCoalesce(const Name& name, const Args&... arguments) {
        Queue(name, false, MakePending(name, arguments...));
    }
    void DispatchPendingEvents();

    void DisableEvent(const Name& name);
    void EnableEvent(const Name& name, bool fire);
    bool AnyPendingDisableEvents(const Name& name) const;

    template <class... Args>
    void AddListener(const Name& name, const TmsUtils::Delegate<void(Args...)>& delegate) {
        Add(name, {delegate, SignatureOf<Args...>()});
    }
    template <class... Args>
    void RemoveListener(const Name& name, const TmsUtils::Delegate<void(Args...)>& delegate) {
        Remove(name, {delegate, SignatureOf<Args...>()});
    }

    // Called by programs that use this library, never by the library itself.
    void DisableAllEvents();
    void EnableAllEvents(bool fire);

protected:
    static std::wstring DescribeListener(const Name& name) { return L"A listener of " + std::wstring(name); }
    virtual bool AnyEventHooksRegistered() { return false; }
    virtual void OnEventDispatched(Name, const std::vector<TmsUtils::Any>&) {}

    Update update;

private:
    // An event that waits: for the idle pass, or for its name to be enabled again.
    struct PendingEvent {
        std::function<void(EventBroadcaster&)> dispatch;
        bool hasArguments = false;
    };
    using Pending = std::shared_ptr<PendingEvent>;
    using Handlers = std::set<Handler>;

    template <class... Args>
    static Pending MakePending(const Name& name, const Args&... arguments) {
        return std::make_shared<PendingEvent>(
            PendingEvent{[name, arguments...](EventBroadcaster& broadcaster) {
                             broadcaster.NotifyListeners(name, arguments...);
                         },
                         sizeof...(Args) > 0});
    }
    using GetArguments = TmsUtils::function_view<std::vector<TmsUtils::Any>()>;
    using Call = TmsUtils::function_view<void(const TmsUtils::DelegateMemento&)>;
    void Dispatch(const Name& name, const void* signature, GetArguments getArguments, Call call,
                  TmsUtils::function_view<Pending()> makePending);
    void Queue(const Name& name, bool replace, Pending pending);
    bool RemoveLastEvent(const Name& name);
    void Add(const Name& name, const Handler& handler);
    void Remove(const Name& name, const Handler& handler);
    std::vector<Name> GetHeardEvents() const;  // those with listeners

    std::map<Name, Handlers> listeners;
    std::deque<std::pair<Name, Pending>> queue;
    std::map<Name, int> disabled;
    // What each call of DisableAllEvents has disabled. Until EnableAllEvents, some of these events may lose
    // their last listener. They must be enabled nevertheless, for later listeners.
    std::vector<std::vector<Name>> disabledTogether;
    // At most one event for each disabled name, kept until the name is enabled: the last event with
    // arguments, or an event without arguments if none had any.
    std::map<Name, Pending> heldBack;
    Threading queueLock;
};

}  // namespace TmsUtl
