#pragma once
// Metrics, settings and monitors of the desktop, and functions for rectangles.

#include <string>
#include <vector>

#include "platform/kernel/types.h"

inline constexpr int SM_CXSCREEN = 0;
inline constexpr int SM_CYSCREEN = 1;
inline constexpr int SM_CXVSCROLL = 2;
inline constexpr int SM_CYHSCROLL = 3;
inline constexpr int SM_CYCAPTION = 4;
inline constexpr int SM_CXBORDER = 5;
inline constexpr int SM_CYBORDER = 6;
inline constexpr int SM_CXDLGFRAME = 7;
inline constexpr int SM_CYDLGFRAME = 8;
inline constexpr int SM_CYVTHUMB = 9;
inline constexpr int SM_CXHTHUMB = 10;
inline constexpr int SM_CXICON = 11;
inline constexpr int SM_CYICON = 12;
inline constexpr int SM_CXCURSOR = 13;
inline constexpr int SM_CYCURSOR = 14;
inline constexpr int SM_CYVSCROLL = 20;
inline constexpr int SM_CXHSCROLL = 21;
inline constexpr int SM_SWAPBUTTON = 23;
inline constexpr int SM_CXMIN = 28;
inline constexpr int SM_CYMIN = 29;
inline constexpr int SM_CXSIZE = 30;
inline constexpr int SM_CYSIZE = 31;
inline constexpr int SM_CXSIZEFRAME = 32;
inline constexpr int SM_CYSIZEFRAME = 33;
inline constexpr int SM_CXDOUBLECLK = 36;
inline constexpr int SM_CYDOUBLECLK = 37;
inline constexpr int SM_CXEDGE = 45;
inline constexpr int SM_CYEDGE = 46;
inline constexpr int SM_CXSMICON = 49;
inline constexpr int SM_CYSMICON = 50;
inline constexpr int SM_CXDRAG = 68;
inline constexpr int SM_CYDRAG = 69;
inline constexpr int SM_XVIRTUALSCREEN = 76;
inline constexpr int SM_YVIRTUALSCREEN = 77;
inline constexpr int SM_CXVIRTUALSCREEN = 78;
inline constexpr int SM_CYVIRTUALSCREEN = 79;
inline constexpr int SM_CMONITORS = 80;
inline constexpr int SM_REMOTESESSION = 0x1000;
int GetSystemMetrics(int index);

inline constexpr UINT SPI_GETICONTITLELOGFONT = 0x1F;
inline constexpr UINT SPI_GETDRAGFULLWINDOWS = 0x26;
inline constexpr UINT SPI_GETWORKAREA = 0x30;
inline constexpr UINT SPI_GETWHEELSCROLLLINES = 0x68;
inline constexpr UINT SPI_GETMENUSHOWDELAY = 0x6A;
// For SPI_GETICONTITLELOGFONT, `value` points to a LOGFONTW, and `parameter` is the size of this structure.
BOOL SystemParametersInfoW(UINT action, UINT parameter, void* value, UINT update);

inline constexpr DWORD MONITOR_DEFAULTTONULL = 0;
inline constexpr DWORD MONITOR_DEFAULTTOPRIMARY = 1;
inline constexpr DWORD MONITOR_DEFAULTTONEAREST = 2;
inline constexpr DWORD MONITORINFOF_PRIMARY = 1;
struct MONITORINFO {
    DWORD cbSize = sizeof(MONITORINFO);
    RECT rcMonitor, rcWork;
    DWORD dwFlags = 0;
};
HMONITOR MonitorFromPoint(POINT point, DWORD otherwise);
HMONITOR MonitorFromRect(const RECT* rect, DWORD otherwise);
HMONITOR MonitorFromWindow(HWND window, DWORD otherwise);
BOOL GetMonitorInfoW(HMONITOR monitor, MONITORINFO* info);
UINT GetDpiForWindow(HWND window);
namespace TmsWindows {
int GetRefreshRate(HWND window);      // of the window's monitor, in Hz
std::vector<HWND> TopLevelWindows();  // topmost first
}  // namespace TmsWindows
UINT GetDpiForMonitor(HMONITOR monitor);
// Returns a name by which another program can place its dialog above the window. Empty: not possible.
std::string ExportWindow(HWND window);

inline constexpr DWORD DISPLAY_DEVICE_ATTACHED_TO_DESKTOP = 1;
inline constexpr DWORD DISPLAY_DEVICE_ATTACHED = 2;
inline constexpr DWORD DISPLAY_DEVICE_PRIMARY_DEVICE = 4;
inline constexpr DWORD DISPLAY_DEVICE_MIRRORING_DRIVER = 8;
struct DISPLAY_DEVICEW {
    DWORD cb = sizeof(DISPLAY_DEVICEW);
    wchar_t DeviceName[32] = {};
    wchar_t DeviceString[128] = {};
    DWORD StateFlags = 0;
    wchar_t DeviceID[128] = {};
    wchar_t DeviceKey[128] = {};
};
// Returns the adapter with this index, or if `device` names an adapter, the monitor of that adapter. FALSE:
// there is none.
BOOL EnumDisplayDevicesW(const wchar_t* device, DWORD index, DISPLAY_DEVICEW* result, DWORD flags);

// Rectangles; empty ones have no width or no height.
constexpr BOOL SetRect(RECT* r, int left, int top, int right, int bottom) {
    *r = {left, top, right, bottom};
    return TRUE;
}
constexpr BOOL SetRectEmpty(RECT* r) { return SetRect(r, 0, 0, 0, 0); }
constexpr BOOL IsRectEmpty(const RECT* r) { return r->right <= r->left || r->bottom <= r->top; }
constexpr BOOL PtInRect(const RECT* r, POINT p) {
    return p.x >= r->left && p.x < r->right && p.y >= r->top && p.y < r->bottom;
}
constexpr BOOL OffsetRect(RECT* r, int dx, int dy) {
    return SetRect(r, r->left + dx, r->top + dy, r->right + dx, r->bottom + dy);
}
constexpr BOOL InflateRect(RECT* r, int dx, int dy) {
    return SetRect(r, r->left - dx, r->top - dy, r->right + dx, r->bottom + dy);
}
BOOL IntersectRect(RECT* result, const RECT* a, const RECT* b);  // FALSE if they do not intersect
BOOL UnionRect(RECT* result, const RECT* a, const RECT* b);      // ignores empty rectangles
// If the rest would not be a rectangle, nothing is subtracted.
BOOL SubtractRect(RECT* result, const RECT* from, const RECT* what);
