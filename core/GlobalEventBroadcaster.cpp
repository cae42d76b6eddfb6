#include "core/GlobalEventBroadcaster.h"

#include "core/AppEventBroadcaster.h"
#include "platform/kernel/process.h"
#include "platform/utils/hooks.h"
#include "platform/utils/services.h"
#include "platform/windows/queue.h"

namespace {

// Registers the messages when the program starts.
const TmsUtl::StartupHook hook(
    {nullptr, [](void*) { return IGlobalEventBroadcaster::GetInstance().GetWindowMessageID() != 0; }}, 2);

}  // namespace

const IGlobalEventBroadcaster& IGlobalEventBroadcaster::GetInstance() {
    return TmsUtils::Singleton<IGlobalEventBroadcaster, 0>::GetInstance();
}

// Every program of the user with the same product folder gets the same two message numbers.
IGlobalEventBroadcaster::IGlobalEventBroadcaster()
    : message(RegisterWindowMessageW(BOXIDGetUserProductDir())),
      parametrizedMessage(RegisterWindowMessageW(BOXIDGetUserProductDir() + L"_Parametrized")),
      processId(GetCurrentProcessId()),
      events{{L"GlobalEvents::STIDeviceEvent", GlobalEvents::DeviceEvent},
             {L"GlobalEvents::ExtensionsUnpacked", GlobalEvents::ExtensionsUnpacked}} {}

void IGlobalEventBroadcaster::NotifyListeners(const TmsStringT<wchar_t>& name, bool includeSelf) const {
    if (const GlobalEvents::Id id = GetEventId(name))
        PostMessageW(HWND_BROADCAST, message, includeSelf ? 0 : processId, id);
}

void IGlobalEventBroadcaster::NotifyListenersParametrizedEvent(const TmsStringT<wchar_t>& name,
                                                               long long value) const {
    if (const GlobalEvents::Id id = GetEventId(name))
        PostMessageW(HWND_BROADCAST, parametrizedMessage, id, value);
}

void IGlobalEventBroadcaster::DispatchEvent(unsigned long senderProcessId, GlobalEvents::Id id) const {
    if (senderProcessId == processId) return;
    if (const auto name = GetEventName(id); !name.IsEmpty()) IAppEventBroadcaster::Announce(name);
}

void IGlobalEventBroadcaster::DispatchParametrizedEvent(GlobalEvents::Id id, long long value) const {
    if (const auto name = GetEventName(id); !name.IsEmpty()) IAppEventBroadcaster::Announce(name, value);
}

GlobalEvents::Id IGlobalEventBroadcaster::GetEventId(const TmsStringT<wchar_t>& name) const {
    const auto found = events.find(name);
    return found == events.end() ? GlobalEvents::None : found->second;
}

TmsStringT<wchar_t> IGlobalEventBroadcaster::GetEventName(GlobalEvents::Id id) const {
    for (const auto& [name, known] : events)
        if (known == id) return name;
    return {};
}
