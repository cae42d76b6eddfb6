/*
 * Answers questions about monitors, system metrics and system parameters from the display's
 * current list of monitors. A monitor handle is the place in that list plus 1, which leaves null
 * free for no monitor; it is meaningful only while the list keeps its order. Lookups by point,
 * rectangle or window all end in FindMonitor, and window lookups use the restored place of a
 * minimized window. Sizes are kept for 96 dpi and scaled when asked for.
 */
#include "platform/windows/desktop.h"
#include "platform/drawing/gdi.h"
#include "platform/kernel/system.h"
#include "platform/windows/desktop-settings.h"
#include "platform/windows/display-link.h"
#include "platform/windows/painting-internal.h"

#include <algorithm>
#include <cstring>

namespace TmsWindows {
namespace {

HMONITOR HandleOf(size_t index) { return reinterpret_cast<HMONITOR>(index + 1); }

// Falls back to the first monitor if none is marked. The result is no valid index for an empty
// list, so callers test for that before.
size_t Primary(const std::vector<DisplayMonitor>& monitors) {
    const auto found = std::ranges::find_if(monitors, &DisplayMonitor::primary);
    return found == monitors.end() ? 0 : static_cast<size_t>(found - monitors.begin());
}

// The square of the gap, which is enough for comparing and needs no root. Right and bottom edges
// are exclusive, hence the 1: a rectangle starting at 1930 beside a monitor ending at 1920 has dx
// = 11, and one that only touches it has 1. Overlap in a direction gives 0.
int64_t Distance(const RECT& from, const RECT& to) {
    const int64_t dx = std::max({from.left - to.right + 1, to.left - from.right + 1, 0});
    const int64_t dy = std::max({from.top - to.bottom + 1, to.top - from.bottom + 1, 0});
    return dx * dx + dy * dy;
}

int64_t CommonArea(const RECT& a, const RECT& b) {
    RECT common;
    if (!IntersectRect(&common, &a, &b)) return 0;
    // Widened to 64 bits before multiplying, so that huge rectangles do not overflow.
    return int64_t{common.right - common.left} * (common.bottom - common.top);
}

CRect VirtualScreen() {
    CRect all;
    for (const DisplayMonitor& m : IDisplay::Get().GetMonitors()) all.UnionRect(all, m.bounds);
    return all;
}

CRect PrimaryScreen() {
    const auto monitors = IDisplay::Get().GetMonitors();
    return monitors.empty() ? CRect() : monitors[Primary(monitors)].bounds;
}

int PrimaryDpi() {
    // An answer other than 0 spares fetching the list.
    if (const int only = IDisplay::Get().GetSingleMonitorDpi()) return only;
    const auto monitors = IDisplay::Get().GetMonitors();
    return monitors.empty() ? 96 : monitors[Primary(monitors)].dpi;
}

// Returns a metric that grows with the dpi, in pixels at 96 dpi. 0: the metric does not grow, or is unknown.
int LengthOf(int index) {
    switch (index) {
        case SM_CXVSCROLL:
        case SM_CYHSCROLL:
        case SM_CYVTHUMB:
        case SM_CXHTHUMB:
        case SM_CYVSCROLL:
        case SM_CXHSCROLL:
            return 17;
        case SM_CYCAPTION:
        case SM_CXSIZE:
        case SM_CYSIZE:
            return 23;
        case SM_CXDLGFRAME:
        case SM_CYDLGFRAME:
            return 3;
        case SM_CXSIZEFRAME:
        case SM_CYSIZEFRAME:
        case SM_CXDOUBLECLK:
        case SM_CYDOUBLECLK:
        case SM_CXDRAG:
        case SM_CYDRAG:
            return 4;
        case SM_CXICON:
        case SM_CYICON:
        case SM_CXCURSOR:
        case SM_CYCURSOR:
            return 32;
        case SM_CXSMICON:
        case SM_CYSMICON:
            return 16;
        case SM_CXMIN:
            return 136;
        case SM_CYMIN:
            return 39;
        default:
            return 0;
    }
}

// The type of `value` decides how many bytes are written, so callers cast to the exact type that
// is documented for the action.
template <typename Value>
BOOL CopyValue(void* to, Value value) {
    if (!to) return FALSE;
    std::memcpy(to, &value, sizeof(value));
    return TRUE;
}

}  // namespace
}  // namespace TmsWindows

using namespace TmsWindows;

