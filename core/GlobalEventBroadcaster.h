#pragma once

#include <map>

#include "platform/utils/lifetime.h"
#include "platform/utils/string.h"

namespace GlobalEvents {
enum Id : int { None = 0, DeviceEvent = 2, ExtensionsUnpacked = 3 };
}

// Sends events to all running programs of the suite, as window messages. Their frame windows turn the
// messages back into events.
class IGlobalEventBroadcaster {
public:
    static const IGlobalEventBroadcaster& GetInstance();

    unsigned GetWindowMessageID() const { return message; }
    unsigned GetParametrizedWindowMessageID() const { return parametrizedMessage; }

    void NotifyListeners(const TmsStringT<wchar_t>& name, bool includeSelf) const;
    void DispatchEvent(unsigned long senderProcessId, GlobalEvents::Id id) const;
    void DispatchParametrizedEvent(GlobalEvents::Id id, long long value) const;

    // Called by programs that use this library, never by the library itself.
    void NotifyListenersParametrizedEvent(const TmsStringT<wchar_t>& name,
                                          long long value) const;  // also reaches the sender

private:
    friend class TmsUtils::Singleton<IGlobalEventBroadcaster, 0>;
    IGlobalEventBroadcaster();

    GlobalEvents::Id GetEventId(const TmsStringT<wchar_t>& name) const;
    TmsStringT<wchar_t> GetEventName(GlobalEvents::Id id) const;

    unsigned message;
    unsigned parametrizedMessage;
    unsigned processId;
    const std::map<TmsStringT<wchar_t>, GlobalEvents::Id> events;
};
