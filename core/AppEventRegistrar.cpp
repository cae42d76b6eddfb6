/*
 * Keeps each active listener in one of two states, waiting or registered. A new one enters both
 * lists, and FlushDelayInitList takes it off the waiting list, lets it fill its event map and
 * registers it. Removal and UnregisterAppEvents rely on this: they unregister only listeners that
 * no longer wait.
 */
#include "core/AppEventRegistrar.h"

#include <algorithm>
#include <utility>

#include "core/AppEventListener.h"

WAppEventRegistrar& WAppEventRegistrar::GetInstance() {
    // Never destroyed: static listeners still unregister at the end of the process.
    static auto& instance = *new WAppEventRegistrar;
    return instance;
}

void WAppEventRegistrar::AddEventListener(IAppEventListener* listener) {
    std::lock_guard guard(lock);
    listeners.push_back(listener);
    delayInit.push_back(listener);
}

void WAppEventRegistrar::RemoveEventListener(IAppEventListener* listener) {
    std::lock_guard guard(lock);
    const auto found = std::find(listeners.begin(), listeners.end(), listener);
    if (found == listeners.end()) return;
    listeners.erase(found);
    if (const auto waiting = std::find(delayInit.begin(), delayInit.end(), listener);
        waiting != delayInit.end())
        delayInit.erase(waiting);
    else if (registered)
        listener->UnregisterAppEventListeners();
}

void WAppEventRegistrar::FlushDelayInitList() {
    // The lock is held during the calls below. It has to be recursive, because InitEventMap may
    // come back to AddEventListener or RemoveEventListener on the same thread.
    std::lock_guard guard(lock);
    // Takes the listeners off the list one by one, because InitEventMap may create or destroy other
    // listeners.
    while (!delayInit.empty()) {
        IAppEventListener* listener = delayInit.front();
        delayInit.erase(delayInit.begin());
        registered = true;
        listener->InitEventMap();
        listener->RegisterAppEventListeners();
    }
}

void WAppEventRegistrar::RegisterAppEvents() {
    FlushDelayInitList();
    std::lock_guard guard(lock);
    registered = true;
}

void WAppEventRegistrar::UnregisterAppEvents() {
    std::lock_guard guard(lock);
    for (IAppEventListener* listener : listeners)
        if (std::find(delayInit.begin(), delayInit.end(), listener) == delayInit.end())
            listener->UnregisterAppEventListeners();
    registered = false;
    // All listeners wait again, so the next flush registers each of them anew.
    delayInit = listeners;
}
