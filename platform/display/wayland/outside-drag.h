#pragma once

#include "platform/display/wayland/seat.h"

namespace TmsDisplay {

// A drag of ours that may leave our windows. Once it has left them, the compositor runs the drag, and sends
// drag events instead of mouse and key events. Drag events over our own windows are converted back into mouse
// moves.
class WaylandDrag {
public:
    WaylandDrag(const WaylandDesktop& desktop, IWaylandWindows& windows, WaylandSeat& seat,
                wl_data_device* device, ExchangeData data, int effects);
    ~WaylandDrag();

    std::optional<int> Move(CPoint point);
    int Drop();

    // Whether the compositor runs the drag. Its drag events over our own windows are passed to Enter,
    // MoveInside and Leave.
    bool IsRunning() const { return isRunning; }
    void Enter(uint32_t serial, wl_surface* body, double x, double y, wl_data_offer* offer);
    void MoveInside(double x, double y);
    void Leave();
    void OnSurfaceDestroying(wl_surface* body);

private:
    struct Listeners;

    void Start();
    void End();  // also reports the button or finger as released, because the compositor does not
    void SetEffect(int newEffect);
    void PutMove(wl_surface* body);

    const WaylandDesktop& desktop;
    IWaylandWindows& windows;
    WaylandSeat& seat;
    wl_data_device* const device;
    const ExchangeData data;
    const uint32_t actions;

    WaylandOwned<wl_data_source> source;  // null until the compositor runs the drag
    wl_surface* inside = nullptr;         // our window under the compositor's drag; null: none, or destroyed
    bool isInside = false, isRunning = false, isFinished = false;
    int effect = 0;
};

}  // namespace TmsDisplay
