/*
 * Keeps a list of the monitors and tells when it has changed in a way that matters to the program.
 * The constructor selects events of the root window on its own connection, and Read later drains
 * them. Both pass what Ask gets from the server through Describe, which fills in the values common
 * to all monitors and puts the primary one first. Without a connection, the list comes from SDL
 * once and stays as it is.
 */
#include "platform/display/x11/monitors.h"

#include <SDL.h>
#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/extensions/Xrandr.h>

#include <algorithm>
#include <climits>
#include <memory>
#include <span>

#include "platform/display/x11/server.h"
#include "platform/kernel/text.h"

namespace TmsDisplay {
namespace {

template <auto Free>
struct FreeBy {
    void operator()(auto* content) const { Free(content); }
};
using Resources = std::unique_ptr<XRRScreenResources, FreeBy<XRRFreeScreenResources>>;
using Output = std::unique_ptr<XRROutputInfo, FreeBy<XRRFreeOutputInfo>>;
using Crtc = std::unique_ptr<XRRCrtcInfo, FreeBy<XRRFreeCrtcInfo>>;

// Returns the monitor's name from its EDID data, or else that of its connector.
std::wstring ReadName(Display* display, RROutput output, const std::string& socket) {
    // The EDID block has four descriptors of 18 bytes, at 54, 72, 90 and 108. The last one ends at
    // 126, hence the limit in the loop. A name descriptor has 5 bytes of header and 13 of text.
    constexpr size_t first = 54, length = 18, textAt = 5;
    Atom type = None;
    int format = 0;
    unsigned long count = 0, rest = 0;
    unsigned char* bytes = nullptr;
    XRRGetOutputProperty(display, output, XInternAtom(display, "EDID", False), 0, 128, False, False,
                         AnyPropertyType, &type, &format, &count, &rest, &bytes);
    // If the output has no EDID property, or one of another format, the string is empty. The loop
    // then does not run, and the connector's name is returned.
    const std::string description(reinterpret_cast<const char*>(bytes), bytes && format == 8 ? count : 0);
    if (bytes) XFree(bytes);
    for (size_t at = first; at + length <= std::min<size_t>(description.size(), 126); at += length)
        if (description.compare(at, textAt, std::string_view("\0\0\0\xFC\0", textAt)) == 0) {
            const std::string name = description.substr(at + textAt, length - textAt);
            // A newline ends a name shorter than 13 bytes. Without one, `find` returns npos and
            // all 13 bytes are kept.
            return TmsKernel::FromUtf8(name.substr(0, name.find('\n')));
        }
    return TmsKernel::FromUtf8(socket);
}

// Divides the pixel clock by the pixels of a whole frame, blanking included: 148500000 / (2200 *
// 1125) = 60. The result is rounded down. Modes with a zero total are skipped, as they would
// divide by zero; 0 means that the rate is unknown.
int RateOf(const XRRScreenResources& resources, RRMode wanted) {
    for (const XRRModeInfo& mode : std::span(resources.modes, static_cast<size_t>(resources.nmode)))
        if (mode.id == wanted && mode.hTotal && mode.vTotal)
            return static_cast<int>(mode.dotClock / (static_cast<unsigned long>(mode.hTotal) * mode.vTotal));
    return 0;
}

// Returns the monitors that SDL knows. Only their `bounds` are filled in.
std::vector<DisplayMonitor> AskSdl() {
    std::vector<DisplayMonitor> monitors;
    SDL_Rect rect;
    // SDL returns an error for the first index past the last monitor, which ends the loop.
    for (int i = 0; SDL_GetDisplayBounds(i, &rect) == 0; ++i)
        monitors.push_back({.bounds = CRect(CPoint(rect.x, rect.y), CSize(rect.w, rect.h))});
    return monitors;
}

}  // namespace

Monitors::Monitors() : display(XOpenDisplay(nullptr)) {
    if (!display) {  // for example because the server has too many clients
        monitors = Describe({.monitors = AskSdl()});
        return;
    }
    // Xlib's default handler ends the process when the connection breaks. This one does nothing.
    XSetIOErrorExitHandler(
        display, [](Display*, void*) {}, nullptr);
    int error = 0;
    // If the extension is missing, `screenEvent` stays -1. Ask then does not query the monitors,
    // and no event matches the number.
    if (XRRQueryExtension(display, &screenEvent, &error))
        XRRSelectInput(display, DefaultRootWindow(display), RRScreenChangeNotifyMask);
    XSelectInput(display, DefaultRootWindow(display), PropertyChangeMask | StructureNotifyMask);
    const int screen = DefaultScreen(display);
    const CRect whole(0, 0, DisplayWidth(display, screen), DisplayHeight(display, screen));
    Report report = Ask();
    if (report.monitors.empty()) report.monitors = {{.bounds = whole}};  // the server does not report any
    monitors = Describe(std::move(report));
}
Monitors::~Monitors() {
    if (display) XCloseDisplay(display);
}

int Monitors::GetFile() const { return display ? ConnectionNumber(display) : -1; }

bool Monitors::Read() {
    bool hasChanged = false;
    // XPending does not block. All waiting events are read before the server is asked, so a burst
    // of them causes one query.
    while (display && XPending(display)) {
        XEvent event;
        XNextEvent(display, &event);
        // When one screen is split into two monitors, only ConfigureNotify arrives.
        hasChanged = hasChanged || event.type == screenEvent || event.type == ConfigureNotify ||
                     (event.type == PropertyNotify &&
                      (event.xproperty.atom == XA_RESOURCE_MANAGER ||
                       event.xproperty.atom == XInternAtom(display, "_NET_WORKAREA", False)));
        if (event.type == screenEvent) XRRUpdateConfiguration(&event);
    }
    if (!hasChanged) return false;
    std::vector<DisplayMonitor> now = Describe(Ask());
    // While monitors are rearranged, all may be off. Then the former ones are kept.
    if (now.empty()) return false;
    // The new list is stored even if false is returned, so Get also shows changes that are not
    // reported, such as a new work area.
    const std::vector<DisplayMonitor> former = std::exchange(monitors, std::move(now));
    return HasRelevantChange(former, monitors);
}

Monitors::Report Monitors::Ask() const {
    // The dpi are those of the settings: the sizes that monitors report of themselves are unreliable.
    Report report{.workArea = AskWorkArea(),
                  .dpi = std::clamp(AskDpi().value_or(96), 96, 384),
                  .bitsPerPixel = GetBitsPerPixel()};
    const Window root = DefaultRootWindow(display);
    int count = 0;
    XRRMonitorInfo* const found = screenEvent < 0 ? nullptr : XRRGetMonitors(display, root, True, &count);
    // The `Current` variant returns what the server already knows, without probing the hardware
    // for changes, which can be slow.
    const Resources resources(found ? XRRGetScreenResourcesCurrent(display, root) : nullptr);
    for (int i = 0; i < count && resources; ++i) {
        const XRRMonitorInfo& info = found[i];
        DisplayMonitor& monitor = report.monitors.emplace_back();
        monitor.bounds = CRect(CPoint(info.x, info.y), CSize(info.width, info.height));
        monitor.primary = info.primary;
        // A monitor without an output keeps its bounds, but gets neither name nor rate. If it has
        // several outputs, the first one provides both.
        if (!info.noutput) continue;
        const Output output(XRRGetOutputInfo(display, resources.get(), info.outputs[0]));
        if (!output) continue;
        monitor.name = ReadName(display, info.outputs[0], output->name);
        const Crtc crtc(output->crtc ? XRRGetCrtcInfo(display, resources.get(), output->crtc) : nullptr);
        // An unknown rate of 0 does not overwrite the default of DisplayMonitor.
        if (const int rate = crtc ? RateOf(*resources, crtc->mode) : 0) monitor.rate = rate;
    }
    if (found) XRRFreeMonitors(found);
    return report;
}

// Needs no server. Afterwards exactly the first monitor is marked as primary, even if the server
// marked none or several. The others keep their relative order.
std::vector<DisplayMonitor> Monitors::Describe(Report report) {
    std::vector<DisplayMonitor>& monitors = report.monitors;
    std::ranges::stable_partition(monitors, &DisplayMonitor::primary);
    for (DisplayMonitor& monitor : monitors) {
        monitor.primary = &monitor == &monitors.front();
        monitor.dpi = report.dpi;
        monitor.bitsPerPixel = report.bitsPerPixel;
        // The work area spans all monitors. A monitor that was just plugged in may be outside of it.
        if (!monitor.workArea.IntersectRect(monitor.bounds, report.workArea))
            monitor.workArea = monitor.bounds;
    }
    // `monitors` is a reference, so without the move the list would be copied.
    return std::move(monitors);
}

// A change of the work areas alone is not reported: code that places windows asks for them each time.
bool Monitors::HasRelevantChange(const std::vector<DisplayMonitor>& former,
                                 const std::vector<DisplayMonitor>& now) {
    // Compares by position. As the primary monitor comes first, choosing another one also counts
    // as a change if their bounds differ.
    return !std::ranges::equal(former, now, [](const DisplayMonitor& a, const DisplayMonitor& b) {
        return a.bounds == b.bounds && a.dpi == b.dpi;
    });
}

bool Monitors::IsFilledBy(const CRect& rect) const {
    return std::ranges::any_of(monitors, [&](const DisplayMonitor& monitor) {
        return monitor.workArea == rect || monitor.bounds == rect;
    });
}

}  // namespace TmsDisplay
