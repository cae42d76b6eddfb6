#pragma once

#include "platform/display/wayland/pixels.h"

namespace TmsDisplay {

// What a window casts on those below it: a surface of its own behind it, which the mouse passes through.
class WaylandShadow {
public:
    // Around a window of this size. `frame` is the desktop's window that it belongs to, or itself.
    void Draw(const WaylandDesktop& desktop, wl_surface* frame, CSize window);
    void Hide();
    // Both count from the next commit of the frame.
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
