#include "platform/display/wayland/outside-drag.h"

#include "platform/display/wayland/clipboard.h"

namespace TmsDisplay {

struct WaylandDrag::Listeners {
    static WaylandDrag& Self(void* data) { return *static_cast<WaylandDrag*>(data); }

    static constexpr wl_data_source_listener source = {
        .target =
            [](void* data, wl_data_source* source, const char* type) {
                if (wl_data_source_get_version(source) < WL_DATA_SOURCE_ACTION_SINCE_VERSION)
                    Self(data).SetEffect(type ? WL_DATA_DEVICE_MANAGER_DND_ACTION_COPY : 0);
            },
        .send =
            [](void* data, wl_data_source*, const char* type, int32_t file) {
                const std::string* const bytes = FindData(Self(data).data, type);
                WriteInBackground(file, bytes ? *bytes : std::string());
            },
        .cancelled =
            [](void* data, wl_data_source*) {
                // The compositor may send `cancelled` even after a successful drop.
                if (std::exchange(Self(data).isFinished, true)) return;
                Self(data).SetEffect(0);
                Self(data).End();
            },
        .dnd_drop_performed = [](void* data, wl_data_source*) { Self(data).End(); },
        .dnd_finished = [](void* data, wl_data_source*) { Self(data).isFinished = true; },
        .action = [](void* data, wl_data_source*,
                     uint32_t action) { Self(data).SetEffect(static_cast<int>(action)); }};
};

WaylandDrag::WaylandDrag(const WaylandDesktop& desktop, IWaylandWindows& windows, WaylandSeat& seat,
                         wl_data_device* device, ExchangeData data, int effects)
    : desktop(desktop),
      windows(windows),
      seat(seat),
      device(device),
      data(std::move(data)),
      actions(static_cast<uint32_t>(effects) & everyAction) {}

WaylandDrag::~WaylandDrag() { End(); }

std::optional<int> WaylandDrag::Move(CPoint point) {
    // Start hands the drag over to the compositor. This has a disadvantage: the compositor does not report
    // Ctrl and Shift. So we run the drag ourselves until the pointer leaves our windows.
    // Without the keyboard focus, we do not get these keys anyway, so nothing is lost if Start is called at
    // once. It is even better, because only the compositor knows whether another program's window covers
    // ours.
    if (!source && (!windows.HasWindowAt(point) || !seat.GetKeyboardFocus())) Start();
    if (!source || isInside) return std::nullopt;
    return effect;
}

void WaylandDrag::Start() {
    wl_surface* const origin = seat.GetPressedSurface();
    if (!origin || !actions) return;
    source.reset(wl_data_device_manager_create_data_source(desktop.exchange));
    wl_data_source_add_listener(source.get(), &Listeners::source, this);
    for (const std::string& type : TypesToOffer(data)) wl_data_source_offer(source.get(), type.c_str());
    if (wl_data_source_get_version(source.get()) >= WL_DATA_SOURCE_SET_ACTIONS_SINCE_VERSION)
        wl_data_source_set_actions(source.get(), actions);
    wl_data_device_start_drag(device, source.get(), origin, nullptr, desktop.pressSerial);
    isRunning = true;
    seat.KeepPressed(true);
}

void WaylandDrag::End() {
    if (!std::exchange(isRunning, false)) return;
    seat.KeepPressed(false);
    seat.ReleaseAllPresses();
}

void WaylandDrag::SetEffect(int newEffect) {
    if (std::exchange(effect, newEffect) != newEffect) PutMove(inside);
}

void WaylandDrag::PutMove(wl_surface* body) {
    windows.Put({.type = DisplayEvent::PointerMove,
                 .surface = windows.FindSurface(body),
                 .point = seat.GetPointer()});
}

int WaylandDrag::Drop() {
    const uint64_t end = windows.Now() + kLongestSilence;
    for (uint64_t now; !isFinished && (now = windows.Now()) < end;) windows.HandleEvents(end - now);
    // An unconfirmed drop returns 0, so that this program does not delete the data after a move that failed.
    return isFinished ? effect : 0;
}

void WaylandDrag::Enter(uint32_t serial, wl_surface* body, double x, double y, wl_data_offer* offer) {
    inside = body;
    isInside = true;
    if (offer) {
        // Accepts the drag over our own window. Otherwise the compositor would report a drop there as
        // cancelled.
        wl_data_offer_accept(offer, serial, data.front().first.c_str());
        if (wl_data_offer_get_version(offer) >= WL_DATA_OFFER_SET_ACTIONS_SINCE_VERSION)
            wl_data_offer_set_actions(offer, actions, actions & (~actions + 1));
    }
    MoveInside(x, y);
}

void WaylandDrag::MoveInside(double x, double y) {
    if (!inside) return;
    seat.SetPointer(windows.ToDesktop(inside, x, y));
    PutMove(inside);
}

void WaylandDrag::OnSurfaceDestroying(wl_surface* body) {
    if (inside == body) inside = nullptr;
}

void WaylandDrag::Leave() {
    inside = nullptr;
    // After a drop in our window, the compositor reports that the drag has left the window. The drag is no
    // longer running then, and `isInside` is not changed: otherwise the drop might count as one in another
    // program.
    if (!isRunning) return;
    isInside = false;
    // The new position of the pointer is unknown. Reports a different point, otherwise the event would not
    // count as a move.
    seat.SetPointer(seat.GetPointer() + CSize(1, 1));
    PutMove(nullptr);
}

}  // namespace TmsDisplay
