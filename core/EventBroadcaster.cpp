/*
 * Delivers named events to their handlers, at once through Dispatch or later through a queue that
 * DispatchPendingEvents empties. While an event is disabled, Dispatch holds back one pending event
 * for its name, and EnableEvent delivers or drops it. Queued events pass through the same check,
 * because it is made on dispatch and not when they are queued. The lock guards the queue alone,
 * not the handlers or the disabled names.
 */
#include "core/EventBroadcaster.h"

#include <algorithm>

#include "core/AppEventRegistrar.h"
#include "platform/tmsctl/application.h"
#include "platform/utils/call-all.h"

namespace AEB {

void UpdatePolicy::PreNotify() { WAppEventRegistrar::GetInstance().FlushDelayInitList(); }

bool UpdatePolicy::PostUpdate() {
    TmsCtl::UIUpdate::MarkPending();
    return true;
}

}  // namespace AEB

namespace TmsUtl {

template <class Update, class Threading>
void EventBroadcaster<Update, Threading>::Dispatch(const Name& name, const void* signature,
                                                   GetArguments getArguments, Call call,
                                                   TmsUtils::function_view<Pending()> makePending) {
    update.PreNotify();
    if (disabled.contains(name)) {
        const Pending pending = makePending();
        Pending& held = heldBack[name];
        // Several events shrink to one: the latest with arguments wins, and one without arguments
        // is kept only if nothing is held yet. After A with arguments, then B without, A stays.
        if (!held || pending->hasArguments) held = pending;
        return;
    }
    TmsPlatform::CallAll all;
    const auto describe = [&] { return DescribeListener(name); };
    // The arguments are gathered only if a hook wants them. Hooks hear nothing of an event that is
    // held back until it is delivered.
    if (AnyEventHooksRegistered()) all.Call(describe, [&] { OnEventDispatched(name, getArguments()); });
    // A handler may remove other handlers, whose objects may then be destroyed. So each handler is looked up
    // again before it is called.
    std::vector<Handler> handlers;
    // Handlers that are added during the dispatch are not in this copy and first hear the next
    // event.
    if (const auto found = listeners.find(name); found != listeners.end())
        handlers.assign(found->second.begin(), found->second.end());
    for (const Handler& handler : handlers) {
        if (handler.signature != signature) continue;
        const auto current = listeners.find(name);
        if (current == listeners.end() || !current->second.contains(handler)) continue;
        all.Call(describe, [&] { call(handler.delegate); });
    }
    all.End();
}

template <class Update, class Threading>
void EventBroadcaster<Update, Threading>::Queue(const Name& name, bool replace, Pending pending) {
    bool replaced;
    {
        std::lock_guard lock(queueLock);
        replaced = replace && RemoveLastEvent(name);
        queue.emplace_back(name, std::move(pending));
    }
    // An event that was replaced has already asked for an update when it was queued. The new one
    // takes its place at the end of the queue, not at the old position.
    if (!replaced) update.PostUpdate();
}

// The caller must hold queueLock.
template <class Update, class Threading>
bool EventBroadcaster<Update, Threading>::RemoveLastEvent(const Name& name) {
    const auto found =
        std::find_if(queue.rbegin(), queue.rend(), [&](const auto& entry) { return entry.first == name; });
    if (found == queue.rend()) return false;
    // The base of a reverse iterator points one element further on. For the last of three entries,
    // found.base() is the end, and std::next(found).base() is the entry itself.
    queue.erase(std::next(found).base());
    return true;
}

template <class Update, class Threading>
void EventBroadcaster<Update, Threading>::DispatchPendingEvents() {
    std::deque<std::pair<Name, Pending>> taken;
    {
        // The handlers run without the lock, so they can queue events themselves. Those wait for
        // the next call, which also keeps this loop finite.
        std::lock_guard lock(queueLock);
        taken.swap(queue);
    }
    for (const auto& entry : taken)
        TmsPlatform::CallProgram([&] { return DescribeListener(entry.first); },
                                 [&] { entry.second->dispatch(*this); });
}

template <class Update, class Threading>
void EventBroadcaster<Update, Threading>::DisableEvent(const Name& name) {
    // Calls are counted: after two of them, the event stays disabled until the second EnableEvent.
    ++disabled[name];
}

template <class Update, class Threading>
void EventBroadcaster<Update, Threading>::EnableEvent(const Name& name, bool fire) {
    const auto found = disabled.find(name);
    if (found == disabled.end() || --found->second >= 1) return;
    // The name must be gone before the dispatch, or Dispatch would hold the event back again. The
    // held event is taken out even if it is not fired, so it cannot turn up after a later
    // disabling.
    disabled.erase(found);
    if (const auto held = heldBack.extract(name); held && fire) held.mapped()->dispatch(*this);
}

template <class Update, class Threading>
std::vector<TmsStringT<wchar_t>> EventBroadcaster<Update, Threading>::GetHeardEvents() const {
    std::vector<Name> names;
    for (const auto& [name, handlers] : listeners) names.push_back(name);
    return names;
}

template <class Update, class Threading>
void EventBroadcaster<Update, Threading>::DisableAllEvents() {
    // The names are remembered because listeners may come and go before the matching
    // EnableAllEvents. Enabling the events heard by then could miss a name or lower the count of
    // one that was disabled separately.
    disabledTogether.push_back(GetHeardEvents());
    for (const Name& name : disabledTogether.back()) DisableEvent(name);
}

template <class Update, class Threading>
void EventBroadcaster<Update, Threading>::EnableAllEvents(bool fire) {
    std::vector<Name> names;
    if (disabledTogether.empty()) {
        names = GetHeardEvents();
    } else {
        names = std::move(disabledTogether.back());
        // Removed before the events are enabled, since a handler that runs then may call
        // DisableAllEvents or EnableAllEvents itself.
        disabledTogether.pop_back();
    }
    for (const Name& name : names) EnableEvent(name, fire);
}

template <class Update, class Threading>
bool EventBroadcaster<Update, Threading>::AnyPendingDisableEvents(const Name& name) const {
    return disabled.contains(name) && heldBack.contains(name);
}

template <class Update, class Threading>
void EventBroadcaster<Update, Threading>::Add(const Name& name, const Handler& handler) {
    listeners[name].insert(handler);
}

template <class Update, class Threading>
void EventBroadcaster<Update, Threading>::Remove(const Name& name, const Handler& handler) {
    const auto found = listeners.find(name);
    if (found == listeners.end()) return;
    found->second.erase(handler);
    // GetHeardEvents takes each name in the map as heard, so a name without handlers must not
    // stay.
    if (found->second.empty()) listeners.erase(found);
}

// The member templates are defined in this file, so other files can link only to the instances
// made here. Another pair of policies needs its own line.
template class EventBroadcaster<AEB::UpdatePolicy, AEB::ThreadingPolicy>;

}  // namespace TmsUtl
