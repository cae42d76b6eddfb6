#pragma once

#include <functional>
#include <list>

#include "platform/display/wayland/desktop.h"

namespace TmsDisplay {

// The user's pens.
class WaylandTablets {
public:
    // Draws the cursor on a surface and returns its hot spot in the compositor's points. nullopt: the cursor
    // is hidden.
    using DrawCursor = std::function<std::optional<CPoint>(wl_surface* body)>;

    WaylandTablets(WaylandDesktop& desktop, IWaylandWindows& windows, DrawCursor drawCursor);

    wl_surface* GetPressedSurface() const;  // under a pen whose tip or button is pressed; null: none
    void ReleaseAllPresses();
    void OnSurfaceDestroying(wl_surface* body);
    void ShowCursor();  // gives all pens the present cursor

private:
    struct Listeners;
    struct Pen {
        WaylandTablets& owner;
        WaylandOwned<zwp_tablet_tool_v2> tool;
        WaylandOwned<wl_surface> cursor;
        PenState state{.isInRange = false};
        wl_surface* under = nullptr;
        double x = 0, y = 0;  // position within `under`
        double force = 0;     // 0 to 1, passed to `state` only while the tip is down
        bool hasPressure = false;
        uint32_t enterSerial = 0;
    };

    void OnFrame(Pen& pen);
    void ShowCursor(Pen& pen);

    WaylandDesktop& desktop;
    IWaylandWindows& windows;
    const DrawCursor drawCursor;
    WaylandOwned<zwp_tablet_seat_v2> seat;
    std::list<WaylandOwned<zwp_tablet_v2>> tablets;  // kept because events of the pens refer to them
    std::list<Pen> pens;
    int lastDevice = 0;
};

}  // namespace TmsDisplay
