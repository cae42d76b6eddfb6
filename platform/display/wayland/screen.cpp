// Windows on a Wayland desktop. Programs can neither place their windows there nor ask where they are. So
// only windows without a visible owner are top-level windows for the desktop. Menus, dialogs and floating
// panels are subsurfaces of their owner's window and may extend beyond it. Thus their positions relative to
// each other are always right, and a panel can be dragged out of its frame and back. The rest of the program
// sees assumed positions, which are kept here: each window is assumed to be where it asked to be, until
// UpdateAssumedPosition finds out more.

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <deque>
#include <list>
#include <ranges>

#include "platform/display/sounds.h"
#include "platform/display/start.h"
#include "platform/display/wayland/clipboard.h"
#include "platform/display/wayland/seat.h"
#include "platform/display/wayland/shadow.h"
#include "platform/kernel/shell.h"
#include "platform/kernel/text.h"

using TmsKernel::ToUtf8;

namespace TmsDisplay {
namespace {

const SkRegion everything(SkIRect::MakeWH(32767, 32767));

std::atomic<bool> quitRequested = false;  // a signal has asked the program to end

struct Monitor {
    uint32_t name = 0;  // the compositor's number for the monitor
    WaylandOwned<wl_output> output;
    WaylandOwned<zxdg_output_v1> details;
    CRect bounds;  // in points, the compositor's unit of length
    CSize mode;
    int rate = 60;
    std::wstring text;  // manufacturer and model
    int scale = 1;
    bool isTurned = false;               // by 90 or 270 degrees
    std::optional<CSize> maximizedSize;  // size of a maximized window, in pixels; nullopt: unknown
};

struct Surface {
    uint64_t id = 0;
    DisplaySurfaceOptions options;
    bool visible = false;
    WaylandPixels pixels;
    WaylandPixels::Look look;

    // The compositor's objects for this window, which exist only while the window is shown. `frame`, too, is
    // valid only then.
    WaylandOwned<wl_surface> body;
    Surface* frame = nullptr;  // the top-level window that contains this one; null: this one is top-level
    WaylandOwned<wl_subsurface> part;
    WaylandShadow shadow;
    WaylandOwned<xdg_surface> shell;
    WaylandOwned<xdg_toplevel> window;
    WaylandOwned<zxdg_exported_v2> exported;
    std::string exportedName;
    uint64_t lastActive = 0;          // id of the last active surface: this one or one of its subsurfaces
    std::vector<wl_output*> outputs;  // monitors that show the window, in the order in which it reached them

    // The state of a top-level window: what the compositor wants, and what we have requested.
    CSize wantedSize;  // 0: we choose it
    uint32_t wantedSerial = 0;
    bool isMaximized = false, asksMaximized = false, isMinimized = false, isConfigured = false;
    bool awaitsMaximized = false;  // requested and not granted yet: it may have been refused
    bool isActive = false;
    std::optional<bool> canMinimize;  // nullopt: unknown, as under older compositors

    // Some compositors report that a window is invisible (isSuspended), others only stop asking for pictures.
    // isHiddenByDesktop is set in both cases.
    bool isSuspended = false, isHiddenByDesktop = false;
    WaylandOwned<wl_callback> shown;  // reports that a picture has been shown; null: no report is awaited
    // The time at which a picture was sent to the compositor. `shown` reports when this picture is on the
    // screen.
    uint64_t presented = 0;
};

class WaylandScreen final : public IDisplay, public IWaylandWindows {
public:
    explicit WaylandScreen(wl_display* connection);
    ~WaylandScreen() override;
    void ListenToSignals();
    bool IsUsable() const {
        return desktop.compositor && desktop.subcompositor && desktop.memory && desktop.shell && seat;
    }

    bool IsHeadless() const override { return false; }
    std::vector<DisplayMonitor> GetMonitors() const override;
    int GetSingleMonitorDpi() const override { return monitors.size() == 1 ? 96 * desktop.scale : 0; }
    bool HasMultiTouch() const override { return seat->HasTouch(); }

    uint64_t GetTime() const override;
    bool WaitForEvent(std::optional<uint64_t> milliseconds) override;
    void Wake() override;
    bool PeekEvent(DisplayEvent& event) override;
    bool NextEvent(DisplayEvent& event) override;
    CPoint GetPointerPosition() const override { return seat->GetPointer(); }
    void ClipPointer(const CRect* rect) override { seat->ClipPointer(rect); }

    uint64_t CreateSurface(const DisplaySurfaceOptions& options) override;
    void DestroySurface(uint64_t surface) override;
    void SetSurfaceRect(uint64_t surface, const CRect& rect) override;
    void SetSurfaceMaximized(uint64_t id, bool) override {
        if (Surface* const surface = Find(id)) surface->awaitsMaximized = false;
    }
    void ShowSurface(uint64_t surface, bool show) override;
    void SetSurfaceTitle(uint64_t surface, const std::wstring& title) override;
    void SetSurfaceIcon(uint64_t, const SkBitmap&) override {}  // the desktop entry names the icon
    void SetSurfaceOwner(uint64_t surface, uint64_t owner) override;
    bool IsRelativePositionUnknown(uint64_t surface, uint64_t other) const override {
        const auto a = surfaces.find(surface), b = surfaces.find(other);
        const auto windowOf = [](const Surface& each) { return each.frame ? each.frame : &each; };
        return a != surfaces.end() && b != surfaces.end() && windowOf(a->second) != windowOf(b->second);
    }
    void SetSurfaceOrder(const std::vector<uint64_t>& topToBottom) override;
    void ActivateSurface(uint64_t surface) override;
    void BringToFront(uint64_t surface, const std::string& token) override;
    void SetSurfaceOpacity(uint64_t surface, uint8_t alpha, std::optional<uint32_t> colorKey) override;
    void SetSurfaceShape(uint64_t surface, const SkRegion* shape) override;
    bool MinimizeSurface(uint64_t surface) override;
    std::string ExportSurface(uint64_t surface) override;
    bool DragSurface(uint64_t surface, int edge) override;
    void PresentSurface(uint64_t surface, const SkBitmap& pixels, const SkRegion& dirty) override;

    void SetCursor(const std::wstring& name, const SkBitmap* picture, CPoint hotSpot) override {
        seat->SetCursor(name, picture, hotSpot);
    }
    void SetTextInputArea(uint64_t, const CRect* rect) override { seat->SetTextInputArea(rect); }
    const KeyCharacters& GetKeyCharacters() const override { return seat->GetKeyCharacters(); }

