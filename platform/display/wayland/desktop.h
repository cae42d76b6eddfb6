#pragma once
// What the parts of the Wayland display share.

#include <pointer-constraints-unstable-v1-client-header.h>
#include <pointer-gestures-unstable-v1-client-header.h>
#include <tablet-unstable-v2-client-header.h>
#include <text-input-unstable-v3-client-header.h>
#include <wayland-client.h>
#include <wayland-cursor.h>
#include <xdg-activation-v1-client-header.h>
#include <xdg-foreign-unstable-v2-client-header.h>
#include <xdg-output-unstable-v1-client-header.h>
#include <xdg-shell-client-header.h>

#include <memory>

#include "platform/display.h"

namespace TmsDisplay {

struct WaylandRelease {
    void operator()(wl_buffer* p) const { wl_buffer_destroy(p); }
    void operator()(wl_callback* p) const { wl_callback_destroy(p); }
    void operator()(wl_cursor_theme* p) const { wl_cursor_theme_destroy(p); }
    void operator()(wl_data_device* p) const { wl_data_device_destroy(p); }
    void operator()(wl_data_offer* p) const { wl_data_offer_destroy(p); }
    void operator()(wl_data_source* p) const { wl_data_source_destroy(p); }
    void operator()(wl_display* p) const { wl_display_disconnect(p); }
    void operator()(wl_keyboard* p) const { wl_keyboard_destroy(p); }
    void operator()(wl_output* p) const { wl_output_destroy(p); }
    void operator()(wl_pointer* p) const { wl_pointer_destroy(p); }
    void operator()(wl_subsurface* p) const { wl_subsurface_destroy(p); }
    void operator()(wl_surface* p) const { wl_surface_destroy(p); }
    void operator()(wl_touch* p) const { wl_touch_destroy(p); }
    void operator()(xdg_activation_token_v1* p) const { xdg_activation_token_v1_destroy(p); }
    void operator()(xdg_popup* p) const { xdg_popup_destroy(p); }
    void operator()(xdg_surface* p) const { xdg_surface_destroy(p); }
    void operator()(xdg_toplevel* p) const { xdg_toplevel_destroy(p); }
    void operator()(zwp_confined_pointer_v1* p) const { zwp_confined_pointer_v1_destroy(p); }
    void operator()(zwp_pointer_gesture_pinch_v1* p) const { zwp_pointer_gesture_pinch_v1_destroy(p); }
    void operator()(zwp_tablet_seat_v2* p) const { zwp_tablet_seat_v2_destroy(p); }
    void operator()(zwp_tablet_tool_v2* p) const { zwp_tablet_tool_v2_destroy(p); }
    void operator()(zwp_tablet_v2* p) const { zwp_tablet_v2_destroy(p); }
    void operator()(zwp_text_input_v3* p) const { zwp_text_input_v3_destroy(p); }
    void operator()(zxdg_exported_v2* p) const { zxdg_exported_v2_destroy(p); }
    void operator()(zxdg_output_v1* p) const { zxdg_output_v1_destroy(p); }
};
template <typename T>
using WaylandOwned = std::unique_ptr<T, WaylandRelease>;

// Interfaces that the compositor offers. They live as long as the connection.
struct WaylandDesktop {
    wl_display* display = nullptr;
    wl_compositor* compositor = nullptr;
    wl_subcompositor* subcompositor = nullptr;
    wl_shm* memory = nullptr;
    wl_seat* seat = nullptr;
    xdg_wm_base* shell = nullptr;
    wl_data_device_manager* exchange = nullptr;  // this one and those below may be null
    zwp_pointer_constraints_v1* constraints = nullptr;
    zwp_pointer_gestures_v1* gestures = nullptr;
    zwp_tablet_manager_v2* tablets = nullptr;
    zwp_text_input_manager_v3* textInput = nullptr;
    zxdg_output_manager_v1* outputs = nullptr;
    zxdg_exporter_v2* exporter = nullptr;
    xdg_activation_v1* activation = nullptr;

    int scale = 1;  // pixels per point, the compositor's unit of length; the same for all monitors
    // Number of the last button or key event, or press of a finger or pen. Some requests must name the event
    // that caused them.
    uint32_t serial = 0;
    uint32_t pressSerial = 0;  // number of the last press of a button or finger
};

// What the input devices and the clipboard need from the windows.
class IWaylandWindows {
public:
    virtual void Put(DisplayEvent event) = 0;
    virtual uint64_t Now() const = 0;
    virtual uint64_t FindSurface(wl_surface* body) const = 0;  // 0: not a window
    // Called when the pointer enters the program's windows from outside, or a pen enters any of them. The
    // display then checks the position of the entered window, because the user may have moved the window.
    virtual void OnEntered(wl_surface* body) = 0;
    virtual CPoint ToDesktop(wl_surface* body, double x, double y) const = 0;  // x and y: within the surface

    virtual bool HasWindowAt(CPoint point) const = 0;
    virtual void HandleEvents(std::optional<uint64_t> wait) = 0;  // waits this many milliseconds at most

protected:
    ~IWaylandWindows() = default;
};

}  // namespace TmsDisplay