int GetSystemMetrics(int index) {
    switch (index) {
        case SM_CXSCREEN:
            return PrimaryScreen().Width();
        case SM_CYSCREEN:
            return PrimaryScreen().Height();
        case SM_XVIRTUALSCREEN:
            return VirtualScreen().left;
        case SM_YVIRTUALSCREEN:
            return VirtualScreen().top;
        case SM_CXVIRTUALSCREEN:
            return VirtualScreen().Width();
        case SM_CYVIRTUALSCREEN:
            return VirtualScreen().Height();
        case SM_CMONITORS:
            return static_cast<int>(IDisplay::Get().GetMonitors().size());
        case SM_CXBORDER:
        case SM_CYBORDER:
            return 1;
        case SM_CXEDGE:
        case SM_CYEDGE:
            return 2;
        default: {
            // For example, 17 at 120 dpi gives (2040 + 95) / 96 = 22, and 22 * 96 / 120 is 17
            // again. Rounding down would give 21, which leads back to 16.
            const int length = LengthOf(index);
            // Rounds up, so that converting the result back to 96 dpi gives the same length. Other metrics,
            // such as SM_REMOTESESSION, are 0.
            return length ? (length * PrimaryDpi() + 95) / 96 : 0;
        }
    }
}

BOOL SystemParametersInfoW(UINT action, UINT size, void* value, UINT) {
    switch (action) {
        case SPI_GETDRAGFULLWINDOWS:
            return CopyValue(value, BOOL{TRUE});
        case SPI_GETWHEELSCROLLLINES:
            return CopyValue(value, static_cast<UINT>(GetDesktopSettings().linesPerNotch));
        case SPI_GETMENUSHOWDELAY:
            return CopyValue(value, static_cast<DWORD>(GetDesktopSettings().menuDelay));
        case SPI_GETWORKAREA: {
            const auto monitors = IDisplay::Get().GetMonitors();
            return !monitors.empty() && CopyValue(value, RECT(monitors[Primary(monitors)].workArea));
        }
        case SPI_GETICONTITLELOGFONT: {
            // Callers may pass the size that a LOGFONTW has with 16-bit characters.
            constexpr UINT documentedSize = 92;
            // Both sizes are accepted, but a whole LOGFONTW is written in either case, so `value`
            // must have room for one.
            if (size != documentedSize && size != sizeof(LOGFONTW)) return FALSE;
            LOGFONTW record;
            GetObjectW(GetStockObject(DEFAULT_GUI_FONT), sizeof(record), &record);
            // The sign survives, which matters because negative heights measure the characters
            // without the internal leading: -12 at 144 dpi becomes -18.
            record.lfHeight = record.lfHeight * PrimaryDpi() / 96;
            return CopyValue(value, record);
        }
        default:
            return FALSE;
    }
}

namespace {

// The monitor that shows most of the rectangle wins: with 100 columns on the first and 200 on the
// second, it is the second. `otherwise` counts only if no monitor shows any of it.
HMONITOR FindMonitor(const std::vector<DisplayMonitor>& monitors, const RECT* rect, DWORD otherwise) {
    if (!rect || monitors.empty()) return nullptr;
    RECT r = *rect;
    // An empty rectangle has no area in common with anything, so it is treated as the pixel at its
    // corner.
    if (IsRectEmpty(&r)) r = {r.left, r.top, r.left + 1, r.top + 1};
    size_t best = 0, nearest = 0;
    // Monitor 0 is the starting value of both searches. The strict comparisons let the earlier
    // monitor win a tie.
    for (size_t i = 1; i < monitors.size(); ++i) {
        if (CommonArea(r, monitors[i].bounds) > CommonArea(r, monitors[best].bounds)) best = i;
        if (Distance(r, monitors[i].bounds) < Distance(r, monitors[nearest].bounds)) nearest = i;
    }
    if (CommonArea(r, monitors[best].bounds) > 0) return HandleOf(best);
    if (otherwise == MONITOR_DEFAULTTONEAREST) return HandleOf(nearest);
    return otherwise == MONITOR_DEFAULTTOPRIMARY ? HandleOf(Primary(monitors)) : nullptr;
}

// Returns the place of the window, or `Window::normal` if the window is minimized.
RECT RestoredRect(HWND window) {
    // For an unknown window, a pixel far outside the usual screens, so that the caller's
    // `otherwise` decides.
    RECT rect{-32768, -32768, -32767, -32767};
    if (const Window* w = Find(window)) {
        if (w->Has(WS_MINIMIZE)) return w->normal;
        GetWindowRect(window, &rect);
    }
    return rect;
}

}  // namespace

HMONITOR MonitorFromRect(const RECT* rect, DWORD otherwise) {
    return FindMonitor(IDisplay::Get().GetMonitors(), rect, otherwise);
}

