#pragma once

#include <string>
#include <vector>

#include "platform/display/wayland/desktop.h"
#include "platform/display/wayland/outside-drag.h"

namespace TmsDisplay {

// The actions that the compositor knows, with the numbers of our effects.
inline constexpr uint32_t everyAction =
    WL_DATA_DEVICE_MANAGER_DND_ACTION_COPY | WL_DATA_DEVICE_MANAGER_DND_ACTION_MOVE;

// To another program, which reads them from the file. Does not wait for it.
void Give(int file, std::string bytes);

// What programs give each other: by the clipboard, and by drops on our windows.
class WaylandClipboard {
public:
    WaylandClipboard(const WaylandDesktop& desktop, IWaylandWindows& windows);

    std::vector<std::string> GetTypes() const;
    std::optional<std::string> Get(const std::string& type) const;
    void Set(ExchangeData data);
    bool IsOurs() const { return source != nullptr; }

    // Another program's drag over our windows.
    std::optional<std::string> GetDragged(const std::string& type) const;
    void AnswerDrag(int effect);
    void FinishDrag(int effect);
    std::unique_ptr<IOutsideDrag> StartDrag(WaylandSeat& seat, ExchangeData data, int effects);
    void Forget(wl_surface* body);  // it is about to go

private:
    struct Listeners;
    struct Offer {
        WaylandOwned<wl_data_offer> handle;
        std::vector<std::string> types;
        uint32_t allowed = WL_DATA_DEVICE_MANAGER_DND_ACTION_COPY, chosen = 0;  // of a drag
    };

    std::optional<std::string> Read(const Offer& offer, const std::string& type) const;
    std::optional<std::string> Read(const Offer& offer, const std::string& type, int patience,
                                    std::optional<size_t> start = {}) const;
    bool IsNew(const Offer* former);  // what is selected now
    void OnDragOver(double x, double y);

    const WaylandDesktop& desktop;
    IWaylandWindows& windows;
    WaylandOwned<wl_data_device> device;
    ExchangeData own;
    WaylandOwned<wl_data_source> source;  // while the clipboard is ours
    std::unique_ptr<Offer> announced, selection, dragged;
    std::optional<size_t> knownContent;  // of the selection, where it was compared
    CPoint dragPoint;
    wl_surface* dragBody = nullptr;  // below the pointer
    uint32_t dragSerial = 0;
    bool isDropped = false, isOurs = false;
    std::shared_ptr<WaylandDrag> ours;  // the last one: its data may still be read
};

}  // namespace TmsDisplay
