#pragma once

#include "platform/display/wayland/pixels.h"

namespace TmsDisplay {

// The shadow of a window: a separate surface behind it, which lets the mouse through.
class WaylandShadow {
public:
    // The shadow belongs to a top-level window, or to a window that opens from it, such as a menu, dialog or
    // drop-down list. `window`: size of the window that casts the shadow. `frame`: surface of the top-level
    // window.
    void Draw(const WaylandDesktop& desktop, wl_surface* frame, CSize window);
    void Hide();
    // Place and PutBehind take effect with the next commit of the frame.
    void Place(const WaylandDesktop& desktop, CSize offsetInFrame);
    void PutBehind(wl_surface* window);

    wl_surface* GetBody() const { return body.get(); }

private:
    CSize size;  // of the window
    WaylandPixels pixels;
    WaylandOwned<wl_surface> body;
    WaylandOwned<wl_subsurface> part;
};

}  // namespace TmsDisplay
