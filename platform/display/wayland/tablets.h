#pragma once

#include <functional>
#include <list>

#include "platform/display/wayland/desktop.h"

namespace TmsDisplay {

// The pens of the person.
class WaylandTablets {
public:
    // Puts the cursor's picture on a surface and answers its hot spot in the compositor's points; nothing
    // where there is none to show.
    using DrawCursor = std::function<std::optional<CPoint>(wl_surface* body)>;

    WaylandTablets(WaylandDesktop& desktop, IWaylandWindows& windows, DrawCursor drawCursor);

    wl_surface* GetPressed() const;  // what a pen was put down on and still touches
    void LetGo();
    void Forget(wl_surface* body);  // it is about to go
    void ShowCursor();              // it has changed

private:
    struct Listeners;
    struct Pen {
        WaylandTablets& owner;
        WaylandOwned<zwp_tablet_tool_v2> tool;
        WaylandOwned<wl_surface> cursor;
        PenState state{.isInRange = false};
        wl_surface* under = nullptr;
        double x = 0, y = 0;  // in it
        double force = 0;     // of the tip, also before it counts as down
        bool feelsForce = false;
        uint32_t enterSerial = 0;
    };

    void OnFrame(Pen& pen);
    void ShowCursor(Pen& pen);

    WaylandDesktop& desktop;
    IWaylandWindows& windows;
    const DrawCursor drawCursor;
    WaylandOwned<zwp_tablet_seat_v2> seat;
    std::list<WaylandOwned<zwp_tablet_v2>> tablets;  // the pens' events name them
    std::list<Pen> pens;
    int lastDevice = 0;
};

}  // namespace TmsDisplay
