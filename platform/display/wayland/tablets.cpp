/*
 * Turns the compositor's tablet events into Pen events for the program. The tablet seat announces
 * tools, and each becomes a Pen whose address is handed to the tool's listener. Events such as
 * motion, pressure and buttons just store values in that Pen, until the frame event lets OnFrame
 * convert them and report them together. `under` links a pen to a window: proximity_in sets it,
 * and OnFrame clears it after reporting that the pen is out of range.
 */
#include "platform/display/wayland/tablets.h"

#include <linux/input-event-codes.h>

#include <algorithm>

namespace TmsDisplay {

// The `data` pointer is a Pen for the events of a tool, but the WaylandTablets object for those of
// a tablet or the seat.
struct WaylandTablets::Listeners {
    static Pen& Self(void* data) { return *static_cast<Pen*>(data); }

    // The flags are 1 for the tip, 2 for BTN_STYLUS and 4 for BTN_STYLUS2. Releasing flag 2 while
    // 3 is stored leaves 1, so the tip stays down.
    static void SetButton(void* data, uint32_t flag, bool isDown) {
        uint32_t& buttons = Self(data).state.buttons;
        buttons = isDown ? buttons | flag : buttons & ~flag;
    }

    static constexpr zwp_tablet_tool_v2_listener tool = {
        .type = [](void* data, zwp_tablet_tool_v2*,
                   uint32_t type) { Self(data).state.isEraser = type == ZWP_TABLET_TOOL_V2_TYPE_ERASER; },
        .hardware_serial = [](void*, zwp_tablet_tool_v2*, uint32_t, uint32_t) {},
        .hardware_id_wacom = [](void*, zwp_tablet_tool_v2*, uint32_t, uint32_t) {},
        .capability =
            [](void* data, zwp_tablet_tool_v2*, uint32_t which) {
                // Without this capability, OnFrame reports full pressure while the tip is down.
                if (which == ZWP_TABLET_TOOL_V2_CAPABILITY_PRESSURE) Self(data).hasPressure = true;
            },
        .done = [](void*, zwp_tablet_tool_v2*) {},
        .removed =
            [](void* data, zwp_tablet_tool_v2*) {
                Pen& pen = Self(data);
                // The departure must be reported before the pen is erased, because OnFrame still
                // reads it. Erasing it also destroys its tool and cursor surface, so `pen` must
                // not be used afterwards.
                pen.state.isInRange = false;
                pen.owner.OnFrame(pen);
                pen.owner.pens.remove_if([&](const Pen& each) { return &each == &pen; });
            },
        .proximity_in =
            [](void* data, zwp_tablet_tool_v2*, uint32_t serial, zwp_tablet_v2*, wl_surface* body) {
                if (!body) return;  // the window was destroyed meanwhile
                Pen& pen = Self(data);
                // Kept because each later change of the cursor must name the serial of the latest
                // proximity_in.
                pen.enterSerial = serial;
                pen.under = body;
                pen.state.isInRange = true;
                pen.owner.ShowCursor(pen);
                pen.owner.windows.OnEntered(body);
            },
        .proximity_out = [](void* data, zwp_tablet_tool_v2*) { Self(data).state.isInRange = false; },
        .down =
            [](void* data, zwp_tablet_tool_v2*, uint32_t serial) {
                Self(data).owner.desktop.serial = serial;
                SetButton(data, 1, true);
            },
        .up = [](void* data, zwp_tablet_tool_v2*) { SetButton(data, 1, false); },
        .motion =
            [](void* data, zwp_tablet_tool_v2*, wl_fixed_t x, wl_fixed_t y) {
                Self(data).x = wl_fixed_to_double(x);
                Self(data).y = wl_fixed_to_double(y);
            },
        .pressure = [](void* data, zwp_tablet_tool_v2*,
                       uint32_t pressure) { Self(data).force = pressure / 65535.0; },
        .distance = [](void*, zwp_tablet_tool_v2*, uint32_t) {},
        .tilt =
            [](void* data, zwp_tablet_tool_v2*, wl_fixed_t x, wl_fixed_t y) {
                Self(data).state.tiltX = wl_fixed_to_double(x);
                Self(data).state.tiltY = wl_fixed_to_double(y);
            },
        .rotation = [](void*, zwp_tablet_tool_v2*, wl_fixed_t) {},
        .slider = [](void*, zwp_tablet_tool_v2*, int32_t) {},
        .wheel = [](void*, zwp_tablet_tool_v2*, wl_fixed_t, int32_t) {},
        .button =
            [](void* data, zwp_tablet_tool_v2*, uint32_t serial, uint32_t button, uint32_t isDown) {
                Self(data).owner.desktop.serial = serial;
                if (button == BTN_STYLUS || button == BTN_STYLUS2)
                    SetButton(data, button == BTN_STYLUS ? 2 : 4, isDown);
            },
        .frame = [](void* data, zwp_tablet_tool_v2*, uint32_t) { Self(data).owner.OnFrame(Self(data)); }};