    std::vector<std::string> GetClipboardTypes() override { return clipboard->GetTypes(); }
    std::optional<std::string> GetClipboardData(const std::string& type) override {
        return clipboard->Get(type);
    }
    void SetClipboardData(ExchangeData data) override { clipboard->Set(std::move(data)); }
    bool HasClipboard() const override { return clipboard->IsOurs(); }
    std::optional<std::string> GetDragData(const std::string& type) override {
        return clipboard->GetDragged(type);
    }
    void AnswerDrag(int effect) override { clipboard->AnswerDrag(effect); }
    void FinishDrag(int effect) override { clipboard->FinishDrag(effect); }
    std::unique_ptr<IOutsideDrag> StartOutsideDrag(ExchangeData data, int effects) override {
        return clipboard->StartDrag(*seat, std::move(data), effects);
    }

    void Beep() override {
        if (!PlayDesktopSound("bell-window-system")) std::fputc('\a', stderr);
    }
    bool OpenTarget(const std::string& target) override { return TmsKernel::Spawn({"xdg-open", target}, {}); }

private:
    struct Listeners;

    void Put(DisplayEvent event) override;
    uint64_t Now() const override { return GetTime(); }
    uint64_t FindSurface(wl_surface* body) const override;
    CPoint ToDesktop(wl_surface* body, double x, double y) const override;
    void OnEntered(wl_surface* body) override;
    bool HasWindowAt(CPoint point) const override {
        return std::ranges::any_of(surfaces, [&](const auto& entry) {
            const Surface& surface = entry.second;
            return surface.body && !surface.options.inputTransparent && surface.options.rect.PtInRect(point);
        });
    }

    Surface* Find(uint64_t id);
    Surface* FrameOf(const Surface& surface);
    void Map(Surface& surface);
    void MapWindow(Surface& surface);
    void Unmap(Surface& surface);
    void ActivateForStartup(const Surface& surface, const std::string& token);
    std::string RequestStartupToken();
    void Place(Surface& part);
    void CastShadow(Surface& surface);
    void RestackParts();
    void KeepPressedSurface(Surface& part);
    void Commit(Surface& surface, const SkRegion& dirty);
    CSize WantedSize(const Surface& window) const {
        return CSize(window.wantedSize.cx * desktop.scale, window.wantedSize.cy * desktop.scale);
    }
    void RequestRepaint(const Surface& surface) {
        if (surface.pixels) Put({.type = DisplayEvent::Exposed, .surface = surface.id});
    }

    void Read(std::optional<uint64_t> wait);
    // Waits a moment for an answer of the compositor. False: there was none in time.
    bool Await(const std::function<bool()>& isAnswered);
    void HandleEvents(std::optional<uint64_t> wait) override;
    void OnConfigured(Surface& window, uint32_t serial);
    void ReportVisibility(Surface& window, bool isHiddenByDesktop);
    void WatchVisibility(Surface& window);
    void UpdateAssumedPosition(Surface& window);
    std::optional<CRect> AskWorkArea(const Surface& window, const Monitor& monitor);
    void CorrectAssumedPosition(Surface& window, CSize by);
    void OnMonitorsChanged();
    Monitor* MonitorOf(const Surface& window);
    bool FillsMonitor(const Surface& window) const;
    CRect ToPixels(const CRect& points) const;

    WaylandOwned<wl_display> connection;
    WaylandDesktop desktop;
    std::list<Monitor> monitors;
    std::unique_ptr<WaylandSeat> seat;
    std::unique_ptr<WaylandClipboard> clipboard;

    std::map<uint64_t, Surface> surfaces;
    uint64_t lastSurface = 0;
    std::vector<uint64_t> order;
    Surface* entered = nullptr;  // the top-level window that the pointer or a pen has just entered
    // The surface of a menu, dialog or panel that was moved, hidden or destroyed while the user held a
    // button, finger or pen down on it. The surface is kept until the user lets go.
    WaylandOwned<wl_surface> anchor;
    WaylandOwned<wl_subsurface> anchorPart;
    WaylandPixels anchorPixels;
    CPoint anchorPoint;

    std::deque<DisplayEvent> events;
    int waker = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    bool isLost = false;
};

struct WaylandScreen::Listeners {
    static WaylandScreen& Self(void* data) { return *static_cast<WaylandScreen*>(data); }

    template <typename T>
    static T* Bind(wl_registry* registry, uint32_t name, const wl_interface& interface, uint32_t offered,
                   uint32_t known) {
        return static_cast<T*>(wl_registry_bind(registry, name, &interface, std::min(offered, known)));
    }

    static Monitor& MonitorOf(void* data, auto* object) {
        return *std::ranges::find_if(Self(data).monitors, [&](const Monitor& m) {
            return static_cast<void*>(m.output.get()) == object ||
                   static_cast<void*>(m.details.get()) == object;
        });
    }
    static constexpr wl_output_listener output = {
        .geometry =
            [](void* data, wl_output* output, int32_t x, int32_t y, int32_t, int32_t, int32_t,
               const char* maker, const char* model, int32_t transform) {
                Monitor& monitor = MonitorOf(data, output);
                monitor.text = TmsKernel::FromUtf8(std::string(maker) + " " + model);
                monitor.isTurned = transform & 1;  // by 90 or 270 degrees
                monitor.bounds = CRect(CPoint(x, y), monitor.bounds.Size());
            },
        .mode =
            [](void* data, wl_output* output, uint32_t flags, int32_t width, int32_t height, int32_t rate) {
                if (!(flags & WL_OUTPUT_MODE_CURRENT)) return;
                Monitor& monitor = MonitorOf(data, output);
                monitor.mode = CSize(width, height);
                if (rate > 0) monitor.rate = (rate + 500) / 1000;
            },
        .done = [](void* data, wl_output*) { Self(data).OnMonitorsChanged(); },
        .scale = [](void* data, wl_output* output, int32_t scale) { MonitorOf(data, output).scale = scale; },
        .name = [](void*, wl_output*, const char*) {},
        .description = [](void*, wl_output*, const char*) {}};

