#pragma once

#include <string>
#include <vector>

#include "platform/display/wayland/desktop.h"
#include "platform/display/wayland/outside-drag.h"

namespace TmsDisplay {

// The drag actions of Wayland that we support. Their values are those of DROPEFFECT_COPY and DROPEFFECT_MOVE.
inline constexpr uint32_t everyAction =
    WL_DATA_DEVICE_MANAGER_DND_ACTION_COPY | WL_DATA_DEVICE_MANAGER_DND_ACTION_MOVE;

// Writes the bytes to the pipe from which another program reads them, and closes it. Returns at once.
void WriteInBackground(int file, std::string bytes);

// The clipboard, and drag and drop between programs.
class WaylandClipboard {
public:
    WaylandClipboard(const WaylandDesktop& desktop, IWaylandWindows& windows);

    std::vector<std::string> GetTypes() const;
    std::optional<std::string> Get(const std::string& type) const;
    void Set(ExchangeData data);
    bool IsOurs() const { return source != nullptr; }

    // GetDragged, AnswerDrag and FinishDrag are for another program's drag over our windows.
    std::optional<std::string> GetDragged(const std::string& type) const;
    void AnswerDrag(int effect);
    void FinishDrag(int effect);
    std::unique_ptr<IOutsideDrag> StartDrag(WaylandSeat& seat, ExchangeData data, int effects);
    void OnSurfaceDestroying(wl_surface* body);

private:
    struct Listeners;
    struct Offer {
        WaylandOwned<wl_data_offer> handle;
        std::vector<std::string> types;
        // Only for drags: the actions that the dragging program allows, and the one that the compositor has
        // chosen.
        uint32_t allowed = WL_DATA_DEVICE_MANAGER_DND_ACTION_COPY, chosen = 0;
    };

    std::optional<std::string> Read(const Offer& offer, const std::string& type) const;
    std::optional<std::string> Read(const Offer& offer, const std::string& type, int patience,
                                    std::optional<size_t> start = {}) const;
    bool HasSelectionChanged(const Offer* former);
    void OnDragOver(double x, double y);

    const WaylandDesktop& desktop;
    IWaylandWindows& windows;
    WaylandOwned<wl_data_device> device;
    ExchangeData own;
    WaylandOwned<wl_data_source> source;  // null unless the clipboard is ours
    std::unique_ptr<Offer> announced, selection, dragged;
    std::optional<size_t> contentHash;  // to tell whether the clipboard has changed
    CPoint dragPoint;
    wl_surface* dragBody = nullptr;  // the surface that another program's drag entered last
    uint32_t dragSerial = 0;
    bool isDropped = false, isOwnDrag = false;
    std::shared_ptr<WaylandDrag> ownDrag;  // our last drag: the other program may still read its data
};

}  // namespace TmsDisplay