HMONITOR MonitorFromPoint(POINT p, DWORD otherwise) {
    const RECT rect{p.x, p.y, p.x + 1, p.y + 1};
    return MonitorFromRect(&rect, otherwise);
}

HMONITOR MonitorFromWindow(HWND window, DWORD otherwise) {
    const RECT rect = RestoredRect(window);
    return MonitorFromRect(&rect, otherwise);
}

BOOL GetMonitorInfoW(HMONITOR monitor, MONITORINFO* info) {
    const auto monitors = IDisplay::Get().GetMonitors();
    // Null wraps round to the largest index and is refused by the range test below.
    const size_t index = reinterpret_cast<size_t>(monitor) - 1;
    if (!info || info->cbSize < sizeof(MONITORINFO) || index >= monitors.size()) return FALSE;
    const DisplayMonitor& m = monitors[index];
    info->rcMonitor = m.bounds;
    info->rcWork = m.workArea;
    info->dwFlags = m.primary ? MONITORINFOF_PRIMARY : 0;
    return TRUE;
}

UINT GetDpiForMonitor(HMONITOR monitor) {
    const auto monitors = IDisplay::Get().GetMonitors();
    const size_t index = reinterpret_cast<size_t>(monitor) - 1;
    return index < monitors.size() ? static_cast<UINT>(monitors[index].dpi) : 96;
}

static DisplayMonitor MonitorOf(HWND window) {
    const auto monitors = IDisplay::Get().GetMonitors();
    // With one monitor there is nothing to choose, so the window need not be looked up.
    if (monitors.size() == 1) return monitors[0];
    const RECT rect = RestoredRect(window);
    // Null, for an empty list, wraps round here too and leads to a default monitor.
    const auto index = reinterpret_cast<size_t>(FindMonitor(monitors, &rect, MONITOR_DEFAULTTONEAREST)) - 1;
    return index < monitors.size() ? monitors[index] : DisplayMonitor();
}
UINT GetDpiForWindow(HWND window) {
    const int only = IDisplay::Get().GetSingleMonitorDpi();
    return static_cast<UINT>(only ? only : MonitorOf(window).dpi);
}
int TmsWindows::GetRefreshRate(HWND window) { return MonitorOf(window).rate; }

BOOL EnumDisplayDevicesW(const wchar_t* device, DWORD index, DISPLAY_DEVICEW* result, DWORD) {
    const auto monitors = IDisplay::Get().GetMonitors();
    if (!result) return FALSE;
    // Names count from 1: index 0 is \\.\DISPLAY1.
    const auto adapterName = [](size_t i) { return L"\\\\.\\DISPLAY" + std::to_wstring(i + 1); };
    const auto fill = [&](std::wstring name, std::wstring text, DWORD flags) {
        *result = {};
        // Copies at most all but the last character; the record was zeroed before, so long names
        // are cut but stay terminated.
        name.copy(result->DeviceName, std::size(result->DeviceName) - 1);
        text.copy(result->DeviceString, std::size(result->DeviceString) - 1);
        result->StateFlags = flags;
        return TRUE;
    };
    // Without a device name, `index` runs through the adapters, one for each monitor. With an
    // adapter's name, it runs through the monitors of that adapter, of which there is one, so
    // indexes above 0 end the enumeration.
    if (!device) {
        if (index >= monitors.size()) return FALSE;
        return fill(adapterName(index), TmsKernel::GetGraphicsAdapters(),
                    DISPLAY_DEVICE_ATTACHED_TO_DESKTOP |
                        (monitors[index].primary ? DISPLAY_DEVICE_PRIMARY_DEVICE : 0));
    }
    for (size_t i = 0; i < monitors.size() && index == 0; ++i)
        if (adapterName(i) == device)
            return fill(adapterName(i) + L"\\Monitor0", monitors[i].name,
                        DISPLAY_DEVICE_ATTACHED_TO_DESKTOP | DISPLAY_DEVICE_ATTACHED);
    return FALSE;
}

BOOL IntersectRect(RECT* result, const RECT* a, const RECT* b) {
    // Computed in a local rectangle, so `result` may be the same object as `a` or `b`. The two
    // functions below do likewise.
    CRect common;
    const bool any = common.IntersectRect(*a, *b);
    *result = common;
    return any;
}
BOOL UnionRect(RECT* result, const RECT* a, const RECT* b) {
    CRect both;
    const bool any = both.UnionRect(*a, *b);
    *result = both;
    return any;
}
BOOL SubtractRect(RECT* result, const RECT* from, const RECT* what) {
    CRect rest;
    const bool any = rest.SubtractRect(*from, *what);
    *result = rest;
    return any;
}