    // Reports the monitor's bounds exactly, even if the scale is fractional.
    static constexpr zxdg_output_v1_listener details = {
        .logical_position =
            [](void* data, zxdg_output_v1* output, int32_t x, int32_t y) {
                Monitor& monitor = MonitorOf(data, output);
                monitor.bounds = CRect(CPoint(x, y), monitor.bounds.Size());
            },
        .logical_size =
            [](void* data, zxdg_output_v1* output, int32_t width, int32_t height) {
                Monitor& monitor = MonitorOf(data, output);
                monitor.bounds = CRect(monitor.bounds.TopLeft(), CSize(width, height));
            },
        .done = [](void* data, zxdg_output_v1*) { Self(data).OnMonitorsChanged(); },
        .name = [](void*, zxdg_output_v1*, const char*) {},
        .description = [](void*, zxdg_output_v1*, const char*) {}};

    static constexpr wl_registry_listener registry = {
        .global =
            [](void* data, wl_registry* registry, uint32_t name, const char* interface, uint32_t version) {
                WaylandScreen& self = Self(data);
                WaylandDesktop& d = self.desktop;
                const auto take = [&](auto*& place, const wl_interface& wanted, uint32_t known) {
                    if (std::strcmp(interface, wanted.name) != 0) return false;
                    using T = std::remove_reference_t<decltype(*place)>;
                    if (!place) place = Bind<T>(registry, name, wanted, version, known);
                    return true;
                };
                if (std::strcmp(interface, wl_output_interface.name) == 0) {
                    Monitor& monitor = self.monitors.emplace_back();
                    monitor.name = name;
                    monitor.output.reset(Bind<wl_output>(registry, name, wl_output_interface, version, 2));
                    wl_output_add_listener(monitor.output.get(), &output, &self);
                    return;
                }
                take(d.compositor, wl_compositor_interface, 4) ||
                    take(d.subcompositor, wl_subcompositor_interface, 1) ||
                    take(d.memory, wl_shm_interface, 1) || take(d.seat, wl_seat_interface, 5) ||
                    take(d.shell, xdg_wm_base_interface, 6) ||
                    take(d.exchange, wl_data_device_manager_interface, 3) ||
                    take(d.constraints, zwp_pointer_constraints_v1_interface, 1) ||
                    take(d.gestures, zwp_pointer_gestures_v1_interface, 1) ||
                    take(d.tablets, zwp_tablet_manager_v2_interface, 1) ||
                    take(d.textInput, zwp_text_input_manager_v3_interface, 1) ||
                    take(d.outputs, zxdg_output_manager_v1_interface, 2) ||
                    take(d.exporter, zxdg_exporter_v2_interface, 1) ||
                    take(d.activation, xdg_activation_v1_interface, 1);
            },
        .global_remove =
            [](void* data, wl_registry*, uint32_t name) {
                if (std::erase_if(Self(data).monitors, [&](const Monitor& m) { return m.name == name; }))
                    Self(data).OnMonitorsChanged();
            }};

    static constexpr xdg_wm_base_listener shell = {
        .ping = [](void*, xdg_wm_base* shell, uint32_t serial) { xdg_wm_base_pong(shell, serial); }};

    static WaylandScreen* screen;  // for callbacks whose data is not the screen

    static constexpr wl_surface_listener body = {
        .enter =
            [](void* data, wl_surface*, wl_output* output) {
                if (data) static_cast<Surface*>(data)->outputs.push_back(output);
            },
        .leave =
            [](void* data, wl_surface*, wl_output* output) {
                if (data) std::erase(static_cast<Surface*>(data)->outputs, output);
            }};

    static constexpr xdg_surface_listener surface = {
        .configure = [](void* data, xdg_surface*, uint32_t serial) {
            screen->OnConfigured(*static_cast<Surface*>(data), serial);
        }};

    static constexpr wl_callback_listener shown = {.done = [](void* data, wl_callback*, uint32_t) {
        Surface& surface = *static_cast<Surface*>(data);
        surface.shown.reset();
        screen->ReportVisibility(surface, surface.isSuspended);
    }};

    static uint32_t ToSet(const wl_array* numbers) {
        uint32_t set = 0;
        for (const uint32_t each : std::span(static_cast<const uint32_t*>(numbers->data), numbers->size / 4))
            set |= 1u << each;
        return set;
    }

    static constexpr xdg_toplevel_listener window = {
        .configure =
            [](void* data, xdg_toplevel*, int32_t width, int32_t height, wl_array* states) {
                Surface& surface = *static_cast<Surface*>(data);
                surface.wantedSize = CSize(width, height);
                // A window that is tiled on all sides counts as maximized: the desktop sets its size.
                const uint32_t set = ToSet(states);
                constexpr uint32_t filling =
                    1u << XDG_TOPLEVEL_STATE_MAXIMIZED | 1u << XDG_TOPLEVEL_STATE_FULLSCREEN;
                constexpr uint32_t tiled =
                    1u << XDG_TOPLEVEL_STATE_TILED_LEFT | 1u << XDG_TOPLEVEL_STATE_TILED_RIGHT |
                    1u << XDG_TOPLEVEL_STATE_TILED_TOP | 1u << XDG_TOPLEVEL_STATE_TILED_BOTTOM;
                surface.isMaximized = set & filling || (set & tiled) == tiled;
                surface.isActive = set & 1u << XDG_TOPLEVEL_STATE_ACTIVATED;
                constexpr uint32_t suspended = 1u << 9;  // older headers have no name for this state
                surface.isSuspended = set & suspended;
                screen->ReportVisibility(surface, surface.isSuspended);
            },
        .close =
            [](void* data, xdg_toplevel*) {
                screen->Put({.type = DisplayEvent::CloseRequest,
                             .surface = static_cast<Surface*>(data)->id,
                             .mayMeanDialog = true});
            },
        .configure_bounds = [](void*, xdg_toplevel*, int32_t, int32_t) {},
        .wm_capabilities =
            [](void* data, xdg_toplevel*, wl_array* offered) {
                static_cast<Surface*>(data)->canMinimize =
                    ToSet(offered) & 1u << XDG_TOPLEVEL_WM_CAPABILITIES_MINIMIZE;
            }};

    static constexpr zxdg_exported_v2_listener exported = {
        .handle = [](void* data, zxdg_exported_v2*, const char* name) {
            static_cast<Surface*>(data)->exportedName = name;
        }};

    static constexpr xdg_activation_token_v1_listener token = {
        .done = [](void* data, xdg_activation_token_v1*, const char* name) {
            *static_cast<std::string*>(data) = name;
        }};