    static constexpr zwp_tablet_v2_listener tablet = {
        .name = [](void*, zwp_tablet_v2*, const char*) {},
        .id = [](void*, zwp_tablet_v2*, uint32_t, uint32_t) {},
        .path = [](void*, zwp_tablet_v2*, const char*) {},
        .done = [](void*, zwp_tablet_v2*) {},
        .removed =
            [](void* data, zwp_tablet_v2* tablet) {
                // Erasing the entry destroys the tablet object that it owns.
                static_cast<WaylandTablets*>(data)->tablets.remove_if(
                    [&](const auto& each) { return each.get() == tablet; });
            }};

    static constexpr zwp_tablet_seat_v2_listener seat = {
        .tablet_added =
            [](void* data, zwp_tablet_seat_v2*, zwp_tablet_v2* tablet) {
                static_cast<WaylandTablets*>(data)->tablets.emplace_back(tablet);
                zwp_tablet_v2_add_listener(tablet, &Listeners::tablet, data);
            },
        .tool_added =
            [](void* data, zwp_tablet_seat_v2*, zwp_tablet_tool_v2* tool) {
                auto& self = *static_cast<WaylandTablets*>(data);
                // The listener keeps the address of this element, so `pens` must be a list: a
                // vector would move its elements when it grows.
                Pen& pen = self.pens.emplace_back(Pen{.owner = self});
                pen.tool.reset(tool);
                // Counts up from 1 and is not reused, so a pen added later is distinct from one
                // that was removed.
                pen.state.device = ++self.lastDevice;
                zwp_tablet_tool_v2_add_listener(tool, &Listeners::tool, &pen);
            },
        // The pad is not used, but must not be destroyed: otherwise libwayland would miss objects that the
        // pad announces, and end the connection.
        .pad_added = [](void*, zwp_tablet_seat_v2*, zwp_tablet_pad_v2*) {}};
};

WaylandTablets::WaylandTablets(WaylandDesktop& desktop, IWaylandWindows& windows, DrawCursor drawCursor)
    : desktop(desktop), windows(windows), drawCursor(std::move(drawCursor)) {
    // Without tablet support in the compositor, no pens are ever added, and the other methods find
    // nothing to do.
    if (!desktop.tablets) return;
    seat.reset(zwp_tablet_manager_v2_get_tablet_seat(desktop.tablets, desktop.seat));
    zwp_tablet_seat_v2_add_listener(seat.get(), &Listeners::seat, this);
}

// Reports the stored state of a pen as one event. Besides the frame event, the code that ends a
// press or takes a pen away calls it, after changing the state. A pen that is over no window is
// ignored.
void WaylandTablets::OnFrame(Pen& pen) {
    if (!pen.under) return;
    PenState& state = pen.state;
    const CPoint corner = windows.ToDesktop(pen.under, 0, 0);
    // The pen's position is in points, the desktop's in pixels. With the corner at 100, the pen at
    // 10.5 and scale 2, x is 121.
    state.x = corner.x + pen.x * desktop.scale;
    state.y = corner.y + pen.y * desktop.scale;
    // A pen that leaves while pressed may not report the release, so its buttons end here.
    if (!state.isInRange) state.buttons = 0;
    // Only the tip gives pressure: with just a side button held (flag 2) it is 0, whatever `force`
    // says.
    state.pressure = !(state.buttons & 1) ? 0 : pen.hasPressure ? pen.force : 1;
    windows.Put({.type = DisplayEvent::Pen, .surface = windows.FindSurface(pen.under), .pen = state});
    if (state.isInRange) return;
    // Cleared only now, because the event above needs the surface. Further frames are ignored
    // until the pen enters a window again.
    pen.under = nullptr;
    // Until it moves again, the pointer counts as outside our windows.
    windows.Put({.type = DisplayEvent::PointerLeave});
}

wl_surface* WaylandTablets::GetPressedSurface() const {
    // If several pens are pressed, the one that was added first counts.
    const auto found = std::ranges::find_if(pens, [](const Pen& pen) { return pen.state.buttons != 0; });
    return found == pens.end() ? nullptr : found->under;
}

void WaylandTablets::ReleaseAllPresses() {
    // The buttons are cleared before OnFrame runs, so the event shows none held and pressure 0.
    // The pen stays in range, and pens with nothing pressed cause no event.
    for (Pen& pen : pens)
        if (std::exchange(pen.state.buttons, 0)) OnFrame(pen);
}

void WaylandTablets::OnSurfaceDestroying(wl_surface* body) {
    for (Pen& pen : pens) {
        if (pen.under != body) continue;
        // Treating the pen as gone makes OnFrame send the final events while the surface still
        // exists, and then clear `under`, which would otherwise point to a destroyed surface.
        pen.state.isInRange = false;
        OnFrame(pen);
    }
}

void WaylandTablets::ShowCursor() {
    for (Pen& pen : pens) ShowCursor(pen);
}

void WaylandTablets::ShowCursor(Pen& pen) {
    if (!pen.under) return;
    // Each pen has its own cursor surface, created when first needed and then redrawn for later
    // cursors.
    if (!pen.cursor) pen.cursor.reset(wl_compositor_create_surface(desktop.compositor));
    const std::optional<CPoint> spot = drawCursor(pen.cursor.get());
    // A null surface hides the cursor, which is the case when drawCursor returns no hot spot.
    zwp_tablet_tool_v2_set_cursor(pen.tool.get(), pen.enterSerial, spot ? pen.cursor.get() : nullptr,
                                  spot ? spot->x : 0, spot ? spot->y : 0);
}

}  // namespace TmsDisplay
