#pragma once

#include "platform/display/wayland/seat.h"

namespace TmsDisplay {

// A drag of ours that may leave our windows. As soon as it does, the compositor runs it: mouse and keys are
// silent then, and what it tells of our own windows is made into moves of the mouse again.
class WaylandDrag {
public:
    WaylandDrag(const WaylandDesktop& desktop, IWaylandWindows& windows, WaylandSeat& seat,
                wl_data_device* device, ExchangeData data, int effects);
    ~WaylandDrag();

    std::optional<int> Move(CPoint point);
    int Drop();

    // Over our own windows.
    bool IsRunning() const { return isRunning; }
    void Enter(uint32_t serial, wl_surface* body, double x, double y, wl_data_offer* offer);
    void MoveInside(double x, double y);
    void Leave();
    void Forget(wl_surface* body);  // it is about to go

private:
    struct Listeners;

    void Start();
    void End();  // the button is up, as far as the compositor tells
    void SetEffect(int newEffect);
    void PutMove(wl_surface* body);

    const WaylandDesktop& desktop;
    IWaylandWindows& windows;
    WaylandSeat& seat;
    wl_data_device* const device;
    const ExchangeData data;
    const uint32_t actions;

    WaylandOwned<wl_data_source> source;  // once it has left
    wl_surface* inside = nullptr;         // the window below the pointer, unless it has gone
    bool isInside = false, isRunning = false, isOver = false;
    int effect = 0;
};

}  // namespace TmsDisplay