    static constexpr xdg_popup_listener menu = {
        .configure =
            [](void* data, xdg_popup*, int32_t x, int32_t y, int32_t width, int32_t height) {
                *static_cast<std::optional<CRect>*>(data) = CRect(CPoint(x, y), CSize(width, height));
            },
        .popup_done = [](void* data, xdg_popup*) { *static_cast<std::optional<CRect>*>(data) = CRect(); },
        .repositioned = [](void*, xdg_popup*, uint32_t) {}};
};
WaylandScreen* WaylandScreen::Listeners::screen = nullptr;

void WaylandScreen::ListenToSignals() {
    const auto listener = [](int) {
        quitRequested = true;
        Listeners::screen->Wake();
    };
    for (const int signal : {SIGINT, SIGTERM})
        if (const auto former = std::signal(signal, listener); former != SIG_DFL) std::signal(signal, former);
}

WaylandScreen::WaylandScreen(wl_display* display) : connection(display) {
    Listeners::screen = this;
    desktop.display = display;
    wl_registry* const registry = wl_display_get_registry(display);
    wl_registry_add_listener(registry, &Listeners::registry, this);
    wl_display_roundtrip(display);
    if (!desktop.seat) return;
    seat = std::make_unique<WaylandSeat>(desktop, *this);
    clipboard = std::make_unique<WaylandClipboard>(desktop, *this);
    if (desktop.shell) xdg_wm_base_add_listener(desktop.shell, &Listeners::shell, this);
    OnMonitorsChanged();
    wl_display_roundtrip(display);  // receives the details of the monitors
    events.clear();
}

WaylandScreen::~WaylandScreen() {
    for (auto& [id, surface] : surfaces) Unmap(surface);
    close(waker);
}

// --- Monitors ----------------------------------------------------------------------------------------------

void WaylandScreen::OnMonitorsChanged() {
    const int former = desktop.scale;
    desktop.scale = 1;
    for (Monitor& monitor : monitors) {
        // The program draws its windows at the highest scale of all monitors. On monitors with a lower scale,
        // the compositor shrinks the windows.
        desktop.scale = std::max(desktop.scale, monitor.scale);
        if (monitor.details) continue;
        const CSize size = monitor.isTurned ? CSize(monitor.mode.cy, monitor.mode.cx) : monitor.mode;
        monitor.bounds =
            CRect(monitor.bounds.TopLeft(), CSize(size.cx / monitor.scale, size.cy / monitor.scale));
        if (!desktop.outputs) continue;
        monitor.details.reset(zxdg_output_manager_v1_get_xdg_output(desktop.outputs, monitor.output.get()));
        zxdg_output_v1_add_listener(monitor.details.get(), &Listeners::details, this);
    }
    Put({.type = DisplayEvent::MonitorsChanged});
    if (desktop.scale == former) return;
    for (const auto& [id, surface] : surfaces) RequestRepaint(surface);
}

std::vector<DisplayMonitor> WaylandScreen::GetMonitors() const {
    std::vector<DisplayMonitor> result;
    for (const Monitor& monitor : monitors) {
        const CRect bounds = ToPixels(monitor.bounds);
        // Only the size of the work area is known, not where the desktop's panels are.
        const CRect workArea =
            monitor.maximizedSize ? CRect(bounds.TopLeft(), *monitor.maximizedSize) : bounds;
        result.push_back({bounds, workArea, 96 * desktop.scale, result.empty(), monitor.text});
        result.back().rate = monitor.rate;
    }
    return result;
}

CRect WaylandScreen::ToPixels(const CRect& r) const {
    const int scale = desktop.scale;
    return CRect(r.left * scale, r.top * scale, r.right * scale, r.bottom * scale);
}

// Whether the window fills the work area of a monitor. A window that the program has maximized is recognized
// by that.
bool WaylandScreen::FillsMonitor(const Surface& window) const {
    const auto all = GetMonitors();
    return std::ranges::any_of(all,
                               [&](const auto& monitor) { return monitor.workArea == window.options.rect; });
}

Monitor* WaylandScreen::MonitorOf(const Surface& window) {
    for (wl_output* const output : window.outputs | std::views::reverse) {
        const auto found =
            std::ranges::find_if(monitors, [&](const Monitor& m) { return m.output.get() == output; });
        if (found != monitors.end()) return &*found;
    }
    // The compositor has not named a monitor yet: takes the one at the window's assumed position.
    const auto asked = std::ranges::find_if(monitors, [&](const Monitor& m) {
        return ToPixels(m.bounds).PtInRect(window.options.rect.CenterPoint());
    });
    if (asked != monitors.end()) return &*asked;
    return monitors.empty() ? nullptr : &monitors.front();
}

// --- Events ------------------------------------------------------------------------------------------------

uint64_t WaylandScreen::GetTime() const {
    using namespace std::chrono;
    return static_cast<uint64_t>(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

void WaylandScreen::Put(DisplayEvent event) {
    // The compositor activates only top-level windows. If a subsurface was active last, for instance a
    // dialog, and is still shown, it is activated instead.
    if (event.type == DisplayEvent::Activate) {
        const Surface *const frame = Find(event.surface), *const last =
                                                              frame ? Find(frame->lastActive) : nullptr;
        if (last && last->body) event.surface = last->id;
    }
    // While a window is resized only its last size counts.
    if (event.type == DisplayEvent::Moved && !events.empty() && events.back().type == DisplayEvent::Moved &&
        events.back().surface == event.surface && events.back().isMaximized == event.isMaximized)
        events.pop_back();
    if (event.pen && event.pen->isInRange)
        seat->SetPointer(CPoint(static_cast<int>(event.pen->x), static_cast<int>(event.pen->y)));
    event.time = GetTime();
    events.push_back(std::move(event));
}

// Handles what the compositor sends. `wait`: for how many milliseconds at most; nullopt: no limit.
void WaylandScreen::Read(std::optional<uint64_t> wait) {
    wl_display* const display = desktop.display;
    const auto dispatch = [&] {
        if (isLost || wl_display_dispatch_pending(display) >= 0) return;
        std::fputs("The connection to the Wayland desktop was lost\n", stderr);
        isLost = true;
    };
    while (!isLost && wl_display_prepare_read(display)) {
        dispatch();
        wait = 0;  // the awaited event may be among those just handled
    }
    if (isLost) return;
    wl_display_flush(display);
    pollfd ready[] = {{waker, POLLIN, 0}, {wl_display_get_fd(display), POLLIN, 0}};
    poll(ready, std::size(ready), wait ? static_cast<int>(std::min<uint64_t>(*wait, 60'000)) : -1);
    ready[1].revents ? wl_display_read_events(display) : (wl_display_cancel_read(display), 0);
    dispatch();
}

bool WaylandScreen::Await(const std::function<bool()>& isAnswered) {
    constexpr uint64_t patience = 50;  // milliseconds
    const uint64_t begun = GetTime();
    while (!isAnswered()) {
        const uint64_t waited = GetTime() - begun;
        if (isLost || waited >= patience) return false;
        Read(patience - waited);
    }
    return true;
}

void WaylandScreen::HandleEvents(std::optional<uint64_t> wait) {
    if (const auto repeat = seat->GetNextRepeat()) {
        const uint64_t now = GetTime();
        wait = std::min(wait.value_or(UINT64_MAX), std::max(*repeat, now) - now);
    }
    Read(wait);
    if (quitRequested.exchange(false)) Put({.type = DisplayEvent::Quit});
    if (Surface* const window = std::exchange(entered, nullptr)) UpdateAssumedPosition(*window);
    seat->Repeat(GetTime());
    seat->ReportLostInput();
    if (anchor && !seat->GetPressedSurface()) {
        seat->OnSurfaceDestroying(anchor.get());
        clipboard->OnSurfaceDestroying(anchor.get());
        anchorPart.reset();
        anchor.reset();
    }
}

bool WaylandScreen::WaitForEvent(std::optional<uint64_t> milliseconds) {
    const uint64_t end = GetTime() + milliseconds.value_or(0);
    for (;;) {
        uint64_t wakes = 0;
        if (isLost && events.empty()) Put({.type = DisplayEvent::Lost});
        if (!events.empty() || read(waker, &wakes, sizeof(wakes)) > 0) return true;
        const uint64_t now = GetTime();
        if (milliseconds && now >= end) return false;
        HandleEvents(milliseconds ? std::optional(end - now) : std::nullopt);
    }
}

void WaylandScreen::Wake() {
    const uint64_t one = 1;
    static_cast<void>(!write(waker, &one, sizeof(one)));
}

bool WaylandScreen::PeekEvent(DisplayEvent& event) {
    if (events.empty()) HandleEvents(0);
    if (events.empty()) return false;
    event = events.front();
    return true;
}

bool WaylandScreen::NextEvent(DisplayEvent& event) {
    if (!PeekEvent(event)) return false;
    events.pop_front();
    return true;
}

uint64_t WaylandScreen::FindSurface(wl_surface* body) const {
    const auto* const surface = body ? static_cast<const Surface*>(wl_surface_get_user_data(body)) : nullptr;
    return surface ? surface->id : 0;
}

CPoint WaylandScreen::ToDesktop(wl_surface* body, double x, double y) const {
    const CPoint inside(static_cast<int>(std::floor(x * desktop.scale)),
                        static_cast<int>(std::floor(y * desktop.scale)));
    if (body == anchor.get()) return anchorPoint + CSize(inside);
    return static_cast<const Surface*>(wl_surface_get_user_data(body))->options.rect.TopLeft() +
           CSize(inside);
}

void WaylandScreen::OnEntered(wl_surface* body) {
    Surface* const surface = Find(FindSurface(body));
    if (surface) entered = surface->frame ? surface->frame : surface;
}

// --- Windows -----------------------------------------------------------------------------------------------

Surface* WaylandScreen::Find(uint64_t id) {
    const auto found = surfaces.find(id);
    return found == surfaces.end() ? nullptr : &found->second;
}

Surface* WaylandScreen::FrameOf(const Surface& surface) {
    for (Surface* owner = Find(surface.options.owner); owner; owner = Find(owner->options.owner))
        if (owner->body) return owner->frame ? owner->frame : owner;
    if (!surface.options.popup) return nullptr;
    // Tooltips and drop marks may have no owner. They belong to the window under the pointer, or else to the
    // topmost one.
    if (Surface* const pointed = Find(FindSurface(seat->GetSurfaceUnderPointer())))
        return pointed->frame ? pointed->frame : pointed;
    for (const uint64_t id : order)
        if (Surface* other = Find(id); other && other->window) return other;
    return nullptr;
}

void WaylandScreen::Map(Surface& surface) {
    if (surface.body || !surface.pixels) return;
    surface.body.reset(wl_compositor_create_surface(desktop.compositor));
    wl_surface_add_listener(surface.body.get(), &Listeners::body, &surface);
    if (surface.options.inputTransparent) {
        wl_region* const nothing = wl_compositor_create_region(desktop.compositor);
        wl_surface_set_input_region(surface.body.get(), nothing);
        wl_region_destroy(nothing);
    }
    surface.frame = FrameOf(surface);
    if (surface.frame) {
        surface.part.reset(wl_subcompositor_get_subsurface(desktop.subcompositor, surface.body.get(),
                                                           surface.frame->body.get()));
        wl_subsurface_set_desync(surface.part.get());
        Place(surface);
    } else {
        MapWindow(surface);
    }
    Commit(surface, everything);
    if (surface.frame) return RestackParts();
    ActivateForStartup(surface, TakeStartupToken());
    for (auto& [id, other] : surfaces)
        if (other.visible && !other.body && FrameOf(other) == &surface) Map(other);
}

void WaylandScreen::MapWindow(Surface& surface) {
    surface.shell.reset(xdg_wm_base_get_xdg_surface(desktop.shell, surface.body.get()));
    xdg_surface_add_listener(surface.shell.get(), &Listeners::surface, &surface);
    surface.window.reset(xdg_surface_get_toplevel(surface.shell.get()));
    xdg_toplevel_add_listener(surface.window.get(), &Listeners::window, &surface);
    xdg_toplevel_set_title(surface.window.get(), ToUtf8(surface.options.title).c_str());
    xdg_toplevel_set_app_id(surface.window.get(), program_invocation_short_name);
    surface.asksMaximized = FillsMonitor(surface);
    if (surface.asksMaximized) xdg_toplevel_set_maximized(surface.window.get());
    surface.isConfigured = false;
    wl_surface_commit(surface.body.get());
    while (!surface.isConfigured && wl_display_dispatch(desktop.display) >= 0) {
    }
}

void WaylandScreen::Unmap(Surface& surface) {
    if (!surface.body) return;
    if (entered == &surface) entered = nullptr;
    for (auto& [id, other] : surfaces)
        if (other.frame == &surface) Unmap(other);
    clipboard->OnSurfaceDestroying(surface.body.get());
    if (surface.part && seat->GetPressedSurface() == surface.body.get())
        KeepPressedSurface(surface);
    else
        seat->OnSurfaceDestroying(surface.body.get());
    surface.shadow.Hide();
    surface.exported.reset();
    surface.shown.reset();
    surface.isSuspended = surface.isHiddenByDesktop = false;
    surface.window.reset();
    surface.shell.reset();
    surface.part.reset();
    surface.body.reset();
    surface.outputs.clear();
    surface.frame = nullptr;
}

void WaylandScreen::Place(Surface& part) {
    const CSize offset(part.options.rect.TopLeft() - part.frame->options.rect.TopLeft());
    wl_subsurface_set_position(part.part.get(), offset.cx / desktop.scale, offset.cy / desktop.scale);
    part.shadow.Place(desktop, offset);
    wl_surface_commit(part.frame->body.get());
}

// Translucent windows, shaped windows and windows that ignore the mouse have no shadow. Maximized windows
// have none either, because there is no room around them.
void WaylandScreen::CastShadow(Surface& surface) {
    if (surface.options.inputTransparent || !surface.look.IsPlain() || surface.isMaximized)
        return surface.shadow.Hide();
    const bool isNew = !surface.shadow.GetBody();
    surface.shadow.Draw(desktop, (surface.frame ? surface.frame : &surface)->body.get(),
                        surface.pixels.GetSize());
    if (!isNew) return;
    surface.shadow.PutBehind(surface.body.get());
    if (surface.frame) return Place(surface);
    surface.shadow.Place(desktop, CSize());
}

// While a button is held, the compositor sends mouse events to the surface on which it was pressed, relative
// to that surface. So the surface stays in its place, transparent, until the release, even if its window is
// moved, hidden or destroyed.
void WaylandScreen::KeepPressedSurface(Surface& part) {
    anchor = std::move(part.body);
    anchorPart = std::move(part.part);
    anchorPoint = part.options.rect.TopLeft();
    wl_surface_set_user_data(anchor.get(), nullptr);
    SkBitmap nothing;
    nothing.allocN32Pixels(1, 1);
    nothing.eraseColor(SK_ColorTRANSPARENT);
    anchorPixels.Draw(desktop, nothing, SkRegion(nothing.bounds()), {.isTranslucent = true});
    anchorPixels.Attach(anchor.get());
    wl_surface_commit(anchor.get());
}

void WaylandScreen::Commit(Surface& surface, const SkRegion& dirty) {
    wl_surface* const body = surface.body.get();
    if (surface.shell) {
        const CSize size = surface.pixels.GetSize();
        // The compositor would refuse this size. A picture of the right size will follow.
        if (surface.isMaximized && size != WantedSize(surface)) return;
        xdg_surface_set_window_geometry(surface.shell.get(), 0, 0, size.cx / desktop.scale,
                                        size.cy / desktop.scale);
        if (const uint32_t serial = std::exchange(surface.wantedSerial, 0))
            xdg_surface_ack_configure(surface.shell.get(), serial);
    }
    CastShadow(surface);
    if (surface.shell) WatchVisibility(surface);
    surface.pixels.Attach(body);
    wl_surface_set_buffer_scale(body, desktop.scale);
    for (SkRegion::Iterator i(dirty); !i.done(); i.next())
        wl_surface_damage_buffer(body, i.rect().left(), i.rect().top(), i.rect().width(), i.rect().height());
    wl_surface_commit(body);
}

void WaylandScreen::OnConfigured(Surface& window, uint32_t serial) {
    const bool isFirst = !std::exchange(window.isConfigured, true);
    window.wantedSerial = serial;
    window.awaitsMaximized &= !window.isMaximized;
    const CSize size = WantedSize(window);
    CRect rect(window.options.rect.TopLeft(), size.cx && size.cy ? size : window.options.rect.Size());
    std::optional<bool> changedByUser;
    if (window.isMaximized != window.asksMaximized && !isFirst)
        changedByUser = window.asksMaximized = window.isMaximized;
    // Whether the size of the work area has changed. The program is then notified, and moves its panels into
    // the new work area. The work area is assumed to be as large as a window with `isMaximized`. This
    // includes a window that is tiled on all sides: panels must stay inside such a window, because the
    // desktop would not show them outside.
    bool hasWorkAreaChanged = false;
    if (Monitor* const monitor = window.isMaximized ? MonitorOf(window) : nullptr) {
        const CSize former = monitor->maximizedSize.value_or(ToPixels(monitor->bounds).Size());
        monitor->maximizedSize = rect.Size();
        hasWorkAreaChanged = rect.Size() != former;
        rect = CRect(ToPixels(monitor->bounds).TopLeft(), rect.Size());
        // The maximized window may be on another monitor than assumed, for instance because the user has
        // moved it. Its dialogs and panels are then on that monitor, too. So their assumed positions are
        // corrected together with that of the window.
        if (!isFirst && !changedByUser)
            CorrectAssumedPosition(window, CSize(rect.TopLeft() - window.options.rect.TopLeft()));
    }
    if (rect != window.options.rect || changedByUser)
        Put({.type = DisplayEvent::Moved,
             .surface = window.id,
             .rect = changedByUser && !size.cx ? CRect() : rect,
             .isMaximized = changedByUser});
    else if (!isFirst)
        Commit(window, everything);
    if (hasWorkAreaChanged) Put({.type = DisplayEvent::MonitorsChanged});
}

void WaylandScreen::ReportVisibility(Surface& window, bool isHiddenByDesktop) {
    if (std::exchange(window.isHiddenByDesktop, isHiddenByDesktop) == isHiddenByDesktop) return;
    for (const auto& [id, each] : surfaces)
        if (&each == &window || each.frame == &window)
            Put({.type = isHiddenByDesktop ? DisplayEvent::Hidden : DisplayEvent::Exposed, .surface = id});
}

// Called with each picture of a top-level window. If an earlier picture is still not shown after a second,
// the window counts as hidden.
void WaylandScreen::WatchVisibility(Surface& window) {
    constexpr uint64_t longest = 1'000;  // milliseconds
    if (window.shown) {
        if (GetTime() - window.presented > longest) ReportVisibility(window, true);
        return;
    }
    window.presented = GetTime();
    window.shown.reset(wl_surface_frame(window.body.get()));
    wl_callback_add_listener(window.shown.get(), &Listeners::shown, &window);
}

// Finds out where the user has moved the window. Otherwise menus, lists and panels might extend beyond the
// monitor.
void WaylandScreen::UpdateAssumedPosition(Surface& window) {
    Monitor* const monitor = MonitorOf(window);
    if (!monitor || !window.window || window.isMaximized || seat->GetPressedSurface()) return;
    const std::optional<CRect> workArea = AskWorkArea(window, *monitor);
    if (!workArea) return;
    monitor->maximizedSize = workArea->Size();
    // A frame whose caption is above the monitor would try to move itself down, which is impossible on
    // Wayland. So the program is told that the frame is at the monitor's upper edge.
    const CPoint origin = ToPixels(monitor->bounds).TopLeft();
    const CPoint place(origin.x - workArea->left, origin.y + std::max(-workArea->top, 0));
    CorrectAssumedPosition(window, CSize(place - window.options.rect.TopLeft()));
}

// Returns the work area relative to the window; nullopt: unknown. Compositors do not report it, but they keep
// menus within it, and say where a menu would appear. So this asks for a menu as large as the monitor, and
// never shows it.
std::optional<CRect> WaylandScreen::AskWorkArea(const Surface& window, const Monitor& monitor) {
    const CSize all = monitor.bounds.Size(), size = window.pixels.GetSize();
    xdg_positioner* const rule = xdg_wm_base_create_positioner(desktop.shell);
    xdg_positioner_set_size(rule, all.cx, all.cy);
    xdg_positioner_set_anchor_rect(rule, size.cx / desktop.scale - 1, size.cy / desktop.scale - 1, 1, 1);
    xdg_positioner_set_anchor(rule, XDG_POSITIONER_ANCHOR_BOTTOM_RIGHT);
    xdg_positioner_set_gravity(rule, XDG_POSITIONER_GRAVITY_BOTTOM_RIGHT);
    xdg_positioner_set_constraint_adjustment(rule, XDG_POSITIONER_CONSTRAINT_ADJUSTMENT_SLIDE_X |
                                                       XDG_POSITIONER_CONSTRAINT_ADJUSTMENT_SLIDE_Y |
                                                       XDG_POSITIONER_CONSTRAINT_ADJUSTMENT_RESIZE_X |
                                                       XDG_POSITIONER_CONSTRAINT_ADJUSTMENT_RESIZE_Y);
    std::optional<CRect> answer;
    const WaylandOwned<wl_surface> body(wl_compositor_create_surface(desktop.compositor));
    const WaylandOwned<xdg_surface> shell(xdg_wm_base_get_xdg_surface(desktop.shell, body.get()));
    const WaylandOwned<xdg_popup> menu(xdg_surface_get_popup(shell.get(), window.shell.get(), rule));
    xdg_popup_add_listener(menu.get(), &Listeners::menu, &answer);
    xdg_positioner_destroy(rule);
    wl_surface_commit(body.get());
    Await([&] { return answer.has_value(); });
    // The requested menu is as large as the monitor, and begins at `size`, the lower right corner of the
    // window. Compositors that keep menus within the work area move and shrink the menu to fit, so `answer`
    // is then the work area. Other compositors leave the menu at `size`, and the work area is unknown.
    const bool isKept = answer && !answer->IsRectEmpty() && ToPixels(*answer).TopLeft() != CPoint(size);
    return isKept ? std::optional(ToPixels(*answer)) : std::nullopt;
}

// Corrects the assumed position of a window and its subsurfaces. Nothing moves on the screen.
void WaylandScreen::CorrectAssumedPosition(Surface& window, CSize by) {
    if (by == CSize()) return;
    for (DisplayEvent& event : events) {
        event.point += by;
        if (!event.pen) continue;
        event.pen->x += by.cx;
        event.pen->y += by.cy;
    }
    seat->CorrectAssumedPosition(by);
    for (auto& [id, surface] : surfaces) {
        if (&surface != &window && surface.frame != &window) continue;
        surface.options.rect += CPoint(by);
        events.push_front(
            {.type = DisplayEvent::Moved, .surface = id, .rect = surface.options.rect, .time = GetTime()});
    }
}

uint64_t WaylandScreen::CreateSurface(const DisplaySurfaceOptions& options) {
    Surface& surface = surfaces[++lastSurface];
    surface.id = lastSurface;
    surface.options = options;
    return lastSurface;
}

void WaylandScreen::DestroySurface(uint64_t id) {
    Surface* const surface = Find(id);
    if (!surface) return;
    Unmap(*surface);
    surfaces.erase(id);
}

void WaylandScreen::SetSurfaceRect(uint64_t id, const CRect& rect) {
    Surface* const surface = Find(id);
    if (!surface) return;
    const bool moves = surface->options.rect.TopLeft() != rect.TopLeft();
    if (surface->part) {
        const bool isHeld = moves && seat->GetPressedSurface() == surface->body.get();
        if (isHeld) Unmap(*surface);
        surface->options.rect = rect;
        if (isHeld)
            Map(*surface);
        else if (moves)
            Place(*surface);
        return;
    }
    surface->options.rect = rect;
    // If the compositor has refused to maximize the window, the window may still get a size that fills the
    // monitor. That must not lead to another request to maximize it.
    const bool fills = FillsMonitor(*surface) && (surface->asksMaximized || !surface->awaitsMaximized);
    if (surface->window && fills != std::exchange(surface->asksMaximized, fills)) {
        surface->awaitsMaximized |= fills;
        fills ? xdg_toplevel_set_maximized(surface->window.get())
              : xdg_toplevel_unset_maximized(surface->window.get());
    }
    if (!moves) return;
    for (auto& [other, part] : surfaces)
        if (part.frame == surface) Place(part);
}

void WaylandScreen::ShowSurface(uint64_t id, bool show) {
    Surface* const surface = Find(id);
    if (!surface) return;
    surface->visible = show;
    // On Wayland, a program cannot restore a minimized window. To show a window that is still minimized,
    // Unmap must first destroy it. Map then creates a new window, which is not minimized.
    const bool staysMinimized =
        std::exchange(surface->isMinimized, false) && seat->GetKeyboardFocus() != surface->body.get();
    if (!show || staysMinimized) Unmap(*surface);
    if (show) Map(*surface);
}

void WaylandScreen::SetSurfaceTitle(uint64_t id, const std::wstring& title) {
    Surface* const surface = Find(id);
    if (!surface) return;
    surface->options.title = title;
    if (surface->window) xdg_toplevel_set_title(surface->window.get(), ToUtf8(title).c_str());
}

void WaylandScreen::SetSurfaceOwner(uint64_t id, uint64_t owner) {
    Surface* const surface = Find(id);
    if (!surface) return;
    surface->options.owner = owner;
    if (!surface->body || FrameOf(*surface) == surface->frame) return;
    Unmap(*surface);
    Map(*surface);
}

void WaylandScreen::SetSurfaceOrder(const std::vector<uint64_t>& topToBottom) {
    order = topToBottom;
    RestackParts();
}

// Restacks only the subsurfaces: the order of top-level windows is up to the desktop.
void WaylandScreen::RestackParts() {
    std::map<Surface*, wl_surface*> below;
    for (const uint64_t id : order | std::views::reverse) {
        Surface* const surface = Find(id);
        if (!surface || !surface->part) continue;
        wl_surface*& last = below.try_emplace(surface->frame, surface->frame->body.get()).first->second;
        wl_subsurface_place_above(surface->part.get(), last);
        surface->shadow.PutBehind(surface->body.get());
        last = surface->body.get();
    }
    for (const auto& [frame, last] : below) wl_surface_commit(frame->body.get());
}

void WaylandScreen::ActivateSurface(uint64_t id) {
    Surface* const surface = Find(id);
    if (surface) (surface->frame ? surface->frame : surface)->lastActive = id;
}

void WaylandScreen::BringToFront(uint64_t id, const std::string& token) {
    ActivateSurface(id);
    const Surface* const surface = Find(id);
    if (surface) ActivateForStartup(*surface, token.empty() ? RequestStartupToken() : token);
}

// Requests a token for activating a window. It is needed if the desktop gave none, for instance because the
// user started the program from a terminal. The desktop may then draw the user's attention to the window
// instead of activating it.
std::string WaylandScreen::RequestStartupToken() {
    std::string name;
    if (!desktop.activation) return name;
    const WaylandOwned<xdg_activation_token_v1> request(
        xdg_activation_v1_get_activation_token(desktop.activation));
    xdg_activation_token_v1_add_listener(request.get(), &Listeners::token, &name);
    xdg_activation_token_v1_commit(request.get());
    Await([&] { return !name.empty(); });
    return name;
}

void WaylandScreen::ActivateForStartup(const Surface& surface, const std::string& token) {
    const Surface& window = surface.frame ? *surface.frame : surface;  // subsurfaces cannot be activated
    if (window.body && desktop.activation && !token.empty())
        xdg_activation_v1_activate(desktop.activation, token.c_str(), window.body.get());
}

void WaylandScreen::SetSurfaceOpacity(uint64_t id, uint8_t alpha, std::optional<uint32_t> colorKey) {
    Surface* const surface = Find(id);
    if (!surface) return;
    surface->look.alpha = alpha;
    surface->look.colorKey = colorKey;
    RequestRepaint(*surface);
}

void WaylandScreen::SetSurfaceShape(uint64_t id, const SkRegion* shape) {
    Surface* const surface = Find(id);
    if (!surface) return;
    surface->look.shape = shape ? std::optional(*shape) : std::nullopt;
    RequestRepaint(*surface);
}

bool WaylandScreen::MinimizeSurface(uint64_t id) {
    Surface* const surface = Find(id);
    if (!surface || !surface->window) return true;
    const bool hadFocus = seat->GetKeyboardFocus() == surface->body.get();
    xdg_toplevel_set_minimized(surface->window.get());
    // Compositors do not answer a request to minimize. If `canMinimize` is unknown, the window counts as
    // minimized if it is inactive or loses the focus at once. Weston takes the focus from a minimized window,
    // but leaves it active. Sway does not minimize windows: they stay active and focused.
    const auto looksMinimized = [&] {
        return !surface->isActive || (hadFocus && seat->GetKeyboardFocus() != surface->body.get());
    };
    surface->isMinimized = surface->canMinimize ? *surface->canMinimize : Await(looksMinimized);
    return surface->isMinimized;
}

std::string WaylandScreen::ExportSurface(uint64_t id) {
    Surface* const part = Find(id);
    Surface* const surface = part && part->frame ? part->frame : part;
    if (!surface || !surface->window || !desktop.exporter) return {};
    if (!surface->exported) {
        surface->exported.reset(zxdg_exporter_v2_export_toplevel(desktop.exporter, surface->body.get()));
        zxdg_exported_v2_add_listener(surface->exported.get(), &Listeners::exported, surface);
        wl_display_roundtrip(desktop.display);
    }
    return "wayland:" + surface->exportedName;
}

bool WaylandScreen::DragSurface(uint64_t id, int edge) {
    const Surface* const surface = Find(id);
    if (!surface || !surface->window || seat->GetPressedSurface() != surface->body.get()) return false;
    constexpr uint32_t edges[] = {XDG_TOPLEVEL_RESIZE_EDGE_NONE,        XDG_TOPLEVEL_RESIZE_EDGE_LEFT,
                                  XDG_TOPLEVEL_RESIZE_EDGE_RIGHT,       XDG_TOPLEVEL_RESIZE_EDGE_TOP,
                                  XDG_TOPLEVEL_RESIZE_EDGE_TOP_LEFT,    XDG_TOPLEVEL_RESIZE_EDGE_TOP_RIGHT,
                                  XDG_TOPLEVEL_RESIZE_EDGE_BOTTOM,      XDG_TOPLEVEL_RESIZE_EDGE_BOTTOM_LEFT,
                                  XDG_TOPLEVEL_RESIZE_EDGE_BOTTOM_RIGHT};
    if (edge)
        xdg_toplevel_resize(surface->window.get(), desktop.seat, desktop.serial, edges[edge]);
    else
        xdg_toplevel_move(surface->window.get(), desktop.seat, desktop.serial);
    seat->ReleaseAllPresses();
    return true;
}

void WaylandScreen::PresentSurface(uint64_t id, const SkBitmap& pixels, const SkRegion& dirty) {
    Surface* const surface = Find(id);
    if (!surface || pixels.drawsNothing()) return;
    // A maximized window gets the size that the compositor wants, unless it is about to be restored.
    const bool hasForcedSize = surface->window && surface->isMaximized && surface->asksMaximized;
    surface->pixels.Draw(desktop, pixels, dirty, surface->look,
                         hasForcedSize ? WantedSize(*surface) : CSize());
    if (surface->body) Commit(*surface, dirty);
}

}  // namespace

}  // namespace TmsDisplay

extern "C" IDisplay* OpenDisplay() {
    wl_display* const connection = wl_display_connect(nullptr);
    if (!connection) return nullptr;
    auto screen = std::make_unique<TmsDisplay::WaylandScreen>(connection);
    if (!screen->IsUsable()) return nullptr;
    screen->ListenToSignals();
    return screen.release();
}
