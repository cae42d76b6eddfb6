#pragma once

#include <string>
#include <vector>

#include "platform/display/wayland/desktop.h"

namespace TmsDisplay {

// What programs give each other: by the clipboard, and by drops on our windows.
class WaylandClipboard {
public:
    using Data = std::vector<std::pair<std::string, std::string>>;  // by MIME type

    WaylandClipboard(const WaylandDesktop& desktop, IWaylandWindows& windows);

    std::vector<std::string> GetTypes() const;
    std::optional<std::string> Get(const std::string& type) const;
    void Set(Data data);

private:
    struct Listeners;
    struct Offer {
        WaylandOwned<wl_data_offer> handle;
        std::vector<std::string> types;
    };

    std::optional<std::string> Read(const Offer& offer, const std::string& type) const;
    void OnDrop();

    const WaylandDesktop& desktop;
    IWaylandWindows& windows;
    WaylandOwned<wl_data_device> device;
    Data own;
    WaylandOwned<wl_data_source> source;  // while the clipboard is ours
    std::unique_ptr<Offer> announced, selection, dragged;
    CPoint dropPoint;
    wl_surface* dropBody = nullptr;
};

}  // namespace TmsDisplay
