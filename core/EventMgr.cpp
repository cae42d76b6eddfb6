/*
 * Keeps a list of distinct pairs of callback and context, and passes fired events to them in the
 * order of their registration.
 */
#include "core/EventMgr.h"

#include <algorithm>
#include <string>

#include "platform/utils/exceptions.h"

int WCmnUI_EventMgr::AddListener(Callback callback, LPARAM context) {
    const std::pair listener(callback, context);
    if (std::find(listeners.begin(), listeners.end(), listener) != listeners.end()) return 0;
    listeners.push_back(listener);
    return 1;
}

int WCmnUI_EventMgr::RemoveListener(Callback callback, LPARAM context) {
    // Context 0 matches any context: with (f, 5) and (f, 0) registered in this order, a call with
    // f and 0 removes (f, 5).
    const auto found = std::find_if(listeners.begin(), listeners.end(), [&](const auto& listener) {
        return listener.first == callback && (!context || listener.second == context);
    });
    if (found == listeners.end()) return 0;
    listeners.erase(found);
    return 1;
}

void WCmnUI_EventMgr::FireEvent(UINT event, LPARAM parameter) {
    // Goes through a copy, because a callback may add or remove listeners and so invalidate
    // iterators of `listeners`.
    for (const auto& listener : std::vector(listeners))
        // Skips listeners that another listener has removed.
        if (std::ranges::find(listeners, listener) != listeners.end())
            TmsPlatform::CallProgram([&] { return L"A listener of the event " + std::to_wstring(event); },
                                     [&] { listener.first(event, parameter, listener.second); });
}
